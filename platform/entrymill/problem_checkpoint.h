// Notes in the log what is wrong with a record, while the company file is verified or rebuilt:
//
//     ProblemCheckpoint problem;
//     problem.LogProblem(45, account.GetRecNum(), parent.GetRecNum());
//     problem.Record(account);
//     if (fix) problem.ProblemNotFixable();
//
// The texts of the problems are in problems.toml. A checkpoint writes one line, when it ends.
#pragma once

#include <string>

class CAbstractEdListElement;

class ProblemCheckpoint {
  public:
    ProblemCheckpoint() = default;
    ProblemCheckpoint(const ProblemCheckpoint&) = delete;
    ProblemCheckpoint& operator=(const ProblemCheckpoint&) = delete;
    ~ProblemCheckpoint();

    // The values are record numbers, or what else the problem is about.
    template <class... Values>
    void LogProblem(int number, Values... values) {
        Begin(number);
        (Record(std::to_string(values)), ...);
    }
    void Record(const std::string& what);
    void Record(const CAbstractEdListElement& element);
    // `how` can say what was done.
    void ProblemFixed(const std::string& how = "Mended.") { Record(how); }
    // Its list may still know a way.
    void ProblemNotFixable() { Record("The record alone doesn't tell how to mend this."); }

  private:
    void Begin(int number);

    std::string m_text;
};
