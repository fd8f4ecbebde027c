// The scanner parameter control as its hosts know it.
#pragma once

#include "frame/control/CmnVisual.h"
#include "platform/com/Ole.h"
#include "platform/com/TypeTable.h"

// The items of the settings window.
enum IESPCCtrls : LONG {
    // Each single item has a bit of its own, so items can be joined with | and tested with &. The
    // bits begin at 0x2; 0x1 belongs to no item.
    SPC_CTRL_BRIGHTNESS = 0x2,
    SPC_CTRL_AUTOBRIGHTNESS = 0x4,
    SPC_CTRL_CONTRAST = 0x8,
    SPC_CTRL_PAPERSIZE = 0x10,
    SPC_CTRL_PAPERSOURCE = 0x20,
    SPC_CTRL_RESOLUTION = 0x40,
    SPC_CTRL_ORIENTATION = 0x80,
    SPC_CTRL_ADF = 0x100,
    SPC_CTRL_DUPLEXMODE = 0x200,
    SPC_CTRL_UIMODE = 0x400,
    SPC_CTRL_COLORMODE = 0x800,
    SPC_CTRL_DROPOUTCOLOR = 0x1000,
    SPC_CTRL_SCANAREA = 0x2000,
    // The bits from brightness to the feeder: 0x2 + 0x4 + 0x8 + 0x10 + 0x20 + 0x40 + 0x80 + 0x100
    // = 0x1FE. A new item in this group must be added here as well.
    SPC_CTRL_GEN = 0x1FE,
    // The bits from duplex mode to scan area: 0x200 + 0x400 + 0x800 + 0x1000 + 0x2000 = 0x3E00. It
    // shares no bit with SPC_CTRL_GEN.
    SPC_CTRL_ADV = 0x3E00,
};
// Clients know the type by this id, so it must stay as it is while the values keep their meaning.
TYPE_ID(IESPCCtrls, "f1658238-9198-49eb-8f15-5e88e90c66db")

inline constexpr DISPID DISPID_SPC_MULTIPAGEINTERFACE = 0x28, DISPID_SPC_SHOWBRIGHTNESS = 0x2A,
                        DISPID_SPC_SHOWAUTOBRIGHTNESS = 0x2B, DISPID_SPC_SHOWCONTRAST = 0x2C,
                        DISPID_SPC_SHOWPAPERSOURCE = 0x2D, DISPID_SPC_SHOWPAPERSIZE = 0x2E,
                        DISPID_SPC_SHOWRESOLUTION = 0x2F, DISPID_SPC_SHOWORIENTATION = 0x30,
                        DISPID_SPC_SHOWADF = 0x31, DISPID_SPC_SHOWDUPLEXMODE = 0x32,
                        DISPID_SPC_SHOWUIMODE = 0x33, DISPID_SPC_SHOWCOLORMODE = 0x34,
                        DISPID_SPC_SHOWDROPOUTCOLOR = 0x35, DISPID_SPC_SHOWSCANAREA = 0x36,
                        DISPID_SPC_MEASUREMENTUNITS = 0x3C;

// Compiled callers reach the methods by their place in the virtual table. Inserting, moving or
// retyping one under the same id would make such callers run the wrong method.
INTERFACE_ID(ISpc, "eb494326-0bb7-40fc-bc1a-c577db026dcd")
struct ISpc : IDispatch {
    // The parameter is a plain IUnknown, so whether the object really is a scanner can be found
    // out at run time only.
    virtual HRESULT Attach(IUnknown* Scanner) = 0;
    virtual HRESULT Detach() = 0;
    // Modal. The argument is the window's handle itself. S_FALSE unless the person pressed OK.
    virtual HRESULT ShowCtrl(LONG_PTR hParentHWND) = 0;
    // Automation's true is VARIANT_TRUE, which is -1; a C++ caller should not pass 1 or a bare
    // bool in its place.
    virtual HRESULT put_MultiPageInterface(VARIANT_BOOL bTabbed) = 0;
    virtual HRESULT get_MultiPageInterface(VARIANT_BOOL* bTabbed) = 0;
    virtual HRESULT put_ShowBrightness(VARIANT_BOOL bShow) = 0;
    virtual HRESULT get_ShowBrightness(VARIANT_BOOL* bShow) = 0;
    virtual HRESULT put_ShowAutoBrightness(VARIANT_BOOL bShow) = 0;
    virtual HRESULT get_ShowAutoBrightness(VARIANT_BOOL* bShow) = 0;
    virtual HRESULT put_ShowContrast(VARIANT_BOOL bShow) = 0;
    virtual HRESULT get_ShowContrast(VARIANT_BOOL* bShow) = 0;
    // Paper source comes before paper size here, as the DISPIDs do, while g_SpcSwitches has them
    // the other way round. Neither order may be adapted to the other.
    virtual HRESULT put_ShowPaperSource(VARIANT_BOOL bShow) = 0;
    virtual HRESULT get_ShowPaperSource(VARIANT_BOOL* bShow) = 0;
    virtual HRESULT put_ShowPaperSize(VARIANT_BOOL bShow) = 0;
    virtual HRESULT get_ShowPaperSize(VARIANT_BOOL* bShow) = 0;
    virtual HRESULT put_ShowResolution(VARIANT_BOOL bShow) = 0;
    virtual HRESULT get_ShowResolution(VARIANT_BOOL* bShow) = 0;
    virtual HRESULT put_ShowOrientation(VARIANT_BOOL bShow) = 0;
    virtual HRESULT get_ShowOrientation(VARIANT_BOOL* bShow) = 0;
    virtual HRESULT put_ShowADF(VARIANT_BOOL bShow) = 0;
    virtual HRESULT get_ShowADF(VARIANT_BOOL* bShow) = 0;
    virtual HRESULT put_ShowDuplexMode(VARIANT_BOOL bShow) = 0;
    virtual HRESULT get_ShowDuplexMode(VARIANT_BOOL* bShow) = 0;
    virtual HRESULT put_ShowUIMode(VARIANT_BOOL bShow) = 0;
    virtual HRESULT get_ShowUIMode(VARIANT_BOOL* bShow) = 0;
    virtual HRESULT put_ShowColorMode(VARIANT_BOOL bShow) = 0;
    virtual HRESULT get_ShowColorMode(VARIANT_BOOL* bShow) = 0;
    virtual HRESULT put_ShowDropoutColor(VARIANT_BOOL bShow) = 0;
    virtual HRESULT get_ShowDropoutColor(VARIANT_BOOL* bShow) = 0;
    virtual HRESULT put_ShowScanArea(VARIANT_BOOL bShow) = 0;
    virtual HRESULT get_ShowScanArea(VARIANT_BOOL* bShow) = 0;
    virtual HRESULT put_MeasurementUnits(eUnitType eUnit) = 0; // inches or centimetres
    virtual HRESULT get_MeasurementUnits(eUnitType* eUnit) = 0;
};

// Hosts create the classes by these ids and keep them in their own files, so a changed id would
// cut off existing forms.
CLASS_ID(Spc, "e7eebd86-a1db-4995-8e31-a86c18edb038")
CLASS_ID(SpcProps, "2a7c23e1-4efe-4898-b905-ef3bdc13d7ba")

DECLARE_TYPE_LIST(GetSpcTypes)
