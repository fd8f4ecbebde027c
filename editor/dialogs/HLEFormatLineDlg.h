// Edits a single line: a rule line of the layout or a line of a form.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "editor/dialogs/HLELineChooser.h"

class CHLEFormatLineDlg : public CHLEDialog {
public:
    explicit CHLEFormatLineDlg(CHLEView* pView);

    LLEBorderAttr m_border; // set before the run, read after OK

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    void OnOK() override;

private:
    CHLELineChooser m_chooser;
};
