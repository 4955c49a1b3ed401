#include "lists/pricing/rules_of_element.h"

#include "lists/pricing/el_cpricerule.h"
#include "platform/formsmith/dialog.h"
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

bool Chooses(const CPriceRule& rule, int condition, const CAbstractEdListElement& element) {
    for (int value = 0; value < rule.GetEntityCount(condition); ++value) {
        if (rule.GetEntityId(condition, value) == element.GetRecNum()) return true;
    }
    const CAbstractEdListElement* parent = element.UseAbstractParent();
    return rule.GetHasSubItems(condition) && parent && parent->IsValid() &&
           Chooses(rule, condition, *parent);
}

bool MayApply(const CPriceRule& rule, const CAbstractEdListElement& element) {
    const bool isItem = element.GetEdListType() == OvEnumerations::EL_ITEM;
    for (int condition = 0; condition < rule.GetConditionCount(); ++condition) {
        if (rule.GetEntityTypeId(condition) ==
                (isItem ? PriceCondition::items : PriceCondition::customers) &&
            rule.GetEntityColumnId(condition) == PriceCondition::chosen &&
            !Chooses(rule, condition, element)) {
            return false;
        }
    }
    return true;
}

// The name of a quantity discount isn't meant for people.
Util::TString Title(const CPriceRule& rule) {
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
    CPriceRule rule(featurePlain);
    EdListViewIter rules(GetPriceRuleListPtr(), 0, withoutHidden, &rule);
    for (bool more = rules.First(); more; more = rules.Next()) {
        // A quantity discount is its item's alone.
        if ((rule.GetItemId() != 0 &&
             ElementRef(OvEnumerations::EL_ITEM, rule.GetItemId()) != ElementRef(m_element)) ||
            !MayApply(rule, m_element)) {
            continue;
        }
        dialog.rows.push_back(
            {Title(rule), rule.GetValueStr(), rule.GetFromDateStr(), rule.GetToDateStr()});
    }
    FormWinTag* parent = FormWinGetOpen().empty() ? nullptr : FormWinGetOpen().back();
    dialog.RunModal(GetOVListsInstance(), rulesForm, parent,
                    {{rulesTable, static_cast<TableSourceBase*>(&dialog)}});
}
