// Shows the assemblies that are built from an item. In those that a person ticks, the item can be
// replaced by another or removed. Each assembly is written on its own, together with those whose
// cost follows it.
#pragma once

#include <vector>

#include "lists/items/el_citem.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/table_source.h"
#include "platform/rollbook/notifications.h"

class WhereUsedDlgRow {
  public:
    WhereUsedDlgRow() = default;
    explicit WhereUsedDlgRow(const CItem& assembly)
        : m_item(assembly.GetName()),
          m_description(assembly.GetLongDesc()),
          m_recNum(assembly.GetRecNum()) {}

    int GetItemRecNum() const { return m_recNum; }
    const Util::TString& GetItem() const { return m_item; }
    ResultCode SetItem(const Util::TString& name, CBFunctor0 = {}) {
        m_item = name;
        return Result::ok;
    }
    const Util::TString& GetDesc() const { return m_description; }
    ResultCode SetDesc(const Util::TString& description, CBFunctor0 = {}) {
        m_description = description;
        return Result::ok;
    }
    unsigned char GetSelected() const { return m_isSelected; }
    // Fails for a user who may not change items.
    ResultCode SetSelected(unsigned char selected, CBFunctor0 = {});

  private:
    Util::TString m_item, m_description;
    int m_recNum = 0;
    unsigned char m_isSelected = false;
};

class WhereUsedDlg final : Dialog,
                           TableSource<WhereUsedDlgRow>,
                           CNotify<CNotifyDataEdListElementForUI> {
  public:
    enum Object : short {
        table = 101,
        replacementField = 102,
        replaceButton = 103,
        targetField = 104,
        selectAllBox = 105,
        selectedColumn = 110,
        nameColumn = 111,
        descriptionColumn = 112,
    };

    void DoModal(const CItem& item);

    static bool CanChangeSelection();
    // Says why not.
    static bool ValidateComponent(const CItem& assembly, const CItem& replacement);
    // Closes the gaps between the components.
    static void RemoveInvalidComponents(CItem& assembly);
    // The rows for an item; none when it isn't valid.
    static Util::Status LoadRows(const CItem& target, std::vector<WhereUsedDlgRow>& rows);

  private:
    void OnReady() override;
    void OnChanged(short object) override;
    FormClickReturnType OnClicked(short object) override;

    int GetRowCount() override { return static_cast<int>(m_rows.size()); }
    WhereUsedDlgRow& RowAt(int row) override { return m_rows[row]; }
    std::vector<FormBinding> GetColumns() override;
    void OnRowOpened(int row) override { OnEditRow(row); }
    void OnNotify(const CNotifyDataEdListElementForUI* data) override { OnEdListChanged(*data); }

    void LoadRows();
    void OnEditRow(int row);
    void OnEdListChanged(const CNotifyDataEdListElementForUI& data);
    bool UsesTarget(const CItem& assembly) const;
    void RemoveRow(int recNum);
    void ClearSelectAll();
    void Replace();
    bool ReplaceIn(CItem& assembly) const;

    CItem m_replacement, m_target;
    std::vector<WhereUsedDlgRow> m_rows;
    unsigned char m_selectsAll = false;
};
