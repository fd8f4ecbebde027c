// For the files of this folder only.
#pragma once

namespace platform {

// From now on windows hear of it when a person changes the system's colours. Calling it again changes
// nothing.
void listenToSystem();

} // namespace platform
