#include "platform/rollbook/session.h"

#include "platform/formsmith/form.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/undo.h"
#include "platform/rollbook/upgrade.h"

namespace {

template <class Visit>
void ForEachList(Visit visit) {
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        visit(*EdListListGetEdList(number));
    }
}

}  // namespace

Util::Status EdListOpenLists() {
    ForEachList([](EdListTag& list) {
        list.Send(ELMSG_FILL_HELP_INFO);
        list.Send(ELMSG_REGISTER_COMPONENT);
    });
    IDBManager& file = *DBMgr::DBManager::GetActiveFileMgr();
    Util::Status status;
    ForEachList([&](EdListTag& list) {
        if (status.Succeeded()) status = list.LoadCache(file);
    });
    if (status.Succeeded()) status = EdListUpdateCompanyFile(file);
    if (status.Failed()) return status;
    ForEachList([](EdListTag& list) { list.Send(ELMSG_LIST_INIT); });
    return {};
}

void EdListCreateDefaults() {
    ForEachList([](EdListTag& list) { list.Send(ELMSG_CREATE_DEFAULT_ELEMENTS); });
}

void EdListCloseLists() {
    while (!FormWinGetOpen().empty()) FormWinClose(FormWinGetOpen().back(), saveNothing, 0);
    while (!EdListGetWindows().empty()) EdListCloseWindow(EdListGetWindows().back().get());
    ElementUndo::Remember(nullptr);
    ForEachList([](EdListTag& list) {
        list.Send(ELMSG_LIST_TERM);
        list.DropCache();
    });
}
