/*
 * Describes how a memorized transaction is stored, copied, checked before a save, and turned into
 * text for printing and dumps. One column layout serves both the record's assignment and the list
 * description at the end, so copying and storage go by the same table. On a save, Validate refuses
 * what can't be kept, and WriteExtraData settles group membership and strips a member's schedule
 * through InitAfterRead. The refusal codes reach the person through the results table, which ties
 * each to a text and a form field.
 */
#include "lists/memorized/el_cmtrn.h"

#include "lists/currency/el_ccurrency.h"
#include "lists/memorized/el_cmtrn_edit_state.h"
#include "lists/memorized/memorized_list.h"
#include "platform/basekit/column_texts.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/formsmith/field_texts.h"
#include "platform/hostframe/rights.h"
#include "platform/reportmill/memorized_reports.h"
#include "platform/rollbook/columns.h"
#include "platform/toolbench/amount_formats.h"
#include "platform/toolbench/dates.h"

// The header declares these instantiations extern, so files that include it rely on the code
// generated here. Removing one leaves them with unresolved symbols.
template class RefCountedRecord<MTransType>;
template class ListElement<CMTrans, MTransType, MTransRow, GetMTransListPtr>;
template class SmallListElement<CMTrans, MTransType, MTransRow, GetMTransListPtr>;
template class TreeElement<SmallListElement<CMTrans, MTransType, MTransRow, GetMTransListPtr>>;

namespace {

using namespace OvEnumerations;
using Record = MTransType;
using Row = MTransRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    COLUMN(tView, "view_type").PackedAs(OVDataDict::integer16),
    COLUMN(amount, "amount").PackedAs(OVDataDict::amount6),
    COLUMN(freq, "frequency").InRowBits(Row::bits, 0xF << 1).PackedAs(OVDataDict::integer16),
    COLUMN(nextDate, "next_date"),
    COLUMN(subseqDate, "subsequent_date"),
    COLUMN(origDay, "day_of_month"),
    COLUMN(subseqOrigDay, "subsequent_day_of_month"),
    Engine::DelCount(),
    Engine::Parent(EL_MTRANS),
    COLUMN(masterRec, "transaction_id"),
    Engine::PackedFlags(
        Engine::SubLevel(),
        COLUMN(isGroup, "is_group").InRowBits(Row::bits, 1),
        COLUMN(enterType, "enter_type").InRowBits(Row::bits, 0xF << 5).PackedAs(OVDataDict::bits, 4),
        Engine::Deleted(),
        Engine::Hidden(),
        Engine::ToBeDeleted()),
    Engine::Created(),
    COLUMN(sourceAccnt, "source_account_id").Names(EL_ACCNT),
    COLUMN(numLeft, "number_remaining"),
    COLUMN(daysInAdvance, "days_in_advance"),
    Engine::Modified(),
    Engine::MayEnd(),
    COLUMN(currency, "currency_id").Names(EL_CURRENCY),
    NeverStored(MEMBER(reserved), MEMBER(reservedToo)));
// clang-format on

constinit const DataListInfo mTransInfo(layout);

// The two missing dates share text 96 and differ only in the field they point at. The last row is
// for a remaining number that NumLeftText in the form can't read.
constexpr ListResultText results[] = {
    {MTransResult::noNextDate, Strings::refusals, 96, MTransForm::nextDateField},
    {MTransResult::noSubseqDate, Strings::refusals, 96, MTransForm::subseqDateField},
    {MTransResult::subseqDateTooEarly, Strings::refusals, 95, MTransForm::subseqDateField},
    {MTransResult::subseqDateTooLate, Strings::furtherRefusals, 2929, MTransForm::subseqDateField},
    {MTransResult::noneLeft, Strings::furtherRefusals, 2930, MTransForm::numLeftField},
    {MTransResult::noGroup, Strings::refusals, 201, MTransForm::groupField},
    {Result::invalidArgument, fieldTexts, wholeNumberHint, MTransForm::numLeftField},
};

constexpr int enterTypes = 11000;

// Texts are numbered one above the enum values. A type outside the range gives an empty text
// instead of a lookup that misses.
std::string GetEnterTypeText(MTransEnterType type) {
    return type >= MTRANS_REMIND && type <= MTRANS_AUTOMATIC ? Text(enterTypes, type + 1) : "";
}

}  // namespace

constinit const SmallListInfo CMTrans::info{
    .form = 4800,
    .nameField = MTransForm::nameField,
    .hiddenField = 0,
    .shift = {},
    .listTitle = 12,
    .newTitle = 12,
    .editTitle = 41,
    .columnTitles = {113, 114},
    .width = 0,
    .columnFields = {15, 0, 2, 16},
    .menu = 118,
    .listWindow = 15017,
    .filterChoices = 3018,
    .dictionary = 15,
    .component = 16,
    .elementLabel = 37,
    .dumpTag = "MemTxnObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
    .results = results,
};

// Goes by the layout and the userFields selection, unlike the defaulted copy constructor, which
// copies each member. The two aren't interchangeable.
MTransType& MTransType::operator=(const MTransType& other) {
    mTransInfo.Copy(this, &other, userFields);
    return *this;
}

// Groups and transactions at the top keep what they have. A member stored as monthly on day 31
// comes out with no frequency, no dates and day 0; its remaining number and days in advance stay
// as they are.
void MTransType::InitAfterRead() {
    if (isGroup || parent.IsNotValid()) return;
    enterType = MTRANS_WITH_GROUP;
    freq = MTRANS_NEVER;
    nextDate = subseqDate = NullDate;
    origDay = subseqOrigDay = 0;
}

// An unsaved currency counts as given although it isn't valid yet. Groups, and files without
// several currencies, keep even an empty one; only the remaining case is replaced by the home
// currency.
ResultCode CMTrans::SetCurrency(const CCurrency& currency, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    const CAbstractEdListElement& named = ElementClass<CCurrency>::ToElement(currency);
    if (named.IsValid() || named.IsUnsaved() || GetIsGroup() || !preferences ||
        !preferences->GetUseMultiCurrency()) {
        return Write(placeOfCurrency, currency, sender);
    }
    // The preferences can't be null here, since that case took the branch above.
    return Write(PLACE_OF(currency), preferences->GetHomeCurrency().GetRecNum(), sender);
}

// When the base class refuses, none of the defaults is set. What is added this way is never a
// group, and names no transaction yet.
bool CMTrans::SetupOrvaAdd(char* text, short view, std::int64_t context, EdListAddNewMiscData*) {
    if (!MemorizedElement::SetupOrvaAdd(text, view, context, nullptr)) return false;
    SetFreq(MTRANS_NEVER);
    SetMasterRec(0);
    SetIsGroup(false);
    SetNumLeft(mTransNoLimit);
    SetDaysInAdvance(0);
    return true;
}

// Only a new element gets the default, so opening an existing one doesn't wipe the number that
// remain.
ResultCode CMTrans::InitializeListData() {
    if (IsNew()) SetNumLeft(mTransNoLimit);
    StartEditHere();
    return Result::ok;
}

// Children are the only evidence of what a lost record was. With members it lives on as their
// group; without any it is marked deleted, as there is no transaction to give it.
void CMTrans::InitRebuildRecord() {
    MTransType* record = Writable();
    if (!record) return;
    record->isGroup = HasChildren();
    record->deleted = !record->isGroup;
}

ResultCode CMTrans::Validate(FormWinTag*, void* editState) {
    ResultCode result = SetDataBeforeValidate();
    if (!Result::Failed(result)) result = TreeList::CheckParentIsActive(*this);
    if (Result::Failed(result)) return result;
    // A group comes to the top by itself.
    if (!GetIsGroup() && !GroupRules<CMTrans>::MayBeSaved(*this)) return Result::fail;
    // Asked before the name and the schedule are checked, so an approved save can still be refused
    // below. A refusal returns the plain failure, which has no row in the results table.
    const ApproveDataEdListElement question{ApproveDataEdListElement::saveMemorized, this};
    if (!Succeeded(question.ApproveAll())) return Result::fail;
    if (!*GetName()) return ListResult::nameEmpty;
    result = CheckSchedule();
    if (Result::Failed(result)) return result;
    // The group is read from the edit state because the element gets it as its parent only in
    // FieldDataChanged or FinishSeparateEdit. A save without an edit state skips this check.
    const auto* state = static_cast<const CMTransEditStateType*>(editState);
    if (GetEnterType() == MTRANS_WITH_GROUP && state && state->m_group == 0)
        return MTransResult::noGroup;
    return SmallList::CheckNameAndRoom(*this);
}

// The row is filled from what is stored, and must not show a schedule that the record hasn't.
void CMTrans::WriteExtraData() {
    if (!GetIsSub()) return;
    // Groups stay at the top, and a member whose edit has chosen another way of entering it leaves
    // its group.
    const auto* before = static_cast<const CMTrans*>(GetOldEditData());
    // The old data is read only once separate edit mode is established, so keep that order. A
    // member of group 7 switched to a reminder leaves the group; one also moved from 7 to 9 stays
    // in 9, and is set back to being entered with its group.
    if (GetIsGroup() ||
        (IsSeparateEditMode() && GetEnterType() != MTRANS_WITH_GROUP &&
         before->GetEnterType() == MTRANS_WITH_GROUP && before->GetParent() == GetParent())) {
        SetParent(CMTrans(0, featurePlain));
        return;
    }
    Edit([](MTransType& record) { record.InitAfterRead(); });
}

void CMTrans::DumpFields(ElementDump& dump) const {
    dump.Tag("TransactionType", GetTypeText())
        .Tag("amount", Money2Str(GetAmount()))
        .Tag("frequency", Text(MTransTexts::frequencies, GetFreq()))
        .Tag("nextDate", GetNextDate())
        .Tag("subseqDate", GetSubseqDate())
        .Tag("origDay", GetOrigDay())
        .Tag("subseqOrigDay", GetSubseqOrigDay())
        .Tag("MasterRecNum", GetMasterRec())
        .Tag("IsGroup", GetIsGroup())
        .Tag("EnterType", GetEnterTypeText(GetEnterType()))
        .Reference("sourceAccountRef", ElementClass<CAccnt>::ToElement(GetSourceAccnt()))
        .Tag("numLeft", GetNumLeft())
        .Tag("daysInAdvance", GetDaysInAdvance());
}

std::string CMTrans::GetTypeText() const {
    constexpr int group = 2;
    return GetIsGroup() ? Text(MTransTexts::groups, group) : GetTransactionTypeName(GetTView());
}

// The right asked for is that to create the kind of transaction the view stands for. A group is
// ruled out first, as it has no such kind.
bool CMTrans::MayShowAmount() const {
    return !GetIsGroup() && HasFeatureRight(TViewToFeature(GetTView()), userCreates);
}

char* CMTrans::GetPrintStrings() const {
    constexpr int withGroup = 4;
    std::string entered = GetEnterTypeText(GetEnterType()), numLeft, daysInAdvance;
    // No limit and zero days print as blanks: 5 left with 0 days in advance gives "5" and an empty
    // column.
    if (GetEnterType() == MTRANS_AUTOMATIC) {
        if (GetNumLeft() != mTransNoLimit) numLeft = std::to_string(GetNumLeft());
        if (GetDaysInAdvance() != 0) daysInAdvance = std::to_string(GetDaysInAdvance());
    } else if (GetEnterType() == MTRANS_WITH_GROUP && GetIsSub()) {
        entered = Text(enterTypes, withGroup, GetParent().GetName());
    }
    // A hidden amount leaves its column empty rather than out, so the columns after it keep their
    // places.
    const std::string amount =
        MayShowAmount() ? AmountFormats::WithCode(GetCurrency().GetRecNum()).GetText(GetAmount())
                        : "";
    char account[1024] = "";
    if (const auto& source = ElementClass<CAccnt>::ToElement(GetSourceAccnt()); source.IsValid())
        source.GetQualifiedName(account);
    return CatColumns({GetName(), GetTypeText().c_str(), entered, account, amount,
                       Text(MTransTexts::frequencies, GetFreq()), DateToString(GetNextDate()),
                       numLeft, daysInAdvance});
}

// The view and qualified orders both resolve to the tree order, the name order to plain comparison
// by name.
constinit const ListDescription mTransList{
    .type = OvEnumerations::EL_MTRANS,
    .name = "MemorizedTransactions",
    .table = "memorized_transactions",
    .id = 11,
    .rowSize = sizeof(MTransRow),
    .nameLength = 31,
    .records = 64,
    .layout = &mTransInfo,
    .orders = {.view = MTransViewCompare,
               .name = MTransCompare,
               .qualified = QualifiedMTransCompare},
    .procedure = MTransProc,
};
