// Voice control of the proofreading dialog: through a dictation product where one is installed, else through
// the first speech engine, else not at all. Each new word gets a new list of what may be said.
#include "editor/proofing/dialog/DlgProof.h"

#include "editor/proofing/ResourceIds.h"
#include "editor/proofing/voice/AsrSupport.h"
#include "editor/proofing/voice/VoiceGrammar.h"
#include "editor/proofing/voice/VoiceMessages.h"
#include "editor/proofing/voice/ZyvSupport.h"
#include "frame/control/Platform.h"
#include "frame/control/TraceScope.h"
#include "platform/core/Thread.h"
#include "toolkit/kernel/Kernel.h"

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// Tells other programs that the microphone is in use.
constexpr LPCWSTR ASR_MUTEX = u"ASRRunning-{7B0C52E4-19A6-4D3F-8E75-C4A1F0926D38}";

// Joins folder and file as they are, so the folder must end with its own separator. The zeroed
// buffer gives an empty folder when getFolder writes nothing.
CString KernelPath(int (*getFolder)(WCHAR*, int), LPCWSTR pszFile = u"") {
    WCHAR szFolder[1024] = {};
    getFolder(szFolder, int(std::size(szFolder)));
    return CString(szFolder) + pszFile;
}

std::string KernelPathUtf8(int (*getFolder)(WCHAR*, int), LPCWSTR pszFile = u"") {
    return ground::nativePath(KernelPath(getFolder, pszFile).view());
}

} // namespace

void CProofDlg::StartVoice() {
    if (CreateZyvSupport())
        AddCommandsToZyv();
    else
        StartSpeechEngine();
}

void CProofDlg::RefreshVoice() {
    if (!m_bVoice)
        return;
    AddCommandsToZyv();
    // The recogniser is stopped before the waiting texts are dropped, or it could still post one
    // for the former word. Without an engine the result is false, and the method ends once the
    // texts are gone.
    const bool bStopped = RemoveRecognizer();
    DropVoiceTexts(m_hWnd); // they were meant for the former word
    if (!bStopped)
        return;
    // The file has to be written first, since MakeRecognizer has the context built from it.
    AddSuggestionsToASR();
    if (MakeRecognizer())
        ListenOrGiveUp();
}

void CProofDlg::StopVoice() {
    if (!m_bVoice)
        return;
    ReleaseAsrSupport();
    ReleaseZyv();
    DropVoiceTexts(m_hWnd);
}

std::vector<CString> CProofDlg::GetListedSuggestions() {
    std::vector<CString> suggestions;
    for (int i = 0; i < m_lstSuggestions.GetItemCount(); ++i)
        suggestions.emplace_back(m_lstSuggestions.GetSuggestion(i));
    return suggestions;
}

// ---- the speech engine ----

void CProofDlg::StartSpeechEngine() {
    if (CreateAsrSupport(ASR_MERLOW) && InitAsrSupport())
        ListenOrGiveUp();
}

// Refuses while there is an engine, so the old one must be released before a new one is made.
bool CProofDlg::CreateAsrSupport(int nType) {
    if (m_pAsrSupport)
        return false;
    m_pAsrSupport = CAsrSupport::Create(nType, m_hWnd);
    return m_pAsrSupport != nullptr;
}

bool CProofDlg::InitAsrSupport() {
    // Made once and kept when the engine is released, so a restart does not open another handle.
    // It is created unowned; its existence is the signal.
    if (!m_hAsrMutex)
        m_hAsrMutex = CreateMutexW(nullptr, FALSE, ASR_MUTEX);
    const CAsrSupport::Failed bFailed = m_pAsrSupport->Initialize(KernelPathUtf8(krnGetHomePathW).c_str());
    if (!bFailed) {
        AddSuggestionsToASR();
        if (MakeRecognizer())
            return true;
    }
    ReleaseAsrSupport();
    return false;
}

// A file that can't be written leaves the former grammar in use.
void CProofDlg::AddSuggestionsToASR() {
    const CString strGrammar = MakeVoiceGrammar(GetListedSuggestions());
    ground::replaceFile(KernelPath(krnGetTmpPathW, ASR_GRAMMAR_SOURCE).text(),
                        std::as_bytes(std::span(strGrammar.text())));
}

bool CProofDlg::InitASR() {
    return m_pAsrSupport &&
           m_pAsrSupport->Init(KernelPathUtf8(krnGetTmpPathW, ASR_GRAMMAR_SOURCE).c_str(),
                               KernelPathUtf8(krnGetTmpPathW, ASR_GRAMMAR_COMPILED).c_str(), 0);
}

bool CProofDlg::MakeRecognizer() {
    if (!InitASR())
        return false;
    CAsrSupport& asr = *m_pAsrSupport;
    // Each step returns true when it fails, so || stops at the first failure. LoadContext needs
    // the context and the recogniser made by the two steps before it. What was opened before a
    // failure is not closed here.
    const CAsrSupport::Failed bFailed = asr.CreateCtxFromGrammar(KernelPathUtf8(krnGetTmpPathW).c_str()) ||
                                        asr.OpenRecognizer() || asr.LoadContext() || asr.OpenRecAcqChannel();
    return !bFailed;
}

bool CProofDlg::StartRecognition() { return m_pAsrSupport && m_pAsrSupport->StartRec(); }

bool CProofDlg::StopRecognition() { return m_pAsrSupport && m_pAsrSupport->StopRec(); }

// When listening can't start, the engine is given up altogether; with m_pAsrSupport null, later
// starts and stops return false.
void CProofDlg::ListenOrGiveUp() {
    m_bListening = StartRecognition();
    if (!m_bListening)
        ReleaseAsrSupport();
}

// Each step runs only if the one before succeeded. StopRecognition is false without an engine,
// which keeps the null pointer from being used. The recogniser closes last because destroying the
// context may still have to unload it there.
bool CProofDlg::RemoveRecognizer() {
    return StopRecognition() && m_pAsrSupport->CloseRecAcqChannel() &&
           m_pAsrSupport->DestroyCtxAndGrammar() && m_pAsrSupport->CloseRecognizer();
}

void CProofDlg::ReleaseAsrSupport() {
    if (!m_pAsrSupport)
        return;
    // The result is ignored: even if the closing broke off, the engine is uninitialised and
    // deleted.
    RemoveRecognizer();
    m_pAsrSupport->UnInitialize();
    m_pAsrSupport.reset();
}

// ---- the dictation product ----

bool CProofDlg::CreateZyvSupport() {
    if (m_pZyvSupport)
        return false;
    auto pSupport = std::make_unique<CProofZyvSupport>();
    pSupport->m_hWnd = m_hWnd;
    if (pSupport->Initialize(0, u"Lumeric_Proof") == S_OK)
        m_pZyvSupport = std::move(pSupport);
    return m_pZyvSupport != nullptr;
}

bool CProofDlg::StartZyv(const CStringArray& commands) {
    m_bZyvStarted = m_pZyvSupport && m_pZyvSupport->Start({commands.begin(), commands.end()}) == S_OK;
    return m_bZyvStarted;
}

// The flag is set only where m_pZyvSupport exists, so the pointer needs no test. It is cleared
// before Stop is called, and a second call returns false without stopping again.
bool CProofDlg::StopZyv() { return std::exchange(m_bZyvStarted, false) && m_pZyvSupport->Stop() == S_OK; }

void CProofDlg::AddCommandsToZyv() {
    if (!m_pZyvSupport)
        return;
    StopZyv();
    CStringArray commands;
    MakeVoiceCommands(GetListedSuggestions(), commands);
    StartZyv(commands);
}

void CProofDlg::ReleaseZyv() {
    StopZyv();
    m_pZyvSupport.reset();
}

// ---- what was heard ----

LRESULT CProofDlg::OnMessStaVal(WPARAM, LPARAM) { return 1; }

// Clears the mark by which OnMessResultLeave knows whether the result in between has restarted the
// engine; ListenOrGiveUp sets it again when RefreshVoice gets that far.
LRESULT CProofDlg::OnMessResultEnter(WPARAM, LPARAM) {
    m_bListening = false;
    UpdateWindow();
    return 1;
}

LRESULT CProofDlg::OnMessResult(WPARAM, LPARAM lParam) {
    // The command may close the dialog and destroy this object, so UpdateWindow is called only if
    // the guard still finds it alive.
    const CLifeGuard guard(this);
    DecodeASRMessage(TakeVoiceText(lParam));
    if (guard.IsAlive())
        UpdateWindow();
    return 1;
}

// The engine stops after each utterance. A new word has restarted it already; any other result has not.
LRESULT CProofDlg::OnMessResultLeave(WPARAM, LPARAM) {
    if (!m_bListening && StopRecognition())
        ListenOrGiveUp();
    UpdateWindow();
    return 1;
}

LRESULT CProofDlg::OnMessDeadThread(WPARAM, LPARAM) {
    // Releasing comes first because CreateAsrSupport refuses while an engine exists. The new one
    // begins with Initialize and the suggestions now listed.
    ReleaseAsrSupport();
    StartSpeechEngine();
    return 1;
}

LRESULT CProofDlg::OnMessErrorDisplay(WPARAM, LPARAM lParam) {
    const CString strError = TakeVoiceText(lParam);
    TRACE_MESSAGE(Error, "ProofDlg.OnMessErrorDisplay: ", strError);
    UpdateWindow();
    return 1;
}

void CProofDlg::SetAsrAction(LPCWSTR pszText) { m_nAsrAction = FindVoiceCommand(pszText); }

// A command acts only where its button could be pressed; not while a message box waits for its answer.
void CProofDlg::DecodeASRMessage(LPCWSTR pszText) {
    // Only the first alternative counts: "Change|Close|" gives "Change".
    const CString strText = CString(pszText).SpanExcluding(u"|");
    if (strText.IsEmpty() || !IsWindowEnabled())
        return;
    // Ignore and Resume share a button and a handler; m_bResume says which of the two words is
    // valid now.
    const struct {
        UINT nCommand;
        bool bAllowed;
        void (CProofDlg::*pfnAct)();
    } actions[] = {{IDS_VOICE_IGNORE, m_btnIgnore.IsWindowEnabled() && !m_bResume, &CProofDlg::OnIgnore},
                   {IDS_VOICE_RESUME, m_btnIgnore.IsWindowEnabled() && m_bResume, &CProofDlg::OnIgnore},
                   {IDS_VOICE_IGNOREALL, !!m_btnIgnoreAll.IsWindowEnabled(), &CProofDlg::OnIgnoreAll},
                   {IDS_VOICE_ADD, !!m_btnAddToUserDict.IsWindowEnabled(), &CProofDlg::OnAddToUserDict},
                   {IDS_VOICE_CHANGE, !!m_btnChange.IsWindowEnabled(), &CProofDlg::OnChange},
                   {IDS_VOICE_CHANGEALL, !!m_btnChangeAll.IsWindowEnabled(), &CProofDlg::OnChangeAll},
                   {IDS_VOICE_CLOSE, true, &CProofDlg::OnCancel},
                   {IDS_VOICE_PAGEDONE, true, &CProofDlg::OnPageDone},
                   {IDS_VOICE_DOCUMENTDONE, true, &CProofDlg::OnDocumentDone},
                   {IDS_VOICE_MORE, !!m_btnMore.IsWindowVisible(), &CProofDlg::OnMore},
                   {IDS_VOICE_LESS, !!m_btnLess.IsWindowVisible(), &CProofDlg::OnLess}};
    SetAsrAction(strText);
    // A command that is not allowed returns too, so its word is not tried as a suggestion below.
    for (const auto& [nCommand, bAllowed, pfnAct] : actions)
        if (nCommand == m_nAsrAction)
            return bAllowed ? (this->*pfnAct)() : void();
    if (m_nAsrAction == IDS_VOICE_SUGGESTION)
        SelectSuggestionFromNumber(strText);
    else
        SelectSuggestionFromWord(strText);
}

// Case is ignored and the first equal entry wins; a word that matches none changes nothing.
void CProofDlg::SelectSuggestionFromWord(LPCWSTR pszText) {
    const std::vector<CString> suggestions = GetListedSuggestions();
    for (int i = 0; i < std::ssize(suggestions); ++i)
        if (suggestions[size_t(i)].CompareNoCase(pszText) == 0)
            return SelectSuggestion(i);
}

// Spoken numbers count from 1 and list items from 0: with five suggestions, 3 selects item 2,
// while 0 and 6 do nothing.
void CProofDlg::SelectSuggestionFromNumber(LPCWSTR pszText) {
    if (const int nNumber = GetSuggestionNumber(pszText);
        nNumber >= 1 && nNumber <= m_lstSuggestions.GetItemCount())
        SelectSuggestion(nNumber - 1);
}

// As a click does; also the one that is selected already goes into the line.
void CProofDlg::SelectSuggestion(int nItem) {
    m_lstSuggestions.SetItemState(nItem, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    m_lstSuggestions.EnsureVisible(nItem, FALSE);
    // Called directly because the list sends no change notice for an item whose state is already
    // set. No notice structure is passed, so the handler must do without one.
    LRESULT result = 0;
    OnSuggestionItemChanged(nullptr, &result);
}
