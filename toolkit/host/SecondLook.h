// The second look at one page: what its picture still shows of what was hidden there. It only finds, and runs
// on any thread; `RedactionCheck` carries out what must follow.
#pragma once

#include "toolkit/engine/LLERedaction.h"
#include "toolkit/kernel/ReadPage.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

// Given texts must be nowhere any more. Without any, passages were marked one by one.
struct HiddenTexts {
    std::vector<std::u16string> texts;
    DWORD findFlags = 0;
    bool isOnlyMarked = false; // so that the page is looked at as if what is marked were gone
};

struct RedactedPicture {
    LLERedactedPage redacted;
    ReadingJob job;   // of the picture as it is now
    bool isUnchecked; // nobody has looked at it since something was hidden there
    bool isEdited;    // so that the text doesn't tell all that must go
};

struct SecondLook {
    // `progress` as for KernelReadPage. Throws ReadFailure.
    static SecondLook at(RedactedPicture picture, const HiddenTexts& hidden,
                         const std::function<bool(int percent)>& progress);

    LLEMissedText missed;                   // what must go, too
    std::shared_ptr<store::Picture> mended; // black there; null also when it couldn't be made
    std::vector<LLEMisreadText::Doubt> doubts;
    store::TextRef shown; // all else that the picture shows now; null when there was no need to read it
    bool isUnreadable;    // in part

    // Where the text has something that is black now, whatever a person has made of it, and the reading that
    // knows these places.
    std::vector<RECT> black;
    store::TextRef blackRead;
    store::TextRef left; // the page's text without that
};
