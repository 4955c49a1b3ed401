// Inventory sites: the places that hold inventory, such as a warehouse, a shop or a van. While the
// preferences allow it a site can have bins, which are elements of this list one level below it.
#pragma once

#include "frame/identifiers.h"
#include "frame/registry.h"
#include "frame/tree_list.h"
#include "lists/sites/el_csite_codes.h"
#include "lists/sites/el_csite_record.h"

namespace OvEnumerations {
enum SpecialActionType : std::int32_t;
}

// The objects of the edit form.
namespace SiteForm {
enum Object : short { nameField = 801, inactiveBox = 807, isBinBox = 810, parentField = 811 };
}

// As LIST_FIELD, for a text that is cut when it is too long. GetX copies it into the buffer, if
// there is one, and GetListX answers it as the array that a form binds.
#define SITE_TEXT(Name, member)                                                                   \
    FIELD_PLACE(Name, member);                                                                    \
    virtual decltype(placeOf##Name)::Got GetList##Name() const { return Read(placeOf##Name); }    \
    virtual const char* Get##Name(char* buffer = nullptr) const {                                 \
        return buffer ? std::strcpy(buffer, GetList##Name()) : GetList##Name();                   \
    }                                                                                             \
    FIELD_SETTER(Name);                                                                           \
    FIELD_VALIDATOR(Name, AnyValue);                                                              \
    FIELD_LISTENERS(Name);                                                                        \
    template <class Self = CSite>                                                                 \
    auto* Name##Binder() const {                                                                  \
        return MakeBinder(static_cast<const Self*>(this), &Self::Set##Name, &Self::GetList##Name, \
                          &Self::Validate##Name, &Self::Advise##Name, &Self::Unadvise##Name);     \
    }

class CSite : public TreeElement<SmallListElement<CSite, SiteType, SiteRow, GetSiteListPtr>> {
  public:
    using TreeElement::TreeElement;
    using Special = OvEnumerations::SpecialInventorySiteType;

    static const SmallListInfo info;
    static constexpr TreeInfo tree{.subField = SiteForm::isBinBox,
                                   .parentField = SiteForm::parentField,
                                   .tooDeepWarning = 2853,
                                   .tooDeep = SiteResult::tooDeep,
                                   .parentIsBelow = SiteResult::parentIsBelow};
    static const NamedIn<TargType> inTarg;
    static constexpr char holderCheck[] = "m_pSite != 0";

    static bool IsThereAnActiveElement();
    // 0, no limit, for a special site.
    static int GetMaxNumOfRecs(const CAbstractEdListElement* element);

    // -- Fields

    // The default site and the special bins keep their names. One that is too long is cut.
    ResultCode ValidateName(const char* name) override;
    virtual ResultCode SetNameNoValidate(const char* name, CBFunctor0 sender = {});

    SITE_TEXT(Description, description);
    SITE_TEXT(Contact, contact);
    SITE_TEXT(Telephone, telephone);
    SITE_TEXT(Fax, fax);
    SITE_TEXT(Email, email);

    FIELD_PLACE(WasImported, wasImported, .With(FieldPlace::silent));
    FIELD_GETTER(WasImported);
    ResultCode SetWasImported(unsigned char imported) {
        return Write(placeOfWasImported, imported);
    }
    LIST_IDENTIFIERS();

    // -- Its address: line by line, as one text, and in parts

    FIELD_PLACE(ShipAddr, shipAddr);
    INDEXED_GETTER(ShipAddr);
    virtual ResultCode SetShipAddr(long index, ShipAddrGiven line, CBFunctor0 sender = {});
    INDEXED_LISTENERS(ShipAddr);
    IndexedBinderOf<const AddressLine&>* ShipToAddressBinder(int index) const;

    UNSTORED_PLACE(WholeShipAddress);
    virtual Util::TString GetWholeShipAddress() const;
    // Refuses a text that has too many lines, or one that is too long.
    virtual ResultCode SetWholeShipAddress(const Util::TString& text, CBFunctor0 sender = {});
    virtual ResultCode ValidateWholeShipAddress(const Util::TString&) { return Result::ok; }
    FIELD_LISTENERS(WholeShipAddress);
    FIELD_BINDER(WholeShipAddress, WholeShipToAddressBinder, ValidateWholeShipAddress);

    SITE_TEXT(ShipCity, shipCity);
    SITE_TEXT(ShipState, shipState);
    SITE_TEXT(ShipZip, shipZip);
    SITE_TEXT(ShipCountry, shipCountry);

    // False when the lines don't tell city, state and ZIP code.
    bool ParseAddr(AddressDetailType* details, unsigned char asksIfUnclear) const;
    // The lines with blanks between them, into a buffer of the size of an AddressBlock.
    virtual void MergeAddress(char* buffer) const;

    // A site has no second address, but those who work with any element that has addresses listen
    // for one. The listeners of the whole hear of each line of the site's.
    UNSTORED_PLACE(WholeAddress);
    FIELD_LISTENERS(WholeAddress);
    UNSTORED_PLACE(Addr);
    INDEXED_LISTENERS(Addr);
    UNSTORED_PLACE(City);
    FIELD_LISTENERS(City);
    UNSTORED_PLACE(State);
    FIELD_LISTENERS(State);
    UNSTORED_PLACE(Zip);
    FIELD_LISTENERS(Zip);
    UNSTORED_PLACE(County);
    FIELD_LISTENERS(County);

    // -- Special sites

    FIELD_PLACE(Special, special, .With(FieldPlace::silent));
    FIELD_GETTER(Special);
    bool IsSpecial(Special kind) const { return !GetDeleted() && GetSpecial() == kind; }
    enum FindSpecialInventorySiteReturnCode { noSpecialSite, specialSiteFound, specialSiteMade };
    // Binds the element to the site of that kind, or to none.
    FindSpecialInventorySiteReturnCode FindSpecial(Special kind,
                                                   OvEnumerations::SpecialActionType action);
    // Of its kind, whichever site the preferences name.
    virtual bool GetIsDefaultSite() const;
    // Makes it the site that the preferences name as the default.
    virtual void SetIsDefaultSite();
    // The name, and whether the preferences name it. The buffer holds 42 bytes.
    virtual char* BuildSiteString(char* buffer) const;

    // -- Its place, which can't be changed while it is in use

    LIST_PARENT_WITH_OWN_RULE(IsSubSite, IsSubSiteBinder);
    bool HasAParent() const { return ReadRecNum(placeOfParent) != 0; }
    short GetMaxSubLevel() const override;
    bool CanAddThisItem(const CAbstractEdListElement& parent) override {
        return parent.GetSubLevel() == 0;
    }

    // -- For the engine

    ResultCode Validate(FormWinTag* form, void* data) override;
    // By a transaction, a memorized one, or as the default bin of an item.
    bool InUse(unsigned char showMessages) override;
    bool IsOkDuplicate() override { return false; }
    ResultCode DuplicateItself(const CAbstractEdListElement& source) override;

  protected:
    ResultCode InternalSetSpecial(Special kind) { return Write(placeOfSpecial, kind); }
    void DumpPlace(ElementDump&) const override {}
    void DumpFields(ElementDump& dump) const override;

  private:
    FindSpecialInventorySiteReturnCode CreateSpecialSite(Special kind, const CSite& parent);
    ResultCode CheckIsSub(unsigned char isBin);
    ResultCode CheckMove(bool moves);
    void CopyShipAddr(AddressBlock& lines) const;
};
#undef SITE_TEXT

struct SiteType : SiteFields {
    using Plain = SiteFields;
    CSite parent;
};
using RefCountedSiteType = RefCountedRecord<SiteType>;

inline constexpr ListOrder SiteViewCompare = CompareInTreeByName;
inline constexpr ListOrder SiteCompare = CompareByName;
inline constexpr ListOrder QualifiedSiteCompare = CompareInTreeByName;
ListProcedure SiteProc;

extern template class RefCountedRecord<SiteType>;
extern template class ListElement<CSite, SiteType, SiteRow, GetSiteListPtr>;
extern template class SmallListElement<CSite, SiteType, SiteRow, GetSiteListPtr>;
extern template class TreeElement<SmallListElement<CSite, SiteType, SiteRow, GetSiteListPtr>>;
