/*
 * Checks that a Dialog turns what happens in its form into calls of its virtual methods, and that
 * focus and looks follow the form file. Parcel notes its calls in a string that belongs to the
 * test, so that even its deletion can be seen. The fixture runs it as a modal form, in which the
 * person carries out the steps that a test hands over; one test opens it modeless instead.
 */
#include "platform/formsmith/dialog.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>

#include "platform/basekit/resources.h"
#include "platform/frontdesk/main_window.h"
#include "tests/forms/person.h"

namespace {

const EmbeddedFile files[] = {{"parcel.toml", R"(
[form.10]
objects = [
    {id = 11, kind = "label", caption = "Parcel", bold = true, color = "#102030"},
    {id = 12, kind = "text", caption = "To", length = 5, toolTip = "Who gets it"},
    {id = 13, kind = "check", caption = "Urgent", tabIndex = 1},
    {id = 14, kind = "number", caption = "Weight", background = "#FFFFC0"},
    {id = 15, kind = "button", caption = "Weigh", picture = "scales", tabIndex = -1},
]
)"},
                              {nullptr, nullptr}};
ResourceModule module{files};

// Numbered on from 11 to match the ids in the form file, so the order counts.
enum Object : short { heading = 11, toField, urgentBox, weightField, weighButton };

struct Parcel final : Dialog {
    explicit Parcel(std::string& noted) : calls(noted) {}
    ~Parcel() override { calls += "deleted"; }
    // The form writes straight into these members, so the dialog has to outlive it.
    std::vector<FormBinding> GetBindings() {
        return {{toField, &to}, {urgentBox, &urgent}, {weightField, &weight}};
    }

    void OnReady() override { calls += "ready "; }
    // Only the weight is an int, so the object is checked before the value is read as one.
    bool OnEntered(short object, const void* value) override {
        return object != weightField || *static_cast<const int*>(value) > 0;
    }
    void OnRefused(short object, ResultCode) override { Note("refused", object); }
    void OnChanged(short object) override { Note("changed", object); }
    FormClickReturnType OnClicked(short object) override {
        return object == weighButton ? clickClose : clickGoOn;
    }
    bool OnSave() override { return weight > 0; }
    void OnClosed() override { calls += "closed "; }
    // The meaning of lData1 depends on the event: a buffer to write the hint to, or the key with
    // which the field was left. Answering with the complement of an id sends the focus to that
    // object.
    std::int64_t OnEvent(FormEventType event, FormObjTag* object, std::int64_t lData1,
                         std::int64_t) override {
        if (event == formGetHint) std::strcpy(reinterpret_cast<char*>(lData1), "A name");
        if (event != formFieldLeft) return 0;
        left += std::to_string(object->id) + ":" + std::to_string(lData1) + " ";
        return lData1 == KeyEvenInfoTag::down ? ~urgentBox : 0;
    }
    void Note(const char* call, short object) { calls += call + std::to_string(object) + " "; }

    std::string& calls;
    std::string to, left;
    bool urgent = false;
    int weight = 0;
};

class DialogTest : public testing::Test {
  protected:
    short Run(std::function<void(FormWinTag&)> use) {
        person.use = std::move(use);
        return parcel.RunModal(&module, 10, nullptr, parcel.GetBindings());
    }

    Person person;
    // Declared before the parcel, whose destructor still writes to it.
    std::string calls;
    Parcel parcel{calls};
};

TEST_F(DialogTest, TurnsEventsIntoCalls) {
    const short button = Run([](FormWinTag& form) {
        EXPECT_TRUE(form.Click(buttonOK)) << "it has no weight";
        form.Enter(toField, "Annabel");
        form.Enter(toField, "Ann");
        EXPECT_EQ(form.Enter(weightField, "-2"), Result::fail);
        form.Enter(weightField, "2");
        EXPECT_FALSE(form.Click(buttonOK));
    });
    EXPECT_EQ(button, buttonOK);
    EXPECT_EQ(parcel.to, "Ann");
    // "Annabel" is longer than the 5 characters allowed and is reported as refused12. The weight
    // -2 is turned down by OnEntered itself, which brings no call of OnRefused.
    EXPECT_EQ(calls, "ready refused12 changed12 changed14 closed ");
    EXPECT_EQ(Run([](FormWinTag& form) { form.Click(weighButton); }), weighButton);
}

TEST_F(DialogTest, AModelessOneGoesWithItsFormOrWithoutOne) {
    // Not deleted here, because a modeless dialog deletes itself once its form has closed.
    auto* modeless = new Parcel(calls);
    FormWinTag* form = modeless->OpenModeless(&module, 10, nullptr, modeless->GetBindings());
    EXPECT_EQ(calls, "ready ");
    form->Click(buttonCancel);
    EXPECT_EQ(calls, "ready closed deleted");

    calls.clear();
    // Without bindings no form comes about. The dialog is deleted all the same, with neither
    // OnReady nor OnClosed called.
    EXPECT_EQ((new Parcel(calls))->OpenModeless(&module, 10, nullptr), nullptr);
    EXPECT_EQ(calls, "deleted");
}

TEST_F(DialogTest, TheKeyboardGoesInTabOrderUnlessItIsSentElsewhere) {
    Run([&](FormWinTag& form) {
        const auto press = [&](KeyEvenInfoTag::Code key) { return form.Press(key), form.focus; };
        FormWinDisableObj(&form, buttonCancel);
        // The tabIndex of 1 puts the check box first, so the round is 13, 12, 14, OK. The disabled
        // Cancel and the button with the tabIndex -1 are passed over.
        for (const short next : std::vector<short>{weightField, buttonOK, urgentBox, toField}) {
            EXPECT_EQ(press(KeyEvenInfoTag::tab), next);
        }
        EXPECT_EQ(press(KeyEvenInfoTag::backTab), urgentBox);

        parcel.left.clear();
        form.Enter(toField, "Ann");
        form.Enter(toField, "Bob");
        EXPECT_EQ(press(KeyEvenInfoTag::down), urgentBox);
        // Entering a name takes the focus from the check box without a key, hence 13:0. The second
        // name stays in the same field and adds nothing; the down key then leaves it with 264.
        EXPECT_EQ(parcel.left, "13:0 12:264 ");
    });
}

TEST_F(DialogTest, KeepsHowItsObjectsLook) {
    Run([](FormWinTag& form) {
        // Colours are kept with red in the lowest byte, so "#102030" becomes 0x302010.
        EXPECT_EQ(form.Find(heading)->look, (FormLook{.color = 0x302010, .font = {.bold = true}}));
        EXPECT_EQ(form.Find(toField)->look, FormLook{.toolTip = "Who gets it"});
        EXPECT_EQ(form.Find(weighButton)->look.picture, "scales");
        ButtonSetGraphics(form.Find(weighButton), LoadIconA(GetOVWinInstance(), 2038), {});
        EXPECT_EQ(form.Find(weighButton)->look.picture, "edit");

        // The first colour is for fields to fill in, the second for the rest. The weight keeps the
        // background from its file.
        FormMgrSetColors(&form, 0xEEEEEE, 0xDDDDDD);
        EXPECT_EQ(form.Find(toField)->GetBackground(), 0xEEEEEEu);
        EXPECT_EQ(form.Find(weightField)->GetBackground(), 0xC0FFFFu);
        EXPECT_EQ(form.Find(heading)->GetBackground(), 0xDDDDDDu);

        // A hint is shown only once it is enabled, and only while the field is empty.
        EXPECT_EQ(form.Find(toField)->GetHint(), "");
        FormWinEnableObjHint(&form, toField);
        EXPECT_EQ(form.Find(toField)->GetHint(), "A name");
        form.Enter(toField, "Ann");
        EXPECT_EQ(form.Find(toField)->GetHint(), "");
    });
}

}  // namespace
