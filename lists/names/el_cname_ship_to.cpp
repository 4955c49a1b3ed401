// The ship-to addresses of a name, on their way from the rows of the company file and back.
#include "lists/names/el_cname_workspace.h"
#include "platform/filewarden/active_file.h"
#include "platform/formsmith/text_lines.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/refusals.h"
#include "platform/rowcellar/row_values.h"
#include "platform/rowcellar/ship_to_rows.h"

using namespace OvEnumerations;

namespace {

// A vendor's default is its first address. False when they can't be read.
bool Load(const NameType& record, int owner, ShipToAddresses& addresses) {
    addresses.owner = owner;
    addresses.isRead = true;
    RowcellarShipToList rows;
    if (owner > 0) {
        // The stamp comes first: what changes in between makes the record out of date.
        const Util::Status stamped =
            RowcellarShipToList::GetLatestDbModifiedTms(owner, addresses.timeStamp);
        if (stamped.Failed() && stamped.GetCode() != Rowcellar::noSuchRow) return false;
        if (rows.Load(owner).Failed()) return false;
    }
    for (const RowcellarShipToEditElement& row : rows.GetRows()) {
        Address address;
        if (address.CopyDataFrom(row).Failed()) return false;
        if (address.IsEmpty()) continue;
        const int number = static_cast<int>(addresses.list.size()) + 1;
        address.SetRecNum(number);
        addresses.list[number] = addresses.read[address.GetAbmId()] = address;
        if (record.type == NAME_VENDOR ? number == 1
                                       : std::strcmp(row.m_abmId, record.defaultShipToId) == 0) {
            addresses.defaultNumber = number;
        }
    }
    addresses.NoteMade();
    return true;
}

// Whether the name had it as its default where that comes from, but no more when it left.
bool WasGivenUp(const std::string& id, const std::vector<ShipToStay>& stays) {
    return std::ranges::any_of(stays, [&](const ShipToStay& stay) {
        // One that is written has the default in the record.
        return !stay.fate && stay.isAtHome &&
               std::ranges::any_of(stay.changes, [&](const ShipToChange& change) {
                   return change.Unchooses() && id == change.before.GetAbmId();
               });
    });
}

Util::Status WriteRows(const ShipToAddresses& addresses) {
    Util::Status status;
    RowcellarShipToEditElement row;
    row.m_nameId = addresses.owner;
    for (ShipToChange& change : addresses.GetRowChanges()) {
        if (status.Failed()) break;
        Address& address = change.Removes() ? change.before : change.now;
        address.SetAbmId(address.GetKey());
        status = *address.GetAbmId() ? address.CopyDataTo(row)
                                     : Util::Status(Result::fail, "There are no random numbers.");
        if (status.Succeeded()) status = change.Removes() ? row.Expire() : row.Update();
    }
    return status;
}

}  // namespace

unsigned char NameType::ReadShipToAddresses(int owner) const {
    ShipToAddresses newest;
    if (!Load(*this, owner, newest)) return false;
    shipTo = std::move(newest);
    return true;
}

unsigned char NameType::CompareShipToAddresses(const NameType& other) const {
    // What a failed save has left is in neither list, and is still to be saved.
    if (shipTo.HasLostChanges() || other.shipTo.HasLostChanges()) return false;
    if (!shipTo.isRead && !other.shipTo.isRead) {
        return std::strcmp(defaultShipToId, other.defaultShipToId) == 0;
    }
    if (!shipTo.isRead && !ReadShipToAddresses(other.shipTo.owner)) return false;
    if (!other.shipTo.isRead && !other.ReadShipToAddresses(shipTo.owner)) return false;
    return shipTo.IsLike(other.shipTo);
}

unsigned char CName::ReadShipToAddresses() const {
    const int root = FindRootRecNum();
    if (!ReadFromDisk()) return false;
    ShipToAddresses& held = Loaded()->shipTo;
    if (held.isRead && held.owner == root && !held.HasLostChanges()) return true;
    ShipToAddresses made;
    if (!MakeShipToAddresses(root, made)) return false;
    held = std::move(made);
    return true;
}

bool CName::MakeShipToAddresses(int root, ShipToAddresses& made) const {
    if (!InternalDataRefresh() || !Load(*Loaded(), root, made)) return false;
    const ShipToAddresses& held = Loaded()->shipTo;
    made.stays = held.GetStays();
    made.isMoving = held.isMoving || held.HasLostChanges();
    if (made.isMoving && IsNotNew() && !BringShipToAddresses(made)) return false;
    for (const ShipToStay& stay : made.stays) {
        if (stay.fate) continue;
        made.Apply(stay, GetShipToNamer());
        made.needsWriting = true;
    }
    made.NoteMade();
    made.needsWriting |= made.isMoving;
    return true;
}

// A customer that becomes a job takes along all its addresses, and a job its default.
bool CName::BringShipToAddresses(ShipToAddresses& made) const {
    const std::string defaultId = Loaded()->defaultShipToId;
    const bool bringsDefault = !defaultId.empty() && !WasGivenUp(defaultId, made.stays);
    const auto bring = [&](const RowcellarShipToEditElement& row) {
        Address address;
        if (address.CopyDataFrom(row).Failed()) return false;
        if (address.IsEmpty()) return true;
        const int number = made.Bring(address, GetShipToNamer());
        if (bringsDefault && defaultId == row.m_abmId) made.defaultNumber = number;
        return true;
    };
    RowcellarShipToList own;
    if (made.owner != GetRecNum() &&
        (own.Load(GetRecNum()).Failed() || !std::ranges::all_of(own.GetRows(), bring))) {
        return false;
    }
    // A new name may begin like another, whose default isn't its own.
    const bool isElsewhere =
        bringsDefault && made.defaultNumber == 0 && !made.read.contains(defaultId) && GetOldName();
    RowcellarShipToEditElement row;
    const Util::Status status = isElsewhere ? row.Load(defaultId.c_str()) : Rowcellar::NoSuchRow();
    return status.Succeeded() ? bring(row) : status.GetCode() == Rowcellar::noSuchRow;
}

// Another job of the same customer may have changed the rows.
bool CName::IsRefDataOutOfDate(int kind) const {
    if (TreeElement::IsRefDataOutOfDate(kind)) return true;
    const ShipToAddresses& held = Loaded()->shipTo;
    if (held.needsWriting || !held.isRead || held.owner <= 0) return false;
    // Another user may have chosen the default, which the record names.
    const auto chosen = held.read.find(Loaded()->defaultShipToId);
    const long number = chosen == held.read.end() ? 0 : chosen->second.GetRecNum();
    if (Loaded()->type != NAME_VENDOR && number != held.madeDefault) return true;
    // Rows that move to another name take their stamps along.
    char latest[sizeof held.timeStamp];
    const Util::Status status = RowcellarShipToList::GetLatestDbModifiedTms(held.owner, latest);
    return (status.Succeeded() || status.GetCode() == Rowcellar::noSuchRow) &&
           std::strcmp(held.timeStamp, latest) != 0;
}

void CName::WriteExtraData() {
    if (!Loaded()) return;
    FailSaveOn(WriteCardNumber());
    FailSaveOn(WriteShipToAddresses());
}

// Others may have changed the rows since they were read, so the addresses are made anew. The record
// reads them again when somebody asks for them.
Util::Status CName::WriteShipToAddresses() {
    NameType& record = *Loaded();
    // For its jobs, which follow next.
    ShipToAddresses::Ids& brought = GetWorkspace().broughtShipTos;
    brought.clear();
    if (ShipToAddresses& held = record.shipTo; !held.MustBeWritten()) {
        // Changes that aren't to be written don't come with a later save either.
        const auto isDropped = [](const ShipToStay& stay) { return !stay.fate; };
        held.isMoving = false;
        if (std::erase_if(held.stays, isDropped) != 0 || !held.GetChanges().empty()) {
            held.isRead = false;
        }
        return {};
    }
    ShipToAddresses newest;
    if (!MakeShipToAddresses(FindRootRecNum(), newest)) return Refuse(Refusal::unreadable);
    const Util::Status status = WriteRows(newest);
    brought = std::move(newest.brought);
    // A job that has deleted its copy leaves the original to its own jobs.
    if (const CName* old = GetOldName(); old && old->HasAParent()) {
        std::erase_if(brought, [&](const auto& ids) { return !newest.Contains(ids.second); });
    }
    std::vector<ShipToStay> stays = std::move(newest.stays);
    // One without changes tells that the default is to be written again, too.
    stays.push_back({.owner = newest.owner});
    const auto fate = GetList()->GetCache()->Watch(GetRecNum());
    for (ShipToStay& stay : stays) {
        if (!stay.fate) stay.fate = fate;
    }
    record.ClearShipToAddresses();
    record.shipTo.stays = std::move(stays);

    const Address* chosen = newest.Find(newest.defaultNumber);
    const char* id = chosen ? chosen->GetKey() : "";
    if (status.Succeeded() && std::strcmp(id, record.defaultShipToId) != 0) {
        Write(PLACE_OF(defaultShipToId).With(FieldPlace::internal), id);
    }
    return status;
}

const ShipToAddresses& CName::GetShipToAddresses() const {
    static const ShipToAddresses none;
    return ReadShipToAddresses() ? Loaded()->shipTo : none;
}

unsigned short CName::GetShipToAddressCount() const {
    return static_cast<unsigned short>(GetShipToAddresses().list.size());
}

const Address* CName::GetShipToAddress(long number) const {
    return GetShipToAddresses().Find(number);
}

long CName::GetDefaultShipToAddress() const { return GetShipToAddresses().defaultNumber; }

const AddressLine& CName::GetDefaultShipTo(long line) const {
    return GetShipToAddressAt(GetDefaultShipToAddress(), line);
}

Util::TString CName::GetWholeShipTo() const {
    const Address* address = GetShipToAddress(GetDefaultShipToAddress());
    return address ? GlueTELinesToString(address->GetLines(), sizeof(AddressLine), addressLines)
                   : "";
}

ResultCode CName::EditShipToAddresses(const std::function<void(ShipToAddresses&)>& edit,
                                      ResultCode verdict) {
    if (!Result::Failed(verdict) && !ReadShipToAddresses()) verdict = Result::fail;
    return Edit(
        [&](NameType& record) {
            if (!ReadShipToAddresses()) return;
            // Another element may have moved the name since it was read.
            const CName* old = GetOldName();
            ShipToAddresses& held = record.shipTo;
            const auto wasAtHome = [&](const ShipToStay& stay) {
                return stay.isAtHome && stay.owner == held.owner;
            };
            held.isAtHome = old && (!held.isMoving || old->FindRootRecNum() == held.owner ||
                                    std::ranges::any_of(held.stays, wasAtHome));
            held.needsWriting = true;
            edit(held);
        },
        verdict);
}

ResultCode CName::AddShipToAddressHelper(const Address& given, bool asDefault) {
    if (!MayChange()) return ListResult::noWriteLock;
    // The row that it has or comes from stays with the address that the caller took it from.
    Address address = given;
    address.BecomeNew();
    address.MarkDirty();
    long sameName = 0;
    const ResultCode verdict = ValidateAndFetchRecNumOfShipToAddress(address, sameName);
    if (sameName != 0 && asDefault) return SetDefaultShipToAddress(sameName);
    SuggestNewShipToAddressNameAndRecNumInternal(address, false, true);
    const auto number = static_cast<int>(address.GetRecNum());
    return EditShipToAddresses(
        [&](ShipToAddresses& addresses) {
            addresses.list[number] = address;
            if (asDefault) addresses.defaultNumber = number;
        },
        verdict);
}

ResultCode CName::AddShipToAddress(const Address& address) {
    return AddShipToAddressHelper(address, false);
}

ResultCode CName::AddShipToAddressAsDefault(const Address& address) {
    return AddShipToAddressHelper(address, true);
}

// The address keeps its row, whichever one the caller's copy names.
ResultCode CName::ModShipToAddress(const Address& given) {
    Address address = given;
    address.MarkDirty();
    return EditShipToAddresses(
        [&](ShipToAddresses& addresses) {
            Address& held = addresses.list[static_cast<int>(address.GetRecNum())];
            address.TakeRowOf(held);
            held = address;
        },
        ValidateShipToAddressForMod(address));
}

ResultCode CName::DeleteShipToAddress(long number) {
    return EditShipToAddresses(
        [&](ShipToAddresses& addresses) {
            addresses.list.erase(static_cast<int>(number));
            // The next address gets the number, and isn't to become the default by that.
            if (addresses.defaultNumber == number) addresses.defaultNumber = 0;
        },
        GetShipToAddress(number) ? Result::ok : Result::invalidArgument);
}

ResultCode CName::ValidateDefaultShipToAddress(long number) {
    return number < 1 ? Result::fail : Result::ok;
}

ResultCode CName::SetDefaultShipToAddress(long number) {
    const ResultCode verdict = ValidateDefaultShipToAddress(number);
    const auto chosen = static_cast<std::int32_t>(Result::Failed(verdict) ? 0 : number);
    if (MayChange() && chosen == GetDefaultShipToAddress()) return verdict;
    const ResultCode edited = EditShipToAddresses(
        [&](ShipToAddresses& addresses) { addresses.defaultNumber = chosen; }, Result::ok);
    return Result::Failed(edited) ? edited : verdict;
}
