// What a host document is made of. Lives as long as the document or anybody who asks about its runs.
#pragma once

#include "toolkit/framework/PageObjects.h"
#include "toolkit/framework/WorkflowObjects.h"
#include "toolkit/host/RunRecord.h"
#include "toolkit/host/WorkflowHandler.h"

struct HostParts {
    const CComPtr<HM::IHollowmere> root = HM::makeRoot();
    const std::shared_ptr<HM::DocumentModel> model = std::make_shared<HM::DocumentModel>(root);
    const CComPtr<HM::IDocument> framework = HM::makeDocumentObject(model);
    Run run{RUN_IDLE, HM::makeDescription(), {}, nullptr};
};

CComPtr<IWFHandler> makeWorkflowHandler(std::shared_ptr<HostParts> parts);

constexpr VARIANT_BOOL truth(bool value) { return value ? VARIANT_TRUE : VARIANT_FALSE; }
