/*
 * Builds, writes, parses and merges layouts. The constructor makes the standard layout from the
 * form's TOML definition, and Read starts from such a layout before it applies the stored text.
 * Write and Read have to agree on the text, so a change to one needs the same change in the other.
 * Titles must pass IsStyleTitle when read, because a line break within one would upset the line
 * format.
 */
#include "platform/layoutsmith/layout.h"

#include <algorithm>
#include <optional>
#include <sstream>
#include <string_view>

#include <toml++/toml.h>

#include "platform/basekit/codepage.h"
#include "platform/basekit/resources.h"
#include "platform/frontdesk/main_window.h"

using OvEnumerations::CustomFormType;

namespace {

constexpr int fieldTitles = 12310;

const toml::table& GetForm(CustomFormType form) {
    // Definitions are numbered from 1 and forms from 0, so CF_INVOICE uses number 1. Each kind of
    // form needs a definition, as the result is used unchecked.
    return *GetOVWinInstance()->Find("layout", form + 1);
}

std::string GetText(CustomFormType form, const char* key) {
    std::string text;
    // A missing key counts as empty text.
    CodePage::FromUtf8(GetForm(form)[key].value_or(std::string_view()), text);
    return text;
}

// The number alone tells where a custom field stands: 105 is a column of the lines, 210 belongs to
// the head, and 150 is no custom field.
std::optional<StyleField::Place> PlaceOfCustomField(int id) {
    using namespace OvEnumerations;
    if (id >= STYLE_FIRST_ITEM_CUSTOM && id <= STYLE_LAST_ITEM_CUSTOM) return StyleField::lines;
    if (id >= STYLE_FIRST_NAME_CUSTOM && id <= STYLE_LAST_NAME_CUSTOM) return StyleField::head;
    return {};
}

}  // namespace

bool IsStyleTitle(const std::string& text) {
    return text.size() < styleTitleSize &&
           std::ranges::none_of(text, [](unsigned char letter) { return letter < ' '; });
}

std::string StyleField::GetUsualTitle() const {
    if (id == 0) return {};  // what a table shows while it stands on no row
    char text[styleTitleSize];
    GetIndPkidStringC(GetOVWinInstance(), fieldTitles, id, text, sizeof text);
    return text;
}

// Leaves isChosen alone, so the field goes on following the preferences unless the caller marks
// it.
void StyleField::Set(bool shown, const char (&newTitle)[styleTitleSize]) {
    Show(shown);
    title = *newTitle ? newTitle : GetUsualTitle();
}

// The pointer leads into m_fields and is no longer valid once a field is added there.
StyleField* FormFieldManager::GetFieldByID(int id) {
    const auto found = std::ranges::find(m_fields, id, &StyleField::id);
    return found == m_fields.end() ? nullptr : &*found;
}

FormLayout::FormLayout(CustomFormType kind) : form(kind), title(GetText(kind, "title")) {
    constexpr std::pair<const char*, StyleField::Place> places[] = {
        {"head", StyleField::head}, {"lines", StyleField::lines}, {"foot", StyleField::foot}};
    const toml::table& definition = GetForm(form);
    for (const auto& [key, place] : places) {
        // The head, lines and foot arrays must all be present, while "unused" may be missing. The
        // order of the arrays becomes the order of the fields.
        for (const toml::node& field : *definition[key].as_array()) {
            StyleField& added = fields.m_fields.emplace_back(field.value_or<short>(0), place);
            added.title = added.GetUsualTitle();
        }
    }
    if (const toml::array* unused = definition["unused"].as_array()) {
        for (const toml::node& field : *unused) {
            // Numbers listed as unused must also stand in one of the three arrays, or there is no
            // field to hide.
            fields.GetFieldByID(field.value_or(0))->Show(false);
        }
    }
}

std::string FormLayout::Write() const {
    std::ostringstream text;
    text << title << '\n' << landscape << ' ' << followsPreferences << ' ' << right << ' ' << down;
    for (const StyleField& field : fields.m_fields) {
        if (field.isChosen) text << ' ' << field.id;
    }
    text << '\n';
    for (const StyleField& field : fields.m_fields) {
        // The title comes last because it may contain spaces; Read takes the rest of the line for
        // it.
        text << field.id << ' ' << field.onScreen << ' ' << field.printed << ' ' << field.title
             << '\n';
    }
    return text.str();
}

bool FormLayout::Read(const std::string& text) {
    // Everything is read into a separate layout, which replaces this one only at the end, so a bad
    // line halfway through changes nothing.
    FormLayout read(form);
    // A field that the text doesn't mention stays hidden, with its usual title.
    for (StyleField& field : read.fields.m_fields) field.Show(false);
    std::istringstream lines(text);
    std::string page;
    if (!std::getline(lines, read.title) || !IsStyleTitle(read.title) ||
        !std::getline(lines, page)) {
        return false;
    }
    std::istringstream values(page);
    // A shift of 100 either way is accepted, 101 is refused. The numbers of the chosen fields
    // remain in this stream for later.
    if (!(values >> read.landscape >> read.followsPreferences >> read.right >> read.down) ||
        std::abs(read.right) > farthestShift || std::abs(read.down) > farthestShift) {
        return false;
    }
    for (std::string line; std::getline(lines, line);) {
        std::istringstream parts(line);
        int id = 0;
        bool onScreen = false, printed = false;
        parts >> id >> onScreen >> printed;
        // Custom fields aren't in the definition, so they are added when their line turns up.
        if (const auto place = PlaceOfCustomField(id); place && !read.fields.GetFieldByID(id)) {
            read.fields.m_fields.emplace_back(static_cast<short>(id), *place);
        }
        // If one of the three values couldn't be read, get() doesn't yield the space either, so
        // this single test also catches malformed lines. An unknown field number refuses the whole
        // text.
        StyleField* field = parts.get() == ' ' ? read.fields.GetFieldByID(id) : nullptr;
        if (!field) return false;
        field->onScreen = onScreen;
        field->printed = printed;
        std::getline(parts, field->title);
        if (!IsStyleTitle(field->title)) return false;
    }
    // Has to wait until the field lines are read, because custom fields exist only from then on.
    // Unlike above, unknown numbers are ignored here.
    for (int id = 0; values >> id;) {
        if (StyleField* chosen = read.fields.GetFieldByID(id)) chosen->isChosen = true;
    }
    *this = read;
    return true;
}

void FormLayout::Take(const FormLayout& other) {
    if (form == other.form) {
        *this = other;
        return;
    }
    // The form's own title is kept, as it belongs to the other kind of form. Fields that only one
    // of the two has are left as they are.
    landscape = other.landscape;
    followsPreferences = other.followsPreferences;
    right = other.right;
    down = other.down;
    for (const StyleField& field : other.fields.m_fields) {
        if (StyleField* own = fields.GetFieldByID(field.id)) {
            own->ShowAs(field);
            own->title = field.title;
            own->isChosen = field.isChosen;
        }
    }
}

std::string GetStandardTemplateName(CustomFormType form) { return GetText(form, "template"); }
