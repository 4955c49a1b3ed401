/*
 * Builds the tree of usual accounts for an industry when it is first asked for, and keeps it while
 * the program runs. An industry's own accounts come first, followed by those that all industries
 * share.
 */
#include "platform/seedbank/starter_files.h"

#include <map>

#include <toml++/toml.h>

#include "platform/basekit/codepage.h"
#include "platform/basekit/resources.h"
#include "platform/frontdesk/main_window.h"

namespace Seedbank {

const StarterFile* StarterFile::FindByID(int industry) {
    static std::map<int, StarterFile> files;
    const auto [file, isNew] = files.try_emplace(industry);
    // The shared accounts are added only if the industry exists; otherwise an unknown one would
    // seem to have accounts. Its empty entry stays in the map, so asking again gives null without
    // another search.
    if (isNew && file->second.Add(industry)) {
        constexpr int allIndustries = 100;
        file->second.Add(allIndustries);
    }
    return file->second.m_accounts.empty() ? nullptr : &file->second;
}

bool StarterFile::Add(int industry) {
    struct Reader {
        static std::string Text(const toml::table& from, const char* key) {
            std::string text;
            CodePage::FromUtf8(from[key].value_or(std::string_view()), text);
            return text;
        }
        static void Read(const toml::array* from, std::vector<StarterAccount>& accounts) {
            for (std::size_t i = 0; from && i < from->size(); ++i) {
                const toml::table& entry = *from->get(i)->as_table();
                StarterAccount& account = accounts.emplace_back();
                account.m_type = entry["type"].value_or<short>(0);
                account.m_taxLineNumber = entry["tax"].value_or<short>(0);
                account.m_number = Text(entry, "number");
                account.m_name = Text(entry, "name");
                account.m_description = Text(entry, "text");
                // Fills the new account's own vector, so the reference to the account stays good.
                // The recursion ends at an entry without "parts", for which the array is null.
                Read(entry["parts"].as_array(), account.m_subAccounts);
            }
        }
    };
    const toml::table* file = GetOVWinInstance()->Find("starter", static_cast<short>(industry));
    if (file) Reader::Read((*file)["accounts"].as_array(), m_accounts);
    // True even for a resource without accounts, which then gets the shared ones alone.
    return file != nullptr;
}

}  // namespace Seedbank
