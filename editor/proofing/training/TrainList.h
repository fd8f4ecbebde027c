// The words whose letters a training run has changed, before they are written into the document.
#pragma once

#include "platform/mfc/Graphics.h"
#include "toolkit/engine/LLERecords.h"

#include <deque>

struct LLELetterEx : LLELetter {
    BOOL m_bChanged = FALSE; // a learned shape has replaced it
};

class LLELetterExArray : public CArray<LLELetterEx> {
public:
    void FromLetters(const LLELetterArray& letters);
    void ToLetters(LLELetterArray& letters) const;
};

LLEString GetLettersExText(const LLELetterExArray& letters); // a tab becomes a blank

// The last `nCount` of `letters` replace letters of which `last` was the last. Only there may the line end,
// and only the same character stays the hyphen that ends it.
void KeepLineEnd(LLELetterExArray& letters, INT_PTR nCount, const LLELetter& last);

struct CRecTrain {
    int m_nBegin = 0, m_nEnd = 0;  // text positions of the word as the document has it
    LLELetterExArray m_arrLetters; // the new reading
    CRect m_rcWord;                // on the page image, in pixels
    // Its line; the word as it was before its latest change.
    LLEString m_strLeft, m_strWord, m_strRight;
};

// In the order in which the words were found. Appending moves no record.
class CRecTrainList : public std::deque<CRecTrain> {
public:
    int GetCount() const { return int(size()); }
    void RemoveAll();
};
