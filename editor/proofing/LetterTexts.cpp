#include "editor/proofing/LetterTexts.h"

#include "toolkit/kernel/Characters.h"
#include "toolkit/learn/Alignment.h"

#include <algorithm>

namespace {

// How many elements at the front and, of the rest, at the back satisfy `test`.
std::pair<int, int> CountEnds(const auto& elements, auto test, int* pLead, int* pTrail) {
    const auto first = std::find_if_not(elements.begin(), elements.end(), test);
    auto last = elements.end();
    while (last != first && test(last[-1]))
        --last;
    const int lead = int(first - elements.begin()), trail = int(elements.end() - last);
    if (pLead)
        *pLead = lead;
    if (pTrail)
        *pTrail = trail;
    return {lead, trail};
}

std::vector<LearnAlignCell> CellsOf(const CString& text) {
    std::vector<LearnAlignCell> cells;
    for (const WCHAR unit : text.view())
        cells.push_back({U2I(unit), 0});
    cells.push_back({0, 0});
    return cells;
}

} // namespace

LLEString GetLettersText(const LLELetterArray& letters) {
    LLEString text;
    for (const LLELetter& letter : letters)
        text += letter.unit == u'\t' ? u' ' : letter.unit;
    return text;
}

LLEString GetLLEString(const LLELetterArray& letters) {
    LLEString text = GetLettersText(letters);
    for (int i = 0; i < text.GetLength(); ++i)
        if (letters[i].flags & LETTER_HYPHEN)
            text.SetAt(i, NOT_SIGN);
    return text;
}

void StripWhiteSpaces(LLELetterArray& letters, int* pLead, int* pTrail) {
    const auto isSpace = [](const LLELetter& letter) { return ChrUIsSpace(letter.unit); };
    const auto [lead, trail] = CountEnds(letters, isSpace, pLead, pTrail);
    letters.RemoveAt(letters.GetSize() - trail, trail);
    letters.RemoveAt(0, lead);
}

LLEString StripPunctuations(LPCWSTR pszText, int* pLead, int* pTrail) {
    const CString text = pszText;
    const auto isSign = [](WCHAR unit) { return ChrUIsPunct(unit) || ChrUIsMisc(unit); };
    const auto [lead, trail] = CountEnds(text.view(), isSign, pLead, pTrail);
    return text.Mid(lead, text.GetLength() - lead - trail);
}

std::vector<TEXTDIFFERENCE> AlignTexts(const CString& text, const CString& other) {
    const int length = text.GetLength(), otherLength = other.GetLength();
    std::vector<LearnAlignCell> w1 = CellsOf(text), w2 = CellsOf(other);
    LearnAlignLetters(w1.data(), length, w2.data(), otherLength);

    std::vector<TEXTDIFFERENCE> differences;
    for (int i1 = 0, i2 = 0; i1 <= length && i2 <= otherLength;) {
        const int n1 = w1[size_t(i1)].n, n2 = w2[size_t(i2)].n;
        const bool differ = n1 || n2;
        if (differ)
            differences.push_back({i1, n1, i2, n2});
        i1 += differ ? n1 : 1;
        i2 += differ ? n2 : 1;
    }
    return differences;
}
