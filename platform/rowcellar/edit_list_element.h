// Rows of the company file's database that belong to a list element.
#pragma once

class RowcellarEditListElement {
  public:
    // Errors are shown through this procedure, each text once until it is called again.
    static void ResetErrorsSeenAndProvideMsgProc(void (*show)(const char* text));

  protected:
    static void ReportError(const char* text);
};
