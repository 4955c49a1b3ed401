#include "platform/reportmill/report.h"

#include <algorithm>
#include <array>
#include <map>
#include <vector>

#include "platform/choicebook/current_prefs.h"
#include "platform/entrymill/transactions.h"
#include "platform/formsmith/form.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/screen.h"
#include "platform/frontdesk/texts.h"
#include "platform/rollbook/criteria.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/notifications.h"
#include "platform/toolbench/account_criteria.h"
#include "platform/toolbench/amount_formats.h"
#include "platform/toolbench/dates.h"

namespace {

ElementRef missingCheckAccount(OvEnumerations::EL_ACCNT);

enum ReportText { heading = 1, nothingFound = 2 };

// A transaction, and those of its lines that name the element.
struct Found {
    MasterType header;
    std::vector<TargType> lines;
};

// The element, and for a balance also its parts, as a customer's jobs: lists show one for all.
// Lines name the units of a set, and not the set.
std::vector<ElementRef> FamilyOf(const ElementRef& element, bool isForBalance) {
    std::vector<ElementRef> family{element};
    EdListTag* list = EdListTypeToList(element.GetEdListType());
    const bool withParts = isForBalance || element.GetEdListType() == OvEnumerations::EL_UNIT;
    if (!withParts || !list->GetCache()) return family;
    for (const int part : list->GetCache()->GetDescendants(element.GetRecNum())) {
        family.emplace_back(element.GetEdListType(), part);
    }
    return family;
}

// The latest come first.
Util::Status Find(const std::vector<ElementRef>& family, std::vector<Found>& found) {
    std::map<int, std::vector<TargType>> lines;
    Util::Status status;
    for (const ElementRef& element : family) {
        if (status.Succeeded()) {
            status = ChangeMasters(element, [&](MasterType& header) {
                lines.try_emplace(header.GetRecNum());
                return false;
            });
        }
        if (status.Succeeded()) {
            status = ChangeTargs(element, [&](TargType& line) {
                lines[line.GetMasterRecNum()].push_back(line);
                return false;
            });
        }
    }
    for (auto& [recNum, naming] : lines) {
        MasterType header;
        if (header.Read(recNum) && !header.GetMemorized()) {
            found.push_back({header, std::move(naming)});
        }
    }
    std::ranges::sort(found, std::greater(), [](const Found& each) {
        return std::pair(each.header.GetDate(), each.header.GetRecNum());
    });
    return status;
}

struct Amounts {
    BalType home = BalCreate(BalType::positive, 0, 0), foreign = home;

    void Add(const TargType& line) {
        BalAddPtr(&home, line.GetAmount());
        BalAddPtr(&foreign, line.GetForeignAmount());
    }
    Amounts Negated() const { return {BalNegate(home), BalNegate(foreign)}; }
};

// What the transaction adds to the balance, as the chart of accounts shows that.
Amounts PostedTo(const CAbstractEdListElement& account, const Found& transaction) {
    Amounts sum;
    for (const TargType& line : transaction.lines) sum.Add(line);
    return GetATypeSign(account.GetAbstractType()) < 0 ? sum.Negated() : sum;
}

// The whole transaction for what its header names, and otherwise the part that the lines make up.
// Which way the money goes is told by the type of the transaction.
Amounts Concerned(const Found& transaction) {
    Amounts sum;
    if (transaction.lines.empty() || std::ranges::any_of(transaction.lines, &TargType::IsHeader)) {
        const std::vector<int> all = transaction.header.GetLines();
        if (TargType own; !all.empty() && own.Read(all.front())) sum.Add(own);
    } else {
        for (const TargType& line : transaction.lines) sum.Add(line);
    }
    return sum.home.IsNegative() ? sum.Negated() : sum;
}

std::string HomeText(const BalType& amount) {
    return AmountFormats::Of(HomeCurrencyId()).GetText(amount);
}

// Empty for a transaction in the home currency.
std::string ForeignText(const MasterType& header, const Amounts& amounts) {
    const ElementRef currency = header.GetCurrency();
    if (currency.GetRecNum() == 0 || amounts.foreign.IsZero() ||
        currency.GetRecNum() == HomeCurrencyId()) {
        return {};
    }
    char code[256] = "";
    EdListInstantiateClass(EdListTypeToList(currency.GetEdListType()), currency.GetRecNum(),
                           featurePlain)
        ->GetQualifiedNameForAuditTrail(code);
    return std::string(code) + " " +
           AmountFormats::Of(currency.GetRecNum()).GetText(amounts.foreign);
}

// Date, type and number, then the amounts and the running balance.
using Row = std::array<std::string, 6>;
constexpr std::size_t firstAmount = 3;

Row RowOf(const MasterType& header, const Amounts& amounts) {
    return {DateToString(header.GetDate()),
            Text(Strings::transactionTypes, header.GetViewType()),
            header.GetNumber(),
            HomeText(amounts.home),
            ForeignText(header, amounts),
            ""};
}

std::string Write(const std::vector<Row>& rows) {
    std::array<std::size_t, std::tuple_size_v<Row>> widths{};
    for (const Row& row : rows) {
        for (std::size_t i = 0; i < row.size(); ++i) widths[i] = std::max(widths[i], row[i].size());
    }
    std::string text;
    for (const Row& row : rows) {
        for (std::size_t i = 0; i < row.size(); ++i) {
            const std::string padding(widths[i] - row[i].size(), ' ');
            if (widths[i] != 0)
                text += (i < firstAmount ? row[i] + padding : padding + row[i]) + "  ";
        }
        text.erase(text.find_last_not_of(' ') + 1);
        text += "\n";
    }
    return text;
}

bool IsOpenOrder(const MasterType& header, TViewType view) {
    return header.GetViewType() == view && std::ranges::any_of(header.GetLines(), [](int recNum) {
               TargType line;
               return line.Read(recNum) && !line.GetManuallyClosed() &&
                      line.GetOpenQty().IsNonZero();
           });
}

bool IsIn(short report, const MasterType& header) {
    if (report == reportOfOpenPurchaseOrders) return IsOpenOrder(header, TVIEW_PURCHORD);
    if (report == reportOfOpenSalesOrders) return IsOpenOrder(header, TVIEW_SALESORDER);
    return report != reportOfEstimates || header.GetViewType() == TVIEW_ESTIMATE;
}

// Where names owe, and where they are owed, each with the sign by which lists show it.
std::map<int, int> FindSignsOfDebts() {
    std::map<int, int> signs;
    EdListTag* accounts = EdListTypeToList(OvEnumerations::EL_ACCNT);
    EdListCritTag criterion;
    for (const auto& [code, sign] :
         {std::pair{accntReceivable, 1}, std::pair{accntPayablesAndSalesTax, -1}}) {
        criterion.code = code;
        for (const int account : EdListGetMeeting(accounts, 0, criterion)) signs[account] = sign;
    }
    return signs;
}

// What the transaction adds to what its name owes or is owed.
BalType AddedToDebts(const Found& transaction, const std::map<int, int>& signs) {
    BalType sum = Amounts().home;
    const MasterType& header = transaction.header;
    if (header.GetPending() || nonPostingViews.Test(header.GetViewType())) return sum;
    for (const TargType& line : transaction.lines) {
        const auto sign = signs.find(line.GetAccnt().GetRecNum());
        if (sign == signs.end()) continue;
        BalAddPtr(&sum, sign->second < 0 ? BalNegate(line.GetAmount()) : line.GetAmount());
    }
    return sum;
}

// From the earliest transaction, which stands last.
void AddBalances(short report, const std::vector<Found>& found, std::vector<Row>& rows) {
    const bool isOfOrders =
        report == reportOfOpenPurchaseOrders || report == reportOfOpenSalesOrders;
    const std::map<int, int> signs = FindSignsOfDebts();
    BalType balance = Amounts().home;
    for (std::size_t at = found.size(); at-- > 0;) {
        BalAddPtr(&balance,
                  isOfOrders ? Concerned(found[at]).home : AddedToDebts(found[at], signs));
        rows[at].back() = HomeText(balance);
    }
}

void Show(const ElementRef& element, const char* name, short report, bool withBalance) {
    const auto shown = EdListInstantiateClass(EdListTypeToList(element.GetEdListType()),
                                              element.GetRecNum(), featurePlain);
    const Util::Status approved =
        ApproveDataEdListElement{ApproveDataEdListElement::showTransactions, shown.get()}
            .ApproveAll();
    if (approved.Failed()) {
        OVWarnMsgO(approved.GetMessage().c_str());
        return;
    }
    std::vector<Found> found;
    if (const Util::Status status = Find(FamilyOf(element, withBalance), found); status.Failed()) {
        OVWarnMsgO(status.GetMessage().c_str());
        return;
    }
    std::erase_if(found, [&](const Found& each) { return !IsIn(report, each.header); });
    const bool isAccount = element.GetEdListType() == OvEnumerations::EL_ACCNT;
    std::vector<Row> rows;
    for (const Found& each : found) {
        rows.push_back(RowOf(each.header, isAccount ? PostedTo(*shown, each) : Concerned(each)));
    }
    if (withBalance) AddBalances(report, found, rows);
    const std::string text = rows.empty() ? Text(Strings::reports, nothingFound) : Write(rows);
    ShowMessage({ScreenMessage::information,
                 Text(Strings::reports, heading, name),
                 text,
                 {ButtonText(buttonOK)},
                 0,
                 {}});
}

}  // namespace

void ShowTransactionsWith(const ElementRef& element, const char* name, short report) {
    Show(element, name, report, false);
}

void RptOrvaBal(short report, const CAbstractEdListElement*, EdListTag*, short,
                const CAbstractEdListElement* element) {
    Show(*element, element->GetName(), report, true);
}

void RptOrva(short report, const CAbstractEdListElement*, EdListTag*, short,
             const CAbstractEdListElement* element) {
    ShowTransactionsWith(*element, element->GetName(), report);
}

void RptSetMissingCheckAccount(const ElementRef& account) { missingCheckAccount = account; }

ElementRef RptTakeMissingCheckAccount() {
    return std::exchange(missingCheckAccount, ElementRef(OvEnumerations::EL_ACCNT));
}
