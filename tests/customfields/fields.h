// A company that defines custom fields, on a machine whose formats files the test writes.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <optional>

#include "frame/registry.h"
#include "lists/customfields/cfformatmodels.h"
#include "lists/customfields/customfielddefs.h"
#include "tests/lists/lists.h"
#include "tests/store/setting.h"

// The errors that are logged while it lives.
struct LoggedErrors {
    // Puts its own handler in place and keeps the previous one, which the destructor sets back.
    // The handler holds this object's address, so the object must stay where it is, and nested
    // ones must end in reverse order.
    LoggedErrors()
        : before(Util::Ops::SetLogHandler([this](int level, int, const std::string& text) {
              if (level >= Util::Ops::error) lines.push_back(text);
          })) {}
    ~LoggedErrors() { Util::Ops::SetLogHandler(before); }

    // Must stay declared ahead of the handler member: that one's initializer installs the handler,
    // which writes here.
    std::vector<std::string> lines;
    Util::Ops::LogHandler before;
};

class CustomFieldTest : public ListTest {
  protected:
    // The id has to be set before the model is applied, because the model is given nothing but the
    // type to go by.
    static CustomFieldsDataType Type(int id, const std::vector<Util::TString>& choices = {}) {
        CustomFieldsDataType type;
        type.SetTypeId(id);
        ApplyCustomFieldFormatModel(type);
        type.SetPickChoices(choices);
        return type;
    }
    // The field is for customers only; a test that wants other names too sets their flags itself.
    // The label has to fit the array, its closing zero included.
    static CustNameFieldElementTag OfCustomers(const char* label,
                                               const CustomFieldsDataType& type = {}) {
        CustNameFieldElementTag field{.customers = 1, .dataType = type};
        std::strcpy(field.label, label);
        return field;
    }
    static CustItemFieldElementTag OfItems(const char* label,
                                           const CustomFieldsDataType& type = {}) {
        CustItemFieldElementTag field{.inUse = 1, .dataType = type};
        std::strcpy(field.label, label);
        return field;
    }
    // Hands over the whole array, so a slot set back to empty means that its field is deleted.
    Util::Status DefineNames() { return CCustomFieldDefs().ChangeNameCustomFieldDictLabel(names); }
    Util::Status DefineItems() { return CCustomFieldDefs().ChangeItemCustomFieldDictLabel(items); }

    // Both settings lead into the test's own folder, so formats files of the real user or machine
    // don't change the results.
    const Setting user{"XDG_CONFIG_HOME", folder / "user"};
    const Setting machine{"XDG_CONFIG_DIRS", folder / "machine"};
    CustNameFieldElementTag names[CustomField::ofNames];
    CustItemFieldElementTag items[CustomField::ofItems];
};
