// The questions that a list element may have while it is saved or merged. A caller without a user
// answers them in advance; otherwise the user is asked, and a program that is served says no.
#pragma once

#include <array>
#include <string>
#include <utility>

namespace Util {
class TString;
}

enum _BOConfirmType : int { confirmCancel = 0, confirmYes = 1, confirmNo = 2 };
using BOConfirmType = _BOConfirmType;

// What two elements have in common, and whether their merge loses what has been reconciled.
enum _BOEDLConfirmMergeType : int {
    mergeSameName = 21,
    mergeSameNumber = 30,
    mergeSameNumberUnreconciles = 211,
    mergeSameNameUnreconciles = 220,
};

class EDLConfirm {
  public:
    enum Question {
        retEarningsIncomeTax,
        incomeTaxTypeMismatch,
        mergeAccount,
        merge,
        // These name a name, and have functions of their own.
        vendor1099WithoutTaxID,
        standardMerchant,
        zeroCreditLimit,
        mergeWithDupShipTo,
        takeOtherTaxNumber,
        questions,
    };

    virtual ~EDLConfirm() = default;
    virtual BOConfirmType Ask(Question question);
    // The question `merge`, with the full names of the two.
    virtual BOConfirmType AskToMerge(_BOEDLConfirmMergeType kind, const char* merged,
                                     const char* survivor);
    // Goes with the next question of that kind.
    void AddMergeRemark(const std::string& remark) { m_mergeRemarks += " " + remark; }
    // Whether to go back, and enter the tax id or leave the payee as it was.
    virtual BOConfirmType Ask1099VendorWithoutTaxID(const char* name);
    virtual BOConfirmType AskStandardMerchant(const char* name);
    // Whether the limit is meant; that of a served program is. The code of its currency may be
    // empty.
    virtual BOConfirmType AskZeroCreditLimit(const char* name, const char* currencyCode);

    void SetDefault1099VendorWithoutTaxID(int answer) { Answer(vendor1099WithoutTaxID, answer); }
    void SetDefaultStandardMerchant(int answer) { Answer(standardMerchant, answer); }
    // Whether to merge, and lose the ship-to addresses whose names the survivor has.
    BOConfirmType AskMergeWithDupShipTo(const char* survivor) {
        return AskAboutName(mergeWithDupShipTo, confirmNo, survivor);
    }
    void SetDefaultMergeWithDupShipTo(int answer) { Answer(mergeWithDupShipTo, answer); }
    // Whether the survivor of a merge gets the tax number of the other name in place of its own.
    BOConfirmType AskToTakeOtherTaxNumber(const char* survivor, const char* shownNumber) {
        return AskAboutName(takeOtherTaxNumber, confirmNo, survivor, shownNumber);
    }
    void SetDefaultTakeOtherTaxNumber(int answer) { Answer(takeOtherTaxNumber, answer); }
    void SetDefaultZeroCreditLimit(int answer) { Answer(zeroCreditLimit, answer); }
    void SetDefaultRetEarningsIncomeTax(int answer) { Answer(retEarningsIncomeTax, answer); }
    void SetDefaultIncomeTaxTypeMismatch(int answer) { Answer(incomeTaxTypeMismatch, answer); }
    void SetDefaultMergeAccount(int answer) { Answer(mergeAccount, answer); }
    void SetDefaultMerge(int answer) { Answer(merge, answer); }

    // About items, see confirm_items.cpp. Those about an account or an agency ask whether existing
    // transactions follow it, and can be cancelled too.
    enum ItemQuestion {
        toService,
        toInventoryPart,
        toAssembly,
        postingAccnt,
        cogsAccnt,
        priceKind,
        taxAgency,
        itemQuestions,
    };
    virtual BOConfirmType ConfirmChangeToService();
    virtual BOConfirmType ConfirmChangeToInventoryPart();
    virtual BOConfirmType ConfirmChangeToAssembly();
    virtual BOConfirmType ConfirmChangePostingAccnt(const Util::TString& item);
    virtual BOConfirmType ConfirmChangeCOGSAccnt(const Util::TString& item);
    virtual BOConfirmType ConfirmPriceKindChange();
    virtual BOConfirmType ConfirmChangeTaxAgency(const Util::TString& item);
    virtual BOConfirmType NotifyPriceChangePriceLevels();
    virtual BOConfirmType NotifyPriceChangeBillingRates();
    virtual BOConfirmType NotifyPriceChangeBoth();
    void SetDefault(ItemQuestion question, int answer) {
        m_itemAnswers[question] = static_cast<BOConfirmType>(answer);
    }
    void SetDefaultChangePostingAccnt(int answer) { SetDefault(postingAccnt, answer); }
    void SetDefaultChangeCOGSAccnt(int answer) { SetDefault(cogsAccnt, answer); }
    void SetDefaultChangeTaxAgency(int answer) { SetDefault(taxAgency, answer); }

  private:
    BOConfirmType AskAboutName(Question question, BOConfirmType unattended, const char* name,
                               const char* detail = "");
    void Answer(Question question, int answer) {
        m_answers[question] = static_cast<BOConfirmType>(answer);
    }

    BOConfirmType AskAboutItem(ItemQuestion question, const char* item = "");

    std::array<BOConfirmType, questions> m_answers{};
    std::array<BOConfirmType, itemQuestions> m_itemAnswers{};
    std::string m_mergeRemarks;
};
