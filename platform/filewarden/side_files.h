// The files that lie beside a company file, for this folder alone. Each bears the company file's
// name with an ending of its own. The folder may be shared, so what is found under such a name
// isn't trusted to be ours.
#pragma once

#include <string>
#include <vector>

#include "platform/basekit/status.h"

namespace DBMgr::SideFile {

inline constexpr char keys[] = ".keys", users[] = "-users", locks[] = "-locks";
// What the database system keeps beside the company file, and beside that of the locks.
inline constexpr char log[] = "-wal", logIndex[] = "-shm", journal[] = "-journal";

// The company file and all that may lie beside it.
std::vector<std::string> GetAllFiles(const std::string& companyFile);

// False for a link, by which somebody could lead us to a file that is none of the company's.
bool IsPlain(const std::string& path);

// Whether what the open file holds can only come from those who may write the company file. The
// folder may be open to more people, who could put a file there or rename one.
bool IsFromWriters(int file, const std::string& companyFile);
// Refuses a company file beside which lies a log of somebody else: the database would take over
// what it says.
Util::Status CheckLogs(const std::string& companyFile);
// "books.ovw.keys" and what to do about it.
Util::Status RefuseForeign(const std::string& path);

// Gives a plain file of this user the company file's group, and lets those read and write it who
// may open the company file, which is to say write it. Nobody else gets any right.
void ShareLike(const std::string& companyFile, const std::string& path);

// Makes the name that a file has just got outlast a failure of the power.
void KeepName(const std::string& path);

}  // namespace DBMgr::SideFile
