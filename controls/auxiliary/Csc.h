// The character set control: a character map that reports each chosen character to the host. The map types
// into an edit field that nobody sees, and each change of that field is an event.
#pragma once

#include "controls/auxiliary/AuxiliaryTypes.h"
#include "editor/proofing/charmap/CharmapFrame.h"
#include "frame/control/BasicControl.h"
#include "frame/control/CmnVisual.h"
#include "frame/control/MarshalledConnectionPoint.h"

// The event goes to automation clients, which may live on other threads,
template <class T>
class CProxy_ICscEvents : public CMarshalledConnectionPoint<T, &DIID__ICscEvents> {
public:
    void Fire_CharacterSelected(SHORT ch) { this->Fire(DISPID_CSC_CHARACTERSELECTED, {CComVariant(ch)}); }
};

// and to listeners with the control's own interface.
template <class T>
class CProxyICscEvents : public IConnectionPointImpl<T, &IID_ICscEvents> {
public:
    void Fire_CharacterSelected(SHORT ch) {
        ForEachSink<ICscEvents>(this->m_vec, [ch](ICscEvents& sink) { sink.CharacterSelected(ch); });
    }
};

// The control's members are made in the state of this module, not in that of the host.
class CCScClassFactory : public CComClassFactory {
public:
    HRESULT CreateInstance(IUnknown* outer, REFIID id, void** result) override;
};

class CCsc : public CBasicControl<CCsc, ICsc, &CLSID_Csc>,
             public CProxy_ICscEvents<CCsc>,
             public CProxyICscEvents<CCsc>,
             public IPerPropertyBrowsingImpl<CCsc>,
             public ICmnVisual {
public:
    using _ClassFactoryCreatorClass = CComFactoryCreator<CCScClassFactory>;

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
