#include "platform/formsmith/form_object.h"

#include "platform/formsmith/field_button.h"
#include "platform/formsmith/form.h"
#include "platform/formsmith/table.h"

FormObjTag::FormObjTag(FormMgrTag& owner) : manager(owner) {}
FormObjTag::~FormObjTag() { ForgetFieldButton(this); }

const FormObjTag* FormObjTag::GetBefore() const {
    const FormObjTag* before = nullptr;
    for (const auto& each : manager.objects) {
        if (each.get() == this) break;
        before = each.get();
    }
    return before;
}

const FormObjTag* FormObjTag::GetTabs() const {
    const FormObjTag* strip = kind == tab ? GetBefore() : nullptr;
    while (strip && strip->kind == tab) strip = strip->GetBefore();
    return strip && strip->kind == tabs ? strip : nullptr;
}

bool FormObjTag::IsShown() const {
    if (!shown) return false;
    const FormObjTag* holder = manager.holder;
    if (!holder) return true;
    const FormObjTag* strip = holder->GetTabs();
    return (!strip || strip->value == FormValue(holder->id)) && holder->IsShown();
}

bool FormObjTag::IsUsable() const {
    return enabled && IsShown() && (!manager.holder || manager.holder->IsUsable());
}

const std::string& FormObjTag::GetCaption() const {
    const FormObjTag* before = caption.empty() && kind >= text ? GetBefore() : nullptr;
    // Of several fields that take turns behind one label, the others are hidden.
    const FormObjTag* visible = shown ? before : nullptr;
    while (visible && !visible->shown) visible = visible->GetBefore();
    if (visible && visible->kind == label) before = visible;
    return before && (before->kind == label || before->kind == checkBox) ? before->caption
                                                                         : caption;
}

std::string FormObjTag::GetText() const {
    if (choices) return choices->GetText(value);
    const std::string* characters = std::get_if<std::string>(&value);
    return characters ? *characters : std::to_string(std::get<std::int64_t>(value));
}

std::string FormObjTag::GetHint() {
    if (!hasHint || !GetText().empty()) return {};
    char hint[hintSize] = "";
    manager.Send(formGetHint, this, reinterpret_cast<std::int64_t>(hint));
    return hint;
}

std::optional<FormColor> FormObjTag::GetBackground() const {
    const bool isBox = IsField() && kind != checkBox && kind != radio;
    std::optional<FormColor> color = look.background;
    for (const FormObjTag* inner = this; inner && !color; inner = inner->manager.holder) {
        color = isBox ? inner->manager.fieldColor : inner->manager.background;
    }
    return color;
}

int FormObjTag::GetDropListWidth() {
    const auto width = static_cast<short>(manager.Send(formDropListWidth, this));
    return width > 0 ? width : place.width;
}

PickListTag FormObjTag::GetChoices() const {
    return choices ? choices->GetOffered(value) : PickListTag();
}

void FormObjTag::SetFormat(int format) {
    if (m_field) m_field->m_format = format;
    Refresh();
}

bool FormObjTag::Resolve(FormValue& entered) const {
    if (choices) return choices->Resolve(entered);
    const std::string* typed = std::get_if<std::string>(&entered);
    if (typed && kind == text) entered = m_field->Read(*typed);
    return kind == text || entered.index() == value.index();
}

void FormObjTag::Refresh() {
    if (m_field) value = m_field->Get();
}
