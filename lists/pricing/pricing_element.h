// What the elements of price levels, billing rate levels and price rules do alike. A class lists
// the words that it has for result codes in `results`.
#pragma once

#include "frame/empty_list.h"
#include "frame/registry.h"

template <class Derived, class Record, class Row, EdListTag* (*list)()>
class PricingElement : public WindowlessElement<Derived, Record, Row, list> {
    using Base = WindowlessElement<Derived, Record, Row, list>;

  public:
    using Base::Base;

    // A new element has the values of a new record, which aren't those of an empty row.
    bool ReadFromDiskIfNecessary() const override {
        if (this->IsNew()) this->ReadFromDisk();
        return Base::ReadFromDiskIfNecessary();
    }
    ResultCode SetDataBeforeValidate() override {
        const ResultCode result = Base::SetDataBeforeValidate();
        TrimLeadingSpaces(this);
        return result;
    }
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override {
        return Base::GetErrorStringForResult(code, text, helpAnchor, focusObject) ||
               FindResultText(Derived::results, code, text, helpAnchor, focusObject);
    }
    bool VerifyData(unsigned char*, unsigned char fix, std::uint64_t,
                    UList<VerifyIfcType>* clients) override {
        return !VerifyClients(clients, verifyRecord, list(), fix, this->GetDiskDataPtr());
    }
};
