// Tool bars that open from a button of another one. Pressing that button shows the bar as a popup; the user
// who drags the popup away by its title tears it off: it floats, or docks at an edge of the frame, until it
// is brought back. The button stays; while its bar is away it shows and hides it.
#pragma once

#include "toolkit/docking/Skinned.h"

class CTearOffToolBar : public CSkinnedToolBar {
    DECLARE_DYNAMIC(CTearOffToolBar)
public:
    ~CTearOffToolBar() override { DestroyWindow(); }

    void EnableDocking(DWORD sides); // CBRS_ALIGN_

    // Wherever the bar lies. One that lies in its button comes and goes with the button.
    void ShowBar(BOOL show);
    BOOL IsVisible() const;
    BOOL CanShowBar() const; // it has buttons, and the bar that holds it is shown

    // Gives `bar` a button before the item `index` of this one. A bar that the user has torn off stays where
    // it is.
    void DockControlBar(CTearOffToolBar* bar, int index);
    void UndockControlBar(); // takes this bar's button away
    // The command whose texts are those of the button.
    virtual UINT GetButtonID() const { return UINT(GetDlgCtrlID()); }

    // The user's actions: return `bar` to its button here, tear this bar off, open its popup.
    virtual void DockControlBar(CTearOffToolBar* bar, RECT place);
    virtual void FloatControlBar(CPoint point, DWORD style);
    virtual void ShowPopup(CPoint point, BOOL show);

    void OnUpdateCmdUI(CFrameWnd* target, BOOL disableWithoutHandler) override;
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

protected:
    afx_msg void OnDestroy();
    afx_msg void OnLButtonDown(UINT flags, CPoint point);
    afx_msg void OnLButtonDblClk(UINT flags, CPoint point);
    afx_msg void OnPaint();
    afx_msg void OnUpdateButton(CCmdUI* item);
    DECLARE_MESSAGE_MAP()

private:
    friend class CTearOffDockContext;
    friend class CTearOffFrameWnd;

    // ---- buttons of this bar that open others ----
    CTearOffToolBar* BarOf(int item) const; // null for a command
    int ItemOf(const CTearOffToolBar* bar) const;
    int ItemAt(CPoint point) const;
    CRect ItemOnScreen(int item) const;
    bool PressItem(CPoint point); // whether it opens a bar
    void ShowStateOf(const CTearOffToolBar* bar);

    // ---- the button that opens this bar ----
    bool IsInButton() const { return m_pHolder && !m_bTornOff; }
    bool IsButtonShown() const;
    void ReturnToButton();
    struct Face {
        HIMAGELIST images;
        int index;
    };
    Face GetFace() const; // the picture of the command that is on, or was chosen last
    void SetLastCommand(UINT id);

    void RunPopup(const CRect& button);
    bool FollowPopup(const MSG& message);

    CTearOffToolBar* m_pHolder = nullptr; // the bar with the button
    bool m_bButtonHidden = false;         // also when the button is recreated
    bool m_bTornOff = false;              // by the user
    bool m_bPopup = false;                // open just now
    UINT m_nChosen = 0;                   // in the popup
    UINT m_nLastCommand = 0;
};
