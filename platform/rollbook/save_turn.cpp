/*
 * Holds the turn to save a list and meanwhile stands in as the current screen, so that messages
 * raised during the save come through here. A message with one button is kept until the turn is
 * over. A question or a form gives the turn up, waits, and takes it again. The first answer to a
 * text is remembered and given again when that text comes back.
 */
#include "platform/rollbook/save_turn.h"

#include "platform/rollbook/list.h"
#include "platform/rollbook/list_locks.h"

SaveTurn::SaveTurn(EdListTag& list, bool adds) : m_list(list), m_adds(adds) {
    Take();
    if (m_screen) SetScreen(this);
}

SaveTurn::~SaveTurn() {
    End();
    if (m_screen) SetScreen(m_screen);
    ShowWarnings();
}

void SaveTurn::Take() {
    m_isTaken = m_file && m_file->GetLocks().TakeTurn(m_list.m_type);
    m_isGranted =
        m_isTaken &&
        (!m_adds || m_file->GetLocks().HeldByOther({DBMgr::LockKind::list, m_list.m_type}).empty());
    m_isGranted = m_isGranted && RefreshUnderLock(m_list);
}

void SaveTurn::End() {
    if (std::exchange(m_isTaken, false)) m_file->GetLocks().EndTurn(m_list.m_type);
}

void SaveTurn::ShowWarnings() {
    for (const ScreenMessage& warning : std::exchange(m_warnings, {})) m_screen->Show(warning);
}

template <class Wait>
void SaveTurn::WithoutTurn(Wait wait) {
    // The application may go on writing while it waits, as when a bank sends something.
    DBMgr::Database& database = m_file->GetDatabase();
    // Read while the turn is still held: after End another program may save, and its change would
    // then count as known.
    const std::int64_t changes = database.ForeignChanges(), ownChanges = database.OwnChanges();
    End();
    SetScreen(m_screen);
    ShowWarnings();
    wait();
    SetScreen(this);
    Take();
    // Added to what earlier questions found, so that a quiet wait doesn't hide a change during the
    // one before.
    m_wasOvertaken |= database.ForeignChanges() != changes || database.OwnChanges() != ownChanges;
}

std::size_t SaveTurn::Show(const ScreenMessage& message) {
    m_hasSpoken = true;
    for (const auto& [text, answer] : m_answers) {
        if (text == message.text) return answer;
    }
    std::size_t answer = message.safe;
    if (message.buttons.size() > 1) {
        WithoutTurn([&] { answer = m_screen->Show(message); });
    } else {
        m_warnings.push_back(message);
    }
    m_answers.emplace_back(message.text, answer);
    return answer;
}

void SaveTurn::Run(FormWinTag& form) {
    m_hasSpoken = true;
    WithoutTurn([&] { m_screen->Run(form); });
}
