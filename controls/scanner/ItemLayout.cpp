/*
 * Hides the rows that the mask leaves out and moves up what stands below them. Two tables name the
 * controls of a row and the label that is to take its place; HideRows goes through a table, and
 * HideMoveWnds hides one row and walks the following siblings. Distances are measured from where
 * the controls stand at that moment, so the shifts of several hidden rows add up without any
 * shared state.
 */
#include "controls/scanner/ItemLayout.h"

#include "controls/scanner/ResourceIds.h"
#include "controls/scanner/ScannerTrace.h"
#include "controls/scanner/SpcTypes.h"

#include <span>

namespace {

// Unused places in ids are 0, which HideItem skips.
struct Row {
    DWORD dwItems; // it is hidden when none of them is wanted
    // If the window has no control with this id, the walk does not meet it and nothing moves
    // either.
    int nNextID;   // the label that takes its place; 0: nothing moves
    int ids[5];    // its label first
};

// clang-format off
constexpr Row generalRows[] = {
    {SPC_CTRL_GEN, IDC_SPC_MODEL_LABEL, {IDC_SPC_GENERAL_HEADING, IDC_SPC_GENERAL_RULE}},
    {SPC_CTRL_BRIGHTNESS, IDC_SPC_CONTRAST_LABEL,
     {IDC_SPC_BRIGHTNESS_LABEL, IDC_SPC_BRIGHTNESS, IDC_SPC_DEFBRIGHTNESS, IDC_SPC_BRIGHTNESS_EDIT, IDC_SPC_AUTOBRIGHTNESS}},
    {SPC_CTRL_AUTOBRIGHTNESS, 0, {IDC_SPC_AUTOBRIGHTNESS}},
    {SPC_CTRL_CONTRAST, IDC_SPC_PAPERSOURCE_LABEL,
     {IDC_SPC_CONTRAST_LABEL, IDC_SPC_CONTRAST, IDC_SPC_DEFCONTRAST, IDC_SPC_CONTRAST_EDIT}},
    {SPC_CTRL_PAPERSOURCE, IDC_SPC_PAPERSIZE_LABEL, {IDC_SPC_PAPERSOURCE_LABEL, IDC_SPC_PAPERSOURCE}},
    {SPC_CTRL_PAPERSIZE, IDC_SPC_RESOLUTION_LABEL,
     {IDC_SPC_PAPERSIZE_LABEL, IDC_SPC_PAPERSIZE, IDC_SPC_PORTRAIT, IDC_SPC_LANDSCAPE}},
    {SPC_CTRL_RESOLUTION, IDC_SPC_ORIENTATION_LABEL, {IDC_SPC_RESOLUTION_LABEL, IDC_SPC_RESOLUTION}},
    {SPC_CTRL_ORIENTATION, IDC_SPC_ADF_LABEL, {IDC_SPC_ORIENTATION_LABEL, IDC_SPC_ORIENTATION}},
    {SPC_CTRL_ADF, IDC_SPC_ADVANCED_HEADING, {IDC_SPC_ADF_LABEL, IDC_SPC_ADF}},
};
// The last two rows move nothing: the first leaves its place empty, and the second belongs to the
// right-hand column.
constexpr Row advancedRows[] = {
    {SPC_CTRL_ADV, IDC_SPC_DUPLEX_LABEL, {IDC_SPC_ADVANCED_HEADING, IDC_SPC_ADVANCED_RULE}},
    {SPC_CTRL_DUPLEXMODE, IDC_SPC_STARTMODE_LABEL, {IDC_SPC_DUPLEX_LABEL, IDC_SPC_DUPLEX}},
    {SPC_CTRL_UIMODE, IDC_SPC_COLORMODE_LABEL, {IDC_SPC_STARTMODE_LABEL, IDC_SPC_STARTMODE, IDC_SPC_KEEPUI}},
    {SPC_CTRL_COLORMODE, IDC_SPC_DROPOUT_LABEL, {IDC_SPC_COLORMODE_LABEL, IDC_SPC_COLORMODE}},
    {SPC_CTRL_DROPOUTCOLOR, 0, {IDC_SPC_DROPOUT_LABEL, IDC_SPC_DROPOUT}},
    {SPC_CTRL_SCANAREA, 0, {IDC_SPC_PREVIEW_LABEL, IDC_SPC_PREVIEW, IDC_SPC_TESTSCAN}},
};
// clang-format on

// In both layouts the right-hand column begins with one of these in the child order, and never moves.
bool EndsLeftColumn(int nID) { return nID == IDC_SPC_AREA_FRAME || nID == IDC_SPC_PREVIEW_LABEL; }

// Hides one row and lets the rest of the left column follow. With the row's label at 40 and the
// next label at 64, the distance is 24, and the next label ends up at 40.
void HideMoveWnds(CWnd& owner, const Row& row) {
    TRACE_MESSAGE(Detail, "SPCPropertyPage.HideMoveWnds.");
    // The walk starts at the row's label, so a window without that label keeps the row's other
    // controls as they are.
    const CWnd* const pFirst = owner.GetDlgItem(row.ids[0]);
    if (!pFirst)
        return;
    for (const int nID : row.ids)
        HideItem(owner, nID);
    // Stays 0 until the next label turns up, so the hidden row's own controls keep their place and
    // can be measured against.
    int nDistance = 0;
    for (const CWnd* pWnd = pFirst; pWnd && !EndsLeftColumn(pWnd->GetDlgCtrlID());
         pWnd = pWnd->GetWindow(GW_HWNDNEXT)) {
        // Measured before the next label itself moves. From here on the same distance applies to
        // all that follow.
        if (pWnd->GetDlgCtrlID() == row.nNextID)
            nDistance = GetItemRect(owner, row.nNextID).top - GetItemRect(owner, row.ids[0]).top;
        MoveItem(owner, pWnd->GetDlgCtrlID(), CSize(0, -nDistance));
    }
}

void HideRows(CWnd& owner, std::span<const Row> rows, DWORD dwCtrlsMask) {
    for (const Row& row : rows)
        if (!(row.dwItems & dwCtrlsMask))
            HideMoveWnds(owner, row);
}

} // namespace

void RepositionGenItems(CWnd& owner, DWORD dwCtrlsMask) { HideRows(owner, generalRows, dwCtrlsMask); }

void RepositionAdvItems(CWnd& owner, DWORD dwCtrlsMask) { HideRows(owner, advancedRows, dwCtrlsMask); }

void HideItem(CWnd& owner, int nID) {
    if (CWnd* const pItem = nID ? owner.GetDlgItem(nID) : nullptr) {
        // Disabled as well, because a keyboard mnemonic can still reach a control that is merely
        // hidden.
        pItem->EnableWindow(FALSE);
        pItem->ShowWindow(SW_HIDE);
    }
}

CRect GetItemRect(const CWnd& owner, int nID) {
    CRect rect;
    if (const CWnd* const pItem = owner.GetDlgItem(nID)) {
        pItem->GetWindowRect(&rect);
        // GetWindowRect answers in screen coordinates, while SetWindowPos places a child in those
        // of its parent.
        owner.ScreenToClient(&rect);
    }
    return rect;
}

void MoveItem(CWnd& owner, int nID, CSize offset) {
    const CPoint place = GetItemRect(owner, nID).TopLeft() + offset;
    if (CWnd* const pItem = owner.GetDlgItem(nID))
        pItem->SetWindowPos(nullptr, place.x, place.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

CRect GetShownBounds(const CWnd& owner, int nEndID) {
    CRect bounds;
    // Tests the style bit and not IsWindowVisible, which would be false for all children while the
    // dialog itself is not yet shown, as in OnInitDialog. The child with nEndID is left out, and
    // so are those behind it.
    for (const CWnd* pWnd = owner.GetWindow(GW_CHILD); pWnd && pWnd->GetDlgCtrlID() != nEndID;
         pWnd = pWnd->GetWindow(GW_HWNDNEXT))
        if (pWnd->GetStyle() & WS_VISIBLE)
            bounds.UnionRect(CRect(bounds), GetItemRect(owner, pWnd->GetDlgCtrlID()));
    return bounds;
}
