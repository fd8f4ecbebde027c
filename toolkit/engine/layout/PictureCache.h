// The pictures of a page in the size in which they are shown, so that scrolling and typing scale nothing.
#pragma once

#include "platform/gdi/Surface.h"
#include "toolkit/store/Picture.h"

#include <list>
#include <memory>

namespace engine {

class PictureCache {
public:
    // Stretches `source` (pixels of the picture) over `target`, as far as it lies in `clip`. False when the
    // picture is damaged.
    bool draw(HDC context, const RECT& target, const RECT& clip,
              const std::shared_ptr<store::Picture>& picture, const RECT& source);
    void clear() { entries.clear(); }

private:
    struct Entry {
        std::weak_ptr<store::Picture> picture;
        RECT source;
        std::shared_ptr<platform::Surface> scaled;
    };
    std::list<Entry> entries; // the most recently used first
};

} // namespace engine
