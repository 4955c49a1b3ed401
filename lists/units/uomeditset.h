// The editor of a set of units: the edit state of the set while its form is open. Changes of the
// units wait in the set's list of them, the default units here, until the set is saved. Units are
// told by their positions in that list, since new ones have no record numbers yet.
//
// Transactions name units, so a unit never leaves its set and never changes its ratio. One that is
// removed becomes inactive and gives up its name; another ratio makes another unit.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "frame/field_binders.h"
#include "lists/units/el_cunit.h"
#include "lists/units/unit_texts.h"
#include "platform/formsmith/table.h"

// A ratio below 1 to which the person has agreed.
struct UnitRatioRow {
    Util::TString name, abbreviation;
    BalType ratio;

    bool operator==(const UnitRatioRow& other) const {
        return IsSameUnitText(name, other.name) &&
               IsSameUnitText(abbreviation, other.abbreviation) && ratio == other.ratio;
    }
};

class UOMEditSet : public CNotify<CNotifyDataEdListElementForUI> {
  public:
    using ConvUnit = CUnit::ConvUnit;
    static constexpr short advancedForm = 10512, simpleForm = 10514;
    static constexpr std::size_t noPosition = 0x7FFFFFFE;

    // Says so if the unit is open in a form.
    static bool AlreadyEditing(const CUnit* unit);
    // The form that suits the company's preference; null while it has no units.
    static FormWinTag* BuildEditForm(EdListEditData* edit, FormWinTag* parent, unsigned char modal);
    static std::int64_t FormProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                                 short objectId, std::int64_t lData1, std::int64_t lData2);
    static std::int64_t ConversionsTableProc(TeskTableTag* table, PopMsgTag message,
                                             std::int64_t lData1, std::int64_t lData2);

    // Starts anew with the set as the file has it.
    void SetUnit(FormWinTag* form, CUnit* unit);
    CUnit* GetUnitSet() const { return m_pUnitSet; }
    void FieldDataChanged(FormWinTag* form, short object);
    // Whether another default unit was chosen.
    long IsDirty() const;
    // Writes the units and gives the set its default units, in the transaction that writes the set.
    [[nodiscard]] bool SaveChildren();
    void OnNotify(const CNotifyDataEdListElementForUI* change) override;

    // -- The base unit

    const char* GetBaseName() const;
    const char* GetBaseAbbrv() const;
    ResultCode SetBaseName(const char* name, CBFunctor0 sender);
    ResultCode SetBaseAbbrv(const char* abbreviation, CBFunctor0 sender);
    ResultCode ValidateBaseName(const Util::TString& name);
    ResultCode ValidateBaseAbbrv(const Util::TString& abbreviation);
    BinderOf<const char*>* BaseNameBinder();
    BinderOf<const char*>* BaseAbbrvBinder();

    // -- The default units

    ResultCode SetPurchaseDefault(std::size_t position, CBFunctor0 sender) {
        return m_purchase.Set(position, sender);
    }
    ResultCode SetSalesDefault(std::size_t position, CBFunctor0 sender) {
        return m_sales.Set(position, sender);
    }
    ResultCode SetShippingDefault(std::size_t position, CBFunctor0 sender) {
        return m_shipping.Set(position, sender);
    }
    // Fills their drop-downs; the first time it also takes the choices from the set.
    void InitDefaultLists(FormWinTag* form, bool isFirstTime);
    // Shows the new name of a unit there.
    void ModifyDefaultLists(FormWinTag* form, ConvUnit unit);

    // -- The table of related units

    void InitRatioCol();
    // `part` is a UnitPart.
    void SelectField(FormWinTag* form, ConvUnit unit, std::size_t position, short part);
    bool OKToAddUnit();
    unsigned char OnTableAddRow();
    unsigned char OnTableInsertRow(TeskTableTag* table, std::int64_t row);
    unsigned char OnTableDeleteRow(std::int64_t row);
    void OnTableDataChanged(short part);
    void DeleteConvUnit(std::size_t position, ConvUnit unit);
    // Gives a unit that is being removed a name that nobody will want: "box[1]".
    ResultCode ReleaseUnitName(ConvUnit unit);

    // -- Rules

    // Both look from the position `first` on, and say in `found` where the text is used.
    bool IsNameUnique(const Util::TString& name, std::size_t first, std::size_t& found,
                      bool withInactive) const;
    bool IsAbbrvUnique(const Util::TString& abbreviation, std::size_t first,
                       std::size_t& found) const;
    bool HasBeenConfirmed(const UnitRatioRow& row) const;
    static bool HasInvalidChars(const Util::TString& text) { return HasIllegalUnitCharacter(text); }
    // Each tells the person what is wrong, or else readies the units for being saved.
    bool ValidateAdvancedFields(FormWinTag* form);
    bool ValidateSimpleFields(FormWinTag* form);

    // What is missing or not allowed in a unit's fields, for all forms that have them.
    struct Fault {
        EditorText::Entry text;
        UnitPart part;
    };
    static std::optional<Fault> FindFault(const CUnit& unit);

    FormWinTag* m_hFormWin = nullptr;

  private:
    friend class UOMEditSetConvTable;

    // The unit that is chosen for an area.
    struct Default {
        const UomUnitAreaType area;
        const short field;
        std::size_t position;
        CSimpleAdvisorSite listeners = {};

        std::size_t Get() const { return position; }
        ResultCode Set(std::size_t chosen, CBFunctor0 sender = {});
    };
    std::array<Default*, 3> GetDefaults() { return {&m_shipping, &m_sales, &m_purchase}; }
    // Empty for none, and 0 where the set has no unit at the position.
    std::optional<int> GetChosenUnit(const Default& choice) const;

    void TakeUnits(CUnit* set);
    bool HasBaseUnit() const;
    std::optional<std::size_t> FindPosition(int recNum) const;
    // The positions of the units that the table shows.
    std::vector<std::size_t> GetRows() const;
    TeskTableTag* FindTable(FormWinTag* form) const;
    bool ValidateUnit(FormWinTag* form, std::size_t position);
    bool ReplaceUnit(std::size_t position, const CUnit& stored);

    CUnit* m_pUnitSet = nullptr;  // the form's element
    ConvUnit m_pBaseUnit;
    Default m_purchase{UOM_AREA_PURCHASE, UnitForm::purchasesField, 0};
    Default m_sales{UOM_AREA_SALES, UnitForm::salesField, 0};
    Default m_shipping{UOM_AREA_SHIPPING, UnitForm::shippingField, noPosition};
    bool m_asksAboutBase = true;  // until the person has agreed to another base unit
    std::vector<UnitRatioRow> m_confirmedRatios;
    CSimpleAdvisorSite m_baseNameListeners, m_baseAbbrvListeners;
    // While the set is being written.
    std::optional<CUnit::ConvUnitsBackup> m_beforeSave;
};
