// The step that hides texts. Either the editor marks given texts for redaction, highlighting or striking out,
// or redacts them; or all that is marked already is redacted. After the last page the redacted pictures are
// checked.
#pragma once

#include "toolkit/host/LeftTexts.h"
#include "toolkit/host/PastedPictures.h"
#include "toolkit/host/RedactionCheck.h"

#include <optional>

class RedactionStep {
public:
    using Outcome = StepContext::Outcome;

    // `unchecked` are redacted pages whose pictures are still to be read again, also from before a stop;
    // `foundBefore` are the given texts that were found then.
    RedactionStep(StepContext& run, HM::DocumentModel& model, PageSet& unchecked,
                  const HM::Texts& foundBefore)
        : run(run), model(model), unchecked(unchecked), foundBefore(foundBefore),
          check(run, model, unchecked), pasted(run, model), left(run) {}

    bool isOfMarks() const;        // else of given texts, which only the editor finds
    HM::Texts textsToHide() const; // the given ones
    Outcome treat(const store::PageRef& page);
    Outcome endPages(); // after the last one, also when that is a stop

    HM::Texts foundTexts() const; // of the given ones
    void reportNotFound() const;

private:
    Outcome markText(const store::PageRef& page);
    struct Sought;
    Outcome seekTexts(const store::PageRef& page);
    Outcome markWhole(const LLERedactedPage& former, const Sought& sought);
    void dropTextBehind(const store::PageRef& page);
    void reportHidden(const store::PageRef& page, const Sought& sought);
    bool hasObstacle(const store::PageRef& page);
    Outcome redactMarked(const store::PageRef& page);
    Outcome reportRedacted(const store::PageRef& page);
    bool redacts() const; // else it only marks
    DWORD findFlags() const;

    void addUnchecked();
    HM::Texts hiddenTexts() const; // given or marked
    Outcome readPastedPictures();

    // After the check, what a person must look after comes first.
    Outcome report();
    void dropShown();
    const RedactionCheck::CheckedPage* checkedPage(const store::PageRef& page) const; // null when unread
    DWORD hidingFlag() const;
    Outcome reportAll();
    void reportLeft(const store::PageRef& page, const LeftTexts::Finding& texts);
    void reportPastedPictures();
    void reportTextBehind() const;
    void reportUnread() const;
    void reportNotes() const;
    void reportBlackened() const;

    StepContext& run;
    HM::DocumentModel& model;
    PageSet& unchecked;
    const HM::Texts& foundBefore;
    RedactionCheck check;
    PastedPictures pasted;
    LeftTexts left;                       // on the treated pages
    std::vector<LLERedactedPage> treated; // of given texts: also pages that have none of them
    PageSet redacted;                     // of these, also before a stop
    bool marksTreated = false;            // on all pages
    std::optional<HM::Texts> notFound;    // of the given texts, once the editor has looked for them
};
