// What belongs to one step while it is at work. Each step begins with a new one; what the next run must know
// after a stop is in StepProgress.
#pragma once

#include "toolkit/host/RedactionStep.h"
#include "toolkit/host/Scanner.h"

#include <memory>
#include <optional>

struct StepAtWork {
    int successes = 0;      // those before a stop included
    HRESULT failure = S_OK; // the last one
    size_t position = 0;    // among the plan's pages
    bool inPage = false;
    LONG item = 0; // at work
    bool hasEditor = false;
    bool languagesNoted = false;
    store::PageList hardlyRead, withoutText;
    std::optional<LONG> userResult; // reported, not yet followed
    std::unique_ptr<RedactionStep> redaction;
    CComPtr<IScanDevice> scanner;
    struct Sheet {
        std::u16string file; // empty until the scanner has delivered the whole sheet
        DWORD startTime = 0;
    } sheet;
    std::function<StepContext::Outcome()> resume;     // goes on with what has begun
    std::function<StepContext::Outcome()> afterPages; // follows the last page, also when that is a stop
};
