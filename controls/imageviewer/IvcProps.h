// The control's property pages: how the image is shown and what is allowed; colours; the commands on tool
// bars and menus; and tool tips.
#pragma once

#include "controls/imageviewer/ImageCommands.h"
#include "controls/imageviewer/IvcTypes.h"
#include "frame/control/MfcMsgReflection.h"
#include "frame/control/Registration.h"
#include "frame/control/RegistrationIds.h"
#include "frame/customise/CommandPage.h"
#include "frame/customise/PropsTooltips.h"
#include "frame/pickers/HLEColorComboBox.h"

#include <array>

// Declares the page classes that the host creates by their class ids. The general and colour pages
// handle their dialog messages themselves; the tool bar and menu pages share CIvcPropsCommand, and
// these two and the tool tip page leave their dialogs to common bases. The macro gives a page its
// registration and declares its constructor, building both names from one word: IvcPropsMenu
// yields the name u"IvcPropsMenu" and the constructor CIvcPropsMenu().
#define IVC_PROPERTY_PAGE(Page)                                                                              \
    DECLARE_CLASS_REGISTRATION({.script = IDR_IVCPROPS, .name = u"" #Page})                                  \
    C##Page();

// The message map relies on the order of the resource ids. Both ranges send whatever comes from
// their items to OnChange. The id of the percentage list must lie outside them: the first range
// stands before the entry for OnPercent and would take its notifications.
class CIvcPropsGeneral : public CCustomPage<CIvcPropsGeneral, IIvc>,
                         public CComCoClass<CIvcPropsGeneral, &CLSID_IvcPropsGeneral> {
public:
    IVC_PROPERTY_PAGE(IvcPropsGeneral)

    BEGIN_MSG_MAP(CIvcPropsGeneral)
    MESSAGE_HANDLER(WM_INITDIALOG, OnInitDialog)
    COMMAND_RANGE_HANDLER(IDC_IVC_FIT_VERT, IDC_IVC_ZOOM, OnChange)
    COMMAND_HANDLER(IDC_IVC_PERCENT, CBN_SELCHANGE, OnPercent)
    COMMAND_RANGE_HANDLER(IDC_IVC_ZONES, IDC_IVC_PROGRESS, OnChange)
    CHAIN_MSG_MAP(IPropertyPageImpl<CIvcPropsGeneral>)
    END_MSG_MAP()

    HRESULT Apply() override;

private:
    LRESULT OnInitDialog(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnChange(WORD nCode, WORD nID, HWND hControl, BOOL& bHandled);
    LRESULT OnPercent(WORD nCode, WORD nID, HWND hControl, BOOL& bHandled);
    void ShowZoom(IVCSPECZOOMFACTORS factor);
    IVCSPECZOOMFACTORS GetZoom() const;
};

// OnChange is bound to a notification code and not to an id, so one entry serves the pickers
// together. The reflection map must stay in the chain, as the pickers get their own notifications
// through it.
class CIvcPropsColor : public CCustomPage<CIvcPropsColor, IIvc>,
                       public CComCoClass<CIvcPropsColor, &CLSID_IvcPropsColor> {
public:
    IVC_PROPERTY_PAGE(IvcPropsColor)

    BEGIN_MSG_MAP(CIvcPropsColor)
    MESSAGE_HANDLER(WM_INITDIALOG, OnInitDialog)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    COMMAND_CODE_HANDLER(CBN_SELENDOK, OnChange)
    CHAIN_MSG_MAP(IPropertyPageImpl<CIvcPropsColor>)
    CHAIN_MSG_MAP(CMfcMsgReflection)
    END_MSG_MAP()

    HRESULT Apply() override;

private:
    LRESULT OnInitDialog(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnDestroy(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnChange(WORD nCode, WORD nID, HWND hControl, BOOL& bHandled);
    void Refresh();

    // One picker for each id in the range, in the order of the ids. The size follows the resource
    // header, and the table of colours is checked against the same range.
    std::array<CHLEColorComboBox, IDC_IVC_COLOR_LAST - IDC_IVC_COLOR_FIRST + 1> m_aPickers;
};

// Has no class id or registration of its own, and its constructor is protected: it is there to be
// derived from, and gives the tool bar and menu pages the same idea of what a group is.
class CIvcPropsCommand : public CCommandPage<IIvc, IVCTOOLBARBUTTON, &TYPEID_IVCTOOLBARBUTTON> {
protected:
    CIvcPropsCommand(UINT nDialog, UINT nTitle, const CProperties& properties);
    BOOL IsGroup(LONG command) override;
};

class CIvcPropsToolbar : public CIvcPropsCommand,
                         public CComCoClass<CIvcPropsToolbar, &CLSID_IvcPropsToolbar> {
public:
    IVC_PROPERTY_PAGE(IvcPropsToolbar)
};

class CIvcPropsMenu : public CIvcPropsCommand, public CComCoClass<CIvcPropsMenu, &CLSID_IvcPropsMenu> {
public:
    IVC_PROPERTY_PAGE(IvcPropsMenu)
};

// Works with the same record type as the command pages. The two overrides connect the common page
// to this control's tool tip property.
class CIvcPropsTooltips : public CPropsTooltips<IIvc, &TYPEID_IVCTOOLBARBUTTON>,
                          public CComCoClass<CIvcPropsTooltips, &CLSID_IvcPropsTooltips> {
public:
    IVC_PROPERTY_PAGE(IvcPropsTooltips)

protected:
    HRESULT GetTooltips(IIvc* control, SAFEARRAY** tooltips) override;
    HRESULT PutTooltips(IIvc* control, SAFEARRAY* tooltips) override;
};
