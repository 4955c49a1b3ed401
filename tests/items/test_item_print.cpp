// The texts of items for printing, and the commands that take the selected item along.
#include <sstream>

#include "lists/customfields/customfielddefs.h"
#include "lists/items/el_citem_print.h"
#include "lists/items/el_item_commands.h"
#include "platform/basekit/memory_manager.h"
#include "tests/items/item_books.h"

namespace {

// Turns items into the texts for printing and checks which text lands at which place, then runs
// commands with a selected item. The builders return one string of texts joined by tabs, and
// Filled keeps those that hold something along with their numbers, so an expectation also fails
// when a text moves or the total changes. The commands are watched through listeners that are
// added to OVCommands under the same names.
class ItemPrintTest : public ItemBooksTest {
  protected:
    // Those that aren't empty, by their numbers, and then how many there are.
    static std::string Filled(char* joined) {
        // The final tab is added because getline gives no empty piece after the last separator.
        // With it "a\t" is counted as two texts, without it as one.
        std::istringstream texts(std::string(joined) + '\t');
        // Whoever calls a builder has to free its string. The stream has its own copy by now.
        Util::GetMemoryManager().Free(joined);
        std::string filled;
        int number = 0;
        for (std::string text; std::getline(texts, text, '\t');) {
            ++number;
            if (!text.empty()) filled += std::to_string(number) + '=' + text + ' ';
        }
        return filled + "of " + std::to_string(number);
    }
};

TEST_F(ItemPrintTest, EachTextHasItsPlace) {
    CustItemFieldElementTag fields[CustomField::ofItems] = {};
    fields[2] = {.label = "Size", .inUse = 1, .dataType = {}};
    fields[4] = {.label = "Colour", .inUse = 1, .dataType = {}};
    ASSERT_OK(CCustomFieldDefs().ChangeItemCustomFieldDictLabel(fields));
    const CItem repair = AddItem("Repair", ITEM_SERVICE, [](CItem& item) {
        // A tab would split the text in two, so it comes out as a space. Both kinds of line ending
        // count, and only three of the four lines have a place: Four is dropped.
        item.SetLongDesc("One\tstep\r\nTwo\nThree\nFour");
        item.SetSalesPrice(Dollars(30));
        item.SetCustFieldData(4, "Red");
    });
    EXPECT_EQ(
        Filled(BuildItemPrintStrings(repair)),
        "1=Repair 2=Service 3=One step 4=Two 5=Three 6=30.00 10=Sales 47=Colour 48=Red of 76");

    // Four pieces worth 10 give the average of 2.50 at place 11. No save follows the setters
    // below, as the texts are taken from the element in memory.
    CItem bolt = AddStock("Bolt", 4, 10);
    bolt.SetManPartNum("B-1");
    bolt.SetPrefVendor(state);
    bolt.SetUnitCost(Dollars(3));
    bolt.SetReorderPoint(Units(2));
    EXPECT_EQ(Filled(BuildItemPrintStrings(bolt)),
              "1=Bolt 2=Inventory Part 8=Inventory Asset 9=3.00 10=Sales 11=2.50 "
              "12=Cost of Goods Sold 13=10.00 14=2 15=State 16=4 17=0 18=0 76=B-1 of 76");

    bolt.SetLongDesc("Steel");
    EXPECT_EQ(Filled(BuildAssemblyComponentPrintStrings(bolt, Units(6))),
              "1=Bolt 2=Inventory Part 3=Steel 73=6 of 74");
    // A service can't be a component: the check fails and null comes back, which must not go to
    // Filled.
    failedChecks.Expect("(cItem.IsInventoryOrAssembly())");
    EXPECT_EQ(BuildAssemblyComponentPrintStrings(repair, Units(1)), nullptr);
}

TEST_F(ItemPrintTest, AFixedAssetHasTextsOfItsOwnAtFullLength) {
    CItem van(0, featurePlain);
    Complete(van, "Van", ITEM_FIXED_ASSET);
    van.SetPostAccnt(Account(ACCNT_FIXED_ASSET, "Vehicles"));
    EXPECT_EQ(Filled(BuildItemPrintStrings(van)),
              "1=Van 2=Fixed Asset 21=A van 22=New 23=No 24=03/01/2024 30=Vehicles of 76");

    const std::string longest(50, 'x');
    van.SetVendorMfg(longest);
    van.SetLongDesc(longest);
    van.SetIsAssetNew(false);
    // Dates are written as day, month, year, so this one prints as 04/02/2026.
    van.SetSaleDate({2, 4, 2026});
    van.SetSalesPrice(Dollars(900));
    van.SetSerialNum("S1");
    van.SetAccDepr(Dollars(70));
    van.SetNotes("a\nb\nc\nd\ne");
    EXPECT_EQ(Filled(BuildItemPrintStrings(van)),
              "1=Van 2=Fixed Asset 21=A van 22=Used 23=Yes 24=03/01/2024 25=" + longest +
                  " 27=04/02/2026 28=" + longest +
                  " 29=900.00 30=Vehicles 35=S1 39=70.00 41=a 42=b 43=c 44=d of 76");
}

TEST_F(ItemPrintTest, CommandsTakeAlongTheItemsThatAreForThem) {
    struct Listener : OVCommand {
        Listener(const std::string& name, std::string& text)
            : OVCommand(name.c_str(), "", ""), heard(text) {}
        ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
            heard = arguments.GetText();
            return 7;
        }
        std::string& heard;
    };
    EdListWindow window(GetItemListPtr(), 0, nullptr);
    // The result 7 can only come from the listener. When the item doesn't suit the command, the
    // listener still hears the given arguments unchanged, but the command's own result is 0.
    const auto run = [&](OVCommand&& command, int selected) {
        std::string heard;
        OVCommands.Add(new Listener(command.GetName(), heard));
        window.m_selected = selected;
        CArguments given = *CArguments::Parse("given=1");
        const ResultCode result = command.Execute(given, window.m_commands);
        // The listener refers to heard, so it has to leave the table before heard ends.
        OVCommands.Remove(command.GetName());
        return heard + ' ' + std::to_string(result);
    };
    const int service = AddItem("Repair").GetRecNum(),
              part = AddItem("Bolt", ITEM_INVENTORY).GetRecNum(),
              kit = AddItem("Kit", ITEM_ASSEMBLY).GetRecNum();
    EXPECT_EQ(run(ItemPrefBuildCommand(), kit), "RecNum=" + std::to_string(kit) + " 7");
    EXPECT_EQ(run(ItemPrefBuildCommand(), part), "given=1 0");
    for (const int item : {part, kit}) {
        EXPECT_EQ(run(ItemAvailabilityCommand(), item),
                  "RecordNumber1=" + std::to_string(item) + " 7");
    }
    for (const int item : {service, 0})
        EXPECT_EQ(run(ItemAvailabilityCommand(), item), "given=1 0");
}

}  // namespace
