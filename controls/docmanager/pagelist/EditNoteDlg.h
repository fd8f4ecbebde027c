// The dialog for a page's note, which has room for several lines.
#pragma once

#include "frame/control/HelpDialog.h"

class CEditNoteDlg : public CHelpDialog {
public:
    explicit CEditNoteDlg(CWnd* pParentWnd);

    CString m_strNote;

protected:
    void DoDataExchange(CDataExchange* pDX) override;
};
