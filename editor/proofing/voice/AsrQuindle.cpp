#include "editor/proofing/voice/AsrQuindle.h"

#include "editor/proofing/voice/VoiceMessages.h"
#include "frame/control/Platform.h"
#include "platform/dialogs/MessageBox.h"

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

int Ignore(void*) { return 0; }

} // namespace

const Notices CQuindle::s_notices{
    OnQuality,
    [](void* pThis) { return Notify(pThis, WM_VOICE_STATUS, u"Speech Detected"); },
    [](void* pThis) { return Notify(pThis, WM_VOICE_STATUS, u"End Detected"); },
    {Ignore, Ignore, Ignore}};

CQuindle::CQuindle(HWND hWnd)
    : CAsrSupport(hWnd), m_callbacks{this, CALLBACKS_VERSION, OnResult, &s_notices} {}

CAsrSupport::Failed CQuindle::Initialize(const char* pszFolder) {
    m_bInitialized = m_base.Load(pszFolder, BASE_LIBRARY) && m_compiler.Load(pszFolder, COMPILER_LIBRARY) &&
                     m_recognizer.Load(pszFolder, RECOGNISER_LIBRARY) && m_audio.Load(pszFolder, LIBRARY) &&
                     Call(m_base, vqr_Initialize, nullptr, &m_hEngine);
    if (!m_bInitialized)
        return true;
    const auto engines = ReadList<VqrEngineRecord>([this](VqrEngineRecord* pRecords, DWORD* pnCount) {
        return !Call(m_base, vqr_GetEngineList, m_hEngine, 0, pRecords, pnCount);
    });
    const VqrEngineRecord* const pEngine = engines ? FindEngine(*engines, ENGINE_NAME) : nullptr;
    if (!pEngine)
        return true;
    const auto names = ReadList<LanguageRecord>([&](LanguageRecord* pRecords, DWORD* pnCount) {
        return !Call(m_base, vqr_GetLanguageList, m_hEngine, pEngine, pRecords, pnCount);
    });
    m_strLanguage = names && !names->empty() ? names->front().name : u"";
    return !names;
}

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
    const auto source = ground::readFile((PathFromUtf8(pszFolder) + ASR_GRAMMAR_SOURCE).text());
    if (!source) {
        ShowError(u"Open File Failed !", u"Reading File To Memory");
        return true;
    }
    quindle::Handle hCompiler{};
    if (!Call(m_compiler, vqr_asrCplOpen, m_hEngine, ENGINE_NAME, m_strLanguage.GetString(), &hCompiler))
        return true;
    const bool bOpened =
        Call(m_compiler, vqr_asrGrmOpenFromText, hCompiler, source->data(), DWORD(source->size()), 0,
             GRAMMAR_TEXT_FORMAT, OnCompileError, this, &m_hGrammar) &&
        Call(m_recognizer, vqr_asrCtxOpenFromGrammarHandles, m_hEngine, &m_hGrammar, 0, 1, 1, 0, 0,
             &m_hContext);
    m_compiler(vqr_asrCplClose, hCompiler);
    return !bOpened;
}

int CQuindle::OnCompileError(LPCWSTR pszText, void* pThis) {
    MessageBoxW(static_cast<CQuindle*>(pThis)->m_hWnd,
                u"Grammar compiler returns: '" + CString(pszText) + u"'", nullptr, MB_ICONWARNING | ON_TOP);
    return 0;
}

bool CQuindle::DestroyCtxAndGrammar() {
    if (std::exchange(m_bContextLoaded, false))
        Call(m_recognizer, vqr_asrRecUnloadContext, m_hRec);
    Call(m_recognizer, vqr_asrCtxClose, &m_hContext);
    Call(m_recognizer, vqr_asrGrmClose, &m_hGrammar);
    return m_bInitialized;
}

// ---- the recogniser ----

CAsrSupport::Failed CQuindle::OpenRecognizer() {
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
        while (bGoOn && m_bRecognizing)
            bGoOn = Call(m_recognizer, vqr_asrRecStart, m_hRec, &m_callbacks) && RecognizeUtterance(hAudio);
        Call(m_audio, vqr_audioinStop, hAudio);
        Call(m_audio, vqr_audioinClose, hAudio);
    }
    m_bRecognizing = false;
}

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
        const DWORD nBytes = std::min(nCount, BUFFER_SAMPLES) * sizeof *samples;
        if (nCount > 0 && !Call(m_recognizer, vqr_asrRecAcquisit, m_hRec, samples, nBytes, &bFinished))
            break;
    }
    if (!bFinished)
        Call(m_recognizer, vqr_asrRecStop, m_hRec, 0);
    return bFinished;
}

bool CQuindle::AcceptStatus(int nStatus) const {
    if (const LPCWSTR pszText = nStatus == TIMEOUT       ? u"STATUS: AUDIOIN_TIMEOUT"
                                : nStatus == FIFOOVERRUN ? u"STATUS: AUDIOIN_FIFOOVERRUN"
                                : nStatus == HWOVERRUN   ? u"STATUS: AUDIOIN_HWOVERRUN"
                                                         : nullptr)
        ShowError(pszText, u"AudioIn Status Info");
    return nStatus == NORMAL || nStatus == HIGHWATERMARK || nStatus == FLUSHED;
}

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

int CQuindle::OnQuality(int nCode, void* pThis) {
    constexpr LPCWSTR texts[] = {u"SNR Too Low", u"Signal Too Loud", u"Signal Too Soft",
                                 u"No Signal",   u"Garbled Sound",   u"Poor Microphone"};
    return Notify(pThis, WM_VOICE_QUALITY,
                  nCode >= 0 && nCode < std::ssize(texts) ? texts[nCode] : u"*** Invalid ***");
}

int CQuindle::Notify(void* pThis, UINT nMessage, LPCWSTR pszText) {
    return static_cast<CQuindle*>(pThis)->Post(nMessage, pszText) ? 0 : -1;
}

// ---- errors ----

bool CQuindle::Report(const CAsrLibrary& library, const char* pszFunction, int nError) const {
    if (nError == 0)
        return true;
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
