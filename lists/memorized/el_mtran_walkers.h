// The stored templates of memorized transactions follow the elements that they name. Each walker
// changes all templates that are concerned, or none: then its status has failed, and the caller
// undoes the database transaction in which it runs.
#pragma once

#include "platform/basekit/status.h"
#include "platform/rollbook/element_ref.h"

class CItem;
class CName;
enum ItemAccntChangedTag : std::int32_t;

// Gives the item's lines the account: with bit 0 of `change` those that sell it, with bit 1 those
// of purchases and inventory adjustments. Both advance the caller's working indicator.
Util::Status MTransItemReplaceAccnt(const ElementRef& item, const ElementRef& newAccnt,
                                    ItemAccntChangedTag change);
Util::Status MTransItemReplaceVendor(const ElementRef& item, const ElementRef& vendor);

// Let an element that is merged into another one give its place in the headers, or in the lines, to
// it: as its UpdateItemInMaster and UpdateItemInTarg do it.
Util::Status MTransUpdateItemInMasters(CAbstractEdListElement& merged,
                                       CAbstractEdListElement& into);
Util::Status MTransUpdateItemInTargs(CAbstractEdListElement& merged, CAbstractEdListElement& into);

// Give each template that still has what the form took over from the name, or the item, as it was
// `before` what it has now: its address, terms and taxes, or its description and tax code. What
// somebody typed differently stays. In a merge the templates still name `before`.
Util::Status MTransFollowName(const CName& before, const CName& now);
Util::Status MTransFollowItem(const CItem& before, const CItem& now);
