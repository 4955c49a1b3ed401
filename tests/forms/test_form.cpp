/*
 * Exercises a whole form: showing and setting bound properties, refusing values, buttons, saving,
 * closing, parents and children, modal use and handles. The fixture opens form 10 over the
 * properties of `way` and passes itself as the reference value, through which the procedure finds
 * it again. The procedure records each event and answers from `answers`, so a test steers the form
 * by setting answers and then reads `events`, `destroyed` or `way`. Every form has to be closed by
 * the end of a test.
 */
#include "platform/formsmith/form.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <vector>

#include "platform/basekit/ops.h"
#include "platform/basekit/resources.h"
#include "platform/rollbook/types.h"
#include "platform/toolbench/advisor_site.h"
#include "tests/forms/person.h"

namespace {

// The picklist's `order` decides the sequence of the choices, not their numbers. The escape stands
// in a raw string, so it reaches the TOML parser as written; the form then shows the letter as the
// single byte \xE9. Form 12 uses one object number twice on purpose, for the test of forms that
// are refused.
const EmbeddedFile files[] = {{"way.toml", R"(
[form.10]
title = "Edit Way"
objects = [
    {id = 11, kind = "text", caption = "&Way", length = 8},
    {id = 12, kind = "popup", caption = "&Type", picklist = 20},
    {id = 13, kind = "check", caption = "Way is inactive"},
    {id = 14, kind = "button", caption = "Notes"},
]
[form.12]
objects = [{id = 11, kind = "text"}, {id = 11, kind = "text"}]
[picklist.20]
order = [0, 10, 7, 6]
0 = "Cash"
6 = "Other"
7 = "Caf\u00E9"
10 = "E-Check"
)"},
                              {nullptr, nullptr}};

// With a fixed underlying type the enum can hold any number of the picklist, also the 10 that has
// no enumerator.
enum Type : std::int32_t { cash = 0, other = 6, cafe = 7 };
constexpr ResultCode refused = Result::Code(0x80040805);

struct Way {
    // Has room for the 8 characters that the form allows in object 11, and the null.
    char name[9] = "Truck";
    Type type = cafe;
    unsigned char hidden = 0;
    CSimpleAdvisorSite nameSite, typeSite;

    char* GetName() { return name; }
    // Looks at the first character alone. An empty text has the null there and passes.
    ResultCode ValidateName(char* text) { return *text == '!' ? refused : 0; }
    ResultCode SetName(char* text, CBFunctor0 sender) {
        // Copies without measuring, so a caller has to keep to 8 characters; for entries in the
        // form, its length limit does that.
        std::strcpy(name, text);
        nameSite.AdviseAllExcept(sender);
        return 0;
    }
    void AdviseName(CBFunctor0 listener) { nameSite.Advise(listener); }
    void UnadviseName(CBFunctor0 listener) { nameSite.Unadvise(listener); }
    Type GetType() { return type; }
    ResultCode SetType(const Type& value, CBFunctor0) {
        type = value;
        return 0;
    }
    unsigned char GetHidden() { return hidden; }
    ResultCode SetHidden(const unsigned char& value, CBFunctor0) {
        hidden = value;
        return 0;
    }
    FOBinder<char*, char*, char*>* NameBinder() {
        return new FOBinder<char*, char*, char*>(
            {this, &Way::SetName}, {this, &Way::GetName}, {this, &Way::ValidateName},
            {this, &Way::AdviseName}, {this, &Way::UnadviseName});
    }
    // Neither `type` nor `hidden` tells anyone about changes, so their binders get no advise
    // functors.
    FOBinder<Type, Type, const Type&>* TypeBinder() {
        return new FOBinder<Type, Type, const Type&>({this, &Way::SetType}, {this, &Way::GetType},
                                                     {}, {}, {});
    }
    FOBinder<unsigned char, unsigned char, const unsigned char&>* HiddenBinder() {
        return new FOBinder<unsigned char, unsigned char, const unsigned char&>(
            {this, &Way::SetHidden}, {this, &Way::GetHidden}, {}, {}, {});
    }
};

// Keeps what the procedure of its form was told, and answers for it.
class Form : public testing::Test {
  protected:
    struct Event {
        FormEventType type;
        short object;
        std::int64_t lData1;
    };

    ResourceModule module{files};
    Way way;
    std::vector<Event> events;
    // In the order of destruction. These pointers are good for comparing, not for use, since their
    // forms are gone.
    std::vector<FormWinTag*> destroyed;
    // Answers to single events; all others are answered with 0.
    std::vector<std::pair<FormEventType, std::int64_t>> answers;

    static std::int64_t Procedure(FormWinTag* form, FormEventType event, FormObjTag*, short object,
                                  std::int64_t lData1, std::int64_t) {
        // The procedure is a static function, so the fixture has to come from the form's reference
        // value.
        auto* self = static_cast<Form*>(FormWinGetRefCon(form));
        self->events.push_back({event, object, lData1});
        if (event == formDestroyed) self->destroyed.push_back(form);
        // Closes the parent, or the form itself if it has none, in the middle of handling the
        // click. The events of closing arrive as nested calls and are recorded before this call
        // returns.
        if (event == formClicked && object == 14) {
            FormWinClose(form->parent ? form->parent : form, saveNothing, 0);
        }
        // The first matching entry decides; later ones for the same event are not reached.
        for (const auto& [type, answer] : self->answers) {
            if (type == event) return answer;
        }
        return 0;
    }
    // Passing a `result` makes the form modal: the call then returns null after the form is over,
    // and `result` tells which button ended it.
    FormWinTag* Open(FormWinTag* parent = nullptr, short* result = nullptr) {
        return FormWinCreate(
            &module, 10, Procedure, nullptr, 1, parent, 0, 0, this, false, result,
            {{11, way.NameBinder()}, {12, way.TypeBinder()}, {13, way.HiddenBinder()}});
    }
    int Count(FormEventType type) const {
        int count = 0;
        for (const Event& event : events) count += event.type == type;
        return count;
    }
    // A form left open would keep its reference value and binders pointing into a fixture that no
    // longer exists.
    void TearDown() override { EXPECT_TRUE(FormWinGetOpen().empty()); }
};

TEST_F(Form, ShowsPropertiesAndSetsThem) {
    FormWinTag* form = Open();
    ASSERT_NE(form, nullptr);
    EXPECT_EQ(form->title, "Edit Way");
    EXPECT_EQ(form->Find(11)->GetText(), "Truck");
    EXPECT_EQ(form->Find(12)->GetText(), "Caf\xE9");
    std::string order;
    for (const auto& entry : form->Find(12)->GetChoices().entries) order += entry.text + " ";
    EXPECT_EQ(order, "Cash E-Check Caf\xE9 Other ");

    EXPECT_EQ(form->Enter(11, "Ship"), 0);
    EXPECT_EQ(form->Enter(12, "Other"), 0);
    // Click answers whether the form is still open afterwards, hence true here and false for
    // Cancel below.
    EXPECT_TRUE(form->Click(13));
    EXPECT_STREQ(way.name, "Ship");
    EXPECT_EQ(way.type, other);
    EXPECT_EQ(way.hidden, 1);
    EXPECT_EQ(Count(formDataChanged), 3);

    char plane[] = "Plane";
    // Changes the property from outside. The sender is empty, so the form's own listener is called
    // and the field follows.
    way.SetName(plane, {});
    EXPECT_EQ(form->Find(11)->GetText(), "Plane");
    EXPECT_FALSE(form->Click(buttonCancel));
    // Closing must have removed the form's listener, otherwise this call would reach into a
    // destroyed form.
    way.SetName(plane, {});  // nobody listens any more
    EXPECT_EQ(Count(formSave), 0);
    EXPECT_EQ(events.back().type, formDestroyed);
}

TEST_F(Form, LeavesTheOldValueWhenOneIsRefused) {
    FormWinTag* form = Open();
    // The validator's own code comes back from Enter and is also in lData1 of the event.
    EXPECT_EQ(form->Enter(11, "!"), refused);
    EXPECT_EQ(events.back().type, formFieldRefused);
    EXPECT_EQ(events.back().object, 11);
    EXPECT_EQ(events.back().lData1, refused);
    EXPECT_EQ(form->Enter(11, "12345678"), 0);
    // One character more than the limit of 8. The property keeps the text of the line before.
    EXPECT_EQ(form->Enter(11, "123456789"), ListResult::textTooLong);
    EXPECT_EQ(Count(formFieldRefused), 2);
    EXPECT_EQ(form->Find(11)->GetText(), "12345678");
    EXPECT_STREQ(way.name, "12345678");

    // What the model can't hold, or a person can't reach.
    EXPECT_TRUE(Result::Failed(form->Enter(12, "Barter")));
    EXPECT_TRUE(Result::Failed(form->Enter(13, "yes")));
    // An unsigned char ends at 255; cut to one byte, 256 would become a valid-looking 0.
    EXPECT_TRUE(Result::Failed(form->Enter(13, 256)));
    EXPECT_TRUE(Result::Failed(form->Enter(99, "Ship")));
    FormWinDisableObj(form, 13);
    form->Click(13);
    EXPECT_EQ(way.hidden, 0);

    // Either event can stop an entry: an answer other than 0 makes Enter fail before the property
    // is set.
    for (FormEventType event : {formEditStarts, formFieldEntered}) {
        answers = {{event, 1}};
        EXPECT_TRUE(Result::Failed(form->Enter(11, "Ship"))) << event;
        EXPECT_STREQ(way.name, "12345678") << event;
    }
    FormWinClose(form, saveNothing, 0);
}

TEST_F(Form, ButtonsSaveAndCloseAsTheProcedureAnswers) {
    struct Case {
        short button;
        std::vector<std::pair<FormEventType, std::int64_t>> answers;
        int saves;
        bool open;
    };
    // OK saves and closes, unless validation objects, in which case nothing is saved, or saving
    // fails, which counts as one attempt and keeps the form open. The answer to the click can
    // override the button: clickStay and clickClose both skip saving, and the last row makes
    // Cancel save. Cancel asks nothing even when the form has changes, and Next saves but stays.
    const Case cases[] = {
        {buttonOK, {}, 1, false},
        {buttonOK, {{formSave, refused}}, 1, true},
        {buttonOK, {{formValidate, 1}}, 0, true},
        {buttonOK, {{formClicked, clickStay}}, 0, true},
        {buttonOK, {{formClicked, clickClose}}, 0, false},
        {buttonNext, {}, 1, true},
        {buttonCancel, {{formIsDirty, 1}}, 0, false},
        {buttonCancel, {{formClicked, 0xFFFD}}, 1, false},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(&each - cases);
        FormWinTag* form = Open();
        // Opening has already produced events, which must not be counted with those of the click.
        events.clear();
        answers = each.answers;
        EXPECT_EQ(form->Click(each.button), each.open);
        EXPECT_EQ(Count(formSave), each.saves);
        EXPECT_EQ(Count(formNext), each.button == buttonNext);
        if (each.open) FormWinClose(form, saveNothing, 0);
        // The next form is opened before its own answers are set, so leftovers would be given to
        // its opening events.
        answers.clear();
    }
}

TEST_F(Form, IsRefusedWhenTheBindingsDontFit) {
    std::vector<std::string> faults;
    // Gathers the text of each failed check instead of letting it pass to the usual handler.
    const auto before = Util::Ops::SetVerifyHandler([&](const char* text, const auto&) {
        faults.push_back(text);
        return false;
    });
    auto open = [&](short id, const std::vector<FormBinding>& bindings) {
        return FormWinCreate(&module, id, Procedure, nullptr, 1, nullptr, 0, 0, this, false,
                             nullptr, bindings);
    };
    // These bindings are copied into many of the cases, so a refused form must not use up the
    // binders it was given.
    const FormBinding name(11, way.NameBinder()), type(12, way.TypeBinder());
    const FormBinding hidden(13, way.HiddenBinder());
    DateType32 date;
    const std::pair<std::vector<FormBinding>, const char*> cases[] = {
        {{name, type}, "7: Form 10: object 13 has no binding."},
        {{name, type, hidden, {15, &way.hidden}},
         "5: Form 10: object 15 is none that takes a binding."},
        {{name, type, hidden, {13, &way.hidden}}, "7: Form 10: object 13 has two bindings."},
        {{name, type, hidden, {14, &way.hidden}},
         "8: Form 10: object 14 has a binding of another kind."},
        {{{11, way.TypeBinder()}, type, hidden},
         "5: Form 10: object 11 has a binding of another kind."},
        {{{11, &date}, type, hidden}, "5: Form 10: object 11 has a binding of another kind."},
        {{name, type, {13, &way.hidden, PickListNew()}},
         "7: Form 10: object 13 has a binding of another kind."},
    };
    for (const auto& [bindings, fault] : cases) {
        EXPECT_EQ(open(10, bindings), nullptr);
        // Emptying `faults` with the comparison gives the next case a clean start, and comparing
        // the whole vector means that a case reports exactly one fault.
        EXPECT_EQ(std::exchange(faults, {}), std::vector{std::string("way.toml:") + fault});
    }
    EXPECT_EQ(open(12, {name}), nullptr);
    EXPECT_EQ(std::exchange(faults, {}).at(0), "way.toml:11: Form 12: object 11 is defined twice.");
    EXPECT_EQ(open(11, {name}), nullptr);
    Util::Ops::SetVerifyHandler(before);
    EXPECT_EQ(faults, std::vector<std::string>{"There is no form 11."});
    // The procedure is not called for a form whose bindings are refused.
    EXPECT_TRUE(events.empty());

    // Here the bindings fit and the procedure itself says no. The form has existed by then, so it
    // is destroyed with the usual event.
    answers = {{formCreated, 1}};
    EXPECT_EQ(Open(), nullptr);
    EXPECT_EQ(events.back().type, formDestroyed);
}

TEST_F(Form, AsksAboutChangesBeforeItCloses) {
    struct Case {
        const char* click;
        std::vector<std::pair<FormEventType, std::int64_t>> answers;
        std::size_t questions;
        int saves;
        bool closed;
    };
    // Without changes there is no question and the prepared click is not needed. "&Save" closes if
    // saving succeeds; after a failure the form stays, as it does after "Cancel".
    const Case cases[] = {
        {"", {}, 0, 0, true},
        {"&Save", {{formIsDirty, 1}}, 1, 1, true},
        {"&Save", {{formIsDirty, 1}, {formSave, 1}}, 1, 1, false},
        {"&Don't Save", {{formIsDirty, 1}}, 1, 0, true},
        {"Cancel", {{formIsDirty, 1}}, 1, 0, false},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(&each - cases);
        Person person;
        person.clicks = {each.click};
        FormWinTag* form = Open();
        events.clear();
        answers = each.answers;
        EXPECT_EQ(FormWinClose(form, saveAsk, 0), each.closed);
        EXPECT_EQ(person.messages.size(), each.questions);
        EXPECT_EQ(Count(formSave), each.saves);
        // The form still claims to have changes, but saveNothing closes it without asking.
        if (!each.closed) FormWinClose(form, saveNothing, 0);
        answers.clear();
    }
}

TEST_F(Form, ChildrenCloseFirst) {
    FormWinTag* first = Open();
    FormWinTag* other = Open();
    FormWinTag* child = Open(first);
    FormWinTag* grandchild = Open(child);
    EXPECT_TRUE(FormWinClose(first, saveNothing, 0));
    // The deepest form goes first, so no child is ever left with a destroyed parent; `other` is
    // not related and stays.
    EXPECT_EQ(destroyed, (std::vector{grandchild, child, first}));
    EXPECT_EQ(FormWinGetOpen(), std::vector{other});

    // A click in the child closes the parent, which has to outlive the click.
    destroyed.clear();
    child = Open(other);
    // The result is about the child, which is gone as well, because closing its parent closes it
    // first.
    EXPECT_FALSE(child->Click(14));
    EXPECT_EQ(destroyed, (std::vector{child, other}));

    // A child with changes that a person wants to keep working on.
    first = Open();
    child = Open(first);
    // No Person is there to answer the question about the changes, so the child stays open and
    // holds up the OK of its parent before anything is saved.
    answers = {{formIsDirty, 1}};
    EXPECT_TRUE(first->Click(buttonOK));
    EXPECT_EQ(Count(formSave), 0);
    EXPECT_TRUE(FormWinClose(first, saveNothing, 0));
}

TEST_F(Form, AModalFormIsOverWhenTheCallReturns) {
    short result = 0;
    // With nobody to use it, a modal form ends as if Cancel had been clicked.
    EXPECT_EQ(Open(nullptr, &result), nullptr);
    EXPECT_EQ(result, buttonCancel);

    Person person;
    // Runs while the form is open inside the call of Open. The object can still be asked whether
    // it is open after OK, since it lasts until this function has returned.
    person.use = [](FormWinTag& form) {
        EXPECT_TRUE(FormWinIsModal(&form));
        EXPECT_EQ(form.Find(buttonNext), nullptr);
        form.Enter(11, "Ship");
        form.Click(buttonOK);
        EXPECT_FALSE(form.IsOpen());
    };
    EXPECT_EQ(Open(nullptr, &result), nullptr);
    EXPECT_EQ(result, buttonOK);
    EXPECT_STREQ(way.name, "Ship");
}

TEST_F(Form, AHandleThatHasOutlivedItsFormAnswersNull) {
    FormWinTag* form = Open();
    const FormMgrTag* handle = FormWinGetMgrHandle(form);
    EXPECT_EQ(FormMgrGetWindow(handle), form);
    EXPECT_EQ(FormMgrGetRefCon(handle), FormWinGetRefCon(form));
    FormWinClose(form, saveNothing, 0);
    std::string log;
    const auto before =
        Util::Ops::SetLogHandler([&](int, int, const std::string& text) { log += text; });
    // The handle is stale now. It is answered with null and a failed check in the log, where the
    // text of the check has to appear to the letter.
    EXPECT_EQ(FormMgrGetWindow(handle), nullptr);
    EXPECT_EQ(FormMgrGetRefCon(nullptr), nullptr);
    Util::Ops::SetLogHandler(before);
    EXPECT_NE(log.find("VHN( hForm, MEMID_FORMMGR, Sizeof (FormMgrType) )"), std::string::npos);
}

TEST_F(Form, MovesItsObjects) {
    FormWinTag* form = Open();
    const FormRect before = form->Find(13)->place;
    FMOffsetObjRect(FormWinGetMgrHandle(form), 13, 0, FormPosition2PixelV(17, false));
    FMOffsetObjRect(FormWinGetMgrHandle(form), 53, 0, 17);  // there is none
    EXPECT_EQ(form->Find(13)->place.top, before.top + 17);
    // Undoes the offset of 17 and puts the object back where it was when the form opened.
    FormWinRepositionObjs(form, 10, false, true, 0);
    EXPECT_EQ(form->Find(13)->place.top, before.top);
    FormWinClose(form, saveNothing, 0);
}

}  // namespace
