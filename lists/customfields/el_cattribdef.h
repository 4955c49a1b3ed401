// The definitions of attributes: of the custom fields of names and items, which have one fixed
// owner, and of what other programs keep with elements under an owner of their own. The values lie
// in the elements' containers (platform/traitbox), under the name and the owner's text.
#pragma once

#include <string>

#include "frame/registry.h"
#include "frame/small_list.h"
#include "lists/customfields/el_cattribdef_codes.h"
#include "lists/customfields/el_cattribdef_record.h"
#include "platform/windows/guid.h"

class CFFormatModel;

using RefCountedAttributeDefType = RefCountedRecord<AttributeDefType>;

// The buffer has room for at least guidTextSize characters.
ResultCode ConvertGuidToString(const GUID& guid, char* buffer, int size);
ResultCode ConvertStringToGuid(const char* text, GUID& guid);

class CAttributeDef
    : public ListElement<CAttributeDef, AttributeDefType, AttributeDefRow, GetAttributeDefListPtr> {
  public:
    using ListElement::ListElement;

    static const SmallListInfo info;
    static constexpr bool mendsOldRecords = false;
    static constexpr int attributesOf = AttributeLists::definitions;
    static constexpr char holderCheck[] = "m_pAttributeDef != 0";

    static const GUID& GetOVCustFieldOwnerId();
    // Whatever the case of its letters.
    static ResultCode GetAttributeDefByNameAndOwnerId(const char* name, const GUID& owner,
                                                      CAttributeDef& found);
    // The format of that name with the lowest id; fails when there is none.
    static ResultCode FindPatternByName(const Util::TString& name, CFFormatModel& model);
    // In this mode definitions are really deleted, and callers may change all control flags.
    static void InTestOrCondenseMode(bool on) { s_testOrCondenseMode = on; }

    // Sets up and validates a new definition. After a failure all but the list and transaction
    // access is as before.
    ResultCode Initialize(const char* name, const GUID& owner, AttributeDataTypeTag type,
                          long controlFlags, long listAccess, long txnAccess);
    // The same record, or one that says the same.
    bool operator==(const CAttributeDef& other) const;
    bool NeedsToBeSaved() const { return IsDirty(); }

    // Owner, type and whether it is private can't change once it is saved. The getters fail while
    // there is none.
    ResultCode GetOwnerId(GUID& owner) const;
    ResultCode GetOwnerId(char* buffer, int size) const;
    ResultCode SetOwnerId(const GUID& owner);
    ResultCode SetOwnerId(const char* owner);
    ResultCode GetDataType(AttributeDataTypeTag& type) const;
    ResultCode SetDataType(AttributeDataTypeTag type);

    // Three sets of flags. Set adds those that it is given, Clear takes them away, Reset takes all
    // away; with nothing to do they answer AttributeDefResult::unchanged.
    long GetControlFlags() const;
    ResultCode SetControlFlags(long flags);
    ResultCode ClearControlFlags(long flags);
    ResultCode ResetControlFlags();
    // The transaction access of a custom field follows its list access.
    long GetListAccess() const;
    ResultCode SetListAccess(long lists);
    ResultCode ClearListAccess(long lists);
    ResultCode ResetListAccess();
    long GetTxnAccess() const;
    ResultCode SetTxnAccess(long kinds);
    ResultCode ClearTxnAccess(long kinds);
    ResultCode ResetTxnAccess();
    static long GetValidCustFieldTxnAccessFlags() { return AttributeTransactions::withCustFields; }
    static long GetCustFieldTxnAccessFlagsBasedOnListFlags(long lists);

    bool IsPrivate() const { return GetControlFlags() & AttributeControl::isPrivate; }
    bool IsPublic() const { return GetControlFlags() & AttributeControl::isPublic; }
    bool IsCustField() const;
    bool IsNameCustField() const;
    bool IsItemCustField() const;

    // Asked to be deleted, a definition only marks itself, and stays in the list.
    bool IsOKToDelete() override;
    // So it can't be merged, and isn't marked for the attempt.
    CanMergeTag CanMerge(CAbstractEdListElement& target, long& reason) const override;
    bool IsMarkedForDelete() const { return GetControlFlags() & AttributeControl::markedForDelete; }
    ResultCode MarkForDelete();
    ResultCode Undelete();

    ResultCode ValidateName(const char* name) override;
    // An owner has each name once, and so have all public definitions together.
    ResultCode ValidateNameUniqueness() const;
    ResultCode Validate(FormWinTag* form, void* editState) override;
    void FillListRecord() const override;
    void WriteExtraData() override;
    bool VerifyData(unsigned char* fixed, unsigned char fix, std::uint64_t size,
                    UList<VerifyIfcType>* clients) override;
    void DumpData(const char* file) override;

    // No field and no menu offers definitions: a call is reported as a failed check.
    bool SetupOrvaAdd(char*, short, std::int64_t, EdListAddNewMiscData*) override;
    void SetPopMenuState(SetMenuStateTag*, short) override;

  private:
    using Flags = PlaceOf<std::uint32_t>;

    // `verdict` counts only when there is something to do.
    ResultCode AddFlags(const Flags& place, std::uint32_t flags, ResultCode verdict);
    ResultCode RemoveFlags(const Flags& place, std::uint32_t flags, ResultCode verdict);
    static std::uint32_t GetControlMask();
    std::uint32_t GetListMask() const;
    std::uint32_t GetTxnMask() const;
    ResultCode FollowListAccess(ResultCode change);
    ResultCode RememberKindOfCustField();
    // Takes the write lock, and writes the definition with the mark or without it.
    ResultCode WriteDeleteMark(bool marked);

    static inline bool s_testOrCondenseMode = false;
    // The name that the company file had before the write that is under way.
    mutable std::string m_formerName;
};

// Equal names stand together.
inline constexpr ListOrder AttributeDefCompare = CompareByName;
ListProcedure AttributeDefProc;

extern template class RefCountedRecord<AttributeDefType>;
extern template class ListElement<CAttributeDef, AttributeDefType, AttributeDefRow,
                                  GetAttributeDefListPtr>;
