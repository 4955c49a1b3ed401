/*
 * Loads, changes and saves the layout of one template. The working name and layout live in the
 * object, and edits touch nothing stored until Save writes them. The layout goes as text into a
 * table of its own, and the template's record points to it through its layout_id column. Save
 * therefore writes the layout first, to have its number for the record, and does both in one
 * transaction. Template files carry the same text, with the name before it, behind a header and a
 * checksum.
 */
#include "platform/layoutsmith/form_style.h"

#include <cstring>
#include <fstream>

#include "platform/basekit/checksum.h"
#include "platform/basekit/written_files.h"
#include "platform/choicebook/prefs.h"
#include "platform/filewarden/company_file.h"
#include "platform/filewarden/record_numbers.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/record_layout.h"

using namespace OvEnumerations;

namespace {

const DBMgr::TableDefinition layouts(
    "CREATE TABLE IF NOT EXISTS template_layouts (id INTEGER PRIMARY KEY, layout TEXT NOT NULL)");
const DBMgr::NumberedTable numbered("template_layouts");

constexpr std::uint16_t fileVersion = 1;
// ReadFile reads no more than this many bytes.
constexpr std::size_t longestFile = 30000;

// A template's class lies above this library; the columns of its record are known here.
const OVDataDict& FindField(const CAbstractEdListElement& style, const char* column) {
    // Expects a column that the record has, since there is no answer for a missing one. Entries
    // without a column name are passed over before the comparison.
    const DataListInfo& fields = *style.GetList()->m_info;
    const OVDataDict* field = fields.begin();
    while (field != fields.end() && (!field->column || std::strcmp(field->column, column) != 0)) {
        ++field;
    }
    return *field;
}
std::uint32_t GetLayoutNumber(const CAbstractEdListElement& style) {
    const void* record = style.GetDiskDataPtr();
    // 0 stands for "no layout yet", as with a template that has no record data. Store then makes a
    // new one.
    return record ? GetRecordNumber(FindField(style, "layout_id"), record) : 0;
}
void SetField(CAbstractEdListElement& style, const char* column, std::int32_t number) {
    SetRecordNumber(FindField(style, column), style.WritableRecord(), number);
}

using DBMgr::Prepare;

// Answers the number, which is a new one unless there is such a layout; 0 on failure, which is
// then the last one.
std::uint32_t Store(std::uint32_t number, const FormLayout& layout) {
    const std::string text = layout.Write();
    // The row that RETURNING yields tells whether there was a layout to change. Without it, the
    // text is inserted under a newly issued number.
    DBMgr::Statement update =
        Prepare("UPDATE template_layouts SET layout = ? WHERE id = ? RETURNING id");
    update.BindText(1, text);
    update.Bind(2, std::int64_t{number});
    if (update.Next()) {
        return CAbstractEdListElement::Succeeded(update.Run()) ? number : 0;
    }
    std::int64_t added = 0;
    Util::Status status = numbered.IssueNumber(added);
    if (status.Succeeded()) {
        DBMgr::Statement insert =
            Prepare("INSERT INTO template_layouts (id, layout) VALUES (?, ?)");
        insert.Bind(1, added);
        insert.BindText(2, text);
        status = insert.Run();
    }
    return CAbstractEdListElement::Succeeded(status) ? static_cast<std::uint32_t>(added) : 0;
}

// The form goes into the sum along with the text. ReadFile relies on this to turn away files of
// another kind of form, as it doesn't compare the form in the header.
std::uint32_t Sum(std::int16_t form, const std::string& text) {
    return Checksum(std::as_bytes(std::span(text)), form);
}

}  // namespace

// The name is read from the template, so m_template has to stay declared before m_name. The layout
// is the standard one until ReadLayout is called.
CFormStyle::CFormStyle(CustomFormType form, int styleRecNum, FeatureType feature)
    : m_template(EdListInstantiateClass(EdListTypeToList(EL_CUSTOM_STYLE), styleRecNum, feature)),
      m_name(m_template->GetName()),
      m_layout(form) {}

// The template element and m_isStandard stay as they are, so a later Save still writes to this
// object's own record.
CFormStyle& CFormStyle::operator=(const CFormStyle& other) {
    m_name = other.m_name;
    m_layout.Take(other.m_layout);
    return *this;
}

// Drops unsaved changes first, so that a failed read leaves the standard layout and the stored
// name.
bool CFormStyle::ReadLayout() {
    m_name = m_template->GetName();
    m_layout = FormLayout(m_layout.form);
    DBMgr::Statement stored =
        Prepare("SELECT layout FROM template_layouts WHERE id = ?", {GetLayoutNumber(*m_template)});
    if (!stored.Next() || !m_layout.Read(stored.GetText(0))) return false;
    if (!m_layout.followsPreferences) return true;
    // What it was saved with may come from other preferences.
    const auto saved = m_layout.fields.m_fields;
    // Only visibility is put back to the usual, titles stay as saved. A bin column hidden because
    // bins were off at the last save can thus return once they are on, while a field that somebody
    // has chosen gets its saved state back below. Custom fields aren't in the standard layout and
    // keep what was saved.
    for (const StyleField& usual : FormLayout(m_layout.form).fields.m_fields) {
        m_layout.fields.GetFieldByID(usual.id)->ShowAs(usual);
    }
    FollowPreferences();
    for (const StyleField& field : saved) {
        if (field.isChosen) m_layout.fields.GetFieldByID(field.id)->ShowAs(field);
    }
    return true;
}

ResultCode CFormStyle::Save() { return Save(false); }
ResultCode CFormStyle::SaveUnderOwnName() { return Save(true); }

ResultCode CFormStyle::Save(bool needsOwnName) {
    // Kept for the way back: undoing the transaction restores the company file, but not the
    // element in memory.
    const int recNum = m_template->GetRecNum();
    const std::uint32_t before = GetLayoutNumber(*m_template);
    DBMgr::DMTransactionHelper transaction;
    const auto save = [&]() -> ResultCode {
        if (needsOwnName) {
            // Another user may just have named a template.
            if (!m_template->Succeeded(EdListRefreshList(m_template->GetList()))) {
                return Result::fail;
            }
            if (EdListFindDuplicate(m_template.get(), nullptr, 0, m_name.c_str(), nullptr)) {
                return ListResult::nameExists;
            }
        }
        const std::uint32_t number = Store(before, m_layout);
        if (number == 0) return Result::fail;
        // From its first change on the record isn't read again.
        const ResultCode named = m_template->SetName(m_name.c_str(), CBFunctor0());
        if (Result::Failed(named)) return named;
        // The kind of form and the mark of a standard template are written only with a new record,
        // so m_isStandard has no effect on an existing one.
        if (m_template->IsNew()) {
            m_template->SetAbstractType(static_cast<short>(m_layout.form));
            SetField(*m_template, "predefined", m_isStandard);
        }
        SetField(*m_template, "layout_id", static_cast<std::int32_t>(number));
        return m_template->Save();
    };
    const ResultCode result =
        m_template->Succeeded(transaction.GetStatus()) ? save() : Result::fail;
    if (!Result::Failed(result) && m_template->Succeeded(transaction.Commit())) return result;
    // A new template that got a record number during the failed attempt gives it back together
    // with its locks, so that it counts as new again.
    if (m_template->GetRecNum() != recNum) {
        m_template->ReleaseAllLocks();
        m_template->SetRecNum(recNum);
    } else if (m_template->HasDiskData()) {
        // The number of a new layout may go to that of another template now.
        SetField(*m_template, "layout_id", static_cast<std::int32_t>(before));
    }
    // The steps may have succeeded and only the commit failed, which must not be answered as
    // success.
    return Result::Failed(result) ? result : Result::fail;
}

// Changes the working copy only; a Save has to follow.
void CFormStyle::SetUpNew(const char* name, bool isStandard, bool followsPreferences) {
    m_name = name;
    m_layout = FormLayout(m_layout.form);
    m_layout.followsPreferences = followsPreferences;
    m_isStandard = isStandard;
}

// Kinds of forms differ in their fields, so a missing one is skipped. isChosen isn't set, which
// leaves the field open to later changes of the preferences.
void CFormStyle::Use(STYLE_FIELDS id, bool used) {
    if (StyleField* field = m_layout.fields.GetFieldByID(id)) field->Show(used);
}
void CFormStyle::SetSalesTaxFieldsStatus() {
    const bool used = PrefGetPrefHandleRef()->GetSalesTaxEnabled();
    Use(STYLE_TAX, used);
    Use(STYLE_SALES_TAX, used);
}
void CFormStyle::SetUnitFields(bool used) { Use(STYLE_UNIT, used); }
void CFormStyle::m_SetItemPONumber(bool used, int) { Use(STYLE_ITEM_PO_NUMBER, used); }

// Tax and unit fields are switched both ways, but site, bin, serial and lot number are only hidden
// and the item's PO number only shown. In the other case these keep the state they had, which is
// why ReadLayout restores the usual one before calling this.
void CFormStyle::FollowPreferences() {
    const PrefsTag& preferences = *PrefGetPrefHandleRef();
    SetSalesTaxFieldsStatus();
    SetUnitFields(preferences.GetUoMFeature() != 0);
    if (!preferences.GetMultiSite()) Use(STYLE_SITE, false);
    if (!preferences.GetRSB()) Use(STYLE_BIN, false);
    // Both columns go only when neither is tracked; lot numbers alone keep the serial number
    // column too.
    if (!preferences.GetSerialNumberTracking() && !preferences.GetLotNumberTracking()) {
        Use(STYLE_SERIAL_NUMBER, false);
        Use(STYLE_LOT_NUMBER, false);
    }
    if (preferences.IsSOPOLinkFeatureEnabled()) m_SetItemPONumber(true, 1);
}

bool CFormStyle::m_LockStyle() {
    return EdListElementAcquireLock(m_template.get(), lockWrite, nullptr, 0, nullptr);
}

// Takes the list first, then the template. If the template can't be had, the list is let go again,
// so after false there is nothing to release.
bool CFormStyle::m_LockStyleNList(FormWinTag* form) {
    EdListTag* list = m_template->GetList();
    LockReturnInfoType info;
    if (!EdListLockList(&info, list)) {
        EdListTellWhyLocked(info, list, form);
        return false;
    }
    if (EdListElementAcquireLock(m_template.get(), lockWrite, form, 0, nullptr)) return true;
    EdListReleaseLockList(list);
    return false;
}

void CFormStyle::m_ReleaseStyleNListLock() {
    m_ReleaseStyleLock();
    EdListReleaseLockList(m_template->GetList());
}

// Collects the page as a list of lines: title, head fields, one row of column titles, a rule, and
// the foot fields at the bottom.
std::string CFormStyle::Draw(int width, int height) const {
    const auto right = [&](const std::string& text) {
        // Taking the larger of the two sizes keeps the unsigned subtraction from wrapping when the
        // text is wider than the page; such a line is cut at the end.
        return std::string(std::max<std::size_t>(width, text.size()) - text.size(), ' ') + text;
    };
    std::vector<std::string> head{right(m_layout.title)}, foot;
    std::string columns;
    for (const StyleField& field : m_layout.fields.m_fields) {
        if (!field.printed) continue;
        if (field.place == StyleField::head) head.push_back(field.title + ":");
        if (field.place == StyleField::lines) columns += (columns.empty() ? "" : "|") + field.title;
        if (field.place == StyleField::foot) foot.push_back(right(field.title + ":"));
    }
    head.insert(head.end(), {columns, std::string(width, '-')});
    // What is below the lines stands at the foot of the page.
    head.resize(std::max<std::size_t>(head.size() + foot.size(), height) - foot.size());
    head.insert(head.end(), foot.begin(), foot.end());
    head.resize(height);
    std::string page;
    for (const std::string& line : head) page += line.substr(0, width) + "\n";
    return page;
}

bool CFormStyle::ReadFile(const std::string& path, int version) {
    std::ifstream file(path, std::ios::binary);
    std::string bytes(longestFile, '\0');
    file.read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    // A missing file leaves no bytes and is refused by the size check below.
    bytes.resize(file.gcount());
    std::uint32_t sum = 0;
    // The text starts at byte 12, after 8 bytes of header and 4 of checksum.
    constexpr std::size_t start = sizeof(StyleFileHeader) + sizeof sum;
    if (version != fileVersion || bytes.size() < start) return false;
    std::memcpy(&sum, bytes.data() + sizeof(StyleFileHeader), sizeof sum);
    const std::string text = bytes.substr(start);
    const std::size_t end = text.find('\n');
    // Without a line break, end is npos and fails the length check before substr could use it.
    // Read comes last because it changes the layout when it succeeds; the name follows only after
    // that.
    if (sum != Sum(static_cast<std::int16_t>(m_layout.form), text) || end >= styleTitleSize ||
        !m_layout.Read(text.substr(end + 1))) {
        return false;
    }
    m_name = text.substr(0, end);
    return true;
}

bool CFormStyle::WriteFile(const std::string& path) const {
    if (DBMgr::DBManager::BelongsToCompany(path)) return false;
    const std::string text = m_name + "\n" + m_layout.Write();
    const StyleFileHeader header{static_cast<std::int16_t>(m_layout.form), fileVersion,
                                 StyleFileHeader::templateFile};
    // The sum covers name and layout but not the header, just as ReadFile computes it.
    const std::uint32_t sum = Sum(header.form, text);
    const auto bytesOf = [](const auto& value) {
        return std::string(reinterpret_cast<const char*>(&value), sizeof value);
    };
    return WriteWholeFile(path, bytesOf(header) + bytesOf(sum) + text);
}

// Old titles are matched to the fields by position, for at most 18 fields. Only titles are taken
// over, and the caller has to put the answered number into a template's record.
std::uint32_t CFormStyle::CreateRecordFrom54(const CustomStyleTag54& old) {
    auto title = std::begin(old.titles);
    for (StyleField& field : m_layout.fields.m_fields) {
        if (title == std::end(old.titles)) break;
        // A slot holds 42 bytes and may lack a terminator, so the length is bounded; a title of 40
        // characters is cut to 31. Empty or unusable ones leave the field its title.
        const std::string text(*title, strnlen(*title, styleTitleSize - 1));
        if (!text.empty() && IsStyleTitle(text)) field.title = text;
        ++title;
    }
    return Store(0, m_layout);
}

bool CFormStyle::VerifyRecord(const unsigned char*, unsigned char fix) {
    const bool isShared = IsLayoutOfOthers();
    // ReadLayout has to run even for a shared layout, because Save below writes what it loaded.
    // Testing isShared first would save the standard layout instead of a copy.
    if (ReadLayout() && !isShared) return true;
    if (!fix) return false;
    // Theirs stays as it is.
    if (isShared) SetField(*m_template, "layout_id", 0);
    return !Result::Failed(Save());
}

// Templates marked as deleted don't count as users of the layout.
bool CFormStyle::IsLayoutOfOthers() const {
    const EdListTag* list = m_template->GetList();
    DBMgr::Statement others = Prepare("SELECT 1 FROM " + std::string(list->m_description.table) +
                                          " WHERE layout_id = ? AND recnum <> ? AND deleted = 0",
                                      {GetLayoutNumber(*m_template), m_template->GetRecNum()});
    return others.Next();
}

CFormStyle* StyleNew(CustomFormType form, const CAbstractEdListElement& style,
                     FeatureType feature) {
    if (form < CF_INVOICE || form >= CF_NUMFORMTYPES) return nullptr;
    return new CFormStyle(form, style.GetRecNum(), feature);
}

void StyleCreateStandard(bool) {
    EdListTag* list = EdListTypeToList(EL_CUSTOM_STYLE);
    // Kinds that have a template are skipped, so after a failure another call carries on with
    // those still lacking one.
    for (int form = CF_INVOICE; form < CF_NUMFORMTYPES; ++form) {
        if (EdListGetTot(list, static_cast<short>(form + 1)) > 0) continue;
        const auto kind = static_cast<CustomFormType>(form);
        CFormStyle style(kind, 0, featurePlain);
        // Preferences aren't applied here; as the layout follows them, ReadLayout does that at
        // each reading.
        style.SetUpNew(GetStandardTemplateName(kind).c_str(), true, true);
        if (Result::Failed(style.Save())) return;
    }
}

bool StyleDeleteLayout(std::uint32_t layout) {
    return Prepare("DELETE FROM template_layouts WHERE id = ?", {layout}).Run().Succeeded();
}
