// A list whose elements are there for other lists and for the application, but that has no form of
// its own here.
#pragma once

#include "frame/small_list.h"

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

// `title` is its entry among the titles of lists.
template <class Element>
std::int64_t WindowlessListProcedure(const ListText& title, const ListCall<Element>& call) {
    SmallListInfo info{};
    info.listTitle = title;
    switch (call.message) {
        case ELMSG_GET_LIST_TITLE:
        case ELMSG_GET_ELEMENT_TEXT:
        case ELMSG_COPY_ELEMENT_NAME:
        case ELMSG_COPY_QUALIFIED_NAME:
        case ELMSG_PURGE_BEGIN:
        case ELMSG_PURGE_MARK_USED:
        case ELMSG_PURGE_END:
            return SmallList::Answer(info, call);
        case ELMSG_QUERY_SUPPORTED:
            return 1;
        default:
            return RecordProcedure(call);
    }
}
