// The edit-list side of the chart of accounts: what its window, its edit form and its notifications
// share.
#pragma once

#include <map>

#include "lists/accounts/el_caccnt.h"
#include "platform/commandhub/command.h"
#include "platform/entrymill/name_account_association.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/pick_list.h"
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

// An account, and the names that it and its subaccounts are filled in for: they lose them when they
// are deleted or become inactive.
struct SavedAccnt {
    explicit SavedAccnt(int recNum);

    CAccnt account;
    std::vector<int> deniedUsers;  // who may not see its register
    NameAccountAssociationTable::TheTable names;
    std::map<int, NameAccountAssociationTable::TheTable> namesOfParts;
};
// Writes the kept copy of an edited account back; 1 when it is in the file again.
unsigned char AccntUndo(const UndoInfoTag* undo);

// For a clean-up: marks what has to stay because of an account, or because of any account.
bool AccntMarkAccntUsed(const CAccnt& account, EdListPurgeTag* purge);
// What the account names has to stay as long as the account does.
bool AccntMarkAccntRefs(const CAccnt& account, EdListPurgeTag* purge);
bool AccntMarkReferencedUsed(EdListPurgeTag* purge);

// The types of accounts; one alone unless `onlyType` is -1. Null on failure, and the user knows.
std::unique_ptr<PickListTag> BuildTypePickList(unsigned char withNonPosting, int onlyType);
std::unique_ptr<PickListTag> AccntBuildTaxLinePickList(short current);
// Whether there are several accounts of the type; `account` becomes the first, or the special one.
unsigned char AccntTypeHasMult(AccntTypeType type, SpecialAccountTypeType special, CAccnt* account);
// The role for which the application would create an account of that name.
SpecialAccountTypeType IsThisSpecialAccount(const char* name, unsigned char* exists);

// Opens the account's register, or says why it has none.
void OpenRegisterForAccnt(const CAccnt& account);
bool HasRegister(const CAccnt& account);
// Lets the user choose an account and opens its register.
void OpenSelectRegAccnt(short type, unsigned char onlyType, unsigned char keepsOption,
                        unsigned char oneLineMode);
// Binds `account` to the first one that transactions in the currency can use, unless it is one
// already, and counts them. `count` may be null.
unsigned char SelectAccount(AccntTypeType type, CAccnt* account, const CCurrency& currency,
                            int* count);

// The balance with all sub-accounts, as the chart shows it. The account's own part of it is the one
// in `record`, where there is one. `out` gets a text, or a BalType when flags or format ask for
// that.
void AccntBalanceColumnText(const CAccnt& account, const AccntType* record, char* out,
                            std::uint32_t flags, int format);

// What the chart shows for a tax line of the account; empty where there is none to choose.
std::string GetTaxLineText(const CAccnt& account, short line);

// How the current user likes to see an account's register.
struct AccntUserPrefsTag {
    std::int32_t sortBy;
    std::uint8_t oneLine;
    std::uint8_t showOpeningBalance;
};
void ReadAccntUserPrefs(const CAccnt& account, AccntUserPrefsTag* preferences,
                        unsigned char oneLine);
void WriteAccntUserPrefs(const CAccnt& account, const AccntUserPrefsTag* preferences);
// Adds the column of attached documents to the columns that users have chosen for the window.
Util::Status UpdateAccntListUIAttachmentColumn();
bool IsSearchInCOAEnabled();

inline constexpr FormProcedure AccntTypeChooserFormProc = Dialog::Procedure;
// Asks for the type of a new account. `name` is what was typed into a field, or null; `above`
// the record number of the account below which the new one starts, or 0.
class AccntTypeChooser final : public Dialog {
  public:
    // Without `modal` the chooser has to be made with `new`: its form deletes it.
    AccntTypeChooser(EdListTag* list, int above, short view, FormWinTag* parent, bool modal,
                     const char* name);
    // Modal: opens the edit form too, and answers 1 when the account was saved. `element`, unless
    // it is null, is bound to it then.
    long Run(CAbstractEdListElement* element);
    // The help topic for one of the texts that describe the types.
    static const char* GetHelpID(short text);

  private:
    void OnReady() override;
    void OnChanged(short object) override;
    FormClickReturnType OnClicked(short button) override;
    std::int64_t OnEvent(FormEventType event, FormObjTag* object, std::int64_t lData1,
                         std::int64_t lData2) override;
    void OnClosed() override;
    void ShowDescription(short text);
    void ChooseOther();
    void OpenEditAccount();

    EdListTag* const m_list;
    const int m_above;
    FormWinTag* const m_parent;
    const bool m_modal;
    short m_view;
    const std::string m_name;
    short m_otherType = -1;
    std::int8_t m_button = 0;  // 0 for none
};
// Brings a chooser that is open already to the front.
long ChooseNewAccntType(EdListTag* list, short view, FormWinTag* parent);

// The chart's window.
class EdListWindow;
void AccntWindowOpened(EdListWindow* window);
void AccntWindowClosed(const EdListWindow* window);
// The picture for a value of a field; null for none. It lives until FreeAccntRowBitmaps.
HBITMAP GetAccntRowBitmap(short field, short value, bool isSelected);
void FreeAccntRowBitmaps();

// Whether other companies' books post to the account.
bool IsSharedWithOtherCompanies(const CAccnt& account);
// Whether the line of a sales form charges an expense on to a customer.
bool IsReimbursement(const TargType& line);

// The edit form, and the parts of its layout that follow what happens elsewhere.
// Its tabs are null until they are there.
FormMgrTag* GetAccntTabs(FormWinTag* form);
void AccntFormInitMain(FormWinTag* form, const CAccnt& account);
void AccntFormSetupForType(FormWinTag* form, CAccnt& account);
void AccntFormHiddenFlagChanged(FormWinTag* form, const CAccnt& account);
void AccntFormPrefsChanged(FormWinTag* form, const PrefsTag& before, const PrefsTag& now,
                           CAccnt& account);
void LayOutAccntOpeningBalance(FormMgrTag* page, const CAccnt& account);
void LayOutAccntCurrency(FormMgrTag* page, CAccnt& account);
std::remove_pointer_t<SubFormProcedure> OnlineTabFormProc;
// Whether a text may go into the field for the routing number, the account number or the customer
// id that the bank knows: 0 when it may.
long AccntValidateOnlineFields(FormMgrTag* page, const CAccnt& account, short field,
                               const char* text);
bool IsBankDataServiceSupported(unsigned long bankId);
// Whether there are usual accounts of the type for a company of this industry.
bool HasAccntExamples(const CAccnt& account);
void ChooseAccntExample(FormWinTag* form, CAccnt& account);
void ShowAccntHelp(const char* topic);
FormWinTag* OpenAccntForm(EdListEditData* edit, FormWinTag* parent, bool modal);
void SetAccntFormTitle(FormWinTag* form, bool keepsTypes);

// The procedure of the dialog in which a person chooses the account whose register opens.
inline constexpr FormProcedure SelectRegFormProc = Dialog::Procedure;

// Asks for the balance that an account had before the company began to keep its books here.
class AccountOpeningBalanceForm : public Dialog {
  public:
    explicit AccountOpeningBalanceForm(CAccnt* account);
    // Returns when the person has answered.
    void Create();

  private:
    void OnReady() override;
    bool CanEdit() override;
    void OnChanged(short field) override;
    bool OnSave() override;
    std::int64_t OnEvent(FormEventType event, FormObjTag* object, std::int64_t lData1,
                         std::int64_t lData2) override;
    float GetRateOfDate() const;
    // What the amount or the rate is in; empty where that goes without saying.
    std::string GetCurrencyCode(short field) const;

    CAccnt* const m_pAccnt;
    BalType m_amount;
    DateType32 m_date;
    float m_rateOfDate;
    float m_rate;
};

void AddAccntPrefillCommands(OVCommandMap& commands);

// Older files held the users' preferences for accounts as records of their own, whose numbers
// consist of the account's and the user's.
inline constexpr int oldAccntPreferences = -34;
const DataListInfo& GetAccntUserPrefsDataDictInfo();
Util::Status MigrateAccountPreferencesToTable(IDBManager* file);
// Converts the stored records of older company files.
std::int64_t UpdateAccntRecords(const ListMessage& call);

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
    unsigned char usesServices = 0;  // of the account's bank
};
// Null for a form that edits none.
AccntEditState* GetAccntEditState(const FormWinTag* form);
