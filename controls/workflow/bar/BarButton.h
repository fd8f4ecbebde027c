// A button of up to three parts: a main one, and narrow ones left and right of it. It sends its clicks
// (WM_COMMAND) and custom-draw notifications to itself, where its owner's subclass takes them.
#pragma once

#include "controls/workflow/bar/BarItems.h"
#include "platform/atl/Window.h"
#include "platform/mfc/Graphics.h"
#include "platform/widgets/Notify.h"

#include <functional>

// Measures of the bar, in pixels; the first grows on a fine screen.
inline constexpr int barButtonHeight = 32, barGap = 5, widestBarButton = 4096;
int GetBarArrowWidth();

CRect GetRectInParent(const CWindow& window);

// Handles WM_PAINT, which may bring a context.
void PaintWindow(CWindow& window, WPARAM context,
                 const std::function<void(HDC, const CRect& invalid)>& paint);
// Fills the area with the button face and draws the edge, unless `notify` answers that it has painted.
void PaintCustom(NMCUSTOMDRAW request, const std::function<LRESULT(NMCUSTOMDRAW&)>& notify, UINT edge = 0,
                 UINT sides = 0);
inline constexpr LPARAM containerSetTextColor = -1; // in lItemlParam, after an answer of CDRF_NEWFONT

class CBarButton : public CWindowImpl<CBarButton> {
public:
    // Parts, as bits. The state has one such group each for disabled, hot and pressed parts.
    static constexpr UINT mainPart = 1, leftPart = 2, rightPart = 4, allParts = 7;
    // Styles. An arrow's direction is one of the four bits below times its part.
    static constexpr UINT itemButton = 1, arrowButton = 2, hasLeftPart = 4, hasRightPart = 8;
    static constexpr UINT arrowLeft = 0x100, arrowRight = 0x1000, arrowUp = 0x10000, arrowDown = 0x100000;
    static constexpr UINT dropDownPart = hasRightPart | arrowDown * rightPart;
    // Notification codes of a click.
    enum : WORD { mainClicked = 0, rightClicked = 0x4000, leftClicked = 0x8000 };

    explicit CBarButton(UINT style = itemButton) : m_nStyle(style) {}

    void SetButtonStyle(UINT style);
    int GetItem() const { return m_nItem; }
    void SetItem(int position);
    bool IsDisabled() const { return m_nDisabled & mainPart; }
    void SetDisabledParts(UINT parts);

    DECLARE_WND_CLASS(u"BarButton")

    BEGIN_MSG_MAP(CBarButton)
    MESSAGE_HANDLER(WM_PAINT, OnPaint)
    ATL_MAP_ROW(uMsg == WM_ERASEBKGND, TRUE)
    MESSAGE_HANDLER(WM_MOUSEMOVE, OnMouseMove)
    MESSAGE_HANDLER(WM_MOUSELEAVE, OnMouseLeave)
    MESSAGE_HANDLER(WM_LBUTTONDOWN, OnLButtonDown)
    MESSAGE_HANDLER(WM_LBUTTONUP, OnLButtonUp)
    MESSAGE_HANDLER(WM_CAPTURECHANGED, OnCaptureChanged)
    END_MSG_MAP()

private:
    LRESULT OnPaint(UINT uMsg, WPARAM context, LPARAM lParam, BOOL& bHandled);
    LRESULT OnMouseMove(UINT uMsg, WPARAM wParam, LPARAM point, BOOL& bHandled);
    LRESULT OnMouseLeave(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnLButtonDown(UINT uMsg, WPARAM wParam, LPARAM point, BOOL& bHandled);
    LRESULT OnLButtonUp(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnCaptureChanged(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    void OnFinalMessage(HWND hWnd) override { m_nHot = m_nPressed = 0; }

    CRect GetPartRect(UINT part) const;
    UINT HitTest(CPoint point) const;
    void SetParts(UINT& state, UINT parts); // repaints those that change

    void DrawMainPart(HDC hdc);
    void DrawSidePart(HDC hdc, UINT part);
    void DrawPart(HDC hdc, UINT part, LONG spec, UINT state, UINT sides);
    LONG GetArrowSpec(UINT part, WBCITEMSPEC pointingLeft) const;

    UINT m_nStyle;
    UINT m_nDisabled = 0, m_nHot = 0, m_nPressed = 0;
    int m_nItem = 0; // the position of its description
};
