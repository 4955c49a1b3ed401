// The edit-list side of payment terms.
#include "lists/small/el_cterm.h"

namespace {

// Objects of the edit form.
using namespace TermForm;

// Fits payment terms into the shared handling of small lists. TermsProc wraps each message in a
// ListCall and passes most of them to SmallListProcedure, which is given CTerm and
// ElTermsComponent as its types. The edit form shows two kinds of terms side by side, and
// SetTermsEnabledFields keeps just the fields of the chosen kind usable. It runs when the form is
// set up, when a type button is clicked, and on two of the messages in TermsProc. This table,
// which CTerm::info points to, gives the text for each refusal; two of the results share one text.
constexpr ListResultText results[] = {
    {TermResult::wrongPercentage, Strings::refusals, 335},
    {TermResult::wrongDayOfMonth, Strings::refusals, 22},
    {TermResult::wrongMinimumDays, Strings::engine, 30},
    {TermResult::wrongDiscountDays, Strings::engine, 30},
};

// Describes the fields of a term by number. CTerm::info repeats 1, 3 and 13, the numbers of
// Hidden, Name and ToBeDeleted, in columnFields, so check it when renumbering. The discount
// percentage is one field here, although the form has an object for it under each type.
class ElTermsComponent : public ListComponent<CTerm> {
  public:
    explicit ElTermsComponent(EdListTag* list) : ListComponent(list, 4) {}

    bool InitEntries() override {
        return Declare({
            Hidden(1),
            Itself(2),
            Name(3),
            {.field = 4,
             .type = dictBit,
             .at = DICT_MEMBER(termsType),
             .presentation = presentNamedValue,
             .pickList = 15114,
             .label = 4},
            {.field = 5, .type = dictAmount, .at = DICT_MEMBER(discPerc), .label = 97},
            {.field = 6, .type = dictShort, .at = DICT_MEMBER(stdDueDays), .label = 98},
            {.field = 7, .type = dictShort, .at = DICT_MEMBER(stdDiscDays), .label = 99},
            {.field = 8, .type = dictShort, .at = DICT_MEMBER(dayOfMonthDue), .label = 100},
            {.field = 9, .type = dictShort, .at = DICT_MEMBER(discDayOfMonth), .label = 101},
            {.field = 10, .type = dictShort, .at = DICT_MEMBER(dateMinDays), .label = 102},
            Created(11),
            Modified(12),
            ToBeDeleted(13),
        });
    }
};

}  // namespace

// TermsProc takes nameField from here to recognize the form step at which it sets the enabled
// fields again.
const SmallListInfo CTerm::info = {
    .form = 3800,
    .nameField = nameField,
    .hiddenField = inactiveBox,
    .shift = {.forNew = false, .offset = -17, .objects = {inactiveBox}},
    .listTitle = 6,
    .newTitle = 3,
    .editTitle = 27,
    .columnTitles = {9, 10},
    .width = 128,
    .columnFields = {1, 0, 3, 13},
    .menu = 121,
    .listWindow = 15010,
    .filterChoices = 3012,
    .dictionary = 9,
    .component = 13,
    .elementLabel = 96,
    .dumpTag = "TermObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = true,
    .results = results,
};

ElfListSubformHandler* CTerm::NewSearchHandler() {
    return new AcctListSearchSubformHandler(OvEnumerations::EL_TERM);
}

// Ties form objects to values of the term. Both percentage objects use the same kind of binder, so
// an entry in one has to be shown in the other, which FieldDataChanged does. Of the two type
// buttons only standard is bound.
std::vector<FormBinding> CTerm::GetBindings() {
    return {{nameField, ListNameBinder()},
            {standard, TermsTypeBinder()},
            {dueDays, DueDaysBinder()},
            {standardPercentage, DiscountPercentageBinder()},
            {discountDays, DiscountDaysBinder()},
            {dueDay, DayOfMonthDueBinder()},
            {minimumDays, DateMinDaysBinder()},
            {dateDrivenPercentage, DiscountPercentageBinder()},
            {discountDay, DiscountDayOfMonthBinder()},
            {inactiveBox, IsHiddenBinder()}};
}

// Goes by the type the term holds, not by what the form shows. For a type that is neither of the
// two, the objects stay as they are.
void CTerm::SetTermsEnabledFields(FormWinTag* form) {
    // The last object is included, so the ranges must have no foreign objects between their ends.
    const auto enable = [&](short first, short last, bool on) {
        for (short object = first; object <= last; ++object) Enable(form, on, object);
    };
    const TermsTypeType type = GetTermsType();
    if (type != TERMS_STANDARD && type != TERMS_DATE_DRIVEN) return;
    enable(firstOfStandard, lastOfStandard, type == TERMS_STANDARD);
    enable(firstOfDateDriven, lastOfDateDriven, type == TERMS_DATE_DRIVEN);
    // The minimum days have a range of their own but follow the date-driven type: for
    // TERMS_DATE_DRIVEN the first range goes off and the other two go on.
    enable(firstOfMinimumDays, lastOfMinimumDays, type == TERMS_DATE_DRIVEN);
}

void CTerm::InitializeEditForm(FormWinTag* form, short view) {
    SetTermsEnabledFields(form);
    for (const short object : {standardPercentage, dateDrivenPercentage}) {
        FormWinSetObjFormat(form, object, percentageFormat, 0);
    }
    SmallListElement::InitializeEditForm(form, view);
}

// Either button leads to the same call, because the type is read from the term and not from the
// object clicked.
ResultCode CTerm::FormButtonClick(FormWinTag* form, short object, short) {
    if (object == standard || object == dateDriven) SetTermsEnabledFields(form);
    return Result::ok;
}

ResultCode CTerm::FieldDataChanged(FormWinTag* form, short object) {
    // Both show the one percentage.
    if (object == standardPercentage) FormWinRefreshObj(form, dateDrivenPercentage);
    if (object == dateDrivenPercentage) FormWinRefreshObj(form, standardPercentage);
    return Result::ok;
}

// The keyboard goes from a type to its first field and back, past the fields of the other one.
short CTerm::ExitField(FormWinTag*, short object, int key) {
    // A 0 means that the table has no way in that direction. Going on from standard leads to
    // dueDays, and going back from there returns to standard; going on from dueDays gives 0.
    constexpr struct {
        short from, forward, back;
    } ways[] = {
        {standard, dueDays, 0},        {dueDays, 0, standard},  {dateDriven, dueDay, discountDays},
        {discountDays, dateDriven, 0}, {dueDay, 0, dateDriven}, {buttonOK, 0, discountDay}};
    const KeyEvenInfoTag pressed{static_cast<std::int16_t>(key)};
    for (const auto& way : ways) {
        const short target = pressed.GoesOn() ? way.forward : pressed.GoesBack() ? way.back : 0;
        // The target comes back complemented, so object 5 would be returned as -6. The test for 0
        // has to come first, since ~0 is -1 and would no longer read as "no way".
        if (way.from == object && target != 0) return ~target;
    }
    return 0;
}

std::int64_t TermsProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                       std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CTerm> call{list, view, message, lData1, lData2, lData3};
    const auto usual = [&] { return SmallListProcedure<CTerm, ElTermsComponent>(call); };
    // Does nothing while no term is being edited, so the messages below may call it without a
    // check.
    const auto enableFields = [&] {
        if (CTerm* terms = call.Edited()) terms->SetTermsEnabledFields(call.Form());
    };
    switch (message) {
        case ELMSG_REPOSITION_FORM:
            // The usual handling goes first and its answer is dropped; the fields are then set by
            // type, so that this setting is the last one.
            usual();
            enableFields();
            return 1;
        case ELMSG_FORM_STEP:
            if (call.Number() == CTerm::info.nameField) enableFields();
            return 0;
        case ELMSG_FILL_HELP_INFO:
            usual();
            // The flags are taken away after the usual handling has filled in the help data; done
            // earlier, the removal could be overwritten.
            list->m_help.flags &= ~(EdListHelpInfo::hasLevels | EdListHelpInfo::usual);
            return 0;
        default:
            return usual();
    }
}
