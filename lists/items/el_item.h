// What a change of an item does to the transactions that name it, and how its form is opened later.
#pragma once

#include <memory>

#include "platform/basekit/status.h"
#include "platform/hostframe/app_msg.h"
#include "platform/rollbook/element_ref.h"

class CItem;

// Which of an item's accounts is replaced, and so where.
enum ItemAccntChangedTag : std::int32_t {
    itemIncomeChanged = 1,     // on sales forms
    itemAssetChanged = 2,      // of the inventory, or of a cost
    itemOnlyAccntChanged = 3,  // of an item that is either bought or sold
    itemCostChanged = 4,       // of goods sold: memorized transactions don't have it
};

// Puts the new account in the place of the old one in the lines that name the item. Only while
// nobody else has the company file open; all lines change, or none and the status has failed.
Util::Status ItemReplaceAccnt(const ElementRef& item, const ElementRef& newAccnt,
                              const ElementRef& oldAccnt, ItemAccntChangedTag change,
                              bool onlyMemorized);
// Gives the lines of a sales tax item the agency that it is owed to: all of them, or none.
Util::Status ItemReplaceVendor(const ElementRef& item, const ElementRef& vendor);

// Opens the edit form of an item after the current operation, with `locks` ready to be changed. It
// keeps its own copy of the item. Make it with `new`.
class ActivateEditMsg final : public AppMsg {
  public:
    ActivateEditMsg(const CItem& item, bool locks);
    ~ActivateEditMsg() override;
    void ProcessMsg() override;

  private:
    const std::unique_ptr<CItem> m_item;
    const bool m_locks;
};
