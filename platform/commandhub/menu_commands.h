// The numbers of the application's menu commands. Menus list them with their texts (menu.h).
#pragma once

// Numbers that join a menu's resource to the code acting on it: MenuInfo reads them from the
// resource's items, and its methods and GlueEnableMenuItem look items up by them. A number changed
// here must change in the resources too, or its item is no longer found and stays disabled. 0 is
// taken by the lines that part items. Numbers in ItemMenuCommandId must differ from these wherever
// both serve one menu.
enum MenuCommandId : int {
    // What every list offers.
    menuNew = 133,
    menuEdit = 129,
    menuDelete = 135,
    menuUse = 125,  // in the menu bar
    // OfferImport puts a missing import item right behind this one, or at the end of a menu that
    // lacks it.
    menuUseFromPopup = 5001,
    menuDuplicate = 5111,
    menuMakeInactive = 513,
    menuShowInactive = 195,
    // SetPopElfReportsMenuState enables this for a valid element that has reports.
    menuReport = 315,
    menuPrintElement = 311,
    menuPrintList = 595,
    menuImport = 1871,
    menuAttach = 5207,

    // The forms of transactions.
    menuInvoice = 165,
    menuReceivePayment = 167,
    menuDeposit = 169,
    menuSalesReceipt = 171,
    menuCheck = 177,
    menuCreditCardCharge = 179,
    menuJournalEntry = 181,
    menuCreditMemo = 235,
    menuPurchaseOrder = 407,
    menuTransfer = 563,
    menuSalesOrder = 1565,
    menuBuildAssembly = 1645,

    // Accounts.
    menuReconcile = 183,
    menuRegister = 185,
    menuPrintChecks = 215,
    menuPrintInvoices = 217,
    menuPrintCreditMemos = 463,
    menuMissingChecks = 289,
    menuWorkingTrialBalance = 1929,
    menuCheckReorder = 1961,
    menuAddSubaccount = 2301,

    // Names.
    menuNotepad = 139,
    menuBill = 173,
    menuPayBills = 175,
    menuStatements = 219,
    menuBillForItems = 409,
    menuItemsWithBill = 413,
    menuItemReceipt = 417,
    menuFinanceCharges = 421,
    menuChangeNameTypes = 429,
    menuStatementCharges = 503,
    menuCustomerManagerOnline = 2553,
    menuAddJob = 5003,
    menuOpenBalance = 5007,
    menuPayrollPreferences = 5027,
    menuEditCustomers = 5209,
    menuEditVendors = 5211,

    // Form templates.
    menuDuplicateTemplate = 5019,
    menuImportTemplate = 5021,
    menuExportTemplate = 5023,
    menuOpenForm = 5025,
    menuDownloadTemplates = 5059,
    menuCreateFormDesign = 2693,
    menuUploadTemplates = 2719,

    // Other lists.
    menuPaySalesTax = 395,
    menuAdjustSalesTax = 1095,
    menuPrintNote = 1633,
    menuChangeDone = 5011,
    menuEnterMileage = 1867,
    menuDownloadRates = 5183,
};
