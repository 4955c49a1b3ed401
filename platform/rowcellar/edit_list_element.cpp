#include "platform/rowcellar/edit_list_element.h"

#include <set>
#include <string>

namespace {
void (*showError)(const char*) = nullptr;
std::set<std::string, std::less<>> errorsSeen;
}  // namespace

void RowcellarEditListElement::ResetErrorsSeenAndProvideMsgProc(void (*show)(const char* text)) {
    showError = show;
    errorsSeen.clear();
}

void RowcellarEditListElement::ReportError(const char* text) {
    if (errorsSeen.insert(text).second && showError) showError(text);
}
