// The command "ovw:display_edlist": it opens the window of any list.
#include <memory>

#include "platform/basekit/ops.h"
#include "platform/commandhub/command.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/list_window.h"
#include "platform/toolbench/notify.h"

namespace {

class DisplayEdListOVCommand : public OVCommand {
  public:
    DisplayEdListOVCommand()
        : OVCommand("ovw:display_edlist", "Display EdList",
                    "ListType = EdListTypeType of list; View = EdList view; RecordNumber = "
                    "selected element") {}

    ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
        long type = 0;
        // A call without a list type does nothing and counts as success, while a type that has no
        // list is a failure.
        if (!arguments.GetLong("ListType", type)) return Result::ok;
        EdListTag* pEdList = EdListTypeToList(static_cast<int>(type));
        if (!Util::Ops::Verify(pEdList != nullptr, "pEdList != NULL")) return Result::fail;
        // Without a company file there is nothing to show.
        if (!pEdList->GetCache()) return Result::ok;
        short view = 0;
        arguments.GetShort("View", view);

        // Starts at record 0 and is filled from RecordNumber. Where the list gives no element, the
        // popup gets 0 as well.
        const auto element = EdListInstantiateClass(pEdList, 0, featurePlain);
        if (element) arguments.GetEdListElem("RecordNumber", *element);
        bool check = false;
        // The list gets the address of this to write its answer to. It starts as true, so the
        // window opens when the question isn't asked or the list leaves it alone.
        unsigned char displayable = true;
        if (arguments.GetBool("CheckIfDisplayable", check) && check) {
            pEdList->Send(ELMSG_QUERY_LIST_ENABLED, view, &displayable);
        }
        if (!displayable) return Result::ok;
        EdListPopup popup(pEdList, view);
        auto* search =
            ListData::Pointer<ElfListSubformHandler>(pEdList->Send(ELMSG_NEW_SEARCH_HANDLER, view));
        EdListWindow* window = popup.CreateEdListPopup(element ? element->GetRecNum() : 0, search);
        // Posted, so the window handles it from its message queue and not within this call.
        if (window) GluePostMessage(window, bringListToFront, 0, 0);
        return Result::ok;
    }
};

class DisplayEdListInitMod : CNotify<CNotifyInitMod> {
    void OnNotify(const CNotifyInitMod*) override { OVCommands.Add(new DisplayEdListOVCommand); }
};

// Nothing refers to this object. It has to exist so that the notification finds OnNotify, which
// adds the command.
const DisplayEdListInitMod initMod;

}  // namespace
