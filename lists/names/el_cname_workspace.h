// What a name holds only while it is edited or saved. Only the name's own code includes this.
#pragma once

#include <cstring>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "lists/names/el_cname.h"
#include "platform/rollbook/element_options.h"
#include "platform/rollbook/list_locks.h"
#include "platform/wagetools/payroll_lock.h"

struct CName::Workspace {
    ~Workspace() { Util::Ops::Verify(!parentRootWriteLock, "m_pParentRootWriteLock == NULL"); }

    OVPLock payrollFeature;
    // A job changes the ship-to addresses of the customer at its top under that one's lock.
    std::unique_ptr<EdListWriteLockList> parentRootWriteLock;
    // What has become of the ship-to addresses that came along to another customer.
    ShipToAddresses::Ids broughtShipTos;

    // What is locked for the work after the write: the accounts of an opening balance and of a tax
    // agency, the tax items that follow such an account, the list that gets a new sales rep.
    std::vector<std::shared_ptr<CAccnt>> accounts;
    std::vector<std::shared_ptr<CItem>> salesTaxItems;
    std::optional<BlockingListLock> salesRepList;
    bool holdsOwnLock = false;

    // What FinishSeparateEdit has taken out of a new name's record, and what it completes, as a
    // person had left it and as it was saved.
    struct Finished {
        struct Balance {
            BalType balance, homeBalance;
        };
        std::optional<Balance> opening;
        struct Fields {
            EmployeeData employee;
            AddressBlock address = {};
            decltype(NameFields::nameOnCheck) nameOnCheck = {};
            std::int32_t customerType = 0, vendorType = 0;

            explicit Fields(const NameType& record)
                : employee(record.employee),
                  customerType(record.customerType),
                  vendorType(record.vendorType) {
                std::memcpy(address, record.addr, sizeof address);
                std::memcpy(nameOnCheck, record.nameOnCheck, sizeof nameOnCheck);
            }
            Fields() = default;
            void PutInto(NameType& record) const {
                record.employee = employee;
                record.customerType = customerType;
                record.vendorType = vendorType;
                std::memcpy(record.addr, address, sizeof address);
                std::memcpy(record.nameOnCheck, nameOnCheck, sizeof nameOnCheck);
            }
        } entered, completed;
        bool usedEmployeeTemplate = false;
    };
    GivenToSaves<Finished> finished;
    bool usedEmployeeTemplate = false;
    // What another currency has emptied, and its own brings back.
    struct {
        bool creditLimit = false, priceLevel = false;
    } lostToCurrency;
    // Once a merge has been confirmed.
    bool givesTaxNumber = false;
    std::pair<int, std::string> chosenParent;  // with the name that it had then
    // The one that an exchange rate was given for.
    std::pair<int, int> currencyOfRate;  // with the opening of the company file that has it

    // By the number of the custom field; the last one is for tables.
    std::shared_ptr<CustomFieldComboBox> customFieldCombos[customFieldCount + 1];
};

// What is owed in a foreign currency has an account of its own, which the save has made before it
// began to write. If that failed, a full disk may have got room again since.
Util::Status CheckAccountForDebts(const CName& name);
// The setters have asked this, but an undo goes past them, and others may have worked since.
ResultCode CheckCurrencyStillFits(const CName& name, const CName* old);
