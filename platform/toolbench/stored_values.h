// How dates and amounts stand in the tables of the company file.
#pragma once

#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/filewarden/database.h"

// A date as 2024-05-31; the null date as null.
inline constexpr const char* dateSqlType = "TEXT";
void BindDate(DBMgr::Statement& statement, int parameter, DateType32 date);
DateType32 GetDate(const DBMgr::Statement& selected, int column);

// An amount as an integer of hundred-thousandths, so that SQL adds amounts exactly: 1.50 is
// 150000. A blank one is null. Its flags have a column of their own, where 32 is a blank amount.
inline constexpr const char* amountSqlType = "BIGINT";
inline constexpr const char* amountFormSqlType = "SMALLINT NOT NULL DEFAULT 32";

inline constexpr const char* numberSqlType = "INTEGER NOT NULL DEFAULT 0";
inline constexpr const char* longNumberSqlType = "BIGINT NOT NULL DEFAULT 0";
inline constexpr const char* fractionSqlType = "REAL NOT NULL DEFAULT 0";
inline constexpr const char* longFractionSqlType = "DOUBLE PRECISION NOT NULL DEFAULT 0";
inline constexpr const char* textSqlType = "TEXT NOT NULL DEFAULT ''";
void BindAmount(DBMgr::Statement& statement, int parameter, int formParameter,
                const BalType& amount);
BalType GetAmount(const DBMgr::Statement& selected, int column, int formColumn);
