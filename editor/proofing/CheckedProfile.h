// Reads one section of the user's settings, and notes the values that can't be what the editor has stored.
#pragma once

#include "platform/core/Text.h"

#include <climits>

class CCheckedProfile {
public:
    explicit CCheckedProfile(CString strSection) : m_strSection(std::move(strSection)) {}

    // Returns `nDefault` for a missing value, and `nInUse` for one of another type or outside the limits.
    int ReadInt(LPCWSTR pszEntry, int nDefault, int nInUse, int nMin = INT_MIN, int nMax = INT_MAX);
    // Returns false, and notes the value, if it exists with another type than this REG_ one.
    bool CheckType(LPCWSTR pszEntry, DWORD dwType);
    void NoteDamaged(LPCWSTR pszEntry);

    const CString& GetSection() const { return m_strSection; }
    const CString& GetDamaged() const { return m_strDamaged; } // their names, as a list for a message

private:
    const CString m_strSection;
    CString m_strDamaged;
};
