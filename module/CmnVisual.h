// What all controls have in common for their hosts: attaching to a document, offering their commands for the
// host's menus, telling the host about status texts, help, tool tips and modal states, and the records in
// which custom tool bars, menus and tool tips travel.
#pragma once

#include "platform/com/Values.h"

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
    virtual HRESULT GetCommandState(LONG CommandID, VARIANT_BOOL* Enabled, VARIANT_BOOL* Checked) = 0;
    virtual HRESULT ExecuteCommand(LONG CommandID) = 0;
    virtual HRESULT GetHelp(LONG CommandID, VARIANT_BOOL Context, LONG* HelpID) = 0;
    virtual HRESULT SetUILang(LONG lID) = 0;
};

// The host's side. `ToolTip` may be replaced, whose former text is then to be freed; `Cancel` refuses the
// modal state.
INTERFACE_ID(ICmnVisualUIHelperCallback, "f853c7ff-3ace-46a3-b4d6-5af9774dd412")
struct ICmnVisualUIHelperCallback : IUnknown {
    virtual HRESULT SetMessageString(BSTR MessageString) = 0;
    virtual HRESULT SetHelp(VARIANT_BOOL Context, LONG ID) = 0;
    virtual HRESULT SetToolTip(LONG ID, BSTR* ToolTip) = 0;
    virtual HRESULT EnterModal(VARIANT_BOOL* Cancel) = 0;
    virtual HRESULT LeaveModal() = 0;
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
