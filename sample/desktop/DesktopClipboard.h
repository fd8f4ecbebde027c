// Keeps the text on the platform's clipboard and on the desktop's the same. Other formats stay in the
// program.
#pragma once

#include "platform/core/Types.h"

#include <string>

class DesktopClipboard {
public:
    void Give(); // what has been copied here since the last call
    void Take(); // what another program has copied, if that is newer

private:
    DWORD sequence = 0; // of the platform's clipboard at the latest exchange
    std::string known;  // the desktop's text then
};
