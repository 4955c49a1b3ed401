/*
 * Turns what is entered in the table of custom fields into labels and data types, and stores them
 * in the end. Changes arrive one cell at a time: IsFreeLabel decides whether a label is accepted,
 * then ChangeLabel or ChangeFormat alters the field, asking first if it has values. Refusing
 * leaves the field as it was. SaveDefinitions hands a set of definitions to the list's own store
 * function and sends a notice only after success. DefiningLock has to be held meanwhile, since it
 * also refreshes the definitions that the checks compare with.
 */
#include "lists/customfields/definitions_dialog.h"

#include "frame/field_text.h"
#include "lists/customfields/cfformatmodels.h"
#include "lists/customfields/editcustommultipick.h"
#include "lists/small/el_style.h"
#include "platform/basekit/ops.h"
#include "platform/basekit/text.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"

namespace CustomField {
namespace {

enum Message {
    usedWithoutLabel = 1238,
    labelOfOtherField = 1419,
    labelOfNameField = 1454,
    labelOfItemField = 1455,
    renamesUsedField = 2071,
    useHasChanged = 2072,
    noMoreFields = 2248,
    reformatsUsedField = 2364,
    removesUsedField = 2365,
};

bool IsPickList(int format) { return format == pickOnly || format == pickOrText; }

// The id has to be set first, since the type is all that ApplyCustomFieldFormatModel is given to
// tell the format by.
void SetFormat(CustomFieldsDataType& type, int format) {
    type.SetTypeId(format);
    ApplyCustomFieldFormatModel(type);
}

// Whether to go on with a change of a field for which there are values. They are other ones each
// time.
bool MayChangeUsed(int index, Message question) {
    // A negative result means that no value exists, and then the change goes on without a
    // question.
    return CCustomFieldDefs::CustomDictIndexInUse(index) < 0 || OVConfirmMsgO("", question);
}

}  // namespace

// A field without a label still shows its format if that is other than anyText. A pickOrText field
// (2) is shown as pickOnly (1), the one entry that the drop-down has for both.
int GetShownFormat(const Label& label, const CustomFieldsDataType& type) {
    if (!*label && type.GetTypeId() == anyText) return noFormat;
    return IsPickList(type.GetTypeId()) ? pickOnly : type.GetTypeId();
}

std::unique_ptr<PickListTag> BuildFormatPickList(
    const std::vector<const CustomFieldsDataType*>& types) {
    CFFormatModelList models;
    for (const CustomFieldsDataType* type : types) {
        const CFFormatModel& model = models.GetByID(type->GetTypeId());
        // GetByID gives a model even for an id that it lacks, so the ids are compared to tell a
        // hit from a miss.
        if (model.GetID() == type->GetTypeId()) {
            // A known format gives way to the field's own only if that has a version of at least 1
            // that differs, be it newer or older. With model version 2, a field of version 3
            // replaces it and one of version 0 does not. If several fields differ, the last one
            // wins.
            if (type->GetVersion() < 1 || type->GetVersion() == model.GetVersion()) continue;
            models.RemoveElementByID(type->GetTypeId());
        }
        models.emplace_back(type->GetTypeId(), type->GetVersion(), type->GetName(),
                            type->GetPattern(), type->GetHintText(), type->GetErrorText());
        std::sort(models.begin(), models.end());
    }
    auto formats = PickListNew();
    for (const CFFormatModel& model : models) {
        // Pick lists are left out here because they get a single entry of their own below.
        if (model.GetID() < 0 || IsPickList(model.GetID())) continue;
        PickListAddItem(formats.get(), model.GetID(), model.GetName().c_str());
    }
    PickListAddItem(formats.get(), pickOnly, models.GetByID(pickOnly).GetName().c_str());
    PickListAddItem(formats.get(), separator, PickListTag::separator);
    PickListAddItem(formats.get(), editChoices, "Edit multi-choice list...");
    return formats;
}

bool IsFreeLabel(int index, Util::TString entered, const std::vector<const char*>& othersOfList) {
    entered.Trim();
    // It is compared as it would be kept.
    Label label;
    StoreText(label, entered.c_str());
    const auto isTaken = [&](const char* other, Message warning) {
        const bool isSame = Util::EqualIgnoringCase(other, label);
        if (isSame) OVWarnMsgO3(warning);
        return isSame;
    };
    // Any number of fields may go without a label, so an empty one is never compared.
    if (!*label) return true;
    for (const char* other : othersOfList) {
        if (isTaken(other, labelOfOtherField)) return false;
    }
    // The fields of this list come from the caller, with their unsaved labels; those of the other
    // list come from the definitions. For a name's field, say 4, the loop runs over 30 to 44, for
    // an item's over 0 to 29.
    const CCustomFieldDefs all;
    const bool isOfName = index < ofNames;
    for (int other = isOfName ? ofNames : 0; other < (isOfName ? count : ofNames); ++other) {
        if (isTaken(all.CustomDictGetLabelDirectIndex(other),
                    isOfName ? labelOfItemField : labelOfNameField)) {
            return false;
        }
    }
    return true;
}

void ChangeLabel(int index, Label& label, CustomFieldsDataType& type, bool& dropsValues,
                 Util::TString entered) {
    entered.Trim();
    if (entered == label) return;
    const Message question = entered.IsEmpty() ? removesUsedField : renamesUsedField;
    // Once the values are to be dropped there is nothing left to ask about.
    if (!dropsValues && !MayChangeUsed(index, question)) return;
    // With its old label the field is back, and so are they.
    const CCustomFieldDefs defined;
    const char* former = defined.CustomDictGetLabelDirectIndex(index);
    // If the stored label is "Colour", clearing it sets the mark, entering "Size" then keeps it,
    // and entering "colour" takes it back. Renaming "Colour" to "Size" directly leaves the mark
    // unset, so the values stay.
    dropsValues =
        entered.IsEmpty() || (dropsValues && !Util::EqualIgnoringCase(entered.c_str(), former));
    // This has to come before StoreText, because GetShownFormat must still see the old label to
    // know that the field had no format.
    if (entered.IsEmpty() || GetShownFormat(label, type) == noFormat) SetFormat(type, anyText);
    StoreText(label, entered.c_str());
}

void ChangeFormat(int index, CustomFieldsDataType& type, int format, FormWinTag* parent) {
    // Editing the choices of a field that is a pick list already does not count as a new format,
    // so no question is asked.
    const bool onlyEditsChoices = format == editChoices && IsPickList(type.GetTypeId());
    if (!onlyEditsChoices && !MayChangeUsed(index, reformatsUsedField)) return;
    if (format != editChoices && format != pickOnly) {
        // The separator (-2) and noFormat (-1) can arrive here as well, and both become anyText
        // (0).
        SetFormat(type, std::max<int>(format, anyText));
    } else if (EditCustomMultiPick().ShowDialog(parent, type) == buttonOK) {
        ApplyCustomFieldFormatModel(type);
    }
}

void TellThereAreNoMore() { OVWarnMsgO(noMoreFields); }

Util::Status SaveDefinitions(const void* definitions, const char* check, EdListTag* list,
                             const std::function<Util::Status(CCustomFieldDefs&)>& store) {
    if (!Util::Ops::Verify(definitions, check)) {
        const std::string text = std::string("Cannot Continue--check for ") + check + " failed.";
        Util::Ops::Log(Util::Ops::cannotContinue, text);
        return {Result::nullPointer, text};
    }
    CCustomFieldDefs all;
    const Util::Status status = store(all);
    if (status.Succeeded()) CNotify<CNotifyDataCustFieldChanged>::NotifyAll({list});
    return status;
}

DefiningLock::DefiningLock() {
    constexpr int definingCustomFields = 42;
    if (!m_feature.AcquireLock(nullptr, GetOVWinInstance(), definingCustomFields)) {
        MU_FeatureLockMsg(definingCustomFields);
        return;
    }
    m_templates = LockEntireCustomStyleList();
    if (m_templates) RefreshCustomFieldDefinitions();
}

// The templates are released before m_feature is destroyed, as members outlive the destructor's
// body. So the locks go in the reverse of the order in which they were taken.
DefiningLock::~DefiningLock() {
    if (m_templates) ReleaseEntireCustomStyleList(m_templates);
}

bool DefinitionsDialog::OnSave() {
    if (UsesFieldWithoutLabel()) {
        OVErrorMsgO(0, std::source_location::current(),
                    Text(Strings::moreRefusals, usedWithoutLabel).c_str(), true);
        return false;
    }
    if (IsUseChanged()) OneTimeNotice(useHasChanged);
    const Util::Status status = Store();
    if (status.Failed()) OVWarnMsgO(status.GetMessage().c_str());
    return status.Succeeded();
}

}  // namespace CustomField
