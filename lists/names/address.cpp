/*
 * Keeps the name and lines of an address together with the ids that tie it to a stored row.
 * Comparisons of text ignore case, while those of ids are exact. The ids let a copy be recognized
 * through further copies, and the last functions move the texts to and from the row.
 */
#include "lists/names/address.h"

#include <algorithm>

#include "frame/field_text.h"
#include "platform/basekit/text.h"
#include "platform/rowcellar/row_values.h"
#include "platform/rowcellar/ship_to_rows.h"

bool Address::operator==(const Address& other) const {
    return HasNameOf(other) && HasLinesOf(other);
}

bool Address::HasNameOf(const Address& other) const {
    return Util::EqualIgnoringCase(m_name, other.m_name);
}

bool Address::HasLinesOf(const Address& other) const {
    // Compared position by position, so the same text one line lower counts as different.
    return std::ranges::equal(m_lines, other.m_lines, [](const char* a, const char* b) {
        return Util::EqualIgnoringCase(a, b);
    });
}

bool Address::HasOriginOf(const Address& other) const {
    // An empty origin matches nothing, so two addresses without any id aren't taken for copies.
    return *GetOrigin() && std::strcmp(GetOrigin(), other.GetOrigin()) == 0;
}

bool Address::IsCopyOf(const Address& other) const {
    return HasOriginOf(other) && HasLinesOf(other);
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

void Address::TakeRowOf(const Address& other) {
    StoreText(m_abmId, other.m_abmId);
    StoreText(m_nextId, other.m_nextId);
    StoreText(m_origin, other.m_origin);
}

void Address::BecomeNew() {
    // The ids are emptied first; otherwise BecomeCopy would carry the old origin over.
    TakeRowOf({});
    BecomeCopy();
}

void Address::BecomeCopy() {
    // Must precede the clearing of the id, which GetOrigin may fall back on. A copy of row A gets
    // origin A, and a copy of that copy keeps A.
    StoreText(m_origin, GetOrigin());
    SetAbmId("");
    Rowcellar::MakeRowId(m_nextId).LogFailure();
}

bool Address::HasAddress() const {
    return std::ranges::any_of(m_lines, [](const char* line) { return *line; });
}

template <class To, class From>
Util::Status Address::CopyTexts(To& to, const From& from) {
    // Stops at the first text that fails; those before it have already been copied.
    bool copied = Rowcellar::CopyText(to.m_abmId, from.m_abmId) &&
                  Rowcellar::CopyText(to.m_origin, from.m_origin) &&
                  Rowcellar::CopyText(to.m_name, from.m_name);
    for (int i = 0; i < addressLines && copied; ++i) {
        copied = Rowcellar::CopyText(to.m_lines[i], from.m_lines[i]);
    }
    return copied ? Util::Status() : Util::Status(Result::fail, "Failed");
}

Util::Status Address::CopyDataFrom(const RowcellarShipToEditElement& row) {
    const Util::Status status = CopyTexts(*this, row);
    // After a failure the dirty mark stays as it was, since the texts may be only partly replaced.
    if (status.Succeeded()) m_dirty = false;
    return status;
}

Util::Status Address::CopyDataTo(RowcellarShipToEditElement& row) const {
    const Util::Status status = CopyTexts(row, *this);
    // The parts are derived from the lines and stored even if a text failed to copy; the status
    // speaks for the copying alone.
    AddressDetailType details;
    AddressBlockParser(m_lines).Parse(&details);
    StoreText(row.m_city, details.city);
    StoreText(row.m_state, details.state);
    StoreText(row.m_postalCode, details.zip);
    StoreText(row.m_country, details.country);
    return status;
}
