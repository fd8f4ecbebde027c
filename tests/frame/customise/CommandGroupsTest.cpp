// Groups are the letters A to P, with A on top; digits are commands, '-' is the separator.
#include "frame/customise/CommandGroups.h"

#include <gtest/gtest.h>

#include <string>

namespace {

// Writes children in brackets behind their group: B holding 2 and 3 becomes "B(23)".
std::string Text(const CCommandTree& tree) {
    std::string text;
    for (const CCommandNode& node : tree) {
        text += node.nID == ID_COMMAND_SEPARATOR ? '-' : char(node.nID);
        if (!node.children.empty())
            text += '(' + Text(node.children) + ')';
    }
    return text;
}

// The first list fills group A, the second B, and so on. Command 9 counts as unknown, since the
// filter refuses it.
std::string TreeOf(const std::vector<std::string>& lists) {
    CCommandGroups groups('A', 16);
    UINT nGroupID = 'A';
    for (const std::string& list : lists) {
        CCommandItems items;
        for (const char id : list)
            items.push_back({id == '-' ? ID_COMMAND_SEPARATOR : UINT(id), TRUE});
        EXPECT_TRUE(groups.SetGroup(nGroupID++, items));
    }
    return Text(groups.MakeTree([](UINT nID) { return nID != '9'; }));
}

// In "two name each other", C loses its B in both places, even at the top, where B isn't around
// it. In "unknown and empty", 9 is refused, B holds nothing else and C was never set, which leaves
// 1.
TEST(CommandGroups, OnlyWhatClosesACycleOrShowsNothingIsLeftOut) {
    const struct {
        const char* name;
        std::vector<std::string> lists;
        const char* tree;
    } cases[] = {
        {"nested", {"1-B", "2C", "3"}, "1-B(2C(3))"},
        {"unknown and empty", {"9B1C", "9"}, "1"},
        {"itself and the top", {"AB", "BA1"}, "B(1)"},
        {"two name each other", {"BC", "C1", "B2"}, "B(C(2)1)C(2)"},
        {"one group in two places", {"BC", "D", "D", "1"}, "B(D(1))C(D(1))"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(TreeOf(c.lists), c.tree) << c.name;
}

TEST(CommandGroups, GroupsThatAllNameEachOtherMakeASmallTree) {
    // Following every path through sixteen such groups would grow factorially. The limit on
    // repeated entries has to keep the tree small, yet each group below A must appear, and the
    // top's own last command too.
    const std::string tree = TreeOf(std::vector<std::string>(16, "ABCDEFGHIJKLMNOP1"));
    EXPECT_LT(tree.size(), 4 * CCommandGroups::MAX_REPEATED_ENTRIES);
    for (char group = 'B'; group <= 'P'; ++group)
        EXPECT_NE(tree.find(group), std::string::npos) << group;
    EXPECT_EQ(tree.back(), '1');
}

} // namespace
