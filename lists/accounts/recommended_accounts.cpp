/*
 * Picks accounts from the starter file of the company's industry, sets them against the chart of
 * accounts, and lets a person select one in a modal dialog. The constructor groups the starter
 * accounts by type; Filter then turns one type into rows, and has to run before the dialog opens,
 * since the table takes its row count when it is attached. The table reads those rows by reference
 * and keeps the selected index, which the dialog follows through a binder. A caller runs Create,
 * asks HasRecommendedAccount, and only then fetches the row.
 */
#include "lists/accounts/recommended_accounts.h"

#include <algorithm>

#include "lists/accounts/el_accnt.h"
#include "platform/basekit/ops.h"
#include "platform/choicebook/prefs.h"
#include "platform/seedbank/standard_units.h"

using Seedbank::StarterAccount;

RecommendedAccounts::RecommendedAccounts() { LoadStarterAccounts(); }

// When loading fails or the industry has no starter file, the map stays empty, and every type then
// has no recommendations. The map holds pointers to the accounts, not copies, so the starter file
// must outlive this object.
void RecommendedAccounts::LoadStarterAccounts() {
    if (Seedbank::GetISeedbankEngine()->Load("StarterFiles").Failed()) return;
    const Seedbank::StarterFile* file =
        Seedbank::StarterFile::FindByID(PrefGetPrefHandleRef()->GetStarterIndustryID());
    if (!file) return;
    for (const StarterAccount& account : file->GetAccounts()) {
        m_accountsByType[account.GetType()].push_back(&account);
    }
}

// Looks up with find, since a const method can't let the map add an entry. The empty vector is
// static because a reference to it is returned.
const std::vector<const StarterAccount*>& RecommendedAccounts::GetAccountsOfType(short type) const {
    static const std::vector<const StarterAccount*> none;
    const auto found = m_accountsByType.find(type);
    return found == m_accountsByType.end() ? none : found->second;
}

namespace RecommendedAccountList {
namespace {

constexpr short formId = 600;
enum Object : short {
    rowsTable = 602,
    reasonText = 605,
    nameColumn = 606,
    descriptionColumn = 607
};

constexpr int formTexts = 603;
enum FormText { title = 604, exists = 606, needsParent = 607 };

std::string FormText(int entry) {
    return Util::TString(GetOVListsInstance(), formTexts, entry).c_str();
}

}  // namespace

// Replaces all rows, so pointers that GetRow gave out earlier no longer hold.
void FilteredRecommendedAccounts::Filter(short type) {
    m_rows.clear();
    std::vector<Existing> accounts;
    CAccnt account(0, featurePlain);
    // Hidden accounts take part, so that a starter account isn't offered when a hidden one already
    // has its number or name. The walk loads each record into the same object, which is why the
    // values are copied out.
    EdListViewIter walk(GetAccntListPtr(), 0, withHidden, &account);
    for (bool more = walk.First(); more; more = walk.Next()) {
        if (account.GetDeleted()) continue;
        accounts.push_back({account.GetRecNum(), account.GetNumber(), account.GetListName()});
    }
    for (const StarterAccount* starter : GetAccountsOfType(type)) {
        AddStarterAccountRows(*starter, accounts);
    }
}

void FilteredRecommendedAccounts::AddStarterAccountRows(const StarterAccount& starter,
                                                        const std::vector<Existing>& accounts) {
    // A match on either number or name is enough here, ignoring case; the first in list order
    // wins.
    const auto find = [&](const StarterAccount& sought) {
        return std::ranges::find_if(accounts, [&](const Existing& account) {
            return Util::EqualIgnoringCase(account.number, sought.GetAccountNumber()) ||
                   Util::EqualIgnoringCase(account.name, sought.GetName());
        });
    };
    const auto found = find(starter);
    const bool isNew = found == accounts.end();
    if (!isNew) {
        // One that has only the number or only the name is another account.
        const CAccnt account(found->recNum, featurePlain);
        // With a starter account 6000 Rent and an existing 6000 Travel, the number matches but the
        // name doesn't, so neither Rent nor its parts get a row. An existing account stands as the
        // parent only if it also has the same type, is visible, isn't marked for deletion and is
        // itself at the top level.
        if (!Util::EqualIgnoringCase(found->number, starter.GetAccountNumber()) ||
            !Util::EqualIgnoringCase(found->name, starter.GetName()) ||
            account.GetType() != starter.GetType() || account.GetIsHidden() ||
            account.GetMarkedForDeletion() || account.HasAParent()) {
            return;
        }
    }
    std::vector<const StarterAccount*> missing;
    for (const StarterAccount& part : starter.GetSubAccounts()) {
        // A part counts as present wherever in the chart its number or name turns up, not just
        // below this parent.
        if (find(part) == accounts.end()) missing.push_back(&part);
    }
    // An existing account that lacks no parts has nothing to offer.
    if (!isNew && missing.empty()) return;
    // Either the parent or its parts can be chosen, never both. A new account with two parts gives
    // an enabled row and two disabled ones with parent 0. An existing account with record number
    // 12 that lacks one part gives a disabled row, then an enabled one with parent 12.
    m_rows.push_back({&starter, 0, false, isNew});
    for (const StarterAccount* part : missing) {
        m_rows.push_back({part, isNew ? 0 : found->recNum, true, !isNew});
    }
}

const FilteredAcctInfoListTag* FilteredRecommendedAccounts::GetRow(int index) const {
    return index >= 0 && index < GetRowCount() ? &m_rows[static_cast<std::size_t>(index)] : nullptr;
}

RecommendedAccountsTabList::RecommendedAccountsTabList(const FilteredRecommendedAccounts& accounts)
    : CTabList({nameColumn, descriptionColumn}), m_pRecommendedAccountsList(accounts) {}

void RecommendedAccountsTabList::AttachToForm(FormWinTag* form) {
    SetFormObj(FormWinGetObjHandle(form, rowsTable));
    SetRowCount(GetTotalRows());
}

// An invalid row is reported as enabled, so a caller that needs a real row has to check IsValidRow
// first, as IsValidSelection does.
bool RecommendedAccountsTabList::IsRowEnabled(int row) const {
    return !Util::Ops::Verify(IsValidRow(row), "IsValidRow(row)") || GetRow(row)->m_isEnabled;
}

const FilteredAcctInfoListTag* RecommendedAccountsTabList::GetRow(int row) const {
    if (!Util::Ops::Verify(IsValidRow(row),
                           "IsValidRow(row) && m_pRecommendedAccountsList != NULL")) {
        Util::Ops::Log(Util::Ops::cannotContinue, "Called GetRow with invalid index");
    }
    return m_pRecommendedAccountsList.GetRow(row);
}

// The caller owns the returned array and must free it with delete[]; DrawColField does so through
// its unique_ptr.
char* RecommendedAccountsTabList::GetColText(int row, long column) const {
    if (!Util::Ops::Verify(IsValidRow(row), "IsValidRow(row)")) return nullptr;
    const StarterAccount& starter = *GetRow(row)->m_pStarterAccount;
    const std::string indent = GetRow(row)->m_isSubAccount ? "    " : "";
    const std::string text = column == 0 ? indent + starter.GetName() : starter.GetDescription();
    return std::strcpy(new char[text.size() + 1], text.c_str());
}

void RecommendedAccountsTabList::DrawColField(TabListDraw* draw, long column) const {
    const std::unique_ptr<char[]> pStr(GetColText(draw->row, column));
    if (!Util::Ops::Verify(pStr != nullptr, "pStr != NULL")) return;
    if (draw->wantsBackground) draw->SetBK(GetRowBackColor(draw->row));
    DrawStr(draw, pStr.get(), GetRowTextStyle(draw->row));
}

bool RecommendedAccountsTabList::GetCellToolTipText(TabListToolTip* pToolTip) const {
    if (!Util::Ops::Verify(pToolTip && IsValidRow(pToolTip->row),
                           "pToolTip != NULL && IsValidRow(pToolTip->row)") ||
        IsRowEnabled(pToolTip->row)) {
        return false;
    }
    // Only disabled rows get this far: a part is disabled because its parent has to be made first,
    // a top-level account because it exists already.
    pToolTip->text = FormText(GetRow(pToolTip->row)->m_isSubAccount ? needsParent : exists).c_str();
    return true;
}

TeskColor RecommendedAccountsTabList::GetRowBackColor(int row) const {
    if (!IsRowEnabled(row)) return colorDisabledRow;
    return row % 2 == 0 ? colorEvenRow : colorOddRow;
}

// Takes any index unchecked, including disabled rows and the -1 that stands for no selection. The
// sender isn't told of its own change.
ResultCode RecommendedAccountsTabList::Select(const int& row, CBFunctor0 sender) {
    m_selected = row;
    m_listeners.AdviseAllExcept(sender);
    return Result::ok;
}

// The caller owns the binder, which calls back into this list and so mustn't outlive it. The form
// declares its list before the binder, so the binder is destroyed first.
FOBinder<int, int, const int&>* RecommendedAccountsTabList::CreateSelectedRowBinder() {
    return new FOBinder<int, int, const int&>({this, &RecommendedAccountsTabList::Select},
                                              {this, &RecommendedAccountsTabList::GetSelRow}, {},
                                              {&m_listeners, &CSimpleAdvisorSite::Advise},
                                              {&m_listeners, &CSimpleAdvisorSite::Unadvise});
}

RecommendedAccountsForm::~RecommendedAccountsForm() {
    if (m_state == SHOWN) {
        Util::Ops::Log(Util::Ops::cannotContinue,
                       "Dialog is being deleted even though it is still displayed");
    }
}

void RecommendedAccountsForm::Create() {
    if (!Util::Ops::Verify(
            m_state != SHOWN,
            "This object can only be used to display one RecommendedAccountForm at a time.")) {
        return;
    }
    m_state = SHOWN;
    const CBFunctor0 listener(this, &RecommendedAccountsForm::UpdateOkButton);
    m_pSelectedRow->Advise(listener);
    const short result = RunModal(GetOVListsInstance(), formId, nullptr, {{rowsTable, &m_list}});
    m_pSelectedRow->Unadvise(listener);
    // Without a valid row, HasRecommendedAccount answers false after a cancel. The listener is
    // already removed, so this change doesn't reach UpdateOkButton.
    if (result == buttonCancel) m_pSelectedRow->Set(-1, CBFunctor0());
    m_state = CLOSED;
}

void RecommendedAccountsForm::OnReady() {
    m_list.AttachToForm(m_form);
    if (!m_title.IsEmpty()) {
        Util::TString text;
        text.FormatPositional(FormText(title).c_str(), m_title.c_str());
        FormWinSetTitle(m_form, text.c_str());
    }
    // The listener hears only of changes, but row 0 is selected from the start and may be
    // disabled, so the button and the reason need a first update.
    UpdateOkButton();
}

std::int64_t RecommendedAccountsForm::ForwardListEvent(FormEventType event,
                                                       const FormObjTag* object,
                                                       std::int64_t lData1, std::int64_t lData2) {
    return object && object->id == rowsTable ? m_list.FormMsgHandler(event, lData1, lData2) : 0;
}

void RecommendedAccountsForm::UpdateOkButton() {
    if (!m_form) return;
    Enable(m_form, m_list.IsValidSelection(), buttonOK);
    // The reason is filled in only for a disabled row; for any other its text stays as it began,
    // which clears the one shown before.
    TabListToolTip reason{m_list.GetSelRow()};
    if (m_list.IsValidRow(reason.row)) m_list.GetCellToolTipText(&reason);
    FormWinSetObjTitle(m_form, reasonText, reason.text.c_str());
}

bool RecommendedAccountsForm::HasRecommendedAccount() const {
    return Util::Ops::Verify(m_state == CLOSED, "m_state == CLOSED") && m_list.IsValidSelection();
}

// The row belongs to the filtered accounts and holds only until their next Filter.
const FilteredAcctInfoListTag* RecommendedAccountsForm::GetRecommendedAccount() const {
    if (Util::Ops::Verify(m_list.IsValidSelection(), "m_pList->IsValidSelection() == TRUE")) {
        return m_list.GetRow(m_list.GetSelRow());
    }
    Util::Ops::Log(Util::Ops::cannotContinue, "Called GetSelectedRow when no row was selected");
    return nullptr;
}

}  // namespace RecommendedAccountList
