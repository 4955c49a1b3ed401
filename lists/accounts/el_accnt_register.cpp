// Opening the register of an account, and choosing an account for it.
#include "lists/accounts/el_accnt.h"
#include "platform/choicebook/prefs.h"
#include "platform/gatekeep/permission_manager.h"
#include "platform/rollbook/notifications.h"

using namespace OvEnumerations;

namespace {

constexpr int isComputed = 93;

void OpenRegister(const CAccnt& account, const char* further) {
    ExecuteCommandInCurrentContext(
        "ovw:OpenAccountRegister?Account=" + std::to_string(account.GetRecNum()) + further)
        .LogFailure();
}

// Whoever may not see a bank account's register doesn't see its transactions by another way either.
struct RegisterRight final : Approve<ApproveDataEdListElement> {
    void OnApprove(Util::Status& status, const ApproveDataEdListElement* action) override {
        constexpr int noRight = 962;
        if (action->m_action != ApproveDataEdListElement::showTransactions ||
            action->m_element->GetList() != GetAccntListPtr()) {
            return;
        }
        const auto& account = static_cast<const CAccnt&>(*action->m_element);
        if (account.GetType() != ACCNT_BANK ||
            Gatekeep::GetThePermissionManager().MayCurrentUser(
                account.GetEntitlementFullAccountName().c_str())) {
            return;
        }
        char text[256];
        GetIndStringC(GetOVWinInstance(), 2000, noRight, text);
        status = Util::Status(Result::fail, text);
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

constexpr short accountField = 5205;

struct RegisterChoice {
    FormVariable<CAccnt> account;
    short type;
    bool onlyType;
};

std::int64_t SelectRegFormProc(FormWinTag* form, FormEventType event, FormObjTag*, short objectId,
                               std::int64_t, std::int64_t lData2) {
    const auto& choice = *static_cast<const RegisterChoice*>(FormWinGetRefCon(form));
    if (event == formCreated && choice.onlyType) {
        FOEditChangeView(form->Find(accountField), static_cast<short>(choice.type + 1), 0);
    }
    if (event == formFieldEntered && objectId == accountField &&
        ListData::Pointer<const CAccnt>(lData2)->IsSpecial(SPECIAL_RETAINED_EARNINGS)) {
        OVWarnMsgO(isComputed);
        return 1;
    }
    return 0;
}

}  // namespace

void OpenSelectRegAccnt(short type, unsigned char onlyType, unsigned char,
                        unsigned char oneLineMode) {
    CAccnt first(0, featurePlain);
    if (!EdListViewIter(GetAccntListPtr(), static_cast<short>(type + 1), withoutHidden, &first)
             .First()) {
        first.SetRecNum(0);
    }
    RegisterChoice choice{FormVariable<CAccnt>(first), type, onlyType != 0};
    short result = 0;
    FormWinCreate(GetOVWinInstance(), 5200, SelectRegFormProc, nullptr, 0, nullptr, 0, 0, &choice,
                  true, &result, {{accountField, choice.account.Binder()}});
    const CAccnt chosen = choice.account.Get();
    if (result == buttonOK && chosen.IsValid()) {
        OpenRegister(chosen, oneLineMode ? "&OneLineMode=1" : "&OneLineMode=0");
    }
}

unsigned char SelectAccount(AccntTypeType type, CAccnt* account, const CCurrency& currency,
                            int* count) {
    const ElementRef home = PrefGetPrefHandleRef()->GetHomeCurrency();
    const auto isSuitable = [&](const CAccnt& candidate) {
        const int its = candidate.GetCurrency().GetRecNum();
        if (candidate.GetType() != type) return false;
        if (type == ACCNT_RECEIVABLE || type == ACCNT_PAYABLE) return its == currency.GetRecNum();
        return (type == ACCNT_BANK || type == ACCNT_CREDIT_CARD) &&
               (its == currency.GetRecNum() || its == home.GetRecNum());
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
