// The layout of one template: reading, changing and saving it, and template files. Templates are
// elements of the list above; a new one stands for a template that is only about to be made.
#pragma once

#include <memory>
#include <string>

#include "platform/basekit/result.h"
#include "platform/layoutsmith/layout.h"
#include "platform/rollbook/element.h"

// A template as files up to version 54 held it, with its whole layout.
#pragma pack(push, 1)
struct CustomStyleTag54 {
    char name[32];
    std::int16_t delCount;
    std::int16_t styleView;
    std::int32_t timeStamp;
    std::int16_t deleted;
    char reserved[120];
    char titles[18][42];  // of the fields, in their order
    char otherParts[1914];
    std::uint32_t flags;
    std::uint32_t predefined;  // bit 0
    std::int32_t modTimeStamp;

    static constexpr std::uint32_t hiddenFlag = 0x400;
};
#pragma pack(pop)
static_assert(sizeof(CustomStyleTag54) == 2844 && offsetof(CustomStyleTag54, titles) == 162 &&
              offsetof(CustomStyleTag54, flags) == 2832);

// How a template file begins. What follows belongs to the layout.
struct StyleFileHeader {
    static constexpr std::uint32_t templateFile = 0x7955417D;

    std::int16_t form;
    std::uint16_t version;
    std::uint32_t magic;
};
static_assert(sizeof(StyleFileHeader) == 8);

class CFormStyle {
  public:
    CFormStyle(OvEnumerations::CustomFormType form, int styleRecNum, FeatureType feature);
    CFormStyle(const CFormStyle&) = delete;
    // Takes layout and name of the other one, as far as the kinds of forms have the same fields.
    CFormStyle& operator=(const CFormStyle& other);

    // Takes the layout that the template has in the company file. False, with the standard layout,
    // when it has none that can be read.
    bool ReadLayout();
    FormLayout& GetLayout() { return m_layout; }
    FormFieldManager* GetFieldManager() { return &m_layout.fields; }

    const std::string& GetTemplateName() const { return m_name; }
    void SetTemplateName(const char* name) { m_name = name; }
    // The template itself.
    CAbstractEdListElement& GetSpecifiedStyle() const { return *m_template; }

    // Writes the layout and the template under its name: all or nothing. A new template gets its
    // record.
    ResultCode Save();
    // The same, but answers ListResult::nameExists when another template has the name by now.
    ResultCode SaveUnderOwnName();

    // Starts a new layout. A standard one belongs to a template that can't be deleted.
    void SetUpNew(const char* name, bool isStandard, bool followsPreferences);
    // Leaves out what the company doesn't use, and shows what it does.
    void FollowPreferences();
    void SetSalesTaxFieldsStatus();
    void SetUnitFields(bool used);
    void m_SetItemPONumber(bool used, int);
    // Whether what nobody has chosen goes on following the preferences each time the layout is
    // read.
    void SetReadDuringSetupFlag(bool follows) { m_layout.followsPreferences = follows; }

    // Both tell the user why not. The second one also keeps others from naming a template
    // meanwhile.
    bool m_LockStyle();
    void m_ReleaseStyleLock() { m_template->ReleaseWriteLock(); }
    bool m_LockStyleNList(FormWinTag* form);
    void m_ReleaseStyleNListLock();

    // Lets a person move the print on the paper, until it fits.
    void Align(FormWinTag* parent);
    // The printed form in miniature: lines of at most `width` characters, as many as fit the page.
    std::string Draw(int width, int height) const;

    // A file of another version, or a damaged one, changes nothing and answers false.
    bool ReadFile(const std::string& path, int version);
    // An existing file stays as it is when the new one can't be written.
    bool WriteFile(const std::string& path) const;

    // Answers the number of the layout that it made, 0 when it couldn't.
    std::uint32_t CreateRecordFrom54(const CustomStyleTag54& old);
    // Whether the template has a layout of its own that can be read. `fix` makes it one: a copy of
    // that which it shares with others, or the standard one.
    bool VerifyRecord(const unsigned char* record, unsigned char fix);

  private:
    ResultCode Save(bool needsOwnName);
    bool IsLayoutOfOthers() const;
    void Use(OvEnumerations::STYLE_FIELDS field, bool used);

    std::unique_ptr<CAbstractEdListElement> m_template;
    std::string m_name;
    FormLayout m_layout;
    bool m_isStandard = false;
};

// Null for what is no kind of form. The caller deletes it.
CFormStyle* StyleNew(OvEnumerations::CustomFormType form, const CAbstractEdListElement& style,
                     FeatureType feature);

// Gives each kind of form that has no template yet its standard one.
void StyleCreateStandard(bool);

// Deletes the layout of a template that is being deleted.
bool StyleDeleteLayout(std::uint32_t layout);
