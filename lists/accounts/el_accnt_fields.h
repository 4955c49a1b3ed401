// The field dictionary of accounts.
#pragma once

#include "lists/accounts/el_caccnt.h"

class ElAccntComponent final : public ListComponent<CAccnt> {
  public:
    explicit ElAccntComponent(EdListTag* list) : ListComponent(list, 11) {}

    // Whether only a company with several currencies has a use for the field.
    static bool IsAboutCurrencies(std::int64_t field);

    bool InitEntries() override;
    std::unique_ptr<PickListTag> GetPickList(short field) override;
    void GetString(short field, long flags, DictDefFormatType format, const void* record,
                   int recNum, Bucket* bucket) override;
    void GetString(short field, long flags, DictDefFormatType format, int recNum,
                   Bucket* bucket) override {
        GetString(field, flags, format, nullptr, recNum, bucket);
    }
};
