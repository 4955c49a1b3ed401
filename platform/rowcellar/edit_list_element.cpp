/*
 * Passes error texts to one display procedure and drops those already seen. The procedure and the
 * set of texts belong to the whole program, so a reset by one caller holds for all.
 */
#include "platform/rowcellar/edit_list_element.h"

#include <set>
#include <string>

#include "platform/basekit/tstring.h"
#include "platform/formsmith/messages.h"

namespace {
void (*showError)(const char*) = nullptr;
std::set<std::string, std::less<>> errorsSeen;
}  // namespace

void RowcellarEditListElement::ResetErrorsSeenAndProvideMsgProc(void (*show)(const char* text)) {
    showError = show;
    errorsSeen.clear();
}

void RowcellarEditListElement::ReportError(const char* text) {
    // A text counts as seen even while there is no procedure to show it.
    if (errorsSeen.insert(text).second && showError) showError(text);
}

void RowcellarEditListElement::ReportDecryptionError(const char* label, const char* name,
                                                     const Util::Status& status) {
    struct Delayed final : AppMsg {
        // The message holds a text of its own, since the caller's strings may be gone when it is
        // processed.
        explicit Delayed(const Util::TString& error) : text(error) {}
        void ProcessMsg() override { ReportError(text.c_str()); }
        Util::TString text;
    };
    constexpr int unreadable = 4164;
    Util::TString text;
    text.FormatPositional(OVMessage(unreadable).GetText().c_str(), label, name,
                          status.GetMessage().c_str());
    new Delayed(text);
}
