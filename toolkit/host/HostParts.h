// The parts of a host document. They live as long as the document, or any object that reports on its runs.
#pragma once

#include "toolkit/framework/PageObjects.h"
#include "toolkit/host/HostDocument.h"
#include "toolkit/host/PictureUnpacker.h"
#include "toolkit/host/RunRecord.h"
#include "toolkit/host/ThumbnailMaker.h"
#include "toolkit/host/WorkflowHandler.h"
#include "toolkit/host/ZoneFinder.h"

class Application;

struct HostParts {
    IHDocument* document = nullptr;     // null once it has ended
    Application* application = nullptr; // the same
    CComPtr<IHApplication> keptApplication;
    bool active = false;

    const CComPtr<HM::IHollowmere> root = HM::makeRoot();
    const std::shared_ptr<HM::DocumentModel> model = std::make_shared<HM::DocumentModel>(root);
    const CComPtr<HM::IDocument> framework = HM::makeDocumentObject(model);
    Run run;
    ThumbnailMaker thumbnails{*model};
    ZoneFinder zoneFinder{*model};
    PictureUnpacker pictureUnpacker{*model};
    IWFProcInfo* procInfo = nullptr; // as long as anybody holds it
};

CComPtr<IWFHandler> makeWorkflowHandler(std::shared_ptr<HostParts> parts);
CComPtr<IWFProcInfo> procInfoOf(const std::shared_ptr<HostParts>& parts);

constexpr VARIANT_BOOL truth(bool value) { return value ? VARIANT_TRUE : VARIANT_FALSE; }
