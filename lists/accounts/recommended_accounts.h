// Example accounts: what companies of this industry usually have and the chart of accounts lacks.
// A person chooses one, from which a new account starts.
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "platform/basekit/tstring.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/tab_list.h"
#include "platform/seedbank/starter_files.h"
#include "platform/toolbench/advisor_site.h"

class RecommendedAccounts {
  public:
    RecommendedAccounts();
    virtual ~RecommendedAccounts() = default;

  protected:
    // In the order of the starter file.
    const std::vector<const Seedbank::StarterAccount*>& GetAccountsOfType(short type) const;

  private:
    void LoadStarterAccounts();

    std::map<short, std::vector<const Seedbank::StarterAccount*>> m_accountsByType;
};

namespace RecommendedAccountList {

// A row that can't be chosen shows where others belong: an account that exists already above the
// parts that it lacks, or the parts of an account that has to be made first.
struct FilteredAcctInfoListTag {
    const Seedbank::StarterAccount* m_pStarterAccount = nullptr;
    int m_parentRecNum = 0;  // of the existing account that the row belongs to
    bool m_isSubAccount = false;
    bool m_isEnabled = false;
};

class FilteredRecommendedAccounts final : public RecommendedAccounts {
  public:
    void Filter(short type);
    // Null behind the last row.
    const FilteredAcctInfoListTag* GetRow(int index) const;
    int GetRowCount() const { return static_cast<int>(m_rows.size()); }

  private:
    struct Existing {
        int recNum;
        std::string number, name;
    };
    void AddStarterAccountRows(const Seedbank::StarterAccount& starter,
                               const std::vector<Existing>& accounts);

    std::vector<FilteredAcctInfoListTag> m_rows;
};

// The rows as a form shows them, and which one is selected.
class RecommendedAccountsTabList final : public CTabList {
  public:
    explicit RecommendedAccountsTabList(const FilteredRecommendedAccounts& accounts);

    void AttachToForm(FormWinTag* form);
    int GetTotalRows() const { return m_pRecommendedAccountsList.GetRowCount(); }
    bool IsValidRow(int row) const { return row >= 0 && row < GetTotalRows(); }
    bool IsRowEnabled(int row) const;
    bool IsValidSelection() const { return IsValidRow(m_selected) && IsRowEnabled(m_selected); }
    const FilteredAcctInfoListTag* GetRow(int row) const;
    int GetSelRow() const override { return m_selected; }
    void SelectRow(int row) override { Select(row, CBFunctor0()); }
    // Column 0 has the name, column 1 what the account is for.
    char* GetColText(int row, long column) const override;
    void DrawColField(TabListDraw* draw, long column) const override;
    // Why a row can't be chosen.
    bool GetCellToolTipText(TabListToolTip* pToolTip) const override;
    TeskColor GetRowBackColor(int row) const;
    TabListTextStyle GetRowTextStyle(int row) const {
        return IsRowEnabled(row) ? styleRow : styleGreyedRow;
    }

    FOBinder<int, int, const int&>* CreateSelectedRowBinder();

  private:
    ResultCode Select(const int& row, CBFunctor0 sender);

    const FilteredRecommendedAccounts& m_pRecommendedAccountsList;
    int m_selected = 0;
    CSimpleAdvisorSite m_listeners;
};

// Shows its dialog once.
class RecommendedAccountsForm final : public Dialog {
  public:
    RecommendedAccountsForm(const Util::TString& typeName,
                            const FilteredRecommendedAccounts& accounts)
        : m_list(accounts), m_title(typeName) {}
    ~RecommendedAccountsForm() override;
    // Returns when the person has answered.
    void Create();
    bool HasRecommendedAccount() const;
    const FilteredAcctInfoListTag* GetRecommendedAccount() const;

  private:
    enum State { NOT_SHOWN = 0, SHOWN = 1, CLOSED = 2 };

    void OnReady() override;
    std::int64_t OnEvent(FormEventType event, FormObjTag* object, std::int64_t lData1,
                         std::int64_t lData2) override {
        return ForwardListEvent(event, object, lData1, lData2);
    }
    std::int64_t ForwardListEvent(FormEventType event, const FormObjTag* object,
                                  std::int64_t lData1, std::int64_t lData2);
    void UpdateOkButton();

    RecommendedAccountsTabList m_list;
    const std::unique_ptr<FOBinder<int, int, const int&>> m_pSelectedRow{
        m_list.CreateSelectedRowBinder()};
    const Util::TString m_title;
    State m_state = NOT_SHOWN;
};

}  // namespace RecommendedAccountList
