// The links: step types that exchange pages with another place. A link's id is its step type's.
#pragma once

#include "toolkit/framework/Assistant.h"

namespace HM {

CComPtr<ILinkRegistry> makeLinkRegistry();
CComPtr<ILinkStep> makeLinkStep(REFGUID id); // null when it names no link

} // namespace HM
