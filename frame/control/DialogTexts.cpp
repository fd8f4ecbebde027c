#include "frame/control/DialogTexts.h"

#include "frame/control/Platform.h"
#include "platform/dialogs/Dialog.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Wnd.h"
#include "platform/user/ControlMessages.h"
#include "platform/widgets/Static.h"

static CString TextOf(HWND hWnd) {
    CString strText;
    CWnd::FromHandle(hWnd)->GetWindowText(strText);
    return strText;
}

void ReloadTemplateTexts(HWND hDialog, UINT nTemplateID) {
    const HWND hModel = CreateDialog(AfxGetResourceHandle(), MAKEINTRESOURCE(nTemplateID), hDialog, nullptr);
    if (!hModel)
        return;
    for (HWND hItem = GetWindow(hModel, GW_CHILD); hItem; hItem = GetWindow(hItem, GW_HWNDNEXT)) {
        const CString strText = TextOf(hItem);
        if (const int nID = GetDlgCtrlID(hItem); nID != IDC_STATIC && !strText.IsEmpty())
            SetDlgItemText(hDialog, nID, strText);
    }
    DestroyWindow(hModel);
}

static bool HasMnemonics(HWND hWnd) {
    const LRESULT nCode = SendMessageW(hWnd, WM_GETDLGCODE, 0, 0);
    const bool bPlainLabel = nCode == DLGC_STATIC && (GetWindowLongW(hWnd, GWL_STYLE) & SS_NOPREFIX);
    return !bPlainLabel && !(nCode & (DLGC_WANTCHARS | DLGC_HASSETSEL)); // a field or a list
}

// The new text comes last, and so gives way. Only if none of its letters is free, a neighbour does.
void SetDialogLabel(HWND hControl, UINT nStringID) {
    std::vector<HWND> controls;
    std::vector<std::u16string> labels;
    for (HWND hItem = GetWindow(hControl, GW_HWNDFIRST); hItem; hItem = GetWindow(hItem, GW_HWNDNEXT))
        if (hItem != hControl && HasMnemonics(hItem)) {
            controls.push_back(hItem);
            labels.emplace_back(TextOf(hItem).view());
        }
    CString strText;
    strText.LoadString(nStringID);
    controls.push_back(hControl);
    labels.emplace_back(strText.view());

    ground::makeMnemonicsDistinct(labels);
    for (size_t i = 0; i < controls.size(); ++i)
        if (TextOf(controls[i]).view() != labels[i])
            SetWindowTextW(controls[i], labels[i].c_str());
}
