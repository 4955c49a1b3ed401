// Vehicles whose mileage a business tracks. Trips name the vehicle that was driven.
#pragma once

#include "frame/registry.h"
#include "frame/small_list.h"
#include "platform/rollbook/list_record.h"

// Declares what a vehicle stores, what a list row of it holds and the element class that works on
// both. VehicleFields is the plain data, VehicleType turns it into a list record and adds the
// attributes, and CVehicle ties record, row and list together through SmallListElement. Two
// assertions pin the layouts of record and row.
struct VehicleFields {
    char name[32] = {};
    char description[257] = {};
    std::uint8_t deleted = 0;
    std::int16_t delCount = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t reserved[2] = {};
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
};

struct VehicleType : ListRecord<VehicleType, VehicleFields, GetVehicleListPtr> {
    using ListRecord::ListRecord;
    // The part that users edit, and its end.
    char* FirstChar() { return name; }
    // The count starts at byte 304, so the part before it takes in the flags and time stamps as
    // well as the two texts. Moving a field across transactionCount changes that part without any
    // error.
    char* LastChar() { return reinterpret_cast<char*>(&transactionCount); }

    CAttributeContainer attributes;
};
// The fields add up to 32 + 257 + 1 + 2 + 1 + 1 + 2 + 3 * 4 = 308 bytes, and the attributes follow
// at once, with 84 bytes left for them.
static_assert(sizeof(VehicleType) == 392 && offsetof(VehicleType, attributes) == 308);

struct VehicleRow {
    EdListItemHdrTag header;
    char name[32];
    char description[257];
};
static_assert(sizeof(VehicleRow) == 328);

// The objects of the edit form.
namespace VehicleForm {
enum Object : short {
    nameField = 3901,
    descriptionField = 3902,
    inactiveBox = 3903,
};
}

class CVehicle : public SmallListElement<CVehicle, VehicleType, VehicleRow, GetVehicleListPtr> {
  public:
    using SmallListElement::SmallListElement;

    static const SmallListInfo info;
    static constexpr int updateVersion = 0;
    static constexpr bool mendsOldRecords = false;
    static constexpr int attributesOf = 0x100000;
    static constexpr char holderCheck[] = "m_pVehicle != 0";
    static ElfListSubformHandler* NewSearchHandler();

    virtual const char* GetDesc() const;
    virtual ResultCode SetDesc(const char* description, CBFunctor0 sender = {});
    virtual ResultCode ValidateDesc(const char* description);
    // Nobody is told of a new description.
    virtual void AdviseDesc(CBFunctor0) {}
    virtual void UnadviseDesc(CBFunctor0) {}

    // The setters tell no listeners.
    ResultCode SetName(const char* name, CBFunctor0 sender = {}) override;
    ResultCode SetIsHidden(unsigned char hidden, CBFunctor0 sender = {}) override;
    std::vector<FormBinding> GetBindings() override;
    // Warns by itself where there is a form, and so has no texts beside the engine's.
    ResultCode Validate(FormWinTag* form, void* data) override;
    // The qualified call isn't virtual, so it goes straight to the engine's texts and past
    // anything SmallListElement would add.
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override {
        return CAbstractEdListElement::GetErrorStringForResult(code, text, helpAnchor, focusObject);
    }
    bool SetupOrvaAdd(char* text, short view, std::int64_t context,
                      EdListAddNewMiscData* extra) override;
    bool IsOkDuplicate() override { return false; }
    bool ElementHasTargets() const override;
    bool InUse(unsigned char showMessages) override;

  protected:
    void DumpDescription(ElementDump& dump) const override { dump.Tag("Description", GetDesc()); }
};

// Vehicles have no order of their own: this is just another name for the comparison by name.
inline constexpr ListOrder VehicleCompare = CompareByName;
ListProcedure VehicleProc;

using RefCountedVehicleType = RefCountedRecord<VehicleType>;
// These three keep each including file from instantiating the templates itself. One source file
// has to hold the matching definitions, or linking fails.
extern template class RefCountedRecord<VehicleType>;
extern template class ListElement<CVehicle, VehicleType, VehicleRow, GetVehicleListPtr>;
extern template class SmallListElement<CVehicle, VehicleType, VehicleRow, GetVehicleListPtr>;
