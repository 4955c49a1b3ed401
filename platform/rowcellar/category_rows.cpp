/*
 * Creates the table of master categories and adds rows to it from values that the setters have
 * collected and cut to length.
 */
#include "platform/rowcellar/category_rows.h"

#include <cstring>

#include "platform/filewarden/company_file.h"

namespace {

// strnlen stops at the limit, so a text of 300 characters gives its first 255 and the rest isn't
// read.
std::string Cut(const char* text) {
    constexpr std::size_t longest = 255;
    return {text, strnlen(text, longest)};
}

const DBMgr::TableDefinition table([](DBMgr::Database& database) {
    return database.Execute(
        "CREATE TABLE IF NOT EXISTS master_categories (id INTEGER PRIMARY KEY, name TEXT NOT NULL,"
        " parent_id INTEGER NOT NULL, sub_level INTEGER NOT NULL, description TEXT)");
});

}  // namespace

void RowcellarCategoriesElement::SetCategoryName(const char* name) {
    m_name = Cut(name ? name : "");
}

// Null leaves the description without a value, while an empty text is kept as one.
void RowcellarCategoriesElement::SetCategoryDesc(const char* description) {
    m_description = description ? std::optional(Cut(description)) : std::nullopt;
}

Util::Status RowcellarCategoriesEditListElement::Add() const {
    DBMgr::Statement insert = DBMgr::Prepare(
        "INSERT INTO master_categories (id, parent_id, sub_level, name, description)"
        " VALUES (?, ?, ?, ?, ?)",
        {m_id, m_parent, m_subLevel});
    insert.BindText(4, m_name);
    // Without a description the fifth parameter stays unbound, and the column null.
    if (m_description) insert.BindText(5, *m_description);
    return insert.Run();
}
