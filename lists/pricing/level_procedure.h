// The messages that the lists of price levels and of billing rate levels answer alike.
#pragma once

#include "lists/pricing/level_edit_state.h"
#include "lists/pricing/level_element.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/undo.h"

// Keeps the tables of items in a list's open forms up to date.
class LevelNotificationSink final : CNotify<CNotifyDataEdListElementForUI> {
  public:
    explicit LevelNotificationSink(EdListTag* levels) : m_levels(levels) {}

  private:
    void OnNotify(const CNotifyDataEdListElementForUI* change) override {
        const CAbstractEdListElement* element = change->m_element;
        for (FormWinTag* form : EdListGetEditForms(m_levels)) {
            if (change->m_list == GetItemListPtr() && change->m_kind <= elementMerged) {
                const bool isGone = element && change->m_kind == elementDeleted;
                LevelEditState::Of(form)->FollowItems(isGone ? element->GetRecNum() : 0);
            } else if (change->m_kind == elementChanged && element && element->IsValid() &&
                       *element == *EdListGetFormElement(form)) {
                m_levels->m_help.flags &= ~EdListHelpInfo::formIsSetUp;
            }
        }
    }

    EdListTag* const m_levels;
};

// A level as it was before a change, with its prices. Others can change these without the level,
// and keep what they have entered since.
template <class Level>
struct LevelUndoInfo final : CNotify<CNotifyDataEdListElement> {
    explicit LevelUndoInfo(int recNum) : level(recNum, featureFreshCopy) {}

    static bool Make(const UndoInfoTag* undo, void** saved) {
        *saved = nullptr;
        if (undo->keepsNoCopy) return false;
        auto info = std::make_unique<LevelUndoInfo>(undo->recNum);
        if (!info->level.ReadFromDisk()) return false;
        std::optional<PriceLevelTable> prices = LevelPrices::Read(info->level);
        if (!prices) return false;
        info->prices = std::move(*prices);
        *saved = info.release();
        return true;
    }
    // Hears of the change itself first.
    void OnNotify(const CNotifyDataEdListElement* change) override {
        if (pricesAfter || change->m_isForeign || !change->m_element ||
            !(*change->m_element == level)) {
            return;
        }
        pricesAfter = LevelPrices::Read(level).value_or(prices);
    }
    // Record and prices come back in one transaction; prices that the change had added go.
    bool Apply() const {
        PriceLevelTable restored = prices;
        if (!level.IsGone() &&
            !LevelPrices::PrepareToTakeBack(restored, pricesAfter.value_or(prices), level)) {
            return false;
        }
        return EdListWriteBack(level, [&](CAbstractEdListElement& element) {
                   static_cast<Level&>(element).SetPendingPrices(std::move(restored));
               }) != 0;
    }

    Level level;
    PriceLevelTable prices;
    std::optional<PriceLevelTable> pricesAfter;
};

// `openWarning` says that a level isn't duplicated while it is being edited.
template <class Level, class Component>
std::int64_t LevelProcedure(const ListCall<Level>& call, int openWarning) {
    using UndoInfo = LevelUndoInfo<Level>;
    static std::unique_ptr<LevelNotificationSink> sink;
    const auto usual = [&] { return SmallListProcedure<Level, Component>(call); };
    switch (call.message) {
        case ELMSG_LIST_INIT:
            sink = std::make_unique<LevelNotificationSink>(call.list);
            return 0;
        case ELMSG_LIST_TERM:
            sink.reset();
            return 0;
        case ELMSG_SET_FORM_TITLE:
            usual();
            if (Level* edited = call.Edited()) edited->InitializeEditForm(call.Form(), call.view);
            return 0;
        case ELMSG_LIST_COMMAND: {
            Level* level = call.Element();
            const int command = call.Command()->id;
            if (command != Level::info.offers.own && command != menuDuplicate) return 0;
            if (!level) return 1;
            const auto edits = [&](FormWinTag* form) {
                return *EdListGetFormElement(form) == *level;
            };
            if (level->IsNew() || std::ranges::any_of(EdListGetEditForms(call.list), edits)) {
                OVWarnMsgO3(openWarning);
            } else {
                level->SetupDuplicate();
            }
            return 1;
        }
        case ELMSG_GET_UNDO_INFO:
            return UndoInfo::Make(call.Undo(), call.PlaceOfCopy());
        case ELMSG_FREE_UNDO_INFO:
            if (call.Undo()->keepsNoCopy) return 0;
            delete static_cast<UndoInfo*>(call.SavedCopy());
            return 1;
        case ELMSG_APPLY_UNDO: {
            const auto* saved = static_cast<const UndoInfo*>(call.Undo()->saved);
            return !call.Undo()->keepsNoCopy && saved && saved->Apply();
        }
        case ELMSG_ENABLE_MENU:
            if (call.Menu()->m_menuId == Level::info.menu) {
                for (const int form :
                     {menuCreditMemo, menuInvoice, menuSalesReceipt, menuSalesOrder}) {
                    GlueEnableMenuItem(call.Menu()->m_menu, form);
                }
            }
            return usual();
        case ELMSG_GET_ELEMENT_VIEW:
            return call.Shorts() ? *call.Shorts() : 0;
        case ELMSG_TYPES_MATCH:
            return static_cast<std::int32_t>(call.lData1) == static_cast<std::int32_t>(call.lData2);
        case ELMSG_GET_RECORD_KEY:
            return call.AnswerView([](const auto& level) { return level.type; });
        case ELMSG_REPOSITION_FORM:
            // The layouts of a level don't place the inactive box, which the next level would else
            // find where that of an existing one was moved to.
            usual();
            if (Level* edited = call.Edited()) edited->SetTypeUI(call.Form());
            return 0;
        case ELMSG_POST_LOAD_UPDATE:
            return 0;
        default:
            return usual();
    }
}

// The fields of both lists that are a text made from the level.
template <class Level>
class LevelComponent : public ListComponent<Level> {
  public:
    using ListComponent<Level>::ListComponent;

    void GetString(short field, long flags, DictDefFormatType format, const void* record,
                   int recNum, Bucket* bucket) override {
        if (!Util::Ops::Verify(record != nullptr, "hData != NULL")) return;
        const auto text = GetText(field, *static_cast<const typename Level::Record*>(record));
        if (!text) return CElComponent::GetString(field, flags, format, record, recNum, bucket);
        bucket->AppendText(*text);
    }
    void GetString(short field, long flags, DictDefFormatType format, int recNum,
                   Bucket* bucket) override {
        const Level level(recNum, featurePlain);
        if (!level.ReadFromDisk()) return;
        const auto text =
            GetText(field, *static_cast<const typename Level::Record*>(level.GetDiskDataPtr()));
        if (!text) return CElComponent::GetString(field, flags, format, recNum, bucket);
        bucket->AppendText(*text);
    }

  private:
    // Nothing for a field that isn't one of them.
    virtual std::optional<std::string> GetText(short field,
                                               const typename Level::Record& level) const = 0;
};
