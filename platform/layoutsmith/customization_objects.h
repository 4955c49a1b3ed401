// The objects of the window in which a person designs a template.
#pragma once

namespace TemplateForm {
enum Object : short {
    nameField = 12302,
    inactiveBox = 12303,
    titleField = 12304,
    landscapeBox = 12305,
    fieldsTable = 12306,
    fieldColumn = 12307,
    titleColumn = 12308,
    onScreenColumn = 12309,
    printedColumn = 12310,
};
}
