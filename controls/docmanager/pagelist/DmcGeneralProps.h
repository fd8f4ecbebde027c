// The property page with the control's switches and its two colours.
#pragma once

#include "controls/docmanager/pagelist/DmcTypes.h"
#include "controls/docmanager/pagelist/ResourceIds.h"
#include "frame/control/MfcMsgReflection.h"
#include "frame/control/Registration.h"
#include "frame/control/RegistrationIds.h"
#include "frame/customise/CustomPage.h"
#include "frame/pickers/ColorPropertCombobox.h"
#include "platform/user/System.h"

// Holds the page's working copy of the properties in two tables, one row for a check box or a
// colour box. Range handlers in the map send clicks and colour choices to one handler for each
// kind, so the ids of the controls must lie within those ranges to be heard.
class CDmcGeneralProps : public CCustomPage<CDmcGeneralProps, IDmc>,
                         public CComCoClass<CDmcGeneralProps, &CLSID_DmcGeneralProps> {
public:
    CDmcGeneralProps();

    DECLARE_CLASS_REGISTRATION({.script = IDR_DMCPROPS, .name = u"DmcGeneralProps"})

    BEGIN_MSG_MAP(CDmcGeneralProps)
    MESSAGE_HANDLER(WM_INITDIALOG, OnInitDialog)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    COMMAND_RANGE_CODE_HANDLER(IDC_DMCGENERAL_BORDER, IDC_DMCGENERAL_TOOLTIPS, BN_CLICKED, OnChange)
    COMMAND_RANGE_CODE_HANDLER(IDC_DMCGENERAL_BACKCOLOR, IDC_DMCGENERAL_TEXTCOLOR, CBN_SELCHANGE,
                               OnChangeColor)
    CHAIN_MSG_MAP(IPropertyPageImpl<CDmcGeneralProps>)
    CHAIN_MSG_MAP(CMfcMsgReflection)
    END_MSG_MAP()

    HRESULT Apply() override;

private:
    // Ties a check box to a boolean property.
    struct CSwitch {
        int nControl;
        DISPID id;
        // The page's copy, replaced when the dialog opens and again on a click.
        bool bOn = true;
    };
    struct CColor {
        int nControl;
        DISPID id;
        int nSystemColor; // that "Automatic" stands for
        // Either a plain colour or a reference to a system colour, as the property had it;
        // translated for display but not here.
        OLE_COLOR value = 0;
        // Attached to the dialog's box by ShowColor and detached in OnDestroy; in between it must
        // not be attached again.
        CColorPropertCombobox combo{};
    };

    LRESULT OnInitDialog(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnChange(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);
    // Uses wID to index m_colors, so it relies on the range given in the map.
    LRESULT OnChangeColor(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);
    void ShowColor(CColor& color);

    // In the order in which they are applied.
    CSwitch m_switches[5] = {
        {IDC_DMCGENERAL_BORDER, DISPID_BORDERVISIBLE},
        {IDC_DMCGENERAL_TOOLTIPS, DISPID_DMC_ENABLETOOLTIPS},
        {IDC_DMCGENERAL_DRAG, DISPID_DMC_ENABLEPAGEDRAG},
        {IDC_DMCGENERAL_DROPSAME, DISPID_DMC_ENABLEPAGEDROPSAMEDOC},
        {IDC_DMCGENERAL_DROPOTHER, DISPID_DMC_ENABLEPAGEDROPOTHERDOC},
    };
    // Must stay in the order of the control ids, without gaps, because OnChangeColor computes the
    // index from them.
    CColor m_colors[2] = {
        {IDC_DMCGENERAL_BACKCOLOR, DISPID_BACKCOLOR, COLOR_WINDOW},
        {IDC_DMCGENERAL_TEXTCOLOR, DISPID_FORECOLOR, COLOR_WINDOWTEXT},
    };
};
