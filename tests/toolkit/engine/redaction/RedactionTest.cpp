/*
 * Redacts words on drawn pages and checks that they are gone from the text, the copies, the files
 * and the pixels, while the print around them stays. The two fixtures compose a page, open it in
 * an editor and keep the untouched picture and the place of the name, because later edits move
 * letters or leave them without a place. Tests with several cases mostly share one page and undo
 * back to the level they started from. Others call the engine on a page editor directly, or give
 * the searches for missed and misread names readings made by hand.
 */
#include "toolkit/engine/redaction/Redaction.h"
#include "platform/core/Files.h"
#include "tests/toolkit/engine/editing/Editor.h"
#include "tests/toolkit/engine/redaction/Blackening.h"
#include "tests/toolkit/engine/redaction/Readings.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/formats/DocumentFile.h"
#include "toolkit/engine/formats/PageStream.h"
#include "toolkit/engine/formats/Readers.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/ReadPage.h"
#include "toolkit/learn/TrainingSet.h"

#include <random>
#include <unistd.h>

using namespace store;

namespace {

// The page must have its text and picture before OpenPage, and the place of the name is taken
// last, from the text as it was drawn. `original` holds on to the first picture, as redaction puts
// another one into the page.
struct Redaction : testing::Test {
    Redaction() {
        PageDraft draft({7000, 2400});
        draft.text({300, 300, 6700, 2100}, u"The witness Marlowe lives here.\nNothing else is known.",
                   {.points = 16});
        editor.page().text = KernelComposePage(*draft.finish(), 200, editor.page().picture);
        original = editor.page().picture;
        editor.OpenPage(0);
        secret = placeOf(u"Marlowe");
    }

    // The result is in twips and follows the text as it stands now, so it has to be asked for
    // before a word is typed over. UnionRect ignores empty rectangles, which lets the sum start
    // from one. The word must be on the page.
    RECT placeOf(const char16_t* word) {
        RECT all{};
        const int start = editor.find(word);
        for (const LLELetter& letter : editor.tree().letters({start, start + lstrlenW(word)}))
            UnionRect(&all, &all, &letter.place);
        return all;
    }
    void typeOver(const char16_t* word, const char16_t* text) {
        editor.select(word);
        editor.type(text);
    }
    // A failed ASSERT leaves just this helper, and the test that called it goes on.
    void redact(const char16_t* text) {
        editor.select(text);
        ASSERT_TRUE(editor.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION));
    }
    // The share runs from 0 to 1, where 1 means that each pixel of the place is black. The twips
    // are converted with the resolution of the given picture, so the same place can be compared in
    // pictures of different size. The place must not be empty, or the division has no meaning.
    static double inkShare(const Picture& picture, const RECT& twips) {
        const RECT area = picture.inPixels(twips);
        return double(picture.pixels().inDepth(1).countInk(area)) / (area.right - area.left) /
               (area.bottom - area.top);
    }
    // Without its zero bytes, UTF-16 text of Latin letters reads like plain bytes. Leaving out the
    // first and the last letter of the name also finds it as "marlowe" or "Marlow".
    static bool namesWitness(const void* data, size_t size) {
        std::string bytes(static_cast<const char*>(data), size);
        std::erase(bytes, 0); // UTF-16 too
        return bytes.find("arlow") != bytes.npos;
    }
    static std::u16string textOf(const TextRef& text) {
        return engine::PageTree(text).string({0, INT32_MAX});
    }
    static std::u16string recognised(const std::shared_ptr<Picture>& picture) {
        return textOf(KernelReadPage(ReadingJob(picture, {}, true, 0), [](int) { return true; }).text);
    }
    // The result is a set of bits, one for each format in which the name still turns up, so 0
    // means that it is nowhere. A format counts if either the clipboard or the direct writer gives
    // the name away. Afterwards the whole text is selected, so a test has to select its word
    // again.
    int formatsThatNameWitness() {
        editor.select(0, editor.tree().length());
        const UINT set = editor.CreateClipboardData(LLE_DATA_FOR_COPY);
        int formats = 0;
        for (const int format : {LLE_PAGESTREAM, LLE_ANSI, LLE_UTF16, LLE_RTF, LLE_CSV}) {
            std::vector<BYTE> bytes;
            DWORD size = 0;
            const void* data = nullptr;
            EXPECT_TRUE(LLEWriteText(*editor.page().text, {}, format, bytes));
            const bool isCopied =
                editor.RenderClipboardData(set, format, size, data) && namesWitness(data, size);
            formats |= isCopied || namesWitness(bytes.data(), bytes.size()) ? format : 0;
        }
        return formats;
    }

    Editor editor{u""};
    std::shared_ptr<Picture> original;
    RECT secret{};
};

TEST_F(Redaction, IsFinal) {
    // The address names the witness as well, and the link also covers a word that stays. Hiding
    // the letters alone would leave the name in the formats that carry addresses.
    const LLECrossRefAttr link{LLE_CROSSREF_LINK, u"", u"mailto:marlowe@example.org"};
    editor.select(u"witness Marlowe");
    editor.DoCommand(LLC_LINK, &link);
    original->thumbnail(300); // derived pictures exist beforehand
    original->blackWhite();
    // All five formats have to contain the name beforehand, else finding it in none of them later
    // would prove nothing.
    ASSERT_EQ(formatsThatNameWitness(), LLE_PAGESTREAM | LLE_ANSI | LLE_UTF16 | LLE_RTF | LLE_CSV);

    editor.select(u"Marlowe");
    editor.notifications.clear();
    ASSERT_TRUE(editor.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION));
    EXPECT_EQ(editor.notifications, "IM");
    EXPECT_EQ(editor.selection().GetTypeEx(), LLE_SELECTION_REDACTED);
    // One block stands for each letter, seven here. The blocks themselves can't be searched for,
    // as the next check shows.
    EXPECT_EQ(editor.text(), "The witness ███████ lives here.\nNothing else is known.");
    EXPECT_EQ(formatsThatNameWitness(), 0);
    LLEFindReplace search{.flags = LLE_FIND, .findText = u"█"};
    EXPECT_FALSE(editor.FindReplaceText(search));

    // The process number keeps test runs side by side from writing to the same file.
    const std::u16string file =
        platform::fromUtf8(testing::TempDir() + "redacted" + std::to_string(getpid()) + ".kwy");
    ASSERT_TRUE(engine::writeDocumentFile(editor.stored, file, 0));
    const auto bytes = platform::readFile(file).value();
    LLE_ERROR error{};
    const PageRef saved = engine::loadDocumentFile(file, error).value().document->at(0);
    DeleteFile(file.c_str());
    EXPECT_FALSE(namesWitness(bytes.data(), bytes.size()));
    EXPECT_EQ(textOf(saved->text), editor.GetPageText().text());

    const auto picture = editor.page().picture;
    // The black and white picture was already derived before redaction. If it were kept from then
    // on, it would still show the name.
    for (const auto& derived : {picture, picture->blackWhite(), saved->picture})
        EXPECT_EQ(inkShare(*derived, secret), 1);
    const auto thumbnail = picture->thumbnail(300);
    // The page of 7000 by 2400 twips is scaled down to the thumbnail. Left and top go one pixel
    // inwards, because an edge pixel may be covered in part: at a width of 300, twip 2000 falls on
    // 85.7, and the area starts at 86. Right and bottom are rounded down and excluded anyway.
    const RECT small{secret.left * thumbnail->width() / 7000 + 1, secret.top * thumbnail->height() / 2400 + 1,
                     secret.right * thumbnail->width() / 7000, secret.bottom * thumbnail->height() / 2400};
    EXPECT_EQ(thumbnail->pixels().inDepth(1).countInk(small),
              (small.right - small.left) * (small.bottom - small.top));

    // That a word of the second line is still read shows that the page was legible, and not merely
    // that reading failed.
    const std::u16string readAgain = recognised(picture);
    EXPECT_EQ(readAgain.find(u"arlow"), readAgain.npos);
    EXPECT_NE(readAgain.find(u"Nothing"), readAgain.npos);
}

// The typed letters bring no place of their own, yet the print of all seven old letters has to go,
// although just six were typed.
TEST_F(Redaction, ReachesTheInkOfAWordThatWasTypedOver) {
    editor.select(u"Marlowe");
    editor.type(u"Marlow");
    editor.select(u"Marlow");
    ASSERT_TRUE(editor.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION));
    EXPECT_EQ(inkShare(*editor.page().picture, secret), 1);
    // The letters checked are the last but one of "witness", the second of "lives" and one in the
    // line below. Those directly beside the name are left out.
    for (const char16_t* neighbour : {u"ss ", u"ives", u"is k"}) {
        const RECT place = editor.tree().letterAt(editor.find(neighbour)).place;
        EXPECT_EQ(inkShare(*editor.page().picture, place), inkShare(*original, place));
    }
}

// A scan of two text boxes, with the ink of a name in the first.
struct RetypedName : testing::Test {
    // Unlike in the fixture above, the place of the name is kept in pixels here, as the comparison
    // of the pictures works on pixels. The range ends before the blank, so that the gap to the
    // next word isn't part of it.
    RetypedName() {
        PageDraft draft({9000, 3000});
        draft.text({300, 300, 8700, 1400}, u"The witness Marlowe lives here.\nNothing else is known.",
                   {.points = 14});
        draft.text({300, 1700, 8700, 2800}, u"She has seen the harbour.\nIt was late.", {.points = 14});
        editor.page().text = KernelComposePage(*draft.finish(), 200, editor.page().picture);
        original = editor.page().picture;
        editor.OpenPage(0);
        for (const LLELetter& letter :
             editor.tree().letters({editor.find(u"Marlowe"), editor.find(u" lives")})) {
            const RECT place = original->inPixels(letter.place);
            UnionRect(&secret, &secret, &place);
        }
    }
    void selectAll() { editor.select(0, editor.tree().length()); }
    // The mark is set first and the text is typed afterwards, at a caret in front of `place`. Thus
    // the new letters have to get their mark, if any, from what stands beside them.
    void markNameThenTypeBefore(const char16_t* place, std::u16string_view text) {
        editor.select(u"Marlowe");
        ASSERT_TRUE(editor.DoCommand(LLC_MARK, LLE_MARK_REDACTION));
        editor.select(editor.find(place), editor.find(place));
        editor.type(text);
    }
    // The words are rendered before they are deleted, and the target is looked up afterwards,
    // since the deletion shifts the positions behind it. With `staysHere` the words are on the
    // page twice in the end.
    void move(const char16_t* words, const char16_t* behind, bool staysHere = false) {
        editor.select(words);
        const UINT set = editor.CreateClipboardData(LLE_DATA_FOR_COPY);
        DWORD size = 0;
        const void* data = nullptr;
        ASSERT_TRUE(editor.RenderClipboardData(set, LLE_PAGESTREAM, size, data));
        ASSERT_TRUE(staysHere || editor.DoCommand(LLC_DELETE));
        const int position = editor.find(behind) + lstrlenW(behind);
        editor.select(position, position);
        ASSERT_TRUE(editor.DoCommand(LLC_PAGESTREAM, data, int(size)));
    }
    void paste(std::u16string_view text) { // from another document
        Editor other{std::u16string(text)};
        other.select(0, int(text.size()));
        DWORD size = 0;
        const void* data = nullptr;
        ASSERT_TRUE(other.RenderClipboardData(other.CreateClipboardData(LLE_DATA_FOR_COPY), LLE_PAGESTREAM,
                                              size, data));
        ASSERT_TRUE(editor.DoCommand(LLC_PAGESTREAM, data, int(size)));
    }
    void expectHidden(const char16_t* words, const std::string& after) {
        editor.select(words);
        expectHidden(LLE_REDACT_SELECTION, after);
    }
    // The picture is compared with the scan as it was before any edit, not with the last state.
    // Nothing of the name's ink may be left, and the loss around it must stay below one percent.
    // So a case must not start with the black bars of the one before.
    void expectHidden(int what, const std::string& after) {
        ASSERT_TRUE(editor.DoCommand(LLC_REDACT, what));
        const Pixels before = original->pixels().inDepth(1);
        const auto [left, taken] =
            blackeningOf(before, before.onlyWithin({&secret, 1}), editor.page().picture->pixels().inDepth(1));
        EXPECT_EQ(left, 0) << after;
        EXPECT_LT(taken, 0.01) << after;
    }

    Editor editor{u""};
    std::shared_ptr<Picture> original;
    RECT secret{};
};

TEST_F(RetypedName, KeepsThePlaceOfWhatItReplaced) {
    // The name is spelt differently and words are added and dropped around it, so its old place
    // can't be found by counting letters or by looking for the same word.
    const std::u16string corrected = u"The honest witness Marlow lives here.\nNothing is known.\n"
                                     u"She has seen the harbour.\nIt was late.";
    const struct {
        const char* name;
        std::function<void()> retype;
    } cases[] = {{"pasted over the page",
                  [&] {
                      selectAll();
                      editor.DoCommand(LLC_TEXT, corrected.c_str(), -1);
                  }},
                 {"typed anew across two boxes",
                  [&] {
                      // The selection runs from the first text box into the second, so the typed
                      // text replaces words of both.
                      editor.select(editor.find(u"witness"), editor.find(u"seen"));
                      editor.type(u"witness Marlow lives here. Nothing else is known. She has ");
                  }},
                 {"typed with a slip",
                  [&] {
                      // "Marko" without its last two letters is "Mar", and "low" makes it
                      // "Marlow". The place must survive although some of the typed letters were
                      // deleted again.
                      editor.select(u"Marlowe");
                      editor.type(u"Marko");
                      editor.press(LLE_KEY_BACKSPACE);
                      editor.press(LLE_KEY_BACKSPACE);
                      editor.type(u"low");
                  }},
                 {"typed and moved",
                  [&] {
                      editor.select(u"Marlowe");
                      editor.type(u"Marlow");
                      move(u"Marlow ", u"It was ");
                  }},
                 {"replaced and moved", [&] {
                      LLEFindReplace search{
                          .flags = LLE_FIND_REPLACEALL, .findText = u"Marlowe", .replaceText = u"Marlow"};
                      EXPECT_TRUE(editor.FindReplaceText(search));
                      move(u"Marlow ", u"It was ");
                  }}};
    for (const auto& [name, retype] : cases) {
        const int levels = editor.GetUndoLevels();
        retype();
        expectHidden(u"Marlow", name);
        // Each step since the start of the case is taken back, the redaction included. The page
        // must then hold the very picture object it started with, not an equal copy, or the next
        // case would begin on a changed page.
        while (editor.GetUndoLevels() > levels)
            ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
        ASSERT_EQ(editor.page().picture, original);
    }
}

// Whoever corrects it after marking must not pass it on.
TEST_F(RetypedName, StaysMarkedForRedaction) {
    // The typed text replaces a piece that can be smaller or larger than the marked name, and the
    // name must be told from the words around it. With "owe lives" replaced by "ow lives", the
    // remaining "Marl" and the new "ow" give six blocks. With "witnes livez" nothing in the text
    // stands for the name any more, so no block appears, but its ink still has to go.
    const struct {
        const char16_t* replaced;
        const char16_t* typed;
        const char* redacted;
    } cases[] = {{u"Marlowe", u"Marlow", "The witness ██████ lives here."},
                 {u"Marlowe", u"Marlowes", "The witness ████████ lives here."},
                 {u"Marlowe", u"Karl Marlowe", "The witness ████ ███████ lives here."},
                 {u"Marlowe", u"Marlowe still", "The witness ███████ still lives here."},
                 {u"Marlowe", u"Marlow still", "The witness ██████ still lives here."},
                 {u"witness Marlowe lives", u"witnes livez", "The witnes livez here."},
                 {u"owe lives", u"ow lives", "The witness ██████ lives here."},
                 {u"witness Marlowe", u"witnes Marlow", "The witnes ██████ lives here."},
                 {u"M", u"N", "The witness ███████ lives here."},
                 {u"e lives", u"a lives", "The witness ███████ lives here."},
                 {u"Marlowe", u"Smith saw it. He", "The witness █████ saw it. He lives here."},
                 {u"Marlowe", u"Marl owe still", "The witness ████ ███ still lives here."},
                 {u"owe", u"ey is said", "The witness ██████ is said lives here."},
                 {u"witness Marlowe lives", u"man Smith sits right", "The man █████ sits right here."},
                 {u"witness Marlowe", u"old Dr. Anna Smith. He", "The old ███ ████ ██████ He lives here."},
                 {u"Marlowe lives", u"Anna Lindqvist stays", "The witness ████ █████████ stays here."},
                 {u"witness Marlowe", u"witness Anna Marlow", "The witness ████ ██████ lives here."},
                 {u"Marlowe lives here", u"Smith", "The witness █████."}};
    // Typing over a selection and deleting it first must come to the same. In the second round the
    // marked letters are already gone when the new ones arrive.
    for (const bool deletesFirst : {false, true})
        for (const auto& [replaced, typed, redacted] : cases) {
            const int levels = editor.GetUndoLevels();
            editor.select(u"Marlowe");
            ASSERT_TRUE(editor.DoCommand(LLC_MARK, LLE_MARK_REDACTION));
            editor.select(replaced);
            if (deletesFirst)
                editor.press(LLE_KEY_BACKSPACE);
            editor.type(typed);
            expectHidden(LLE_REDACT_MARKED, redacted);
            // Just the first line is compared. `expectHidden` has already looked at the pixels,
            // with the expected line as its message.
            EXPECT_EQ(editor.text().substr(0, editor.text().find('\n')), redacted);
            while (editor.GetUndoLevels() > levels)
                ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
        }
}

// All of a name is as secret as the misread word that it corrects; what is written on behind it is new text.
TEST_F(RetypedName, IsMarkedAsFarAsTheNameGoes) {
    // The mark spreads over first names, titles, particles such as "van der", initials and groups
    // of digits, and stops at ordinary words: of "van der Berg said" the last word stays. Signs
    // attached to a marked word are hidden with it, so "Smith-Jones," takes twelve blocks. If the
    // new text begins with a sentence, as "The old" does, just its first word is hidden.
    const struct {
        const char16_t* typed;
        const char* redacted;
    } cases[] = {{u"Anna Lindqvist", "████ █████████"},
                 {u"de la Cruz", "██ ██ ████"},
                 {u"van der Berg said", "███ ███ ████ said"},
                 {u"Anna de la Cruz. He", "████ ██ ██ █████ He"},
                 {u"Jean d'Alembert", "████ ██████████"},
                 {u"Dr. J. R. Smith-Jones, Jim", "███ ██ ██ ████████████ ███"},
                 {u"Prof. Anna Lee. The", "█████ ████ ████ The"},
                 {u"12. März 1961", "███ ████ ████"},
                 {u"Anna Marlowe", "████ ███████"},
                 {u"Anna Maria Marlow now", "████ █████ ██████ now"},
                 {u"de la Marlowe", "██ ██ ███████"},
                 {u"020 7946 0018", "███ ████ ████"},
                 {u"Smith was in Paris. The", "█████ was in Paris. The"},
                 {u"The old Dr. Anna Smith. He", "███ old Dr. Anna Smith. He"}};
    // Each way starts with the marked name selected. The results must not depend on the way,
    // though some delete the name before anything new arrives and others exchange it in a single
    // step.
    const std::pair<const char*, std::function<void(const char16_t*)>> ways[] = {
        {"typed", [&](const char16_t* text) { editor.type(text); }},
        {"typed after Backspace",
         [&](const char16_t* text) {
             editor.press(LLE_KEY_BACKSPACE);
             editor.type(text);
         }},
        {"typed after Delete",
         [&](const char16_t* text) {
             editor.press(LLE_KEY_DELETE);
             editor.type(text);
         }},
        {"typed after cutting",
         [&](const char16_t* text) {
             editor.DoCommand(LLC_DELETE);
             editor.type(text);
         }},
        {"entered in one go",
         [&](const char16_t* text) { ASSERT_TRUE(editor.DoCommand(LLC_TEXT, text, -1)); }},
        {"pasted", [&](const char16_t* text) { paste(text); }},
        {"replaced everywhere",
         [&](const char16_t* text) {
             LLEFindReplace search{.flags = LLE_FIND_REPLACEALL, .findText = u"Marlowe", .replaceText = text};
             ASSERT_TRUE(editor.FindReplaceText(search));
         }},
        {"proofread", [&](const char16_t* text) {
             // Proofreading names the letters by the object of the first one and their number,
             // seven here, and doesn't use the selection.
             const LLEObject first = editor.tree().objectAt(editor.find(u"Marlowe"));
             ASSERT_TRUE(editor.DoCommand(LLC_PROOF, &first, 7, text, lstrlenW(text)));
         }}};
    for (const auto& [way, enter] : ways)
        for (const auto& [typed, redacted] : cases) {
            const int levels = editor.GetUndoLevels();
            editor.select(u"Marlowe");
            ASSERT_TRUE(editor.DoCommand(LLC_MARK, LLE_MARK_REDACTION));
            enter(typed);
            expectHidden(LLE_REDACT_MARKED, way);
            EXPECT_EQ(editor.text().substr(0, editor.text().find('\n')),
                      "The witness " + std::string(redacted) + " lives here.")
                << way;
            while (editor.GetUndoLevels() > levels)
                ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
        }
}

// Between the deletion and the new text the page has no marked letter at this spot. The mark must
// therefore be remembered by the page itself, through undo and redo as well.
TEST_F(RetypedName, StaysMarkedHoweverItWasDeletedAndEnteredAgain) {
    const std::u16string_view entered = u"Smith was late.";
    const auto erase = [&] { editor.press(LLE_KEY_BACKSPACE); };
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"cut",
         [&] {
             editor.DoCommand(LLC_DELETE);
             editor.type(entered);
         }},
        {"erased word by word",
         [&] {
             // The caret stands in front of "lives", so Control and Backspace take the name along
             // with the blank behind it. That is why a blank is typed after the new text here, and
             // all ways end with the same line.
             editor.select(editor.find(u"lives"), editor.find(u"lives"));
             editor.press(LLE_KEY_BACKSPACE, LLE_KEYSTATE_CONTROL);
             editor.type(entered);
             editor.type(u" ");
         }},
        {"typed wrongly and undone",
         [&] {
             erase();
             editor.type(u"Jones");
             ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
             editor.type(entered);
         }},
        {"deleted again by Redo",
         [&] {
             // After this the deletion in force is the one that Redo has made, and it must have
             // left the same memory of the mark as the first.
             erase();
             ASSERT_TRUE(editor.DoCommand(LLC_UNDO) && editor.DoCommand(LLC_REDO));
             editor.type(entered);
         }},
        {"pasted", [&] {
             erase();
             paste(entered);
         }}};
    for (const auto& [name, enter] : ways) {
        const int levels = editor.GetUndoLevels();
        editor.select(u"Marlowe");
        ASSERT_TRUE(editor.DoCommand(LLC_MARK, LLE_MARK_REDACTION));
        enter();
        expectHidden(LLE_REDACT_MARKED, name);
        // Just the first word of what was entered takes the place of the name, the rest of the
        // sentence is new text and stays legible.
        EXPECT_TRUE(editor.text().starts_with("The witness █████ was late. lives here."))
            << name << editor.text();
        while (editor.GetUndoLevels() > levels)
            ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
    }
}

TEST_F(RetypedName, IsMarkedWithTheLettersThatAreAddedToIt) {
    // This looks at the first letter of the found text alone, so each string below is chosen to
    // begin with the letter in question.
    const auto isMarked = [&](const char16_t* text) {
        const int start = editor.find(text);
        return bool(editor.tree().letterAt(start).flags & LETTER_REDACTIONMARK);
    };
    // The mark leaves out the first and the last letter of the name. Proofreading with a length of
    // 0 then inserts "old K" before the marked part, and "z too, " is typed behind it, which gives
    // "Mold Karlowz too, e lives". The letters that touch the marked ones, "K" and "z", take on
    // the mark, and those beyond a blank don't.
    editor.select(u"arlow");
    ASSERT_TRUE(editor.DoCommand(LLC_MARK, LLE_MARK_REDACTION));
    const LLEObject first = editor.tree().objectAt(editor.find(u"arlow"));
    ASSERT_TRUE(editor.DoCommand(LLC_PROOF, &first, 0, u"old K", 5));
    editor.select(editor.find(u"e lives"), editor.find(u"e lives"));
    editor.type(u"z too, ");
    EXPECT_TRUE(isMarked(u"Karlowz") && isMarked(u"z too"));
    EXPECT_FALSE(isMarked(u"old K") || isMarked(u" too") || isMarked(u"too"));
}

TEST_F(RetypedName, IsMarkedFromItsFirstLetterThoughThatIsTypedLater) {
    // Of "honest Mc" just the part that grows together with the name is hidden: "McMarlowe" has
    // nine letters, and "honest" stays.
    markNameThenTypeBefore(u"Marlowe", u"honest Mc");
    ASSERT_TRUE(editor.DoCommand(LLC_REDACT, LLE_REDACT_MARKED));
    EXPECT_EQ(editor.text().substr(0, editor.text().find('\n')), "The witness honest █████████ lives here.");
}

TEST_F(RetypedName, TakesOnlyItsOwnInkWhenThePageIsTypedAnew) {
    // "Marlowe" first becomes "Macarlowe", then the whole page is replaced by a text that spells
    // the name with a "v". The nine letters have to be matched with the marked word even so, and
    // no ink of the other replaced words may go with it.
    markNameThenTypeBefore(u"arlowe", u"ac");
    selectAll();
    ASSERT_TRUE(editor.DoCommand(LLC_TEXT, u"A witness: Macarlove\n5 o'clock", -1));
    expectHidden(LLE_REDACT_MARKED, "all typed anew");
    EXPECT_EQ(editor.text(), "A witness: █████████\n5 o'clock");
}

// By somebody who corrects a table with a marked name in it, as a whole or some of its cells.
TEST(MarkedCell, StaysMarkedWhereverItsNameStandsInTheNewText) {
    const auto replace = [](Editor& editor, const char16_t* text) { editor.DoCommand(LLC_TEXT, text, -1); };
    const auto type = [](Editor& editor, const char16_t* text) { editor.type(text); };
    // The group makes the command count as pasting, whereas `replace` enters the same kind of text
    // without one.
    const auto paste = [](Editor& editor, const char16_t* text) {
        editor.DoCommand(LLC_BEGIN, LLC_PASTE, LLE_GROUP_PLAIN);
        editor.DoCommand(LLC_TEXT, text, -1);
        editor.DoCommand(LLC_END);
    };
    // The selection runs from the first cell to the one given here, counted from 0. The new text
    // can put the name into another row or column, and its mark must follow: with "Pens" and "Ink"
    // exchanged, "Smith" is hidden in the second row. With just the first column selected, the
    // marked cell isn't touched and keeps its five letters "Smlth". Where three columns are
    // entered, the row that wasn't selected gets an empty cell.
    const struct {
        int bottom, right; // of the selected cells; -1: all of the page
        const char16_t* typed;
        const char* redacted;
        std::function<void(Editor&, const char16_t*)> enter;
    } cases[] = {
        {0, 1, u"Ink\tSmith", "For\nInk\t█████\nPens\t12.00\nEnd", replace},
        {1, 1, u"Pens\t12.00\r\nInk\tSmith", "For\nPens\t12.00\nInk\t█████\nEnd", replace},
        {1, 0, u"Pen\nInk", "For\nPen\t█████\nInk\t12.00\nEnd", replace},
        {0, 1, u"Ink\tSmith\tPens", "For\nInk\t█████\tPens\t\nPens\t12.00\nEnd", replace},
        {0, 1, u"Ink\tSmith\tSmith", "For\nInk\t█████\t█████\t\nPens\t12.00\nEnd", replace},
        {1, 1, u"Smith ink", "For\n█████ ink\t\n\t\nEnd", type},
        {1, 1, u"Smith\tInk\n12.00\tPens", "For\n█████\tInk\n12.00\tPens\nEnd", paste},
        {-1, 0, u"For\nPens\t12.00\nInk\tSmith\nEnd", "For\nPens\t12.00\nInk\t█████\nEnd", replace},
    };
    for (const auto& [bottom, right, typed, redacted, enter] : cases) {
        // Each case has a page and an editor of its own, so nothing has to be undone here.
        PageDraft draft;
        draft.text({500, 200, 7500, 400}, u"For");
        draft.table({500, 500, 7500, 2500}, {{u"Ink", u"Smlth"}, {u"Pens", u"12.00"}}, {});
        draft.text({500, 2600, 7500, 2900}, u"End");
        Editor editor({draft.finish()});
        editor.select(u"Smlth");
        ASSERT_TRUE(editor.DoCommand(LLC_MARK, LLE_MARK_REDACTION));
        if (bottom < 0)
            editor.select(0, editor.tree().length());
        else
            editor.selectCells(0, 0, bottom, right);
        enter(editor, typed);
        ASSERT_TRUE(editor.DoCommand(LLC_REDACT, LLE_REDACT_MARKED));
        EXPECT_EQ(editor.text(), redacted);
    }
}

TEST_F(RetypedName, GoesFromThePictureThoughItsTextWasDeletedAfterMarking) {
    // In each of these ways the marked letters leave the text before redaction, so that the
    // picture alone still shows the name. In the second, a letter is also typed and taken back at
    // the same spot, which must not wipe out what is known of the deleted ones. In the third, an
    // empty replacement deletes the name and its blank.
    const std::function<void()> deletions[] = {
        [&] {
            editor.select(u"witness Marlowe");
            editor.DoCommand(LLC_DELETE);
        },
        [&] {
            editor.select(editor.find(u" lives"), editor.find(u" lives"));
            for (int letter = 0; letter < 7; ++letter)
                editor.press(LLE_KEY_BACKSPACE);
            editor.type(u"x");
            editor.press(LLE_KEY_BACKSPACE);
        },
        [&] {
            LLEFindReplace search{.flags = LLE_FIND_REPLACEALL, .findText = u"Marlowe "};
            EXPECT_TRUE(editor.FindReplaceText(search));
        }};
    for (const auto& deleteIt : deletions) {
        const int levels = editor.GetUndoLevels();
        editor.select(u"Marlowe");
        ASSERT_TRUE(editor.DoCommand(LLC_MARK, LLE_MARK_REDACTION));
        deleteIt();
        expectHidden(LLE_REDACT_MARKED, editor.text());
        // The memory of the deleted name counts as a mark, and it has to be used up by redaction,
        // or the page would go on asking for one. After undoing everything there is none either,
        // as the marking itself is taken back.
        EXPECT_FALSE(LLEHasRedactionMarks(*editor.page().text));
        while (editor.GetUndoLevels() > levels)
            ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
        EXPECT_FALSE(LLEHasRedactionMarks(*editor.page().text));
    }

    editor.select(u"Marlowe");
    editor.DoCommand(LLC_MARK, LLE_MARK_REDACTION);
    deletions[0]();
    // The name exists neither as text nor as a marked letter by now, so the page stream has to
    // carry the place of its ink.
    const auto bytes = engine::writePageStream(*editor.page().text); // saved and opened again
    editor.page().text = engine::readPageStream({reinterpret_cast<const BYTE*>(bytes.data()), bytes.size()});
    expectHidden(LLE_REDACT_MARKED, "opened again");
}

TEST_F(RetypedName, StaysMarkedWhenItsBoxWasAPictureMeanwhile) {
    editor.select(u"Marlowe");
    ASSERT_TRUE(editor.DoCommand(LLC_MARK, LLE_MARK_REDACTION));
    // The identifier is taken before the conversion and used for the way back, so it has to stay
    // the same while the box is a picture.
    const _LS_OBJID box = editor.node(LayoutKind::TextBox).id;
    ASSERT_TRUE(editor.DoCommand(LLC_CONVERT, LLE_CONVERT_PICTURE, &box, 1));
    ASSERT_TRUE(editor.DoCommand(LLC_CONVERT, LLE_CONVERT_TEXT, &box, 1));
    // If the second reading had missed the name, its text couldn't carry a mark, and the checks
    // below would fail for another reason.
    ASSERT_GE(editor.find(u"Marlowe"), 0) << editor.text();
    expectHidden(LLE_REDACT_MARKED, "read again");
    EXPECT_TRUE(editor.text().starts_with("The witness ███████ lives here.")) << editor.text();
}

TEST_F(RetypedName, IsMarkedWhereItIsReadAgainAlsoWhenOnlyItsCopyWasMarked) {
    // The name now stands twice, in its own box and, as a copy, in the second one. Just the copy
    // gets marked, and then the first box is read again.
    move(u"Marlowe ", u"It was ", true);
    // The word behind it tells the copy from the first occurrence, which is followed by "lives".
    const int copy = editor.find(u"Marlowe late");
    editor.select(copy, copy + 7);
    ASSERT_TRUE(editor.DoCommand(LLC_MARK, LLE_MARK_REDACTION));
    const _LS_OBJID box = editor.node(LayoutKind::TextBox).id;
    ASSERT_TRUE(editor.DoCommand(LLC_CONVERT, LLE_CONVERT_PICTURE, &box, 1));
    ASSERT_TRUE(editor.DoCommand(LLC_CONVERT, LLE_CONVERT_TEXT, &box, 1));
    // The copy stands for the print in the first box. Reading that box again must therefore mark
    // the name there too, and both are hidden.
    expectHidden(LLE_REDACT_MARKED, "read again");
    EXPECT_EQ(editor.text(), "The witness ███████ lives here.\nNothing else is known.\n"
                             "She has seen the harbour.\nIt was ███████ late.");
}

TEST_F(RetypedName, LeavesTheInkOfANeighbourThatWasReplacedAndThenDeleted) {
    // Each replacement is combined with each deletion. At the end the print of "lives" has no
    // letter in the text, and it lies right beside the name. Redacting the name must not take it
    // for a lost part of the name, however it came to be without text.
    const std::pair<const char*, std::function<void()>> replacements[] = {
        {"by proofreading",
         [&] {
             const LLEObject first = editor.tree().objectAt(editor.find(u"lives"));
             ASSERT_TRUE(editor.DoCommand(LLC_PROOF, &first, 5, u"stays", 5));
         }},
        {"everywhere",
         [&] {
             LLEFindReplace search{
                 .flags = LLE_FIND_REPLACEALL, .findText = u"lives", .replaceText = u"stays"};
             ASSERT_TRUE(editor.FindReplaceText(search));
         }},
        {"letter by letter",
         [&] {
             editor.select(u"lives");
             editor.type(u"stays");
         }},
        {"in one go",
         [&] {
             editor.select(u"lives");
             ASSERT_TRUE(editor.DoCommand(LLC_TEXT, u"stays", -1));
         }},
        {"by what was copied elsewhere", [&] {
             editor.select(u"lives");
             paste(u"stays");
         }}};
    const auto goBehind = [&] { // where typing has left the caret
        const int end = editor.find(u"stays") + 5;
        editor.select(end, end);
    };
    const std::pair<const char*, std::function<void()>> deletions[] = {
        {"with Delete",
         [&] {
             editor.select(u"stays");
             editor.press(LLE_KEY_DELETE);
         }},
        {"by cutting it out",
         [&] {
             editor.select(u"stays");
             ASSERT_TRUE(editor.DoCommand(LLC_DELETE));
         }},
        {"with Backspace",
         [&] {
             goBehind();
             for (int letter = 0; letter < 5; ++letter)
                 editor.press(LLE_KEY_BACKSPACE);
         }},
        {"as a word", [&] {
             goBehind();
             editor.press(LLE_KEY_BACKSPACE, LLE_KEYSTATE_CONTROL);
         }}};
    for (const auto& [replacement, replace] : replacements)
        for (const auto& [deletion, erase] : deletions) {
            const int levels = editor.GetUndoLevels();
            replace();
            erase();
            // The deletion has to have worked, or the case would test nothing but an ordinary
            // neighbour.
            ASSERT_EQ(editor.find(u"stays"), -1);
            expectHidden(u"Marlowe", std::string("replaced ") + replacement + " and deleted " + deletion);
            while (editor.GetUndoLevels() > levels)
                ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
        }
}

// Somebody may have corrected it before marking the rest.
TEST_F(RetypedName, GoesWithTheLettersThatWereDeletedFromIt) {
    // The first case deletes the end of the name together with the rest of the line. The print of
    // "owe" belongs to the name and must go with "Marl", while "lives here." has to stay.
    const auto erase = [&](const char16_t* text) {
        editor.select(text);
        ASSERT_TRUE(editor.DoCommand(LLC_DELETE));
    };
    erase(u"owe lives here.");
    expectHidden(u"Marl", "at the end of a line");

    // Undoing until the command refuses brings back the page as it was opened, with its picture.
    while (editor.DoCommand(LLC_UNDO)) {
    }
    // Here the name loses its first letter before the marking and the word behind it afterwards,
    // so there are gaps on both sides of what is left.
    erase(u"M");
    editor.select(u"arlowe lives here");
    ASSERT_TRUE(editor.DoCommand(LLC_MARK, LLE_MARK_REDACTION));
    erase(u"lives ");
    ASSERT_TRUE(editor.DoCommand(LLC_REDACT, LLE_REDACT_MARKED));
    // Other words were marked along with the name and lose their ink rightly, so just the ink that
    // is left of the name is judged.
    const Pixels before = original->pixels().inDepth(1), after = editor.page().picture->pixels().inDepth(1);
    EXPECT_EQ(blackeningOf(before, before.onlyWithin({&secret, 1}), after).nameLeft, 0) << "before a gap";
}

// Nothing was printed where it stands now, but words that have been moved.
TEST_F(RetypedName, TakesNoInkWhenItIsNewOnThePage) {
    // After "lives " has been moved away, "Smith" is typed right where it was printed, between the
    // name and "here". The print in that gap belongs to the moved word and not to the new one, so
    // none of it may go.
    const struct {
        const char16_t *moved, *behind, *before;
    } cases[] = {
        {u"lives ", u"It was ", u"here"}, {u"lives ", u"The ", u"witness"}, {u"here", u"The ", u"."}};
    for (const auto& [moved, behind, before] : cases) {
        const int levels = editor.GetUndoLevels();
        move(moved, behind);
        editor.select(editor.find(before), editor.find(before));
        editor.type(u"Smith ");
        editor.select(u"Smith");
        ASSERT_TRUE(editor.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION));
        // The whole scan is passed as the ink to be hidden, so a value of 1 means that all of it
        // is still there.
        const Pixels former = original->pixels().inDepth(1);
        EXPECT_EQ(blackeningOf(former, former, editor.page().picture->pixels().inDepth(1)).nameLeft, 1)
            << editor.text();
        while (editor.GetUndoLevels() > levels)
            ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
    }
}

// Or the page would grow with each of these moves, and every later step with it.
TEST_F(RetypedName, IsNotedOnceHoweverOftenItGoesAndComesBack) {
    // The name is moved into the second box and back to its old spot, which leaves the text as it
    // was. What is counted are the places of ink that the page remembers apart from its letters.
    const auto placesNotedAfterMoves = [&] {
        move(u"Marlowe ", u"It was ");
        move(u"Marlowe ", u"witness ");
        return editor.page().text->unmarkedInk.size() + editor.page().text->markedInk.size();
    };
    // There is one place for each of the seven letters and none for the blank that moves with
    // them. Marking may add places once, but the second round must not add more in either state.
    const size_t letters = placesNotedAfterMoves();
    EXPECT_EQ(letters, 7);
    EXPECT_EQ(placesNotedAfterMoves(), letters);
    editor.select(u"Marlowe");
    ASSERT_TRUE(editor.DoCommand(LLC_MARK, LLE_MARK_REDACTION));
    const size_t all = placesNotedAfterMoves();
    EXPECT_GT(all, letters);
    EXPECT_EQ(placesNotedAfterMoves(), all);
}

TEST_F(RetypedName, IsTypedForAllWhoAsk) {
    // Typed letters report that they are typed and have no place: the right edge is 0. Callers can
    // tell by this that the letter wasn't found in the scan.
    editor.select(u"Marlowe");
    editor.type(u"Marlow");
    int info[LLE_INFO_SIZE];
    ASSERT_TRUE(LLEGetCharacter(*editor.page().text, editor.find(u"Marlow"), info));
    EXPECT_TRUE(info[LLE_INFO_STATE] & LLE_STATE_TYPED);
    EXPECT_EQ(info[LLE_INFO_RIGHT], 0);
}

// Only what is marked goes from the scan.
TEST_F(Redaction, LeavesTheInkOfTextThatWasMovedOrDeletedBesideIt) {
    // The places are taken from the untouched page, since the words stand elsewhere or nowhere
    // later on.
    const std::pair<const char16_t*, RECT> words[] = {{u"witness", placeOf(u"witness")},
                                                      {u"lives", placeOf(u"lives")}};
    enum Fate { Moved, Deleted, DeletedBeforeSaving };
    for (const Fate fate : {Moved, Deleted, DeletedBeforeSaving}) {
        const int levels = editor.GetUndoLevels();
        for (const auto& [word, place] : words) {
            editor.select(word);
            DWORD size = 0;
            // The copy is rendered before the word is deleted and inserted at the very start of
            // the text. So the print on both sides of the name has its letters far away, or none
            // at all.
            const void* data = nullptr;
            const UINT set = editor.CreateClipboardData(LLE_DATA_FOR_COPY);
            ASSERT_TRUE(editor.RenderClipboardData(set, LLE_PAGESTREAM, size, data));
            const std::string bytes(static_cast<const char*>(data), size);
            ASSERT_TRUE(editor.DoCommand(LLC_DELETE));
            editor.select(0, 0);
            if (fate == Moved)
                ASSERT_TRUE(editor.DoCommand(LLC_PAGESTREAM, bytes.data(), int(bytes.size())));
        }
        // Writing and reading the page must not lose the knowledge that the ink beside the name
        // belonged to other words.
        if (fate == DeletedBeforeSaving) {
            const auto bytes = engine::writePageStream(*editor.page().text);
            editor.page().text =
                engine::readPageStream({reinterpret_cast<const BYTE*>(bytes.data()), bytes.size()});
            editor.OpenPage(0);
        }
        editor.select(u"Marlowe");
        ASSERT_TRUE(editor.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION));
        EXPECT_EQ(inkShare(*editor.page().picture, secret), 1);
        // A neighbour may gain up to a tenth of its ink, as the black bar can touch its edge.
        for (const auto& [word, place] : words)
            EXPECT_LT(inkShare(*editor.page().picture, place), 1.1 * inkShare(*original, place)) << fate;
        while (editor.GetUndoLevels() > levels)
            ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
    }
}

// Where there is so much noise that no blank is without ink, reading may miss the words in the middle of a
// line.
TEST(NoisyName, LeavesWhatWasNotReadBehindATab) {
    engine::NodeIds ids;
    engine::PageEditor editor{engine::PageTree(readingOf(u"Marlowe\t          left")), ids};
    std::vector<RECT> noise;
    // Each pixel column gets one dark pixel, by turns in row 12 and row 15. At 144 dpi the line of
    // letters lies between rows 10 and 20, so no column within it is free of ink, and the end of
    // the name can't be recognised by a blank one.
    for (int left = 0; left < 1000; ++left)
        noise.push_back({left, 12 + 3 * (left % 2), left + 1, 13 + 3 * (left % 2)});
    const auto paper = emptyPicture();
    auto picture = Picture::from(paper->pixels().inDepth(1).blackened(noise), 144, 144);
    // This area begins well behind the tab and reaches to the first letter of "left". The text has
    // mostly blanks there, as if the words had been missed.
    const auto inkBehind = [&] {
        return picture->pixels().countInk(picture->inPixels({1000, 100, 1900, 200}));
    };
    const int64_t before = inkBehind();
    ASSERT_TRUE(engine::redact(editor, {{0, 7}}, picture));
    EXPECT_EQ(inkBehind(), before);
}

TEST_F(Redaction, EndsAtABlankThatIsFullOfSpecks) {
    const RECT nextWord = editor.tree().letterAt(editor.find(u"lives")).place;
    // The generator starts from its default seed, so the specks are the same in each run. One
    // pixel in forty at most is darkened, which is enough to leave specks in the blanks.
    std::minstd_rand dice;
    std::vector<RECT> specks;
    for (int i = original->width() * original->height() / 40; i > 0; --i) {
        const int x = int(dice() % unsigned(original->width())),
                  y = int(dice() % unsigned(original->height()));
        specks.push_back({x, y, x + 1, y + 1});
    }
    auto picture = Picture::from(original->pixels().inDepth(1).blackened(specks), 200, 200);
    const double before = inkShare(*picture, nextWord);
    engine::NodeIds ids;
    engine::PageEditor page{editor.tree(), ids};
    const int name = editor.find(u"Marlowe"), end = name + 7;
    // With all that follows the name removed from the text, no letter tells where the next word
    // begins. Redaction has to find the end of the name in the ink, in spite of the specks.
    page.replace({end, page.tree().length()}, {}); // nobody has read it
    ASSERT_TRUE(engine::redact(page, {{name, end}}, picture));
    EXPECT_EQ(inkShare(*picture, secret), 1);
    EXPECT_EQ(inkShare(*picture, nextWord), before);
}

// Recognition may make "Marl," of "Marlowe,", and somebody may have typed over it.
TEST_F(Redaction, TakesLettersThatWereReadAsTheSignBehindThem) {
    const int name = editor.find(u"known"), sign = name + 5;
    // This one takes positions instead of a word and hides the helper of the fixture within this
    // test.
    const auto placeOf = [&](int first, int end) {
        return engine::placeOf(editor.tree().letters({first, end}));
    };
    // The column above the full stop reaches up to the top of the letters. It is blank on the page
    // and shows whether redaction went beyond the name.
    RECT overPoint = placeOf(sign, sign + 1);
    overPoint.top = placeOf(name, sign).top;
    for (const bool isMisread : {true, false})
        for (const bool isTyped : {false, true}) {
            SCOPED_TRACE(testing::Message() << isMisread << isTyped);
            engine::NodeIds ids;
            engine::PageEditor page{editor.tree(), ids};
            if (isMisread) {
                // The sign is stretched over the print of "wn." and the two letters are then
                // deleted, which leaves "kno" and a very wide full stop. The place is changed
                // first, because the deletion moves the sign to another position.
                page.changeLetters({sign, sign + 1},
                                   [&](LLELetter& letter) { letter.place = placeOf(sign - 2, sign + 1); });
                page.replace({sign - 2, sign}, {});
            }
            // In the misread text the name is two letters shorter, and just "kno" is passed to be
            // redacted.
            const int end = isMisread ? sign - 2 : sign;
            if (isTyped)
                page.changeLetters({name, end}, [](LLELetter& letter) { letter.place = {}; });
            auto picture = original;
            ASSERT_TRUE(engine::redact(page, {{name, end}}, picture));
            // The places come from the untouched text, so the two letters that were read as the
            // sign are checked as well.
            for (const LLELetter& letter : editor.tree().letters({name, sign}))
                EXPECT_EQ(inkShare(*picture, letter.place), 1);
            if (!isMisread)
                EXPECT_EQ(inkShare(*picture, overPoint), inkShare(*original, overPoint));
            // This is the last letter of the word before the name, on the other side of a blank.
            const RECT before = placeOf(name - 2, name - 1);
            EXPECT_EQ(inkShare(*picture, before), inkShare(*original, before));
        }
}

TEST_F(Redaction, LeavesTheInkOfAWordThatWasDeletedBesideANameInOtherLetters) {
    // The retyped name differs from the printed one in its first letter alone. It has to be
    // matched with the print of the name, and must not claim that of the deleted neighbour as
    // well.
    const RECT deleted = placeOf(u"witness");
    editor.select(u"witness");
    ASSERT_TRUE(editor.DoCommand(LLC_DELETE));
    typeOver(u"Marlowe", u"marlowe");
    redact(u"marlowe");
    EXPECT_EQ(inkShare(*editor.page().picture, secret), 1);
    EXPECT_LT(inkShare(*editor.page().picture, deleted), 1.1 * inkShare(*original, deleted));
}

// All of them stand for the same print.
TEST_F(Redaction, ReachesALetterThatWasDeletedBeforeSeveralWordsWereTypedOverTheRest) {
    // The single "e" is selected by what follows it, since the first "e" of the page stands in
    // "The". After this the six remaining letters are replaced by three words, and redacting the
    // first of them has to take all seven printed letters.
    editor.select(editor.find(u"e lives"), editor.find(u" lives"));
    ASSERT_TRUE(editor.DoCommand(LLC_DELETE));
    typeOver(u"Marlow", u"Grace Bell Dora");
    redact(u"Grace");
    EXPECT_EQ(inkShare(*editor.page().picture, secret), 1);
}

// Where its own ink isn't known, what is printed between the lines goes, but no tops of other letters.
TEST(TypedName, LeavesTheInkOfALineThatWasDeletedBelow) {
    // The upper line has letters that reach down, and the lower one words with tall letters. The
    // name is typed where nothing was printed for it, and the words behind "message" are deleted,
    // so their ink has no letters either.
    PageDraft draft({7000, 2400});
    draft.text({300, 300, 6700, 2100}, u"dynamic monthly\nmessage withdraw shuffle", {.points = 14});
    Editor editor{u""};
    editor.page().text = KernelComposePage(*draft.finish(), 150, editor.page().picture);
    editor.OpenPage(0);
    const auto original = editor.page().picture;
    editor.select(u" withdraw shuffle");
    ASSERT_TRUE(editor.DoCommand(LLC_DELETE));
    editor.select(editor.find(u"message"), editor.find(u"message"));
    editor.type(u"Marlowe ");
    editor.select(u"Marlowe");
    ASSERT_TRUE(editor.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION));
    const auto inkOf = [](const Picture& picture) {
        const Pixels pixels = picture.pixels().inDepth(1);
        return pixels.countInk({0, 0, pixels.width(), pixels.height()});
    };
    // Redaction blackens pixels, so an equal number of dark ones on the whole page means that
    // nothing was touched.
    EXPECT_EQ(inkOf(*editor.page().picture), inkOf(*original));
}

// Somebody may have deleted a misread part of a name before typing the name over the rest.
TEST_F(Redaction, ReachesTheInkOfWhatWasDeletedBesideACorrectedName) {
    // Here the deleted word is part of the new name, unlike "witness" beside "marlowe" above, so
    // its print has to go as well. Whether it is gone is judged by reading the page again.
    editor.select(u"witness ");
    ASSERT_TRUE(editor.DoCommand(LLC_DELETE));
    typeOver(u"Marlowe", u"Witness-Marlowe");
    redact(u"Witness-Marlowe");
    EXPECT_EQ(recognised(editor.page().picture).find(u"wit"), std::u16string::npos);
}

TEST_F(Redaction, ReachesTheInkThatTheTextLacks) {
    // The name is deleted without being marked, and the redacted selection then reaches across the
    // gap. The print between two hidden words goes with them, while the words outside the
    // selection keep theirs.
    editor.select(u"Marlowe ");
    ASSERT_TRUE(editor.DoCommand(LLC_DELETE));
    editor.select(u"witness lives");
    ASSERT_TRUE(editor.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION));
    EXPECT_EQ(inkShare(*editor.page().picture, secret), 1);
    for (const char16_t* neighbour : {u"The", u"here", u"Nothing", u"is k"}) {
        const RECT place = editor.tree().letterAt(editor.find(neighbour)).place;
        EXPECT_EQ(inkShare(*editor.page().picture, place), inkShare(*original, place));
    }
}

TEST_F(Redaction, OfAStoredPageTakesOnlyWhatIsMarked) {
    // Without any mark there is nothing to do, and the call says so. The highlight further down is
    // a mark too, but it must not count as one for redaction.
    EXPECT_FALSE(LLERedactPage(editor.page().id));
    editor.select(u"Marlowe");
    editor.DoCommand(LLC_MARK, LLE_MARK_REDACTION);
    editor.select(u"else");
    editor.DoCommand(LLC_MARK, LLE_MARK_HIGHLIGHT);
    ASSERT_TRUE(LLERedactPage(editor.page().id));
    EXPECT_EQ(inkShare(*editor.page().picture, secret), 1);

    // The editor neither copies its older text, nor writes it back, nor undoes to it.
    EXPECT_EQ(formatsThatNameWitness(), 0);
    // The page was changed without a command of the editor. Going back would bring the name into
    // the text again, so the earlier steps are gone.
    EXPECT_FALSE(editor.DoCommand(LLC_UNDO));
    EXPECT_EQ(editor.text(), "The witness ███████ lives here.\nNothing else is known.");
    EXPECT_FALSE(LLEHasRedactionMarks(*editor.page().text));
}

TEST_F(Redaction, ForgetsWhereThePagesCameFrom) {
    // The second page isn't redacted itself, but its source and its picture name the witness too,
    // and they are saved in the same document.
    const auto other = editor.stored.pages.emplace_back(std::make_shared<Page>());
    other->document = &editor.stored;
    editor.page().sourceFile = u"/cases/Marlowe/Marlowe.png";
    other->sourceFile = u"/cases/Marlowe/Marlowe.bmp";
    // The name is put behind the end of the picture's own bytes. The picture can still be read and
    // shows nothing of it, but whoever looks into the bytes finds it.
    std::vector<std::byte> scan = original->toBytes();
    for (const char letter : std::string("Marlowe"))
        scan.push_back(std::byte(letter)); // as a scanner's comment
    other->picture = Picture::fromBytes(scan);
    ASSERT_TRUE(other->picture);
    editor.page().picture = Picture::fromBytes(scan);

    const std::u16string folder =
        platform::fromUtf8(testing::TempDir()) + u"origins" + platform::fromUtf8(std::to_string(getpid()));
    // Of the two embedded files just the learned letters have to go, and the steps of the workflow
    // must be saved as before.
    const std::u16string file = folder + u".kwy", training = u"|Embedded|1|letters",
                         workflow = u"|Embedded|7|steps";
    editor.stored.workingFile = folder + u".tmp";
    for (const std::u16string& stream : {training, workflow})
        ASSERT_TRUE(
            toolkit::writeStream(editor.stored.workingFile + stream, std::as_bytes(std::span("letters"))));

    editor.select(u"Marlowe");
    ASSERT_TRUE(editor.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION));
    ASSERT_TRUE(engine::writeDocumentFile(editor.stored, file, 0));
    const auto bytes = platform::readFile(file).value();
    EXPECT_FALSE(namesWitness(bytes.data(), bytes.size()));
    EXPECT_EQ(editor.page().sourceFile + other->sourceFile, u"");
    EXPECT_FALSE(toolkit::streamSize(file + training));
    EXPECT_TRUE(toolkit::streamSize(file + workflow));

    // An editor that has opened the file itself takes the embedded files over from it.
    ASSERT_TRUE(toolkit::writeStream(file + training, std::as_bytes(std::span("letters"))));
    // Now the document has a file of its own with the learned letters in it again. Rewriting must
    // not carry them over from there.
    editor.stored.file = file;
    ASSERT_TRUE(engine::rewriteDocumentFile(editor.stored, file));
    EXPECT_FALSE(toolkit::streamSize(file + training));

    ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
    EXPECT_EQ(editor.text().find("█"), std::string::npos);
    // Undo brings back the text with the name and the pixels, but not the bytes behind the
    // picture.
    EXPECT_FALSE(editor.page().picture->mentions(u"Marlowe"));
    for (const std::u16string& written : {file, editor.stored.workingFile})
        DeleteFile(written.c_str());
}

TEST_F(Redaction, ForgetsTheScanAlsoWhereNoInkGoes) {
    // The paper is white, so redaction finds nothing to blacken. Still the picture has to be
    // replaced, because the name stands in its bytes behind the pixels.
    const auto paper = platform::Surface::create(100, 100, platform::PixelFormat::Rgb24, true);
    std::fill_n(paper->memory(), paper->size(), uint8_t(255));
    std::vector<std::byte> scan = Picture(*paper, 100, 100).toBytes();
    for (const char letter : std::string("Marlowe"))
        scan.push_back(std::byte(letter));
    Page& page = editor.page();
    page.picture = Picture::fromBytes(scan);
    page.sourceFile = u"/cases/Marlowe.png";
    // This makes sure that the name is found in the bytes beforehand.
    ASSERT_TRUE(page.picture->mentions(u"Marlowe"));
    editor.select(u"Marlowe");
    editor.DoCommand(LLC_MARK, LLE_MARK_REDACTION);
    ASSERT_TRUE(LLERedactPage(page.id));
    EXPECT_FALSE(page.picture->mentions(u"Marlowe"));
}

// Texts are joined with a bar, so that a whole list can be compared with one string. No texts give
// an empty string.
std::string joined(const std::vector<std::u16string>& texts) {
    std::string all;
    for (const std::u16string& text : texts)
        all += (all.empty() ? "" : "|") + platform::toUtf8(text);
    return all;
}

// `text` is the page before redaction, with the first occurrence of `marked` hidden, and `shown`
// is what a new reading makes of the result. What is reported are the words as they are shown,
// like "Ivor" for a marked "lvor", and whole words, like "subject" for "sub". The same name at
// another place isn't missed: of two, just the one at the hidden place counts.
TEST(MissedText, OfAPassageIsWhatItsOwnPlaceStillShows) {
    const struct {
        const char16_t *text, *marked, *shown;
        const char* missed;
        int firstMissed = -1, lastMissed = -2; // letters of `shown` whose places are reported
        const char* elsewhere = "";
    } cases[] = {
        {u"Mr Marlowe came", u"Marlowe", u"Mr         came", ""},
        {u"Mr Marlowe came", u"Marlowe", u"Mr Marlowe came", "Marlowe", 3, 9},
        {u"Mr Marlowe came", u"Marlowe", u"Mr MARLOWÉ came", "MARLOWÉ", 3, 9},
        {u"Mr lvor came", u"lvor", u"Mr Ivor came", "Ivor", 3, 6},
        {u"ask Li or Marlowe", u"Li", u"ask Li or Marlowe", "Li", 4, 5},
        {u"Marlowe met Marlowe", u"Marlowe", u"        met Marlowe", ""},
        {u"Marlowe met Marlowe", u"Marlowe", u"Marlowe met Marlowe", "Marlowe", 0, 6},
        {u"Marlowe and Sons and more", u"Marlowe and Sons", u"                 and more", ""},
        {u"Marlowe and Sons and more", u"Marlowe and Sons", u"        and      and more", "and", 8, 10},
        {u"a subject", u"sub", u"a subject", "subject", 2, 8},
        // The text has lost a part of the page.
        {u"the carrier came", u"the carrier", u"            came the men and the dog", ""},
        {u"the carrier came", u"the carrier", u"            came the carrier", "", -1, -2, "the carrier"},
        {u"ask Xanvorth now", u"ask Xanvorth", u"             now Xanvorth", "", -1, -2, "Xanvorth"},
    };
    const auto picture = emptyPicture();
    for (const auto& [text, marked, shown, expected, first, last, elsewhere] : cases) {
        SCOPED_TRACE(platform::toUtf8(shown));
        const TextRef before = readingOf(text), seen = readingOf(shown);
        engine::NodeIds ids;
        engine::PageEditor editor{engine::PageTree(before), ids};
        const int start = int(std::u16string(text).find(marked));
        // Without a picture, redaction changes the text alone, which is all that these cases need.
        std::shared_ptr<Picture> none;
        engine::redact(editor, {{start, start + int(std::u16string(marked).size())}}, none);
        const LLERedactedPage page{nullptr, before, editor.tree().root()};
        const LLEMissedText missed = LLEFindMissedPassages(page, *seen, *picture);
        EXPECT_EQ(joined(missed.words), expected);
        RECT all{};
        for (const RECT& place : missed.places)
            UnionRect(&all, &all, &place);
        // Letter number n lies between 100 * (n + 1) and 100 * (n + 2). For "Marlowe" in "Mr
        // Marlowe" the places run from 400 to 1100, which gives 4 - 1 = 3 and 11 - 2 = 9. Without
        // any place the result is -1 and -2, the defaults of the table.
        EXPECT_EQ(all.left / 100 - 1, first);
        EXPECT_EQ(all.right / 100 - 2, last);
        // A passage is looked for elsewhere if its own place shows nothing, as when a part of the
        // page was lost and the rest has moved.
        if (missed.words.empty())
            EXPECT_EQ(joined(LLEFindPassagesElsewhere(page, *seen, LLEWordListOf(0))), elsewhere);
    }
}

TEST(MissedText, OfAPassageOnItsSideIsNotInTheNextLine) {
    // The letters of the usual line are laid one below the other: what was their extent across the
    // page becomes their extent down the page, in a column 100 wide. Nodes are copied before they
    // are changed, as they are shared.
    const auto downwards = [](int left) {
        const auto text = std::make_shared<PageText>(*readingOf(u"Marlowe"));
        text->body = engine::changed(*text->body, [&](TextNode& body) {
            body.children[0] = engine::changed(*body.children[0], [&](TextNode& box) {
                box.direction = LLE_DIRECTION_DOWNWARDS;
                const auto line = std::make_shared<Paragraph>(*box.paragraphs[0]);
                for (LLELetter& letter : line->letters)
                    letter.place = {left, letter.place.left, left + 100, letter.place.right};
                box.paragraphs = {line};
            });
        });
        return text;
    };
    const TextRef before = downwards(300);
    engine::NodeIds ids;
    engine::PageEditor editor{engine::PageTree(before), ids};
    std::shared_ptr<Picture> none;
    engine::redact(editor, {{0, 7}}, none);
    const LLERedactedPage page{nullptr, before, editor.tree().root()};
    const auto picture = emptyPicture();
    // The same column shows the name still, so it is reported. In the other call the column lies
    // at 100 to 200 instead of 300 to 400, which is another line of a page on its side and not the
    // hidden passage.
    EXPECT_EQ(joined(LLEFindMissedPassages(page, *downwards(300), *picture).words), "Marlowe");
    EXPECT_EQ(joined(LLEFindMissedPassages(page, *downwards(100), *picture).words), "");
}

// Texts are reported as they are written in the reading. Without flags, case doesn't matter and
// "marlowes" contains a match, and "Marlowe" within the longer text isn't listed a second time.
// Searching for whole words leaves out "marlowes". The single "Ann" is no match in either case.
TEST(MissedText, OfAListIsWhateverItsSearchFinds) {
    const auto picture = emptyPicture();
    const std::vector<std::u16string> texts{u"Marlowe", u"Ann Marlowe"};
    const auto missed = [&](DWORD flags) {
        return joined(
            LLEFindMissedTexts(texts, flags, *readingOf(u"Ann Marlowe, marlowes, Ann"), *picture).words);
    };
    EXPECT_EQ(missed(0), "Ann Marlowe|marlowe");
    EXPECT_EQ(missed(LLE_FIND_WHOLEWORD), "Ann Marlowe");
}

TEST(MissedText, IsNoNameWhoseWordsStandOnBothSidesOfABlackBar) {
    // The first word ends at 700 and the second begins at 1700. The bar from 800 to 1700 fills the
    // gap, so something between them was hidden and they don't make up one name. A gap without a
    // bar, or one on a ground that is black everywhere, doesn't part them.
    const struct {
        RECT black;
        bool isName;
    } cases[] = {{{0, 0, 0, 0}, true},
                 {{800, 80, 1700, 220}, false},
                 {{0, 0, 9000, 900}, true}}; // white print on a black ground
    for (const auto& [black, isName] : cases)
        EXPECT_EQ(
            joined(LLEFindMissedTexts({u"Howard Lindqvist"}, 0, *readingOf(u"Howard          Lindqvist"),
                                      *emptyPicture()->blackened({&black, 1}))
                       .words)
                .empty(),
            !isName)
            << black.right;
}

// As where a drawn zone has left out what stands in between.
TEST(MisreadText, IsNotMadeOfPiecesOnBothSidesOfOtherWords) {
    PageDraft draft({9000, 1500});
    draft.text({600, 600, 8400, 1200}, u"Mr Marlowe has seen the boats from carlove");
    std::shared_ptr<Picture> picture;
    engine::NodeIds ids;
    engine::PageEditor editor{engine::PageTree(KernelComposePage(*draft.finish(), 200, picture)), ids};
    // All from the second letter up to "arlove" is cut out, so the capital and the end of another
    // word stand side by side in the text. In the picture they are far apart, with other words in
    // between, and must not be taken for a misread name.
    editor.replace({1, int(editor.tree().string({0, INT32_MAX}).find(u"arlove"))}, {});
    ASSERT_EQ(editor.tree().string({0, INT32_MAX}), u"Marlove");
    const ReadingJob job(picture, {}, true, 0);
    EXPECT_EQ(joined(LLEFindMisreadTexts({u"Marlowe"}, 0, editor.tree().text(), *picture, job.languages,
                                         [] { return true; })
                         .words),
              "");
}

// "Howard Lindqvist Lindqvist", of which somebody has typed over the second word.
TEST(MisreadText, EndsWithTheNameThoughAWordWasTypedOverAPartOfIt) {
    PageDraft draft({9000, 1500});
    draft.text({600, 600, 8400, 1200}, u"Howard Lindqvist Lindqvist");
    std::shared_ptr<Picture> picture;
    engine::NodeIds ids;
    engine::PageEditor editor{engine::PageTree(KernelComposePage(*draft.finish(), 200, picture)), ids};
    const auto placeOf = [&](LLERange range) {
        RECT place{};
        for (const LLELetter& letter : editor.tree().letters(range))
            UnionRect(&place, &place, &letter.place);
        return place;
    };
    // Positions 7 to 15 are the first occurrence of the repeated word and 17 to 25 the second.
    // Both places are needed before the text is changed.
    const RECT typedOver = placeOf({7, 16}), other = placeOf({17, 26});
    editor.replace({8, 16}, {});
    // The one letter left of the word takes over the place of all nine, as a typed text would that
    // stands for the printed word.
    editor.changeLetters({7, 8}, [&](LLELetter& letter) {
        letter.unit = u'X';
        letter.place = typedOver;
        letter.flags |= LETTER_TYPED;
    });
    const ReadingJob job(picture, {}, true, 0);
    const LLEMisreadText found = LLEFindMisreadTexts({u"Howard Lindqvist"}, 0, editor.tree().text(), *picture,
                                                     job.languages, [] { return true; });
    EXPECT_EQ(joined(found.words), "Howard Lindqvist");
    // The black must end before the second occurrence begins. The name is complete with the word
    // beneath the typed letter, and the legible one behind it doesn't belong to it.
    for (const RECT& black : found.places)
        EXPECT_LT(black.right, other.left);
}

// Page analysis may tear a line within a name, and take its end for the first.
TextRef tornAt(size_t letter, const TextRef& text) {
    // The letters keep their places and are merely split into two boxes, the second part coming
    // first. So the pieces can be joined by where they stand, but not by their order. The letters
    // are taken from the text that was passed in, since the children of the new body are cleared.
    const auto page = std::make_shared<PageText>(*text);
    page->body = engine::changed(*text->body, [&](TextNode& body) {
        const std::vector<LLELetter>& all = text->body->children[0]->paragraphs[0]->letters;
        const auto tear = all.begin() + ptrdiff_t(letter);
        body.children.clear();
        for (const auto& [first, end] : {std::pair(tear, all.end()), std::pair(all.begin(), tear)}) {
            const auto box = std::make_shared<TextNode>();
            box->paragraphs = {std::make_shared<Paragraph>(Paragraph{.letters = {first, end}})};
            body.children.push_back(box);
        }
    });
    return page;
}

TEST(MissedText, ThatIsTornIsNamedAsAWhole) {
    // The tear falls before the tenth letter, so the text reads "rlowe" first and "by Ann Ma"
    // after it. The name is found across the tear and reported in one piece.
    const LLEMissedText missed =
        LLEFindMissedTexts({u"Ann Marlowe"}, 0, *tornAt(9, readingOf(u"by Ann Marlowe")), *emptyPicture());
    EXPECT_EQ(joined(missed.words), "Ann Marlowe");
}

// The first was typed in, so that its own place doesn't tell.
TEST(MissedText, OfAPassageIsToldFromOneThatIsTornElsewhere) {
    // The tear cuts the second name into "Mar" and "lowe", so searching the text finds the first
    // one, which is then left without a place. The new reading shows two names. One of them is
    // explained by the torn name that was meant to stay, so just the other is reported.
    const TextRef shown = readingOf(u"Marlowe, Marlowe came");
    engine::NodeIds ids;
    engine::PageEditor editor{engine::PageTree(tornAt(12, shown)), ids};
    const int typed = int(editor.tree().string({0, INT32_MAX}).find(u"Marlowe"));
    editor.changeLetters({typed, typed + 7}, [](LLELetter& letter) { letter.place = {}; });
    const TextRef before = editor.tree().root();
    std::shared_ptr<Picture> none;
    engine::redact(editor, {{typed, typed + 7}}, none);
    const LLERedactedPage page{nullptr, before, editor.tree().root()};
    EXPECT_EQ(joined(LLEFindMissedPassages(page, *shown, *emptyPicture()).words), "Marlowe");
}

TEST(MisreadText, IsReadAgainAlsoOnAPageThatLiesOnItsSide) {
    PageDraft draft({9000, 3000});
    draft.text(
        {600, 600, 8400, 2500},
        u"The harbour lay quiet under a low sky. The witness Marlowe has seen it from the bridge, when "
        u"boats that had come in during the night were being unloaded.");
    std::shared_ptr<Picture> drawn;
    // Just the picture is needed here, as the text comes from reading the turned page.
    KernelComposePage(*draft.finish(), 200, drawn);
    // The page is turned to one side and to the other, so reading has to find out which way is up
    // in both cases.
    for (const int quarters : {1, 3}) {
        const auto picture = drawn->turned(quarters, false);
        const ReadingJob job(picture, {}, true, 0);
        engine::NodeIds ids;
        engine::PageEditor editor{engine::PageTree(KernelReadPage(job, [](int) { return true; }).text), ids};
        // This is the "w" in the name, found by the word that follows, and changing it makes
        // "Marlove". "bridge" was read rightly, though it is close to the "bride" in the list, so
        // it must not be reported.
        const int wrong = int(editor.tree().string({0, INT32_MAX}).find(u"we has"));
        editor.changeLetters({wrong, wrong + 1}, [](LLELetter& letter) { letter.unit = u'v'; });
        const LLEMisreadText found = LLEFindMisreadTexts({u"Marlowe", u"bride"}, 0, editor.tree().text(),
                                                         *picture, job.languages, [] { return true; });
        EXPECT_EQ(found.words, std::vector<std::u16string>{u"Marlowe"});
        EXPECT_FALSE(found.places.empty());
    }
}

// As in a logo above small print.
TEST(RedactedLogo, IsBlackThoughOneLetterWasMisplaced) {
    PageDraft draft({9000, 4000});
    draft.text({300, 300, 8700, 2000}, u"Marlowe", {.points = 60});
    draft.text({300, 2600, 8700, 3800}, u"is all that this page has to say in a small hand", {.points = 9});
    std::shared_ptr<Picture> picture;
    const TextRef drawn = KernelComposePage(*draft.finish(), 200, picture);
    engine::NodeIds ids;
    engine::PageEditor editor{engine::PageTree(drawn), ids};
    // The full area of the name is taken before one letter is misplaced, and is what has to be
    // black in the end.
    RECT name{};
    for (const LLELetter& letter : editor.tree().letters({0, 7}))
        UnionRect(&name, &name, &letter.place);
    // The fourth letter is now just 130 twips high, where type of 60 points measures 1200. The bar
    // must not follow this one letter, or its upper part would stay visible.
    editor.changeLetters({3, 4}, [](LLELetter& letter) { letter.place.top = letter.place.bottom - 130; });
    ASSERT_TRUE(engine::redact(editor, {{0, 7}}, picture));
    const RECT area = picture->inPixels(name);
    EXPECT_EQ(picture->pixels().inDepth(1).countInk(area),
              int64_t(area.right - area.left) * (area.bottom - area.top));
}

TEST_F(Redaction, AFieldLosesTheWordsThatItsNameHasFromALabel) {
    const auto field = [](FormKind kind, const RECT& place) {
        const auto node = std::make_shared<TextNode>();
        node->kind = LayoutKind::Form;
        node->field = kind;
        node->shape = place;
        return node;
    };
    const auto form = field(FormKind::Form, {0, 0, 5000, 2000}),
               label = field(FormKind::Text, {0, 0, 2000, 300}),
               entry = field(FormKind::FillText, {2000, 0, 4000, 300}),
               other = field(FormKind::FillText, {2000, 900, 4000, 1200});
    // The letters of the label have no places, as this test is about the text behind the fields
    // and not about pixels.
    const auto letters = std::make_shared<Paragraph>();
    for (const char16_t unit : std::u16string_view(u"Debts of Marlowe: "))
        letters->letters.push_back({.unit = unit});
    label->paragraphs = {letters};
    // The name of the field resembles the label but isn't equal to it, so its last word has to be
    // matched with the hidden one in spite of the different spelling. The other field has the same
    // name in it, but not from this label, and keeps it.
    entry->formData.text = u"Debts of Marlovve"; // the label was corrected since
    other->formData.text = u"Marlowe Street";
    form->children = {label, entry, other};
    const auto body = std::make_shared<TextNode>();
    body->kind = LayoutKind::Body;
    body->children = {form};
    editor.page().text = std::make_shared<PageText>(PageText{.size = {5000, 2000}, .body = body});
    editor.OpenPage(0);
    // The fields are looked up in the page each time, since commands give it a new text.
    const auto names = [&] {
        const auto& fields = editor.page().text->body->children[0]->children;
        return std::u16string(fields[1]->formData.text.GetString()) + u"|" +
               fields[2]->formData.text.GetString();
    };
    editor.select(u"Marlowe");
    ASSERT_TRUE(editor.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION));
    EXPECT_EQ(names(), u"Debts of|Marlowe Street");
    editor.DoCommand(LLC_UNDO);
    EXPECT_EQ(names(), u"Debts of Marlovve|Marlowe Street");

    // The list works the other way round: it looks for the name as it is written, so "Marlovve"
    // stays, and it empties the field that no label ties to the name.
    editor.page().text =
        LLEWithoutTextBehind(editor.page().text, {u"Marlowe"}, 0); // a list takes it anywhere
    EXPECT_EQ(names(), u"Debts of Marlovve|");
}

TEST_F(Redaction, FindsANameInAddressesHoweverItIsWrittenThere) {
    // The words of a name may be joined by a sign, run together in the other order, or be written
    // with percent signs and plus signs, in capital or small hex digits. Both words must be there,
    // so the first name alone doesn't count. Nor do short words that are merely part of others,
    // like "ann" in "planner" and "lee" in "fleet".
    const struct {
        const char16_t* address;
        std::u16string name;
        bool hasIt;
    } cases[] = {{u"mailto:howard.lindqvist@firm.example", u"Howard Lindqvist", true},
                 {u"mailto:lindqvisthoward@firm.example", u"Howard Lindqvist", true},
                 {u"https://firm.example/?who=Howard%20Lindqvist", u"Howard Lindqvist", true},
                 {u"https://firm.example/J%C3%BCrgen+M%c3%bcller", u"Jürgen Müller", true},
                 {u"https://planner.example/fleet", u"Ann Lee", false},
                 {u"mailto:howard@firm.example", u"Howard Lindqvist", false}};
    for (const auto& [address, name, hasIt] : cases) {
        const LLECrossRefAttr link{LLE_CROSSREF_LINK, u"", address};
        editor.select(u"witness");
        ASSERT_TRUE(editor.DoCommand(LLC_LINK, &link));
        EXPECT_EQ(LLEFindTextBehind(*editor.page().text, {name}, 0).size(), size_t(hasIt))
            << platform::toUtf8(address);
        // The result is a new text and isn't put into the page. The link must be gone from it if
        // the address had the name, and must still be there if not.
        const TextRef left = LLEWithoutTextBehind(editor.page().text, {name}, 0);
        EXPECT_EQ(engine::PageTree(left).letterAt(editor.find(u"witness")).link == 0, hasIt);
    }
}

TEST_F(Redaction, LeavesTheLearnedLettersInTheProgram) {
    // The set belongs to the whole program, so it is kept aside and put back at the end, or later
    // tests would work with the letter learned here.
    learn::TrainingSet& learned = learn::currentSet();
    const learn::TrainingSet former = learned;
    learn::Glyph glyph(RECT{0, 0, 8, 8});
    glyph.rows()[0] = 0xFF;
    learned = {};
    ASSERT_TRUE(learned.add(std::move(glyph), u"M", {200, 200}));
    editor.stored.workingFile = platform::fromUtf8(testing::TempDir()) + u"learned.tmp";
    ASSERT_TRUE(learned.save(editor.stored.workingFile + u"|Embedded|1|letters"));
    editor.select(u"Marlowe");
    ASSERT_TRUE(editor.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION));
    // The document loses its embedded copy of the letters. The set in memory keeps its one shape,
    // but it has no name any more and counts as modified, so it still has to be saved elsewhere.
    EXPECT_FALSE(toolkit::streamSize(editor.stored.workingFile + u"|Embedded|1|letters"));
    EXPECT_EQ(learned.shapes().size(), 1u);
    EXPECT_TRUE(learned.name.empty() && learned.isModified());
    learned = former;
    DeleteFile(editor.stored.workingFile.c_str());
    editor.stored.workingFile.clear();
}

TEST_F(Redaction, InTheEditorCanBeUndoneWithItsPixels) {
    editor.select(u"Marlowe");
    editor.DoCommand(LLC_REDACT, LLE_REDACT_SELECTION);
    editor.notifications.clear();
    // Undo and redo have to exchange the picture along with the text. Undo puts back the same
    // picture object as before and sends the same notifications as redaction did.
    ASSERT_TRUE(editor.DoCommand(LLC_UNDO));
    EXPECT_EQ(editor.notifications, "IM");
    EXPECT_EQ(editor.page().picture, original);
    ASSERT_TRUE(editor.DoCommand(LLC_REDO));
    EXPECT_EQ(inkShare(*editor.page().picture, secret), 1);
}

} // namespace
