// A ship-to address of a customer or a vendor. Texts that are too long are cut.
#pragma once

#include <cstdint>

#include "platform/basekit/status.h"
#include "platform/toolbench/address_parser.h"

class RowcellarShipToEditElement;

class Address {
  public:
    // All three compare whether capital or small; the first, both name and lines.
    bool operator==(const Address& other) const;
    bool HasNameOf(const Address& other) const;
    bool HasLinesOf(const Address& other) const;
    void Clear() { *this = {}; }

    const char* GetName() const { return m_name; }
    // An empty one for a number that no line has.
    const AddressLine& GetLine(unsigned short line) const;
    const AddressBlock& GetLines() const { return m_lines; }
    // Of its row in the company file; empty until it has one.
    const char* GetAbmId() const { return m_abmId; }
    // The same, and before that the id that its row will get.
    const char* GetKey() const { return *m_abmId ? m_abmId : m_nextId; }
    // Whether one was a copy of the other, or both of a third one.
    bool HasOriginOf(const Address& other) const;
    // The same, as long as the lines of neither have changed; the names may differ.
    bool IsCopyOf(const Address& other) const;
    // Within its name, from 1 on.
    long GetRecNum() const { return m_recNum; }
    // Whether name or lines were set since it was read.
    bool IsDirty() const { return m_dirty; }

    void SetName(const char* name);
    void SetLine(unsigned short line, const char* text);
    void SetAbmId(const char* id);
    // To be stored in place of the other.
    void TakeRowOf(const Address& other);
    // Both have no row yet.
    void BecomeNew();
    void BecomeCopy();
    void MarkDirty() { m_dirty = true; }
    void SetRecNum(long recNum) { m_recNum = static_cast<std::int32_t>(recNum); }

    bool HasName() const { return *m_name; }
    bool HasAddress() const;
    bool IsEmpty() const { return !HasName() && !HasAddress(); }

    // Both fail on a text that has no end within its field.
    Util::Status CopyDataFrom(const RowcellarShipToEditElement& row);
    // The row gets the city, state, postal code and country that the lines tell.
    Util::Status CopyDataTo(RowcellarShipToEditElement& row) const;

  private:
    template <class To, class From>
    static Util::Status CopyTexts(To& to, const From& from);
    const char* GetOrigin() const { return *m_origin ? m_origin : GetKey(); }

    char m_name[21] = {};
    AddressBlock m_lines = {};
    char m_abmId[18] = {};
    char m_nextId[18] = {};
    // The id of the row of which it is a copy, over however many others; else empty.
    char m_origin[18] = {};
    std::int32_t m_recNum = 0;
    bool m_dirty = false;
};
