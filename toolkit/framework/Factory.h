// The factory of framework objects, by class and interface.
#pragma once

#include "toolkit/framework/Root.h"

namespace HM {

CComPtr<IDLMManager> makeFactory();

} // namespace HM
