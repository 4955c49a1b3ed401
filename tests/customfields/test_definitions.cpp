// Defining custom fields, and what names and items are told about their values.
#include "lists/customfields/el_cattribdef.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_style.h"
#include "platform/layoutsmith/form_style.h"
#include "platform/rollbook/session.h"
#include "platform/traitbox/attribute.h"
#include "platform/traitbox/container_catalog.h"
#include "tests/customfields/fields.h"

using namespace OvEnumerations;
using namespace CustomFieldResult;
using DataType = CustomFieldsDataType;

namespace {

// Keeps the lists in the order in which they were reported, so a test can check the order and
// repeats as well.
struct Changes : CNotify<CNotifyDataCustFieldChanged> {
    void OnNotify(const CNotifyDataCustFieldChanged* change) override {
        lists.push_back(change->m_list);
    }
    std::vector<EdListTag*> lists;
};

// Joins slot and label, such as "2Route 29Since ", with a space after each. Negative slots are
// skipped, while 0 is a real field. View 1 of the names shows the fields of customers, view 3
// those of employees.
std::string Shown(EdListTag* list, short view) {
    std::string shown;
    for (const short field : EdListGetCustomFieldSlots(list, view)) {
        if (field >= 0)
            shown += std::to_string(field) + EdListGetCustomFieldLabel(list, field) + " ";
    }
    return shown;
}

// The buffer starts with a text of its own, so a call that writes an empty message can be told
// from one that writes nothing.
std::string MessageOf(long code) {
    char message[DataType::MAX_MESSAGE_SIZE] = "untouched";
    DataType::GetErrorInvalidMessage(0, code, message);
    return message;
}

}  // namespace

TEST_F(CustomFieldTest, FieldsAreThereTheNextDay) {
    // A hundred choices of 30 characters each: three digits and 27 times x.
    std::vector<Util::TString> longest;
    for (int at = 100; at < 200; ++at) {
        longest.emplace_back((std::to_string(at) + std::string(27, 'x')).c_str());
    }
    names[2] = OfCustomers("Route", Type(1, longest));
    names[29] = OfCustomers("Since", Type(4100));
    // The only field for two kinds of names, which is why it appears in views 1 and 3 while Route
    // appears in view 1 alone.
    names[29].employees = 1;
    items[14] = OfItems("Weight", Type(2300));
    items[14].dataType.SetTxnRequire(true);
    items[14].dataType.SetTxnRequireItemTypes(DataType::service, false);
    items[3] = OfItems("Unused");
    items[3].inUse = 0;
    EXPECT_OK(DefineNames());
    EXPECT_OK(DefineItems());
    // A change of nothing but the kinds of items is saved too.
    items[14].dataType.SetListRequireItemTypes(DataType::other, true);
    EXPECT_OK(DefineItems());
    Reopen();

    // Everything below is read after Reopen, so it comes from the file and not from what the
    // definitions left in memory.
    const CCustomFieldDefs fields;
    EXPECT_EQ(fields.GetNameCustomDictData(2), names[2].dataType);
    // In the common numbering the fields of items follow the 30 of names: 44 is 30 + 14, the item
    // field Weight. The numbering of names alone knows no 44 and gives an empty label.
    EXPECT_EQ(fields.GetCustomDictData(44), items[14].dataType);
    // A field that is not in use keeps its label but is left out of what the list shows.
    EXPECT_STREQ(fields.GetItemCustomDictLabel(3), "Unused");
    EXPECT_STREQ(fields.GetNameCustomDictLabel(44), "");
    EXPECT_EQ(Shown(GetNameListPtr(), 1), "2Route 29Since ");
    EXPECT_EQ(Shown(GetNameListPtr(), 2), "");
    EXPECT_EQ(Shown(GetNameListPtr(), 3), "29Since ");
    EXPECT_EQ(Shown(GetItemListPtr(), 0), "14Weight ");
}

TEST_F(CustomFieldTest, LabelsMayBeSwappedDeletedAndUsedAgain) {
    names[0] = OfCustomers("A", Type(2100));
    names[1] = OfCustomers("B");
    EXPECT_OK(DefineNames());
    // Only the labels change places. Stored one after the other, the first would meet its new
    // label still in use by the second, and this must not count as a duplicate.
    std::swap(names[0].label, names[1].label);
    EXPECT_OK(DefineNames());
    EXPECT_EQ(Shown(GetNameListPtr(), 1), "0B 1A ");

    names[0] = {};
    EXPECT_OK(DefineNames());
    EXPECT_EQ(Shown(GetNameListPtr(), 1), "1A ");
    // Slot 0 held a type that checks its values. With the field deleted, any text passes.
    EXPECT_EQ(DataType::ValidateField(true, 0, "no number"), Result::ok);
    EXPECT_TRUE(CAttributeDef(1, featurePlain).IsMarkedForDelete());

    // The label B is free again once its field is deleted, even for an item. Labels that differ
    // only in case count as equal, so "b" would otherwise be refused.
    items[0] = OfItems("b");
    EXPECT_OK(DefineItems());
    names[0] = OfCustomers("C");
    EXPECT_OK(DefineNames());
    Reopen();
    EXPECT_EQ(Shown(GetNameListPtr(), 1) + Shown(GetItemListPtr(), 0), "0C 1A 0b ");
    // A, b and C. The definition that was deleted on the way is not counted.
    EXPECT_EQ(GetAttributeDefListRef().GetTotUsed(), 3);
}

// Names and items share one set of labels, and case makes no difference, so COLOR clashes with the
// item field Color. Route alone would be fine, but it must not be stored without its neighbour.
TEST_F(CustomFieldTest, AllFieldsAreStoredOrNone) {
    items[0] = OfItems("Color");
    EXPECT_OK(DefineItems());
    names[0] = OfCustomers("Route");
    names[1] = OfCustomers("COLOR");
    const Util::Status refused = DefineNames();
    EXPECT_EQ(refused.GetCode(), AttributeDefResult::publicNameExists);
    EXPECT_NE(refused.GetMessage().find("COLOR"), std::string::npos);
    EXPECT_STREQ(CCustomFieldDefs().GetNameCustomDictLabel(0), "");
    EXPECT_EQ(Shown(GetNameListPtr(), 1), "");
}

TEST_F(CustomFieldTest, EachFieldRefusesWithItsOwnCodeAndText) {
    DataType number = Type(2100);
    number.SetListRequire(true);
    // Longer than a message may be; 385 of the 500 characters are expected back below.
    number.SetErrorText(std::string(500, 'e').c_str());
    // The %s has to come out as it is, which shows that a label is never used as a format string.
    names[0] = OfCustomers("Route %s", number);
    items[3] = OfItems("Weight", number);
    EXPECT_OK(DefineNames());
    EXPECT_OK(DefineItems());

    // The field is required in the list for services and non-inventory items, but not for other
    // charges and groups. A refusal carries the field's number: the first code plus 3 for field 3.
    const struct {
        ItemTypeType type;
        ResultCode missing;
    } cases[] = {{ITEM_SERVICE, firstRequiredOfItem + 3},
                 {ITEM_NON_INVENTORY, firstRequiredOfItem + 3},
                 {ITEM_OTHER_CHARGE, Result::ok},
                 {ITEM_GROUP, Result::ok}};
    for (const auto& [type, missing] : cases) {
        CItem item(0, featurePlain);
        item.SetType(type);
        EXPECT_EQ(DataType::ValidateRequiredField(true, item, 3), missing) << type;
        // Only SetListRequire was switched on, so nothing is missing when the first argument is
        // false.
        EXPECT_EQ(DataType::ValidateRequiredField(false, item, 3), Result::ok);
        // A wrong value is refused for each of these item types, including those for which the
        // field may stay empty.
        EXPECT_EQ(DataType::ValidateField(true, item, 3, "x"), firstInvalidOfItem + 3);
    }
    CName customer(0, featurePlain), other(0, featurePlain);
    customer.SetType(NAME_CUSTOMER);
    other.SetType(NAME_OTHER);
    EXPECT_EQ(DataType::ValidateRequiredField(true, customer, 0), firstRequiredOfName);
    EXPECT_EQ(DataType::ValidateField(true, customer, 0, "x"), firstInvalidOfName);
    // The field was defined for customers only, so another name neither has to fill it in nor has
    // its value checked.
    EXPECT_EQ(DataType::ValidateRequiredField(true, other, 0), Result::ok);
    EXPECT_EQ(DataType::ValidateField(true, other, 0, "x"), Result::ok);

    EXPECT_EQ(MessageOf(firstInvalidOfItem + 3), std::string(385, 'e'));
    EXPECT_TRUE(MessageOf(firstRequiredOfName).starts_with("Route %s is a required field"));
    EXPECT_TRUE(MessageOf(0x8004394E).starts_with("Weight is"));
    EXPECT_EQ(MessageOf(valueTooLong), "");
    EXPECT_FALSE(DataType::IsCustomFieldError(firstInvalidOfName));
    // The field number is the distance from the first code of the range, here 14. A code from the
    // other kind's range gives -1 and not some number outside the fields.
    EXPECT_EQ(DataType::ComputeItemFieldId(firstRequiredOfItem + 14), 14);
    EXPECT_EQ(DataType::ComputeItemFieldId(firstRequiredOfName), -1);
    EXPECT_EQ(DataType::ComputeNameFieldId(firstRequiredOfItem), -1);

    // Has to come before the call, which reports the failed check while it runs.
    failedChecks.Expect("CFItemType out of range!");
    EXPECT_EQ(number.SetListRequireItemTypes(DataType::CFItemType(7), true), Result::fail);
}

// The answer is the record number of an element that has a value in the field, or -1. The indexes
// tried are both neighbours of 29 and the two ends of the numbering.
TEST_F(CustomFieldTest, TellsWhichFieldsHaveValues) {
    CName name(0, featurePlain);
    name.SetType(NAME_CUSTOMER);
    name.SetName("Ann");
    name.SetCustFieldData(29, "North");
    ASSERT_EQ(name.Save(), Result::ok);
    EXPECT_EQ(CCustomFieldDefs::CustomDictIndexInUse(29), name.GetRecNum());
    for (const int index : {0, 28, 30, 44}) {
        EXPECT_EQ(CCustomFieldDefs::CustomDictIndexInUse(index), -1);
    }
}

TEST_F(CustomFieldTest, TellsWhichFieldsTemplatesShow) {
    // Saves a template for the view with one more field in its layout. ASSERT can be used here
    // because the lambda returns nothing.
    const auto put = [](TViewType view, int id, bool printed) {
        CCustomStyle style(featurePlain);
        ELStyleGetDefaultForView(&style, view, styleFollowsPreferences);
        const std::unique_ptr<CFormStyle> layout(
            StyleNew(style.GetStyleView(), style, featurePlain));
        ASSERT_TRUE(ReadOwnLayout(*layout, style));
        layout->GetFieldManager()->m_fields.push_back(
            {static_cast<short>(id), StyleField::head, false, printed});
        ASSERT_EQ(layout->Save(), Result::ok);
    };
    put(TVIEW_INVOICE, STYLE_FIRST_NAME_CUSTOM + 29, true);
    // On the template but not printed, so it must not count as shown.
    put(TVIEW_INVOICE, STYLE_FIRST_NAME_CUSTOM + 1, false);
    put(TVIEW_PURCHORD, STYLE_FIRST_NAME_CUSTOM + 2, true);
    put(TVIEW_PURCHORD, STYLE_FIRST_ITEM_CUSTOM + 1, true);
    // With 0 the invoice is searched and only 29 is found, with 1 the purchase order and only 2.
    // Field 1 is found for items alone: the name field with that number is the one that isn't
    // printed.
    for (const int field : {1, 2, 29}) {
        EXPECT_EQ(CCustomFieldDefs::IsNameCustomDictOnForm(field, 0), field == 29) << field;
        EXPECT_EQ(CCustomFieldDefs::IsNameCustomDictOnForm(field, 1), field == 2) << field;
        EXPECT_EQ(CCustomFieldDefs::IsItemCustomDictOnForm(field), field == 1) << field;
    }
}

TEST_F(CustomFieldTest, TheContainersOfTheCompanyEndWithItsFile) {
    CCompanyFileAttributeContainer* attributes = GetCompanyFileAttributeContainer("us");
    ASSERT_NE(attributes, nullptr);
    attributes->Set("Zone", "us", "North");
    EXPECT_OK(attributes->Save());
    // Not saved, so asking for the container again still gives North. A change stays with its
    // object until Save.
    attributes->Set("Zone", "us", "South");
    EXPECT_EQ(*GetCompanyFileAttributeContainer("us")->Find("Zone", "us"), "North");
    Reopen();
    // Reopen has to drop the catalog along with the old file, or the next company would see the
    // attributes of the last one.
    EXPECT_EQ(GetCFAContainerCatalog(false), nullptr);
}

TEST_F(CustomFieldTest, FormsHearOfWhatOtherUsersDefine) {
    names[0] = OfCustomers("Route");
    EXPECT_OK(DefineNames());
    Changes changes;
    // Nothing has changed since the definitions were stored, so a refresh alone must not disturb
    // the forms.
    RefreshCustomFieldDefinitions();
    EXPECT_TRUE(changes.lists.empty());

    // Another user's write goes straight to the database. It raises the change counter too, as a
    // program's own save would, so that the refresh can notice it.
    EXPECT_OK(OtherUser(path).database->Execute(
        "UPDATE custom_fields SET name = 'Tour', list_access = 4, change = change + 1"));
    EdListRefreshLists();
    // One definition changed, but both lists are reported, names first, each of them once.
    EXPECT_EQ(changes.lists, (std::vector{GetNameListPtr(), GetItemListPtr()}));
    // The new access moves the field from view 1 to view 2, so the part before the bar is empty.
    EXPECT_EQ(Shown(GetNameListPtr(), 1) + "|" + Shown(GetNameListPtr(), 2), "|0Tour ");
}

TEST_F(CustomFieldTest, TheListAnswersTheEngine) {
    names[0] = OfCustomers("Route");
    EXPECT_OK(DefineNames());
    EdListTag& list = GetAttributeDefListRef();
    std::int32_t count = 0;
    EXPECT_EQ(list.SendUnchecked(EdProcMsgType{112}), 1);
    // With a pointer the count is written there; the call before passes none and still has to
    // answer.
    list.SendUnchecked(EdProcMsgType{112}, 0, &count);
    EXPECT_EQ(count, 1);

    CElComponent* dictionary = ElDictGetComponent(&list);
    ASSERT_NE(dictionary, nullptr);
    EXPECT_EQ(dictionary->GetText(4, 1), "{086E176F-79E4-4900-A1E3-9FEC8812518A}");
    EXPECT_EQ(dictionary->GetNumber(5, 1), ATTRIBUTE_STRING);
    EXPECT_EQ(dictionary->GetNumber(7, 1), 2);
    EXPECT_EQ(dictionary->GetNumber(8, 1), 0x8400058);

    CAttributeContainer attributes;
    attributes.Set("Zone", "us", "North");
    attributes.CleanAttributes();
    // CleanAttributes has noted the pair as used. The start of a purge clears such notes, so that
    // each purge collects its own.
    EXPECT_TRUE(CAttributeCondenseHelper::IsUsed("Zone", "us"));
    list.SendUnchecked(ELMSG_PURGE_BEGIN);
    EXPECT_FALSE(CAttributeCondenseHelper::IsUsed("Zone", "us"));
}

TEST_F(CustomFieldTest, DefinitionsOfAnOlderFileAreTakenOver) {
    // Written in the old layout under an old version number, so it is Reopen that has to bring it
    // up to date. The name and the list access are kept, but the deletion mark is not taken over.
    AttributeDefType record;
    std::strcpy(record.name, "Old");
    record.listAccess = AttributeLists::vendors;
    record.toBeDeleted = 1;
    SetVersion(90);
    StoreOld(EL_ATTRIBUTE_DEF, 1, CAttributeDef::GetLayout(), record);
    Reopen();
    const CAttributeDef old(1, featurePlain);
    EXPECT_STREQ(old.GetName(), "Old");
    EXPECT_EQ(old.GetListAccess(), AttributeLists::vendors);
    EXPECT_FALSE(old.GetMarkedForDeletion());
}

TEST_F(CustomFieldTest, ARefusalToMakeADefinitionInactiveIsAnswered) {
    // Refuses every change, so SetIsHidden has to ask this method first, pass its answer on and
    // leave the flag as it was.
    struct Refusing : CAttributeDef {
        using CAttributeDef::CAttributeDef;
        ResultCode ValidateIsHidden(unsigned char) override { return Result::fail; }
    } definition(0, featurePlain);
    EXPECT_EQ(definition.SetIsHidden(true), Result::fail);
    EXPECT_FALSE(definition.GetIsHidden());
}
