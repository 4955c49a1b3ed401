/*
 * Reads the definitions of the custom fields into a snapshot, answers questions from it and writes
 * changes back in one transaction. The constructor shares the kept snapshot while the change
 * numbers of the definition list's records are the same, and reads a new one otherwise. Change
 * refreshes the list, writes against the snapshot of that moment, drops the kept one and rebuilds
 * the engine's tables. The kept state also notes from which snapshot each table was built, so
 * NeedsRefreshing can compare pointers instead of contents. A snapshot isn't altered once it has
 * been read, which keeps the answers of older objects valid.
 */
#include "lists/customfields/customfielddefs.h"

#include <array>
#include <charconv>
#include <vector>

#include "lists/customfields/cfattributes.h"
#include "lists/customfields/cfformatmodels.h"
#include "lists/customfields/el_cattribdef.h"
#include "lists/items/el_citem.h"
#include "lists/names/el_cname.h"
#include "platform/filewarden/company_file.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"

// One field, as it is stored or as a caller wants it. An empty label means that it isn't defined,
// and then lists and type don't count. dropsValues comes only from callers; reading leaves it
// false.
struct CCustomFieldDefs::Field {
    std::string label;
    std::uint32_t lists = 0;  // AttributeLists
    CustomFieldsDataType type;
    bool dropsValues = false;
    // Of its definition. A deleted field keeps that, for when it is defined again.
    int recNum = 0;
};

struct CCustomFieldDefs::Fields {
    std::array<Field, CustomField::count> byIndex;
    // Of each record of the list when the fields were read: while these are the same, so are they.
    std::vector<std::int64_t> changes;
    // One of them couldn't be read, and so none may be written.
    Util::Status failure;
};

namespace {

using Field = CCustomFieldDefs::Field;
using Fields = CCustomFieldDefs::Fields;
using SharedFields = std::shared_ptr<const Fields>;

// The attributes of a definition.
constexpr char numberName[] = "Number", formatName[] = "Format", choicesName[] = "Choices";

// Who uses the fields that the views of the name list show.
constexpr std::pair<short, std::uint32_t> nameViews[] = {
    {1, AttributeLists::customers}, {2, AttributeLists::vendors}, {3, AttributeLists::employees}};

// The state that all CCustomFieldDefs objects share. The last four members own their snapshots
// instead of just noting addresses, so a new snapshot can't be given the address of an old one and
// pass for it in NeedsRefreshing.
struct Kept {
    SharedFields latest;
    // From which each of the engine's tables was built.
    SharedFields nameSlots, nameLabels, itemSlots, itemLabels;
};

Kept& GetKept() {
    // Never destroyed: a company file may be closed while the program ends.
    static auto& kept = *new Kept;
    return kept;
}

std::string GetOwner() { return StringFromGUID2(CCFFormatAttributeEx::GetOwnerGUID()); }

// A number past the names' fields becomes -1, which Get answers with the undefined field. Without
// the check, field 30 of a name would be read as field 0 of an item. IndexOfItem needs no such
// check, because 30 + 15 lies beyond the last index and Get turns it away.
int IndexOfName(int field) { return field < CustomField::ofNames ? field : -1; }
int IndexOfItem(int field) { return field >= 0 ? CustomField::ofNames + field : -1; }

// -- Reading

std::vector<std::int64_t> GetChanges() {
    EdListTag& list = GetAttributeDefListRef();
    // A list without a cache passes for an empty one. Record numbers start at 1, so the change of
    // record n lies at n - 1.
    std::vector<std::int64_t> changes(list.GetCache() ? list.GetFileCount() : 0);
    for (int at = 0; at < std::ssize(changes); ++at) changes[at] = list.GetHeader(at + 1)->change;
    return changes;
}

// -1 for a definition that is no numbered field.
int ReadIndex(const CAttributeContainer& attributes) {
    const std::string* text = attributes.Find(numberName, GetOwner());
    // from_chars leaves the index alone when it finds no number, so a missing or unreadable text
    // stays at -1. "7" gives 7 and "45" is past the last field and gives -1, but "-5" comes back
    // as -5. Callers therefore test for less than 0.
    int index = -1;
    if (text) std::from_chars(text->data(), text->data() + text->size(), index);
    return index < CustomField::count ? index : -1;
}

// A format that is damaged leaves the field to any text.
CustomFieldsDataType ReadType(CAttributeDef& definition, const CAttributeContainer& attributes,
                              const CFFormatModelList& formats) {
    CustomFieldsDataType type;
    CCFFormatAttributeEx format(&definition);
    CCFPickAttributeEx choices(&definition);
    // Both attributes are read before anything is copied, so a failure in either one gives back
    // the default type and not a half-filled one.
    if (Result::Failed(format.ReadFrom(attributes, formatName, GetOwner())) ||
        Result::Failed(choices.ReadFrom(attributes, choicesName, GetOwner()))) {
        Util::Ops::Log(Util::Ops::error, std::string("The format of the custom field ") +
                                             definition.GetName() + " can't be read.");
        return type;
    }
    format.CopyTo(type);
    // A newer model replaces the stored format only if it has the very same ID. A type stored with
    // version 1 is thus brought up to version 2 in memory; nothing is written here.
    const CFFormatModel& newest = formats.GetByID(type.GetTypeId());
    if (newest.GetID() == type.GetTypeId() && newest.GetVersion() > type.GetVersion()) {
        ApplyCustomFieldFormatModel(type);
    }
    type.SetPickChoices(choices.GetChoices());
    // Comes last, since the calls above may set the flag, and a type fresh from its record counts
    // as unchanged.
    type.ClearDirtyFlag();
    return type;
}

SharedFields ReadFields() {
    auto fields = std::make_shared<Fields>();
    // Taken before the records are read. If one changes in between, the snapshot looks outdated
    // and is read again; the other way round it would pass for current with old contents.
    fields->changes = GetChanges();
    const CFFormatModelList formats;
    for (int recNum = 1; recNum <= std::ssize(fields->changes); ++recNum) {
        CAttributeDef definition(recNum, featurePlain);
        if (definition.GetDeleted() || !definition.IsCustField()) continue;
        CAttributeContainer attributes;
        attributes.SetListOwnerAccessFlag(AttributeLists::definitions, definition);
        // The loop goes on, so the other fields can still be shown. The failure stays with the
        // snapshot: Change refuses to write against it, and the constructor won't use it a second
        // time.
        if (Util::Status read = attributes.Read(); read.Failed()) {
            read.LogFailure();
            fields->failure = read;
        }
        const int index = ReadIndex(attributes);
        if (index < 0) continue;
        Field& field = fields->byIndex[index];
        // Set ahead of the check for deletion, so that WriteField can later revive this record
        // through Redefine and doesn't add a second one with the same number.
        field.recNum = recNum;
        if (definition.IsMarkedForDelete()) continue;
        field.label = definition.GetName();
        field.lists = definition.GetListAccess();
        field.type = ReadType(definition, attributes, formats);
    }
    return fields;
}

// -- Writing

// Texts count letter by letter here, unlike in the comparison of data types.
bool IsSame(const Field& a, const Field& b) {
    if (a.label != b.label) return false;
    // The labels are equal at this point, so an empty one means that neither field is defined.
    // Pattern and choices are compared again because == on the types ignores case; without that, a
    // choice changed from "red" to "Red" would not be stored.
    return a.label.empty() ||
           (a.lists == b.lists && a.type == b.type && a.type.GetPattern() == b.type.GetPattern() &&
            a.type.GetPickChoices() == b.type.GetPickChoices());
}

Util::Status ExplainRefusal(ResultCode result, const std::string& label) {
    if (!Result::Failed(result)) return {};
    constexpr int nameIsTaken = 1, notSaved = 2, texts = 4701;
    // A clash with a public name and one with another name of the same owner give the user the
    // same message.
    const bool isTaken = result == AttributeDefResult::publicNameExists ||
                         result == AttributeDefResult::ownerHasName;
    return {result, Text(texts, isTaken ? nameIsTaken : notSaved, label)};
}

ResultCode WriteAttributes(CAttributeDef& definition, int index, const CustomFieldsDataType& type) {
    if (!definition.ReadFromDisk()) return Result::fail;
    CAttributeContainer& attributes = definition.GetAttributeContainer();
    CCFFormatAttributeEx format(&definition);
    format.CopyFrom(type);
    CCFPickAttributeEx choices(&definition);
    choices.SetChoices(type.GetPickChoices());
    // The first failure ends the chain and is returned, and WriteField then skips Save.
    ResultCode result = attributes.Set(numberName, GetOwner(), std::to_string(index));
    if (!Result::Failed(result)) result = format.WriteTo(attributes, formatName, GetOwner());
    if (!Result::Failed(result)) result = choices.WriteTo(attributes, choicesName, GetOwner());
    return result;
}

// WriteField comes here for any field that has a record, deleted or not. The list access is reset
// before it is set, so the outcome doesn't depend on who used the field before.
ResultCode Redefine(CAttributeDef& definition, const Field& field) {
    ResultCode result = definition.Undelete();
    if (!Result::Failed(result)) result = definition.SetName(field.label.c_str());
    if (!Result::Failed(result)) result = definition.ResetListAccess();
    return Result::Failed(result) ? result : definition.SetListAccess(field.lists);
}

ResultCode WriteField(int index, int recNum, const Field& field) {
    CAttributeDef definition(recNum, featurePlain);
    const ElementWriteLock lock(definition);
    if (!lock) return ListResult::noWriteLock;
    // An empty label asks for deletion and needs an existing record. Callers see to that: Remove
    // skips a field without a label, and IsSame passes over one that had none and gets none. A
    // recNum of 0 together with a label makes a new record.
    if (field.label.empty()) return definition.MarkForDelete();
    ResultCode result = recNum ? Redefine(definition, field)
                               : definition.Initialize(
                                     field.label.c_str(), CAttributeDef::GetOVCustFieldOwnerId(),
                                     ATTRIBUTE_STRING, AttributeControl::isPublic, field.lists, 0);
    if (!Result::Failed(result)) result = WriteAttributes(definition, index, field.type);
    return Result::Failed(result) ? result : definition.Save();
}

// No two definitions have the same name, not even for a moment or when one is deleted. So one that
// has lost its label, or is about to, first gives it up if another field is to get it.
ResultCode GiveUpLabel(int recNum, std::span<const Field> wanted) {
    CAttributeDef definition(recNum, featurePlain);
    const auto isWanted = [&](const Field& field) {
        // The record's own field doesn't count as a rival, so changing "Size" to "size" gives up
        // nothing. When two fields swap labels, each is wanted by the other; both records take a
        // name such as "(former field 7)" first, and the labels can then be handed over in any
        // order.
        return field.recNum != recNum && Util::EqualIgnoringCase(field.label, definition.GetName());
    };
    if (std::ranges::none_of(wanted, isWanted)) return Result::ok;
    const ElementWriteLock lock(definition);
    if (!lock) return ListResult::noWriteLock;
    const ResultCode result =
        definition.SetName(("(former field " + std::to_string(recNum) + ")").c_str());
    return Result::Failed(result) ? result : definition.Save();
}

// Those for which the field has a value.
DBMgr::Statement FindHolders(int index) {
    // The columns of both tables count from 1: index 0 is custom_1 of the names, and index 30 is
    // custom_field_1 of the items.
    const bool isOfNames = index < CustomField::ofNames;
    const std::string table = (isOfNames ? nameList : itemList).table;
    const std::string column = isOfNames
                                   ? "custom_" + std::to_string(index + 1)
                                   : "custom_field_" + std::to_string(index - IndexOfItem(0) + 1);
    return DBMgr::Prepare("SELECT recnum FROM " + table + " WHERE NOT deleted AND " + column +
                          " <> ''");
}

template <class Element>
Util::Status DropValue(int recNum, int field) {
    Element element(recNum, featurePlain);
    const ElementWriteLock lock(element);
    // One record that is locked or refuses is enough to end Remove, and with it the whole change;
    // the values dropped before come back with the transaction.
    if (!lock) return ExplainRefusedLock();
    const ResultCode result = element.SetCustFieldData(field, "");
    if (Result::Failed(result)) return Refuse(result, element);
    return element.WriteToDisk() ? Util::Status() : Element::GetLastFailure(Refusal::restNotSaved);
}

// With its values, or they would show up in the next field that is defined in its place. They stay
// as long as there is a definition that requires them.
Util::Status Remove(int index, const Field& field) {
    const ResultCode removed =
        field.label.empty() ? Result::ok : WriteField(index, field.recNum, {});
    if (Result::Failed(removed)) return ExplainRefusal(removed, field.label);
    // The numbers are gathered before the first value is dropped, because dropping changes the
    // very column by which the statement selects.
    std::vector<int> recNums;
    DBMgr::Statement holders = FindHolders(index);
    while (holders.Next()) recNums.push_back(static_cast<int>(holders.GetInt(0)));
    // The loop above ends alike after the last row and after a failure; only the status tells them
    // apart.
    Util::Status status = holders.GetStatus();
    for (const int recNum : recNums) {
        if (status.Failed()) break;
        status = index < CustomField::ofNames ? DropValue<CName>(recNum, index)
                                              : DropValue<CItem>(recNum, index - IndexOfItem(0));
    }
    return status;
}

// Works in two passes inside one transaction. The first frees labels that other fields are to get,
// the second writes the fields that differ. Every early return skips Commit, so nothing of a
// failed change remains.
Util::Status WriteFields(const Fields& stored, int firstIndex, std::vector<Field> wanted) {
    DBMgr::DMTransactionHelper together;
    if (together.GetStatus().Failed()) return together.GetStatus();
    for (int at = 0; at < std::ssize(wanted); ++at) {
        // Callers don't know the records, so they come from the stored fields. GiveUpLabel needs
        // them to tell a field from its rivals, and WriteField to choose between an old record and
        // a new one.
        wanted[at].recNum = stored.byIndex[firstIndex + at].recNum;
    }
    for (int index = 0; index < CustomField::count; ++index) {
        const Field& field = stored.byIndex[index];
        // All fields are visited, because a name's field may want the label of an item's field and
        // the reverse. `at` is the place in `wanted`; outside of it the field isn't being changed.
        // With a firstIndex of 30, index 32 is at 2 and index 5 at -25.
        const int at = index - firstIndex;
        const bool losesLabel =
            at >= 0 && at < std::ssize(wanted) && wanted[at].label != field.label;
        // Without a record there is no name to give up. A field that keeps its label isn't renamed
        // either, even if another one wants the same.
        if (!field.recNum || !(field.label.empty() || losesLabel)) continue;
        const ResultCode result = GiveUpLabel(field.recNum, wanted);
        if (Result::Failed(result)) return ExplainRefusal(result, field.label);
    }
    for (int at = 0; at < std::ssize(wanted); ++at) {
        const Field& field = wanted[at];
        Field before = stored.byIndex[firstIndex + at];
        if (field.dropsValues) {
            const Util::Status status = Remove(firstIndex + at, before);
            if (status.Failed()) return status;
            // Remove has just deleted the definition, so the comparison has to see an undefined
            // field. Otherwise a field that keeps its label and format and only drops its values
            // would count as unchanged and stay deleted.
            before = {};
        }
        if (IsSame(before, field)) continue;
        const ResultCode result = WriteField(firstIndex + at, field.recNum, field);
        if (Result::Failed(result)) {
            // A field that is being deleted has no new label for the message, so its old one is
            // named.
            return ExplainRefusal(result, field.label.empty() ? before.label : field.label);
        }
    }
    return together.Commit();
}

std::string GetLabel(const char (&label)[CustomField::labelSize]) {
    // Looks at 31 characters at most, so a label that fills the array without a final zero doesn't
    // run on past it.
    return {label, strnlen(label, sizeof label - 1)};
}

void CopyLabel(const Field& field, char (&label)[CustomField::labelSize]) {
    // copy returns how many characters it took, at most 31, and the zero goes right behind them. A
    // longer label is cut.
    label[field.label.copy(label, sizeof label - 1)] = 0;
}

// -- The engine's tables

CustomFieldSlots MakeSlots(std::span<const Field> fields, std::uint32_t list, int mostShown) {
    CustomFieldSlots slots;
    int used = 0;
    // Packs the numbers of the fields that the list uses into the front slots. If vendors use
    // fields 1, 4 and 6, slots 0 to 2 hold 1, 4 and 6, and the others stay as they were
    // constructed. CustomFieldComboBox relies on the ascending order. Fields beyond mostShown get
    // no slot.
    for (short field = 0; field < std::ssize(fields) && used < mostShown; ++field) {
        if (fields[field].lists & list) slots[used++] = field;
    }
    return slots;
}

std::vector<std::string> GetLabels(std::span<const Field> fields) {
    std::vector<std::string> labels;
    // Undefined fields are entered with an empty label, so that a place in the result remains the
    // number of the field.
    for (const Field& field : fields) labels.push_back(field.label);
    return labels;
}

std::span<const Field> OfNames(const Fields& fields) {
    return std::span(fields.byIndex).first(CustomField::ofNames);
}

std::span<const Field> OfItems(const Fields& fields) {
    return std::span(fields.byIndex).last(CustomField::ofItems);
}

}  // namespace

CCustomFieldDefs::CCustomFieldDefs() {
    SharedFields& latest = GetKept().latest;
    if (!latest || latest->failure.Failed() || latest->changes != GetChanges()) {
        // Only the kept pointer is replaced. Objects made earlier hold on to the snapshot they
        // have, and with it the references and texts they gave out.
        latest = ReadFields();
    }
    m_fields = latest;
}

void CCustomFieldDefs::Forget() {
    // The notes on the engine's tables go as well. They are null then and match no snapshot, so
    // the next NeedsRefreshing answers true.
    GetKept() = {};
    EdListForgetCustomFields();
}

const Field& CCustomFieldDefs::Get(int index) const {
    // Static, because callers get references into it that must outlive the call.
    static const Field none;
    return index >= 0 && index < CustomField::count ? m_fields->byIndex[index] : none;
}

const CustomFieldsDataType& CCustomFieldDefs::GetCustomDictData(int index) const {
    return Get(index).type;
}

const CustomFieldsDataType& CCustomFieldDefs::GetNameCustomDictData(int field) const {
    return Get(IndexOfName(field)).type;
}

const CustomFieldsDataType& CCustomFieldDefs::GetItemCustomDictData(int field) const {
    return Get(IndexOfItem(field)).type;
}

const char* CCustomFieldDefs::CustomDictGetLabelDirectIndex(int index) const {
    return Get(index).label.c_str();
}

const char* CCustomFieldDefs::GetNameCustomDictLabel(int field) const {
    return Get(IndexOfName(field)).label.c_str();
}

const char* CCustomFieldDefs::GetItemCustomDictLabel(int field) const {
    return Get(IndexOfItem(field)).label.c_str();
}

void CCustomFieldDefs::GetNameCustomDictData(CustNameFieldElementTag& element, int field) const {
    // For an undefined field this gives an empty label, zeros and a type for any text, so nothing
    // of the element's old contents remains except dropsValues, which isn't touched.
    const Field& defined = Get(IndexOfName(field));
    CopyLabel(defined, element.label);
    element.customers = (defined.lists & AttributeLists::customers) != 0;
    element.vendors = (defined.lists & AttributeLists::vendors) != 0;
    element.employees = (defined.lists & AttributeLists::employees) != 0;
    element.dataType = defined.type;
}

void CCustomFieldDefs::GetItemCustomDictData(CustItemFieldElementTag& element, int field) const {
    const Field& defined = Get(IndexOfItem(field));
    CopyLabel(defined, element.label);
    element.inUse = (defined.lists & AttributeLists::items) != 0;
    element.dataType = defined.type;
}

Util::Status CCustomFieldDefs::ChangeNameCustomFieldDictLabel(
    std::span<const CustNameFieldElementTag, CustomField::ofNames> fields) {
    std::vector<Field> wanted;
    for (const CustNameFieldElementTag& field : fields) {
        std::uint32_t lists = 0;
        if (field.customers) lists |= AttributeLists::customers;
        if (field.vendors) lists |= AttributeLists::vendors;
        if (field.employees) lists |= AttributeLists::employees;
        // The place in `fields` is the field's number, so unchanged and undefined fields are
        // passed on too; WriteFields skips those that don't differ. recNum stays 0 until then.
        wanted.push_back({GetLabel(field.label), lists, field.dataType, field.dropsValues});
    }
    return Change(IndexOfName(0), wanted);
}

Util::Status CCustomFieldDefs::ChangeItemCustomFieldDictLabel(
    std::span<const CustItemFieldElementTag, CustomField::ofItems> fields) {
    std::vector<Field> wanted;
    for (const CustItemFieldElementTag& field : fields) {
        const std::uint32_t lists = field.inUse ? std::uint32_t{AttributeLists::items} : 0;
        wanted.push_back({GetLabel(field.label), lists, field.dataType, field.dropsValues});
    }
    return Change(IndexOfItem(0), wanted);
}

Util::Status CCustomFieldDefs::Change(int firstIndex, std::span<const Field> wanted) {
    // Brings in what other users have defined, so that the change is compared with the current
    // records. The snapshot is then taken from a new object, since this one may still show an
    // older state.
    Util::Status status = EdListRefreshList(GetAttributeDefListPtr());
    const SharedFields stored = CCustomFieldDefs().m_fields;
    // A field whose definition couldn't be read may look undefined, and writing it could add a
    // second record with its number.
    if (status.Succeeded()) status = stored->failure;
    if (status.Succeeded()) {
        status = WriteFields(*stored, firstIndex, {wanted.begin(), wanted.end()});
    }
    // Somebody may have read what was rolled back since.
    GetKept().latest = nullptr;
    *this = CCustomFieldDefs();
    // Done after a failure too, as the refresh alone may have brought in other definitions.
    BuildTables();
    return status;
}

int CCustomFieldDefs::CustomDictIndexInUse(int index) {
    if (!DBMgr::DBManager::GetActiveFileMgr() || index < 0 || index >= CustomField::count)
        return -1;
    DBMgr::Statement holder = FindHolders(index);
    if (holder.Next()) return static_cast<int>(holder.GetInt(0));
    return holder.GetStatus().Failed() ? 0 : -1;
}

bool CCustomFieldDefs::NeedsRefreshing() {
    if (GetAttributeDefListRef().GetCache()) {
        // A failure is only logged; the answer then rests on what the list already holds.
        EdListRefreshList(GetAttributeDefListPtr()).LogFailure();
    }
    *this = CCustomFieldDefs();
    const Kept& kept = GetKept();
    return kept.nameSlots != m_fields || kept.nameLabels != m_fields ||
           kept.itemSlots != m_fields || kept.itemLabels != m_fields;
}

void CCustomFieldDefs::BuildNameInUseTable() const {
    for (const auto& [view, list] : nameViews) {
        EdListSetCustomFieldSlots(GetNameListPtr(), view,
                                  MakeSlots(OfNames(*m_fields), list, CustomField::mostShown));
    }
    GetKept().nameSlots = m_fields;
}

void CCustomFieldDefs::BuildNameZRData() const {
    EdListSetCustomFieldLabels(GetNameListPtr(), GetLabels(OfNames(*m_fields)));
    GetKept().nameLabels = m_fields;
}

void CCustomFieldDefs::BuildItemInUseTable() const {
    // The limit is the number of all item fields, so unlike with names, every field in use gets a
    // slot.
    EdListSetCustomFieldSlots(
        GetItemListPtr(), 0,
        MakeSlots(OfItems(*m_fields), AttributeLists::items, CustomField::ofItems));
    GetKept().itemSlots = m_fields;
}

void CCustomFieldDefs::BuildItemZRData() const {
    EdListSetCustomFieldLabels(GetItemListPtr(), GetLabels(OfItems(*m_fields)));
    GetKept().itemLabels = m_fields;
}

void CCustomFieldDefs::BuildTables() const {
    BuildNameInUseTable();
    BuildNameZRData();
    BuildItemInUseTable();
    BuildItemZRData();
}

void RefreshCustomFieldDefinitions() {
    CCustomFieldDefs definitions;
    // The tables are built before anybody is told, so that whoever answers the notice finds the
    // new slots and labels. Both lists are announced whichever has changed, because one snapshot
    // covers names and items.
    if (!definitions.NeedsRefreshing()) return;
    definitions.BuildTables();
    CNotify<CNotifyDataCustFieldChanged>::NotifyAll({GetNameListPtr()});
    CNotify<CNotifyDataCustFieldChanged>::NotifyAll({GetItemListPtr()});
}
