// Which element a barcode stands for, in whichever list. An element has at most one barcode and a
// barcode at most one element; letter case means nothing. The application makes up barcodes of the
// form "OV:0300123", from the type of the list and the record number.
#pragma once

#include <string>

#include "platform/basekit/status.h"
#include "platform/rollbook/types.h"

class CAbstractEdListElement;

// The element that has a barcode; record number 0 when none has.
struct BarcodeType {
    OvEnumerations::EdListTypeType list = OvEnumerations::EL_NONE;
    int recNum = 0;

    bool Is(const CAbstractEdListElement& element) const;
};

class BarcodeAdapter {
  public:
    static std::string GenerateBarcode(const CAbstractEdListElement& element);
    static bool IsAGeneratedBarcodeForThisCompany(const std::string& text);
    static bool ParseGeneratedBarcode(const std::string& text, BarcodeType& holder);

    static Util::Status Lookup(const std::string& text, BarcodeType& holder);
    // The full name of the element.
    static std::string GetDescription(const BarcodeType& holder);
    // In place of the one that the element had. Fails when another element has it.
    static Util::Status Save(const CAbstractEdListElement& element, const std::string& text);
    static Util::Status Delete(const BarcodeType& holder);
};
