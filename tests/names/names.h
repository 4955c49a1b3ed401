// A company file to which names are added.
#pragma once

#include "lists/currency/el_ccurrency.h"
#include "lists/names/el_cname.h"
#include "platform/toolbench/dates.h"
#include "tests/lists/lists.h"

using namespace OvEnumerations;

// Gives tests short ways to add names and currencies and to switch a company to several
// currencies. AddName builds on NewName and saves, so its record number can serve at once as the
// parent of another name. Failures are reported as test expectations, and the functions still
// return.
class NamesTest : public ListTest {
  protected:
    static int AddName(const char* text, NameTypeType type = NAME_CUSTOMER, int parent = 0) {
        const auto name = NewName(text, type);
        // A parent of 0 means that the name stands on its own.
        if (parent) name->SetParent(CName(parent, featurePlain));
        EXPECT_EQ(name->Save(), Result::ok) << text;
        return name->GetRecNum();
    }
    // Not saved yet.
    static std::unique_ptr<CName> NewName(const char* text, NameTypeType type = NAME_CUSTOMER,
                                          FeatureType feature = featurePlain) {
        auto name = std::make_unique<CName>(0, feature);
        name->SetName(text);
        name->SetType(type);
        // Employees get the text as their last name too.
        if (type == NAME_EMPLOYEE) name->SetLast(text);
        return name;
    }
    static CCurrency AddCurrency(const char* code) {
        CCurrency currency(0, featurePlain);
        currency.SetName(code);
        currency.SetCode(code);
        currency.SetIsUserDefinedCurrency(true, {});
        EXPECT_EQ(currency.Save(), Result::ok);
        return currency;
    }
    // From then on the company uses several currencies.
    static void UseCurrencies(const CCurrency& home) {
        Prefer([&](PrefsTag& preferences) {
            preferences.SetUseMultiCurrency(true);
            preferences.SetHomeCurrency(home);
        });
    }
    struct TwoCurrencies {
        CCurrency home, foreign;
    };
    static TwoCurrencies UseCurrencies() {
        // Both currencies are saved before the preferences refer to one as home.
        const TwoCurrencies added{AddCurrency("QAA"), AddCurrency("QAB")};
        UseCurrencies(added.home);
        return added;
    }
    static CName Named(int recNum) { return CName(recNum, featurePlain); }
    // Whole units of the currency, not cents.
    static BalType Money(int whole) { return BalCreate(BalType::positive, whole, 0); }
    static DateType32 Today(int days = 0) { return DateAdd(GetSystemDate(), days); }
};

// Counts how often it is called. The functor holds the address of this object, so the listener has
// to stay in place as long as something may call it.
struct Listener {
    void Hear() { ++heard; }
    operator CBFunctor0() { return {this, &Listener::Hear}; }
    int heard = 0;
};
