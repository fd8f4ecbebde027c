// The control's property pages: view and bars; proofing; colours; the commands on the custom tool bar and
// menu; and tool tips.
#pragma once

#include "editor/control/ResourceIds.h"
#include "editor/control/TecTypes.h"
#include "frame/control/MfcMsgReflection.h"
#include "frame/control/Registration.h"
#include "frame/control/RegistrationIds.h"
#include "frame/customise/CommandPage.h"
#include "frame/customise/PropsTooltips.h"
#include "frame/pickers/HLEColorComboBox.h"

#include <array>

// A page that shows properties in its controls. It reads them when it opens and after each Apply, which
// writes all of them, changed or not.
class CTecPage : public CCustomPage<CTecPage, ITec> {
public:
    // The three COMMAND_CODE_HANDLER entries match by notification code alone, so a new check box,
    // edit box or combo box reaches OnChange without an entry of its own. What this map leaves
    // goes on to IPropertyPageImpl. A control that reports in another way needs an entry in the
    // derived page's map.
    BEGIN_MSG_MAP(CTecPage)
    MESSAGE_HANDLER(WM_INITDIALOG, OnInitDialog)
    COMMAND_CODE_HANDLER(BN_CLICKED, OnChange)
    COMMAND_CODE_HANDLER(EN_CHANGE, OnChange)
    COMMAND_CODE_HANDLER(CBN_SELENDOK, OnChange)
    CHAIN_MSG_MAP(IPropertyPageImpl<CTecPage>)
    END_MSG_MAP()

    HRESULT Apply() override;

protected:
    CTecPage(const char* szName, UINT nDialog, UINT nTitle); // the name is for the log

    // The three steps that a page supplies. ShowProperties carries values from the control to the
    // page and PutProperties carries them back, so a new property needs a line in both.
    virtual void PrepareControls() = 0;
    virtual void ShowProperties(ITec& control) = 0;
    virtual void PutProperties(ITec& control) = 0;

    // Setting the text of an edit box sends EN_CHANGE just as typing does, so OnChange can't tell
    // the two apart without this flag.
    bool m_bRefreshing = false; // filling a control is no change

private:
    LRESULT OnInitDialog(UINT, WPARAM, LPARAM, BOOL&);
    LRESULT OnChange(WORD, WORD, HWND, BOOL& bHandled);
    void Refresh();

    // Only the pointer is kept, so the string must outlive the page; the derived classes pass
    // literals.
    const char* const m_szName;
};

class CTecPropsGeneral : public CTecPage, public CComCoClass<CTecPropsGeneral, &CLSID_TecPropsGeneral> {
public:
    // All six pages share the script IDR_TECPROPS, and the name sets them apart in it.
    DECLARE_CLASS_REGISTRATION({.script = IDR_TECPROPS, .name = u"TecPropsGeneral"})
    CTecPropsGeneral() : CTecPage("TecPropsGeneral", IDD_TEC_GENERAL, IDS_TEC_PAGE_GENERAL) {}

private:
    void PrepareControls() override;
    void ShowProperties(ITec& control) override;
    void PutProperties(ITec& control) override;
};

class CTecPropsProofing : public CTecPage, public CComCoClass<CTecPropsProofing, &CLSID_TecPropsProofing> {
public:
    DECLARE_CLASS_REGISTRATION({.script = IDR_TECPROPS, .name = u"CTecPropsProofing"})
    CTecPropsProofing() : CTecPage("TecPropsProofing", IDD_TEC_PROOFING, IDS_TEC_PAGE_PROOFING) {}

    // Sliders and scroll bars report to their parent with WM_HSCROLL and not with WM_COMMAND, so
    // the notification entries in CTecPage would miss them. The rest goes to the map of CTecPage,
    // which the page needs for WM_INITDIALOG.
    BEGIN_MSG_MAP(CTecPropsProofing)
    MESSAGE_HANDLER(WM_HSCROLL, OnHScroll)
    CHAIN_MSG_MAP(CTecPage)
    END_MSG_MAP()

private:
    void PrepareControls() override;
    void ShowProperties(ITec& control) override;
    void PutProperties(ITec& control) override;
    LRESULT OnHScroll(UINT, WPARAM, LPARAM, BOOL&);
    void ShowThreshold(LONG lThreshold);
    LONG GetThreshold();
};

class CTecPropsColor : public CTecPage, public CComCoClass<CTecPropsColor, &CLSID_TecPropsColor> {
public:
    DECLARE_CLASS_REGISTRATION({.script = IDR_TECPROPS, .name = u"CTecPropsColor"})
    CTecPropsColor() : CTecPage("TecPropsColor", IDD_TEC_COLOR, IDS_TEC_PAGE_COLOR) {}

    // The order counts: CMfcMsgReflection comes last and so gets only what neither this map nor
    // that of CTecPage has finished with.
    BEGIN_MSG_MAP(CTecPropsColor)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    CHAIN_MSG_MAP(CTecPage)
    CHAIN_MSG_MAP(CMfcMsgReflection)
    END_MSG_MAP()

private:
    void PrepareControls() override;
    void ShowProperties(ITec& control) override;
    void PutProperties(ITec& control) override;
    LRESULT OnDestroy(UINT, WPARAM, LPARAM, BOOL&);

    // One picker for each control ID, so the IDs from first to last must have no gap. IDs from 10
    // to 15, for example, would give 15 - 10 + 1 = 6 pickers.
    std::array<CHLEColorComboBox, IDC_TEC_COLOR_LAST - IDC_TEC_COLOR_FIRST + 1> m_aPickers;
};

// The shared part of the tool bar and menu pages, which differ in the dialog, title and properties
// that they pass to the constructor. It has no class ID and can't be created by itself.
class CTecPropsCommand : public CCommandPage<ITec, TECCOMMAND, &TYPEID_TECCOMMAND> {
protected:
    CTecPropsCommand(UINT nDialog, UINT nTitle, const CProperties& properties);
    // TECCOMMAND holds groups as well as commands, and the base class sees both as plain numbers,
    // so it has to ask.
    BOOL IsGroup(LONG command) override;
};

class CTecPropsToolbar : public CTecPropsCommand,
                         public CComCoClass<CTecPropsToolbar, &CLSID_TecPropsToolbar> {
public:
    DECLARE_CLASS_REGISTRATION({.script = IDR_TECPROPS, .name = u"TecPropsToolbar"})
    CTecPropsToolbar();
};

class CTecPropsMenu : public CTecPropsCommand, public CComCoClass<CTecPropsMenu, &CLSID_TecPropsMenu> {
public:
    DECLARE_CLASS_REGISTRATION({.script = IDR_TECPROPS, .name = u"TecPropsMenu"})
    CTecPropsMenu();
};

class CTecPropsTooltips : public CPropsTooltips<ITec, &TYPEID_TECCOMMAND>,
                          public CComCoClass<CTecPropsTooltips, &CLSID_TecPropsTooltips> {
public:
    DECLARE_CLASS_REGISTRATION({.script = IDR_TECPROPS, .name = u"TecPropsTooltips"})
    CTecPropsTooltips();

protected:
    // By the rules of COM the array that comes back belongs to the caller, which must destroy it.
    // The one given to PutTooltips stays the caller's too.
    HRESULT GetTooltips(ITec* control, SAFEARRAY** tooltips) override {
        return control->get_CustomTooltips(tooltips);
    }
    HRESULT PutTooltips(ITec* control, SAFEARRAY* tooltips) override {
        return control->put_CustomTooltips(tooltips);
    }
};
