// What the edit forms of price levels and billing rate levels have in common: a table of items, in
// which a person enters prices, or marks items to have their prices adjusted by a percentage. The
// state keeps rows only for the items that were touched; the others are shown from the file.
#pragma once

#include <functional>
#include <vector>

#include "lists/pricing/level_prices.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/formsmith/table_source.h"
#include "platform/toolbench/ulist.h"

// How the form of one kind of level has its table.
struct LevelTableInfo {
    short markAllBox;
    const UList<short>& (*getItemViews)();
    bool hasUnits;
    // The warnings about a price that doesn't fit its item.
    int amountForPercentageItem, percentageNotAllowed, negativeForInventory;
};

class LevelEditState : public TableSource<PriceLevelTableRow> {
  public:
    enum Column : short {
        markColumn = 1,
        itemColumn,
        unitColumn,
        costColumn,
        priceColumn,
        customPriceColumn
    };
    enum Direction : short { lower = 0, higher = 1 };
    static constexpr int percentFormat = 264, moneyFormat = 8;

    // `level` is the element of the form.
    LevelEditState(const CAbstractEdListElement& level, const LevelTableInfo& info)
        : m_level(level), m_info(info) {}
    // Of an edit form of a level.
    static LevelEditState* Of(const FormWinTag* form);

    short direction = lower;
    BalType percent = BalType_ZERO_PCT;  // without its sign
    unsigned char markAll = false;
    bool isDuplicate = false;

    // `level` is of the kind that the state is for.
    virtual void LoadFromElement(const CAbstractEdListElement& level, bool fromDuplicate) = 0;
    // Of all objects but the name and the inactive flag, which are the level's own.
    virtual std::vector<FormBinding> GetBindings() = 0;
    virtual bool IsDirty() const = 0;
    // Of the prices under the level.
    virtual int GetCurrencyId() const { return HomeCurrencyId(); }
    BalType GetSignedPercent() const;
    // Tells a person why not.
    bool MayAdjust() const;
    PriceLevelTable* GetPriceLevelTable() { return &m_prices; }

    void MarkAllItems();
    void UnmarkAllItems();
    // With what depends on them.
    void ShowMarks(FormWinTag* form);
    // Calls `adjust` for each marked row, with a display of the progress.
    void AdjustMarked(const std::function<void(PriceLevelTableRow&)>& adjust);
    // Prices are adjusted only by somebody who has the company file alone.
    static constexpr int adjustingFeature = 59;
    // The list of items has changed. `removed` is 0 unless one of them is gone.
    void FollowItems(int removed = 0);

    // An empty field leaves the percentage as it is.
    FOBinderBase<BalType, BalType, const BalType&>* PercentBinder();

    int GetRowCount() override { return static_cast<int>(GetItems().size()); }
    PriceLevelTableRow& RowAt(int row) override;
    std::vector<FormBinding> GetColumns() override;
    void OnAttached() override;
    void OnRowOpened(int row) override;
    bool OnCellEntered(int row, short column, const void* value) override;

  protected:
    // For the next level in the same form.
    void Reset(bool fromDuplicate);
    // Enables what needs a marked item.
    virtual void UpdatePriceControlsState(FormWinTag* form) = 0;

    // A binder without listeners: the form is refreshed after each change.
    template <class T>
    static FOBinderBase<T, T, const T&>* Bind(std::function<T()> get,
                                              std::function<ResultCode(const T&)> set) {
        struct Binder final : FOBinderBase<T, T, const T&> {
            std::size_t GetSize() override { return sizeof(T); }
            T Get() override { return get(); }
            ResultCode Set(const T& value, CBFunctor0) override { return set(value); }
            ResultCode Validate(const T&) override { return Result::ok; }
            void Advise(CBFunctor0) override {}
            void Unadvise(CBFunctor0) override {}
            std::function<T()> get;
            std::function<ResultCode(const T&)> set;
        };
        auto* binder = new Binder;
        binder->get = std::move(get);
        binder->set = std::move(set);
        return binder;
    }
    // What an emptied field stands for.
    static BalType OrNoPrice(const BalType& entered) {
        return entered.flags & (BalType::blank | BalType::neverSet) ? noPrice : entered;
    }

    PriceLevelTable m_prices;

  private:
    const std::vector<int>& GetItems();
    // As the file has it now.
    BalType GetStoredPrice(int item);
    // Null when the item's stored price can't be read.
    PriceLevelTableRow* Touch(int item);
    void Mark(int item, bool marked);

    const CAbstractEdListElement& m_level;
    const LevelTableInfo m_info;
    std::optional<std::vector<int>> m_items;  // in the order of their list
    PriceLevelTableRow m_shown;               // as the file has it
    // All prices of the level, read at once, and what the file counted of its changes then.
    std::optional<PriceLevelTable> m_stored;
    std::pair<std::int64_t, std::int64_t> m_storedAfter;
};
