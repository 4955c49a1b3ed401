/*
 * Runs two modal forms on a template: Design for its name, title, fields and state, Alignment for
 * its two shifts. Customization gets hold of the style, then DoCustomization locks it, runs Design
 * and unlocks it; CFormStyle::Align does the same with Alignment. Both dialogs keep the layout's
 * written form from the start and compare it on saving, so that an unchanged template isn't saved
 * again.
 */
#include "platform/layoutsmith/customization.h"

#include <algorithm>
#include <cstring>

#include "platform/formsmith/dialog.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/table_source.h"
#include "platform/frontdesk/main_window.h"
#include "platform/layoutsmith/customization_objects.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/edit_form.h"

namespace {

using namespace TemplateForm;
constexpr short customizeForm = 12300, alignForm = 12320;
enum AlignObject : short { rightField = 12322, downField = 12323 };
constexpr int styleTexts = 12300;
enum StyleText { isTooFar = 2, isNoTitle = 3 };

void Warn(int list, int entry) { OVWarnMsgO(Text(list, entry).c_str()); }

// Refers to the layout's own fields and copies nothing, so the vector must stay in place while the
// form is open.
class FieldRows final : public TableSource<StyleField> {
  public:
    explicit FieldRows(std::vector<StyleField>& fields) : m_fields(fields) {}

  private:
    int GetRowCount() override { return static_cast<int>(m_fields.size()); }
    StyleField& RowAt(int row) override { return m_fields[row]; }
    std::vector<FormBinding> GetColumns() override {
        return {{fieldColumn, Cell(&StyleField::GetUsualTitle)},
                {titleColumn, Cell(&StyleField::title)},
                {onScreenColumn, Cell(&StyleField::onScreen)},
                {printedColumn, Cell(&StyleField::printed)}};
    }

    std::vector<StyleField>& m_fields;
};

// A person is told why not.
bool IsSaved(ResultCode result, CFormStyle& style, FormWinTag* form) {
    if (Result::Failed(result)) EdListHandleReturn(result, &style.GetSpecifiedStyle(), form);
    return !Result::Failed(result);
}

// What a person works on until it is saved.
class Design final : public Dialog {
  public:
    explicit Design(CFormStyle& style)
        : m_style(style),
          m_name(style.GetTemplateName()),
          m_title(style.GetLayout().title),
          m_inactive(style.GetSpecifiedStyle().GetIsHidden()),
          m_landscape(style.GetLayout().landscape),
          m_fieldsBefore(style.GetLayout().fields.m_fields),
          m_before(style.GetLayout().Write()) {}

    // Name, title and the two boxes are bound to copies that reach the template only in OnSave.
    // The table works on the layout's fields directly, which is why their first state is kept
    // apart in m_fieldsBefore.
    void Run(FormWinTag* parent) {
        FieldRows fields(m_style.GetLayout().fields.m_fields);
        RunModal(GetOVWinInstance(), customizeForm, parent,
                 {{nameField, &m_name},
                  {inactiveBox, &m_inactive},
                  {titleField, &m_title},
                  {landscapeBox, &m_landscape},
                  {fieldsTable, &fields}});
    }

  private:
    void OnReady() override {
        CAbstractEdListElement& element = m_style.GetSpecifiedStyle();
        element.InitializeEditForm(m_form, element.GetView());
    }
    bool OnSave() override;

    CFormStyle& m_style;
    std::string m_name, m_title;
    bool m_inactive, m_landscape;
    // A refused save has changed the template already.
    const std::vector<StyleField> m_fieldsBefore;
    // These start from m_name and m_inactive, which therefore have to be declared above them.
    const std::string m_before, m_nameBefore = m_name;
    const bool m_inactiveBefore = m_inactive;
};

// Name and titles are checked before anything is put into the template. Where a check on them
// fails, the person is warned and taken to the object concerned.
bool Design::OnSave() {
    constexpr int nameIsTaken = 691, nameIsMissing = 72;
    const auto refuseName = [this](int why) {
        Warn(Strings::refusals, why);
        FormWinSelectObj(m_form, nameField, 0);
        return false;
    };
    // Leading spaces are dropped: "  Invoice" becomes "Invoice", and a name of nothing but spaces
    // counts as missing.
    const std::string name = m_name.c_str() + std::strspn(m_name.c_str(), " ");
    if (name.empty()) return refuseName(nameIsMissing);
    auto& fields = m_style.GetLayout().fields.m_fields;
    // Kept apart from the check of the fields to know where to lead the person: to the title if
    // that is wrong, otherwise to the table.
    const bool isTitled = IsStyleTitle(m_title);
    if (!isTitled || !std::ranges::all_of(fields, IsStyleTitle, &StyleField::title)) {
        Warn(styleTexts, isNoTitle);
        FormWinSelectObj(m_form, isTitled ? fieldsTable : titleField, 0);
        return false;
    }
    CAbstractEdListElement& element = m_style.GetSpecifiedStyle();
    // Asked only when the template is to become inactive.
    if (m_inactive && EdListKeepsActive(element)) return false;
    m_style.GetLayout().title = m_title;
    m_style.GetLayout().landscape = m_landscape;
    for (std::size_t i = 0; i < fields.size(); ++i) {
        const StyleField& before = m_fieldsBefore[i];
        // Worked out from the first state at every attempt. If a tick is changed, the save refused
        // and the tick put back, a field that wasn't chosen before is again not chosen. The two
        // lists must keep the same length and order.
        fields[i].isChosen = before.isChosen || fields[i].onScreen != before.onScreen ||
                             fields[i].printed != before.printed;
    }
    // Has to come after title, direction and choices are in the layout, as Write must show them to
    // be compared. A new template is saved even if nobody changed anything.
    if (element.IsNotNew() && name == m_nameBefore && m_inactive == m_inactiveBefore &&
        m_style.GetLayout().Write() == m_before) {
        return true;
    }
    m_style.SetTemplateName(name.c_str());
    // Name and state are set before the save. If the state is refused, nothing is saved.
    const ResultCode hidden = element.SetIsHidden(m_inactive, CBFunctor0());
    if (Result::Failed(hidden)) return false;
    const ResultCode result = m_style.SaveUnderOwnName();
    // A name that is taken is handled here and not in IsSaved, to bring the person back to the
    // name field.
    if (result == ListResult::nameExists) return refuseName(nameIsTaken);
    return IsSaved(result, m_style, m_form);
}

// The form's fields are bound to the layout itself, so the old shifts survive only in the text
// taken by the constructor.
class Alignment final : public Dialog {
  public:
    explicit Alignment(CFormStyle& style) : m_style(style), m_before(style.GetLayout().Write()) {}

  private:
    bool OnSave() override {
        const FormLayout& layout = m_style.GetLayout();
        if (layout.Write() == m_before) return true;
        // The larger shift counts, whatever its sign: 2 to the right and -5 down are measured as
        // 5. Exactly farthestShift still passes.
        if (std::max(std::abs(layout.right), std::abs(layout.down)) <= FormLayout::farthestShift) {
            return IsSaved(m_style.Save(), m_style, m_form);
        }
        Warn(styleTexts, isTooFar);
        return false;
    }

    CFormStyle& m_style;
    const std::string m_before;
};

}  // namespace

Customization::Customization(const char*, FormWinTag*, const CAbstractEdListElement& style,
                             OvEnumerations::CustomFormType form, FormWinTag* parent,
                             CFormStyle* layout)
    : m_style(layout), m_parent(parent) {
    // A layout that is handed in is used as it stands, without being read again. Otherwise
    // StyleNew may give none, which DoCustomization then reports.
    if (m_style) return;
    m_style.reset(StyleNew(form, style, featurePlain));
    if (m_style) m_style->ReadLayout();
}

Util::Status Customization::DoCustomization() {
    if (!m_style) return Util::Status(Result::fail, "The template can't be customised now.");
    // The person has been told who works on it.
    if (!m_style->m_LockStyle()) return {};
    // Returns when the form is done, so the lock covers all of the editing and is released whether
    // the person saved or not. The result doesn't tell which.
    Design(*m_style).Run(m_parent);
    m_style->m_ReleaseStyleLock();
    return {};
}

void CFormStyle::Align(FormWinTag* parent) {
    ReadLayout();
    if (!m_LockStyle()) return;
    // The layout has to be read by now, because Alignment takes its text for comparison when it is
    // constructed, before the person can change a shift.
    Alignment(*this).RunModal(GetOVWinInstance(), alignForm, parent,
                              {{rightField, &m_layout.right}, {downField, &m_layout.down}});
    m_ReleaseStyleLock();
}
