// The lines of transactions that follow an element to another account, or to another name, only
// because a person has said so. They stand beside the copy of the element that an undo writes back.
#pragma once

#include <functional>
#include <vector>

#include "platform/entrymill/transactions.h"
#include "platform/rollbook/notifications.h"

// Sent before the line gets the account or the name, inside the transaction that does it.
struct CNotifyDataLineMoving {
    ElementRef m_element;
    const TargType& m_line;
    ElementRef m_to;
};

class MovedLines final : CNotify<CNotifyDataLineMoving>, CNotify<CNotifyDataEdListElementSaving> {
  public:
    // Hears of the element's lines from now on.
    explicit MovedLines(const ElementRef& element) : m_element(element) {}

    // Calls `writeBack`, whose save gives the lines what they had before: those that are still
    // where the change has brought them. False, also when that would change closed books and nobody
    // may or wants to; then the person knows why.
    bool GoBackWith(const std::function<bool()>& writeBack);
    // Whether a person has agreed to that for what is being written back.
    static bool MayChangeClosedBooks();

  private:
    struct Move {
        int line;  // its record number
        ElementRef from, to;
    };

    void OnNotify(const CNotifyDataLineMoving* moving) override;
    void OnNotify(const CNotifyDataEdListElementSaving* save) override;
    // False for a line that has gone elsewhere since.
    bool Read(const Move& move, TargType& line) const;
    bool AreInClosedBooks() const;
    Util::Status GiveBack() const;

    const ElementRef m_element;
    std::vector<Move> m_moves;
    bool m_goBack = false;
};
