// Memorized reports: reports that somebody has set up and wants to see again, and the groups that
// collect them. An element names a definition that the reports library keeps; it never holds it.
#pragma once

#include "frame/registry.h"
#include "lists/memorized/el_cmrpt_record.h"
#include "lists/memorized/memorized_element.h"

struct DateCritTag;
struct MemRptELType;
template <>
struct PlainPart<MemRptELType> {
    using Type = MemRptFields;
};
using RefCountedMemRptType = RefCountedRecord<MemRptELType>;

// The objects of the form that memorizes a report.
namespace MemRptForm {
enum Object : short { nameField = 15501, inGroupBox = 15502, groupField = 15503, shareBox = 15505 };
}

class CMemRpt : public MemorizedElement<CMemRpt, MemRptELType, MemRptRow, GetMemRptListPtr> {
  public:
    // In place of a record number: a group that has no record.
    static constexpr int unstoredGroup = 0x7FFFFC19;

    explicit CMemRpt(FeatureType feature = featurePlain) : MemorizedElement(feature) {}
    CMemRpt(int recNum, FeatureType feature) : CMemRpt(recNum, nullptr, feature) {}
    CMemRpt(int recNum, EDLConfirm* confirm, FeatureType feature);

    static const SmallListInfo info;
    static constexpr short outsideGroups = 1106, groupInGroup = 1107;
    static constexpr TreeInfo tree{.subField = MemRptForm::inGroupBox,
                                   .parentField = MemRptForm::groupField,
                                   .tooDeepWarning = groupInGroup,
                                   .parentIsBelowText = groupInGroup,
                                   .moveTooDeepWarning = groupInGroup};
    static constexpr char holderCheck[] = "m_pMemRpt != 0";

    LIST_PLAIN_FIELD(MemRptRecNum, memRptRecNum);
    LIST_PLAIN_FIELD(Size, diskSize);
    unsigned char GetIsGroup() const;
    ResultCode SetIsGroup(unsigned char isGroup);
    unsigned char GetIsShare() const;
    // Needs no lock, and the list shows it at once.
    ResultCode SetIsShare(unsigned char isShare);

    ResultCode Validate(FormWinTag* form, void* editState) override;
    // Takes the name and the definition of the report that `extra` brings, if it does.
    bool SetupOrvaAdd(char* text, short view, std::int64_t context,
                      EdListAddNewMiscData* extra) override;
    bool SpecialSetup() override;
    void ElementWritten(bool isNew, void* editState) override;
    // With its definition, unless another report has the same one.
    bool Delete() override;

    // Only a group can be brought back.
    void InitRebuildRecord() override;
    // A pass that mends deletes the reports whose definition is missing or damaged, at its end.
    ResultCode VerifyStart(unsigned char fix) override;
    bool VerifyData(unsigned char*, unsigned char fix, std::uint64_t,
                    UList<VerifyIfcType>*) override;
    void VerifyStop() override;
    void CleanUpMaps() { m_verification.reset(); }

    // -- The form and the menu (el_cmrpt_form.cpp)

    // A new element is a group when `kind` is 0, unless it is given a definition.
    void* InitEditState(std::int64_t kind) override;
    void DestroyEditState(void* editState) override;
    void ReinitEditState(void* editState, std::int64_t kind) override;
    void InitializeEditForm(FormWinTag* form, short view) override;
    void RelayOutForm(FormWinTag* form);
    ResultCode FieldDataChanged(FormWinTag* form, short object) override;
    void FinishSeparateEdit(FormWinTag* form, bool isNew, void* editState) override;
    void ElementPostProcess(void* editState) override;

    void SetPopMenuState(SetMenuStateTag* state, short view) override;
    enum Action : short { actionNew = 0, actionRun = 111, actionPrint = 113, actionExport = 114 };
    void UserAction(short action, FormWinTag* form) override;
    // A report is run for these dates, if there are any. A group offers all its reports.
    void UserActionWithDate(short action, FormWinTag* form, const DateCritTag* dates);
    short DoubleClick(void* window, FOListColIdType* column) override;

  protected:
    void DumpFields(ElementDump& dump) const override;

  private:
    struct Verification;

    void SetTitle(FormWinTag* form) const;
    void SetFormA(FormWinTag* form) const;

    std::shared_ptr<Verification> m_verification;  // while the list is verified
};

struct MemRptELType : MemRptFields {
    using Plain = MemRptFields;

    void Clear() { *this = MemRptELType(); }

    CMemRpt parent;
};

const DataListInfo* GetMemRptDataListInfo();

inline constexpr ListOrder MemRptCompare = CompareInTreeByName;
inline constexpr ListOrder MemRptNameCompare = CompareByName;
inline constexpr ListOrder QualifiedMemRptCompare = CompareInTreeByName;
ListProcedure MemRptProc;

extern template class RefCountedRecord<MemRptELType>;
extern template class ListElement<CMemRpt, MemRptELType, MemRptRow, GetMemRptListPtr>;
extern template class SmallListElement<CMemRpt, MemRptELType, MemRptRow, GetMemRptListPtr>;
extern template class TreeElement<
    SmallListElement<CMemRpt, MemRptELType, MemRptRow, GetMemRptListPtr>>;
