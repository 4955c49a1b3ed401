// Which object of a form has the keyboard, and how a person takes it to another one.
#include <algorithm>

#include "platform/formsmith/combo_box.h"
#include "platform/formsmith/form.h"
#include "platform/formsmith/table.h"

std::vector<FormObjTag*> FormWinTag::GetTabOrder() const {
    std::vector<FormObjTag*> order;
    ForEach([&](FormObjTag& object) {
        const bool takesKeys = object.IsField() || object.kind == FormObjTag::button;
        if (takesKeys && object.tabIndex >= 0 && object.IsUsable()) order.push_back(&object);
    });
    std::ranges::stable_sort(order, {}, &FormObjTag::tabIndex);
    return order;
}

bool FormWinTag::Press(KeyEvenInfoTag::Code code) {
    Hold hold(*this);
    KeyEvenInfoTag key{code};
    FormObjTag* from = Find(focus);
    if (from && from->rows && from->rows->Press(code)) return m_open;
    FormMgrTag& manager = from ? from->manager : *this;
    if (manager.Send(formBeforeKey, from, 0, reinterpret_cast<std::int64_t>(&key)) != 0) {
        return m_open;
    }
    if (code == KeyEvenInfoTag::escape) return m_open && Click(buttonCancel);
    if (!m_open || (!key.GoesOn() && !key.GoesBack()) || !EnterWhatIsTyped()) return m_open;

    // Answers are 16 bits wide.
    const auto answer = static_cast<short>(from ? manager.Send(formFieldLeft, from, code) : 0);
    FormObjTag* to = answer < 0 ? Find(static_cast<short>(~answer)) : nullptr;
    if (!to || !to->IsUsable()) {
        std::vector<FormObjTag*> order = GetTabOrder();
        if (key.GoesBack()) std::ranges::reverse(order);
        if (order.empty()) return m_open;
        const auto place = std::ranges::find(order, from);
        to = order.end() - place > 1 ? place[1] : order.front();
    }
    focus = to->id;
    if (m_open) to->manager.Send(formFieldFocused, to);
    return m_open;
}

bool FormWinTag::EnterWhatIsTyped() {
    FormObjTag* field = Find(focus);
    const std::optional<std::string> typed = field ? ComboBoxEndTyping(*field) : std::nullopt;
    return !typed || (!Result::Failed(Put(*field, *typed)) && m_open);
}

bool FormWinTag::GoTo(FormObjTag& object) {
    if (focus == object.id) return true;
    if (!EnterWhatIsTyped()) return false;
    if (FormObjTag* from = Find(focus)) from->manager.Send(formFieldLeft, from);
    focus = object.id;
    if (m_open) object.manager.Send(formFieldFocused, &object);
    return m_open;
}

void FormWinSelectObj(FormWinTag* form, short object, short) {
    if (!form->Find(object) || form->focus == object) return;
    if (FormObjTag* from = form->Find(form->focus)) ComboBoxEndTyping(*from);
    form->focus = object;
}
