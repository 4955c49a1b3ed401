#include "platform/formsmith/accessibility.h"

namespace {

bool isEnabled = false;

}  // namespace

bool GlueIsAccessibiltyEnabled() { return isEnabled; }
void GlueSetAccessibilityEnabled(bool enabled) { isEnabled = enabled; }
