// An object to which a host connects one callback for the user-interface matters of all its controls. It has
// no methods of its own and never calls its sinks.
#pragma once

#include "frame/control/MarshalledConnectionPoint.h"
#include "frame/control/Registration.h"
#include "frame/control/RegistrationIds.h"
#include "frame/control/UIHelperCallback.h"
#include "platform/atl/Dispatch.h"
#include "platform/atl/Object.h"

INTERFACE_ID(IVisualHelp, "8a1c7379-d770-439b-870f-b420269c47ef")
struct IVisualHelp : IDispatch {};
CLASS_ID(VisualHelp, "9cdecdd3-f67a-415c-844b-78623cf72c2b")
DECLARE_TYPE_LIST(GetVisualHelpTypes)

class CVisualHelp : public CComObjectRootEx<CComSingleThreadModel>,
                    public CComCoClass<CVisualHelp, &CLSID_VisualHelp>,
                    public IDispatchImpl<IVisualHelp>,
                    public IConnectionPointContainerImpl<CVisualHelp>,
                    public CProxyICmnVisualUIHelperCallback<
                        CVisualHelp, CMarshalledConnectionPoint2<CVisualHelp, ICmnVisualUIHelperCallback>> {
public:
    DECLARE_CLASS_REGISTRATION({.script = IDR_VISUALHELP, .name = u"VisualHelp"})

    BEGIN_COM_MAP(CVisualHelp)
    COM_INTERFACE_ENTRY(IVisualHelp)
    COM_INTERFACE_ENTRY(IDispatch)
    COM_INTERFACE_ENTRY(IConnectionPointContainer)
    END_COM_MAP()

    BEGIN_CONNECTION_POINT_MAP(CVisualHelp)
    CONNECTION_POINT_ENTRY(IID_ICmnVisualUIHelperCallback)
    END_CONNECTION_POINT_MAP()
};
