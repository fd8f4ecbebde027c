// Two small windows that lists of pages show beside the pointer: the picture of a page, and a few lines of
// text. Both draw once, right after they are shown, and hand the mouse on to whatever lies under it.
#pragma once

#include "platform/mfc/Wnd.h"
#include "toolkit/framework/Document.h"

// What both tips have in common: a popup without an owner that never takes the focus, and goes at the first
// key or click.
class CTipWnd : public CWnd {
public:
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    struct MouseMessage {
        HWND target;
        UINT message;
        WPARAM wParam;
        LPARAM lParam;
        bool overTip;
        void Post() const { ::PostMessageW(target, message, wParam, lParam); }
    };

    BOOL CreateTip(LPCWSTR className, CWnd* parent, LPCSTR method);
    void ShowAt(const CRect& place);
    virtual void Hide() { ShowWindow(SW_HIDE); }
    // A mouse message as the window under the pointer would get it; for the tip itself its parent stands in.
    MouseMessage PassOn(UINT message, WPARAM keys, CPoint point) const;
    virtual void OnClick(const MouseMessage& click) { click.Post(); }
    // For programs whose message loop doesn't ask PreTranslateMessage.
    afx_msg LRESULT OnButtonDown(WPARAM keys, LPARAM point);
    void TakeClick(UINT message, WPARAM keys, LPARAM point);
    DECLARE_MESSAGE_MAP()

    CWnd* m_pParentWnd = nullptr; // the list
};

class CTitleTip : public CTipWnd {
public:
    CTitleTip();
    ~CTitleTip() override;

    virtual BOOL Create(CWnd* pParentWnd);
    // Beside `rectTitle`, which like the parent's other points counts in its client area. The tip stays until
    // the pointer leaves that rectangle; meanwhile further calls do nothing.
    void ShowImage(HM::IP<HM::IDocument> pIDocument, CRect rectTitle, int nPagePosition);

protected:
    afx_msg void OnMouseMove(UINT keys, CPoint point);
    afx_msg void OnCaptureChanged(CWnd* window);
    DECLARE_MESSAGE_MAP()

private:
    void Hide() override;

    CRect m_rectTitle; // in the tip's client area
};

class CImageToolTip : public CTipWnd {
public:
    CImageToolTip();
    ~CImageToolTip() override;

    virtual BOOL Create(CWnd* pParentWnd);
    // Lines are parted by "\n". The tip goes when the pointer leaves its surroundings, at the latest
    // after 6.5 seconds; while it is shown further calls do nothing.
    void ShowText(CPoint ptTitle, LPCWSTR lpszTitleText);
    void HideTooltip();
    void StartTooltipDurationTimer();
    void KillTooltipDurationTimer();

protected:
    afx_msg void OnMouseMove(UINT keys, CPoint point);
    afx_msg void OnTimer(UINT_PTR nIDEvent);
    DECLARE_MESSAGE_MAP()

private:
    void OnClick(const MouseMessage& click) override;
    void DrawLines(CFont* font, const CString& text, CRect& area, UINT format);

    CRect m_rectHover; // in the tip's client area
    UINT_PTR m_nTimerID = 0;
    int m_nTimerTicks = 0;
};
