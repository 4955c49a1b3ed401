/*
 * Fetches one text from a module's parsed resources and converts it from UTF-8 to the 8-bit form.
 * The two loaders differ only in the kind they pass to Load, and a missing module, list or entry
 * ends in the same failed status, which ReportStatus can log.
 */
#include "platform/basekit/resource_manager.h"

#include <string>

#include <toml++/toml.h>

#include "platform/basekit/codepage.h"
#include "platform/basekit/ops.h"
#include "platform/basekit/resources.h"
#include "platform/basekit/result.h"
#include "platform/basekit/tstring.h"

namespace Util {
namespace {

Status Load(HINSTANCE module, const char* kind, int list, int entry, TString& text) {
    const toml::table* table = module ? module->Find(kind, list) : nullptr;
    // Keys are texts in TOML, so entry 3 is looked up as "3". A value that isn't a string counts
    // as missing.
    const auto found = table ? (*table)[std::to_string(entry)].value<std::string_view>()
                             : std::optional<std::string_view>();
    if (!found) {
        return Status(Result::fail, std::string("There is no entry ") + std::to_string(entry) +
                                        " in " + kind + " " + std::to_string(list) + ".");
    }
    std::string converted;
    // Characters without an 8-bit form arrive as question marks and don't make the load fail.
    CodePage::FromUtf8(*found, converted);
    text = converted.c_str();
    return {};
}

}  // namespace

Status ResourceManager::LoadIndexedString(HINSTANCE module, int list, int entry, TString& text) {
    return Load(module, "strings", list, entry, text);
}

Status ResourceManager::LoadPickListText(HINSTANCE module, int list, int value, TString& text) {
    return Load(module, "picklist", list, value, text);
}

ResourceManager& GetResourceManager() {
    static ResourceManager manager;
    return manager;
}

void LocalOps::ReportStatus(const Status& status) {
    if (status.Failed()) Ops::Log(Ops::error, status.GetMessage());
}

}  // namespace Util
