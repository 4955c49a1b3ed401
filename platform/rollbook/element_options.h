// What an element class can opt into: it also derives from one of these classes.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/rollbook/own_writes.h"

class EdListTag;

// An element is deleted only while no list names it. This one may except some lists: their records
// keep its number, which no other element ever gets.
class MayStayNamed {
  public:
    virtual bool MayStayNamedIn(const EdListTag& list) const = 0;

  protected:
    ~MayStayNamed() = default;
};

// Others lose something when this element is deleted, and a person is told so before.
class MissedWhenDeleted {
  public:
    // A sentence; empty when nobody does.
    virtual std::string GetWhoMissesIt() const = 0;

  protected:
    ~MissedWhenDeleted() = default;
};

// Most elements take their additional write locks only while they are saved. This one takes them
// with its own write lock, and gets that only with them. It lets go of them in its
// ReleaseWriteLock.
class LockedWithOthers {};

// A repair brings what has lost its place to the top level. This element can tell it more.
class KnowsItsPlace {
  public:
    // The element at the top level to which this one belongs, wherever a damaged file has put it. 0
    // when only a person can tell.
    virtual int FindLostWhole() const { return 0; }
    // Where the preferences may have taken levels from the list: the deepest that it ever had. What
    // lies there stays.
    virtual short GetDeepestLevel() const { return 0; }

  protected:
    ~KnowsItsPlace() = default;
};

// Most elements find and mend their damage record by record. This one does some of it in
// VerifyStop, when it has seen the whole list, and what remains there is counted with the rest.
class ProblemsAtStop {
  public:
    // How many the last VerifyStop has left.
    int GetProblemsAtStop() const { return m_problemsAtStop; }

  protected:
    ~ProblemsAtStop() = default;

    int m_problemsAtStop = 0;
};

// Most elements finish an edit when their record is written and has its number. This one finishes
// it before, inside the same transaction, so that its record is written once. The flag of its
// FinishSeparateEdit is always set.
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
