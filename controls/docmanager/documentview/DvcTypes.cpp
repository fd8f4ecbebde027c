/*
 * Describes the control's enumeration, interfaces, events and class as tables of rows, and gathers
 * them in the list that GetDvcTypes stands for. The rows repeat by hand what DvcTypes.h declares,
 * so a changed name, parameter or type has to be changed in both places. The event numbers come
 * from the constants in that header, while those of IDvc are written here.
 */
#include "controls/docmanager/documentview/DvcTypes.h"

#include "platform/com/TypeRows.h"

ENUM_TABLE(DVCITEMSPEC, "The parts that the container may draw") = {
    VALUE(DVC_IS_SELECT, "The title of a header"),
    VALUE(DVC_IS_DROP, "The button that shows a document"),
    VALUE(DVC_IS_CLOSE, "The button that closes a document"),
    VALUE(DVC_IS_PANE, "The control without documents"),
};

// The rows keep the order of the methods in IDvc, with Title standing for both get_Title and
// put_Title. The numbers don't follow from the position: there are gaps, and 0x1E comes before
// 0x1D. Clients may have them compiled in, so a number in use must stay as it is.
INTERFACE_TABLE(IDvc, "IDvc Interface") = {
    METHOD(0x14, Attach, "Attaches this control to a collection of documents", in(VT_UNKNOWN, u"Documents")),
    METHOD(0x15, Detach, "Detaches this control from its collection", in(VT_BOOL, u"CloseAll")),
    METHOD(0x17, Add, "Adds a new document", in(VT_BSTR, u"Name"), result(VT_DISPATCH, u"Document")),
    METHOD(0x18, Remove, "Removes a document", in(VT_VARIANT, u"Document"), in(VT_BOOL, u"Close")),
    METHOD(0x1B, Select, "Activates a document", in(VT_VARIANT, u"Document")),
    PROPERTY(0x1E, Title, "Sets/retrieves the title of a document", VT_BSTR, in(VT_VARIANT, u"Document")),
    READ_ONLY(0x1D, ThumbnailView, "Retrieves the thumbnail view that is shown", VT_DISPATCH),
    READ_ONLY(0x1F, Count, "Retrieves the number of documents", VT_I4),
    READ_ONLY(0x20, Current, "Retrieves the index of the active document", VT_I4),
};

// ROW is the name of the macro that wraps each event, so one list fills both tables below and they
// can't drift apart. The last row has no comma or line continuation; a new event after it needs
// both added there.
#define DVC_EVENTS(ROW)                                                                                      \
    ROW(DISPID_DVC_ACTIVEDOCUMENTCHANGED, ActiveDocumentChanged,                                             \
        "Fired when another document has become active", in(VT_I4, u"lIndex"),                               \
        in(VT_DISPATCH, u"Document")),                                                                       \
        ROW(DISPID_DVC_DOCUMENTTITLECHANGED, DocumentTitleChanged, "Fired when a document has a new title",  \
            in(VT_I4, u"lIndex"), in(VT_DISPATCH, u"Document"), in(VT_BSTR, u"Title")),                      \
        ROW(DISPID_DVC_CLOSEDOCUMENT, CloseDocument, "Fired when the user asks to close a document",         \
            in(VT_I4, u"lIndex"), in(VT_DISPATCH, u"Document")),                                             \
        ROW(DISPID_DVC_REGISTERDOCUMENT, RegisterDocument, "Fired when a working file comes into use",       \
            in(VT_BSTR, u"WorkingFileName")),                                                                \
        ROW(DISPID_DVC_UNREGISTERDOCUMENT, UnregisterDocument, "Fired when a working file goes out of use",  \
            in(VT_BSTR, u"WorkingFileName"))

EVENTS_TABLE(_IDvcEvents, "_IDvcEvents Dispatch Interface") = {DVC_EVENTS(EVENT)};
INTERFACE_TABLE(IDvcEvents, "IDvcEvents Custom Interface") = {DVC_EVENTS(METHOD)};

// The dispatch interface is the default source because script clients connect to that one and can
// call only through IDispatch.
CLASS_TABLE(Dvc, "Quorval Glimmerkit Document View Control 16.0", DEFAULT_INTERFACE(IDvc),
            DEFAULT_SOURCE(_IDvcEvents), OTHER_SOURCE(IDvcEvents), OTHER_INTERFACE(ICmnVisual))

TYPE_LIST(GetDvcTypes, DVCITEMSPEC, IDvc, _IDvcEvents, IDvcEvents, Dvc)
