// How fine the desktop's pixels are.
#pragma once

namespace desktop {

int Resolution(); // in dots per inch, as the person's other programs take it; 96 on most desktops

} // namespace desktop
