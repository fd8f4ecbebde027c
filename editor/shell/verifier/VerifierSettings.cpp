// What the verifier remembers for each user.
#include "editor/shell/verifier/VerifierDriver.h"

#include "editor/shell/EditorFrame.h"
#include "editor/shell/EditorView.h"
#include "platform/mfc/App.h"

namespace {

// Given as the default when reading, it shows that an entry is missing. It also fails IsBarSize,
// so a missing size leaves the bar's own.
constexpr int NOT_STORED = -1;
constexpr int MAX_BAR_SIZE = 4096;
const CPoint DEFAULT_PLACE(100, 100); // of a floating bar whose stored place is off the screen

CString VerifierSection(LPCWSTR pszSection) { return CString(pszSection) + u"\\Verifier"; }
bool IsBarSize(int nSize) { return nSize > 0 && nSize <= MAX_BAR_SIZE; }

} // namespace

// The popup and the bar may each be absent. Without a bar, reading ends after the popup's zoom,
// and the entries for the bar stay unread.
void CVerifierDriver::LoadVerifierState(LPCWSTR pszSection) {
    const auto read = [section = VerifierSection(pszSection)](LPCWSTR pszEntry, int nDefault) {
        return int(AfxGetApp()->GetProfileInt(section, pszEntry, nDefault));
    };
    m_bVerifierEnabled = read(u"Enable", FALSE) != 0;
    m_bVerifierDynamic = read(u"Dynamic", TRUE) != 0;
    m_nVerifierSpan = read(u"DynamicSize", VERIFIER_SPAN_LINE);
    // A value other than the known spans, as from a damaged entry, counts as the whole line.
    if (m_nVerifierSpan != VERIFIER_SPAN_WORD && m_nVerifierSpan != VERIFIER_SPAN_THREEWORDS)
        m_nVerifierSpan = VERIFIER_SPAN_LINE;
    if (CPopupVer* const pPopup = GetPopupVerifier())
        pPopup->RestoreZoom(read(u"ZoomDynamic", CPopupVer::NO_ZOOM), read(u"ZoomDynamicDir", 0));

    CPopupDlgBar* const pBar = GetVerifierBar();
    if (!pBar)
        return;
    pBar->m_pPopupVer->RestoreZoom(read(u"ZoomDocked", CPopupVer::NO_ZOOM), read(u"ZoomDockedDir", 0));
    if (const int cy = read(u"SizeDockedCY", NOT_STORED); IsBarSize(cy))
        pBar->m_sizeDocked.cy = cy;
    // Width and height are taken together or not at all.
    if (const CSize size(read(u"SizeFloatingCX", NOT_STORED), read(u"SizeFloatingCY", NOT_STORED));
        IsBarSize(size.cx) && IsBarSize(size.cy))
        pBar->m_sizeFloating = size;

    const CPoint place(read(u"PosFloatingX", NOT_STORED), read(u"PosFloatingY", NOT_STORED));
    const bool bPlaced = place.x != NOT_STORED && place.y != NOT_STORED;
    CRect places = HLEScreen();
    // The place is the bar's upper left corner, so a bar that begins left of the screen or above
    // it may still reach into it. On a screen from 0 to 1920, x may lie from -4096 to 1919.
    places.TopLeft() -= CSize(MAX_BAR_SIZE, MAX_BAR_SIZE);
    const bool bOnScreen = bPlaced && places.PtInRect(place);
    // A bar floats only if its place was stored; otherwise it is docked, whatever the entry for
    // floating says.
    if (bPlaced && read(u"Floating", FALSE))
        m_view.GetEditorFrame()->FloatControlBar(pBar, bOnScreen ? place : DEFAULT_PLACE, CBRS_ALIGN_TOP);
    else
        m_view.GetEditorFrame()->DockControlBar(pBar, AFX_IDW_DOCKBAR_TOP);
    // The dock context uses this place when the user next makes a docked bar float.
    if (bOnScreen)
        pBar->m_pDockContext->m_ptMRUFloatPos = place;
    pBar->Show(IsVerifierBarShown() ? SW_SHOW : SW_HIDE);
    m_view.GetEditorFrame()->RecalcLayout(TRUE);
}

// The popup writes its own zoom when it is destroyed.
void CVerifierDriver::SaveVerifierState(LPCWSTR pszSection) const {
    const auto write = [section = VerifierSection(pszSection)](LPCWSTR pszEntry, int nValue) {
        AfxGetApp()->WriteProfileInt(section, pszEntry, nValue);
    };
    write(u"Enable", m_bVerifierEnabled);
    write(u"Dynamic", m_bVerifierDynamic);
    write(u"DynamicSize", m_nVerifierSpan);
    // Without a frame there is no bar to ask, and just the three settings above are written.
    if (!m_view.GetEditorFrame())
        return;
    const CPopupDlgBar& bar = m_view.GetEditorFrame()->GetVerifierBar();
    const CPopupDlgBar::CState state = bar.GetState();
    write(u"Floating", state.bFloating);
    write(u"ZoomDocked", state.nZoom);
    write(u"ZoomDockedDir", state.nZoomDir);
    write(u"SizeDockedCX", bar.m_sizeDocked.cx);
    write(u"SizeDockedCY", bar.m_sizeDocked.cy);
    write(u"SizeFloatingCX", bar.m_sizeFloating.cx);
    write(u"SizeFloatingCY", bar.m_sizeFloating.cy);
    write(u"PosFloatingX", state.ptFloating.x);
    write(u"PosFloatingY", state.ptFloating.y);
}
