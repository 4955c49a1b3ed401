// A file is its mark, a list of parts and a checksum of all that. A part is its length, of 32 bits,
// and its bytes: first the group's name, then name and definition of each report.
#include "platform/reportmill/template_files.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "platform/basekit/checksum.h"
#include "platform/basekit/written_files.h"
#include "platform/filewarden/company_file.h"
#include "platform/frontdesk/texts.h"

using namespace ReportFormat;

namespace {

// Four bytes that Parse compares before it reads a part; the last is a character of value 1, not a
// digit.
constexpr std::string_view mark = "OVR\x01";
// 64 MiB, that is 67,108,864 bytes. ReadReportTemplates compares the size with it before it makes
// a buffer of that size.
constexpr std::uintmax_t largestFile = 64 << 20;

// The values are numbers of texts among the report strings: 5, 6, 7 and 8 in this order. A new
// reason in between would shift the messages of those behind it.
enum Failure { cannotRead = 5, isDamaged, cannotWrite, isCompanyFile };

Util::Status Fail(Failure reason) { return {Result::fail, Text(Strings::reports, reason)}; }

void AppendNumber(ReportBytes& file, std::size_t number) {
    file.resize(file.size() + sizeof(std::uint32_t));
    Put(file, file.size() - sizeof(std::uint32_t), static_cast<std::uint32_t>(number));
}

void AppendPart(ReportBytes& file, const auto& part) {
    AppendNumber(file, part.size());
    file.insert(file.end(), part.begin(), part.end());
}

// Moves `rest` behind the part it takes. A length of 5 gives an end of 9: the part is bytes 4 to
// 8, and `rest` goes on at 9. When the length reaches beyond the data, both arguments stay as they
// were.
bool TakePart(std::span<const std::uint8_t>& rest, auto& part) {
    const std::size_t end = sizeof(std::uint32_t) + Get<std::uint32_t>(rest, 0);
    if (end > rest.size()) return false;
    part.assign(rest.begin() + sizeof(std::uint32_t), rest.begin() + end);
    rest = rest.subspan(end);
    return true;
}

// The letters are compared as unsigned, so that bytes from 128 up, as in UTF-8, don't count as
// negative and thus as control characters.
bool IsName(const std::string& text) {
    return text.size() < nameSize && text.find_first_not_of(' ') != std::string::npos &&
           std::ranges::none_of(text, [](unsigned char letter) { return letter < ' '; });
}

// Fills `templates` as it goes, so after false there may be some reports in it.
bool Parse(std::span<const std::uint8_t> file, ReportTemplates& templates) {
    // At least 8 bytes, mark and checksum; with fewer the subtraction below could wrap around.
    if (file.size() < mark.size() + sizeof(std::uint32_t)) return false;
    auto rest = file.first(file.size() - sizeof(std::uint32_t));
    if (!std::equal(mark.begin(), mark.end(), rest.begin()) ||
        Get<std::uint32_t>(file, rest.size()) != Checksum(std::as_bytes(rest))) {
        return false;
    }
    rest = rest.subspan(mark.size());
    std::string group;
    if (!TakePart(rest, group)) return false;
    // An empty part stands for no group, which is what WriteReportTemplates puts there.
    if (!group.empty()) templates.group = group;
    while (!rest.empty()) {
        ReportTemplates::Report& report = templates.reports.emplace_back();
        if (!TakePart(rest, report.name) || !TakePart(rest, report.definition) ||
            !IsName(report.name) || !IsSound(report.definition)) {
            return false;
        }
    }
    // A group may have any number of reports, even none, but needs a proper name.
    return templates.group ? IsName(group) : templates.reports.size() == 1;
}

}  // namespace

Util::Status ReadReportTemplates(const std::string& path, ReportTemplates& templates) {
    templates = {};
    std::error_code error;
    const std::uintmax_t size = std::filesystem::file_size(path, error);
    if (error) return Fail(cannotRead);
    // Closing a company file that this program has open would take the program's locks from it.
    if (size > largestFile || DBMgr::DBManager::BelongsToCompany(path)) return Fail(isDamaged);
    ReportBytes bytes(size);
    std::ifstream file(path, std::ios::binary);
    // Fails too when the file has become shorter since its size was taken.
    if (!file.read(reinterpret_cast<char*>(bytes.data()), std::ssize(bytes)))
        return Fail(cannotRead);
    return Parse(bytes, templates) ? Util::Status() : Fail(isDamaged);
}

Util::Status WriteReportTemplates(const std::string& path, const ReportTemplates& templates) {
    if (DBMgr::DBManager::BelongsToCompany(path)) return Fail(isCompanyFile);
    ReportBytes bytes(mark.begin(), mark.end());
    AppendPart(bytes, templates.group.value_or(""));
    for (const ReportTemplates::Report& report : templates.reports) {
        AppendPart(bytes, report.name);
        AppendPart(bytes, report.definition);
    }
    // The sum is taken before its own four bytes are appended, just as Parse leaves them out.
    AppendNumber(bytes, Checksum(std::as_bytes(std::span(bytes))));
    const std::string_view content(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return WriteWholeFile(path, content) ? Util::Status() : Fail(cannotWrite);
}
