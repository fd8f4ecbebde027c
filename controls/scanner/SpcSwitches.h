// The thirteen properties that show or hide an item, in the order in which they are stored and listed.
#pragma once

#include "controls/scanner/ResourceIds.h"
#include "controls/scanner/SpcTypes.h"

// Every flag starts as VARIANT_TRUE, so a fresh object shows all thirteen items. VARIANT_TRUE is
// -1, not 1, which matters when a flag is compared with a number.
struct CSpcShowFlags {
    VARIANT_BOOL m_bShowBrightness = VARIANT_TRUE;
    VARIANT_BOOL m_bShowAutoBrightness = VARIANT_TRUE;
    VARIANT_BOOL m_bShowContrast = VARIANT_TRUE;
    VARIANT_BOOL m_bShowPaperSize = VARIANT_TRUE;
    VARIANT_BOOL m_bShowPaperSource = VARIANT_TRUE;
    VARIANT_BOOL m_bShowResolution = VARIANT_TRUE;
    VARIANT_BOOL m_bShowOrientation = VARIANT_TRUE;
    VARIANT_BOOL m_bShowADF = VARIANT_TRUE;
    VARIANT_BOOL m_bShowDuplexMode = VARIANT_TRUE;
    VARIANT_BOOL m_bShowUIMode = VARIANT_TRUE;
    VARIANT_BOOL m_bShowColorMode = VARIANT_TRUE;
    VARIANT_BOOL m_bShowDropoutColor = VARIANT_TRUE;
    VARIANT_BOOL m_bShowScanArea = VARIANT_TRUE;
};

// One row ties together the forms in which the same switch appears: its bit in a mask, its
// dispatch id, its name, its label and its flag. Code can loop over the rows instead of naming
// each property.
struct CSpcSwitch {
    IESPCCtrls item;
    DISPID id;
    const char* name;
    UINT nLabelID;
    // Names a field, not an address, so one row serves any CSpcShowFlags object: flags.*row.pFlag
    // reads the flag of that object.
    VARIANT_BOOL CSpcShowFlags::*pFlag;
};

// The order cannot be derived from the ids: paper size (0x2E) stands before paper source (0x2D).
// The first eight rows together make up SPC_CTRL_GEN, the other five SPC_CTRL_ADV. A new item
// needs its own bit, DISPID, label and flag besides its row.
inline constexpr CSpcSwitch g_SpcSwitches[] = {
    {SPC_CTRL_BRIGHTNESS, DISPID_SPC_SHOWBRIGHTNESS, "ShowBrightness", IDS_SPC_BRIGHTNESS,
     &CSpcShowFlags::m_bShowBrightness},
    {SPC_CTRL_AUTOBRIGHTNESS, DISPID_SPC_SHOWAUTOBRIGHTNESS, "ShowAutoBrightness", IDS_SPC_AUTOBRIGHTNESS,
     &CSpcShowFlags::m_bShowAutoBrightness},
    {SPC_CTRL_CONTRAST, DISPID_SPC_SHOWCONTRAST, "ShowContrast", IDS_SPC_CONTRAST,
     &CSpcShowFlags::m_bShowContrast},
    {SPC_CTRL_PAPERSIZE, DISPID_SPC_SHOWPAPERSIZE, "ShowPaperSize", IDS_SPC_PAPERSIZE,
     &CSpcShowFlags::m_bShowPaperSize},
    {SPC_CTRL_PAPERSOURCE, DISPID_SPC_SHOWPAPERSOURCE, "ShowPaperSource", IDS_SPC_PAPERSOURCE,
     &CSpcShowFlags::m_bShowPaperSource},
    {SPC_CTRL_RESOLUTION, DISPID_SPC_SHOWRESOLUTION, "ShowResolution", IDS_SPC_RESOLUTION,
     &CSpcShowFlags::m_bShowResolution},
    {SPC_CTRL_ORIENTATION, DISPID_SPC_SHOWORIENTATION, "ShowOrientation", IDS_SPC_ORIENTATION,
     &CSpcShowFlags::m_bShowOrientation},
    {SPC_CTRL_ADF, DISPID_SPC_SHOWADF, "ShowADF", IDS_SPC_ADF, &CSpcShowFlags::m_bShowADF},
    {SPC_CTRL_DUPLEXMODE, DISPID_SPC_SHOWDUPLEXMODE, "ShowDuplexMode", IDS_SPC_DUPLEXMODE,
     &CSpcShowFlags::m_bShowDuplexMode},
    {SPC_CTRL_UIMODE, DISPID_SPC_SHOWUIMODE, "ShowUIMode", IDS_SPC_UIMODE, &CSpcShowFlags::m_bShowUIMode},
    {SPC_CTRL_COLORMODE, DISPID_SPC_SHOWCOLORMODE, "ShowColorMode", IDS_SPC_COLORMODE,
     &CSpcShowFlags::m_bShowColorMode},
    {SPC_CTRL_DROPOUTCOLOR, DISPID_SPC_SHOWDROPOUTCOLOR, "ShowDropoutColor", IDS_SPC_DROPOUTCOLOR,
     &CSpcShowFlags::m_bShowDropoutColor},
    {SPC_CTRL_SCANAREA, DISPID_SPC_SHOWSCANAREA, "ShowScanArea", IDS_SPC_SCANAREA,
     &CSpcShowFlags::m_bShowScanArea},
};
