/*
 * Holds the attributes of one element and keeps them in a table, one row for each owner and name.
 * They are read when first asked for. The first change puts a copy of the unchanged state in
 * m_former, and that copy is the base of a three-way merge: what others have stored since then is
 * taken over, except where this container has a new value itself. Save merges in this way before
 * it replaces the rows, and forgets the copy once that has worked.
 */
#include "platform/traitbox/attribute_container.h"

#include <algorithm>
#include <ranges>
#include <utility>
#include <vector>

#include "platform/filewarden/active_file.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/refusals.h"
#include "platform/traitbox/attribute.h"

namespace {

// The owner is part of the key, so two owners can each have an attribute of the same name on one
// element.
const DBMgr::TableDefinition table(
    "CREATE TABLE IF NOT EXISTS element_attributes (list INTEGER NOT NULL, record INTEGER NOT NULL,"
    " owner TEXT NOT NULL, name TEXT NOT NULL, value TEXT NOT NULL,"
    " PRIMARY KEY (list, record, owner, name))");

constexpr std::size_t longestName = 31;

// Without the cast, bytes above 127, as in UTF-8 text, could be negative and pass for control
// characters.
bool IsControl(char c) { return static_cast<unsigned char>(c) < ' ' || c == 0x7F; }

bool IsValidName(std::string_view name) {
    return !name.empty() && name.size() <= longestName && std::ranges::none_of(name, IsControl);
}

// One or more lines of text.
bool IsValidValue(std::string_view value) {
    return std::ranges::none_of(
        value, [](char c) { return IsControl(c) && c != '\t' && c != '\r' && c != '\n'; });
}

DBMgr::Statement SelectAttributes(OvEnumerations::EdListTypeType list, int recNum) {
    return DBMgr::Prepare(
        "SELECT owner, name, value FROM element_attributes WHERE list = ? AND record = ?",
        {list, recNum});
}

// Some attributes are made in groups, empty until they get their values: that is no change.
template <class Attributes>
bool HaveSameValues(const Attributes& a, const Attributes& b) {
    // An empty value counts like a missing one: A="1" with B="" equals A="1" alone.
    const auto hasValue = [](const auto& attribute) { return !attribute.second.empty(); };
    return std::ranges::equal(a | std::views::filter(hasValue), b | std::views::filter(hasValue));
}

// Gives `own`, which was changed from `before`, what `newest` has else.
template <class Attributes>
void Merge(Attributes& own, const Attributes& before, const Attributes& newest) {
    // Null for a key that isn't there, which keeps a missing attribute apart from an empty one.
    const auto find = [](const Attributes& attributes, const auto& key) {
        const auto found = attributes.find(key);
        return found == attributes.end() ? nullptr : &found->second;
    };
    for (const auto& [key, value] : newest) {
        const std::string *was = find(before, key), *held = find(own, key);
        // Nobody else has changed this one, so the own value stands, and so does its removal here.
        if (was && *was == value) continue;
        // If "1" was stored before and "2" is now, an own "1" becomes "2" but an own "3" stays. An
        // own empty value gives way where nothing was stored before.
        if (!held || *held == (was ? *was : "")) own.insert_or_assign(key, value);
    }
    std::erase_if(own, [&](const auto& attribute) {
        const auto& [key, value] = attribute;
        const std::string* was = find(before, key);
        // Only attributes that were stored before and are gone now need a decision; one made here,
        // or still stored, stays.
        if (!was || newest.contains(key)) return false;
        // Others removed it and it wasn't changed here, so the removal is taken over.
        if (*was == value) return true;
        // It was renamed if another one has come with its value.
        const auto renamed = std::ranges::find_if(newest, [&](const auto& other) {
            return other.first.first == key.first && other.second == *was &&
                   !before.contains(other.first);
        });
        // Removed by others but changed here: the new value is kept under its old name.
        if (renamed == newest.end()) return false;
        // The loop above has already put the new name into `own`, so `at` finds it and inserts
        // nothing during the erasing. If "Color" was "red", is "blue" here and was renamed to
        // "Colour" by others, "Colour" becomes "blue" and "Color" goes.
        own.at(renamed->first) = value;
        return true;
    });
}

}  // namespace

CAttributeContainerBase& CAttributeContainerBase::operator=(const CAttributeContainerBase& other) {
    // An assignment to itself would otherwise delete the very attributes that it is about to copy.
    if (this == &other) return *this;
    delete m_attributes;
    delete m_former;
    m_attributes = other.m_attributes ? new Attributes(*other.m_attributes) : nullptr;
    m_former = other.m_former ? new Attributes(*other.m_former) : nullptr;
    m_list = other.m_list;
    m_recNum = other.m_recNum;
    return *this;
}

bool CAttributeContainerBase::operator==(const CAttributeContainerBase& other) const {
    const bool bothUnread = !m_attributes && !other.m_attributes;
    // Two containers that haven't read the same element yet are equal without a query. In other
    // cases the comparison may read both.
    if (bothUnread && m_list == other.m_list && m_recNum == other.m_recNum) return true;
    return HaveSameValues(Get(), other.Get());
}

const std::string* CAttributeContainerBase::Find(std::string_view name,
                                                 std::string_view owner) const {
    const Attributes& attributes = Get();
    // The key has the owner first, the reverse of the arguments. The pointer returned goes into
    // the held map and doesn't outlast its replacement by a new read or an assignment.
    const auto found = attributes.find({std::string(owner), std::string(name)});
    return found == attributes.end() ? nullptr : &found->second;
}

ResultCode CAttributeContainerBase::Set(std::string_view name, std::string_view owner,
                                        std::string_view value) {
    if (!IsValidName(name) || !IsValidValue(value)) return Result::invalidArgument;
    // A container without a place reads successfully and still holds nothing, hence the next line.
    // A failed read refuses the change, as there is no known state to base it on.
    if (!m_attributes && Read().Failed()) return Result::fail;
    if (!m_attributes) m_attributes = new Attributes;
    // Copied before the first change only, so that later ones are still compared with what was
    // stored.
    if (!m_former) m_former = new Attributes(*m_attributes);
    m_attributes->insert_or_assign({std::string(owner), std::string(name)}, std::string(value));
    return Result::ok;
}

// The assignment replaces the list and record number too. Rows in the table aren't touched.
void CAttributeContainerBase::ClearAttributes() { *this = CAttributeContainerBase(); }

bool CAttributeContainerBase::CleanAttributes() {
    Get();
    if (!m_attributes) return false;
    // No former copy is made here for AttributesNeedToBeSaved to compare, so the result is what
    // tells the caller that something was dropped.
    const auto dropped = std::erase_if(*m_attributes, [](const auto& attribute) {
        const auto& [key, value] = attribute;
        return !IsValidName(key.second) || !IsValidValue(value);
    });
    for (const auto& [key, value] : *m_attributes) {
        CAttributeCondenseHelper::SetUsedFlag(key.second, key.first);
    }
    return dropped > 0;
}

void CAttributeContainerBase::Bind(OvEnumerations::EdListTypeType list, int recNum) {
    if (list == m_list && recNum == m_recNum) return;
    // Attributes that haven't been read yet must be fetched from the old place first; after the
    // move they would be looked for at the new one.
    Get();
    // All of them are new there.
    ForgetFormer();
    m_list = list;
    m_recNum = recNum;
}

const CAttributeContainerBase::Attributes& CAttributeContainerBase::Get() const {
    static const Attributes none;
    // A failed read is logged and looks like an element without attributes. As nothing is held
    // then, the next call tries again.
    if (!m_attributes) Read().LogFailure();
    return m_attributes ? *m_attributes : none;
}

Util::Status CAttributeContainerBase::Read() const {
    if (!HasPlace()) return {};
    Attributes stored;
    // Reads into a map of its own, so a failure leaves the held attributes and their changes as
    // they were.
    Util::Status read = ReadStored(stored);
    if (read.Succeeded()) Hold(std::move(stored));
    return read;
}

void CAttributeContainerBase::Hold(Attributes attributes) const {
    delete m_attributes;
    m_attributes = new Attributes(std::move(attributes));
    ForgetFormer();
}

Util::Status CAttributeContainerBase::ReadOthers() {
    // Without changes a plain read will do; with them, only the merge keeps them.
    if (!IsChanged() || !HasPlace()) return Read();
    Attributes stored;
    Util::Status read = ReadStored(stored);
    if (read.Succeeded()) TakeOver(*m_former, stored);
    return read;
}

void CAttributeContainerBase::TakeBackChanges() {
    // Hold takes its argument by value, so the contents have left m_former before Hold forgets it.
    if (m_former) Hold(std::move(*m_former));
}

void CAttributeContainerBase::TakeOver(const CAttributeContainerBase& before,
                                       const CAttributeContainerBase& newest) {
    Get();
    if (m_attributes) TakeOver(before.Get(), newest.Get());
}

void CAttributeContainerBase::TakeOver(const Attributes& before, const Attributes& newest) {
    // ReadOthers passes *m_former itself as `before`, so the merge has to be done before that is
    // overwritten with the newest state.
    Merge(*m_attributes, before, newest);
    if (m_former) {
        *m_former = newest;
    } else if (*m_attributes != newest) {
        // What still differs from the newest state is a change of this container, and a later Save
        // needs the base for it.
        m_former = new Attributes(newest);
    }
}

Util::Status CAttributeContainerBase::ReadStored(Attributes& stored) const {
    DBMgr::Statement rows = SelectAttributes(m_list, m_recNum);
    while (rows.Next())
        stored.insert_or_assign({rows.GetText(0), rows.GetText(1)}, rows.GetText(2));
    return rows.GetStatus();
}

bool CAttributeContainerBase::AttributesNeedToBeSaved() const {
    // With no stored state to compare with, any value that isn't empty calls for saving.
    if (!HasPlace()) return m_attributes && !HaveSameValues(*m_attributes, {});
    return m_former && !HaveSameValues(*m_former, *m_attributes);
}

Util::Status CAttributeContainerBase::Save() const {
    // What was never read or set can't have changed.
    if (!m_attributes) return {};
    if (!HasPlace()) return {Result::fail, "Attributes can't be saved before their element."};
    Attributes stored;
    Util::Status status = ReadStored(stored);
    // The rows are read again just before writing, so that values stored by others in the meantime
    // survive. Without a former copy, as after Bind, the held attributes replace whatever stands
    // there.
    if (status.Succeeded() && m_former) Merge(*m_attributes, *m_former, stored);
    if (status.Succeeded() && stored != *m_attributes) status = Write();
    // After a failure the copy stays, so the changes still count as unsaved.
    if (status.Succeeded()) ForgetFormer();
    return status;
}

Util::Status CAttributeContainerBase::Write() const {
    DBMgr::Database& database = ActiveDatabase();
    // All rows of the element go before the new ones come, which also removes attributes that are
    // no longer held. Only a transaction around the save brings them back when an insert fails.
    DBMgr::Statement remove =
        database.Prepare("DELETE FROM element_attributes WHERE list = ? AND record = ?");
    remove.Bind(1, std::int64_t{m_list});
    remove.Bind(2, std::int64_t{m_recNum});
    Util::Status status = remove.Run();
    DBMgr::Statement insert = database.Prepare(
        "INSERT INTO element_attributes (list, record, owner, name, value) VALUES (?, ?, ?, ?, ?)");
    // The element is bound once for all rows; the loop binds just the three parameters that
    // differ.
    insert.Bind(1, std::int64_t{m_list});
    insert.Bind(2, std::int64_t{m_recNum});
    for (const auto& [key, value] : *m_attributes) {
        // Also stops before the first insert when the deletion has failed.
        if (status.Failed()) break;
        insert.BindText(3, key.first);
        insert.BindText(4, key.second);
        insert.BindText(5, value);
        status = insert.Run();
    }
    return status;
}

void RenameAttributes(std::string_view owner, std::string_view from, std::string_view to) {
    // An element that already has an attribute of the new name would break the primary key;
    // REPLACE drops that row in favour of the renamed one.
    DBMgr::Statement rename = ActiveDatabase().Prepare(
        "UPDATE OR REPLACE element_attributes SET name = ? WHERE owner = ? AND name = ?");
    rename.BindText(1, to);
    rename.BindText(2, owner);
    rename.BindText(3, from);
    rename.RunInTransaction();

    // Elements that are being edited know only the former name. With a new state of their records
    // they take over the other.
    DBMgr::Statement rows = ActiveDatabase().Prepare(
        "SELECT list, record FROM element_attributes WHERE owner = ? AND name = ?");
    rows.BindText(1, owner);
    rows.BindText(2, to);
    // Gathered first, so that no element is written while the query is still being walked.
    // Elements that had the new name before are among them.
    std::vector<std::pair<EdListTag*, int>> elements;
    while (rows.Next()) {
        elements.emplace_back(EdListTypeToList(static_cast<int>(rows.GetInt(0))),
                              static_cast<int>(rows.GetInt(1)));
    }
    for (const auto& [list, recNum] : elements) {
        // Rows may name a list or an element that can't be found; these are passed over.
        if (!list || !EdListHasElement(list, recNum)) continue;
        const auto element = EdListInstantiateClass(list, recNum, featurePlain);
        if (!element->WriteToDisk(writeInternalFields)) {
            FailSaveOn(element->GetLastFailure(Refusal::restNotSaved));
        }
    }
}
