// Units of measure. An element at the top of the list is a set, and the units in which an item can
// be counted lie below it: its base unit, and others that each hold some number of base units. An
// item names a set; a transaction line names a unit.
#pragma once

#include <memory>
#include <vector>

#include "frame/registry.h"
#include "frame/tree_list.h"
#include "lists/units/el_cunit_codes.h"
#include "lists/units/el_cunit_record.h"
#include "platform/rollbook/element_options.h"

class CItem;
namespace UOMWizards {
class UOMUnitData;
}

// The objects of a form for a single unit, and those of the editor of a set.
namespace UnitForm {
enum Object : short {
    setNameField = 102,
    baseNameField = 103,
    baseAbbreviationField = 104,
    unitsTable = 105,
    purchasesField = 106,
    salesField = 107,
    shippingField = 108,
    setInactiveBox = 109,
    isSubBox = 402,
    parentField = 403,
    inactiveBox = 404,
};
}

enum UomCreationVisibility : std::int32_t { UOM_CREATE_VISIBLE = 0, UOM_CREATE_HIDDEN = 1 };

class CUnit : public TreeElement<SmallListElement<CUnit, UnitType, UnitRow, GetUnitListPtr>>,
              public LockedWithOthers,
              public KnowsItsPlace {
    // Unlike in other lists, the flag is stored.
    static PlaceOf<unsigned char> FindPlaceOfIsSub();

  public:
    using TreeElement::TreeElement;

    static const SmallListInfo info;
    static constexpr TreeInfo tree{.subField = UnitForm::isSubBox,
                                   .parentField = UnitForm::parentField,
                                   .tooDeepWarning = 1696,
                                   .noSuchParent = 58,
                                   .parentIsBelowText = 1696,
                                   .moveTooDeepWarning = 1696};
    static const NamedIn<TargType> inTarg;
    static constexpr char holderCheck[] = "m_pUnit != 0";
    static constexpr std::size_t longestName = sizeof(UnitFields::name) - 1;
    // The views of the list beside 0, which has everything.
    enum View : short { viewOfSets = 1, viewOfUnits = 2 };

    // A UomFeatureType.
    static short GetUOMFeatureType();
    static bool IsUOMFeatureAvailable();
    static bool IsThereAnActiveElement();

    // -- Fields. Those without listeners of their own tell those of the name.

    FIELD_PLACE(Abbv, abbreviation, .With(FieldPlace::tellsOfName));
    // Copied into the buffer, if there is one.
    virtual const char* GetAbbv(char* buffer = nullptr, NameModType = nameAsIs) const;
    FIELD_SETTER(Abbv);
    FIELD_VALIDATOR(Abbv, FitsOr<UnitResult::abbreviationTooLong>);
    char* GetQualifiedNameForAuditTrail(char* buffer) const override;

    FIELD_PLACE(Ratio, ratio, .With(FieldPlace::tellsOfName));
    FIELD_GETTER(Ratio);
    // That of a set's base unit is 1, whatever is given.
    FIELD_OWN_SETTER(Ratio);
    FIELD_VALIDATOR(Ratio, CheckRatio);
    // For a form in which the ratio is still to be entered.
    ResultCode ClearRatio() { return Write(placeOfRatio, refBalEmptyQty); }

    FIELD_PLACE(UnitType, unitType, .With(FieldPlace::tellsOfName));
    FIELD_GETTER(UnitType);
    FIELD_SETTER(UnitType);
    FIELD_VALIDATOR(UnitType, AnyValue);

    FIELD_PLACE(BaseRecNum, baseUnit, .With(FieldPlace::tellsOfName));
    FIELD_GETTER(BaseRecNum);
    FIELD_SETTER(BaseRecNum);
    FIELD_VALIDATOR(BaseRecNum, AnyValue);

    FIELD_PLACE(WasImported, wasImported, .With(FieldPlace::silent));
    FIELD_GETTER(WasImported);
    ResultCode SetWasImported(unsigned char imported) {
        return Write(placeOfWasImported, imported);
    }

    // -- The default units of a set

    // Without one for purchases or for sales, the base unit.
    int GetAreaUnit(UomUnitAreaType area) const;
    ResultCode SetAreaUnit(UomUnitAreaType area, int unit, CBFunctor0 sender = {});
    ResultCode SetAreaUnit(UomUnitAreaType area, const CUnit& unit, CBFunctor0 sender = {});
    // The area keeps its unit until the set is written.
    ResultCode DeleteAreaUnit(UomUnitAreaType area, CBFunctor0 sender = {});

    // One area a call, from purchases on. Both stay as they are for an area without a unit.
    void GetFirstDefaultUnit(UomUnitAreaType& area, Util::TString& name);
    void GetNextDefaultUnit(UomUnitAreaType& area, Util::TString& name);

    // -- The units of a set, its base unit among them, in the order in which they were made. They
    // are loaded on first use and keep their changes until SaveConvUnits. Null is no unit.

    using ConvUnit = std::shared_ptr<CUnit>;
    using ConvUnits = std::vector<ConvUnit>;
    class ConvUnitsBackup;

    virtual std::size_t GetConvUnitCount() const;
    virtual ConvUnit GetConvUnit(const Util::TString& name) const;
    virtual ConvUnit GetConvUnit(int recNum) const;
    virtual ConvUnit GetConvUnit(std::size_t index) const;
    // All but the base unit.
    ConvUnit GetFirstRelatedConvUnit();
    ConvUnit GetNextRelatedConvUnit();
    // Before that position; at the end for a negative one.
    virtual ConvUnit AddNewConvUnit(int position);
    // The unit stays in the set, inactive.
    virtual ConvUnit RemoveConvUnit(int recNum);
    virtual ConvUnit RemoveConvUnit(std::size_t index);
    // Writes all that were added or changed, or none of them; LastFailure says why not.
    [[nodiscard]] virtual bool SaveConvUnits();
    void CleanupConvUnits();
    // Each unit knows by itself whether it has to be written.
    void ClearConvUnitsNeedsToBeWritten() {}
    // Also starts both walks anew.
    void ResetInternals();
    // The unit of that name, if an item of this set may use it. No name stands for a blank unit.
    ResultCode GetValidUnit(const Util::TString& name, ConvUnit& unit) const;

    // -- Making sets

    // Whether the list has room for so many more records.
    ResultCode PreValidateNewUnitSet(int count) const;
    // The set with its base unit and the selected related units: all of them, or nothing.
    static ResultCode CreateNewUnitSet(int& recNum, const Util::TString& name, UomUnitType type,
                                       const UOMWizards::UOMUnitData& base,
                                       const std::vector<UOMWizards::UOMUnitData*>& related,
                                       UomCreationVisibility visibility);
    static ResultCode CreateNewUnitSet(int& recNum, const Util::TString& name,
                                       const Util::TString& unitName,
                                       const Util::TString& abbreviation,
                                       UomCreationVisibility visibility);
    // Where items have one unit each, that unit has a set of its own, which is named after it.
    // Finds that set, or makes it.
    static ResultCode CreateUnitSetSimple(CUnit& set, const Util::TString& unitName,
                                          const Util::TString& abbreviation,
                                          UomCreationVisibility visibility);
    bool IsSimpleSet() const;
    // What the names of such sets begin with, and a free name for that of a unit.
    static std::string GetSimpleSetPrefix();
    static std::string FindSimpleSetName(const std::string& unitName);

    // Whether quantities of one unit can be told in the other.
    bool IsCompatible(int recNum) const;
    static bool IsCompatible(int recNum, int other);

    // -- How a unit is shown

    // Where a text is shown; the application has more places than these.
    using AdornmentContext = std::int32_t;
    static constexpr AdornmentContext contextComparison = 3, contextPrinted = 4,
                                      contextElementText = 13, contextDictionary = 14,
                                      contextItemForm = 15, contextNone = 16;
    enum AdornmentKind : std::int32_t {
        adornNothing = 0,  // the company has no units
        adornPlain = 1,
        adornForeign = 2,  // no active unit of the item's set: the abbreviation is in brackets
    };
    struct Adornment {
        AdornmentKind kind = adornNothing;
        AdornmentContext context = contextNone;
    };
    class UnitTotal;

    // The unit that a line of this unit shows, for an item or for the set that the item has.
    int CalcDisplayUnitRecNumForItem(const CUnit& set, Adornment& adornment,
                                     AdornmentContext context) const;
    int CalcDisplayUnitRecNumForItem(const CItem& item, Adornment& adornment,
                                     AdornmentContext context) const;
    CUnit CalcDisplayUnitForItem(const CItem& item, Adornment& adornment,
                                 AdornmentContext context) const;

    // With a set or an item, the text is that of the unit which is shown for it.
    Util::TString AdornName(Adornment adornment) const;
    Util::TString AdornName(AdornmentContext context) const;
    Util::TString AdornName(const CUnit& set, AdornmentContext context) const;
    Util::TString AdornName(const CItem& item, AdornmentContext context) const;
    Util::TString AdornAbbreviation(Adornment adornment) const;
    Util::TString AdornAbbreviation(AdornmentContext) const { return GetAbbv(); }
    Util::TString AdornAbbreviation(const CUnit& set, AdornmentContext context) const;
    Util::TString AdornAbbreviation(const CItem& item, AdornmentContext context) const;
    Util::TString AdornNameAndAbbreviation(Adornment adornment) const;
    Util::TString AdornNameAndAbbreviation(AdornmentContext context) const;
    Util::TString AdornNameAndAbbreviation(const CUnit& set, AdornmentContext context) const;
    Util::TString AdornNameAndAbbreviation(const CItem& item, AdornmentContext context) const;
    static Util::TString AdornNameAndAbbreviation(const UnitType* record, Adornment adornment);
    static Util::TString AdornNameAndAbbreviation(const UnitType* record, AdornmentContext context);
    // Of a set: a quantity of base units in each of its active units, a line for each.
    virtual Util::TString GetToolTipText(BalType quantity) const;

    // -- Its place

    LIST_PARENT(IsSubUnit, IsSubUnitBinder);
    bool IsUnitSet() const { return GetSubLevel() == 0; }
    short GetMaxSubLevel() const override { return 1; }
    CanMoveElementType CanMoveElement() const override { return moveNever; }
    short GetView() const override { return IsUnitSet() ? viewOfSets : viewOfUnits; }
    // The record numbers of a set's units, as the list has them.
    std::vector<int> GetStoredUnits(EdListHideType hide) const;

    // -- For the engine

    // `set` is the element that the new unit is to belong to, if any.
    bool SetupOrvaAdd(char* text, short view, std::int64_t set, EdListAddNewMiscData*) override;
    ResultCode Validate(FormWinTag* form, void* editState) override;
    bool WriteAdditionalElementData(bool isNew, void* editState) override;
    void WriteExtraData() override;
    // A set is locked together with the units that it has loaded.
    bool AcquireAdditionalWriteLocks(LockReturnInfoType* info) override;
    void ReleaseAdditionalWriteLocks() override;
    bool ApplyAdditionalWriteLocks(CAbstractEdListElement&) override {
        return AcquireAdditionalWriteLocks(nullptr);
    }
    void ReleaseWriteLock() override;
    // When a newer record takes the place of a set's, its changed units go along.
    void SetRefDataPtr(ELRefCountedData* data) override;
    bool InUse(unsigned char showMessages) override;
    // A unit that is no longer wanted is made inactive.
    bool IsOKToDelete() override { return false; }
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override;
    // A set gets back its base unit, which holds itself once, and a base unit its set.
    void InitRebuildRecord() override;
    // The set that names the unit.
    int FindLostWhole() const override;
    // Whether a set names only its own units, and has a base unit; mending gives it one of its
    // units that can be.
    ResultCode VerifyStart(unsigned char fix) override;
    bool VerifyData(unsigned char* fixed, unsigned char fix, std::uint64_t size,
                    UList<VerifyIfcType>* clients) override;
    // Nothing of it is stored.
    CAttributeContainer& GetAttributeContainer() const override;

    void SetPopMenuState(SetMenuStateTag* state, short view) override;

    // -- For the edit form, whose state is a UOMEditSet

    void* InitEditState(std::int64_t) override;
    void DestroyEditState(void* editState) override;
    bool IsEditDataDirty(void* editState) override;
    ResultCode FieldDataChanged(FormWinTag* form, short field) override;
    void SetUnitSub(FormWinTag* form, unsigned char hidesWithSet) {
        SetSubFields(form, hidesWithSet);
    }

  protected:
    void DumpFields(ElementDump& dump) const override;

  private:
    static ResultCode CheckRatio(const BalType& ratio);
    // Of a set: its base unit, or else the first unit that holds one and can take its place.
    int FindBaseUnit() const;
    // Whether the edit has taken a unit from its set, or named one of another set.
    bool IsMixedWithOtherSet() const;
    bool TakeBaseUnit();
    // Both answer whether no problem remains.
    bool VerifyBaseUnit(bool fix);
    bool VerifyDefaults(bool fix);

    static int CountSelectedUnits(const std::vector<UOMWizards::UOMUnitData*>& units);
    static ResultCode SaveDefaults(const UOMWizards::UOMUnitData& data, CUnit& set,
                                   const CUnit& unit);
    // Null for what is no set, and when the units can't be read.
    ConvUnits* LoadConvUnits() const;
    // Only those that are loaded already.
    ConvUnits GetLoadedConvUnits() const;
    ConvUnit HideConvUnit(ConvUnit unit);
    ResultCode SaveConvUnit(CUnit& unit) const;

    FIELD_PLACE(Defaults, defaults, .With(FieldPlace::tellsOfName));

    int m_relatedIndex = -1;
    int m_defaultArea = unitAreas;
    bool m_isSavedBySet = false;
};

// What a set holds of its units at one moment. A rollback takes their records back in the file but
// not in the elements; Restore does that, so that all changes can be saved once more.
class CUnit::ConvUnitsBackup {
  public:
    explicit ConvUnitsBackup(CUnit& set);
    void Restore() const;

  private:
    struct Changed {
        ConvUnit unit;
        int recNum;
        std::shared_ptr<const UnitType> record;
    };

    CUnit& m_set;
    std::vector<Changed> m_changed;
    std::vector<DefaultUnit> m_defaults;
};

// The unit in which the quantities of several lines are added up.
class CUnit::UnitTotal {
  public:
    void Reset() { *this = {}; }
    void AddUnit(const CUnit& unit, const CItem& item, AdornmentContext context);
    // A total doesn't know how many lines have a unit, so it can't take one back.
    void RemoveUnit(const CUnit&, const CItem&, AdornmentContext) {}
    void AddTotal(const UnitTotal& other);

    // A quantity of base units in the unit of the total.
    BalType ConvertQty(BalType quantity) const;
    Util::TString AsString() const;

  private:
    enum State : std::int32_t {
        empty = 0,
        withoutUnit = 1,
        oneUnit = 2,
        inBaseUnit = 3,  // of several units that are compatible
        incompatible = 4,
        invalid = 5,
    };

    void AddUnitWithAdornment(int unit, Adornment adornment);
    void TakeBaseUnitOf(int unit);
    void Invalidate();

    State m_state = empty;
    int m_unit = 0;
    Adornment m_adornment;
};

struct UnitType : UnitFields {
    using Plain = UnitFields;

    // The bounds of what is copied and compared as a block.
    const char* FirstChar() const { return name; }
    const char* LastChar() const { return reinterpret_cast<const char*>(&transactionCount); }

    explicit UnitType(FeatureType feature = featurePlain);
    UnitType(const UnitType&) = default;
    // Neither copies the transaction count nor the list of units.
    UnitType& operator=(const UnitType& other);
    // The default units count only in a set.
    bool operator==(const UnitType& other) const;
    // Keeps the list of units.
    void Clear();

    CUnit parent;
    CAttributeContainer unstoredAttributes;
    // Of a set: its units, for all who share the record. Null until they are loaded.
    std::shared_ptr<std::vector<std::shared_ptr<CUnit>>> convUnits;
};
using RefCountedUnitType = RefCountedRecord<UnitType>;

inline constexpr ListOrder UnitCompare = CompareInTreeByName;
inline constexpr ListOrder UnitNameCompare = CompareByName;
inline constexpr ListOrder QualifiedUnitNameCompare = CompareInTreeByName;
ListProcedure UnitProc;

// The reports of the list's menu.
enum UnitMenuCommand : int {
    menuSetListing = 5153,
    menuUnitListing = 5155,
    menuItemsByUnit = 5157
};

extern template class RefCountedRecord<UnitType>;
extern template class ListElement<CUnit, UnitType, UnitRow, GetUnitListPtr>;
extern template class SmallListElement<CUnit, UnitType, UnitRow, GetUnitListPtr>;
extern template class TreeElement<SmallListElement<CUnit, UnitType, UnitRow, GetUnitListPtr>>;
