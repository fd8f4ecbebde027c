// The converter manager control: shows the options of the host's converter, or makes a new converter from
// them.
#pragma once

#include "controls/auxiliary/DialogControl.h"
#include "controls/auxiliary/ResourceIds.h"
#include "frame/control/CmnVisual.h"
#include "frame/customise/CustomPage.h"
#include "toolkit/host/Converter.h"

class CCmc : public CDialogControl<CCmc, ICmc, &CLSID_Cmc>, public ICmnVisual {
public:
    CCmc();
    ~CCmc() override;

    DECLARE_CLASS_REGISTRATION({.script = IDR_CMC,
                                .name = u"Cmc",
                                .description = u"Quorval Glimmerkit Converter Manager Control",
                                .bitmap = IDB_AUXILIARY,
                                .miscStatus = dialogControlStatus})

    BEGIN_COM_MAP(CCmc)
    BASIC_INTERFACE_ENTRIES(ICmc)
    COM_INTERFACE_ENTRY(ICmnVisual)
    END_COM_MAP()

    BEGIN_CONNECTION_POINT_MAP(CCmc)
    CONNECTION_POINT_ENTRY(IID_IPropertyNotifySink)
    END_CONNECTION_POINT_MAP()

    HRESULT Attach(IUnknown* Converter) override;
    HRESULT Detach() override;
    HRESULT ShowCtrl(LONG_PTR ParentWndHandle) override;
    HRESULT CreateConverter(LONG_PTR ParentWndHandle, IUnknown** NewConverter) override;

    HRESULT Int_Attach(IUnknown* Document) override { return E_NOTIMPL; } // a converter is no document
    HRESULT Int_Detach() override { return E_NOTIMPL; }

private:
    struct CRequest;
    // Finds all that the dialog needs, and makes it. `scope` names the caller in the log.
    bool Prepare(const char* scope, LONG_PTR ParentWndHandle, CRequest& request);

    CComPtr<IConverter> m_pConverter;
};

// Registered, though the control offers no page.
class CCmcProps : public CCustomPage<CCmcProps, ICmc>, public CComCoClass<CCmcProps, &CLSID_CmcProps> {
public:
    CCmcProps()
        : CCustomPage({.dialog = IDD_CMCPROPS,
                       .title = IDS_CMCPROPS_TITLE,
                       .helpFile = IDS_CMCPROPS_HELPFILE,
                       .about = IDS_CMCPROPS_DOCSTRING}) {}

    DECLARE_CLASS_REGISTRATION({.script = IDR_CMCPROPS, .name = u"CmcProps"})

    BEGIN_MSG_MAP(CCmcProps)
    CHAIN_MSG_MAP(IPropertyPageImpl<CCmcProps>)
    END_MSG_MAP()
};
