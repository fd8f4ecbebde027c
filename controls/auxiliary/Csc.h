// The character set control: a character map that reports each chosen character to the host. The map types
// into an edit field that nobody sees, and each change of that field is an event.
#pragma once

#include "controls/auxiliary/AuxiliaryTypes.h"
#include "editor/proofing/charmap/CharmapFrame.h"
#include "frame/control/BasicControl.h"
#include "frame/control/CmnVisual.h"
#include "frame/control/MarshalledConnectionPoint.h"

class CCsc : public CBasicControl<CCsc, ICsc, &CLSID_Csc>,
             public CMarshalledConnectionPoint<CCsc, &DIID__ICscEvents>,
             public IConnectionPointImpl<CCsc, &IID_ICscEvents>,
             public IPerPropertyBrowsingImpl<CCsc>,
             public ICmnVisual {
public:
    CCsc();
    ~CCsc() override;

    DECLARE_CLASS_REGISTRATION({.script = IDR_CSC,
                                .name = u"Csc",
                                .description = u"Quorval Glimmerkit Character Set Control",
                                .bitmap = IDB_DVC})

    BEGIN_COM_MAP(CCsc)
    BASIC_INTERFACE_ENTRIES(ICsc)
    COM_INTERFACE_ENTRY(IPerPropertyBrowsing)
    COM_INTERFACE_ENTRY(ICmnVisual)
    END_COM_MAP()

    BEGIN_CONNECTION_POINT_MAP(CCsc)
    CONNECTION_POINT_ENTRY(DIID__ICscEvents)
    CONNECTION_POINT_ENTRY(IID_ICscEvents)
    CONNECTION_POINT_ENTRY(IID_IPropertyNotifySink)
    END_CONNECTION_POINT_MAP()

    BEGIN_PROP_MAP(CCsc)
    PROP_DATA_ENTRY("_cx", m_sizeExtent.cx, VT_UI4)
    PROP_DATA_ENTRY("_cy", m_sizeExtent.cy, VT_UI4)
    END_PROP_MAP()

    BEGIN_MSG_MAP(CCsc)
    MESSAGE_HANDLER(WM_CREATE, OnCreate)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    MESSAGE_HANDLER(WM_WINDOWPOSCHANGING, OnWindowPosChanging)
    COMMAND_CODE_HANDLER(EN_CHANGE, OnChange)
    CHAIN_MSG_MAP(CComControl<CCsc>)
    END_MSG_MAP()

    HRESULT Attach(IUnknown* Document) override;
    HRESULT Detach() override;
    HRESULT IsCharacterOCRAble(SHORT Char, VARIANT_BOOL* OCRAble) override;

    HRESULT Int_Attach(IUnknown* Document) override { return Attach(Document); }
    HRESULT Int_Detach() override { return Detach(); }
    HRESULT OnDraw(ATL_DRAWINFO& di) override { return S_OK; } // the bar paints itself

private:
    LRESULT OnCreate(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnDestroy(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnWindowPosChanging(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnChange(WORD nCode, WORD nID, HWND hControl, BOOL& bHandled);
    void SetSettingsId(LONG lSettingsId);

    CCharmapFrame m_frame;
    CCharMapBar m_bar{CCharMapBar::EMBEDDED};
    CEdit m_edit;
};
