/*
 * Passes transactions on to the database of the open company file, which it looks up anew on each
 * call. No state about them is kept here, so nesting and failure are the database's business.
 */
#include "platform/toolbench/transaction_manager.h"

#include "platform/filewarden/company_file.h"

namespace {

// What an operation on the file's database answers without a file.
const Util::Status noFile(Result::fail, "No company file is open.");

DBMgr::Database* OpenDatabase() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    return file ? &file->GetDatabase() : nullptr;
}

}  // namespace

Util::Status TransactionManager::BeginTransaction() {
    DBMgr::Database* database = OpenDatabase();
    return database ? database->Begin() : noFile;
}

Util::Status TransactionManager::EndTransaction() {
    DBMgr::Database* database = OpenDatabase();
    return database ? database->Commit() : noFile;
}

void TransactionManager::AbortTransaction() {
    // An open transaction implies a database, so the pointer below can't be null; without one
    // there is nothing to give up.
    if (IsTransactionOpen())
        OpenDatabase()->Doom(Util::Status(Result::fail, "The changes were given up."));
}

bool TransactionManager::IsTransactionOpen() {
    const DBMgr::Database* database = OpenDatabase();
    return database && database->InTransaction();
}
