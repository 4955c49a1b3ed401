// A person at the edit forms of names.
#pragma once

#include "lists/accounts/el_caccnt.h"
#include "platform/confirmkit/txn_confirm.h"
#include "platform/entryline/transaction.h"
#include "tests/names/name_form.h"

using namespace NameForm;

// Lets a test act as a person at an edit form: open it, turn to the right page, enter, click, and
// read what is shown. Show opens a form without starting an edit, unlike Open of the base class.
// Enter, Click and State call Turn first, because an object on a page behind can't be used or
// judged. Post and AddShipTo prepare data that the rules of the forms depend on.
class EditFormTest : public NameFormTest {
  protected:
    // As it opens, without a lock.
    static FormWinTag& Show(NameTypeType type, int recNum = 0, int parent = 0) {
        const CName above(parent, featurePlain);
        FormWinTag* form =
            EdListDoEdit(GetNameListPtr(), static_cast<short>(type + 1), recNum, nullptr, &above);
        // The result is a reference, so a missing form has to end the test here.
        if (!form) throw std::runtime_error("The form didn't open.");
        return *form;
    }
    static void Turn(FormWinTag& form, short object) {
        // An object without a holder lies on no tab page and needs no turning.
        if (const FormObjTag* tab = form.Find(object)->manager.holder) form.Click(tab->id);
    }
    static void Enter(FormWinTag& form, short object, FormValue value) {
        Turn(form, object);
        EXPECT_FALSE(Result::Failed(form.Enter(object, value))) << object;
    }
    static bool Click(FormWinTag& form, short object) {
        Turn(form, object);
        // Checked before the click, so that a disabled object shows up as such and not as a click
        // without effect.
        EXPECT_TRUE(form.Find(object)->IsUsable()) << object;
        return form.Click(object);
    }
    // "on", "off" or "hidden", once its page is in front.
    static std::string State(FormWinTag& form, short object) {
        Turn(form, object);
        const FormObjTag& found = *form.Find(object);
        return !found.IsShown() ? "hidden" : found.enabled ? "on" : "off";
    }
    static std::string TextOf(FormWinTag& form, short object) {
        return form.Find(object)->GetText();
    }
    // Hides the Named of the base class that takes a record number.
    static CName Named(const char* text) {
        CName name(featurePlain);
        EXPECT_TRUE(name.StringToItem(text, searchExact, 0)) << text;
        return name;
    }
    static int Post(TViewType view, int name, int amount) {
        CTransaction sale(view, new TXNConfirm);
        sale.SetDate(Today());
        sale.GetHeader().SetAccnt(CAccnt(SPECIAL_RECEIVABLE, specialCreate, false, featurePlain));
        sale.GetHeader().SetName(CName(name, featurePlain));
        sale.GetFirstLine().SetAccnt(
            CAccnt(SPECIAL_OPENING_INCOME, specialCreate, false, featurePlain));
        // The line gets the negated amount; Recalculate has to run before the save.
        sale.GetFirstLine().SetAmount(BalNegate(Money(amount)));
        sale.Recalculate();
        EXPECT_OK(sale.Save());
        return sale.GetMaster().GetRecNum();
    }
    void AddShipTo(FormWinTag& form, const char* name, const char* street) {
        // Set before the click, because the dialog is filled in while the click is still running.
        // Name and street are captured as pointers and have to last until then. Afterwards it is
        // cleared, so that a later dialog isn't filled in with them.
        person.use = [=](FormWinTag& dialog) {
            dialog.Enter(2946, name);
            dialog.Enter(2932, street);
            dialog.Enter(2947, 0);
            dialog.Click(buttonOK);
        };
        Click(form, addShipToButton);
        person.use = nullptr;
    }
};
