// Texts such as card numbers, encrypted for one record under the company's data-access key. The
// plain text has at most 64 characters, or for the functions that end in 2 some 24,000: what is
// longer is refused. A failure leaves the caller's text as it was.
#pragma once

#include "platform/basekit/result.h"
#include "platform/basekit/status.h"
#include "platform/basekit/tstring.h"

Util::Status EncryptSensitiveDataElement(const Util::TString& plain, Util::TString* encrypted,
                                         long recNum);
Util::Status EncryptSensitiveDataElement2(const Util::TString& plain, Util::TString* encrypted,
                                          long recNum);
Util::Status DecryptSensitiveDataElement(const Util::TString& encrypted, Util::TString* plain,
                                         long recNum);
Util::Status DecryptSensitiveDataElement2(const Util::TString& encrypted, Util::TString* plain,
                                          long recNum);
// Encrypts the text anew when the key has changed.
Util::Status VerifySensitiveDataEncryption(Util::TString& sensitiveData, long recNum);
Util::Status VerifySensitiveDataEncryption2(Util::TString& sensitiveData, long recNum);

// Whether there is a key for the text; an empty one needs none.
ResultCode ValidateDataAccessKey(const Util::TString& text);
