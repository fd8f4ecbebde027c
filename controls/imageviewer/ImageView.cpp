#include "controls/imageviewer/ImageView.h"

#include "platform/user/System.h"

IMPLEMENT_DYNCREATE(CImageView, CScrollView)

BEGIN_MESSAGE_MAP(CImageView, CScrollView)
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()

void CImageView::OnDraw(CDC* pDC) {
    CRect client;
    GetClientRect(client);
    pDC->FillSolidRect(client, ::GetSysColor(COLOR_BTNSHADOW));
}
