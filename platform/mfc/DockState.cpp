// Which bars a frame has where: read from it, given back to it, and kept in the settings.
#include "platform/mfc/App.h"
#include "platform/mfc/Bars.h"
#include "platform/user/System.h"

void CFrameWnd::GetDockState(CDockState& state) const {
    state.Clear();
    for (CControlBar* bar : m_bars) {
        // Dock bars get no entry of their own; they appear as m_nDockBarID in those of the bars
        // they hold.
        if (bar->IsDockBar() || !bar->m_hWnd)
            continue;
        CControlBarInfo info;
        info.m_nBarID = bar->GetDlgCtrlID();
        info.m_bVisible = bar->IsVisible();
        info.m_bFloating = bar->IsFloating();
        info.m_nMRUWidth = bar->m_nMRUWidth;
        if (const CDockContext* context = bar->m_pDockContext) {
            CPoint corner = context->m_ptMRUFloatPos;
            // While the bar floats, the present corner of its frame counts, not the one remembered
            // from before.
            if (info.m_bFloating) {
                CRect place;
                bar->GetParentFrame()->GetWindowRect(place);
                corner = place.TopLeft();
            }
            info.m_nFloatX = corner.x;
            info.m_nFloatY = corner.y;
            info.m_nFloatStyle = int(context->m_dwMRUFloatStyle);
        }
        // A docked bar is recorded where it is now, a floating one where an edge still remembers
        // it, so that it can return there after loading.
        for (CControlBar* candidate : m_bars) {
            if (!candidate->IsDockBar())
                continue;
            const CDockBar::Rows& rows = static_cast<CDockBar*>(candidate)->rows();
            for (size_t row = 0; row < rows.size(); ++row)
                for (const CDockBar::Place& place : rows[row])
                    // While it is docked, its earlier places don't matter.
                    if (place.bar == bar && (place.here || bar->IsFloating())) {
                        info.m_nDockBarID = candidate->GetDlgCtrlID();
                        info.m_nRow = int(row);
                        info.m_nOffset = place.offset;
                    }
        }
        state.m_arrBarInfo.push_back(info);
    }
}

// Works in three steps: match the entries to bars, rebuild the rows of every edge, then show and
// float. Entries whose id belongs to no bar of this frame are passed over.
void CFrameWnd::SetDockState(const CDockState& state) {
    // While this is set RecalcLayout returns at once, so the steps below never lay out this frame
    // half arranged. The former value is kept for a call from within a layout.
    const bool wasInLayout = std::exchange(m_inLayout, true); // once, at the end
    // Saved bars take their rows; the others of the same edge follow in rows of their own.
    std::map<CDockBar*, std::map<int, std::vector<CDockBar::Place>>> edges;
    // Points into the given state, which must not change before the end.
    std::vector<std::pair<CControlBar*, const CControlBarInfo*>> known;
    for (const CControlBarInfo& info : state.m_arrBarInfo)
        if (CControlBar* bar = GetControlBar(UINT(info.m_nBarID)); bar && !bar->IsDockBar()) {
            known.emplace_back(bar, &info);
            // Stored numbers can be anything, so widths and offsets are forced into a range that
            // the layout can add up.
            bar->m_nMRUWidth = std::clamp(info.m_nMRUWidth, 0, 32767);
            // Without an edge the bar is still known, but gets no row. A floating bar does get
            // one, marked as not being there.
            CDockBar* edge =
                info.m_nDockBarID && bar->m_pDockContext ? dockBar(UINT(info.m_nDockBarID), bar) : nullptr;
            if (edge)
                edges[edge][info.m_nRow].push_back(
                    {bar, std::clamp(info.m_nOffset, 0, 32767), !info.m_bFloating});
        }
    const auto isSaved = [&](const CControlBar* bar) {
        return std::any_of(known.begin(), known.end(), [&](const auto& entry) { return entry.first == bar; });
    };
    for (CControlBar* candidate : std::vector(m_bars)) {
        if (!candidate->IsDockBar())
            continue;
        CDockBar* edge = static_cast<CDockBar*>(candidate);
        CDockBar::Rows rows;
        // The map sorts by row number and gaps close up: rows 0, 2 and 5 become 0, 1 and 2.
        for (auto& [number, row] : edges[edge])
            rows.push_back(std::move(row));
        // Each row is copied, since saved bars are struck from it. They leave their old places
        // even when their entry names no edge; a row that held nothing else disappears.
        for (std::vector<CDockBar::Place> row : edge->rows()) {
            std::erase_if(row, [&](const CDockBar::Place& place) { return isSaved(place.bar); });
            if (!row.empty())
                rows.push_back(std::move(row));
        }
        edge->setRows(std::move(rows));
    }
    const CRect screen(0, 0, ::GetSystemMetrics(SM_CXSCREEN), ::GetSystemMetrics(SM_CYSCREEN));
    for (const auto& [bar, info] : known) {
        // Applied at once and before floating, because FloatControlBar shows the new frame only
        // when the bar is visible.
        bar->DelayShow(info->m_bVisible);
        bar->applyDelayed();
        if (!bar->m_pDockContext)
            continue;
        // Within reach, also when the screen has become smaller.
        const CPoint corner(std::clamp<LONG>(info->m_nFloatX, 0, screen.right - 40),
                            std::clamp<LONG>(info->m_nFloatY, 0, screen.bottom - 40));
        // The test is on the number as given, since clamping would turn CW_USEDEFAULT, which is
        // negative, into a real position at 0.
        if (info->m_nFloatX != CW_USEDEFAULT)
            bar->m_pDockContext->m_ptMRUFloatPos = corner;
        bar->m_pDockContext->m_dwMRUFloatStyle = DWORD(info->m_nFloatStyle);
        if (info->m_bFloating)
            FloatControlBar(bar, corner, DWORD(info->m_nFloatStyle));
    }
    // Must be restored first, or the layout that follows would return without doing anything.
    m_inLayout = wasInLayout;
    RecalcLayout();
}

namespace {

// Saving and loading both walk this table, so they agree on the names. Renaming an entry makes
// values stored under the former name unreadable.
constexpr std::pair<LPCWSTR, int CControlBarInfo::*> savedFields[] = {
    {u"BarID", &CControlBarInfo::m_nBarID},       {u"Visible", &CControlBarInfo::m_bVisible},
    {u"Floating", &CControlBarInfo::m_bFloating}, {u"DockBarID", &CControlBarInfo::m_nDockBarID},
    {u"Row", &CControlBarInfo::m_nRow},           {u"Offset", &CControlBarInfo::m_nOffset},
    {u"MRUWidth", &CControlBarInfo::m_nMRUWidth}, {u"FloatStyle", &CControlBarInfo::m_nFloatStyle},
    {u"FloatX", &CControlBarInfo::m_nFloatX},     {u"FloatY", &CControlBarInfo::m_nFloatY}};

// For the profile name Main and bar 2 this gives Main\Bar2.
CString sectionOf(LPCWSTR profileName, size_t bar) {
    CString section;
    section.Format(u"%s\\Bar%d", profileName, int(bar));
    return section;
}

} // namespace

void CDockState::SaveState(LPCWSTR profileName) const {
    CWinApp* application = AfxGetApp();
    if (!application)
        return;
    // Sections left from a longer list are not removed; loading stops at this count and ignores
    // them.
    application->WriteProfileInt(profileName, u"Bars", int(m_arrBarInfo.size()));
    for (size_t bar = 0; bar < m_arrBarInfo.size(); ++bar)
        for (const auto& [name, member] : savedFields)
            application->WriteProfileInt(sectionOf(profileName, bar), name, m_arrBarInfo[bar].*member);
}

void CDockState::LoadState(LPCWSTR profileName) {
    Clear();
    CWinApp* application = AfxGetApp();
    if (!application)
        return;
    constexpr UINT most = AFX_IDW_CONTROLBAR_LAST - AFX_IDW_CONTROLBAR_FIRST + 1;
    // No more entries than there are ids for bars. A stored -1 becomes a huge unsigned number and
    // is cut down as well.
    const UINT count = std::min(application->GetProfileInt(profileName, u"Bars", 0), most);
    for (UINT bar = 0; bar < count; ++bar) {
        CControlBarInfo info;
        // The initial value of the field serves as the default, so a missing entry leaves it
        // unchanged.
        for (const auto& [name, member] : savedFields)
            info.*member = int(application->GetProfileInt(sectionOf(profileName, bar), name, info.*member));
        m_arrBarInfo.push_back(info);
    }
}
