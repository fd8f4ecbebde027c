// What a step's work asks of the run that it belongs to, for work that has a class of its own.
//
// Every event and dialog may change the document, stop the run or end the document's life. So ask `goesOn` or
// `has` again afterwards.
#pragma once

#include "toolkit/framework/workflow/Description.h"
#include "toolkit/host/BackgroundJob.h"
#include "toolkit/store/Document.h"

#include <functional>
#include <string>

class StepContext {
public:
    // The result of the work on a page. `Continues` and `Waits` have set what is called next from the message
    // queue: at once, or when the user or the background job reports.
    enum class Outcome { Done, Continues, Waits };

    virtual bool isAlive() const = 0;
    virtual bool goesOn() const = 0; // alive and not stopped
    virtual bool has(const store::PageRef& page) const = 0;
    virtual const store::PageList& pages() const = 0; // of the run; some may have left the document
    virtual HM::Activity& activity() const = 0;       // the step's parameters

    // The results that follow belong to that page, until the next one begins or it ends.
    virtual void beginItem(const store::Page& page) = 0;
    virtual void endItem() = 0;
    // Adds a result for the current item, if there is one. An information counts as a success of the step.
    virtual Outcome note(LONG severity, const std::u16string& message) = 0;
    virtual Outcome fail(HRESULT failure, const std::u16string& message) = 0;
    virtual bool hasFailed() const = 0; // the step, so far

    // Whether somebody went to another document and took the text editor along. `then` is called when they
    // come back, or after a stop.
    virtual bool isEditorAway() const = 0;
    virtual Outcome awaitEditor(std::function<Outcome()> then) = 0;

    // Runs `work` on another thread and `then` on this one. After a stop, `then` is called only for writing,
    // whose begin has been announced and whose end must follow, for scanning, since the sheet has gone
    // through, and for the check after redaction, which says how far it came. Only the progress of
    // recognition is fired as events.
    enum class Job { Plain, Recognition, Writing, Scanning, Redaction, RedactionCheck };
    virtual Outcome inBackground(Job purpose, BackgroundJob::Work work, std::function<Outcome()> then) = 0;

protected:
    ~StepContext() = default;
};
