// Where preferences and lists meet: none names an element that is gone.
#include "platform/choicebook/approval.h"
#include "platform/choicebook/employee_template.h"
#include "platform/choicebook/preference_table.h"
#include "platform/choicebook/stored_texts.h"
#include "platform/filewarden/active_file.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/refusals.h"
#include "platform/wageworks/employee_data.h"

namespace {

// Puts an empty reference of the same list type wherever the preferences name the deleted element.
// This happens while the deletion is being told, so it belongs to the same transaction.
class ForgetDeleted final : CNotify<CNotifyDataEdListElement> {
    void OnNotify(const CNotifyDataEdListElement* change) override {
        // Another user's program has itself written what follows from its deletion, so doing it
        // here would write the preferences twice.
        if (change->m_kind != elementDeleted || !change->m_element || change->m_isForeign) return;
        const ElementRef deleted(*change->m_element);
        const PrefsTag* preferences = PrefGetPrefHandle();
        if (!preferences || !preferences->Names(deleted)) return;
        const ElementRef none(deleted.GetEdListType());
        const Util::Status status = PrefsChange([&](PrefsTag& all) { all.Replace(deleted, none); });
        // OnNotify has no result to return, so the failure is handed to the database instead.
        if (status.Failed()) ActiveDatabase().Doom(status);
    }
} forgetDeleted;

// Another user may have deleted an element since it was chosen.
Util::Status CheckIsThere(OvEnumerations::EdListTypeType type, int recNum) {
    EdListTag* list = EdListTypeToList(type);
    // A number of 0 or less names nothing, and without a list or its cache there is nothing to
    // check against; both pass.
    if (recNum <= 0 || !list || !list->GetCache()) return {};
    if (EdListHasElement(list, recNum)) return {};
    // The record is read again just for its name; if that fails, the refusal carries an empty one.
    const auto gone = EdListInstantiateClass(list, recNum, featurePlain);
    return Refuse(Refusal::namesDeleted, gone ? gone->GetName() : "", list);
}

// Checks just the references that a change introduces: when a value goes from record 7 to record
// 12, 12 is looked up and 7 is not. A value that stays the same passes even if its element is
// gone.
class CheckNewlyNamed final : Approve<ApprovePrefsChange> {
    void OnApprove(Util::Status& status, const ApprovePrefsChange* change) override {
        const auto& [before, after] = *change;
        // Reads the status by reference, so after the first refusal it answers false for the
        // remaining names and that refusal is not overwritten.
        const auto differs = [&](const std::string& name) {
            return status.Succeeded() && before.GetText(name) != after.GetText(name);
        };
        for (const Preference& preference : GetPreferences()) {
            if (preference.kind != Preference::element) continue;
            for (int slot = 0; slot < preference.CountValues(); ++slot) {
                const std::string name = preference.GetNameOfValue(slot);
                if (!differs(name)) continue;
                // A text that gives no number becomes 0, which CheckIsThere lets pass as naming no
                // element.
                const int recNum = StoredText::ReadNumber(after.GetText(name)).value_or(0);
                status = CheckIsThere(preference.list, recNum);
            }
        }
        if (!differs(EmpTemplate::preference)) return;
        EmpType payroll;
        after.CopyFromEmpTemplate(payroll);
        // The template is one preference with many references, so each is compared with the former
        // template by itself. The callback can't end the iteration, hence the test of the status
        // at its start.
        payroll.ForEachReference([&](OvEnumerations::EdListTypeType list, std::int32_t& recNum) {
            // What older files name all the same keeps nobody from changing the rest.
            if (status.Failed() || EmpTemplate::Names(before, ElementRef(list, recNum))) return;
            status = CheckIsThere(list, recNum);
        });
    }
} checkNewlyNamed;

}  // namespace
