#include "frame/result_texts.h"

#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/element.h"

bool FindResultText(std::span<const ListResultText> table, ResultCode code, char* text,
                    Util::TString& helpAnchor, short& focusObject) {
    for (const ListResultText& row : table) {
        if (row.code != code) continue;
        GetIndStringC(GetOVWinInstance(), row.list, row.entry, text,
                      CAbstractEdListElement::resultTextSize);
        if (row.field) focusObject = row.field;
        if (row.help) helpAnchor = row.help;
        return true;
    }
    return false;
}
