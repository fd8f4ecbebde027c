// What every control of the library is for its container: a control with a window of its own, an automation
// interface, a property map with pages, and listeners for its properties and user-interface matters. The
// class adds what is special about it:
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
// CHAIN_MSG_MAP(CComControl<CTvc>) and DEFAULT_REFLECTION_HANDLER().
#pragma once

#include "frame/control/AttachedDocument.h"
#include "frame/control/Registration.h"
#include "frame/control/RegistrationIds.h"
#include "frame/control/TraceScope.h"
#include "frame/control/UIHelperCallback.h"
#include "frame/control/UIResource.h"
#include "platform/atl/Control.h"

template <class T, class Interface, const CLSID* pclsid, const IID* pEvents>
class CVisualControl : public CComObjectRootEx<CComSingleThreadModel>,
                       public IDispatchImpl<Interface>,
                       public IPersistStreamInitImpl<T>,
                       public IOleControlImpl<T>,
                       public IOleObjectImpl<T>,
                       public IOleInPlaceActiveObjectImpl<T>,
                       public IViewObjectExImpl<T>,
                       public IOleInPlaceObjectWindowlessImpl<T>,
                       public ISupportErrorInfoImpl<&__uuidof(Interface)>,
                       public IConnectionPointContainerImpl<T>,
                       public IPropertyNotifySinkCP<T>,
                       public CProxyICmnVisualUIHelperCallback<T>,
                       public IPersistStorageImpl<T>,
                       public ISpecifyPropertyPagesImpl<T>,
                       public IQuickActivateImpl<T>,
                       public IDataObjectImpl<T>,
                       public IProvideClassInfo2Impl<pclsid, pEvents>,
                       public CComCoClass<T, pclsid>,
                       public CComControl<T> {
public:
    // A container should have closed the control before; one that hasn't must not keep a dead window.
    void FinalRelease() {
        if (this->m_hWnd)
            this->DestroyWindow();
        static_cast<T*>(this)->Int_Detach();
    }

protected:
    // As for CAttachedDocument.
    CVisualControl(const char* handlerName, UINT settingsMessage)
        : m_document(handlerName, settingsMessage, T::logChannel) {
        this->m_bWindowOnly = true;
    }

    // The library speaks the language of the document that was attached or changed last.
    void OnUILangChange() {
        LogHandler("OnUILangChange");
        FollowUILanguage(m_document.GetRoot());
    }
    LRESULT OnDocumentCDChange(UINT, WPARAM event, LPARAM, BOOL&) { // for the settings message
        LogHandler("OnDocumentCDChange");
        if (CAttachedDocument::TakeLanguageChange(event))
            OnUILangChange();
        return 0;
    }

    // What the view tells the host.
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
    COM_INTERFACE_ENTRY(Interface)                                                                           \
    COM_INTERFACE_ENTRY(IDispatch)                                                                           \
    COM_INTERFACE_ENTRY(IViewObjectEx)                                                                       \
    COM_INTERFACE_ENTRY(IViewObject2)                                                                        \
    COM_INTERFACE_ENTRY(IViewObject)                                                                         \
    COM_INTERFACE_ENTRY(IOleInPlaceObjectWindowless)                                                         \
    COM_INTERFACE_ENTRY(IOleInPlaceObject)                                                                   \
    COM_INTERFACE_ENTRY2(IOleWindow, IOleInPlaceObjectWindowless)                                            \
    COM_INTERFACE_ENTRY(IOleInPlaceActiveObject)                                                             \
    COM_INTERFACE_ENTRY(IOleControl)                                                                         \
    COM_INTERFACE_ENTRY(IOleObject)                                                                          \
    COM_INTERFACE_ENTRY(IPersistStreamInit)                                                                  \
    COM_INTERFACE_ENTRY2(IPersist, IPersistStreamInit)                                                       \
    COM_INTERFACE_ENTRY(ISupportErrorInfo)                                                                   \
    COM_INTERFACE_ENTRY(IConnectionPointContainer)                                                           \
    COM_INTERFACE_ENTRY(ISpecifyPropertyPages)                                                               \
    COM_INTERFACE_ENTRY(IQuickActivate)                                                                      \
    COM_INTERFACE_ENTRY(IPersistStorage)                                                                     \
    COM_INTERFACE_ENTRY(IDataObject)                                                                         \
    COM_INTERFACE_ENTRY(IProvideClassInfo)                                                                   \
    COM_INTERFACE_ENTRY(IProvideClassInfo2)

// ---- properties -------------------------------------------------------------------------------------------

// The accessors of a property that the control keeps itself, for its source file: a row each.
//
// Putting stores any value, does what the last argument says with `newVal`, and tells the listeners. It asks
// nobody first, and doesn't make the control one that needs saving.
#define PROPERTY_PUT(Control, Name, Type, member, dispid, ...)                                               \
    PROPERTY_PUT_AS("newVal", Control, Name, Type, member, dispid, __VA_ARGS__)
// `argument` is what the value is called in the log.
#define PROPERTY_PUT_AS(argument, Control, Name, Type, member, dispid, ...)                                  \
    HRESULT Control::put_##Name(Type newVal) {                                                               \
        TRACE_SCOPE(&(#Control ".put_" #Name)[1], argument " = %i", int(newVal));                            \
        member = newVal;                                                                                     \
        __VA_ARGS__;                                                                                         \
        CFirePropNotifyEvent::FireOnChanged(GetUnknown(), dispid);                                           \
        return trace.LogReturn(S_OK);                                                                        \
    }
// `nowhere` answers callers that give no place for the value.
#define PROPERTY_GET(Control, Name, Type, member, nowhere)                                                   \
    PROPERTY_GET_AS("pVal", Control, Name, Type, member, nowhere, )
// Getting first does what the last argument says, such as to look what the view shows now.
#define PROPERTY_GET_AS(argument, Control, Name, Type, member, nowhere, ...)                                 \
    HRESULT Control::get_##Name(Type* pVal) {                                                                \
        TRACE_SCOPE(&(#Control ".get_" #Name)[1], argument " = 0x%x", pVal);                                 \
        if (!pVal) {                                                                                         \
            TRACE_MESSAGE(Error, &(#Control ".get_" #Name ": invalid parameter!")[1]);                       \
            return trace.LogReturn(nowhere);                                                                 \
        }                                                                                                    \
        __VA_ARGS__;                                                                                         \
        *pVal = member;                                                                                      \
        return trace.LogReturn(S_OK);                                                                        \
    }
