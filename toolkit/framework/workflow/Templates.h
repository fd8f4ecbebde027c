// The two kinds of template files. A zone template gives many pages the zones that were drawn on one; an
// enhancement template says what is done to their pictures.
//
// A path may also name a file that is embedded in a document. Reading checks everything and returns nothing
// for a missing or damaged file; writing replaces a file whole or not at all.
#pragma once

#include "toolkit/kernel/ReadPage.h"
#include "toolkit/store/Document.h"

#include <optional>

namespace HM {

inline constexpr WCHAR ZONETEMPLATE_EXTENSION[] = u".zon", ENHANCEMENT_EXTENSION[] = u".ipp";

struct ZoneTemplate {
    std::vector<store::ZoneData> zones; // in reading order, measured from the page's corner
    bool background = false;            // what lies outside them is read too

    std::vector<store::ZoneData> zonesFor(const store::Picture& picture) const; // cut off at its edges
};
std::optional<ZoneTemplate> readZoneTemplate(const std::u16string& path);
bool writeZoneTemplate(const std::u16string& path, const store::Page& page);

std::optional<Cleaning> readEnhancementTemplate(const std::u16string& path);
bool writeEnhancementTemplate(const std::u16string& path, const Cleaning& cleaning);

} // namespace HM
