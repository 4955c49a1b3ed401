/*
 * Keeps one cache for the whole process and hands it out only while a company file is active. The
 * notice that the file has closed empties it, so no value carries over into the next file.
 */
#include "platform/hostframe/global_values.h"

#include <cstdlib>
#include <type_traits>

#include "platform/filewarden/company_file.h"
#include "platform/hostframe/notifications.h"
#include "platform/toolbench/notify.h"

namespace {

CGlobalValueCache& Cache() {
    static CGlobalValueCache cache;
    return cache;
}

}  // namespace

struct ForgetGlobalValues final : CNotify<CNotifyDataSystemClosed> {
    void OnNotify(const CNotifyDataSystemClosed*) override { Cache().m_values.clear(); }
};
static ForgetGlobalValues forgetGlobalValues;

CGlobalValueCache* CGlobalValueCache::GetCache() {
    return DBMgr::DBManager::GetActiveFileMgr() ? &Cache() : nullptr;
}

std::string CGlobalValueCache::GetText(const std::string& key) const {
    const auto found = m_values.find(key);
    if (found == m_values.end()) return {};
    return std::visit(
        [](const auto& value) -> std::string {
            // Both integer types become decimal text, which lets GetNumber read them through
            // GetText: 7 turns into "7" and back into 7. Text without leading digits, or a missing
            // key, gives 0.
            if constexpr (std::is_arithmetic_v<std::remove_cvref_t<decltype(value)>>) {
                return std::to_string(value);
            } else {
                return value;
            }
        },
        found->second);
}

std::int32_t CGlobalValueCache::GetNumber(const std::string& key) const {
    return std::atoi(GetText(key).c_str());
}
