// The image viewer control's public interfaces: its methods, properties and events. Its commands and their
// numbers are in ImageCommandList.h.
#pragma once

#include "platform/com/Ole.h"
#include "platform/com/TypeTable.h"

// Hosts know commands by these numbers.
enum IVCTOOLBARBUTTON : LONG {
// The list of commands is included in the middle of the enum, and these two macros decide what
// each of its entries becomes. A group turns into an enumerator with the prefix IVC_GRP_; the help
// text is dropped here.
#define GROUP(name, number, help)                   IVC_GRP_##name = number,
// A command becomes IVC_CMD_ and its name, with the number from the list; picture, topic and help
// are dropped. Groups and commands share this one enum, so a parameter of this type can take
// either: put_ToolbarButtons expects a group, ExecuteCommand a command.
#define COMMAND(name, number, picture, topic, help) IVC_CMD_##name = number,
#include "controls/imageviewer/ImageCommandList.h"
    // Negative, so that it stays apart from the numbers counted upwards in the list.
    IVC_SEPARATOR = -1,
};
// The GUID is the type's public identity. It has to stay as it is while clients built against the
// type are in use.
TYPE_ID(IVCTOOLBARBUTTON, "6d0f5a92-3c1b-4e7e-a5f8-91c4b7208e3d")

enum IVCSPECZOOMFACTORS : LONG {
    // Just the first number is written out and the rest count on from it: IVC_FIT_IN_WINDOW is 3,
    // IVC_FIT_100 is 4 and IVC_FIT_25 is 7. Inserting a value in the middle would renumber those
    // after it, and hosts would get another zoom than they asked for.
    IVC_FIT_HORZ = 1,
    IVC_FIT_VERT,
    IVC_FIT_IN_WINDOW,
    // From here on the names state percentages, but the numbers don't: 100% is 4, not 100.
    IVC_FIT_100,
    IVC_FIT_75,
    IVC_FIT_50,
    IVC_FIT_25,
};
TYPE_ID(IVCSPECZOOMFACTORS, "0c5e8a17-93d4-4b26-8f71-d2a06b9c3e58")

enum IVCZONECHANGE : LONG {
    // No bit set: the change is none of those below. GetZoneChange starts from this value and adds
    // bits to it.
    IVC_ZC_UNKNOWN = 0,
    // From here on each value is a bit of its own, so that one event can report several changes. A
    // new one has to be the next power of two, 256.
    IVC_ZC_NEW = 1,
    IVC_ZC_DELETE = 2,
    IVC_ZC_TYPE = 4,
    IVC_ZC_CONTENT_TYPE = 8,
    IVC_ZC_SHAPE = 16,
    IVC_ZC_FILLING_METHOD = 32,
    IVC_ZC_RECOGNITION_MODULE = 64,
    IVC_ZC_GRID = 128,
};
TYPE_ID(IVCZONECHANGE, "a83d1f60-27be-4c95-b1e8-5f94c07d2a36")

struct DORVRECT {
    // Not laid out like a Windows RECT, which starts with left and holds right and bottom edges.
    // One can't be cast to the other: the RECT with left 10, top 20, right 110, bottom 70 is {20,
    // 10, 100, 50} here.
    LONG top, left, Width, Height;
};
// COM finds the description of a record by its GUID when records travel in a VARIANT or an array,
// as the rectangles of a zone do.
TYPE_ID(DORVRECT, "5d72c3e9-e10f-4a84-9b6d-38f1a5c07e42")

inline constexpr DISPID DISPID_IVC_TEXTZONECOLOR = 0x64, DISPID_IVC_IMAGEZONECOLOR = 0x65,
                        DISPID_IVC_TABLEZONECOLOR = 0x66, DISPID_IVC_FORMZONECOLOR = 0x67,
                        DISPID_IVC_AUTOZONECOLOR = 0x68, DISPID_IVC_IGNOREZONECOLOR = 0x69,
                        DISPID_IVC_ZOOM = 0x6A, DISPID_IVC_ZONESVISIBLE = 0x6B,
                        DISPID_IVC_RECOMMENDEDZONEVISIBLE = 0x6C, DISPID_IVC_ENABLEZONECREATING = 0x6D,
                        DISPID_IVC_ENABLEZONECHANGE = 0x6E, DISPID_IVC_ARROWSVISIBLE = 0x6F,
                        DISPID_IVC_TOOLBARBUTTONS = 0x70, DISPID_IVC_TOOLBARVISIBLE = 0x71,
                        DISPID_IVC_MENUITEMS = 0x72, DISPID_IVC_MENUVISIBLE = 0x73,
                        DISPID_IVC_TOOLTIPS = 0x74, DISPID_IVC_VIEWWIDTH = 0x75, DISPID_IVC_VIEWHEIGHT = 0x76,
                        DISPID_IVC_SCROLLXPOS = 0x77, DISPID_IVC_SCROLLYPOS = 0x78,
                        DISPID_IVC_ENABLECUSTOMDRAWING = 0x79, DISPID_IVC_ENABLEPRINTDIALOG = 0x7C,
                        DISPID_IVC_OVERVIEWVISIBLE = 0x85, DISPID_IVC_PROGRESSINDICATIONVISIBLE = 0x86,
                        DISPID_IVC_LARGETOOLBARBUTTONS = 0x87, DISPID_IVC_VERTICALTEXTZONECOLOR = 0x97,
                        DISPID_IVC_LEFTVERTICALTEXTZONECOLOR = 0x98,
                        DISPID_IVC_RIGHTVERTICALTEXTZONECOLOR = 0x99;

// Points are pixels: of the image; of the view, which is the scaled image; of the device, which is all that
// scrolls; and of the window, which is what can be seen of it. Pages count from 0.
INTERFACE_ID(IIvc, "9e4b07d2-6f1c-4538-a29d-c80e35f6b71a")
struct IIvc : IDispatch {
    // Clients that call through the interface pointer find a function by its position, so the
    // functions below can't be reordered, removed or given other parameters without breaking them.
    // In each pair put_ comes before get_.
    virtual HRESULT Attach(IUnknown* Document) = 0;
    virtual HRESULT Detach() = 0;

    // VARIANT_BOOL is 16 bits wide and true is -1 (VARIANT_TRUE), not 1. Compare with
    // VARIANT_FALSE rather than with TRUE.
    virtual HRESULT put_BorderVisible(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_BorderVisible(VARIANT_BOOL* pVal) = 0;
    // An OLE_COLOR is either an RGB value or, with 0x80 as its highest byte, the index of a system
    // color. It has to go through OleTranslateColor before GDI can use it.
    virtual HRESULT put_BackColor(OLE_COLOR newVal) = 0;
    virtual HRESULT get_BackColor(OLE_COLOR* pVal) = 0;
    virtual HRESULT put_TextZoneColor(OLE_COLOR newVal) = 0;
    virtual HRESULT get_TextZoneColor(OLE_COLOR* pVal) = 0;
    virtual HRESULT put_ImageZoneColor(OLE_COLOR newVal) = 0;
    virtual HRESULT get_ImageZoneColor(OLE_COLOR* pVal) = 0;
    virtual HRESULT put_TableZoneColor(OLE_COLOR newVal) = 0;
    virtual HRESULT get_TableZoneColor(OLE_COLOR* pVal) = 0;
    virtual HRESULT put_FormZoneColor(OLE_COLOR newVal) = 0;
    virtual HRESULT get_FormZoneColor(OLE_COLOR* pVal) = 0;
    virtual HRESULT put_AutoZoneColor(OLE_COLOR newVal) = 0;
    virtual HRESULT get_AutoZoneColor(OLE_COLOR* pVal) = 0;
    virtual HRESULT put_IgnoreZoneColor(OLE_COLOR newVal) = 0;
    virtual HRESULT get_IgnoreZoneColor(OLE_COLOR* pVal) = 0;
    // Typed as the enum here, but described as a plain VT_I4 in the type table, so an automation
    // client can pass numbers that have no enumerator.
    virtual HRESULT put_Zoom(IVCSPECZOOMFACTORS newVal) = 0;
    virtual HRESULT get_Zoom(IVCSPECZOOMFACTORS* pVal) = 0;
    virtual HRESULT put_ZonesVisible(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_ZonesVisible(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT put_RecommendedZoneVisible(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_RecommendedZoneVisible(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT put_EnableZoneCreating(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_EnableZoneCreating(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT put_EnableZoneChange(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_EnableZoneChange(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT put_ArrowsVisible(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_ArrowsVisible(VARIANT_BOOL* pVal) = 0;
    // Group selects which set of buttons is meant. The type table declares the array's elements as
    // VISBUTTON. By COM's rules the array passed in remains the caller's.
    virtual HRESULT put_ToolbarButtons(IVCTOOLBARBUTTON Group, SAFEARRAY* Buttons) = 0;
    // By COM's rules an array handed out belongs to the caller, who has to destroy it. The same
    // goes for get_MenuItems and get_Tooltips.
    virtual HRESULT get_ToolbarButtons(IVCTOOLBARBUTTON Group, SAFEARRAY** Buttons) = 0;
    virtual HRESULT put_ToolbarVisible(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_ToolbarVisible(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT put_MenuItems(IVCTOOLBARBUTTON Group, SAFEARRAY* Items) = 0;
    virtual HRESULT get_MenuItems(IVCTOOLBARBUTTON Group, SAFEARRAY** Items) = 0;
    virtual HRESULT put_MenuVisible(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_MenuVisible(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT put_Tooltips(SAFEARRAY* Tooltips) = 0;
    virtual HRESULT get_Tooltips(SAFEARRAY** Tooltips) = 0;
    // The four values from here to the scroll positions can only be read. The scroll position is
    // changed by other means, such as EnsureVisible.
    virtual HRESULT get_ViewWidth(LONG* pVal) = 0;
    virtual HRESULT get_ViewHeight(LONG* pVal) = 0;
    virtual HRESULT get_ScrollXPos(LONG* pVal) = 0;
    virtual HRESULT get_ScrollYPos(LONG* pVal) = 0;
    virtual HRESULT put_EnableCustomDrawing(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_EnableCustomDrawing(VARIANT_BOOL* pVal) = 0;
    // The conversions come in three pairs, each with the image on one side. To get from the view
    // to the window, go by way of the image: ConvViewToImg, then ConvImgToWindow. Points are whole
    // pixels, so on a reduced image several image points fall on one view point and the way back
    // can't tell them apart.
    virtual HRESULT ConvImgToView(LONG ImgX, LONG ImgY, LONG* ViewX, LONG* ViewY) = 0;
    virtual HRESULT ConvViewToImg(LONG ViewX, LONG ViewY, LONG* ImgX, LONG* ImgY) = 0;
    virtual HRESULT put_EnablePrintDialog(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_EnablePrintDialog(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT PrintImage() = 0;
    virtual HRESULT PrintImageEx(LONG FromPage, LONG ToPage) = 0;
    virtual HRESULT UpdateCtrlRect(DORVRECT* Rect) = 0; // of the window; null: all of it
    virtual HRESULT UpdateCtrl() = 0;
    virtual HRESULT EnsureVisible(DORVRECT* Rect) = 0; // of the image
    // ICmnVisualUIHelper has these two in the opposite order.
    virtual HRESULT GetCommandState(IVCTOOLBARBUTTON Command, VARIANT_BOOL* Checked,
                                    VARIANT_BOOL* Enabled) = 0;
    // Takes the same numbers as GetCommandState, which tells beforehand whether the command is
    // enabled or checked.
    virtual HRESULT ExecuteCommand(IVCTOOLBARBUTTON Command) = 0;
    virtual HRESULT HighlightRect(DORVRECT* Rect) = 0; // of the image
    virtual HRESULT put_OverviewVisible(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_OverviewVisible(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT put_ProgressIndicationVisible(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_ProgressIndicationVisible(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT put_LargeToolbarButtons(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_LargeToolbarButtons(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT ConvImgToDevice(LONG ImgX, LONG ImgY, LONG* DeviceX, LONG* DeviceY) = 0;
    virtual HRESULT ConvDeviceToImg(LONG DeviceX, LONG DeviceY, LONG* ImgX, LONG* ImgY) = 0;
    virtual HRESULT ConvImgToWindow(LONG ImgX, LONG ImgY, LONG* WindowX, LONG* WindowY) = 0;
    virtual HRESULT ConvWindowToImg(LONG WindowX, LONG WindowY, LONG* ImgX, LONG* ImgY) = 0;
    // Zones are given by position, as in the events; ActiveZoneChanged reports the same kind of
    // number.
    virtual HRESULT put_ActiveZone(LONG newVal) = 0;
    virtual HRESULT get_ActiveZone(LONG* pVal) = 0;
    virtual HRESULT put_VerticalTextZoneColor(OLE_COLOR newVal) = 0;
    virtual HRESULT get_VerticalTextZoneColor(OLE_COLOR* pVal) = 0;
    virtual HRESULT put_LeftVerticalTextZoneColor(OLE_COLOR newVal) = 0;
    virtual HRESULT get_LeftVerticalTextZoneColor(OLE_COLOR* pVal) = 0;
    virtual HRESULT put_RightVerticalTextZoneColor(OLE_COLOR newVal) = 0;
    virtual HRESULT get_RightVerticalTextZoneColor(OLE_COLOR* pVal) = 0;
};

// The same events twice: by number for automation clients, and as functions. Zones are named by their
// position on the page, -1 is none. A listener that draws itself may cancel the control's drawing.
EVENTS_ID(_IIvcEvents, "c61f94b8-0d35-4e7a-bd12-7a8f5e60c293")
INTERFACE_ID(IIvcEvents, "3b92e5a0-d74c-4f18-86a3-e05c1d9b7f64")
struct IIvcEvents : IUnknown {
    // Left and right are the only buttons reported. OnMouseMessage fires these events before the
    // view has dealt with the message.
    virtual HRESULT MouseButtonDown(LONG MButton, LONG PosX, LONG PosY) = 0; // 1 left, 2 right
    virtual HRESULT MouseButtonUp(LONG MButton, LONG PosX, LONG PosY) = 0;
    virtual HRESULT MouseMovedTo(LONG PosX, LONG PosY) = 0;
    virtual HRESULT ReorderingFinished() = 0;
    // Setting CancelDefaultDrawing tells the view to draw nothing itself. DC is the device context
    // being painted to and is meant for use during the call.
    virtual HRESULT BeforeCustomPaint(LONG left, LONG top, LONG Width, LONG Height, OLE_HANDLE DC,
                                      VARIANT_BOOL* CancelDefaultDrawing) = 0;
    virtual HRESULT AfterCustomPaint(LONG left, LONG top, LONG Width, LONG Height, OLE_HANDLE DC) = 0;
    // Rects holds an array of DORVRECT records (VT_ARRAY | VT_RECORD). The control keeps ownership
    // of it, so a listener that needs it after the call has to copy it. An active zone is reported
    // as selected too.
    virtual HRESULT BeforeZoneCustomDrawing(LONG ZoneIndex, VARIANT Rects, VARIANT_BOOL Active,
                                            VARIANT_BOOL Selected, OLE_HANDLE DC,
                                            VARIANT_BOOL* CancelDefaultDrawing) = 0;
    virtual HRESULT AfterZoneCustomDrawing(LONG ZoneIndex, VARIANT Rects, VARIANT_BOOL Active,
                                           VARIANT_BOOL Selected, OLE_HANDLE DC) = 0;
    virtual HRESULT ActiveZoneChanged(LONG ZoneIndex) = 0;
    // Names no zone; which one it was and what changed comes with AfterZonesChanged.
    virtual HRESULT BeforeZonesChanged() = 0;
    // A LONG rather than the enum, since it can be a sum of bits: 20 stands for a new type and a
    // new shape. Test single bits with & instead of comparing the whole value.
    virtual HRESULT AfterZonesChanged(LONG ZoneIndex, LONG Change) = 0; // IVCZONECHANGE
};

// Clients create the control by this number, so it has to outlast changes to the class.
CLASS_ID(Ivc, "d8a3c64f-15e9-4072-9cb8-b46f02e7d51c")
CLASS_ID(IvcPropsGeneral, "47e0b92d-a8c6-4315-8d7f-196ea3f5c0b8")
CLASS_ID(IvcPropsColor, "f25c7d1e-3b90-4ea6-a04c-85d9e7120b6f")
CLASS_ID(IvcPropsToolbar, "6a91e3c8-d20f-4b7d-95e1-0c47b8f63da2")
CLASS_ID(IvcPropsMenu, "b07d48f5-6ec1-4923-bf58-e31a90d7c264")
CLASS_ID(IvcPropsTooltips, "19f6a0b3-847d-4dc2-8e35-d5c20f9b7ea1")

DECLARE_TYPE_LIST(GetIvcTypes)
