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
inline constexpr int date = 0x106F8;
inline constexpr int hasAttachment = 0x10283;
inline constexpr int shipToName = 0x105B6;

// Of a line. The first one is the line itself.
inline constexpr int line = 0x2068D;
inline constexpr int lineTransaction = 0x206FA;
inline constexpr int lineDate = 0x206F8;
inline constexpr int linePending = 0x2031A;
inline constexpr int lineViewType = 0x20709, itemLineViewType = 0x30709;
inline constexpr int lineMemorized = 0x20315;
inline constexpr int lineIsHeader = 0x20349, itemLineIsHeader = 0x30349;
inline constexpr int lineAccount = 0x20025;
inline constexpr int lineCustomer = 0x20161, lineVendor = 0x20753, lineEmployee = 0x201EB,
                     lineOtherName = 0x20448;
inline constexpr int linePaymentMethod = 0x20473;
inline constexpr int lineClass = 0x200FC;
inline constexpr int lineItem = 0x20379;
inline constexpr int lineSalesTaxCode = 0x2057D, lineTaxCode = 0x2069E;
inline constexpr int lineAmount = 0x2006B, itemLineAmount = 0x2024F;
inline constexpr int lineMemo = 0x203E0;
inline constexpr int lineCleared = 0x30100;
inline constexpr int lineIsPaid = 0x30321;
inline constexpr int lineItemVendor = 0x30716;
inline constexpr int lineQuantity = 0x20514;
inline constexpr int lineUnit = 0x20729;
inline constexpr int lineUnitPrice = 0x2072A;
inline constexpr int lineSite = 0x205E6;
inline constexpr int lineBin = 0x20564;
inline constexpr int linePayItem = 0x20483;
inline constexpr int lineWorkersCompCode = 0x2076D;

// What a line adds to the stock of its item. What pending builds need is negative.
inline constexpr int lineQuantityOnHand = 0x20195;
inline constexpr int lineQuantityOnOrder = 0x20196;
inline constexpr int lineQuantityOnSalesOrder = 0x20197;
inline constexpr int lineQuantityForBuilds = 0x20198;
inline constexpr int lineQuantityToBuild = 0x20199;

// Of a link between two transactions.
inline constexpr int linkKind = 0xBF03BE;
inline constexpr int linkTransaction = 0xBF06FA;
inline constexpr int linkedTransaction = 0xBF06F3;
inline constexpr int linkedLine = 0xBF06F4;

}  // namespace QueryColumn
