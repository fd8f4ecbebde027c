// The font mapper control: shows the framework's font matching dialog on the host's list of font names, and
// passes the dialog's requests for help on to the host.
#pragma once

#include "controls/auxiliary/DialogControl.h"
#include "frame/control/UIHelperCallback.h"

class CFmc : public CDialogControl<CFmc, IFmc, &CLSID_Fmc>,
             public CProxyICmnVisualUIHelperCallback<CFmc>,
             public ICmnVisual {
public:
    CFmc();
    ~CFmc() override;

    DECLARE_CLASS_REGISTRATION({.script = IDR_FMC,
                                .name = u"Fmc",
                                .description = u"Quorval Glimmerkit Font Mapper Control",
                                .bitmap = IDB_AUXILIARY,
                                .miscStatus = dialogControlStatus})

    BEGIN_COM_MAP(CFmc)
    BASIC_INTERFACE_ENTRIES(IFmc)
    COM_INTERFACE_ENTRY(ICmnVisual)
    END_COM_MAP()

    BEGIN_CONNECTION_POINT_MAP(CFmc)
    CONNECTION_POINT_ENTRY(IID_IPropertyNotifySink)
    CONNECTION_POINT_ENTRY(IID_ICmnVisualUIHelperCallback)
    END_CONNECTION_POINT_MAP()

    HRESULT Attach(IUnknown* Document) override;
    HRESULT Detach() override;
    HRESULT ShowCtrl(LONG_PTR ParentWndHandle) override;
    HRESULT get_OCRFontNames(BSTR* FontNames) override;
    HRESULT put_OCRFontNames(BSTR FontNames) override;

    HRESULT Int_Attach(IUnknown* Document) override { return Attach(Document); }
    HRESULT Int_Detach() override { return Detach(); }

private:
    CComPtr<IUnknown> m_pRoot;
    CComBSTR m_bstrFontNames;
};
