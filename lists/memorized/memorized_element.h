// What memorized transactions and memorized reports have in common: an element is one of them or a
// group of them, and groups stand at the top of their list. The record has `isGroup`.
#pragma once

#include "frame/tree_list.h"
#include "platform/rollbook/element_options.h"

template <class Derived, class Record, class Row, EdListTag* (*list)()>
class MemorizedElement : public TreeElement<SmallListElement<Derived, Record, Row, list>>,
                         public ProblemsAtStop {
  public:
    using TreeElement<SmallListElement<Derived, Record, Row, list>>::TreeElement;

    // The group that holds the element; not valid when there is none.
    const Derived& GetParent() const { return this->FindParent(); }
    virtual ResultCode ValidateParent(const CAbstractEdListElement& parent) {
        return MustBeWritten(parent);
    }
    // The record numbers of a group's members, in the list's order.
    std::vector<int> GetChildren() const {
        std::vector<int> members;
        AnyPart(static_cast<const Derived&>(*this), [&](const Derived& member) {
            members.push_back(member.GetRecNum());
            return false;
        });
        return members;
    }

    bool GetIsSub() const override { return this->ReadRecNum(this->placeOfParent) != 0; }
    short GetMaxSubLevel() const override { return 1; }
    short GetPopupStringsFormat() const override {
        return static_cast<const Derived&>(*this).GetIsGroup() != 0;
    }
};
