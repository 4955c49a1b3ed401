// The records of older files. A record enters the chain of steps at its version, and passes all
// later ones.
#include "lists/payroll/el_pitem_update.h"

#include "lists/payroll/el_pitem.h"
#include "lists/payroll/pay_item_laws.h"
#include "lists/payroll/pay_item_tax_list.h"
#include "platform/choicebook/prefs.h"
#include "platform/entrymill/references.h"
#include "platform/filewarden/active_file.h"
#include "platform/wagedepot/payroll_texts.h"

using namespace OvEnumerations;

namespace {

// Also the default end of a stored field, so a row without an end belongs to each older version
// from its beginning on.
constexpr int currentVersion = 465;

using Field = OVDataDict;

// `size` is the width of a text, or the number of bits.
#define STORED(kind, size, member) \
    Packed(Field::kind, size, offsetof(StoredPayItem, member), sizeof(StoredPayItem{}.member))
// The room is that of today's member, while the kind says how the file has it. An account stored
// in 16 bits can so be unpacked into the wider member.
constexpr Field Packed(Field::Kind kind, std::int16_t size, std::int32_t offset,
                       std::int32_t room) {
    return {.kind = kind, .size = size, .offset = offset, .memberSize = room};
}

// The rows stand in the order in which the values follow each other in a stored record, so a wrong
// version or place spoils whatever comes after it. Where a field changed its width, two rows share
// the member: accounts are integer16 before version 100 and integer32 from then on.
constexpr struct {
    Field field;
    int since = 0;
    int until = currentVersion;  // the first version without it
    int times = 1;
} storedFields[] = {
    {STORED(text, 32, item.name)},
    {STORED(integer16, 0, item.type)},
    {STORED(amount6, 0, item.defaultAmount)},
    {STORED(amount6, 0, item.limit)},
    {STORED(amount6, 0, item.balance)},
    {STORED(integer16, 0, item.expenseAccount), 0, 100},
    {STORED(integer32, 0, item.expenseAccount), 100},
    {STORED(integer16, 0, item.liabilityAccount), 0, 100},
    {STORED(integer32, 0, item.liabilityAccount), 100},
    {STORED(integer16, 0, item.state)},
    {STORED(integer16, 0, item.locality)},
    {STORED(integer16, 0, item.taxAuthority), 0, 100},
    {STORED(integer32, 0, item.taxAuthority), 100},
    {STORED(integer16, 0, item.keptShort)},
    {STORED(integer16, 0, item.w2Tracking)},
    {STORED(integer32, 0, flags), 0, 69},

    {{Field::beginFlags}, 69},
    {STORED(bits, 4, calculation), 69, 96},
    {STORED(bits, 10, unusedBits), 69},
    {STORED(flag, 1, item.basedOnQuantity), 96},
    {STORED(flag, 1, item.adjustGross), 96},
    {STORED(flag, 1, item.futaCredit), 69},
    {STORED(bits, 1, unusedBits), 69},
    {STORED(bits, 8, item.special), 69},
    {STORED(flag, 1, item.isEmployeeRec), 69},
    {STORED(flag, 1, item.keptFlag), 69},
    {STORED(bits, 3, unusedBits), 69},
    {STORED(flag, 1, item.deleted), 69},
    {STORED(flag, 1, item.hidden), 69},
    {STORED(flag, 1, item.allocateCost), 69},
    {STORED(flag, 1, item.toBeDeleted), 100},
    {{Field::endFlags}, 69},

    {STORED(integer16, 0, item.delCount)},
    {STORED(amount6, 0, dropped), 0, 69, 7},
    {STORED(text, 21, item.stateID), 69},
    {STORED(created, 0, item.timeStamp), 50},
    {STORED(modified, 0, item.modTimeStamp), 50},
    {STORED(amount6, 0, item.keptAmounts[0]), 69},
    {STORED(amount6, 0, item.keptAmounts[1]), 69},
    {STORED(integer16, 0, item.payrollServiceID), 69},
    {{Field::beginFlags}, 69},
    {STORED(flag, 1, item.toSend), 69},
    {STORED(flag, 1, item.hadNonAnnualLimit), 69},
    {STORED(flag, 1, item.keptServiceFlag), 100},
    {{Field::endFlags}, 69},
    {STORED(amount6, 0, item.oldRates[0].rate), 69},

    // The record has grown since: an older one ends earlier.
    {{Field::mayEnd}, 100},
    {STORED(date, 0, item.oldRates[0].sunsetDate), 100},
    {STORED(amount6, 0, item.oldRates[1].rate), 100},
    {STORED(date, 0, item.oldRates[1].sunsetDate), 100},
    {STORED(amount6, 0, item.oldRates[2].rate), 100},
    {STORED(date, 0, item.oldRates[2].sunsetDate), 100},
    {STORED(amount6, 0, item.oldRates[3].rate), 100},
    {STORED(date, 0, item.oldRates[3].sunsetDate), 100},
    {{Field::mayEnd}, 100},
    {STORED(text, 41, item.depositFrequency), 100},
    {{Field::mayEnd}, 100},
    {STORED(integer32, 0, item.keptNumber), 100},
    {STORED(text, 21, item.keptTexts[0]), 100},
    {STORED(text, 21, item.keptTexts[1]), 100},
    {STORED(text, 51, item.keptLongText), 100},
    {{Field::mayEnd}, 100},
    {STORED(integer16, 0, item.quantityIsHrs), 100},
    {{Field::mayEnd}, 100},
    {STORED(amount6, 0, item.overtimeMultiplier), 100},
    {{Field::mayEnd}, 100},
    {STORED(integer32, 0, item.paymentTemplate), 100},
};
#undef STORED

// The word of flags of the files up to version 68.
enum OldFlag : std::uint32_t {
    // The word stays in m_stored.flags while the early steps change it. UnpackFlags then spreads
    // it over the members of today's item.
    adjustsGross = 1u << 0,
    taxBits = 0xFFFu << 1,
    byQuantity = 1u << 13,
    hasFutaCredit = 1u << 14,
    specialBits = 0xFFu << 16,
    ofEmployee = 1u << 24,
    isKept = 1u << 25,
    companyPays = 1u << 26,
    employeePays = 1u << 27,
    isLocalTax = 1u << 28,
    isDeleted = 1u << 29,
    isHidden = 1u << 30,
    allocatesCost = 1u << 31,
};

// The W-2 trackings that old files have without their item's type saying so.
enum Tracking { otherTracking = 3, aeicTracking = 5, localTax = 17, secondLocalTax = 19 };

// One manager goes through the whole list. The record is new for each call, while the marks for
// the local taxes and the credit last from record to record, so the outcome can depend on the
// order of the items.
class CPayItemUpdateManager final : public EdListUpdateManager {
  public:
    using EdListUpdateManager::EdListUpdateManager;

    ELUpdateActionTag UpdateRecord(void* stored, unsigned short* length, int recNum) override {
        const int version = GetFileVersion();
        // Members that the old layout doesn't have would otherwise keep the values of the record
        // before.
        m_stored = StoredPayItem();
        m_recNum = recNum;
        // Has to live as long as oldLayout, which is given only a pointer to its data.
        const std::vector<Field> old = GetOldPayItemLayout(version);
        const DataListInfo oldLayout(old.data(), sizeof m_stored);
        const bool isOld = version < currentVersion;
        if (!CompressedRecordBuffer(m_file, &m_stored, isOld ? oldLayout : *m_list->m_info,
                                    sizeof m_stored)
                 .DecompressBuffer(stored, *length)) {
            return updateFailed;
        }
        using Self = CPayItemUpdateManager;
        // Each step names the first and last version that needs it. The order of the rows counts:
        // steps that change the old word of flags must come before UnpackFlags, and NumberLocality
        // after it, since unpacking may set a locality in the old numbering.
        static constexpr struct {
            int first, last;
            void (Self::*run)();
        } steps[] = {
            {0, 10, &Self::NumberSpecialKinds}, {0, 15, &Self::TrackByType},
            {0, 18, &Self::TrackBothSides},     {0, 18, &Self::ConvertWrongDisability},
            {0, 49, &Self::GiveTimes},          {0, 68, &Self::UnpackFlags},
            {69, 95, &Self::SplitCalculation},  {0, 97, &Self::GiveEmployerID},
            {0, 99, &Self::GiveServiceID},      {0, 165, &Self::NumberLocality},
            {0, 404, &Self::NegateOldRates},    {0, 464, &Self::FixMultiplierAndLimit},
        };
        for (const auto& step : steps) {
            // A record of version 60 skips the first five steps, is unpacked, passes over
            // SplitCalculation, which is for 69 to 95, and then takes the remaining five.
            if (version >= step.first && version <= step.last) (this->*step.run)();
        }
        return KeepRecord(&m_item, recNum, m_item.delCount, isOld, stored, length);
    }

    void UpdateDone() override {
        constexpr int addOnSlots = 10;
        const PrefsTag& preferences = *PrefGetPrefHandleRef();
        // Only files before version 11 are looked through. The search ends at the next slot once
        // the preference is set.
        for (int slot = 0; GetFileVersion() < 11 && slot < addOnSlots; ++slot) {
            if (preferences.GetConvertPayrollAddOn()) break;
            for (const ElementRef& account :
                 {preferences.GetPRWage(slot), preferences.GetPRWH(slot),
                  preferences.GetPRTax(slot)}) {
                // An account that is merely entered in the preferences doesn't count; it must also
                // have targets.
                if (!account.IsValid() || !ElementHasTargets(account)) continue;
                FailSaveOn(
                    PrefsChange([](PrefsTag& changed) { changed.SetConvertPayrollAddOn(true); }));
            }
        }
        // Only one item can become the credit's tax, so there is something to tell as soon as a
        // second was tracked that way.
        if (m_aeicItems > 1) new PayrollUpdateAeicAppMsg;
    }

  private:
    bool Has(OldFlag flag) const { return m_stored.flags & flag; }
    // Changes only the old word. It reaches the item through UnpackFlags, and so has no effect in
    // a step that runs later.
    void Set(OldFlag flag, bool on) {
        m_stored.flags = (m_stored.flags & ~flag) | (on ? flag : 0u);
    }
    // The kind takes bits 16 to 23: flags of 0x30000 give 3.
    int GetSpecial() const { return (m_stored.flags & specialBits) >> 16; }
    // The code must fit into eight bits, as a larger one would spill into the flags above.
    void SetSpecial(int code) { m_stored.flags = (m_stored.flags & ~specialBits) | code << 16; }
    void Track(int tracking) { m_item.w2Tracking = W2TrackingTypeType{tracking}; }
    // The argument may also stand for a group of types, such as PAYITEMS_COMPENSATION.
    bool IsType(PayItemTypeType type) const { return DoPayItemTypesMatch(m_item.type, type); }

    // W-2 forms had two places for local taxes. Each step counts for itself.
    void TrackLocalTax(int step) {
        // The first local tax of a step gets 17, and each one after it gets 19, the third
        // included.
        Track(std::exchange(m_hasLocalTax[step], true) ? secondLocalTax : localTax);
    }

    // As the table of types has it today.
    void TrackAs(PayItemTypeType type, int special, bool isEmployees) {
        CPayItemTypeType(type, SpecialPayItemType{special})
            .GetTaxTracking(isEmployees, m_item.w2Tracking);
    }

    // At first only what employees pay was tracked.
    void TrackEmployeesPart(int step) {
        // Relies on the types of compensation standing first in their enumeration, up to
        // commission.
        if (m_item.type <= PAYITEM_COMMISSION) Track(W2_COMPENSATION);
        if (IsType(PAYITEM_OTHER_TAX)) TrackLocalTax(step);
        if (!CPayItemTypeType(m_item.type).IsStateRec()) return;
        TrackAs(m_item.type, 0, true);
        // Comes after TrackAs to take back what that gave: a state tax that the company pays has
        // no tracking here, withholding excepted.
        if (Has(companyPays) && !IsType(PAYITEM_STATE_WITHHOLDING)) Track(W2_NONE);
    }

    // The kinds were bits, and sick and vacation pay were known by their names.
    void NumberSpecialKinds() {
        static constexpr struct {
            short name;
            PayItemTypeType type;
            SpecialPayItemType special;
        } predefined[] = {{8, PAYITEM_SALARY, SPECIAL_PAY_SICK_SALARY},
                          {9, PAYITEM_SALARY, SPECIAL_PAY_VACATION_SALARY},
                          {12, PAYITEM_HOURLY_WAGE, SPECIAL_PAY_SICK_HOURLY},
                          {13, PAYITEM_HOURLY_WAGE, SPECIAL_PAY_VACATION_HOURLY}};
        // An old file has no number for these kinds, so the name is compared with the predefined
        // text. The type has to match as well before the kind is given.
        const auto known = std::ranges::find_if(predefined, [&](const auto& row) {
            return Util::TString(GetOVListsInstance(), PayItemStrings::defaultNames, row.name) ==
                   m_item.name;
        });
        // Read before SetSpecial writes the number over the same bits.
        const auto bits = static_cast<unsigned>(GetSpecial());
        if (known != std::end(predefined) && known->type == m_item.type) {
            SetSpecial(known->special);
        } else {
            if (known != std::end(predefined)) {
                // An item of another type that has a predefined name gets x_ in front, so that it
                // isn't taken for the predefined one. The new text is complete before the name is
                // overwritten.
                StoreText(m_item.name, (std::string("x_") + m_item.name).c_str());
            }
            // A single bit becomes its position counted from 1: 4 gives 3, and 64 gives 7. With no
            // bit, several bits or a higher one, the value is left alone.
            if (std::has_single_bit(bits) && bits <= 64) SetSpecial(std::countr_zero(bits) + 1);
        }
        if (IsType(PAYITEM_ADDITION)) Track(Has(adjustsGross) ? W2_COMPENSATION : W2_NONE);
        if (IsType(PAYITEM_DEDUCTION) || IsType(PAYITEM_COMPANY_CONTRIBUTION)) Track(W2_NONE);
        // Must follow the line above, which has just cleared the tracking of all deductions.
        if (IsType(PAYITEM_DEDUCTION) && Has(isLocalTax)) TrackLocalTax(0);
        TrackEmployeesPart(0);
    }

    // Federal taxes get theirs in the next step, whatever this one would give them.
    void TrackByType() { TrackEmployeesPart(1); }

    void TrackBothSides() {
        constexpr std::uint32_t from1904 = 0x83DA87C0;
        if (m_info->flags & updateCountsFrom1904) {
            // The sum is made unsigned, where wrapping round is defined, and then turned back into
            // a signed number.
            m_item.timeStamp = static_cast<std::int32_t>(m_item.timeStamp + from1904);
        }
        // These files mark a deleted item by the first character of its name. The mark moves to
        // the flag, and the name becomes empty.
        Set(isDeleted, m_item.name[0] == deletedMark);
        if (Has(isDeleted)) m_item.name[0] = 0;
        m_item.locality = GetNewLocalityFromOld(m_item.locality);

        const CPayItemTypeType federal(PAYITEM_FEDERAL_TAX, SpecialPayItemType{GetSpecial()});
        const bool isLocal =
            IsType(PAYITEM_OTHER_TAX) || (IsType(PAYITEM_DEDUCTION) && Has(isLocalTax));
        // The first match decides. A special number up to federal unemployment means a federal
        // tax, and any other one means compensation, so state and local taxes are reached only
        // without a special number. An addition or local tax that has a fitting tracking keeps it.
        if (GetSpecial() != 0 && GetSpecial() <= SPECIAL_PAY_FEDERAL_UNEMPLOYMENT) {
            TrackAs(PAYITEM_FEDERAL_TAX, GetSpecial(), federal.PaidBy() == paidByEmployee);
        } else if (GetSpecial() != 0 || IsType(PAYITEMS_COMPENSATION)) {
            Track(W2_COMPENSATION);
        } else if (IsType(PAYITEM_ADDITION) && Has(adjustsGross) && m_item.w2Tracking == W2_NONE) {
            Track(W2_COMPENSATION);
        } else if (CPayItemTypeType(m_item.type).IsStateRec()) {
            TrackAs(m_item.type, 0, IsType(PAYITEM_STATE_WITHHOLDING) || !Has(companyPays));
        } else if (isLocal && int{m_item.w2Tracking} != localTax &&
                   int{m_item.w2Tracking} != secondLocalTax) {
            TrackLocalTax(2);
        }
    }

    // A side that its state has no law for is no tax.
    void ConvertWrongDisability() {
        constexpr std::uint16_t deductionKind = 9, contributionKind = 10;
        // Without a tax table nobody can say whether the state has a law, so the item stays as it
        // is.
        if (!IsType(PAYITEM_STATE_DISABILITY) || !CTaxTable::GetTaxTable()) return;
        const TaxSides laws(m_item.type, m_item.state);
        const bool isDeduction = Has(ofEmployee);
        // Leaves unless the item's own side pays and has no law. A company item with companyPays
        // set and no company law goes on and becomes a contribution.
        if (isDeduction ? !Has(employeePays) || laws.hasEmployee
                        : !Has(companyPays) || laws.hasCompany) {
            return;
        }
        m_item.type = isDeduction ? PAYITEM_DEDUCTION : PAYITEM_COMPANY_CONTRIBUTION;
        m_item.keptShort = isDeduction ? deductionKind : contributionKind;
        Track(isDeduction ? otherTracking : 0);
        // The name is made from the state and the new type, so this stands after the type is
        // changed and before the state is cleared.
        GetSDI_PayItemName(m_item.name, m_item.state, m_item.type);
        m_item.state = STATE_NONE;
        // Also clears the tax bits, so UnpackFlags notes no taxes for what is now a plain
        // deduction or contribution.
        m_stored.flags &= ~(taxBits | ofEmployee | isKept | companyPays | employeePays);
        Set(adjustsGross, true);
        FailSaveOn(
            PrefsChange([](PrefsTag& preferences) { preferences.SetModifiedSDIPayItem(true); }));
    }

    void GiveTimes() {
        MendTimes(m_item.timeStamp, m_item.modTimeStamp);
        // In files before version 50 this bit doesn't mean hidden, and UnpackFlags would otherwise
        // take it over.
        Set(isHidden, false);
    }

    void UnpackFlags() {
        // Comes first because the kind is needed to find out who pays.
        m_item.special = SpecialPayItemType{GetSpecial()};
        const PaidByType paidBy = CPayItemTypeType(m_item.type, m_item.special).PaidBy();
        // The type mostly settles whose record it is. The old flag is asked only where either side
        // may pay.
        m_item.isEmployeeRec = IsType(PAYITEM_OTHER_TAX) || paidBy == paidByEmployee ||
                               (paidBy == paidByEither && Has(ofEmployee));
        m_item.futaCredit = Has(hasFutaCredit);
        m_item.keptFlag = Has(isKept);
        m_item.deleted = Has(isDeleted);
        m_item.hidden = Has(isHidden);
        m_item.allocateCost = Has(allocatesCost);
        m_item.adjustGross = Has(adjustsGross);
        m_item.basedOnQuantity = Has(byQuantity);
        // A deduction marked as local tax becomes a tax of its own with the old user-defined
        // number, which NumberLocality converts later on.
        if (Has(isLocalTax)) {
            m_item.type = PAYITEM_OTHER_TAX;
            m_item.locality = TaxLawID::oldUserDefined;
        }
        if (IsType(PAYITEMS_WITH_TAX_LIST) && int{m_item.w2Tracking} == aeicTracking) FindCredit();
        // The taxes can't be written into the item, so they are put aside with its record number.
        // The shift brings the first tax to bit 0: flags of 0x6 give 3.
        if (IsType(PAYITEMS_ADDITION_OR_DEDUCTION) && Has(taxBits)) {
            PayItemUpdateRest::Get().PendingTaxDependencyList.push_back(
                {m_recNum, static_cast<short>((m_stored.flags & taxBits) >> 1)});
        }
        if (CPayItemTypeType(m_item.type).IsStateRec()) GiveStateID();
    }

    // The first addition that is tracked as the earned income credit becomes that tax.
    void FindCredit() {
        // Counts all items with this tracking, also those that lose it on the next line, for the
        // warning in UpdateDone.
        ++m_aeicItems;
        // The type is tested first, so a deduction doesn't use up the one chance to become the
        // tax.
        if (!IsType(PAYITEM_ADDITION) || std::exchange(m_hasCredit, true)) return Track(W2_NONE);
        m_item.type = PAYITEM_FEDERAL_TAX;
        m_item.special = SPECIAL_PAY_EARNED_INCOME_CREDIT;
        m_item.isEmployeeRec = true;
        // Kept for what follows the update of the records.
        PayItemUpdateRest::Get().oldAeicAccount = m_item.expenseAccount;
    }

    void GiveStateID() {
        constexpr int stateSlots = 64;
        const PrefsTag& preferences = *PrefGetPrefHandleRef();
        // Runs from the last slot down, so with two slots for one state the higher one counts. An
        // item without a state gets no number.
        for (int slot = stateSlots - 1; slot >= 0 && m_item.state != STATE_NONE; --slot) {
            if (preferences.GetPayrollState(slot) != m_item.state) continue;
            return StoreText(m_item.stateID, preferences.GetPayrollStateID(slot).c_str());
        }
    }

    void SplitCalculation() {
        enum { byTaxes = 0, onNet = 2, perUnit = 3, perHour = 4, ofNet = 5 };
        const int kind = m_stored.calculation;
        // One number held two answers. Kinds 3 and 4 go by quantity, and 2 and 5 leave the gross
        // alone: kind 3 so gives basedOnQuantity and, to begin with, adjustGross.
        m_item.basedOnQuantity = kind == perUnit || kind == perHour;
        m_item.adjustGross = kind != onNet && kind != ofNet;
        if ((kind == byTaxes || m_item.basedOnQuantity) && IsType(PAYITEMS_ADDITION_OR_DEDUCTION)) {
            // For these kinds of additions and deductions the old number doesn't tell, so having
            // an entry in the tax list decides. An addition of kind 3 without one ends with
            // adjustGross off.
            m_item.adjustGross = PayItemTaxListHdrType::GetPayItemListCount(m_recNum) > 0;
        }
    }

    void GiveEmployerID() {
        if (!IsType(PAYITEM_FEDERAL_TAX)) return;
        // The member for the state's number holds the employer's number in a federal tax. Whatever
        // stood there is replaced.
        StoreText(m_item.stateID, PrefGetPrefHandleRef()->GetEmpID().c_str());
    }

    void GiveServiceID() {
        // An item that has a number keeps it, and none is given unless the assisted service is
        // active.
        if (m_item.payrollServiceID != 0 ||
            !PSTestServiceStatus(PayrollService::assisted, PayrollService::isActive)) {
            return;
        }
        FailSaveOn(PrefsChange([&](CPayrollDynPrefs& preferences) {
            // The number is taken within the change of the preferences, so that both are handled
            // in one step.
            m_item.payrollServiceID = static_cast<std::uint16_t>(TakePayrollItemID(preferences));
        }));
        m_item.toSend = true;
    }

    void NumberLocality() {
        if (IsType(PAYITEM_OTHER_TAX)) m_item.locality = ConvertLocality(m_item.locality);
    }

    void NegateOldRates() {
        // Only New Jersey's disability tax on the employee's side is concerned. Its old rates all
        // pass through SignedFor, unused slots too.
        if (!IsType(PAYITEM_STATE_DISABILITY) || !m_item.isEmployeeRec ||
            m_item.state != GetStateTypeFromString("NJ")) {
            return;
        }
        for (RateChangeTag& old : m_item.oldRates) old.rate = SignedFor(true, old.rate);
    }

    void FixMultiplierAndLimit() {
        BalType& multiplier = m_item.overtimeMultiplier;
        multiplier.flags |= BalType::quantity;
        // A zero gets exactly the flags of noMultiplier, which drops any others that the file had.
        if (multiplier.IsZero()) multiplier.flags = noMultiplier.flags;
        // The stored layouts have no limit type, so it is derived from the older flag.
        m_item.limitType = m_item.hadNonAnnualLimit ? limitNonAnnual : limitAnnual;
    }

    StoredPayItem m_stored;
    // Refers into m_stored, so clearing that for the next record clears the item too, and the
    // reference stays good.
    PayItemType& m_item = m_stored.item;
    int m_recNum = 0;
    // One mark for each step that calls TrackLocalTax: 0 and 1 through TrackEmployeesPart, 2 from
    // TrackBothSides.
    bool m_hasLocalTax[3] = {};
    bool m_hasCredit = false;
    int m_aeicItems = 0;
};

}  // namespace

// Picks the rows that hold for the version, from since up to but not including until. Version 80
// so has the calculation bits and the first old rate, but neither the separate flag for quantity
// nor the dates of the old rates.
std::vector<OVDataDict> GetOldPayItemLayout(int version) {
    std::vector<OVDataDict> layout;
    for (const auto& stored : storedFields) {
        if (version < stored.since || version >= stored.until) continue;
        // A row may stand for several equal values: the seven dropped amounts are all unpacked
        // into the same member, just to get past them.
        layout.insert(layout.end(), stored.times, stored.field);
    }
    // An empty entry ends the layout, because whoever reads it gets a pointer and no count.
    layout.emplace_back();
    return layout;
}

PayItemUpdateRest& PayItemUpdateRest::Get() {
    static PayItemUpdateRest rest;
    return rest;
}

bool UpdatePayItemList(int, UpdateInfoTag* info, IDBManager* file,
                       DBMgr::DMTransaction* transaction) {
    if (!file) return false;
    // Clears what an earlier update in the same run of the program left, before the records add
    // theirs.
    PayItemUpdateRest::Get() = {};
    EdListTag& accounts = GetAccntListRef();
    // The accounts are loaded only when nobody has done so, and only then dropped again, so a
    // cache that was there before stays.
    const bool loadsAccounts = info->fileVersion <= currentVersion && !accounts.GetCache();
    if (loadsAccounts && !CCPayItem::Succeeded(accounts.LoadCache(*file))) return false;
    const bool isUpdated =
        CPayItemUpdateManager(GetPayItemListPtr(), info, currentVersion, file, transaction)
            .UpdateData();
    // Reached after a failed update as well, because its result is kept until the cache is
    // dropped.
    if (loadsAccounts) accounts.DropCache();
    return isUpdated;
}

void CPayItemUpdatePostLoadManager::FinishUpdate() {
    if (GetFileVersion() <= LastVersion::withStoredComponents) {
        ElDictRemoveComponentFromDisk(ElPayItemComponent::dictionary,
                                      ElPayItemComponent::componentType,
                                      ElPayItemComponent::fieldCount);
    }
    // Comes last, for files of any version. The items have been updated by then.
    FailSaveOn(PayItemTaxListHdrType::TakeOverOldLists(*DBMgr::DBManager::GetActiveFileMgr()));
}

void PayrollUpdateAeicAppMsg::ProcessMsg() {
    constexpr short severalCredits = 1934;
    WarnOfPayroll(severalCredits);
}

short GetNewLocalityFromOld(short locality) {
    // The numbers 2 to 8 are replaced by way of the table: 4 has index 2 and becomes 55. Others,
    // such as 1 or 9, fall outside it and are returned as they came.
    constexpr short firstOld = 2, laws[] = {59, 58, 55, 54, 60, 57, 56};
    const int index = locality - firstOld;
    return index >= 0 && index < std::ssize(laws) ? laws[index] : locality;
}

void GetSDI_PayItemName(char (&name)[32], StateType state, PayItemTypeType type) {
    constexpr int company = 1, old = 23, disability = 17, oregonsFund = 61, washingtonsFund = 63;
    const bool isCompanys = type == PAYITEM_COMPANY_CONTRIBUTION;
    const std::string code = StateNameFromStateType(state);
    // Oregon and Washington have names of their own, with the employee's right after the
    // company's: 61 and 62, or 63 and 64. Elsewhere the name is put together around the state's
    // code, and only the company's gets the last part.
    const std::string text =
        code == "OR" || code == "WA"
            ? Text(Strings::payrollNames,
                   (code == "OR" ? oregonsFund : washingtonsFund) + !isCompanys)
            : Text(Strings::payrollLabels, old) + code + " " +
                  Text(Strings::payrollNames, disability) +
                  (isCompanys ? Text(Strings::payrollLabels, company) : "");
    StoreText(name, text.c_str());
}
