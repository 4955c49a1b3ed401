// How filters name types of accounts, and how balances of a type are shown.
#pragma once

#include <iterator>

#include "platform/entrymill/account_types.h"

// The type or group that a filter's choice stands for, counted from 0: the balance sheet from its
// widest group to its types, then profit and loss, then groups across both. Choices 26 and 30 to 32
// are no groups of types; nothing matches them.
constexpr OvEnumerations::AccntTypeType AccntCritTypeToAccntType(int choice) {
    using namespace OvEnumerations;
    constexpr AccntTypeType byChoice[] = {
        ACCNT_BALANCE_SHEET,
        ACCNT_ASSETS,
        ACCNT_TAKES_DEPOSITS,
        ACCNT_BANK,
        ACCNT_RECEIVABLE,
        ACCNT_OTHER_CURRENT_ASSET,
        ACCNT_FIXED_ASSET,
        ACCNT_OTHER_ASSET,
        ACCNT_LIABILITIES_AND_EQUITY,
        ACCNT_LIABILITIES,
        ACCNT_CURRENT_LIABILITIES,
        ACCNT_PAYABLE,
        ACCNT_CREDIT_CARD,
        ACCNT_OTHER_CURRENT_LIABILITY,
        ACCNT_LONG_TERM_LIABILITY,
        ACCNT_WITHOUT_BALANCE,
        ACCNT_EQUITY,
        ACCNT_PROFIT_AND_LOSS,
        ACCNT_ORDINARY_PROFIT_AND_LOSS,
        ACCNT_GROSS_PROFIT,
        ACCNT_INCOME,
        ACCNT_COST_OF_GOODS_SOLD,
        ACCNT_EXPENSE,
        ACCNT_OTHER_PROFIT_AND_LOSS,
        ACCNT_OTHER_INCOME,
        ACCNT_OTHER_EXPENSE,
    };
    constexpr int listed = std::size(byChoice);
    return choice >= 0 && choice < listed ? byChoice[choice]
                                          : static_cast<AccntTypeType>(choice + 2);
}

// Which of two types or groups is the narrower: 1 the first, 2 the second, 0 when they have nothing
// in common, 3 when each has types that the other lacks.
constexpr int DoAccntCritTypesMatch(int a, int b) {
    const std::uint32_t both = AccntTypesIn(a) & AccntTypesIn(b);
    return !both ? 0 : both == AccntTypesIn(a) ? 1 : both == AccntTypesIn(b) ? 2 : 3;
}

// Of the criteria by which the chart of accounts chooses (rollbook/criteria.h), those that other
// libraries name.
enum AccntCriterion : int { accntReceivable = 7, accntPayablesAndSalesTax = 35 };

// With which sign balances are shown: what is owed, owned or earned counts as negative in the
// books.
constexpr int GetATypeSign(int type) {
    using namespace OvEnumerations;
    return DoAccntTypesMatch(type, ACCNT_LIABILITIES_AND_EQUITY) ||
                   DoAccntTypesMatch(type, ACCNT_ALL_INCOME)
               ? -1
               : 1;
}
