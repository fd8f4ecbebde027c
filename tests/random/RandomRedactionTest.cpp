// Pages with words that are marked for redaction are worked on at random, and then redacted. No secret word
// may be left in the text, its exports, the saved file or the picture, and all others must be there.
#include "tests/ScratchFolder.h"
#include "tests/random/Dice.h"
#include "tests/random/PrintedSheet.h"
#include "tests/random/Seeds.h"
#include "tests/random/Watchdog.h"
#include "tests/toolkit/engine/editing/Editor.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/formats/DocumentFile.h"
#include "toolkit/host/HostObjects.h"

namespace {

using namespace store;

// Edits a two-page document by weighted random actions and keeps, beside the real text, a list of
// the words that should be there and of which are secret. After each action the text and marks in
// the editor are compared with that list. A snapshot of the list is stored for every level of the
// undo list, so undo and redo have something to be checked against too. In the end both pages are
// redacted, and picture and text are checked in memory and once more after saving and loading.
// Each seed does all this in a process of its own.
constexpr int printsOfAPage = 16, documentsOfARun = 5, stepsOfADocument = 30;

// So unlike each other that none can be taken for a correction of another.
constexpr std::u16string_view vocabulary =
    u"activity address algebra allowed ambient analysis anybody backspace between blurred catalog "
    u"checksum compound concept cutting deadlock debugger distinct dragging dynamic enhance evening "
    u"execute explain familiar formatted gesture graphic highlight himself history initial quickly "
    u"language lengths likewise logical lossless machine magnify message minimum misread monthly "
    u"multiple notifier occasion offscreen ordinary outcome outlast overlap partner password persist "
    u"polygon postman product program publish purpose refresh regular removal scanned service showing "
    u"shuffle snapshot special squeeze stopped subject summary thicken through thumbnail timeout "
    u"toolbar trellis undecided unknown variable weekday whenever withdraw witness workflow wrapper";

// The rule that all actions keep: sheets[opened].now describes the text of the open page, and
// steps()[editor.GetUndoLevels()] equals it. An action that changes the text without going through
// edit() or beginStepsOfNewText() breaks the next undo.
class MarkedDocument {
public:
    // Half of the documents get word wrap as their flags, the others keep the flags that the
    // editor has.
    explicit MarkedDocument(Dice& dice) : dice(dice) {
        editor.SetProperties({dice.percent(50) ? LLE_PROPERTY_WORDWRAP : editor.GetProperties().flags});
        editor.Open(_LS_OBJID{model->data.id, 0});
        open(0);
    }

    void work() {
        static constexpr struct {
            const char* name;
            int weight;
            void (MarkedDocument::*perform)();
        } actions[] = {{"mark", 12, &MarkedDocument::mark},
                       {"correct", 15, &MarkedDocument::correct},
                       {"replace", 10, &MarkedDocument::replace},
                       {"insert", 10, &MarkedDocument::insert},
                       {"remove", 8, &MarkedDocument::remove},
                       {"retype", 10, &MarkedDocument::retype},
                       {"write on", 8, &MarkedDocument::writeOn},
                       {"part paragraphs", 5, &MarkedDocument::partParagraphs},
                       {"join paragraphs", 5, &MarkedDocument::joinParagraphs},
                       {"format", 3, &MarkedDocument::format},
                       {"move", 10, &MarkedDocument::move},
                       {"copy", 8, &MarkedDocument::copy},
                       {"convert", 6, &MarkedDocument::convert},
                       {"undo", 12, &MarkedDocument::undo},
                       {"redo", 6, &MarkedDocument::redo},
                       {"read again", 3, &MarkedDocument::readAgain},
                       {"turn", 3, &MarkedDocument::turn},
                       {"other page", 6, &MarkedDocument::goToOtherPage}};
        // Taken before the action, because a failure can only be understood with the text it
        // started from.
        const std::string before = shown();
        const auto& action = dice.weighted(actions);
        details.clear();
        // Every action needs a word to work on. Once the open page has lost its last one, the
        // remaining steps only compare, for going to the other page is an action as well.
        if (!words().empty())
            (this->*action.perform)();
        ASSERT_EQ(shown(), expected()) << action.name << details << " in\n" << before;
    }

    void redact() {
        // One picture for each sheet, in the order of the sheets, taken before anything is
        // blackened. The same pictures serve again below, where the loaded pages are compared.
        std::vector<Pixels> before;
        for (PrintedSheet& each : sheets) {
            before.push_back(each.page->picture->pixels().inDepth(1));
            if (dice.percent(50)) {
                // The index follows from the address of the element. One way of redacting goes
                // through the editor and needs the page to be open there, the other is given the
                // page's id and goes past the editor.
                open(int(&each - sheets));
                ASSERT_TRUE(editor.DoCommand(LLC_REDACT, LLE_REDACT_MARKED));
            } else {
                LLERedactPage(each.page->id);
            }
            each.expectInk(before.back(), *each.page->picture);
            each.expectText(*each.page->text);
        }
        const ScratchFolder folder;
        const std::u16string file = folder.file(u"redacted.kwy");
        ASSERT_TRUE(engine::writeDocumentFile(model->data, file, 0));
        LLE_ERROR error{};
        // The loaded document is another object than the model, so these checks see what the file
        // holds and not what is still in memory.
        const auto saved = engine::loadDocumentFile(file, error);
        ASSERT_TRUE(saved);
        for (const int index : {0, 1}) {
            const PageRef page = saved->document->at(index);
            sheets[index].expectInk(before[size_t(index)], *page->picture);
            sheets[index].expectText(*page->text);
        }
    }

private:
    // ---- the open page ----

    void open(int index) {
        // On failure this returns before `opened` changes, so sheet() and steps() still belong to
        // the former page.
        ASSERT_TRUE(editor.OpenPage(index));
        opened = index;
        // The list normally has one entry more than there are levels to undo. After markWhole() it
        // has a single entry; if the page then reports one level, that step is missing from the
        // list, and two entries are made: one without marks and the present state.
        if (editor.GetUndoLevels() == std::ssize(steps())) // although the undo list was emptied
            beginStepsOfNewText();
    }
    PrintedSheet& sheet() { return sheets[opened]; }
    std::vector<SheetContent>& steps() { return stepsOf[opened]; }
    std::vector<Word>& words() { return sheet().now.words; }

    std::u16string newWord() {
        if (unused.empty())
            unused = wordsIn(vocabulary);
        // The chosen word is swapped to the end and taken off there, so none is drawn twice until
        // the vocabulary has been used up.
        std::swap(dice.among(unused), unused.back());
        const std::u16string word = unused.back();
        unused.pop_back();
        return word;
    }
    std::vector<std::u16string> newWords(int count) {
        std::vector<std::u16string> all;
        while (count-- > 0)
            all.push_back(newWord());
        return all;
    }

    // Found anew on each call, since every edit shifts the positions. The n-th range belongs to
    // the n-th entry of words() only while text and list agree, so an action asks for its ranges
    // before it changes either of them.
    std::vector<LLERange> ranges() { return rangesOfWords(editor.tree().string({0, INT32_MAX})); }
    LLERange rangeOf(int word) { return ranges()[size_t(word)]; }
    // From indexes of words to positions in the text, both with an exclusive end: {2, 5} gives the
    // start of word 2 to the end of word 4. The passage must hold at least one word.
    LLERange rangeOf(LLERange passage) {
        return {rangeOf(passage.start).start, rangeOf(passage.end - 1).end};
    }
    char16_t unitAt(int position) { return editor.tree().letterAt(position).unit; }
    void select(LLERange range) { editor.select(range.start, range.end); }
    void placeCaret(int position) {
        editor.select(0, editor.tree().length()); // what was typed last doesn't go on there
        editor.select(position, position);
    }

    // For a secret word '*', and '?' where only some of its letters are marked.
    char markOf(LLERange word) {
        // Counts the marked letters: none gives 0, all give '*', some give '?'. As expected()
        // writes no '?', a word that is marked in part makes the comparison in work() fail.
        const std::vector<LLELetter> letters = editor.tree().letters(word);
        const auto marked = std::ranges::count_if(
            letters, [](const LLELetter& letter) { return letter.flags & LETTER_REDACTIONMARK; });
        return marked == 0 ? 0 : marked == std::ssize(letters) ? '*' : '?';
    }
    std::string shown() {
        // Must come first, as the ranges and the marks below are both read from the editor's tree.
        editor.FollowStore();
        std::string all;
        for (const LLERange word : ranges()) {
            if (const char mark = markOf(word))
                all += mark;
            all += platform::toUtf8(editor.tree().string(word)) + " ";
        }
        return all;
    }
    // Has to build its string just as shown() does: a secret "password" before a plain "toolbar"
    // gives "*password toolbar " in both.
    std::string expected() {
        std::string all;
        for (const Word& word : words())
            all += (word.isSecret ? "*" : "") + platform::toUtf8(word.text) + " ";
        return all;
    }

    // ---- what is done to them ----

    int anyWord() { return dice.below(words().size()); }
    // Cut off at the last word: with 16 words, a first of 14 and a length of 3, the passage is
    // {14, 16}. There must be a word to begin with.
    LLERange anyPassage(int longest) {
        const int first = anyWord();
        return {first, std::min(first + dice.between(1, longest), int(words().size()))};
    }
    // A view into words(), which is invalid as soon as words are inserted or erased there. Actions
    // that do so copy the passage first.
    std::span<Word> in(LLERange passage) {
        return std::span(words()).subspan(size_t(passage.start), size_t(passage.length()));
    }
    void note(std::u16string_view text) { details += " " + platform::toUtf8(text); }
    void note(LLERange passage) {
        for (const Word& word : in(passage))
            note(word.text);
    }

    // All of it is one step of the undo list.
    template <class Change>
    void edit(Change change) {
        // The root tells whether the text has changed at all. If it hasn't, the steps that can be
        // redone are still there, and their snapshots must stay.
        const TextRef before = editor.tree().root();
        // Between these two commands `change` may run as many commands as it likes and still adds
        // one level. It must not open the other page, because the snapshot goes to the steps of
        // the page that is open at the end.
        editor.DoCommand(LLC_BEGIN, LLC_REPLACE, LLE_GROUP_PLAIN);
        change();
        editor.DoCommand(LLC_END);
        sheet().noteInkInDoubt();
        const size_t level = size_t(editor.GetUndoLevels());
        if (editor.tree().root() != before)
            steps().resize(level + 1);
        steps()[level] = sheet().now;
    }

    void enter(std::u16string_view text) {
        // Both ways must lead to the same words: letter by letter as from the keyboard, or as one
        // command.
        const bool isTyped = dice.percent(70);
        note(isTyped ? u"typed" : u"entered");
        if (isTyped)
            editor.type(text);
        else
            editor.DoCommand(LLC_TEXT, text.data(), int(text.size()));
    }
    void enterOver(LLERange range, std::u16string_view text) {
        select(range);
        // Sometimes the passage is deleted first, so that the new text is entered at a bare caret
        // and not over a selection.
        if (dice.percent(30)) {
            note(u"after Backspace");
            editor.press(LLE_KEY_BACKSPACE);
        }
        enter(text);
    }

    void mark() { mark(anyPassage(3)); }
    // The selection runs from the first word to the last, so the blanks between them are marked
    // too. isWithinMarked() depends on that. A word without a print, which has -1, adds nothing to
    // the secret prints.
    void mark(LLERange passage) {
        note(passage);
        edit([&] {
            select(rangeOf(passage));
            editor.DoCommand(LLC_MARK, LLE_MARK_REDACTION);
            for (Word& word : in(passage)) {
                word.isSecret = true;
                if (word.print >= 0)
                    sheet().now.secretPrints.insert(word.print);
            }
        });
    }

    std::u16string corrected(std::u16string text) {
        const size_t place = size_t(dice.below(text.size()));
        char16_t letter = 0;
        // A letter unlike the one at that place guarantees a different word, and lets correct()
        // find the place again by comparing the two.
        do
            letter = dice.oneOf({u'j', u'q', u'x', u'z'});
        while (letter == text[place]);
        // Words of five letters or fewer can only grow, so repeated corrections don't wear a word
        // away.
        switch (text.size() > 5 ? dice.below(3) : 0) {
        case 0:
            return text.insert(dice.percent(20) ? text.size() : place, 1, letter);
        case 1:
            return text.erase(place, 1);
        default:
            text[place] = letter;
            return text;
        }
    }

    // A letter of a word is added, deleted or typed over.
    void correct() {
        Word& word = words()[size_t(anyWord())];
        const std::u16string text = corrected(word.text);
        const LLERange range = rangeOf(int(&word - words().data()));
        // The first difference is where to work. Of two equal letters it finds the second:
        // "address" without its first d is "adress", which differs at 2 and not at 1, and deleting
        // either d gives the same. A letter added at the end differs where the old word ends.
        const auto start = std::ranges::mismatch(word.text, text).in1 - word.text.begin();
        // `more` is 1 where a letter is added, -1 where one is deleted and 0 where one is typed
        // over.
        const int place = range.start + int(start), more = int(text.size()) - int(word.text.size());
        note(word.text);
        note(text);
        edit([&] {
            if (more < 0 && dice.percent(50)) {
                placeCaret(place + 1);
                editor.press(LLE_KEY_BACKSPACE);
            } else if (more < 0) {
                placeCaret(place);
                editor.press(LLE_KEY_DELETE);
            } else {
                placeCaret(place);
                // One letter is selected where it is typed over. Otherwise the range is empty, and
                // the letter goes in at the caret.
                select({place, place + (more == 0)});
                editor.type({&text[size_t(start)], 1});
            }
            word.text = text;
            word.isTyped = true;
        });
    }

    // By another, which stands for the same print.
    void replace() {
        Word& word = words()[size_t(anyWord())];
        const LLERange range = rangeOf(int(&word - words().data()));
        const std::u16string text = newWord();
        note(word.text);
        note(text);
        edit([&] {
            // Of four ways, the last two both enter the new word over the old one. The word keeps
            // its print and its secrecy whichever way is taken.
            const int way = dice.below(4);
            if (way == 0) {
                note(u"everywhere");
                // A copy, because the loop below changes word.text itself, and words equal to it
                // that come later must still be recognized.
                const std::u16string former = word.text;
                LLEFindReplace search{.flags = LLE_FIND_REPLACEALL | LLE_FIND_WHOLEWORD,
                                      .findText = former.c_str(),
                                      .replaceText = text.c_str()};
                editor.FindReplaceText(search);
                // The command replaces every occurrence on the page, so each equal word in the
                // list must change with it.
                for (Word& each : words())
                    if (each.text == former) {
                        each.text = text;
                        each.isTyped = true;
                    }
            } else if (way == 1) {
                note(u"by proofreading");
                const LLEObject first = editor.tree().objectAt(range.start);
                editor.DoCommand(LLC_PROOF, &first, range.length(), text.c_str(), int(text.size()));
            } else {
                enterOver(range, text);
            }
            word.text = text;
            word.isTyped = true;
        });
    }

    // What is added within a marked passage belongs to it.
    bool isWithinMarked(LLERange range) {
        return editor.tree().letterAt(range.start - 1).flags & editor.tree().letterAt(range.end).flags &
               LETTER_REDACTIONMARK;
    }

    void insert() {
        const int beside = anyWord();
        const bool isBehind = dice.percent(50);
        const LLERange range = rangeOf(beside);
        const int place = isBehind ? range.end : range.start;
        const std::u16string text = newWord();
        note(isBehind ? u"behind" : u"before");
        note(words()[size_t(beside)].text);
        note(text);
        // Must be asked before the edit, when the neighbours of the place are still the old ones.
        const bool isSecret = isWithinMarked({place, place});
        edit([&] {
            placeCaret(place);
            // The new word brings the blank that parts it from its neighbour. Behind word 3 it
            // becomes word 4, before word 3 it becomes word 3 itself, which is what adding
            // `isBehind` does.
            enter(isBehind ? u" " + text : text + u" ");
            words().insert(words().begin() + beside + isBehind, {text, isSecret, -1, true});
        });
    }

    // With a blank beside them.
    LLERange rangeToDelete(LLERange passage) {
        // Of "one two three", "two" takes the blank behind it and leaves "one three". "three" has
        // none behind it and takes the one before. A word alone in its paragraph takes none.
        LLERange range = rangeOf(passage);
        if (unitAt(range.end) == u' ')
            ++range.end;
        else if (unitAt(range.start - 1) == u' ')
            --range.start;
        return range;
    }
    // Returns copies, as move() puts the same words back elsewhere. Only the list changes here;
    // the text must be changed by the caller.
    std::vector<Word> takeOut(LLERange passage) {
        const auto begin = words().begin() + passage.start, end = words().begin() + passage.end;
        const std::vector<Word> taken(begin, end);
        words().erase(begin, end);
        return taken;
    }

    void remove() {
        const LLERange passage = anyPassage(3);
        note(passage);
        edit([&] {
            select(rangeToDelete(passage));
            if (dice.percent(50))
                editor.press(LLE_KEY_DELETE);
            else
                editor.DoCommand(LLC_DELETE);
            takeOut(passage);
        });
    }

    // A passage is written anew: some words corrected, and one left out, added or replaced.
    void retype() {
        const LLERange passage = anyPassage(5);
        // A copy, as words() still has to describe the old text until it has been typed over.
        std::vector<Word> written(in(passage).begin(), in(passage).end());
        for (Word& word : written)
            if (dice.percent(20))
                word.text = corrected(word.text);
        const auto changed = written.begin() + dice.below(written.size());
        // The fourth outcome changes nothing more, so that only the corrected letters differ.
        const int change = dice.below(4);
        // Taken from words(), since the copy in `written` may already have been corrected.
        const std::u16string& former = in(passage)[size_t(changed - written.begin())].text;
        const bool isTwice = std::ranges::count(in(passage), former, &Word::text) > 1;
        if (change == 0 && written.size() > 1 && !isTwice) // else nobody can tell which one was left out
            written.erase(changed);
        else if (change == 1) // a blank without a mark parts two passages
            written.insert(changed + 1,
                           {newWord(), isWithinMarked(rangeOf(passage)) && markOf(rangeOf(passage)) == '*'});
        else if (change == 2)
            changed->text = newWord();
        std::u16string text;
        for (const Word& word : written)
            text += (text.empty() ? u"" : u" ") + word.text;
        for (Word& word : written)
            word.isTyped = true;
        note(passage);
        note(u"as " + text);
        edit([&] {
            enterOver(rangeOf(passage), text);
            takeOut(passage);
            words().insert(words().begin() + passage.start, written.begin(), written.end());
        });
    }

    // Another word takes the place of one, and the text goes on from there: that is new.
    void writeOn() {
        const int first = anyWord();
        const LLERange range = rangeOf(first);
        const Word former = words()[size_t(first)];
        // The first new word takes over the secrecy of the old one. Those after it are secret only
        // if the old word lay inside a longer marked passage: a lone secret "password" that is
        // replaced by "toolbar trellis" gives "*toolbar trellis ". All of them stand for the old
        // word's print.
        const bool isWithin = former.isSecret && isWithinMarked(range);
        std::vector<Word> written;
        std::u16string text;
        for (const std::u16string& word : newWords(dice.between(2, 5))) {
            written.push_back({word, text.empty() ? former.isSecret : isWithin, former.print, true});
            text += (text.empty() ? u"" : u" ") + word;
        }
        note(former.text);
        note(u"by " + text);
        edit([&] {
            enterOver(range, text);
            takeOut({first, first + 1});
            words().insert(words().begin() + first, written.begin(), written.end());
        });
    }

    // No word changes, so the list stays as it is. edit() is still needed, as it stores a snapshot
    // for the new level.
    void partParagraphs() {
        const LLERange range = rangeOf(anyWord());
        edit([&] {
            placeCaret(range.start);
            editor.press(LLE_KEY_ENTER);
        });
    }

    void joinParagraphs() {
        const int word = anyWord();
        // The first word has none before it to be joined with.
        if (word == 0)
            return;
        note({word - 1, word + 1});
        edit([&] {
            // All that lies between the two words gives way to one blank, whether it was the end
            // of a paragraph or only a blank already.
            select({rangeOf(word - 1).end, rangeOf(word).start});
            editor.type(u" ");
        });
    }

    void format() {
        const LLERange passage = anyPassage(4);
        // Neither a size nor a highlight may change a word or its secrecy. The list is left alone,
        // so the comparison after the action notices if one does.
        edit([&] {
            select(rangeOf(passage));
            const LLECharFormat large{.mask = LLE_CHAR_SIZE, .size = 100 * dice.between(8, 30)};
            if (dice.percent(50))
                editor.DoCommand(LLC_CHARFORMAT, &large);
            else
                editor.DoCommand(LLC_MARK, LLE_MARK_HIGHLIGHT);
        });
    }

    // Leaves the range selected, which move() and copy() rely on. The bytes are copied into the
    // string before the clipboard data is removed.
    std::string copied(LLERange range) {
        select(range);
        const UINT set = editor.CreateClipboardData(LLE_DATA_FOR_COPY);
        DWORD size = 0;
        const void* data = nullptr;
        EXPECT_TRUE(editor.RenderClipboardData(set, LLE_PAGESTREAM, size, data));
        const std::string bytes(static_cast<const char*>(data), size);
        editor.RemoveClipboardData(set);
        return bytes;
    }
    // Before a word, and apart from it.
    void paste(const std::string& bytes, const std::vector<Word>& pasted) {
        // Expects words() and the text to agree again, so move() must have taken its passage out
        // of both. Moving all the words of a page leaves none to paste before, and the text then
        // goes to the start.
        const int next = words().empty() ? 0 : anyWord();
        const int place = words().empty() ? 0 : rangeOf(next).start;
        if (!words().empty()) {
            note(u"before");
            note(words()[size_t(next)].text);
        }
        placeCaret(place);
        // The blank is typed first and the caret put back before it, so that the pasted text ends
        // up in front of the blank and doesn't run into the next word.
        editor.type(u" ");
        placeCaret(place);
        ASSERT_TRUE(editor.DoCommand(LLC_PAGESTREAM, bytes.data(), int(bytes.size())));
        words().insert(words().begin() + next, pasted.begin(), pasted.end());
    }

    void move() {
        const LLERange passage = anyPassage(4);
        note(passage);
        edit([&] {
            const std::string bytes = copied(rangeToDelete(passage));
            // Deletes what copied() has left selected. The argument takeOut() is evaluated before
            // paste() begins, so the list has lost the passage by the time a new place is chosen
            // in it.
            editor.DoCommand(LLC_DELETE);
            paste(bytes, takeOut(passage));
        });
    }

    void copy() {
        const LLERange passage = anyPassage(4);
        note(passage);
        std::vector<Word> taken(in(passage).begin(), in(passage).end());
        const std::string bytes = copied(rangeOf(passage));
        // Only reading can tell what a picture from another page shows, and that takes too long here.
        if (dice.percent(50) && !editor.selection().HasPictures()) {
            // Must happen before edit(), which stores its snapshot for the open page. Print
            // numbers count within one page, so they are dropped here. The secrecy is kept: the
            // marks have to travel with the copied bytes.
            goToOtherPage();
            for (Word& word : taken) {
                word.print = -1;
                word.isTyped = true;
            }
        }
        edit([&] { paste(bytes, taken); });
    }

    // A text box becomes a picture, or is read from one.
    void convert() {
        const NodeRef box = dice.among(editor.tree().text().body->children);
        const LLERange text = editor.tree().rangeOf(*box);
        // Holds the ranges from before the conversion, when the box still had its old text. With
        // words starting at 0, 5 and 11 and a box from 5 to 11, one word lies before it, and {1,
        // 2} is taken out.
        const auto wordsBefore = [words = ranges()](int position) {
            return int(std::ranges::count_if(words, [&](LLERange word) { return word.start < position; }));
        };
        const bool isText = box->kind == LayoutKind::TextBox;
        const std::vector<int> doubtful = doubtfulPrints();
        note(isText ? u"to picture" : u"to text");
        edit([&] {
            const int kind = isText ? LLE_CONVERT_PICTURE : LLE_CONVERT_TEXT;
            // A failure leaves only the lambda, so edit() still closes its group.
            ASSERT_TRUE(editor.DoCommand(LLC_CONVERT, kind, &box->id, 1));
            const int first = wordsBefore(text.start);
            if (isText) {
                takeOut({first, wordsBefore(text.end)});
                return;
            }
            std::vector<Word> found; // only reading knows what it finds there
            const engine::PageTree& tree = editor.tree();
            // The box is looked up again by its id, as the conversion has changed the tree.
            for (const std::u16string& word : wordsIn(tree.string(tree.rangeOf(*tree.find(box->id)->node))))
                found.push_back(sheet().printed(word));
            words().insert(words().begin() + first, found.begin(), found.end());
        });
        // Outside of edit(), because it may mark words in an edit of its own and then empty the
        // undo list.
        markWhole(doubtful);
    }

    // The command moves the level first, and the snapshot of the new level becomes the list:
    // undone from level 3, it is entry 2. With nothing to undo the command fails, and the list
    // stays.
    void undo() {
        if (editor.DoCommand(LLC_UNDO))
            sheet().now = steps()[size_t(editor.GetUndoLevels())];
    }
    void redo() {
        if (editor.DoCommand(LLC_REDO))
            sheet().now = steps()[size_t(editor.GetUndoLevels())];
    }

    void readAgain() {
        takeNewText([&] { sheet().read(); });
    }
    void turn() {
        takeNewText([&] { sheet().turn(dice.between(1, 3)); });
    }
    // For changes made to the sheet and not through the editor. The doubtful prints are asked for
    // before the change, and the editor must follow the store before its undo levels are counted.
    template <class Read>
    void takeNewText(Read read) {
        const std::vector<int> doubtful = doubtfulPrints();
        read();
        editor.FollowStore();
        beginStepsOfNewText();
        markWhole(doubtful);
    }
    // Nobody can undo more than its marks.
    void beginStepsOfNewText() {
        // With two levels, entries 0 and 1 get the present words without their marks, and entry 2
        // is the present state itself. With none, only the last is made.
        steps().assign(size_t(editor.GetUndoLevels()), {sheet().now.words});
        for (SheetContent& step : steps())
            for (Word& word : step.words)
                word.isSecret = false;
        steps().push_back(sheet().now);
    }

    std::vector<int> doubtfulPrints() {
        std::vector<int> prints;
        for (int print = 0; print < printsOfAPage; ++print)
            if (sheet().mayTurnBlack(print))
                prints.push_back(print);
        return prints;
    }
    // Where such a word has turned secret, or a letter of any word that a bar touches, all of it becomes so.
    void markWhole(const std::vector<int>& prints) {
        for (int word = 0; word < int(words().size()); ++word) {
            const auto& [text, isSecret, print, isTyped] = words()[size_t(word)];
            const char mark = markOf(rangeOf(word));
            // A word that is marked in full although its print wasn't in doubt is passed over as
            // well. The list then still calls it plain, and the comparison in work() reports it.
            if (isSecret || !mark || (mark == '*' && !std::ranges::count(prints, print)))
                continue;
            // The local variable hides the method's name, hence `this`. Emptying the undo list
            // takes both pages back to level 0, so each keeps just its present state as its only
            // step.
            this->mark({word, word + 1});
            editor.EmptyUndoRedoBuffer(); // of both pages
            for (const int page : {0, 1})
                stepsOf[page] = {sheets[page].now};
        }
    }

    void goToOtherPage() { open(1 - opened); }

    // The order of these members matters. newWords() uses the dice and the unused words while the
    // sheets are built, the sheets need the model, and the first steps are copied from the sheets.
    Dice& dice;
    std::vector<std::u16string> unused;
    const std::shared_ptr<HM::DocumentModel> model = StoreOf(CreateHostDocument(CreateHostApplication()));
    PrintedSheet sheets[2] = {{model, newWords(printsOfAPage)}, {model, newWords(printsOfAPage)}};
    std::vector<SheetContent> stepsOf[2] = {{sheets[0].now}, {sheets[1].now}}; // of the undo lists
    int opened = 0;
    Editor editor{u""};
    std::string details; // of the action in progress
};

// Runs in the child process. A failed ASSERT only leaves the function it stands in, so the loops
// ask for failures themselves, and a document that has failed isn't redacted any more.
[[noreturn]] void redactAndExit(unsigned seed) {
    restartWatchdog();
    Dice dice(seed);
    for (int left = documentsOfARun; left > 0 && !testing::Test::HasFailure(); --left) {
        MarkedDocument document(dice);
        for (int step = 0; step < stepsOfADocument && !testing::Test::HasFailure(); ++step)
            document.work();
        if (!testing::Test::HasFailure())
            document.redact();
    }
    exitWithResult();
}

using RandomRedaction = testing::TestWithParam<unsigned>;

TEST_P(RandomRedaction, TakesWhatIsSecretAndNothingElse) {
    // A crash ends only the child, and is reported here with the seed that repeats it.
    EXPECT_EXIT(redactAndExit(GetParam()), testing::ExitedWithCode(0), "") << "Seed " << GetParam();
}

INSTANTIATE_TEST_SUITE_P(Seed, RandomRedaction, seeds(3), testing::PrintToStringParamName());

} // namespace
