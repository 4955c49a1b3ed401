/*
 * Remembers which windows a user had open, as command types in the company file, and opens them
 * again. Handlers register themselves by type when constructed, and RestoreWindows asks the one
 * for each saved type for a new command.
 */
#include "platform/commandhub/batch_command.h"

#include <map>
#include <vector>

#include "platform/filewarden/company_file.h"
#include "platform/formsmith/form.h"
#include "platform/hostframe/users.h"

namespace {

const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS saved_windows (user_id INTEGER NOT NULL, form INTEGER NOT NULL,"
    " window_type INTEGER NOT NULL, command INTEGER NOT NULL, UNIQUE (user_id, form))");

std::map<int, BatchHandler*>& Handlers() {
    // Never destroyed: static handlers leave it while the program ends.
    static auto& handlers = *new std::map<int, BatchHandler*>;
    return handlers;
}

}  // namespace

BatchHandler::BatchHandler(int type) : m_type(type) { Handlers()[type] = this; }

BatchHandler::~BatchHandler() {
    // A later handler of the same type may have taken the place; its entry must stay.
    if (Find(m_type) == this) Handlers().erase(m_type);
}

BatchHandler* BatchHandler::Find(int type) {
    const auto found = Handlers().find(type);
    return found == Handlers().end() ? nullptr : found->second;
}

Util::Status SaveWindowRestoreInfo(const FormWinTag* window, int type,
                                   const BatchCommand& command) {
    // A form already saved for this user keeps its first row.
    return DBMgr::Prepare("INSERT INTO saved_windows VALUES (?, ?, ?, ?) ON CONFLICT DO NOTHING",
                          {GetCurrentUserID(), window->id, type, command.GetType()})
        .Run();
}

Util::Status RestoreWindows() {
    // Deletes the rows while reading them, so each is restored once.
    DBMgr::Statement saved = DBMgr::Prepare(
        "DELETE FROM saved_windows WHERE user_id = ? RETURNING command", {GetCurrentUserID()});
    // Commands run only after all rows are read and the status is checked.
    std::vector<int> types;
    while (saved.Next()) types.push_back(static_cast<int>(saved.GetInt(0)));
    if (saved.GetStatus().Failed()) return saved.GetStatus();
    // A command that can't open its window says so itself.
    for (const int type : types) {
        // A type without a handler is skipped.
        if (BatchHandler* handler = BatchHandler::Find(type)) handler->NewCommand()->Execute();
    }
    return {};
}
