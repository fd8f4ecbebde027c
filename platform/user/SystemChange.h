// For the files of this folder only.
#pragma once

namespace platform {

// From now on windows hear of it when a person changes the system's colours or the keyboard layout. Calling
// it again changes nothing.
void listenToSystem();

} // namespace platform
