#include "controls/workflow/bar/BarButton.h"

#include "frame/control/Platform.h"
#include "platform/gdi/Draw.h"
#include "platform/user/System.h"

#include <algorithm>

int GetBarArrowWidth() { return ground::onThisScreen(15); }

CRect GetRectInParent(const CWindow& window) {
    CRect place;
    window.GetWindowRect(&place);
    window.GetParent().ScreenToClient(&place);
    return place;
}

void PaintWindow(CWindow& window, WPARAM context,
                 const std::function<void(HDC, const CRect& invalid)>& paint) {
    if (context) {
        CRect client;
        window.GetClientRect(&client);
        return paint(reinterpret_cast<HDC>(context), client);
    }
    PAINTSTRUCT painting;
    if (const HDC hdc = window.BeginPaint(&painting)) {
        paint(hdc, painting.rcPaint);
        window.EndPaint(&painting);
    }
}

void PaintCustom(NMCUSTOMDRAW request, const std::function<LRESULT(NMCUSTOMDRAW&)>& notify, UINT edge,
                 UINT sides) {
    const LRESULT answer = notify(request);
    if (!(answer & CDRF_SKIPDEFAULT)) {
        FillRect(request.hdc, &request.rc, GetSysColorBrush(COLOR_BTNFACE));
        if (sides)
            DrawEdge(request.hdc, &request.rc, edge, sides);
    }
    if (answer & CDRF_NEWFONT)
        request.lItemlParam = containerSetTextColor;
    if (answer & CDRF_NOTIFYPOSTPAINT) {
        request.dwDrawStage = (request.dwDrawStage & CDDS_ITEM) | CDDS_POSTPAINT;
        notify(request);
    }
}

// ---- state ----

void CBarButton::SetButtonStyle(UINT style) {
    m_nStyle = style;
    if (m_hWnd)
        Invalidate();
}

void CBarButton::SetItem(int position) {
    m_nItem = position;
    if (m_hWnd)
        Invalidate();
}

void CBarButton::SetDisabledParts(UINT parts) { SetParts(m_nDisabled, parts); }

// The side parts look different when the main part changes.
void CBarButton::SetParts(UINT& state, UINT parts) {
    const UINT changed = std::exchange(state, parts) ^ parts;
    for (const UINT part : {mainPart, leftPart, rightPart})
        if (m_hWnd && (changed & (part | mainPart))) {
            const CRect place = GetPartRect(part);
            InvalidateRect(&place);
        }
}

CRect CBarButton::GetPartRect(UINT part) const {
    CRect client;
    GetClientRect(&client);
    const int right = std::max(0, client.right - (m_nStyle & hasRightPart ? GetBarArrowWidth() : 0));
    const int left = std::min(right, m_nStyle & hasLeftPart ? GetBarArrowWidth() : 0);
    return part == leftPart   ? CRect(0, 0, left, client.bottom)
           : part == mainPart ? CRect(left, 0, right, client.bottom)
                              : CRect(right, 0, client.right, client.bottom);
}

UINT CBarButton::HitTest(CPoint point) const {
    for (const UINT part : {rightPart, leftPart, mainPart})
        if (GetPartRect(part).PtInRect(point))
            return part;
    return 0;
}

// ---- mouse ----

LRESULT CBarButton::OnMouseMove(UINT uMsg, WPARAM wParam, LPARAM point, BOOL& bHandled) {
    const UINT part = HitTest({GET_X_LPARAM(point), GET_Y_LPARAM(point)});
    TRACKMOUSEEVENT tracking{sizeof tracking, TME_LEAVE, m_hWnd, 0};
    if (part && !m_nHot && !m_nPressed && !TrackMouseEvent(&tracking))
        return 0;
    // The main part stands for the whole button; a side part is hot by itself.
    const UINT covered = part == mainPart ? allParts : part;
    if (part && (m_nPressed & mainPart))
        SetParts(m_nHot, allParts);
    else
        SetParts(m_nHot, (m_nDisabled & part) || (m_nPressed & ~part) ? 0 : covered);
    return 0;
}

LRESULT CBarButton::OnMouseLeave(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    SetParts(m_nHot, 0);
    return 0;
}

LRESULT CBarButton::OnLButtonDown(UINT uMsg, WPARAM keys, LPARAM point, BOOL& bHandled) {
    SetParts(m_nPressed, 0);
    OnMouseMove(uMsg, keys, point, bHandled); // the part may have been enabled or disabled under the pointer
    SetParts(m_nPressed, m_nHot);
    if (m_nPressed)
        SetCapture();
    return 0;
}

LRESULT CBarButton::OnLButtonUp(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    if (GetCapture() != m_hWnd)
        return 0;
    if (const UINT clicked = m_nHot & m_nPressed) {
        const WORD code = clicked & mainPart ? mainClicked : clicked & rightPart ? rightClicked : leftClicked;
        PostMessage(WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(), code), reinterpret_cast<LPARAM>(m_hWnd));
    }
    SetParts(m_nPressed, 0);
    ReleaseCapture();
    return 0;
}

LRESULT CBarButton::OnCaptureChanged(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    SetParts(m_nPressed, 0);
    return 0;
}

// ---- painting ----

LRESULT CBarButton::OnPaint(UINT uMsg, WPARAM context, LPARAM lParam, BOOL& bHandled) {
    PaintWindow(*this, context, [&](HDC hdc, const CRect& invalid) {
        for (const UINT part : {rightPart, leftPart, mainPart})
            if (!(GetPartRect(part) & invalid).IsRectEmpty())
                part == mainPart ? DrawMainPart(hdc) : DrawSidePart(hdc, part);
    });
    return 0;
}

void CBarButton::DrawMainPart(HDC hdc) {
    const bool left = m_nStyle & hasLeftPart, right = m_nStyle & hasRightPart;
    const LONG spec = left && right            ? WBC_IS_MIDDLEBUTTON
                      : left                   ? WBC_IS_RIGHTBUTTON
                      : right                  ? WBC_IS_LEFTBUTTON
                      : m_nStyle & arrowButton ? GetArrowSpec(mainPart, WBC_IS_ARROWLEFT)
                                               : WBC_IS_BUTTON;
    const UINT state = IsDisabled()                     ? CDIS_DISABLED
                       : m_nHot & m_nPressed & mainPart ? CDIS_CHECKED
                       : m_nHot & mainPart              ? CDIS_HOT
                                                        : CDIS_DEFAULT;
    DrawPart(hdc, mainPart, spec, state, BF_RECT & ~(left ? BF_LEFT : 0) & ~(right ? BF_RIGHT : 0));
}

// CDIS_DISABLED also tells that a click would not go to this part, since the main part has the pointer.
void CBarButton::DrawSidePart(HDC hdc, UINT part) {
    UINT state = m_nHot & m_nPressed & part ? CDIS_CHECKED : m_nHot & part ? CDIS_HOT : CDIS_DEFAULT;
    if ((m_nDisabled & part) || ((m_nHot | m_nPressed) & mainPart))
        state |= CDIS_DISABLED;
    if (m_nHot == part)
        DrawPart(hdc, part, GetArrowSpec(part, WBC_IS_ARROWLEFT), state, BF_RECT);
    else if (part == leftPart)
        DrawPart(hdc, part, GetArrowSpec(part, WBC_IS_LEFTARROWLEFT), state, BF_RECT & ~BF_RIGHT);
    else
        DrawPart(hdc, part, GetArrowSpec(part, WBC_IS_RIGHTARROWLEFT), state, BF_RECT & ~BF_LEFT);
}

void CBarButton::DrawPart(HDC hdc, UINT part, LONG spec, UINT state, UINT sides) {
    const UINT_PTR id = UINT_PTR(GetDlgCtrlID());
    const UINT edge = state & CDIS_CHECKED ? EDGE_SUNKEN : state & CDIS_HOT ? EDGE_RAISED : EDGE_ETCHED;
    PaintCustom(
        {{m_hWnd, id, NM_CUSTOMDRAW}, CDDS_ITEMPREPAINT, hdc, GetPartRect(part), DWORD_PTR(spec), state, 0},
        [&](NMCUSTOMDRAW& request) { return SendMessage(WM_NOTIFY, id, reinterpret_cast<LPARAM>(&request)); },
        edge, sides);
}

LONG CBarButton::GetArrowSpec(UINT part, WBCITEMSPEC pointingLeft) const {
    LONG spec = pointingLeft;
    for (const UINT direction : {arrowLeft, arrowRight, arrowUp, arrowDown}) {
        if (m_nStyle & direction * part)
            return spec;
        ++spec;
    }
    return WBC_IS_BACKGROUND;
}
