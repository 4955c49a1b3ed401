// The numbers and small structures that the edit-list engine, the lists and the application pass
// to each other.
#pragma once

#include <cstddef>
#include <cstdint>

// An element on its way into the file for the first time has this record number. Record number 0
// is an element that stands for no record.
inline constexpr int newRecNum = 0x7ffffffe;

namespace OvEnumerations {

enum EdListTypeType : std::int16_t {
    EL_NONE = 0,
    EL_ACCNT = 1,
    EL_NAME = 2,
    EL_ITEM = 3,
    EL_CLASS = 4,
    EL_TERM = 6,
    EL_SHIP = 7,
    EL_CUSTOMER_TYPE = 8,
    EL_VENDOR_TYPE = 9,
    EL_MEMO = 10,
    EL_PAYMETH = 11,
    EL_MTRANS = 13,
    EL_MEMRPT = 14,
    EL_CUSTOM_STYLE = 17,
    EL_PAYITEM = 18,
    EL_TODO = 19,
    EL_SALES_REP = 21,
    EL_PRICE_LEVEL = 23,
    EL_SALES_TAX_CODE = 24,
    EL_ATTRIBUTE_DEF = 25,
    EL_VEHICLE = 26,
    EL_WORKERS_COMP_CODE = 27,
    EL_BILLING_RATE_LEVEL = 28,
    EL_PAYMENT_TEMPLATE = 29,
    EL_UNIT = 30,
    EL_PAY_SCHEDULE = 31,
    EL_CURRENCY = 32,
    EL_EXCHANGE_RATE_HISTORY = 33,
    EL_LIST_REVIEW = 34,
    EL_SITE = 35,
    EL_ITEM_SITE = 36,
    EL_PRICE_RULE = 37,
    EL_CATEGORY = 38,
};

}  // namespace OvEnumerations

// What an element object is made for. The values are bits, passed on as numbers by the
// application, which also combines them.
enum FeatureType : std::int32_t {
    featurePlain = 1,
    featureSingleUser = 2,  // works on the list itself: only while nobody else has the file open
    featureFreshCopy = 8,   // reads its own copy of the record, and keeps it as it was read
    featureReadOnlyDisk = 16,
    featureSeparateEdit = 32,  // edited in a form, beside a copy of how it was
    featureInMemory = 64,
};

// Of the elements that an element makes for its own use.
constexpr FeatureType FeatureOfOwned(FeatureType owner) {
    if (owner == featureReadOnlyDisk || owner == (featureReadOnlyDisk | featureFreshCopy)) {
        return featureReadOnlyDisk;
    }
    if (owner == featureInMemory) return featureInMemory;
    return owner & featureSingleUser ? featureSingleUser : featurePlain;
}

enum NameModType : std::int32_t { nameAsIs = 0, nameWithNumber = 1 };
enum EdlistShowNameTag : std::int32_t { showName = 0, showDescription = 1, showBoth = 2 };
enum ELReinitType : std::int32_t { reinitSameRecord = 0, reinitAsNew = 1 };
enum SetActiveStatus : std::int32_t {
    setActive = 1,
    setInactive = 2,
    clearToBeDeleted = 3,
    setToBeDeleted = 4,
};
enum DeleteState : std::int32_t { deleteNow = 0 };
enum SearchModeType : std::int32_t { searchExact = 0, searchCase = 1, searchPrefix = 2 };
enum CanMoveElementType : std::int32_t { moveNever = 0, moveWithChildren = 2, moveAnywhere = 3 };
enum CanMergeTag : std::int32_t {
    mergeAllowed = 0,
    mergeRefused = 1,
    mergeAllowedForSpecial = 2,  // and the user has agreed to it
};
enum FieldsDirtyState : std::int32_t { userFieldsDirty = 0, internalFieldsDirty = 1 };
enum WriteFlags : std::int32_t { writeUserFields = 1, writeInternalFields = 2 };
enum DataDirtyState : std::int32_t { rowDataDirty = 0, recordDataDirty = 1 };
enum ELUpdateActionTag : std::int32_t { updateFailed = 0, updateChanged = 1, updateUnchanged = 3 };

// Filled by every attempt to take a lock.
struct LockReturnInfoType {
    enum Status : std::int32_t {
        none = 0,
        granted = 1,
        changed = 2,  // somebody changed the record since it was read: try once more
        inUse = 3,    // WhoHasTheLock tells who holds it
        deleted = 5,
    };
    std::int32_t status = none;
    std::int32_t recNum = -1;
    const class EdListTag* list = nullptr;
};
static_assert(sizeof(LockReturnInfoType) == 16);

// Result codes that the engine itself answers.
namespace ListResult {
inline constexpr std::int32_t inReviewCopy = static_cast<std::int32_t>(0x80040716);
inline constexpr std::int32_t noWriteLock = static_cast<std::int32_t>(0x80040800);
inline constexpr std::int32_t nameEmpty = static_cast<std::int32_t>(0x80040805);
inline constexpr std::int32_t nameExists = static_cast<std::int32_t>(0x80040806);
inline constexpr std::int32_t noParent = static_cast<std::int32_t>(0x80040808);
inline constexpr std::int32_t parentIsNew = static_cast<std::int32_t>(0x8004081F);
inline constexpr std::int32_t parentIsInactive = static_cast<std::int32_t>(0x80040829);
inline constexpr std::int32_t tooDeep = static_cast<std::int32_t>(0x80040B50);
inline constexpr std::int32_t parentIsBelow = static_cast<std::int32_t>(0x80040B51);
inline constexpr std::int32_t listFull = static_cast<std::int32_t>(0x8004080A);
inline constexpr std::int32_t nameOfElementToBeDeleted = static_cast<std::int32_t>(0x80040834);
inline constexpr std::int32_t editionListFull = static_cast<std::int32_t>(0x80040839);
inline constexpr std::int32_t textTooLong = static_cast<std::int32_t>(0x80040993);
inline constexpr std::int32_t fail = static_cast<std::int32_t>(0x80004005);
}  // namespace ListResult
