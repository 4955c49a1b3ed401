/*
 * Keeps the company's wording for contact labels and ties the contact rows of a name to form
 * objects, pick lists and the list cache. The words sit in one map that is filled when a company
 * is opened and cleared when it is closed; a label without an entry there has its usual text.
 * Lookups by label search the rows for the one that shows it. The sub-form procedures share one
 * routine, which binds a range of objects at set-up and refills the pick lists when a label
 * changes.
 */
#include "lists/names/contact_labels.h"

#include "frame/refused_setters.h"
#include "lists/names/el_cname.h"
#include "lists/names/el_name.h"
#include "lists/names/employee_form_objects.h"
#include "platform/basekit/text.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/sub_form.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rowcellar/contact_labels.h"
#include "platform/rowcellar/contact_rows.h"

using namespace NameForm;
using namespace OvEnumerations;

namespace {

constexpr int usualLabels = 14704;
// Labels have the odd objects and values the even ones: row 0 has its label at 637 and its value
// at 638, row 4 has 639 and 640, and so on up to row 7 with 651 and 652.
constexpr short firstLabelField = 637, lastLabelField = 651;
// In the order of their objects: a label and then its value.
constexpr int rowsOnForm[] = {0, 4, 1, 5, 2, 6, 3, 7};

// Those that the company has its own words for.
std::map<int, ContactLabelRow> ownLabels;

class LabelKeeper final : CNotify<CNotifyDataOpenSystem>, CNotify<CNotifyDataSystemClosed> {
    void OnNotify(const CNotifyDataOpenSystem*) override { GetContactsFieldLabels(); }
    void OnNotify(const CNotifyDataSystemClosed*) override { ownLabels.clear(); }
} labelKeeper;

// Looks up with find and not with the index operator, which would add an empty entry and so hide
// the usual text from then on.
std::string GetLabel(int label) {
    const auto own = ownLabels.find(label);
    return own == ownLabels.end() ? Text(usualLabels, label) : own->second.name;
}

// -1 when none shows it.
long FindRow(const CName& name, int label) {
    for (long row = 0; row < contactRowCount; ++row) {
        if (name.GetContactInfoIDData(row) == label) return row;
    }
    return -1;
}

void FillLabels(PickListTag* list, const CName& name, int row) {
    PickListClear(list);
    for (int label = 1; label <= contactLabelCount; ++label) {
        // The row's own label stays on offer, or the list would lack the very choice it shows. If
        // row 0 shows label 1 and row 4 shows label 3, the list of row 0 has 1 but not 3.
        if (label == name.GetContactInfoIDData(row) || FindRow(name, label) < 0) {
            PickListAddItem(list, label, GetLabel(label).c_str());
        }
    }
}

}  // namespace

void GetContactsFieldLabels() {
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (!file || static_cast<FileKind>(file->GetKind()) == FileKind::records) return;
    ReadContactLabels(ownLabels).LogFailure();
}

void ShowDefaultContactLabels(NameFields& record) {
    int row = 0;
    for (const auto& [label, own] : ownLabels) {
        // The map is walked in ascending order of label, and row moves on only when a label is
        // taken. Of the labels 1, 2 and 3, with 2 not shown by default, row 0 gets 1 and row 1
        // gets 3. Later rows keep what they had.
        if (own.isShownByDefault && IsContactLabel(label) && row < contactRowCount) {
            record.contactLabels[row++] = label;
        }
    }
}

// The rows of a form.

bool IsContactLabelField(short object) {
    return object >= firstLabelField && object <= lastLabelField &&
           (object - firstLabelField) % 2 == 0;
}

void RefillContactLabelPickLists(const CName& name, FormMgrTag* form) {
    short object = firstLabelField;
    for (const int row : rowsOnForm) {
        // A sub-form with just part of the rows lacks the other objects. The number has to move on
        // for those too, or later lists would be filled for the wrong row.
        if (const FormObjTag* field = form->Find(object))
            FillLabels(field->GetPickList(), name, row);
        object += 2;
    }
}

std::vector<FormBinding> GetContactRowBindings(const CName& name) {
    std::vector<FormBinding> bindings;
    int object = firstLabelField;
    for (const int row : rowsOnForm) {
        auto labels = PickListNew();
        FillLabels(labels.get(), name, row);
        bindings.emplace_back(object++, name.ContactInfoIDDataBinder(row), std::move(labels));
        bindings.emplace_back(object++, name.ContactInfoValueDataBinder(row));
    }
    return bindings;
}

namespace {

// A sub-form with the rows whose objects lie in that range.
std::int64_t ContactRowsProc(FormMgrTag* subForm, FormEventType event, short objectId,
                             short definition, int firstObject, int lastObject) {
    if (event != subFormSetUp && event != formDataChanged) return 0;
    const CName* name = CName::GetNameFromSubFormMgr(subForm);
    // Without a name the set-up answers 1, as it does below when SubFormSetOffsets answers false;
    // a data change answers 0.
    if (!name) return event == subFormSetUp;
    if (event == formDataChanged) {
        // A changed label frees the old choice and uses up the new one, which alters what the
        // other rows may offer, so the lists are refilled together.
        if (IsContactLabelField(objectId)) RefillContactLabelPickLists(*name, &subForm->window);
        return 0;
    }
    FormColor fields = 0, background = 0;
    GetDefaultFormColours(fields, background);
    FormMgrSetColors(subForm, fields, background);
    std::vector<FormBinding> bindings = GetContactRowBindings(*name);
    // The bindings are built for the whole set of rows and then cut to the range, which keeps the
    // pairing of objects and rows in one place. For 637 to 640 the rows 0 and 4 are left.
    std::erase_if(bindings, [=](const FormBinding& each) {
        return each.object < firstObject || each.object > lastObject;
    });
    return !SubFormSetOffsets(subForm, GetOVListsInstance(), definition, definition, bindings);
}

constexpr short allRowsForm = 1468, firstRowsForm = 1474, otherRowsForm = 1473;
constexpr short firstOfOtherRows = 641, lastValueField = lastLabelField + 1;

}  // namespace

std::int64_t EmpContactSubFormProc(FormMgrTag* subForm, FormEventType event, FormObjTag*,
                                   short objectId, std::int64_t, std::int64_t) {
    return ContactRowsProc(subForm, event, objectId, allRowsForm, firstLabelField, lastValueField);
}

std::int64_t RequiredInfoContactSubFormProc(FormMgrTag* subForm, FormEventType event, FormObjTag*,
                                            short objectId, std::int64_t, std::int64_t) {
    return ContactRowsProc(subForm, event, objectId, firstRowsForm, firstLabelField,
                           firstOfOtherRows - 1);
}

std::int64_t AdditionalInfoContactSubFormProc(FormMgrTag* subForm, FormEventType event, FormObjTag*,
                                              short objectId, std::int64_t, std::int64_t) {
    return ContactRowsProc(subForm, event, objectId, otherRowsForm, firstOfOtherRows,
                           lastValueField);
}

// Values by their labels.

short CName::GetContactIDFromLabelInfo(const Util::TString& text) const {
    for (short label = 1; label <= contactLabelCount; ++label) {
        // Compares with the usual texts, so a company's own word isn't found here. GetLabelData
        // goes by GetLabel instead.
        if (Util::EqualIgnoringCase(text.c_str(), Text(usualLabels, label).c_str())) return label;
    }
    return -1;
}

Util::TString CName::GetContactLabelInfoFromID(short label) const {
    return IsContactLabel(label) ? Text(usualLabels, label).c_str() : "";
}

void CName::GetContactlabels(std::vector<Util::TString>& labels) const {
    for (int label = 1; label <= contactLabelCount; ++label) {
        labels.emplace_back(GetLabel(label).c_str());
    }
}

bool CName::GetLabelData(const Util::TString& text, Util::TString& value) const {
    int label = 1;
    // Without a match the loop ends on a number that is no label, which GetLabelDataForId answers
    // with an empty value and false.
    while (IsContactLabel(label) && !Util::EqualIgnoringCase(text.c_str(), GetLabel(label).c_str()))
        ++label;
    return GetLabelDataForId(label, value);
}

bool CName::GetLabelDataForId(int label, Util::TString& value) const {
    // A label that no row shows counts as absent. A row that shows it with an empty value still
    // answers true.
    const long row = IsContactLabel(label) ? FindRow(*this, label) : -1;
    value = row < 0 ? "" : GetContactInfoValueData(row);
    return row >= 0;
}

ResultCode CName::SetLabelDataForId(int label, const Util::TString& value, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    if (!IsContactLabel(label)) return Result::fail;
    long row = FindRow(*this, label);
    if (row < 0) {
        // When no row shows the label, the first row with an empty value is given over to it,
        // whatever label that row had. With rows 0 and 1 filled and row 2 empty, row 2 is taken.
        // If none is empty, the call fails and changes nothing.
        row = 0;
        while (row < contactRowCount && *GetContactInfoValueData(row)) ++row;
        if (row == contactRowCount) return Result::fail;
        // The label goes first, so that the value is stored in a row that already shows it.
        const ResultCode shown = SetContactInfoIDData(row, static_cast<short>(label), sender);
        if (Result::Failed(shown)) return shown;
    }
    return SetContactInfoValueData(row, value.c_str(), sender);
}

bool CName::SetTitle(const Util::TString& title) {
    KeepUnchangedRecord();
    NameType* record = Writable();
    if (record) StoreText(record->userTitle, title.c_str());
    return record != nullptr;
}

void CName::CopyContactInfo(const CName& source) {
    constexpr short objects[] = {phoneField,         faxField,        contactField,
                                 altPhoneField,      altContactField, emailField,
                                 billToField,        streetField,     EmployeeForm::secondStreet,
                                 EmployeeForm::city, firstNameField,  middleNameField,
                                 lastNameField,      salutationField, titleField,
                                 companyField};
    ResultCode refusal = FirstRefusal(
        {SetWholeAddr(source.GetWholeAddr()), SetCompanyName(source.GetCompanyName())});
    SetUserTitle(source.GetUserTitle());
    for (long row = 0; row < contactRowCount; ++row) {
        // A braced list is evaluated from left to right, so the row gets its label before its
        // value. A refusal doesn't stop the loop; the later rows are still tried.
        refusal =
            FirstRefusal({refusal, SetContactInfoIDData(row, source.GetContactInfoIDData(row)),
                          SetContactInfoValueData(row, source.GetContactInfoValueData(row))});
    }
    // The fields have more room than the rows; one that is the same is to take no row.
#define COPY(Field)                                          \
    if (std::strcmp(Get##Field(), source.Get##Field()) != 0) \
    refusal = FirstRefusal({refusal, Set##Field(source.Get##Field())})
    COPY(CellularNum);
    COPY(Contact1);
    COPY(Contact2);
    COPY(Email);
    COPY(CCEmail);
    COPY(FaxNum);
    COPY(First);
    COPY(Mi);
    COPY(Last);
    COPY(PagerNum);
    COPY(Salutation);
    COPY(Tel1);
    COPY(Tel2);
    COPY(NoteOrAccNum);
#undef COPY
    if (FormWinTag* form = GetEditForm()) Refresh(form, objects);
    if (Result::Failed(refusal)) EdListHandleReturn(refusal, this, GetEditForm());
}

Util::Status CName::DeleteNameContacts() {
    if (!IsMultiCurrencySupported()) return {};
    const Util::Status status = DBContactsInfo::DeleteExtendedContacts(GetRecNum());
    if (status.Failed()) {
        Util::Ops::Log(Util::Ops::error, "DeleteNameContacts: Error:" + status.GetMessage());
    }
    return status;
}

// Rows of the list cache.

void CName::PopulateContactInfo(NameListTag* row, const DQE::IDBResultSetRow& from) {
    const int label = from.GetInteger(0), position = from.GetInteger(2);
    if (!IsContactLabel(label)) return;
    const std::string value = from.GetText(1);
    if (label == contactPhone) row->tel1.Set(value.c_str());
    if (label == contactAltPhone) row->tel2.Set(value.c_str());
    if (label == contactFax) row->faxNum.Set(value.c_str());
    if (label == contactEmail) row->email.Set(value.c_str());
    if (label == contactCCEmail) row->ccEmail.Set(value.c_str());
    if (label == contactMobile && row->type == NAME_EMPLOYEE) row->cellularNum.Set(value.c_str());
    // Values are filed by label and labels by position, both counted from 1. Label 3 at position 2
    // puts its value in contactValues[2] and a 3 in contactLabels[1]. With a position out of range
    // the value is kept, but no row is set to show it.
    row->contactValues[label - 1].Set(value.c_str());
    if (position >= 1 && position <= contactRowCount) row->contactLabels[position - 1] = label;
}

void CName::PopulatePrimarySecondaryContactsInfo(NameListTag* row,
                                                 const DQE::IDBResultSetRow& from) {
    constexpr short primary = 1, secondary = 2;
    char person[LN_NAME + 1];
    NameMerge(person, from.GetText(1).c_str(), from.GetText(2).c_str(), from.GetText(3).c_str(),
              false);
    if (from.GetSmallInteger(4) == primary) row->contact1.Set(person);
    if (from.GetSmallInteger(4) == secondary) row->contact2.Set(person);
}
