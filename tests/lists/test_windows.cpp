// List windows and edit forms, as a person uses them.
#include "lists/names/el_cname.h"
#include "platform/choicebook/prefs.h"
#include "platform/commandhub/command.h"
#include "platform/commandhub/print_list.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/window_texts.h"
#include "tests/lists/lists.h"

// Drives list windows and their forms by commands, clicks and entries, and checks what reaches the
// records, the windows and the messages. Open creates a window for a list, a command such as
// menuEdit opens a form on the record in m_selected, and Front gives the form opened last. A click
// returns true while the form stays open and false once it has closed. Some tests change the
// record from elsewhere while a form shows it, by a second user or by the window itself.
class WindowTest : public ListTest {
  protected:
    static EdListWindow* Open(EdListTag* list) {
        // The list supplies its own search handler, which the window is given along with it.
        return EdListPopup(list, 0).CreateEdListPopup(
            0, ListData::Pointer<ElfListSubformHandler>(list->Send(ELMSG_NEW_SEARCH_HANDLER)));
    }
    // At least one form must be open, since back() has no meaning for an empty list.
    static FormWinTag* Front() { return FormWinGetOpen().back(); }
};

TEST_F(WindowTest, AddsAndChangesThroughTheForm) {
    EdListWindow* window = Open(GetShipListPtr());
    ASSERT_TRUE(window->DoCommand(menuNew));
    FormWinTag* form = Front();
    EXPECT_EQ(form->title, "New Shipping Method");
    EXPECT_TRUE(form->Click(buttonOK)) << "an empty name is no name";
    EXPECT_EQ(LastMessage(), "Enter a name.");
    EXPECT_EQ(form->focus, 1681);
    EXPECT_EQ(form->Enter(1681, "UPS"), Result::ok);
    // This saves UPS and keeps the form open, emptied for the next one.
    EXPECT_TRUE(form->Click(buttonNext));
    EXPECT_EQ(form->Find(1681)->GetText(), "");
    EXPECT_EQ(form->Enter(1681, "DHL"), Result::ok);
    EXPECT_FALSE(form->Click(buttonOK));
    EXPECT_EQ(Names(GetShipListPtr()), "DHL UPS");

    ASSERT_EQ(window->GetRecords().size(), 2u);
    // The records are in order of name, so this is UPS, after DHL.
    window->m_selected = window->GetRecords()[1];
    ASSERT_TRUE(window->DoCommand(menuEdit));
    form = Front();
    EXPECT_EQ(form->title, "Edit Shipping Method");
    // The field accepts a name that is taken; only OK compares it with the others, ignoring case.
    EXPECT_EQ(form->Enter(1681, "dhl"), Result::ok);
    EXPECT_TRUE(form->Click(buttonOK));
    EXPECT_EQ(LastMessage(), "This name is already in use. Enter another name.");
    EXPECT_FALSE(form->Click(buttonCancel));
    EXPECT_EQ(Names(GetShipListPtr()), "DHL UPS");
    // The search finds text within a name and ignores case: UPS has a p, DHL has none.
    EXPECT_TRUE(window->Search("p"));
    EXPECT_EQ(window->GetRecords().size(), 1u);
}

TEST_F(WindowTest, AnotherUserComesFirst) {
    const int ups = Add("UPS");
    EdListWindow* window = Open(GetShipListPtr());
    window->m_selected = ups;
    ASSERT_TRUE(window->DoCommand(menuEdit));
    FormWinTag* form = Front();
    // A second user of the same file, with locks of his own.
    OtherUser ben(path);
    const DBMgr::LockKey lock{DBMgr::LockKind::write, OvEnumerations::EL_SHIP, ups};

    ASSERT_TRUE(ben.locks->Acquire(lock, nullptr));
    // The first entry needs the write lock, which Ben holds, so it is refused with his name in the
    // message.
    EXPECT_TRUE(Result::Failed(form->Enter(1681, "DHL")));
    EXPECT_NE(LastMessage().find("Ben"), std::string::npos);
    ben.Change(ups, "name = 'FedEx'");
    ben.locks->Release(lock);
    // The lock is free now, but the record has changed since the form read it. The entry is
    // dropped and the form shows the new name; only the next attempt succeeds.
    EXPECT_TRUE(Result::Failed(form->Enter(1681, "DHL")));
    EXPECT_EQ(form->Find(1681)->GetText(), "FedEx");
    EXPECT_EQ(form->Enter(1681, "DHL"), Result::ok);
    // The form has held the lock since that entry and gives it up on closing.
    EXPECT_FALSE(ben.locks->Acquire(lock, nullptr));
    EXPECT_FALSE(form->Click(buttonOK));
    EXPECT_TRUE(ben.locks->Acquire(lock, nullptr)) << "a closed form keeps no lock";
    ben.locks->Release(lock);

    ASSERT_TRUE(window->DoCommand(menuEdit));
    ben.Change(ups, "deleted = 1");
    EXPECT_TRUE(Result::Failed(Front()->Enter(1681, "UPS")));
    WhatWasSaid();
    // The form closes itself once the record turns out to be deleted, so it must not be used after
    // this.
    EXPECT_TRUE(FormWinGetOpen().empty()) << "there is nothing left to edit";
}

TEST_F(WindowTest, TheInactiveFlagReachesTheOpenForm) {
    const int ups = Add("UPS");
    EdListWindow* window = Open(GetShipListPtr());
    window->m_selected = ups;
    ASSERT_TRUE(window->DoCommand(menuEdit));
    ASSERT_TRUE(window->DoCommand(menuMakeInactive));
    EXPECT_EQ(std::get<std::int64_t>(Front()->Find(1682)->value), 1);
    // Inactive records leave the window until it is told to show them, and then they have an X in
    // the first column.
    EXPECT_TRUE(window->GetRecords().empty());
    ASSERT_TRUE(window->DoCommand(menuShowInactive));
    ASSERT_EQ(window->GetRecords().size(), 1u);
    EXPECT_EQ(window->GetCell(ups, window->m_columns[0]), "X");
    EXPECT_EQ(window->GetCell(ups, window->m_columns[1]), "UPS");
}

TEST_F(WindowTest, TheDefaultShippingMethodStays) {
    const int ups = Add("UPS");
    PrefGetPrefHandleRef()->SetDefaultShipMeth(CShip(ups, featurePlain));
    EdListWindow* window = Open(GetShipListPtr());
    window->m_selected = ups;
    // Nothing uses the method except the preference, and that alone is enough to keep it.
    EXPECT_FALSE(window->DoCommand(menuDelete));
    EXPECT_NE(LastMessage().find("default"), std::string::npos);
}

TEST_F(WindowTest, OpensByCommand) {
    // Announced before the commands run, since an expected check would otherwise come too late.
    failedChecks.Expect("pEdList != NULL");
    CNotify<CNotifyInitMod>::NotifyAll({});
    const int ups = Add("UPS");
    const struct {
        std::string command;
        bool succeeds;
        // The number of windows open after the command, counted over all cases so far. A list that
        // already has a window gets no second one: type 7 opens the first, type 11 the second, and
        // the last case only brings the first to the front.
        std::size_t windows;
    } cases[] = {
        {"ovw:display_edlist", true, 0},
        {"ovw:display_edlist?ListType=5", false, 0},
        {"ovw:display_edlist?ListType=7&RecordNumber=" + std::to_string(ups), true, 1},
        {"ovw:display_edlist?ListType=7&RecordNumber=99", true, 1},
        {"ovw:display_edlist?ListType=11&CheckIfDisplayable=true", true, 2},
        {"ovw:display_edlist?ListType=7", true, 2},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(OVCommands.Execute(c.command).Succeeded(), c.succeeds) << c.command;
        WhatWasSaid();
        EXPECT_EQ(EdListGetWindows().size(), c.windows) << c.command;
    }
    EXPECT_EQ(EdListGetWindows().back()->m_title, "Ship Via List");
    // Record 99 doesn't exist, and asking for it left the selection as it was.
    EXPECT_EQ(EdListGetWindows().back()->m_selected, ups);
}

TEST_F(WindowTest, IsPrintedWithItsLevelsAndAmountsBelowEachOther) {
    CName cora(0, featurePlain), roof(0, featurePlain);
    cora.SetName("Cora", CBFunctor0());
    ASSERT_EQ(cora.Save(), Result::ok);
    roof.SetName("Roof", CBFunctor0());
    roof.SetParent(cora, CBFunctor0());
    ASSERT_EQ(roof.Save(), Result::ok);
    EdListWindow window(GetNameListPtr(), OvEnumerations::NAME_CUSTOMER + 1, nullptr);
    std::erase_if(window.m_columns, [](const auto& column) { return column.field != 3; });
    // This column is in the window but not in the printed text, whose first heading is
    // Customer:Job.
    window.m_columns.insert(window.m_columns.begin(), {"-", 1});
    std::vector<PListColumn> columns = EdListGetTextColumns(window);
    std::vector<std::vector<std::string>> rows;
    for (const int recNum : window.GetRecords()) rows.push_back(EdListGetTexts(window, recNum));
    columns.push_back({"Due", true});
    rows[0].push_back("1,480.00");
    rows[1].push_back("-5.00");
    // The first column is as wide as its heading, 12, and the second as wide as 1,480.00, 8. With
    // two blanks between them each line has 22 characters; amounts end at the right, and the job
    // is indented by two.
    EXPECT_EQ(PListAlignRows(columns, rows),
              (std::vector<std::string>{"Customer:Job       Due", "Cora          1,480.00",
                                        "  Roof           -5.00"}));
}
