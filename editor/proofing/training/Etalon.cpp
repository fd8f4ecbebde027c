#include "editor/proofing/training/Etalon.h"

#include "editor/proofing/LetterTexts.h"
#include "editor/view/HLEView.h"
#include "frame/control/Platform.h"
#include "toolkit/engine/LLESelection.h"

#include <algorithm>

namespace {

constexpr LPCWSTR BLANKS = u" \t\r\n";
constexpr int LONGEST_LINE = 511; // a longer one counts as several, which keeps aligning quick

// Other control characters mean a binary file, or text in UTF-16.
bool IsText(std::byte byte) {
    constexpr BYTE END_OF_FILE = 0x1A;
    const BYTE code = BYTE(byte);
    return code >= ' ' || (code >= '\t' && code <= '\r') || code == END_OF_FILE;
}

} // namespace

BOOL CEtalonData::Load(LPCWSTR pszPath) {
    const auto bytes = ground::readFile(pszPath);
    if (!bytes || !std::ranges::all_of(*bytes, IsText))
        return FALSE;
    const CString strText(std::string(reinterpret_cast<const char*>(bytes->data()), bytes->size()).c_str());
    m_arrLines.clear();
    int nPosition = 0;
    for (CString strLine; !(strLine = strText.Tokenize(u"\n", nPosition)).IsEmpty();)
        for (int i = 0; i < strLine.GetLength(); i += LONGEST_LINE)
            if (CString strPiece = strLine.Mid(i, LONGEST_LINE); !strPiece.TrimRight(BLANKS).IsEmpty())
                m_arrLines.push_back(strPiece);
    m_nCurrent = -1;
    return TRUE;
}

LLEString CEtalonData::FindLine(const CString& docLine) {
    m_nCurrent = -1;
    // The percentages of differing letters in both lines, added.
    for (int i = 0, nBest = 200; i < std::ssize(m_arrLines) && nBest > 0; ++i) {
        const LLEString& line = m_arrLines[size_t(i)];
        int nInDocument = 0, nInEtalon = 0;
        for (const TEXTDIFFERENCE& difference : AlignTexts(docLine, line)) {
            nInDocument += difference.nCount;
            nInEtalon += difference.nOtherCount;
        }
        const int nScore =
            MulDiv(nInEtalon, 100, line.GetLength()) + MulDiv(nInDocument, 100, docLine.GetLength());
        if (nScore < nBest) {
            nBest = nScore;
            m_nCurrent = i;
        }
    }
    return m_nCurrent < 0 ? LLEString() : m_arrLines[size_t(m_nCurrent)];
}

BOOL CEtalonData::GetNextLine(LLEString& line) {
    if (++m_nCurrent >= std::ssize(m_arrLines))
        m_nCurrent = -1;
    line = m_nCurrent < 0 ? LLEString() : m_arrLines[size_t(m_nCurrent)];
    return m_nCurrent >= 0;
}

BOOL CTextData::Init(CHLEView* pView) {
    m_pView = pView;
    return pView->Guarded(HLE_PROCESS_UNNAMED, [&] { pView->GetSelectionRange(m_position, m_position); });
}

BOOL CTextData::GetNextLine(BOOL bFirst, LLEString& text, int& nStart, int& nEnd) {
    return m_pView && m_pView->Guarded(HLE_PROCESS_UNNAMED, [&] {
        const LLEMoveTo& moveTo = *m_pView->GetMoveTo();
        if (bFirst)
            moveTo.FirstPara(m_position);
        for (bool bLast = false; !bLast;) {
            nStart = m_pView->GetSelection()->GetTextPosition(m_position);
            bLast = !moveTo.NextLine(m_position) && !moveTo.NextPara(m_position);
            if (bLast)
                moveTo.LastChar(m_position);
            nEnd = m_pView->GetSelection()->GetTextPosition(m_position);
            text = m_pView->GetLLEDocument().GetPageText(nStart, nEnd - nStart);
            if (!text.TrimRight(BLANKS).IsEmpty())
                return true;
        }
        nStart = nEnd = 0;
        return false;
    });
}

// A differing stretch counts as a whole where it starts.
LLEString GetAlignedText(const CString& etalon, const CString& text, int nBegin, int nEnd) {
    LLEString result;
    int i = 0, j = 0;
    const auto advance = [&](int nInEtalon, int nInText) {
        if (j >= nBegin && j < nEnd)
            result += etalon.Mid(i, nInEtalon);
        i += nInEtalon;
        j += nInText;
    };
    for (const TEXTDIFFERENCE& difference : AlignTexts(etalon, text)) {
        while (i < difference.nStart)
            advance(1, 1);
        advance(difference.nCount, difference.nOtherCount);
    }
    while (i < etalon.GetLength())
        advance(1, 1);
    return result.Trim(BLANKS);
}
