/*
 * Helpers that fill combo boxes, find entries by the value stored with them and size the dropped
 * list. Callers work with these values, not with positions or texts.
 */
#include "controls/scanner/ScannerLists.h"

#include "controls/scanner/ResourceIds.h"
#include "frame/control/Platform.h"
#include "platform/user/System.h"

#include <algorithm>

CString LoadText(UINT nID) {
    CString text;
    text.LoadString(nID);
    return text;
}

int AddEntry(CComboBox& combo, LPCWSTR text, LONG nData) {
    const int index = combo.AddString(text);
    // Uses the index that AddString returned, which is right even in a list that sorts its
    // entries.
    combo.SetItemData(index, DWORD_PTR(nData));
    return index;
}

LONG SelectedData(const CComboBox& combo) {
    // Narrowing to LONG undoes the widening in AddEntry, so negative values survive too.
    return combo.GetCurSel() < 0 ? -1 : LONG(combo.GetItemData(combo.GetCurSel()));
}

int FindData(const CComboBox& combo, LONG nData) {
    for (int i = 0; i < combo.GetCount(); ++i)
        if (LONG(combo.GetItemData(i)) == nData)
            return i;
    return -1;
}

void FillUnitList(CComboBox& combo, eUnitType eSelected) {
    AddEntry(combo, LoadText(IDS_SPC_CENTIMETERS), UT_CENTIMETERS);
    AddEntry(combo, LoadText(IDS_SPC_INCHES), UT_INCHES);
    // If no entry matches, FindData gives -1, which clears the selection.
    combo.SetCurSel(FindData(combo, eSelected));
}

void SizeComboBox(CComboBox& combo) {
    const int droppedHeight = ground::onThisScreen(200), padding = ground::onThisScreen(8);
    CRect closed;
    combo.GetWindowRect(&closed);
    // The height set for a combo box includes its dropped list, hence the sum.
    combo.SetWindowPos(nullptr, 0, 0, closed.Width(), closed.Height() + droppedHeight,
                       SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);

    CClientDC dc(&combo);
    // Texts must be measured in the combo's own font, as a new context starts with the system
    // font.
    CFont* const pFormer = dc.SelectObject(combo.GetFont());
    int width = 0;
    for (int i = 0; i < combo.GetCount(); ++i) {
        CString text;
        combo.GetLBText(i, text);
        width = std::max(width, dc.GetTextExtent(text).cx + GetSystemMetrics(SM_CXVSCROLL) + padding);
    }
    dc.SelectObject(pFormer);
    combo.SetDroppedWidth(UINT(width));
}
