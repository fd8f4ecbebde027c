// The base of the editor's own tool bars. It tells its owner when it is destroyed: MSG_ON_DESTROY_BAR, with
// the bar object in wParam.
#pragma once

#include "toolkit/docking/Skinned.h"

class CEditorToolBar : public CSkinnedToolBar {
    DECLARE_DYNAMIC(CEditorToolBar)
protected:
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()
};
