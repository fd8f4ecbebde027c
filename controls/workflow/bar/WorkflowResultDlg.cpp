/*
 * Lists the messages that a workflow run has left and lets the user choose which kinds are shown.
 * OnUpdateResult reads them from the root into m_lstResults, and FillList turns that copy into
 * rows, so a change of the check boxes refills the list without reading again. Rows are recognized
 * by the entry's id, which lets a running workflow add to the list without rebuilding it. m_layout
 * holds the chosen kinds, the column widths and the position: OnUpdateUI applies it to the window,
 * and the handlers for user input write changes back. The pictures and columns must exist before
 * the first row, which OnInitDialog sees to.
 */
#include "controls/workflow/bar/WorkflowResultDlg.h"

#include "controls/workflow/DialogMessageHook.h"
#include "controls/workflow/bar/BarButton.h"
#include "controls/workflow/bar/FrameworkObjects.h"
#include "controls/workflow/bar/WbcDialogs.h"
#include "frame/control/Platform.h"
#include "platform/atl/Module.h"
#include "platform/user/System.h"
#include "platform/widgets/ListView.h"

#include <algorithm>

namespace {

// An entry is of the first kind that its flags have.
constexpr struct Kind {
    // The order of this table matters twice: an entry flagged as both warning and information is
    // shown as a warning, and m_kindImages is indexed by the same positions.
    LONG severity;
    UINT text, bitmap;
    // 0 for a kind without a check box. OnSeverity never touches its bit, so errors are listed as
    // long as the stored flags include them.
    int checkBox;
} kinds[] = {
    {HM::WFSEVERITY_ERROR, IDS_WBC_ERROR, IDB_WBC_ERROR, 0},
    {HM::WFSEVERITY_WARNING, IDS_WBC_WARNING, IDB_WBC_WARNING, IDC_WBC_WARNINGS},
    {HM::WFSEVERITY_INFO, IDS_WBC_INFORMATION, IDB_WBC_INFORMATION, IDC_WBC_INFORMATION},
};

using Layout = CWorkflowResultDlg::Layout;
// The position here is the column's number in the list. The three texts of WBCRESULTENTRY go into
// columns 1 to 3, so their order must follow this one.
constexpr struct {
    UINT title;
    LONG Layout::*width;
} columns[] = {
    {IDS_WBC_COLUMN_TYPE, &Layout::m_nWidthType},
    {IDS_WBC_COLUMN_OBJECT, &Layout::m_nWidthObject},
    {IDS_WBC_COLUMN_ACTION, &Layout::m_nWidthAction},
    {IDS_WBC_COLUMN_MESSAGE, &Layout::m_nWidthMessage},
};
// Limits for the stored widths, before scaling to the screen: a stored 0 is shown as 8, and 100000
// as 4096.
constexpr LONG narrowestColumn = 8, widestColumn = 4096;

// Pairs of control id and help topic, ended by a pair of zeros.
constexpr DWORD controlTopics[] = {
    IDC_WBC_RESULTLIST, 1801, IDC_WBC_WARNINGS, 1802, IDC_WBC_INFORMATION, 1803, IDOK, 1804, 0, 0};
constexpr CBarDialogHelp help(1800, controlTopics);

WBCRESULTENTRY ReadEntry(const HM::IP<HM::IDSC_Vector>& fields) {
    WBCRESULTENTRY entry;
    const auto values = GetValues(fields);
    // One test covers all five fields as long as WFRESULT_MESSAGE is the highest index used below.
    // A shorter record gives an entry without severities, which ReadResults drops.
    if (values.size() <= HM::WFRESULT_MESSAGE)
        return entry;
    values[HM::WFRESULT_ID]->GetLong(&entry.id);
    values[HM::WFRESULT_FLAGS]->GetLong(&entry.severities);
    entry.texts = {GetText(values[HM::WFRESULT_OBJECT]), GetText(values[HM::WFRESULT_ACTION]),
                   GetText(values[HM::WFRESULT_MESSAGE])};
    return entry;
}

std::vector<WBCRESULTENTRY> ReadResults(HM::IHollowmere* pRoot) {
    HM::IP<HM::IWFDescription> description;
    HM::IP<HM::IWFView> view;
    HM::IP<HM::IDSC_Vector> results;
    // A failure at any of these steps gives an empty list, just like a run that reported nothing.
    if (FAILED(GetRootWorkflow(pRoot, description)) || FAILED(CreateOnRoot(pRoot, HM::CLSID_WFView, view)) ||
        FAILED(view->Initialize(pRoot, pRoot)) ||
        FAILED(view->GetResults(description, HM::WFSEVERITY_ALL, results.Out(), nullptr)))
        return {};
    std::vector<WBCRESULTENTRY> entries;
    for (const auto& value : GetValues(results)) {
        WBCRESULTENTRY entry = ReadEntry(ObjectOf<HM::IDSC_Vector>(value));
        // An entry needs a known severity and at least one text that isn't empty.
        if ((entry.severities & HM::WFSEVERITY_ALL) && !std::ranges::all_of(entry.texts, &CString::IsEmpty))
            entries.push_back(std::move(entry));
    }
    return entries;
}

void CopyText(const CWindow& source, CWindow target) {
    CString text;
    source.GetWindowText(text);
    target.SetWindowText(text);
}

} // namespace

// ---- the list ----

void CWorkflowResultDlg::OnUpdateResult(HM::IHollowmere* pRoot, bool inPlace) {
    m_lstResults = ReadResults(pRoot);
    FillList(inPlace);
}

void CWorkflowResultDlg::FillList(bool inPlace) {
    if (!inPlace)
        m_wndList.SendMessage(LVM_DELETEALLITEMS);
    if (m_lstResults.empty())
        return; // what is listed stays until there is something else, or the list begins anew
    // row is the next position to fill. An entry that is already there keeps its row, and another
    // is inserted before what stands there. With rows 1 and 3 and entries 1, 2 and 3, entry 1
    // matches, 2 is inserted at position 1, and 3 matches at position 2. An entry of a hidden kind
    // takes no row.
    int row = 0;
    for (const WBCRESULTENTRY& entry : m_lstResults) {
        if (RowShows(row, entry))
            ++row;
        else if (entry.severities & m_layout.m_dwSeverityFlags)
            InsertRow(row++, entry);
    }
    // What lies beyond the last entry is left over. It is deleted from the end, so that the
    // remaining indexes stay valid: with 5 rows and row at 3, first 4 goes, then 3.
    for (LRESULT count = m_wndList.SendMessage(LVM_GETITEMCOUNT); count > row; --count)
        m_wndList.SendMessage(LVM_DELETEITEM, WPARAM(count - 1));
    // The list selects one row at a time.
    LVITEMW selected{.state = LVIS_SELECTED | LVIS_FOCUSED, .stateMask = LVIS_SELECTED | LVIS_FOCUSED};
    // For an empty list the index would be -1, which the control takes as all rows.
    if (row > 0)
        m_wndList.SendMessage(LVM_SETITEMSTATE, WPARAM(row - 1), reinterpret_cast<LPARAM>(&selected));
}

bool CWorkflowResultDlg::RowShows(int row, const WBCRESULTENTRY& entry) const {
    // Past the last row LVM_GETITEMW fails, so the answer is no and the entry gets appended. Only
    // the id is compared: an entry that keeps its id keeps the text it was first listed with.
    LVITEMW item{.mask = LVIF_PARAM, .iItem = row};
    return m_wndList.SendMessage(LVM_GETITEMW, 0, reinterpret_cast<LPARAM>(&item)) && item.lParam == entry.id;
}

void CWorkflowResultDlg::InsertRow(int row, const WBCRESULTENTRY& entry) {
    // Expects an entry with at least one of the flags in kinds.
    const auto kind =
        std::ranges::find_if(kinds, [&](const Kind& each) { return entry.severities & each.severity; });
    CString text = LoadBarString(kind->text);
    // lParam carries the id that RowShows compares on the next update.
    LVITEMW item{.mask = LVIF_TEXT | LVIF_IMAGE | LVIF_PARAM,
                 .iItem = row,
                 .pszText = text.GetBuffer(0),
                 .iImage = m_kindImages[size_t(kind - kinds)],
                 .lParam = entry.id};
    m_wndList.SendMessage(LVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&item));
    // Each text is copied because GetBuffer needs a string it may change. iSubItem starts at 0, so
    // the texts land in columns 1 to 3.
    for (CString cell : entry.texts) {
        ++item.iSubItem;
        item.pszText = cell.GetBuffer(0);
        m_wndList.SendMessage(LVM_SETITEMTEXTW, WPARAM(row), reinterpret_cast<LPARAM>(&item));
    }
}

void CWorkflowResultDlg::SetColumnTitles(UINT message) {
    for (size_t i = 0; i < std::size(columns); ++i) {
        CString title = LoadBarString(columns[i].title);
        // Only the text is given, so changing a title leaves the column's width as it is; new
        // columns get theirs from OnUpdateUI.
        LVCOLUMNW column{.mask = LVCF_TEXT, .pszText = title.GetBuffer(0)};
        m_wndList.SendMessage(message, i, reinterpret_cast<LPARAM>(&column));
    }
}

LRESULT CWorkflowResultDlg::OnSeverity(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    // The id must belong to one of the check boxes in kinds, so the range in the message map may
    // cover no other control.
    const LONG severity = std::ranges::find(kinds, wID, &Kind::checkBox)->severity;
    m_layout.m_dwSeverityFlags =
        (m_layout.m_dwSeverityFlags & ~severity) | (IsDlgButtonChecked(wID) ? severity : 0);
    // An update in place would not do: it keeps rows that are already there without asking whether
    // their kind is still wanted.
    FillList(false);
    return 0;
}

// ---- layout ----

LRESULT CWorkflowResultDlg::OnInitDialog(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    ModifyStyleEx(0, WS_EX_CONTEXTHELP);
    // The pictures belong to the object and are loaded once, even if its window is created again.
    if (m_kindImages.empty())
        for (const Kind& kind : kinds)
            m_kindImages.push_back(m_images.LoadAlpha(_AtlBaseModule.GetResourceInstance(), kind.bitmap));
    // The header sends its notifications to its parent, the list, and not to the dialog. Without
    // subclassing, OnColumnChanged would never be called.
    m_wndList.SubclassWindow(GetDlgItem(IDC_WBC_RESULTLIST));
    m_wndList.SendMessage(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_LABELTIP | LVS_EX_FULLROWSELECT);
    m_wndList.SendMessage(LVM_SETIMAGELIST, LVSIL_SMALL, reinterpret_cast<LPARAM>(HIMAGELIST(m_images)));
    SetColumnTitles(LVM_INSERTCOLUMNW);
    CWindow(reinterpret_cast<HWND>(m_wndList.SendMessage(LVM_GETHEADER))).ModifyStyle(0, HDS_BUTTONS);
    SendMessage(WM_WBC_UPDATERESULTUI);
    return TRUE;
}

// The values may come from a damaged stream, or from a larger screen.
LRESULT CWorkflowResultDlg::OnUpdateUI(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    for (size_t i = 0; i < std::size(columns); ++i)
        m_wndList.SendMessage(
            LVM_SETCOLUMNWIDTH, i,
            ground::onThisScreen(std::clamp(m_layout.*columns[i].width, narrowestColumn, widestColumn)));
    for (const Kind& kind : kinds)
        if (kind.checkBox)
            CheckDlgButton(kind.checkBox, (m_layout.m_dwSeverityFlags & kind.severity) != 0);
    CRect screen, own;
    SystemParametersInfo(SPI_GETWORKAREA, 0, &screen, 0);
    GetWindowRect(&own);
    // The right and bottom edges are fitted first, then the left and top, which win if the window
    // is larger than the work area. With a work area from 0 to 1920 and a window 600 wide, a
    // stored 3000 becomes 1320; a window 2000 wide is placed at 0.
    SetWindowPos(nullptr, std::max(screen.left, std::min(m_layout.m_nX, screen.right - own.Width())),
                 std::max(screen.top, std::min(m_layout.m_nY, screen.bottom - own.Height())), 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    FillList(false);
    return 0;
}

LRESULT CWorkflowResultDlg::OnColumnChanged(int idCtrl, NMHDR* pHeader, BOOL& bHandled) {
    for (size_t i = 0; i < std::size(columns); ++i)
        m_layout.*columns[i].width = ground::onUsualScreen(int(m_wndList.SendMessage(LVM_GETCOLUMNWIDTH, i)));
    // The list itself must still get its header's notification.
    bHandled = FALSE;
    return 0;
}

// A hidden dialog moves while it is created, before the stored position has been applied.
LRESULT CWorkflowResultDlg::OnMove(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    if (CRect own; IsWindowVisible() && GetWindowRect(&own)) {
        m_layout.m_nX = own.left;
        m_layout.m_nY = own.top;
    }
    bHandled = FALSE;
    return 0;
}

// Takes places and texts from a second dialog, made from the new language's template.
void CWorkflowResultDlg::UpdateLanguage() {
    const HWND hFocus = GetFocus();
    CWorkflowResultDlg model;
    if (!m_hWnd || !model.Create(m_hWnd))
        return;
    CRect size;
    model.GetWindowRect(&size);
    SetWindowPos(nullptr, &size, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    // Both child lists are walked in step, so the templates of all languages must have the same
    // controls in the same order. The walk ends with the shorter list.
    for (CWindow own = GetWindow(GW_CHILD), other = model.GetWindow(GW_CHILD); own && other;
         own = own.GetWindow(GW_HWNDNEXT), other = other.GetWindow(GW_HWNDNEXT)) {
        const CRect place = GetRectInParent(other);
        own.MoveWindow(&place);
        CopyText(other, own);
    }
    CopyText(model, m_hWnd);
    SetColumnTitles(LVM_SETCOLUMNW);
    // Without a root this empties the list, whose rows still name their kinds in the former
    // language. They come back with the next reading of the results.
    OnUpdateResult(nullptr, false);
    model.DestroyWindow();
    ::SetFocus(hFocus);
}

// ---- showing, hiding, help ----

LRESULT CWorkflowResultDlg::OnHide(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    ShowWindow(SW_HIDE);
    return 0;
}

LRESULT CWorkflowResultDlg::OnShowWindow(UINT uMsg, WPARAM shown, LPARAM lParam, BOOL& bHandled) {
    if (shown)
        CDialogMessageHook::InstallHook(m_hWnd);
    else
        CDialogMessageHook::UninstallHook(m_hWnd);
    bHandled = FALSE;
    return 0;
}

LRESULT CWorkflowResultDlg::OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    // Destroying counts as hiding, so the hook doesn't outlive a window that was still visible.
    // For a hidden one UninstallHook runs a second time.
    return OnShowWindow(uMsg, FALSE, lParam, bHandled);
}

LRESULT CWorkflowResultDlg::OnHelpInfo(UINT uMsg, WPARAM wParam, LPARAM info, BOOL& bHandled) {
    return help.OnHelpInfo(m_hWnd, info);
}

LRESULT CWorkflowResultDlg::OnSysCommand(UINT uMsg, WPARAM command, LPARAM lParam, BOOL& bHandled) {
    // The message counts as handled here, so the default procedure doesn't go on to close the
    // window, and its rows are kept.
    if (command == SC_CLOSE)
        ShowWindow(SW_HIDE);
    else
        bHandled = help.OnSysCommand(m_hWnd, command);
    return 0;
}
