// The dialog that asks for which kinds of items a custom field is required.
#pragma once

#include "lists/customfields/customfieldsdatatype.h"
#include "platform/formsmith/dialog.h"

class SelectCustItemType : public Dialog {
  public:
    static constexpr short form = 701;
    // The box of a kind is this plus its CFItemType.
    static constexpr short firstBox = 100;

    // For the item list, or else for transactions. Answers the button that closed it; the data type
    // changes only after OK.
    short ShowDialog(FormWinTag* parent, CustomFieldsDataType& type, bool list);
    // OK needs at least one kind.
    FormClickReturnType OnObjClick(short object) const;

  private:
    FormClickReturnType OnClicked(short object) override { return OnObjClick(object); }

    bool m_isRequired[CustomFieldsDataType::itemTypeCount] = {};
};
