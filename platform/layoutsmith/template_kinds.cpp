/*
 * Turns what happens to templates into short texts for the usage log and hands the upload of
 * templates to a command. The tracking methods all pass through Track, which does nothing when no
 * tracking service is installed.
 */
#include "platform/layoutsmith/template_kinds.h"

#include <string>

#include "platform/commandhub/command.h"
#include "platform/eventtally/functions.h"
#include "platform/layoutsmith/form_type.h"

namespace {

void Track(const char* source, const std::string& event) {
    if (TrackingServiceInterface* service = GetInstalledTrackingService()) {
        // The text joins source and event, as in "Templates: " followed by the event and its
        // number.
        service->LogEvent(TrackingServiceInterface::usage,
                          (std::string(source) + ": " + event).c_str(), 0);
    }
}

}  // namespace

void CPaymentReceiptStyle::TrackPaymentReceiptStyleData(const char* event, int formType) {
    Track("Templates", std::string(event) + " " + std::to_string(formType));
}
void CPaymentReceiptStyle::TrackCustomTemplateStyleData(int result, const char* window) {
    Track("Templates", std::string(window) + " " + std::to_string(result));
}
void CBillPaymentStyle::TrackBillPaymentStyleData(const char* event, const char* place,
                                                  const char* more) {
    Track("Bill payment templates", std::string(event) + " " + place + " " + more);
}
void CBillPaymentStyle::TrackCustomTemplateStyleData(int result, const char* window) {
    Track("Bill payment templates", std::string(window) + " " + std::to_string(result));
}

// A bill payment template logs two events: the general one with form type 9, then its own under
// the other source.
void TrackStyleEvent(const char* event, const char* billPaymentEvent, int formType) {
    CPaymentReceiptStyle::TrackPaymentReceiptStyleData(event, formType);
    if (formType == OvEnumerations::CF_BILL_PAYMENT) {
        CBillPaymentStyle::TrackBillPaymentStyleData(billPaymentEvent, "TEMPLATE_LIST", "");
    }
}

// The arguments are unused and the callback isn't called; a failure is only logged, so the caller
// doesn't learn of it.
void UploadTemplates(void (*)(), const char*, const char*) {
    ExecuteCommandInCurrentContext("ovw:upload_templates").LogFailure();
}
