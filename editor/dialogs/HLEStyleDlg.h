// Lists the document's styles, chooses one, and adds and changes styles. Those two happen at once.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "editor/view/controls/HLEStyleListBox.h"
#include "toolkit/store/LLEFormats.h"

#include <optional>

class CHLEStyleDlg : public CHLEDialog {
public:
    CHLEStyleDlg(CHLEView* pView, CWnd* pParent);

    // These append to the text. A paragraph style is described with its character style.
    static void BuildDescription(const LLECharStyle& style, int nUnit, CString& strText);
    static void BuildDescription(const LLEParaStyle& style, int nUnit, CString& strText);
    static CString DescribeWithBase(const LLEParaStyle& style, int nUnit); // "Normal + Centered"

    // Before the run.
    BOOL m_bChooser = FALSE;                // offers character styles only
    int m_nUnit;                            // at first the view's
    CString m_strCharStyle, m_strParaStyle; // of the selection; may be empty

    // After OK; at most one of them, and none when the person has not touched the list.
    std::optional<LLECharStyle> m_charStyle;
    std::optional<LLEParaStyle> m_paraStyle;

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    afx_msg void OnStyleChosen();
    afx_msg void OnEditStyle(UINT nID);
    DECLARE_MESSAGE_MAP()

private:
    void FillList();
    void UpdateControls();

    CHLEStyleListBox m_list;
    bool m_bChosen = false; // the selection in the list is the person's
};
