/*
 * Keeps the table of attachments in the company file in step with the elements they belong to.
 * Rows are found by list type and record number, and they also hold a copy of the element's full
 * name, which a rename or merge has to update. Those changes go through RunFor, which notes in
 * isUpdateHeldBack when one happens inside a block. Once the outermost block ends,
 * BlockedCloudUpdates runs a single reconciling command for all of them.
 */
#include "platform/attachdesk/attachments.h"

#include <utility>

#include "platform/commandhub/command.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/texts.h"

namespace {

// The index covers list and element, the pair by which the statements here look for rows.
const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS attachments (id INTEGER PRIMARY KEY, list INTEGER NOT NULL,"
    " element INTEGER NOT NULL, element_name TEXT NOT NULL, file TEXT NOT NULL);"
    " CREATE INDEX IF NOT EXISTS attachments_element ON attachments (list, element)");

// Counts nested blocks, so an inner one that ends does not lift the outer one.
int blocks = 0;
bool isUpdateHeldBack = false;

bool HasDocuments(const ElementRef& element) {
    return DBMgr::Prepare("SELECT 1 FROM attachments WHERE list = ? AND element = ?",
                          {element.GetEdListType(), element.GetRecNum()})
        .Next();
}

// A statement whose last two parameters are the element.
void RunFor(const ElementRef& element, const char* sql, int parameters, auto bind) {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    // With no company file open there is nothing to update, and the call has no effect.
    if (!file) return;
    DBMgr::Statement statement = file->GetDatabase().Prepare(sql);
    bind(statement);
    // Parameters count from 1 and the element takes the last two: of 4, the list type is number 3
    // and the record number is 4, which leaves 1 and 2 to bind.
    statement.Bind(parameters - 1, std::int64_t{element.GetEdListType()});
    statement.Bind(parameters, std::int64_t{element.GetRecNum()});
    statement.Run().LogFailure();
    // Once set, the flag stays until the outermost block ends. It is set even if the statement
    // failed, since that is only logged.
    isUpdateHeldBack |= blocks > 0;
}

}  // namespace

ContextInfo::ContextInfo(const CAbstractEdListElement& of) : element(of) {
    char name[1024] = "";
    if (of.IsValid()) of.GetQualifiedName(name);
    fullName = name;
}

void AttachmentContext::PersistChangesIfNeeded(const AttachmentContext* before) const {
    // Without an earlier context there is nothing to compare, so the name is written in any case.
    if (before && m_info.fullName == before->m_info.fullName) return;
    RunFor(m_info.element, "UPDATE attachments SET element_name = ? WHERE list = ? AND element = ?",
           3, [&](DBMgr::Statement& update) { update.BindText(1, m_info.fullName); });
}

void AttachmentContext::ReflectOVDelete() const {
    RunFor(m_info.element, "DELETE FROM attachments WHERE list = ? AND element = ?", 2,
           [](auto&) {});
}

bool EdListAttachmentContext::ReflectOVMerge(const CAbstractEdListElement& survivor) const {
    // False means that the element had no attachments to move. True does not promise that the
    // update succeeded.
    if (!HasDocuments(m_info.element)) return false;
    const ContextInfo target(survivor);
    RunFor(m_info.element,
           "UPDATE attachments SET element = ?, element_name = ? WHERE list = ? AND element = ?", 4,
           [&](DBMgr::Statement& update) {
               // The list type of the rows is kept, so the survivor has to be an element of the
               // same list.
               update.Bind(1, std::int64_t{target.element.GetRecNum()});
               update.BindText(2, target.fullName);
           });
    return true;
}

void AttachmentContext::BeginBlockingCloudUpdates() { ++blocks; }

bool AttachmentContext::EndBlockingCloudUpdates() {
    // After two begins, the first end goes from 2 to 1 and returns false; the second reaches 0,
    // returns the flag and resets it. The test for blocks above zero keeps an end without a begin
    // from making the count negative.
    return blocks > 0 && --blocks == 0 && std::exchange(isUpdateHeldBack, false);
}

BlockedCloudUpdates::~BlockedCloudUpdates() {
    if (AttachmentContext::EndBlockingCloudUpdates()) {
        OVCommands.Execute("ovw:docman_reconcile_after_merge").LogFailure();
    }
}

bool DocManStatusMgr::GetDocManActivatedState() {
    return DBMgr::Prepare("SELECT 1 FROM attachments").Next();
}

void DocManUtil::ShowOneTimeMessage() {
    constexpr int notices = 3130, aboutAttaching = 1;
    // Its number among the messages that are shown once is that of its list of texts.
    if (OneTimeMessageAsked(notices) || !DocManStatusMgr::GetDocManActivatedState()) return;
    SetOneTimeMessageAsked(notices);
    OVInfoMsgO(Text(notices, aboutAttaching).c_str());
}

void AttachDialogForm::Display(const ContextAccountInfo& account, bool& hasAttachments) {
    const Util::Status shown =
        OVCommands.Execute("ovw:el_attachment?ListType=Accounts&Src=Menu&RecordNumber=" +
                           std::to_string(account.element.GetRecNum()));
    // Asks the table again because the dialog may have added or removed attachments. If the
    // command fails, the caller's value stays as it was.
    if (shown.Succeeded()) hasAttachments = HasDocuments(account.element);
    shown.LogFailure();
}
