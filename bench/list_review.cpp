/*
 * Compares saving accounts while changes are being recorded with saving them while they aren't.
 * Half of the accounts are made before the recorder starts and half while it runs, which gives one
 * range with no entries yet and one that has them. Names come from a counter shared by all saves,
 * so each save is a real change.
 */
#include "bench/list_review.h"

#include "bench/figures.h"
#include "lists/accounts/el_caccnt.h"
#include "lists/customfields/el_listreview_recorder.h"
#include "platform/filewarden/company_file.h"
#include "platform/hostframe/company.h"

namespace {

constexpr int accounts = 10'000, rounds = 301;

// Gives the account a name that no other has; 0 is a new one.
int SaveAccount(int recNum) {
    static int names = 0;
    CAccnt account(recNum, featurePlain);
    if (recNum == 0) account.SetType(OvEnumerations::ACCNT_EXPENSE);
    account.SetName(("Account " + std::to_string(++names)).c_str());
    Check(account.Save() == Result::ok, "Saving an account");
    return account.GetRecNum();
}

}  // namespace

void MeasureListReview(const std::string& folder) {
    Check(CreateCompany(folder + "/review.ovw", "bench").Succeeded(), "Making the company file");
    DBMgr::DMTransactionHelper filling;
    const auto fill = [] {
        const int first = SaveAccount(0);
        for (int n = 1; n < accounts / 2; ++n) SaveAccount(0);
        return first;
    };
    const int unrecorded = fill();
    StartListReviewRecorder();
    const int recorded = fill();
    StopListReviewRecorder();
    Check(filling.Commit().Succeeded(), "Filling");

    Figures figures;
    const auto compare = [&](const char* what, int first) {
        // A `first` of 0 adds a new account in each round. Otherwise the recorded side changes
        // first + 0 to 300 and the other first + 301 to 601, so that no account is changed twice
        // and a first change really is one.
        const auto save = [=](int n) { SaveAccount(first ? first + n : 0); };
        figures.Compare(
            what, Figures::nearPlain, rounds,
            [&](int round) {
                StartListReviewRecorder();
                save(round);
                StopListReviewRecorder();
            },
            [&](int round) { save(rounds + round); });
    };
    compare("Add, recorded / not", 0);
    compare("First change, recorded / not", unrecorded);
    compare("Later change, recorded / not", recorded);
    // Expected are 5,000 entries from filling, 301 from adding and 301 from first changes, 5,602
    // in all. Later changes concern accounts that already have an entry and add none.
    Check(GetListReviewListPtr()->GetTotUsed() == accounts / 2 + 2 * rounds, "Recording");
    figures.Print("ListReview", {accounts});
    CloseCompany();
}
