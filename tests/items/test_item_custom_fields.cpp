// The custom fields of items: their values, their two dialogs, and the subtotals over them.
#include "lists/customfields/cfformatmodels.h"
#include "lists/items/el_citem_custom_fields.h"
#include "lists/items/el_citem_subtotal.h"
#include "lists/small/el_style.h"
#include "platform/layoutsmith/form_style.h"
#include "platform/rollbook/undo.h"
#include "tests/items/item_books.h"

namespace {

using namespace ItemCustomForm;

// The format id these tests give to a field that takes numbers. With it "12" is accepted and
// "many" is refused.
constexpr int wholeNumber = 2100;

// Items whose custom fields are defined in two ways. Define stores a definition directly, for
// tests in which the rule itself matters. InDefinitions goes through the values dialog to the
// definitions dialog, for tests of what a person may enter there.
class ItemCustomFieldTest : public ItemBooksTest {
  protected:
    // Reads the whole set of definitions, changes the one at index and saves the set again, so
    // fields that a test defined earlier stay as they are. The index counts from 0 and is the one
    // SetCustFieldData takes.
    static void Define(int index, const char* label, int format, bool isRequired = false,
                       bool isUsed = true) {
        CustItemFieldDfnTag all;
        GetCustomItemFields(&all);
        CustItemFieldElementTag& field = all.fields[index];
        std::strcpy(field.label, label);
        field.inUse = isUsed;
        field.dataType.SetTypeId(format);
        ApplyCustomFieldFormatModel(field.dataType);
        field.dataType.SetListRequire(isRequired);
        EXPECT_OK(SaveCustomItemFields(&all));
    }
    // A person goes from an item's values to the definitions, and closes both with OK.
    void InDefinitions(const std::function<void(FormWinTag&, TeskTableTag&)>& work) {
        // One handler serves both dialogs and tells them apart by id. It refers to work, which
        // need not outlive this call, so a test that opens another dialog afterwards must set
        // person.use anew.
        person.use = [&](FormWinTag& form) {
            if (form.id == values) form.Click(defineButton);
            if (form.id == definitions) work(form, *form.Find(definitionsTable)->rows);
            form.Click(buttonOK);
        };
        CItem item = AddItem(("Item " + std::to_string(++m_items)).c_str());
        item.ShowCustomFields(nullptr);
        item.ReleaseAllLocks();
    }

  private:
    int m_items = 0;
};

TEST_F(ItemCustomFieldTest, ValuesKeepToTheirFormatsAndAreThereWhereRequired) {
    // Both items are stored before the field has a format: one with a text that the format will
    // refuse, one with no value at all.
    const CItem old = AddItem("Old", ITEM_SERVICE, [](CItem& i) { i.SetCustFieldData(3, "many"); });
    CItem bare = AddItem("Bare");
    Define(3, "Weight", wholeNumber, true);
    // Undoing the deletion stores an item that lacks a required value, and must not be refused for
    // that.
    ASSERT_TRUE(EdListDoDelete(bare.GetList(), 0, &bare, false, deleteNow));
    EXPECT_TRUE(EdListUndoLastEdit()) << LastMessage();
    CItem item;
    Complete(item, "New", ITEM_SERVICE);
    // The result is the base code plus the index of the field, so the 3 says that Weight is meant.
    EXPECT_EQ(item.Save(), ItemResult::customFieldMissing + 3);
    EXPECT_EQ(item.SetCustFieldData(3, "many"), ItemResult::customFieldInvalid + 3);
    // Indexes end at 14. With 15 there is no field to name, so the plain result for a bad argument
    // comes back.
    EXPECT_EQ(item.SetCustFieldData(15, "12"), Result::invalidArgument);
    EXPECT_EQ(item.SetCustFieldData(3, "12"), Result::ok);
    EXPECT_EQ(item.Save(), Result::ok);
    EXPECT_EQ(item.SetCustFieldData(3, ""), ItemResult::customFieldMissing + 3);
    // An item may be given the value it already has, even though the format would refuse it as a
    // new entry.
    EXPECT_EQ(Stored(old).SetCustFieldData(3, "many"), Result::ok);
    // A group, and an item added in server mode, are let through without the required Weight.
    AddItem("Kit", ITEM_GROUP);
    SetServerMode(true);
    AddItem("Served");
}

TEST_F(ItemCustomFieldTest, ASaveFromTheFormSaysOnceWhatIsMissing) {
    Define(3, "Weight", wholeNumber, true);
    FormWinTag* form = EdListDoEdit(GetItemListPtr(), 0, 0);
    form->Enter(ItemForm::nameField, "Bolt");
    form->Enter(ItemForm::postAccntField, "Sales");
    person.use = [](FormWinTag& dialog) {
        dialog.Enter(firstValueField + 3, "12");
        dialog.Click(buttonOK);
    };
    // Click is true while the form stays open. The dialog has taken the 12 by now, but the item
    // still needs another OK, and the missing value must have been told once, not by the form and
    // the dialog both.
    ASSERT_TRUE(form->Click(buttonOK));
    EXPECT_EQ(person.messages.size(), 1u);
    // The next refusal is told again.
    form->Enter(ItemForm::nameField, "");
    ASSERT_TRUE(form->Click(buttonOK));
    EXPECT_EQ(person.messages.size(), 2u);
    FormWinClose(form, saveNothing, 0);
}

TEST_F(ItemCustomFieldTest, TheDialogAsksANewItemForWhatIsMissing) {
    Define(3, "Weight", wholeNumber, true);
    CItem item;
    item.SetName("Bolt");
    // With this set, the dialog tells what is missing as soon as it opens and puts the focus
    // there. Closing it with the value filled in clears the flag again.
    item.SetValidateCustomFieldsOnCreate(true);
    constexpr short weight = firstValueField + 3;
    person.use = [&](FormWinTag& form) {
        EXPECT_EQ(form.title, "Custom Fields for Bolt");
        EXPECT_NE(person.messages.at(0).text.find("Weight"), std::string::npos);
        EXPECT_EQ(form.focus, weight);
        EXPECT_TRUE(form.Find(weight)->IsUsable() && !form.Find(firstValueField)->IsUsable());
        EXPECT_TRUE(form.Click(buttonOK));
        EXPECT_TRUE(Result::Failed(form.Enter(weight, "many")));
        EXPECT_EQ(form.Enter(weight, "12"), Result::ok);
        EXPECT_FALSE(form.Click(buttonOK));
    };
    item.ShowCustomFields(nullptr);
    EXPECT_STREQ(item.GetCustFieldData(3), "12");
    EXPECT_FALSE(item.GetValidateCustomFieldsOnCreate());
    item.ReleaseAllLocks();
}

TEST_F(ItemCustomFieldTest, TheDialogChangesOnlyWhatWasEnteredInIt) {
    Define(0, "Color", wholeNumber);
    Define(1, "Shelf", wholeNumber);
    const CItem bolt = AddItem("Bolt");
    FormWinTag* form = EdListDoEdit(GetItemListPtr(), 0, bolt.GetRecNum());
    // This is the form's own item, not a copy, so what the dialog enters is saved by the OK of the
    // form.
    auto& edited = static_cast<CItem&>(*EdListGetFormElement(form));
    OtherUser ben(path);
    person.use = [&](FormWinTag& dialog) {
        EXPECT_EQ(dialog.Enter(firstValueField, "12"), Result::ok);
        // Another user is the first to save.
        EXPECT_OK(ben.database->Execute(
            "UPDATE items SET change = (SELECT MAX(change) + 1 FROM items), custom_field_2 = '7'"
            " WHERE recnum = " +
            std::to_string(bolt.GetRecNum())));
        // The raised change number makes the stored row newer than the form's copy. The dialog may
        // tell this and stay open once, but a second OK has to close it.
        const bool isTold = dialog.Click(buttonOK);
        EXPECT_TRUE(!isTold || !dialog.Click(buttonOK)) << LastMessage();
    };
    edited.ShowCustomFields(form);
    ASSERT_FALSE(form->Click(buttonOK)) << LastMessage();
    EXPECT_STREQ(Stored(bolt).GetCustFieldData(0), "12");
    // The column custom_field_2 belongs to index 1. The other user's 7 survives because this field
    // was not entered in the dialog.
    EXPECT_STREQ(Stored(bolt).GetCustFieldData(1), "7");
}

TEST_F(ItemCustomFieldTest, FieldsAreDefinedInTheirTable) {
    CustNameFieldElementTag ofNames[CustomField::ofNames];
    std::strcpy(ofNames[0].label, "Region");
    ofNames[0].customers = true;
    EXPECT_OK(CCustomFieldDefs().ChangeNameCustomFieldDictLabel(ofNames));
    InDefinitions([&](FormWinTag& form, TeskTableTag& table) {
        EXPECT_EQ(table.Enter(0, useColumn, 1), Result::ok);
        EXPECT_TRUE(form.Click(buttonOK)) << "a field that is used needs a label";
        // Labels are compared without regard to case, and also with the custom fields of names,
        // where Region was defined above.
        EXPECT_TRUE(Result::Failed(table.Enter(0, nameColumn, "REGION")));
        // The blanks around the label are dropped: it is stored as "Weight".
        EXPECT_EQ(table.Enter(0, nameColumn, " Weight "), Result::ok);
        EXPECT_TRUE(Result::Failed(table.Enter(1, nameColumn, "weight")));
        EXPECT_EQ(table.Enter(0, formatColumn, wholeNumber), Result::ok);
        EXPECT_EQ(table.Enter(1, nameColumn, "Colour"), Result::ok);
        // Use is not ticked for this row, yet the field is found in use afterwards.
        EXPECT_EQ(table.Enter(1, inTransactionsColumn, 1), Result::ok);
        EXPECT_FALSE(table.Insert(0));
    });
    CustItemFieldDfnTag all;
    GetCustomItemFields(&all);
    EXPECT_STREQ(all.fields[0].label, "Weight");
    EXPECT_EQ(all.fields[0].dataType.GetTypeId(), wholeNumber);
    EXPECT_TRUE(all.fields[1].inUse && all.fields[1].dataType.GetTxnRequire());
    const auto formats = BuildCustomFieldFormatPickList(&all);
    EXPECT_EQ(formats->entries.back().text, "Edit multi-choice list...");
    EXPECT_EQ(formats->entries.end()[-3].id, CustomField::pickOnly);
    EXPECT_FALSE(formats->Find(CustomField::pickOrText));

    // A field with values changes only after a yes; one on a template stays in use.
    AddItem("Bolt", ITEM_SERVICE, [](CItem& item) { item.SetCustFieldData(0, "12"); });
    CCustomStyle invoice(featurePlain);
    ELStyleGetDefaultForView(&invoice, TVIEW_INVOICE, styleFollowsPreferences);
    const std::unique_ptr<CFormStyle> layout(
        StyleNew(invoice.GetStyleView(), invoice, featurePlain));
    ASSERT_TRUE(ReadOwnLayout(*layout, invoice));
    layout->GetFieldManager()->m_fields.push_back({STYLE_FIRST_ITEM_CUSTOM, StyleField::lines});
    ASSERT_EQ(layout->Save(), Result::ok);
    // No yes is prepared, so the label and format of field 0 stay, and the template keeps it in
    // use. Field 1 has no values and was not put on the template, so it can be given up, and its
    // tick for transactions goes too.
    InDefinitions([&](FormWinTag&, TeskTableTag& table) {
        table.Enter(0, nameColumn, "Mass");
        table.Enter(0, formatColumn, CustomField::anyText);
        table.Enter(0, useColumn, 0);
        table.Enter(1, useColumn, 0);
    });
    GetCustomItemFields(&all);
    EXPECT_STREQ(all.fields[0].label, "Weight");
    EXPECT_TRUE(all.fields[0].inUse && all.fields[0].dataType.GetTypeId() == wholeNumber);
    EXPECT_FALSE(all.fields[1].inUse || all.fields[1].dataType.GetTxnRequire());
}

TEST_F(ItemCustomFieldTest, OneUserAtATimeDefinesThem) {
    OtherUser ben(path);
    ASSERT_TRUE(ben.locks->Acquire({DBMgr::LockKind::feature, 42}, nullptr));
    // Ben holds the lock, so the definitions must not open at all. The message has to name him.
    InDefinitions([](FormWinTag&, TeskTableTag&) { ADD_FAILURE(); });
    EXPECT_NE(LastMessage().find("Ben"), std::string::npos) << LastMessage();
}

TEST_F(ItemCustomFieldTest, ASubtotalAddsUpTheFieldsThatHoldNumbers) {
    Define(0, "Weight", wholeNumber);
    Define(1, "Colour", CustomField::anyText);
    Define(2, "Length", wholeNumber, false, false);
    CSubTotalFieldsMgr columns;
    // Four columns come before the custom ones, so Weight is the fifth, at index 4. Colour holds
    // text and Length is not in use, so neither counts.
    EXPECT_EQ(columns.GetCount(), 5);
    EXPECT_STREQ(columns.GetEntryByIndex(4)->name, "Weight");
    EXPECT_EQ(columns.GetFields(), subTotalAmount);
    EXPECT_EQ(CSubTotalFieldsMgr(0, false).GetFields(), 0u);
    // The bit of a field is the first custom bit shifted by its index. Shifted once it means
    // Colour, which cannot be added up.
    EXPECT_EQ(CSubTotalFieldsMgr(subTotalFirstCustomField << 1, true).GetFields(), 0u);

    columns.SetFieldsAndFieldsMultiplier(subTotalCost | subTotalFirstCustomField, ~0u);
    CSubTotalFieldsMgr copy;
    copy = columns;
    EXPECT_TRUE(copy.SubTotalCostOn() && copy.SubTotalCustomFieldOn(0) && !copy.SubTotalAmountOn());
    // The multiplier was set with every bit, but keeps just those of the chosen fields.
    EXPECT_EQ(copy.GetFieldsMultiplier(), subTotalCost | subTotalFirstCustomField);
    failedChecks.Expect("0 <= index && index < TOT_ITEM_CUSTOM_FIELDS");
    EXPECT_FALSE(copy.SubTotalCustomFieldOn(15));

    // The chosen fields are checked against the current definitions when they are read: once
    // Weight is text, cost alone remains. If the setter leaves nothing that can be added up, the
    // amount takes its place.
    Define(0, "Weight", CustomField::anyText);
    EXPECT_EQ(columns.GetFields(), subTotalCost);
    columns.SetFieldsAndFieldsMultiplier(subTotalFirstCustomField, 0);
    EXPECT_EQ(columns.GetFields(), subTotalAmount);
}

}  // namespace
