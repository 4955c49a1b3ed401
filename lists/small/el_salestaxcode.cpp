// The edit-list side of sales tax codes.
#include <algorithm>

#include "lists/items/tax_items.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/basekit/text.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/list_window.h"
#include "platform/seedbank/seedbank_access.h"
#include "platform/toolbench/bit_map.h"
#include "platform/toolbench/seedbank_cached_values.h"

namespace {

using namespace TaxCodeForm;

// The message that the code is one of the company's defaults.
constexpr int isDefault = 1379;

// What reports select codes by: all non-taxable ones, all taxable ones, or a single one.
constexpr int nonTaxableNode = 3, firstCodeNode = 6;

constexpr ListResultText results[] = {
    {ListResult::nameEmpty, 2000, 504, codeField},
    {ListResult::nameExists, 2000, 505, codeField},
    {TaxCodeResult::defaultInactive, 2000, 1379, codeField},
    {TaxCodeResult::otherKind, 2000, 506, codeField},
    {TaxCodeResult::defaultToInactive, 2000, 510, codeField},
    {TaxCodeResult::inUse, 2000, 508, codeField},
    {TaxCodeResult::itemOfNonTaxable, 2003, 1937, codeField},
    {TaxCodeResult::noItem, 2003, 1952, codeField},
    {TaxCodeResult::cannotMerge, 2000, 1955},
    {TaxItemResult::notTaxItem, 2003, 1908, codeField},
    {TaxItemResult::notForPurchases, 2003, 1909, codeField},
    {TaxItemResult::forPurchases, 2003, 1910, codeField},
    {TaxItemResult::notPercentage, 2003, 1911, codeField},
    // Answered by other modules.
    {static_cast<ResultCode>(0x80040703), 2000, 768},
    {static_cast<ResultCode>(0x8004070C), 2001, 1820, 0, "HAP_ACCT_REVIEW_COPY_OPTIONS_2"},
};

const char* TextOf(const CSalesTaxCode& code) {
    return code.GetIsTaxable() ? "Taxable" : "Non-Taxable";
}

// Finds the narrower of two selections. False when no code belongs to both.
bool CombineNodes(int a, int b, int& both) {
    const int narrower = std::max(a, b), wider = std::min(a, b);
    if (a != b) {
        if (narrower < firstCodeNode || wider >= firstCodeNode) return false;
        const CSalesTaxCode code(narrower - firstCodeNode + 1, featurePlain);
        if (code.GetIsTaxable() != wider - nonTaxableNode) return false;
    }
    both = narrower;
    return true;
}

void InitTaxInformation(FormWinTag* form) {
    const bool extended = SeedbankCachedValues::UsingExtendedTaxModel();
    Show(form, extended, CSalesTaxCode::taxInformation);
    if (!extended) return;
    constexpr short taxItems = 18;
    FormObjTag* purchases = FormWinGetObjHandle(form, purchaseTaxItem);
    FOEditChangeView(purchases, taxItems, 0);
    FOEditAddFilter(purchases, new ItemPurchaseTaxItemCustomFilter(1));
    FormObjTag* sales = FormWinGetObjHandle(form, salesTaxItem);
    FOEditChangeView(sales, taxItems, 0);
    FOEditAddFilter(sales, new ItemSalesTaxItemCustomFilter(1));
    Util::TString term;
    if (Seedbank::SeedbankAccess::LookupValue("NonTaxableTerm", term)) {
        FormWinSetObjTitle(form, nonTaxable, term.c_str());
    }
}

class ElSalesTaxCodeComponent : public SmallListComponent<CSalesTaxCode> {
  public:
    explicit ElSalesTaxCodeComponent(EdListTag* list) : SmallListComponent(list, 1) {}

    bool InitEntries() override {
        using Record = SalesTaxCodeType;
        using Row = SalesTaxCodeRow;
        return InitHidden(1) && InitElement(2) && InitName(3, HostLabel(135)) &&
               InitEntry(4, dictText, dictRowAndRecord, offsetof(Row, description),
                         offsetof(Record, description), sizeof(Record::description) - 1, 2, 0, 0, 0,
                         14, HostLabel(8), "") &&
               InitBitFieldEntry(5, dictBit, dictRowAndRecord, offsetof(Row, taxable),
                                 offsetof(Record, taxable), 1, 1, 7, 65535, 65535, 0, 15122, 0, 14,
                                 HostLabel(25), "") &&
               InitCreated(6) && InitModified(7) && InitToBeDeleted(8);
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
    .offers = {.own = 311},
    .extraWidths = {40, 176},
    .helpFlags = 0,
    .results = results,
};

std::int64_t SalesTaxCodeProc(EdListTag* list, short view, EdProcMsgType message,
                              std::int64_t lData1, std::int64_t lData2, std::int64_t lData3) {
    const auto usual = [&] {
        return SmallListProcedure<CSalesTaxCode, ElSalesTaxCodeComponent>(list, view, message,
                                                                          lData1, lData2, lData3);
    };
    auto* form = ListData::Pointer<FormWinTag>(lData1);
    const auto* code = ListData::Pointer<CSalesTaxCode>(lData1);
    switch (message) {
        case ELMSG_INIT_EDIT_FORM:
            usual();
            InitTaxInformation(form);
            return 0;
        case ELMSG_SET_FORM_TITLE:
            usual();
            if (const auto* edited = static_cast<CSalesTaxCode*>(EdListGetFormElement(form))) {
                edited->EnableTaxInformation(form);
            }
            return 0;
        case ELMSG_QUERY_LIST_EMPTY:
            return EdListGetTot(list, view) == 0 ? 5 : 6;
        case ELMSG_GET_COLUMN_TITLE:
            if (lData1 <= 2) return usual();
            if (lData1 == 5) {
                std::strcpy(ListData::Pointer<char>(lData2), "-");
            } else {
                GetIndStringC(GetOVWinInstance(), 4025, 137 + static_cast<int>(lData1),
                              ListData::Pointer<char>(lData2));
            }
            return 0;
        case ELMSG_LIST_COMMAND:
            if (ListData::Pointer<EdListCommand>(lData1)->id != EdListWindow::makeInactive)
                return usual();
            return list->Send(ELMSG_REFUSE_INACTIVE, 0, lData2) != 0;
        case ELMSG_REFUSE_INACTIVE:
            if (code->GetIsHidden() || !code->IsDefault()) return 0;
            OVWarnMsgO(isDefault);
            return 1;
        case ELMSG_GET_ELEMENT_VIEW:
            return view;
        case ELMSG_GET_ELEMENT_TEXT:
            return ListData(
                CatStrings({code->GetName(), " ", code->GetDesc(), " ", TextOf(*code)}));
        case ELMSG_COPY_ELEMENT_NAME:
            std::strcpy(ListData::Pointer<char>(lData2), (std::string(code->GetName()) + "\t" +
                                                          code->GetDesc() + "\t" + TextOf(*code))
                                                             .c_str());
            return 0;
        case ELMSG_AND_CRITERIA:
            return !CombineNodes(*ListData::Pointer<int>(lData2), *ListData::Pointer<int>(lData3),
                                 *ListData::Pointer<int>(lData1));
        case ELMSG_FILL_CRITERIA_BITS:
            AnyElement<CSalesTaxCode>(0, [&](const CSalesTaxCode& each) {
                if (each.GetIsTaxable() == *ListData::Pointer<int>(lData2) - nonTaxableNode) {
                    SetBitN(ListData::Pointer<OVBitMapTag>(lData1), each.GetRecNum());
                }
                return false;
            });
            return 0;
        case ELMSG_TYPES_MATCH:
            return static_cast<int>(lData1) == static_cast<int>(lData2);
        case ELMSG_GET_RECORD_KEY:
            if (lData1 == 1) return ListData::Pointer<SalesTaxCodeRow>(lData2)->taxable + 1;
            if (lData1 == 2) return ListData::Pointer<SalesTaxCodeType>(lData2)->taxable + 1;
            return 0;
        case ELMSG_CREATE_DEFAULT_ELEMENTS:
            CreateDefaultSalesTaxCodes();
            return 0;
        case ELMSG_ENABLE_MENU:
            usual();
            if (const auto* state = ListData::Pointer<SetMenuStateTag>(lData1);
                state->m_menuId == CSalesTaxCode::info.menu) {
                for (const int command : {165, 171, 235, 395, 1095}) {
                    GlueEnableMenuItem(state->m_menu, command);
                }
            }
            return 0;
        case ELMSG_QUERY_LIST_ENABLED:
            *ListData::Pointer<unsigned char>(lData1) =
                PrefGetPrefHandleRef() && PrefGetPrefHandleRef()->GetSalesTaxEnabled();
            return 1;
        default:
            return usual();
    }
}
