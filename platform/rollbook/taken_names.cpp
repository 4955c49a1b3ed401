/*
 * Words the remark that a name already taken belongs to an inactive element.
 */
#include "platform/rollbook/taken_names.h"

#include "platform/frontdesk/texts.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"

std::string RemarkOnInactive(const CAbstractEdListElement& namesake) {
    constexpr int isInactive = 59;
    // Starts with a space, so that it can be appended straight to a sentence.
    return namesake.GetIsHidden() ? " " + Text(Strings::engine, isInactive, namesake.GetName())
                                  : "";
}

std::string RemarkOnTakenName(ResultCode code, const CAbstractEdListElement& element) {
    if (code != ListResult::nameExists) return {};
    const auto namesake = EdListInstantiateClass(element.GetList(), 0, featurePlain);
    const CAbstractEdListElement* parent =
        element.GetIsSub() ? element.UseAbstractParent() : nullptr;
    // The search fills `namesake`, whose hidden state then decides; without a duplicate there is
    // no remark.
    return EdListFindDuplicate(&element, namesake.get(), 0, nullptr, parent)
               ? RemarkOnInactive(*namesake)
               : "";
}
