// Modules of other makers that only note how they were called. The notes lie in the environment,
// where they outlast the module.
#include <cstdlib>
#include <string>

static void Note(const std::string& call) {
    const char* before = std::getenv("MODULE_CALLS");
    setenv("MODULE_CALLS", ((before ? before : "") + call + ';').c_str(), 1);
}

class CItem;
class FormObjTag;
class FormWinTag;

extern "C" {
void LaunchRecommendedProductsWPFUI(FormObjTag*, const char* data) {
    Note(std::string("launch ") + data);
}
void UpdateProductRecommendations(FormWinTag*, CItem*, unsigned char sharesData) {
    Note("update " + std::to_string(sharesData));
}
void CleanUpProductRecommendations() { Note("clean up"); }
void TrackAlternateVendorRelatedActivities(const char* activity) { Note(activity); }
}
