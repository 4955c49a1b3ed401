// What a library keeps in the company file beside the lists is brought up to date with them.
#pragma once

#include "platform/toolbench/approve.h"

// Asked inside the transaction that upgrades a file, after the lists. A refusal leaves the file as
// it was.
struct ApproveDataUpgrade {
    int m_fileVersion;
};
