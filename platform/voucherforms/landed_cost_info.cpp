/*
 * Keeps one table of landed costs for the whole program and empties it when the company file
 * closes, so none reach another file.
 */
#include "platform/voucherforms/landed_cost_info.h"

#include "platform/hostframe/notifications.h"
#include "platform/toolbench/notify.h"

namespace {

class ForgetAtClose final : CNotify<CNotifyDataSystemClosed> {
    void OnNotify(const CNotifyDataSystemClosed*) override {
        LandedCostInfoMgr::GetInstance() = {};
    }
} forgetAtClose;

}  // namespace

LandedCostInfoMgr& LandedCostInfoMgr::GetInstance() {
    static LandedCostInfoMgr instance;
    return instance;
}
