/*
 * Turns the bytes of a document into a tree of items by recursive descent, and looks things up in
 * that tree. `group` reads one byte at a time, calls itself for a nested brace and `escape` for a
 * backslash, and joins the results with `add`. Input is consumed from the front of `rest` through
 * `take`, whose check makes a document that ends too early fail. The queries on an item look at
 * its direct items, while `characters` also goes down into groups.
 */
#include "toolkit/engine/formats/RichTextSyntax.h"

#include "platform/core/Unicode.h"
#include "toolkit/engine/formats/Damaged.h"
#include "toolkit/engine/formats/RichTextWords.h"

#include <algorithm>
#include <charconv>
#include <utility>

namespace engine::rtf {

namespace {

// Bounds the recursion of `group`, and so the use of the stack: 200 levels pass, one more is
// refused.
constexpr int deepestGroup = 200;
constexpr int mostItems = 4'000'000;
constexpr int64_t largestParameter = INT32_MAX;

bool isLetter(char byte) { return (byte >= 'a' && byte <= 'z') || (byte >= 'A' && byte <= 'Z'); }
bool isDigit(char byte) { return byte >= '0' && byte <= '9'; }

class Parser {
public:
    explicit Parser(std::string_view bytes) : rest(bytes) {}

    // Takes just the brace, so that `rtf` becomes the first word and thus the name of the
    // outermost group. Bytes behind its closing brace stay unread.
    Item document() {
        checkInput(rest.starts_with("{\\rtf"));
        take();
        return group(0, 1);
    }

private:
    // `substitutes`: how many characters follow a Unicode character for readers that don't know it.
    Item group(int depth, int substitutes) {
        checkInput(depth < deepestGroup);
        Item own{Item::Kind::Group};
        int toDrop = 0;
        for (char byte = take(); byte != '}'; byte = take()) {
            if (byte == '\r' || byte == '\n')
                continue;
            if (byte == '{') {
                toDrop = 0;
                add(own, group(depth + 1, substitutes));
                continue;
            }
            Item item = byte == '\\' ? escape() : Item{Item::Kind::Bytes, {byte}};
            if (toDrop > 0) {
                --toDrop;
            } else if (item.isWord() && item.text == "u") {
                // Units from 0x8000 up may be written as negative numbers; the cast wraps them, so
                // -10179 becomes 0xD83D.
                add(own, {Item::Kind::Character, {}, uint16_t(item.value())});
                toDrop = substitutes;
            } else if (item.isWord() && item.text == "uc") {
                substitutes = item.value();
            } else if (item.isWord() && item.text == "*") {
                // The star is not kept as an item, so the word behind it still names the group.
                own.starred |= own.items.empty();
            } else {
                add(own, std::move(item));
            }
        }
        if (!own.items.empty() && own.items.front().isWord())
            own.text = own.items.front().text;
        return own;
    }

    // Bytes in succession are one item: a character may take several.
    void add(Item& group, Item item) {
        if (item.kind == Item::Kind::Bytes && !group.items.empty() && group.items.back().kind == item.kind) {
            group.items.back().text += item.text;
            return;
        }
        checkInput(++itemCount <= mostItems);
        group.items.push_back(std::move(item));
    }

    Item escape() {
        const char first = take();
        if (first == '\'')
            return {Item::Kind::Bytes, {hexadecimalByte()}};
        if (first == '\\' || first == '{' || first == '}') // may be the second byte of a character
            return {Item::Kind::Bytes, {first}};
        if (first == '\r' || first == '\n')
            return {Item::Kind::Word, "par"};

        Item word{Item::Kind::Word, {first}};
        if (isLetter(first)) {
            word.text += takeWhile(isLetter);
            word.parameter = parameter();
            if (rest.starts_with(' '))
                take();
        }
        // The bytes are taken whole, because braces and backslashes among them are no syntax. A
        // negative length becomes a huge size, which `take` refuses.
        if (word.text == "bin")
            return {Item::Kind::Binary, std::string(take(size_t(word.value())))};
        if (const auto unit = valueOf(characters, word.text))
            return {Item::Kind::Character, {}, *unit};
        return word;
    }

    std::optional<int> parameter() {
        const bool negative = rest.size() > 1 && rest[0] == '-' && isDigit(rest[1]);
        take(negative);
        const std::string_view digits = takeWhile(isDigit);
        if (digits.empty())
            return std::nullopt;
        // Cut at every digit, so that a long run of digits can't overflow; the result fits an int
        // with either sign.
        int64_t amount = 0;
        for (const char digit : digits)
            amount = std::min(amount * 10 + (digit - '0'), largestParameter);
        return int(negative ? -amount : amount);
    }

    char hexadecimalByte() {
        const std::string_view digits = take(2);
        uint8_t byte = 0;
        checkInput(std::from_chars(digits.data(), digits.data() + 2, byte, 16).ptr == digits.data() + 2);
        return char(byte);
    }

    char take() { return take(1).front(); }
    std::string_view take(size_t count) {
        checkInput(count <= rest.size());
        return std::exchange(rest, rest.substr(count)).substr(0, count);
    }
    std::string_view takeWhile(bool (*belongs)(char)) {
        return take(size_t(std::ranges::find_if_not(rest, belongs) - rest.begin()));
    }

    std::string_view rest;
    int itemCount = 0;
};

// Bytes that the code page doesn't know are read as Western ones.
std::u16string decoded(std::string_view bytes, int codePage) {
    if (codePage != westernCodePage && std::ranges::any_of(bytes, [](char byte) { return byte & 0x80; }))
        if (auto text = platform::decodeText(bytes, ("windows-" + std::to_string(codePage)).c_str()))
            return std::move(*text);
    return platform::widen(bytes, westernCodePage);
}

} // namespace

const Item* Item::word(std::string_view name) const {
    const auto found =
        std::ranges::find_if(items, [&](const Item& item) { return item.isWord() && item.text == name; });
    return found == items.end() ? nullptr : &*found;
}

// The preset stands in for a word that is absent; a word without a parameter gives 0.
int Item::valueOf(std::string_view name, int preset) const {
    const Item* found = word(name);
    return found ? found->value() : preset;
}

std::vector<const Item*> Item::groups(std::string_view name) const {
    std::vector<const Item*> found;
    for (const Item& item : items)
        if (item.isGroup() && item.text == name)
            found.push_back(&item);
    return found;
}

// Words and binary data have no items and give nothing. The star is looked at in nested groups
// alone, so a starred group gives its text when it is asked itself.
std::u16string Item::characters(int codePage) const {
    if (kind == Kind::Bytes)
        return decoded(text, codePage);
    if (kind == Kind::Character)
        return {char16_t(value())};
    std::u16string all;
    for (const Item& item : items)
        if (!item.starred)
            all += item.characters(codePage);
    return all;
}

Item parse(std::string_view bytes) { return Parser(bytes).document(); }

} // namespace engine::rtf
