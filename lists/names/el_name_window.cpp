// The five windows of the list of names: what describes them, what they keep while they are open,
// and what a double click in them does.
#include <map>

#include "lists/names/el_cname.h"
#include "lists/names/el_name_list.h"
#include "platform/attachdesk/attachments.h"
#include "platform/extrapack/notepad.h"
#include "platform/hostframe/rights.h"
#include "platform/notedesk/customer_notes.h"
#include "platform/rollbook/list_window.h"
#include "platform/viewmemo/list_preferences.h"

namespace {

// Balances may have been hidden from the user, or shown.
class ElNamePswdLevelChanged final : CNotify<CNotifyDataPasswordLevelChange> {
  public:
    // One object belongs to one open window and is told of changes for as long as it stays in the
    // map below.
    ElNamePswdLevelChanged(EdListWindow* window, short view) : m_window(window), m_view(view) {}

  private:
    void OnNotify(const CNotifyDataPasswordLevelChange*) override {
        // The views of employees and of other names come after that of vendors and aren't redrawn.
        if (m_view <= vendorView) PopupInval(m_window, 0);
    }

    // Not owned. NameWindowClosed must have removed the object before the window is gone.
    EdListWindow* const m_window;
    const short m_view;
};

// A view may have several windows, which close in any order.
std::map<const EdListWindow*, ElNamePswdLevelChanged> subscribers;

}  // namespace

// Prepares the help data of all five views. The list of all names keeps its own in the list, and
// the others lie in a vector that starts with the first view after it, hence the index less one.
void FillNameListHelpInfo(EdListTag* list) {
    constexpr struct {
        short window, filterChoices;
    } views[] = {{15001, 3007}, {15002, 3003}, {15003, 3004}, {15004, 3005}, {15009, 3006}};
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    // Must be done before the loop takes references into the vector.
    list->m_helpOfViews.resize(otherNameView);
    for (short view = allNames; view <= otherNameView; ++view) {
        EdListHelpInfo& help = view == allNames ? list->m_help : list->m_helpOfViews[view - 1];
        help.module = GetOVListsInstance();
        help.window = help.topic = views[view].window;
        help.filterChoices = views[view].filterChoices;
        // Both flags are cleared first and set again where they apply, so a repeated call follows
        // changed preferences and leaves other flags as they are.
        help.flags = (help.flags & ~(EdListHelpInfo::hasLevels | EdListHelpInfo::showsTree)) |
                     EdListHelpInfo::usual;
        // Only all names and customers are shown with levels.
        if (view > customerView) continue;
        help.flags |= EdListHelpInfo::hasLevels;
        // Without preferences no tree is shown. Otherwise the lowest bit of the view's preference
        // decides.
        if (preferences &&
            ((view == allNames ? preferences->GetNameList() : preferences->GetCustList()) & 1)) {
            help.flags |= EdListHelpInfo::showsTree;
        }
    }
    std::ranges::fill(list->m_helpOfViews[otherNameView - 1].customFields, -1);
}

void NameWindowOpened(EdListWindow* window, short view) {
    constexpr short socialSecurityNumber = 12, status = 33;
    if (view == employeeView) {
        // The number is hidden only from users who may not see payroll data, the status from
        // everyone.
        if (!PasswordShowPayrollData()) PopupHideColumn(window, socialSecurityNumber);
        PopupHideColumn(window, status);
    }
    // Builds the subscription inside the map. A window that is already there keeps its old one.
    subscribers.try_emplace(window, window, view);
    DocManUtil::ShowOneTimeMessage();
}

void NameWindowClosed(const EdListWindow* window) { subscribers.erase(window); }

// Changes only the bits concerned in the caller's options. An open form of a customer or job
// changes what the buttons are good for, as the selected name may then serve the edited one.
void NameSetElementButtons(std::uint32_t& options, const CName& selected, EdListWindow* window) {
    constexpr short useButton = 3, addJobButton = 4;
    // What the bit means for a selected element.
    constexpr std::uint32_t refusesEditing = EdListWindow::offersEditing;
    const auto set = [&](std::uint32_t option, bool on) {
        options = on ? options | option : options & ~option;
    };
    // If several such forms are open, the last one counts.
    const CName* edited = nullptr;
    for (const FormWinTag* form : EdListGetEditForms(selected.GetList())) {
        const CName* name = CName::GetNameFromFormWin(form);
        if (name && name->GetView() == customerView) edited = name;
    }
    // A job can be added only while there is a level left below the selected name.
    bool takesJob = selected.IsValid() && selected.GetSubLevel() < selected.GetMaxSubLevel();
    if (selected.IsValid() && edited) {
        // Replaces the test of levels. With a job being edited and a customer selected, a job is
        // taken, nothing new is offered and editing is refused, since the two differ in kind.
        takesJob = edited->IsJob();
        set(EdListWindow::offersNew, !edited->IsJob());
        set(refusesEditing, edited->IsJob() != selected.IsJob());
    }
    if (!window) return;
    window->m_objectsEnabled[useButton] = selected.IsValid();
    window->m_objectsEnabled[addJobButton] = takesJob;
}

Util::Status UpdateNameListUIAttachmentColumn() {
    // Stops at the first view that fails; the views before it keep their column.
    for (short view = customerView; view <= otherNameView; ++view) {
        const Util::Status added =
            EdListAddAttachmentColumn(GetNameListPtr(), view, nameViewFields[view].attachments);
        if (added.Failed()) return added;
    }
    return {};
}

// Returns 0 for a click that it doesn't deal with, and -1 when it has opened the notes or the
// attachments.
short CName::DoubleClick(void*, FOListColIdType* column) {
    constexpr short handled = -1, ownFields = 1;
    const short view = GetView();
    // Custom fields and payroll number their own fields from the start.
    if (!column || column->m_component != ownFields || view < customerView ||
        view > otherNameView) {
        return 0;
    }
    if (column->m_field == nameViewFields[view].notes) {
        char text[noteTextSize] = "";
        // Stands for no note until LoadPreferred has been asked. The text that is loaded with it
        // isn't used here.
        int note = -1;
        DBCustomerNotes::DBCustomerNotesMgmt::LoadPreferred(text, GetRecNum(), note);
        Notepad(nullptr, *this, note);
        return handled;
    }
    if (column->m_field != nameViewFields[view].attachments) return 0;
    CArguments arguments;
    arguments.PutString("ListType", "Names");
    arguments.PutString("Src", "Column");
    arguments.PutEdListElem("RecordNumber", *this);
    // Counts as handled even if the command fails, which is only logged.
    ExecuteCommandInCurrentContext("ovw:el_attachment?" + arguments.GetText()).LogFailure();
    return handled;
}
