// Finds or makes the payment template of a payroll item. Taxes whose law names a template of the
// payment rules share that one; every other liability has a template of its own, whose schedule
// the company chooses.
#pragma once

#include <memory>
#include <string>

#include "lists/payroll/el_cpaymenttemplate.h"

class CCPayItem;

class PaymentTemplateAbstractBuilder {
  public:
    // Null for an item that is paid to nobody. The item outlives the builder.
    static std::unique_ptr<PaymentTemplateAbstractBuilder> GetInstance(const CCPayItem& item);
    virtual ~PaymentTemplateAbstractBuilder() = default;

    virtual PaymentTemplateTypeType GetPaymentTemplateType() const = 0;
    // Empty for a template of the company's own.
    virtual std::string GetRulesPaymentTemplateID() const = 0;
    virtual std::string GetTemplateName() const = 0;

    // Once it is built.
    const CPaymentTemplate& GetPaymentTemplate() const { return m_template; }
    bool IsPaymentTemplateNew() const { return m_isNew; }

  protected:
    explicit PaymentTemplateAbstractBuilder(const CCPayItem& item) : m_item(item) {}
    // The record number of the template if the list has it, else 0.
    virtual int Find() const = 0;

    const CCPayItem& m_item;

  private:
    friend class PaymentTemplateDirector;
    CPaymentTemplate m_template;
    bool m_isNew = false;
};

class PaymentTemplateDirector {
  public:
    // A template that is missing is written, with the item's agency and number.
    ResultCode BuildPaymentTemplate(PaymentTemplateAbstractBuilder& builder) const;
    // Makes a blank template the one that is missing. Fails when the list has it already.
    ResultCode RebuildPaymentTemplate(const PaymentTemplateAbstractBuilder& builder,
                                      CPaymentTemplate& blank) const;

  private:
    static ResultCode Fill(const PaymentTemplateAbstractBuilder& builder, CPaymentTemplate& made);
};
