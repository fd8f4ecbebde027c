/*
 * Recognises speech through two libraries loaded at run time, one for the engine and one for sound
 * input. After Initialize, Init compiles a grammar and opens a context; OpenRecognizer then opens
 * the engine that context names, and LoadContext joins the two. StartRec launches a thread that
 * passes samples to the engine, whose results arrive in cbResult, while DoRecognition lets the
 * engine fetch its own sound. Results and most errors reach the window as posted messages.
 * m_bAcqStopped ends the sampling thread, and m_startStop keeps starting and stopping apart.
 * Methods of type Failed return true on failure, the bool ones true on success.
 */
#include "editor/proofing/voice/AsrMerlow.h"

#include "editor/proofing/voice/VoiceMessages.h"
#include "frame/control/TraceScope.h"
#include "platform/core/Thread.h"
#include "platform/dialogs/MessageBox.h"
#include "toolkit/kernel/Languages.h"

#include <algorithm>
#include <utility>

using namespace audioin;
using namespace merlow;

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// The watchdog must wait longer than the engine listens, or ordinary silence would be reported as
// a hang. The gap leaves the engine 500 ms to return.
constexpr DWORD LISTEN_MILLISECONDS = 5000, WATCHDOG_MILLISECONDS = 5500;

// Several interface languages fall back to English. One that is not in the table gives null.
LPCWSTR GetEngineLanguage(int nUILanguage) {
    constexpr LPCWSTR english = u"American English";
    constexpr std::pair<int, LPCWSTR> languages[] = {{LANGUAGE_NONE, english},
                                                     {LANGUAGE_ENGLISH, english},
                                                     {LANGUAGE_ROMANIAN, english},
                                                     {LANGUAGE_HUNGARIAN, english},
                                                     {LANGUAGE_CZECH, english},
                                                     {LANGUAGE_BRAZILIAN, english},
                                                     {LANGUAGE_GERMAN, u"German"},
                                                     {LANGUAGE_FRENCH, u"French"},
                                                     {LANGUAGE_DUTCH, u"Dutch"},
                                                     {LANGUAGE_SWEDISH, u"Swedish"},
                                                     {LANGUAGE_SPANISH, u"Spanish (Castilian)"},
                                                     {LANGUAGE_ITALIAN, u"Italian"}};
    for (const auto& [nLanguage, pszName] : languages)
        if (nLanguage == nUILanguage)
            return pszName;
    return nullptr;
}

LPCWSTR GetStatusFormat(int nStatus) {
    constexpr LPCWSTR formats[] = {u"AUDIOIN_TIMEOUT ERROR:%s", u"AUDIOIN_HIGHWATERMARK ERROR:%s",
                                   u"AUDIOIN_FIFOOVERRUN : Re-Initialize the audio. ERROR:%s",
                                   u"AUDIOIN_FLUSHED ERROR:%s", u"AUDIOIN_HWOVERRUN ERROR:%s"};
    // The table must follow the order of the status codes, which run without gaps from TIMEOUT to
    // HWOVERRUN: TIMEOUT + 2 picks the text at index 2. Other codes get the general text.
    return nStatus >= TIMEOUT && nStatus <= HWOVERRUN
               ? formats[nStatus - TIMEOUT]
               : u"An anormal state has occurred inside the audio buffer. ERROR:%s";
}

// `pszError` is null when the library lacks the function that explains its errors.
void PostError(HWND hWnd, LPCWSTR pszFormat, LPCWSTR pszError) {
    CString strText;
    strText.Format(pszFormat, pszError ? pszError : u"");
    PostVoiceText(hWnd, WM_VOICE_ERROR, strText);
}

} // namespace

// Both events reset themselves once a wait has been satisfied, and both start unsignalled. The
// callbacks carry this object's address, from which cbResult finds its way back.
CMerlow::CMerlow(HWND hWnd)
    : CAsrSupport(hWnd), m_callbacks{this, CALLBACKS_VERSION, cbResult, nullptr},
      m_hThreadStarted(CreateEventW(nullptr, FALSE, FALSE, nullptr)),
      m_hAcqReturned(CreateEventW(nullptr, FALSE, FALSE, nullptr)) {}

CMerlow::~CMerlow() {
    // Joins the thread first, so that nothing can signal the events once they are closed.
    CMerlow::UnInitialize();
    CloseHandle(m_hThreadStarted);
    CloseHandle(m_hAcqReturned);
}

CAsrSupport::Failed CMerlow::Initialize(const char* pszFolder) {
    if (!m_engine.Load(pszFolder, merlow::LIBRARY, merlow::entryPoints) ||
        !m_audio.Load(pszFolder, audioin::LIBRARY, audioin::entryPoints))
        return true;
    const int nResult = m_engine(vqr_InitializeEx, nullptr, nullptr, nullptr, &m_hEngine);
    // An engine that is already running counts as success. After a failure, the libraries and
    // handles obtained so far wait for UnInitialize.
    return nResult != 0 && nResult != VQR_ALREADY_STARTED;
}

// Also closes whatever a failed step has left open.
bool CMerlow::UnInitialize() {
    // The order is binding: the thread uses the recogniser and both libraries, and each Close
    // calls into the engine's library, so the thread ends first and the libraries go last.
    JoinThread();
    Close(vqr_asrRecClose, m_hRec);
    Close(vqr_asrCtxClose, m_hContext);
    Close(vqr_asrGrmClose, m_hGrammar);
    const bool bStopped = Close(vqr_UnInitialize, m_hEngine);
    m_audio.Free();
    m_engine.Free();
    return bStopped;
}

bool CMerlow::Close(const VqrFunction<int(merlow::Handle)>& close, merlow::Handle& handle) {
    // The handle is zeroed before the call, so it can't be closed twice even when closing fails. A
    // handle that is already 0 gives false.
    return handle && m_engine(close, std::exchange(handle, 0)) == 0;
}

// ---- the grammar ----

bool CMerlow::Init(const char* pszBnfPath, const char* pszGrmPath, int nUILanguage) {
    Close(vqr_asrCtxClose, m_hContext);
    Close(vqr_asrGrmClose, m_hGrammar);
    if (m_engine(vqr_asrCplOpenW, m_hEngine, ENGINE_NAME, GetEngineLanguage(nUILanguage), &m_hCompiler) != 0)
        return false;
    const CString strCompiled = PathFromUtf8(pszGrmPath);
    // The engine takes an array of file names, so the context below gets the address of this
    // single pointer.
    const LPCWSTR pszCompiled = strCompiled;
    const int nResult =
        m_engine(vqr_asrCplCompileFromFileW, m_hCompiler, PathFromUtf8(pszBnfPath), &m_hGrammar);
    CString strErrors;
    DWORD nErrors = 0;
    // The chain stops at the first failure. The grammar has to be saved before the context is
    // opened, because the context is read from that very file. The compiler is closed either way,
    // but m_hGrammar stays open for CreateCtxFromGrammar.
    const bool bOpened =
        GetCompileError(strErrors, nErrors) && nResult == 0 &&
        m_engine(vqr_asrGrmSaveToFileW, m_hGrammar, pszCompiled) == 0 &&
        m_engine(vqr_asrCtxOpenFromGrammarFilesW, m_hEngine, &pszCompiled, 0, 1, 0, &m_hContext) == 0;
    Close(vqr_asrCplClose, m_hCompiler);
    return bOpened;
}

bool CMerlow::GetCompileError(CString& strErrors, DWORD& nCount) {
    // The first call asks for the size in bytes, the second fetches the text. For 40 bytes the
    // buffer gets 21 units, one more than the text needs; for 0 bytes the second call is left out.
    DWORD nBytes = 0;
    if (m_engine(vqr_asrCplGetLastCompilationErrorsW, m_hCompiler, &nBytes, nullptr, &nCount) != 0)
        return false;
    std::u16string buffer;
    if (!Allocate(buffer, nBytes / sizeof(WCHAR) + 1))
        return false;
    if (nBytes > 0 &&
        m_engine(vqr_asrCplGetLastCompilationErrorsW, m_hCompiler, &nBytes, buffer.data(), &nCount) != 0)
        return false;
    strErrors = buffer.c_str();
    return true;
}

CAsrSupport::Failed CMerlow::CreateCtxFromGrammar(const char* pszFolder) {
    Close(vqr_asrCtxClose, m_hContext);
    // Uses the grammar still open from Init instead of the compiled file, so Init must have
    // compiled one.
    return m_engine(vqr_asrCtxOpenFromGrammarHandles, m_hEngine, &m_hGrammar, 0, 1, 0, &m_hContext) != 0;
}

bool CMerlow::DestroyCtxAndGrammar() {
    // The recogniser has to let go of the context before it is closed. A failed step leaves the
    // later ones undone, and UnInitialize closes what remains.
    return m_engine(vqr_asrRecUnloadContext, m_hRec) == 0 && Close(vqr_asrCtxClose, m_hContext) &&
           Close(vqr_asrGrmClose, m_hGrammar);
}

// ---- the recogniser ----

CAsrSupport::Failed CMerlow::OpenRecognizer() {
    WCHAR szName[256] = {};
    // The context knows which engine it was made for, so it must be open before the recogniser.
    if (m_engine(vqr_asrCtxGetEngineNameW, m_hContext, szName, int(std::size(szName))) != 0)
        return true;
    std::vector<VqrEngineRecord> engines;
    const auto list = [this](VqrEngineRecord* pRecords, DWORD* pnCount) {
        return m_engine(vqr_GetEngineListW, m_hEngine, 0, pRecords, pnCount);
    };
    if (const int nError = ReadList(list, engines)) {
        if (nError == VQR_OUT_OF_MEMORY)
            ShowError(u"Not enough memory.");
        return true;
    }
    const VqrEngineRecord* const pEngine = FindEngine(engines, szName);
    if (!pEngine) {
        ShowError(engines.empty() ? u"No recognition engines installed." : u"Recognizing engine not found.");
        return true;
    }
    // The sample rate and sample size for the recogniser come from the engine's own description.
    EngineInfo info{};
    return m_engine(vqr_asrSysGetEngineInfoW, m_hEngine, pEngine, &info) != 0 ||
           m_engine(vqr_asrRecOpenW, m_hEngine, ENGINE_NAME, info.samplesPerSecond, info.bitsPerSample,
                    &m_hRec) != 0;
}

bool CMerlow::CloseRecognizer() { return Close(vqr_asrRecClose, m_hRec); }

CAsrSupport::Failed CMerlow::LoadContext() {
    return m_engine(vqr_asrRecLoadContext, m_hRec, m_hContext, 1) != 0;
}

// No file is named: what the person says is not recorded.
CAsrSupport::Failed CMerlow::OpenRecAcqChannel() {
    return m_engine(vqr_asrRecAcqOpenW, m_hRec, 1, 0, nullptr, 0) != 0;
}

bool CMerlow::CloseRecAcqChannel() { return m_engine(vqr_asrRecAcqClose, m_hRec) == 0; }

// ---- listening ----

bool CMerlow::StartRec() {
    TRACE_MESSAGE(Detail, "StartRec ---> Begin");
    if (!m_engine.Has(vqr_asrRecStart))
        return false;
    const CSingleLock lock(&m_startStop, TRUE);
    // Ends the thread of an earlier start. It also sets m_bAcqStopped, so the flags can be cleared
    // only afterwards; the other way round, the new thread would stop at once.
    JoinThread();
    m_bAcqStopped = m_bThreadFailed = false;
    if (ReportEngineError(u"Error while starting the recognizer. ERROR:%ls",
                          m_engine(vqr_asrRecStart, m_hRec, &m_callbacks)))
        return false;
    m_hThread = CreateThread(nullptr, 0, RecAcquisitThreadAudioIn, this, 0, nullptr);
    // The thread signals once it has tried to open and start the sound input. Its failure flag is
    // set before the signal, so it can be relied on here.
    m_bRunning =
        m_hThread && WaitForSingleObject(m_hThreadStarted, INFINITE) == WAIT_OBJECT_0 && !m_bThreadFailed;
    if (!m_bRunning)
        JoinThread();
    TRACE_MESSAGE(Detail, "StartRec ---> End");
    return m_bRunning;
}

bool CMerlow::StopRec() {
    if (!m_engine.Has(vqr_asrRecBreak) || !m_hRec)
        return false;
    const CSingleLock lock(&m_startStop, TRUE);
    // Read before JoinThread sets the flag. If the sampling had already stopped by itself, the
    // recogniser was stopped with it and needs no break.
    const bool bStoppedBefore = m_bAcqStopped;
    JoinThread();
    m_bRunning = false;
    return bStoppedBefore || !ReportEngineError(u"Error while breaking the recognizer. ERROR:%ls",
                                                m_engine(vqr_asrRecBreak, m_hRec));
}

void CMerlow::JoinThread() {
    // Acquire checks this flag in each round. The wait below has no limit, so the sampling thread
    // must never wait for the caller in turn, nor call this method itself.
    m_bAcqStopped = true;
    if (!m_hThread)
        return;
    WaitForSingleObject(m_hThread, INFINITE);
    CloseHandle(std::exchange(m_hThread, nullptr));
}

DWORD CMerlow::RecAcquisitThreadAudioIn(void* pThis) {
    CMerlow& self = *static_cast<CMerlow*>(pThis);
    const CAsrLibrary& audio = self.m_audio;
    audioin::Handle hAudio = 0;
    const bool bOpen = !self.ReportAudioError(u"vqr_audioinOpen thread ERROR:%ls",
                                              audio(vqr_audioinOpen, DEFAULT_DEVICE, &hAudio));
    const bool bStarted = bOpen && !self.ReportAudioError(u"vqr_audioinStart thread ERROR:%ls",
                                                          audio(vqr_audioinStart, hAudio));
    // Signalled on failure too, since StartRec waits for it without a limit.
    SetEvent(self.m_hThreadStarted);
    if (bStarted)
        self.Acquire(hAudio);
    // An input that opened but did not start is still closed here.
    if (bOpen) {
        self.ReportAudioError(u"vqr_audioinStop thread ERROR:%ls", audio(vqr_audioinStop, hAudio));
        self.ReportAudioError(u"vqr_audioinClose thread ERROR:%ls", audio(vqr_audioinClose, hAudio));
    }
    return 0;
}

void CMerlow::Acquire(audioin::Handle hAudio) {
    int16_t samples[BUFFER_SAMPLES];
    for (BOOL bFinished = FALSE; !bFinished && !m_bAcqStopped;) {
        // Goes in as the room in the buffer and comes back as the number of samples read, so it is
        // set anew in each round.
        DWORD nCount = BUFFER_SAMPLES;
        int nStatus = NORMAL;
        const bool bFailed =
            ReportAudioError(u"vqr_audioinGetSamples ERROR:%ls",
                             m_audio(vqr_audioinGetSamples, hAudio, &nCount, samples, &nStatus));
        if (!bFailed && nStatus != NORMAL)
            PostError(m_hWnd, GetStatusFormat(nStatus), m_engine(vqr_ErrorGetStringW, 0));
        if (bFailed || nStatus != NORMAL) {
            m_engine(vqr_asrRecStop, m_hRec);
            // Ends the loop and tells StopRec that the recogniser has been stopped already.
            m_bAcqStopped = true;
        } else if (nCount > 0 && !m_bAcqStopped) {
            // The engine counts bytes: 100 samples of 16 bits make 200. The limit keeps a larger
            // count from reading past the buffer.
            const DWORD nBytes = std::min(nCount, BUFFER_SAMPLES) * sizeof *samples;
            // An error here is posted but does not end the loop; bFinished does, once the engine
            // sets it.
            ReportEngineError(u"Error during acquisition ERROR:%ls",
                              m_engine(vqr_asrRecAcquisit, m_hRec, samples, nBytes, &bFinished));
        }
    }
}

int CMerlow::cbResult(merlow::Handle hResult, void* pThis) {
    TRACE_MESSAGE(Detail, "cbResult ---> Begin");
    const CMerlow& self = *static_cast<CMerlow*>(pThis);
    DWORD nCount = 0;
    // The window gets the enter message first, then a result if there is text, then the leave
    // message.
    if (self.m_engine(vqr_asrResGetNbrOfUtterances, hResult, &nCount) != 0 || !self.Post(WM_VOICE_ENTER))
        return VQR_FAILED;
    // Stands as the result when the engine reports no utterances.
    CString strText = NO_RECOGNITION;
    const auto getString = [&](auto... rest) {
        return self.m_engine(vqr_asrResGetStringW, hResult, 0, rest...);
    };
    // No message box here: its owner may be waiting for this thread to end.
    if (nCount > 0 && ReadUtterance(getString, strText) == VQR_OUT_OF_MEMORY)
        PostVoiceText(self.m_hWnd, WM_VOICE_ERROR, u"Not enough memory");
    return (strText.IsEmpty() || self.PostResult(strText)) && self.Post(WM_VOICE_LEAVE) ? 0 : VQR_FAILED;
}

// Lets the engine listen by itself, and tells the window when the engine hangs or fails.
void CMerlow::DoRecognition() {
    if (!m_engine.Has(vqr_asrRecAcquisit))
        return;
    for (m_bThreadFailed = false; m_bRunning && !m_bThreadFailed;) {
        BOOL bFinished = FALSE;
        if (!AcquireWatched(bFinished)) {
            m_bThreadFailed = true;
            Post(WM_VOICE_DEADTHREAD);
        } else if (const CSingleLock lock(&m_startStop, TRUE); bFinished && m_bRunning) {
            StartRec();
        }
    }
}

// Returns false when the engine fails. That it hangs is reported by the watchdog, while this call still
// waits.
bool CMerlow::AcquireWatched(BOOL& bFinished) {
    // After a hang the watchdog has left without using up the signal. Left standing, it would
    // dismiss the next watchdog at once.
    ResetEvent(m_hAcqReturned);
    const HANDLE hWatchdog = CreateThread(nullptr, 0, Watchdog, this, 0, nullptr);
    if (!hWatchdog)
        return false;
    // Without a buffer of samples, the number is a time in milliseconds instead of a size in
    // bytes.
    const int nError = m_engine(vqr_asrRecAcquisit, m_hRec, nullptr, LISTEN_MILLISECONDS, &bFinished);
    SetEvent(m_hAcqReturned);
    // Makes sure that the watchdog is gone before the next round resets the event it waits for.
    WaitForSingleObject(hWatchdog, INFINITE);
    CloseHandle(hWatchdog);
    return nError == 0;
}

DWORD CMerlow::Watchdog(void* pThis) {
    const CMerlow& self = *static_cast<CMerlow*>(pThis);
    if (WaitForSingleObject(self.m_hAcqReturned, WATCHDOG_MILLISECONDS) == WAIT_OBJECT_0)
        return 0;
    // Reached when the engine has not returned after 5500 ms.
    self.Post(WM_VOICE_DEADTHREAD);
    return 1;
}

void CMerlow::ShowError(LPCWSTR pszText) const { MessageBoxW(m_hWnd, pszText, nullptr, MB_OK); }

bool CMerlow::ReportEngineError(LPCWSTR pszFormat, int nError) const {
    // Unlike ReportAudioError, this leaves m_bThreadFailed alone, so the caller decides what an
    // engine error means.
    if (nError != 0)
        PostError(m_hWnd, pszFormat, m_engine(vqr_ErrorGetStringW, nError));
    return nError != 0;
}

bool CMerlow::ReportAudioError(LPCWSTR pszFormat, int nError) {
    if (nError == 0)
        return false;
    // StartRec reads this flag to learn whether the sound input opened, and DoRecognition ends its
    // loop on it.
    m_bThreadFailed = true;
    PostError(m_hWnd, pszFormat, m_audio(vqr_audioinErrorGetString, nError));
    return true;
}
