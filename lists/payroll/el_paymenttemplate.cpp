// The edit-list side of payment templates.
#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "platform/rollbook/bucket.h"
#include "platform/wagetools/payment_rules.h"

using namespace PaymentTemplateResult;

namespace {

// Of the edit form.
enum Object : short {
    // These numbers must agree with the objects of the form that info names. They tie together the
    // refusals below, the bindings and the set-up of the form. 4957 is left out, so a new entry
    // can't simply be counted on from its neighbour.
    nameField = 4951,
    rulesTemplateField = 4952,
    rulesFrequencyField = 4953,
    rulesSubmitMethodField = 4954,
    accountNumberField = 4955,
    typeButtons = 4956,
    userFrequencyField = 4958,
    scheduleNumField = 4959,
    scheduleDateField = 4960,
    vendorField = 4961,
    inactiveBox = 4962,
    overrideBox = 4963,
};

// Each row joins a refusal to its text and to the field it concerns. Several refusals can share a
// field: the rules template has four, for being missing, present, taken and unknown. A new result
// code needs a row here to get its own text and field.
constexpr ListResultText results[] = {
    {rulesTemplateMissing, Strings::furtherRefusals, 1677, rulesTemplateField},
    {frequencyMissing, Strings::furtherRefusals, 1678, userFrequencyField},
    {scheduleNumMissing, Strings::furtherRefusals, 1679, scheduleNumField},
    {nameMissing, Strings::furtherRefusals, 1680, nameField},
    {hasRulesTemplate, Strings::furtherRefusals, 1681, rulesTemplateField},
    {hasRulesFrequency, Strings::furtherRefusals, 1682, rulesFrequencyField},
    {hasRulesSubmitMethod, Strings::furtherRefusals, 1683, rulesSubmitMethodField},
    {typeMissing, Strings::furtherRefusals, 1684, typeButtons},
    {rulesTemplateTaken, Strings::furtherRefusals, 1685, rulesTemplateField},
    {rulesTemplateUnknown, Strings::furtherRefusals, 1729, rulesTemplateField},
    {rulesFrequencyUnknown, Strings::furtherRefusals, 1730, rulesFrequencyField},
    {rulesSubmitMethodUnknown, Strings::furtherRefusals, 1731, rulesSubmitMethodField},
};

class ElPaymentTemplateComponent final : public ListComponent<CPaymentTemplate> {
  public:
    explicit ElPaymentTemplateComponent(EdListTag* list) : ListComponent(list, 1) {}

    // Declares the fields by which other code reads a template. The numbers identify the fields
    // and don't follow the order of the rows: 16 stands second and 17 last. Renumbering a row
    // would change what a stored or coded field number refers to, and displayName must keep
    // matching the test in GetString.
    bool InitEntries() override {
        constexpr short usage = 6, types = 15117, names = 2;
        // Fills in what the plain fields share, above all the usage. A width left out is 0, as for
        // the schedule number and the date. Fields that need a pick list or a dictionary are
        // completed below, before they are declared.
        const auto entry = [](short field, DictDataTypeType type, DictPlace at, DictLabel label,
                              short width = 0) {
            return DictEntryTag{.field = field,
                                .type = type,
                                .at = at,
                                .width = width,
                                .usage = usage,
                                .label = label};
        };
        // These three come from shared helpers and not from the lambda, so their usage has to be
        // set by hand. The name gets 5 where the others get 6.
        DictEntryTag hidden = Hidden(1), self = Itself(16), name = Name(3);
        hidden.usage = self.usage = usage;
        self.label = "Internal Name";
        name.usage = 5;
        DictEntryTag type = entry(9, dictShort, DICT_MEMBER(type), 4, 4);
        type.presentation = presentNamedValue;
        type.pickList = types;
        DictEntryTag vendor = entry(8, dictElement, DICT_MEMBER(vendor), 78);
        vendor.dictionary = names;
        return Declare({
            hidden,
            self,
            name,
            entry(displayName, dictText, computed, 175, 50),
            entry(4, dictText, DICT_MEMBER(rulesTemplateID), 176, 31),
            entry(5, dictText, DICT_MEMBER(rulesFrequencyID), 177, 31),
            entry(6, dictText, DICT_MEMBER(rulesSubmitMethodID), 178, 31),
            entry(7, dictText, DICT_MEMBER(agencyAccountNumber), 179, 20),
            type,
            entry(10, dictShort, DICT_MEMBER(userFrequency), 180, 4),
            entry(11, dictLong, DICT_MEMBER(userScheduleNum), 181),
            entry(12, dictDate, DICT_MEMBER(userScheduleDate), 182),
            vendor,
            entry(17, dictLong, DICT_MEMBER(isFrequencyOverridden), 192),
        });
    }

    using ListComponent::GetString;
    // Answers for the one field declared as computed, which has no member to read from. Other
    // fields leave the bucket untouched. The element is built from the record number for this call
    // only, and a number that leads to no valid template appends an empty text.
    void GetString(short field, long, DictDefFormatType, int recNum, Bucket* bucket) override {
        if (field != displayName) return;
        const CPaymentTemplate element(recNum, featurePlain);
        bucket->AppendText(element.IsValid() ? element.GetDisplayName(0).c_str() : "");
    }

  private:
    static constexpr short displayName = 2;
};

// Pairs each schedule type's own value with its name, so the choice doesn't depend on the position
// in the list. Having no schedule is a choice like the others.
std::unique_ptr<PickListTag> CreateUserFrequencyTypePickList() {
    using namespace LiabilityPayment;
    auto list = PickListNew();
    for (const PaymentScheduleType type : {noSchedule, annual, quarterly, monthly, weekly}) {
        PickListAddItem(list.get(), type, NameForPaymentScheduleType(type));
    }
    return list;
}

// It is the menu of the terms, in the words of this list, which has no report.
MenuInfo* CreateMenu() {
    // Starts from the menu number in info, so a change there changes this menu too. The object is
    // handed to whoever sent ELMSG_CREATE_MENU; nothing here deletes it.
    auto* menu = new MenuInfo(CPaymentTemplate::info.menu, GetOVWinInstance(), false, true);
    menu->Remove(menuReport);
    for (MenuInfo::Item& item : menu->m_items) {
        Util::TString text = item.text.c_str();
        // The item that shows inactive entries speaks of many and gets the plural; the others get
        // the singular. The match heeds upper and lower case, so "terms" would stay as it is.
        text.ReplaceAll("Terms", item.command == menuShowInactive ? "Templates" : "Template",
                        Util::LetterCase::exact);
        item.text = text.c_str();
    }
    return menu;
}

}  // namespace

// The description from which the shared list code serves this list. The form, the menu and the
// result table must fit the enum, CreateMenu and results above. The table is referred to from
// here, so it has to live as long as info does.
const SmallListInfo CPaymentTemplate::info = {
    .form = 4950,
    .nameField = nameField,
    .hiddenField = inactiveBox,
    .shift = {},
    .listTitle = 30,
    .newTitle = 0,
    .editTitle = 0,
    .columnTitles = {148, 149},
    .width = 128,
    .columnFields = {1, 0, 3, 15},
    .menu = 121,
    .listWindow = 15030,
    .filterChoices = 3031,
    .dictionary = 32,
    .component = 17,
    .elementLabel = 0,
    .dumpTag = "PaymentTemplateObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
    .helpFlags = 0,
    .results = results,
};

// Joins each object of the form to the binder that moves its value to and from the template. The
// frequency field also brings its choices, in a pick list built anew for each call.
std::vector<FormBinding> CPaymentTemplate::GetBindings() {
    return {{nameField, ListNameBinder()},
            {typeButtons, PaymentTemplateTypeBinder()},
            {rulesTemplateField, RulesPaymentTemplateIDBinder()},
            {rulesFrequencyField, RulesFrequencyIDBinder()},
            {rulesSubmitMethodField, RulesSubmitMethodIDBinder()},
            {accountNumberField, AgencyAccountNumberBinder()},
            {userFrequencyField, UserFrequencyTypeBinder(), CreateUserFrequencyTypePickList()},
            {scheduleNumField, UserScheduleNumBinder()},
            {scheduleDateField, UserScheduleDateBinder()},
            {vendorField, VendorBinder()},
            {inactiveBox, IsHiddenBinder()},
            {overrideBox, IsRulesFrequencyOverriddenBinder()}};
}

// A view holds the templates of one type. That a new one has it is no edit.
void CPaymentTemplate::InitializeEditForm(FormWinTag* form, short view) {
    // Views count the types from 1, so the view of a type is its value plus 1. The same step is
    // undone below, where view 3 gives the template type 2 and view 0 sets no type.
    constexpr short vendors = OvEnumerations::NAME_VENDOR + 1;
    // Has to be read before the type is set, since setting it would count as an edit. A template
    // that was already edited skips the special set-up and keeps its state.
    const bool wasEdited = IsDirty();
    if (view >= 1) SetPaymentTemplateType(static_cast<PaymentTemplateTypeType>(view - 1));
    if (!wasEdited) FeatureSpecialSetup();
    FOEditChangeView(FormWinGetObjHandle(form, vendorField), vendors, 0);
}

std::int64_t PaymentTemplateProc(EdListTag* list, short view, EdProcMsgType message,
                                 std::int64_t lData1, std::int64_t lData2, std::int64_t lData3) {
    // Wraps the raw message arguments once; the cases below reach them through its accessors.
    // Messages not treated here go to the shared procedure, and so do some that are, after a check
    // of their arguments.
    const ListCall<CPaymentTemplate> call{list, view, message, lData1, lData2, lData3};
    const auto usual = [&] {
        return SmallListProcedure<CPaymentTemplate, ElPaymentTemplateComponent>(call);
    };
    switch (message) {
        case ELMSG_OPEN_EDIT_FORM:
            return ListData(CreateEditForm(call));
        case ELMSG_GET_COLUMN_TITLE:
            // The check reports a missing buffer, and the next line still has to turn the call
            // away, as the shared procedure would write the title there.
            Util::Ops::Verify(call.Buffer(), "pString != NULL");
            return call.Buffer() ? usual() : 0;
        case ELMSG_LIST_WINDOW_OPENED:
            // Brings the rules data up to date when the window opens, before the user works with
            // templates that refer to it by ID.
            FileAndPayRulesDataSync::GetInstance()->Synchronize();
            return 0;
        case ELMSG_COPY_ELEMENT_NAME:
        case ELMSG_COPY_QUALIFIED_NAME:
            // Without an element or a buffer there is nothing to copy or nowhere to put it, and 0
            // says so.
            return call.Element() && call.Buffer() ? usual() : 0;
        case ELMSG_COPY_RECORD_DATA:
            return call.Record() && call.Source() ? usual() : 0;
        case ELMSG_MAP_COLUMN_TO_FIELD:
            // Field numbers begin at 1, so 0 can only mean that the column has no field. That is
            // logged as an error and still answered with 0.
            if (const std::int64_t field = usual()) return field;
            Util::Ops::Log(Util::Ops::hardError,
                           "This ELColumnIDType is invalid for the Payment Template list.");
            return 0;
        case ELMSG_CREATE_MENU:
            return ListData(CreateMenu());
        case ELMSG_ORVA_REPORT:
        case ELMSG_LIST_COMMAND:
        case ELMSG_SET_FORM_TITLE:
        case ELMSG_CLEAN_ATTRIBUTES:
            // Answered here so that the shared procedure doesn't act on them. The report fits the
            // menu, from which CreateMenu takes that item.
            return 0;
        default:
            return usual();
    }
}
