// The proofreading dialog's window: its life, its keyboard and the states of its buttons.
#include "editor/proofing/dialog/DlgProof.h"

#include "editor/proofing/LetterTexts.h"
#include "editor/proofing/ResourceIds.h"
#include "editor/proofing/ToolHelpers.h"
#include "editor/proofing/charmap/ResourceIds.h"
#include "editor/proofing/voice/AsrSupport.h"
#include "editor/proofing/voice/VoiceMessages.h"
#include "editor/proofing/voice/ZyvSupport.h"
#include "editor/shell/EditorView.h"
#include "editor/shell/verifier/ImageFragment.h"
#include "editor/view/controls/EditorFonts.h"
#include "frame/control/DialogTexts.h"
#include "frame/control/RegisteredNames.h"
#include "frame/control/TraceScope.h"
#include "platform/mfc/App.h"
#include "platform/user/Hook.h"
#include "toolkit/engine/LLEProofing.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/kernel/Settings.h"

#include <algorithm>
#include <array>

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

constexpr int CONTEXT_POINTS = 11;
constexpr DWORD TOPIC_DIALOG = 1010, TOPIC_CHARMAP = 1016, TOPIC_RESUME = 1017, TOPIC_IGNORE = 1018;

// Pairs of control id and help topic, ended by two zeros.
constexpr auto ControlTopics(DWORD dwIgnoreTopic) {
    // clang-format off
    const DWORD own[] = {
        IDC_PROOF_IMAGE_PLACE, 1011,     IDC_PROOF_FRAGMENT, 1011,    IDC_PROOF_PREVIEW, 1012,
        IDC_PROOF_CONTEXT, 1013,         IDC_PROOF_SUGGESTIONS, 1014, IDC_PROOF_USERDICT, 1015,
        IDC_PROOF_IGNORE, dwIgnoreTopic, IDC_PROOF_IGNOREALL, 1019,   IDC_PROOF_ADD, 1020,
        IDC_PROOF_CHANGE, 1021,          IDC_PROOF_CHANGEALL, 1022,   IDC_PROOF_MORE, 1023,
        IDC_PROOF_LESS, 1023,            IDC_PROOF_PAGEDONE, 1024,    IDC_PROOF_DOCUMENTDONE, 1025,
        IDCANCEL, 1026};
    // clang-format on
    std::array<DWORD, std::extent_v<decltype(own)> + 2 * (IDC_CHARMAP_LAST - IDC_CHARMAP_FIRST + 1) + 2>
        all{};
    // The array starts zeroed and is two elements longer than what is filled in, so the closing
    // pair of zeros is already there.
    auto next = std::ranges::copy(own, all.begin()).out;
    for (DWORD nID = IDC_CHARMAP_FIRST; nID <= IDC_CHARMAP_LAST; ++nID) {
        *next++ = nID;
        *next++ = TOPIC_CHARMAP;
    }
    return all;
}
// The two tables differ only in the topic of the Ignore button, and SetResume switches between
// them.
constexpr auto controlTopics = ControlTopics(TOPIC_IGNORE), resumeTopics = ControlTopics(TOPIC_RESUME);

// One hook serves all modeless proofreading dialogs.
HHOOK g_hHook = nullptr;
// Counts the dialogs that rely on the hook; the last one to leave removes it.
int g_nHookUsers = 0;

} // namespace

BEGIN_MESSAGE_MAP(CProofDlg, CHLEDialog)
ON_WM_DRAWITEM()
ON_MESSAGE(DM_SETDEFID, &CProofDlg::OnSetDefID)
ON_WM_ERASEBKGND()
ON_WM_GETMINMAXINFO()
ON_WM_ACTIVATE()
ON_WM_SIZE()
ON_WM_DESTROY()
ON_BN_CLICKED(IDC_PROOF_ADD, &CProofDlg::OnAddToUserDict)
ON_BN_CLICKED(IDC_PROOF_CHANGE, &CProofDlg::OnChange)
ON_BN_CLICKED(IDC_PROOF_CHANGEALL, &CProofDlg::OnChangeAll)
ON_BN_CLICKED(IDC_PROOF_IGNORE, &CProofDlg::OnIgnore)
ON_BN_CLICKED(IDC_PROOF_IGNOREALL, &CProofDlg::OnIgnoreAll)
ON_BN_CLICKED(IDC_PROOF_PAGEDONE, &CProofDlg::OnPageDone)
ON_BN_CLICKED(IDC_PROOF_DOCUMENTDONE, &CProofDlg::OnDocumentDone)
ON_BN_CLICKED(IDC_PROOF_MORE, &CProofDlg::OnMore)
ON_BN_CLICKED(IDC_PROOF_LESS, &CProofDlg::OnLess)
ON_NOTIFY(LVN_ITEMCHANGED, IDC_PROOF_SUGGESTIONS, &CProofDlg::OnSuggestionItemChanged)
ON_NOTIFY(NM_CLICK, IDC_PROOF_SUGGESTIONS, &CProofDlg::OnSuggestionClick)
ON_NOTIFY(NM_DBLCLK, IDC_PROOF_SUGGESTIONS, &CProofDlg::OnSuggestionDblclk)
ON_EN_CHANGE(IDC_PROOF_CONTEXT, &CProofDlg::OnUpdateChangeTo)
ON_MESSAGE(WM_VOICE_STATUS, &CProofDlg::OnMessStaVal)
ON_MESSAGE(WM_VOICE_ENTER, &CProofDlg::OnMessResultEnter)
ON_MESSAGE(WM_VOICE_RESULT, &CProofDlg::OnMessResult)
ON_MESSAGE(WM_VOICE_COMMAND, &CProofDlg::OnMessResult)
ON_MESSAGE(WM_VOICE_SELECTION, &CProofDlg::OnMessResult)
ON_MESSAGE(WM_VOICE_LEAVE, &CProofDlg::OnMessResultLeave)
ON_MESSAGE(WM_VOICE_DEADTHREAD, &CProofDlg::OnMessDeadThread)
ON_MESSAGE(WM_VOICE_ERROR, &CProofDlg::OnMessErrorDisplay)
ON_MESSAGE(WM_UPDATEMAP, &CProofDlg::OnUpdateMap)
ON_REGISTERED_MESSAGE(MSG_FINDFIRST, &CProofDlg::OnFindFirst)
ON_REGISTERED_MESSAGE(MSG_ISPROOFDLG, &CProofDlg::OnIsProofDlg)
END_MESSAGE_MAP()

CProofDlg::CProofDlg(HM::IP<HM::IDocument> ipDocument, CEditorView* pView, CWnd* pParent)
    : CHLEDialog(IDD_PROOF, {TOPIC_DIALOG, controlTopics.data()}, pView, pParent), m_pView(pView),
      m_ipDocument(std::move(ipDocument)), m_bSkillgraft(pView->IsSkillgraftEnabled()),
      m_nTotalSuspects(Proofing().GetSuspectWordCount()), m_bVoice(pView->IsVoiceControlEnabled()) {
    // The number of suspects taken above is the total that ShowProgress counts against. The window
    // itself is made by Show.
    TRACE_SCOPE("CProofDlg.CProofDlg");
}

// Hide comes first, so that the window is destroyed while the members its handlers use still
// exist. If the window has already gone by another way, Hide does nothing, and the next two calls
// still enable the parent and give up the hook. After a complete Hide they have no effect.
CProofDlg::~CProofDlg() {
    Hide();
    ReleaseParent();
    UninstallHook();
    if (m_hAsrMutex)
        CloseHandle(m_hAsrMutex);
    TRACE_MESSAGE(Info, "CProofDlg.~CProofDlg Return ", 0);
}

BOOL CProofDlg::Show(BOOL bModal) {
    TRACE_SCOPE("ProofDlg.Show", "bModal = %i", bModal);
    // An open dialog stays as it is, even if bModal now asks for the other form.
    if (m_hWnd)
        return trace.LogReturn(TRUE);
    // Create has to look for the dialog template in this module's resources and not in those of
    // the host.
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    m_bModal = bModal;
    // The desktop must not be disabled. A parent that is disabled already is left alone too, or
    // ReleaseParent would later enable a window that someone else had disabled.
    if (bModal && m_pParentWnd && m_pParentWnd->m_hWnd != ::GetDesktopWindow() &&
        m_pParentWnd->IsWindowEnabled()) {
        m_pParentWnd->EnableWindow(FALSE);
        m_bParentDisabled = TRUE;
    }
    if (!Create(IDD_PROOF, m_pParentWnd)) {
        // The parent is enabled before it is activated, since a disabled window could not take the
        // input.
        ReleaseParent();
        if (m_pParentWnd)
            m_pParentWnd->SetActiveWindow();
        return trace.LogReturn(FALSE);
    }
    if (!bModal)
        InstallHook();
    HLENotify(m_pView->m_hWnd, HLENotifyWindowShown, m_hWnd);
    return trace.LogReturn(TRUE);
}

void CProofDlg::Hide() {
    TRACE_SCOPE("ProofDlg.Hide");
    if (!m_hWnd)
        return;
    if (m_bModal) {
        // If the active window were destroyed while its parent is disabled, Windows might activate
        // a window of another application. So the dialog is hidden, the parent enabled and, where
        // the dialog was active, activated before DestroyWindow.
        SetWindowPos(nullptr, 0, 0, 0, 0,
                     SWP_HIDEWINDOW | SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
        ReleaseParent();
        if (m_pParentWnd && ::GetActiveWindow() == m_hWnd)
            m_pParentWnd->SetActiveWindow();
    }
    // The notification carries the handle, so it must go out before DestroyWindow clears m_hWnd.
    HLENotify(m_pView->m_hWnd, HLENotifyWindowHidden, m_hWnd);
    UninstallHook();
    DestroyWindow();
}

// Enables the parent only if Show disabled it, and only once, because the flag is cleared in the
// same step. That lets Hide, the destructor and a failed Show all call it without asking.
void CProofDlg::ReleaseParent() {
    if (std::exchange(m_bParentDisabled, FALSE))
        m_pParentWnd->EnableWindow(TRUE);
}

// The rest of OnInitDialog works on the members that are attached here. A control that is attached
// already is left as it is if the exchange runs again.
void CProofDlg::DoDataExchange(CDataExchange* pDX) {
    const std::pair<int, CWnd&> controls[] = {{IDC_PROOF_KIND, m_stcKind},
                                              {IDC_PROOF_CONTEXT, m_edtContext},
                                              {IDC_PROOF_SUGGESTIONS, m_lstSuggestions},
                                              {IDC_PROOF_LIST_LABEL, m_stcListLabel},
                                              {IDC_PROOF_USERDICT, m_stcUserDict},
                                              {IDC_PROOF_USERDICT_LABEL, m_stcUserDictLabel},
                                              {IDC_PROOF_IMAGE_PLACE, m_stcImagePlace},
                                              {IDC_PROOF_CHANGE, m_btnChange},
                                              {IDC_PROOF_CHANGEALL, m_btnChangeAll},
                                              {IDC_PROOF_IGNORE, m_btnIgnore},
                                              {IDC_PROOF_IGNOREALL, m_btnIgnoreAll},
                                              {IDC_PROOF_ADD, m_btnAddToUserDict},
                                              {IDC_PROOF_MORE, m_btnMore},
                                              {IDC_PROOF_LESS, m_btnLess},
                                              {IDC_PROOF_PAGEDONE, m_btnPageDone},
                                              {IDC_PROOF_DOCUMENTDONE, m_btnDocDone},
                                              {IDCANCEL, m_btnClose},
                                              {IDC_PROOF_RULE, m_stcFullWidth},
                                              {IDC_PROOF_PREVIEW, m_stcPagePreview},
                                              {IDC_PROOF_PROGRESS, m_stcProgress}};
    for (const auto& [nID, control] : controls)
        DDX_Control(pDX, nID, control);
}

BOOL CProofDlg::OnInitDialog() {
    TRACE_SCOPE("ProofDlg.OnInitDialog");
    CHLEDialog::OnInitDialog();
    SetIcon(m_hIcon, TRUE);
    SetIcon(m_hIcon, FALSE);
    SetWindowText(HLELoadString(IDS_PROOF_TITLE));
    m_stcUserDict.ModifyStyle(0, SS_ENDELLIPSIS | SS_NOPREFIX);
    ModifyStyleEx(0, WS_EX_CONTEXTHELP);
    KernelGetRejectionChar(kGetSID(), &m_chRejected);

    CreateDialogUnicodeFont(m_fontContext, GetFont(), CONTEXT_POINTS);
    CreateDialogUnicodeFont(m_fontList, GetFont(), -1);
    m_edtContext.SetFont(&m_fontContext);
    // A rich edit field reports EN_CHANGE only when its event mask asks for it, and without it
    // OnUpdateChangeTo would not hear of typing. The other events of the mask are kept.
    m_edtContext.SetEventMask(m_edtContext.GetEventMask() | ENM_CHANGE);
    m_lstSuggestions.SetFont(&m_fontList);
    UpdateUserDictName();
    SetButtonStates(0, 0);
    CreateCharMap();
    CreateFragments();
    MeasureLimits();

    if (!m_pView->HasProperty(LLE_PROPERTY_MARKERS))
        m_pView->SendMessage(HLE_SHOWMARKERS, TRUE);
    if (m_bVoice)
        StartVoice();
    // Posted, not called, because the walk may end at once and the view may then delete the
    // dialog. That must not happen while Create is still running.
    PostMessage(MSG_FINDFIRST);
    CenterWindow(GetDesktopWindow());
    // FALSE keeps the dialog manager from setting the focus itself.
    return trace.LogReturn(FALSE);
}

// The static control only marks the place in the template, so its rectangle is read and it is
// hidden. Both fragments start on that whole place, the second one invisible, and each knows the
// other before its window is created.
void CProofDlg::CreateFragments() {
    const CRect place = GetChildRect(m_stcImagePlace);
    m_stcImagePlace.ShowWindow(SW_HIDE);
    m_pFragment = new CImageFragment;
    m_pFragment2 = new CImageFragment;
    m_pFragment->m_pTwin = m_pFragment2;
    m_pFragment2->m_pTwin = m_pFragment;
    m_pFragment->Create(WS_CHILD | WS_VISIBLE, place, this, IDC_PROOF_FRAGMENT, nullptr);
    m_pFragment2->Create(WS_CHILD, place, this, IDC_PROOF_FRAGMENT2, nullptr);
}

// Voice ends here, while its threads still have a window to post to.
void CProofDlg::OnDestroy() {
    StopVoice();
    // The child windows are destroyed after this handler and the fragments delete themselves with
    // them, so the pointers must not outlive it.
    m_pFragment = m_pFragment2 = nullptr;
    CHLEDialog::OnDestroy();
}

// Closing is refused during a search, because OnProofDone may delete the dialog while the search
// is still using it. The base handler is not called: the window comes from Create, so there is no
// modal loop to end, and destroying it is up to the view.
void CProofDlg::OnCancel() {
    TRACE_SCOPE("ProofDlg.OnCancel");
    if (!m_bSearching)
        m_pView->OnProofDone(PROOFDONE_CANCELLED);
}

void CProofDlg::OnActivate(UINT nState, CWnd* pWndOther, BOOL bMinimized) {
    CHLEDialog::OnActivate(nState, pWndOther, bMinimized);
    // An activation message can arrive before the controls are attached, hence the test of the
    // button's handle.
    if (nState == WA_INACTIVE && m_btnIgnore.m_hWnd) {
        // This has to precede SetButtonStates, which then takes its resume branch and pays no
        // attention to the flags.
        SetResume(TRUE);
        SetButtonStates(BUTTONS_DEFAULT | BUTTONS_DISABLE, BUTTONS_DISABLE);
    }
}

// ---- texts ----

void CProofDlg::ReloadTexts() {
    if (!m_hWnd)
        return;
    // Comes first, so that the texts that depend on the page, the word or m_bResume are then set
    // over those of the template.
    ReloadTemplateTexts(m_hWnd, IDD_PROOF);
    ShowPageNumber();
    ShowKind();
    SetDialogLabel(m_btnIgnore, m_bResume ? IDS_PROOF_RESUME : IDS_PROOF_IGNORE);
    UpdateUserDictName();
    ShowProgress();
    RefreshVoice(); // the spoken commands are texts too
}

// The number shown is that of the current suspect. With a total of 10 and 7 left it is 4 of 10; if
// an edit raises the number left to 12, the total follows and it becomes 1 of 12. With none left
// the field is emptied.
void CProofDlg::ShowProgress() {
    CString strProgress;
    if (const int nLeft = Proofing().GetSuspectWordCount()) {
        m_nTotalSuspects = std::max(m_nTotalSuspects, nLeft); // an edit may have made new suspects
        strProgress.Format(IDS_PROOF_PROGRESS, m_nTotalSuspects - nLeft + 1, m_nTotalSuspects);
    }
    m_stcProgress.SetWindowText(strProgress);
}

// ---- buttons ----

// DM_SETDEFID shares its number with WM_VOICE_QUALITY and must stay the dialog manager's.
LRESULT CProofDlg::OnSetDefID(WPARAM wParam, LPARAM lParam) {
    return DefWindowProc(DM_SETDEFID, wParam, lParam);
}

// Turns the Ignore button into Resume and back, along with its label and help topic, and locks the
// line and the suggestions while the dialog waits to be resumed. It leaves the other buttons to
// SetButtonStates.
void CProofDlg::SetResume(BOOL bResume) {
    if (!m_hWnd)
        return;
    m_bResume = bResume;
    m_help.pControls = (bResume ? resumeTopics : controlTopics).data();
    SetDialogLabel(m_btnIgnore, bResume ? IDS_PROOF_RESUME : IDS_PROOF_IGNORE);
    // As Resume the button must work even if Ignore was disabled for the word.
    if (bResume)
        m_btnIgnore.EnableWindow(TRUE);
    EnableControls(!bResume);
}

void CProofDlg::EnableControls(BOOL bEnable) {
    m_edtContext.EnableWindow(bEnable);
    m_lstSuggestions.EnableWindow(bEnable);
    if (!bEnable)
        return;
    // The caret goes to the end of the change-to text with nothing selected. The field is enabled
    // above because a disabled window cannot take the focus.
    int range[2];
    GetCorrectWord(range, FALSE);
    m_edtContext.SetSel(range[1], range[1]);
    m_edtContext.SetFocus();
}

// BUTTONS_DEFAULT contains the BUTTONS_PLAIN bit, so the first test asks whether the flags say
// anything about the look, and the second which look it is. BUTTONS_PLAIN with BUTTONS_DISABLE,
// 0x0C, gives an ordinary button; 0 or BUTTONS_DISABLE alone leaves the look as it was.
void CProofDlg::SetDefaultLook(CButton& button, UINT nFlags) {
    if (!(nFlags & BUTTONS_PLAIN))
        return;
    if ((nFlags & BUTTONS_DEFAULT) != BUTTONS_DEFAULT)
        return button.SetButtonStyle(BS_PUSHBUTTON);
    // Enter follows the default id and not the look, so both have to be set.
    SetDefID(UINT(button.GetDlgCtrlID()));
    // A button that has just been clicked has the default look too.
    for (CButton* pEach : {&m_btnIgnore, &m_btnIgnoreAll, &m_btnAddToUserDict, &m_btnChange, &m_btnChangeAll})
        pEach->SetButtonStyle(pEach == &button ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON);
}

// Sets the five decision buttons for the current word. The flags are only a request: resume mode
// and a read-only page override them, and Change also needs something to change. Call it after
// whatever alters the word, the line or the selection, because it compares them anew.
void CProofDlg::SetButtonStates(UINT nIgnoreFlags, UINT nChangeFlags) {
    if (m_bResume) {
        SetDefaultLook(m_btnIgnore, BUTTONS_DEFAULT);
        for (CButton* pButton : {&m_btnIgnoreAll, &m_btnChange, &m_btnChangeAll, &m_btnAddToUserDict})
            pButton->EnableWindow(FALSE);
        return;
    }
    if (m_pView->HasProperty(LLE_PROPERTY_READONLY)) { // the engine would refuse the change without a word
        nIgnoreFlags = BUTTONS_DEFAULT | BUTTONS_ENABLE;
        nChangeFlags = BUTTONS_PLAIN | BUTTONS_DISABLE;
    }
    // Gives the look at once but only returns the enabled state, which is applied further down.
    // Without the BUTTONS_DISABLE bit the button stays as it is; BUTTONS_DISABLE alone, 0x08,
    // yields false and BUTTONS_ENABLE, 0x09, yields true.
    const auto apply = [this](CButton& button, UINT nFlags) -> bool {
        if (nFlags & BUTTONS_KEEP)
            return button.IsWindowEnabled();
        SetDefaultLook(button, nFlags);
        return nFlags & BUTTONS_DISABLE ? (nFlags & BUTTONS_ENABLE) == BUTTONS_ENABLE
                                        : button.IsWindowEnabled();
    };
    // Change is treated second, so it ends up as the default button if both sets of flags ask for
    // that.
    const bool bIgnore = apply(m_btnIgnore, nIgnoreFlags), bChange = apply(m_btnChange, nChangeFlags);

    int range[2];
    const LLEString strChangeTo = GetCorrectWord(range, TRUE);
    const bool bSame = SameSuggestion(FALSE);
    m_btnIgnore.EnableWindow(bIgnore);
    m_btnIgnoreAll.EnableWindow(bIgnore);
    // A word can be added if something is left of it without punctuation, and if it either stands
    // as it was read, with m_nRejected at zero, or was typed by the person.
    m_btnAddToUserDict.EnableWindow(m_pView->IsAddToUserDictionaryEnabled() &&
                                    !StripPunctuations(strChangeTo).IsEmpty() &&
                                    ((bSame && !m_nRejected) || m_bTyped));
    // An empty range means that there is no word a suggestion could replace.
    m_lstSuggestions.EnableWindow(range[0] != range[1]);
    // An edit beside the word is a change too.
    const bool bUntouched = bSame && !m_bSuggestionPending && m_edtContext.GetText() == m_strContext;
    // Even BUTTONS_ENABLE does not enable Change while the line is untouched.
    m_btnChange.EnableWindow(bChange && !bUntouched);
    m_btnChangeAll.EnableWindow(bChange && !bUntouched);

    ShowProgress();
    m_stcPagePreview.Invalidate();
}

// ---- keyboard ----

LRESULT CProofDlg::OnIsProofDlg(WPARAM, LPARAM) { return 1; }

// The host's message loop knows nothing of this dialog, so a hook gives it Tab, Enter and Escape.
HRESULT CProofDlg::InstallHook() {
    // The hook covers the current thread only and is shared, so a second dialog finds it in place
    // and just adds itself to the count. m_bHooked keeps one dialog from being counted twice.
    if (!g_hHook)
        g_hHook =
            SetWindowsHookEx(WH_GETMESSAGE, GetMsgHookProc, AfxGetInstanceHandle(), GetCurrentThreadId());
    if (!g_hHook)
        return E_UNEXPECTED;
    if (!std::exchange(m_bHooked, TRUE))
        ++g_nHookUsers;
    return S_OK;
}

HRESULT CProofDlg::UninstallHook() {
    // A dialog that was not counted returns before the decrement. With two dialogs the first call
    // takes the count from 2 to 1 and leaves the hook; the second reaches 0 and removes it.
    if (!std::exchange(m_bHooked, FALSE) || --g_nHookUsers > 0)
        return S_OK;
    return UnhookWindowsHookEx(std::exchange(g_hHook, nullptr)) ? S_OK : HRESULT_FROM_WIN32(GetLastError());
}

LRESULT CProofDlg::GetMsgHookProc(int nCode, WPARAM wParam, LPARAM lParam) {
    MSG& msg = *reinterpret_cast<MSG*>(lParam);
    // A message that is only peeked at stays in the queue and would be handled twice, hence
    // PM_REMOVE. The range takes in key and character messages, including those with Alt.
    if (nCode >= 0 && wParam == PM_REMOVE && msg.message >= WM_KEYDOWN && msg.message < WM_UNICHAR) {
        // While every control that had the focus is disabled, keys come to the dialog itself.
        for (const HWND hWnd : {::GetParent(msg.hwnd), msg.hwnd}) {
            // The focus is mostly in a control, so its parent is asked first. The message is a
            // registered one, which other windows leave unanswered with 0, so no list of open
            // dialogs is needed.
            if (!hWnd || !::SendMessageW(hWnd, MSG_ISPROOFDLG, 0, 0))
                continue;
            // FromHandle finds the CProofDlg object only in this module's handle map. Under the
            // host's state it would give a temporary CWnd, whose PreTranslateMessage knows nothing
            // of the dialog.
            AFX_MANAGE_STATE(AfxGetStaticModuleState())
            if (FromHandle(hWnd)->PreTranslateMessage(&msg)) {
                // The hook cannot withhold a message, so a handled key is turned into WM_NULL, or
                // the host's loop would dispatch it again. Escape may have deleted the dialog by
                // now, so only the message is touched from here on.
                msg.message = WM_NULL;
                msg.wParam = 0;
                msg.lParam = 0;
            }
            break;
        }
    }
    return CallNextHookEx(g_hHook, nCode, wParam, lParam);
}
