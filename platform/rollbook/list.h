// A list of the company file: what a library says of it once, when it is loaded, and the list's
// cache while a file is open. Each record number has a row in the cache, which holds what list
// windows, drop-down lists and most getters ask for.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "platform/basekit/status.h"
#include "platform/rollbook/message_arguments.h"
#include "platform/rollbook/types.h"
#include "platform/toolbench/list_orders.h"

class CAbstractEdListElement;
class DataListInfo;
class IDBManager;
class ListCache;

// The start of every row.
struct EdListItemHdrTag {
    enum Flag : std::uint32_t {
        subLevel = 0xF,
        deleted = 0x10,
        hidden = 0x200,
        toBeDeleted = 0x400,
        complete = 0x4000,      // getters need not read the record
        fromQueryRow = 0x8000,  // filled by the list itself, from a row that it was handed
    };

    std::int32_t parent;
    std::uint32_t flags;
    std::int32_t created;
    std::int32_t modified;
    std::int64_t change;  // the state of the record in the file that the row shows
    std::int64_t listed;  // 1 while the list's orders contain the record

    int GetParent() const { return parent; }
    short GetSublevel() const { return flags & subLevel; }
    bool GetDeleted() const { return flags & deleted; }
    bool GetIsHidden() const { return flags & hidden; }
    bool GetIsToBeDeleted() const { return flags & toBeDeleted; }
    std::int64_t GetTimeStamp() const { return created; }
    std::int64_t GetModTimeStamp() const { return modified; }
    void Set(Flag flag, bool on) { flags = on ? flags | flag : flags & ~flag; }
    void SetDeleted(bool on) { Set(deleted, on); }
};
static_assert(sizeof(EdListItemHdrTag) == 32);

// The orders in which a list can be walked. None of them contains deleted elements.
enum EdListIndexKind { indexView = 1, indexName = 2, indexNumber = 3, indexQualified = 4 };
// Record numbers in one of them. A loop over `*list->GetIndex()` has them to itself.
struct ListIndex : std::shared_ptr<const std::vector<int>> {
    const std::vector<int>& operator*() const& { return *get(); }
    std::vector<int> operator*() && { return *get(); }
};

class EdListTag;
using ListProcedure = std::int64_t(EdListTag* list, short view, EdProcMsgType message,
                                   std::int64_t lData1, std::int64_t lData2, std::int64_t lData3);

// What a library says of one of its lists.
struct ListDescription {
    struct Orders {
        ListOrder view = {};
        ListOrder name = {};
        ListOrder number = {};
        ListOrder qualified = {};
    };

    OvEnumerations::EdListTypeType type;
    const char* name;   // what the engine calls it
    const char* table;  // of the company file
    short views = 1;    // of its window
    short id;           // its number in the engine
    short rowSize;
    short nameLength;
    short records;  // how many it usually holds
    const DataListInfo* layout = nullptr;
    Orders orders = {};
    ListProcedure* procedure;
    // Called when the library is started, and when it is shut down.
    void (*startUp)() = nullptr;
    void (*shutDown)() = nullptr;
    // For a list that keeps what users edit in a table of its own, beside the records: finds the
    // elements for which other users have written there after `lastChange`, which becomes the last
    // one. With a null `edited` it does only that.
    Util::Status (*findEditsBesideRecords)(IDBManager& file, std::int64_t& lastChange,
                                           std::vector<int>* edited) = nullptr;
};

class EdListTag {
  public:
    using Procedure = ListProcedure*;

    // Registers the list for as long as it lives.
    explicit EdListTag(const ListDescription& description);
    ~EdListTag();
    EdListTag(const EdListTag&) = delete;
    EdListTag& operator=(const EdListTag&) = delete;

    const ListDescription m_description;
    const OvEnumerations::EdListTypeType m_type;
    const short m_rowSize;
    const short m_nameLength;
    const DataListInfo* const m_info;
    const ListOrder m_orders[5];
    const Procedure m_procedure;
    EdListHelpInfo m_help;
    // Of a list whose views have windows of their own, from view 1 on.
    std::vector<EdListHelpInfo> m_helpOfViews;
    const EdListHelpInfo& GetHelp(short view) const {
        return view > 0 && view <= std::ssize(m_helpOfViews) ? m_helpOfViews[view - 1] : m_help;
    }

    // Compiles only with the values that the message carries; those left out are 0.
    template <class... Values>
    std::int64_t Send(MessageWith<std::type_identity_t<Values>...> sent, short view = 0,
                      Values... values) {
        return SendUnchecked(sent.message, view, values...);
    }
    // For a message that is known only when the program runs.
    std::int64_t SendUnchecked(EdProcMsgType message, short view = 0, ListData lData1 = 0,
                               ListData lData2 = 0, ListData lData3 = 0) {
        return m_procedure(this, view, message, lData1, lData2, lData3);
    }

    // Record numbers run from 1 to the file count; deleted records keep theirs.
    int GetFileCount();
    int GetTotUsed();
    // The row of a record number. Row 0 is that of an element without a record; rows stay where
    // they are until the company file is closed.
    unsigned char* GetRow(int recNum);
    EdListItemHdrTag* GetHeader(int recNum) {
        return reinterpret_cast<EdListItemHdrTag*>(GetRow(recNum));
    }
    // The record numbers in that order, as they are now: what changes later leaves them alone.
    ListIndex GetIndex(EdListIndexKind kind = indexView);
    // The place of a record there, from 1 on; -1 when it has none.
    int GetIndexPosition(int recNum, EdListIndexKind kind = indexView);

    // The delete counts by record number, as older files want them back.
    std::map<short, short> GetLastShortEdListRecNumToDelCountMap() const;

    // The cache. Null while no company file is open.
    ListCache* GetCache() { return m_cache.get(); }
    Util::Status LoadCache(IDBManager& file, bool mayHaveRecords = true);
    void DropCache();
    // For a list that the company has stopped using: frees its orders, and one that is asked for is
    // made anew. Its rows stay, since elements point to them and other lists name its records.
    void UnLoad();
    // Makes it ready to be shown again: its rows as the file has them now, in their order.
    Util::Status InitCacheBuffer();

  private:
    // The view order stands in for one that the list doesn't have.
    const ListOrder& GetOrder(EdListIndexKind kind) const {
        return m_orders[m_orders[kind] ? kind : indexView];
    }

    std::unique_ptr<ListCache> m_cache;
};

// The header of an element's row, which is there without the record being read. Null for a number
// that no record of the list has.
inline EdListItemHdrTag* EdListGetElementHeader(EdListTag* list, int recNum) {
    return recNum > 0 && recNum <= list->GetFileCount() ? list->GetHeader(recNum) : nullptr;
}

// The registered lists by their number, from 1 to EdListListHowMany, by type and by the engine's
// name ("Names"). Null and 0 where there is none.
int EdListListHowMany();
EdListTag* EdListListGetEdList(int number);
EdListTag* EdListTypeToList(int type);
int EdListListGetID(const char* name);
int EdListListGetIDFromList(const EdListTag* list);
