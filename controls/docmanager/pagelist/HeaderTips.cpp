/*
 * Gives a list header a tooltip window with one tool per cut-off title. CreateToolTip comes first;
 * UpdateToolTip then rebuilds all tools from the current columns, and without a tooltip window it
 * does nothing.
 */
#include "controls/docmanager/pagelist/HeaderTips.h"

#include "frame/control/TraceScope.h"

constexpr LogChannel traceChannel = LogChannel::DocumentManager;

void CHeaderTips::CreateToolTip(HWND hHeader) {
    TRACE_MESSAGE(Detail, "DetailView.CreateToolTip.");
    const INITCOMMONCONTROLSEX classes{sizeof classes, ICC_WIN95_CLASSES};
    InitCommonControlsEx(&classes);
    m_hHeader = hHeader;
    m_hHeaderTip =
        CreateWindowExW(WS_EX_TOPMOST, TOOLTIPS_CLASSW, nullptr, WS_POPUP | TTS_NOPREFIX | TTS_ALWAYSTIP, 0,
                        0, 0, 0, hHeader, nullptr, nullptr, nullptr);
}

void CHeaderTips::ClearTools() {
    TRACE_MESSAGE(Detail, "DetailView.ClearTools.");
    SendMessageW(m_hHeaderTip, TTM_ACTIVATE, FALSE, 0);
    for (LRESULT nCount = SendMessageW(m_hHeaderTip, TTM_GETTOOLCOUNT, 0, 0); nCount > 0; --nCount) {
        TOOLINFO tool{.cbSize = sizeof tool};
        // Asks for index 0 each time, as deleting moves the rest up. Counting down ends the loop
        // even if a call fails.
        if (SendMessageW(m_hHeaderTip, TTM_ENUMTOOLSW, 0, LPARAM(&tool)))
            SendMessageW(m_hHeaderTip, TTM_DELTOOLW, 0, LPARAM(&tool));
    }
}

void CHeaderTips::UpdateToolTip(const CListCtrl& list) {
    TRACE_MESSAGE(Detail, "DetailView.UpdateToolTip.");
    if (!m_hHeaderTip)
        return;
    ClearTools();
    const CHeaderCtrl& header = *list.GetHeaderCtrl();
    for (int i = 0; i < header.GetItemCount(); ++i) {
        WCHAR title[80] = {};
        LVCOLUMN column{.mask = LVCF_TEXT, .pszText = title, .cchTextMax = int(std::size(title))};
        // The tips then stay switched off, since ClearTools has deactivated them.
        if (!list.GetColumn(i, &column))
            return;
        // With TTF_SUBCLASS the tooltip watches the header's mouse messages itself.
        TOOLINFO tool{.cbSize = sizeof tool, .uFlags = TTF_SUBCLASS, .hwnd = m_hHeader, .lpszText = title};
        header.GetItemRect(i, &tool.rect);
        constexpr int margins = 12; // that the header leaves beside a title
        // A title 70 wide needs 82, so it gets a tip in a column of 80; one of 68 just fits.
        if (list.GetStringWidth(title) + margins > tool.rect.right - tool.rect.left)
            SendMessageW(m_hHeaderTip, TTM_ADDTOOLW, 0, LPARAM(&tool));
    }
    SendMessageW(m_hHeaderTip, TTM_ACTIVATE, TRUE, 0);
}

void CHeaderTips::DestroyToolTip() {
    TRACE_MESSAGE(Detail, "DetailView.DestroyToolTip.");
    if (!m_hHeaderTip)
        return;
    ClearTools();
    // Clearing the handle makes a second call harmless.
    DestroyWindow(std::exchange(m_hHeaderTip, nullptr));
}
