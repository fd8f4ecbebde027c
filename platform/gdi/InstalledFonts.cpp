/*
 * Asks fontconfig for the scalable families that cover English, and adds to the machine record
 * those with a usable name that it doesn't list yet.
 */
#include "platform/gdi/InstalledFonts.h"

#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "platform/gdi/Glyphs.h"

#include <fontconfig/fontconfig.h>

#include <algorithm>

namespace platform {

namespace {

// Only such names lead back to their family when a font is created.
bool isFaceName(const std::u16string& name) {
    // The name must leave room for the closing zero in lfFaceName. For an unlisted name with
    // non-ASCII characters, familyOf would choose a general family instead.
    return !name.empty() && name.size() < LF_FACESIZE &&
           std::ranges::all_of(name, [](char16_t unit) { return unit < 0x80; });
}

std::vector<FontFact> findFamilies() {
    const auto lock = lockGlyphs();
    FcPattern* filter = FcNameParse(reinterpret_cast<const FcChar8*>(":scalable=true:lang=en"));
    FcObjectSet* wanted = FcObjectSetBuild(FC_FAMILY, FC_SPACING, nullptr);
    FcFontSet* found = FcFontList(nullptr, filter, wanted);
    std::vector<FontFact> families;
    for (int i = 0; found && i < found->nfont; ++i) {
        FcChar8* name = nullptr;
        // Stays in force when the font states no spacing, so such a font counts as proportional.
        int spacing = FC_PROPORTIONAL;
        FcPatternGetInteger(found->fonts[i], FC_SPACING, 0, &spacing);
        if (FcPatternGetString(found->fonts[i], FC_FAMILY, 0, &name) == FcResultMatch)
            families.push_back({.face = fromUtf8(reinterpret_cast<const char*>(name)),
                                .script = u"Western",
                                .fixedPitch = spacing >= FC_MONO});
    }
    if (found)
        FcFontSetDestroy(found);
    FcObjectSetDestroy(wanted);
    FcPatternDestroy(filter);
    return families;
}

} // namespace

void offerInstalledFonts() {
    // The search is finished before the record is opened for changes.
    const std::vector<FontFact> families = findFamilies();
    changeMachine([&](Machine& facts) {
        for (const FontFact& family : families) {
            const auto isIt = [&](const FontFact& known) { return sameText(known.face, family.face); };
            // The check sees what earlier rounds added, so a family found several times, say with
            // different spacings, is listed once.
            if (isFaceName(family.face) && std::ranges::none_of(facts.fonts, isIt))
                facts.fonts.push_back(family);
        }
    });
}

} // namespace platform
