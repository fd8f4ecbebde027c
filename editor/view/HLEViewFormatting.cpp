// The format of the selection, one value at a time. Values are read from the cached context; where they
// differ within the selection, their bit in the record's mask is clear.
#include "editor/dialogs/BulletSlots.h"
#include "editor/view/HLEView.h"

#include <algorithm>

namespace {

// Font sizes are kept in hundredths of a point: 12 points are 1200.
constexpr int SIZE_PER_POINT = 100;

// The record, when the selection has one value for this bit.
template <class Format>
const Format* WithValid(const std::optional<Format>& format, DWORD dwBit) {
    // Null means either that there is no record or that the selection is mixed. The pointer
    // reaches into the cached record, so it must not be kept across a change of that record.
    return format && format->mask & dwBit ? &*format : nullptr;
}

// nMixed comes back for a mixed selection and for a missing record alike. A caller that must tell
// this from a real value has to pass one that cannot occur, such as -1.
template <class Format>
int ValueOr(const std::optional<Format>& format, DWORD dwBit, int Format::*pValue, int nMixed) {
    // The star binds more tightly than the member pointer: this reads the member of the record
    // inside the optional.
    return WithValid(format, dwBit) ? *format.*pValue : nMixed;
}

// What all letters are. Italic text with a bold word in it is italic.
int StyleOf(const LLEContext& context) { return context.charFormat ? context.charFormat->style : 0; }

// SetPosition relies on 0 to mean "not known", not one of the positions.
int PositionOf(const LLEContext& context) {
    return ValueOr(context.charFormat, LLE_CHAR_POSITION, &LLECharFormat::position, 0);
}

// The engine is asked only when there is a page.
BOOL Allows(CHLEView& view, int nCommand) {
    return view.IsPageReady() && view.GetLLEDocument().IsCommandEnabled(nCommand);
}

BOOL SetPosition(CHLEView& view, int nPosition, BOOL bOn) {
    if (!Allows(view, LLC_CHARFORMAT))
        return FALSE;
    const int nNow = PositionOf(view.GetSelectionContext());
    // Nothing is sent if the selection is already as wished. Switching superscript off leaves a
    // subscript alone, since that is no superscript. A mixed selection gives 0 and is always set,
    // so switching off makes all of it normal.
    return (nNow != 0 && (nNow == nPosition) == (bOn != FALSE)) ||
           view.SetCharFormat({.mask = LLE_CHAR_POSITION, .position = bOn ? nPosition : LLE_POSITION_NORMAL});
}

// Puts the list into a copy of the selection's paragraph format and sets that as a whole. Without
// a cached format there is nothing to start from, so it fails.
BOOL SetList(CHLEView& view, const CHLEBulletSlot& list) {
    const auto& current = view.GetSelectionContext().paraFormat;
    if (!Allows(view, LLC_PARAFORMAT) || !current)
        return FALSE;
    LLEParaFormat format = *current;
    BulletsToParaFormat(format, list);
    view.SetParaFormat(format);
    // Says that the change was allowed and handed on; the result of SetParaFormat is not passed
    // back.
    return TRUE;
}

} // namespace

// ---- characters ----

BOOL CHLEView::GetSelFontName(CString& strName) const {
    // On FALSE strName keeps what the caller had in it.
    if (!m_context.font || m_context.font->name.IsEmpty())
        return FALSE;
    strName = m_context.font->name;
    return TRUE;
}

// Gives whole points, rounded down, so 1050 is 10. A mixed selection gives -1.
int CHLEView::GetSelFontSize() const {
    return WithValid(m_context.charFormat, LLE_CHAR_SIZE) ? m_context.charFormat->size / SIZE_PER_POINT : -1;
}

BOOL CHLEView::GetSelBold() const { return (StyleOf(m_context) & LLE_STYLE_BOLD) != 0; }
BOOL CHLEView::GetSelItalic() const { return (StyleOf(m_context) & LLE_STYLE_ITALIC) != 0; }
BOOL CHLEView::GetSelSuperscript() const { return PositionOf(m_context) == LLE_POSITION_SUPERSCRIPT; }
BOOL CHLEView::GetSelSubscript() const { return PositionOf(m_context) == LLE_POSITION_SUBSCRIPT; }

// Any kind of line counts, a double one too.
BOOL CHLEView::GetSelUnderline() const {
    return ValueOr(m_context.charFormat, LLE_CHAR_UNDERLINE, &LLECharFormat::underline, 0) !=
           LLE_UNDERLINE_NONE;
}

BOOL CHLEView::GetSelStrikeThru() const {
    return ValueOr(m_context.charFormat, LLE_CHAR_STRIKEOUT, &LLECharFormat::strikeOut, 0) == 1;
}

// For mixed colours the -1 becomes 0xFFFFFFFF, which is no RGB colour, so a host can tell it from
// black.
COLORREF CHLEView::GetSelColor() const {
    return COLORREF(ValueOr(m_context.charFormat, LLE_CHAR_TEXTCOLOUR, &LLECharFormat::textColour, -1));
}

COLORREF CHLEView::GetSelBkColor() const {
    return COLORREF(ValueOr(m_context.charFormat, LLE_CHAR_BACKGROUND, &LLECharFormat::background, -1));
}

BOOL CHLEView::SetSelFontName(LPCSTR pszName) { return pszName && SetFontAttr({.name = CString(pszName)}); }

// A size outside the limits is refused before the engine hears of it; 12 goes on as 1200.
BOOL CHLEView::SetSelFontSize(int nPoints) {
    constexpr int SMALLEST = 1, LARGEST = 144;
    return nPoints >= SMALLEST && nPoints <= LARGEST &&
           SetCharFormat({.mask = LLE_CHAR_SIZE, .size = nPoints * SIZE_PER_POINT});
}

BOOL CHLEView::SetSelBold(BOOL bOn) { return SetSelStyle(LLE_STYLE_BOLD, bOn); }
BOOL CHLEView::SetSelItalic(BOOL bOn) { return SetSelStyle(LLE_STYLE_ITALIC, bOn); }
BOOL CHLEView::SetSelSuperscript(BOOL bOn) { return SetPosition(*this, LLE_POSITION_SUPERSCRIPT, bOn); }
BOOL CHLEView::SetSelSubscript(BOOL bOn) { return SetPosition(*this, LLE_POSITION_SUBSCRIPT, bOn); }

// A double underline is removed by either value.
BOOL CHLEView::SetSelUnderline(BOOL bOn) {
    if (!Allows(*this, LLC_CHARFORMAT))
        return FALSE;
    // Here -1 stands for a mixed selection. It differs from both wanted values, so such a
    // selection is always set.
    const int nNow = ValueOr(m_context.charFormat, LLE_CHAR_UNDERLINE, &LLECharFormat::underline, -1);
    // Switching on gives a single line if there is none or the selection is mixed. With a double
    // line the comparison fails and the line is taken away.
    const int nWanted = bOn && nNow <= LLE_UNDERLINE_SINGLE ? LLE_UNDERLINE_SINGLE : LLE_UNDERLINE_NONE;
    if (nWanted != nNow)
        SetCharFormat({.mask = LLE_CHAR_UNDERLINE, .underline = nWanted});
    return TRUE;
}

BOOL CHLEView::SetSelStrikeThru(BOOL bOn) {
    // Brings any nonzero BOOL to 1, the value that the record holds for struck letters. Without
    // this a host's TRUE of -1 would match a mixed selection.
    const int nWanted = bOn != FALSE;
    return Allows(*this, LLC_CHARFORMAT) &&
           (ValueOr(m_context.charFormat, LLE_CHAR_STRIKEOUT, &LLECharFormat::strikeOut, -1) == nWanted ||
            SetCharFormat({.mask = LLE_CHAR_STRIKEOUT, .strikeOut = nWanted}));
}

BOOL CHLEView::SetSelColor(COLORREF color) {
    return SetCharFormat({.mask = LLE_CHAR_TEXTCOLOUR, .textColour = int(color)});
}

BOOL CHLEView::SetSelBkColor(COLORREF color) {
    return SetCharFormat({.mask = LLE_CHAR_BACKGROUND, .background = int(color)});
}

// ---- paragraphs ----

BOOL CHLEView::IsSelAlignment(int nAlignment) {
    // The alignment also counts as not set while paragraph formats cannot be changed.
    const LLEParaFormat* pFormat = WithValid(m_context.paraFormat, LLE_PARA_ALIGNMENT);
    return pFormat && pFormat->alignment == nAlignment && Allows(*this, LLC_PARAFORMAT);
}

BOOL CHLEView::GetSelBullet() {
    const LLEParaFormat* pFormat = WithValid(m_context.paraFormat, LLE_PARA_BULLETS);
    return pFormat && pFormat->bullets.kind == LLE_LIST_BULLET && Allows(*this, LLC_PARAFORMAT);
}

BOOL CHLEView::GetSelNumbering() {
    const LLEParaFormat* pFormat = WithValid(m_context.paraFormat, LLE_PARA_BULLETS);
    return pFormat && pFormat->bullets.IsNumbered() && Allows(*this, LLC_PARAFORMAT);
}

// Of the paragraph's leftmost line.
int CHLEView::GetSelLeftIndent() const {
    const LLEParaFormat* pFormat = WithValid(m_context.paraFormat, LLE_PARA_LEFT);
    // A negative first line starts to the left of the others and is then the edge: left 720 with a
    // first line of -360 gives 360. A positive first line changes nothing here.
    return pFormat ? pFormat->left + std::min(GetSelHangingIndent(), 0) : 0;
}

int CHLEView::GetSelHangingIndent() const {
    return ValueOr(m_context.paraFormat, LLE_PARA_FIRSTLINE, &LLEParaFormat::firstLine, 0);
}

int CHLEView::GetSelRightIndent() const {
    return ValueOr(m_context.paraFormat, LLE_PARA_RIGHT, &LLEParaFormat::right, 0);
}

BOOL CHLEView::SetSelAlignment(int nAlignment) {
    // The range test needs the alignments to be consecutive numbers from left to justified.
    if (nAlignment < LLE_ALIGN_LEFT || nAlignment > LLE_ALIGN_JUSTIFIED || !Allows(*this, LLC_PARAFORMAT))
        return FALSE;
    SetParaFormat({.mask = LLE_PARA_ALIGNMENT, .alignment = nAlignment});
    return TRUE;
}

// A host that copies all formats of a paragraph puts "no bullets" on a numbered one, too.
BOOL CHLEView::SetSelBullet(BOOL bOn) {
    if (!bOn && GetSelNumbering())
        return TRUE;
    // With bOn off, the slot is handed on just as it was constructed.
    CHLEBulletSlot list;
    if (bOn)
        GetLastBulletsFormat(list);
    return SetList(*this, list);
}

BOOL CHLEView::SetSelNumbering(BOOL bOn) {
    if (!bOn && GetSelBullet())
        return TRUE;
    CHLEBulletSlot list;
    LLEParaFormat before, numbered;
    // If the selection can join a numbering, its format is taken over; otherwise the last
    // numbering format used starts a new list.
    if (bOn && m_pSelection->GetNumberingInfo(before, numbered) && before.mask & LLE_PARA_NUMBERED) {
        ParaFormatToBullets(before, list);
        list.start = 0;         // goes on counting
        list.isExplicit = TRUE; // and stands in line with that list
    } else if (bOn) {
        GetLastNumberingFormat(list);
        // A start of 0 would mean to go on counting, as above, so a new list begins at 1 at least.
        // A remembered start of 5 stays 5.
        list.start = std::max(list.start, 1);
    }
    return SetList(*this, list);
}

// The common part of the three indent setters. pfnChange gets the present indents, changes its own
// and names it in the mask; the result is sent only if enough room is left for text.
BOOL CHLEView::SetSelIndents(int nValue, void (*pfnChange)(LLEParaFormat&, int)) {
    constexpr int LARGEST_INDENT = 31680, NARROWEST_TEXT = 720;
    const auto& frame = m_context.frame;
    // The width is measured against the frame, so the selection must be in a column or a text box.
    if (!frame || !(frame->kind & (LLE_FRAME_COLUMN | LLE_FRAME_TEXTBOX)) || !m_context.paraFormat ||
        nValue < -LARGEST_INDENT || nValue > LARGEST_INDENT)
        return FALSE;
    // The mask starts empty, for pfnChange decides what is set. The other indents are filled in
    // only for the width test, with 0 for mixed ones.
    LLEParaFormat format{.mask = 0,
                         .firstLine = GetSelHangingIndent(),
                         .left = ValueOr(m_context.paraFormat, LLE_PARA_LEFT, &LLEParaFormat::left, 0),
                         .right = GetSelRightIndent()};
    pfnChange(format, nValue);
    // Takes the narrowest line. A positive first line narrows the text, a negative one does not:
    // in a frame of 9000, left 720 and first line -360 leave 8280. Left 8400 would leave 600 and
    // be refused.
    const int nWidth =
        CRect(frame->rect).Width() - format.left - std::max(format.firstLine, 0) - format.right;
    return nWidth >= NARROWEST_TEXT && SetParaFormat(format);
}

BOOL CHLEView::SetSelLeftIndent(int nTwips) {
    return SetSelIndents(nTwips, [](LLEParaFormat& format, int nValue) {
        format.mask = LLE_PARA_LEFT;
        // The reverse of GetSelLeftIndent: with a first line of -360, a wish for 360 stores left
        // as 720, which is read back as 360.
        format.left = nValue - std::min(format.firstLine, 0);
    });
}

BOOL CHLEView::SetSelHangingIndent(int nTwips) {
    return SetSelIndents(nTwips, [](LLEParaFormat& format, int nValue) {
        // The value says how far the first line hangs out, so its sign is turned: 360 becomes a
        // first line of -360. CopyEx works this into the copy that the width test looks at.
        format.CopyEx({.mask = LLE_PARA_FIRSTLINE | LLE_PARA_KEEPEDGE, .firstLine = -nValue});
        format.mask = LLE_PARA_FIRSTLINE | LLE_PARA_KEEPEDGE; // each paragraph from its own indents
    });
}

BOOL CHLEView::SetSelRightIndent(int nTwips) {
    return SetSelIndents(nTwips, [](LLEParaFormat& format, int nValue) {
        format.mask = LLE_PARA_RIGHT;
        format.right = nValue;
    });
}

// ---- the format bar ----

BOOL CHLEView::OnFormatBarFont(const LLEFontAttr& font) {
    // The handlers of the format bar take the focus before they change the format, and return what
    // the setter says.
    TakeFocus();
    return SetFontAttr(font);
}

BOOL CHLEView::OnFormatBarCharFormat(const LLECharFormat& format) {
    TakeFocus();
    return SetCharFormat(format);
}

BOOL CHLEView::OnFormatBarParaStyle(const LLEParaStyle& style) {
    TakeFocus();
    return ApplyParaStyle(style);
}

BOOL CHLEView::OnFormatBarCharStyle(const LLECharStyle& style) {
    TakeFocus();
    return ApplyCharStyle(style);
}
