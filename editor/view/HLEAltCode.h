// A character typed as its number on the keypad while Alt is held. With a leading 0 the number counts in the
// keyboard's code page, without one in the OEM code page.
#pragma once

#include "platform/core/Types.h"

#include <optional>

class CHLEAltCode {
public:
    void FollowKeyboardLayout();
    void SetCharset(UINT nCharset);

    void AddDigit(int nDigit);
    void Clear() { m_nCode.reset(); }
    // Ends the code. Nothing when no digit was typed, or the code page lacks the character.
    std::optional<WCHAR> Take();

private:
    int m_nCodePage = -1; // the kernel's
    std::optional<BYTE> m_nCode;
    bool m_bOem = false;
};
