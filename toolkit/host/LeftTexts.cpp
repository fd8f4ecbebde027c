/*
 * Looks through treated pages on background threads for words that resemble hidden texts or, when
 * no texts are given, for passages that the picture shows elsewhere. lookFor() makes one Search
 * per page, and carryOut() takes a snapshot of each page that is due before the threads start, so
 * they work on the text of that moment. When they are done, a page whose text was replaced
 * meanwhile is reset and searched again. A Search that was stopped or ran out of memory keeps
 * isDone false, which is how unsearchedPages() finds it.
 */
#include "toolkit/host/LeftTexts.h"

#include "platform/core/Thread.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/support/AllCores.h"
#include "toolkit/support/OrNothing.h"

#include <algorithm>
#include <iterator>

using HM::Texts;

// Keeps one entry for a word in a paragraph, with the secret nearest to it in length; on a tie the
// earlier one stays. If "Maier" is known with "Meierhofer" (5 letters apart) and comes again with
// "Meyer" (0 apart), "Meyer" replaces it.
void addTo(std::vector<Doubt>& doubts, Doubt added) {
    const auto known = std::ranges::find_if(doubts, [&](const Doubt& doubt) {
        return doubt.word == added.word && doubt.paragraph == added.paragraph;
    });
    // The signed sizes matter: unsigned ones would wrap when the secret is shorter than the word.
    const auto distance = [](const Doubt& doubt) {
        return std::abs(std::ssize(doubt.secret) - std::ssize(doubt.word));
    };
    if (known == doubts.end())
        doubts.push_back(std::move(added));
    else if (distance(added) < distance(*known))
        known->secret = std::move(added.secret);
}

// But for what is hidden now, so that the letters still have the same positions.
static bool saysTheSame(const store::PageText& text, const store::PageText& before) {
    // Texts of different length are never equal here, so a true result also means that each letter
    // has kept its index.
    return std::ranges::equal(LLEGetLetters(text), LLEGetLetters(before),
                              [](const LLELetter& now, const LLELetter& then) {
                                  return now.unit == then.unit || now.flags & LETTER_REDACTED;
                              });
}

// The work and the results for one page. While a thread has it, nothing else may write to it.
struct LeftTexts::Search {
    Page page;
    store::TextRef text = {}; // as it is now; null when the page was turned meanwhile
    bool hasPicture = false;
    bool isDone = false;
    Finding found = {};
    Texts resembled = {};

    // Starts afresh: whatever isn't named here goes back to its default, so results of an earlier
    // search don't mix with the new ones.
    void begin() {
        // Taken before the assignment, since `page` has been moved from by the time that the text
        // and the picture are read.
        const store::Page& now = *page.treated.page;
        *this = {.page = std::move(page), .text = now.text, .hasPicture = bool(now.picture)};
    }
    // isDone is set only when the search returns, so an exception for lack of memory leaves it
    // false, like a stop.
    void carryOut(const Hidden& hidden, const std::function<bool()>& goesOn) {
        isDone = hidden.texts.empty() ? findPassages(hidden, goesOn) : findLookalikes(hidden, goesOn);
    }

private:
    bool findPassages(const Hidden& hidden, const std::function<bool()>& goesOn) {
        // Without a second reading there is nothing to compare, and the page counts as searched.
        if (!page.shown)
            return true;
        if (!goesOn())
            return false;
        found.passages = LLEFindPassagesElsewhere(page.treated, *page.shown, hidden.dictionaries);
        return true;
    }

    // In the text and in what the picture shows.
    bool findLookalikes(const Hidden& hidden, const std::function<bool()>& goesOn) {
        const auto on = [&](const store::TextRef& searched, const store::TextRef& before) {
            return LLELookalikes(searched, hidden.findFlags, hidden.hidingFlag, hidden.dictionaries, before);
        };
        // Only then do positions in the old text fit the present one, so only then is the old text
        // handed over with it.
        const bool isAsLeft = text && saysTheSame(*text, *page.treated.before);
        // For an unedited page, what the picture shows is reduced to what its text lacks; after an
        // edit, the whole reading is searched.
        const store::TextRef beyond =
            page.shown && text && !page.isEdited ? LLEOnlyBeyond(*text, page.shown) : page.shown;
        std::vector<LLELookalikes> lookalikes;
        if (text)
            lookalikes.push_back(on(text, isAsLeft ? page.treated.before : nullptr));
        if (!isAsLeft && hasPicture) // which still shows what somebody has typed over or deleted
            lookalikes.push_back(on(page.left, page.treated.before));
        if (beyond)
            lookalikes.push_back(on(beyond, page.shown));
        const LLETextSearch after(page.treated.after, hidden.findFlags);
        for (const std::u16string& secret : hidden.texts) {
            if (!goesOn())
                return false;
            if (after.isReadable(secret, hidden.hidingFlag))
                continue; // has failed
            // Numbers that are merely near are considered only for a text that no page had, and
            // only if there is a picture that could have been misread.
            const bool mayBeMisread = hasPicture && std::ranges::count(hidden.nowhere, secret) > 0;
            Texts words;
            for (LLELookalikes& each : lookalikes) {
                std::ranges::move(each.find(secret), std::back_inserter(words));
                if (mayBeMisread)
                    std::ranges::move(each.findNearestNumbers(secret), std::back_inserter(words));
            }
            for (const auto& [word, wanted] : page.doubts)
                if (wanted == secret)
                    words.push_back(word);
            if (!words.empty())
                resembled.push_back(secret);
            // The paragraph stays 0 here, so a word is listed once for the page even if it
            // resembles several secrets.
            for (std::u16string& word : words)
                addTo(found.doubts, {std::move(word), secret});
        }
        return true;
    }
};

// The order of `pages` is kept, as on() finds a result by its index.
LeftTexts::Outcome LeftTexts::lookFor(std::vector<Page> pages, Hidden hidden, std::function<Outcome()> then) {
    searches = std::make_shared<std::vector<Search>>();
    for (Page& page : pages)
        searches->push_back({std::move(page)});
    return carryOut(hidden, then);
}

// Whoever stops the run while pictures are read still learns what is left, unless that would take long, too.
LeftTexts::Outcome LeftTexts::carryOut(const Hidden& hidden, const std::function<Outcome()>& then) {
    constexpr DWORD patience = 300; // milliseconds
    constexpr size_t bytesOfSearch = 32 << 20;
    // Pointers into `searches`, which stay valid because the vector doesn't grow after lookFor().
    std::vector<Search*> due;
    for (Search& search : *searches)
        if (isDue(search)) {
            search.begin();
            due.push_back(&search);
        }
    if (due.empty())
        return then();
    // The copy of the shared pointer keeps the searches alive for the threads, even if lookFor()
    // replaces the member.
    const auto lookAt = [=, kept = searches](size_t index, const std::function<bool(int)>& goesOn) {
        // carryOut() returns nothing, so the comma gives orNothing a value to pass on.
        toolkit::orNothing([&] { return due[index]->carryOut(hidden, [&] { return goesOn(0); }), true; });
    };
    return run.inBackground(
        StepContext::Job::RedactionCheck,
        [=, begun = GetTickCount()](const BackgroundJob::Progress& progress) {
            // A stop after 100 ms still leaves the search 200 ms; one after two seconds ends it at
            // the next question. The unsigned difference stays right when the tick count wraps.
            toolkit::onAllCores(due.size(), toolkit::threadsFor(bytesOfSearch), lookAt, [&](int percent) {
                return progress(percent) || GetTickCount() - begun < patience;
            });
        },
        [=, this] {
            bool isChanged = false; // a page, meanwhile, so it is searched again
            // The reset also clears isDone, which makes the page due again. Those that were
            // finished and haven't changed are not repeated.
            for (Search* search : due)
                if (search->page.treated.page->text != search->text) {
                    *search = {std::move(search->page)};
                    isChanged = true;
                }
            // After a stop nothing is repeated, and the changed page is left to unsearchedPages().
            return isChanged && run.goesOn() ? carryOut(hidden, then) : then();
        });
}

// A page that has left the run is not due, so it is neither searched nor reported as unsearched.
bool LeftTexts::isDue(const Search& search) const {
    const store::PageRef& page = search.page.treated.page;
    return !search.isDone && run.has(page);
}

const LeftTexts::Finding& LeftTexts::on(size_t page) const { return (*searches)[page].found; }

// A text that words on two pages resemble is listed twice.
Texts LeftTexts::resembled() const {
    Texts texts;
    for (const Search& search : *searches)
        std::ranges::copy(search.resembled, std::back_inserter(texts));
    return texts;
}

PageSet LeftTexts::unsearchedPages() const {
    PageSet pages;
    for (const Search& search : *searches)
        if (isDue(search))
            pages.insert(search.page.treated.page);
    return pages;
}
