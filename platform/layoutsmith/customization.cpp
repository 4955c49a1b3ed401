#include "platform/layoutsmith/customization.h"

#include <cstring>

#include "platform/basekit/text.h"
#include "platform/formsmith/form.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/table.h"
#include "platform/frontdesk/main_window.h"
#include "platform/layoutsmith/customization_objects.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/list_search.h"

namespace {

using namespace TemplateForm;
constexpr short customizeForm = 12300, alignForm = 12320;
enum AlignObject : short { rightField = 12322, downField = 12323 };
constexpr int styleTexts = 12300, yesOrNo = 15120;

void Warn(int list, int entry) {
    OVWarnMsgO(Util::TString(GetOVWinInstance(), list, entry).c_str());
}

// The row object of the table of fields.
class FieldRow {
  public:
    using Text = FOBinder<const char*, const char*, const char*>;

    std::unique_ptr<Text> name{new Text({}, {this, &FieldRow::GetName}, {}, {}, {})};
    std::unique_ptr<Text> title{
        new Text({this, &FieldRow::SetTitle}, {this, &FieldRow::GetTitle}, {}, {}, {})};
    std::unique_ptr<Text> onScreen{BindFlag<&StyleField::onScreen>()};
    std::unique_ptr<Text> printed{BindFlag<&StyleField::printed>()};

    StyleField* m_field = nullptr;

  private:
    const char* GetName() { return Keep(m_field->GetUsualTitle()); }
    const char* GetTitle() { return m_field->title.c_str(); }
    ResultCode SetTitle(const char* text, CBFunctor0) {
        if (std::strlen(text) >= styleTitleSize) return ListResult::textTooLong;
        m_field->title = text;
        return Result::ok;
    }

    template <bool StyleField::*flag>
    Text* BindFlag() {
        return new Text({this, &FieldRow::SetFlag<flag>}, {this, &FieldRow::GetFlag<flag>}, {}, {},
                        {});
    }
    template <bool StyleField::*flag>
    const char* GetFlag() {
        return Keep(GetAnswer(m_field->*flag));
    }
    template <bool StyleField::*flag>
    ResultCode SetFlag(const char* text, CBFunctor0) {
        for (const bool shown : {false, true}) {
            if (Util::CompareStrings(text, GetAnswer(shown).c_str(), Util::LetterCase::ignore)) {
                continue;
            }
            m_field->*flag = shown;
            return Result::ok;
        }
        Warn(styleTexts, 1);
        return Result::fail;
    }
    static std::string GetAnswer(bool shown) {
        char text[32];
        GetIndPkidStringC(GetOVWinInstance(), yesOrNo, shown, text, sizeof text);
        return text;
    }
    const char* Keep(const std::string& text) { return (m_text = text).c_str(); }

    std::string m_text;
};

// What a person works on until it is saved.
struct Design {
    CFormStyle& style;
    char name[styleTitleSize] = {};
    char title[styleTitleSize] = {};
    unsigned char inactive = 0;
    unsigned char landscape = 0;
};

std::int64_t FieldsProc(TeskTableTag* table, PopMsgTag message, std::int64_t lData1,
                        std::int64_t lData2) {
    auto& fields =
        static_cast<Design*>(TableGetFormMgr(table)->refCon)->style.GetLayout().fields.m_fields;
    switch (message) {
        case tableInitialize:
            return TableSetOffsets(
                table, lData1,
                {&FieldRow::name, &FieldRow::title, &FieldRow::onScreen, &FieldRow::printed});
        case tableNewRowObject:
            return ListData(new FieldRow);
        case tableFreeRowObject:
            delete ListData::Pointer<FieldRow>(lData1);
            return 1;
        case tableGetRowCount:
            return std::ssize(fields);
        case tableBindRow:
            ListData::Pointer<FieldRow>(lData2)->m_field = &fields[lData1];
            return 0;
        default:
            return 0;
    }
}

// Whether the style could be saved. A person is told why not.
bool Save(CFormStyle& style, FormWinTag* form) {
    CAbstractEdListElement& element = style.GetSpecifiedStyle();
    const ResultCode result = style.Save();
    if (Result::Failed(result)) EdListHandleReturn(result, &element, form);
    return !Result::Failed(result);
}

bool Save(Design& design, FormWinTag* form) {
    CFormStyle& style = design.style;
    const std::string name = design.name + std::strspn(design.name, " ");
    const bool exists =
        EdListFindDuplicate(&style.GetSpecifiedStyle(), nullptr, 0, name.c_str(), nullptr);
    if (name.empty() || exists) {
        Warn(2000, exists ? 691 : 72);
        FormWinSelectObj(form, nameField, 0);
        return false;
    }
    CAbstractEdListElement& element = style.GetSpecifiedStyle();
    // A list that has something against it has said so.
    if (design.inactive && !element.GetIsHidden() &&
        element.GetList()->Send(ELMSG_REFUSE_CHANGE, 0, &element)) {
        return false;
    }
    style.SetTemplateName(name.c_str());
    style.GetLayout().title = design.title;
    style.GetLayout().landscape = design.landscape;
    style.SetReadDuringSetupFlag(false);
    const ResultCode hidden = element.SetIsHidden(design.inactive, CBFunctor0());
    return !Result::Failed(hidden) && Save(style, form);
}

std::int64_t CustomizeProc(FormWinTag* form, FormEventType event, FormObjTag*, short, std::int64_t,
                           std::int64_t) {
    auto& design = *static_cast<Design*>(form->refCon);
    CAbstractEdListElement& element = design.style.GetSpecifiedStyle();
    if (event == formCreated) element.InitializeEditForm(form, element.GetView());
    return event == formSave && !Save(design, form);
}

std::int64_t AlignProc(FormWinTag* form, FormEventType event, FormObjTag*, short, std::int64_t,
                       std::int64_t) {
    if (event != formSave) return 0;
    auto& style = *static_cast<CFormStyle*>(form->refCon);
    const FormLayout& layout = style.GetLayout();
    if (std::max(std::abs(layout.right), std::abs(layout.down)) > FormLayout::farthestShift) {
        Warn(styleTexts, 2);
        return 1;
    }
    return !Save(style, form);
}

}  // namespace

Customization::Customization(const char*, FormWinTag*, const CAbstractEdListElement& style,
                             OvEnumerations::CustomFormType form, FormWinTag* parent,
                             CFormStyle* layout)
    : m_style(layout), m_parent(parent) {
    if (m_style) return;
    m_style.reset(StyleNew(form, style, featurePlain));
    if (m_style) m_style->ReadLayout();
}

Util::Status Customization::DoCustomization() {
    if (!m_style || !m_style->m_LockStyle()) {
        return Util::Status(Result::fail, "The template can't be customised now.");
    }
    const FormLayout& layout = m_style->GetLayout();
    Design design{*m_style};
    m_style->GetTemplateName().copy(design.name, styleTitleSize - 1);
    layout.title.copy(design.title, styleTitleSize - 1);
    design.inactive = m_style->GetSpecifiedStyle().GetIsHidden();
    design.landscape = layout.landscape;
    short button = 0;
    FormWinCreate(GetOVWinInstance(), customizeForm, CustomizeProc, nullptr, 0, m_parent, 0, 0,
                  &design, true, &button,
                  {{nameField, &design.name},
                   {inactiveBox, &design.inactive},
                   {titleField, &design.title},
                   {landscapeBox, &design.landscape},
                   {fieldsTable, FieldsProc}});
    m_style->m_ReleaseStyleLock();
    return {};
}

void CFormStyle::Align(FormWinTag* parent) {
    ReadLayout();
    if (!m_LockStyle()) return;
    short button = 0;
    FormWinCreate(GetOVWinInstance(), alignForm, AlignProc, nullptr, 0, parent, 0, 0, this, true,
                  &button, {{rightField, &m_layout.right}, {downField, &m_layout.down}});
    m_ReleaseStyleLock();
}
