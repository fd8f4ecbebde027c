// Tells the host, through the control, that a dialog or message box opens, and at the end of the scope that
// it has closed. The host may refuse it.
#pragma once

#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Window.h"

// Each control has its own numbers; CVisualControl::OnEnterModal and OnLeaveModal handle them.
struct CModalMessages {
    UINT nEnter; // a result other than 0 refuses
    UINT nLeave;
    bool bToParent = false; // the control listens at its own window instead of subclassing the view's
};

class CModalNotice {
public:
    CModalNotice(HWND hView, const CModalMessages& messages)
        : m_hView(hView), m_hListener(messages.bToParent ? GetParent(hView) : hView), m_hFocus(GetFocus()),
          m_nLeave(messages.nLeave), m_bEntered(!SendMessageW(m_hListener, messages.nEnter, 0, 0)) {}
    ~CModalNotice() {
        if (!m_bEntered)
            return;
        if (IsWindow(m_hFocus))
            SetFocus(m_hFocus);
        SendMessageW(m_hListener, m_nLeave, 0, 0);
    }
    CModalNotice(const CModalNotice&) = delete;
    CModalNotice& operator=(const CModalNotice&) = delete;

    // Also false when the host has destroyed the view during the notification.
    bool IsAllowed() const { return m_bEntered && IsWindow(m_hView); }

private:
    const HWND m_hView;
    const HWND m_hListener;
    const HWND m_hFocus;
    const UINT m_nLeave;
    const bool m_bEntered;
};
