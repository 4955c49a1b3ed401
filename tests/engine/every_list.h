// The table of all lists that keep records, for the rules that hold in each of them. A new list is
// one more row; what its records name, and whether it has levels, the tests find out themselves.
#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

#include "lists/currency/el_cexchange_rate_history.h"
#include "lists/names/el_cname.h"
#include "lists/small/el_csrep.h"
#include "lists/small/el_ctodo.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/places.h"
#include "tests/lists/lists.h"

using Element = CAbstractEdListElement;

struct ListRow {
    OvEnumerations::EdListTypeType type;
    // What a new element needs beside its name. `number` is another one for each element.
    void (*complete)(Element& element, int number) = nullptr;
    // Whether a purge deletes an element that nothing uses.
    bool isPurged = true;
    // Whether its elements can be deleted at all.
    bool isDeletable = true;
};

// Saves a new element of the list, and answers its record number.
int AddTo(OvEnumerations::EdListTypeType list, int parent = 0);
// The same element before it is saved.
std::unique_ptr<Element> MakeFor(OvEnumerations::EdListTypeType list,
                                 FeatureType feature = featurePlain);
const std::vector<ListRow>& EveryList();
inline bool KeepsRecords(OvEnumerations::EdListTypeType list) {
    return std::ranges::count(EveryList(), list, &ListRow::type) > 0;
}

// A person who takes time over the next question.
struct SlowPerson : Person {
    std::function<void()> meanwhile;

    std::size_t Show(const ScreenMessage& message) override {
        if (message.buttons.size() > 1 && meanwhile) std::exchange(meanwhile, nullptr)();
        return Person::Show(message);
    }
};

// Writes a record as another program does for a posting, which sets internal fields.
void PostAs(OtherUser& user, EdListTag* list, int recNum, const std::string& assignment);
// The same when its user has edited the record.
void ChangeAs(OtherUser& user, EdListTag* list, int recNum, const std::string& assignment);
// What a person is told about the result.
std::string TextOf(ResultCode result, Element& element);
