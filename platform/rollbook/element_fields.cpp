// The name and the inactive flag as forms reach them, and the rules that hold for every list.
#include <cstring>

#include "platform/rollbook/element.h"
#include "platform/toolbench/record_layout.h"

FOBinder<char*, char*, char*>* CAbstractEdListElement::ListNameBinder() {
    using Element = CAbstractEdListElement;
    return new FOBinder<char*, char*, char*>(
        {this, &Element::SetName}, {this, &Element::GetListName}, {this, &Element::ValidateName},
        {this, &Element::AdviseName}, {this, &Element::UnadviseName});
}

FOBinder<unsigned char, unsigned char, const unsigned char&>*
CAbstractEdListElement::IsHiddenBinder() {
    using Element = CAbstractEdListElement;
    return new FOBinder<unsigned char, unsigned char, const unsigned char&>(
        {this, &Element::SetIsHidden}, {this, &Element::GetIsHidden},
        {this, &Element::ValidateIsHidden}, {this, &Element::AdviseIsHidden},
        {this, &Element::UnadviseIsHidden});
}

ResultCode CAbstractEdListElement::ValidateName(const char* name) {
    if (!m_list->m_info) return Result::ok;
    for (const OVDataDict& field : *m_list->m_info) {
        if (!field.column || std::strcmp(field.column, "name") != 0) continue;
        return std::strlen(name) < static_cast<std::size_t>(field.size) ? Result::ok
                                                                        : ListResult::textTooLong;
    }
    return Result::ok;
}
