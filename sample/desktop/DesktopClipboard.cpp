/*
 * Carries text between the platform's clipboard and SDL's, changing the line ends on the way. A
 * new sequence number shows that something was copied here, and a text other than `known` that
 * something was copied on the desktop. Take holds back until Give has dealt with a change here.
 */
#include "sample/desktop/DesktopClipboard.h"

#include "platform/com/Clipboard.h"
#include "platform/core/Text.h"
#include "platform/widgets/ClipboardText.h"

#include <SDL.h>

#include <memory>

namespace {

std::string desktopText() {
    const std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

// Lines end with "\n" on the desktop and with "\r\n" here.
std::string withLineEnds(std::string_view text, std::string_view lineEnd) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        // Skips to the "\n", so that the pair gives one line end and not two.
        if (text.substr(i).starts_with("\r\n"))
            ++i;
        result += text[i] == '\n' || text[i] == '\r' ? lineEnd : text.substr(i, 1);
    }
    return result;
}

} // namespace

void DesktopClipboard::Give() {
    if (sequence == GetClipboardSequenceNumber() || GetOpenClipboardWindow())
        return;
    sequence = GetClipboardSequenceNumber();
    const std::u16string text = platform::clipboardText(nullptr);
    // When something other than text was copied here, the desktop's present text becomes the known
    // one. Otherwise Take would replace the new content with that older text.
    known = text.empty() ? desktopText() : withLineEnds(platform::toUtf8(text), "\n");
    if (!text.empty())
        SDL_SetClipboardText(known.c_str());
}

void DesktopClipboard::Take() {
    if (sequence != GetClipboardSequenceNumber())
        return;
    const std::string text = desktopText();
    if (text.empty() || text == known ||
        !platform::copyText(nullptr, platform::fromUtf8(withLineEnds(text, "\r\n"))))
        return;
    known = text;
    // The copy has raised the number; without this, Give would send the same text back.
    sequence = GetClipboardSequenceNumber();
}
