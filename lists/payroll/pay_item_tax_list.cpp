#include "lists/payroll/pay_item_tax_list.h"

#include "lists/payroll/taxability_lists.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/refusals.h"
#include "platform/wageworks/tax_table.h"

using namespace OvEnumerations;

namespace {

// The bit of the old mask for each kind of federal tax, and for each type of the others.
constexpr std::pair<SpecialPayItemType, int> bitsOfKinds[] = {
    {SPECIAL_PAY_FEDERAL_WITHHOLDING, 0},     {SPECIAL_PAY_EARNED_INCOME_CREDIT, 0},
    {SPECIAL_PAY_FEDERAL_UNEMPLOYMENT, 3},    {SPECIAL_PAY_MEDICARE_EMPLOYEE, 4},
    {SPECIAL_PAY_MEDICARE_COMPANY, 5},        {SPECIAL_PAY_SOCIAL_SECURITY_EMPLOYEE, 6},
    {SPECIAL_PAY_SOCIAL_SECURITY_COMPANY, 7},
};
constexpr std::pair<PayItemTypeType, int> bitsOfTypes[] = {
    {PAYITEM_STATE_WITHHOLDING, 1},
    {PAYITEM_OTHER_TAX, 2},
    {PAYITEM_STATE_DISABILITY, 8},
    {PAYITEM_STATE_UNEMPLOYMENT, 9},
};

bool IsInMask(const CCPayItem& tax, short mask) {
    for (const auto& [kind, bit] : bitsOfKinds) {
        if (tax.IsSpecial(kind)) return mask >> bit & 1;
    }
    for (const auto& [type, bit] : bitsOfTypes) {
        if (tax.GetPayItemType() == type) return mask >> bit & 1;
    }
    return false;
}

// Nothing for bytes that are no such list.
std::optional<std::vector<int>> Unpack(std::span<const std::byte> bytes) {
    struct {
        std::int16_t count, kind;
        std::int32_t owner;
    } header;
    if (bytes.size() < sizeof header) return {};
    std::memcpy(&header, bytes.data(), sizeof header);
    if (header.count < 0 || bytes.size() != sizeof header + header.count * sizeof(std::int32_t)) {
        return {};
    }
    std::vector<int> taxes(header.count);
    std::ranges::copy(bytes.subspan(sizeof header),
                      std::as_writable_bytes(std::span(taxes)).begin());
    return taxes;
}

const CTaxTable* RequireTaxTable() {
    const CTaxTable* pTaxTable = CTaxTable::GetTaxTable();
    return Util::Ops::Verify(pTaxTable, "pTaxTable") ? pTaxTable : nullptr;
}

}  // namespace

bool PayItemTaxListHdrType::TryToRead() {
    const CCPayItem owner(m_owner, featurePlain);
    m_taxes = owner.GetAffectedTaxes();
    return owner.HasDiskData() || CCPayItem::Succeeded(Refuse(Refusal::unreadable));
}

bool PayItemTaxListHdrType::Read() { return TryToRead() && !m_taxes.empty(); }

bool PayItemTaxListHdrType::Write() const {
    CCPayItem owner(m_owner, featurePlain);
    if (owner.IsNew() || Result::Failed(owner.InternalSetAffectedTaxes(m_taxes))) {
        return owner.Succeeded(Refuse(Refusal::unreadable));
    }
    return owner.WriteToDisk(writeInternalFields);
}

bool PayItemTaxListHdrType::ClearList() {
    m_taxes.clear();
    return Write();
}

int PayItemTaxListHdrType::Find(const CCPayItem& tax) const {
    const auto found = std::ranges::find(m_taxes, tax.GetRecNum());
    return found == m_taxes.end() ? -1 : static_cast<int>(found - m_taxes.begin());
}

void PayItemTaxListHdrType::RemoveAt(int index) {
    m_taxes[index] = m_taxes.back();
    m_taxes.pop_back();
}

bool PayItemTaxListHdrType::SetInList(const CCPayItem& tax, bool isIn) {
    if (!TryToRead()) return false;
    const int index = Find(tax);
    if ((index >= 0) == isIn) return true;
    isIn ? m_taxes.push_back(tax.GetRecNum()) : RemoveAt(index);
    return Write();
}

bool PayItemTaxListHdrType::AddToList(const CCPayItem& tax) {
    return TryToRead() && Find(tax) < 0 && SetInList(tax, true);
}

bool PayItemTaxListHdrType::RemoveFromList(const CCPayItem& tax) {
    return TryToRead() && Find(tax) >= 0 && SetInList(tax, false);
}

void PayItemTaxListHdrType::Merge(const CCPayItem& survivor, const CCPayItem& mergedAway) {
    const int index = Find(mergedAway);
    if (index < 0) return;
    Find(survivor) < 0 ? void(m_taxes[index] = survivor.GetRecNum()) : RemoveAt(index);
}

bool PayItemTaxListHdrType::FindSpecialTypeInTaxlist(SpecialPayItemType kind) {
    return Read() && std::ranges::any_of(m_taxes, [=](int tax) {
               return CCPayItem(tax, featurePlain).IsSpecial(kind);
           });
}

bool PayItemTaxListHdrType::HasOnServiceTax() const {
    return std::ranges::any_of(
        m_taxes, [](int tax) { return CCPayItem(tax, featurePlain).GetOnPayrollService(); });
}

void PayItemTaxListHdrType::GetEditList(PayItemDepType* entries, short count) {
    if (!Read()) return;
    for (PayItemDepType& entry : std::span(entries, count)) {
        entry.affectsTax |= Find(entry.item) >= 0;
    }
}

bool PayItemTaxListHdrType::SetEditList(const PayItemDepType* entries, short count) {
    m_taxes.clear();
    while (count-- > 0) {
        if (entries[count].affectsTax) m_taxes.push_back(entries[count].item.GetRecNum());
    }
    return Write();
}

bool PayItemTaxListHdrType::AddAllTaxes(const CCPayItem& owner, short mask) {
    *this = PayItemTaxListHdrType(owner);
    ForEachPayItem(0, [&](const CCPayItem& tax) {
        if (tax.IsTax() && IsInMask(tax, mask)) m_taxes.push_back(tax.GetRecNum());
    });
    return Write();
}

short PayItemTaxListHdrType::GetPayItemListCount(int owner) {
    DBMgr::Statement old = DBMgr::Prepare(
        "SELECT bytes FROM old_records WHERE list = ? AND recnum = ?", {oldTaxLists, owner});
    PayItemTaxListHdrType list(owner);
    if (old.Next()) {
        list.m_taxes = Unpack(old.GetBytes(0)).value_or(std::vector<int>());
    } else {
        list.Read();
    }
    return static_cast<short>(list.m_taxes.size());
}

bool PayItemTaxListHdrType::UpdatePayItemTaxListHdrType(int version, UpdateInfoTag*,
                                                        IDBManager* file) {
    constexpr int presentReferences = 550;
    return version >= presentReferences || (file && CCPayItem::Succeeded(TakeOverOldLists(*file)));
}

Util::Status PayItemTaxListHdrType::TakeOverOldLists(IDBManager& file) {
    const auto isGone = [](int recNum) { return !EdListHasElement(GetPayItemListPtr(), recNum); };
    DBMgr::DMTransactionHelper transaction(&file);
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    DBMgr::Statement old =
        file.GetDatabase().Prepare("SELECT recnum, bytes FROM old_records WHERE list = ?");
    old.Bind(1, std::int64_t{oldTaxLists});
    while (old.Next()) {
        PayItemTaxListHdrType list(static_cast<int>(old.GetInt(0)));
        const auto taxes = Unpack(old.GetBytes(1));
        if (!taxes) return {Result::fail, "The taxes of a payroll item can't be read."};
        list.m_taxes = *taxes;
        std::erase_if(list.m_taxes, isGone);
        if (!isGone(list.m_owner) && !list.Write()) {
            return CCPayItem::GetLastFailure(Refusal::restNotSaved);
        }
    }
    if (old.GetStatus().Failed()) return old.GetStatus();
    DBMgr::Statement remove = file.GetDatabase().Prepare("DELETE FROM old_records WHERE list = ?");
    remove.Bind(1, std::int64_t{oldTaxLists});
    remove.RunInTransaction();
    return transaction.Commit();
}

bool CCPayItem::TaxSetDefaultItems() const {
    if (!Util::Ops::Verify(IsTax(), "this->IsTax()") || !RequireTaxTable()) return false;
    bool isAdded = true;
    ForEachPayItem(ViewOf(PAYITEMS_WITH_TAX_LIST), [&](const CCPayItem& item) {
        if (item.IsTaxableItem() &&
            CTaxTrackInfo::Affects(GetEffectOn(*this, item.GetW2Tracking()))) {
            isAdded &= PayItemTaxListHdrType(item).AddToList(*this);
        }
    });
    return isAdded;
}

bool CCPayItem::SetDefaultTaxability() const {
    CNonGrossTaxabilityList taxes;
    return !Result::Failed(taxes.Load(this, sortByList)) &&
           !Result::Failed(taxes.Init(true, true, GetW2Tracking())) &&
           !Result::Failed(taxes.Save(*this));
}

bool CCPayItem::VerifyTaxability(DateType32 date, char* names, std::size_t namesSize,
                                 bool fix) const {
    constexpr std::size_t roomForName = 33;
    if (!HasTaxList() || !RequireTaxTable()) return true;
    TaxTableAt(date);
    PayItemTaxListHdrType stored(*this);
    stored.Read();
    bool isSound = true;
    ForEachPayItem(0, [&](const CCPayItem& tax) {
        if (!tax.IsTax() || !tax.GetOnPayrollService()) return;
        const int effect = GetEffectOn(tax, GetW2Tracking());
        const bool belongs = effect != CTaxTrackInfo::never;
        if (CTaxTrackInfo::IsUsersChoice(effect) || belongs == (stored.Find(tax) >= 0)) return;
        isSound = false;
        if (fix && !stored.SetInList(tax, belongs)) {
            GetLastFailure(Refusal::restNotSaved).LogFailure();
        }
        if (names && std::strlen(names) + roomForName <= namesSize) {
            std::strcat(std::strcat(names, tax.GetName()), "\n");
        }
    });
    return isSound;
}
