/*
 * Finds a resource by kind and number in the TOML files embedded in a module. The first lookup
 * parses the files and builds an index of their tables; later ones only search it. A file that
 * can't be parsed is reported and left out, and the others stay usable.
 */
#include "platform/basekit/resources.h"

#include <charconv>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include <toml++/toml.h>

#include "platform/basekit/ops.h"

namespace {

std::string PlaceOf(const toml::source_region& source) {
    return (source.path ? *source.path : "") + ":" + std::to_string(source.begin.line);
}

// A string list can be spread over several files. Whatever else is defined twice is a fault, and
// its first definition holds.
void Join(std::string_view kind, std::string_view number, toml::table& first,
          const toml::table& second) {
    const std::string name = std::string(kind) + "." + std::string(number);
    const auto report = [](const std::string& twice, const toml::node& again,
                           const toml::node& before) {
        ReportResourceFault(&again, "The resource " + twice + " is defined already in " +
                                        PlaceOf(before.source()) + ".");
    };
    if (kind != "strings") return report(name, second, first);
    for (auto&& [entry, text] : second) {
        // An entry that is known already isn't overwritten by the insertion, which returns the old
        // one for the report.
        const auto [known, isNew] = first.insert(entry.str(), text);
        if (!isNew) report(name + "." + std::string(entry.str()), text, known->second);
    }
}

}  // namespace

void ReportResourceFault(const toml::node* where, const std::string& fault,
                         std::source_location from) {
    // The condition is false by design, so that faults take the way of failed checks; the answer
    // makes no difference here.
    Util::Ops::Verify(false, ((where ? PlaceOf(where->source()) + ": " : "") + fault).c_str(),
                      from);
}

struct ResourceModule::Parsed {
    std::vector<toml::table> files;
    // The pointers lead into the tables of `files`, which must live as long as this index.
    std::map<std::pair<std::string, int>, toml::table*, std::less<>> resources;
};

ResourceModule::ResourceModule(const EmbeddedFile* files) : m_files(files) {}
// Defined here because destroying the pointer to Parsed needs the complete type.
ResourceModule::~ResourceModule() = default;

const toml::table* ResourceModule::Find(std::string_view kind, int number) const {
    if (!m_parsed) {
        m_parsed = std::make_unique<Parsed>();
        // An entry without a name ends the array.
        for (const EmbeddedFile* file = m_files; file && file->name; ++file) {
            try {
                m_parsed->files.push_back(
                    toml::parse(std::string_view(file->text), std::string_view(file->name)));
            } catch (const toml::parse_error& error) {
                // No node exists after a failed parse, so the place comes from the error itself.
                ReportResourceFault(
                    nullptr, PlaceOf(error.source()) + ": " + std::string(error.description()));
            }
        }
        for (toml::table& file : m_parsed->files) {
            for (auto&& [kindKey, numbers] : file) {
                if (!numbers.is_table()) continue;
                for (auto&& [key, resource] : *numbers.as_table()) {
                    const std::string_view digits = key.str();
                    int number = 0;
                    // A key that doesn't begin with a number leaves 0 behind and is passed over,
                    // as is the number 0 itself.
                    std::from_chars(digits.data(), digits.data() + digits.size(), number);
                    if (!resource.is_table() || number == 0) continue;
                    // With a table strings.7 in two files, the index keeps the first, and Join
                    // adds the new entries of the second to it.
                    const auto [known, isFirst] = m_parsed->resources.try_emplace(
                        {std::string(kindKey.str()), number}, resource.as_table());
                    if (!isFirst) Join(kindKey.str(), digits, *known->second, *resource.as_table());
                }
            }
        }
    }
    auto found = m_parsed->resources.find(std::pair(std::string(kind), number));
    return found == m_parsed->resources.end() ? nullptr : found->second;
}
