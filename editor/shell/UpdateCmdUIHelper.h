// Stands in for the framework's idle processing, which never runs in a host's message loop: it sends the idle
// update to the windows that have registered on the calling thread.
#pragma once

#include "platform/core/Types.h"

#include <map>
#include <mutex>
#include <set>

class CUpdateCmdUIHelper {
public:
    static CUpdateCmdUIHelper& GetInstance();

    void Register(HWND hWnd); // ignores a window without an object
    void UnRegister(HWND hWnd);
    void DoUpdate();

private:
    std::set<HWND> GetWindows();

    std::mutex m_lock;
    std::map<DWORD, std::set<HWND>> m_windowsByThread;
};
