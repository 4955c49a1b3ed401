// What the application knows of the online services of accounts. Nothing is sent to a bank from
// here: this keeps the settings, and answers like a bank whose customer has no service yet.
#pragma once

#include <cstdint>

#include "platform/rollbook/element_ref.h"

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

// False when the account has no online record.
bool OVBReadAccount(const ElementRef& account, OVBAccntTag* record);
bool OVBWriteAccount(const ElementRef& account, const OVBAccntTag* record, bool enabled);
void OVBDeleteAccount(const ElementRef& account);
// Whether the bank has switched the account off.
bool AccountMapAccntIsDisabled(const ElementRef& account);

// Transactions and messages that wait to be sent to the bank or to be read.
bool OVBAnyUnsentTransForAccnt(const ElementRef& account);
bool OVBAnyEmailForAccnt(const ElementRef& account, int kinds);

// Banks are known by numbers that don't change.
std::uint32_t GetPersistantID(const char* bankName);
// False, and an empty name, for a number that no bank has.
bool PersistantIDToBankName(std::uint32_t id, char (&name)[65]);

// While the application sends or receives, nobody changes online settings, and the other way round.
// The lock is the user's, for one context at a time.
class OLBLockMgr {
  public:
    enum Context { accounts = 10, names = 11 };
    static bool IsLocked();
    static bool IsLockedForContext(Context context);
    static bool LockForContext(Context context, int);
    static void UnlockContext(Context context);
};

// Banks send their marks and their rules with the first connection, which is never made from here.
inline bool IsBrandingNecessary() { return false; }
// Negative while the last connection to the bank has to be cleared up.
int InErrorRecovery(int, std::uint32_t bankId);
int InErrorRecovery(bool, const char* bankName);
void OVBClearTokenOnDeactivate(const ElementRef& account);
// Tells whoever asks for it that there is no service to sign up for. Offers none by itself.
void OLSignUpOnlineBanking(bool, bool, int useCase, int account, bool isOffer);
