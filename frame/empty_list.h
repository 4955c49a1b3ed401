// The procedure of the lists that aren't built yet.
#pragma once

#include "platform/rollbook/list.h"

std::int64_t EmptyListProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                           std::int64_t lData2, std::int64_t lData3);
