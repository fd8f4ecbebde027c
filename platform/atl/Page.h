// Property pages: an object that edits others in a dialog of its own, placed in a frame by the host.
//
//     class CPainterProps : public CComObjectRootEx<CComSingleThreadModel>, public CComCoClass<…>,
//                           public IPropertyPageImpl<CPainterProps>, public CDialogImpl<CPainterProps>
//
// The class sets its texts' ids in the constructor and overrides Apply.
#pragma once

#include "platform/atl/Object.h"
#include "platform/atl/Window.h"
#include "platform/com/Ole.h"

#include <vector>

namespace platform {

// The state of every page; the template below gives it access to the page's dialog.
class PropertyPageState {
public:
    CComPtr<IPropertyPageSite> m_pPageSite;
    IUnknown** m_ppUnk = nullptr; // the objects that the page edits
    ULONG m_nObjects = 0;
    SIZE m_size{0, 0};
    UINT m_dwTitleID = 0;
    UINT m_dwHelpFileID = 0;
    UINT m_dwDocStringID = 0;
    DWORD m_dwHelpContext = 0;
    BOOL m_bDirty = FALSE;

protected:
    // E_UNEXPECTED when the dialog isn't there.
    HRESULT describe(int templateId, PROPPAGEINFO* info);
    HRESULT keepObjects(ULONG count, IUnknown** objects);
    HRESULT translate(HWND page, MSG* message);

private:
    std::vector<CComPtr<IUnknown>> objects;
    std::vector<IUnknown*> pointers;
};

} // namespace platform

template <class T>
class IPropertyPageImpl : public IPropertyPage, public platform::PropertyPageState {
public:
    HRESULT SetPageSite(IPropertyPageSite* site) override {
        m_pPageSite = site;
        return S_OK;
    }
    HRESULT Activate(HWND parent, const RECT* place, BOOL) override {
        if (!place)
            return E_POINTER;
        return platform::answer([&]() -> HRESULT {
            if (!self()->Create(parent))
                return E_FAIL;
            return Move(place);
        });
    }
    HRESULT Deactivate() override {
        if (self()->m_hWnd)
            self()->DestroyWindow();
        return S_OK;
    }
    HRESULT GetPageInfo(PROPPAGEINFO* info) override {
        return platform::answer([&] { return describe(int(self()->IDD), info); });
    }
    HRESULT SetObjects(ULONG count, IUnknown** objects) override {
        return platform::answer([&] { return keepObjects(count, objects); });
    }
    HRESULT Show(UINT command) override {
        if (!self()->m_hWnd)
            return E_UNEXPECTED;
        self()->ShowWindow(int(command));
        return S_OK;
    }
    HRESULT Move(const RECT* place) override {
        if (!place)
            return E_POINTER;
        if (!self()->m_hWnd)
            return E_UNEXPECTED;
        self()->MoveWindow(place);
        m_size = {place->right - place->left, place->bottom - place->top};
        return S_OK;
    }
    HRESULT IsPageDirty() override { return m_bDirty ? S_OK : S_FALSE; }
    HRESULT Apply() override { return S_OK; }
    HRESULT TranslateAccelerator(MSG* message) override { return translate(self()->m_hWnd, message); }

    // The site is notified of each change of the flag.
    void SetDirty(BOOL dirty) {
        if (!m_bDirty == !dirty)
            return;
        m_bDirty = dirty;
        if (m_pPageSite)
            m_pPageSite->OnStatusChange(dirty ? PROPPAGESTATUS_DIRTY : PROPPAGESTATUS_CLEAN);
    }

    // For CHAIN_MSG_MAP; this class has no message map of its own.
    BOOL ProcessWindowMessage(HWND, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result) {
        BOOL handled = message == WM_STYLECHANGING;
        if (handled)
            result = OnStyleChange(message, wParam, lParam, handled);
        return handled;
    }
    // The frame's keyboard navigation must reach the page's controls.
    LRESULT OnStyleChange(UINT, WPARAM which, LPARAM styles, BOOL&) {
        if (int(which) != GWL_EXSTYLE)
            return 1;
        reinterpret_cast<STYLESTRUCT*>(styles)->styleNew |= WS_EX_CONTROLPARENT;
        return 0;
    }

private:
    T* self() { return static_cast<T*>(this); }
};
