// Lets the image viewer follow the text editor: it highlights the word at the caret, or the selected words,
// on the scan and scrolls there.
#pragma once

#include "editor/control/TecTypes.h"

class MainWindow;

class CaretFollower {
public:
    void Open(MainWindow& window); // after the panes
    void Close();

private:
    CComPtr<ITec> editor;
    DWORD cookie = 0;
};
