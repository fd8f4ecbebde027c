// The sheets of paper that the sample brings along, as texts with their places. Sizes are in twips.
#pragma once

#include "toolkit/store/PageText.h"

using Sheet = std::shared_ptr<const store::PageText>;

Sheet Newsletter();
Sheet Letter(const std::u16string& subject);
Sheet Invoice();
Sheet Article();
Sheet Photograph();
