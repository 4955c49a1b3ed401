// Giving back the memory of a list that the company has stopped using. Its rows have to stay as
// long as the file is open, since elements point to them and other lists go on naming its records.
#pragma once

#include "platform/rollbook/list_cache.h"

// Frees the list's orders. One that is asked for is made anew.
inline void UnLoad(EdListTag& list) {
    if (ListCache* cache = list.GetCache()) cache->ForgetOrders();
}

// Makes an unloaded list ready to be shown: its rows as the file has them now, in their order.
inline Util::Status InitCacheBuffer(EdListTag& list) {
    const Util::Status status = list.GetCache() ? list.GetCache()->Refresh() : Util::Status();
    if (status.Succeeded()) list.GetIndex();
    return status;
}
