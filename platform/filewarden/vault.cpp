#include "platform/filewarden/vault.h"

#include <fcntl.h>
#include <sodium.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <fstream>
#include <utility>

#include "platform/basekit/codepage.h"
#include "platform/basekit/ops.h"
#include "platform/basekit/result.h"
#include "platform/formsmith/messages.h"

namespace DBMgr {
namespace {

constexpr std::size_t keySize = crypto_aead_xchacha20poly1305_ietf_KEYBYTES,
                      nonceSize = crypto_aead_xchacha20poly1305_ietf_NPUBBYTES,
                      tagSize = crypto_aead_xchacha20poly1305_ietf_ABYTES;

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

bool FromText(std::string_view text, std::string& bytes) {
    bytes.resize(text.size());
    std::size_t length = 0;
    const bool isSound =
        sodium_base642bin(Bytes(bytes), bytes.size(), text.data(), text.size(), nullptr, &length,
                          nullptr, sodium_base64_VARIANT_ORIGINAL) == 0;
    bytes.resize(length);
    return isSound;
}

std::string KeysFile(const std::string& companyFile) { return companyFile + ".keys"; }

}  // namespace

Util::Status Vault::ReadKeys() {
    if (!m_keys.empty()) return {};
    if (sodium_init() < 0) return {Result::fail, "Encryption can't be started."};
    std::ifstream file(KeysFile(m_companyFile));
    for (std::string line, key; std::getline(file, line);) {
        if (FromText(line, key) && key.size() == keySize) m_keys.push_back(key);
    }
    return {};
}

// Two programs may come here at the same time: the one whose file gets the name first has made the
// key for both.
Util::Status Vault::MakeKeys() {
    std::string key(keySize, '\0');
    randombytes_buf(key.data(), key.size());
    const std::string line = ToText(key) + "\n";

    // Whoever may open the company file may open the keys.
    struct stat company {};
    stat(m_companyFile.c_str(), &company);
    const std::string path = KeysFile(m_companyFile),
                      unfinished = path + "." + std::to_string(getpid());
    unlink(unfinished.c_str());
    const int file =
        open(unfinished.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
    bool isMade = file >= 0 && write(file, line.data(), line.size()) == ssize_t(line.size()) &&
                  fchmod(file, company.st_mode & 0666) == 0 && fsync(file) == 0;
    if (file >= 0) close(file);
    isMade = isMade && (link(unfinished.c_str(), path.c_str()) == 0 || errno == EEXIST);
    unlink(unfinished.c_str());
    if (isMade) ReadKeys().LogFailure();
    return m_keys.empty()
               ? Util::Status(Result::fail,
                              "The keys of the company file can't be kept. Check whether its folder "
                              "has room and may be written to, and the file \"" +
                                  path.substr(path.rfind('/') + 1) + "\" there.")
               : Util::Status();
}

Util::Status Vault::Seal(std::string_view text, std::string_view place, std::string& sealed) {
    sealed.clear();
    if (text.empty()) return {};
    Util::Status status = ReadKeys();
    if (status.Succeeded() && m_keys.empty()) status = MakeKeys();
    if (status.Failed()) return status;
    std::string bytes(nonceSize + text.size() + tagSize, '\0');
    randombytes_buf(bytes.data(), nonceSize);
    crypto_aead_xchacha20poly1305_ietf_encrypt(
        Bytes(bytes) + nonceSize, nullptr, Bytes(text), text.size(), Bytes(place), place.size(),
        nullptr, Bytes(bytes), Bytes(m_keys.front()));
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
        Util::Ops::MessageFunctor(5, 5,
                                  "Encrypted texts can't be read, such as " + std::string(place) +
                                      ". Their key isn't in the file \"" +
                                      KeysFile(m_companyFile) + "\".");
        std::string name;
        CodePage::FromUtf8(std::filesystem::path(KeysFile(m_companyFile)).filename().string(),
                           name);
        new DelayedWarnMsg(("Bank numbers and other encrypted entries can't be shown: their keys "
                            "are missing. Put the file \"" +
                            name + "\" back beside the company file, and open it again.")
                               .c_str());
    }
    return false;
}

}  // namespace DBMgr
