// Each catalogue translates every text, and keeps of each what the code relies on.
#include "controls/imageviewer/ResourceIds.h"
#include "platform/core/Translation.h"
#include "tests/Fixture.h"
#include "tests/resources/Languages.h"

#include <algorithm>
#include <cstdio>
#include <regex>

using namespace platform;

namespace {

// What a translation must repeat: arguments, the separators of prompts, shortcuts and filters, file patterns.
// Numbered arguments may change places.
std::vector<std::string> skeletonOf(std::u16string_view text) {
    // "Save %s\t*.tif" yields "%s", the tab and "*.tif"; the words between them are dropped, since
    // they are what a translation changes.
    static const std::regex part(R"(%[-+#\d.]*(?:ll|I64|[lhw])?[diuxXcsSfp]|%%|%\d|[\n\t|]|\*\.[\w*]+)");
    const std::string narrow = toUtf8(text);
    std::vector<std::string> parts(std::sregex_token_iterator(narrow.begin(), narrow.end(), part), {});
    // The first character is tested too, because a file pattern such as "*.mp3" also ends in a
    // digit.
    const auto isNumbered = [](const std::string& each) {
        return each[0] == '%' && std::isdigit(each.back());
    };
    // Plain parts go to the front in their order, and the numbered ones behind them are sorted.
    // "%2 of %1" thus equals "%1 of %2", while "%s %d" and "%d %s" differ, as printf takes its
    // arguments by position.
    std::sort(std::stable_partition(parts.begin(), parts.end(), std::not_fn(isNumbered)), parts.end());
    return parts;
}

int countMnemonics(std::u16string_view text) {
    const size_t position = mnemonicPosition(text);
    return position == text.npos ? 0 : 1 + countMnemonics(text.substr(position + 1));
}

void appendTexts(const std::vector<MenuItemTemplate>& items, std::vector<std::u16string>& texts) {
    for (const MenuItemTemplate& item : items) {
        texts.push_back(item.text);
        // Texts of a submenu follow directly after its own item, so that equal menus give equal
        // positions in every language.
        appendTexts(item.items, texts);
    }
}

// In the same order for every language.
std::vector<std::u16string> textsOf(const LanguageModule& module) {
    std::vector<std::u16string> texts;
    for (const auto& [id, text] : module.strings())
        texts.push_back(text);
    for (const auto& [id, menu] : module.menus())
        appendTexts(menu.items, texts);
    for (const auto& [id, dialog] : module.dialogs()) {
        texts.push_back(dialog.title);
        for (const DialogItem& item : dialog.items)
            texts.push_back(item.text);
    }
    return texts;
}

void checkMnemonics(const std::string& where, const std::vector<MenuItemTemplate>& items) {
    std::vector<std::u16string> texts;
    for (const MenuItemTemplate& item : items) {
        texts.push_back(item.text);
        // Each submenu is checked by itself, as only items that are shown together compete for a
        // letter. A submenu may use one of its parent's again.
        checkMnemonics(where, item.items);
    }
    expectDistinctMnemonics(where, texts);
}

// Returns what the command printed if it failed.
std::string failureOf(const std::string& command) {
    // popen reads standard output alone, so the error messages are sent there too.
    FILE* const pipe = popen((command + " 2>&1").c_str(), "r");
    std::string output = command + "\n";
    for (int c; (c = std::fgetc(pipe)) != EOF;)
        output += char(c);
    // Reached only when the output has ended; closing earlier could break off a command that is
    // still writing and make it look failed.
    return pclose(pipe) == 0 ? "" : output;
}

using Catalogue = LanguageTest;
using Menus = LanguageTest;

} // namespace

TEST_P(Catalogue, IsComplete) {
    const std::string catalogue = fixturePath("../resources/translations/") + GetParam().catalogue + ".po";
    const std::string englishTexts = "../Lumeric.pot"; // the build leaves it above the programs
    // msgcmp fails if the catalogue lacks a text of the template. With -N it does not look for
    // similar texts instead.
    const std::string failure = failureOf("msgcmp -N '" + catalogue + "' " + englishTexts);
    EXPECT_TRUE(failure.empty()) << failure << "Run ./build.sh translations and fill in what is missing.";
}

TEST_P(Catalogue, KeepsArgumentsAndSeparators) {
    const std::vector<std::u16string> originals = textsOf(LanguageModule(english)), texts = textsOf(language);
    // Texts are paired by position, so with unequal counts the comparison would mean nothing and
    // could run past the end.
    ASSERT_EQ(texts.size(), originals.size());
    // A translation may have fewer mnemonics than the original, but not more.
    for (size_t i = 0; i < texts.size(); ++i)
        if (texts[i] != originals[i] && (skeletonOf(texts[i]) != skeletonOf(originals[i]) ||
                                         countMnemonics(texts[i]) > countMnemonics(originals[i])))
            ADD_FAILURE() << inQuotes(texts[i]) << " differs in form from " << inQuotes(originals[i]);
}

TEST_P(Catalogue, ServesTheTextsOfTheSources) {
    const char16_t* const unknown = u"Not in any catalogue";
    // Compares pointers and not letters: an unknown text must come back as the very one passed in.
    EXPECT_EQ(tr(unknown), unknown);

    // A copy, so that it can still be compared once the resources are exchanged.
    const std::u16string expected = language.strings().at(translationId(u"Cancel", u""));
    const char16_t* const text = tr(u"Cancel");
    // Takes the language away. The pointer fetched before must still read as the translation,
    // while a new call gives the words of the source.
    exchangeTemplateResources(nullptr);
    EXPECT_EQ(text, expected);
    EXPECT_EQ(std::u16string(tr(u"Cancel")), u"Cancel");
}

TEST_P(Menus, HaveDistinctMnemonics) {
    for (const auto& [id, menu] : language.menus())
        if (id != IDR_IVC_CONTEXTMENU) // never shown: a stock of texts from which menus are put together
            checkMnemonics("menu " + std::to_string(id), menu.items);
}

INSTANTIATE_TEST_SUITE_P(, Catalogue, testing::ValuesIn(translations.begin(), translations.end()),
                         testing::PrintToStringParamName());
INSTANTIATE_TEST_SUITE_P(, Menus, testing::ValuesIn(UI_LANGUAGES), testing::PrintToStringParamName());
