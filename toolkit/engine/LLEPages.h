// Working on stored texts without an editor, for the framework's steps and exports. Nobody is notified.
//
// Positions run through the tree depth first. Between two paragraphs counts one letter U+000A, between the
// cells of a row U+0009; the last paragraph has none.
#pragma once

#include "toolkit/engine/LLERecords.h"

#include <functional>
#include <vector>

// All letters in order, separators included.
std::vector<LLELetter> LLEGetLetters(const store::PageText& text);

// `code`: an LLE_CLIPBOARDFORMAT up to LLE_CSV, else FALSE. Line ends are CR LF. A range of {-1, -1} means
// the whole page. Body: formats/TextWriter.cpp.
BOOL LLEWriteText(const store::PageText& text, LLERange range, int code, std::vector<BYTE>& bytes);

// For a text that was just recognised with those kernel settings: each word gets the language in which it was
// read, and those that no dictionary knows are marked. Of several languages a word takes its paragraph's,
// unless only another one knows it. Without `languages` those of the settings count. Body:
// proofing/ReadText.cpp.
store::TextRef LLECheckReadText(const store::PageText& text, int sid, std::vector<int> languages = {});

// In which it was read. Body: proofing/ReadText.cpp.
std::vector<int> LLELanguagesOf(const store::PageText& text);

// For `ReadingJob::applyTraining`: puts learned shapes in place of letters that may have been misread. It may
// run on any thread. Empty when nothing has been learned. Body: proofing/LetterTrust.cpp.
std::function<void(store::Picture& blackWhite, std::vector<LLELetter>& letters)>
LLETrainingHook(int sid, std::vector<int> languages = {});

// Redacts what carries the redaction mark, in the page's text and picture. TRUE when there was something. For
// several pages, LLERedaction.h has a faster way. Body: redaction/LLERedaction.cpp.
BOOL LLERedactPage(_LS_OBJID page);

enum {
    LLE_COUNT_SUSPECTWORDS,
    LLE_COUNT_CHARACTERS, // without white space
    LLE_COUNT_WORDS,
    LLE_COUNT_REJECTED = 7,
    LLE_COUNT_SIZE = 12
};
void LLECountText(const store::PageText& text, int counts[LLE_COUNT_SIZE]);

// What LLEGetCharacter tells of a letter.
enum {
    LLE_INFO_UNIT,
    LLE_INFO_LEFT, // twips on the page's picture
    LLE_INFO_TOP,
    LLE_INFO_RIGHT,
    LLE_INFO_BOTTOM,
    LLE_INFO_FONTSIZE, // 1/100 pt
    LLE_INFO_TEXTCOLOUR,
    LLE_INFO_BACKGROUND,
    LLE_INFO_FORMAT, // LLE_LOOK_ bits
    LLE_INFO_STATE,  // LLE_STATE_ bits
    LLE_INFO_CONFIDENCE,
    LLE_INFO_LANGUAGE,
    LLE_INFO_LINE, // on the page's picture, from 0
    LLE_INFO_PARAGRAPH,
    LLE_INFO_SIZE
};
enum {
    LLE_LOOK_BOLD = 0x1,
    LLE_LOOK_ITALIC = 0x2,
    LLE_LOOK_UNDERLINE = 0x4,
    LLE_LOOK_STRIKEOUT = 0x8,
    LLE_LOOK_SUBSCRIPT = 0x10,
    LLE_LOOK_SUPERSCRIPT = 0x20,
    LLE_LOOK_SMALLCAPITALS = 0x40,
    LLE_LOOK_LINK = 0x80,
    LLE_LOOK_HIGHLIGHTMARK = 0x100,
    LLE_LOOK_STRIKEOUTMARK = 0x200,
    LLE_LOOK_REDACTIONMARK = 0x400,
    LLE_LOOK_REDACTED = 0x800
};
enum {
    LLE_STATE_SUSPECTWORD = 0x1,
    LLE_STATE_SUSPECTCHAR = 0x2,
    LLE_STATE_REJECTEDCHAR = 0x4,
    LLE_STATE_NONDICTIONARY = 0x8,
    LLE_STATE_TYPED = 0x10,
    LLE_STATE_TRAINED = 0x20,
    LLE_STATE_LINEEND = 0x40
};
BOOL LLEGetCharacter(const store::PageText& text, int index,
                     int info[LLE_INFO_SIZE]); // FALSE outside the text
