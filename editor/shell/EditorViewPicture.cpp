// The commands that hand the selected picture to another program.
#include "editor/shell/EditorView.h"

#include "editor/shell/EditWithDlg.h"
#include "editor/shell/ImageEdit.h"
#include "frame/control/ScopedValue.h"
#include "toolkit/support/AppUtils.h"

constexpr LogChannel traceChannel = LogChannel::Editor;

BOOL CEditorView::EditPicture() {
    TRACE_SCOPE("EditorView.EditPicture");
    const CSmrtPage page(m_pIPage);
    if (!page.GetPage()) {
        TRACE_MESSAGE(Error, "EditorView.EditPicture: ", m_pQvIDocument ? "HM::IPage" : "HM::IDocument",
                      " object is NULL!");
        return trace.LogReturn(FALSE);
    }
    const LLEObject picture = m_pSelection->GetBeginPos(FALSE);
    LLEShape shape;
    if (m_bOwnImageChange || !m_document.GetPictureInfo(picture, shape)) // one round trip at a time
        return trace.LogReturn(FALSE);

    const CLifeGuard guard(this);
    const CScopedValue own(m_bOwnImageChange, TRUE);
    const auto show = [&] {
        const BOOL bShown = IsOpenPage(page) && m_document.RefreshPicture(picture);
        if (bShown)
            Invalidate(FALSE);
        return bShown;
    };
    return trace.LogReturn(
        CImageEdit(this, page.GetPage(), m_strImageEditorPath).DoImageEditing(shape, show) && show());
}

void CEditorView::OnUpdateEditPictureWith(CCmdUI* pCmdUI) {
    pCmdUI->Enable(IsPictureSelected() && !m_wfHelper.IsBusy());
}

void CEditorView::OnEditPictureWith() {
    CEditWithDlg dialog(this, m_pHollowmere, m_strImageEditorPath);
    if (ShowModal([&] { return dialog.DoModal(); }) != IDOK)
        return;
    if (dialog.GetCurAppPath().CompareNoCase(m_strImageEditorPath) != 0) {
        m_strImageEditorPath = dialog.GetCurAppPath();
        m_strImageEditorName = CAppUtils::GetFriendlyAppName(m_strImageEditorPath);
    }
    EditPicture();
}
