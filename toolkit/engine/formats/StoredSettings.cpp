/*
 * Carries a document's recognition settings between the kernel, which holds them under the
 * document's settings id, and a StoredSettings. of() collects them and applyTo() sets them again.
 * Files that lie inside the working file are stored without its path, so that they are found again
 * when the working file has another one. dropEmbedded() makes the kernel let go of such files.
 */
#include "toolkit/engine/formats/DocumentFile.h"
#include "toolkit/kernel/RecognitionSettings.h"

#include <algorithm>

namespace engine {

namespace {

// The workflow bar's choices. New names go at the end.
constexpr const char* numberNames[] = {
    "Kernel.LegalPleading", "DorvPlus.Document.CustomLayout", "DorvPlus.Document.WFBCS.Source.Type",
    "DorvPlus.Document.WFBCS.Target.Type", "DorvPlus.Document.WFBCS.Start.Type"};
// Values are stored without their names and matched by position, so the order here is part of the
// format.
constexpr const char* textNames[] = {"DorvPlus.Document.WFBCS.Source.ID", "DorvPlus.Document.WFBCS.Target.ID",
                                     "DorvPlus.Document.WFBCS.Start.ID"};

bool isEmbedded(std::u16string_view path) { return path.starts_with(toolkit::streamSeparator); }

// What is left of an inside path begins with the separator, and by that isEmbedded() knows it.
// Without a working file the path stays whole.
std::u16string storedPath(const std::u16string& path, const store::Document& document) {
    const bool inside =
        !document.workingFile.empty() && path.starts_with(document.workingFile + toolkit::streamSeparator);
    return inside ? path.substr(document.workingFile.size()) : path;
}

// The reverse of storedPath(), with the working file the document has now. Paths to files outside
// pass unchanged.
std::u16string fullPath(const std::u16string& stored, const store::Document& document) {
    return isEmbedded(stored) ? document.workingFile + stored : stored;
}

} // namespace

StoredSettings StoredSettings::of(const store::Document& document) {
    const int sid = document.settingsId;
    StoredSettings settings{.languages = KernelLanguagesOf(sid)};
    KernelGetRejectionChar(sid, &settings.rejectionCharacter);
    KernelGetProcessingMode(sid, &settings.processingMode);
    for (const char* name : numberNames)
        KernelReadInt(sid, KernelNumberSetting(name), &settings.numbers.emplace_back());
    for (const char* name : textNames) {
        // Stays an empty text if the kernel sets none, so there is always something to store and
        // the positions keep in step.
        const WCHAR* text = u"";
        KernelReadText(sid, KernelTextSetting(name), &text);
        settings.texts.push_back(text);
    }

    int count = 0;
    // The first call has no buffer and only asks for the count; the second fills the names. If
    // that fails, the list stays empty.
    KernelGetProfDictionaries(sid, nullptr, count);
    const auto names = std::make_unique<KernelDictionaryName[]>(size_t(count));
    if (KernelGetProfDictionaries(sid, names.get(), count) == 0)
        for (const auto& name : std::span(names.get(), size_t(count)))
            settings.professionalDictionaries.push_back(platform::widen(name));

    settings.trainingFile = storedPath(KernelTrainingFileOf(sid), document);
    // Kept only if it lies in the working file, while the training file is kept wherever it is. An
    // empty entry tells applyTo() to leave the kernel's dictionary alone.
    if (const std::u16string dictionary = storedPath(KernelUserDictionaryOf(sid), document);
        isEmbedded(dictionary))
        settings.userDictionary = dictionary;
    return settings;
}

void StoredSettings::applyTo(const store::Document& document) const {
    const int sid = document.settingsId;
    int flags[LANGUAGE_COUNT] = {};
    // The flags start at 0, so languages not in the list are passed as off. A stored one that the
    // kernel doesn't find is passed over.
    for (const int language : languages)
        if (KernelFindLanguage(language))
            flags[language] = 1;
    KernelSetLanguages(sid, flags);
    KernelSetRejectionChar(sid, rejectionCharacter);
    KernelSetProcessingMode(sid, processingMode);
    // Settings stored with fewer names leave the later ones untouched, and values beyond the known
    // names are ignored.
    for (size_t i = 0; i < std::min(numbers.size(), std::size(numberNames)); ++i)
        KernelWriteInt(sid, KernelNumberSetting(numberNames[i]), numbers[i]);
    for (size_t i = 0; i < std::min(texts.size(), std::size(textNames)); ++i)
        KernelWriteText(sid, KernelTextSetting(textNames[i]), texts[i].c_str());

    // make_unique fills the names with zeros, and at most one character less than the size is
    // copied, so a name that is cut off still ends with a zero.
    const auto names = std::make_unique<KernelDictionaryName[]>(professionalDictionaries.size());
    for (size_t i = 0; i < professionalDictionaries.size(); ++i)
        platform::narrow(professionalDictionaries[i]).copy(names[i], DICTIONARY_NAME_SIZE - 1);
    KernelSetProfDictionaries(sid, names.get(), int(professionalDictionaries.size()));

    KernelSetTrainingFile(sid, fullPath(trainingFile, document).c_str());
    if (isEmbedded(userDictionary))
        KernelSetUserDictionary(sid, fullPath(userDictionary, document).c_str(), nullptr);
}

// Needs the document's working file still in place: without it of() returns whole paths, and
// nothing would count as embedded.
void StoredSettings::dropEmbedded(const store::Document& document) {
    const StoredSettings settings = of(document);
    if (isEmbedded(settings.trainingFile))
        KernelSetTrainingFile(document.settingsId, u"");
    if (isEmbedded(settings.userDictionary))
        KernelSetUserDictionary(document.settingsId, u"", nullptr);
}

} // namespace engine
