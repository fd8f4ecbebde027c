// The language modules, for tests that run once for each.
#pragma once

#include "frame/control/UILanguageTypes.h"
#include "platform/core/ResourceFile.h"
#include "platform/core/Templates.h"
#include "platform/core/Text.h"
#include "platform/user/Mnemonic.h"

#include <gtest/gtest.h>

#include <map>

// googletest finds this overload when it prints a parameter. The suites that use
// PrintToStringParamName take their test names from it, so each catalogue must be distinct and
// consist of letters, digits and underscores.
inline void PrintTo(const UILanguage& language, std::ostream* stream) { *stream << language.catalogue; }

inline constexpr UILanguage english = UI_LANGUAGES[0];
inline constexpr auto translations = std::span(UI_LANGUAGES).subspan(1);

class LanguageModule {
public:
    // A failed load throws. The destructor does not run for an object whose constructor threw, so
    // FreeLibrary never gets the null handle.
    explicit LanguageModule(const UILanguage& language) : handle(LoadLibraryW(language.module)) {
        if (!handle)
            throw std::runtime_error(platform::toUtf8(language.module) + " cannot be loaded");
    }
    ~LanguageModule() { FreeLibrary(handle); }
    LanguageModule(const LanguageModule&) = delete;
    LanguageModule& operator=(const LanguageModule&) = delete;

    std::map<uint32_t, std::u16string> strings() const {
        return all(platform::ResourceType::String, [](std::span<const std::byte> bytes) {
            // The size is in bytes and a unit takes two, so 10 bytes give a string of 5 units.
            return std::u16string(reinterpret_cast<const char16_t*>(bytes.data()), bytes.size() / 2);
        });
    }
    std::map<uint32_t, platform::DialogTemplate> dialogs() const {
        return all(platform::ResourceType::Dialog, parse<platform::DialogTemplate>);
    }
    std::map<uint32_t, platform::MenuTemplate> menus() const {
        return all(platform::ResourceType::Menu, parse<platform::MenuTemplate>);
    }

    const HMODULE handle;

private:
    template <class Template>
    static Template parse(std::span<const std::byte> bytes) {
        return platform::readTemplate<Template>(bytes).value();
    }

    template <class Read>
    std::map<uint32_t, std::invoke_result_t<Read, std::span<const std::byte>>>
    all(platform::ResourceType type, Read read) const {
        // The decltype merely names the return type; nothing is called here. The map is sorted by
        // id, and emplace keeps the first entry if an id comes twice.
        decltype(all(type, read)) resources;
        for (const auto& entry : platform::findModule(handle)->resources->entries())
            if (entry.type == type)
                resources.emplace(entry.id, read(entry.data));
        return resources;
    }
};

// The language is that of the process while a test runs.
class LanguageTest : public testing::TestWithParam<UILanguage> {
protected:
    // The member is initialised before this body runs and destroyed after the destructor's body,
    // so the module stays loaded as long as its templates are in use.
    LanguageTest() { platform::exchangeTemplateResources(language.handle); }
    ~LanguageTest() override { platform::exchangeTemplateResources(nullptr); }

    const LanguageModule language{GetParam()};
};

// For a message of one line.
inline std::string inQuotes(std::u16string_view text) {
    std::string result = "\"";
    // Bytes of longer UTF-8 sequences never equal these control characters, so they pass through
    // unchanged.
    for (const char c : platform::toUtf8(text))
        result += c == '\n' ? "\\n" : c == '\t' ? "\\t" : c == '\r' ? "\\r" : std::string(1, c);
    return result + '"';
}

inline void expectDistinctMnemonics(const std::string& where, const std::vector<std::u16string>& texts) {
    // Maps each letter to the first text that has it. With "&Save" and "&Search" the second
    // emplace fails, and the message names "&Save" as the holder.
    std::map<char16_t, std::u16string> holders;
    for (const std::u16string& text : texts)
        if (const char16_t letter = platform::mnemonicIn(text);
            letter && !holders.emplace(letter, text).second)
            ADD_FAILURE() << where << ": " << inQuotes(text) << " has the mnemonic of "
                          << inQuotes(holders[letter]);
}
