// Memorized transactions: templates that a business enters again and again. The transaction itself
// lies among the others (see platform/entrymill/transactions.h); the element gives it a name and a
// schedule. A group has no transaction, and has the schedule for those that it holds.
#pragma once

#include "frame/registry.h"
#include "lists/memorized/el_cmtrn_codes.h"
#include "lists/memorized/el_cmtrn_record.h"
#include "lists/memorized/el_cmtrn_schedule.h"
#include "lists/memorized/el_mtran_walkers.h"
#include "lists/memorized/memorized_element.h"
#include "platform/basekit/status.h"
#include "platform/rollbook/list_record.h"

DECLARE_ELEMENT_CLASS(CAccnt);
DECLARE_ELEMENT_CLASS(CCurrency);

class OVPLock;
struct MTransType;
struct TEditTag;
enum PermissionErrorMode : int;
enum UserActionType : int;
template <>
struct PlainPart<MTransType> {
    using Type = MTransFields;
};
using RefCountedMTransType = RefCountedRecord<MTransType>;

// The objects of the edit form.
namespace MTransForm {
enum Object : short {
    nameField = 4801,
    automaticButton = 4802,
    frequencyField = 4803,
    nextDateField = 4804,
    withGroupButton = 4805,
    groupField = 4806,
    subseqDateField = 4807,
    dontRemindButton = 4808,
    remindButton = 4809,
    numLeftLabel = 4810,
    numLeftField = 4811,
    daysInAdvanceLabel = 4812,
    daysInAdvanceField = 4813,
    frequencyLabel = 4814,
    nextDateLabel = 4815,
    subseqDateLabel = 4816,
    groupLabel = 4817,
};
}

class CMTrans : public MemorizedElement<CMTrans, MTransType, MTransRow, GetMTransListPtr> {
  public:
    using MemorizedElement::MemorizedElement;

    static const SmallListInfo info;
    static constexpr short outsideGroups = 97, groupInGroup = 98;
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
    LISTENERS_ALSO_NAMED(Freq, Frequency);
    LIST_FIELD_WITH_OWN_SETTER(NextDate, nextDate, NextDateBinder, AnyValue);
    LIST_FIELD_WITH_OWN_SETTER(SubseqDate, subseqDate, SubSequentDateBinder, AnyValue);
    LISTENERS_ALSO_NAMED(SubseqDate, SubsequentDate);
    LIST_FIELD(NumLeft, numLeft, NumLeftBinder, AnyValue);
    LIST_FIELD(DaysInAdvance, daysInAdvance, DaysInAdvanceBinder, AnyValue);
    LIST_PLAIN_FIELD(OrigDay, origDay);
    LIST_PLAIN_FIELD(SubseqOrigDay, subseqOrigDay);
    // With its group when it has one, else with a reminder.
    ResultCode SetDefaultEnterType();
    MTransSchedule GetSchedule() const;
    // All of it but the frequency.
    void SetSchedule(const MTransSchedule& schedule);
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

    // The texts of the list's printed row, which the caller frees through the memory manager.
    char* GetPrintStrings() const;
    // For people: the kind of the transaction, or that it is a group.
    std::string GetTypeText() const;
    // Whether the user may see what it is worth.
    bool MayShowAmount() const;

    // -- The stored template (el_cmtrn_template.cpp)

    // Stores that of a new element, which its edit state holds.
    bool WriteAdditionalElementData(bool isNew, void* editState) override;
    void ElementWritten(bool isNew, void* editState) override;
    bool Delete() override;
    // A copy would name the same template.
    bool IsOkDuplicate() override { return false; }
    // Puts the buffer's transaction in its place. The person is told why not.
    bool ReplaceTrans(const TEditTag* buffer);
    // Whether somebody has to enter it, because of its rate of exchange.
    bool HasRate() const;
    // Fills the buffer with a new transaction like it, at today's rate of exchange.
    bool PrepareTEdit(TEditTag* buffer) const;

    ResultCode VerifyStart(unsigned char fix) override;
    // Only a pass that mends deletes an element whose template is damaged.
    bool VerifyData(unsigned char* fixed, unsigned char fix, std::uint64_t,
                    UList<VerifyIfcType>*) override;
    void VerifyStop() override;

    // -- Entering it (el_cmtrn_use.cpp)

    // Opens a new transaction like it, or enters all those of a group.
    bool Use() override;
    // Whether the transaction, or the first `count` of the group, may be entered. Each gets `date`,
    // unless it has a next date of its own; the closing of the books is checked for `checkDate`.
    // The payroll lock stays with the caller once it was needed. `online` is set for one that goes
    // to a bank, `ask` cleared when the person wants no more questions about stock.
    bool ValidateInstances(int count, DateType32 date, OVPLock* payrollLock, bool checksAll,
                           PermissionErrorMode mode, bool* online, DateType32 checkDate,
                           bool* ask) const;
    // The same for the command that uses it.
    bool ValidateTxsInGroup(int count, DateType32 date, OVPLock* payrollLock, bool checksAll,
                            PermissionErrorMode mode, bool* online) const;
    // The first is for a group, the second for a transaction; each refuses the other kind.
    bool GroupPermissionAvailable(int count, DateType32 date, UserActionType action) const;
    bool PermissionAvailable(DateType32 date, UserActionType action) const;
    // Asks for the date of a group's transactions; false when the person cancels.
    static bool GetGroupUseDate(FormWinTag* parent, const char* name, DateType32* date);
    // Whether entering memorized transactions could leave a build without its components.
    static bool CanMakeBuildPending();

    // -- The edit form (el_cmtrn_form.cpp)

    // `source` is the TEditTag of the transaction that is being memorized, or 0.
    void* InitEditState(std::int64_t source) override;
    void DestroyEditState(void* editState) override;
    void ReinitEditState(void* editState, std::int64_t) override;
    void InitializeEditForm(FormWinTag* form, short view) override;
    void RelayOutForm(FormWinTag* form);
    short GetMTransRectResId() const;
    // Resets what the way of entering that the button stands for doesn't use.
    void ChangeView(FormWinTag* form, short button);
    ResultCode FormButtonClick(FormWinTag* form, short object, short) override;
    ResultCode FieldDataChanged(FormWinTag* form, short object) override;
    void FinishSeparateEdit(FormWinTag* form, bool isNew, void* editState) override;

    void SetPopMenuState(SetMenuStateTag* state, short view) override;
    void UserAction(short action, FormWinTag* form) override;
    short DoubleClick(void* window, FOListColIdType* column) override;

  protected:
    void DumpFields(ElementDump& dump) const override;

  private:
    friend class CMTransEditStateType;
    struct Verification;

    ResultCode CheckSchedule() const;
    // What the list shows of a template.
    void TakeFrom(const TEditTag& buffer);
    bool VerifyAmount(unsigned char* fixed, bool fix);
    bool UseTransaction(DateType32 date);
    bool UseGroup(DateType32 date);
    // The ways of entering the transaction that suit its kind and its currency.
    void OfferEnterTypes(FormWinTag* form) const;
    void SetTitle(FormWinTag* form) const;
    static void SetEnabled(FormWinTag* form, MTransEnterType type);
    void SetFormA(FormWinTag* form) const;
    void ClearDates();
    void RememberDaysOfMonth();

    std::shared_ptr<Verification> m_verification;  // while the list is verified

    unsigned char m_replaceOK = 0;
};

struct MTransType : ListRecord<MTransType, MTransFields, GetMTransListPtr> {
    // The bounds of what is copied and compared as a block.
    const char* FirstChar() const { return name; }
    const char* LastChar() const { return reinterpret_cast<const char*>(&transactionCount); }

    explicit MTransType(FeatureType feature = featurePlain) : parent(FeatureOfOwned(feature)) {}
    MTransType(const MTransType&) = default;
    // Leaves the transaction count, and takes only the record number of the group.
    MTransType& operator=(const MTransType& other);
    // A transaction in a group has no schedule of its own, whatever is stored.
    void InitAfterRead();

    CMTrans parent;
};

// Sent when a transaction has been memorized, inside the database transaction that does it.
struct CNotifyMTransMemorized {
    CMTrans* m_element;
    bool m_isNew;
};

// Whether the template is damaged, which is logged. With `fix` such a one is deleted.
bool VerifyMemTx(int masterRec, TViewType view, bool fix);

enum HandleQOHChoiceType : int { qohCancel = 0, qohGoOn = 1, qohGoOnWithoutAsking = 2 };
HandleQOHChoiceType AskUserHowToHandleQOHBelowZero(const TEditTag* buffer, std::size_t line);

inline constexpr ListOrder MTransViewCompare = CompareInTreeByName;
inline constexpr ListOrder MTransCompare = CompareByName;
inline constexpr ListOrder QualifiedMTransCompare = CompareInTreeByName;
ListProcedure MTransProc;

extern template class RefCountedRecord<MTransType>;
extern template class ListElement<CMTrans, MTransType, MTransRow, GetMTransListPtr>;
extern template class SmallListElement<CMTrans, MTransType, MTransRow, GetMTransListPtr>;
extern template class TreeElement<
    SmallListElement<CMTrans, MTransType, MTransRow, GetMTransListPtr>>;
