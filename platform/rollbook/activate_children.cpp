/*
 * Offers to make the inactive descendants of an element active too. AskToActivateChildren decides
 * whether there is anything to ask and leaves the rest to a message, which puts the question and
 * goes through the parts from the top down.
 */
#include "platform/rollbook/activate_children.h"

#include <algorithm>

#include "platform/formsmith/messages.h"
#include "platform/frontdesk/texts.h"
#include "platform/hostframe/modes.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/rare_messages.h"

namespace {

// Holds the record number rather than the element, which may not live as long as the message.
class ActivateChildrenMsg final : public AppMsg {
  public:
    ActivateChildrenMsg(EdListTag* list, int recNum) : m_list(list), m_recNum(recNum) {}

    void ProcessMsg() override {
        constexpr int question = 60;
        const auto isActive = [&](int recNum) { return !m_list->GetHeader(recNum)->GetIsHidden(); };
        // Looked at again, because the element may have been deleted or made inactive since the
        // message was created.
        if (!m_list->GetCache() || !EdListHasElement(m_list, m_recNum) || !isActive(m_recNum))
            return;
        std::vector<int> parts = m_list->GetCache()->GetDescendants(m_recNum);
        std::erase_if(parts, isActive);
        const auto element = EdListInstantiateClass(m_list, m_recNum, featurePlain);
        if (parts.empty() ||
            !OVConfirmMsgO("", Text(Strings::engine, question, element->GetName()).c_str())) {
            return;
        }
        // No part can be active before its parent is.
        std::ranges::stable_sort(parts, {},
                                 [&](int part) { return m_list->GetHeader(part)->GetSublevel(); });
        // Sublevels 2, 1, 1 have become 1, 1, 2. The first refusal ends the loop, and the parts
        // before it stay active.
        for (const int part : parts) {
            element->SetRecNum(part);
            if (!EdListChangeActiveStatus(0, element.get(), 0, setActive)) return;
        }
    }

  private:
    EdListTag* const m_list;
    const int m_recNum;
};

}  // namespace

void AskToActivateChildren(const CAbstractEdListElement& element) {
    EdListTag* list = element.GetList();
    if (IsServerMode(true) || !element.HasChildren() ||
        list->SendUnchecked(ELMSG_PARTS_KEEP_STATUS)) {
        return;
    }
    new ActivateChildrenMsg(list, element.GetRecNum());
}
