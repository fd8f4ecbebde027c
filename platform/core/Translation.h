// Texts of the platform, the toolkit and the sample in the language of the user interface. They are written
// in the source in English, marked by the functions below, and are looked up in the language module that is
// current for the process. The library's own texts are resources. See resources/README.md.
#pragma once

#include <cstdint>
#include <string_view>

namespace platform {

// The translation, valid for the life of the process, or `english` itself where there is none. A context
// tells apart equal English texts that need different translations. Safe on any thread.
const char16_t* tr(const char16_t* english, const char16_t* context = u"");

// Only marks a text, for tables that outlive a change of language. Whoever shows it calls `tr` with the same
// context.
constexpr const char16_t* translatable(const char16_t* english, const char16_t* /*context*/ = u"") {
    return english;
}

// The id of the string resource that holds a translation: a hash (FNV-1a), above all ids that scripts can
// use.
constexpr uint32_t translationId(std::u16string_view english, std::u16string_view context) {
    uint32_t hash = 2166136261;
    for (const std::u16string_view part : {context, std::u16string_view(u"\4"), english})
        for (const char16_t unit : part)
            hash = (hash ^ unit) * 16777619;
    return hash | 0x8000'0000;
}

} // namespace platform
