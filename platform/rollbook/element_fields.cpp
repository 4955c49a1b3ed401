// The name and the inactive flag as forms reach them, and the rules that hold for every list.
#include "platform/rollbook/element.h"
#include "platform/rollbook/hide_approval.h"

FOBinder<char*, char*, char*>* CAbstractEdListElement::ListNameBinder() {
    using Element = CAbstractEdListElement;
    auto* binder = new FOBinder<char*, char*, char*>(
        {this, &Element::SetName}, {this, &Element::GetListName}, {this, &Element::ValidateName},
        {this, &Element::AdviseName}, {this, &Element::UnadviseName});
    binder->m_longest = GetList()->m_description.nameLength;
    return binder;
}

FOBinder<unsigned char, unsigned char, const unsigned char&>*
CAbstractEdListElement::IsHiddenBinder() {
    using Element = CAbstractEdListElement;
    return new FOBinder<unsigned char, unsigned char, const unsigned char&>(
        {this, &Element::SetIsHidden}, {this, &Element::GetIsHidden},
        {this, &Element::ValidateIsHidden}, {this, &Element::AdviseIsHidden},
        {this, &Element::UnadviseIsHidden});
}

// The setter cuts a name that is too long. A person is told before, by the field of the form.
ResultCode CAbstractEdListElement::ValidateName(const char*) { return Result::ok; }

// The other modules have a say in every list.
ResultCode CAbstractEdListElement::ValidateIsHidden(unsigned char hidden) {
    const Util::Status approved = ApproveHideEdListElement{this, hidden != 0}.ApproveAll();
    if (Succeeded(approved)) return Result::ok;
    long refusal = Result::fail;
    approved.GetLongAttribute("HRESULT", refusal);
    return static_cast<ResultCode>(refusal);
}
