// The underlined letters of buttons, labels and menu items.
#pragma once

#include "platform/core/Text.h"

namespace platform {

// The letter behind the first single '&', in lower case; 0 without one.
inline char16_t mnemonicIn(std::u16string_view text) {
    for (size_t i = 0; i + 1 < text.size(); ++i) {
        if (text[i] != u'&')
            continue;
        if (text[i + 1] != u'&')
            return lower(text[i + 1]);
        ++i;
    }
    return 0;
}

} // namespace platform
