/*
 * Builds the list of formats and copies one of them into a field's data type. The constructor
 * reads the model files from three folders, adds the built-in models whose ids are still absent,
 * and sorts. Since the first model with an id stays, the order of reading decides which one
 * counts. Trouble with a file's content is logged and costs models, but the constructor goes on to
 * the next file.
 */
#include "lists/customfields/cfformatmodels.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include <pugixml.hpp>

#include "lists/customfields/customfieldsdatatype.h"
#include "platform/basekit/codepage.h"
#include "platform/basekit/ops.h"
#include "platform/basekit/redirect_file.h"
#include "platform/basekit/trim.h"

using Util::Ops::Log;

namespace {

// GetByID returns the first one as a last resort, so that must remain any text. Being static, they
// outlive the lists.
const std::vector<CFFormatModel>& GetBuiltInModels() {
    const auto model = [](int id, const char* name, const char* text) {
        return CFFormatModel(id, 0, name, "^.*$", text, text);
    };
    static const std::vector<CFFormatModel> models = {
        model(CustomField::anyText, "Any text",
              "You can enter alphabet letters, numbers, and special characters here."),
        model(CustomField::pickOnly, "User's multi-choice list...",
              "Pick one of the specified values."),
        model(CustomField::pickOrText, "User's multi-choice list...",
              "Pick a specified value or enter something else."),
    };
    return models;
}

void LogDamage(const std::string& reason) {
    const std::string line = "Caught XML parsing exception, skipping file because of: " + reason;
    Log(Util::Ops::error, line);
    Log(Util::Ops::trace, line);
}

std::string GetText(const pugi::xml_node& node, const char* attribute) {
    std::string text;
    CodePage::FromUtf8(node.attribute(attribute).value(), text);
    return text;
}

// Reads as far as there are digits: "12a" gives 12, and "a" gives 0.
int ToNumber(const std::string& text) {
    return static_cast<int>(std::strtol(text.c_str(), nullptr, 10));
}

}  // namespace

bool CFFormatModel::operator==(const CFFormatModel& other) const {
    const auto isSame = [&](Util::TString CFFormatModel::*text) {
        return Util::EqualIgnoringCase((this->*text).c_str(), (other.*text).c_str());
    };
    return m_id == other.m_id && m_version == other.m_version && isSame(&CFFormatModel::m_name) &&
           isSame(&CFFormatModel::m_pattern) && isSame(&CFFormatModel::m_hint) &&
           isSame(&CFFormatModel::m_error);
}

CFFormatModelList::CFFormatModelList() {
    LoadModelFiles();
    // After the files, so that a file can replace a built-in model by using its id.
    for (const CFFormatModel& model : GetBuiltInModels()) {
        if (Find(model.GetID()) == end()) push_back(model);
    }
    std::sort(begin(), end());
}

CFFormatModelList::const_iterator CFFormatModelList::Find(int id) const {
    return std::find_if(begin(), end(), [&](const auto& model) { return model.GetID() == id; });
}

// The reference points into this list and must not be used after the list changes or goes. Any
// text is absent only if it was taken out after construction; then the static model stands in.
const CFFormatModel& CFFormatModelList::GetByID(int id) const {
    for (const int sought : {id, int{CustomField::anyText}}) {
        if (const auto found = Find(sought); found != end()) return *found;
    }
    Log(Util::Ops::error,
        "The custom field format collection should always have an item with ID 0");
    return GetBuiltInModels().front();
}

void CFFormatModelList::RemoveElementByID(int id) {
    if (const auto found = Find(id); found != end()) erase(found);
}

void CFFormatModelList::LoadModelFiles() {
    using namespace Util::ReDirectFile;
    for (const std::string& folder :
         {GetDirectoryFromId(userData), GetDirectoryFromId(commonData) + "/velmor/orvanta",
          GetDirectoryFromId(program)}) {
        const std::string path = folder + "/CustomFieldFormats.config";
        Log(Util::Ops::information, "Parsing file: " + path);
        // With an error code given, a path that can't be looked at counts as no file instead of
        // throwing.
        if (std::error_code error; std::filesystem::is_regular_file(path, error)) LoadModels(path);
    }
}

// A file that can't be parsed gives no models. A missing attribute ends the reading, but the
// models before it stay; an empty id, version or name costs just that one model.
void CFFormatModelList::LoadModels(const std::string& path) {
    Log(Util::Ops::trace, "Loading models from: " + path);
    pugi::xml_document document;
    if (const auto parsed = document.load_file(path.c_str()); !parsed) {
        return LogDamage(parsed.description());
    }
    pugi::xpath_node_set nodes = document.select_nodes("//model");
    // Document order matters: it decides which of two models with the same id stays, and which
    // ones come before a damaged one.
    nodes.sort();
    for (const pugi::xpath_node& found : nodes) {
        const pugi::xml_node node = found.node();
        for (const char* attribute : {"id", "version", "name", "pattern", "hint", "error"}) {
            // Only absence counts here; an empty pattern, hint or error is accepted.
            if (!node.attribute(attribute)) {
                return LogDamage(std::string("A model has no ") + attribute);
            }
        }
        const std::string id(Util::Trimmed(GetText(node, "id")));
        const std::string version(Util::Trimmed(GetText(node, "version")));
        const std::string name(Util::TrimmedRight(GetText(node, "name")));
        if (id.empty() || version.empty() || name.empty()) {
            Log(Util::Ops::error, "Model with id='" + id + "' ver='" + version + "' name='" + name +
                                      "' from file '" + path + "' not valid.");
        } else if (Find(ToNumber(id)) == end()) {
            emplace_back(ToNumber(id), ToNumber(version), name.c_str(),
                         GetText(node, "pattern").c_str(), GetText(node, "hint").c_str(),
                         GetText(node, "error").c_str());
        }
    }
}

void ApplyCustomFieldFormatModel(CustomFieldsDataType& type) {
    // A copy, since the list is gone at the end of this statement. The type id stays as it is,
    // even if it is unknown and the model is that of any text.
    const CFFormatModel model = CFFormatModelList().GetByID(type.GetTypeId());
    type.SetPattern(model.GetPattern());
    type.SetHintText(model.GetHintText());
    type.SetErrorText(model.GetErrorText());
    type.SetName(model.GetName());
    type.SetVersion(static_cast<short>(model.GetVersion()));
}
