/*
 * Calls binders directly, without a form, and checks that they pass reads, writes, validation and
 * listeners on to the methods of a Card. Each binder is built from functors that point to a Card,
 * which therefore has to outlive it. Listener counts the notifications and Seen catches the
 * untyped pointer that a binder hands out. The last test leaves functors out and expects
 * complaints in the log but a binder that still works.
 */
#include "platform/formsmith/fobinder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <string>
#include <vector>

#include "platform/basekit/baltype.h"
#include "platform/toolbench/advisor_site.h"

namespace {

using Line = char[42];

struct Card {
    Line lines[5] = {};
    BalType limit;
    short days = 30;
    CSimpleAdvisorSite daysSite;

    // The unusual result 7 shows that the binder returns what its setter answered and not a result
    // of its own.
    ResultCode SetDays(const short& value, CBFunctor0 sender) {
        days = value;
        daysSite.AdviseAllExcept(sender);
        return 7;
    }
    short GetDays() { return days; }
    ResultCode ValidateDays(const short& value) { return value < 0 ? Result::fail : 0; }
    void AdviseDays(CBFunctor0 listener) { daysSite.Advise(listener); }
    void UnadviseDays(CBFunctor0 listener) { daysSite.Unadvise(listener); }

    // The index comes first because the indexed binder puts it before the value. All 42 characters
    // are copied, including those behind the null.
    ResultCode SetLine(int n, const Line& value, CBFunctor0) {
        std::copy(std::begin(value), std::end(value), lines[n]);
        return 0;
    }
    const Line& GetLine(int n) { return lines[n]; }
    BalType GetLimit() { return limit; }
    char* GetText() { return lines[0]; }
};

struct Listener {
    int calls = 0;
    void Call() { ++calls; }
};

// Take keeps the address for comparison and never reads through it. TakeShort copies the number
// during the call, because for a getter that returns by value the pointer leads to a copy that
// needn't last longer.
struct Seen {
    const void* value = nullptr;
    int calls = 0;
    short asShort = 0;
    void Take(const void* pointer) {
        value = pointer;
        ++calls;
    }
    void TakeShort(const void* pointer) { std::memcpy(&asShort, pointer, sizeof asShort); }
};

using Days = FOBinder<short, short, const short&>;

Days DaysBinder(Card& card) {
    return {{&card, &Card::SetDays},
            {&card, &Card::GetDays},
            {&card, &Card::ValidateDays},
            {&card, &Card::AdviseDays},
            {&card, &Card::UnadviseDays}};
}

TEST(Binder, DrivesTheBoundProperty) {
    Card card;
    Days binder = DaysBinder(card);
    Listener own, other;
    binder.Advise({&own, &Listener::Call});
    binder.Advise({&other, &Listener::Call});
    // A functor is recognised by its object and method: this newly made one equals the one that
    // was advised, so `own` is left out and just `other` is called.
    EXPECT_EQ(binder.Set(14, {&own, &Listener::Call}), 7);
    EXPECT_EQ(binder.Get(), 14);
    EXPECT_EQ(own.calls, 0);
    EXPECT_EQ(other.calls, 1);
    binder.Unadvise({&other, &Listener::Call});
    binder.Set(15, {});
    EXPECT_EQ(other.calls, 1);
    EXPECT_EQ(binder.Validate(-1), Result::fail);
}

TEST(Binder, WithoutSetterIsReadOnlyAndWithoutValidatorTakesEverything) {
    Card card;
    FOBinder<BalType, BalType, const BalType&> binder({}, {&card, &Card::GetLimit}, {}, {}, {});
    // Without a setter each write fails, while a missing validator means that there is no
    // objection.
    EXPECT_EQ(binder.Set({}, {}), Result::fail);
    EXPECT_EQ(binder.Validate({}), 0);
    EXPECT_EQ(binder.GetSize(), 9u);
}

TEST(Binder, PassesItsIndexFirst) {
    Card card;
    FOIndexedBinder<Line, const Line&, const Line&> binder(3, {&card, &Card::SetLine},
                                                           {&card, &Card::GetLine}, {}, {}, {});
    const Line text = "Elm Street 5";
    EXPECT_EQ(binder.Set(text, {}), 0);
    EXPECT_STREQ(card.lines[3], text);
    // The getter returns a reference, and the binder passes it on without copying the line.
    EXPECT_EQ(&binder.Get(), &card.lines[3]);
    EXPECT_EQ(binder.GetSize(), 0u);
    Seen seen;
    binder.GetAsVoidStar({&seen, &Seen::Take});
    EXPECT_EQ(seen.value, card.lines[3]);
    EXPECT_EQ(seen.calls, 1);
}

TEST(Binder, PointsToACopyOfAValueAndToTheCharactersOfAText) {
    Card card;
    Seen seen;
    DaysBinder(card).GetAsVoidStar({&seen, &Seen::TakeShort});
    EXPECT_EQ(seen.asShort, 30);
    FOBinder<char*, char*, char*> text({}, {&card, &Card::GetText}, {}, {}, {});
    // For a char* the callback gets the address of the characters, not that of the pointer
    // variable.
    text.GetAsVoidStar({&seen, &Seen::Take});
    EXPECT_EQ(seen.value, card.lines[0]);
}

TEST(Binder, ReportsWhatIsMissingAndIsBuiltAllTheSame) {
    std::vector<std::string> lines;
    auto before = Util::Ops::SetLogHandler([&](int level, int, const std::string& text) {
        if (level == 6) lines.push_back(text);
    });
    Card card;
    // Two things are wrong here: there is no getter, and listeners could be added but not removed.
    // Both are reported while the binder is built, in this order.
    Days binder({&card, &Card::SetDays}, {}, {}, {&card, &Card::AdviseDays}, {});
    Util::Ops::SetLogHandler(before);
    EXPECT_EQ(lines, (std::vector<std::string>{
                         "Cannot Continue--check for bool (get) failed.",
                         "Cannot Continue--check for bool (m_advise) == bool (m_unadvise) failed.",
                     }));
    // The setter was given, so writing works in spite of the complaints.
    binder.Set(3, {});
    EXPECT_EQ(card.days, 3);
}

}  // namespace
