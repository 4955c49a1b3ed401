// The life of a name: its record, its type and its place, and the values that a new one begins
// with.
#include "lists/names/el_cname.h"

#include "frame/refused_setters.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/names/contact_labels.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/name_copies.h"
#include "lists/pricing/el_cbillingratelevel.h"
#include "lists/small/el_csrep.h"
#include "platform/choicebook/prefs.h"
#include "platform/formsmith/messages.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/list_references.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/seedbank_cached_values.h"

template struct ElementClass<CName>;
template class RefCountedRecord<NameType>;
template class ListElement<CName, NameType, NameListTag, GetNameListPtr>;
template class TreeElement<ListElement<CName, NameType, NameListTag, GetNameListPtr>>;

using namespace OvEnumerations;

namespace {

constexpr short ethnicityChoices = 1328;

const DataListInfo& Table() { return *nameList.layout; }

// What depends on the day and on the company.
void SetCurrentValues(NameFields& record) {
    record.balDate = GetSystemDate();
    ShowDefaultContactLabels(record);
    if (const PrefsTag* preferences = PrefGetPrefHandleRef()) {
        record.taxCountry = static_cast<std::int16_t>(preferences->GetCountry());
    }
}

void SetTaxDefaults(NameFields& record, const PrefsTag& preferences) {
    // Has to run after SetCurrentValues, whose taxCountry is replaced by the legal country under
    // the extended model. Otherwise just a customer gets a tax item and code, and only with sales
    // tax enabled.
    if (SeedbankCachedValues::UsingExtendedTaxModel()) {
        record.taxCountry = static_cast<std::int16_t>(preferences.GetLegalCountry());
    } else if (record.type == NAME_CUSTOMER && preferences.GetSalesTaxEnabled()) {
        record.taxItem = preferences.GetDefaultTaxItem().GetRecNum();
        record.salesTaxCode = preferences.GetDefaultTaxableCode().GetRecNum();
    }
}

}  // namespace

const SmallListInfo CName::info = [] {
    SmallListInfo made{};
    made.listTitle = 1;
    made.dictionary = 2;
    made.component = 9;
    made.dumpTag = "NameObject";
    made.showsDataToApprovers = true;
    made.description = 7;
    return made;
}();

// The record.

NameType::NameType(ConstructWithEmpData mode, FeatureType feature) {
    Table().Init(this, feature);
    SetCurrentValues(*this);
    if (mode == withoutEmpData) return;
    employee.payroll.emplace();
    employee.hr.emplace();
}

NameType::NameType(const NameType& other)
    : NameType(withoutEmpData, other.parent.GetFeatureType()) {
    Table().Copy(this, &other, allFields);
}

NameType& NameType::operator=(const NameType& other) {
    if (this == &other) return *this;
    // A contact's value comes along with the row that shows it.
    char own[contactLabelCount][sizeof *contactValues];
    // The copy overwrites the contact values, so they are saved first. The loop then goes by
    // contactLabels as they are after the copy: if they hold 1 and 2 but not 3, own[2] goes back
    // to contactValues[2].
    std::memcpy(own, contactValues, sizeof own);
    Table().Copy(this, &other, userFields | internalFields);
    for (int label = 1; label <= contactLabelCount; ++label) {
        if (std::ranges::find(contactLabels, label) != std::end(contactLabels)) continue;
        std::memcpy(contactValues[label - 1], own[label - 1], sizeof *contactValues);
    }
    return *this;
}

bool NameType::operator==(const NameType& other) const {
    return Table().AreEqual(this, &other) && CompareContantInfo(other) &&
           CompareShipToAddresses(other);
}

void NameType::Clear() {
    // Noted before the table clears the record. A record that had the blocks gets fresh ones, and
    // one without them stays without.
    const bool hadBlocks = employee.payroll.has_value();
    Table().Clear(this);
    SetCurrentValues(*this);
    if (!hadBlocks) return;
    employee.payroll.emplace();
    employee.hr.emplace();
}

void NameType::SetType(NameTypeType newType) {
    type = newType;
    // Leaving the employee type drops the payroll and hr blocks with their data. For an employee,
    // blocks that exist are kept, so setting the same type again loses nothing.
    if (type != NAME_EMPLOYEE) {
        employee = {};
        return;
    }
    if (!employee.payroll) employee.payroll.emplace();
    if (!employee.hr) employee.hr.emplace();
}

// The date of the opening balance isn't kept, and the employees of older files have no blocks.
void NameType::InitAfterRead() {
    if (balDate == NullDate) balDate = GetSystemDate();
    if (type != NAME_EMPLOYEE) return;
    // Setting the type it already has adds missing blocks, which must happen before payroll is
    // dereferenced below.
    SetType(type);
    InitEmpDataAfterRead(&*employee.payroll);
}

// The element.

CName::CName(int recNum, unsigned char isBare, FeatureType feature) : TreeElement(feature) {
    SetRecNum(recNum);
    if (!isBare) {
        SetUp();
    } else if (!SpecialSetup()) {
        ValidateRecNum();
    }
}

// Also after the fields of a newer record were taken over.
void CName::ReadExtraFromDisk() { Loaded()->InitAfterRead(); }

void CName::CopyIntFields(void* to, const void* from) {
    if (!Util::Ops::Verify(to && from, "toThis != 0 && fromThis != 0")) return;
    Table().Copy(to, from, internalFields);
}

void CName::CopyInternalFieldsFromList(void* to) {
    if (!Util::Ops::Verify(to, "toThis != 0") ||
        !Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode()")) {
        return;
    }
    // The pointer must be to a NameType, as the cast can't check it. The amounts come from the
    // list's row and not from the loaded record.
    auto& record = *static_cast<NameType*>(to);
    record.endingBal = GetRow()->endingBal;
    record.endingBalHome = GetRow()->endingBalHome;
    record.estimateTotal = GetRow()->estimateTotal;
}

CAttributeContainer& CName::GetAttributeContainer() const {
    // Indexed by type, so the order must follow the type values: type 0 sets 2, type 1 sets 4 and
    // type 3 sets 2048.
    constexpr int bitOfType[] = {2, 4, 8, 2048};
    CAttributeContainer& attributes = TreeElement::GetAttributeContainer();
    if (const NameTypeType type = _GetType(); HasDiskData() && type >= 0 && type <= NAME_OTHER) {
        attributes.SetListOwnerAccessFlag(bitOfType[type], *this);
    }
    return attributes;
}

void CName::SetHasAttachments(bool has) {
    Write(PLACE_OF(hasAttachments).With(FieldPlace::unlocked), has);
}

bool CName::GetHasAttachments() const { return Read(PLACE_OF(hasAttachments)); }

void CName::InitializeHasNotesFlag(unsigned char hasNotes) {
    if (!Util::Ops::Verify(IsSeparateEditMode(), "IsSeparateEditMode()")) return;
    // Goes straight into the loaded record and not through Write, which is why separate edit mode
    // is demanded above.
    if (Loaded()) Loaded()->hasNotes = hasNotes;
}

bool CName::GUIDAlreadyUsed(const char* ident) {
    return GetType() == NAME_OTHER ? IsExternalIdentUsed(*this, ident)
                                   : GUIDAlreadyUsed(ident, GetType());
}

unsigned char CName::GUIDAlreadyUsed(const char* ident, NameTypeType type) const {
    // A type out of range is answered as used, so that no ident passes for it.
    return type < NAME_CUSTOMER || type > NAME_OTHER || IsExternalIdentUsed(*this, ident, type);
}

// Type and place.

bool DoNameTypesMatch(short type, short asked) {
    // The numbers 5 and 7 ask for a range of types and so rely on the order of the type values. 9
    // asks for vendors alone, and other numbers for the type of that very value.
    switch (asked) {
        case 5:
            return type >= NAME_VENDOR && type <= NAME_OTHER;
        case 7:
            return type >= NAME_CUSTOMER && type <= NAME_OTHER;
        case 9:
            return type == NAME_VENDOR;
        default:
            return type == asked;
    }
}

NameTypeType CName::GetType() const {
    if (GetRecNum() >= 0) return Read(PLACE_OF(type));
    if (GetFeatureType() != featureReadOnlyDisk) {
        Util::Ops::Log(Util::Ops::cannotContinue,
                       "Orvanta has detected a problem with your company data file.\nTo fix this,"
                       " go to File > Utilities > Rebuild Data");
    }
    return NAME_NONE;
}

// Unlike GetType this logs nothing when there is no record number. It prefers the loaded record
// and falls back on the list's row.
NameTypeType CName::_GetType() const {
    if (Loaded()) return Loaded()->type;
    return GetRecNum() < 0 ? NAME_NONE : static_cast<NameTypeType>(GetRow()->type);
}

ResultCode CName::SetType(NameTypeType type) {
    if (!MayChange()) return ListResult::noWriteLock;
    // A new name is a customer to begin with, and needs its currency all the same.
    if (IsNotNew() && type == GetType()) return Result::ok;
    // The record's own SetType does the storing, so that the employee blocks come and go with the
    // type.
    const ResultCode result =
        Write(PLACE_OF(type), type, {}, Result::ok, [&] { Loaded()->SetType(type); });
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    if (!Result::Failed(result) && preferences && preferences->GetUseMultiCurrency() &&
        GetCurrency().IsNotValid()) {
        SetDefaultCurrency();
    }
    // A customer has none.
    if (!Result::Failed(result) && type == NAME_CUSTOMER && GetBillingRateLevel().IsValid()) {
        return SetBillingRateLevel(CBillingRateLevel(featurePlain));
    }
    return result;
}

void CName::InitRebuildRecord() {
    // The type has to change first, because FindAssociatedSalesRep below finds none for a
    // customer. Setting it on the record passes by the lock check and the currency step of
    // CName::SetType.
    if (NameType* record = Writable()) record->SetType(NAME_OTHER);
    // Its lines are still in the books.
    if (IsNotNew()) RecoverBalance();
    // Whoever stands for it would become inactive with it.
    if (CSalesRep rep(featurePlain); FindAssociatedSalesRep(&rep) && !rep.GetIsHidden()) {
        FailSaveOnRefusal({SetIsHidden(false, {})});
    }
}

bool CName::CompareView(short view) const {
    // A view is one more than the number that DoNameTypesMatch is asked for, and 0 matches
    // everything. View 6 asks for 5, which is NAME_VENDOR to NAME_OTHER.
    return view == 0 || DoNameTypesMatch(GetAbstractType(), static_cast<short>(view - 1));
}

void CName::SetTypeFromView(short view) {
    // The order decides when a view covers several types: views 6 and 8 both give NAME_OTHER. View
    // 0 asks for -1, matches none and leaves the type alone.
    for (const NameTypeType type : {NAME_OTHER, NAME_VENDOR, NAME_CUSTOMER, NAME_EMPLOYEE}) {
        if (DoNameTypesMatch(static_cast<short>(type), static_cast<short>(view - 1))) {
            SetType(type);
            return;
        }
    }
}

// A new name.

// What the name begins with is no edit, and so the copy from before the edit gets it too.
ResultCode CName::InitializeListData() {
    if (IsMultiCurrencySupported()) ClearShipToAddresses();
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    if (!IsNew() || !preferences || !Writable()) return Result::ok;

    const bool isJob = HasAParent() && GetParent().GetType() == NAME_CUSTOMER;
    // A job takes its parent's values instead of the defaults, so the ship-to addresses and card
    // fields have to be cleared after this step and not before.
    isJob ? TakeOverFromParent() : SetDefaults();
    NameType& record = *Loaded();
    *record.defaultShipToId = 0;
    record.ClearShipToAddresses();
    record.encryptedCardNumber.clear();
    record.cardConsent = 0;
    record.cardConsentSource = NameFields::noConsentSource;
    if (IsEmployee()) SetEmployeeDefaults();
    // Asked after the takeover, so that a job keeps a valid currency of its parent.
    if (preferences->GetUseMultiCurrency() && GetCurrency().IsNotValid()) SetDefaultCurrency();

    if (auto* before = static_cast<CName*>(GetWritableOldEditData());
        before && before->Writable()) {
        NameType& old = *before->Loaded();
        // The type must be there before SetTaxDefaults runs, since that looks at it to decide on
        // item and code.
        old.type = record.type;
        old.employee = record.employee;
        old.creditLimit = old.estimateTotal = noAmount;
        SetCurrentValues(old);
        SetTaxDefaults(old, *preferences);
        if (preferences->GetUseMultiCurrency() && IsMultiCurrencySupported()) {
            old.currency = preferences->GetHomeCurrency().GetRecNum();
        }
    }
    return Result::ok;
}

void CName::SetDefaults() {
    // Neither the record nor the preferences are tested here; InitializeListData has done so
    // before it calls this.
    NameType& record = *Loaded();
    SetCurrentValues(record);
    SetTaxDefaults(record, *PrefGetPrefHandleRef());
    record.creditLimit = record.estimateTotal = noAmount;
    if (record.type == NAME_VENDOR) {
        record.reportingPeriod = record.reportingPeriodEnds = REPORTING_QUARTERLY;
    }
    // Row 0 of the list holds the transmitMemo that a new name begins with.
    record.transmitMemo = reinterpret_cast<const Row*>(GetList()->GetRow(0))->transmitMemo;
}

// A job begins like its parent, but for what is that one's own.
void CName::TakeOverFromParent() {
    const CName parent(ReadRecNum(placeOfParent), featurePlain);
    // If the parent can't be read, the record is left as it was.
    if (!parent.ReadFromDisk()) return;
    NameType& record = *Loaded();
    // The assignment below brings in the parent's fields, so the name is saved first and put back,
    // and the parent and level are set anew: a parent at level 1 gives a job at level 2.
    const std::string name = record.name;
    record = *parent.Loaded();
    StoreText(record.name, name.c_str());
    record.parent.SetRecNum(parent.GetRecNum());
    record.subLevel = static_cast<std::int16_t>(parent.GetSubLevel() + 1);
    record.paymentMethod = record.jobValue = 0;
    record.balDate = GetSystemDate();
    DropWhatIsOfOneName(record);
    SetParent(parent);
}

void DropWhatIsOfOneName(NameType& record) {
    record.endingBal = record.endingBalHome = record.endingAltBal = BalType();
    // No estimate is noAmount here, as in SetDefaults, while the balances become a default
    // BalType.
    record.estimateTotal = noAmount;
    record.firstOpenDate = NullDate;
    record.rootDependencyCount = record.timeStamp = 0;
    record.hasNotes = record.hasAttachments = record.hasUnbilledReimbursable = 0;
    record.toBeDeleted = record.wasImported = 0;
    *record.listIdent = *record.externalIdent = 0;
    // The rest of a card lies in attributes.
    record.attributes.ClearAttributes();
    record.encryptedCardNumber.clear();
    record.cardConsent = 0;
    record.cardConsentSource = NameFields::noConsentSource;
}

// The state of the edit form.

CNameEditStateType::CNameEditStateType(const CName& name)
    : ethnicities(PickListIDLoadResource(GetOVListsInstance(), ethnicityChoices)) {
    Reinit(name);
    // Has to follow Reinit, which sets both to noAmount. A new state thus begins with a default
    // BalType, and one that is reinitialised later with noAmount.
    edited.openingBalance = edited.openingBalanceHome = BalType();
}

void CNameEditStateType::Reinit(const CName& name) {
    edited = {};
    edited.openingBalance = edited.openingBalanceHome = noAmount;
    // City and zip are received just because the call delivers them; the state and the streets go
    // straight into edited.
    char city[32], zip[14];
    name.GetFormalCityStateAddr(city, edited.state, zip, edited.street1, edited.street2);
}

void* CName::InitEditState(std::int64_t previous) {
    // The state lives until DestroyEditState deletes it. From a previous state only
    // fromNewCustomerCommand is carried over, and a previous of 0 means there is none.
    auto* state = new CNameEditStateType(*this);
    if (const auto* before = reinterpret_cast<const CNameEditStateType*>(previous)) {
        state->edited.fromNewCustomerCommand = before->edited.fromNewCustomerCommand;
    }
    return state;
}

void CName::ReinitEditState(void* editState, std::int64_t) {
    if (editState) static_cast<CNameEditStateType*>(editState)->Reinit(*this);
}

void CName::DestroyEditState(void* editState) {
    delete static_cast<CNameEditStateType*>(editState);
}

CName* CName::GetNameFromFormWin(const FormWinTag* form) {
    // A form that shows another kind of element gives null through the dynamic_cast.
    return form ? dynamic_cast<CName*>(EdListGetFormElement(form)) : nullptr;
}

CNameEditStateType* CName::GetNameEditStateFromFormWin(const FormWinTag* form) {
    // The stored editState is cast without a check, which holds only for a form that shows a name.
    if (!GetNameFromFormWin(form)) return nullptr;
    return static_cast<CNameEditStateType*>(
        static_cast<EdListEditData*>(FormWinGetRefCon(form))->editState);
}

CName* CName::GetNameFromSubFormMgr(const FormMgrTag* subForm) {
    return GetNameFromFormWin(FormMgrGetWindow(subForm));
}

CNameEditStateType* CName::GetNameEditStateFromSubFormMgr(const FormMgrTag* subForm) {
    return GetNameEditStateFromFormWin(FormMgrGetWindow(subForm));
}

// In use.

bool CName::FindAssociatedSalesRep(CSalesRep* rep) const {
    std::vector<int> reps;
    // A customer or a new name is answered without a search, and a search that fails counts as
    // none found.
    if (GetType() == NAME_CUSTOMER || IsNew() ||
        !Succeeded(GetNaming(*GetSalesRepListPtr(), *this, reps)) || reps.empty()) {
        return false;
    }
    // With several the first is taken. A caller that just wants to know whether there is one can
    // pass null.
    if (rep) rep->SetRecNum(reps.front());
    return true;
}
