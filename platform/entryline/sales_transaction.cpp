/*
 * Fills in and prices the lines of a sale, then checks and saves it. What was filled in is told
 * from what the caller set by comparing it with what the former item, customer or terms would
 * give: if they are equal it follows the new ones, otherwise it stays. AddItemLine brings the
 * customer's conditions up to date before it fills in a line, and FollowNames later goes through
 * customer, item prices and price rules in that order. Flags on each line say whether its price
 * may still change. After a successful save the prices are held.
 */
#include "platform/entryline/sales_transaction.h"

#include "platform/basekit/bal_math.h"
#include "platform/basekit/quantities.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/entryline/element_type.h"
#include "platform/entryline/sales_conditions.h"
#include "platform/entrymill/item_types.h"
#include "platform/entrymill/unit_conversions.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/row_value.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace OvEnumerations;

const SalesConditions* SalesConditions::s_asked = nullptr;

namespace {

// What they come to is owed for a while.
constexpr TViewBitset viewsWithTerms{TVIEW_INVOICE, TVIEW_STATEMENT};

// One that was found nowhere has no record number.
bool IsInFile(const ElementRef& element) {
    return element.IsValid() && element.GetRecNum() != newRecNum;
}

Util::Status Refused(const std::string& reason) { return {Result::fail, reason}; }

// Whether a sales tax code says what is charged: the tax that it names, or none. The one that new
// customers get only says that they are taxable.
bool SaysWhatIsCharged(const ElementRef& code) {
    return code != Preferences().GetDefaultTaxableCode() &&
           (GetRowValue<int>(code, "sales_tax_item_id") != 0 ||
            GetRowValue<std::uint8_t>(code, "taxable") == 0);
}

}  // namespace

void CSalesItemTarget::SetItem(const ElementRef& item) {
    const ElementRef former = GetItem();
    if (item == former) return;
    // TakePriceOfItem passes over a line that keeps its price, so the hold from an earlier save
    // has to go first.
    KeepPrice(false);
    // Undoes what price rules made of the former price: with 10.00 before them and 9.00 after, the
    // line is back at 10.00. That matters for a line with its own price, which takes none from the
    // new item.
    if (GetPriceBeforeRules() != GetUnitPrice()) TakePrice(GetPriceBeforeRules());
    ForgetPriceRules();
    CItemTarget::SetItem(item);

    // Moves a value along only while the line still has the one that the former item names. If
    // that item names account 40 and the new one 55, then 40 becomes 55, but an account 70 that
    // was set here stays.
    const auto follow = [&](const ElementRef& held, std::string_view column, auto set) {
        const auto getNamed = [&](const ElementRef& by) {
            return ElementRef(held.GetEdListType(), GetRowValue<int>(by, column));
        };
        if (held == getNamed(former)) (this->*set)(getNamed(item));
    };
    follow(GetAccnt(), "income_account_id", &TargType::SetAccnt);
    follow(GetName(), "tax_agency_id", &TargType::SetName);
    const ElementRef code = GetSale().m_salesTaxCode;
    FollowSalesTaxCode(FindSalesTaxCode(former, code), FindSalesTaxCode(item, code));
    TakePriceOfItem();
}

CSalesTransaction& CSalesItemTarget::GetSale() const {
    return static_cast<CSalesTransaction&>(GetTransaction());
}

// The item's code gives way only under the extended tax model, when the sale has a code and the
// item's is taxable. A sale code that says what is charged then wins over it. Any other wins only
// if the item's code names no tax of its own.
ElementRef CSalesItemTarget::FindSalesTaxCode(const ElementRef& item, const ElementRef& ofSale) {
    const ElementRef own(EL_SALES_TAX_CODE, GetRowValue<int>(item, "sales_tax_code_id"));
    const bool givesWay =
        SeedbankCachedValues::UsingExtendedTaxModel() && ofSale.IsValid() &&
        GetRowValue<std::uint8_t>(own, "taxable") != 0 &&
        (SaysWhatIsCharged(ofSale) || GetRowValue<int>(own, "sales_tax_item_id") == 0);
    return givesWay ? ofSale : own;
}

// A code that happens to equal `before` counts as filled in, even if the caller set it.
void CSalesItemTarget::FollowSalesTaxCode(const ElementRef& before, const ElementRef& now) {
    if (GetSalesTaxCode() == before) SetSalesTaxCode(now);
}

// The new price is compared with the one before price rules, not with the present one. If rules
// made 9.00 of 10.00 and the item still costs 10.00, the line stays at 9.00; at 12.00 it takes
// 12.00, and the rules have to start from there.
void CSalesItemTarget::TakePriceOfItem() {
    if (m_hasOwnPrice || m_keepsPrice || GetUserOverideUnitPrice()) return;
    const BalType price = SalesConditions::Get().GetPrice(GetItem(), GetTransaction());
    const BalType before = GetPriceBeforeRules();
    // A subtotal, for instance, has none, and no amount either.
    const bool hasAny = !price.IsBlank() || !before.IsBlank();
    // What price rules have made of the same one stays.
    if (hasAny && BalPickyCompare(price, before) != 0) TakePrice(price);
}

void CSalesItemTarget::SetQuantity(const BalType& quantity) {
    // Setting the same quantity again doesn't release a recorded line to the price rules.
    if (quantity != GetQuantity()) m_keepsRules = false;
    CItemTarget::SetQuantity(quantity);
    // A line without a price may have an amount that was set by itself, and a new quantity must
    // not replace that.
    if (!GetUnitPrice().IsBlank()) FollowPrice();
    // Scales from the quantity kept with the group, not from the member's present one, so that
    // repeated changes don't add up rounding. With 3 kept for one group, a group quantity of -2
    // gives 3 * -2 / 1 = -6. A member that is itself a group passes its quantity on in the same
    // way.
    for (const auto& [line, inGroups] : m_members)
        if (!inGroups.IsBlank())
            line->SetQuantity(BalScale(inGroups, GetQuantityOrOne(), m_groups));
}

void CSalesItemTarget::SetUnit(const ElementRef& unit, CBFunctor0 sender) {
    CItemTarget::SetUnit(unit, sender);
    // The price per unit depends on the unit, and so does the quantity that stands in for a
    // missing one.
    if (!GetUnitPrice().IsBlank()) FollowPrice();
}

void CSalesItemTarget::SetPrice(const BalType& price) {
    m_hasOwnPrice = true;
    TakePrice(price);
    ForgetPriceRules();
}

void CSalesItemTarget::SetAmount(const BalType& amount) {
    const BalType price = GetUnitPrice();
    // The amounts of percentages are worked out anew each time.
    const bool isOwn = !price.IsPercentage() && (!price.IsBlank() || amount.IsNonZero());
    // Clears the item's price, so that a later quantity doesn't work out the amount from it again.
    // This comes before the amount is set, because TakePrice sets one too, through FollowPrice.
    if ((!m_hasOwnPrice || m_isUnderRules) && isOwn) SetPrice(BalType{BalType::blank, {}});
    CItemTarget::SetAmount(amount);
}

void CSalesItemTarget::TakePrice(const BalType& price) {
    SetBaseUnitPrice(price);
    SetUnitPrice(price);
    FollowPrice();
    m_isUnderRules = false;
}

void CSalesItemTarget::SetPriceUnderRules(const BalType& price) {
    // The base price has to be settled before the unit price is overwritten, as the line may have
    // only the latter. When rules act twice the first base stays: 10.00 made into 9.00 and then
    // 8.00 is still 10.00 before rules.
    SetBaseUnitPrice(GetPriceBeforeRules());
    SetUnitPrice(price);
    FollowPrice();
    m_isUnderRules = true;
}

BalType CSalesItemTarget::GetPriceBeforeRules() const {
    // A line from the file may have only its price, if no rule has touched that.
    const bool isUntouched = !m_isUnderRules && GetPriceRuleNoteID() == 0;
    // Once rules have touched the line, a blank base price means that it had no price before them,
    // and is answered as it is.
    return isUntouched && GetBaseUnitPrice().IsBlank() ? GetUnitPrice() : GetBaseUnitPrice();
}

// A blank quantity counts as one of the line's unit, going out on a sale and coming in on a credit
// memo. Zero is a real quantity and makes the amount zero.
BalType CSalesItemTarget::GetQuantityOrOne() const {
    const BalType quantity = GetQuantity();
    if (!(quantity.flags & (BalType::blank | BalType::neverSet))) return quantity;
    const BalType one = OneOf(GetUnit());
    return GetTransaction().GetTxnType() == TVIEW_CREDITMEMO ? one : BalNegate(one);
}

// Multiplies before it divides, in 128 bits, since the product may not fit in 64. Selling 100
// gross at 10.00 is -14400 pieces, and -14400 * 10.00 / 144 = -1000.00. The integer division cuts
// any remainder off toward zero.
void CSalesItemTarget::FollowPrice() {
    const BalType price = GetUnitPrice();
    if (price.IsPercentage()) return;
    // The price as people see it: 100 gross at 10.00. The quantity in that unit may be no short
    // decimal number: one of a dozen isn't 0.08333 of it.
    const __int128_t units = __int128_t{GetQuantityOrOne().GetUnits()} *
                             ConvertRateFromBaseUnitToRelatedUnit(price, GetUnit()).GetUnits() /
                             OneOf(GetUnit()).GetUnits();
    // A result too large for 64 bits is marked as overflow rather than cut short. The amount goes
    // to the base class, because SetAmount of this class could take it for the caller's own and
    // clear the price.
    const auto kept = static_cast<std::int64_t>(units);
    CItemTarget::SetAmount(kept == units ? BalType::FromUnits(kept, 0)
                                         : BalType{BalType::overflow, {}});
}

CSalesItemTarget& CSalesTransaction::AddItemLine(const ElementRef& item) {
    // SetItem reads the sales tax code of the sale, which has to be that of the present customer
    // by then.
    FollowCustomer();
    CSalesItemTarget& line = Add<CSalesItemTarget>();
    line.SetItem(item);
    for (const auto& [member, quantity, unit] : SalesConditions::Get().GetLinesOfGroup(item)) {
        CSalesItemTarget& behind = AddItemLine(member);
        behind.SetUnit(unit);
        line.m_members.emplace_back(&behind, quantity);
    }
    // A blank quantity counts as one group, so the members get theirs at once: 3 in a group
    // becomes -3 on an invoice and 3 on a credit memo.
    line.SetQuantity(refBalEmptyQty);
    return line;
}

std::vector<CSalesItemTarget*> CSalesTransaction::GetItemLines() {
    std::vector<CSalesItemTarget*> found;
    for (int index = 0; index < GetLineCount(); ++index)
        if (auto* line = dynamic_cast<CSalesItemTarget*>(&GetLine(index))) found.push_back(line);
    return found;
}

// Take assigns the stored values afterwards through TargType, so the flags set here survive. A
// recorded price counts as the line's own, which TakePriceOfItem leaves alone. A line with a note
// of price rules comes under them again once its quantity changes.
CTarget& CSalesTransaction::AddLineFor(const TargType& stored) {
    if (!stored.GetItem().IsValid()) return AddLine();
    CSalesItemTarget& line = Add<CSalesItemTarget>();
    line.m_hasOwnPrice = true;
    line.m_isUnderRules = stored.GetPriceRuleNoteID() != 0;
    line.KeepPrice(true);
    return line;
}

void CSalesTransaction::KeepPrices(bool keeps) {
    // Lines from the file keep theirs in any case.
    for (CSalesItemTarget* line : GetItemLines())
        if (keeps || !line->m_hasOwnPrice) line->KeepPrice(keeps);
}

// Finds the members by the order of the lines: those behind a group belong to it, up to and
// including the one that ends it. A group without such an end gets no members, and CheckNames
// refuses it.
void CSalesTransaction::FindMembers() {
    CSalesItemTarget* group = nullptr;
    std::vector<std::pair<CSalesItemTarget*, BalType>> members;
    for (CSalesItemTarget* line : GetItemLines()) {
        if (GetTypeOf(line->GetItem()) == ITEM_GROUP) {
            group = line;
            members.clear();
        } else if (group) {
            members.emplace_back(line, line->GetQuantity());
            if (line->GetItem().GetRecNum() != endOfGroupItem) continue;
            // Quantities are kept for as many groups as were recorded. With -2 groups and -6 of a
            // member, a change to -3 groups gives -6 * -3 / -2 = -9.
            group->m_groups = group->GetQuantityOrOne();
            group->m_members = members;
            group = nullptr;
        }
    }
}

void CSalesTransaction::FollowExchangeRate() {
    KeepPrices(false);
    for (CSalesItemTarget* line : GetItemLines()) line->TakePriceOfItem();
}

ElementRef CSalesTransaction::FindSalesTaxCode() const {
    const ElementRef own = GetMaster().GetSalesTaxCode();
    return own.IsValid() ? own : m_conditions.salesTaxCode;
}

// It counts as what its customer's conditions were then.
void CSalesTransaction::KeepWhatWasTaken() {
    m_customer = GetCustomer();
    m_conditions = SalesConditions::Get().OfCustomer(m_customer);
    m_salesTaxCode = FindSalesTaxCode();
    const MasterType& header = GetMaster();
    const DateType32 due = SalesConditions::Get().GetDueDate(header.GetTerms(), header.GetDate());
    // A due date other than the one from the terms was chosen, and the empty date kept here then
    // makes FollowCustomer leave it. If the terms give 31 March, a recorded 31 March goes on
    // following them, while 15 April stays.
    m_dueDate = header.GetDueDate() == due ? due : DateType32();
    FindMembers();
}

void CSalesTransaction::FollowCustomer() {
    MasterType& header = GetMaster();
    const bool hasTerms = viewsWithTerms.Test(GetTxnType());
    if (!(GetCustomer() == m_customer)) {
        m_customer = GetCustomer();
        // This only releases the lines. The new customer's prices come when FollowNames asks for
        // them.
        KeepPrices(false);
        const CustomerConditions before =
            std::exchange(m_conditions, SalesConditions::Get().OfCustomer(m_customer));
        if (hasTerms && header.GetTerms() == before.terms) header.SetTerms(m_conditions.terms);
        if (header.GetRepName() == before.salesRep) header.SetRepName(m_conditions.salesRep);
        if (GetNameCustomFields() == before.customFields)
            GetNameCustomFields() = m_conditions.customFields;
    }
    // Runs for the same customer too, because the date or the terms may have changed. The terms
    // have to be settled first, since the due date follows from them.
    if (hasTerms && header.GetDueDate() == m_dueDate) {
        m_dueDate = SalesConditions::Get().GetDueDate(header.GetTerms(), header.GetDate());
        header.SetDueDate(m_dueDate);
    }
    const ElementRef before = std::exchange(m_salesTaxCode, FindSalesTaxCode());
    if (before == m_salesTaxCode) return;
    for (CSalesItemTarget* line : GetItemLines()) {
        const auto find = [line](const ElementRef& code) {
            return CSalesItemTarget::FindSalesTaxCode(line->GetItem(), code);
        };
        line->FollowSalesTaxCode(find(before), find(m_salesTaxCode));
    }
}

void CSalesTransaction::FollowNames() {
    m_isWorkedOut = true;
    FollowCustomer();
    for (CSalesItemTarget* line : GetItemLines()) line->TakePriceOfItem();
    // A failure of the rules is held here until Save, which then refuses the sale. Clearing it
    // first means that an old failure doesn't outlast a run that skips the rules.
    m_rulesApplied = {};
    if (m_skipsPriceRules) return;
    m_rulesApplied = SalesConditions::Get().ApplyPriceRules(*this);
    m_hasNewRules = true;
}

Util::Status CSalesTransaction::CheckNames() {
    const bool isPaid = GetTxnType() == TVIEW_SALESRECEIPT;
    if (!IsInFile(GetCustomer()) && !(isPaid && GetCustomer().GetRecNum() == 0))
        return Refused("The customer is missing, or isn't saved yet.");
    const short type = GetTypeOf(GetCustomer());
    if (TargType::ConvertNameTypeToTargNameType(type) != targCustomer)
        return Refused("A sale names a customer or a job.");
    for (int index = 0; index < GetLineCount(); ++index) {
        const auto* line = dynamic_cast<CSalesItemTarget*>(&GetLine(index));
        if (!line) continue;
        const std::string place = "line " + std::to_string(index + 1);
        if (!IsInFile(line->GetItem()))
            return Refused("The item of " + place + " is missing, or isn't saved yet.");
        if (line->m_members.empty() && GetTypeOf(line->GetItem()) == ITEM_GROUP)
            return Refused("The group of " + place + " has no lines for its members.");
    }
    return {};
}

// The header's sign is the opposite of the lines': three sold at 2.00 are -6.00 on the line and
// 6.00 here. Zero passes for both kinds, and other sales aren't held to a sign.
Util::Status CSalesTransaction::CheckTotal() const {
    const BalType total = GetHeader().GetForeignAmount();
    if (GetTxnType() == TVIEW_INVOICE && total.IsNegative())
        return Refused("An invoice can't be below zero. Enter a credit memo instead.");
    if (GetTxnType() == TVIEW_CREDITMEMO && total > BalType())
        return Refused("A credit memo can't ask for money. Enter an invoice instead.");
    return {};
}

Util::Status CSalesTransaction::Save() {
    // The customer may have been set since the amounts were worked out. Those that the caller has
    // entered himself stay, and are refused when they don't add up.
    m_isWorkedOut && !(GetCustomer() == m_customer) ? Recalculate() : FollowCustomer();
    Util::Status status = m_rulesApplied;
    // A template may still lack its customer or items, but its total is checked all the same.
    if (status.Succeeded() && !GetMaster().GetMemorized()) status = CheckNames();
    if (status.Succeeded()) status = CheckTotal();
    if (status.Failed()) return status;

    const std::vector<CSalesItemTarget*> lines = GetItemLines();
    std::vector<int> notes;
    // Kept for a save that fails: notes from a transaction that wasn't committed don't last, and
    // the lines must not go on naming them.
    for (const CSalesItemTarget* line : lines) notes.push_back(line->GetPriceRuleNoteID());
    DBMgr::DMTransactionHelper transaction;
    status = transaction.GetStatus();
    if (status.Succeeded() && m_hasNewRules) status = SalesConditions::Get().NotePriceRules(*this);
    if (status.Succeeded()) status = CTransaction::Save();
    if (status.Succeeded()) status = transaction.Commit();
    if (status.Succeeded()) {
        m_hasNewRules = false;
        KeepPrices(true);
    } else {
        for (std::size_t at = 0; at < lines.size(); ++at) lines[at]->SetPriceRuleNoteID(notes[at]);
    }
    return status;
}
