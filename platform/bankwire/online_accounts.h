// What the application knows of the online services of accounts. Nothing is sent to a bank from
// here: this keeps the settings, and answers like a bank whose customer has no service yet.
#pragma once

#include <cstdint>
#include <string>

#include "platform/bankwire/banks.h"
#include "platform/basekit/datetype32.h"
#include "platform/basekit/status.h"
#include "platform/rollbook/element_ref.h"

class FormMgrTag;

enum OVBAccountType : std::uint32_t {
    onlineBank = 0,
    onlineCreditCard = 2,
    onlineLiability = 4,
    onlineOther = 5,
};

struct OVBAccntTag {
    char name[32] = {};
    char bankName[65] = {};
    char routingNum[10] = {};
    char accntNum[33] = {};
    char taxID[33] = {};
    char reserved[3] = {};
    OVBAccountType type = onlineBank;
    char reserved180[6] = {};
    std::uint8_t banking = 0;
    std::uint8_t billPmt = 0;
    std::uint16_t code = 0;
    char text[20] = {};
};
static_assert(offsetof(OVBAccntTag, type) == 176 && offsetof(OVBAccntTag, banking) == 186 &&
              offsetof(OVBAccntTag, text) == 190);

// False when the account has no online record, or one that can't be read.
bool OVBReadAccount(const ElementRef& account, OVBAccntTag* record);
// A failure doesn't fail the transaction around it.
bool OVBWriteAccount(const ElementRef& account, const OVBAccntTag* record, bool enabled);
// Inside the transaction that saves or deletes the account.
void OVBDeleteAccount(const ElementRef& account);
// Whether the bank has switched the account off.
bool AccountMapAccntIsDisabled(const ElementRef& account);
Util::Status OVBEnableAccount(const ElementRef& account);
void OVBClearTokenOnDeactivate(const ElementRef& account);
// False while the connection to the account's bank has to be cleared up.
bool OVBCanModifyOnlineAcct(const ElementRef& account);
// The account that uses the same online account; one that isn't valid when there is none.
ElementRef OVBIsAccountSignatureUsed(const char* bank, const char* routingNum, OVBAccountType type,
                                     const char* accntNum);

// What waits to be sent to the bank, to be read, or to be matched with the company's transactions.
enum OnlineWaiting { unsentTransaction = 0, messageToRead = 1, messageToSend = 4, unmatched = 256 };
Util::Status OVBAddWaiting(const ElementRef& account, OnlineWaiting kind);
bool OVBAnyUnsentTransForAccnt(const ElementRef& account);
// `kinds` combines kinds of messages.
bool OVBAnyEmailForAccnt(const ElementRef& account, int kinds);
bool UnmatchedTxExist(const ElementRef& account);

// The last statement that was downloaded for the account.
struct OnlineStatement {
    DateType32 date;
    int transactions = 0;
};
OnlineStatement OVBGetAcctStmtByAcctRef(const ElementRef& account);
Util::Status OVBSetAcctStmt(const ElementRef& account, const OnlineStatement& statement);

// By what id a bank knows the company. All accounts at a bank have the same.
std::string OVBGetCurrentSSN(const char* bank);
bool OVBCanChangeSSNForAccntsAtBank(const char* bank);
bool OVBChangeSSNForAccntsAtBank(const char* bank, const char* id);
// The bank of the account that was set up last.
std::string OVBGetLastBankName();

// Whether a bank takes a number: 0 when it does, 1 otherwise. `message` is then the entry of the
// warning's text.
int OVOLValidateTaxID(const char* id, const char* bank);
int OVOLValidateRoutingNum(const char* number, bool, const char* bank);
int OVOLValidateAccountNum(const char* number, const char* bank, bool, bool paysBills,
                           long* message);
// Drops the services that the bank doesn't have for such accounts, and answers whether there were
// any.
bool OVBValidateAccntTypeForSvcs(OVBAccountType type, std::uint8_t& banking, std::uint8_t& billPmt,
                                 const char* bank);

// While the application sends or receives, nobody changes online settings, and the other way round.
// The lock is the user's, for one context at a time.
class OLBLockMgr {
  public:
    enum Context { accounts = 10, names = 11, transactions = 12 };
    static bool IsLocked();
    static bool IsLockedForContext(Context context);
    static bool LockForContext(Context context, int);
    static void UnlockContext(Context context);
};

// Tells whoever asks for it that there is no service to sign up for. Offers none by itself.
void OLSignUpOnlineBanking(bool, bool, int useCase, int account, bool isOffer);

// The online settings of accounts are other ones now.
struct CNotifyOnlineBankingDataChange {
    void NotifyAll() const;

    FormMgrTag* m_subForm = nullptr;  // that shows them, if one does
};
