// The lines of an item: the components of an assembly, and the members of a group or of a sales tax
// group.
#include "lists/items/el_citem_components.h"

#include <algorithm>
#include <set>
#include <vector>

#include "lists/items/el_citem.h"
#include "lists/units/el_cunit.h"
#include "platform/rollbook/sub_table.h"

using namespace OvEnumerations;

namespace {

// Keeps the numbered lines of an item and works out what follows from them. An assembly has its
// lines in a CComponentsMgr, groups and sales tax groups have theirs in the record's members, and
// GetLine reads both in one form. The setters for members hand over to those for components when
// the item is an assembly. The sub count says how many lines count, so lines behind it are dropped
// by DropLinesBehindLast. Setting lines can also change the count, a group's tax rate or an
// assembly's cost.
constexpr short mostComponents = 500;
// Line numbers start at 0, so EditMember accepts 0 to 49 and refuses 50.
constexpr short mostMembers = 50;

}  // namespace

// -- The collection

const CComponent& CComponentsCollection::GetComponent(long index) const {
    // Static, because a reference to it is returned. A line that isn't there reads as an empty one
    // and is not created by the asking.
    static constexpr CComponent empty;
    const auto found = m_lines.find(index);
    return found == m_lines.end() ? empty : found->second;
}

// One holder serves all lines, so a call for another line binds it anew. Don't keep the reference
// across calls; CItem::GetSubItem has a holder for each line instead.
const CItem& CComponentsCollection::GetItem(long index, FeatureType feature) const {
    return m_item.Bind(GetRecNum(index), feature);
}

const CUnit& CComponentsCollection::GetUnit(long index, FeatureType feature) const {
    return m_unit.Bind(GetComponent(index).unit, feature);
}

void CComponentsCollection::SetItem(long index, const CItem& item) {
    SetRecNum(index, item.GetRecNum());
}

void CComponentsCollection::SetRecNum(long index, const int& recNum) {
    ChangeItemLine(m_lines, index, [&](CComponent& line) { line.item = recNum; });
}

void CComponentsCollection::SetQty(long index, const BalType& quantity) {
    ChangeItemLine(m_lines, index, [&](CComponent& line) { line.quantity = quantity; });
}

void CComponentsCollection::SetUnit(long index, const CUnit& unit) {
    ChangeItemLine(m_lines, index, [&](CComponent& line) { line.unit = unit.GetRecNum(); });
}

long CComponentsCollection::GetLastValidCompCount() const {
    const auto last = std::find_if(m_lines.rbegin(), m_lines.rend(),
                                   [](const auto& line) { return line.second.item != 0; });
    return last == m_lines.rend() ? 0 : last->first + 1;
}

// Lines behind the last one with an item make no difference, even if they have a quantity or a
// unit. With 3 lines here and 5 there, the loop may find the first 3 equal, and the counts then
// decide.
bool CComponentsCollection::operator==(const CComponentsCollection& other) const {
    const long count = GetLastValidCompCount();
    for (long index = 0; index < count; ++index) {
        const CComponent &a = GetComponent(index), &b = other.GetComponent(index);
        if (a.item != b.item || a.unit != b.unit || BalPickyCompare(a.quantity, b.quantity) != 0) {
            return false;
        }
    }
    return count == other.GetLastValidCompCount();
}

// The engine handles the lines through untyped pointers. The functions cast them back to
// CComponentsMgr, so this table must be used with that type alone.
constinit const MemberOperations CComponentsMgr::operations{
    .copy = Layout::Assign<CComponentsMgr>,
    .clear = Layout::Empty<CComponentsMgr>,
    .getRows =
        [](const void* manager) {
            return Layout::GetRows<CComponent, Lines>(
                &static_cast<const CComponentsMgr*>(manager)->m_lines);
        },
    .addRow =
        [](void* manager, int place) {
            return Layout::AddRow<CComponent, Lines>(
                &static_cast<CComponentsMgr*>(manager)->m_lines, place);
        },
    .duplicate = Layout::Duplicate<CComponentsMgr>,
    .exchange = Layout::Exchange<CComponentsMgr>};

// -- Lines of any type

short CItem::GetMaxSubItemsOrComponents(ItemTypeType type) {
    if (type == ITEM_ASSEMBLY) return mostComponents;
    return type == ITEM_GROUP || type == ITEM_SALES_TAX_GROUP ? mostMembers : 0;
}

ResultCode CItem::SetSubCount(short count) {
    // The limit is the same for each type and includes the record size itself; the lower limits of
    // groups are not checked here.
    const bool fits = count >= 0 && count <= ASSEMBLY_ITEM_RECORD_SIZE;
    return Write(PLACE_OF(subCount), count, {}, fits ? Result::ok : Result::invalidArgument, [&] {
        if (GetType() == ITEM_SALES_TAX_GROUP) RecalcGroupTaxRate();
    });
}

// Writes the count straight into the record, without the range check and the new tax rate of
// SetSubCount. Without a writable record nothing happens.
void CItem::InitializeSubCOunt(short count) {
    if (ItemType* record = Writable()) record->subCount = count;
}

unsigned char CItem::GetIsGroup() const {
    return GetType() == ITEM_GROUP || Read(PLACE_OF(isGroup));
}

CComponent CItem::GetLine(long index) const {
    if (GetType() == ITEM_ASSEMBLY) return GetComponent(index);
    GroupMember member;
    // The check for the line comes first, because at() throws on a missing one. Without it the
    // line stays empty.
    if (ReadFromDisk() && Loaded()->members.contains(index)) member = Loaded()->members.at(index);
    return {member.item, member.quantity, member.unit};
}

const CItem& CItem::GetSubItem(long index) const {
    // A negative line reads as no item.
    const int recNum = Util::Ops::Verify(index >= 0, "index >= 0") ? GetLine(index).item : 0;
    return m_own.lineItems[index].Bind(recNum, GetFeatureType());
}

const CUnit& CItem::GetSubUnit(long index) const {
    return m_own.lineUnits[index].Bind(GetLine(index).unit, GetFeatureType());
}

// Nobody sees them, and yet they would keep their items and units in use.
void CItem::DropLinesBehindLast() {
    if (!ReadFromDisk()) return;
    // The record is edited only if there is something to drop, so a tidy item is not changed for
    // nothing.
    if (const short count = GetComponentCount(); Loaded()->components.HasLinesFrom(count)) {
        Edit([&](ItemType& record) { record.components.DropLinesFrom(count); });
    }
    const auto isBehind = [count = GetSubCount()](const auto& line) { return line.first >= count; };
    if (IsOfType({ITEM_GROUP, ITEM_SALES_TAX_GROUP}) &&
        std::ranges::any_of(Loaded()->members, isBehind)) {
        Edit([&](ItemType& record) { std::erase_if(record.members, isBehind); });
    }
}

// -- Members

ResultCode CItem::EditMember(long index, ResultCode verdict,
                             const std::function<void(GroupMember&)>& edit) {
    return Edit([&](ItemType& record) { ChangeItemLine(record.members, index, edit); },
                index >= 0 && index < mostMembers ? verdict : Result::invalidArgument);
}

ResultCode CItem::SetSubItem(long index, const CItem& member) {
    if (!MayChange()) return ListResult::noWriteLock;
    if (GetType() == ITEM_ASSEMBLY) return SetComponentItem(index, member);
    const bool isTaxGroup = GetType() == ITEM_SALES_TAX_GROUP;
    ResultCode verdict = MustBeWritten(member);
    // The type is checked for a saved member only; a new one is left to the verdict of
    // MustBeWritten.
    if (isTaxGroup && member.IsNotNew() && member.GetType() != ITEM_SALES_TAX) {
        verdict = ItemResult::notASalesTax;
    }
    const ResultCode result =
        EditMember(index, verdict, [&](GroupMember& line) { line.item = member.GetRecNum(); });
    if (Result::Failed(result)) return result;
    if (member.IsValid() && index >= GetSubCount()) SetSubCount(static_cast<short>(index + 1));
    if (!isTaxGroup) return result;
    if (member.IsValid()) SetIsUsedOnPurchTrans(member.GetIsUsedOnPurchTrans());
    // Needed even though SetSubCount does it too, since replacing or clearing a member doesn't
    // touch the count. It must follow the change of the line.
    RecalcGroupTaxRate();
    return result;
}

ResultCode CItem::SetGroupQty(long index, BalType quantity) {
    if (!MayChange()) return ListResult::noWriteLock;
    if (GetType() == ITEM_ASSEMBLY) return SetComponentQty(index, quantity);
    return EditMember(index, Result::ok, [&](GroupMember& line) { line.quantity = quantity; });
}

ResultCode CItem::SetSubUnit(long index, const CUnit& unit) {
    if (!MayChange()) return ListResult::noWriteLock;
    if (GetType() == ITEM_ASSEMBLY) return SetComponentUnit(index, unit);
    return EditMember(index, MustBeWritten(unit),
                      [&](GroupMember& line) { line.unit = unit.GetRecNum(); });
}

// -- Components

short CItem::GetComponentCount() const { return GetType() == ITEM_ASSEMBLY ? GetSubCount() : 0; }

short CItem::GetNonNullComponentsNumber() const {
    short count = 0;
    for (short line = 0; line < GetComponentCount(); ++line) {
        // A comparison adds 1 or 0, so quantities of 2, 0 and 5 give 2.
        count += GetComponentQty(line).IsNonZero();
    }
    return count;
}

CComponent CItem::GetComponent(long index) const {
    return ReadFromDisk() ? Loaded()->components.GetComponent(index) : CComponent();
}

const CItem& CItem::GetComponentItem(long index) const {
    return m_own.lineItems[index].Bind(GetComponent(index).item, GetFeatureType());
}

const CUnit& CItem::GetComponentUnit(long index) const {
    return m_own.lineUnits[index].Bind(GetComponent(index).unit, GetFeatureType());
}

ResultCode CItem::EditComponents(long index, ResultCode verdict,
                                 const std::function<void(CComponentsMgr&)>& edit) {
    const bool exists = index >= 0 && index < ASSEMBLY_ITEM_RECORD_SIZE;
    return Edit([&](ItemType& record) { edit(record.components); },
                exists ? verdict : Result::invalidArgument);
}

// Unlike SetSubItem for a group, this leaves the sub count alone, and GetComponentCount goes by
// that count.
ResultCode CItem::SetComponentItem(long index, const CItem& item) {
    const bool isRefused = item.IsNotNew() && !item.IsValidComponentTypeForAssembly();
    return EditComponents(index, isRefused ? ItemResult::componentType : MustBeWritten(item),
                          [&](CComponentsMgr& lines) { lines.SetItem(index, item); });
}

ResultCode CItem::SetComponentQty(long index, BalType quantity) {
    const ResultCode result = EditComponents(
        index, Result::ok, [&](CComponentsMgr& lines) { lines.SetQty(index, quantity); });
    // A refused quantity has changed nothing, so the cost is left as it is.
    if (!Result::Failed(result)) UpdateTotalBOMCost();
    return result;
}

ResultCode CItem::SetComponentUnit(long index, const CUnit& unit) {
    return EditComponents(index, MustBeWritten(unit),
                          [&](CComponentsMgr& lines) { lines.SetUnit(index, unit); });
}

// Each item is looked at once, also in a damaged file whose assemblies contain each other.
std::vector<int> CItem::GetAllComponents() const {
    // The set tells quickly what has been met; the vector keeps the order and is also the list of
    // items still to open.
    std::set<int> met;
    std::vector<int> found;
    const auto meetComponents = [&](const CItem& item) {
        for (short line = 0; line < item.GetComponentCount(); ++line) {
            const int component = item.GetComponent(line).item;
            if (component > 0 && met.insert(component).second) found.push_back(component);
        }
    };
    meetComponents(*this);
    // Goes by index, since found grows during the loop and iterators would become invalid. If A
    // has B and C, and B has D, found goes from B, C to B, C, D, and D is opened last.
    for (std::size_t next = 0; next < found.size(); ++next) {
        meetComponents(CItem(found[next], featurePlain));
    }
    return found;
}

// True if this item neither is the given one nor contains it at some depth. In ValidateComponent
// it is the candidate that is asked, with the assembly's number.
bool CItem::IsValidAssembly(int recNum) const {
    return GetRecNum() != recNum && std::ranges::count(GetAllComponents(), recNum) == 0;
}

ResultCode CItem::ValidateComponent(const CItem& candidate) const {
    // A new assembly has no record yet that a candidate could contain, so there is nothing to
    // search.
    if (IsNew() || candidate.IsValidAssembly(GetRecNum())) return Result::ok;
    return candidate == *this ? ItemResult::componentIsAssembly
                              : ItemResult::componentContainsAssembly;
}

// Adds up unit cost times quantity: 2 at 3.00 and 1 at 4.50 come to 10.50. Without components, or
// for another type, it is zero.
BalType CItem::GetBomTotalCost() const {
    BalType total;
    for (short line = 0; line < GetComponentCount(); ++line) {
        BalAddPtr(&total,
                  ItemAmounts::Times(GetComponentItem(line).GetUnitCost(), GetComponentQty(line)));
    }
    return total;
}

void CItem::UpdateTotalBOMCost() {
    if (IsCostOverridden()) {
        const BalType total = GetBomTotalCost();
        // An equal total is not written again, which spares the item a needless change.
        if (total != GetUnitCost()) SetNetAndGrossUnitCost(total);
    }
    // Listeners are told in either case, because the total may have changed even where the unit
    // cost doesn't follow it.
    GetBomTotalCostNotificationList()->AdviseAllExcept({});
}
