// How each type of field stands in the tables of transactions: which columns it takes, and how it
// goes to and comes from them. `at` moves on by as many. For this folder alone.
#pragma once

#include <array>
#include <string>
#include <type_traits>
#include <vector>

#include "platform/rollbook/element_ref.h"
#include "platform/toolbench/stored_values.h"

using SqlColumns = std::vector<DBMgr::TableColumn>;

// Flags, numbers and enumerations.
template <class Value>
struct Stored {
    // Save and Load have to move `at` by as many places as Columns lists, or the fields after this
    // one end up in each other's columns. `at` starts at 1 for Save, which counts parameters, and
    // at 0 for Load, which counts result columns.
    static SqlColumns Columns(const std::string& name) { return {{name, numberSqlType}}; }
    static void Save(DBMgr::Statement& row, int& at, Value value) {
        row.Bind(at++, static_cast<std::int64_t>(value));
    }
    static void Load(const DBMgr::Statement& row, int& at, Value& value) {
        value = static_cast<Value>(row.GetInt(at++));
    }
};

// A rate of exchange.
template <>
struct Stored<float> {
    static SqlColumns Columns(const std::string& name) {
        return {{name, "DOUBLE PRECISION NOT NULL DEFAULT 1"}};
    }
    // A double holds each float exactly, so a rate comes back unchanged.
    static void Save(DBMgr::Statement& row, int& at, float rate) { row.Bind(at++, double{rate}); }
    static void Load(const DBMgr::Statement& row, int& at, float& rate) {
        rate = static_cast<float>(row.GetDouble(at++));
    }
};

template <>
struct Stored<std::string> {
    static SqlColumns Columns(const std::string& name) { return {{name, textSqlType}}; }
    static void Save(DBMgr::Statement& row, int& at, const std::string& text) {
        row.BindText(at++, text);
    }
    static void Load(const DBMgr::Statement& row, int& at, std::string& text) {
        text = row.GetText(at++);
    }
};

// address_1, address_2 and so on.
template <std::size_t count>
struct Stored<std::array<std::string, count>> {
    using Texts = std::array<std::string, count>;
    // A `count` of 3 and the name `address` give address_1 to address_3, and `at` moves by 3.
    static SqlColumns Columns(const std::string& name) {
        SqlColumns columns;
        for (std::size_t line = 1; line <= count; ++line)
            columns.push_back({name + "_" + std::to_string(line), textSqlType});
        return columns;
    }
    static void Save(DBMgr::Statement& row, int& at, const Texts& texts) {
        for (const std::string& text : texts) row.BindText(at++, text);
    }
    static void Load(const DBMgr::Statement& row, int& at, Texts& texts) {
        for (std::string& text : texts) text = row.GetText(at++);
    }
};

// Queries sort by date columns and take MIN and MAX of them, so the form that BindDate writes has
// to sort in order of time.
template <>
struct Stored<DateType32> {
    static SqlColumns Columns(const std::string& name) { return {{name, dateSqlType}}; }
    static void Save(DBMgr::Statement& row, int& at, DateType32 date) { BindDate(row, at++, date); }
    static void Load(const DBMgr::Statement& row, int& at, DateType32& date) {
        date = GetDate(row, at++);
    }
};

// A quantity, a price or a percentage, with a column that says which.
template <>
struct Stored<BalType> {
    static SqlColumns Columns(const std::string& name) {
        return {{name, amountSqlType}, {name + "_form", amountFormSqlType}};
    }
    // If `at` is 4, the amount goes to 4 and its form to 5, and the next field finds 6.
    static void Save(DBMgr::Statement& row, int& at, const BalType& amount) {
        BindAmount(row, at, at + 1, amount);
        at += 2;
    }
    static void Load(const DBMgr::Statement& row, int& at, BalType& amount) {
        amount = GetAmount(row, at, at + 1);
        at += 2;
    }
};

// A BalType of cents; a blank one is null.
struct Money;
// `Money` is never defined; it is a name by which a column picks this storage for a BalType
// member. There is no column for the form, so Load takes each number as one of form 0, and a
// quantity or percentage stored this way would lose what it is.
template <>
struct Stored<Money> {
    static SqlColumns Columns(const std::string& name) { return {{name, amountSqlType}}; }
    static void Save(DBMgr::Statement& row, int& at, const BalType& amount) {
        amount.IsBlank() ? row.BindNull(at++) : row.Bind(at++, amount.GetUnits());
    }
    static void Load(const DBMgr::Statement& row, int& at, BalType& amount) {
        // The place is looked at twice, for null and for the number, so `at` moves on afterwards.
        amount = row.IsNull(at) ? BalType() : BalType::FromUnits(row.GetInt(at), 0);
        ++at;
    }
};

// The element's record number, or null.
template <>
struct Stored<ElementRef> {
    static SqlColumns Columns(const std::string& name) { return {{name, "INTEGER"}}; }
    static void Save(DBMgr::Statement& row, int& at, const ElementRef& element) {
        element.IsValid() ? row.Bind(at++, std::int64_t{element.GetRecNum()}) : row.BindNull(at++);
    }
    // The column holds the number alone. The list comes from the member as it was before loading,
    // so a record's constructor has to give each such member its list.
    static void Load(const DBMgr::Statement& row, int& at, ElementRef& element) {
        element = ElementRef(element.GetEdListType(), static_cast<int>(row.GetInt(at++)));
    }
};
