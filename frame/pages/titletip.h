// Two small windows that lists of pages show beside the pointer: the picture of a page, and a few lines of
// text. Both draw once, right after they are shown, and forward mouse messages to the window underneath.
#pragma once

#include "platform/mfc/Wnd.h"
#include "toolkit/framework/Document.h"

// What both tips have in common: a popup without an owner that never takes the focus, and is hidden by the
// first key or click.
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
    // Forwards a mouse message to the window under the pointer; if that is the tip itself, to its parent.
    MouseMessage PassOn(UINT message, WPARAM keys, CPoint point) const;
    virtual void OnClick(const MouseMessage& click) { click.Post(); }
    afx_msg int OnMouseActivate(CWnd* desktop, UINT hit, UINT message);
    // For programs whose message loop doesn't ask PreTranslateMessage.
    afx_msg LRESULT OnButtonDown(WPARAM keys, LPARAM point);
    afx_msg LRESULT OnMouseWheel(WPARAM wParam, LPARAM lParam); // scrolls the list
    void TakeClick(UINT message, WPARAM keys, LPARAM point);
    DECLARE_MESSAGE_MAP()

    CWnd* m_pParentWnd = nullptr; // the list
};

class CTitleTip : public CTipWnd {
public:
    CTitleTip();
    ~CTitleTip() override;

    virtual BOOL Create(CWnd* pParentWnd);
    // Shows the tip beside `rectTitle`, which is in the parent's client coordinates. The tip stays until the
    // pointer leaves that rectangle; meanwhile further calls do nothing.
    void ShowImage(HM::IP<HM::IDocument> pIDocument, CRect rectTitle, int nPagePosition);
    // For the list, when it receives a key or scrolls, or its rows change.
    void Hide() override;
    // The system counts the clicks on each window apart. When the first click of two was the tip's, which
    // passed it on, the list asks at each press whether that makes it a double click.
    bool IsSecondClick(CPoint onScreen);

protected:
    afx_msg void OnMouseMove(UINT keys, CPoint point);
    afx_msg void OnCaptureChanged(CWnd* window);
    DECLARE_MESSAGE_MAP()

private:
    void OnClick(const MouseMessage& click) override;

    CRect m_rectTitle; // in the tip's client area
    struct {
        int nPresses = 2; // that the list has seen since: the first is the one passed on
        LONG nTime = 0;
        CPoint place;
    } m_passedOn;
};

class CImageToolTip : public CTipWnd {
public:
    CImageToolTip();
    ~CImageToolTip() override;

    virtual BOOL Create(CWnd* pParentWnd);
    // Lines are separated by "\n". The tip is hidden when the pointer leaves its surroundings, at the latest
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
