// What the price rules keep beside their list: the notes that say which of them were applied to a
// line, and the custom fields of the customer for whom they are being sought.
#pragma once

#include <string>

#include "platform/basekit/status.h"

class RowcellarPriceRuleNoteEditListElement {
  public:
    explicit RowcellarPriceRuleNoteEditListElement(int id, std::string note = {})
        : m_id(id), m_note(std::move(note)) {}

    int GetNoteId() const { return m_id; }
    const std::string& GetNote() const { return m_note; }

    // Fails when there is no such note.
    Util::Status Load();
    // Gives it a new id.
    Util::Status Add();
    Util::Status Update() const;

  private:
    int m_id;
    std::string m_note;
};

// The rows are this program's own: they never reach the company file or another user.
struct DBPriceRuleCustomField {
    static constexpr char table[] = "price_rule_custom_fields";

    // Comes first.
    static Util::Status DBCustFieldDelete();
    static Util::Status DBCustFieldInsert(int globalIndex, const char* text);
};
