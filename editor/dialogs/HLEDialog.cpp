/*
 * Sends help requests from dialogs, sheets and pages to the view they work for, and offers small
 * helpers for their controls. Each WindowProc override hands its help messages to
 * CHLEViewLink::AnswerHelp first and goes on to the MFC base when that returns false. The link
 * keeps a plain view pointer beside a life guard, so GetView() has to be asked before the pointer
 * is used. A page borrows the link of its sheet, and the sheet takes the topics of its active
 * page.
 */
#include "editor/dialogs/HLEDialog.h"

#include "editor/dialogs/ResourceIds.h"
#include "editor/view/HLEView.h"
#include "editor/view/controls/EditorFonts.h"
#include "editor/view/controls/HLEUnitEdit.h"

// ---- the view ----

CHLEViewLink::CHLEViewLink(CHLEView* pView) : m_pView(pView), m_guard(pView) {}

CHLEView* CHLEViewLink::GetView() const { return m_guard.IsAlive() ? m_pView : nullptr; }

int CHLEViewLink::GetUnit() const { return GetView() ? m_pView->GetMeasurementUnit() : HLEDefaultUnit(); }

// Uses m_pView without a test and relies on AnswerHelp, which hands itself to CDialogHelp as the
// channel only after GetView() has confirmed the view.
void CHLEViewLink::Ask(HWND hWnd, UINT nCommand, DWORD_PTR data) const {
    m_pView->OnHelpMsg(hWnd, nCommand, data);
}

// Tabs and dividing lines have no help of their own.
static bool HasHelp(int nControlID) {
    return nControlID != AFX_IDC_TAB_CONTROL && nControlID != IDC_FIND_SEPARATOR;
}

bool CHLEViewLink::AnswerHelp(const CWnd& dialog, const HLEHelpTopics& topics, UINT nMessage, WPARAM wParam,
                              LPARAM lParam) const {
    // With no view there is nobody to show help, but WM_HELP still counts as dealt with, since the
    // default handling would pass it on to the parent window.
    if (!GetView())
        return nMessage == WM_HELP;
    const CDialogHelp help{.topic = topics.nTopic, .controlTopics = topics.pControls, .channel = this};
    switch (nMessage) {
    case WM_HELP: {
        HELPINFO info = *reinterpret_cast<const HELPINFO*>(lParam);
        if (!HasHelp(info.iCtrlId))
            info.iCtrlId = IDC_STATIC;
        return help.OnHelpInfo(dialog, info);
    }
    case WM_CONTEXTMENU:
        if (const CWnd* pClicked = CWnd::FromHandle(HWND(wParam));
            pClicked && HasHelp(pClicked->GetDlgCtrlID()))
            help.OnContextMenu(dialog, pClicked);
        return true;
    case WM_SYSCOMMAND:
        // Windows uses the low four bits of the command itself, hence the mask. If the view has
        // help available, the "?" button keeps its normal mode, in which the next click arrives as
        // WM_HELP; otherwise the dialog's own topic is shown at once.
        if ((wParam & 0xFFF0) != SC_CONTEXTHELP || m_pView->IsHelpAvailable())
            return false;
        help.ShowTopic(dialog);
        return true;
    }
    return false;
}

// ---- dialogs, sheets and pages ----

CHLEDialog::CHLEDialog(UINT nTemplate, const HLEHelpTopics& help, CHLEView* pView, CWnd* pParent)
    : CDialog(nTemplate, pParent ? pParent : pView), m_link(pView), m_help(help) {}

LRESULT CHLEDialog::WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) {
    if (m_link.AnswerHelp(*this, m_help, nMessage, wParam, lParam))
        return TRUE;
    return CDialog::WindowProc(nMessage, wParam, lParam);
}

CHLEPropertySheet::CHLEPropertySheet(UINT nCaptionID, CHLEView* pView, UINT nFirstPage)
    : CPropertySheet(nCaptionID, pView, nFirstPage), m_link(pView) {
    m_psh.dwFlags = (m_psh.dwFlags | PSH_NOAPPLYNOW) & ~PSH_HASHELP;
}

BOOL CHLEPropertySheet::OnInitDialog() {
    const BOOL bResult = CPropertySheet::OnInitDialog();
    ModifyStyleEx(0, WS_EX_CONTEXTHELP);
    SetDlgItemText(IDCANCEL, HLELoadString(IDS_SHEET_CANCEL));
    return bResult;
}

LRESULT CHLEPropertySheet::WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) {
    // The filter comes before GetActivePage(), so messages that arrive while the sheet is being
    // built never ask for a page.
    if (nMessage == WM_HELP || nMessage == WM_CONTEXTMENU || nMessage == WM_SYSCOMMAND) {
        const HLEHelpTopics& help = static_cast<CHLEPropertyPage*>(GetActivePage())->m_help;
        if (m_link.AnswerHelp(*this, help, nMessage, wParam, lParam))
            return TRUE;
    }
    return CPropertySheet::WindowProc(nMessage, wParam, lParam);
}

LRESULT CHLEPropertyPage::WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) {
    // WM_SYSCOMMAND is left out because the "?" button is in the caption of the sheet, not of the
    // page.
    if (nMessage == WM_HELP || nMessage == WM_CONTEXTMENU)
        if (GetSheetAs<CHLEPropertySheet>().m_link.AnswerHelp(*this, m_help, nMessage, wParam, lParam))
            return TRUE;
    return CPropertyPage::WindowProc(nMessage, wParam, lParam);
}

// ---- controls ----

CString HLELoadString(UINT nID) {
    CString strText;
    strText.LoadString(nID);
    return strText;
}

CString HLEGetText(const CWnd& window) {
    CString strText;
    window.GetWindowText(strText);
    return strText;
}

// The data is set at the index that AddString returns, so it also fits in a combo box that sorts
// its entries.
void HLEFillChoices(CComboBox& combo, std::initializer_list<HLEChoice> choices) {
    combo.SetExtendedUI();
    for (const HLEChoice& choice : choices)
        combo.SetItemData(combo.AddString(HLELoadString(choice.nTextID)), DWORD_PTR(choice.nValue));
}

void HLEUsePlainHeight(CComboBox& combo) {
    combo.SetExtendedUI();
    // Index -1 means the selection field rather than the list items. A font 16 pixels high gives a
    // field of 18.
    combo.SetItemHeight(-1, UINT(MeasureFont(combo.GetFont()).tmHeight + 2));
}

void HLEEnableItems(const CWnd& dialog, std::initializer_list<int> ids, bool bEnable) {
    for (const int nID : ids) {
        const HWND hItem = ::GetDlgItem(dialog, nID);
        // The focus has to move while the item is still enabled, as WM_NEXTDLGCTL looks for the
        // next control from the focused one. hItem is tested too because GetFocus() is null when
        // another thread has the focus.
        if (!bEnable && hItem && hItem == ::GetFocus())
            dialog.SendMessage(WM_NEXTDLGCTL);
        ::EnableWindow(hItem, bEnable);
    }
}

void HLEShowItems(const CWnd& dialog, std::initializer_list<int> ids, bool bShow) {
    for (const int nID : ids)
        ::ShowWindow(::GetDlgItem(dialog, nID), bShow ? SW_SHOWNA : SW_HIDE);
}
