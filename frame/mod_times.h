// The time at which the company file last wrote each record, for lists whose rows keep it as
// `dbModified`.
#pragma once

#include "platform/hostframe/notifications.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/notifications.h"
#include "platform/toolbench/dqe_wrapper.h"

// A row that has just been read or written has the file's time in its header, which saves a query.
template <class Row, EdListTag* (*list)()>
class ModTimeKeeper final : CNotify<CNotifyDataOpenSystem>, CNotify<CNotifyDataEdListElementForUI> {
  public:
    static Row& RowOf(int recNum) { return *reinterpret_cast<Row*>(list()->GetRow(recNum)); }

    // Asks the file, by the query columns of the record number and of the time: for one record, or
    // for all with record number 0.
    static bool Query(int idColumn, int timeColumn, int recNum) {
        DQEWrapper query;
        query.SetSelect(idColumn);
        query.SetSelect(timeColumn);
        if (recNum != 0) query.SetStatement(idColumn, DQE::equal, recNum);
        if (query.DoQuery().Failed()) return false;
        for (bool more = query.First(); more; more = query.Next()) {
            const int found = query.GetInteger(0);
            if (EdListGetElementHeader(list(), found))
                RowOf(found).dbModified = query.GetInteger(1);
        }
        return query.GetStatus().Succeeded();
    }

  private:
    static void Keep(int recNum) { RowOf(recNum).dbModified = RowOf(recNum).header.modified; }
    static void KeepAll() {
        for (int recNum = list()->GetFileCount(); recNum > 0; --recNum) Keep(recNum);
    }
    void OnNotify(const CNotifyDataOpenSystem*) override { KeepAll(); }
    void OnNotify(const CNotifyDataEdListElementForUI* change) override {
        if (change->m_list != list()) return;
        if (change->m_element) {
            Keep(change->m_element->GetRecNum());
        } else {
            KeepAll();
        }
    }
};
