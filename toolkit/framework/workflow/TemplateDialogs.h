// Letting the user make or find a template file. Each function starts its file dialog in `folder`, tells the
// user what went wrong, and returns the file's path, or an empty one when there is none.
#pragma once

#include "toolkit/framework/workflow/Templates.h"

namespace HM {

// From the zones of the page, which may be null.
std::u16string createZoneTemplate(HWND owner, const std::u16string& folder, const store::PageRef& page);
std::u16string createEnhancementTemplate(HWND owner, const std::u16string& folder);

std::u16string browseForZoneTemplate(HWND owner, const std::u16string& folder);
std::u16string browseForEnhancementTemplate(HWND owner, const std::u16string& folder);

std::u16string unreadableTemplateText(const std::u16string& path);

} // namespace HM
