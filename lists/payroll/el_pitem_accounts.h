// When a payroll item gets another account, or is merged into an item that has another one, a
// person says whether and from when its transactions follow.
#pragma once

#include "lists/accounts/el_caccnt.h"
#include "lists/payroll/el_cpitm.h"
#include "platform/formsmith/dialog.h"

struct ChangedAccntTag;

class ChangedPayrollItemAccountForm final : Dialog {
  public:
    enum Kind : std::int32_t {
        employeeLiability = 0,
        expense = 1,
        companyLiability = 2,
        mergedExpense = 3,
        mergedLiability = 4,
    };
    ChangedPayrollItemAccountForm(Kind kind, ChangedAccntTag& request);
    // Leaves the answer in the request. Who cancels has chosen to update nothing.
    void Run();

  private:
    bool IsOfLiability() const;
    void OnReady() override { OnFormCreated(); }
    void OnFormCreated();

    const Kind m_kind;
    ChangedAccntTag& m_request;
};

struct ChangedAccntTag {
    enum Choice : std::int32_t { updateAll = 0, updateFromDate = 1, updateNone = 2 };
    struct Side {
        CAccnt oldAccount{featurePlain};
        Choice choice = updateNone;
        DateType32 date;
    };

    explicit ChangedAccntTag(const CCPayItem* item = nullptr) : pPayItem(item) {}
    // Compares the accounts that the item has in the file with those of `now`, and asks about each
    // that differs and has lines of the item.
    Util::Status Ask(const CCPayItem& now, ChangedPayrollItemAccountForm::Kind expenseKind,
                     ChangedPayrollItemAccountForm::Kind liabilityKind);

    const CCPayItem* pPayItem;
    Side expense, liability;
    std::int32_t targetCount = 0;  // the lines that have the old accounts
    bool needsUpdate = false;      // by the answers
};

// Moves the item's lines to the accounts that it has now, or with `replace` to the new item and its
// accounts. Memorized ones follow whatever was chosen. All of them are moved, or none.
Util::Status ChangeAccountAndPayItemInTargWithDQE(bool replace,
                                                  const ChangedAccntTag& changedAccntInfo,
                                                  const CCPayItem* newItem);
// Only memorized transactions follow.
Util::Status PRItemReplaceAccnt(const CCPayItem& item, const CAccnt& oldExpense,
                                const CAccnt& oldLiability);
