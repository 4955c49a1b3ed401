/*
 * Asks for the new type of an other name, and changes the types of many such names in one
 * transaction. For a single name the dialog only answers the choice, and its caller has to apply
 * it. For many, the table writes the ticks straight into the rows that the dialog holds, and after
 * OK those rows are worked off one by one. Two kinds of trouble are kept apart: a refusal concerns
 * one name, is collected as a text and lets the run go on, while a failed status ends the run
 * before the commit. Both are shown when the transaction is over.
 */
#include "lists/names/el_name_type_change.h"

#include <algorithm>

#include "frame/refused_setters.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/names/el_cname.h"
#include "lists/names/el_name.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/layouts.h"
#include "platform/formsmith/table_source.h"
#include "platform/hostframe/rights.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/refusals.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/single_user.h"
#include "platform/wagelink/employee_rules.h"

using namespace OvEnumerations;
using namespace NameTypeForm;

namespace {

constexpr short ButtonOf(int type) { return static_cast<short>(firstType + type); }

class NameTypeDialog final : public Dialog {
  public:
    // A negative selection, which is no type, becomes type 0. A currency counts as foreign only
    // while the company uses currencies, and a null or invalid one doesn't.
    NameTypeDialog(const NameTypeChoice& proposed, bool offersCustomer, std::string question)
        : type(std::max(proposed.selection, 0)),
          m_isForeign(UsesCurrencies() && proposed.currency && proposed.currency->IsValid() &&
                      !proposed.currency->IsHomeCurrency()),
          m_offersCustomer(offersCustomer),
          m_question(std::move(question)) {}

    std::int32_t type;

  private:
    // The order matters: the layout comes first, then buttons are shown and enabled, and only then
    // is the proposed type tested, because the test asks whether its button can be used. A type
    // above NAME_OTHER is replaced before a button is sought for it.
    void OnReady() override {
        constexpr short withoutCustomer = 10280;
        FormWinUseLayout(m_form, GetOVListsInstance(), m_offersCustomer ? choice : withoutCustomer);
        FormWinSetObjTitle(m_form, prompt, m_question.c_str());
        Show(m_form, m_offersCustomer, ButtonOf(NAME_CUSTOMER));
        Enable(m_form, !m_isForeign, ButtonOf(NAME_EMPLOYEE), ButtonOf(NAME_OTHER));
        // OK never answers a type that isn't offered; a vendor always is.
        if (type > NAME_OTHER || !m_form->Find(ButtonOf(type))->IsUsable()) type = NAME_VENDOR;
        FormMgrRefresh(m_form, 1);
        FormWinSelectObj(m_form, ButtonOf(type), 0);
        FormWinCenterWindow(m_form);
    }

    const bool m_isForeign, m_offersCustomer;
    const std::string m_question;
};

// Many names at once.

struct ChangeNameTypesTag {
    // NAME_OTHER as the wanted type means that the name is left alone, which is how each row
    // starts.
    struct Row {
        int recNum = 0;
        std::string name;
        NameTypeType wanted = NAME_OTHER;
    };

    int GetChangedCount() const {
        return static_cast<int>(std::ssize(rows) -
                                std::ranges::count(rows, NAME_OTHER, &Row::wanted));
    }

    std::vector<Row> rows;
};
using Row = ChangeNameTypesTag::Row;

// Also serves the reset button, so the old rows are dropped first. The iterator puts one name
// after the other into the same `name`, hence number and text are copied out at each step.
void FillChangeNameTypesTag(ChangeNameTypesTag& change) {
    change.rows.clear();
    CName name(featurePlain);
    EdListViewIter names(GetNameListPtr(), NAME_OTHER + 1, withHidden, &name);
    for (bool more = names.First(); more; more = names.Next()) {
        change.rows.push_back({name.GetRecNum(), name.GetName()});
    }
}

// A row has a box for each type, of which always one is ticked.
class ChangeNameTypesTable final : public TableSource<Row> {
  public:
    explicit ChangeNameTypesTable(ChangeNameTypesTag& change) : m_rows(change.rows) {}

  private:
    int GetRowCount() override { return static_cast<int>(m_rows.size()); }
    Row& RowAt(int row) override { return m_rows[row]; }
    std::vector<FormBinding> GetColumns() override {
        return {{nameColumn, Cell(&Row::name)},
                Mark(customerColumn, NAME_CUSTOMER),
                Mark(vendorColumn, NAME_VENDOR),
                Mark(employeeColumn, NAME_EMPLOYEE),
                Mark(noChangeColumn, NAME_OTHER)};
    }
    // The whole table is drawn again, since a tick in one column takes away the tick in another.
    void OnCellChanged(int, short) override { FormMgrRefresh(m_table, 1); }

    // The boxes have no state of their own: each compares the row's wanted type with its column's.
    // The lambdas capture by value because they are used after this method has returned.
    FormBinding Mark(Column column, NameTypeType type) {
        const auto get = [=](const Row& row) -> unsigned char { return row.wanted == type; };
        const auto set = [=](Row& row, unsigned char isTicked) {
            // Clearing a box is ignored, so a row can't end up without a type; it is left by
            // ticking another box. The employee box asks PSRestrictEditBeforeChangeNameType first,
            // and when that answers true the row keeps its former type.
            if (isTicked && (type != NAME_EMPLOYEE || !PSRestrictEditBeforeChangeNameType())) {
                row.wanted = type;
            }
            return Result::ok;
        };
        return {column, Cell(get, set)};
    }

    // A reference to the dialog's rows and no copy: ticks land where ChangeNameTypesNow reads
    // them, and a refill is seen here. The dialog must outlive the table.
    std::vector<Row>& m_rows;
};

class ChangeNameTypesDialog final : public Dialog {
  public:
    ChangeNameTypesTag change;

  private:
    FormClickReturnType OnClicked(short object) override {
        if (object != resetButton) return clickGoOn;
        // The rows are filled before the table is set up anew, as their number may have changed.
        // All ticks made so far are lost.
        FillChangeNameTypesTag(change);
        TableReinit(m_form->Find(namesTable)->rows.get(), true);
        return clickStay;
    }
};

// Gives a name that becomes an employee its parts. Answers why it can't have the text that follows
// from them, or nothing.
std::string ChangeNamesNow(CName& name) {
    constexpr int isInList = 954;
    // This comes before the search for a duplicate, which has to look for the text that the
    // employee will have.
    name.ConvertOtherNameStringToEmployeeNameString();
    // Initials that are already there are kept; only a name without them is split.
    if (!*name.GetInitials()) name.SplitNameFillInitials();
    CName duplicate(featurePlain);
    // With null as the text, the search uses the name just converted.
    if (!FindDuplicateName(name, &duplicate, nullptr)) return {};
    char list[256] = "";
    name.GetList()->Send(ELMSG_GET_LIST_TITLE, duplicate.GetView(), list);
    return Text(Strings::refusals, isInList, name.GetName(), list);
}

// Needs a name that has the employee type already. Both calls are made in this order even if the
// first is refused, and today's hire date goes in after the template, so the template can't
// replace it.
ResultCode ChangePayrollNow(CName& name) {
    CPayrollEmployee employee = CPayrollEmployee::DownCast(name);
    return FirstRefusal({employee.FillFromEmpTemplate(), employee.SetHireDate(GetSystemDate())});
}

// In the caller's transaction. A name that is refused stays as it is, and `refusals` says why.
Util::Status ChangeNameType(const Row& row, std::vector<std::string>& refusals) {
    CName name(row.recNum, featurePlain);
    // Locked before it is read, so that no other user changes the record between reading and
    // writing.
    const ElementWriteLock lock(name);
    if (!lock) return ExplainRefusedLock();
    if (!name.ReadFromDisk()) return Refuse(Refusal::unreadable);
    if (row.wanted == NAME_CUSTOMER) {
        if (const Util::Status refusal = CheckMayBeCustomer(name); refusal.Failed()) {
            refusals.push_back(refusal.GetMessage());
            // An empty status is a success: the caller goes on to the next name, and nothing of
            // this one has been written.
            return {};
        }
    }
    if (row.wanted == NAME_EMPLOYEE) {
        if (std::string refusal = ChangeNamesNow(name); !refusal.empty()) {
            refusals.push_back(std::move(refusal));
            // The name may have been converted in memory by now, but it is dropped here without
            // being written.
            return {};
        }
    }
    ResultCode result = name.SetType(row.wanted);
    if (!Result::Failed(result) && row.wanted == NAME_EMPLOYEE) result = ChangePayrollNow(name);
    // Unlike the refusals above, this fails the status and thereby the whole run.
    if (Result::Failed(result)) return Refuse(result);
    // Both look at the type themselves and do nothing for the wrong one, so they are called for
    // every name, but only after SetType.
    FillEmpCityStateZipFromAddr(name);
    DefaultNameOnCheckFromAddr(name);
    // The name is written with its new type before the records that use it are brought into line
    // with it.
    if (!name.WriteToDisk()) return CName::GetLastFailure(Refusal::restNotSaved);
    const Util::Status status = ChangeNameTypeUpdateTheTargetsThatUseThisName(name);
    return status.Failed() ? status : ChangeNameTypeUpdateTimeActivities(name);
}

// When a person stops it, the names that are done stay so.
Util::Status ChangeNameTypesNow(const ChangeNameTypesTag& change,
                                std::vector<std::string>& refusals) {
    constexpr int changingTypes = 94;
    // Without a ticked row there is nothing to do, and that counts as success.
    if (!Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode ()") || change.GetChangedCount() < 1) {
        return {};
    }
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    DoWorking(GetOVWinInstance(), change.GetChangedCount(), Strings::working, changingTypes,
              workCanBeStopped | 1);
    for (const Row& row : change.rows) {
        // Skipped before Percent is called, because the progress was set up with the number of
        // changed rows: with 10 rows of which 7 stay, it counts to 3.
        if (row.wanted == NAME_OTHER) continue;
        // The status also covers a transaction that couldn't begin; then no name is touched. A
        // stop leaves it good, so the commit below keeps what is done.
        if (status.Failed() || !Percent(1)) break;
        status = ChangeNameType(row, refusals);
    }
    EndWorking();
    return status.Failed() ? status : transaction.Commit();
}

}  // namespace

unsigned short NameChangeTypeDialog(FormWinTag* parent, short view, NameTypeChoice proposed,
                                    bool firstTitle) {
    constexpr short payeesView = 6;
    constexpr int whichType = 21, whichNewType = 22;
    NameTypeDialog dialog(proposed, view != payeesView,
                          Text(Strings::captions, firstTitle ? whichType : whichNewType));
    const short button = dialog.RunModal(GetOVListsInstance(), choice, parent,
                                         {{ButtonOf(NAME_VENDOR), &dialog.type}});
    // Any other button answers 65535, so the caller must compare with `cancelled` before using the
    // answer as a type.
    return button == buttonOK ? static_cast<unsigned short>(dialog.type)
                              : NameTypeChoice::cancelled;
}

Util::Status CheckMayBeCustomer(const CName& name) {
    constexpr int repIsNoCustomer = 2854;
    if (!name.FindAssociatedSalesRep(nullptr)) return {};
    return {Result::fail, Text(Strings::refusals, repIsNoCustomer, name.GetName())};
}

unsigned char DefaultNameOnCheckFromAddr(CName& name) {
    if (name.GetType() != NAME_CUSTOMER && name.GetType() != NAME_VENDOR) return false;
    const std::string addressee = name.GetAddr(0);
    // A name on check that is there already is never replaced. The first line of the address goes
    // in only where it is empty.
    return !*name.GetNameOnCheck() && !Result::Failed(name.SetNameOnCheck(addressee.c_str()));
}

unsigned char FillEmpCityStateZipFromAddr(CName& name) {
    if (name.GetType() != NAME_EMPLOYEE) return false;
    AddressDetailType parts;
    name.ParseAddr(&parts);
    // An address without any of the three parts leaves the fields as they are. If one is found,
    // all three are set: with only a state, city and zip become empty.
    if (!*parts.city && !*parts.state && !*parts.zip) return false;
    // The array makes all three calls happen, whatever the first one answers. One that is taken is
    // enough for true.
    const ResultCode results[] = {name.SetCity(parts.city), name.SetState(parts.state),
                                  name.SetZip(parts.zip)};
    return !std::ranges::all_of(results, Result::Failed);
}

void DoChangeNameTypes() {
    constexpr int changingNameTypes = 1005, formIsOpen = 549;
    constexpr short otherNameForm = 1400;
    // Holds the single-user lock until this function returns, so it covers the choice as well as
    // the change.
    ASingleUserOnlyFeature alone;
    if (!alone.AcquireLock(ASingleUserOnlyFeature::changeNameType) ||
        ApproveLaunchFeature{changingNameTypes}.ApproveAll().Failed()) {
        return;
    }
    // Such a form holds a name of the very kind that is about to change, so the person is asked to
    // deal with it first.
    const auto editsOtherName = [](const FormWinTag* form) {
        return form->id == otherNameForm && form->module == GetOVListsInstance();
    };
    if (std::ranges::any_of(FormWinGetOpen(), editsOtherName)) return OVWarnMsgO(formIsOpen);

    ChangeNameTypesDialog dialog;
    // Filled before the dialog runs, as the table shows these same rows.
    FillChangeNameTypesTag(dialog.change);
    ChangeNameTypesTable table(dialog.change);
    if (dialog.RunModal(GetOVListsInstance(), manyNames, nullptr, {{namesTable, &table}}) !=
        buttonOK) {
        return;
    }
    // Nobody is kept waiting in the transaction while a person reads them.
    std::vector<std::string> refusals;
    const Util::Status status = ChangeNameTypesNow(dialog.change, refusals);
    // The failure comes last, after the refusals of single names, which are shown even when the
    // transaction wasn't committed.
    if (status.Failed()) refusals.push_back(status.GetMessage());
    for (const std::string& refusal : refusals) OVWarnMsgO(refusal.c_str());
}
