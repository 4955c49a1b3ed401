// Sales reps: initials that stand for a vendor, an employee or another name. Customers and
// transactions have a sales rep.
#pragma once

#include <tuple>

#include "frame/registry.h"
#include "frame/small_list.h"

DECLARE_ELEMENT_CLASS(CName);

struct SalesRepFields {
    char name[6] = {};  // the initials
    std::uint8_t deleted = 0;
    std::uint8_t reserved = 0;
    std::int16_t delCount = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::int32_t timeStamp = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
    std::int32_t associatedName = 0;  // a record number
};

struct SalesRepType : SalesRepFields {
    using Plain = SalesRepFields;
    CAttributeContainer attributes;
};
using RefCountedSalesRepType = RefCountedRecord<SalesRepType>;
static_assert(offsetof(SalesRepType, transactionCount) == 20 &&
              offsetof(SalesRepType, associatedName) == 24);

struct SalesRepRow {
    EdListItemHdrTag header;
    char name[6];
    std::int32_t associatedName;
    std::int32_t reserved;
};
static_assert(sizeof(SalesRepRow) == 48);

namespace SalesRepResult {
inline constexpr std::int32_t wrongType = static_cast<std::int32_t>(0x80040B20);
inline constexpr std::int32_t nameHasRep = static_cast<std::int32_t>(0x80040B21);
inline constexpr std::int32_t noName = static_cast<std::int32_t>(0x80040B22);
}  // namespace SalesRepResult

// The objects of the edit form.
namespace SalesRepForm {
enum Object : short {
    nameField = 1901,
    initialsField = 1902,
    inactiveBox = 1903,
    typeField = 1904,
    editNameButton = 1905,
};
}

class CSalesRep
    : public SmallListElement<CSalesRep, SalesRepType, SalesRepRow, GetSalesRepListPtr> {
  public:
    using SmallListElement::SmallListElement;

    static const SmallListInfo info;
    static constexpr bool announcesFormFirst = true;
    static constexpr int updateVersion = 226;
    static constexpr int attributesOf = 512;
    static constexpr bool mendsOldRecords = false;
    static const NamedIn<MasterType> inMaster;
    static constexpr char holderCheck[] = "m_pSalesRep != 0";
    static ElfListSubformHandler* NewSearchHandler() {
        return new ListSearchSubformHandler(SearchField::salesReps);
    }

    const char* GetInitials(char* buffer) const { return GetName(buffer); }
    ResultCode SetInitials(const char* initials) { return SetName(initials, CBFunctor0()); }
    // Tell the person what is wrong with a text that shall become initials.
    virtual bool ValidateInitials(const char* text) const;
    virtual bool ValidateNameLength(const char* text) const;
    // Whether the initials follow the name that is chosen, because nobody has typed any.
    virtual bool GetSuggestInitials() const { return m_suggestInitials; }
    ResultCode SetSuggestInitials(bool suggest) {
        m_suggestInitials = suggest;
        return Result::ok;
    }

    // The vendor, employee or other name behind the initials.
    LIST_REFERENCE(AssociatedName, CName, associatedName, AssociatedNameBinder,
                   CheckAssociatedName);
    LISTENERS_ALSO_NAMED(AssociatedName, AssocName);
    // "Vendor", "Employee" or "Other Name"; empty when there is no name.
    void GetAssociatedNameTypeStr(Util::TString& text) const;
    virtual const char* GetFullName(char* buffer, NameModType mode) const;
    void GetDescName(EdlistShowNameTag show, char* buffer) const override;
    char* GetQualifiedNameForAuditTrail(char* buffer) const override;

    virtual bool IsSalesRepBeingEdited(unsigned char) const;
    bool InUse(unsigned char showMessages) override;
    bool InUse(unsigned char showMessages) const;
    ResultCode Validate(FormWinTag* form, void* data) override;
    bool SetupOrvaAdd(char* text, short view, std::int64_t context,
                      EdListAddNewMiscData* extra) override;
    bool ListNeedsToBeVerified() const override { return true; }
    bool VerifyData(unsigned char* changed, unsigned char fix, std::uint64_t size,
                    UList<VerifyIfcType>* clients) override;

    // The edit form.
    std::vector<FormBinding> GetBindings() override;
    void* InitEditState(std::int64_t extra) override;
    void DestroyEditState(void* editState) override;
    void InitializeEditForm(FormWinTag* form, short view) override;
    ResultCode InitializeListData() override;
    void AdviseNotificationLists() override;
    void UnadviseNotificationLists() override;
    ResultCode FieldDataChanged(FormWinTag* form, short field) override;
    ResultCode FormButtonClick(FormWinTag* form, short object, short tab) override;

  protected:
    void DumpFields(ElementDump& dump) const override;

  private:
    ResultCode CheckAssociatedName(const CName& name) const;
    void AssociatedNameChanged();
    Util::TString GetNameType() const;

    bool m_suggestInitials = true;
};

enum SalesRepInitialType : std::int32_t {
    repInitialsPlain = 0,
    repInitialsUnique = 1,  // that no rep has yet
};
// Makes initials from a person's name. The buffer has room for 6 bytes. False, and the buffer is
// empty, when there are none to be had.
bool MakeRepInitialsFromName(char* initials, const char* name, SalesRepInitialType type);

// Binds `rep` to the rep with these initials, or to a new one for the name. False, and `rep` stands
// for none, when neither can be: a name has only one rep.
bool CreateSalesRep(CSalesRep* rep, const char* initials, const CName& name);

// Keeps the rep and its name in a purge. Answers 1.
unsigned char SRepMarkUsed(const CSalesRep& rep, EdListPurgeTag* purge);

inline constexpr ListOrder SalesRepCompare = CompareByName;
ListProcedure SalesRepProc;

extern template class RefCountedRecord<SalesRepType>;
extern template class ListElement<CSalesRep, SalesRepType, SalesRepRow, GetSalesRepListPtr>;
extern template class SmallListElement<CSalesRep, SalesRepType, SalesRepRow, GetSalesRepListPtr>;
