/*
 * Matches a name against a wildcard pattern in one loop, going back to the last star when a
 * character doesn't fit.
 */
#include "platform/dialogs/FilePatterns.h"

#include "platform/core/Text.h"

namespace platform {

bool matches(std::u16string_view name, std::u16string_view pattern) {
    if (pattern == u"*.*")
        return true;
    size_t at = 0, next = 0, star = pattern.npos, retry = 0;
    while (at < name.size()) {
        if (next < pattern.size() && pattern[next] == u'*') {
            star = next++;
            retry = at;
        } else if (next < pattern.size() &&
                   (pattern[next] == u'?' || lower(pattern[next]) == lower(name[at]))) {
            ++next;
            ++at;
        } else if (star != pattern.npos) {
            // The last star takes one more character: for "abc" and "*c", retry goes 0, 1, 2 until
            // the c fits.
            next = star + 1;
            at = ++retry;
        } else {
            return false;
        }
    }
    // Stars left over may stand for nothing.
    return pattern.find_first_not_of(u'*', next) == pattern.npos;
}

} // namespace platform
