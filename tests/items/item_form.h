// A person at the item form.
#pragma once

#include "lists/items/el_item_form.h"
#include "lists/items/el_item_tables.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/list_search.h"
#include "tests/items/item_books.h"

using namespace ItemForm;

class ItemFormTest : public ItemBooksTest {
  protected:
    ItemFormTest() {
        // The commands of the application are there once its modules have started.
        CNotify<CNotifyInitMod>::NotifyAll({});
        Prefer([](PrefsTag& preferences) {
            preferences.SetInventory(true);
            preferences.SetSalesTaxEnabled(true);
        });
    }
    ~ItemFormTest() override { CloseForms(); }

    static void CloseForms() {
        while (!FormWinGetOpen().empty()) FormWinClose(FormWinGetOpen().back(), saveNothing, 0);
    }
    void OpenNew(ItemTypeType type, const char* name = nullptr) {
        form = EdListDoEdit(GetItemListPtr(), static_cast<short>(type + 1), 0);
        ASSERT_TRUE(form);
        if (name) Set(nameField, name);
    }
    void Open(const CItem& item) {
        form = EdListDoEdit(GetItemListPtr(), 0, item.GetRecNum());
        ASSERT_TRUE(form);
    }
    void Set(short field, const FormValue& value) {
        EXPECT_EQ(form->Enter(field, value), Result::ok) << field << ": " << Told();
    }
    bool Refuses(short field, const FormValue& value) {
        return Result::Failed(form->Enter(field, value));
    }
    // With OK. Answers the item as the file has it.
    CItem Save() {
        char name[256];
        ItemOf(form).GetQualifiedName(name);
        EXPECT_FALSE(form->Click(buttonOK)) << Told();
        return Named(name);
    }
    static CItem Named(const char* name) {
        CItem item(0, featurePlain);
        EXPECT_TRUE(item.StringToItem(name, searchExact, 0)) << name;
        return item;
    }

    FormObjTag& Object(short id) const { return *form->Find(id); }
    std::string TextOf(short id) const { return Object(id).GetText(); }
    // Those of the objects that are shown.
    std::vector<short> Shown(std::vector<short> ids) const {
        std::erase_if(ids, [&](short id) { return !Object(id).shown; });
        return ids;
    }
    using Ids = std::vector<short>;

    TeskTableTag& Table(short id) const { return *Object(id).rows; }
    ResultCode AddRow(short table, const char* item) {
        const int row = Table(table).GetRowCount();
        EXPECT_TRUE(Table(table).Insert(row));
        return Table(table).Enter(row, 0, item);
    }
    // The cells of a column, with blanks between them.
    std::string Column(short table, short column) const {
        std::string cells;
        for (int row = 0; row < Table(table).GetRowCount(); ++row) {
            cells += (row ? " " : "") + Table(table).GetCell(row, column);
        }
        return cells;
    }

    // All that the person has been told since the last call, a line for each message.
    std::string Told() {
        std::string told;
        for (const ScreenMessage& message : person.messages) told += message.text + "\n";
        person.messages.clear();
        return told;
    }
    static std::string Message(int number) { return OVMessage(number).GetText() + "\n"; }

    FormWinTag* form = nullptr;
};
