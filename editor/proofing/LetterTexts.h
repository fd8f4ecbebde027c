// Engine letters as text, one UTF-16 unit a letter.
#pragma once

#include "toolkit/engine/LLERecords.h"

// Stands for the hyphen that ends a line wherever the person edits the line.
inline constexpr WCHAR NOT_SIGN = 0xAC;

// A tab becomes a blank.
LLEString GetLettersText(const LLELetterArray& letters);
// The same, with NOT_SIGN for a hyphen that ends a line.
LLEString GetLLEString(const LLELetterArray& letters);

// Both report how much they took from the front and from the back.
void StripWhiteSpaces(LLELetterArray& letters, int* pLead = nullptr, int* pTrail = nullptr);
LLEString StripPunctuations(LPCWSTR pszText, int* pLead = nullptr, int* pTrail = nullptr);

// `nCount` letters from `nStart` on stand where the other text has `nOtherCount` from `nOtherStart` on.
struct TEXTDIFFERENCE {
    int nStart, nCount, nOtherStart, nOtherCount;
};
// In order; between any two lies at least one letter that the texts share.
std::vector<TEXTDIFFERENCE> AlignTexts(const CString& text, const CString& other);
