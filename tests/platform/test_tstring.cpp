/*
 * Checks a string class whose characters lie behind a header with a reference count and the size
 * of the block. Copies share a block, and a change first gives the changing string one of its own;
 * the tests compare c_str() pointers to see sharing, and contents to see that other holders are
 * untouched. The rest covers cutting, formatting, writing through a raw buffer and loading from
 * resource modules.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "platform/basekit/resource_manager.h"
#include "platform/basekit/resources.h"
#include "platform/basekit/tstring.h"

using Util::TString;

namespace {

const Util::TStringHeader& HeaderOf(const TString& text) {
    // The header ends where the characters begin, so index -1 from the text reaches it.
    return reinterpret_cast<const Util::TStringHeader*>(text.c_str())[-1];
}

}  // namespace

TEST(TString, CopiesShareABlockUntilOneChanges) {
    TString first = "Overnight";
    TString second = first;
    EXPECT_EQ(second.c_str(), first.c_str());
    EXPECT_EQ(HeaderOf(first).references, 2);

    second += " express";
    EXPECT_STREQ(first.c_str(), "Overnight");
    EXPECT_STREQ(second.c_str(), "Overnight express");
    EXPECT_EQ(HeaderOf(first).references, 1);

    TString appended;
    // Appending to an empty string takes a share in the other's block instead of copying it.
    appended.Append(first);
    EXPECT_EQ(appended.c_str(), first.c_str());
    appended.Empty();
    EXPECT_STREQ(first.c_str(), "Overnight");
    EXPECT_TRUE(appended.IsEmpty());

    const char* before = first.c_str();
    // Neither assigning a string its own characters nor appending nothing may replace the block.
    first = first.c_str();
    first += TString();
    EXPECT_EQ(first.c_str(), before);
}

TEST(TString, MoreHoldersThanTheCounterHoldsAreSafe) {
    // This is more than 65,535, the most a 16-bit counter can hold. Once the original is gone, the
    // copies alone keep the text alive.
    constexpr int holders = 70000;
    auto original = std::make_unique<TString>("shared by many");
    std::vector<TString> copies(holders, *original);
    original.reset();
    for (int i = 0; i < holders; ++i) ASSERT_STREQ(copies[i].c_str(), "shared by many") << i;
    copies.resize(1);
    EXPECT_STREQ(copies[0].c_str(), "shared by many");
}

TEST(TString, BlocksHaveTheSizesThatOtherLibrariesExpect) {
    const TString built(std::string(32, 'x').c_str());
    EXPECT_EQ(HeaderOf(built).blockSize, 70u);
    TString grown = "x";
    // Asking for 33 characters instead of 32 moves from a block of 70 to one of 100. The text has
    // to survive both growths.
    grown.EnsureWritable(false, 33);
    EXPECT_EQ(HeaderOf(grown).blockSize, 100u);
    grown.EnsureWritable(false, 5000);
    EXPECT_EQ(HeaderOf(grown).blockSize, 8228u);
    EXPECT_STREQ(grown.c_str(), "x");
    EXPECT_EQ(HeaderOf(TString()).references, 1);
}

TEST(TString, CutsPieces) {
    TString text = "abc";
    EXPECT_EQ(text.Delete(3, 1), 3u);
    EXPECT_STREQ(text.Mid(1).c_str(), "bc");
    EXPECT_STREQ(text.Mid(1, 1).c_str(), "b");
    EXPECT_TRUE(text.Mid(5).IsEmpty());
    EXPECT_EQ(text.Delete(0, 100), 0u);

    std::vector<TString> pieces;
    // Separators that follow each other or stand at an end yield no empty pieces.
    EXPECT_EQ(TString(" a,,b ").Split(" ,", pieces), 2u);
    EXPECT_STREQ(pieces[0].c_str(), "a");
    EXPECT_STREQ(pieces[1].c_str(), "b");
    EXPECT_EQ(TString(" ,").Split(" ,", pieces), 0u);
}

TEST(TString, FormatsByPosition) {
    const struct {
        const char* format;
        const char* expected;
    } cases[] = {
        {"%2 of %1", "two of one"}, {"%1%1", "oneone"},  {"100%", "100%"},
        {"%3 stays", "%3 stays"},   {"%x %1", "%x one"},
    };
    for (const auto& c : cases) {
        TString text;
        text.FormatPositional(c.format, "one", "two");
        EXPECT_STREQ(text.c_str(), c.expected);
    }
    TString text;
    text.FormatPositional("%1", "%1");  // what is inserted is no format
    EXPECT_STREQ(text.c_str(), "%1");
}

TEST(TString, AWrittenBufferHasTheLengthOfItsText) {
    TString text = "old";
    const TString holder = text;
    // holder shares the block, so GetBuffer must hand out a separate one. ReleaseBuffer then takes
    // the length, 20, from the terminating zero that strcpy wrote.
    std::strcpy(text.GetBuffer(64), "written from outside");
    text.ReleaseBuffer();
    EXPECT_EQ(text.GetLength(), std::strlen("written from outside"));
    EXPECT_STREQ(holder.c_str(), "old");
}

TEST(TString, LoadsEntriesOfStringLists) {
    static const EmbeddedFile files[] = {
        {"test.toml", "[strings.7]\n1 = \"Caf\u00e9\"\n[picklist.9]\n3 = \"Visa\"\n"}, {}};
    ResourceModule module(files);
    TString text(&module, 7, 1);
    EXPECT_STREQ(text.c_str(), "Caf\xE9");
    // List 7 has no entry 2, and a failed load leaves the former text in place.
    EXPECT_TRUE(Util::GetResourceManager().LoadIndexedString(&module, 7, 2, text).Failed());
    EXPECT_STREQ(text.c_str(), "Caf\xE9");
    EXPECT_TRUE(Util::GetResourceManager().LoadPickListText(&module, 9, 3, text).Succeeded());
    EXPECT_STREQ(text.c_str(), "Visa");

    EXPECT_STREQ(TString(u"\u20AC 5").c_str(), "\x80 5");
    EXPECT_TRUE(TString(u"").IsEmpty());
}
