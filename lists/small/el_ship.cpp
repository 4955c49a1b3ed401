// The edit-list side of shipping methods.
#include "lists/small/el_cship.h"
#include "platform/extrapack/search_subform.h"

// Describes the list of shipping methods by one table of settings and supplies its search handler.
// ShipProc only packs its arguments into a list call and leaves each message to
// SmallListProcedure, which gets no component class from here.
const SmallListInfo CShip::info = {
    .form = 1680,
    .nameField = ShipForm::nameField,
    .hiddenField = ShipForm::inactiveBox,
    .shift = {.forNew = false, .offset = -17, .objects = {ShipForm::inactiveBox}},
    .listTitle = 7,
    .newTitle = 4,
    .editTitle = 28,
    .columnTitles = {11, 12},
    .width = 128,
    .columnFields = {1, 16, 3, 6},
    .menu = 123,
    .listWindow = 15011,
    .filterChoices = 3011,
    .dictionary = 10,
    .component = 6,
    .elementLabel = 94,
    .dumpTag = "ShipMethodObject",
    .adding = SmallListInfo::asksBefore,
    .showsDataToApprovers = true,
};

// Makes a new handler on each call and keeps no pointer to it.
ElfListSubformHandler* CShip::NewSearchHandler() {
    return new AcctListSearchSubformHandler(SearchField::shippingMethods);
}

std::int64_t ShipProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                      std::int64_t lData2, std::int64_t lData3) {
    return SmallListProcedure<CShip>({list, view, message, lData1, lData2, lData3});
}
