// Whether the open company file is still what this program has read. Ask before judging by what the
// file has, or seems to lack: a failure says what a person can do.
#pragma once

#include "platform/basekit/status.h"

namespace DBMgr {

// Also a success while no file is open.
Util::Status LookAtFile();

}  // namespace DBMgr
