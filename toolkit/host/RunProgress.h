// How far a run has come, step by step. A run that goes on after a stop or a failure begins with the progress
// of the one before it.
#pragma once

#include "toolkit/framework/workflow/StepTypes.h"
#include "toolkit/store/Document.h"

#include <map>
#include <memory>
#include <set>

// Pages that may end before anybody looks at them again.
using PageSet = std::set<std::weak_ptr<store::Page>, std::owner_less<>>;

struct StepProgress {
    bool isDone = false;
    int successes = 0; // files or pages
    HM::Texts files;   // left to load, the one at work first
    PageSet finished;  // pages that this step doesn't treat again
    PageSet due;       // pages that were proofed before and are to be proofed again all the same
    std::weak_ptr<store::Page> turn; // where the user has the turn, or is about to get it
    bool turnsOver = false;          // the user is done with the whole document
    PageSet unchecked;               // redacted, but nobody has looked at their pictures since
};

struct RunProgress {
    std::vector<StepProgress> steps;
    bool goesOn = false; // from a run that didn't come to its end
    bool anyLoaded = false;
    HM::Texts found; // of the texts that its steps look for
    // Page::textChanges of the pages as the run found them; 0 for those that it has brought in.
    std::map<std::weak_ptr<store::Page>, int, std::owner_less<>> texts;

    size_t firstStep() const; // that isn't done
    // For a workflow that has been changed since. It begins with its first step again, but loads nothing
    // twice, and pages that an unchanged step has finished stay finished.
    void follow(const std::vector<HM::Step>& former, const std::vector<HM::Step>& changed);
};
