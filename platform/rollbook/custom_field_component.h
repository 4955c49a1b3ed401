// The custom fields of a dictionary, as a component beside the list's own. Field 1 is the first
// custom field, and so on. All are declared, once; what they are called and which of them are in
// use is looked up when somebody asks, so the component follows the company's definitions.
#pragma once

#include "platform/rollbook/dictionary.h"

class ElCustomFieldsComponent : public CElComponent {
  public:
    // `values` is the record's array of `count` texts. `view` is that whose slots say which of them
    // are in use (custom_field_tables.h), and `slots` how many of those count.
    ElCustomFieldsComponent(int dictId, EdListTag* list, short view, DictPlace values, int count,
                            int slots = 12);

    bool InitEntries() override { return true; }
    // False without the dictionary to which it belongs.
    bool InitCustomFieldsComponent(short slots) override;
    bool FieldIsUsedRuntime(short field, short context) override;
    void** GetDictionaryCacheForElement(int recNum, long* modTime) override {
        return GetCacheAtEndOfRow(recNum, modTime);
    }
    short GetView() const override { return m_view; }
    std::string GetLabel(short field) const override;

  private:
    bool ElDictInitCustomFields();

    const short m_view;
    const DictPlace m_values;
    const int m_count;
    short m_slots = 0;
};
