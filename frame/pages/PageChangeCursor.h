// The cursor that page views show while their document changes the active page: the optional file
// "pchange.ani" beside the library. Without that file the cursor does not change.
#pragma once

#include "frame/control/LumericModule.h"
#include "platform/gdi/Bitmap.h"
#include "platform/user/CursorFile.h"
#include "platform/user/Input.h"

class CPageChangeCursor {
public:
    CPageChangeCursor() = default;
    ~CPageChangeCursor() {
        if (m_hPageChangeCursor)
            DestroyIcon(m_hPageChangeCursor);
    }
    CPageChangeCursor(const CPageChangeCursor&) = delete;
    CPageChangeCursor& operator=(const CPageChangeCursor&) = delete;

    // Shows it until the end of the scope.
    class Shown {
    public:
        explicit Shown(CPageChangeCursor& cursor) : m_bShown(cursor.Load()) {
            if (m_bShown)
                m_hFormer = SetCursor(cursor.m_hPageChangeCursor);
        }
        ~Shown() {
            if (m_bShown)
                SetCursor(m_hFormer);
        }
        Shown(const Shown&) = delete;
        Shown& operator=(const Shown&) = delete;

    private:
        const bool m_bShown;
        HCURSOR m_hFormer = nullptr;
    };

private:
    bool Load() {
        if (!m_hPageChangeCursor)
            m_hPageChangeCursor = LoadCursorFromFile(GetLibraryFolder() + u"pchange.ani");
        return m_hPageChangeCursor != nullptr;
    }

    HCURSOR m_hPageChangeCursor = nullptr;
};
