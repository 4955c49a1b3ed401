// "ovw:edit_account?RecordNumber=12" opens the edit form of an account; without a number that of a
// new one, whose type is that of the view "ViewForNewElement". With "Modal=1" it returns when the
// form is closed. "ovw:edit_item" does the same for items, and "ovw:category_domain" opens the
// list of their categories.
#include "platform/commandhub/command.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/own_editor.h"
#include "platform/toolbench/notify.h"

namespace {

class EditCommand final : public OVCommand {
  public:
    EditCommand(OvEnumerations::EdListTypeType list, const char* name, const char* visibleName)
        : OVCommand(name, visibleName, "RecordNumber = the element"), m_list(list) {}

    ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
        EdListTag* list = EdListTypeToList(m_list);
        const auto element = EdListInstantiateClass(list, 0, featurePlain);
        arguments.GetEdListElem("RecordNumber", *element);
        short view = 0;
        arguments.GetShort("ViewForNewElement", view);
        bool isModal = false;
        arguments.GetBool("Modal", isModal);
        const int recNum = element->IsValid() ? element->GetRecNum() : 0;
        const bool wasOpened = isModal ? EdListEditModally(list, view, recNum)
                                       : EdListDoEdit(list, view, recNum) != nullptr;
        return wasOpened ? Result::ok : Result::fail;
    }

  private:
    const OvEnumerations::EdListTypeType m_list;
};

struct CategoriesCommand final : OVCommand {
    CategoriesCommand() : OVCommand("ovw:category_domain", "Category List", "") {}

    ResultCode Execute(CArguments&, OVCommandMap& commands) override {
        const std::string list = std::to_string(OvEnumerations::EL_CATEGORY);
        return commands.Execute("ovw:display_edlist?ListType=" + list).GetCode();
    }
};

class AddEditCommands final : CNotify<CNotifyInitMod> {
    void OnNotify(const CNotifyInitMod*) override {
        using namespace OvEnumerations;
        OVCommands.Add(new EditCommand(EL_ACCNT, "ovw:edit_account", "Edit Account"));
        OVCommands.Add(new EditCommand(EL_ITEM, "ovw:edit_item", "Edit Item"));
        OVCommands.Add(new CategoriesCommand);
    }
} addEditCommands;

}  // namespace
