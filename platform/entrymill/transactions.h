// The transactions of the company file, as far as the lists deal with them: a header and its lines
// name elements of many lists. header_fields.def and line_fields.def list their fields; a new one
// is a line there. It is then stored, read and queried, and when it names an element, it keeps that
// in use and follows a merge.
//
// Memorized transactions are templates and lie among the others, with a mark.
#pragma once

#include <any>
#include <array>
#include <functional>
#include <string>
#include <type_traits>
#include <vector>

#include "platform/basekit/baltype.h"
#include "platform/basekit/datetype32.h"
#include "platform/basekit/status.h"
#include "platform/entrymill/view_types.h"
#include "platform/rollbook/element_ref.h"

using AddressLines = std::array<std::string, 5>;
class TargType;

// A private member with a public getter and setter.
#define TRANSACTION_FIELD(Type, Name, ...)                                                        \
  public:                                                                                         \
    std::conditional_t<std::is_trivially_copyable_v<Type>, Type, const Type&> Get##Name() const { \
        return m_##Name;                                                                          \
    }                                                                                             \
    void Set##Name(const Type& value) { m_##Name = value; }                                       \
                                                                                                  \
  private:                                                                                        \
    Type m_##Name{__VA_ARGS__};

class MasterType {
  public:
    MasterType() : m_ExchangeRate(1) {}

    // False when there is no such header or it can't be read.
    bool Read(int recNum);
    bool ReadMemorized(int recNum) { return Read(recNum) && GetMemorized(); }
    // A new header gets its record number and a line of its own, the first, which stands for it
    // among the lines. Nothing is written on failure.
    Util::Status Save();
    bool Write() { return Save().Succeeded(); }
    bool WriteMemorized() { return GetMemorized() && Write(); }
    // With all lines, links and custom fields.
    Util::Status Delete();
    int GetRecNum() const { return m_recNum; }
    // Saving it then makes another header.
    void MakeNew() { m_recNum = m_AssemblyLine = 0; }
    // A build that isn't in the file yet knows its assembly by the place among its lines, which
    // have no record numbers. Saving the whole turns that into the number of the new line.
    void TakePlaceOfAssembly(const std::vector<TargType>& lines);
    // Writes it as another header and answers that one's record number, 0 on failure.
    int AssignNewRecNum();
    // The record numbers of the lines, the header's own first.
    std::vector<int> GetLines() const;
    // TVIEW_NONE when there is no such header.
    static TViewType GetViewByMasterId(int recNum);

    // Whether any field names the element.
    bool Names(const ElementRef& element) const;
    // In all fields; false when none names the element.
    bool Replace(const ElementRef& element, const ElementRef& replacement);

#define FIELD(Type, Name, ...) TRANSACTION_FIELD(Type, Name)
#define REFERENCE(list, Name, ...) TRANSACTION_FIELD(ElementRef, Name, OvEnumerations::list)
#include "platform/entrymill/header_fields.def"

  private:
    friend struct TransactionColumns;

    int m_recNum = 0;
    std::size_t m_placeOfAssembly = 0;  // 0, that of the header's line, for none
};

// Whether a line was found on a bank statement.
enum ClearedState : int { notCleared = 0, cleared = 1, reconciled = 2 };
// Whether an expense is charged on to a customer.
enum ReimbState : int { notReimbursable = 0, toBeCharged = 1, charges = 2 };
// What a name is to a line.
enum TargNameType { targCustomer = 100, targVendor = 101, targEmployee = 102, targOther = 103 };
// In place of an item: the line ends the members of a group.
inline constexpr int endOfGroupItem = 0x7FFFFC18;

extern const BalType BalType_ONE_QUANTITY;

class PriceRuleItem;

// The balances of accounts and names follow from the lines; see balances.h.
class TargType {
  public:
    bool Read(int recNum);
    bool ReadMemorized(int recNum) { return Read(recNum) && GetMaster().GetMemorized(); }
    Util::Status Save();
    // Answer the line's record number, 0 on failure.
    int Write() { return Save().Succeeded() ? m_recNum : 0; }
    int WriteMemorized() { return GetMaster().GetMemorized() ? Write() : 0; }
    // With its links.
    Util::Status Delete();
    int GetRecNum() const { return m_recNum; }
    // Saving it then makes another line, once it has a header.
    void MakeNew() {
        m_recNum = m_master = 0;
        m_isHeader = false;
    }

    int GetMasterRecNum() const { return m_master; }
    MasterType GetMaster() const;
    // The header of a new line must be in the file.
    void SetMaster(const MasterType& master) { m_master = master.GetRecNum(); }
    // Makes this the line that stands for the header.
    void SetHeader(const MasterType& master);
    bool IsHeader() const { return m_isHeader; }
    // What the header in the file says.
    TViewType GetViewType() const { return MasterType::GetViewByMasterId(m_master); }
    DateType32 GetDate() const { return GetMaster().GetDate(); }
    int GetModTime() const { return GetMaster().GetModTime(); }
    bool IsPurchase() const { return TEditViewIsPurchase(GetViewType()); }

    // The line on the other side: the header's line for all others, and for the header's the only
    // other one. Where there are several, it is an empty line.
    TargType GetSibling() const;
    ElementRef GetSiblingAccnt() const { return GetSibling().GetAccnt(); }
    ElementRef GetSiblingName() const { return GetSibling().GetName(); }

    // A line has one name, of any type. These answer it, or else the sibling's, when it is of that
    // type.
    ElementRef GetCustomerName() const { return GetNameAs(targCustomer); }
    ElementRef GetVendorName() const { return GetNameAs(targVendor); }
    ElementRef GetNameAs(TargNameType type) const;
    static TargNameType ConvertNameTypeToTargNameType(int nameType) {
        return static_cast<TargNameType>(targCustomer + nameType);
    }
    void SetCustomerNameFromDQE(int recNum) { SetNameByNumber(recNum); }
    void SetVendorNameFromDQE(int recNum) { SetNameByNumber(recNum); }
    void SetEmployeeNameFromDQE(int recNum) { SetNameByNumber(recNum); }
    void SetOtherNameFromDQE(int recNum) { SetNameByNumber(recNum); }
    void UpdateNamesAfterNameTypeChange(const ElementRef& name) { SetName(name); }

    // Nothing has been entered in it.
    bool IsBlank() const;
    // What is still to be delivered of an order.
    BalType GetOpenQty() const;
    // The quantity; without one, an item's line counts as the one unit that gives its amount.
    BalType GetQuantityHeuristic() const;
    // The price rules that have been applied. They stay in memory; the file has a note of them.
    template <class Rule = PriceRuleItem>
    std::vector<Rule>& GetAppliedPriceRuleVector() {
        if (!m_priceRules.has_value()) m_priceRules = std::vector<Rule>();
        return std::any_cast<std::vector<Rule>&>(m_priceRules);
    }
    // With their note.
    void ForgetPriceRules() {
        m_priceRules.reset();
        m_PriceRuleNoteID = 0;
    }

    // Whether any field names the element.
    bool Names(const ElementRef& element) const;
    // In all fields; false when none names the element.
    bool Replace(const ElementRef& element, const ElementRef& replacement);
    // For merges, which write the line afterwards.
    void ChangeItem(const ElementRef& item) { SetItem(item); }
    void ChangeClass(const ElementRef& aClass) { SetClass(aClass); }
    void ChangeSite(const ElementRef& site) { SetSite(site); }
    void ChangeSalesTaxCode(const ElementRef& code) { SetSalesTaxCode(code); }

#define FIELD(Type, Name, ...) TRANSACTION_FIELD(Type, Name)
#define MONEY(Name, ...) TRANSACTION_FIELD(BalType, Name)
#define REFERENCE(list, Name, ...) TRANSACTION_FIELD(ElementRef, Name, OvEnumerations::list)
#include "platform/entrymill/line_fields.def"

  private:
    friend struct TransactionColumns;
    friend class MasterType;

    void SetNameByNumber(int recNum) { SetName(ElementRef(OvEnumerations::EL_NAME, recNum)); }

    int m_recNum = 0;
    int m_master = 0;
    bool m_isHeader = false;
    std::any m_priceRules;
};

#undef TRANSACTION_FIELD

// Hand every header, or line, that names the element to `change` and write those for which it
// answers true: all of them, or none and a failed status.
Util::Status ChangeMasters(const ElementRef& named, const std::function<bool(MasterType&)>& change);
Util::Status ChangeTargs(const ElementRef& named, const std::function<bool(TargType&)>& change);

// Of the transactions that aren't memorized; the null date when there are none.
DateType32 GetEarliestTransDate();
DateType32 GetLatestTransDate();
