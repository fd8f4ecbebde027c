/*
 * Checks that the page change cursor comes from a file in the library's folder, and that the arrow
 * stays when there is none. A Shown object sets the cursor for its lifetime, and the former one
 * returns when it goes.
 */
#include "frame/pages/PageChangeCursor.h"

#include "platform/core/Bytes.h"
#include "platform/core/Files.h"
#include "platform/gdi/Surface.h"

#include <gtest/gtest.h>

TEST(PageChangeCursor, ShowsTheFileBesideTheLibrary) {
    const CString path = GetLibraryFolder() + u"pchange.ani";
    const HCURSOR former = SetCursor(LoadCursor(nullptr, IDC_ARROW)), arrow = GetCursor();
    CPageChangeCursor cursor;
    DeleteFile(path);
    {
        const CPageChangeCursor::Shown shown(cursor);
        EXPECT_EQ(GetCursor(), arrow);
    }

    platform::ByteWriter file; // one white pixel
    for (const int word : {0, 2, 1, 0x0101, 0, 0, 0})
        file.number(uint16_t(word));
    for (const int number : {44, 22, 40, 1, 2, 1 | 32 << 16, 0, 0, 0, 0, 0, 0, -1})
        file.number(uint32_t(number));
    platform::replaceFile(std::u16string(path), file.bytes);
    {
        // The same cursor object found no file before, so that failure must not be remembered.
        const CPageChangeCursor::Shown shown(cursor);
        const auto icon = platform::findIcon(GetCursor());
        EXPECT_TRUE(icon && icon->picture && icon->picture->width == 1);
    }
    EXPECT_EQ(GetCursor(), arrow);
    DeleteFile(path);
    SetCursor(former);
}
