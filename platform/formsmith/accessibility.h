// Whether the person uses a screen reader, which can't reach links: forms show buttons instead.
#pragma once

bool GlueIsAccessibiltyEnabled();
// For the application, before it opens forms.
void GlueSetAccessibilityEnabled(bool enabled);
