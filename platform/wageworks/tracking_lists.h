// The kinds of W-2 tracking, as people read them and choose among them.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "platform/formsmith/pick_list.h"
#include "platform/wageworks/tax_tracking.h"

class CW2TrackTypeList {
  public:
    // Empty for a tracking that the tax tables don't have.
    static std::string GetW2NameForType(W2TrackingTypeType tracking);
    // Those for a type of payroll items, or with -1 all. Null without tax tables.
    static std::unique_ptr<PickListTag> BuildW2TrackingPickList(int itemType);
};

// Keeps those pick lists, so that each is built once.
class CPayItemTaxTrackingList {
  public:
    static CPayItemTaxTrackingList& Instance();
    static void Destroy();
    std::shared_ptr<PickListTag> GetPickList(int itemType);

  private:
    std::map<int, std::shared_ptr<PickListTag>> m_lists;
};
