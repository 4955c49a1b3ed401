// The account's record: how it is stored, copied and compared, and what follows from its fields.
#include "lists/accounts/el_caccnt.h"

#include "lists/names/el_cname.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/entrymill/balances.h"
#include "platform/entrymill/problem_checkpoint.h"
#include "platform/entrymill/transactions.h"
#include "platform/extrapack/form_1099.h"
#include "platform/rollbook/columns.h"
#include "platform/seedbank/tax_lines.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/seedbank_cached_values.h"
#include "platform/toolbench/tax_ids.h"

// One layout describes the account's record, and the initializing, copying, clearing and comparing
// of records all go through it. CAccnt builds on the list and tree templates: its setters check
// the right to change and the value before they write, and a new account gets a tax line and
// currency to suit its type. Texts of number and name are built and taken apart around one
// separator, so the functions for both must agree on it. VerifyData counts the balances again from
// the lines and can mend them, and accntList hands the layout and the sort orders to the list
// engine.
template struct ElementClass<CAccnt>;
// These explicit instantiations put the code of the base templates' members into this file, where
// the types they need are complete.
template class RefCountedRecord<AccntType>;
template class ListElement<CAccnt, AccntType, AccntRow, GetAccntListPtr>;
template class TreeElement<ListElement<CAccnt, AccntType, AccntRow, GetAccntListPtr>>;

using namespace OvEnumerations;

namespace {

// The word with the bits at the end of the row.
constexpr std::int16_t rowBits = 124;
// The type takes the low five bits, the special role the next five, and each flag one bit above
// them. Type 3 with role 2 makes 3 + 2 * 32 = 67, or 0x43. The masks mustn't overlap, and neither
// value can exceed 31 in the row.
constexpr std::uint32_t typeBits = 0x1F, specialBits = 0x3E0, isReimbBit = 0x400,
                        onlineEnabledBit = 0x800, checkToSendBit = 0x1000;

using Record = AccntType;
using Row = AccntRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    COLUMN(number, "number"),
    COLUMN(type, "type").InRowBits(rowBits, typeBits),
    Engine::Parent(EL_ACCNT),
    Engine::SubLevel(),
    COLUMN(desc, "description"),
    COLUMN(bankNum, "bank_number").Secret(),
    COLUMN(routingNumber, "routing_number").Secret(),
    Engine::Usual(),
    COLUMN(currency, "currency").Names(EL_CURRENCY),
    COLUMN(classField, "class").Names(EL_CLASS),
    COLUMN(taxCode, "sales_tax_code").Names(EL_SALES_TAX_CODE),
    COLUMN(taxAgency, "tax_agency").Names(EL_NAME),
    COLUMN(taxLineID, "tax_line"),
    COLUMN(isReimb, "reimbursable").InRowBits(rowBits, isReimbBit),
    COLUMN(reimbAccnt, "reimbursement_account").Names(EL_ACCNT),
    COLUMN(workPaperRef, "work_paper"),
    COLUMN(color.red, "color_red"),
    COLUMN(color.green, "color_green"),
    COLUMN(color.blue, "color_blue"),
    COLUMN(hasAttachments, "has_attachments"),
    COLUMN(onlineEnabled, "online").InRowBits(rowBits, onlineEnabledBit),
    COLUMN(showOnlineTab, "shows_online_tab"),
    COLUMN(payrollEFPBankAccountType, "payroll_account_type"),
    COLUMN(lastPrintDoc, "last_printed_document"),
    COLUMN(lastStmtDate, "last_statement"),
    MEMBER(balance),
    MEMBER(balDate),
    MEMBER(onlineInfoRead).Through(MEMBER(onlineBillPmt)).Uncompared(),
    COLUMN(special, "special").InRowBits(rowBits, specialBits).Internal(),
    COLUMN(checkToSend, "has_checks_to_print").InRowBits(rowBits, checkToSendBit).Internal(),
    COLUMN(endingBal, "balance").Internal(),
    COLUMN(endingBalHome, "balance_home").Internal(),
    COLUMN(lastHandDoc, "last_document").Internal(),
    COLUMN(lastMatchedTx, "last_matched").Internal(),
    COLUMN(reconStmtDate, "statement_date").Internal(),
    COLUMN(reconStmtAmount, "statement_amount").Internal(),
    COLUMN(adjustmentExchRate, "adjustment_rate").Internal(),
    COLUMN(serviceChargeDate, "service_charge_date").Internal(),
    COLUMN(serviceChargeAmount, "service_charge").Internal(),
    COLUMN(serviceChargeExchRate, "service_charge_rate").Internal(),
    COLUMN(serviceChargeAccnt, "service_charge_account").Names(EL_ACCNT).Internal(),
    COLUMN(serviceChargeClass, "service_charge_class").Names(EL_CLASS).Internal(),
    COLUMN(interestDate, "interest_date").Internal(),
    COLUMN(interestAmount, "interest").Internal(),
    COLUMN(interestExchRate, "interest_rate").Internal(),
    COLUMN(interestAccnt, "interest_account").Names(EL_ACCNT).Internal(),
    COLUMN(interestClass, "interest_class").Names(EL_CLASS).Internal(),
    COLUMN(ccPmtAccnt, "card_payment_account").Names(EL_ACCNT).Internal(),
    COLUMN(ccPayee, "card_payment_payee").Names(EL_NAME).Internal(),
    COLUMN(ccMemo, "card_payment_memo").Internal(),
    NeverStored(MEMBER(reservedType), MEMBER(reserved), MEMBER(isSub), MEMBER(reserved285),
                MEMBER(reserved393), MEMBER(reserved398), MEMBER(reserved471),
                MEMBER(reserved517), MEMBER(reserved527), MEMBER(reserved538), MEMBER(onlineCode),
                MEMBER(onlineText)));
// clang-format on

}  // namespace

// constinit makes the compiler refuse any initialization at run time, so static objects elsewhere
// can use the layout whatever the order in which they are built.
constinit const DataListInfo accntInfo(layout);

const DataListInfo& GetAccntDataListInfo() { return accntInfo; }

AccntType::AccntType(FeatureType feature) { accntInfo.Init(this, feature); }

// The record is first initialized with the feature type of the other's parent, and then all the
// fields are copied onto it.
AccntType::AccntType(const AccntType& other) : AccntType(other.parent.GetFeatureType()) {
    accntInfo.Copy(this, &other, allFields);
}

AccntType& AccntType::operator=(const AccntType& other) {
    // Unlike the copy constructor, this copies two groups of fields, and a field in neither group
    // keeps its value.
    accntInfo.Copy(this, &other, userFields | internalFields);
    return *this;
}

// The online fields count only when both records have read them, or neither has.
bool AccntType::operator==(const AccntType& other) const {
    // If just one of the records has read its online fields, the length is 0, and memcmp over no
    // bytes reports equality. Otherwise the bytes from onlineInfoRead onwards are compared, and
    // the layout decides about the rest.
    const std::size_t online =
        onlineInfoRead == other.onlineInfoRead ? Size() - SizeMinusOnlineFields() : 0;
    return std::memcmp(&onlineInfoRead, &other.onlineInfoRead, online) == 0 &&
           accntInfo.AreEqual(this, &other);
}

void AccntType::Clear() { accntInfo.Clear(this); }

// This zeroes the bytes from type onwards without regard to the layout, while Clear goes through
// the layout.
void AccntType::memset0() { std::memset(static_cast<void*>(&type), 0, Size()); }

void CAccnt::CopyIntFields(void* to, const void* from) { accntInfo.Copy(to, from, internalFields); }

// The three values come from the row in the list and not from the stored record. In multi-user
// mode, or without a target, nothing is copied and the caller isn't told.
void CAccnt::CopyInternalFieldsFromList(void* to) {
    if (!Util::Ops::Verify(to, "(toThis != 0)") ||
        !Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode()")) {
        return;
    }
    auto& record = *static_cast<AccntType*>(to);
    record.endingBal = GetRow()->endingBal;
    record.endingBalHome = GetRow()->endingBalHome;
    record.checkToSend = GetRow()->checkToSend;
}

CAccnt& CAccnt::operator=(const CAccnt& other) {
    // The opening balance account belongs to the account held until now, so it goes before the
    // other is taken over. Assigning an account to itself keeps it.
    if (this != &other) m_openingBalanceAccount.Delete();
    TreeElement::operator=(other);
    return *this;
}

void CAccnt::Init() {
    TreeElement::Init();
    // What was worked out for the previous account is dropped here, so that it isn't taken for the
    // next one's.
    m_exchangeRate.reset();
    m_defaultCurrency = 0;
    m_checkOrderFlag = 0;
    m_checkOrderOutcome = orderNothing;
    m_limitListToSizeOfOne = false;
}

void CAccnt::PostInit(const CAbstractEdListElement* other) {
    if (other) {
        // Init has set this to false, so the limit has to be carried over from the other account.
        // The cast requires that other is an account too.
        m_limitListToSizeOfOne = static_cast<const CAccnt*>(other)->m_limitListToSizeOfOne;
    }
}

// Accounts that exist already keep their tax line and currency.
ResultCode CAccnt::InitializeListData() {
    if (!IsNew()) return Result::ok;
    short line = 0;
    if (GetDefaultTaxLineAssignment(line)) SetTaxLineID_PostValidation(line);
    ResetCurrency();
    return Result::ok;
}

// The same text goes into the name and the number, so that a search can match either. If the name
// is refused, the number isn't written.
ResultCode CAccnt::SetSearchKey(const char* text) {
    const ResultCode result = Write(PLACE_OF(name), text);
    return Result::Failed(result) ? result : Write(placeOfNumber.With(FieldPlace::silent), text);
}

ResultCode CAccnt::SetType(AccntTypeType type, CBFunctor0 sender) {
    const ResultCode result = WriteType(type, sender, [&] {
        if (!IsIncomeTaxOn() || !IsNew()) return;
        short& line = Loaded()->taxLineID;
        // The line is emptied first, because a type without a default would otherwise keep the
        // line of the type chosen before.
        line = 0;
        ::GetDefaultTaxLineAssignment(PrefGetPrefHandleRef()->GetIncomeTaxForm(), type, line);
    });
    // A currency that is already set stays. One is filled in for types that can have their own,
    // and only once the type has been written.
    if (!Result::Failed(result) && PrefGetPrefHandleRef() && UsesCurrencies() &&
        IsAccountTypeMultiCurrencyCapable(type) && GetCurrency().IsNotValid()) {
        ResetCurrency();
    }
    return result;
}

// The lock is checked first, so without it even an unchanged value gives noWriteLock.
ResultCode CAccnt::SetIsReimb(unsigned char isReimb, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    return isReimb == GetIsReimb() ? Result::ok : WriteIsReimb(isReimb, sender);
}

FOBinder<char*, char*, char*>* CAccnt::SubAccountParentNameBinder() const {
    return MakeBinder(this, nullptr, &CAccnt::GetParentName);
}

// The approvers are asked last, about a move that has already passed the check of the parent.
// Nothing is changed before they agree.
ResultCode CAccnt::SetParent(const CAbstractEdListElement& parent, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    if (const ResultCode result = ValidateParent(parent); Result::Failed(result)) return result;
    if (ApproveDataEdListElement{ApproveDataEdListElement::changeParent, this}
            .ApproveAll()
            .Failed()) {
        return AccntResult::moveRefused;
    }
    return TreeElement::SetParent(parent, sender);
}

ResultCode CAccnt::SetTaxLineID(short line, CBFunctor0 sender) {
    if (!MayChange() || line != GetTaxLineID()) return WriteTaxLineID(line, sender);
    // The line is unchanged here, but the result of its validation still goes along, so a caller
    // can learn that the present line isn't valid.
    return Write(placeOfTaxLineID.With(FieldPlace::unmarked), line, sender,
                 ValidateTaxLineID(line));
}

// Nothing is validated and no failure is reported. The caller must hold the lock and have a line
// that is known to be good; without the lock the call does nothing.
void CAccnt::SetTaxLineID_PostValidation(short line) {
    if (!MayChange() || line == GetTaxLineID()) return;
    Write(placeOfTaxLineID.With(FieldPlace::silent), line);
}

void CAccnt::SetHasAttachments(bool has) { Write(PLACE_OF(hasAttachments), has); }

bool CAccnt::GetHasAttachments() const { return Read(PLACE_OF(hasAttachments)); }

// View 0 shows all accounts. Any other view is one above a type or a group of types, so view 4
// shows what matches type 3.
bool CAccnt::CompareView(short view) const {
    return view == 0 || DoAccntTypesMatch(GetType(), view - 1);
}

// A view outside the range, such as 0 for all types, gives a bank account.
void CAccnt::SetTypeFromView(short view) {
    const bool isType = view > ACCNT_BANK && view <= ACCNT_NON_POSTING;
    SetType(isType ? static_cast<AccntTypeType>(view - 1) : ACCNT_BANK, CBFunctor0());
}

bool CAccnt::StringToItemNoANum(const char* text, short unused, SearchModeType mode) {
    SetRecNum(EdListStringToItemNoANum(GetList(), text, static_cast<char>(unused), mode));
    return IsValid();
}

// The rules of the tree come first, and a refusal there returns without the message about retained
// earnings.
bool CAccnt::CanAddThisItem(const CAbstractEdListElement& parent) {
    constexpr int staysOnTop = 270;
    if (!TreeElement::CanAddThisItem(parent)) return false;
    if (!IsSpecial(SPECIAL_RETAINED_EARNINGS)) return true;
    OVWarnMsgO(staysOnTop);
    return false;
}

ResultCode CAccnt::DuplicateFinish(const CAbstractEdListElement&) {
    // The balances copied with the record come from the original's lines, and the duplicate has
    // none yet, so both start at zero.
    KeepEndingBal(BalType(), BalType());
    return Result::ok;
}

bool CAccnt::UsedInTarg(TargType* line) const { return line->GetAccnt() == ElementRef(*this); }

// The result tells whether the line was changed. A line on another account is left as it is.
bool CAccnt::UpdateItemInTarg(TargType* line, CAbstractEdListElement& replacement) {
    if (!UsedInTarg(line)) return false;
    line->SetAccnt(replacement);
    return true;
}

bool CAccnt::CanHaveTaxCodes() const {
    const AccntTypeType type = GetType();
    return type == ACCNT_COST_OF_GOODS_SOLD || DoAccntTypesMatch(type, ACCNT_ALL_EXPENSES);
}

// The special role is enough by itself. Without it, three things must hold together: the extended
// tax model, the tax flag and one of the two current types.
bool CAccnt::IsSalesTaxAccount() const {
    if (IsSpecial(SPECIAL_SALES_TAX)) return true;
    const AccntTypeType type = GetType();
    return SeedbankCachedValues::UsingExtendedTaxModel() && GetIsTaxAccount() &&
           (type == ACCNT_OTHER_CURRENT_LIABILITY || type == ACCNT_OTHER_CURRENT_ASSET);
}

int CAccnt::GetMaxNumOfRecs(const CAbstractEdListElement* element) {
    // For an account with a special role the limit is 0. A plain account, or none at all, gets the
    // limit of the list.
    if (element && static_cast<const CAccnt*>(element)->GetSpecial() != SPECIAL_NONE) return 0;
    return EdListGetListMaxRecsFromSeedbank(GetAccntListPtr());
}

// Tax lines and 1099 forms.

ResultCode CAccnt::CheckTaxLineID(short line) const {
    if (!IsIncomeTaxOn()) return Result::ok;
    if (const ResultCode unknown = IsTaxLineIDExisting(line); Result::Failed(unknown)) {
        return unknown;
    }
    short usual = 0;
    return GetDefaultTaxLineAssignment(usual) && usual != line ? 1 : 0;
}

ResultCode CAccnt::IsTaxLineIDExisting(short line) const {
    return GetTaxIDPtr()->IsTaxLineIDValid(line) ? Result::ok : AccntResult::taxLineUnknown;
}

// Without preferences the result is false and line is left untouched, so callers set it
// beforehand.
bool CAccnt::GetDefaultTaxLineAssignment(short& line) const {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    return preferences &&
           ::GetDefaultTaxLineAssignment(preferences->GetIncomeTaxForm(), GetType(), line);
}

ResultCode CAccnt::GetTaxLineNameString(Util::TString& text) const {
    // The text is emptied first, so that a failure doesn't leave the previous line's name in it.
    text.Release();
    TaxIDList* lines = GetTaxIDPtr();
    if (!lines->IsReady()) return Result::fail;
    text = lines->GetTaxString(GetTaxLineID()).c_str();
    return Result::ok;
}

int GetTaxLineForAccount(short form, short number) {
    const auto* mapping = Seedbank::TaxLineMapping::FindByID(std::to_string(number).c_str());
    return mapping ? mapping->GetLine(form) : 0;
}

// False also comes back when the categories can't be read, so it doesn't prove that the account is
// unused.
bool CAccnt::AccntUsedIn1099() const {
    T1099ManagerType* manager = T1099ManagerType::GetManager();
    return manager->m_ReadCategoryList(0) && manager->m_AccountIsInUse(*this);
}

// The account's parts are tried one by one, and the message names the part that was found in use.
bool CAccnt::SubAccntUsedIn1099(unsigned char showMessage) const {
    constexpr int subAccount = 681, explanation = 675;
    return AnyPart(*this, [&](const CAccnt& part) {
        if (!part.AccntUsedIn1099()) return false;
        if (showMessage) {
            OVWarnMsgO((Text(Strings::moreRefusals, subAccount, part.GetName()) +
                        Text(Strings::moreRefusals, explanation))
                           .c_str());
        }
        return true;
    });
}

// A null buffer is allowed when the yes or no is all that matters. Any other must have room for
// the whole name, since no length is passed.
unsigned char CAccnt::Get1099CategoryName(char* buffer) const {
    T1099ManagerType* manager = T1099ManagerType::GetManager();
    std::string name;
    if (!manager->m_ReadCategoryList(0) ||
        manager->m_GetCategoryByAccnt(*this, &name) == T1099ManagerType::noCategory) {
        return false;
    }
    if (buffer) std::strcpy(buffer, name.c_str());
    return true;
}

// Names.

const char* CAccnt::GetName(char* buffer, NameModType mode) const {
    // The number is added for one mode and only into a buffer of the caller's. All else is left to
    // the base class.
    if (!buffer || mode != nameWithNumber) return TreeElement::GetName(buffer, mode);
    BuildAccntString(buffer, true, false);
    return buffer;
}

namespace {

// This is the middle dot in Windows-1252 and Latin-1, a single byte. FindAccntSep and SkipAccntSep
// search for the same byte, so texts built with a plain dot aren't taken apart by them.
constexpr char separator = '\xB7';

// "1010" and "Checking" with the middle dot make "1010 · Checking". If either part is empty, the
// other stands alone without a separator. The buffer must hold both parts, three more characters
// and the final zero.
void BuildString(char* buffer, const char* number, const char* name, char between) {
    if (!*number) {
        std::strcpy(buffer, name);
    } else if (!*name) {
        std::strcpy(buffer, number);
    } else {
        const char middle[] = {' ', between, ' ', 0};
        std::strcat(std::strcat(std::strcpy(buffer, number), middle), name);
    }
}

bool UsesNumbers() {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    return preferences && preferences->GetUseANumbers();
}

}  // namespace

void CAccnt::BuildAccntString(char* buffer, unsigned char withNumber, unsigned char withDot) const {
    // An empty number makes BuildString leave out the separator too, so switching numbers off in
    // the preferences gives the bare name.
    BuildString(buffer, withNumber && UsesNumbers() ? GetNumber() : "", TreeElement::GetName(),
                withDot ? '.' : separator);
}

bool CAccnt::StringToItem(const char* text, SearchModeType mode, short view) {
    // The text is first searched for as a name, and the number is tried only if that fails and
    // numbers are in use.
    if (TreeElement::StringToItem(text, mode, view) || !text || !UsesNumbers()) return IsValid();
    const char* name = SkipAccntSep(text);
    // "1010 · Checking" gives the number "1010" and the name "Checking". Without a separator, the
    // whole text is taken as a number.
    const std::string number = name ? std::string(text, FindAccntSep(text)) : text;
    // A number as long as its field, with no room for the final zero, can't be a stored one.
    if (number.empty() || number.size() >= sizeof(AccntFields::number)) return false;
    const int position = AccountSearchIndex(number.c_str());
    // Positions count from 1 and 0 means not found, hence the subtraction below.
    if (position == 0) return false;
    SetRecNum(GetList()->GetIndex(indexNumber)->at(position - 1));
    // The number alone isn't enough if a name was given: when the two point to different accounts,
    // none is chosen.
    if (name && !Util::EqualIgnoringCase(name, GetName())) SetRecNum(0);
    return IsValid();
}

void BuildAccntStringFromDisk(char* buffer, unsigned char withNumber, const AccntFields& record) {
    BuildString(buffer, withNumber && UsesNumbers() ? record.number : "", record.name, separator);
}

void CAccnt::GetDescName(EdlistShowNameTag show, char* buffer) const {
    // For a value outside the range, the buffer isn't written at all, not even emptied.
    if (show < showName || show > showBoth) return;
    const char* description = GetDesc();
    if (show == showDescription && *description) {
        std::strcpy(buffer, description);
        return;
    }
    // An account without a description ends up here even when the description was asked for, so
    // the text isn't left blank. With both, the result reads "1010 · Checking (Daily use)".
    GetName(buffer, nameWithNumber);
    if (show == showBoth && *description) {
        std::strcat(std::strcat(std::strcat(buffer, " ("), description), ")");
    }
}

char* CAccnt::GetParentName() const {
    // All callers share this one empty text, so it mustn't be written to.
    static char none[] = "";
    return HasAParent() ? GetParent().GetListName() : none;
}

// Names hold no numbers by themselves: only texts of both do.
char* CAccnt::GetQualifiedNameNoANum(char* buffer) const { return GetQualifiedName(buffer); }
char* CAccnt::GetForcedQualifiedNameNoANum(char* buffer) const {
    return GetQualifiedName(buffer, true);
}

// In "1010 · Checking" this finds the space before the dot, so what lies before it is the bare
// number. Without a dot, a space at the very end counts as the separator: "1010 " gives index 4.
// Otherwise the result is null.
const char* FindAccntSep(const char* text) {
    if (const char* found = std::strchr(text, separator)) {
        // The first test keeps the look back from reading before the start of the text.
        return found > text && found[-1] == ' ' ? found - 1 : found;
    }
    const std::size_t length = std::strlen(text);
    return length > 0 && text[length - 1] == ' ' ? text + length - 1 : nullptr;
}

const char* SkipAccntSep(const char* text) {
    const char* found = std::strchr(text, separator);
    if (!found) return nullptr;
    // If the text ends at the dot, the character after it is the final zero, and the result is an
    // empty name rather than null.
    return found[1] == ' ' ? found + 2 : found + 1;
}

// Verification and dumps.

bool CAccnt::VerifyData(unsigned char* fixed, unsigned char fix, std::uint64_t,
                        UList<VerifyIfcType>* clients) {
    enum Problem { unknownType = 40, noSuchParent = 45, wrongBalance = 46 };
    if (!ReadFromDisk()) return false;
    const AccntType& record = *Loaded();
    bool sound = true;
    // A mended problem sets fixed and leaves the account sound. Any other makes it unsound, and a
    // run that was asked to fix also records that it couldn't.
    const auto report = [&](int number, int value, bool isMended = false) {
        ProblemCheckpoint problem;
        problem.LogProblem(number, GetRecNum(), value);
        problem.Record("Account name: " + std::string(record.name) +
                       ", account number: " + record.number);
        problem.Record(*this);
        if (isMended) {
            problem.ProblemFixed();
            *fixed = true;
            return;
        }
        if (fix) problem.ProblemNotFixable();
        sound = false;
    };
    if (record.type < ACCNT_BANK || record.type > ACCNT_NON_POSTING) {
        report(unknownType, record.type);
    }
    // Those who have found it have logged what it is.
    const auto reported = [&] {
        sound = false;
        if (!fix) return;
        ProblemCheckpoint problem;
        problem.Record(*this);
        problem.ProblemNotFixable();
    };
    if (VerifyOnlineAccntInfo()) reported();
    if (!record.parent.VerifyRecNum()) report(noSuchParent, record.parent.GetRecNum());
    // The balances are summed anew from the account's lines, in the home currency and in the
    // account's own.
    BalType home, own;
    const bool isCounted = Succeeded(SumLinesOfAccount(GetRecNum(), home, own)) &&
                           ValidateAmount(home) && ValidateAmount(own);
    // For an account in the home currency, both balances must be the same, so one sum serves for
    // both.
    if (GetCurrency().IsHomeCurrency()) own = home;
    if (!isCounted || GetEndingBal() != own || GetEndingBalHome() != home) {
        // Balances are replaced only by sums that could be counted and validated. If 150 is stored
        // and the lines make 120, a fixing run keeps 120 and reports the problem as fixed. When
        // counting fails, the stored balance stays and the account is unsound.
        if (isCounted && fix) KeepEndingBal(home, own);
        report(wrongBalance, 0, isCounted && fix);
    }
    if (VerifyClients(clients, verifyRecord, GetList(), fix, Loaded())) reported();
    return sound;
}

void CAccnt::DumpData(const char* file) {
    // This stays empty for an account without a parent.
    char parent[1024] = "";
    if (HasAParent()) GetParent().GetQualifiedNameNoANum(parent);
    const CSalesTaxCode& taxCode = GetTaxCode();
    // The bank number goes through Secret and not through Tag, and a new field of that kind should
    // do the same.
    ElementDump(info.dumpTag)
        .Tag("Name", TreeElement::GetName())
        .Tag("RecNum", GetRecNum())
        .Reference("ParentRef", GetParent(), parent)
        .Reference("ClassRef", GetClassField())
        .Tag("SubLevel", GetSubLevel())
        .State(*this)
        .Tag("Type", GetType())
        .Tag("EndingBal", Money2Str(GetEndingBal(), moneyForFiles))
        .Tag("OnLineEnabled", GetOnlineEnabled(false))
        .Tag("Special", GetSpecial())
        .Tag("Online", GetShowOnlineTab())
        .Tag("CheckToSend", GetCheckToSend())
        .Secret("BankNum", GetBankNum())
        .Tag("Description", GetDesc())
        .Tag("lastHandDoc", GetLastHandDoc())
        .Tag("lastPrintDoc", GetLastPrintDoc())
        .Tag("ServiceChargeAccnt", GetServiceChargeAccnt().GetName())
        .Tag("ServiceChargeDate", GetServiceChargeDate())
        .Reference("InterestAccountRef", GetInterestAccnt())
        .Tag("InterestDate", GetInterestDate())
        .Tag("lastStmtDate", GetLastStmtDate())
        .Reference("ccPmtAccntRef", GetCcPmtAccnt())
        .Reference("ccPayeeRef", GetCcPayee())
        .Tag("taxLineID", GetTaxLineID())
        .Tag("ccMemo", GetCcMemo())
        .Open("TaxCodRef")
        .Tag("RecNum", taxCode.GetRecNum())
        .Tag("DelCount",
             taxCode.GetList()
                 ->GetLastShortEdListRecNumToDelCountMap()[static_cast<short>(taxCode.GetRecNum())])
        .Tag("TimeCreated", taxCode.IsValid() ? taxCode.GetTimeStamp() : 0)
        .Tag("FullName", taxCode.GetName())
        .Close("TaxCodRef")
        .Tag("HasAttachments", GetHasAttachments())
        .AppendTo(file);
}

// C++ requires these designators in the order in which ListDescription declares its members. The
// description points to accntInfo, so the list engine works by the same layout as the record's own
// copying and comparing, and a field added there reaches both.
constinit const ListDescription accntList{
    .type = OvEnumerations::EL_ACCNT,
    .name = "Accounts",
    .table = "accounts",
    .id = 2,
    .rowSize = sizeof(AccntRow),
    .nameLength = 41,
    .records = 100,
    .layout = &accntInfo,
    .orders = {.view = AViewCompare,
               .name = ANameCompare,
               .number = ANumCompare,
               .qualified = QualifiedAccntCompare},
    .procedure = AccntProc,
};
