/*
 * Keeps the records of attribute definitions: how they are stored, found by name and owner,
 * changed, marked for deletion and checked. Names are looked up in the sorted cache, both to find
 * a definition and to refuse a second one of the same name. What a setter allows depends on fields
 * set earlier: the control flags decide which owner is accepted, and the owner decides which types
 * and lists are. Initialize therefore runs the setters in a fixed order, and puts fields back when
 * a step fails. One static mode switches between marking a definition and really deleting or
 * merging it.
 */
#include "lists/customfields/el_cattribdef.h"

#include <cstdio>
#include <cstring>
#include <vector>

#include "lists/customfields/cfformatmodels.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/refusals.h"
#include "platform/toolbench/dump.h"

// The header declares both templates extern, so this is the one place where their code is made;
// without these lines other files that use them wouldn't link.
template class RefCountedRecord<AttributeDefType>;
template class ListElement<CAttributeDef, AttributeDefType, AttributeDefRow,
                           GetAttributeDefListPtr>;

namespace {

using Record = AttributeDefType;
using Row = AttributeDefRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    COLUMN(ownerId, "owner"),
    COLUMN(dataType, "data_type"),
    COLUMN(controlFlags, "control_flags"),
    COLUMN(listAccess, "list_access"),
    COLUMN(txnAccess, "transaction_access"),
    Engine::Usual(),
    NeverStored(MEMBER(reserved), MEMBER(reservedToo)));
// clang-format on

constinit const DataListInfo attributeDefInfo(layout);

// The record numbers of the definitions that have the name, in capital or small letters.
std::vector<int> FindNamesakes(const char* name) {
    ListCache* cache = GetAttributeDefListPtr()->GetCache();
    // Without a cache there are no namesakes, and a search by name ends in notFound.
    if (!cache) return {};
    // The key holds the name alone, so definitions of several owners can be found; the callers
    // sort them out by owner.
    const auto found =
        cache->GetSorted(AttributeDefCompare).Find(std::move(SortKey().Add(name)).GetBytes());
    return {found.begin(), found.end()};
}

// Expects two definitions of the same name. Two public ones clash whoever owns them, others only
// when they have the same owner.
ResultCode CheckNamesakes(const CAttributeDef& definition, const CAttributeDef& other) {
    if (definition.IsPublic() && other.IsPublic()) return AttributeDefResult::publicNameExists;
    GUID owner, otherOwner;
    ResultCode result = definition.GetOwnerId(owner);
    if (!Result::Failed(result)) result = other.GetOwnerId(otherOwner);
    // Returns the failure when an owner can't be read, and ok when the owners differ.
    if (Result::Failed(result) || owner != otherOwner) return result;
    return other.IsMarkedForDelete() ? AttributeDefResult::nameIsMarkedForDelete
                                     : AttributeDefResult::ownerHasName;
}

}  // namespace

ResultCode ConvertGuidToString(const GUID& guid, char* buffer, int size) {
    // The size has to be checked before the copy, because strcpy knows no limit.
    if (!Util::Ops::Verify(buffer, "tcBuf") || size < guidTextSize) return Result::invalidArgument;
    std::strcpy(buffer, StringFromGUID2(guid).c_str());
    return Result::ok;
}

ResultCode ConvertStringToGuid(const char* text, GUID& guid) {
    return text ? CLSIDFromString(text, guid) : Result::invalidArgument;
}

// Records store this value as the text of their owner, and IsCustField compares with it. With
// another value here, saved custom fields would no longer be recognised as such.
const GUID& CAttributeDef::GetOVCustFieldOwnerId() {
    static constexpr GUID owner{
        0x086E176F, 0x79E4, 0x4900, {0xA1, 0xE3, 0x9F, 0xEC, 0x88, 0x12, 0x51, 0x8A}};
    return owner;
}

ResultCode CAttributeDef::GetAttributeDefByNameAndOwnerId(const char* name, const GUID& owner,
                                                          CAttributeDef& found) {
    CAttributeDef candidate(featurePlain);
    // A null, empty or overlong name is turned down before the search.
    if (const ResultCode result = candidate.ValidateName(name); Result::Failed(result)) {
        return result;
    }
    for (const int recNum : FindNamesakes(name)) {
        candidate.SetRecNum(recNum);
        // A record whose owner can't be read is skipped and doesn't end the search. `found` is
        // written only on a match.
        if (GUID its; Result::Failed(candidate.GetOwnerId(its)) || its != owner) continue;
        found = candidate;
        return Result::ok;
    }
    return AttributeDefResult::notFound;
}

ResultCode CAttributeDef::FindPatternByName(const Util::TString& name, CFFormatModel& model) {
    for (const CFFormatModel& known : CFFormatModelList()) {
        if (Util::CompareStrings(known.GetName().c_str(), name.c_str(), Util::LetterCase::ignore) !=
            0)
            continue;
        // The first match wins, and without one `model` stays as it was.
        model = known;
        return Result::ok;
    }
    return Result::fail;
}

ResultCode CAttributeDef::Initialize(const char* name, const GUID& owner, AttributeDataTypeTag type,
                                     long controlFlags, long listAccess, long txnAccess) {
    if (IsNotNew()) return AttributeDefResult::alreadySaved;
    if (!Writable()) return Result::fail;
    // A copy of the values, taken before the first write, for the way back at the end.
    const AttributeDefFields before = *Loaded();

    // The control flags come first because SetOwnerId asks whether the definition is public.
    ResultCode result = SetControlFlags(controlFlags);
    // Runs a step only while nothing has failed. The code `unchanged` is no failure, so a step
    // with nothing to do doesn't stop the chain.
    const auto then = [&](auto step) {
        if (!Result::Failed(result)) result = step();
    };
    then([&] { return SetName(name); });
    then([&] { return SetOwnerId(owner); });
    // While there was no owner, SetControlFlags couldn't tell a custom field and let
    // notForCustField pass. The owner is known now, so the flag is checked again.
    then([&] {
        const bool isRefused =
            IsCustField() && GetControlFlags() & AttributeControl::notForCustField;
        return isRefused ? AttributeDefResult::flagNotForCustField : SetDataType(type);
    });
    then([&] { return SetListAccess(listAccess); });
    then([&] { return SetTxnAccess(txnAccess); });
    // The kind is derived from the list access, so this must follow SetListAccess.
    then([&] { return RememberKindOfCustField(); });
    then([&] { return Validate(nullptr, nullptr); });
    if (!Result::Failed(result)) return result;

    // The old values are written directly, past the setters: SetControlFlags, for one, only adds
    // flags and couldn't take the new ones away.
    Write(PLACE_OF(name), before.name);
    Write(PLACE_OF(ownerId), before.ownerId);
    Write(PLACE_OF(dataType), before.dataType);
    Write(PLACE_OF(controlFlags), before.controlFlags);
    return result;
}

bool CAttributeDef::operator==(const CAttributeDef& other) const {
    // When either can't be read there is nothing to compare but the record numbers.
    if (!ReadFromDisk() || !other.ReadFromDisk()) return GetRecNum() == other.GetRecNum();
    return *GetRefDataPtr() == *other.GetRefDataPtr();
}

ResultCode CAttributeDef::GetOwnerId(GUID& owner) const {
    owner = GUID_NULL;
    const ResultCode result = ConvertStringToGuid(Read(PLACE_OF(ownerId)), owner);
    // GUID_NULL counts as no owner, even if the text could be read.
    return Result::Failed(result) || owner == GUID_NULL ? Result::fail : Result::ok;
}

ResultCode CAttributeDef::GetOwnerId(char* buffer, int size) const {
    GUID owner;
    const ResultCode found = GetOwnerId(owner);
    // The text is written even when there is no owner, and trouble with the buffer is reported
    // ahead of the missing owner.
    const ResultCode written = ConvertGuidToString(owner, buffer, size);
    return Result::Failed(written) ? written : found;
}

ResultCode CAttributeDef::SetOwnerId(const GUID& owner) {
    const auto judge = [&] {
        if (IsNotNew()) return AttributeDefResult::alreadySaved;
        if (owner.Data1 == 0) return Result::invalidArgument;
        // A public definition takes only the fixed owner of custom fields, which is why the flags
        // must be there before the owner.
        return IsPublic() && owner != GetOVCustFieldOwnerId()
                   ? AttributeDefResult::publicNeedsCustFieldOwner
                   : Result::ok;
    };
    return Write(PLACE_OF(ownerId), StringFromGUID2(owner), {}, judge());
}

ResultCode CAttributeDef::SetOwnerId(const char* owner) {
    GUID guid;
    const ResultCode result = ConvertStringToGuid(owner, guid);
    return Result::Failed(result) ? result : SetOwnerId(guid);
}

bool CAttributeDef::IsCustField() const {
    GUID owner;
    // A definition without an owner isn't a custom field, so until the owner is set the wider
    // rules for other attributes apply.
    return !Result::Failed(GetOwnerId(owner)) && owner == GetOVCustFieldOwnerId();
}

ResultCode CAttributeDef::GetDataType(AttributeDataTypeTag& type) const {
    type = Read(PLACE_OF(dataType));
    return type == ATTRIBUTE_NO_TYPE ? Result::fail : Result::ok;
}

ResultCode CAttributeDef::SetDataType(AttributeDataTypeTag type) {
    if (!MayChange()) return ListResult::noWriteLock;
    if (IsNotNew()) return AttributeDefResult::alreadySaved;
    // Custom fields hold only strings; others take each type from the first to the last, both
    // included. The owner must be set before the type for the right rule to apply.
    const bool fits = IsCustField() ? type == ATTRIBUTE_STRING
                                    : type >= ATTRIBUTE_FIRST_TYPE && type <= ATTRIBUTE_LAST_TYPE;
    return fits ? Write(PLACE_OF(dataType), type) : Result::invalidArgument;
}

bool CAttributeDef::IsOKToDelete() {
    if (s_testOrCondenseMode) return true;
    // Nor is a definition marked whose caller tries to write it as a deleted one.
    if (GetDeleted()) return false;
    // As in a deletion, what was entered and not saved doesn't reach the file.
    DropChanges();
    // The mark is written to the file here. The answer stays no even when that succeeds, since a
    // yes would let the record be deleted.
    MarkForDelete();
    return false;
}

CanMergeTag CAttributeDef::CanMerge(CAbstractEdListElement& target, long& reason) const {
    // The usual check runs in both modes, because `reason` is handed on to it and isn't set here.
    const CanMergeTag usual = ListElement::CanMerge(target, reason);
    return s_testOrCondenseMode ? usual : mergeRefused;
}

ResultCode CAttributeDef::MarkForDelete() {
    // A definition that is already marked needs neither lock nor write.
    return IsMarkedForDelete() ? Result::ok : WriteDeleteMark(true);
}

ResultCode CAttributeDef::Undelete() {
    return IsMarkedForDelete() ? WriteDeleteMark(false) : Result::ok;
}

ResultCode CAttributeDef::WriteDeleteMark(bool marked) {
    const ElementWriteLock lock(*this);
    if (!lock) return Result::fail;
    const std::uint32_t before = Read(PLACE_OF(controlFlags));
    const std::uint32_t mark = AttributeControl::markedForDelete;
    const ResultCode result =
        Write(PLACE_OF(controlFlags), marked ? before | mark : before & ~mark);
    // Ends here in two cases: the change was refused, and the disk isn't touched, or the disk
    // write succeeded. Only a failed disk write goes on, to put the old flags back so that the
    // record in memory agrees with the file.
    if (Result::Failed(result) || WriteToDisk()) return result;
    Write(PLACE_OF(controlFlags), before);
    return AttributeDefResult::notWritten;
}

ResultCode CAttributeDef::ValidateName(const char* name) {
    if (!name || !*name) return Result::invalidArgument;
    // The length must be less than the array's size, not equal to it, to leave room for the
    // closing null.
    return std::strlen(name) < sizeof(Record::name) ? Result::ok : AttributeDefResult::nameTooLong;
}

ResultCode CAttributeDef::ValidateNameUniqueness() const {
    if (!*GetName()) return Result::fail;
    for (const int recNum : FindNamesakes(GetName())) {
        // A saved definition finds itself among its namesakes.
        if (recNum == GetRecNum()) continue;
        const ResultCode result = CheckNamesakes(*this, CAttributeDef(recNum, featurePlain));
        if (Result::Failed(result)) return result;
    }
    return Result::ok;
}

ResultCode CAttributeDef::Validate(FormWinTag*, void* editState) {
    const ResultCode result = ValidateNameUniqueness();
    // Only the plain failure is told through Refuse; codes such as ownerHasName go straight back
    // to the caller.
    if (result == Result::fail) {
        Succeeded(Refuse(*GetName() ? ListResult::nameExists : ListResult::nameEmpty));
    }
    return Result::Failed(result) ? result : SmallList::AskToSave(*this, editState);
}

void CAttributeDef::FillListRecord() const {
    // The row still has the old name until the base class fills it, so the name must be taken
    // first. WriteExtraData compares it with the new one.
    m_formerName = GetRow()->name;
    ListElement::FillListRecord();
}

// Containers know a value by the name of its definition.
void CAttributeDef::WriteExtraData() {
    // Without a former name there is nothing to rename. The comparison heeds case, so a change
    // from "Color" to "color" renames the values too.
    if (m_formerName.empty() || m_formerName == GetName()) return;
    RenameAttributes(Read(PLACE_OF(ownerId)), m_formerName, GetName());
}

bool CAttributeDef::VerifyData(unsigned char*, unsigned char fix, std::uint64_t,
                               UList<VerifyIfcType>* clients) {
    return !VerifyClients(clients, verifyRecord, GetList(), fix, GetDiskDataPtr());
}

void CAttributeDef::DumpData(const char* file) {
    // With the numbers inside their widths the text takes about 230 characters. Name and owner are
    // cut at 31 and 38, so that long ones can't push the columns apart.
    char text[256];
    std::snprintf(text, sizeof text,
                  "      Attribute Definition Name,          Attribute Definition  Owner Id\n"
                  "%31.31s, %38.38s\n"
                  "\tDeleted, Hidden, TimeStamp, ModTimeStamp\n"
                  "\t%7d, %6d, %10d, %12d\n\n",
                  GetName(), Read(PLACE_OF(ownerId)), GetDeleted(), GetIsHidden(),
                  static_cast<int>(GetTimeStamp()), static_cast<int>(GetModTimeStamp()));
    DumpToFile(file, text);
}

bool CAttributeDef::SetupOrvaAdd(char*, short, std::int64_t, EdListAddNewMiscData*) {
    Util::Ops::Verify(false, "FALSE");
    return false;
}

void CAttributeDef::SetPopMenuState(SetMenuStateTag*, short) { Util::Ops::Verify(false, "FALSE"); }

// Both orders are the one that FindNamesakes searches by.
constinit const ListDescription attributeDefList{
    .type = OvEnumerations::EL_ATTRIBUTE_DEF,
    .name = "CustomFields",
    .table = "custom_fields",
    .id = 49,
    .rowSize = sizeof(AttributeDefRow),
    .nameLength = 31,
    .records = 25,
    .layout = &attributeDefInfo,
    .orders = {.view = AttributeDefCompare, .qualified = AttributeDefCompare},
    .procedure = AttributeDefProc,
};
