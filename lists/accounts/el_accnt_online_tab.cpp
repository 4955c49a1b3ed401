// The tab of the edit form with the online services of an account.
#include "lists/accounts/el_accnt.h"

std::int64_t OnlineTabFormProc(FormMgrTag*, FormEventType, FormObjTag*, short, std::int64_t,
                               std::int64_t) {
    return 0;
}

ResultCode CAccnt::CheckOnlineInfo(FormWinTag*, void*) { return Result::ok; }
