// What a form tells its procedure, and what the procedure answers.
#pragma once

#include <cstddef>
#include <cstdint>

class FormMgrTag;
class FormObjTag;
class FormWinTag;

// A procedure answers 0 to each event that it doesn't handle.
enum FormEventType : std::int32_t {
    formCreated = 0,   // everything is bound and shows its value; another answer refuses the form
    formValidate = 2,  // before the form is saved; another answer than 0 stops it
    formSave = 3,      // OK or Next was clicked; another answer than 0 means that it wasn't saved
    formFieldFocused = 10,  // a person went to the object
    formFieldEntered = 11,  // lData2 points to the new value, as the property has it; 1 refuses it
    formFieldLeft = 12,     // with the key lData1, 0 without one; the answer ~id sends the keyboard
                            // to that object instead of the next one
    formClicked = 13,       // a button; the answer is a FormClickReturnType. Also after a change of
                            // a check box or radio button, whatever the answer
    formIsDirty = 14,       // whether something would be lost if the form closed now
    formDataChanged = 15,   // a person changed the field
    formBeforeKey = 36,     // in a text field, the KeyEvenInfoTag lData2; 1 swallows the key
    formDestroyed = 29,     // the last event; the form has let go of its binders
    formCommand = 46,       // whether a modal form refuses lData1, a command of a menu behind it
    formDrawObject = 50,    // lData1 points to the text that takes the lines of the picture
    formReady = 54,         // before a person sees the form
    formDropListWidth = 56,  // the answer is the width of the open drop-down, 0 for the field's
    formGetHint = 70,        // what an empty field shows in grey, into the hintSize bytes at lData1
    formEditStarts = 86,     // before each change of a field; 1 refuses it
    formNext = 88,           // saved with Next: make the form ready for a new record
    formAttached = 104,      // after creation
    formDetached = 105,      // before destruction
    formFieldRefused = 131,  // lData1 is the result code with which the value was refused
    formGetStaticText = 138,    // of a link: fill the FormStaticText lData1 and answer 1
    formGetCurrencyKind = 177,  // of what a field holds; the answer is a FormCurrencyKind
    formGetCurrencyCode = 178,  // of such a field: put it into the Util::TString lData2, answer 1

    // Only for the procedures of sub-forms and of the pages of tabs.
    subFormFirstField = 32,  // the answer is the object that gets the keyboard first
    subFormSetUp = 79,       // bind the objects with SubFormSetOffsets; 1 when that failed
    subFormGetMenu = 102,    // the answer is a new MenuInfo, or 0
    subFormFreeMenu = 103,   // the MenuInfo lData1 is no longer needed
    subFormShown = 144,
    subFormRefresh = 148,  // show anew what the objects stand for, see SubFormRefresh
};

inline constexpr std::size_t hintSize = 256;

// A key that was pressed in a field.
class KeyEvenInfoTag {
  public:
    enum Code : std::int16_t {
        escape = 27,
        enter = 258,
        backEnter = 259,  // with Shift
        up = 261,
        down = 264,
        tab = 267,
        backTab = 268,
    };
    bool GoesOn() const { return m_code == enter || m_code == down || m_code == tab; }
    bool GoesBack() const { return m_code == backEnter || m_code == up || m_code == backTab; }

    std::int16_t m_code;  // of a key that types a letter, the letter
};

enum FormClickReturnType : std::int16_t {
    clickGoOn = 0,  // do what the button stands for
    clickStay = -1,
    clickClose = -2,
    clickSaveAndClose = -3,
};

enum FormCurrencyKind : std::int16_t { noCurrency = 0, amountInCurrency = 1, rateToCurrency = 2 };

enum FormButton : std::int16_t { buttonOK = 51, buttonCancel = 52, buttonNext = 54 };

using FormProcedure = std::int64_t (*)(FormWinTag* form, FormEventType event, FormObjTag* object,
                                       short objectId, std::int64_t lData1, std::int64_t lData2);
using SubFormProcedure = std::int64_t (*)(FormMgrTag* subForm, FormEventType event,
                                          FormObjTag* object, short objectId, std::int64_t lData1,
                                          std::int64_t lData2);
// Asked, with kind 0, for the procedure of a tab's page; answers 1 when it gave one.
using TabProcedure = std::int64_t (*)(FormMgrTag* subForm, short kind, short tab,
                                      SubFormProcedure* procedure);
