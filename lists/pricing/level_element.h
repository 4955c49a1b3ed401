// What price levels and billing rate levels do alike. A level has one `value` for all items or, if
// it is of the type `perItem`, a price for each. These prices are no part of its record: they are
// kept by item (itempricemgr.h) and written at once, or wait in a table until the level is
// saved. Each type is a view of the list.
#pragma once

#include <algorithm>

#include "frame/registry.h"
#include "frame/small_list.h"
#include "lists/pricing/itempricemgr.h"
#include "lists/pricing/level_prices.h"
#include "platform/rollbook/edit_form_access.h"
#include "platform/rollbook/element_options.h"
#include "platform/rollbook/places.h"

DECLARE_ELEMENT_CLASS(CItem);
class LevelEditState;

// What an element needs of its edit state, and of the names that have it.
namespace LevelEdit {
void Load(void* editState, const CAbstractEdListElement& level, bool fromDuplicate);
std::vector<FormBinding> GetBindings(LevelEditState* state);
bool IsDirty(void* editState);
PriceLevelTable* GetPrices(void* editState);
void Destroy(void* editState);
void MarkAll(LevelEditState* state);
void UnmarkAll(LevelEditState* state);
// True as well when the file can't be read.
bool IsOfAnyName(CAbstractEdListElement& level, const TransactionUse& use, bool showMessages);
}  // namespace LevelEdit

// Older files pack a level as its layout says up to the member at `last`, but with shorter amounts.
template <std::size_t room>
constexpr std::array<OVDataDict, room> PackOldLevel(const LayoutTable<room>& layout,
                                                    std::size_t last) {
    std::array<OVDataDict, room> fields{};
    for (std::size_t i = 0; i < room - 1; ++i) {
        fields[i] = layout.entries[i];
        if (fields[i].kind == OVDataDict::amount) fields[i].kind = OVDataDict::amount6;
        if (fields[i].memberSize != 0 && fields[i].offset == static_cast<int>(last)) break;
    }
    return fields;
}

template <class Derived, class RecordType, class RowType, EdListTag* (*list)()>
class LevelElement : public SmallListElement<Derived, RecordType, RowType, list>,
                     public FinishedBeforeWrite {
    using Base = SmallListElement<Derived, RecordType, RowType, list>;

  public:
    using Base::Base;
    using Fields = RecordType;
    using Row = RowType;

    void CopyFieldsFrom(const CAbstractEdListElement& other) override {
        Base::CopyFieldsFrom(other);
        const auto* level = dynamic_cast<const LevelElement*>(&other);
        if (level != this) m_pending = level ? level->m_pending : std::nullopt;
    }
    void SetRecNum(int recNum) override {
        if (recNum != this->GetRecNum()) m_pending.reset();
        Base::SetRecNum(recNum);
    }
    void Reinit(ELReinitType type) override {
        Base::Reinit(type);
        m_pending.reset();
    }
    void DropChanges() override {
        Base::DropChanges();
        m_pending.reset();
    }

    short GetAbstractType() const override {
        return static_cast<short>(this->Read(PLACE_OF(type)));
    }
    ResultCode SetAbstractType(short type) override {
        return static_cast<Derived*>(this)->SetType(static_cast<decltype(Fields::type)>(type));
    }
    short GetView() const override { return GetAbstractType() + 1; }
    bool CompareView(short view) const override { return view == 0 || view == GetView(); }

    bool SetupOrvaAdd(char* text, short view, std::int64_t context,
                      EdListAddNewMiscData* extra) override {
        if (!Base::SetupOrvaAdd(text, view, context, extra)) return false;
        SetAbstractType(view == 0 ? 0 : view - 1);
        return true;
    }
    ResultCode SetDataBeforeValidate() override {
        const ResultCode result = Base::SetDataBeforeValidate();
        if (Result::Failed(result) || !IsPerItem()) return result;
        return this->Write(PLACE_OF(value), noPrice);
    }
    // Also a level that is no longer of the type `perItem` may have prices.
    bool Delete() override {
        return Base::Delete() && NewManager().RemovePriceLevelData(this->GetRecNum());
    }
    bool InUse(unsigned char showMessages) override {
        return LevelEdit::IsOfAnyName(*this, Derived::use, showMessages);
    }

    // The prices that are written when the level is saved without a form.
    void SetPendingPrices(PriceLevelTable prices) { m_pending = std::move(prices); }
    // The item's row among them; null while there are none, and for an item that can't have one.
    virtual PriceLevelTableRow* InitializeTableRow(const CItem& item, ResultCode& result) {
        result = m_pending ? ValidateItemType(item) : Result::ok;
        if (!m_pending || Result::Failed(result)) return nullptr;
        PriceLevelTableRow* row = LevelPrices::FindOrAddRow(
            *m_pending, *this, ElementClass<CItem>::ToElement(item).GetRecNum());
        if (!row) result = Result::fail;
        return row;
    }
    virtual ResultCode ValidateItemType(const CItem& item) const = 0;

    // Opens the form of a new level that starts as this one, with its prices.
    bool SetupDuplicate() {
        Duplicated source{*static_cast<Derived*>(this), {}};
        return !Result::Failed(ReadStoredPrices(&source.prices, "")) &&
               EdListDoEditFrom(list(), GetView(), 0, &source);
    }
    void InitializeEditForm(FormWinTag* form, short view) override {
        Base::InitializeEditForm(form, view);
        if (view <= 0 || !this->IsNew() || view == GetView()) return;
        // The type that a form is opened for is no change that anybody has to be asked about.
        SetAbstractType(view - 1);
        if (auto* before = this->GetWritableOldEditData()) before->SetAbstractType(view - 1);
    }
    // `duplicated` is a Duplicated, or 0.
    void* InitEditState(std::int64_t duplicated) override {
        m_state = NewEditState();
        ReinitEditState(m_state, duplicated);
        return m_state;
    }
    void ReinitEditState(void* editState, std::int64_t duplicated) override {
        if (!Util::Ops::Verify(editState != nullptr, "pEditState != NULL")) return;
        auto* source = ListData::Pointer<Duplicated>(duplicated);
        const CAbstractEdListElement* level = this;
        if (source) level = &source->level;
        LevelEdit::Load(editState, *level, source != nullptr);
        if (!source) return;
        this->SetName(source->level.GetName());
        std::swap(*LevelEdit::GetPrices(editState), source->prices);
    }
    std::vector<FormBinding> GetBindings() override {
        std::vector<FormBinding> bindings = LevelEdit::GetBindings(m_state);
        for (FormBinding& own : Base::GetBindings()) bindings.push_back(std::move(own));
        return bindings;
    }
    bool ShouldUseEditStateForCOM() const override { return false; }
    bool IsEditDataDirty(void* editState) override {
        return Base::IsEditDataDirty(editState) || LevelEdit::IsDirty(editState);
    }
    void DestroyEditState(void* editState) override {
        m_state = nullptr;
        LevelEdit::Destroy(editState);
    }

    // In the table of the level's form. A row whose price was changed keeps it without its mark.
    static void AddAndSelectAllItems(LevelEditState* state) { LevelEdit::MarkAll(state); }
    static void DeselectAndRemoveUnchangedItems(LevelEditState* state) {
        LevelEdit::UnmarkAll(state);
    }

    void FinishSeparateEdit(FormWinTag*, bool, void*) override {
        m_saved.Add(std::exchange(m_pending, std::nullopt));
    }
    void NoteSaved(OwnWrites::Fate fate) override { m_saved.NoteSaved(fate); }
    void UndoFinish() override {
        m_saved.Undo([this](const std::optional<PriceLevelTable>& prices) {
            if (!prices) return;
            if (!m_pending) m_pending.emplace();
            // What was entered later is right.
            for (const auto& [item, row] : *prices) {
                PriceLevelTableRow& later = *m_pending->FindOrAddRow(item);
                if (!later.PriceChanged()) later = row;
            }
        });
    }
    bool WriteAdditionalElementData(bool, void* editState) override {
        const PriceLevelTable* prices = LevelEdit::GetPrices(editState);
        const auto* pending = m_saved.GetLast();
        if (!prices && pending && *pending) prices = &**pending;
        return !prices || !IsPerItem() || LevelPrices::WriteChanged(*prices, *this);
    }

  protected:
    // Answers what `change` does for the item's row among the pending prices.
    template <class Change>
    ResultCode ChangePending(const CItem& item, Change change) {
        this->LeaveClosedFile();
        if (!m_pending) m_pending.emplace();
        ResultCode result = Result::ok;
        PriceLevelTableRow* row = InitializeTableRow(item, result);
        return row ? change(row) : result;
    }

    bool IsPerItem() const { return GetAbstractType() == Derived::perItem; }

    // Fails, and leaves `price` alone, for an item that has none. Callers then go on with the
    // standard price, so one that can't be read becomes `LevelPrices::unreadable`.
    ResultCode GetStoredPrice(int item, BalType& price) const {
        ItemPriceMgr prices = NewManager();
        if (prices.Read(item).Succeeded()) return prices.Get(this->GetRecNum(), price);
        price = LevelPrices::unreadable;
        return Result::fail;
    }
    bool HasStoredPrice(int item) const {
        BalType price;
        return !Result::Failed(GetStoredPrice(item, price));
    }
    // Only a level that is in the file can have prices there, and only for items that are.
    ResultCode StorePrice(int item, const std::optional<BalType>& price) {
        if (this->IsNew() || this->IsGone()) return Result::fail;
        const bool isThere = EdListHasElement(EdListTypeToList(OvEnumerations::EL_ITEM), item);
        if (price && !isThere) return Result::fail;
        return this->Succeeded(NewManager().ChangeOnDisk(item, this->GetRecNum(), price))
                   ? ItemPriceResult::written
                   : Result::fail;
    }
    ResultCode RemoveStoredPrice(int item) {
        return HasStoredPrice(item) ? StorePrice(item, std::nullopt) : Result::fail;
    }
    ResultCode ReadStoredPrices(PriceLevelTable* table, const char* check) const {
        if (!Util::Ops::Verify(table != nullptr, check)) return ItemPriceResult::missingArgument;
        if (this->IsNew() || !IsPerItem()) return Result::ok;
        return NewManager().ReadPriceLevelTable(this->GetRecNum(), table) ? Result::ok
                                                                          : Result::fail;
    }
    // Appends those that have a price for the item, inactive ones too, in the order of the list.
    static void FindLevelsOf(const CItem& item, std::vector<long>& levels) {
        ItemPriceMgr prices = NewManager();
        if (!prices.ReadFromDisk(ElementClass<CItem>::ToElement(item).GetRecNum())) return;
        const ListIndex order = list()->GetIndex();
        for (const int level : *order) {
            if (prices.Contains(level)) levels.push_back(level);
        }
    }

    LevelEditState* m_state = nullptr;  // while a form edits the level

  protected:
    bool HasEntriesBesideRecord() const override {
        return m_pending && std::ranges::any_of(*m_pending, [](const auto& entry) {
                   return entry.second.PriceChanged();
               });
    }

  private:
    // What the edit state of a duplicate is made from.
    struct Duplicated {
        const Derived& level;
        PriceLevelTable prices;
    };
    virtual LevelEditState* NewEditState() const = 0;
    static ItemPriceMgr NewManager() { return ItemPriceMgr(list()->m_type); }

    std::optional<PriceLevelTable> m_pending;
    GivenToSaves<std::optional<PriceLevelTable>> m_saved;
};
