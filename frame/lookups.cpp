#include "frame/lookups.h"

#include "frame/registry.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/session.h"

namespace {

// 0 for a name that no element has, whoever may have given it.
int Find(EdListTag* list, const char* fullName) {
    EdListTakeOverChanges().LogFailure();
    // The element knows how its list writes names: an account is also found by its number.
    const auto element = EdListInstantiateClass(list, 0, featurePlain);
    return element && element->StringToItem(fullName, searchExact, 0) ? element->GetRecNum() : 0;
}

void WriteTypeText(EdListTag* list, int typeTexts, const char* fullName, char* buffer) {
    *buffer = 0;
    const int recNum = Find(list, fullName);
    const auto element = EdListInstantiateClass(list, recNum, featurePlain);
    if (recNum == 0 || !element) return;
    GetIndStringC(GetOVWinInstance(), typeTexts, element->GetAbstractType(), buffer);
}

}  // namespace

void OVQAPEX_AccntListGetTypeString(const char* fullName, char* buffer) {
    WriteTypeText(GetAccntListPtr(), Strings::accountTypes, fullName, buffer);
}

void OVQAPEX_ItemListGetTypeString(const char* fullName, char* buffer) {
    WriteTypeText(GetItemListPtr(), Strings::itemTypes, fullName, buffer);
}

void OVQAPEX_ItemListGetLongDescription(const char* fullName, char* buffer) {
    CopyItemDescription(Find(GetItemListPtr(), fullName), buffer);
}

void OVQAPEX_ItemListGetShortDescription(const char* fullName, char* buffer) {
    CopyItemShortDescription(Find(GetItemListPtr(), fullName), buffer);
}
