// The underlined letters of buttons, labels and menu items.
#pragma once

#include "platform/core/Text.h"

#include <string>
#include <vector>

namespace platform {

// Where the first single '&' stands; npos without one.
constexpr size_t mnemonicPosition(std::u16string_view text) {
    for (size_t i = 0; i + 1 < text.size(); ++i) {
        if (text[i] != u'&')
            continue;
        if (text[i + 1] != u'&')
            return i;
        ++i;
    }
    return text.npos;
}

// The letter behind it, in lower case; 0 without one.
inline char16_t mnemonicIn(std::u16string_view text) {
    const size_t position = mnemonicPosition(text);
    return position == text.npos ? 0 : lower(text[position + 1]);
}

// As a list or a title shows it, where no letter is underlined.
inline std::u16string withoutMnemonic(std::u16string text) {
    const size_t position = mnemonicPosition(text);
    return position == text.npos ? text : text.erase(position, 1);
}

// For menus and dialogs that are put together at run time, where no translator can know a text's neighbours.
// A text whose mnemonic is taken by an earlier one gets a free letter of its own, or no mnemonic if none is
// free.
void makeMnemonicsDistinct(std::vector<std::u16string>& texts);
// In a menu where a text has one, so do the others: their first letters don't count there.
void makeMnemonicsDistinct(HMENU menu); // and each of its submenus

} // namespace platform
