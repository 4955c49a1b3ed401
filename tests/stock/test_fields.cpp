// The fields of items, categories, units, sites and item sites as callers and forms reach them:
// what a setter or a binder is given, the getter answers after the file was opened again, from the
// list cache and from the record.
#include <fstream>

#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_ccategory.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/sites/el_citem_site.h"
#include "lists/sites/el_csite.h"
#include "lists/small/el_cpmet.h"
#include "lists/small/el_cproj.h"
#include "lists/small/el_csalestaxcode.h"
#include "lists/units/el_cunit.h"
#include "tests/lists/lists.h"

namespace {

using namespace OvEnumerations;

// Money and Quantity differ in their second part, 25 against 12'345, and come from different
// functions, so a part cut off or rounded on the way to the file shows up in the comparison.
BalType Money(int whole) { return BalCreate(BalType::positive, whole, 25); }
BalType Quantity(int whole) { return QntyCreate(BalType::positive, whole, 12'345); }
DateType32 Day(std::uint8_t day) { return {day, 5, 2024}; }

// The Show overloads turn values of unlike types into text, so that one table can hold the
// expected values of many fields and a failure prints something readable.
std::string Show(const char* text) { return text; }
std::string Show(const Util::TString& text) { return text.c_str(); }
// Integers and bool arrive here by implicit conversion, so a flag set with true and a getter that
// answers the number 1 both give "1".
std::string Show(std::int64_t number) { return std::to_string(number); }
std::string Show(DateType32 date) { return DateToString(date); }
// An element is compared by its record number alone. A getter such as GetParent may therefore
// answer another object than the one that was set, as long as it stands for the same record.
std::string Show(const CAbstractEdListElement& element) { return Show(element.GetRecNum()); }
// The flags are part of the text, so two amounts with the same units but different flags don't
// count as equal.
std::string Show(const BalType& amount) {
    return Show(amount.GetUnits()) + " as " + Show(amount.flags);
}

// The functor keeps a pointer to this object, so a Listener has to stay where it is until it is
// unadvised. Each call of AsFunctor makes a new functor; a binder that is to skip or drop a
// listener has to recognize it by object and method.
struct Listener {
    CBFunctor0 AsFunctor() { return {this, &Listener::Hear}; }
    void Hear() { ++heard; }
    int heard = 0;
};

// As a form does it: another field that shows the value hears of the change, the sender doesn't.
template <class Binder, class Value>
ResultCode SetThrough(Binder* made, const Value& value) {
    // Takes over the binder, which the element's accessor made for this call. It is declared
    // before the listeners and so outlives them, which is why both are unadvised before the
    // return.
    const std::unique_ptr<Binder> binder(made);
    Listener sender, other;
    binder->Advise(sender.AsFunctor());
    binder->Advise(other.AsFunctor());
    EXPECT_EQ(binder->Validate(value), Result::ok);
    // The sender's functor goes along with the value so that the binder can leave that listener
    // out: sender must have heard 0 changes and other exactly 1. The result isn't judged here but
    // passed on to ExpectKept, which wants Result::ok.
    const ResultCode result = binder->Set(value, sender.AsFunctor());
    EXPECT_EQ(Show(binder->Get()), Show(value));
    EXPECT_EQ(sender.heard, 0);
    EXPECT_EQ(other.heard, 1);
    binder->Unadvise(sender.AsFunctor());
    binder->Unadvise(other.AsFunctor());
    return result;
}

// One line of a test's table: how to set a field, how to read it and the text expected from it.
// The setter is a std::function because it refers to the test's local variables; the getter is a
// plain function pointer, so its lambda can't capture and a getter's arguments have to be
// constants, as in GetComponentItem(1).
template <class Element>
struct Field {
    // The getter's source text, for example "GetParent()", which tells in a failure message which
    // line of the table it comes from.
    const char* name;
    std::string value;
    std::function<ResultCode(Element&)> set;
    std::string (*get)(const Element&);
    // True if the list cache alone must answer the getter. False means that the getter has to load
    // the record, and ExpectKept checks this too: a field that moves into or out of the cached row
    // fails the test until its line is changed.
    bool isInRow = true;

    // Answers a changed copy, so that it can be appended to a macro's result within the braces of
    // a table.
    Field NotInRow() const { return {name, value, set, get, false}; }
};

// These need `Element` and speak of the element as `e`.
#define ANY(getter, value, setting)                                       \
    Field<Element>(                                                       \
        #getter, Show(value), [&](Element& e) -> ResultCode { setting; }, \
        [](const Element& e) { return Show(e.getter); })
// The value is used twice: at once for the expected text, and again when the setter runs.
// PLAIN(Name, "Cart") expects "Cart" from GetName() and later calls e.SetName("Cart").
#define PLAIN(Name, value) ANY(Get##Name(), value, return e.Set##Name(value))
// e.Binder() is called inside the setter, so the binder is made for the element that ExpectKept
// passes in, and SetThrough frees it.
#define BOUND(Name, Binder, value) ANY(Get##Name(), value, return SetThrough(e.Binder(), value))
// SetThrough takes its value type from the argument, so the literal is first converted to the type
// that the binder's own Get answers, without reference and const. The call within decltype isn't
// evaluated and makes no binder.
#define BOUND_TEXT(Name, Binder, text)                                                          \
    ANY(Get##Name(), text, const std::remove_cvref_t<decltype(e.Binder()->Get())> whole = text; \
        return SetThrough(e.Binder(), whole))
// The result of the InternalSet call isn't looked at; whether it worked shows only when the value
// is read back.
#define INTERNAL(Name, value) ANY(Get##Name(), value, e.InternalSet##Name(value); return Result::ok)

// Sets the fields of one new element, saves it and reads it back in four ways: from the list cache
// and from the record, each before and after the file is opened again.
class StockFieldTest : public ListTest {
  protected:
    // Answers the record number of the new element.
    template <class Element>
    int ExpectKept(const std::vector<Field<Element>>& fields) {
        int recNum = 0;
        {
            // The element lives only in this block. What is read below comes from new objects made
            // by record number, not from values left in the one that was edited.
            Element element(newRecNum, featurePlain);
            // The setters run on the same element in the order of the table. A field that another
            // setter recalculates has to stand after that one, or its value is overwritten before
            // the save.
            for (const Field<Element>& field : fields) {
                SCOPED_TRACE(field.name);
                EXPECT_EQ(field.set(element), Result::ok);
            }
            // A save would clear what the kind of element has no use for.
            EXPECT_TRUE(element.WriteToDisk()) << Element::LastFailure();
            recNum = element.GetRecNum();
        }
        // The first pass sees the cache as the save left it, the second the cache as it is built
        // when the file is opened. A field that is missing in just one of the two fails in one
        // pass only.
        for (const bool reopens : {false, true}) {
            if (reopens) Reopen();
            // Reads from the record, in contrast to the listed elements below.
            const Element loaded(recNum, featureReadOnlyDisk);
            for (const Field<Element>& field : fields) {
                // Made anew for each field: once a getter has loaded the record, HasDiskData would
                // stay true and the fields after it could no longer be told apart.
                const Element listed(recNum, featurePlain);
                EXPECT_EQ(field.get(listed), field.value) << field.name;
                // Has to follow the getter, since it asks whether that call had to load the
                // record.
                EXPECT_EQ(listed.HasDiskData(), !field.isInRow) << field.name;
                EXPECT_EQ(field.get(loaded), field.value) << field.name << " of the record";
            }
        }
        return recNum;
    }

    template <class Element>
    static Element Another(const char* name) {
        // Writes an element that has nothing but a name, to be referred to by others. The answer
        // is a new object on the saved record, not the one that was edited.
        Element element(newRecNum, featurePlain);
        element.SetName(name);
        EXPECT_TRUE(element.WriteToDisk()) << Element::LastFailure();
        return Element(element.GetRecNum(), featurePlain);
    }

    template <class Element>
    static std::string ListIdentOf(int recNum) {
        const Element element(recNum, featurePlain);
        // The record belongs to the local element, so the identifier is copied into the returned
        // string before the element goes.
        return static_cast<const Element::Record*>(element.GetDiskDataPtr())->listIdent;
    }

    template <class Element>
    std::string DumpOf(int recNum) {
        const std::string file = folder / "dump";
        Element(recNum, featurePlain).DumpData(file.c_str());
        std::string dump;
        // With the null character as delimiter, getline reads across line ends and takes the whole
        // file, as the text has no null in it.
        std::getline(std::ifstream(file), dump, '\0');
        return dump;
    }
    // The end that the dumps of categories, units and sites share. It expects Hidden to be 1, so a
    // test that uses it has to set IsHidden. The time stamps differ from run to run and are
    // therefore taken from the element.
    static std::string State(const CAbstractEdListElement& element) {
        return "<Deleted>0</Deleted>\n<Hidden>1</Hidden>\n<CreateTimeStamp>" +
               Show(element.GetTimeStamp()) + "</CreateTimeStamp>\n<ModTimeStamp>" +
               Show(element.GetModTimeStamp()) + "</ModTimeStamp>\n";
    }
};

TEST_F(StockFieldTest, OfAnItem) {
    using Element = CItem;
    EXPECT_OK(PrefsChange([](PrefsTag& prefs) {
        prefs.SetSalesTaxEnabled(true);
        prefs.SetAmountsIncludeTaxEnabled(true);
    }));
    // Takes the first category record, so that "Tools" isn't record 1 and a getter that answers
    // the first category would be noticed.
    Another<CCategory>("Uncategorized");
    const auto parent = Another<CItem>("Hardware"), bolt = Another<CItem>("Bolt");
    const auto category = Another<CCategory>("Tools");
    const auto income = Another<CAccnt>("Sales"), asset = Another<CAccnt>("Stock"),
               cost = Another<CAccnt>("Cost");
    // Another sets a name alone, but these names have to be vendors, so the type is set before the
    // save.
    const auto addVendor = [](const char* name) {
        CName added(newRecNum, featurePlain);
        added.SetType(NAME_VENDOR);
        added.SetName(name);
        EXPECT_TRUE(added.WriteToDisk()) << CName::LastFailure();
        return CName(added.GetRecNum(), featurePlain);
    };
    const CName vendor = addVendor("Smith"), agency = addVendor("State");
    const auto itemClass = Another<CClass>("Retail");
    const auto set = Another<CUnit>("Count"), unit = Another<CUnit>("Box");
    // The payment method and the tax codes are opened by fixed numbers and not made here: the test
    // relies on a new file bringing those records along.
    const CPayMeth method(3, featurePlain);
    const CSalesTaxCode taxed(1, featurePlain), untaxed(2, featurePlain);

    // The amounts run from 1 to 21 and the days from 1 to 5 without a repeat, so a getter that
    // reads a neighboring field is caught. 65'000 is too large for a signed 16-bit number and
    // 4'000'000'000 for a signed 32-bit one, which shows a value that is stored or widened with
    // the wrong sign.
    const int recNum = ExpectKept<CItem>({
        PLAIN(Name, "Cart"), PLAIN(IsHidden, 1), BOUND(Type, ItemTypeBinder, ITEM_ASSEMBLY),
            BOUND(Parent, ParentBinder, parent), BOUND(Category, CategoryBinder, category),
            BOUND(ClassField, ClassBinder, itemClass),
            INTERNAL(Special, SPECIAL_ITEM_FINANCE_CHARGE),
            BOUND(IsPassedThru, IsPassedThruBinder, 1),
            BOUND_TEXT(LongDesc, DescriptionBinder, "As it is sold"),
            BOUND_TEXT(PurchaseDesc, PurchaseDescriptionBinder, "As it is bought"),
            BOUND_TEXT(ManPartNum, ManPartNumBinder, "A-1"),
            ANY(GetBarcode(), "12345", return e.SetBarcodeAfterValidation("12345")),
            ANY(GetCustFieldData(14), "Blue", return e.SetCustFieldData(14, "Blue")).NotInRow(),
            PLAIN(ExternalIdent, "Outside"), PLAIN(WasImported, 1),
            ANY(GetHasAttachments(), 1, e.SetHasAttachments(true); return Result::ok),

            BOUND(PostAccnt, PostingAccountBinder, income),
            BOUND(InvAccnt, InventoryAccountBinder, asset),
            BOUND(CogsAccnt, CogsAccountBinder, cost),
            BOUND(PrefVendor, PreferredVendorBinder, vendor), PLAIN(UnitSet, set),
            BOUND(PaymentMethod, PaymentMethodBinder, method),
            BOUND(DepositType, DepositTypeBinder, DEPOSIT_TO_ACCOUNT),

            // A new tax code calculates the gross amounts anew.
            BOUND(SalesTaxCode, SalesTaxCodeBinder, taxed),
            BOUND(PurchTaxCode, PurchTaxCodeBinder, untaxed), PLAIN(SalesPrice, Money(1)),
            PLAIN(GrossSalesPrice, Money(2)), PLAIN(UnitCost, Quantity(3)),
            PLAIN(GrossUnitCost, Money(4)), PLAIN(Markup, BalType_HUNDRED_PCT),
            PLAIN(MarkupAction, 442), BOUND(TaxAgency, TaxAgencyBinder, agency),
            BOUND(IsAmountInclTax, IsAmountInclTaxBinder, 1),
            BOUND(IsUsedOnPurchTrans, IsUsedOnPurchTransBinder, 1),
            BOUND(SalesTaxReturnLine, SalesTaxReturnLineBinder, 2),

            INTERNAL(QtyOnHand, Quantity(5)),
            BOUND(TotalValue, TotalValueBinder, Money(6)).NotInRow(),
            INTERNAL(AvgCost, Quantity(7)), INTERNAL(QtyOnOrder, Quantity(8)),
            INTERNAL(QtyOnSalesOrder, Quantity(9)),
            INTERNAL(QtyToBeBuiltByPendingBuildTxns, Quantity(10)),
            INTERNAL(QtyRequiredByPendingBuildTxns, Quantity(11)),
            INTERNAL(HistDiskSize, 65'000).NotInRow(), INTERNAL(LatestTargDate, Day(1)).NotInRow(),
            INTERNAL(LatestTargNum, 4'000'000'000).NotInRow(),
            BOUND(OpeningQtyDate, OpeningQuantityDateBinder, Day(2)).NotInRow(),
            BOUND(ReorderInventoryQnty, ReorderInventoryQntyBinder, Quantity(13)),
            BOUND(ReorderPoint, ReorderPointBinder, Quantity(12)),
            BOUND(ReorderAssemblyQnty, MaxReorderQntyBinder, Quantity(15)),
            BOUND(AssemblyBuildPoint, AssemblyBuildPointBinder, Quantity(14)),

            BOUND(SerialNumberBlankWarn, SerialNumberBlankWarnBinder, serialRefuse),
            BOUND(SerialNumberDuplicateWarn, SerialNumberDuplicateWarnTypeBinder, serialDontWarn),
            BOUND(SerialNumberNotExistWarn, SerialNumberNotExistWarnTypeBinder, serialWarn),
            PLAIN(SerialLotNumberMandatory, serialMandatory),
            BOUND(SerialLotNumberEnabled, IsSerialLotNumberEnabledBinder, serialTracked),
            ANY(GetExpirationDateStateActualValue(), emptyExpirationAccepted,
                return e.SetExpirationDateState(emptyExpirationAccepted)),

            BOUND(IsAssetNew, IsAssetNewBinder, false),
            BOUND(PurchaseDate, PurchaseDateBinder, Day(3)), BOUND_TEXT(PONum, PONumBinder, "P-2"),
            BOUND_TEXT(SerialNum, SerialNumBinder, "S-3"),
            BOUND(WarrantyExp, WarrantyExpBinder, Day(4)),
            BOUND_TEXT(Location, LocationBinder, "Yard"),
            BOUND_TEXT(VendorMfg, VendorMfgBinder, "Jones"),
            BOUND_TEXT(AssetDescription, AssetDescriptionBinder, "Of wood"),
            BOUND(SaleDate, SaleDateBinder, Day(5)),
            BOUND(SaleExpense, SaleExpenseBinder, Money(16)),
            BOUND_TEXT(Notes, NotesBinder, "Squeaks"), BOUND_TEXT(AssetNum, AssetNumBinder, "N-4"),
            BOUND(CostBasis, CostBasisBinder, Money(17)), BOUND(AccDepr, AccDeprBinder, Money(18)),
            BOUND(UnrecBasis, UnrecBasisBinder, Money(19)),

            PLAIN(SubTotalFields, 0x40002), PLAIN(SubTotalFieldsMultiplier, 0x40000),
            PLAIN(SubCount, 2), PLAIN(IsGroup, 1), BOUND(PrintSubs, PrintSubsBinder, 1),
            ANY(GetComponentItem(1), bolt, return e.SetComponentItem(1, bolt)).NotInRow(),
            ANY(GetComponentQty(1), Quantity(20), return e.SetComponentQty(1, Quantity(20)))
                .NotInRow(),
            ANY(GetComponentUnit(1), unit, return e.SetComponentUnit(1, unit)).NotInRow(),
            BOUND(PrefCostOverride, PrefCostOverrideBinder, assemblyCostEntered),
            BOUND(BeforeOverrideUnitCost, BeforeOverrideUnitCostBinder, Money(21)),
            PLAIN(PrefAssemblyMarkup, 1),
    });
    // The test never sets this identifier; saving has to provide it, and differently for each
    // item.
    EXPECT_EQ(ListIdentOf<CItem>(recNum).size(), 36u);
    EXPECT_NE(ListIdentOf<CItem>(recNum), ListIdentOf<CItem>(bolt.GetRecNum()));
    EXPECT_NE(DumpOf<CItem>(recNum).find("<PurchaseDesc>As it is bought<"), std::string::npos);
}

TEST_F(StockFieldTest, OfACategory) {
    using Element = CCategory;
    // The first category gets record 1, "Tools" 2 and "Saws" 3, which is the RecNum in the dump
    // below.
    Another<CCategory>("Uncategorized");
    const auto parent = Another<CCategory>("Tools");
    const int recNum = ExpectKept<CCategory>({
        PLAIN(Name, "Saws"),
        PLAIN(IsHidden, 1),
        BOUND_TEXT(Description, DescriptionBinder, "With teeth"),
        BOUND(IsSubCategory, IsSubCategoryBinder, 1).NotInRow(),
        BOUND(Parent, ParentBinder, parent),
    });
    // The whole dump is compared, so it also holds that Description and Parent, though kept,
    // aren't dumped for a category.
    EXPECT_EQ(DumpOf<CCategory>(recNum),
              "\n<CategoriesMethodObject>\n<Name>Saws</Name>\n<RecNum>3</RecNum>\n" +
                  State(CCategory(recNum, featurePlain)) + "</CategoriesMethodObject>\n");
}

TEST_F(StockFieldTest, OfAUnit) {
    using Element = CUnit;
    const auto set = Another<CUnit>("Weight");
    // IsSubUnit is set while the unit has no parent yet; the binder must accept that and answer 1
    // at once. The parent follows in the next line.
    const int recNum = ExpectKept<CUnit>({
        PLAIN(Name, "pound"),
        PLAIN(IsHidden, 1),
        PLAIN(Abbv, "lb"),
        PLAIN(Ratio, Quantity(16)),
        PLAIN(UnitType, UOM_TYPE_WEIGHT),
        PLAIN(BaseRecNum, 1),
        PLAIN(WasImported, 1),
        BOUND(IsSubUnit, IsSubUnitBinder, 1),
        BOUND(Parent, ParentBinder, set),
    });
    // The parent is given by record number, creation time and name, and SubLevel is 1 for one
    // parent above. Abbreviation and ratio don't appear.
    EXPECT_EQ(DumpOf<CUnit>(recNum),
              "\n<ClassObject>\n<Name>pound</Name>\n<RecNum>2</RecNum>\n<ParentRef>\n\t<RecNum>1"
              "</RecNum>\n\t<TimeCreated>" +
                  Show(set.GetTimeStamp()) +
                  "</TimeCreated>\n\t<FullName>Weight</FullName>\n</ParentRef>\n"
                  "<SubLevel>1</SubLevel>\n" +
                  State(CUnit(recNum, featurePlain)) +
                  "<IsImported>1</IsImported>\n</ClassObject>\n");
}

TEST_F(StockFieldTest, OfASite) {
    using Element = CSite;
    EXPECT_OK(PrefsChange([](PrefsTag& prefs) { prefs.SetRSB(true); }));
    const auto shop = Another<CSite>("Shop");
    // Two lines in one text, parted by a carriage return and a line feed. Lines count from 0, so
    // after the whole address is set, GetShipAddr(1) answers "Reno".
    const Util::TString address("1 Main St\r\nReno");
    const AddressLine last = "Back door";
    const int recNum = ExpectKept<CSite>({
        PLAIN(Name, "Shelf"),
        PLAIN(IsHidden, 1),
        BOUND_TEXT(Description, DescriptionBinder, "The upper one"),
        BOUND_TEXT(Contact, ContactBinder, "Ann"),
        BOUND_TEXT(Telephone, TelephoneBinder, "555-0100"),
        BOUND_TEXT(Fax, FaxBinder, "555-0101"),
        BOUND_TEXT(Email, EmailBinder, "ann@example.com"),
        ANY(GetShipAddr(1), "Reno", return SetThrough(e.WholeShipToAddressBinder(), address)),
        ANY(GetShipAddr(4), last,
            return std::unique_ptr<IndexedBinderOf<const AddressLine&>>(e.ShipToAddressBinder(4))
                ->Set(last, {})),
        BOUND_TEXT(ShipCity, ShipCityBinder, "Sparks"),
        BOUND_TEXT(ShipState, ShipStateBinder, "NV"),
        BOUND_TEXT(ShipZip, ShipZipBinder, "89431"),
        BOUND_TEXT(ShipCountry, ShipCountryBinder, "USA"),
        PLAIN(ExternalIdent, "Outside"),
        PLAIN(WasImported, 1).NotInRow(),
        BOUND(IsSubSite, IsSubSiteBinder, 1).NotInRow(),
        BOUND(Parent, ParentBinder, shop),
    });
    EXPECT_EQ(ListIdentOf<CSite>(recNum).size(), 36u);
    EXPECT_EQ(DumpOf<CSite>(recNum), "\n<SiteObject>\n<Name>Shelf</Name>\n<RecNum>2</RecNum>\n" +
                                         State(CSite(recNum, featurePlain)) +
                                         "<IsImported>1</IsImported>\n</SiteObject>\n");
}

TEST_F(StockFieldTest, OfAnItemSite) {
    using Element = CItemSite;
    EXPECT_OK(PrefsChange([](PrefsTag& prefs) { prefs.SetRSB(true); }));
    const int item = Add<CItem>("Bolt");
    // Takes site record 1, so that "Shop" gets 2 and isn't simply the first site.
    Add<CSite>("Van");
    const auto shop = Another<CSite>("Shop");
    // A bin is a site whose parent is another site. Unlike Another, this goes through Save, and
    // the parent is set before it.
    const auto addBin = [&](const char* name) {
        CSite bin(newRecNum, featurePlain);
        bin.SetName(name);
        bin.SetParent(shop);
        EXPECT_EQ(bin.Save(), Result::ok);
        return bin.GetRecNum();
    };
    const int dock = addBin("Dock"), shelf = addBin("Shelf");
    // No line is marked NotInRow: an item site has to answer these fields from the list cache
    // without loading its record. The quantities run from 1 to 10, and the two bins differ, so
    // swapped fields are noticed.
    const int recNum = ExpectKept<CItemSite>({
        PLAIN(Name, "2-1"),
        PLAIN(IsHidden, 1),
        PLAIN(ItemId, item),
        PLAIN(SiteId, shop.GetRecNum()),
        PLAIN(QntyOnHand, Quantity(1)),
        PLAIN(QntyOnPurchaseOrder, Quantity(2)),
        PLAIN(QntyOnSalesOrder, Quantity(3)),
        PLAIN(QntyOnPendingTransfers, Quantity(4)),
        PLAIN(QntyToBeBuiltByPendingBuildTxns, Quantity(5)),
        PLAIN(QntyRequiredByPendingBuildTxns, Quantity(6)),
        PLAIN(ReorderLevel, Quantity(7)),
        PLAIN(AssemblyBuildPoint, Quantity(8)),
        PLAIN(ReorderInventoryQnty, Quantity(9)),
        PLAIN(ReorderAssemblyQnty, Quantity(10)),
        PLAIN(DefaultPurchaseBinId, dock),
        PLAIN(DefaultSalesBinId, shelf),
        PLAIN(ExternalIdent, "Outside"),
    });
    EXPECT_EQ(ListIdentOf<CItemSite>(recNum).size(), 36u);
}

}  // namespace
