// How each user likes to see things: the register of an account, and the columns of list windows.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/basekit/status.h"
#include "platform/rollbook/list.h"

namespace Viewmemo {

inline constexpr int noSuchRecord = 6042;  // a status code that is no failure

// One user's preferences for one account, by the account's record number.
class IDBUserEdlistPref {
  public:
    void SetUserId(int user) { m_user = user; }
    int GetEdlistId() const { return m_element; }
    void SetEdlistId(int element) { m_element = element; }
    int GetSortbyType() const { return m_sortBy; }
    void SetSortbyType(int type) { m_sortBy = type; }
    bool GetIsOneLine() const { return m_isOneLine; }
    void SetIsOneLine(bool is) { m_isOneLine = is; }
    bool GetIsShowOpenBalance() const { return m_showsOpenBalance; }
    void SetIsShowOpenBalance(bool shows) { m_showsOpenBalance = shows; }

    // By user and element. Answers the code `noSuchRecord` when there is none.
    Util::Status Load();
    // Fails when the user has preferences for the element already.
    Util::Status Add() const;
    Util::Status Update() const;

  private:
    int m_user = 0;
    int m_element = 0;
    int m_sortBy = 0;
    bool m_isOneLine = false;
    bool m_showsOpenBalance = false;
};

}  // namespace Viewmemo

// The columns that a user has added to a list window, or taken away from it.
struct EdListAuxData {
    static constexpr std::size_t mostColumns = 50;
    struct Column {
        short field;
        short width;
        bool isShown;
        short component = 1;  // of the list's dictionary, which has the field; usually its own
    };
    std::vector<Column> columns;
};

// False when the user hasn't chosen any.
bool EdListUIReadAuxDataForUser(const EdListTag* list, short view, int user, EdListAuxData& data);
bool WriteEdListAuxDataForUser(const EdListTag* list, short view, int user,
                               const EdListAuxData& data);
// Puts the field that tells of attached documents behind the columns that each user has chosen,
// where there is room and it isn't among them yet.
Util::Status EdListAddAttachmentColumn(const EdListTag* list, short view, short field);
