#include "platform/rollbook/taken_names.h"

#include "platform/frontdesk/texts.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"

std::string RemarkOnTakenName(ResultCode code, const CAbstractEdListElement& element) {
    constexpr int isInactive = 59;
    if (code != ListResult::nameExists) return {};
    const auto namesake = EdListInstantiateClass(element.GetList(), 0, featurePlain);
    const CAbstractEdListElement* parent =
        element.GetIsSub() ? element.UseAbstractParent() : nullptr;
    const bool isFound = EdListFindDuplicate(&element, namesake.get(), 0, nullptr, parent);
    return isFound && namesake->GetIsHidden()
               ? " " + Text(Strings::engine, isInactive, namesake->GetName())
               : "";
}
