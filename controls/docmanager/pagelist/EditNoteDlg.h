// The dialog for a page's note, which has room for several lines.
#pragma once

#include "frame/control/HelpDialog.h"

#include <functional>

class CEditNoteDlg : public CHelpDialog {
public:
    explicit CEditNoteDlg(CWnd* pParentWnd);

    CString m_strNote;
    std::function<void()> m_fnSessionEnds; // takes the note as it is then: nobody will press OK any more

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    afx_msg LRESULT OnEndSession(WPARAM wEnds, LPARAM);
    DECLARE_MESSAGE_MAP()
};
