/*
 * Shows items or customers in a modal table and hands back what was marked or entered. Fill must
 * run before the dialog opens: it walks the list, lets the caller's function admit and complete
 * each row, and picks the rows to show. The table and the boxes then edit the dialog's own members
 * directly. Only after OK are these copied to the caller, so cancelling leaves the caller's values
 * alone.
 */
#include "lists/pricing/price_rule_dialogs.h"

#include "lists/currency/currency_column.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/formsmith/amount_field.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/table_source.h"
#include "platform/rollbook/session.h"

namespace {

constexpr short pickerForm = 2097, overridesForm = 2098;
enum Object : short { table = 101, inactiveBox, subItemsBox };
enum : short { markColumn = 1, nameColumn, priceColumn, costColumn, ruleColumn, ownColumn };

// Serves both dialogs: Picker edits isMarked, Overrides edits own, and ChooseRows looks at both.
struct ElementRow {
    int recNum = 0;
    std::string name;
    bool isInactive = false;
    std::uint8_t isMarked = 0;
    BalType price = {}, cost = {}, byRule = {}, own = {};
};

// A table of elements. The inactive ones are in it on request, or when they are chosen already.
class ElementsDialog : public Dialog, public TableSource<ElementRow> {
  public:
    // `admit` must also set the mark or the own price, since ChooseRows uses these to keep chosen
    // inactive rows in view.
    template <class Element>
    void Fill(const std::function<bool(const Element&, ElementRow&)>& admit) {
        Element element(featurePlain);
        EdListRefreshList(element.GetList()).LogFailure();
        // Inactive elements are read as well, so that the box can bring them in later without
        // another pass through the list.
        EdListViewIter iter(element.GetList(), 0, withHidden, &element);
        for (bool more = iter.First(); more; more = iter.Next()) {
            ElementRow row{element.GetRecNum(), element.GetName(), element.GetIsHidden() != 0};
            // Walks up on a copy, because the iterator goes on using `element`. C under B under A
            // becomes "B:C" and then "A:B:C".
            for (Element above = element; above.GetIsSub();) {
                above.SetRecNum(above.GetParent().GetRecNum());
                row.name = above.GetName() + (":" + row.name);
            }
            if (admit(element, row)) rows.push_back(std::move(row));
        }
        // Has to wait until all rows are in, as a growing vector moves its rows and m_shown points
        // at them.
        ChooseRows();
    }

    std::vector<ElementRow> rows;
    std::uint8_t showsInactive = 0;

  private:
    int GetRowCount() override { return static_cast<int>(m_shown.size()); }
    ElementRow& RowAt(int row) override { return *m_shown[row]; }
    // Showing or hiding inactive rows changes the number of rows, so the table is set up anew. A
    // mark or a price needs nothing more here.
    void OnChanged(short object) override {
        if (object != inactiveBox) return;
        ChooseRows();
        TableReinit(m_table, true);
    }
    void ChooseRows() {
        m_shown.clear();
        for (ElementRow& row : rows) {
            // Judged whenever the rows are chosen: an inactive row marked meanwhile stays when the
            // box is cleared, and one unmarked goes.
            const bool isChosen = row.isMarked || !row.own.IsBlank();
            if (showsInactive || !row.isInactive || isChosen) m_shown.push_back(&row);
        }
    }

    // Points into `rows`, which must not grow or shrink while these are in use.
    std::vector<ElementRow*> m_shown;
};

class Picker final : public ElementsDialog {
  public:
    // Answers whether the person pressed OK. The bindings point at members, so those may have
    // changed even when it answers false.
    bool Run(FormWinTag* parent, const char* title, std::set<int>& marks) {
        m_title = title;
        if (RunModal(GetOVListsInstance(), pickerForm, parent,
                     {{table, static_cast<TableSourceBase*>(this)},
                      {inactiveBox, &showsInactive},
                      {subItemsBox, &withSubItems}}) != buttonOK) {
            return false;
        }
        marks.clear();
        // Goes through all rows, not just those shown. Marks of elements that Fill didn't admit
        // drop out.
        for (const ElementRow& row : rows) {
            if (row.isMarked) marks.insert(row.recNum);
        }
        return true;
    }

    bool offersSubItems = false;
    std::uint8_t withSubItems = 0;

  private:
    std::vector<FormBinding> GetColumns() override {
        return {{markColumn, Cell(&ElementRow::isMarked)}, {nameColumn, Cell(&ElementRow::name)}};
    }
    void OnReady() override {
        FormWinSetTitle(m_form, m_title);
        Show(m_form, offersSubItems, subItemsBox);
    }

    const char* m_title = "";
};

class Overrides final : public ElementsDialog {
  public:
    std::string ruleName;
    CCurrency currency{featurePlain};

  private:
    // Refuses a negative price with a warning; zero passes.
    static ResultCode CheckPrice(const ElementRow&, const BalType& price) {
        constexpr int isNegative = 1;
        if (!price.IsNegative()) return Result::ok;
        OVWarnMsgO(Util::TString(GetOVListsInstance(), overridesForm, isNegative).c_str());
        return Result::fail;
    }
    std::vector<FormBinding> GetColumns() override {
        return {
            {nameColumn, Cell(&ElementRow::name)},
            {priceColumn, Cell(&ElementRow::price)},
            {costColumn, Cell(&ElementRow::cost)},
            ShowInCurrency({ruleColumn, Cell(&ElementRow::byRule)}, GetFormat()),
            EnterInCurrency({ownColumn, Cell(&ElementRow::own, nullptr, CheckPrice)}, GetFormat())};
    }
    // Answers a function instead of a format, so the currency is asked when the format is needed.
    // It holds `this` and must not outlive the dialog.
    std::function<CurrencyFormat()> GetFormat() {
        return [this] { return currency.GetNumberFormat(); };
    }
    void OnAttached() override {
        if (!UsesCurrencies()) return;
        for (const short column : {priceColumn, costColumn, ruleColumn, ownColumn}) {
            // The item's own price and cost are titled with the home currency, the other two
            // columns with that of the rule.
            const bool isHome = column == priceColumn || column == costColumn;
            TitleWithCurrency(*m_table, column, m_table->Find(column)->caption,
                              isHome ? GetHomeCurrency() : currency);
        }
    }
    void OnReady() override {
        if (!ruleName.empty()) FormWinSetTitle(m_form, (m_form->title + ": " + ruleName).c_str());
    }
};

// Both the type of the item and the form of its sales price decide: an item priced in percent
// takes no rules.
bool TakesRules(const CItem& item) {
    return CItem::IsPriceRuleActiveForThisItemType(item.GetType()) &&
           !item.GetSalesPrice().IsPercentage();
}

}  // namespace

void PickItems(FormWinTag* parent, std::set<int>& marks, bool& withSubItems, bool& withInactive) {
    Picker picker;
    picker.offersSubItems = true;
    picker.withSubItems = withSubItems;
    picker.showsInactive = withInactive;
    picker.Fill<CItem>([&](const CItem& item, ElementRow& row) {
        row.isMarked = marks.contains(row.recNum);
        // An item marked earlier stays in the list even if it no longer takes rules, so that
        // pressing OK doesn't silently unmark it.
        return row.isMarked || TakesRules(item);
    });
    if (!picker.Run(parent, "Pick Items", marks)) return;
    withSubItems = picker.withSubItems;
    withInactive = picker.showsInactive;
}

void PickCustomers(FormWinTag* parent, std::set<int>& marks) {
    Picker picker;
    picker.Fill<CName>([&](const CName& name, ElementRow& row) {
        row.isMarked = marks.contains(row.recNum);
        // Names of other types are left out even when marked, and so leave `marks` on OK.
        return name.GetType() == OvEnumerations::NAME_CUSTOMER;
    });
    picker.Run(parent, "Pick Customers", marks);
}

// `admits` and `priceByRule` must be set beforehand, as calling an empty std::function throws.
short PriceOverridesForm::Run(FormWinTag* parent, const char* ruleName, const CCurrency& currency) {
    Overrides dialog;
    dialog.currency.SetRecNum(currency.GetRecNum());
    dialog.ruleName = ruleName;
    dialog.showsInactive = includesInactive;
    dialog.Fill<CItem>([&](const CItem& item, ElementRow& row) {
        // Tested first, so `priceByRule` is asked only about items that take rules and that the
        // caller admits.
        if (!TakesRules(item) || !admits(item)) return false;
        row.price = item.GetSalesPrice();
        row.cost = item.GetUnitCost();
        row.byRule = priceByRule(item);
        // The test keeps operator[] from adding an entry before the person has pressed OK.
        if (prices.contains(row.recNum)) row.own = prices[row.recNum];
        return true;
    });
    const short button = dialog.RunModal(
        GetOVListsInstance(), overridesForm, parent,
        {{table, static_cast<TableSourceBase*>(&dialog)}, {inactiveBox, &dialog.showsInactive}});
    if (button != buttonOK) return button;
    // Each listed item gets an entry, shown or not: with three items and one price entered, two
    // entries are without a price. Entries of items that weren't listed stay as they were.
    for (const ElementRow& row : dialog.rows) prices[row.recNum] = row.own;
    includesInactive = dialog.showsInactive;
    return button;
}
