// The commands that hand the selected picture to another program.
#include "editor/shell/EditorView.h"

#include "editor/shell/EditWithDlg.h"
#include "editor/shell/ImageEdit.h"
#include "frame/control/ScopedValue.h"
#include "toolkit/support/AppUtils.h"

// Has a picture edited in another program and takes the saved result back into its page.
// EditPicture puts a CImageEdit into m_imageEdits and starts a timer; OnTimer has each edit look
// for changes and drops those whose page is gone. TakeEditedPicture commits a changed image and
// refreshes the view if that page is still open. The list can change during these calls, so the
// loops run over a copy or over a list already taken out.
constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

constexpr UINT_PTR IMAGEEDIT_TIMER = 101; // the view itself has 100
// Gives four looks a second, shared by all running edits.
constexpr UINT IMAGEEDIT_PERIOD = 250;    // in milliseconds

} // namespace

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
    if (!m_document.GetPictureInfo(picture, shape))
        return trace.LogReturn(FALSE);

    const CLifeGuard guard(this);
    const auto pEdit = std::make_shared<CImageEdit>(this, page.GetPage(), m_strImageEditorPath);
    // Listed before the program starts, so EndImageEdits finds it even if the view closes during
    // the start. A failed start takes it out again.
    m_imageEdits.push_back(pEdit);
    const BOOL bStarted = pEdit->DoImageEditing(picture, shape);
    if (!bStarted)
        std::erase(m_imageEdits, pEdit);
    else if (m_hWnd)
        SetTimer(IMAGEEDIT_TIMER, IMAGEEDIT_PERIOD);
    else // the host has closed it meanwhile
        pEdit->End();
    return trace.LogReturn(bStarted);
}

// Looks whether anything was saved in another program.
void CEditorView::OnTimer(UINT_PTR nTimerID) {
    if (nTimerID != IMAGEEDIT_TIMER)
        return CHLEView::OnTimer(nTimerID);
    // Its messages and events let others begin and end.
    for (const auto& pEdit : std::vector(m_imageEdits)) {
        pEdit->Look();
        if (!m_hWnd)
            return;
        // The erase count tells whether the edit was still listed. If other code has taken it out
        // during Look, it is 0 and End isn't called here.
        if (pEdit->IsPageGone() && std::erase(m_imageEdits, pEdit))
            pEdit->End();
    }
    if (m_hWnd && m_imageEdits.empty())
        KillTimer(IMAGEEDIT_TIMER);
}

void CEditorView::EndImageEdits() {
    for (const auto& pEdit : std::exchange(m_imageEdits, {}))
        pEdit->End();
}

void CEditorView::TakeEditedPicture(HM::IP<HM::IPage> pIPage, const LLEObject& picture) {
    const CSmrtPage page(pIPage);
    {
        // The flag covers the commit alone and is back to its former value before the page is
        // marked as modified.
        const CScopedValue own(m_bOwnImageChange, TRUE);
        pIPage->CommitImage();
    }
    MarkModified(page);
    if (!IsOpenPage(page))
        return;
    m_document.RefreshPicture(picture); // fails when the page was read again
    Invalidate(FALSE);
}

void CEditorView::OnUpdateEditPictureWith(CCmdUI* pCmdUI) {
    pCmdUI->Enable(IsPictureSelected() && !m_wfHelper.IsBusy());
}

void CEditorView::OnEditPictureWith() {
    CEditWithDlg dialog(this, m_pHollowmere, m_strImageEditorPath);
    if (ShowModal([&] { return dialog.DoModal(); }) != IDOK)
        return;
    // A path that differs only in case counts as the same program, so the stored path and name
    // stay.
    if (dialog.GetCurAppPath().CompareNoCase(m_strImageEditorPath) != 0) {
        m_strImageEditorPath = dialog.GetCurAppPath();
        m_strImageEditorName = CAppUtils::GetFriendlyAppName(m_strImageEditorPath);
    }
    EditPicture();
}
