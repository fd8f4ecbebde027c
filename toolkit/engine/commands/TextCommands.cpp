// Typing, deleting and replacing letters; marks and links.
#include "toolkit/engine/commands/Commands.h"

#include "toolkit/engine/commands/CellPaster.h"
#include "toolkit/engine/editing/Context.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/engine/tree/Preparation.h"
#include "toolkit/engine/tree/Words.h"

#include <algorithm>

namespace engine {

namespace {

// Takes away the pictures, lines and tables within selected text; returns the range of the letters that are
// left. Text that comes instead of nothing but tables gets a box in their place, so that it joins no
// neighbour; so does text that may yet come where the neighbours are hidden.
LLERange eraseElements(Change& change, const Selection& selection, bool forText) {
    // Ids are collected before anything is removed, because the places point into the tree that
    // the removal changes. Elements in hidden zones are spared.
    std::vector<_LS_OBJID> ids;
    for (const NodePlace* place : selection.elements(change.tree()))
        if (!change.hiddenZones.contains(place->zone))
            ids.push_back(place->node->id);
    const auto isErased = [&](const ParagraphPlace& place) {
        return place.table && std::ranges::find(ids, place.table->id) != ids.end();
    };
    const std::span<const ParagraphPlace> touched = change.tree().paragraphsIn(selection.range);
    const int length = change.tree().length();
    // The first table is turned into an empty text box with the same id, bounds and zone, and is
    // taken off the list of nodes to remove. Any further tables are removed.
    if ((forText || !change.hiddenZones.empty()) && std::ranges::all_of(touched, isErased)) {
        const store::TextNode& table = *touched.front().table;
        std::erase(ids, table.id);
        // `place` and `zone` are captured by value, since `table` refers to the very node that is
        // overwritten.
        change.changeNode(table.id, [place = table.shape, zone = table.zone](store::TextNode& node) {
            node = *newNode(node.id, store::LayoutKind::TextBox, place);
            node.zone = zone;
        });
    }
    for (const _LS_OBJID id : ids)
        change.removeNode(id);
    if (!ids.empty())
        keepPlaceForCaret(change);
    // The end moves back by the number of letters that went with the elements. A selection from 10
    // to 50 that loses 15 of them becomes 10 to 35.
    return change.tree().clamped(
        {selection.range.start, selection.range.end - (length - change.tree().length())});
}

// What typing replaces; selected cells are emptied first, and elements within selected text go.
LLERange rangeToReplace(Change& change, const Selection& selection, bool forText) {
    // Must be read before anything is erased. Together with the remaining range it becomes the
    // passage that typeOver finds through retypedAt and continues.
    const std::vector<LLELetter> replaced = selection.letters(change.tree());
    LLERange range;
    if (selection.type & LLE_SELECTION_CELLS)
        range.start = range.end = eraseSelected(change, selection, forText);
    else
        range = eraseElements(change, selection, forText);
    if (!replaced.empty())
        change.retyping = std::make_shared<Retyping>(Retyping{range, replaced});
    return range;
}

// A table that is cut out as a whole does not leave its empty cells, unless it is all that isn't hidden.
bool movesTable(const Session& session) {
    // Holds only during a cut or a move by dragging; a plain delete empties the cells and leaves
    // the table standing. The test for selected cells comes before selection.table() is used.
    const Selection& selection = session.selection();
    const int group = session.history.groupInProgress();
    return session.hiddenZones.empty() && selection.type & LLE_SELECTION_CELLS &&
           (group == LLC_CUT || group == LLC_DROPMOVE) &&
           std::ranges::all_of(selection.table(session.tree())->children,
                               [&](const store::NodeRef& cell) { return selection.cells.contains(*cell); });
}

// The link of what is typed next, if some of a link is being typed anew: it keeps as many words as it had.
int linkTypedAnew(const PageTree& tree, const Retyping& passage, std::u16string_view text) {
    // Three things must hold: all the replaced letters had one link, a neighbour of the passage
    // still has it, and the new text has no more blanks than the old.
    const std::vector<LLELetter>& replaced = passage.replaced;
    const int link = replaced.empty() ? 0 : replaced.front().link, position = passage.range.end;
    const bool isBeside = tree.letterAt(position - 1).link == link || tree.letterAt(position).link == link;
    if (!link || !isBeside || std::ranges::count(replaced, link, &LLELetter::link) < std::ssize(replaced))
        return 0;
    const auto isBlank = [](const LLELetter& letter) { return isSpace(letter.unit); };
    // If the old link text had one blank, "new name" is still linked. A second blank makes two,
    // and from there on the text is typed without the link.
    const auto blanks =
        std::ranges::count_if(tree.letters(passage.range), isBlank) + std::ranges::count_if(text, isSpace);
    return blanks <= std::ranges::count_if(replaced, isBlank) ? link : 0;
}

// Replaces `range` by `text`, which may be empty, and keeps track of the whole passage that is
// being retyped. Order matters: the model letter and the passage are read from the tree before the
// replacement.
void typeOver(Change& change, const Session& session, LLERange range, std::u16string_view text) {
    LLELetter model = modelLetter(change.tree(), range);
    model.format = session.typingFormat.value_or(model.format);
    const auto passage = std::make_shared<Retyping>(retypedAt(change, session, range));
    // Only pure insertion at the end of the passage can carry on its link, and only if the model
    // letter has none itself.
    if (!model.link && range == LLERange{passage->range.end, passage->range.end})
        model.link = linkTypedAnew(change.tree(), *passage, text);
    const int length = change.tree().length();
    const int end = change.replace(range, typedLetters(text, model));
    // Grows or shrinks by the net change: three letters replaced by one move the end back by two.
    passage->range.end += change.tree().length() - length;
    change.retakePlaces(passage->range, passage->replaced);
    // Stored so that the next keystroke, which is an edit of its own, can continue the same
    // passage.
    change.retyping = passage;
    change.placeCaret(end);
}

// Overtyping stops at the paragraph's end, and the two halves of a surrogate pair count as one letter.
LLERange overtyped(const PageTree& tree, int position, char16_t typed) {
    // A character outside the basic plane arrives as two units. The first has already overwritten
    // a letter, so the second is just inserted; otherwise one typed character would cost two
    // letters.
    const bool completesPair = (typed & 0xFC00) == 0xDC00;
    if (completesPair || position == tree.paragraphAt(position).end())
        return {position, position};
    return {position, position + 1 + tree.splitsPair(position + 1)};
}

// What Backspace or Delete takes at a caret: a letter, or all up to the next start of a word.
LLERange erasedAt(const Change& change, int position, bool forwards, bool wholeWord) {
    const PageTree& tree = change.tree();
    const ParagraphPlace& place = tree.paragraphAt(position);
    // Both directions are worked out, and the last line picks one. A surrogate pair is taken as a
    // whole, two units instead of one.
    LLERange both{position - 1 - tree.splitsPair(position - 1), position + 1 + tree.splitsPair(position + 1)};
    if (wholeWord) {
        // The bounds are those of the paragraph, but at least one position away from the caret, so
        // that at its edge the paragraph's end itself can be taken.
        both = {std::min(place.start, position - 1), std::max(place.end(), position + 1)};
        // Leaves the last word start before the caret and the first one behind it. In "one two
        // three" with the caret at 5, the starts 0, 4 and 8 give {4, 8}: Backspace takes 4 to 5,
        // Delete 5 to 8.
        for (const LLERange word : wordsOf(place.paragraph->letters, WordKind::Edited)) {
            const int start = place.start + word.start;
            both = {start < position ? start : both.start,
                    start > position ? std::min(start, both.end) : both.end};
        }
    }
    // Where the paragraph's end must stay, the range stops before it and may become empty; then
    // nothing is erased. The same goes for Backspace below.
    if (forwards && both.end > place.end() && !change.canDeleteEnd(place.end()))
        both.end = place.end();
    if (!forwards && both.start < place.start && !change.canDeleteEnd(place.start - 1))
        both.start = place.start;
    return forwards ? LLERange{position, both.end} : LLERange{both.start, position};
}

// Enter in an empty last item ends the list, and Backspace at an item's start first takes away its number.
bool leavesList(const PageTree& tree, int position, char16_t unit) {
    // Away from the start of the item both keys work as usual.
    const ParagraphPlace& place = tree.paragraphAt(position);
    if (place.paragraph->format.bullets.kind == LLE_LIST_NONE || position != place.start)
        return false;
    return unit == LLE_KEY_BACKSPACE ||
           (unit == LLE_KEY_ENTER && place.length() == 0 && tree.endsList(place));
}

// The letters that LLC_LETTERS and LLC_PROOF name by their first one and their count.
LLERange namedRange(Call& call) {
    // Takes two values from the call, so it has to run before the values that follow them are
    // read.
    const PageTree& tree = call.session.tree();
    const int start = tree.positionOf(call.record<LLEObject>());
    require(start >= 0);
    return {start, start + call.number(0, tree.length() - start)};
}

void changeSelectedLetters(Call& call, const std::function<void(LLELetter&)>& changeLetter) {
    call.edit([&](Change& change) {
        // Changing letters does not move any, so ranges from the session's tree fit the changed
        // one throughout.
        for (const LLERange range : call.session.selection().ranges(call.session.tree()))
            change.changeLetters(range, changeLetter);
    });
}

} // namespace

Retyping retypedAt(const Change& change, const Session& session, LLERange range) {
    const PageTree& tree = change.tree();
    // What this change has recorded itself counts before what the session kept from an earlier
    // one.
    const Retyping* former = (change.retyping ? change.retyping : session.retyping).get();
    // Ranges that merely touch the former passage still continue it. Anything further away starts
    // a new passage, which replaces just the letters in `range`.
    if (!former || range.end < former->range.start || range.start > former->range.end)
        return {range, tree.letters(range)};
    Retyping passage = *former;
    // Only letters outside the former passage are added to what was replaced, as those within it
    // were typed anew. With a passage of {5, 8} and a range of {3, 6}, the letters at 3 and 4 are
    // put in front, nothing is added behind, and the passage becomes {3, 8}.
    const std::vector<LLELetter> before =
                                     tree.letters({range.start, std::max(range.start, passage.range.start)}),
                                 behind = tree.letters({std::min(range.end, passage.range.end), range.end});
    passage.replaced.insert(passage.replaced.begin(), before.begin(), before.end());
    passage.replaced.insert(passage.replaced.end(), behind.begin(), behind.end());
    passage.range = {std::min(range.start, passage.range.start), std::max(range.end, passage.range.end)};
    return passage;
}

// Empties whatever is selected, a picture, text or cells, and returns where the caret belongs.
// `forText` tells eraseElements that new text will follow.
int eraseSelected(Change& change, const Selection& selection, bool forText) {
    if (selection.type == LLE_SELECTION_PICTURE)
        change.removeNode(change.tree().find(selection.node)->node->id);
    const std::vector<LLERange> ranges = selection.type == LLE_SELECTION_TEXT
                                             ? std::vector{eraseElements(change, selection, forText)}
                                             : selection.ranges(change.tree());
    // From the last range to the first, so that erasing one does not shift the positions of those
    // still to come.
    for (auto range = ranges.rbegin(); range != ranges.rend(); ++range)
        change.replace(*range, {});
    return std::min(selection.range.start, change.tree().length()); // the last element may be gone
}

void deleteSelection(Call& call) {
    call.edit([&](Change& change) {
        const Selection& selection = call.session.selection();
        if (movesTable(call.session)) {
            change.removeNode(selection.table(change.tree())->id);
            change.placeCaret(std::min(selection.range.start, change.tree().length()));
            return;
        }
        const std::vector<LLELetter> deleted = selection.letters(change.tree());
        const int position = eraseSelected(change, selection, false);
        // Cells that were cut out stay selected, so that they can be pasted into their places again.
        if (selection.type & LLE_SELECTION_CELLS && call.session.history.groupInProgress() == LLC_CUT)
            return;
        change.placeCaret(position);
        // Typing at this place afterwards then counts as retyping what was deleted: the passage is
        // empty, but it knows the old letters.
        if (!deleted.empty())
            change.retyping = std::make_shared<Retyping>(Retyping{{position, position}, deleted});
    });
}

void type(Call& call) {
    char16_t unit = char16_t(call.number());
    const int keyState = call.number();
    const bool isKey = keyState & LLE_KEYSTATE_KEY;
    const bool erases = isKey && (unit == LLE_KEY_BACKSPACE || unit == LLE_KEY_DELETE);
    // With the key flag, only Backspace, Delete, Enter and the soft hyphen are accepted. Without
    // it, control characters are refused except for tab and the two line ends.
    require(isKey ? erases || unit == LLE_KEY_ENTER || unit == LLE_KEY_SOFTHYPHEN
                  : unit >= u' ' || unit == u'\t' || unit == u'\r' || unit == u'\n');
    if (isKey && unit == LLE_KEY_SOFTHYPHEN)
        unit = LLE_SOFT_HYPHEN;
    const bool endsParagraph = unit == u'\r' || unit == u'\n';

    call.session.continueTyping(erases);
    call.edit([&](Change& change) {
        const Selection& selection = call.session.selection();
        const bool atCaret = selection.type == LLE_SELECTION_CARET;
        // Taking the paragraph out of its list is all that this keystroke does then; no letter is
        // typed or erased.
        if (atCaret && isKey && leavesList(change.tree(), selection.range.start, unit)) {
            change.changeParagraphs(selection.range, [](store::Paragraph& item, const ParagraphPlace&) {
                item.format.CopyEx({.mask = LLE_PARA_BULLETS | LLE_PARA_FIRSTLINE | LLE_PARA_KEEPEDGE});
            });
            return;
        }
        LLERange range = rangeToReplace(change, selection, !erases);
        // The keys reach beyond the caret only if nothing was selected. Otherwise rangeToReplace
        // has already settled what goes.
        if (atCaret && erases)
            range = erasedAt(change, range.start, unit == LLE_KEY_DELETE, keyState & LLE_KEYSTATE_CONTROL);
        else if (atCaret && keyState & LLE_KEYSTATE_OVERTYPE && !isKey && !endsParagraph)
            range = overtyped(change.tree(), range.start, unit);
        // When erasing, the view has length 0, so typeOver puts nothing in place of the range.
        typeOver(change, call.session, range, {&unit, erases ? 0u : 1u});
        change.joins = true;
    });
    if (endsParagraph)
        call.session.history.seal(LLC_TYPE);
}

void insertText(Call& call) {
    const std::u16string_view text = call.text();
    call.edit([&](Change& change) {
        const Selection& selection = call.session.selection();
        const bool isPasted = call.session.history.groupInProgress() == LLC_PASTE;
        // Selected cells get the first chance, by a different function for pasting than for
        // typing. If it declines, the text replaces the selection as typing does. An empty text
        // then only erases.
        if (!(isPasted ? pasteIntoCells(change, selection, text) : retypeCells(change, selection, text)))
            typeOver(change, call.session, rangeToReplace(change, selection, !text.empty()), text);
    });
}

void replaceLetters(Call& call) {
    const LLERange range = namedRange(call);
    // The caller states the size of its letter records. Any other size than this program's is
    // refused, because the array would be cut at the wrong places.
    call.number(sizeof(LLELetter), sizeof(LLELetter));
    const auto letters = call.array<LLELetter>();
    call.edit([&](Change& change) { change.replace(range, letters); });
}

void replaceText(Call& call) {
    const LLERange range = namedRange(call);
    const std::u16string_view text = call.text();
    call.edit([&](Change& change) {
        change.replace(range, typedLetters(text, modelLetter(change.tree(), range)));
    });
}

void mark(Call& call) {
    constexpr DWORD flags[] = {0, LETTER_HIGHLIGHT, LETTER_STRIKEOUT, LETTER_REDACTIONMARK};
    // The number of the mark is the index into the table, and the two limits keep it within.
    const DWORD flag = flags[call.number(LLE_MARK_HIGHLIGHT, LLE_MARK_REDACTION)];
    changeSelectedLetters(call, [&](LLELetter& letter) {
        // Redacted letters take no marks, so they are not found again as marked for redaction.
        if (!(letter.flags & LETTER_REDACTED))
            letter.flags |= flag;
    });
}

void setLink(Call& call) {
    const auto& link = call.record<LLECrossRefAttr>();
    require(!link.address.IsEmpty());
    const int number = LLELinkNumber(link.address);
    const auto carryLink = [&](LLELetter& letter) {
        letter.link = letter.flags & LETTER_REDACTED ? 0 : number;
    };
    const Selection& selection = call.session.selection();
    // In selected cells the letters get the link but keep their text; a new text would have no
    // single place to go.
    if (selection.type & LLE_SELECTION_CELLS) {
        changeSelectedLetters(call, carryLink);
        return;
    }
    require(!selection.ranges(call.session.tree()).empty());
    call.edit([&](Change& change) {
        const LLERange present = selection.link(change.tree());
        // A link that is already there is changed as a whole, even if only a part of it is
        // selected.
        LLERange range = present.start >= 0 ? present : selection.range;
        // At a bare caret without a given text, the address itself becomes the text, since a link
        // needs letters to carry it.
        const CString& text = link.text.IsEmpty() && range.length() == 0 ? link.address : link.text;
        // An unchanged text is not replaced, so its letters keep their own formats. Otherwise
        // range.end follows the new length, so that carryLink reaches all of the new letters.
        if (!text.IsEmpty() && text.text() != change.tree().string(range)) {
            range.end = change.replace(range, typedLetters(text.view(), modelLetter(change.tree(), range)));
            change.placeCaret(range.end);
        }
        change.changeLetters(range, carryLink);
    });
}

void removeLink(Call& call) {
    call.edit([&](Change& change) {
        // Only the link number in the letters is cleared; the text and its format stay.
        change.changeLetters(call.session.selection().link(change.tree()),
                             [](LLELetter& letter) { letter.link = 0; });
    });
}

} // namespace engine
