/*
 * Keeps one entry for each paragraph of the page, in the order of the tree, with its suspect words
 * and whether its marks have been renewed. After an edit, `follow` must bring the entries into
 * step before they are counted or searched, because they are matched to the tree by index.
 * Suspects are looked up only when first asked for.
 */
#include "toolkit/engine/proofing/SuspectIndex.h"

#include "toolkit/engine/proofing/PageWord.h"

#include <algorithm>
#include <unordered_map>

namespace engine {

const std::vector<LLERange>& SuspectIndex::Entry::suspects() {
    // An empty optional means not yet looked at; an empty list means that there are no suspects.
    // The ranges count from the paragraph's start, so they stay valid when text before it grows or
    // shrinks.
    if (!found) {
        const Letters letters = paragraph->letters;
        found = wordsOf(letters, WordKind::Recognised);
        std::erase_if(*found, [&](LLERange word) { return suspectKinds(lettersOf(letters, word)) == 0; });
    }
    return *found;
}

void SuspectIndex::reset(const PageTree& tree) {
    root = tree.root();
    entries.clear();
    for (const ParagraphPlace& place : tree.paragraphs())
        entries.push_back({place.shared()});
}

void SuspectIndex::follow(const PageTree& tree) {
    if (root == tree.root())
        return;
    root = tree.root();
    const std::vector<ParagraphPlace>& places = tree.paragraphs();

    // Most edits leave all before and behind one spot alone; only what lies between has to be matched.
    size_t first = 0, oldEnd = entries.size(), newEnd = places.size();
    // If the third of five paragraphs was edited, `first` stops at 2 and both ends at 3, so one
    // entry is matched anew.
    while (first < oldEnd && first < newEnd && entries[first].paragraph.get() == places[first].paragraph)
        ++first;
    while (first < oldEnd && first < newEnd &&
           entries[oldEnd - 1].paragraph.get() == places[newEnd - 1].paragraph)
        --oldEnd, --newEnd;

    std::unordered_map<const store::Paragraph*, Entry> former;
    for (size_t i = first; i < oldEnd; ++i) {
        const store::Paragraph* const address = entries[i].paragraph.get();
        former.emplace(address, std::move(entries[i]));
    }
    // Resizes the middle so that the entries behind it line up with their paragraphs again. With
    // one paragraph split in two, one empty entry is inserted.
    const auto gap = entries.begin() + ptrdiff_t(std::min(oldEnd, newEnd));
    if (oldEnd > newEnd)
        entries.erase(gap, gap + ptrdiff_t(oldEnd - newEnd));
    else
        entries.insert(gap, newEnd - oldEnd, Entry());
    for (size_t i = first; i < newEnd; ++i) {
        const auto known = former.find(places[i].paragraph);
        // A paragraph that only moved keeps its suspects and its checked state. The entry is
        // copied, so a paragraph found in two places gets it both times.
        entries[i] = known != former.end() ? known->second : Entry{places[i].shared()};
    }
}

int SuspectIndex::count() {
    size_t sum = 0;
    for (Entry& entry : entries)
        sum += entry.suspects().size();
    return int(sum);
}

std::optional<LLERange> SuspectIndex::firstFrom(const PageTree& tree, int position) {
    for (size_t i = size_t(tree.paragraphIndexAt(position)); i < entries.size(); ++i) {
        const int start = tree.paragraphs()[i].start;
        // A word that begins before the position is passed over, even if it reaches beyond: from
        // 12, a word at 10 to 15 is not found.
        for (const LLERange word : entries[i].suspects())
            if (start + word.start >= position)
                return LLERange{start + word.start, start + word.end};
    }
    return std::nullopt;
}

void SuspectIndex::forgetSuspects() {
    // The checked state stays, as only the choice of suspects is out of date.
    for (Entry& entry : entries)
        entry.found.reset();
}

// False for a page without paragraphs.
bool SuspectIndex::hasUnchecked() const { return !std::ranges::all_of(entries, &Entry::isChecked); }

void SuspectIndex::uncheckAll() {
    for (Entry& entry : entries)
        entry.isChecked = false;
}

} // namespace engine
