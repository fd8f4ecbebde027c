// The syntax of rich text: groups of control words and text. Escapes are resolved here, and the substitutes
// that follow a Unicode character are dropped; what the words mean is the reader's concern.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine::rtf {

struct Item {
    enum class Kind {
        Word,      // `text` is its name
        Bytes,     // `text`, in the code page of the current font
        Character, // `parameter` is a UTF-16 unit
        Binary,    // `text`
        Group      // `items`; `text` is the name of its first word
    };
    Kind kind;
    std::string text;
    std::optional<int> parameter;
    std::vector<Item> items;
    bool starred = false; // a group that readers skip unless they know it

    bool isWord() const { return kind == Kind::Word; }
    bool isGroup() const { return kind == Kind::Group; }
    int value() const { return parameter.value_or(0); }
    bool isOn() const { return parameter != 0; } // of a word that switches something

    // Among the items of a group: the first word, or the groups, of that name.
    const Item* word(std::string_view name) const;
    int valueOf(std::string_view name, int preset = 0) const;
    std::vector<const Item*> groups(std::string_view name) const;
    // The characters of a text item, or of a group with its unstarred groups.
    std::u16string characters(int codePage) const;
};

// The outermost group. Throws Damaged when braces don't match, an escape is cut short or a limit is passed.
Item parse(std::string_view bytes);

} // namespace engine::rtf
