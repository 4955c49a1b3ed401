#include "frame/result_texts.h"

#include "frame/module.h"
#include "platform/basekit/resource_manager.h"
#include "platform/frontdesk/texts.h"
#include "platform/rollbook/element.h"

namespace {

std::string TextOf(const ListResultText& row) {
    Util::TString own;
    const Util::Status found = Util::GetResourceManager().LoadIndexedString(
        GetOVListsInstance(), row.list, row.entry, own);
    return found.Succeeded() ? own.c_str() : Text(row.list, row.entry);
}

}  // namespace

bool FindResultText(ListResultTexts table, ResultCode code, char* text, Util::TString& helpAnchor,
                    short& focusObject) {
    for (const ListResultText& row : table) {
        if (row.code != code) continue;
        const std::string found = TextOf(row);
        text[found.copy(text, CAbstractEdListElement::resultTextSize - 1)] = 0;
        if (row.field) focusObject = row.field;
        if (row.help) helpAnchor = row.help;
        return true;
    }
    return false;
}
