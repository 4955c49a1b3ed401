// The edit-list side of memorized transactions.
#pragma once

#include "lists/memorized/el_cmtrn.h"

// Lets a person name the buffer's transaction and give it a schedule. Null when the form can't be
// opened.
FormWinTag* MTransMemorize(TEditTag buffer, const char* name);

// Whether an element may come to stand behind `target`, or at that level. The person is told why
// not.
unsigned char MTransValidMove(const CMTrans* moved, const CMTrans* target);
unsigned char MTransValidSubChange(EdListTag*, const CMTrans* element, short level);

// Keeps all that the stored templates name from being purged. False when they can't be read.
unsigned char MTransMarkUsedListItems(EdListPurgeTag* purge);

// How files of that version packed a record; it ends with an entry of kind 0.
std::vector<OVDataDict> GetOldMTransLayout(int version);
// Sent for each group that an upgrade brings into the database, for whoever counts them.
struct CNotifyMTransGroupMigrated {
    UpdateInfoTag* m_info;
};
// Answers ELMSG_UPDATE_DATA.
std::int64_t UpdateMTransRecords(const ListMessage& call);
