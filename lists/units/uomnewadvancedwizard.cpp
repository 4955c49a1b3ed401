/*
 * Leads a person through making a set of units and hands the result to CUnit::CreateNewUnitSet.
 * The panes ask for a type, a base unit, related units, defaults and a name. OnNext checks a pane
 * and prepares the data of the next one, and OnPaneCreated puts them into the form. The form's
 * fields are bound to members, which carry the choices from pane to pane; the table edits
 * m_related directly. Each step builds on the ones before: m_base and m_related are made anew
 * whenever the base unit is confirmed, and the defaults refer to rows of m_related.
 */
#include "lists/units/uomnewadvancedwizard.h"

#include <algorithm>
#include <cctype>

#include "lists/units/el_cunit.h"
#include "platform/commandhub/arguments.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/formsmith/table_source.h"
#include "platform/rollbook/session.h"
#include "platform/seedbank/standard_units.h"

using Util::TString;
using Util::Ops::Verify;

namespace UOMWizards {

using Advanced = UOMNewAdvancedWizard;

namespace {

constexpr short wizardForm = 10501;

// The form that asks for a ratio.
namespace RatioForm {
constexpr short id = 10510;
enum Object : short { prompt = 100, field = 101, equation = 102, range = 103 };
// Lives in ValidateRatio while the form is open. RatioFormProc reads the names, and the form
// writes the ratio, which starts empty instead of with the refused value.
struct Data {
    std::string baseName, unitName;
    BalType ratio = refBalEmptyQty;
};
}  // namespace RatioForm

constexpr short ColumnAt(short place) { return place + 1; }

// Each type has its name under the number of its button.
std::string NameOfType(short type) { return UnitText(static_cast<WizardText::Entry>(type)); }

// The type is used as an index, so the array has to follow the order of the buttons: countButton +
// 2 gives UOM_TYPE_WEIGHT. A number outside the buttons is logged and counts as UOM_TYPE_OTHER.
UomUnitType UnitTypeOf(short type) {
    constexpr UomUnitType types[] = {UOM_TYPE_COUNT,  UOM_TYPE_LENGTH, UOM_TYPE_WEIGHT,
                                     UOM_TYPE_VOLUME, UOM_TYPE_AREA,   UOM_TYPE_TIME,
                                     UOM_TYPE_OTHER};
    if (type >= countButton && type <= otherTypeButton) return types[type - countButton];
    Util::Ops::Log(Util::Ops::hardError,
                   FillUnitText("Unknown UOM type found in OnFinish %hd.", {std::to_string(type)}));
    return UOM_TYPE_OTHER;
}

UOMUnitData DataOf(const Seedbank::Unit& unit) {
    UOMUnitData data(Advanced::SELECTED_FALSE, unit.GetName(), unit.GetAbbreviation(),
                     Double2Bal(unit.GetRatio(), BalType::quantity));
    data.SetDoubleRatio(unit.GetRatio());
    return data;
}

// Goes through CWizardIF, because dynamic_cast needs a class to start from. A wizard of another
// kind gives null, which ConversionsTableProc refuses before the table object is made.
Advanced* WizardOf(TeskTableTag* table) {
    return dynamic_cast<Advanced*>(static_cast<CWizardIF*>(TableGetFormMgr(table)->refCon));
}

}  // namespace

// The table of related units.
class UOMConversionTable final : public TableSource<UOMUnitData> {
    using Unit = UOMUnitData;
    static constexpr short checkColumn = ColumnAt(Advanced::kConvTableCheckCol),
                           ratioColumn = ColumnAt(Advanced::kConvTableRatioCol);

  public:
    explicit UOMConversionTable(TeskTableTag& table) : m_units(WizardOf(&table)->m_related) {}

    int GetRowCount() override { return static_cast<int>(m_units.size()); }
    Unit& RowAt(int row) override { return m_units[row]; }
    std::vector<FormBinding> GetColumns() override {
        return {{checkColumn, Cell(&Unit::GetSelected, &Unit::SetSelected)},
                {ColumnAt(Advanced::kConvTableNameCol), Cell(&Unit::GetName, &Unit::SetName)},
                {ColumnAt(Advanced::kConvTableAbbrvCol),
                 Cell(&Unit::GetAbbreviation, &Unit::SetAbbreviation)},
                {ratioColumn, Cell(&Unit::GetRatio, &Unit::SetRatio)}};
    }
    void OnAttached() override { TableSetFieldFormat(m_table, ratioColumn, quantityFormat); }
    bool OnInsertRows(int row, int count) override {
        // Inserting can move the whole vector, so references from RowAt are no longer valid
        // afterwards. A row equal to the size appends.
        m_units.insert(m_units.begin() + row, count,
                       Unit(Advanced::SELECTED_FALSE, "", "", refBalEmptyQty));
        return true;
    }
    // Who types into a row wants its unit.
    void OnCellChanged(int row, short column) override {
        // The check column is left out, since a box that the person has just cleared would be
        // ticked again.
        if (column != checkColumn) m_units[row].SetSelected(Advanced::SELECTED_TRUE);
    }

  private:
    std::vector<Unit>& m_units;
};

// A failed load is only logged, and the wizard can still be run.
Advanced::UOMNewAdvancedWizard() {
    const Util::Status loaded = Seedbank::GetISeedbankEngine()->Load(kUOMFileName);
    if (loaded.Succeeded()) return;
    Util::Ops::Log(Util::Ops::hardError,
                   FillUnitText("Unit of Measure data file not found status code: %d.",
                                {std::to_string(loaded.GetCode())}));
}

// The bindings hold addresses of members, so this object has to outlive the form. A group of
// buttons is bound through its first one, and the member holds the number of the chosen button.
// The default fields start with empty lists, which PopulateDefaultPickLists replaces.
bool Advanced::RunWizard() {
    std::vector<FormBinding> bindings{{simpleModeButton, &m_enableMode},
                                      {createSetBox, &m_createSet},
                                      {setNameField, &m_setName},
                                      {countButton, &m_type},
                                      {firstBaseButton, &m_standardBase},
                                      {ownNameField, &m_ownName},
                                      {ownAbbreviationField, &m_ownAbbreviation},
                                      {relatedTable, ConversionsTableProc}};
    for (DefaultChoice& choice : m_defaults) {
        bindings.emplace_back(choice.field, &choice.index, PickListNew());
    }
    return Wizard(GetOVListsInstance(), wizardForm, nullptr, this, bindings);
}

std::int64_t Advanced::ConversionsTableProc(TeskTableTag* table, PopMsgTag message,
                                            std::int64_t lData1, std::int64_t lData2) {
    if (!Verify(WizardOf(table), "pWizard != NULL")) return 0;
    return TableSourceProcedure<UOMConversionTable>(table, message, lData1, lData2);
}

// Sets only the starting state of the box, which is bound to m_createSet and can be changed in the
// form.
void Advanced::SetContext(InvocationContext context) {
    m_context = context;
    m_createSet = context != contextModeOnly;
}

void Advanced::SetContext(const CArguments& arguments) {
    long context = 0;
    if (arguments.GetLong("Context", context)) SetContext(static_cast<InvocationContext>(context));
}

UoMFeatureType Advanced::GetEnablePrefMode() const {
    if (m_enableMode == simpleModeButton) return UOM_SIMPLE;
    return m_enableMode == advancedModeButton ? UOM_ADVANCED : UOM_OFF;
}

// -- From pane to pane

void Advanced::OnFirstTimeSetup() {
    CWizardIF::OnFirstTimeSetup();
    FormWinCenterWindow(GetWindow());
}

// Works out both neighbours from the present choices, so the answer for a pane can change while
// the person chooses. An unknown pane is logged and leaves previous and next as they were.
void Advanced::SetPrevNextAndHapID(short pane, short& previous, short& next, TString&) {
    const auto between = [&](Pane before, Pane after) {
        previous = before;
        next = after;
    };
    const bool isOtherType = m_type == otherTypeButton;
    switch (pane) {
        case typePane:
            return between(noPane, isOtherType ? ownBasePane : basePane);
        case basePane:
            return between(typePane, m_standardBase == LastBaseID() ? ownBasePane : relatedPane);
        case ownBasePane:
            return between(isOtherType ? typePane : basePane, relatedPane);
        case relatedPane:
            // Uses the base pane that was really opened last, as noted by OnPaneCreated, so that
            // going back follows the way that the person came.
            return between(m_hasOwnBase ? ownBasePane : basePane, defaultsPane);
        case defaultsPane:
            return between(relatedPane, namePane);
        case namePane:
            // The defaults pane is left out on the way back just as OnNext leaves it out on the
            // way forward.
            return between(m_selectedCount > 0 ? defaultsPane : relatedPane, noPane);
        default:
            Util::Ops::Log(
                Util::Ops::hardError,
                "UOMNewAdvancedWizard::SetPrevNextAndHapID, new panel introduced, ignoring...");
    }
}

// Besides filling the panes, this notes in m_hasOwnBase which base pane was opened last.
// InitBaseUnit reads it to choose between the typed unit and a standard one.
void Advanced::OnPaneCreated(FormMgrTag* form, short pane) {
    switch (pane) {
        case basePane:
            m_hasOwnBase = false;
            return InitializeBaseRadioButtons(form);
        case ownBasePane:
            m_hasOwnBase = true;
            return;
        case relatedPane:
            return SetConversionTitles(form);
        case defaultsPane:
            return PopulateDefaultPickLists(form);
        case namePane:
            return InitSetName();
    }
}

// False keeps the person on the pane. Checks come first, then the data for the next pane. Where
// next isn't assigned, the value that was passed in stands.
bool Advanced::OnNext(short pane, short& next) {
    switch (pane) {
        case typePane:
            if (!ValidateType()) return false;
            next = m_type == otherTypeButton ? ownBasePane : basePane;
            // InitializeBaseRadioButtons reads m_bases for titles and for the number of buttons,
            // so the list has to be ready before that pane is made.
            if (next == basePane) FillStandardBaseUnits();
            break;
        case basePane:
            if (!ValidateBase()) return false;
            next = m_standardBase == LastBaseID() ? ownBasePane : relatedPane;
            // Builds the related units from nothing, so rows typed earlier are lost when the base
            // pane is confirmed again.
            if (next == relatedPane) SetupConversionUnits();
            break;
        case ownBasePane:
            if (!ValidateOtherBase()) return false;
            SetupConversionUnits();
            break;
        case relatedPane:
            if (!ValidateConversions()) return false;
            if (m_selectedCount == 0) next = namePane;
            break;
        case defaultsPane:
            MarkDefaultUnits();
            break;
    }
    return true;
}

// A name that the person has left as it was follows what is chosen next.
bool Advanced::OnPrev(short pane, short&) {
    // Has to happen before earlier choices change, as the comparison uses the name that they
    // produce now. Once empty, the field is filled again by InitSetName.
    if (pane == namePane && IsSameUnitText(m_setName, GenerateSetName())) m_setName.Empty();
    return true;
}

// Passes pointers into m_related, which therefore must not grow or shrink before the call returns.
// Rows that aren't selected are passed too. The name is checked only when finishing from the name
// pane.
bool Advanced::OnFinish(short pane) {
    if (pane == namePane && !ValidateSetName()) return false;
    std::vector<UOMUnitData*> related;
    for (UOMUnitData& unit : m_related) related.push_back(&unit);
    const ResultCode result = CUnit::CreateNewUnitSet(m_unitRecNum, m_setName, UnitTypeOf(m_type),
                                                      m_base, related, UOM_CREATE_VISIBLE);
    if (!Result::Failed(result)) return true;
    CUnit none(featurePlain);
    // A plain failure is reported as a busy list; other results keep their own code.
    EdListHandleReturn(result == Result::fail ? UnitResult::listIsBusy : result, &none,
                       GetWindow());
    return false;
}

// -- What the panes offer

std::vector<Seedbank::Unit> Advanced::FillUnitList() const {
    // Without a chosen type, or with the type "other", there are no standard units to offer.
    if (m_type < countButton || m_type >= otherTypeButton) return {};
    const Seedbank::UOMType* type = Seedbank::UOMType::FindByID(NameOfType(m_type));
    if (!Verify(type, "pUOMType != NULL")) return {};
    return type->GetUnits(false);
}

// Takes base units in the order of the data until only the last button is free. If
// TotalBaseCount() were 6, at most five would be taken, and "other" would follow them directly, so
// it isn't always on the last button.
void Advanced::FillStandardBaseUnits() {
    m_bases.clear();
    for (const Seedbank::Unit& unit : FillUnitList()) {
        // The last button is for "other".
        const bool hasButton = std::ssize(m_bases) < TotalBaseCount() - 1;
        if (unit.GetUseAsBase() && hasButton) m_bases.push_back(DataOf(unit));
    }
    m_bases.emplace_back(SELECTED_FALSE, UnitText(WizardText::otherUnit).c_str(), "",
                         kUnitRatioOneLimit);
}

void Advanced::InitializeBaseRadioButtons(FormMgrTag* form) {
    for (short button = firstBaseButton; button <= lastBaseButton; ++button) {
        Show(form, button <= LastBaseID(), button);
        if (button > LastBaseID()) continue;
        const UOMUnitData& unit = m_bases[button - firstBaseButton];
        std::string title = unit.GetName().c_str();
        if (!unit.GetAbbreviation().IsEmpty()) {
            title =
                UnitText(WizardText::nameAndAbbreviation, {title, unit.GetAbbreviation().c_str()});
        }
        // The cast to unsigned char is needed because std::toupper isn't defined for negative
        // values other than EOF.
        title[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(title[0])));
        FormWinSetObjTitle(form, button, title.c_str());
    }
}

// A standard unit brings its ratio from the data, but as the base of this set it gets
// kUnitRatioOneLimit. An m_standardBase without an entry in m_bases makes at() throw, so
// ValidateBase has to come first.
void Advanced::InitBaseUnit() {
    m_base = m_hasOwnBase
                 ? UOMUnitData(SELECTED_TRUE, m_ownName, m_ownAbbreviation, kUnitRatioOneLimit)
                 : m_bases.at(m_standardBase - firstBaseButton);
    m_base.SetRatio(kUnitRatioOneLimit);
    m_base.SetSelected(SELECTED_TRUE);
}

void Advanced::SetupConversionUnits() {
    DeAllocateConversionUnits();
    InitBaseUnit();
    const std::vector<Seedbank::Unit> standard = FillUnitList();
    const auto base = std::ranges::find_if(
        standard, [&](const Seedbank::Unit& unit) { return m_base.Equals(DataOf(unit)); });
    // Nobody knows how large a unit of one's own is.
    if (base == standard.end()) return;
    for (const Seedbank::Unit& unit : standard) {
        // Turns ratios from the data into ratios to the chosen base. With 12 for the base, a unit
        // of 36 gets 3, while a unit of 1 gets a twelfth and is left out as smaller than the base.
        const BalType ratio = Double2Bal(unit.GetRatio() / base->GetRatio(), BalType::quantity);
        // The base is recognised by its address in the list, not by its ratio, so another unit of
        // the same size stays on offer.
        if (&unit == &*base || ratio < kUnitRatioOneLimit || ratio > kUnitRatioUpperLimit) continue;
        m_related.emplace_back(DataOf(unit)).SetRatio(ratio);
    }
}

TeskTableTag* Advanced::FindTable() const {
    const FormObjTag* object = GetWindow() ? GetWindow()->Find(relatedTable) : nullptr;
    return Verify(object, "hTable != NULL") ? object->rows.get() : nullptr;
}

void Advanced::SetConversionTitles(FormMgrTag* form) {
    if (TeskTableTag* table = FindTable()) {
        TableSetColumnTitle(table, ColumnAt(kConvTableRatioCol),
                            UnitText(WizardText::ratioColumn, {GetBaseAbbrv().c_str()}).c_str());
    }
    FormWinSetObjTitle(form, baseNameLabel, GetBaseUnitName().c_str());
    if (m_related.empty()) {
        FormWinSetObjTitle(form, relatedExplanation, UnitText(WizardText::addOwnUnits).c_str());
    }
}

// Old flags are cleared, as MarkDefaultUnits only adds to them and an earlier choice would
// otherwise stay marked. The choices go back to their first entry too.
void Advanced::PopulateDefaultPickLists(FormMgrTag* form) {
    m_base.ClearDefaults();
    for (UOMUnitData& unit : m_related) unit.ClearDefaults();
    for (DefaultChoice& choice : m_defaults) {
        choice.index = choice.firstIndex;
        std::shared_ptr<PickListTag> offered = PickListNew();
        if (choice.firstIndex == kNoneIndex) PickListAddItem(offered.get(), kNoneIndex, "");
        PickListAddItem(offered.get(), kBaseUnitIndex, GetBaseUnitName().c_str());
        // The index is made from the row, not from the place in the pick list. With rows 0 and 2
        // selected, the entries are kConversionOffset and kConversionOffset + 2, and
        // MarkDefaultUnits finds the row by subtracting the offset.
        for (std::size_t row = 0; row < m_related.size(); ++row) {
            if (!m_related[row].GetSelected()) continue;
            PickListAddItem(offered.get(), row + kConversionOffset,
                            m_related[row].GetName().c_str());
        }
        FormMgrSetObjPickListHandle(form, choice.field, offered);
    }
}

// Flags are joined with the ones already there, because one unit can be the default for several
// uses. Choices below kBaseUnitIndex mark nothing, and the row has no meaning when the base unit
// is chosen.
void Advanced::MarkDefaultUnits() {
    for (const DefaultChoice& choice : m_defaults) {
        const int row = choice.index - kConversionOffset;
        if (choice.index < kBaseUnitIndex || !Verify(row < std::ssize(m_related), "pUnitData")) {
            continue;
        }
        UOMUnitData& unit = choice.index == kBaseUnitIndex ? m_base : m_related[row];
        unit.SetDefaultFlags(unit.GetDefaultFlags() | choice.flag);
    }
}

// The result is cut to CUnit::longestName. OnPrev calls this again to see whether the person
// changed the name, so the same choices have to give the same text.
TString Advanced::GenerateSetName() const {
    const bool countsPieces = m_type == countButton && m_standardBase == firstBaseButton;
    return {UnitText(countsPieces ? WizardText::setIn : WizardText::setByThe,
                     {NameOfType(m_type), GetBaseUnitName().c_str()})
                .c_str(),
            CUnit::longestName};
}

void Advanced::InitSetName() {
    if (m_setName.IsEmpty()) m_setName = GenerateSetName();
}

// -- Checks

bool Advanced::RefuseField(short object, WizardText::Entry why, UnitTextValues values) {
    WarnOfUnit(why, values);
    if (GetWindow()) FormMgrSelectObj(GetWindow(), object, 0, 0);
    return false;
}

// Returns false even when the cell was selected, so that a failed check can end with this call.
bool Advanced::SelectCell(std::size_t row, short column) {
    if (TeskTableTag* table = FindTable()) {
        FormWinSelectObj(GetWindow(), relatedTable, 0);
        TableSelectRow(table, static_cast<int>(row), false, column, false);
    }
    return false;
}

// The message about tracked time only informs; the type is accepted all the same.
bool Advanced::ValidateType() {
    constexpr int timeIsTrackedInHours = 2297;
    if (m_type < countButton || m_type > otherTypeButton) {
        return RefuseField(countButton, WizardText::typeMissing);
    }
    const PrefsTag* preferences = PrefGetPrefHandle();
    if (m_type == timeButton && preferences && preferences->GetTrackTime()) {
        OneTimeMessage(nullptr, timeIsTrackedInHours, GetWindow(), nullptr);
    }
    return true;
}

bool Advanced::ValidateBase() {
    if (m_standardBase >= firstBaseButton && m_standardBase <= LastBaseID()) return true;
    return RefuseField(firstBaseButton, m_enableMode == simpleModeButton ? WizardText::unitMissing
                                                                         : WizardText::baseMissing);
}

bool Advanced::ValidateOtherBase() {
    if (m_ownName.IsEmpty()) {
        return RefuseField(ownNameField, m_ownAbbreviation.IsEmpty() ? WizardText::bothMissing
                                                                     : WizardText::nameMissing);
    }
    if (m_ownAbbreviation.IsEmpty()) {
        return RefuseField(ownAbbreviationField, WizardText::abbreviationMissing);
    }
    if (HasIllegalUnitCharacter(m_ownName)) {
        return RefuseField(ownNameField, WizardText::illegalCharacters);
    }
    return !HasIllegalUnitCharacter(m_ownAbbreviation) ||
           RefuseField(ownAbbreviationField, WizardText::illegalCharacters);
}

// Compares with the selected rows from first up to, but not including, end. The row that is
// selected for the person is the one in m_related, so a clash with the base unit also leads to the
// related unit.
bool Advanced::ValidateUniqueness(const UOMUnitData& unit, std::size_t first, std::size_t end) {
    for (std::size_t row = first; row < end; ++row) {
        const UOMUnitData& other = m_related[row];
        if (!other.GetSelected()) continue;
        if (unit.NamesEqual(other.GetName())) {
            WarnOfUnit(WizardText::nameTwice, {other.GetName().c_str()});
            return SelectCell(row, kConvTableNameCol);
        }
        if (unit.AbbreviationsEqual(other.GetAbbreviation())) {
            WarnOfUnit(WizardText::abbreviationTwice, {other.GetAbbreviation().c_str()});
            return SelectCell(row, kConvTableAbbrvCol);
        }
    }
    return true;
}

bool Advanced::ValidateTexts(std::size_t row) {
    const auto refuse = [&](WizardText::Entry why, short column) {
        WarnOfUnit(why, {std::to_string(row + 1)});
        return SelectCell(row, column);
    };
    const TString &name = m_related[row].GetName(),
                  &abbreviation = m_related[row].GetAbbreviation();
    if (name.IsEmpty()) return refuse(WizardText::rowWithoutName, kConvTableNameCol);
    if (abbreviation.IsEmpty())
        return refuse(WizardText::rowWithoutAbbreviation, kConvTableAbbrvCol);
    if (HasIllegalUnitCharacter(name))
        return refuse(WizardText::illegalCharacters, kConvTableNameCol);
    return !HasIllegalUnitCharacter(abbreviation) ||
           refuse(WizardText::illegalCharacters, kConvTableAbbrvCol);
}

// A ratio above the upper limit opens the form in any case, one below the lower limit only if the
// texts are valid. After invalid texts the person has already been warned, so the result is false
// without another message. A ratio below kUnitRatioOneLimit has to be confirmed.
bool Advanced::ValidateRatio(std::size_t row, bool textsAreValid) {
    UOMUnitData& unit = m_related[row];
    const BalType ratio = unit.GetRatio();
    if (ratio > kUnitRatioUpperLimit || (textsAreValid && ratio < kUnitRatioLowerLimit)) {
        // The person sees the answer in the table before going on.
        RatioForm::Data asked{GetBaseUnitName().c_str(), unit.GetName().c_str()};
        short button = 0;
        FormWinCreate(GetOVListsInstance(), RatioForm::id, RatioFormProc, &asked, 0, GetWindow(), 0,
                      0, nullptr, true, &button, {{RatioForm::field, &asked.ratio}});
        if (button != buttonOK) return false;
        // The answer is stored without a check, but the result is false, so it's checked when the
        // person goes on again. Any button but OK leaves the old ratio.
        unit.SetRatio(asked.ratio);
        return SelectCell(row, kConvTableRatioCol);
    }
    if (!textsAreValid) return false;
    return ratio >= kUnitRatioOneLimit ||
           ConfirmSmallRatio(unit.GetName().c_str(), GetBaseUnitName().c_str()) ||
           SelectCell(row, kConvTableRatioCol);
}

std::int64_t Advanced::RatioFormProc(FormWinTag* form, FormEventType event, FormObjTag*, short,
                                     std::int64_t, std::int64_t) {
    if (event != formCreated) return 0;
    FormWinCenterWindow(form);
    const auto* asked = static_cast<RatioForm::Data*>(FormWinGetDataHandle(form));
    if (!Verify(asked, "pConvInfo")) return 0;
    const auto fill = [&](short object, const std::string& format) {
        FormWinSetObjTitle(form, object,
                           FillUnitText(format, {asked->baseName, asked->unitName}).c_str());
    };
    fill(RatioForm::prompt, UnitText(WizardText::ratioPrompt));
    // The caption is itself the pattern for the text, so it's read from the form and then replaced
    // by the filled text.
    fill(RatioForm::range, form->Find(RatioForm::range)->caption);
    fill(RatioForm::equation, UnitText(WizardText::ratioEquation));
    FormWinSetObjFormat(form, RatioForm::field, quantityFormat, 0);
    return 0;
}

// Counts anew on each call, and OnNext and the way back from the name pane use the count. The base
// unit is compared with all selected rows, then each selected row with those below it, so each
// pair comes up once.
bool Advanced::ValidateConversions() {
    m_selectedCount = 0;
    if (!ValidateUniqueness(m_base, 0, m_related.size())) return false;
    for (std::size_t row = 0; row < m_related.size(); ++row) {
        if (!m_related[row].GetSelected()) continue;
        ++m_selectedCount;
        if (!ValidateRatio(row, ValidateTexts(row)) ||
            !ValidateUniqueness(m_related[row], row + 1, m_related.size())) {
            return false;
        }
    }
    return true;
}

// A new unit that isn't saved serves as the probe: it carries the name into the search among the
// sets. The list is refreshed first so that the search sees its current state, but a failed
// refresh is only logged.
bool Advanced::ValidateSetName() {
    if (m_setName.IsEmpty()) return RefuseField(setNameField, WizardText::setNameMissing);
    CUnit probe(newRecNum, featurePlain);
    probe.SetName(m_setName.c_str());
    // Saving the set looks again, under the lock.
    EdListRefreshList(probe.GetList()).LogFailure();
    return !EdListFindDuplicate(&probe, nullptr, CUnit::viewOfSets, nullptr, nullptr) ||
           RefuseField(setNameField, WizardText::setNameUsed, {m_setName.c_str()});
}

}  // namespace UOMWizards
