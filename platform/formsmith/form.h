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
//         {id = 1681, tag = 54, caption = "Shipping &Method", length = 15, help = "Enter ..."},
//         {id = 1682, tag = 6, caption = "Method is inactive", place = [10, 44, 200, 14]},
//     ]
//
// Objects with a data tag are bound, in this order, to what FormWinCreate gets: 2 and 54 are texts
// of at most `length` characters, 6 is a check box, 8 a drop-down over the pick list `picklist`, 90
// and 103 are drop-downs over the list to which the bound element belongs.
// Without a tag, `kind` is "label" or "button". A place is left, top, width and height in form
// units; objects without one stand below each other, a line of 17 units for each. `shown = false`
// hides an object. Every form gets the buttons OK and Cancel, and Next unless it is modal.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/formsmith/form_binding.h"
#include "platform/formsmith/pick_list.h"
#include "platform/windows/handles.h"

class FormObjTag;
class FormWinTag;

// A procedure answers 0 to each event that it doesn't handle.
enum FormEventType : std::int32_t {
    formCreated = 0,   // everything is bound and shows its value; another answer refuses the form
    formValidate = 2,  // before the form is saved; another answer than 0 stops it
    formSave = 3,      // OK or Next was clicked; another answer than 0 means that it wasn't saved
    formFieldEntered = 11,  // lData2 points to the new value: the text, or the number; 1 refuses it
    formClicked = 13,       // a button; the answer is a FormClickReturnType
    formIsDirty = 14,       // whether something would be lost if the form closed now
    formDataChanged = 15,   // a person changed the field
    formDestroyed = 29,     // the last event; the form has let go of its binders
    formEditStarts = 86,    // before each change of a field; 1 refuses it
    formNext = 88,          // saved with Next: make the form ready for a new record
    formAttached = 104,     // after creation
    formDetached = 105,     // before destruction
    formFieldRefused = 131,  // lData1 is the result code with which the value was refused
};

enum FormClickReturnType : std::int16_t {
    clickGoOn = 0,  // do what the button stands for
    clickStay = -1,
    clickClose = -2,
    clickSaveAndClose = -3,
};

enum FormButton : std::int16_t { buttonOK = 51, buttonCancel = 52, buttonNext = 54 };

using FormProcedure = std::int64_t (*)(FormWinTag* form, FormEventType event, FormObjTag* object,
                                       short objectId, std::int64_t lData1, std::int64_t lData2);

struct FormRect {
    int left, top, width, height;
};

class FormObjTag {
  public:
    enum Kind { label, button, text, checkBox, popUp, element };

    short id = 0;
    Kind kind = label;
    std::string caption;  // an & stands before the letter that selects the object
    std::string help;
    std::size_t length = 0;  // the most characters that fit; 0 is no limit
    FormRect place{};
    bool enabled = true;
    bool shown = true;
    FormValue value;

    // Of a drop-down: its pick list, or the list that it offers, in one of the list's views.
    std::unique_ptr<PickListTag> choices;
    EdListTag* list = nullptr;
    short view = 0;

    // The value as a person reads it.
    std::string GetText() const;
    // What a drop-down offers now. Inactive elements are left out unless one of them is chosen.
    PickListTag GetChoices() const;

  private:
    friend class FormWinTag;
    friend void FormWinRefreshObj(FormWinTag*, short);

    // Takes the property's value.
    void Refresh();
    // Turns the text of an entry of a drop-down into its number. A text that names no element stays
    // as it is.
    bool Resolve(FormValue& entered) const;
    CBFunctor0 Listener() { return {this, &FormObjTag::Refresh}; }

    std::shared_ptr<FormField> m_field;
};

class FormWinTag {
  public:
    const HINSTANCE module;
    const short id;
    FormWinTag* const parent;
    void* const data;
    const int recNum;
    void* const refCon;
    const bool modal;
    std::string title;
    std::string help;
    std::vector<std::unique_ptr<FormObjTag>> objects;
    // The object with the keyboard.
    short focus = 0;

    // A form that was closed while it handles an event lives until that is over.
    bool IsOpen() const { return m_open; }
    // Null when the form has no such object.
    FormObjTag* Find(short object) const;

    // A person enters a value: a text, 0 or 1 for a check box, the number or the text of an entry
    // of a drop-down. A name that the drop-down's list doesn't have can be added to it on the way.
    // A refused value leaves the old one and answers a failure.
    ResultCode Enter(short object, FormValue value);
    // A person clicks a button or a check box. Answers whether the form is still open; when it
    // isn't, it must not be used any more.
    bool Click(short object);

  private:
    friend FormWinTag* FormWinCreate(HINSTANCE, short, FormProcedure, void*, int, FormWinTag*, int,
                                     int, void*, bool, short*, const std::vector<FormBinding>&);
    friend bool FormWinClose(FormWinTag*, short, short);
    friend void FormWinRun(FormWinTag*);
    class Hold;

    FormWinTag(HINSTANCE ownerModule, short formId, FormProcedure procedure, void* record,
               int recordNumber, FormWinTag* parentForm, void* reference, bool isModal,
               short* result);
    ~FormWinTag() = default;

    // Takes over the binders, also when it fails.
    bool Bind(const std::vector<FormBinding>& bindings);
    void Unbind();
    std::int64_t Send(FormEventType event, FormObjTag* object = nullptr, std::int64_t lData1 = 0,
                      std::int64_t lData2 = 0);
    void Close(short button);
    void Release();
    void Destroy();

    const FormProcedure m_procedure;
    short* const m_result;
    std::vector<std::unique_ptr<FOBinderVoidStar>> m_binders;
    // Who still needs the form: it is open, it handles an event, it has a child.
    int m_holds = 1;
    bool m_open = true;
    bool m_attached = false;
};

// The object services work on the form itself.
using FormMgrTag = FormWinTag;

// Takes over the binders, in every case. Null, with a line in the log, when there is no such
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

enum FormSaveAction : std::int16_t { saveAsk = 0, saveNothing = 1 };

// Brings an open form to the front, unless the front one is modal.
void ChooseWindow(FormWinTag* form);

// Closes the form after its children. Unless nothing is to be saved, a person is asked about
// changes and may refuse: then the form stays open and the answer is false. A form that is closed
// while it handles an event lives until that is over.
bool FormWinClose(FormWinTag* form, short saveAction, short closeAction);

inline void* FormWinGetRefCon(const FormWinTag* form) { return form ? form->refCon : nullptr; }
inline FormMgrTag* FormWinGetMgrHandle(FormWinTag* form) { return form; }
inline bool FormWinIsModal(const FormWinTag* form) { return form->modal; }

void FormWinSetTitle(FormWinTag* form, const char* title);

// Objects that a form doesn't have are passed over.
void FormWinEnableObj(FormWinTag* form, short object);
void FormWinDisableObj(FormWinTag* form, short object);
void FormWinShowObj(FormWinTag* form, short object);
void FormWinHideObj(FormWinTag* form, short object);
// Shows the property's value again.
void FormWinRefreshObj(FormWinTag* form, short object);
// Gives the object the keyboard.
void FormWinSelectObj(FormWinTag* form, short object, short mode);
// Puts all objects in the places that the definition `layout` gives them.
void FormWinRepositionObjs(FormWinTag* form, short layout, bool, bool, int);
void FMOffsetObjRect(FormMgrTag* manager, short object, int dx, int dy);

// Form units are the pixels of the model: whoever draws it scales it.
inline int FormPosition2PixelH(int units, bool) { return units; }
inline int FormPosition2PixelV(int units, bool) { return units; }
