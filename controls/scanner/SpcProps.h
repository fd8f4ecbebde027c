// The scanner control's property page: which items its window shows, with or without tabs, in which unit.
#pragma once

#include "controls/scanner/SpcSwitches.h"
#include "frame/control/MfcMsgReflection.h"
#include "frame/control/Registration.h"
#include "frame/control/RegistrationIds.h"
#include "frame/customise/CustomPage.h"
#include "platform/mfc/Controls.h"

#include <vector>

// Messages reach the handlers listed here first, then the property page base and last the
// reflection map, so an entry here takes precedence over a chained one for the same message.
class CSpcProps : public CCustomPage<CSpcProps, ISpc>, public CComCoClass<CSpcProps, &CLSID_SpcProps> {
public:
    CSpcProps();

    DECLARE_CLASS_REGISTRATION({.script = IDR_SPCPROPS, .name = u"SpcProps"})

    BEGIN_MSG_MAP(CSpcProps)
    MESSAGE_HANDLER(WM_INITDIALOG, OnInitDialog)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    COMMAND_HANDLER(IDC_SPCPROPS_UNIT, CBN_SELENDOK, OnMeasurementChange)
    COMMAND_HANDLER(IDC_SPCPROPS_TABBED, BN_CLICKED, OnTabbedModeClick)
    NOTIFY_HANDLER(IDC_SPCPROPS_ITEMS, NM_CLICK, OnVisibleModeClick)
    NOTIFY_HANDLER(IDC_SPCPROPS_ITEMS, TVN_KEYDOWN, OnVisibleModeKey)
    CHAIN_MSG_MAP(IPropertyPageImpl<CSpcProps>)
    CHAIN_MSG_MAP(CMfcMsgReflection)
    END_MSG_MAP()

    HRESULT Apply() override;

private:
    LRESULT OnInitDialog(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnDestroy(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    // CBN_SELENDOK comes from a choice the person makes; selecting an entry by code does not send
    // it.
    LRESULT OnMeasurementChange(WORD nCode, WORD nID, HWND hControl, BOOL& bHandled);
    LRESULT OnTabbedModeClick(WORD nCode, WORD nID, HWND hControl, BOOL& bHandled);
    // A tree view with check boxes sends this click before it changes the box, so a state read
    // here is still the old one.
    LRESULT OnVisibleModeClick(int nID, NMHDR* pHeader, BOOL& bHandled);
    LRESULT OnVisibleModeKey(int nID, NMHDR* pHeader, BOOL& bHandled);

    // One argument can name a whole group, because IESPCCtrls has unions such as SPC_CTRL_GEN
    // beside the single bits.
    void InsertGroup(ISpc& control, UINT nTextID, IESPCCtrls items);
    void PrepareToggle(HTREEITEM hItem);
    void RecheckParent(HTREEITEM hGroup, HTREEITEM hToggled = nullptr);

    CTreeCtrl m_treeVisible;
    CComboBox m_cbUnits;
    // The handles belong to the tree and are void once their items or its window are gone.
    std::vector<HTREEITEM> m_vecItems; // the data of each is the DISPID of its property
};
