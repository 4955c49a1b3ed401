// What keeps the open form of a name in step with changes that are made elsewhere.
#include "lists/currency/home_currency.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/el_cname_form.h"
#include "lists/names/el_name_employee_form.h"
#include "lists/names/el_name_form.h"
#include "lists/names/el_name_form_sections.h"
#include "lists/names/name_form_objects.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/table.h"
#include "platform/formsmith/tabs.h"
#include "platform/hostframe/app_msg.h"
#include "platform/rollbook/custom_field_tables.h"
#include "platform/rollbook/places.h"
#include "platform/wageworks/employee_pay_items.h"
#include "platform/wageworks/employee_updates.h"

using namespace OvEnumerations;
using namespace NameForm;

namespace {

// It hears nothing once its form is being closed.
template <class Data>
class FormSubscriber : public CNotify<Data> {
  public:
    // The name is taken from the form once and kept as a reference, so the form must already have
    // its name when a subscriber is made, and that name must outlive it.
    explicit FormSubscriber(FormWinTag* form)
        : m_form(form), m_name(*CName::GetNameFromFormWin(form)) {}

  protected:
    bool IsEmployeeForm() const {
        return m_form->id == employeeForm || m_form->id == requiredInfoForm;
    }
    void ShowCurrency() const {
        // Forms without a currency field are left alone, so callers needn't know which form they
        // serve.
        if (!m_form->Find(currencyField)) return;
        InitNameBalanceFields(m_form);
        InitNameCurrencyFields(m_form);
    }
    FormWinTag* const m_form;
    CName& m_name;

  private:
    virtual void Follow(const Data& data) = 0;
    // Being final, this is the one way to Follow, and no subscriber can skip the test. The test
    // itself reads the form, so a subscriber must not outlast the form's memory.
    void OnNotify(const Data* data) final {
        if (m_form->IsOpen()) Follow(*data);
    }
};

// Shows the name as others have left it, unless it is being changed here.
struct ElNameEdListChanged final : FormSubscriber<CNotifyDataEdListElementForUI>,
                                   std::enable_shared_from_this<ElNameEdListChanged> {
    using FormSubscriber::FormSubscriber;

    void Follow(const CNotifyDataEdListElementForUI& change) override {
        if (!change.m_list) return;
        const bool isOfPayItems = IsEmployeeForm() && change.m_list->m_type == EL_PAYITEM;
        // The notice comes while the merge is still under way and may yet fail. So nothing is
        // closed here; a message looks at the outcome later. The weak pointer works only because
        // SubscribeNameForm holds this object in a shared one.
        if (change.m_kind == elementMerging && isOfPayItems && change.m_element &&
            HasPayItem(change.m_element->GetRecNum())) {
            new AfterMerge(weak_from_this(), *change.m_element);
        }
        if (change.m_kind != elementChanged) return;
        if (isOfPayItems) Refresh(m_form, payItemTables);
        // A change that names no element concerns the whole list, and so this name too.
        const bool isAboutIt =
            change.m_list == m_name.GetList() && (!change.m_element || *change.m_element == m_name);
        // All of these must hold before the form is restarted, since a restart would throw away
        // entries under a write lock or disturb a save. A name that isn't out of date needs no
        // restart.
        if (isAboutIt && m_name.IsNotNew() && !m_name.IsWriteLocked() && !m_name.IsBeingSaved() &&
            m_name.GetOldEditData()->IsRefDataOutOfDate(0)) {
            Restart();
        }
    }
    void Restart() const {
        // The page is noted before the restart and chosen again after it, so the person stays
        // where they were. Page 0 needs no choosing. The edit state is renewed before the form,
        // which is then set up from fresh values.
        const short tab = FOTabGetActiveTab(m_form->Find(employeeTabs));
        m_name.FeatureSpecialSetup();
        m_name.ReinitEditState(CName::GetNameEditStateFromFormWin(m_form), 0);
        EdListRestartForm(m_form);
        if (m_form->id == employeeForm && tab != 0) m_name.ChooseEmployeeFormTab(m_form, tab, 0);
    }
    bool HasPayItem(int payItem) const {
        // FindPayItem gives a position, so 0 is already a hit and only a negative result means
        // that the item isn't used. All three groups have to be searched.
        const EmpType& payroll = CPayrollEmployee::DownCast(m_name).Payroll();
        return FindPayItem(payroll.earnings, payItem) >= 0 ||
               FindPayItem(payroll.customItems, payItem) >= 0 ||
               FindPayItem(payroll.localItems, payItem) >= 0;
    }

    // A later save would name an item that is gone. A merge that has failed leaves the form open.
    class AfterMerge final : public AppMsg {
      public:
        // Keeps the list and the record number instead of the element, which may be gone by the
        // time the message is processed.
        AfterMerge(std::weak_ptr<ElNameEdListChanged> subscriber,
                   const CAbstractEdListElement& payItem)
            : m_subscriber(std::move(subscriber)),
              m_list(payItem.GetList()),
              m_payItem(payItem.GetRecNum()) {}
        void ProcessMsg() override {
            constexpr int payItemMerged = 565;
            // An item that is still in its list wasn't merged away, so the employee's record
            // remains valid and the form stays open.
            if (!FindForm() || EdListHasElement(m_list, m_payItem)) return;
            OVWarnMsgO(payItemMerged);
            // Other messages may have closed it while the warning was open.
            if (FormWinTag* form = FindForm()) FormWinClose(form, saveNothing, 0);
        }

      private:
        // Looks anew at each call whether the subscriber is alive and its form open, so a result
        // must not be kept across anything that lets other messages run.
        FormWinTag* FindForm() const {
            const auto subscriber = m_subscriber.lock();
            return subscriber && subscriber->m_form->IsOpen() ? subscriber->m_form : nullptr;
        }

        // Weak, so that a waiting message doesn't keep the subscriber of a closed form alive.
        const std::weak_ptr<ElNameEdListChanged> m_subscriber;
        EdListTag* const m_list;
        const int m_payItem;
    };
};

// The name's balance and the total of its estimates follow from the lines of the transactions, so
// the form takes them from the file and does no sums of its own.
struct ElNameTransChanged final : FormSubscriber<CNotifyDataEdListElementForUI> {
    using FormSubscriber::FormSubscriber;

    void Follow(const CNotifyDataEdListElementForUI& change) override {
        if (change.m_kind != elementMaintained || change.m_list != m_name.GetList() ||
            !change.m_element || m_name.IsNew() || m_name.IsBeingSaved() ||
            !m_name.IsMultiCurrencySupported()) {
            return;
        }
        // A transaction of a related name counts too, if IsDescendant ties that name to this one.
        if (*change.m_element != m_name && !change.m_element->IsDescendant(m_name)) return;
        // The record is read again first; shown the other way round, the fields would still have
        // the old balance.
        m_name.InternalDataRefresh();
        ShowCurrency();
    }
};

struct ElNamePrefsChanged final : FormSubscriber<CNotifyDataPrefsChanged> {
    using FormSubscriber::FormSubscriber;

    void Follow(const CNotifyDataPrefsChanged& change) override {
        if (IsEmployeeForm()) EmpFormOnPreferenceChanged(NAME_EMPLOYEE + 1, m_form, &change);
        NameFormSteps(m_name).HideShowClassUI(m_form);
        if (m_name.IsMultiCurrencySupported() &&
            AreCurrenciesChanged(*change.m_hOldPrefs, *change.m_hNewPrefs)) {
            // The name follows the new home currency before its fields are set up again, and the
            // redraw comes last so that it shows both.
            FollowHomeCurrencyInForm(m_name, change, m_currencyFollower);
            ShowCurrency();
            FormMgrRefresh(m_form, 1);
        }
        // Only a switch of this preference matters, so other changes leave the 1099 parts of the
        // form untouched.
        if (change.m_hOldPrefs->GetUse1099() != change.m_hNewPrefs->GetUse1099()) {
            Update1099UI(m_form);
        }
    }

  private:
    HomeCurrencyFollower m_currencyFollower;
};

struct ElNameCustFieldChanged final : FormSubscriber<CNotifyDataCustomFieldsChanged> {
    using FormSubscriber::FormSubscriber;

    void Follow(const CNotifyDataCustomFieldsChanged&) override {
        // Indexed by the type of the name, so the rows must stand in the order of the type
        // numbers, with the employee last. The test against NAME_EMPLOYEE below keeps other types
        // from reading past the end.
        constexpr std::pair<short, short> pages[] = {{customerTabs, customerMorePage},
                                                     {vendorTabs, vendorMorePage},
                                                     {employeeTabs, employeeMorePage}};
        constexpr int besideRequiredInfo = 3;
        const EdListTag* list = m_name.GetList();
        CustomFieldsSetLabels(list, m_name.GetView(), m_form, &m_name);
        if (m_name.GetType() <= NAME_EMPLOYEE) {
            const auto [tabs, page] = pages[m_name.GetType()];
            CustomFieldsShowLabels(
                list, m_name.GetView(), tabs, page, m_form,
                m_form->id == requiredInfoForm ? besideRequiredInfo : customFieldsOnPage);
        }
        FormMgrRefresh(m_form, 1);
    }
};

// The form is set up again around what the person has entered.
struct ELEmployeeEdlistChanged final : FormSubscriber<CNotifyEmployeeUpdatedByTxn> {
    using FormSubscriber::FormSubscriber;

    void Follow(const CNotifyEmployeeUpdatedByTxn& update) override {
        // Serves only a name that is locked for editing here; for an unlocked one that is out of
        // date there is Restart in ElNameEdListChanged.
        if (!update.m_employee || *update.m_employee != m_name || !m_name.IsWriteLocked()) return;
        m_name.InternalDataRefresh();
        m_name.GetList()->Send(ELMSG_SET_FORM_TITLE, m_name.GetView(), m_form, true);
    }
};

}  // namespace

void SubscribeNameForm(FormWinTag* form, CNameEditStateType& state) {
    // A second call for the same edit state does nothing, so no change is followed twice. The edit
    // state shares ownership of the subscribers, and the one for payroll changes is added for
    // employees alone.
    if (!state.subscribers.empty()) return;
    state.subscribers = {
        std::make_shared<ElNameEdListChanged>(form), std::make_shared<ElNameTransChanged>(form),
        std::make_shared<ElNamePrefsChanged>(form), std::make_shared<ElNameCustFieldChanged>(form)};
    if (CName::GetNameFromFormWin(form)->GetType() == NAME_EMPLOYEE) {
        state.subscribers.push_back(std::make_shared<ELEmployeeEdlistChanged>(form));
    }
}
