/*
 * Keeps the chosen reading languages as numbers in a setting, and hands them to the kernel under
 * settings id 0, for documents to come, and under the active document's own id. ChooseLanguages
 * and StartInDesktopLanguage both go through read(), but only the former also writes the setting.
 * A language taken from the desktop is thus determined anew at each start until the person chooses
 * one.
 */
#include "sample/ReadingLanguages.h"

#include "frame/control/UILanguageTypes.h"
#include "platform/core/Text.h"
#include "sample/Settings.h"
#include "toolkit/framework/dialogs/LanguagesDialog.h"
#include "toolkit/kernel/Characters.h"
#include "toolkit/kernel/InstalledLanguages.h"
#include "toolkit/kernel/RecognitionSettings.h"

#include <algorithm>
#include <cstdlib>
#include <sstream>

namespace {

constexpr LPCWSTR languagesSetting = u"ReadingLanguages"; // their codes, separated by blanks

std::vector<int> keptLanguages() {
    std::istringstream text(platform::narrow(ReadTextSetting(languagesSetting)));
    std::vector<int> languages;
    // Reading ends at the first thing that is no number, and numbers that the kernel doesn't know
    // are left out. The result may be empty, which the callers take for "no choice yet".
    for (int language; text >> language;)
        if (KernelFindLanguage(language))
            languages.push_back(language);
    return languages;
}

void read(Session& session, const std::vector<int>& languages) {
    KernelSetLanguages(0, languages);
    const auto model = StoreOf(session.document);
    KernelSetLanguages(model->data.settingsId, languages);
    // The model is told last, when the kernel already holds the new languages for it.
    model->settingsChanged(HM::CD_LANGUAGES);
}

void keep(const std::vector<int>& languages) {
    std::u16string text;
    for (const int language : languages)
        text += platform::format(u"%d ", {language});
    WriteTextSetting(languagesSetting, text.c_str());
}

// LANGUAGE_NONE for one that the kernel doesn't know.
int desktopLanguage() {
    std::string locale;
    // The first variable with a value wins. One that is set but empty leaves `locale` empty, so
    // the next one still counts.
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* value = std::getenv(name); value && locale.empty())
            locale = value; // such as "de_AT.UTF-8"
    // "de_AT.UTF-8" becomes "de_AT". Without a dot or an at sign the search gives npos, which
    // std::min limits to the length; erase would throw for a position beyond the end.
    locale.erase(std::min(locale.find_first_of(".@"), locale.size()));
    int related = LANGUAGE_NONE;
    for (int language = 0; language < LANGUAGE_COUNT; ++language) {
        const std::string known = KernelFindLanguage(language)->locale;
        if (known == locale)
            return language;
        // Remembers the first language that agrees up to the underscore, while the loop goes on
        // looking for an exact match: "de_AT" settles for "de_DE" only if no entry is "de_AT".
        if (related == LANGUAGE_NONE &&
            known.substr(0, known.find('_')) == locale.substr(0, locale.find('_')))
            related = language;
    }
    return related;
}

} // namespace

// Only what is set explicitly is copied into each new document, and so outlasts a choice for another one.
void UseKeptLanguages() {
    const std::vector<int> kept = keptLanguages();
    KernelSetLanguages(0, kept.empty() ? KernelLanguagesOf(0) : kept);
}

void ChooseLanguages(HWND owner, Session& session) {
    const int settings = StoreOf(session.document)->data.settingsId;
    if (const auto chosen = HM::chooseLanguages(owner, KernelLanguagesOf(settings), false)) {
        read(session, *chosen);
        keep(*chosen);
    }
}

void StartInDesktopLanguage(Session& session) {
    const int language = desktopLanguage();
    const bool isSpoken = std::ranges::count(UI_LANGUAGES, language, &UILanguage::id) > 0;
    session.SuggestLanguage(isSpoken ? language : LANGUAGE_ENGLISH);
    const InstalledLanguages installed;
    if (!keptLanguages().empty() || !installed.canRead(language))
        return;
    std::vector<int> languages{language};
    // Texts in other letters hold Latin ones, too: "XIX", names of firms, mail addresses.
    if (!KernelUsesLetter(language, u'a') && installed.canRead(LANGUAGE_ENGLISH))
        languages.push_back(LANGUAGE_ENGLISH);
    read(session, languages);
}
