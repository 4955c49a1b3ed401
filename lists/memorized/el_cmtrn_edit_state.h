// What an open edit of a memorized transaction keeps beside its element.
#pragma once

#include <memory>

#include "platform/formsmith/pick_list.h"
#include "platform/voucherforms/edit_buffer.h"

class CMTrans;
struct EdListEditData;

class CMTransEditStateType {
  public:
    // `source` is the transaction that is being memorized, or null. The element takes over what its
    // list shows of it.
    CMTransEditStateType(CMTrans* element, const TEditTag* source);

    // For another record in the same form.
    void Reinit(const CMTrans* element);

    std::shared_ptr<TEditTag> m_copy;  // of the source, as it will be stored
    std::shared_ptr<PickListTag> m_groups;
    std::int32_t m_group = 0;  // the chosen one's record number
    bool m_wasExisting = false;
    bool m_isGroup = false;            // a new element without a transaction is one
    std::shared_ptr<void> m_follower;  // of what changes what the form offers
};

// The groups, after an entry for none. The second is false without a list.
std::unique_ptr<PickListTag> MTransBuildGroupPick();
bool MTransFillGroupPick(PickListTag* groups);

// A copy that is fit to be stored as a template; null for a kind that can't be memorized.
std::unique_ptr<TEditTag> MakeTemplate(const TEditTag& source);
// Gives a transaction that is printed from a form template the usual one, if it has none.
void CompleteFormTemplate(TransTag& trans);
// Gives the first line the header's address, if it has none.
void CompleteAddress(TransTag& trans);
// Whether it has a rate of exchange, at which somebody has to look whenever it is entered.
bool HasRate(const TransTag& trans);
// Takes the rate of that day for the transaction's currency, and the amounts that follow from it.
void ApplyRateOf(DateType32 date, TransTag& trans);
// Gives the lines the accounts, prices, taxes and costs that a person would get who typed them on
// the transaction's day.
Util::Status RenewAmounts(TransTag& trans);
// Moves a transaction that was made from a template to the day on which it is entered, with all
// that depends on the day: rate, due dates, number and amounts.
void MTransReDateTEdit(TEditTag* buffer, DateType32 date);
// Inside the database transaction that records a sale: notes which price rules have acted in it.
Util::Status WritePriceRuleNotes(TransTag& trans);

// Null when the form may not or can't be opened.
FormWinTag* MTransOpenEditForm(EdListEditData* edit, FormWinTag* parent, bool modal);
