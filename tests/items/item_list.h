// The item list of a company, as its window and its procedure are used.
#pragma once

#include "lists/items/el_item.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/list_window.h"
#include "tests/items/item_books.h"

class ItemListTest : public ItemBooksTest {
  protected:
    // The commands of the application are there once its modules have started.
    ItemListTest() { CNotify<CNotifyInitMod>::NotifyAll({}); }

    EdListWindow* Open(short view = allItems) {
        EXPECT_OK(OVCommands.Execute("ovw:display_edlist?ListType=3&View=" + std::to_string(view)));
        WhatWasSaid();
        return EdListFindWindow(list, view);
    }
    std::int64_t Command(int id, CItem item) {
        const EdListCommand command{id, EdListCommand::chosen};
        return list->Send(ELMSG_LIST_COMMAND, 0, &command, &item);
    }
    CItem AddBelow(const CItem& parent, const char* name) {
        return AddItem(name, parent.GetType(), [&](CItem& item) { item.SetParent(parent); });
    }
    // Of the records, in their order.
    static std::string NamesOf(const std::vector<int>& records) {
        std::string names;
        for (const int recNum : records) {
            names +=
                (names.empty() ? "" : " ") + std::string(CItem(recNum, featurePlain).GetName());
        }
        return names;
    }

    EdListTag* const list = GetItemListPtr();
};
