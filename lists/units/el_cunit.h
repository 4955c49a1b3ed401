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

// The objects of the edit form.
namespace UnitForm {
enum Object : short { isSubBox = 402, parentField = 403, inactiveBox = 404 };
}

class CUnit : public TreeElement<SmallListElement<CUnit, UnitType, UnitRow, GetUnitListPtr>> {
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

    // A UomFeatureType.
    static short GetUOMFeatureType();
    static bool IsUOMFeatureAvailable();
    static bool IsThereAnActiveElement();

    // -- Fields. Those without listeners of their own tell those of the name.

    // A name that is too long is cut.
    ResultCode ValidateName(const char*) override { return Result::ok; }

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

    // -- Its place

    LIST_PARENT(IsSubUnit, IsSubUnitBinder);
    bool IsUnitSet() const { return GetSubLevel() == 0; }
    short GetMaxSubLevel() const override { return 1; }
    CanMoveElementType CanMoveElement() const override { return moveNever; }

    // -- For the engine

    // `set` is the element that the new unit is to belong to, if any.
    bool SetupOrvaAdd(char* text, short view, std::int64_t set, EdListAddNewMiscData*) override;
    ResultCode Validate(FormWinTag* form, void* editState) override;
    void WriteExtraData() override;
    // A unit that is no longer wanted is made inactive.
    bool IsOKToDelete() override { return false; }
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override;
    // Nothing of it is stored.
    CAttributeContainer& GetAttributeContainer() const override;

  protected:
    void DumpFields(ElementDump& dump) const override;

  private:
    static ResultCode CheckRatio(const BalType& ratio);

    FIELD_PLACE(Defaults, defaults, .With(FieldPlace::tellsOfName));
};

struct UnitType : UnitFields {
    using Plain = UnitFields;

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

extern template class RefCountedRecord<UnitType>;
extern template class ListElement<CUnit, UnitType, UnitRow, GetUnitListPtr>;
extern template class SmallListElement<CUnit, UnitType, UnitRow, GetUnitListPtr>;
extern template class TreeElement<SmallListElement<CUnit, UnitType, UnitRow, GetUnitListPtr>>;
