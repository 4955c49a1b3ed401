// The lower part of the availability dialog: the lines of the transactions behind one of its
// figures. A cell reads its line only when it is shown.
#pragma once

#include <array>
#include <string>

#include "platform/entrymill/tx_list.h"
#include "platform/formsmith/table_source.h"

class TargType;

namespace ItemAvailability {

// Bits, so that several of them are one mask.
enum DetailsType : std::int32_t {
    DETAILS_NONE = 0,
    DETAILS_SALES_ORDERS = 1,
    DETAILS_RESERVED_FOR_ASSEMBLIES = 2,  // pending builds that need the item
    DETAILS_PURCHASE_ORDERS = 4,
    DETAILS_PENDING_BUILDS = 8,  // of the item itself
};

// The dialog's string list in the main window module.
inline constexpr int availabilityTexts = 14535;

// A quantity that is kept in base units, as people read it in the unit. A blank is zero.
std::string QuantityText(const BalType& quantity, int unit);
// The abbreviation of a unit of the item; empty for none.
Util::TString UnitText(int unit, int item);

class DetailsTabList final : public TableSource<const ItemInTxListTag> {
  public:
    static constexpr int columnCount = 7;
    static constexpr short firstColumn = 151;     // the others follow
    static constexpr std::size_t cellSize = 200;  // with the zero at its end
    using Widths = std::array<int, columnCount>;

    DetailsTabList();
    ~DetailsTabList() override { CloseTxList(m_txList); }

    // Item, unit and site are record numbers; site 0 is all of them. Lines that are listed already
    // aren't read again.
    void Refresh(DetailsType kind, int item, int unit, int site, DateType32 date);
    // Reads them again, for what other users have changed.
    void Reread();
    void Clear();

    // For the current user, and the kind that is shown.
    void SaveColumnWidths();
    static bool LoadColumnWidths(Widths& widths);
    void SetColWidth(int column, int width);

    int GetRowCount() override;
    std::string GetCellText(int row, int column);
    // What is still open of it, or else all; at least one.
    static BalType GetLineQuantity(const TargType& line);

    void SetSelectedRow(int row);
    // False when no row is selected.
    bool OpenSelectedTransaction();

  private:
    enum Content {
        nothing,
        number,
        date,
        shipDate,
        customer,
        vendor,
        memo,
        assembly,
        assemblyText,
        site,
        quantity,
        unit
    };
    struct Column {
        Content content;
        int title;  // an entry of the dialog's texts; 0 leaves the title
        int width;
    };
    using Columns = std::array<Column, columnCount>;

    const ItemInTxListTag& RowAt(int row) override { return TxListGetRecords(m_txList)[row]; }
    std::vector<FormBinding> GetColumns() override;
    void OnRowEntered(int row) override { SetSelectedRow(row); }
    void OnRowOpened(int) override { OpenSelectedTransaction(); }

    // Each takes the width that is left beside the columns of site and unit.
    void SetupSOColumns(int width);
    void SetupPOColumns(int width);
    void SetupPendBuildColumns(int width);
    void SetupResAssmColumns(int width);
    void SetupColumns(const Columns& columns);
    FormObjTag& ColumnAt(int column) const;

    void CreateList(TViewType view, int figure);
    // An empty list that couldn't be read is told from one without lines.
    static std::int64_t DetailsTxListProc(TxListTag* list, int message, const TxListChange* change,
                                          void* data);
    // Keeps to the selected line, wherever it stands now.
    void FollowSelection();
    std::string ReadCell(const ItemInTxListTag& entry, Content content) const;

    int m_savedWidthsKind;  // to which the saved widths apply
    DetailsType m_kind = DETAILS_NONE;
    int m_itemRecNum = 0, m_unitRecNum = 0, m_siteFilter = 0;
    DateType32 m_date = endOfHistory;
    std::array<Content, columnCount> m_contents = {};
    TxListTag* m_txList = nullptr;
    int m_selRow = -1;
    int m_selTarget = 0;  // the record number of the selected line
};

}  // namespace ItemAvailability
