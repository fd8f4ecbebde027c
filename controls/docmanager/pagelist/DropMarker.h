// The arrow that points between the two rows where dragged pages would land.
#pragma once

#include "platform/mfc/Graphics.h"

#include <memory>

class CDropMarker {
public:
    ~CDropMarker() { Hide(); }
    void ShowAt(CPoint onScreen);
    void Hide();

private:
    std::unique_ptr<CImageList> m_pDragImageList; // exists while the marker is shown
};
