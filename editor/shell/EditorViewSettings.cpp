// What the editor remembers for each user, beyond the settings of the editing view.
#include "editor/shell/EditorView.h"

#include "editor/shell/EditWithDlg.h"
#include "editor/shell/EditorFrame.h"
#include "platform/mfc/App.h"
#include "toolkit/support/AppUtils.h"

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// One row serves both directions: LoadSettings reads pszEntry and passes the value to show, and
// SaveSettings writes what isVisible returns. A new row is therefore loaded and saved without
// further code. pszEntry is the key of the stored value, so a changed name loses what users have
// stored under the old one.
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

} // namespace

void CEditorView::LoadSettings(LPCTSTR lpszSection) {
    TRACE_SCOPE("EditorView.LoadSettings");
    CWinApp& app = *AfxGetApp();
    m_strImageEditorPath = app.GetProfileString(lpszSection, u"ImageEditorPath");
    m_strImageEditorName = app.GetProfileString(lpszSection, u"ImageEditorName");
    // An empty path replaces the name too, even if one was stored, so that the two always describe
    // the same program.
    if (m_strImageEditorPath.IsEmpty()) {
        m_strImageEditorPath = CEditWithDlg::GetDefaultAppPath();
        m_strImageEditorName = CAppUtils::GetFriendlyAppName(m_strImageEditorPath);
    }
    // If the bit is not in the mask, the member keeps its value and SaveSettings leaves the entry
    // alone. The entry name must be the same in both methods.
    if (m_nEditorSettingsMask & SETTING_SKILLGRAFT)
        m_bSkillgraftEnabled = int(app.GetProfileInt(lpszSection, u"Mendquill", TRUE));
    if (m_nEditorSettingsMask & SETTING_VOICECONTROL)
        m_bVoiceControl = int(app.GetProfileInt(lpszSection, u"ASR", FALSE));
    // The bars belong to the frame, so without one their entries are neither applied nor, in
    // SaveSettings, overwritten. If ShowCharMap is missing, its default TRUE shows that bar; the
    // other two start hidden.
    if (CEditorFrame* const pFrame = GetEditorFrame(); pFrame && (m_nSettingsMask & HLE_SETTINGS_BARS))
        for (const BarSetting& bar : barSettings)
            (pFrame->*bar.show)(app.GetProfileInt(lpszSection, bar.pszEntry, bar.bDefault) != 0);
    m_verifier.LoadVerifierState(lpszSection);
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
    // The comparison with FALSE stores 0 or 1, whatever nonzero value a frame method returns.
    if (const CEditorFrame* const pFrame = GetEditorFrame(); pFrame && (m_nSettingsMask & HLE_SETTINGS_BARS))
        for (const BarSetting& bar : barSettings)
            app.WriteProfileInt(lpszSection, bar.pszEntry, (pFrame->*bar.isVisible)() != FALSE);
    m_verifier.SaveVerifierState(lpszSection);
    CHLEView::SaveSettings(lpszSection);
}
