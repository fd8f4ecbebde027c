// Places of which reading wasn't sure, and which hold no name that must go: they are too narrow for one, or
// another word stands there once it is read again.
#include "platform/core/Unicode.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/proofing/Spelling.h"
#include "toolkit/engine/proofing/WordList.h"
#include "toolkit/engine/redaction/NameWords.h"
#include "toolkit/kernel/WordReader.h"

#include <algorithm>

using namespace store;

namespace engine {
namespace {

constexpr size_t fewestLetters = 3; // of a name's word: of "J. de Witt" the last one tells

class WordsInDoubt {
public:
    WordsInDoubt(const std::vector<std::u16string>& names, const PageText& text, const Picture& picture,
                 const std::vector<std::string>& languages)
        : dictionaries(LLELanguagesOf(text)), reader(picture, languages) {
        for (const std::u16string& name : names) {
            size_t own = name.size();
            for (std::u16string& part : partsOf(name)) {
                if (part.size() >= fewestLetters)
                    own = std::min(own, part.size());
                parts.push_back(std::move(part));
            }
            shortest = std::min(shortest, own);
        }
    }

    // Even slim letters are wider than 2/5 of their height, with the blank beside them.
    bool haveRoomAt(const RECT& place, int letterHeight) const {
        return 5 * widthOf(place) >= 2 * int(shortest) * letterHeight;
    }

    // Recognition may be sure of a wrong word, but hardly in two sizes.
    RECT otherWordAt(const RECT& place, const RECT& around, const std::function<bool()>& goesOn) {
        std::vector<std::u16string> readings;
        for (int larger = 2; larger <= 4 && goesOn(); ++larger) {
            const auto& [text, bounds] = wordAt(place, reader.wordsAt(around, larger));
            if (std::ranges::count(readings, text) > 0 && isOther(text))
                return bounds;
            readings.push_back(text);
        }
        return {};
    }

private:
    // The one that covers it.
    static KernelWordReader::Word wordAt(const RECT& place,
                                         const std::vector<KernelWordReader::Word>& words) {
        for (const KernelWordReader::Word& word : words)
            if (3 * widthOf(platform::common(word.place, place)) > 2 * widthOf(place))
                return {LLEFoldForRedaction(WordParts(word.text).core), word.place};
        return {};
    }
    bool isOther(const std::u16string& word) const {
        const auto hasPiece = [&](const std::u16string& part) {
            return word.size() > fewestLetters ? isPieceOf(part, word) : part.find(word) != part.npos;
        };
        return word.size() > 1 && std::ranges::none_of(parts, hasPiece) &&
               (std::ranges::any_of(word, platform::isDigit) || dictionaries.isListed(word, LANGUAGE_NONE));
    }

    std::vector<std::u16string> parts;
    size_t shortest = std::u16string::npos;
    const WordList dictionaries;
    KernelWordReader reader;
};

} // namespace
} // namespace engine

LLEOtherWordAt LLEFindOtherWordsAgain(const std::vector<std::u16string>& names, const PageText& text,
                                      const Picture& picture, const std::vector<std::string>& languages,
                                      const std::function<bool()>& goesOn) {
    if (names.empty())
        return [](const RECT&, const RECT&) { return RECT{}; };
    const auto words = std::make_shared<engine::WordsInDoubt>(names, text, picture, languages);
    return [words, goesOn](const RECT& place, const RECT& around) {
        return words->haveRoomAt(around, engine::heightOf(place)) ? words->otherWordAt(place, around, goesOn)
                                                                  : around;
    };
}
