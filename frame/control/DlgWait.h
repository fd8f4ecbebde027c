// Asks the user to wait for something, with a text of the creator's choice. Only Cancel closes it.
#pragma once

#include "platform/mfc/Dialog.h"

class CDlgWait : public CDialog {
public:
    CDlgWait(UINT nIDText, CWnd* pParent);

protected:
    BOOL OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override;

private:
    const UINT m_nIDText;
};
