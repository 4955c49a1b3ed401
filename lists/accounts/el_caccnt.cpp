// The account's record: how it is stored, copied and compared, and what follows from its fields.
#include "lists/accounts/el_caccnt.h"

#include "platform/choicebook/prefs.h"
#include "platform/entrymill/problem_checkpoint.h"
#include "platform/entrymill/transactions.h"
#include "platform/extrapack/form_1099.h"
#include "platform/seedbank/tax_lines.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/tax_ids.h"

template class RefCountedRecord<AccntType>;
template class ListElement<CAccnt, AccntType, AccntRow, GetAccntListPtr, accntListeners>;
template class TreeElement<
    ListElement<CAccnt, AccntType, AccntRow, GetAccntListPtr, accntListeners>>;

using namespace OvEnumerations;

namespace {

using Record = AccntType;
using Row = AccntRow;
using Field = OVDataDict;
using Header = EdListItemHdrTag;

// The word with the bits at the end of the row.
constexpr std::int16_t rowBits = 124;
constexpr std::uint32_t typeBits = 0x1F, specialBits = 0x3E0, isReimbBit = 0x400,
                        onlineEnabledBit = 0x800, checkToSendBit = 0x1000;

constexpr Field fields[] = {
    {Field::text, sizeof(Record::name), offsetof(Record, name), "name", offsetof(Row, name),
     Field::besideRow},
    {Field::text, sizeof(Record::number), offsetof(Record, number), "number", offsetof(Row, number),
     Field::besideRow},
    {Field::integer16, 0, offsetof(Record, type), "type", rowBits, typeBits},
    {Field::element, EL_ACCNT, offsetof(Record, parent), "parent", offsetof(Header, parent)},
    {Field::bits, 4, offsetof(Record, subLevel), "sub_level", 0, Header::subLevel},
    {Field::text, sizeof(Record::desc), offsetof(Record, desc), "description", offsetof(Row, desc),
     Field::besideRow},
    Field{Field::text, sizeof(Record::bankNum), offsetof(Record, bankNum), "bank_number",
          offsetof(Row, bankNum), Field::besideRow}
        .Secret(),
    Field{Field::text, sizeof(Record::routingNumber), offsetof(Record, routingNumber),
          "routing_number"}
        .Secret(),
    {Field::flag, 1, offsetof(Record, special), "special", rowBits, specialBits},
    {Field::flag, 1, offsetof(Record, hidden), "inactive", 0, Header::hidden},
    {Field::flag, 1, offsetof(Record, deleted), "deleted", 0, Header::deleted},
    {Field::flag, 1, offsetof(Record, toBeDeleted), "to_be_deleted", 0, Header::toBeDeleted},
    {Field::integer16, 0, offsetof(Record, delCount), "delete_count"},
    {Field::created, 0, offsetof(Record, timeStamp), "created", offsetof(Header, created)},
    {Field::modified, 0, offsetof(Record, modTimeStamp), "modified", offsetof(Header, modified)},
    {Field::element, EL_CURRENCY, offsetof(Record, currency), "currency", offsetof(Row, currency)},
    {Field::element, EL_CLASS, offsetof(Record, classField), "class", offsetof(Row, classField)},
    {Field::element, EL_SALES_TAX_CODE, offsetof(Record, taxCode), "sales_tax_code"},
    {Field::element, EL_NAME, offsetof(Record, taxAgency), "tax_agency"},
    {Field::integer16, 0, offsetof(Record, taxLineID), "tax_line", offsetof(Row, taxLineID)},
    {Field::flag, 1, offsetof(Record, isReimb), "reimbursable", rowBits, isReimbBit},
    {Field::element, EL_ACCNT, offsetof(Record, reimbAccnt), "reimbursement_account",
     offsetof(Row, reimbAccnt)},
    {Field::text, sizeof(Record::workPaperRef), offsetof(Record, workPaperRef), "work_paper"},
    {Field::integer16, 0, offsetof(Record, color), "color_red", offsetof(Row, color)},
    {Field::integer16, 0, offsetof(Record, color) + 2, "color_green", offsetof(Row, color) + 2},
    {Field::integer16, 0, offsetof(Record, color) + 4, "color_blue", offsetof(Row, color) + 4},
    {Field::flag, 1, offsetof(Record, hasAttachments), "has_attachments",
     offsetof(Row, hasAttachments)},
    {Field::flag, 1, offsetof(Record, checkToSend), "has_checks_to_print", rowBits, checkToSendBit},
    {Field::flag, 1, offsetof(Record, onlineEnabled), "online", rowBits, onlineEnabledBit},
    {Field::flag, 1, offsetof(Record, showOnlineTab), "shows_online_tab"},
    {Field::integer32, 0, offsetof(Record, payrollEFPBankAccountType), "payroll_account_type"},
    {Field::amount, 0, offsetof(Record, endingBal), "balance", offsetof(Row, endingBal)},
    {Field::amount, 0, offsetof(Record, endingBalHome), "balance_home",
     offsetof(Row, endingBalHome)},
    {Field::text, sizeof(Record::lastHandDoc), offsetof(Record, lastHandDoc), "last_document",
     offsetof(Row, lastHandDoc), Field::besideRow},
    {Field::text, sizeof(Record::lastPrintDoc), offsetof(Record, lastPrintDoc),
     "last_printed_document"},
    {Field::date, 0, offsetof(Record, lastStmtDate), "last_statement"},
    {Field::date, 0, offsetof(Record, lastMatchedTx), "last_matched"},
    {Field::date, 0, offsetof(Record, reconStmtDate), "statement_date"},
    {Field::amount, 0, offsetof(Record, reconStmtAmount), "statement_amount"},
    {Field::real32, 0, offsetof(Record, adjustmentExchRate), "adjustment_rate"},
    {Field::date, 0, offsetof(Record, serviceChargeDate), "service_charge_date"},
    {Field::amount, 0, offsetof(Record, serviceChargeAmount), "service_charge"},
    {Field::real32, 0, offsetof(Record, serviceChargeExchRate), "service_charge_rate"},
    {Field::element, EL_ACCNT, offsetof(Record, serviceChargeAccnt), "service_charge_account"},
    {Field::element, EL_CLASS, offsetof(Record, serviceChargeClass), "service_charge_class"},
    {Field::date, 0, offsetof(Record, interestDate), "interest_date"},
    {Field::amount, 0, offsetof(Record, interestAmount), "interest"},
    {Field::real32, 0, offsetof(Record, interestExchRate), "interest_rate"},
    {Field::element, EL_ACCNT, offsetof(Record, interestAccnt), "interest_account"},
    {Field::element, EL_CLASS, offsetof(Record, interestClass), "interest_class"},
    {Field::element, EL_ACCNT, offsetof(Record, ccPmtAccnt), "card_payment_account"},
    {Field::element, EL_NAME, offsetof(Record, ccPayee), "card_payment_payee"},
    {Field::text, sizeof(Record::ccMemo), offsetof(Record, ccMemo), "card_payment_memo"},
    {},
};

// What other parts of the application maintain while users edit the rest.
constexpr std::tuple internalFields{
    &Record::special,          &Record::serviceChargeDate,     &Record::serviceChargeAmount,
    &Record::interestDate,     &Record::serviceChargeExchRate, &Record::interestAmount,
    &Record::interestExchRate, &Record::reconStmtAmount,       &Record::reconStmtDate,
    &Record::ccMemo,           &Record::adjustmentExchRate,    &Record::endingBal,
    &Record::endingBalHome,    &Record::checkToSend,           &Record::lastMatchedTx,
    &Record::lastHandDoc,      &Record::serviceChargeAccnt,    &Record::serviceChargeClass,
    &Record::interestAccnt,    &Record::interestClass,         &Record::ccPmtAccnt,
    &Record::ccPayee,
};

void CopyMember(CAbstractEdListElement& to, const CAbstractEdListElement& from) {
    to.SetRecNum(from.GetRecNum());
}
template <class Member>
requires std::is_trivially_copyable_v<Member>
void CopyMember(Member& to, const Member& from) { std::memcpy(&to, &from, sizeof to); }

template <class To, class From>
void CopyAll(const auto& members, To& to, const From& from) {
    std::apply([&](auto... member) { (CopyMember(to.*member, from.*member), ...); }, members);
}

std::string Tag(const char* name, const std::string& value) {
    return "<" + std::string(name) + ">" + value + "</" + name + ">\n";
}
std::string Tag(const char* name, std::int64_t value) { return Tag(name, std::to_string(value)); }
std::string Tag(const char* name, DateType32 date) { return Tag(name, DateToString(date)); }

std::string Reference(const char* name, const CAbstractEdListElement& element,
                      const std::string& fullName) {
    return "<" + std::string(name) + ">\n\t" + Tag("RecNum", element.GetRecNum()) + "\t" +
           Tag("TimeCreated", element.IsValid() ? element.GetTimeStamp() : 0) + "\t" +
           Tag("FullName", fullName) + "</" + name + ">\n";
}
std::string Reference(const char* name, const CAbstractEdListElement& element) {
    char fullName[1024] = "";
    if (element.IsValid()) element.GetQualifiedName(fullName);
    return Reference(name, element, fullName);
}

// Who knows the last digits can tell accounts apart, and can do nothing with them.
std::string Masked(const std::string& number) {
    constexpr std::size_t shown = 4;
    if (number.size() <= shown) return std::string(number.size(), '*');
    return std::string(number.size() - shown, '*') + number.substr(number.size() - shown);
}

}  // namespace

constinit const DataListInfo accntInfo(fields, sizeof(Record));

AccntType::AccntType(FeatureType feature)
    : reimbAccnt(0, feature),
      parent(0, feature),
      classField(0, feature),
      ccPmtAccnt(0, feature),
      ccPayee(0, feature),
      serviceChargeAccnt(0, feature),
      interestAccnt(0, feature),
      serviceChargeClass(0, feature),
      interestClass(0, feature),
      taxCode(0, feature),
      taxAgency(0, feature),
      currency(0, feature) {
    Clear();
}

AccntType::AccntType(const AccntType& other) : AccntType(other.parent.GetFeatureType()) {
    *this = other;
    CopyMember<AccntFields>(*this, other);
}

AccntType& AccntType::operator=(const AccntType& other) {
    std::memcpy(static_cast<void*>(&type), &other.type, offsetof(AccntFields, transactionCount));
    endingBalHome = other.endingBalHome;
    hasAttachments = other.hasAttachments;
    CopyAll(elements, *this, other);
    attributes = other.attributes;
    return *this;
}

bool AccntType::operator==(const AccntType& other) const {
    const short compared =
        onlineInfoRead == other.onlineInfoRead ? Size() : SizeMinusOnlineFields();
    const auto same = [&](auto... amount) {
        return ((BalPickyCompare(this->*amount, other.*amount) == 0) && ...);
    };
    return std::memcmp(&type, &other.type, compared) == 0 &&
           std::apply([&](auto... member) { return ((this->*member == other.*member) && ...); },
                      elements) &&
           same(&AccntType::balance, &AccntType::endingBal, &AccntType::endingBalHome,
                &AccntType::serviceChargeAmount, &AccntType::interestAmount,
                &AccntType::reconStmtAmount) &&
           hasAttachments == other.hasAttachments && attributes == other.attributes;
}

void AccntType::Clear() {
    const AccntFields cleared;
    CopyMember<AccntFields>(*this, cleared);
    color = AccntTypeGetColor(ACCNT_BANK);
    std::apply([&](auto... member) { ((this->*member).SetRecNum(0), ...); }, elements);
    attributes.ClearAttributes();
}

void AccntType::memset0() { std::memset(static_cast<void*>(&type), 0, Size()); }

void CAccnt::CopyUserFields(void* to, const void* from) {
    if (!Util::Ops::Verify(to && from, "(toThis != 0 && fromThis !=0)")) return;
    auto& record = *static_cast<AccntType*>(to);
    const AccntType kept(record);
    record = *static_cast<const AccntType*>(from);
    CopyIntFields(to, &kept);
}

void CAccnt::CopyIntFields(void* to, const void* from) {
    if (!Util::Ops::Verify(to && from, "(toThis != 0 && fromThis !=0)")) return;
    CopyAll(internalFields, *static_cast<AccntType*>(to), *static_cast<const AccntType*>(from));
}

void CAccnt::CopyInternalFields(void* to, const void* from) { CopyIntFields(to, from); }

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

void CAccnt::PostInit(const CAbstractEdListElement* other) {
    if (other) {
        m_limitListToSizeOfOne = static_cast<const CAccnt*>(other)->m_limitListToSizeOfOne;
    }
}

ResultCode CAccnt::InitializeListData() {
    if (!IsNew()) return Result::ok;
    short line = 0;
    if (GetDefaultTaxLineAssignment(line)) SetTaxLineID_PostValidation(line);
    ResetCurrency();
    return Result::ok;
}

void CAccnt::InitRebuildRecord() {
    if (AccntType* record = Writable()) record->type = ACCNT_BANK;
}

ResultCode CAccnt::SetSearchKey(const char* text) {
    return Change([] { return Result::ok; },
                  [&](auto& place) {
                      StoreText(place.name, text);
                      StoreText(place.number, text);
                  });
}

ResultCode CAccnt::SetType(AccntTypeType type, CBFunctor0 sender) {
    const ResultCode result =
        Change([&] { return ValidateType(type); },
               Both{[&](AccntType& record) {
                        record.type = type;
                        if (!IsIncomeTaxOn() || !IsNew()) return;
                        record.taxLineID = 0;
                        ::GetDefaultTaxLineAssignment(PrefGetPrefHandleRef()->GetIncomeTaxForm(),
                                                      type, record.taxLineID);
                    },
                    [&](AccntRow& row) { row.type = type; }},
               GetListeners(onType), sender);
    if (!Result::Failed(result) && PrefGetPrefHandleRef() &&
        PrefGetPrefHandleRef()->GetUseMultiCurrency() && IsAccountTypeMultiCurrencyCapable(type) &&
        GetCurrency().IsNotValid()) {
        ResetCurrency();
    }
    return result;
}

FOBinder<AccntTypeType, AccntTypeType, const AccntTypeType&>* CAccnt::AccountTypeBinder() {
    return new FOBinder<AccntTypeType, AccntTypeType, const AccntTypeType&>(
        {this, &CAccnt::SetType}, {this, &CAccnt::GetType}, {this, &CAccnt::OnValidateType},
        {this, &CAccnt::AdviseType}, {this, &CAccnt::UnadviseType});
}

ResultCode CAccnt::SetIsReimb(unsigned char isReimb, CBFunctor0 sender) {
    if (isReimb == GetIsReimb()) return Result::ok;
    return Change([&] { return ValidateIsReimb(isReimb); },
                  [&](auto& place) { place.isReimb = isReimb; }, GetListeners(onIsReimb), sender);
}

FOBinder<unsigned char, unsigned char, const unsigned char&>* CAccnt::IsReimbBinder() {
    return new FOBinder<unsigned char, unsigned char, const unsigned char&>(
        {this, &CAccnt::SetIsReimb}, {this, &CAccnt::GetIsReimb}, {this, &CAccnt::ValidateIsReimb},
        {this, &CAccnt::AdviseIsReimb}, {this, &CAccnt::UnadviseIsReimb});
}

FOBinder<char*, char*, char*>* CAccnt::SubAccountParentNameBinder() {
    return new FOBinder<char*, char*, char*>({}, {this, &CAccnt::GetParentName}, {}, {}, {});
}

ResultCode CAccnt::SetParent(const CAbstractEdListElement& parent, CBFunctor0 sender) {
    if (const ResultCode result = ValidateParent(parent); Result::Failed(result)) return result;
    if (ApproveDataEdListElement{ApproveDataEdListElement::changeParent, this}
            .ApproveAll()
            .Failed()) {
        return AccntResult::moveRefused;
    }
    return TreeElement::SetParent(parent, sender);
}

void CAccnt::SetTaxLineID_PostValidation(short line) {
    if (line == GetTaxLineID()) return;
    Change([] { return Result::ok; }, [&](auto& place) { place.taxLineID = line; });
}

const char (&CAccnt::GetLastPrintDoc() const)[21] {
    static constexpr char none[21] = "";
    return ReadFromDisk() ? Loaded()->lastPrintDoc : none;
}

ResultCode CAccnt::SetLastPrintDoc(const char (&document)[21]) {
    return Change([] { return Result::ok; },
                  [&](AccntType& record) { StoreText(record.lastPrintDoc, document); });
}

void CAccnt::SetHasAttachments(bool has) {
    Change([] { return Result::ok; }, [&](auto& place) { place.hasAttachments = has; });
}

bool CAccnt::GetHasAttachments() const {
    return Get([](const auto& place) -> bool { return place.hasAttachments; });
}

bool CAccnt::CompareView(short view) const {
    return view == 0 || DoAccntTypesMatch(GetType(), view - 1);
}

void CAccnt::SetTypeFromView(short view) {
    const bool isType = view > ACCNT_BANK && view <= ACCNT_NON_POSTING;
    SetType(isType ? static_cast<AccntTypeType>(view - 1) : ACCNT_BANK, CBFunctor0());
}

bool CAccnt::StringToItemNoANum(const char* text, short unused, SearchModeType mode) {
    SetRecNum(EdListStringToItemNoANum(GetList(), text, static_cast<char>(unused), mode));
    return IsValid();
}

bool CAccnt::CanAddThisItem(const CAbstractEdListElement& parent) {
    constexpr int staysOnTop = 270;
    if (!TreeElement::CanAddThisItem(parent)) return false;
    if (!IsSpecial(SPECIAL_RETAINED_EARNINGS)) return true;
    OVWarnMsgO(staysOnTop);
    return false;
}

ResultCode CAccnt::DuplicateFinish(const CAbstractEdListElement&) {
    InternalSetEndingBal(BalType(), BalType());
    return Result::ok;
}

bool CAccnt::UsedInTarg(TargType* line) { return line->GetAccnt() == ElementRef(*this); }

bool CAccnt::UpdateItemInTarg(TargType* line, CAbstractEdListElement& replacement) {
    if (!UsedInTarg(line)) return false;
    line->SetAccnt(replacement);
    return true;
}

bool CAccnt::CanHaveTaxCodes() const {
    const AccntTypeType type = GetType();
    return type == ACCNT_COST_OF_GOODS_SOLD || DoAccntTypesMatch(type, ACCNT_ALL_EXPENSES);
}

bool CAccnt::IsSalesTaxAccount() const {
    if (IsSpecial(SPECIAL_SALES_TAX)) return true;
    const AccntTypeType type = GetType();
    return SeedbankCachedValues::UsingExtendedTaxModel() && GetIsTaxAccount() &&
           (type == ACCNT_OTHER_CURRENT_LIABILITY || type == ACCNT_OTHER_CURRENT_ASSET);
}

int CAccnt::GetMaxNumOfRecs(const CAbstractEdListElement* element) {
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

bool CAccnt::GetDefaultTaxLineAssignment(short& line) const {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    return preferences &&
           ::GetDefaultTaxLineAssignment(preferences->GetIncomeTaxForm(), GetType(), line);
}

ResultCode CAccnt::GetTaxLineNameString(Util::TString& text) const {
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

bool CAccnt::AccntUsedIn1099() const {
    T1099ManagerType* manager = T1099ManagerType::GetManager();
    return manager->m_ReadCategoryList(0) && manager->m_AccountIsInUse(*this);
}

bool CAccnt::SubAccntUsedIn1099(unsigned char showMessage) const {
    constexpr int texts = 2001, subAccount = 681, explanation = 675;
    return AnyPart(*this, [&](const CAccnt& part) {
        if (!part.AccntUsedIn1099()) return false;
        if (showMessage) {
            Util::TString format, message;
            char text[256];
            GetIndStringC(GetOVWinInstance(), texts, subAccount, text);
            format = text;
            message.FormatPositional(format, part.GetName());
            GetIndStringC(GetOVWinInstance(), texts, explanation, text);
            OVWarnMsgO((std::string(message.c_str()) + text).c_str());
        }
        return true;
    });
}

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
    if (!buffer || mode != nameWithNumber) return TreeElement::GetName(buffer, mode);
    BuildAccntString(buffer, true, false);
    return buffer;
}

namespace {

constexpr char separator = '\xB7';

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
    BuildString(buffer, withNumber && UsesNumbers() ? GetNumber() : "", TreeElement::GetName(),
                withDot ? '.' : separator);
}

void BuildAccntStringFromDisk(char* buffer, unsigned char withNumber, const AccntFields& record) {
    BuildString(buffer, withNumber && UsesNumbers() ? record.number : "", record.name, separator);
}

void CAccnt::GetDescName(EdlistShowNameTag show, char* buffer) const {
    if (show < showName || show > showBoth) return;
    const char* description = GetDesc();
    if (show == showDescription && *description) {
        std::strcpy(buffer, description);
        return;
    }
    GetName(buffer, nameWithNumber);
    if (show == showBoth && *description) {
        std::strcat(std::strcat(std::strcat(buffer, " ("), description), ")");
    }
}

char* CAccnt::GetParentName() const {
    static char none[] = "";
    return HasAParent() ? GetParent().GetListName() : none;
}

// Names hold no numbers by themselves: only texts of both do.
char* CAccnt::GetQualifiedNameNoANum(char* buffer) const { return GetQualifiedName(buffer); }
char* CAccnt::GetForcedQualifiedNameNoANum(char* buffer) const {
    return GetQualifiedName(buffer, true);
}

const char* FindAccntSep(const char* text) {
    if (const char* found = std::strchr(text, separator)) {
        return found > text && found[-1] == ' ' ? found - 1 : found;
    }
    const std::size_t length = std::strlen(text);
    return length > 0 && text[length - 1] == ' ' ? text + length - 1 : nullptr;
}

const char* SkipAccntSep(const char* text) {
    const char* found = std::strchr(text, separator);
    if (!found) return nullptr;
    return found[1] == ' ' ? found + 2 : found + 1;
}

// Verification and dumps.

ResultCode CAccnt::VerifyStart(unsigned char) { return Result::ok; }

bool CAccnt::VerifyData(unsigned char*, unsigned char fix, std::uint64_t,
                        UList<VerifyIfcType>* clients) {
    if (!ReadFromDisk()) return false;
    const AccntType& record = *Loaded();
    bool sound = true;
    const auto report = [&](int number, int value) {
        ProblemCheckpoint problem;
        problem.LogProblem(number, GetRecNum(), value);
        problem.Record("Account name: " + std::string(record.name) +
                       ", account number: " + record.number);
        problem.Record(*this);
        if (fix) problem.ProblemNotFixable();
        sound = false;
    };
    const int parent = record.parent.GetRecNum();
    if (record.type > ACCNT_NON_POSTING) report(40, record.type);
    if (parent < 0 || parent > GetList()->GetFileCount()) report(45, parent);
    if (!ValidateAmount(record.endingBal)) report(46, 0);
    if (VerifyOnlineAccntInfo()) sound = false;
    return !VerifyClients(clients, verifyRecord, GetList(), fix, Loaded()) && sound;
}

void CAccnt::DumpData(const char* file) {
    char parent[1024] = "";
    if (HasAParent()) GetParent().GetQualifiedNameNoANum(parent);
    std::string dump =
        "\n<AccountObject>\n" + Tag("Name", TreeElement::GetName()) + Tag("RecNum", GetRecNum()) +
        Reference("ParentRef", GetParent(), parent) + Reference("ClassRef", GetClassField()) +
        Tag("SubLevel", GetSubLevel()) + Tag("Deleted", GetDeleted()) +
        Tag("Hidden", GetIsHidden()) + Tag("CreateTimeStamp", GetTimeStamp()) +
        Tag("ModTimeStamp", GetModTimeStamp()) + Tag("Type", GetType()) +
        Tag("EndingBal", Money2Str(GetEndingBal(), moneyForFiles)) +
        Tag("OnLineEnabled", GetOnlineEnabled(false)) + Tag("Special", GetSpecial()) +
        Tag("Online", GetShowOnlineTab()) + Tag("CheckToSend", GetCheckToSend()) +
        Tag("BankNum", Masked(GetBankNum())) + Tag("Description", GetDesc()) +
        Tag("lastHandDoc", GetLastHandDoc()) + Tag("lastPrintDoc", GetLastPrintDoc()) +
        Tag("ServiceChargeAccnt", GetServiceChargeAccnt().GetName()) +
        Tag("ServiceChargeDate", GetServiceChargeDate()) +
        Reference("InterestAccountRef", GetInterestAccnt()) +
        Tag("InterestDate", GetInterestDate()) + Tag("lastStmtDate", GetLastStmtDate()) +
        Reference("ccPmtAccntRef", GetCcPmtAccnt()) + Reference("ccPayeeRef", GetCcPayee()) +
        Tag("taxLineID", GetTaxLineID()) + Tag("ccMemo", GetCcMemo()) +
        Reference("TaxCodRef", GetTaxCode()) + Tag("HasAttachments", GetHasAttachments()) +
        "</AccountObject>\n";
    DumpToFile(file, dump.c_str());
}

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
