/*
 * Binds dates and amounts to the parameters of a statement and reads them back from its columns.
 * An amount takes two columns, units and flags, which have to be written and read as a pair.
 */
#include "platform/toolbench/stored_values.h"

#include <cstdio>

void BindDate(DBMgr::Statement& statement, int parameter, DateType32 date) {
    char text[16];
    std::snprintf(text, sizeof text, "%04u-%02u-%02u", date.year, date.month, date.day);
    date.IsSet() ? statement.BindText(parameter, text) : statement.BindNull(parameter);
}

DateType32 GetDate(const DBMgr::Statement& selected, int column) {
    DateType32 date;
    // Without a text, as for null, the date stays as it was constructed.
    if (char text[16]; selected.GetText(column, text, sizeof text) > 0)
        std::sscanf(text, "%4hu-%2hhu-%2hhu", &date.year, &date.month, &date.day);
    return date;
}

void BindAmount(DBMgr::Statement& statement, int parameter, int formParameter,
                const BalType& amount) {
    // An amount that doesn't pass validation is kept as null with the overflow flag added, so no
    // wrong number reaches a sum.
    const bool valid = ValidateAmount(amount);
    valid && !amount.IsBlank() ? statement.Bind(parameter, amount.GetUnits())
                               : statement.BindNull(parameter);
    statement.Bind(formParameter, std::int64_t{amount.flags} | (valid ? 0 : BalType::overflow));
}

BalType GetAmount(const DBMgr::Statement& selected, int column, int formColumn) {
    const auto flags = static_cast<std::uint8_t>(selected.GetInt(formColumn));
    if (selected.IsNull(column)) return {flags, {}};
    return BalType::FromUnits(selected.GetInt(column), flags);
}
