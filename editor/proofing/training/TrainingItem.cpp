/*
 * Holds a learned shape with its text, lays both out as a cell, draws them and writes edits back
 * to the training data. The constructor copies what drawing needs. Calculate must run before
 * SetItemPosition, which moves the finished layout, and Draw uses the rectangles that result. The
 * public flags for changed and deleted steer both the colours in Draw and what Apply writes.
 */
#include "editor/proofing/training/TrainingItem.h"

#include "editor/proofing/training/PageArea.h"
#include "editor/view/controls/EditorFonts.h"
#include "frame/control/Platform.h"
#include "platform/user/System.h"
#include "toolkit/kernel/Characters.h"

#include <algorithm>

namespace {

constexpr int MARGIN = 3; // on a screen of 96 dpi
constexpr COLORREF DELETED_COLOR = RGB(192, 192, 192), CHANGED_COLOR = RGB(255, 0, 0);

// Empty when one of its characters is unknown.
LLEString GetLetterText(HART hART) {
    const WORD wCode = WORD(LearnGetLetterProperty(LEARN_CODE, hART));
    // The first call gives the length and the second fills the buffer; a negative answer from
    // either counts as no text.
    std::u16string text(size_t(std::max(LearnGetTextLength(wCode), 0)), 0);
    text.resize(size_t(std::max(LearnGetLetterText(wCode, text.data(), int(text.size())), 0)));
    for (WCHAR& unit : text)
        if (ChrConvInternal2Unicode(&unit) != 0)
            return {};
    return CString(text);
}

CSize Shrink(CSize size, double ratio) { return {int(size.cx / ratio), int(size.cy / ratio)}; }

} // namespace

CTrainingItem::CTrainingItem(HART hART)
    : m_strText(GetLetterText(hART)), m_hART(hART), m_nWidth(LearnGetLetterProperty(LEARN_WIDTH, hART)),
      m_nHeight(LearnGetLetterProperty(LEARN_HEIGHT, hART)) {
    const BYTE* const pGlyph = LearnGetGlyphBits(hART);
    if (!pGlyph)
        return;
    const int nGlyphRow = LearnGetLetterProperty(LEARN_ROWBYTES, hART);
    // CreateBitmap expects rows of whole 16-bit words, so a row of 3 bytes becomes 4 and one of 4
    // stays.
    m_nBytesPerRow = nGlyphRow + nGlyphRow % 2;
    m_bits.resize(size_t(m_nHeight * m_nBytesPerRow));
    for (int y = 0; y < m_nHeight; ++y)
        std::transform(pGlyph + y * nGlyphRow, pGlyph + (y + 1) * nGlyphRow,
                       m_bits.begin() + y * m_nBytesPerRow, std::bit_not<BYTE>());
}

void CTrainingItem::Apply() const {
    const std::vector<WCHAR> codes = m_strText.GetInternalString();
    const int nLength = m_strText.GetLength();
    // Deletion wins over a changed text. A text that fails the test leaves the shape's code as it
    // was.
    if (m_bDeleted)
        LearnDeleteLetter(m_hART);
    else if (m_bChanged && LearnTestText(codes.data(), nLength))
        LearnSetLetterCode(LEARN_CODE, m_hART, LearnTextToCharCode(codes.data(), nLength));
}

void CTrainingItem::Calculate(CDC* pDC, int nMaxWidth, int nMaxHeight) {
    // Measuring from an empty rectangle puts the text's corner at (0, 0), which the final offset
    // relies on.
    m_rcText.SetRectEmpty();
    DrawUnicodeText(pDC, m_rcText, m_strText, TRUE);
    const int nMargin = ground::onThisScreen(MARGIN);
    const CSize text = m_rcText.Size(), room(nMaxWidth - 2 * nMargin, nMaxHeight - 3 * nMargin - text.cy);
    CSize glyph(ground::onThisScreen(SIZE{m_nWidth, m_nHeight}));
    // A text at least as wide as the glyph sets the cell's width anyway, so shrinking would gain
    // nothing. Otherwise a glyph of 200 by 80 in a room 100 wide becomes 100 by 40.
    if (text.cx < glyph.cx && glyph.cx > room.cx)
        glyph = Shrink(glyph, double(glyph.cx) / room.cx);
    if (glyph.cy > room.cy)
        glyph = Shrink(glyph, double(glyph.cy) / room.cy);

    // Margins lie above the glyph, between glyph and text, and below the text. With a margin of 3,
    // a text of 30 by 12 and a glyph of 50 by 40, the cell is 56 by 61, the glyph at (3, 3) and
    // the text at (13, 46).
    m_rcItem.SetRect(0, 0, std::max(text.cx, glyph.cx) + 2 * nMargin, text.cy + glyph.cy + 3 * nMargin);
    m_rcBitmap = CRect(CPoint((m_rcItem.right - glyph.cx) / 2, nMargin), glyph);
    m_rcText.OffsetRect((m_rcItem.right - text.cx) / 2, glyph.cy + 2 * nMargin);
}

void CTrainingItem::SetItemPosition(POINT ptPos) {
    // Measured from the present corner, so a cell that was already placed can be moved again.
    const CSize offset = CPoint(ptPos) - m_rcItem.TopLeft();
    for (CRect* pRect : {&m_rcItem, &m_rcBitmap, &m_rcText})
        pRect->OffsetRect(offset);
}

void CTrainingItem::Draw(CDC* pDC) const {
    const COLORREF glyphColor = m_bDeleted ? DELETED_COLOR : GetSysColor(COLOR_WINDOWTEXT);
    pDC->SetBkColor(GetSysColor(COLOR_WINDOW));
    pDC->SetTextColor(glyphColor);
    DrawBitmap(pDC);
    pDC->SetTextColor(m_bChanged && !m_bDeleted ? CHANGED_COLOR : glyphColor);
    // A copy, because drawing writes the text's size into the rectangle.
    CRect rcText = m_rcText;
    DrawUnicodeText(pDC, rcText, m_strText, FALSE);
}

// Ink takes the context's text colour, paper its background colour.
void CTrainingItem::DrawBitmap(CDC* pDC) const {
    if (m_bits.empty())
        return;
    CBitmap glyph;
    glyph.CreateBitmap(m_nBytesPerRow * 8, m_nHeight, 1, 1, m_bits.data());
    CBitmapDC source(glyph);
    // Taking just m_nWidth columns leaves out the padding at the end of each row, which would
    // otherwise show as ink.
    pDC->StretchBlt(m_rcBitmap.left, m_rcBitmap.top, m_rcBitmap.Width(), m_rcBitmap.Height(), &source, 0, 0,
                    m_nWidth, m_nHeight, SRCCOPY);
}

// From the rectangle's corner; the rectangle takes the size of the text.
void CTrainingItem::DrawUnicodeText(CDC* pDC, CRect& rc, const CString& text, BOOL bCalcOnly) {
    if (text.IsEmpty())
        return;
    CScreenFont font(u"Arial", 10);
    CFont* const pFormer = pDC->SelectObject(&font);
    if (!bCalcOnly)
        pDC->TextOut(rc.left, rc.top, text);
    rc = CRect(rc.TopLeft(), pDC->GetTextExtent(text));
    // The font must leave the context before its destructor deletes it.
    pDC->SelectObject(pFormer);
}
