/*
 * Describes the small controls to COM: each interface row ties a dispatch id to a method or
 * property declared in the header, with its help text and the types of its parameters. The class
 * tables then say which interfaces and events belong to which control, and the list at the end
 * gathers them all under `GetAuxiliaryTypes`. A change to a signature or an id has to be made here
 * and in the header alike.
 */
#include "controls/auxiliary/AuxiliaryTypes.h"

#include "frame/control/CmnVisual.h"
#include "platform/com/TypeRows.h"

// Callers that bind late or were built earlier use the numbers, so an id must not change once
// hosts rely on it. `Attach` and `Detach` have 0x14 and 0x15 in all four control interfaces.
INTERFACE_TABLE(ICmc, "ICmc Interface") = {
    METHOD(0x14, Attach, "Attaches this control to a converter", in(VT_UNKNOWN, u"Converter")),
    METHOD(0x15, Detach, "Detaches this control from its converter"),
    METHOD(1, ShowCtrl, "Shows the converter's options", in(VT_I8, u"ParentWndHandle")),
    METHOD(2, CreateConverter, "Asks for options and makes a new converter with them",
           in(VT_I8, u"ParentWndHandle"), result(VT_UNKNOWN, u"NewConverter")),
};

// `ShowCtrl` is 0x16 here but 1 in `ICmc` and `IBff`, so an id can't be carried over from one
// control to another.
INTERFACE_TABLE(IFmc, "IFmc Interface") = {
    METHOD(0x14, Attach, "Attaches this control to a document", in(VT_UNKNOWN, u"Document")),
    METHOD(0x15, Detach, "Detaches this control from its document"),
    METHOD(0x16, ShowCtrl, "Shows the font matching dialog", in(VT_I8, u"ParentWndHandle")),
    PROPERTY(0x60020003, OCRFontNames, "Sets/retrieves the fonts for recognized text", VT_BSTR),
};

INTERFACE_TABLE(IBff, "IBff Interface") = {
    METHOD(0x14, Attach, "Attaches this control to an engine or a document", in(VT_UNKNOWN, u"Engine")),
    METHOD(0x15, Detach, "Detaches this control"),
    METHOD(1, ShowCtrl, "Asks for a folder", in(VT_I8, u"ParentWndHandle"), result(VT_BSTR, u"Folder")),
    METHOD(2, SetFilters, "Chooses the files that the browser shows", in(VT_BSTR, u"Filters")),
};

// VT_I2 is signed, so characters from 0x8000 on arrive as negative numbers: 0xFF21 comes as -223.
INTERFACE_TABLE(ICsc, "ICsc Interface") = {
    METHOD(0x14, Attach, "Attaches this control to a document", in(VT_UNKNOWN, u"Document")),
    METHOD(0x15, Detach, "Detaches this control from its document"),
    METHOD(0x16, IsCharacterOCRAble, "Tells whether a character can be recognized", in(VT_I2, u"Char"),
           result(VT_BOOL, u"OCRAble")),
};

EVENTS_TABLE(_ICscEvents, "_ICscEvents Interface") = {
    EVENT(DISPID_CSC_CHARACTERSELECTED, CharacterSelected, "A character was chosen", in(VT_I2, u"Char")),
};

// The same event again for listeners that implement a plain COM interface instead of `IDispatch`.
// The control fires both.
INTERFACE_TABLE(ICscEvents, "ICscEvents Custom Interface") = {
    METHOD(DISPID_CSC_CHARACTERSELECTED, CharacterSelected, "A character was chosen", in(VT_I2, u"Char")),
};

CLASS_TABLE(Csc, "Quorval Glimmerkit Character Set Control 16.0", DEFAULT_INTERFACE(ICsc),
            DEFAULT_SOURCE(_ICscEvents), OTHER_SOURCE(ICscEvents), OTHER_INTERFACE(ICmnVisual))
CLASS_TABLE(Cmc, "Quorval Glimmerkit Converter Manager Control 16.0", DEFAULT_INTERFACE(ICmc))
CLASS_TABLE(CmcProps, "CmcProps Class")
CLASS_TABLE(Fmc, "Quorval Glimmerkit Font Mapper Control 16.0", DEFAULT_INTERFACE(IFmc),
            OTHER_INTERFACE(ICmnVisual))
CLASS_TABLE(Bff, "Quorval Glimmerkit Browse for Folder Control 16.0", DEFAULT_INTERFACE(IBff))

TYPE_LIST(GetAuxiliaryTypes, ICmc, Cmc, CmcProps, ICsc, _ICscEvents, ICscEvents, Csc, IFmc, Fmc, IBff, Bff)
