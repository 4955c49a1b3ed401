// The formats among which a custom field's is chosen. Three are built in; the others, numbers and
// dates among them, stand in the file CustomFieldFormats.config. A user's own copy of that file
// goes before the machine's, and this before the one that comes with the program. The list is read
// anew whenever one is made, so that a changed file counts at once.
#pragma once

#include <string>
#include <vector>

#include "platform/basekit/tstring.h"

class CustomFieldsDataType;

class CFFormatModel {
  public:
    CFFormatModel() = default;
    CFFormatModel(int id, int version, const Util::TString& name, const Util::TString& pattern,
                  const Util::TString& hint, const Util::TString& error)
        : m_id(id),
          m_version(version),
          m_name(name),
          m_pattern(pattern),
          m_hint(hint),
          m_error(error) {}
    CFFormatModel(const CFFormatModel&) = default;
    CFFormatModel& operator=(const CFFormatModel&) = default;
    virtual ~CFFormatModel() = default;

    // Whatever the case of the letters.
    bool operator==(const CFFormatModel& other) const;
    bool operator<(const CFFormatModel& other) const { return m_id < other.m_id; }

    int GetID() const { return m_id; }
    int GetVersion() const { return m_version; }
    const Util::TString& GetName() const { return m_name; }
    // A regular expression that a whole value has to match.
    const Util::TString& GetPattern() const { return m_pattern; }
    const Util::TString& GetHintText() const { return m_hint; }
    const Util::TString& GetErrorText() const { return m_error; }

  private:
    int m_id = 0, m_version = 0;
    Util::TString m_name, m_pattern, m_hint, m_error;
};

// In the order of their ids.
class CFFormatModelList : public std::vector<CFFormatModel> {
  public:
    CFFormatModelList();
    CFFormatModelList(const CFFormatModelList&) = default;
    CFFormatModelList& operator=(const CFFormatModelList&) = default;
    virtual ~CFFormatModelList() = default;

    // An unknown format is any text.
    const CFFormatModel& GetByID(int id) const;
    void RemoveElementByID(int id);

    static bool IsWholeNumberFormat(int id) { return id == wholeNumber; }
    static bool Is2DecimalPointNumberFormat(int id) { return id == twoDecimals; }
    static bool IsNDecimalPointNumberFormat(int id) { return id == anyDecimals; }
    static bool IsNumberFormat(int id) {
        return IsWholeNumberFormat(id) || Is2DecimalPointNumberFormat(id) ||
               IsNDecimalPointNumberFormat(id);
    }
    static bool IsMmDdYyyyFormat(int id) { return id == date || id == dateWithDashes; }
    static bool IsPhoneNumberFormat(int id) { return id == phoneNumber; }

  private:
    // The ids of these formats in the file. Older fields may have the last one.
    static constexpr int wholeNumber = 2100, twoDecimals = 2200, anyDecimals = 2300,
                         phoneNumber = 3100, date = 4100, dateWithDashes = 4200;

    const_iterator Find(int id) const;
    void LoadModelFiles();
    void LoadModels(const std::string& path);
};

// Gives a data type the pattern, texts, name and version of the format that its type id names.
void ApplyCustomFieldFormatModel(CustomFieldsDataType& type);
