/*
 * Loads the contact persons of one owner into memory and writes single ones to the company file.
 * Loading turns stored rows into contacts, while adding, updating and deleting work on a row of
 * their own, so a caller has to load again to see the change. Lookups that find nothing hand out a
 * shared empty object instead of null.
 */
#include "lists/names/contacts.h"

#include <algorithm>

#include "frame/field_text.h"

namespace {

using ContactRow = RowcellarContactEditElement;

ResultCode ResultOf(const Util::Status& status) {
    return status.Succeeded() ? Result::ok : Result::fail;
}

// Whatever a caller has done to it since the last time.
template <class T>
T& Empty() {
    static T shared;
    // One object serves the misses of a type, so the next miss empties a reference that was handed
    // out before.
    return shared = T();
}

CContact FromRow(const ContactRow& row) {
    // The two owner ids and the primary mark aren't taken from the row and stay 0 and false, so a
    // loaded contact needs them set before it is given to AddContact.
    CContact contact;
    contact.SetAbmID(row.m_abmId);
    contact.SetSalutation(row.m_salutation);
    contact.SetFirstName(row.m_firstName);
    contact.SetMiddleName(row.m_middleName);
    contact.SetLastName(row.m_lastName);
    contact.SetJobTitle(row.m_jobTitle);
    contact.SetContactType(row.m_contactType);
    contact.SetCreatedTms(row.m_createdTms);
    contact.SetModifiedTms(row.m_modifiedTms);
    for (short place = 0; place < CContact::channels; ++place) {
        contact.GetlmFieldInfo(place) = row.m_channels[place];
    }
    return contact;
}

// Null when all places are taken by other categories.
IDBFieldInfo* FindPlaceFor(int category, ContactRow& row) {
    const auto end = std::end(row.m_channels);
    // The category is looked for first, so that it doesn't end up in two places. With category 1
    // filled and category 2 empty, a search for 3 gives the place of 2, whose category
    // UpdateContact then overwrites.
    IDBFieldInfo* place =
        std::ranges::find(row.m_channels, category, &IDBFieldInfo::GetChannelCategoryId);
    if (place == end) place = std::ranges::find(row.m_channels, "", &IDBFieldInfo::GetFieldValue);
    return place == end ? nullptr : place;
}

}  // namespace

int CContact::GetChannelCategoryIDAt(short place) const {
    return IsPlace(place) ? m_channels[place].GetChannelCategoryId() : IDBFieldInfo::noCategory;
}

Util::TString CContact::GetChannelCategoryValueAt(short place) const {
    return IsPlace(place) ? m_channels[place].GetFieldValue().c_str() : "";
}

void CContact::SetContactChannelCategoryIDAt(short place, short category) {
    if (IsPlace(place)) m_channels[place].SetChannelCategoryId(category);
}

void CContact::SetContactChannelCategoryValueAt(short place, const Util::TString& value) {
    if (IsPlace(place)) m_channels[place].SetFieldValue(value.c_str());
}

IDBFieldInfo& CContact::GetlmFieldInfo(short place) {
    return IsPlace(place) ? m_channels[place] : Empty<IDBFieldInfo>();
}

bool CContactElement::LoadContactsUsingRecNum(long recNum, short kind) {
    // Emptied before the search, so that a failure leaves no contacts of an earlier owner.
    m_contacts.clear();
    const int name = static_cast<int>(recNum);
    const int lead = kind == ofCustomer ? DBContactsInfo::GetLeadIdForCust(name) : -1;
    std::vector<std::string> ids;
    const Util::Status found = lead >= 0
                                   ? DBContactsInfo::FindContacts(lead, ContactRow::lead, ids)
                                   : DBContactsInfo::FindContacts(name, ContactRow::name, ids);
    if (found.Failed()) return false;
    for (const std::string& id : ids) {
        // A row that can't be loaded is left out, and the answer is still true.
        if (ContactRow row; row.Load(id.c_str()).Succeeded()) m_contacts.push_back(FromRow(row));
    }
    return true;
}

CContact& CContactElement::GetContactAt(int index) {
    return index >= 0 && index < GetContactCount() ? m_contacts[index] : Empty<CContact>();
}

CContact& CContactElement::ValidateContact(const Util::TString& abmId) {
    const auto found = std::ranges::find_if(m_contacts, [&](const CContact& contact) {
        return Util::EqualIgnoringCase(contact.GetAbmID().c_str(), abmId.c_str());
    });
    return found == m_contacts.end() ? Empty<CContact>() : *found;
}

ResultCode CContactElement::AddContact(const CContact& contact) {
    ContactRow row;
    StoreText(row.m_salutation, contact.GetSalutation().c_str());
    StoreText(row.m_firstName, contact.GetFirstName().c_str());
    StoreText(row.m_middleName, contact.GetMiddleName().c_str());
    StoreText(row.m_lastName, contact.GetLastName().c_str());
    StoreText(row.m_jobTitle, contact.GetJobTitle().c_str());
    row.m_alternateId = contact.GetAlternateID();
    row.m_entityId = contact.GetEntityID();
    row.m_contactType = static_cast<std::int16_t>(contact.GetContactType());
    row.m_isPrimary = contact.GetIsPrimary();
    for (short place = 0; place < CContact::channels; ++place) {
        row.m_channels[place].SetChannelCategoryId(contact.GetChannelCategoryIDAt(place));
        row.m_channels[place].SetFieldValue(contact.GetChannelCategoryValueAt(place).c_str());
    }
    return ResultOf(row.AddNewContact());
}

ResultCode CContactElement::UpdateContact(const CContact& contact) {
    ContactRow row;
    // The stored row is the starting point, so what the contact leaves out is written back
    // unchanged.
    if (row.Load(contact.GetAbmID().c_str()).Failed()) return Result::fail;
    if (!contact.GetFirstName().IsEmpty()) {
        StoreText(row.m_firstName, contact.GetFirstName().c_str());
    }
    const auto update = [](auto& stored, const Util::TString& text) {
        if (!text.IsEmpty()) StoreText(stored, text == " " ? "" : text.c_str());
    };
    update(row.m_salutation, contact.GetSalutation());
    update(row.m_middleName, contact.GetMiddleName());
    update(row.m_lastName, contact.GetLastName());
    update(row.m_jobTitle, contact.GetJobTitle());
    for (short place = 0; place < CContact::channels; ++place) {
        const int category = contact.GetChannelCategoryIDAt(place);
        // A place with a negative category has nothing to change.
        if (category < 0) continue;
        IDBFieldInfo* channel = FindPlaceFor(category, row);
        // So far just the local row has changed, so returning here writes nothing, not even the
        // texts taken over above.
        if (!channel) return Result::invalidArgument;
        const std::string value = contact.GetChannelCategoryValueAt(place).c_str();
        channel->SetChannelCategoryId(category);
        // Unlike the texts above, an empty value removes what is stored, and so does one of
        // blanks. The place it frees can take a later category of the same loop.
        channel->SetFieldValue(value.find_first_not_of(" \t\r\n") == value.npos ? "" : value);
    }
    return ResultOf(row.UpdateContacts());
}

ResultCode CContactElement::DeleteContact(const CContact& contact) {
    ContactRow row;
    const Util::Status status = row.Load(contact.GetAbmID().c_str());
    // The row must load before it can be deleted; a failed load becomes the answer.
    return ResultOf(status.Succeeded() ? row.DeleteContacts() : status);
}
