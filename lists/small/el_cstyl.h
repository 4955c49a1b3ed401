// Form templates: how a business wants its invoices, statements and other forms to look. The list
// keeps the name of each template and the kind of form that it is for; the layout itself belongs to
// layoutsmith, and the template holds its number.
#pragma once

#include "frame/list_element.h"
#include "frame/registry.h"
#include "platform/entrymill/transactions.h"
#include "platform/layoutsmith/form_type.h"

struct CustomStyleType {
    // What users edit ends before the mark for deletion.
    static constexpr std::size_t userPart = 58;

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
    CAttributeContainer attributes;
};
static_assert(sizeof(CustomStyleType) == 148 && offsetof(CustomStyleType, attributes) == 64 &&
              offsetof(CustomStyleType, toBeDeleted) == CustomStyleType::userPart);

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
    static constexpr char holderCheck[] = "m_pCustomStyle != 0";
    static constexpr int attributesOf = 1024;

    // The kind of form.
    CustomFormType GetStyleView() const;
    ResultCode SetStyleView(CustomFormType view);
    // The number of the layout.
    unsigned long GetStyleRecNum() const;
    ResultCode SetStyleRecNum(unsigned long layout);
    // Predefined templates can't be deleted or renamed.
    unsigned char GetIsPredefined() const;
    ResultCode SetIsPredefined(unsigned char predefined);

    // The list's window has a view for each kind of form, after that of all templates.
    short GetView() const override { return static_cast<short>(GetStyleView() + 1); }
    short GetAbstractType() const override { return static_cast<short>(GetStyleView()); }
    ResultCode SetAbstractType(short view) override {
        return SetStyleView(static_cast<CustomFormType>(view));
    }
    // Takes what fits of any name.
    ResultCode SetName(const char* name, CBFunctor0 sender) override;
};
static_assert(sizeof(CCustomStyle) == 112);

// The transactions for which a kind of form is used, and the other way round. What has no
// counterpart answers 38 or 32767.
TViewType ConvertCFTypeToTViewType(OvEnumerations::CustomFormType form);
OvEnumerations::CustomFormType ConvertTViewTypeToCFType(TViewType view);
