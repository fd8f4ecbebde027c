// The base of every control of the library: embeddable, with an automation interface, a property map and
// listeners for its properties. CVisualControl adds a document to it.
#pragma once

#include "frame/control/Registration.h"
#include "frame/control/RegistrationIds.h"
#include "frame/control/SafeStorage.h"
#include "frame/control/TraceScope.h"
#include "platform/atl/Control.h"

template <class T, class Interface, const CLSID* pclsid, class Control = CComControl<T>,
          class ThreadModel = CComSingleThreadModel>
class CBasicControl : public CComObjectRootEx<ThreadModel>,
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
                      public ISpecifyPropertyPagesImpl<T>,
                      public CComCoClass<T, pclsid>,
                      public Control {
public:
    // The container should have closed the control already. If it has not, the window is destroyed here.
    void FinalRelease() {
        if (this->m_hWnd)
            this->DestroyWindow();
    }
};

// The additional interfaces through which a container can store and activate a control.
template <class T>
class CStorableControl : public CSafePersistStorage<T>,
                         public IQuickActivateImpl<T>,
                         public IDataObjectImpl<T> {};

#define BASIC_INTERFACE_ENTRIES(Interface)                                                                   \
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
    COM_INTERFACE_ENTRY(ISpecifyPropertyPages)

#define STORABLE_INTERFACE_ENTRIES()                                                                         \
    COM_INTERFACE_ENTRY(IQuickActivate)                                                                      \
    COM_INTERFACE_ENTRY(IPersistStorage)                                                                     \
    COM_INTERFACE_ENTRY(IDataObject)
