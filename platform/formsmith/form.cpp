#include "platform/formsmith/form.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <unordered_set>
#include <utility>

#include <toml++/toml.h>

#include "platform/basekit/codepage.h"
#include "platform/basekit/ops.h"
#include "platform/basekit/tstring.h"
#include "platform/formsmith/calendar.h"
#include "platform/formsmith/combo_box.h"
#include "platform/formsmith/form_definition.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/screen.h"
#include "platform/formsmith/sub_form.h"
#include "platform/formsmith/table.h"
#include "platform/formsmith/tabs.h"
#include "platform/frontdesk/main_window.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/date_texts.h"

namespace {

std::vector<FormWinTag*> openForms;

// What a person may do about changes when a form is closed.
constexpr int askAboutChanges = 1;
constexpr int saveChanges = 1;
constexpr int dropChanges = 2;

// Unless the form has defined one with a caption of its own.
void AddButton(FormWinTag& form, FormButton id, int line) {
    if (form.Find(id)) return;
    auto button = std::make_unique<FormObjTag>(form);
    button->id = id;
    button->kind = FormObjTag::button;
    button->caption = ButtonText(id);
    button->place = {340, 10 + 17 * line, 60, 14};
    form.objects.push_back(std::move(button));
}

// False when a person wants to keep one of them.
bool CloseChildren(FormWinTag* form, short saveAction) {
    for (;;) {
        const auto child = std::find_if(openForms.rbegin(), openForms.rend(),
                                        [&](FormWinTag* each) { return each->parent == form; });
        if (child == openForms.rend()) return true;
        if (!FormWinClose(*child, saveAction, 0)) return false;
    }
}

// Sub-forms on different tabs may each have an object with the id: a person means the one in front.
FormObjTag* FindInFront(const FormWinTag& form, short id) {
    FormObjTag* found = form.Find(id);
    if (!found || found->IsShown()) return found;
    form.ForEach([&](FormObjTag& other) {
        if (other.id == id && other.IsShown()) found = &other;
    });
    return found;
}

std::unordered_set<const FormMgrTag*>& Managers() {
    static std::unordered_set<const FormMgrTag*> managers;
    return managers;
}

bool IsValid(const FormMgrTag* hForm) {
    return Util::Ops::Verify(Managers().contains(hForm),
                             "VHN( hForm, MEMID_FORMMGR, Sizeof (FormMgrType) )");
}

// How much a field takes for which the text was too long.
OVMessage GetLimit(const FormObjTag& field, const std::string& text) {
    constexpr short mostCharacters = 22;
    constexpr int mostLines = 4165;
    // Only an address has several lines and no length.
    if (field.length == 0) return mostLines;
    return Text(fieldTexts, mostCharacters, std::to_string(field.length),
                std::to_string(text.size()))
        .c_str();
}

}  // namespace

FormMgrTag::FormMgrTag(FormWinTag& form, FormObjTag* place, void* record, void* reference)
    : window(form), holder(place), data(record), refCon(reference) {
    Managers().insert(this);
}
FormMgrTag::~FormMgrTag() { Managers().erase(this); }

FormObjTag* FormMgrTag::Find(short sought) const {
    for (const auto& object : objects) {
        if (object->id == sought) return object.get();
        FormObjTag* inside = object->content ? object->content->Find(sought) : nullptr;
        if (inside) return inside;
    }
    return nullptr;
}

void FormMgrTag::ForEach(const std::function<void(FormObjTag&)>& call) const {
    for (const auto& object : objects) {
        call(*object);
        if (object->content) object->content->ForEach(call);
    }
}

void FormMgrTag::MoveData(void* before, void* now) {
    if (data == before) data = now;
    for (const auto& object : objects) {
        if (object->content) object->content->MoveData(before, now);
    }
}

FormWinTag::FormWinTag(HINSTANCE ownerModule, short formId, FormProcedure procedure, void* record,
                       int recordNumber, FormWinTag* parentForm, void* reference, bool isModal,
                       short* result)
    : FormMgrTag(*this, nullptr, record, reference),
      module(ownerModule),
      id(formId),
      parent(parentForm),
      recNum(recordNumber),
      modal(isModal),
      m_procedure(procedure),
      m_result(result) {}

std::int64_t FormWinTag::Send(FormEventType event, FormObjTag* object, std::int64_t lData1,
                              std::int64_t lData2) {
    Hold hold(*this);
    return m_procedure(this, event, object, object ? object->id : 0, lData1, lData2);
}

ResultCode FormWinTag::Enter(short objectId, FormValue value) {
    Hold hold(*this);
    FormObjTag* object = FindInFront(*this, objectId);
    if (!object || !object->IsUsable()) return Result::invalidArgument;
    if (object->IsField() && !GoTo(*object)) return Result::fail;
    ComboBoxEndTyping(*object);
    return Put(*object, std::move(value));
}

ResultCode FormWinTag::Put(FormObjTag& object, FormValue value) {
    if (object.kind == FormObjTag::calendar) {
        DateType32 date;
        const std::string* text = std::get_if<std::string>(&value);
        if (!text || !ReadField(*text, 0, date) || !date.IsSet()) return Result::invalidArgument;
        FOCalSetNewDate(&object, date);
        object.dates->OnDateChosen(date);
        return Result::ok;
    }
    if (!object.m_field || !object.IsField() || !object.Resolve(value)) {
        return Result::invalidArgument;
    }
    if (object.kind == FormObjTag::checkBox && value != FormValue(0) && value != FormValue(1)) {
        return Result::invalidArgument;
    }
    return value == object.value ? Result::ok : Change(object, value);
}

ResultCode FormWinTag::Type(short objectId, char letter) {
    Hold hold(*this);
    FormObjTag* object = FindInFront(*this, objectId);
    const bool isCombo = FormObjGetComboBox(object) != nullptr;
    if (!object || !object->IsUsable() || (object->kind != FormObjTag::text && !isCombo)) {
        return Result::invalidArgument;
    }
    KeyEvenInfoTag key{static_cast<unsigned char>(letter)};
    if (object->manager.Send(formBeforeKey, object, 0, reinterpret_cast<std::int64_t>(&key)) != 0) {
        return Result::fail;
    }
    int start = 0, end = 0;
    FOEditGetSel(object, start, end);
    std::string text = object->GetText();
    text.replace(start, end - start, 1, letter);
    int caret = start + 1;
    if (isCombo) {
        if (!GoTo(*object)) return Result::fail;
        caret = ComboBoxType(*object, text, caret);
    }
    const ResultCode result = isCombo ? Result::ok : Enter(objectId, text);
    if (!Result::Failed(result)) FOEditSetSel(object, caret, caret);
    return result;
}

ResultCode FormWinTag::Change(FormObjTag& object, const FormValue& entered) {
    if (Send(formEditStarts, &object) != 0) return Result::fail;
    // Procedures may give the object other choices on the way.
    const std::shared_ptr<Choices> choices = object.choices;
    FormValue value = entered;
    if (choices) {
        const Choices::Outcome outcome = choices->Choose(object, value);
        if (outcome == Choices::Outcome::refused) return Result::fail;
        if (outcome == Choices::Outcome::handled) return Result::ok;
    }
    const ResultCode result = Store(object, value);
    if (choices) choices->Settle(!Result::Failed(result));
    if (!Result::Failed(result)) object.manager.Send(formDataChanged, &object);
    return result;
}

// Whoever refuses the value, or the procedure for them, tells the person why. How much text fits is
// what the form knows.
ResultCode FormWinTag::Store(FormObjTag& object, const FormValue& value) {
    FormMgrTag& manager = object.manager;
    if (!object.m_field->CanHold(value)) {
        TellWhatAFieldTakes(*object.m_field);
        return Result::fail;
    }
    ResultCode result = ListResult::textTooLong;
    bool accepted = true;
    const std::string* text = std::get_if<std::string>(&value);
    if (!text || object.length == 0 || text->size() <= object.length) {
        const auto accept = [&](const void* typed) {
            return accepted = manager.Send(formFieldEntered, &object, 1,
                                           reinterpret_cast<std::int64_t>(typed)) == 0;
        };
        result = object.m_field->Set(value, accept, object.Listener());
    }
    if (!accepted) return Result::fail;
    // The property may hold the value in a form of its own, and a group of radio buttons shares it.
    for (const auto& each : manager.objects) {
        if (each.get() == &object || each->kind == FormObjTag::radio) each->Refresh();
    }
    if (text && result == ListResult::textTooLong && (object.length != 0 || object.multiLine)) {
        FormWinDelayedWarnMsg(this, GetLimit(object, *text), object.id);
    }
    if (Result::Failed(result)) manager.Send(formFieldRefused, &object, result);
    return result;
}

bool FormWinTag::Click(short objectId) {
    Hold hold(*this);
    FormObjTag* object = FindInFront(*this, objectId);
    if (!object || !object->enabled) return m_open;
    switch (object->kind) {
        case FormObjTag::button:
            if (FormObjTag* from = objectId == buttonCancel ? Find(focus) : nullptr) {
                ComboBoxEndTyping(*from);
            }
            if (object->IsUsable() && GoTo(*object)) ClickButton(*object);
            break;
        case FormObjTag::checkBox:
        case FormObjTag::radio: {
            const bool isBox = object->kind == FormObjTag::checkBox;
            const std::int64_t value = isBox ? object->value == FormValue(0) : object->choice;
            if (!Result::Failed(Enter(objectId, value)) && m_open) {
                object->manager.Send(formClicked, object);
            }
            break;
        }
        case FormObjTag::tab:
            for (const auto& strip : object->manager.objects) {
                if (strip.get() == object->GetTabs()) {
                    FOTabSetActiveTab(strip.get(), objectId, 0);
                }
            }
            break;
        default:
            break;
    }
    return m_open;
}

void FormWinTag::ClickButton(FormObjTag& object) {
    // Answers are 16 bits wide.
    const auto answer = static_cast<std::int16_t>(object.manager.Send(formClicked, &object));
    if (!m_open || &object.manager.GetOwner() != this) return;
    const short button = object.id;
    const bool saves = answer == clickSaveAndClose ||
                       (answer == clickGoOn && (button == buttonOK || button == buttonNext));
    const bool closes = answer == clickSaveAndClose || answer == clickClose ||
                        (answer == clickGoOn && (button == buttonOK || button == buttonCancel));
    if (closes && !CloseChildren(this, saveAsk)) return;
    if (saves && (!ValidateTables() || Send(formValidate) != 0 || Send(formSave, &object) != 0)) {
        return;
    }
    if (closes) {
        Close(button);
    } else if (saves) {
        Send(formNext);
        FormMgrRefresh(this, 1);
    }
}

bool FormWinTag::ValidateTables() const {
    bool valid = true;
    ForEach([&](FormObjTag& object) {
        if (valid && object.rows) valid = object.rows->Validate();
    });
    return valid;
}

void FormWinTag::Close(short button) {
    if (!m_open) return;
    m_open = false;
    std::erase(openForms, this);
    if (m_result) *m_result = button;
    Release();
}

void FormWinTag::Release() {
    if (--m_holds == 0) Destroy();
}

void FormWinTag::Destroy() {
    m_holds = 1;
    if (m_attached) Send(formDetached);
    Unbind();
    Send(formDestroyed);
    if (parent) parent->Release();
    delete this;
}

FormWinTag* FormWinCreate(HINSTANCE module, short formId, FormProcedure procedure, void* data,
                          int recNum, FormWinTag* parent, int, int, void* refCon, bool modal,
                          short* result, const std::vector<FormBinding>& bindings) {
    if (result) *result = buttonCancel;
    auto* form = new FormWinTag(module, formId, procedure, data, recNum, parent, refCon,
                                modal || result, result);
    if (!form->Bind(module, formId, bindings)) {
        form->Unbind();
        delete form;
        return nullptr;
    }
    const toml::table& definition = *FindFormDefinition(module, formId);
    CodePage::FromUtf8(definition["title"].value_or(std::string_view()), form->title);
    form->help = definition["help"].value_or("");
    AddButton(*form, buttonOK, 0);
    AddButton(*form, buttonCancel, 1);
    if (!form->modal) AddButton(*form, buttonNext, 2);
    if (parent) ++parent->m_holds;
    openForms.push_back(form);

    FormWinTag::Hold hold(*form);
    if (form->Send(formCreated) != 0) {
        form->Close(buttonCancel);
    } else if (form->m_open) {
        OpenSubForms(*form);
        form->m_attached = true;
        form->Send(formAttached);
        if (form->m_open) form->Send(formReady);
    }
    if (result && form->m_open) FormWinRun(form);
    return form->m_open ? form : nullptr;
}

void FormWinRun(FormWinTag* form) {
    FormWinTag::Hold hold(*form);
    if (Screen* screen = GetScreen()) screen->Run(*form);
    if (form->m_open) FormWinClose(form, saveNothing, 0);
}

const std::vector<FormWinTag*>& FormWinGetOpen() { return openForms; }

void ChooseWindow(FormWinTag* form) {
    const auto found = std::find(openForms.begin(), openForms.end(), form);
    if (found == openForms.end() || openForms.back()->modal) return;
    std::rotate(found, found + 1, openForms.end());
}

bool FormWinClose(FormWinTag* form, short saveAction, short closeAction) {
    FormWinTag::Hold hold(*form);
    if (!CloseChildren(form, saveAction)) return false;
    if (saveAction != saveNothing && !form->EnterWhatIsTyped()) return !form->m_open;
    if (saveAction != saveNothing && form->m_open && form->Send(formIsDirty) != 0) {
        const int answer = OVActionMessageO(GetOVWinInstance(), askAboutChanges);
        if (answer == saveChanges) return !form->Click(buttonOK);
        if (answer != dropChanges) return false;
    }
    form->Close(buttonCancel);
    return true;
}

void DelayedFormWinClose(FormWinTag* form, short saveAction, short closeAction) {
    struct Closing final : AppMsg {
        Closing(std::weak_ptr<FormWinTag*> form, short save, short close)
            : handle(std::move(form)), saveAction(save), closeAction(close) {}
        void ProcessMsg() override {
            if (const auto form = handle.lock()) FormWinClose(*form, saveAction, closeAction);
        }
        const std::weak_ptr<FormWinTag*> handle;
        const short saveAction, closeAction;
    };
    new Closing(form->m_handle, saveAction, closeAction);
}

void* FormMgrGetRefCon(const FormMgrTag* hForm) { return IsValid(hForm) ? hForm->refCon : nullptr; }
FormWinTag* FormMgrGetWindow(const FormMgrTag* hForm) {
    return IsValid(hForm) ? &hForm->window : nullptr;
}

void FormWinSetTitle(FormWinTag* form, const char* title) { form->title = title; }

void FormWinEnableObj(FormMgrTag* form, short object) {
    if (FormObjTag* found = form->Find(object)) found->enabled = true;
}

void FormWinDisableObj(FormMgrTag* form, short object) {
    if (FormObjTag* found = form->Find(object)) found->enabled = false;
}

void FormWinShowObj(FormMgrTag* form, short object) {
    if (FormObjTag* found = form->Find(object)) found->shown = true;
}

void FormWinHideObj(FormMgrTag* form, short object) {
    if (FormObjTag* found = form->Find(object)) found->shown = false;
}

void FormWinRefreshObj(FormMgrTag* form, short object) {
    if (FormObjTag* found = form->Find(object)) found->Refresh();
}

void FormWinInvalidateObj(FormMgrTag* form, short object) {
    FormObjTag* found = form->Find(object);
    if (!found) return;
    std::string drawn;
    found->manager.Send(formDrawObject, found, reinterpret_cast<std::int64_t>(&drawn));
    found->value = drawn;
}

void FormWinSetObjTitle(FormMgrTag* form, short object, const char* title) {
    if (FormObjTag* found = form->Find(object)) found->caption = title;
}

void FormObjSprintfV(FormMgrTag* form, short object, const char* format, std::va_list arguments) {
    char* text = nullptr;
    if (vasprintf(&text, format, arguments) < 0) return;
    FormWinSetObjTitle(form, object, text);
    std::free(text);
}

void FormWinSetObjFormat(FormMgrTag* form, short object, int format, int) {
    if (FormObjTag* found = form->Find(object)) found->SetFormat(format);
}

void FormMgrSetObjPickListHandle(FormMgrTag* form, short object,
                                 std::shared_ptr<PickListTag> list) {
    FormObjTag* found = form->Find(object);
    if (found && found->GetPickList() && list) found->choices = std::move(list);
}

void FormObjDataChanged(FormObjTag* object) {
    FormWinRefreshObj(&object->manager, object->id);
    object->manager.Send(formDataChanged, object);
}

void FormMgrRefresh(FormMgrTag* form, int) {
    form->ForEach([](FormObjTag& object) { FormWinRefreshObj(&object.manager, object.id); });
}

void FormWinRepositionObjs(FormWinTag* form, short layout, bool, bool, int) {
    const toml::table* definition = FindFormDefinition(form->module, layout);
    std::vector<FormObjDefinition> defined;
    if (!definition || !ReadFormObjects(*form, form->module, layout, *definition, defined)) return;
    for (const FormObjDefinition& each : defined) {
        if (FormObjTag* object = form->Find(each.object->id)) object->place = each.object->place;
    }
}

void FMOffsetObjRect(FormMgrTag* manager, short object, int dx, int dy) {
    if (FormObjTag* found = manager->Find(object)) {
        found->place.left += dx;
        found->place.top += dy;
    }
}

void FOEditGetSel(const FormObjTag* object, int& start, int& end) {
    const std::size_t length = object->GetText().size();
    start = static_cast<int>(std::min(object->selectionStart, length));
    end = static_cast<int>(std::min(object->selectionEnd, length));
}

void FOEditSetSel(FormObjTag* object, int start, int end) {
    object->selectionStart = start;
    object->selectionEnd = end;
}

void FOCalSetNewDate(FormObjTag* calendar, DateType32 date) {
    calendar->date = date;
    calendar->value = WriteField(date, 0);
}

void FOCalInvalidate(FormObjTag* calendar) {
    if (calendar && calendar->dates) calendar->dates->m_needsDrawing = true;
}

DateType32 FOCalGetCurrentDate(const FormObjTag* calendar) { return calendar->date; }

void TellWhatAFieldTakes(FormField& field) {
    std::string example = Money2Str(BalCreate(BalType::positive, 1, 25));
    if (field.GetType() == FormField::Type::date) example = ExampleDate();
    OVWarnMsgO(Text(fieldTexts, field.GetHint(), example).c_str());
}
