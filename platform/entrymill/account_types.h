// The types of accounts and the groups of types by which lists, menus and reports choose accounts.
// Wherever a type is asked for, a group may stand.
#pragma once

#include <cstdint>

namespace OvEnumerations {

enum AccntTypeType : std::int16_t {
    ACCNT_BANK = 0,
    ACCNT_RECEIVABLE = 1,
    ACCNT_OTHER_CURRENT_ASSET = 2,
    ACCNT_FIXED_ASSET = 3,
    ACCNT_OTHER_ASSET = 4,
    ACCNT_PAYABLE = 5,
    ACCNT_CREDIT_CARD = 6,
    ACCNT_OTHER_CURRENT_LIABILITY = 7,
    ACCNT_LONG_TERM_LIABILITY = 8,
    ACCNT_EQUITY = 9,
    ACCNT_INCOME = 10,
    ACCNT_COST_OF_GOODS_SOLD = 11,
    ACCNT_EXPENSE = 12,
    ACCNT_OTHER_INCOME = 13,
    ACCNT_OTHER_EXPENSE = 14,
    ACCNT_NON_POSTING = 15,

    ACCNT_BALANCE_SHEET = 17,  // these can be reconciled
    ACCNT_ASSETS = 18,
    ACCNT_TAKES_DEPOSITS = 19,
    ACCNT_LIABILITIES_AND_EQUITY = 20,
    ACCNT_LIABILITIES = 21,
    ACCNT_CURRENT_LIABILITIES = 22,
    ACCNT_WITHOUT_BALANCE = 23,
    ACCNT_PROFIT_AND_LOSS = 24,
    ACCNT_ORDINARY_PROFIT_AND_LOSS = 25,
    ACCNT_GROSS_PROFIT = 26,
    ACCNT_OTHER_PROFIT_AND_LOSS = 27,
    ACCNT_ALL_INCOME = 29,
    ACCNT_ALL_EXPENSES = 30,
    ACCNT_OWED_TO_SUPPLIERS = 31,
    ACCNT_PURCHASES = 35,
    ACCNT_RECEIVABLE_AND_PAYABLE = 36,
    ACCNT_ONLY_NON_POSTING = 37,
    ACCNT_PAYS_VENDORS = 38,
    ACCNT_TAKES_TRANSFERS = 39,
};

}  // namespace OvEnumerations

// One bit for each type that belongs to the group; a type is a group of its own. Groups of the
// balance sheet and of profit and loss lie within each other or apart, down to 27.
constexpr std::uint32_t AccntTypesIn(int group) {
    using namespace OvEnumerations;
    const auto all = [](auto... groups) { return (AccntTypesIn(groups) | ...); };
    switch (group) {
        case ACCNT_BALANCE_SHEET:
            return all(ACCNT_ASSETS, ACCNT_LIABILITIES_AND_EQUITY);
        case ACCNT_ASSETS:
            return all(ACCNT_TAKES_DEPOSITS, ACCNT_RECEIVABLE, ACCNT_FIXED_ASSET,
                       ACCNT_OTHER_ASSET);
        case ACCNT_TAKES_DEPOSITS:
            return all(ACCNT_BANK, ACCNT_OTHER_CURRENT_ASSET);
        case ACCNT_LIABILITIES_AND_EQUITY:
            return all(ACCNT_LIABILITIES, ACCNT_EQUITY);
        case ACCNT_LIABILITIES:
            return all(ACCNT_CURRENT_LIABILITIES, ACCNT_LONG_TERM_LIABILITY);
        case ACCNT_CURRENT_LIABILITIES:
            return all(ACCNT_OWED_TO_SUPPLIERS, ACCNT_OTHER_CURRENT_LIABILITY);
        case ACCNT_WITHOUT_BALANCE:
            return all(ACCNT_PROFIT_AND_LOSS, ACCNT_NON_POSTING);
        case ACCNT_PROFIT_AND_LOSS:
            return all(ACCNT_ORDINARY_PROFIT_AND_LOSS, ACCNT_OTHER_PROFIT_AND_LOSS);
        case ACCNT_ORDINARY_PROFIT_AND_LOSS:
            return all(ACCNT_GROSS_PROFIT, ACCNT_EXPENSE);
        case ACCNT_GROSS_PROFIT:
            return all(ACCNT_INCOME, ACCNT_COST_OF_GOODS_SOLD);
        case ACCNT_OTHER_PROFIT_AND_LOSS:
            return all(ACCNT_OTHER_INCOME, ACCNT_OTHER_EXPENSE);
        case ACCNT_ALL_INCOME:
            return all(ACCNT_INCOME, ACCNT_OTHER_INCOME);
        case ACCNT_ALL_EXPENSES:
            return all(ACCNT_EXPENSE, ACCNT_OTHER_EXPENSE);
        case ACCNT_OWED_TO_SUPPLIERS:
            return all(ACCNT_PAYABLE, ACCNT_CREDIT_CARD);
        case ACCNT_PURCHASES:
            return all(ACCNT_OTHER_CURRENT_ASSET, ACCNT_EXPENSE);
        case ACCNT_RECEIVABLE_AND_PAYABLE:
            return all(ACCNT_RECEIVABLE, ACCNT_PAYABLE);
        case ACCNT_ONLY_NON_POSTING:
            return all(ACCNT_NON_POSTING);
        case ACCNT_PAYS_VENDORS:
            return all(ACCNT_BANK, ACCNT_CREDIT_CARD);
        case ACCNT_TAKES_TRANSFERS:
            return all(ACCNT_BALANCE_SHEET) & ~all(ACCNT_RECEIVABLE_AND_PAYABLE);
        default:
            return group >= ACCNT_BANK && group <= ACCNT_NON_POSTING ? 1u << group : 0;
    }
}

// Two groups match when a type belongs to both.
constexpr bool DoAccntTypesMatch(int a, int b) { return AccntTypesIn(a) & AccntTypesIn(b); }
