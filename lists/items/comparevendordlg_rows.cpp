// Where the rows of "Compare vendors" come from: the vendors that are recorded for the item, and
// its lines on bills and item receipts.
#include "lists/items/comparevendordlg.h"
#include "lists/names/el_cname.h"
#include "platform/basekit/bal_math.h"
#include "platform/entrymill/transactions.h"
#include "platform/entrymill/unit_conversions.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/date_steps.h"
#include "platform/toolbench/date_texts.h"
#include "platform/toolbench/number_texts.h"
#include "platform/vendormatch/alternate_vendors.h"

using namespace DMNamelistItemRelation;

namespace CompareVendors {
namespace {

constexpr char preferred[] = "Preferred", alternate[] = "Alternate";
constexpr int monthsBack = 12;

// A price of zero, recorded as such or left out, gives an empty text, so the column stays blank
// instead of showing a zero amount.
std::string PriceText(const char* decimal) {
    const BalType price = Double2Bal(String2Double(decimal));
    return price.IsNonZero() ? Money2Str(price) : "";
}

}  // namespace

// Cuts the text at fixed places, year first: "20240315" gives year 2024, month 3 and day 15.
// KeptTextToDate gets the same parts as 03/15/2024, and the numbers are then set over what it left
// in the date.
DateType32 ParseImportDate(Util::TString text) {
    const std::string all = text.c_str();
    const auto part = [&](std::size_t from, std::size_t count) {
        // substr throws when it starts behind the end, so the start is held to the length; a text
        // that is too short gives empty parts.
        return all.substr(std::min(from, all.size()), count);
    };
    const auto take = [](const std::string& digits, auto& number) {
        // An empty part passes as a number and becomes 0, because nothing in it is a non-digit.
        // "2024" thus gives month 0 and day 0 with the year 2024.
        const bool isNumber = digits.find_first_not_of("0123456789") == digits.npos;
        if (isNumber) number = std::atoi(digits.c_str());
        return isNumber;
    };
    const std::string year = part(0, 4), month = part(4, 2), day = part(6, 2);
    DateType32 date;
    KeptTextToDate((month + '/' + day + '/' + year).c_str(), date);
    // The first part that has a non-digit stops the chain. For "2024AB15" neither month, day nor
    // year is set here, and the date keeps what KeptTextToDate made of it.
    if (take(month, date.month) && take(day, date.day)) take(year, date.year);
    return date;
}

// The purchases must be read before the first row is made, since AddRow takes the vendor's
// purchase out of m_lastPurchases. What remains after the recorded vendors belongs to vendors
// without a row. The loop ends because AddRow removes the entry it was called for; vendor and last
// must not be used after that call.
void CompareVendorsDialog::GetDataFromItemReceipt() {
    m_rows.clear();
    m_lastPurchases.clear();
    if (m_item.IsEmptyItem()) return;
    ReadLastPurchases();
    AddRecordedVendors();
    while (!m_lastPurchases.empty()) {
        const auto& [vendor, last] = *m_lastPurchases.begin();
        AddRow(vendor, last.unit);
    }
}

// Looks back twelve months from today: on 15 March 2024 the range starts on 15 March 2023. The
// callback gathers the purchases, so the list can be closed at once.
void CompareVendorsDialog::ReadLastPurchases() {
    const std::unique_ptr<TCritType> hTCrit = GetTCrit();
    if (!Util::Ops::Verify(hTCrit != nullptr, "hTCrit != 0")) return;
    hTCrit->SetView({TVIEW_BILL, TVIEW_ITEMRECEIPT});
    hTCrit->item = m_item.GetRecNum();
    hTCrit->since = hTCrit->until = GetSystemDate();
    SameDayMonthsLater(hTCrit->since, -monthsBack);
    TxListTag* lines = nullptr;
    CreateTxList(*hTCrit, TxnListCallBackProc, nullptr, this, 0, &lines);
    CloseTxList(lines);
}

// Keeps one purchase for a vendor, the one whose transaction was modified last, whatever its date:
// a bill of 3 May changed on 10 May wins over one of 8 May not touched since.
std::int64_t CompareVendorsDialog::TxnListCallBackProc(TxListTag* list, int message,
                                                       const TxListChange*, void* data) {
    auto* p = static_cast<CompareVendorsDialog*>(TxListGetRefCon(list));
    if (!Util::Ops::Verify(p, "p != 0") || !data) return 0;
    if (message == txListRead) {
        // Purchases that can't be read must not pass for none.
        const auto& status = *static_cast<const Util::Status*>(data);
        if (status.Failed()) new DelayedWarnMsg(status.GetMessage().c_str());
        return 0;
    }
    if (message != txInitRecord) return 1;
    TargType line;
    if (!line.Read(static_cast<const ItemInTxListTag*>(data)->line)) return 0;
    const int vendor = line.GetVendorName().GetRecNum();
    if (vendor == 0) return 1;
    const MasterType master = line.GetMaster();
    const Purchase purchase{line.GetUnitPrice(), line.GetQuantity(), master.GetDate(),
                            master.GetModTime(), line.GetUnit().GetRecNum()};
    // try_emplace stores the purchase only if the vendor has none yet. Otherwise the stored one
    // stays, also when both times are equal.
    Purchase& last = p->m_lastPurchases.try_emplace(vendor, purchase).first->second;
    if (purchase.modTime > last.modTime) last = purchase;
    return 0;
}

// A vendor passed over here keeps its entry in m_lastPurchases, so a recent purchase still gives
// it a row afterwards. If loading fails, that is logged and the purchases are still shown.
void CompareVendorsDialog::AddRecordedVendors() {
    std::vector<DBNamelistItemRelation> relations;
    IDBNamelistItemRelation::BatchLoadVendorListAgainstItem(m_item.GetRecNum(), relations)
        .LogFailure();
    for (const DBNamelistItemRelation& relation : relations) {
        const CName vendor(relation.vendor, featurePlain);
        if (vendor.GetIsHidden() || vendor.GetDeleted()) continue;
        CompareVendorRow& row = AddRow(relation.vendor, relation.unit);
        // AddRow may have set the status already, and being preferred goes before being an
        // alternate.
        if (row.status.IsEmpty() && relation.isAlternate == 1) row.status = alternate;
        row.vendorPartNumber = relation.partNumber;
        row.leadTime = relation.leadTime;
        row.notes = relation.notes;
        row.importDate = DateToString(ParseImportDate(relation.importDate)).c_str();
        row.price = PriceText(relation.price).c_str();
    }
}

CompareVendorRow& CompareVendorsDialog::AddRow(int vendor, int unitNumber) {
    const CUnit unit(unitNumber, featurePlain);
    CompareVendorRow& row = m_rows.emplace_back();
    row.vendor = vendor;
    row.vendorName = CName(vendor, featurePlain).GetName();
    if (Util::EqualIgnoringCase(row.vendorName.c_str(), m_preferredVendor.c_str())) {
        row.status = preferred;
    }
    row.unit = unit.AdornAbbreviation(CUnit::contextComparison);
    // Lines are in base units.
    if (const auto last = m_lastPurchases.extract(vendor)) {
        const BalType price = ConvertRateFromBaseUnitToRelatedUnit(last.mapped().unitPrice, unit);
        const BalType quantity = ConvertQtyFromBaseUnitToRelatedUnit(last.mapped().quantity, unit);
        row.lastPrice = Money2Str(price).c_str();
        row.lastQty = Money2Str(quantity).c_str();
        row.lastOrder = DateToString(last.mapped().date).c_str();
    }
    return row;
}

}  // namespace CompareVendors
