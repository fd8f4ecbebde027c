// Whether an entry that was read a second time, by itself, was read better. Each reading has its own errors,
// so the first one stays unless something speaks for the second.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

using Entry = std::vector<Word>;

std::u16string textOf(const Entry& entry);
std::u16string bareTextOf(const Entry& entry); // without the signs that the library sees in gaps and dirt
bool hasLetters(const std::u16string& text);   // or figures
float confidenceOf(const Entry& entry);        // of its most doubtful word

// A "5" is often taken for a "$", hardly ever the other way round.
bool hasMoreMoney(const std::u16string& second, const std::u16string& first);

// Whether anything speaks against the second reading, however sure it is.
bool isWorseEntry(const Entry& second, const Entry& first, const RECT& place, const Pixels& ink);

// `isConfirmed`: two pictures of the print say the same.
bool isBetterEntry(const Entry& second, bool isConfirmed, const Entry& first, const RECT& place,
                   const Pixels& ink);

} // namespace reading
