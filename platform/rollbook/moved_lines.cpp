/*
 * Remembers which transaction lines followed an element to another account or name, and returns
 * them when the element's earlier copy is written back. Notices of moving lines fill the list;
 * GoBackWith then asks about closed books and runs the caller's save. The notice of that save, not
 * GoBackWith itself, sets the lines back.
 */
#include "platform/rollbook/moved_lines.h"

#include <algorithm>
#include <ranges>

#include "platform/filewarden/active_file.h"
#include "platform/formsmith/messages.h"
#include "platform/hostframe/closed_books.h"
#include "platform/rollbook/places.h"

namespace {

// Shared by all objects and true only during a write-back that a person has agreed to.
bool mayChangeClosedBooks = false;

// The line's own name or account, of the kind that it is to get.
ElementRef GetHeld(const TargType& line, const ElementRef& to) {
    return to.GetEdListType() == OvEnumerations::EL_NAME ? line.GetName() : line.GetAccnt();
}

}  // namespace

bool MovedLines::MayChangeClosedBooks() { return mayChangeClosedBooks; }

bool MovedLines::GoBackWith(const std::function<bool()>& writeBack) {
    const bool asks = AreInClosedBooks();
    if (asks) {
        const Util::Status asked = AskToChangeClosedBooks(true);
        if (!asked.GetMessage().empty()) OVWarnMsgO(asked.GetMessage().c_str());
        if (asked.Failed()) return false;
    }
    // Set before the save, whose notice acts only then; it also keeps the returning lines from
    // being recorded as new moves.
    m_goBack = true;
    mayChangeClosedBooks = asks;
    const bool isDone = writeBack();
    m_goBack = mayChangeClosedBooks = false;
    return isDone;
}

void MovedLines::OnNotify(const CNotifyDataLineMoving* moving) {
    // The line still holds its old value here, which becomes `from`.
    if (!m_goBack && moving->m_element == m_element)
        m_moves.push_back(
            {moving->m_line.GetRecNum(), GetHeld(moving->m_line, moving->m_to), moving->m_to});
}

void MovedLines::OnNotify(const CNotifyDataEdListElementSaving* save) {
    if (m_goBack && ElementRef(*save->m_element) == m_element) FailSaveOn(GiveBack());
}

bool MovedLines::Read(const Move& move, TargType& line) const {
    // A line changed by hand since then no longer holds `to` and is left alone.
    return line.Read(move.line) && GetHeld(line, move.to) == move.to && line.Names(m_element);
}

bool MovedLines::AreInClosedBooks() const {
    return std::ranges::any_of(m_moves, [this](const Move& move) {
        TargType line;
        if (!Read(move, line)) return false;
        const MasterType master = line.GetMaster();
        return !master.GetMemorized() && AreBooksClosed(master.GetDate());
    });
}

// The last move first: one that was rolled back may stand before the one that was made.
Util::Status MovedLines::GiveBack() const {
    // With moves 10 to 20 and 20 to 30, going backwards ends at 10; forwards, the first would be
    // skipped and the line would stop at 20.
    for (const Move& move : m_moves | std::views::reverse) {
        TargType line;
        // The old account or name may have been deleted since.
        const bool isThere =
            EdListHasElement(EdListTypeToList(move.from.GetEdListType()), move.from.GetRecNum());
        if (!isThere || !Read(move, line)) continue;
        move.from.GetEdListType() == OvEnumerations::EL_NAME ? line.SetName(move.from)
                                                             : line.SetAccnt(move.from);
        if (const Util::Status status = line.Save(); status.Failed()) return status;
    }
    return {};
}
