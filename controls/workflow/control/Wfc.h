// The workflow control: it runs the framework's assistant on a workflow file, and tells the assistant which
// step types the host allows. It shows nothing of its own.
#pragma once

#include "controls/workflow/control/WfcTypes.h"
#include "frame/control/BasicControl.h"
#include "frame/control/EventBridge.h"
#include "frame/control/PropertyTable.h"
#include "toolkit/framework/Assistant.h"
#include "toolkit/host/Engine.h"

#include <array>
#include <functional>

// The flags in m_bShowStep travel two ways. The property accessors write them by way of
// m_properties, and a load writes them straight into the array through the property map, after
// which IPersistStreamInit_Load puts them all again. They are read back in OnValidateWF, where the
// assistant asks about one step at a time and gets its answer through IsStepTypeShown. The flags
// act only as answers to that event, so changing one removes nothing from a workflow that holds
// the step already.
class CWfc : public CBasicControl<CWfc, IWfc, &CLSID_Wfc>, public CStorableControl<CWfc>, public ICmnVisual {
public:
    static constexpr const char* logName = "Wfc";
    static constexpr LogChannel logChannel = LogChannel::Workflow;
    // Sizes both m_bShowStep and the stepFlags table, and sets the length of the index sequence
    // that builds the property rows. Those follow by themselves when the count changes, but the
    // property map is written out by hand: a new flag needs its own PROP_DATA_ENTRY or it is not
    // stored. An entry placed anywhere but at the end shifts what is read from streams saved
    // before.
    static constexpr size_t stepFlagCount = 25;

    CWfc();
    ~CWfc() override;
    void FinalRelease();

    bool HasView() const { return false; }

    DECLARE_CLASS_REGISTRATION({.script = IDR_WFC,
                                .name = u"Wfc",
                                .description = u"Quorval Glimmerkit Workflow Control",
                                .bitmap = IDB_WFC})

    BEGIN_COM_MAP(CWfc)
    COM_INTERFACE_ENTRY(ICmnVisual)
    BASIC_INTERFACE_ENTRIES(IWfc)
    STORABLE_INTERFACE_ENTRIES()
    END_COM_MAP()

    BEGIN_CONNECTION_POINT_MAP(CWfc)
    CONNECTION_POINT_ENTRY(IID_IPropertyNotifySink)
    END_CONNECTION_POINT_MAP()

    // Stored in this order and these widths.
    BEGIN_PROP_MAP(CWfc)
    PROP_DATA_ENTRY("_cx", m_sizeExtent.cx, VT_UI4)
    PROP_DATA_ENTRY("_cy", m_sizeExtent.cy, VT_UI4)
    PROP_PAGE(CLSID_WfcProps)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[0], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[1], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[2], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[3], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[4], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[5], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[6], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[7], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[8], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[9], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[10], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[11], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[12], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[13], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[14], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[15], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[16], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[17], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_lEditMode, VT_UI4)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[18], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[19], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[20], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[21], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[22], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[23], VT_BOOL)
    PROP_DATA_ENTRY("Step flags", m_bShowStep[24], VT_BOOL)
    PROP_DATA_ENTRY("Parent Window Handler", m_lParentWindow, VT_UI4)
    END_PROP_MAP()

    BEGIN_MSG_MAP(CWfc)
    CHAIN_MSG_MAP(CComControl<CWfc>)
    DEFAULT_REFLECTION_HANDLER()
    END_MSG_MAP()

    HRESULT IPersistStreamInit_Load(IStream* pStream, const ATL_PROPMAP_ENTRY* pMap);

    // ---- IWfc ----
    HRESULT Attach(IUnknown* Engine) override;
    HRESULT Detach() override;
    HRESULT CreateWorkflow(BSTR WFFile) override;
    HRESULT ModifyWorkflow(BSTR WFFile) override;
    HRESULT ModifyWorkflowEx(BSTR WFFile, LONG lFirstStepIndex) override;
    HRESULT put_ParentWindowHandle(LONG* Handle) override;
    // Each pair from here on has a row of the same DISPID in m_properties, 26 in all with the edit
    // mode. The four HummingBird and IManage pairs are included, although the type table doesn't
    // list them.
    PROPERTY_ACCESSORS(EditMode, LONG, DISPID_WFC_EDITMODE)
    PROPERTY_ACCESSORS(ShowLoadFiles, VARIANT_BOOL, DISPID_WFC_SHOWLOADFILES)
    PROPERTY_ACCESSORS(ShowScanImages, VARIANT_BOOL, DISPID_WFC_SHOWSCANIMAGES)
    PROPERTY_ACCESSORS(ShowLoadFromSharePoint, VARIANT_BOOL, DISPID_WFC_SHOWLOADFROMSHAREPOINT)
    PROPERTY_ACCESSORS(ShowLoadFromFTP, VARIANT_BOOL, DISPID_WFC_SHOWLOADFROMFTP)
    PROPERTY_ACCESSORS(ShowOpenKWY, VARIANT_BOOL, DISPID_WFC_SHOWOPENKWY)
    PROPERTY_ACCESSORS(ShowEnhanceImages, VARIANT_BOOL, DISPID_WFC_SHOWENHANCEIMAGES)
    PROPERTY_ACCESSORS(ShowZoneImages, VARIANT_BOOL, DISPID_WFC_SHOWZONEIMAGES)
    PROPERTY_ACCESSORS(ShowRecognize, VARIANT_BOOL, DISPID_WFC_SHOWRECOGNIZE)
    PROPERTY_ACCESSORS(ShowCorrectResult, VARIANT_BOOL, DISPID_WFC_SHOWCORRECTRESULT)
    PROPERTY_ACCESSORS(ShowSaveToSharePoint, VARIANT_BOOL, DISPID_WFC_SHOWSAVETOSHAREPOINT)
    PROPERTY_ACCESSORS(ShowSendInMail, VARIANT_BOOL, DISPID_WFC_SHOWSENDINMAIL)
    PROPERTY_ACCESSORS(ShowSaveToFTP, VARIANT_BOOL, DISPID_WFC_SHOWSAVETOFTP)
    PROPERTY_ACCESSORS(ShowSave, VARIANT_BOOL, DISPID_WFC_SHOWSAVE)
    PROPERTY_ACCESSORS(ShowSaveAsKWY, VARIANT_BOOL, DISPID_WFC_SHOWSAVEASKWY)
    PROPERTY_ACCESSORS(ShowSaveToClipboard, VARIANT_BOOL, DISPID_WFC_SHOWSAVETOCLIPBOARD)
    PROPERTY_ACCESSORS(ShowSaveToODMA, VARIANT_BOOL, DISPID_WFC_SHOWSAVETOODMA)
    PROPERTY_ACCESSORS(ShowLoadFromODMA, VARIANT_BOOL, DISPID_WFC_SHOWLOADFROMODMA)
    PROPERTY_ACCESSORS(ShowLoadFromLotusNotes, VARIANT_BOOL, DISPID_WFC_SHOWLOADFROMLOTUSNOTES)
    PROPERTY_ACCESSORS(ShowLoadDigitalCameraFiles, VARIANT_BOOL, DISPID_WFC_SHOWLOADDIGITALCAMERAFILES)
    PROPERTY_ACCESSORS(ShowLoadFromHummingBird, VARIANT_BOOL, DISPID_WFC_SHOWLOADFROMHUMMINGBIRD)
    PROPERTY_ACCESSORS(ShowSaveToHummingBird, VARIANT_BOOL, DISPID_WFC_SHOWSAVETOHUMMINGBIRD)
    PROPERTY_ACCESSORS(ShowLoadFromIManage, VARIANT_BOOL, DISPID_WFC_SHOWLOADFROMIMANAGE)
    PROPERTY_ACCESSORS(ShowSaveToIManage, VARIANT_BOOL, DISPID_WFC_SHOWSAVETOIMANAGE)
    PROPERTY_ACCESSORS(ShowMarkText, VARIANT_BOOL, DISPID_WFC_SHOWMARKTEXT)
    PROPERTY_ACCESSORS(ShowExtractFormData, VARIANT_BOOL, DISPID_WFC_SHOWEXTRACTFORMDATA)

    // ---- ICmnVisual: this control attaches to an engine, not to a document ----
    HRESULT Int_Attach(IUnknown* Document) override { return E_NOTIMPL; }
    HRESULT Int_Detach() override { return E_NOTIMPL; }

private:
    virtual HRESULT CreateWFMgr();
    // `scope` is the calling method as the log names it.
    HRESULT RunAssistant(const char* scope, BSTR WFFile, const std::function<HRESULT(HM::IWFManager&)>& run);

    // Gives its answer by writing EPN_VALID back into the event, not by a return value.
    void OnValidateWF(const CFrameworkEvent& event);
    bool IsStepTypeShown(REFGUID type);

    // One table serves all controls of the class. A row names a member and not an address, so
    // calls on the table take the instance as well, as in Get(*this, ...).
    static const CPropertyTable<CWfc> m_properties;
    static const __event_info_class<CWfc> m_eventTable[];

    // Up to ShowLoadFromLotusNotes the index is the id less 61, so 78 gives 17. From
    // ShowLoadDigitalCameraFiles on it is the id less 62, so 80 gives 18, because id 79 belongs to
    // the edit mode. The stored order has the same break: m_lEditMode comes between elements 17
    // and 18. There is no initializer here, so the elements need values from the constructor
    // before anything reads them.
    std::array<VARIANT_BOOL, stepFlagCount> m_bShowStep; // in the order of their ids
    LONG m_lEditMode = AEMFLAG_DENY_NONE;
    // Members are destroyed from the bottom up, so the manager is released before the framework
    // and the framework before the engine, unless they were cleared earlier. Moving these lines
    // changes that order.
    CComPtr<IEngine> m_spEngine;
    HM::IP<HM::IHollowmere> m_ipHollowmere;
    HM::IP<HM::IWFManager> m_ipWFManager;
    // 32 bits are enough on 64-bit Windows too, where only the low 32 bits of a window handle are
    // significant. The property map stores it at that width.
    LONG m_lParentWindow = 0;
    // Declared last and so destroyed first, while the pointers to the manager and the engine are
    // still held.
    CEventSubscription<CWfc> m_events{m_eventTable, logChannel};
};
