// Printed sheets are read, and their text is edited in all the ways that a person has. Then a list of names
// redacts it, or marks them first. The model is plain: the words on the paper, and the text as it stood
// before the list. No listed name may be left on either unless a warning names it, and all other words must
// be there.
#include "platform/core/Rectangles.h"
#include "platform/core/Unicode.h"
#include "tests/editor/HostedTec.h"
#include "tests/random/Dice.h"
#include "tests/random/Seeds.h"
#include "tests/random/Watchdog.h"
#include "tests/toolkit/engine/redaction/Blackening.h"
#include "tests/toolkit/host/WorkflowRig.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/tree/PageTree.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/framework/workflow/Description.h"

#include <sstream>

namespace {

using namespace store;
using platform::lower;

constexpr int roundsOfASheet = 2, mostEdits = 6;

// ---- words ----

using Words = std::vector<std::u16string>;

// Long and unlike each other, so that reading is sure of them, and that none can be taken for another.
const Words names{u"Thornbury", u"Lindqvist", u"Castellane", u"Howard Lindqvist", u"Margaret Castellane"};
// It holds names in lower case with a dot between them. A search for "Lindqvist" hits it if case
// does not matter, even for whole words, as dot and @ are no letters. "Howard Lindqvist" is found
// only by findMeantIn, which skips the dot.
const std::u16string address = u"howard.lindqvist@firm.example";
const Words otherWords{u"between", u"before",   u"copied",  u"during",  u"evening", u"familiar",
                       u"given",   u"happened", u"kitchen", u"letters", u"money",   u"opened",
                       u"paper",   u"quickly",  u"several", u"told",    u"written"};
const Words typedWords{u"buyer", u"Mrs", u"somebody", u"him", u"vendor", u"nephew", u"who", u"X"};

std::u16string stringOf(const PageText& text) { return engine::PageTree(text).string({0, INT32_MAX}); }
std::u16string partOf(const std::u16string& text, LLERange range) {
    return text.substr(size_t(range.start), size_t(range.length()));
}
// Ranges leave out their end, so 0 to 3 and 3 to 5 only touch and do not overlap.
bool overlap(LLERange one, LLERange other) { return one.start < other.end && other.start < one.end; }
bool overlapsAny(LLERange range, const std::vector<LLERange>& others) {
    return std::ranges::any_of(others, [&](LLERange other) { return overlap(range, other); });
}

// Widens a word to all that stands with it between blanks: "firm" in the mail address becomes the
// whole address.
LLERange upToBlanks(LLERange range, const std::u16string& text) {
    while (range.start > 0 && !platform::isWhiteSpace(text[size_t(range.start) - 1]))
        --range.start;
    while (range.end < int(text.size()) && !platform::isWhiteSpace(text[size_t(range.end)]))
        ++range.end;
    return range;
}

// A run starts empty at the first place that belongs and grows by one for each that follows
// directly. Places 2, 3 and 5 give the runs 2 to 4 and 5 to 6.
std::vector<LLERange> runsOf(LLERange range, const std::function<bool(size_t place)>& belongs) {
    std::vector<LLERange> runs;
    for (int i = range.start; i < range.end; ++i)
        if (belongs(size_t(i))) {
            if (runs.empty() || runs.back().end != i)
                runs.push_back({i, i});
            ++runs.back().end;
        }
    return runs;
}
// Only letters make a word, so the mail address falls into four words: howard, lindqvist, firm and
// example.
std::vector<LLERange> wordsOf(const std::u16string& text) {
    return runsOf({0, int(text.size())}, [&](size_t place) { return platform::isLetter(text[place]); });
}

// The list draws two borders for the verdict. What findIn finds has to disappear; what only
// findMeantIn finds may disappear or stay. Both switches count for the first alone, as the second
// ignores case and word limits.
struct List {
    Words names;
    bool wholeWords = false, matchCase = false;

    std::string step() const {
        std::string text = "redact\n";
        for (const std::u16string& name : names)
            text += "  atmRedactList=" + platform::toUtf8(name) + "\n";
        return text + (wholeWords ? "  atmWholeWord=1\n" : "") + (matchCase ? "  atmMatchCase=1\n" : "");
    }

    // What must go: a person finds it there.
    std::vector<LLERange> findIn(std::u16string text) const {
        // A name broken over two lines, as "Howard\nLindqvist", is found as well. Characters are
        // replaced one for one, so this does not shift the places.
        std::ranges::replace_if(text, platform::isWhiteSpace, u' ');
        if (!matchCase)
            text = lower(text);
        // For a name at the very start, at - 1 wraps round to the largest number; the comparison
        // with the size then reports "no letter", as it should.
        const auto isLetter = [&](size_t place) {
            return place < text.size() && platform::isLetter(text[place]);
        };
        std::vector<LLERange> ranges;
        for (const std::u16string& each : names) {
            const std::u16string name = matchCase ? each : lower(each);
            // Goes on one character behind the last hit, not behind its end, so overlapping hits
            // count too.
            for (size_t at = 0; (at = text.find(name, at)) != text.npos; ++at)
                if (!wholeWords || !(isLetter(at - 1) || isLetter(at + name.size())))
                    ranges.push_back({int(at), int(at + name.size())});
        }
        return ranges;
    }

    // What may go: the same letters, however they are written, parted or joined.
    std::vector<LLERange> findMeantIn(const std::u16string& text) const {
        // `letters` and `places` grow together: the letter at an index came from the place in the
        // text at the same index.
        std::u16string letters;
        std::vector<int> places;
        for (const LLERange word : wordsOf(text))
            for (int i = word.start; i < word.end; ++i) {
                letters += platform::lower(text[size_t(i)]);
                places.push_back(i);
            }
        std::vector<LLERange> ranges;
        for (std::u16string name : names) {
            std::erase(name, u' ');
            // In "Thorn bury" the letters join to "thornbury", nine of them, from place 0 to place
            // 9. The range is 0 to 10 and takes in the blank between.
            for (size_t at = 0; (at = letters.find(lower(name), at)) != letters.npos; ++at)
                ranges.push_back({places[at], places[at + name.size() - 1] + 1});
        }
        return ranges;
    }
    // And what a person has left of a name: a few letters of it, or most, with a slip of the pen.
    bool mayHavePart(const std::u16string& text) const {
        return std::ranges::any_of(names, [&](const std::u16string& name) {
            const std::u16string whole = lower(name), part = lower(text);
            // Three letters in a row that also stand in the name are enough. Shorter texts skip
            // this loop and are left to the test below.
            for (size_t i = 0; i + 3 <= part.size(); ++i)
                if (whole.find(part.substr(i, 3)) != whole.npos)
                    return true;
            // Otherwise the text must come out of one word of the name by leaving letters out.
            // "lqst" passes for "lindqvist", though no three of its letters stand together there.
            // An empty text passes too.
            return std::ranges::any_of(wordsOf(whole), [&](LLERange word) {
                auto next = part.begin();
                for (const char16_t letter : partOf(whole, word))
                    next += next != part.end() && *next == letter;
                return next == part.end();
            });
        });
    }
};

// ---- paper ----

class Sheet {
public:
    explicit Sheet(Dice& dice) {
        PageDraft draft({7400, 2800});
        // Two text boxes, each with three words, a line break and two more. Four words in ten are
        // names; a tenth of the remainder, six in a hundred, are the mail address.
        for (const int top : {300, 1500}) {
            std::u16string content;
            for (const char16_t* before : {u"", u" ", u" ", u"\n", u" "})
                content += before + (dice.percent(40)   ? dice.among(names)
                                     : dice.percent(10) ? address
                                                        : dice.among(otherWords));
            draft.text({300, top, 7100, top + 1000}, content, {.points = 13});
        }
        const engine::PageTree drawn(KernelComposePage(*draft.finish(), 200, picture));
        picture->drawnFrom = nullptr; // as scanned
        text = drawn.string({0, INT32_MAX});
        // placeOf uses places in the text as indices here, so letters and text must come from the
        // same tree and be equally long.
        for (const LLELetter& letter : drawn.letters({0, drawn.length()}))
            places.push_back(letter.place);
    }

    std::shared_ptr<Picture> picture;
    std::u16string text;

    RECT placeOf(LLERange range) const {
        RECT place{};
        // UnionRect passes over empty rectangles, so the empty start value does not pull the
        // result to the corner of the page.
        for (int i = range.start; i < range.end; ++i)
            UnionRect(&place, &place, &places[size_t(i)]);
        return place;
    }
    // The share of the words' ink that can still be seen.
    double shareLeft(LLERange range, const Picture& redacted) const {
        // The area is worked out on the printed picture and then cut from both. This holds only
        // while the redacted picture has the same size and stands the same way up, which is why
        // turn() ends upright.
        RECT area = picture->inPixels(placeOf(range));
        InflateRect(&area, 1, 1); // with all neighbours of its ink
        const Pixels ink = picture->pixels().inDepth(1).part(area);
        return blackeningOf(ink, ink, redacted.pixels().inDepth(1).part(area)).nameLeft;
    }

private:
    std::vector<RECT> places; // of the letters
};

// ---- a person at work ----

class ListedDocument {
public:
    explicit ListedDocument(Dice& dice) : dice(dice), sheet(dice) {
        // Set before anything else, because already the first recognition may open a message box
        // that has to be answered.
        robot.otherwise = [this](const platform::ModalLoop& loop) { answer(loop); };
        document.model().insert(-1, {document.model().newPage(sheet.picture)});
        run("recognise\n");
        // The second page is where paste() sometimes goes. It is added after recognition and
        // before saving, so every round starts with it.
        document.add(u"Notes");
        EXPECT_EQ(HM::saveDocument(document.model(), read), S_OK);
        tec.control->Attach(document.host);
    }

    // Names that were misread are another matter: warnings call them what the text calls them.
    bool isReadAsPrinted() {
        // Blanks and line breaks are left out of the comparison, so a line broken elsewhere does
        // not count as misread.
        const auto letters = [](std::u16string text) {
            std::erase_if(text, platform::isWhiteSpace);
            return text;
        };
        return letters(textNow()) == letters(sheet.text);
    }

    // The warnings go after the file is open. Those of an earlier round would otherwise excuse a
    // name that is left without a word in this one.
    void beginAnew() {
        open(read);
        warnings.clear();
        tellTexts();
    }

    void edit() {
        // The weights add up to 91, so typing over a word comes up in about 13 of 100 edits and
        // turning the page in 2.
        static constexpr struct {
            const char* name;
            int weight;
            void (ListedDocument::*perform)();
        } actions[] = {{"type over", 12, &ListedDocument::typeOver},
                       {"type into", 8, &ListedDocument::typeInto},
                       {"delete", 8, &ListedDocument::deleteWord},
                       {"delete blanks", 6, &ListedDocument::deleteBlanks},
                       {"correct", 6, &ListedDocument::correct},
                       {"change case", 3, &ListedDocument::changeCase},
                       {"part paragraph", 4, &ListedDocument::partParagraph},
                       {"join paragraph", 4, &ListedDocument::joinParagraph},
                       {"paste", 6, &ListedDocument::paste},
                       {"drag", 3, &ListedDocument::drag},
                       {"replace all", 8, &ListedDocument::replaceAll},
                       {"remove boxes", 4, &ListedDocument::removeBoxes},
                       {"undo", 6, &ListedDocument::undo},
                       {"redo", 3, &ListedDocument::redo},
                       {"save and open", 5, &ListedDocument::saveAndOpen},
                       {"turn", 2, &ListedDocument::turn},
                       {"mark", 3, &ListedDocument::mark}};
        const auto& action = dice.weighted(actions);
        // The actions choose from the words of the page and need at least one. An edit of a page
        // without words does nothing.
        if (wordsOf(textNow()).empty())
            return;
        // Told before it is performed, so the output names the edit even if the program ends in
        // the middle of it.
        std::cerr << action.name;
        (this->*action.perform)();
        // Lets the editor finish its work, so that the text told next is the one after the edit.
        robot.idle();
        tellTexts();
    }

    void hideNames() {
        List list{.wholeWords = dice.percent(40), .matchCase = dice.percent(20)};
        // The same name may be drawn twice. "Margaret" alone is only the first part of a printed
        // name, so the surname next to it has to stay.
        for (int left = dice.between(1, 3); left > 0; --left)
            list.names.push_back(dice.percent(10) ? u"Margaret" : dice.among(names));
        // Either the list redacts at once, or it only marks and a command then redacts the marks.
        const bool isOnlyMarked = dice.percent(40);
        // Both texts are kept from before the run, because the verdict compares them letter by
        // letter with what is left.
        const TextRef before = page().text, notes = document[1].text;
        // That command also takes marks that the person made earlier, so their ink may go as well.
        // It is looked up now, while the marks exist. A list that redacts at once has no such
        // excuse.
        std::vector<RECT> mayGo = isOnlyMarked ? LLEFindMarkedInk(page()) : std::vector<RECT>();
        run(list.step() + (isOnlyMarked ? "" : "  atmRedactText=1\n"));
        if (isOnlyMarked && tec.enabled(TEC_CMD_MARKTEXT_REDACTDOCUMENT))
            tec.run(TEC_CMD_MARKTEXT_REDACTDOCUMENT);
        robot.idle();
        tellTexts();

        // A listed name that was typed over other print stands for it.
        for (const LLERange name : list.findMeantIn(stringOf(*before)))
            for (const LLELetter& letter : engine::PageTree(before).letters(name))
                mayGo.push_back(letter.place);
        expectPaper(list, mayGo);
        expectText(list, *before, *page().text, isOnlyMarked);
        // The notes have no printed sheet to compare with, so only their text is judged.
        expectText(list, *notes, *document[1].text, isOnlyMarked);
        expectFiles(list);
    }

private:
    Page& page() { return document[0]; }
    std::u16string textNow() { return stringOf(*page().text); }

    // Whoever reads of a failure sees how it came.
    static void tell(const std::string& text) { std::cerr << text << '\n'; }
    void tellTexts() { tell("\n" + platform::toUtf8(textNow() + u"\n| " + stringOf(*document[1].text))); }
    // Reads the range from the present text, so it has to be called before the edit changes it.
    void tell(LLERange range) {
        std::cerr << " '" << platform::toUtf8(partOf(textNow(), range)) << "' at " << range.start;
    }

    void open(const std::u16string& file) {
        // A failed ASSERT leaves only this function. The callers go on, and the loops over edits
        // and rounds stop because they ask for failures.
        ASSERT_EQ(HM::openDocument(document.model(), file), S_OK);
        goToSheet();
    }
    void goToSheet() {
        document.goTo(0);
        // The robot's keys need the editor's view in focus, and paste() may have gone to another
        // page.
        SetFocus(tec.view());
        robot.idle();
    }

    // ---- what is done to the text ----

    LLERange anyWord() {
        // There must be a word left to choose; edit() and paste() see to that.
        const std::vector<LLERange> words = wordsOf(textNow());
        return dice.among(words);
    }
    // Mostly one of a name, or beside it.
    LLERange aWord() {
        std::vector<LLERange> words = wordsOf(textNow());
        // Both switches are off here, so names in any case and within joined words are found too.
        const std::vector<LLERange> found = List{names}.findIn(textNow());
        std::erase_if(words, [&](LLERange word) {
            return !overlapsAny({word.start - 1, word.end + 1}, found);
        });
        return words.empty() || dice.percent(25) ? anyWord() : dice.among(words);
    }
    // At least one letter: the start is at most the last letter, and the end lies at least one
    // behind the start. The part may be the whole word.
    LLERange aPartOf(LLERange word) {
        const int start = dice.between(word.start, word.end - 1);
        return {start, dice.between(start + 1, word.end)};
    }
    int placeAt(LLERange word) {
        return dice.oneOf({word.start, word.end, dice.between(word.start, word.end)});
    }
    std::u16string newText() {
        // A name typed anew has no print of its own. The list has to find it in the text all the
        // same.
        if (dice.percent(8))
            return dice.among(names);
        const std::u16string text = dice.among(typedWords);
        return dice.percent(20) ? text + u" " + dice.among(typedWords) : text;
    }

    // A range of length zero only places the caret, which placeCaret makes use of.
    void select(LLERange range) {
        LLESelection& selection = *tec.editorView().GetSelection();
        selection.SetRange(selection.GetLLEObject(range.start), selection.GetLLEObject(range.end));
    }
    void placeCaret(int place) { select({place, place}); }
    void deleteSelection() { robot.key(dice.percent(50) ? VK_DELETE : VK_BACK); }
    void enterOver(LLERange range, const std::u16string& text) {
        tell(range);
        select(range);
        // Deleting first and typing over a selection are two ways to the same text, and both are
        // tried. An empty range only inserts.
        if (range.length() > 0 && dice.percent(30))
            deleteSelection();
        robot.type(text);
    }

    void typeOver() {
        const LLERange word = aWord();
        enterOver(dice.percent(70) ? word : aPartOf(word), newText());
    }
    void typeInto() {
        const LLERange word = aWord();
        const int place = placeAt(word);
        const std::u16string text = newText();
        // At either end a blank keeps the new text apart from the word: "money" becomes "money
        // him" or "him money". In the middle it goes in without one, as in "mohimney", and so
        // breaks up a name.
        enterOver({place, place}, place == word.end ? u" " + text : place == word.start ? text + u" " : text);
    }
    void deleteWord() {
        LLERange range = aWord();
        if (dice.percent(30))
            range = aPartOf(range);
        else
            range.end += dice.below(2); // with the blank
        tell(range);
        select(range);
        deleteSelection();
    }
    void deleteBlanks() {
        const LLERange word = aWord();
        // With a blank on both sides, the first and the last word need no special case. All places
        // move by one: the character behind the word is at end + 1, the one before it at start.
        const std::u16string text = u" " + textNow() + u" ";
        // Two bits: 1 is the blank behind the word, 2 the one before it, 3 both.
        const int which = dice.between(1, 3);
        tell(word);
        if (which & 1 && text[size_t(word.end) + 1] == u' ') {
            placeCaret(word.end);
            robot.key(VK_DELETE);
        }
        // The blank before the word goes last. Deleting it first would move the word, and word.end
        // would no longer fit.
        if (which & 2 && text[size_t(word.start)] == u' ') {
            placeCaret(word.start);
            robot.key(VK_BACK);
        }
    }
    void correct() {
        const LLERange word = aWord();
        // One letter is either replaced or, if the draw gives a range of length zero, pushed aside
        // by the new one.
        const int place = dice.between(word.start, word.end - 1);
        enterOver({place, place + dice.below(2)}, {dice.oneOf({u'k', u'x', u'z'})});
    }
    void changeCase() {
        const LLERange word = aWord();
        const std::u16string text = partOf(textNow(), word);
        enterOver(word, dice.percent(50) ? platform::upper(text) : lower(text));
    }
    void partParagraph() {
        const LLERange word = aWord();
        tell(word);
        placeCaret(placeAt(word));
        robot.key(VK_RETURN);
    }
    void joinParagraph() {
        // Takes the first paragraph end behind a random word. In the last paragraph there is none,
        // and nothing happens.
        const size_t end = textNow().find(u'\n', size_t(anyWord().start));
        if (end == std::u16string::npos)
            return;
        placeCaret(int(end));
        robot.key(VK_DELETE);
        // Otherwise the words on both sides grow together, say to "copiedHoward", which a list for
        // whole words does not have to find.
        if (dice.percent(70))
            robot.type(u" ");
    }
    // Once or twice, here or on the other page.
    void paste() {
        LLERange range = aWord();
        range.end += dice.below(2);
        tell(range);
        select(range);
        robot.key(dice.percent(40) ? 'C' : 'X', {VK_CONTROL});
        // Cutting may have taken the last word; then there is no place left to paste at.
        for (int left = dice.between(1, 2); left > 0 && !wordsOf(textNow()).empty(); --left) {
            const bool isElsewhere = dice.percent(20);
            if (isElsewhere)
                document.goTo(1);
            // On the other page the text goes to the very start, and the blank typed after it
            // keeps it apart from what stood there.
            placeCaret(isElsewhere ? 0 : placeAt(anyWord()));
            robot.key('V', {VK_CONTROL});
            if (isElsewhere)
                robot.type(u" ");
            goToSheet();
        }
    }
    void drag() {
        const LLERange word = aWord();
        tell(word);
        select(word);
        // The target may lie within the dragged word itself. With the control key held, the text
        // is copied instead of moved.
        const Spot target = tec.letter(anyWord().start);
        robot.drag({tec.letter(word.start), target},
                   dice.percent(40) ? Robot::Keys{VK_CONTROL} : Robot::Keys{});
    }
    void replaceAll() {
        const LLERange word = aWord();
        // A part may be a single letter, so one call can change many words at once, names among
        // them.
        const LLERange part = dice.percent(80) ? word : aPartOf(word);
        tell(part);
        const LONG how = TEC_FIND_DOWN | (dice.percent(30) ? TEC_FIND_WHOLEWORD : 0);
        LONG count = 0;
        VARIANT_BOOL done = VARIANT_FALSE;
        tec.control->ReplaceAllText(CComBSTR(partOf(textNow(), part).c_str()), CComBSTR(newText().c_str()),
                                    how, &count, &done);
    }
    // One box, or two together, which are pasted again.
    void removeBoxes() {
        const LLERange word = anyWord();
        tell(word);
        // Boxes are picked by a click in this view. The last line goes back to the formatted text,
        // in which the other edits work.
        tec.run(TEC_CMD_VIEW_FACSIVIEW);
        robot.click(tec.letter(word.start));
        if (dice.percent(50)) {
            SendMessageW(tec.frame(), WM_COMMAND, ID_TEC_LAYOUT_DELETE, 0);
        } else {
            // The second word is drawn on its own and may be the first one again.
            robot.click(tec.letter(anyWord().start), {VK_CONTROL});
            robot.key('X', {VK_CONTROL});
            robot.key('V', {VK_CONTROL});
        }
        tec.run(TEC_CMD_VIEW_FORMATTEDTEXT);
    }
    void undo() {
        for (int left = dice.between(1, 3); left > 0; --left)
            tec.control->Undo();
    }
    void redo() { tec.control->Redo(); }
    void saveAndOpen() {
        // The file is written anew each time, apart from the one that beginAnew opens, so later
        // rounds still start from the unedited text.
        const std::u16string file = rig.folder.file(u"edited.kwy");
        ASSERT_EQ(HM::saveDocument(document.model(), file), S_OK);
        open(file);
    }
    // The wrong way, and back. The text goes with the first turn.
    void turn() {
        // 90 and 270 add up to a full turn. The page ends upright, and the places noted on the
        // sheet still fit it.
        for (const LONG code : {90, 270})
            document.model().rotate(page(), code);
        run("recognise\n");
    }
    void mark() {
        const LLERange word = aWord();
        tell(word);
        select(word);
        // A mark for redaction may later let the word go without being listed, but only when the
        // marks themselves are redacted. A highlight is no such excuse.
        tec.run(dice.oneOf({TEC_CMD_MARKTEXT_MARKREDACT, TEC_CMD_MARKTEXT_HILITE}));
    }

    // ---- what the person is told ----

    void run(const std::string& steps) {
        tell(steps);
        rig.load(steps);
        rig.handler->Execute(EXECUTE_AND_WAIT);
        robot.idle();
        // The results are read after the run has ended and the messages are worked off.
        CComPtr<HM::IWFDescription> workflow;
        rig.handler->GetWorkflow(&workflow);
        // Warnings and errors are kept, as they can excuse a name that is left. A notice is only
        // told and excuses nothing.
        for (const HM::WorkResult& result : HM::Description::of(workflow)->results)
            if (result.severity == HM::WFSEVERITY_WARNING || result.severity == HM::WFSEVERITY_ERROR)
                hear(result.message);
            else if (result.severity == HM::WFSEVERITY_NOTICE)
                tell("(" + platform::toUtf8(result.message) + ")");
    }
    void answer(const platform::ModalLoop& loop) {
        if (loop.kind != platform::ModalLoop::Kind::MessageBox)
            return;
        // All children of the box are read, buttons included, and line by line, because hear()
        // judges one sentence at a time.
        for (HWND child = GetWindow(loop.window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) {
            std::istringstream text(platform::toUtf8(Seen(child).text()));
            for (std::string line; std::getline(text, line);)
                hear(platform::fromUtf8(line));
        }
        robot.key(VK_RETURN);
    }
    // Of "May be A and can still be read: B", only B is what somebody has to look at.
    void hear(const std::u16string& sentence) {
        tell(platform::toUtf8(sentence));
        const size_t place = sentence.find(u"can still be read");
        // Kept in lower case, as isWarnedOf asks in lower case too. The line break keeps a name
        // from being pieced together out of two sentences.
        warnings += lower(sentence.substr(place == sentence.npos ? 0 : place)) + u'\n';
    }
    bool isWarnedOf(const std::u16string& text) const { return warnings.find(lower(text)) != warnings.npos; }

    // ---- the verdict ----

    void expectPaper(const List& list, const std::vector<RECT>& mayGo) {
        const auto left = [&](LLERange word) { return sheet.shareLeft(word, *page().picture); };
        // Both searches run over the printed text, not the edited one: what counts on paper is
        // what stands there, whatever was typed over it.
        const std::vector<LLERange> listed = list.findIn(sheet.text), meant = list.findMeantIn(sheet.text);
        for (const LLERange word : wordsOf(sheet.text)) {
            const std::u16string text = partOf(sheet.text, word);
            const auto isThere = [&](const RECT& place) {
                return platform::overlap(sheet.placeOf(word), place);
            };
            // A listed word must be nearly gone or warned of, one that nobody meant must be mostly
            // there, and for those between either is right. With "Howard Lindqvist" listed, the
            // mail address is such a case: "firm" widens to the whole address, which overlaps the
            // meant name, so a bar over all of it is accepted.
            if (overlapsAny(word, listed))
                EXPECT_TRUE(left(word) < 0.1 || isWarnedOf(text))
                    << "on paper: " << platform::toUtf8(text) << " at " << word.start;
            else if (!overlapsAny(upToBlanks(word, sheet.text), meant) &&
                     std::ranges::none_of(mayGo, isThere))
                EXPECT_GT(left(word), 0.7) // a bar may touch its outermost letter
                    << "black: " << platform::toUtf8(text) << " at " << word.start;
        }
    }

    void expectText(const List& list, const PageText& before, const PageText& after, bool areMarksGone) {
        const std::u16string former = stringOf(before), text = stringOf(after);
        for (const std::u16string& name : list.names) {
            const List alsoWithinWords{{name}, false, list.matchCase}; // which a person may have joined
            EXPECT_TRUE(alsoWithinWords.findIn(text).empty() || isWarnedOf(name))
                << "in the text: " << platform::toUtf8(name);
        }
        // The comparison below goes by index, so redaction must replace letters one for one. With
        // different lengths it would read past an end, hence ASSERT.
        ASSERT_EQ(former.size(), text.size());
        const std::vector<LLERange> meant = list.findMeantIn(former);
        // Within each former word, the stretches that changed are judged one by one. Blanks and
        // signs between words are not looked at.
        for (const LLERange word : wordsOf(former))
            for (const LLERange gone : runsOf(word, [&](size_t i) { return former[i] != text[i]; })) {
                const std::vector<LLELetter> letters = engine::PageTree(before).letters(gone);
                const bool wasMarked = std::ranges::all_of(
                    letters, [](const LLELetter& letter) { return letter.flags & LETTER_REDACTIONMARK; });
                // A word stays that was mostly typed. Of others, such as "ThMrsry", the rest tells.
                std::u16string printed;
                // In "ThMrsry" three of seven letters are typed and "Thry" is left. Twice four is
                // at least seven, and "thry" comes out of "thornbury" by leaving letters out, so
                // it may go. With four typed letters the printed ones would no longer decide.
                for (const LLELetter& letter : letters)
                    if (!(letter.flags & LETTER_TYPED))
                        printed += letter.unit;
                EXPECT_TRUE(overlapsAny(gone, meant) || list.mayHavePart(partOf(former, gone)) ||
                            (2 * printed.size() >= letters.size() && list.mayHavePart(printed)) ||
                            (wasMarked && areMarksGone))
                    << "gone from the text: " << platform::toUtf8(partOf(former, gone)) << " at "
                    << gone.start;
            }
    }

    // Looks for the names in the bytes of the saved document and of two exports, so it also finds
    // what the editor does not show.
    void expectFiles(const List& list) {
        std::map<std::string, std::string> files;
        ASSERT_EQ(HM::saveDocument(document.model(), rig.folder.file(u"redacted.kwy")), S_OK);
        files["kwy"] = rig.read(u"redacted.kwy");
        for (const auto& [name, converter] :
             {std::pair(u"txt", HM::CONVERTER_UTF8), {u"rtf", HM::CONVERTER_RTF}}) {
            const HM::TextExport text(document.model().data.pages, rig.folder.file(name), converter);
            ASSERT_EQ(text.write(), S_OK);
            files[platform::toUtf8(name)] = rig.read(name);
        }
        for (const std::u16string& name : list.names) {
            const std::string narrow = platform::toUtf8(name);
            // The same name as UTF-16, two bytes for a unit, in the order in which it lies in
            // memory. Both searches take the name exactly as listed, with its capitals.
            const std::string wide(reinterpret_cast<const char*>(name.data()), 2 * name.size());
            for (const auto& [kind, bytes] : files)
                EXPECT_TRUE((bytes.find(narrow) == bytes.npos && bytes.find(wide) == bytes.npos) ||
                            isWarnedOf(name))
                    << narrow << " in the " << kind << " file";
        }
    }

    Dice& dice;
    const Sheet sheet;
    Robot robot;
    RegisteredLibrary library;
    RecognisedDocument document;
    HostedTec tec;
    // Takes parts of the document and must therefore be declared after it, just as `read` below
    // needs the folder of the rig.
    WorkflowRig rig{document.application, document.host};
    const std::u16string read = rig.folder.file(u"read.kwy");
    // All warnings since beginAnew, those during edits included.
    std::u16string warnings;
};

[[noreturn]] void hideNamesAndExit(unsigned seed) {
    restartWatchdog();
    {
        // The inner block destroys the document and its controls before exitWithResult, which does
        // not return and would leave them standing. Failures on the way down still count.
        Dice dice(seed);
        ListedDocument document(dice);
        // A misread sheet gets no rounds and ends without a verdict, since its text would not
        // match the words on the paper.
        const int rounds = document.isReadAsPrinted() ? roundsOfASheet : 0;
        for (int round = 0; round < rounds && !testing::Test::HasFailure(); ++round) {
            document.beginAnew();
            // There may be no edit at all; then the list meets the text just as it was read.
            for (int left = dice.between(0, mostEdits); left > 0 && !testing::Test::HasFailure(); --left)
                document.edit();
            document.hideNames();
        }
    }
    exitWithResult();
}

using RandomLists = testing::TestWithParam<unsigned>;

TEST_P(RandomLists, LeaveNoNameInSilenceAndAllElse) {
    EXPECT_EXIT(hideNamesAndExit(GetParam()), testing::ExitedWithCode(0), "") << "Seed " << GetParam();
}

INSTANTIATE_TEST_SUITE_P(Seed, RandomLists, seeds(3), testing::PrintToStringParamName());

} // namespace
