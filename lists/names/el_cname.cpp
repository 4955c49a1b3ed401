#include "lists/names/el_cname.h"

#include "lists/small/el_csrep.h"
#include "platform/choicebook/prefs.h"
#include "platform/formsmith/messages.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/columns.h"

template struct ElementClass<CName>;
template class RefCountedRecord<NameType>;
template class ListElement<CName, NameType, NameRow, GetNameListPtr>;
template class WindowlessElement<CName, NameType, NameRow, GetNameListPtr>;

using namespace OvEnumerations;

namespace {

using Record = NameType;
using Row = NameRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    Engine::Usual(),
    COLUMN(type, "type"),
    COLUMN(customerType, "customer_type_id").Names(EL_CUSTOMER_TYPE),
    COLUMN(vendorType, "vendor_type_id").Names(EL_VENDOR_TYPE),
    COLUMN(terms, "terms_id").Names(EL_TERM),
    COLUMN(nameClass, "class_id").Names(EL_CLASS),
    COLUMN(salesTaxCode, "sales_tax_code_id").Names(EL_SALES_TAX_CODE),
    COLUMN(salesRep, "sales_rep_id").Names(EL_SALES_REP),
    COLUMN(currency, "currency_id").Names(EL_CURRENCY),
    COLUMN(endingBal, "balance").Internal(),
    COLUMN(endingBalHome, "home_balance").Internal());
// clang-format on

}  // namespace

constinit const DataListInfo nameInfo(layout);

bool DoNameTypesMatch(short type, short asked) {
    switch (asked) {
        case 5:
            return type >= NAME_VENDOR && type <= NAME_OTHER;
        case 7:
            return type >= NAME_CUSTOMER && type <= NAME_OTHER;
        case 9:
            return type == NAME_VENDOR;
        default:
            return type == asked;
    }
}

NameTypeType CName::GetType() const {
    if (GetRecNum() < 0) return NAME_NONE;
    return Read(PLACE_OF(type));
}

ResultCode CName::SetType(NameTypeType type) { return Write(PLACE_OF(type), type); }

bool CName::CompareView(short view) const {
    return view == 0 || DoNameTypesMatch(GetAbstractType(), static_cast<short>(view - 1));
}

void CName::SetTypeFromView(short view) {
    for (const NameTypeType type : {NAME_OTHER, NAME_VENDOR, NAME_CUSTOMER, NAME_EMPLOYEE}) {
        if (DoNameTypesMatch(static_cast<short>(type), static_cast<short>(view - 1))) {
            SetType(type);
            return;
        }
    }
}

bool CName::FindAssociatedSalesRep(CSalesRep* rep) const {
    return GetType() != NAME_CUSTOMER && IsNotNew() &&
           AnyElement<CSalesRep>(0, [&](const CSalesRep& each) {
               const bool found = each.GetAssociatedName() == *this;
               if (found && rep) rep->SetRecNum(each.GetRecNum());
               return found;
           });
}

bool CName::InUse(unsigned char) {
    constexpr TransactionUse use{.column = QueryColumn::lineCustomer};
    return IsUsedInTransactions(*this, use, false);
}

// Where the preferences say so, a new employee is a sales rep at once.
void CName::ElementWritten(bool isNew, void*) {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    if (!isNew || GetType() != NAME_EMPLOYEE || !preferences || !preferences->GetMarkNewEmpAsRep())
        return;
    // The person is about to make one.
    const auto& forms = FormWinGetOpen();
    if (!forms.empty() && forms.back()->id == CSalesRep::info.form) return;
    char initials[6];
    if (!MakeRepInitialsFromName(initials, GetName(), repInitialsUnique)) return;
    CSalesRep rep(0, featurePlain);
    rep.SetInitials(initials);
    rep.SetAssociatedName(*this, CBFunctor0());
    // The employee is saved all the same.
    if (const ResultCode result = rep.Save(); Result::Failed(result)) {
        char reason[256] = "";
        Util::TString helpAnchor;
        short focusObject = 0;
        if (rep.GetErrorStringForResult(result, reason, helpAnchor, focusObject)) {
            new DelayedWarnMsg(
                ("The employee can't be made a sales rep. " + std::string(reason)).c_str());
        }
    }
}

constinit const ListDescription nameList{
    .type = OvEnumerations::EL_NAME,
    .name = "Names",
    .table = "names",
    .views = 5,
    .id = 1,
    .rowSize = sizeof(NameRow),
    .nameLength = 41,
    .records = 200,
    .layout = &nameInfo,
    .orders = {.view = NameCompare, .name = NameNameCompare, .qualified = QualifiedNameCompare},
    .procedure = NameProc,
};
