/*
 * Translates between the kernel's language numbers and Windows language identifiers, by way of one
 * table that is filled at first use and searched for the way back.
 */
#include "toolkit/engine/formats/RichTextWords.h"

#include "platform/core/Machine.h"
#include "toolkit/kernel/Languages.h"

#include <algorithm>
#include <array>

namespace engine::rtf {

namespace {

const std::array<LANGID, LANGUAGE_COUNT>& languageIds() {
    static const auto ids = [] {
        std::array<LANGID, LANGUAGE_COUNT> found{};
        for (int language = 0; language < LANGUAGE_COUNT; ++language)
            ChrGetLanguageInfo(language, found[size_t(language)]);
        return found;
    }();
    return ids;
}

} // namespace

int languageIdOf(int language) {
    return language >= 0 && language < LANGUAGE_COUNT ? languageIds()[size_t(language)] : 0;
}

int languageOf(int id) {
    // The exact identifier is preferred: 0x0C07 takes the first entry with primary language 7 only
    // if it isn't listed itself. Primary 0 names no language and must not match an empty entry.
    const auto& ids = languageIds();
    const WORD primary = PRIMARYLANGID(LANGID(id));
    auto found = std::ranges::find(ids, id);
    if (found == ids.end()) // the language of another country
        found = std::ranges::find(ids, primary, PRIMARYLANGID);
    return primary == 0 || found == ids.end() ? LLE_NO_LANGUAGE : int(found - ids.begin());
}

} // namespace engine::rtf
