/*
 * Makes, stores and reads the company's data access key, and encrypts and decrypts texts with a
 * key. When the current vault is asked while empty, it reads the key from the file; ReadKey looks
 * for a row that the company's vault can open and, if there is none, stores a new one inside a
 * transaction. Both shared vaults and the key made last live in one static object, which forgets
 * them when the data system closes. The two cipher functions use none of that state: their caller
 * passes the key.
 */
#include "platform/choicebook/access_keys.h"

#include <sodium.h>

#include <vector>

#include "platform/filewarden/company_file.h"
#include "platform/hostframe/notifications.h"
#include "platform/toolbench/notify.h"

namespace {

using Bytes = std::vector<unsigned char>;
constexpr std::size_t nonceSize = crypto_aead_xchacha20poly1305_ietf_NPUBBYTES,
                      tagSize = crypto_aead_xchacha20poly1305_ietf_ABYTES;
constexpr int base64 = sodium_base64_VARIANT_ORIGINAL;
constexpr char place[] = "data_access_keys";

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS data_access_keys (id INTEGER PRIMARY KEY, sealed TEXT NOT NULL)");

struct Keys final : CNotify<CNotifyDataSystemClosed> {
    void OnNotify(const CNotifyDataSystemClosed*) override {
        // If `made` outlived its file, StoreKey would put the same key into the next company's
        // file.
        current = renewed = {};
        made.clear();
    }
    AccessKeyVault current, renewed;
    // It is written again when the transaction that made it was rolled back.
    std::string made;
} keys;

const unsigned char* AsBytes(const char* text) {
    return reinterpret_cast<const unsigned char*>(text);
}

Util::Status Put(const std::string& text, char* output, std::size_t size) {
    // The terminator needs a place as well: a key of 128 digits fits in 129 characters, not in
    // 128. A refused text leaves the output untouched.
    if (text.size() >= size) return {Result::invalidArgument, "The text is too long."};
    output[text.copy(output, size)] = 0;
    return {};
}

// The newest one that the company's vault can open; none leaves the key empty.
Util::Status FindKey(IDBManager& file, std::string& key, std::string& modTime) {
    DBMgr::Statement rows =
        DBMgr::Prepare("SELECT id, sealed FROM data_access_keys ORDER BY id DESC");
    // Rows that the vault can't open are passed over. Despite its name, `modTime` gets the row's
    // id as a text. A failed read ends the loop just as the last row does, so only the status
    // returned below tells them apart.
    while (key.empty() && rows.Next()) {
        if (file.GetVault().Open(rows.GetText(1), place, key)) modTime = rows.GetText(0);
    }
    return rows.GetStatus();
}

Util::Status StoreKey(IDBManager& file) {
    if (sodium_init() < 0) return {Result::fail, "Encryption can't be started."};
    if (keys.made.empty()) {
        // 64 random bytes give 128 hexadecimal digits, and the array for them has one more place
        // for the terminator.
        unsigned char random[dataAccessKeyLength / 2];
        randombytes_buf(random, sizeof random);
        char digits[dataAccessKeyLength + 1];
        keys.made = sodium_bin2hex(digits, sizeof digits, random, sizeof random);
    }
    std::string sealed;
    const Util::Status status = file.GetVault().Seal(keys.made, place, sealed);
    if (status.Failed()) return status;
    DBMgr::Statement insert = DBMgr::Prepare("INSERT INTO data_access_keys (sealed) VALUES (?)");
    insert.BindText(1, sealed);
    return insert.Run();
}

// Usually the first search is enough and no transaction is begun. When the file has no usable key,
// this writes one, so even a caller that only wants to compare keys can change the file.
Util::Status ReadKey(std::string& key, std::string& modTime) {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!file) return DBMgr::RefuseWithoutFile();
    Util::Status status = FindKey(*file, key, modTime);
    if (status.Failed() || !key.empty()) return status;
    // Another user may be making one.
    DBMgr::DMTransactionHelper transaction;
    status = transaction.GetStatus();
    if (status.Succeeded()) status = FindKey(*file, key, modTime);
    if (status.Succeeded() && key.empty()) status = StoreKey(*file);
    // Reading the row back gives the caller its id along with the key.
    if (status.Succeeded()) status = FindKey(*file, key, modTime);
    return status.Succeeded() ? transaction.Commit() : status;
}

// The cipher takes 32 bytes, while a data access key has 128 digits, so a hash brings a key of any
// length to that size. Texts that are already encrypted depend on this step: with another hash
// they could no longer be read.
Bytes CipherKey(const char* key, std::size_t length) {
    Bytes hash(crypto_aead_xchacha20poly1305_ietf_KEYBYTES);
    crypto_generichash(hash.data(), hash.size(), AsBytes(key), length, nullptr, 0);
    return hash;
}

}  // namespace

AccessKeyVault* AccessKeyVault::GetAccessKeyVault() {
    return DBMgr::DBManager::GetActiveFileMgr() ? &keys.current : nullptr;
}

AccessKeyVault* AccessKeyVault::GetTheNewAccessKeyVault() {
    return DBMgr::DBManager::GetActiveFileMgr() ? &keys.renewed : nullptr;
}

Util::Status AccessKeyVault::PopulateAccessKeyVaultForCurrentUser() {
    // Read into a vault of its own first, so that a failure leaves the old key and its id together
    // as they were.
    AccessKeyVault read;
    const Util::Status status = ReadKey(read.m_key, read.m_modTime);
    if (status.Succeeded()) *this = read;
    return status;
}

Util::Status AccessKeyVault::GetDataAccessKey(SensitiveDataType, char* key, std::size_t size) {
    if (m_key.empty()) {
        // Only the current vault fills itself. The new one has to be populated by its user, or it
        // would quietly take a key that nobody had asked it to fetch.
        if (this != &keys.current) return {Result::fail, "The vault has no key."};
        if (const auto read = PopulateAccessKeyVaultForCurrentUser(); read.Failed()) return read;
    }
    return Put(m_key, key, size);
}

bool DataAccessKeysHaveChanged(Util::TString& modTime) {
    std::string key, time;
    if (ReadKey(key, time).Failed()) return false;
    modTime = time.c_str();
    // If the current vault read row 3 and the newest usable row is now 4, the answer is true and
    // `modTime` is "4". A current vault that has read nothing yet has nothing to differ from.
    const Util::TString known = keys.current.GetDataAccessKeyDBModTime();
    return !known.IsEmpty() && known != modTime;
}

Util::Status GetDataAccessKeyFromDisk(char* key, std::size_t size, SensitiveDataType type, bool) {
    AccessKeyVault vault;
    const Util::Status status = vault.PopulateAccessKeyVaultForCurrentUser();
    return status.Succeeded() ? vault.GetDataAccessKey(type, key, size) : status;
}

Util::Status EncryptSensitiveData(const char* input, std::size_t length, const char* key,
                                  std::size_t keyLength, char* output, std::size_t size, int recNum,
                                  AESMode) {
    if (length == 0) return Put("", output, size);
    // The record number is not part of the encrypted text but is authenticated with it, so
    // decryption under another number fails.
    const std::string owner = std::to_string(recNum);
    // The nonce comes first, then the encrypted text and its tag. A text of 16 characters makes 24
    // + 16 + 16 = 56 bytes, which are 76 characters in base64, so the output needs room for 77.
    Bytes bytes(nonceSize + length + tagSize);
    randombytes_buf(bytes.data(), nonceSize);
    crypto_aead_xchacha20poly1305_ietf_encrypt(
        bytes.data() + nonceSize, nullptr, AsBytes(input), length, AsBytes(owner.c_str()),
        owner.size(), nullptr, bytes.data(), CipherKey(key, keyLength).data());
    std::vector<char> text(sodium_base64_encoded_len(bytes.size(), base64));
    return Put(sodium_bin2base64(text.data(), text.size(), bytes.data(), bytes.size(), base64),
               output, size);
}

Util::Status DecryptSensitiveData(const char* input, std::size_t length, const char* key,
                                  std::size_t keyLength, char* output, std::size_t size, int recNum,
                                  AESMode) {
    if (length == 0) return Put("", output, size);
    const std::string owner = std::to_string(recNum);
    Bytes bytes(length);
    std::size_t count = 0;
    // The order matters: the count is compared with the nonce and tag before they are subtracted,
    // because an unsigned difference would wrap around. The next test leaves a place for the
    // terminator, so 56 bytes, which hold 16 characters, need an output of at least 17.
    const bool isRead = sodium_base642bin(bytes.data(), length, input, length, nullptr, &count,
                                          nullptr, base64) == 0 &&
                        count >= nonceSize + tagSize && count - nonceSize - tagSize < size &&
                        crypto_aead_xchacha20poly1305_ietf_decrypt(
                            reinterpret_cast<unsigned char*>(output), nullptr, nullptr,
                            bytes.data() + nonceSize, count - nonceSize, AsBytes(owner.c_str()),
                            owner.size(), bytes.data(), CipherKey(key, keyLength).data()) == 0;
    if (!isRead) return {Result::fail, "The text can't be decrypted."};
    output[count - nonceSize - tagSize] = 0;
    return {};
}
