// Drawing without flicker: what is drawn into this context reaches the window in one copy, at the end of the
// scope.
#pragma once

#include "platform/mfc/Graphics.h"

class CPaintBuffer : public CDC {
public:
    CPaintBuffer(CDC& target, CSize client) : m_target(target), m_size(client) {
        CreateCompatibleDC(&target);
        m_bitmap.CreateCompatibleBitmap(&target, client.cx, client.cy);
        m_pFormer = SelectObject(&m_bitmap);
    }
    ~CPaintBuffer() override {
        m_target.BitBlt(0, 0, m_size.cx, m_size.cy, this, 0, 0, SRCCOPY);
        SelectObject(m_pFormer);
    }

private:
    CDC& m_target;
    const CSize m_size;
    CBitmap m_bitmap;
    CBitmap* m_pFormer;
};
