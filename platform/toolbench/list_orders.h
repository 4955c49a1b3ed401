// The orders in which lists stand: negative, zero or positive as the first element sorts before,
// with or after the second. Deleted elements come last.
#pragma once

class CAbstractEdListElement;

int TermCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int ShipCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int PayMethCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int PayMethViewCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int MemoCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int VehicleCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int SalesRepCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int SalesTaxCodeCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int SalesTaxCodeViewCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int MTransViewCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int MTransCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int QualifiedMTransCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int PriceLevelCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int PriceLevelNameCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int NameCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int NameNameCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int QualifiedNameCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int ItemCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int ItemNameCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int QualifiedItemCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int CustomStyleNameCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
// By kind of form, then by name.
int CustomStyleCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int CurrencyCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int ExchangeRateHistoryCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);

// The order of a tree whose siblings `siblings` compares.
int CompareInTree(const CAbstractEdListElement* a, const CAbstractEdListElement* b,
                  int (*siblings)(const CAbstractEdListElement*, const CAbstractEdListElement*));
int CurrencyCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int ExchangeRateHistoryCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);

// Trees: an element comes before its parts, and these before its next neighbour.
int ProjViewCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int ProjCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int QualifiedProjCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int CTypeViewCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int CTypeCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int QualifiedCTypeCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int VTypeViewCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int VTypeCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
int QualifiedVTypeCompare(const CAbstractEdListElement* a, const CAbstractEdListElement* b);
