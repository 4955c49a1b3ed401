// The edit-list side of the chart of accounts: what its window, its edit form and its notifications
// share.
#pragma once

#include "lists/accounts/el_caccnt.h"
#include "platform/commandhub/command.h"
#include "platform/formsmith/form.h"
#include "platform/formsmith/pick_list.h"
#include "platform/formsmith/variable.h"
#include "platform/hostframe/rights.h"
#include "platform/rollbook/criteria.h"

// Filters on accounts name types and groups of types, sets of accounts that some part of the
// application deals with, or one account with its sub-accounts. Combines two of them: answers 1,
// and leaves the result alone, when no account fulfils both.
short AccntHandleCritAnd(EdListCritTag* result, const EdListCritTag* a, const EdListCritTag* b);
// Sets the bit of each account that fulfils the criterion.
void AccntFillCritBits(OVBitMapTag* bits, const EdListCritTag* criterion);

// Whether the account may move behind `target`, below `parent`. Where it meets an account of its
// name, the two become one.
unsigned char AccntValidateMove(short view, CAccnt* moving, const CAccnt* target, CAccnt* parent);
unsigned char AccntValidateSubLevel(CAccnt* account, CAccnt* parent, short view, short level);
void AddSubToAccnt(EdListTag* pEdList, CAccnt* pcParent);

// Writes the kept copy of an edited account back; 1 when it is in the file again.
unsigned char AccntUndo(const UndoInfoTag* undo);

// For a clean-up: marks what has to stay because of an account, or because of any account.
bool AccntMarkAccntUsed(const CAccnt& account, EdListPurgeTag* purge);
bool AccntMarkReferencedUsed(EdListPurgeTag* purge);

// The types of accounts; one alone unless `onlyType` is -1. Null on failure, and the user knows.
std::unique_ptr<PickListTag> BuildTypePickList(unsigned char withNonPosting, int onlyType);
std::unique_ptr<PickListTag> AccntBuildTaxLinePickList(short current);
// Whether there are several accounts of the type; `account` becomes the first, or the special one.
unsigned char AccntTypeHasMult(AccntTypeType type, SpecialAccountTypeType special, CAccnt* account);
// The role for which the application would create an account of that name.
SpecialAccountTypeType IsThisSpecialAccount(const char* name, unsigned char* exists);

// The balance with all sub-accounts as the window shows it; blank where there is none to show.
BalType AccntTotalBalance(const CAccnt& account, const AccntFields* record);

// Opens the account's register, or says why it has none.
void OpenRegisterForAccnt(const CAccnt& account);
bool HasRegister(const CAccnt& account);

// The edit form, and the parts of its layout that follow what happens elsewhere.
void AccntFormInitMain(FormWinTag* form, const CAccnt& account);
void AccntFormSetupForType(FormWinTag* form, CAccnt& account);
void AccntFormPrefsChanged(FormWinTag* form, const PrefsTag& before, const PrefsTag& now,
                           CAccnt& account);
void LayOutAccntOpeningBalance(FormMgrTag* page, const CAccnt& account);
std::remove_pointer_t<SubFormProcedure> OnlineTabFormProc;
// Whether there are usual accounts of the type for a company of this industry.
bool HasAccntExamples(const CAccnt& account);
void ChooseAccntExample(FormWinTag* form, CAccnt& account);
FormWinTag* OpenAccntForm(EdListEditData* edit, FormWinTag* parent, bool modal);
void SetAccntFormTitle(FormWinTag* form, bool keepsTypes);

// Asks for the balance that an account had before the company began to keep its books here.
class AccountOpeningBalanceForm {
  public:
    explicit AccountOpeningBalanceForm(CAccnt* account);
    virtual ~AccountOpeningBalanceForm() = default;
    // Returns when the person has answered.
    void Create();

  private:
    static std::int64_t Procedure(FormWinTag* form, FormEventType event, FormObjTag* object,
                                  short objectId, std::int64_t lData1, std::int64_t lData2);
    void SetUp(FormWinTag* form);
    FormClickReturnType OnOK();

    FormWinTag* m_form = nullptr;
    CAccnt* const m_pAccnt;
    FormVariable<BalType> m_amount;
    FormVariable<DateType32> m_date;
    FormVariable<float> m_rate;
};

void AddAccntPrefillCommands(OVCommandMap& commands);

// Converts the stored records of older company files.
std::int64_t UpdateAccntRecords(EdListTag* list, EdProcMsgType message, std::int64_t lData1,
                                std::int64_t lData2, std::int64_t lData3);

// Sent when the account that receives reimbursed expenses of an account is another one now.
struct CNotifyDataReimbAccntChanged {
    const CAccnt* m_account;
    const CAccnt* m_reimbursement;
    const CAccnt* m_before;
};
// Sent by other parts of the application.
struct CNotifyDataAccntBalChanged {};
struct CNotifyDataAccntColorChanged {};

// What an open edit form keeps besides the account.
struct AccntEditState {
    std::unique_ptr<CNotificationBase> preferences;
    std::unique_ptr<CNotificationBase> elements;
    bool keepsOnlineData = false;
    bool signsUpOnline = false;
};
