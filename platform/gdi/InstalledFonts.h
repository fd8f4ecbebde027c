// The machine record starts with a few well-known faces, so that tests see the same list everywhere.
#pragma once

namespace platform {

// Adds the scalable families that are installed and can write Western text. EnumFontFamiliesEx lists them
// from then on.
void offerInstalledFonts();

} // namespace platform
