/*
 * Implements the column editor shared by the property page and the dialog. ReadColumns fills
 * m_vecColumns, the list shows these entries sorted by their order value, and WriteColumns puts
 * them into the control. Moving a column swaps two order values and leaves the entries where they
 * are, so pointers to them stay valid. A typed width belongs to m_pCurrent, set when the field
 * gets the focus, until UpdateWidth stores it and clears the pointer.
 */
#include "controls/docmanager/pagelist/DmcPropsBasic.h"

#include "frame/control/PropertyTable.h"
#include "frame/control/ScopedValue.h"

#include <algorithm>

namespace {

constexpr LogChannel traceChannel = LogChannel::DocumentManager;
constexpr int firstPosition = DMLV_CPAGE + 1; // of the list's first item

} // namespace

// ---- reading and writing ----------------------------------------------------------------------------------

void CDmcPropsBasic::InitBasic(IDmc& control, HWND hUp, HWND hDown) {
    TRACE_MESSAGE(Detail, "DmcPropsBasic.InitBasic.");
    m_hUp = hUp;
    m_hDown = hDown;
    // Cleared before the entries it might point to are replaced.
    m_pCurrent = nullptr;
    m_vecColumns = ReadColumns(control);
    FillListCtrl();
    m_pList->SetFocus();
    // Runs outside the m_bShowing guard on purpose: its notification fills the width field and
    // sets the state of the two buttons.
    SelectItem(0);
}

bool CDmcPropsBasic::WriteColumns(IDmc& control) {
    TRACE_MESSAGE(Detail, "DmcPropsBasic.WriteColumns.");
    // Asked for before anything is written, so a false result leaves the control unchanged.
    const CComQIPtr<IHDmc> columns(&control);
    if (!columns)
        return false;
    UpdateWidth();
    for (int nIndex = 0; nIndex < DMC_OPTIONALCOLUMNS; ++nIndex)
        SetColumnProps(control, nIndex);
    // Called once after the loop, so the list is rebuilt for the finished set and not for each
    // column.
    columns->SetColumnFlags();
    return true;
}

void CDmcPropsBasic::SetColumnProps(IDmc& control, int nIndex) const {
    TRACE_MESSAGE(Detail, "DmcPropsBasic.SetColumnProps: <nIndex = ", nIndex, ">");
    const tagCOLUMNINFO& info = m_vecColumns[size_t(nIndex)];
    // The entry's index, not its place in the list, selects the properties; the place travels in
    // info.order.
    const CDetailColumn& column = GetDetailColumn(DMLV_CSTATUS + nIndex);
    (control.*column.show.put)(ToVariantBool(info.show));
    (control.*column.width.put)(info.width);
    (control.*column.order.put)(info.order);
}

// ---- the list ---------------------------------------------------------------------------------------------

tagCOLUMNINFO* CDmcPropsBasic::GetColumnOfItem(int nItem) {
    // Item 0 is the column with order firstPosition, item 1 the next. The orders must therefore be
    // distinct and without gaps, as several callers use the result untested. Item -1 finds
    // nothing.
    const auto found = std::ranges::find(m_vecColumns, nItem + firstPosition, &tagCOLUMNINFO::order);
    return found == m_vecColumns.end() ? nullptr : &*found;
}

void CDmcPropsBasic::FillListCtrl() {
    TRACE_MESSAGE(Detail, "DmcPropsBasic.FillListCtrl.");
    // Inserting a row already reports a change, with the box still unchecked. Without the guard
    // that would overwrite the column's show value before ShowItem reads it.
    const CScopedValue showing(m_bShowing, true);
    m_pList->SetExtendedStyle(LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT);
    m_pList->InsertColumn(0, u"");
    for (int nItem = 0; nItem < DMC_OPTIONALCOLUMNS; ++nItem) {
        m_pList->InsertItem(nItem, u"");
        ShowItem(nItem);
    }
    // On the last column this flag fills the remaining width of the list.
    m_pList->SetColumnWidth(0, LVSCW_AUTOSIZE_USEHEADER);
}

void CDmcPropsBasic::ShowItem(int nItem) {
    const CScopedValue showing(m_bShowing, true);
    const tagCOLUMNINFO& info = *GetColumnOfItem(nItem);
    m_pList->SetItemText(nItem, 0, info.name);
    m_pList->SetCheck(nItem, info.show);
}

void CDmcPropsBasic::SelectItem(int nItem) {
    m_pList->SetItemState(nItem, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    m_pList->SetSelectionMark(nItem);
    m_pList->EnsureVisible(nItem, FALSE);
}

void CDmcPropsBasic::ListCtrlOnChange() {
    TRACE_MESSAGE(Detail, "DmcPropsBasic.ListCtrlOnChange.");
    // The position is in screen coordinates and has to be converted. A click on the check box
    // doesn't select its row by itself, so that is done here.
    CPoint point{LPARAM(GetMessagePos())};
    m_pList->ScreenToClient(&point);
    UINT nFlags = 0;
    if (const int nItem = m_pList->HitTest(point, &nFlags); nItem >= 0 && (nFlags & LVHT_ONITEMSTATEICON))
        SelectItem(nItem);
}

bool CDmcPropsBasic::UpdateCheckState(int nItem) {
    TRACE_MESSAGE(Detail, "DmcPropsBasic.UpdateCheckState.");
    const BOOL bChecked = m_pList->GetCheck(nItem);
    // Stores the new state and compares it with the old: TRUE before and FALSE now gives true,
    // equal states give false.
    return std::exchange(GetColumnOfItem(nItem)->show, bChecked) != bChecked;
}

bool CDmcPropsBasic::ListCtrlOnItemChanged(const NMLISTVIEW& change) {
    const int nItem = change.iItem;
    if (m_bShowing || !GetColumnOfItem(nItem))
        return false;
    bool bChanged = UpdateCheckState(nItem);
    // True only when the row becomes selected: new state 3 and old 0 leave 2, which is
    // LVIS_SELECTED, but new 3 and old 2 leave 0.
    if (change.uNewState & ~change.uOldState & LVIS_SELECTED) {
        // Must precede SetWidthText, which would overwrite a width typed for the previous column.
        bChanged |= UpdateWidth();
        SetWidthText(nItem);
        ::EnableWindow(m_hUp, nItem > 0);
        ::EnableWindow(m_hDown, nItem < DMC_OPTIONALCOLUMNS - 1);
    }
    TRACE_MESSAGE(Detail, "DmcPropsBasic.ListCtrlOnItemChanged: <idx = ", nItem, "> <bDirty = ", bChanged,
                  ">");
    return bChanged;
}

bool CDmcPropsBasic::ButtonUpClicked() {
    TRACE_MESSAGE(Detail, "DmcPropsBasic.ButtonUpClicked.");
    // On the first row the target is -1, which has no column, so SwapItems does nothing and
    // returns false.
    return SwapItems(GetSelectedItem(), GetSelectedItem() - 1);
}

bool CDmcPropsBasic::ButtonDnClicked() {
    TRACE_MESSAGE(Detail, "DmcPropsBasic.ButtonDnClicked.");
    const int nItem = std::max(GetSelectedItem(), 0);
    return SwapItems(nItem, nItem + 1);
}

bool CDmcPropsBasic::SwapItems(int currPos, int newPos) {
    TRACE_MESSAGE(Detail, "DmcPropsBasic.SwapItems: <currPos = ", currPos, "> <newPos = ", newPos, ">");
    tagCOLUMNINFO *const pMoved = GetColumnOfItem(currPos), *const pOther = GetColumnOfItem(newPos);
    if (!pMoved || !pOther)
        return false;
    m_pList->SetFocus(); // before the button that has it is disabled
    // Moving item 2 up exchanges firstPosition + 2 with firstPosition + 1. The lookups in ShowItem
    // then find the columns in their new rows, and SelectItem updates the width and the buttons.
    std::swap(pMoved->order, pOther->order);
    ShowItem(currPos);
    ShowItem(newPos);
    SelectItem(newPos);
    return true;
}

// ---- the width --------------------------------------------------------------------------------------------

void CDmcPropsBasic::SetWidthText(int nItem) {
    TRACE_MESSAGE(Detail, "DmcPropsBasic.SetWidthText: <nIndex = ", nItem, ">");
    CString text;
    text.Format(u"%i", GetColumnOfItem(nItem)->width);
    m_pEdit->SetWindowText(text);
}

void CDmcPropsBasic::EditWidthSetFocus() {
    TRACE_MESSAGE(Detail, "DmcPropsBasic.EditWidthSetFocus.");
    m_pCurrent = GetColumnOfItem(GetSelectedItem());
}

void CDmcPropsBasic::EditWidthUpdate() {
    TRACE_MESSAGE(Detail, "DmcPropsBasic.EditWidthUpdate.");
    CString text;
    m_pEdit->GetWindowText(text);
    // Keeps the leading digits: "12a3" becomes "12". Setting the text calls this method again
    // through EN_UPDATE, and that call ends here because nothing is left to remove.
    const CString digits = text.SpanIncluding(u"0123456789");
    if (digits == text)
        return;
    m_pEdit->SetWindowText(digits);
    m_pEdit->SetSel(digits.GetLength(), digits.GetLength());
}

bool CDmcPropsBasic::UpdateWidth() {
    TRACE_MESSAGE(Detail, "DmcPropsBasic.UpdateWidth.");
    // Clearing the pointer makes sure a width is taken over once, although losing the focus,
    // selecting a row and writing all come here.
    tagCOLUMNINFO* const pColumn = std::exchange(m_pCurrent, nullptr);
    return pColumn && m_pEdit->m_hWnd && SetWidthInVector(*pColumn);
}

// An empty field or a zero brings the former width back.
bool CDmcPropsBasic::SetWidthInVector(tagCOLUMNINFO& column) {
    CString text;
    m_pEdit->GetWindowText(text);
    const LONG nFormer = column.width;
    // With a former width of 80, "" and "0" both keep 80. Larger numbers are cut to
    // DMC_MAXCOLUMNWIDTH, even one too big for an int, since _wtoi then returns INT_MAX.
    if (const LONG nTyped = _wtoi(text); nTyped > 0)
        column.width = std::min(nTyped, DMC_MAXCOLUMNWIDTH);
    // Shows the accepted width; the order is turned back into the item number, so firstPosition +
    // 2 is item 2.
    SetWidthText(column.order - firstPosition);
    const bool bDirty = column.width != nFormer;
    TRACE_MESSAGE(Detail, "DmcPropsBasic.SetWidthInVector: <bDirty = ", bDirty, ">");
    return bDirty;
}
