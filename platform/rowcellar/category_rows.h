// The table of the company file that holds the master categories. It stands beside the list of
// item categories, which doesn't read it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "platform/basekit/status.h"
#include "platform/rowcellar/edit_list_element.h"

// The values of a row. Texts are cut at 255 characters.
class RowcellarCategoriesElement {
  public:
    std::int32_t GetCategoryId() const { return m_id; }
    void SetCategoryId(std::int32_t id) { m_id = id; }
    const char* GetCategoryName() const { return m_name.c_str(); }
    void SetCategoryName(const char* name);
    // 0 for none.
    std::int32_t GetParentId() const { return m_parent; }
    void SetParentId(std::int32_t parent) { m_parent = parent; }
    std::int16_t GetSublevel() const { return m_subLevel; }
    void SetSublevel(std::int16_t level) { m_subLevel = level; }
    // Null for none.
    void SetCategoryDesc(const char* description);

  protected:
    std::int32_t m_id = 0, m_parent = 0;
    std::int16_t m_subLevel = 0;
    std::string m_name;
    std::optional<std::string> m_description;
};

class RowcellarCategoriesEditListElement : public RowcellarCategoriesElement,
                                           public RowcellarEditListElement {
  public:
    // Fails for an id that the table has already.
    Util::Status Add() const;
};
