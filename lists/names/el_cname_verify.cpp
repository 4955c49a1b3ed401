// Looking for damage in the record of a name and mending it, and what an older file takes of it.
#include "lists/names/el_cname.h"
#include "lists/names/name_balances.h"
#include "platform/bankwire/payees.h"
#include "platform/entrymill/name_figures.h"
#include "platform/extrapack/mail_header.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/verify.h"
#include "platform/rowcellar/ship_to_rows.h"
#include "platform/toolbench/dates.h"

using namespace OvEnumerations;

namespace {

// Numbers under which findings are logged. Those for list references and for dates stand beside
// their fields in the two tables below.
enum Problem : int {
    unknownType = 22,
    badBalance = 39,
    badParent = 84,
    notUnique = 0x400000FD,
    blanksAround = 0x400000FE,
    vendorTwice = 0x400000FF,
    customerTwice = 0x4000013A,
    badPayrollData = 301,
    badPayee = 302,
    badRoot = 303,
    badEstimates = 351,
};

// One bit for each name type. The value 15 covers bits 0 to 3, so a type beyond 3 would escape the
// checks marked with it.
constexpr int customers = 1 << NAME_CUSTOMER, vendors = 1 << NAME_VENDOR, all = 15;
// Each row ties a field to the list it points into, the name types it is checked for and the
// number to log. VerifyData walks the table, so a new reference needs only a row here.
constexpr struct {
    std::int32_t NameFields::*member;
    EdListTypeType list;
    int types, problem;
} references[] = {
    {&NameFields::terms, EL_TERM, all, 35},
    {&NameFields::salesRep, EL_SALES_REP, all, 212},
    {&NameFields::customerType, EL_CUSTOMER_TYPE, customers, 36},
    {&NameFields::vendorType, EL_VENDOR_TYPE, vendors, 37},
    {&NameFields::nameClass, EL_CLASS, customers | vendors, 77},
    {&NameFields::priceLevel, EL_PRICE_LEVEL, customers, 290},
    {&NameFields::salesTaxCode, EL_SALES_TAX_CODE, customers, 262},
    {&NameFields::billingRateLevel, EL_BILLING_RATE_LEVEL, all & ~customers, 291},
};
constexpr std::pair<DateType32 NameFields::*, int> dates[] = {
    {&NameFields::jobStart, 298}, {&NameFields::jobProjectedEnd, 299}, {&NameFields::jobEnd, 300}};

bool Exists(EdListTypeType list, int recNum) {
    // Zero means that nothing is referred to and passes as existing, so callers need not test for
    // it first.
    return recNum == 0 || EdListHasElement(EdListTypeToList(list), recNum);
}

bool HasDefaultShipToOfAnother(const NameType& customer, int root) {
    // The row is loaded only for a customer that has a default address. One that can't be loaded
    // is not taken for another customer's.
    RowcellarShipToEditElement row;
    return customer.type == NAME_CUSTOMER && *customer.defaultShipToId &&
           row.Load(customer.defaultShipToId).Succeeded() && row.m_nameId != root;
}

// Logs what is found in one name, and has it mended when that is asked for.
struct Findings {
    // The finding is logged and recorded before the mend runs. Callers pass a mend in either case,
    // but it is called only when fixing; without that, or when it returns false, the problem
    // counts as remaining.
    void Add(const std::function<bool()>& mend, int number, auto... values) {
        ProblemCheckpoint problem;
        problem.LogProblem(number, values...);
        problem.Record(name);
        if (fix && mend()) {
            problem.ProblemFixed();
            *changed = true;
        } else {
            remains = true;
        }
    }

    const CName& name;
    const bool fix;
    unsigned char* const changed;
    bool remains = false;
};

}  // namespace

ResultCode CName::VerifyStart(unsigned char) {
    // Clears the list's cursor first, in case an earlier run has left one.
    VerifyStop();
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    // A failure to open the cursors is only logged, and the verification goes ahead.
    if (file && static_cast<FileKind>(file->GetKind()) == FileKind::sql) OpenCursors().LogFailure();
    return Result::ok;
}

void CName::VerifyStop() { EdListSetCursor(GetList(), nullptr); }

// Returns true when a problem remains, the reverse of VerifyData.
unsigned char CName::TrimSpacesAndResolveNameConflicts(unsigned char fix, unsigned char* changed) {
    if (!IsMultiCurrencySupported()) return false;
    Findings findings{*this, fix != 0, changed};
    std::string text = GetName();
    // The second search must see the text already shortened, which C++17 guarantees for chained
    // calls. "  Ann " becomes "Ann " and is then cut at 3. A name of blanks alone becomes empty.
    text.erase(0, text.find_first_not_of(' ')).erase(text.find_last_not_of(' ') + 1);
    const auto rename = [&](const std::string& to) { return !Result::Failed(SetName(to.c_str())); };
    const auto isTaken = [&](const std::string& name) {
        CName other(featurePlain);
        return EdListFindDuplicate(this, &other, 0, name.c_str(), &GetParent());
    };
    if (text != GetName()) findings.Add([&] { return rename(text); }, blanksAround, GetRecNum());
    // Asked of the trimmed text even if the trim was not carried out, so names that differ only in
    // outer blanks are still found to collide.
    if (!isTaken(text)) return findings.remains;
    const auto makeUnique = [&] {
        std::string unique = text;
        for (int count = 1; isTaken(unique); ++count) {
            const std::string number = "{" + std::to_string(count) + "}";
            // The number is put on the trimmed text each time, giving "Ann{1}" and then "Ann{2}",
            // not a growing tail. Long names are cut to make room: in a field of 42 bytes, "{1}"
            // and the closing null leave 38 characters.
            unique = text.substr(0, sizeof(NameFields::name) - 1 - number.size()) + number;
        }
        if (rename(unique)) return true;
        ProblemCheckpoint().LogProblem(notUnique, GetRecNum());
        return false;
    };
    findings.Add(makeUnique, GetType() == NAME_VENDOR ? vendorTwice : customerTwice, GetRecNum());
    return findings.remains;
}

bool CName::VerifyData(unsigned char* changed, unsigned char fix, std::uint64_t,
                       UList<VerifyIfcType>* clients) {
    if (!ReadFromDisk()) return false;
    std::optional<ElementWriteLock> lock;
    if (fix) lock.emplace(*this);
    const int recNum = GetRecNum();
    // If the lock was not obtained, fixing is off for these findings: they are still reported, but
    // not mended.
    Findings findings{*this, fix && *lock, changed};
    const auto edit = [&](std::function<void(NameType&)> change) {
        // The change is captured by value, because the returned function outlives the parameter of
        // edit.
        return [this, change] { return !Result::Failed(Edit(change)); };
    };

    if (GetType() < NAME_CUSTOMER || GetType() > NAME_OTHER) {
        findings.Add(edit([](NameType& record) { record.SetType(NAME_OTHER); }), unknownType,
                     recNum);
    }
    // Without a mend the type may still be out of range. NAME_OTHER stands in for it, so that the
    // shift below stays valid and the remaining checks can run.
    const int type = GetType() >= NAME_CUSTOMER && GetType() <= NAME_OTHER ? GetType() : NAME_OTHER;
    for (const auto& reference : references) {
        const int named = Loaded()->*reference.member;
        // A field is checked only for the types in its row, so a customer type left in a vendor's
        // record is passed over here.
        if (!(reference.types & 1 << type) || Exists(reference.list, named)) continue;
        findings.Add(edit([&](NameType& record) { record.*reference.member = 0; }),
                     reference.problem, recNum, named);
    }
    const int parent = ReadRecNum(placeOfParent);
    if (parent != 0 && (!Exists(EL_NAME, parent) || GetParent().GetType() != GetType())) {
        // The three fields go together: clearing the parent alone would leave a level and a root
        // that belong to the old place.
        const auto makeRoot = [](NameType& record) {
            record.parent.SetRecNum(0);
            record.subLevel = 0;
            record.parentRootRecNum = 0;
        };
        findings.Add(edit(makeRoot), badParent, recNum);
    }
    // Its ship-to addresses come along from where the name was.
    const int root = HasAParent() ? FindRootRecNum() : 0;
    // The stored root is 0 for a name without a parent, but the owner of a ship-to row is compared
    // with FindRootRecNum itself, not with that 0.
    if (GetParentRootRecNum() != root || HasDefaultShipToOfAnother(*Loaded(), FindRootRecNum())) {
        const auto follow = [&] {
            // The addresses are brought along first, while the record still holds the former root.
            // FinishSeparateEdit keeps the same order.
            return ParentRootChangedInMem() && !Result::Failed(SetParentRootRecNum(root));
        };
        findings.Add(follow, badRoot, recNum, GetParentRootRecNum());
    }
    // Names are unique below the same one.
    findings.remains |= TrimSpacesAndResolveNameConflicts(findings.fix, changed);
    // Pay in payroll items that are gone.
    if (const EmployeeData* employee = ReadEmployeeData()) {
        // Adds up what was removed from the three lists. A sum is used because a logical "or"
        // would stop at the first list that had something to drop.
        const auto drop = [](EmpType& payroll) {
            const auto isGone = [](const auto& pay) { return !Exists(EL_PAYITEM, pay.payItem); };
            return std::erase_if(payroll.earnings, isGone) +
                   std::erase_if(payroll.customItems, isGone) +
                   std::erase_if(payroll.localItems, isGone);
        };
        // Tried on a copy, so the payroll data stays as it is when nothing is gone or nothing is
        // to be mended.
        if (EmpType copy = *employee->payroll; drop(copy) > 0) {
            findings.Add(edit([&](NameType& record) { record.employee.payroll = copy; }),
                         badPayrollData, recNum);
        }
    }
    NameBalances sums;
    BalType estimates;
    // Sums that could not be worked out count as a problem too, and are not compared.
    if (!SumBalances(*this, sums) || GetEndingBal() != sums.own ||
        GetEndingBalHome() != sums.home) {
        findings.Add([&] { return RecoverBalance(); }, badBalance, recNum);
    }
    const bool isCounted = Succeeded(SumEstimatesOfName(recNum, estimates));
    if (!isCounted || GetEstimateTotal() != estimates) {
        // If the estimates could not be counted, the stored total is left alone and the problem
        // remains. The comma makes the mend succeed once the total is set.
        findings.Add([&] { return isCounted && (InternalSetEstimateTotal(estimates), true); },
                     badEstimates, recNum);
    }
    for (const auto& checked : dates) {
        const DateType32 date = Loaded()->*checked.first;
        // NullDate means that no date was given and is in order; a date that can't exist is mended
        // to it.
        if (date == NullDate || LegalDate(date)) continue;
        findings.Add(edit([&](NameType& record) { record.*checked.first = NullDate; }),
                     checked.second, date.month, date.day, date.year, recNum);
    }
    findings.remains |= VerifyClients(clients, verifyRecord, GetList(), fix, Loaded());
    // Both must be missing: a payee with either a bank or an id is kept.
    if (PayeeTag payee; ReadPayee(*this, &payee) && payee.bankID == 0 && !*payee.id) {
        const auto remove = [&] {
            DBMgr::DMTransactionHelper transaction;
            if (transaction.GetStatus().Failed()) return false;
            DeletePayee(*this);
            return transaction.Commit().Succeeded();
        };
        findings.Add(remove, badPayee, recNum);
    }
    // With fixing on, the result is true even if much was found, as long as it was mended; changed
    // tells the caller about that.
    return !findings.remains;
}

void CName::VerifyDump() {
    Util::TString line;
    line.Format("   Name: %-15.15s", GetName());
    Util::Ops::Log(Util::Ops::trace, line.c_str());
    line.Format("   %-15.15s       %s       %-15.15s\n", GetFirst(), GetMi(), GetLast());
    // Without a first name only an empty line is logged, even if the record has a last name.
    Util::Ops::Log(Util::Ops::trace, *GetFirst() ? line.c_str() : "\n");
}

void CName::FixUpDataForReverseMigrateElement() {
    constexpr std::size_t longestOldEmail = 100;
    TreeElement::FixUpDataForReverseMigrateElement();
    if (!IsMultiCurrencySupported()) return;
    if (const std::string email = GetEmail(); email.size() > longestOldEmail) {
        const std::string first = CMailHeader::GetFirstEmailAddressFromMany(email);
        // Keeps the first address, or the start of the whole text if none could be picked out, cut
        // to 99 characters. A text of 130 whose first address has 30 is left with those 30.
        SetEmail((first.empty() ? email : first).substr(0, longestOldEmail - 1));
    }
    AddressBlock lines;
    for (int line = 0; line < addressLines; ++line) StoreText(lines[line], GetDefaultShipTo(line));
    // Copies the default ship-to address into the block that the older layout has for it, which
    // must be as large as an AddressBlock.
    if (NameType* record = Writable()) std::memcpy(record->shipTo.oldBlock, lines, sizeof lines);
}
