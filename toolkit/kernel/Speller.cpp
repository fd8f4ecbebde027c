/*
 * Finds the Hunspell dictionary of a language on disk, loads it on demand and answers questions
 * about words. The static methods share the table `installed`, where the first question about a
 * language enters the result of the search, a failed one too; later questions don't touch the disk
 * until unloadAll. One lock guards that table, and each Speller has another for its lookups, so a
 * slow lookup in one language holds up neither the other languages nor the table. Words are
 * converted to the dictionary's encoding on the way in and back on the way out.
 */
#include "toolkit/kernel/Speller.h"

#include "platform/core/Files.h"
#include "platform/core/Unicode.h"
#include "toolkit/kernel/Dictionaries.h"
#include "toolkit/kernel/Languages.h"
#include "toolkit/support/DataFolders.h"

#include <hunspell.hxx>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>

namespace {

namespace fs = std::filesystem;

struct Installed {
    std::string base; // empty for a language that was looked for in vain
    bool damaged = false;
    std::shared_ptr<Speller> speller; // once it has been asked for
};
std::map<int, Installed> installed;
std::mutex installedInUse;

// The dictionary of exactly that locale, else one of the same language from another country.
std::string findDictionary(const std::string& locale) {
    // "de_AT" gives "de". A locale without '_' is taken whole, as find then returns npos.
    const std::string language = locale.substr(0, locale.find('_'));
    std::vector<fs::path> folders{platform::nativePath(KernelDictionaryFolder())};
    // The kernel's own folder comes first in the list, so its exact match wins over one of the
    // system.
    for (const fs::path folder : toolkit::dataFolders())
        folders.push_back(folder / "hunspell");
    std::set<std::string> related;
    for (const fs::path& folder : folders) {
        std::error_code failure;
        // A folder that doesn't exist sets `failure` and is passed over without an exception.
        for (fs::directory_iterator entry(folder, failure), end; !failure && entry != end;
             entry.increment(failure)) {
            const std::string name = entry->path().stem().string();
            const std::string base = (folder / name).string();
            if (entry->path().extension() != ".aff" || !fs::exists(base + ".dic", failure))
                continue;
            if (name == locale)
                return base;
            if (name == language || name.starts_with(language + '_'))
                related.insert(base);
        }
    }
    // The set is sorted by path, so the choice among several countries doesn't depend on the order
    // in which a folder lists its files.
    return related.empty() ? std::string() : *related.begin();
}

// A word list opens with the number of its words. Without that Hunspell knows no word, and doesn't say so.
bool isWordList(const std::string& path) {
    // At least one word must follow the first line. For a line that doesn't begin with a number
    // atol gives 0, which is refused as well; a byte order mark would have the same effect and is
    // skipped first.
    std::ifstream file(path, std::ios::binary);
    std::string line, firstWord;
    if (!std::getline(file, line) || !(file >> firstWord))
        return false;
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
    return std::atol(line.c_str() + (line.starts_with(byteOrderMark) ? byteOrderMark.size() : 0)) > 0;
}

// The caller holds `installedInUse`, and uses the reference only as long as it does. A code that
// isn't in the language table gets an entry with an empty base, which means no dictionary.
Installed& installedFor(int language) {
    const auto [entry, isNew] = installed.try_emplace(language);
    Installed& found = entry->second;
    if (const KernelLanguage* const row = KernelFindLanguage(language); row && isNew) {
        found.base = findDictionary(row->locale);
        found.damaged = !found.base.empty() && !isWordList(found.base + ".dic");
    }
    return found;
}

} // namespace

// Loading happens under the lock, so two threads that ask at the same time get the same Speller.
std::shared_ptr<Speller> Speller::of(int language) {
    const std::lock_guard lock(installedInUse);
    Installed& found = installedFor(language);
    if (!found.speller && !found.base.empty() && !found.damaged)
        found.speller = std::make_shared<Speller>(found.base);
    return found.speller;
}

bool Speller::isInstalled(int language) {
    const std::lock_guard lock(installedInUse);
    return !installedFor(language).base.empty();
}

bool Speller::isDamaged(int language) {
    const std::lock_guard lock(installedInUse);
    return installedFor(language).damaged;
}

// Whoever still holds a Speller can go on using it, as the pointer is shared. The next question
// searches the folders again and so finds a dictionary that was installed meanwhile.
void Speller::unloadAll() {
    const std::lock_guard lock(installedInUse);
    installed.clear();
}

// `hunspell` is declared before `encoding` and is therefore made first; the encoding is asked of
// it.
Speller::Speller(const std::string& base)
    : hunspell(std::make_unique<Hunspell>((base + ".aff").c_str(), (base + ".dic").c_str())),
      encoding(hunspell->get_dict_encoding()) {
    if (encoding == "microsoft-cp1251") // a name of Hunspell's own
        encoding = "windows-1251";
}

// Defined here because the header only declares Hunspell, and deleting it needs the whole class.
Speller::~Speller() = default;

// A word that can't be written in the dictionary's encoding can't be in it, and counts as unknown.
bool Speller::knows(std::u16string_view word) {
    const std::lock_guard lock(inUse);
    const auto bytes = platform::encodeText(word, encoding.c_str());
    return bytes && hunspell->spell(*bytes);
}

std::vector<std::u16string> Speller::suggest(std::u16string_view word) {
    const std::lock_guard lock(inUse);
    std::vector<std::u16string> suggestions;
    if (const auto bytes = platform::encodeText(word, encoding.c_str()))
        for (const std::string& found : hunspell->suggest(*bytes))
            if (auto text = platform::decodeText(found, encoding.c_str()))
                suggestions.push_back(std::move(*text));
    return suggestions;
}
