#include "platform/formsmith/combo_box.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "platform/formsmith/field_button.h"
#include "platform/formsmith/form.h"
#include "platform/frontdesk/main_window.h"

namespace {

constexpr short addNewText = 7;

// Lets `change` rewrite a text in place, and answers as it does.
bool Rewrite(std::string& text, const auto& change) {
    text.resize(text.size() + ComboBox::spareRoom);
    const bool answer = change(text.data());
    text.resize(std::strlen(text.c_str()));
    return answer;
}

}  // namespace

// What a form holds of a combo box. Once that has ended, the field takes nothing any more.
class ComboBox::Link final : public Choices {
  public:
    explicit Link(ComboBox& owner) : combo(&owner) {}

    ComboBox* combo;
    // What a person is typing.
    std::optional<std::string> typing;

    PickListTag GetOffered(const FormValue&) const override {
        PickListTag offered;
        for (int row = 0; row < GetRowCount(); ++row) {
            const PickListTag::Entry* entry = combo->GetEntry(row);
            if (entry && entry->hidden) continue;
            offered.entries.push_back({combo->GetNthItemID(row), GetDisplayText(row)});
        }
        return offered;
    }

    std::string GetText(const FormValue& value) const override {
        return typing ? *typing : std::get<std::string>(value);
    }

    // A row is chosen by its id, or by what the open list shows for it in place of its own text.
    bool Resolve(FormValue& entered) const override {
        if (!combo) return false;
        if (const std::string* typed = std::get_if<std::string>(&entered)) {
            for (int row = 0; row < GetRowCount(); ++row) {
                if (GetDisplayText(row) != *typed) continue;
                if (IsAddNew(row) || GetOwnText(row) != *typed) entered = combo->GetNthItemID(row);
                break;
            }
            return true;
        }
        const std::int64_t id = std::get<std::int64_t>(entered);
        const int row = combo->IDToItem(static_cast<int>(id));
        return row >= 0 && combo->GetNthItemID(row) == id &&
               GetOwnText(row) != PickListTag::separator;
    }

    Outcome Choose(FormObjTag& field, FormValue& value) override {
        if (!combo) return Outcome::refused;
        m_idBefore = combo->GetCurrentSelectionId();
        bool isAccepted = false;
        if (const std::string* typed = std::get_if<std::string>(&value)) {
            isAccepted = Type(*typed);
        } else {
            const int row = combo->IDToItem(static_cast<int>(std::get<std::int64_t>(value)));
            if (combo->OnSelListElementChosen(row, &field)) return Outcome::handled;
            isAccepted = Pick(row);
        }
        if (!isAccepted || !combo) return Outcome::refused;
        std::string text = m_text;
        const bool restChanged =
            Rewrite(text, [&](char* buffer) { return combo->OnGetValidationString(buffer); });
        value = text;
        if (restChanged || value != field.value || combo->GetCurrentSelectionId() != m_idBefore) {
            return Outcome::chosen;
        }
        Settle(true);
        return Outcome::handled;
    }

    void Settle(bool isTaken) override {
        if (!combo) return;
        if (isTaken) {
            combo->SetCurrentSelectionText(m_text.c_str());
        } else {
            combo->m_state.id = m_idBefore;
        }
    }

    void Attach(FormObjTag& field) override {
        combo->m_object = &field;
        field.hasDropButton = combo->OnWantsButton() && combo->IsButtonEnabled();
        field.SetFormat(static_cast<int>(combo->OnGetFormatInfo()) |
                        (combo->OnIsQuantity() ? quantityFormat : 0));
    }

    void Detach(FormObjTag& field) override {
        if (!combo || combo->m_object != &field) return;
        ComboBoxEndTyping(field);
        combo->m_object = nullptr;
    }

    // Answers the text as the combo box wants it after a letter.
    std::string AfterLetter(const std::string& text, int caret) {
        const std::string replacement = combo->OnHandleText(text.c_str(), caret).c_str();
        if (combo->OnNeedsRefresh()) combo->ReInit();
        return replacement.empty() ? text : replacement;
    }

  private:
    int GetRowCount() const { return combo && combo->IsPopupEnabled() ? combo->GetItemCount() : 0; }
    bool IsAddNew(int row) const { return row == 0 && combo->AllowsAddNew(); }
    std::string GetOwnText(int row) const {
        Util::TString text;
        combo->OnGetNthItemText(row, text);
        return text.c_str();
    }
    std::string GetDisplayText(int row) const {
        Util::TString text;
        combo->OnGetNthItemDisplayText(row, text);
        return text.c_str();
    }

    bool Type(const std::string& typed) {
        m_text.clear();
        for (const char letter : typed) {
            m_text = AfterLetter(m_text + letter, static_cast<int>(m_text.size()) + 1);
        }
        const long id = combo->OnSearch(m_text.c_str(), searchExact);
        // A search may hide rows, which is of use only while a person types.
        combo->ReInit();
        return id != noSelection || m_text.empty() ? combo->OnSetCurrentSelectionId(id) : Add();
    }

    bool Pick(int row) {
        m_text.clear();
        if (IsAddNew(row)) return Add();
        Util::TString text;
        combo->OnOrvaFillNthItemText(row, text);
        m_text = text.c_str();
        return combo->OnSetCurrentSelectionId(combo->GetNthItemID(row));
    }

    bool Add() {
        return Rewrite(m_text, [&](char* buffer) { return combo->OnAddNewItem(buffer); });
    }

    // Of the change that is under way.
    std::string m_text;
    long m_idBefore = noSelection;
};

ComboBox::ComboBox(EAllowAddNewFunctionality allowsAddNew) { SetAllowAddNew(allowsAddNew); }
ComboBox::ComboBox(const ComboBox& other) : m_state(other.m_state) {}

ComboBox& ComboBox::operator=(const ComboBox& other) {
    m_state = other.m_state;
    return *this;
}

ComboBox::~ComboBox() {
    if (m_link) m_link->combo = nullptr;
}

std::shared_ptr<Choices> ComboBox::GetChoices() {
    if (!m_link) m_link = std::make_shared<Link>(*this);
    return m_link;
}

const PickListTag::Entry* ComboBox::GetEntry(int row) const {
    const int place = row - GetFirstRow();
    const auto& entries = m_state.rows.entries;
    return place >= 0 && place < std::ssize(entries) ? &entries[place] : nullptr;
}

long ComboBox::GetNthItemID(int row) const {
    if (const PickListTag::Entry* entry = GetEntry(row)) return entry->id;
    return row == 0 && AllowsAddNew() ? addNewId : noSelection;
}

int ComboBox::IDToItem(int id) {
    if (const PickListTag::Entry* entry = m_state.rows.Find(id)) {
        return GetFirstRow() + static_cast<int>(entry - m_state.rows.entries.data());
    }
    return id == addNewId && AllowsAddNew() ? 0 : -1;
}

int ComboBox::GetItemCount() {
    return GetFirstRow() + static_cast<int>(m_state.rows.entries.size());
}

long ComboBox::OnSearch(const Util::TString& text, SearchModeType mode) {
    return PickListSearch(GetPickList(), text.c_str(), mode);
}

bool ComboBox::OnAddNewItem(char*) {
    return AllowDirtyText() && OnSetCurrentSelectionId(noSelection);
}

bool ComboBox::OnSetCurrentSelectionId(long id) {
    m_state.id = id;
    return true;
}

void ComboBox::OnGetNthItemText(int row, Util::TString& text) {
    if (row >= 0 && row < GetFirstRow()) {
        text = row == 0 ? Util::TString(GetOVWinInstance(), fieldTexts, addNewText)
                        : Util::TString(PickListTag::separator);
        return;
    }
    const PickListTag::Entry* entry = GetEntry(row);
    text = entry ? entry->text.c_str() : "";
}

void ComboBox::OnOrvaFillNthItemText(int row, Util::TString& text) { OnGetNthItemText(row, text); }

void ComboBox::OnGetNthItemDisplayText(int row, Util::TString& text) {
    OnGetNthItemText(row, text);
}

void ComboBox::ReInit() { PickListResetIsItemHidden(GetPickList()); }

bool ComboBox::IsComboBoxFiltered() {
    return std::ranges::any_of(m_state.rows.entries, &PickListTag::Entry::hidden);
}

long ComboBox::OnFilter(const Util::TString& text, SearchModeType mode) {
    return PickListComboSearchSubString(text.c_str(), GetPickList(), mode);
}

void ComboBox::SetVisitor(const Util::TString& key, ComboBoxVisitor* visitor) {
    m_state.visitors[key.c_str()] = visitor;
}

ComboBoxVisitor* ComboBox::GetVisitor(const Util::TString& key) {
    const auto found = m_state.visitors.find(key.c_str());
    return found == m_state.visitors.end() ? nullptr : found->second;
}

void ComboBox::AddItem(long id, const Util::TString& text) {
    PickListAddItem(GetPickList(), id, text.c_str());
}

void ComboBox::DeleteItem(long id) { PickListDeleteItemID(GetPickList(), id); }

Util::TString ComboBox::GetItemText(long id) const {
    return PickListGetText(&m_state.rows, id).c_str();
}

void ComboBox::SetItemText(long id, const Util::TString& text) {
    PickListSetItemText(GetPickList(), id, text.c_str());
}

void ComboBox::SortAlphabetically(Util::LetterCase letterCase) {
    PickListSort(GetPickList(), letterCase);
}

void ComboBox::Clear() { PickListClear(GetPickList()); }

void ComboBox::SetCurrentSelectionText(const Util::TString& text) {
    if (text == m_state.text) return;
    // `text` may be the previous one itself.
    m_state.previousText = std::exchange(m_state.text, Util::TString(text));
}

ComboBox* FormObjGetComboBox(const FormObjTag* object) {
    const auto* link = object ? dynamic_cast<ComboBox::Link*>(object->choices.get()) : nullptr;
    return link ? link->combo : nullptr;
}

int ComboBoxType(FormObjTag& field, const std::string& text, int caret) {
    ComboBox* combo = FormObjGetComboBox(&field);
    if (!combo) return caret;
    const std::string& typing =
        combo->m_link->typing.emplace(combo->m_link->AfterLetter(text, caret));
    if (combo->OnWantsKeyDrop()) combo->OnFilter(typing.c_str(), searchPrefix);
    return std::max<int>(0, caret + std::ssize(typing) - std::ssize(text));
}

std::optional<std::string> ComboBoxEndTyping(FormObjTag& field) {
    ComboBox* combo = FormObjGetComboBox(&field);
    if (!combo || !combo->m_link->typing) return {};
    combo->ReInit();
    return std::exchange(combo->m_link->typing, {});
}

void UserFieldSelListCreateButton(FormObjTag* object, int) { object->hasDropButton = true; }
void DestroyFieldButton(FormObjTag* object, int) {
    object->hasDropButton = false;
    ForgetFieldButton(object);
}
