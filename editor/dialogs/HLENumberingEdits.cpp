/*
 * Turns list numbers into text and back, and runs a field in which the number is locked while the
 * texts around it can be edited. The number is marked there by the protected attribute: SetParts
 * sets it, and GetParts finds the three parts by it. m_bFormatting lets the field's own changes
 * pass its handlers, and m_bTypingAtStart tells OnUpdate that OnProtected has let in a character
 * before the number.
 */
#include "editor/dialogs/HLENumberingEdits.h"

#include "editor/dialogs/HLEDialog.h"
#include "frame/control/ScopedValue.h"
#include "frame/text/HLEMeasure.h"
#include "toolkit/engine/LLEUtils.h"

#include <algorithm>
#include <optional>

// ---- numbers ----

namespace {

std::optional<int> ReadRoman(std::u16string_view text) {
    constexpr std::u16string_view digits = u"IVXLCDM";
    constexpr int values[] = {1, 5, 10, 50, 100, 500, 1000};
    int nSum = 0, nRight = 0;
    for (auto digit = text.rbegin(); digit != text.rend(); ++digit) {
        const size_t nIndex = digits.find(*digit);
        if (nIndex == digits.npos)
            return std::nullopt;
        nSum += values[nIndex] < nRight ? -values[nIndex] : values[nIndex];
        nRight = values[nIndex];
    }
    return nSum;
}

// One letter, repeated: A is 1, Z 26, AA 27.
std::optional<int> ReadLetters(std::u16string_view text) {
    // Needs at least one character, already in capitals; HLEParseListNumber sees to both.
    const char16_t letter = text.front();
    if (letter < u'A' || letter > u'Z' || text.find_first_not_of(letter) != text.npos)
        return std::nullopt;
    return 26 * (int(text.size()) - 1) + (letter - u'A' + 1);
}

} // namespace

CString HLEFormatListNumber(int nKind, int nNumber) {
    return LLEUtils::GetNumberingString({.kind = nKind, .start = nNumber});
}

int HLEParseListNumber(CString strText, int nKind, int& nNumber) {
    constexpr int longestNumber = 64;
    if (strText.Trim().MakeUpper().IsEmpty())
        return HLE_READ_EMPTY;
    // The limit also keeps the sums small: 64 letters give at most 1664 and 64 Roman digits at
    // most 64000.
    if (strText.GetLength() > longestNumber)
        return HLE_READ_INVALID;
    std::optional<int> number;
    // A sign is not among the digits, so -3 is invalid in every kind.
    if (strText.SpanIncluding(u"0123456789") == strText)
        number = _wtoi(strText);
    else if (nKind == LLE_LIST_SMALLROMAN || nKind == LLE_LIST_CAPITALROMAN)
        number = ReadRoman(strText.view());
    else if (nKind == LLE_LIST_SMALLLETTERS || nKind == LLE_LIST_CAPITALLETTERS)
        number = ReadLetters(strText.view());
    // Invalid text leaves the caller's number unchanged, as empty text does above.
    nNumber = number.value_or(nNumber);
    return number ? HLE_READ_OK : HLE_READ_INVALID;
}

void CHLENumberingEdit::SetNumber(int nNumber) {
    // The lowest number is enforced only here. GetNumber returns a smaller one as typed, so its
    // caller has to check the range.
    SetWindowText(HLEFormatListNumber(m_nKind, std::max(nNumber, m_nLowest)));
}

int CHLENumberingEdit::GetNumber(int& nNumber) const {
    return HLEParseListNumber(HLEGetText(*this), m_nKind, nNumber);
}

// ---- the format ----

BEGIN_MESSAGE_MAP(CHLENumberingFormatEdit, CHLEUnicodeEdit)
ON_NOTIFY_REFLECT(EN_PROTECTED, &CHLENumberingFormatEdit::OnProtected)
ON_CONTROL_REFLECT(EN_UPDATE, &CHLENumberingFormatEdit::OnUpdate)
ON_CONTROL_REFLECT_EX(EN_CHANGE, &CHLENumberingFormatEdit::OnChange)
END_MESSAGE_MAP()

void CHLENumberingFormatEdit::SetParts(const CString& strBefore, const CString& strNumber,
                                       const CString& strAfter) {
    // Without the flag, OnProtected would refuse to replace the old number, and OnChange would
    // report the half-finished text to the dialog.
    const CScopedValue formatting(m_bFormatting, true);
    SetWindowText(strBefore + strNumber + strAfter);
    Protect(0, -1, false);
    Protect(strBefore.GetLength(), strBefore.GetLength() + strNumber.GetLength(), true);
}

void CHLENumberingFormatEdit::GetParts(CString& strBefore, CString& strNumber, CString& strAfter) {
    const CString strText = GetText();
    CHARRANGE selection;
    GetSel(selection);
    // Returns the first index from nIndex on whose protection differs from bProtected, or the
    // length of the text. For "No. 7:" with the 7 protected, the calls give 4 and 5. The format
    // can be read only from a selection, so the user's selection is put back afterwards.
    const auto skip = [&](int nIndex, bool bProtected) {
        for (; nIndex < strText.GetLength(); ++nIndex) {
            SetSel(nIndex, nIndex + 1);
            CHARFORMAT2 format{};
            GetSelectionCharFormat(format);
            if (bool(format.dwEffects & CFE_PROTECTED) != bProtected)
                break;
        }
        return nIndex;
    };
    const int nFirst = skip(0, false), nEnd = skip(nFirst, true);
    SetSel(selection);
    strBefore = strText.Left(nFirst);
    strNumber = strText.Mid(nFirst, nEnd - nFirst);
    strAfter = strText.Mid(nEnd);
}

void CHLENumberingFormatEdit::Protect(LONG nFirst, LONG nEnd, bool bOn) {
    const CScopedValue formatting(m_bFormatting, true);
    CHARRANGE selection;
    GetSel(selection);
    CHARFORMAT2 format{};
    format.dwMask = CFM_PROTECTED | CFM_BACKCOLOR;
    // CFE_AUTOBACKCOLOR makes the control ignore crBackColor, so the grey appears only behind
    // protected text.
    format.dwEffects = bOn ? CFE_PROTECTED : CFE_AUTOBACKCOLOR;
    format.crBackColor = RGB(192, 192, 192);
    SetSel(nFirst, nEnd);
    SetSelectionCharFormat(format);
    SetSel(selection);
}

// With nothing before the number, a character typed at the start would count as part of it.
void CHLENumberingFormatEdit::OnProtected(NMHDR* pHeader, LRESULT* pResult) {
    const auto& change = *reinterpret_cast<const ENPROTECTED*>(pHeader);
    CHARRANGE selection;
    GetSel(selection);
    // A selection that ends at 0 is a bare caret at the start. Control characters such as
    // Backspace lie below the blank and stay refused there.
    if (!m_bFormatting)
        m_bTypingAtStart = change.msg == WM_CHAR && change.wParam >= u' ' && selection.cpMax == 0;
    *pResult = !m_bFormatting && !m_bTypingAtStart;
}

void CHLENumberingFormatEdit::OnUpdate() {
    if (m_bFormatting || !std::exchange(m_bTypingAtStart, false))
        return;
    CHARRANGE caret;
    GetSel(caret);
    // The caret now stands behind the new character, so everything up to it belongs to the text
    // before the number.
    Protect(0, caret.cpMax, false);
}

// TRUE keeps the notification from the dialog.
BOOL CHLENumberingFormatEdit::OnChange() { return m_bFormatting || m_bTypingAtStart; }
