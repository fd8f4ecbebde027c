// Where the lines of one element part into paragraphs, and where their words part into columns.
#pragma once

#include "toolkit/kernel/reading/words/Findings.h"

#include <span>

namespace reading {

using Lines = std::span<const Line>;

int sizeOf(Lines lines);  // by the words, so that a short last line counts little
int pitchOf(Lines lines); // from baseline to baseline; 0 for one line
RECT boundsOf(Lines lines);

bool endsWithHyphen(const Line& line);
bool startsSmall(const Line& line);
bool startsWithBullet(const Line& line);
bool startsWithBox(const Line& line); // to be ticked
bool hasTabs(const Line& line);       // the gap behind a list mark is none
bool hasLongLine(Lines lines);
bool isRunningText(Lines lines); // a sentence passes from one line to the next
bool isWrapped(Lines lines);     // and for want of room, so that the lines show how wide the column is
// Three or more short lines that all begin with a capital or a digit, though there was room in the frame.
bool isAddress(Lines lines, const RECT& frame);

// Tells the items of lists by their marks, a series of them or one that hangs out.
void findItems(std::vector<Line>& lines);
// Marks the words behind the wide gaps of a table without lines, a running head or a list of contents.
void findTabs(std::vector<Line>& lines);
// What a few short lines don't show by themselves; 0 where they do.
struct Setting {
    int room = 0;  // from the end of the longest line to that of the column
    int pitch = 0; // from baseline to baseline, as usual on the page
};

// With `shortLinesStandAlone`, as in an address, only a long line runs on into the next.
std::vector<Lines> splitIntoParagraphs(Lines lines, const Setting& setting, bool shortLinesStandAlone);

} // namespace reading
