/*
 * Stores contacts in one table and their channels in a second, tied by the contact's id, while a
 * third notes which lead a customer came from. An owner is a number together with an entity, since
 * a lead and a name may have the same number. Adding and updating share one upsert, and the public
 * methods that change a contact wrap their steps in a transaction that is committed only when each
 * step has succeeded. Merges of names move the contacts to the survivor through a statement
 * registered here.
 */
#include "platform/rowcellar/contact_rows.h"

#include <ctime>

#include "platform/filewarden/company_file.h"
#include "platform/rollbook/follows_merges.h"
#include "platform/rowcellar/row_values.h"

using Contact = RowcellarContactEditElement;

namespace {

// The column added is a rising number, not a time: it gives the order of contacts under an owner,
// and the index serves that lookup.
const DBMgr::TableDefinition tables(
    "CREATE TABLE IF NOT EXISTS contacts (id TEXT PRIMARY KEY, added BIGINT NOT NULL,"
    " owner_id INTEGER NOT NULL, entity INTEGER NOT NULL, type INTEGER NOT NULL,"
    " is_primary INTEGER NOT NULL, salutation TEXT NOT NULL, first_name TEXT NOT NULL,"
    " middle_name TEXT NOT NULL, last_name TEXT NOT NULL, job_title TEXT NOT NULL,"
    " created TEXT NOT NULL, modified TEXT NOT NULL);"
    "CREATE INDEX IF NOT EXISTS contacts_owner ON contacts (owner_id, entity, added);"
    "CREATE TABLE IF NOT EXISTS contact_channels (contact_id TEXT NOT NULL, place INTEGER NOT NULL,"
    " category INTEGER NOT NULL, value TEXT NOT NULL, PRIMARY KEY (contact_id, place));"
    "CREATE TABLE IF NOT EXISTS converted_leads (customer_id INTEGER PRIMARY KEY,"
    " lead_id INTEGER NOT NULL)");

// Load reads these by position and Write binds them by position, four numbers and then eight
// texts. A change of order here has to be made in both, and in ForEachText.
#define COLUMNS                                                                               \
    "owner_id, entity, type, is_primary, id, salutation, first_name, middle_name, last_name," \
    " job_title, created, modified"

// Under whom the contacts of a customer stand: a customer that was a lead has those of the lead.
#define LEAD_OF(customer) "(SELECT lead_id FROM converted_leads WHERE customer_id = " customer ")"
// Gives the pair of owner and entity. IS NULL yields 1 or 0, which are the values of Contact::name
// and Contact::lead: customer 12 that was lead 7 gives (7, 0), and without a noted lead it gives
// (12, 1).
#define OWNER_OF(customer) \
    "(COALESCE(" LEAD_OF(customer) ", " customer "), " LEAD_OF(customer) " IS NULL)"

// They come after those of the survivor, which keeps its primary contact.
const FollowsMerges follower(
    OvEnumerations::EL_NAME,
    "UPDATE contacts SET (owner_id, entity) = " OWNER_OF("?1")
    ", added = added + (SELECT MAX(added) FROM contacts), is_primary = is_primary AND NOT EXISTS"
    " (SELECT 1 FROM contacts WHERE is_primary AND (owner_id, entity) = " OWNER_OF("?1") ")"
    " WHERE (owner_id, entity) = " OWNER_OF("?2"));

// In the order of their columns, which follow the four numbers.
template <class Visit>
void ForEachText(Contact& row, Visit visit) {
    // Counted from 0, the texts are columns 4 to 11. The fold over the comma runs from left to
    // right, so each member meets its own column.
    int column = 4;
    [&](auto&... texts) { (visit(column++, texts), ...); }(
        row.m_abmId, row.m_salutation, row.m_firstName, row.m_middleName, row.m_lastName,
        row.m_jobTitle, row.m_createdTms, row.m_modifiedTms);
}

DBMgr::Statement PrepareFor(const char* sql, const char* id) {
    DBMgr::Statement statement = DBMgr::Prepare(sql);
    statement.BindText(1, id);
    return statement;
}

// The tables have no foreign key, so the channels must be deleted explicitly. The callers hold the
// transaction that keeps the two deletions together.
Util::Status Remove(const char* id) {
    const Util::Status status =
        PrepareFor("DELETE FROM contact_channels WHERE contact_id = ?", id).Run();
    return status.Succeeded() ? PrepareFor("DELETE FROM contacts WHERE id = ?", id).Run() : status;
}

}  // namespace

Util::Status Contact::Load(const char* id) {
    DBMgr::Statement row = PrepareFor("SELECT " COLUMNS " FROM contacts WHERE id = ?", id);
    // No row can mean a failed query or an unknown id, and only the status tells them apart.
    if (!row.Next()) return row.GetStatus().Failed() ? row.GetStatus() : Rowcellar::NoSuchRow();
    m_alternateId = static_cast<std::int32_t>(row.GetInt(0));
    m_entityId = static_cast<std::int32_t>(row.GetInt(1));
    m_contactType = static_cast<std::int16_t>(row.GetInt(2));
    m_isPrimary = row.GetInt(3) != 0;
    // The texts arrive as references to arrays, so sizeof gives the size of each buffer and not
    // that of a pointer.
    ForEachText(*this, [&](int column, auto& text) { row.GetText(column, text, sizeof text); });

    // A contact may have fewer than five stored channels, and those of an earlier Load would
    // otherwise remain in the gaps.
    for (IDBFieldInfo& channel : m_channels) channel.Clear();
    DBMgr::Statement entries = PrepareFor(
        "SELECT place, category, value FROM contact_channels WHERE contact_id = ?", m_abmId);
    while (entries.Next()) {
        const std::int64_t place = entries.GetInt(0);
        // The place is used as an index into m_channels, so one outside 0 to 4 is passed over.
        if (place < 0 || place >= channels) continue;
        m_channels[place].SetChannelCategoryId(static_cast<int>(entries.GetInt(1)));
        m_channels[place].SetFieldValue(entries.GetText(2));
    }
    return entries.GetStatus();
}

// Inserts the contact, or updates the row that has its id. An update changes the names, job title,
// modification time and channels; owner, entity, type, primary mark, creation time and order stay
// as stored.
Util::Status Contact::Write() {
    const std::time_t now = std::time(nullptr);
    // The format gives 17 characters, which fit with their terminator into the 19 of the buffer.
    std::strftime(m_modifiedTms, sizeof m_modifiedTms, "%Y%m%d %H:%M:%S", std::gmtime(&now));
    if (!*m_createdTms) Rowcellar::CopyText(m_createdTms, m_modifiedTms);
    // A new contact gets one more than the highest number under its owner id, or 1 when there is
    // none, and so comes last.
    DBMgr::Statement row =
        DBMgr::Prepare("INSERT INTO contacts (" COLUMNS
                       ", added) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?,"
                       " (SELECT COALESCE(MAX(added), 0) + 1 FROM contacts WHERE owner_id = ?))"
                       " ON CONFLICT (id) DO UPDATE SET salutation = excluded.salutation,"
                       " first_name = excluded.first_name, middle_name = excluded.middle_name,"
                       " last_name = excluded.last_name, job_title = excluded.job_title,"
                       " modified = excluded.modified",
                       {m_alternateId, m_entityId, m_contactType, m_isPrimary});
    // Parameters count from 1, so columns 4 to 11 go to parameters 5 to 12. That leaves last at
    // 12, and the owner for the subquery is bound as 13.
    int last = 0;
    ForEachText(*this,
                [&](int column, const char* text) { row.BindText(last = column + 1, text); });
    row.Bind(last + 1, std::int64_t{m_alternateId});
    Util::Status status = row.Run();
    // All five places are written, empty ones too, so that a channel that was cleared replaces its
    // stored value.
    for (int place = 0; place < channels && status.Succeeded(); ++place) {
        DBMgr::Statement entry = DBMgr::Prepare(
            "INSERT INTO contact_channels (place, category, contact_id, value) VALUES (?, ?, ?, ?)"
            " ON CONFLICT (contact_id, place) DO UPDATE SET category = excluded.category,"
            " value = excluded.value",
            {place, m_channels[place].GetChannelCategoryId()});
        entry.BindText(3, m_abmId);
        entry.BindText(4, m_channels[place].GetFieldValue());
        status = entry.Run();
    }
    return status;
}

Util::Status Contact::AddNewContact() {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = Rowcellar::MakeRowId(m_abmId);
    if (status.Succeeded()) status = Write();
    return status.Succeeded() ? transaction.Commit() : status;
}

Util::Status Contact::UpdateContacts() {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    // Loads into a temporary, which leaves the values to be written alone. Without this check the
    // upsert in Write would insert a row for an unknown id.
    if (status.Succeeded()) status = Contact().Load(m_abmId);
    if (status.Succeeded()) status = Write();
    return status.Succeeded() ? transaction.Commit() : status;
}

Util::Status Contact::DeleteContacts() {
    DBMgr::DMTransactionHelper transaction;
    Util::Status status = transaction.GetStatus();
    // Deleting a row that isn't there is no error in SQL, so this Load is what reports an unknown
    // id.
    if (status.Succeeded()) status = Contact().Load(m_abmId);
    if (status.Succeeded()) status = Remove(m_abmId);
    return status.Succeeded() ? transaction.Commit() : status;
}

namespace DBContactsInfo {

Util::Status FindContacts(int owner, Contact::Entity entity, std::vector<std::string>& ids) {
    ids.clear();
    DBMgr::Statement rows =
        DBMgr::Prepare("SELECT id FROM contacts WHERE owner_id = ? AND entity = ? ORDER BY added",
                       {owner, entity});
    while (rows.Next()) ids.push_back(rows.GetText(0));
    return rows.GetStatus();
}

// Takes the contacts that stand under the name itself; those under a lead have another entity. The
// ids are collected before the first deletion, and after a failure the loop removes nothing more.
Util::Status DeleteExtendedContacts(int name) {
    DBMgr::DMTransactionHelper transaction;
    std::vector<std::string> ids;
    Util::Status status = transaction.GetStatus();
    if (status.Succeeded()) status = FindContacts(name, Contact::name, ids);
    for (const std::string& id : ids) {
        if (status.Succeeded()) status = Remove(id.c_str());
    }
    return status.Succeeded() ? transaction.Commit() : status;
}

// A customer has one lead at most: noting another replaces the first.
Util::Status NoteConvertedLead(int lead, int customer) {
    return DBMgr::Prepare(
               "INSERT INTO converted_leads (customer_id, lead_id) VALUES (?, ?)"
               " ON CONFLICT (customer_id) DO UPDATE SET lead_id = excluded.lead_id",
               {customer, lead})
        .Run();
}

// A query that fails gives -1 as well.
int GetLeadIdForCust(int customer) {
    DBMgr::Statement row =
        DBMgr::Prepare("SELECT lead_id FROM converted_leads WHERE customer_id = ?", {customer});
    return row.Next() ? static_cast<int>(row.GetInt(0)) : -1;
}

}  // namespace DBContactsInfo
