#include "lists/payroll/payment_template_builder.h"

#include <tuple>

#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpitm.h"
#include "platform/wageworks/tax_table.h"

namespace {

class RulesTemplateBuilder final : public PaymentTemplateAbstractBuilder {
  public:
    RulesTemplateBuilder(const CCPayItem& item, std::string id)
        : PaymentTemplateAbstractBuilder(item), m_id(std::move(id)) {}

    PaymentTemplateTypeType GetPaymentTemplateType() const override { return templateRulesDefined; }
    std::string GetRulesPaymentTemplateID() const override { return m_id; }
    std::string GetTemplateName() const override { return m_id; }

  private:
    int Find() const override {
        int found = 0, damaged = 0;
        AnyElement<CPaymentTemplate>(0, [&](const CPaymentTemplate& each) {
            if (each.GetLikelyRulesID() == m_id) damaged = each.GetRecNum();
            return (found = each.GetRulesPaymentTemplateID() == m_id ? each.GetRecNum() : 0);
        });
        // A second one would be in the way when that is mended.
        return found ? found : damaged;
    }

    const std::string m_id;
};

class UserTemplateBuilder final : public PaymentTemplateAbstractBuilder {
  public:
    explicit UserTemplateBuilder(const CCPayItem& item) : PaymentTemplateAbstractBuilder(item) {}

    PaymentTemplateTypeType GetPaymentTemplateType() const override { return templateUserDefined; }
    std::string GetRulesPaymentTemplateID() const override { return {}; }

    // That of an item which is gone may have the name still.
    std::string GetTemplateName() const override {
        std::string name = m_item.GetName();
        CPaymentTemplate other;
        for (int number = 2; other.StringToItem(name.c_str(), searchExact, 0); ++number) {
            name = m_item.GetName() + (" " + std::to_string(number));
        }
        return name;
    }

  private:
    int Find() const override {
        const CPaymentTemplate& present = m_item.GetPaymentTemplate();
        return present.IsValid() && !present.IsGone() &&
                       present.GetPaymentTemplateType() == templateUserDefined
                   ? present.GetRecNum()
                   : 0;
    }
};

auto KindOf(const CCPayItem& tax) {
    return std::tuple(tax.GetPayItemType(), tax.GetSpecial(), tax.GetState(), tax.GetLocality());
}

}  // namespace

std::unique_ptr<PaymentTemplateAbstractBuilder> PaymentTemplateAbstractBuilder::GetInstance(
    const CCPayItem& item) {
    if (!item.GetTypeInfo().NeedsLiability()) return nullptr;
    const TaxLaw* law = FindTaxLaw(item.GetTaxLaw());
    std::string rulesID = law ? law->paymentTemplate : "";
    if (item.IsUnknownTax()) {
        const CPaymentTemplate& present = item.GetPaymentTemplate();
        const bool isThere = item.IsNotNew() && present.IsValid() && !present.IsGone();
        // Without any tables nobody can tell how taxes are paid.
        if (!isThere && !CTaxTable::GetTaxTable()) return nullptr;
        // An item that was another tax, or is a copy of one, has the template of that one.
        const bool isSameTax =
            isThere && KindOf(CCPayItem(item.GetRecNum(), featurePlain)) == KindOf(item);
        if (isSameTax) rulesID = present.GetLikelyRulesID();
    }
    if (rulesID.empty()) return std::make_unique<UserTemplateBuilder>(item);
    return std::make_unique<RulesTemplateBuilder>(item, rulesID);
}

ResultCode PaymentTemplateDirector::Fill(const PaymentTemplateAbstractBuilder& builder,
                                         CPaymentTemplate& made) {
    const std::string rulesID = builder.GetRulesPaymentTemplateID();
    for (const ResultCode result : {
             made.SetName(builder.GetTemplateName().c_str()),
             // Before the type: the tax tables vouch for the id, whatever rules are installed.
             made.SetRulesPaymentTemplateID(rulesID.c_str()),
             made.SetPaymentTemplateType(builder.GetPaymentTemplateType()),
             made.SetVendor(builder.m_item.GetTaxAuthority()),
             made.SetAgencyAccountNumber(builder.m_item.GetStateID()),
         }) {
        if (Result::Failed(result)) return result;
    }
    return Result::ok;
}

ResultCode PaymentTemplateDirector::RebuildPaymentTemplate(
    const PaymentTemplateAbstractBuilder& builder, CPaymentTemplate& blank) const {
    return builder.Find() == 0 ? Fill(builder, blank) : ListResult::nameExists;
}

ResultCode PaymentTemplateDirector::BuildPaymentTemplate(
    PaymentTemplateAbstractBuilder& builder) const {
    builder.m_template.SetRecNum(builder.Find());
    builder.m_isNew = builder.m_template.IsNotValid();
    if (!builder.m_isNew) return Result::ok;

    CPaymentTemplate made(newRecNum, featurePlain);
    if (const ResultCode result = Fill(builder, made); Result::Failed(result)) return result;
    if (!made.WriteToDisk()) return Result::fail;
    builder.m_template.SetRecNum(made.GetRecNum());
    return Result::ok;
}
