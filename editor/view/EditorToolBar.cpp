/*
 * Sends the owner its message before the base class handles WM_DESTROY, while the bar's window
 * handle can still be used.
 */
#include "editor/view/EditorToolBar.h"

#include "frame/control/RegisteredNames.h"

IMPLEMENT_DYNAMIC(CEditorToolBar, CSkinnedToolBar)

BEGIN_MESSAGE_MAP(CEditorToolBar, CSkinnedToolBar)
ON_WM_DESTROY()
END_MESSAGE_MAP()

void CEditorToolBar::OnDestroy() {
    if (const CWnd* pOwner = GetOwner())
        pOwner->SendMessage(MSG_ON_DESTROY_BAR, WPARAM(this));
    CSkinnedToolBar::OnDestroy();
}
