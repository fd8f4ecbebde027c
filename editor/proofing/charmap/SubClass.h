// Subclasses a window that the bar does not own. Several subclasses of one window form a chain, which a
// message passes from the newest to the oldest.
#pragma once

#include "editor/proofing/charmap/CharMapBar.h"

#include <map>

class CCharMapBar::CSubClass {
public:
    CSubClass() = default;
    virtual ~CSubClass() { UnSubClassWindow(); }
    CSubClass(const CSubClass&) = delete;
    CSubClass& operator=(const CSubClass&) = delete;

    void SubClassWindow(HWND hWnd);
    void UnSubClassWindow(); // also removes the newer subclasses of the same window
    bool IsAttached() const { return m_hWnd != nullptr; }

protected:
    virtual LRESULT WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) = 0;
    virtual LRESULT OnDestroy(WPARAM wParam, LPARAM lParam); // detaches, then passes WM_DESTROY on
    virtual void OnSubclassed() {}
    LRESULT PassOn(UINT nMessage, WPARAM wParam, LPARAM lParam) const;

private:
    static LRESULT SubClassWndProc(HWND hWnd, UINT nMessage, WPARAM wParam, LPARAM lParam);
    static std::map<HWND, CSubClass*> s_mapSubClass; // the newest of each window

    WNDPROC m_pfnOldProc = nullptr;
    CSubClass* m_pPrev = nullptr;
    HWND m_hWnd = nullptr;
};
