// The columns of the items' table in the query catalogue; el_citem_queries.cpp defines them.
#pragma once

namespace ItemColumn {

inline constexpr int recNum = 0x730379;
inline constexpr int name = 0x730400;
inline constexpr int hidden = 0x7302FA;
inline constexpr int deleted = 0x7302D5;
inline constexpr int type = 0x73037F;
// The application knows these of another view of the table.
inline constexpr int id = 0x710379;
inline constexpr int modified = 0x71017A;
inline constexpr int special = 0x710603;

}  // namespace ItemColumn
