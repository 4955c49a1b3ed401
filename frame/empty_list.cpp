/*
 * Answers the messages of a list that has no elements to show: it finds the title by the list's
 * type, says yes when asked whether it is supported, and gives 0 to everything else.
 */
#include "frame/empty_list.h"

#include "lists/jobs/job_type_list.h"
#include "platform/frontdesk/main_window.h"

namespace {

using namespace OvEnumerations;

// The entry of each list in the main window's lists of titles.
constexpr struct {
    EdListTypeType type;
    short title;
} titles[] = {
    {EL_ACCNT, 2},
    {EL_ITEM, 3},
    {EL_CLASS, 5},
    {EL_TERM, 6},
    {EL_CUSTOMER_TYPE, 8},
    {EL_MEMO, 9},
    {EL_VENDOR_TYPE, 11},
    {EL_JOB_TYPE, 14},
    {EL_TODO, 18},
    {EL_CUSTOM_STYLE, 19},
    {EL_SALES_REP, 20},
    {EL_PRICE_LEVEL, 23},
    {EL_SALES_TAX_CODE, 24},
    {EL_VEHICLE, 26},
    {EL_BILLING_RATE_LEVEL, 28},
    {EL_UNIT, 31},
    {EL_PAYITEM, 32},
    {EL_CURRENCY, 33},
    {EL_EXCHANGE_RATE_HISTORY, 34},
    {EL_LIST_REVIEW, 35},
    {EL_SITE, 36},
    {EL_ITEM_SITE, 37},
    {EL_PRICE_RULE, 39},
    {EL_CATEGORY, 40},
};

short TitleOf(EdListTypeType type) {
    for (const auto& known : titles) {
        if (known.type == type) return known.title;
    }
    // Entry 0 stands for a type that isn't in the table.
    return 0;
}

}  // namespace

std::int64_t EmptyListProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                           std::int64_t lData2, std::int64_t lData3) {
    const ListMessage call{list, view, message, lData1, lData2, lData3};
    switch (message) {
        case ELMSG_GET_LIST_TITLE:
            // A number other than 0 asks for the short title. Both string tables are read with the
            // same index, so a list's title has to be at the same place in each.
            GetIndStringC(GetOVWinInstance(),
                          call.Number() ? Strings::shortListTitles : Strings::listTitles,
                          TitleOf(list->m_type), call.Buffer());
            return 0;
        case ELMSG_QUERY_SUPPORTED:
            return 1;
        default:
            return 0;
    }
}
