// Words and sentences among the letters of one paragraph, and what makes a word suspect. Ranges count from
// the paragraph's first letter.
#pragma once

#include "toolkit/store/LLEText.h"

#include <span>
#include <vector>

// Why a word is suspect.
inline constexpr DWORD LLE_SUSPECT_WORD = 0x2, LLE_SUSPECT_CHAR = 0x4, LLE_SUSPECT_REJECTED = 0x8,
                       LLE_SUSPECT_NONDICTIONARY = 0x10;

namespace engine {

using Letters = std::span<const LLELetter>;

bool isSpace(char16_t unit);
bool isSoftHyphen(const LLELetter& letter);
bool isBlackened(const LLELetter& letter);
bool isWordLetter(char16_t unit); // letters, digits, accents, soft hyphens and rejected letters

// What keyboards have for a typographic apostrophe, quotation mark, hyphen, dash or space; others stay.
char16_t plainSign(char16_t unit);

// Recognised: all between white space. User: punctuation is a word of its own. Edited: the same, but the
// points and commas of a number belong to it.
enum class WordKind { Recognised, User, Edited };

// The word that begins at or holds `offset`, else the one that ends there, else {-1, -1}.
LLERange wordAt(Letters letters, int offset, WordKind kind);
std::vector<LLERange> wordsOf(Letters letters, WordKind kind);
std::vector<int> sentenceStarts(Letters letters); // the first is 0

// Letters are suspect from this doubt upwards. One value for the process, so that all pages are counted
// alike.
int suspectThreshold();
void setSuspectThreshold(int threshold);
DWORD suspectKinds(Letters word); // LLE_SUSPECT_ bits; 0 when a letter is ignored

} // namespace engine
