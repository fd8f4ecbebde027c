// Searching and replacing on one page. A match reaches over the end of a paragraph only when it is to be
// marked.
#include "platform/core/Text.h"
#include "platform/core/Unicode.h"
#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/editing/Context.h"
#include "toolkit/engine/redaction/Occurrences.h"
#include "toolkit/engine/tree/Words.h"
#include "toolkit/kernel/Characters.h"

#include <algorithm>
#include <set>

using namespace engine;

namespace {

// Ends of matches are never negative, so this can't be mistaken for one.
constexpr int noMatch = -1;

// Beside letters or digits, what a keyboard has for an apostrophe, quotation mark or hyphen also finds the
// typographic signs. Searched for alone it is meant as it is, and so is any typographic sign: who replaces
// hyphens by nothing doesn't want "1914–1918" to change. What is to be redacted is found in any form.
class Matcher {
public:
    // The flags are set before findsAnyForm, whose initializer reads them, and folded needs both.
    // The pattern is therefore built in the body and not in the initializer list.
    explicit Matcher(const LLEFindReplace& search)
        : flags(search.flags), findsAnyForm(flags & LLE_FIND_TOMARK ||
                                            std::ranges::any_of(search.findText.view(), [](char16_t unit) {
                                                return platform::isLetter(unit) || platform::isDigit(unit);
                                            })) {
        for (const char16_t unit : search.findText.view())
            if (unit != LLE_SOFT_HYPHEN)
                pattern += folded(unit);
        // Each confusion works in both directions, and its sides may differ in length: if "rn" and
        // "m" are a pair, either one finds the other.
        if (flags & LLE_FIND_SIMILAR)
            for (const auto& [one, other] : ChrConfusions()) {
                alike.emplace_back(folded(one), folded(other));
                alike.emplace_back(folded(other), folded(one));
            }
    }

    bool isEmpty() const { return pattern.empty(); }
    // The positions where its first two signs stand.
    std::vector<int> beginnings(const SearchedPage& page) const {
        // A coarse sieve that may let through too much, since endOfMatch decides. With confusions
        // any sign could begin a match, so all pass; a pattern of one sign has no second to
        // compare.
        const auto mayBe = [&](size_t i, char16_t read) {
            return !alike.empty() || i == pattern.size() || finds(pattern[i], read);
        };
        // A second sign of 0 passes whatever the pattern, which leaves such places to endOfMatch
        // as well.
        return page.signs().of([&](char16_t first) { return mayBe(0, first); },
                               [&](char16_t second) { return second == 0 || mayBe(1, second); });
    }

    // The end of the match that begins at this position of the paragraph.
    int endOfMatch(const ParagraphPlace& place, int position) const {
        const Letters letters = place.paragraph->letters;
        const int start = position - place.start;
        // A match doesn't begin at a soft hyphen. As consume skips those, the same match would
        // otherwise be found once from the hyphen and again from the letter behind it.
        if (start >= place.length() || isSoftHyphen(letters[size_t(start)]) || cutsWord(letters, start))
            return noMatch;
        // Both count from the beginning of the paragraph; the page position is made only on
        // return.
        const int end = alike.empty() ? consume(letters, start, pattern) : consumeAlike(letters, start);
        return end == noMatch || cutsWord(letters, end) ? noMatch : place.start + end;
    }

private:
    char16_t folded(char16_t unit) const {
        // Nobody sees which blanks a text has that was copied from elsewhere.
        if (findsAnyForm && unit > u' ' && isSpace(unit))
            return u' ';
        // With LLE_FIND_MATCHCASE the sign stays as it is. Typographic signs are made plain here
        // just for marking, on both sides, so that there any form finds any other.
        return flags & LLE_FIND_MATCHCASE ? unit
                                          : platform::lower(flags & LLE_FIND_TOMARK ? plainSign(unit) : unit);
    }
    bool finds(char16_t wanted, char16_t read) const { // `wanted` is folded
        if (folded(read) == wanted)
            return true;
        // Works in one direction: a plain apostrophe in "don't" finds the typographic one, but a
        // typographic one that is searched for stays so in the pattern and doesn't find the plain
        // one. A wanted blank may use this even if the pattern has no letters or digits.
        return !(flags & LLE_FIND_MATCHCASE) && (findsAnyForm || wanted == u' ') && plainSign(read) == wanted;
    }
    std::u16string folded(std::u16string_view text) const {
        std::u16string result;
        for (const char16_t unit : text)
            result += folded(unit);
        return result;
    }

    bool cutsWord(Letters letters, int offset) const {
        // The beginning and end of a paragraph cut nothing. Searching whole words for "cat" fails
        // in "cats", where offset 3 has a word letter on both sides, and succeeds in "cat,".
        return flags & LLE_FIND_WHOLEWORD && offset > 0 && size_t(offset) < letters.size() &&
               isWordLetter(letters[size_t(offset - 1)].unit) && isWordLetter(letters[size_t(offset)].unit);
    }

    // The offset behind `text`, if the letters continue with it.
    int consume(Letters letters, int offset, std::u16string_view text) const {
        size_t at = size_t(offset);
        for (const char16_t unit : text) {
            // Soft hyphens between the letters are passed over unless one is wanted: "ab" matches
            // a, soft hyphen, b and ends at offset 3. Those behind the last matched sign stay
            // outside the match.
            while (at < letters.size() && isSoftHyphen(letters[at]) && unit != letters[at].unit)
                ++at;
            // A letter with LETTER_REDACTED ends the attempt wherever it stands, so no match
            // contains one.
            if (at == letters.size() || letters[at].flags & LETTER_REDACTED || !finds(unit, letters[at].unit))
                return noMatch;
            ++at;
        }
        return int(at);
    }

    // Follows all readings at once, so that no pair of places is tried twice.
    int consumeAlike(Letters letters, int start) const {
        std::set<std::pair<size_t, int>> reached{{0, start}}; // units of the pattern, offset in the letters
        // The set grows while it is walked, which std::set allows. A step that uses up units of
        // the pattern gives a pair that sorts behind the current one, so the loop still comes to
        // it. For the pattern "m", the pair "m" and "rn" and the letters "rn", {0, 0} leads to {1,
        // 2}, and 2 is returned.
        for (const auto& [used, offset] : reached) {
            const std::u16string_view rest = std::u16string_view(pattern).substr(used);
            // Complete readings sort last and among themselves by offset, so the shortest that
            // cuts no word wins. One that cuts a word doesn't end the search, as a longer one may
            // follow.
            if (rest.empty() && !cutsWord(letters, offset))
                return offset;
            const auto advance = [&, used = used, offset = offset](size_t count, std::u16string_view text) {
                if (const int end = consume(letters, offset, text); end != noMatch)
                    reached.emplace(used + count, end);
            };
            if (!rest.empty())
                advance(1, rest.substr(0, 1));
            for (const auto& [wanted, read] : alike)
                if (rest.starts_with(wanted))
                    advance(wanted.size(), read);
        }
        return noMatch;
    }

    const DWORD flags;
    const bool findsAnyForm;
    std::u16string pattern;
    std::vector<std::pair<std::u16string, std::u16string>> alike;
};

LLERange nextMatch(const PageTree& tree, const Matcher& matcher, int from) {
    // Only the letters of one paragraph are given to endOfMatch, so no match from here reaches
    // into the next. A default range says that there is none; callers test for a negative start.
    for (const ParagraphPlace& place : tree.paragraphsIn({from, tree.length()}))
        for (int start = std::max(from, place.start); start < place.end(); ++start)
            if (const int end = matcher.endOfMatch(place, start); end != noMatch)
                return {start, end};
    return {};
}

LLERange formerMatch(const PageTree& tree, const Matcher& matcher, int before) {
    const auto paragraphs = tree.paragraphsIn({0, before});
    // The last start wins whose match also ends by `before`. With `before` at 10 and matches of 3
    // letters, 9 and 8 would end too late, and 7 is the first that can do.
    for (auto place = paragraphs.rbegin(); place != paragraphs.rend(); ++place)
        for (int start = std::min(before, place->end()) - 1; start >= place->start; --start)
            if (const int end = matcher.endOfMatch(*place, start); end != noMatch && end <= before)
                return {start, end};
    return {};
}

// What the operation replaces. Refused when the progress callback says so.
std::vector<LLERange> matchesToReplace(const Session& session, const PageTree& tree, const Matcher& matcher,
                                       const LLEFindReplace& search) {
    if (!(search.flags & LLE_FIND_REPLACEALL)) {
        const bool isInText = search.start >= 0 && search.start < tree.length();
        // The caller's range must be exactly what a search from its start finds now, so a range
        // that is out of date replaces nothing. Whether it lies in the text is tested first,
        // because paragraphAt needs a position there.
        require(isInText && search.end > search.start &&
                matcher.endOfMatch(tree.paragraphAt(search.start), search.start) == search.end);
        return {{search.start, search.end}};
    }
    std::vector<LLERange> matches;
    int reported = -1;
    // The search goes on at the end of each match, so none overlap: "aa" is found in "aaaa" at 0
    // and 2, not at 1.
    for (LLERange match = nextMatch(tree, matcher, 0); match.start >= 0;
         match = nextMatch(tree, matcher, match.end)) {
        matches.push_back(match);
        // Reports only when the percentage has changed; beginning with -1 lets 0 be reported too.
        // The length can't be 0 here, as something was found.
        if (const int percent = MulDiv(match.start, 100, tree.length());
            std::exchange(reported, percent) != percent)
            require(session.reportProgress(percent));
    }
    require(!matches.empty());
    return matches;
}

// Writes the last replacement's place and the count into `search`.
void replaceMatches(const Session& session, PageEditor& editor, const Matcher& matcher,
                    LLEFindReplace& search) {
    // All replacements are made up before the first edit, because the ranges and the model letters
    // belong to the page as it was searched.
    std::vector<PageEditor::Replacement> replacements;
    for (const LLERange match : matchesToReplace(session, editor.tree(), matcher, search))
        replacements.push_back(
            {match, typedLetters(search.replaceText.view(), modelLetter(editor.tree(), match))});

    // What lies behind the last match keeps its length, which gives the new place without adding
    // up the shifts. On a page of 100 with matches of 3 letters, the last at 40 to 43, 57 lie
    // behind. Two replacements of 5 letters make 104, so the last one ends at 47 and starts at 42.
    const int lettersBehind = editor.tree().length() - replacements.back().range.end;
    // All replacements come from the same text, so looking at one for line ends is enough. With
    // line ends they are made one by one from the last, so that the ranges before stay right.
    if (std::ranges::count(replacements.back().letters, u'\n', &LLELetter::unit) == 0)
        editor.replaceAll(replacements);
    else
        for (auto next = replacements.rbegin(); next != replacements.rend(); ++next)
            editor.replace(next->range, next->letters);
    search.end = editor.tree().length() - lettersBehind;
    search.start = search.end - int(replacements.back().letters.size());
    search.replacements = int(replacements.size());
}

bool replaceOn(Session& session, const store::PageRef& page, bool isOpen, const Matcher& matcher,
               LLEFindReplace& search) {
    // Set first, so that the caller reads 0 when nothing could be replaced.
    search.replacements = 0;
    if (session.has(LLE_PROPERTY_READONLY) || session.isNotifying())
        return false;
    // The open page is changed as an undo step through session.edit, which answers with a bool.
    // For a closed page a refusal arrives as an exception and is turned into the same answer.
    if (isOpen)
        return session.edit(LLC_REPLACE,
                            [&](Change& change) { replaceMatches(session, change, matcher, search); });
    try {
        session.editClosedPage(page, LLC_REPLACE,
                               [&](PageEditor& editor) { replaceMatches(session, editor, matcher, search); });
        return true;
    } catch (const Refused&) {
        return false;
    }
}

// From the last match on, or else from the page's end or beginning.
int startOf(const LLEFindReplace& search, const PageTree& tree) {
    // Upwards the search begins at the start of the last match, downwards at its end, so the same
    // match isn't found again. Negative values mean that there is no last match.
    if (search.flags & LLE_FIND_UP)
        return search.start < 0 ? tree.length() : search.start;
    return std::max(search.end, 0);
}

LLERange nearestMatch(const PageTree& tree, const Matcher& matcher, const LLEFindReplace& search) {
    const int from = startOf(search, tree);
    return search.flags & LLE_FIND_UP ? formerMatch(tree, matcher, from) : nextMatch(tree, matcher, from);
}

LLERange nextMatch(const SearchedPage& page, const Matcher& matcher, int from) {
    // The paragraph only ever moves forward, so the beginnings have to come in ascending order.
    // Those before `from` are not tried, but still carry the paragraph along.
    auto place = page.tree().paragraphs().begin();
    for (const int start : matcher.beginnings(page)) {
        while (place->end() <= start)
            ++place;
        if (const int end = start < from ? noMatch : matcher.endOfMatch(*place, start); end != noMatch)
            return {start, end};
    }
    return {};
}

// What is to be marked: the nearest one, and the longest of those that begin at the same place.
LLERange nearestMatch(const SearchedPage& page, const Matcher& matcher, const LLEFindReplace& search) {
    const PageTree& tree = page.tree();
    const bool up = search.flags & LLE_FIND_UP;
    const int from = startOf(search, tree);
    LLERange match = up ? formerMatch(tree, matcher, from) : nextMatch(page, matcher, from);
    // Weighs the page's own occurrences against the pattern's match. Downwards from 5, a match at
    // 10 to 14 gives way to 10 to 18, which is longer, and to 8 to 12, which begins earlier.
    // Upwards the later start wins, and a match that wasn't found has a negative start, which any
    // occurrence that ends in time beats.
    for (const LLERange range : page.occurrencesOf(search.findText.view()).ranges)
        if (up ? range.end <= from && range.start >= match.start
               : range.start >= from && (match.start < 0 || range.start < match.start ||
                                         (range.start == match.start && range.end > match.end)))
            match = range;
    return match;
}

template <class Page>
bool findOn(const Page& page, const Matcher& matcher, LLEFindReplace& search) {
    // The type of the page picks the overload: a PageTree is searched for the pattern alone, a
    // SearchedPage for its occurrences too. When nothing is found, `search` stays untouched.
    const LLERange match = nearestMatch(page, matcher, search);
    if (match.start < 0)
        return false;
    search.start = match.start;
    search.end = match.end;
    return true;
}

store::PageRef pageOf(const Session& session, const LLEFindReplace& search) {
    const store::Document* document = session.document();
    if (!document)
        return nullptr;
    // An id goes before the index, and one of another document gives no page. Without an id, a
    // negative index means the session's current page.
    if (search.pageId != _LS_OBJID{0, 0})
        return search.pageId.first == document->id ? store::findPage(search.pageId) : nullptr;
    return document->at(search.pageIndex < 0 ? session.pageIndex() : search.pageIndex);
}

} // namespace

BOOL LLEDocument::InitFindReplace(const LLEFindReplace& search) {
    ExitFindReplace();
    return IsOpened(); // also without a text: the person may be about to type it
}

void LLEDocument::ExitFindReplace() { state->matchReturned = state->matchNow = {}; }

void LLEDocument::BeginReplaceAll() { state->beginJointAct(); }
void LLEDocument::EndReplaceAll() { state->endJointAct(LLC_REPLACE); }

namespace engine {

bool isReadable(const SearchedPage& page, const LLEString& what, DWORD hidingFlag) {
    // Positions are left at their defaults, and findOn moves them on, so each round of the loop
    // below goes on from the match before.
    LLEFindReplace search{.flags = LLE_FIND | LLE_FIND_TOMARK | page.findFlags(), .findText = what};
    const Matcher matcher(search);
    // Blanks don't count, as they tell nothing. One other letter without the flag makes the whole
    // answer true, even if the rest of its match is hidden.
    const auto isShown = [&](const LLELetter& letter) {
        return !isSpace(letter.unit) && !(letter.flags & hidingFlag);
    };
    while (!matcher.isEmpty() && findOn(page, matcher, search))
        if (std::ranges::any_of(page.tree().letters({search.start, search.end}), isShown))
            return true;
    return false;
}

} // namespace engine

BOOL LLEDocument::IsReadable(const LLEFindReplace& what, DWORD hidingFlag) const {
    return IsPageOpened() && isReadable(state->searched(state->tree(), what.flags | LLE_FIND_TOREDACT),
                                        what.findText, hidingFlag);
}

BOOL LLEDocument::FindReplaceText(LLEFindReplace& search) {
    const store::PageRef page = pageOf(*state, search);
    const Matcher matcher(search);
    if (!page || matcher.isEmpty() || !(search.flags & LLE_FIND_OPERATIONS))
        return FALSE;
    state->followStore();
    // Compared after followStore, so that the page which is open now decides.
    const bool isOpen = IsPageOpened() && page == state->page();
    // A caller who hands back the range from the last call means that match, so the session's own
    // record of it is used. Both records are set alike below and differ only if matchNow has been
    // altered since.
    if (isOpen && state->matchReturned == LLERange{search.start, search.end}) {
        search.start = state->matchNow.start;
        search.end = state->matchNow.end;
    }

    NodeIds ids{page->id.second, 0};
    const auto find = [&](const PageTree& tree) {
        // Only a search for marking uses the SearchedPage, and with it matches that reach over
        // paragraph ends.
        return search.flags & LLE_FIND_TOMARK ? findOn(state->searched(tree, search.flags), matcher, search)
                                              : findOn(tree, matcher, search);
    };
    // A page that isn't open is searched in its prepared text, and the open one in the session's
    // tree.
    const bool done = search.flags & (LLE_FIND_REPLACE | LLE_FIND_REPLACEALL)
                          ? replaceOn(*state, page, isOpen, matcher, search)
                          : find(isOpen ? state->tree() : state->preparedTextOf(*page, ids));
    // Also recorded after a replacement, whose range is then that of the new text, so the next
    // search goes on behind it and doesn't look into what was just put in.
    if (isOpen)
        state->matchReturned = state->matchNow = {search.start, search.end};
    return done;
}
