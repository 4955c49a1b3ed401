/*
 * Binds short initials to a record of the name list and guards that bond whenever a rep is edited,
 * saved, deleted or verified. Validate lets a rep through only with a valid name of a permitted
 * type that no other rep has; CreateSalesRep and VerifyData make the same bond without a form.
 * While a form is open, one listener redraws the type of the name and AssociatedNameChanged
 * refills the initials as long as m_suggestInitials holds. InitEditState has to run before
 * InitializeEditForm, which hands the form to the listener made there.
 */
#include "lists/small/el_csrep.h"

#include "frame/refused_setters.h"
#include "lists/names/el_cname.h"
#include "lists/names/el_name.h"
#include "platform/entrymill/problem_checkpoint.h"
#include "platform/entrymill/transactions.h"
#include "platform/formsmith/messages.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_references.h"

template struct ElementClass<CSalesRep>;
// The header declares this template and the next two extern, so these lines supply the code that
// its other users link to.
template class RefCountedRecord<SalesRepType>;
template class ListElement<CSalesRep, SalesRepType, SalesRepRow, GetSalesRepListPtr>;
template class SmallListElement<CSalesRep, SalesRepType, SalesRepRow, GetSalesRepListPtr>;

constinit const NamedIn<MasterType> CSalesRep::inMaster{&MasterType::GetRepName,
                                                        &MasterType::SetRepName};

namespace {

using Record = SalesRepType;
using Row = SalesRepRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    Engine::DelCount(),
    Engine::PackedFlags(Engine::Deleted(), Engine::Hidden(), Engine::ToBeDeleted()),
    Engine::MayEnd(),
    Engine::Created(),
    Engine::Modified(),
    COLUMN(associatedName, "name_id").Names(OvEnumerations::EL_NAME));
// clang-format on

constexpr TransactionUse use = {.column = QueryColumn::salesRep,
                                .inHeader = true,
                                .hideMessage = 15020,
                                .hideAction = 20,
                                .inactiveMessage = 15005,
                                .inactiveAction = 7,
                                .help = "HAP_BROKEN_LINK",
                                .memorizedWarning = 223};

// The types of names that can be a rep, as the name list's views combine them.
constexpr short vendorsEmployeesOthers = 5;

enum Warning { colonInInitials = 266, initialsTooLong = 1518 };

using namespace SalesRepForm;

// Shows the type of the rep's name anew when somebody changes or deletes that name.
class ElSalesRepEdListChanged : CNotify<CNotifyDataEdListElement> {
  public:
    // Keeps a reference and no copy, so the rep must outlive the listener. DestroyEditState ends
    // the listener's life.
    explicit ElSalesRepEdListChanged(const CSalesRep& rep) : m_rep(rep) {}

    // Null until InitializeEditForm sets it; a change that arrives earlier redraws nothing.
    FormWinTag* m_form = nullptr;

  private:
    void OnNotify(const CNotifyDataEdListElement* change) override {
        // Changes of other lists are dropped quietly. A null list gets past this line on purpose,
        // so that the next test logs it as an error.
        if (change->m_list && change->m_list != GetNameListPtr()) return;
        if (!change->m_list || !change->m_element) {
            Util::Ops::Log(Util::Ops::hardError,
                           "Invalid null parameters received from EdList notification.");
        } else if (m_form &&
                   (change->m_kind == elementChanged || change->m_kind == elementDeleted) &&
                   m_rep.GetAssociatedName() == *change->m_element) {
            FormWinRefreshObj(m_form, typeField);
        }
    }

    const CSalesRep& m_rep;
};

// The text, with a number behind it when a name has it already.
std::string FindUnusedName(const std::string& wanted) {
    // If "Rep" is taken, the loop tries "Rep 2", then "Rep 3", and stops at the first text the
    // name list can't find. The answer stays true only while the name list is locked, so
    // VerifyData takes the lock before it calls.
    std::string text = wanted;
    CName other(0, featurePlain);
    for (int number = 2; other.StringToItem(text.c_str(), searchExact, 0); ++number) {
        text = wanted + " " + std::to_string(number);
    }
    return text;
}

}  // namespace

constinit const DataListInfo salesRepInfo(layout);

// Null counts as valid here and in ValidateNameLength, so a caller that needs a text must test for
// that itself.
bool CSalesRep::ValidateInitials(const char* text) const {
    if (!text || !std::strchr(text, ':')) return true;
    OVWarnMsgO(colonInInitials);
    return false;
}

// The field holds 6 bytes with the closing zero, so "ABCDE" passes and "ABCDEF", with a length of
// 6, is refused.
bool CSalesRep::ValidateNameLength(const char* text) const {
    if (!text || std::strlen(text) < sizeof(Record::name)) return true;
    OVWarnMsgO(initialsTooLong);
    return false;
}

// A name that isn't valid passes, because this judges the type alone. Validate refuses a missing
// name before it asks here.
ResultCode CSalesRep::CheckAssociatedName(const CName& name) const {
    return name.IsValid() && !DoNameTypesMatch(name.GetAbstractType(), vendorsEmployeesOthers)
               ? SalesRepResult::wrongType
               : Result::ok;
}

void CSalesRep::GetAssociatedNameTypeStr(Util::TString& text) const {
    const CName& name = GetAssociatedName();
    // Emptied first, so that a deleted name or a customer leaves no old text behind. Otherwise the
    // type of the name serves as the entry number in the table of type names.
    text.Release();
    if (name.IsValid() && !name.GetDeleted() && name.GetType() != OvEnumerations::NAME_CUSTOMER) {
        text.LoadStringA(GetOVWinInstance(), Strings::nameTypes, name.GetType());
    }
}

// The binder of the type field needs a getter that returns its value, which
// GetAssociatedNameTypeStr doesn't.
Util::TString CSalesRep::GetNameType() const {
    Util::TString text;
    GetAssociatedNameTypeStr(text);
    return text;
}

const char* CSalesRep::GetFullName(char* buffer, NameModType mode) const {
    return GetAssociatedName().GetName(buffer, mode);
}

void CSalesRep::GetDescName(EdlistShowNameTag show, char* buffer) const {
    // For a tag outside this range the buffer stays as the caller left it.
    if (show >= showName && show <= showBoth) GetFullName(buffer, nameWithNumber);
}

char* CSalesRep::GetQualifiedNameForAuditTrail(char* buffer) const {
    return GetAssociatedName().GetQualifiedName(buffer);
}

// A write lock is enough for a yes. Without one, each open edit form of the list is compared, so a
// rep that is shown but not locked counts too.
bool CSalesRep::IsSalesRepBeingEdited(unsigned char) const {
    const auto forms = EdListGetEditForms(GetList());
    return IsWriteLocked() || std::any_of(forms.begin(), forms.end(), [&](const FormWinTag* form) {
               return *EdListGetFormElement(form) == *this;
           });
}

// A customer with this rep makes the answer true whatever the transaction check finds, since its
// result is joined with `used`. The customer's own message appears only when the rep has no
// targets; otherwise the transaction check does the telling.
bool CSalesRep::InUse(unsigned char showMessages) {
    std::string customer;
    const bool used = AnyNaming<CName>(*this, [&](const CName& name) {
        // Stored before the type is tested, so that the name which passes has already left its
        // text for the message.
        customer = name.GetName();
        return name.GetType() == OvEnumerations::NAME_CUSTOMER;
    });
    // A customer is told of after the transactions, and before the memorized ones.
    if (!used || ElementHasTargets()) return IsUsedInTransactions(*this, use, showMessages) || used;
    constexpr int isRepOfCustomer = 754;
    if (showMessages) OVWarnMsgO(Text(Strings::refusals, isRepOfCustomer, customer).c_str());
    return true;
}

// The person may answer by making the rep inactive, which another element of it then does.
bool CSalesRep::InUse(unsigned char showMessages) const {
    return CSalesRep(GetRecNum(), featurePlain).InUse(showMessages);
}

ResultCode CSalesRep::Validate(FormWinTag* form, void* data) {
    // This result is held back. The checks below return their own refusals first, and it is
    // answered only when they all pass.
    const ResultCode result = SetDataBeforeValidate();
    const CName& name = GetAssociatedName();
    // Must come before CheckAssociatedName, which lets an invalid name through.
    if (name.IsNotValid()) return SalesRepResult::noName;
    if (const ResultCode type = CheckAssociatedName(name); Result::Failed(type)) return type;
    if (const ResultCode basic = SmallList::CheckNameAndRoom(*this); Result::Failed(basic)) {
        return basic;
    }
    CSalesRep other(0, featurePlain);
    // The search also finds the rep being saved, hence the comparison. If "JD" already stands for
    // a name, saving "XY" for that name stops here, while saving "JD" again goes on.
    if (name.FindAssociatedSalesRep(&other) && !(other == *this)) {
        const ResultCode taken = ELCheckDuplicateOrPendingDelete(this, &other, form);
        // The clash is over the name and not the initials, so the general code is swapped for one
        // that says so. Other codes, such as those for a pending delete, pass unchanged.
        return taken == ListResult::nameExists ? SalesRepResult::nameHasRep : taken;
    }
    // Now the initials themselves are compared with those of other reps; `other` is used again for
    // the one that is found.
    if (EdListFindDuplicate(this, &other, 0, nullptr, nullptr)) {
        return ELCheckDuplicateOrPendingDelete(this, &other, form);
    }
    // Comes last, so that nobody is asked about a rep that would be refused anyway.
    const ResultCode refusal = SmallList::AskToSave(*this, data);
    return Result::Failed(refusal) ? refusal : result;
}

bool CSalesRep::SetupOrvaAdd(char* text, short, std::int64_t, EdListAddNewMiscData*) {
    std::string initials = std::string(text).substr(0, sizeof(Record::name) - 1);
    // With nothing but blanks the search answers npos, and adding 1 wraps it to 0, which leaves an
    // empty text. "AB  " becomes "AB".
    initials.resize(initials.find_last_not_of(' ') + 1);
    // The length is measured on the whole text and not on the shortened copy, so "ABCDEFG" brings
    // a warning instead of being saved as "ABCDE".
    if (!ValidateInitials(initials.c_str()) || !ValidateNameLength(text)) return false;
    return TakenOrTold(*this, {SetInitials(initials.c_str())});
}

// A rep whose name can't be read gets a new one of its own.
bool CSalesRep::VerifyData(unsigned char* changed, unsigned char fix, std::uint64_t size,
                           UList<VerifyIfcType>* clients) {
    constexpr int repWithoutName = 245;
    // A valid reference isn't enough: the record behind it must also be readable.
    bool sound = GetAssociatedName().IsValid() && GetAssociatedName().ReadFromDisk();
    if (!sound) {
        ProblemCheckpoint problem;
        problem.LogProblem(repWithoutName);
        problem.Record(*this);
        std::string text;
        CName name(newRecNum, featurePlain);
        // The lock is tried only when a repair is asked for. It is held from the search for a free
        // name until the new name is stored, and released on success and failure alike.
        const bool isLocked = fix && EdListLockList(nullptr, name.GetList());
        if (isLocked) {
            constexpr int repTexts = 11150, madeUpName = 2;
            text = FindUnusedName(Text(repTexts, madeUpName, GetName()));
            // The made-up name becomes an "other" name because that is among the types
            // CheckAssociatedName accepts.
            const ResultCode refusal = FirstRefusal({name.SetType(OvEnumerations::NAME_OTHER),
                                                     name.SetName(text.c_str(), CBFunctor0())});
            // The order matters: the name must be on disk before the rep refers to it. A refusal
            // at any step skips the rest and leaves `sound` false.
            sound = !Result::Failed(refusal) && name.WriteToDisk() &&
                    !Result::Failed(SetAssociatedName(name, CBFunctor0()));
            EdListReleaseLockList(name.GetList());
        }
        if (sound) {
            *changed = true;
            problem.ProblemFixed("Name changed to '" + text + "'");
        } else if (fix && !isLocked) {
            // The name list couldn't be locked, so the reason for that is recorded rather than
            // calling the problem unfixable. Without `fix` neither branch runs and the problem is
            // only logged.
            problem.Record(ExplainRefusedLock().GetMessage());
        } else if (fix) {
            problem.ProblemNotFixable();
        }
    }
    // The base check stands on the left so that it runs even when the name couldn't be mended.
    return SmallListElement::VerifyData(changed, fix, size, clients) && sound;
}

std::vector<FormBinding> CSalesRep::GetBindings() {
    // The type is not stored in the rep. Its field reads it from the name and listens to the
    // reference to that name, so choosing another name updates it.
    auto* type = new FOBinder<Util::TString, Util::TString, const Util::TString&>(
        {}, {this, &CSalesRep::GetNameType}, {}, {this, &CSalesRep::AdviseAssociatedName},
        {this, &CSalesRep::UnadviseAssociatedName});
    return {{nameField, AssociatedNameBinder()},
            {initialsField, ListNameBinder()},
            {typeField, type},
            {inactiveBox, IsHiddenBinder()}};
}

// The caller holds this as a plain pointer until it comes back to DestroyEditState, which must
// cast it to the same class.
void* CSalesRep::InitEditState(std::int64_t) { return new ElSalesRepEdListChanged(*this); }

void CSalesRep::DestroyEditState(void* editState) {
    delete static_cast<ElSalesRepEdListChanged*>(editState);
}

void CSalesRep::InitializeEditForm(FormWinTag* form, short view) {
    SmallListElement::InitializeEditForm(form, view);
    const auto* edit = static_cast<EdListEditData*>(FormWinGetRefCon(form));
    // Relies on the edit state being the object that InitEditState returned; the cast itself
    // checks nothing.
    static_cast<ElSalesRepEdListChanged*>(edit->editState)->m_form = form;
    InitializeListData();
}

ResultCode CSalesRep::InitializeListData() {
    // A new rep may already carry initials, such as those from SetupOrvaAdd. Then suggesting is
    // turned off, and choosing a name doesn't overwrite them.
    if (IsNew()) SetSuggestInitials(!*GetName());
    return Result::ok;
}

void CSalesRep::AdviseNotificationLists() {
    AdviseAssociatedName({this, &CSalesRep::AssociatedNameChanged});
}

void CSalesRep::UnadviseNotificationLists() {
    // Names the same object and method as AdviseNotificationLists; the two must be changed
    // together.
    UnadviseAssociatedName({this, &CSalesRep::AssociatedNameChanged});
}

void CSalesRep::AssociatedNameChanged() {
    // Without a valid name the initials stay as they are instead of being emptied.
    if (!m_suggestInitials || GetAssociatedName().IsNotValid()) return;
    char initials[sizeof(Record::name)];
    // Plain initials may belong to another rep already; Validate finds that out when the rep is
    // saved.
    MakeRepInitialsFromName(initials, GetAssociatedName().GetName(), repInitialsPlain);
    SetInitials(initials);
}

ResultCode CSalesRep::FieldDataChanged(FormWinTag* form, short field) {
    // Typing initials stops the suggestions, and clearing the field starts them again.
    if (field == initialsField) SetSuggestInitials(!*GetName());
    if (field == nameField) {
        // A new name may have changed the initials through AssociatedNameChanged, and the type
        // depends on it as well, so both are drawn again.
        FormWinRefreshObj(form, initialsField);
        FormWinRefreshObj(form, typeField);
    }
    return Result::ok;
}

ResultCode CSalesRep::FormButtonClick(FormWinTag* form, short object, short) {
    if (object != editNameButton) return Result::ok;
    const CName& name = GetAssociatedName();
    if (name.IsValid()) {
        FormWinTag* opened = EdListDoEdit(name.GetList(), name.GetView(), name.GetRecNum(), form);
        // From a modal form the name's form is run at once, but only if it is the last one in the
        // list of open forms.
        if (FormWinIsModal(form) && opened == FormWinGetOpen().back()) FormWinRun(opened);
    } else {
        constexpr int chooseNameFirst = 1022;
        new DelayedWarnMsg(Text(Strings::moreRefusals, chooseNameFirst).c_str());
        FormWinSelectObj(form, nameField, 0);
    }
    return Result::ok;
}

void CSalesRep::DumpFields(ElementDump& dump) const {
    dump.Tag("AssociatedName", GetAssociatedName().GetName());
}

bool MakeRepInitialsFromName(char* initials, const char* name, SalesRepInitialType type) {
    char first[sizeof(NameFields::first)], middle[sizeof(NameFields::mi)],
        last[sizeof(NameFields::last)];
    NameSplit(name, first, middle, last);
    std::string base;
    // Each part gives its first character, or none if it is empty: "Ann", "" and "Lee" make "AL".
    for (const char* part : {first, middle, last}) base.append(part, *part ? 1 : 0);
    // When the split yields no parts, up to three characters of the name itself are used. The base
    // is thus at most 3 long.
    if (base.empty()) base = std::string(name).substr(0, 3);
    std::strcpy(initials, base.c_str());
    if (base.empty() || type != repInitialsUnique) return !base.empty();

    constexpr int mostNumbers = 100;
    CSalesRep rep(0, featurePlain);
    // If "AL" is taken the tries go "AL0", "AL1" and so on to "AL99"; with that taken too, it
    // gives up. Three letters, two digits and the closing zero fill the 6 bytes exactly, so a
    // higher limit would need a larger buffer.
    for (int number = 0; rep.StringToItem(initials, searchExact, 0); ++number) {
        if (number == mostNumbers) {
            *initials = 0;
            return false;
        }
        std::strcpy(initials, (base + std::to_string(number)).c_str());
    }
    return true;
}

bool CreateSalesRep(CSalesRep* rep, const char* initials, const CName& name) {
    // Cleared before the first check, so that a refusal doesn't leave the caller's old record in
    // it.
    rep->SetRecNum(0);
    if (!Util::Ops::Verify(DoNameTypesMatch(name.GetAbstractType(), vendorsEmployeesOthers),
                           "cName.GetType() == NTYPE_VENDOR || cName.GetType() == NTYPE_EMPLOYEE "
                           "|| cName.GetType() == NTYPE_PAYEE") ||
        !initials || !*initials || std::strlen(initials) >= sizeof(Record::name)) {
        return false;
    }
    // Existing initials win: that rep is answered with the name it already has, and `name` is not
    // compared with it.
    if (rep->StringToItem(initials, searchExact, 0)) return true;
    if (name.FindAssociatedSalesRep(nullptr)) return false;
    // Built in an element of its own; the caller's rep receives the number only after the record
    // is on disk.
    CSalesRep added(newRecNum, featurePlain);
    if (Result::Failed(added.SetInitials(initials)) ||
        Result::Failed(added.SetAssociatedName(name, CBFunctor0())) ||
        Result::Failed(added.SetIsHidden(name.GetIsHidden())) || !added.WriteToDisk()) {
        return false;
    }
    rep->SetRecNum(added.GetRecNum());
    return true;
}

// The name length of 5 is the 6-byte field without its closing zero; a change to that field has to
// be matched here.
constinit const ListDescription salesRepList{
    .type = OvEnumerations::EL_SALES_REP,
    .name = "SalesReps",
    .table = "sales_reps",
    .id = 35,
    .rowSize = sizeof(SalesRepRow),
    .nameLength = 5,
    .records = 15,
    .layout = &salesRepInfo,
    .orders = {.view = SalesRepCompare, .qualified = SalesRepCompare},
    .procedure = SalesRepProc,
};
