/*
 * Stores at most one barcode for an element in a table of the company file, and finds the element
 * that has a given one. It also makes barcodes out of list and record number, and takes them apart
 * again without the table. A holder with record number 0 stands for nobody.
 */
#include "platform/rollbook/barcodes.h"

#include <charconv>
#include <cstdio>

#include "platform/basekit/text.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"

namespace {

// NOCASE makes "ab1" and "AB1" the same barcode, for the search as well as for UNIQUE.
const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS barcodes (list INTEGER NOT NULL, recnum INTEGER NOT NULL,"
    " barcode TEXT NOT NULL COLLATE NOCASE UNIQUE, PRIMARY KEY (list, recnum))");

constexpr std::string_view prefix = "OV:";
constexpr std::size_t listDigits = 2;

// The whole text has to be a number: "12a", an empty text and one too large for an int are
// refused. from_chars accepts a minus sign, so the sign is checked too.
bool ReadNumber(std::string_view digits, int& number) {
    const char* end = digits.data() + digits.size();
    const std::from_chars_result read = std::from_chars(digits.data(), end, number);
    return read.ec == std::errc() && read.ptr == end && number > 0;
}

}  // namespace

bool BarcodeType::Is(const CAbstractEdListElement& element) const {
    return element.IsNotNew() && recNum == element.GetRecNum() && list == element.GetEdListType();
}

// List 7 and record 42 give "OV:0700042". The list must fit in two digits, but a record number may
// have more than five, as the parser takes all that follows.
std::string BarcodeAdapter::GenerateBarcode(const CAbstractEdListElement& element) {
    char numbers[32];
    std::snprintf(numbers, sizeof numbers, "%02d%05d", element.GetEdListType(),
                  element.GetRecNum());
    return std::string(prefix) + numbers;
}

bool BarcodeAdapter::IsAGeneratedBarcodeForThisCompany(const std::string& text) {
    return Util::CompareStrings(text.c_str(), prefix.data(), prefix.size(),
                                Util::LetterCase::ignore) == 0;
}

// Needs at least one digit behind those of the list. "OV:0700042" gives list 7 and record 42; on
// false `holder` isn't changed.
bool BarcodeAdapter::ParseGeneratedBarcode(const std::string& text, BarcodeType& holder) {
    if (!IsAGeneratedBarcodeForThisCompany(text) || text.size() <= prefix.size() + listDigits) {
        return false;
    }
    const std::string_view numbers = std::string_view(text).substr(prefix.size());
    int list = 0, recNum = 0;
    if (!ReadNumber(numbers.substr(0, listDigits), list) ||
        !ReadNumber(numbers.substr(listDigits), recNum)) {
        return false;
    }
    holder = {static_cast<OvEnumerations::EdListTypeType>(list), recNum};
    return true;
}

Util::Status BarcodeAdapter::Lookup(const std::string& text, BarcodeType& holder) {
    DBMgr::Statement found = DBMgr::Prepare("SELECT list, recnum FROM barcodes WHERE barcode = ?");
    found.BindText(1, text);
    // Cleared first, so that success with record number 0 means nobody has the barcode, while an
    // error is in the status.
    holder = {};
    if (found.Next()) {
        holder = {static_cast<OvEnumerations::EdListTypeType>(found.GetInt(0)),
                  static_cast<int>(found.GetInt(1))};
    }
    return found.GetStatus();
}

std::string BarcodeAdapter::GetDescription(const BarcodeType& holder) {
    EdListTag* list = EdListTypeToList(holder.list);
    const auto element = list ? EdListInstantiateClass(list, holder.recNum, featurePlain) : nullptr;
    char name[1024];
    return element ? element->GetQualifiedName(name) : "";
}

// A new barcode replaces the element's old one. One that belongs to another element breaks UNIQUE,
// which the conflict clause doesn't cover, so Run fails.
Util::Status BarcodeAdapter::Save(const CAbstractEdListElement& element, const std::string& text) {
    DBMgr::Statement save = DBMgr::Prepare(
        "INSERT INTO barcodes (list, recnum, barcode) VALUES (?, ?, ?)"
        " ON CONFLICT (list, recnum) DO UPDATE SET barcode = excluded.barcode",
        {element.GetEdListType(), element.GetRecNum()});
    save.BindText(3, text);
    return save.Run();
}

Util::Status BarcodeAdapter::Delete(const BarcodeType& holder) {
    return DBMgr::Prepare("DELETE FROM barcodes WHERE list = ? AND recnum = ?",
                          {holder.list, holder.recNum})
        .Run();
}
