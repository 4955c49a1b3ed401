// Payroll items of older company files: how their records are brought up to date when the file is
// opened, and the conversions that the application runs once for some versions.
#pragma once

#include "lists/payroll/el_cpitm.h"
#include "platform/hostframe/app_msg.h"
#include "platform/rollbook/upgrade.h"

struct TEditTag;

// A record with what only older files have.
struct StoredPayItem {
    PayItemType item;
    std::uint32_t flags = 0;       // until version 68 in the place of all flags
    std::int16_t calculation = 0;  // from version 69 to 95
    std::int16_t unusedBits = 0;
    BalType dropped;
};
// How files of that version packed it, up to version 464. Later ones have the list's own layout.
std::vector<OVDataDict> GetOldPayItemLayout(int version);

// In the flags of the UpdateInfoTag: the file counts its times from 1904 on.
inline constexpr std::int32_t updateCountsFrom1904 = 1;

bool UpdatePayItemList(int flags, UpdateInfoTag* info, IDBManager* file,
                       DBMgr::DMTransaction* transaction);

class CPayItemUpdatePostLoadManager final : public EdListUpdatePostLoadManager {
  public:
    explicit CPayItemUpdatePostLoadManager(UpdateInfoTag* info)
        : EdListUpdatePostLoadManager(GetPayItemListPtr(), info, 0, 96, false) {}
    void FinishUpdate() override;
};

// What the last update of records has left to be done.
struct PayItemUpdateRest {
    struct PendingTaxes {
        int item;
        short mask;
    };
    std::vector<PendingTaxes> PendingTaxDependencyList;
    // Of the addition that became the earned income credit.
    int oldAeicAccount = 0;

    static PayItemUpdateRest& Get();
};

// These warn after the current operation. Make them with `new`.
struct PayrollUpdateAeicAppMsg : AppMsg {
    void ProcessMsg() override;
};
struct ConvertedSUIMsg : AppMsg {
    void ProcessMsg() override;
};

// The conversions do all or nothing; after false, CCPayItem::LastFailure says why.

// Gives items the taxes that their old masks stand for.
bool OVPUpdateTaxDependency();
// These four do nothing while others have the file open.
bool UpdateCompanyRateOtherTaxesTo232();
bool UpdateIDForFederalPayItems(const char* newID, const char* oldID);
bool UpdateOldCommissionPayItemsTo253();
bool UpdatePITTTypes();
// An unemployment tax of employees becomes a deduction where the state has none.
bool UpdateConvertWrongSUI();
bool UpdateAEICTransaction();
// The earned income credit gets the wages of the federal withholding where it has none.
void UpdateAeicWBInTarg(TEditTag* transaction);
// Forgets the years whose W-2 records are missing.
bool UpdateFromFifth31W2Adjustments();

// An employee's local taxes up to version 49, and from version 50 on.
#pragma pack(push, 1)
struct OldOVEmpPayLocalItemType {
    std::int32_t payItem;
    unsigned char amounts[2][6];
    std::int16_t locality;
    char text[10];
};
struct OVEmpPayLocalItemType_50 {
    std::int32_t payItem;
    char amounts[2][84];
    std::int16_t locality;
    char text[10];
};
#pragma pack(pop)
static_assert(sizeof(OldOVEmpPayLocalItemType) == 28 && sizeof(OVEmpPayLocalItemType_50) == 184);
// Of the two old entries. Answers how many there are now.
int UpdateLocalPayItemFrom49(const OldOVEmpPayLocalItemType* old, OVEmpPayLocalItemType_50* now);

short GetNewLocalityFromOld(short locality);
// What a state's disability tax is called once it is a deduction or a contribution.
void GetSDI_PayItemName(char (&name)[32], OvEnumerations::StateType state, PayItemTypeType type);
