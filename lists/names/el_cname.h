// Names: the customers, vendors, employees and others that a business deals with. A job is a
// customer that lies below another one.
//
// All four types have the same record, and differ in which of its fields they use. An employee has
// payroll and HR data too, which payroll reaches through CPayrollEmployee. Ship-to addresses and
// contact persons are rows of their own.
#pragma once

#include "frame/identifiers.h"
#include "frame/registry.h"
#include "frame/tree_list.h"
#include "lists/names/el_cname_codes.h"
#include "lists/names/el_cname_record.h"
#include "lists/names/own_part.h"
#include "lists/names/ship_to_addresses.h"
#include "platform/entrymill/view_types.h"
#include "platform/queryforge/result_row.h"
#include "platform/rollbook/element_options.h"
#include "platform/wageworks/payroll_employee.h"

class CArguments;
class CNameShipToComboBox;
class CustomFieldComboBox;
class EdListWriteLockList;
struct CNameEditStateType;
struct PayeeDetails;
// Over the contact rows of all names, and over their first two contact persons; both by name.
using ContactsEDIterator = DQE::IDBResultSetIterator;
using PrimarySecondaryContactsEDIterator = DQE::IDBResultSetIterator;

DECLARE_ELEMENT_CLASS(CAccnt);
DECLARE_ELEMENT_CLASS(CBillingRateLevel);
DECLARE_ELEMENT_CLASS(CClass);
DECLARE_ELEMENT_CLASS(CCurrency);
DECLARE_ELEMENT_CLASS(CCustType);
DECLARE_ELEMENT_CLASS(CItem);
DECLARE_ELEMENT_CLASS(CJobType);
DECLARE_ELEMENT_CLASS(CName);
DECLARE_ELEMENT_CLASS(CPayMeth);
DECLARE_ELEMENT_CLASS(CPriceLevel);
DECLARE_ELEMENT_CLASS(CSalesRep);
DECLARE_ELEMENT_CLASS(CSalesTaxCode);
DECLARE_ELEMENT_CLASS(CTerm);
DECLARE_ELEMENT_CLASS(CVendorType);

// A part of an employee's address that is kept, and whose getter is called GetListX.
#define EMPLOYEE_ADDRESS_FIELD(Name, member, Binder)                                              \
    FIELD_PLACE(Name, member);                                                                    \
    virtual decltype(placeOf##Name)::Got GetList##Name() const { return Read(placeOf##Name); }    \
    virtual ResultCode Set##Name(Name##Given value, CBFunctor0 sender = {}) {                     \
        if (!MayChange()) return ListResult::noWriteLock;                                         \
        return Write(placeOf##Name, value, sender, OnlyForEmployee(Validate##Name(value)));       \
    }                                                                                             \
    virtual ResultCode Validate##Name(Name##Given value) {                                        \
        return CheckPayeeText(value, GetList##Name());                                            \
    }                                                                                             \
    FIELD_LISTENERS(Name);                                                                        \
    template <class Self = CName>                                                                 \
    auto* Binder() const {                                                                        \
        return MakeBinder(static_cast<const Self*>(this), &Self::Set##Name, &Self::GetList##Name, \
                          &Self::Validate##Name, &Self::Advise##Name, &Self::Unadvise##Name);     \
    }

// The binder of a value that has no listeners.
#define QUIET_BINDER(Binder, Getter, Setter, ...)                          \
    template <class Self = CName>                                          \
    auto* Binder() const {                                                 \
        return MakeBinder(static_cast<const Self*>(this), &Self::Setter,   \
                          &Self::Getter __VA_OPT__(, &Self::__VA_ARGS__)); \
    }

#define CARD_TEXT(Name)                                                    \
    const Util::TString& Get##Name() const;                                \
    ResultCode Validate##Name(const Util::TString&) { return Result::ok; } \
    ResultCode Set##Name(const Util::TString& text, CBFunctor0 = {})

#define PREFILL_ACCOUNT(number)                                                               \
    const CAccnt& GetPrefillAccount##number() const { return GetPrefillAccount(number - 1); } \
    ResultCode SetPrefillAccount##number(const CAccnt& account, CBFunctor0 = {}) {            \
        return SetPrefillAccount(number - 1, account);                                        \
    }                                                                                         \
    template <class Self = CName>                                                             \
    auto* PrefillAccountBinder##number() const {                                              \
        return MakeBinder(static_cast<const Self*>(this), &Self::SetPrefillAccount##number,   \
                          &Self::GetPrefillAccount##number, &Self::ValidatePrefillAccount);   \
    }

enum SkipAddressLineType { skipNoLine = 0, skipAddressee = 1 };

// What names are sorted by for the post.
struct ZipKeyTag {
    char zip[13] = {};
};

class CName : public TreeElement<ListElement<CName, NameType, NameListTag, GetNameListPtr>>,
              public EmployeeHolder,
              public FinishedBeforeWrite {
  public:
    using NameTypeType = OvEnumerations::NameTypeType;
    using ReportingPeriodType = OvEnumerations::ReportingPeriodType;

    using TreeElement::TreeElement;
    // `isBare` leaves out what the feature type asks for: no record is read, and none is copied.
    CName(int recNum, unsigned char isBare, FeatureType feature);

    static const SmallListInfo info;
    static constexpr TreeInfo tree{.subField = 0,
                                   .parentField = 1023,
                                   .tooDeepWarning = 155,
                                   .tooDeep = NameResult::tooDeep,
                                   .parentIsBelow = NameResult::parentIsBelow,
                                   .parentIsBelowText = 85};
    static constexpr char holderCheck[] = "m_pName != 0";
    // It depends on the type: see GetAttributeContainer.
    static constexpr int attributesOf = 0;
    static constexpr int customFieldCount = std::extent_v<decltype(NameFields::custFields)>;

    // -- Type and place

    // NAME_NONE for an element that can't stand for a record.
    NameTypeType GetType() const;
    // Reads nothing from the file.
    NameTypeType _GetType() const;
    // Who stops being an employee loses the employee data.
    ResultCode SetType(NameTypeType type);
    short GetAbstractType() const override { return static_cast<short>(GetType()); }
    ResultCode SetAbstractType(short type) override {
        return SetType(static_cast<NameTypeType>(type));
    }
    // View 0 shows all names, the next ones each a type, and those after them several types.
    short GetView() const override { return static_cast<short>(GetAbstractType() + 1); }
    bool CompareView(short view) const override;
    void SetTypeFromView(short view) override;

    FIELD_GETTER(Parent);
    ResultCode SetParent(const CAbstractEdListElement& parent, CBFunctor0 sender = {}) override;
    // Without its rule, and without what follows from it.
    ResultCode _SetParent(const CAbstractEdListElement& parent, CBFunctor0 sender = {});
    void OnParentChange();
    virtual ResultCode ValidateParent(const CAbstractEdListElement& parent);
    FIELD_LISTENERS(Parent);
    FIELD_BINDER(Parent, ParentBinder, ValidateParent);
    bool HasAParent() const { return ReadRecNum(placeOfParent) != 0; }
    unsigned char IsJob() const {
        return GetType() == OvEnumerations::NAME_CUSTOMER && HasAParent();
    }
    bool GetIsSub() const override { return IsJob(); }
    bool CanElementHaveSubs(long& reason) const override;
    CanMoveElementType CanMoveElement() const override;
    // A customer with the data of a job is that job, until it has jobs below it.
    unsigned char CanAddAJob(unsigned char warns) const;
    bool CanAddThisItem(const CAbstractEdListElement& parent) override;
    // The customer at the top of a job, else the name itself. It is good until the place changes.
    const CName& GetParentRoot() const;
    // That of a job; 0 for others.
    LIST_PLAIN_FIELD(ParentRootRecNum, parentRootRecNum);
    bool ChangeAffectsChildren() override;
    unsigned char IsFieldChangedWhichAffectsChildren();
    void MakeChildrenSpecificChanges(CAbstractEdListElement& child,
                                     const CAbstractEdListElement* before) override;

    // -- Who it is

    LIST_FIELD(CompanyName, companyName, CompanyNameBinder, CheckCompanyName);
    LIST_FIELD(Salutation, salutation, SalutationBinder, AnyThatFits);
    LIST_FIELD(First, first, FirstNameBinder, AnyThatFits);
    LIST_FIELD(Mi, mi, MiddleInitialBinder, AnyThatFits);
    LIST_FIELD(Last, last, LastNameBinder, AnyThatFits);
    LIST_FIELD(UserTitle, userTitle, TitleBinder, AnyThatFits);
    LISTENERS_ALSO_NAMED(UserTitle, Title);
    LIST_PLAIN_FIELD(Initials, initials);
    // From the first, middle and last name.
    void SplitNameFillInitials();
    // False, and nothing is changed, for a text that is too long or taken.
    bool ChangeName(const char* name);
    LIST_FIELD(Dob, dob, DateOfBirthBinder, AnyValue);
    LIST_FIELD(NameOnCheck, nameOnCheck, NameOnCheckBinder, AnyThatFits);
    LIST_FIELD(NoteOrAccNum, noteOrAccNum, NoteOrAccntNumBinder, CheckNoteOrAccNum);
    LISTENERS_ALSO_NAMED(NoteOrAccNum, NoteOrAccn);
    // The index -1 reads as an empty text.
    FIELD_PLACE(CustFieldData, custFields);
    virtual const char (&GetCustFieldData(long index) const)[31];
    INDEXED_SETTER(CustFieldData);
    INDEXED_VALIDATOR(CustFieldData, CheckCustFieldData);
    INDEXED_LISTENERS(CustFieldData);
    INDEXED_BINDER(CustFieldData, CustomFieldDataBinder, ValidateCustFieldData);
    CSimpleAdvisorSite* GetCustFieldNotificationList(long index) {
        return GetCustFieldDataNotificationList(index);
    }
    // Of a new name. The form leads to the first field that lacks its value.
    virtual ResultCode ValidateRequiredCustomFields(FormWinTag* form);
    // They belong to the element. Null for an index that no field has.
    CustomFieldComboBox* GetCustomFieldCombo(int index, short view);
    CustomFieldComboBox* GetTableCFCombo(short view);

    // -- The bill-to address: five free lines

    FIELD_PLACE(Addr, addr);
    INDEXED_ALL_BUT_SETTER(Addr, BillToAddressBinder, CheckAddr);
    INDEXED_OWN_SETTER(Addr);
    // The same as one text.
    UNSTORED_PLACE(WholeAddr);
    virtual Util::TString GetWholeAddr() const;
    virtual ResultCode SetWholeAddr(const Util::TString& text, CBFunctor0 sender = {});
    virtual ResultCode ValidateWholeAddr(const Util::TString& text);
    FIELD_LISTENERS(WholeAddr);
    FIELD_BINDER(WholeAddr, WholeBillToAddressBinder, ValidateWholeAddr);
    LIST_PLAIN_FIELD(Note, note);

    // Only an employee's parts can be set.
    EMPLOYEE_ADDRESS_FIELD(City, city, CityBinder)
    EMPLOYEE_ADDRESS_FIELD(Zip, zip, ZipCodeBinder)
    ResultCode SetState(const FieldText<22>& state);
    ResultCode SetState(OvEnumerations::StateType state);
    ResultCode SetCountry(const FieldText<32>& country);
    // These fill the buffer, which has the width of the part, and answer it. Those of other names
    // are parsed from the lines, and so is every country.
    virtual char* GetCity(char* buffer) const;
    virtual char* GetZip(char* buffer) const;
    char* GetState(char* buffer) const;
    char* GetStreet1(char* buffer) const;
    char* GetStreet2(char* buffer) const;
    char* GetCountry(char* buffer) const;
    OvEnumerations::StateType GetStateType() const;
    // All empty unless the name is an employee in the file.
    void GetFormalCityStateAddr(char (&city)[32], OvEnumerations::StateType& state, char (&zip)[14],
                                AddressLine& street1, AddressLine& street2) const;

    // -- Both addresses as a whole. The ship-to block is the lines of the default ship-to address.

    unsigned char AddrIsEmpty() const;
    unsigned char ShipAddrIsEmpty() const;
    // The lines of the record, or of this name without one, in one line of at most 209 characters.
    void MergeAddress(char* out, const NameType* record, SkipAddressLineType skip) const;
    void MergeShipAddress(char* out, const NameType* record, SkipAddressLineType skip) const;
    // True when nothing is missing or unclear.
    unsigned char ParseAddr(AddressDetailType* details, unsigned char mode = 1) const;
    unsigned char ParseShipToAddr(AddressDetailType* details, unsigned char mode = 1) const;
    void ExtractAddrZipCode(ZipKeyTag* key, unsigned char withBlank) const;
    // These two take the bill-to address where there is no other.
    void ExtractShippingAddrZipCode(ZipKeyTag* key, unsigned char withBlank) const;
    Util::TString GetShippingAddress() const;

    // -- Ship-to addresses, by their numbers. A customer shares them with its jobs, each of which
    // has a default of its own. They are read when somebody asks, and written with the name.

    unsigned char ReadShipToAddresses() const;
    unsigned short GetShipToAddressCount() const;
    // Null when there is none. It is good until the record changes.
    virtual const Address* GetShipToAddress(long number) const;
    virtual long GetDefaultShipToAddress() const;
    virtual const AddressLine& GetDefaultShipTo(long line) const;
    virtual Util::TString GetWholeShipTo() const;
    // An address needs a name that no other has. As the default, it stands for that other one.
    virtual ResultCode AddShipToAddress(const Address& address);
    virtual ResultCode AddShipToAddressAsDefault(const Address& address);
    // Of the address with the same number.
    virtual ResultCode ModShipToAddress(const Address& address);
    virtual ResultCode DeleteShipToAddress(long number);
    // 0 leaves the name without a default, and is answered with a failure.
    virtual ResultCode SetDefaultShipToAddress(long number);
    virtual ResultCode ValidateDefaultShipToAddress(long number);
    // The default is read with all others.
    unsigned char ReadDefaultShipTo() const { return IsNotNew() && ReadShipToAddresses(); }
    void ClearShipToAddresses();
    // Through all of them; null at the end.
    using ShipToIterator = int;
    ShipToIterator GetShipToAddressHead() const { return 1; }
    const Address* GetNextShipToAddress(ShipToIterator& at) const;
    // Without such an address: an empty text, or 0.
    virtual const AddressLine& GetShipToAddressAt(long number, long line) const;
    virtual const char* GetShipToNameAt(long number) const;
    virtual unsigned char IsShipToDefaultAt(long number) const;
    virtual long GetShipToIndexFromName(const char* name) const;
    enum ShipToAddressCompareType : int { compareAll = 0, compareName = 1, compareLines = 2 };
    long ShipToAddressExist(const Address& sought, ShipToAddressCompareType how) const;
    // Of the default address, which is added when there is none.
    virtual ResultCode SetShipTo(long line, const FieldText<42>& text, CBFunctor0 sender = {});
    virtual ResultCode SetWholeShipTo(const Util::TString& text, CBFunctor0 sender = {});
    // 1 when there is no such address.
    virtual ResultCode SetShipToAddressAt(long number, long line, const FieldText<42>& text,
                                          CBFunctor0 sender = {});
    // The number -1 adds an address, and becomes its number.
    virtual unsigned char SetShipToNameAt(long& number, const char* name, bool asDefault);
    ResultCode DeleteAllShipToAddresses();
    // Whether they are written with the name.
    bool GetUpdateShipToAddresses() const { return GetShipToAddresses().needsWriting; }
    ResultCode SetUpdateShipToAddresses(bool update);
    ResultCode ValidateShipToAddressForAdd(const Address& address) const;
    ResultCode ValidateAndFetchRecNumOfShipToAddress(const Address& address, long& sameName) const;
    ResultCode ValidateShipToAddressForMod(const Address& address) const;
    void SuggestNewShipToAddressNameAndRecNum(Address& address) const {
        SuggestNewShipToAddressNameAndRecNumInternal(address, true, true);
    }
    void SuggestNewShipToAddressNameAndRecNumInternal(Address& address, bool name,
                                                      bool number) const;
    // Adds it, under another name if its own is taken. False when the same one is there.
    bool MergeShipTo(Address& address, bool asDefault);
    void CopyShipToAddresses(const CName& from);
    // The default keeps its number.
    void CopyShipToAddressesOnly(const CName& from);
    ResultCode CopyAllShipToAddressesFromRootParent(const CName& root);
    // All stored rows, or none.
    Util::Status MoveDiskShipToDataTo(const CName& newRoot) const;
    void FillShipToAddressesForTesting();
    // Whether somebody has written the rows since they were read.
    Util::Status ShipToDataChangedOnDB(bool& changed);
    // Locks the other names of the customer whose default address is about to change.
    unsigned char AcquireWriteLock4ShipToRelatedElement(FormWinTag* form, LockReturnInfoType* info);
    void ReleaseShipToRelatedLocks() { m_shipToRelatedLocks.Delete(); }

    // What the edit form shows of them, which belongs to the element.
    UNSTORED_PLACE(ShipTo);
    const AddressLine& GetShipToOnUI(long line) const { return m_shipToOnUI.GetLine(line); }
    ResultCode SetShipToOnUI(long line, const FieldText<42>& text, CBFunctor0 sender = {});
    virtual ResultCode ValidateShipTo(long line, const FieldText<42>& text);
    INDEXED_LISTENERS(ShipTo);
    IndexedBinderOf<const AddressLine&>* ShipToAddressBinder(int line) const;
    UNSTORED_PLACE(WholeShipTo);
    Util::TString GetWholeShipToOnUI() const;
    ResultCode SetWholeShipToOnUI(const Util::TString& text, CBFunctor0 sender = {});
    virtual ResultCode ValidateWholeShipTo(const Util::TString& text);
    FIELD_LISTENERS(WholeShipTo);
    BinderOf<Util::TString>* WholeShipToAddressBinder() const;
    UNSTORED_PLACE(ComboBoxString);
    virtual const Util::TString& GetComboBoxString() const;
    // The number of the ship-to address whose name the form shows, or 0. The combo box may still
    // have the former numbers when a failed save or another user has had the addresses read again.
    long GetSelectedShipTo() const;
    virtual ResultCode SetComboBoxString(const Util::TString& text, CBFunctor0 sender = {});
    virtual ResultCode ValidateComboBoxString(const Util::TString& text);
    FIELD_LISTENERS(ComboBoxString);
    LISTENERS_ALSO_NAMED(ComboBoxString, ComboBoxStr);
    FIELD_BINDER(ComboBoxString, ComboBoxBinder, ValidateComboBoxString);
    UNSTORED_PLACE(DefaultShipToCheckBox);
    virtual unsigned char GetDefaultShipToCheckBox() const { return m_defaultShipToCheckBox; }
    virtual ResultCode SetDefaultShipToCheckBox(unsigned char checked, CBFunctor0 sender = {});
    virtual ResultCode ValidateDefaultShipToCheckBox(unsigned char) { return Result::ok; }
    FIELD_LISTENERS(DefaultShipToCheckBox);
    FIELD_BINDER(DefaultShipToCheckBox, DefaultShipToCheckBoxBinder, ValidateDefaultShipToCheckBox);

    // The form that shows the block; null once it is closed.
    FormWinTag* GetEditForm() const;
    void SetEditForm(FormWinTag* form) { m_editForm.Get() = form; }
    CNameShipToComboBox& GetShipToComboBox() const;
    void InitShipToData(FormWinTag* form);
    // From the file again, which is no edit.
    void ReInitShipToData(FormWinTag* form);
    void UpdateShipToBlockUI(FormWinTag* form);
    void UpdateShipToComboBoxUI(FormWinTag* form, long number, const Util::TString& name);
    void UpdateShipToDefaultCheckboxUI(FormWinTag* form);
    void UpdateShipToDeleteButtonUI(FormWinTag* form);
    void UpdateShipToEditDetailsButtonUI(FormWinTag* form);
    // A person adds one, whose name is left in the 21 bytes of `text`.
    bool AddShipToAddress(char* text);
    // Asks before it replaces lines, unless there is only `ignoredLine`, which may be null.
    void CopyBillingToShipping(FormWinTag* form, const char* ignoredLine);

    // The dialog of an address's parts; without `force` only for an unclear one. True after OK.
    enum AddressDetailsOfType { billToDetails = 0, shipToDetails = 1 };
    unsigned char ProcessAddressDetailsInternal(FormWinTag* form, AddressDetailsOfType kind,
                                                unsigned char force, Address* address);
    unsigned char ProcessBillToAddressDetails(FormWinTag* form, unsigned char force) {
        return ProcessAddressDetailsInternal(form, billToDetails, force, nullptr);
    }
    unsigned char ProcessShipToAddressDetails(FormWinTag* form, unsigned char force,
                                              Address* address) {
        return ProcessAddressDetailsInternal(form, shipToDetails, force, address);
    }
    // The same when the person has gone to that object from a block that was changed.
    unsigned char MaybeParseAddress(FormWinTag* form, CNameEditStateType* state, short object);

    // After the current operation.
    void LaunchMap(CArguments arguments) const;
    // For a new customer or vendor; without the scanner's library the form's button is hidden.
    void LoadCardReader(FormWinTag* form);
    // True when a field was filled.
    bool ScanCard(FormWinTag* form);
    unsigned char HasMailMergeData() const;

    // -- How it is reached. A field that has a ContactLabel and the contact row with that label
    // follow each other.

    // A customer or a vendor keeps its contacts when it is given an empty one.
    LIST_FIELD_WITH_OWN_SETTER(Contact1, contact1, ContactOneBinder, AnyThatFits);
    LIST_FIELD_WITH_OWN_SETTER(Contact2, contact2, ContactTwoBinder, AnyThatFits);
    LIST_FIELD_WITH_OWN_SETTER(Tel1, tel1, TelephoneOneBinder, CheckTel1);
    LIST_FIELD_WITH_OWN_SETTER(Tel2, tel2, TelephoneTwoBinder, AnyThatFits);
    LIST_FIELD_WITH_OWN_SETTER(FaxNum, faxNum, FaxNumberBinder, AnyThatFits);
    LIST_FIELD_WITH_OWN_SETTER(CellularNum, cellularNum, CellNumberBinder, AnyThatFits);
    LISTENERS_ALSO_NAMED(CellularNum, CellNum);
    LIST_FIELD_WITH_OWN_SETTER(Email, email, EmailBinder, AnyThatFits);
    LIST_FIELD_WITH_OWN_SETTER(CCEmail, ccEmail, CCEmailBinder, AnyThatFits,
                               .With(FieldPlace::silent));
    LIST_FIELD(PagerNum, pagerNum, PagerNumberBinder, AnyThatFits);
    LIST_FIELD(PagerPIN, pagerPIN, PagerPINBinder, AnyThatFits);

    // The label of a row. The row takes its value along; 1 says that the label has no field.
    UNSTORED_PLACE(ContactInfoIDData);
    virtual short GetContactInfoIDData(long row) const;
    virtual ResultCode SetContactInfoIDData(long row, short label, CBFunctor0 sender = {});
    virtual ResultCode ValidateContactInfoIDData(long row, short label);
    INDEXED_LISTENERS(ContactInfoIDData);
    INDEXED_BINDER(ContactInfoIDData, ContactInfoIDDataBinder, ValidateContactInfoIDData);
    CSimpleAdvisorSite* GetContactInfoIDNotificationList(long row) {
        return GetContactInfoIDDataNotificationList(row);
    }
    UNSTORED_PLACE(ContactInfoValueData);
    virtual const char (&GetContactInfoValueData(long row) const)[254];
    virtual ResultCode SetContactInfoValueData(long row, const FieldText<254>& value,
                                               CBFunctor0 sender = {});
    virtual ResultCode ValidateContactInfoValueData(long row, const FieldText<254>& value);
    INDEXED_LISTENERS(ContactInfoValueData);
    INDEXED_BINDER(ContactInfoValueData, ContactInfoValueDataBinder, ValidateContactInfoValueData);
    CSimpleAdvisorSite* GetContactInfoValueNotificationList(long row) {
        return GetContactInfoValueDataNotificationList(row);
    }
    // The same in the loaded record, without the rules of a setter.
    int GetConts(int row) const;
    void SetConts(int row, int label);
    void SetVariableFieldsUpdated(unsigned char updated);
    // Puts a row's value into the field of its label; 1 when the label has none.
    ResultCode SetLegacyContactInfoFields(int label, const Util::TString& value,
                                          CBFunctor0 sender = {});
    // Puts a field's value into the row with its label, else into an empty row, else into
    // `fallbackRow`, which counts from 1; 0 for none.
    ResultCode SetContactDataForIDExt(int label, const Util::TString& value, int fallbackRow);

    // By the usual words; -1, or an empty text, for what is no label.
    virtual short GetContactIDFromLabelInfo(const Util::TString& text) const;
    virtual Util::TString GetContactLabelInfoFromID(short label) const;
    // In the company's words, appended.
    void GetContactlabels(std::vector<Util::TString>& labels) const;
    // False when no row shows the label. The setter gives it a row that is empty.
    bool GetLabelData(const Util::TString& text, Util::TString& value) const;
    bool GetLabelDataForId(int label, Util::TString& value) const;
    ResultCode SetLabelDataForId(int label, const Util::TString& value, CBFunctor0 sender = {});
    // The job title, without the rules of a setter.
    Util::TString GetTitle() const { return GetUserTitle(); }
    bool SetTitle(const Util::TString& title);
    void CopyContactInfo(const CName& source);
    Util::Status DeleteNameContacts();
    static void PopulateContactInfo(NameListTag* row, const DQE::IDBResultSetRow& from);
    static void PopulatePrimarySecondaryContactsInfo(NameListTag* row,
                                                     const DQE::IDBResultSetRow& from);

    // -- A customer's card. Each time that its number is set or seen is recorded.

    // Empty after a failure.
    Util::Status GetDecryptedCreditCardNumber(Util::TString& number, int auditEvent,
                                              bool isQuiet) const;
    // Masked for who may not see it.
    const Util::TString& GetViewableCreditCardNumberWithPabpEventCode(int auditEvent) const;
    const Util::TString& GetViewableCreditCardNumber() const;
    const Util::TString& GetMaskedCreditCardNumber() const;
    ResultCode SetEncryptedCreditCardNumber(const Util::TString& number, CBFunctor0 = {});
    ResultCode ValidateCCDataAccessKey(const Util::TString& number);
    Util::Status VerifyCreditCardNumberEncryption(int recNum);
    QUIET_BINDER(ViewableCreditCardNumberBinder, GetViewableCreditCardNumber,
                 SetEncryptedCreditCardNumber, ValidateCCDataAccessKey)
    CARD_TEXT(NameOnCard);
    QUIET_BINDER(NameOnCardBinder, GetNameOnCard, SetNameOnCard)
    CARD_TEXT(CreditCardAddress);
    QUIET_BINDER(CreditCardAddressBinder, GetCreditCardAddress, SetCreditCardAddress)
    CARD_TEXT(CreditCardZip);
    QUIET_BINDER(CreditCardZipBinder, GetCreditCardZip, SetCreditCardZip)
    CARD_TEXT(CommercialCardCustomerCode);
    // Good until the next call, for any name.
    const DateType32& GetExpirationDate() const;
    ResultCode SetExpirationDate(const DateType32& date, CBFunctor0 = {});
    QUIET_BINDER(ExpirationDateBinder, GetExpirationDate, SetExpirationDate)
    // An empty text stands for the current month or year.
    Util::TString GetExpirationMon() const;
    ResultCode SetExpirationMon(const Util::TString& text, CBFunctor0 = {});
    ResultCode ValidateExpirationMon(const Util::TString& text);
    QUIET_BINDER(ExpirationMonBinder, GetExpirationMon, SetExpirationMon, ValidateExpirationMon)
    Util::TString GetExpirationYear() const;
    ResultCode SetExpirationYear(const Util::TString& text, CBFunctor0 = {});
    ResultCode ValidateExpirationYear(const Util::TString& text);
    QUIET_BINDER(ExpirationYearBinder, GetExpirationYear, SetExpirationYear, ValidateExpirationYear)
    // The consent to its being kept. The getters answer 0 while no record is loaded.
    void ReadCreditCardConsentInfo() const;
    unsigned char GetCreditCardConsent() const;
    short GetCreditCardConsentSource() const;
    ResultCode SetCreditCardConsent(unsigned char consents, CBFunctor0 = {});
    ResultCode SetCreditCardConsentInfo(const unsigned char& consents, const short& source);
    QUIET_BINDER(ViewableCreditCardConsentBinder, GetCreditCardConsent, SetCreditCardConsent)

    // -- The terms on which the business deals with it

    LIST_REFERENCE(CustType, CCustType, customerType, CustomerTypeBinder, AnyValue);
    LIST_REFERENCE(VendType, CVendorType, vendorType, VendorTypeBinder, AnyValue);
    LIST_REFERENCE(Terms, CTerm, terms, TermsBinder, AnyValue);
    LIST_REFERENCE(Class, CClass, nameClass, ClassBinder, AnyValue);
    FIELD_ALSO_NAMED(Class, ClassField);
    LIST_REFERENCE(Rep, CSalesRep, salesRep, SalesRepBinder, AnyValue);
    LISTENERS_ALSO_NAMED(Rep, SalesRep);
    LIST_REFERENCE(PaymentMethod, CPayMeth, paymentMethod, PaymentMethodBinder, AnyValue);
    LISTENERS_ALSO_NAMED(PaymentMethod, PayMeth);
    LIST_REFERENCE(PriceLevel, CPriceLevel, priceLevel, PreferredPriceLevelBinder, CheckPriceLevel);
    LISTENERS_ALSO_NAMED(PriceLevel, PrefPriceLevel);
    LIST_REFERENCE(BillingRateLevel, CBillingRateLevel, billingRateLevel, BillingRateLevelBinder,
                   AnyValue);
    LIST_FIELD(CreditLimit, creditLimit, CreditLimitBinder, AnyValue);
    LISTENERS_ALSO_NAMED(CreditLimit, CredLimit);
    // Of the opening balance. It isn't kept.
    LIST_FIELD(BalDate, balDate, BalanceDateBinder, CheckBalDate);
    LIST_PLAIN_FIELD(LastSendMethod, lastSendMethod);
    using EPreferredSendMethod = OvEnumerations::EPreferredSendMethod;
    EPreferredSendMethod HVKSendMethToPrefSendMeth(const HVKSendMethod& method) const;
    HVKSendMethod PrefSendMethToHVKSendMeth(const EPreferredSendMethod& method) const;
    EPreferredSendMethod GetPreferredSendMethod() const {
        return HVKSendMethToPrefSendMeth(GetLastSendMethod());
    }
    ResultCode SetPreferredSendMethod(EPreferredSendMethod method, CBFunctor0 = {}) {
        return SetLastSendMethod(PrefSendMethToHVKSendMeth(method));
    }
    QUIET_BINDER(PreferredSendMethodBinder, GetPreferredSendMethod, SetPreferredSendMethod)
    // How it may pay online: as one setting, and as a flag each for bank and card.
    LIST_PLAIN_FIELD(KwySettingsInfo, kwySettings);
    virtual ResultCode ValidateKwySettingsInfo(const OvEnumerations::ECustomerKwy& setting);
    QUIET_BINDER(KwySettingsInfoBinder, GetKwySettingsInfo, SetKwySettingsInfo,
                 ValidateKwySettingsInfo)
    OvEnumerations::EInvoicePaymentPrefOption GetEInvoicePaymentOptions() const {
        return static_cast<OvEnumerations::EInvoicePaymentPrefOption>(GetKwySettingsInfo());
    }
    ResultCode SetEInvoicePaymentOptions(OvEnumerations::EInvoicePaymentPrefOption option,
                                         CBFunctor0 = {}) {
        return SetKwySettingsInfo(static_cast<OvEnumerations::ECustomerKwy>(option));
    }
    virtual unsigned char GetEInvoicePaymentBankBinder() const;
    virtual ResultCode SetEInvoicePaymentBankBinder(unsigned char bank, CBFunctor0 = {});
    QUIET_BINDER(EInvoicePaymentBankBinder, GetEInvoicePaymentBankBinder,
                 SetEInvoicePaymentBankBinder)
    virtual unsigned char GetEInvoicePaymentCCardBinder() const;
    virtual ResultCode SetEInvoicePaymentCCardBinder(unsigned char card, CBFunctor0 = {});
    QUIET_BINDER(EInvoicePaymentCCardBinder, GetEInvoicePaymentCCardBinder,
                 SetEInvoicePaymentCCardBinder)
    Util::TString GetPayToTheOrderOfName() const;
    // Those for debts in its currency, where that is a foreign one.
    void CreateSpecialAccounts();
    // After a change of currency: clears the price level and the credit limit, and tells so.
    void DoCurrencyMismatchCheck();

    // -- Its currency

    REFERENCE_PLACE(Currency, CCurrency, currency);
    FIELD_ALL_BUT_SETTER(Currency, CurrencyBinder, CheckCurrency);
    FIELD_OWN_SETTER(Currency);
    static unsigned char IsMultiCurrencySupported(NameTypeType type) {
        return type == OvEnumerations::NAME_CUSTOMER || type == OvEnumerations::NAME_VENDOR;
    }
    virtual unsigned char IsMultiCurrencySupported() const {
        return IsMultiCurrencySupported(GetType());
    }
    // The home currency, when there is one.
    virtual void SetDefaultCurrency();
    // The home currency, or none when the company has none.
    void ResetCurrency();
    // It is only shown.
    UNSTORED_PLACE(CurrencyDisplayName);
    virtual const char (&GetCurrencyDisplayName() const)[42];
    virtual ResultCode SetCurrencyDisplayName(const FieldText<42>&, CBFunctor0 = {}) {
        return Result::ok;
    }
    virtual ResultCode ValidateCurrencyDisplayName(const FieldText<42>&) { return Result::ok; }
    FIELD_LISTENERS(CurrencyDisplayName);
    FIELD_BINDER(CurrencyDisplayName, CurrencyDisplayNameBinder, ValidateCurrencyDisplayName);
    // Of the opening balance; the current one until it is set. It belongs to the element, and
    // nobody is told of it.
    virtual const float& GetExchangeRate() const;
    virtual ResultCode SetExchangeRate(const float& rate, CBFunctor0 = {});
    virtual ResultCode ValidateExchangeRate(const float&) { return Result::ok; }
    virtual void AdviseExchangeRate(CBFunctor0) {}
    virtual void UnadviseExchangeRate(CBFunctor0) {}
    FIELD_BINDER(ExchangeRate, ExchangeRateBinder, ValidateExchangeRate);

    // -- A job

    LIST_REFERENCE(JobType, CJobType, jobType, JobTypeBinder, AnyValue);
    LIST_FIELD(JobStatus, jobStatus, JobStatusBinder, AnyValue);
    LIST_FIELD(JobStart, jobStart, JobStartBinder, AnyValue);
    LIST_FIELD(JobProjectedEnd, jobProjectedEnd, JobProjectedEndBinder, AnyValue);
    LIST_FIELD(JobEnd, jobEnd, JobEndBinder, AnyValue);
    LIST_FIELD(JobDescription, jobDescription, JobDescriptionBinder, AnyThatFits);
    LISTENERS_ALSO_NAMED(JobDescription, JobDesc);
    // Whether any of these is filled in.
    bool HasTEJData() const;
    // Empties them and the total of estimates, which is no edit and is told to nobody.
    void ClearTEJData();
    // A job that is over and has no end date ends today.
    void TEJJobStatusChanged();

    // -- Taxes

    LIST_FIELD(TaxID, taxID, TaxIDBinder, CheckTaxID);
    // Whether a name of this type can have such a number.
    ResultCode ValidateTaxIDForNameType(const char* number) const;
    // Of an employee. `errorCode` says what is wrong.
    ResultCode IsTaxIDValidAndUnique(const char* number, long& errorCode,
                                     Util::TString& conflictingName) const;
    ResultCode RegexValidation(const char* number, long& errorCode) const;
    ResultCode IsSsnUnique(const char* number, int recNum, long& errorCode,
                           Util::TString& conflictingName) const;
    LIST_FIELD(ResaleNum, resaleNum, ResaleNumberBinder, CheckResaleNum);
    LIST_REFERENCE(SalesTaxCode, CSalesTaxCode, salesTaxCode, SalesTaxCodeBinder,
                   CheckSalesTaxCode);
    // By its sales tax code. A customer that is no job is given one of the company's usual codes;
    // other names can only lose theirs.
    unsigned char GetTaxable() const;
    ResultCode SetTaxable(unsigned char taxable);
    LIST_REFERENCE(TaxItem, CItem, taxItem, TaxItemBinder, AnyValue);
    LIST_FIELD(TaxCountry, taxCountry, TaxCountryBinder, AnyValue);
    LIST_FIELD(Is1099Vendor, is1099Vendor, Is1099VendorBinder, AnyValue);
    LISTENERS_ALSO_NAMED(Is1099Vendor, Is1099vendor);

    // -- A vendor that is a tax agency. What it stops tracking loses its account.

    LIST_FIELD(IsTaxAgency, isTaxAgency, IsTaxAgencyBinder, CheckIsTaxAgency);
    unsigned char IsUsedInTaxItem() const;
    LIST_FIELD_WITH_OWN_SETTER(TrackTaxOnSales, trackTaxOnSales, TrackTaxOnSalesBinder,
                               CheckTrackTaxOnSales);
    LIST_FIELD_WITH_OWN_SETTER(TrackTaxOnPurchases, trackTaxOnPurchases, TrackTaxOnPurchasesBinder,
                               CheckTrackTaxOnPurchases);
    LIST_REFERENCE(TaxOnSalesAccount, CAccnt, taxOnSalesAccount, TaxOnSalesAccountBinder,
                   CheckTaxOnSalesAccount);
    LIST_REFERENCE(TaxOnPurchasesAccount, CAccnt, taxOnPurchasesAccount,
                   TaxOnPurchasesAccountBinder, CheckTaxOnPurchasesAccount);
    LIST_FIELD(IsTaxOnTax, isTaxOnTax, IsTaxOnTaxBinder, AnyValue);
    LIST_FIELD(TaxReturnForm, taxReturnForm, TaxReturnFormBinder, AnyValue);
    LIST_FIELD(TaxAgencyNumber, taxAgencyNumber, TaxAgencyNumberBinder, AnyThatFits);
    LIST_FIELD_WITH_OWN_SETTER(ReportingPeriod, reportingPeriod, ReportingPeriodBinder, AnyValue);
    LIST_FIELD(ReportingPeriodEnds, reportingPeriodEnds, ReportingPeriodEndsBinder,
               CheckReportingPeriodEnds);

    // Writes the account, whose internal lock the caller holds.
    static unsigned char UpdateAccountTaxAgency(CAccnt& account, const CName& agency);

    // -- Any vendor

    unsigned char IsUsedAsPrefVendor() const;
    unsigned char IsUsedAsAltVendor() const;
    unsigned char IsUsedInSalesTransactions() const;
    virtual void OnVendorTypeChanged();
    LIST_FIELD(WorkCompExpirationDate, workCompExpirationDate, WorkCompExpirationDateBinder,
               CheckInsuranceDate);
    LIST_FIELD(GenLiabExpirationDate, genLiabExpirationDate, GenLiabExpirationDateBinder,
               CheckInsuranceDate);
    LIST_PLAIN_FIELD(NonEmployeePayPeriodEndDate, nonEmployeePayPeriodEndDate);
    // To be changed in place, after which the second function makes it an edit. Null without a
    // record.
    VendorDirectDepositAccount* GetVendorDirDepAccountDataPtr();
    void SetVendorDirDepAccountInfoUpdated();
    unsigned char IsVendorSetupforDirectDeposit() const;
    // The accounts that its bills begin with. They are written with it.
    PREFILL_ACCOUNT(1)
    PREFILL_ACCOUNT(2)
    PREFILL_ACCOUNT(3)
    ResultCode ValidatePrefillAccount(const CAccnt&) { return Result::ok; }
    // The stored ones, with these in place of the first.
    ResultCode VendorPrefillAccountUpdate(const int* accounts, int count);
    bool PrefillAccountsChanged() const;
    void SetPrefillAccountsChanged(bool changed);

    // -- An employee. The pointers lead into the record as it is loaded: null without one, or when
    // it lacks what is asked for.

    const EmployeeData* ReadEmployeeData() const override;
    ResultCode EditEmployeeData(const std::function<void(EmployeeData&)>& edit) override;
    EmpType* GetEmpDataPtr() const;
    HREmpType* GetHREmpDataPtr() const;
    HRHistCompType* GetHistCompDataPtr() const;
    HRHistLeaveType* GetHistLeaveDataPtr() const;
    void CopyEmpDataFrom(const EmpType* payroll);
    // These answer true for a date that is refused.
    unsigned char ValidateHireDate(const DateType32& hired);
    unsigned char ValidateReleaseDate(const DateType32& released);
    unsigned char ValidateOrigHireDate(const DateType32& firstHired);
    // These answer true for a date that fits the others of the latest leave.
    bool ValidateLeaveStartDate(const DateType32& start);
    bool ValidateLeaveReturnDate(const DateType32& back);
    // `errorCode` says what is wrong.
    ResultCode ValidateDobAndCheckIfInFuture(const DateType32& born, long& errorCode) const;
    // Whether payroll and time tracking treat the name as somebody who gets no paycheck.
    bool IsNonEmployee() const;
    // Makes the name the one that its parts give; without parts, they are taken from the name.
    void ConvertOtherNameStringToEmployeeNameString();
    // Of the link in its form that offers payroll; empty without one.
    const std::string& GetPayrollLinkCommand() const { return payrollLinkCommand.Get(); }
    // When the form for required information was opened.
    bool WasRequiredInfoMissing() const { return m_wasRequiredInfoMissing.Get(); }
    void SetRequiredInfoWasMissing(bool missing) { m_wasRequiredInfoMissing.Get() = missing; }
    // Makes the status a failure when the form's employee needs a job title and has none.
    void ValidateIfJobTitleMissing(FormWinTag* form, ResultCode* status);
    // Turns to a page of the employee's form, and to an object unless that is 0.
    void ChooseEmployeeFormTab(FormWinTag* form, short tab, short object);
    // The sales rep that stands for the name, copied into `rep` when it is given. Customers have
    // none.
    bool FindAssociatedSalesRep(CSalesRep* rep) const;

    // -- Internal fields

    // In the name's currency, and in that of the company.
    FIELD_PLACE(EndingBal, endingBal, .With(FieldPlace::internal));
    FIELD_GETTER(EndingBal);
    FIELD_PLACE(EndingBalHome, endingBalHome, .With(FieldPlace::internal));
    FIELD_GETTER(EndingBalHome);
    // The opening balance of a new name: what a customer owes, or a vendor is owed, is positive.
    // Later on the balance follows from the transactions, with the sign of the books, and these
    // refuse. The first one answers foreignBalance, having stored it, in a foreign currency.
    ResultCode InternalSetEndingBal(BalType home, BalType own);
    ResultCode InternalSetDeltaEndingBal(const BalType& home, const BalType& own);
    // For those who keep it in step with the transactions; they write the name.
    void AddToEndingBal(const BalType& home, const BalType& own);
    // With those of its jobs.
    BalType GetTotalEndingBal() const;
    BalType GetTotalEndingBalHome() const;
    BalType GetTotalEstimateTotal() const;
    // Posts an opening balance; a person hears of a failure.
    void NewBal(BalType amount);
    // For each customer with its jobs: the paid invoices, and how many days they took. False, and
    // nothing is changed, when no payment is known.
    static unsigned char GetAverageDaysToPay(std::map<int, std::pair<long, BalType>>& customers,
                                             double& overall);
    FIELD_PLACE(EndingAltBal, endingAltBal, .With(FieldPlace::internal));
    FIELD_GETTER(EndingAltBal);
    void InternalSetEndingAltBalance(BalType balance) { Write(placeOfEndingAltBal, balance); }
    LIST_INTERNAL_FIELD(EstimateTotal, estimateTotal);
    unsigned char GetHasEstimate() const;
    LIST_INTERNAL_FIELD(FirstOpenDate, firstOpenDate);
    LIST_INTERNAL_FIELD(TransmitMemo, transmitMemo);
    FIELD_PLACE(HasUnbilledReimbursable, hasUnbilledReimbursable, .With(FieldPlace::internal));
    FIELD_GETTER(HasUnbilledReimbursable);
    void InternalSetHasUnbilledReimbursable(unsigned char has);
    // Writes a customer with it; false when that failed.
    bool UpdateUnbilledReimbursable(unsigned char has);
    // How much binds a job to its customer: what the application has noted, and else the links
    // between its transactions and those of others under the same customer.
    virtual int GetRootDependencyCount() const;
    FIELD_PLACE(RootDependencyCount, rootDependencyCount, .With(FieldPlace::internal));
    FIELD_INTERNAL_SETTER(RootDependencyCount);

    // -- What other parts of the application note in the record

    LIST_PLAIN_FIELD(HasNotes, hasNotes);
    // Without the rules of a setter, for a name that is edited in a form.
    void InitializeHasNotesFlag(unsigned char hasNotes);
    LIST_PLAIN_FIELD(WasImported, wasImported);
    REFERENCE_PLACE(DummyRep, CName, dummyRep, .With(FieldPlace::silent));
    FIELD_GETTER(DummyRep);
    ResultCode SetDummyRep(const CName& name) { return Write(placeOfDummyRep, name); }
    // An external identifier is unique within its type; that of an other name among all names.
    LIST_IDENTIFIERS_WITH_OWN_RULE();
    bool GUIDAlreadyUsed(const char* ident) override;
    // By another name of that type. True as well for what is no type, and when it can't be told.
    unsigned char GUIDAlreadyUsed(const char* ident, NameTypeType type) const;
    NameType* GetNameDataPtr() const { return Loaded(); }
    PayeeDetails GetPayeeDetails() const;
    // Answers `out`, which has room for the text.
    char* GetDigitsOnly(const char* text, char* out) const;

    // -- Rows of the list cache

    // From the data layer's queries. The iterators may be null; they are left at the next name.
    using CacheLoader = Util::Status(const DQE::IDBResultSetRow& from, ContactsEDIterator* contacts,
                                     PrimarySecondaryContactsEDIterator* persons);
    static CacheLoader PopulateCacheForCustomerRecord, PopulateCacheForVendorRecord,
        PopulateCacheForEmployeeRecord, PopulateCacheForOtherNameRecord;
    void FillListRecord() const override;
    // Only the views of customers and of vendors are asked for it.
    std::int64_t GetInternalDbModTimeStamp() const override;
    bool UpdateListElementWithInternalDbModTime(int recNum, short view) override;
    static bool UpdateListWithInternalDbModTime(short view);
    // Starts the queries from which names are read while the list is verified.
    static Util::Status OpenCursors();
    Util::Status GetElementFromDQE() override;

    // -- The save cycle

    ResultCode SetDataBeforeValidate() override;
    ResultCode PreLockValidate(FormWinTag* form, void* editState) override;
    // Also NameResult::savedWithoutTaxID is a success.
    ResultCode Validate(FormWinTag* form, void* editState) override;
    ResultCode OnValidate(FormWinTag* form, void* editState, bool askUser) override;
    void TweakFormUIOnValidateFailed(FormWinTag* form, ResultCode result) override;
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override;
    bool AcquireAdditionalWriteLocks(LockReturnInfoType* info) override;
    bool ApplyAdditionalWriteLocks(CAbstractEdListElement& other) override;
    void ReleaseAdditionalWriteLocks() override;
    void ReleaseWriteLock() override;
    bool NeedInternalLocks4ElementWritten(void* editState) override;
    bool AcquireInternalLocks4ElementWritten(LockReturnInfoType* info) override;
    void ReleaseInternalLocks4ElementWritten() override;
    // The balance of a new name is its opening balance.
    void FinishSeparateEdit(FormWinTag* form, bool updatesHistory, void* editState) override;
    void NoteSaved(OwnWrites::Fate fate) override;
    void UndoFinish() override;
    void ElementWritten(bool isNew, void* editState) override;

    // Who changes ship-to addresses needs the lock of their owner, and their newest state. The name
    // has its own write lock, with which this one ends.
    unsigned char AcquireWriteLockOnParentRoot(LockReturnInfoType& lock);
    // The same, and a person is told why it is refused.
    enum LockErrorMsgType { shipToDataInUse = 0, elementInUse = 1 };
    unsigned char AcquireWriteLockOnParentRootUI(FormWinTag* form, LockReturnInfoType& lock,
                                                 LockErrorMsgType message);
    void ReleaseWriteLockOnParentRoot();
    short BeforeKey(short object, KeyEvenInfoTag* key, FormWinTag* form) override;

    // Null for what is no edit form of a name, or no part of one.
    static CName* GetNameFromFormWin(const FormWinTag* form);
    static CNameEditStateType* GetNameEditStateFromFormWin(const FormWinTag* form);
    static CName* GetNameFromSubFormMgr(const FormMgrTag* subForm);
    static CNameEditStateType* GetNameEditStateFromSubFormMgr(const FormMgrTag* subForm);
    bool IsEditDataDirty(void* editState) override;
    ResultCode DuplicateFinish(const CAbstractEdListElement& source) override;
    bool StringToItem(const char* text, SearchModeType mode, short view) override;

    // -- The edit form: what the engine asks for. The steps stand in el_cname_form.h.

    void InitializeEditForm(FormWinTag* form, short view) override;
    // Only the first call for a form counts.
    void OnFormCreate(FormWinTag* form);
    void OnFormDestroy(FormWinTag* form);
    void PrepareForNext(FormWinTag* form, int savedRecNum, short view) override;
    void EdlistCustomizeEditUI(EdListTag* list, FOListColIdType* column, short view) override;
    TreeFormObjects GetFormObjects() const override;

    // Steps that the application takes too.
    void InitMainTabset(FormWinTag* form);
    void MaybeDisplayJobInfoTab(FormWinTag* form);
    void MaybeDisplayPayrollTab(FormWinTag* form);
    void SetEditFormTitle(FormWinTag* form);
    void HideShowBillingRateLevelUI(FormWinTag* form);
    void HideShowClassUI(FormWinTag* form);
    void HideShowOLBAliasUI(FormWinTag* form);
    void HideShowPriceLevelUI(FormWinTag* form);
    void UpdateClearAllButtonUI(FormWinTag* form);
    void UpdatePriceLevelFilter();
    // Nothing to do: the form shows its custom fields and the currency by itself.
    void HideShowCustomFieldsUI(FormWinTag*) {}
    void HideShowCurrencyUI(FormWinTag*) {}
    void HandleCurrencyNotification();

    ResultCode FieldDataChanged(FormWinTag* form, short object) override;
    void OnValidateFieldFailed(short object, FormObjTag* field, ResultCode result,
                               FormWinTag* form) override;
    bool OnGetHintText(char* buffer, short object) override;
    bool OnFieldHasCustomStaticText(short object) override;
    bool OnGetFieldCustomStaticText(short object, Util::TString& text) override;
    bool OnGetShowHelperWindow() const { return GetType() == OvEnumerations::NAME_VENDOR; }

    // Also when a person turns to a tab, with the object 0.
    ResultCode FormButtonClick(FormWinTag* form, short object, short tab) override;
    void HandleNotepad(FormWinTag* form);
    bool FormDoMenuCommand(FormWinTag* form, int command) override;
    void FormSetMenuState(SetMenuStateTag* state) override;
    void SetPopMenuState(SetMenuStateTag* state, short view) override;
    void UserAction(short action, FormWinTag* form) override;

    // -- What the engine asks of every element

    bool IsOkDuplicate() override { return false; }
    CAttributeContainer& GetAttributeContainer() const override;
    void SetHasAttachments(bool has) override;
    bool GetHasAttachments() const override;
    static void CopyIntFields(void* to, const void* from);
    void CopyInternalFieldsFromList(void* to) override;
    void ReadExtraFromDisk() override;
    bool IsRefDataOutOfDate(int kind) const override;
    ResultCode InitializeListData() override;
    void InitRebuildRecord() override;
    void* InitEditState(std::int64_t previous) override;
    void ReinitEditState(void* editState, std::int64_t) override;
    void DestroyEditState(void* editState) override;
    bool SetupOrvaAdd(char* text, short, std::int64_t, EdListAddNewMiscData*) override;
    short DoubleClick(void* window, FOListColIdType* column) override;
    void DumpData(const char* file) override;

    bool InUse(unsigned char showMessages) override;
    bool InUse(unsigned char showMessages) const;
    bool ElementHasTargets() const override;
    bool ElementHasMemorizedTransactions() const override;
    bool UsedInTarg(TargType* line) const override;
    bool UpdateItemInTarg(TargType* line, CAbstractEdListElement& replacement) override;
    bool UpdateItemInMaster(MasterType* master, CAbstractEdListElement& replacement) override;
    static unsigned char IsThereAnActiveElement(short view);
    bool CanHide() const override;
    ResultCode SetIsHidden(unsigned char hidden, CBFunctor0 sender = {}) override;
    ResultCode IsDeferredDeleteOK() const override;
    bool Delete() override;
    CanMergeTag CanMerge(CAbstractEdListElement& target, long& reason) const override;
    _BOConfirmType ConfirmMerge(const CAbstractEdListElement& target,
                                _BOEDLConfirmMergeType kind) override;
    bool Merge(CAbstractEdListElement& target) override;
    ResultCode MergeAndSave(const CName& survivor);
    // Whether MergeAndSave may drop ship-to addresses whose names the survivor has.
    bool GetOkToMergeWithDupShipTo() const { return m_okToMergeWithDupShipTo; }
    void SetOkToMergeWithDupShipTo(bool ok) { m_okToMergeWithDupShipTo = ok; }
    // That part of a merge alone.
    Util::Status CheckandUpdateTxnItemVendorID(CAbstractEdListElement& survivor,
                                               bool memorized) const;

    // False for an element that stands for no name.
    unsigned char DoOrvaReport(unsigned char withBalance);
    unsigned char DoOrvaReportEstimates();
    unsigned char DoOrvaReportOpenPurchaseOrders(unsigned char withBalance);
    unsigned char DoOrvaReportOpenSalesOrders(unsigned char withBalance);

    ResultCode VerifyStart(unsigned char fix) override;
    bool VerifyData(unsigned char* changed, unsigned char fix, std::uint64_t size,
                    UList<VerifyIfcType>* clients) override;
    void VerifyStop() override;
    void VerifyDump() override;
    // True when a problem remains.
    unsigned char TrimSpacesAndResolveNameConflicts(unsigned char fix, unsigned char* changed);
    void FixUpDataForReverseMigrateElement() override;

    bool WriteAdditionalElementData(bool isNew, void* editState) override;
    void WriteExtraData() override;

  private:
    friend class NameFormSteps;

    bool IsEmployee() const { return GetType() == OvEnumerations::NAME_EMPLOYEE; }
    // The customer at the top of a job, else the name itself; 0 while that is new.
    int FindRootRecNum() const;

    // The steps of the save cycle.
    struct Workspace;
    Workspace& GetWorkspace() const;
    // What rules compare the name with; null for a new one.
    const CName* GetOldName() const;
    ResultCode ValidateCustomerForm(FormWinTag* form);
    ResultCode ValidateEmployee(FormWinTag* form, CNameEditStateType* state);
    ResultCode ValidateEditState(FormWinTag* form, CNameEditStateType& state);
    ResultCode LockNamesWithSameShipTo(FormWinTag* form);
    void ReportMissingJobTitle(FormWinTag* form);
    static void OfferToSendPayrollData(FormWinTag* form);
    BalType GetOpeningBalance(const CNameEditStateType* state) const;
    // They are made when they are missing. Only customers and vendors have any.
    std::vector<std::shared_ptr<CAccnt>> FindOpeningBalanceAccounts(FeatureType feature) const;
    CAccnt* FindLockedAccount(int recNum) const;
    bool BecomesSalesRep() const;
    struct TaxAccountChange {
        int before, now;
    };
    std::vector<TaxAccountChange> GetTaxAccountChanges() const;
    const CAccnt& GetPostAccntFor(const CItem& taxItem) const;
    void KeepWhatHeldForJob(const CName& job);
    void PrintNewPlace(const CName& before);
    void FinishEmployee(FormWinTag* form, const CNameEditStateType* state, bool updatesHistory);
    void DoAfterWriteCleanup(bool isNew, const CNameEditStateType* state);
    Util::Status FollowWithTaxAccounts();

    // How jobs follow. Each gets the name's currency and the change, under its lock, and is
    // written.
    Util::Status ChangeJobs(const std::function<Util::Status(CName& job)>& change);
    bool ParentRootChangedInMem();
    void ParentRootChanged4Children() override;
    Util::Status ParentRootChangedForJob(int root, const ShipToAddresses::Ids& brought);

    // The rules of single fields.
    ResultCode CheckOnlinePayeeLock() const;
    template <std::size_t width>
    ResultCode CheckPayeeText(const FieldText<width>& text, const char* current) const {
        if (!text.Fits()) return ListResult::textTooLong;
        return std::strcmp(text.c_str(), current) == 0 ? Result::ok : CheckOnlinePayeeLock();
    }
    ResultCode CheckCompanyName(CompanyNameGiven text) const {
        return CheckPayeeText(text, GetCompanyName());
    }
    ResultCode CheckTel1(Tel1Given text) const { return CheckPayeeText(text, GetTel1()); }
    ResultCode CheckNoteOrAccNum(NoteOrAccNumGiven text) const {
        return CheckPayeeText(text, GetNoteOrAccNum());
    }
    ResultCode CheckAddr(long line, AddrGiven text) const;
    ResultCode OnlyForEmployee(ResultCode verdict) const {
        return Result::Failed(verdict) || IsEmployee() ? verdict : Result::fail;
    }
    ResultCode CheckCustFieldData(long index, CustFieldDataGiven text);
    static ResultCode CheckBalDate(DateType32 date);
    static ResultCode CheckInsuranceDate(DateType32 date);
    bool HasDefaultCurrency() const;
    bool IsInOtherCurrency(const CPriceLevel& level) const;
    ResultCode CheckPriceLevel(const CPriceLevel& level) const;
    ResultCode CheckCurrency(const CCurrency& currency) const;
    void KeepToCurrency();
    ResultCode CheckTaxID(TaxIDGiven number) const;
    ResultCode CheckResaleNum(ResaleNumGiven number) const;
    ResultCode CheckSalesTaxCode(const CSalesTaxCode& code) const;
    ResultCode CheckIsTaxAgency(unsigned char isAgency) const;
    ResultCode CheckTaxSetupChange(bool changes) const;
    ResultCode CheckTrackTaxOnSales(unsigned char tracks) const {
        return CheckTaxSetupChange(tracks != GetTrackTaxOnSales());
    }
    ResultCode CheckTrackTaxOnPurchases(unsigned char tracks) const {
        return CheckTaxSetupChange(tracks != GetTrackTaxOnPurchases());
    }
    ResultCode CheckTaxAccount(const CAccnt& account, const CAccnt& current, bool tracks) const;
    ResultCode CheckTaxOnSalesAccount(const CAccnt& account) const {
        return CheckTaxAccount(account, GetTaxOnSalesAccount(), GetTrackTaxOnSales());
    }
    ResultCode CheckTaxOnPurchasesAccount(const CAccnt& account) const {
        return CheckTaxAccount(account, GetTaxOnPurchasesAccount(), GetTrackTaxOnPurchases());
    }
    ResultCode ValidateTaxAccount(const CAccnt& account) const;
    ResultCode CheckReportingPeriodEnds(ReportingPeriodType ends) const;

    // What a field's setter does beside storing the value.
    Also ShowInContactRow(ContactLabel label, const char* value, int fallbackRow);
    void StoreContactRow(long row, int label, const char* value);
    bool KeepsItsContact(const char* given) const;
    // The kept parts of an employee's address, or the parsed ones of another name's.
    AddressDetailType GetAddressParts() const;
    const ShipToAddresses& GetShipToAddresses() const;
    bool MakeShipToAddresses(int root, ShipToAddresses& made) const;
    bool BringShipToAddresses(ShipToAddresses& made) const;
    void SuggestShipToName(const ShipToAddresses& all, Address& address) const;
    ShipToAddresses::GiveName GetShipToNamer() const;
    ResultCode EditShipToAddresses(const std::function<void(ShipToAddresses&)>& edit,
                                   ResultCode verdict);
    Util::Status WriteShipToAddresses();
    ResultCode AddShipToAddressHelper(const Address& address, bool asDefault);
    void TellOfShipToLine(long line, CBFunctor0 sender);
    void FollowShipToSelection(FormWinTag* form);
    bool LockShipToAddresses(FormWinTag* form);
    bool AddShipToThroughDialog(FormWinTag* form, Address& address);

    // The record number under which the card's number is encrypted.
    int GetCardRecNum() const;
    Util::Status WriteCardNumber();
    const Util::TString& GetCardText(const char* attribute) const;
    ResultCode SetCardText(const char* attribute, const Util::TString& text);
    DateType32 GetExpirationToChange() const;
    bool MayPayOnline(OvEnumerations::ECustomerKwy alone, bool byDefault) const;

    bool HasForeignCurrency() const;
    // From the lines.
    bool RecoverBalance();
    unsigned char NeedToRecordTxnInAuditTrail(TViewBitset& views) const;
    ResultCode RecordTxnInAuditTrail();
    Util::Status BatchUpdateModUserAndModTimeOfTransactions(TViewType view) const;
    Util::Status PayrollServiceDeleteEmp();
    Util::Status ReleaseTaxAccounts();

    // Null when they can't be read.
    PrefillAccounts* ReadPrefillAccounts() const;
    ResultCode EditPrefillAccounts(const std::function<void(PrefillAccounts::Numbers&)>& edit);
    const CAccnt& GetPrefillAccount(int index) const;
    ResultCode SetPrefillAccount(int index, const CAccnt& account);

    // The values that a new name begins with.
    void SetDefaults();
    void TakeOverFromParent();
    void SetEmployeeDefaults();
    void UpdateCompensationHistory(const CName& before, bool isNew);

    // Made on first use. It stays with its element, and so a copy has none.
    mutable struct OwnWorkspace {
        OwnWorkspace() = default;
        OwnWorkspace(const OwnWorkspace&) {}
        OwnWorkspace& operator=(const OwnWorkspace&) { return *this; }
        std::shared_ptr<Workspace> held;
    } m_workspace;
    mutable OwnedElement<CAccnt> m_prefillAccounts[3];
    Address m_shipToOnUI;
    OwnPart<CNameShipToComboBox> m_shipToComboBox;
    OwnPart<EdListWriteLockList> m_shipToRelatedLocks;
    OwnPart<FormWinTag*> m_editForm;
    OwnPart<std::string> payrollLinkCommand;
    OwnPart<bool> m_wasRequiredInfoMissing;
    OwnPart<std::shared_ptr<void>> m_cardReader;
    // What the card's getters have answered, by attribute.
    OwnPart<std::map<std::string, Util::TString>> m_cardTexts;
    bool m_okToMergeWithDupShipTo = false;
    mutable char m_currencyDisplayName[42] = {};
    mutable float m_exchangeRate = 0;
    unsigned char m_defaultShipToCheckBox = 0;
    // That a new name has got without being asked, and whether it is just getting one.
    int m_defaultCurrency = 0;
    // A job may have got a foreign one from its customer.
    bool m_isDefaultHome = false;
    bool m_setsDefaultCurrency = false;
};

#undef EMPLOYEE_ADDRESS_FIELD
#undef QUIET_BINDER
#undef CARD_TEXT
#undef PREFILL_ACCOUNT

// The record as a whole.
struct NameType : NameFields {
    using Plain = NameFields;
    enum ConstructWithEmpData { withEmpData = 0, withoutEmpData = 1 };

    explicit NameType(ConstructWithEmpData mode = withoutEmpData,
                      FeatureType feature = featurePlain);
    NameType(const NameType& other);
    NameType& operator=(const NameType& other);
    // What the application notes in a record doesn't count, nor does the value of a contact label
    // that no row shows.
    bool operator==(const NameType& other) const;
    bool CompareContantInfo(const NameType& other) const;
    // Reads the addresses of the record that hasn't, when the other has.
    unsigned char CompareShipToAddresses(const NameType& other) const;

    // The fixed part, and stretches of it in bytes.
    OvEnumerations::NameTypeType GetType() const { return type; }
    void MemClear() { std::memset(static_cast<void*>(static_cast<Plain*>(this)), 0, Size()); }
    char* SalutationChar() { return salutation; }
    static constexpr std::size_t Size() { return sizeof(Plain); }
    static constexpr std::size_t SizeFromSalutationToNonEmployeePayPeriodEndDate() {
        return offsetof(Plain, nonEmployeePayPeriodEndDate) + sizeof(DateType32) -
               offsetof(Plain, salutation);
    }
    static constexpr std::size_t SizeFromStartToJodEndDate() {
        return offsetof(Plain, jobEnd) + sizeof(DateType32);
    }

    // An employee's blocks stay, as empty ones.
    void Clear();
    // Gives an employee its blocks, and takes all employee data from others.
    void SetType(OvEnumerations::NameTypeType newType);
    void InitAfterRead();

    unsigned char ReadShipToAddresses(int owner) const;
    void ClearShipToAddresses() const { shipTo = {}; }
    void CopyShipToAddresses(const NameType& from);

    // The histories, by the index of an entry. An entry that is inserted is an empty one; -1 says
    // that none has the identifier.
    ResultCode InsertHistCompElement(long index);
    ResultCode InsertHistLeaveElement(long index);
    ResultCode DeleteHistCompElement(long index);
    ResultCode DeleteHistLeaveElement(long index);
    long GetHistCompIndex(long id) const { return FindInHistory(employee.histComp, id); }
    long GetHistLeaveIndex(long id) const { return FindInHistory(employee.histLeave, id); }
    // Arrays of entries for the caller, who frees them with delete[] or by the Auto function, which
    // makes another. Null for a count of 0.
    static HRHistCompType* AllocHistCompArray(std::size_t count);
    static HRHistLeaveType* AllocHistLeaveArray(std::size_t count);
    static void* AutoAllocHistCompArray(int count, HRHistCompType* previous);
    static void* AutoAllocHistLeaveArray(int count, HRHistLeaveType* previous);
    static void CopyHistComps(HRHistCompType* to, const HRHistCompType* from, int count);
    static void CopyHistLeaves(HRHistLeaveType* to, const HRHistLeaveType* from, int count);

    // Fills `latestLeave` from the history, and writes it back once it is edited: as a new leave,
    // unless it begins on the same day as before.
    void UpdateLatestLeaveData();
    ResultCode UpdateEmployeeLeaveHistory(CPayrollEmployee* view);

    CName parent;
    EmployeeData employee;
    // What the employee form edits.
    HRHistLeaveType latestLeave;
    std::uint8_t leaveEdited = 0;
    mutable ShipToAddresses shipTo;
    PrefillAccounts prefill;
    std::string encryptedCardNumber;
    // Under which that is encrypted, once it was set; otherwise 0, and it is the name's own.
    std::int32_t cardRecNum = 0;
    CAttributeContainer attributes;
};

unsigned char IsOnlinePayee(const CName& name);
bool IsStoreCardConsentFeatureEnabled();
// Of the form on which a customer gives that consent.
std::string GetDownloadAuthorizationURL();

// A vendor's prefill accounts in three elements of the caller's. False when they can't be read. The
// second one also forgets that the vendor's were changed; only changed ones are saved.
bool LoadPrefillAccountAssociations(const CName* name, CAccnt* const* accounts);
bool LoadAccountAssociations(CName* name, CAccnt* const* accounts);
Util::Status SaveAccountAssociations(CName* name, CAccnt* const* accounts);

// Whether a name of the type belongs to the type that a view asks for, which can stand for several.
bool DoNameTypesMatch(short type, short asked);

// Says in the employee's form that the employee has left, or is on leave.
void SetEmployeeStatusText(FormWinTag* form, const CPayrollEmployee* employee);
std::string GetEmployeeStatusText(const CPayrollEmployee& employee);

// The view has the names of each type together.
inline constexpr ListOrder NameCompare{TypeAndNameKey, ListOrder::tree};
inline constexpr ListOrder NameNameCompare = CompareByName;
inline constexpr ListOrder QualifiedNameCompare = CompareInTreeByName;
ListProcedure NameProc;

extern template class RefCountedRecord<NameType>;
extern template class ListElement<CName, NameType, NameListTag, GetNameListPtr>;
extern template class TreeElement<ListElement<CName, NameType, NameListTag, GetNameListPtr>>;
