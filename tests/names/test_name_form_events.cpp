// The forms of names under what happens around them: other users, other forms, and the company's
// services and tax model.
#include "lists/currency/el_ccurrency.h"
#include "lists/jobs/job_fields.h"
#include "lists/names/ship_to_form.h"
#include "lists/small/el_cntyp.h"
#include "lists/small/el_csrep.h"
#include "lists/small/term_of_form.h"
#include "platform/bankwire/payees.h"
#include "platform/cardgate/merchant_services.h"
#include "platform/hostframe/notifications.h"
#include "platform/hostframe/nudge.h"
#include "platform/rollbook/list_window.h"
#include "platform/toolbench/countries.h"
#include "platform/voucherforms/online_payments.h"
#include "tests/names/edit_form.h"

namespace {

// Adds to EditFormTest a cleanup of the merchant account flag and a way to set up a form that is
// already open. The tests below change data behind an open form, often through a second database
// connection, and then look at what the form shows and what it saves.
class FormEventTest : public EditFormTest {
  protected:
    // The flag is static, so it outlives the test that turns it on. Without this reset, later
    // tests in the same process would begin with a merchant account and their forms could ask for
    // card consent.
    ~FormEventTest() override { CreditCardPayment::hasMerchantAccount = false; }

    // Sends the list the title message and then the edit message for a form that is open already.
    // The view comes from the name in the form, so the same helper serves vendors and jobs.
    static void SetUpAgain(FormWinTag& form) {
        const short view = NameOf(form).GetView();
        GetNameListPtr()->Send(ELMSG_SET_FORM_TITLE, view, &form, true);
        GetNameListPtr()->Send(ELMSG_INIT_EDIT_FORM, view, &form);
    }
};

TEST_F(FormEventTest, AFormThatIsSetUpAgainKeepsWhatWasEntered) {
    CAccnt rent(0, featurePlain);
    rent.SetName("Rent");
    rent.SetType(ACCNT_EXPENSE);
    ASSERT_EQ(rent.Save(), Result::ok);
    UseCurrencies();

    FormWinTag& vendor = Show(NAME_VENDOR, AddName("Vera", NAME_VENDOR));
    Enter(vendor, prefillFields[0], "Rent");
    Enter(vendor, ShipToForm::firstLine, "1 Dock St\nSalem, OR 97301");
    SetUpAgain(vendor);
    // False is the good outcome of a click on OK: the name can be read back right after it. A
    // refused save gives true and leaves the form usable.
    ASSERT_FALSE(vendor.Click(buttonOK)) << LastMessage();
    EXPECT_EQ(Named("Vera").GetPrefillAccount1(), rent);
    EXPECT_STREQ(Named("Vera").GetDefaultShipTo(0), "1 Dock St");

    // Record number 0 asks for a new name and the third argument is its parent, so this is a new
    // job of Cora, found later as "Cora:Roof".
    FormWinTag& job = Show(NAME_CUSTOMER, 0, AddName("Cora"));
    Enter(job, nameField, "Roof");
    Enter(job, openingBalanceField, "20");
    Enter(job, jobDescriptionField, "Tiles");
    SetUpAgain(job);
    EXPECT_EQ(TextOf(job, jobDescriptionField), "Tiles");
    ASSERT_FALSE(job.Click(buttonOK)) << LastMessage();
    EXPECT_EQ(Named("Cora:Roof").GetEndingBal(), Money(20));
}

// For each kind of form, another connection changes the row while the form is open. The first
// typing is refused and brings in the other user's value, the second is accepted, and the save
// must hold both changes.
TEST_F(FormEventTest, AnOvertakenFormShowsTheOthersChangeAndSavesBesideIt) {
    const int cora = AddName("Cora");
    const struct {
        NameTypeType type;
        int parent;
    } kinds[] = {{NAME_CUSTOMER, 0}, {NAME_CUSTOMER, cora}, {NAME_VENDOR, 0}, {NAME_OTHER, 0}};
    OtherUser ben(path);
    for (const auto& [type, parent] : kinds) {
        // Type and parent are both part of the text, since customer and job have the same type and
        // would otherwise get equal names.
        const std::string text = "Name " + std::to_string(type) + std::to_string(parent);
        SCOPED_TRACE(text);
        const int recNum = AddName(text.c_str(), type, parent);
        FormWinTag& form = Show(type, recNum);
        // Writing past the application's own objects leaves the form's copy behind. The change
        // number goes one above the highest of all names, so the row counts as newer than what the
        // form has read.
        EXPECT_OK(ben.database->Execute(
            "UPDATE names SET company_name = 'Acme', change = (SELECT MAX(change) + 1 FROM names)"
            " WHERE recnum = " +
            std::to_string(recNum)));
        // The typed "Ann" is not kept here; it has to be entered again once the form shows "Acme".
        EXPECT_NE(form.Enter(firstNameField, "Ann"), Result::ok);
        WhatWasSaid();
        EXPECT_EQ(TextOf(form, companyField), "Acme");
        Enter(form, firstNameField, "Ann");
        ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
        EXPECT_STREQ(CName(recNum, featurePlain).GetCompanyName(), "Acme");
        EXPECT_STREQ(CName(recNum, featurePlain).GetFirst(), "Ann");
    }
}

TEST_F(FormEventTest, NobodyTypesOverShipToAddressesThatAnotherUserHasChanged) {
    // Each row gives the SQL for the name, the SQL for its addresses and the first line that the
    // form must show afterwards. In the first, "expired = name = 'Yard'" stores the result of a
    // comparison: 1 for Yard and 0 for Shop. The last leaves the default alone and changes only
    // its text.
    const struct {
        const char *ofName, *ofAddress, *shown;
    } changes[] = {
        {"default_ship_to = ''", "expired = name = 'Yard'", ""},
        {"default_ship_to = (SELECT id FROM ship_to_addresses WHERE name = 'Shop')", "",
         "2 Oak St"},
        {"has_unbilled = 1", "line_1 = '3 Ash St'", "3 Ash St"},
    };
    OtherUser ben(path);
    for (const auto& [ofName, ofAddress, shown] : changes) {
        SCOPED_TRACE(ofName);
        // The subquery for 'Shop' has no condition on the owner, so addresses left by an earlier
        // round could give it the wrong id.
        EXPECT_OK(Db().Execute("DELETE FROM ship_to_addresses"));
        CName cora(AddName(ofName), featurePlain);
        for (const auto& [text, street] : {std::pair{"Yard", "1 Elm St"}, {"Shop", "2 Oak St"}}) {
            Address address;
            address.SetName(text);
            address.SetLine(0, street);
            ASSERT_EQ(cora.AddShipToAddress(address), Result::ok);
        }
        // Position 1 is Yard, the first one added, so the form begins with "1 Elm St" and each
        // change has something visible to replace.
        cora.SetDefaultShipToAddress(1);
        ASSERT_EQ(cora.Save(), Result::ok);
        FormWinTag& form = Show(NAME_CUSTOMER, cora.GetRecNum());
        ASSERT_EQ(TextOf(form, ShipToForm::firstLine), "1 Elm St");
        // With no address change the statement would end in a comma and fail, so it is left out;
        // in that case only the name's default moves.
        if (*ofAddress) {
            EXPECT_OK(ben.database->Execute("UPDATE ship_to_addresses SET change = 99, " +
                                            std::string(ofAddress)));
        }
        EXPECT_OK(ben.database->Execute("UPDATE names SET " + std::string(ofName) +
                                        ", change = (SELECT MAX(change) + 1 FROM names)"
                                        " WHERE recnum = " +
                                        std::to_string(cora.GetRecNum())));
        // The typed street is refused and must not remain in the field, or the person would take
        // it for part of an address that is now another one.
        EXPECT_NE(form.Enter(ShipToForm::firstLine, "4 Fir St"), Result::ok);
        EXPECT_EQ(TextOf(form, ShipToForm::firstLine), shown);
    }
}

// The counterpart of the overtaken form: the row gets a newer change number here too, but only
// has_unbilled differs, which nobody types. The first entry must therefore succeed, and the save
// must not put the old flag back.
TEST_F(FormEventTest, APostingKeepsNobodyFromTyping) {
    OtherUser ben(path);
    for (const NameTypeType type : {NAME_CUSTOMER, NAME_VENDOR}) {
        SCOPED_TRACE(type);
        CName name(AddName(("Name " + std::to_string(type)).c_str(), type), featurePlain);
        Address address;
        address.SetName("Yard");
        address.SetLine(0, "1 Elm St");
        ASSERT_EQ(name.AddShipToAddressAsDefault(address), Result::ok);
        ASSERT_EQ(name.Save(), Result::ok);
        FormWinTag& form = Show(type, name.GetRecNum());
        EXPECT_OK(
            ben.database->Execute("UPDATE names SET has_unbilled = 1,"
                                  " change = (SELECT MAX(change) + 1 FROM names)"
                                  " WHERE recnum = " +
                                  std::to_string(name.GetRecNum())));
        EXPECT_EQ(form.Enter(firstNameField, "Ann"), Result::ok) << LastMessage();
        ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
        const CName stored(name.GetRecNum(), featurePlain);
        EXPECT_STREQ(stored.GetFirst(), "Ann");
        // The form was opened before the flag was set, so a save that wrote back everything it had
        // read would clear it.
        EXPECT_TRUE(stored.GetHasUnbilledReimbursable());
    }
}

TEST_F(FormEventTest, TheFormOfAnOtherNameClosesWhenThatGetsATypeElsewhere) {
    for (const NameTypeType type : {NAME_CUSTOMER, NAME_VENDOR, NAME_EMPLOYEE}) {
        const std::string text = "Olga " + std::to_string(type);
        CName olga(AddName(text.c_str(), NAME_OTHER), featurePlain);
        // The form holds its own copy of the name. The type is changed through the separate object
        // olga, so the form learns of it only from the save.
        Show(NAME_OTHER, olga.GetRecNum());
        olga.SetType(type);
        olga.SetLast(text.c_str());
        ASSERT_EQ(olga.Save(), Result::ok);
        WhatWasSaid();
        EXPECT_TRUE(FormWinGetOpen().empty()) << text;
    }
}

// Next reuses the form for another new name. What was entered must not leak into it, while the
// reactions to its fields, such as type and currency, have to work as they did for the first.
TEST_F(FormEventTest, TheNextNameHasTheDefaultsAndReactionsOfTheFirst) {
    CVendorType contractor(0, featurePlain);
    contractor.SetName("1099 contractor");
    ASSERT_EQ(contractor.Save(), Result::ok);
    const CCurrency foreign = UseCurrencies().foreign;
    FormWinTag& form = Show(NAME_VENDOR);
    Enter(form, nameField, "Vera");
    Enter(form, balanceDateField, DateToString(Today(-3)));
    ASSERT_TRUE(form.Click(buttonNext));
    // Three days ago was entered for Vera; the new name begins with today again.
    EXPECT_EQ(NameOf(form).GetBalDate(), Today());
    Enter(form, typeField, "1099 contractor");
    EXPECT_TRUE(NameOf(form).GetIs1099Vendor());
    Enter(form, currencyField, foreign.GetRecNum());
    EXPECT_EQ(State(form, openingBalanceField), "off");

    FormWinTag& other = Show(NAME_OTHER);
    // The position is taken before Next, because setting up the same form a second time must not
    // move its objects once more.
    const auto top = other.Find(hiddenBox)->place.top;
    Enter(other, nameField, "Olga");
    other.Click(buttonNext);
    EXPECT_EQ(other.Find(hiddenBox)->place.top, top);
}

TEST_F(FormEventTest, AViewMayAskForASingleNewName) {
    // A reference into the list's own table, not a copy, so the bit takes effect for forms opened
    // afterwards. Flags are kept per view, which is why customers still have their Next button.
    std::uint32_t& flags = GetNameListPtr()->m_helpOfViews[NAME_VENDOR].flags;
    flags |= 4;
    EXPECT_EQ(State(Show(NAME_VENDOR), buttonNext), "hidden");
    EXPECT_EQ(State(Show(NAME_CUSTOMER), buttonNext), "on");
    // EXPECT lets the test go on after a failure, so this line is reached and the bit does not
    // stay in the list.
    flags &= ~4u;
}

TEST_F(FormEventTest, OnlinePayeesAreMarkedWhoeverMadeThem) {
    const CName vera(AddName("Vera", NAME_VENDOR), featurePlain);
    // Opens a new form for each reading and cancels it, so the answer comes from what is stored at
    // that moment and not from an earlier setup.
    const auto marker = [&] {
        FormWinTag& form = Show(NAME_VENDOR, vera.GetRecNum());
        const std::string state = State(form, payeeMarker);
        form.Click(buttonCancel);
        return state;
    };
    EXPECT_EQ(marker(), "hidden");
    EXPECT_OK(WritePayee(vera, {}));
    EXPECT_EQ(marker(), "on");
    OtherUser ben(path);
    // The payee goes away through the other connection, without any call in this application. A
    // marker that relied on remembered payees would still be "on".
    EXPECT_OK(ben.database->Execute("DELETE FROM online_payees"));
    EXPECT_EQ(marker(), "hidden");
}

TEST_F(FormEventTest, ADoubleClickOnTheEndOfAJobOpensItsPage) {
    const int cora = AddName("Cora");
    EdListWindow* window = EdListPopup(GetNameListPtr(), 1).CreateEdListPopup(cora, nullptr);
    ASSERT_TRUE(window);
    window->Select(cora);
    const auto spare = window->GetSpareColumns();
    // Spare columns are told apart by component and field together; the end of a job is looked up
    // that way, not by its place in the window.
    const auto end = std::ranges::find_if(spare, [](const auto& column) {
        return column.component == JobField::component && column.field == JobField::end;
    });
    // Stops the test before the iterator is dereferenced if the window lacks the column.
    ASSERT_NE(end, spare.end());
    EXPECT_TRUE(window->DoubleClick(&*end));
    ASSERT_EQ(FormWinGetOpen().size(), 1u);
    EXPECT_EQ(PageOf(*FormWinGetOpen().back(), customerTabs), jobPage);
    EdListCloseWindow(window);
}

TEST_F(FormEventTest, TheGuideHearsThatAJobsFormHasClosed) {
    // Counts the notifications while it lives. Exactly one is expected, so a form that reported
    // its closing twice would fail too.
    struct Guide : CNotify<CNotifyNudgeHighlighter> {
        void OnNotify(const CNotifyNudgeHighlighter*) override { ++heard; }
        int heard = 0;
    } guide;
    CNotify<CNotifyInitMod>::NotifyAll({});
    Show(NAME_CUSTOMER, 0, AddName("Cora")).Click(buttonCancel);
    EXPECT_EQ(guide.heard, 1);
}

TEST_F(FormEventTest, AnotherCardNeedsAnotherConsent) {
    CreditCardPayment::hasMerchantAccount = true;
    FormWinTag& form = Show(NAME_CUSTOMER);
    Enter(form, nameField, "Cora");
    Enter(form, cardNumberField, "4111111111111111");
    // With a merchant account, a card number alone is refused; the same click passes once the
    // consent box is ticked.
    EXPECT_TRUE(form.Click(buttonOK));
    Click(form, cardConsentBox);
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();

    FormWinTag& again = Show(NAME_CUSTOMER, Named("Cora").GetRecNum());
    // For the stored card the consent is on record, so the box is hidden but has the value 1. A
    // new number sets it back to 0, and OK is refused until it is ticked again.
    EXPECT_EQ(State(again, cardConsentBox), "hidden");
    EXPECT_EQ(again.Find(cardConsentBox)->value, FormValue(1));
    Enter(again, cardNumberField, "5555555555554444");
    EXPECT_EQ(State(again, cardConsentButton), "on");
    EXPECT_EQ(again.Find(cardConsentBox)->value, FormValue(0));
    EXPECT_TRUE(again.Click(buttonOK));
    Click(again, cardConsentBox);
    ASSERT_FALSE(again.Click(buttonOK)) << LastMessage();
    EXPECT_EQ(Named("Cora").GetMaskedCreditCardNumber(), "xxxxxxxxxxxx4444");
}

TEST_F(FormEventTest, OnlinePaymentsNeedTheCompanysAccount) {
    FormWinTag& form = Show(NAME_CUSTOMER);
    Click(form, customerBankBox);
    EXPECT_EQ(form.Find(customerBankBox)->value, FormValue(0));
    EXPECT_NE(LastMessage(), "");
    // The form stays open while the account is set up, so the second click succeeds only if the
    // account is looked up at the click and not when the form opens.
    EXPECT_OK(CEInvoiceManager::SetSinglePaymentAccount(true));
    Click(form, customerBankBox);
    EXPECT_EQ(form.Find(customerBankBox)->value, FormValue(1));
}

TEST_F(FormEventTest, OnlyTheUSWritesTaxNumbersWithDashes) {
    const std::pair<CountryType, const char*> cases[] = {{countryUS, "123-45-6789"},
                                                         {countryUK, "123456789"}};
    for (const auto& [country, expected] : cases) {
        // The country is set before the form opens. The same nine digits become "123-45-6789" in
        // the first case and stay as typed in the second.
        Prefer([=](PrefsTag& preferences) { preferences.SetCountry(country); });
        FormWinTag& vendor = Show(NAME_VENDOR);
        Enter(vendor, vendorTaxIDField, "123456789");
        EXPECT_EQ(TextOf(vendor, vendorTaxIDField), expected);
    }
}

TEST_F(FormEventTest, TheExtendedTaxModelHasCountriesAndBusinessNumbers) {
    Prefer([](PrefsTag& preferences) {
        preferences.SetSalesTaxEnabled(true);
        preferences.SetExtendedTaxModel(true);
    });
    FormWinTag& customer = Show(NAME_CUSTOMER);
    EXPECT_EQ(State(customer, taxCountryField), "on");
    EXPECT_EQ(State(customer, taxItemField), "hidden");
    Enter(customer, nameField, "Cora");
    Enter(customer, resaleNumberField, "77");
    ASSERT_FALSE(customer.Click(buttonOK)) << LastMessage();

    FormWinTag& vendor = Show(NAME_VENDOR);
    EXPECT_EQ(State(vendor, vendorTaxCodeField), "on");
    Enter(vendor, nameField, "Vera");
    Enter(vendor, vendorTaxIDField, "gb 123-456");
    // Letters become capitals, and the space and the dash are dropped.
    EXPECT_EQ(TextOf(vendor, vendorTaxIDField), "GB123456");
    EXPECT_FALSE(vendor.Find(taxAgencyPage)->enabled);

    EXPECT_EQ(State(vendor, taxAgencyBox), "on");
    CName& agency = NameOf(vendor);
    for (const auto period : {REPORTING_ANNUAL, REPORTING_BIMONTHLY, REPORTING_BIANNUAL}) {
        // The period is put into the name directly, so the form's reaction has to be called by
        // hand; it must bring the reporting period ends into line with the new period.
        agency.SetReportingPeriod(period);
        agency.FieldDataChanged(&vendor, periodField);
        EXPECT_EQ(agency.GetReportingPeriodEnds(), period);
    }
    // The agency box was never ticked, so the page is enabled by hand to get onto it. The reaction
    // to the box must then lead back to the More page and disable this one, or the person would be
    // left on a page that is not available.
    FOTabEnableTab(vendor.Find(vendorTabs), taxAgencyPage);
    vendor.Click(taxAgencyPage);
    agency.FieldDataChanged(&vendor, taxAgencyBox);
    EXPECT_EQ(PageOf(vendor, vendorTabs), vendorMorePage);
    EXPECT_FALSE(vendor.Find(taxAgencyPage)->enabled);
    EXPECT_FALSE(vendor.Click(buttonOK)) << LastMessage();
}

TEST_F(FormEventTest, ASalesRepsNameIsEditedFromItsForm) {
    for (const NameTypeType type : {NAME_VENDOR, NAME_EMPLOYEE, NAME_OTHER}) {
        const std::string text = "R" + std::to_string(type);
        SCOPED_TRACE(text);
        const CName name(AddName(text.c_str(), type), featurePlain);
        FormWinTag& rep = *EdListDoEdit(CSalesRep(featurePlain).GetList(), 0, 0);
        ASSERT_EQ(rep.Enter(SalesRepForm::nameField, name.GetRecNum()), Result::ok);
        rep.Click(SalesRepForm::editNameButton);
        // The form opened last is at the back of the list, after the sales rep's own form.
        FormWinTag& form = *FormWinGetOpen().back();
        ASSERT_EQ(NameOf(form), name);
        // An employee is renamed through the last name, the others through the name field. The
        // braces make it a short, so both branches have the same type.
        Enter(form, type == NAME_EMPLOYEE ? short{lastNameField} : nameField, "New " + text);
        ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
        // The rep's form has been open all along and must show the new name without being opened
        // again.
        EXPECT_EQ(TextOf(rep, SalesRepForm::nameField), "New " + text);
        rep.Click(buttonCancel);
    }
}

// Each getter must give null for a form of another list; otherwise a caller would treat, say, a
// term as a currency.
TEST_F(FormEventTest, AFormGivesOnlyTheElementOfItsOwnList) {
    FormWinTag* terms = EdListDoEdit(CTerm(featurePlain).GetList(), 0, 0);
    EXPECT_EQ(GetTermFromFormWin(terms), EdListGetFormElement(terms));
    EXPECT_EQ(CCurrency::GetCurrencyFromFormWin(terms), nullptr);
    EXPECT_EQ(GetTermFromFormWin(&Show(NAME_VENDOR)), nullptr);
}

}  // namespace
