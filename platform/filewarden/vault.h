// Texts that nobody can read who has only the company file, such as bank numbers: they are
// encrypted there. The keys lie in a file of their own beside it, "books.ovc.keys", which a copy of
// the company file has to take along.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/basekit/status.h"

namespace DBMgr {

class Vault {
  public:
    // The keys file is read, or made, with the first text.
    explicit Vault(const std::string& companyFile) : m_companyFile(companyFile) {}

    // The text as the company file keeps it. It belongs to one place there, such as a column and a
    // record number, and can't be read from any other. An empty text stays empty.
    Util::Status Seal(std::string_view text, std::string_view place, std::string& sealed);
    // False, and an empty text, when the text isn't from that place or its key is missing.
    bool Open(std::string_view sealed, std::string_view place, std::string& text);

  private:
    Util::Status ReadKeys();
    Util::Status MakeKeys();

    const std::string m_companyFile;
    std::vector<std::string> m_keys;  // the first one encrypts
    bool m_hasWarned = false;
};

}  // namespace DBMgr
