// A control that shows a document: a window of its own, events, and a listener for user-interface matters.
// The class adds what is special about it:
//
//     class CTvc : public CVisualControl<CTvc, ITvc, &CLSID_Tvc, &DIID__ITvcEvents>, public ICmnVisual {
//         static constexpr const char* logName = "Tvc";
//         static constexpr LogChannel logChannel = LogChannel::Thumbnails;
//         BEGIN_COM_MAP(CTvc)
//         COM_INTERFACE_ENTRY(ICmnVisual)
//         CONTROL_INTERFACE_ENTRIES(ITvc)
//         END_COM_MAP()
//     };
//
// Its message map names the handlers below for the messages of its document and its view, and ends with
// CHAIN_MSG_MAP(CComControl<CTvc>) and DEFAULT_REFLECTION_HANDLER(). For its properties see PropertyTable.h.
#pragma once

#include "frame/control/AttachedDocument.h"
#include "frame/control/BasicControl.h"
#include "frame/control/PropertyTable.h"
#include "frame/control/UIHelperCallback.h"
#include "frame/control/UIResource.h"

template <class T, class Interface, const CLSID* pclsid, const IID* pEvents>
class CVisualControl : public CBasicControl<T, Interface, pclsid>,
                       public CStorableControl<T>,
                       public CProxyICmnVisualUIHelperCallback<T>,
                       public IProvideClassInfo2Impl<pclsid, pEvents> {
public:
    void FinalRelease() {
        CBasicControl<T, Interface, pclsid>::FinalRelease();
        static_cast<T*>(this)->Int_Detach();
    }

protected:
    // As for CAttachedDocument.
    CVisualControl(const char* handlerName, UINT settingsMessage)
        : m_document(handlerName, settingsMessage, T::logChannel) {
        this->m_bWindowOnly = true;
    }

    // The library uses the language of the document that was attached or changed last.
    void OnUILangChange() {
        LogHandler("OnUILangChange");
        FollowUILanguage(m_document.GetRoot());
    }
    LRESULT OnDocumentCDChange(UINT, WPARAM event, LPARAM, BOOL&) { // for the settings message
        LogHandler("OnDocumentCDChange");
        if (CAttachedDocument::TakeLanguageChange(event)) {
            static_cast<T*>(this)->OnUILangChange();
            this->RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
        }
        return 0;
    }

    // Notifications from the view, passed on to the host.
    LRESULT OnSetMessageString(UINT, WPARAM, LPARAM text, BOOL&) {
        LogHandler("OnSetMessageString");
        if (const CComBSTR copy(reinterpret_cast<LPCWSTR>(text)); copy)
            this->Fire_SetMessageString(copy);
        return 0;
    }
    LRESULT OnSetHelp(UINT, WPARAM context, LPARAM id, BOOL&) {
        LogHandler("OnSetHelp");
        this->Fire_SetHelp(VARIANT_BOOL(context), LONG(id));
        return 0;
    }
    LRESULT OnEnterModal(UINT, WPARAM, LPARAM, BOOL&) { // 1: the host refuses
        LogHandler("OnEnterModal");
        VARIANT_BOOL cancel = VARIANT_FALSE;
        this->Fire_EnterModal(&cancel);
        return cancel == VARIANT_TRUE;
    }
    LRESULT OnLeaveModal(UINT, WPARAM, LPARAM, BOOL&) {
        LogHandler("OnLeaveModal");
        this->Fire_LeaveModal();
        return 0;
    }

    CAttachedDocument m_document;

private:
    static void LogHandler(const char* name) {
        constexpr LogChannel traceChannel = T::logChannel;
        TRACE_MESSAGE(Detail, T::logName, ".", name, ".");
    }
};

#define CONTROL_INTERFACE_ENTRIES(Interface)                                                                 \
    BASIC_INTERFACE_ENTRIES(Interface)                                                                       \
    STORABLE_INTERFACE_ENTRIES()                                                                             \
    COM_INTERFACE_ENTRY(IProvideClassInfo)                                                                   \
    COM_INTERFACE_ENTRY(IProvideClassInfo2)
