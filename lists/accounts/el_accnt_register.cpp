// Opening the register of an account, and choosing an account for it.
#include "lists/accounts/el_accnt.h"
#include "platform/choicebook/prefs.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/session.h"

using namespace OvEnumerations;

namespace {

// Every way to a register ends in OpenRegister, which runs a command with the account's record
// number. OpenRegisterForAccnt starts from a known account, while OpenSelectRegAccnt asks for one
// in a dialog that fills the account bound to its field. Both turn retained earnings away. A
// static approver also refuses the transactions of an account to a user who may not see its
// register. SelectAccount opens nothing: it looks for an account by type and currency.
constexpr int isComputed = 93;

void OpenRegister(const CAccnt& account, const char* further) {
    ExecuteCommandInCurrentContext(
        "ovw:OpenAccountRegister?Account=" + std::to_string(account.GetRecNum()) + further)
        .LogFailure();
}

// Whoever may not see an account's register doesn't see its transactions by another way either.
struct RegisterRight final : Approve<ApproveDataEdListElement> {
    void OnApprove(Util::Status& status, const ApproveDataEdListElement* action) override {
        constexpr int noRight = 962;
        // The list is compared before the cast below, which holds only for an element of the list
        // of accounts. An early return leaves the status as the caller set it.
        if (action->m_action != ApproveDataEdListElement::showTransactions ||
            action->m_element->GetList() != GetAccntListPtr()) {
            return;
        }
        const auto& account = static_cast<const CAccnt&>(*action->m_element);
        if (account.MayCurrentUserSeeRegister()) return;
        status = Util::Status(Result::fail, Text(Strings::refusals, noRight));
    }
} registerRight;

}  // namespace

bool HasRegister(const CAccnt& account) {
    return DoAccntTypesMatch(account.GetType(), ACCNT_BALANCE_SHEET);
}

void OpenRegisterForAccnt(const CAccnt& account) {
    constexpr int hasNoRegister = 271;
    if (!HasRegister(account)) {
        OVWarnMsgO(hasNoRegister);
    } else if (account.IsSpecial(SPECIAL_RETAINED_EARNINGS)) {
        OVWarnMsgO(isComputed);
    } else {
        OpenRegister(account, "");
    }
}

namespace {

constexpr short selectRegisterForm = 5200, accountField = 5205;

struct RegisterChoice final : Dialog {
    void OnReady() override {
        constexpr std::uint32_t option = 0x1000;
        FormObjTag* field = m_form->Find(accountField);
        FOEditChangeView(field, view, 0);
        field->style = keepsOption ? field->style | option : field->style & ~option;
        FormWinSetObjFormat(m_form, accountField, 1, 0);
    }
    bool OnEntered(short, const void* entered) override {
        return MayBeChosen(*static_cast<const CAccnt*>(entered));
    }
    // The first account is chosen already when the dialog opens.
    bool OnSave() override { return MayBeChosen(chosen); }

    static bool MayBeChosen(const CAccnt& account) {
        if (!account.IsSpecial(SPECIAL_RETAINED_EARNINGS)) return true;
        OVWarnMsgO(isComputed);
        return false;
    }

    CAccnt chosen{0, featurePlain};
    short view = 0;
    bool keepsOption = false;
};

}  // namespace

void OpenSelectRegAccnt(short type, unsigned char onlyType, unsigned char keepsOption,
                        unsigned char oneLineMode) {
    // View 0 takes in all types, so the view of a type is one higher: type 3 has view 4.
    const auto view = static_cast<short>(type + 1);
    EdListRefreshList(GetAccntListPtr()).LogFailure();
    RegisterChoice choice;
    CAccnt& chosen = choice.chosen;
    // The first account of the type is offered even when the field lists all types. Record 0
    // stands for no account if the view is empty.
    if (!EdListViewIter(GetAccntListPtr(), view, withoutHidden, &chosen).First()) {
        chosen.SetRecNum(0);
    }
    choice.keepsOption = keepsOption;
    if (onlyType) choice.view = view;
    const short result =
        choice.RunModal(GetOVWinInstance(), selectRegisterForm, nullptr, {{accountField, &chosen}});
    // The button alone doesn't prove that there is an account to put into the command.
    if (result == buttonOK && chosen.IsValid()) {
        OpenRegister(chosen, oneLineMode ? "&OneLineMode=1" : "&OneLineMode=0");
    }
}

// An account that suits already is kept and counted as 1, though others may suit too. Otherwise
// the first suitable one in the walk is taken, hidden ones included, and count tells how many
// there were. If none suits, the account stays as it came.
unsigned char SelectAccount(AccntTypeType type, CAccnt* account, const CCurrency& currency,
                            int* count) {
    const ElementRef home = PrefGetPrefHandleRef()->GetHomeCurrency();
    const auto orHome = [&](const CCurrency& its) {
        return its.IsValid() ? its.GetRecNum() : home.GetRecNum();
    };
    const auto isSuitable = [&](const CAccnt& candidate) {
        const int its = orHome(candidate.GetCurrency());
        if (candidate.GetType() != type) return false;
        // With home currency 1 and wanted currency 7, a receivable account must be in 7, while a
        // bank account may be in 7 or 1. Types other than these four never suit.
        if (type == ACCNT_RECEIVABLE || type == ACCNT_PAYABLE) return its == orHome(currency);
        return (type == ACCNT_BANK || type == ACCNT_CREDIT_CARD) &&
               (its == orHome(currency) || its == home.GetRecNum());
    };
    int found = 0;
    if (account->IsValid() && isSuitable(*account)) {
        found = 1;
    } else {
        CAccnt candidate(0, featurePlain);
        EdListViewIter walk(GetAccntListPtr(), static_cast<short>(type + 1), withHidden,
                            &candidate);
        for (bool more = walk.First(); more; more = walk.Next()) {
            if (!isSuitable(candidate)) continue;
            if (found++ == 0) account->SetRecNum(candidate.GetRecNum());
        }
    }
    if (count) *count = found;
    return found > 0;
}
