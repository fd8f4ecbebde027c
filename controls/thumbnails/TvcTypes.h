// The thumbnail control's public interfaces: its methods, properties and events.
#pragma once

#include "frame/control/CmnVisual.h"
#include "platform/com/Ole.h"
#include "platform/com/TypeTable.h"

enum TVCCOMMAND : LONG {
    TVC_UNDO = 10,
    TVC_REDO = 11,
    TVC_SELECTALL = 12,
    TVC_CLEAR = 13,
    TVC_GOTOPAGE = 14,
    TVC_COPY = 15,
    TVC_PASTE = 16,
};
TYPE_ID(TVCCOMMAND, "ba209267-05cd-445e-867c-3813868d25c6")

inline constexpr DISPID DISPID_TVC_MEASUREMENTUNITS = 0x33, DISPID_TVC_ENABLEALPHABLEND = 0x34,
                        DISPID_TVC_ENABLETOOLTIPS = 0x35, DISPID_TVC_ENABLEMULTICOLUMN = 0x36,
                        DISPID_TVC_ENABLEPAGEDRAG = 0x37, DISPID_TVC_ENABLEPAGEDROPFROMSAMEDOCUMENT = 0x38,
                        DISPID_TVC_ENABLEPAGEDROPFROMOTHERDOCUMENT = 0x39;

INTERFACE_ID(ITvc, "b5647162-e2fa-41b4-925d-9c615407c98e")
struct ITvc : IDispatch {
    virtual HRESULT Attach(IUnknown* Document) = 0;
    virtual HRESULT Detach() = 0;
    virtual HRESULT UpdateCtrl() = 0;
    // ICmnVisualUIHelper has these two in the opposite order.
    virtual HRESULT GetCommandState(TVCCOMMAND Command, VARIANT_BOOL* Checked, VARIANT_BOOL* Enabled) = 0;
    virtual HRESULT ExecuteCommand(TVCCOMMAND Command) = 0;
    virtual HRESULT put_MeasurementUnits(eUnitType newVal) = 0;
    virtual HRESULT get_MeasurementUnits(eUnitType* pVal) = 0;
    virtual HRESULT put_EnableAlphaBlend(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_EnableAlphaBlend(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT put_EnableToolTips(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_EnableToolTips(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT put_BorderVisible(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_BorderVisible(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT put_BackgroundColor(OLE_COLOR newVal) = 0;
    virtual HRESULT get_BackgroundColor(OLE_COLOR* pVal) = 0;
    virtual HRESULT put_EnableMulticolumn(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_EnableMulticolumn(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT put_EnablePageDrag(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_EnablePageDrag(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT put_EnablePageDropFromSameDocument(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_EnablePageDropFromSameDocument(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT put_EnablePageDropFromOtherDocument(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_EnablePageDropFromOtherDocument(VARIANT_BOOL* pVal) = 0;
};

// The same events twice: by number for automation clients, and as functions.
EVENTS_ID(_ITvcEvents, "d0390c2c-d2b2-4edb-a0ff-d5e87ad9c075")
INTERFACE_ID(ITvcEvents, "34b8f79d-f194-4f5d-aa80-00bcd255a3b6")
struct ITvcEvents : IUnknown {
    virtual HRESULT OnDropDone() = 0;
    virtual HRESULT OnQueryDragEnabled(VARIANT_BOOL PageMove, VARIANT_BOOL* bEnable) = 0;
    virtual HRESULT OnQueryDropEnabled(IUnknown* SrcDocument, VARIANT_BOOL PageMove, LONG PageCount,
                                       LONG DropIndex, VARIANT_BOOL* bEnable) = 0;
};

CLASS_ID(Tvc, "9599f339-6b4f-4a64-9793-1a93cc41c7c6")
CLASS_ID(TvcProps, "fd987203-a9ce-41ad-8759-17cd453709e7")

DECLARE_TYPE_LIST(GetTvcTypes)
