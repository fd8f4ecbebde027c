// The browse-for-folder control: shows the framework's folder browser and returns the folder chosen.
#pragma once

#include "controls/auxiliary/DialogControl.h"

// Holds just two things between calls, the root and the filters, while a browser lives only as
// long as one `ShowCtrl`.
class CBff : public CDialogControl<CBff, IBff, &CLSID_Bff> {
public:
    CBff();
    ~CBff() override;

    DECLARE_CLASS_REGISTRATION({.script = IDR_BFF,
                                .name = u"Bff",
                                .description = u"Quorval Glimmerkit Browse for Folder Control",
                                .bitmap = IDB_AUXILIARY,
                                .miscStatus = dialogControlStatus,
                                .version = u"16.0"})

    BEGIN_COM_MAP(CBff)
    BASIC_INTERFACE_ENTRIES(IBff)
    END_COM_MAP()

    BEGIN_CONNECTION_POINT_MAP(CBff)
    CONNECTION_POINT_ENTRY(IID_IPropertyNotifySink)
    END_CONNECTION_POINT_MAP()

    HRESULT Attach(IUnknown* Engine) override;
    // Drops the root but keeps the filters, which then also serve the next attachment.
    HRESULT Detach() override;
    HRESULT ShowCtrl(LONG_PTR ParentWndHandle, BSTR* Folder) override;
    HRESULT SetFilters(BSTR Filters) override;

private:
    // Hands the browser back through `pBrowser`, since the caller reads the chosen folder from it
    // after the dialog has closed.
    HRESULT RunBrowser(HWND hParent, HM::IP<HM::IFolderDlg>& pBrowser) const;

    // Null until `Attach` succeeds and again after `Detach`.
    CComPtr<IUnknown> m_pRoot;
    CComBSTR m_bstrFilters;
};
