// The messages by which the engine drives a list, the upgrade of older files, purge and dump.
#include <fstream>
#include <set>
#include <sstream>

#include "lists/small/el_cpmet.h"
#include "platform/basekit/memory_manager.h"
#include "platform/entrymill/transactions.h"
#include "platform/rollbook/actions.h"
#include "platform/toolbench/system_time.h"
#include "tests/lists/lists.h"

using namespace OvEnumerations;

// The lists are numbered from 1 up to and including EdListListHowMany. Their types, ids, names and
// tables are used to find a list or its rows, so two lists with the same value in one of these
// would be mixed up.
TEST(Registry, DescribesEveryListOnce) {
    std::set<int> types, ids;
    std::set<std::string> names, tables;
    EXPECT_EQ(&GetCTypeListRef(), GetCTypeListPtr());
    EXPECT_NE(GetCTypeListPtr(), GetVTypeListPtr());
    // Customer types and vendor types are two separate lists that share one description of their
    // fields and forms, m_info.
    EXPECT_EQ(GetCTypeListPtr()->m_info, GetVTypeListPtr()->m_info);
    EXPECT_EQ(EdListTypeToList(EL_CATEGORY), GetCategoryListPtr());
    // A type without a list gives a null pointer, which the caller has to check.
    EXPECT_EQ(EdListTypeToList(5), nullptr);
    EXPECT_EQ(EdListListGetEdList(EdListListGetID("Names")), GetNameListPtr());
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        EdListTag* list = EdListListGetEdList(number);
        EXPECT_EQ(EdListListGetIDFromList(list), number);
        const ListDescription& description = list->m_description;
        // The insertion reports false for a value that is there already, so a duplicate shows up
        // at the second list that has it.
        EXPECT_TRUE(types.insert(description.type).second) << description.type;
        EXPECT_TRUE(ids.insert(description.id).second) << description.id;
        EXPECT_TRUE(names.insert(description.name).second) << description.name;
        EXPECT_TRUE(tables.insert(description.table).second) << description.table;
        EXPECT_EQ(list->Send(ELMSG_QUERY_SUPPORTED), 1) << list->m_type;
        // A message that a list doesn't know is answered with 0 and not treated as an error.
        EXPECT_EQ(list->SendUnchecked(static_cast<EdProcMsgType>(140)), 0) << list->m_type;
    }
}

class ProcedureTest : public ListTest {};

TEST_F(ProcedureTest, AnswersForItsWindow) {
    const struct {
        EdListTag* list;
        EdProcMsgType message;
        int lData1, lData2;
        std::int64_t answer;
    } cases[] = {
        {GetShipListPtr(), ELMSG_QUERY_LIST_EMPTY, 0, 0, 2},
        {GetShipListPtr(), ELMSG_GET_COLUMN_WIDTH, 0, 0, 128},
        {GetShipListPtr(), ELMSG_MAP_COLUMN_TO_FIELD, 0, 1, 16},
        {GetShipListPtr(), ELMSG_MAP_COLUMN_TO_FIELD, 0, 4, 0},
        {GetShipListPtr(), ELMSG_GET_FIRST_FIELD, 0, 0, 0},
        {GetPayMethListPtr(), ELMSG_GET_FIRST_FIELD, 0, 0, 10301},
        {GetPayMethListPtr(), ELMSG_MAP_COLUMN_TO_FIELD, 0, 3, 7},
        {GetPayMethListPtr(), ELMSG_FIND_TYPED_NAME, 0, 0, 1},
    };
    for (const auto& c : cases) {
        // SendUnchecked takes the message with bare numbers as its data, which lets one table hold
        // quite different questions.
        EXPECT_EQ(c.list->SendUnchecked(c.message, 0, c.lData1, c.lData2), c.answer) << c.message;
    }
    char text[256];
    GetShipListPtr()->Send(ELMSG_GET_COLUMN_TITLE, 0, 2, text);
    EXPECT_STREQ(text, "-");
    GetShipListPtr()->Send(ELMSG_GET_LIST_TITLE, 0, text);
    EXPECT_STREQ(text, "Ship Via List");

    Add("UPS");
    // The answer is no plain yes or no: it was 2 for the empty list in the table above and is 3
    // now. Both are nonzero, so a caller has to compare the value.
    EXPECT_EQ(GetShipListPtr()->Send(ELMSG_QUERY_LIST_EMPTY), 3);
    CPayMeth card(0, featurePlain);
    card.SetName("Blue card", CBFunctor0());
    card.SetAbstractType(PAYMETH_AMERICAN_EXPRESS);
    // The numeric answer carries a pointer to a newly allocated text, here the name and the type
    // joined by a space. The caller owns it and must give it back to the memory manager, as below.
    auto* joined =
        ListData::Pointer<char>(GetPayMethListPtr()->Send(ELMSG_GET_ELEMENT_TEXT, 0, &card));
    EXPECT_STREQ(joined, "Blue card American Express");
    Util::GetMemoryManager().Free(joined);
}

TEST_F(ProcedureTest, TellsTheListenersOfAField) {
    struct Listener {
        int calls = 0;
        void Hear() { ++calls; }
    } caller, other;
    CPayMeth method(0, featurePlain);
    method.AdviseType({&caller, &Listener::Hear});
    method.AdviseType({&other, &Listener::Hear});
    // The functor passed with a change names who made it, and that listener is left out. This call
    // therefore reaches other but not caller.
    EXPECT_EQ(method.SetType(PAYMETH_VISA, {&caller, &Listener::Hear}), Result::ok);
    method.UnadviseType({&other, &Listener::Hear});
    // An empty functor leaves nobody out, so caller hears this change. The other listener has gone
    // by now, and both end at one call.
    method.SetType(PAYMETH_CASH, CBFunctor0());
    EXPECT_EQ(caller.calls, 1);
    EXPECT_EQ(other.calls, 1);
}

TEST_F(ProcedureTest, ServersChangeOnlyWhatTheyHaveLocked) {
    const int ups = Add("UPS");
    SetServerMode(true);
    CShip ship(ups, featurePlain);
    // In server mode a setter refuses at once when the object has no write lock, before a save is
    // even tried. The same call succeeds once the lock is held.
    EXPECT_EQ(ship.SetName("DHL", CBFunctor0()), ListResult::noWriteLock);
    EXPECT_EQ(ship.SetIsHidden(true, CBFunctor0()), ListResult::noWriteLock);
    ASSERT_TRUE(ship.AcquireWriteLock());
    EXPECT_EQ(ship.SetName("DHL", CBFunctor0()), Result::ok);
    ship.ReleaseWriteLock();
    SetServerMode(false);
}

TEST_F(ProcedureTest, UpgradesTheRecordsOfOlderFiles) {
    const std::int32_t now = GetOVSystemTime();
    ShipType deleted, future;
    // A first byte of 0x7F in the name marks a deleted record in the older files. The upgrade
    // turns it into the deleted flag checked below.
    std::strcpy(deleted.name,
                "\x7F"
                "old");
    std::strcpy(future.name, "UPS");
    future.modTimeStamp = now + 100000;
    future.hidden = 1;
    PayMethType visa;
    std::strcpy(visa.name, "Visa");

    // The version is lowered and records in the old form are put in, so that the next opening
    // finds an older file and upgrades it.
    SetVersion(10);
    StoreOld(EL_SHIP, 1, CShip::oldLayout, deleted);
    StoreOld(EL_SHIP, 2, CShip::oldLayout, future);
    Reopen();
    EXPECT_EQ(DBMgr::DBManager::GetActiveFileMgr()->GetFileVersion(), DBMgr::currentFileVersion);
    EXPECT_EQ(Names(GetShipListPtr()), "UPS");
    CShip ship(2, featurePlain);
    // The flag set in the old record does not come through the upgrade: UPS is active.
    EXPECT_FALSE(ship.GetIsHidden());
    EXPECT_GE(ship.GetTimeStamp(), now);
    EXPECT_EQ(CShip(1, featurePlain).GetDeleted(), 1);
    // The deleted record keeps number 1, so the new element gets 3 and not a number that was in
    // use before.
    EXPECT_EQ(Add("DHL"), 3);

    SetVersion(300);
    StoreOld(EL_PAYMETH, 1, *payMethList.layout, visa);
    Reopen();
    // The test gave the record only a name, yet after the upgrade it has the type that goes with
    // that name.
    EXPECT_EQ(CPayMeth(1, featurePlain).GetType(), PAYMETH_VISA);
}

TEST_F(ProcedureTest, AFileThatCannotBeUpgradedIsLeftAlone) {
    SetVersion(300);
    // These bytes are too few to make up a record, so the upgrade fails partway.
    EXPECT_OK(Db().Execute("INSERT INTO old_records VALUES (7, 1, x'0102'), (1, 1, x'00')"));
    const Util::Status status = OpenCompany(path, "Ann");
    EXPECT_TRUE(status.Failed());
    EXPECT_FALSE(status.GetMessage().empty());
    // This opens the file without the upgrade that OpenCompany does. The version must still be
    // 300, for a failed upgrade may not leave the file looking newer than its records.
    ASSERT_TRUE(DBMgr::DBManager::Open(path, "Ann").Succeeded());
    EXPECT_EQ(DBMgr::DBManager::GetActiveFileMgr()->GetFileVersion(), 300);
    DBMgr::DBManager::Close();
}

TEST_F(ProcedureTest, ASweepDeletesOnlyWhatNothingUses) {
    CShip used(Add("UPS"), featurePlain);
    Add("DHL");
    // The names are noted before Barter is added. If the purge took Barter away, the list would
    // match them again at the end.
    const std::string methods = Names(GetPayMethListPtr());
    Add<CPayMeth>("Barter");
    MasterType invoice;
    invoice.SetShipVia(used);
    ASSERT_TRUE(invoice.Write());
    {
        // While a second user has the file open the purge refuses and deletes nothing. The end of
        // the block disconnects him, and the same call then succeeds.
        OtherUser ben(path);
        EXPECT_FALSE(EdListPurge({EL_SHIP}));
        EXPECT_NE(LastMessage().find("for you alone"), std::string::npos);
        EXPECT_EQ(Names(GetShipListPtr()), "DHL UPS");
    }
    EXPECT_TRUE(EdListPurge({EL_SHIP}));
    // DHL is gone, while the invoice keeps UPS.
    EXPECT_EQ(Names(GetShipListPtr()), "UPS");
    EXPECT_EQ(EdListGetTot(GetShipListPtr(), 0), 1);
    EXPECT_NE(Names(GetPayMethListPtr()), methods) << "only the lists that take part lose elements";
}

TEST_F(ProcedureTest, DumpsAnElement) {
    CPayMeth method(Add<CPayMeth>("Barter"), featurePlain);
    const std::string file = folder / "dump.xml";
    method.DumpData(file.c_str());
    std::stringstream text;
    text << std::ifstream(file).rdbuf();
    // The record number depends on what the file already holds, so only the text before and after
    // it is compared.
    EXPECT_TRUE(text.str().starts_with("\n<PaymentMethodObject>\n<Name>Barter</Name>\n<RecNum>"));
    EXPECT_TRUE(text.str().ends_with("<Type>0</Type>\n</PaymentMethodObject>\n"));
}

TEST_F(ProcedureTest, AnnouncesAnEditBeforeOrAfterItsFormIsMade) {
    using namespace OvEnumerations;
    struct Listener : CNotify<CNotifyDataEdListUI> {
        void OnNotify(const CNotifyDataEdListUI*) override {
            // Whether a form is open at the moment of the call tells if the notice came before or
            // after the form was made.
            heard += FormWinGetOpen().empty() ? "before" : "after";
        }
        std::string heard;
    };
    const std::pair<EdListTypeType, const char*> cases[] = {
        {EL_CUSTOMER_TYPE, "before"}, {EL_VENDOR_TYPE, "before"},    {EL_CLASS, "before"},
        {EL_TERM, "before"},          {EL_SALES_TAX_CODE, "before"}, {EL_MEMO, "before"},
        {EL_SHIP, "after"},           {EL_PAYMETH, "after"},         {EL_VEHICLE, "after"}};
    for (const auto& [type, when] : cases) {
        // A new listener for each list starts with nothing heard. The comparison also fails if the
        // notice comes twice, as the words would then be joined.
        Listener listener;
        FormWinTag* form = EdListDoEdit(EdListTypeToList(type), 0, 0);
        ASSERT_NE(form, nullptr) << type;
        EXPECT_EQ(listener.heard, when) << type;
        // The form must be gone before the next list has its turn, or a notice that comes early
        // would be heard as "after".
        FormWinClose(form, saveNothing, 0);
        WhatWasSaid();
    }
}

TEST_F(ProcedureTest, ATypeThatMustStayDoesNotLockThatOfTheNextPaymentMethod) {
    // This module forbids a change of type for saved payment methods and lets new ones through.
    // The form asks it in advance and disables the field accordingly.
    struct : Approve<ApproveDataEdListElement> {
        void OnApprove(Util::Status& status, const ApproveDataEdListElement* asked) override {
            if (asked->m_action == asked->changeType && asked->m_element->IsNotNew()) {
                status = Util::Status(Result::fail, "No.");
            }
        }
    } module;
    FormWinTag* form = EdListDoEdit(GetPayMethListPtr(), 0, Add<CPayMeth>("Barter"));
    ASSERT_NE(form, nullptr);
    // The reference stays good across the click on Next, because the same form goes on to show the
    // next element.
    const FormObjTag& type = *FormWinGetObjHandle(form, PayMethForm::typeField);
    EXPECT_FALSE(type.enabled);
    EXPECT_TRUE(form->Click(buttonNext));
    // Next leads to a new payment method, to which the refusal doesn't apply. The field has to be
    // asked about again for each element that the form shows.
    EXPECT_TRUE(type.enabled);
}
