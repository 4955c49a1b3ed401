// What uses an item: whether there is anything, so that it can't be deleted or shouldn't become
// inactive, and what goes with it when it is deleted.
#include "lists/customfields/percent_complete.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/itempricemgr.h"
#include "lists/sites/el_citem_site.h"
#include "lists/small/el_csalestaxcode.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/extrapack/notepad.h"
#include "platform/extrapack/trip_query.h"
#include "platform/filewarden/company_file.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/barcodes.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/refusals.h"
#include "platform/toolbench/dqe_wrapper.h"
#include "platform/toolbench/seedbank_cached_values.h"

using namespace OvEnumerations;

namespace {

// Why an item can't be deleted. For the first two a person is offered to make it inactive; the
// others are texts with a place for the word "item", and that about groups with one for the group.
enum Usage {
    // Not the number of a text. InUse compares with it to tell whether anything was found.
    unused = 0,
    inTransactions = 15004,
    inAssembly = 15052,
    inGroup = 70,
    inMemorized = 222,
    chargesAreAssessed = 408,
    isDefaultTax = 452,
    ofCustomer = 548,
};

constexpr TransactionUse transactionOffer{.hideMessage = 15019,
                                          .hideAction = 19,
                                          .inactiveMessage = inTransactions,
                                          .inactiveAction = 6,
                                          .help = "HAP_LIST_REMOVE_ENTRIES"};
constexpr TransactionUse assemblyOffer{.hideMessage = 15053,
                                       .hideAction = 19,
                                       .inactiveMessage = inAssembly,
                                       .inactiveAction = 6,
                                       .help = ""};

// Whether a line names the item; `narrow` adds to the query. A file of records and keys has its
// lines in the order of their key.
template <class Narrow>
bool AnyLine(const CItem& item, Narrow narrow) {
    // A new item can't be named by a line yet, so no query is made.
    if (item.IsNew()) return false;
    DQEWrapper query;
    query.SetSelect(QueryColumn::line);
    query.SetStatement(QueryColumn::lineItem, DQE::equal, item.GetRecNum());
    narrow(query);
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (file && static_cast<FileKind>(file->GetKind()) == FileKind::records) {
        query.SetSort(QueryColumn::lineItem);
    }
    // It matters only whether there is a line, so no lines are fetched.
    query.SetExists(true);
    const Util::Status status = query.DoQuery();
    status.LogFailure();
    // A query that fails counts as a use. The item is then kept, where the other answer could let
    // an item be deleted that lines still name.
    return status.Failed() || query.ResultExists();
}

bool IsInMemorized(const CItem& item) {
    return AnyLine(item, [](DQEWrapper& query) {
        // Both lines are needed: this one lets memorized transactions into the search, and the
        // next leaves nothing but them.
        query.SetTrans(DQE::withMemorized);
        query.SetStatement(QueryColumn::lineMemorized, DQE::equal, true);
    });
}

// The order decides what a person is told when there are several uses. Transactions come first,
// then the wholes that contain the item, and memorized transactions last.
Usage FindUseByOthers(CItem& item) {
    if (item.ElementHasTargets()) return inTransactions;
    bool isComponent = false;
    // The search ends at the first whole that names the item, and its type alone decides. If a
    // group is found before an assembly, the answer is inGroup.
    if (AnyNaming<CItem>(item, [&](const CItem& whole) {
            isComponent = whole.GetType() == ITEM_ASSEMBLY;
            return true;
        })) {
        return isComponent ? inAssembly : inGroup;
    }
    // Under the extended model a taxable code that leads to the group counts like a transaction,
    // so that the person is offered the same way out.
    if (item.GetType() == ITEM_SALES_TAX_GROUP && SeedbankCachedValues::UsingExtendedTaxModel() &&
        AnyNaming<CSalesTaxCode>(item, [](const auto& code) { return code.GetIsTaxable(); })) {
        return inTransactions;
    }
    return IsInMemorized(item) ? inMemorized : unused;
}

bool AreFinanceChargesBeingAssessed() {
    constexpr short assessFinanceCharges = 11800;
    return std::ranges::any_of(FormWinGetOpen(), [](const FormWinTag* form) {
        // The number of a form says nothing without its module, since another module may use the
        // same number.
        return form->id == assessFinanceCharges && form->module == GetOVWinInstance();
    });
}

// The two tests that need no query of the lines come first. Customers are searched last, and just
// for a sales tax that nothing else uses.
Usage FindUse(CItem& item) {
    if (Preferences().GetDefaultTaxItem() == ElementRef(item)) return isDefaultTax;
    if (item.GetSpecial() == SPECIAL_ITEM_FINANCE_CHARGE && AreFinanceChargesBeingAssessed()) {
        return chargesAreAssessed;
    }
    const Usage use = FindUseByOthers(item);
    if (use != unused || item.GetType() != ITEM_SALES_TAX) return use;
    // A name may refer to the item in some other field, so the one for its tax is compared.
    return AnyNaming<CName>(item, [&](const CName& name) { return name.GetTaxItem() == item; })
               ? ofCustomer
               : unused;
}

// The question whether an item shall become inactive although these have it among their lines;
// empty when there are none.
std::string AskAboutWhole(const std::vector<int>& wholes) {
    // The order of the rows is the order of importance. Because the outer loop runs over them, a
    // group is asked about before an assembly even when the assembly comes first in the list.
    // There is one question at most, with the name of the first whole that fits.
    constexpr struct {
        ItemTypeType type;
        int list, entry;
    } kinds[] = {{ITEM_GROUP, Strings::refusals, 942},
                 {ITEM_SALES_TAX_GROUP, Strings::refusals, 942},
                 {ITEM_ASSEMBLY, Strings::furtherRefusals, 1393}};
    for (const auto& kind : kinds) {
        for (const int recNum : wholes) {
            const CItem whole(recNum, featurePlain);
            if (whole.GetType() == kind.type) return Text(kind.list, kind.entry, whole.GetName());
        }
    }
    return {};
}

}  // namespace

bool CItem::ElementHasTargets() const {
    // Trips aren't lines, so they are searched separately, and only when no line was found.
    return IsNotNew() && (AnyLine(*this, [](DQEWrapper&) {}) || CTripQuery::IsInUse(*this));
}

bool CItem::ElementOrSubsHaveTargets() {
    return ElementHasTargets() ||
           AnyPart(*this, [](CItem& part) { return part.ElementHasTargets(); });
}

// The day itself counts as well: with the 31st of March a line of that day is found. Without a
// date the answer is false and no query is made.
bool CItem::HasTargetsBeforeDate(const CItem& item, DateType32 date) {
    return date.IsSet() && AnyLine(item, [&](DQEWrapper& query) {
               query.SetStatement(QueryColumn::lineDate, DQE::atMost, date);
           });
}

// Differs from ElementHasTargets in both directions: memorized transactions are searched too, but
// trips aren't, nor is a new item handled apart from what AnyLine does.
bool CItem::UsedInTransaction() const {
    return AnyLine(*this, [](DQEWrapper& query) { query.SetTrans(DQE::withMemorized); });
}

// Without showMessages this is a plain question, as CheckType puts it. With it the person hears
// the reason, and for transactions and assemblies gets an offer in place of the deletion. The
// answer is the same either way.
bool CItem::InUse(unsigned char showMessages) {
    constexpr int wordForItem = 255;
    const Usage use = IsNew() ? unused : FindUse(*this);
    if (use == unused || !showMessages) return use != unused;
    if (use == inTransactions || use == inAssembly) {
        OfferInsteadOfDeleting(*this, use == inAssembly ? assemblyOffer : transactionOffer);
    } else {
        // Only the text about groups has a place for a second name, so the search for it is made
        // for that case alone.
        const std::string group = use == inGroup ? NameOfFirstNaming(*GetList(), *this) : "";
        OVWarnMsgO(
            Text(Strings::refusals, use, Text(Strings::refusals, wordForItem), group).c_str());
    }
    return true;
}

bool CItem::CanHide() const {
    constexpr int hasStock = 19614;
    std::vector<int> wholes;
    // When the wholes can't be found out there is nothing to ask about, so the item stays active
    // and the message says why.
    if (const Util::Status status = GetNaming(*GetList(), *this, wholes); status.Failed()) {
        OVWarnMsgO(status.GetMessage().c_str());
        return false;
    }
    const std::string question = AskAboutWhole(wholes);
    if (!question.empty() && !OVConfirmMsgO("", question.c_str())) return false;
    // Stock on hand, the item's own or that of its children, needs a second consent. This comes
    // after the question about groups and assemblies, so a refusal there spares it.
    if (GetQtyOnHand().IsZero() && AllChildrenHaveZeroQtyOnHand()) return true;
    return OVActionMessageO(GetOVWinInstance(), hasStock) != 0;
}

// Removes what belongs to the item, and the element itself last. Each step runs only if those
// before it succeeded, so a failure leaves the element in the list and the answer false.
bool CItem::Delete() {
    const int recNum = GetRecNum();
    // An empty item stands in for the tax, so that customers aren't left with one that is about to
    // go.
    if (!Succeeded(UpdateCustomerSalesTax(CItem()))) return false;
    // Also those that it has kept from when it was of another type.
    const bool hasLostPrices = ItemPriceMgr(EL_PRICE_LEVEL).RemoveFromDisk(recNum) &&
                               ItemPriceMgr(EL_BILLING_RATE_LEVEL).RemoveFromDisk(recNum);
    if (!hasLostPrices) return Succeeded(Refuse(Refusal::notDeleted));
    return DeleteExistingQtyDiscountPriceRules() &&
           Succeeded(PercentCompleteMgr().RemovePairsWithSecondId(recNum)) &&
           Succeeded(DeleteItemSitesForItem(*this)) && Succeeded(NotepadDelete(*this)) &&
           Succeeded(BarcodeAdapter::Delete({EL_ITEM, recNum})) && TreeElement::Delete();
}
