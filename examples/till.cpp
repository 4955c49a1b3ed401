// A till that keeps its own books: `till books.ovw` opens the shop and sells a dozen bolts. It uses
// every header that frame/orvanta.h names.
#include <iostream>

#include "frame/orvanta.h"
#include "frame/refused_setters.h"
#include "lists/items/el_citem.h"
#include "lists/items/el_citem_edit_state.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/el_cpricelevel.h"
#include "platform/basekit/heap.h"
#include "platform/entryline/sales_transaction.h"
#include "platform/filewarden/active_file.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"

using namespace OvEnumerations;

namespace {

BalType Amount(const char* text, std::uint8_t form = 0) {
    BalType amount;  // stays blank when the text is none
    String2Bal(text, form, amount);
    return amount;
}

// `filled` has what the setters answered.
template <class Element>
Util::Status Save(Element& element, std::initializer_list<ResultCode> filled,
                  CItemEditStateType* stock = nullptr) {
    ResultCode result = FirstRefusal(filled);
    if (!Result::Failed(result)) result = element.Save(nullptr, 0, stock);
    return Result::Failed(result) ? Refuse(result, element) : Util::Status();
}

// Hears of all changes, by this program and, after EdListRefreshLists, by other users.
struct News : CNotify<CNotifyDataEdListElement> {
    void OnNotify(const CNotifyDataEdListElement* change) override {
        if (change->m_kind == elementMerged)
            std::cout << "Merged into " << change->m_survivor->GetName() << ".\n";
    }
};

// A balance in a foreign currency is taken too, with an answer that only tells so.
ResultCode SetOpeningBalance(CName& name, const BalType& home, const BalType& own) {
    const ResultCode result = name.InternalSetEndingBal(home, own);
    return result == NameResult::foreignBalance ? Result::ok : result;
}

// What goes out is negative. The lines have the items' accounts and tax codes, and the prices of
// the customer.
Util::Status Sell(const CName& customer, const CItem& item, const BalType& quantity,
                  const CItem& tax) {
    std::unique_ptr<CSalesTransaction> sale;
    if (Result::Failed(CInvoice::Create(new TXNConfirm, sale, featurePlain)))
        return {Result::fail, "No company is open."};
    sale->SetDate(GetSystemDate());
    sale->GetHeader().SetName(customer);
    sale->GetHeader().SetAccnt(CAccnt(SPECIAL_RECEIVABLE, specialCreate, false, featurePlain));
    sale->AddItemLine(item).SetQuantity(BalNegate(quantity));
    sale->AddItemLine(tax);
    sale->Recalculate();
    return sale->Save();
}

Util::Status OpenShop(CName& customer, CItem& bolt, CItem& tax) {
    Util::Status status = PrefsChange([](PrefsTag& preferences) {
        preferences.SetInventory(true);
        preferences.SetSalesTaxEnabled(true);
        preferences.SetPriceLevelActive(true);
    });
    // All of these reach the file, or none.
    DBMgr::DMTransactionHelper all;
    CAccnt sales(0, featurePlain);
    if (status.Succeeded())
        status = Save(sales, {sales.SetType(ACCNT_INCOME), sales.SetName("Counter Sales")});
    CName state(0, featurePlain);
    if (status.Succeeded())
        status = Save(state, {state.SetType(NAME_VENDOR), state.SetName("State"),
                              state.SetIsTaxAgency(true)});
    if (status.Succeeded())
        status = Save(
            tax, {tax.SetType(ITEM_SALES_TAX), tax.SetName("State Tax"), tax.InitializeListData(),
                  tax.SetTaxAgency(state), tax.SetSalesPrice(Amount("8%", BalType::percentage))});

    CPriceLevel regulars(0, featurePlain);
    if (status.Succeeded())
        status = Save(regulars, {regulars.SetName("Regulars"),
                                 regulars.SetPLValue(Amount("-10%", BalType::percentage))});
    // Opening balances are set before the first save.
    if (status.Succeeded())
        status =
            Save(customer, {customer.SetName("Harbor Bakery"), customer.SetPriceLevel(regulars),
                            SetOpeningBalance(customer, Amount("80"), Amount("80"))});
    CItemEditStateType stock;
    stock.SetQtyOnHand(Amount("200", BalType::quantity));
    stock.totalValue = Amount("50");
    if (status.Succeeded())
        status =
            Save(bolt,
                 {bolt.SetType(ITEM_INVENTORY), bolt.SetName("Bolt"), bolt.InitializeListData(),
                  bolt.SetPostAccnt(sales), bolt.SetSalesPrice(Amount("0.50"))},
                 &stock);
    return status.Succeeded() ? all.Commit() : status;
}

// Who has the name of another one becomes that one, if the answer is known to be yes.
Util::Status Merge(CName& name, const CName& survivor) {
    name.GetEdListConfirm()->SetDefaultMerge(confirmYes);
    return Save(name, {name.SetName(survivor.GetName())});
}

Util::Status Run() {
    const News news;
    CName customer(0, featurePlain), twin(0, featurePlain);
    CItem bolt(0, featurePlain), tax(0, featurePlain);
    Util::Status status = OpenShop(customer, bolt, tax);
    // A till is open all day: its prices are as new as this.
    EdListRefreshLists();
    if (status.Succeeded()) status = Sell(customer, bolt, Amount("12", BalType::quantity), tax);
    if (status.Succeeded()) status = Save(twin, {twin.SetName("Harbour Bakery")});
    if (status.Succeeded()) status = Merge(twin, customer);
    if (status.Failed()) return status;
    const CName stored(customer.GetRecNum(), featurePlain);
    std::cout << stored.GetName() << " owes " << Money2Str(stored.GetEndingBal()) << ".\n";
    return status;
}

}  // namespace

int main(int count, char** arguments) {
    KeepFreedMemory();
    if (count != 2) return 2;
    OVListsInitMod();
    Util::Status status = OpenCompany(arguments[1], "Ann");
    if (status.Succeeded()) status = Run();
    CloseCompany();
    OVListsTermMod();
    if (status.Failed()) std::cerr << CodePage::ToUtf8(status.GetMessage()) << '\n';
    return status.Failed() ? 1 : 0;
}
