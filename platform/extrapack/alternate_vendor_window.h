// The window in which a person keeps the alternate vendors of an item. The application shows it.
#pragma once

#include <functional>
#include <string>

#include "platform/formsmith/outside_panel.h"

class CAltVendorWindowLaunch : public WPFContainerFormShared {
  public:
    using Viewer = std::function<void(const CAltVendorWindowLaunch& window)>;
    static void SetViewer(Viewer viewer);

    // Item and vendor are record numbers, the vendor 0 for none. Without a viewer a person hears
    // that there is no such window.
    static void LaunchAlternateVendorSelectionWindow(FormWinTag* parent, int item, const char* name,
                                                     const char* description, int preferredVendor);

    using WPFContainerFormShared::WPFContainerFormShared;

    int m_item = 0;
    std::string m_name, m_description;
    int m_preferredVendor = 0;
};
