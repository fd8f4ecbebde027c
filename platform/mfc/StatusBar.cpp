/*
 * Shows panes of text in the common status-bar control. The list m_panes holds ids, texts, styles
 * and widths, and the control is only told what to show: placePanes turns the widths into edges
 * and showPane sends one text. SetIndicators fills the list and needs the window to exist. After
 * that, command handlers reach the panes through a small CCmdUI adapter on each update, and text
 * set on the bar itself goes to the first separator pane.
 */
#include "platform/widgets/StatusBar.h"

#include "platform/mfc/Bars.h"
#include "platform/mfc/CommandIds.h"
#include "platform/user/Drawing.h"

#include <algorithm>

IMPLEMENT_DYNAMIC(CStatusBar, CControlBar)

BEGIN_MESSAGE_MAP(CStatusBar, CControlBar)
ON_WM_SIZE()
ON_MESSAGE(WM_SETTEXT, &CStatusBar::OnSetText)
END_MESSAGE_MAP()

namespace {

constexpr int panePadding = 12, linePadding = 7;

HFONT fontOf(const CWnd& bar) {
    const auto font = reinterpret_cast<HFONT>(bar.SendMessage(WM_GETFONT));
    return font ? font : static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT));
}

class PaneState : public CCmdUI {
public:
    explicit PaneState(CStatusBar* bar) : bar(bar) { m_pOther = bar; }
    void Enable(BOOL enable) override {
        m_bEnableChanged = TRUE;
        bar->SetPaneStyle(int(m_nIndex),
                          (bar->GetPaneStyle(int(m_nIndex)) & ~SBPS_DISABLED) | (enable ? 0 : SBPS_DISABLED));
    }
    void SetCheck(int) override {}
    void SetText(LPCWSTR text) override { bar->SetPaneText(int(m_nIndex), text); }

private:
    CStatusBar* const bar;
};

} // namespace

BOOL CStatusBar::Create(CWnd* parent, DWORD style, UINT id) {
    m_dwStyle = style & CBRS_ALL & ~CBRS_BORDER_ANY; // the control draws its own line
    // The CCS styles stop the control from placing and sizing itself, so that the bar layout can
    // do it.
    return CWnd::Create(STATUSCLASSNAMEW, nullptr,
                        (style & ~CBRS_ALL) | WS_CHILD | CCS_NOPARENTALIGN | CCS_NORESIZE, CRect(), parent,
                        id);
}

BOOL CStatusBar::SetIndicators(const UINT* ids, int count) {
    const platform::Measure context(m_hWnd, fontOf(*this));
    m_panes.clear();
    for (int index = 0; index < count; ++index) {
        CString text;
        if (ids[index] != ID_SEPARATOR)
            text.LoadString(ids[index]);
        // A separator in first place is the message line, which stretches; elsewhere it is an
        // ordinary pane.
        const bool messageLine = index == 0 && ids[index] == ID_SEPARATOR;
        m_panes.push_back({ids[index], messageLine ? SBPS_STRETCH : SBPS_NORMAL,
                           platform::textWidth(context, text.GetString()), text});
    }
    // The parts must exist before texts can be sent to them.
    placePanes();
    for (int index = 0; index < count; ++index)
        showPane(index);
    return TRUE;
}

int CStatusBar::CommandToIndex(UINT id) const {
    const auto found = std::ranges::find(m_panes, id, &Pane::id);
    return found == m_panes.end() ? -1 : int(found - m_panes.begin());
}

void CStatusBar::GetItemRect(int index, LPRECT rectangle) const {
    *rectangle = {};
    SendMessage(SB_GETRECT, WPARAM(index), reinterpret_cast<LPARAM>(rectangle));
}

BOOL CStatusBar::SetPaneText(int index, LPCWSTR text, BOOL) {
    if (index < 0 || index >= int(m_panes.size()))
        return FALSE;
    if (const CString wanted(text); std::exchange(m_panes[size_t(index)].text, wanted) != wanted)
        showPane(index);
    return TRUE;
}

void CStatusBar::SetPaneStyle(int index, UINT style) {
    const Pane& pane = m_panes.at(size_t(index));
    SetPaneInfo(index, pane.id, style, pane.width);
}

void CStatusBar::SetPaneInfo(int index, UINT id, UINT style, int width) {
    Pane& pane = m_panes.at(size_t(index));
    pane.id = id;
    // Command updates repeat with the same state; leaving here spares a new layout and redraw.
    if (pane.style == style && pane.width == width)
        return;
    pane.style = style;
    pane.width = width;
    placePanes();
    showPane(index);
}

void CStatusBar::showPane(int index) {
    const Pane& pane = m_panes[size_t(index)];
    // The part index fills the low byte and the border flag lies above it. A disabled pane looks
    // empty, but its text is kept for when it is enabled again.
    SendMessage(SB_SETTEXTW, WPARAM(index) | (pane.style & SBPS_NOBORDERS),
                reinterpret_cast<LPARAM>(pane.style & SBPS_DISABLED ? u"" : pane.text.GetString()));
}

// The first stretching pane takes the spare width; exchange leaves none for another, and max keeps
// a narrow window from shrinking it. With a client width of 400 and pane widths 0 (stretching), 30
// and 40, each plus 12, 294 are spare and the edges are 306, 348 and 400.
void CStatusBar::placePanes() {
    CRect client;
    GetClientRect(client);
    int spare = client.Width();
    for (const Pane& pane : m_panes)
        spare -= pane.width + panePadding;
    std::vector<int> edges;
    int right = 0;
    for (const Pane& pane : m_panes) {
        right +=
            pane.width + panePadding + (pane.style & SBPS_STRETCH ? std::max(0, std::exchange(spare, 0)) : 0);
        edges.push_back(right);
    }
    SendMessage(SB_SETPARTS, edges.size(), reinterpret_cast<LPARAM>(edges.data()));
}

CSize CStatusBar::CalcFixedLayout(BOOL, BOOL) {
    const int height = platform::lineHeight(platform::Measure(m_hWnd, fontOf(*this))) + linePadding;
    return {32767, withBorders({0, height}, true).cy};
}

void CStatusBar::OnUpdateCmdUI(CFrameWnd* target, BOOL) {
    PaneState item(this);
    item.m_nIndexMax = UINT(m_panes.size());
    for (item.m_nIndex = 0; item.m_nIndex < m_panes.size(); ++item.m_nIndex)
        if ((item.m_nID = m_panes[item.m_nIndex].id) != ID_SEPARATOR)
            item.DoUpdate(target, FALSE);
}

void CStatusBar::OnSize(UINT type, int width, int height) {
    CControlBar::OnSize(type, width, height);
    placePanes();
}

// Without a separator pane the index is -1, SetPaneText returns FALSE and the control handles the
// message itself.
LRESULT CStatusBar::OnSetText(WPARAM, LPARAM text) {
    return SetPaneText(CommandToIndex(ID_SEPARATOR), reinterpret_cast<LPCWSTR>(text)) || Default();
}
