/*
 * Shows a bar of characters and tells the host which one was chosen. The bar gets an edit control
 * without size as its editor, and text that arrives there reaches `OnChange`, which empties the
 * edit and fires the character to both kinds of listeners. `Attach` and `Detach` only change the
 * settings id by which the bar greys characters. Entry points that use MFC windows switch the
 * module state first, since the calls come from the host.
 */
#include "controls/auxiliary/Csc.h"

#include "platform/mfc/App.h"
#include "toolkit/host/Engine.h"
#include "toolkit/host/HostDocument.h"
#include "toolkit/kernel/Characters.h"

constexpr LogChannel traceChannel = LogChannel::CharacterSet;

HRESULT CCScClassFactory::CreateInstance(IUnknown* outer, REFIID id, void** result) {
    // Holds until the function returns, so that MFC uses this library's state and not the host's
    // while the control is constructed.
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    return CComClassFactory::CreateInstance(outer, id, result);
}

CCsc::CCsc() {
    TRACE_SCOPE("CCsc.CCsc");
    // The frame and the edit need a parent window, so the control must never be activated
    // windowless.
    m_bWindowOnly = TRUE;
}

CCsc::~CCsc() { TRACE_MESSAGE(Info, "CCsc.~CCsc Return ", 0); }

HRESULT CCsc::Attach(IUnknown* Document) {
    TRACE_SCOPE("Csc.Attach", "LPUNKNOWN = 0x%x", Document);
    const CComPtr<IUnknown> hold(GetUnknown());
    // Stays 0, the same as after `Detach`, when the object is neither a document nor an engine
    // client.
    LONG lSettingsId = 0;
    if (const CComQIPtr<IHDocument> pDocument(Document); pDocument)
        pDocument->GetSettingsId(&lSettingsId);
    else if (const CComQIPtr<IEngineClient> pClient(Document); pClient)
        pClient->GetSettingsId(&lSettingsId);
    SetSettingsId(lSettingsId);
    return trace.LogReturn(S_OK);
}

HRESULT CCsc::Detach() {
    TRACE_SCOPE("Csc.Detach");
    SetSettingsId(0);
    return trace.LogReturn(S_OK);
}

void CCsc::SetSettingsId(LONG lSettingsId) {
    // Before the window exists the id is only stored, and the first paint uses it.
    m_bar.m_nDefaultSID = lSettingsId;
    if (m_bar.m_hWnd) // other characters are grey now
        m_bar.RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
}

HRESULT CCsc::IsCharacterOCRAble(SHORT Char, VARIANT_BOOL* OCRAble) {
    if (!OCRAble)
        return E_POINTER;
    // The cast back undoes the sign: -223 becomes 0xFF21 again. Only the result of the conversion
    // counts, negative meaning that there is no internal code; `code` itself isn't used.
    WCHAR code = 0;
    *OCRAble = ChrConvUnicode2Internal(WCHAR(Char), &code) >= 0 ? VARIANT_TRUE : VARIANT_FALSE;
    TRACE_MESSAGE(Detail, "Csc.IsCharacterOCRAble: <bOCRAble = ", int(*OCRAble), ">");
    return S_OK;
}

LRESULT CCsc::OnCreate(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "Csc.OnCreate.");
    CWnd* pSelf = CWnd::FromHandle(m_hWnd);
    // Returning -1 from WM_CREATE makes the creation of the control's window fail.
    if (!m_frame.Create(pSelf, CRect(), m_bar, CBRS_BORDER_LEFT | CBRS_BORDER_TOP | CBRS_BORDER_BOTTOM) ||
        !m_edit.Create(WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL, CRect(), pSelf, 0))
        return -1;
    m_bar.SetEditor(&m_edit);
    CRect rcClient; // not every container sizes a control again after creating it
    GetClientRect(rcClient);
    m_frame.FitRows(rcClient);
    return 0;
}

LRESULT CCsc::OnDestroy(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Csc.OnDestroy.");
    bHandled = FALSE;
    return 0;
}

// The control is always as high as a whole number of rows.
LRESULT CCsc::OnWindowPosChanging(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_MESSAGE(Detail, "Csc.OnWindowPosChanging.");
    DefWindowProc(nMessage, wParam, lParam);
    auto* pPosition = reinterpret_cast<WINDOWPOS*>(lParam);
    // Under SWP_NOSIZE `cx` and `cy` mean nothing, and the first size messages come before
    // `OnCreate` has made the bar.
    if (!pPosition || (pPosition->flags & SWP_NOSIZE) || !m_bar.m_hWnd)
        return 0;
    CRect rcFrame;
    m_frame.GetWindowRect(rcFrame);
    // `FitRows` lays out the frame and returns the size it took. Writing that height back to `cy`
    // changes the size the window is about to get.
    if (rcFrame.Width() != pPosition->cx || rcFrame.Height() != pPosition->cy)
        pPosition->cy = m_frame.FitRows(CRect(0, 0, pPosition->cx, pPosition->cy)).Height();
    return 0;
}

LRESULT CCsc::OnChange(WORD nCode, WORD nID, HWND hControl, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Csc.OnChange.");
    CString text;
    m_edit.GetWindowText(text);
    // Emptying the edit below is a change as well and leads back here, so this test ends the
    // recursion.
    if (text.IsEmpty())
        return 0;
    m_edit.SetWindowText(u""); // first, since a listener may run a message loop or destroy the window

    // Listeners of the first event may release the control, and the second is still to be fired.
    const CComPtr<IUnknown> hold(GetUnknown());
    const auto ch = SHORT(text[0]);
    CProxy_ICscEvents::Fire_CharacterSelected(ch);
    CProxyICscEvents::Fire_CharacterSelected(ch);
    return 0;
}
