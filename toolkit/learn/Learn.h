// The learn-object library: teaching recognition the shapes of letters. All calls work on the training data
// of the process and, where they need ink, on the page given to CoreSetActualImage. Codes are the kernel's
// internal ones. An int result is 0 for success unless its comment says otherwise.
#pragma once

#include "toolkit/learn/Alignment.h"
#include "toolkit/learn/Trust.h"
#include "toolkit/store/Picture.h"

using HLEARNOBJECT = DWORD; // 0 is none
using HART = DWORD;         // a learned shape; 0 is none

// ---- learn objects: blocks of memory that begin with a LearnObjectHeader ----

struct ARTChar {
    // In a source a learn::Trust. In a result 0, or the start of a changed run: ARTNewLetters, ARTOldLetters.
    WORD run;
    WORD code;
    RECT place; // pixels of the page
};
static_assert(sizeof(ARTChar) == 20);
constexpr int ARTNewLetters(WORD run) { return run & 0x1F; }
constexpr int ARTOldLetters(WORD run) { return run >> 8 & 0x1F; }

// Offsets count from the start of the object; 0 is none. The caller writes size and source, the library the
// rest.
struct LearnObjectHeader {
    DWORD size;
    DWORD sourceOffset; // a 32-bit count and that many ARTChar
    DWORD resultOffset; // the same
    RECT letter;        // the letter to learn
    DWORD shapeOffset;  // its ink: top row, number of rows; of each row a count of x values, then start and
                        // end of each run; all 32 bits
};
static_assert(sizeof(LearnObjectHeader) == 32);

HLEARNOBJECT LearnAllocObject(DWORD size);
void LearnFreeObject(HLEARNOBJECT object);
void* LearnGetLetterRecord(HLEARNOBJECT object); // valid until it is released; null for an unknown handle
void LearnReleaseLetterRecord(HLEARNOBJECT object);

// ---- learning. A call that gets a handle's address may move the object and then writes the new handle ----

int CoreSetActualImage(HPAGE page); // null ends the work on a page
// Both choose the letter to learn, and fill in its rectangle, its ink and a suggestion as the result. The
// first takes the ink of those source letters; with the second, the connected ink at the point joins or
// leaves.
int LearnNextValidLetter(HLEARNOBJECT* object, WORD first, int count);
int LearnSelectAtPoint(HLEARNOBJECT* object, int x, int y);
// The source letters in the chosen ink are what was wrongly read there.
int CoreDoLearn(HLEARNOBJECT* object, WORD code, HART* learned);
// Reads the source letters again with that shape, or with all for 0, and fills in the result. What the person
// has taught on this page counts there, however sure the letter seemed.
int LearnRecheckLetters(HLEARNOBJECT* object, HART shape);

// ---- a text of several letters is learned under one code ----

BOOL LearnTestText(const WCHAR* codes, int count);       // TRUE when it can be learned
WORD LearnTextToCharCode(const WCHAR* codes, int count); // 0 when it can't
int LearnGetTextLength(WORD code);
int LearnGetLetterText(WORD code, WCHAR* codes, int size); // the number of codes written; no terminating null

// ---- the learned shapes ----

enum LearnProperty { LEARN_CODE = 0, LEARN_WIDTH = 4, LEARN_HEIGHT = 5, LEARN_ROWBYTES = 6 };

HART LearnEnumTrainedLetters(HART previous);          // the first for 0; 0 after the last
int LearnGetLetterProperty(int property, HART shape); // the value; 0 for an unknown shape
const BYTE* LearnGetGlyphBits(HART shape); // rows from the top, ink is 1; null for an unknown shape
int LearnSetLetterCode(int property, HART shape, WORD code); // `property` is LEARN_CODE
int LearnDeleteLetter(HART shape);
