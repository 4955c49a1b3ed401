// The questions that a list element may have while it is saved or merged. A caller without a user
// answers them in advance; otherwise the user is asked, and a program that is served says no.
#pragma once

#include <array>

enum BOConfirmType : int { confirmCancel = 0, confirmYes = 1, confirmNo = 2 };

class EDLConfirm {
  public:
    enum Question {
        retEarningsIncomeTax,
        incomeTaxTypeMismatch,
        mergeAccount,
        merge,
        questions,
    };

    virtual ~EDLConfirm() = default;
    virtual BOConfirmType Ask(Question question);

    void SetDefaultRetEarningsIncomeTax(int answer) { Answer(retEarningsIncomeTax, answer); }
    void SetDefaultIncomeTaxTypeMismatch(int answer) { Answer(incomeTaxTypeMismatch, answer); }
    void SetDefaultMergeAccount(int answer) { Answer(mergeAccount, answer); }
    void SetDefaultMerge(int answer) { Answer(merge, answer); }

    // confirmCancel when nobody has answered in advance.
    BOConfirmType GetDefault(Question question) const { return m_answers[question]; }

  private:
    void Answer(Question question, int answer) {
        m_answers[question] = static_cast<BOConfirmType>(answer);
    }

    std::array<BOConfirmType, questions> m_answers{};
};
