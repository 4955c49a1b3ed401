// The ship-to addresses in the company file. A row belongs to a vendor, or to a customer and all
// its jobs; any of them may write it, which is why it is no part of one record. A row that was
// removed stays as an expired one, so that the newest stamp of a name's rows tells of every change.
#pragma once

#include <vector>

#include "platform/basekit/status.h"
#include "platform/rowcellar/edit_list_element.h"
#include "platform/toolbench/address_parser.h"

class IDBManager;

class RowcellarShipToEditElement : public RowcellarEditListElement {
  public:
    // Fails with Rowcellar::noSuchRow for an id that no row has, or an expired one.
    Util::Status Load(const char* id);
    // Gives the row a new id.
    Util::Status Add();
    // Writes the row under its id, whether the file has it or not.
    Util::Status Update();
    Util::Status Expire();

    char m_abmId[18] = {};
    int m_nameId = 0;
    char m_name[21] = {};
    AddressBlock m_lines = {};
    // What the lines say, for those who query the file.
    char m_city[32] = {};
    char m_state[22] = {};
    char m_postalCode[14] = {};
    char m_country[32] = {};
    // The id of the row of which this one is a copy, if it is one. That may be long gone.
    char m_origin[18] = {};
    // A later one compares greater.
    char m_dbModifiedTms[20] = {};
};

class RowcellarShipToList {
  public:
    // In the order in which they were added.
    Util::Status Load(int nameId);
    std::vector<RowcellarShipToEditElement>& GetRows() { return m_rows; }

    // Fails with Rowcellar::noSuchRow, and an empty stamp, for a name that never had a row.
    static Util::Status GetLatestDbModifiedTms(int nameId, char (&stamp)[20]);
    static Util::Status Expire(int nameId);
    // See ListDescription::findEditsBesideRecords.
    static Util::Status FindForeignEdits(IDBManager& file, std::int64_t& lastChange,
                                         std::vector<int>* nameIds);

  private:
    std::vector<RowcellarShipToEditElement> m_rows;
};
