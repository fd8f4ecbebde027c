// A test that runs as the library's own code does: with its texts, dialogs and settings at hand, and a person
// at keyboard and mouse.
#pragma once

#include "platform/mfc/Dialog.h"
#include "platform/robot/Robot.h"
#include "tests/LoadedLibrary.h"

class InsideLibrary : public testing::Test {
protected:
    // Shows a dialog of pickers.rc, which works until the test ends.
    void open(CDialog& dialog, UINT id) {
        const HINSTANCE texts = AfxGetResourceHandle();
        AfxSetResourceHandle(LoadLibrary(u"pickers.res.dll"));
        EXPECT_TRUE(dialog.Create(id));
        AfxSetResourceHandle(texts);
        robot.translate = [&dialog](MSG& message) { return IsDialogMessage(dialog, &message) != 0; };
    }

    platform::Robot robot;
    const LoadedLibrary library;
    const AFX_MAINTAIN_STATE2 inside{library.state()};
};
