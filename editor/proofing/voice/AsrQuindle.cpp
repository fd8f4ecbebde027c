/*
 * Recognises speech with an engine split over three libraries, with a fourth for audio input.
 * Initialize loads them and opens the engine handle, from which the compiler, the context and the
 * recogniser are opened. DoRecognition feeds samples to the recogniser, utterance by utterance,
 * while the engine's callbacks turn results and notices into messages to the window. Both
 * listening loops watch the atomic m_bRecognizing, which StopRec clears. Call gives true on
 * success, so methods marked Failed negate it.
 */
#include "editor/proofing/voice/AsrQuindle.h"

#include "editor/proofing/voice/VoiceMessages.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/mfc/File.h"

#include <algorithm>

using namespace audioin;
using namespace quindle;

namespace {

constexpr DWORD MOST_ALTERNATIVES = 4;
constexpr int GRAMMAR_TEXT_FORMAT = 88;
constexpr UINT ON_TOP = 0x40000; // a message box above all other windows

// The languages for which there is a grammar; it is the same for all.
constexpr std::u16string_view languages[] = {u"American English Compact", u"American English Full",
                                             u"French Compact",           u"French Full",
                                             u"German Compact",           u"German Full"};

// In error messages these names stand without a blank before them.
constexpr std::string_view namesWithoutBlank[] = {"vqr_asrRecUnloadContext", "vqr_asrRecLoadContext",
                                                  "vqr_asrRecStart", "vqr_asrRecAcquisit", "vqr_asrRecStop"};

int Ignore(void* pThis) { return 0; }

} // namespace

// One table serves all objects, so its entries hold no state and find their object through pThis.
const Notices CQuindle::s_notices{
    OnQuality,
    [](void* pThis) { return Notify(pThis, WM_VOICE_STATUS, u"Speech Detected"); },
    [](void* pThis) { return Notify(pThis, WM_VOICE_STATUS, u"End Detected"); },
    {Ignore, Ignore, Ignore}};

CQuindle::CQuindle(HWND hWnd)
    : CAsrSupport(hWnd), m_callbacks{this, CALLBACKS_VERSION, OnResult, &s_notices} {}

// If only ReadLanguage fails, this reports failure with m_bInitialized still true: the engine
// handle is open by then, and UnInitialize needs the flag to release it.
CAsrSupport::Failed CQuindle::Initialize(const char* pszFolder) {
    m_bInitialized = m_base.Load(pszFolder, BASE_LIBRARY, baseEntryPoints) &&
                     m_compiler.Load(pszFolder, COMPILER_LIBRARY, compilerEntryPoints) &&
                     m_recognizer.Load(pszFolder, RECOGNISER_LIBRARY, recogniserEntryPoints) &&
                     m_audio.Load(pszFolder, audioin::LIBRARY, audioin::entryPoints) &&
                     Call(m_base, vqr_Initialize, nullptr, &m_hEngine);
    return !m_bInitialized || !ReadLanguage();
}

// The engine works in the first language of its list.
bool CQuindle::ReadLanguage() {
    std::vector<VqrEngineRecord> engines;
    // Call gives true on success and has shown the error itself, while ReadList wants 0 for
    // success; the lambda translates.
    const auto listEngines = [this](VqrEngineRecord* pRecords, DWORD* pnCount) {
        return Call(m_base, vqr_GetEngineList, m_hEngine, 0, pRecords, pnCount) ? 0 : VQR_FAILED;
    };
    const VqrEngineRecord* const pEngine =
        ReadList(listEngines, engines) == 0 ? FindEngine(engines, ENGINE_NAME) : nullptr;

    std::vector<LanguageRecord> names;
    const auto listLanguages = [&](LanguageRecord* pRecords, DWORD* pnCount) {
        return Call(m_base, vqr_GetLanguageList, m_hEngine, pEngine, pRecords, pnCount) ? 0 : VQR_FAILED;
    };
    if (!pEngine || ReadList(listLanguages, names) != 0)
        return false;
    m_strLanguage = names.empty() ? u"" : names.front().name;
    return true;
}

// The flag is cleared only when the engine has let go. After a failed call it stays true, so a
// later call tries again; without an open engine this returns true and calls nothing.
bool CQuindle::UnInitialize() {
    m_bInitialized = m_bInitialized && !Call(m_base, vqr_UnInitialize, m_hEngine);
    return !m_bInitialized;
}

// ---- the grammar ----

CAsrSupport::Failed CQuindle::CreateCtxFromGrammar(const char* pszFolder) {
    if (!std::ranges::count(languages, m_strLanguage.view())) {
        ShowError(u"No BNF Grammar Found For This Language !");
        return true;
    }
    std::vector<BYTE> source;
    if (!ReadFileToMemory(PathFromUtf8(pszFolder) + ASR_GRAMMAR_SOURCE, source))
        return true;
    quindle::Handle hCompiler{};
    if (!Call(m_compiler, vqr_asrCplOpen, m_hEngine, ENGINE_NAME, m_strLanguage.GetString(), &hCompiler))
        return true;
    const bool bOpened =
        Call(m_compiler, vqr_asrGrmOpenFromText, hCompiler, source.data(), DWORD(source.size()), 0,
             GRAMMAR_TEXT_FORMAT, OnCompileError, this, &m_hGrammar) &&
        Call(m_recognizer, vqr_asrCtxOpenFromGrammarHandles, m_hEngine, &m_hGrammar, 0, 1, 1, 0, 0,
             &m_hContext);
    // The compiler is needed only until the context is made, so it is closed whether or not that
    // worked. The result of closing is not looked at, but a library without the function counts as
    // a failure.
    m_compiler(vqr_asrCplClose, hCompiler);
    return !bOpened || !m_compiler.Has(vqr_asrCplClose);
}

// An empty file succeeds with an empty vector. More than 64 MiB is refused by Allocate and shown
// as a failed malloc; fewer bytes than the status promised are a failure, not a shorter text.
bool CQuindle::ReadFileToMemory(LPCWSTR pszPath, std::vector<BYTE>& bytes) const {
    const auto fail = [this](LPCWSTR pszText) {
        ShowError(pszText, u"Reading File To Memory");
        return false;
    };
    CFile file;
    CFileStatus status;
    if (!CFile::GetStatus(pszPath, status) || !file.Open(pszPath, CFile::modeRead))
        return fail(u"Open File Failed !");
    if (!Allocate(bytes, size_t(status.m_size)))
        return fail(u"Function malloc failed.");
    if (!bytes.empty() && file.Read(bytes.data(), UINT(bytes.size())) != bytes.size())
        return fail(u"Function ReadFile failed.");
    return true;
}

int CQuindle::OnCompileError(LPCWSTR pszError, void* pThis) {
    CString strText;
    strText.Format(u"Grammar compiler returns: '%s'", pszError);
    MessageBoxW(static_cast<CQuindle*>(pThis)->m_hWnd, strText, nullptr, MB_ICONWARNING | ON_TOP);
    return 0;
}

// A call that fails is only reported.
bool CQuindle::DestroyCtxAndGrammar() {
    if (!m_recognizer.Has(vqr_asrRecUnloadContext) || !m_recognizer.Has(vqr_asrCtxClose) ||
        !m_recognizer.Has(vqr_asrGrmClose))
        return false;
    // The recogniser lets go of the context before it is closed, and the context is closed before
    // the grammar it was made from. The flag is cleared before the call, so a failed unload is not
    // repeated.
    if (std::exchange(m_bContextLoaded, false))
        Call(m_recognizer, vqr_asrRecUnloadContext, m_hRec);
    Call(m_recognizer, vqr_asrCtxClose, &m_hContext);
    Call(m_recognizer, vqr_asrGrmClose, &m_hGrammar);
    return true;
}

// ---- the recogniser ----

CAsrSupport::Failed CQuindle::OpenRecognizer() {
    // A new recogniser has no context; a flag left over would make DestroyCtxAndGrammar unload one
    // it never had.
    m_bContextLoaded = false;
    return !Call(m_recognizer, vqr_asrRecOpen, m_hEngine, ENGINE_NAME, 0, &m_hRec);
}

bool CQuindle::CloseRecognizer() { return Call(m_recognizer, vqr_asrRecClose, &m_hRec); }

CAsrSupport::Failed CQuindle::LoadContext() {
    m_bContextLoaded = Call(m_recognizer, vqr_asrRecLoadContext, m_hRec, m_hContext, 1, 1);
    return !m_bContextLoaded;
}

CAsrSupport::Failed CQuindle::OpenRecAcqChannel() {
    m_bChannelOpen = Call(m_recognizer, vqr_asrRecAcqOpen, m_hRec, 0);
    return !m_bChannelOpen;
}

bool CQuindle::CloseRecAcqChannel() {
    m_bChannelOpen = m_bChannelOpen && !Call(m_recognizer, vqr_asrRecAcqClose, m_hRec);
    return !m_bChannelOpen;
}

// ---- listening ----

void CQuindle::DoRecognition() {
    m_bRecognizing = true;
    if (audioin::Handle hAudio = 0; Call(m_audio, vqr_audioinOpen, DEFAULT_DEVICE, &hAudio)) {
        bool bGoOn = Call(m_audio, vqr_audioinStart, hAudio);
        // Audio keeps running between utterances; only the recogniser is started anew. A failed
        // call or an unfinished utterance ends the loop, and the device is then stopped and closed
        // in either case.
        while (bGoOn && m_bRecognizing)
            bGoOn = Call(m_recognizer, vqr_asrRecStart, m_hRec, &m_callbacks) && RecognizeUtterance(hAudio);
        Call(m_audio, vqr_audioinStop, hAudio);
        Call(m_audio, vqr_audioinClose, hAudio);
    }
    m_bRecognizing = false;
}

// Does not wait: DoRecognition may go on using the recogniser and the audio device until it next
// looks at the flag.
bool CQuindle::StopRec() {
    m_bRecognizing = false;
    return true;
}

// Returns false, with the recogniser stopped, when the utterance was not finished.
bool CQuindle::RecognizeUtterance(audioin::Handle hAudio) {
    int16_t samples[BUFFER_SAMPLES] = {};
    BOOL bFinished = FALSE;
    while (m_bRecognizing && !bFinished) {
        DWORD nCount = BUFFER_SAMPLES;
        int nStatus = NORMAL;
        if (!Call(m_audio, vqr_audioinGetSamples, hAudio, &nCount, samples, &nStatus) ||
            !AcceptStatus(nStatus))
            break;
        // The clamp keeps the engine within the buffer should the count come back larger: 1100
        // samples of 2 bytes make at most 2200 bytes. A count of 0 feeds nothing, and the loop
        // asks again.
        const DWORD nBytes = std::min(nCount, BUFFER_SAMPLES) * sizeof *samples;
        if (nCount > 0 && !Call(m_recognizer, vqr_asrRecAcquisit, m_hRec, samples, nBytes, &bFinished)) {
            bFinished = FALSE; // the engine may say so in spite of its error
            break;
        }
    }
    if (!bFinished)
        Call(m_recognizer, vqr_asrRecStop, m_hRec, 0);
    return bFinished;
}

// The three failures are shown; a status in neither list is refused without a message.
bool CQuindle::AcceptStatus(int nStatus) const {
    constexpr std::pair<int, LPCWSTR> failures[] = {{TIMEOUT, u"STATUS: AUDIOIN_TIMEOUT"},
                                                    {FIFOOVERRUN, u"STATUS: AUDIOIN_FIFOOVERRUN"},
                                                    {HWOVERRUN, u"STATUS: AUDIOIN_HWOVERRUN"}};
    for (const auto& [nFailure, pszText] : failures)
        if (nFailure == nStatus)
            ShowError(pszText, u"AudioIn Status Info");
    return nStatus == NORMAL || nStatus == HIGHWATERMARK || nStatus == FLUSHED;
}

// Count and type are read first, so an error there posts nothing. Once WM_VOICE_ENTER is posted,
// WM_VOICE_LEAVE is tried even if the alternatives fail, so the window is not left inside a
// result.
int CQuindle::OnResult(quindle::Handle hResult, void* pThis) {
    const CQuindle& self = *static_cast<CQuindle*>(pThis);
    DWORD nCount = 0;
    int nType = 0;
    if (const int nError = self.m_recognizer(vqr_asrResGetNbrOfUtterances, hResult, &nCount))
        return nError;
    if (const int nError = self.m_recognizer(vqr_asrResGetType, hResult, &nType))
        return nError;
    if (!self.Post(WM_VOICE_ENTER))
        return VQR_FAILED;
    const int nError = self.PostAlternatives(hResult, nCount, nType);
    self.Post(WM_VOICE_LEAVE);
    return nError;
}

// Puts a bar after each alternative. Of six utterances the first four are read; if the second
// scores 2500, below the 3001 that ReadUtterance asks for, it is empty and left out, giving
// "first|third|fourth|". For a type other than 0 the strings read are not added; a count of 0
// posts NO_RECOGNITION whatever the type.
int CQuindle::PostAlternatives(quindle::Handle hResult, DWORD nCount, int nType) const {
    CString strList = nCount == 0 ? NO_RECOGNITION : u"", strText;
    for (DWORD i = 0; i < std::min(nCount, MOST_ALTERNATIVES); ++i) {
        const auto getString = [&](auto... rest) {
            return m_recognizer(vqr_asrResGetString, hResult, i, rest...);
        };
        if (const int nError = ReadUtterance(getString, strText))
            return nError;
        if (nType == 0 && !strText.IsEmpty())
            strList += strText + u'|';
    }
    return strList.IsEmpty() || PostResult(strList) ? 0 : VQR_FAILED;
}

// Codes 0 to 5 pick a text; the range test keeps a negative one, or 6 and above, from indexing
// outside the table.
int CQuindle::OnQuality(int nCode, void* pThis) {
    constexpr LPCWSTR texts[] = {u"SNR Too Low", u"Signal Too Loud", u"Signal Too Soft",
                                 u"No Signal",   u"Garbled Sound",   u"Poor Microphone"};
    return Notify(pThis, WM_VOICE_QUALITY,
                  nCode >= 0 && nCode < std::ssize(texts) ? texts[nCode] : u"*** Invalid ***");
}

// The pointer itself travels in the message and may be read after this has returned, so pszText
// must live as long as a literal does.
int CQuindle::Notify(void* pThis, UINT nMessage, LPCWSTR pszText) {
    return static_cast<CQuindle*>(pThis)->Post(nMessage, pszText) ? 0 : -1;
}

// ---- errors ----

bool CQuindle::Report(const CAsrLibrary& library, const char* pszFunction, int nError) const {
    if (nError == 0)
        return true;
    // The library's address tells whose error it is; codes of the compiler and the recogniser are
    // looked up in m_base too. Without a text for the code no box appears, but the result is still
    // false.
    const bool bAudio = &library == &m_audio;
    if (const LPCWSTR pszError = bAudio ? m_audio(vqr_audioinErrorGetString, nError)
                                        : m_base(vqr_ErrorGetString, m_hEngine, nError)) {
        const bool bBlank = !bAudio && !std::ranges::count(namesWithoutBlank, pszFunction);
        CString strText;
        strText.Format(u"Function %s returned: '%s'", CString(bBlank ? u" " : u"") + CString(pszFunction),
                       pszError);
        ShowError(strText, bAudio ? u"AudioIn Error" : u"SpeechAPI Error");
    }
    return false;
}

void CQuindle::ShowError(LPCWSTR pszText, LPCWSTR pszCaption) const {
    MessageBoxW(m_hWnd, pszText, pszCaption, MB_ICONERROR | ON_TOP);
}
