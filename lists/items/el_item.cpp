// The edit-list side of items.
#include "lists/items/el_item.h"

#include "frame/empty_list.h"
#include "frame/lookups.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/memorized/el_mtran_walkers.h"
#include "platform/entrymill/dynamic_prefs.h"
#include "platform/entrymill/transactions.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_locks.h"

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
