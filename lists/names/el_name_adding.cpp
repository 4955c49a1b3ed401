// A text that was typed into a field for names names none. The person is asked whether to add it,
// at once or through its form, and of which type and currency; then the new name starts with it.
#include "frame/refused_setters.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/names/el_cname.h"
#include "lists/names/el_cname_workspace.h"
#include "lists/names/el_name_form_sections.h"
#include "lists/names/el_name_list.h"
#include "lists/names/el_name_type_change.h"
#include "platform/basekit/trim.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/formsmith/screen.h"
#include "platform/rollbook/rare_messages.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/seedbank_cached_values.h"
#include "platform/wagelink/employee_rules.h"

using namespace OvEnumerations;

namespace {

// What SetupOrvaAdd is told in the place of a parent: the text is an employee's initials.
constexpr std::int64_t byInitials = 1;

// The type that a view asks for, which may stand for several.
int TypeOfView(short view) { return view >= 1 && view <= NAME_NONE ? view - 1 : NAME_NONE; }

// NAME_NONE and the 5 for everybody but customers stand for several types, so they are let through
// before the cast; a single type is left to CName to judge.
bool MayHaveCurrency(int type) {
    constexpr int allButCustomers = 5;
    return type == NAME_NONE || type == allButCustomers ||
           CName::IsMultiCurrencySupported(static_cast<NameTypeType>(type));
}

// Asks with a currency to choose. Anything but the OK and set-up buttons gives up before
// `typed.currency` is touched, so the caller's currency changes just when a name is going to be
// made.
EdListNotFound::Choice AskWithCurrency(const EdListNotFound& typed, const std::string& title,
                                       const char* listTitle) {
    // Kept for comparing afterwards: it tells whether the person left the currency as it was
    // offered.
    const int preset = HomeCurrencyId();
    CCurrency currency(preset, featurePlain);
    const short button = AskOrvaAddCurrency(typed.parent, title, typed.text, listTitle, typed.view,
                                            nullptr, currency);
    if (button != buttonOK && button != setUpButton) return EdListNotFound::giveUp;
    // Another user may have chosen another home currency while the question was open.
    EdListTakeOverChanges().LogFailure();
    // The home currency is read again if the offered one was left alone. Offered 1 and left at 1
    // while another user made 4 the home currency, the answer is 4; a 3 that was picked stays 3.
    const int chosen = currency.GetRecNum() == preset ? HomeCurrencyId() : currency.GetRecNum();
    if (typed.currency) typed.currency->SetRecNum(chosen);
    return button == buttonOK ? EdListNotFound::addAtOnce : EdListNotFound::setUp;
}

// Asks without a currency. The buttons stand in the order of the choices: add at once, set up,
// give up.
EdListNotFound::Choice Ask(const EdListNotFound& typed, const std::string& title,
                           const char* listTitle) {
    // These are entries of the table of texts, not the choices of EdListNotFound that have the
    // same names: here `setUp` is 14, `isNotIn` 15 and `endOfList` 16.
    enum { addAtOnce = 12, cancel, setUp, isNotIn, endOfList, advice = 86, adviceTo, endOfAdvice };
    const auto text = [](int entry) { return Text(Strings::questions, entry); };
    ScreenMessage question{ScreenMessage::question,
                           title,
                           typed.text + text(isNotIn) + listTitle + text(endOfList),
                           {text(addAtOnce), text(setUp), text(cancel)},
                           0,
                           {}};
    if (!SeedbankCachedValues::UsingExtendedTaxModel()) {
        question.text +=
            " " + text(advice) + typed.text + text(adviceTo) + listTitle + text(endOfAdvice);
    }
    // The first button is dropped if the name may not be added at once, and the answer is shifted
    // back by as much. With two buttons left, the second one answers 1, and 1 + 1 is again the
    // third choice, giving up.
    const std::size_t leftOut = typed.mayBeAddedAtOnce ? 0 : 1;
    question.buttons.erase(question.buttons.begin(), question.buttons.begin() + leftOut);
    // Counted after the removal, so that it still points to the last button, the one that cancels.
    question.safe = question.buttons.size() - 1;
    return static_cast<EdListNotFound::Choice>(ShowMessage(question) + leftOut);
}

// The parts of a person's name, in the widths of the record.
struct PersonName {
    PersonName() = default;
    // Splits the text after trimming it. NameSplit isn't told how much room there is, so the
    // record's fields must stay at least 26, 6 and 26 bytes wide.
    explicit PersonName(const char* whole) {
        // A blank at an end would count as an empty part.
        NameSplit(std::string(Util::Trimmed(whole)).c_str(), first, middle, last);
    }

    std::string Merged(bool lastFirst) const {
        char whole[LN_NAME + 1];
        NameMerge(whole, first, middle, last, lastFirst);
        return whole;
    }
    // As the list has it.
    std::string Sorted() const { return Merged(PrefGetPrefHandleRef()->GetSortEmpByLastName()); }
    // The three setters have all run by the time FirstRefusal looks at their results, so a refused
    // first name doesn't keep the last name from being set.
    ResultCode GiveTo(CName& name) const {
        return FirstRefusal({name.SetFirst(first), name.SetMi(middle), name.SetLast(last)});
    }

    char first[sizeof(NameFields::first)] = "", middle[sizeof(NameFields::mi)] = "",
         last[sizeof(NameFields::last)] = "";
};

// Makes a whole employee of initials. The letters become the parts of the name, from which the
// name in the list's order and the first address line are put together.
bool TakeInitials(CName& employee, const char* text) {
    const std::string initials(text, strnlen(text, sizeof(NameFields::initials) - 1));
    PersonName person;
    // One letter is a last name, two are first and last, three fill the middle too: "JS" gives J
    // and S, "JQS" gives J, Q and S. The arrays begin zeroed, so a single letter put in front is
    // already a terminated text.
    if (initials.size() > 1) *person.first = initials[0];
    if (initials.size() > 2) *person.middle = initials[1];
    if (!initials.empty()) *person.last = initials.back();
    return TakenOrTold(employee, {employee.SetInitials(initials.c_str()), person.GiveTo(employee),
                                  employee.SetName(person.Sorted().c_str()),
                                  employee.SetAddr(0, person.Merged(false).c_str())});
}

std::string WithoutEndingBlanks(std::string text) {
    // If there is nothing but blanks, the search answers npos, which becomes 0 by adding 1, and
    // the whole text is erased.
    return text.erase(text.find_last_not_of(' ') + 1);
}

}  // namespace

// Answers with an EdListNotFound::Choice as a number. The currency is asked for when currencies
// are in use, nothing is given as `above`, and the view's type may have one; otherwise the plain
// question is put.
std::int32_t NameConfirmAdding(EdListNotFound& typed) {
    constexpr int notFound = 14;
    const std::string title = Text(Strings::engine, notFound, typed.text);
    char listTitle[256] = "";
    GetNameListPtr()->Send(ELMSG_GET_LIST_TITLE, typed.view, listTitle,
                           typed.view == allNames || typed.view > otherNameView);
    typed.isChoice = true;
    const bool asksForCurrency =
        UsesCurrencies() && !typed.above && MayHaveCurrency(TypeOfView(typed.view));
    return asksForCurrency ? AskWithCurrency(typed, title, listTitle)
                           : Ask(typed, title, listTitle);
}

// Answers with a view, 0 if there is none to prescribe, or -1 if the person cancelled. Under a
// customer the new name gets that customer's view without a question; under another type of name
// the answer is 0.
short NameChooseViewOfNew(FormWinTag* parent, short view, const CName* above,
                          const EdListNewElement* wanted) {
    if (above) return above->GetType() == NAME_CUSTOMER ? above->GetView() : short{0};
    const auto* currency = wanted ? static_cast<const CCurrency*>(wanted->currency) : nullptr;
    int type = TypeOfView(wanted ? wanted->view : short{0});
    // An employee wanted in a foreign currency is offered as a vendor instead. The dialog still
    // lets the person choose.
    if (type == NAME_EMPLOYEE && UsesCurrencies() && currency && !currency->IsHomeCurrency()) {
        type = NAME_VENDOR;
    }
    const unsigned short chosen = NameChangeTypeDialog(parent, view, {type, currency}, true);
    // A type plus 1 is its view, the reverse of what TypeOfView does.
    return chosen == NameTypeChoice::cancelled ? short{-1} : static_cast<short>(chosen + 1);
}

// True if payroll restricts adding in the view of employees, or if an employee of exactly this
// name exists. The text is put into the list's order first, or "John Smith" wouldn't find a stored
// "Smith, John".
bool NameNeedsEmployeeForm(short view, const char* typed) {
    if (view == employeeView && PSRestrictOrvaAddEmployee()) return true;
    return (view == allNames || view == employeeView) &&
           CName(featurePlain)
               .StringToItem(PersonName(typed).Sorted().c_str(), searchExact, employeeView);
}

// Gives a new name its first values from the typed text. False means that something was refused
// and the name shouldn't be used further; values set until then stay in it. For an employee `text`
// is rewritten in place.
bool CName::SetupOrvaAdd(char* text, short view, std::int64_t context, EdListAddNewMiscData* misc) {
    constexpr int personNameTooLong = 668, nameTooLong = 1000;
    constexpr std::size_t longestPersonName = 38;
    if (const ResultCode room = ValidateEdListWithinListLimit(GetList(), this);
        IsNew() && Result::Failed(room)) {
        EdListHandleReturn(room, this, nullptr);
        return false;
    }
    // The type comes first because the questions IsEmployee and IsJob below depend on it. The view
    // of all names makes a customer.
    SetTypeFromView(view == allNames ? short{customerView} : view);
    if (!TakenOrTold(*this, {SetBalDate(GetSystemDate()), SetCreditLimit(noAmount)})) return false;
    const auto fillFromTemplate = [&] {
        GetWorkspace().usedEmployeeTemplate = true;
        return TakenOrTold(*this, {CPayrollEmployee::DownCast(*this).FillFromEmpTemplate()});
    };
    if (IsEmployee() && context == byInitials)
        return TakeInitials(*this, text) && fillFromTemplate();

    // An employee's name may have 38 characters instead of 41. Turning "John Q Smith" into "Smith,
    // John Q" adds a comma, 12 characters becoming 13, and the result still has to fit.
    if (std::strlen(text) > (IsEmployee() ? longestPersonName : LN_NAME)) {
        OVWarnMsgO(IsEmployee() ? personNameTooLong : nameTooLong);
        return false;
    }
    std::string address = WithoutEndingBlanks(text);
    if (IsEmployee()) {
        const PersonName person(text);
        // The turned name can be longer than what was typed, so the caller's buffer needs room for
        // 42 bytes, not just for the text.
        std::strcpy(text, person.Sorted().c_str());
        address = person.Merged(false);
    }

    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    const auto* parent = context == byInitials ? nullptr : ListData::Pointer<const CName>(context);
    // Set before IsJob is asked, since a name is a job by its parent. A parent that isn't valid is
    // passed over and the name stays at the top.
    if (parent && parent->IsValid() && !TakenOrTold(*this, {SetParent(*parent)})) return false;
    // A job begins like its parent, as it does in its form.
    if (!TakenOrTold(*this, {IsJob() ? InitializeListData() : SetAddr(0, address.c_str()),
                             SetName(WithoutEndingBlanks(text).c_str())})) {
        return false;
    }

    if (GetType() == NAME_CUSTOMER) {
        // Without sales tax the company may have no code to give, and then the customer has none.
        if (!IsJob() && !SeedbankCachedValues::UsingExtendedTaxModel()) {
            SetTaxable(preferences.GetSalesTaxEnabled());
        }
        InternalSetEstimateTotal(noAmount);
        const auto method = static_cast<EPreferredSendMethod>(preferences.GetDeliveryMethod());
        if (!TakenOrTold(*this, {SetCreditLimit(noAmount), SetPreferredSendMethod(method)})) {
            return false;
        }
    } else if (IsEmployee()) {
        // Splits the name as the record now has it, not the typed text, so that parts and name
        // agree. The initials are made from these parts and have to follow them.
        if (!TakenOrTold(*this, {PersonName(GetName()).GiveTo(*this)})) return false;
        SplitNameFillInitials();
        return fillFromTemplate();
    }

    if (!IsMultiCurrencySupported()) return true;
    if (const auto* currency = misc ? static_cast<const CCurrency*>(misc->m_currency) : nullptr) {
        // With the currency already right, the special accounts aren't created again; they are
        // made after a change of currency.
        if (GetCurrency() == *currency) return true;
        if (!TakenOrTold(*this, {SetCurrency(*currency)})) return false;
        CreateSpecialAccounts();
    } else if (UsesCurrencies() && IsNew() && GetCurrency().IsNotValid()) {
        SetDefaultCurrency();
    }
    return true;
}
