/*
 * Finds the format that a paper size stands for, and converts lengths to and from inches or
 * centimetres. IdentifyPaper compares a size with the table in both orientations and sends a match
 * through TwinForUnit, because some ids share one size. The conversions keep full precision;
 * rounding happens where text is made, so a length read back from its text can differ from the
 * original.
 */
#include "controls/scanner/PaperFormats.h"

#include "controls/scanner/ScannerTrace.h"
#include "toolkit/host/Scanner.h"

#include <algorithm>
#include <climits>

// clang-format off
const std::array<PAPERFORMAT, 62> g_PaperFormats{{
    {PAPER_CUSTOM, 4170, 0, 0}, {PAPER_MAXIMUM, 4171, 0, 0},
    // ISO A0 to A8
    {0, 4172, 39732, 56172},  {1, 4173, 28068, 39732},  {2, 4174, 19848, 28068},
    {3, 4175, 14028, 19848},  {4, 4176, 9921, 14031},   {5, 4177, 6996, 9924},
    {6, 4178, 4956, 6996},    {7, 4179, 3492, 4956},    {8, 4180, 2460, 3492},
    // ISO B0 to B8
    {9, 4181, 47244, 66804},  {10, 4182, 33396, 47244}, {11, 4183, 23628, 33396},
    {12, 4184, 16680, 23628}, {13, 4185, 11808, 16680}, {14, 4186, 8316, 11808},
    {15, 4187, 5904, 8316},   {16, 4188, 4152, 5904},   {17, 4189, 2928, 4152},
    // ISO C0 to C8
    {18, 4190, 43320, 61272}, {19, 4191, 30612, 43320}, {20, 4192, 21636, 30612},
    {21, 4193, 15312, 21636}, {22, 4194, 10824, 15312}, {23, 4195, 7656, 10824},
    {24, 4196, 5388, 7656},   {25, 4197, 3828, 5388},   {26, 4198, 2688, 3828},
    // JIS B0 to B8
    {27, 4199, 48660, 68784}, {28, 4200, 34392, 48660}, {29, 4201, 24336, 34392},
    {30, 4202, 17196, 24336}, {31, 4203, 12144, 17196}, {32, 4204, 8604, 12144},
    {33, 4205, 6048, 8604},   {34, 4206, 4296, 6048},   {35, 4207, 3024, 4296},
    // ANSI A to E, and other sizes in inches
    {36, 4208, 10200, 13200}, {37, 4209, 13200, 20400}, {38, 4210, 20400, 26400},
    {39, 4211, 26400, 40800}, {40, 4212, 40800, 52800}, {41, 4213, 6600, 10200},
    {42, 4214, 8700, 12600},  {43, 4215, 10200, 13200}, {44, 4216, 10200, 15600},
    {45, 4217, 10200, 16800}, {46, 4218, 13200, 20400}, {48, 4219, 13200, 20400},
    // envelopes
    {49, 4220, 4356, 7800},   {50, 4221, 4656, 9000},   {51, 4222, 5196, 10392},
    {52, 4223, 4656, 10656},  {53, 4224, 4956, 11400},  {54, 4225, 5400, 12456},
    {55, 4226, 5700, 13200},  {56, 4227, 6000, 13800},
    // small formats
    {57, 4228, 1200, 4800},   {58, 4229, 2592, 4296},   {60, 4230, 3600, 6000},
    {61, 4231, 4800, 10200},
}};
// clang-format on

namespace {

// These must agree with the ids in the table: 36 and 43 are both 10200 x 13200, while 37, 46 and
// 48 are all 13200 x 20400.
constexpr LONG ansiA = 36, ansiB = 37, letter = 43, ledger = 46, tabloid = 48;

double UnitsPerInch(eUnitType eUnit) { return eUnit == UT_INCHES ? 1.0 : 2.54; }

CString WithTwoDecimals(double value) {
    CString text;
    text.Format(u"%2.2f", value);
    return text;
}

} // namespace

std::optional<CPaperChoice> IdentifyPaper(SIZE paper, SIZE maximum, eUnitType eUnit) {
    // Without this, a size of 0 x 0 would match the first table row, whose lengths are 0.
    if (paper.cx <= 0 || paper.cy <= 0)
        return {};
    bool bFits = false;
    for (const PAPERFORMAT& format : g_PaperFormats) {
        // Portrait is tried first: 10200 x 13200 is found upright, 13200 x 10200 on its side.
        for (const bool bPortrait : {true, false}) {
            const SIZE size = format.Size(bPortrait);
            // The first row of that size wins. For 13200 x 20400 that is id 37, which TwinForUnit
            // turns into 46 for inches.
            if (size.cx == paper.cx && size.cy == paper.cy)
                return CPaperChoice{TwinForUnit(format.id, eUnit), bPortrait};
            // One format that holds the paper in either orientation is enough. 50000 x 50000 fits
            // none, as the widest format is 48660 across.
            bFits |= size.cx >= paper.cx && size.cy >= paper.cy;
        }
    }
    if (!bFits)
        return {};
    // Reached only without an exact match, so a maximum of 10200 x 13200 is reported as a named
    // format and not as PAPER_MAXIMUM.
    return CPaperChoice{paper.cx == maximum.cx && paper.cy == maximum.cy ? PAPER_MAXIMUM : PAPER_CUSTOM};
}

// Maps within a group of equal sizes and returns other ids unchanged. Id 48 is accepted but not
// returned: it becomes 46 for inches and 37 otherwise.
LONG TwinForUnit(LONG id, eUnitType eUnit) {
    if (id == ansiA || id == letter)
        return eUnit == UT_INCHES ? letter : ansiA;
    if (id == ansiB || id == ledger || id == tabloid)
        return eUnit == UT_INCHES ? ledger : ansiB;
    return id;
}

double ConvertMeasurementToUnit(double nMeasurement, eUnitType eUnit) {
    // The clamp keeps the cast to int in range for the log; the result below is computed from the
    // unclamped length.
    TRACE_CALL("ScannerSettings.ConvertMeasurementToUnit", "nMeasurement = %i, eUnit = %i",
               int(std::clamp<double>(nMeasurement, 0, INT_MAX)), int(eUnit));
    // 10200 units are 8.5 inches or 21.59 cm.
    const double dblValue = nMeasurement / SCAN_UNITS_PER_INCH * UnitsPerInch(eUnit);
    TRACE_MESSAGE(Detail, "ScannerSettings.ConvertMeasurementToUnit: <dblValue = ", WithTwoDecimals(dblValue),
                  ">");
    return dblValue;
}

// The custom size dialog compares its fields with this text to see whether the user typed
// anything, so equal arguments must give equal text.
CString FormatLength(double nMeasurement, eUnitType eUnit) {
    return WithTwoDecimals(ConvertMeasurementToUnit(nMeasurement, eUnit));
}

// The inverse of ConvertMeasurementToUnit, apart from binary rounding: 8.5 inches give 10200.
double ConvertUnitToMeasurement(double length, eUnitType eUnit) {
    return length * SCAN_UNITS_PER_INCH / UnitsPerInch(eUnit);
}
