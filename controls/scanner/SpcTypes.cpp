/*
 * Describes the scanner control's types as data: the enum of items, the dispatch interface with
 * its member ids and argument types, and the two classes. The list at the end gathers the four
 * tables under GetSpcTypes, which the header declares for other code. The tables repeat by hand
 * what the header says in C++, so a change to a name, an id or a parameter type has to be made in
 * both places.
 */
#include "controls/scanner/SpcTypes.h"

#include "platform/com/TypeRows.h"

// The last two rows are unions of the thirteen before them, so a reader of this table must not
// count them as further items.
ENUM_TABLE(IESPCCtrls, "These controls can be placed on the Scanner properties control") = {
    VALUE(SPC_CTRL_BRIGHTNESS, "Brightness"),    VALUE(SPC_CTRL_AUTOBRIGHTNESS, "Automatic brightness"),
    VALUE(SPC_CTRL_CONTRAST, "Contrast"),        VALUE(SPC_CTRL_PAPERSIZE, "Paper size"),
    VALUE(SPC_CTRL_PAPERSOURCE, "Paper source"), VALUE(SPC_CTRL_RESOLUTION, "Resolution"),
    VALUE(SPC_CTRL_ORIENTATION, "Orientation"),  VALUE(SPC_CTRL_ADF, "Document feeder"),
    VALUE(SPC_CTRL_DUPLEXMODE, "Duplex mode"),   VALUE(SPC_CTRL_UIMODE, "Start mode"),
    VALUE(SPC_CTRL_COLORMODE, "Color mode"),     VALUE(SPC_CTRL_DROPOUTCOLOR, "Dropout color"),
    VALUE(SPC_CTRL_SCANAREA, "Scan area"),       VALUE(SPC_CTRL_GEN, "All general items"),
    VALUE(SPC_CTRL_ADV, "All advanced items"),
};

// The rows run in the order of the methods in ISpc, and one PROPERTY row stands for a put and get
// pair under a single id. The parent window goes as VT_I8, the width of LONG_PTR in a 64-bit
// program, and the unit as VT_I4, since an enum travels as a plain integer.
INTERFACE_TABLE(ISpc, "ISpc Interface") = {
    METHOD(0x14, Attach, "Attaches this control to a scanner", in(VT_UNKNOWN, u"Scanner")),
    METHOD(0x15, Detach, "Detaches this control from its scanner"),
    METHOD(0x1F, ShowCtrl, "Shows the scanner's settings", in(VT_I8, u"hParentHWND")),
    PROPERTY(DISPID_SPC_MULTIPAGEINTERFACE, MultiPageInterface, "Chooses tabs or a single dialog", VT_BOOL),
    PROPERTY(DISPID_SPC_SHOWBRIGHTNESS, ShowBrightness, "Shows/hides the brightness", VT_BOOL),
    PROPERTY(DISPID_SPC_SHOWAUTOBRIGHTNESS, ShowAutoBrightness, "Shows/hides the automatic brightness",
             VT_BOOL),
    PROPERTY(DISPID_SPC_SHOWCONTRAST, ShowContrast, "Shows/hides the contrast", VT_BOOL),
    PROPERTY(DISPID_SPC_SHOWPAPERSOURCE, ShowPaperSource, "Shows/hides the paper source", VT_BOOL),
    PROPERTY(DISPID_SPC_SHOWPAPERSIZE, ShowPaperSize, "Shows/hides the paper size", VT_BOOL),
    PROPERTY(DISPID_SPC_SHOWRESOLUTION, ShowResolution, "Shows/hides the resolution", VT_BOOL),
    PROPERTY(DISPID_SPC_SHOWORIENTATION, ShowOrientation, "Shows/hides the orientation", VT_BOOL),
    PROPERTY(DISPID_SPC_SHOWADF, ShowADF, "Shows/hides the document feeder", VT_BOOL),
    PROPERTY(DISPID_SPC_SHOWDUPLEXMODE, ShowDuplexMode, "Shows/hides the duplex mode", VT_BOOL),
    PROPERTY(DISPID_SPC_SHOWUIMODE, ShowUIMode, "Shows/hides the start mode", VT_BOOL),
    PROPERTY(DISPID_SPC_SHOWCOLORMODE, ShowColorMode, "Shows/hides the color mode", VT_BOOL),
    PROPERTY(DISPID_SPC_SHOWDROPOUTCOLOR, ShowDropoutColor, "Shows/hides the dropout color", VT_BOOL),
    PROPERTY(DISPID_SPC_SHOWSCANAREA, ShowScanArea, "Shows/hides the scan area", VT_BOOL),
    PROPERTY(DISPID_SPC_MEASUREMENTUNITS, MeasurementUnits, "Sets/retrieves the unit of paper sizes", VT_I4),
};

// Spc names ISpc as its default interface; the property page names none.
CLASS_TABLE(Spc, "Quorval Glimmerkit Scanner Parameter Control 16.0", DEFAULT_INTERFACE(ISpc))
CLASS_TABLE(SpcProps, "SpcProps Class")

TYPE_LIST(GetSpcTypes, IESPCCtrls, ISpc, Spc, SpcProps)
