// Keeps the wide form of an 8-bit text.
#pragma once

#include "platform/core/Text.h"

class CAnsiToWide {
public:
    LPCWSTR Assign(LPCSTR text) {
        m_strText = CString(text);
        return m_strText;
    }

private:
    CString m_strText;
};
