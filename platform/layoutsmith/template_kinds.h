// The two youngest kinds of templates: whether people have them, and the usage events of templates.
// Where nothing is tracked, nothing is logged.
#pragma once

class CPaymentReceiptStyle {
  public:
    // As the application sets them for its edition.
    static inline bool s_isEnabled = true, s_hasDownloads = false;

    static bool IsFeatureEnabled() { return s_isEnabled; }
    static bool IsDownloadTemplatesDisabled() { return !s_hasDownloads; }
    // The event of a template of that kind; -1 where no kind has been chosen.
    static void TrackPaymentReceiptStyleData(const char* event, int formType);
    // How a window with templates was closed.
    static void TrackCustomTemplateStyleData(int result, const char* window);
};

class CBillPaymentStyle {
  public:
    static inline bool s_isEnabled = true;

    static bool IsFeatureEnabled() { return s_isEnabled; }
    static void TrackBillPaymentStyleData(const char* event, const char* place, const char* more);
    static void TrackCustomTemplateStyleData(int result, const char* window);
};

// An event of the list of templates, which bill payments call by a name of their own.
void TrackStyleEvent(const char* event, const char* billPaymentEvent, int formType);

// Has the application send the company's templates to the page from which others download them.
void UploadTemplates(void (*callback)(), const char*, const char*);
