/*
 * Holds one flag that is false at the start and again once the company file closes, so the next
 * file doesn't inherit it.
 */
#include "platform/hostframe/review_copy.h"

#include "platform/hostframe/notifications.h"
#include "platform/toolbench/notify.h"

namespace {

bool isReviewCopy = false;

class EndAtClose final : CNotify<CNotifyDataSystemClosed> {
    void OnNotify(const CNotifyDataSystemClosed*) override { isReviewCopy = false; }
} endAtClose;

}  // namespace

bool IsReviewCopy() { return isReviewCopy; }
void SetReviewCopy(bool is) { isReviewCopy = is; }
