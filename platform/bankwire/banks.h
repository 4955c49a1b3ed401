// The banks that the company file knows, with what they have said of themselves.
#pragma once

#include <cstdint>
#include <string>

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

// Negative while the last connection to the bank has to be cleared up.
int InErrorRecovery(int, std::uint32_t bankId);
int InErrorRecovery(bool, const char* bankName);

// Banks send their marks and their rules with the first connection, which is never made from here.
inline bool IsBrandingNecessary() { return false; }
