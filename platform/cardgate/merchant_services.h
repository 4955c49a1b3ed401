// Which services for taking card payments the user has. The application says it when it knows.
#pragma once

class CAbstractEdListElement;
class EdListTag;
class FormWinTag;

// For whoever talks to the service, which keeps a copy of each customer's card.
struct CNotifyDataCardSaved {
    const CAbstractEdListElement* m_customer;
    FormWinTag* m_form;
};

struct CreditCardPayment {
    // After a name was saved in its form. Without a merchant account or a card it does nothing.
    static void MaybeGoOnlineToSaveSensitiveCreditCardData(const EdListTag* list,
                                                           const CAbstractEdListElement* customer,
                                                           FormWinTag* form);

    static bool UserHasMerchantAccount() { return hasMerchantAccount; }
    // For taking payments online.
    static bool UserHasSPA() { return hasSPA; }
    static bool UserHasTerminalDownload() { return hasTerminalDownload; }

    inline static bool hasMerchantAccount = false;
    inline static bool hasSPA = false;
    inline static bool hasTerminalDownload = false;
};
