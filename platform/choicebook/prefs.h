// The preferences of the open company file. Each is a named value in the file; a preference that
// was never set has the value of a new company.
//
// To change preferences, use PrefsChange.
#pragma once

#include <functional>
#include <map>
#include <set>
#include <span>
#include <string>
#include <string_view>

#include "platform/basekit/status.h"
#include "platform/rollbook/element_ref.h"

class PrefsTag {
  public:
    bool GetSalesTaxEnabled() const { return GetNumber("SalesTaxEnabled") != 0; }
    void SetSalesTaxEnabled(bool on) { SetNumber("SalesTaxEnabled", on); }
    // Whether the company's country taxes sales and purchases, each with items of its own.
    bool GetExtendedTaxModel() const { return GetNumber("ExtendedTaxModel") != 0; }
    void SetExtendedTaxModel(bool on) { SetNumber("ExtendedTaxModel", on); }
    bool GetMarkNewEmpAsRep() const { return GetNumber("MarkNewEmpAsRep") != 0; }
    void SetMarkNewEmpAsRep(bool on) { SetNumber("MarkNewEmpAsRep", on); }
    bool GetUseClasses() const { return GetNumber("UseClasses") != 0; }
    void SetUseClasses(bool on) { SetNumber("UseClasses", on); }

    // Whether transactions get classes, accounts keep one for them, and a missing one is asked for.
    bool GetAssignClasses() const { return GetNumber("AssignClasses") != 0; }
    void SetAssignClasses(bool on) { SetNumber("AssignClasses", on); }
    // Classes go with something else than accounts.
    bool GetAssignClassesSpec() const { return GetNumber("AssignClassesSpec") != 0; }
    void SetAssignClassesSpec(bool on) { SetNumber("AssignClassesSpec", on); }
    bool GetPromptClasses() const { return GetNumber("PromptClasses") != 0; }
    void SetPromptClasses(bool on) { SetNumber("PromptClasses", on); }

    // The income-tax form that the company files; 9990 for none.
    short GetIncomeTaxForm() const { return static_cast<short>(GetNumber("IncomeTaxForm", 9990)); }
    void SetIncomeTaxForm(short form) { SetNumber("IncomeTaxForm", form); }
    // 0 for the home country of the product.
    int GetCountry() const { return GetNumber("Country"); }
    void SetCountry(int country) { SetNumber("Country", country); }
    // The industry whose usual accounts the company began with; 0 for none.
    int GetStarterIndustryID() const { return GetNumber("StarterIndustryID", 1); }
    void SetStarterIndustryID(int industry) { SetNumber("StarterIndustryID", industry); }
    int GetBusinessType() const { return GetNumber("BusinessType"); }
    void SetBusinessType(int type) { SetNumber("BusinessType", type); }

    // Accounts: whether they have numbers, and what the windows show of them.
    bool GetUseANumbers() const { return GetNumber("UseANumbers") != 0; }
    void SetUseANumbers(bool on) { SetNumber("UseANumbers", on); }
    bool GetShowLowestSub() const { return GetNumber("ShowLowestSub") != 0; }
    void SetShowLowestSub(bool on) { SetNumber("ShowLowestSub", on); }
    bool GetRequireAccnts() const { return GetNumber("RequireAccnts", 1) != 0; }
    void SetRequireAccnts(bool on) { SetNumber("RequireAccnts", on); }
    bool GetTrackReimbAccnts() const { return GetNumber("TrackReimbAccnts") != 0; }
    void SetTrackReimbAccnts(bool on) { SetNumber("TrackReimbAccnts", on); }
    int GetAccntList() const { return GetNumber("AccntList", 1); }
    void SetAccntList(int view) { SetNumber("AccntList", view); }
    bool GetAutoDiscInPayBills() const { return GetNumber("AutoDiscInPayBills") != 0; }
    void SetAutoDiscInPayBills(bool on) { SetNumber("AutoDiscInPayBills", on); }
    bool GetEnhancedReceiving() const { return GetNumber("EnhancedReceiving") != 0; }
    void SetEnhancedReceiving(bool on) { SetNumber("EnhancedReceiving", on); }

    bool GetUsePayroll() const { return GetNumber("UsePayroll") != 0; }
    void SetUsePayroll(bool on) { SetNumber("UsePayroll", on); }
    bool GetTrackTime() const { return GetNumber("TrackTime") != 0; }
    void SetTrackTime(bool on) { SetNumber("TrackTime", on); }

    // Accounts that the application uses by itself.
    static constexpr const char* accountRoles[] = {
        "InventoryAssetAccnt",  "PrePaymentAccnt",      "DefaultPurchDiscountAccnt",
        "CheckingAccnt",        "BillPaymentAccnt",     "PaySalesTaxAccnt",
        "DefaultDepositAccnt",  "ReceivePaymentsAccnt", "CashSaleAccnt",
        "PayrollAccnt",         "PayLiabilityAccnt",    "LiabilityRefundAccnt",
        "ServiceLiabilityAccnt"};
    // Those of payroll, by the kind of payment.
    static constexpr const char* payrollAccountRoles[] = {"PRWage", "PRWH", "PRTax"};
    static constexpr int payrollAccountSlots = 10;
    ElementRef GetInventoryAssetAccnt() const { return GetAccnt("InventoryAssetAccnt"); }
    ElementRef GetPrePaymentAccnt() const { return GetAccnt("PrePaymentAccnt"); }
    ElementRef GetDefaultPurchDiscountAccnt() const {
        return GetAccnt("DefaultPurchDiscountAccnt");
    }
    ElementRef GetAccnt(std::string_view role) const {
        return ElementRef(OvEnumerations::EL_ACCNT, GetNumber(role));
    }
    void SetAccnt(std::string_view role, const ElementRef& account) {
        SetNumber(role, account.GetRecNum());
    }

    // Transactions up to this day, as year, month and day in eight digits, are closed; 0 for none.
    int GetClosingDate() const { return GetNumber("ClosingDate"); }
    void SetClosingDate(int date) { SetNumber("ClosingDate", date); }
    bool GetUseMultiCurrency() const { return GetNumber("UseMultiCurrency") != 0; }
    void SetUseMultiCurrency(bool on) { SetNumber("UseMultiCurrency", on); }
    // Whether Enter moves on to the next field.
    bool GetCrIsTab() const { return GetNumber("CrIsTab") != 0; }
    void SetCrIsTab(bool on) { SetNumber("CrIsTab", on); }

    // How the windows of lists with levels show them: 1 as a tree, 0 all names in one row.
    int GetProjList() const { return GetNumber("ProjList", 1); }
    void SetProjList(int view) { SetNumber("ProjList", view); }
    int GetCTypeList() const { return GetNumber("CTypeList", 1); }
    void SetCTypeList(int view) { SetNumber("CTypeList", view); }
    int GetVTypeList() const { return GetNumber("VTypeList", 1); }
    void SetVTypeList(int view) { SetNumber("VTypeList", view); }

    // A preference that names a list element is not valid when none is chosen.
    ElementRef GetDefaultShipMeth() const {
        return GetElement(OvEnumerations::EL_SHIP, "DefaultShipMeth");
    }
    void SetDefaultShipMeth(const ElementRef& ship) { SetElement("DefaultShipMeth", ship); }
    ElementRef GetHomeCurrency() const {
        return GetElement(OvEnumerations::EL_CURRENCY, "HomeCurrency");
    }
    void SetHomeCurrency(const ElementRef& currency) { SetElement("HomeCurrency", currency); }

    // What the company keeps track of. RSB: the bins within a site. SOPOLink: which purchase order
    // an item on a sales order was ordered with.
    bool GetInventory() const { return GetNumber("Inventory") != 0; }
    void SetInventory(bool on) { SetNumber("Inventory", on); }
    bool GetSalesOrderEnableFlag() const { return GetNumber("SalesOrderEnableFlag") != 0; }
    void SetSalesOrderEnableFlag(bool on) { SetNumber("SalesOrderEnableFlag", on); }
    bool GetMultiSite() const { return GetNumber("MultiSite") != 0; }
    void SetMultiSite(bool on) { SetNumber("MultiSite", on); }
    bool GetRSB() const { return GetNumber("RSB") != 0; }
    void SetRSB(bool on) { SetNumber("RSB", on); }
    bool GetSerialNumberTracking() const { return GetNumber("SerialNumberTracking") != 0; }
    void SetSerialNumberTracking(bool on) { SetNumber("SerialNumberTracking", on); }
    bool GetLotNumberTracking() const { return GetNumber("LotNumberTracking") != 0; }
    void SetLotNumberTracking(bool on) { SetNumber("LotNumberTracking", on); }
    bool IsSOPOLinkFeatureEnabled() const { return GetNumber("SOPOLinkFeature") != 0; }
    void EnableSOPOLinkFeature(bool on) { SetNumber("SOPOLinkFeature", on); }
    // 0 without units of measure.
    int GetUoMFeature() const { return GetNumber("UoMFeature"); }
    void SetUoMFeature(int kind) { SetNumber("UoMFeature", kind); }

    // The templates that forms start with.
    ElementRef GetInvoiceStyle() const { return GetStyle("InvoiceStyle"); }
    void SetInvoiceStyle(const ElementRef& style) { SetElement("InvoiceStyle", style); }
    ElementRef GetProgressInvoiceStyle() const { return GetStyle("ProgressInvoiceStyle"); }
    void SetProgressInvoiceStyle(const ElementRef& style) {
        SetElement("ProgressInvoiceStyle", style);
    }
    ElementRef GetSOInvoiceStyle() const { return GetStyle("SOInvoiceStyle"); }
    void SetSOInvoiceStyle(const ElementRef& style) { SetElement("SOInvoiceStyle", style); }
    ElementRef GetSOsInvoiceStyle() const { return GetStyle("SOsInvoiceStyle"); }
    void SetSOsInvoiceStyle(const ElementRef& style) { SetElement("SOsInvoiceStyle", style); }
    ElementRef GetCreditMemoStyle() const { return GetStyle("CreditMemoStyle"); }
    void SetCreditMemoStyle(const ElementRef& style) { SetElement("CreditMemoStyle", style); }
    ElementRef GetCashSaleStyle() const { return GetStyle("CashSaleStyle"); }
    void SetCashSaleStyle(const ElementRef& style) { SetElement("CashSaleStyle", style); }
    ElementRef GetPurchaseOrderStyle() const { return GetStyle("PurchaseOrderStyle"); }
    void SetPurchaseOrderStyle(const ElementRef& style) { SetElement("PurchaseOrderStyle", style); }
    ElementRef GetStatementStyle() const { return GetStyle("StatementStyle"); }
    void SetStatementStyle(const ElementRef& style) { SetElement("StatementStyle", style); }
    ElementRef GetEstimateStyle() const { return GetStyle("EstimateStyle"); }
    void SetEstimateStyle(const ElementRef& style) { SetElement("EstimateStyle", style); }
    ElementRef GetFinanceChargeStyle() const { return GetStyle("FinanceChargeStyle"); }
    void SetFinanceChargeStyle(const ElementRef& style) { SetElement("FinanceChargeStyle", style); }
    ElementRef GetSalesOrderStyle() const { return GetStyle("SalesOrderStyle"); }
    void SetSalesOrderStyle(const ElementRef& style) { SetElement("SalesOrderStyle", style); }
    ElementRef GetBuildAssemblyStyle() const { return GetStyle("BuildAssemblyStyle"); }
    void SetBuildAssemblyStyle(const ElementRef& style) { SetElement("BuildAssemblyStyle", style); }
    ElementRef GetPaymentReceiptStyle() const { return GetStyle("PaymentReceiptStyle"); }
    void SetPaymentReceiptStyle(const ElementRef& style) {
        SetElement("PaymentReceiptStyle", style);
    }
    ElementRef GetBillPaymentStyle() const { return GetStyle("BillPaymentStyle"); }
    void SetBillPaymentStyle(const ElementRef& style) { SetElement("BillPaymentStyle", style); }
    ElementRef GetInvPackingSlipStyle() const { return GetStyle("InvPackingSlipStyle"); }
    void SetInvPackingSlipStyle(const ElementRef& style) {
        SetElement("InvPackingSlipStyle", style);
    }
    ElementRef GetSOPackingSlipStyle() const { return GetStyle("SOPackingSlipStyle"); }
    void SetSOPackingSlipStyle(const ElementRef& style) { SetElement("SOPackingSlipStyle", style); }
    ElementRef GetSOPickListStyle() const { return GetStyle("SOPickListStyle"); }
    void SetSOPickListStyle(const ElementRef& style) { SetElement("SOPickListStyle", style); }
    ElementRef GetDefaultTaxableCode() const {
        return GetElement(OvEnumerations::EL_SALES_TAX_CODE, "DefaultTaxableCode");
    }
    void SetDefaultTaxableCode(const ElementRef& code) { SetElement("DefaultTaxableCode", code); }
    ElementRef GetDefaultNontaxableCode() const {
        return GetElement(OvEnumerations::EL_SALES_TAX_CODE, "DefaultNontaxableCode");
    }
    void SetDefaultNontaxableCode(const ElementRef& code) {
        SetElement("DefaultNontaxableCode", code);
    }

    // The number of the last cash sale, from which the next one is counted.
    void SetLastCashSaleDocNo(const char* number) { SetText("LastCashSaleDocNo", number); }

    // Whether any preference names the element.
    bool Names(const ElementRef& element) const;
    // Puts an element in the place of another one in all preferences.
    void Replace(const ElementRef& element, const ElementRef& replacement);

    // Any preference, by the name that it has in the file.
    void SetText(std::string_view name, const std::string& value);

    bool operator==(const PrefsTag& other) const { return m_values == other.m_values; }

  private:
    friend Util::Status PrefsReadAll();
    friend Util::Status PrefsWriteAll(int kind);

    // The preferences that name an element of that list.
    static std::span<const std::string> GetNamesFor(OvEnumerations::EdListTypeType list);
    int GetNumber(std::string_view name, int initial = 0) const;
    ElementRef GetElement(OvEnumerations::EdListTypeType list, std::string_view name) const {
        return ElementRef(list, GetNumber(name));
    }
    ElementRef GetStyle(std::string_view name) const {
        return GetElement(OvEnumerations::EL_CUSTOM_STYLE, name);
    }
    void SetElement(std::string_view name, const ElementRef& element) {
        SetNumber(name, element.GetRecNum());
    }
    void SetNumber(std::string_view name, int value) { SetText(name, std::to_string(value)); }

    // Texts, as the file holds them.
    std::map<std::string, std::string, std::less<>> m_values;
    std::set<std::string> m_changed;  // since they were last written
};

// The current preferences; null while no company file is open. The reference stays valid and
// follows the open file.
PrefsTag*& PrefGetPrefHandleRef();

// Reads the preferences of the company file that has just been opened, or those that another user
// has changed meanwhile; in that case the change is broadcast. What was changed here and is not
// written yet stays.
Util::Status PrefsReadAll();
// Writes the preferences that were changed here. Kind 2: the company's.
Util::Status PrefsWriteAll(int kind = 2);
// Changes the current preferences, writes them and tells everybody; or leaves them as they are.
Util::Status PrefsChange(const std::function<void(PrefsTag&)>& change);
// Forgets the preferences of a company file that is being closed.
void PrefsClose();

struct CNotifyDataPrefsChanged {
    const PrefsTag* m_hOldPrefs;
    const PrefsTag* m_hNewPrefs;
};
