// The ship-to block of a name's form: a combo box with the names of the addresses, the lines of the
// chosen one, and what keeps two users of the same addresses apart.
#pragma once

#include <vector>

#include "platform/formsmith/combo_box.h"
#include "platform/hostframe/app_msg.h"

class CName;
class CStyleUI;
class FormWinTag;

namespace ShipToForm {
enum Object : short {
    firstLine = 1012,
    detailsButton = 1085,
    comboBox = 1092,
    deleteButton = 1093,
    defaultBox = 1095,
};
inline constexpr short lines[] = {1012, 1013, 1014, 1015, 1016};
}  // namespace ShipToForm

// The ids of its rows are the numbers of the addresses. Its owner adds what a person types.
class CNameShipToComboBox : public ComboBox {
  public:
    explicit CNameShipToComboBox(CName* name) : ComboBox(allowAddNew), m_name(name) {}
    explicit CNameShipToComboBox(CStyleUI* style) : ComboBox(allowAddNew), m_style(style) {}

    // The address with these five lines gives the selection its text.
    virtual void Init(const CName& name, const std::vector<Util::TString>* lines);
    bool OnAddNewItem(char* text) override;
    // A text that is found renames its address, so a beginning is never enough.
    long OnSearch(const Util::TString& text, SearchModeType) override {
        return ComboBox::OnSearch(text, searchExact);
    }

  private:
    CName* m_name = nullptr;
    CStyleUI* m_style = nullptr;
};

// Make these with `new`. The form, which may be null, shows the addresses as they are now.
class DelayedShipToDataChangedMsg : public AppMsg {
  public:
    DelayedShipToDataChangedMsg(CName* name, FormWinTag* form) : m_name(name), m_form(form) {}
    void ProcessMsg() override;

  private:
    CName* m_name;
    FormWinTag* m_form;
};

class DelayedShipToDataInUseMsg : public AppMsg {
  public:
    DelayedShipToDataInUseMsg(const char* name, const char* holder)
        : m_name(name), m_holder(holder) {}
    void ProcessMsg() override;

  private:
    Util::TString m_name, m_holder;
};
