// For this folder only.
#pragma once

namespace platform {

// From now on windows are notified when the system's colours or the keyboard layout change. Further calls do
// nothing.
void listenToSystem();

} // namespace platform
