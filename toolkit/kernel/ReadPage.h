// Reading the text of a page.
#pragma once

#include "toolkit/store/PageText.h"
#include "toolkit/store/Picture.h"
#include "toolkit/store/Zones.h"

#include <functional>

// Without zones the whole page is read. A page that we composed gives the text it was drawn from; any other
// picture is read by the recognition library, zone by zone. `progress` gets percents and answers false to
// stop; then, and when nothing can be read, the result is null.
std::shared_ptr<const store::PageText> KernelReadPage(store::Picture& picture, const store::ZoneOrder& zones,
                                                      const std::function<bool(int)>& progress);

// The picture with its paper made white and specks taken away.
std::shared_ptr<store::Picture> KernelCleanPicture(store::Picture& picture);
