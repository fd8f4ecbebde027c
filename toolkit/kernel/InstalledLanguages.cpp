/*
 * Compares the language table with what the reader and the speller find on this machine, and names
 * the package for each gap. The two notices wrap the package names in translated sentences, and an
 * empty package name yields an empty notice.
 */
#include "toolkit/kernel/InstalledLanguages.h"

#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "toolkit/kernel/Speller.h"
#include "toolkit/kernel/reading/cutouts/OpticalReader.h"

#include <algorithm>

using platform::tr;

namespace {

// The test for an empty package also guards the lookup below: an unknown language never has a
// package, so the row isn't null there.
std::u16string notice(const char16_t* sentence, int language, const std::string& package) {
    if (package.empty())
        return {};
    return platform::format(sentence, {tr(KernelFindLanguage(language)->name), package});
}

} // namespace

InstalledLanguages::InstalledLanguages() : readerData(reading::OpticalReader::installedLanguages()) {}

bool InstalledLanguages::canRead(int language) const {
    const KernelLanguage* const row = KernelFindLanguage(language);
    return row && std::ranges::count(readerData, row->readerData);
}

std::string InstalledLanguages::missingData(int language) const {
    const KernelLanguage* const row = KernelFindLanguage(language);
    // A row with empty reader data has no package to offer, so it gives the same empty answer as
    // an installed language.
    if (!row || !*row->readerData || canRead(language))
        return {};
    std::string package = std::string("tesseract-ocr-") + row->readerData;
    // Debian package names can't contain underscores: "srp_latn" becomes "tesseract-ocr-srp-latn".
    std::ranges::replace(package, '_', '-');
    return package;
}

std::string InstalledLanguages::missingDictionary(int language) const {
    const KernelLanguage* const row = KernelFindLanguage(language);
    // An unknown code gives an empty string without asking the speller.
    return row && !Speller::isInstalled(language) ? row->dictionaryPackage : "";
}

std::u16string InstalledLanguages::dataNotice(int language) const {
    return notice(tr(u"%s: the recognition data is missing. It comes with the package %s."), language,
                  missingData(language));
}

std::u16string InstalledLanguages::dictionaryNotice(int language) const {
    return notice(
        tr(u"%s: the dictionary is missing, so words are not checked. It comes with the package %s."),
        language, missingDictionary(language));
}
