/*
 * Walks the page's nodes as they were and as they are, side by side, and shortens the names of
 * fields beside a changed label. wordsOf() notes which words of the label were redacted just now,
 * nameWithout() takes those out of a name that matches, and withNamesRedacted() copies the nodes
 * above a change. Both trees must have the same shape, because children and letters are paired by
 * index. The editor is asked for a change only if a name really differs.
 */
#include "toolkit/engine/redaction/FieldNames.h"

#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/engine/tree/Words.h"

#include <algorithm>
#include <functional>
#include <utility>

using namespace store;

namespace engine {

namespace {

struct LabelWord {
    std::u16string text;
    bool isRedacted = false, wasRedacted = false; // with any of its letters
};

std::vector<LabelWord> wordsOf(const TextNode& before, const TextNode& after) {
    std::vector<LabelWord> words;
    bool continues = false;
    // Text and old flags come from the former letters, new flags from the present ones at the same
    // index. The label's first paragraph alone is read.
    const auto &letters = before.paragraphs.front()->letters, &left = after.paragraphs.front()->letters;
    for (size_t i = 0; i < letters.size(); ++i) {
        const char16_t unit = letters[i].unit;
        // exchange() hands back the former state while storing the new one, so this is true at the
        // first letter of a word.
        if (!std::exchange(continues, !isSpace(unit)) && continues)
            words.push_back({});
        if (!continues)
            continue;
        words.back().text += unit;
        words.back().isRedacted |= (left[i].flags & LETTER_REDACTED) != 0;
        words.back().wasRedacted |= (letters[i].flags & LETTER_REDACTED) != 0;
    }
    std::erase_if(words, std::mem_fn(&LabelWord::wasRedacted)); // the name has lost them already
    return words;
}

// The name without the label's redacted words, if it is that label's text. The label may have been corrected
// since; then at least the words that stay are the same.
CString nameWithout(const CString& name, const std::vector<LabelWord>& label) {
    const std::u16string_view text(name.GetString(), size_t(name.GetLength()));
    std::vector<std::u16string> words;
    for (size_t start = 0, end; (start = text.find_first_not_of(u' ', start)) != text.npos; start = end) {
        end = std::min(text.find(u' ', start), text.size());
        words.emplace_back(text.substr(start, end - start));
    }
    const auto isSameWord = [](const std::u16string& one, const LabelWord& other) {
        return CString(one.c_str()) == CString(other.text.c_str()).TrimRight(u": ");
    };
    // The name "Account Smith" becomes "Account" if the label is "Account: Smith" with its second
    // word redacted. At least one equal word is asked for, or a wholly redacted label would match
    // whatever name has as many words.
    bool isLabel = words.size() == label.size(), hasSameWord = false;
    CString left;
    for (size_t i = 0; isLabel && i < words.size(); ++i) {
        const bool isSame = isSameWord(words[i], label[i]);
        hasSameWord |= isSame;
        isLabel = isSame || label[i].isRedacted;
        if (!label[i].isRedacted)
            left += (left.IsEmpty() ? u"" : u" ") + CString(words[i].c_str());
    }
    return isLabel && hasSameWord ? left : name;
}

// `before` is the same node with the labels' former letters.
NodeRef withNamesRedacted(const NodeRef& before, const NodeRef& after) {
    if (before == after || before->kind == LayoutKind::TextBox)
        return after;
    TextNode copy = *after;
    for (size_t i = 0; i < copy.children.size(); ++i) {
        const TextNode& label = *before->children[i];
        copy.children[i] = withNamesRedacted(before->children[i], copy.children[i]);
        // Compared in `after` and not in `copy`, where the call above or a renaming may have
        // replaced the node.
        if (label.field != FormKind::Text || before->children[i] == after->children[i] ||
            label.paragraphs.empty())
            continue;
        const std::vector<LabelWord> words = wordsOf(label, *after->children[i]);
        for (NodeRef& field : copy.children)
            if (const CString name = nameWithout(field->formData.text, words); name != field->formData.text)
                field = changed(*field, [&](TextNode& renamed) { renamed.formData.text = name; });
    }
    // Handing back the same node when no child was replaced keeps unchanged branches shared and
    // lets isSame() below find no difference.
    return copy.children == after->children ? after : std::make_shared<TextNode>(std::move(copy));
}

} // namespace

void redactFieldNames(PageEditor& editor, const PageText& before) {
    PageText renamed = editor.tree().text();
    const auto former = before.parts();
    // These point into `renamed`, so the assignment below changes it.
    const auto parts = renamed.parts();
    for (size_t i = 0; i < parts.size(); ++i)
        if (*parts[i])
            *parts[i] = withNamesRedacted(*former[i], *parts[i]);
    const auto isSame = [&](const PageText& page) {
        return page.body == renamed.body && page.header == renamed.header && page.footer == renamed.footer;
    };
    if (!isSame(editor.tree().text()))
        editor.changePage([&](PageText& page) { page = renamed; });
}

} // namespace engine
