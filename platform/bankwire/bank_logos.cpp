/*
 * Keeps the logos in memory only, by the bank's number, and empties itself when told that the
 * company file is closed.
 */
#include "platform/bankwire/bank_logos.h"

#include <map>

#include "platform/hostframe/notifications.h"
#include "platform/toolbench/notify.h"

namespace {

// Each company file numbers its banks itself.
struct Logos final : CNotify<CNotifyDataSystemClosed> {
    void OnNotify(const CNotifyDataSystemClosed*) override { byBank.clear(); }

    std::map<std::uint32_t, Bitmap> byBank;
} logos;

}  // namespace

// Points into the map: valid until the file is closed, and a newer logo shows through it.
const Bitmap* GetBankBitmap(std::uint32_t bankId, TeskColor) {
    const auto found = logos.byBank.find(bankId);
    return found == logos.byBank.end() ? nullptr : &found->second;
}

void SetBankBitmap(std::uint32_t bankId, const Bitmap& logo) { logos.byBank[bankId] = logo; }
