/*
 * Keeps a colour together with its default and whether it was chosen, and turns them into the
 * stored record and back.
 */
#include "controls/workflow/viewer/CustomColor.h"

#include "platform/user/System.h"

namespace {

constexpr DWORD typeWord = 0, lastSysColor = 30;

} // namespace

void CCustomColor::SetDefault(DWORD clrDefault, bool bIsSysColor) {
    m_clrDefault = clrDefault;
    m_bDefaultIsSysColor = bIsSysColor;
    // A chosen colour stays; the new default shows only after Reset.
    if (!m_bCustom)
        Reset();
}

void CCustomColor::SetColor(COLORREF color) {
    m_clrValue = color;
    m_bCustom = true;
}

COLORREF CCustomColor::Reset() {
    m_bCustom = false;
    // GetColor doesn't read m_clrValue while the colour is automatic, but ToRecord stores it, so
    // it is brought up to date here.
    return m_clrValue = GetDefaultColor();
}

COLORREF CCustomColor::GetDefaultColor() const {
    return m_bDefaultIsSysColor ? GetSysColor(int(m_clrDefault)) : m_clrDefault;
}

CCustomColor::Record CCustomColor::ToRecord() const {
    return {typeWord, m_clrValue, m_clrDefault, m_bDefaultIsSysColor, m_bCustom, 0};
}

// A default that names no colour of the system is not taken.
void CCustomColor::FromRecord(const Record& record) {
    // Value and choice are taken before the default is checked. An index of 31 is refused and the
    // former default stays, but the rest of the record counts.
    m_clrValue = record.value;
    m_bCustom = record.custom != 0;
    if (record.defaultIsSysColor && record.defaultValue > lastSysColor)
        return;
    m_clrDefault = record.defaultValue;
    m_bDefaultIsSysColor = record.defaultIsSysColor != 0;
}
