// What the dictionaries of names have in common. Each is a table of `Field`s: a declaration for the
// engine and, where the value isn't simply what is stored, the function that hands it out.
#pragma once

#include <functional>
#include <vector>

#include "lists/names/el_cname.h"
#include "lists/names/el_name_fields.h"
#include "platform/rollbook/custom_field_component.h"

// The rows for what the header of every list's row holds.
struct NameHeaderFields : ListComponent<CName> {
    using ListComponent::Created, ListComponent::Hidden, ListComponent::Modified,
        ListComponent::Time, ListComponent::ToBeDeleted;
};

class NameComponent : public CElComponent {
  public:
    bool InitEntries() override;
    int GetFormat(short field) override;
    std::unique_ptr<PickListTag> GetPickList(short) override;
    void GetString(short field, long flags, DictDefFormatType format, const void* record,
                   int recNum, Bucket* bucket) override;
    void GetString(short field, long flags, DictDefFormatType format, int recNum,
                   Bucket* bucket) override;
    void** GetDictionaryCacheForElement(int recNum, long* modTime) override {
        return GetCacheAtEndOfRow(recNum, modTime);
    }
    short GetView() const override {
        return static_cast<short>(GetDictId() - NameDictionary::names);
    }
    std::string GetLabel(short field) const override;
    // False when it has declared its fields for another tax model than the company's.
    virtual bool FitsCompany() const { return true; }

  protected:
    using Record = NameFields;
    using Row = NameListTag;

    // `record` is null unless the caller has one in hand, which then counts instead of the stored.
    struct Request {
        const CName& name;
        const NameType* record;
        long flags;
        DictDefFormatType format;
        Bucket* bucket;
    };
    using Render = std::function<void(const Request&)>;
    struct Field {
        Field(DictEntryTag declared, Render value = nullptr)
            : entry(std::move(declared)), render(std::move(value)) {}
        // It has no value for a record in hand.
        Field OfStoredOnly() const;
        // It is left out otherwise.
        Field When(bool isDeclared) const;

        DictEntryTag entry;
        Render render;
        bool isOfStoredOnly = false, isDeclared = true;
    };
    using Fields = std::vector<Field>;

    NameComponent(int dictId, int fieldCount, unsigned short usage);
    // In the order in which they are declared.
    virtual std::vector<Fields> GetTable() = 0;

    // -- Rows for what is stored

    static constexpr short noOrYes = 15112, marked = 15122;  // pick lists
    static constexpr short computedUsage = 6, storedUsage = 14;

    static Field Active(short field) { return NameHeaderFields::Hidden(field); }
    static Field Created(short field) {
        constexpr int label = 35;
        DictEntryTag entry = NameHeaderFields::Created(field);
        entry.label = label;
        return entry;
    }
    static Field Modified(short field) { return NameHeaderFields::Modified(field); }
    static Field DbModified(short field);
    static Field ToBeDeleted(short field) { return NameHeaderFields::ToBeDeleted(field); }
    Field Self(short field, DictLabel label) const;
    static Field Name(short field, short usage);
    static Field Imported(short field);
    static Field Attach(short field);
    static Field Notes(short field);
    static Field NotesIcon(short field);
    // Without a width it is that of the longest text.
    static Field Text(short field, DictLabel label, DictPlace at, short width = 0,
                      short usage = storedUsage);
    static Field Stored(short field, DictLabel label, DictDataTypeType type, DictPlace at);
    static Field Flag(short field, DictLabel label, DictPlace at);
    static Field Element(short field, DictLabel label, DictPlace at, short dictionary);
    // Salutation, first, middle and last name, from that field on; and the company before them.
    static Fields PersonName(short field);
    static Fields Person(short field);
    // The five lines, with fields and labels that follow each other.
    static Fields AddressLines(short field, int label, short width, short usage);
    // A field for each label of the contact rows.
    static Fields Contacts(const short (&fields)[contactLabelCount], bool hasShortLabels = false);

    // -- Rows for what is computed

    enum Balance : int {
        ownBalance = 0,
        withJobs = 1,
        inHomeCurrency = 2,
        negated = 4,
        forEveryone = 8,  // whatever the user's rights
        unlessDeleted = 16,
        rawOnlyByFlag = 32,  // the raw format doesn't count
        owed = 64,           // see AppendOwed
    };
    // What is owed to a vendor is kept negative. People read it without the sign, as in the form.
    static void AppendOwed(const BalType& amount, const CCurrency& currency, long flags,
                           DictDefFormatType format, Bucket* bucket);
    // `kind` combines those.
    static Field Amount(short field, DictLabel label, int kind);
    static Field Currency(short field);
    static Field Computed(short field, DictLabel label, short width, Render render,
                          short usage = computedUsage);

    enum Block { billTo, shipTo };
    enum Part { street1, street2, city, state, zip, country };
    static Field WholeAddress(short field, DictLabel label, Block block,
                              SkipAddressLineType skip = skipNoLine);
    static Field AddressPart(short field, DictLabel label, Block block, Part part);
    // Of an employee, whose first line is no street; as stored, also with a record in hand.
    static Field StoredStreet(short field, DictLabel label, Part part);
    static Fields ShipToLines(short field, int label);

  private:
    static void AppendPart(const Request& asked, Block block, Part part);

    Fields m_computed;
};

class ElNameComponent final : public NameComponent {
  public:
    ElNameComponent() : NameComponent(NameDictionary::names, 9, 7) {}

  private:
    std::vector<Fields> GetTable() override;
};

class ElCustComponent final : public NameComponent {
  public:
    ElCustComponent() : NameComponent(NameDictionary::customers, 64, 11) {}
    bool FitsCompany() const override;

  private:
    std::vector<Fields> GetTable() override;
    // A job has the taxes and the terms of its customer.
    Field OfCustomer(const Field& stored);
    void AppendOverdueIcon(const Request& asked);

    // For what is overdue, and for what will soon be. Each is loaded when it is first needed.
    std::unique_ptr<Bitmap> m_icons[2];
};

class ElVendComponent final : public NameComponent {
  public:
    ElVendComponent() : NameComponent(NameDictionary::vendors, 68, 12) {}
    bool FitsCompany() const override;

  private:
    std::vector<Fields> GetTable() override;
};

class ElEmpComponent final : public NameComponent {
  public:
    ElEmpComponent() : NameComponent(NameDictionary::employees, 62, 10) {}

  private:
    std::vector<Fields> GetTable() override;
};

class ElOtherComponent final : public NameComponent {
  public:
    ElOtherComponent() : NameComponent(NameDictionary::others, 34, 6) {}

  private:
    std::vector<Fields> GetTable() override;
};

template <short dictionary>
class NameCustomFieldsComponent final : public ElCustomFieldsComponent {
    using Record = NameFields;

  public:
    NameCustomFieldsComponent()
        : ElCustomFieldsComponent(dictionary, GetNameListPtr(), dictionary - NameDictionary::names,
                                  DICT_RECORD(custFields), CName::customFieldCount) {}
};
using ElCustomFieldsCustComponent = NameCustomFieldsComponent<NameDictionary::customers>;
using ElCustomFieldsVendComponent = NameCustomFieldsComponent<NameDictionary::vendors>;
using ElCustomFieldsEmpComponent = NameCustomFieldsComponent<NameDictionary::employees>;
