// Which custom fields the form templates show. Such a field has to stay in use.
#include "lists/customfields/customfielddefs.h"
#include "lists/small/el_style.h"
#include "platform/layoutsmith/form_style.h"
#include "platform/rollbook/list_search.h"

using namespace OvEnumerations;

namespace {

// Builds the template's layout just to look up the field. A field that is in the layout but
// neither on screen nor printed counts as not shown.
bool Shows(const CCustomStyle& style, int id) {
    const std::unique_ptr<CFormStyle> layout(StyleNew(style.GetStyleView(), style, featurePlain));
    // One that can't be read may show it.
    if (!layout || !ReadOwnLayout(*layout, style)) return true;
    const StyleField* field = layout->GetFieldManager()->GetFieldByID(id);
    return field && (field->onScreen || field->printed);
}

bool IsAddressedTo(CustomFormType form, int nameType) {
    constexpr int customers = 0, vendors = 1;
    // Purchase orders and bill payments go to vendors, a build assembly to nobody, and the rest to
    // customers.
    const bool isForVendors = form == CF_PURCHASE_ORDER || form == CF_BILL_PAYMENT;
    return form != CF_BUILD_ASSEMBLY && nameType == (isForVendors ? vendors : customers);
}

}  // namespace

bool CCustomFieldDefs::IsNameCustomDictOnForm(int field, int nameType) {
    // A negative number would lead to an ID in front of the custom fields. The addressee is tested
    // first, which spares loading layouts that don't matter.
    return field >= 0 && AnyElement<CCustomStyle>(0, [&](const CCustomStyle& style) {
               return IsAddressedTo(style.GetStyleView(), nameType) &&
                      Shows(style, STYLE_FIRST_NAME_CUSTOM + field);
           });
}

bool CCustomFieldDefs::IsItemCustomDictOnForm(int field) {
    // Templates for customers and vendors alike are searched, as no addressee is asked for.
    return field >= 0 && AnyElement<CCustomStyle>(0, [&](const CCustomStyle& style) {
               return Shows(style, STYLE_FIRST_ITEM_CUSTOM + field);
           });
}
