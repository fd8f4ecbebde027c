// Words that a redacted picture still shows, though no reading has them.
#include "tests/toolkit/engine/editing/Editor.h"
#include "tests/toolkit/engine/redaction/Readings.h"
#include "tests/toolkit/kernel/Scans.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/ReadPage.h"

#include <cmath>

using namespace store;

namespace {

// Replaces each letter's whole format, not just its language, by one with language number 0, so
// the text no longer depends on the language readingOf gives it. Ranges in these tests are
// half-open: {0, size} takes in the last letter. The root is returned as a counted reference,
// because the editor and its ids end here.
TextRef readingInEnglish(const std::u16string& text) {
    engine::NodeIds ids;
    engine::PageEditor editor{engine::PageTree(readingOf(text)), ids};
    editor.changeLetters({0, int(text.size())}, [](LLELetter& letter) {
        letter.format = LLEFormatNumber({.character = {.language = 0}});
    });
    return editor.tree().root();
}

// Marks the letters of guess as a suspect word with moderate doubt. Despite its name, confidence
// grows with doubt: further down, 20 lets an odd word pass that 90 does not.
TextRef readingWithGuess(const std::u16string& text, LLERange guess) {
    engine::NodeIds ids;
    engine::PageEditor editor{engine::PageTree(readingOf(text)), ids};
    editor.changeLetters(guess, [](LLELetter& letter) {
        letter.flags |= LETTER_SUSPECTWORD;
        letter.confidence = 40;
    });
    return editor.tree().root();
}

// Goes through the arguments in turn: the text, a second reading or null, marks that no reading
// explains, the picture, and the places of words known from elsewhere. The places are on a grid of
// 100 units a letter, so that letter n spans 100 + 100n to 200 + 100n, between about 100 and 200
// in height.
TEST(UnreadWords, AreNamedOnlyWithinTheLinesOfText) {
    const auto picture = emptyPicture();
    const TextRef sure = readingOf(u"paid to the bank");
    // Makes each variant from the same reading. The edit gives the editor a new root and leaves
    // sure as it was, which the later checks on sure rely on.
    const auto with = [&](std::u16string_view word, const std::function<void(LLELetter&)>& change) {
        engine::NodeIds ids;
        engine::PageEditor editor{engine::PageTree(sure), ids};
        const int start = int(editor.tree().string({0, INT32_MAX}).find(word));
        editor.changeLetters({start, start + int(word.size())}, change);
        return editor.tree().root();
    };
    const auto guess = [](LLELetter& letter) {
        // Picks a letter by its place, so that no outside counter is needed: the letters of "bank"
        // start at 1300 to 1600, and 13, 14, 15 and 16 modulo 4 give "qzvx", which is no word.
        letter.unit = u"xqzv"[letter.place.left / 100 % 4];
        letter.flags |= LETTER_SUSPECTWORD;
        letter.confidence = 40;
    };
    const TextRef guessed = with(u"bank", guess);
    // Has the same nonsense and the same doubt as guessed; the ignored flag alone makes the
    // difference.
    const TextRef confirmed = with(u"bank", [&](LLELetter& letter) {
        guess(letter);
        letter.flags |= LETTER_IGNORED;
    });
    // The text ends at 1700, so inLine is one letter close behind it and at its height. The
    // signature begins 200 below the line and is 300 tall, so it belongs to no line of text.
    const RECT inLine{1750, 110, 1830, 190}, signature{400, 400, 900, 700};
    EXPECT_FALSE(LLEHasUnreadableWords(*sure, nullptr, {}, *picture));
    EXPECT_TRUE(LLEHasUnreadableWords(*guessed, nullptr, {}, *picture));
    EXPECT_FALSE(LLEHasUnreadableWords(*confirmed, nullptr, {}, *picture));
    // One rectangle over the whole line accounts for the doubtful word, since it lies within a
    // place that is already dealt with.
    EXPECT_FALSE(LLEHasUnreadableWords(*guessed, nullptr, {}, *picture, {{0, 0, 9000, 400}}));
    EXPECT_FALSE(LLEHasUnreadableWords(*sure, guessed.get(), {}, *picture)) << "the first reading was sure";
    EXPECT_TRUE(LLEHasUnreadableWords(*sure, nullptr, {.all = {inLine}}, *picture));
    EXPECT_FALSE(LLEHasUnreadableWords(*sure, nullptr, {.all = {signature}}, *picture));
    // The first covers the line that was read; the second has the same size but lies 1000 lower,
    // where the reading has nothing.
    const RECT read{100, 60, 1750, 240}, unread{100, 1060, 1750, 1240}; // light lines
    EXPECT_FALSE(LLEHasUnreadableWords(*sure, sure.get(), {.lightLines = {read}}, *picture));
    EXPECT_TRUE(LLEHasUnreadableWords(*sure, sure.get(), {.lightLines = {read, unread}}, *picture));
}

// An odd word with an at sign passes as an address while the doubt is small. All seven letters get
// the same doubt, so this does not show whether the sign's own doubt decides or that of the word.
TEST(UnreadWords, AreNoAddressesUnlessTheReaderMadeTheirSignUp) {
    const auto isNamed = [](BYTE doubt) {
        engine::NodeIds ids;
        engine::PageEditor editor{engine::PageTree(readingOf(u"paid to Br@nqzv")), ids};
        editor.changeLetters({8, 15}, [&](LLELetter& letter) {
            letter.flags |= LETTER_SUSPECTWORD;
            letter.confidence = doubt;
        });
        return LLEHasUnreadableWords(*editor.tree().root(), nullptr, {}, *emptyPicture());
    };
    EXPECT_FALSE(isNamed(20));
    EXPECT_TRUE(isNamed(90));
}

// The reader is unsure of both.
TEST(UnreadWords, AreThoseThatAPenHasStruckOutAndNotRareNames) {
    engine::NodeIds ids;
    engine::PageEditor editor{engine::PageTree(readingOf(u"paid to Xanvorth")), ids};
    std::vector<RECT> letters;
    editor.changeLetters({8, 16}, [&](LLELetter& letter) {
        letter.flags |= LETTER_SUSPECTWORD;
        letter.confidence = 20;
        // Keeps the places in reading order, so that front and back are the two ends of the word.
        letters.push_back(letter.place);
    });
    const TextRef text = editor.tree().root();
    RECT stroke = letters.front();
    // The union of the first and last letter spans the whole word, as all its letters stand in one
    // line.
    UnionRect(&stroke, &stroke, &letters.back());
    const auto picture = emptyPicture();
    // The word and its doubt are the same in both checks. Separate pieces, one for each letter,
    // show an intact rare name; a single piece across all eight shows that something has joined
    // them.
    EXPECT_FALSE(LLEHasUnreadableWords(*text, nullptr, {.pieces = letters}, *picture));
    EXPECT_TRUE(LLEHasUnreadableWords(*text, nullptr, {.pieces = {stroke}}, *picture));
}

TEST(UnreadWords, AreNoneBesideASignThatReadingSawOnAPhotograph) {
    const TextRef sure = readingOf(u"paid to the bank          E");
    engine::NodeIds ids;
    engine::PageEditor editor{engine::PageTree(sure), ids};
    // The E is letter 26 and spans 2700 to 2800, so the unread mark at 2850 is its close
    // neighbour. With a surely read E the mark counts as an unread word; once the E is in strong
    // doubt, both pass for parts of a photograph.
    editor.changeLetters({26, 27}, [](LLELetter& letter) {
        letter.flags |= LETTER_SUSPECTWORD;
        letter.confidence = 90;
    });
    const UnreadLetters beside{.all = {{2850, 110, 2930, 190}}};
    EXPECT_TRUE(LLEHasUnreadableWords(*sure, nullptr, beside, *emptyPicture()));
    EXPECT_FALSE(LLEHasUnreadableWords(*editor.tree().root(), nullptr, beside, *emptyPicture()));
}

TEST(UnreadWords, AreThoseThatAPenHasRunThroughThoughTheyStandAlone) {
    const TextRef text = readingOf(u"paid to the bank");
    // Two letters 400 below the text are enough when they are listed as touched. Under all, a mark
    // so far from any line needs company on its baseline, as the next test shows.
    const UnreadLetters letters{.touched = {{400, 600, 480, 700}, {500, 600, 580, 700}}};
    EXPECT_TRUE(LLELacksWords(*text, letters));
    EXPECT_TRUE(LLEHasUnreadableWords(*text, text.get(), letters, *emptyPicture()));
}

TEST(UnreadWords, AreLettersOnOneBaselineThoughNothingElseIs) {
    const TextRef text = readingOf(u"paid to the bank");
    const auto hasWord = [&](int step) {
        UnreadLetters letters;
        for (int i = 0; i < 6; ++i)
            letters.all.push_back({400 + 110 * i, 600 + i * step, 480 + 110 * i, 700 + i * step});
        return LLEHasUnreadableWords(*text, text.get(), letters, *emptyPicture());
    };
    EXPECT_TRUE(hasWord(0));
    EXPECT_FALSE(hasWord(20)) << "a pen's";
}

TEST(UnreadWords, AreThoseOfAStampUnlessTheyWereReadAndAreOthers) {
    // Drops from the slanting letters those that the reading shows to be something other than the
    // listed name, then asks whether any remaining ones still count.
    const auto areNamed = [](const std::u16string& read, int width = 100) {
        const TextRef text = readingOf(read);
        UnreadLetters letters;
        // A width of 100 gives eight boxes exactly on the eight letters of "Received". A width of
        // 180 gives five boxes reaching up to 20, larger than the letters read there, so that this
        // text cannot be the reading of the stamp.
        for (int x = 100; x < 900; x += width)
            letters.slanting.push_back({x, 200 - width, x + width, 200});
        // Must come before the letters are dropped: it proves that they count at first, so that a
        // false result below is due to the dropping.
        EXPECT_TRUE(LLELacksWords(*text, letters));
        LLEDropOtherLetters({u"Sandiford"}, *text, letters.slanting);
        return LLEHasUnreadableWords(*text, text.get(), letters, *emptyPicture());
    };
    EXPECT_FALSE(areNamed(u"Received"));
    EXPECT_FALSE(areNamed(u"12 MARCH"));
    // Differs from the listed name in two letters, so it may be a misreading of it and must not
    // clear the stamp.
    EXPECT_TRUE(areNamed(u"Sandlfcrd"));
    EXPECT_TRUE(areNamed(u"San iord")) << "pieces of the name";
    EXPECT_TRUE(areNamed(u"Received", 180)) << "the text that the stamp stands on";
}

TEST(UnreadWords, AreNotAnAThatReadingHasPassedOver) {
    const auto isNamed = [](const std::u16string& text) {
        const TextRef read = readingOf(text);
        // The mark spans 880 to 960. With two spaces the gap runs from 800 to 1000, room for a
        // one-letter word but not for a name; more spaces move "long" away and leave room.
        return LLEHasUnreadableWords(*read, read.get(), {.all = {{880, 110, 960, 200}}}, *emptyPicture());
    };
    EXPECT_FALSE(isNamed(u"that is  long"));
    EXPECT_TRUE(isNamed(u"that is     long")) << "there is room for a name";
}

TEST(UnreadWords, AreThoseOfANameWhoseOtherWordStandsBesideAPen) {
    // The default range is empty, so the edit changes no letter. Doubt is set without the suspect
    // flag: the number alone must suffice here.
    const auto hasHalf = [](const std::u16string& text, const RECT& pen, LLERange doubtful = {0, 0}) {
        engine::NodeIds ids;
        engine::PageEditor editor{engine::PageTree(readingInEnglish(text)), ids};
        editor.changeLetters(doubtful, [](LLELetter& letter) { letter.confidence = 90; });
        return LLEHasHalfOfAName({u"Orr", u"Samuel Brand"}, *editor.tree().root(), {pen});
    };
    // The line of text lies between 100 and 200. The pens behind and before cross that height,
    // while below starts at 300 and touches no line, so that results with it rest on the text
    // alone.
    const RECT behind{900, 0, 1500, 400}, before{0, 0, 500, 400}, below{900, 300, 1500, 600};
    EXPECT_TRUE(hasHalf(u"Samuel", behind));
    EXPECT_TRUE(hasHalf(u"Samuel Bxqnd", behind));
    EXPECT_TRUE(hasHalf(u"Sxqel Brand", before));
    EXPECT_FALSE(hasHalf(u"Samuel", below));
    // The whole name was read, so neither of its words lacks the other, though the pen crosses the
    // second one.
    EXPECT_FALSE(hasHalf(u"Samuel Brand", behind));
    EXPECT_FALSE(hasHalf(u"Samuel wrote", behind));
    // A name of a single word has no other half that a pen could hide.
    EXPECT_FALSE(hasHalf(u"Orr", behind));
    // "wrote" under the pen rules the name out while it is surely read; with doubt on its five
    // letters it may be the hidden half.
    EXPECT_TRUE(hasHalf(u"Samuel wrote", behind, {7, 12}));
    // Only the sign at 9 is in doubt. Beside a whole "Samuel", a near miss of "Brand" counts even
    // with no pen in the line.
    EXPECT_TRUE(hasHalf(u"Samuel Br@nd", below, {9, 10}));
    EXPECT_FALSE(hasHalf(u"Samuel Grant", below));
    EXPECT_TRUE(hasHalf(u"Samuel/Brund", below, {9, 10}));
    // Both words have run together. The doubt on letters 3 to 6, "vell", allows for the misread
    // end of the first word, while "Brand" is intact.
    EXPECT_TRUE(hasHalf(u"SamvellBrand", below, {3, 7}));
    EXPECT_TRUE(hasHalf(u"SamuellBrvnd", below, {6, 10}));
    EXPECT_FALSE(hasHalf(u"SamvellBrand", below)) << "surely read";
    // Ends like the second word, and has doubt in its middle, but must not be split: its "brand"
    // has no capital and the surely read "Fir" does not fit the first word.
    EXPECT_FALSE(hasHalf(u"Firebrand", below, {3, 7}));
    // A surely read "Brand" after five doubtful letters suffices, however little these look like
    // "Samuel". With "Grant" in its place, nothing ties the word to the name.
    EXPECT_TRUE(hasHalf(u"xqvzkBrand", below, {0, 5}));
    EXPECT_FALSE(hasHalf(u"xqvzkGrant", below, {0, 5}));
}

// Here the missing part belongs to the same word, so the pen must stand at the edge where the
// letters are missing.
TEST(UnreadWords, AreThoseOfAWordOfWhichAPenHidesABeginningOrAnEnd) {
    const auto hasHalf = [](const std::u16string& text, const RECT& pen) {
        return LLEHasHalfOfAName({u"Mary Westbourne"}, *readingInEnglish(text), {pen});
    };
    // The first ends at 90, just before the first letter. The fifth lies in the fifth letter's
    // place, 500 to 600: right behind "West", but inside "bourne", where it hides no beginning.
    const RECT first{50, 0, 90, 400}, fifth{520, 0, 590, 400};
    EXPECT_TRUE(hasHalf(u"bourne", first));
    EXPECT_TRUE(hasHalf(u"stbourne", first));
    EXPECT_FALSE(hasHalf(u"bourne", fifth));
    EXPECT_FALSE(hasHalf(u"Bourne", first)) << "another name";
    EXPECT_TRUE(hasHalf(u"West", fifth));
    // The pen is in the single space from 400 to 500. The four missing letters would take about
    // 400, and "the" leaves no such room.
    EXPECT_FALSE(hasHalf(u"the bourne", {420, 0, 490, 400}));
    // The pen stands in the same place in both, just behind "Mary". Four spaces leave 400 units
    // for a hidden part, a single one leaves 100.
    EXPECT_TRUE(hasHalf(u"Mary    born", fifth));
    EXPECT_FALSE(hasHalf(u"Mary born", fifth));
}

TEST(UnreadWords, AreThoseInWhichAStrokeWasReadAsAPartOfALetter) {
    const auto hasHalf = [](int top) {
        engine::NodeIds ids;
        engine::PageEditor editor{engine::PageTree(readingOf(u"Samuel Life")), ids};
        editor.changeLetters({7, 11}, [](LLELetter& letter) { letter.confidence = 90; });
        // Raises only the top of the L, as if a stroke above had been taken for a part of it. At
        // -200 it rises about 300 above its line; 80 is close to the usual height.
        editor.changeLetters({7, 8}, [&](LLELetter& letter) { letter.place.top = top; });
        // The pen lies far to the right of all the text, so that only the odd height of the letter
        // can give the result.
        return LLEHasHalfOfAName({u"Samuel Brand"}, *editor.tree().root(), {{5000, 0, 5100, 100}});
    };
    EXPECT_TRUE(hasHalf(-200));
    EXPECT_FALSE(hasHalf(80));
}

// The pen may have written that word, but then it has written the other one, too.
TEST(UnreadWords, AreThoseBesideAWordThatMustGoByItselfThoughAPenIsOnBoth) {
    const TextRef text = readingOf(u"Samuel");
    // Covers "Samuel", from 100 to 700, and also the room behind it where "Brand" would stand.
    const std::vector<RECT> pen{{0, 0, 1500, 400}};
    EXPECT_TRUE(LLEHasHalfOfAName({u"Samuel Brand", u"Samuel"}, *text, pen));
    EXPECT_FALSE(LLEHasHalfOfAName({u"Samuel Brand"}, *text, pen));
}

TEST(UnsurePieces, AreThoseOfWordsThatNobodyKnowsAndOfLettersThatStandAlone) {
    // Asks about one letter at a time and returns a string as long as the text, with a dot for
    // each letter that is not unsure. A failing case thus shows at once which letters are wrong.
    const auto unsureIn = [](const std::u16string& text, LLERange guess = {0, 0}) {
        engine::NodeIds ids;
        engine::PageEditor editor{engine::PageTree(readingInEnglish(text)), ids};
        editor.changeLetters(guess, [](LLELetter& letter) { letter.confidence = 40; });
        UnreadLetters letters;
        std::string unsure;
        for (const LLELetter& letter : editor.tree().letters({0, int(text.size())})) {
            letters.pieces = {letter.place};
            // Spaces are skipped first, as they have a place too but no print.
            const bool isUnsure =
                letter.unit != u' ' && !LLEFindUnsurePieces(*editor.tree().root(), letters).empty();
            unsure += isUnsure ? char(letter.unit) : '.';
        }
        return unsure;
    };
    EXPECT_EQ(unsureIn(u"paid to a bank on 12 May"), "........................");
    EXPECT_EQ(unsureIn(u"paid at bank", {8, 12}), "........bank");
    // Nothing is in doubt here; the word is unsure because the language does not know it.
    EXPECT_EQ(unsureIn(u"suado the bank"), "suado.........");
    // Even the "a" is unsure when its neighbours are single letters too, though it passes between
    // the words of the first sentence.
    EXPECT_EQ(unsureIn(u"a 5 8 q"), "a.5.8.q");
}

// A pen as dark as the print goes up and down through a name that is smaller than most of the text.
TEST(UnreadWords, AreThoseOfANameWhoseLettersStandInTheirOrderUnderAPen) {
    // Two pages alike but for the name: the reading comes from the one without it, the picture
    // from the other. The name can thus be found only from the print under the pen, not from the
    // text.
    PageDraft text({10000, 5000}), page({10000, 5000});
    for (PageDraft* each : {&text, &page}) {
        each->text({800, 500, 9000, 900}, u"We shall repair the boat on Monday, and mend the sail.", {14});
        each->text({800, 1000, 9000, 1400}, u"Then we paint her name on it. She comes from Samos.", {14});
        each->text({800, 1600, 9000, 1900}, u"Leamouth, Monday", {12});
    }
    page.text({800, 2900, 9000, 3200}, u"Samuel Manton", {12});
    const TextRef read = KernelReadPage(scans::jobFor(scans::scanOf(text)), [](int) { return true; }).text;
    const auto isOnZigzag = [](int x, int y, int thickness) {
        // Swings between 360 and 470 with a period of 52 pixels: x = 104 gives 470, x = 130 gives
        // 360 and x = 156 gives 470 again. The thickness is measured up and down from the middle,
        // so 18 stands for about 35 rows.
        const double line = 360 + 110 * std::abs(std::fmod(x / 26.0, 2) - 1);
        return x > 100 && x < 420 && std::abs(y - line) < thickness;
    };
    const auto isOnStroke = [](int x, int y) { // which looks like a rule
        // Rises slowly: the whole-number x / 40 grows from 2 to 11, which moves the middle from
        // 434 up to 425. It is seven rows thick.
        return x > 95 && x < 450 && std::abs(y - 436 + x / 40) < 4;
    };
    const std::pair<const char*, std::function<bool(int, int)>> pens[] = {
        {"a zigzag", [&](int x, int y) { return isOnZigzag(x, y, 18); }},
        {"a thick zigzag", [&](int x, int y) { return isOnZigzag(x, y, 28); }},
        {"a stroke below a signature",
         [&](int x, int y) { return isOnStroke(x, y) || isOnZigzag(x, y + 60, 5); }},
    };
    for (const auto& [pen, isOnPen] : pens) {
        SCOPED_TRACE(pen);
        // The init capture is needed for compilers that do not let a lambda capture a structured
        // binding by its name, which C++ allows only since C++20.
        const auto picture =
            scans::painted(*scans::scanOf(page), [&isOnPen = isOnPen](int x, int y, int grey) {
                return isOnPen(x, y) ? 20 : grey;
            });
        const auto print = KernelFindPens(*picture);
        const auto has = [&](const std::u16string& name) {
            return LLEHasNameUnderPen({name}, *read, *print, [] { return true; });
        };
        EXPECT_TRUE(has(u"Samuel Manton"));
        // Has words of the same lengths as the real name, so that length alone cannot give a
        // match.
        EXPECT_FALSE(has(u"Daniel Norton"));
        // The real name spelled backwards: the same letters are there, but not in their order.
        EXPECT_FALSE(has(u"Notnam Leumas"));
    }
}

// A ring around a word spoils a letter or two.
TEST(UnreadWords, AreNotThoseThatAreSurelyOthersThanTheNames) {
    // Puts doubt on the first letters only. The result is true when the word can be ruled out as
    // any part of the name.
    const auto isOther = [](const std::u16string& word, int doubtful) {
        engine::NodeIds ids;
        engine::PageEditor editor{engine::PageTree(readingOf(word)), ids};
        editor.changeLetters({0, doubtful}, [](LLELetter& letter) { letter.confidence = 90; });
        return !LLEFindOtherWords({u"Samuel Brand"}, *editor.tree().root()).empty();
    };
    EXPECT_TRUE(isOther(u"Monday", 0));
    EXPECT_TRUE(isOther(u"(onday", 1));
    // One doubtful letter of six does not save the word, as the other five still contradict the
    // name; three doubtful ones do.
    EXPECT_FALSE(isOther(u"Monday", 3));
    EXPECT_FALSE(isOther(u"Brond", 0));
    // Lacks the first letter and has a digit for the last, yet must still pass for "Samuel", also
    // when joined to a misread "Brand" as in the next case.
    EXPECT_FALSE(isOther(u"amue1", 0));
    EXPECT_FALSE(isOther(u"amue1Brxnd", 0));
    // Though surely read, two letters by themselves are too few to rule out the name.
    EXPECT_FALSE(isOther(u"of", 0));
}

TEST(UnreadWords, AreNotThoseBetweenOtherWordsWhereNoNameHasRoom) {
    const auto countPlaces = [](const std::u16string& name) {
        return LLEFindOtherWords({name}, *readingOf(u"under it stood")).size();
    };
    EXPECT_EQ(countPlaces(u"Samuel Brand"), 3u);
    // Between "under", which ends at 600, and "stood", which begins at 1000, there are 400 units.
    // "Cole" just fits there with four letters, so "it" might hide it; "Samuel" and "Brand" are
    // both longer.
    EXPECT_EQ(countPlaces(u"Cole"), 2u);
}

// A ring around the line below has spoilt it.
TEST(UnreadWords, AreNotThoseBesideOtherWordsThatAreTooShortForTheNames) {
    const auto areKept = [](const std::u16string& text, int letters, int line = 0) {
        engine::NodeIds ids;
        engine::PageEditor editor{engine::PageTree(readingInEnglish(text)), ids};
        // The text ends at 100 + 100 * size, so the ink starts one space behind it, in the same
        // line unless line moves it down.
        const LONG left = 100 * LONG(text.size() + 2), top = 100 + line;
        const RECT ink{left, top, left + 100 * letters, top + 100};
        std::vector<RECT> touched{{left + 10, top, left + 90, top + 100}};
        // Removes from touched the letters whose ink is too short for a word of the names. Three
        // letters are 300 wide, against 500 for "Brand"; twelve have the length of the whole name.
        LLEDropLettersWithoutRoom({u"Samuel Brand"}, {editor.tree().root().get()},
                                  *emptyPicture()->blackened({{ink}}), touched);
        return !touched.empty();
    };
    EXPECT_FALSE(areKept(u"they said that the belt", 3));
    EXPECT_TRUE(areKept(u"they said that the belt", 12));
    EXPECT_TRUE(areKept(u"they said that the belt", 3, 300)) << "alone";
    EXPECT_TRUE(areKept(u"the belt", 3)) << "perhaps strokes of a pen";
    EXPECT_TRUE(areKept(u"they said that the old bran", 3)) << "perhaps of the name";
    EXPECT_TRUE(areKept(u"they said that the old bxlt", 3)) << "perhaps misread";
}

TEST(UnreadWords, AreNotThoseThatOneReadingHasJoined) {
    const TextRef text = readingWithGuess(u"all therooms here", {4, 12});
    const auto isNamed = [&](const std::vector<RECT>& others) {
        return LLEHasUnreadableWords(*text, nullptr, {}, *emptyPicture(), others);
    };
    // The doubtful word spans 500 to 1300, and the first two places fill it without a gap.
    const RECT the{500, 100, 800, 200}, rooms{800, 100, 1300, 200}, room{900, 100, 1100, 200};
    // The places are given from right to left, so the result must not depend on their order.
    EXPECT_FALSE(isNamed({rooms, the}));
    // Leaves 800 to 900 and 1100 to 1300 bare; a second word need not fill the rest exactly.
    EXPECT_FALSE(isNamed({the, room}));
    // The same place twice still covers only 300 of the 800 units, so it must not be counted as
    // two words.
    EXPECT_TRUE(isNamed({the, the}));
}

TEST(UnreadWords, AreNoneOnTheLinesOfSheetMusic) {
    const TextRef text = readingWithGuess(u"sing to xqvzk", {8, 13});
    const auto isNamed = [&](int lines) {
        std::vector<RECT> rules;
        for (int i = 0; i < lines; ++i)
            rules.push_back({100, 20 + 80 * i, 8000, 30 + 80 * i});
        return LLEHasUnreadableWords(*text, nullptr, {.all = {{1450, 110, 1530, 190}}},
                                     *emptyPicture()->blackened(rules));
    };
    EXPECT_TRUE(isNamed(2)) << "a form";
    EXPECT_FALSE(isNamed(5));
}

// Of print on dark paper no letter stands apart, so that none counts as unread.
TEST(UnreadWords, AreThoseOfLinesThatReadingPassedOver) {
    // The first sixty pieces lie on the sixty letters read and so are explained. Those at 400 have
    // no text: 4 are too few to count as a line that was passed over, 20 are enough.
    const store::TextRef read = readingOf(std::u16string(60, u'n'));
    for (const int more : {4, 20}) {
        UnreadLetters letters;
        for (int i = 0; i < 60; ++i)
            letters.pieces.push_back({100 + 100 * i, 100, 190 + 100 * i, 200});
        for (int i = 0; i < more; ++i)
            letters.pieces.push_back({100 + 100 * i, 400, 190 + 100 * i, 500});
        EXPECT_EQ(LLEHasUnreadableWords(*read, nullptr, letters, *emptyPicture()), more == 20) << more;
    }
}

// As when it lies upside down: its zones are drawn elsewhere, and the second reading only guesses.
TEST(UnreadWords, AreThoseOfAPageOfWhichTheTextHasNone) {
    const TextRef none = readingOf(u"");
    const std::u16string print(20, u'n');
    UnreadLetters letters;
    for (int i = 0; i < 20; ++i)
        letters.pieces.push_back({100 + 100 * i, 100, 190 + 100 * i, 200});
    // The empty text explains none of the pieces, so the second reading decides: if sure, it
    // accounts for them; if it only guesses, they stay unread.
    for (const bool isGuess : {true, false}) {
        const TextRef shown = isGuess ? readingWithGuess(print, {0, 20}) : readingOf(print);
        EXPECT_EQ(LLEHasUnreadableWords(*none, shown.get(), letters, *emptyPicture()), isGuess);
    }
}

TEST(UnreadWords, AreThoseInALineAlsoOnAPageThatLiesOnItsSide) {
    PageDraft draft({9000, 3500});
    draft.text(
        {600, 600, 8400, 3000},
        u"The harbour lay quiet under a low sky, and boats that had come in during the night were being "
        u"unloaded. The witness Marlowe lives in Lantern Street and has seen them from the bridge.");
    std::shared_ptr<Picture> drawn;
    KernelComposePage(*draft.finish(), 200, drawn);
    for (const int quarters : {1, 3}) {
        // Both sideways positions are tried, as lines that run up and lines that run down must be
        // followed alike.
        const auto picture = drawn->turned(quarters, false);
        const TextRef read = KernelReadPage(ReadingJob(picture, {}, true, 0), [](int) { return true; }).text;
        engine::NodeIds ids;
        engine::PageEditor editor{engine::PageTree(read), ids};
        // The search includes the space behind the name, so that removing all eight letters leaves
        // a single space between the neighbours.
        const size_t name = editor.tree().string({0, INT32_MAX}).find(u"Marlowe ");
        // Must stop the test here: a position that was not found would become a senseless range in
        // the replacement.
        ASSERT_NE(name, std::u16string::npos);
        editor.replace({int(name), int(name) + 8}, {});
        // The picture keeps the name in both rounds. The whole reading serves as the control: its
        // letters are all explained, so a result for the shortened one comes from the removed
        // name.
        for (const bool isWhole : {true, false}) {
            const PageText& text = isWhole ? *read : editor.tree().text();
            const UnreadLetters letters = LLEFindUnreadLetters(text, *picture);
            EXPECT_EQ(LLELacksWords(text, letters), !isWhole);
            EXPECT_EQ(LLEHasUnreadableWords(text, &text, letters, *picture), !isWhole);
        }
    }
}

TEST(UnreadWords, AreNoSmallCapitalsThatWereReadAsAMixture) {
    const auto isNamed = [](const std::u16string& word) {
        engine::NodeIds ids;
        engine::PageEditor editor{engine::PageTree(readingInEnglish(u"written by " + word)), ids};
        // The new word starts at 11, behind "written by ". Both words mix a small p into capitals
        // and have the same doubt, so the case of the letters cannot decide: only the first is a
        // known name once case is set aside.
        editor.changeLetters({11, 11 + int(word.size())}, [](LLELetter& letter) {
            letter.flags |= LETTER_SUSPECTWORD;
            letter.confidence = 50;
        });
        return LLEHasUnreadableWords(*editor.tree().root(), nullptr, {}, *emptyPicture());
    };
    EXPECT_FALSE(isNamed(u"RALpH"));
    EXPECT_TRUE(isNamed(u"RxLpH"));
}

// Its other letters were surely read, though they are no word without the first one.
TEST(UnreadWords, AreNotALetterBesideAWordThatStays) {
    const TextRef text = readingWithGuess(u"as  xomise, we came", {4, 10});
    // Lies in the second space, 400 to 500, directly before the doubtful word at 500. Once that
    // word is listed as one that stays, the mark counts as its lost first letter and not as a word
    // of its own.
    const UnreadLetters letter{.all = {{410, 110, 490, 200}}};
    const auto isNamed = [&](const std::vector<RECT>& others) {
        return LLEHasUnreadableWords(*text, text.get(), letter, *emptyPicture(), others);
    };
    EXPECT_TRUE(isNamed({}));
    EXPECT_FALSE(isNamed({{500, 100, 1100, 200}}));
}

// Builds the last argument of LLEHasUnreadableWords, which tells of words that are surely not the
// listed name. It takes the same text and picture as that call, so that places agree.
LLEOtherWordAt othersThan(const std::u16string& name, const TextRef& text, const Picture& picture) {
    return LLEFindOtherWordsAgain({name}, *text, picture, {"eng"}, [] { return true; });
}

// Each place is in line with "paid to the bank", which ends at 1700.
TEST(UnreadWords, AreOnlyThoseThatHaveRoomForAListedOne) {
    const auto isNamed = [](const std::vector<RECT>& ink, const std::u16string& name) {
        const TextRef text = readingOf(u"paid to the bank");
        // The ink is needed besides the unread letter, since the room for a name is judged by what
        // stands in the picture.
        const auto picture = emptyPicture()->blackened(ink);
        return LLEHasUnreadableWords(*text, text.get(), {.all = {{1750, 110, 1830, 190}}}, *picture, {},
                                     othersThan(name, text, *picture));
    };
    // Three boxes 80 wide with gaps of 10, so all three span 1750 to 2010; joined is taller than a
    // letter and reaches 2200.
    const RECT bullet{1750, 110, 1830, 190}, next{1840, 110, 1920, 190}, last{1930, 110, 2010, 190},
        joined{1840, 60, 2200, 240};
    // One box is near enough to two letters, but not to the five of "Brand". Three boxes are, so
    // the width is compared with some tolerance.
    EXPECT_TRUE(isNamed({bullet}, u"Bo"));
    EXPECT_FALSE(isNamed({bullet}, u"Brand"));
    EXPECT_TRUE(isNamed({bullet, next, last}, u"Brand"));
    EXPECT_TRUE(isNamed({bullet, joined}, u"Brand")) << "a pen has joined the other letters";
    EXPECT_FALSE(isNamed({bullet, next}, u"Marlborough"));
    // Each word of a name counts by itself: "Ann" has room in two boxes, though "Marlborough" has
    // none.
    EXPECT_TRUE(isNamed({bullet, next}, u"Ann Marlborough"));
}

// Reading has passed over the word behind these three.
TEST(UnreadWords, AreNoOtherWordsOnceTheyAreReadAgain) {
    PageDraft draft({6000, 2000});
    draft.text({600, 400, 5000, 700}, u"paid for the computation", scans::arial);
    TextRef drawn;
    const auto picture = scans::scanOf(draft, &drawn);
    engine::NodeIds ids;
    engine::PageEditor editor{engine::PageTree(drawn), ids};
    UnreadLetters unread;
    // The places must be taken before the word is removed from the text, as they are the only
    // trace of it afterwards.
    for (const LLELetter& letter : editor.tree().letters({13, 24}))
        unread.all.push_back(letter.place);
    // Runs while the text still has its 24 letters; after the replacement the range would reach
    // past its end.
    editor.changeLetters(
        {0, 24}, [](LLELetter& letter) { letter.format = LLEFormatNumber({.character = {.language = 0}}); });
    editor.replace({13, 24}, {});
    const TextRef text = editor.tree().root();
    const auto isNamed = [&](const std::u16string& name) {
        return LLEHasUnreadableWords(*text, text.get(), unread, *picture, {},
                                     othersThan(name, text, *picture));
    };
    EXPECT_FALSE(isNamed(u"Samuel Brand"));
    // The second word lacks just the p of "computation", so the word read again may still be that
    // name and is not ruled out.
    EXPECT_TRUE(isNamed(u"Anna Comutation"));
}

// In a line each letter would have neighbours on its baseline.
TEST(UnreadWords, AreNoHatchingOfADrawing) {
    const TextRef read = readingOf(std::u16string(60, u'n'));
    const auto isNamed = [&](int step) {
        UnreadLetters letters;
        for (int i = 0; i < 30; ++i) {
            // The factor 7 spreads the heights: the offsets go 0, 7, 4, 1, 8 and so on, and
            // neighbours differ by at least 3. A step of 40 puts them at least 120 apart, more
            // than the height of 100, so none shares a baseline with the next.
            const int left = 100 + 100 * i, top = 400 + step * (i * 7 % 10);
            letters.pieces.push_back({left, top, left + 90, top + 100});
        }
        return LLEHasUnreadableWords(*read, nullptr, letters, *emptyPicture());
    };
    EXPECT_TRUE(isNamed(0));
    EXPECT_FALSE(isNamed(40));
}

TEST(UnreadWords, AreNoBarsOfABarcode) {
    const TextRef text = readingOf(u"paid to the bank");
    const auto isNamed = [&](int width) {
        UnreadLetters bars;
        // Nine bars, 100 tall and on one baseline like a line of letters, so only their shape
        // differs. At a width of 50 they may be letters; at 20 they are five times as tall as
        // wide.
        for (int x = 400; x < 900; x += 60)
            bars.all.push_back({x, 600, x + width, 700});
        return LLEHasUnreadableWords(*text, text.get(), bars, *emptyPicture());
    };
    EXPECT_TRUE(isNamed(50));
    EXPECT_FALSE(isNamed(20));
}

} // namespace
