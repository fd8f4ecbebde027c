// The frame around the client area: borders, caption with its buttons, scroll bars. Its measures follow from
// the styles. For this folder only.
#pragma once

#include "platform/user/Message.h"
#include "platform/user/WindowRecord.h"

struct tagWINDOWPOS;

namespace platform {

struct Insets {
    int left = 0, top = 0, right = 0, bottom = 0;
};
Insets frameInsets(DWORD style, DWORD exStyle); // borders and caption, without scroll bars

// Asks the window with WM_NCCALCSIZE; `change` is its pending new position.
void calculateClient(Window& window, tagWINDOWPOS* change = nullptr);
// WM_MOVE and WM_SIZE, with the client area as it is now.
void tellMoved(Window& window);
void tellSized(Window& window);
// The default handling: `place` is the window rectangle on entry, the client rectangle on return.
void insetClient(const Window& window, RECT& place);

// In points of the window rectangle; empty when the frame has no such part.
RECT scrollBarRectangle(const Window& window, int bar);

int hitFrame(const Window& window, POINT onScreen); // HT...
void drawFrame(Window& window);
// A press on the frame: moves, sizes, closes or scrolls the window. It may be gone afterwards.
void pressFrame(Window& window, int hit, POINT onScreen);
// Moves the window, or its edge, with the mouse until the button is released or Escape is pressed.
void dragFrame(Window& window, int hit, POINT onScreen);

} // namespace platform
