// The agency that a payroll item is paid to, and the company's number there. Both live in the
// item's payment template, which several items may share.
#pragma once

#include <cstdint>

struct Payee {
    static constexpr int numberSize = 21;

    std::int32_t agency = 0;
    char number[numberSize] = {};

    void FillGaps(const Payee& other);
};

// What was entered since the item was saved. It goes along when the item gets another payment
// template, and all else stays where it is.
struct PayeeEdit {
    Payee before;
    std::int32_t templateBefore = 0;
    Payee unentered;  // what the item has unless something else was entered
    Payee entered;
    bool entersAgency = false;
    bool entersNumber = false;

    // What differs between the two has just been entered.
    void Note(const Payee& shown, const Payee& now);
    // The same for an item with its template of before: one that has again what it had then has no
    // entry.
    void CompareWithBefore(const Payee& now);
    // What was emptied says nothing to another template.
    void ForgetEmptied();
    // After a rollback, what an undone save had written is entered again.
    void TakeBack(const PayeeEdit& saved);
    Payee Get() const;
};
