// The banks that the company file knows, with what they have said of themselves.
#pragma once

#include <cstdint>
#include <string>

#include "platform/basekit/result.h"
#include "platform/basekit/status.h"

struct OnlineBank {
    std::uint32_t id = 0;
    std::string name;
    // The kinds of accounts (OVBAccountType) for which the bank has a service, a bit for each.
    std::uint32_t statementDownloads = 0;
    std::uint32_t billPayments = 0;
    bool isOFX = false;
    bool hasCreditCardsOnly = false;
    bool prefersFileLink = false;
    // The last connection was interrupted and has to be cleared up first.
    bool isInRecovery = false;
    // What it has said of itself is out of date, and has to be fetched again.
    bool needsBranding = false;

    // A bank that isn't known has no services.
    static OnlineBank Find(const char* name);
    static OnlineBank Find(std::uint32_t id);
    // Under its id, or under a new one when that is 0.
    Util::Status Save() const;
};

// Banks are known by numbers that don't change. An unknown bank gets one.
std::uint32_t GetPersistantID(const char* bankName);
// False, and an empty name, for a number that no bank has.
bool PersistantIDToBankName(std::uint32_t id, char (&name)[65]);

enum OnlineService { statementDownloads = 0, billPayments = 1 };
bool BankDoesService(const char* bankName, OnlineService service);
bool BankHandlesAccountType(const char* bankName, OnlineService service, int accountType);

// `bankInRecovery` while the last connection to the bank has to be cleared up, otherwise 0.
inline constexpr ResultCode bankInRecovery = static_cast<ResultCode>(0x80041C00);
ResultCode InErrorRecovery(int, std::uint32_t bankId);
ResultCode InErrorRecovery(bool, const char* bankName);

// Whether the application has to fetch what a bank says of itself before online settings are used.
bool IsBrandingNecessary();

// At how many banks the company uses an online service.
int GetNumBanksWithOnlineAccnts();
