#include "frame/lookups.h"

#include <algorithm>
#include <string>

#include "frame/registry.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/dictionary.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"

namespace {

constexpr short descriptionField = 4;  // of the items' field dictionary
constexpr std::size_t longestDescription = 4095, longestShortDescription = 21;

void WriteTypeText(EdListTag* list, int typeTexts, const char* fullName, char* buffer) {
    *buffer = 0;
    const int recNum = EdListStringToItem(list, fullName, 0, searchExact);
    const auto element = EdListInstantiateClass(list, recNum, featurePlain);
    if (recNum == 0 || !element) return;
    GetIndStringC(GetOVWinInstance(), typeTexts, element->GetAbstractType(), buffer);
}

std::string DescriptionOf(const char* fullName) {
    EdListTag* items = GetItemListPtr();
    const int recNum = EdListStringToItem(items, fullName, 0, searchExact);
    CElComponent* fields = ElDictGetComponent(items);
    Util::TString text;
    if (recNum != 0 && fields) fields->GetString(descriptionField, 0, 0, recNum, text);
    return text.c_str();
}

void Write(const std::string& text, std::size_t longest, char* buffer) {
    buffer[text.copy(buffer, longest)] = 0;
}

}  // namespace

void OVQAPEX_AccntListGetTypeString(const char* fullName, char* buffer) {
    WriteTypeText(GetAccntListPtr(), 1250, fullName, buffer);
}

void OVQAPEX_ItemListGetTypeString(const char* fullName, char* buffer) {
    WriteTypeText(GetItemListPtr(), 1200, fullName, buffer);
}

void OVQAPEX_ItemListGetLongDescription(const char* fullName, char* buffer) {
    Write(DescriptionOf(fullName), longestDescription, buffer);
}

void OVQAPEX_ItemListGetShortDescription(const char* fullName, char* buffer) {
    std::string text = DescriptionOf(fullName);
    if (text.size() > longestShortDescription) text = text.substr(0, 18) + "...";
    std::replace_if(
        text.begin(), text.end(), [](char c) { return c == '\r' || c == '\n'; }, ' ');
    Write(text, longestShortDescription, buffer);
}
