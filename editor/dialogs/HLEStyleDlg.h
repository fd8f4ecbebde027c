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

    // Before the run.
    BOOL m_bChooser = FALSE;                // offers character styles only
    int m_nUnit;                            // at first the view's
    CString m_strCharStyle, m_strParaStyle; // of the selection; may be empty

    // After OK; at most one of them.
    std::optional<LLECharStyle> m_charStyle;
    std::optional<LLEParaStyle> m_paraStyle;

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    afx_msg void UpdateControls();
    afx_msg void OnEditStyle(UINT nID);
    DECLARE_MESSAGE_MAP()

private:
    void FillList();
    void TakeSelection(std::optional<LLECharStyle>& charStyle, std::optional<LLEParaStyle>& paraStyle);

    CHLEStyleListBox m_list;
};
