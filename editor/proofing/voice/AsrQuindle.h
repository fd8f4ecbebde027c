// The second speech engine. It starts no thread: its user runs DoRecognition on a thread of its own and
// ends it with StopRec. Every failure is shown in a message box at once.
#pragma once

#include "editor/proofing/voice/AsrSupport.h"

#include <atomic>

class CQuindle : public CAsrSupport {
public:
    explicit CQuindle(HWND hWnd);

    Failed Initialize(const char* pszFolder) override;
    bool Init(const char* pszBnfPath, const char* pszGrmPath, int nUILanguage) override { return true; }
    bool UnInitialize() override;
    Failed OpenRecognizer() override;
    bool CloseRecognizer() override;
    Failed OpenRecAcqChannel() override;
    bool CloseRecAcqChannel() override;
    Failed CreateCtxFromGrammar(const char* pszFolder) override;
    bool DestroyCtxAndGrammar() override;
    Failed LoadContext() override;
    bool GetCompileError(CString& strErrors, DWORD& nCount) override { return true; }
    void DoRecognition() override;
    bool GetEngineFlag() const override { return true; }
    bool StopRec() override;
    bool StartRec() override { return true; }

private:
    // Calls a function and shows its failure; returns true on success. A missing one fails silently.
    template <class Signature, class... Arguments>
    bool Call(const CAsrLibrary& library, const VqrFunction<Signature>& function,
              Arguments... arguments) const {
        return library.Has(function) && Report(library, function.name, library(function, arguments...));
    }
    bool Report(const CAsrLibrary& library, const char* pszFunction, int nError) const;
    void ShowError(LPCWSTR pszText, LPCWSTR pszCaption = nullptr) const;
    bool ReadLanguage();
    bool ReadFileToMemory(LPCWSTR pszPath, std::vector<BYTE>& bytes) const;
    bool RecognizeUtterance(audioin::Handle hAudio);
    bool AcceptStatus(int nStatus) const;
    int PostAlternatives(quindle::Handle hResult, DWORD nCount, int nType) const;

    static int OnResult(quindle::Handle hResult, void* pThis);
    static int OnQuality(int nCode, void* pThis);
    static int OnCompileError(LPCWSTR pszError, void* pThis);
    static int Notify(void* pThis, UINT nMessage, LPCWSTR pszText);
    static const quindle::Notices s_notices;

    CAsrLibrary m_base, m_compiler, m_recognizer;
    quindle::Handle m_hEngine{}, m_hGrammar{}, m_hContext{}, m_hRec{};
    const quindle::Callbacks m_callbacks;
    CString m_strLanguage;
    bool m_bInitialized = false, m_bChannelOpen = false, m_bContextLoaded = false;
    std::atomic<bool> m_bRecognizing = false;
};
