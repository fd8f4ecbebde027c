#include "editor/proofing/CheckedProfile.h"

#include "platform/core/Registry.h"
#include "platform/mfc/App.h"

int CCheckedProfile::ReadInt(LPCWSTR pszEntry, int nDefault, int nInUse, int nMin, int nMax) {
    if (!CheckType(pszEntry, REG_DWORD))
        return nInUse;
    const int nValue = int(AfxGetApp()->GetProfileInt(m_strSection, pszEntry, nDefault));
    if (nValue >= nMin && nValue <= nMax)
        return nValue;
    NoteDamaged(pszEntry);
    return nInUse;
}

bool CCheckedProfile::CheckType(LPCWSTR pszEntry, DWORD dwType) {
    const CRegKey application(AfxGetApp()->GetAppRegistryKey());
    CRegKey section;
    DWORD dwStored = dwType;
    if (application && section.Open(application, m_strSection, KEY_READ) == ERROR_SUCCESS)
        RegQueryValueExW(section, pszEntry, nullptr, &dwStored, nullptr, nullptr);
    if (dwStored != dwType)
        NoteDamaged(pszEntry);
    return dwStored == dwType;
}

void CCheckedProfile::NoteDamaged(LPCWSTR pszEntry) {
    if (!m_strDamaged.IsEmpty())
        m_strDamaged += u", ";
    m_strDamaged += pszEntry;
}
