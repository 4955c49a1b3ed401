// Texts that nobody can read who has only the company file, such as bank numbers: they are
// encrypted there. The keys lie in a file of their own beside it, "books.ovw.keys", which a copy of
// the company file has to take along. The company file knows its keys by their fingerprints, and
// takes no new texts while they are away: those would be lost when the keys are put back.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/basekit/status.h"

namespace DBMgr {

class Database;

class Vault {
  public:
    // The keys file is read, or made, with the first text.
    Vault(const std::string& companyFile, Database& database)
        : m_companyFile(companyFile), m_database(database) {}

    // The text as the company file keeps it. It belongs to one place there, such as a column and a
    // record number, and can't be read from any other. An empty text stays empty. Call it in the
    // transaction that writes the text.
    Util::Status Seal(std::string_view text, std::string_view place, std::string& sealed);
    // False, and an empty text, when the text isn't from that place or its key is missing.
    bool Open(std::string_view sealed, std::string_view place, std::string& text);

  private:
    Util::Status ReadKeys();
    Util::Status MakeKey();
    Util::Status ChooseKey(std::string& key);
    // As people read it.
    std::string GetKeysName() const;
    // What to do about keys that are missing.
    std::string AskForKeys() const;

    const std::string m_companyFile;
    Database& m_database;
    std::vector<std::string> m_keys;
    bool m_hasWarned = false;
};

}  // namespace DBMgr
