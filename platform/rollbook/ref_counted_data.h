// The holder of one loaded record. Copies of an element share a holder until one of them changes
// the record; the holder frees itself with its last reference.
#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "platform/rollbook/record_state.h"

class CAbstractEdListElement;

class ELRefCountedData {
  public:
    explicit ELRefCountedData(ELRefCountedData** owner = nullptr) {
        if (owner) *owner = this;
    }
    ELRefCountedData(const ELRefCountedData&) = delete;
    ELRefCountedData& operator=(const ELRefCountedData&) = delete;

    virtual ~ELRefCountedData() = default;
    virtual void* GetDataPtr() = 0;
    virtual int GetDataSize() { return 0; }
    virtual void Clear() = 0;
    virtual bool operator==(const ELRefCountedData& other) const = 0;
    // The elements inside the record give up their own holders, unless `element` is one of them.
    virtual void ReleaseEmbeddedRef(CAbstractEdListElement* element) = 0;

    void AddRef() { ++m_references; }
    void ReleaseRef(CAbstractEdListElement* element) {
        if (--m_references > 0) return;
        ReleaseEmbeddedRef(element);
        delete this;
    }
    bool IsShared() const { return m_references > 1; }
    // Others may have pointers into what was part of the record: it stays as long as the holder.
    void Keep(std::shared_ptr<void> former) { m_former.push_back(std::move(former)); }

    const RecordState& GetState() const { return m_state; }
    // The only way to the next one. The checked build makes sure that the step may lead there.
    void Become(RecordState::Step step, RecordState next);
    // The record as rollbacks have put it back; null unless they have undone this one.
    OwnWrites::Record FindRestored() const {
        OwnWrites::Record restored;
        for (auto fate = m_state.fate; fate && fate->restored; fate = restored->m_state.fate) {
            restored = fate->restored;
        }
        return restored;
    }

  private:
    RecordState m_state;

  public:
    // The element that has added the record, only to be compared, and what has become of that.
    struct Adder {
        const CAbstractEdListElement* element = nullptr;
        OwnWrites::Fate fate;
        // It did so by a save, or has tried to: then the record isn't all that belongs to it.
        bool saves = false;
    };
    Adder m_adder;
    // Whether a rollback has taken the record away.
    bool IsLost() const { return m_adder.fate && m_adder.fate->state == WriteFate::lost; }

    OwnWrites m_ownWrites;

  private:
    std::vector<std::shared_ptr<void>> m_former;
    std::int32_t m_references = 0;
};
