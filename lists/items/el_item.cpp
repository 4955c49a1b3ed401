// The edit-list side of items.
#include "lists/items/el_item.h"

#include "frame/empty_list.h"
#include "frame/lookups.h"
#include "lists/items/el_citem.h"
#include "platform/entrymill/dynamic_prefs.h"
#include "platform/entrymill/transactions.h"

constinit const SmallListInfo CItem::info = [] {
    SmallListInfo values{};
    values.form = 32351;
    values.nameField = ItemForm::nameField;
    values.hiddenField = ItemForm::inactiveBox;
    values.dumpTag = "ItemObject";
    return values;
}();

std::int64_t ItemProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                      std::int64_t lData2, std::int64_t lData3) {
    return WindowlessListProcedure<CItem>({list, view, message, lData1, lData2, lData3});
}

void CopyItemDescription(int recNum, char* buffer) {
    std::strcpy(buffer, CItem(recNum, featurePlain).GetLongDesc());
}

void CopyItemShortDescription(int recNum, char* buffer) {
    std::strcpy(buffer, CItem(recNum, featurePlain).GetShortDesc());
}

Util::Status ItemReplaceAccnt(const ElementRef& item, const ElementRef& newAccnt,
                              const ElementRef& oldAccnt, ItemAccntChangedTag change,
                              bool onlyMemorized) {
    if (!Util::Ops::Verify(!MultiUserMode(), "!MultiUserMode()")) {
        return Util::Status(Result::fail, "Others have the company file open.");
    }
    const auto isConcerned = [&](const MasterType& master) {
        const bool isPurchase = TEditViewIsPurchase(master.GetViewType());
        if (master.GetMemorized()) return (change & (isPurchase ? 2 : 1)) != 0;
        return !onlyMemorized && !(change == itemIncomeChanged && isPurchase);
    };
    DoWorking(GetOVWinInstance(), CDynamicPrefs::GetTotTargets(), Strings::working, 57, 1);
    const Util::Status status = ChangeTargs(item, [&](TargType& line) {
        if (!(line.GetAccnt() == oldAccnt) || !isConcerned(line.GetMaster())) return false;
        line.SetAccnt(newAccnt);
        return true;
    });
    EndWorking();
    return status;
}
