// What the editor remembers for each user, beyond the settings of the editing view.
#include "editor/shell/EditorView.h"

#include "editor/shell/EditWithDlg.h"
#include "editor/shell/EditorFrame.h"
#include "platform/mfc/App.h"
#include "toolkit/support/AppUtils.h"

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

constexpr int NOT_STORED = -1;
constexpr int MAX_BAR_SIZE = 4096;

constexpr struct BarSetting {
    LPCWSTR pszEntry;
    BOOL bDefault;
    BOOL (CEditorFrame::*isVisible)() const;
    void (CEditorFrame::*show)(BOOL);
} barSettings[] = {
    {u"ShowCharMap", TRUE, &CEditorFrame::IsCharacterBarVisible, &CEditorFrame::ShowCharacterBar},
    {u"ShowCustomBar", FALSE, &CEditorFrame::IsCustomToolbarVisible, &CEditorFrame::ShowCustomToolbar},
    {u"ShowProofBar", FALSE, &CEditorFrame::IsProofBarVisible, &CEditorFrame::ShowProofBar},
};

CString VerifierSection(LPCWSTR pszSection) { return CString(pszSection) + u"\\Verifier"; }
bool IsBarSize(int nSize) { return nSize > 0 && nSize <= MAX_BAR_SIZE; }

} // namespace

void CEditorView::LoadSettings(LPCTSTR lpszSection) {
    TRACE_SCOPE("EditorView.LoadSettings");
    CWinApp& app = *AfxGetApp();
    m_strImageEditorPath = app.GetProfileString(lpszSection, u"ImageEditorPath");
    m_strImageEditorName = app.GetProfileString(lpszSection, u"ImageEditorName");
    if (m_strImageEditorPath.IsEmpty()) {
        m_strImageEditorPath = CEditWithDlg::GetDefaultAppPath();
        m_strImageEditorName = CAppUtils::GetFriendlyAppName(m_strImageEditorPath);
    }
    if (m_nEditorSettingsMask & SETTING_SKILLGRAFT)
        m_bSkillgraftEnabled = BOOL(app.GetProfileInt(lpszSection, u"Mendquill", TRUE));
    if (m_nEditorSettingsMask & SETTING_VOICECONTROL)
        m_bVoiceControl = BOOL(app.GetProfileInt(lpszSection, u"ASR", FALSE));
    if (CEditorFrame* const pFrame = GetEditorFrame(); pFrame && (m_nSettingsMask & HLE_SETTINGS_BARS))
        for (const BarSetting& bar : barSettings)
            (pFrame->*bar.show)(app.GetProfileInt(lpszSection, bar.pszEntry, bar.bDefault) != 0);
    LoadVerifierState(lpszSection);
    CHLEView::LoadSettings(lpszSection);
}

void CEditorView::SaveSettings(LPCTSTR lpszSection) {
    TRACE_SCOPE("EditorView.SaveSettings");
    CWinApp& app = *AfxGetApp();
    app.WriteProfileString(lpszSection, u"ImageEditorPath", m_strImageEditorPath);
    app.WriteProfileString(lpszSection, u"ImageEditorName", m_strImageEditorName);
    if (m_nEditorSettingsMask & SETTING_SKILLGRAFT)
        app.WriteProfileInt(lpszSection, u"Mendquill", m_bSkillgraftEnabled);
    if (m_nEditorSettingsMask & SETTING_VOICECONTROL)
        app.WriteProfileInt(lpszSection, u"ASR", m_bVoiceControl);
    if (const CEditorFrame* const pFrame = GetEditorFrame(); pFrame && (m_nSettingsMask & HLE_SETTINGS_BARS))
        for (const BarSetting& bar : barSettings)
            app.WriteProfileInt(lpszSection, bar.pszEntry, (pFrame->*bar.isVisible)() != FALSE);
    SaveVerifierState(lpszSection);
    CHLEView::SaveSettings(lpszSection);
}

void CEditorView::LoadVerifierState(LPCWSTR pszSection) {
    const auto read = [section = VerifierSection(pszSection)](LPCWSTR pszEntry, int nDefault) {
        return int(AfxGetApp()->GetProfileInt(section, pszEntry, nDefault));
    };
    m_bVerifierEnabled = read(u"Enable", FALSE) != 0;
    m_bVerifierDynamic = read(u"Dynamic", TRUE) != 0;
    m_nVerifierSpan = read(u"DynamicSize", VERIFIER_SPAN_LINE);
    if (m_nVerifierSpan != VERIFIER_SPAN_WORD && m_nVerifierSpan != VERIFIER_SPAN_THREEWORDS)
        m_nVerifierSpan = VERIFIER_SPAN_LINE;
    if (CPopupVer* const pPopup = GetPopupVerifier())
        pPopup->RestoreZoom(read(u"ZoomDynamic", CPopupVer::NO_ZOOM), read(u"ZoomDynamicDir", 0));

    CPopupDlgBar* const pBar = GetVerifierBar();
    if (!pBar)
        return;
    pBar->m_pPopupVer->RestoreZoom(read(u"ZoomDocked", CPopupVer::NO_ZOOM), read(u"ZoomDockedDir", 0));
    if (const int cy = read(u"SizeDockedCY", NOT_STORED); IsBarSize(cy))
        pBar->m_sizeDocked.cy = cy;
    if (const CSize size(read(u"SizeFloatingCX", NOT_STORED), read(u"SizeFloatingCY", NOT_STORED));
        IsBarSize(size.cx) && IsBarSize(size.cy))
        pBar->m_sizeFloating = size;

    const CPoint place(read(u"PosFloatingX", NOT_STORED), read(u"PosFloatingY", NOT_STORED));
    const bool bPlaced = place.x != NOT_STORED && place.y != NOT_STORED;
    const bool bOnScreen = bPlaced && CRect(-MAX_BAR_SIZE, -MAX_BAR_SIZE, HLEGlobals().m_cxVirtualScreen,
                                            HLEGlobals().m_cyVirtualScreen)
                                          .PtInRect(place);
    if (bPlaced && read(u"Floating", FALSE))
        m_pFrame->FloatControlBar(pBar, bOnScreen ? place : CPoint(100, 100), CBRS_ALIGN_TOP);
    else
        m_pFrame->DockControlBar(pBar, AFX_IDW_DOCKBAR_TOP);
    if (bOnScreen)
        pBar->m_pDockContext->m_ptMRUFloatPos = place;
    pBar->Show(IsVerifierBarShown() ? SW_SHOW : SW_HIDE);
    m_pFrame->RecalcLayout(TRUE);
}

// The popup writes its own zoom when it is destroyed.
void CEditorView::SaveVerifierState(LPCWSTR pszSection) {
    const auto write = [section = VerifierSection(pszSection)](LPCWSTR pszEntry, int nValue) {
        AfxGetApp()->WriteProfileInt(section, pszEntry, nValue);
    };
    write(u"Enable", m_bVerifierEnabled);
    write(u"Dynamic", m_bVerifierDynamic);
    write(u"DynamicSize", m_nVerifierSpan);
    if (!GetEditorFrame())
        return;
    const CPopupDlgBar& bar = GetEditorFrame()->GetVerifierBar();
    const CPopupDlgBar::CState state = bar.GetState();
    write(u"Floating", state.bFloating);
    write(u"ZoomDocked", state.nZoom);
    write(u"ZoomDockedDir", state.nZoomDir);
    write(u"SizeDockedCX", bar.m_sizeDocked.cx);
    write(u"SizeDockedCY", bar.m_sizeDocked.cy);
    write(u"SizeFloatingCX", bar.m_sizeFloating.cx);
    write(u"SizeFloatingCY", bar.m_sizeFloating.cy);
    write(u"PosFloatingX", state.ptFloating.x);
    write(u"PosFloatingY", state.ptFloating.y);
}
