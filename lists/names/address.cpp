#include "lists/names/address.h"

#include <algorithm>

#include "frame/field_text.h"
#include "platform/basekit/text.h"
#include "platform/rowcellar/row_values.h"
#include "platform/rowcellar/ship_to_rows.h"

bool AreAlike(const char* a, const char* b) { return Util::EqualIgnoringCase(a, b); }

namespace {

Util::Status CopyTexts(char (&id)[18], const char* fromId, char (&name)[21], const char* fromName,
                       AddressBlock& lines, const AddressBlock& fromLines) {
    bool copied = Rowcellar::CopyText(id, fromId) && Rowcellar::CopyText(name, fromName);
    for (int i = 0; i < addressLines && copied; ++i) {
        copied = Rowcellar::CopyText(lines[i], fromLines[i]);
    }
    return copied ? Util::Status() : Util::Status(Result::fail, "Failed");
}

}  // namespace

bool Address::operator==(const Address& other) const {
    return AreAlike(m_name, other.m_name) && std::ranges::equal(m_lines, other.m_lines, AreAlike);
}

const AddressLine& Address::GetLine(unsigned short line) const {
    static constexpr AddressLine none = {};
    return line < addressLines ? m_lines[line] : none;
}

void Address::SetName(const char* name) {
    StoreText(m_name, name);
    m_dirty = true;
}

void Address::SetLine(unsigned short line, const char* text) {
    if (line >= addressLines) return;
    StoreText(m_lines[line], text);
    m_dirty = true;
}

void Address::SetAbmId(const char* id) { StoreText(m_abmId, id); }

bool Address::HasAddress() const {
    return std::ranges::any_of(m_lines, [](const char* line) { return *line; });
}

Util::Status Address::CopyDataFrom(const RowcellarShipToEditElement& row) {
    const Util::Status status =
        CopyTexts(m_abmId, row.m_abmId, m_name, row.m_name, m_lines, row.m_lines);
    if (status.Succeeded()) m_dirty = false;
    return status;
}

Util::Status Address::CopyDataTo(RowcellarShipToEditElement& row) const {
    const Util::Status status =
        CopyTexts(row.m_abmId, m_abmId, row.m_name, m_name, row.m_lines, m_lines);
    AddressDetailType details;
    AddressBlockParser(m_lines).Parse(&details);
    StoreText(row.m_city, details.city);
    StoreText(row.m_state, details.state);
    StoreText(row.m_postalCode, details.zip);
    StoreText(row.m_country, details.country);
    return status;
}
