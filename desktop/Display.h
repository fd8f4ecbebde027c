// A real window for a host's own: the one header that a host needs to be seen, heard and printed.
#pragma once

#include "platform/core/Text.h"
#include "platform/user/Message.h"

#include <functional>
#include <memory>
#include <string>

namespace desktop {

// A control's own keys, such as Ctrl+Z, reach it only when its host passes them on. True: it has used this
// one.
bool ForwardToControl(MSG& message);

// Fills the screen with the window, and brings all others, such as dialogs and floating bars, within reach.
void FillScreen(HWND window);

// Make it before the first window; a host's second window needs the first as its owner, or it goes behind it.
// `firstSize` is meant for 96 dpi and grows on a finer screen. Where there is no display, or another of these
// objects has it, the program's windows exist in memory only, as they do without this object.
class Display {
public:
    explicit Display(std::u16string program = u"Lumeric", SIZE firstSize = {1000, 700});
    ~Display();

    const std::string& Missing() const { return missing; } // why there is no display; empty: there is one
    void SetTitle(const std::u16string& title);            // at first the program's name

    // Shows the host's window and takes messages until it is destroyed or the program quits; without a
    // display it returns at once. `translate` sees each message first and returns true for one that it has
    // dealt with. `sessionEnds` is called when the person logs out, after all windows have had WM_ENDSESSION:
    // it keeps unsaved work without a question, since the program ends when it returns.
    int Run(HWND window, const std::function<bool(MSG&)>& translate = ForwardToControl,
            const std::function<void()>& sessionEnds = {});

private:
    const std::u16string program;
    std::string missing;
    std::unique_ptr<class DisplaySeat> seat;
};

} // namespace desktop
