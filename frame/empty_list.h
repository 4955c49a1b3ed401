// The procedures of the lists that aren't built yet, or only in part.
#pragma once

#include "frame/small_list.h"

// Of a list without elements.
std::int64_t EmptyListProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                           std::int64_t lData2, std::int64_t lData3);

// A list whose elements are there for other lists and for transactions, but that has neither a
// window nor a form.
template <class Derived, class Record, class Row, EdListTag* (*list)()>
class WindowlessElement : public ListElement<Derived, Record, Row, list> {
  public:
    using ListElement<Derived, Record, Row, list>::ListElement;

    ResultCode Validate(FormWinTag* form, void*) override {
        return SmallList::Validate(*this, form, nullptr);
    }
    bool SetupOrvaAdd(char* text, short, std::int64_t, EdListAddNewMiscData*) override {
        return SmallList::SetupOrvaAdd(*this, {}, text, sizeof(Record::name) - 1, nullptr);
    }
};

template <class Element>
std::int64_t WindowlessListProcedure(const ListCall<Element>& call) {
    switch (call.message) {
        case ELMSG_NEW_ELEMENT:
        case ELMSG_NEW_RECORD_DATA:
        case ELMSG_FREE_RECORD_DATA:
        case ELMSG_COPY_RECORD_DATA:
        case ELMSG_GET_RECORD_FLAGS:
            return RecordProcedure(call);
        case ELMSG_GET_ELEMENT_TEXT:
        case ELMSG_COPY_ELEMENT_NAME:
        case ELMSG_COPY_QUALIFIED_NAME:
        case ELMSG_PURGE_BEGIN:
        case ELMSG_PURGE_MARK_USED:
        case ELMSG_PURGE_END:
            return SmallList::Answer({}, call);
        default:
            return EmptyListProc(call.list, call.view, call.message, call.lData1, call.lData2,
                                 call.lData3);
    }
}
