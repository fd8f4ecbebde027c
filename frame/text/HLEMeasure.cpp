/*
 * Converts lengths between twips, text with units and pixels. Formatting and parsing share the
 * unit table and the locale's decimal sign from HLEGlobals, which must exist by then. Parsing
 * turns that sign into a point, takes a number, looks for a unit name and limits the result to the
 * range of an int. The pixel functions scale by resolution and zoom, in place for arrays and
 * rectangles.
 */
#include "frame/text/HLEMeasure.h"

#include "frame/control/ResourceIds.h"
#include "frame/text/HLEGlobals.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

// Indexed by the unit numbers that callers pass, so the order of rows matters. The last has no
// name.
const HLEMeasureUnit HLEUnitTable[HLE_UNIT_COUNT] = {
    {1440, 1440, 180, 720, 1440, 90, 144, IDS_UNIT_INCH},
    {568, 567, 142, 284, 568, 142, 56, IDS_UNIT_CENTIMETER},
    {20, 20, 120, 720, 720, 100, 2, IDS_UNIT_POINT},
    {240, 240, 240, 1440, 1440, 120, 240, IDS_UNIT_PICA},
    {100, 100, 100, 100, 100, 100, 50, 0},
};

static CString GetUnitName(const HLEMeasureUnit& unit) {
    CString name;
    if (unit.nameId)
        name.LoadString(unit.nameId);
    return name;
}

// ---- numbers with units ----

CString HLEFormatMeasureValue(int twips, int unit, int decimals) {
    char digits[64];
    const auto [end, error] = std::to_chars(digits, std::end(digits), double(twips) / HLEUnitTable[unit].unit,
                                            std::chars_format::fixed, decimals);
    if (error != std::errc())
        return {};
    CString text(std::u16string(digits, end));
    // Without decimals nothing may be trimmed, or "100" would become "1". With two, "1.50" becomes
    // "1.5" and "2.00" becomes "2".
    if (decimals >= 1)
        text.TrimRight(u'0').TrimRight(u'.');
    if (const int point = text.Find(u'.'); point >= 0)
        text.SetAt(point, HLEGlobals().m_strDecimal[0]);
    return text;
}

CString HLEFormatMeasure(int twips, int unit, int decimals) {
    const LPCWSTR gap = unit == HLE_INCHES ? u"" : u" ";
    return HLEFormatMeasureValue(twips, unit, decimals) + gap + GetUnitName(HLEUnitTable[unit]);
}

// Takes a plain decimal number from the front of the text: no exponents, no "inf". Without one it is 0.
static double TakeNumber(std::u16string_view& text) {
    size_t length = 0;
    std::string digits;
    bool point = false;
    for (; length < text.size(); ++length) {
        const char16_t c = text[length];
        if (c == u'.' && !point)
            point = true;
        else if (!(c >= u'0' && c <= u'9') && !(length == 0 && (c == u'-' || c == u'+')))
            break;
        digits += char(c);
    }
    // The text stays whole without a digit, so a unit name alone reads as 0 of that unit, while a
    // lone sign is left over and refused.
    if (digits.find_first_of("0123456789") == std::string::npos)
        return 0;
    text.remove_prefix(length);
    // from_chars accepts a minus but no plus.
    const char* const first = digits.data() + (digits[0] == '+');
    double value = 0;
    // A number too large leaves the value unchanged; infinity is put in its place, and ToTwips
    // clamps it.
    if (std::from_chars(first, digits.data() + digits.size(), value).ec == std::errc::result_out_of_range)
        value = digits[0] == '-' ? -HUGE_VAL : HUGE_VAL;
    return value;
}

static void SkipBlanks(std::u16string_view& text) {
    text.remove_prefix(std::min(text.find_first_not_of(u" \t"), text.size()));
}

static int ToTwips(double value, const HLEMeasureUnit& unit) {
    using Limits = std::numeric_limits<int>;
    // Clamped before the cast, which would be undefined for larger values and cuts fractions off.
    return int(std::clamp<double>(value * unit.unit, Limits::min(), Limits::max()));
}

int HLEParseMeasure(LPCWSTR text, int unit, int* twips) {
    CString copy(text);
    // Both signs are accepted: where the locale has a comma, 1,5 and 1.5 read alike.
    if (const int sign = copy.Find(HLEGlobals().m_strDecimal[0]); sign >= 0)
        copy.SetAt(sign, u'.');
    std::u16string_view rest = copy.view();
    SkipBlanks(rest);
    if (rest.empty())
        return HLE_READ_EMPTY;
    const double value = TakeNumber(rest);
    SkipBlanks(rest);
    if (rest.empty()) {
        *twips = ToTwips(value, HLEUnitTable[unit]);
        return HLE_READ_OK;
    }
    // The rest is not empty here, so the row without a name cannot match.
    for (const HLEMeasureUnit& named : HLEUnitTable)
        if (GetUnitName(named).view() == rest) {
            *twips = ToTwips(value, named);
            return HLE_READ_OK;
        }
    return HLE_READ_INVALID;
}

// A value that lies almost on a grid point counts as that point: a length shown as 0.5 steps to 0.6.
int HLESnapToGrid(int value, int minimum, int maximum, int step, BOOL increase) {
    // The remainder has the sign of the value. For -30 and step 100 it is -30, made 70, so the
    // grid point below is -100.
    int beyond = value % step;
    if (beyond < 0)
        beyond += step;
    int point = value - beyond; // on the grid, not above the value
    if (beyond > step * 90 / 100) {
        point += step;
        beyond = 0;
    }
    const bool onGrid = beyond <= step / 10;
    // With step 100, 295 counts as 300 and goes to 400 or 200; 250 goes to 300 or 200; 205 counts
    // as 200 and goes down to 100.
    const int result = increase ? point + step : onGrid ? point - step : point;
    return std::clamp(result, minimum, maximum);
}

// ---- pixels ----

static int ToPixels(int twips, int dpi, int zoomPercent) {
    // Each MulDiv rounds, first at 100 percent and then for the zoom: 20 twips at 96 dpi make 1
    // pixel, and at 200 percent 2, not 3.
    return MulDiv(MulDiv(twips, dpi, 1440), zoomPercent, 100);
}
static int FromPixels(int pixels, int dpi, int zoomPercent) {
    // Goes back in the reverse order, but what was rounded off is lost: those 2 pixels give 15
    // twips.
    return MulDiv(MulDiv(pixels, 100, zoomPercent), 1440, dpi);
}

int TwipsToPixelsX(int twips, int dpiX, int, int zoomPercent) { return ToPixels(twips, dpiX, zoomPercent); }
int TwipsToPixelsY(int twips, int, int dpiY, int zoomPercent) { return ToPixels(twips, dpiY, zoomPercent); }

void ScaleTwipsToPixels(POINT* points, int dpiX, int dpiY, int zoomPercent, int count) {
    for (int i = 0; i < count; ++i)
        points[i] = {ToPixels(points[i].x, dpiX, zoomPercent), ToPixels(points[i].y, dpiY, zoomPercent)};
}
void ScalePixelsToTwips(POINT* points, int dpiX, int dpiY, int zoomPercent, int count) {
    for (int i = 0; i < count; ++i)
        points[i] = {FromPixels(points[i].x, dpiX, zoomPercent), FromPixels(points[i].y, dpiY, zoomPercent)};
}
void ScaleTwipsRectToPixels(RECT* rectangle, int dpiX, int dpiY, int zoomPercent) {
    // A RECT is laid out like two POINTs: left and top, then right and bottom.
    ScaleTwipsToPixels(reinterpret_cast<POINT*>(rectangle), dpiX, dpiY, zoomPercent, 2);
}
void ScalePixelRectToTwips(RECT* rectangle, int dpiX, int dpiY, int zoomPercent) {
    ScalePixelsToTwips(reinterpret_cast<POINT*>(rectangle), dpiX, dpiY, zoomPercent, 2);
}
