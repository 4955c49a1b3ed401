// The record of a name, and the rules of its fields.
#include <fstream>

#include "lists/accounts/el_caccnt.h"
#include "lists/jobs/el_cjobtype.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/small/el_cpmet.h"
#include "lists/small/el_cproj.h"
#include "lists/small/el_cterm.h"
#include "platform/bankwire/payees.h"
#include "platform/toolbench/tax_numbers.h"
#include "tests/names/names.h"

namespace {

// Setter and getter are kept as functions, so one loop can put different fields through the same
// steps. The name is there for failure messages.
struct TextField {
    const char* name;
    std::size_t longest;
    std::function<ResultCode(CName&, const std::string&)> set;
    std::function<std::string(const CName&)> get;
};
// Builds the setter and getter names from one word, so a row can't pair the setter of one field
// with the getter of another. The text is copied, which lets it outlive the CName it was read
// from.
#define TEXT_FIELD(Name, longest)                                                      \
    TextField(                                                                         \
        #Name, longest, [](CName& n, const std::string& t) { return n.Set##Name(t); }, \
        [](const CName& n) { return std::string(n.Get##Name()); })

}  // namespace

TEST_F(NamesTest, TextsTakeWhatFitsAndComeBack) {
    const TextField fields[] = {TEXT_FIELD(CompanyName, 41),
                                TEXT_FIELD(Salutation, 15),
                                TEXT_FIELD(First, 25),
                                TEXT_FIELD(Mi, 5),
                                TEXT_FIELD(Last, 25),
                                TEXT_FIELD(Contact1, 41),
                                TEXT_FIELD(Contact2, 41),
                                TEXT_FIELD(Tel1, 21),
                                TEXT_FIELD(Tel2, 21),
                                TEXT_FIELD(FaxNum, 21),
                                TEXT_FIELD(Email, 1023),
                                TEXT_FIELD(CCEmail, 1023),
                                TEXT_FIELD(UserTitle, 41),
                                TEXT_FIELD(NoteOrAccNum, 99),
                                TEXT_FIELD(ResaleNum, 15),
                                TEXT_FIELD(NameOnCheck, 41),
                                TEXT_FIELD(JobDescription, 99),
                                TEXT_FIELD(CellularNum, 21),
                                TEXT_FIELD(PagerNum, 21),
                                TEXT_FIELD(PagerPIN, 10),
                                TEXT_FIELD(TaxAgencyNumber, 20),
                                TEXT_FIELD(TaxID, 15)};
    // The letter comes from the field's place in the table, from A for CompanyName to V for TaxID,
    // so a value that lands in the wrong field is noticed. The argument must be an element of the
    // table itself, since its address gives the place.
    const auto textOf = [&](const TextField& field) {
        return std::string(field.longest, static_cast<char>('A' + (&field - fields)));
    };
    CName name(AddName("Cora"), featurePlain);
    for (const TextField& field : fields) {
        EXPECT_EQ(field.set(name, textOf(field)), Result::ok) << field.name;
        // One character too many. The setter must refuse it and keep the earlier text, which is
        // what the loop after reopening expects to find.
        EXPECT_EQ(field.set(name, "z" + textOf(field)), ListResult::textTooLong) << field.name;
    }
    // Unlike the fields above, the name is cut rather than refused: 45 characters go in and 41 are
    // read back.
    name.SetName(std::string(45, 'n').c_str());
    // In four bits 17 becomes 17 - 16 = 1.
    name.SetJobStatus(17);
    ASSERT_EQ(name.Save(), Result::ok);
    Reopen();
    for (const TextField& field : fields) {
        EXPECT_EQ(field.get(CName(name.GetRecNum(), featurePlain)), textOf(field)) << field.name;
    }
    const CName read(name.GetRecNum(), featurePlain);
    EXPECT_EQ(read.GetName(), std::string(41, 'n'));
    EXPECT_EQ(read.GetJobStatus(), 1) << "the row has four bits for it";
    // Name and job status are answered from the list's row, so reading them must not load the full
    // record.
    EXPECT_FALSE(read.HasDiskData());
}

TEST_F(NamesTest, AFileFromBeforeTheWholeRecordOpens) {
    // Puts a table with a handful of columns in place of the current one, then reopens the company
    // so that it has to cope with it. The balance is kept in units of 1/100000, so 500000 is read
    // as 5.
    EXPECT_OK(Db().Execute(
        "DROP TABLE names; CREATE TABLE names (recnum INTEGER PRIMARY KEY, change BIGINT NOT NULL,"
        " name TEXT, type INTEGER, terms_id INTEGER, balance BIGINT, balance_form SMALLINT);"
        "INSERT INTO names VALUES (1, 1, 'Emma', 2, 1, 500000, 0)"));
    Reopen();
    CName emma(1, featureSeparateEdit);
    EXPECT_STREQ(emma.GetName(), "Emma");
    EXPECT_EQ(emma.GetEndingBal(), Money(5));
    EXPECT_EQ(emma.GetNameDataPtr()->terms, 1);
    // The stored type 2 makes her an employee, so the employee part must exist although the old
    // table held nothing for it.
    EXPECT_NE(emma.GetEmpDataPtr(), nullptr);
    // What it didn't have is as in a new name.
    EXPECT_EQ(CName(1, featurePlain).GetContactInfoIDData(7), 21);
    EXPECT_EQ(emma.GetReportingPeriod(), REPORTING_QUARTERLY);
    EXPECT_EQ(emma.GetLastSendMethod(), notSent);
    // The flags tell a missing limit from a limit of 0.
    EXPECT_EQ(emma.GetCreditLimit().flags, noAmount.flags);
}

TEST_F(NamesTest, RecordsAreComparedInWhatUsersSee) {
    // The contact values are indexed from 0 and their labels from 1. Index 2 is label 3, which has
    // no row, so a change there doesn't count. Index 20 is label 21, which the last row shows, so
    // it does.
    const struct {
        void (*change)(NameType&);
        bool counts;
    } cases[] = {
        {[](NameType& r) { r.estimateTotal = Money(1); }, false},
        {[](NameType& r) { r.balDate = Today(3); }, false},
        {[](NameType& r) { r.cardConsent = 1; }, false},
        {[](NameType& r) { *r.contactValues[2] = 'x'; }, false},
        {[](NameType& r) { *r.contactValues[20] = 'x'; }, true},
        {[](NameType& r) { r.directDeposit.useDirectDeposit = 1; }, true},
        {[](NameType& r) { r.employee.payroll->earnings.emplace_back(); }, true},
        {[](NameType& r) { r.employee.hr->veteran = OVP_YES; }, true},
        {[](NameType& r) { r.InsertHistLeaveElement(0); }, true},
    };
    // Created with the employee part, because some of the changes write into payroll and hr.
    const NameType fresh(NameType::withEmpData);
    for (const auto& c : cases) {
        // Each case starts from its own copy. The copy must be deep, or a change to payroll would
        // reach the fresh record too and the two would stay equal.
        NameType changed(fresh);
        c.change(changed);
        EXPECT_EQ(changed != fresh, c.counts) << &c - cases;
        // Starts without the employee part, so assignment has to create it as well as fill it.
        NameType assigned;
        assigned = changed;
        EXPECT_TRUE(assigned == changed) << &c - cases;
        // Clearing must bring back a record equal to a fresh one that has the employee part.
        changed.Clear();
        EXPECT_TRUE(changed == fresh) << &c - cases;
    }
    // No row shows the third label.
    NameType from(fresh), to(fresh);
    *from.contactValues[2] = 'x';
    *to.contactValues[2] = 'y';
    // Assignment passes over a contact value that has no row, so the target keeps its own.
    to = from;
    EXPECT_STREQ(to.contactValues[2], "y");
}

TEST_F(NamesTest, RefusesWhatANameOfItsTypeCantHave) {
    // A code that really exists, so the refusal below is due to the vendor and not to a missing
    // code.
    const CSalesTaxCode code(Add<CSalesTaxCode>("Zz"), featurePlain);
    CName vendor(AddName("Vic", NAME_VENDOR), featurePlain);
    CName employee(AddName("Emma", NAME_EMPLOYEE), featurePlain);
    EXPECT_EQ(vendor.SetCity("Salem"), Result::fail);
    // Length is checked before type: a vendor can't have a city at all, yet 32 characters are
    // reported as too long. The field has room for 31 and the closing zero.
    EXPECT_EQ(vendor.SetCity(std::string(32, 'x')), ListResult::textTooLong);
    EXPECT_EQ(vendor.SetState("OR"), Result::fail);
    EXPECT_EQ(vendor.SetSalesTaxCode(code), Result::invalidArgument);
    // An index past the last address line or custom field is answered like a text that is too
    // long. Custom fields run from 0 to 29.
    EXPECT_EQ(vendor.SetAddr(5, "x"), ListResult::textTooLong);
    EXPECT_EQ(vendor.SetCustFieldData(30, "x"), ListResult::textTooLong);
    EXPECT_EQ(vendor.SetBalDate(NullDate), NameResult::noBalanceDate);
    // Insurance that ends today already counts as expired.
    EXPECT_EQ(vendor.SetGenLiabExpirationDate(Today()), NameResult::insuranceExpired);
    EXPECT_EQ(vendor.SetTaxID("12-34"), TaxNumberResult::businessNumber);
    EXPECT_EQ(vendor.SetReportingPeriodEnds(ReportingPeriodType(4)),
              NameResult::reportingPeriodEnds);
    EXPECT_EQ(vendor.SetContact1(""), Result::ok);
    // Setting an empty contact to empty changes nothing, and the refusals before it must not have
    // marked the record either. This has to stand ahead of the first setter that succeeds with a
    // new value.
    EXPECT_FALSE(vendor.IsDirty());
    EXPECT_EQ(vendor.SetReportingPeriodEnds(ReportingPeriodType(3)), Result::ok);
    EXPECT_EQ(vendor.SetTaxID("12-3456789"), Result::ok);

    EXPECT_EQ(employee.SetTaxID("000-12-3456"), TaxNumberResult::ssnArea);
    EXPECT_EQ(employee.SetCurrency(AddCurrency("QAA")), NameResult::noForeignCurrency);
    EXPECT_EQ(employee.SetContact1(""), Result::ok);
    // For an employee the flag is set even though the text is the same as before.
    EXPECT_TRUE(employee.GetNameDataPtr()->contact1Changed);
}

TEST_F(NamesTest, AnOnlinePayeeChangesOnlyUnderTheBanksLock) {
    CName vendor(AddName("Vic", NAME_VENDOR), featurePlain);
    // Set before the vendor becomes a payee, so it needs no lock.
    vendor.SetCompanyName("Vic Ltd");
    EXPECT_OK(WritePayee(vendor, {}));
    // The same company name again and a new second phone number both pass without taking the
    // bank's lock, as the next check confirms.
    EXPECT_EQ(vendor.SetCompanyName("Vic Ltd"), Result::ok);
    EXPECT_EQ(vendor.SetTel2("1"), Result::ok);
    EXPECT_FALSE(OLBLockMgr::IsLocked());
    // The first real change takes the lock but leaves the name as it was and says so. The caller
    // has to try again, and the second try goes through under the lock just taken.
    EXPECT_EQ(vendor.SetCompanyName("Vic Inc"), NameResult::onlineLockTaken);
    EXPECT_STREQ(vendor.GetCompanyName(), "Vic Ltd");
    EXPECT_EQ(vendor.SetCompanyName("Vic Inc"), Result::ok);
    // Given back here so that the lock doesn't outlast the test.
    OLBLockMgr::UnlockContext(OLBLockMgr::names);
}

TEST_F(NamesTest, ATaxAccountGoesWithItsTracking) {
    // Two accounts, because the type decides: the one for other current liabilities is accepted
    // for sales tax, and the bank account is refused.
    CAccnt bank(Add<CAccnt>("Bank"), featurePlain), owed(0, featurePlain);
    owed.SetName("Tax owed");
    owed.SetType(ACCNT_OTHER_CURRENT_LIABILITY);
    ASSERT_EQ(owed.Save(), Result::ok);
    CName agency(AddName("Revenue", NAME_VENDOR), featurePlain);
    // Tracking has to be on before an account can be set, even one of the right type.
    EXPECT_EQ(agency.SetTaxOnSalesAccount(owed), NameResult::taxAccountNotTracked);
    {
        // The second user is there until the block ends. Tracking can't be switched on before
        // that.
        const OtherUser ben(path);
        EXPECT_EQ(agency.SetTrackTaxOnSales(true), NameResult::taxNeedsSingleUser);
    }
    EXPECT_EQ(agency.SetTrackTaxOnSales(true), Result::ok);
    EXPECT_EQ(agency.SetTaxOnSalesAccount(bank), NameResult::noTaxAccount);
    EXPECT_EQ(agency.SetTaxOnSalesAccount(owed), Result::ok);
    // Starts listening after the account was set, so the one call it hears is the clearing caused
    // by switching tracking off.
    Listener listener;
    agency.AdviseTaxOnSalesAccount(listener);
    agency.SetTrackTaxOnSales(false);
    EXPECT_TRUE(agency.GetTaxOnSalesAccount().IsNotValid());
    EXPECT_EQ(listener.heard, 1);
}

TEST_F(NamesTest, ANewJobBeginsLikeItsParent) {
    const auto [home, foreign] = UseCurrencies();
    CName cora(AddName("Cora"), featurePlain);
    EXPECT_EQ(cora.GetCurrency(), home);
    cora.SetCurrency(foreign);
    // The company name and the currency are expected in the job. Notes, external identifier and
    // balance belong to Cora alone and must not go along.
    cora.SetCompanyName("Cora & Co");
    cora.SetHasNotes(true);
    cora._InternalSetExternalIdent("hers");
    cora.AddToEndingBal(Money(5), Money(7));
    ASSERT_EQ(cora.Save(), Result::ok);

    CName job(0, featureSeparateEdit);
    job.SetType(NAME_CUSTOMER);
    job.SetName("Roof");
    // The parent is set before InitializeListData and the save, so that the job can begin with
    // what Cora has.
    ASSERT_EQ(job.SetParent(cora), Result::ok);
    job.InitializeListData();
    // A job can't leave its parent's currency, not even for the home currency.
    EXPECT_EQ(job.SetCurrency(home), NameResult::currencyOfParent);
    ASSERT_EQ(job.Save(), Result::ok);

    const CName read(job.GetRecNum(), featurePlain);
    char full[256];
    EXPECT_STREQ(read.GetQualifiedName(full), "Cora:Roof");
    EXPECT_STREQ(read.GetCompanyName(), "Cora & Co");
    EXPECT_EQ(read.GetCurrency(), foreign);
    EXPECT_EQ(read.GetParentRootRecNum(), cora.GetRecNum());
    EXPECT_TRUE(read.GetEndingBal().IsBlank() && !read.GetHasNotes() && !*read.GetExternalIdent());
    // Dan was given no foreign currency, so moving the job to him would put it under a parent with
    // a different one.
    EXPECT_EQ(job.SetParent(CName(AddName("Dan"), featurePlain)), NameResult::currencyOfParent);
}

TEST_F(NamesTest, ContactRowsAndFieldsFollowEachOther) {
    CName name(AddName("Cora"), featurePlain);
    // Writes the rows as label=value. It holds the name by reference, so it also shows the record
    // that is assigned to the variable after reopening.
    const auto rows = [&] {
        std::string shown;
        for (int row = 0; row < contactRowCount; ++row) {
            shown += std::to_string(name.GetContactInfoIDData(row)) + "=" +
                     name.GetContactInfoValueData(row) + " ";
        }
        return shown;
    };
    const std::string empty = rows();
    name.SetTel2("");
    // Tel2 has no row of its own yet. A number would claim one, but an empty text must not cost a
    // row its label.
    EXPECT_EQ(rows(), empty) << "no row gives way to an empty number";
    name.SetTel1("111");
    // Tel2 claims row 1, which is still empty, and puts its label 6 there.
    name.SetTel2("222");
    // Works the other way round: row 3 has label 5, so the text ends up in the fax number.
    name.SetContactInfoValueData(3, "333");
    EXPECT_EQ(rows(), "1=111 6=222 4= 5=333 9= 10= 13= 21= ");
    EXPECT_STREQ(name.GetFaxNum(), "333");

    // The row keeps its text under the new label, but Tel2 loses it, because no row carries label
    // 6 now.
    EXPECT_EQ(name.SetContactInfoIDData(1, 7), 1) << "that label has no field";
    EXPECT_STREQ(name.GetTel2(), "");
    EXPECT_EQ(name.SetContactInfoIDData(0, 25), Result::invalidArgument);
    // Fills the rows that were still empty, so the next number finds none free.
    for (const int row : {2, 4, 5, 6, 7}) name.SetContactInfoValueData(row, "x");
    name.SetTel2("");
    EXPECT_EQ(rows(), "1=111 7=222 4=x 5=333 9=x 10=x 13=x 21=x ");
    // With no empty row left the number takes the last one, and 21=x gives way to 6=444.
    name.SetTel2("444");
    ASSERT_EQ(name.Save(), Result::ok);
    Reopen();
    name = CName(name.GetRecNum(), featurePlain);
    EXPECT_EQ(rows(), "1=111 7=222 4=x 5=333 9=x 10=x 13=x 6=444 ");
}

TEST_F(NamesTest, AContactRowStandsForAllOfALongAddress) {
    // 412 characters, which is far more than a contact row holds, though the e-mail fields
    // themselves take 1023.
    const std::string list = std::string(400, 'a') + "@example.com";
    CName name(AddName("Cora"), featurePlain);
    name.SetCCEmail(list.c_str());
    ASSERT_EQ(name.Save(), Result::ok);
    constexpr int row = 5, labelWithoutField = 7;
    // The unary plus turns the enumerators into plain integers, so the list has one type. The row
    // goes to another address field and to a label without a field, then comes back to the first.
    for (const int label : {+contactCCEmail, +contactEmail, labelWithoutField, +contactCCEmail}) {
        name.SetContactInfoIDData(row, label);
        // Writes back just what the row shows. This must not be taken for a new address, or the
        // field would shrink to the part that fits the row.
        name.SetContactInfoValueData(row, name.GetContactInfoValueData(row));
    }
    EXPECT_EQ(name.GetCCEmail(), list);
    // A text that differs from what the row shows is a real change and replaces the long address
    // as a whole.
    name.SetContactInfoValueData(row, "cora@example.com");
    EXPECT_STREQ(name.GetCCEmail(), "cora@example.com");
}

TEST_F(NamesTest, BindersReachTheirFields) {
    CName name(AddName("Emma", NAME_EMPLOYEE), featurePlain);
    Listener line1, line2, whole, sender;
    const std::unique_ptr<IndexedBinderOf<const AddressLine&>> binder(name.BillToAddressBinder(2));
    binder->Advise(line2);
    // The sender listens too, which makes it visible that Set passes over the one who made the
    // change.
    binder->Advise(sender);
    name.AdviseAddr(1, line1);
    name.AdviseWholeAddr(whole);
    const AddressLine street = "12 Main St";
    EXPECT_EQ(binder->Set(street, sender), Result::ok);
    EXPECT_STREQ(name.GetAddr(2), street);
    EXPECT_EQ(std::vector({line1.heard, line2.heard, whole.heard, sender.heard}),
              std::vector({0, 1, 1, 0}));

    name.SetAddr(3, "Salem, OR 97301");
    // The city is a field of its own: the binder must give Eugene although the address line says
    // Salem.
    name.SetCity("Eugene");
    EXPECT_STREQ(std::unique_ptr<BinderOf<const char(&)[32]>>(name.CityBinder())->Get(), "Eugene");
    const CAccnt bank(Add<CAccnt>("Bank"), featurePlain);
    // The caller owns the binder, so the pointer deletes it at the end of the statement. The
    // second account must be set without touching the first.
    std::unique_ptr<BinderOf<const CAccnt&>>(name.PrefillAccountBinder2())->Set(bank, sender);
    EXPECT_TRUE(name.GetPrefillAccount2() == bank && name.GetPrefillAccount1().IsNotValid());
    EXPECT_EQ(std::unique_ptr<IndexedBinderOf<short>>(name.ContactInfoIDDataBinder(3))->Get(), 5);
}

TEST_F(NamesTest, ADumpShowsNoTaxOrBankNumber) {
    CName name(AddName("Emma", NAME_EMPLOYEE), featurePlain);
    name.SetTaxID("123-45-6789");
    // The number is put straight into the payroll record of a name that is not saved again, so the
    // dump works from the record in hand.
    CPayrollEmployee::DownCast(name).EditPayroll(
        [](EmpType& payroll) { StoreText(payroll.directDeposits[0].accountNumber, "55554321"); });
    const std::string file = folder / "dump.txt";
    name.DumpData(file.c_str());
    std::ifstream stream(file);
    const std::string dump{std::istreambuf_iterator<char>(stream), {}};
    // The last four characters stay and the ones before them become asterisks, dashes included:
    // 123-45-6789 has eleven characters and gets seven. The last part shows that the dump was
    // written to its end.
    for (const char* part : {"<TaxID>*******6789<", "<DepositAccountNumber>****4321<",
                             "<CustomField29></CustomField29>\n</CustomField>\n</NameObject>"}) {
        EXPECT_NE(dump.find(part), dump.npos) << part;
    }
    // An employee has no ship-to address, so the word must not appear at all.
    EXPECT_EQ(dump.find("Shipping"), dump.npos);
}

TEST_F(NamesTest, ADumpShowsACardMasked) {
    CName name(AddName("Cora"), featurePlain);
    ASSERT_EQ(name.SetEncryptedCreditCardNumber("4111111111111234"), Result::ok);
    name.SetCreditCardZip("97301");
    name.SetExpirationMon("7");
    const std::string file = folder / "dump.txt";
    name.DumpData(file.c_str());
    std::ifstream stream(file);
    const std::string dump{std::istreambuf_iterator<char>(stream), {}};
    // Of the 16 digits 12 are replaced and 4 stay. The month is filled up to two digits, so 7
    // becomes 07.
    for (const char* part : {"<CreditCardNumber>xxxxxxxxxxxx1234<", "<CreditCardZip>97301<",
                             "<CCExpirationMonth>07<"}) {
        EXPECT_NE(dump.find(part), dump.npos) << part;
    }
    // Searches the whole dump, in case the digits turn up under another tag.
    EXPECT_EQ(dump.find("41111111"), dump.npos);
}

TEST_F(NamesTest, TheEditStateKnowsAnEmployeesHome) {
    CName name(AddName("Emma", NAME_EMPLOYEE), featurePlain);
    // The street is expected from the second line. The first holds the name and the third the
    // city, so neither may end up as a street, and street2 stays empty.
    name.SetWholeAddr("Emma\n12 Main St\nSalem, OR 97301");
    name.SetCity("Salem");
    // The state is found by its full name in small letters and later shown as OR.
    name.SetState(GetStateTypeFromString("oregon"));
    name.SetZip("97301");
    CNameEditStateType state(name);
    EXPECT_STREQ(StateNameFromStateType(state.edited.state), "OR");
    EXPECT_STREQ(state.edited.street1, "12 Main St");
    EXPECT_STREQ(state.edited.street2, "");
    EXPECT_NE(state.ethnicities, nullptr);
}

TEST_F(NamesTest, AnExternalIdentifierIsUniqueWithinItsType) {
    CName cora(AddName("Cora"), featurePlain);
    // Saved before the others ask for the same identifier, so that there is a stored name to clash
    // with.
    ASSERT_EQ(cora.SetExternalIdent("{1}"), Result::ok);
    ASSERT_EQ(cora.InternalSetListIdent(), Result::ok);
    ASSERT_EQ(cora.Save(), Result::ok);
    EXPECT_EQ(cora.SetExternalIdent("{1}"), Result::ok) << "it is her own";
    EXPECT_EQ(std::strlen(CName(cora.GetRecNum(), featureReadOnlyDisk).GetNameDataPtr()->listIdent),
              36u);
    // Customers and other names share one set of identifiers, while vendors have their own. None
    // of these names is saved, so one case can't affect the next.
    for (const auto& [type, result] : {std::pair{NAME_CUSTOMER, ListResult::externalIdentExists},
                                       std::pair{NAME_VENDOR, Result::ok},
                                       std::pair{NAME_OTHER, ListResult::externalIdentExists}}) {
        CName other(0, featurePlain);
        // The type comes first, because the check of the identifier depends on it.
        other.SetType(type);
        EXPECT_EQ(other.SetExternalIdent("{1}"), result) << type;
    }
}

TEST_F(NamesTest, WhatANameUsesStaysAndSaysWhy) {
    CPayMeth method(Add<CPayMeth>("Shells"), featurePlain);
    CTerm terms(Add<CTerm>("Soon"), featurePlain);
    CClass north(Add<CClass>("North"), featurePlain);
    CJobType repair(Add<CJobType>("Repair"), featurePlain);
    CName name(AddName("Cora"), featurePlain);
    name.SetPaymentMethod(method);
    name.SetTerms(terms);
    name.SetClassField(north);
    std::unique_ptr<BinderOf<const CJobType&>>(name.JobTypeBinder())->Set(repair, {});
    // The elements look for stored names that use them, so Cora has to be saved before they are
    // asked.
    ASSERT_EQ(name.Save(), Result::ok);
    const std::pair<CAbstractEdListElement*, const char*> cases[] = {
        {&method, "\"Cora\" in the Name List uses it"},
        {&terms, "inactive"},
        {&north, "class can't be deleted because it is in use"}};
    for (const auto& [element, words] : cases) {
        // Emptied for each element, so the message that is read belongs to this one and not to the
        // one before.
        person.messages.clear();
        EXPECT_TRUE(element->InUse(true));
        EXPECT_NE(LastMessage().find(words), std::string::npos) << LastMessage();
    }
    EXPECT_FALSE(repair.DeleteElement());
    // A job type that has not been saved has no record to point to yet, so the name refuses it.
    EXPECT_EQ(name.SetJobType(CJobType(newRecNum, featurePlain)), ListResult::parentIsNew);
}
