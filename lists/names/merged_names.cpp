#include "lists/names/merged_names.h"

#include <algorithm>
#include <vector>

#include "frame/refused_setters.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_cterm.h"
#include "platform/bankwire/payees.h"
#include "platform/bankwire/transactions_lock.h"
#include "platform/basekit/enumerate.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/refusals.h"

namespace {

struct Fact {
    const char* label;                 // as a question names it
    std::string (*get)(const CName&);  // empty for a name that lacks it
    ResultCode (*give)(const CName& from, CName& to);
};

template <auto getter, auto setter>
constexpr Fact TextFact(const char* label) {
    return {label, [](const CName& name) { return std::string((name.*getter)()); },
            [](const CName& from, CName& to) { return (to.*setter)((from.*getter)(), {}); }};
}

// The lines below the addressee, who may stand there alone.
std::string GetPlace(const CName& name) {
    char lines[256] = "";
    name.MergeAddress(lines, nullptr, skipAddressee);
    return lines;
}

ResultCode GiveAddress(const CName& from, CName& to) {
    ResultCode result = Result::ok;
    for (int line = *to.GetAddr(0) ? 1 : 0; line < addressLines; ++line) {
        result = FirstRefusal({result, to.SetAddr(line, from.GetAddr(line))});
    }
    if (to.GetType() != OvEnumerations::NAME_EMPLOYEE) return result;
    char state[22] = "";
    return FirstRefusal({result, to.SetCity(from.GetListCity()), to.SetState(from.GetState(state)),
                         to.SetZip(from.GetListZip())});
}

constexpr Fact taxNumber = TextFact<&CName::GetTaxID, &CName::SetTaxID>("tax number");

const Fact facts[] = {
    taxNumber,
    {"1099 mark", [](const CName& name) { return std::string(name.GetIs1099Vendor() ? "1" : ""); },
     [](const CName&, CName& to) { return to.SetIs1099Vendor(true); }},
    TextFact<&CName::GetTel1, &CName::SetTel1>("phone"),
    TextFact<&CName::GetTel2, &CName::SetTel2>("other phone"),
    TextFact<&CName::GetCellularNum, &CName::SetCellularNum>("mobile"),
    TextFact<&CName::GetFaxNum, &CName::SetFaxNum>("fax"),
    TextFact<&CName::GetEmail, &CName::SetEmail>("e-mail"),
    TextFact<&CName::GetCCEmail, &CName::SetCCEmail>("Cc e-mail"),
    {"address", GetPlace, GiveAddress},
    {"terms", [](const CName& name) { return std::string(name.GetTerms().GetName()); },
     [](const CName& from, CName& to) { return to.SetTerms(from.GetTerms()); }},
    TextFact<&CName::GetNoteOrAccNum, &CName::SetNoteOrAccNum>("account number"),
};

bool Differ(const Fact& fact, const CName& merged, const CName& survivor) {
    const std::string lost = fact.get(merged), kept = fact.get(survivor);
    return !lost.empty() && !kept.empty() && lost != kept;
}

}  // namespace

std::string GetLostToMerge(const CName& merged, const CName& survivor) {
    std::vector<std::string> lost;
    for (const Fact& fact : facts) {
        if (fact.get != taxNumber.get && Differ(fact, merged, survivor)) lost.push_back(fact.label);
    }
    return AllOf(lost);
}

bool HaveTwoTaxNumbers(const CName& merged, const CName& survivor) {
    return Differ(taxNumber, merged, survivor);
}

Util::Status FillGapsByMerge(const CName& merged, CName& survivor, bool takesTaxNumber) {
    std::vector<const Fact*> missing;
    for (const Fact& fact : facts) {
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
    const PayeeDetails known = survivor.GetPayeeDetails();
    for (const Fact* fact : missing) {
        const ResultCode given = fact->give(merged, survivor);
        if (Result::Failed(given)) return Refuse(given, survivor);
    }
    if (OnlineUpdateNeeded(known, survivor.GetPayeeDetails())) UpdatePayee(survivor);
    return survivor.WriteToDisk() ? Util::Status() : CName::GetLastFailure(Refusal::notMerged);
}
