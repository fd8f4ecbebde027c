// A name of which recognition has misread a part, told by its other words, which stand beside that.
#pragma once

#include "toolkit/engine/redaction/BareText.h"

#include <functional>

namespace engine {

class MisreadName {
public:
    MisreadName(const BareText& name, const PageTree& tree, const BareText& page,
                std::function<bool(LLERange word)> isKnown);

    // Whether these letters of the page may be the name. Other people have the same surname, or nearly the
    // same first name, so that a letter counts as misread only where something speaks for it.
    bool isReadAs(std::u16string_view passage) const;

private:
    struct Word {
        size_t start, end;
        size_t size() const { return end - start; }
    };
    static Word wordAt(const BareText& text, size_t i);
    static std::u16string_view lettersOf(const BareText& text, Word word);

    bool hasOuterWord(std::u16string_view passage) const;
    bool isKnownWord(Word word) const;
    bool isInDoubt(size_t i) const;
    bool isBeforeSign(size_t i) const;
    bool isBesideTear(size_t i, size_t ofName) const;
    bool isParticle(size_t i, size_t ofName) const;

    const BareText& name;
    const PageTree& tree;
    const BareText& page;
    const std::function<bool(LLERange)> isKnown;
    const Word first, last; // of the name
};

} // namespace engine
