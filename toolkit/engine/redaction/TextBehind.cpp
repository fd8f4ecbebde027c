// Text that isn't among the letters of a page, but leaves the program with them: addresses of links, and the
// names and entries of form fields.
#include "platform/core/Text.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/tree/PageEditor.h"
#include "toolkit/engine/tree/Words.h"

#include <algorithm>
#include <map>
#include <numeric>

using namespace store;
using namespace engine;

namespace {

// "Howard%20Lindqvist"
std::u16string withoutEscapes(const std::u16string& address) {
    const auto digit = [](char unit) {
        return std::string_view("0123456789ABCDEF").find(char(toupper(unit)));
    };
    // An escape stands for a byte, not for a letter, and a letter may take several: "%C3%A9" is
    // one "é". So the bytes are put together first and read as UTF-8 at the end.
    const std::string bytes = platform::toUtf8(address);
    std::string plain;
    for (size_t i = 0; i < bytes.size(); ++i) {
        // A "%" without two hexadecimal digits behind it stays as it is, as in "100%". The casts
        // are needed because isxdigit takes no negative values.
        const bool isEscape = bytes[i] == '%' && i + 2 < bytes.size() && isxdigit(BYTE(bytes[i + 1])) &&
                              isxdigit(BYTE(bytes[i + 2]));
        // For "%20" this gives 2 * 16 + 0 = 32, the blank. The next line then skips the two
        // digits.
        plain += isEscape ? char(digit(bytes[i + 1]) * 16 + digit(bytes[i + 2])) : bytes[i];
        i += isEscape ? 2 : 0;
    }
    return platform::fromUtf8(plain);
}

std::vector<std::u16string> wordsOf(const std::u16string& text) {
    // The last word is the one being written. In "Lindqvist, Howard" the comma closes the first
    // word, and the blank adds nothing, as the new one is still empty. An empty one may remain at
    // the end and is erased.
    std::vector<std::u16string> words(1);
    for (const char16_t unit : LLEFoldForRedaction(text))
        if (isWordLetter(unit))
            words.back() += unit;
        else if (!words.back().empty())
            words.emplace_back();
    std::erase(words, u"");
    return words;
}

std::u16string joined(const std::vector<std::u16string>& words) {
    return std::accumulate(words.begin(), words.end(), std::u16string());
}

// Holds the wanted texts with their words split beforehand, as each link and field on the page is
// compared with all of them.
class Secrets {
public:
    Secrets(const std::vector<std::u16string>& texts, DWORD findFlags) : findFlags(findFlags) {
        for (const std::u16string& text : texts)
            secrets.push_back({text, wordsOf(text)});
    }

    // Null without one.
    const std::u16string* in(const CString& hidden) const {
        if (hidden.IsEmpty())
            return nullptr;
        const std::u16string text = withoutEscapes(std::u16string(hidden.view()));
        // With blanks for its other signs, "howard-lindqvist" can be found by a search for "Howard
        // Lindqvist".
        std::u16string parts = text;
        std::ranges::replace_if(
            parts, [](char16_t unit) { return !isWordLetter(unit); }, u' ');
        const std::u16string letters = joined(wordsOf(text));
        const LLETextSearch whole(text, findFlags), inParts(parts, findFlags);
        // The first wanted text that fits is reported, even if others fit as well. The pointer
        // returned leads into `secrets` and lives as long as this object.
        const auto found = std::ranges::find_if(secrets, [&](const Secret& secret) {
            return whole.has(secret.text) || inParts.has(secret.text) || hasParts(letters, secret.words);
        });
        return found == secrets.end() ? nullptr : &found->text;
    }

private:
    // Addresses join the parts of a name, and begin with any of them: "lindqvisthoward".
    static bool hasParts(const std::u16string& letters, std::vector<std::u16string> words) {
        // Each word gets one turn at the front: three words a, b, c are tried as "abc", "bca" and
        // "cab". A single word is left out, since among joined letters a short name would turn up
        // inside other words.
        for (size_t turns = words.size(); words.size() > 1 && turns > 0; --turns) {
            if (letters.find(joined(words)) != letters.npos)
                return true;
            std::rotate(words.begin(), words.begin() + 1, words.end());
        }
        return false;
    }

    struct Secret {
        std::u16string text;
        std::vector<std::u16string> words;
    };
    std::vector<Secret> secrets;
    const DWORD findFlags;
};

// The runs of letters that share a link.
std::map<int, std::vector<LLERange>> linksOn(const PageTree& tree) {
    std::map<int, std::vector<LLERange>> links;
    for (const ParagraphPlace& place : tree.paragraphs())
        for (int position = place.start; position < place.end(); ++position)
            if (const int link = place.paragraph->letters[size_t(position - place.start)].link) {
                std::vector<LLERange>& runs = links[link];
                // A run goes on as long as the positions follow each other. Letters 4, 5, 6 and 9
                // with the same link give the runs 4 to 7 and 9 to 10, ends not included.
                if (runs.empty() || runs.back().end != position)
                    runs.push_back({position, position});
                runs.back().end = position + 1;
            }
    return links;
}

} // namespace

std::vector<LLETextBehind> LLEFindTextBehind(const PageText& text, const std::vector<std::u16string>& wanted,
                                             DWORD findFlags) {
    const Secrets secrets(wanted, findFlags);
    const PageTree tree(text);
    std::vector<LLETextBehind> found;
    const auto lookAt = [&](const CString& hidden) {
        if (const std::u16string* secret = secrets.in(hidden))
            found.push_back({std::u16string(hidden.view()), *secret});
    };
    // An address is looked at once, however many runs share it.
    for (const auto& [link, runs] : linksOn(tree))
        lookAt(LLELinkOf(link));
    // Name and entry are looked at separately, so one field may be reported twice.
    for (const NodePlace& place : tree.nodes()) {
        lookAt(place.node->formData.text);
        lookAt(place.node->inputLine.text);
    }
    return found;
}

TextRef LLEWithoutTextBehind(const TextRef& text, const std::vector<std::u16string>& wanted,
                             DWORD findFlags) {
    const Secrets secrets(wanted, findFlags);
    // Links and fields are looked up in this tree while the changes go to the editor, which hands
    // out the result at the end.
    const PageTree before(text);
    NodeIds ids;
    PageEditor editor(before, ids);
    // The same test as in LLEFindTextBehind, so what that reports is what goes here. The letters
    // stay and lose their link.
    for (const auto& [link, runs] : linksOn(before))
        if (secrets.in(LLELinkOf(link)))
            for (const LLERange run : runs)
                editor.changeLetters(run, [](LLELetter& letter) { letter.link = 0; });
    for (const NodePlace& place : before.nodes()) {
        const bool hasName = secrets.in(place.node->formData.text),
                   hasEntry = secrets.in(place.node->inputLine.text);
        if (hasName || hasEntry)
            editor.changeNode(place.node->id, [&](TextNode& field) {
                // Each half is emptied as a whole, not just its text, and a half without a secret
                // is kept.
                if (hasName)
                    field.formData = {};
                if (hasEntry)
                    field.inputLine = {};
            });
    }
    return editor.tree().root();
}
