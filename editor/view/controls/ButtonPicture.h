// The picture of a button that paints itself. Light grey in it becomes the colour of buttons.
#pragma once

#include "platform/mfc/Controls.h"

class CButtonPicture {
public:
    void Load(UINT nBitmapID); // one that is missing leaves the present picture
    void OnSysColorChange() { Load(m_nBitmapID); }
    void Draw(CDC& dc, CPoint corner);

    CSize GetSize() const { return m_size; }
    HGDIOBJ GetHandle() const { return m_bitmap.m_hObject; }

private:
    UINT m_nBitmapID = 0;
    CBitmap m_bitmap;
    CSize m_size;
};
