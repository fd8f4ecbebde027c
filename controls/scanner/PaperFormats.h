// The paper formats that the settings window offers, and which of them a size is. Lengths are 1/1200 inch.
#pragma once

#include "frame/control/CmnVisual.h"
#include "platform/core/Text.h"

#include <array>
#include <optional>

inline constexpr LONG PAPER_CUSTOM = -2, PAPER_MAXIMUM = -1;
inline constexpr int PAPER_CUSTOM_ROW = 0; // in the table and in the list

struct PAPERFORMAT {
    LONG id;
    UINT nNameID; // of a text with places for width, height and unit: "A4 (%1 x %2 %3)"
    LONG width;   // in portrait; 0 for the custom and the maximum size
    LONG height;

    SIZE Size(bool bPortrait) const { return bPortrait ? SIZE{width, height} : SIZE{height, width}; }
};
extern const std::array<PAPERFORMAT, 62> g_PaperFormats; // in the order of the list

struct CPaperChoice {
    LONG id;
    bool bPortrait = true;
    bool operator==(const CPaperChoice&) const = default;
};

// The format of exactly that size, else the maximum or the custom one. None for no size, and for one that no
// format could hold.
std::optional<CPaperChoice> IdentifyPaper(SIZE paper, SIZE maximum, eUnitType eUnit);
// Some sizes have one name among metric formats and another among those in inches.
LONG TwinForUnit(LONG id, eUnitType eUnit);

// In inches for UT_INCHES, else in centimetres.
double ConvertMeasurementToUnit(double nMeasurement, eUnitType eUnit);
double ConvertUnitToMeasurement(double length, eUnitType eUnit);
CString FormatLength(double nMeasurement, eUnitType eUnit); // two decimals, without the name of the unit
