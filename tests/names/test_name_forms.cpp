// The edit forms of customers, jobs, vendors and other names, as a person uses them.
#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_name_form.h"
#include "lists/names/el_name_form_sections.h"
#include "lists/names/el_name_type_change.h"
#include "lists/names/employee_form_objects.h"
#include "lists/names/ship_to_form.h"
#include "lists/pricing/el_cpricerule.h"
#include "lists/small/el_cntyp.h"
#include "lists/small/el_csrep.h"
#include "platform/bankwire/aliases.h"
#include "platform/commandhub/command.h"
#include "platform/commandhub/menu.h"
#include "platform/confirmkit/txn_confirm.h"
#include "platform/entryline/transaction.h"
#include "platform/extrapack/customer_service.h"
#include "platform/extrapack/notepad_data.h"
#include "platform/formsmith/object_texts.h"
#include "platform/formsmith/table_source.h"
#include "platform/rollbook/form_menu.h"
#include "tests/names/edit_form.h"

namespace {

// Takes the place of the application's command, and keeps what it was given.
class CommandSpy {
  public:
    // Registers the command for the lifetime of the spy. Command refers back to the spy, so the
    // destructor has to take it out again before the spy is gone. The name is initialized before
    // the body runs, because Command's constructor reads it.
    explicit CommandSpy(const char* name) : m_name(name) { OVCommands.Add(new Command(*this)); }
    ~CommandSpy() { OVCommands.Remove(m_name); }
    // Gives empty text as long as the command has not run, which lets a test tell "not yet called"
    // from "called".
    std::string Get(const char* argument) const {
        std::string value;
        m_arguments.GetString(argument, value);
        return value;
    }

  private:
    struct Command final : OVCommand {
        explicit Command(CommandSpy& owner) : OVCommand(owner.m_name, "", ""), spy(owner) {}
        ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
            // A later run replaces the arguments of the earlier one, so Get speaks of the last run
            // only.
            spy.m_arguments = arguments;
            return Result::ok;
        }
        CommandSpy& spy;
    };
    const char* m_name;
    CArguments m_arguments;
};

TEST_F(EditFormTest, EachKindHasItsFormAndBeginsWithoutAnEdit) {
    const int cora = AddName("Cora");
    const struct {
        NameTypeType type;
        int parent;
        short form;
        std::string title;
    } kinds[] = {{NAME_CUSTOMER, 0, 1050, "Customer"},
                 {NAME_CUSTOMER, cora, 1500, "Job"},
                 {NAME_VENDOR, 0, 1200, "Vendor"},
                 {NAME_OTHER, 0, 1400, "Name"}};
    for (const auto& [type, parent, id, title] : kinds) {
        // Record number 0 opens a form for a new name, the other one for a name that exists.
        // AddName runs once, when the list is built, so that name is already there during the
        // first round.
        for (const int recNum : {0, AddName(title.c_str(), type, parent)}) {
            SCOPED_TRACE(title + std::to_string(recNum));
            // Only a new name is told its parent; a stored job brings its own.
            FormWinTag& form = Show(type, recNum, recNum ? 0 : parent);
            EXPECT_EQ(form.id, id);
            EXPECT_EQ(form.title, (recNum ? "Edit " : "New ") + title);
            EXPECT_EQ(form.Find(buttonNext)->shown, recNum == 0);
            EXPECT_EQ(form.Find(notesButton)->shown, recNum != 0);
            // Shown only for names that exist. The form 1400 is checked by its button for changing
            // the type, the others by their balance.
            const FormObjTag* byAge = form.Find(id == 1400 ? changeTypeButton : currentBalanceText);
            EXPECT_EQ(byAge->shown, recNum != 0);
            // Merely opening a form must neither begin an edit nor make it dirty, or Cancel would
            // have something to ask about.
            EXPECT_EQ(form.Send(formEditStarts), 0);
            EXPECT_EQ(form.Send(formIsDirty), 0);
            EXPECT_FALSE(form.Click(buttonCancel));
        }
    }
    EXPECT_EQ(LastMessage(), "");
}

TEST_F(EditFormTest, ACustomerIsEnteredOnAllTabs) {
    FormWinTag& form = Show(NAME_CUSTOMER);
    Enter(form, companyField, "Acme");
    Enter(form, firstNameField, "Ann");
    Enter(form, lastNameField, "Smith");
    // The name is taken from the company although first and last name are filled in as well; all
    // of them go into the address, on two lines.
    EXPECT_EQ(TextOf(form, nameField), "Acme");
    EXPECT_EQ(TextOf(form, billToField), "Acme\r\nAnn Smith");
    Enter(form, openingBalanceField, "150");
    // Set in the name itself and not typed, to show that the row reads the field behind it. The
    // typing that follows goes the other way.
    NameOf(form).SetTel1("555-0");
    EXPECT_EQ(TextOf(form, 638), "555-0") << "its row shows the field";
    Enter(form, 638, "555-1");
    Enter(form, creditLimitField, "1,000");
    Enter(form, sendMethodField, "Mail");
    Enter(form, cardNumberField, "4111111111111234");
    Enter(form, cardExpirationField, "7");
    // Entering only the month fills in the current year.
    EXPECT_EQ(TextOf(form, cardYearField), std::to_string(Today().year));
    Enter(form, jobStatusField, "Awarded");
    Enter(form, jobDescriptionField, "Roof");
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();

    // Everything below is read after reopening, so it comes from what was stored and not from
    // objects left in memory.
    Reopen();
    const CName acme = Named("Acme");
    EXPECT_EQ(acme.GetEndingBal(), Money(150));
    EXPECT_STREQ(acme.GetTel1(), "555-1");
    EXPECT_EQ(acme.GetCreditLimit(), Money(1000));
    EXPECT_EQ(acme.GetLastSendMethod(), sentByMail);
    EXPECT_EQ(acme.GetMaskedCreditCardNumber(), "xxxxxxxxxxxx1234");
    EXPECT_EQ(acme.GetJobStatus(), 2);
    FormWinTag& again = Show(NAME_CUSTOMER, acme.GetRecNum());
    // The opening balance has become part of the balance, so the form of the stored customer shows
    // 150.00 and no longer offers the field.
    EXPECT_EQ(again.Find(currentBalanceText)->caption, "150.00");
    EXPECT_EQ(State(again, openingBalanceField), "hidden");
}

TEST_F(EditFormTest, AVendorsAmountsAreTypedAndShownAsWhatIsOwed) {
    CAccnt rent(0, featurePlain);
    rent.SetName("Rent");
    rent.SetType(ACCNT_EXPENSE);
    ASSERT_EQ(rent.Save(), Result::ok);
    CVendorType contractor(0, featurePlain);
    contractor.SetName("1099 contractor");
    ASSERT_EQ(contractor.Save(), Result::ok);

    FormWinTag& form = Show(NAME_VENDOR);
    Enter(form, companyField, "Bolt");
    // Typed as a positive amount owed. For the credit limit the turn of the sign can be seen: 500
    // is typed, the negated 500 is stored, and the form shows 500.00 again.
    Enter(form, openingBalanceField, "150");
    Enter(form, creditLimitField, "500");
    Enter(form, vendorTaxIDField, "123456789");
    Enter(form, typeField, "1099 contractor");
    Enter(form, ShipToForm::firstLine, "1 Dock St\nSalem, OR 97301");
    EXPECT_EQ(State(form, clearAccountsButton), "off");
    // The second field is filled and the first left empty. After the save the account appears in
    // the first, so the gap has been closed.
    Enter(form, prefillFields[1], "Rent");
    EXPECT_EQ(State(form, clearAccountsButton), "on");
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();

    const CName bolt = Named("Bolt");
    EXPECT_EQ(bolt.GetCreditLimit(), BalNegate(Money(500)));
    EXPECT_STREQ(bolt.GetNameOnCheck(), "Bolt");
    EXPECT_STREQ(bolt.GetTaxID(), "123-45-6789");
    EXPECT_TRUE(bolt.GetIs1099Vendor());
    EXPECT_STREQ(bolt.GetDefaultShipTo(0), "1 Dock St");
    FormWinTag& again = Show(NAME_VENDOR, bolt.GetRecNum());
    EXPECT_EQ(again.Find(currentBalanceText)->caption, "150.00");
    EXPECT_EQ(TextOf(again, creditLimitField), "500.00");
    EXPECT_EQ(TextOf(again, prefillFields[0]), "Rent");
    Click(again, clearAccountsButton);
    ASSERT_FALSE(again.Click(buttonOK)) << LastMessage();
    // Clearing counts as an edit like typing does: the empty account must reach the disk.
    EXPECT_TRUE(Named("Bolt").GetPrefillAccount1().IsNotValid());
}

TEST_F(EditFormTest, AnEmployeesFormComposesThePlaceThatIsPrinted) {
    // Code may enter a province that the form doesn't know.
    CName emma(AddName("Emma", NAME_EMPLOYEE), featurePlain);
    ASSERT_TRUE(AllTaken({emma.SetAddr(1, "1 King St"), emma.SetAddr(2, "Toronto, ON M5V 2T6"),
                          emma.SetCity("Toronto"), emma.SetState("ON"), emma.SetZip("M5V 2T6")}));
    ASSERT_EQ(emma.Save(), Result::ok);
    FormWinTag& form = Show(NAME_EMPLOYEE, emma.GetRecNum());
    Enter(form, EmployeeForm::zip, "M5V 3A1");
    form.Click(buttonOK);
    const CName saved(emma.GetRecNum(), featurePlain);
    EXPECT_STREQ(saved.GetAddr(2), "Toronto, ON M5V 3A1");
    EXPECT_STREQ(saved.GetAddr(3), "");
}

TEST_F(EditFormTest, TwoOpenFormsKeepTheirOwnContactLabels) {
    constexpr short firstLabel = 637, secondLabel = 641, homePhone = 3;
    FormWinTag &older = Show(NAME_CUSTOMER), &newer = Show(NAME_VENDOR);
    // Tells whether the second row's label can be chosen from the form's list; Find gives null for
    // a label that is not offered.
    const auto offers = [&](FormWinTag& form, int label) {
        return form.Find(secondLabel)->GetChoices().Find(label) != nullptr;
    };
    // The first row takes the home label, which leaves the second row's choices, and the label it
    // had before is offered there instead. The newer form must not notice, so the choices cannot
    // be shared between forms.
    Enter(older, firstLabel, homePhone);
    EXPECT_TRUE(offers(older, contactPhone));
    EXPECT_FALSE(offers(older, homePhone));
    EXPECT_FALSE(offers(newer, contactPhone));
    EXPECT_TRUE(offers(newer, homePhone));

    // The next name has the usual labels again.
    Enter(older, nameField, "Cora");
    // The form is the same one, so the choices changed for Cora have to be put back by Next.
    older.Click(buttonNext);
    EXPECT_TRUE(offers(older, homePhone));
}

TEST_F(EditFormTest, AfterAJobComesOneLikeIt) {
    const int cora = AddName("Cora");
    FormWinTag& form = Show(NAME_CUSTOMER, 0, cora);
    Enter(form, nameField, "Roof");
    Enter(form, jobDescriptionField, "Tiles");
    Enter(form, cardNumberField, "4111111111111234");
    AddShipTo(form, "Yard", "1 Elm St");
    // The answer has to be waiting before the click, because the question comes up while Next is
    // being carried out.
    person.clicks = {"&Yes"};
    ASSERT_TRUE(form.Click(buttonNext));
    // Customer, description and ship-to address go over to the next job. Name and card number do
    // not: the one must differ, and the other must be entered for each job.
    EXPECT_EQ(TextOf(form, nameField), "");
    EXPECT_EQ(TextOf(form, parentField), "Cora");
    EXPECT_EQ(TextOf(form, jobDescriptionField), "Tiles");
    EXPECT_EQ(TextOf(form, cardNumberField), "");
    EXPECT_EQ(TextOf(form, ShipToForm::comboBox), "Yard");
    Enter(form, nameField, "Wall");
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    // The second job has the address as one of its own, not merely on display in the form.
    EXPECT_EQ(Named("Cora:Wall").GetShipToAddressCount(), 1);
    EXPECT_STREQ(Named("Cora:Wall").GetDefaultShipTo(0), "1 Elm St");
    // A customer who has jobs cannot use the job page, as that information now belongs to the
    // jobs.
    EXPECT_FALSE(Show(NAME_CUSTOMER, cora).Find(jobPage)->enabled);

    // Without a parent there is nothing to carry over, so even the company is empty after Next.
    FormWinTag& customers = Show(NAME_CUSTOMER);
    Enter(customers, companyField, "Acme");
    customers.Click(buttonNext);
    EXPECT_EQ(TextOf(customers, companyField), "");
}

TEST_F(EditFormTest, ANextJobOfAnotherCustomerHasNoUseForTheAddressOfTheFirst) {
    const int cora = AddName("Cora");
    AddName("Dan");
    FormWinTag& form = Show(NAME_CUSTOMER, 0, cora);
    Enter(form, nameField, "Roof");
    AddShipTo(form, "Yard", "1 Elm St");
    person.clicks = {"&Yes"};
    ASSERT_TRUE(form.Click(buttonNext));
    Enter(form, nameField, "Wall");
    // Dan is chosen twice. The address must vanish with another customer, come back with the first
    // one and vanish once more, so it is not enough to drop it at the first change.
    for (const auto& [customer, address] : {std::pair{"Dan", ""}, {"Cora", "Yard"}, {"Dan", ""}}) {
        Enter(form, parentField, customer);
        EXPECT_EQ(TextOf(form, ShipToForm::comboBox), address);
    }
    // As when another user has changed those of the customer.
    CName::GetNameFromFormWin(&form)->ReInitShipToData(&form);
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    const CName wall = Named("Dan:Wall");
    // The default is checked by its stored id. An id that came over from Roof would name an
    // address that Wall does not have.
    ASSERT_TRUE(wall.ReadFromDisk());
    EXPECT_STREQ(wall.GetNameDataPtr()->defaultShipToId, "");
}

TEST_F(EditFormTest, AFailedSaveLeavesTheShipToAddressesToTheNext) {
    const int cora = AddName("Cora"), roof = AddName("Roof", NAME_CUSTOMER, cora);
    FormWinTag& form = Show(NAME_CUSTOMER, roof);
    AddShipTo(form, "Yard", "1 Elm St");
    {
        // Commits fail only while this object lives. The block ends before the second save, which
        // then has to succeed with the same form.
        const FailingCommits failing;
        person.clicks = {"&Yes"};
        EXPECT_TRUE(form.Click(buttonOK));
    }
    // The failure must not mark the form as saved, or the person's changes would be lost without a
    // question.
    EXPECT_TRUE(form.Send(formIsDirty));
    // Another one gets the number that this one has in the form.
    CName wall(AddName("Wall", NAME_CUSTOMER, cora), featurePlain);
    // A number of -1 stands for no existing address, so one is added under the name "Shop".
    long number = -1;
    EXPECT_TRUE(wall.SetShipToNameAt(number, "Shop", false));
    ASSERT_EQ(wall.Save(), Result::ok);
    Enter(form, ShipToForm::firstLine, "3 Ash St\nSalem, OR 97301");
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    EXPECT_STREQ(Named("Cora:Roof").GetDefaultShipTo(0), "3 Ash St");
    // Shop has no street, so it shows at once if the form's second save wrote to the number from
    // its failed one. Roof gets "3 Ash St" and Shop stays empty.
    EXPECT_STREQ(wall.GetShipToAddressAt(wall.GetShipToIndexFromName("Shop"), 0), "");
}

TEST_F(EditFormTest, ShipToAddressesAreAddedChosenAndDeleted) {
    const int cora = AddName("Cora");
    FormWinTag& form = Show(NAME_CUSTOMER, cora);
    // With no address chosen there is nothing for the lines to belong to, so they cannot be typed
    // in.
    EXPECT_EQ(State(form, ShipToForm::firstLine), "off");
    AddShipTo(form, "Yard", "1 Elm St");
    AddShipTo(form, "Shop", "2 Oak St");
    Enter(form, ShipToForm::comboBox, "Yard");
    EXPECT_EQ(TextOf(form, ShipToForm::firstLine), "1 Elm St");
    Enter(form, ShipToForm::firstLine, "3 Ash St\nSalem, OR 97301");
    // No answer is waiting, so the warning is not confirmed and the form stays open with its
    // changes.
    EXPECT_TRUE(form.Click(buttonCancel));
    EXPECT_TRUE(Said("will be lost"));
    person.clicks = {"&Yes"};
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    EXPECT_STREQ(Named("Cora").GetDefaultShipTo(0), "3 Ash St");

    FormWinTag& again = Show(NAME_CUSTOMER, cora);
    // The address being deleted is the default, so the person is asked first; a second question
    // follows at the save, since the name is then without a default.
    person.clicks = {"&Delete"};
    Click(again, ShipToForm::deleteButton);
    EXPECT_TRUE(Said("is the default"));
    EXPECT_EQ(TextOf(again, ShipToForm::firstLine), "");
    person.clicks = {"&Continue"};
    ASSERT_FALSE(again.Click(buttonOK)) << LastMessage();
    // Shop is left, but it does not become the default by itself: 0 means that none is chosen.
    EXPECT_EQ(Named("Cora").GetShipToAddressCount(), 1);
    EXPECT_EQ(Named("Cora").GetDefaultShipToAddress(), 0);
}

TEST_F(EditFormTest, NobodyIsAskedAboutShipToAddressesThatOnlyOthersHaveChanged) {
    const int cora = AddName("Cora"), roof = AddName("Roof", NAME_CUSTOMER, cora);
    CName wall(AddName("Wall", NAME_CUSTOMER, cora), featurePlain);
    // When the person types, seen from the other job's change: not at all, before it or after it.
    // The order matters because an edit can fix which state of the addresses the form compares
    // with.
    enum Edit { none, before, after };
    for (const Edit edit : {none, before, after}) {
        SCOPED_TRACE(edit);
        FormWinTag& form = Show(NAME_CUSTOMER, roof);
        if (edit == before) Enter(form, companyField, "Acme");
        long number = -1;
        EXPECT_TRUE(wall.SetShipToNameAt(number, "", false));
        ASSERT_EQ(wall.Save(), Result::ok);
        if (edit == after) Enter(form, companyField, "Acme");
        // Cancel must close the form without a question in all three cases. The typed company is
        // dropped silently too; the question is about ship-to addresses changed in this form.
        EXPECT_FALSE(form.Click(buttonCancel)) << LastMessage();
    }
}

TEST_F(EditFormTest, ObjectsFollowThePreferences) {
    const int cora = AddName("Cora"), vera = AddName("Vera", NAME_VENDOR);
    const struct {
        int recNum;
        short object;
        // A pointer to the setter, so that one loop can turn on a different preference for each
        // row. The two texts are the object's state with the preference off and on.
        void (PrefsTag::*set)(bool);
        const char *without, *with;
    } cases[] = {
        {cora, taxCodeField, &PrefsTag::SetSalesTaxEnabled, "off", "on"},
        {cora, resaleNumberField, &PrefsTag::SetSalesTaxEnabled, "hidden", "on"},
        {cora, priceLevelField, &PrefsTag::SetPriceLevelActive, "off", "on"},
        {cora, priceLevelField, &PrefsTag::SetEnhancedPricing, "off", "hidden"},
        {cora, priceRulesButton, &PrefsTag::SetEnhancedPricing, "hidden", "on"},
        {0, openingBalanceField, &PrefsTag::SetHideOpeningBalanceFields, "on", "off"},
        {vera, form1099Box, &PrefsTag::SetUse1099, "off", "on"},
    };
    for (const auto& each : cases) {
        // On comes before off, so each row leaves its preference off and the next one starts from
        // the same state.
        for (const bool isOn : {true, false}) {
            Prefer([&](PrefsTag& preferences) { (preferences.*each.set)(isOn); });
            // Record number 0 opens a new customer, which the opening balance needs because a
            // stored name hides that field.
            FormWinTag& form = Show(each.recNum == vera ? NAME_VENDOR : NAME_CUSTOMER, each.recNum);
            EXPECT_EQ(State(form, each.object), isOn ? each.with : each.without) << each.object;
            form.Click(buttonCancel);
        }
    }

    // Price rules don't hide a price level that still counts.
    Prefer([](PrefsTag& preferences) {
        preferences.SetPriceLevelActive(true);
        preferences.SetEnhancedPricing(true);
    });
    FormWinTag& priced = Show(NAME_CUSTOMER, cora);
    EXPECT_EQ(State(priced, priceLevelField), "on");
    EXPECT_EQ(State(priced, priceRulesButton), "on");
    priced.Click(buttonCancel);

    FormWinTag& open = Show(NAME_VENDOR, vera);
    EXPECT_EQ(State(open, classField), "hidden");
    // Changed while the vendor's form is open, so the link and the class field have to follow
    // without a new setup by the test.
    Prefer([](PrefsTag& preferences) {
        preferences.SetUse1099(true);
        preferences.SetUseClasses(true);
        preferences.SetPromptClasses(true);
        preferences.SetAssignClasses(true);
        preferences.SetAssignClassesSpec(2);
    });
    EXPECT_TRUE(open.Find(form1099Link)->caption.ends_with(">Disable</a>"));
    EXPECT_EQ(State(open, classField), "on");
    // The class is now required and has not been filled in, so OK keeps the form open and names
    // the reason.
    EXPECT_TRUE(open.Click(buttonOK));
    EXPECT_TRUE(Said("class"));
}

TEST_F(EditFormTest, WhatOtherModulesRefuseIsLocked) {
    struct Refusing : Approve<ApproveDataEdListElement> {
        void OnApprove(Util::Status& status, const ApproveDataEdListElement* asked) override {
            // Answers only the one action under test and leaves the status of other questions
            // alone, so a locked object can be traced to its own action.
            if (asked->m_action == action) status = {Result::fail, "No."};
        }
        // Until the loop sets an action this matches none of those in the table.
        int action = -1;
    } module;
    UseCurrencies();
    const int olga = AddName("Olga", NAME_OTHER);
    for (const auto& [action, object] : {std::pair{9, openingBalanceField},
                                         {10, billingRateField},
                                         {35, changeTypeButton},
                                         {40, currencyField},
                                         {42, vendorDepositButton}}) {
        module.action = action;
        // The button for changing the type is tested on an other name that exists, since a new one
        // does not show it. The remaining objects are looked for on a new vendor.
        FormWinTag& form = object == changeTypeButton ? Show(NAME_OTHER, olga) : Show(NAME_VENDOR);
        EXPECT_EQ(State(form, object), "off") << action;
        form.Click(buttonCancel);
    }
}

TEST_F(EditFormTest, AForeignCurrencyTakesTheOpeningBalanceAway) {
    const CCurrency foreign = UseCurrencies().foreign;
    FormWinTag& form = Show(NAME_CUSTOMER);
    Enter(form, openingBalanceField, "10");
    Enter(form, currencyField, foreign.GetRecNum());
    // The 10 that was entered is removed and the person told so, because an opening balance is not
    // taken in a foreign currency.
    EXPECT_TRUE(Said("no opening balance"));
    EXPECT_EQ(TextOf(form, openingBalanceField), "");
    EXPECT_EQ(State(form, balanceDateField), "off");
    EXPECT_EQ(FormObjGetCurrencyCode(*form.Find(creditLimitField)), "QAB");
    Enter(form, nameField, "Cora");
    form.Click(buttonNext);
    EXPECT_EQ(State(form, openingBalanceField), "on");
    // Next goes back to the usual currency and gives the field back; none of that may repeat the
    // message.
    EXPECT_EQ(person.messages.size(), 1u);

    const int carl = AddName("Carl");
    FormWinTag& open = Show(NAME_CUSTOMER, carl);
    EXPECT_EQ(State(open, currencyField), "on");
    // The invoice is posted while the form is open. The customer now has a transaction, so the
    // currency is locked at once and the notice explains it.
    Post(TVIEW_INVOICE, carl, 5);
    EXPECT_EQ(State(open, currencyField), "off");
    EXPECT_EQ(State(open, currencyNotice), "on");
    EXPECT_EQ(open.Find(currentBalanceText)->caption, "5.00");
    open.Click(buttonCancel);

    const int dora = AddName("Dora");
    FormWinTag& edited = Show(NAME_CUSTOMER, dora);
    Enter(edited, currencyField, foreign.GetRecNum());
    Post(TVIEW_INVOICE, dora, 5);
    // Here the currency was changed in the form before the invoice arrived in the old one. The two
    // no longer agree, so OK is refused until the currency is back at QAA.
    EXPECT_TRUE(edited.Click(buttonOK));
    Enter(edited, currencyField, "QAA");
    EXPECT_FALSE(edited.Click(buttonOK)) << "It is back in the currency of its invoice.";
}

TEST_F(EditFormTest, TheCurrencyHasOneListenerHoweverOftenTheFormIsSetUp) {
    struct Counting : Approve<ApproveDataEdListElement> {
        void OnApprove(Util::Status&, const ApproveDataEdListElement* asked) override {
            // Adds one for a question about the opening balance and zero for others, so questions
            // that the form asks for its other objects do not disturb the count.
            count += asked->m_action == approveOpeningBalance;
        }
        int count = 0;
    } asked;
    const CCurrency foreign = UseCurrencies().foreign;
    FormWinTag& form = Show(NAME_CUSTOMER, AddName("Cora"));
    EdListRestartForm(&form);
    EdListRestartForm(&form);
    // Setting up the form asks as well, so counting starts afresh. With one listener for each
    // setup, the change below would then give more than 1.
    asked.count = 0;
    Enter(form, currencyField, foreign.GetRecNum());
    EXPECT_EQ(asked.count, 1);

    NameOf(form).OnFormDestroy(&form);
    NameOf(form).SetEditForm(&form);
    // The form has been taken down and attached again without a setup. Advising the listeners must
    // not ask anything, so the count stays at 1 and no listener has outlived the form.
    NameOf(form).GetCurrencyNotificationList()->AdviseAllExcept({});
    EXPECT_EQ(asked.count, 1);
}

TEST_F(EditFormTest, EstimatesThatChangeUnderAFormDoNotMakeItsTotalDrift) {
    const int cora = AddName("Cora"), carl = AddName("Carl");
    FormWinTag& form = Show(NAME_CUSTOMER, cora);
    // With an unsaved edit the form cannot simply read the name again, so the total in its copy
    // has to be kept right on its own.
    Enter(form, companyField, "Acme");
    Post(TVIEW_ESTIMATE, cora, 7);
    Post(TVIEW_ESTIMATE, cora, 40);
    // Edits, in one transaction, the estimate lines that do not amount to 7. Returning false
    // leaves a line as it is, so only the 40 is ever touched: the total is 47 with it and 7
    // without it.
    const auto change = [&](const std::function<void(TargType&)>& edit) {
        DBMgr::DMTransactionHelper transaction;
        EXPECT_OK(ChangeTargs(CName(cora, featurePlain), [&](TargType& line) {
            if (line.GetAmount() == Money(7)) return false;
            edit(line);
            return true;
        }));
        EXPECT_OK(transaction.Commit());
    };
    EXPECT_EQ(NameOf(form).GetEstimateTotal(), Money(47));
    // The line is written again with the same amount. Adding it without taking off the old one
    // would give 87.
    change([&](TargType& line) { line.SetStrMemo("Revised"); });
    EXPECT_EQ(NameOf(form).GetEstimateTotal(), Money(47));
    change([&](TargType& line) { line.SetManuallyClosed(true); });
    EXPECT_EQ(NameOf(form).GetEstimateTotal(), Money(7)) << "only open ones count";
    change([&](TargType& line) { line.SetManuallyClosed(false); });
    EXPECT_EQ(NameOf(form).GetEstimateTotal(), Money(47));
    // The estimate now belongs to Carl, so Cora's total has to lose the 40 although the line still
    // exists and is open.
    change([&](TargType& line) { line.SetName(CName(carl, featurePlain)); });
    EXPECT_EQ(NameOf(form).GetEstimateTotal(), Money(7));
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    EXPECT_EQ(Named("Cora").GetEstimateTotal(), Money(7));
    EXPECT_STREQ(Named("Cora").GetCompanyName(), "Acme");
}

TEST_F(EditFormTest, AnUntouchedFormFollowsItsName) {
    FormWinTag& form = Show(NAME_OTHER, AddName("Olga", NAME_OTHER));
    CName olga = Named("Olga");
    olga.SetTel1("555-2");
    ASSERT_EQ(olga.Save(), Result::ok);
    // Saved through another object; with nothing typed in the form, the new number can appear
    // without anything being lost.
    EXPECT_EQ(TextOf(form, phoneField), "555-2");
    Enter(form, lastNameField, "Orr");
    EXPECT_EQ(TextOf(form, contactField), "Orr");
    EXPECT_FALSE(form.Click(buttonOK)) << LastMessage();
}

TEST_F(EditFormTest, ANameWithABalanceStaysActiveUnlessThePersonInsists) {
    const int cora = AddName("Cora");
    Post(TVIEW_INVOICE, cora, 5);
    FormWinTag& form = Show(NAME_CUSTOMER, cora);
    // No answer is waiting for the question about the balance, so the box goes back to 0. Only the
    // second click, with "&Yes" ready, sets it.
    form.Click(hiddenBox);
    EXPECT_EQ(form.Find(hiddenBox)->value, FormValue(0));
    person.clicks = {"&Yes"};
    form.Click(hiddenBox);
    EXPECT_EQ(form.Find(hiddenBox)->value, FormValue(1));
}

TEST_F(EditFormTest, AnOtherNameGetsAnotherTypeUnlessThatDoesNotSuitIt) {
    const int olga = AddName("Olga Orr", NAME_OTHER);
    CSalesRep rep(0, featurePlain);
    rep.SetInitials("OO");
    rep.SetAssociatedName(CName(olga, featurePlain));
    ASSERT_EQ(rep.Save(), Result::ok);

    FormWinTag& form = Show(NAME_OTHER, olga);
    NameTypeType wanted = NAME_CUSTOMER;
    person.use = [&](FormWinTag& dialog) {
        // The dialog appears twice. The exchange hands out customer the first time and leaves
        // vendor for the second, so the refused choice is followed by one that suits a sales rep.
        dialog.Click(NameTypeForm::firstType + std::exchange(wanted, NAME_VENDOR));
        dialog.Click(buttonOK);
    };
    // "OK" answers the message that a sales rep cannot be a customer, "&Yes" the question about
    // becoming a vendor.
    person.clicks = {"OK", "&Yes"};
    Click(form, changeTypeButton);
    EXPECT_NE(person.messages.at(0).text.find("sales rep"), std::string::npos);
    // The type changes in the form at once, but is stored only by the OK that follows.
    EXPECT_EQ(NameOf(form).GetType(), NAME_VENDOR);
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    EXPECT_EQ(Named("Olga Orr").GetType(), NAME_VENDOR);
}

TEST_F(EditFormTest, ATypeWhoseLocksAreRefusedIsNotKept) {
    struct WithoutPayroll : CName {
        using CName::CName;
        bool AcquireAdditionalWriteLocks(LockReturnInfoType*) override {
            // Refuses the locks for an employee only, and remembers the latest answer so that the
            // test can see for which type they were last asked.
            return hasLocks = GetType() != NAME_EMPLOYEE;
        }
        bool hasLocks = false;
    } olga(AddName("Olga", NAME_OTHER), featureSeparateEdit);
    ASSERT_TRUE(olga.AcquireWriteLock());
    person.use = [](FormWinTag& dialog) {
        dialog.Click(NameTypeForm::firstType + NAME_EMPLOYEE);
        dialog.Click(buttonOK);
    };
    person.clicks = {"&Yes"};
    // The refusal trips a check inside the change of type, which has to be announced here so that
    // it does not fail the test.
    failedChecks.Expect("AcquireAdditionalWriteLocks (&lockInfo)");
    olga.FormButtonClick(&Show(NAME_OTHER), changeTypeButton, 0);
    EXPECT_EQ(olga.GetType(), NAME_OTHER);
    EXPECT_EQ(olga.GetEmpDataPtr(), nullptr);
    // True means that the last request was for a type other than employee: after the refusal the
    // locks were asked for again under the old type, and the name can still be edited.
    EXPECT_TRUE(olga.hasLocks);
    olga.ReleaseAllLocks();
}

TEST_F(EditFormTest, NotesOfAnotherUserAreReplacedOnlyKnowingly) {
    const CName cora(AddName("Cora"), featurePlain);
    person.use = [&](FormWinTag& notepad) {
        notepad.Enter(1, "Ann's");
        // Written after the notepad has opened, so the text it started from is out of date. The
        // first OK only warns; the second, pressed knowingly, replaces Ben's text with Ann's.
        EXPECT_OK(NotepadWrite({"Ben's"}, cora));
        EXPECT_TRUE(notepad.Click(buttonOK));
        EXPECT_NE(LastMessage().find("Another user"), std::string::npos) << LastMessage();
        EXPECT_FALSE(notepad.Click(buttonOK)) << LastMessage();
    };
    Notepad(nullptr, cora, 0);
    NotepadDataType notes;
    EXPECT_TRUE(NotepadRead(notes, cora));
    EXPECT_EQ(notes.bytes, "Ann's");
}

TEST_F(EditFormTest, NotesAreKeptAtOnceAndAreNoEdit) {
    const int cora = AddName("Cora");
    FormWinTag& form = Show(NAME_CUSTOMER, cora);
    std::string found;
    const auto write = [&](const char* text) {
        // The text is captured by value because the lambda runs after write has returned. What the
        // notepad showed on opening goes to found, before it is overwritten.
        person.use = [&, text](FormWinTag& notepad) {
            found = TextOf(notepad, 1);
            notepad.Enter(1, text);
            EXPECT_FALSE(notepad.Click(buttonOK)) << LastMessage();
        };
    };
    write("Side door");
    EXPECT_TRUE(EdListDoFormCommand(&form, 139));
    EXPECT_TRUE(Named("Cora").GetHasNotes());
    // Notes are stored on their own, so the form must not hold a write lock afterwards as it would
    // for an edit.
    EXPECT_FALSE(NameOf(form).IsWriteLocked());

    write("");
    Click(form, notesButton);
    EXPECT_EQ(found, "Side door");
    EXPECT_FALSE(Named("Cora").GetHasNotes());
    EXPECT_EQ(form.Send(formIsDirty), 0);
    Enter(form, companyField, "Acme");
    // The form has seen notes come and go. Saving the company must not write an old mark back, or
    // the name would claim notes that are gone.
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    EXPECT_FALSE(Named("Cora").GetHasNotes());
    // A new name has no record yet that notes could belong to, so the command is refused.
    EXPECT_FALSE(EdListDoFormCommand(&Show(NAME_CUSTOMER), 139));

    // The mark is written at another time than what the form shows.
    EXPECT_OK(Db().Execute("UPDATE names SET modified = 1"));
    FormWinTag& later = Show(NAME_CUSTOMER, cora);
    write("Back door");
    Click(later, notesButton);
    EXPECT_TRUE(Named("Cora").GetHasNotes());
    EXPECT_EQ(later.Send(formIsDirty), 0);
}

TEST_F(EditFormTest, ButtonsOpenWhatBelongsToOthers) {
    const CommandSpy help("ovw:ovhelp"), service(CBMStatusMgr::OVCOMMAND_ACCESSTBOCENTERS);
    const int cora = AddName("Cora"), carl = AddName("Carl");
    FormWinTag& form = Show(NAME_CUSTOMER, cora);
    Click(form, levelHelp);
    EXPECT_EQ(help.Get("hapid"), "HAP_PRICING_CHOOSE_PL");
    Click(Show(NAME_VENDOR), levelHelp);
    EXPECT_EQ(help.Get("hapid"), "HAP_BILLRATELEVEL_USING_BRLS");
    Click(form, serviceButton);
    EXPECT_EQ(service.Get("source"), "");
    // The click alone has not reached the service, as the empty text above shows; its command runs
    // only by the time this call returns.
    WhatWasSaid();
    EXPECT_EQ(service.Get("source"), "NewEditCustomerForm");

    person.use = [](FormWinTag& dialog) {
        // Two aliases, one on each line. The second has spaces around it and is looked up in small
        // letters below, so both spaces and case must be disregarded.
        dialog.Enter(1, "CORA INC\n C. CO ");
        dialog.Click(buttonOK);
    };
    NameOf(form).FormButtonClick(&form, aliasesButton, 0);
    EXPECT_EQ(OnlineBanking::AliasMgr::Find("c. co"), cora);

    Prefer([](PrefsTag& preferences) { preferences.SetEnhancedPricing(true); });
    // One rule for each customer, named after that customer. Only Cora's may be listed for Cora,
    // and the text collected from all rows would grow if Carl's were there too.
    for (const int customer : {cora, carl}) {
        CPriceRule rule(0, featurePlain);
        rule.SetName(CName(customer, featurePlain).GetName());
        rule.SetPRValue(Money(5));
        rule.SetEntityTypeId(0, PriceCondition::customers);
        rule.SetEntityColumnId(0, PriceCondition::chosen);
        rule.SetEntityId(0, 0, customer);
        ASSERT_EQ(rule.Save(), Result::ok);
    }
    std::string rules;
    person.use = [&](FormWinTag& dialog) {
        TeskTableTag& table = *dialog.Find(101)->rows;
        for (int row = 0; row < table.GetSource()->GetRowCount(); ++row)
            rules += table.GetCell(row, 1);
    };
    NameOf(form).FormButtonClick(&form, priceRulesButton, 0);
    EXPECT_EQ(rules, "Cora");
}

TEST_F(EditFormTest, TheMenuKeepsCustomersAndJobsFromBeingEditedTogether) {
    const int cora = AddName("Cora"), roof = AddName("Roof", NAME_CUSTOMER, cora);
    MenuInfo menu(0, nullptr, false, true);
    // The plus turns the enumerators into int, so that they can share a list with the plain
    // number.
    for (const int command : {+menuNew, +menuEdit, +menuUseFromPopup, 5003}) {
        menu.m_items.push_back({command, "", false, ""});
    }
    const auto enabled = [&] {
        // The menu is used again for each call, so entries enabled by the previous one have to be
        // cleared first.
        for (auto& item : menu.m_items) item.enabled = false;
        SetMenuStateTag state{
            .m_menu = &menu, .m_context = SetMenuStateTag::editPopup, .m_info = &menu};
        CName(cora, featurePlain).SetPopMenuState(&state, 1);
        std::string commands;
        for (const auto& item : menu.m_items) {
            if (item.enabled) commands += std::to_string(item.command) + " ";
        }
        return commands;
    };
    EXPECT_EQ(enabled(), "133 129 5001 1871 5003 ");
    FormWinTag& customer = Show(NAME_CUSTOMER, cora);
    // An open form of the customer switches 5003 off and leaves the rest. With the form of a job
    // open it is the reverse: 5003 is back, while 133 and 129 are gone.
    EXPECT_EQ(enabled(), "133 129 5001 1871 ");
    customer.Click(buttonCancel);
    Show(NAME_CUSTOMER, roof);
    EXPECT_EQ(enabled(), "5001 1871 5003 ");
}

TEST_F(EditFormTest, ANameThatIsAddedFromAFieldIsAskedForItsCurrency) {
    const CCurrency foreign = UseCurrencies().foreign;
    CCurrency chosen(0, featurePlain);
    // The same answers serve both calls below: the foreign currency is entered and the set-up
    // button pressed, so any difference comes from the name that was passed.
    person.use = [&](FormWinTag& dialog) {
        EXPECT_EQ(dialog.Find(103)->caption, "Acme is not in the Customer list.");
        dialog.Enter(102, foreign.GetRecNum());
        dialog.Click(setUpButton);
    };
    const CName cora(AddName("Cora"), featurePlain);
    EXPECT_EQ(AskOrvaAddCurrency(nullptr, "", "Acme", "Customer", 1, &cora, chosen), setUpButton);
    // With a name passed along, the choice is not handed back through this argument. Without one,
    // as in the next call, it is.
    EXPECT_TRUE(chosen.IsNotValid());
    EXPECT_EQ(AskOrvaAddCurrency(nullptr, "", "Acme", "Customer", 1, nullptr, chosen), setUpButton);
    EXPECT_EQ(chosen, foreign);
}

}  // namespace
