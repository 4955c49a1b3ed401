// What a name has to be to be saved, and what a person is told otherwise.
#include "lists/customfields/customfielddefs.h"
#include "lists/items/el_citem.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/bankwire/online_accounts.h"
#include "platform/bankwire/payees.h"
#include "platform/cardgate/authorizations.h"
#include "platform/commandhub/delayed_messages.h"
#include "platform/confirmkit/confirm.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/undo.h"
#include "platform/wagelink/employee_rules.h"
#include "platform/wagelink/payroll_service.h"
#include "platform/wageworks/employee_editors.h"
#include "tests/names/name_form.h"

using namespace NameForm;

namespace {

// An empty needle is found at position 0 of any string, so a case that leaves its words empty
// matches every text, even an empty one.
bool Says(const std::string& text, const char* words) { return text.find(words) != text.npos; }

struct Told {
    std::string text;
    short focus = 0;
};
// Looks up what a person would be told for a code. The text is taken over only when the lookup
// returns true, so a code without a message yields an empty text. The focus starts at 0 and stays
// there unless the lookup writes to it.
Told Explain(CName& name, ResultCode code) {
    char text[CName::resultTextSize] = "";
    Util::TString help;
    Told told;
    if (name.GetErrorStringForResult(code, text, help, told.focus)) told.text = text;
    return told;
}

// Runs the edit on the payroll part of a name through its employee view and hands back that call's
// code. The callers in this file change the name in memory and judge the later Save instead.
ResultCode EditPayroll(CName& name, const std::function<void(EmpType&)>& edit) {
    return CPayrollEmployee::DownCast(name).EditPayroll(edit);
}

// Everything but the amount is the same for each deposit, so a difference between two cases can
// come only from the amounts and their order.
DirDepAcctTag Deposit(const BalType& amount) { return {"Bank", "123456780", "42", 1, amount}; }

class NameRulesTest : public NameFormTest {
  protected:
    NameRulesTest() { CNotify<CNotifyInitMod>::NotifyAll({}); }
    // Several tests end with server mode switched on. Turning it off here keeps that from reaching
    // the test that runs next.
    ~NameRulesTest() override { SetServerMode(false); }
    // Replaces the whole set of rules with a copy of the given one. Later changes to the service
    // member have no effect until Demand is called again, which is why some tests call it twice.
    static void Demand(const PayrollServiceRules& demanded) {
        EXPECT_OK(
            PayrollServiceRules::Change([&](PayrollServiceRules& rules) { rules = demanded; }));
    }
    // The draft of the rules that a test fills in before it calls Demand. A new fixture is built
    // for each test, so it starts with the defaults.
    PayrollServiceRules service;
    const StateType oregon = GetStateTypeFromString("OR"), texas = GetStateTypeFromString("TX");
};

}  // namespace

TEST_F(NameRulesTest, ANewNameIsRefusedWithItsReasonAndField) {
    const int cora = AddName("Cora"), vera = AddName("Vera", NAME_VENDOR);
    const auto ownJob = NewName("Own Job");
    // A start date alone makes this customer count as a job of its own, which the case with
    // parentHasJobData below relies on.
    ownJob->SetJobStart(Today());
    ASSERT_EQ(ownJob->Save(), Result::ok);
    // This item hides the fixture's service member for the rest of the test.
    const CItem service(Add<CItem>("Service"), featurePlain);
    // The parent's number is captured by value because the returned function runs later, in the
    // loop, when this call has long ended.
    const auto below = [](int parent) {
        return [=](CName& name) { name.SetParent(CName(parent, featurePlain)); };
    };
    const auto limit = [](int amount) {
        return [=](CName& name) { name.SetCreditLimit(BalType::FromUnits(amount * 100'000, 0)); };
    };
    // Sets the parts and the full name together, since a name that disagrees with its parts is
    // refused for that reason first or instead, as the last case shows. With 20 the parts hold 20
    // + 1 + 18 = 39 letters and are refused; with 18 they hold 37 and pass. The message names 38.
    const auto called = [](std::size_t first) {
        return [=](CName& name) {
            const std::string text(first, 'f'), last(18, 'l');
            name.SetFirst(text.c_str());
            name.SetMi("Q");
            name.SetLast(last.c_str());
            name.SetName((text + " Q " + last).c_str());
        };
    };
    // Each case makes one change to an otherwise acceptable name. Blanks alone count as empty, and
    // " cora" collides with "Cora", so neither case nor a leading blank makes a name different.
    // Credit limits depend on the type by their sign: -500 is refused for a customer and accepted
    // for a vendor, 500 is refused for a vendor.
    const struct {
        NameTypeType type;
        std::function<void(CName&)> change;
        ResultCode code;
        const char* words = "";
        // Zero stands for a message that points to no field.
        short focus = 0;
    } cases[] = {
        {NAME_CUSTOMER, [](CName& n) { n.SetName("  "); }, ListResult::nameEmpty, "Enter a", 1001},
        {NAME_EMPLOYEE, [](CName& n) { n.SetName(""); }, ListResult::nameEmpty, "Enter a", 1035},
        {NAME_CUSTOMER, [](CName& n) { n.SetName(" cora"); }, ListResult::nameExists,
         "Customer list. Choose another name."},
        {NAME_VENDOR, [](CName& n) { n.SetName("Cora"); }, ListResult::nameExists,
         "whatever their type. Choose another name; the name that is printed"},
        {NAME_EMPLOYEE, [](CName& n) { n.SetName("Vera"); }, ListResult::nameExists,
         "Vendor list. Add a middle"},
        {NAME_CUSTOMER, below(ownJob->GetRecNum()), NameResult::parentHasJobData, "data of a job"},
        {NAME_CUSTOMER, below(vera), NameResult::parentOfOtherType, "own type"},
        {NAME_VENDOR, below(cora), NameResult::parentOfOtherType, "own type"},
        {NAME_CUSTOMER, limit(-500), NameResult::creditLimitSign, "credit limit", 1018},
        {NAME_VENDOR, limit(500), NameResult::creditLimitSign, "credit limit", 1018},
        {NAME_VENDOR, limit(-500), Result::ok},
        {NAME_CUSTOMER, [&](CName& n) { n.SetTaxItem(service); }, NameResult::taxItemIsNoTax,
         "tax"},
        {NAME_EMPLOYEE, called(20), NameResult::personNameTooLong, "38", 1035},
        {NAME_EMPLOYEE, called(18), Result::ok},
        {NAME_EMPLOYEE, [](CName& n) { n.SetFirst("Ann"); }, NameResult::nameDiffersFromParts},
    };
    int number = 0;
    for (const auto& c : cases) {
        SCOPED_TRACE(++number);
        // Accepted cases stay in the list, so each one gets its own name, N1, N2 and so on.
        // Otherwise a later case could fail as a duplicate instead of for the reason it is about.
        const auto name = NewName(("N" + std::to_string(number)).c_str(), c.type);
        c.change(*name);
        EXPECT_EQ(name->Save(), c.code);
        // A refused name must still count as new, so that it can be corrected and saved again; a
        // saved one must not.
        EXPECT_EQ(name->IsNew(), c.code != Result::ok);
        const Told told = Explain(*name, c.code);
        EXPECT_TRUE(Says(told.text, c.words)) << told.text;
        EXPECT_EQ(told.focus, c.focus);
    }
}

// The same unsaved vendor goes through three saves. Each gets one step further, because the
// questions come in a fixed order: first the zero limit, then the tax ID.
TEST_F(NameRulesTest, QuestionsDecideAboutATaxIDAndAZeroLimit) {
    const auto vendor = NewName("Vera", NAME_VENDOR);
    vendor->SetIs1099Vendor(true);
    vendor->SetCreditLimit(Money(0));
    person.clicks = {"&No"};
    EXPECT_EQ(vendor->Save(), NameResult::zeroCreditLimit);
    // The first answer passes the question about the limit, the second belongs to the one about
    // the tax ID. Yes to that one ends the save with taxIDMissing.
    person.clicks = {"&Yes", "&Yes"};
    EXPECT_EQ(vendor->Save(), NameResult::taxIDMissing);
    EXPECT_TRUE(Says(LastMessage(), "Vera gets a 1099"));
    // In server mode no answers are queued and the save goes through. The code savedWithoutTaxID
    // is therefore a kind of success: it differs from ok, yet the vendor is no longer new.
    SetServerMode(true);
    EXPECT_EQ(vendor->Save(), NameResult::savedWithoutTaxID);
    EXPECT_TRUE(vendor->IsNotNew());
}

TEST_F(NameRulesTest, ATypeChangesOnlyWhereNobodyElseMinds) {
    const int cora = AddName("Cora"), otto = AddName("Otto", NAME_OTHER);
    // Opens the record afresh for each attempt, so a refused type doesn't linger in an object. The
    // lock is given back before returning, whatever the result, because later calls for the same
    // record need it again.
    const auto becomeVendor = [](int recNum) {
        CName name(recNum, featurePlain);
        EXPECT_TRUE(name.AcquireWriteLock());
        name.SetType(NAME_VENDOR);
        const ResultCode result = name.Save();
        name.ReleaseWriteLock();
        return result;
    };
    {
        // The second user exists only inside this block. Otto's last attempt at the end of the
        // test succeeds because that user is gone by then.
        const OtherUser ben(path);
        EXPECT_EQ(becomeVendor(otto), NameResult::typeNeedsSingleUser);
    }
    CItem glue(0, featurePlain);
    glue.SetName("Glue");
    // Being the preferred vendor of an item is enough to make Vera in use, and that blocks her
    // change to a customer.
    glue.SetPrefVendor(CName(AddName("Vera", NAME_VENDOR), featurePlain));
    ASSERT_TRUE(glue.WriteToDisk());
    CName vera(glue.GetPrefVendor().GetRecNum(), featurePlain);
    vera.SetType(NAME_CUSTOMER);
    EXPECT_EQ(vera.Save(), Result::fail);
    EXPECT_TRUE(Says(CName::LastFailure(), "in use"));
    // A job below Cora would be left with a parent of another type. It is deleted again before the
    // next step, so that the refusal there can only come from server mode.
    const int roof = AddName("Roof", NAME_CUSTOMER, cora);
    EXPECT_EQ(becomeVendor(cora), NameResult::parentOfOtherType);
    ASSERT_TRUE(CName(roof, featurePlain).DeleteElement());
    SetServerMode(true);
    EXPECT_EQ(becomeVendor(cora), NameResult::typeInServerMode);
    // The mode doesn't forbid each change of type: Otto, of type other, may become a vendor where
    // the customer Cora may not.
    EXPECT_EQ(becomeVendor(otto), Result::ok);
}

TEST_F(NameRulesTest, CodeKeepsToThePeriodsAndTheClosedBooksToo) {
    const auto vera = NewName("Vera", NAME_VENDOR);
    EXPECT_EQ(vera->SetReportingPeriod(REPORTING_ANNUAL), Result::ok);
    // The ends that come with the annual period have to pass the validation that applies to ends
    // given from outside.
    EXPECT_EQ(vera->ValidateReportingPeriodEnds(vera->GetReportingPeriodEnds()), Result::ok);
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) {
        preferences.SetCurrentClosingDate({31, 12, 2025});
    }));
    // Dates are given as day, month, year, so 1 June 2025 lies before the closing date of 31
    // December 2025. The opening balance would fall into closed books, and Save refuses it
    // although no form is involved.
    vera->SetBalDate({1, 6, 2025});
    vera->InternalSetEndingBal(Money(500), Money(500));
    EXPECT_EQ(vera->Save(), NameResult::dateIsClosed);
}

TEST_F(NameRulesTest, TakingTheNameOfAnotherOneOfTheTypeMergesTheTwo) {
    AddName("Cora");
    AddName("Vera", NAME_VENDOR);
    CName merged(AddName("Vic", NAME_VENDOR), featurePlain);
    // Cora is a customer and Vic a vendor, so this is a plain duplicate. No question may be asked,
    // which the empty message list proves.
    merged.SetName("Cora");
    EXPECT_EQ(merged.Save(), ListResult::nameExists);
    EXPECT_TRUE(person.messages.empty());
    merged.SetName("Vera");
    // Vera has Vic's type, so the same kind of rename becomes an offer to merge. After Yes, three
    // names have become two.
    person.clicks = {"&Yes"};
    EXPECT_EQ(merged.Save(), Result::ok);
    EXPECT_EQ(Names(GetNameListPtr()), "Cora Vera");

    AddName("Emma", NAME_EMPLOYEE);
    CName paid(AddName("Ed", NAME_EMPLOYEE), featurePlain);
    // Puts Ed on the header line of a transaction. With that row in place, taking Emma's name is
    // refused with paychecksMerged instead of leading to a merge.
    EXPECT_OK(Db().Execute(
        "INSERT INTO transactions (id, view_type, memorized) VALUES (1, 20, 0); INSERT INTO"
        " transaction_lines (transaction_id, is_header, name_id) VALUES (1, 1, " +
        std::to_string(paid.GetRecNum()) + ")"));
    paid.SetName("Emma");
    EXPECT_EQ(paid.Save(), NameResult::paychecksMerged);
}

TEST_F(NameRulesTest, APayeeThatCantBeReadKeepsItsName) {
    const int vera = AddName("Vera", NAME_VENDOR);
    EXPECT_OK(WritePayee(ElementRef(EL_NAME, vera), {}));
    // Renaming the column makes reads by name_id fail while the payee's row stays. A failed read
    // has to count as online, or the name could be changed without the bank's rules being asked.
    EXPECT_OK(Db().Execute("ALTER TABLE online_payees RENAME COLUMN name_id TO away"));
    EXPECT_TRUE(IsPayeeOnline(ElementRef(EL_NAME, vera)));
    CName name(vera, featurePlain);
    OLBLockMgr::LockForContext(OLBLockMgr::names, 1);
    name.SetName("Vic");
    EXPECT_EQ(name.Save(), Result::fail);
    // Reads through a second object, since the first one still holds the refused name in memory.
    EXPECT_STREQ(CName(vera, featurePlain).GetName(), "Vera");
}

TEST_F(NameRulesTest, AnOnlinePayeeChangesOnlyAsItsBankAllows) {
    const int vera = AddName("Vera", NAME_VENDOR);
    const ElementRef payee(EL_NAME, vera);
    EXPECT_OK(WritePayee(payee, {.isStandardMerchant = true}));
    // Each call works on a fresh object, so changes refused earlier don't carry over. The locks
    // are released after success and failure alike; the check with IsLocked further down depends
    // on that.
    const auto save = [&](const std::function<void(CName&)>& change) {
        CName name(vera, featurePlain);
        OLBLockMgr::LockForContext(OLBLockMgr::names, 1);
        change(name);
        const ResultCode result = name.Save();
        name.ReleaseAllLocks();
        return result;
    };
    // Appends a digit so that every call is a real change. From an empty number the first stored
    // result is "5" and the next is "55"; a refused call stores nothing, so the next one starts
    // from the same number again.
    const auto move = [](CName& name) {
        name.SetAddr(1, "Elm St");
        name.SetTel1((name.GetTel1() + std::string("5")).c_str());
    };
    EXPECT_EQ(save([](CName& n) { n.SetName("Vic"); }), Result::fail);
    EXPECT_TRUE(Says(LastMessage(), "neither can be changed"));
    // With no person to tell, the reason has to be found in LastFailure instead of in a message.
    SetServerMode(true);
    EXPECT_EQ(save([](CName& n) {
                  ASSERT_TRUE(n.AcquireWriteLock());
                  n.SetName("Vic");
              }),
              Result::fail);
    EXPECT_TRUE(Says(CName::LastFailure(), "neither can be changed"));
    LastMessage();
    SetServerMode(false);
    // An address without a new phone number isn't enough, which is why move changes both.
    EXPECT_EQ(save([](CName& n) { n.SetAddr(1, "Elm St"); }), Result::fail);
    EXPECT_TRUE(Says(LastMessage(), "phone number"));
    // Yes ends this save without storing anything and No lets it through. Only then is the payee
    // marked to be sent.
    person.clicks = {"&Yes"};
    EXPECT_EQ(save(move), Result::fail);
    person.clicks = {"&No"};
    EXPECT_EQ(save(move), Result::ok);
    PayeeTag stored;
    EXPECT_TRUE(ReadPayee(payee, &stored) && stored.isToBeSent);
    EXPECT_FALSE(OLBLockMgr::IsLocked());

    // A copy with the phone number "5", taken before the next move stores "55". Writing it back
    // later is thus a change of the payee, even though it only restores an older state.
    const CName kept(vera, featureFreshCopy);
    ASSERT_TRUE(kept.ReadFromDisk());
    EXPECT_EQ(save(move), Result::ok);
    EXPECT_OK(AddPaymentForPayee(payee, true));
    EXPECT_EQ(save(move), Result::fail);
    EXPECT_TRUE(Says(LastMessage(), "hasn't made yet"));
    person.messages.clear();
    // The way around Save must keep the same rule while a payment is pending. Zero means that
    // nothing was written, and the person is told once, not once per layer.
    EXPECT_EQ(EdListWriteBack(kept), 0);
    EXPECT_TRUE(Says(LastMessage(), "hasn't made yet"));
    EXPECT_EQ(person.messages.size(), 1);
    // The fax number isn't among the payee's data that the bank restricts, so it can change even
    // with the payment pending.
    EXPECT_EQ(save([](CName& n) { n.SetFaxNum("1"); }), Result::ok);

    const int cora = AddName("Cora");
    EXPECT_OK(WritePayee(ElementRef(EL_NAME, cora), {}));
    FormWinTag& form = Open(NAME_CUSTOMER, cora);
    form.Enter(nameField, "Cara");
    person.messages.clear();
    // Click on OK returns true when the form refuses to save, here and in the tests below, and
    // false when the save goes through.
    EXPECT_TRUE(form.Click(buttonOK));
    EXPECT_TRUE(Says(LastMessage(), "neither can be changed"));
    EXPECT_EQ(person.messages.size(), 1);
}

TEST_F(NameRulesTest, ACardAuthorizationKeepsItsCurrency) {
    CName cora(AddName("Cora"), featurePlain);
    // Cora is never given currency 3, so the authorization and the record disagree and even an
    // otherwise unchanged record can't be saved.
    EXPECT_OK(CardAuthorizations::Add(cora, ElementRef(EL_CURRENCY, 3)));
    EXPECT_EQ(cora.Save(), NameResult::cardCurrencyInvalid);
    EXPECT_TRUE(Says(LastMessage(), "reserved"));
}

TEST_F(NameRulesTest, ACustomerStaysWhileAmountsAreReservedOnItsCard) {
    CName cora(AddName("Cora"), featurePlain);
    EXPECT_OK(CardAuthorizations::Add(cora, ElementRef(EL_CURRENCY)));
    EXPECT_TRUE(cora.InUse(true));
    EXPECT_TRUE(Says(LastMessage(), "reserved"));
    EXPECT_FALSE(cora.DeleteElement());
    // With the authorizations gone the same deletion succeeds, which shows that nothing else was
    // holding the customer.
    EXPECT_OK(Db().Execute("DELETE FROM card_authorizations"));
    EXPECT_TRUE(cora.DeleteElement());
}

TEST_F(NameRulesTest, OnlyACustomerThatIsNoJobIsMadeTaxable) {
    const CSalesTaxCode code(PrefGetPrefHandleRef()->GetDefaultTaxableCode().GetRecNum(),
                             featurePlain);
    const auto cora = NewName("Cora");
    // Making a customer taxable means assigning the default taxable code from the preferences.
    // GetTaxable then answers with what that code says.
    EXPECT_EQ(cora->SetTaxable(true), Result::ok);
    EXPECT_EQ(cora->GetSalesTaxCode(), code);
    EXPECT_EQ(cora->GetTaxable(), code.GetIsTaxable());
    // The expected check has to be announced before the call that trips it. Only a true value
    // trips it for a vendor; false asks for nothing and is accepted.
    failedChecks.Expect("taxable == FALSE");
    EXPECT_EQ(NewName("Vera", NAME_VENDOR)->SetTaxable(true), Result::invalidArgument);
    EXPECT_EQ(NewName("Vera", NAME_VENDOR)->SetTaxable(false), Result::ok);
}

TEST_F(NameRulesTest, CustomFieldsBindPeopleButNotPrograms) {
    // Saved before the field exists, so this record has no value for a field that becomes required
    // afterwards.
    const int older = AddName("Older");
    std::array<CustNameFieldElementTag, CustomField::ofNames> fields;
    // Field 2 applies to customers, must be filled in and takes nothing but S or M.
    std::strcpy(fields[2].label, "Size");
    fields[2].customers = true;
    fields[2].dataType.SetTypeId(CustomField::pickOnly);
    fields[2].dataType.SetPickChoices({"S", "M"});
    fields[2].dataType.SetListRequire(true);
    EXPECT_OK(CCustomFieldDefs().ChangeNameCustomFieldDictLabel(fields));
    CName old(older, featurePlain);
    // A record without the required value can still be saved by code, and undoing its deletion
    // must bring it back as well. Only the form below insists on the field.
    EXPECT_EQ(old.Save(), Result::ok);
    ASSERT_TRUE(EdListDoDelete(old.GetList(), 0, &old, false, deleteNow));
    EXPECT_TRUE(EdListUndoLastEdit()) << LastMessage();
    AddName("Vera", NAME_VENDOR);

    FormWinTag& form = Open(NAME_CUSTOMER);
    CName& name = NameOf(form);
    form.Enter(nameField, "Cora");
    EXPECT_TRUE(form.Click(buttonOK));
    EXPECT_TRUE(Says(LastMessage(), "Size")) << LastMessage();
    EXPECT_EQ(PageOf(form, customerTabs), customerMorePage);
    EXPECT_EQ(form.focus, firstCustomField + 2);
    // The field's index is added to the base code, so field 2 gives base + 2 and the caller can
    // tell which field was refused.
    EXPECT_EQ(name.SetCustFieldData(2, "XL"), CustomFieldResult::firstInvalidOfName + 2);
    EXPECT_EQ(name.SetCustFieldData(2, "M"), Result::ok);
    // The refused values leave the accepted "M" in place, which is why OK succeeds at the end of
    // this block.
    EXPECT_EQ(name.SetCustFieldData(2, ""), CustomFieldResult::firstRequiredOfName + 2);
    // Indexes below and above the range must be turned away before they are used to reach a field.
    for (const long index : {-1, -7, 30}) {
        EXPECT_EQ(name.SetCustFieldData(index, "x"), ListResult::textTooLong);
    }
    EXPECT_FALSE(form.Click(buttonOK));

    SetServerMode(true);
    // In server mode the choices aren't enforced: "XL" passes here and was refused above. The
    // following line saves a customer with no size at all.
    EXPECT_EQ(NewName("Served")->SetCustFieldData(2, "XL"), Result::ok);
    AddName("Served");
}

TEST_F(NameRulesTest, AnEmployeeNeedsWhatPayrollAndItsServiceAsk) {
    const auto deposits = [](std::vector<BalType> amounts) {
        return [=](CName& name) {
            EditPayroll(name, [&](EmpType& payroll) {
                payroll.useDirDep = true;
                for (const BalType& amount : amounts) {
                    // The current size is the next free place, so the deposits land at 0, 1 and so
                    // on in the order given.
                    const int place = static_cast<int>(payroll.directDeposits.size());
                    payroll.directDeposits[place] = Deposit(amount);
                }
            });
        };
    };
    // Oregon is the only state the service covers. The employee lives there in both cases, so the
    // state worked in decides the result.
    const auto inState = [&](StateType worked) {
        return [=, this](CName& name) {
            service.states = {oregon};
            CPayrollEmployee::DownCast(name).SetStateLived(oregon);
            CPayrollEmployee::DownCast(name).SetStateWorked(worked);
        };
    };
    // An empty amount is accepted for a single deposit or after one of 5, but not in front of it:
    // a deposit without an amount has to be the last. The malformed number is copied straight into
    // the record because SetTaxID may reformat what it is given.
    const std::pair<std::function<void(CName&)>, ResultCode> cases[] = {
        {[&](CName&) { service.needsAddress = true; }, NameResult::serviceRefusesAddress},
        {[&](CName&) { service.needsSSN = true; }, NameResult::serviceRefusesSSN},
        {[&](CName& n) { service.needsSSN = n.SetTaxID("000-00-0000") == 0; }, Result::ok},
        {[](CName& n) { std::strcpy(n.GetNameDataPtr()->taxID, "12"); }, NameResult::ssnMalformed},
        {inState(texas), NameResult::serviceRefusesState},
        {inState(oregon), Result::ok},
        {deposits({{}}), Result::ok},
        {deposits({Money(5), {}}), Result::ok},
        {deposits({{}, Money(5)}), EmployeeResult::depositWithoutAmount},
        {[](CName& n) { EditPayroll(n, [](EmpType& p) { p.fedAllowances = -1; }); },
         EmployeeResult::federalTaxInvalid},
    };
    int number = 0;
    for (const auto& [change, code] : cases) {
        // Starts each case from default rules. The change has to run before Demand, since some
        // changes write to service and Demand copies it.
        service = {};
        const auto name = NewName(("E" + std::to_string(++number)).c_str(), NAME_EMPLOYEE);
        change(*name);
        Demand(service);
        EXPECT_EQ(name->Save(), code) << number;
    }

    const auto hired = NewName("Emma", NAME_EMPLOYEE);
    CPayrollEmployee::DownCast(*hired).SetHireDate(Today());
    // Here true means an objection. A release the day before the hire date gets one, a release on
    // the same day doesn't, and neither does a hire date five days ahead.
    EXPECT_TRUE(hired->ValidateReleaseDate(Today(-1)));
    EXPECT_FALSE(hired->ValidateReleaseDate(Today()));
    EXPECT_FALSE(hired->ValidateHireDate(Today(5)));
}

TEST_F(NameRulesTest, TheEmployeeFormLeadsToWhatIsMissing) {
    const auto emma = NewName("Emma", NAME_EMPLOYEE);
    emma->SetTaxID("123 45 6780");
    ASSERT_EQ(emma->Save(), Result::ok);
    EXPECT_STREQ(emma->GetTaxID(), "123-45-6780");
    // Gathers notifications and, through person.use below, the titles of opened windows in one
    // string, so that their order can be checked too. "Taxes " comes from a window and
    // "NewEmployee" from a notification after the save.
    struct Watch : CNotify<CNotifyDataInProductMessage> {
        void OnNotify(const CNotifyDataInProductMessage* tip) override { heard += tip->m_name; }
        std::string heard;
    } watch;
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUsePayroll(true); }));
    person.use = [&](FormWinTag& editor) { watch.heard += editor.title + " "; };
    service.needsSSN = true;
    Demand(service);

    // Each press of OK stops at the next gap: first the payroll page, then sick time, then the
    // personal page for the number that the service demands.
    FormWinTag& form = Open(NAME_EMPLOYEE);
    form.Enter(lastNameField, "Ed");
    person.clicks = {"Set Up &Now"};
    ASSERT_TRUE(form.Click(buttonOK));
    EXPECT_EQ(PageOf(form, employeeTabs), payrollPage);
    person.clicks = {"Set Up &Now"};
    ASSERT_TRUE(form.Click(buttonOK));
    EXPECT_TRUE(Says(LastMessage(), "Sick time"));
    ASSERT_TRUE(form.Click(buttonOK));
    EXPECT_EQ(PageOf(form, employeeTabs), personalPage);

    // The same digits as Emma's, whose number was stored with hyphens, so the comparison has to
    // ignore the formatting. A duplicate is a question, not a ban: No keeps the form open and Yes
    // saves.
    NameOf(form).SetTaxID("123456780");
    person.clicks = {"&No"};
    ASSERT_TRUE(form.Click(buttonOK));
    EXPECT_TRUE(Says(LastMessage(), "Emma has the same"));
    person.clicks = {"&Yes"};
    EXPECT_FALSE(form.Click(buttonOK));
    WhatWasSaid();
    EXPECT_EQ(watch.heard, "Taxes NewEmployee");

    service.keepsNames = true;
    Demand(service);
    FormWinTag& again = Open(NAME_EMPLOYEE, emma->GetRecNum());
    again.Enter(firstNameField, "Ann");
    EXPECT_TRUE(again.Click(buttonOK));
    EXPECT_TRUE(Says(LastMessage(), "only it can change the name"));
}

TEST_F(NameRulesTest, AnOwnerIsAskedNothingAboutPayroll) {
    EXPECT_OK(PrefsChange([](PrefsTag& preferences) { preferences.SetUsePayroll(true); }));
    FormWinTag& form = Open(NAME_EMPLOYEE);
    form.Enter(lastNameField, "Owner");
    // The type is set before OK, because the form would otherwise ask this employee the setup
    // questions that the previous test goes through.
    CPayrollEmployee::DownCast(NameOf(form)).SetEmployeeType(CPayrollEmployee::owner);
    EXPECT_FALSE(form.Click(buttonOK));
    EXPECT_EQ(LastMessage(), "");
}

TEST_F(NameRulesTest, AStateThatAsksForTheJobTitleIsNamed) {
    service.formsWithJobTitle[oregon] = "OQ, 132";
    Demand(service);
    EXPECT_OK(PayrollService::SetState(PayrollService::assisted, PayrollService::running));
    FormWinTag& form = Open(NAME_EMPLOYEE, AddName("Emma", NAME_EMPLOYEE));
    // Works on the same data as the form's name: the job title set through it below is seen by the
    // check on the form.
    CPayrollEmployee employee = CPayrollEmployee::DownCast(NameOf(form));
    employee.SetStateWorked(oregon);
    // The missing title is only a notice here. Validation still succeeds.
    EXPECT_EQ(NameOf(form).Validate(&form, nullptr), Result::ok);
    EXPECT_TRUE(Says(LastMessage(), "OQ, 132")) << LastMessage();
    ResultCode status = Result::ok;
    NameOf(form).ValidateIfJobTitleMissing(&form, &status);
    // The check writes to status only when the title is missing. Resetting it here keeps the first
    // failure from being taken for the result of the second call.
    EXPECT_EQ(std::exchange(status, Result::ok), Result::fail);
    employee.SetHrJobTitle("Cook");
    NameOf(form).ValidateIfJobTitleMissing(&form, &status);
    EXPECT_EQ(status, Result::ok);
}

TEST_F(NameRulesTest, AFormIsDirtyAlsoByWhatLiesOutsideTheRecord) {
    FormWinTag& form = Open(NAME_EMPLOYEE, AddName("Emma", NAME_EMPLOYEE));
    EXPECT_FALSE(form.Send(formIsDirty));
    // The state is kept beside the record, so comparing records alone would miss this change and
    // the form could drop it. Emma is the first name added, hence record 1 below.
    StateOf(form).state = oregon;
    EXPECT_TRUE(form.Send(formIsDirty));
    EXPECT_FALSE(form.Click(buttonOK));
    EXPECT_EQ(CName(1, featurePlain).GetStateType(), oregon);
}

TEST_F(NameRulesTest, NoJobIsAddedToACustomerThatIsItsOwnJob) {
    CName cora(AddName("Cora"), featurePlain);
    CName job(0, featurePlain);
    EXPECT_TRUE(job.CanAddThisItem(cora));
    // A job description turns Cora into her own job, and that is enough to refuse jobs below her.
    cora.SetJobDescription("Roof");
    EXPECT_FALSE(job.CanAddThisItem(cora));
    EXPECT_TRUE(Says(LastMessage(), "No job can be added"));
    // Once a job stands below her, a further one is allowed, even though this object was given a
    // description.
    AddName("Tiles", NAME_CUSTOMER, cora.GetRecNum());
    EXPECT_TRUE(cora.CanAddAJob(true));
}

TEST_F(NameRulesTest, AClearedRecordHasNoCardNumber) {
    NameType record;
    record.encryptedCardNumber = "secret";
    // The card number has to be emptied along with the rest, or a reused record would carry it to
    // another name.
    record.Clear();
    EXPECT_EQ(record.encryptedCardNumber, "");
}

TEST_F(NameRulesTest, TheProviderOfARetirementPlanIsOfferedTheChange) {
    EXPECT_OK(PayrollService::SetState(PayrollService::retirementPlan, PayrollService::signedUp));
    const int emma = AddName("Emma", NAME_EMPLOYEE);
    int offers = 0;
    person.use = [&](FormWinTag& prompt) {
        ++offers;
        prompt.Click(10617);
        prompt.Click(buttonOK);
    };
    // OK closes the form, so each change opens it anew. The answer to the first offer has to be
    // remembered, since the second change must not bring up another one.
    for (const char* first : {"Ann", "Bea"}) {
        FormWinTag& form = Open(NAME_EMPLOYEE, emma);
        form.Enter(firstNameField, first);
        EXPECT_FALSE(form.Click(buttonOK));
    }
    EXPECT_EQ(offers, 1);
    EXPECT_TRUE(Says(LastMessage(), "Payroll data are sent"));
}

TEST_F(NameRulesTest, TheCustomerFormChecksTheOpeningBalanceAndTheDefaultAddress) {
    EXPECT_OK(
        PrefsChange([](PrefsTag& preferences) { preferences.SetCurrentClosingDate(Today(-5)); }));
    FormWinTag& form = Open(NAME_CUSTOMER);
    form.Enter(nameField, "Cora");
    StateOf(form).openingBalance = Money(30);
    StateOf(form).openingBalanceEntered = true;
    // Nine days ago lies before the closing date of five days ago, so the opening balance is
    // refused. Moving it to today is all that the second attempt needs.
    NameOf(form).SetBalDate(Today(-9));
    Address address;
    address.SetName("Shop");
    NameOf(form).AddShipToAddressAsDefault(address);
    ASSERT_TRUE(form.Click(buttonOK));
    EXPECT_TRUE(Says(LastMessage(), "closed"));
    NameOf(form).SetBalDate(Today());
    ASSERT_FALSE(form.Click(buttonOK)) << LastMessage();
    EXPECT_EQ(CName(1, featurePlain).GetEndingBal(), Money(30));

    FormWinTag& again = Open(NAME_CUSTOMER, 1);
    // Takes the default away from a customer who still has the address "Shop". That leads to a
    // question, and the form saves only after Continue.
    NameOf(again).SetDefaultShipToAddress(0);
    NameOf(again).SetComboBoxString("");
    person.messages.clear();
    ASSERT_TRUE(again.Click(buttonOK));
    EXPECT_TRUE(Says(person.messages.front().text, "Cora has no default"));
    person.clicks = {"&Continue"};
    EXPECT_FALSE(again.Click(buttonOK));
}

TEST_F(NameRulesTest, CommandsOpenTheForms) {
    service.asksForRequiredInfo = true;
    Demand(service);
    const int emma = AddName("Emma", NAME_EMPLOYEE);
    const std::string ofCustomer = "?recNum=" + std::to_string(AddName("Cora"));
    // No number, text, an unknown number and a customer's number all leave the command successful
    // but open no form.
    for (const char* arguments : {"", "?recNum=x", "?recNum=99", ofCustomer.c_str()}) {
        EXPECT_OK(OVCommands.Execute(std::string("ovw:OpenEditEmpOVCommand") + arguments));
    }
    EXPECT_TRUE(FormWinGetOpen().empty());
    EXPECT_OK(OVCommands.Execute("ovw:OpenEditEmpOVCommand?recNum=" + std::to_string(emma)));
    ASSERT_EQ(FormWinGetOpen().size(), 1);
    EXPECT_EQ(PageOf(*FormWinGetOpen()[0], employeeTabs), requiredInfoPage);
    EXPECT_OK(OVCommands.Execute("ovw:new_customer"));
    ASSERT_EQ(FormWinGetOpen().size(), 2);
    EXPECT_TRUE(StateOf(*FormWinGetOpen()[1]).fromNewCustomerCommand);

    while (!FormWinGetOpen().empty()) FormWinClose(FormWinGetOpen().back(), saveNothing, 0);
    // Both objects are made while the company is still open, since adding Zoe needs it.
    // Afterwards, calls that need the data must fail in an orderly way, while setting the type and
    // VerifyStart still succeed.
    CName customer(AddName("Zoe"), featurePlain), employee(0, featurePlain);
    CloseCompany();
    EXPECT_EQ(employee.SetType(NAME_EMPLOYEE), Result::ok);
    EXPECT_TRUE(Result::Failed(customer.SetTaxable(true)));
    EXPECT_EQ(customer.VerifyStart(false), Result::ok);
    EXPECT_TRUE(Result::Failed(employee.Validate(nullptr, nullptr)));
    EXPECT_FALSE(employee.Delete());
    // The command itself reports success even without a company; the person learns of the problem
    // from the message.
    EXPECT_OK(OVCommands.Execute("ovw:new_customer"));
    EXPECT_EQ(LastMessage(), "Need to open a datafile!");
}
