/*
 * Runs a wizard from its first pane to its end, with hooks that choose the next pane, correct
 * entries and refuse to go on. Each test gives the person a function that acts on the form while
 * Run waits, then checks the result and the log of finish, cancel and unlock calls. The next pane
 * comes from the resource unless a hook changes it, so the entered miles and the overnight box
 * decide the path. The bound members keep their values from pane to pane.
 */
#include "platform/formsmith/wizard.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>

#include "platform/basekit/resources.h"
#include "platform/hostframe/app_msg.h"
#include "tests/forms/person.h"

namespace {

// Form 10 only gives the title, and the others are panes. Field 100 is on the first and the last
// one, where it shows the same miles but can't be changed.
const EmbeddedFile files[] = {{"trip.toml", R"(
[form.10]
title = "Trip"
[form.11]
title = "How far?"
help = "HAP_FAR"
next = 12
objects = [{id = 100, kind = "number"}, {id = 101, kind = "check", caption = "Stay overnight"}]
[form.12]
title = "Where to stay"
next = 13
objects = [{id = 102, kind = "text"}, {id = 103, kind = "button", caption = "Skip"}]
[form.13]
title = "Summary"
objects = [{id = 100, kind = "number", readonly = true}]
)"},
                              {nullptr, nullptr}};

enum Pane : short { farPane = 11, stayPane, summaryPane };
enum Object : short { milesField = 100, overnightBox, hotelField, skipButton };

struct Trip final : CWizardIF {
    // One set of bindings serves the three panes. The result is true only if the wizard was
    // finished.
    bool Run() {
        return Wizard(&module, 10, nullptr, this,
                      {{milesField, &miles}, {overnightBox, &overnight}, {hotelField, &hotel}});
    }

    short GetFirstPane() override { return first; }
    // Changes only the help of the middle pane; what isn't set here stays as the resource has it.
    void SetPrevNextAndHapID(short pane, short&, short& next, Util::TString& help) override {
        if (pane == stayPane) help = "HAP_STAY";
    }
    // Only an empty text gets the default, so a hotel typed earlier survives going back and forth.
    void OnPaneCreated(FormMgrTag*, short pane) override {
        if (pane == stayPane && hotel.IsEmpty()) hotel = "Any";
    }
    // Writing through the value changes what is stored: 9000 becomes 500 and is accepted, while -1
    // stays -1 and is refused. Other fields return first, as their value needn't be an int.
    bool OnValidateField(short, short object, FormObjTag*, void* value, bool, bool) override {
        if (object != milesField) return true;
        int& entered = *static_cast<int*>(value);
        entered = std::min(entered, 500);
        return entered >= 0;
    }
    // Pane 0 means that none follows. Any other number of miles sets the middle pane again, so the
    // choice can be taken back.
    void OnDataChanged(FormMgrTag*, short object) override {
        if (object == milesField) SetNextPaneID(miles == 1 ? 0 : stayPane);
    }
    void OnButtonClick(FormMgrTag*, short, short object) override {
        if (object == skipButton) DoNext();
    }
    bool OnValidatePane(short pane) override { return miles > 0; }
    // Without a night the middle pane is skipped. With 13 miles the form is only asked to close,
    // which happens when messages are processed, and false keeps the pane until then.
    bool OnNext(short pane, short& next) override {
        if (pane == farPane && !overnight) next = summaryPane;
        if (miles == 13) DelayedFormWinClose(GetWindow(), saveNothing, 0);
        return miles != 13;
    }
    // The call is noted first, so refused attempts are in the log too. False keeps the wizard
    // open.
    bool OnFinish(short pane) override { return Note("finish", pane), canEnd; }
    bool OnCancel(short pane) override { return Note("cancel", pane), canEnd; }
    void Unlock() override { calls += "unlock"; }
    bool ShouldHideFinishBtn(short) override { return hidesFinish; }
    void Note(const char* call, short pane) { calls += call + std::to_string(pane) + " "; }

    ResourceModule module{files};
    int miles = 0;
    bool overnight = false;
    Util::TString hotel;
    short first = farPane;
    bool canEnd = true, hidesFinish = false;
    std::string calls;
};

class WizardTest : public testing::Test {
  protected:
    // The buttons that a person sees, in brackets those that can't be clicked.
    static std::string Buttons(const FormWinTag& form) {
        std::string text;
        for (const auto& object : form.objects) {
            if (object->kind != FormObjTag::button || !object->shown) continue;
            text += object->enabled ? object->caption + " " : "(" + object->caption + ") ";
        }
        return text;
    }
    void TearDown() override { EXPECT_TRUE(FormWinGetOpen().empty()); }

    Person person;
    Trip trip;
};

// The first way is 11, 13, and Back returns to 11 and not to the skipped 12. With the overnight
// box it is 11, 12, 13, and Back gives 12, where "Lodge" replaces "Any". The refused finish and
// cancel leave the form open, hence two finishes around one cancel in the log.
TEST_F(WizardTest, LeadsFromPaneToPaneAndBackTheSameWay) {
    person.use = [&](FormWinTag& form) {
        EXPECT_EQ(form.title, "Trip");
        EXPECT_EQ(form.help, "HAP_FAR");
        EXPECT_EQ(form.Find(wizardPaneTitle)->caption, "How far?");
        EXPECT_EQ(Buttons(form), "(&Back) &Next (&Finish) Cancel ");
        form.Click(buttonNext);
        EXPECT_EQ(trip.GetPane(), farPane) << "it isn't valid yet";
        EXPECT_EQ(form.Enter(milesField, "-1"), Result::fail);
        EXPECT_EQ(form.Enter(milesField, "9000"), Result::ok);

        form.Click(buttonNext);
        EXPECT_EQ(trip.GetPane(), summaryPane);
        EXPECT_EQ(form.Find(milesField)->GetText(), "500");
        // The box belongs to the first pane only, and goes away with it.
        EXPECT_EQ(form.Find(overnightBox), nullptr);
        EXPECT_EQ(Buttons(form), "&Back (&Next) &Finish Cancel ");
        form.Click(buttonBack);
        EXPECT_EQ(trip.GetPane(), farPane);
        EXPECT_FALSE(form.Find(buttonBack)->enabled);

        form.Click(overnightBox);
        form.Click(buttonNext);
        EXPECT_EQ(form.help, "HAP_STAY");
        EXPECT_EQ(form.focus, hotelField);
        EXPECT_EQ(form.Find(hotelField)->GetText(), "Any");
        form.Click(skipButton);
        form.Click(buttonBack);
        EXPECT_EQ(form.Enter(hotelField, "Lodge"), Result::ok);
        form.Click(buttonNext);
        trip.canEnd = false;
        EXPECT_TRUE(form.Click(buttonFinish));
        EXPECT_TRUE(form.Click(buttonCancel));
        trip.canEnd = true;
        EXPECT_FALSE(form.Click(buttonFinish));
    };
    EXPECT_TRUE(trip.Run());
    EXPECT_STREQ(trip.hotel.c_str(), "Lodge");
    EXPECT_EQ(trip.calls, "finish13 cancel13 finish13 unlock");
}

// One mile sets the next pane to 0, and Finish takes the place of Next at once, without a turn of
// the pane.
TEST_F(WizardTest, AHiddenFinishComesWhereThereIsNoNextPane) {
    trip.hidesFinish = true;
    person.use = [&](FormWinTag& form) {
        EXPECT_EQ(Buttons(form), "(&Back) &Next Cancel ");
        form.Enter(milesField, "1");
        EXPECT_EQ(Buttons(form), "(&Back) &Finish Cancel ");
        // Set behind the form's back to make the pane invalid. OnFinish isn't reached then, so the
        // log has no "finish11".
        trip.miles = 0;
        EXPECT_TRUE(form.Click(buttonFinish)) << "the last pane is validated too";
        EXPECT_FALSE(form.Press(KeyEvenInfoTag::escape));
    };
    EXPECT_FALSE(trip.Run());
    EXPECT_EQ(trip.calls, "cancel11 unlock");
}

TEST_F(WizardTest, IsCancelledWhenItIsClosedOrLacksAPane) {
    person.use = [&](FormWinTag& form) {
        form.Enter(milesField, "13");
        EXPECT_TRUE(form.Click(buttonNext));
        // Carries out the delayed close. It counts as a cancel although nobody clicked the button.
        AppMsg::ProcessAll();
        EXPECT_FALSE(form.IsOpen());
    };
    EXPECT_FALSE(trip.Run());
    EXPECT_EQ(trip.calls, "cancel11 unlock");

    // No form has this id, so Run has to fail without calling the person.
    trip.first = 99;
    person.use = [](FormWinTag&) { ADD_FAILURE() << "there is nothing to show"; };
    EXPECT_FALSE(trip.Run());
}

}  // namespace
