// Most elements finish an edit when their record is written and has its number. An element class
// that also derives from this one finishes it before, inside the same transaction, so that its
// record is written once. The flag of its FinishSeparateEdit is always set.
#pragma once

#include <utility>
#include <vector>

#include "platform/rollbook/list.h"
#include "platform/rollbook/own_writes.h"

class FinishedBeforeWrite {
  public:
    // The save has succeeded. `fate` tells what becomes of it where that isn't settled yet, and is
    // null otherwise.
    virtual void NoteSaved(OwnWrites::Fate) {}
    // A save has failed after FinishSeparateEdit, or was rolled back since. It may be tried again.
    virtual void UndoFinish() = 0;

  protected:
    ~FinishedBeforeWrite() = default;
};

// What such an element gives to its saves and needs again when they are undone.
template <class Given>
class GivenToSaves {
  public:
    // For FinishSeparateEdit.
    Given& Add(Given given) {
        std::erase_if(m_saves, [](const Save& save) { return !save.MayBeUndone(); });
        return m_saves.emplace_back(Save{std::move(given), nullptr}).given;
    }
    // Of the last save; null before the first.
    const Given* GetLast() const { return m_saves.empty() ? nullptr : &m_saves.back().given; }
    void NoteSaved(OwnWrites::Fate fate) {
        if (fate && !m_saves.empty()) {
            m_saves.back().fate = std::move(fate);
        } else {
            m_saves.clear();
        }
    }
    // For UndoFinish: hands back what the undone saves had got, the last first.
    template <class TakeBack>
    void Undo(TakeBack takeBack) {
        while (!m_saves.empty() && m_saves.back().IsUndone()) {
            const Save save = std::move(m_saves.back());
            m_saves.pop_back();
            takeBack(save.given);
        }
    }

  private:
    struct Save {
        Given given;
        OwnWrites::Fate fate;  // null while it isn't written yet

        bool MayBeUndone() const { return fate && fate->state == WriteFate::open; }
        bool IsUndone() const { return !fate || fate->state == WriteFate::lost; }
    };
    std::vector<Save> m_saves;
};

// The record number that the next new element gets. Inside the transaction that writes that
// element, nobody else can take it.
int GetNextAvailableEdListRecNum(EdListTag* list);
