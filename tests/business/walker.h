// Somebody who types at random, but what makes sense for what is in front: he opens lists, adds,
// renames, moves and deletes entries, fills in forms, presses their buttons and answers questions.
// His words are few, so that names often clash and get merged.
#pragma once

#include <deque>
#include <functional>
#include <random>
#include <vector>

#include "host/console.h"
#include "host/form_reading.h"

class EdListWindow;

class Walker final : public Console {
  public:
    explicit Walker(unsigned seed) : m_random(seed) {}

    // He types so many lines, leaves the forms that are open then, and quits.
    void Allow(int lines) { m_linesLeft = lines; }
    // He opens no other lists than these, unless there are none. In their forms he is fond of the
    // buttons with that word.
    void StayIn(std::vector<std::string> lists, std::string button = "") {
        m_haunts = std::move(lists);
        m_favourite = std::move(button);
    }
    // His last lines, with what he was answered.
    std::string GetTrail() const;

    std::optional<std::string> ReadLine(const char* prompt, const Completer&) override;
    void Write(const std::string& text) override;
    bool IsPerson() const override { return false; }

    std::function<void()> beforeLine;

  private:
    std::size_t Below(std::size_t limit) { return m_random() % limit; }
    bool OneIn(std::size_t times) { return Below(times) == 0; }
    template <class Things>
    const auto& AnyOf(const Things& things) {
        return things[Below(std::size(things))];
    }

    std::string InList(EdListWindow* window);
    std::string PlanMerge(EdListWindow& window);
    std::string InForm(const FormWinTag& form);
    std::string Finish(const FormWinTag& form);
    std::string InTable(const Control& table);
    std::string Fill(const Control& field);
    std::string ValueFor(const FormObjTag& field);
    void Note(const std::string& text);

    std::mt19937 m_random;
    int m_linesLeft = 0;
    int m_linesInForms = 0;  // since a list was last in front
    std::vector<std::string> m_haunts;
    std::string m_favourite;
    std::string m_takenName;  // for the form that he is opening
    bool m_savesNext = false;
    bool m_hasFinished = false;  // and the form may miss something
    bool m_wantsDate = false;    // as he has just been told
    std::deque<std::string> m_trail;
};
