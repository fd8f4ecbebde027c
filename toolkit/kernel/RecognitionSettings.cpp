/*
 * Packs the settings of recognition into one text or number each on writing and takes them apart
 * on reading. A TextSetting joins a name with its preset and declares itself at each access, so no
 * set-up call has to come first. Functions that fill a caller's buffer report an unknown settings
 * identifier as KERNEL_FAILED; those that return a list, a text or a bool give an empty one or
 * false instead. Setters that take a list put the whole text together before they write, so a
 * refused list leaves the old value in place.
 */
#include "toolkit/kernel/RecognitionSettings.h"

#include "platform/core/Text.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <string>
#include <utility>

namespace {

struct TextSetting {
    const char* name;
    const WCHAR* preset = u"";

    // Without a value when the set `sid` doesn't exist. The text is copied at once, because the
    // pointer from KernelReadText is valid only until that value is written again.
    std::optional<std::u16string> read(int sid) const {
        const WCHAR* text = nullptr;
        return KernelReadText(sid, declared(), &text) == 0 ? std::optional<std::u16string>(text)
                                                           : std::nullopt;
    }
    int write(int sid, const WCHAR* text) const { return KernelWriteText(sid, declared(), text); }

    // Declaring a setting that exists already just finds it and keeps its values, so this can run
    // at every access. The handle stays null when the name was declared as a number before, and
    // reading or writing through it then fails.
    KSETTING declared() const {
        KSETTING setting = nullptr;
        KernelDeclareText(&setting, 0, name, 0, preset);
        return setting;
    }
};

// The preset has one flag, which turns on code 0 alone.
constexpr TextSetting languages{"Kernel.Languages", u"1"}; // '1' or '0' for each code; the rest is off
constexpr TextSetting userDictionary{"Kernel.UserDictionary"};
constexpr TextSetting userDictionarySection{"Kernel.UserDictionary.Section"};
constexpr TextSetting professionalDictionaries{"Kernel.ProfessionalDictionaries"}; // "A;B;"
constexpr TextSetting trainingFile{"Kernel.TrainingFile"};
constexpr TextSetting fontNames{"Kernel.FontNames"};
constexpr TextSetting rejectionCharacter{"Kernel.RejectionCharacter", u"~"};

KSETTING processingMode() {
    KSETTING setting = nullptr;
    KernelDeclareInt(&setting, 0, 0, "Kernel.ProcessingMode", 0, PROCESSING_AUTOMATIC, 0);
    return setting;
}

// The terminator needs room too: a text of 9 characters fits a buffer of 10, not one of 9. On
// failure the buffer isn't touched.
template <class Char>
int copyOut(const std::basic_string<Char>& text, Char* buffer, int size) {
    if (!buffer || std::ssize(text) >= size)
        return KERNEL_FAILED;
    std::copy_n(text.c_str(), text.size() + 1, buffer);
    return 0;
}

} // namespace

// The position of a '1' is the code: "0101" gives 1 and 3. A text shorter than LANGUAGE_COUNT
// leaves the other languages off, and flags beyond that count are ignored.
std::vector<int> KernelLanguagesOf(int sid) {
    const std::u16string flags = languages.read(sid).value_or(u"");
    std::vector<int> codes;
    for (int code = 0; code < std::min(int(flags.size()), LANGUAGE_COUNT); ++code)
        if (flags[size_t(code)] == u'1')
            codes.push_back(code);
    return codes;
}

std::vector<std::string> KernelReadingLanguages(int sid) {
    return KernelReadingLanguages(KernelLanguagesOf(sid));
}

// Each code must be one that KernelFindLanguage has, since its row is used without a check. The
// codes are taken by value because they are sorted here.
std::vector<std::string> KernelReadingLanguages(std::vector<int> codes) {
    // The first one reads every line that it can make sense of, and English makes "fiihrt" of "führt".
    std::ranges::sort(codes, {}, [](int code) { return std::pair(code == LANGUAGE_ENGLISH, code); });
    // Languages that share their data give one name, at the place of the first of them; a language
    // without data gives none.
    std::vector<std::string> names;
    for (const int code : codes) {
        const std::string name = KernelFindLanguage(code)->readerData;
        if (!name.empty() && std::find(names.begin(), names.end(), name) == names.end())
            names.push_back(name);
    }
    return names;
}

int KernelGetLanguage(int sid, tagLANGUAGES* language) {
    // KernelLanguagesOf returns an empty list both for an unknown set and for a set without
    // languages, so the set is checked here first.
    if (!language || !languages.read(sid))
        return KERNEL_FAILED;
    const std::vector<int> codes = KernelLanguagesOf(sid);
    *language = codes.empty() ? LANGUAGE_NONE : codes.size() > 1 ? LANGUAGE_SEVERAL : tagLANGUAGES(codes[0]);
    return 0;
}

int KernelGetLanguages(int sid, int* flags) {
    if (!flags || !languages.read(sid))
        return KERNEL_FAILED;
    std::fill_n(flags, LANGUAGE_COUNT, 0);
    for (const int code : KernelLanguagesOf(sid))
        flags[code] = 1;
    return 0;
}

int KernelSetLanguages(int sid, const int* flags) {
    if (!flags)
        return KERNEL_FAILED;
    std::u16string text;
    // Any flag but 0 counts as on. With all of them off the text is all '0', which is a value of
    // its own and keeps the preset from coming back.
    for (int code = 0; code < LANGUAGE_COUNT; ++code)
        text += flags[code] ? u'1' : u'0';
    return languages.write(sid, text.c_str());
}

int KernelSetLanguages(int sid, const std::vector<int>& codes) {
    int flags[LANGUAGE_COUNT] = {};
    for (const int code : codes) {
        // This check also keeps a wrong code from being used as an index into `flags`. Nothing has
        // been written by then. A code that comes twice does no harm, and an empty list turns all
        // languages off.
        if (!KernelFindLanguage(code))
            return KERNEL_FAILED;
        flags[code] = 1;
    }
    return KernelSetLanguages(sid, flags);
}

int KernelGetUserDictionaryName(int sid, WCHAR* file, int fileSize, char* section, int sectionSize) {
    const auto name = userDictionary.read(sid);
    if (!name || copyOut(*name, file, fileSize) != 0)
        return KERNEL_FAILED;
    // The section can be read without a check, as reading the name has shown that the set exists.
    // When only the section doesn't fit, the call fails although `file` has been filled.
    return section ? copyOut(platform::narrow(*userDictionarySection.read(sid)), section, sectionSize) : 0;
}

// A null `file` is stored as an empty text, which means no dictionary. The section is replaced
// each time, so that of an earlier dictionary doesn't stay behind.
int KernelSetUserDictionary(int sid, const WCHAR* file, const char* section) {
    if (userDictionary.write(sid, file) != 0)
        return KERNEL_FAILED;
    return userDictionarySection.write(sid, platform::widen(section ? section : "").c_str());
}

std::u16string KernelUserDictionaryOf(int sid) { return userDictionary.read(sid).value_or(u""); }

std::u16string KernelProfDictionariesOf(int sid) { return professionalDictionaries.read(sid).value_or(u""); }

int KernelGetProfDictionaries(int sid, KernelDictionaryName* names, int& count) {
    const auto list = professionalDictionaries.read(sid);
    if (!list)
        return KERNEL_FAILED;
    // Each name is followed by ';', so "A;B;" counts as 2. `count` is set before the room is
    // compared: a caller whose array was too small learns how many elements it needs.
    const int room = std::exchange(count, int(std::count(list->begin(), list->end(), u';')));
    if (!names)
        return 0;
    if (room < count)
        return KERNEL_FAILED;
    for (int i = 0; i < count; ++i) {
        CString name;
        AfxExtractSubString(name, list->c_str(), i, u';');
        if (copyOut(platform::narrow(name.view()), names[i], DICTIONARY_NAME_SIZE) != 0)
            return KERNEL_FAILED;
    }
    return 0;
}

int KernelSetProfDictionaries(int sid, const KernelDictionaryName* names, int count) {
    if (count < 0 || (count > 0 && !names))
        return KERNEL_FAILED;
    std::u16string list;
    for (int i = 0; i < count; ++i) {
        // strnlen stops at the end of the element, so a name without a terminator comes out as
        // DICTIONARY_NAME_SIZE long and is refused. The longest name has 63 bytes. A ';' would
        // split the name in two on reading.
        const std::string_view name(names[i], strnlen(names[i], DICTIONARY_NAME_SIZE));
        if (name.empty() || name.size() == DICTIONARY_NAME_SIZE || name.find(';') != name.npos)
            return KERNEL_FAILED;
        list += platform::widen(name) + u';';
    }
    // A `count` of 0 arrives here with an empty list and removes all dictionaries.
    return professionalDictionaries.write(sid, list.c_str());
}

int KernelGetTrainingFile(int sid, WCHAR* file, int size) {
    const auto name = trainingFile.read(sid);
    return name ? copyOut(*name, file, size) : KERNEL_FAILED;
}

int KernelSetTrainingFile(int sid, const WCHAR* file) { return trainingFile.write(sid, file); }

std::u16string KernelTrainingFileOf(int sid) { return trainingFile.read(sid).value_or(u""); }

int KernelSetFontNames(int sid, const WCHAR* names) { return fontNames.write(sid, names ? names : u""); }

// Blanks around a name and empty parts are dropped: "A; B;;" gives "A" and "B". An empty part
// doesn't end the loop; only an index past the last part does.
std::vector<std::u16string> KernelFontNames(int sid) {
    const std::u16string list = fontNames.read(sid).value_or(u"");
    std::vector<std::u16string> names;
    CString name;
    for (int i = 0; AfxExtractSubString(name, list.c_str(), i, u';'); ++i)
        if (!name.Trim().IsEmpty())
            names.emplace_back(name.view());
    return names;
}

// The text may be empty, after the character 0 was set; its terminator is then what is returned,
// so 0 comes back as 0.
int KernelGetRejectionChar(int sid, WCHAR* character) {
    const auto text = rejectionCharacter.read(sid);
    if (!text || !character)
        return KERNEL_FAILED;
    *character = *text->c_str();
    return 0;
}

int KernelSetRejectionChar(int sid, WCHAR character) {
    const WCHAR text[] = {character, 0};
    return rejectionCharacter.write(sid, text);
}

int KernelGetProcessingMode(int sid, int* mode) { return KernelReadInt(sid, processingMode(), mode); }

int KernelSetProcessingMode(int sid, int mode) { return KernelWriteInt(sid, processingMode(), mode); }

// The setting is only looked up, as the table in Settings.cpp already has it with the preset 0. In
// an unknown set the read fails and `pleading` keeps its 0.
bool KernelIsLegalPleading(int sid) {
    KSETTING setting = nullptr;
    int pleading = 0;
    KernelFindSetting(0, "Kernel.LegalPleading", &setting, 0);
    KernelReadInt(sid, setting, &pleading);
    return pleading != 0;
}
