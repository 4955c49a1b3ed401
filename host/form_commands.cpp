// The commands for the form in front: its fields, tabs, buttons and links.
#include <algorithm>

#include "host/entering.h"
#include "host/form_text.h"
#include "host/list_commands.h"
#include "host/menu_text.h"
#include "host/words.h"
#include "platform/commandhub/command.h"
#include "platform/formsmith/sub_form.h"
#include "platform/formsmith/table.h"
#include "platform/formsmith/wizard.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/form_menu.h"
#include "platform/rollbook/notifications.h"
#include "platform/webpane/browser.h"

namespace {

FormWinTag& Form() { return *Session::GetForm(); }
FormReading Read() { return FormReading(Form()); }

// All that the form shows, to tell whether something has changed.
std::string Snapshot() {
    if (!Session::GetForm()) return {};
    const auto allRows = [](TeskTableTag& table) {
        return Excerpt::Around({0}, 0, table.GetRowCount());
    };
    return WriteForm(Form(), 0, allRows).text;
}

// Which objects can be seen and used, and how many rows the tables have. A person is shown the form
// again when that changes, for the numbers change with it.
using FormShape = std::vector<std::tuple<short, bool, int>>;
FormShape Shape() {
    FormShape shape;
    if (!Session::GetForm()) return shape;
    for (const FormObjTag* object : Read().shown) {
        shape.emplace_back(object->id, object->enabled,
                           object->rows ? object->rows->GetRowCount() : 0);
    }
    return shape;
}

bool ShowIfReshaped(Session& session, const FormShape& before) {
    return !session.terminal.IsPerson() || Shape() == before || session.ShowAfterwards();
}

bool Set(Session& session, const std::string& line) {
    const FormReading reading = Read();
    const Controls fields = reading.GetNamedTexts();
    std::string value;
    const Controls boxes = FindAtBeginning(reading.GetBoxes(), line, value);
    const Controls found = FindAtBeginning(fields, line, value);
    if (found.empty() && !boxes.empty()) {
        return session.Fail("This takes no text. Type check " + boxes.front().caption + ".");
    }
    const auto field = NeedOne(session, found, fields, "field", line);
    const auto shape = Shape();
    if (!field) return false;
    const short id = field->object->id;
    const auto enter = [&](const FormValue& entered) { return Form().Enter(id, entered); };
    const bool isInTable = field->row >= 0;
    const bool isEntered = isInTable ? EnterInRow(session, *field, field->row, value)
                                     : EnterTyped(session, *field, value, enter);
    if (!isEntered) return false;
    // A person sees which field has taken the text.
    if (session.terminal.IsPerson() && Session::GetForm() && Shape() == shape) {
        return isInTable ? session.ShowAfterwards()
                         : session.Say(WriteField(Form(), id, session.terminal.GetWidth()));
    }
    return ShowIfReshaped(session, shape);
}

bool Check(Session& session, const std::string& name) {
    const auto box = NeedNamed(session, Read().GetBoxes(), "box", name);
    if (!box) return false;
    const FormObjTag& object = *box->object;
    if (object.kind == FormObjTag::radio && object.value == FormValue(object.choice)) return true;
    if (!object.IsUsable()) return session.Fail(Quoted(box->caption) + " can't be changed now.");
    FormWinTag& form = Form();
    const short id = object.id;
    const FormValue before = object.value;
    const auto shape = Shape();
    // The form may have closed, or turned to another pane.
    const FormObjTag* after = form.Click(id) ? form.Find(id) : nullptr;
    if (after && after->value == before) {
        return session.FailUntold(Quoted(box->caption) + " was left as it was.");
    }
    session.NoteEntry();
    return ShowIfReshaped(session, shape);
}

// The fields, and the columns of the table at work.
Controls Choosers(Session& session) {
    Controls choosers = Read().fields;
    if (const TeskTableTag* table = session.GetTable()) {
        for (const Control& column : ColumnsOf(*table)) {
            choosers.push_back({column.object, column.caption});
        }
    }
    std::erase_if(choosers, [](const Control& each) { return !each.object->choices; });
    return choosers;
}

bool ShowChoices(Session& session, const std::string& name) {
    const auto field = NeedNamed(session, Choosers(session), "drop-down", name);
    if (!field) return false;
    if (ChoicesOf(*field->object).empty()) {
        return session.Say("There is nothing to choose from yet.");
    }
    session.terminal.ShowReport(ReportChoices(*field->object, session.terminal.GetWidth()));
    return true;
}

bool Tab(Session& session, const std::string& name) {
    const auto tab = NeedNamed(session, Read().tabs, "tab", name);
    if (!tab) return false;
    const short id = tab->object->id;
    if (!tab->object->IsUsable()) return session.Fail("This tab can't be used now.");
    FormWinTag& form = Form();
    const FormObjTag* turned = form.Click(id) ? form.Find(id) : nullptr;
    if (turned && turned->GetTabs() && turned->GetTabs()->value != FormValue(id)) {
        return session.Fail("The form stays on its tab.");
    }
    session.ViewSelected();
    session.ViewTop();
    return session.ShowAfterwards();
}

// Says what else can be pressed.
bool RefuseButton(Session& session, const std::string& reason) {
    std::vector<std::string> usable;
    for (const Control& button : Read().buttons) {
        if (button.object->IsUsable()) usable.push_back(Quoted(button.caption));
    }
    return session.Fail(reason + (usable.empty() ? "" : " Type press and " + OneOf(usable) + "."));
}

// Hears whether anything in a list is written, or without one in any list.
class Written final : CNotify<CNotifyDataEdListElementForUI> {
  public:
    explicit Written(const EdListTag* list) : m_list(list) {}
    explicit operator bool() const { return m_is; }

  private:
    void OnNotify(const CNotifyDataEdListElementForUI* told) override {
        if (told && (!m_list || told->m_list == m_list) && !told->m_isForeign) {
            m_is = told->m_element != nullptr;  // else it was rolled back
        }
    }

    const EdListTag* m_list;
    bool m_is = false;
};

// OK, Cancel, Next and Back, each of which leads away from what the form shows now.
bool Leave(Session& session, short button, const char* name) {
    FormWinTag& form = Form();
    const FormObjTag* object = form.Find(button);
    if (!object || !object->IsShown()) {
        return RefuseButton(session, std::string("This form has no ") + name + ".");
    }
    if (!object->IsUsable()) {
        return RefuseButton(session, Quoted(CaptionOf(*object)) + " can't be used now.");
    }
    const bool isLast = button == buttonOK || button == buttonCancel;
    const auto getEdited = [&form] {
        return EdListIsEditForm(&form) ? EdListGetFormElement(&form) : nullptr;
    };
    const CAbstractEdListElement* edited = getEdited();
    EdListTag* list = edited ? edited->GetList() : nullptr;
    char fullName[4096] = "";
    if (edited) edited->GetQualifiedName(fullName);
    const bool wasNew = edited && edited->IsNew();
    const Written isWritten(list);
    // OK and Cancel have failed whenever the form stays open.
    const std::string before = isLast ? "" : Snapshot();
    const auto getPane = [&form] { return SubFormGetFormMgrHandle(form.Find(wizardPane)); };
    const FormMgrTag* pane = getPane();

    const bool isOpen = form.Click(button);
    const bool isDone = wasNew ? static_cast<bool>(isWritten) : button != buttonCancel;
    // A warning, or an answer that didn't fit a question, doesn't always keep the form open, or as
    // it was.
    const CAbstractEdListElement* next = isOpen && !isLast ? getEdited() : nullptr;
    const bool isNext = (next && next->IsNew() && isDone) || (isOpen && getPane() != pane);
    const bool isRefused = session.terminal.HasRefused() && isOpen && !isNext;
    // It may have arranged to close once the command is over.
    if (isOpen) RunDelayedWork();
    if (isOpen && std::ranges::count(FormWinGetOpen(), &form) == 0) return session.ShowAfterwards();
    if (isOpen && (isLast || isRefused || Snapshot() == before)) {
        // What a form has objected to may have been mended in another one that it opened for that.
        return session.Fail(session.terminal.HasRefused()
                                ? "The form stays open. Change what it objects to, or type cancel."
                                : "The form stays open. Complete it if need be and try again, or "
                                  "type cancel.");
    }
    session.ViewSelected();
    session.ViewTop();
    if (!isRefused) {
        // A wizard may write something on its way.
        if (isWritten && (list || !isOpen)) {
            session.Say("Saved.");
        } else if (list && !isDone) {
            session.Say("Nothing was saved.");
        }
        if (list) ViewEntry(session, *list, fullName);
    }
    return session.ShowAfterwards();
}

bool Follow(Session& session, const std::string& address) {
    constexpr std::string_view ofApplication = "ovks2://";
    if (!address.starts_with(ofApplication)) {
        return !Result::Failed(OVWebBrowser().Navigate(address)) ||
               session.Fail("This page can't be opened: " + address);
    }
    const Util::Status status =
        ExecuteCommandInCurrentContext(address.substr(ofApplication.size()));
    return status.Succeeded() || session.Fail(status.GetMessage());
}

bool Press(Session& session, const std::string& name) {
    const auto button = NeedNamed(session, Read().buttons, "button", name);
    if (!button) return false;
    const FormObjTag& object = *button->object;
    if (!object.IsUsable()) {
        return RefuseButton(session, Quoted(button->caption) + " can't be used now.");
    }
    if (!button->address.empty()) return Follow(session, button->address);
    const short id = object.id;
    if (id == buttonOK || id == buttonCancel || id == buttonNext) return Leave(session, id, "");
    // Only a person isn't shown the same form again.
    const bool isPerson = session.terminal.IsPerson();
    const std::string before = isPerson ? Snapshot() : "";
    if (EdListIsEditForm(&Form())) session.NoteEntry();
    Form().Click(id);
    return (isPerson && Snapshot() == before) || session.ShowAfterwards();
}

bool Ok(Session& session, const std::string&) { return Leave(session, buttonOK, "OK"); }
bool Next(Session& session, const std::string&) { return Leave(session, buttonNext, "Next"); }
bool Back(Session& session, const std::string&) { return Leave(session, buttonBack, "Back"); }
bool Cancel(Session& session, const std::string&) { return Leave(session, buttonCancel, "Cancel"); }

bool Close(Session& session, const std::string&) {
    const bool asks = session.terminal.IsPerson() && session.IsUnsaved(Form());
    if (asks && !session.MayLose(Form(), "Close without saving")) return session.ShowAfterwards();
    FormWinClose(&Form(), saveNothing, 0);
    return session.ShowAfterwards();
}

bool Menu(Session& session, const std::string& typed) {
    const MenuInfo& menu = EdListGetFormMenu(&Form());
    if (typed.empty()) return session.Say(WriteMenu(menu));
    const MenuInfo::Item* item = NeedMenuItem(session, menu, typed);
    if (!item) return false;
    return EdListDoFormCommand(&Form(), item->command)
               ? session.ShowAfterwards()
               : session.Fail(Quoted(Plain(item->text)) + " can't be done in this form.");
}

Controls Explained() {
    FormReading reading = Read();
    reading.fields.insert(reading.fields.end(), reading.buttons.begin(), reading.buttons.end());
    return reading.fields;
}

bool Explain(Session& session, const std::string& name) {
    const auto control = NeedNamed(session, Explained(), "field", name);
    if (!control) return false;
    const FormObjTag& object = *control->object;
    std::string text = object.help.empty() ? object.look.toolTip : object.help;
    if (object.length != 0) {
        text += (text.empty() ? "" : " ") + ("It takes " + std::to_string(object.length)) +
                " characters.";
    }
    return session.Say(text.empty() ? "The form says no more about this." : text);
}

Offers OfferFields(Session&, const std::string& typed) {
    return OfferFieldAndValue(Read().GetNamedTexts(), typed);
}
Offers OfferBoxes(Session&, const std::string& typed) {
    return {typed, CaptionsOf(Read().GetBoxes())};
}
Offers OfferChoosers(Session& session, const std::string& typed) {
    return {typed, CaptionsOf(Choosers(session))};
}
Offers OfferTabs(Session&, const std::string& typed) { return {typed, CaptionsOf(Read().tabs)}; }
Offers OfferButtons(Session&, const std::string& typed) {
    return {typed, CaptionsOf(Read().buttons)};
}
Offers OfferExplained(Session&, const std::string& typed) {
    return {typed, CaptionsOf(Explained())};
}

using enum Command::Place;
const Command commands[] = {
    {inForms, "set", "FIELD VALUE", "enters a value in a field; \\n breaks a line, \\\\n doesn't",
     "set Account Name Rent", Set, OfferFields},
    {inForms, "check", "BOX", "ticks or clears a box, or chooses a round button",
     "check Account is inactive", Check, OfferBoxes},
    {inForms, "choices", "FIELD", "shows what a field or a column offers", "choices Currency",
     ShowChoices, OfferChoosers},
    {inForms, "explain", "FIELD", "shows what the form says about a field", "explain Currency",
     Explain, OfferExplained},
    {inForms, "tab", "NAME", "turns to a tab", "tab Payment Settings", Tab, OfferTabs},
    {inForms, "press", "BUTTON", "presses a button, or follows a link", "press Notes", Press,
     OfferButtons},
    {inForms, "do", "[ITEM]", "shows the form's own menu, or runs one of its items", "do Notepad",
     Menu},
    {inForms, "ok", "", "saves the form and closes it", "", Ok},
    {inForms, "next", "", "saves and starts a new entry, or goes a step on", "", Next},
    {inForms, "back", "", "goes a step back", "", Back},
    {inForms, "cancel", "", "closes the form without saving", "", Cancel},
    {inForms, "close", "", "the same, also where the form has no Cancel", "", Close},
};

}  // namespace

Commands FormCommands() { return commands; }
