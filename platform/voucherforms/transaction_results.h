// Tells a person why a transaction has refused something.
#pragma once

#include "platform/entryline/item_target.h"
#include "platform/entrymill/unit_conversions.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/texts.h"

// Results that aren't failures pass silently. Two codes have a text of their own, and any other
// failure gets the general one. The enumerators are positions in the string list, so their order
// has to match it.
inline void TxnHandleReturn(ResultCode result, const CTransaction*, FormWinTag*, int) {
    constexpr int texts = 14546;
    enum { refused = 1, quantityTooLarge, lessThanDelivered };
    if (!Result::Failed(result)) return;
    const int entry = result == quantityNotAllowed             ? quantityTooLarge
                      : result == TxnResult::lessThanDelivered ? lessThanDelivered
                                                               : refused;
    OVWarnMsgO(Text(texts, entry).c_str());
}
