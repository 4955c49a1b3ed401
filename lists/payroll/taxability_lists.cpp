#include "lists/payroll/taxability_lists.h"

#include "lists/payroll/calc_pay_item.h"
#include "lists/payroll/pay_item_tax_list.h"
#include "platform/filewarden/company_file.h"
#include "platform/toolbench/dates.h"
#include "platform/wagedepot/payroll_texts.h"
#include "platform/wageworks/tax_table.h"

using namespace OvEnumerations;
using namespace PayItemResult;

namespace {

constexpr std::size_t roomForName = 33;

bool IsCredit(const CCPayItem& item) { return item.IsSpecial(SPECIAL_PAY_EARNED_INCOME_CREDIT); }

bool IsServiceActive() {
    return PSTestServiceStatus(PayrollService::assisted, PayrollService::isActive);
}

const CTaxTrackInfo* FindTracking(W2TrackingTypeType tracking) {
    const CTaxTable* table = TaxTableAt(GetSystemDate());
    return table ? table->FindTracking(tracking) : nullptr;
}

void TakeDefault(PayItemDepType& tax, W2TrackingTypeType tracking) {
    const int effect = GetEffectOn(tax.item, tracking);
    tax.affectsTax = CTaxTrackInfo::Affects(effect);
    tax.isEditable = CTaxTrackInfo::IsUsersChoice(effect) || !tax.item.GetOnPayrollService();
}

}  // namespace

int GetEffectOn(const CCPayItem& tax, W2TrackingTypeType tracking) {
    const CTaxTrackInfo* info = FindTracking(tracking);
    return info ? info->AffectsLaw(tax.GetTaxLaw()) : CTaxTrackInfo::usuallyNot;
}

ResultCode PayItemDepType::VerifyItemTaxability(const CCPayItem& other) {
    const CCPayItem& tax = other.IsTax() ? other : item;
    const CCPayItem& checked = other.IsTax() ? item : other;
    if (!Util::Ops::Verify(tax.IsTax(), "tax.IsTax()") ||
        !Util::Ops::Verify(CTaxTable::GetTaxTable(), "pTaxTable") || IsCredit(tax) ||
        IsLocalTaxLocality(tax.GetLocality()) || !checked.HasTaxList()) {
        return Result::ok;
    }
    if (!FindTracking(checked.GetW2Tracking())) {
        return affectsTax && checked.GetPayItemType() == PAYITEM_ADDITION ? taxIsTooMuch
                                                                          : Result::ok;
    }
    const int effect = GetEffectOn(tax, checked.GetW2Tracking());
    if (affectsTax == CTaxTrackInfo::Affects(effect)) return Result::ok;
    const bool isRestricted = IsServiceActive() && tax.GetOnPayrollService();
    const ResultCode differs = affectsTax ? taxIsTooMuch : taxIsMissing;
    if (CTaxTrackInfo::IsUsersChoice(effect)) return isRestricted ? differs : Result::ok;
    if (!isRestricted) return differs;
    affectsTax = !affectsTax;
    isChanged = true;
    return affectsTax ? taxWasAdded : taxWasRemoved;
}

const PayItemDepType& CTaxabilityList::At(short index) const {
    return m_entries.empty() ? m_none : m_entries[Has(index) ? index : 0];
}

short CTaxabilityList::IndexOf(const CCPayItem& item) const {
    const auto found = std::ranges::find_if(
        m_entries, [&](const PayItemDepType& entry) { return entry.item == item; });
    return static_cast<short>(found == m_entries.end() ? -1 : found - m_entries.begin());
}

PayItemDepType& CTaxabilityList::Add(const CCPayItem& item) {
    PayItemDepType& entry = m_entries.emplace_back();
    entry.item.SetRecNum(item.GetRecNum());
    item.GetName(entry.name);
    return entry;
}

void CTaxabilityList::SetItem(short index, const PayItemDepType& entry) {
    if (Has(index)) m_entries[index] = entry;
}

ResultCode CTaxabilityList::GetAffectsTax(short index, bool& affects) const {
    if (!Has(index)) return noSuchEntry;
    affects = m_entries[index].affectsTax;
    return Result::ok;
}

ResultCode CTaxabilityList::SetIsChanged(short index, bool isChanged) {
    if (!Has(index)) return noSuchEntry;
    m_entries[index].isChanged = isChanged;
    return Result::ok;
}

bool CTaxabilityList::IsAnythingChecked() const {
    return std::ranges::any_of(m_entries, &PayItemDepType::affectsTax);
}

ResultCode CTaxabilityList::Validate(PayItemTypeType excluded, PayItemTypeType only, char* missing,
                                     char* tooMuch, char* added, char* removed, std::size_t size,
                                     const CCPayItem& other) {
    constexpr std::size_t roomForLine = 37;
    const std::pair<ResultCode, char*> buffers[] = {{taxIsMissing, missing},
                                                    {taxIsTooMuch, tooMuch},
                                                    {taxWasAdded, added},
                                                    {taxWasRemoved, removed}};
    for (PayItemDepType& entry : m_entries) {
        const PayItemTypeType type = entry.item.GetPayItemType();
        if (type == excluded || (only != PAYITEM_ANY && type != only) || IsCredit(entry.item)) {
            continue;
        }
        const ResultCode found = entry.VerifyItemTaxability(other);
        for (const auto& [finding, buffer] : buffers) {
            if (finding != found || !buffer || std::strlen(buffer) + roomForLine >= size) continue;
            std::strcat(buffer, (std::string("    ") + entry.item.GetName() + "\n").c_str());
        }
    }
    return Result::ok;
}

ResultCode CGrossTaxabilityList::Load(bool useDefaults, const CCPayItem& tax) {
    if (!tax.IsTax()) return Result::invalidArgument;
    ClearList();
    const bool takesDefaults = useDefaults || tax.IsNew();
    CCalcPayItem calculated;
    ForEachPayItem(0, [&](const CCPayItem& item) {
        if (!item.IsTaxableItem()) return;
        calculated.SetCurItem(item);
        PayItemDepType& entry = Add(item);
        entry.affectsTax =
            !item.HasTaxList() ||
            (takesDefaults ? CTaxTrackInfo::Affects(GetEffectOn(tax, item.GetW2Tracking()))
                           : calculated.AddToGross(tax));
        entry.isChanged = takesDefaults;
        entry.isEditable = tax.IsUserDefinedTax();
    });
    return Result::ok;
}

ResultCode CGrossTaxabilityList::Save(const CCPayItem& tax) {
    if (!tax.IsTax()) return Result::invalidArgument;
    if (m_entries.empty()) return Result::ok;
    CCPayItem twin;
    if (IsCredit(tax)) twin.FindSpecialPayItem(SPECIAL_PAY_FEDERAL_WITHHOLDING);
    if (tax.IsSpecial(SPECIAL_PAY_FEDERAL_WITHHOLDING)) {
        twin.FindSpecialPayItem(SPECIAL_PAY_EARNED_INCOME_CREDIT);
    }
    DBMgr::DMTransactionHelper transaction;
    if (!CCPayItem::Succeeded(transaction.GetStatus())) return Result::fail;
    for (const PayItemDepType& entry : m_entries) {
        if (!entry.item.HasTaxList() || entry.item.IsGone()) continue;
        if (!entry.affectsTax && !entry.isChanged) continue;
        PayItemTaxListHdrType stored(entry.item);
        if (!stored.SetInList(tax, entry.affectsTax) ||
            (twin.IsValid() && !stored.SetInList(twin, entry.affectsTax))) {
            return Result::fail;
        }
    }
    return CCPayItem::Succeeded(transaction.Commit()) ? Result::ok : Result::fail;
}

ResultCode CGrossTaxabilityList::SetAffectsTax(short index, bool affects) {
    if (!Has(index)) return noSuchEntry;
    m_entries[index].affectsTax = affects;
    return Result::ok;
}

short CGrossTaxabilityList::GetNumGrossDeductItems() const {
    return static_cast<short>(std::ranges::count_if(m_entries, [](const PayItemDepType& entry) {
        return entry.item.GetPayItemType() == PAYITEM_DEDUCTION;
    }));
}

void CNonGrossTaxabilityList::ClearList() {
    CTaxabilityList::ClearList();
    m_visible = 0;
}

ResultCode CNonGrossTaxabilityList::Load(const CCPayItem* item,
                                         NonGrossTaxabilityListSortBy order) {
    if (!item) return Result::invalidArgument;
    ClearList();
    if (order != sortByList && order != sortByPayrollService) return Result::invalidArgument;
    const bool byService = order == sortByPayrollService;
    const auto addAll = [&](auto belongs) {
        ForEachPayItem(0, [&](const CCPayItem& tax) {
            if (tax.IsTax() && belongs(tax))
                Add(tax).isEditable = byService || tax.IsUserDefinedTax();
        });
    };
    for (const bool isServed : {false, true}) {
        addAll([=](const CCPayItem& tax) {
            return !IsCredit(tax) && (byService && tax.GetOnPayrollService()) == isServed;
        });
    }
    m_visible = GetNumItems();
    addAll(IsCredit);

    if (item->IsNew()) return Result::ok;
    if (IsServiceActive()) item->VerifyTaxability(GetSystemDate(), nullptr, 0, true);
    PayItemTaxListHdrType(*item).GetEditList(m_entries.data(), GetNumItems());
    return Result::ok;
}

ResultCode CNonGrossTaxabilityList::Init(bool useDefaults, bool reset,
                                         W2TrackingTypeType tracking) {
    if (!useDefaults && !reset) return Result::ok;
    for (PayItemDepType& entry : m_entries) TakeDefault(entry, tracking);
    return Result::ok;
}

ResultCode CNonGrossTaxabilityList::SetAffectsTax(short index, bool affects,
                                                  const CCPayItem* edited, short* paired) {
    if (!Has(index)) return noSuchEntry;
    PayItemDepType& entry = m_entries[index];
    const ResultCode allowed =
        edited ? PSRestrictPItemTaxability(*edited, entry.item, index, affects) : Result::ok;
    if (Result::Failed(allowed)) return allowed;
    entry.affectsTax = affects;
    // Nobody can clear the credit's entry by hand.
    if (entry.item.IsSpecial(SPECIAL_PAY_FEDERAL_WITHHOLDING) && Has(m_visible)) {
        m_entries[m_visible].affectsTax = affects;
    }
    if (!paired) return allowed;
    *paired = -1;
    for (short other = 0; other < GetNumItems() && *paired < 0; ++other) {
        if (!CPayItem::IsSameLiability(entry.item, m_entries[other].item)) continue;
        m_entries[other].affectsTax = affects;
        *paired = other;
    }
    return allowed;
}

ResultCode CNonGrossTaxabilityList::Save(const CCPayItem& item) {
    if (item.IsTax()) return Result::invalidArgument;
    if (m_entries.empty()) return Result::ok;
    const bool affectsWithholding = std::ranges::any_of(m_entries, [](const PayItemDepType& entry) {
        return entry.affectsTax && entry.item.IsSpecial(SPECIAL_PAY_FEDERAL_WITHHOLDING);
    });
    if (affectsWithholding && Has(m_visible)) m_entries[m_visible].affectsTax = true;
    return PayItemTaxListHdrType(item).SetEditList(m_entries.data(), GetNumItems()) ? Result::ok
                                                                                    : Result::fail;
}

ResultCode CNonGrossTaxabilityList::ValidateItem(char* name, std::size_t size,
                                                 const CCPayItem& item) {
    if (item.IsTax()) return Result::invalidArgument;
    for (PayItemDepType& entry : m_entries) {
        const ResultCode finding = entry.VerifyItemTaxability(item);
        if (!Result::Failed(finding)) continue;
        if (name && size >= sizeof(PayItemFields::name)) entry.item.GetName(name);
        return finding;
    }
    return Result::ok;
}

bool CNonGrossTaxabilityList::Fix(W2TrackingTypeType tracking, char* report, short& count,
                                  bool withCommas) {
    constexpr std::size_t longestWithCommas = 1020, longestInLines = 500;
    constexpr int nowClear = 180, nowChecked = 181;
    if (!FindTracking(tracking)) return false;
    bool isChanged = false, isFull = !report;
    for (PayItemDepType& entry : std::span(m_entries).first(m_visible)) {
        PayItemDepType wanted = entry;
        TakeDefault(wanted, tracking);
        if (wanted.isEditable || wanted.affectsTax == entry.affectsTax) continue;
        entry.affectsTax = wanted.affectsTax;
        isChanged = true;
        if (isFull) continue;

        const std::string name = entry.item.GetName();
        std::string line = name + ",";
        if (withCommas) {
            isFull = std::strlen(report) + roomForName >= longestWithCommas;
            if (isFull) continue;
            ++count;
        } else {
            line = "     " + name + " (" +
                   Text(Strings::payrollNotes, entry.affectsTax ? nowChecked : nowClear) + ")\n";
            isFull = std::strlen(report) + std::max(roomForName, line.size() + 2) >= longestInLines;
            if (isFull) line = "          ...\n";
        }
        std::strcat(report, line.c_str());
    }
    return isChanged;
}

bool IsTaxabilitySetToDefault(const CCPayItem& item, short index, bool affects) {
    CNonGrossTaxabilityList taxes;
    taxes.Load(&item, sortByList);
    taxes.Init(true, false, item.GetW2Tracking());
    bool byDefault = false;
    return !Result::Failed(taxes.GetAffectsTax(index, byDefault)) && byDefault == affects;
}
