// A transaction in memory with all that belongs to it, and the templates of memorized transactions
// as wholes.
#pragma once

#include <set>
#include <vector>

#include "platform/entrymill/custom_fields.h"
#include "platform/entrymill/transactions.h"

struct EdListPurgeTag;

struct TransTag {
    MasterType master;
    std::vector<TargType> lines{1};  // the header's own first; never empty
    NameCustomFields customFields;

    TViewType GetViewType() const { return master.GetViewType(); }
    TargType& GetFirstTarg() { return lines.front(); }
    const TargType& GetFirstTarg() const { return lines.front(); }

    // Fails, and leaves the object alone, when there is no such template of that kind.
    Util::Status ReadMemorized(int recNum, TViewType view);
    // It is no longer the one in the file that it was: writing it makes another transaction.
    void MakeNew();
    // The same for one that is made after the model of another. What has happened to that one, such
    // as its payment or a delivery, hasn't happened to it.
    void StartAnew();
    // Rounds the amounts to cents, and gives the lines those in the home currency, at the header's
    // rate. The header's line takes what rounding leaves over. Fails, and changes nothing, when the
    // amounts don't add up to zero.
    Util::Status Balance();
    // Write it as a new transaction, or as a new template, with the amounts that its lines have.
    // Header and lines get their record numbers; nothing is written on failure.
    Util::Status Record();
    Util::Status Memorize();
    // It is no failure that there is none. A real transaction of that number stays.
    static Util::Status DeleteMemorized(int recNum);
};

// The record numbers of all templates.
Util::Status GetMemorizedMasters(std::vector<int>& recNums);

// Logs the templates that aren't among `named`, and with `fix` deletes them. True when a problem
// remains.
bool VerifyOrphanedMemTxs(const std::set<int>& named, bool fix);

// Tell the lists that a purge goes through which of their elements the record names.
void TEditMarkMasterPartsUsed(const MasterType& master, EdListPurgeTag* purge);
void TEditMarkTargetPartsUsed(const TargType& line, EdListPurgeTag* purge);

// For this folder alone: adds a header and its lines inside the caller's database transaction.
Util::Status InsertTransaction(MasterType& master, std::vector<TargType>& lines);
