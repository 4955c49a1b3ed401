// A live list of transaction lines with a class behind it: the list's numbered messages become
// calls, of which a derived class overrides those that it cares about.
#pragma once

#include <any>

#include "platform/entrymill/tx_list.h"

class CTxList {
  public:
    CTxList() = default;
    CTxList(const CTxList&) = delete;
    CTxList& operator=(const CTxList&) = delete;
    virtual ~CTxList() { CTxList::Close(); }

    // In place of the list that is open.
    virtual ResultCode Open(const TCritType& criterion);
    virtual void Close();
    virtual bool IsLoaded() const { return m_list != nullptr; }
    // Null when there is no such record.
    virtual const ItemInTxListTag* GetRecord(int index) const;
    // -1 for one that isn't in the list.
    virtual int FindRecord(const ItemInTxListTag& record) const;
    virtual int GetCount() const;

    // These two count from the next Open on.
    virtual int GetCritOption() const { return m_option; }
    virtual void SetCritOption(int option) { m_option = option; }
    virtual void SetWantsAuxProc(bool wants) { m_wantsAuxProc = wants; }
    virtual bool GetWantsAuxProc() const { return m_wantsAuxProc; }

    // What is attached goes with the list, or when something else is attached.
    virtual std::any* GetAttachedObject();
    virtual void SetAttachedObject(std::any object);
    virtual void Lock() { Lock(true); }
    virtual void Lock(bool locked);
    virtual bool IsLocked() const { return m_list && IsTxListLocked(m_list); }

    // Messages that have no meaning for the lists go by their numbers.
    virtual void InitRecord(ItemInTxListTag* record) {}
    virtual void OnMsg263(void* data) {}
    virtual void OnMsg1() {}
    virtual void OnMsg2() {}
    virtual bool OnReload() { return true; }
    virtual void OnMsg3() {}
    virtual void OnMsg260() {}
    virtual void OnMsg261() {}
    virtual void OnMsg262() {}
    virtual void OnMsg268(TxListTag* list) {}
    virtual void OnMsg270(TxListTag* list) {}
    virtual void OnTargetAdded(const TxListChange& change) {}
    virtual void OnTargetChanged(const TxListChange& change) {}
    virtual bool OnMsg266(const TxListChange& change);
    virtual bool OnMsg265(const TxListChange& change);
    virtual void OnTargetRemoved(const TxListChange& change) {}
    virtual bool OnAuxMsg260() { return true; }
    // Whether the line belongs in the list.
    virtual bool OnAuxMsg257(const TxListChange& change) { return true; }
    virtual bool OnAuxMsg268() { return true; }
    virtual bool OnAuxMsg270() { return true; }

  private:
    TxListTag* m_list = nullptr;
    int m_option = 0;
    bool m_wantsAuxProc = false;
};

// The list's reference value is the CTxList.
std::int64_t CTxListProc(TxListTag* list, int message, const TxListChange* change, void* data);
std::int64_t CTxListAuxProc(TxListTag* list, int message, const TxListChange* change, void* data);
