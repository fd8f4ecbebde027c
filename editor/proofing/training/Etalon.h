// An etalon is a plain-text file with the correct text of a page. These classes find a word's reading in it.
#pragma once

#include "toolkit/engine/LLERecords.h"

#include <vector>

class CHLEView;

// Lines come without white space at their end; blank ones are skipped.
class CEtalonData {
public:
    BOOL Load(LPCWSTR pszPath); // FALSE, with the former lines kept, unless it is a readable 8-bit text
    // The line most like `docLine`, which becomes the current one; empty when none is like it at all.
    LLEString FindLine(const CString& docLine);
    BOOL GetNextLine(LLEString& line);

private:
    std::vector<LLEString> m_arrLines;
    int m_nCurrent = -1;
};

// Walks the lines of the open page in the same way.
class CTextData {
public:
    BOOL Init(CHLEView* pView);
    BOOL GetNextLine(BOOL bFirst, LLEString& text, int& nStart, int& nEnd);

private:
    CHLEView* m_pView = nullptr;
    LLEObject m_position;
};

// What `etalon` has where `text` has the letters from `nBegin` to `nEnd`, without white space around it.
LLEString GetAlignedText(const CString& etalon, const CString& text, int nBegin, int nEnd);
