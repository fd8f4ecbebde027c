// IWFManager: what happens before and after the assistant's dialog.
#pragma once

#include "toolkit/framework/Assistant.h"

namespace HM {

CComPtr<IWFManager> makeWorkflowManager();

} // namespace HM
