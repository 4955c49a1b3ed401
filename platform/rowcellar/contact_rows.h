// The contact persons of customers, vendors and leads in the company file, each with up to five
// channels by which the person is reached.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/basekit/status.h"
#include "platform/rowcellar/edit_list_element.h"

// A channel: its category, such as a kind of telephone, and its value.
class IDBFieldInfo {
  public:
    static constexpr int noCategory = -1;
    static constexpr std::size_t longestValue = 254;

    void Clear() { *this = {}; }
    int GetChannelCategoryId() const { return m_category; }
    void SetChannelCategoryId(int category) { m_category = category; }
    const std::string& GetFieldValue() const { return m_value; }
    // A longer one is cut.
    void SetFieldValue(const std::string& value) { m_value = value.substr(0, longestValue); }

  private:
    int m_category = noCategory;
    std::string m_value;
};

class RowcellarContactEditElement : public RowcellarEditListElement {
  public:
    static constexpr int channels = 5;
    enum Entity { lead = 0, name = 1 };

    // Each is a transaction. All but AddNewContact, which gives the row its id, fail with
    // Rowcellar::noSuchRow for an id that no row has.
    Util::Status Load(const char* id);
    Util::Status AddNewContact();
    Util::Status UpdateContacts();
    Util::Status DeleteContacts();

    char m_abmId[17] = {};
    char m_salutation[16] = {};
    char m_firstName[26] = {};
    char m_middleName[6] = {};
    char m_lastName[26] = {};
    char m_jobTitle[42] = {};
    // As 20270315 17:30:00, in universal time.
    char m_createdTms[19] = {};
    char m_modifiedTms[19] = {};
    // The owner: the record number of a name, or the id of a lead.
    std::int32_t m_alternateId = 0;
    std::int32_t m_entityId = lead;
    std::int16_t m_contactType = 0;
    std::uint8_t m_isPrimary = 0;
    IDBFieldInfo m_channels[channels];

  private:
    Util::Status Write();
};

namespace DBContactsInfo {

// In the order in which they were added.
Util::Status FindContacts(int owner, RowcellarContactEditElement::Entity entity,
                          std::vector<std::string>& ids);
Util::Status DeleteExtendedContacts(int name);

// A lead that becomes a customer keeps its contacts.
Util::Status NoteConvertedLead(int lead, int customer);
// -1 for a customer that was no lead.
int GetLeadIdForCust(int customer);

}  // namespace DBContactsInfo
