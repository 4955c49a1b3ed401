// Gives each object of a form the binding that names it.
#include <algorithm>
#include <set>
#include <span>

#include "platform/basekit/resources.h"
#include "platform/formsmith/calendar.h"
#include "platform/formsmith/combo_box.h"
#include "platform/formsmith/form.h"
#include "platform/formsmith/form_definition.h"
#include "platform/formsmith/table_source.h"

// Pairs an object that already lies in its manager with what its definition asks for. The
// reference stays good while more objects are added, because the manager holds them by pointer and
// only the pointers move.
struct FormObjUnbound {
    FormObjTag& object;
    FormObjNeeds needs;
};

namespace {

// The page of a tab whose objects count as those of the form around it.
class Page final : public FormMgrTag {
  public:
    explicit Page(FormObjTag& tab)
        : FormMgrTag(tab.manager.window, &tab, tab.manager.data, tab.manager.refCon) {}

    // Climbs from the tab to the manager around it, so a page on a tab of another page also ends
    // at the form or sub-form whose procedure gets the events.
    FormMgrTag& GetOwner() override { return holder->manager.GetOwner(); }
    std::int64_t Send(FormEventType event, FormObjTag* object, std::int64_t lData1,
                      std::int64_t lData2) override {
        return GetOwner().Send(event, object, lData1, lData2);
    }
};

// Adds the objects of a definition, and those of its pages.
bool AddObjects(FormMgrTag& manager, HINSTANCE module, short formId,
                std::vector<FormObjUnbound>& added) {
    const toml::table* definition = FindFormDefinition(module, formId);
    std::vector<FormObjDefinition> defined;
    if (!definition || !ReadFormObjects(manager, module, formId, *definition, defined)) {
        return false;
    }
    // The objects of a page follow their tab directly in `added`, before the next object of the
    // outer list. After a failure, the objects added so far stay in the manager.
    for (FormObjDefinition& each : defined) {
        FormObjTag& object = *manager.objects.emplace_back(std::move(each.object));
        added.push_back({object, each.needs});
        if (each.needs.page == 0) continue;
        object.content = std::make_unique<Page>(object);
        if (!AddObjects(*object.content, module, each.needs.page, added)) return false;
    }
    return true;
}

// Rests on the order of the enumerators: a kind inserted between `text` and `subForm` needs a
// binding from then on.
bool NeedsBinding(const FormObjTag& object) {
    return object.kind >= FormObjTag::text && object.kind <= FormObjTag::subForm;
}

// Whether the object has the choices that its kind calls for, and no others.
bool HasItsChoices(const FormObjTag& object) {
    // An element must come here without choices; BindObject gives it those of its list only after
    // this check.
    switch (object.kind) {
        case FormObjTag::popUp:
            return object.GetPickList() != nullptr;
        case FormObjTag::comboBox:
            return FormObjGetComboBox(&object) != nullptr;
        default:
            return object.choices == nullptr;
    }
}

bool RefuseForm(short formId, std::span<const FormObjUnbound> objects, int id, const char* fault) {
    auto object = std::ranges::find_if(
        objects, [=](const FormObjUnbound& each) { return each.object.id == id; });
    // A binding can name an id that no object has. The report then points at the first object's
    // definition, or at none when the form is empty.
    if (object == objects.end()) object = objects.begin();
    ReportResourceFault(
        objects.empty() ? nullptr : object->needs.definition,
        "Form " + std::to_string(formId) + ": object " + std::to_string(id) + fault);
    return false;
}

}  // namespace

BoundChoices::BoundChoices(ComboBox* combo) : choices(combo ? combo->GetChoices() : nullptr) {}

// Pages are read in full before anything is bound, so one list of bindings serves the form and its
// tabs.
bool FormMgrTag::Bind(HINSTANCE module, short formId, const std::vector<FormBinding>& bindings) {
    std::vector<FormObjUnbound> added;
    return AddObjects(*this, module, formId, added) && BindAll(formId, added, bindings);
}

// The first two loops only check, so a fault found there leaves the objects unbound. The third
// binds as it goes, and a fault there leaves the earlier objects bound. Columns of a table pass
// through here as well, with the table as manager.
bool FormMgrTag::BindAll(short formId, const std::vector<FormObjUnbound>& added,
                         const std::vector<FormBinding>& bindings) {
    std::set<int> ids, named;
    for (const auto& [object, needs] : added) {
        // Other kinds may share an id, as labels without one do: they all have 0.
        if (NeedsBinding(object) && !ids.insert(object.id).second) {
            return RefuseForm(formId, added, object.id, " is defined twice.");
        }
    }
    for (const FormBinding& binding : bindings) {
        if (!named.insert(binding.object).second) {
            return RefuseForm(formId, added, binding.object, " has two bindings.");
        }
        // Compares with the group where there is one. If radio buttons 11, 12 and 13 have `group =
        // 11`, one binding for 11 serves all three, and one for 12 is refused.
        if (std::ranges::none_of(added, [&](const FormObjUnbound& each) {
                return each.needs.binding == binding.object;
            })) {
            return RefuseForm(formId, added, binding.object, " is none that takes a binding.");
        }
    }
    for (const auto& [object, needs] : added) {
        const auto binding = std::ranges::find(bindings, needs.binding, &FormBinding::object);
        if (binding == bindings.end()) {
            if (NeedsBinding(object))
                return RefuseForm(formId, added, object.id, " has no binding.");
        } else if (!object.manager.BindObject(object, needs, *binding)) {
            return RefuseForm(formId, added, object.id, " has a binding of another kind.");
        }
        // 0 means that no object has the keyboard yet, so the first field found gets it.
        if (window.focus == 0 && object.IsField()) window.focus = object.id;
        // Must follow BindObject, which sets the source that names the columns' bindings.
        if (object.rows && !BindTable(formId, object, needs)) return false;
    }
    return true;
}

bool FormMgrTag::BindTable(short formId, FormObjTag& object, const FormObjNeeds& needs) {
    TeskTableTag& table = *object.rows;
    std::vector<FormObjUnbound> columns;
    // ReadColumns filled both lists in step, so the same place means the same column.
    for (std::size_t place = 0; place < needs.columns.size(); ++place) {
        columns.push_back({*table.objects[place], needs.columns[place]});
    }
    if (!table.BindAll(formId, columns, table.GetSource()->GetColumns())) return false;
    table.Start();
    return true;
}

bool FormMgrTag::BindObject(FormObjTag& object, const FormObjNeeds& needs,
                            const FormBinding& binding) {
    // Filled for sub-forms and tabs; the bindings of other kinds leave both null.
    object.m_data = binding.data;
    object.m_refCon = binding.refCon;
    switch (object.kind) {
        case FormObjTag::subForm:
            object.m_subForm = binding.subForm;
            return object.m_subForm != nullptr;
        case FormObjTag::tabs:
            object.m_pages = binding.pages;
            object.m_tabSet = binding.tabSet;
            return object.m_pages || object.m_tabSet;
        case FormObjTag::table:
            object.rows->SetSource(binding.source);
            // A binding made from a table procedure brings no source, so the procedure must set
            // one during this call. The check below covers both ways.
            if (binding.table) binding.table(object.rows.get(), tableInitialize, 0, 0);
            return object.rows->GetSource() != nullptr;
        case FormObjTag::calendar:
            object.dates = binding.calendar;
            if (!object.dates) return false;
            object.dates->SetCalendarObject(&object);
            FOCalSetNewDate(&object, object.dates->GetToday());
            return true;
        default:
            break;
    }
    // Passes the member `data` itself, not a copy: a field bound to a member of the record keeps
    // its address and so follows when the data becomes another record. A null record gives no
    // field, and the object is refused.
    std::shared_ptr<FormField> field = binding.makeField ? binding.makeField(data) : nullptr;
    // Choices from the binding replace a pick list from the definition, and must be in place
    // before HasItsChoices looks.
    if (binding.choices) object.choices = binding.choices;
    if (!field || !needs.Takes(field->GetType()) || !HasItsChoices(object)) return false;
    if (EdListTag* list = field->GetList()) object.choices = std::make_shared<ListChoices>(list);
    const std::size_t longest = field->GetLongest();
    // The shorter limit wins, and 0 means none. With room for 30 characters, a `length` of 50
    // becomes 30, 20 stays, and 0 becomes 30.
    if (longest != 0 && (object.length == 0 || object.length > longest)) object.length = longest;
    object.m_field = std::move(field);
    object.m_isInMemory = binding.isInMemory;
    // The field is set before the choices are attached, and the listener is added last. A refused
    // binding has returned by now, so it leaves no listener behind.
    if (object.choices) object.choices->Attach(object);
    object.Refresh();
    object.m_field->Advise(object.Listener());
    return true;
}

// Undoes BindObject but keeps the objects. A second call finds no fields and changes nothing.
void FormMgrTag::Unbind() {
    for (const std::unique_ptr<FormObjTag>& object : objects) {
        if (object->content) object->content->Unbind();
        object->rows.reset();
        if (!object->m_field) continue;
        // The choices are detached and the listener taken back while the field still exists, since
        // the field is the way to the property.
        if (object->choices) object->choices->Detach(*object);
        object->m_field->Unadvise(object->Listener());
        object->m_field.reset();
    }
}
