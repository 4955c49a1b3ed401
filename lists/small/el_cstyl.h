// Form templates: how a business wants its invoices, statements and other forms to look. The list
// keeps the name of each template and the kind of form that it is for; the layout itself belongs to
// layoutsmith, and the template holds its number.
#pragma once

#include "frame/registry.h"
#include "frame/small_list.h"
#include "platform/entrymill/transactions.h"
#include "platform/layoutsmith/form_type.h"

struct CustomStyleFields {
    char name[32] = {};
    std::int16_t delCount = 0;
    std::uint8_t reserved[2] = {};
    std::int32_t styleView = 0;
    std::int32_t timeStamp = 0;
    std::uint8_t deleted = 0;
    std::uint8_t reservedToo[3] = {};
    std::int32_t modTimeStamp = 0;
    std::uint32_t styleRecNum = 0;
    std::uint8_t predefined = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t reservedAtEnd = 0;
    std::int32_t transactionCount = 0;
};

struct CustomStyleType : CustomStyleFields {
    using Plain = CustomStyleFields;
    CAttributeContainer attributes;
};
static_assert(sizeof(CustomStyleType) == 148 && offsetof(CustomStyleType, attributes) == 64 &&
              offsetof(CustomStyleType, toBeDeleted) == 58);

using RefCountedCustomStyleType = RefCountedRecord<CustomStyleType>;

struct CustomStyleRow {
    EdListItemHdrTag header;
    char name[32];
    std::int32_t styleView;
    std::uint32_t predefined;
    std::uint32_t styleRecNum;
    std::int32_t reserved;
};
static_assert(sizeof(CustomStyleRow) == 80);

class CCustomStyle
    : public ListElement<CCustomStyle, CustomStyleType, CustomStyleRow, GetCustomStyleListPtr> {
  public:
    using CustomFormType = OvEnumerations::CustomFormType;

    using ListElement::ListElement;
    static const SmallListInfo info;
    static constexpr char holderCheck[] = "m_pCustomStyle != 0";
    static constexpr int attributesOf = 1024;

    // The kind of form.
    CustomFormType GetStyleView() const;
    ResultCode SetStyleView(CustomFormType view);
    // The number of the layout.
    unsigned long GetStyleRecNum() const;
    ResultCode SetStyleRecNum(unsigned long layout);
    // Predefined templates can't be deleted or get another name.
    unsigned char GetIsPredefined() const;
    ResultCode SetIsPredefined(unsigned char predefined);

    // The list's window has a view for each kind of form, after that of all templates.
    short GetView() const override { return static_cast<short>(GetAbstractType() + 1); }
    short GetAbstractType() const override { return static_cast<short>(GetStyleView()); }
    ResultCode SetAbstractType(short view) override {
        return SetStyleView(static_cast<CustomFormType>(view));
    }
    // Takes what fits of any name.
    ResultCode SetName(const char* name, CBFunctor0 sender = {}) override;

    // Fails with the warning of its kind, an entry of the string list 2001, while a preference or
    // an open form uses this template of payment receipts or of bill payments.
    struct Warnings {
        short ofReceipts;
        short ofBillPayments;
    };
    static constexpr Warnings keptFromDeletion{2953, 2971}, keptActive{2954, 2972};
    Util::Status CheckNotUsedByForms(Warnings warnings) const;
    ResultCode ValidateIsHidden(unsigned char hidden) override;
    bool InUse(unsigned char showMessages) override;
    bool UsedInMaster(MasterType* master) override { return master->GetCustomStyle() == *this; }
    // Preferences that name the template name none afterwards.
    bool Delete() override;
    // Not with a template for other forms, and a predefined one stays.
    CanMergeTag CanMerge(CAbstractEdListElement& target, long& reason) const override;
    ResultCode Validate(FormWinTag* form, void* data) override;
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override;

    // Opens the form of a new transaction with this template. 0 when there is none to open.
    long OpenForm() const;
    void UserAction(short action, FormWinTag* form) override;
    void SetPopMenuState(SetMenuStateTag* state, short view) override;
    void InitializeEditForm(FormWinTag* form, short view) override;
    // An edit of a template keeps a single byte, which it is given.
    void* InitEditState(std::int64_t extra) override { return ListData::Pointer<void>(extra); }
    void ReinitEditState(void* editState, std::int64_t extra) override;
    void DestroyEditState(void* editState) override;

    bool ListNeedsToBeVerified() const override { return true; }
    bool VerifyData(unsigned char* record, unsigned char fix, std::uint64_t size,
                    UList<VerifyIfcType>* clients) override;
    void DumpData(const char* file) override;
};

// The transactions for which a kind of form is used, and the other way round. What has no
// counterpart answers 38 or 32767.
TViewType ConvertCFTypeToTViewType(OvEnumerations::CustomFormType form);
OvEnumerations::CustomFormType ConvertTViewTypeToCFType(TViewType view);

inline constexpr ListOrder CustomStyleCompare = CompareByTypeAndName;
inline constexpr ListOrder CustomStyleNameCompare = CompareByName;
ListProcedure CustomStyleProc;

extern template class RefCountedRecord<CustomStyleType>;
extern template class ListElement<CCustomStyle, CustomStyleType, CustomStyleRow,
                                  GetCustomStyleListPtr>;
