#include "platform/filewarden/vault.h"

#include <fcntl.h>
#include <sodium.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <sstream>
#include <utility>

#include "platform/basekit/codepage.h"
#include "platform/basekit/ops.h"
#include "platform/basekit/result.h"
#include "platform/filewarden/company_file.h"
#include "platform/filewarden/side_files.h"
#include "platform/formsmith/messages.h"

namespace DBMgr {
namespace {

constexpr std::size_t keySize = crypto_aead_xchacha20poly1305_ietf_KEYBYTES,
                      nonceSize = crypto_aead_xchacha20poly1305_ietf_NPUBBYTES,
                      tagSize = crypto_aead_xchacha20poly1305_ietf_ABYTES;
constexpr std::size_t longestKeysFile = 64 << 10;

const unsigned char* Bytes(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}
unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

std::string ToText(const std::string& bytes) {
    constexpr int variant = sodium_base64_VARIANT_ORIGINAL;
    std::string text(sodium_base64_encoded_len(bytes.size(), variant), '\0');
    sodium_bin2base64(text.data(), text.size(), Bytes(bytes), bytes.size(), variant);
    text.pop_back();
    return text;
}

// What is told after the current operation, and keeps nobody from going on.
class MissingKeysNotice final : public AppMsg {
  public:
    explicit MissingKeysNotice(std::string text) : m_text(std::move(text)) {}
    void ProcessMsg() override { OVInfoMsgO(m_text.c_str()); }

  private:
    const std::string m_text;
};

// Blanks and line ends, as editors and mail programs add them, don't count.
bool FromText(std::string_view text, std::string& bytes) {
    bytes.resize(text.size());
    std::size_t length = 0;
    const bool isSound =
        sodium_base642bin(Bytes(bytes), bytes.size(), text.data(), text.size(), " \t\r", &length,
                          nullptr, sodium_base64_VARIANT_ORIGINAL) == 0;
    bytes.resize(length);
    return isSound;
}

std::string KeysFile(const std::string& companyFile) { return companyFile + SideFile::keys; }

const TableDefinition table("CREATE TABLE IF NOT EXISTS vault_keys (fingerprint TEXT PRIMARY KEY)");

std::string GetFingerprint(const std::string& key) {
    std::string hash(crypto_generichash_BYTES_MIN, '\0');
    crypto_generichash(Bytes(hash), hash.size(), Bytes(key), key.size(), nullptr, 0);
    return ToText(hash);
}

// Whether all that it has comes from people who may write the company file.
bool ReadFile(const std::string& companyFile, std::vector<std::string>& keys) {
    keys.clear();
    const std::string path = KeysFile(companyFile);
    const bool isFromWriters = SideFile::IsFromWriters(path, companyFile);
    // They may keep the keys elsewhere, behind a link.
    const int file =
        open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC | (isFromWriters ? 0 : O_NOFOLLOW));
    if (file < 0) return false;
    std::string text(longestKeysFile, '\0');
    text.resize(std::max<ssize_t>(read(file, text.data(), text.size()), 0));
    close(file);
    std::istringstream lines(text);
    for (std::string line, key; std::getline(lines, line);) {
        // Some editors put a mark before UTF-8.
        if (line.starts_with("\xEF\xBB\xBF")) line.erase(0, 3);
        if (FromText(line, key) && key.size() == keySize) keys.push_back(key);
    }
    return isFromWriters;
}

// Whose text lies at a place such as "accounts.bank_number 2". Empty for a row without a name.
std::string GetNameAt(Database& database, std::string_view place) {
    const std::string table(place.substr(0, place.find('.')));
    const std::size_t blank = place.find(' ');
    if (blank == place.npos) return {};
    Statement column = database.Prepare("SELECT 1 FROM pragma_table_info(?) WHERE name = 'name'");
    column.BindText(1, table);
    if (!column.Next()) return {};
    Statement named = database.Prepare("SELECT name FROM " + table + " WHERE rowid = ?");
    named.Bind(1, std::int64_t{std::atoi(std::string(place.substr(blank + 1)).c_str())});
    return named.Next() ? named.GetText(0) : "";
}

// A file that one may not read is neither empty nor another company's.
bool IsKeptFromUs(const std::string& path) {
    return faccessat(AT_FDCWD, path.c_str(), R_OK, AT_EACCESS) != 0 && errno == EACCES;
}

// By an empty keys file a person says that the keys are lost for good.
bool IsEmptyFile(const std::string& path) {
    std::error_code error;
    return std::filesystem::file_size(path, error) == 0;
}

bool IsKnown(Database& database, const std::string& key) {
    Statement known = database.Prepare("SELECT 1 FROM vault_keys WHERE fingerprint = ?");
    known.BindText(1, GetFingerprint(key));
    return known.Next();
}

// Another file beside the company file that has one of its keys, which isn't among those `here`. It
// is there after only one of the two files was renamed.
std::string FindRenamedKeys(Database& database, const std::string& companyFile,
                            const std::vector<std::string>& here) {
    const auto isMissing = [&](const std::string& key) {
        return std::ranges::find(here, key) == here.end() && IsKnown(database, key);
    };
    std::error_code error;
    std::filesystem::directory_iterator files(
        std::filesystem::path(companyFile).replace_filename("."), error);
    for (; !error && files != end(files); files.increment(error)) {
        const std::filesystem::path& file = files->path();
        std::vector<std::string> keys;
        if (file.extension() == SideFile::keys)
            ReadFile(std::filesystem::path(file).replace_extension().string(), keys);
        std::string name;
        if (std::ranges::any_of(keys, isMissing) &&
            CodePage::FromUtf8(file.filename().string(), name) == CodePage::Conversion::exact) {
            return "\"" + name + "\"";
        }
    }
    return {};
}

}  // namespace

std::string Vault::GetKeysName() const {
    std::string name;
    const std::string file = std::filesystem::path(KeysFile(m_companyFile)).filename().string();
    // A name with other letters than the application has couldn't be typed from the message.
    return CodePage::FromUtf8(file, name) == CodePage::Conversion::exact
               ? "the file \"" + name + "\""
               : "the file with the company file's name and \".keys\" at its end";
}

std::string Vault::AskForKeys() const {
    const std::string path = KeysFile(m_companyFile), name = GetKeysName();
    if (IsKeptFromUs(path)) {
        return "They are in " + name +
               ". You may not read it; its owner has to open the company file once.";
    }
    std::vector<std::string> here;
    ReadFile(m_companyFile, here);
    const std::string renamed = FindRenamedKeys(m_database, m_companyFile, here);
    const auto isKnown = [this](const std::string& key) { return IsKnown(m_database, key); };
    if (std::ranges::any_of(here, isKnown)) {
        return renamed.empty()
                   ? "Add the lines of an earlier copy of " + name + " to it, if there is one."
                   : "Add the lines of " + renamed + " to " + name + ".";
    }
    std::string advice = renamed.empty() ? "Put " + name + " back beside the company file."
                                         : "Copy " + renamed + " to " + name + ".";
    // Whoever empties or replaces a file that is there could lose other keys, even through a link.
    if (SideFile::Exists(path) && !IsEmptyFile(path)) {
        advice += " The one that is there doesn't fit. Rename it first.";
    } else if (renamed.empty()) {
        advice += " If it is lost for good, put an empty file of that name there.";
    }
    return advice;
}

Util::Status Vault::ReadKeys() {
    if (!m_keys.empty()) return {};
    if (sodium_init() < 0) return {Result::fail, "Encryption can't be started."};
    ReadFile(m_companyFile, m_keys);
    return {};
}

// The file appears whole or not at all, and takes the place of none but an empty one. What a killed
// program has left of it goes with the next try.
Util::Status Vault::MakeKey() {
    std::string key(keySize, '\0');
    randombytes_buf(key.data(), key.size());
    const std::string line = ToText(key) + "\n";

    const std::string path = KeysFile(m_companyFile), unfinished = path + ".new";
    unlink(unfinished.c_str());
    const int file =
        open(unfinished.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
    bool isMade = file >= 0 && write(file, line.data(), line.size()) == ssize_t(line.size());
    if (isMade) SideFile::ShareLike(m_companyFile, unfinished);
    isMade = isMade && fsync(file) == 0;
    if (file >= 0) close(file);
    if (isMade && IsEmptyFile(path)) unlink(path.c_str());
    isMade = isMade && SideFile::GiveName(unfinished, path);
    unlink(unfinished.c_str());
    if (!isMade) {
        return {Result::fail,
                "The keys of the company file can't be kept. Check whether its folder has room and "
                "may be written to, and " +
                    GetKeysName() + " there."};
    }
    m_keys = {key};
    return {};
}

// The key that encrypts. The transaction keeps two programs from making one at the same time.
Util::Status Vault::ChooseKey(std::string& key) {
    if (const Util::Status read = ReadKeys(); read.Failed()) return read;
    Statement known = m_database.Prepare("SELECT fingerprint FROM vault_keys");
    bool hasKeys = false;
    while (known.Next()) {
        hasKeys = true;
        const auto found = std::ranges::find(m_keys, known.GetText(0), GetFingerprint);
        if (found == m_keys.end()) continue;
        key = *found;
        return {};
    }
    if (known.GetStatus().Failed()) return known.GetStatus();

    // A file of an earlier version has no fingerprints, only texts that can't be read.
    const std::string path = KeysFile(m_companyFile);
    const bool areAway = hasKeys || (m_keys.empty() && (m_hasWarned || IsKeptFromUs(path)));
    if (areAway && !IsEmptyFile(path)) {
        m_keys.clear();
        return {Result::fail,
                "Bank numbers and other encrypted entries can't be saved without the keys. " +
                    AskForKeys()};
    }
    const bool areFromWriters = ReadFile(m_companyFile, m_keys);
    if (areAway || m_keys.empty()) {
        if (const Util::Status made = MakeKey(); made.Failed()) return made;
    } else if (!areFromWriters) {
        // It could be the key of somebody who may only read the company file.
        m_keys.clear();
        return SideFile::RefuseForeign(path);
    }
    key = m_keys.front();
    Statement note = m_database.Prepare("INSERT INTO vault_keys (fingerprint) VALUES (?)");
    note.BindText(1, GetFingerprint(key));
    return note.Run();
}

Util::Status Vault::Seal(std::string_view text, std::string_view place, std::string& sealed) {
    sealed.clear();
    if (text.empty()) return {};
    std::string key;
    if (const Util::Status status = ChooseKey(key); status.Failed()) return status;
    std::string bytes(nonceSize + text.size() + tagSize, '\0');
    randombytes_buf(bytes.data(), nonceSize);
    crypto_aead_xchacha20poly1305_ietf_encrypt(Bytes(bytes) + nonceSize, nullptr, Bytes(text),
                                               text.size(), Bytes(place), place.size(), nullptr,
                                               Bytes(bytes), Bytes(key));
    sealed = ToText(bytes);
    return {};
}

bool Vault::Open(std::string_view sealed, std::string_view place, std::string& text) {
    text.clear();
    if (sealed.empty()) return true;
    std::string bytes;
    ReadKeys().LogFailure();
    if (FromText(sealed, bytes) && bytes.size() >= nonceSize + tagSize) {
        text.resize(bytes.size() - nonceSize - tagSize);
        for (const std::string& key : m_keys) {
            if (crypto_aead_xchacha20poly1305_ietf_decrypt(
                    Bytes(text), nullptr, nullptr, Bytes(bytes) + nonceSize,
                    bytes.size() - nonceSize, Bytes(place), place.size(), Bytes(bytes),
                    Bytes(key)) == 0) {
                return true;
            }
        }
    }
    text.clear();
    if (!std::exchange(m_hasWarned, true)) {
        const std::string owner = GetNameAt(m_database, place);
        const std::string example = owner.empty() ? "" : ", such as those of \"" + owner + "\",";
        Util::Ops::Log(Util::Ops::hardError, "Encrypted entries" + example +
                                                 " can't be read. Their key isn't in the file \"" +
                                                 KeysFile(m_companyFile) + "\".");
        new MissingKeysNotice("Bank numbers and other encrypted entries" + example +
                              " can't be shown without the keys. " + AskForKeys() +
                              " Then open it again.");
    }
    return false;
}

}  // namespace DBMgr
