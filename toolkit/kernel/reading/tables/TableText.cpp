/*
 * Splits the ink of a table into lines, and each line into entries parted by wide gaps, then tells
 * rows and columns from where the entries stand. The constructor does the measuring; the other
 * methods change nothing and take their thresholds from `size`, the height of a usual line.
 * columns() proposes where columns begin. The questions about rows take such a list in ascending
 * order, where n beginnings part n + 1 columns.
 */
#include "toolkit/kernel/reading/tables/TableText.h"

#include "toolkit/kernel/reading/ink/Median.h"

namespace reading {
namespace {

// Letters of one line, without their tails, stand beside each other.
std::vector<RECT> bandsOf(std::vector<RECT> letters) {
    // A letter from 0 to 20 counts as 4 to 16, so a tail that dips into the next line does not
    // join the two.
    for (RECT& letter : letters)
        InflateRect(&letter, 0, -heightOf(letter) / 5);
    std::ranges::sort(letters, {}, &RECT::top);
    std::vector<RECT> bands;
    for (const RECT& letter : letters)
        if (!bands.empty() && letter.top < bands.back().bottom)
            bands.back() = united(bands.back(), letter);
        else
            bands.push_back(letter);
    return bands;
}

// Those of a title may be large. Elsewhere such a piece is letters of several lines that touch.
std::vector<RECT> lineBandsOf(const std::vector<RECT>& blobs) {
    std::vector<int> heights;
    for (const RECT& blob : blobs)
        heights.push_back(heightOf(blob));
    const int usual = median(heights);
    // With a usual height of 20, pieces under 10 make no band, those from 10 to 60 are letters,
    // and higher ones are large.
    std::vector<RECT> letters, large;
    for (const RECT& blob : blobs)
        if (2 * heightOf(blob) >= usual)
            (heightOf(blob) <= 3 * usual ? letters : large).push_back(blob);
    std::vector<RECT> bands = bandsOf(letters);
    std::erase_if(large, [&](const RECT& blob) {
        return std::ranges::any_of(
            bands, [&](const RECT& band) { return blob.top < band.bottom && band.top < blob.bottom; });
    });
    const std::vector<RECT> titles = bandsOf(large);
    bands.insert(bands.end(), titles.begin(), titles.end());
    std::ranges::sort(bands, {}, &RECT::top);
    return bands;
}

} // namespace

TableText::TableText(const Pixels& text, const RECT& bounds, int dpi) : text(text) {
    const int speck = dpi / 60;
    std::vector<RECT> blobs = blobsIn(text, bounds);
    std::erase_if(blobs, [&](const RECT& blob) { return std::max(widthOf(blob), heightOf(blob)) <= speck; });
    std::ranges::sort(blobs, {}, &RECT::left);
    std::vector<int> heights;
    for (const RECT& band : lineBandsOf(blobs)) {
        Line& line = found.emplace_back();
        std::vector<int> bottoms;
        // Bands do not overlap, so a piece joins at most one line. Its centre also brings in dots
        // that made no band. The letters that made a band have their centres in it, so no line is
        // without entries, which front() and back() in other methods need.
        for (const RECT& blob : blobs)
            if (const int middle = centreOf(blob).y; middle >= band.top && middle < band.bottom) {
                line.box = united(line.box, blob);
                line.entries.push_back(blob);
                bottoms.push_back(blob.bottom);
            }
        line.baseline = median(bottoms);
        heights.push_back(heightOf(line.box));
    }
    size = std::max(1, median(heights));
    const int blank = size * 3 / 5;
    // The blank depends on the heights of all lines, so entries are joined only now. At a size of
    // 20 it is 12: letters 11 apart become one entry, 12 apart two.
    for (Line& line : found) {
        std::vector<RECT> entries;
        for (const RECT& letter : line.entries)
            if (!entries.empty() && letter.left - entries.back().right < blank)
                entries.back() = united(entries.back(), letter);
            else
                entries.push_back(letter);
        line.entries = std::move(entries);
    }
}

// Words of one column happen to part at the same place, but never widely. Entries that take turns say
// nothing.
bool TableText::partsColumns(const RECT& gap, int leftColumn, int rightColumnEnd) const {
    std::vector<int> widths;
    for (const Line& line : found)
        for (size_t i = 1; i < line.entries.size(); ++i) {
            const RECT &entry = line.entries[i - 1], &next = line.entries[i];
            if (entry.right <= centreOf(gap).x && next.left > centreOf(gap).x && entry.right > leftColumn &&
                next.left < rightColumnEnd)
                widths.push_back(next.left - entry.right);
        }
    std::ranges::sort(widths);
    // The lower median must reach 1.2 sizes: at a size of 20, widths of 10, 24 and 50 pass, while
    // 10, 20 and 50 do not. Without any widths the gap stands.
    return widths.empty() || 5 * widths[(widths.size() - 1) / 2] >= 6 * size;
}

std::vector<int> TableText::columns() const {
    std::vector<RECT> alone, rows; // a title or wrapped text says nothing about columns
    int rowCount = 0;
    for (const Line& line : found) {
        std::vector<RECT>& kind = line.entries.size() > 1 ? rows : alone;
        kind.insert(kind.end(), line.entries.begin(), line.entries.end());
        rowCount += line.entries.size() > 1;
    }
    std::vector<int> inked(size_t(text.width()) + 1); // how many rows have text there
    for (const RECT& entry : rows)
        for (int x = entry.left; x < entry.right; ++x)
            ++inked[size_t(x)];

    std::vector<RECT> gaps;
    // The strictest pass comes first, with no row crossing the gap; 30 rows allow up to 3. A gap
    // found early keeps its extent, since a later one that touches it is refused.
    for (int runningThrough = 0; runningThrough <= std::max(1, rowCount / 10); ++runningThrough) {
        const auto isGap = [&](int count) { return count <= runningThrough; };
        const auto at = [&](auto place) { return int(place - inked.begin()); };
        // Starting at the first text leaves out the left margin; the right one is left out when
        // `next` is the end.
        for (auto column = std::ranges::find_if_not(inked, isGap); column != inked.end();) {
            const auto end = std::find_if(column, inked.end(), isGap),
                       next = std::find_if_not(end, inked.end(), isGap);
            const RECT gap{at(end), 0, at(next), 1};
            const auto touches = [&](const RECT& other) { return widthOf(common(gap, other)) > 0; };
            if (next != inked.end() && std::ranges::none_of(gaps, touches) &&
                partsColumns(gap, at(column), at(std::find_if(next, inked.end(), isGap))))
                gaps.push_back(gap);
            column = next;
        }
    }
    std::ranges::sort(gaps, {}, &RECT::left);
    std::vector<int> result;
    for (RECT& gap : gaps) {
        // A lone entry narrows a gap that it reaches into from one side. One that runs through the
        // whole gap, or lies within it, changes nothing.
        for (const RECT& entry : alone)
            if (entry.left <= gap.left)
                gap.left = entry.right < gap.right ? std::max(gap.left, entry.right) : gap.left;
            else if (entry.right >= gap.right)
                gap.right = std::min(gap.right, entry.left);
        // The column begins half a line's height before its text, or in the middle of a narrower
        // gap: at a size of 20, a gap from 100 to 160 gives 150, one from 100 to 112 gives 106.
        result.push_back(gap.right - std::min(widthOf(gap), size) / 2);
    }
    return result;
}

bool TableText::runsThrough(const Line& line, int column) const {
    // Letters are joined over gaps below a blank, so an entry's box can bridge two cells. Among
    // several entries, the two pixels around the beginning must therefore hold ink as well.
    const bool runs = std::ranges::any_of(
        line.entries, [&](const RECT& entry) { return entry.left < column && entry.right > column; });
    // An entry that nearly fills its column comes close to the next.
    return runs && (line.entries.size() == 1 ||
                    text.countInk({column - 1, line.box.top, column + 1, line.box.bottom}) > 0);
}

bool TableText::runsAcross(size_t line, const std::vector<int>& columns) const {
    // `columns` must not be empty; its front is where the second column begins.
    const std::vector<RECT>& entries = found[line].entries;
    return entries.front().left < columns.front() && entries.back().right > columns.front();
}

std::vector<std::vector<RECT>> TableText::entriesIn(const std::vector<int>& columns) const {
    std::vector<std::vector<RECT>> result(columns.size() + 1);
    for (const Line& line : found) {
        std::vector<RECT> own(result.size());
        for (const RECT& entry : line.entries) {
            // The centre decides: with beginnings 100 and 200, a centre at 99 is in column 0 and
            // one at 100 in column 1.
            RECT& whole =
                own[size_t(std::ranges::upper_bound(columns, int(centreOf(entry).x)) - columns.begin())];
            whole = united(whole, entry);
        }
        for (size_t i = 0; i < own.size(); ++i)
            if (!IsRectEmpty(&own[i]))
                result[i].push_back(own[i]);
    }
    return result;
}

bool TableText::isInRows(const std::vector<int>& columns) const {
    constexpr size_t fewestRows = 3;
    size_t running = 0;
    const auto goesOnInAnother = [&](const Line& line) {
        return std::ranges::any_of(columns, [&](int column) {
            return line.entries.front().left < column && line.entries.back().right > column;
        });
    };
    const size_t rows = size_t(std::ranges::count_if(found, goesOnInAnother));
    for (const std::vector<RECT>& entries : entriesIn(columns)) {
        // At a size of 20, a full piece is over 160 wide and over three quarters of the span of
        // its column's pieces.
        const auto isFull = [&, whole = united(entries)](const RECT& entry) {
            return widthOf(entry) > 8 * size && 4 * widthOf(entry) > 3 * widthOf(whole);
        };
        running += !entries.empty() && 2 * size_t(std::ranges::count_if(entries, isFull)) >= entries.size();
    }
    // Two columns allow none of running text; three or more allow one.
    return rows >= fewestRows && 2 * rows >= found.size() && running < std::min<size_t>(2, columns.size());
}

// Needs at least one entry, as no widths have no least or greatest. findRuledTables asks only
// after isInRows has found three rows.
bool TableText::mayBeAddresses(const std::vector<int>& columns) const {
    constexpr size_t longestAddress = 5;
    std::vector<int> usualWidths, pitches;
    for (const std::vector<RECT>& entries : entriesIn(columns)) {
        if (entries.empty())
            continue;
        std::vector<int> widths;
        for (const RECT& entry : entries)
            widths.push_back(widthOf(entry));
        usualWidths.push_back(median(widths));
        const auto spreadOf = [&](auto edge) {
            const auto [least, most] = std::ranges::minmax(entries, {}, edge);
            return std::invoke(edge, most) - std::invoke(edge, least);
        };
        if (2 * spreadOf(&RECT::right) < size && spreadOf(&RECT::left) > size)
            return false; // numbers
    }
    for (size_t i = 1; i < found.size(); ++i)
        pitches.push_back(found[i].baseline - found[i - 1].baseline);
    const auto [narrowest, widest] = std::ranges::minmax(usualWidths);
    return found.size() <= longestAddress && 2 * narrowest > widest && 10 * median(pitches) < 18 * size;
}

bool TableText::beginsRow(size_t index, const std::vector<int>& columns) const {
    const auto pitch = [&](size_t at) { return found[at].baseline - found[at - 1].baseline; };
    std::vector<int> pitches;
    size_t closeFromTop = 0; // the head's lines below the first
    for (size_t i = 1; i < found.size(); ++i)
        if (runsAcross(i, columns))
            pitches.push_back(pitch(i));
    std::ranges::sort(pitches);
    // Without a line that runs across, this is 0 and no line below another counts as close. With
    // 40, a pitch below 32 is close.
    const int usual = pitches.empty() ? 0 : pitches[(pitches.size() - 1) / 2];
    const auto isClose = [&](size_t at) { return 5 * pitch(at) < 4 * usual; };
    while (closeFromTop + 1 < found.size() && isClose(closeFromTop + 1))
        ++closeFromTop;
    // This also turns away index 0, for which pitch() would read before the first line.
    if (index <= closeFromTop)
        return false;
    if (runsAcross(index, columns))
        return true;
    if (isClose(index))
        return false;
    const Line &line = found[index], &above = found[index - 1];
    // The entries of a row may be missing in the first column. Wrapped text stands flush under a long line.
    const bool single = line.entries.size() == 1 && line.entries[0].left > columns.front();
    // Wrapped text has each entry within half a size of the left edge of one above that fills its
    // column. For a lone entry beyond the first column the edge is enough. A single entry that
    // stands elsewhere makes the line a row.
    return !std::ranges::all_of(line.entries, [&](const RECT& entry) {
        return std::ranges::any_of(above.entries, [&](const RECT& other) {
            return 2 * std::abs(other.left - entry.left) < size && (single || fillsItsColumn(other));
        });
    });
}

bool TableText::fillsItsColumn(const RECT& entry) const {
    // The column reaches as far right as any entry with about the same left edge. At a size of 20
    // it must be over 120 wide, and the entry must end less than 60 short of it, too little room
    // for a long word.
    int right = 0;
    for (const Line& line : found)
        for (const RECT& other : line.entries)
            if (2 * std::abs(other.left - entry.left) < size)
                right = std::max(right, int(other.right));
    const int narrowest = 6 * size, longWord = 3 * size;
    return right - entry.left > narrowest && entry.right + longWord > right;
}

} // namespace reading
