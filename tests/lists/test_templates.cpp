// Form templates: their rules, and the windows in which people work with them.
#include "lists/small/el_csalestaxcode.h"
#include "lists/small/el_style.h"
#include "platform/basekit/memory_manager.h"
#include "platform/choicebook/prefs.h"
#include "platform/commandhub/command.h"
#include "platform/eventtally/functions.h"
#include "platform/formsmith/table.h"
#include "platform/hostframe/rights.h"
#include "platform/layoutsmith/form_style.h"
#include "platform/layoutsmith/template_kinds.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/verify.h"
#include "platform/voucherforms/transaction_forms.h"
#include "platform/webpane/browser.h"
#include "tests/lists/templates.h"

namespace {

using namespace OvEnumerations;

// Checks the rules for form templates and the windows around them: which are made with a company,
// how names are kept unique, what keeps a template in use, and how preferences choose one. Most
// tests make templates with Make, act through menu commands or the list's functions, and then read
// the list, the layout or the last message. The function in person.use answers each window that
// comes up, so it has to be set before the command that opens it. A second user on the same file
// stands for locks and changes by others.
TEST_F(TemplateTest, ANewCompanyHasOneOfEachKindThatStays) {
    EXPECT_EQ(GetCustomStyleListPtr()->GetTotUsed(), CF_NUMFORMTYPES);
    // Asking for the standard templates again must add nothing, since each kind has one already.
    ELStyleCreateStandard(false);
    EXPECT_EQ(GetCustomStyleListPtr()->GetTotUsed(), CF_NUMFORMTYPES);
    for (short view = 1; view <= CF_NUMFORMTYPES; ++view) {
        CCustomStyle style(featurePlain);
        // Views count from 1, so the loop runs up to and including the number of kinds. Inactive
        // templates are included, because the standard one of a kind may be hidden.
        EdListViewIter styles(style.GetList(), view, withHidden, &style);
        ASSERT_TRUE(styles.First()) << view;
        EXPECT_EQ(style.GetView(), view);
        EXPECT_TRUE(style.GetIsPredefined());
        // The deletion is refused without a word; the explanation comes from InUse when it is told
        // to speak.
        EXPECT_FALSE(style.DeleteElement());
        EXPECT_TRUE(person.messages.empty());
        EXPECT_TRUE(style.InUse(true));
        EXPECT_EQ(LastMessage().find("This template can't be deleted because it came"), 0u);
        person.messages.clear();
    }
}

TEST_F(TemplateTest, KeepsWhatFitsOfANameAndTheMarkForDeletion) {
    CCustomStyle style(Make("Short", CF_ESTIMATE), featureInMemory);
    ASSERT_TRUE(style.ReadFromDisk());
    EXPECT_EQ(style.SetName(std::string(40, 'n').c_str(), {}), Result::ok);
    // Of the 40 characters 31 are kept, and the result is still ok: a name that is too long is
    // cut, not refused.
    const std::string kept(31, 'n');
    EXPECT_EQ(style.GetName(), kept);
    EXPECT_EQ(CCustomStyle(style.GetRecNum(), featurePlain).GetName(), kept) << "the list follows";
    ASSERT_EQ(style.SetMarkedForDeletion(true), Result::ok);
    ASSERT_TRUE(style.WriteToDisk());

    CCustomStyle first(style.GetRecNum(), featurePlain);
    ASSERT_TRUE(first.ReadFromDisk());
    // Both objects hold the same record at this point. Renaming one must give it a record of its
    // own that still carries the mark for deletion, or the mark would be lost when it is written.
    CCustomStyle second = first;
    ASSERT_EQ(second.SetName("Other", {}), Result::ok);
    ASSERT_TRUE(second.WriteToDisk());
    Reopen();
    EXPECT_TRUE(Find("Other").GetMarkedForDeletion()) << "an edit of a shared record keeps it";

    // Copying a record takes over what describes the template, such as the hidden flag. The mark
    // for deletion and the count of transactions belong to the original and start at 0 in the
    // copy.
    CustomStyleType from, to;
    from.hidden = from.toBeDeleted = 1;
    from.transactionCount = 7;
    GetCustomStyleListPtr()->Send(ELMSG_COPY_RECORD_DATA, 0, &to, &from);
    EXPECT_EQ(to.hidden, 1);
    EXPECT_EQ(to.toBeDeleted + to.transactionCount, 0);
}

TEST_F(TemplateTest, KnowsTheTransactionsOfEachKind) {
    // These pairs convert in both directions, form to view and view to form.
    const struct {
        CustomFormType form;
        int view;
    } cases[] = {{CF_INVOICE, 4},    {CF_CREDIT_MEMO, 6},   {CF_SALES_RECEIPT, 5},
                 {CF_STATEMENT, 25}, {CF_BILL_PAYMENT, 14}, {CF_PAYMENT_RECEIPT, 7}};
    for (const auto& [form, view] : cases) {
        EXPECT_EQ(ConvertCFTypeToTViewType(form), view);
        EXPECT_EQ(ConvertTViewTypeToCFType(static_cast<TViewType>(view)), form);
    }
    // Two views share the template for bill payments, so the way back can give just one of them,
    // which is 14 in the table above. A view without templates gives 32767, and a form outside the
    // range gives view 38.
    EXPECT_EQ(ConvertTViewTypeToCFType(TVIEW_BILLPMTCREDITCARD), CF_BILL_PAYMENT);
    EXPECT_EQ(ConvertTViewTypeToCFType(TVIEW_BILL), 32767);
    EXPECT_EQ(ConvertCFTypeToTViewType(CF_NUMFORMTYPES), 38);
}

TEST_F(TemplateTest, StaysWhileSomethingUsesIt) {
    CCustomStyle style(Make("Mine", CF_INVOICE), featurePlain);
    EXPECT_FALSE(style.InUse(true));
    MasterType invoice;
    invoice.SetCustomStyle(style);
    EXPECT_TRUE(style.UsedInMaster(&invoice));
    // A memorized transaction forbids deletion outright. As soon as the invoice is an ordinary one
    // again, the person is offered to make the template inactive instead, and clicking that hides
    // it; InUse still answers true.
    invoice.SetMemorized(true);
    ASSERT_TRUE(invoice.Write());
    EXPECT_TRUE(style.InUse(true));
    EXPECT_NE(LastMessage().find("memorized"), std::string::npos);
    invoice.SetMemorized(false);
    ASSERT_TRUE(invoice.Write());
    person.clicks = {"Make &Inactive"};
    EXPECT_TRUE(style.InUse(true));
    EXPECT_TRUE(CCustomStyle(style.GetRecNum(), featurePlain).GetIsHidden());

    CCustomStyle slip(Make("Slip", CF_SALES_ORDER), featurePlain);
    for (const auto set : {&PrefsTag::SetInvPackingSlipStyle, &PrefsTag::SetSOPackingSlipStyle,
                           &PrefsTag::SetSOPickListStyle}) {
        // Any one of these preferences is enough to keep the template. Each is emptied again
        // before the next is tried, so that the deletion after the loop finds none left.
        EXPECT_OK(PrefsChange([&](PrefsTag& prefs) { (prefs.*set)(slip); }));
        EXPECT_TRUE(slip.InUse(false));
        EXPECT_FALSE(slip.DeleteElement());
        EXPECT_OK(PrefsChange([&](PrefsTag& prefs) { (prefs.*set)(ElementRef(EL_CUSTOM_STYLE)); }));
    }
    EXPECT_TRUE(slip.DeleteElement());
    EXPECT_TRUE(style.GetDeleted() == 0);
    // Without this table the search for transactions fails. The answer must then be yes, since a
    // wrong no would let a template go that transactions still refer to.
    EXPECT_OK(Db().Execute("DROP TABLE transaction_lines"));
    EXPECT_TRUE(Find("Mine").InUse(false)) << "what can't be told might be in use";
}

TEST_F(TemplateTest, ReceiptsAndBillPaymentsAreInUseByFormsAndPreferences) {
    Tracker tracker;
    const struct {
        CustomFormType form;
        // Refers to the static variable in which a form keeps the number of the template it is
        // using. The loop sets it to pretend that the form is open and puts it back to 0, because
        // a static value would outlast the test.
        int& open;
        void (PrefsTag::*prefer)(const ElementRef&);
        bool isTracked;
    } cases[] = {
        {CF_PAYMENT_RECEIPT, CReceivePaymentsForm::current, &PrefsTag::SetPaymentReceiptStyle,
         true},
        {CF_BILL_PAYMENT, CBillPmtCheckForm::current, &PrefsTag::SetBillPaymentStyle, false},
        {CF_BILL_PAYMENT, CBillPmtCreditCardForm::current, &PrefsTag::SetBillPaymentStyle, false},
    };
    for (const auto& [form, open, prefer, isTracked] : cases) {
        CCustomStyle style(Make("Mine", form), featurePlain);
        EdListTag* list = style.GetList();
        tracker.events.clear();
        EXPECT_FALSE(style.InUse(false));
        // An event about deletion is expected for payment receipts alone; the events are cleared
        // at the start of each round so that an earlier one can't count.
        EXPECT_EQ(tracker.events.find("Delete") != std::string::npos, isTracked);
        EXPECT_EQ(list->Send(ELMSG_REFUSE_CHANGE, 0, &style), 0);
        open = style.GetRecNum();
        EXPECT_TRUE(style.InUse(false));
        EXPECT_FALSE(Choose(menuMakeInactive, style.GetRecNum()));
        EXPECT_NE(LastMessage().find("can't be made inactive"), std::string::npos);
        open = 0;
        EXPECT_OK(PrefsChange([&](PrefsTag& prefs) { (prefs.*prefer)(style); }));
        // With the form closed, the preference by itself must keep the template. Emptying it is
        // what finally allows the deletion, which also frees the name "Mine" for the next round.
        EXPECT_TRUE(style.InUse(true));
        EXPECT_OK(
            PrefsChange([&](PrefsTag& prefs) { (prefs.*prefer)(ElementRef(EL_CUSTOM_STYLE)); }));
        EXPECT_TRUE(style.DeleteElement());
    }
}

TEST_F(TemplateTest, TakesItsLayoutAndItsPreferencesAlong) {
    const int mine = Make("Mine", CF_INVOICE);
    const int layouts = Count("template_layouts");
    CCustomStyle style(mine, featurePlain);
    ELStyleSetDefaultForView(TVIEW_INVOICE, style, styleUsual);
    ELStyleSetDefaultForView(TVIEW_INVOICE, style, styleProgressInvoice);
    ELStyleSetDefaultForView(TVIEW_INVOICE, style, styleSOInvoice);
    const PrefsTag& prefs = *PrefGetPrefHandleRef();
    EXPECT_TRUE(prefs.GetProgressInvoiceStyle() == style && prefs.GetSOInvoiceStyle() == style);

    {
        // This transaction is never committed, so the end of the block takes the deletion back.
        // The preference, which was empty inside the block, must name the template again, and the
        // layout must still be counted.
        DBMgr::DMTransactionHelper abandoned;
        EXPECT_TRUE(style.DeleteElement());
        EXPECT_FALSE(prefs.GetInvoiceStyle().IsValid());
    }
    EXPECT_TRUE(prefs.GetInvoiceStyle() == style);
    EXPECT_EQ(Count("template_layouts"), layouts);

    // Uses a new object, as the other one was already deleted within the abandoned transaction.
    // This time the layout goes with the template.
    EXPECT_TRUE(CCustomStyle(mine, featurePlain).DeleteElement());
    EXPECT_EQ(Count("template_layouts"), layouts - 1);
    Reopen();
    // The preferences are fetched anew after reopening, instead of through the reference taken
    // before; this reads what was really stored.
    EXPECT_FALSE(PrefGetPrefHandleRef()->GetInvoiceStyle().IsValid());
    EXPECT_FALSE(PrefGetPrefHandleRef()->GetProgressInvoiceStyle().IsValid());
    EXPECT_FALSE(PrefGetPrefHandleRef()->GetSOInvoiceStyle().IsValid());
}

TEST_F(TemplateTest, OnlyTemplatesForTheSameFormsMerge) {
    const CCustomStyle mine(Make("Mine", CF_INVOICE), featurePlain);
    CCustomStyle invoice(featurePlain), estimate(featurePlain);
    ELStyleGetDefaultForView(&invoice, TVIEW_INVOICE, styleFollowsPreferences);
    ELStyleGetDefaultForView(&estimate, TVIEW_ESTIMATE, styleFollowsPreferences);
    // The reason is asked for by CanMerge but doesn't matter here; only the verdict is compared.
    // The target is passed by value, because CanMerge gets it as an object that isn't const.
    const auto mayMerge = [](const CCustomStyle& source, CCustomStyle target) {
        long reason = 0;
        return source.CanMerge(target, reason) == mergeAllowed;
    };
    EXPECT_TRUE(mayMerge(mine, CCustomStyle(Make("Other", CF_INVOICE), featurePlain)));
    EXPECT_FALSE(mayMerge(mine, estimate));
    EXPECT_FALSE(mayMerge(invoice, mine)) << "a predefined one";
}

TEST_F(TemplateTest, PreferencesTakeOnlyWhatSuitsThem) {
    CSalesTaxCode code(0, featurePlain);
    code.SetCode("Old");
    code.SetIsTaxable(true, CBFunctor0());
    // The code is taxable and so of the right kind, but inactive, and that alone must keep it from
    // becoming the default.
    code.SetIsHidden(true);
    ASSERT_EQ(code.Save(), Result::ok);
    CCustomStyle idle(Make("Idle", CF_INVOICE), featurePlain);
    ASSERT_TRUE(EdListChangeActiveStatus(0, &idle, 0, setInactive));
    const ElementRef estimate(EL_CUSTOM_STYLE, Make("Mine", CF_ESTIMATE)),
        taxable = PrefGetPrefHandleRef()->GetDefaultTaxableCode();
    // Rows without a third value are expected to fail: a template for another form, an inactive
    // template, an inactive code, and a taxable code where a nontaxable one is wanted. An empty
    // reference fits, since that is how a preference is cleared.
    const struct {
        void (PrefsTag::*set)(const ElementRef&);
        ElementRef value;
        bool fits = false;
    } cases[] = {
        {&PrefsTag::SetInvoiceStyle, estimate},
        {&PrefsTag::SetInvoiceStyle, idle},
        {&PrefsTag::SetEstimateStyle, estimate, true},
        {&PrefsTag::SetEstimateStyle, ElementRef(EL_CUSTOM_STYLE), true},
        {&PrefsTag::SetDefaultTaxableCode, code},
        {&PrefsTag::SetDefaultNontaxableCode, taxable},
    };
    for (const auto& [set, value, fits] : cases) {
        const Util::Status status =
            PrefsChange([&](PrefsTag& preferences) { (preferences.*set)(value); });
        EXPECT_EQ(status.Succeeded(), fits) << value.GetRecNum() << status.GetMessage();
    }
}

TEST_F(TemplateTest, AFormStartsWithThePreferredTemplateOrTheFirstActiveOne) {
    CCustomStyle found(featurePlain);
    // Asks for the template that a form of this view would start with and leaves it in found, so
    // that a later check can see whether there was one at all.
    const auto name = [&](TViewType view) {
        return std::string(
            ELStyleGetDefaultForView(&found, view, styleFollowsPreferences).GetName());
    };
    const auto hide = [](const char* name) {
        CCustomStyle style = Find(name);
        EXPECT_TRUE(EdListChangeActiveStatus(0, &style, 0, setInactive));
    };
    Make("Zebra", CF_ESTIMATE);
    EXPECT_EQ(name(TVIEW_ESTIMATE), "Standard Estimate");
    ELStyleSetDefaultForView(TVIEW_ESTIMATE, Find("Zebra"), styleUsual);
    EXPECT_EQ(name(TVIEW_ESTIMATE), "Zebra");
    // The preference still names "Zebra", but an inactive template is passed over in favour of the
    // first active one. When both are inactive, the standard one is returned all the same.
    hide("Zebra");
    EXPECT_EQ(name(TVIEW_ESTIMATE), "Standard Estimate");
    hide("Standard Estimate");
    EXPECT_EQ(name(TVIEW_ESTIMATE), "Standard Estimate") << "better an inactive one than none";

    EXPECT_EQ(name(TVIEW_BILLPMTCREDITCARD), "Standard Bill Payment");
    EXPECT_TRUE(person.messages.empty());
    EXPECT_EQ(name(TVIEW_BILL), "");
    EXPECT_FALSE(found.IsValid());
    // "Zebra" is an inactive template for estimates and can't serve payments. The attempt is
    // reported and the preference stays empty.
    ELStyleSetDefaultForView(TVIEW_PAYMENT, Find("Zebra"), styleUsual);
    EXPECT_EQ(person.messages.size(), 2u);
    EXPECT_FALSE(PrefGetPrefHandleRef()->GetPaymentReceiptStyle().IsValid());
}

TEST_F(TemplateTest, AKindWithoutTemplatesGetsItsStandardOneOnce) {
    // The rows are removed behind the back of the loaded list, so the file must be reopened before
    // the list knows that invoices and sales orders have no template.
    ASSERT_TRUE(Db().Execute("DELETE FROM templates WHERE form_type IN (0, 6)").Succeeded());
    Reopen();
    EXPECT_OK(PrefsChange([](PrefsTag& prefs) { prefs.SetUoMFeature(1); }));
    for (const auto directive : {styleFollowsPreferences, styleTakesPreferences}) {
        // styleFollowsPreferences has the value 0 and takes the invoice; the other directive takes
        // the sales order. Each round therefore meets a kind whose template is still missing.
        const TViewType view = directive ? TVIEW_SALESORDER : TVIEW_INVOICE;
        CCustomStyle first(featurePlain), second(featurePlain);
        ELStyleGetDefaultForView(&first, view, directive);
        ASSERT_TRUE(first.IsValid());
        ELStyleGetDefaultForView(&second, view, directive);
        // The first request makes the template, and the second must find it instead of making
        // another.
        EXPECT_EQ(first.GetRecNum(), second.GetRecNum());
        EXPECT_TRUE(ReadLayout(first).fields.GetFieldByID(STYLE_UNIT)->printed);
        EXPECT_OK(PrefsChange([](PrefsTag& prefs) { prefs.SetSalesTaxEnabled(true); }));
        // The tax is switched on after the template was made. One that follows the preferences
        // prints it from then on; one that took them over at its making keeps what was true then.
        EXPECT_EQ(ReadLayout(first).fields.GetFieldByID(STYLE_SALES_TAX)->printed,
                  directive == styleFollowsPreferences);
        // Switched off again so that the second round also makes its template without the tax.
        EXPECT_OK(PrefsChange([](PrefsTag& prefs) { prefs.SetSalesTaxEnabled(false); }));
    }
}

TEST_F(TemplateTest, AllTemplatesAreLockedTogetherOrNone) {
    OtherUser ben(path);
    // Ben's lock on a single template is enough to refuse the whole list. The result is then null
    // and there is nothing to release.
    const DBMgr::LockKey key{DBMgr::LockKind::write, EL_CUSTOM_STYLE, 3};
    ASSERT_TRUE(ben.locks->Acquire(key, nullptr));
    EXPECT_EQ(LockEntireCustomStyleList(), nullptr);
    EXPECT_NE(LastMessage().find("Ben"), std::string::npos);
    ben.locks->Release(key);

    EdListWriteLockList* locks = LockEntireCustomStyleList();
    ASSERT_NE(locks, nullptr);
    EXPECT_FALSE(ben.locks->Acquire(key, nullptr));
    ReleaseEntireCustomStyleList(locks);
    EXPECT_TRUE(ben.locks->Acquire(key, nullptr));
    // While somebody holds the list lock, others can't add templates, so it has to be given back
    // together with the locks on the records.
    const DBMgr::LockKey list{DBMgr::LockKind::list, EL_CUSTOM_STYLE};
    EXPECT_TRUE(ben.locks->Acquire(list, nullptr)) << "nothing stays locked";
}

TEST(TemplateNames, GoOnFromCopyToCopy) {
    const std::string thirty(30, 'n');
    // The last case shows the shortening: "Copy of: " has 9 characters and 31 are allowed, which
    // leaves 22, so the first 8 of the 30 are dropped. A number too large to count on from starts
    // again at 2.
    const struct {
        std::string name;
        short longest;
        std::string next;
    } cases[] = {
        {"Invoice", 31, "Copy of: Invoice"},
        {"  Invoice", 31, "Copy of: Invoice"},
        {"Copy of: Invoice", 31, "Copy 2 : Invoice"},
        {"Copy 9 : Invoice", 31, "Copy 10 : Invoice"},
        {"Copy Shop", 31, "Copy 2 :"},
        {"Copy 99999999999 : x", 31, "Copy 2 : x"},
        {thirty, 31, "Copy of: " + thirty.substr(8)},
    };
    for (const auto& [name, longest, next] : cases) {
        char text[256];
        std::strcpy(text, name.c_str());
        EXPECT_TRUE(CreateDuplicateName(text, longest));
        EXPECT_EQ(text, next);
    }
    char text[256] = "Invoice";
    const auto log = Util::Ops::SetLogHandler([](int, int, const std::string&) {});
    // A limit of 200 or of 9 is refused, and the name passed in must come back unaltered.
    EXPECT_FALSE(CreateDuplicateName(text, 200));
    EXPECT_FALSE(CreateDuplicateName(text, 9));
    Util::Ops::SetLogHandler(log);
    EXPECT_STREQ(text, "Invoice");
}

TEST_F(TemplateTest, ACopyHasTheLayoutAndANameOfItsOwn) {
    CCustomStyle source = Find("Standard Statement");
    const std::unique_ptr<CFormStyle> layout(StyleNew(CF_STATEMENT, source, featurePlain));
    layout->GetLayout().title = "Your Account";
    ASSERT_EQ(layout->Save(), Result::ok);
    // There is nothing to choose for a statement, even with styleAsksForType, so a window that
    // comes up here is a failure.
    person.use = [](FormWinTag&) { ADD_FAILURE() << "copies of statements are statements"; };
    // The same source is copied twice. The first name is taken by the second round, and so the
    // count goes on to 2.
    for (const char* name : {"Copy of: Standard Statement", "Copy 2 : Standard Statement"}) {
        const std::unique_ptr<CCustomStyle> copy(
            DuplicateStyleReturnStyle(&source, CF_STATEMENT, styleAsksForType));
        ASSERT_TRUE(copy);
        EXPECT_STREQ(copy->GetName(), name);
        EXPECT_FALSE(copy->GetIsPredefined());
        EXPECT_EQ(ReadLayout(*copy).title, "Your Account");
    }

    person.use = [](FormWinTag& form) {
        // An invoice can be copied as another kind. The window blocks or hides choices that don't
        // apply, and clicking 15602 makes the copy a credit memo.
        EXPECT_FALSE(FormWinGetObjHandle(&form, 15605)->enabled);
        EXPECT_FALSE(FormWinGetObjHandle(&form, 15607)->shown) << "there are no sales orders";
        form.Click(15602);
        form.Click(buttonOK);
    };
    EXPECT_TRUE(Choose(menuDuplicateTemplate, Find("Standard Invoice").GetRecNum()));
    EXPECT_EQ(Find("Copy of: Standard Invoice").GetStyleView(), CF_CREDIT_MEMO);

    const int before = source.GetList()->GetTotUsed();
    {
        // From here on a copy is tried under three obstacles: a commit that fails, the list locked
        // by Ben, and a feature that isn't approved. Each must return null, and the count taken
        // before must still hold at the end.
        FailingCommits diskFull;
        EXPECT_EQ(DuplicateStyleReturnStyle(&source, CF_STATEMENT, styleSameType), nullptr);
        EXPECT_EQ(LastMessage(), "The disk is full.");
    }
    OtherUser ben(path);
    const DBMgr::LockKey list{DBMgr::LockKind::list, EL_CUSTOM_STYLE};
    ASSERT_TRUE(ben.locks->Acquire(list, nullptr));
    EXPECT_EQ(DuplicateStyleReturnStyle(&source, CF_STATEMENT, styleSameType), nullptr);
    EXPECT_NE(LastMessage().find("Ben"), std::string::npos);
    ben.locks->Release(list);
    // Refuses one feature and lets the others pass. It stays subscribed until the end of the test,
    // so nothing that needs this approval can follow it.
    struct Refusal : Approve<ApproveLaunchFeature> {
        void OnApprove(Util::Status& status, const ApproveLaunchFeature* asked) override {
            if (asked->m_feature == 1007) status = Util::Status(Result::fail, "");
        }
    } refusal;
    EXPECT_EQ(DuplicateStyleReturnStyle(&source, CF_STATEMENT, styleSameType), nullptr);
    EXPECT_EQ(source.GetList()->GetTotUsed(), before);
}

TEST_F(TemplateTest, IsDesignedFromTheList) {
    const auto enter = [](FormWinTag& form, short object, const char* text) {
        EXPECT_EQ(form.Enter(object, FormValue(text)), Result::ok);
    };
    person.use = [&](FormWinTag& form) {
        // A new template takes two windows. The first asks for the kind and is answered here; the
        // function is then called again for the window with the design.
        if (form.id == 15600) {
            form.Click(15606);
            form.Click(buttonOK);
            return;
        }
        EXPECT_EQ(FormWinGetObjHandle(&form, 12302)->GetText(), "New Estimate Template");
        enter(form, 12302, "  ");
        // Click answers true while the window stays open, so every refusal can be followed by
        // another try in the same window.
        EXPECT_TRUE(form.Click(buttonOK)) << "a template needs a name";
        // Names are compared without regard to case, so this collides with "Standard Invoice".
        enter(form, 12302, "standard invoice");
        EXPECT_TRUE(form.Click(buttonOK)) << "the name is in use";
        enter(form, 12302, "Offer");
        enter(form, 12304, "Our\tOffer");
        EXPECT_TRUE(form.Click(buttonOK)) << "the design couldn't be read again";
        enter(form, 12304, "Our Offer");
        form.Click(12305);
        TeskTableTag& fields = *FormWinGetObjHandle(&form, 12306)->rows;
        EXPECT_EQ(fields.Enter(0, 12308, "My\tday"), Result::ok);
        EXPECT_TRUE(form.Click(buttonOK));
        EXPECT_EQ(fields.Enter(0, 12308, "Day"), Result::ok);
        EXPECT_EQ(fields.Enter(0, 12309, std::int64_t{0}), Result::ok);
        // A value that is neither yes nor no is refused and leaves the field as it was, which is
        // why the date is still printed further down.
        EXPECT_EQ(fields.Enter(0, 12310, "perhaps"), Result::invalidArgument);
        EXPECT_FALSE(form.Click(buttonOK));
    };
    EXPECT_TRUE(Choose(menuNew));
    // One message for each refused OK: the blank name, the name in use, the tab in the title and
    // the tab in the title of a field.
    EXPECT_EQ(person.messages.size(), 4u);
    const CCustomStyle offer = Find("Offer");
    EXPECT_EQ(offer.GetStyleView(), CF_ESTIMATE);
    const FormLayout layout = ReadLayout(offer);
    EXPECT_EQ(layout.title, "Our Offer");
    EXPECT_TRUE(layout.landscape);
    const StyleField& date = layout.fields.m_fields[0];
    EXPECT_EQ(date.title, "Day");
    EXPECT_TRUE(date.printed && !date.onScreen);

    person.use = [&](FormWinTag& form) {
        enter(form, 12302, "Lost");
        form.Click(buttonCancel);
    };
    EXPECT_TRUE(Choose(menuEdit, offer.GetRecNum()));
    EXPECT_FALSE(Find("Lost").IsValid());
    const CCustomStyle standard = Find("Standard Estimate");
    person.use = [](FormWinTag& form) { form.Click(buttonOK); };
    EXPECT_TRUE(Choose(menuEdit, standard.GetRecNum()));
    person.use = [&](FormWinTag& form) {
        EXPECT_FALSE(FormWinGetObjHandle(&form, 12302)->enabled) << "it came with the company";
        // The name of a standard template is locked, but making it inactive is still allowed.
        form.Click(12303);
        form.Click(buttonOK);
    };
    EXPECT_TRUE(Choose(menuEdit, standard.GetRecNum()));
    EXPECT_TRUE(Find("Standard Estimate").GetIsHidden());

    OtherUser ben(path);
    // With the template locked by Ben, the window must not even open; the message names him
    // instead.
    ASSERT_TRUE(
        ben.locks->Acquire({DBMgr::LockKind::write, EL_CUSTOM_STYLE, offer.GetRecNum()}, nullptr));
    person.use = [](FormWinTag&) { ADD_FAILURE() << "somebody else is at it"; };
    Choose(menuEdit, offer.GetRecNum());
    EXPECT_NE(LastMessage().find("Ben"), std::string::npos);
}

TEST_F(TemplateTest, WhatNobodyHasChosenFollowsThePreferences) {
    const CCustomStyle standard = Find("Standard Estimate");
    const auto design = [&](const std::function<void(FormWinTag&)>& change) {
        // Captures the change by value, since person.use keeps the function beyond the call that
        // passed it in.
        person.use = [=](FormWinTag& form) {
            change(form);
            form.Click(buttonOK);
        };
        EXPECT_TRUE(Choose(menuEdit, standard.GetRecNum()));
    };
    // Sets the preference for sales tax and reads the layout anew, giving the print flags of the
    // two tax fields: first the one for STYLE_TAX, then the one for STYLE_SALES_TAX.
    const auto areTaxesPrinted = [&](bool areUsed) {
        Prefer([=](PrefsTag& preferences) { preferences.SetSalesTaxEnabled(areUsed); });
        FormFieldManager fields = ReadLayout(standard).fields;
        return std::pair(fields.GetFieldByID(STYLE_TAX)->printed,
                         fields.GetFieldByID(STYLE_SALES_TAX)->printed);
    };
    // Changes the title alone. Saving the design must not pin down the fields that nobody touched,
    // so both taxes still turn up when the preference is switched on.
    design([](FormWinTag& form) { form.Enter(12304, "Our Offer"); });
    EXPECT_EQ(areTaxesPrinted(true), std::pair(true, true));
    design([&](FormWinTag& form) {
        const auto fields = ReadLayout(standard).fields.m_fields;
        // The table is entered by row number, so the row is looked up by the id of the field
        // instead of relying on its place.
        const auto row = std::ranges::find(fields, short{STYLE_SALES_TAX}, &StyleField::id);
        FormWinGetObjHandle(&form, 12306)
            ->rows->Enter(static_cast<int>(row - fields.begin()), 12310, std::int64_t{0});
    });
    EXPECT_EQ(areTaxesPrinted(false), std::pair(false, false));
    // The field that somebody switched off stays off, while its neighbour, never touched, goes on
    // following the preference.
    EXPECT_EQ(areTaxesPrinted(true), std::pair(true, false)) << "somebody has hidden it";
    EXPECT_EQ(ReadLayout(standard).title, "Our Offer");
}

TEST_F(TemplateTest, AnotherUserMayTakeItsNameWhileItIsDesigned) {
    const int mine = Make("Mine", CF_INVOICE), bens = Make("Ben's", CF_INVOICE);
    OtherUser ben(path);
    person.use = [&](FormWinTag& form) {
        constexpr short nameField = 12302;
        EXPECT_EQ(form.Enter(nameField, "Offer"), Result::ok);
        // Writes past this program's list, on Ben's own connection. The change number is set above
        // the highest one in the table, which is how the list can tell that the row is newer than
        // what it has loaded.
        EXPECT_OK(ben.database->Execute(
            "UPDATE templates SET name = 'Offer', change = (SELECT MAX(change) + 1 FROM templates) "
            "WHERE recnum = " +
            std::to_string(bens)));
        // The name was free when it was entered, so it has to be judged again on saving. The
        // window stays open and a different name can still be given.
        EXPECT_TRUE(form.Click(buttonOK));
        EXPECT_EQ(LastMessage(), "Another template has this name. Enter another one.");
        EXPECT_EQ(form.Enter(nameField, "Our offer"), Result::ok);
        EXPECT_FALSE(form.Click(buttonOK)) << LastMessage();
    };
    EXPECT_TRUE(Choose(menuEdit, mine));
    EXPECT_EQ(Find("Our offer").GetRecNum(), mine);
    EXPECT_EQ(Find("Offer").GetRecNum(), bens);
}

TEST_F(TemplateTest, AnotherTryToSaveLeavesTheLayoutsOfOthersAlone) {
    // Starts from an empty template and a layout that has never been stored, so the first
    // successful save has to add both.
    const std::unique_ptr<CFormStyle> style(
        StyleNew(CF_INVOICE, CCustomStyle(featurePlain), featurePlain));
    style->SetUpNew("Late", false, false);
    style->GetLayout().title = "Late";
    OtherUser ben(path);
    const DBMgr::LockKey list{DBMgr::LockKind::list, EL_CUSTOM_STYLE};
    ASSERT_TRUE(ben.locks->Acquire(list, nullptr));
    EXPECT_EQ(style->Save(), ListResult::noWriteLock);
    ben.locks->Release(list);
    // This template is stored between the two tries and may get the very layout number that the
    // failed save was about to use. The second try must therefore not hold on to that number, or
    // it would overwrite the layout of "Early".
    const int early = Make("Early", CF_INVOICE);
    EXPECT_EQ(style->Save(), Result::ok);
    EXPECT_EQ(ReadLayout(CCustomStyle(early, featurePlain)).title, "Invoice");
    EXPECT_EQ(ReadLayout(Find("Late")).title, "Late");
}

TEST_F(TemplateTest, ARepairLeavesTheLayoutsOfOthersAlone) {
    EdListTag* list = GetCustomStyleListPtr();
    const int letter = Make("Letter", CF_INVOICE);
    const std::unique_ptr<CFormStyle> late(
        StyleNew(CF_INVOICE, CCustomStyle(letter, featurePlain), featurePlain));
    late->GetLayout().title = "Late";
    ASSERT_EQ(late->Save(), Result::ok);
    // The layout of an invoice can't be read as that of an estimate, but another invoice may share
    // it.
    for (const char* damaged : {"Standard Estimate", "Standard Invoice"}) {
        // Points the damaged template at the layout of "Letter", so that two templates share one.
        // Reopening makes the list read this from the file.
        EXPECT_OK(
            Db().Execute("UPDATE templates SET layout_id = (SELECT layout_id FROM templates"
                         " WHERE name = 'Letter') WHERE name = '" +
                         std::string(damaged) + "'"));
        Reopen();
        EXPECT_EQ(EdListVerify(list, false), 2) << damaged;
        EXPECT_EQ(EdListVerify(list, true), 0) << damaged;
        Reopen();
        EXPECT_EQ(EdListVerify(list, false), 0) << damaged;
        EXPECT_EQ(ReadLayout(Find("Letter")).title, "Late");
        // The repair has to give the damaged template a layout of its own. Mending the shared one
        // in place would have changed "Letter" as well, whose title must still be "Late".
        EXPECT_NE(Find("Letter").GetStyleRecNum(), Find(damaged).GetStyleRecNum());
    }
}

TEST_F(TemplateTest, ANewNameIsTheFirstThatNoTemplateHas) {
    // "New Invoice Template" is taken by a credit memo, which shows that names are unique across
    // the kinds and not just within one. A number that is no form gives a name without a kind.
    const struct {
        short form;
        const char* name;
    } cases[] = {{CF_BUILD_ASSEMBLY, "New Build Assembly Template"},
                 {CF_INVOICE, "Copy of: New Invoice Template"},
                 {77, "New Template"}};
    Make("New Invoice Template", CF_CREDIT_MEMO);
    for (const auto& [form, expected] : cases) {
        char* name = MakeDefaultStyleName(form);
        EXPECT_STREQ(name, expected);
        // The text is allocated by the memory manager and belongs to the caller, who must free it
        // there and not with delete.
        Util::GetMemoryManager().Free(name);
    }
}

TEST_F(TemplateTest, ANewNameIsJudgedAsItWouldBeStored) {
    const std::string longest(31, 'x');
    Make(longest.c_str(), CF_INVOICE);
    const int own = Make("Own", CF_INVOICE), standard = Find("Standard Invoice").GetRecNum();
    // A name is cut and trimmed before it is compared: 31 times x and a y is cut to the 31 that
    // another template already has, and spaces around a name don't make it a new one. Three spaces
    // leave nothing.
    const struct {
        int style;
        std::string name;
        const char* said;
    } cases[] = {{own, longest + "y", "Another template has this name"},
                 {own, "  Standard Invoice ", "Another template has this name"},
                 {own, "   ", "needs a name"},
                 {standard, "Mine", "keeps its name"}};
    const std::string before = Names(GetCustomStyleListPtr());
    for (const auto& [style, name, said] : cases) {
        person.messages.clear();
        RenameTemplate(CCustomStyle(style, featurePlain), name.c_str(), CF_INVOICE, nullptr);
        EXPECT_NE(LastMessage().find(said), std::string::npos) << name;
        EXPECT_EQ(Names(GetCustomStyleListPtr()), before) << name;
    }
}

TEST_F(TemplateTest, IsChosenAndRenamedAndDeletedInAWindow) {
    Make("First", CF_INVOICE);
    const int second = Make("Second", CF_INVOICE);
    CCustomStyle style(second, featurePlain);
    const auto text = [](FormWinTag& form, short object) {
        return FormWinGetObjHandle(&form, object)->GetText();
    };
    person.use = [&](FormWinTag& form) {
        EXPECT_EQ(text(form, 15663), "Second");
        // Some commands of the list still work while this window is up, but starting a new
        // template is refused until it is closed.
        EXPECT_TRUE(Choose(menuShowInactive));
        EXPECT_FALSE(Choose(menuNew)) << "one thing after the other";
        EXPECT_NE(text(form, 15667).find("Balance Due:"), std::string::npos) << "the preview";
        EXPECT_EQ(form.Enter(15661, FormValue("Standard Invoice")), Result::ok);
        EXPECT_FALSE(FormWinGetObjHandle(&form, 15663)->enabled);
        EXPECT_EQ(form.Enter(15661, FormValue("First")), Result::ok);
        // Differs from "Second" by case alone and so counts as taken; the field goes back to the
        // old name. The same happens with an empty text.
        form.Enter(15663, FormValue("second"));
        EXPECT_EQ(text(form, 15663), "First") << "the name is in use";
        form.Enter(15663, FormValue(""));
        EXPECT_EQ(text(form, 15663), "First");
        form.Enter(15663, FormValue("FIRST"));
        EXPECT_EQ(text(form, 15663), "FIRST") << "it may get its own name";
        // The copy is chosen as soon as it is made, so the deletion that follows hits the copy and
        // not "FIRST". Afterwards nothing is chosen until a name is entered.
        form.Click(15662);
        EXPECT_EQ(text(form, 15661), "Copy of: FIRST");
        person.clicks = {"&Yes"};
        form.Click(15665);
        EXPECT_EQ(text(form, 15661), "");
        form.Enter(15661, FormValue("FIRST"));
        form.Click(buttonOK);
    };
    EXPECT_EQ(SelectStyleWindow(nullptr, CF_INVOICE, &style, nullptr), buttonOK);
    EXPECT_STREQ(style.GetName(), "FIRST");
    EXPECT_FALSE(Find("Copy of: FIRST").IsValid());

    // The caller's template goes, and the window is put away with another one chosen.
    person.use = [&](FormWinTag& form) {
        // The caller's template is "FIRST" at this point, and it is deleted for good even though
        // the window is cancelled later. The caller can't be handed back a template that is gone,
        // so it gets the one that was chosen last.
        person.clicks = {"&Yes"};
        form.Click(15665);
        form.Enter(15661, FormValue("Second"));
        form.Click(buttonCancel);
    };
    EXPECT_EQ(SelectStyleWindow(nullptr, CF_INVOICE, &style, nullptr), buttonCancel);
    EXPECT_EQ(style.GetRecNum(), second);

    WhatWasSaid();
    SelectStyleTag only;
    only.form = CF_ESTIMATE;
    only.style = Find("Standard Estimate");
    // The last template of a kind may not be deleted, and the choice must still point to it
    // afterwards.
    DeleteTemplate(&only);
    EXPECT_NE(LastMessage().find("the only one"), std::string::npos);
    EXPECT_TRUE(only.style.IsValid());
}

TEST_F(TemplateTest, AlignsThePrinterForAChosenTemplate) {
    const int mine = Make("Mine", CF_ESTIMATE);
    int forms = 0;
    person.use = [&](FormWinTag& form) {
        ++forms;
        // The first window chooses the template, the second takes the distances. In the second,
        // 101 is refused and keeps the window open, and -12 is accepted, so distances may be
        // negative.
        if (form.id == 15670) {
            EXPECT_EQ(form.Enter(15671, FormValue("Mine")), Result::ok);
        } else {
            form.Enter(12322, FormValue("101"));
            EXPECT_TRUE(form.Click(buttonOK)) << "that is too far";
            form.Enter(12322, FormValue("-12"));
        }
        form.Click(buttonOK);
    };
    ELStyleAlign(CF_ESTIMATE, nullptr);
    EXPECT_EQ(forms, 2);
    EXPECT_EQ(ReadLayout(CCustomStyle(mine, featurePlain)).right, -12);
    ELStyleAlign(CF_INVOICE, nullptr);
    // Just one more window than before: the choice is skipped for invoices and the distances are
    // asked for at once.
    EXPECT_EQ(forms, 3) << "there is only one to choose from";
}

// A form of the application, which notes its template.
struct EstimateForm : OVCommand {
    // Keeps a reference to the caller's variable, which must live as long as the command is
    // registered.
    explicit EstimateForm(long& style) : OVCommand("ovw:estimate", "", ""), m_style(style) {}
    ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
        return arguments.GetLong("Template", m_style) ? Result::ok : Result::fail;
    }
    long& m_style;
};

TEST_F(TemplateTest, OpensTheFormOfItsKind) {
    // Static because the command stays with OVCommands after this test and refers to it.
    static long opened = 0;
    OVCommands.Add(new EstimateForm(opened));
    const int estimate = Find("Standard Estimate").GetRecNum();
    EXPECT_TRUE(Choose(menuOpenForm, estimate));
    EXPECT_EQ(opened, estimate);
    // A template without a record has no form to open, and the answer is 0.
    EXPECT_EQ(CCustomStyle(0, featurePlain).OpenForm(), 0);
    EXPECT_TRUE(Choose(menuOpenForm, Find("Standard Invoice").GetRecNum()));
    EXPECT_NE(LastMessage().find("couldn't open it"), std::string::npos) << "no such form";
}

TEST_F(TemplateTest, TheTemplatesPageGoesToTheBrowserThatIsThere) {
    std::string shown;
    // Makes a browser that notes its name and the address and then answers as told. The name and
    // the result are captured by value, as the function outlives this call.
    const auto answer = [&](const char* browser, ResultCode result) {
        return [&shown, browser, result](const std::string& address) {
            shown += browser + address + " ";
            return result;
        };
    };
    EXPECT_EQ(ELLaunchTemplatesPage(stylePage), 1) << "no browser";
    SetBrowserWindow(answer("window:", Result::ok));
    // The address for this choice is empty, so the notes below hold nothing but the names of the
    // browsers.
    EXPECT_EQ(ELLaunchTemplatesPage(static_cast<StyleTemplatesChoices>(3)), 0);
    SetEmbeddedBrowser(answer("embedded:", Result::fail));
    EXPECT_EQ(ELLaunchTemplatesPage(static_cast<StyleTemplatesChoices>(3)), 0);
    SetEmbeddedBrowser(answer("embedded:", Result::ok));
    EXPECT_EQ(ELLaunchTemplatesPage(static_cast<StyleTemplatesChoices>(3)), 0);
    // The four entries come from three calls: the window alone, then the embedded browser that
    // fails and hands over to the window, then the embedded one that succeeds and leaves the
    // window out.
    EXPECT_EQ(shown, "window: embedded: window: embedded: ");
    // Both functions refer to the local variable shown and must be removed before it goes.
    SetEmbeddedBrowser({});
    SetBrowserWindow({});
}

TEST_F(TemplateTest, AnEditionMayLackTheYoungestKinds) {
    // The switches are static; true comes last so that the tests after this one have both kinds
    // again.
    for (const bool hasThem : {false, true}) {
        CPaymentReceiptStyle::s_isEnabled = CBillPaymentStyle::s_isEnabled = hasThem;
        int seen = 0;
        person.use = [&](FormWinTag& form) {
            ++seen;
            // The same function answers both sorts of window, and object 15668 tells them apart:
            // it exists in the window that chooses a template and not in the one that chooses a
            // kind.
            if (const FormObjTag* download = form.Find(15668)) {
                EXPECT_EQ(download->IsShown(), !hasThem);
            } else {
                EXPECT_EQ(form.Find(15609)->IsShown(), hasThem);
                EXPECT_EQ(form.Find(15610)->enabled, hasThem);
            }
            form.Click(buttonCancel);
        };
        SelectStyleType(nullptr, -1);
        CCustomStyle none(featurePlain);
        SelectStyleWindow(nullptr, CF_PAYMENT_RECEIPT, &none, nullptr);
        SelectStyleWindow(nullptr, CF_BILL_PAYMENT, &none, nullptr);
        EXPECT_EQ(seen, 3);
    }
}

TEST_F(TemplateTest, AnswersForItsWindow) {
    EdListTag* list = GetCustomStyleListPtr();
    CustomStyleType record;
    record.styleView = CF_STATEMENT;
    // The values are passed as numbers or as the address of the record, depending on the message.
    // Some messages are plain numbers, hence the cast and SendUnchecked below.
    const struct {
        int message;
        ListData lData1, lData2;
        std::int64_t answer;
    } cases[] = {
        {ELMSG_QUERY_LIST_EMPTY, 0, 0, 3},
        {ELMSG_GET_COLUMN_WIDTH, 0, 0, 150},
        {ELMSG_MAP_COLUMN_TO_FIELD, 0, 1, 29},
        {ELMSG_MAP_COLUMN_TO_FIELD, 0, 4, 0},
        {ELMSG_GET_RECORD_KEY, 2, &record, 5},
        {ELMSG_GET_RECORD_KEY, 3, &record, 0},
        {ELMSG_GET_RECORD_FLAGS, &record, 0, 0},
        {33, 0, 0, 1},
        {57, 0, 0, 3070},
        {ELMSG_ORVA_REPORT, 0, 0, 0},
    };
    for (const auto& [message, lData1, lData2, answer] : cases) {
        EXPECT_EQ(list->SendUnchecked(static_cast<EdProcMsgType>(message), 0, lData1, lData2),
                  answer)
            << message;
    }
    char text[256];
    list->Send(ELMSG_GET_COLUMN_TITLE, 0, 3, text);
    EXPECT_STREQ(text, "-");

    EdListWindow* window = OpenList();
    window->m_selected = Find("Standard Payment Receipt").GetRecNum();
    const MenuInfo* menu = window->GetMenu();
    // Searches the menu afresh on every call. The pointer was taken once, and the later call of
    // GetMenu brings the same menu up to date for the newly selected template.
    const auto isEnabled = [&](int command) {
        return std::ranges::any_of(menu->m_items, [=](const MenuInfo::Item& item) {
            return item.command == command && item.enabled;
        });
    };
    EXPECT_TRUE(isEnabled(menuExportTemplate));
    EXPECT_FALSE(isEnabled(menuDownloadTemplates)) << "there are none for receipts";
    window->m_selected = Find("Standard Invoice").GetRecNum();
    window->GetMenu();
    EXPECT_TRUE(isEnabled(menuDownloadTemplates));
}

}  // namespace
