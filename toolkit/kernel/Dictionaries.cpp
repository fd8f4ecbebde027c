/*
 * Keeps each opened user dictionary as a sorted set in openDictionaries, keyed by settings
 * identifier, from opening until closing. Adding and removing words change only that set, and the
 * write call is what puts it into a file, so it has to come before the close. Professional
 * dictionaries are never kept: each query lists the folder afresh and reads the file it needs.
 * Both kinds pass through the same size check and parser.
 */
#include "toolkit/kernel/Dictionaries.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Utf8.h"
#include "toolkit/kernel/Kernel.h"
#include "toolkit/support/CompoundFile.h"

#include <algorithm>
#include <filesystem>
#include <map>

namespace {

// 32 << 20 is 33,554,432 bytes; a file of exactly that size is still read.
constexpr size_t largestWordFile = 32 << 20;
constexpr size_t longestWord = 255;
constexpr char professionalExtension[] = ".words";

std::map<int, KernelWords> openDictionaries; // by settings identifier

KernelWords* findOpen(int sid) {
    const auto found = openDictionaries.find(sid);
    return found == openDictionaries.end() ? nullptr : &found->second;
}

// A control character is refused because the file holds one word a line: a word with a line feed
// in it would come back as two. 255 UTF-16 units pass, 256 don't.
bool isStorable(std::u16string_view word) {
    return !word.empty() && word.size() <= longestWord &&
           std::none_of(word.begin(), word.end(), [](char16_t unit) { return unit < u' '; });
}

// One bad line rejects the whole file instead of being skipped, because a later write would
// otherwise drop it for good. Blank lines are skipped and repeated words merge in the set.
std::optional<KernelWords> parseWords(std::string_view bytes) {
    bool isUtf8 = true;
    const std::u16string text = platform::decodeUtf8(bytes, isUtf8);
    if (!isUtf8)
        return std::nullopt;
    constexpr char16_t padding[] = u" \t\r\uFEFF"; // as editors leave it, the byte-order mark included
    KernelWords words;
    for (size_t start = 0, end = 0; start < text.size(); start = end + 1) {
        // The last line may lack its line feed: find then gives npos, and the minimum turns that
        // into the end of the text.
        end = std::min(text.find(u'\n', start), text.size());
        std::u16string_view line = std::u16string_view(text).substr(start, end - start);
        line.remove_prefix(std::min(line.find_first_not_of(padding), line.size()));
        // For a line of padding only, the step above leaves nothing, find_last_not_of gives npos,
        // and npos + 1 wraps to 0, so the line ends up empty. Padding inside a line stays: "ad
        // hoc" is one word, while a tab between the two makes the line unstorable.
        line = line.substr(0, line.find_last_not_of(padding) + 1);
        if (line.empty())
            continue;
        if (!isStorable(line))
            return std::nullopt;
        words.emplace(line);
    }
    return words;
}

// Names and paths. A name from outside is only ever looked up here, so it can't lead to another file.
std::map<std::u16string, std::u16string, platform::LessNoCase> professionalDictionaries() {
    std::map<std::u16string, std::u16string, platform::LessNoCase> found;
    std::error_code failure;
    // The error code keeps a missing or unreadable folder from throwing; the result is then simply
    // empty or shorter.
    for (std::filesystem::directory_iterator entry(platform::nativePath(KernelDictionaryFolder()), failure),
         end;
         !failure && entry != end; entry.increment(failure)) {
        const std::u16string name = platform::fromUtf8(entry->path().stem().string());
        // Longer names are left out here, so ChkGetNextLangExtDict can copy without checking the
        // length, terminator included. Of two names that differ only in case, emplace keeps the
        // one met first.
        if (entry->path().extension() == professionalExtension &&
            platform::narrow(name).size() < DICTIONARY_NAME_SIZE)
            found.emplace(name, platform::fromNativePath(entry->path().string()));
    }
    return found;
}

} // namespace

std::optional<KernelWords> KernelReadWordFile(const std::u16string& path) {
    // The size is asked first so that an oversized file is never loaded into memory.
    const auto bytes =
        toolkit::streamSize(path) <= largestWordFile ? toolkit::readStream(path) : std::nullopt;
    if (!bytes)
        return std::nullopt;
    return parseWords({reinterpret_cast<const char*>(bytes->data()), bytes->size()});
}

int KernelOpenUserDictionary(int sid) {
    const std::u16string file = KernelUserDictionaryOf(sid);
    if (file.empty())
        return KERNEL_FAILED;
    auto words = KernelReadWordFile(file);
    if (!words && toolkit::streamSize(file))
        return KERNEL_FAILED; // writing it back would destroy what it holds
    // Opening the same identifier again replaces its set, and changes not yet written are lost.
    openDictionaries[sid] = std::move(words).value_or(KernelWords());
    return 0;
}

int KernelAddWord(int sid, int section, const WCHAR* word, int attributes) {
    KernelWords* const words = findOpen(sid);
    // The null test must precede isStorable, which makes a string view of the pointer.
    if (!words || !word || !isStorable(word))
        return KERNEL_FAILED;
    return words->emplace(word).second ? 0 : KERNEL_WORD_KNOWN;
}

int KernelRemoveWord(int sid, int section, const WCHAR* word, int attributes) {
    KernelWords* const words = findOpen(sid);
    if (!words || !word)
        return KERNEL_FAILED;
    return words->erase(word) ? 0 : KERNEL_WORD_ABSENT;
}

int KernelWriteUserDictionary(int sid, const WCHAR* file, int format) {
    const KernelWords* const words = findOpen(sid);
    if (!words || !file)
        return KERNEL_FAILED;
    std::string text;
    // The set's order makes the file sorted by UTF-16 unit, whatever the order in which words were
    // added.
    for (const std::u16string& word : *words)
        text += platform::toUtf8(word) + '\n';
    return toolkit::writeStream(file, std::as_bytes(std::span(text))) ? 0 : KERNEL_FAILED;
}

int KernelCloseUserDictionary(int sid) { return openDictionaries.erase(sid) ? 0 : KERNEL_FAILED; }

std::u16string KernelDictionaryFolder() { return KernelHomeFolder() + u"dictionaries/"; }

std::optional<KernelWords> KernelReadProfDictionary(const std::u16string& name) {
    const auto installed = professionalDictionaries();
    const auto found = installed.find(name);
    return found == installed.end() ? std::nullopt : KernelReadWordFile(found->second);
}

// The handle is the number of names handed out so far.
int ChkGetFirstLangExtDict(KernelDictionaryName name, int& handle, int& count) {
    handle = 0;
    count = int(professionalDictionaries().size());
    return ChkGetNextLangExtDict(handle, name);
}

int ChkGetNextLangExtDict(int& handle, KernelDictionaryName name) {
    const auto installed = professionalDictionaries();
    // The handle is a position in a fresh listing. With three names, 0, 1 and 2 succeed and 3
    // fails.
    if (!name || handle < 0 || handle >= std::ssize(installed))
        return KERNEL_FAILED;
    // The handle moves on only after its old value has picked the name, and only on success.
    const std::string next = platform::narrow(std::next(installed.begin(), handle++)->first);
    std::copy_n(next.c_str(), next.size() + 1, name);
    return 0;
}
