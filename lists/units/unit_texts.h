// What the wizards and forms of units say, and how they compare what a person has typed.
#pragma once

#include <initializer_list>
#include <string>

#include "platform/basekit/tstring.h"

// The entries of this library's two string lists. In a text, %s, %d and %hd stand for the values
// that are given with it, one after the other.
namespace WizardText {
inline constexpr int list = 10500;
enum Entry {
    nameMissing = 2,
    abbreviationMissing = 3,
    typeMissing = 4,
    unitMissing = 5,
    bothMissing = 6,
    nameTwice = 7,
    abbreviationTwice = 8,
    rowWithoutName = 10,
    rowWithoutAbbreviation = 11,
    setNameMissing = 12,
    modeMissing = 14,
    baseMissing = 15,
    setNameUsed = 16,
    warning = 17,
    smallerThanBase = 18,
    otherUnit = 20,
    ratioColumn = 22,
    selectUnitTitle = 23,
    selectUnitExplanation = 24,
    defineUnitTitle = 25,
    defineUnitExplanation = 26,
    setByThe = 27,
    setIn = 28,
    ratioPrompt = 32,
    ratioEquation = 33,
    nameAndAbbreviation = 34,
    addOwnUnits = 35,
    illegalCharacters = 38,
    saveFailed = 39,
    firstType = 100,  // the names of the types follow
};
}  // namespace WizardText

namespace EditorText {
inline constexpr int list = 10511;
enum Entry {
    ratioColumn = 1,
    nameAndAbbreviation = 2,
    numberedName = 3,
    number = 4,
    bothMissing = 50,
    nameMissing = 51,
    abbreviationMissing = 52,
    ratioMissing = 53,
    nameUsed = 54,
    abbreviationUsed = 55,
    ratioOutOfRange = 56,
    illegalCharacters = 59,
    editedElsewhere = 60,
    baseChanged = 61,
    warning = 62,
    defineUnit = 300,
    ratioLabel = 303,
};
}  // namespace EditorText

using UnitTextValues = std::initializer_list<std::string>;
std::string FillUnitText(std::string format, UnitTextValues values);
std::string UnitText(WizardText::Entry entry, UnitTextValues values = {});
std::string UnitText(EditorText::Entry entry, UnitTextValues values = {});
void WarnOfUnit(WizardText::Entry entry, UnitTextValues values = {});
void WarnOfUnit(EditorText::Entry entry, UnitTextValues values = {});

// Asks whether a unit may hold less than one base unit.
bool ConfirmSmallRatio(const char* unitName, const char* baseName);

// Names and abbreviations are the same in capital and in small letters.
inline bool IsSameUnitText(const Util::TString& a, const Util::TString& b) {
    return Util::EqualIgnoringCase(a.c_str(), b.c_str());
}
// Whether the text has one of kUnitIllegalCharacters.
bool HasIllegalUnitCharacter(const Util::TString& text);

// The fields of a unit that a person fills in, in the order of their columns.
enum UnitPart : short { unitName = 0, unitAbbreviation = 1, unitRatio = 2 };
