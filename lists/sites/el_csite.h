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

// Whether the company keeps its inventory at more than one site. False while none is open.
bool HasSites();

// The objects of the edit form.
namespace SiteForm {
enum Object : short {
    nameField = 801,
    contactField = 802,
    emailField = 803,
    phoneField = 804,
    faxField = 805,
    inactiveBox = 807,
    descriptionField = 808,
    addressButton = 809,
    isBinBox = 810,
    parentField = 811,
    contactLabel = 812,
    phoneLabel = 813,
    faxLabel = 814,
    emailLabel = 815,
    addressLabel = 816,
    addressFrame = 817,
    addressLink = 818,
    addressField = 2932,
};
}

// The commands that only the menus of this list have.
namespace SiteMenu {
enum Command { stockReport = 415, reorderPoints = 2715, valueReport = 2717, makeDefault = 5221 };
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
    static constexpr short subLevelField = 23;  // of the field dictionary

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
    // The same for the bin that holds what has no other bin in the site.
    FindSpecialInventorySiteReturnCode FindSpecialRSBForSite(
        const CSite& site, OvEnumerations::SpecialActionType action);
    // Unless there is one, or the company has only one site.
    static ResultCode CreateSpecialDropSite();
    // True when the drop-ship site was missing; `makes` adds it then, without telling anybody.
    static bool VerifyMandatorySitesExist(unsigned char makes);
    // Of its kind, whichever site the preferences name.
    virtual bool GetIsDefaultSite() const;
    // Makes it the site that the preferences name as the default. False when they can't be written;
    // LastFailure says why.
    virtual bool SetIsDefaultSite() const;
    // The name, and whether the preferences name it. The buffer holds 42 bytes.
    virtual char* BuildSiteString(char* buffer) const;

    // -- Its place, which can't be changed while it is in use

    LIST_PARENT_WITH_OWN_RULE(IsSubSite, IsSubSiteBinder);
    bool HasAParent() const { return ReadRecNum(placeOfParent) != 0; }
    short GetMaxSubLevel() const override;
    bool CanAddThisItem(const CAbstractEdListElement& parent) override {
        return parent.GetSubLevel() == 0;
    }

    // -- Its edit form

    std::vector<FormBinding> GetBindings() override;
    void InitializeEditForm(FormWinTag* form, short view) override;
    ResultCode FieldDataChanged(FormWinTag* form, short field) override;
    ResultCode FormButtonClick(FormWinTag* form, short object, short) override;
    // A bin has neither contact nor address.
    void HideShowInventorySiteFields(FormWinTag* form);
    // What is in use, or was added from a field, keeps its place.
    void EnableDisableParentSiteFormObj(FormWinTag* form);
    // Makes a new site active.
    void SetHiddenField(FormWinTag* form);
    // Without `force` only for an address that is unclear. True when the person has confirmed it.
    virtual bool ShowEditAddressDialog(FormWinTag* form, bool force);
    bool SetupOrvaAdd(char* name, short view, std::int64_t value,
                      EdListAddNewMiscData* extra) override;
    void SetPopMenuState(SetMenuStateTag* state, short) override;

    // -- For the engine

    ResultCode Validate(FormWinTag* form, void* data) override;
    // By a transaction, a memorized one, or as the default bin of an item.
    bool InUse(unsigned char showMessages) override;
    // What is kept of the items at the site goes with it, and no preference names it any longer.
    bool Delete() override;
    // A purge leaves these. A special bin would keep its site, and so isn't among them.
    bool IsSpecialRecord() const override;
    // Moves lines, memorized ones and item sites: all of them, or none.
    bool Merge(CAbstractEdListElement& survivor) override;
    // For a caller that can't be asked. The element is gone afterwards.
    ResultCode MergeAndSave(const CAbstractEdListElement& survivor);
    bool IsOkDuplicate() override { return false; }
    ResultCode DuplicateItself(const CAbstractEdListElement& source) override;

  protected:
    ResultCode InternalSetSpecial(Special kind) { return Write(placeOfSpecial, kind); }
    void DumpPlace(ElementDump&) const override {}
    void DumpFields(ElementDump& dump) const override;

  private:
    FindSpecialInventorySiteReturnCode CreateSpecialSite(Special kind, const CSite& parent);
    void MakeSiteNameUnique();
    ResultCode CheckIsSub(unsigned char isBin);
    ResultCode CheckMove(bool moves);
    void CopyShipAddr(AddressBlock& lines) const;

    bool m_isAddedFromField = false;
    bool m_mergesWithNamesake = false;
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
