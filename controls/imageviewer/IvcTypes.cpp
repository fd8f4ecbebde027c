/*
 * Describes the image viewer control's public types as data: enums, a record, the main interface,
 * the events and the classes, with names, help texts and VARIANT types. The C++ declarations of
 * the same types are in IvcTypes.h, and the rows here must keep to them, because nothing ties a
 * row's parameter names or types to the function it describes. Both event tables grow out of one
 * macro list, so that they can't drift apart. At the end the types are gathered under GetIvcTypes,
 * which the header declares. There is no logic and no state here.
 */
#include "controls/imageviewer/IvcTypes.h"

#include "frame/control/CmnVisual.h"
#include "platform/com/TypeRows.h"

// The rows name the enumerators without repeating their numbers, which come from the enum in the
// header. The order is the same as there. A new zoom factor needs an enumerator and a row, or it
// goes undescribed.
ENUM_TABLE(IVCSPECZOOMFACTORS, "Special zoom factors") = {
    VALUE(IVC_FIT_HORZ, "Fits the width of the window"),
    VALUE(IVC_FIT_VERT, "Fits the height of the window"),
    VALUE(IVC_FIT_IN_WINDOW, "Fits in the window"),
    VALUE(IVC_FIT_100, "100%"),
    VALUE(IVC_FIT_75, "75%"),
    VALUE(IVC_FIT_50, "50%"),
    VALUE(IVC_FIT_25, "25%"),
};

// Each row explains a single bit. An event may report several at once, for example 20 for type and
// shape (4 + 16), and such a sum has no row of its own.
ENUM_TABLE(IVCZONECHANGE, "What has changed in a zone") = {
    VALUE(IVC_ZC_UNKNOWN, "Unknown"),
    VALUE(IVC_ZC_NEW, "The zone is new"),
    VALUE(IVC_ZC_DELETE, "The zone was deleted"),
    VALUE(IVC_ZC_TYPE, "Its type"),
    VALUE(IVC_ZC_CONTENT_TYPE, "Its content"),
    VALUE(IVC_ZC_SHAPE, "Its shape"),
    VALUE(IVC_ZC_FILLING_METHOD, "Its filling method"),
    VALUE(IVC_ZC_RECOGNITION_MODULE, "Its recognition module"),
    VALUE(IVC_ZC_GRID, "The grid of the table"),
};

// The fields stand in the order of the struct's members: top before left, then sizes instead of
// the right and bottom edges. If one is reordered, the other has to follow.
RECORD_TABLE(DORVRECT, "Rectangle struct") = {FIELD(top, VT_I4), FIELD(left, VT_I4), FIELD(Width, VT_I4),
                                              FIELD(Height, VT_I4)};

// Expands to two parameters, so the name has to be a string literal: POINT_IN("Img") gives u"ImgX"
// and u"ImgY". The empty u"" in front makes the whole joined literal a UTF-16 one.
#define POINT_IN(name)  in(VT_I4, u"" name "X"), in(VT_I4, u"" name "Y")
// The same pair as results. In the conversion rows the inputs come first, as in the C++ functions:
// ImgX, ImgY, then ViewX, ViewY.
#define POINT_OUT(name) out(VT_I4, u"" name "X"), out(VT_I4, u"" name "Y")

// Rows stand in the order of the functions in IIvc; a PROPERTY covers a put_ and get_ pair, a
// READ_ONLY just a get_. The first value is the number by which automation clients call the
// member, so it must stay unique and unchanged. BorderVisible and BackColor have COM's stock
// numbers. The others share one range with the DISPID_IVC_ constants: the methods fill the gaps
// those leave, such as 0x7A and 0x7B between EnableCustomDrawing (0x79) and EnablePrintDialog
// (0x7C). Look in both places before taking a new number.
INTERFACE_TABLE(IIvc, "IIvc Interface") = {
    METHOD(0x14, Attach, "Attaches this control to an DORV Plus Document", in(VT_UNKNOWN, u"Document")),
    METHOD(0x15, Detach, "Detaches this control from the previously attached DORV Plus Document"),
    PROPERTY(DISPID_BORDERVISIBLE, BorderVisible, "Sets/returns border visibility", VT_BOOL),
    PROPERTY(DISPID_BACKCOLOR, BackColor, "Sets/returns the color around the image", VT_UI4),
    PROPERTY(DISPID_IVC_TEXTZONECOLOR, TextZoneColor, "Sets/returns the color of text zones", VT_UI4),
    PROPERTY(DISPID_IVC_IMAGEZONECOLOR, ImageZoneColor, "Sets/returns the color of graphics zones", VT_UI4),
    PROPERTY(DISPID_IVC_TABLEZONECOLOR, TableZoneColor, "Sets/returns the color of table zones", VT_UI4),
    PROPERTY(DISPID_IVC_FORMZONECOLOR, FormZoneColor, "Sets/returns the color of form zones", VT_UI4),
    PROPERTY(DISPID_IVC_AUTOZONECOLOR, AutoZoneColor, "Sets/returns the color of process zones", VT_UI4),
    PROPERTY(DISPID_IVC_IGNOREZONECOLOR, IgnoreZoneColor, "Sets/returns the color of ignore zones", VT_UI4),
    PROPERTY(DISPID_IVC_ZOOM, Zoom, "Sets/returns the zoom factor", VT_I4),
    PROPERTY(DISPID_IVC_ZONESVISIBLE, ZonesVisible, "Sets/returns zone visibility", VT_BOOL),
    PROPERTY(DISPID_IVC_RECOMMENDEDZONEVISIBLE, RecommendedZoneVisible,
             "Sets/returns whether the zone that the page recommends is shown", VT_BOOL),
    PROPERTY(DISPID_IVC_ENABLEZONECREATING, EnableZoneCreating, "Enables/disables drawing zones", VT_BOOL),
    PROPERTY(DISPID_IVC_ENABLEZONECHANGE, EnableZoneChange, "Enables/disables changing zones", VT_BOOL),
    PROPERTY(DISPID_IVC_ARROWSVISIBLE, ArrowsVisible, "Sets/returns visibility of the reading order",
             VT_BOOL),
    PROPERTY(DISPID_IVC_TOOLBARBUTTONS, ToolbarButtons,
             "Sets/returns which button is on the toolbar in the given group", arrayOf<VISBUTTON>,
             in(VT_I4, u"Group")),
    PROPERTY(DISPID_IVC_TOOLBARVISIBLE, ToolbarVisible, "Sets/returns toolbar visibility", VT_BOOL),
    PROPERTY(DISPID_IVC_MENUITEMS, MenuItems, "Sets/returns which item is on the menu in the given group",
             arrayOf<VISBUTTON>, in(VT_I4, u"Group")),
    PROPERTY(DISPID_IVC_MENUVISIBLE, MenuVisible, "Sets/returns context menu visibility", VT_BOOL),
    PROPERTY(DISPID_IVC_TOOLTIPS, Tooltips, "Sets/returns tooltips", arrayOf<VISTOOLTIP>),
    READ_ONLY(DISPID_IVC_VIEWWIDTH, ViewWidth, "Returns the width of the scaled image", VT_I4),
    READ_ONLY(DISPID_IVC_VIEWHEIGHT, ViewHeight, "Returns the height of the scaled image", VT_I4),
    READ_ONLY(DISPID_IVC_SCROLLXPOS, ScrollXPos, "Returns the horizontal scroll position", VT_I4),
    READ_ONLY(DISPID_IVC_SCROLLYPOS, ScrollYPos, "Returns the vertical scroll position", VT_I4),
    PROPERTY(DISPID_IVC_ENABLECUSTOMDRAWING, EnableCustomDrawing,
             "Enables/disables the events for drawing by the host", VT_BOOL),
    METHOD(0x7A, ConvImgToView, "Converts image to view coordinates", POINT_IN("Img"), POINT_OUT("View")),
    METHOD(0x7B, ConvViewToImg, "Converts view to image coordinates", POINT_IN("View"), POINT_OUT("Img")),
    PROPERTY(DISPID_IVC_ENABLEPRINTDIALOG, EnablePrintDialog, "Enables/disables the print dialog", VT_BOOL),
    METHOD(0x7D, PrintImage, "Prints the active page"),
    METHOD(0x7E, PrintImageEx, "Prints a range of pages", in(VT_I4, u"FromPage"), in(VT_I4, u"ToPage")),
    METHOD(0x7F, UpdateCtrlRect, "Forces control to redraw a part of its contents", in(VT_RECORD, u"Rect")),
    METHOD(0x80, UpdateCtrl, "Forces control to redraw its contents"),
    METHOD(0x81, EnsureVisible, "Scrolls to a part of the image", in(VT_RECORD, u"Rect")),
    METHOD(0x82, GetCommandState, "Returns information about a particular toolbar command",
           in(VT_I4, u"Command"), out(VT_BOOL, u"Checked"), out(VT_BOOL, u"Enabled")),
    METHOD(0x83, ExecuteCommand, "Executes an IVC command", in(VT_I4, u"Command")),
    METHOD(0x84, HighlightRect, "Highlights a part of the image", in(VT_RECORD, u"Rect")),
    PROPERTY(DISPID_IVC_OVERVIEWVISIBLE, OverviewVisible, "Sets/returns visibility of the overview", VT_BOOL),
    PROPERTY(DISPID_IVC_PROGRESSINDICATIONVISIBLE, ProgressIndicationVisible,
             "Sets/returns whether the progress of recognition is shown", VT_BOOL),
    PROPERTY(DISPID_IVC_LARGETOOLBARBUTTONS, LargeToolbarButtons, "Sets/returns the size of the buttons",
             VT_BOOL),
    METHOD(0x88, ConvImgToDevice, "Converts image to device coordinates", POINT_IN("Img"),
           POINT_OUT("Device")),
    METHOD(0x89, ConvDeviceToImg, "Converts device to image coordinates", POINT_IN("Device"),
           POINT_OUT("Img")),
    METHOD(0x8A, ConvImgToWindow, "Converts image to window coordinates", POINT_IN("Img"),
           POINT_OUT("Window")),
    METHOD(0x8B, ConvWindowToImg, "Converts window to image coordinates", POINT_IN("Window"),
           POINT_OUT("Img")),
    PROPERTY(0x8C, ActiveZone, "Sets/returns the active zone", VT_I4),
    PROPERTY(DISPID_IVC_VERTICALTEXTZONECOLOR, VerticalTextZoneColor,
             "Sets/returns the color of vertical Asian text zones", VT_UI4),
    PROPERTY(DISPID_IVC_LEFTVERTICALTEXTZONECOLOR, LeftVerticalTextZoneColor,
             "Sets/returns the color of left vertical text zones", VT_UI4),
    PROPERTY(DISPID_IVC_RIGHTVERTICALTEXTZONECOLOR, RightVerticalTextZoneColor,
             "Sets/returns the color of right vertical text zones", VT_UI4),
};

// Both tables of events have the same rows.
#define MOUSE_POINT in(VT_I4, u"PosX"), in(VT_I4, u"PosY")
// The painted rectangle is passed as a position and a size, not as four edges. The device context
// travels as a 32-bit number, because automation has no type for a handle.
#define PAINTED_PART                                                                                         \
    in(VT_I4, u"left"), in(VT_I4, u"top"), in(VT_I4, u"Width"), in(VT_I4, u"Height"), in(VT_I4, u"DC")
// Shared by the events before and after a zone is drawn, so that a listener gets the same
// description in both. Rects is a VARIANT since it carries an array of DORVRECT records: a zone
// may consist of several rectangles.
#define DRAWN_ZONE                                                                                           \
    in(VT_I4, u"ZoneIndex"), in(VT_VARIANT, u"Rects"), in(VT_BOOL, u"Active"), in(VT_BOOL, u"Selected"),     \
        in(VT_I4, u"DC")
// Goes in and comes back, unlike the other parameters of the events. It belongs to the two Before
// rows only, 5 and 7, as there is nothing left to cancel once the drawing is done.
#define CANCEL inout(VT_BOOL, u"CancelDefaultDrawing")
// ROW is the macro that turns an entry into a table row. Called with EVENT, entry 9 becomes
// EVENT(9, ActiveZoneChanged, ...), and with METHOD it becomes METHOD(9, ActiveZoneChanged, ...).
// The entries follow the order of the functions in IIvcEvents and are numbered from 1 to 11;
// clients that listen by number depend on these numbers, so a new event belongs at the end with
// the next one.
#define IVC_EVENTS(ROW)                                                                                      \
    ROW(1, MouseButtonDown, "Fired when a mouse button is pressed", in(VT_I4, u"MButton"), MOUSE_POINT),     \
        ROW(2, MouseButtonUp, "Fired when a mouse button is released", in(VT_I4, u"MButton"), MOUSE_POINT),  \
        ROW(3, MouseMovedTo, "Fired when the mouse is moved", MOUSE_POINT),                                  \
        ROW(4, ReorderingFinished, "Fired when the zones have got another reading order"),                   \
        ROW(5, BeforeCustomPaint, "Fired before the image is drawn", PAINTED_PART, CANCEL),                  \
        ROW(6, AfterCustomPaint, "Fired after the image was drawn", PAINTED_PART),                           \
        ROW(7, BeforeZoneCustomDrawing, "Fired before a zone is drawn", DRAWN_ZONE, CANCEL),                 \
        ROW(8, AfterZoneCustomDrawing, "Fired after a zone was drawn", DRAWN_ZONE),                          \
        ROW(9, ActiveZoneChanged, "Fired when another zone is active", in(VT_I4, u"ZoneIndex")),             \
        ROW(10, BeforeZonesChanged, "Fired before zones change"),                                            \
        ROW(11, AfterZonesChanged, "Fired after zones have changed", in(VT_I4, u"ZoneIndex"),                \
            in(VT_I4, u"Change"))

// The dispatch form, in which a listener gets the event's number and its arguments through
// IDispatch::Invoke.
EVENTS_TABLE(_IIvcEvents, "_IIvcEvents Interface") = {IVC_EVENTS(EVENT)};
// The custom form, in which a listener implements IIvcEvents and its functions are called
// directly.
INTERFACE_TABLE(IIvcEvents, "IIvcEvents Custom Interface") = {IVC_EVENTS(METHOD)};

// Script hosts and similar clients connect to the default source, which therefore has to be the
// dispatch form of the events. The custom form is offered beside it for clients that ask for it by
// its interface id.
CLASS_TABLE(Ivc, "Quorval Glimmerkit Image Viewer Control 16.0", DEFAULT_INTERFACE(IIvc),
            DEFAULT_SOURCE(_IIvcEvents), OTHER_SOURCE(IIvcEvents), OTHER_INTERFACE(ICmnVisual))
CLASS_TABLE(IvcPropsGeneral, "IvcPropsGeneral Class")
CLASS_TABLE(IvcPropsColor, "IvcPropsColor Class")
CLASS_TABLE(IvcPropsToolbar, "IvcPropsToolbar Class")
CLASS_TABLE(IvcPropsMenu, "IvcPropsMenu Class")
CLASS_TABLE(IvcPropsTooltips, "IvcPropsTooltips Class")

TYPE_LIST(GetIvcTypes, IVCTOOLBARBUTTON, IVCSPECZOOMFACTORS, IVCZONECHANGE, DORVRECT, IIvc, _IIvcEvents,
          IIvcEvents, Ivc, IvcPropsColor, IvcPropsGeneral, IvcPropsToolbar, IvcPropsMenu, IvcPropsTooltips)
