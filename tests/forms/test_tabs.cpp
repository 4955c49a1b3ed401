/*
 * Checks a form whose fields are spread over tabs, with a sub-form inside one of them. The form is
 * opened with callbacks that find the fixture through the form's refCon and write what they are
 * told to one string, so the tests can compare the order of tab turns and data changes. Values go
 * to a customer record that can be exchanged while the form is open, but the box of the sub-form
 * goes to a member of the fixture.
 */
#include "platform/formsmith/tabs.h"

#include <gtest/gtest.h>

#include "platform/basekit/resources.h"
#include "platform/formsmith/sub_form.h"

namespace {

// Forms 11 and 12 are pages of tabs, and the third tab has no page. Form 13 is loaded by the
// sub-form callback. Label 39 is on both pages, so it has to be looked up within a page.
const EmbeddedFile files[] = {{"tabs.toml", R"(
[form.10]
objects = [
    {id = 20, kind = "tabs"},
    {id = 21, kind = "tab", page = 11},
    {id = 22, kind = "tab", page = 12},
    {id = 23, kind = "tab"},
]
[form.11]
objects = [{id = 31, kind = "text"}, {id = 39, kind = "label"}]
[form.12]
objects = [
    {id = 32, kind = "number"},
    {id = 33, kind = "button"},
    {id = 34, kind = "subform"},
    {id = 39, kind = "label"},
]
[form.13]
objects = [{id = 35, kind = "check"}]
)"},
                              {nullptr, nullptr}};

enum Object : short {
    strip = 20,
    address,
    payment,
    job,
    cityField = 31,
    limitField,
    doneButton,
    cardForm,
    cardBox,
    hint = 39
};

class Tabs : public testing::Test {
  protected:
    struct Customer {
        char city[8] = "Bay";
        int limit = 5;
    } customer;
    bool hasCard = false;
    ResourceModule module{files};
    std::string events;
    // No tab has the id 0, so by default none is refused. The start tab is read while the form is
    // created and has to be set before Open.
    short refusedTab = 0, startTab = 0;

    static Tabs& Of(const FormMgrTag* form) { return *static_cast<Tabs*>(form->refCon); }
    static std::int64_t Main(FormWinTag* form, FormEventType event, FormObjTag*, short object,
                             std::int64_t, std::int64_t) {
        if (event == formCreated) FOTabSetActiveTab(form->Find(strip), Of(form).startTab, 0);
        if (event == formDataChanged) Of(form).events += "changed " + std::to_string(object) + ", ";
        return event == formClicked && object == doneButton ? clickClose : 0;
    }
    // Called before a tab turns and again once it has. A result other than 0 keeps the form on its
    // old tab, and the second call doesn't come.
    static std::int64_t Turn(FormWinTag* form, TabMsgType message, short tab) {
        Of(form).events += (message == tabActivates ? "to " : "on ") + std::to_string(tab) + ", ";
        return tab == Of(form).refusedTab;
    }
    // Names the first field by its id, and on set-up gives 0 if the box could be bound.
    static std::int64_t Card(FormMgrTag* card, FormEventType event, FormObjTag*, short,
                             std::int64_t, std::int64_t) {
        if (event == subFormFirstField) return cardBox;
        return event == subFormSetUp &&
               !SubFormSetOffsets(card, &Of(card).module, 13, 13, {{cardBox, &Of(card).hasCard}});
    }
    FormWinTag* Open() {
        // The city and the limit are bound as members of the record and not by address, which lets
        // MoveData point them at another customer.
        return FormWinCreate(&module, 10, Main, &customer, 0, nullptr, 0, 0, this, false, nullptr,
                             {{cityField, &Customer::city},
                              {limitField, &Customer::limit},
                              {cardForm, Card, this},
                              {strip, Turn}});
    }
};

// The limit can be read but not entered while its tab is behind. MoveData stores "Port" in the old
// record and goes on with the new one, so the later 7 reaches only that. The click in the sub-form
// adds no change to the main form's log.
TEST_F(Tabs, HoldFieldsOfTheFormItself) {
    FormWinTag* form = Open();
    ASSERT_NE(form, nullptr);
    EXPECT_EQ(form->focus, cityField);
    EXPECT_EQ(form->Find(limitField)->GetText(), "5");
    EXPECT_TRUE(Result::Failed(form->Enter(limitField, "7"))) << "it isn't in front";
    EXPECT_EQ(form->Enter(cityField, "Port"), Result::ok);

    Customer next;
    form->MoveData(&customer, &next);
    form->Click(payment);
    EXPECT_EQ(form->Enter(limitField, "7"), Result::ok);
    form->Click(cardBox);
    EXPECT_EQ(events, "to 21, on 21, changed 31, to 22, on 22, changed 32, ");
    EXPECT_STREQ(customer.city, "Port");
    EXPECT_EQ(customer.limit, 5);
    EXPECT_EQ(next.limit, 7);
    EXPECT_TRUE(hasCard);
    EXPECT_FALSE(form->Click(doneButton));
}

// The refused tab is asked once and never gets its "on", while the disabled one isn't asked at
// all.
TEST_F(Tabs, AreTurnedOnlyWhereThatIsAllowed) {
    startTab = payment;
    refusedTab = address;
    FormWinTag* form = Open();
    FormObjTag* tabs = form->Find(strip);
    FOTabDisableTab(tabs, job);
    form->Click(address);
    form->Click(job);
    EXPECT_EQ(FOTabGetActiveTab(tabs), payment);
    EXPECT_EQ(events, "to 22, on 22, to 21, ");

    FOTabHideObj(tabs, payment, hint);
    EXPECT_TRUE(form->Find(address)->content->Find(hint)->shown);
    EXPECT_FALSE(form->Find(payment)->content->Find(hint)->shown);

    FOTabEnableTab(tabs, job);
    // Removing the tab in front brings up the job tab. The limit field can still be found, but
    // isn't shown.
    FOTabRemoveTab(tabs, payment, 0);
    EXPECT_EQ(FOTabGetActiveTab(tabs), job);
    EXPECT_FALSE(form->Find(limitField)->IsShown());
    FormWinClose(form, saveNothing, 0);
}

}  // namespace
