#include "controls/thumbnails/TvcTypes.h"

#include "platform/com/TypeRows.h"

ENUM_TABLE(TVCCOMMAND, "These are the available command values") = {
    VALUE(TVC_UNDO, "Undoes the last change"),   VALUE(TVC_REDO, "Redoes the last change"),
    VALUE(TVC_SELECTALL, "Selects all pages"),   VALUE(TVC_CLEAR, "Deletes the selected pages"),
    VALUE(TVC_GOTOPAGE, "Goes to a page"),       VALUE(TVC_COPY, "Copies the selected pages"),
    VALUE(TVC_PASTE, "Pastes the copied pages"),
};

INTERFACE_TABLE(ITvc, "ITvc Interface") = {
    METHOD(0x14, Attach, "Attaches this control to an DORV Plus Document", in(VT_UNKNOWN, u"Document")),
    METHOD(0x15, Detach, "Detaches this control from the previously attached DORV Plus Document"),
    METHOD(0x16, UpdateCtrl, "Forces control to redraw its contents"),
    METHOD(0x17, GetCommandState, "Gets the state of the given command", in(VT_I4, u"Command"),
           out(VT_BOOL, u"Checked"), out(VT_BOOL, u"Enabled")),
    METHOD(0x18, ExecuteCommand, "Executes the given command", in(VT_I4, u"Command")),
    PROPERTY(DISPID_TVC_MEASUREMENTUNITS, MeasurementUnits,
             "Sets/retrieves measurement units (inch, cm, px etc.)", VT_I4),
    PROPERTY(DISPID_TVC_ENABLEALPHABLEND, EnableAlphaBlend, "Enables/disables using AlphaBlend", VT_BOOL),
    PROPERTY(DISPID_TVC_ENABLETOOLTIPS, EnableToolTips, "Enables/disables using ToolTips", VT_BOOL),
    PROPERTY(DISPID_BORDERVISIBLE, BorderVisible, "Sets/retrieves border visibility", VT_BOOL),
    PROPERTY(DISPID_BACKCOLOR, BackgroundColor, "Sets/retrieves background color", VT_UI4),
    PROPERTY(DISPID_TVC_ENABLEMULTICOLUMN, EnableMulticolumn, "Sets/retrieves enable multicolumn", VT_BOOL),
    PROPERTY(DISPID_TVC_ENABLEPAGEDRAG, EnablePageDrag, "Sets/retrieves enable page drag", VT_BOOL),
    PROPERTY(DISPID_TVC_ENABLEPAGEDROPFROMSAMEDOCUMENT, EnablePageDropFromSameDocument,
             "Sets/retrieves enable page drop from same document", VT_BOOL),
    PROPERTY(DISPID_TVC_ENABLEPAGEDROPFROMOTHERDOCUMENT, EnablePageDropFromOtherDocument,
             "Sets/retrieves enable page drop from other document", VT_BOOL),
};

#define DROP_DONE "Fired when a drag-and-drop operation is finished and a page has been dropped"
#define QUERY_DRAG                                                                                           \
    "Fired when the EnablePageDrag property is True and a page is about to be dragged during a "             \
    "drag-and-drop operation"
#define QUERY_DROP                                                                                           \
    "Fired when either the EnablePageDropFromSameDocument or the EnablePageDropFromOtherDocument property "  \
    "is True, and a page is about to be dropped from the same or from a different TVC (or DMC), "            \
    "respectively"

EVENTS_TABLE(_ITvcEvents, "_ITvcEvents Interface") = {
    EVENT(1, OnDropDone, DROP_DONE),
    EVENT(2, OnQueryDragEnabled, QUERY_DRAG, in(VT_BOOL, u"PageMove"), result(VT_BOOL, u"bEnable")),
    EVENT(3, OnQueryDropEnabled, QUERY_DROP, in(VT_DISPATCH, u"SrcDocument"), in(VT_BOOL, u"PageMove"),
          in(VT_I4, u"PageCount"), in(VT_I4, u"DropIndex"), result(VT_BOOL, u"bEnable")),
};

INTERFACE_TABLE(ITvcEvents, "ITvcEvents Custom Interface") = {
    METHOD(1, OnDropDone, DROP_DONE),
    METHOD(2, OnQueryDragEnabled, QUERY_DRAG, in(VT_BOOL, u"PageMove"), result(VT_BOOL, u"bEnable")),
    METHOD(3, OnQueryDropEnabled, QUERY_DROP, in(VT_UNKNOWN, u"SrcDocument"), in(VT_BOOL, u"PageMove"),
           in(VT_I4, u"PageCount"), in(VT_I4, u"DropIndex"), result(VT_BOOL, u"bEnable")),
};

CLASS_TABLE(Tvc, "Quorval Glimmerkit Thumbnail View Control 16.0", DEFAULT_INTERFACE(ITvc),
            DEFAULT_SOURCE(_ITvcEvents), OTHER_SOURCE(ITvcEvents), OTHER_INTERFACE(ICmnVisual))
CLASS_TABLE(TvcProps, "TvcProps Class")

TYPE_LIST(GetTvcTypes, TVCCOMMAND, ITvc, _ITvcEvents, ITvcEvents, Tvc, TvcProps)
