// The arrow that points between the two rows where dragged pages would land.
#pragma once

#include "platform/mfc/Graphics.h"

class CDropMarker {
public:
    ~CDropMarker() { Hide(); }
    void ShowAt(CPoint onScreen);
    void Hide();

private:
    CImageList m_dragImageList; // exists while the marker is shown
};
