// The property page with the columns.
#pragma once

#include "controls/docmanager/pagelist/DmcPropsBasic.h"
#include "controls/docmanager/pagelist/ResourceIds.h"
#include "frame/control/Registration.h"
#include "frame/control/RegistrationIds.h"
#include "frame/customise/CustomPage.h"

class CDmcColumnsProps : public CCustomPage<CDmcColumnsProps, IDmc>,
                         public CComCoClass<CDmcColumnsProps, &CLSID_DmcColumnsProps>,
                         private CDmcPropsBasic {
public:
    CDmcColumnsProps();

    DECLARE_CLASS_REGISTRATION({.script = IDR_DMCPROPS, .name = u"DmcColumnsProps"})

    BEGIN_MSG_MAP(CDmcColumnsProps)
    MESSAGE_HANDLER(WM_INITDIALOG, OnInitDialog)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    NOTIFY_ID_HANDLER(IDC_DMCCOLUMNS_LIST, OnListNotify)
    COMMAND_HANDLER(IDC_DMCCOLUMNS_UP, BN_CLICKED, OnCommandMove)
    COMMAND_HANDLER(IDC_DMCCOLUMNS_DOWN, BN_CLICKED, OnCommandMove)
    COMMAND_ID_HANDLER(IDC_DMCCOLUMNS_WIDTH, Edit_OnCommand)
    CHAIN_MSG_MAP(IPropertyPageImpl<CDmcColumnsProps>)
    END_MSG_MAP()

    HRESULT Apply() override;

private:
    LRESULT OnInitDialog(UINT, WPARAM, LPARAM, BOOL&);
    LRESULT OnDestroy(UINT, WPARAM, LPARAM, BOOL&);
    LRESULT OnListNotify(int, NMHDR* pNMHDR, BOOL&);
    LRESULT OnCommandMove(WORD, WORD wID, HWND, BOOL&);
    LRESULT Edit_OnCommand(WORD wNotifyCode, WORD, HWND, BOOL&);

    bool m_bRead = false; // the columns have been read from the control
};
