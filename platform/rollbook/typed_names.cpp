/*
 * Finds which records a typed name may mean, and lists the records of a view. The search compares
 * in small letters first and by base letters only if that finds nothing; in each round the best of
 * three ranks that has a match is the answer.
 */
#include "platform/rollbook/typed_names.h"

#include <algorithm>
#include <array>

#include "platform/basekit/codepage.h"
#include "platform/basekit/trim.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/list_search.h"

namespace {

std::string ToSmallLetters(std::string_view text) {
    std::string letters(text);
    std::ranges::transform(letters, letters.begin(), CodePage::ToLower);
    return letters;
}

}  // namespace

TypedName EdListFindTyped(EdListTag* list, const std::vector<int>& records,
                          const std::string& typed) {
    const std::string name(Util::Trimmed(typed));
    const auto element = EdListInstantiateClass(list, 0, featurePlain);
    if (!element || name.empty()) return {};
    // Asked before the loop, which moves the same element from record to record.
    const int known =
        element->StringToItem(name.c_str(), searchExact, 0) ? element->GetRecNum() : 0;
    for (const auto read : {ToSmallLetters, CodePage::ToBaseLetters}) {
        const std::string sought = read(name);
        std::array<std::vector<int>, 3> found;  // by full name, own name and code
        for (const int recNum : records) {
            char buffer[elementLineSize];
            element->SetRecNum(recNum);
            const std::string full = read(element->GetQualifiedName(buffer));
            if (recNum == known || full == sought) {
                found[0].push_back(recNum);
            } else if (element->UseAbstractParent() && full.ends_with(":" + sought)) {
                // The colon makes "Oak" match "Trees:Oak" but not "Trees:Red Oak". A record enters
                // only the first rank that fits.
                found[1].push_back(recNum);
            } else if (read(element->GetQualifiedNameForAuditTrail(buffer)) == sought) {
                found[2].push_back(recNum);
            }
        }
        for (std::vector<int>& those : found) {
            if (!those.empty()) return {std::move(those), read == CodePage::ToBaseLetters};
        }
    }
    return {};
}

std::vector<int> EdListGetRecords(EdListTag* list, short view) {
    std::vector<int> records;
    const auto element = EdListInstantiateClass(list, 0, featurePlain);
    EdListViewIter elements(list, view, withHidden, element.get());
    // The iterator moves `element` along, so its number is read at each step; without an element
    // First isn't called.
    for (bool more = element && elements.First(); more; more = elements.Next()) {
        records.push_back(element->GetRecNum());
    }
    return records;
}
