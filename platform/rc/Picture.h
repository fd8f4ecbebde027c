// Pictures out of PNG and BMP files, with the depth they have there.
#pragma once

#include "platform/core/Templates.h"
#include "platform/rc/Source.h"

namespace rc {

platform::ImageTemplate readPicture(Files& files, const std::string& path, const Place& place);

} // namespace rc
