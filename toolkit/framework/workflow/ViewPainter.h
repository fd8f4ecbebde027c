// Draws a workflow view.
#pragma once

#include "toolkit/framework/workflow/ViewLayout.h"

namespace HM {

// `hot` is what lies under the mouse.
void paintView(HDC context, const RECT& client, const ViewModel& model, const ViewLayout& layout,
               const WFVHitTest& hot, bool focused);

} // namespace HM
