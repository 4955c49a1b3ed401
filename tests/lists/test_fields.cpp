// What the lines of frame/list_fields.h give every field.
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_cterm.h"
#include "lists/small/el_cvehicle.h"
#include "tests/lists/lists.h"

namespace {

// Checks what the field macros provide: values, refusals, change notices, entries of arrays and
// references to other elements. Labelled lays two arrays over the description of a vehicle, which
// gives the indexed macros a real record and row to work on, and Listener counts the notices it
// gets. The tests call setters and compare the result code, the value and the counts. Some set a
// value in an in-memory element and read it back through a second one, which must answer from the
// row without loading the record.
class Listener {
  public:
    CBFunctor0 AsFunctor() { return {this, &Listener::Hear}; }
    int heard = 0;

  private:
    void Hear() { ++heard; }
};

// A vehicle whose description, in record and row, is taken for arrays.
template <std::size_t offset>
struct Arrays {
    // Padding that makes the arrays start exactly where the description does. They take 3 times 8
    // bytes for the lines, each with up to 7 characters and the final zero, and then the labels,
    // all of which must fit in the description.
    char before[offset];
    char line[3][8];
    std::int16_t label[2];
};
class Labelled : public CVehicle {
  public:
    using CVehicle::CVehicle;
    using DerivedElement = Labelled;
    using Fields = Arrays<offsetof(VehicleType, description)>;
    using Row = Arrays<offsetof(VehicleRow, description)>;

    FIELD_PLACE(Line, line);
    INDEXED_ALL_BUT_SETTER(Line, LineBinder, AnyThatFits);
    INDEXED_SETTER(Line);
    // Without an index this is the list of those who listen to the array as a whole, apart from
    // the listeners of its entries.
    CSimpleAdvisorSite* GetAllLinesNotificationList() { return GetListeners(placeOfLine); }

    FIELD_PLACE(Label, label);
    INDEXED_ALL_BUT_SETTER(Label, LabelBinder, AnyValue);
    INDEXED_OWN_SETTER(Label);
};

ResultCode Labelled::SetLabel(long index, short label, CBFunctor0 sender) {
    return WriteLabel(index, label, sender,
                      [&] { SetLine(index, std::to_string(GetLabel(index))); });
}

using Fields = ListTest;

TEST_F(Fields, EachEntryOfAnArrayHasItsValueAndItsListeners) {
    Labelled element(0, featurePlain);
    Listener first, second, all, sender;
    element.AdviseLine(0, first.AsFunctor());
    element.AdviseLine(1, second.AsFunctor());
    element.AdviseLine(0, sender.AsFunctor());
    element.GetAllLinesNotificationList()->Advise(all.AsFunctor());

    // The sender listens to this entry too, but isn't told of a change that it made itself.
    EXPECT_EQ(element.SetLine(0, "1234567", sender.AsFunctor()), Result::ok);
    // Eight characters leave no room for the final zero. The text is refused whole, not cut, and
    // nobody is notified.
    EXPECT_EQ(element.SetLine(0, "12345678"), ListResult::textTooLong);
    // This view has no zero after its fifth character, so the setter must go by the length or it
    // would take over "third line".
    EXPECT_EQ(element.SetLine(2, std::string_view("third line").substr(0, 5)), Result::ok);
    EXPECT_STREQ(element.GetLine(0), "1234567");
    EXPECT_STREQ(element.GetLine(1), "");
    EXPECT_STREQ(element.GetLine(2), "third");
    // Entry 0 changed once, entry 1 not at all, and the listener to the whole array hears nothing
    // of single entries.
    EXPECT_EQ(std::tuple(first.heard, second.heard, all.heard, sender.heard),
              std::tuple(1, 0, 0, 0));

    const std::unique_ptr<IndexedBinderOf<short>> label(std::as_const(element).LabelBinder(1));
    EXPECT_EQ(label->Set(42, {}), Result::ok);
    EXPECT_EQ(label->Get(), 42);
    EXPECT_EQ(element.GetLabel(0), 0);
    EXPECT_STREQ(element.GetLine(1), "42");
    EXPECT_EQ(second.heard, 1);
}

TEST_F(Fields, AnEntryThatAnArrayLacksIsEmptyAndRefused) {
    Labelled element(0, featurePlain);
    element.SetName("Van");
    element.SetLabel(0, 7);
    // The lines have the indexes 0 to 2, so these two lie just outside at either end.
    for (const long index : {-1, 3}) {
        EXPECT_EQ(element.ValidateLine(index, "x"), Result::invalidArgument);
        EXPECT_EQ(element.SetLine(index, "x"), Result::invalidArgument);
        EXPECT_STREQ(element.GetLine(index), "");
    }
    EXPECT_EQ(element.GetLabel(0), 7);
}

TEST_F(Fields, TheRowAnswersForEntriesWithoutTheRecord) {
    const int van = Add<CVehicle>("Van");
    Labelled inMemory(van, featureInMemory);
    ASSERT_EQ(inMemory.SetLabel(1, 300), Result::ok);

    const Labelled other(van, featurePlain);
    // The value is there although nobody called Save: the in-memory element works on the row that
    // the list holds.
    EXPECT_EQ(other.GetLabel(1), 300);
    EXPECT_STREQ(other.GetLine(1), "300");
    EXPECT_STREQ(other.GetLine(0), "");
    EXPECT_FALSE(other.HasDiskData());
}

TEST_F(Fields, ARowKeepsTheEntriesOfAnArrayBesideItself) {
    const int ann = Add<CName>("Ann");
    CName inMemory(ann, featureInMemory);
    ASSERT_EQ(inMemory.SetAddr(2, "Third line"), Result::ok);

    const CName other(ann, featurePlain);
    EXPECT_STREQ(other.GetAddr(2), "Third line");
    EXPECT_STREQ(other.GetAddr(1), "");
    EXPECT_FALSE(other.HasDiskData());
}

TEST_F(Fields, AReferenceRefusesAnElementThatIsNotSaved) {
    // One element has a record and the other just the number of a new one, which a reference could
    // not be resolved by later.
    const CTerm saved(Add<CTerm>("Net 30"), featurePlain), unsaved(newRecNum, featurePlain);
    CName name(0, featurePlain);
    Listener listener;
    name.AdviseTerms(listener.AsFunctor());
    ASSERT_EQ(name.SetTerms(saved), Result::ok);

    EXPECT_EQ(name.ValidateTerms(unsaved), ListResult::parentIsNew);
    EXPECT_EQ(name.SetTerms(unsaved), ListResult::parentIsNew);
    EXPECT_STREQ(name.GetTerms().GetName(), "Net 30");
    // The single notice is for the saved terms; the refused ones neither replaced them nor told
    // anybody.
    EXPECT_EQ(listener.heard, 1);

    // Number 0 differs from the number of a new element: it means no reference, so it is accepted
    // and clears the field.
    EXPECT_EQ(name.SetTerms(CTerm(0, featurePlain)), Result::ok);
    EXPECT_TRUE(name.GetTerms().IsNotValid());
}

TEST_F(Fields, ListenersStayWithTheirElement) {
    CItem item(Add<CItem>("Bolt"), featurePlain);
    Listener listener;
    item.AdviseLongDesc(listener.AsFunctor());
    // The copy takes the values but not the listeners, so a change to it isn't heard.
    CItem copy(item);
    copy.SetLongDesc("Of the copy");
    EXPECT_EQ(listener.heard, 0);

    // Assigning replaces the values and leaves the listeners of the target, which therefore hear
    // the next change.
    item = CItem(0, featurePlain);
    item.SetLongDesc("A steel bolt");
    EXPECT_EQ(listener.heard, 1);
    // A setter may be given a part of its own field.
    item.SetLongDesc(item.GetLongDesc() + 2);
    EXPECT_STREQ(item.GetLongDesc(), "steel bolt");
}

}  // namespace
