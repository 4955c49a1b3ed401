/*
 * Writes items as the files of earlier versions held them and checks what opening such a file
 * makes of them. StartFile creates a company and notes the version, StoreOldForm and Store write
 * records in the layout of that version, and Upgrade stamps the version on the file and opens it;
 * Get then reads the result. That order is needed, as the layout comes from the noted version. The
 * upgrade tests run for both file kinds. Two further tests check the number of fields in the
 * layouts and the column that saved list windows gain.
 */
#include "lists/items/el_item_fields.h"
#include "lists/items/el_item_old_records.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/hostframe/users.h"
#include "platform/viewmemo/list_preferences.h"
#include "tests/items/item_list.h"

using OldItems::OldRecord;

namespace {

class ItemUpgradeTest : public AccountTest, public testing::WithParamInterface<FileKind> {
  protected:
    // A test may start several files: record numbers begin again at 1 in each, while m_files runs
    // on, so no path is used twice.
    void StartFile(int version) {
        m_version = version;
        m_count = 0;
        m_path = folder / ("old" + std::to_string(++m_files) + ".orv");
        ASSERT_OK(CreateCompany(m_path, "Ann"));
        ASSERT_OK(Db().Execute("UPDATE company_file SET kind = " +
                               std::to_string(static_cast<int>(GetParam()))));
    }
    Util::Status Upgrade() {
        // The version goes on last, when the records are in; opening the file is what converts
        // them.
        SetVersion(m_version);
        return OpenCompany(m_path, "Ann");
    }

    // Both answer the record number.
    int StoreOldForm(const char* name, std::uint32_t flags,
                     const std::function<void(OldRecord&)>& fill = {}) {
        OldRecord old{};
        StoreText(old.name, name);
        old.flags = flags;
        if (fill) fill(old);
        const OldItems::Layout layout = OldItems::OldLayoutOf(m_version);
        StoreOld(EL_ITEM, ++m_count, {layout.data(), sizeof old}, old);
        return m_count;
    }
    int Store(const char* name, int type, const std::function<void(OldItems::Record&)>& fill = {}) {
        OldItems::Record record;
        StoreText(record.item.name, name);
        record.item.type = static_cast<ItemTypeType>(type);
        // Items get a quantity of 3 unless the fill changes it, so that a test can see which types
        // lose it.
        record.item.qtyOnHand = Dollars(3);
        if (fill) fill(record);
        // A version without a layout of its own is stored in today's.
        if (const OldItems::Layout layout = OldItems::LayoutOf(m_version); !layout.empty()) {
            StoreOld(EL_ITEM, ++m_count, {layout.data(), sizeof record}, record);
        } else {
            StoreOld(EL_ITEM, ++m_count, CItem::GetLayout(), record.item);
        }
        return m_count;
    }
    static CItem Get(int recNum) { return CItem(recNum, featurePlain); }

  private:
    int m_version = 0, m_count = 0, m_files = 0;
    std::string m_path;
};
INSTANTIATE_TEST_SUITE_P(Files, ItemUpgradeTest, testing::Values(FileKind::sql, FileKind::records));

TEST(OldItemsTest, EachFormatHasItsNumberOfFields) {
    const auto count = [](const OldItems::Layout& layout) { return layout.size() - 1; };
    for (const auto& [version, fields] :
         {std::pair{6, 50u}, {11, 50}, {18, 50}, {49, 77}, {52, 76}}) {
        EXPECT_EQ(count(OldItems::OldLayoutOf(version)), fields) << version;
    }
    EXPECT_EQ(count(OldItems::ConversionLayout()), 72u);
    for (const auto& [version, fields] : {std::pair{118, 84u}, {176, 89}, {328, 90}, {407, 90}}) {
        EXPECT_EQ(count(OldItems::LayoutOf(version)), fields) << version;
    }
}

TEST_P(ItemUpgradeTest, TheOldestItemsGetTodaysTypesAndTurnOnTheSalesTax) {
    StartFile(6);
    const int work = StoreOldForm("Work", 0, [](OldRecord& old) {
        std::strcpy(old.longDesc, "First");
        // The old description has its lines at fixed distances. The middle one is left empty here
        // and has to survive as an empty line.
        std::strcpy(old.longDesc + 136, "Third");
        std::strcpy(old.purchaseDesc, "Only");
        old.salesPrice = Dollars(5);
    });
    const int kit = StoreOldForm("Kit", 7, [&](OldRecord& old) {
        old.subCount = 1;
        old.members[0] = work;
    });
    // A name that starts with \x7F marks a deleted record, which keeps its number but is missing
    // from the list below.
    const int cash = StoreOldForm("Cash", 5), gone = StoreOldForm("\x7Fone", 0);
    StoreOldForm("County", 4);
    const int city = StoreOldForm("City", 4 | OldRecord::defaultTax);
    ASSERT_OK(Upgrade());

    EXPECT_EQ(Names(GetItemListPtr()), "Work Kit Cash City County");
    EXPECT_STREQ(Get(work).GetLongDesc(), "First\r\n\r\nThird");
    EXPECT_STREQ(Get(work).GetActualPurchaseDesc(), "Only");
    EXPECT_EQ(Get(work).GetSalesPrice(), Dollars(5));
    EXPECT_GT(Get(work).GetTimeStamp(), 0);
    EXPECT_TRUE(Get(kit).GetIsGroup());
    EXPECT_EQ(Get(kit).GetSubItem(0).GetRecNum(), work);
    EXPECT_FALSE(ItemAmounts::IsEntered(Get(kit).GetGroupQty(0)));
    EXPECT_TRUE(Get(cash).GetPostAccnt().IsSpecial(SPECIAL_UNDEPOSITED));
    EXPECT_TRUE(Get(gone).GetDeleted());
    EXPECT_EQ(Get(city).GetType(), ITEM_SALES_TAX);
    EXPECT_TRUE(PrefGetPrefHandle()->GetSalesTaxEnabled());
    EXPECT_EQ(PrefGetPrefHandle()->GetDefaultTaxItem().GetRecNum(), city);
}

TEST_P(ItemUpgradeTest, OfSeveralUnmarkedTaxesNoneBecomesTheUsualOne) {
    StartFile(6);
    // Neither tax carries the mark of the default, so none is chosen; the sales tax is turned on
    // all the same.
    StoreOldForm("County", 4);
    StoreOldForm("City", 4);
    ASSERT_OK(Upgrade());
    EXPECT_TRUE(PrefGetPrefHandle()->GetSalesTaxEnabled());
    EXPECT_FALSE(PrefGetPrefHandle()->GetDefaultTaxItem().IsValid());
}

TEST_P(ItemUpgradeTest, OnlyLaterFilesKnowInactiveItems) {
    // The same bit is stored in all five versions but counts only above 41: versions 11, 18 and 41
    // give a visible item.
    for (const int version : {11, 18, 41, 49, 52}) {
        StartFile(version);
        const int work = StoreOldForm("Work", OldRecord::hidden | 2);
        ASSERT_OK(Upgrade());
        EXPECT_EQ(Get(work).GetIsHidden(), version > 41) << version;
        EXPECT_EQ(Get(work).GetType(), ITEM_NON_INVENTORY) << version;
    }
}

TEST_P(ItemUpgradeTest, TypesGetTodaysNumbers) {
    // The same number changes its meaning between versions: 3 is a charge at 150 and a
    // non-inventory item at 330, 4 is a charge at 400 and a fixed asset at 408.
    const struct {
        int version, stored;
        ItemTypeType type;
    } cases[] = {{100, 1, ITEM_INVENTORY},    {150, 3, ITEM_OTHER_CHARGE},  {300, 5, ITEM_GROUP},
                 {330, 11, ITEM_FIXED_ASSET}, {330, 3, ITEM_NON_INVENTORY}, {400, 0, ITEM_SERVICE},
                 {400, 4, ITEM_OTHER_CHARGE}, {408, 4, ITEM_FIXED_ASSET}};
    for (const auto& each : cases) {
        StartFile(each.version);
        const int item = Store("Item", each.stored);
        ASSERT_OK(Upgrade());
        EXPECT_EQ(Get(item).GetType(), each.type) << each.version;
        // Of the quantity that Store gives, an inventory item keeps something and the other types
        // nothing. Record files of version 177 and later are left out of this check.
        if (each.version < 177 || GetParam() == FileKind::sql) {
            EXPECT_EQ(Get(item).GetQtyOnHand().IsZero(), each.type != ITEM_INVENTORY);
        }
    }
}

TEST_P(ItemUpgradeTest, TheMarkOfTaxableItemsBecomesACode) {
    // At 200 the mark decides: Work gets the taxable code, and the code stored in Cash isn't kept.
    // At 300 the code decides: Cash keeps it, and the mark of Work has no effect.
    for (const int version : {200, 300}) {
        StartFile(version);
        const int taxed = PrefGetPrefHandleRef()->GetDefaultTaxableCode().GetRecNum();
        const auto mark = [](OldItems::Record& record) { record.item.legacyTaxable = 1; };
        const int work = Store("Work", 0, mark), free = Store("Free", 0),
                  cash = Store("Cash", 7, [&](auto&record) { record.item.salesTaxCode = taxed; });
        ASSERT_OK(Upgrade());
        EXPECT_EQ(Get(work).GetSalesTaxCode().GetRecNum(), version == 200 ? taxed : 0);
        EXPECT_NE(Get(free).GetSalesTaxCode().GetRecNum(), taxed);
        EXPECT_EQ(Get(cash).GetSalesTaxCode().GetRecNum(), version == 200 ? 0 : taxed);
    }
}

TEST_P(ItemUpgradeTest, AnAssemblyIsUpgradedWithItsComponentsOrNotAtAll) {
    for (const bool hasComponents : {true, false}) {
        StartFile(400);
        const int wheel = Store("Wheel", ITEM_INVENTORY);
        const int cart =
            Store("Cart", ITEM_ASSEMBLY, [](auto& record) { record.item.subCount = 1; });
        // Cart says that it has one component but has no line stored, so the whole upgrade fails.
        // This is the last pass, so the return skips nothing.
        if (!hasComponents) {
            EXPECT_TRUE(Upgrade().Failed());
            return;
        }
        const CComponent line{wheel, Dollars(4), 0};
        DBMgr::Statement insert =
            Db().Prepare("INSERT INTO old_records (list, recnum, bytes) VALUES (50, ?, ?)");
        insert.Bind(1, std::int64_t{cart});
        insert.BindBytes(2, std::as_bytes(std::span(&line, 1)));
        ASSERT_OK(insert.Run());
        // Releases the statement before the file is opened again.
        insert = {};
        ASSERT_OK(Upgrade());
        EXPECT_EQ(Get(cart).GetComponentItem(0).GetRecNum(), wheel);
        EXPECT_EQ(Get(cart).GetComponentQty(0), Dollars(4));
    }
}

TEST_F(ItemListTest, ArrangedWindowsGetTheColumnOfAttachmentsWhereThereIsRoom) {
    // full gets fifty copies of the one column, which leaves no room: it stays at 50, while the
    // window with a single column gains a second. Both variables are overwritten by the reads
    // below.
    EdListAuxData one{{{3, 100, true}}}, full{std::vector(50, one.columns[0])};
    ASSERT_TRUE(WriteEdListAuxDataForUser(list, allItems, GetCurrentUserID(), full));
    ASSERT_TRUE(WriteEdListAuxDataForUser(list, fixedAssetView, GetCurrentUserID(), one));
    EXPECT_OK(UpdateItemListUIAttachmentColumn());
    ASSERT_TRUE(EdListUIReadAuxDataForUser(list, allItems, GetCurrentUserID(), full));
    ASSERT_TRUE(EdListUIReadAuxDataForUser(list, fixedAssetView, GetCurrentUserID(), one));
    EXPECT_EQ(full.columns.size(), 50u);
    ASSERT_EQ(one.columns.size(), 2u);
    EXPECT_EQ(one.columns[1].field, ItemField::hasAttachments);
}

}  // namespace
