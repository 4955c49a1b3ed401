// What is looked at in an item's record when the company file is verified. A record changes only
// when repairs are wanted.
#include "lists/accounts/el_caccnt.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_cpmet.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/entrymill/item_history.h"
#include "platform/filewarden/company_file.h"

using namespace OvEnumerations;

namespace {

// Examines one item record in two stages. VerifyData reads it from disk and tests what the record
// shows by itself: its type, price, references, component count and the signs of its amounts.
// VerifyFigures then compares the derived figures with what they are derived from. What either
// stage finds goes through one Findings object, which logs it, tries the mend when repairs are
// wanted, and keeps the two flags from which VerifyData makes its answer. The order counts, as
// later tests read values that earlier mends may have changed.
enum Problem {
    unknownType = 50,
    priceIsNoAmount = 51,
    noSuchAccount = 52,
    noSuchPaymentMethod = 53,
    noSuchTaxAgency = 54,
    impossibleCount = 55,
    noSuchMember = 56,
    negativeAmount = 231,
    noSuchTaxCode = 259,
    needlessTaxCode = 260,
    wrongMarkup = 343,
    wrongStock = 346,
    wrongAssemblyCost = 347,
    wrongGroupRate = 348,
    wrongTaxedAmount = 349,
};

}  // namespace

// Lives for one VerifyData call and holds the item by reference, so the item must outlast it. Once
// isSound is false it stays false, and once isMended is true it stays true, whatever is found
// afterwards.
class CItem::Findings {
  public:
    Findings(const CItem& item, bool mends) : m_item(item), m_mends(mends) {}

    template <class... Values>
    void Report(Problem number, Values... values) {
        ProblemCheckpoint problem;
        Log(problem, number, values...);
        isSound = false;
    }
    // Answers whether it was mended.
    template <class Mend, class... Values>
    bool ReportAndMend(Problem number, Mend mend, Values... values) {
        ProblemCheckpoint problem;
        // Logged before the mend runs, so that the entry shows the record as it was found.
        Log(problem, number, values...);
        // Without repairs the mend isn't even called, and a mend that fails counts as none.
        // Neither case touches isSound here: the caller decides whether a mended problem still
        // counts against the record.
        const bool isDone = m_mends && !Result::Failed(mend());
        if (isDone) problem.ProblemFixed();
        isMended |= isDone;
        return isDone;
    }
    void CheckReference(Problem number, EdListTag* list, int recNum) {
        // Record number 0 stands for no reference and passes. Any other number has to be in the
        // list.
        if (recNum != 0 && !EdListHasElement(list, recNum)) Report(number, recNum);
    }

    bool isSound = true;
    bool isMended = false;

  private:
    template <class... Values>
    void Log(ProblemCheckpoint& problem, Problem number, Values... values) {
        problem.LogProblem(number, m_item.GetRecNum(), values...);
        problem.Record(m_item);
    }

    const CItem& m_item;
    const bool m_mends;
};

bool CItem::HasStockOfItsLines() const {
    ItemHistEntryType stock;
    // Without a history entry to compare with, the stock counts as wrong, which leads the caller
    // to rebuild it.
    if (!Succeeded(ItemHistRead(*this, endOfHistory, stock))) return false;
    // The average cost is compared only while something is on hand, since an average over a
    // quantity of zero says nothing.
    return GetQtyOnHand() == stock.onHand && GetValOnHand() == stock.value &&
           (stock.onHand.IsZero() || GetAvgCost() == stock.GetAverageCost()) &&
           GetQtyOnOrder() == stock.onPurchaseOrder && GetQtyOnSalesOrder() == stock.onSalesOrder &&
           GetQtyToBeBuiltByPendingBuildTxns() == stock.toBeBuilt &&
           GetQtyRequiredByPendingBuildTxns() == stock.requiredByBuilds;
}

// What follows from other records, and is written anew from them.
void CItem::VerifyFigures(Findings& found) {
    // A figure that was mended leaves isSound as it was; one that wasn't clears it. The condition
    // is worked out when its turn comes, so it sees the mends of the checks above it.
    const auto check = [&](bool isRight, Problem number, auto mend) {
        if (!isRight) found.isSound &= found.ReportAndMend(number, mend);
    };
    const auto answer = [](bool isDone) { return isDone ? Result::ok : Result::fail; };
    check(!Has(ItemKind::stock) || HasStockOfItsLines(), wrongStock, [&] {
        // The rebuilt history counts as mended only once the transaction has been committed.
        DBMgr::DMTransactionHelper transaction;
        ItemHistRegen(*this);
        return answer(Succeeded(transaction.Commit()));
    });
    check(!IsCostOverridden() || GetUnitCost() == GetBomTotalCost(), wrongAssemblyCost, [&] {
        UpdateTotalBOMCost();
        // The item's own record goes first. If that write fails, the costs that follow from it
        // aren't written and the mend has failed.
        return answer(WriteToDisk() && WriteCostFollowersUnderLock());
    });
    // A tax group keeps its rate in the sales price: members of 5 and 2.5 percent call for 7.5.
    check(GetType() != ITEM_SALES_TAX_GROUP || GetSalesPrice() == SumTaxRates(), wrongGroupRate,
          [&] { return RecalcGroupTaxRate(), Result::ok; });
    check(!UsesSalesTaxCodes() || HasAmountsOfItsTaxes(), wrongTaxedAmount,
          [&] { return RecalcSalesPrices(), RecalcUnitCosts(), Result::ok; });
    // Stands last because the markup depends on price and cost, which the check above may just
    // have recalculated.
    check(!GetShowItemMarkupFields() || HasMarkupOfItsPrice(), wrongMarkup,
          [&] { return UpdateMarkup(), Result::ok; });
}

bool CItem::VerifyData(unsigned char* fixed, unsigned char fix, std::uint64_t size,
                       UList<VerifyIfcType>* clients) {
    if (!ReadFromDisk()) return false;
    Findings found(*this, fix);
    // Unlike the checks in VerifyFigures, these count against the record even when the mend
    // succeeds, so this pass still answers false.
    const auto damaged = [&](Problem number, auto mend) {
        found.ReportAndMend(number, mend);
        found.isSound = false;
    };
    if (GetType() < ITEM_SERVICE || GetType() > ITEM_SALES_TAX_GROUP) found.Report(unknownType);
    if (!ValidateAmount(GetSalesPrice())) found.Report(priceIsNoAmount);
    found.CheckReference(noSuchAccount, GetAccntListPtr(), Loaded()->postAccnt);
    found.CheckReference(noSuchPaymentMethod, GetPayMethListPtr(), Loaded()->paymentMethod);
    found.CheckReference(noSuchTaxAgency, GetNameListPtr(), Loaded()->taxAgency);
    found.CheckReference(noSuchTaxCode, GetSalesTaxCodeListPtr(), Loaded()->salesTaxCode);

    const bool isAssembly = GetType() == ITEM_ASSEMBLY;
    // Assemblies have a limit of their own; every other type is measured by that of a group.
    const short most = GetMaxSubItemsOrComponents(isAssembly ? ITEM_ASSEMBLY : ITEM_GROUP);
    if (GetSubCount() < 0 || GetSubCount() > most) {
        // Once set to 0, the count leaves the component checks below nothing to walk through.
        damaged(impossibleCount, [&] { return SetSubCount(0); });
    }
    // Here true means that something was wrong with the components.
    if (isAssembly && GetSubCount() > 0 && VerifyAssemblyComponents()) found.isSound = false;
    // The smaller of the two numbers bounds the loop, as an excessive count is still there when
    // repairs aren't wanted. A negative count gives no rounds at all.
    for (short line = 0; !isAssembly && line < std::min(GetSubCount(), most); ++line) {
        found.CheckReference(noSuchMember, GetList(), GetLine(line).item);
    }

    if (Has(ItemKind::stock) && GetUnitCost().IsNegative()) {
        // Turns the sign and keeps the amount: a cost of -5 becomes 5.
        damaged(negativeAmount, [&] { return SetNetAndGrossUnitCost(BalNegate(GetUnitCost())); });
    }
    if (Has(ItemKind::stock) && GetSalesPrice().IsNegative()) {
        damaged(negativeAmount,
                [&] { return SetNetAndGrossSalesPrice(BalNegate(GetSalesPrice())); });
    }
    if (Has(ItemKind::markup) && !ValidateAmount(GetMarkup())) {
        damaged(wrongMarkup, [&] { return SetMarkup(CalcMarkupOfChosenType()); });
    }
    VerifyFigures(found);
    if (!UsesSalesTaxCodes() && Loaded()->salesTaxCode != 0) {
        // The code is handed over by value before the mend, so the log names the one that was
        // removed. Once mended, this problem doesn't make the record unsound.
        found.isSound &= found.ReportAndMend(
            needlessTaxCode, [&] { return SetTaxable(false); }, Loaded()->salesTaxCode);
    }

    // Only ever set, never cleared, so a mark that the caller already had stays. The pointer may
    // be null.
    if (fixed && found.isMended) *fixed = true;
    // The note is for records where repairs were wanted and none succeeded. One successful mend is
    // enough to leave it out, even if other problems remain.
    if (fix && !found.isSound && !found.isMended) {
        ProblemCheckpoint problem;
        problem.Record(*this);
        problem.Record("Please fix manually.");
    }
    // The base class is asked first, so its checks run even when the item has already been found
    // unsound.
    return TreeElement::VerifyData(fixed, fix, size, clients) && found.isSound;
}
