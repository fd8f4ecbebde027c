// Decides when the verifier is shown, in which form and with what: as a popup above the caret ("dynamic"), or
// in a bar of the frame. A change of the selection only asks for an update; the idle pass does it.
#pragma once

#include "editor/shell/verifier/VerifierSelection.h"

#include <optional>

class CEditorView;
class CPopupDlgBar;
class CPopupVer;
class CWnd;

class CVerifierDriver {
public:
    explicit CVerifierDriver(CEditorView& view) : m_view(view) {}

    bool CreateVerifier();
    void FinalDestroyVerifier();
    CPopupVer* GetVerifier() const; // the popup, or the one in the bar; may be null

    // ---- the user's settings (VerifierSettings.cpp) ----

    void LoadVerifierState(LPCWSTR pszSection);
    void SaveVerifierState(LPCWSTR pszSection) const;

    // ---- on and off ----

    bool IsAllowed() const { return m_bVerifierAllowed; }
    bool IsOn() const { return m_bVerifierEnabled; }
    bool IsDynamic() const { return m_bVerifierDynamic; }
    bool IsVerifierBarShown() const { return m_bVerifierEnabled && !m_bVerifierDynamic; }
    bool IsOnRequest() const { return m_bVerifierOnRequest; }
    bool CanToggle() const;

    void Toggle();
    void Close();
    void ShowVerifier(BOOL bShow);
    void EnableVerifier(BOOL bEnable);
    void ShowVerifierBar(BOOL bShow);
    // F8, while it is held, hides a verifier that is shown and shows one that is not.
    void ShowOrHideVerifier(BOOL bShow);

    // ---- the commands of its tool bar ----

    struct CCommandState {
        bool bEnabled = false;
        std::optional<bool> checked; // nothing: the command has no check mark
    };
    CCommandState QueryUpdatePopupVerifierCommands(UINT nID) const;
    void RunCommand(UINT nID);

    // ---- what happens in the view ----

    void OnPageOpened();
    void OnPageClosed();
    void OnSelectionChanged() { m_bVerifierUpdatePending = TRUE; }
    void OnWordSelected();
    void OnEscapePressed();
    void OnSetFocus();
    void OnKillFocus(const CWnd* pNewWnd);
    void OnViewMoved(); // or resized
    void OnIdle();

private:
    CPopupVer* GetPopupVerifier() const;
    CPopupDlgBar* GetVerifierBar() const;
    void ShowVerifierBarWindow(int nShow);
    void SetVerifierHasPage(BOOL bHasPage);      // the docked one
    void DestroyVerifier(BOOL bDisableVerifier); // hides it; TRUE also switches it off
    void MakeVerifierDockable();
    void MakeVerifierDynamic();
    void UpdatePopupVerifier(); // switches it neither on nor off
    void FollowText();

    CEditorView& m_view;
    HWND m_hPopupVerWnd = nullptr; // its object lives and dies with it
    BOOL m_bVerifierAllowed = TRUE;
    BOOL m_bVerifierEnabled = FALSE;   // it follows the caret
    BOOL m_bVerifierDynamic = TRUE;    // as a popup, not in the bar
    BOOL m_bVerifierOnRequest = FALSE; // F8 is held
    BOOL m_bVerifierUpdatePending = FALSE;
    int m_nVerifierSpan = VERIFIER_SPAN_LINE;
    CRect m_rcAnchorLetter;         // where it was when the popup was placed
    BOOL m_bWordOutOfSight = FALSE; // the popup comes back with it
};
