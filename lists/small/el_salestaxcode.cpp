// The edit-list side of sales tax codes.
#include <algorithm>

#include "lists/items/tax_items.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/basekit/text.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/criteria.h"
#include "platform/seedbank/seedbank_access.h"
#include "platform/toolbench/bit_map.h"
#include "platform/toolbench/seedbank_cached_values.h"

namespace {

using namespace TaxCodeForm;

// What reports select codes by: all non-taxable ones, all taxable ones, or a single one.
constexpr int nonTaxableNode = 3, firstCodeNode = 6;

// Adapts the general list procedure to sales tax codes. SalesTaxCodeProc answers the messages
// about titles, texts, report criteria and menus, in some cases after running usual, and leaves
// the rest to SmallListProcedure. Report criteria are node numbers: 3 stands for the non-taxable
// codes, 4 for the taxable ones, and 6 and up for a single code. CombineNodes intersects two of
// them, and ELMSG_FILL_CRITERIA_BITS turns a group into marked records.
constexpr ListResultText results[] = {
    {ListResult::nameEmpty, Strings::refusals, 504, codeField},
    {ListResult::nameExists, Strings::refusals, 505, codeField},
    {TaxCodeResult::defaultInactive, Strings::refusals, isDefaultTaxCode, codeField},
    {TaxCodeResult::otherKind, Strings::refusals, 506, codeField},
    {TaxCodeResult::defaultToInactive, Strings::refusals, 510, codeField},
    {TaxCodeResult::inUse, Strings::refusals, 508, codeField},
    {TaxCodeResult::itemOfNonTaxable, Strings::furtherRefusals, 1937, codeField},
    {TaxCodeResult::noItem, Strings::furtherRefusals, 1952, codeField},
    {TaxCodeResult::cannotMerge, Strings::refusals, 1955},
    {TaxItemResult::notTaxItem, Strings::furtherRefusals, 1908, codeField},
    {TaxItemResult::notForPurchases, Strings::furtherRefusals, 1909, codeField},
    {TaxItemResult::forPurchases, Strings::furtherRefusals, 1910, codeField},
    {TaxItemResult::notPercentage, Strings::furtherRefusals, 1911, codeField},
    // Answered by other modules.
    {ForeignResult(0x80040703), Strings::refusals, 768},
    {ForeignResult(0x8004070C), Strings::moreRefusals, 1820, 0, reviewCopyHelp},
};

// The separator decides the use: a space gives the one-line element text, a tab gives copied text
// that falls into three columns.
std::string Describe(const CSalesTaxCode& code, const std::string& between) {
    return code.GetName() + between + code.GetDesc() + between +
           (code.GetIsTaxable() ? "Taxable" : "Non-Taxable");
}

// Finds the narrower of two selections. False when no code belongs to both.
bool CombineNodes(int a, int b, int& both) {
    // Single codes have higher numbers than the groups, so the larger number is the narrower
    // selection.
    const int narrower = std::max(a, b), wider = std::min(a, b);
    if (a != b) {
        // Two different nodes can only overlap when one is a group and the other a single code.
        // Groups 3 and 4 fail the first test, as 4 is below 6; codes 7 and 8 fail the second, as 7
        // isn't.
        if (narrower < firstCodeNode || wider >= firstCodeNode) return false;
        // Record numbers start at 1, so node 6 is record 1 and node 8 is record 3.
        const CSalesTaxCode code(narrower - firstCodeNode + 1, featurePlain);
        // Group 3 gives 0 and group 4 gives 1, to be compared with the taxable flag. For nodes 4
        // and 8, record 3 has to be taxable, and then both becomes 8. On a mismatch both is left
        // as it was.
        if (code.GetIsTaxable() != wider - nonTaxableNode) return false;
    }
    both = narrower;
    return true;
}

void InitTaxInformation(FormWinTag* form) {
    const bool extended = SeedbankCachedValues::UsingExtendedTaxModel();
    // Stands before the early return because the group must also be hidden when the extended model
    // is off.
    Show(form, extended, CSalesTaxCode::taxInformation);
    if (!extended) return;
    constexpr short taxItems = 18;
    FormObjTag* purchases = FormWinGetObjHandle(form, purchaseTaxItem);
    // Each picker gets the same view of tax items and then its own filter, so that one offers
    // items for purchases and the other items for sales.
    FOEditChangeView(purchases, taxItems, 0);
    FOEditAddFilter(purchases, new ItemPurchaseTaxItemCustomFilter(1));
    FormObjTag* sales = FormWinGetObjHandle(form, salesTaxItem);
    FOEditChangeView(sales, taxItems, 0);
    FOEditAddFilter(sales, new ItemSalesTaxItemCustomFilter(1));
    Util::TString term;
    // If no term is found, the button keeps the title that the form came with.
    if (Seedbank::SeedbankAccess::LookupValue("NonTaxableTerm", term)) {
        FormWinSetObjTitle(form, nonTaxable, term.c_str());
    }
}

class ElSalesTaxCodeComponent : public ListComponent<CSalesTaxCode> {
  public:
    explicit ElSalesTaxCodeComponent(EdListTag* list) : ListComponent(list, 1) {}

    // The description is declared one character shorter than its array, which leaves room for the
    // closing zero.
    bool InitEntries() override {
        return Declare({
            Hidden(1),
            Itself(2),
            Name(3, 135),
            {.field = 4,
             .type = dictText,
             .at = DICT_MEMBER(description),
             .width = sizeof(Record::description) - 1,
             .label = 8},
            {.field = 5,
             .type = dictBit,
             .at = DICT_MEMBER(taxable),
             .pickList = marked,
             .label = 25},
            Created(6),
            Modified(7),
            ToBeDeleted(8),
        });
    }
};

}  // namespace

const SmallListInfo CSalesTaxCode::info = {
    .form = 2100,
    .nameField = codeField,
    .hiddenField = inactiveBox,
    .shift = {.forNew = false, .offset = -17, .objects = {inactiveBox}},
    .listTitle = 24,
    .newTitle = 93,
    .editTitle = 94,
    .columnTitles = {138, 139},
    .width = 250,
    .columnFields = {1, 67, 3, 8},
    .menu = 170,
    .listWindow = 15025,
    .filterChoices = 3025,
    .dictionary = 27,
    .component = 8,
    .elementLabel = 114,
    .dumpTag = "SalesTaxCodeObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
    .offers = {.own = menuPrintElement},
    .extraWidths = {40, 176},
    .description = 5,
    .helpFlags = 0,
    .results = results,
    .explainsReviewCopy = false,
};

std::int64_t SalesTaxCodeProc(EdListTag* list, short view, EdProcMsgType message,
                              std::int64_t lData1, std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CSalesTaxCode> call{list, view, message, lData1, lData2, lData3};
    const auto usual = [&] {
        return SmallListProcedure<CSalesTaxCode, ElSalesTaxCodeComponent>(call);
    };
    switch (message) {
        case ELMSG_INIT_EDIT_FORM:
            // The general set-up comes first, so that it can't overwrite the visibility, views and
            // filters set next.
            usual();
            InitTaxInformation(call.Form());
            return 0;
        case ELMSG_SET_FORM_TITLE:
            usual();
            // There may be no edited element, and then only the usual title is set.
            if (const auto* edited = call.Edited()) edited->EnableTaxInformation(call.Form());
            return 0;
        case ELMSG_GET_COLUMN_TITLE: {
            constexpr int separator = 5, beforeFurther = 137;
            // The first two titles come from the settings table, as 138 and 139. The later ones go
            // on from there: column 3 takes 137 + 3 = 140 and column 6 takes 143, while column 5
            // shows a dash and leaves 142 unused here.
            if (call.Number() <= 2) return usual();
            if (call.Number() == separator) return call.AnswerText("-");
            GetIndStringC(GetOVWinInstance(), Strings::columnTitles,
                          beforeFurther + static_cast<int>(call.Number()), call.Buffer());
            return 0;
        }
        case ELMSG_LIST_COMMAND:
            if (call.Command()->id != menuMakeInactive) return usual();
            // The command to make a code inactive doesn't reach usual. It becomes a question to
            // the list, for which the next case has the answer, and any result but 0 is turned
            // into 1.
            return list->Send(ELMSG_REFUSE_INACTIVE, 0, call.Element()) != 0;
        case ELMSG_REFUSE_INACTIVE:
            return EdListKeepsActive(*call.Element());
        case ELMSG_GET_ELEMENT_VIEW:
            // Without a pointer to a view number, the view that came with the message is kept.
            return call.Shorts() ? *call.Shorts() : view;
        case ELMSG_GET_ELEMENT_TEXT:
            return ListData(CatStrings({Describe(*call.Element(), " ").c_str()}));
        case ELMSG_COPY_ELEMENT_NAME:
            return call.AnswerText(Describe(*call.Element(), "\t"));
        case ELMSG_AND_CRITERIA:
            // The answer is inverted: 0 means that the combined criterion was written, 1 that the
            // two selections have no code in common.
            return !CombineNodes(call.Criterion()->code, call.SecondCriterion()->code,
                                 call.CombinedCriterion()->code);
        case ELMSG_FILL_CRITERIA_BITS:
            // The callback returns false even for a match, so that the walk goes on and marks all
            // the codes of the group rather than stopping at the first.
            AnyElement<CSalesTaxCode>(0, [&](const CSalesTaxCode& each) {
                // Node 3 gives 0 and so picks the non-taxable codes, node 4 gives 1 and picks the
                // taxable ones. The bits are numbered by record.
                if (each.GetIsTaxable() == call.Criterion()->code - nonTaxableNode) {
                    SetBitN(call.Bits(), each.GetRecNum());
                }
                return false;
            });
            return 0;
        case ELMSG_TYPES_MATCH:
            return static_cast<int>(lData1) == static_cast<int>(lData2);
        case ELMSG_GET_RECORD_KEY:
            return call.AnswerView([](const auto& place) { return place.taxable; });
        case ELMSG_CREATE_DEFAULT_ELEMENTS:
            CreateDefaultSalesTaxCodes();
            return 0;
        case ELMSG_ENABLE_MENU:
            // Runs first, so that the commands enabled below stay enabled whatever the general
            // handling does to the menu. Menus other than that of this list are left as usual made
            // them.
            usual();
            if (const auto* state = call.Menu(); state->m_menuId == CSalesTaxCode::info.menu) {
                for (const int command : {menuInvoice, menuSalesReceipt, menuCreditMemo,
                                          menuPaySalesTax, menuAdjustSalesTax}) {
                    GlueEnableMenuItem(state->m_menu, command);
                }
            }
            return 0;
        // The handle is tested before it is used: without preferences, sales tax counts as
        // switched off.
        case ELMSG_QUERY_LIST_ENABLED:
            *call.Byte() = PrefGetPrefHandleRef() && PrefGetPrefHandleRef()->GetSalesTaxEnabled();
            return 1;
        default:
            return usual();
    }
}
