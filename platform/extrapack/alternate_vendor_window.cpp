#include "platform/extrapack/alternate_vendor_window.h"

#include <utility>

#include "platform/formsmith/messages.h"

static CAltVendorWindowLaunch::Viewer installed;

void CAltVendorWindowLaunch::SetViewer(Viewer viewer) { installed = std::move(viewer); }

void CAltVendorWindowLaunch::LaunchAlternateVendorSelectionWindow(FormWinTag* parent, int item,
                                                                  const char* name,
                                                                  const char* description,
                                                                  int preferredVendor) {
    if (!installed) return OVInfoMsgO("Alternate vendors can't be edited in this program.");
    CAltVendorWindowLaunch window(parent);
    window.m_item = item;
    window.m_name = name;
    window.m_description = description;
    window.m_preferredVendor = preferredVendor;
    installed(window);
}
