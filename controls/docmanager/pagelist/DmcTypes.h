// The document manager control as its hosts know it: how they drive it, and what they hear from it.
#pragma once

#include "controls/docmanager/pagelist/DmcColumns.h"
#include "frame/control/CmnVisual.h"
#include "platform/com/Ole.h"
#include "platform/com/TypeTable.h"

enum DMCCOMMAND : LONG {
    DMC_UNDO = 10,
    DMC_REDO = 11,
    DMC_SELECTALL = 12,
    DMC_CLEAR = 13,
    DMC_GOTOPAGE = 14,
    DMC_CUSTOMIZE = 15,
    DMC_EDIT_UNSELECTALL = 16,
    DMC_EDIT_SELECT_BOOKMARK = 17,
    DMC_EDIT_SELECT_RECOGNIZED = 18,
    DMC_EDIT_SELECT_MODIFIED = 19,
    DMC_EDIT_SELECT_SAVED = 20,
    DMC_EDIT_SELECT_PROOFED = 21,
    DMC_EDIT_SELECT_NOTE = 22,
    DMC_EDIT_SELECT_ODD = 23,
    DMC_EDIT_SELECT_EVEN = 24,
    DMC_EDIT_SELECT_INVERT = 25,
    DMC_EDIT_BOOKMARK_PLACE = 26,
    DMC_EDIT_BOOKMARK_REMOVE = 27,
    DMC_EDIT_COPY = 28,
    DMC_EDIT_PASTE = 29,
};
TYPE_ID(DMCCOMMAND, "4c1f7a52-93d8-4e06-b7a1-58e2c0d94f63")

inline constexpr DISPID DISPID_DMC_SETCOLUMNFLAGS = 0x2A, DISPID_DMC_ENABLEPAGEDRAG = 0x3C,
                        DISPID_DMC_ENABLEPAGEDROPSAMEDOC = 0x3D, DISPID_DMC_ENABLEPAGEDROPOTHERDOC = 0x3E,
                        DISPID_DMC_ENABLETOOLTIPS = 0x3F;
// To each of these a column adds its `place`.
inline constexpr DISPID DISPID_DMC_SHOW = 0x40, DISPID_DMC_WIDTH = 0x54, DISPID_DMC_ORDER = 0x68;

#define DMC_DECLARE_PROPERTY(Name, Type)                                                                     \
    virtual HRESULT put_##Name(Type newVal) = 0;                                                             \
    virtual HRESULT get_##Name(Type* pVal) = 0;
#define DMC_DECLARE_SHOW(slot, Name, ...)  DMC_DECLARE_PROPERTY(Show##Name, VARIANT_BOOL)
#define DMC_DECLARE_WIDTH(slot, Name, ...) DMC_DECLARE_PROPERTY(Width##Name, LONG)
#define DMC_DECLARE_ORDER(slot, Name, ...) DMC_DECLARE_PROPERTY(Order##Name, LONG)

INTERFACE_ID(IDmc, "a86e03d1-27bc-4f59-8d14-c3907e5b62af")
struct IDmc : IDispatch {
    virtual HRESULT Attach(IUnknown* Document) = 0;
    virtual HRESULT Detach() = 0;
    virtual HRESULT UpdateCtrl() = 0;
    // ICmnVisualUIHelper has these two in the opposite order.
    virtual HRESULT GetCommandState(DMCCOMMAND Command, VARIANT_BOOL* Checked, VARIANT_BOOL* Enabled) = 0;
    // Undo and redo run at once, all other commands from the message queue.
    virtual HRESULT ExecuteCommand(DMCCOMMAND Command) = 0;
    DMC_DECLARE_PROPERTY(EnablePageDrag, VARIANT_BOOL)
    DMC_DECLARE_PROPERTY(EnablePageDropSameDoc, VARIANT_BOOL)
    DMC_DECLARE_PROPERTY(EnablePageDropOtherDoc, VARIANT_BOOL)
    virtual HRESULT get_BackColor(OLE_COLOR* pVal) = 0;
    virtual HRESULT put_BackColor(OLE_COLOR newVal) = 0;
    virtual HRESULT get_TextColor(OLE_COLOR* pVal) = 0;
    virtual HRESULT put_TextColor(OLE_COLOR newVal) = 0;
    DMC_DECLARE_PROPERTY(BorderVisible, VARIANT_BOOL)
    DMC_DECLARE_PROPERTY(EnableToolTips, VARIANT_BOOL)
    // These reach the list with IHDmc::SetColumnFlags. An order is a display position from 2 to 21; unless
    // each position occurs once, the list keeps to the usual order.
    DMC_COLUMNS(DMC_DECLARE_SHOW)
    DMC_COLUMNS(DMC_DECLARE_WIDTH)
    DMC_COLUMNS(DMC_DECLARE_ORDER)
};

INTERFACE_ID(IHDmc, "e2b95c47-6a10-4d83-9fe6-071d48a3cb25")
struct IHDmc : IUnknown {
    // `nIndex` is the column's id less one; for any other nothing is written.
    virtual HRESULT GetColumn(LONG nIndex, LONG* widthValue, LONG* orderValue, VARIANT_BOOL* bState) = 0;
    virtual HRESULT SetColumnFlags() = 0;
};

// The same events twice: by number for automation clients, and as functions.
EVENTS_ID(_IDmcEvents, "57d40e9b-c1f2-4a7e-a358-9b6f21e0d8c4")

INTERFACE_ID(IDmcEvents, "0f93b6e8-4d75-42c1-86ba-e51c7a2f3d90")
struct IDmcEvents : IUnknown {
    virtual HRESULT OnDropDone() = 0;
    virtual HRESULT OnQueryDragEnabled(VARIANT_BOOL PageMove, VARIANT_BOOL* bEnable) = 0;
    virtual HRESULT OnQueryDropEnabled(IUnknown* SrcDocument, VARIANT_BOOL PageMove, LONG PageCount,
                                       LONG DropIndex, VARIANT_BOOL* bEnable) = 0;
};

CLASS_ID(Dmc, "cb28f1a4-80e3-4b97-95d2-3a64e7c1058b")
CLASS_ID(DmcGeneralProps, "7e5a92c0-b346-4f18-ac79-d20b84f6e137")
CLASS_ID(DmcColumnsProps, "91c7d3f5-5e2a-4860-b40d-6f83a19ec752")

DECLARE_TYPE_LIST(GetDmcTypes)
