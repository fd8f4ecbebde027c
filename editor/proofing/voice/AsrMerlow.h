// The first speech engine. StartRec starts a thread that feeds it with audio until one utterance is finished.
#pragma once

#include "editor/proofing/voice/AsrSupport.h"
#include "platform/mfc/Sync.h"

#include <atomic>

class CMerlow : public CAsrSupport {
public:
    explicit CMerlow(HWND hWnd);
    ~CMerlow() override;

    Failed Initialize(const char* pszFolder) override;
    bool Init(const char* pszBnfPath, const char* pszGrmPath, int nUILanguage) override;
    bool UnInitialize() override;
    Failed OpenRecognizer() override;
    bool CloseRecognizer() override;
    Failed OpenRecAcqChannel() override;
    bool CloseRecAcqChannel() override;
    Failed CreateCtxFromGrammar(const char* pszFolder) override;
    bool DestroyCtxAndGrammar() override;
    Failed LoadContext() override;
    bool GetCompileError(CString& strErrors, DWORD& nCount) override;
    void DoRecognition() override;
    bool GetEngineFlag() const override { return false; }
    bool StopRec() override;
    bool StartRec() override;

private:
    bool Close(const VqrFunction<int(merlow::Handle)>& close, merlow::Handle& handle);
    void JoinThread();
    static DWORD RecAcquisitThreadAudioIn(void* pThis);
    void Acquire(audioin::Handle hAudio);
    bool AcquireWatched(BOOL& bFinished);
    static DWORD Watchdog(void* pThis);
    static int cbResult(merlow::Handle hResult, void* pThis);
    void ShowError(LPCWSTR pszText) const;
    // Both post the format with the error's text in it, and return whether there was an error.
    bool ReportEngineError(LPCWSTR pszFormat, int nError) const;
    bool ReportAudioError(LPCWSTR pszFormat, int nError);

    CAsrLibrary m_engine;
    merlow::Handle m_hEngine = 0, m_hCompiler = 0, m_hGrammar = 0, m_hContext = 0, m_hRec = 0;
    const merlow::Callbacks m_callbacks;

    CCriticalSection m_startStop; // DoRecognition restarts on its own thread, while the owner may stop
    HANDLE m_hThread = nullptr;
    const HANDLE m_hThreadStarted; // set once audio runs, or has failed to
    const HANDLE m_hAcqReturned;   // what the watchdog waits for
    std::atomic<bool> m_bAcqStopped = false, m_bThreadFailed = false, m_bRunning = false;
};
