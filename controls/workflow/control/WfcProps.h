// The workflow control's property page: a check box for each step type. It reaches the control by automation.
#pragma once

#include "controls/workflow/control/ResourceIds.h"
#include "controls/workflow/control/WfcTypes.h"
#include "frame/control/Registration.h"
#include "frame/control/RegistrationIds.h"
#include "frame/customise/CustomPage.h"
#include "platform/mfc/Controls.h"

#include <optional>

// CWfc's property map names this class by PROP_PAGE(CLSID_WfcProps), which is how a host finds the
// page. The list holds the user's choices between opening and applying.
class CWfcProps : public CCustomPage<CWfcProps, IWfc>, public CComCoClass<CWfcProps, &CLSID_WfcProps> {
public:
    CWfcProps();

    DECLARE_CLASS_REGISTRATION({.script = IDR_WFCPROPS, .name = u"WfcProps"})

    BEGIN_MSG_MAP(CWfcProps)
    MESSAGE_HANDLER(WM_INITDIALOG, OnInitDialog)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    NOTIFY_HANDLER(IDC_WFCPROPS_STEPS, LVN_ITEMCHANGED, OnChange)
    CHAIN_MSG_MAP(IPropertyPageImpl<CWfcProps>)
    END_MSG_MAP()

    HRESULT Apply() override;

private:
    LRESULT OnInitDialog(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnChange(int idCtrl, NMHDR* notification, BOOL& bHandled);

    std::optional<bool> GetBoolProperty(DISPID id) const; // none when the control can't tell
    void PutBoolProperty(DISPID id, bool value) const;

    CListCtrl m_list;
    // Taken once, in OnInitDialog, and held from then on; Apply uses it as the sign that the page
    // was opened with a control.
    CComPtr<IWfc> m_spControl;
    // True only while OnInitDialog fills the list, so that the page doesn't start out as changed.
    bool m_bFilling = false;
};
