#include "toolkit/kernel/reading/text/Typography.h"

#include "platform/gdi/ScalableFace.h"
#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/ink/Median.h"
#include "toolkit/kernel/reading/text/Fonts.h"
#include "toolkit/kernel/reading/text/Paragraphs.h"
#include "toolkit/kernel/reading/text/TextAround.h"
#include "toolkit/kernel/reading/words/Confidence.h"

#include <cmath>

namespace reading {
namespace {

constexpr int twipsPerPoint = 20, halfPoint = 10;
constexpr int shortestJustified = 15; // of a line, in font sizes

bool differ(int one, int other, double share) { return std::abs(one - other) > share * std::max(one, other); }

int pointsOf(int size) { return std::clamp(int(std::lround(double(size) / twipsPerPoint)), 4, 144); }

// Whether one edge, or the middle, is the same in all lines.
template <class Edge>
bool isFlush(Lines lines, int tolerance, Edge edge) {
    return std::ranges::all_of(
        lines, [&](const Line& line) { return std::abs(edge(line.box) - edge(lines[0].box)) <= tolerance; });
}

int leftOf(const RECT& box) { return box.left; }
int rightOf(const RECT& box) { return box.right; }
int middleOf(const RECT& box) { return centreOf(box).x; }

// Faces without serifs have rather heavier strokes.
double weightOf(double stroke, const Line& line, int size) {
    constexpr double heavierWithoutSerifs = 1.05;
    return stroke / std::max(1, size) / (line.typeface == Typeface::Sans ? heavierWithoutSerifs : 1);
}

constexpr double heavierInBold = 1.18;

bool isMeasured(const Word& word) {
    constexpr size_t shortestMeasured = 3;
    return word.letters.size() >= shortestMeasured;
}

// What a regular word weighs in the typewritten lines of a page; nothing where there are too few to tell. A
// typewriter strikes unevenly: the more its lighter words differ, the heavier is what counts as regular.
std::optional<double> typewrittenWeight(Lines page) {
    constexpr size_t fewestWords = 10;
    constexpr double heavierThanLighter = 3;
    std::vector<double> weights;
    for (const Line& line : page)
        for (const Word& word : line.words)
            if (line.typeface == Typeface::Typewriter && isMeasured(word))
                weights.push_back(weightOf(word.stroke, line, line.size));
    if (weights.size() < fewestWords)
        return {};
    std::ranges::sort(weights);
    const double usual = weights[weights.size() * 2 / 5], light = weights[weights.size() / 20];
    return std::max(usual, (usual + heavierThanLighter * (usual - light)) / heavierInBold);
}

// Two lines alone do not show that they are justified; the rest of the page does. The frame of a cell shows
// to which side a single figure belongs, however little room it leaves.
int alignmentOf(Lines lines, const RECT& frame, int size, bool pageIsJustified, bool isCell,
                std::optional<int> ofColumn) {
    const int tolerance = size / 3;
    const RECT bounds = boundsOf(lines);
    const int left = bounds.left - frame.left, right = frame.right - bounds.right;
    if (hasTabs(lines[0]) || (lines.size() == 1 && lines[0].markWords))
        return LLE_ALIGN_LEFT;
    if (ofColumn)
        return *ofColumn;
    if (lines.size() == 1) {
        const bool isAtRight = isCell ? left > tolerance && left > 2 * right : left > 3 * size;
        return left > size && std::abs(left - right) <= size / 2 ? LLE_ALIGN_CENTRE
               : isAtRight && right <= size                      ? LLE_ALIGN_RIGHT
                                                                 : LLE_ALIGN_LEFT;
    }
    if (!isFlush(lines, tolerance, leftOf) && isFlush(lines, tolerance, middleOf))
        return LLE_ALIGN_CENTRE;
    if (!isFlush(lines.subspan(1), tolerance, leftOf))
        return isFlush(lines, tolerance, rightOf) ? LLE_ALIGN_RIGHT : LLE_ALIGN_LEFT;
    const bool justified = lines.size() > 2
                               ? isFlush(lines.first(lines.size() - 1), tolerance, rightOf)
                               : pageIsJustified && frame.right - lines[0].box.right <= tolerance &&
                                     widthOf(lines[0].box) > shortestJustified * size;
    return justified ? LLE_ALIGN_JUSTIFIED : LLE_ALIGN_LEFT;
}

// What ends at the frame's edge after a long way, like a page number, stays at that edge.
std::vector<LLETab> tabsOf(const Line& line, const RECT& frame, bool standsAlone) {
    std::vector<LLETab> tabs;
    for (const Word& word : line.words)
        if (word.afterLeader && &word == &line.words.back())
            tabs.push_back({word.box.right - frame.left, LLE_TAB_RIGHT, LLE_LEADER_DOTS});
        else if (word.afterTab) {
            for (const int column : word.emptyColumns)
                tabs.push_back({column - frame.left, LLE_TAB_LEFT, LLE_LEADER_NONE});
            tabs.push_back({word.box.left - frame.left, LLE_TAB_LEFT,
                            word.afterLeader ? LLE_LEADER_DOTS : LLE_LEADER_NONE});
        }
    if (standsAlone && !line.markWords && tabs.size() == 1 && line.box.right == frame.right &&
        2 * tabs[0].position > widthOf(frame))
        tabs[0] = {widthOf(frame), LLE_TAB_RIGHT, tabs[0].leader};
    return tabs;
}

// The rows of a list share the stops of their columns, though each entry was read a pixel or two apart from
// the others. So the ruler moves a column as a whole.
void shareTabs(std::vector<store::Paragraph>& paragraphs, int tolerance) {
    std::vector<LLETab*> tabs;
    for (store::Paragraph& paragraph : paragraphs)
        for (LLETab& tab : paragraph.format.tabs)
            tabs.push_back(&tab);
    const auto kindOf = [](const LLETab* tab) { return std::tuple(tab->type, tab->leader, tab->position); };
    std::ranges::sort(tabs, {}, kindOf);
    for (auto first = tabs.begin(); first != tabs.end();) {
        const auto end = std::find_if(first, tabs.end(), [&](const LLETab* tab) {
            return tab->type != (*first)->type || tab->leader != (*first)->leader ||
                   tab->position - (*first)->position > tolerance;
        });
        const int middle = first[(end - first) / 2]->position;
        for (; first != end; ++first)
            (*first)->position = middle;
    }
}

// A bullet becomes the paragraph's format, and is no letter of it. Dashes and numbers stay text.
void makeListItem(store::Paragraph& paragraph, Lines lines, const RECT& frame) {
    const Line& first = lines[0];
    const int mark = std::max(first.box.left - frame.left, 0);
    const int indent = first.words[first.markWords].box.left - first.box.left;
    if (startsWithBullet(first)) {
        paragraph.letters.erase(paragraph.letters.begin(), paragraph.letters.begin() + 2);
        paragraph.format.bullets = {.character = bulletSign, .kind = LLE_LIST_BULLET, .distance = indent};
    }
    paragraph.format.left = lines.size() > 1 ? std::max(lines[1].box.left - frame.left, 0) : mark + indent;
    paragraph.format.firstLine = mark - paragraph.format.left;
}

LLEParaFormat formatOf(Lines lines, const RECT& frame, int alignment) {
    const int size = sizeOf(lines), pitch = pitchOf(lines);
    const auto noticeable = [&](int length) { return std::abs(length) > size / 3 ? length : 0; };
    LLEParaFormat format;
    format.alignment = alignment;
    if (format.alignment == LLE_ALIGN_LEFT || format.alignment == LLE_ALIGN_JUSTIFIED) {
        const int left = boundsOf(lines.subspan(lines.size() > 1)).left;
        format.left = std::max(0, noticeable(left - frame.left));
        format.firstLine = std::max(-format.left, noticeable(lines[0].box.left - left));
    }
    if (format.alignment == LLE_ALIGN_RIGHT || format.alignment == LLE_ALIGN_JUSTIFIED)
        format.right = std::max(0, noticeable(frame.right - boundsOf(lines).right));
    if (pitch > 1.17 * size) // more than single spacing
        format.lineSpacing = {LLE_SPACING_ATLEAST, pitch};
    else if (lines[0].typeface ==
             Typeface::Typewriter) // its font is chosen by width, and is lower than the line
        format.lineSpacing = {LLE_SPACING_ATLEAST, size * 6 / 5};
    return format;
}

// The library calls nearly every letter more than 90 % sure; the threshold of suspicion, 64, is met at 93 %.
BYTE doubtOf(float confidence) { return BYTE(std::clamp(int((99.5f - confidence) * 10), 0, LLE_DOUBT_MOST)); }

// No dictionary guards the figures, so less doubt counts.
float leastConfidenceOf(const Word& word) {
    const bool hasDigit = std::ranges::any_of(
        word.letters, [](const Letter& letter) { return letter.unit >= u'0' && letter.unit <= u'9'; });
    return hasDigit ? sureEntry : 70;
}

LLELetter letterFrom(const Letter& read, const Word& word, int format) {
    constexpr float readable = 25;
    LLELetter letter{read.box, read.confidence < readable ? LLE_REJECTED : read.unit,
                     doubtOf(read.confidence)};
    letter.flags = word.confidence < leastConfidenceOf(word) ? LETTER_SUSPECTWORD : 0;
    letter.format = format;
    return letter;
}

// A blank or tab fills the gap to the next word, or is a narrow strip behind its line.
LLELetter blankAfter(const LLELetter& last, const Word* next) {
    LLELetter blank{last.place, next && next->afterTab ? u'\t' : u' '};
    blank.format = last.format;
    if (LLELetterFormat format = LLEFormatOf(last.format); format.character.position != LLE_POSITION_NORMAL) {
        format.character.position = LLE_POSITION_NORMAL;
        blank.format = LLEFormatNumber(format);
    }
    const RECT following = next ? next->letters.front().box : RECT{};
    if (following.left > last.place.right)
        blank.place = {last.place.right, std::min(last.place.top, following.top), following.left,
                       std::max(last.place.bottom, following.bottom)};
    else
        blank.place.left = blank.place.right - 1;
    return blank;
}

// Stands at the edge of a word that begins a line.
LLELetter edgeOf(const Word& word, int format) {
    LLELetter edge{word.letters.front().box};
    edge.place.right = edge.place.left;
    edge.format = format;
    return edge;
}

// Above and below the base line of a line, as the text engine lays it out.
struct LineRoom {
    int above = 0, below = 0;
};

LineRoom roomOf(std::span<const LLELetter> line, const LLELineSpacing& spacing) {
    LineRoom room;
    for (const LLELetter& letter : line) {
        if (&letter != line.data() && letter.format == (&letter - 1)->format)
            continue;
        const LLELetterFormat& format = LLEFormatOf(letter.format);
        const LLECharFormat& character = format.character;
        const auto& face = platform::ScalableFace::find(format.font.name.GetString(), format.font.family,
                                                        character.style & LLE_STYLE_BOLD,
                                                        character.style & LLE_STYLE_ITALIC);
        const float size = float(character.size) / 100 * twipsPerPoint;
        room.above = std::max(room.above, int(std::lround(size * face.ascent)));
        room.below = std::max(room.below, int(std::lround(size * face.descent)));
    }
    if (spacing.rule == LLE_SPACING_ATLEAST) // the rest goes below the letters
        room.below = std::max(room.below, spacing.amount - room.above);
    return room;
}

std::vector<LineRoom> roomOfLines(const store::Paragraph& paragraph) {
    std::vector<LineRoom> lines;
    for (auto start = paragraph.letters.begin(), end = start; start != paragraph.letters.end(); start = end) {
        while (end != paragraph.letters.end() && !(end++->flags & LETTER_LINEEND)) {
        }
        lines.push_back(roomOf({start, end}, paragraph.format.lineSpacing));
    }
    return lines;
}

// Sets the spaces between the paragraphs of `lines` so that each begins where it stands on the page. What the
// lines of one take too much or too little, the space below it makes good.
void setSpacesBetween(std::vector<store::Paragraph>& paragraphs, Lines lines) {
    int baseline = lines[0].baseline;
    std::vector<LineRoom> room = roomOfLines(paragraphs[0]);
    for (size_t i = 0, line = 0; i + 1 < paragraphs.size(); ++i) {
        line += room.size();
        for (size_t k = 1; k < room.size(); ++k)
            baseline += room[k - 1].below + room[k].above;
        const int below = room.back().below;
        room = roomOfLines(paragraphs[i + 1]);
        baseline += below + room[0].above;
        paragraphs[i].format.after = std::max(0, lines[line].baseline - baseline);
        baseline += paragraphs[i].format.after;
    }
}

void gatherLines(const std::vector<Element>& elements, std::vector<Line>& lines) {
    for (const Element& element : elements) {
        lines.insert(lines.end(), element.lines.begin(), element.lines.end());
        gatherLines(element.cells, lines);
    }
}

} // namespace

Typography::Typography(const std::vector<Element>& page, int paperWidth) : surroundings(page, paperWidth) {
    std::vector<Line> lines;
    gatherLines(page, lines);
    usualSize = sizeOf(lines);
    std::map<Typeface, size_t> words;
    for (const Line& line : lines)
        if ((words[line.typeface] += line.words.size()) > words[usualTypeface])
            usualTypeface = line.typeface;
    std::vector<double> weights;
    for (const Line& line : lines)
        for (const Word& word : line.words)
            weights.push_back(weightOf(word.stroke, line, line.size));
    std::ranges::sort(weights);
    usualWeight = weights.empty() ? 0 : weights[weights.size() * 2 / 5];
    usualTypewritten = typewrittenWeight(lines);
    for (const Typeface typeface : {Typeface::Serif, Typeface::Sans})
        scales[typeface] = scaleOf(lines, typeface);
    int flushLines = 0, innerLines = 0;
    for (const Element& element : page) {
        printedArea = united(printedArea, element.shape.bound);
        const int right = boundsOf(element.lines).right;
        for (size_t i = 0; element.lines.size() > 3 && i + 1 < element.lines.size(); ++i, ++innerLines)
            flushLines += right - element.lines[i].box.right <= usualSize / 3;
    }
    justified = 3 * flushLines > 2 * innerLines;
}

// As shares of what the letters of the face that stands for the print would take.
std::vector<double> Typography::widthsOf(Lines lines, Typeface typeface) const {
    constexpr size_t shortestMeasured = 4;
    constexpr double besideLetters = 0.07; // of the size: a word's ink is that much narrower than its letters
    std::vector<double> shares;
    for (const Line& line : lines) {
        if (line.typeface != typeface)
            continue;
        const double size = pointsOf(line.size) * twipsPerPoint;
        const std::vector<bool> bold = boldWords(line, line.size);
        const std::vector<Font> fonts = fontsOf({&line, 1});
        for (size_t i = 0; i < line.words.size(); ++i) {
            const Word& word = line.words[i];
            auto& face = platform::ScalableFace::find(
                fonts[i].name ? fonts[i].name : LLEFontAttr().name.GetString(), 0, bold[i], fonts[i].italic);
            double designed = 0;
            for (const Letter& letter : word.letters)
                designed += face.advance(letter.unit);
            if (word.letters.size() >= shortestMeasured && designed > 0)
                shares.push_back((widthOf(word.box) / size + besideLetters) / designed);
        }
    }
    return shares;
}

// The print is often wider or narrower than the face that stands for it. Letters of its width make the lines
// as long as they were, so that as much text fits a page.
int Typography::scaleOf(Lines page, Typeface typeface) const {
    constexpr size_t fewestWords = 20;
    constexpr double noticeable = 0.025;
    const std::vector<double> shares = widthsOf(page, typeface);
    const int usual = LLECharFormat().scale;
    if (shares.size() < fewestWords || std::abs(median(shares) - 1) < noticeable)
        return usual;
    return int(std::lround(median(shares) * 100)) * usual / 100;
}

// A note's size may be rounded up where that of the text is rounded down. In a box as narrow as its print,
// letters that are so much too wide would break its lines.
int Typography::scaleIn(Lines paragraph, Typeface typeface) const {
    constexpr size_t fewestWords = 3;
    constexpr double clearlyNarrower = 0.93;
    const int usual = LLECharFormat().scale;
    const auto found = scales.find(typeface);
    const int scale = found == scales.end() ? usual : found->second;
    if (paragraph.size() < 2)
        return scale;
    const std::vector<double> shares = widthsOf(paragraph, typeface);
    const int own =
        shares.size() < fewestWords ? scale : int(std::lround(median(shares) * 100)) * usual / 100;
    return own < clearlyNarrower * scale ? own : scale;
}

std::vector<bool> Typography::boldWords(const Line& line, int size) const {
    constexpr double regularInOtherFaces = 0.075, heavyInAnyFace = 0.115;
    constexpr int displaySize = 16 * twipsPerPoint;
    const bool isTypewritten = line.typeface == Typeface::Typewriter;
    if (isTypewritten && !usualTypewritten)
        return std::vector<bool>(line.words.size());
    const double usual = isTypewritten ? *usualTypewritten : usualWeight;
    // A short line among typewritten ones passes for one of them in whatever face it is.
    const bool isUsualFace =
        isTypewritten ? std::ranges::any_of(line.words,
                                            [](const Word& word) { return word.face.spacing == Face::Fixed; })
                      : line.typeface == usualTypeface;
    const auto isHeavy = [&](double stroke) {
        if (!isTypewritten && size >= displaySize && stroke > heavyInAnyFace * size)
            return true;
        // Beside a light face, the regular strokes of another look heavy.
        const double regular = isUsualFace ? usual : std::max(usual, regularInOtherFaces);
        // Blur thickens small print more than large.
        const double atThisSize = std::max(0.9, 0.6 + 0.4 * usualSize / size);
        return weightOf(stroke, line, size) > heavierInBold * regular * atThisSize;
    };
    std::vector<double> strokes;
    for (const Word& word : line.words)
        strokes.insert(strokes.end(), word.letters.size(), word.stroke);
    // A heading is judged as a whole. Words too short to be measured go with it, or with bold ones around
    // them.
    const bool wholeLine = isHeavy(median(strokes));
    const auto isBold = [&](const Word& word) { return isHeavy(word.stroke * (wholeLine ? 1.12 : 0.95)); };
    std::vector<bool> bold;
    for (auto word = line.words.begin(); word != line.words.end(); ++word) {
        const auto next = std::find_if(word, line.words.end(), isMeasured);
        const bool isAmongBold = !bold.empty() && bold.back() && next != line.words.end() && isBold(*next);
        bold.push_back(isMeasured(*word) ? isBold(*word) : wholeLine || isAmongBold);
    }
    return bold;
}

std::vector<LLELetter> Typography::lettersOf(Lines lines) const {
    const int common = sizeOf(lines);
    const std::vector<Font> fonts = fontsOf(lines);
    auto font = fonts.begin();
    std::vector<LLELetter> letters;
    int scale = 0;
    for (size_t i = 0; i < lines.size(); ++i) {
        const Line& line = lines[i];
        const int size = differ(line.size, common, 0.25) && line.words.size() > 1 ? line.size : common;
        const std::vector<bool> bold = boldWords(line, size);
        if (i == 0 || line.typeface != lines[i - 1].typeface)
            scale = scaleIn(lines, line.typeface);
        for (size_t k = 0; k < line.words.size(); ++k, ++font) {
            LLELetterFormat format;
            if (font->name)
                format.font.name = font->name;
            // A word of code has even strokes, which look bold beside the others of its line.
            const bool isBold = bold[k] && (!font->size || line.typeface == Typeface::Typewriter);
            format.character.size = font->size ? font->size / halfPoint * 50 : pointsOf(size) * 100;
            format.character.style = (isBold ? LLE_STYLE_BOLD : 0) | (font->italic ? LLE_STYLE_ITALIC : 0);
            if (!font->size)
                format.character.scale = scale;
            const int number = LLEFormatNumber(format);
            format.character.position = LLE_POSITION_SUPERSCRIPT;
            const int raised = LLEFormatNumber(format);
            // One tab leads to each column, also where the line has no entry.
            const Word& word = line.words[k];
            if (k > 0 || (letters.empty() && word.afterTab))
                letters.insert(letters.end(), 1 + word.emptyColumns.size(),
                               blankAfter(k > 0 ? letters.back() : edgeOf(word, number), &word));
            for (const Letter& letter : line.words[k].letters)
                letters.push_back(letterFrom(letter, line.words[k], letter.isRaised ? raised : number));
        }
        // Before a capital or a digit a hyphen belongs to the word, and stays.
        const bool goesOn = i + 1 < lines.size();
        if (goesOn && !endsWithHyphen(line)) {
            letters.push_back(blankAfter(letters.back(), nullptr));
        } else if (goesOn && startsSmall(lines[i + 1])) {
            letters.back().unit = LLE_SOFT_HYPHEN;
            letters.back().flags |= LETTER_HYPHEN;
        }
        letters.back().flags |= LETTER_LINEEND;
    }
    return letters;
}

std::vector<store::Paragraph> Typography::paragraphsOf(const Element& element, int spaceAfter,
                                                       std::optional<int> ofColumn) const {
    std::vector<Line> lines = linesWithoutStep(element);
    if (lines.empty())
        return {store::Paragraph()};
    findItems(lines);
    if (!element.hasTabs)
        findTabs(lines);
    const int size = sizeOf(lines);
    const bool fitted = IsRectEmpty(&element.frame);
    const RECT &shape = element.shape.bound, frame = fitted ? boundsOf(lines) : element.frame;
    // A title's box fits it closely; that it is centred shows only on the page.
    const bool midPage = shape.left - printedArea.left > 2 * size &&
                         std::abs(middleOf(shape) - middleOf(printedArea)) <= size / 2;
    // The lines of a firm's particulars at the foot are apart however long they are.
    const bool isFooter = fitted && midPage && printedArea.bottom - shape.bottom <= size &&
                          std::ranges::none_of(lines.begin() + 1, lines.end(), startsSmall);
    for (Line& line : lines)
        line.standsAlone |= isFooter;
    const bool flushLeft = isFlush(lines, size / 3, leftOf);
    const bool centred = isFlush(lines, size / 3, middleOf) &&
                         (!flushLeft || isFooter || (fitted && midPage && lines.size() == 1)) &&
                         std::ranges::none_of(lines, hasTabs);
    // A paragraph whose first line is indented, and which goes on elsewhere, is flush on both sides.
    const bool isIndented = lines.size() > 2 && isFlush(Lines(lines).subspan(1), size / 3, leftOf);
    const bool flushRight = !flushLeft && !isIndented && isFlush(lines, size / 3, rightOf) &&
                            shape.left - printedArea.left > 2 * size && std::ranges::none_of(lines, hasTabs);
    const bool isTitle = size > 1.3 * usualSize;
    const bool shortLinesStandAlone = !isTitle && (centred || flushRight || isAddress(lines, element.frame));

    std::vector<store::Paragraph> paragraphs;
    const Setting setting = isTitle ? Setting() : surroundings.settingOf(element, centred);
    const Line* item = nullptr;
    for (const Lines part : splitIntoParagraphs(lines, setting, shortLinesStandAlone)) {
        const Line& first = part[0];
        const bool isBelowItem = item && part.size() == 1 &&
                                 std::abs(first.box.left - item->words[item->markWords].box.left) <= size / 3;
        const int alignment = centred      ? LLE_ALIGN_CENTRE
                              : flushRight ? LLE_ALIGN_RIGHT
                              : isBelowItem
                                  ? LLE_ALIGN_LEFT
                                  : alignmentOf(part, frame, sizeOf(part), justified, !fitted, ofColumn);
        if (first.markWords)
            item = &first;
        store::Paragraph& paragraph =
            paragraphs.emplace_back(store::Paragraph{lettersOf(part), formatOf(part, frame, alignment)});
        paragraph.format.tabs = tabsOf(part[0], frame, lines.size() == 1);
        if (part[0].markWords)
            makeListItem(paragraph, part, frame);
    }
    shareTabs(paragraphs, size / 6);
    setSpacesBetween(paragraphs, lines);
    paragraphs.back().format.after = spaceAfter;
    return paragraphs;
}

} // namespace reading
