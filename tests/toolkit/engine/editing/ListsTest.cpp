// Every page of four short paragraphs, plain ones and items of two lists that look alike, and every way to
// cut, paste, move, split and join them: the numbers are those of a plain list of items that know their list.
#include "tests/toolkit/engine/editing/Editor.h"

#include <functional>

namespace {

struct Line {
    char text;
    int list; // 0 for none; list 2 begins at 5
    bool operator==(const Line&) const = default;
};
using Lines = std::vector<Line>;

// An item's number is the start of its list plus the count of earlier items in that list, whatever
// stands between: a and c in list 1 with a plain b give "a1 b c2 ".
std::string numbered(const Lines& lines) { // "a1 b2 c d5 "
    std::string shown;
    for (auto line = lines.begin(); line != lines.end(); ++line) {
        const auto before =
            std::count_if(lines.begin(), line, [&](const Line& other) { return other.list == line->list; });
        shown += line->text ? std::string(1, line->text) : "";
        shown += (line->list ? std::to_string(before + (line->list == 1 ? 1 : 5)) : "") + " ";
    }
    return shown;
}

std::string numbered(const Editor& editor) {
    std::string shown;
    for (const engine::ParagraphPlace& place : editor.tree().paragraphs())
        shown += platform::toUtf8(editor.tree().string({place.start, place.end()})) +
                 (place.number ? std::to_string(place.number) : "") + " ";
    return shown;
}

// Replaces the page, the box and the paragraphs by changed copies on the way down. The index is
// unchecked, so there must be no more lists than paragraphs.
store::TextRef listsIn(const std::u16string& text, const std::vector<_LS_BULLETS>& lists) {
    const auto page = std::make_shared<store::PageText>(*pageWith(text));
    page->body = engine::changed(*page->body, [&](store::TextNode& body) {
        body.children.front() = engine::changed(*body.children.front(), [&](store::TextNode& box) {
            for (size_t i = 0; i < lists.size(); ++i) {
                const auto item = std::make_shared<store::Paragraph>(*box.paragraphs[i]);
                item->format.bullets = lists[i];
                box.paragraphs[i] = item;
            }
        });
    });
    return page;
}

constexpr int count = 4;

// Reads the page number in base three, lowest digit first: page 5 is 2 + 1 * 3, so it shows "a5 b1
// c d . ". One editor serves all checks of a page, so each check has to undo what it did.
void forAllPages(const std::function<void(Editor& editor, const Lines& lines)>& check) {
    for (int page = 0; page < 3 * 3 * 3 * 3; ++page) {
        Lines lines;
        std::vector<_LS_BULLETS> lists;
        for (int i = 0, rest = page; i < count; ++i, rest /= 3) {
            const int list = rest % 3;
            lines.push_back({char('a' + i), list});
            lists.push_back(list ? _LS_BULLETS{.character = -list, // the id
                                               .kind = LLE_LIST_DECIMAL,
                                               .start = list == 1 ? 1 : 5}
                                 : _LS_BULLETS());
        }
        lines.push_back({'.', 0}); // so that each of them has an end that can be selected
        Editor editor({listsIn(u"a\nb\nc\nd\n.", lists)});
        SCOPED_TRACE(numbered(lines));
        ASSERT_EQ(numbered(editor), numbered(lines));
        check(editor, lines);
        // An ASSERT that fails inside check leaves only check, so the loop has to look for
        // failures itself.
        if (testing::Test::HasFailure())
            return;
    }
}

void forAllRanges(const std::function<void(int first, int end)>& check) {
    for (int first = 0; first < count; ++first)
        for (int end = first + 1; end <= count; ++end)
            check(first, end);
}

// Items stay in their list if that is there, else they go on with the one that they come to touch.
Lines pasted(Lines lines, Lines block, size_t place) {
    // A block can go in front of a line but not behind the last, as place is read unchecked. The
    // closing "." makes room behind d.
    const int above = place > 0 ? lines[place - 1].list : 0, below = lines[place].list;
    const int first = block.front().list, last = block.back().list;
    // The list stays if it is none or that of a neighbour. Otherwise comes the touched list, then
    // the second choice, then the own one: an item of list 1 between plain paragraphs stays in
    // list 1.
    const auto listOf = [&](int own, int touched, int otherwise) {
        return own == 0 || own == above || own == below ? own
               : touched                                ? touched
               : otherwise                              ? otherwise
                                                        : own;
    };
    // Ends in one list look below first, then above. Where the ends differ, the first list looks
    // up and the last one down. All items of such a list change together, not just the outermost.
    for (Line& line : block)
        if (line.list == first)
            line.list = listOf(first, first == last ? below : above, first == last ? above : 0);
        else if (line.list == last)
            line.list = listOf(last, below, 0);
    lines.insert(lines.begin() + int(place), block.begin(), block.end());
    return lines;
}

// Leaves the editor as it was before the command, so that the next case can start there. The
// command must have made exactly one undo level.
void expectUndone(Editor& editor, const Lines& lines, const std::string& done) {
    ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
    EXPECT_EQ(numbered(editor), numbered(lines));
    ASSERT_TRUE(editor.DoCommand(LLC_REDO));
    EXPECT_EQ(numbered(editor), done);
    ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
}

// Paragraph i begins at 2 * i, a letter and its end each: first 1 and end 3 select 2 to 6. The
// range stays selected for the command that follows.
std::string copied(Editor& editor, int first, int end) {
    editor.select(2 * first, 2 * end);
    DWORD size = 0;
    const void* data = nullptr;
    editor.RenderClipboardData(editor.CreateClipboardData(LLE_DATA_FOR_COPY), LLE_PAGESTREAM, size, data);
    return {static_cast<const char*>(data), size};
}

TEST(AllLists, CountOnAfterItemsWereCutAndPasted) {
    forAllPages([](Editor& editor, const Lines& lines) {
        forAllRanges([&](int first, int end) {
            const std::string cut = copied(editor, first, end);
            ASSERT_TRUE(editor.DoCommand(LLC_DELETE));
            Lines left = lines;
            left.erase(left.begin() + first, left.begin() + end);
            ASSERT_EQ(numbered(editor), numbered(left));
            for (int place = 0; place < int(left.size()); ++place) {
                editor.select(2 * place, 2 * place);
                ASSERT_TRUE(editor.DoCommand(LLC_PAGESTREAM, cut.data(), int(cut.size())));
                // With a and b in list 1 and c in list 2, b put in front of a plain d touches only
                // list 2, so the page reads "a1 c5 b6 d . ".
                const Lines moved = pasted(left, {lines.begin() + first, lines.begin() + end}, size_t(place));
                EXPECT_EQ(numbered(editor), numbered(moved)) << first << "-" << end << " to " << place;
                expectUndone(editor, left, numbered(moved));
            }
            expectUndone(editor, lines, numbered(left));
        });
    });
}

TEST(AllLists, CountOnAfterParagraphsWereDraggedInTheOutline) {
    forAllPages([](Editor& editor, const Lines& lines) {
        for (int from = 0; from < count; ++from)
            for (int to = 0; to < count; ++to) { // where it stands among the others
                if (from == to)
                    continue;
                const LLEOutlineNode* box = editor.GetOutlineManager()->GetOutlineTree()->First();
                Lines others = lines;
                others.erase(others.begin() + from);
                const Lines moved = pasted(others, {lines[size_t(from)]}, size_t(to));
                // The target is counted with the dragged one still in place: from 0 to 2 it is c,
                // and a goes behind it for "b c a d"; from 2 to 0 it is a, with c in front.
                ASSERT_TRUE(editor.DoCommand(LLC_OUTLINE, box->GetAt(from), box->GetAt(to), to <= from));
                EXPECT_EQ(numbered(editor), numbered(moved)) << from << " to " << to;
                expectUndone(editor, lines, numbered(moved));
            }
    });
}

TEST(AllLists, CountOnAfterParagraphsWereSplitAndJoined) {
    forAllPages([](Editor& editor, const Lines& lines) {
        for (int i = 0; i < count; ++i) {
            Lines split = lines;
            // Enter at the start puts an empty item in front, which takes the number: "a1 b2 "
            // split at b becomes "a1 2 b3 ".
            split.insert(split.begin() + i, {0, lines[size_t(i)].list});
            editor.select(2 * i, 2 * i);
            editor.press(LLE_KEY_ENTER);
            EXPECT_EQ(numbered(editor), numbered(split)) << "split " << i;
            expectUndone(editor, lines, numbered(split));
        }
        for (int i = 0; i + 1 < count; ++i) { // "b" comes to "a"
            editor.select(2 * i + 1, 2 * i + 1);
            editor.press(LLE_KEY_DELETE);
            Lines joined = lines;
            joined.erase(joined.begin() + i + 1);
            std::string expected = numbered(joined);
            // The letter of the next line goes in between the letter and its number: "a1 c "
            // becomes "ab1 c ".
            expected.insert(expected.find(lines[size_t(i)].text) + 1, 1, lines[size_t(i) + 1].text);
            EXPECT_EQ(numbered(editor), expected) << "joined " << i;
            expectUndone(editor, lines, expected);
        }
    });
}

TEST(AllLists, CopiedAsAWholeBeginAnewUnlessTheyStandBesideTheFirst) {
    Editor editor(u"a\nb\n.\n.");
    editor.select(0, 3);
    const LLEParaFormat list{.mask = LLE_PARA_BULLETS, .bullets = {.kind = LLE_LIST_DECIMAL, .start = 5}};
    ASSERT_TRUE(editor.DoCommand(LLC_PARAFORMAT, &list));
    const std::string both = copied(editor, 0, 2), second = copied(editor, 1, 2);
    // Place 4 touches b, so the items count on from 6. Place 6 lies behind a plain paragraph,
    // where the whole list begins anew at 5, but b alone goes on with 7.
    const std::tuple<const std::string&, int, const char*> cases[] = {{both, 4, "a5 b6 a7 b8 . . "},
                                                                      {both, 6, "a5 b6 . a5 b6 . "},
                                                                      {second, 0, "b5 a6 b7 . . "},
                                                                      {second, 6, "a5 b6 . b7 . "}};
    for (const auto& [piece, place, result] : cases) {
        editor.select(place, place);
        ASSERT_TRUE(editor.DoCommand(LLC_PAGESTREAM, piece.data(), int(piece.size())));
        EXPECT_EQ(numbered(editor), result);
        editor.DoCommand(LLC_UNDO);
    }
}

// Documents of before have no ids. Items count on from one right above that begins alike, and without a start
// number from the last one anywhere.
TEST(AllLists, OfFormerDocumentsStayAsTheyWereAndCanBeMoved) {
    const auto item = [](int start, int other = 0) {
        return _LS_BULLETS{.character = other, .kind = LLE_LIST_DECIMAL, .start = start};
    };
    // b and c have no start number and go on with 6 and 7. d starts at 1 as c does not begin
    // alike, e follows it with 2, and f begins again as its character differs.
    Editor editor(
        {listsIn(u"a\nb\n.\nc\nd\ne\nf", {item(5), item(0), {}, item(0), item(1), item(1), item(1, 1)})});
    EXPECT_EQ(numbered(editor), "a5 b6 . c7 d1 e2 f1 ");
    const std::string first = copied(editor, 0, 1);
    ASSERT_TRUE(editor.DoCommand(LLC_DELETE));
    EXPECT_EQ(numbered(editor), "b5 . c6 d1 e2 f1 ");
    // The caret is in front of d, so a goes on from c with 7, not with its own 5, and d still
    // begins at 1.
    editor.select(6, 6);
    ASSERT_TRUE(editor.DoCommand(LLC_PAGESTREAM, first.data(), int(first.size())));
    EXPECT_EQ(numbered(editor), "b5 . c6 a7 d1 e2 f1 ");
}

} // namespace
