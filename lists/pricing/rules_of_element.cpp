/*
 * Looks up the price rules for one list element and shows them as rows of finished text in a modal
 * dialog. DoModal gets the matching rules through FindRulesOf, loads each by its number, turns it
 * into four strings and runs the dialog last. RulesDialog is both the dialog and the source of its
 * table, so the rows have to be complete before RunModal starts to draw them.
 */
#include "lists/pricing/rules_of_element.h"

#include "lists/pricing/el_cpricerule.h"
#include "lists/pricing/priceruleexecuter.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/table_source.h"
#include "platform/toolbench/currency_format.h"

namespace {

enum : short {
    rulesForm = 1074,
    rulesTable = 101,
    nameColumn = 1,
    changeColumn,
    fromColumn,
    toColumn
};

// False when they can't be read.
bool FindRulesOf(const CAbstractEdListElement& element, PriceRuleItems& rules) {
    PriceRuleExecuter executer;
    const int recNum = element.GetRecNum();
    // Whatever isn't an item is looked up as a customer, so a caller should pass only an item or a
    // name.
    if (element.GetEdListType() != OvEnumerations::EL_ITEM) {
        return !Result::Failed(executer.GetPriceRuleResultsForCustomer(rules, recNum));
    }
    const auto type = static_cast<OvEnumerations::ItemTypeType>(element.GetAbstractType());
    return !Result::Failed(executer.GetPriceRuleResultsForItem(rules, recNum, type));
}

// The name of a quantity discount isn't meant for people.
Util::TString Title(const CPriceRule& rule) {
    // The text is built from entry 8 and the lowest quantity at which the discount starts, so a
    // rule that starts at 10 is titled by that 10. Other rules show their own name.
    constexpr int discountFrom = 8;
    if (rule.GetType() != PRICERULE_QUANTITY_DISCOUNT) return rule.GetName();
    return Text(Strings::quantityDiscounts, discountFrom,
                Money2Str(rule.GetQtyLow(), moneyForFiles))
        .c_str();
}

struct Row {
    Util::TString name, change, from, to;
};

struct RulesDialog final : Dialog, TableSource<Row> {
    void OnReady() override {
        FormWinSetTitle(m_form, (m_form->title + name).c_str());
        FormWinHideObj(m_form, buttonCancel);
    }
    int GetRowCount() override { return static_cast<int>(rows.size()); }
    Row& RowAt(int row) override { return rows[row]; }
    std::vector<FormBinding> GetColumns() override {
        return {{nameColumn, Cell(&Row::name)},
                {changeColumn, Cell(&Row::change)},
                {fromColumn, Cell(&Row::from)},
                {toColumn, Cell(&Row::to)}};
    }

    std::string name;
    std::vector<Row> rows;
};

}  // namespace

void CPriceRuleForEdlistDlg::DoModal() const {
    RulesDialog dialog;
    dialog.name = m_element.GetName();
    PriceRuleItems rules;
    // A failed lookup ends here with a warning. One that succeeds without finding rules still
    // opens the dialog, with an empty table.
    if (!FindRulesOf(m_element, rules)) return OVWarnMsgO("The price rules can't be read.");
    for (const PriceRuleItem& found : rules) {
        const CPriceRule rule(static_cast<int>(found.GetPriceRuleId()), featurePlain);
        dialog.rows.push_back(
            {Title(rule), rule.GetValueStr(), rule.GetFromDateStr(), rule.GetToDateStr()});
    }
    FormWinTag* parent = FormWinGetOpen().empty() ? nullptr : FormWinGetOpen().back();
    dialog.RunModal(GetOVListsInstance(), rulesForm, parent,
                    {{rulesTable, static_cast<TableSourceBase*>(&dialog)}});
}
