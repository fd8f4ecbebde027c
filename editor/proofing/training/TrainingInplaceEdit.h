// The small popup in which the text of a grid cell is edited. Enter, Space and a click elsewhere accept;
// Escape cancels.
#pragma once

#include "editor/view/controls/HLEUnicodeEdit.h"

class CTrainingInplaceEdit : public CWnd {
public:
    // Runs modally. Unless it returns TRUE, the text stays as it is.
    BOOL DoEdit(LLEString* pText, POINT ptScreen, CWnd* pParent);
    BOOL PreTranslateMessage(MSG* pMsg) override;

private:
    afx_msg void OnActivate(UINT nState, CWnd* pWndOther, BOOL bMinimized);
    DECLARE_MESSAGE_MAP()

    CFont m_font;
    CHLEUnicodeEdit m_edit;
};
