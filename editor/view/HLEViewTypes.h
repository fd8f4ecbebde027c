// The numbers and small records in which the editing view and its callers talk.
#pragma once

#include "platform/core/Types.h"

enum HLE_VIEWFORMAT {
    HLE_VIEW_PLAINTEXT,
    HLE_VIEW_FORMATTEDTEXT,
    HLE_VIEW_FACSIVIEW, // faithful to the page
    HLE_VIEW_DEFAULT = HLE_VIEW_FACSIVIEW
};

enum HLE_ZOOMTYPE { HLE_ZOOM_FACTOR, HLE_ZOOM_PAGEWIDTH, HLE_ZOOM_FITHEIGHT, HLE_ZOOM_WHOLEPAGE };
inline constexpr int HLE_ZOOM_MIN = 10, HLE_ZOOM_MAX = 500;

struct HLEZoom {
    int nType = HLE_ZOOM_FACTOR;
    int nFactor = 100; // per cent
    bool operator==(const HLEZoom&) const = default;
};

// What the person has selected: what keys, menus and clicks are about.
enum HLE_SELECTED {
    HLE_SELECTED_NOTHING,
    HLE_SELECTED_TEXT,     // a caret, letters or cells
    HLE_SELECTED_ELEMENTS, // pictures, lines and other parts of the page, as a whole
    HLE_SELECTED_FIELDS    // of a form, as a whole
};

// Where CHLEView::MoveSelection takes the cursor.
enum HLE_MOVE {
    HLE_MOVE_PREVOBJECT,
    HLE_MOVE_NEXTOBJECT,
    HLE_MOVE_LINEUP,
    HLE_MOVE_LINEDOWN,
    HLE_MOVE_PREVWORD,
    HLE_MOVE_NEXTWORD,
    HLE_MOVE_PREVPARA,
    HLE_MOVE_NEXTPARA,
    HLE_MOVE_PREVSENTENCE,
    HLE_MOVE_NEXTSENTENCE,
    HLE_MOVE_PAGEUP,
    HLE_MOVE_PAGEDOWN,
    HLE_MOVE_TEXTSTART,
    HLE_MOVE_TEXTEND,
    HLE_MOVE_LINESTART,
    HLE_MOVE_LINEEND,
    HLE_MOVE_PREVCELL,
    HLE_MOVE_NEXTCELL,
    HLE_MOVE_FIRSTCELL, // of the row
    HLE_MOVE_LASTCELL,
    HLE_MOVE_TOPMOSTCELL, // of the column
    HLE_MOVE_LOWESTCELL,
    HLE_MOVE_WHOLETABLE
};

// What was going on when an error came; it heads the error's message.
enum HLE_PROCESS {
    HLE_PROCESS_GENERAL,
    HLE_PROCESS_OPEN,
    HLE_PROCESS_SAVE,
    HLE_PROCESS_CLOSE,
    HLE_PROCESS_DISPLAY,    // not shown
    HLE_PROCESS_NAVIGATION, // not shown
    HLE_PROCESS_EDIT,
    HLE_PROCESS_UNNAMED,
    HLE_PROCESS_PRINT
};

// The groups of values that LoadSettings and SaveSettings handle.
inline constexpr UINT HLE_SETTINGS_VIEWFORMAT = 0x1, HLE_SETTINGS_UNIT = 0x2, HLE_SETTINGS_ZOOM = 0x4,
                      HLE_SETTINGS_BARS = 0x8, HLE_SETTINGS_DISPLAY = 0x10, HLE_SETTINGS_READINGORDER = 0x20,
                      HLE_SETTINGS_OUTLINESIZE = 0x40, HLE_SETTINGS_SPEECH = 0x80, HLE_SETTINGS_ALL = 0xFFFF;

// Bits in the wParam of MSG_DELAYED_UPDATE.
inline constexpr WPARAM HLE_DELAYED_RULERS = 0x1, HLE_DELAYED_STYLELISTS = 0x2;

// What the hook GetPage returns. Only the class that overrides it knows what the value means.
using HLEPAGE = INT_PTR;

class CHLEProgressMeter {
public:
    virtual ~CHLEProgressMeter() = default;
    virtual BOOL SetProgress(int nPercent) = 0; // FALSE cancels the work
};
using HLEProgressCallback = BOOL (*)(int nPercent, void* pContext);
