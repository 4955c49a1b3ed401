#include "platform/formsmith/form.h"

#include <algorithm>
#include <utility>

#include <toml++/toml.h>

#include "platform/basekit/codepage.h"
#include "platform/basekit/ops.h"
#include "platform/basekit/tstring.h"
#include "platform/formsmith/form_definition.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/screen.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"

namespace {

std::vector<FormWinTag*> openForms;

// What a person may do about changes when a form is closed.
constexpr int askAboutChanges = 1;
constexpr int saveChanges = 1;
constexpr int dropChanges = 2;

constexpr int formTexts = 3110;

constexpr std::size_t longestFullName = 4096;

void AddButton(FormWinTag& form, FormButton id, int line) {
    auto button = std::make_unique<FormObjTag>();
    button->id = id;
    button->kind = FormObjTag::button;
    button->caption = ButtonText(id);
    button->place = {340, 10 + 17 * line, 60, 14};
    form.objects.push_back(std::move(button));
}

// With the names of all parents, as people tell elements of the same name apart.
std::string FullName(const CAbstractEdListElement& element) {
    char name[longestFullName] = "";
    return element.IsValid() ? element.GetQualifiedName(name) : "";
}

// Lets a person add what they typed to the drop-down's list, "Parent:Name" below that parent.
// Answers the record number, 0 when it wasn't added.
int AddElement(FormWinTag& form, const FormObjTag& object, const std::string& text) {
    const auto added = EdListInstantiateClass(object.list, 0, featurePlain);
    const auto parent = EdListInstantiateClass(object.list, 0, featurePlain);
    const std::size_t colon = text.rfind(':');
    const bool isBelow =
        added->GetMaxSubLevel() > 0 && colon != std::string::npos &&
        parent->StringToItem(text.substr(0, colon).c_str(), searchExact, object.view);
    const std::string name = isBelow ? text.substr(colon + 1) : text;
    EdListAddNewMiscData context(parent.get());
    if (EdListMaybeAddNewItem(added.get(), object.list, object.view, 0, &form, name.c_str(),
                              isBelow ? parent.get() : nullptr, isBelow ? &context : nullptr)) {
        return added->GetRecNum();
    }
    char title[256] = "";
    object.list->Send(ELMSG_GET_LIST_TITLE, object.view, title);
    Util::TString message;
    message.FormatPositional(Util::TString(GetOVWinInstance(), formTexts, 1), text.c_str(), title);
    OVWarnMsgO(message.c_str());
    return 0;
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

}  // namespace

std::string FormObjTag::GetText() const {
    if (const std::string* characters = std::get_if<std::string>(&value)) return *characters;
    const std::int64_t number = std::get<std::int64_t>(value);
    if (list) return FullName(*EdListInstantiateClass(list, number, featurePlain));
    const PickListTag::Entry* chosen = choices ? choices->Find(number) : nullptr;
    return chosen ? chosen->text : std::string();
}

PickListTag FormObjTag::GetChoices() const {
    if (!list) return choices ? *choices : PickListTag();
    PickListTag offered;
    const auto each = EdListInstantiateClass(list, 0, featurePlain);
    EdListViewIter elements(list, view, withHidden, each.get());
    for (bool more = elements.First(); more; more = elements.Next()) {
        if (each->GetIsHidden() && value != FormValue(each->GetRecNum())) continue;
        offered.entries.push_back({each->GetRecNum(), FullName(*each)});
    }
    return offered;
}

bool FormObjTag::Resolve(FormValue& entered) const {
    if (choices) {
        const PickListTag::Entry* chosen =
            std::visit([&](const auto& sought) { return choices->Find(sought); }, entered);
        if (!chosen) return false;
        entered = chosen->id;
    }
    if (!list) return entered.index() == value.index();
    const auto named = EdListInstantiateClass(list, 0, featurePlain);
    if (const std::int64_t* number = std::get_if<std::int64_t>(&entered)) {
        if (*number < 0 || *number > list->GetFileCount()) return false;
        named->SetRecNum(static_cast<int>(*number));
        return *number == 0 || (!named->GetDeleted() && named->CompareView(view));
    }
    const std::string& name = std::get<std::string>(entered);
    if (name.empty()) {
        entered = 0;
    } else if (named->StringToItem(name.c_str(), searchExact, view) && named->CompareView(view)) {
        entered = named->GetRecNum();
    }
    return true;
}

void FormObjTag::Refresh() {
    if (m_field) value = m_field->Get();
}

// Keeps the form alive while one of its events is handled.
class FormWinTag::Hold {
  public:
    explicit Hold(FormWinTag& form) : m_form(form) { ++form.m_holds; }
    ~Hold() { m_form.Release(); }
    Hold(const Hold&) = delete;
    Hold& operator=(const Hold&) = delete;

  private:
    FormWinTag& m_form;
};

FormWinTag::FormWinTag(HINSTANCE ownerModule, short formId, FormProcedure procedure, void* record,
                       int recordNumber, FormWinTag* parentForm, void* reference, bool isModal,
                       short* result)
    : module(ownerModule),
      id(formId),
      parent(parentForm),
      data(record),
      recNum(recordNumber),
      refCon(reference),
      modal(isModal),
      m_procedure(procedure),
      m_result(result) {}

FormObjTag* FormWinTag::Find(short object) const {
    auto found =
        std::find_if(objects.begin(), objects.end(),
                     [&](const std::unique_ptr<FormObjTag>& each) { return each->id == object; });
    return found == objects.end() ? nullptr : found->get();
}

bool FormWinTag::Bind(const std::vector<FormBinding>& bindings) {
    for (const FormBinding& binding : bindings) {
        const bool known = std::any_of(m_binders.begin(), m_binders.end(), [&](const auto& binder) {
            return binder.get() == binding.binder;
        });
        if (!known) m_binders.emplace_back(binding.binder);
    }
    const toml::table* definition = FindFormDefinition(module, id);
    std::vector<FormObjDefinition> defined;
    if (!definition || !ReadFormObjects(module, id, *definition, defined)) return false;
    CodePage::FromUtf8((*definition)["title"].value_or(std::string_view()), title);
    help = (*definition)["help"].value_or("");

    auto binding = bindings.begin();
    for (FormObjDefinition& each : defined) {
        FormObjTag& object = *objects.emplace_back(std::move(each.object));
        if (each.tag == 0) continue;
        const bool fits = binding != bindings.end() && binding->tag == each.tag && binding->field;
        if (fits) {
            object.value = binding->field->Get();
            object.list = binding->field->GetList();
        }
        if (!fits ||
            std::holds_alternative<std::string>(object.value) !=
                (object.kind == FormObjTag::text) ||
            (object.list != nullptr) != (object.kind == FormObjTag::element)) {
            Util::Ops::MessageFunctor(5, 0,
                                      "Form " + std::to_string(id) + ": object " +
                                          std::to_string(object.id) + " with data tag " +
                                          std::to_string(each.tag) + " has no binding that fits.");
            return false;
        }
        object.m_field = binding++->field;
        object.m_field->Advise(object.Listener());
        if (focus == 0) focus = object.id;
    }
    if (binding != bindings.end()) {
        Util::Ops::MessageFunctor(
            5, 0, "Form " + std::to_string(id) + " has fewer bound objects than bindings.");
        return false;
    }
    return true;
}

void FormWinTag::Unbind() {
    for (const std::unique_ptr<FormObjTag>& object : objects) {
        if (!object->m_field) continue;
        object->m_field->Unadvise(object->Listener());
        object->m_field.reset();
    }
    m_binders.clear();
}

std::int64_t FormWinTag::Send(FormEventType event, FormObjTag* object, std::int64_t lData1,
                              std::int64_t lData2) {
    Hold hold(*this);
    return m_procedure(this, event, object, object ? object->id : 0, lData1, lData2);
}

ResultCode FormWinTag::Enter(short objectId, FormValue value) {
    Hold hold(*this);
    FormObjTag* object = Find(objectId);
    if (!object || !object->m_field || !object->enabled || !object->shown) {
        return Result::invalidArgument;
    }
    if (!object->Resolve(value)) return Result::invalidArgument;
    if (object->kind == FormObjTag::checkBox && value != FormValue(0) && value != FormValue(1)) {
        return Result::invalidArgument;
    }
    if (value == object->value) return Result::ok;
    if (Send(formEditStarts, object) != 0) return Result::fail;

    if (object->list && std::holds_alternative<std::string>(value)) {
        value = AddElement(*this, *object, std::get<std::string>(value));
        if (value == FormValue(0)) return Result::fail;
    }
    ResultCode result = ListResult::textTooLong;
    bool accepted = true;
    const std::string* text = std::get_if<std::string>(&value);
    if (!text || object->length == 0 || text->size() <= object->length) {
        const auto accept = [&](const void* entered) {
            return accepted = Send(formFieldEntered, object, 1,
                                   reinterpret_cast<std::int64_t>(entered)) == 0;
        };
        result = object->m_field->Set(value, accept, object->Listener());
    }
    if (!accepted) return Result::fail;
    // The property may hold the value in a form of its own.
    object->Refresh();
    if (Result::Failed(result)) {
        Send(formFieldRefused, object, result);
    } else {
        Send(formDataChanged, object);
    }
    return result;
}

bool FormWinTag::Click(short objectId) {
    Hold hold(*this);
    FormObjTag* object = Find(objectId);
    if (!object || !object->enabled || !object->shown) return m_open;
    if (object->kind == FormObjTag::checkBox) {
        Enter(objectId, std::int64_t{std::get<std::int64_t>(object->value) == 0});
        return m_open;
    }
    if (object->kind != FormObjTag::button) return m_open;

    // Answers are 16 bits wide.
    const auto answer = static_cast<std::int16_t>(Send(formClicked, object));
    if (!m_open) return false;
    const bool saves = answer == clickSaveAndClose ||
                       (answer == clickGoOn && (objectId == buttonOK || objectId == buttonNext));
    const bool closes = answer == clickSaveAndClose || answer == clickClose ||
                        (answer == clickGoOn && (objectId == buttonOK || objectId == buttonCancel));
    if (closes && !CloseChildren(this, saveAsk)) return m_open;
    if (saves && (Send(formValidate) != 0 || Send(formSave, object) != 0)) return m_open;
    if (closes) {
        Close(objectId);
    } else if (saves) {
        Send(formNext);
        for (const std::unique_ptr<FormObjTag>& each : objects) each->Refresh();
    }
    return m_open;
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
    if (!form->Bind(bindings)) {
        form->Unbind();
        delete form;
        return nullptr;
    }
    AddButton(*form, buttonOK, 0);
    AddButton(*form, buttonCancel, 1);
    if (!form->modal) AddButton(*form, buttonNext, 2);
    if (parent) ++parent->m_holds;
    openForms.push_back(form);

    FormWinTag::Hold hold(*form);
    if (form->Send(formCreated) != 0) {
        form->Close(buttonCancel);
    } else if (form->m_open) {
        form->m_attached = true;
        form->Send(formAttached);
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
    if (saveAction != saveNothing && form->m_open && form->Send(formIsDirty) != 0) {
        const int answer = OVActionMessageO(GetOVWinInstance(), askAboutChanges);
        if (answer == saveChanges) return !form->Click(buttonOK);
        if (answer != dropChanges) return false;
    }
    form->Close(buttonCancel);
    return true;
}

void FormWinSetTitle(FormWinTag* form, const char* title) { form->title = title; }

void FormWinEnableObj(FormWinTag* form, short object) {
    if (FormObjTag* found = form->Find(object)) found->enabled = true;
}

void FormWinDisableObj(FormWinTag* form, short object) {
    if (FormObjTag* found = form->Find(object)) found->enabled = false;
}

void FormWinShowObj(FormWinTag* form, short object) {
    if (FormObjTag* found = form->Find(object)) found->shown = true;
}

void FormWinHideObj(FormWinTag* form, short object) {
    if (FormObjTag* found = form->Find(object)) found->shown = false;
}

void FormWinRefreshObj(FormWinTag* form, short object) {
    if (FormObjTag* found = form->Find(object)) found->Refresh();
}

void FormWinSelectObj(FormWinTag* form, short object, short) {
    if (form->Find(object)) form->focus = object;
}

void FormWinRepositionObjs(FormWinTag* form, short layout, bool, bool, int) {
    const toml::table* definition = FindFormDefinition(form->module, layout);
    std::vector<FormObjDefinition> defined;
    if (!definition || !ReadFormObjects(form->module, layout, *definition, defined)) return;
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
