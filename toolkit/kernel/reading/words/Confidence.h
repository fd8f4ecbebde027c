// How sure the recognition library must be of what it has read, in per cent. It calls nearly every letter
// more than 90 % sure. A word that no dictionary has is doubtful even where each letter is sure. Of what the
// tesseract command reads on 24 scans of everyday papers, so many in 100 are wrong:
//
//   it is sure to     below 50 %   50 to 70 %   70 to 88 %   88 % and more
//   numbers               54           39           30             3
//   other words           69           41           19             7
//
// Here stands what decides the same in several places. A limit of a single decision has its name there, even
// where it is as high as another:
//
//   Typography       70, 25    a word is marked as suspect, a letter rejected
//   Figures          60 to 90  a number that was read again replaces text, letters or signs; 95 for a "§"
//   UnknownSigns     98        the English data see a sign that those of the language lack
//   Entries          80        an entry was read better together with the next one
//   BetterReading    8, 18     how much surer the second reading of an entry must be
//   ItemSeries       80        an item's number is right, but for strokes that look alike
//   LeftOver         70        a block is no dirt, by its median word
//   CutoutReader     85        text that stands on end isn't tried the other way up, unless it is short
//   PageReader       85        a word belongs to a title on a photograph
//   Logos            50 to 90  a long word is no scrawl
#pragma once

namespace reading {

// Numbers and short entries are in doubt below this: no dictionary guards them. Of the figures misread in
// sound tables nearly half pass at 70 % and few at 88 %, which doubts 4 in 100 right ones.
inline constexpr float sureEntry = 88;
// Such an entry isn't doubted, whatever the first reading or its shape says.
inline constexpr float certainEntry = 95;
// Figures that were read again take the place of others.
inline constexpr float sureFigures = 85;
// It is text, the right way up: no dirt, scrawl or picture. For words of several letters, or on average.
inline constexpr float sureText = 75;
// There is a word, whatever it says, and no part of a drawing.
inline constexpr float readableWord = 60;
// Nearly any other reading is better.
inline constexpr float hardlyRead = 50;
// Of a sign that the ink alone tells.
inline constexpr float certain = 100;

} // namespace reading
