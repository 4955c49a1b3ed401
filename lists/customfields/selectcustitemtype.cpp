#include "lists/customfields/selectcustitemtype.h"

#include <algorithm>

#include "frame/module.h"
#include "platform/formsmith/messages.h"

short SelectCustItemType::ShowDialog(FormWinTag* parent, CustomFieldsDataType& type, bool list) {
    using Type = CustomFieldsDataType;
    const auto get = list ? &Type::GetListRequireItemTypes : &Type::GetTxnRequireItemTypes;
    const auto set = list ? &Type::SetListRequireItemTypes : &Type::SetTxnRequireItemTypes;
    std::vector<FormBinding> bindings;
    for (int kind = 0; kind < Type::itemTypeCount; ++kind) {
        m_isRequired[kind] = (type.*get)(Type::CFItemType(kind));
        bindings.emplace_back(firstBox + kind, &m_isRequired[kind]);
    }
    const short button = RunModal(GetOVListsInstance(), form, parent, bindings);
    for (int kind = 0; button == buttonOK && kind < Type::itemTypeCount; ++kind) {
        (type.*set)(Type::CFItemType(kind), m_isRequired[kind]);
    }
    return button;
}

FormClickReturnType SelectCustItemType::OnObjClick(short object) const {
    if (object != buttonOK || std::ranges::count(m_isRequired, true) > 0) return clickGoOn;
    constexpr int noKindChosen = 1017;
    OVErrorMsgO(0, std::source_location::current(), noKindChosen, false);
    return clickStay;
}
