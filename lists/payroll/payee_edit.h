// The agency that a payroll item is paid to, and the company's number there. Both live in the
// item's payment template, which several items may share.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "platform/rollbook/own_writes.h"

struct Payee {
    std::int32_t agency = 0;
    std::string number;
};

// One of the two in an item that is edited. What was entered goes along when the item gets another
// template, and all else stays where it is.
template <class Value>
struct PayeeField {
    Value before{};     // this edit
    Value unentered{};  // what the item has unless something else was entered
    std::optional<Value> entered;
    OwnWrites::Fate saved;  // what becomes of a save that had it

    bool operator==(const PayeeField&) const = default;

    // It is entered again once its save was rolled back.
    bool IsEntered() const { return entered && (!saved || saved->state == WriteFate::lost); }
    Value Get() const { return IsEntered() ? *entered : unentered; }
    void Enter(const Value& value) {
        saved = nullptr;
        entered = value;
        if (value == unentered) entered.reset();
    }
    // For an item with its template of before: one that has again what it had then has no entry.
    void CompareWithBefore(const Value& now) {
        unentered = before;
        if (now != before) Enter(now);
        if (entered == before) entered.reset();
    }
    // What was emptied says nothing to another template.
    void ForgetEmptied() {
        if (!IsEntered() || *entered != Value()) return;
        entered.reset();
        before = {};
    }
    void NoteSaved(const OwnWrites::Fate& fate) {
        if (!fate) entered.reset();
        if (IsEntered()) saved = fate;
    }
};

struct PayeeEdit {
    PayeeField<std::int32_t> agency;
    PayeeField<std::string> number;
    std::int32_t templateBefore = 0;

    bool operator==(const PayeeEdit&) const = default;

    bool HasEntries() const { return agency.IsEntered() || number.IsEntered(); }
    Payee Get() const { return {agency.Get(), number.Get()}; }
    // The same step for both.
    template <class Step>
    void Each(Step step) {
        step(agency, &Payee::agency);
        step(number, &Payee::number);
    }
};
