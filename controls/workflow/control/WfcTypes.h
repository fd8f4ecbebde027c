// The workflow control as its hosts know it.
#pragma once

#include "frame/control/CmnVisual.h"
#include "platform/com/Ole.h"
#include "platform/com/TypeTable.h"

// Each value is a bit of its own, so they combine with |, and a further one would have to be 8.
// The underlying type is LONG, as in put_EditMode.
enum AEMFlags : LONG {
    AEMFLAG_DENY_NONE = 0,
    AEMFLAG_DENY_STEPCHANGE = 1,
    AEMFLAG_DENY_SETTINGCHANGE = 2,
    AEMFLAG_DENY_NEXTBACK = 4,
};
TYPE_ID(AEMFlags, "a38916d3-6c5b-4187-a0c0-60fe051eca49")

enum : DISPID {
    // These numbers tie the parts together: the type table, the property rows and the property
    // page all find a property by them, and so do hosts that call by id. They must stay as they
    // are. The flags lie in the control's array in the order of these ids, so a new flag needs an
    // id above 86; a lower one would push later flags to other elements and out of step with the
    // stored order.
    DISPID_WFC_PARENTWINDOWHANDLE = 60,
    DISPID_WFC_SHOWLOADFILES = 61,
    DISPID_WFC_SHOWSCANIMAGES = 62,
    DISPID_WFC_SHOWLOADFROMSHAREPOINT = 63,
    DISPID_WFC_SHOWLOADFROMFTP = 64,
    DISPID_WFC_SHOWOPENKWY = 65,
    DISPID_WFC_SHOWENHANCEIMAGES = 66,
    DISPID_WFC_SHOWZONEIMAGES = 67,
    DISPID_WFC_SHOWRECOGNIZE = 68,
    DISPID_WFC_SHOWCORRECTRESULT = 69,
    DISPID_WFC_SHOWSAVETOSHAREPOINT = 70,
    DISPID_WFC_SHOWSENDINMAIL = 71,
    DISPID_WFC_SHOWSAVETOFTP = 72,
    DISPID_WFC_SHOWSAVE = 73,
    DISPID_WFC_SHOWSAVEASKWY = 74,
    DISPID_WFC_SHOWSAVETOCLIPBOARD = 75,
    DISPID_WFC_SHOWSAVETOODMA = 76,
    DISPID_WFC_SHOWLOADFROMODMA = 77,
    DISPID_WFC_SHOWLOADFROMLOTUSNOTES = 78,
    DISPID_WFC_EDITMODE = 79,
    DISPID_WFC_SHOWLOADDIGITALCAMERAFILES = 80,
    DISPID_WFC_SHOWLOADFROMHUMMINGBIRD = 81,
    DISPID_WFC_SHOWSAVETOHUMMINGBIRD = 82,
    DISPID_WFC_SHOWLOADFROMIMANAGE = 83,
    DISPID_WFC_SHOWSAVETOIMANAGE = 84,
    DISPID_WFC_SHOWMARKTEXT = 85,
    DISPID_WFC_SHOWEXTRACTFORMDATA = 86,
};

// The assistant offers a step type only while its flag is exactly VARIANT_TRUE.
#define WFC_STEP_FLAG(Name)                                                                                  \
    virtual HRESULT put_##Name(VARIANT_BOOL bEnable) = 0;                                                    \
    virtual HRESULT get_##Name(VARIANT_BOOL* bEnable) = 0;

INTERFACE_ID(IWfc, "710c8bfe-232d-4da0-96dc-cb706c5bb25c")
struct IWfc : IDispatch {
    // Callers in C++ are bound to the position of each virtual method, so a new one can be added
    // only at the end, and none may be moved or removed.
    virtual HRESULT Attach(IUnknown* Engine) = 0;
    virtual HRESULT Detach() = 0;
    virtual HRESULT CreateWorkflow(BSTR WFFile) = 0;
    virtual HRESULT ModifyWorkflow(BSTR WFFile) = 0;
    virtual HRESULT ModifyWorkflowEx(BSTR WFFile, LONG lFirstStepIndex) = 0;
    // The pointer itself is the handle; it is never dereferenced.
    virtual HRESULT put_ParentWindowHandle(LONG* Handle) = 0;
    // Not virtual, so it takes no position among the methods. LONG_PTR extends the sign when it
    // widens: on 64-bit Windows 0x80000001 becomes 0xFFFFFFFF80000001, which is how a 32-bit
    // handle value is meant to be widened there.
    HRESULT SetParentWindow(LONG Handle) {
        return put_ParentWindowHandle(reinterpret_cast<LONG*>(LONG_PTR(Handle)));
    }
    // Each of these lines declares two methods, the put before the get. Their order is not that of
    // the ids, so neither can be worked out from the other.
    WFC_STEP_FLAG(ShowLoadFiles)
    WFC_STEP_FLAG(ShowScanImages)
    WFC_STEP_FLAG(ShowLoadFromSharePoint)
    WFC_STEP_FLAG(ShowLoadFromFTP)
    WFC_STEP_FLAG(ShowLoadFromODMA)
    WFC_STEP_FLAG(ShowLoadFromLotusNotes)
    WFC_STEP_FLAG(ShowOpenKWY)
    WFC_STEP_FLAG(ShowEnhanceImages)
    WFC_STEP_FLAG(ShowZoneImages)
    WFC_STEP_FLAG(ShowRecognize)
    WFC_STEP_FLAG(ShowCorrectResult)
    WFC_STEP_FLAG(ShowSaveToSharePoint)
    WFC_STEP_FLAG(ShowSendInMail)
    WFC_STEP_FLAG(ShowSaveToFTP)
    WFC_STEP_FLAG(ShowSave)
    WFC_STEP_FLAG(ShowSaveToODMA)
    WFC_STEP_FLAG(ShowSaveToClipboard)
    WFC_STEP_FLAG(ShowSaveAsKWY)
    WFC_STEP_FLAG(ShowLoadDigitalCameraFiles)
    WFC_STEP_FLAG(ShowMarkText)
    WFC_STEP_FLAG(ShowExtractFormData)
    virtual HRESULT put_EditMode(LONG lEditMode) = 0; // AEMFlags
    virtual HRESULT get_EditMode(LONG* lEditMode) = 0;
    // Unknown to automation clients.
    WFC_STEP_FLAG(ShowLoadFromHummingBird)
    WFC_STEP_FLAG(ShowSaveToHummingBird)
    WFC_STEP_FLAG(ShowLoadFromIManage)
    WFC_STEP_FLAG(ShowSaveToIManage)
};
#undef WFC_STEP_FLAG

CLASS_ID(Wfc, "c614b1f2-63e6-406a-a9fe-a29d114bec4d")
CLASS_ID(WfcProps, "cf2e0e55-bc90-4c5e-ba22-58ab4e1432e1")

DECLARE_TYPE_LIST(GetWfcTypes)
