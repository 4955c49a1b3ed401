// Accounts and their types to choose from, and how they are found.
#include "lists/accounts/el_accnt.h"
#include "platform/entrymill/transactions.h"
#include "platform/toolbench/name_order.h"
#include "platform/toolbench/tax_ids.h"

using namespace OvEnumerations;

// Builds the pick lists of account types and tax lines, and finds accounts by type, by the name of
// a special role and by number. Each builder makes a new list, fills it and hands it to the
// caller, who owns it. The lookups work on the accounts list; AccntTypeHasMult also binds the
// caller's account to what it found, while IsThisSpecialAccount answers with a role and leaves the
// search to a temporary account.
std::unique_ptr<PickListTag> BuildTypePickList(unsigned char withNonPosting, int onlyType) {
    auto types = std::make_unique<PickListTag>();
    const int last = withNonPosting ? ACCNT_NON_POSTING : ACCNT_OTHER_EXPENSE;
    for (int type = ACCNT_BANK; type <= last; ++type) {
        if (onlyType == -1 || onlyType == type) {
            types->entries.push_back({type, Text(Strings::accountTypes, type)});
        }
    }
    return types;
}

std::unique_ptr<PickListTag> AccntBuildTaxLinePickList(short current) {
    auto lines = std::make_unique<PickListTag>();
    const auto add = [&](short line) {
        lines->entries.push_back({line, GetTaxIDPtr()->GetTaxString(line)});
    };
    TaxIDListIteratorHelper walk(current);
    if (walk.IsReady()) {
        add(taxLineUnassigned);
        add(taxLineNotTaxed);
        for (const auto* line = walk.First(); line; line = walk.Next()) add(line->id);
    }
    // The account's present line goes in at the end when the walk did not match it, so that the
    // field can still show it. The two fixed lines are excepted, or they could stand in the list
    // twice.
    if (!walk.WasMatched() && current != taxLineUnassigned && current != taxLineNotTaxed) {
        add(current);
    }
    return lines;
}

std::string GetTaxLineText(const CAccnt& account, short line) {
    const bool hasLine = account.GetType() != ACCNT_NON_POSTING && GetTaxIDPtr()->IsReady();
    return hasLine ? GetTaxIDPtr()->GetTaxString(line) : "";
}

unsigned char AccntTypeHasMult(AccntTypeType type, SpecialAccountTypeType special,
                               CAccnt* account) {
    CAccnt found(0, featurePlain);
    // A view's number is its type plus one, so the walk meets accounts of this type alone.
    EdListViewIter walk(GetAccntListPtr(), static_cast<short>(type + 1), withHidden, &found);
    if (walk.First()) {
        account->SetRecNum(found.GetRecNum());
        // One step past the first account settles the question; the others are not counted.
        return walk.Next();
    }
    // With no account of the type and no special role, the caller's account ends up bound to
    // record 0.
    account->SetRecNum(0);
    if (special != SPECIAL_NONE) account->FindSpecial(special, specialCreate, false, nullptr);
    return false;
}

SpecialAccountTypeType IsThisSpecialAccount(const char* name, unsigned char* exists) {
    // Where two roles share a name, the first one counts.
    for (const int kind :
         {2, 15, 5, 3, 11, 18, 4, 1, 8, 6, 16, 13, 17, 12, 7, 14, 10, 19, 20, 21, 22, 23, 24, 25}) {
        const std::string special = Text(Strings::specialAccounts, kind);
        // A role without a text is passed over, so an empty name matches none.
        if (special.empty() || StrCompare(special.c_str(), name) != 0) continue;
        // `exists` is written only when a role matches; otherwise it keeps the value that the
        // caller gave it.
        if (exists) *exists = CAccnt(0, featurePlain).StringToItem(name, searchExact, 0);
        return static_cast<SpecialAccountTypeType>(kind);
    }
    return SPECIAL_NONE;
}

int AccountSearchIndex(const char* number) {
    return EdListSearchIndexed(GetAccntListPtr(), 0, indexNumber, number, searchExact);
}
