// The base of every window that shows a document, on top of whatever window class it needs:
//
//     class CMyView : public CDocumentView<CMyView, CListCtrl> {
//         CMyView() : CDocumentView({"MyView", traceChannel}, m_eventTable, {WM_MY_ENTERMODAL,
//         WM_MY_LEAVEMODAL}) {} static const __event_info_class<CMyView> m_eventTable[];
//     };
//
// Events reach the members of the table without rows in the message map (EventBridge.h). The view is made
// with `new` and deletes itself with its window, but never while one of its messages or another CLifeGuard is
// active: after a call that can reach the host, check m_hWnd.
#pragma once

#include "frame/control/ModalNotice.h"
#include "frame/pages/DocumentBinding.h"
#include "platform/mfc/Wnd.h"

template <class View, class Window>
class CDocumentView : public Window, protected CDocumentBinding {
public:
    void PostNcDestroy() override { delete this; }

protected:
    using Event = CFrameworkEvent;

    CDocumentView(CLogName log, const __event_info_class<View>* eventTable, CModalMessages modalMessages)
        : CDocumentBinding(log), m_events(eventTable, log.channel), m_modalMessages(modalMessages) {}

    // Registers with m_pHollowmere, for the current window. `nameFormat` is "EHN_MyView_%d"; `scope` names
    // the caller in the log. Release them in OnDestroy.
    HRESULT RegisterEventHandler(const char* nameFormat, const char* scope) {
        return m_pHollowmere
                   ? m_events.Register(m_pHollowmere.get(), static_cast<View*>(this), this->m_hWnd,
                                       EventBridge::NameFor(nameFormat, static_cast<View*>(this)), scope)
                   : E_FAIL;
    }
    HRESULT ReleaseEventHandler(const char* scope) { return m_events.Release(scope); }

    // Runs `show`, which opens something modal, under a CModalNotice and returns its result; 0 when the host
    // refuses. The caller needs a CLifeGuard, as every message has.
    template <class Show>
    int ShowModal(Show show) {
        const CModalNotice notice(this->m_hWnd, m_modalMessages);
        return notice.IsAllowed() ? int(show()) : 0;
    }
    int ShowMessage(UINT nTextID, LPCWSTR caption, UINT nType) {
        CString text;
        text.LoadString(nTextID);
        return ShowModal([&] { return this->MessageBox(text, caption, nType); });
    }

    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override {
        return m_events.Dispatch(static_cast<View&>(*this), message, wParam) ||
               Window::OnWndMsg(message, wParam, lParam, result);
    }

private:
    CEventSubscription<View> m_events;
    const CModalMessages m_modalMessages;
};
