#include "platform/entryline/sales_tax_returns.h"

SalesTaxReturnCollection::SalesTaxReturnCollection() {
    m_returns[generalForm] = {
        {1, "1", "Total sales", false},
        {2, "2", "Tax collected on sales", true},
        {3, "3", "Adjustments to the tax collected", true},
        {4, "4", "Total tax collected", false},
        {5, "5", "Tax paid on purchases", true},
        {6, "6", "Adjustments to the tax paid", true},
        {7, "7", "Net tax", false},
    };
}

SalesTaxReturnCollection& SalesTaxReturnCollection::GetInstance() {
    static SalesTaxReturnCollection instance;
    return instance;
}

const SalesTaxReturnCollection::Return* SalesTaxReturnCollection::FindReturn(short form) const {
    const auto found = m_returns.find(form);
    return found == m_returns.end() ? nullptr : &found->second;
}

const SalesTaxReturnLine* SalesTaxReturnCollection::FindLine(short number) const {
    for (const auto& [form, lines] : m_returns) {
        for (const SalesTaxReturnLine& line : lines) {
            if (line.number == number) return &line;
        }
    }
    return nullptr;
}

std::map<short, std::string> SalesTaxReturnCollection::GetDisplayNames() const {
    return {{generalForm, "Sales Tax Return"}};
}
