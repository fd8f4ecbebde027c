// The property page on which the user arranges a control's own tool bar or context menu: a tree of groups and
// commands, ticked where they are enabled, beside a list of the commands that are left. Names come from the
// control's command enumeration, the arrangement from the control, which keeps an array for each group. What
// the page can't read, or doesn't know, stays in the control as it is.
//
//     class CTecPropsToolbar : public CPropsCommand<ITec, &TYPEID_TECCOMMAND>,
//                              public CComCoClass<CTecPropsToolbar, &CLSID_TecPropsToolbar>
//
// passes its ids to the constructor and gives access to the control's properties.
#pragma once

#include "frame/control/CommandMap.h"
#include "frame/control/ResourceIds.h"
#include "frame/customise/CustomPage.h"
#include "frame/customise/RecordArray.h"
#include "platform/mfc/Controls.h"

#include <set>
#include <vector>

// The editing logic of the page's dialog, independent of the control.
class CCommandArranger {
protected:
    static constexpr UINT WM_REFRESHTREECHECKS = 0x8064;

    explicit CCommandArranger(CWindow& page) : m_Page(page) {}
    ~CCommandArranger() = default;

    // Access to the control. Group 0 is the top level.
    virtual HRESULT ReadGroup(LONG group, SAFEARRAY** items) = 0;
    virtual HRESULT WriteGroup(LONG group, SAFEARRAY* items) = 0;
    virtual BOOL IsGroup(LONG value) = 0;
    virtual void SetDirty() = 0;

    void Fill(CCommandMap commands); // list and tree
    void ApplyTree();                // to the control

    LRESULT OnRefreshTreeChecks(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    LRESULT OnPaint(UINT nMessage, WPARAM wParam, LPARAM lParam, BOOL& handled);
    LRESULT OnTreeClick(int nID, NMHDR* pHeader, BOOL& bHandled);
    LRESULT OnTreeKeyDown(int nID, NMHDR* notification, BOOL& bHandled);
    LRESULT OnTreeSelChanged(int nID, NMHDR* pHeader, BOOL& bHandled);
    LRESULT OnListItemChanged(int nID, NMHDR* pHeader, BOOL& bHandled);
    LRESULT OnAddAfter(WORD nCode, WORD nID, HWND hControl, BOOL& bHandled);
    LRESULT OnAddToGroup(WORD nCode, WORD nID, HWND hControl, BOOL& bHandled);
    LRESULT OnRemove(WORD nCode, WORD nID, HWND hControl, BOOL& bHandled);
    LRESULT OnMoveUp(WORD nCode, WORD nID, HWND hControl, BOOL& bHandled);
    LRESULT OnMoveDown(WORD nCode, WORD nID, HWND hControl, BOOL& bHandled);

private:
    struct HiddenItem { // of a group, which the page doesn't show
        size_t index;
        VISBUTTON item;
    };

    void FillTree(HTREEITEM parent, LONG group);
    void BeginGroup(LONG group);
    HTREEITEM InsertItem(HTREEITEM parent, HTREEITEM after, LONG command, UINT state);
    void InsertRow(int row, LONG command);
    void TickDueChecks();
    void AddSelectedRows(HTREEITEM parent, HTREEITEM after);
    void RemoveItem(HTREEITEM item);
    void MoveItem(HTREEITEM item, HTREEITEM after);
    HTREEITEM CopyItem(HTREEITEM item, HTREEITEM parent, HTREEITEM after);
    void CopyChildren(HTREEITEM from, HTREEITEM to);
    void ApplyGroup(HTREEITEM parent, LONG group);
    void UpdateButtons();

    LONG CommandOf(HTREEITEM item) const { return LONG(m_Tree.GetItemData(item)); }
    HTREEITEM ParentOf(HTREEITEM item) const {
        const HTREEITEM parent = m_Tree.GetParentItem(item);
        return parent ? parent : TVI_ROOT;
    }

    CWindow& m_Page;
    CListCtrl m_List;
    CTreeCtrl m_Tree;
    CCommandMap m_Commands;
    std::multiset<LONG> m_InTree;                         // commands, without separators
    std::map<LONG, std::vector<HiddenItem>> m_ReadGroups; // only these are written
    std::vector<HTREEITEM> m_DueChecks;                   // to be ticked once the tree is on the screen
};

template <class Interface, const GUID* pCommands>
class CPropsCommand : public CCustomPage<CPropsCommand<Interface, pCommands>, Interface>,
                      protected CCommandArranger {
    using Page = CCustomPage<CPropsCommand, Interface>;
    using Base = IPropertyPageImpl<CPropsCommand>;

public:
    BEGIN_MSG_MAP(CPropsCommand)
    MESSAGE_HANDLER(WM_INITDIALOG, OnInitDialog)
    MESSAGE_HANDLER(WM_REFRESHTREECHECKS, OnRefreshTreeChecks)
    MESSAGE_HANDLER(WM_PAINT, OnPaint)
    NOTIFY_HANDLER(IDC_ARRANGEMENT, NM_CLICK, OnTreeClick)
    NOTIFY_HANDLER(IDC_ARRANGEMENT, TVN_KEYDOWN, OnTreeKeyDown)
    NOTIFY_HANDLER(IDC_ARRANGEMENT, TVN_SELCHANGEDW, OnTreeSelChanged)
    NOTIFY_HANDLER(IDC_COMMANDS, LVN_ITEMCHANGED, OnListItemChanged)
    COMMAND_HANDLER(IDC_MOVE_UP, BN_CLICKED, OnMoveUp)
    COMMAND_HANDLER(IDC_MOVE_DOWN, BN_CLICKED, OnMoveDown)
    COMMAND_HANDLER(IDC_REMOVE, BN_CLICKED, OnRemove)
    COMMAND_HANDLER(IDC_ADD_TO_GROUP, BN_CLICKED, OnAddToGroup)
    COMMAND_HANDLER(IDC_ADD_AFTER, BN_CLICKED, OnAddAfter)
    COMMAND_HANDLER(IDC_SHOW_CUSTOM, BN_CLICKED, OnShowCustom)
    CHAIN_MSG_MAP(Base)
    END_MSG_MAP()

    HRESULT Apply() override {
        const CComPtr<Interface> control = this->GetControl();
        if (control && this->GetDlgItem(IDC_ARRANGEMENT)) {
            ApplyTree();
            const bool show = this->IsDlgButtonChecked(IDC_SHOW_CUSTOM) == BST_CHECKED;
            PutEnable(control, show ? VARIANT_TRUE : VARIANT_FALSE);
            this->SetApplied();
        }
        return S_OK;
    }

protected:
    explicit CPropsCommand(const CustomPageFacts& facts)
        : Page(facts), CCommandArranger(static_cast<CWindow&>(*this)) {}

    virtual HRESULT GetArray(Interface* control, LONG group, SAFEARRAY** items) = 0;
    virtual HRESULT PutArray(Interface* control, LONG group, SAFEARRAY* items) = 0;
    virtual HRESULT GetEnable(Interface* control, VARIANT_BOOL* visible) = 0;
    virtual HRESULT PutEnable(Interface* control, VARIANT_BOOL visible) = 0;
    BOOL IsGroup(LONG value) override = 0; // whether a command holds others; not for 0

private:
    LRESULT OnInitDialog(UINT, WPARAM, LPARAM, BOOL&) {
        if (const CComPtr<Interface> control = this->GetControl()) {
            Fill(LoadCommandMap(*pCommands, CommandChoice::Arrangeable));
            VARIANT_BOOL visible = VARIANT_TRUE;
            GetEnable(control, &visible);
            this->CheckDlgButton(IDC_SHOW_CUSTOM, visible == VARIANT_TRUE ? BST_CHECKED : BST_UNCHECKED);
        }
        return TRUE;
    }
    LRESULT OnShowCustom(WORD, WORD, HWND, BOOL&) {
        SetDirty();
        return 0;
    }

    HRESULT ReadGroup(LONG group, SAFEARRAY** items) override {
        const CComPtr<Interface> control = this->GetControl();
        return control ? GetArray(control, group, items) : E_FAIL;
    }
    HRESULT WriteGroup(LONG group, SAFEARRAY* items) override {
        const CComPtr<Interface> control = this->GetControl();
        return control ? PutArray(control, group, items) : E_FAIL;
    }
    void SetDirty() override { Base::SetDirty(TRUE); }
};
