// The field dictionary of a list, with the fields that all lists have. A list that has more, or
// another order, declares a table of its own, in which these are rows like any other.
#pragma once

#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/dictionary.h"

template <class Element>
class ListComponent : public CElComponent {
  public:
    explicit ListComponent(EdListTag* list, unsigned short usage = 3)
        : CElComponent(Element::info.dictionary, 1, Element::info.component, GetOVWinInstance(),
                       list, usage) {}

    bool InitEntries() override {
        return Declare({Hidden(1), Itself(2), Name(3), Created(4), Modified(5), ToBeDeleted(6)});
    }

  protected:
    using Record = typename Element::Record;
    using Row = typename Element::Row;

    // The pick lists of a flag: yes and no, or a mark.
    static constexpr short yesOrNo = 15120, marked = 15122;

    static DictEntryTag Hidden(short field, DictLabel label = 1) {
        return {.field = field,
                .type = dictBit,
                .at = InHeader(DICT_RECORD(hidden), Header::hidden),
                .pickList = yesOrNo,
                .label = label};
    }
    static DictEntryTag ToBeDeleted(short field) {
        return {.field = field,
                .type = dictBit,
                .at = InHeader(DICT_RECORD(toBeDeleted), Header::toBeDeleted),
                .pickList = yesOrNo,
                .usage = 4,
                .label = "To Be Deleted"};
    }
    static DictEntryTag Itself(short field) {
        return {.field = field,
                .type = dictElement,
                .at = itself,
                .dictionary = Element::info.dictionary,
                .label = Element::info.elementLabel};
    }
    static DictEntryTag Name(short field, DictLabel label = 3) {
        constexpr bool hasLevels = requires { Element::tree; };
        return {.field = field,
                .type = dictText,
                .at = DICT_MEMBER(name),
                .width = sizeof(Record::name) - 1,
                .usage = hasLevels ? 45 : 13,
                .label = label};
    }
    static DictEntryTag Created(short field) {
        return Time(field, TimeInHeader(DICT_RECORD(timeStamp), offsetof(Header, created)),
                    "Creation time");
    }
    static DictEntryTag Modified(short field) {
        return Time(field, TimeInHeader(DICT_RECORD(modTimeStamp), offsetof(Header, modified)),
                    "Modification time");
    }
    static DictEntryTag Time(short field, DictPlace at, DictLabel label) {
        return {
            .field = field, .type = dictLong, .at = at, .usage = 4, .label = label, .isTime = true};
    }

  private:
    using Header = EdListItemHdrTag;

    static DictPlace InHeader(DictPlace record, Header::Flag flag) {
        return record.AndRow<decltype(Header::flags)>(offsetof(Header, flags), flag);
    }
    static DictPlace TimeInHeader(DictPlace record, std::size_t offset) {
        return record.AndRow<decltype(Header::created)>(offset);
    }
};
