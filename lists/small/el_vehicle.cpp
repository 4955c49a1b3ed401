// The edit-list side of vehicles.
#include "frame/prefill_command.h"
#include "lists/small/el_cvehicle.h"
#include "platform/basekit/text.h"

namespace {

// Fits vehicles into the shared handling of small lists. VehicleProc wraps each message in a
// ListCall, answers a few itself and hands the rest to SmallListProcedure, which is given CVehicle
// and ElVehicleComponent as its types. The component describes the stored fields by number, and
// CVehicle::info refers to some of those numbers, so the two must agree. Entering mileage is
// offered in two ways: as an item of the list's menu and as a command added to the context
// commands.
class ElVehicleComponent : public ListComponent<CVehicle> {
  public:
    explicit ElVehicleComponent(EdListTag* list) : ListComponent(list, 1) {}

    bool InitEntries() override {
        return Declare({
            Hidden(1),
            Itself(2),
            Name(3),
            {.field = 4,
             .type = dictText,
             .at = DICT_RECORD(description),
             .width = 256,
             .label = 8},
            Created(5),
            Modified(6),
            ToBeDeleted(7),
        });
    }
};

// Enters a trip with the vehicle that is selected in the list.
class VehiclePrefillTripCommand : public PrefillCommand<CVehicle> {
  public:
    VehiclePrefillTripCommand() : PrefillCommand("ovw:vehicle_mileage", "Vehicle") {}
};

}  // namespace

// In columnFields, 1, 3 and 7 are the numbers that the component gives to Hidden, Name and
// ToBeDeleted. The own command, menuEnterMileage, is the item that VehicleProc enables in menu
// 206.
const SmallListInfo CVehicle::info = {
    .form = 3900,
    .nameField = VehicleForm::nameField,
    .hiddenField = VehicleForm::inactiveBox,
    .shift = {.forNew = false, .offset = -17, .objects = {VehicleForm::inactiveBox}},
    .listTitle = 26,
    .newTitle = 107,
    .editTitle = 108,
    .columnTitles = {142, 143},
    .width = 128,
    .columnFields = {1, 0, 3, 7},
    .menu = 206,
    .listWindow = 15026,
    .filterChoices = 3028,
    .dictionary = 29,
    .component = 7,
    .elementLabel = 153,
    .dumpTag = "VehicleObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
    .offers = {.reports = false, .own = menuEnterMileage},
};

ElfListSubformHandler* CVehicle::NewSearchHandler() {
    return new ListSearchSubformHandler(SearchField::vehicles);
}

std::int64_t VehicleProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                         std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CVehicle> call{list, view, message, lData1, lData2, lData3};
    const auto usual = [&] { return SmallListProcedure<CVehicle, ElVehicleComponent>(call); };
    switch (message) {
        case ELMSG_GET_ELEMENT_TEXT: {
            const auto* vehicle = call.Element();
            return ListData(CatStrings({vehicle->GetName(), " ", vehicle->GetDesc()}));
        }
        // The usual handling runs first, then the mileage item is enabled, and just when the menu
        // is the one named in info.
        case ELMSG_ENABLE_MENU: {
            usual();
            const auto* state = call.Menu();
            if (state->m_menuId == CVehicle::info.menu) {
                GlueEnableMenuItem(state->m_menu, menuEnterMileage);
            }
            return 0;
        }
        case ELMSG_ADD_CONTEXT_COMMANDS:
            // The command is handed over to the collection; nothing here keeps a pointer to it or
            // deletes it.
            call.Commands()->Add(new VehiclePrefillTripCommand);
            return 0;
        // Nothing is left to be done after an upgrade.
        case ELMSG_POST_LOAD_UPDATE:
        // Shares the answer 1 with the case above, and neither reaches the usual handling.
        case ELMSG_QUERY_SUPPORTED_4:
            return 1;
        default:
            return usual();
    }
}
