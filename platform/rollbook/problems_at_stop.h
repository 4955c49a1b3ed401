// Most elements find and mend their damage record by record. An element class that does some of it
// in VerifyStop, when it has seen the whole list, also derives from this one, so that what remains
// there is counted with the rest.
#pragma once

class ProblemsAtStop {
  public:
    // How many the last VerifyStop has left.
    int GetProblemsAtStop() const { return m_problemsAtStop; }

  protected:
    ~ProblemsAtStop() = default;

    int m_problemsAtStop = 0;
};
