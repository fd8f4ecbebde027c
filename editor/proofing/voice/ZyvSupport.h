// Connects to an installed dictation product: offers it a list of voice commands and hears what it
// recognises.
#pragma once

#include "platform/core/Text.h"
#include "toolkit/speech/Dictation.h"

#include <memory>
#include <vector>

class CZyvSupport {
public:
    CZyvSupport() = default;
    virtual ~CZyvSupport() { Release(); }
    CZyvSupport(const CZyvSupport&) = delete;
    CZyvSupport& operator=(const CZyvSupport&) = delete;

    // A command comes as it is, dictated text after a tab, a selection (start and length) after a line feed.
    virtual void OnResult(LPCWSTR pszText) = 0;

    HRESULT Initialize(int nLanguage, LPCWSTR pszAppName); // fails where there is no such product
    HRESULT Start(const std::vector<LPCWSTR>& commands);   // they replace the former ones
    HRESULT Stop();
    HRESULT Release();

    HWND m_hWnd = nullptr;

private:
    HRESULT CreateMenu();
    HRESULT StartDictation();

    CString m_strMenuName;
    bool m_bMenuFilled = false;
    CComPtr<IVytVCmd> m_pEngine;
    CComPtr<IVytVMenu> m_pMenu;
    CComPtr<IVytDictCustom> m_pCustom;
    CComPtr<IVytDictMode> m_pMode;
    // The sinks reach this object through it. The product may keep them for longer than it exists.
    std::shared_ptr<CZyvSupport*> m_pLink;
};

// Posts commands and selections to the proofreading dialog: VoiceMessages.h.
class CProofZyvSupport : public CZyvSupport {
public:
    void OnResult(LPCWSTR pszText) override;
};
