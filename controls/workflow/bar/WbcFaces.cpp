// What the user sees of the items: the buttons' faces, their enabling, tool tips and status texts.
#include "controls/workflow/bar/Wbc.h"

#include "frame/control/Platform.h"
#include "platform/gdi/Draw.h"
#include "platform/gdi/Font.h"
#include "platform/user/System.h"

constexpr LogChannel traceChannel = LogChannel::WorkflowBar;

namespace {

constexpr int faceMargin = 5, labelGap = 2;

// Relies on the item buttons' ids being consecutive, from the workflow button to the target
// button.
bool IsItemButton(UINT_PTR id) { return id >= IDC_WORKFLOWBUTTON && id <= IDC_TARGETBUTTON; }

// The window that waits for WM_MOUSELEAVE, if any.
HWND GetTrackedWindow() {
    // TME_QUERY starts nothing; it fills the structure with the tracking that is now in force.
    TRACKMOUSEEVENT tracking{sizeof tracking, TME_QUERY, nullptr, 0};
    return TrackMouseEvent(&tracking) && (tracking.dwFlags & TME_LEAVE) ? tracking.hwndTrack : nullptr;
}

} // namespace

// ---- drawing ----

HRESULT CWbc::OnDraw(ATL_DRAWINFO& di) {
    const NMHDR sender{m_hWnd, UINT_PTR(GetDlgCtrlID()), NM_CUSTOMDRAW};
    // The painting requests take the same way as those of the child controls. The control id 0
    // keeps OnCustomDraw from treating the bar itself as an item button.
    PaintCustom({sender, CDDS_PREPAINT, di.hdcDraw, *di.prcBounds, WBC_IS_BACKGROUND, CDIS_DEFAULT, 0},
                [&](NMCUSTOMDRAW& request) {
                    BOOL handled = TRUE;
                    return OnCustomDraw(0, &request.hdr, handled);
                });
    return S_OK;
}

// The container sees every part as the bar's own, in the bar's coordinates.
LRESULT CWbc::OnCustomDraw(int idCtrl, NMHDR* pHeader, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wbc.OnCustomDraw.");
    // Works on a copy, because the rectangle and header are rewritten below and the sender still
    // needs its own.
    NMCUSTOMDRAW request = *reinterpret_cast<NMCUSTOMDRAW*>(pHeader);
    const bool isItemButton = IsItemButton(UINT_PTR(idCtrl)) && IsItemButton(request.hdr.idFrom);
    const bool isMainPart = request.dwItemSpec >= WBC_IS_BUTTON && request.dwItemSpec <= WBC_IS_MIDDLEBUTTON;
    // Drawn before the container is told and while the rectangle is still in the button's
    // coordinates, so the container can paint over the finished face.
    if (isItemButton && isMainPart && request.dwDrawStage == CDDS_ITEMPOSTPAINT)
        DrawButton(request);

    const HDC hdc = request.hdc;
    COLORREF textColor = GetTextColor(hdc);
    int saved = 0;
    // Moves the request from the child's coordinates to the bar's. For a button at (40, 2), the
    // rectangle (0, 0, 24, 22) becomes (40, 2, 64, 24), and the origin moves to (-40, -2), so that
    // a container drawing at 40 reaches the button's left edge.
    if (request.hdr.hwndFrom != m_hWnd) {
        saved = SaveDC(hdc);
        POINT corner{0, 0};
        ::MapWindowPoints(request.hdr.hwndFrom, m_hWnd, &corner, 1);
        OffsetRect(&request.rc, corner.x, corner.y);
        SetViewportOrgEx(hdc, -corner.x, -corner.y, nullptr);
        request.hdr = {m_hWnd, UINT_PTR(GetDlgCtrlID()), NM_CUSTOMDRAW};
    }
    LRESULT answer =
        GetParent().SendMessage(WM_NOTIFY, request.hdr.idFrom, reinterpret_cast<LPARAM>(&request));
    // A colour set by the container counts only if it answers CDRF_NEWFONT. It is read before
    // RestoreDC, which would lose it, and set again afterwards.
    if (answer & CDRF_NEWFONT)
        textColor = GetTextColor(hdc);
    // Without this flag the button wouldn't send the post-paint stage in which DrawButton does its
    // work.
    if (isItemButton && request.dwDrawStage == CDDS_ITEMPREPAINT)
        answer |= CDRF_NOTIFYPOSTPAINT;
    if (saved)
        RestoreDC(hdc, saved);
    SetTextColor(hdc, textColor);
    return answer;
}

void CWbc::DrawButton(const NMCUSTOMDRAW& part) {
    TRACE_MESSAGE(Detail, "Wbc.DrawButton.");
    const UINT id = UINT(part.hdr.idFrom);
    const CBarButton& button = GetButton(id);
    const WBCITEMDESC& item = GetDesc(button);
    if (item.type == ItemType::None)
        return;
    // The index of the step number: 0 for the source button, counting on by id. The workflow
    // button's id is lower, so its index is negative and it gets no number. In WBC_MODE_1_23 the
    // target button takes 1.
    const int mark = id == IDC_TARGETBUTTON && m_eMode == WBC_MODE_1_23 ? 1 : int(id) - int(IDC_SOURCEBUTTON);
    const bool labelled =
        id == IDC_WORKFLOWBUTTON ? item.type != ItemType::ThreeSteps && !IsRunFace(item.type) : IsCompact();

    const CRect area = part.rc;
    const SIZE picture = ground::onThisScreen(barImageSize), number = ground::onThisScreen(stepMarkSize);
    // An item without a picture takes the width of the number instead, or none. The height is the
    // picture's in each case, so the faces line up.
    const CSize size(item.barImage >= 0 ? picture.cx : mark >= 0 ? number.cx : 0, picture.cy);
    CPoint corner(area.left + (area.Width() - size.cx) / 2, area.top + (area.Height() - size.cy) / 2);
    CRect label = area;
    // The workflow button has its picture on the right, the others on the left. With an area from
    // 0 to 100 and a picture 16 wide, the workflow picture starts at 79 and its label runs from 5
    // to 74. On another button the picture starts at 5 and the label at 23.
    if (labelled && id == IDC_WORKFLOWBUTTON) {
        corner.x = area.right - faceMargin - size.cx;
        label.left += faceMargin;
        label.right = corner.x - faceMargin;
    } else if (labelled) {
        corner.x = area.left + faceMargin;
        label.left = corner.x + size.cx + labelGap;
    }

    const HDC hdc = part.hdc;
    const int saved = SaveDC(hdc);
    IntersectClipRect(hdc, area.left, area.top, area.right, area.bottom);
    if (item.barImage >= 0)
        m_alBarWork.Draw(hdc, item.barImage, corner, button.IsDisabled());
    // The number sits in the lower right corner of the picture. Without a picture it fills the
    // same width by itself.
    if (mark >= 0)
        m_alButton.Draw(hdc, mark, corner + size - CSize(number), button.IsDisabled());
    if (labelled && !label.IsRectEmpty()) {
        SelectObject(hdc, GetStockObject(DEFAULT_GUI_FONT));
        SetBkMode(hdc, TRANSPARENT);
        // When the request carries this mark, the text colour already in the DC is kept.
        if (part.lItemlParam != containerSetTextColor)
            SetTextColor(hdc, GetSysColor(button.IsDisabled() ? COLOR_3DDKSHADOW : COLOR_BTNTEXT));
        DrawText(hdc, GetString(ItemText::PlainLabel, button.GetItem()), -1, &label,
                 DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
    }
    RestoreDC(hdc, saved);
}

// ---- enabling ----

void CWbc::EnableControls() {
    TRACE_MESSAGE(Detail, "Wbc.EnableControls.");
    constexpr UINT none = 0, main = CBarButton::mainPart, all = CBarButton::allParts;
    // The later steps, process and target, share one mask. A mask names the parts to disable,
    // while boxes switches the four boxes together.
    const auto disable = [&](bool boxes, UINT workflow, UINT source, UINT laterSteps) {
        for (UINT id = IDC_WORKFLOWBOX; id <= IDC_TARGETBOX; ++id)
            GetBox(id).EnableWindow(!boxes);
        m_btnWorkflow.SetDisabledParts(workflow);
        GetButton(IDC_SOURCEBUTTON).SetDisabledParts(source);
        GetButton(IDC_PROCESSBUTTON).SetDisabledParts(laterSteps);
        GetButton(IDC_TARGETBUTTON).SetDisabledParts(laterSteps);
    };
    const ItemType face = GetFace();
    // The first condition that holds decides, so the order matters: the last branch may count on
    // an engine, a view and no run face with a document. During a run the workflow button loses
    // just its right part, because its main part is then Stop. Without pages the later steps lose
    // only their main part.
    if (!m_spEngine || !m_spView)
        disable(true, all, all, all);
    else if (!m_spDocument && m_eMode == WBC_MODE_1_23)
        disable(true, all, all, main);
    else if (m_spDocument && (face == ItemType::RunningBuiltIn || face == ItemType::RunningFile))
        disable(true, CBarButton::rightPart, all, all);
    else if (m_spDocument && IsRunFace(face))
        disable(true, all, all, all);
    else
        disable(false, none, none, GetPageCount() > 0 ? none : main);
}

// ---- texts ----

// A button tells of the item that it shows, a box of what it is for.
int CWbc::GetDescribedItem(HWND hChild) {
    // A box is described by a group item: the box that belongs to the third button gets
    // WorkflowGroup + 2. The group types must therefore stand in the order of the button ids. A
    // window that is none of these gives 0.
    for (UINT id = IDC_WORKFLOWBUTTON; id <= IDC_TARGETBUTTON; ++id) {
        if (hChild == GetButton(id))
            return GetButton(id).GetItem();
        if (hChild == GetBox(id + boxIdOffset).GetCombo())
            return GetTemplate(ItemType(int(ItemType::WorkflowGroup) + int(id - IDC_WORKFLOWBUTTON)));
    }
    return 0;
}

// The bar takes no keys, so a press on it leaves the focus to the document. A field there ends its typing.
LRESULT CWbc::LeaveFocus() {
    // The parent is read first because a field may be hidden or destroyed when it loses the focus;
    // the parent then gets the focus in its place.
    const HWND hFocus = GetFocus(), hParent = ::GetParent(hFocus);
    ::SetFocus(nullptr);
    ::SetFocus(::IsWindowVisible(hFocus) ? hFocus : hParent);
    return MA_ACTIVATE;
}

LRESULT CWbc::OnMouseMove(HWND hChild, BOOL& bHandled) {
    bHandled = FALSE;
    // The text is sent once on entering. Further moves stop here until WM_MOUSELEAVE has ended the
    // tracking.
    if (GetTrackedWindow() == hChild)
        return 0;
    TRACKMOUSEEVENT tracking{sizeof tracking, TME_LEAVE, hChild, 0};
    TrackMouseEvent(&tracking);
    Fire_SetMessageString(CComBSTR(GetString(ItemText::Status, GetDescribedItem(hChild))));
    return 0;
}

// Start turns into Stop, and back, while the pointer is on it.
void CWbc::UpdateStatusText() {
    // The first test matters before the button has a window: its null handle would equal the null
    // that stands for no tracking.
    if (m_btnWorkflow && GetTrackedWindow() == m_btnWorkflow)
        Fire_SetMessageString(CComBSTR(GetString(ItemText::Status, m_btnWorkflow.GetItem())));
}

LRESULT CWbc::OnMouseLeave(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wbc.OnMouseLeave.");
    bHandled = FALSE;
    if (!GetDescribedItem(GetTrackedWindow())) // a neighbour may have shown its text already
        Fire_SetMessageString(CComBSTR(u""));
    return 0;
}

LRESULT CWbc::OnNeedText(int idCtrl, NMHDR* pHeader, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wbc.OnNeedText.");
    auto& request = *reinterpret_cast<NMTTDISPINFOW*>(pHeader);
    const HWND hTool = reinterpret_cast<HWND>(request.lParam);
    const int position = GetDescribedItem(hTool);
    // An empty text shows no tip, which is the answer for a tool that isn't described.
    request.szText[0] = 0;
    if (!position)
        return 0;
    // Stays 0 for the workflow button and the boxes. The source button gives WBC_CMD_SOURCE_START,
    // and the next buttons count on from it.
    LONG command = 0;
    for (UINT id = IDC_SOURCEBUTTON; id <= IDC_TARGETBUTTON; ++id)
        if (hTool == GetButton(id))
            command = WBC_CMD_SOURCE_START + LONG(id - IDC_SOURCEBUTTON);
    CComBSTR text(GetString(ItemText::ToolTip, position));
    // The host gets the address of the text and may replace or clear it, so it is tested again
    // before it is copied. A text longer than the tip's buffer is cut.
    Fire_SetToolTip(command, &text.m_str);
    if (text)
        lstrcpyn(request.szText, text, int(std::size(request.szText)));
    return 0;
}

LRESULT CWbc::OnMenuSelect(UINT uMsg, WPARAM item, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wbc.OnMenuSelect.");
    // An item without a text leaves the former message standing.
    if (const CString text = LoadBarString(LOWORD(item)); !text.IsEmpty())
        Fire_SetMessageString(CComBSTR(text));
    return 0;
}

LRESULT CWbc::OnGetDispInfo(int idCtrl, NMHDR* pHeader, BOOL& bHandled) {
    const COMBOBOXEXITEMW& entry = reinterpret_cast<NMCOMBOBOXEXW*>(pHeader)->ceItem;
    // The buffer belongs to the sender and is null when it didn't ask for a text. The entry's
    // lParam holds the item's position.
    if (entry.pszText)
        lstrcpyn(entry.pszText, GetString(ItemText::PlainLabel, int(entry.lParam)), entry.cchTextMax);
    return 0;
}
