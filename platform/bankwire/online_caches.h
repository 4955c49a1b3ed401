// What the application shows of online banking all the time, in its menus and reminders, without
// asking the company file. Whoever changes an account's online settings brings it up to date.
#pragma once

#include <optional>
#include <string>

#include "platform/rollbook/element_ref.h"

// Which services the company uses with any of its accounts.
class COnlineProfile {
  public:
    static COnlineProfile* GetOnlineProfile();

    bool UsesBillPayments() const { return Get().billPmt; }
    // The account was saved, or deleted: the profile is read again when it is next needed.
    void UpdateOnlineProfile(const ElementRef& account, bool isDeleted);

  private:
    friend void RefreshRouteCaches();
    struct Services {
        bool banking = false, billPmt = false;
    };

    Services Get() const;

    mutable std::optional<Services> m_services;
};

// The figures among the application's global values.
class COnlineGVCache {
  public:
    static constexpr char transactionsToSend[] = "OLB.TransactionsToSend";
    // Of the number of transactions on the account's last statement.
    static std::string GetStatementKey(const ElementRef& account);

    static void UpdateTransactionsToSend(bool, bool);
    static void UpdateOnlineStatementCache(const ElementRef& account, bool isDeleted);
};

// Forgets all that is remembered of the connections to banks.
void RefreshRouteCaches();
