// The objects of the editor of price rules.
#pragma once

namespace PriceRuleForm {
enum Object : short {
    nameField = 1001,
    inactiveBox = 1002,
    descriptionField = 1003,
    addButton = 1005,
    conditionsForm = 1006,
    directionField = 1007,
    valueField = 1008,
    basedOnField = 1009,
    roundingField = 1010,
    currencyLabel = 1011,
    currencyField = 1012,
    unitField = 1013,
    exclusiveBox = 1014,
    roundingLabel = 1022,
    fromField = 1047,
    toField = 1048,
    overridesButton = 1050,
    customPricesText = 1054,
    noConditionsHint = 1056,
    noteWithClasses = 1057,
    noteWithoutClasses = 1058,
    firstRow = 1500,
};
// Of the first row. A person reaches objects by their ids, so each further row adds `rowStep`.
enum RowObject : short {
    customValueField = 1004,
    kindField = 1023,
    itemChoiceField = 1024,
    customerChoiceField = 1025,
    siteField = 1026,
    salesRepField = 1027,
    jobTypeField = 1028,
    deleteButton = 1034,
    pickItemsButton = 1039,
    itemTypeField = 1040,
    classField = 1041,
    vendorField = 1042,
    itemCustomField = 1043,
    customerCustomField = 1044,
    pickCustomersButton = 1045,
    customerTypeField = 1046,
    insertButton = 1053,
    noMoreRows = 1055,
    categoryField = 1059,
};
inline constexpr int rowStep = 2000;
}  // namespace PriceRuleForm
