// Memorized transactions: templates that a business enters again and again. The transaction itself
// lies among the others (see platform/entrymill/transactions.h); the element gives it a name and a
// schedule. A group has no transaction, and has the schedule for those that it holds.
#pragma once

#include "frame/registry.h"
#include "lists/memorized/el_cmtrn_codes.h"
#include "lists/memorized/el_cmtrn_record.h"
#include "lists/memorized/el_mtran_walkers.h"
#include "lists/memorized/memorized_element.h"
#include "platform/basekit/status.h"

DECLARE_ELEMENT_CLASS(CAccnt);
DECLARE_ELEMENT_CLASS(CCurrency);

struct MTransType;
template <>
struct PlainPart<MTransType> {
    using Type = MTransFields;
};
using RefCountedMTransType = RefCountedRecord<MTransType>;

// The objects of the edit form that refusals lead to.
namespace MTransForm {
enum Object : short {
    nameField = 4801,
    nextDateField = 4804,
    groupField = 4806,
    subseqDateField = 4807,
};
}

class CMTrans : public MemorizedElement<CMTrans, MTransType, MTransRow, GetMTransListPtr> {
  public:
    using MemorizedElement::MemorizedElement;

    static const SmallListInfo info;
    static constexpr short groupInGroup = 98;
    static constexpr TreeInfo tree{.subField = 0,
                                   .parentField = MTransForm::groupField,
                                   .tooDeepWarning = groupInGroup,
                                   .parentIsBelowText = groupInGroup,
                                   .moveTooDeepWarning = groupInGroup};
    static constexpr char holderCheck[] = "m_pMTrans != 0";

    // What the list shows of the transaction, and where that is.
    LIST_PLAIN_FIELD(IsGroup, isGroup);
    LIST_PLAIN_FIELD(TView, tView);
    LIST_PLAIN_FIELD(Amount, amount);
    LIST_PLAIN_FIELD(MasterRec, masterRec);
    LIST_REFERENCE(SourceAccnt, CAccnt, sourceAccnt, SourceAccntBinder, AnyValue);
    // Among several currencies a transaction that is given none gets the home currency.
    REFERENCE_PLACE(Currency, CCurrency, currency, );
    FIELD_GETTER(Currency);
    ResultCode SetCurrency(const CCurrency& currency, CBFunctor0 sender = {});

    // The schedule.
    LIST_FIELD(EnterType, enterType, EnterTypeBinder, AnyValue);
    LIST_FIELD(Freq, freq, FrequencyBinder, AnyValue);
    LIST_FIELD(NextDate, nextDate, NextDateBinder, AnyValue);
    LIST_FIELD(SubseqDate, subseqDate, SubSequentDateBinder, AnyValue);
    LIST_FIELD(NumLeft, numLeft, NumLeftBinder, AnyValue);
    LIST_FIELD(DaysInAdvance, daysInAdvance, DaysInAdvanceBinder, AnyValue);
    LIST_PLAIN_FIELD(OrigDay, origDay);
    LIST_PLAIN_FIELD(SubseqOrigDay, subseqOrigDay);
    // With its group when it has one, else with a reminder.
    ResultCode SetDefaultEnterType();
    // Moves the dates on by one occurrence, and leaves the number that remain alone.
    void CalcNextDate(MTransFreqType frequency);

    // For those who memorize a transaction in the place of another one. It isn't stored.
    virtual void SetReplaceOK(unsigned char replaceOK) { m_replaceOK = replaceOK; }
    virtual unsigned char GetReplaceOK() const { return m_replaceOK; }

    bool SetupOrvaAdd(char* text, short view, std::int64_t context,
                      EdListAddNewMiscData* extra) override;
    ResultCode InitializeListData() override;
    void InitRebuildRecord() override;
    // Several may have one name.
    ResultCode Validate(FormWinTag* form, void* editState) override;
    void WriteExtraData() override;

  protected:
    void DumpFields(ElementDump& dump) const override;

  private:
    ResultCode CheckSchedule() const;

    unsigned char m_replaceOK = 0;
};

struct MTransType : MTransFields {
    using Plain = MTransFields;

    // Both leave out the transaction count.
    MTransType& operator=(const MTransType& other);
    bool operator==(const MTransType& other) const;
    MTransType() = default;
    MTransType(const MTransType&) = default;
    void Clear();
    // A transaction in a group has no schedule of its own, whatever is stored.
    void InitAfterRead();

    CMTrans parent;
};

inline constexpr ListOrder MTransViewCompare = CompareInTreeByName;
inline constexpr ListOrder MTransCompare = CompareByName;
inline constexpr ListOrder QualifiedMTransCompare = CompareInTreeByName;
ListProcedure MTransProc;

extern template class RefCountedRecord<MTransType>;
extern template class ListElement<CMTrans, MTransType, MTransRow, GetMTransListPtr>;
extern template class SmallListElement<CMTrans, MTransType, MTransRow, GetMTransListPtr>;
extern template class TreeElement<
    SmallListElement<CMTrans, MTransType, MTransRow, GetMTransListPtr>>;
