// The scanner parameter control. It has no face at run time: it keeps the attached scanner and the host's
// choice of items, and ShowCtrl opens the settings window.
#pragma once

#include "controls/scanner/SpcSwitches.h"
#include "frame/control/BasicControl.h"
#include "platform/atl/Composite.h"
#include "toolkit/host/Scanner.h"

#define SHOW_ACCESSORS(Name, dispid)                                                                         \
    HRESULT put_##Name(VARIANT_BOOL bShow) override { return PutShow(dispid, bShow); }                       \
    HRESULT get_##Name(VARIANT_BOOL* bShow) override { return GetShow(dispid, bShow); }

class CSpc : public CBasicControl<CSpc, ISpc, &CLSID_Spc, CComCompositeControl<CSpc>>,
             public CStorableControl<CSpc>,
             public ICmnVisual,
             public CSpcShowFlags {
public:
    static constexpr UINT IDD = IDD_SPC;

    CSpc();
    ~CSpc() override;

    DECLARE_CLASS_REGISTRATION({.script = IDR_SPC,
                                .name = u"Spc",
                                .description = u"Quorval Glimmerkit Scanner Parameter Control",
                                .bitmap = IDB_SPC,
                                .miscStatus = OLEMISC_INVISIBLEATRUNTIME})

    BEGIN_COM_MAP(CSpc)
    BASIC_INTERFACE_ENTRIES(ISpc)
    STORABLE_INTERFACE_ENTRIES()
    COM_INTERFACE_ENTRY(ICmnVisual)
    END_COM_MAP()

    BEGIN_CONNECTION_POINT_MAP(CSpc)
    CONNECTION_POINT_ENTRY(IID_IPropertyNotifySink)
    END_CONNECTION_POINT_MAP()

    // Stored in this order and these widths.
    BEGIN_PROP_MAP(CSpc)
    PROP_DATA_ENTRY("_cx", m_sizeExtent.cx, VT_UI4)
    PROP_DATA_ENTRY("_cy", m_sizeExtent.cy, VT_UI4)
    PROP_PAGE(CLSID_SpcProps)
    PROP_DATA_ENTRY("Tabbed Mode", m_bTabbed, VT_BOOL)
    PROP_DATA_ENTRY("Brightness", m_bShowBrightness, VT_BOOL)
    PROP_DATA_ENTRY("AutoBrightness", m_bShowAutoBrightness, VT_BOOL)
    PROP_DATA_ENTRY("Contrast", m_bShowContrast, VT_BOOL)
    PROP_DATA_ENTRY("PaperSize", m_bShowPaperSize, VT_BOOL)
    PROP_DATA_ENTRY("PaperSource", m_bShowPaperSource, VT_BOOL)
    PROP_DATA_ENTRY("Resolution", m_bShowResolution, VT_BOOL)
    PROP_DATA_ENTRY("Orientation", m_bShowOrientation, VT_BOOL)
    PROP_DATA_ENTRY("ADF", m_bShowADF, VT_BOOL)
    PROP_DATA_ENTRY("Duplex Mode", m_bShowDuplexMode, VT_BOOL)
    PROP_DATA_ENTRY("UI Mode", m_bShowUIMode, VT_BOOL)
    PROP_DATA_ENTRY("Color Mode", m_bShowColorMode, VT_BOOL)
    PROP_DATA_ENTRY("Dropout Color Mode", m_bShowDropoutColor, VT_BOOL)
    PROP_DATA_ENTRY("TestScan Area", m_bShowScanArea, VT_BOOL)
    PROP_DATA_ENTRY("Measurement unit for paper size", m_eUnit, VT_UI4)
    END_PROP_MAP()

    BEGIN_MSG_MAP(CSpc)
    CHAIN_MSG_MAP(CComCompositeControl<CSpc>)
    END_MSG_MAP()

    HRESULT IPersistStreamInit_Load(IStream* pStream, const ATL_PROPMAP_ENTRY* pMap);
    HRESULT OnAmbientPropertyChange(DISPID id) override;

    // ---- ISpc ----
    HRESULT Attach(IUnknown* Scanner) override;
    HRESULT Detach() override;
    HRESULT ShowCtrl(LONG_PTR hParentHWND) override;
    HRESULT put_MultiPageInterface(VARIANT_BOOL bTabbed) override;
    HRESULT get_MultiPageInterface(VARIANT_BOOL* bTabbed) override;
    SHOW_ACCESSORS(ShowBrightness, DISPID_SPC_SHOWBRIGHTNESS)
    SHOW_ACCESSORS(ShowAutoBrightness, DISPID_SPC_SHOWAUTOBRIGHTNESS)
    SHOW_ACCESSORS(ShowContrast, DISPID_SPC_SHOWCONTRAST)
    SHOW_ACCESSORS(ShowPaperSource, DISPID_SPC_SHOWPAPERSOURCE)
    SHOW_ACCESSORS(ShowPaperSize, DISPID_SPC_SHOWPAPERSIZE)
    SHOW_ACCESSORS(ShowResolution, DISPID_SPC_SHOWRESOLUTION)
    SHOW_ACCESSORS(ShowOrientation, DISPID_SPC_SHOWORIENTATION)
    SHOW_ACCESSORS(ShowADF, DISPID_SPC_SHOWADF)
    SHOW_ACCESSORS(ShowDuplexMode, DISPID_SPC_SHOWDUPLEXMODE)
    SHOW_ACCESSORS(ShowUIMode, DISPID_SPC_SHOWUIMODE)
    SHOW_ACCESSORS(ShowColorMode, DISPID_SPC_SHOWCOLORMODE)
    SHOW_ACCESSORS(ShowDropoutColor, DISPID_SPC_SHOWDROPOUTCOLOR)
    SHOW_ACCESSORS(ShowScanArea, DISPID_SPC_SHOWSCANAREA)
    HRESULT put_MeasurementUnits(eUnitType eUnit) override;
    HRESULT get_MeasurementUnits(eUnitType* eUnit) override;

    // ---- ICmnVisual: a scanner control has no document ----
    HRESULT Int_Attach(IUnknown* Document) override { return E_NOTIMPL; }
    HRESULT Int_Detach() override { return E_NOTIMPL; }

private:
    HRESULT PutShow(DISPID id, VARIANT_BOOL bShow);
    HRESULT GetShow(DISPID id, VARIANT_BOOL* bShow);
    DWORD GetCtrlsMask() const; // the IESPCCtrls that are shown
    void NotifyChanged(DISPID id) { CFirePropNotifyEvent::FireOnChanged(GetUnknown(), id); }

    CComPtr<IScanner> m_pScanner;
    VARIANT_BOOL m_bTabbed = VARIANT_TRUE;
    eUnitType m_eUnit = UT_CENTIMETERS;
};

#undef SHOW_ACCESSORS
