// IWFView: the operations of a workflow view, on its model and its window.
#pragma once

#include "toolkit/framework/WorkflowView.h"

namespace HM {

CComPtr<IWFView> makeWorkflowView();

} // namespace HM
