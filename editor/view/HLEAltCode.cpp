/*
 * Collects the digits of an Alt code and converts the finished number to a character.
 * FollowKeyboardLayout or SetCharset chooses the code page beforehand, AddDigit builds up the
 * number, and Take converts it and makes room for the next code.
 */
#include "editor/view/HLEAltCode.h"

#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "platform/gdi/Charsets.h"
#include "platform/user/Keyboard.h"
#include "platform/user/OemText.h"
#include "toolkit/kernel/Characters.h"

#include <utility>

namespace {

const char* CodePageName(UINT nCharset) {
    switch (nCharset) {
    case EASTEUROPE_CHARSET:
        return "Windows Eastern";
    case GREEK_CHARSET:
        return "Windows Greek  ";
    case TURKISH_CHARSET:
        return "Windows Turkish";
    case BALTIC_CHARSET:
        return "Windows Baltic ";
    case RUSSIAN_CHARSET:
        return "Windows Cyrillic";
    default:
        return "Windows ANSI   ";
    }
}

} // namespace

// The low word of the layout is its language, whose ANSI code page comes as text, such as "1251".
// TranslateCharsetInfo expects that number in place of a pointer.
void CHLEAltCode::FollowKeyboardLayout() {
    WCHAR szCodePage[32] = {};
    ::GetLocaleInfoW(LOWORD(UINT_PTR(::GetKeyboardLayout(0))), LOCALE_IDEFAULTANSICODEPAGE, szCodePage,
                     int(std::size(szCodePage)));
    CHARSETINFO info{};
    const BOOL bKnown =
        ::TranslateCharsetInfo(reinterpret_cast<DWORD*>(INT_PTR(_wtoi(szCodePage))), &info, TCI_SRCCODEPAGE);
    SetCharset(bKnown ? info.ciCharset : ANSI_CHARSET);
}

void CHLEAltCode::SetCharset(UINT nCharset) {
    // If the name isn't found, the former code page stays.
    if (int nCodePage = 0; ChrFindCodePage(CodePageName(nCharset), &nCodePage) == 0)
        m_nCodePage = nCodePage;
}

void CHLEAltCode::AddDigit(int nDigit) {
    if (!m_nCode)
        m_bOem = nDigit != 0;
    // The number is kept modulo 256: the digits 3, 0, 0 give 44.
    m_nCode = BYTE(m_nCode.value_or(0) * 10 + nDigit);
}

std::optional<WCHAR> CHLEAltCode::Take() {
    // The code is cleared even when the conversion then fails.
    const std::optional<BYTE> nCode = std::exchange(m_nCode, {});
    if (!nCode)
        return {};
    const char byte = char(*nCode);
    WCHAR character = 0;
    const bool bKnown = m_bOem ? ::OemToCharBuffW(&byte, &character, 1)
                               : ChrConvCP2Unicode(m_nCodePage, *nCode, &character) == 0;
    return bKnown ? std::optional(character) : std::nullopt;
}
