/*
 * Carries the advanced scanner items between the dialog and the settings. Notifications enter
 * through OnAdvCommand, which picks a handler from a table; the handler writes the setting and
 * refreshes the items that depend on it. The scan area exists as a rectangle in the settings, a
 * rectangle in the preview and four margins, and a change to one is carried to the others. Paper
 * changes arrive by a callback that the constructor places in the settings. The controls have to
 * be bound before they are filled, and m_bFilling keeps the handler's own changes from coming back
 * as input.
 */
#include "controls/scanner/BaseAdvHandler.h"

#include "controls/scanner/ResourceIds.h"
#include "controls/scanner/ScannerLists.h"
#include "controls/scanner/ScannerTrace.h"
#include "controls/scanner/TestScan.h"
#include "frame/control/ScopedValue.h"
#include "platform/mfc/App.h"

#include <vector>

namespace {

// The rows are indexed by Edge, as are m_editMargins and m_margins, so their order has to follow
// that enumeration. A swapped row would bind a field to the wrong side.
constexpr struct {
    int nID;
    const char *szOnChanged, *szValidate; // names in the log
} marginFields[EDGE_COUNT] = {
    {IDC_SPC_LEFT, "OnChangedLMargin", "ValidateLMargin"},
    {IDC_SPC_TOP, "OnChangedTMargin", "ValidateTMargin"},
    {IDC_SPC_RIGHT, "OnChangedRMargin", "ValidateRMargin"},
    {IDC_SPC_BOTTOM, "OnChangedBMargin", "ValidateBMargin"},
};

// The caller's text has to end with the label of the left value, since only the other three labels
// are added here.
void TraceRect(const char* szStart, const CRect& rcRes) {
    TRACE_MESSAGE(Detail, szStart, rcRes.left, "> <rcRes.top = ", rcRes.top, "> <rcRes.right = ", rcRes.right,
                  "> <rcRes.bottom = ", rcRes.bottom, ">");
}

// Disables a dialog's controls and its top-level window; afterwards those that were enabled are so again.
class CDisabledItems {
public:
    // The focus is noted before anything is disabled, because a disabled window cannot keep it.
    explicit CDisabledItems(const CWnd& dialog) : m_hFocus(GetFocus()) {
        // Visits the direct children only; a control nested deeper is blocked through its parent.
        for (HWND hItem = GetWindow(dialog.m_hWnd, GW_CHILD); hItem; hItem = GetWindow(hItem, GW_HWNDNEXT))
            Disable(hItem);
        // Sends a pending WM_PAINT directly instead of leaving it to the message queue.
        UpdateWindow(dialog.m_hWnd);
        // The dialog may be a page inside a larger window, so the root is blocked too, with
        // whatever else it holds.
        Disable(GetAncestor(dialog.m_hWnd, GA_ROOT));
    }
    ~CDisabledItems() {
        // The windows are enabled first, since SetFocus fails on a disabled one.
        for (const HWND hWnd : m_disabled)
            EnableWindow(hWnd, TRUE);
        SetFocus(m_hFocus);
    }
    // A copy would enable the windows when it is destroyed, while the original still counts on
    // them being disabled.
    CDisabledItems(const CDisabledItems&) = delete;
    CDisabledItems& operator=(const CDisabledItems&) = delete;

private:
    void Disable(HWND hWnd) {
        // EnableWindow returns nonzero if the window was already disabled. Such a window is not
        // recorded, so a control that was grey before stays grey afterwards.
        if (!EnableWindow(hWnd, FALSE))
            m_disabled.push_back(hWnd);
    }

    const HWND m_hFocus;
    std::vector<HWND> m_disabled;
};

} // namespace

CBaseAdvHandler::CBaseAdvHandler(CWnd& owner, const char* szOwnerName, CScannerSettings& settings)
    : m_owner(owner), m_szOwnerName(szOwnerName), m_settings(settings) {
    // The callback captures this handler, and the settings can change their paper before the
    // controls exist, hence the test for the preview's window.
    m_settings.m_onPaperChange = [this] {
        if (m_preview.m_hWnd)
            ShowPaper();
    };
}

// Takes the callback back, as it would otherwise point to a destroyed handler. The settings
// therefore have to outlive the handler.
CBaseAdvHandler::~CBaseAdvHandler() { m_settings.m_onPaperChange = nullptr; }

void CBaseAdvHandler::BindAdvControls(CDataExchange* pDX) {
    DDX_Control(pDX, IDC_SPC_DUPLEX, m_comboDuplex);
    DDX_Control(pDX, IDC_SPC_STARTMODE, m_comboStartMode);
    DDX_Control(pDX, IDC_SPC_KEEPUI, m_checkKeepUI);
    DDX_Control(pDX, IDC_SPC_COLORMODE, m_comboColorMode);
    DDX_Control(pDX, IDC_SPC_DROPOUT, m_comboDropout);
    DDX_Control(pDX, IDC_SPC_TESTSCAN, m_buttonTestScan);
    DDX_Control(pDX, IDC_SPC_PREVIEW, m_preview);
    for (int edge = 0; edge < EDGE_COUNT; ++edge)
        DDX_Control(pDX, marginFields[edge].nID, m_editMargins[edge]);
}

// The lists are loaded first, because UpdateDropoutCLRCombo selects a row in one of them and
// SizeComboBox is to see their entries.
void CBaseAdvHandler::UpdateAdvControls() {
    TRACE_CALL("BaseAdvHandler.UpdateAdvControls");
    m_settings.LoadAdvCombos(m_comboDuplex, m_comboStartMode, m_checkKeepUI, m_comboColorMode,
                             m_comboDropout);
    for (CComboBox* pCombo : {&m_comboDuplex, &m_comboStartMode, &m_comboColorMode, &m_comboDropout})
        SizeComboBox(*pCombo);
    UpdateDropoutCLRCombo();
    m_settings.ResetScanRects(/*bKeep*/ true);
}

// Derives the state of the items from the settings and the lists, so it has to run again after
// either changes. The duplex and colour lists need at least two entries to offer a choice. The
// dropout list needs one entry and a mode other than colour.
void CBaseAdvHandler::EnableAdvControls() {
    TRACE_MESSAGE(Detail, "BaseAdvHandler.EnableAdvControls.");
    const bool bFree = !m_settings.IsLocked();
    m_comboDuplex.EnableWindow(bFree && m_comboDuplex.GetCount() > 1);
    m_comboColorMode.EnableWindow(bFree && m_comboColorMode.GetCount() > 1);
    m_comboDropout.EnableWindow(bFree && m_settings.m_nColorMode != SCAN_COLOUR &&
                                m_comboDropout.GetCount() > 0);
    // Without a scan area there is nothing to drag or to give margins to, so the whole group goes
    // grey.
    EnableScanPreviewGroup(bFree && !m_settings.m_rcScanArea.IsRectEmpty());
}

void CBaseAdvHandler::EnableScanPreviewGroup(bool bEnable) {
    TRACE_MESSAGE(Detail, "BaseAdvHandler.EnableScanPreviewGroup: <bEnable = ", int(bEnable), ">");
    m_buttonTestScan.EnableWindow(bEnable);
    m_preview.EnableWindow(bEnable);
    for (CEdit& edit : m_editMargins)
        edit.EnableWindow(bEnable);
}

// Runs the handler whose row matches both the control and the code. While m_bFilling is set no row
// runs and the result is false.
bool CBaseAdvHandler::OnAdvCommand(UINT nID, UINT nCode) {
    static constexpr struct {
        UINT nID;
        UINT nCode;
        void (CBaseAdvHandler::*handle)();
    } rows[] = {
        {IDC_SPC_DUPLEX, CBN_SELCHANGE, &CBaseAdvHandler::OnChangeDuplexMode},
        {IDC_SPC_STARTMODE, CBN_SELCHANGE, &CBaseAdvHandler::OnChangeStartMode},
        {IDC_SPC_KEEPUI, BN_CLICKED, &CBaseAdvHandler::OnBnKeepUIClicked},
        {IDC_SPC_COLORMODE, CBN_SELCHANGE, &CBaseAdvHandler::OnChangeColorMode},
        {IDC_SPC_DROPOUT, CBN_SELCHANGE, &CBaseAdvHandler::OnChangeDropoutColor},
        {IDC_SPC_PREVIEW, CScanPreview::areaChanged, &CBaseAdvHandler::OnAreaDragged},
        {IDC_SPC_LEFT, EN_UPDATE, &CBaseAdvHandler::OnChangedMargin<EDGE_LEFT>},
        {IDC_SPC_TOP, EN_UPDATE, &CBaseAdvHandler::OnChangedMargin<EDGE_TOP>},
        {IDC_SPC_RIGHT, EN_UPDATE, &CBaseAdvHandler::OnChangedMargin<EDGE_RIGHT>},
        {IDC_SPC_BOTTOM, EN_UPDATE, &CBaseAdvHandler::OnChangedMargin<EDGE_BOTTOM>},
        {IDC_SPC_TESTSCAN, BN_CLICKED, &CBaseAdvHandler::OnBnTestScanClicked},
    };
    for (const auto& row : rows) {
        if (row.nID != nID || row.nCode != nCode || m_bFilling)
            continue;
        // Handlers write to controls, which notify in turn; the flag makes those nested calls fall
        // through. It also stays set for the whole of a test scan.
        const CScopedValue filling(m_bFilling, true);
        (this->*row.handle)();
        // A test scan edits no setting, so it does not count as a change.
        return nID != IDC_SPC_TESTSCAN;
    }
    return false;
}

// ---- lists ----

void CBaseAdvHandler::OnChangeDuplexMode() {
    TRACE_MESSAGE(Detail, "BaseAdvHandler.OnChangeDuplexMode.");
    m_settings.m_nDuplexMode = SelectedData(m_comboDuplex);
}

void CBaseAdvHandler::OnChangeStartMode() {
    TRACE_MESSAGE(Detail, "BaseAdvHandler.OnChangeStartMode.");
    m_settings.m_nStartMode = SelectedData(m_comboStartMode);
    // Tests one bit of the start mode. EnableAdvControls does not touch this box, so its state is
    // set here.
    m_checkKeepUI.EnableWindow(!(m_settings.m_nStartMode & SCAN_START_DIRECT));
    EnableAdvControls();
}

void CBaseAdvHandler::OnBnKeepUIClicked() {
    TRACE_MESSAGE(Detail, m_szOwnerName, ".OnBnKeepUIClicked.");
    m_settings.m_bKeepUI = m_checkKeepUI.GetCheck() == BST_CHECKED;
}

void CBaseAdvHandler::OnChangeColorMode() {
    TRACE_MESSAGE(Detail, "BaseAdvHandler.OnChangeColorMode.");
    // The mode is stored first, since both calls below read it.
    m_settings.m_nColorMode = SelectedData(m_comboColorMode);
    UpdateDropoutCLRCombo();
    EnableAdvControls();
}

void CBaseAdvHandler::UpdateDropoutCLRCombo() {
    TRACE_CALL("BaseAdvHandler.UpdateDropoutCLRCombo");
    if (m_settings.m_nColorMode != SCAN_COLOUR)
        return;
    // SetCurSel sends no CBN_SELCHANGE, so the setting has to be written here as well.
    m_comboDropout.SetCurSel(0);
    m_settings.m_nDropoutColor = SCAN_DROPOUT_NONE;
}

void CBaseAdvHandler::OnChangeDropoutColor() {
    TRACE_MESSAGE(Detail, "BaseAdvHandler.OnChangeDropoutColor.");
    m_settings.m_nDropoutColor = SelectedData(m_comboDropout);
}

// ---- the scan area ----

void CBaseAdvHandler::ShowPaper() {
    // Runs before the test for an empty area, so that the group is also greyed when the method
    // returns early.
    EnableAdvControls();
    if (m_settings.m_rcScanArea.IsRectEmpty()) {
        m_preview.Reset(CRect());
        return;
    }
    CRect rcClient;
    m_preview.GetClientRect(&rcClient);
    // The preview gets its new paper before ShowScanArea, which converts the area by means of
    // GetScanSource.
    m_preview.Reset(FitPaper(rcClient.Size(), m_settings.m_sizePaper));
    TraceRect("ScannerSettings.GetScanSource: <rcRes.left = ", m_preview.GetScanSource());
    ShowScanArea();
    UpdateMargins();
}

void CBaseAdvHandler::ShowScanArea() {
    m_preview.SetScanArea(
        AreaToPreview(m_settings.m_rcScanArea, m_settings.m_sizePaper, m_preview.GetScanSource()));
}

// Also reached through the paper callback, outside OnAdvCommand, so it sets the flag itself.
// Otherwise each SetDlgItemInt would raise EN_UPDATE and be taken for typing.
void CBaseAdvHandler::UpdateMargins() {
    const CScopedValue filling(m_bFilling, true);
    m_margins = MarginsOf(m_settings.m_rcScanArea, m_settings.m_sizePaper);
    for (int edge = 0; edge < EDGE_COUNT; ++edge)
        m_owner.SetDlgItemInt(marginFields[edge].nID, UINT(m_margins[edge]));
}

// The dragged area is converted into the settings and then shown again from there, so that preview
// and margins both reflect the stored value.
void CBaseAdvHandler::OnAreaDragged() {
    TraceRect("ScannerSettings.GetScanArea: <rcRes.left = ", m_preview.GetScanArea());
    m_settings.m_rcScanArea = AreaFromPreview(m_preview.GetScanArea(), m_settings.m_rcScanArea,
                                              m_settings.m_sizePaper, m_preview.GetScanSource());
    ShowScanArea();
    UpdateMargins();
}

// Two opposite margins may not overlap. A value that passes becomes the accepted margin.
bool CBaseAdvHandler::ValidateMargin(Edge edge, int lNewVal) {
    // Opposite margins may add up to 100 at most. With 30 on the left, the right one may be 0 to
    // 70, and 71 is refused.
    if (lNewVal < 0 || lNewVal > 100 - m_margins[Opposite(edge)])
        return false;
    TRACE_MESSAGE(Detail, "BaseAdvHandler.", marginFields[edge].szValidate, ": <lNewVal = ", lNewVal, ">");
    m_margins[edge] = lNewVal;
    return true;
}

// One instance for each edge gives the handlers the signature without parameters that the table in
// OnAdvCommand needs. EN_UPDATE comes before the field is redrawn, so a refused number can be
// replaced before it shows.
template <Edge edge>
void CBaseAdvHandler::OnChangedMargin() {
    TRACE_MESSAGE(Detail, "BaseAdvHandler.", marginFields[edge].szOnChanged, ".");
    CString text;
    m_editMargins[edge].GetWindowText(text);
    // _wtoi gives 0 for an empty field, which therefore counts as a margin of 0.
    if (!ValidateMargin(edge, _wtoi(text))) {
        // Puts the last accepted margin back and selects it, so that the next key replaces it.
        m_owner.SetDlgItemInt(marginFields[edge].nID, UINT(m_margins[edge]));
        m_editMargins[edge].SetSel(0, -1);
        return;
    }
    // The field itself is not rewritten, which leaves the text and the caret alone while a number
    // is being typed.
    m_settings.m_rcScanArea =
        WithMargin(m_settings.m_rcScanArea, m_settings.m_sizePaper, edge, m_margins[edge]);
    ShowScanArea();
}

void CBaseAdvHandler::OnBnTestScanClicked() {
    TRACE_MESSAGE(Detail, m_szOwnerName, ".OnBnTestScanClicked.");
    bool bDone = false;
    // The general text stands unless the scan gives a reason of its own.
    CString strReason = LoadText(IDS_SPC_SCANFAILED);
    {
        // The block ends before the message box: the scan goes first, then the windows are enabled
        // and the focus returns, then the cursor is restored.
        const CWaitCursor wait;
        const CDisabledItems disabled(m_owner);
        const CTestScan scan(m_settings);
        // A stopped scan counts as done and brings no message. The window is tested because the
        // dialog may have been destroyed during the scan.
        bDone = scan.IsStopped() || (m_preview.m_hWnd && m_preview.LoadBmpFile(scan.GetFile()));
        if (!scan.GetReason().IsEmpty())
            strReason = scan.GetReason();
    }
    if (!bDone && m_owner.m_hWnd)
        m_owner.MessageBox(strReason, LoadText(IDS_SPC_CAPTION), MB_OK | MB_ICONEXCLAMATION);
}
