// The numbers by which queries name the columns of transactions (see catalogue.h). Some fields go
// by several.
#pragma once

namespace QueryColumn {

// Of a transaction's header.
inline constexpr int transaction = 0x106FA;
inline constexpr int viewType = 0x10709;
inline constexpr int memorized = 0x10315;
inline constexpr int currency = 0x10154;
inline constexpr int shipMethod = 0x105BF;
inline constexpr int terms = 0x106C9;
inline constexpr int customerMessage = 0x10164;
inline constexpr int salesRep = 0x10579;
inline constexpr int salesTaxCode = 0x1057D, taxCode = 0x1069E;
inline constexpr int formTemplate = 0x1015D;

// Of a line. The first one is the line itself.
inline constexpr int line = 0x2068D;
inline constexpr int lineViewType = 0x20709;
inline constexpr int lineMemorized = 0x20315;
inline constexpr int lineIsHeader = 0x20349;
inline constexpr int lineAccount = 0x20025;
inline constexpr int lineCustomer = 0x20161, lineVendor = 0x20753, lineEmployee = 0x201EB,
                     lineOtherName = 0x20448;
inline constexpr int linePaymentMethod = 0x20473;
inline constexpr int lineClass = 0x200FC;
inline constexpr int lineItem = 0x20379;
inline constexpr int lineSalesTaxCode = 0x2057D, lineTaxCode = 0x2069E;

}  // namespace QueryColumn
