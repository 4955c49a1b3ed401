// The edit-list side of names.
#include "lists/names/el_name.h"

#include "frame/empty_list.h"
#include "lists/jobs/el_cjobtype.h"
#include "lists/names/el_cname.h"
#include "lists/names/el_name_form.h"
#include "lists/small/el_cntyp.h"
#include "lists/small/el_cproj.h"
#include "lists/small/el_csrep.h"
#include "lists/small/el_cterm.h"
#include "platform/toolbench/bit_map.h"

unsigned char NameMarkNameUsed(const CName& name, EdListPurgeTag* purge) {
    const int recNum = name.GetRecNum();
    if (name.GetDeleted()) {
        Util::Ops::MessageFunctor(
            0, 0, "Name Edlist element " + std::to_string(recNum) + " already deleted");
        return true;
    }
    OVBitMapTag* used = purge[EdListListGetIDFromList(name.GetList())].used;
    if (name.IsNew() || !used || GetBitN(used, recNum)) return true;
    SetBitN(used, recNum);

    bool marked = true;
    const auto mark = [&](const CAbstractEdListElement& named) {
        marked = marked && (named.IsNotValid() ||
                            named.GetList()->Send(ELMSG_PURGE_MARK_USED, 0, &named, purge) != 0);
    };
    const bool isCustomer = name.GetType() == OvEnumerations::NAME_CUSTOMER;
    const bool isVendor = name.GetType() == OvEnumerations::NAME_VENDOR;
    if (isCustomer || isVendor) {
        mark(name.GetTerms());
        mark(name.GetClassField());
    }
    if (isVendor) mark(name.GetVendType());
    if (isCustomer) {
        mark(name.GetParent());
        mark(name.GetCustType());
        mark(name.GetRep());
        mark(name.GetJobType());
    }
    CSalesRep rep(0, featurePlain);
    if (name.FindAssociatedSalesRep(&rep)) mark(rep);
    return marked;
}

std::int64_t NameProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                      std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CName> call{list, view, message, lData1, lData2, lData3};
    switch (message) {
        case ELMSG_OPEN_EDIT_FORM:
            return ListData(BuildNameEditForm(list, view, ListData::Pointer<EdListEditData>(lData1),
                                              ListData::Pointer<FormWinTag>(lData2), lData3 != 0));
        case ELMSG_SET_FORM_TITLE:
            call.Edited()->InitializeEditForm(call.Form(), view);
            return 0;
        case ELMSG_INIT_EDIT_FORM:
            call.Edited()->OnFormCreate(call.Form());
            return 0;
        case ELMSG_EDIT_FORM_DESTROYED:
            call.Edited()->OnFormDestroy(call.Form());
            return 0;
        case ELMSG_PURGE_MARK_USED:
            return NameMarkNameUsed(*call.Element(), call.Purge());
        case ELMSG_COPY_QUALIFIED_NAME:
            return TreeList::Answer(CName::tree, call);
        case ELMSG_GET_LIST_TITLE: {
            constexpr int types = 1300, typesInPlural = 1310;
            if (view < 1 || view > OvEnumerations::NAME_OTHER + 1) {
                return WindowlessListProcedure(call);
            }
            GetIndStringC(GetOVWinInstance(), call.Number() ? typesInPlural : types, view - 1,
                          call.Buffer());
            return 0;
        }
        case ELMSG_TYPES_MATCH:
            return DoNameTypesMatch(static_cast<short>(lData2), static_cast<short>(lData1));
        default:
            return WindowlessListProcedure(call);
    }
}
