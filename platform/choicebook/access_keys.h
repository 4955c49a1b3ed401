// The keys with which card numbers and the like are encrypted while the application works with
// them. A key is made when it is first needed, and lies in the company file, sealed by its vault.
//
// The current vault holds the key as this program first read it. When the key has changed since,
// the new vault takes the new one, so that texts of both can be read.
#pragma once

#include <cstddef>
#include <string>

#include "platform/basekit/status.h"
#include "platform/basekit/tstring.h"

enum SensitiveDataType : int { sensitiveCardData = 1 };
enum AESMode : int { usualCipherMode = 0 };
inline constexpr std::size_t dataAccessKeyLength = 128;

class AccessKeyVault {
  public:
    // Null while no company file is open.
    static AccessKeyVault* GetAccessKeyVault();
    static AccessKeyVault* GetTheNewAccessKeyVault();

    Util::Status GetDataAccessKey(SensitiveDataType type, char* key, std::size_t size);
    // Empty while the vault has no key.
    Util::TString GetDataAccessKeyDBModTime() const { return m_modTime.c_str(); }
    Util::Status PopulateAccessKeyVaultForCurrentUser();

  private:
    std::string m_key, m_modTime;
};

// Whether the company's key differs from that of the current vault. `modTime` tells it from others.
bool DataAccessKeysHaveChanged(Util::TString& modTime);
Util::Status GetDataAccessKeyFromDisk(char* key, std::size_t size, SensitiveDataType type, bool);

// The encrypted text is printable, and can be decrypted only under the same record number. Both
// fail when the output has no room for the text and its terminator.
Util::Status EncryptSensitiveData(const char* input, std::size_t length, const char* key,
                                  std::size_t keyLength, char* output, std::size_t size, int recNum,
                                  AESMode mode);
Util::Status DecryptSensitiveData(const char* input, std::size_t length, const char* key,
                                  std::size_t keyLength, char* output, std::size_t size, int recNum,
                                  AESMode mode);
