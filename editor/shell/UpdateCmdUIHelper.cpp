#include "editor/shell/UpdateCmdUIHelper.h"

#include "platform/mfc/App.h"
#include "platform/mfc/Bars.h"

CUpdateCmdUIHelper& CUpdateCmdUIHelper::GetInstance() {
    static CUpdateCmdUIHelper instance;
    return instance;
}

void CUpdateCmdUIHelper::Register(HWND hWnd) {
    if (!CWnd::FromHandlePermanent(hWnd))
        return;
    const std::lock_guard lock(m_lock);
    m_windowsByThread[::GetCurrentThreadId()].insert(hWnd);
}

void CUpdateCmdUIHelper::UnRegister(HWND hWnd) {
    const std::lock_guard lock(m_lock);
    const auto entry = m_windowsByThread.find(::GetCurrentThreadId());
    if (entry == m_windowsByThread.end())
        return;
    std::set<HWND>& windows = entry->second;
    if (windows.erase(hWnd) == 0) // its object may have lost the handle already
        std::erase_if(windows, [](HWND hOther) { return !::IsWindow(hOther); });
    if (windows.empty())
        m_windowsByThread.erase(entry);
}

std::set<HWND> CUpdateCmdUIHelper::GetWindows() {
    const std::lock_guard lock(m_lock);
    const auto entry = m_windowsByThread.find(::GetCurrentThreadId());
    return entry != m_windowsByThread.end() ? entry->second : std::set<HWND>();
}

// Works on a copy: any update may destroy windows or register others. A bar needs its frame to be up to date,
// which is told once for all its bars, since this runs after every key.
void CUpdateCmdUIHelper::DoUpdate() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    std::set<HWND> updated;
    const auto update = [&](HWND hWnd) {
        if (CWnd::FromHandlePermanent(hWnd) && updated.insert(hWnd).second)
            ::SendMessageW(hWnd, WM_IDLEUPDATECMDUI, TRUE, 0);
    };
    for (const HWND hWnd : GetWindows()) {
        if (const auto* pBar = DYNAMIC_DOWNCAST(CControlBar, CWnd::FromHandlePermanent(hWnd))) {
            const HWND hOwner = pBar->GetOwner() ? pBar->GetOwner()->m_hWnd : nullptr;
            const HWND hFloatingFrame = pBar->IsFloating() ? pBar->GetParentFrame()->m_hWnd : nullptr;
            update(hOwner);
            update(hFloatingFrame); // carries out a delayed hide
        }
        update(hWnd);
    }
}
