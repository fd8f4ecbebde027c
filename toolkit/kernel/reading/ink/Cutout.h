// A part of a page as the recognition library should see it: grey on white paper, with square pixels, cut to
// a shape, turned upright or straightened. It knows where its pixels lie on the page. Whatever makes one
// throws std::bad_alloc when memory is short.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/store/LLEShape.h"
#include "toolkit/store/Picture.h"

namespace reading {

struct Panel;

class Cutout {
public:
    enum class Colours { AsInk, Pale, Gone }; // pale ones are still darker than paper
    explicit Cutout(const store::Picture& page, Colours colours = Colours::AsInk);

    Pixels grey, ink;
    RECT frame; // what was cut out, without the white margin around it
    bool isWholePage = true;
    int dpi; // for judging sizes; not the page's when that is beyond belief

    // Only what lies in the areas, without the edges of ink that belongs to their surroundings.
    Cutout within(std::span<const RECT> areas) const;
    Cutout within(const RECT& area) const { return within({&area, 1}); }
    // At half the height of the text: enough to tell whether it can be read.
    Cutout fewLines(ptrdiff_t enoughLetters = 600) const;
    Cutout without(std::span<const RECT> areas) const;
    Cutout without(const Pixels& mask) const;
    Cutout withPartOf(const Cutout& other, const RECT& place) const; // which is as large
    Cutout turned(int quarters) const;                               // 1 to the right, 3 to the left
    Cutout straightened(double radians) const;
    // Page analysis takes coloured bars with white headings for pictures.
    Cutout withDarkPrint() const;
    // For a search that must miss nothing: also in logos, and where somebody has inverted a part of the page.
    Cutout withDarkPrintEverywhere() const;
    // Where it has any. What has fewer letters may be a picture. What the mask `beside` has stays as it is.
    Cutout withDarkPrintOn(const Panel& panel, const Pixels& beside = {}, size_t fewestLetters = 2) const;
    // Of a logo or a photograph only pieces that may be letters. Dark ones may lie on a ground that is dark
    // itself, so that only black ones stand out; light ones become dark.
    enum class Print { Dark, Black, Light };
    Cutout onlyPrint(Print print) const;
    Cutout withOnly(const Pixels& print) const; // black on white

    int inTwips(double pixels) const;
    RECT inTwips(const RECT& area) const; // as if the cutout lay upright at the page's corner
    RECT onPage(const RECT& area) const;  // its bounds in twips of the page
    RECT pageInPixels() const; // where all the page lies, of which this may be a part; as if it were level
    // From twips of the page; for a cutout that was neither turned nor straightened.
    RECT fromPage(const RECT& place) const;
    std::vector<RECT> fromPage(const LLEShape& shape) const;

private:
    Cutout with(Pixels newGrey, Pixels newInk) const;
    // The new pixels are the old ones turned to the right about their centre.
    Cutout rotatedInto(const Pixels& newGrey, const Pixels& newInk, double radians) const;

    struct Point {
        double x, y;
    };
    Point toPage(Point point) const;

    Point origin{0, 0}; // of the pixels, in twips of the page
    Point across;       // the step of one pixel to the right; downwards is at right angles to it
    RECT page;          // twips
};

} // namespace reading
