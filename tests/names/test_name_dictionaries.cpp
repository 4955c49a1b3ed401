// Names as reports and printed lists see them: their dictionaries and their text.
#include <sstream>

#include "lists/accounts/el_caccnt.h"
#include "lists/jobs/job_fields.h"
#include "lists/names/el_name_component.h"
#include "lists/names/el_name_custom_fields.h"
#include "lists/names/el_name_element_text.h"
#include "lists/small/el_cterm.h"
#include "platform/basekit/memory_manager.h"
#include "platform/confirmkit/txn_confirm.h"
#include "platform/entryline/transaction.h"
#include "platform/hostframe/rights.h"
#include "platform/rollbook/bucket.h"
#include "platform/wageworks/payroll_fields.h"
#include "tests/names/names.h"

namespace {

using namespace NameDictionary;
using Texts = std::vector<std::string>;

// Answers for the paycheck feature alone and leaves the status of other feature requests as it
// finds it. A test declares one as a local object, and what is read after that declaration meets
// the refusal.
struct NoPayrollRights : Approve<ApproveFeatureAction> {
    void OnApprove(Util::Status& status, const ApproveFeatureAction* asked) override {
        if (asked->m_feature == TViewToFeature(TVIEW_PAYCHECK)) status = {Result::fail, "No."};
    }
};

// The helpers store names and hand back record numbers, so most checks read a stored name through
// a dictionary component or the list's printed text. InHand is the exception: it passes the data
// of a record that is still being edited.
class NameDictionaryTest : public NamesTest {
  protected:
    // One test ends with balances hidden. Turning them on again here keeps that from reaching the
    // next test.
    ~NameDictionaryTest() override { SetShowBalances(true); }

    // Component 1 holds a dictionary's own fields. Custom fields, jobs and payroll are reached by
    // passing their component number. The result is dereferenced, so the component must be
    // registered.
    static CElComponent& Of(short dictionary, int type = 1) {
        return *ElDictGetComponent(dictionary, type);
    }
    // The fill function runs before the save, so what it sets is part of the stored record.
    static int Make(const char* text, NameTypeType type, const std::function<void(CName&)>& fill) {
        const auto name = NewName(text, type);
        fill(*name);
        EXPECT_EQ(name->Save(), Result::ok) << text;
        return name->GetRecNum();
    }
    // The amount is given as users see it, not as it is kept: a vendor made here with 120 has -120
    // as its raw value. A parent of 0 means none.
    static int WithBalance(const char* text, NameTypeType type, int balance, int parent = 0) {
        return Make(text, type, [&](CName& name) {
            if (parent) name.SetParent(CName(parent, featurePlain));
            name.InternalSetEndingBal(Money(balance), Money(balance));
        });
    }
    // The spaces at both ends let a search match whole numbers and neighbours: " 29 31 " is found
    // when 31 directly follows 29, and 129 or 310 can't match.
    static std::string Numbers(const CElComponent& fields) {
        std::string numbers;
        for (const auto& entry : fields.GetEntries()) numbers += " " + std::to_string(entry.field);
        return numbers + " ";
    }
    // "-" when the component adds nothing.
    static std::string InHand(short dictionary, short field, const CName& edited) {
        Bucket bucket;
        Of(dictionary)
            .GetString(field, 0, formatUsual, edited.GetDiskDataPtr(), edited.GetRecNum(), &bucket);
        // An untouched bucket gives "-", which keeps "nothing was added" apart from an empty text.
        return bucket.Get<std::string>().value_or("-");
    }
    // Asks the name list for the text of a name in one view and cuts it at the tabs. The text
    // belongs to the caller, so it is freed here.
    static Texts Columns(int recNum, short view = 1, NameTextLayout* layout = nullptr) {
        CName name(recNum, featurePlain);
        char* text = ListData::Pointer<char>(
            GetNameListPtr()->SendUnchecked(ELMSG_GET_ELEMENT_TEXT, view, &name, layout));
        // std::getline reports no empty piece after a final tab. The extra tab keeps an empty last
        // column: "Vic" and a tab would give one column, but with one more tab it gives "Vic" and
        // "".
        std::istringstream joined(std::string(text) + '\t');
        // The stream has its own copy by now, so the text can go before the columns are read.
        Util::GetMemoryManager().Free(text);
        Texts columns;
        for (std::string column; std::getline(joined, column, '\t');) columns.push_back(column);
        return columns;
    }
    // The range must lie within the columns, so the tests that look far into a text assert its
    // size first.
    static Texts Some(const Texts& all, int from, int count) {
        return {all.begin() + from, all.begin() + from + count};
    }
    // Loads the whole set, changes one definition and saves the set, so fields defined by earlier
    // calls stay. The index counts from 0, while the custom fields' component counts from 1: index
    // 4 is its field 5. Vendors are not switched on.
    static void DefineField(int index, const char* label) {
        CustNameFieldEditTag all;
        GetCustomNameFields(&all);
        std::strcpy(all.fields[index].label, label);
        all.fields[index].customers = all.fields[index].employees = true;
        EXPECT_OK(SaveCustomNameFields(&all));
    }
};

TEST_F(NameDictionaryTest, EachViewHasItsFieldsOnceAndAllHaveLabels) {
    // The address is compared, not the content: registering a second time must keep the component
    // that callers may already hold.
    const CElComponent* before = &Of(customers);
    NameRegisterComponent();
    EXPECT_EQ(&Of(customers), before);
    // For customers, for example, there must be 85 entries, 19 of them cached, and field 37 must
    // be the one with format 512 while the rest have 0.
    const struct {
        short dictionary, count, cached, icon;
    } expected[] = {{names, 9, 0, 0},
                    {customers, 85, 19, 37},
                    {vendors, 83, 19, 30},
                    {employees, 55, 6, 19},
                    {others, 34, 7, 21}};
    // The view number grows with the rows of the table, so their order must be that of the list's
    // views: names first, then customers, vendors, employees and others.
    short view = 0;
    for (const auto& [dictionary, count, cached, icon] : expected) {
        CElComponent& fields = *ElDictGetComponent(GetNameListPtr(), view++);
        EXPECT_EQ(fields.GetDictId(), dictionary);
        EXPECT_EQ(std::ssize(fields.GetEntries()), count) << dictionary;
        EXPECT_EQ(std::ranges::count_if(fields.GetEntries(), &DictEntryTag::isCached), cached);
        for (const DictEntryTag& entry : fields.GetEntries()) {
            EXPECT_NE(fields.GetLabel(entry.field), "") << dictionary << " " << entry.field;
            EXPECT_EQ(fields.GetFormat(entry.field), entry.field == icon ? 512 : 0);
        }
    }
    // A value no lookup should write. Record 0 and the number after Cora's have no row, so both
    // lookups must return null and leave it alone.
    long modified = -1;
    const int cora = AddName("Cora");
    EXPECT_FALSE(Of(vendors).GetDictionaryCacheForElement(0, &modified));
    EXPECT_FALSE(Of(vendors).GetDictionaryCacheForElement(cora + 1, &modified));
    EXPECT_EQ(modified, -1);
    // The cache is a place inside the name's own row, not a copy, so the expected address is the
    // start of the row plus the member's offset.
    EXPECT_EQ(Of(vendors).GetDictionaryCacheForElement(cora, &modified),
              static_cast<void*>(GetNameListPtr()->GetRow(cora) +
                                 offsetof(NameListTag, dictionaryCache)));
    EXPECT_EQ(modified, CName(cora, featurePlain).GetModTimeStamp());
}

TEST_F(NameDictionaryTest, TheTaxModelOfTheOpenCompanyDecidesWhoHasTaxFields) {
    // The extended model takes field 30 from customers and puts 43 to 49 between 51 and 69 for
    // vendors. The vendor component is looked up afresh at each call, because the set of fields
    // depends on the model in force.
    const auto expectModel = [](bool isExtended) {
        const CElComponent& vendor = *ElDictGetComponent(GetNameListPtr(), NAME_VENDOR + 1);
        EXPECT_NE(Numbers(Of(customers)).find(isExtended ? " 29 31 " : " 29 30 31 "),
                  std::string::npos);
        EXPECT_TRUE(
            Numbers(vendor).ends_with(isExtended ? " 51 43 44 45 46 47 48 49 69 " : " 51 69 "));
        EXPECT_TRUE(vendor.Find(22)->isCached);
    };
    expectModel(false);
    // Taken before the model changes and used after it: a reference that someone still holds must
    // go on answering.
    CElComponent& held = Of(customers);
    ASSERT_OK(PrefsChange([](PrefsTag& prefs) { prefs.SetExtendedTaxModel(true); }));
    expectModel(true);
    EXPECT_EQ(held.GetText(3, AddName("Cora")), "Cora");

    // The second company has not switched the model on, so the shorter set of fields returns.
    // Going back to the first company must bring the extended set again.
    ASSERT_OK(CreateCompany(folder / "second.ovw", "Ann"));
    expectModel(false);
    Reopen();
    expectModel(true);
}

TEST_F(NameDictionaryTest, FieldsShowWhatANameHolds) {
    const CTerm net(Add<CTerm>("Net 9"), featurePlain);
    // Shared by a customer, a vendor and an other name. Ship-to address and terms are set just for
    // names that support several currencies, and the cases for Otto ask for neither.
    const auto fill = [&](CName& name) {
        name.SetCompanyName("Acme");
        name.SetTel2("555-2");
        name.SetWholeAddr("Acme\n1 Elm St\nAustin, TX 78701");
        name.SetHasNotes(true);
        if (!name.IsMultiCurrencySupported()) return;
        name.SetWholeShipTo("9 Dock Rd\nReno, NV 89501");
        name.SetTerms(net);
    };
    const int cora = Make("Cora", NAME_CUSTOMER, fill), vic = Make("Vic", NAME_VENDOR, fill);
    // Roof is added after Cora has been saved with her terms, and the cases expect "Net 9" for
    // Roof too, though it was given no terms itself.
    const int otto = Make("Otto", NAME_OTHER, fill), roof = AddName("Roof", NAME_CUSTOMER, cora);
    const int eve = Make("Eve", NAME_EMPLOYEE, [](CName& name) {
        name.SetWholeAddr("Eve\n2 Oak St");
        name.SetCity("Waco");
        name.SetPagerPIN("77");
    });
    // Field numbers mean something only together with their dictionary: 34 is the city for vendors
    // but the pager PIN for employees. Where a field shows a whole address, its lines are joined
    // by spaces.
    const struct {
        short dictionary;
        int name;
        short field;
        const char* text;
    } cases[] = {
        {names, eve, 8, "Employee"},
        {customers, roof, 2, "Cora:Roof"},
        {customers, roof, 50, "1"},
        {customers, cora, 7, "Acme"},
        {customers, cora, 13, "555-2"},
        {customers, cora, 18, "1 Elm St"},
        {customers, cora, 6, "Yes"},
        {customers, cora, 22, "Acme 1 Elm St Austin, TX 78701"},
        {customers, cora, 43, "78701"},
        {customers, cora, 24, "Reno, NV 89501"},
        {customers, cora, 46, "NV"},
        {customers, cora, 35, "Net 9"},
        {customers, roof, 35, "Net 9"},
        {customers, cora, 58, ""},
        {vendors, vic, 34, "Austin"},
        {vendors, vic, 63, "Reno"},
        {vendors, vic, 62, "9 Dock Rd Reno, NV 89501"},
        {employees, eve, 18, "2 Oak St"},
        {employees, eve, 24, "Waco"},
        {employees, eve, 34, "77"},
        {employees, eve, 8, "Eve"},
        {employees, eve, 33, ""},
        {others, otto, 16, "555-2"},
        {others, otto, 27, "TX"},
        {others, otto, 4, "Acme"},
        {customers, cora, 51, "1 Elm St"},
        {vendors, vic, 39, "1 Elm St"},
    };
    for (const auto& [dictionary, name, field, text] : cases) {
        EXPECT_EQ(Of(dictionary).GetText(field, name), text) << dictionary << " " << field;
    }
    // The same field that shows an empty text must still give a record number, namely 0, when
    // asked for one.
    EXPECT_EQ(
        Of(customers).GetValue(58, cora, dictRecordNumber).Get<Bucket::RecordNumber>()->recNum, 0);

    // A record in hand counts instead of the stored one; its ship-to addresses are read for it.
    CName edited(cora, featureSeparateEdit);
    ASSERT_TRUE(edited.AcquireWriteLock(nullptr));
    edited.SetAddr(2, "Dallas, TX 75201");
    EXPECT_EQ(InHand(customers, 41, edited), "Dallas");
    EXPECT_EQ(InHand(customers, 45, edited), "Reno");
    EXPECT_EQ(InHand(customers, 7, edited), "-");
    EXPECT_EQ(Of(customers).GetText(41, cora), "Austin");
    edited.ReleaseAllLocks();

    // The address opens with the name of the parent, and field 51 must give the line after it. For
    // Cora herself the same field passed over her company name, "Acme".
    const int job = Make("Deck", NAME_CUSTOMER, [&](CName& name) {
        name.SetParent(Named(cora));
        name.SetWholeAddr("Cora\n9 Elm St\nAustin, TX 78701");
    });
    EXPECT_EQ(Of(customers).GetText(51, job), "9 Elm St") << "it is done for Cora";
}

TEST_F(NameDictionaryTest, CustomFieldsAndJobsHaveComponentsOfTheirOwn) {
    DefineField(4, "Region");
    const int ruth = Make("Ruth", NAME_CUSTOMER, [](CName& name) {
        name.SetCustFieldData(4, "West");
        name.SetJobDescription("Gutters");
    });
    // The components are fetched after reopening, so label and value both have to come from what
    // was stored.
    Reopen();
    CElComponent& custom = Of(customers, CElComponent::customFields);
    EXPECT_EQ(custom.GetLabel(5) + custom.GetText(5, ruth), "RegionWest");
    EXPECT_TRUE(custom.FieldIsUsedRuntime(5, 0));
    // DefineField switches a field on for customers and employees, so the vendors' component must
    // call the same field unused.
    EXPECT_FALSE(Of(vendors, CElComponent::customFields).FieldIsUsedRuntime(5, 0));
    EXPECT_EQ(Of(customers, JobField::component).GetText(JobField::description, ruth), "Gutters");
}

TEST_F(NameDictionaryTest, BalancesAreForThoseWhoMaySeeThem) {
    // Cora has 10 of her own and her job Roof has 5. Fields that count the jobs therefore show
    // 15.00, and those for the name alone show 10.00.
    const int cora = WithBalance("Cora", NAME_CUSTOMER, 10),
              vic = WithBalance("Vic", NAME_VENDOR, 120);
    WithBalance("Roof", NAME_CUSTOMER, 5, cora);
    // Fields 92 and 97 show their amount with and without the right to see balances. The others
    // turn into an empty text.
    const struct {
        short dictionary;
        int name;
        short field;
        const char *shown, *withoutRights;
    } cases[] = {{names, cora, 5, "15.00", ""},           {customers, cora, 4, "10.00", ""},
                 {customers, cora, 92, "10.00", "10.00"}, {customers, cora, 5, "15.00", ""},
                 {customers, cora, 59, "10.00", ""},      {customers, cora, 60, "15.00", ""},
                 {vendors, vic, 4, "120.00", ""},         {vendors, vic, 97, "120.00", "120.00"},
                 {vendors, vic, 5, "120.00", ""},         {vendors, vic, 55, "120.00", ""}};
    for (const auto& [dictionary, name, field, shown, withoutRights] : cases) {
        for (const bool maySee : {false, true}) {
            SetShowBalances(maySee);
            EXPECT_EQ(Of(dictionary).GetText(field, name), maySee ? shown : withoutRights) << field;
        }
    }
    EXPECT_EQ(Of(customers).GetValue(4, cora, 0, formatRaw).Get<BalType>(), Money(10));
    // Reports take it as it is kept.
    EXPECT_EQ(Of(vendors).GetValue(4, vic, 0, formatRaw).Get<BalType>(), Money(-120));
    // A vendor's amount has three faces: GetText turns the sign and gives 120.00, while GetValue
    // gives -120 raw and "-120.00" as text.
    EXPECT_EQ(Of(vendors).GetValue(4, vic).Get<std::string>(), "-120.00");
    EXPECT_EQ(Of(names).GetValue(5, cora, 0, formatRaw).GetKind(), FIELD_TEXT);

    CName edited(cora, featureFreshCopy);
    // Changed straight in the record and not saved. The total must take 30 from the record in hand
    // and 5 from the stored job, which makes 35.
    static_cast<NameType*>(edited.GetDiskDataPtr())->endingBal = Money(30);
    EXPECT_EQ(InHand(customers, 4, edited) + " " + InHand(customers, 5, edited), "30.00 35.00");
    EXPECT_EQ(InHand(customers, 92, edited), "-");

    EXPECT_EQ(Columns(vic, 0), (Texts{"Vic", "120.00"}));
    SetShowBalances(false);
    // The column stays when the balance is hidden. Leaving it out would move whatever follows.
    EXPECT_EQ(Columns(vic, 0), (Texts{"Vic", ""}));
    // Even without the right an amount comes back, so a caller has to look at its flags.
    EXPECT_EQ(Of(customers).GetValue(4, cora, dictRawAmount).Get<BalType>()->flags, 0x30);
}

TEST_F(NameDictionaryTest, ACustomerIsOverdueByItsOldestUnpaidInvoice) {
    const int cora = AddName("Cora");
    // Each call saves one more invoice for Cora, and the earlier ones remain, so the order of the
    // calls matters. The result is the icon's name, a slash and the days overdue.
    const auto charge = [&](int dueIn, bool isPaid) {
        CTransaction sale(TVIEW_INVOICE, new TXNConfirm);
        // Forty days back puts the sale before the earliest due date used here, 30 days back.
        sale.SetDate(Today(-40));
        sale.GetMaster().SetDueDate(Today(dueIn));
        sale.GetHeader().SetAccnt(CAccnt(SPECIAL_RECEIVABLE, specialCreate, false, featurePlain));
        sale.GetHeader().SetName(CName(cora, featurePlain));
        sale.GetHeader().SetIsPaid(isPaid);
        sale.GetFirstLine().SetAccnt(
            CAccnt(SPECIAL_OPENING_INCOME, specialCreate, false, featurePlain));
        sale.GetFirstLine().SetAmount(BalNegate(Money(5)));
        sale.Recalculate();
        EXPECT_OK(sale.Save());
        // A value must be present even when there is no icon. It then holds a null pointer.
        const auto* icon = static_cast<Bitmap*>(*Of(customers).GetValue(63, cora).Get<void*>());
        return (icon ? icon->name : "") + "/" + Of(customers).GetText(62, cora);
    };
    // The paid invoice is the longest past due and must not count. Unpaid ones give nothing when
    // due in 20 days, "almost due" without a number of days when due today, and "overdue/12" when
    // due 12 days ago.
    EXPECT_EQ(charge(-30, true), "/");
    EXPECT_EQ(charge(20, false), "/");
    EXPECT_EQ(charge(0, false), "almost due/");
    EXPECT_EQ(charge(-12, false), "overdue/12");
}

TEST_F(NameDictionaryTest, TheTextOfANameKeepsItsColumns) {
    // This field gets a label but no value. It still takes up a pair of columns, with both left
    // blank, so Region comes in the second pair.
    DefineField(2, "Empty");
    DefineField(7, "Region");
    const int cora = Make("Cora", NAME_CUSTOMER, [](CName& name) {
        // A tab inside the text would be read as the end of a column, so it must come out as a
        // space.
        name.SetAddr(1, "1 Elm\tSt");
        name.SetShipTo(0, "Dock");
        name.SetCustFieldData(7, "West");
    });
    const Texts customer = Columns(cora);
    // The last 24 columns are label and value for up to 12 custom fields.
    ASSERT_EQ(customer.size(), 26u + 24);
    EXPECT_EQ(Some(customer, 0, 3), (Texts{"Cora", "", ""}));
    EXPECT_EQ(Some(customer, 9, 3), (Texts{"", "Dock", "1 Elm St"}));
    EXPECT_EQ(Some(customer, 26, 4), (Texts{"", "", "Region", "West"}));
    EXPECT_EQ(Some(Columns(AddName("Roof", NAME_CUSTOMER, cora)), 0, 3),
              (Texts{"", "Roof", "Cora"}));

    const Texts vendor = Columns(Make("Vic", NAME_VENDOR, [](CName& name) {
        // The credit limit is handed over as it is kept, negative for a vendor, and printed as
        // 50.00. The balance setter takes the amount as shown.
        name.SetCreditLimit(BalNegate(Money(50)));
        name.InternalSetEndingBal(Money(7), Money(7));
    }));
    ASSERT_EQ(vendor.size(), 16u + 24);
    EXPECT_EQ(Some(vendor, 12, 3), (Texts{"50.00", "", "7.00"}));
    EXPECT_EQ(Columns(AddName("Otto", NAME_OTHER)).size(), 12u);
}

TEST_F(NameDictionaryTest, AnEmployeesPayIsThereOnlyForWhoMaySeeIt) {
    ASSERT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUsePayroll(true); }));
    DefineField(0, "Shift");
    const int eve = Make("Eve", NAME_EMPLOYEE, [](CName& name) {
        name.SetTaxID("123-45-6789");
        name.SetCustFieldData(0, "Late");
        // The times are kept in minutes: a rate of 90 is printed as 1:30 and a carry-over of 600
        // as 10:00.
        CPayrollEmployee::DownCast(name).EditPayroll([](EmpType& pay) {
            pay.employeeType = 1;
            pay.isDeceased = true;
            pay.sick = {.accrualType = 2, .rate = 90};
            pay.sickMaxCarryOver = 600;
            pay.subjectToMCARE = true;
            pay.fedFilingStatus = 1;
            pay.fedDependents = Money(2000);
        });
    });
    // A save would take the salary from the earnings.
    CName paid(eve, featurePlain);
    CPayrollEmployee::DownCast(paid).SetSalary(Money(900));
    // Writes the record without going through Save, which is what keeps the 900.
    ASSERT_TRUE(paid.WriteToDisk());
    NameTextLayout layout;
    const Texts all = Columns(eve, 3, &layout);
    ASSERT_EQ(all.size(), 98u + 24);
    EXPECT_EQ(layout.kind, 2);
    EXPECT_EQ(Some(all, 0, 4), (Texts{"Eve", "123-45-6789", "", "Officer"}));
    EXPECT_EQ(Some(all, 9, 3), (Texts{"  (Deceased)", "", "900.00"}));
    EXPECT_EQ(Some(all, 14, 9),
              (Texts{" ", "1:30", "0:00", "0:00", "0:00", "P", "N", "0:00", "10:00"}));
    EXPECT_EQ(Some(all, 29, 14), (Texts{" ", "N", "N", "Y", "N", "N", "N", " ", "0", "", "Married",
                                        "", "", "2,000.00"}));
    EXPECT_EQ(Some(all, 98, 2), (Texts{"Shift", "Late"}));
    CElComponent& payroll = Of(employees, PayrollField::component);
    EXPECT_EQ(payroll.GetText(PayrollField::salary, eve), "900.00");

    // From here to the end of the test the paycheck feature is refused.
    const NoPayrollRights refused;
    // The refused text has as many columns as the full one, so nothing shifts. Name and custom
    // field remain, and column 6 is as before. The tax number goes along with the pay.
    Texts bare(all.size());
    bare[0] = "Eve";
    bare[98] = "Shift";
    bare[99] = "Late";
    bare[6] = all[6];
    EXPECT_EQ(Columns(eve, 3), bare);
    EXPECT_EQ(payroll.GetText(PayrollField::salary, eve), "");
}

}  // namespace
