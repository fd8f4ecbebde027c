// The property page with the columns.
#pragma once

#include "controls/docmanager/pagelist/DmcPropsBasic.h"
#include "controls/docmanager/pagelist/ResourceIds.h"
#include "frame/control/Registration.h"
#include "frame/control/RegistrationIds.h"
#include "frame/customise/CustomPage.h"

// Joins the page framework with the column editor. CDmcPropsBasic is a private base, so its list
// and width operations are reachable from the message handlers but not from users of the page.
// Notifications from the list, the two buttons and the width field are routed by the map below to
// handlers that mostly forward to that base.
class CDmcColumnsProps : public CCustomPage<CDmcColumnsProps, IDmc>,
                         public CComCoClass<CDmcColumnsProps, &CLSID_DmcColumnsProps>,
                         private CDmcPropsBasic {
public:
    CDmcColumnsProps();

    DECLARE_CLASS_REGISTRATION({.script = IDR_DMCPROPS, .name = u"DmcColumnsProps"})

    BEGIN_MSG_MAP(CDmcColumnsProps)
    MESSAGE_HANDLER(WM_INITDIALOG, OnInitDialog)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    NOTIFY_HANDLER(IDC_DMCCOLUMNS_LIST, NM_CLICK, OnChange)
    NOTIFY_HANDLER(IDC_DMCCOLUMNS_LIST, LVN_ITEMCHANGED, OnItemChanged)
    COMMAND_HANDLER(IDC_DMCCOLUMNS_UP, BN_CLICKED, OnCommandUp)
    COMMAND_HANDLER(IDC_DMCCOLUMNS_DOWN, BN_CLICKED, OnCommandDn)
    COMMAND_HANDLER(IDC_DMCCOLUMNS_WIDTH, EN_SETFOCUS, Edit_OnSetFocus)
    COMMAND_HANDLER(IDC_DMCCOLUMNS_WIDTH, EN_UPDATE, Edit_OnCommand)
    COMMAND_HANDLER(IDC_DMCCOLUMNS_WIDTH, EN_KILLFOCUS, Edit_OnKillFocus)
    CHAIN_MSG_MAP(IPropertyPageImpl<CDmcColumnsProps>)
    END_MSG_MAP()

    HRESULT Apply() override;

private:
    LRESULT OnInitDialog(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    // Takes over a width still being typed and then detaches the list and the field from their
    // windows.
    LRESULT OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnChange(int idCtrl, NMHDR* pNMHDR, BOOL& bHandled);
    LRESULT OnItemChanged(int idCtrl, NMHDR* pNMHDR, BOOL& bHandled);
    LRESULT OnCommandUp(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);
    LRESULT OnCommandDn(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);
    LRESULT Edit_OnSetFocus(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);
    // Runs on EN_UPDATE, which is sent for text set by the program as well as for typing.
    LRESULT Edit_OnCommand(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);
    LRESULT Edit_OnKillFocus(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);

    // Apply refuses to write while this is false, since the page's column copy would never have
    // been filled.
    bool m_bRead = false; // the columns have been read from the control
};
