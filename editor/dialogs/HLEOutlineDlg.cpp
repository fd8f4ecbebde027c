/*
 * Shows the outline of a document as a tree whose parts can be moved with the mouse or by cutting
 * and pasting with the keyboard. FillTree obtains the outline manager, and the tree items point to
 * its nodes until the dialog's destructor releases it. Both ways of moving end in
 * CHLEOutlineTree::Move, which asks CanMove, has the dialog change the document through
 * m_moveNode, and only after success rebuilds the branch at its new place in the tree.
 */
#include "editor/dialogs/HLEOutlineDlg.h"

#include "editor/dialogs/ResourceIds.h"
#include "editor/view/HLEView.h"
#include "frame/control/Platform.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/mfc/App.h"
#include "platform/user/System.h"
#include "toolkit/engine/LLENodes.h"
#include "toolkit/support/PixelUtils.h"

namespace {

constexpr DWORD noTopics[] = {0, 0};
constexpr COLORREF transparent = RGB(0, 128, 128);
constexpr int imageSize = 16; // on a screen of 96 dpi

int GetSmallestSize() { return ground::onThisScreen(200); }

CString GetKindText(const LLEOutlineNode& node) {
    CString strText;
    // The string resources must follow the order of the node kinds. The one loaded is a format
    // that receives the node's number.
    strText.Format(UINT(IDS_OUTLINE_KIND_FIRST + node.kind), node.number);
    return strText;
}

_LS_OBJID GetOpenPage(const LLEDocument& document) {
    return document.GetPageID(document.GetOpenedPageIndex());
}

} // namespace

// ---- the tree ----

BEGIN_MESSAGE_MAP(CHLEOutlineTree, CTreeCtrl)
ON_NOTIFY_REFLECT(TVN_BEGINDRAG, &CHLEOutlineTree::OnBeginDrag)
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONUP()
ON_WM_CAPTURECHANGED()
ON_WM_KEYDOWN()
END_MESSAGE_MAP()

void CHLEOutlineTree::PreSubclassWindow() { EnableToolTips(); }

HTREEITEM CHLEOutlineTree::AddNode(LLEOutlineNode* pNode, HTREEITEM hParent, HTREEITEM hAfter) {
    CString strText = pNode->text;
    strText.Replace(u'\t', u' ');
    // Trim works in place, so the text shown is the trimmed one; if nothing is left of it, kind
    // and number stand in. The kind is also the image index, which ties the order of the pictures
    // to that of the kinds.
    const HTREEITEM hItem = InsertItem(strText.Trim().IsEmpty() ? GetKindText(*pNode) : strText, pNode->kind,
                                       pNode->kind, hParent, hAfter);
    SetItemData(hItem, reinterpret_cast<DWORD_PTR>(pNode));
    return hItem;
}

// A null item gives a null node, so callers can pass on the result of HitTest unchecked.
LLEOutlineNode* CHLEOutlineTree::GetNode(HTREEITEM hItem) const {
    return hItem ? reinterpret_cast<LLEOutlineNode*>(GetItemData(hItem)) : nullptr;
}

INT_PTR CHLEOutlineTree::OnToolHitTest(CPoint point, TOOLINFO* pInfo) const {
    const HTREEITEM hItem = HitTest(point);
    CRect text;
    if (!GetNode(hItem) || !GetItemRect(hItem, &text, TRUE) || !text.PtInRect(point))
        return -1;
    if (pInfo) {
        pInfo->hwnd = m_hWnd;
        pInfo->uId = reinterpret_cast<UINT_PTR>(hItem);
        pInfo->rect = text;
        // MFC releases this text with free, so it has to be a copy from the C heap.
        pInfo->lpszText = _wcsdup(GetKindText(*GetNode(hItem)));
    }
    // With the item as the result, MFC sees a new tool on each row and changes the tip.
    return reinterpret_cast<INT_PTR>(hItem);
}

BOOL CHLEOutlineTree::PreTranslateMessage(MSG* pMessage) {
    // Caught before the dialog sees it, so that Escape ends the drag and doesn't close the dialog.
    if (m_hDragged && pMessage->message == WM_KEYDOWN && pMessage->wParam == VK_ESCAPE) {
        EndDrag();
        return TRUE;
    }
    return CTreeCtrl::PreTranslateMessage(pMessage);
}

// ---- moving ----

HTREEITEM CHLEOutlineTree::GetElementAbove(HTREEITEM hItem) const {
    // Starts at the parent, so an element isn't its own answer. Items outside any element give
    // null and therefore count as being in the same place.
    do
        hItem = GetParentItem(hItem);
    while (hItem && GetNode(hItem)->kind != LLEOutlineNode::Element);
    return hItem;
}

// An element changes places with elements; anything else stays within its element.
bool CHLEOutlineTree::CanMove(HTREEITEM hMoved, HTREEITEM hTarget) const {
    if (!GetNode(hMoved) || !GetNode(hTarget))
        return false;
    // Climbing from the target finds out whether it is the moved item itself or lies inside its
    // branch; neither can be a destination.
    for (HTREEITEM hAbove = hTarget; hAbove; hAbove = GetParentItem(hAbove))
        if (hAbove == hMoved)
            return false;
    if (GetNode(hMoved)->kind == LLEOutlineNode::Element)
        return GetNode(hTarget)->kind == LLEOutlineNode::Element;
    return GetElementAbove(hMoved) == GetElementAbove(hTarget);
}

// Upwards the item lands before its target, downwards after it.
void CHLEOutlineTree::Move(HTREEITEM hMoved, HTREEITEM hTarget) {
    // The mark goes even if the move is then refused, so each cut serves for one attempt. It also
    // has to go before DeleteItem, or m_hCut would name a deleted item.
    MarkCut(nullptr);
    if (!CanMove(hMoved, hTarget))
        return;
    bool bBefore = false;
    // If the moved item is found among the siblings after the target, it moves upwards. With A, B,
    // C, dropping C on A gives C, A, B, and dropping A on C gives B, C, A. An item under another
    // parent isn't found and lands after the target.
    for (HTREEITEM hBelow = hTarget; hBelow && !bBefore; hBelow = GetNextSiblingItem(hBelow))
        bBefore = hBelow == hMoved;
    // The document is changed first, so a refusal leaves the tree as it was. The window is tested
    // because it may be gone once the command has run.
    if (!m_moveNode(GetNode(hMoved), GetNode(hTarget), bBefore) || !m_hWnd)
        return;
    // Both can be null: a target at the top level has no parent, and a first child has no sibling
    // before it. TVI_ROOT and TVI_FIRST then take their place.
    const HTREEITEM hParent = GetParentItem(hTarget),
                    hAfter = bBefore ? GetPrevSiblingItem(hTarget) : hTarget;
    // A tree control can't move an item, so the branch is built anew and the old one deleted. Old
    // and new items point to the same nodes, which must therefore outlast the command.
    const HTREEITEM hCopy = CopyBranch(hMoved, hParent ? hParent : TVI_ROOT, hAfter ? hAfter : TVI_FIRST);
    DeleteItem(hMoved);
    SelectItem(hCopy);
}

HTREEITEM CHLEOutlineTree::CopyBranch(HTREEITEM hItem, HTREEITEM hParent, HTREEITEM hAfter) {
    const HTREEITEM hCopy = AddNode(GetNode(hItem), hParent, hAfter);
    for (HTREEITEM hChild = GetChildItem(hItem); hChild; hChild = GetNextSiblingItem(hChild))
        CopyBranch(hChild, hCopy, TVI_LAST);
    // Comes after the children, because an item without any can't be expanded.
    if (GetItemState(hItem, TVIS_EXPANDED) & TVIS_EXPANDED)
        Expand(hCopy, TVE_EXPAND);
    return hCopy;
}

void CHLEOutlineTree::MarkCut(HTREEITEM hItem) {
    if (m_hCut)
        SetItemState(m_hCut, 0, TVIS_CUT);
    if ((m_hCut = hItem))
        SetItemState(m_hCut, TVIS_CUT, TVIS_CUT);
}

void CHLEOutlineTree::OnKeyDown(UINT nKey, UINT nRepeat, UINT nFlags) {
    const bool bControl = GetKeyState(VK_CONTROL) < 0;
    // Delete, like Ctrl+X, only marks the item; nothing is removed until it is pasted. Pasting
    // without a marked item passes null to Move, where CanMove refuses it.
    if (!m_hDragged && (nKey == VK_DELETE || (bControl && nKey == 'X')))
        MarkCut(GetSelectedItem());
    else if (!m_hDragged && (nKey == VK_INSERT || (bControl && nKey == 'V')))
        Move(m_hCut, GetSelectedItem());
    CTreeCtrl::OnKeyDown(nKey, nRepeat, nFlags);
}

// ---- dragging ----

void CHLEOutlineTree::CreateDragImage(HTREEITEM hItem) {
    // Transparent. The soft edges of an enlarged picture take on some of it, so it is nearly white.
    constexpr COLORREF around = RGB(255, 255, 254);
    CRect text;
    GetItemRect(hItem, &text, TRUE);
    const int nImage = ground::onThisScreen(imageSize), nLabel = nImage + ground::onThisScreen(2);
    // At 96 dpi a text of 80 by 18 pixels gives a bitmap of 98 by 18: 16 for the picture, 2 for
    // the gap and 80 for the text.
    const CSize size(nLabel + text.Width(), std::max(text.Height(), nImage));
    CClientDC window(this);
    CBitmap bitmap;
    bitmap.CreateCompatibleBitmap(&window, size.cx, size.cy);
    {
        // The block ends the DC before the image list reads the bitmap, which must not be selected
        // in a DC at that time.
        CDC dc;
        dc.CreateCompatibleDC(&window);
        const CSaveClipRgn saved(&dc);
        dc.SelectObject(&bitmap);
        dc.SelectObject(GetFont());
        dc.FillSolidRect(0, 0, nLabel, size.cy, around);
        GetImageList(TVSIL_NORMAL)
            ->Draw(&dc, GetNode(hItem)->kind, CPoint(0, (size.cy - nImage) / 2),
                   ILD_TRANSPARENT | ILD_DPISCALE);
        // Smoothed letters need a real background.
        CRect label(nLabel, 0, size.cx, size.cy);
        dc.FillSolidRect(label, GetSysColor(COLOR_WINDOW));
        dc.SetTextColor(GetSysColor(COLOR_GRAYTEXT));
        dc.DrawText(GetItemText(hItem), label, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    }
    m_dragImage.Create(size.cx, size.cy, ILC_COLOR32 | ILC_MASK, 1, 0);
    // Pixels in the colour given here become transparent. A white label background differs from it
    // in the blue part and stays visible.
    m_dragImage.Add(&bitmap, around);
}

void CHLEOutlineTree::OnBeginDrag(NMHDR* pHeader, LRESULT*) {
    const auto& drag = *reinterpret_cast<const NMTREEVIEW*>(pHeader);
    if (m_hDragged || !GetNode(drag.itemNew.hItem))
        return;
    // Comes before m_hDragged is set, so that a change of capture caused by this call finds no
    // drag to end.
    SetCapture();
    m_hDragged = drag.itemNew.hItem;
    CreateDragImage(m_hDragged);
    CPoint point = drag.ptDrag;
    ClientToScreen(&point);
    m_dragImage.BeginDrag(0, CPoint(0, 0));
    // Without a window the drag image works in screen coordinates, hence the conversions here and
    // in OnMouseMove.
    CImageList::DragEnter(nullptr, point);
}

void CHLEOutlineTree::OnMouseMove(UINT nFlags, CPoint point) {
    if (!m_hDragged)
        return CTreeCtrl::OnMouseMove(nFlags, point);
    const HTREEITEM hTarget = HitTest(point);
    const bool bAllowed = CanMove(m_hDragged, hTarget);
    SetCursor(LoadCursor(nullptr, bAllowed ? IDC_ARROW : IDC_NO));
    ClientToScreen(&point);
    CImageList::DragMove(point);
    // The image and the cursor follow every movement, but the tree is repainted only when another
    // item is reached.
    if (std::exchange(m_hTarget, hTarget) == hTarget)
        return;
    // The image is hidden while the highlight changes, or it would leave traces. UpdateWindow
    // makes the tree paint before the image returns.
    CImageList::DragShowNolock(FALSE);
    SelectDropTarget(bAllowed ? hTarget : nullptr);
    UpdateWindow();
    CImageList::DragShowNolock(TRUE);
}

void CHLEOutlineTree::OnLButtonUp(UINT nFlags, CPoint point) {
    if (!m_hDragged)
        return CTreeCtrl::OnLButtonUp(nFlags, point);
    // EndDrag clears m_hDragged, so the item is kept here. The drag ends first so that capture and
    // image are gone when the document is changed.
    const HTREEITEM hMoved = m_hDragged;
    EndDrag();
    Move(hMoved, HitTest(point));
}

void CHLEOutlineTree::OnCaptureChanged(CWnd* pNext) {
    EndDrag();
    CTreeCtrl::OnCaptureChanged(pNext);
}

void CHLEOutlineTree::EndDrag() {
    // Releasing the capture below leads back here through OnCaptureChanged. By then m_hDragged is
    // null, and the second call returns at once.
    if (!std::exchange(m_hDragged, nullptr))
        return;
    m_hTarget = nullptr;
    CImageList::DragLeave(nullptr);
    CImageList::EndDrag();
    m_dragImage.DeleteImageList();
    if (GetCapture() == this)
        ReleaseCapture();
    SelectDropTarget(nullptr);
}

// ---- the dialog ----

BEGIN_MESSAGE_MAP(CHLEOutlineDlg, CHLEDialog)
ON_WM_CLOSE()
ON_WM_SIZE()
ON_WM_GETMINMAXINFO()
END_MESSAGE_MAP()

CHLEOutlineDlg::CHLEOutlineDlg(CHLEView* pView) : CHLEDialog(IDD_HLE_OUTLINE, {0, noTopics}, pView, nullptr) {
    m_tree.m_moveNode = std::bind_front(&CHLEOutlineDlg::MoveNode, this);
}

CHLEOutlineDlg::~CHLEOutlineDlg() {
    if (m_bHasOutline && GetView())
        GetView()->GetLLEDocument().ReleaseOutlineManager();
}

void CHLEOutlineDlg::DoDataExchange(CDataExchange* pDX) { DDX_Control(pDX, IDC_OUTLINE_TREE, m_tree); }

BOOL CHLEOutlineDlg::OnInitDialog() {
    CHLEDialog::OnInitDialog();
    const LPCWSTR pszIcon = MAKEINTRESOURCE(IDI_OUTLINE_DIALOG);
    SetIcon(LoadIcon(AfxGetResourceHandle(), pszIcon), FALSE);
    m_images.Create(IDB_OUTLINE_KINDS, imageSize, 0, transparent);
    m_tree.SetImageList(&m_images, TVSIL_NORMAL);
    CRect client;
    GetClientRect(client);
    // Needed before RestorePlace: its MoveWindow leads to OnSize, which works out the growth from
    // this size.
    m_sizeClient = client.Size();
    if (CHLEView* pView = GetView()) {
        RestorePlace(pView->m_rectOutline);
        pView->Guarded(HLE_PROCESS_EDIT, [&] { FillTree(*pView); });
    }
    return TRUE;
}

void CHLEOutlineDlg::FillTree(CHLEView& view) {
    LLEOutlineManager* pOutline = view.GetLLEDocument().GetOutlineManager();
    m_bHasOutline = pOutline != nullptr;
    // MoveNode compares this with the page open at that time and refuses to move nodes if they
    // differ.
    m_page = GetOpenPage(view.GetLLEDocument());
    if (const LLEOutlineNode* pRoot = pOutline ? pOutline->GetOutlineTree() : nullptr)
        AddNodes(*pRoot, TVI_ROOT);
}

void CHLEOutlineDlg::AddNodes(const LLEOutlineNode& parent, HTREEITEM hParent) {
    for (LLEOutlineNode* pNode = parent.First(); pNode; pNode = parent.After(pNode)) {
        const HTREEITEM hItem = m_tree.AddNode(pNode, hParent, TVI_LAST);
        AddNodes(*pNode, hItem);
        m_tree.Expand(hItem, TVE_EXPAND);
    }
}

// The host may have turned the page since the outline was made.
bool CHLEOutlineDlg::MoveNode(LLEOutlineNode* pMoved, LLEOutlineNode* pTarget, bool bBefore) {
    CHLEView* pView = GetView();
    if (!pView || GetOpenPage(pView->GetLLEDocument()) != m_page ||
        !pView->GetLLEDocument().IsCommandEnabled(LLC_OUTLINE) ||
        !pView->DoCommand(LLC_OUTLINE, pMoved, pTarget, BOOL(bBefore)))
        return false;
    // The command may have cost the dialog its view, so the view is asked for again. The result is
    // still true, because the document has been changed.
    if (GetView())
        pView->RefreshAfterChange();
    return true;
}

// The stored place may be from another screen, or damaged.
void CHLEOutlineDlg::RestorePlace(CRect rect) {
    CRect screen;
    SystemParametersInfo(SPI_GETWORKAREA, 0, &screen, 0);
    // A place that is empty or wholly outside the work area is ignored, and the dialog stays where
    // it is.
    if (!rect.IntersectRect(rect, screen))
        return;
    const CSize size(std::max(rect.Width(), GetSmallestSize()), std::max(rect.Height(), GetSmallestSize()));
    // Raising the size to the minimum can push the dialog over the edge. With a minimum of 200 and
    // a work area ending at 1920, a place starting at 1850 is cut to a width of 70, widened to 200
    // and moved left to 1720.
    MoveWindow(std::min(rect.left, screen.right - size.cx), std::min(rect.top, screen.bottom - size.cy),
               size.cx, size.cy);
}

void CHLEOutlineDlg::OnOK() {
    if (CHLEView* pView = GetView())
        GetWindowRect(pView->m_rectOutline);
    EndDialog(IDOK);
}

// Every move is already in the document, so closing has nothing to undo and stores the place as OK
// does.
void CHLEOutlineDlg::OnClose() { OnOK(); }

void CHLEOutlineDlg::OnGetMinMaxInfo(MINMAXINFO* pInfo) {
    pInfo->ptMinTrackSize = {GetSmallestSize(), GetSmallestSize()};
}

void CHLEOutlineDlg::OnSize(UINT nType, int cx, int cy) {
    // Which edges of a control follow the right and the lower edge of the dialog.
    static constexpr struct {
        int nID;
        int left, top, right, bottom;
    } anchors[] = {{IDC_OUTLINE_TREE, 0, 0, 1, 1},
                   {IDC_OUTLINE_HINT, 0, 1, 1, 1},
                   {IDC_OUTLINE_KEYS, 0, 1, 1, 1},
                   {IDOK, 1, 1, 1, 1}};

    // Before OnInitDialog has noted a size there is nothing to compare with. The minimised size is
    // skipped, so the next real one is compared with the last real one.
    if (nType == SIZE_MINIMIZED || m_sizeClient == CSize())
        return;
    const CSize by = CSize(cx, cy) - std::exchange(m_sizeClient, CSize(cx, cy));
    for (const auto& anchor : anchors) {
        CWnd& control = *GetDlgItem(anchor.nID);
        CRect rect;
        control.GetWindowRect(rect);
        ScreenToClient(rect);
        // InflateRect moves the left and upper edges outwards, hence the minus signs. If the
        // dialog grows by 40 and 10, the tree becomes that much larger, while the OK button keeps
        // its size and shifts by the same amounts.
        rect.InflateRect(-anchor.left * by.cx, -anchor.top * by.cy, anchor.right * by.cx,
                         anchor.bottom * by.cy);
        control.MoveWindow(rect);
        control.Invalidate();
    }
}
