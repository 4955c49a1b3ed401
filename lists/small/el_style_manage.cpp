// Copying, renaming and deleting form templates, and the windows for it.
#include <charconv>
#include <cstring>

#include "lists/small/el_style.h"
#include "lists/small/style_texts.h"
#include "platform/choicebook/prefs.h"
#include "platform/formsmith/messages.h"
#include "platform/hostframe/rights.h"
#include "platform/layoutsmith/form_style.h"
#include "platform/layoutsmith/template_kinds.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_window.h"
#include "platform/toolbench/name_order.h"

using namespace OvEnumerations;

namespace {

// Copies, renames and deletes form templates and runs the window in which a person does this.
// Copying and renaming load the layout first, then lock the template together with the list, save,
// and release the lock, so a damaged layout stops them before anything is written. One helper
// makes the next name for a copy, and another repeats it until no template has that name. The
// window's state lives in a `SelectStyleTag` that its list and name field are bound to, and the
// caller's template is replaced at the very end.
constexpr int makeTemplate = 1007;  // a feature of the application
// One less than the size of the stored field, which leaves room for the ending null.
constexpr short longestName = sizeof(CustomStyleType::name) - 1;

constexpr short typeForm = 15600, manageForm = 15660;
constexpr int ownCommand = 1923;      // of the application's main window
constexpr short firstOption = 15601;  // of the window that asks for the type
enum ManageObject : short {
    styleList = 15661,
    copyButton = 15662,
    nameField = 15663,
    deleteButton = 15665,
    preview = 15667,
    downloadButton = 15668,
};

CustomFormType TypeOf(short form) { return static_cast<CustomFormType>(form); }
// View numbers are one above the kinds of form. Functions of the list that want a view get this
// value, while layouts are built from the kind.
short ViewOf(short form) { return static_cast<short>(form + 1); }

enum Warning { damagedLayout = 1, keepsItsName = 2, notInApplication = 3 };
void Warn(Warning warning) {
    constexpr int warnings = 15660;
    new DelayedWarnMsg(Util::TString(GetOVListsInstance(), warnings, warning).c_str());
}

// As a template would store it.
std::string ToStoredName(std::string name) {
    // Leading blanks go before the cut, so they don't use up the length. Trailing ones go after
    // it, because the cut itself can leave a blank at the end. A name of nothing but blanks
    // becomes empty.
    name.erase(0, name.find_first_not_of(' '));
    name = name.substr(0, longestName);
    return name.erase(name.find_last_not_of(' ') + 1);
}

}  // namespace

// `name` is changed in place and needs room for `maxLength` characters and the ending null. With
// the prefix "Copy ", "Invoice" becomes "Copy of: Invoice".
unsigned char CreateDuplicateName(char* name, short maxLength) {
    if (!Util::Ops::Verify(maxLength < 200, "maxLength < 200")) return false;
    const std::string prefix = Text(StyleText::words, StyleText::copyPrefix).c_str();
    const short bufferLength = static_cast<short>(prefix.size());
    // The 4 is the length of "of: ", so at least one character of the old name still fits.
    if (!Util::Ops::Verify(bufferLength + 4 < maxLength, "bufferLength + 4 < maxLength")) {
        return false;
    }
    const std::string before = name;
    std::string copy = prefix;
    if (before.starts_with(prefix)) {
        int number = 0;
        // Reads the number after the prefix. In "Copy of: Invoice" there is none, `number` stays 0
        // and the copy gets 2; "Copy 2 : Invoice" gives 2 and thus 3.
        std::from_chars(name + prefix.size(), name + before.size(), number);
        copy += std::to_string(number > 0 ? number + 1 : 2) + " :";
        // What follows the colon is kept with its blank, so "Copy of: Invoice" turns into "Copy 2
        // : Invoice". A name with the prefix but no colon, such as "Copy paper", gives "Copy 2 :".
        const std::size_t colon = before.find(':', prefix.size());
        if (colon != std::string::npos) copy += before.substr(colon + 1);
    } else {
        copy += "of: " + before.substr(std::strspn(name, " "));
    }
    copy.resize(std::min<std::size_t>(copy.size(), maxLength));
    std::strcpy(name, copy.c_str());
    // The cut to `maxLength` can remove the very part that changed. False then tells
    // MakeUnusedName to stop instead of trying the same name forever.
    return copy != before;
}

bool MakeUnusedName(StyleName& name) {
    // Each round looks the current name up and moves on when a template has it. On false, `name`
    // holds the last attempt and not a usable name.
    while (CCustomStyle(featurePlain).StringToItem(name, searchExact, 0)) {
        if (!CreateDuplicateName(name, longestName)) return false;
    }
    return true;
}

void SetUpStyleChoice(FormObjTag* choice, short view) {
    constexpr std::uint32_t templateListOption = 0x4000;
    FOEditChangeView(choice, view, 0);
    choice->options |= templateListOption;
}

long HandedToApplication(bool hasRun) {
    if (!hasRun) Warn(notInApplication);
    return 1;
}

bool ReadOwnLayout(CFormStyle& layout, const CCustomStyle& style) {
    // The reading comes first so that `layout` is filled whenever there is something to read. A
    // failure counts as damage just when the template has a layout record.
    return layout.ReadLayout() || style.GetStyleRecNum() == 0;
}

namespace {

struct TypeChoice final : Dialog {
    void OnReady() override;
    bool AllowsCommand(int command) override { return command != ownCommand; }

    // OnReady reads this, so it has to be set before the dialog runs.
    bool isCopy = false;
};

void TypeChoice::OnReady() {
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    const auto option = [](CustomFormType type) {
        return static_cast<short>(firstOption + static_cast<short>(type));
    };
    // The range is shown first, so that the calls below have the last word on an option that it
    // also covers.
    Show(m_form, true, option(CF_ESTIMATE), option(CF_BUILD_ASSEMBLY));
    Show(m_form, preferences.GetSalesOrderEnableFlag(), option(CF_SALES_ORDER));
    Show(m_form, CPaymentReceiptStyle::IsFeatureEnabled(), option(CF_PAYMENT_RECEIPT));
    // A copy can't be turned into a statement. DuplicateStyleReturnStyle keeps to the same rule
    // from the other side and doesn't ask when the source is one.
    Enable(m_form, !isCopy, option(CF_STATEMENT));
    Enable(m_form, preferences.GetInventory(), option(CF_PURCHASE_ORDER));
    Enable(m_form, CBillPaymentStyle::IsFeatureEnabled(), option(CF_BILL_PAYMENT));
}

}  // namespace

short SelectStyleType(FormWinTag* parent, short initial) {
    if (ApproveLaunchFeature{makeTemplate}.ApproveAll().Failed()) return -1;
    TypeChoice choice;
    choice.isCopy = initial != -1;
    // An `initial` of -1 is raised to CF_INVOICE, so the window opens with a selected option. The
    // option group writes the choice back into `form`.
    short form = std::max<short>(initial, CF_INVOICE);
    const short button =
        choice.RunModal(GetOVListsInstance(), typeForm, parent, {{firstOption, &form}});
    // A refused launch right answers -1 as well, so callers can't tell it from a cancelled choice.
    return button == buttonOK ? form : -1;
}

CCustomStyle* DuplicateStyleReturnStyle(CCustomStyle* source, short form,
                                        StyleAskDirective directive) {
    if (ApproveLaunchFeature{makeTemplate}.ApproveAll().Failed() ||
        !ListPermissionAvailable(source->GetEdListType(), source->GetView(), ApproveListAction::add,
                                 source, true, 0)) {
        return nullptr;
    }
    const bool asks = directive != styleSameType && form != CF_STATEMENT;
    const short type = asks ? SelectStyleType(nullptr, form) : form;
    // The target is built for the chosen kind and the original for the source's kind. They may be
    // of different kinds when the assignment below carries the layout over.
    const std::unique_ptr<CFormStyle> target(
        StyleNew(TypeOf(type), CCustomStyle(newRecNum, featurePlain), featurePlain));
    const std::unique_ptr<CFormStyle> original(StyleNew(TypeOf(form), *source, featurePlain));
    if (!target || !original) return nullptr;
    if (!ReadOwnLayout(*original, *source)) {
        Warn(damagedLayout);
        return nullptr;
    }
    // From here on each path must reach the release below, so there is no early return after this
    // line.
    if (!target->m_LockStyleNList(nullptr)) return nullptr;

    *target = *original;
    StyleName name;
    // The copy starts from the source's own name, which is in use, so the search for a free name
    // moves on to that of a copy.
    source->GetName(name);
    // Stays a failure when no name can be found, which makes the function answer null without a
    // save.
    ResultCode result = Result::fail;
    if (MakeUnusedName(name)) {
        target->SetTemplateName(name);
        result = target->Save();
        if (Result::Failed(result)) EdListHandleReturn(result, source, nullptr);
    } else {
        OVWarnMsgO(StyleText::noNameForCopy);
    }
    target->m_ReleaseStyleNListLock();
    return Result::Failed(result)
               ? nullptr
               : new CCustomStyle(target->GetSpecifiedStyle().GetRecNum(), featurePlain);
}

void DuplicateStyle(CCustomStyle* source, short form, StyleAskDirective directive) {
    // Frees the returned element, which isn't needed here; the template saved in the list stays.
    // Null is fine for `delete`, and the event is recorded in that case too.
    delete DuplicateStyleReturnStyle(source, form, directive);
    TrackStyleEvent("Duplicate", "DUPLICATE", form);
}

CCustomStyle* FindStyleByName(const char* name, short form) {
    auto* style = new CCustomStyle(featurePlain);
    // The iterator moves `style` itself, so on a match it already stands on the right record.
    // Inactive templates are searched too.
    EdListViewIter styles(style->GetList(), ViewOf(form), withHidden, style);
    for (bool more = styles.First(); more; more = styles.Next()) {
        if (StrCompare(style->GetName(), name) == 0) return style;
    }
    // Marks the element as new. SelectStyleWindow relies on this to see that the caller's template
    // no longer exists.
    style->SetRecNum(newRecNum);
    return style;
}

// The checks run from cheap to costly: empty, unchanged, predefined, taken by another template,
// damaged layout. The lock is taken after them, so a refused name never holds it.
void RenameTemplate(CCustomStyle style, Util::TString name, short form, FormWinTag* window) {
    name = ToStoredName(name.c_str()).c_str();
    if (name.IsEmpty()) {
        constexpr int needsName = 18501;
        OVActionMessageO(GetOVWinInstance(), needsName);
        return;
    }
    // Compared after trimming: "Invoice " typed over "Invoice" is the same name and ends here
    // without a message, even for a predefined template.
    if (name == style.GetName()) return;
    if (style.GetIsPredefined()) return Warn(keepsItsName);
    CCustomStyle other(featurePlain);
    if (EdListFindDuplicate(&style, &other, 0, name.c_str(), nullptr)) {
        // Tells a name that is plainly taken from other conflicts with the duplicate. The first
        // has its own text, and the rest go to the list's usual error handling.
        const ResultCode result = ELCheckDuplicateOrPendingDelete(&style, &other, window);
        if (result == ListResult::nameExists) {
            new DelayedWarnMsg(Text(Strings::refusals, StyleText::nameIsTaken).c_str());
        } else {
            EdListHandleReturn(result, &style, window);
        }
        return;
    }
    const std::unique_ptr<CFormStyle> layout(StyleNew(TypeOf(form), style, featurePlain));
    if (!layout) return;
    if (!ReadOwnLayout(*layout, style)) return Warn(damagedLayout);
    layout->SetTemplateName(name.c_str());
    if (!layout->m_LockStyleNList(window)) return;
    const ResultCode result = layout->SaveUnderOwnName();
    // Released before an error is shown, so that others aren't kept waiting while the message is
    // up.
    layout->m_ReleaseStyleNListLock();
    if (Result::Failed(result)) EdListHandleReturn(result, &style, window);
}

void DeleteTemplate(SelectStyleTag* window) {
    EdListTag* list = GetCustomStyleListPtr();
    // The last template of a kind has to stay. Inactive or not, the count is taken for the view
    // and not for the whole list.
    if (EdListGetTot(list, ViewOf(window->form)) == 1) {
        OVWarnMsgO(StyleText::isOnlyOne);
        return;
    }
    CCustomStyle style = window->style;
    EdListDoDelete(list, window->form, &style, true, deleteNow);
    // Notices that the template with which the window was opened is gone. SelectStyleWindow then
    // hands over a replacement even if the person cancels.
    if (style.GetRecNum() == window->startRecNum && style.GetDeleted()) window->changed = true;
    // The choice is emptied even when the deletion didn't go through, so the person has to pick a
    // template again.
    window->style = CCustomStyle(featurePlain);
}

namespace {

// Draws the page in its own proportions.
void DrawPreview(FormObjTag& page, const CCustomStyle& style, std::string& picture) {
    const std::unique_ptr<CFormStyle> layout(StyleNew(style.GetStyleView(), style, featurePlain));
    if (style.IsNotValid() || !layout) return;
    // Has to come before the page is measured, because the layout tells whether it is landscape.
    layout->ReadLayout();
    constexpr double longSide = 11, shortSide = 8.5;
    constexpr int letterWidth = 6, letterHeight = 12;
    // A portrait page 340 wide becomes 440 high, and a landscape page 440 wide becomes 340 high.
    // The portrait one is then drawn with 340 / 6 = 56 columns and 440 / 12 = 36 rows, fractions
    // dropped.
    const double height = layout->GetLayout().landscape ? page.place.width * shortSide / longSide
                                                        : page.place.width * longSide / shortSide;
    page.place.height = static_cast<int>(height);
    picture = layout->Draw(page.place.width / letterWidth, page.place.height / letterHeight);
}

// For payment receipts the button goes when the feature is on and downloads are disabled; for bill
// payments it is enough that the feature is on.
bool HidesDownload(short form) {
    return (form == CF_PAYMENT_RECEIPT && CPaymentReceiptStyle::IsFeatureEnabled() &&
            CPaymentReceiptStyle::IsDownloadTemplatesDisabled()) ||
           (form == CF_BILL_PAYMENT && CBillPaymentStyle::IsFeatureEnabled());
}

// The list and the name field write into `m_tag`, the handlers act on it, and ShowChosen brings
// the window back in line. The tag belongs to the caller and must outlive the dialog.
class ManageDialog final : public Dialog {
  public:
    explicit ManageDialog(SelectStyleTag& tag) : m_tag(tag) {}

  private:
    void OnReady() override {
        SetUpStyleChoice(m_form->Find(styleList), ViewOf(m_tag.form));
        Show(m_form, !HidesDownload(m_tag.form), downloadButton);
        ShowChosen();
    }
    void OnChanged(short object) override {
        if (object == nameField && m_tag.style.IsValid()) {
            RenameTemplate(m_tag.style, m_tag.name, m_tag.form, m_form);
        }
        // After a refused rename this puts the stored name back into the field. When another
        // template was picked in the list, it fills in that one's name.
        ShowChosen();
    }
    FormClickReturnType OnClicked(short button) override {
        // Closes the window with this button as the answer, which SelectStyleWindow passes to its
        // caller.
        if (button == downloadButton) return clickClose;
        if (button != copyButton && button != deleteButton) return clickGoOn;
        if (m_tag.style.IsValid()) button == copyButton ? Copy() : Delete();
        ShowChosen();
        return clickStay;
    }
    bool AllowsCommand(int command) override {
        return command == menuShowInactive || command == ownCommand;
    }
    void OnDraw(FormObjTag& page, std::string& picture) override {
        DrawPreview(page, m_tag.style, picture);
    }

    void Copy() {
        CCustomStyle original = m_tag.style;
        // Copies within the same kind, so no question about the type appears. The choice moves to
        // the copy once it exists and stays on the original if copying fails.
        const std::unique_ptr<CCustomStyle> copy(
            DuplicateStyleReturnStyle(&original, m_tag.form, styleSameType));
        if (!copy) return;
        m_tag.style = *copy;
        TrackStyleEvent("Copy", "COPY", m_tag.form);
    }
    void Delete() {
        TrackStyleEvent("Delete", "DELETE", m_tag.form);
        DeleteTemplate(&m_tag);
    }
    // Shows the name and the preview of the chosen template.
    void ShowChosen() {
        const CCustomStyle style = m_tag.style;
        // Without a valid template the field is emptied, so the name of a deleted one doesn't
        // linger.
        StoreText(m_tag.name, style.IsValid() ? style.GetName() : "");
        Enable(m_form, !style.GetIsPredefined(), nameField);
        Refresh(m_form, styleList, nameField);
        FormWinInvalidateObj(m_form, preview);
    }

    SelectStyleTag& m_tag;
};

}  // namespace

short SelectStyleWindow(FormWinTag* parent, short form, CCustomStyle* style, FormWinTag*) {
    // With no template of the kind the window isn't shown. The answer is OK all the same, and
    // `*style` stays untouched.
    if (EdListGetTot(GetCustomStyleListPtr(), ViewOf(form)) == 0) {
        OVWarnMsgO(StyleText::noneOfKind);
        return buttonOK;
    }
    SelectStyleTag tag;
    tag.form = form;
    if (style->IsValid()) {
        tag.startRecNum = style->GetRecNum();
        // Looks the caller's template up again by name and kind, as it may have been deleted. If
        // it isn't found, the window starts without a choice and `changed` is set.
        const std::unique_ptr<CCustomStyle> found(FindStyleByName(style->GetName(), form));
        tag.changed = found->IsNew();
        if (!tag.changed) tag.style = *found;
    }
    const short button =
        ManageDialog(tag).RunModal(GetOVListsInstance(), manageForm, parent,
                                   {{styleList, &tag.style}, {nameField, &tag.name}});
    // Cancelling normally leaves the caller's template alone. When that one is gone, the current
    // choice replaces it whatever button was used, provided that something valid is chosen.
    if ((button == buttonOK || tag.changed) && tag.style.IsValid()) *style = tag.style;
    CPaymentReceiptStyle::TrackCustomTemplateStyleData(button, "ManageTemplates");
    if (form == CF_BILL_PAYMENT) {
        CBillPaymentStyle::TrackCustomTemplateStyleData(button, "MANAGE_TEMPLATE");
    }
    return button;
}
