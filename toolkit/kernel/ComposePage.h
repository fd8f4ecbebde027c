// Drawing a text as the picture of a page.
#pragma once

#include "toolkit/store/PageText.h"
#include "toolkit/store/Picture.h"

// Returns the same text with every letter's place on the picture, which remembers it.
std::shared_ptr<const store::PageText> KernelComposePage(const store::PageText& text, int dpi,
                                                         std::shared_ptr<store::Picture>& picture);
