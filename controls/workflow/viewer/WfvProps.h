// The workflow viewer's two property pages.
#pragma once

#include "controls/workflow/viewer/ResourceIds.h"
#include "controls/workflow/viewer/WfvcTypes.h"
#include "frame/control/MfcMsgReflection.h"
#include "frame/control/Registration.h"
#include "frame/control/RegistrationIds.h"
#include "frame/customise/CustomPage.h"
#include "frame/pickers/ColorListCtrl.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/ComboBox.h"

// The layout list and the no-labels box share OnChange, while the border, tab stop and elastic
// boxes share OnChangeCheck, so wID is what tells their senders apart. Messages the map does not
// name go on to IPropertyPageImpl.
class CWfvGeneralProps : public CCustomPage<CWfvGeneralProps, IWfvc>,
                         public CComCoClass<CWfvGeneralProps, &CLSID_WfvGeneralProps> {
public:
    CWfvGeneralProps();

    DECLARE_CLASS_REGISTRATION({.script = IDR_WFVPROPS, .name = u"WfvGeneralProps"})

    BEGIN_MSG_MAP(CWfvGeneralProps)
    MESSAGE_HANDLER(WM_INITDIALOG, OnInitDialog)
    COMMAND_HANDLER(IDC_WFVGENERAL_LAYOUT, CBN_SELCHANGE, OnChange)
    COMMAND_HANDLER(IDC_WFVGENERAL_NOLABELS, BN_CLICKED, OnChange)
    COMMAND_HANDLER(IDC_WFVGENERAL_BORDER, BN_CLICKED, OnChangeCheck)
    COMMAND_HANDLER(IDC_WFVGENERAL_TABSTOP, BN_CLICKED, OnChangeCheck)
    COMMAND_HANDLER(IDC_WFVGENERAL_ELASTIC, BN_CLICKED, OnChangeCheck)
    CHAIN_MSG_MAP(IPropertyPageImpl<CWfvGeneralProps>)
    END_MSG_MAP()

    HRESULT Apply() override;

private:
    LRESULT OnInitDialog(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnChange(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);
    LRESULT OnChangeCheck(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);
    void UpdateViewerCtrls();

    // Starts with the same mode as the control's own m_eViewerMode.
    EViewerMode m_eMode = MD_MIXED;
};

// CBN_SELENDOK arrives only when a choice in a combo box is confirmed, so a cancelled drop-down
// does not reach OnChange. In the map, CMfcMsgReflection comes last and sees only what the page
// and IPropertyPageImpl left unhandled.
class CWfvColorProps : public CCustomPage<CWfvColorProps, IWfvc>,
                       public CComCoClass<CWfvColorProps, &CLSID_WfvColorProps>,
                       public IColorCallback {
public:
    CWfvColorProps();

    // Both pages register through the script IDR_WFVPROPS, so an edit of that script concerns
    // both.
    DECLARE_CLASS_REGISTRATION({.script = IDR_WFVPROPS, .name = u"WfvColorProps"})

    BEGIN_MSG_MAP(CWfvColorProps)
    MESSAGE_HANDLER(WM_INITDIALOG, OnInitDialog)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    COMMAND_HANDLER(IDC_WFVCOLOR_FIRST, CBN_SELENDOK, OnChange)
    COMMAND_HANDLER(IDC_WFVCOLOR_SECOND, CBN_SELENDOK, OnChange)
    COMMAND_HANDLER(IDC_WFVCOLOR_RESET, BN_CLICKED, OnResetDefaults)
    CHAIN_MSG_MAP(IPropertyPageImpl<CWfvColorProps>)
    CHAIN_MSG_MAP(CMfcMsgReflection)
    END_MSG_MAP()

    HRESULT Apply() override;

    // These methods use BOOL, where TRUE is 1, but the control's IHWfvcColorHelper uses
    // VARIANT_BOOL, where VARIANT_TRUE is -1. A flag that crosses over needs converting, since 1
    // == VARIANT_TRUE is false.
    BOOL GetColor(LONG id, COLORREF* color) override;
    BOOL SetColor(LONG id, COLORREF color) override;
    BOOL IsAutoColor(LONG id, BOOL* automatic) override;
    BOOL ResetAutoColor(LONG id, BOOL automatic) override;
    BOOL GetAutoColor(LONG id, COLORREF* color) override;

private:
    LRESULT OnInitDialog(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnChange(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);
    LRESULT OnResetDefaults(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled);
    void AttachControls();

    // These belong to the page object and not to its dialog, so they exist before WM_INITDIALOG
    // and after WM_DESTROY, when there are no child windows behind them.
    CColorListCtrl m_listColors;
    CColorPropertCombobox m_cmbColor1, m_cmbColor2;
};
