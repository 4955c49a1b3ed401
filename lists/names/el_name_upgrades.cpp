// Bringing the names of older company files up to date. One table tells the fields of the stored
// record and the file versions that have them; what else has changed is mended after unpacking, and
// what needs the other lists once those are loaded.
#include "lists/names/el_name_upgrades.h"

#include <map>
#include <set>

#include "lists/names/el_name_list.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/session.h"
#include "platform/versionsmith/conversion_texts.h"
#include "platform/wagelink/payroll_service.h"
#include "platform/wageworks/stored_dictionary.h"
#include "platform/wageworks/tax_table.h"

using namespace OvEnumerations;

namespace {

// From this version on a record is packed as the list's own layout says.
constexpr int currentVersion = 300;
// The first file version whose names already carry their own tax codes is 239. The later pass,
// once the other lists are loaded, changes records only up to this version.
constexpr int lastWithoutTaxCodes = 238;

using Field = OVDataDict;

// One row says where a field is unpacked to and which file versions pack it. The order of the rows
// is the order of the fields in the packed record, so a row that is moved, or a wrong version in
// it, shifts what is read for all fields behind it. A field that changed its form has one row for
// each form, with ranges that meet but don't overlap: delCount is text up to version 11 and an
// integer from 12 on.
struct StoredField {
    Field field;
    // The first version with it. Zero stands for a field that was there from the start.
    int since = 0;
    int until = currentVersion;  // the first version without it
};

// Counted from the start of NameType, yet used on a StoredName. That works because the name is the
// first member there; what lies behind it, like taxable, needs its offset in StoredName.
#define AT(member) offsetof(NameType, member)
// The size comes from the member itself, so a longer array in NameType also changes how older
// files are read.
#define TEXT(member) \
    { Field::text, sizeof(NameType::member), AT(member) }
#define LINE(number) \
    { Field::text, sizeof(AddressLine), AT(addr) + (number) * sizeof(AddressLine) }
// clang-format off
constexpr StoredField fields[] = {
    {TEXT(name)},
    {{Field::beginFlags}},
    {{.kind = Field::bits, .size = 3, .offset = AT(type), .memberSize = sizeof(NameType::type)}},
    {{Field::bits, 4, AT(subLevel)}},
    {{Field::flag, 1, offsetof(StoredName, taxable)}},
    {{Field::flag, 1, AT(is1099Vendor)}},
    {{Field::flag, 1, AT(hasNotes)}, 7},
    {{Field::flag, 1, AT(deleted)}, 19},
    {{Field::flag, 1, AT(hidden)}, 19},
    {{Field::flag, 1, AT(wasImported)}, 94},
    {{Field::flag, 1, AT(toBeDeleted)}, 170},
    {{Field::endFlags}},
    {{Field::element, EL_NAME, AT(parent)}},
    {{Field::text, 1, AT(delCount)}, 0, 12},
    {{Field::integer16, 0, AT(delCount)}, 12},
    {{Field::amount6, 0, AT(endingBal)}},
    {{Field::amount6, 0, AT(creditLimit)}},
    {LINE(0)}, {LINE(1)}, {LINE(2)}, {LINE(3)}, {LINE(4)},
    {TEXT(tel1)}, {TEXT(tel2)}, {TEXT(contact1)}, {TEXT(taxID)}, {TEXT(resaleNum)},
    {TEXT(noteOrAccNum)}, {TEXT(nameOnCheck)}, {TEXT(initials)},
    {{Field::integer32, EL_TERM, AT(terms)}},
    {{Field::integer32, EL_CUSTOMER_TYPE, AT(customerType)}},
    {{Field::integer32, EL_VENDOR_TYPE, AT(vendorType)}},
    {{Field::integer32, EL_ITEM, AT(taxItem)}},
    {TEXT(first), 9}, {TEXT(mi), 9}, {TEXT(last), 9}, {TEXT(salutation), 9}, {TEXT(companyName), 9},
    {TEXT(faxNum), 9}, {TEXT(contact2), 9},
    {TEXT(jobDescription), 12},
    {{Field::integer16, 0, AT(jobStatus)}, 12},
    {{Field::oldDate, 0, AT(jobStart)}, 12, 111},
    {{Field::oldDate, 0, AT(jobProjectedEnd)}, 12, 111},
    {{Field::oldDate, 0, AT(jobEnd)}, 12, 111},
    {{Field::date, 0, AT(jobStart)}, 111},
    {{Field::date, 0, AT(jobProjectedEnd)}, 111},
    {{Field::date, 0, AT(jobEnd)}, 111},
    {{Field::integer32, 0, AT(jobType)}, 12},
    {{Field::amount6, 0, AT(estimateTotal)}, 12},
    {{Field::created, 0, AT(timeStamp)}, 19},
    {{Field::modified, 0, AT(modTimeStamp)}, 19},
    {TEXT(city), 42}, {TEXT(state), 42}, {TEXT(zip), 42},
    {{Field::integer32, EL_SALES_REP, AT(salesRep)}, 65},
    {{Field::date, 0, AT(firstOpenDate)}, 84},
    {TEXT(email), 100},
    {{Field::integer32, EL_PAYMETH, AT(paymentMethod)}, 151},
    {{Field::integer32, EL_PRICE_LEVEL, AT(priceLevel)}, 151},
    {TEXT(cellularNum), 169}, {TEXT(pagerNum), 169}, {TEXT(pagerPIN), 169},
    {{Field::date, 0, AT(dob)}, 169},
    {{Field::integer32, EL_SALES_TAX_CODE, AT(salesTaxCode)}, 170},
};
// clang-format on
#undef LINE
#undef TEXT
#undef AT

// It follows the record of an employee.
void AddEmployeeBlock(std::vector<Field>& layout) {
    using Block = StoredName::Employee;
    using PayItem = StoredName::PayItem;
    using LocalTax = StoredName::LocalTax;
    // Callers give offsets within the employee block, and the block's own place in StoredName is
    // added here.
    const auto add = [&](Field::Kind kind, std::size_t offset, std::size_t size = 0) {
        layout.push_back({kind, static_cast<std::int16_t>(size),
                          static_cast<std::int32_t>(offsetof(StoredName, employee) + offset)});
    };
    // Walks an array of pay items by bytes and adds three entries for each: the eight earnings
    // make 24 entries, the twelve custom items 36.
    const auto addItems = [&](std::size_t first, std::size_t size) {
        for (std::size_t at = first; at < first + size; at += sizeof(PayItem)) {
            add(Field::integer32, at + offsetof(PayItem, payItem));
            add(Field::amount, at + offsetof(PayItem, amount));
            add(Field::amount, at + offsetof(PayItem, limit));
        }
    };
    // One layout serves names of all types, but the block follows only the record of an employee.
    // So this entry has to stand between the fields of every name and those of the block.
    layout.push_back({Field::mayEnd});
    add(Field::integer32, offsetof(Block, payPeriod));
    add(Field::date, offsetof(Block, hireDate));
    add(Field::date, offsetof(Block, releaseDate));
    add(Field::integer16, offsetof(Block, stateLived));
    add(Field::integer16, offsetof(Block, stateWorked));
    add(Field::text, offsetof(Block, stateText), sizeof(Block::stateText));
    addItems(offsetof(Block, earnings), sizeof(Block::earnings));
    addItems(offsetof(Block, customItems), sizeof(Block::customItems));
    // Each of the three local taxes is packed as a whole before the next one begins, so the loop
    // can't be split by field.
    for (std::size_t at = 0; at < sizeof(Block::localTaxes); at += sizeof(LocalTax)) {
        const std::size_t tax = offsetof(Block, localTaxes) + at;
        add(Field::integer32, tax + offsetof(LocalTax, payItem));
        add(Field::integer16, tax + offsetof(LocalTax, locality));
        add(Field::text, tax + offsetof(LocalTax, text), sizeof(LocalTax::text));
    }
    add(Field::integer16, offsetof(Block, serviceID));
    add(Field::flag, offsetof(Block, toSend), 1);
}

// Turns the block with its fixed number of places into the lists of today's payroll data. Entries
// are appended, and the payroll data has to exist already.
void ConvertEmployee(const StoredName::Employee& old, int version, EmpType& payroll) {
    // Files up to version 165 have their localities converted; from 166 on the number is taken as
    // it stands.
    constexpr int firstWithLaws = 166, otherLocalTax = 1;
    payroll.payPeriod = static_cast<decltype(payroll.payPeriod)>(old.payPeriod);
    payroll.hireDate = old.hireDate;
    payroll.releaseDate = old.releaseDate;
    payroll.stateLived = static_cast<StateType>(old.stateLived);
    payroll.stateWorked = static_cast<StateType>(old.stateWorked);
    StoreText(payroll.stateMisc[0], old.stateText);
    const auto take = [](const auto& from, std::vector<CEmpPayItem>& to) {
        for (const StoredName::PayItem& entry : from) {
            // A place without a pay item is unused. Items 5, 0 and 9 become two entries, 5 and 9,
            // in their old order.
            if (entry.payItem == 0) continue;
            CEmpPayItem& item = to.emplace_back();
            item.payItem = entry.payItem;
            item.amount = entry.amount;
            item.limit = entry.limit;
        }
    };
    take(old.earnings, payroll.earnings);
    take(old.customItems, payroll.customItems);
    for (const StoredName::LocalTax& entry : old.localTaxes) {
        if (entry.payItem == 0) continue;
        CEmpLocalPayItem& tax = payroll.localItems.emplace_back();
        tax.payItem = entry.payItem;
        tax.locality = version < firstWithLaws ? ConvertLocality(entry.locality) : entry.locality;
        // The one text was the name of a tax that the tables don't know, and else a setting.
        if (IsLocalTaxLocality(tax.locality)) {
            StoreText(tax.w2Name,
                      *entry.text ? entry.text : GetEmployeeConversionText(otherLocalTax).c_str());
        } else {
            StoreText(tax.misc[0], entry.text);
        }
    }
    // For older files the two fields are taken over only while the assisted service is active;
    // otherwise the payroll data keeps what it had. A file of the current version isn't asked
    // about the service.
    if (version >= currentVersion ||
        PSTestServiceStatus(PayrollService::assisted, PayrollService::isActive)) {
        payroll.payrollServiceID = old.serviceID;
        payroll.toSend = old.toSend;
    }
}

// The fields that have a contact label have its value too.
void FillContactValues(NameType& record) {
    // The labels count from 1 and the values from 0, hence the step back by one. All five fields
    // must have been unpacked before.
    for (const auto& [label, text] :
         {std::pair<ContactLabel, const char*>{contactPhone, record.tel1},
          {contactAltPhone, record.tel2},
          {contactFax, record.faxNum},
          {contactMobile, record.cellularNum},
          {contactEmail, record.email}}) {
        StoreText(record.contactValues[label - 1], text);
    }
}

// Today's record has no place for that flag, which waits here until the tax codes are loaded.
std::set<int> formerlyTaxable;

// Works in two passes. UpdateRecord unpacks, mends and repacks one record at a time, and notes its
// parent and an employee's data; UpdateDone then goes through these notes, because the root of a
// name can be found only when the parents of all are known.
class CNameUpdateManager final : public EdListUpdateManager {
  public:
    CNameUpdateManager(UpdateInfoTag* info, IDBManager* file, DBMgr::DMTransaction* transaction)
        : EdListUpdateManager(GetNameListPtr(), info, currentVersion, file, transaction),
          m_layout(GetStoredNameLayout(info->fileVersion)) {
        // The set outlives this object, and record numbers of a file updated earlier would mean
        // other names here.
        formerlyTaxable.clear();
    }

    // The same buffer brings the old record and takes the new one, with its length. A record that
    // can't be unpacked, or whose type is none of the known ones, is reported as failed.
    ELUpdateActionTag UpdateRecord(void* stored, unsigned short* length, int recNum) override {
        // Fields that the file's version doesn't have aren't in the layout and keep the initial
        // values they get here.
        const auto old = std::make_unique<StoredName>();
        NameType& record = old->name;
        if (!CompressedRecordBuffer(m_file, old.get(), {m_layout.data(), sizeof *old}, sizeof *old)
                 .DecompressBuffer(stored, *length) ||
            record.type < NAME_CUSTOMER || record.type > NAME_OTHER) {
            return updateFailed;
        }
        // Unpacking wrote the type straight into memory, past the setter, which therefore runs
        // now, before the employee's data is used.
        record.SetType(record.type);
        if (GetFileVersion() < currentVersion) Mend(record, recNum);
        // Has to be noted by record number, since only the NameType part is kept below.
        if (old->taxable) formerlyTaxable.insert(recNum);
        if (record.type == NAME_EMPLOYEE) {
            ConvertEmployee(old->employee, GetFileVersion(), *record.employee.payroll);
            // In a migration nothing is noted, so UpdateDone then handles only names that have a
            // parent.
            if (!IsMigration()) m_employees[recNum] = record.employee;
        }
        if (IsMigration()) record.toBeDeleted = 0;
        m_parents[recNum] = record.parent.GetRecNum();
        return KeepRecord(&record, recNum, record.delCount, true, stored, length);
    }

    // What a packed record can't carry, and what depends on other records.
    void UpdateDone() override {
        RecordTable& table = *m_list->GetCache()->GetTable();
        for (const auto& [recNum, parent] : m_parents) {
            const auto employee = m_employees.find(recNum);
            // A name at the top that is no employee is complete already. An employee at the top
            // goes on with parent 0, for which FindRoot gives 0 back.
            if (parent == 0 && employee == m_employees.end()) continue;
            const auto record = std::make_unique<NameType>();
            std::int64_t change = 0;
            // A failed read is acted on only below: what is set in between touches just the copy
            // in memory, and the update is skipped.
            Util::Status status = table.Read(recNum, record.get(), change);
            record->parentRootRecNum = FindRoot(parent);
            if (employee != m_employees.end()) record->employee = employee->second;
            if (status.Succeeded()) status = table.Update(recNum, record.get(), change);
            // The first failure dooms the whole database operation, and the remaining names aren't
            // tried.
            if (status.Failed()) return m_file->GetDatabase().Doom(status);
        }
    }

  private:
    // Called for files older than the current version only. The order counts: whether a name is
    // deleted must be settled before its times are mended, and the mark must be gone from the name
    // before it is split.
    void Mend(NameType& record, int recNum) const {
        const int version = GetFileVersion();
        // Such files marked a deleted name in its first character and had no flag for it. The flag
        // is set from the mark, and the name is then emptied.
        if (version <= LastVersion::withMarkedNames) {
            record.deleted = record.name[0] == deletedMark;
            if (record.deleted) record.name[0] = 0;
        }
        // The parts of a name are stored from version 9 on, so up to 8 an employee's have to be
        // won from the full name.
        if (version <= 8 && record.type == NAME_EMPLOYEE) {
            NameSplit(record.name, record.first, record.mi, record.last);
        }
        if (version <= LastVersion::withoutTimes && !record.deleted) {
            MendTimes(record.timeStamp, record.modTimeStamp);
            record.hidden = 0;
        }
        FillContactValues(record);
        // These versions knew one currency.
        record.endingBalHome = record.endingBal;
    }

    // In a damaged file the way up may have no end.
    int FindRoot(int recNum) const {
        // With 7 below 5 and 5 below 2, a start at 7 goes to 5, then to 2, which has no parent and
        // is the root. The number of steps is limited, so that two names that are each other's
        // parent can't keep the loop going.
        for (unsigned level = 0; level < EdListItemHdrTag::subLevel; ++level) {
            const auto found = m_parents.find(recNum);
            if (found == m_parents.end() || found->second == 0) break;
            recNum = found->second;
        }
        return recNum;
    }

    // Made once, because all records of a file are packed alike.
    const std::vector<Field> m_layout;
    // The parent of each record, 0 for none.
    std::map<int, int> m_parents;
    std::map<int, EmployeeData> m_employees;
};

// Replaces the old taxable flag by a tax code. It relies on the set that CNameUpdateManager filled
// for the same file, and on default codes that can be looked up only now.
class CNameUpdatePostLoadManager final : public EdListUpdatePostLoadManager {
  public:
    using EdListUpdatePostLoadManager::EdListUpdatePostLoadManager;

    ELUpdateActionTag UpdateRecord(void* stored, int recNum) override {
        if (GetFileVersion() > lastWithoutTaxCodes) return updateUnchanged;
        auto& record = *static_cast<NameType*>(stored);
        const PrefsTag& preferences = *PrefGetPrefHandleRef();
        // This also drops what files from version 170 to 238 have stored in the field.
        record.salesTaxCode = 0;
        // Customers with a tax item, and names of other types, stay without a code. Of two
        // customers without one, the one in the set gets the default taxable code and the other
        // the nontaxable one.
        if (record.type == NAME_CUSTOMER && record.taxItem <= 0) {
            record.salesTaxCode = formerlyTaxable.contains(recNum)
                                      ? preferences.GetDefaultTaxableCode().GetRecNum()
                                      : preferences.GetDefaultNontaxableCode().GetRecNum();
        }
        return updateChanged;
    }

    void FinishUpdate() override {
        constexpr int firstSorted = 42;
        constexpr struct {
            int dictionary, number;
        } components[] = {{2, 9}, {3, 64}, {4, 68}, {5, 62}, {6, 34}, {17, 2}};
        // All records have been through UpdateRecord by now, and nothing else reads the set.
        formerlyTaxable.clear();
        if (GetFileVersion() < firstSorted) {
            for (const short view : {vendorView, employeeView, otherNameView}) ResortNameView(view);
        }
        // Must come after the sorting, which depends on another version.
        if (GetFileVersion() > LastVersion::withStoredComponents) return;
        for (const auto& [dictionary, number] : components) {
            ElDictRemoveComponentFromDisk(dictionary, 1, number);
        }
        ElEmpDictRemoveComponentFromDisk();
    }
};

}  // namespace

// For version 100 the table gives the e-mail, which came with that version, but not the mobile
// number of 169, and the job dates in their old form, which ended before 111.
std::vector<OVDataDict> GetStoredNameLayout(int version) {
    std::vector<Field> layout;
    // No row of the table reaches version 300, so for such a file the loop below adds nothing to
    // the list's own layout.
    if (version >= currentVersion) layout.assign(nameList.layout->begin(), nameList.layout->end());
    for (const StoredField& stored : fields) {
        if (version >= stored.since && version < stored.until) layout.push_back(stored.field);
    }
    AddEmployeeBlock(layout);
    layout.emplace_back();
    return layout;
}

// Has to run before NameUpdateAfterLoad, which reads the taxable flags collected here.
std::int64_t NameUpdateData(UpdateInfoTag* info, IDBManager* file,
                            DBMgr::DMTransactionHelper* transaction) {
    return CNameUpdateManager(info, file, transaction).UpdateData();
}

std::int64_t NameUpdateAfterLoad(UpdateInfoTag* info) {
    return CNameUpdatePostLoadManager(GetNameListPtr(), info, lastWithoutTaxCodes,
                                      LastVersion::withStoredComponents, true)
        .UpdateData();
}

// No order is kept in the file: the list sorts itself anew when it is next asked.
void ResortNameView(short view) {
    EdListTag* list = GetNameListPtr();
    if (view != allNames) {
        // A view without names has nothing to sort, and the index is left alone too.
        if (EdListGetTot(list, view) < 1) return;
        // A failure is only logged, and the index is saved all the same.
        PrefsChange([=](PrefsTag&) { list->Send(ELMSG_SAVE_VIEW_PREF, view, 0); }).LogFailure();
    }
    EdListSaveIndex(list, true);
}
