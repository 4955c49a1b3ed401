// The tables of the names' dictionaries. A row begins with the number of its field, by which
// reports and columns know it, and its label: an entry of the application's field labels, of
// another string list, or a text.
#include "lists/customfields/customfielddefs.h"
#include "lists/jobs/job_fields.h"
#include "lists/names/el_name_component.h"
#include "platform/reportmill/receivables_aging.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/element_dictionary.h"
#include "platform/toolbench/seedbank_cached_values.h"
#include "platform/wageworks/payroll_fields.h"

using namespace OvEnumerations;

namespace {

// The dictionaries of other lists.
enum Linked : short {
    accounts = 1,
    items = 7,
    classes = 8,
    terms = 9,
    customerTypes = 11,
    vendorTypes = 12,
    salesReps = 23,
    salesTaxCodes = 27,
};

// The usage of a name in a list with levels, and in one without.
constexpr short inTree = 45, flat = 13;

// Customers have the first only without the extended tax model, vendors the other only with it.
constexpr short taxItemField = 30, taxAgencyField = 43;

template <class Component>
bool Register(short dictionary, std::initializer_list<short> cached = {}) {
    // The main component of a dictionary is number 1, and the cast relies on its being of this
    // type. If it fits the company's settings it stays, so registering again is cheap and can be
    // done after each change of preferences.
    const auto* earlier = static_cast<Component*>(ElDictGetComponent(dictionary, 1));
    if (earlier && earlier->FitsCompany()) return true;
    auto* component = new Component;
    if (!GetElDictionary(dictionary)->ReplaceComponent(component)) return false;
    // The marks are made on the component, so a replacement needs them again.
    for (const short field : cached) component->FieldShouldBeCached(field);
    return true;
}

template <class Component, short dictionary>
bool RegisterWithCustomFields(std::initializer_list<short> cached) {
    // The custom fields are a component of their own. It is added once and stays when the main one
    // is replaced; if the main one can't be registered, it isn't tried.
    return Register<Component>(dictionary, cached) &&
           (ComponentIsRegistered(dictionary, CElComponent::customFields) ||
            ElDictRegisterComponent(new NameCustomFieldsComponent<dictionary>));
}

class FollowTaxModel final : CNotify<CNotifyDataPrefsChanged> {
    void OnNotify(const CNotifyDataPrefsChanged*) override {
        // Before NameRegisterComponent has run there is nothing to bring up to date, and this must
        // not register anything ahead of it. Afterwards Register compares the tax model, so a
        // notice about another preference changes nothing. Customers and vendors alone are listed,
        // as their tables depend on that model.
        if (!ComponentIsRegistered(NameDictionary::names, 1)) return;
        CustRegisterComponent();
        VendRegisterComponent();
    }
} followTaxModel;

}  // namespace

// clang-format off

auto ElNameComponent::GetTable() -> std::vector<Fields> {
    // Made outside the table because its usage differs from the one that Stored sets.
    Field balance = Stored(4, 6, dictAmount, DICT_MEMBER(endingBal));
    balance.entry.usage = 8;
    const auto type = [](const Request& asked) {
        asked.bucket->AppendText(::Text(Strings::nameTypes, asked.name.GetType()));
    };
    return {{
        Active(1),
        Self(2, {Strings::listTitles, 1}),
        Name(3, inTree),
        Computed(8, "Name Type", 41, type),
        balance,
        Amount(5, 6, withJobs | rawOnlyByFlag),
        NameHeaderFields::Created(6),
        Modified(7),
        ToBeDeleted(9)}};
}

auto ElCustComponent::GetTable() -> std::vector<Fields> {
    // Icons loaded for an earlier table are dropped; AppendOverdueIcon loads them again when
    // asked.
    for (auto& icon : m_icons) icon.reset();
    // The level can be read from two places: the member of the record, or the flags of the list's
    // row, where the mask picks out its bits.
    const DictEntryTag level{
        .field = 50,
        .type = dictBit,
        .at = DICT_RECORD(subLevel).AndRow<std::uint32_t>(offsetof(EdListItemHdrTag, flags),
                                                          EdListItemHdrTag::subLevel),
        .width = 2,
        .presentation = presentAsItIs,
        .usage = 4,
        .label = "Customer:Job Level"};
    // Has no place in the record; AppendOverdueIcon supplies the value where the row is added
    // below.
    const DictEntryTag overdue{.field = 63, .type = dictBit, .at = computed, .width = 4,
                               .usage = computedUsage, .label = "Overdue"};
    // Cuts the text to what the column takes: of 300 characters the first 209 remain, while a
    // shorter or empty text passes unchanged.
    const auto daysOverdue = [](const Request& asked) {
        constexpr std::size_t longest = 209;
        asked.bucket->AppendText(ARAgingTxn::GetInstance()
            .GetOverdueDays(asked.name, ARAgingTxn::notDue).substr(0, longest));
    };
    // The number identifies a field and not its position, so rows may be moved but not renumbered.
    // Some helpers add several rows from one starting number: ShipToLines(23, 63) is followed by
    // field 28 with label 68, five further on in both. Numbers that seem free after such a helper
    // are therefore taken.
    return {
        {Active(1),
         Self(2, {9950, 24}),
         Name(3, inTree),
         Currency(58),
         Amount(4, 6, ownBalance),
         Amount(92, 6, forEveryone),
         Amount(5, 7, withJobs | unlessDeleted),
         Amount(59, 207, inHomeCurrency),
         Amount(60, 208, inHomeCurrency | withJobs | unlessDeleted),
         Notes(6)},
        Person(7),
        Contacts({12, 68, 69, 70, 14, 13, 73, 74, 49, 56, 77, 78,
                  79, 80, 81, 82, 83, 84, 85, 86, 87, 88, 89, 90}),
        {Text(15, 55, DICT_MEMBER(contact1)),
         Text(16, 56, DICT_MEMBER(contact2)),
         Text(91, 276, DICT_MEMBER(userTitle))},
        AddressLines(17, 57, 42, storedUsage),
        {WholeAddress(22, 62, billTo),
         AddressPart(51, "Street1", billTo, street1),
         AddressPart(52, "Street2", billTo, street2),
         AddressPart(41, "City", billTo, city),
         AddressPart(42, "State", billTo, state),
         AddressPart(43, "Zip", billTo, zip),
         AddressPart(44, "Country", billTo, country)},
        ShipToLines(23, 63),
        {WholeAddress(28, 68, shipTo),
         AddressPart(53, "Ship To Street1", shipTo, street1),
         AddressPart(54, "Ship To Street2", shipTo, street2),
         AddressPart(45, "Ship To City", shipTo, city),
         AddressPart(46, "Ship To State", shipTo, state),
         AddressPart(47, "Ship To Zip", shipTo, zip),
         AddressPart(48, "Ship To Country", shipTo, country),
         OfCustomer(Element(29, "Sales Tax Code", DICT_MEMBER(salesTaxCode), salesTaxCodes)),
         OfCustomer(Element(taxItemField, 70, DICT_MEMBER(taxItem), items))
             .When(!SeedbankCachedValues::UsingExtendedTaxModel()),
         OfCustomer(Text(31, 71, DICT_MEMBER(resaleNum))),
         Text(32, 72, DICT_MEMBER(noteOrAccNum)),
         Element(33, 73, DICT_MEMBER(customerType), customerTypes),
         Element(34, 74, DICT_MEMBER(salesRep), salesReps),
         OfCustomer(Element(35, 75, DICT_MEMBER(terms), terms)),
         Stored(36, 76, dictAmount, DICT_MEMBER(creditLimit)),
         NotesIcon(37),
         Imported(39),
         Created(38),
         Modified(40),
         level,
         ToBeDeleted(55),
         DbModified(57),
         Attach(61),
         Computed(62, "Days Overdue", 15, daysOverdue),
         Field(overdue, [this](const Request& asked) { AppendOverdueIcon(asked); }),
         Element(65, 93, DICT_MEMBER(nameClass), classes)}};
}

// Its ship-to addresses are those from which it ships.
auto ElVendComponent::GetTable() -> std::vector<Fields> {
    const DictEntryTag is1099{.field = 29, .type = dictByte, .at = DICT_MEMBER(is1099Vendor),
                              .presentation = presentMark, .pickList = marked, .label = 88};
    // The limit comes from the record if there is one at hand, and otherwise from the name. It
    // replaces the plain output of the stored field, whose entry is kept for the place, label and
    // type.
    const auto creditLimit = [](const Request& asked) {
        AppendOwed(asked.record ? asked.record->creditLimit : asked.name.GetCreditLimit(),
                   asked.name.GetCurrency(), asked.flags, asked.format, asked.bucket);
    };
    // Joined to the table below only under the extended tax model. FitsCompany takes the first of
    // these fields as the sign that the group is there, so that one must remain in it.
    const Fields ofTaxAgency{
        Flag(taxAgencyField, 162, DICT_MEMBER(isTaxAgency)),
        Flag(44, 163, DICT_MEMBER(trackTaxOnSales)),
        Flag(45, 164, DICT_MEMBER(trackTaxOnPurchases)),
        Flag(46, 165, DICT_MEMBER(isTaxOnTax)),
        Text(47, 168, DICT_MEMBER(taxAgencyNumber)),
        Element(48, 171, DICT_MEMBER(taxOnSalesAccount), accounts),
        Element(49, 172, DICT_MEMBER(taxOnPurchasesAccount), accounts)};
    // Field numbers hold within one dictionary: the city is 41 for customers, 34 for vendors and
    // 24 for employees. Rows can't be copied between the tables without renumbering.
    return {
        {Active(1),
         Self(2, 78),
         Name(3, flat),
         Currency(53),
         Amount(4, 6, owed),
         Amount(97, 6, forEveryone | owed),
         Amount(5, 7, withJobs | negated),
         Amount(54, 207, inHomeCurrency | owed),
         Amount(55, 208, inHomeCurrency | withJobs | negated),
         Notes(6)},
        Person(7),
        Contacts({12, 73, 74, 75, 14, 13, 78, 79, 38, 42, 82, 83,
                  84, 85, 86, 87, 88, 89, 90, 91, 92, 93, 94, 95}),
        {Text(15, 55, DICT_MEMBER(contact1)),
         Text(16, 56, DICT_MEMBER(contact2)),
         Text(96, 276, DICT_MEMBER(userTitle))},
        AddressLines(17, 226, 41, storedUsage),
        {WholeAddress(22, 231, billTo),
         AddressPart(39, 232, billTo, street1),
         AddressPart(40, 233, billTo, street2),
         AddressPart(34, 234, billTo, city),
         AddressPart(35, 235, billTo, state),
         AddressPart(36, 237, billTo, zip),
         AddressPart(37, 236, billTo, country)},
        ShipToLines(57, 220),
        {WholeAddress(62, 225, shipTo),
         AddressPart(67, "Ship From Street1", shipTo, street1),
         AddressPart(68, "Ship From Street2", shipTo, street2),
         AddressPart(63, "Ship From City", shipTo, city),
         AddressPart(64, "Ship From State", shipTo, state),
         AddressPart(65, "Ship From Zip", shipTo, zip),
         AddressPart(66, "Ship From Country", shipTo, country),
         Text(23, 85, DICT_MEMBER(nameOnCheck)),
         Text(24, 72, DICT_MEMBER(noteOrAccNum)),
         Element(25, 86, DICT_MEMBER(vendorType), vendorTypes),
         Element(26, 75, DICT_MEMBER(terms), terms),
         Field(Stored(27, 76, dictAmount, DICT_MEMBER(creditLimit)).entry, creditLimit),
         Text(28, 87, DICT_MEMBER(taxID)),
         is1099,
         NotesIcon(30),
         Imported(32),
         Created(31),
         Modified(33),
         ToBeDeleted(41),
         DbModified(52),
         Attach(56),
         Stored(50, 173, dictDate, DICT_MEMBER(workCompExpirationDate)),
         Stored(51, 174, dictDate, DICT_MEMBER(genLiabExpirationDate))},
        SeedbankCachedValues::UsingExtendedTaxModel() ? ofTaxAgency : Fields(),
        {Element(69, 93, DICT_MEMBER(nameClass), classes)}};
}

auto ElEmpComponent::GetTable() -> std::vector<Fields> {
    // Puts an empty text into the bucket, so that the column has a value, if a blank one.
    const auto noStatus = [](const Request& asked) { asked.bucket->AppendText(""); };
    // Unlike the other tables, this one reads city, state and zip straight from members of the
    // record instead of through AddressPart.
    return {
        {Active(1),
         Self(2, 89),
         Name(3, flat),
         Computed(33, "Status", 15, noStatus, storedUsage),
         Notes(4)},
        PersonName(5),
        Contacts({10, 40, 41, 30, 32, 11, 45, 46, 28, 48, 49, 50,
                  51, 52, 53, 54, 55, 56, 57, 58, 59, 60, 61, 62}, true),
        {Text(12, 91, DICT_MEMBER(taxID), 21),
         Stored(29, 138, dictDate, DICT_RECORD(dob))},
        AddressLines(13, 79, 41, 8),
        {WholeAddress(18, 84, billTo, skipAddressee),
         StoredStreet(35, 142, street1),
         StoredStreet(36, 143, street2),
         Text(24, "City", DICT_RECORD(city)),
         Text(25, "State", DICT_RECORD(state)),
         Text(26, "Zip", DICT_RECORD(zip)),
         Text(31, 140, DICT_MEMBER(pagerNum)),
         Text(34, 141, DICT_RECORD(pagerPIN)),
         NotesIcon(19),
         Text(20, 72, DICT_MEMBER(noteOrAccNum)),
         Imported(22),
         Created(21),
         Modified(23),
         ToBeDeleted(37),
         Attach(38)}};
}

auto ElOtherComponent::GetTable() -> std::vector<Fields> {
    // The phone numbers and the email are single rows here, without the Contacts helper, so each
    // needs its own number and label.
    return {
        {Active(1),
         Self(2, 92),
         Name(3, flat)},
        Person(4),
        AddressLines(9, 79, 41, 12),
        {WholeAddress(14, 84, billTo),
         AddressPart(31, 142, billTo, street1),
         AddressPart(32, 143, billTo, street2),
         AddressPart(26, "City", billTo, city),
         AddressPart(27, "State", billTo, state),
         AddressPart(28, "Zip", billTo, zip),
         AddressPart(29, "Country", billTo, country),
         Text(15, 52, DICT_MEMBER(tel1)),
         Text(16, 53, DICT_MEMBER(tel2)),
         Text(17, 54, DICT_MEMBER(faxNum)),
         Text(30, "Email", DICT_MEMBER(email)),
         Text(18, 55, DICT_MEMBER(contact1)),
         Text(19, 56, DICT_MEMBER(contact2)),
         Notes(20),
         NotesIcon(21),
         Text(22, 72, DICT_MEMBER(noteOrAccNum)),
         Imported(24),
         Created(23),
         Modified(25),
         ToBeDeleted(33),
         Attach(34)}};
}

// clang-format on

bool ElCustComponent::FitsCompany() const {
    // The field must be missing exactly when the extended model is in use. If a company turns that
    // on, field 30 is still found, false is compared with true, and Register builds a new table.
    return (Find(taxItemField) == nullptr) == SeedbankCachedValues::UsingExtendedTaxModel();
}

bool ElVendComponent::FitsCompany() const {
    // The reverse of the customers' test: here the field must be present under the extended model.
    // Without it, and with field 43 missing, false equals false and the table fits.
    return (Find(taxAgencyField) != nullptr) == SeedbankCachedValues::UsingExtendedTaxModel();
}

// For values that a job takes from the customer at the top of its tree: the appender asks for the
// same field of that root, whatever the job's own record holds. The field's number is copied into
// the function, since `stored` may be gone when it runs; the component itself is held by pointer
// and must outlive the field.
NameComponent::Field ElCustComponent::OfCustomer(const Field& stored) {
    const auto append = [this, field = stored.entry.field](const Request& asked) {
        // Naming the base class keeps the call from going to an override in a derived class.
        CElComponent::GetString(field, asked.flags, asked.format,
                                asked.name.GetParentRoot().GetRecNum(), asked.bucket);
    };
    return Field(stored.entry, append).OfStoredOnly();
}

void ElCustComponent::AppendOverdueIcon(const Request& asked) {
    constexpr int firstIcon = 1122;
    const int status = ARAgingTxn::GetInstance().GetOverdueStatus(asked.name, ARAgingTxn::notDue);
    Bitmap* icon = nullptr;
    // Just these two statuses have an icon, and the test also keeps other values from being used
    // as an index into m_icons.
    if (status == ARAgingTxn::overdue || status == ARAgingTxn::almostDue) {
        auto& kept = m_icons[status];
        // Loaded at first use and then kept by the component. The status is added to the first
        // resource number, so a status of 1 would load 1123; the order of the icons must follow
        // that of the statuses.
        if (!kept)
            kept = std::make_unique<Bitmap>(LoadIconA(GetOVWinInstance(), firstIcon + status));
        icon = kept.get();
    }
    // Appended for the other statuses too, then as a null icon, so that the bucket gets a value
    // either way.
    asked.bucket->AppendObject(FIELD_ICON, &icon);
}

// With each, the fields that are costly to compute.

unsigned char CustRegisterComponent() {
    // The numbers are those of ElCustComponent::GetTable: the billing address whole and in parts,
    // then the ship-to lines, that address whole and its parts. A row renumbered there must be
    // renumbered here.
    return RegisterWithCustomFields<ElCustComponent, NameDictionary::customers>(
        {22, 51, 52, 41, 42, 43, 44, 23, 24, 25, 26, 27, 28, 53, 54, 45, 46, 47, 48});
}

unsigned char VendRegisterComponent() {
    // The same addresses as for customers, under the vendors' own numbers.
    return RegisterWithCustomFields<ElVendComponent, NameDictionary::vendors>(
        {22, 39, 40, 34, 35, 36, 37, 57, 58, 59, 60, 61, 62, 67, 68, 63, 64, 65, 66});
}

unsigned char EmpRegisterComponent() {
    // An employee's table has no ship-to address, so the one address and its parts are enough.
    return RegisterWithCustomFields<ElEmpComponent, NameDictionary::employees>(
        {18, 35, 36, 24, 25, 26});
}

void NameRegisterComponent() {
    const CCustomFieldDefs customFields;
    // The tables of custom fields are built first, before the customers, vendors and employees add
    // their custom fields components.
    customFields.BuildNameInUseTable();
    customFields.BuildNameZRData();
    // From here on FollowTaxModel reacts to changes of preferences, since it looks for this
    // component.
    Register<ElNameComponent>(NameDictionary::names);
    CustRegisterComponent();
    VendRegisterComponent();
    EmpRegisterComponent();
    // Registered without a component for custom fields, unlike the three before it.
    Register<ElOtherComponent>(NameDictionary::others, {14, 31, 32, 26, 27, 28, 29});
    PayrollRegisterComponent(GetNameListPtr());
    TEJRegisterComponent();
}
