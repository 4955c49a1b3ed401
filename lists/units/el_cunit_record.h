// The data of a unit of measure, or of a set of them: its record, as the company file holds it, and
// its row in the list cache. What the record has of other units follows the element class, in
// el_cunit.h.
#pragma once

#include <cstdint>

#include "frame/record_operations.h"
#include "platform/basekit/quantities.h"

// What a set measures.
enum UomUnitType : std::int32_t {
    UOM_TYPE_OTHER = 0,  // also every set that was made for a single unit
    UOM_TYPE_COUNT = 1,
    UOM_TYPE_LENGTH = 2,
    UOM_TYPE_WEIGHT = 3,
    UOM_TYPE_TIME = 4,
    UOM_TYPE_VOLUME = 5,
    UOM_TYPE_AREA = 6,
};

// Where a set's default unit applies. There is room for more.
enum UomUnitAreaType : std::int32_t {
    UOM_AREA_NONE = 0,
    UOM_AREA_PURCHASE = 1,
    UOM_AREA_SALES = 2,
    UOM_AREA_SHIPPING = 3,
};
inline constexpr int unitAreas = 7;

// The values of the company's preference.
enum UomFeatureType : short { UOM_OFF = 0, UOM_SIMPLE = 1, UOM_ADVANCED = 2 };

// What people may not use in the name or the abbreviation of a unit.
inline constexpr char kUnitIllegalCharacters[] = "[]():";

// A ratio may be either limit.
inline constexpr BalType kUnitRatioLowerLimit{BalType::quantity, {std::uint64_t{395} << 53 | 1}};
inline constexpr BalType kUnitRatioOneLimit{BalType::quantity, {std::uint64_t{398} << 53 | 1}};
inline constexpr BalType kUnitRatioUpperLimit{BalType::quantity,
                                              {std::uint64_t{398} << 53 | 10'000}};

struct DefaultUnit {
    // What was done to it since the record was read or written.
    struct Marks {
        std::uint8_t deleted = 0;
        std::uint8_t fresh = 1;
        std::uint16_t changed = 0;
    };

    std::int32_t unit = 0;
    Marks marks;
};

struct UnitFields {
    char name[32] = {};
    char abbreviation[32] = {};
    UomUnitType unitType = UOM_TYPE_OTHER;
    std::int16_t subLevel = 0;
    std::uint8_t isSub = 0;
    std::uint8_t reserved = 0;
    std::int32_t baseUnit = 0;
    std::uint8_t deleted = 0;
    std::uint8_t hidden = 0;
    std::uint8_t wasImported = 0;
    std::uint8_t toBeDeleted = 0;
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
    // How many base units this unit holds.
    BalType ratio = refBalEmptyQty;
    std::uint8_t reservedToo[3] = {};
    DefaultUnit defaults[unitAreas];
};
static_assert(offsetof(UnitFields, baseUnit) == 72 && offsetof(UnitFields, ratio) == 92);

struct UnitType;
template <>
struct PlainPart<UnitType> {
    using Type = UnitFields;
};

struct UnitRow {
    EdListItemHdrTag header;
    char name[32];
    char abbreviation[32];
    UomUnitType unitType;
    BalType ratio;
    std::int32_t baseUnit;
    DefaultUnit defaults[unitAreas];
    char unused[20];
    std::uint8_t isSub;
    std::uint8_t wasImported;
};
static_assert(offsetof(UnitRow, defaults) == 116 && offsetof(UnitRow, isSub) == 192 &&
              sizeof(UnitRow) == 200);
