// The property page on which the user changes the tool tips of a control's commands: a list with the name of
// each command and its tip, which can be edited in place.
//
//     class CTecPropsTooltips : public CPropsTooltips<ITec, &TYPEID_TECCOMMAND>,
//                               public CComCoClass<CTecPropsTooltips, &CLSID_TecPropsTooltips>
//
// passes its ids to the constructor and gives access to the control's tips.
#pragma once

#include "frame/control/CommandMap.h"
#include "frame/control/ResourceIds.h"
#include "frame/customise/CustomPage.h"
#include "frame/customise/RecordArray.h"
#include "platform/mfc/Controls.h"

// The list in the page's dialog, independent of the control.
class CTooltipEditor {
protected:
    explicit CTooltipEditor(CWindow& page) : m_Page(page) {}
    ~CTooltipEditor() = default;

    virtual void SetDirty() = 0;

    void FillList(CCommandMap commands); // from m_Tips
    bool ReadList();                     // back into m_Tips; false without any row

    LRESULT OnItemChanged(int nID, NMHDR* pHeader, BOOL& bHandled);
    LRESULT OnListKeyDown(int nID, NMHDR* notification, BOOL& bHandled);
    LRESULT OnEndLabelEdit(int nID, NMHDR* pHeader, BOOL& bHandled);

    CRecordArray<VISTOOLTIP> m_Tips; // also those that aren't shown, which stay as they are

private:
    CWindow& m_Page;
    CListCtrl m_List; // item data: the tip's index
    CCommandMap m_Commands;
};

template <class Interface, const GUID* pCommands>
class CPropsTooltips : public CCustomPage<CPropsTooltips<Interface, pCommands>, Interface>,
                       protected CTooltipEditor {
    using Page = CCustomPage<CPropsTooltips, Interface>;
    using Base = IPropertyPageImpl<CPropsTooltips>;

public:
    BEGIN_MSG_MAP(CPropsTooltips)
    MESSAGE_HANDLER(WM_INITDIALOG, OnInitDialog)
    NOTIFY_HANDLER(IDC_COMMANDS, LVN_ITEMCHANGED, OnItemChanged)
    NOTIFY_HANDLER(IDC_COMMANDS, LVN_KEYDOWN, OnListKeyDown)
    NOTIFY_HANDLER(IDC_COMMANDS, LVN_ENDLABELEDITW, OnEndLabelEdit)
    CHAIN_MSG_MAP(Base)
    END_MSG_MAP()

    HRESULT Apply() override {
        const CComPtr<Interface> control = this->GetControl();
        if (control && ReadList()) {
            PutTooltips(control, m_Tips);
            this->SetApplied();
        }
        return S_OK;
    }

protected:
    explicit CPropsTooltips(const CustomPageFacts& facts)
        : Page(facts), CTooltipEditor(static_cast<CWindow&>(*this)) {}

    virtual HRESULT GetTooltips(Interface* control, SAFEARRAY** tooltips) = 0;
    virtual HRESULT PutTooltips(Interface* control, SAFEARRAY* tooltips) = 0;

private:
    LRESULT OnInitDialog(UINT, WPARAM, LPARAM, BOOL&) {
        if (const CComPtr<Interface> control = this->GetControl()) {
            GetTooltips(control, &m_Tips);
            FillList(LoadCommandMap(*pCommands, CommandChoice::All));
        }
        return TRUE;
    }
    void SetDirty() override { Base::SetDirty(TRUE); }
};
