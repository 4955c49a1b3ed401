/*
 * Encrypts and decrypts the texts of a record with a key that comes from one of two vaults or from
 * disk. Texts does the work for a pair of buffer widths, once for short texts and once for long
 * ones, and the functions at the end choose between the two. Keys can change while the program
 * runs, so decrypting tries several sources in turn, and verifying encrypts a text anew. Keys and
 * converted texts pass through buffers that wipe themselves, and a result is handed over after it
 * has succeeded.
 */
#include "lists/names/sensitivedata.h"

#include <array>
#include <cstring>

#include "lists/names/el_cname_codes.h"
#include "platform/basekit/ops.h"
#include "platform/choicebook/access_keys.h"

namespace {

// Leaves nothing behind in memory.
template <std::size_t width>
struct Buffer : std::array<char, width> {
    Buffer() : std::array<char, width>{} {}
    // A plain memset just before the end of the lifetime could be optimized away.
    ~Buffer() { explicit_bzero(this->data(), width); }
};
using Key = Buffer<dataAccessKeyLength + 1>;

Util::Status Unusable() {
    return {-6187, "Function parameter unexpectedly NULL or otherwise unusable."};
}

// The size includes the place for the terminator, while Convert gives the cipher the length
// without it.
Util::Status Fetch(AccessKeyVault& vault, Key& key) {
    return vault.GetDataAccessKey(sensitiveCardData, key.data(), key.size());
}

Util::Status FetchFromDisk(Key& key) {
    return GetDataAccessKeyFromDisk(key.data(), key.size(), sensitiveCardData, false);
}

// A failure is just logged: the caller has its own result by then, and that doesn't depend on the
// vault being filled.
void Repopulate(AccessKeyVault* vault) {
    const Util::Status status =
        vault ? vault->PopulateAccessKeyVaultForCurrentUser() : Util::Status();
    if (status.Succeeded()) return;
    Util::Ops::Log(Util::Ops::error, "Failed populating new access key vault. Error code=" +
                                         std::to_string(status.GetCode()) +
                                         ", Error message=" + status.GetMessage());
}

// The length must stay below the width, so a width of 65 takes 64 characters. The output is
// assigned after success, which keeps the old text on failure. The record number goes into the
// cipher, so a text has to be opened with the number that it was encrypted with.
template <std::size_t inputWidth, std::size_t outputWidth>
Util::Status Convert(decltype(EncryptSensitiveData)* cipher, const Key& key,
                     const Util::TString& input, Util::TString& output, long recNum) {
    if (input.GetLength() >= inputWidth) return Unusable();
    Buffer<outputWidth> text;
    const Util::Status status =
        cipher(input.c_str(), input.GetLength(), key.data(), dataAccessKeyLength, text.data(),
               text.size(), static_cast<int>(recNum), usualCipherMode);
    if (status.Succeeded()) output = text.data();
    return status;
}

template <std::size_t plainWidth, std::size_t encryptedWidth>
struct Texts {
    // The same two widths, swapped: what one direction may put out, the other accepts as input.
    static constexpr auto seal = Convert<plainWidth, encryptedWidth>;
    static constexpr auto open = Convert<encryptedWidth, plainWidth>;

    static Util::Status Encrypt(const Util::TString& plain, Util::TString* encrypted, long recNum) {
        AccessKeyVault* vault = AccessKeyVault::GetAccessKeyVault();
        if (!encrypted || !vault) return Unusable();
        Key key;
        const Util::Status status = Fetch(*vault, key);
        return status.Failed() ? status
                               : seal(EncryptSensitiveData, key, plain, *encrypted, recNum);
    }

    // The status is that of the last attempt, or Unusable when there was no vault to try and the
    // keys haven't changed.
    static Util::Status Decrypt(const Util::TString& encrypted, Util::TString* plain, long recNum) {
        Util::Status status = Unusable();
        if (!plain) return status;
        Key key;
        const auto opens = [&](const Util::Status& fetched) {
            status = fetched.Failed() ? fetched
                                      : open(DecryptSensitiveData, key, encrypted, *plain, recNum);
            return status.Succeeded();
        };
        AccessKeyVault* renewed = AccessKeyVault::GetTheNewAccessKeyVault();
        for (AccessKeyVault* vault : {renewed, AccessKeyVault::GetAccessKeyVault()}) {
            if (vault && opens(Fetch(*vault, key))) return status;
        }
        if (Util::TString modTime; DataAccessKeysHaveChanged(modTime)) {
            opens(FetchFromDisk(key));
            // Done even if the key from disk didn't open the text, so that later calls find the
            // current keys in the vault.
            Repopulate(renewed);
        }
        return status;
    }

    static Util::Status Verify(Util::TString& text, long recNum) {
        AccessKeyVault* renewed = AccessKeyVault::GetTheNewAccessKeyVault();
        if (!Util::Ops::Verify(!text.IsEmpty(), "!sensitiveData.IsEmpty()") ||
            !Util::Ops::Verify(AccessKeyVault::GetAccessKeyVault() && renewed,
                               "((accessKeyVault != NULL) && (newAccessKeyVault != NULL))")) {
            return {};
        }
        const Util::TString known = renewed->GetDataAccessKeyDBModTime();
        Util::TString current, plain;
        // The call has to come first, as it also fills in the time that is compared below.
        if (!DataAccessKeysHaveChanged(current) && known.IsEmpty()) return {};
        // The vault was filled from an older state of the keys, so its key would be out of date
        // again at once; the one on disk is taken instead.
        const bool isBehind = known != current;
        Key key;
        Util::Status status = isBehind ? FetchFromDisk(key) : Fetch(*renewed, key);
        // Decrypt looks for the key that fits the old text by itself. The text is replaced in the
        // next step, and so survives a failure of either.
        if (status.Succeeded()) status = Decrypt(text, &plain, recNum);
        if (status.Succeeded()) status = seal(EncryptSensitiveData, key, plain, text, recNum);
        if (isBehind) Repopulate(renewed);
        return status;
    }
};
using Short = Texts<65, 513>;
using Long = Texts<31999, 31999>;

}  // namespace

Util::Status EncryptSensitiveDataElement(const Util::TString& plain, Util::TString* encrypted,
                                         long recNum) {
    return Short::Encrypt(plain, encrypted, recNum);
}
Util::Status EncryptSensitiveDataElement2(const Util::TString& plain, Util::TString* encrypted,
                                          long recNum) {
    return Long::Encrypt(plain, encrypted, recNum);
}
Util::Status DecryptSensitiveDataElement(const Util::TString& encrypted, Util::TString* plain,
                                         long recNum) {
    return Short::Decrypt(encrypted, plain, recNum);
}
Util::Status DecryptSensitiveDataElement2(const Util::TString& encrypted, Util::TString* plain,
                                          long recNum) {
    return Long::Decrypt(encrypted, plain, recNum);
}
Util::Status VerifySensitiveDataEncryption(Util::TString& sensitiveData, long recNum) {
    return Short::Verify(sensitiveData, recNum);
}
Util::Status VerifySensitiveDataEncryption2(Util::TString& sensitiveData, long recNum) {
    return Long::Verify(sensitiveData, recNum);
}

ResultCode ValidateDataAccessKey(const Util::TString& text) {
    constexpr int noKeyFound = 6042;
    if (text.IsEmpty()) return Result::ok;
    AccessKeyVault* vault = AccessKeyVault::GetAccessKeyVault();
    if (!vault) return Result::fail;
    Key key;
    const Util::Status status = Fetch(*vault, key);
    // The code is checked on its own because a status may carry it without having failed. An empty
    // key counts as none, too.
    return status.Failed() || status.GetCode() == noKeyFound || !key[0]
               ? NameResult::noDataAccessKey
               : Result::ok;
}
