// The contact persons of a customer, a vendor or a lead. They are no part of the name's record:
// each is written at once, whatever becomes of an edit of the name.
#pragma once

#include <vector>

#include "platform/basekit/result.h"
#include "platform/basekit/tstring.h"
#include "platform/rowcellar/contact_rows.h"

#define CONTACT_FIELD(Type, Name)                               \
  public:                                                       \
    Type Get##Name() const { return m_##Name; }                 \
    void Set##Name(Type value) { m_##Name = std::move(value); } \
                                                                \
  private:                                                      \
    Type m_##Name {}

class CContact {
    // Whose contact it is, see RowcellarContactEditElement. These three are only written.
    CONTACT_FIELD(int, AlternateID);
    CONTACT_FIELD(int, EntityID);
    CONTACT_FIELD(bool, IsPrimary);

    CONTACT_FIELD(Util::TString, AbmID);
    CONTACT_FIELD(Util::TString, Salutation);
    CONTACT_FIELD(Util::TString, FirstName);
    CONTACT_FIELD(Util::TString, MiddleName);
    CONTACT_FIELD(Util::TString, LastName);
    CONTACT_FIELD(Util::TString, JobTitle);
    CONTACT_FIELD(int, ContactType);
    CONTACT_FIELD(Util::TString, CreatedTms);
    CONTACT_FIELD(Util::TString, ModifiedTms);

  public:
    static constexpr short channels = RowcellarContactEditElement::channels;

    void Clear() { *this = {}; }

    // A place that no channel has reads as empty, and takes nothing.
    int GetChannelCategoryIDAt(short place) const;
    Util::TString GetChannelCategoryValueAt(short place) const;
    void SetContactChannelCategoryIDAt(short place, short category);
    void SetContactChannelCategoryValueAt(short place, const Util::TString& value);
    IDBFieldInfo& GetlmFieldInfo(short place);

  private:
    static bool IsPlace(short place) { return place >= 0 && place < channels; }

    IDBFieldInfo m_channels[channels];
};

#undef CONTACT_FIELD

// The contacts of one owner, as they were when they were loaded.
class CContactElement {
  public:
    static constexpr short ofCustomer = 1;

    // A customer that was a lead has the contacts of that lead.
    bool LoadContactsUsingRecNum(long recNum, short kind);
    void ClearAllContacts() { m_contacts.clear(); }

    int GetContactCount() const { return static_cast<int>(m_contacts.size()); }
    // Both answer an empty contact, without an id, when there is no such one.
    CContact& GetContactAt(int index);
    CContact& ValidateContact(const Util::TString& abmId);

    // These write the company file and leave the loaded contacts as they are.
    ResultCode AddContact(const CContact& contact);
    // An empty text leaves what is stored, and a single blank removes it, unless it is the first
    // name. A channel takes the place of the one of its category, or else an empty one: without
    // either the answer is invalidArgument.
    ResultCode UpdateContact(const CContact& contact);
    ResultCode DeleteContact(const CContact& contact);

  private:
    std::vector<CContact> m_contacts;
};
