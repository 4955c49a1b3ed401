#include "platform/formsmith/amount_field.h"

#include "platform/basekit/bal_math.h"

namespace {

// A price may have fractions of a cent, but is no percentage.
constexpr int priceFormat = 32;

bool ReadValue(const FormValue& value, int format, const CurrencyFormat& currency, BalType& read) {
    const auto* text = std::get_if<std::string>(&value);
    return text && ReadAmount(*text, format, currency, read);
}

// The usual hint has an example, which this format may not read.
short GetAmountHint(const CurrencyFormat& format) {
    constexpr short ownFormatHint = 10;
    BalType read;
    const std::string example = Money2Str(BalCreate(BalType::positive, 1, 25));
    return format.ReadText(example.c_str(), 0, read) ? FieldHint(read, 0) : ownFormatHint;
}

class AmountField final : public FormField {
  public:
    AmountField(BalType& amount, const CurrencyFormat& format)
        : m_amount(amount), m_currency(format) {}

    Type GetType() const override { return Type::amount; }
    FormValue Get() override { return m_currency.GetText(m_amount); }
    bool CanHold(const FormValue& value) override {
        BalType read;
        return ReadValue(value, m_format, m_currency, read);
    }
    short GetHint() override { return GetAmountHint(m_currency); }
    ResultCode Set(const FormValue& value, const Accept& accepts, CBFunctor0) override {
        BalType read;
        if (!ReadValue(value, m_format, m_currency, read) || (accepts && !accepts(&read)))
            return Result::fail;
        m_amount = read;
        return Result::ok;
    }
    void Advise(CBFunctor0) override {}
    void Unadvise(CBFunctor0) override {}

  private:
    BalType& m_amount;
    const CurrencyFormat m_currency;
};

// Stands between a person and a field that has the usual format.
class AmountInCurrency final : public FormField {
  public:
    AmountInCurrency(std::shared_ptr<FormField> amount, std::function<CurrencyFormat()> getFormat,
                     bool isEditable)
        : m_amount(std::move(amount)),
          m_getFormat(std::move(getFormat)),
          m_isEditable(isEditable) {}

    Type GetType() const override { return Type::amount; }
    FormValue Get() override {
        const std::string usual = std::get<std::string>(m_amount->Get());
        BalType amount;
        return ReadField(usual, rateFormat, amount) ? m_getFormat().GetText(Signed(amount)) : usual;
    }
    bool CanHold(const FormValue& value) override {
        BalType read;
        return m_isEditable && ReadValue(value, m_format, m_getFormat(), read);
    }
    short GetHint() override { return GetAmountHint(m_getFormat()); }
    ResultCode Set(const FormValue& value, const Accept& accepts, CBFunctor0 sender) override {
        BalType read;
        if (!m_isEditable || !ReadValue(value, m_format, m_getFormat(), read)) return Result::fail;
        m_amount->m_format = m_format;
        return m_amount->Set(WriteField(Signed(read), 0), accepts, sender);
    }
    void Advise(CBFunctor0 listener) override { m_amount->Advise(listener); }
    void Unadvise(CBFunctor0 listener) override { m_amount->Unadvise(listener); }

  private:
    BalType Signed(const BalType& amount) const {
        return m_format & negatedFormat && amount.IsNonZero() ? BalNegate(amount) : amount;
    }

    const std::shared_ptr<FormField> m_amount;
    const std::function<CurrencyFormat()> m_getFormat;
    const bool m_isEditable;
};

FormBinding InCurrency(FormBinding amount, std::function<CurrencyFormat()> getFormat,
                       bool isEditable) {
    amount.makeField = [=, makeField = amount.makeField](void* const& data) {
        return std::make_shared<AmountInCurrency>(makeField(data), getFormat, isEditable);
    };
    return amount;
}

}  // namespace

bool ReadAmount(const std::string& text, int format, const CurrencyFormat& currency,
                BalType& amount) {
    std::uint8_t form = 0;
    if (format & quantityFormat) form = BalType::quantity;
    const bool isRate = format & rateFormat, hasFractions = format & (rateFormat | priceFormat);
    if (format & percentageFormat || (isRate && text.ends_with('%'))) form = BalType::percentage;
    if (currency.ReadText(text.c_str(), form, amount)) return true;
    BalType price, inBooks;
    if (!hasFractions || form != 0 || !currency.ReadText(text.c_str(), BalType::quantity, price)) {
        return false;
    }
    price = InCentsIfExact(price);
    const bool hasFractionsOfCent = price.flags & BalType::quantity;
    // 3.450 is 3.45, but 12.500 in another currency may have been meant as the books write it.
    if (!hasFractionsOfCent && String2Bal(text.c_str(), 0, inBooks)) return false;
    amount = price;
    return true;
}

FormBinding ShowInCurrency(FormBinding amount, std::function<CurrencyFormat()> getFormat) {
    return InCurrency(std::move(amount), std::move(getFormat), false);
}

FormBinding EnterInCurrency(FormBinding amount, std::function<CurrencyFormat()> getFormat) {
    return InCurrency(std::move(amount), std::move(getFormat), true);
}

FormBinding BindAmount(int object, BalType* amount, const CurrencyFormat& format) {
    FormBinding binding(object, amount);
    binding.makeField = [=](void* const&) {
        return std::make_shared<AmountField>(*amount, format);
    };
    return binding;
}
