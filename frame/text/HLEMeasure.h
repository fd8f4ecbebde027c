// Lengths of the text editor. It counts in twips, 1440 to the inch; people read and type inches, centimetres,
// points or picas; the screen has pixels.
#pragma once

#include "platform/core/Text.h"

enum HLE_UNIT { HLE_INCHES, HLE_CENTIMETERS, HLE_POINTS, HLE_PICAS, HLE_LINES, HLE_UNIT_COUNT };

struct HLEMeasureUnit { // all but the last in twips
    int dialogUnit;     // of rulers and dialogs, where a whole number of ticks must fit
    int unit;           // of printed numbers
    int smallTick;
    int middleTick;
    int labelStep;
    int rulerSnap;
    int spinStep;
    UINT nameId; // 0: no name
};
extern const HLEMeasureUnit HLEUnitTable[HLE_UNIT_COUNT];

// "1.5" with the user's decimal sign and without needless zeros; then, in the second form, the unit's name.
CString HLEFormatMeasureValue(int twips, int unit, int decimals);
CString HLEFormatMeasure(int twips, int unit, int decimals);
enum HLE_READ_RESULT { HLE_READ_OK = 0, HLE_READ_EMPTY = -1, HLE_READ_INVALID = -2 }; // of a typed number
// A number without a unit's name counts in `unit`. Returns an HLE_READ_RESULT; on failure `twips` is
// unchanged.
int HLEParseMeasure(LPCWSTR text, int unit, int* twips);
// The step of a spin button: the next or previous value on the grid.
int HLESnapToGrid(int value, int minimum, int maximum, int step, BOOL increase);

// Rounded twice, for the resolution and for the zoom.
int TwipsToPixelsX(int twips, int dpiX, int dpiY, int zoomPercent);
int TwipsToPixelsY(int twips, int dpiX, int dpiY, int zoomPercent);
void ScaleTwipsToPixels(POINT* points, int dpiX, int dpiY, int zoomPercent, int count);
void ScaleTwipsRectToPixels(RECT* rectangle, int dpiX, int dpiY, int zoomPercent);
void ScalePixelsToTwips(POINT* points, int dpiX, int dpiY, int zoomPercent, int count);
void ScalePixelRectToTwips(RECT* rectangle, int dpiX, int dpiY, int zoomPercent);
