/*
 * Carries text between the platform's clipboard and SDL's without sending the same text back and
 * forth. The public Give and Take compare the platform's sequence number with the one from the
 * latest exchange, then leave the copying to the virtual functions. TextClipboard also remembers
 * the last text, because the sequence number says nothing about changes on the desktop's side.
 */
#include "desktop/Clipboard.h"

#include "platform/com/Clipboard.h"
#include "platform/core/Text.h"
#include "platform/widgets/ClipboardText.h"

#include <SDL.h>

#include <memory>

namespace desktop {

namespace {

std::string desktopText() {
    const std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

} // namespace

std::string WithLineEnds(std::string_view text, std::string_view lineEnd) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        // Skips the first half of a pair, so that "a\r\nb" gets one line end and not two.
        if (text.substr(i).starts_with("\r\n"))
            ++i;
        result += text[i] == '\n' || text[i] == '\r' ? lineEnd : text.substr(i, 1);
    }
    return result;
}

void Clipboard::Give() {
    // An open clipboard may still be half filled; the number stays as it was, so a later call
    // tries again.
    if (sequence == GetClipboardSequenceNumber() || GetOpenClipboardWindow())
        return;
    sequence = GetClipboardSequenceNumber();
    give();
}

void Clipboard::Take() {
    // The number is read again after the copy, which has itself changed the clipboard; otherwise
    // the next Give would send the text straight back.
    if (sequence == GetClipboardSequenceNumber() && take())
        sequence = GetClipboardSequenceNumber();
}

void TextClipboard::give() {
    const std::u16string text = platform::clipboardText(nullptr);
    known = text.empty() ? desktopText() : WithLineEnds(platform::toUtf8(text), "\n");
    if (!text.empty())
        SDL_SetClipboardText(known.c_str());
}

bool TextClipboard::take() {
    const std::string text = desktopText();
    if (text.empty() || text == known ||
        !platform::copyText(nullptr, platform::fromUtf8(WithLineEnds(text, "\r\n"))))
        return false;
    known = text;
    return true;
}

} // namespace desktop
