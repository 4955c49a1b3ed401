// What the small libraries do with real lists.
#include "frame/proxies.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_cntyp.h"
#include "lists/small/el_cpmet.h"
#include "lists/small/el_cproj.h"
#include "platform/commandhub/arguments.h"
#include "platform/entrymill/transactions.h"
#include "platform/reportmill/report.h"
#include "platform/voucherforms/payment_methods.h"
#include "tests/lists/lists.h"

namespace {

using Services = ListTest;

TEST_F(Services, ANewCompanyHasPaymentMethodsOfEachKindOnce) {
    EdListTag* list = EdListTypeToList(OvEnumerations::EL_PAYMETH);
    const std::string names = Names(list);
    EXPECT_EQ(names,
              "American Express Cash Check Debit Card Discover E-Check Gift Card Mastercard Visa");
    // Visa is the sixth record of a new company, so this depends on the order in which the
    // defaults are added.
    CPayMeth visa(6, featurePlain);
    EXPECT_STREQ(visa.GetName(), "Visa");
    EXPECT_EQ(visa.GetType(), OvEnumerations::PAYMETH_VISA);

    ASSERT_TRUE(visa.DeleteElement());
    // The call adds the defaults to a company that lacks them. One that was deleted on purpose
    // must not come back.
    EXPECT_OK(AddDefPayMethIfNec());
    EXPECT_EQ(Names(list).find("Visa"), std::string::npos) << "what was deleted stays deleted";
}

TEST_F(Services, ReportsAndRegistersAreAboutTheElement) {
    CShip truck(Add("Truck"), featurePlain);
    RptOrva(23, nullptr, truck.GetList(), 0, &truck);
    EXPECT_EQ(person.messages.back().title, "Transactions with Truck");
    // The report above left its message, and the count below is about the register alone.
    person.messages.clear();
    InvokeLedgerviewForName(&truck);
    ASSERT_EQ(person.messages.size(), 1u);
    EXPECT_EQ(person.messages[0].title, "Transactions with Truck");
}

TEST_F(Services, AReportOnATypeOrAClassHasTheTransactionsOfWhatBelongsToIt) {
    CCustType club(Add<CCustType>("Club"), featurePlain);
    CClass east(Add<CClass>("East"), featurePlain), shop(Add<CClass>("Shop"), featurePlain);
    // Shop becomes a part of East, so what is booked on Shop must also count for East.
    ASSERT_EQ(shop.SetParent(east), Result::ok);
    ASSERT_EQ(shop.Save(), Result::ok);
    // Record number 0 starts a new name, which gets its record when it is saved.
    CName maja(0, featurePlain);
    maja.SetName("Maja");
    maja.SetCustType(club);
    ASSERT_EQ(maja.Save(), Result::ok);
    MasterType invoice;
    invoice.SetViewType(TVIEW_INVOICE);
    invoice.SetDate({31, 5, 2024});
    invoice.SetNumber("7");
    ASSERT_TRUE(invoice.Write());
    TargType line;
    // The line names Maja and Shop. Club is reached through the customer type of Maja and East
    // through the parent of Shop; neither is on the line itself.
    line.SetMaster(invoice);
    line.SetName(maja);
    line.SetClass(shop);
    ASSERT_NE(line.Write(), 0);
    for (const CAbstractEdListElement* element :
         std::initializer_list<const CAbstractEdListElement*>{&club, &east, &shop}) {
        RptOrva(23, nullptr, element->GetList(), 0, element);
        EXPECT_EQ(LastMessage(), "05/31/2024  Invoice  7  0.00\n") << element->GetName();
    }
}

TEST_F(Services, AReportOnACustomerHasTheSalesToItsJobsAndOneOnAnItemTheSignsOfAdjustments) {
    CName cora(Add<CName>("Cora"), featurePlain), roof(Add<CName>("Roof"), featurePlain);
    ASSERT_EQ(roof.SetParent(cora), Result::ok);
    ASSERT_EQ(roof.Save(), Result::ok);
    const CItem bolt(Add<CItem>("Bolt"), featurePlain);
    // Writes a transaction of two lines that cancel out. The first carries the item and, on an
    // invoice, also the job; the second carries just the opposite amount.
    const auto enter = [&](TViewType view, int dollars) {
        DBMgr::DMTransactionHelper transaction;
        MasterType header;
        header.SetViewType(view);
        header.SetDate({31, 5, 2024});
        ASSERT_TRUE(header.Write());
        for (const int amount : {dollars, -dollars}) {
            TargType line;
            line.SetMaster(header);
            line.SetAmount(BalType::FromUnits(amount * BalType::unitsPerWhole, 0));
            if (amount == dollars) line.SetItem(bolt);
            if (amount == dollars && view == TVIEW_INVOICE) line.SetName(roof);
            ASSERT_NE(line.Write(), 0);
        }
        EXPECT_OK(transaction.Commit());
    };
    // The line with the item holds -12, which the reports on a sale show as 12.00.
    enter(TVIEW_INVOICE, -12);
    enter(TVIEW_INVENTORYADJUST, -5);
    // The sale names Roof, a job of Cora, and still belongs in her report. The adjustment names
    // nobody and stays out.
    RptOrva(23, nullptr, cora.GetList(), 0, &cora);
    EXPECT_EQ(LastMessage(), "05/31/2024  Invoice  12.00\n");
    RptOrva(23, nullptr, bolt.GetList(), 0, &bolt);
    // An adjustment keeps its sign, unlike a sale. The space before 12.00 rules out a match within
    // -12.00.
    EXPECT_TRUE(Said("Invoice") && Said(" 12.00") && Said("-5.00")) << LastMessage();
}

TEST_F(Services, CommandsNameElementsByRecordNumber) {
    const int truck = Add("Truck"), sold = Add("Van");
    // The record number of the van is kept, but there is no longer an element behind it.
    ASSERT_TRUE(CShip(sold, featurePlain).DeleteElement());
    const CArguments arguments =
        *CArguments::Parse("truck=" + std::to_string(truck) + "&sold=" + std::to_string(sold) +
                           "&beyond=99&none=0&text=Truck");
    // These stand for a deleted record, a number past the end, zero, text that is no number, and
    // an argument that wasn't given. None may leave a valid element behind.
    for (const char* name : {"sold", "beyond", "none", "text", "missing"}) {
        CShip ship(featurePlain);
        EXPECT_FALSE(arguments.GetEdListElem(name, ship)) << name;
        EXPECT_FALSE(ship.IsValid()) << name;
    }
    CShip ship(featurePlain);
    EXPECT_TRUE(arguments.GetEdListElem("truck", ship));
    EXPECT_STREQ(ship.GetName(), "Truck");
}

}  // namespace
