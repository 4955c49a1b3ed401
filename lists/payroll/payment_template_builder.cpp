/*
 * Decides which payment template a payroll item gets, then finds or makes it. GetInstance chooses
 * between a builder for a template that the payment rules name and one for a template of the
 * item's own; the builder supplies id, type and name and looks for a present record. The director
 * asks Find first and fills a template only when there is none. BuildPaymentTemplate also writes
 * it and leaves the result in the builder, while RebuildPaymentTemplate fills one that the caller
 * holds and leaves the writing to the caller.
 */
#include "lists/payroll/payment_template_builder.h"

#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpitm.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/session.h"
#include "platform/wageworks/tax_table.h"

using namespace OvEnumerations;

namespace {

bool IsThere(const CPaymentTemplate& paidBy) { return paidBy.IsValid() && !paidBy.IsGone(); }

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
        // An exact id wins over a merely likely one, so the likely match is only remembered. The
        // lambda answers with the record number it has just put into found; another element
        // visited after a match would set found back to 0, so the search has to end there.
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
        // Counts up until no template has the name: if "Tax" and "Tax 2" are taken, the result is
        // "Tax 3". Each try starts from the item's own name, so the numbers don't pile up.
        for (int number = 2; other.StringToItem(name.c_str(), searchExact, 0); ++number) {
            name = m_item.GetName() + (" " + std::to_string(number));
        }
        return name;
    }

  private:
    int Find() const override {
        // Only the item's present template counts, not one of the same name. An item that still
        // has a rules template therefore gets 0 here, and a template of its own is made.
        const CPaymentTemplate& present = m_item.GetPaymentTemplate();
        return IsThere(present) && present.GetPaymentTemplateType() == templateUserDefined
                   ? present.GetRecNum()
                   : 0;
    }
};

// Other tax tables may know the law of such a tax. Until they are there, the template that it had
// before the edit tells how it is paid, unless it was another tax then.
std::string GetRulesIDOfUnknown(const CCPayItem& tax) {
    const CCPayItem::KeptEdit edit = tax.KeepEdit();
    // An empty id sends GetInstance on to the template of the item's own.
    if (edit.before.GetKind() != edit.after.GetKind()) return "";
    const CPaymentTemplate paidBy(edit.before.paymentTemplate, featurePlain);
    return IsThere(paidBy) ? paidBy.GetLikelyRulesID() : "";
}

}  // namespace

std::unique_ptr<PaymentTemplateAbstractBuilder> PaymentTemplateAbstractBuilder::GetInstance(
    const CCPayItem& item) {
    if (!item.GetTypeInfo().NeedsLiability()) return nullptr;
    const TaxLaw* law = FindTaxLaw(item.GetTaxLaw());
    // The law decides whenever it is found, even if its template is empty; the template from
    // before the edit is asked only for an unknown tax without a law.
    const std::string rulesID = law                   ? law->paymentTemplate
                                : item.IsUnknownTax() ? GetRulesIDOfUnknown(item)
                                                      : "";
    if (!rulesID.empty()) return std::make_unique<RulesTemplateBuilder>(item, rulesID);
    // Without the tables nobody can tell how their taxes are paid, but what they have stays.
    const bool keepsItsOwn = item.IsNotNew() && IsThere(item.GetPaymentTemplate());
    if (item.IsTaxUniqueForPlace() && !CTaxTable::GetTaxTable() && !keepsItsOwn) return nullptr;
    return std::make_unique<UserTemplateBuilder>(item);
}

ResultCode PaymentTemplateDirector::Fill(const PaymentTemplateAbstractBuilder& builder,
                                         CPaymentTemplate& made) {
    const std::string rulesID = builder.GetRulesPaymentTemplateID();
    // The braces guarantee that the setters run from top to bottom, which the id before the type
    // depends on. All of them run before the first result is looked at, so a failure leaves the
    // template partly filled, and the earliest failed result is the one returned.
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
    // Points the builder at what Find returns, so the flag for a new template always matches the
    // latest search.
    const auto isThere = [&] {
        builder.m_template.SetRecNum(builder.Find());
        builder.m_isNew = builder.m_template.IsNotValid();
        return !builder.m_isNew;
    };
    if (isThere()) return Result::ok;

    // Another user may have just made it, or be about to.
    DBMgr::DMTransactionHelper transaction;
    if (!CPaymentTemplate::Succeeded(transaction.GetStatus()) ||
        !CPaymentTemplate::Succeeded(EdListRefreshList(GetPaymentTemplateListPtr()))) {
        return Result::fail;
    }
    // The first search ran outside the transaction and on a list that may have been stale. Without
    // this second one, two users could each add the same template.
    if (isThere()) return Result::ok;
    CPaymentTemplate made(newRecNum, featurePlain);
    if (const ResultCode result = Fill(builder, made); Result::Failed(result)) return result;
    if (!made.WriteToDisk() || !CPaymentTemplate::Succeeded(transaction.Commit())) {
        return Result::fail;
    }
    // The builder gets the record only after the commit has succeeded. Its flag is still set from
    // the search that found nothing, so the caller can tell that the template was just made.
    builder.m_template.SetRecNum(made.GetRecNum());
    return Result::ok;
}
