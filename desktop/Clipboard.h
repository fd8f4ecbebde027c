// Keeps the platform's clipboard and the desktop's the same.
#pragma once

#include "platform/core/Types.h"

#include <memory>
#include <string>

namespace desktop {

class Clipboard {
public:
    virtual ~Clipboard() = default;
    void Give(); // what has been copied here since the last call
    void Take(); // what another program has copied, if that is newer

protected:
    virtual void give() = 0;
    virtual bool take() = 0; // false: there is nothing new

private:
    DWORD sequence = 0; // of the platform's clipboard at the latest exchange
};

// SDL's, which knows text alone.
class TextClipboard : public Clipboard {
    void give() override;
    bool take() override;

    std::string known; // the desktop's text at the latest exchange
};

// Lines end with "\n" on the desktop and with "\r\n" here.
std::string WithLineEnds(std::string_view text, std::string_view lineEnd);

} // namespace desktop
