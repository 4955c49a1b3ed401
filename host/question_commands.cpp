// The commands for those who build on the library: what a list tells a screen that can draw more
// than a terminal, and its answers to the questions that carry only numbers.
#include <algorithm>
#include <filesystem>
#include <iterator>
#include <sstream>

#include "frame/element_dump.h"
#include "host/list_commands.h"
#include "host/list_reading.h"
#include "host/words.h"
#include "lists/names/el_cname.h"
#include "platform/extrapack/memorizable_filters.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/criteria.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/element_dictionary.h"
#include "platform/rollbook/elf_list.h"
#include "platform/rollbook/form_questions.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/places.h"
#include "platform/rollbook/record_table.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/record_layout.h"

namespace {

// Any other message would take a number for an address, or change something.
constexpr int questions[] = {7,  21,  25,  26,  27,  33,  44,  47,  56,  57,  80,  89,  91,
                             94, 105, 113, 116, 118, 119, 121, 128, 132, 133, 134, 135, 136};

std::string WriteWidths(const EdListDropDownWidths& widths) {
    std::string text = std::to_string(widths.whole) + " wide";
    for (const int stop : widths.stops) text += ", a cell at " + std::to_string(stop);
    return text + ", option " + std::to_string(widths.option);
}

using Lines = std::vector<std::pair<const char*, std::string>>;

bool SayLines(Session& session, const Lines& lines) {
    std::string text;
    for (const auto& [label, value] : lines) {
        text += WriteAfter(std::string("  ") + label + ": ", value, session.terminal.GetWidth());
    }
    return session.Say(text);
}

std::string WritePopup(const EdListPopupLook& look) {
    return "menus " + std::to_string(look.menu) + " and " + std::to_string(look.menuOfParts) +
           ", warning " + std::to_string(look.levelWarning) + ", option " +
           std::to_string(look.option);
}

// What these commands write may be passed on to whoever looks for a fault, so it has no whole bank
// or tax number.
std::string Discreet(const CAbstractEdListElement& element, const std::string& value) {
    const void* record = element.GetDiskDataPtr();
    const auto keepsIt = [&](const OVDataDict& field) {
        return field.isSecret && field.IsText() &&
               value == static_cast<const char*>(field.In(record));
    };
    const bool isSecret = record && std::ranges::any_of(*element.GetList()->m_info, keepsIt);
    return isSecret ? ShowLastDigits(value) : value;
}

// The texts by which a search finds the element, which are parted by tabs.
std::string WriteSoughtTexts(const CAbstractEdListElement& element) {
    std::istringstream texts(EdListGetElementText(element));
    std::string all;
    for (std::string text; std::getline(texts, text, '\t');) all += Discreet(element, text) + " ";
    return all;
}

std::string WriteCells(const std::vector<std::string>& cells) {
    std::string text;
    for (const std::string& cell : cells) text += (text.empty() ? "" : " | ") + cell;
    return text;
}

std::string WritePlace(const CAbstractEdListElement& element) {
    const void* record = element.GetDiskDataPtr();
    if (!record) return "";
    const EdListRecordPlace place = EdListGetRecordPlace(element.GetList(), record);
    return "view " + std::to_string(place.view) + ", level " + std::to_string(place.subLevel) +
           ", parent " + std::to_string(place.parent) + (place.isHidden ? ", inactive" : "") +
           (place.isToBeDeleted ? ", to be deleted" : "");
}

// The options as a screen knows them, and what the list has done to buttons.
std::string WriteOptions(const EdListWindow& window) {
    std::ostringstream text;
    text << std::hex << std::uppercase << window.m_options;
    if (window.m_selected != 0) text << ", with this entry " << window.m_elementOptions;
    text << std::dec;
    if (!window.m_isUserButtonEnabled) text << ", no use";
    for (const auto& [object, isOn] : window.m_objectsEnabled) {
        text << ", object " << object << (isOn ? " on" : " off");
    }
    for (const auto& [button, caption] : window.m_buttons) {
        text << ", button " << button << " " << caption;
    }
    return text.str();
}

std::string WriteUse(CAbstractEdListElement& element) {
    // Of names, only customers and vendors can be in them.
    const auto* name = dynamic_cast<const CName*>(&element);
    const bool mayBeMemorized = !name || name->IsMultiCurrencySupported();
    return std::string(element.ElementHasTargets() ? "yes" : "no") +
           (mayBeMemorized && element.ElementHasMemorizedTransactions() ? ", also memorized ones"
                                                                        : "");
}

bool About(Session& session, const std::string&) {
    const EdListWindow* window = NeedWindow(session);
    if (!window) return false;
    EdListTag* list = window->m_list;
    const short view = window->m_view;
    const EdListWindow::Look look = window->GetLook();
    const auto filters = CreateMemFilterBag(list, view, false);
    Lines lines{
        {"Help topic", std::to_string(EdListGetHelpId(list, view))},
        {"Help window", std::to_string(EdListGetHelpWindow(list, view))},
        {"Description", std::to_string(look.description)},
        {"Payroll option", std::to_string(look.payrollOption)},
        {"Search field", look.offersSearch ? "yes" : "no"},
        {"Options", WriteOptions(*window)},
        {"Drop-down of a field", WriteWidths(EdListGetDropDownWidths(list, view))},
        {"Drop-down of a cell", WriteWidths(EdListGetDropDownWidths(list, view, DropDownOf::cell))},
        {"Own report filters", std::to_string(filters ? filters->GetCount() : 0)},
        {"Pop-up list", WritePopup(EdListGetPopupLook(list, view))},
    };
    if (const int count = EdListGetOwnCount(list, view); count >= 0) {
        lines.emplace_back("Own count", std::to_string(count));
    }
    if (window->m_selected != 0) {
        const auto element = EdListInstantiateClass(list, window->m_selected, featurePlain);
        const bool isOffered =
            EdListNewPopupFilters(list, view, false, nullptr)->Passes(window->m_selected);
        const auto context = EdListNewContextInfo(*element);
        lines.insert(lines.end(),
                     {{"Selected entry", EdListGetOwnName(*element)},
                      {"Full name", EdListGetFullName(*element)},
                      {"Its place", WritePlace(*element)},
                      {"Found by", WriteSoughtTexts(*element)},
                      {"In drop-downs", WriteCells(EdListGetDropDownCells(*element)) +
                                            (element->GetPopupStringsFormat() ? " (group)" : "")},
                      {"Currency", EdListGetCurrencyCode(list, window->m_selected)},
                      {"In transactions", WriteUse(*element)},
                      {"Written at", std::to_string(EdListGetWrittenTime(*element))},
                      {"For other windows", context ? context->fullName : ""},
                      {"In reports", EdListGetReportName(*element, showName)},
                      {"By description", EdListGetReportName(*element, showDescription)},
                      {"By both", EdListGetReportName(*element, showBoth)},
                      {"First line", EdListGetLineText(*element, 0)},
                      {"In pop-up lists", isOffered ? "yes" : "no"}});
    }
    return SayLines(session, lines);
}

// With a number, also of the object and of the area that have it.
bool AboutForm(Session& session, const std::string& typed) {
    FormWinTag* form = Session::GetForm();
    if (!form) return session.Fail("Open a form first.");
    EdListFitForm(form);
    const EdListFormLook look = EdListGetFormLook(form);
    Lines lines{{"Help anchor", EdListGetFormHelp(form)},
                {"The list's own question", look.isSub ? "yes" : "no"},
                {"Helper window", look.showsHelperWindow ? "yes" : "no"},
                {"Kind of areas", std::to_string(look.kindOfAreas)}};
    if (EdListIsEditForm(form)) {
        CAbstractEdListElement& element = *EdListGetFormElement(form);
        const auto* edit = static_cast<const EdListEditData*>(FormWinGetRefCon(form));
        lines.emplace_back("Major change",
                           element.WasEditChangeMajor(edit->editState) ? "yes" : "no");
        lines.emplace_back("Edit state for served programs",
                           element.ShouldUseEditStateForCOM() ? "yes" : "no");
    }
    if (const auto number = static_cast<short>(NumberOf(typed))) {
        const EdListObjectLook object = EdListGetObjectLook(form, number);
        lines.emplace_back("Drop-down", WriteWidths({object.dropWidth, {object.dropColumn}}));
        lines.emplace_back("Tool tip", object.toolTip);
        if (const auto area = EdListGetFormArea(form, number)) {
            lines.emplace_back("Area at",
                               std::to_string(area->left) + ", " + std::to_string(area->top));
        }
    }
    return SayLines(session, lines);
}

bool Type(Session& session, const std::string& name) {
    const EdListWindow* window = NeedWindow(session);
    return window && session.Say(std::to_string(EdListFindType(window->m_list, name)));
}

bool RowLines(Session& session, const std::string& typed) {
    const EdListWindow* window = NeedWindow(session);
    if (!window) return false;
    std::istringstream numbers(typed);
    int height = 0;
    numbers >> height;
    if (height <= 0) return session.Fail("Type the height of a line, and the numbers of fields.");
    const std::vector<std::int32_t> fields(std::istream_iterator<std::int32_t>(numbers), {});
    return session.Say(
        std::to_string(EdListCountRowLines(window->m_list, window->m_view, fields, height)));
}

short NumberOfAction(const std::string& typed) { return static_cast<short>(NumberOf(typed)); }

bool Usable(Session& session, const std::string& action) {
    const EdListWindow* window = NeedWindow(session);
    return window &&
           session.Say(EdListIsActionDisabled(*window, NumberOfAction(action)) ? "no" : "yes");
}

bool Act(Session& session, const std::string& action) {
    const EdListWindow* window = NeedWindow(session);
    if (!window) return false;
    return EdListDoAction(*window, NumberOfAction(action))
               ? session.ShowAfterwards()
               : session.Fail("This action doesn't fit the selected entry.");
}

// The selected entry of the front window; null after saying that there is none.
std::unique_ptr<CAbstractEdListElement> NeedSelected(Session& session) {
    const EdListWindow* window = NeedWindow(session);
    if (!window) return nullptr;
    if (window->m_selected != 0) {
        return EdListInstantiateClass(window->m_list, window->m_selected, featurePlain);
    }
    session.Fail("Select an entry first.");
    return nullptr;
}

std::string WriteRaw(const CAbstractEdListElement& element, const Bucket& value) {
    if (const auto text = value.Get<std::string>()) return Quoted(Discreet(element, *text));
    if (const auto amount = value.Get<BalType>()) return "amount " + Money2Str(*amount);
    if (const auto date = value.Get<DateType32>()) return "date " + DateToString(*date);
    if (const auto small = value.Get<std::int16_t>()) return std::to_string(*small);
    if (const auto number = value.Get<std::int32_t>()) return std::to_string(*number);
    if (const auto rate = value.Get<float>()) return "rate " + std::to_string(*rate);
    if (const auto entry = value.Get<Bucket::RecordNumber>()) {
        return "record " + std::to_string(entry->recNum);
    }
    return value.GetCount() == 0 ? "" : "picture";
}

bool Fields(Session& session, const std::string&) {
    const auto selected = NeedSelected(session);
    if (!selected) return false;
    CElComponent* fields = ElDictGetComponent(selected->GetList(), selected->GetView());
    if (!fields) return session.Fail("This list has no field dictionary.");
    constexpr long allRaw = dictRawAmount | dictRawDate | dictRawNumber | dictRecordNumber;
    std::string text;
    for (const DictEntryTag& entry : fields->GetEntries()) {
        const int format = fields->GetFormat(entry.field);
        text += WriteAfter(
            "  " + std::to_string(entry.field) + " " + fields->GetLabel(entry.field) + ": ",
            WriteRaw(*selected,
                     fields->GetValue(entry.field, selected->GetRecNum(), allRaw, formatRaw)) +
                (format ? ", format " + std::to_string(format) : ""),
            session.terminal.GetWidth());
    }
    return session.Say(text);
}

bool Dump(Session& session, const std::string& file) {
    const auto selected = NeedSelected(session);
    if (!selected) return false;
    if (file.empty()) return session.Fail("Name a text file.");
    if (DBMgr::DBManager::BelongsToCompany(file)) {
        return session.Fail("This file belongs to a company. Name another one.");
    }
    const auto measure = [&] {
        std::error_code isMissing;
        const auto size = std::filesystem::file_size(file, isMissing);
        return isMissing ? 0 : size;
    };
    const auto before = measure();
    selected->DumpData(file.c_str());
    return measure() > before ||
           session.Fail(
               "Nothing was written. Not every list can do this; otherwise check the file's folder "
               "and whether its disk is full.");
}

bool Ask(Session& session, const std::string& typed) {
    const EdListWindow* window = NeedWindow(session);
    if (!window) return false;
    int message = 0, first = 0, second = 0;
    std::istringstream(typed) >> message >> first >> second;
    if (std::ranges::count(questions, message) == 0) {
        std::vector<std::string> numbers;
        for (const int question : questions) numbers.push_back(std::to_string(question));
        return session.Fail("A list can be asked " + OneOf(numbers) + ".");
    }
    return session.Say(std::to_string(window->m_list->SendUnchecked(
        static_cast<EdProcMsgType>(message), window->m_view, first, second)));
}

// One criterion is answered with the entries that meet it, two with what the list makes of them.
bool Criteria(Session& session, const std::string& typed) {
    const EdListWindow* window = NeedWindow(session);
    if (!window) return false;
    EdListTag* list = window->m_list;
    EdListCritTag first, second, both;
    std::istringstream numbers(typed);
    numbers >> first.code;
    const bool isAlone = !(numbers >> second.code);
    if (isAlone) second.code = first.code;
    // After a few choices of its own, a list has a criterion for each record.
    if (std::min(first.code, second.code) < 1 ||
        std::max(first.code, second.code) > 2 * mostRecords) {
        return session.Fail("Type the number of a criterion, or of two.");
    }
    if (isAlone) {
        std::vector<std::string> names;
        for (const int recNum : EdListGetMeeting(list, window->m_view, first)) {
            if (EdListHasElement(list, recNum)) names.push_back(FullNameOf(*list, recNum));
        }
        return session.Say(WriteColumns(names, session.terminal.GetWidth()));
    }
    const bool canMeet = EdListCritAnd(list, window->m_view, &both, &first, &second);
    return session.Say(canMeet ? std::to_string(both.code) : "They exclude each other.");
}

const Command commands[] = {
    {Command::inLists, "criteria", "N [N]",
     "shows what meets a criterion of filters, or what the list makes of two", "criteria 4",
     Criteria},
    {Command::inLists, "about", "", "shows what the list tells other screens of itself", "", About},
    {Command::inLists, "ask", "MESSAGE [N [N]]", "shows the list's answer to a numbered question",
     "ask 56", Ask},
    {Command::inLists, "usable", "ACTION",
     "tells whether a numbered action fits the selected entry", "usable 1", Usable},
    {Command::inLists, "action", "ACTION", "does a numbered action with the selected entry",
     "action 1", Act},
    {Command::inLists, "fields", "", "shows the selected entry's fields as they are stored", "",
     Fields},
    {Command::inLists, "dump", "FILE", "adds the selected entry to a text file", "dump entries.txt",
     Dump},
    {Command::inLists, "typeof", "NAME", "shows the list's number for the name of a type",
     "typeof Service", Type},
    {Command::inLists, "rowlines", "HEIGHT FIELD...", "tells how many lines such a row takes",
     "rowlines 12 3 4", RowLines},
    {Command::inForms, "about", "[N]", "shows what the list tells other screens of the form",
     "about 1", AboutForm},
};

}  // namespace

Commands QuestionCommands() { return commands; }
