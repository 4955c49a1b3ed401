/*
 * Drives one form field whose choices come from a list of stored elements, and checks what typed
 * text, record numbers and filters do to the field and to the record bound to it. A test fills the
 * list with Add, opens form 10 through the fixture, enters values in object 11 and compares the
 * field's text and choices with `ship`. The binder reads and writes `ship` through the fixture's
 * getter and setter, so the form and the test look at the same element. Because the binder points
 * into the fixture, each test closes its form before it ends.
 */
#include "platform/basekit/resources.h"
#include "tests/lists/lists.h"

namespace {

const EmbeddedFile files[] = {{"order.toml", R"(
[form.10]
title = "Order"
objects = [{id = 11, kind = "element", caption = "&Ship Via"}]
)"},
                              {nullptr, nullptr}};

// A form over a property that names a shipping method.
class ElementField : public ListTest {
  protected:
    ResourceModule module{files};
    // Record number 0 names no element, and the field shows it as an empty text.
    CShip ship{0, featurePlain};

    const CShip& GetShip() { return ship; }
    // Takes over just the record number, so `ship` stays the object that GetShip hands out and
    // merely names another element. The sender is ignored because nobody is advised: Open gives
    // the binder no advise functor.
    ResultCode SetShip(const CShip& value, CBFunctor0) {
        ship.SetRecNum(value.GetRecNum());
        return 0;
    }
    static std::int64_t Procedure(FormWinTag*, FormEventType, FormObjTag*, short, std::int64_t,
                                  std::int64_t) {
        return 0;
    }
    // The empty functors leave the property without a validator and without listeners, so a
    // refused entry in these tests comes from the field and not from the property.
    FormWinTag* Open() {
        using Binder = FOBinder<CShip, const CShip&, const CShip&>;
        auto* binder =
            new Binder({this, &ElementField::SetShip}, {this, &ElementField::GetShip}, {}, {}, {});
        return FormWinCreate(&module, 10, Procedure, nullptr, 0, nullptr, 0, 0, nullptr, false,
                             nullptr, {{11, binder}});
    }
    static std::string Choices(const FormWinTag& form) {
        std::string names;
        for (const auto& entry : form.Find(11)->GetChoices().entries) names += entry.text + " ";
        return names;
    }
};

TEST_F(ElementField, OffersTheListWithoutInactiveElements) {
    const int ups = Add("UPS"), truck = Add("Truck");
    Add("Courier");
    // Hiding takes the write lock first, then the change and the save; the lock is gone before the
    // form opens.
    CShip hidden(truck, featurePlain);
    ASSERT_TRUE(hidden.AcquireWriteLock());
    hidden.SetIsHidden(1, CBFunctor0());
    ASSERT_EQ(hidden.Save(), 0);
    hidden.ReleaseAllLocks();

    FormWinTag* form = Open();
    ASSERT_NE(form, nullptr);
    EXPECT_EQ(form->Find(11)->GetText(), "");
    EXPECT_EQ(Choices(*form), "Courier UPS ");
    EXPECT_EQ(form->Enter(11, "ups"), 0);
    EXPECT_EQ(ship.GetRecNum(), ups);
    EXPECT_EQ(form->Find(11)->GetText(), "UPS");
    // A hidden element is still accepted by its record number, and as the current value it appears
    // among the choices again.
    EXPECT_EQ(form->Enter(11, truck), 0);
    EXPECT_EQ(Choices(*form), "Courier Truck UPS ");
    EXPECT_EQ(form->Enter(11, ""), 0);
    EXPECT_FALSE(ship.IsValid());
    for (const FormValue& nothing : {FormValue(-1), FormValue(99)}) {
        EXPECT_TRUE(Result::Failed(form->Enter(11, nothing)));
    }
    FormWinClose(form, saveNothing, 0);
}

TEST_F(ElementField, LosesOnlyTheFiltersOfOneClass) {
    struct Without : FOEditFilter {
        Without(int recNum, short ofClass) : left(recNum), filterClass(ofClass) {}
        bool Admits(const CAbstractEdListElement& each) const override {
            return each.GetRecNum() != left;
        }
        short GetClass() const override { return filterClass; }
        int left;
        short filterClass;
    };
    const int ups = Add("UPS"), truck = Add("Truck");
    Add("Courier");
    FormWinTag* form = Open();
    FOEditAddFilter(form->Find(11), new Without(ups, 33));
    FOEditAddFilter(form->Find(11), new Without(truck, 35));
    EXPECT_EQ(Choices(*form), "Courier ");
    // Drops the filter of class 33, so UPS returns, while the one of class 35 goes on keeping
    // Truck out.
    FOEditRemoveFilter(form->Find(11), 33, 30000, 1);
    EXPECT_EQ(Choices(*form), "Courier UPS ");
    FormWinClose(form, saveNothing, 0);
}

TEST_F(ElementField, TakesNobodyForSomebodyElse) {
    const int mueller = Add("M\xFCller");
    FormWinTag* form = Open();
    // A name that is merely similar leads to a question. No click is prepared for it, so the entry
    // fails and `ship` stays empty.
    EXPECT_TRUE(Result::Failed(form->Enter(11, "Muller")));
    ASSERT_FALSE(person.messages.empty());
    EXPECT_EQ(person.messages[0].text, "Which entry do you mean by \"Muller\"?");
    EXPECT_FALSE(ship.IsValid());
    person.clicks = {"M\xFCller"};
    EXPECT_EQ(form->Enter(11, "Muller"), Result::ok);
    EXPECT_EQ(ship.GetRecNum(), mueller);
    FormWinClose(form, saveNothing, 0);
}

TEST_F(ElementField, AddsATypedNameWhenThePersonWantsIt) {
    FormWinTag* form = Open();
    EXPECT_TRUE(Result::Failed(form->Enter(11, "Ferry")));
    ASSERT_EQ(person.messages.size(), 2u);
    EXPECT_NE(person.messages[1].text.find("\"Ferry\""), std::string::npos);
    EXPECT_EQ(Choices(*form), "");

    // Agrees, and then cancels the form of the new element.
    person.clicks = {"&Yes"};
    EXPECT_TRUE(Result::Failed(form->Enter(11, "Ferry")));
    EXPECT_EQ(Choices(*form), "");

    // Plays the person in the modal form for the new element. The typed name is already filled in,
    // and the name that is accepted there wins over the typed one.
    person.use = [&](FormWinTag& added) {
        EXPECT_TRUE(added.modal);
        EXPECT_EQ(added.parent, form);
        EXPECT_EQ(added.Find(1681)->GetText(), "Ferry");
        added.Enter(1681, "Ferry Boat");
        added.Click(buttonOK);
    };
    person.clicks = {"&Yes"};
    EXPECT_EQ(form->Enter(11, "Ferry"), 0);
    EXPECT_STREQ(ship.GetName(), "Ferry Boat");
    EXPECT_EQ(form->Find(11)->GetText(), "Ferry Boat");
    EXPECT_EQ(FormWinGetOpen(), std::vector{form});
    FormWinClose(form, saveNothing, 0);
}

}  // namespace
