// Payment terms: when an invoice or a bill falls due, and until when paying it early earns a
// discount. Standard terms count days from the transaction; date-driven ones name days of the
// month.
#pragma once

#include "frame/registry.h"
#include "frame/small_list.h"
#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/rollbook/list_record.h"

enum TermsTypeType : std::int32_t { TERMS_STANDARD = 0, TERMS_DATE_DRIVEN = 1 };

struct TermFields {
    char name[32] = {};
    TermsTypeType termsType = TERMS_STANDARD;
    // Of standard terms: from the transaction to the due date, and to the end of the discount.
    std::int16_t stdDueDays = 0;
    std::int16_t stdDiscDays = 0;
    // Of date-driven terms. A due date that is nearer than the minimum moves to the next month.
    std::int16_t dayOfMonthDue = 1;
    std::int16_t dateMinDays = 0;
    std::int16_t discDayOfMonth = 1;
    std::int16_t delCount = 0;
    std::int32_t timeStamp = 0;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t reserved = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
    BalType discPerc;
    std::uint8_t reservedToo = 0;
};

struct TermType : ListRecord<TermType, TermFields, GetTermListPtr> {
    using ListRecord::ListRecord;
    // The part that users edit, and its end.
    char* FirstChar() { return name; }
    char* LastChar() { return reinterpret_cast<char*>(&transactionCount); }

    CAttributeContainer attributes;
};
static_assert(sizeof(TermType) == 156 && offsetof(TermType, modTimeStamp) == 56 &&
              offsetof(TermType, discPerc) == 64 && offsetof(TermType, attributes) == 74);

struct TermRow {
    EdListItemHdrTag header;
    char name[32];
    std::int16_t termsType;
    std::int16_t stdDueDays;
    std::int16_t stdDiscDays;
    std::int16_t dayOfMonthDue;
    std::int16_t dateMinDays;
    std::int16_t discDayOfMonth;
    BalType discPerc;
};
static_assert(sizeof(TermRow) == 88 && offsetof(TermRow, discPerc) == 76);

namespace TermResult {
inline constexpr ResultCode wrongPercentage = static_cast<ResultCode>(0x80040B70);
inline constexpr ResultCode wrongDayOfMonth = static_cast<ResultCode>(0x80040B71);
inline constexpr ResultCode wrongMinimumDays = static_cast<ResultCode>(0x80040B72);
inline constexpr ResultCode wrongDiscountDays = static_cast<ResultCode>(0x80040B73);
}  // namespace TermResult

// The objects of the edit form.
namespace TermForm {
enum Object : short {
    nameField = 3801,
    standard = 3802,
    dateDriven = 3803,
    dueDays = 3805,
    standardPercentage = 3808,
    discountDays = 3811,
    dueDay = 3814,
    dateDrivenPercentage = 3817,
    discountDay = 3820,
    minimumDays = 3824,
    inactiveBox = 3826,

    // The first and last objects of the parts that belong to one way of counting.
    firstOfStandard = 3804,
    lastOfStandard = 3812,
    firstOfDateDriven = 3813,
    lastOfDateDriven = 3821,
    firstOfMinimumDays = 3823,
    lastOfMinimumDays = 3825,
};
}

class CTerm : public SmallListElement<CTerm, TermType, TermRow, GetTermListPtr> {
  public:
    using SmallListElement::SmallListElement;

    // When a transaction of that date falls due.
    void CalculateDueDate(DateType32* dueDate, const DateType32& transactionDate) const;
    // Until when paying earns the discount; the null date where there is none.
    void CalculateDiscountDate(DateType32* discountDate, const DateType32& transactionDate,
                               const DateType32& dueDate) const;
    unsigned char IsDiscountAvailable(const DateType32& paymentDate,
                                      const DateType32& transactionDate) const;

    LIST_FIELD(TermsType, termsType, TermsTypeBinder, AnyValue);
    LIST_FIELD(StdDueDays, stdDueDays, DueDaysBinder, AnyValue);
    LIST_FIELD(DiscPerc, discPerc, DiscountPercentageBinder, CheckPercentage);
    LIST_FIELD(StdDiscDays, stdDiscDays, DiscountDaysBinder,
               IsDayCountOr<TermResult::wrongDiscountDays>);
    LIST_FIELD(DayOfMonthDue, dayOfMonthDue, DayOfMonthDueBinder, CheckDayOfMonth);
    LIST_FIELD(DateMinDays, dateMinDays, DateMinDaysBinder,
               IsDayCountOr<TermResult::wrongMinimumDays>);
    LIST_FIELD(DiscDayOfMonth, discDayOfMonth, DiscountDayOfMonthBinder, CheckDayOfMonth);
    LISTENERS_ALSO_NAMED(StdDueDays, DueDays);
    LISTENERS_ALSO_NAMED(DiscPerc, DiscountPercentage);
    LISTENERS_ALSO_NAMED(StdDiscDays, DiscountDays);
    LISTENERS_ALSO_NAMED(DiscDayOfMonth, DiscountDayOfMonth);

    bool InUse(unsigned char showMessages) override;
    bool SetupOrvaAdd(char* text, short view, std::int64_t context,
                      EdListAddNewMiscData* extra) override;

    // The edit form, where only the fields of the chosen type can be filled in.
    std::vector<FormBinding> GetBindings() override;
    void SetTermsEnabledFields(FormWinTag* form);
    void InitializeEditForm(FormWinTag* form, short view) override;
    ResultCode FormButtonClick(FormWinTag* form, short object, short tab) override;
    ResultCode FieldDataChanged(FormWinTag* form, short object) override;
    short ExitField(FormWinTag* form, short object, int key) override;
    bool IsEditDataDirty(void* editState) override {
        return IsWriteLocked() && SmallListElement::IsEditDataDirty(editState);
    }

    static const SmallListInfo info;
    static constexpr bool onlyOldMarkDeletes = true, announcesFormFirst = true;
    static constexpr int updateVersion = 226;
    static constexpr int attributesOf = 0x1000;
    static const NamedIn<MasterType> inMaster;
    static constexpr char holderCheck[] = "m_pTerm != 0";
    static constexpr int layoutVersion = 76;
    static const DataListInfo& GetOldLayout(int version);
    static bool MendOldRecord(int version, Record& record);
    static ElfListSubformHandler* NewSearchHandler();

  protected:
    void DumpFields(ElementDump& dump) const override;

  private:
    static ResultCode CheckPercentage(const BalType& share) {
        const bool isWrong = share < BalType_ZERO_PCT || share > BalType_HUNDRED_PCT;
        return isWrong ? TermResult::wrongPercentage : Result::ok;
    }
    template <ResultCode wrong>
    static ResultCode IsDayCountOr(short days) {
        return days >= -99 && days <= 999 ? Result::ok : wrong;
    }
    static ResultCode CheckDayOfMonth(short day) {
        return day >= 1 && day <= 31 ? Result::ok : TermResult::wrongDayOfMonth;
    }
};

inline constexpr ListOrder TermCompare = CompareByName;
ListProcedure TermsProc;

using RefCountedTermType = RefCountedRecord<TermType>;
extern template class RefCountedRecord<TermType>;
extern template class ListElement<CTerm, TermType, TermRow, GetTermListPtr>;
extern template class SmallListElement<CTerm, TermType, TermRow, GetTermListPtr>;
