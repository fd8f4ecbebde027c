// Redaction takes text out of stored pages for good. Here is what a redaction needs besides the editor's
// command: finding what is to be hidden, redacting pages beside the application's thread, and looking at
// their pictures again afterwards. redaction/README.md lists every place that a name leaves.
#pragma once

#include "toolkit/engine/LLERecords.h"
#include "toolkit/kernel/UnreadLetters.h"
#include "toolkit/store/Document.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine {
struct ComparedPage;
class SearchedPage;
class WordList;
} // namespace engine

// ---- finding. Of `findFlags` LLE_FIND_MATCHCASE and LLE_FIND_WHOLEWORD count ----

// Equal for words that count as the same text there: without case and accents, and with ł, ø and đ as l, o
// and d. Body: redaction/Occurrences.cpp.
std::u16string LLEFoldForRedaction(std::u16string_view word);

struct LLEOccurrences {
    // Ascending. A divided word whose parts are far from each other has two, and so has a text that stands in
    // one line only on paper.
    std::vector<LLERange> ranges;
    // The first parts of divided words that may be that text, at the ends of paragraphs. The rest isn't on
    // the page, or can't be told.
    struct Part {
        int paragraph;
        std::u16string text;
    };
    std::vector<Part> openParts;
};
// A text in which others are looked for. What that takes is prepared only once. Bodies:
// redaction/Occurrences.cpp.
class LLETextSearch {
public:
    LLETextSearch(const store::TextRef& text, DWORD findFlags);
    LLETextSearch(const std::u16string& text, DWORD findFlags); // on no page

    // What a reader takes for that text, although it is written or divided otherwise.
    LLEOccurrences occurrencesOf(const std::u16string& what) const;
    bool has(const std::u16string& what) const { return !occurrencesOf(what).ranges.empty(); }
    // Whether a search with LLE_FIND_TOREDACT still finds the text in letters without `hidingFlag`.
    bool isReadable(const std::u16string& what, DWORD hidingFlag) const;

private:
    std::shared_ptr<const engine::SearchedPage> page;
};
bool LLEContains(const std::u16string& text, const std::u16string& wanted, DWORD findFlags);

// The dictionaries that the kernel settings `sid` name. Settings belong to the application's thread; once
// read, the words may be looked up on any. Body: redaction/Lookalikes.cpp.
using LLEWordList = std::shared_ptr<const engine::WordList>;
LLEWordList LLEWordListOf(int sid);

// The control afterwards, which somebody must look at: what the search passes over and may be a hidden text
// all the same, as it stands on the page. For many texts, one after the other. Bodies:
// redaction/Lookalikes.cpp.
class LLELookalikes {
public:
    // `before` is the page's text before anything was hidden.
    LLELookalikes(const store::TextRef& text, DWORD findFlags, DWORD hidingFlag, const LLEWordList& words,
                  const store::TextRef& before = nullptr);

    // Its letters are the same, but parted by other signs; its words stand in another order; it is a word
    // that no dictionary knows, and nearly the same; or it is a name of which a part seems to be misread.
    // With `before`, also the rest of a text of which a part was hidden by itself.
    std::vector<std::u16string> find(const std::u16string& what);
    // For a text with figures that is on no page: the numbers that come nearest to it, with a sign or two
    // misread. Of one that was found, they are mostly just other numbers.
    std::vector<std::u16string> findNearestNumbers(const std::u16string& what);

private:
    std::shared_ptr<engine::ComparedPage> page;
};

// ---- redacting ----

// Addresses of links, and names and entries of form fields, that have one of the given texts. Bodies:
// redaction/TextBehind.cpp.
struct LLETextBehind {
    std::u16string text, wanted;
};
std::vector<LLETextBehind> LLEFindTextBehind(const store::PageText& text,
                                             const std::vector<std::u16string>& wanted, DWORD findFlags);
store::TextRef LLEWithoutTextBehind(const store::TextRef& text, const std::vector<std::u16string>& wanted,
                                    DWORD findFlags);

BOOL LLEHasRedactionMarks(const store::PageText& text);
// What a page would be without its marked text, for any thread. False when that picture can't be made.
bool LLERedactMarks(store::TextRef& text, std::shared_ptr<store::Picture>& picture);

// When a page is read anew, what was marked stays marked. Bodies: redaction/MarkedInk.cpp.
std::vector<RECT> LLEFindMarkedInk(const store::Page& page); // also of text that has been deleted since
store::TextRef LLEWithInkMarked(const store::TextRef& text, const std::vector<RECT>& ink);

// A sentence, when nothing tells where the page's letters lie: an older version has straightened it after
// reading, or its text is gone with marks in it. Else empty.
std::u16string LLEObstacleToRedaction(store::Document& document, const store::Page& page);

struct LLERedactedPage {
    store::PageRef page;
    store::TextRef before, after;
    std::shared_ptr<store::Picture> picture = {}; // before
};

// Redacts what is marked on several pages. Each picture is unpacked and packed only once, also those that
// merely lose the name of their file.
class LLERedaction {
public:
    // Of the document's pages those that are given. On the application's thread, like `store`.
    LLERedaction(const store::Document& document, const store::PageList& pages);
    ~LLERedaction();

    bool isNeeded() const; // whether any of them has marked text
    // On any thread. Changes nothing in the document. False when `progress` has returned false.
    bool prepare(const std::function<bool(int percent)>& progress);
    // Pages that were changed since the beginning are redacted anew. Returns the pages that were redacted.
    std::vector<LLERedactedPage> store(store::Document& document);

private:
    struct Part;
    std::vector<Part> parts;
};

// What must follow every redaction of text or picture, whoever makes it: no Undo in another document brings
// these pages back as they were, and nothing in their own document leads to the scans any more. Call it
// before the new picture is announced or recorded for Undo.
void LLEFinishRedaction(store::Document& document, const store::PageList& redacted);

// ---- the second look ----

// Whether a text says what was read from the page's whole picture, but for what is black there now. Otherwise
// only the picture tells what is printed: somebody has edited one of the two, or the text was read in zones,
// or comes from elsewhere. Bodies: redaction/WordingRead.cpp.
bool LLEIsAsRead(const store::Page& page, const store::PageText& text);
// For whoever has just read the whole picture that the page has now.
void LLERememberAsRead(store::Page& page, const store::PageText& read);

// What a redacted picture still shows, as it was read again, and must lose.
struct LLEMissedText {
    std::vector<std::u16string> words;
    std::vector<RECT> places; // of their ink, in twips
};
// Given texts must go wherever that search finds them, unless another picture of the page hides them as a
// whole. Bodies: redaction/MissedText.cpp.
LLEMissedText LLEFindMissedTexts(const std::vector<std::u16string>& texts, DWORD findFlags,
                                 const store::PageText& shown, const store::Picture& picture,
                                 const store::Picture* hiding = nullptr);
// Without the letters that the other picture hides.
store::TextRef LLEWithoutHiddenText(const store::TextRef& shown, const store::Picture& picture,
                                    const store::Picture& hiding);
// So must words of the text that are nearly a given one, where reading them again by themselves gives that
// one. A number of which it gives neither that nor the same one is in doubt.
struct LLEMisreadText : LLEMissedText {
    struct Doubt {
        std::u16string word, text;
    };
    std::vector<Doubt> doubts;
};
// Stops, with what was found so far, when `goesOn` says no. Body: redaction/MisreadTexts.cpp.
LLEMisreadText LLEFindMisreadTexts(const std::vector<std::u16string>& texts, DWORD findFlags,
                                   const store::PageText& text, const store::Picture& picture,
                                   const std::vector<std::string>& languages,
                                   const std::function<bool()>& goesOn);
// So must the rest of a name of which only a part was hidden, since that must go by itself, or lies in these
// places. `page` needs its former picture. Body: redaction/RestsOfNames.cpp.
LLEMissedText LLEFindRestsOfNames(const std::vector<std::u16string>& names, DWORD findFlags,
                                  const LLERedactedPage& page, const std::vector<RECT>& places,
                                  const std::vector<std::string>& languages,
                                  const std::function<bool()>& goesOn);
// Marked passages must go at their own places. Where a passage had none, or a wrong one, it is looked for as
// a whole. Redacting keeps the positions of letters, so `page` tells what was redacted.
LLEMissedText LLEFindMissedPassages(const LLERedactedPage& page, const store::PageText& shown,
                                    const store::Picture& picture);
// What the text that is left doesn't have either, but nobody has marked: only to be named.
std::vector<std::u16string> LLEFindPassagesElsewhere(const LLERedactedPage& page,
                                                     const store::PageText& shown, const LLEWordList& words);
// The text without the letters that lie there, as far as its places fit what the picture shows. Other words
// that a person has typed over these stay.
store::TextRef LLEWithoutTextAt(const store::TextRef& text, const std::vector<RECT>& places,
                                const store::PageText& shown);
// Of what the picture shows, the words that the text has nowhere near.
store::TextRef LLEOnlyBeyond(const store::PageText& text, const store::TextRef& shown);
// Whether parts of the page's picture stand within the text.
bool LLEShowsScan(const store::PageText& text);
// Pictures within the text that have pixels of their own, since they were pasted. Bodies:
// redaction/PastedPictures.cpp.
std::vector<std::shared_ptr<store::Picture>> LLEPastedPictures(const store::PageText& text);
store::TextRef LLEWithPicture(const store::TextRef& text, const std::shared_ptr<store::Picture>& former,
                              const std::shared_ptr<store::Picture>& next);
// The redacted passages, and names in them that no dictionary has.
std::vector<std::u16string> LLERedactedTexts(const store::PageText& before, const store::PageText& after,
                                             int sid);

// Letters in the picture that no word of the text covers. Bodies: redaction/UnreadWords.cpp.
UnreadLetters LLEFindUnreadLetters(const store::PageText& text, const store::Picture& picture);
// Whether some of these stand side by side or under a pen, or the page has pictures, on which ink tells
// nothing.
bool LLELacksWords(const store::PageText& text, const UnreadLetters& letters);
// Pieces of ink that no word explains that was surely read. Body: redaction/UnsurePieces.cpp.
std::vector<RECT> LLEFindUnsurePieces(const store::PageText& text, const UnreadLetters& letters);
// For a place that wasn't surely read, and the writing around it: the word there that is surely none of the
// names, else an empty place.
using LLEOtherWordAt = std::function<RECT(const RECT& place, const RECT& around)>;
// It is one where there is no room for any of the names, and where it turns out to be one when it is read
// again by itself. For one thread, as long as the picture lives. None is found without names, or when
// `goesOn` says no. Body: redaction/WordsInDoubt.cpp.
LLEOtherWordAt LLEFindOtherWordsAgain(const std::vector<std::u16string>& names, const store::PageText& text,
                                      const store::Picture& picture,
                                      const std::vector<std::string>& languages,
                                      const std::function<bool()>& goesOn);
// Whether there are words that reading has passed over or only guessed: within lines of text, such as under
// stamps and handwriting, wherever a pen has run through print, or in lines of light letters. `shown` is what
// a second reading found, if there was one, and `letters` are unread ones. What stands at the places of
// `others` doesn't count, nor does any other word.
bool LLEHasUnreadableWords(
    const store::PageText& text, const store::PageText* shown, const UnreadLetters& letters,
    const store::Picture& picture, const std::vector<RECT>& others = {},
    const LLEOtherWordAt& otherWordAt = [](const RECT&, const RECT&) { return RECT{}; });
// Whether one word of a name stands there, and a pen has been where the next one should: neither reading has
// the name, and a person sees it. Body: redaction/HalfNames.cpp.
bool LLEHasHalfOfAName(const std::vector<std::u16string>& names, const store::PageText& text,
                       const std::vector<RECT>& strokes);
// Whether a pen hides one from both readings that a person still makes out. Long lists take seconds; when
// `goesOn` says no, it stops without one. Body: redaction/NamesUnderPens.cpp.
bool LLEHasNameUnderPen(const std::vector<std::u16string>& names, const store::PageText& text,
                        const PennedPrint& print, const std::function<bool()>& goesOn);
// The places of words that were read, but for a letter or so, and that are no part of these names, not even a
// misread one. The gaps between such words, too, where none of the names has room. Body:
// redaction/OtherWords.cpp.
std::vector<RECT> LLEFindOtherWords(const std::vector<std::u16string>& names, const store::PageText& text);
// Without those that belong to such words, however short these are. What only stands at the same place, as
// the text under a stamp does, doesn't count. Body: redaction/OtherWords.cpp.
void LLEDropOtherLetters(const std::vector<std::u16string>& names, const store::PageText& text,
                         std::vector<RECT>& letters);
// Beside such words a pen may have spoilt one that neither reading has, and that is too short for any of the
// names: its letters don't matter. Body: redaction/OtherWords.cpp.
void LLEDropLettersWithoutRoom(const std::vector<std::u16string>& names,
                               std::initializer_list<const store::PageText*> readings,
                               const store::Picture& picture, std::vector<RECT>& letters);
