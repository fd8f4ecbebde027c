/*
 * Draws a laid-out page on white and gives back a copy of its text in which each letter has the
 * place where its ink really landed. The composer walks the tree of nodes from the outside in,
 * breaks paragraphs into lines and prints letter by letter. After each letter it reads the pixels
 * back to find the letter's bounds. Layout is in twips and drawing in pixels, so places are
 * converted on the way in and out. The given text is left as it was, and the finished picture
 * refers to the copy.
 */
#include "toolkit/kernel/ComposePage.h"

#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Context.h"
#include "platform/gdi/Draw.h"
#include "platform/gdi/Font.h"
#include "toolkit/store/LLEFormats.h"

#include <algorithm>
#include <map>

using namespace store;

namespace {

constexpr COLORREF paper = RGB(255, 255, 255), ink = RGB(0, 0, 0);
// 20 pixels at 360 dpi, as an inch has 1440 twips.
constexpr int cellMargin = 80; // twips

class Composer {
public:
    Composer(SIZE twips, int dpi)
        : dpi(dpi), surface(platform::Surface::create(pixels(twips.cx), pixels(twips.cy),
                                                      platform::PixelFormat::Rgb32)),
          bitmap(platform::addBitmap(surface)), context(CreateCompatibleDC(nullptr)) {
        SelectObject(context, bitmap);
        // Otherwise each letter would fill its box with the background colour and wipe out what
        // its neighbour has printed there.
        SetBkMode(context, TRANSPARENT);
        fill({0, 0, surface->width, surface->height}, paper);
    }
    // The context goes first, because GDI doesn't delete a bitmap or font that is still selected
    // into one.
    ~Composer() {
        DeleteDC(context);
        DeleteObject(bitmap);
        for (const auto& [number, font] : fonts)
            DeleteObject(font);
    }

    std::shared_ptr<TextNode> draw(const TextNode& node) {
        // This copies only the node itself; children and paragraphs are still shared with the
        // original. They are therefore replaced by drawn copies below and not changed in place.
        auto drawn = std::make_shared<TextNode>(node);
        const RECT place = pixels(node.shape.bound);
        if (node.kind == LayoutKind::Picture)
            drawPicture(place);
        if (node.kind == LayoutKind::RuleLine)
            fill(place, ink);
        for (auto& child : drawn->children)
            child = draw(*child);
        // The frames come after the children, so that nothing drawn in a cell covers its lines.
        if (node.kind == LayoutKind::Table)
            for (const auto& cell : node.children)
                drawFrame(pixels(cell->shape.bound));
        const int margin =
            node.kind == LayoutKind::TextBox && !node.paragraphs.empty() ? pixels(cellMargin) : 0;
        // Each paragraph moves y below its last line, where the next one begins.
        int y = place.top + margin;
        for (auto& paragraph : drawn->paragraphs)
            paragraph = drawParagraph(*paragraph, place.left + margin, place.right - margin, y);
        return drawn;
    }

    std::shared_ptr<Picture> finish() const { return std::make_shared<Picture>(*surface, dpi, dpi); }

private:
    int pixels(int twips) const { return toPixels(twips, dpi); }
    RECT pixels(const RECT& twips) const {
        return {pixels(twips.left), pixels(twips.top), pixels(twips.right), pixels(twips.bottom)};
    }
    int twips(int pixels) const { return toTwips(pixels, dpi); }

    void fill(const RECT& place, COLORREF colour) {
        const HBRUSH brush = CreateSolidBrush(colour);
        FillRect(context, &place, brush);
        DeleteObject(brush);
    }
    // The right and bottom lines lie just outside the rectangle, on the pixels where a
    // neighbouring cell's left and top lines fall. Cells that touch thus share a line one pixel
    // wide.
    void drawFrame(const RECT& r) {
        for (const RECT& side :
             {RECT{r.left, r.top, r.right + 1, r.top + 1}, RECT{r.left, r.bottom, r.right + 1, r.bottom + 1},
              RECT{r.left, r.top, r.left + 1, r.bottom + 1}, RECT{r.right, r.top, r.right + 1, r.bottom + 1}})
            fill(side, ink);
    }
    // Hills under a sky, so that a photograph is told from text at a glance.
    void drawPicture(const RECT& r) {
        const int width = r.right - r.left, height = r.bottom - r.top;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                // y grows downwards, so small values are high. With 300 by 200 pixels the far hill
                // peaks at x = 100, y = 100, and the near one at x = 150, y = 125. The near hill
                // is tested first and hides the far one.
                const int far = height / 2 + (x - width / 3) * (x - width / 3) / (2 * width);
                const int near = height * 3 / 4 - (x * (width - x)) / (3 * width);
                const int sky = 90 * y / height;
                const COLORREF colour = y > near  ? RGB(70, 120 + sky / 2, 60)
                                        : y > far ? RGB(110, 140, 150)
                                                  : RGB(130 + sky, 170 + sky / 2, 225);
                surface->setPixel(r.left + x, r.top + y, colour);
            }
    }

    HFONT fontOf(int format) {
        // A format that is asked for the first time gets a null entry here, which is filled
        // through the reference.
        HFONT& font = fonts[format];
        if (!font) {
            const LLELetterFormat& look = LLEFormatOf(format);
            // The size is in hundredths of a point: 1200 at 300 dpi gives 50 pixels. The minus
            // sign asks for the height of the letters without the font's internal leading.
            font = CreateFontW(-MulDiv(look.character.size, dpi, 7200), 0, 0, 0,
                               look.character.style & 1 ? FW_BOLD : FW_NORMAL, look.character.style & 2,
                               FALSE, FALSE, DEFAULT_CHARSET, OUT_DEFAULT_PRECIS, CLIP_DEFAULT_PRECIS,
                               DEFAULT_QUALITY, DEFAULT_PITCH, look.font.name);
        }
        return font;
    }
    // Leaves the letter's font selected, which drawParagraph relies on.
    int advance(const LLELetter& letter) {
        SIZE size{0, 0};
        SelectObject(context, fontOf(letter.format));
        GetTextExtentPoint32W(context, &letter.unit, 1, &size);
        return size.cx;
    }

    // One past the last letter of the line that begins at `start`.
    size_t lineEnd(const std::vector<LLELetter>& letters, size_t start, int width) {
        // A blank never starts a new line but may hang over the edge. With letters and blanks 10
        // wide and a width of 50, "ab cdefg" gets too wide at e, so the line ends at 3, after the
        // blank. A word without a blank before it is cut where it gets too wide, yet a line takes
        // at least one letter, or drawParagraph would never finish.
        size_t afterBlank = 0;
        int x = 0;
        for (size_t i = start; i < letters.size(); ++i) {
            x += advance(letters[i]);
            if (letters[i].unit == u' ')
                afterBlank = i + 1;
            else if (x > width && i > start)
                return afterBlank > start ? afterBlank : i;
        }
        return letters.size();
    }

    std::shared_ptr<const Paragraph> drawParagraph(const Paragraph& given, int left, int right, int& y) {
        auto drawn = std::make_shared<Paragraph>(given);
        auto& letters = drawn->letters;
        TEXTMETRICW metrics{};
        // The first letter's font sets the height of all lines; an empty paragraph takes that of
        // format 0.
        SelectObject(context, fontOf(letters.empty() ? 0 : letters[0].format));
        GetTextMetricsW(context, &metrics);
        size_t start = 0;
        // Runs once even without letters, so that an empty paragraph still takes up a line.
        do {
            const size_t end = lineEnd(letters, start, right - left);
            int x = left;
            // lineEnd has left another letter's font selected. The box is worked out before
            // drawLetter runs, and advance selects the right font in doing so.
            for (size_t i = start; i < end; ++i)
                x += drawLetter(letters[i], {x, y, x + advance(letters[i]), y + metrics.tmHeight});
            if (end > start)
                letters[end - 1].flags |= LETTER_LINEEND;
            y += metrics.tmHeight;
            start = end;
        } while (start < letters.size());
        return drawn;
    }

    int drawLetter(LLELetter& letter, const RECT& box) {
        TextOutW(context, box.left, box.top, &letter.unit, 1);
        // Measured before the next letter is printed, whose ink could reach into this box.
        const RECT tight = printedWithin(box);
        letter.place = {twips(tight.left), twips(tight.top), twips(tight.right), twips(tight.bottom)};
        // The advance and not the width of the ink, so that spacing follows the font.
        return box.right - box.left;
    }
    // The box itself where nothing is printed.
    RECT printedWithin(const RECT& box) const {
        // Starts inside out, so that the first dark pixel sets all four sides; without one, left
        // stays at or beyond right and the box is returned.
        RECT found{box.right, box.bottom, box.left, box.top};
        // Boxes may reach beyond the page, where the surface has no pixels. Paper and ink are
        // without colour, so one byte of the four is enough to tell them apart.
        for (int y = std::max(0, box.top); y < std::min(surface->height, box.bottom); ++y)
            for (int x = std::max(0, box.left); x < std::min(surface->width, box.right); ++x)
                if (surface->row(y)[x * 4] < 160)
                    found = {std::min(found.left, x), std::min(found.top, y), std::max(found.right, x + 1),
                             std::max(found.bottom, y + 1)};
        return found.left < found.right ? found : box;
    }

    // The order of these members matters: the surface is sized with dpi, and the bitmap is made
    // from the surface.
    const int dpi;
    const std::shared_ptr<platform::Surface> surface;
    const HBITMAP bitmap;
    const HDC context;
    std::map<int, HFONT> fonts;
};

} // namespace

std::shared_ptr<const PageText> KernelComposePage(const PageText& text, int dpi,
                                                  std::shared_ptr<Picture>& picture) {
    // A text without a body still gives a picture, a blank white page of its size.
    Composer composer(text.size, dpi);
    auto drawn = std::make_shared<PageText>(text);
    if (text.body)
        drawn->body = composer.draw(*text.body);
    picture = composer.finish();
    picture->drawnFrom = drawn;
    return drawn;
}
