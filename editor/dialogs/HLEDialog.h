// The bases of the editor's dialogs, property sheets and pages. They know the view that they work for and
// pass all requests for help to it.
#pragma once

#include "frame/control/DialogHelp.h"
#include "platform/mfc/Controls.h"
#include "platform/mfc/Dialog.h"

#include <initializer_list>

class CHLEView;

struct HLEHelpTopics {
    DWORD nTopic;
    const DWORD* pControls; // pairs of control id and topic, ended by two zeros
};

// A dialog's connection to its view. The host may destroy the view while the dialog is open.
class CHLEViewLink : private CHelpChannel {
public:
    explicit CHLEViewLink(CHLEView* pView);

    CHLEView* GetView() const; // null when there is none, or none any more
    int GetUnit() const;       // the view's HLE_UNIT, else that of the user's region
    // True when the message was a request for help and has been dealt with.
    bool AnswerHelp(const CWnd& dialog, const HLEHelpTopics& topics, UINT nMessage, WPARAM wParam,
                    LPARAM lParam) const;

private:
    void Ask(HWND hWnd, UINT nCommand, DWORD_PTR data) const override;

    CHLEView* const m_pView;
    const CLifeGuard m_guard;
};

class CHLEDialog : public CDialog {
public:
    LRESULT WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) override;

protected:
    CHLEDialog(UINT nTemplate, const HLEHelpTopics& help, CHLEView* pView, CWnd* pParent);
    CHLEView* GetView() const { return m_link.GetView(); }

    const CHLEViewLink m_link;
    HLEHelpTopics m_help;
};

// Has neither an Apply nor a Help button. Its pages are CHLEPropertyPages.
class CHLEPropertySheet : public CPropertySheet {
public:
    CHLEView* GetView() const { return m_link.GetView(); }
    BOOL OnInitDialog() override;
    LRESULT WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) override;

    const CHLEViewLink m_link;

protected:
    CHLEPropertySheet(UINT nCaptionID, CHLEView* pView, UINT nFirstPage); // the view is its parent
};

class CHLEPropertyPage : public CPropertyPage {
public:
    LRESULT WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) override;

    HLEHelpTopics m_help; // also of the sheet's buttons while this page is active

protected:
    CHLEPropertyPage(UINT nTemplate, const HLEHelpTopics& help) : CPropertyPage(nTemplate), m_help(help) {}
    template <class Sheet>
    Sheet& GetSheetAs() const {
        return *static_cast<Sheet*>(GetParent());
    }
};

// ---- controls ----

CString HLELoadString(UINT nID);
CString HLEGetText(const CWnd& window);

// An entry of a fixed list: its text, and the value that it stands for as its item data.
struct HLEChoice {
    UINT nTextID;
    int nValue;
};
void HLEFillChoices(CComboBox& combo, std::initializer_list<HLEChoice> choices);
// Makes an owner-drawn combo box as high as a plain one.
void HLEUsePlainHeight(CComboBox& combo);

// A control that loses its use while it has the focus hands the focus on, so the keyboard keeps working.
void HLEEnableItems(const CWnd& dialog, std::initializer_list<int> ids, bool bEnable);
void HLEShowItems(const CWnd& dialog, std::initializer_list<int> ids, bool bShow);
