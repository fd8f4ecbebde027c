// Listed names that a pen hides from both readings, though a person still makes them out.
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/engine/redaction/NameWords.h"

using namespace store;

namespace engine {
namespace {

std::vector<ReadWord> surelyReadWords(const PageText& text) {
    const PageTree tree(text);
    std::vector<ReadWord> read;
    for (const PageWord& word : wordsOf(tree)) {
        if (!isSurelyRead(word.letters) || word.has(LETTER_REDACTED))
            continue;
        read.emplace_back();
        // Signs and places grow together, so that an index means the same letter in both; a letter
        // without a place is left out of both.
        for (const LLELetter& letter : word.letters)
            if (letter.hasPlace()) {
                read.back().signs += letter.unit;
                read.back().places.push_back(letter.place);
            }
    }
    return read;
}

} // namespace
} // namespace engine

// Without names the && stops before the text is read at all. Otherwise only the surely read words
// go on to the comparison with the print.
bool LLEHasNameUnderPen(const std::vector<std::u16string>& names, const PageText& text,
                        const PennedPrint& print, const std::function<bool()>& goesOn) {
    return !names.empty() && KernelHasNameUnderPen(print, engine::surelyReadWords(text), names, goesOn);
}
