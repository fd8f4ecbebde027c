// The framework's shape object around a shape of the text engine.
#pragma once

#include "toolkit/framework/Zones.h"

namespace HM {

CComPtr<IShape> makeShape(const LLEShape& shape = {});

} // namespace HM
