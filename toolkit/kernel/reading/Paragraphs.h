// Where the lines of one element part into paragraphs, and where their words part into columns.
#pragma once

#include "toolkit/kernel/reading/Findings.h"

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
bool hasTabs(const Line& line);
// Three or more short lines that all begin with a capital or a digit, though there was room in the frame.
bool isAddress(Lines lines, const RECT& frame);

// Marks the words behind the wide gaps of a table without lines, a running head or a list of contents.
void findTabs(std::vector<Line>& lines);
// With `shortLinesStandAlone`, as in an address, only a long line runs on into the next.
std::vector<Lines> splitIntoParagraphs(Lines lines, bool shortLinesStandAlone);

} // namespace reading
