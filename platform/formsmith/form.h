// A form as a plain model: a window with a title and objects, each of which has a caption, a
// value, a place, and may be hidden or disabled. The model knows no screen. Whoever shows it reads
// the objects and passes on what a person does, with Enter and Click; the form reports it to its
// procedure as numbered events and reads and sets the properties behind its fields with binders.
//
// A form is described by a resource of the module that it belongs to:
//
//     [form.1680]
//     help = "HAP_SHIP_METHOD"
//     title = "Edit Shipping Method"
//     objects = [
//         {id = 1681, kind = "text", caption = "Shipping &Method", help = "Enter"},
//         {id = 1682, kind = "check", caption = "Method is inactive", place = [10, 44, 200, 14]},
//     ]
//
// Objects of these kinds need a binding that names their id (form_binding.h):
//
//     text      in several lines with `multiline = true`. It takes what its property has room for;
//               a `length` in characters is for one that is meant to be shorter
//     number    a whole number
//     date
//     amount    an amount, a quantity, a percentage or a rate
//     check     a check box
//     radio     a button that stands for `value`; with `group = id` it shares that one's binding
//     popup     a drop-down over the pick list `picklist`, or over one from the binding
//     element   a drop-down over the list to which the bound element belongs (list_choices.h)
//     combo, table, subform, calendar   see combo_box.h, table.h, sub_form.h, calendar.h
//
// With `readonly = true` one of the first four is only shown. The other kinds are "label",
// "button", "picture", and "tabs" and "tab" (tabs.h). A field without a caption has that of the
// label or check box before it. A place is left, top, width and height in form units; objects
// without one stand below each other, a line of 17 units for each, or with `beside = true` on the
// line of the one before. `shown = false` hides an object. Every form gets the buttons OK and
// Cancel, and Next unless it is modal. For colours, fonts and pictures see look.h; for a class
// behind a form, dialog.h and wizard.h.
#pragma once

#include <cstdarg>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/formsmith/form_binding.h"
#include "platform/formsmith/form_events.h"
#include "platform/formsmith/form_object.h"
#include "platform/windows/handles.h"

struct FormObjNeeds;
struct FormObjUnbound;

// What holds objects: a form, a sub-form in it, or the page of a tab.
class FormMgrTag {
  public:
    // `place` is the object of the form in which the others lie; null for a form itself.
    FormMgrTag(FormWinTag& form, FormObjTag* place, void* record, void* reference);
    virtual ~FormMgrTag();

    FormWinTag& window;
    FormObjTag* const holder;
    void* data;  // in which fields without a binder lie
    void* const refCon;
    std::vector<std::unique_ptr<FormObjTag>> objects;
    std::optional<FormColor> fieldColor, background;

    // Also finds what lies in sub-forms and on tabs. Null when there is no such object.
    FormObjTag* Find(short object) const;
    void ForEach(const std::function<void(FormObjTag&)>& call) const;
    // The record that lay at `before` lies at `now`.
    void MoveData(void* before, void* now);

    // The form or sub-form whose procedure gets the events: itself, unless it is the page of one.
    virtual FormMgrTag& GetOwner() { return *this; }
    virtual std::int64_t Send(FormEventType event, FormObjTag* object = nullptr,
                              std::int64_t lData1 = 0, std::int64_t lData2 = 0) = 0;

    // Adds the objects of a definition. False, with a line in the log, when the bindings don't fit.
    bool Bind(HINSTANCE module, short formId, const std::vector<FormBinding>& bindings);
    void Unbind();

  private:
    bool BindAll(short formId, const std::vector<FormObjUnbound>& added,
                 const std::vector<FormBinding>& bindings);
    bool BindTable(short formId, FormObjTag& object, const FormObjNeeds& needs);
    bool BindObject(FormObjTag& object, const FormObjNeeds& needs, const FormBinding& binding);
};

class FormWinTag final : public FormMgrTag {
  public:
    const HINSTANCE module;
    const short id;
    FormWinTag* const parent;
    const int recNum;
    const bool modal;
    std::string title;
    std::string help;
    // The object with the keyboard.
    short focus = 0;
    bool isCentered = false;  // over its parent

    // A form that was closed while it handles an event lives until that is over.
    bool IsOpen() const { return m_open; }

    // A person enters a value: a text, 0 or 1 for a check box, the number or the text of an entry
    // of a drop-down. A name that the drop-down's list doesn't have can be added to it on the way.
    // A refused value leaves the old one and answers a failure.
    ResultCode Enter(short object, FormValue value);
    // A person types a letter in a text field, in place of what is selected there. A combo box
    // takes its text only when it is left.
    ResultCode Type(short object, char letter);
    // A person clicks a button, a check box, a radio button or a tab. Answers whether the form is
    // still open; when it isn't, it must not be used any more.
    bool Click(short object);
    // A person presses a key that takes the keyboard to another object, or Escape, which cancels.
    // Answers as Click does.
    bool Press(KeyEvenInfoTag::Code key);

    // The fields and buttons through which the keyboard goes now: by the `tabIndex` of their
    // definitions, and where that is the same in the order of the form. One below 0 is passed over.
    std::vector<FormObjTag*> GetTabOrder() const;
    // False when the current row of a table isn't as it should be.
    bool ValidateTables() const;

    // Asks the form's procedure, as the form itself does.
    std::int64_t Send(FormEventType event, FormObjTag* object = nullptr, std::int64_t lData1 = 0,
                      std::int64_t lData2 = 0) override;

  private:
    friend FormWinTag* FormWinCreate(HINSTANCE, short, FormProcedure, void*, int, FormWinTag*, int,
                                     int, void*, bool, short*, const std::vector<FormBinding>&);
    friend bool FormWinClose(FormWinTag*, short, short);
    friend void FormWinRun(FormWinTag*);
    friend void DelayedFormWinClose(FormWinTag*, short, short);
    friend class TeskTableTag;

    // Keeps the form alive while one of its events is handled.
    class Hold {
      public:
        explicit Hold(FormWinTag& form) : m_form(form) { ++form.m_holds; }
        ~Hold() { m_form.Release(); }
        Hold(const Hold&) = delete;
        Hold& operator=(const Hold&) = delete;

      private:
        FormWinTag& m_form;
    };

    FormWinTag(HINSTANCE ownerModule, short formId, FormProcedure procedure, void* record,
               int recordNumber, FormWinTag* parentForm, void* reference, bool isModal,
               short* result);
    ~FormWinTag() override = default;

    // A person leaves the object with the keyboard for this one. False when that closed the form.
    bool GoTo(FormObjTag& object);
    // Of the combo box that has the keyboard. False when it refuses the text.
    bool EnterWhatIsTyped();
    ResultCode Put(FormObjTag& object, FormValue value);
    ResultCode Change(FormObjTag& object, const FormValue& value);
    ResultCode Store(FormObjTag& object, const FormValue& value);
    void ClickButton(FormObjTag& object);
    void Close(short button);
    void Release();
    void Destroy();

    const FormProcedure m_procedure;
    short* const m_result;
    // Who still needs the form: it is open, it handles an event, it has a child.
    int m_holds = 1;
    bool m_open = true;
    bool m_attached = false;
    // By which delayed messages find the form, or that it is gone.
    const std::shared_ptr<FormWinTag*> m_handle = std::make_shared<FormWinTag*>(this);
};

// Null, with a line in the log, when there is no such
// definition or the bindings don't match it, and when the procedure refuses the form. With a
// `result` the form is modal and the call returns after it was closed: `result` is then the button
// that closed it, and the answer null.
FormWinTag* FormWinCreate(HINSTANCE module, short formId, FormProcedure procedure, void* data,
                          int recNum, FormWinTag* parent, int, int, void* refCon, bool modal,
                          short* result, const std::vector<FormBinding>& bindings);

// Lets a person use a modal form until it is closed; it is gone when the call returns.
void FormWinRun(FormWinTag* form);

// The forms that are open, the front one last. While that is modal, a person can use no other.
const std::vector<FormWinTag*>& FormWinGetOpen();

// Brings an open form to the front, unless the front one is modal.
void ChooseWindow(FormWinTag* form);

enum FormSaveAction : std::int16_t { saveAsk = 0, saveNothing = 1 };

// Closes the form after its children. Unless nothing is to be saved, a person is asked about
// changes and may refuse: then the form stays open and the answer is false. A form that is closed
// while it handles an event lives until that is over.
bool FormWinClose(FormWinTag* form, short saveAction, short closeAction);
// The same after the current operation, unless the form is gone by then.
void DelayedFormWinClose(FormWinTag* form, short saveAction, short closeAction);

inline void* FormWinGetRefCon(const FormWinTag* form) { return form ? form->refCon : nullptr; }
inline void* FormWinGetDataHandle(const FormWinTag* form) { return form->data; }
inline FormMgrTag* FormWinGetMgrHandle(FormWinTag* form) { return form; }
inline bool FormWinIsModal(const FormWinTag* form) { return form->modal; }
// Null, after a failed check, for what is no form, sub-form or page any more.
void* FormMgrGetRefCon(const FormMgrTag* hForm);
FormWinTag* FormMgrGetWindow(const FormMgrTag* hForm);

void FormWinSetTitle(FormWinTag* form, const char* title);
inline void FormWinCenterWindow(FormWinTag* form, bool = true) { form->isCentered = true; }

// The object services take a form, a sub-form or a page alike. Objects that it doesn't have are
// passed over.
inline FormObjTag* FormWinGetObjHandle(FormMgrTag* form, short object) {
    return form->Find(object);
}
void FormWinEnableObj(FormMgrTag* form, short object);
void FormWinDisableObj(FormMgrTag* form, short object);
void FormWinShowObj(FormMgrTag* form, short object);
void FormWinHideObj(FormMgrTag* form, short object);
// Shows the property's value again.
void FormWinRefreshObj(FormMgrTag* form, short object);
// Has a picture drawn anew.
void FormWinInvalidateObj(FormMgrTag* form, short object);
void FormWinSetObjTitle(FormMgrTag* form, short object, const char* title);
// Sets the caption from a format, as printf has them.
void FormObjSprintfV(FormMgrTag* form, short object, const char* format, std::va_list arguments);
// How a number or a date is written: the format bits of amounts' and dates' texts.
void FormWinSetObjFormat(FormMgrTag* form, short object, int format, int);
// Passes over what is no drop-down over a pick list, and a null list.
void FormMgrSetObjPickListHandle(FormMgrTag* form, short object, std::shared_ptr<PickListTag> list);
inline void FormWinSetObjPickListHandle(FormMgrTag* form, short object,
                                        std::shared_ptr<PickListTag> list) {
    FormMgrSetObjPickListHandle(form, object, std::move(list));
}
// For a combo box that has changed the property itself: shows the value, and tells the procedure.
void FormObjDataChanged(FormObjTag* object);
// Gives the object the keyboard.
void FormWinSelectObj(FormWinTag* form, short object, short mode);
inline void FormMgrSelectObj(FormMgrTag* form, short object, short, short mode) {
    FormWinSelectObj(&form->window, object, mode);
}
// Shows all values again.
void FormMgrRefresh(FormMgrTag* form, int);
// Puts all objects in the places that the definition `layout` gives them.
void FormWinRepositionObjs(FormWinTag* form, short layout, bool, bool, int);
void FMOffsetObjRect(FormMgrTag* manager, short object, int dx, int dy);

// The same for several objects, each an id or a range of ids.
void ForEachId(const auto& objects, const auto& call) {
    if constexpr (requires { std::begin(objects); }) {
        for (const auto object : objects) call(static_cast<short>(object));
    } else {
        call(static_cast<short>(objects));
    }
}
void Show(FormMgrTag* form, bool shown, const auto&... objects) {
    const auto set = shown ? FormWinShowObj : FormWinHideObj;
    (ForEachId(objects, [=](short object) { set(form, object); }), ...);
}
void Enable(FormMgrTag* form, bool enabled, const auto&... objects) {
    const auto set = enabled ? FormWinEnableObj : FormWinDisableObj;
    (ForEachId(objects, [=](short object) { set(form, object); }), ...);
}
void Refresh(FormMgrTag* form, const auto&... objects) {
    (ForEachId(objects, [=](short object) { FormWinRefreshObj(form, object); }), ...);
}

// What is selected in a text field, from the first letter to behind the last one. Without a
// selection both are the place where the next letter goes.
void FOEditGetSel(const FormObjTag* object, int& start, int& end);
void FOEditSetSel(FormObjTag* object, int start, int end);

// Says which values the field takes.
void TellWhatAFieldTakes(FormField& field);

// Form units are the pixels of the model: whoever draws it scales it.
inline int FormPosition2PixelH(int units, bool) { return units; }
inline int FormPosition2PixelV(int units, bool) { return units; }
