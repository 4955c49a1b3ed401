// The files that lie beside a company file, for this folder alone. Each bears the company file's
// name with an ending of its own. The folder may be shared, so what is found under such a name
// isn't trusted to be ours.
#pragma once

#include <string>
#include <vector>

#include "platform/basekit/status.h"

namespace DBMgr::SideFile {

inline constexpr char keys[] = ".keys", users[] = "-users", locks[] = "-locks";
// What the database system takes over that it finds beside a database: the journal of a
// transaction, and the log that files of earlier versions have.
inline constexpr char journal[] = "-journal", log[] = "-wal";

// The company file and all that may lie beside it.
std::vector<std::string> GetAllFiles(const std::string& companyFile);

// Also for a link that leads nowhere.
bool Exists(const std::string& path);
bool HasContent(const std::string& path);

// Whether what lies there can only come from those who may write the company file.
bool IsFromWriters(const std::string& path, const std::string& companyFile);
// "books.ovw.keys" and what to do about it.
Util::Status RefuseForeign(const std::string& path);

// Opens a file, or makes it, that everybody can write who can write the company file. Negative on
// failure.
int OpenLike(const std::string& companyFile, const std::string& path, int flags = 0);
// Makes one that nothing may have the name of yet. It outlasts a failure of the power.
bool MakeLike(const std::string& companyFile, const std::string& path);
// Gives a plain file of this user the company file's group, and lets those read and write it who
// may open the company file, which is to say write it. Nobody else gets any right.
void ShareLike(const std::string& companyFile, const std::string& path);

// Makes the journal of a company file that is being opened, before somebody else can put one there.
// Refuses one that is there and may be a stranger's: the database would take over what it says.
Util::Status TakeJournal(const std::string& companyFile);
// For the last one who closes it.
void RemoveJournal(const std::string& companyFile);

// Gives a finished file its name, which nothing may have yet. It outlasts a failure of the power.
bool GiveName(const std::string& file, const std::string& name);

}  // namespace DBMgr::SideFile
