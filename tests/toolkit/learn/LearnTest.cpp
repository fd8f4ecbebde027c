/*
 * Letters that were read wrongly are taught to the program, which then corrects others of the same
 * shape. A test puts a page into place with print or draw, spoils entries of the list of read
 * letters, and lets train and recheck copy that list into a new learn object before they call the
 * product. The actual image and the current set of learned shapes are shared by the whole process,
 * so the destructor resets both. Later tests look at the object's memory layout, its checks, and
 * the training file.
 */
#include "toolkit/learn/Learn.h"

#include "platform/core/Bytes.h"
#include "platform/core/Files.h"
#include "tests/ScratchFolder.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/learn/Reading.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

// A printed line, and a learn object with its letters as a caller makes it.
struct Learn : testing::Test {
    // Without this the next test would find this one's shapes and image.
    ~Learn() override {
        LearnFreeObject(object);
        CoreSetActualImage(nullptr);
        learn::currentSet() = {};
    }

    // Blanks are entries of the list too, so they count in the indexes that tests use: in "cede
    // CEO ooze" the first o is number 9. The letters are appended, so a test prints once.
    void print(const std::u16string& text) {
        PageDraft draft({6000, 1000});
        draft.text({200, 200, 5800, 800}, text, {.points = 12});
        letters = LLEGetLetters(*KernelComposePage(*draft.finish(), 300, picture));
        ASSERT_EQ(CoreSetActualImage(picture->token()), 0);
        for (const LLELetter& letter : letters)
            read.push_back({0, letter.unit, picture->inPixels(letter.place)});
    }
    // Sets single bits, with the leftmost pixel in the highest bit of a byte. The rectangles must
    // lie within 64 by 50, as nothing here clips them. The list of read letters is left to the
    // test.
    void draw(std::initializer_list<RECT> ink) {
        constexpr int width = 64, height = 50;
        std::vector<uint8_t> rows(width / 8 * height);
        for (const RECT& part : ink)
            for (int y = part.top; y < part.bottom; ++y)
                for (int x = part.left; x < part.right; ++x)
                    rows[size_t(y * width / 8 + x / 8)] |= uint8_t(0x80 >> x % 8);
        picture = store::Picture::from(store::Pixels::fromRows(rows.data(), {width, height}, 1, width / 8),
                                       300, 300);
        ASSERT_EQ(CoreSetActualImage(picture->token()), 0);
    }
    // The letter at `index` is taken for two, side by side.
    void misreadAsTwo(int index, char16_t left, char16_t right) {
        // The halves are worked out before the entry is overwritten, since they come from its
        // place. Letters behind the index move up by one.
        const auto halves = learn::spread(std::u16string{left, right}, read[index].place);
        read[index] = {0, left, halves[0].place};
        read.insert(read.begin() + index + 1, {0, right, halves[1].place});
    }
    void misreadAsOne(int index, char16_t unit) {
        // The reverse: one entry takes the place of both letters, and those behind it move down by
        // one.
        const learn::PlacedLetter both[] = {{unit, read[index].place}, {unit, read[index + 1].place}};
        read[index] = {0, unit, *learn::placeOf(both)};
        read.erase(read.begin() + index + 1);
    }

    // Lays the object out by hand: a header of 32 bytes, the number of letters at 32, then 20
    // bytes for each letter from 36 on. Three letters make 96 bytes. The previous object is freed
    // first, so handles and pointers into it are void.
    void fillObject() {
        LearnFreeObject(object);
        const DWORD count = DWORD(read.size());
        const LearnObjectHeader start{.size = 36 + 20 * count, .sourceOffset = 32};
        object = LearnAllocObject(start.size);
        std::memcpy(bytes(), &start, sizeof start);
        std::memcpy(bytes() + 32, &count, sizeof count);
        std::memcpy(bytes() + 36, read.data(), 20 * count);
    }
    // The address is fetched anew each time because calls that take &object may replace it. Don't
    // keep a pointer from here across such a call.
    BYTE* bytes() const { return static_cast<BYTE*>(LearnGetLetterRecord(object)); }
    LearnObjectHeader& header() const { return *reinterpret_cast<LearnObjectHeader*>(bytes()); }
    DWORD* wordsAt(DWORD offset) const { return reinterpret_cast<DWORD*>(bytes() + offset); }

    // Each changed run begins with "<old letters:new letters>".
    std::string result() const {
        // The result block is a count followed by that many letters. Only the first letter of a
        // changed run has its run field set, which packs both lengths. Codes are cut to char, so
        // this suits plain Latin text.
        const DWORD* const block = wordsAt(header().resultOffset);
        std::string text;
        for (const ARTChar& letter : std::span(reinterpret_cast<const ARTChar*>(block + 1), *block)) {
            if (letter.run)
                text += {'<', char('0' + ARTOldLetters(letter.run)), ':',
                         char('0' + ARTNewLetters(letter.run)), '>'};
            text += char(letter.code);
        }
        return text;
    }
    // Selects `count` letters from `first` and learns their ink as `text`. The checks are EXPECT
    // because ASSERT can't be used in a function that returns a value.
    HART train(int first, int count, const std::u16string& text) {
        fillObject();
        HART shape = 0;
        EXPECT_EQ(LearnNextValidLetter(&object, WORD(first), count), 0);
        EXPECT_EQ(CoreDoLearn(&object, LearnTextToCharCode(text.c_str(), int(text.size())), &shape), 0);
        return shape;
    }
    // Given a shape, only places where it fits are changed; 0 stands for the whole current set.
    std::string recheck(HART shape) {
        fillObject();
        EXPECT_EQ(LearnRecheckLetters(&object, shape), 0);
        return result();
    }

    std::shared_ptr<store::Picture> picture;
    std::vector<LLELetter> letters;
    // What the caller claims to have read. Changes here reach the product at the next fillObject.
    std::vector<ARTChar> read;
    // Owned by the fixture; zero until the first fillObject.
    HLEARNOBJECT object = 0;
};

TEST_F(Learn, AShapeCorrectsItsLikeAndNothingElse) {
    print(u"cede CEO ooze");
    // Both e's of "cede" are now read as c, like the true c at the start, which has to stay.
    read[1].code = read[3].code = u'c';
    EXPECT_EQ(recheck(train(1, 1, u"e")), "c<1:1>ed<1:1>e CEO ooze");
    const HART zero = train(9, 1, u"0");
    // The misread e's stay wrong, as only the second shape was asked for, and the O of CEO isn't
    // taken for a zero.
    EXPECT_EQ(recheck(zero), "ccdc CEO <1:1>0<1:1>0ze");
    EXPECT_EQ(recheck(0), "c<1:1>ed<1:1>e CEO <1:1>0<1:1>0ze");
}

// Recognition is often wrong about the extent of a letter that it doesn't know.
TEST_F(Learn, ALetterIsLearnedWholeThoughItsRectangleCutsItOff) {
    print(u"for fig fee");
    // One f loses 3 pixels at its right and is the one learned from; the f of "fig" loses 4 at its
    // top. The f of "fee" keeps its full rectangle, and all three must still match.
    read[0].place.right -= 3;
    read[4].place.top += 4;
    EXPECT_EQ(recheck(train(0, 1, u"s")), "<1:1>sor <1:1>sig <1:1>see");
}

TEST_F(Learn, TwoLettersBecomeOne) {
    print(u"mom turn");
    // From back to front, so that the first insertion doesn't shift the index of the second.
    misreadAsTwo(2, u'r', u'n');
    misreadAsTwo(0, u'r', u'n');
    EXPECT_EQ(recheck(train(0, 2, u"m")), "<2:1>mo<2:1>m turn");
}

TEST_F(Learn, OneLetterBecomesTwo) {
    print(u"clay clod");
    // The c and l of "clod" become one letter, so the list now reads "clay dod".
    misreadAsOne(5, u'd');
    const HART both = train(5, 1, u"cl");
    EXPECT_EQ(recheck(both), "clay <1:2>clod");

    // With the joint shape gone, c and l are learned singly from "clay". Together they would
    // explain the ink of the d, but that isn't enough while the reading is not in doubt.
    LearnDeleteLetter(both);
    train(0, 1, u"c");
    const HART l = train(1, 1, u"l");
    EXPECT_EQ(recheck(l), "clay dod") << "it may be a \"d\"";
    // On the way in, the run field says how far the reading is trusted; in the result it holds
    // lengths.
    read[5].run = WORD(learn::Trust::Doubtful);
    EXPECT_EQ(recheck(l), "clay <1:2>clod"); // by its halves
}

// Two thin stems would fill it, but no letters touch from top to bottom.
TEST_F(Learn, AThickStemIsNotTwoThinOnes) {
    // The learned stem is 3 pixels wide and the other 6, exactly two side by side. The second is
    // marked doubtful, which in the previous test was what let halves count.
    read = {{0, u'|', {10, 5, 13, 35}}, {WORD(learn::Trust::Doubtful), u'i', {30, 5, 36, 35}}};
    draw({read[0].place, read[1].place});
    EXPECT_EQ(recheck(train(0, 1, u"I")), "<1:1>Ii");
}

TEST_F(Learn, ThinStemsMayLeanOnASlantedScan) {
    read = {{0, u'|', {5, 5, 9, 45}},
            {0, u'|', {20, 5, 23, 45}},
            {0, u'|', {30, 5, 34, 45}},
            {0, u'|', {45, 5, 48, 45}}};
    // Leaning stems are 3 pixels wide and shift by one pixel partway down, the first to the left
    // and the third to the right. The last has a gap of 5 rows and must not pass for a stem.
    const RECT leaning[] = {{6, 5, 9, 25}, {5, 25, 8, 45}}, straight = read[1].place,
               leaningBack[] = {{30, 5, 33, 20}, {31, 20, 34, 45}},
               dotted[] = {{45, 5, 48, 10}, {45, 15, 48, 45}};
    draw({leaning[0], leaning[1], straight, leaningBack[0], leaningBack[1], dotted[0], dotted[1]});
    EXPECT_EQ(recheck(train(0, 1, u"I")), "<1:1>I<1:1>I<1:1>I|");
}

TEST_F(Learn, OnlyWhatTheSameWrongTextStandsForIsReplaced) {
    print(u"lIl lIl");
    read[0].code = read[4].code = u'|';
    const HART l = train(0, 1, u"l");
    EXPECT_EQ(recheck(l), "<1:1>lIl <1:1>lIl");
    // Letters marked certain keep their reading, so the second word isn't corrected this time.
    read[4].run = read[5].run = WORD(learn::Trust::Certain);
    read[0].run = WORD(learn::Trust::Certain); // the person has just said what it is
    EXPECT_EQ(recheck(l), "<1:1>lIl |Il");
}

TEST_F(Learn, ClickedInkJoinsOrLeavesTheLetter) {
    print(u"nH");
    fillObject();
    const HLEARNOBJECT first = object;
    ASSERT_EQ(LearnNextValidLetter(&object, 0, 1), 0);
    EXPECT_FALSE(LearnGetLetterRecord(first)); // it has moved
    EXPECT_EQ(result(), "n");

    // The runs of the shape block are the page's ink.
    const RECT small = header().letter;
    const store::Pixels page = picture->blackWhite()->pixels();
    // The block holds the top row and the number of rows, then for each row the number of values
    // and the pairs of start and end. The end lies behind the last black pixel, so a pair of 12
    // and 15 is 3 pixels.
    const DWORD* word = wordsAt(header().shapeOffset);
    const DWORD top = *word++, rows = *word++;
    int64_t ink = 0;
    POINT inSmall{};
    for (DWORD y = top; y < top + rows; ++y)
        for (DWORD runs = *word++ / 2; runs > 0; --runs, word += 2) {
            ink += word[1] - word[0];
            inSmall = {LONG(word[0]), LONG(y)};
        }
    EXPECT_EQ(ink, page.countInk(small));

    // Goes right from the n along its top row until it meets the stem of the H.
    POINT inCapital{small.right + 1, small.top};
    while (!page.isInk(inCapital.x, inCapital.y))
        ++inCapital.x;
    // A click on white paper is refused and so is one that would remove the last letter.
    EXPECT_NE(LearnSelectAtPoint(&object, 1, 1), 0);
    EXPECT_NE(LearnSelectAtPoint(&object, inSmall.x, inSmall.y), 0); // nothing would be left
    ASSERT_EQ(LearnSelectAtPoint(&object, inCapital.x, inCapital.y), 0);
    EXPECT_EQ(result(), "nH");
    ASSERT_EQ(LearnSelectAtPoint(&object, inSmall.x, inSmall.y), 0);
    EXPECT_EQ(result(), "H");
    // The selected rectangle shrinks to the H once the n has left.
    EXPECT_GE(header().letter.left, small.right);
}

TEST_F(Learn, LearnedShapesAreListedRenamedAndDeleted) {
    print(u"ab");
    const HART a = train(0, 1, u"a"), b = train(1, 1, u"b");
    EXPECT_EQ(LearnEnumTrainedLetters(0), a);
    // The header still describes the b, the last letter selected, so its height can be compared
    // with the stored shape.
    EXPECT_EQ(LearnGetLetterProperty(LEARN_HEIGHT, b), header().letter.bottom - header().letter.top);
    EXPECT_EQ(LearnSetLetterCode(LEARN_CODE, b, LearnTextToCharCode(u"ffi", 3)), 0);
    const WORD code = WORD(LearnGetLetterProperty(LEARN_CODE, b));
    WCHAR text[4] = {};
    EXPECT_EQ(LearnGetLetterText(code, text, LearnGetTextLength(code)), 3);
    EXPECT_EQ(std::u16string(text), u"ffi");

    EXPECT_EQ(LearnDeleteLetter(a), 0);
    EXPECT_FALSE(LearnGetGlyphBits(a));
    // Listing goes on from a handle whose shape has just been deleted.
    EXPECT_EQ(LearnEnumTrainedLetters(a), b);
    EXPECT_EQ(LearnEnumTrainedLetters(b), 0u);
    for (const std::u16string& refused : {std::u16string(), std::u16string(21, u'a'), {u"a b"}, {u"漢"}})
        EXPECT_FALSE(LearnTestText(refused.c_str(), int(refused.size())));
}

TEST_F(Learn, RefusesObjectsThatLieAboutTheirSize) {
    // With its blank this is three letters, so the object has 96 bytes and the value 97 below is
    // one too many.
    print(u"a b");
    fillObject();
    EXPECT_NE(LearnNextValidLetter(&object, 0, 3), 0); // across a blank
    // Two letters from index 2 would run past the end.
    EXPECT_NE(LearnNextValidLetter(&object, 2, 2), 0);
    for (const DWORD field : {0, 4, 28, 32})
        for (const DWORD value : {97u, 0x7FFFFFFFu, 0xFFFFFFFFu}) {
            fillObject();
            *wordsAt(field) = value;
            EXPECT_NE(LearnRecheckLetters(&object, 0), 0) << field;
        }
    fillObject();
    CoreSetActualImage(nullptr);
    EXPECT_NE(LearnNextValidLetter(&object, 0, 1), 0);
}

TEST_F(Learn, ReadingUsesTheTrainingFileOfItsSettings) {
    const ScratchFolder folder;
    const std::string longName(240, 'x'); // the path is longer than MAX_PATH
    std::filesystem::create_directory(folder.path() + "/" + longName);
    const std::u16string file = folder.file(platform::fromUtf8(longName) + u"/a.tre");
    print(u"axe");
    train(1, 1, u"ks");
    ASSERT_TRUE(learn::currentSet().save(file));
    // From here on the shape can only come from the file.
    learn::currentSet() = {};
    const int sid = KernelCopySID(0);
    EXPECT_FALSE(LearnReadingHook(sid));

    KernelSetTrainingFile(sid, file.c_str());
    const std::vector<learn::Trust> trust(letters.size());
    // The x becomes k and s, so three letters turn into four, and the s must begin where the k
    // ends.
    LearnReadingHook(sid)(*picture->blackWhite(), letters, trust);
    ASSERT_EQ(letters.size(), 4u);
    EXPECT_EQ(letters[2].unit, u's');
    EXPECT_TRUE(letters[2].flags & LETTER_TRAINED);
    EXPECT_EQ(letters[2].place.left, letters[1].place.right);
}

TEST_F(Learn, ADamagedFileIsRefused) {
    const ScratchFolder folder;
    const std::u16string path = folder.file(u"a.tre");
    print(u".");
    train(0, 1, u",");
    ASSERT_TRUE(learn::currentSet().save(path));
    const std::vector<std::byte> whole = *platform::readFile(path);
    const auto loads = [&](std::span<const std::byte> contents) {
        platform::replaceFile(path, contents);
        return learn::TrainingSet::load(path).has_value();
    };
    EXPECT_TRUE(loads(whole));
    // One flipped bit in each byte, and each shorter beginning of the file, down to an empty one.
    for (size_t at = 0; at < whole.size(); ++at) {
        std::vector<std::byte> changed = whole;
        changed[at] ^= std::byte(0x80);
        EXPECT_FALSE(loads(changed)) << at;
        EXPECT_FALSE(loads(std::span(whole).first(at))) << at;
    }
    // With a checksum that fits: number of shapes, length of the text, resolution, width, height.
    for (const size_t field : {24, 28, 34, 42, 46})
        for (const DWORD value : {0u, 0x7FFFFFFFu, 0xFFFFFFFFu}) {
            // The last 8 bytes are the checksum. They are dropped, a field is overwritten and a
            // new sum is added, so that the file gets past the checksum and the values themselves
            // must be refused.
            platform::ByteWriter forged{{whole.begin(), whole.end() - 8}};
            std::memcpy(&forged.bytes[field], &value, sizeof value);
            forged.number(platform::checksum(forged.bytes));
            EXPECT_FALSE(loads(forged.bytes)) << field;
        }
}

} // namespace
