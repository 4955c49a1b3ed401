// Rows of the company file's database that belong to a list element.
#pragma once

#include "platform/basekit/status.h"

class RowcellarEditListElement {
  public:
    // Errors are shown through this procedure, each text once until it is called again.
    static void ResetErrorsSeenAndProvideMsgProc(void (*show)(const char* text));
    // Of the value with that label in the element of that name. A transaction may be under way, so
    // the error is shown after the current operation.
    static void ReportDecryptionError(const char* label, const char* name,
                                      const Util::Status& status);

  protected:
    static void ReportError(const char* text);
};
