#include "editor/proofing/training/TrainList.h"

#include "editor/proofing/LetterTexts.h"

void LLELetterExArray::FromLetters(const LLELetterArray& letters) {
    RemoveAll();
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
