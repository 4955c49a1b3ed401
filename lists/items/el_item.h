// The edit-list side of items: what a change of an item does to the transactions that name it, how
// its form is opened later, and the parts of the list's procedure.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "platform/basekit/status.h"
#include "platform/hostframe/app_msg.h"
#include "platform/rollbook/element_ref.h"
#include "platform/rollbook/list_call.h"

class CAccnt;
class CItem;
struct ContextInfo;
using ContextItemInfo = ContextInfo;

// The view of a type is its number and one.
enum ItemView : short { allItems = 0, inventoryView = 2, assemblyView = 3, fixedAssetView = 5 };

// The main window's string list with the words of the item list.
inline constexpr int itemListTexts = 12130;

// Which of an item's accounts is replaced, and so where.
enum ItemAccntChangedTag : std::int32_t {
    itemIncomeChanged = 1,     // on sales forms
    itemAssetChanged = 2,      // of the inventory, or of a cost
    itemOnlyAccntChanged = 3,  // of an item that is either bought or sold
    itemCostChanged = 4,       // of goods sold: memorized transactions don't have it
};

// Puts the new account in the place of the old one in the lines that name the item. Only while
// nobody else has the company file open; all lines change, or none: then the status has failed,
// and says so in words for a person.
Util::Status ItemReplaceAccnt(const ElementRef& item, const ElementRef& newAccnt,
                              const ElementRef& oldAccnt, ItemAccntChangedTag change,
                              bool onlyMemorized);
// Where several change, it must be at once: they may change places, and no line follows twice.
struct ItemAccntChange {
    ItemAccntChangedTag which;
    ElementRef newAccnt, oldAccnt;
    bool onlyMemorized = false;
    // The lines wouldn't follow by themselves, also back again.
    bool wasAsked = false;
};
Util::Status ItemReplaceAccnts(const ElementRef& item, const std::vector<ItemAccntChange>& changes);
// Where the item's purchases are posted. What has one account for both sides is bought into that
// one.
const CAccnt& GetCostAccnt(const CItem& item);
// Gives the lines of a sales tax item the agency that it is owed to: all of them, or none. With an
// old agency, what is owed to others stays there, but for memorized lines.
Util::Status ItemReplaceVendor(const ElementRef& item, const ElementRef& vendor,
                               const ElementRef& oldVendor = ElementRef(OvEnumerations::EL_NAME),
                               bool onlyMemorized = false);

// Which types the form of a new item offers, see CItem::SetFixedAssetInitMode.
enum FixedAssetMode : long { anyItemType = 0, onlyFixedAssets = 1, noFixedAssets = 2 };
// The list of fixed assets adds nothing else, and the item list all but them.
FixedAssetMode GetFixedAssetModeOfFrontWindow();
// Closes the forms that belong to the one list or to the other. False when a person keeps one open.
bool CloseItemForms(FixedAssetMode mode);

// Opens the edit form of an item after the current operation, with `locks` ready to be changed. It
// keeps its own copy of the item. Make it with `new`.
class ActivateEditMsg final : public AppMsg {
  public:
    // Without an item the form is that of a new one in the view.
    ActivateEditMsg(EdListTag* list, short view, FixedAssetMode mode, const CItem* item,
                    bool locks);
    ~ActivateEditMsg() override;
    void ProcessMsg() override;

  private:
    EdListTag* const m_list;
    const std::unique_ptr<CItem> m_item;
    const bool m_locks;
};

// -- Places, see el_item_places.cpp

// Both answer 0 for a move that is refused, and for one that has led to the offer of a merge.
short ItemValidateMove(EdListTag* list, short view, CItem* moved, const CItem* target,
                       const CItem* parent);
unsigned char ItemValidateSubLevel(EdListTag* list, short view, CItem* item, const CItem* parent,
                                   short subLevel);

// What a purge has to keep. All are false when another list fails to mark its element.
bool ItemMarkItemUsed(const CItem& item, EdListPurgeTag* purge);
bool ItemMarkReferencesUsed(const CItem& item, EdListPurgeTag* purge);
bool ItemMarkFixedAssetsUsed(EdListTag* list, EdListPurgeTag* purge);
bool ItemMarkReferencedListsUsed(EdListTag* list, EdListPurgeTag* purge);

// -- Parts of ItemProc, each for the messages about its subject

using ItemCall = ListCall<CItem>;
std::int64_t AnswerItemUndo(const ItemCall& call);
std::int64_t AnswerItemCriteria(const ItemCall& call);
std::int64_t UpdateItemRecords(const ItemCall& call);
// Nothing for a message that isn't about the window, or about the form.
std::optional<std::int64_t> AnswerItemWindow(const ItemCall& call);
std::optional<std::int64_t> AnswerItemForm(const ItemCall& call);

// Gives the item lists that users have arranged for themselves the column of the attachments.
Util::Status UpdateItemListUIAttachmentColumn();
