#include "platform/extrapack/sales_tax_setup.h"

#include "platform/choicebook/prefs.h"
#include "platform/entrymill/item_types.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/refusals.h"

using namespace OvEnumerations;

Util::Status SetupSalesTax(const char* name) {
    if (!*name) name = "Sales Tax";
    DBMgr::DMTransactionHelper transaction;
    if (transaction.GetStatus().Failed()) return transaction.GetStatus();
    const auto item = EdListInstantiateClass(EdListTypeToList(EL_ITEM), 0, featurePlain);
    if (!item->StringToItem(name, searchExact, 0)) {
        ResultCode result = item->SetAbstractType(ITEM_SALES_TAX);
        if (!Result::Failed(result)) result = item->SetName(name, CBFunctor0());
        if (Result::Failed(result)) return Refuse(result);
        if (!item->WriteToDisk()) return item->GetLastFailure(Refusal::restNotSaved);
    }
    if (!DoItemTypesMatch(static_cast<ItemTypeType>(item->GetAbstractType()), ITEM_ANY_SALES_TAX))
        return Refuse(ListResult::nameExists);
    const Util::Status status =
        PrefsChange([&](PrefsTag& preferences) { preferences.SetDefaultTaxItem(*item); });
    return status.Succeeded() ? transaction.Commit() : status;
}
