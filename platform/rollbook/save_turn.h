// Only one program at a time saves elements of a list, so that no two of them can give a name to
// two elements. Nobody waits for a person meanwhile: the turn stands between the save and the
// screen, keeps warnings until it is over, and is given up for as long as a question is open.
#pragma once

#include <cstddef>
#include <utility>
#include <vector>

#include "platform/filewarden/company_file.h"
#include "platform/formsmith/screen.h"

class EdListTag;

class SaveTurn : private Screen {
  public:
    // `adds`: the element is a new one, and so has no lock that respects that of the whole list.
    SaveTurn(EdListTag& list, bool adds);
    ~SaveTurn() override;
    SaveTurn(const SaveTurn&) = delete;
    SaveTurn& operator=(const SaveTurn&) = delete;

    // False when the turn can't be had, at first or after a question.
    explicit operator bool() const { return m_isGranted; }
    // Whether the file was changed while a question was open, since this was last asked.
    // What was checked before has to be checked again then; no question is put twice for it.
    bool WasOvertaken() { return std::exchange(m_wasOvertaken, false); }
    // Whether the person is told or asked anything.
    bool HasSpoken() const { return m_hasSpoken; }

  private:
    bool IsPerson() const override { return m_screen->IsPerson(); }
    std::size_t Show(const ScreenMessage& message) override;
    void Run(FormWinTag& form) override;
    bool ShowProgress(const ScreenProgress* progress) override {
        return m_screen->ShowProgress(progress);
    }
    void Take();
    void End();
    void ShowWarnings();
    template <class Wait>
    void WithoutTurn(Wait wait);

    EdListTag& m_list;
    const bool m_adds;
    IDBManager* const m_file = DBMgr::DBManager::GetActiveFileMgr();
    Screen* const m_screen = GetScreen();
    std::vector<ScreenMessage> m_warnings;
    std::vector<std::pair<std::string, std::size_t>> m_answers;  // by the text of the message
    bool m_isTaken = false;
    bool m_isGranted = false;
    bool m_wasOvertaken = false;
    bool m_hasSpoken = false;
};
