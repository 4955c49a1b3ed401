// The wizard that makes a set of units. A person chooses what it measures, a base unit, the related
// units with their ratios, the default units, and a name. The wizards for a single unit and for
// turning units on derive from it and use its panes.
#pragma once

#include <vector>

#include "lists/units/uomunitdata.h"
#include "platform/formsmith/table.h"
#include "platform/formsmith/wizard.h"

class CArguments;
namespace Seedbank {
class Unit;
}

using UoMFeatureType = UomFeatureType;

namespace UOMWizards {

enum InvocationContext : std::int32_t {
    contextDefault = 0,
    contextModeOnly = 1,  // nothing is saved: the caller asks the wizard for the chosen mode
    contextItemForm = 2,
};

enum Pane : short {
    noPane = 0,
    modePane = 10502,
    typePane = 10503,
    basePane = 10504,
    ownBasePane = 10505,
    relatedPane = 10506,
    defaultsPane = 10507,
    namePane = 10508,
};

// A group of radio buttons has the number of the chosen one as its value.
enum PaneObject : short {
    countButton = 100,
    timeButton = 105,
    otherTypeButton = 106,
    ownNameField = 107,
    ownAbbreviationField = 108,
    firstBaseButton = 109,
    lastBaseButton = 115,
    relatedTable = 116,
    purchaseField = 117,
    salesField = 118,
    baseNameLabel = 119,
    baseExplanation = 120,
    ownBaseExplanation = 121,
    setNameField = 122,
    shippingField = 123,
    simpleModeButton = 124,
    advancedModeButton = 125,
    createSetBox = 126,
    relatedExplanation = 127,
};

class UOMNewAdvancedWizard : public CWizardIF {
  public:
    // A default unit is none, the base unit, or the related unit at its index less the offset.
    static constexpr int kNoneIndex = 0, kBaseUnitIndex = 1, kConversionOffset = 2;
    // The places of the table's columns. Their ids are one more.
    static constexpr short kConvTableCheckCol = 0, kConvTableNameCol = 1, kConvTableAbbrvCol = 2,
                           kConvTableRatioCol = 3;
    static constexpr char kUOMFileName[] = "UOMConversions";
    static constexpr bool SELECTED_TRUE = true, SELECTED_FALSE = false, NOT_PERCENT = false,
                          YES_IS_DEFAULT = true;
    static constexpr int TotalBaseCount() { return lastBaseButton - firstBaseButton + 1; }

    UOMNewAdvancedWizard();

    // Whether it was finished.
    bool RunWizard();
    // Of the set that was made; 0 before.
    int GetUnitRecNum() const { return m_unitRecNum; }

    void SetContext(InvocationContext context);
    // From the argument "Context", if there is one.
    void SetContext(const CArguments& arguments);
    InvocationContext GetContext() const { return m_context; }
    bool GetCreateSet() const { return m_createSet; }
    short GetEnableMode() const { return m_enableMode; }
    UoMFeatureType GetEnablePrefMode() const;

    const Util::TString& GetSetName() const { return m_setName; }
    void SetSetName(const Util::TString& name) { m_setName = name; }
    short GetUOMSetType() const { return m_type; }
    void SetUOMSetType(short type) { m_type = type; }
    short GetStandardBase() const { return m_standardBase; }
    // The button of the last choice, which stands for a unit of one's own.
    short LastBaseID() const { return static_cast<short>(firstBaseButton - 1 + m_bases.size()); }
    const Util::TString& GetBaseUnitName() const { return m_base.GetName(); }
    const Util::TString& GetBaseAbbrv() const { return m_base.GetAbbreviation(); }
    void SetBaseUnitName(const Util::TString& name) { m_base.SetName(name); }
    // What the field for a base unit of one's own starts with.
    void SetBaseUnitStrName(const Util::TString& name) { m_ownName = name; }

    void OnPaneCreated(FormMgrTag* form, short pane) override;
    bool OnNext(short pane, short& next) override;
    bool OnPrev(short pane, short& previous) override;
    bool OnFinish(short pane) override;
    short GetFirstPane() override { return typePane; }
    void SetPrevNextAndHapID(short pane, short& previous, short& next,
                             Util::TString& help) override;
    void OnFirstTimeSetup() override;
    bool ShouldHideFinishBtn(short) override { return true; }

    static std::int64_t ConversionsTableProc(TeskTableTag* table, PopMsgTag message,
                                             std::int64_t lData1, std::int64_t lData2);
    static std::int64_t RatioFormProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                                      short objectId, std::int64_t lData1, std::int64_t lData2);

  protected:
    // Each tells the person what is wrong.
    bool ValidateType();
    bool ValidateBase();
    bool ValidateOtherBase();
    bool ValidateConversions();
    // Among the selected related units from `first` on and before `end`.
    bool ValidateUniqueness(const UOMUnitData& unit, std::size_t first, std::size_t end);

    // Makes the unit that was chosen or typed the base unit.
    void InitBaseUnit();
    void InitSetName();

    int m_unitRecNum = 0;

  private:
    friend class UOMConversionTable;

    struct DefaultChoice {
        const short field;
        const UOMUnitData::DefaultFlag flag;
        const int firstIndex;
        int index = firstIndex;
    };

    std::vector<Seedbank::Unit> FillUnitList() const;
    void FillStandardBaseUnits();
    void InitializeBaseRadioButtons(FormMgrTag* form);
    void SetupConversionUnits();
    void DeAllocateConversionUnits() { m_related.clear(); }
    void SetConversionTitles(FormMgrTag* form);
    void PopulateDefaultPickLists(FormMgrTag* form);
    void MarkDefaultUnits();
    Util::TString GenerateSetName() const;
    bool ValidateSetName();
    bool ValidateTexts(std::size_t row);
    bool ValidateRatio(std::size_t row, bool textsAreValid);
    TeskTableTag* FindTable() const;
    // Both answer false, as the check that fails does.
    bool RefuseField(short object, WizardText::Entry why, UnitTextValues values = {});
    bool SelectCell(std::size_t row, short column);

    Util::TString m_setName;
    short m_type = 0;
    short m_standardBase = 0;
    bool m_hasOwnBase = false;
    UOMUnitData m_base{SELECTED_TRUE, "", "", kUnitRatioOneLimit};
    Util::TString m_ownName, m_ownAbbreviation;
    DefaultChoice m_defaults[3] = {{purchaseField, UOMUnitData::defaultPurchase, kBaseUnitIndex},
                                   {salesField, UOMUnitData::defaultSales, kBaseUnitIndex},
                                   {shippingField, UOMUnitData::defaultShipping, kNoneIndex}};
    short m_enableMode = 0;
    unsigned char m_createSet = true;
    InvocationContext m_context = contextDefault;
    short m_selectedCount = 0;  // of the related units, when they were last checked
    std::vector<UOMUnitData> m_related;
    std::vector<UOMUnitData> m_bases;  // the standard ones, and "other"
};

}  // namespace UOMWizards
