// Controls whose face is a dialog template: as large as the template, on the container's background colour.
#pragma once

#include "platform/atl/Control.h"
#include "platform/gdi/Context.h"
#include "platform/gdi/Draw.h"

namespace platform {
// Of the current resource module's dialog, in 1/100 mm; zero when it is missing.
SIZE extentOfDialog(int templateId);
// Passes the colour on to the controls hosted in child windows.
void passBackColour(HWND window, OLE_COLOR colour);
} // namespace platform

template <class T>
class CComCompositeControl : public CComControl<T, CDialogImpl<T>> {
public:
    CComCompositeControl() { this->m_sizeExtent = this->m_sizeNatural = platform::extentOfDialog(T::IDD); }
    ~CComCompositeControl() override { DeleteObject(m_hbrBackground); }

    HWND Create(HWND parent, RECT& place, LPARAM parameter = 0) {
        const HWND window = CDialogImpl<T>::Create(parent, parameter);
        if (window) {
            SetBackgroundColorFromAmbient();
            this->MoveWindow(&place);
            this->ShowWindow(SW_SHOWNOACTIVATE);
        }
        return window;
    }

    // Also called when the container's colour changes; without one the dialog keeps the system's.
    HRESULT SetBackgroundColorFromAmbient() {
        OLE_COLOR colour = 0;
        COLORREF shown = 0;
        HRESULT done = this->GetAmbientBackColor(colour);
        if (SUCCEEDED(done))
            done = OleTranslateColor(colour, nullptr, &shown);
        if (FAILED(done))
            return done;
        DeleteObject(m_hbrBackground);
        m_hbrBackground = CreateSolidBrush(shown);
        platform::passBackColour(this->m_hWnd, colour);
        return this->FireViewChange();
    }

    using _CompositeBase = CComCompositeControl;
    BEGIN_MSG_MAP(CComCompositeControl)
    MESSAGE_HANDLER(WM_CTLCOLORDLG, OnBackground)
    MESSAGE_HANDLER(WM_CTLCOLORSTATIC, OnBackground)
    MESSAGE_HANDLER(WM_SETFOCUS, CComControlBase::OnSetFocus)
    MESSAGE_HANDLER(WM_KILLFOCUS, CComControlBase::OnKillFocus)
    MESSAGE_HANDLER(WM_MOUSEACTIVATE, CComControlBase::OnMouseActivate)
    END_MSG_MAP()

    HBRUSH m_hbrBackground = nullptr;

private:
    LRESULT OnBackground(UINT, WPARAM context, LPARAM, BOOL& handled) {
        handled = m_hbrBackground != nullptr;
        SetBkMode(reinterpret_cast<HDC>(context), TRANSPARENT);
        return reinterpret_cast<LRESULT>(m_hbrBackground);
    }
};
