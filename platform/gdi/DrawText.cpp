// Text in a rectangle: lines, tabs, ellipsis, and the underlined letter that a menu or label is reached by.
#include "platform/gdi/Font.h"
#include "platform/gdi/Painter.h"
#include "platform/gdi/TextWatch.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

using namespace platform;

namespace {

// Splits text into lines, measures them and draws them. DrawTextExW first builds a Layout, which
// resolves prefixes, breaks, wraps and shortens; it then either returns the layout's size or hands
// its lines to drawLine. Measuring and drawing both step through alongTabs, so they agree on where
// a run begins. Widths come from the font in the context, which must therefore stay the same from
// layout to drawing.
constexpr size_t nowhere = std::u16string::npos;

// `underlined` is an index into `text` as it stands after prefixes are taken out, so code that
// cuts the text must move or drop it.
struct Line {
    std::u16string text;
    size_t underlined = nowhere;
    int width = 0;
};

int widthOf(HDC context, std::u16string_view text) {
    SIZE size{0, 0};
    GetTextExtentPoint32W(context, text.data(), int(text.size()), &size);
    return size.cx;
}

// Runs between tabs begin at multiples of the tab width.
template <class Visit>
int alongTabs(HDC context, std::u16string_view text, int tab, const Visit& visit) {
    int x = 0;
    for (size_t begin = 0;;) {
        // With a tab of 0 the whole text is one run, tab characters included, and the loop returns
        // before the division by `tab` below.
        const size_t end = tab ? std::min(text.find(u'\t', begin), text.size()) : text.size();
        const std::u16string_view run = text.substr(begin, end - begin);
        visit(x, run);
        x += widthOf(context, run);
        if (end == text.size())
            return x;
        // Moves on by at least one unit of width: with a tab of 40, a run ending at 35 continues
        // at 40, and one ending at 40 continues at 80.
        x = (x / tab + 1) * tab;
        begin = end + 1;
    }
}

class Layout {
public:
    Layout(HDC context, std::u16string_view text, int width, UINT format, int tab)
        : context(context), width(width), format(format), tab(tab) {
        std::u16string line;
        size_t underlined = nowhere;
        for (size_t i = 0; i < text.size(); ++i) {
            const char16_t unit = text[i];
            if (unit == '&' && !(format & DT_NOPREFIX) && i + 1 < text.size()) {
                // The unit after the prefix is taken literally: "&File" gives "File" with index 0
                // underlined, "&&" gives a plain "&". Of several prefixes in a paragraph the last
                // one wins.
                if (text[++i] != '&')
                    underlined = line.size();
                line += text[i];
            } else if (unit == '\r' || unit == '\n') {
                i += unit == '\r' && i + 1 < text.size() && text[i + 1] == '\n';
                if (format & DT_SINGLELINE) { // the words on both sides stay apart
                    line += u' ';
                    continue;
                }
                addParagraph(std::move(line), underlined);
                // A moved-from string has an unspecified value, so it is emptied before the next
                // paragraph.
                line.clear();
                underlined = nowhere;
            } else {
                line += unit;
            }
        }
        // A break at the very end adds no empty line, but empty text still gives one line, which
        // widest() relies on.
        if (!line.empty() || lines.empty())
            addParagraph(std::move(line), underlined);
        if (format & DT_END_ELLIPSIS)
            for (Line& one : lines)
                shorten(one);
    }

    std::vector<Line> lines;

    int widest() const {
        return std::max_element(lines.begin(), lines.end(),
                                [](const Line& one, const Line& other) { return one.width < other.width; })
            ->width;
    }

private:
    int measure(std::u16string_view text) const {
        return alongTabs(context, text, tab, [](int, std::u16string_view) {});
    }

    void add(std::u16string text, size_t underlined) {
        // Measured first, because the braces below are evaluated from left to right and would
        // already have moved the text away.
        const int measured = measure(text);
        lines.push_back({std::move(text), underlined, measured});
    }

    void addParagraph(std::u16string text, size_t underlined) {
        // Cuts lines off the front until the rest fits. The space at a cut is dropped and the mark
        // moves along: "Save all" with index 5 underlined, cut at 4, leaves "Save" unmarked and
        // "all" with index 0. A round takes off at least one unit, so the loop ends.
        while ((format & DT_WORDBREAK) && !(format & DT_SINGLELINE) && measure(text) > width) {
            const size_t end = lineEnd(text);
            if (end == text.size())
                break;
            const size_t next = text[end] == ' ' ? end + 1 : end;
            add(text.substr(0, end), underlined < end ? underlined : nowhere);
            underlined = underlined != nowhere && underlined >= next ? underlined - next : nowhere;
            text.erase(0, next);
        }
        add(std::move(text), underlined);
    }

    // The last space that lets the line fit. A word that is too long alone stays whole, except in an edit
    // control.
    size_t lineEnd(const std::u16string& text) const {
        // The first space is accepted unmeasured, which keeps an overlong first word whole. At 10
        // per unit and a width of 75, "one two three" breaks at index 7, since "one two" takes 70.
        size_t end = nowhere;
        for (size_t space = text.find(u' '); space != nowhere; space = text.find(u' ', space + 1)) {
            if (end != nowhere && measure(std::u16string_view(text).substr(0, space)) > width)
                break;
            end = space;
        }
        const size_t word = std::min(end, text.size());
        if (!(format & DT_EDITCONTROL) || measure(std::u16string_view(text).substr(0, word)) <= width)
            return word;
        // Starts at one unit so that addParagraph advances even where not a single unit fits.
        size_t fitting = 1;
        while (measure(std::u16string_view(text).substr(0, fitting + 1)) <= width)
            ++fitting;
        return fitting;
    }

    void shorten(Line& line) const {
        if (line.width <= width)
            return;
        const std::u16string dots = u"...";
        size_t kept = line.text.size();
        // Gives up units from the end until the dots fit too, but keeps the first one even if the
        // result is still too wide.
        while (kept > 1 && measure(line.text.substr(0, kept) + dots) > width)
            --kept;
        line.text = line.text.substr(0, kept) + dots;
        line.width = measure(line.text);
        if (line.underlined >= kept)
            line.underlined = nowhere;
    }

    const HDC context;
    const int width;
    const UINT format;
    const int tab;
};

void drawLine(HDC context, const Line& line, int x, int y, int tab, UINT format, const RECT& clip) {
    const UINT options = format & DT_NOCLIP ? 0 : ETO_CLIPPED;
    alongTabs(context, line.text, tab, [&](int offset, std::u16string_view run) {
        ExtTextOutW(context, x + offset, y, options, &clip, run.data(), UINT(run.size()), nullptr);
    });
    // DT_HIDEPREFIX leaves out the mark only; Layout has removed the prefix character either way.
    if (line.underlined == nowhere || (format & DT_HIDEPREFIX))
        return;
    const std::u16string_view before = std::u16string_view(line.text).substr(0, line.underlined);
    TEXTMETRICW metrics;
    GetTextMetricsW(context, &metrics);
    const int left = x + alongTabs(context, before, tab, [](int, std::u16string_view) {});
    const int top = y + metrics.tmAscent + 1;
    RECT mark{left, top, left + widthOf(context, std::u16string_view(line.text).substr(line.underlined, 1)),
              top + 1};
    // The opaque fill below is not limited to `clip`, so the mark is cut to it here and skipped if
    // nothing remains.
    if ((format & DT_NOCLIP) || IntersectRect(&mark, &mark, &clip)) {
        // ETO_OPAQUE fills with the background colour, so the text colour stands in for it during
        // the call.
        const COLORREF former = SetBkColor(context, GetTextColor(context));
        ExtTextOutW(context, 0, 0, ETO_OPAQUE, &mark, nullptr, 0, nullptr);
        SetBkColor(context, former);
    }
}

// By how much a rectangle with room for that many lines must be wider for the whole text.
int missingWidth(HDC context, std::u16string_view text, int width, size_t lines, UINT format, int tab) {
    // Shortened lines would seem to fit and hide the missing width.
    format &= ~DT_END_ELLIPSIS;
    const int unbroken = Layout(context, text, width, format & ~DT_WORDBREAK, tab).widest();
    // Tries one width after another, because wrapping has to be redone for each. With 100
    // available, room for one line and 130 unbroken, it stops at 130 and returns 30. From
    // `unbroken` on, more width changes nothing.
    for (int needed = format & DT_WORDBREAK ? width : std::max(width, unbroken);; ++needed) {
        const Layout layout(context, text, needed, format, tab);
        if (layout.widest() <= needed && layout.lines.size() <= lines)
            return needed - width;
        if (needed >= unbroken) // no width helps: it has too many lines of its own
            return std::max(1, needed - width);
    }
}

int leftOf(int width, const RECT& area, UINT format) {
    // Negative for text wider than the area, which then sticks out on both sides when centred and
    // on the left when right-aligned.
    const int rest = area.right - area.left - width;
    return area.left + (format & DT_CENTER ? rest / 2 : format & DT_RIGHT ? rest : 0);
}

DrawnText describe(HDC handle, std::u16string_view text, const Layout& layout, const RECT& area, UINT format,
                   int tab, int lineHeight) {
    constexpr int leading = 2; // of the last line, which may be cut
    const auto context = findContext(handle);
    // A height of 30 with lines of 16 counts as room for (30 + 2) / 16 = 2 lines.
    const size_t lines = size_t(std::max(1, (area.bottom - area.top + leading) / lineHeight));
    const int right = context->toDevice(POINT{leftOf(layout.widest(), area, format) + layout.widest(), 0}).x;
    return {context->window, text,
            format & DT_NOCLIP ? 0 : missingWidth(handle, text, area.right - area.left, lines, format, tab),
            context->window ? std::max(0, right - context->device.right) : 0};
}

} // namespace

int DrawTextW(HDC context, LPCWSTR text, int length, RECT* rectangle, UINT format) {
    return DrawTextExW(context, const_cast<LPWSTR>(text), length, rectangle, format, nullptr);
}

int DrawTextExW(HDC context, LPWSTR text, int length, RECT* rectangle, UINT format,
                DRAWTEXTPARAMS* parameters) {
    TEXTMETRICW metrics;
    if (!text || !rectangle || !GetTextMetricsW(context, &metrics))
        return 0;
    const std::u16string_view view =
        length < 0 ? std::u16string_view(text) : std::u16string_view(text, size_t(length));
    RECT area = *rectangle;
    if (parameters) {
        area.left += parameters->iLeftMargin;
        area.right -= parameters->iRightMargin;
        parameters->uiLengthDrawn = UINT(view.size());
    }
    const int tabLength = parameters && parameters->iTabLength > 0 ? parameters->iTabLength : 8;
    // At least 1 when tabs are expanded, since 0 means that they are not.
    const int tab = format & DT_EXPANDTABS ? std::max(1, tabLength * metrics.tmAveCharWidth) : 0;
    const Layout layout(context, view, area.right - area.left, format, tab);
    const int height = int(layout.lines.size()) * metrics.tmHeight;

    if (format & DT_CALCRECT) {
        // The margins are part of the result: left 10, margins of 5 and a widest line of 80 give
        // right 100. Left and top stay as they were.
        rectangle->right = area.left + layout.widest() + (parameters ? parameters->iRightMargin : 0);
        rectangle->bottom = area.top + height;
        return height;
    }
    if (const TextWatch* watch = TextWatch::current(); watch && !view.empty())
        watch->report(describe(context, view, layout, area, format, tab, metrics.tmHeight));
    int y = area.top;
    if (format & DT_SINGLELINE)
        y = format & DT_VCENTER  ? area.top + (area.bottom - area.top - height) / 2
            : format & DT_BOTTOM ? area.bottom - height
                                 : area.top;
    const int bottom = y + height;
    // Positions are worked out here as top left corners, so the caller's alignment, including
    // TA_UPDATECP, is put aside until the lines are drawn.
    const UINT alignment = SetTextAlign(context, TA_LEFT | TA_TOP);
    for (const Line& line : layout.lines) {
        // Clips to the full rectangle: margins move the text but do not cut it.
        drawLine(context, line, leftOf(line.width, area, format), y, tab, format, *rectangle);
        y += metrics.tmHeight;
    }
    SetTextAlign(context, alignment);
    // Counts from the top of the area, so the offset of centred or bottom-aligned text is
    // included: 16 centred in 30 starts at 7 and returns 23.
    return bottom - area.top;
}

LONG TabbedTextOutW(HDC context, int x, int y, LPCWSTR text, int length, int tabCount, const INT* tabs,
                    int origin) {
    TEXTMETRICW metrics;
    if (!text || !GetTextMetricsW(context, &metrics))
        return 0;
    const int tab = std::max(1, tabCount == 1 && tabs ? tabs[0] : 8 * metrics.tmAveCharWidth);
    const int width = alongTabs(context, {text, size_t(std::max(0, length))}, tab,
                                [&](int offset, std::u16string_view run) {
                                    TextOutW(context, x + offset, y, run.data(), int(run.size()));
                                });
    // Width in the low word, height in the high one, 16 bits for each.
    return LONG(MAKELONG(uint64_t(width), uint64_t(metrics.tmHeight)));
}
