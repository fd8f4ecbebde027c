// What all controls have in common for their hosts: attaching to a document, offering their commands for the
// host's menus, telling the host about status texts, help, tool tips, modal states and files, and the records
// that describe custom tool bars, menus and tool tips.
#pragma once

#include "platform/com/TypeTable.h"
#include "platform/com/Values.h"
#include "platform/user/Message.h"

// To the host's main window: the page list asks for the page with the index wParam. The views themselves take
// it too; lParam: whether to prepare the page even if it is shown already.
inline constexpr UINT WM_SETVIEWINGPAGE = WM_USER + 1005;

enum eUnitType : LONG { UT_POINTS = 1, UT_INCHES = 2, UT_CENTIMETERS = 4 };
TYPE_ID(eUnitType, "d3d54d6c-598c-446c-8350-5bdd3abf7cd5")

INTERFACE_ID(ICmnVisual, "1eaa0190-a37c-4668-844c-bcd228c8eacd")
struct ICmnVisual : IUnknown {
    virtual HRESULT Int_Attach(IUnknown* Document) = 0;
    virtual HRESULT Int_Detach() = 0;
};

// Command ids are those of the control's own command enumeration.
INTERFACE_ID(ICmnVisualUIHelper, "c501c64b-3b8a-484d-9621-9dd80b906909")
struct ICmnVisualUIHelper : IUnknown {
    virtual HRESULT GetMenu(LONG CommandID, LONG_PTR* Menu) = 0; // the caller destroys the menu
    virtual HRESULT GetMenuString(LONG CommandID, BSTR* MenuString) = 0;
    virtual HRESULT GetMessageString(LONG CommandID, BSTR* MessageString) = 0;
    // The controls' own interfaces have these two in the opposite order.
    virtual HRESULT GetCommandState(LONG CommandID, VARIANT_BOOL* Enabled, VARIANT_BOOL* Checked) = 0;
    virtual HRESULT ExecuteCommand(LONG CommandID) = 0;
    virtual HRESULT GetHelp(LONG CommandID, VARIANT_BOOL Context, LONG* HelpID) = 0;
    virtual HRESULT SetUILang(LONG lID) = 0;
};

// Implemented by the host. It may replace `ToolTip`, and must then free the old text; setting `Cancel`
// refuses the modal state.
INTERFACE_ID(ICmnVisualUIHelperCallback, "f853c7ff-3ace-46a3-b4d6-5af9774dd412")
struct ICmnVisualUIHelperCallback : IUnknown {
    virtual HRESULT SetMessageString(BSTR MessageString) = 0;
    virtual HRESULT SetHelp(VARIANT_BOOL Context, LONG ID) = 0;
    virtual HRESULT SetToolTip(LONG ID, BSTR* ToolTip) = 0;
    virtual HRESULT EnterModal(VARIANT_BOOL* Cancel) = 0;
    virtual HRESULT LeaveModal() = 0;
};

// Implemented by the data objects that are dragged out of the controls: tells which process they come from.
INTERFACE_ID(IVisualDataObject, "7b0c9d55-2a1e-4f43-9a6c-e1d8305f72c4")
struct IVisualDataObject : IUnknown {
    virtual HRESULT GetCurrentProcessId(LONG* Id) = 0;
};

enum RESOURCE_TYPE : LONG {
    RES_TYPE_UNKNOWN = 0,
    RES_TYPE_WORKFLOW = 1,
    RES_TYPE_ZONETEMPLATE = 2,
    RES_TYPE_FORMTEMPLATE = 4,
    RES_TYPE_PREPROCESSTEMPLATE = 8,
    RES_TYPE_USERDICTIONARY = 16,
    RES_TYPE_TRAININGDATA = 32,
    RES_TYPE_SCANNER = 64,
    RES_TYPE_EMBEDDEDZONETEMPLATE = 128,
    RES_TYPE_EMBEDDEDFORMTEMPLATE = 256,
    RES_TYPE_EMBEDDEDPREPROCESSTEMPLATE = 512,
    RES_TYPE_EMBEDDEDUSERDICTIONARY = 1024,
    RES_TYPE_EMBEDDEDTRAININGDATA = 2048,
    RES_TYPE_ALL = -1,
};
TYPE_ID(RESOURCE_TYPE, "e4a96f07-58c2-4d1b-b3f0-6c17d2498ea5")

// Implemented by hosts, which own the files of these kinds. A resource is named by its path.
INTERFACE_ID(IResourceProvider, "1f8d27b6-c0e4-4a95-8d3e-57b2a90c61f8")
struct IResourceProvider : IUnknown {
    virtual HRESULT GetResources(RESOURCE_TYPE Type, VARIANT* Resources) = 0;
    virtual HRESULT ResourceCreated(RESOURCE_TYPE Type, VARIANT Resource) = 0;
    virtual HRESULT ResourceChanged(RESOURCE_TYPE Type, VARIANT Resource) = 0;
};

// Implemented by controls, which the host tells about changes of those files.
INTERFACE_ID(IResourceUser, "8a52c0e7-4b19-4f6d-a3d8-29e7f1b6c054")
struct IResourceUser : IUnknown {
    virtual HRESULT ResourceAdded(RESOURCE_TYPE Type, VARIANT Resource) = 0;
    virtual HRESULT ResourceChanged(RESOURCE_TYPE Type, VARIANT Resource) = 0;
    virtual HRESULT ResourceDeleted(RESOURCE_TYPE Type, VARIANT Resource) = 0;
    virtual HRESULT ResourceInvalidated(RESOURCE_TYPE Type) = 0;
};

struct VISBUTTON {
    LONG ButtonID; // of the control's command enumeration
    VARIANT_BOOL Enabled;
};
TYPE_ID(VISBUTTON, "5b9a1e0c-7d42-4f6b-9c35-2e8f0a61d7b4")

struct VISTOOLTIP {
    LONG ButtonID;
    BSTR ToolTip; // belongs to the record
};
TYPE_ID(VISTOOLTIP, "c2e7d310-96fb-4a08-8b1d-f4573a9c60e2")

DECLARE_TYPE_LIST(GetCommonTypes)
