// The dialog in which a vendor's bank account is entered. It works on a record of its own, which
// reaches the vendor only after OK, and after the payroll service has agreed to other bank data.
#pragma once

#include "lists/names/el_cname_record.h"
#include "platform/formsmith/dialog.h"

class CName;

namespace DirectDepositForm {
inline constexpr short form = 32001;
enum Object : short {
    useBox = 32002,
    bankField = 32003,
    routingField = 32004,
    accountField = 32005,
    typeField = 32006,
    confirmationBox = 32011,
    emailField = 32019,
    certification = 32020,
};
}  // namespace DirectDepositForm

struct EditVendorDirDepTag {
    // True as well when it can't be told.
    bool HasPendingTransactions() const;

    char vendorName[sizeof(NameFields::name)] = {};
    char email[sizeof(NameFields::email)] = {};
    // As it is edited, and as it was when the form opened.
    VendorDirectDepositAccount account, opening;
    bool isAccepted = false;
    bool isEdited = false;
};

// The vendor has its write lock, and is saved by the caller.
void EditVendorDirectDeposit(CName* vendor);

// Leads to the first entry that is wrong, and says why. The account number loses its blanks.
bool CheckVendorDirectDepositEditForm(EditVendorDirDepTag* entered, FormMgrTag* form);
void UpdateVendorDirectDepositFormObjects(const EditVendorDirDepTag* entered, FormWinTag* form);
