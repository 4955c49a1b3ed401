// Names of people as texts.
#include <algorithm>
#include <cstring>
#include <string>
#include <utility>
#include <vector>

#include "lists/names/el_cname.h"
#include "lists/names/el_name.h"
#include "platform/toolbench/name_order.h"

namespace {

// With its comma.
constexpr std::size_t longestSuffix = 6;
// Of a text that is sought among the names.
constexpr std::size_t longestSought = 209;

// What stands after a comma without being a first name.
bool IsSuffix(const std::string& tail) {
    // A dot anywhere in the tail is enough, so ", Jr." and ", M.D." count without standing in the
    // list below.
    if (tail.find('.') != std::string::npos) return true;
    // A tail of blanks alone gives an empty word here. Without the limit, substr would throw for
    // the position that find_first_not_of answers then.
    const std::string word = tail.substr(std::min(tail.find_first_not_of(" \t"), tail.size()));
    for (const char* suffix : {"Jr", "Sr", "PhD", "MD", "DDS", "RN", "I", "II", "III", "IV"}) {
        if (StrCompare(word.c_str(), suffix) == 0) return true;
    }
    return false;
}

// The last of them holds whatever follows it.
std::vector<std::string> GetWords(const std::string& text) {
    // Six words are cut off at most and the rest stays whole as the seventh. At least one word
    // comes back, and it is empty when the text is empty or ends in a blank.
    constexpr std::size_t mostWords = 7;
    std::vector<std::string> words;
    std::size_t start = 0;
    while (words.size() + 1 < mostWords) {
        const std::size_t end = text.find(' ', start);
        if (end == std::string::npos) break;
        words.push_back(text.substr(start, end - start));
        start = std::min(text.find_first_not_of(' ', end), text.size());
    }
    words.push_back(text.substr(start));
    return words;
}

// `longest` doesn't count the closing zero, so `to` needs one byte more. What is too long is cut.
void Copy(const std::string& part, char* to, std::size_t longest) {
    to[part.copy(to, longest)] = 0;
}

}  // namespace

// The three buffers must be as large as the fields of NameFields, whose sizes limit what is
// written. "Smith, John Q" is split at its comma, "John Q Smith" by its words. A single word is a
// last name, with the other two parts empty.
void NameSplit(const char* full, char* first, char* middle, char* last) {
    const std::string text = full;
    std::string firstName, middleName, lastName = text;
    const std::size_t comma = text.rfind(',');
    const bool hasComma = comma != std::string::npos;
    const bool hasSuffix = hasComma && IsSuffix(text.substr(comma + 1));
    // A dot in the first names looks like a suffix too, so the length decides: in "Smith, John Q."
    // the part from the comma has 9 characters, more than 6, and is read as first names. The 5 of
    // ", Jr." leave the text to the branch below.
    if (hasComma && (!hasSuffix || text.size() - comma > longestSuffix)) {
        lastName = text.substr(0, comma);
        firstName = text.substr(std::min(text.find_first_not_of(' ', comma + 1), text.size()));
        const std::size_t blank = firstName.rfind(' ');
        // A blank after a dot doesn't part a middle name: "Mr. John" stays one first name, while
        // "John Q" gives "John" and "Q".
        if (blank != std::string::npos && blank > 0 && firstName[blank - 1] != '.') {
            middleName = firstName.substr(blank + 1);
            firstName.resize(blank);
        }
    } else if (const std::vector<std::string> words = GetWords(text); words.size() > 1) {
        std::size_t next = 0;
        firstName = words[next++];
        // The suffix, being the last word, may not be taken for a last name. "John Q Smith, Jr."
        // has 4 words and 3 without it, so Q is the middle name and "Smith, Jr." the last name.
        const std::size_t afterLast = words.size() - hasSuffix;
        // A title belongs to the first name.
        if (firstName.find('.') != std::string::npos && afterLast > 2) {
            firstName += " " + words[next++];
        }
        // Taken only if a word is left for the last name. "John Smith" has none to spare and gets
        // no middle name.
        if (next + 1 < afterLast) middleName = words[next++];
        lastName = words[next++];
        while (next < words.size()) lastName += " " + words[next++];
    }
    // What is longer than an initial is a second first name.
    if (middleName.size() >= sizeof(NameFields::mi)) {
        // The exchange empties the middle name in the same step, so that it isn't written twice.
        firstName += " " + std::exchange(middleName, "");
    }
    Copy(firstName, first, sizeof(NameFields::first) - 1);
    Copy(middleName, middle, sizeof(NameFields::mi) - 1);
    Copy(lastName, last, sizeof(NameFields::last) - 1);
}

// Puts the parts together, leaving out a first or middle name that doesn't fit as a whole rather
// than cutting it. The last name always goes in.
void NameMerge(char (&out)[LN_NAME + 1], const char* first, const char* middle, const char* last,
               unsigned char lastFirst) {
    const std::size_t firstLength = std::strlen(first), middleLength = std::strlen(middle),
                      lastLength = std::strlen(last);
    if (!Util::Ops::Verify(lastLength < LN_NAME, "llen < LN_NAME")) {
        Util::Ops::Log(Util::Ops::cannotContinue,
                       "Cannot Continue--check for llen < LN_NAME failed.");
    }
    std::string name;
    if (lastFirst) {
        name = last;
        if (*last && (*first || *middle)) name += ", ";
        if (name.size() + firstLength <= LN_NAME) name += first;
        if (*middle && name.size() + 1 + middleLength <= LN_NAME) {
            // Without a first name the middle one follows the ", " directly and needs no blank of
            // its own.
            name.append(*first ? " " : "").append(middle);
        }
    } else {
        if (*first && firstLength + 1 + lastLength < LN_NAME) {
            name.append(first).append(*last || *middle ? " " : "");
        }
        // The first name counts here even if it was left out above. So when it didn't fit, the
        // middle name doesn't either, and the last name stands alone.
        if (*middle && firstLength + 2 + lastLength + middleLength < LN_NAME) {
            name.append(middle).append(*last ? " " : "");
        }
        name += last;
    }
    Copy(name, out, LN_NAME);
}

// "John Q Public Jr" gives "JQP". `out` needs 4 bytes, and is an empty text when there are no
// words.
void NameGetInitials(const char* name, char* out) {
    constexpr int most = 3;
    int taken = 0;
    for (const char* at = name; *at && taken < most; ++at) {
        if (*at != ' ' && (at == name || at[-1] == ' ')) out[taken++] = *at;
    }
    out[taken] = 0;
}

bool FindInBothNameOrders(const char* text, const std::function<bool(const char*)>& find) {
    std::string trimmed(text, strnlen(text, longestSought));
    // For blanks alone, find_last_not_of answers npos, and adding 1 makes it 0, so the whole text
    // goes.
    trimmed.erase(trimmed.find_last_not_of(' ') + 1).erase(0, trimmed.find_first_not_of(' '));
    const std::size_t comma = trimmed.rfind(',');
    // This decides only which order is tried first, since the loop below tries both. "John Smith"
    // is sought as "Smith, John" first, and "Smith, John" as "John Smith".
    const bool isFirstNameFirst =
        comma == trimmed.npos ||
        (trimmed.size() - comma <= longestSuffix && trimmed.find('.', comma) != trimmed.npos);
    char first[sizeof(NameFields::first)], middle[sizeof(NameFields::mi)],
        last[sizeof(NameFields::last)];
    NameSplit(trimmed.c_str(), first, middle, last);
    // What is left of a word that is too long for a last name may be somebody else.
    if (!*first && !*middle && comma == trimmed.npos) return find(trimmed.c_str());
    for (const bool lastFirst : {isFirstNameFirst, !isFirstNameFirst}) {
        char composed[LN_NAME + 1];
        NameMerge(composed, first, middle, last, lastFirst);
        if (find(composed)) return true;
    }
    return false;
}

// A given `name` is cut in place to 209 characters, so its buffer must be writable. With null the
// element's own name is sought. The text is tried as it stands before it is taken apart and
// composed in both orders.
unsigned char FindDuplicateName(const CName& element, CName* duplicate, char* name) {
    if (name) name[strnlen(name, longestSought)] = 0;
    const std::string text = name ? name : element.GetName();
    const CAbstractEdListElement* parent = element.IsJob() ? element.UseAbstractParent() : nullptr;
    const auto find = [&](const char* sought) {
        return EdListFindDuplicate(&element, duplicate, 0, sought, parent);
    };
    return find(text.c_str()) || FindInBothNameOrders(text.c_str(), find);
}

unsigned char NameSupportsOpenBalReport(const CName& name) {
    using namespace OvEnumerations;
    return name.IsValid() && (name.GetType() == NAME_CUSTOMER || name.GetType() == NAME_VENDOR);
}

// Works in place, which is possible because the text can only get shorter: "&Customer:Job" becomes
// "Customer".
char* StripNameSubsText(char* text) {
    constexpr char jobs[] = ":Job";
    std::string title;
    // Two marks stand for the character itself.
    for (const char* at = text; *at; ++at) {
        // The mark is stepped over and the character after it is taken unseen, so "&&" leaves one
        // "&". A mark at the very end has nothing after it, and going on would read past the text.
        if (*at == '&' && !*++at) break;
        title += *at;
    }
    // Each search begins at the start again, so a match that forms where a piece was taken out is
    // found as well.
    for (std::size_t at; (at = Util::FindString(title.c_str(), jobs, 0,
                                                Util::LetterCase::ignore)) != Util::notFound;) {
        title.erase(at, std::strlen(jobs));
    }
    return std::strcpy(text, title.c_str());
}
