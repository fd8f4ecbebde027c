/*
 * Describes the document manager control's command values, interfaces, events and classes as
 * static tables of names, numbers, help texts and argument types. GetDmcTypes gathers the tables,
 * so a new type needs both its table and an entry in that list. The declarations in the header and
 * the rows here state the same signatures twice: a changed parameter, command value or dispatch id
 * has to be changed in both. Clients call by these numbers, so a number in use must keep its
 * meaning.
 */
#include "controls/docmanager/pagelist/DmcTypes.h"

#include "frame/pages/PageDragEvents.h"
#include "platform/com/TypeRows.h"

// One row for each enumerator of DMCCOMMAND, which run from 10 to 29 without a gap. A command
// added to the enumeration needs a row here too.
ENUM_TABLE(DMCCOMMAND, "These are the available command values") = {
    VALUE(DMC_UNDO, "Undoes the last change"),
    VALUE(DMC_REDO, "Redoes the last change"),
    VALUE(DMC_SELECTALL, "Selects all pages"),
    VALUE(DMC_CLEAR, "Deletes the selected pages"),
    VALUE(DMC_GOTOPAGE, "Goes to a page"),
    VALUE(DMC_CUSTOMIZE, "Opens the dialog of the columns"),
    VALUE(DMC_EDIT_UNSELECTALL, "Unselects all pages"),
    VALUE(DMC_EDIT_SELECT_BOOKMARK, "Selects the bookmarked pages"),
    VALUE(DMC_EDIT_SELECT_RECOGNIZED, "Selects the recognized pages"),
    VALUE(DMC_EDIT_SELECT_MODIFIED, "Selects the modified pages"),
    VALUE(DMC_EDIT_SELECT_SAVED, "Selects the saved pages"),
    VALUE(DMC_EDIT_SELECT_PROOFED, "Selects the proofread pages"),
    VALUE(DMC_EDIT_SELECT_NOTE, "Selects the pages with a note"),
    VALUE(DMC_EDIT_SELECT_ODD, "Selects the odd pages"),
    VALUE(DMC_EDIT_SELECT_EVEN, "Selects the even pages"),
    VALUE(DMC_EDIT_SELECT_INVERT, "Inverts the selection"),
    VALUE(DMC_EDIT_BOOKMARK_PLACE, "Places a bookmark on the selected pages"),
    VALUE(DMC_EDIT_BOOKMARK_REMOVE, "Removes the bookmarks of the selected pages"),
    VALUE(DMC_EDIT_COPY, "Copies the selected pages"),
    VALUE(DMC_EDIT_PASTE, "Pastes the copied pages"),
};

// Makes three rows for one column by adding its place to three bases: place 2 gives 0x42 for Show,
// 0x56 for Width and 0x6A for Order. The bases lie 20 apart, so a place has to stay within 0 to
// 19; place 20 would give Show the id 0x54, which is the first Width. The comma at the end lets
// the expansions follow one another inside the braces.
#define COLUMN_PROPERTIES(slot, Name, NAME, place, ...)                                                      \
    PROPERTY(DISPID_DMC_SHOW + place, Show##Name, "Shows/hides the column " #Name, VT_BOOL),                 \
        PROPERTY(DISPID_DMC_WIDTH + place, Width##Name, "Sets/retrieves the width of the column " #Name,     \
                 VT_I4),                                                                                     \
        PROPERTY(DISPID_DMC_ORDER + place, Order##Name, "Sets/retrieves the position of the column " #Name,  \
                 VT_I4),

// Commands travel as VT_I4, which fits because DMCCOMMAND is based on LONG. The rows of a column
// stand together here, while IDmc declares all Show functions, then all Width and then all Order
// functions, so this isn't the order of the virtual functions.
INTERFACE_TABLE(IDmc, "IDmc Interface") = {
    METHOD(0x1E, Attach, "Attaches this control to a document", in(VT_UNKNOWN, u"Document")),
    METHOD(0x1F, Detach, "Detaches this control from its document"),
    METHOD(0x20, UpdateCtrl, "Forces control to redraw its contents"),
    METHOD(0x21, GetCommandState, "Gets the state of the given command", in(VT_I4, u"Command"),
           out(VT_BOOL, u"Checked"), out(VT_BOOL, u"Enabled")),
    METHOD(0x22, ExecuteCommand, "Executes the given command", in(VT_I4, u"Command")),
    PROPERTY(DISPID_DMC_ENABLEPAGEDRAG, EnablePageDrag, "Enables/disables dragging pages", VT_BOOL),
    PROPERTY(DISPID_DMC_ENABLEPAGEDROPSAMEDOC, EnablePageDropSameDoc,
             "Enables/disables dropping pages that were dragged out of this list", VT_BOOL),
    PROPERTY(DISPID_DMC_ENABLEPAGEDROPOTHERDOC, EnablePageDropOtherDoc,
             "Enables/disables dropping pages from other views", VT_BOOL),
    PROPERTY(DISPID_BACKCOLOR, BackColor, "Sets/retrieves background color", VT_UI4),
    PROPERTY(DISPID_FORECOLOR, TextColor, "Sets/retrieves text color", VT_UI4),
    PROPERTY(DISPID_BORDERVISIBLE, BorderVisible, "Sets/retrieves border visibility", VT_BOOL),
    PROPERTY(DISPID_DMC_ENABLETOOLTIPS, EnableToolTips, "Enables/disables using ToolTips", VT_BOOL),
    DMC_COLUMNS(COLUMN_PROPERTIES)};

// The numbers 0x29 and 0x2A lie between the methods and the properties of IDmc, so no id occurs in
// both interfaces.
INTERFACE_TABLE(IHDmc, "IHDmc Interface for setting and getting columns") = {
    METHOD(0x29, GetColumn, "Gets the properties of a column", in(VT_I4, u"nIndex"),
           out(VT_I4, u"widthValue"), out(VT_I4, u"orderValue"), result(VT_BOOL, u"bState")),
    METHOD(DISPID_DMC_SETCOLUMNFLAGS, SetColumnFlags, "Applies the properties of all columns"),
};

// For automation clients the source document is a VT_DISPATCH; the custom interface below passes
// it as VT_UNKNOWN.
EVENTS_TABLE(_IDmcEvents, "_IDmcEvents Dispatch Interface") = {
    EVENT(DISPID_ONDROPDONE, OnDropDone, "event OnDropDone"),
    EVENT(DISPID_ONQUERYDRAGENABLED, OnQueryDragEnabled, "event OnQueryDragEnabled", in(VT_BOOL, u"PageMove"),
          result(VT_BOOL, u"bEnable")),
    EVENT(DISPID_ONQUERYDROPENABLED, OnQueryDropEnabled, "event OnQueryDropEnabled",
          in(VT_DISPATCH, u"SrcDocument"), in(VT_BOOL, u"PageMove"), in(VT_I4, u"PageCount"),
          in(VT_I4, u"DropIndex"), result(VT_BOOL, u"bEnable")),
};

// Uses the same ids as _IDmcEvents, so an event has one number whichever way it is delivered. An
// event added to one table belongs in the other as well.
INTERFACE_TABLE(IDmcEvents, "IDmcEvents Custom Interface") = {
    METHOD(DISPID_ONDROPDONE, OnDropDone, "event OnDropDone"),
    METHOD(DISPID_ONQUERYDRAGENABLED, OnQueryDragEnabled, "event OnQueryDragEnabled",
           in(VT_BOOL, u"PageMove"), result(VT_BOOL, u"bEnable")),
    METHOD(DISPID_ONQUERYDROPENABLED, OnQueryDropEnabled, "event OnQueryDropEnabled",
           in(VT_UNKNOWN, u"SrcDocument"), in(VT_BOOL, u"PageMove"), in(VT_I4, u"PageCount"),
           in(VT_I4, u"DropIndex"), result(VT_BOOL, u"bEnable")),
};

// A client that asks for no particular interface gets IDmc, and its events come through the
// dispatch interface. IDmcEvents and IHDmc have to be asked for by name.
CLASS_TABLE(Dmc, "Quorval Glimmerkit Document Manager Control 16.0", DEFAULT_INTERFACE(IDmc),
            DEFAULT_SOURCE(_IDmcEvents), OTHER_SOURCE(IDmcEvents), OTHER_INTERFACE(IHDmc),
            OTHER_INTERFACE(ICmnVisual))
CLASS_TABLE(DmcGeneralProps, "DmcGeneralProps Class")
CLASS_TABLE(DmcColumnsProps, "DmcColumnsProps Class")

TYPE_LIST(GetDmcTypes, DMCCOMMAND, IDmc, IHDmc, _IDmcEvents, IDmcEvents, Dmc, DmcGeneralProps,
          DmcColumnsProps)
