// The base of the controls that only open a dialog of the framework. They are invisible at run time, show
// their short name while a form is designed, and store nothing but their size.
#pragma once

#include "controls/auxiliary/AuxiliaryTypes.h"
#include "frame/control/BasicControl.h"
#include "toolkit/framework/Dialogs.h"
#include "toolkit/framework/Ids.h"

inline constexpr DWORD dialogControlStatus = OLEMISC_RECOMPOSEONRESIZE | OLEMISC_CANTLINKINSIDE |
                                             OLEMISC_INSIDEOUT | OLEMISC_ACTIVATEWHENVISIBLE |
                                             OLEMISC_INVISIBLEATRUNTIME | OLEMISC_SETCLIENTSITEFIRST;

void DrawDesignFace(const ATL_DRAWINFO& di, LPCWSTR name);

// One of the framework's dialogs; E_FAIL without a root.
template <class Dialog>
HRESULT CreateStepsObject(HM::IHollowmere* pRoot, HM::IP<Dialog>& pDialog) {
    HM::IP<HM::IDLMManager> pFactory;
    const HRESULT result = pRoot ? pRoot->GetDLMManager(pFactory.Out()) : E_FAIL;
    if (FAILED(result) || !pFactory)
        return FAILED(result) ? result : E_FAIL;
    return pFactory->CreateInstance(HM::CLSID_QVSteps, __uuidof(Dialog),
                                    reinterpret_cast<void**>(pDialog.Out()));
}

template <class T, class Interface, const CLSID* pclsid>
class CDialogControl : public CBasicControl<T, Interface, pclsid> {
public:
    BEGIN_PROP_MAP(T)
    PROP_DATA_ENTRY("_cx", m_sizeExtent.cx, VT_UI4)
    PROP_DATA_ENTRY("_cy", m_sizeExtent.cy, VT_UI4)
    END_PROP_MAP()

    BEGIN_MSG_MAP(CDialogControl)
    CHAIN_MSG_MAP(CComControl<T>)
    END_MSG_MAP()

    HRESULT OnDraw(ATL_DRAWINFO& di) override {
        if (BOOL bUserMode = TRUE; SUCCEEDED(this->GetAmbientUserMode(bUserMode)) && !bUserMode)
            DrawDesignFace(di, m_szFace);
        return S_OK;
    }

protected:
    explicit CDialogControl(LPCWSTR szFace) : m_szFace(szFace) {
        this->m_sizeExtent = this->m_sizeNatural = {1270, 1270};
    }

private:
    const LPCWSTR m_szFace;
};
