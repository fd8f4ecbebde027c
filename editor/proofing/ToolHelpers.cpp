#include "editor/proofing/ToolHelpers.h"

#include "editor/view/HLEView.h"
#include "frame/pages/SmrtPage.h"
#include "toolkit/engine/LLESelection.h"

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
