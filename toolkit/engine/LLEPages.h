// Working on stored texts without an editor: numbering, ranges of zones, and writing them out.
//
// Positions run through the tree depth first. Between two paragraphs counts one letter U+000A, between the
// cells of a row U+0009; the last paragraph has none.
#pragma once

#include "toolkit/store/PageText.h"

#include <string>
#include <vector>

enum LLETextCode { LLE_ANSI = 2, LLE_UTF16 = 4, LLE_RTF = 8, LLE_CSV = 16 };

// All letters in order, separators included.
std::vector<LLELetter> LLEGetLetters(const store::PageText& text);
LLERange LLEGetZoneRange(const store::PageText& text,
                         LONG zone); // letters read from that zone; {-1, -1} without any

// Line ends are CR LF. FALSE for an unknown code. A range of {-1, -1} means the whole page.
BOOL LLEWriteText(const store::PageText& text, LLERange range, int code, std::vector<BYTE>& bytes);
