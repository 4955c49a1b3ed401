// The window in which a person designs a template: its name, the title of the form, and which
// fields stand on it.
#pragma once

#include <memory>

#include "platform/basekit/status.h"
#include "platform/layoutsmith/form_style.h"

class Customization {
  public:
    // Takes the layout over. Without one, the template's own is customised.
    Customization(const char* kind, FormWinTag*, const CAbstractEdListElement& style,
                  OvEnumerations::CustomFormType form, FormWinTag* parent, CFormStyle* layout);

    // Returns after the window was closed.
    Util::Status DoCustomization();

  private:
    std::unique_ptr<CFormStyle> m_style;
    FormWinTag* m_parent;
};
