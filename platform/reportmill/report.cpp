/*
 * Lists the transactions that name an element as pages of text in columns. ShowReportOf checks the
 * right to the element, builds a Report, which settles the question for ElementHistory once, and
 * gives ShowReport a function that holds a copy of it. Each call of that function goes through the
 * history anew, skips to the place asked for and hands pages to `take` until that declines. Apart
 * from this, one variable keeps the account for the report of missing checks until it is fetched.
 */
#include "platform/reportmill/report.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "platform/choicebook/current_prefs.h"
#include "platform/entrymill/element_history.h"
#include "platform/formsmith/form.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/screen_report.h"
#include "platform/frontdesk/texts.h"
#include "platform/rollbook/criteria.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/notifications.h"
#include "platform/toolbench/account_criteria.h"
#include "platform/toolbench/amount_formats.h"
#include "platform/toolbench/dates.h"

namespace {

ElementRef missingCheckAccount(OvEnumerations::EL_ACCNT);

enum ReportText { heading = 1, nothingFound = 2 };

// Whether the user may see the element's transactions.
Util::Status MayBeShown(const ElementRef& element) {
    // Has to outlive the approval, which gets a bare pointer to it.
    const auto shown = EdListInstantiateClass(EdListTypeToList(element.GetEdListType()),
                                              element.GetRecNum(), featurePlain);
    return ApproveDataEdListElement{ApproveDataEdListElement::showTransactions, shown.get()}
        .ApproveAll();
}

// Whose transactions the report on an element shows: its own and those of its parts, as a
// customer's jobs, since lists show one balance for all. No transaction names a type; it stands for
// the names that have it.
ElementHistory::Question AskAbout(const ElementRef& element) {
    const OvEnumerations::EdListTypeType type = element.GetEdListType();
    EdListTag* list = EdListTypeToList(type);
    std::vector<int> family{element.GetRecNum()};
    // Without a cache the family is just the element itself.
    if (list->GetCache()) {
        for (const int part : list->GetCache()->GetDescendants(element.GetRecNum())) {
            // A part that the user may not see is left out without a message. Only the element
            // itself decides whether there is a report at all.
            if (MayBeShown(ElementRef(type, part)).Succeeded()) family.push_back(part);
        }
    }
    if (ElementHistory::MayName(type)) return {.list = type, .elements = family};
    ElementHistory::Question names{.list = OvEnumerations::EL_NAME, .elements = {}};
    // Each member of the family adds its names to the same list. When that fails for one, it is
    // logged and the others are still asked.
    for (const int recNum : family) {
        GetNaming(*EdListTypeToList(names.list),
                  *EdListInstantiateClass(list, recNum, featurePlain), names.elements)
            .LogFailure();
    }
    return names;
}

std::string HomeText(const BalType& amount) {
    return AmountFormats::Of(HomeCurrencyId()).GetText(amount);
}

// Empty for a transaction in the home currency.
std::string ForeignText(int currency, const BalType& amount) {
    // An amount of zero gives an empty text too. When no row has a foreign amount, the column
    // stays without width and Page leaves it out.
    if (currency == 0 || currency == HomeCurrencyId() || amount.IsZero()) return {};
    char code[256] = "";
    EdListInstantiateClass(EdListTypeToList(OvEnumerations::EL_CURRENCY), currency, featurePlain)
        ->GetQualifiedNameForAuditTrail(code);
    return std::string(code) + " " + AmountFormats::Of(currency).GetText(amount);
}

// Date, type and number, then the amounts and the running balance.
using Row = std::array<std::string, 6>;
// Columns 0 to 2 are aligned to the left, and 3 to 5 to the right, so that the amounts end below
// each other.
constexpr std::size_t firstAmount = 3;

// Holds the question and how to show the answer, but no rows, so a copy of it can serve any page
// later.
class Report {
  public:
    Report(const ElementRef& element, short report, bool withBalance)
        : m_question(AskAbout(element)),
          m_isAccount(m_question.list == OvEnumerations::EL_ACCNT),
          m_withBalance(withBalance) {
        m_question.onlyView = GetOnlyView(report);
        m_question.onlyOpenOrders =
            report == reportOfOpenPurchaseOrders || report == reportOfOpenSalesOrders;
        if (m_isAccount) {
            const auto account = EdListInstantiateClass(EdListTypeToList(m_question.list),
                                                        element.GetRecNum(), featurePlain);
            m_isNegated = GetATypeSign(account->GetAbstractType()) < 0;
        }
        // The accounts below are looked up only for a running balance.
        if (!withBalance) return;
        m_question.receivables = GetAccounts(accntReceivable);
        m_question.payables = GetAccounts(accntPayablesAndSalesTax);
    }

    void Read(std::size_t begin, std::size_t lines, const ScreenReport::Take& take) const {
        ElementHistory history(m_question);
        // Counts rows from the start of the whole report, the skipped ones included, so that
        // `take` learns where the next page begins.
        std::size_t place = 0;
        while (place < begin && history.Skip()) ++place;
        Page page;
        for (ElementHistory::Entry entry; history.Next(entry);) {
            page.Add(MakeRow(entry));
            ++place;
            // With `begin` at 100 and 50 lines, the first full page comes with place 150. Write
            // empties the page for the next rows. With 0 lines the numbers never meet, and all
            // rows come as one page at the end.
            if (page.rows.size() == lines && !take(page.Write(), place)) return;
        }
        // After an error the rows of the unfinished page are not handed on.
        if (history.GetStatus().Failed()) {
            // Place is 0 only when nothing was skipped or read, so this text can't follow behind a
            // last page that was just full.
            OVWarnMsgO(history.GetStatus().GetMessage().c_str());
        } else if (place == 0) {
            take(Text(Strings::reports, nothingFound), 0);
        } else if (!page.rows.empty()) {
            take(page.Write(), place);
        }
    }

  private:
    // Columns keep their width from page to page, unless one of them needs more.
    struct Page {
        std::vector<Row> rows;
        std::array<std::size_t, std::tuple_size_v<Row>> widths{};

        void Add(const Row& row) {
            for (std::size_t i = 0; i < row.size(); ++i) {
                widths[i] = std::max(widths[i], row[i].size());
            }
            rows.push_back(row);
        }
        std::string Write() {
            std::string text;
            // Takes the rows out and leaves none behind, while `widths` stays for the pages to
            // come.
            for (const Row& row : std::exchange(rows, {})) {
                for (std::size_t i = 0; i < row.size(); ++i) {
                    // Can't go below 0, since Add has widened the column for each row that it
                    // took.
                    const std::string padding(widths[i] - row[i].size(), ' ');
                    // A column that has been empty so far takes no room, not even the two spaces
                    // behind it.
                    if (widths[i] != 0)
                        text += (i < firstAmount ? row[i] + padding : padding + row[i]) + "  ";
                }
                // In a row of blanks the search stops at the line break before it; in the first
                // row npos + 1 is 0, and all of it goes.
                text.erase(text.find_last_not_of(' ') + 1);
                text += "\n";
            }
            return text;
        }
    };

    // Other report numbers, such as 0, give TVIEW_NONE. Estimates have a view of their own here,
    // but the constructor doesn't set onlyOpenOrders for them.
    static TViewType GetOnlyView(short report) {
        return report == reportOfOpenPurchaseOrders ? TVIEW_PURCHORD
               : report == reportOfOpenSalesOrders  ? TVIEW_SALESORDER
               : report == reportOfEstimates        ? TVIEW_ESTIMATE
                                                    : TVIEW_NONE;
    }

    static std::vector<int> GetAccounts(int code) {
        EdListCritTag criterion;
        criterion.code = code;
        return EdListGetMeeting(EdListTypeToList(OvEnumerations::EL_ACCNT), 0, criterion);
    }

    // An account shows what it gets as the chart of accounts does. Elsewhere the type of the
    // transaction tells which way the money goes, unless it adjusts an item.
    Row MakeRow(const ElementHistory::Entry& entry) const {
        const bool adjustsItem =
            m_question.list == OvEnumerations::EL_ITEM && entry.view == TVIEW_INVENTORYADJUST;
        // For an account, all rows are turned or none is. Elsewhere -50 is shown as 50, but an
        // item's adjustment of -50 keeps its minus.
        const bool isNegated =
            m_isAccount ? m_isNegated : entry.amount.IsNegative() && !adjustsItem;
        // The foreign amount is turned whenever the home amount is, so the two agree. The balance
        // is shown as it comes.
        const auto show = [&](const BalType& amount) {
            return isNegated ? BalNegate(amount) : amount;
        };
        return {DateToString(entry.date),
                Text(Strings::transactionTypes, entry.view),
                entry.number,
                HomeText(show(entry.amount)),
                ForeignText(entry.currency, show(entry.foreignAmount)),
                m_withBalance ? HomeText(entry.balance) : ""};
    }

    // Has to be declared before m_isAccount, whose initial value is read from it.
    ElementHistory::Question m_question;
    const bool m_isAccount, m_withBalance;
    bool m_isNegated = false;
};

void ShowReportOf(const ElementRef& element, const char* name, short report, bool withBalance) {
    if (const Util::Status approved = MayBeShown(element); approved.Failed()) {
        OVWarnMsgO(approved.GetMessage().c_str());
        return;
    }
    const Report made(element, report, withBalance);
    // The function takes a copy of `made`, so it doesn't depend on the local one, which ends with
    // this call.
    ShowReport({Text(Strings::reports, heading, name),
                [made](std::size_t begin, std::size_t lines, const ScreenReport::Take& take) {
                    made.Read(begin, lines, take);
                }});
}

}  // namespace

void ShowTransactionsWith(const ElementRef& element, const char* name, short report) {
    ShowReportOf(element, name, report, false);
}

// Here and in RptOrva only `report` and `element` are used, and `element` must not be null.
void RptOrvaBal(short report, const CAbstractEdListElement*, EdListTag*, short,
                const CAbstractEdListElement* element) {
    ShowReportOf(*element, element->GetName(), report, true);
}

void RptOrva(short report, const CAbstractEdListElement*, EdListTag*, short,
             const CAbstractEdListElement* element) {
    ShowTransactionsWith(*element, element->GetName(), report);
}

void RptSetMissingCheckAccount(const ElementRef& account) { missingCheckAccount = account; }

ElementRef RptTakeMissingCheckAccount() {
    // Puts an account without a record number in its place, which later calls get until another is
    // set.
    return std::exchange(missingCheckAccount, ElementRef(OvEnumerations::EL_ACCNT));
}
