/*
 * Fetches the texts of the unit wizards and forms from the string lists, puts values in the places
 * of their placeholders, and shows the results as warnings or questions.
 */
#include "lists/units/unit_texts.h"

#include <cstring>

#include "frame/module.h"
#include "lists/units/el_cunit_record.h"
#include "platform/formsmith/messages.h"

std::string FillUnitText(std::string format, UnitTextValues values) {
    std::size_t at = 0;
    for (const std::string& value : values) {
        at = format.find('%', at);
        // Values left over are dropped, and placeholders left over stay in the text.
        if (at == format.npos) break;
        // "%hd" is three characters long, the others two. With "box" and "1", "%s[%d]" becomes
        // "box[%d]" and then "box[1]".
        format.replace(at, format[at + 1] == 'h' ? 3 : 2, value);
        // Continuing behind the inserted value keeps a percent sign in a name from being taken for
        // the next placeholder.
        at += value.size();
    }
    return format;
}

std::string UnitText(WizardText::Entry entry, UnitTextValues values) {
    return FillUnitText(Util::TString(GetOVListsInstance(), WizardText::list, entry).c_str(),
                        values);
}

std::string UnitText(EditorText::Entry entry, UnitTextValues values) {
    return FillUnitText(Util::TString(GetOVListsInstance(), EditorText::list, entry).c_str(),
                        values);
}

void WarnOfUnit(WizardText::Entry entry, UnitTextValues values) {
    OVWarnMsgO(UnitText(entry, values).c_str());
}

void WarnOfUnit(EditorText::Entry entry, UnitTextValues values) {
    OVWarnMsgO(UnitText(entry, values).c_str());
}

bool ConfirmSmallRatio(const char* unitName, const char* baseName) {
    return OVConfirmMsgO(UnitText(WizardText::warning).c_str(),
                         UnitText(WizardText::smallerThanBase, {unitName, baseName}).c_str());
}

bool HasIllegalUnitCharacter(const Util::TString& text) {
    return std::strpbrk(text.c_str(), kUnitIllegalCharacters) != nullptr;
}
