// The company's custom fields, by their numbers: 30 of names and 15 of items. A field is a
// definition of the custom-field owner (el_cattribdef.h). Its label is the definition's name, who
// uses it the list access, and its number, format and choices are attributes of the definition. The
// values lie in the records of names and items, by number.
//
// An object shows the fields as they were when it was made, and making one costs next to nothing.
// Which fields a form shows is told by the slots of platform/rollbook/custom_field_tables.h.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "lists/customfields/customfieldsdatatype.h"
#include "platform/basekit/status.h"
#include "platform/rollbook/custom_field_tables.h"

namespace CustomField {
inline constexpr std::size_t labelSize = 32;
// Of one type of name.
inline constexpr int mostShown = 12;
}  // namespace CustomField

// A field while it is being defined. Without a label it isn't defined.
struct CustNameFieldElementTag {
    char label[CustomField::labelSize] = {};
    std::uint8_t customers = 0, vendors = 0, employees = 0;
    CustomFieldsDataType dataType;
    bool dropsValues = false;  // those that were entered in the field so far
};
struct CustItemFieldElementTag {
    char label[CustomField::labelSize] = {};
    std::uint8_t inUse = 0;
    CustomFieldsDataType dataType;
    bool dropsValues = false;
};

class CCustomFieldDefs {
  public:
    CCustomFieldDefs();

    // A field that isn't defined, or that there isn't, has no label and takes any text. The answers
    // live as long as the object. An `index` counts the fields of names and items together.
    const CustomFieldsDataType& GetCustomDictData(int index) const;
    const CustomFieldsDataType& GetNameCustomDictData(int field) const;
    const CustomFieldsDataType& GetItemCustomDictData(int field) const;
    const char* CustomDictGetLabelDirectIndex(int index) const;
    const char* GetNameCustomDictLabel(int field) const;
    const char* GetItemCustomDictLabel(int field) const;
    // All of a field, with who uses it.
    void GetNameCustomDictData(CustNameFieldElementTag& element, int field) const;
    void GetItemCustomDictData(CustItemFieldElementTag& element, int field) const;

    // Store all fields of the list or, after a failure, none, and build the tables anew. The caller
    // announces the change. A field that loses its label is deleted; its values stay.
    Util::Status ChangeNameCustomFieldDictLabel(
        std::span<const CustNameFieldElementTag, CustomField::ofNames> fields);
    Util::Status ChangeItemCustomFieldDictLabel(
        std::span<const CustItemFieldElementTag, CustomField::ofItems> fields);

    // The record number of a name or item that has a value for the field; -1 when none has, and 0
    // when that can't be told.
    static int CustomDictIndexInUse(int index);
    // Whether a form template shows the field, on the forms of customers (0) or vendors (1). True
    // as well when a template can't be read.
    static bool IsNameCustomDictOnForm(int field, int nameType);
    static bool IsItemCustomDictOnForm(int field);

    // Takes over what other users have defined, and answers whether the engine's tables are behind.
    bool NeedsRefreshing();
    // Fill the engine's slots, and the labels that it has for reports.
    void BuildNameInUseTable() const;
    void BuildNameZRData() const;
    void BuildItemInUseTable() const;
    void BuildItemZRData() const;
    void BuildTables() const;
    // When the company file is closed.
    static void Forget();

    struct Field;
    struct Fields;

  private:
    const Field& Get(int index) const;
    Util::Status Change(int firstIndex, std::span<const Field> wanted);

    std::shared_ptr<const Fields> m_fields;
};

// Builds the engine's tables and tells the open forms, if the definitions have changed since.
void RefreshCustomFieldDefinitions();
