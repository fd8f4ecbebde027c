// Finds entries by the letters the user types: letters in quick succession form a prefix, the same letter
// again goes on to the next entry with it. A space continues a prefix, but does not start one.
#pragma once

#include "platform/core/Text.h"
#include "platform/core/Thread.h"

#include <algorithm>

namespace platform {

// Whether `text` begins with `start`, ignoring case.
inline bool beginsWith(std::u16string_view text, std::u16string_view start) {
    return text.size() >= start.size() && sameText(text.substr(0, start.size()), start);
}

class TypeAhead {
public:
    // `matches(row, start)` returns whether that row's text has the prefix. Returns the row to go to, -1 for
    // none.
    template <class Matches>
    int find(char16_t character, int current, int count, const Matches& matches) {
        if (character < u' ' || (character == u' ' && !typing()))
            return -1;
        const DWORD now = GetTickCount();
        if (now - lastTime > pause)
            typed.clear();
        lastTime = now;
        typed += character;
        const bool repeated = typed.find_first_not_of(character) == std::u16string::npos;
        const std::u16string start = repeated ? std::u16string(1, character) : typed;
        const int from = repeated ? current + 1 : std::max(current, 0);
        for (int i = 0; i < count; ++i)
            if (const int row = (from + i) % count; matches(row, start))
                return row;
        return -1;
    }
    bool typing() const { return !typed.empty() && GetTickCount() - lastTime <= pause; }

private:
    static constexpr DWORD pause = 1000;
    std::u16string typed;
    DWORD lastTime = 0;
};

} // namespace platform
