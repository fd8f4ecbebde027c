// What a text needs between recognition and the store: the languages and the marks of its words.
#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/engine/proofing/WordList.h"

#include <algorithm>

namespace engine {
namespace {

// Gives the words of a text their languages and marks those that no dictionary lists. One checker
// serves a whole text, because `languages` is reordered at each paragraph and the next one starts
// from that order.
class WordChecker {
public:
    WordChecker(int sid, std::vector<int> chosen)
        : words(wordListOf(sid, std::move(chosen))), languages(words.defaultLanguages()) {}

    // The copied node still shares its children and paragraphs with `node`. Each reference is
    // therefore replaced by a checked copy, and the original stays as it was.
    store::NodeRef checked(const store::TextNode& node) {
        const auto copy = std::make_shared<store::TextNode>(node);
        for (store::NodeRef& child : copy->children)
            child = checked(*child);
        for (store::ParagraphRef& paragraph : copy->paragraphs)
            paragraph = checked(*paragraph);
        return copy;
    }

private:
    store::ParagraphRef checked(const store::Paragraph& paragraph) {
        const auto copy = std::make_shared<store::Paragraph>(paragraph);
        const std::span letters(copy->letters);
        const std::vector<LLERange> ranges = wordsOf(letters, WordKind::Recognised);
        // Has to come before the loop, which gives a word the first language in the list that
        // knows it. A word listed in two languages thus goes to the paragraph's main one.
        putMainLanguageFirst(letters, ranges);
        for (const LLERange range : ranges) {
            const auto wordLetters = letters.subspan(size_t(range.start), size_t(range.length()));
            const PageWord word{range, wordLetters};
            const auto knows = [&](int language) { return !word.isUnknown(words, language); };
            if (const auto found = std::ranges::find_if(languages, knows); found != languages.end())
                giveLanguage(wordLetters, *found);
            // Asked again, because letters that already had a language kept it, and that language
            // may not be the one found above.
            if (word.isUnknown(words, word.language()))
                for (LLELetter& letter : wordLetters)
                    letter.flags |= LETTER_UNKNOWNWORD;
        }
        // Reaches what still has no language: the letters between words and the words that no
        // dictionary knows. Before the loop it would leave the words nothing to choose.
        if (!languages.empty())
            giveLanguage(letters, languages.front());
        return copy;
    }

    // The one whose dictionary lists most of the words; among equals that of the paragraph before.
    void putMainLanguageFirst(Letters letters, const std::vector<LLERange>& ranges) {
        if (languages.size() < 2)
            return;
        // `max_element` returns the first of equals, so with 4, 7 and 7 listed words the second
        // language wins.
        const auto main = std::ranges::max_element(languages, {}, [&](int language) {
            return std::ranges::count_if(ranges, [&](LLERange range) {
                return words.isListed(PageWord{range, lettersOf(letters, range)}.key(), language);
            });
        });
        // Moves only the winner: A, B, C with C as main becomes C, A, B.
        std::rotate(languages.begin(), main, main + 1);
    }

    // Letters that have a language keep it.
    static void giveLanguage(std::span<LLELetter> letters, int language) {
        for (LLELetter& letter : letters) {
            if (LLEFormatOf(letter.format).character.language != LLE_NO_LANGUAGE)
                continue;
            // A letter holds only the number of its format, so a changed copy is made and its
            // number stored.
            LLELetterFormat format = LLEFormatOf(letter.format);
            format.character.language = language;
            letter.format = LLEFormatNumber(format);
        }
    }

    // Must stay declared before `languages`, whose initialiser reads it.
    const WordList words;
    std::vector<int> languages;
};

} // namespace
} // namespace engine

store::TextRef LLECheckReadText(const store::PageText& text, int sid, std::vector<int> languages) {
    engine::WordChecker checker(sid, std::move(languages));
    const auto checked = std::make_shared<store::PageText>(text);
    // The parts point into the copy, so assigning to them leaves `text` alone. Absent parts are
    // skipped.
    for (store::NodeRef* part : checked->parts())
        if (*part)
            *part = checker.checked(**part);
    return checked;
}

std::vector<int> LLELanguagesOf(const store::PageText& text) {
    std::vector<int> languages;
    // Languages come in the order of their first letter, each once, and only if the kernel finds
    // them.
    for (const LLELetter& letter : LLEGetLetters(text))
        if (const int language = LLEFormatOf(letter.format).character.language;
            KernelFindLanguage(language) && std::ranges::find(languages, language) == languages.end())
            languages.push_back(language);
    return languages;
}
