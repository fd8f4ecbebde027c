#include "editor/proofing/ToolHelpers.h"

#include "editor/view/HLEView.h"
#include "editor/view/controls/HLEUnicodeEdit.h"
#include "frame/pages/SmrtPage.h"
#include "toolkit/engine/LLESelection.h"
#include "toolkit/learn/Learn.h"

CRect GetChildRect(const CWnd& child) {
    CRect rect;
    child.GetWindowRect(rect);
    child.GetParent()->ScreenToClient(rect);
    return rect;
}

HM::IP<HM::IImage> GetActivePageImage(const HM::IP<HM::IDocument>& document) {
    LONG nPage = -1;
    if (document)
        document->GetActivePageNum(&nPage);
    HM::IP<HM::IImage> image;
    if (const CSmrtPage page(document, nPage); page.GetPage())
        page.GetPage()->GetImage(HM::IMG_BLACKWHITE, image.Out());
    return image;
}

LLERange GetSelectedRange(CHLEView& view) {
    const LLESelection& selection = *view.GetSelection();
    return view.GetLLEDocument().GetRangeFromObjects(selection.GetBeginPos(TRUE), selection.GetEndPos(TRUE));
}

int KeepLearnableText(CHLEUnicodeEdit& edit, int nMaxLength) {
    const LLEString strText = edit.GetText();
    const std::vector<WCHAR> codes = strText.GetInternalString();
    int nLength = std::min(strText.GetLength(), nMaxLength);
    while (nLength > 0 && !LearnTestText(codes.data(), nLength))
        --nLength;
    if (nLength != strText.GetLength()) {
        edit.SetText(strText.Left(nLength)); // notifies the dialog again, with nothing left to cut
        edit.SetSel(nLength, nLength);
    }
    return nLength;
}
