// The entries of a drop-down, in the order in which they are shown. As a resource, a pick list is
// a table of numbers and texts; without an order it is shown by number:
//
//     [picklist.10304]
//     order = [0, 1, 7, 6]
//     0 = "Cash"
//     1 = "Check"
//     6 = "Other"
//     7 = "Other credit card"
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/basekit/text.h"
#include "platform/formsmith/choices.h"
#include "platform/rollbook/types.h"
#include "platform/windows/handles.h"

struct PickListTag final : Choices {
    // The answer of a search that finds nothing.
    static constexpr long none = -1;
    // An entry with this text is a line between the others, and can't be chosen.
    static constexpr char separator[] = "-";

    struct Entry {
        std::int64_t id;
        std::string text;
        bool hidden = false;  // by a search
    };
    std::vector<Entry> entries;

    // Null when there is no such entry.
    const Entry* Find(std::int64_t id) const;
    const Entry* Find(const std::string& text) const;

    PickListTag GetOffered(const FormValue& value) const override;
    std::string GetText(const FormValue& value) const override;
    bool Resolve(FormValue& entered) const override;
};

// Null, with a line in the log, when the module has no such list or the list is faulty.
std::unique_ptr<PickListTag> PickListLoadResource(HINSTANCE module, short id);
inline std::unique_ptr<PickListTag> PickListIDLoadResource(HINSTANCE module, short id) {
    return PickListLoadResource(module, id);
}
inline std::unique_ptr<PickListTag> PickListNew() { return std::make_unique<PickListTag>(); }

// At the end. False without a list.
bool PickListAddItem(PickListTag* list, std::int64_t id, const char* text);
// These pass over a null list, and an id that it doesn't have.
void PickListDeleteItemID(PickListTag* list, std::int64_t id);
void PickListSetItemText(PickListTag* list, std::int64_t id, const char* text);
std::string PickListGetText(const PickListTag* list, std::int64_t id);
void PickListClear(PickListTag* list);
void PickListSort(PickListTag* list, Util::LetterCase letterCase);

// The id of the first entry with that text, one in the same letter case before others.
long PickListSearch(const PickListTag* list, const char* text, SearchModeType mode);
// Also hides the entries that don't contain the text. Where the search is for a beginning and no
// entry has it, the first one that is left counts.
long PickListComboSearchSubString(const char* text, PickListTag* list, SearchModeType mode);
void PickListResetIsItemHidden(PickListTag* list);
