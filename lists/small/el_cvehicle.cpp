/*
 * Keeps the list of vehicles, each with a name and a description, and decides what happens when
 * one is saved under a name that is already taken. Validate runs the basic checks first and then
 * looks for a duplicate: for a new vehicle the clash is reported, while an existing one goes on to
 * a merge with the other. WarnOf turns results into warnings on the form. Trips are what keeps a
 * vehicle from being deleted here.
 */
#include "lists/small/el_cvehicle.h"

#include "platform/confirmkit/confirm.h"
#include "platform/extrapack/trip_query.h"
#include "platform/formsmith/messages.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/columns.h"

template class RefCountedRecord<VehicleType>;
template class ListElement<CVehicle, VehicleType, VehicleRow, GetVehicleListPtr>;
template class SmallListElement<CVehicle, VehicleType, VehicleRow, GetVehicleListPtr>;

namespace {

using Record = VehicleType;
using Row = VehicleRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    COLUMN(description, "description"),
    Engine::Usual(),
    NeverStored(MEMBER(reserved)));
// clang-format on

constexpr TransactionUse use = {.hideMessage = 15105,
                                .hideAction = 48,
                                .inactiveMessage = 15104,
                                .inactiveAction = 47,
                                .help = "HAP_LIST_VEHICLE_IN_USE_CANT_DELETE"};

// Answers the result, after it has left the person a warning about what is theirs to mend.
ResultCode WarnOf(ResultCode result, const CVehicle& vehicle, FormWinTag* form) {
    constexpr int nameEmpty = 72, nameExists = 81, listFull = 84;
    // Without a form the result goes back with no warning. Warnings about the name point to the
    // name field, and one about the limit of the list to the field in focus; other results pass
    // without a warning.
    if (!form) return result;
    char text[CAbstractEdListElement::resultTextSize];
    if (result == ListResult::nameEmpty || result == ListResult::nameExists) {
        const int entry = result == ListResult::nameEmpty ? nameEmpty : nameExists;
        FormWinDelayedWarnMsg(form, Text(Strings::refusals, entry).c_str(), VehicleForm::nameField);
    } else if (vehicle.GetErrorStringForListLimit(result, Strings::refusals, listFull, text)) {
        FormWinDelayedWarnMsg(form, text, form->focus);
    }
    return result;
}

}  // namespace

constinit const DataListInfo vehicleInfo(layout);

ResultCode CVehicle::SetName(const char* name, CBFunctor0) { return Write(PLACE_OF(name), name); }

ResultCode CVehicle::SetIsHidden(unsigned char hidden, CBFunctor0) {
    // Without the right to change the vehicle, the answer comes before ValidateIsHidden runs.
    // Otherwise its result goes into Write along with the new value.
    if (!MayChange()) return ListResult::noWriteLock;
    return Write(PLACE_IN_HEADER(hidden, hidden), hidden, {}, ValidateIsHidden(hidden));
}

// The pointer leads into the loaded record and is no copy. A record that can't be read gives an
// empty text, which looks the same as a vehicle without a description.
const char* CVehicle::GetDesc() const { return ReadFromDisk() ? Loaded()->description : ""; }

ResultCode CVehicle::SetDesc(const char* description, CBFunctor0) {
    return Write(PLACE_OF(description), description, {}, ValidateDesc(description));
}

ResultCode CVehicle::ValidateDesc(const char* description) {
    constexpr auto descriptionTooLong = static_cast<ResultCode>(0x80040501);
    // The length has to stay below the size of the field to leave room for the closing zero. The
    // text must not be null, because strlen reads it.
    return std::strlen(description) < sizeof(VehicleType::description) ? Result::ok
                                                                       : descriptionTooLong;
}

// A form edits the record itself.
std::vector<FormBinding> CVehicle::GetBindings() {
    return {{VehicleForm::nameField, &VehicleType::name},
            {VehicleForm::descriptionField, &VehicleType::description},
            {VehicleForm::inactiveBox, &VehicleType::hidden}};
}

// A vehicle that gets the name of another one can become one with it.
ResultCode CVehicle::Validate(FormWinTag* form, void*) {
    constexpr auto cannotAsk = static_cast<ResultCode>(0x8004080E);
    const ResultCode result = SetDataBeforeValidate();
    if (Result::Failed(result)) return result;
    if (const ResultCode basic = SmallList::CheckNameAndRoom(*this); Result::Failed(basic)) {
        return WarnOf(basic, *this, form);
    }
    CVehicle other(0, featurePlain);
    if (!EdListFindDuplicate(this, &other, 0, nullptr, nullptr)) {
        return SmallList::AskToSave(*this, nullptr);
    }
    if (IsNew()) return WarnOf(ELCheckDuplicateOrPendingDelete(this, &other, form), *this, form);
    // In server mode the change of name fails with an error instead of starting a merge.
    return IsServerMode(true) ? cannotAsk
                              : EdListDoMerge(GetList(), 0, this, &other, mergeSameName);
}

bool CVehicle::SetupOrvaAdd(char* text, short view, std::int64_t context,
                            EdListAddNewMiscData* extra) {
    // The order matters: after a refusal the setup of the base class doesn't run.
    return !Result::Failed(SmallList::AskToSave(*this, nullptr)) &&
           SmallListElement::SetupOrvaAdd(text, view, context, extra);
}

bool CVehicle::ElementHasTargets() const { return CTripQuery::IsInUse(*this); }

bool CVehicle::InUse(unsigned char showMessages) {
    // Trips are the one use that is looked for, and the answer is the same whether or not messages
    // are shown.
    if (!ElementHasTargets()) return false;
    if (showMessages) OfferInsteadOfDeleting(*this, use);
    return true;
}

constinit const ListDescription vehicleList{
    .type = OvEnumerations::EL_VEHICLE,
    .name = "Vehicles",
    .table = "vehicles",
    .id = 54,
    .rowSize = sizeof(VehicleRow),
    .nameLength = 31,
    .records = 15,
    .layout = &vehicleInfo,
    .orders = {.view = VehicleCompare, .qualified = VehicleCompare},
    .procedure = VehicleProc,
};
