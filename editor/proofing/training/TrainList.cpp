/*
 * Converts between the engine's letters and those that carry a changed mark, and keeps line-end
 * flags right when letters are replaced.
 */
#include "editor/proofing/training/TrainList.h"

#include "editor/proofing/LetterTexts.h"
#include "frame/control/TraceScope.h"

constexpr LogChannel traceChannel = LogChannel::Editor;

void LLELetterExArray::FromLetters(const LLELetterArray& letters) {
    RemoveAll();
    // The changed mark starts as FALSE.
    for (const LLELetter& letter : letters)
        Add({letter});
}

void LLELetterExArray::ToLetters(LLELetterArray& letters) const {
    letters.RemoveAll();
    for (const LLELetter& letter : *this)
        letters.Add(letter);
}

LLEString GetLettersExText(const LLELetterExArray& letters) {
    LLELetterArray plain;
    letters.ToLetters(plain);
    return GetLettersText(plain);
}

void KeepLineEnd(LLELetterExArray& letters, INT_PTR nCount, const LLELetter& last) {
    for (INT_PTR i = letters.GetSize() - nCount; i < letters.GetSize(); ++i)
        letters[i].flags &= ~(LETTER_LINEEND | LETTER_HYPHEN);
    // Needs a non-empty array. If "-" ended the line and "-" replaces it, both flags carry over;
    // an "x" gets the line end only.
    LLELetter& newLast = letters[letters.GetUpperBound()];
    newLast.flags |=
        last.flags & (newLast.unit == last.unit ? LETTER_LINEEND | LETTER_HYPHEN : LETTER_LINEEND);
}

void CRecTrainList::RemoveAll() {
    TRACE_MESSAGE(Detail, "RecTrainList.RemoveAll.");
    clear();
}
