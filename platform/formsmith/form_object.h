// An object of a form: a label, a button, or a field that is bound to a property. Whoever shows the
// form reads the object; what a person does goes through the form.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/basekit/datetype32.h"
#include "platform/formsmith/form_binding.h"
#include "platform/formsmith/list_choices.h"
#include "platform/formsmith/look.h"
#include "platform/formsmith/pick_list.h"

class FormMgrTag;

struct FormRect {
    int left, top, width, height;
};

class FormObjTag {
  public:
    enum Kind {
        label,
        button,
        text,
        shownText,  // a property that a person can read but not change
        checkBox,
        radio,
        popUp,
        element,
        comboBox,
        calendar,
        table,
        subForm,
        tabs,  // its value is the number of the tab in front
        tab,
        picture,  // its value are the lines that the form's procedure drew
    };

    explicit FormObjTag(FormMgrTag& owner);
    ~FormObjTag();

    // The form, sub-form or page of a tab that the object is in.
    FormMgrTag& manager;
    short id = 0;
    Kind kind = label;
    std::string caption;  // an & stands before the letter that selects the object
    std::string help;
    std::size_t length = 0;  // the most characters that fit; 0 is no limit
    bool multiLine = false;
    bool isRightAligned = false;  // as figures are in a column
    FormRect place{};
    bool enabled = true;
    bool shown = true;
    FormLook look;
    bool hasHint = false;
    int tabIndex = 0;  // see FormWinTag::GetTabOrder
    FormValue value;
    std::int64_t choice = 0;  // the value for which a radio button stands
    // What is selected in a text, see FOEditGetSel. Places behind its end stand for the end.
    std::size_t selectionStart = std::string::npos, selectionEnd = std::string::npos;

    // What a drop-down or a combo box offers.
    std::shared_ptr<Choices> choices;
    bool hasDropButton = true;
    // What the application wants of the drop-down, as bits for a screen that knows them.
    std::uint32_t style = 0, options = 0;

    // What is inside a sub-form, or on a tab.
    std::unique_ptr<FormMgrTag> content;
    std::unique_ptr<TeskTableTag> rows;  // of a table
    ICalendar* dates = nullptr;          // of a calendar
    DateType32 date;

    bool IsField() const { return kind >= text && kind <= table && kind != shownText; }
    // Its value lies in the form's data or in a variable, without a binder.
    bool IsInMemory() const { return m_isInMemory; }
    // False too when the object lies in something that is hidden, or on a tab that isn't in front.
    bool IsShown() const;
    bool IsUsable() const;
    // The object before it, and the strip to which a tab belongs; null without one.
    const FormObjTag* GetBefore() const;
    const FormObjTag* GetTabs() const;
    // Its own, or that of the label or check box before it.
    const std::string& GetCaption() const;
    // The value as a person reads it.
    std::string GetText() const;
    // What an empty field shows in grey.
    std::string GetHint();
    // Its own, or what the form around it has for such objects.
    std::optional<FormColor> GetBackground() const;
    // How wide the open drop-down is.
    int GetDropListWidth();
    // What a drop-down offers now.
    PickListTag GetChoices() const;
    // Null unless the object is a drop-down over a pick list.
    PickListTag* GetPickList() const { return dynamic_cast<PickListTag*>(choices.get()); }
    // How a number or a date is written: the format bits of amounts' and dates' texts.
    int GetFormat() const { return m_field ? m_field->m_format : 0; }
    void SetFormat(int format);

  private:
    friend class FormMgrTag;
    friend class FormWinTag;
    friend void FormWinRefreshObj(FormMgrTag*, short);
    friend void OpenSubForms(FormMgrTag&);
    friend bool FOTabSetActiveTab(FormObjTag*, short, int);

    // Takes the property's value.
    void Refresh();
    // Turns what was typed into the value that the property wants; false when it can't be one.
    bool Resolve(FormValue& entered) const;
    CBFunctor0 Listener() { return {this, &FormObjTag::Refresh}; }

    std::shared_ptr<FormField> m_field;
    bool m_isInMemory = false;
    // Whoever binds what is inside a sub-form, or gives each tab its procedure.
    SubFormProcedure m_subForm = nullptr;
    TabProcedure m_pages = nullptr;
    TabSetProcedure m_tabSet = nullptr;
    void* m_data = nullptr;
    void* m_refCon = nullptr;
};
