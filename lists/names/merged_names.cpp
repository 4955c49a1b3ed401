/*
 * Decides what becomes of the data of a name that is merged into another, and fills the survivor's
 * gaps from it. A table of facts drives all of this: each can be read as text, where empty means
 * missing, and be given from one name to the other. GetLostToMerge and HaveTwoTaxNumbers only
 * compare, so that the user can be asked first; FillGapsByMerge then changes the survivor under
 * its locks and writes it to disk once, at the end.
 */
#include "lists/names/merged_names.h"

#include <algorithm>
#include <vector>

#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/names/el_cname.h"
#include "lists/names/streets.h"
#include "lists/small/el_cterm.h"
#include "platform/bankwire/payees.h"
#include "platform/bankwire/transactions_lock.h"
#include "platform/basekit/enumerate.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/refusals.h"

namespace {

// The text from get serves only to tell whether a fact is there and whether two are alike.
// FillGapsByMerge calls give only when get has found something in the name that goes.
struct Fact {
    const char* label;                 // as a question names it
    std::string (*get)(const CName&);  // empty for a name that lacks it
    ResultCode (*give)(const CName& from, CName& to);
};

// Getter and setter are template arguments because the lambdas may capture nothing if they are to
// become plain function pointers.
template <auto getter, auto setter>
constexpr Fact TextFact(const char* label) {
    return {label, [](const CName& name) { return std::string((name.*getter)()); },
            [](const CName& from, CName& to) { return (to.*setter)((from.*getter)(), {}); }};
}

std::vector<std::string> GetAddressLines(const CName& name) {
    std::vector<std::string> lines;
    for (int line = 0; line < addressLines; ++line) lines.push_back(name.GetAddr(line));
    // Empty lines between others vanish as well, so an index here isn't the number of the line in
    // the name.
    std::erase(lines, "");
    return lines;
}

// The name that is printed for an employee may be any.
bool IsForWhom(const CName& name, const std::string& line) {
    // The one that goes is called like the survivor by now.
    const CName stored(name.GetRecNum(), featurePlain);
    // TellsWho is asked with the name as stored, since the one in memory may have been renamed.
    return TellsWho(stored, line.c_str()) ||
           (name.GetType() == OvEnumerations::NAME_EMPLOYEE && line == name.GetAddr(0));
}

// Without those who live there: they may stand alone, also by a name that nothing else tells.
std::string GetPlace(const CName& name) {
    std::vector<std::string> lines = GetAddressLines(name);
    // A single line without a digit is taken for a person or firm and not for a place, so such a
    // name counts as having no address.
    if (lines.size() == 1 && lines[0].find_first_of("0123456789") == std::string::npos) return "";
    std::erase_if(lines, [&](const std::string& line) { return IsForWhom(name, line); });
    return AllOf(lines);
}

// Below the lines that tell for whom the address is.
ResultCode GiveAddress(const CName& from, CName& to) {
    // The survivor's lines stay on top, and the other's follow from the first that doesn't tell
    // for whom it is. If the survivor has no lines at all, it gets the other's complete.
    std::vector<std::string> lines = GetAddressLines(to), given = GetAddressLines(from);
    const auto place = std::ranges::find_if_not(given, [&](const std::string& line) {
        return IsForWhom(from, line) || IsForWhom(to, line);
    });
    lines.insert(lines.end(), lines.empty() ? given.begin() : place, given.end());
    // The name itself tells whom the address is for, too.
    if (lines.size() > addressLines) lines.erase(lines.begin(), lines.end() - addressLines);
    // Fills up with empty lines, so that each line of the survivor is written anew.
    lines.resize(addressLines);
    ResultCode result = Result::ok;
    for (int line = 0; line < addressLines; ++line) {
        // All lines are set even after a refusal, and the first refusal is what is returned.
        result = FirstRefusal({result, to.SetAddr(line, lines[line].c_str())});
    }
    // Employees have city, state and zip in fields of their own beside the lines.
    if (to.GetType() != OvEnumerations::NAME_EMPLOYEE) return result;
    char state[22] = "";
    return FirstRefusal({result, to.SetCity(from.GetListCity()), to.SetState(from.GetState(state)),
                         to.SetZip(from.GetListZip())});
}

// Rows of contact data whose labels stand for no field.
constexpr int workPhone = 2, website = 13, otherContact = 21;
template <int label>
constexpr Fact ContactFact(const char* text) {
    return {text,
            [](const CName& name) {
                Util::TString value;
                name.GetLabelDataForId(label, value);
                return std::string(value.c_str());
            },
            [](const CName& from, CName& to) {
                Util::TString value;
                from.GetLabelDataForId(label, value);
                // The result isn't passed on, so a full table doesn't stop the merge.
                to.SetLabelDataForId(label, value);  // refused when all rows are taken
                return Result::ok;
            }};
}

// Numbers in the order of the accounts: the same accounts in another order count as a difference.
std::string GetBillAccounts(const CName& name) {
    std::string numbers;
    for (const CAccnt* account :
         {&name.GetPrefillAccount1(), &name.GetPrefillAccount2(), &name.GetPrefillAccount3()}) {
        if (account->IsValid()) numbers += std::to_string(account->GetRecNum()) + ' ';
    }
    return numbers;
}

// They lie in a table of their own.
ResultCode GiveBillAccounts(const CName& from, CName& to) {
    // Copies, because the accounts are handed on by pointers that allow changes, while the name
    // that goes is constant.
    CAccnt first(from.GetPrefillAccount1()), second(from.GetPrefillAccount2()),
        third(from.GetPrefillAccount3());
    CAccnt* const accounts[] = {&first, &second, &third};
    to.SetPrefillAccountsChanged(true);
    return SaveAccountAssociations(&to, accounts).Succeeded() ? Result::ok : Result::fail;
}

std::string GetPay(const CName& name) {
    std::string rows;
    const EmployeeData* employee = name.ReadEmployeeData();
    // A name without employee data has no pay, which reads as a gap.
    if (!employee) return rows;
    for (const auto* entries : {&employee->payroll->earnings, &employee->payroll->customItems}) {
        for (const CEmpPayItem& row : *entries) {
            rows += std::to_string(row.payItem) + '=' + std::to_string(row.amount.GetUnits()) + ' ';
        }
    }
    return rows;
}

ResultCode GivePay(const CName& from, CName& to) {
    return to.EditEmployeeData([&](EmployeeData& employee) {
        // Needs no test for null: this is reached only if GetPay has found rows in the same name.
        const EmpType& given = *from.ReadEmployeeData()->payroll;
        employee.payroll->earnings = given.earnings;
        employee.payroll->customItems = given.customItems;
    });
}

// Stands apart from the table because its getter is compared with those in the table to recognize
// the tax number there.
constexpr Fact taxNumber = TextFact<&CName::GetTaxID, &CName::SetTaxID>("tax number");

// The order is that of the labels in the question and of the changes to the survivor. The 1099
// mark is either set or empty, so two names never differ in it, and a merge can only add it.
const Fact facts[] = {
    taxNumber,
    {"1099 mark", [](const CName& name) { return std::string(name.GetIs1099Vendor() ? "1" : ""); },
     [](const CName&, CName& to) { return to.SetIs1099Vendor(true); }},
    TextFact<&CName::GetContact1, &CName::SetContact1>("contact"),
    TextFact<&CName::GetTel1, &CName::SetTel1>("phone"),
    TextFact<&CName::GetTel2, &CName::SetTel2>("other phone"),
    TextFact<&CName::GetCellularNum, &CName::SetCellularNum>("mobile"),
    TextFact<&CName::GetFaxNum, &CName::SetFaxNum>("fax"),
    TextFact<&CName::GetEmail, &CName::SetEmail>("e-mail"),
    TextFact<&CName::GetCCEmail, &CName::SetCCEmail>("Cc e-mail"),
    ContactFact<workPhone>("work phone"),
    ContactFact<website>("website"),
    ContactFact<otherContact>("other contact"),
    {"address", GetPlace, GiveAddress},
    {"terms", [](const CName& name) { return std::string(name.GetTerms().GetName()); },
     [](const CName& from, CName& to) { return to.SetTerms(from.GetTerms()); }},
    TextFact<&CName::GetNoteOrAccNum, &CName::SetNoteOrAccNum>("account number"),
    TextFact<&CName::GetResaleNum, &CName::SetResaleNum>("resale number"),
    {"accounts for its bills", GetBillAccounts, GiveBillAccounts},
    {"pay", GetPay, GivePay},
};

// A fact that only one of the two has is no conflict, as the gap can be filled.
bool Differ(const Fact& fact, const CName& merged, const CName& survivor) {
    const std::string lost = fact.get(merged), kept = fact.get(survivor);
    return !lost.empty() && !kept.empty() && lost != kept;
}

}  // namespace

std::string GetLostToMerge(const CName& merged, const CName& survivor) {
    std::vector<std::string> lost;
    for (const Fact& fact : facts) {
        // The tax number is left to HaveTwoTaxNumbers, because the user may choose which one
        // stays.
        if (fact.get != taxNumber.get && Differ(fact, merged, survivor)) lost.push_back(fact.label);
    }
    return AllOf(lost);
}

bool HaveTwoTaxNumbers(const CName& merged, const CName& survivor) {
    return Differ(taxNumber, merged, survivor);
}

Util::Status FillGapsByMerge(const CName& merged, CName& survivor, bool takesTaxNumber) {
    // Collected before any lock is taken, so a survivor without gaps is neither locked nor
    // written.
    std::vector<const Fact*> missing;
    for (const Fact& fact : facts) {
        // The tax number may also replace one that the survivor has, if the caller wants that and
        // the other name has one.
        const bool isWanted =
            fact.get(survivor).empty() || (takesTaxNumber && fact.get == taxNumber.get);
        if (isWanted && !fact.get(merged).empty()) missing.push_back(&fact);
    }
    if (missing.empty()) return {};
    const ElementWriteLock lock(survivor);
    if (!lock) return ExplainRefusedLock();
    // What the bank knows of a payee changes only under its lock, and the bank has to hear of it.
    OnlineLockInProgress bankLock;
    if (IsPayeeOnline(survivor)) bankLock.Acquire();
    // Must be read before the first change, to be compared with the details afterwards.
    const PayeeDetails known = survivor.GetPayeeDetails();
    for (const Fact* fact : missing) {
        const ResultCode given = fact->give(merged, survivor);
        // The first refusal ends the merge of facts before the survivor is written to disk.
        if (Result::Failed(given)) return Refuse(given, survivor);
    }
    if (OnlineUpdateNeeded(known, survivor.GetPayeeDetails())) UpdatePayee(survivor);
    return survivor.WriteToDisk() ? Util::Status() : CName::GetLastFailure(Refusal::notMerged);
}
