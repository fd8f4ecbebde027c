// What treated pages still have that somebody must look at: words that may be given texts, and marked
// passages that their pictures show elsewhere, too. A long list takes its time, so they are looked for beside
// the window's thread.
#pragma once

#include "toolkit/engine/LLERedaction.h"
#include "toolkit/host/RunProgress.h"
#include "toolkit/host/StepContext.h"

#include <memory>
#include <optional>
#include <vector>

// A word that may be a hidden text, and the one that it resembles most.
struct Doubt {
    std::u16string word, secret;
    int paragraph = 0;
};
void addTo(std::vector<Doubt>& doubts, Doubt added);

class LeftTexts {
public:
    using Outcome = StepContext::Outcome;

    struct Page {
        LLERedactedPage treated;
        store::TextRef left; // its text after that and the second look, without later edits
        // What the second look has found in its picture, if that was read again.
        store::TextRef shown = {};
        bool isEdited = false;
        std::vector<LLEMisreadText::Doubt> doubts = {};
    };
    struct Hidden {
        HM::Texts texts;   // without any, passages were marked one by one
        HM::Texts nowhere; // those that were found on no page
        DWORD findFlags = 0, hidingFlag = 0;
        LLEWordList dictionaries;
    };
    struct Finding {
        std::vector<Doubt> doubts;
        HM::Texts passages;
    };

    explicit LeftTexts(StepContext& run) : run(run) {}

    // `then` is called after the last page, also when that is a stop.
    Outcome lookFor(std::vector<Page> pages, Hidden hidden, std::function<Outcome()> then);

    const Finding& on(size_t page) const; // in the given order
    HM::Texts resembled() const;          // texts that a word may be
    PageSet unsearchedPages() const;      // after a stop, or without memory

private:
    struct Search;
    Outcome carryOut(const Hidden& hidden, const std::function<Outcome()>& then);
    bool isDue(const Search& search) const;

    StepContext& run;
    std::shared_ptr<std::vector<Search>> searches;
};
