#include "platform/formsmith/amount_field.h"

namespace {

class AmountField final : public FormField {
  public:
    AmountField(BalType& amount, const CurrencyFormat& format)
        : m_amount(amount), m_currency(format) {}

    Type GetType() const override { return Type::amount; }
    FormValue Get() override { return m_currency.GetText(m_amount); }
    bool CanHold(const FormValue& value) override {
        BalType read;
        return ReadAmount(value, read);
    }
    // The usual hint has an example, which this format may not read.
    short GetHint() override {
        constexpr short ownFormatHint = 10;
        BalType read;
        return m_currency.ReadText("1.25", 0, read) ? FieldHint(m_amount, m_format) : ownFormatHint;
    }
    ResultCode Set(const FormValue& value, const Accept& accepts, CBFunctor0) override {
        BalType read;
        if (!ReadAmount(value, read) || (accepts && !accepts(&read))) return Result::fail;
        m_amount = read;
        return Result::ok;
    }
    void Advise(CBFunctor0) override {}
    void Unadvise(CBFunctor0) override {}

  private:
    bool ReadAmount(const FormValue& value, BalType& read) const {
        const auto* text = std::get_if<std::string>(&value);
        return text && m_currency.ReadText(text->c_str(), 0, read);
    }

    BalType& m_amount;
    const CurrencyFormat m_currency;
};

class ShownAmount final : public FormField {
  public:
    ShownAmount(std::shared_ptr<FormField> amount, std::function<CurrencyFormat()> getFormat)
        : m_amount(std::move(amount)), m_getFormat(std::move(getFormat)) {}

    Type GetType() const override { return Type::amount; }
    FormValue Get() override {
        const std::string usual = std::get<std::string>(m_amount->Get());
        BalType amount;
        return String2Bal(usual.c_str(), 0, amount) ? m_getFormat().GetText(amount) : usual;
    }
    bool CanHold(const FormValue&) override { return false; }
    ResultCode Set(const FormValue&, const Accept&, CBFunctor0) override { return Result::fail; }
    void Advise(CBFunctor0 listener) override { m_amount->Advise(listener); }
    void Unadvise(CBFunctor0 listener) override { m_amount->Unadvise(listener); }

  private:
    const std::shared_ptr<FormField> m_amount;
    const std::function<CurrencyFormat()> m_getFormat;
};

}  // namespace

FormBinding ShowInCurrency(FormBinding amount, std::function<CurrencyFormat()> getFormat) {
    amount.makeField = [makeField = amount.makeField, getFormat](void* const& data) {
        return std::make_shared<ShownAmount>(makeField(data), getFormat);
    };
    return amount;
}

FormBinding BindAmount(int object, BalType* amount, const CurrencyFormat& format) {
    FormBinding binding(object, amount);
    binding.makeField = [=](void* const&) {
        return std::make_shared<AmountField>(*amount, format);
    };
    return binding;
}
