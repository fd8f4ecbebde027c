/*
 * Describes the Text Editor's COM types as tables of data: enumerations, the ITec interface, two
 * forms of its events, and the classes that can be created. The rows give names, numbers, VARIANT
 * types and help texts, while the behaviour is in CTec and the page classes. The tables refer to
 * one another by name, as the class table does to the interface and event tables. TYPE_LIST
 * gathers them under GetTecTypes, so a new table must be added there too or it is left out of the
 * list.
 */
#include "editor/control/TecTypes.h"

#include "frame/control/CmnVisual.h"
#include "platform/com/TypeRows.h"

// Most rows come from TecCommandList.h: COMMAND is defined to keep the name and the help text and
// to drop the number and the id, so that including the list writes one row for each entry. An
// entry COMMAND(A, 1, B, "Cut") becomes VALUE(A, "Cut"). A new command therefore belongs in that
// list and not here. The indicators and the separator are added by hand after it, the indicators
// as hidden values. The command and tool tip pages in TecProps.h take the type id of this
// enumeration as a template argument, so what is changed here concerns them as well.
ENUM_TABLE(TECCOMMAND, "Commands and command groups of the Text Editor") = {
#define COMMAND(name, number, id, help) VALUE(name, help),
#include "editor/control/TecCommandList.h"
    HIDDEN_VALUE(TEC_CMD_INDICATOR_LINECOL, "Line and column indicator"),
    HIDDEN_VALUE(TEC_CMD_INDICATOR_OVR, "Overwrite indicator"),
    HIDDEN_VALUE(TEC_CMD_INDICATOR_LANGUAGE, "Language indicator"),
    VALUE(TEC_SEPARATOR, "Separator"),
};

// The Format property is declared in ITec as a plain VT_I4 and not as this enumeration. A host can
// therefore pass a number that isn't listed here, and the type system won't stop it; the code
// behind the property has to decide what to do with it.
ENUM_TABLE(TECFORMATS, "Editor view formats") = {
    VALUE(TEC_FMT_PLAINTEXT, "Plain text"),
    VALUE(TEC_FMT_FORMATTEDTEXT, "Formatted text"),
    VALUE(TEC_FMT_FACSIVIEW, "The page as it was laid out"),
};

// The Zoom property is a single VT_I4, so a special factor can be told from an ordinary one only
// by its number. The two values must therefore be numbers that can't be meant as a real zoom
// factor. Unlike a fixed factor, what they ask for depends on the size of the window and of the
// page.
ENUM_TABLE(TECSPECZOOMFACTORS, "Special zoom factors") = {
    VALUE(TEC_ZOOM_PAGEWIDTH, "Fits the width of the page"),
    VALUE(TEC_ZOOM_WHOLEPAGE, "Fits the whole page"),
};

// The Measurement property carries one of these as a plain VT_I4. For checking conversions: 1 inch
// is 2.54 centimeters, 72 points or 6 picas, so half an inch is 1.27 centimeters, 36 points or 3
// picas.
ENUM_TABLE(TECMEASUREMENTS, "Measurement units") = {
    VALUE(TEC_MMT_INCHES, "Inches"),
    VALUE(TEC_MMT_CENTIMETERS, "Centimeters"),
    VALUE(TEC_MMT_POINTS, "Points"),
    VALUE(TEC_MMT_PICAS, "Picas"),
};

// These values are also positions in the alignments array in TecSelection.cpp: a SelAlignment of 2
// picks its third entry, LLE_ALIGN_RIGHT. Changing the order or putting a value in between would
// make the property set and report the wrong alignment unless the array changes with it. A further
// value at the end would also need a new upper limit in GetAlignment, whose loop stops at
// TEC_ALIGN_JUSTIFIED.
ENUM_TABLE(TECALIGNMENTS, "Paragraph alignments") = {
    VALUE(TEC_ALIGN_LEFT, "Left"),
    VALUE(TEC_ALIGN_CENTERED, "Centered"),
    VALUE(TEC_ALIGN_RIGHT, "Right"),
    VALUE(TEC_ALIGN_JUSTIFIED, "Justified"),
};

// FindText, ReplaceText and ReplaceAllText take their options in one VT_I4, and the two dialog
// methods that end in Ex pass them in both directions. To ask for whole words and matching case at
// once, a host has to combine the values in that one number, which works only if each has a bit of
// its own: 1 and 4, say, combine to 5 and can be separated again. Up and down are opposite
// directions, so a search has use for only one of them.
ENUM_TABLE(TECFINDOPTIONS, "Options for finding text") = {
    VALUE(TEC_FIND_WHOLEWORD, "Whole words only"),
    VALUE(TEC_FIND_MATCHCASE, "Match case"),
    VALUE(TEC_FIND_UP, "Up to the start of the document"),
    VALUE(TEC_FIND_DOWN, "Down to the end of the document"),
};

// ShowFindDialogEx and ShowReplaceDialogEx return their result as a plain VT_I4, so their rows
// don't name this enumeration. Whoever changes a value here must look for its uses by name, in the
// hosts' code as well, since the interface table shows no link to it.
ENUM_TABLE(TECFINDREPLACEBUTTONS, "Buttons of the Find and Replace dialog boxes") = {
    VALUE(TEC_BTN_CLOSE, "Close"),
    VALUE(TEC_BTN_FINDNEXT, "Find Next"),
    VALUE(TEC_BTN_REPLACE, "Replace"),
    VALUE(TEC_BTN_REPLACEALL, "Replace All"),
};

// These values are used in two ways. ProofStopOn takes one or more of them in a single number, so
// they must be separable after they have been combined: 1 and 2, say, give 3, and a further value
// of 3 would be ambiguous. ProofFindNext reports with them what it found and returns 0 if it found
// nothing, so 0 can't be the value of a kind of word.
ENUM_TABLE(TECPROOFRESULTS, "Kinds of flagged words") = {
    VALUE(TEC_PROOF_SUSPECTWORD, "Suspect word"),
    VALUE(TEC_PROOF_NONDICTWORD, "Non-dictionary word"),
    VALUE(TEC_PROOF_REJECTCHAR, "Word with a rejected character"),
    VALUE(TEC_PROOF_SUSPECTCHAR, "Word with a suspect character"),
};

// Methods have literal ids and properties named ones, in one common range: the jump from 102 to
// 132 is where property rows stand. Look at both before giving a new member a number. Hosts may
// have the ids compiled in, so a number in use must keep its meaning. DISPID_BORDERVISIBLE is a
// stock id of OLE, outside that range. The eight VT_VARIANT properties are those with a row in
// formats in TecSelection.cpp; the type lets them come back empty, which VT_I4 couldn't express.
// CustomToolbarButtons and CustomMenuItems take a group as an extra argument.
INTERFACE_TABLE(ITec, "ITec Interface") = {
    METHOD(100, Attach, "Attaches this control to a document", in(VT_UNKNOWN, u"Document")),
    METHOD(101, Detach, "Detaches this control from its document"),
    METHOD(102, UpdateCtrl, "Forces control to redraw its contents"),
    PROPERTY(DISPID_BORDERVISIBLE, BorderVisible, "Sets/returns border visibility", VT_BOOL),
    PROPERTY(DISPID_TEC_FORMAT, Format, "Sets/returns the editor view format", VT_I4),
    PROPERTY(DISPID_TEC_ZOOM, Zoom, "Sets/returns the Zoom factor", VT_I4),
    PROPERTY(DISPID_TEC_NONPRINTINGCHARSVISIBLE, NonPrintingCharsVisible,
             "Sets/returns if non-printing characters are visible", VT_BOOL),
    PROPERTY(DISPID_TEC_MARKERSVISIBLE, MarkersVisible, "Sets/returns if markers are visible", VT_BOOL),
    PROPERTY(DISPID_TEC_HEADERFOOTERVISIBLE, HeaderFooterVisible,
             "Sets/returns if header and footer are visible", VT_BOOL),
    PROPERTY(DISPID_TEC_READINGORDERVISIBLE, ReadingOrderVisible, "Sets/returns if reading order is visible",
             VT_BOOL),
    PROPERTY(DISPID_TEC_MEASUREMENT, Measurement, "Sets/returns the measurement unit", VT_I4),
    PROPERTY(DISPID_TEC_ENABLEWORDWRAP, EnableWordWrap, "Sets/returns if word wrapping is enabled", VT_BOOL),
    PROPERTY(DISPID_TEC_HIGHLIGHTFILLABLEFIELDS, HighlightFillableFields,
             "Sets/returns if fillable fields in a form are highlighted", VT_BOOL),
    PROPERTY(DISPID_TEC_RULERVISIBLE, RulerVisible, "Sets/returns if the Ruler is visible", VT_BOOL),
    PROPERTY(DISPID_TEC_FORMATTINGTOOLBARVISIBLE, FormattingToolbarVisible,
             "Sets/returns if the Formatting toolbar is visible", VT_BOOL),
    PROPERTY(DISPID_TEC_FORMDRAWINGTOOLBARVISIBLE, FormDrawingToolbarVisible,
             "Sets/returns if the Form Drawing toolbar is visible", VT_BOOL),
    PROPERTY(DISPID_TEC_FORMARRANGEMENTTOOLBARVISIBLE, FormArrangementToolbarVisible,
             "Sets/returns if the Form Arrangement toolbar is visible", VT_BOOL),
    PROPERTY(DISPID_TEC_MARKTEXTTOOLBARVISIBLE, MarkTextToolbarVisible,
             "Sets/returns if the Mark Text toolbar is visible", VT_BOOL),
    PROPERTY(DISPID_TEC_CHARACTERMAPVISIBLE, CharacterMapVisible,
             "Sets/returns if the Character Map is visible", VT_BOOL),
    PROPERTY(DISPID_TEC_PROOFINGBARVISIBLE, ProofingBarVisible, "Sets/returns if the Proofing bar is visible",
             VT_BOOL),
    PROPERTY(DISPID_TEC_VERIFIERVISIBLE, VerifierVisible, "Sets/returns if the Verifier is visible", VT_BOOL),
    PROPERTY(DISPID_TEC_VERIFIERDYNAMIC, VerifierDynamic, "Sets/returns if the Verifier is in popup mode",
             VT_BOOL),
    PROPERTY(DISPID_TEC_ENABLEVERIFIER, EnableVerifier, "Sets/returns if the Verifier is enabled", VT_BOOL),
    PROPERTY(DISPID_TEC_ENABLENONDICTWORDMARKING, EnableNondictWordMarking,
             "Sets/returns if marking of non-dictionary words is enabled", VT_BOOL),
    PROPERTY(DISPID_TEC_ENABLESKILLGRAFT, EnableSkillgraft, "Sets/returns if Skillgraft is enabled", VT_BOOL),
    PROPERTY(DISPID_TEC_SUSPECTCHARCONFIDENCETHRESHOLD, SuspectCharConfidenceThreshold,
             "Sets/returns the editor's suspect character confidence threshold value in the range 0 .. 100",
             VT_I4),
    PROPERTY(DISPID_TEC_SUSPECTCHARCOLOR, SuspectCharColor, "Sets/returns the color of suspect characters",
             VT_UI4),
    PROPERTY(DISPID_TEC_REJECTCHARCOLOR, RejectCharColor, "Sets/returns the color of rejected characters",
             VT_UI4),
    PROPERTY(DISPID_TEC_LEARNTCHARCOLOR, LearntCharColor, "Sets/returns the color of learnt characters",
             VT_UI4),
    PROPERTY(DISPID_TEC_MISSINGCHARCOLOR, MissingCharColor, "Sets/returns the color of missing characters",
             VT_UI4),
    PROPERTY(DISPID_TEC_SUSPECTWORDCOLOR, SuspectWordColor, "Sets/returns the color of suspect words",
             VT_UI4),
    PROPERTY(DISPID_TEC_NONDICTWORDCOLOR, NondictWordColor, "Sets/returns the color of non-dictionary words",
             VT_UI4),
    PROPERTY(DISPID_TEC_ENABLEPRINTDIALOG, EnablePrintDialog,
             "Sets/returns if Print dialog display is enabled.", VT_BOOL),
    METHOD(132, PrintText, "Prints the text"),
    METHOD(133, PrintTextEx, "Prints the text of the given page range on the default printer",
           in(VT_I4, u"FromPage"), in(VT_I4, u"ToPage")),
    METHOD(134, GetTextExtent, "Returns text extents in pixels", out(VT_I4, u"Width"), out(VT_I4, u"Height")),
    READ_ONLY(DISPID_TEC_TEXT, Text, "Returns the text contained by the Text Editor", VT_BSTR),
    READ_ONLY(DISPID_TEC_TEXTLENGTH, TextLength, "Returns the number of characters in the text", VT_I4),
    PROPERTY(DISPID_TEC_SELSTART, SelStart,
             "Sets/returns the starting point of text selected; indicates the position of the insertion "
             "point if no text is selected",
             VT_I4),
    PROPERTY(DISPID_TEC_SELLENGTH, SelLength, "Sets/returns the number of characters selected", VT_I4),
    PROPERTY(DISPID_TEC_SELTEXT, SelText,
             "Sets/returns the string containing the currently selected text; consists of a zero-length "
             "string if no characters are selected",
             VT_BSTR),
    PROPERTY(DISPID_TEC_SELBOLD, SelBold, "Sets/returns the bold format of the currently selected text",
             VT_BOOL),
    PROPERTY(DISPID_TEC_SELITALIC, SelItalic, "Sets/returns the italic format of the currently selected text",
             VT_BOOL),
    PROPERTY(DISPID_TEC_SELUNDERLINE, SelUnderline,
             "Sets/returns the underline format of the currently selected text", VT_BOOL),
    PROPERTY(DISPID_TEC_SELSTRIKETHRU, SelStrikeThru,
             "Sets/returns the strikethru format of the currently selected text", VT_BOOL),
    PROPERTY(DISPID_TEC_SELSUPERSCRIPT, SelSuperscript,
             "Sets/returns the superscript format of the currently selected text", VT_BOOL),
    PROPERTY(DISPID_TEC_SELSUBSCRIPT, SelSubscript,
             "Sets/returns the subscript format of the currently selected text", VT_BOOL),
    PROPERTY(DISPID_TEC_SELFONTNAME, SelFontName,
             "Sets/returns the font used to display the currently selected text", VT_VARIANT),
    PROPERTY(DISPID_TEC_SELFONTSIZE, SelFontSize,
             "Sets/returns a value that specifies the size of the font used to display the currently "
             "selected text",
             VT_VARIANT),
    PROPERTY(DISPID_TEC_SELCOLOR, SelColor,
             "Sets/returns a value that determines the color of the currently selected text", VT_VARIANT),
    PROPERTY(DISPID_TEC_SELBKCOLOR, SelBkColor,
             "Sets/returns a value that determines the background color of the currently selected text",
             VT_VARIANT),
    PROPERTY(DISPID_TEC_SELALIGNMENT, SelAlignment,
             "Sets/returns a value that controls the alignment of the currently selected paragraphs",
             VT_VARIANT),
    PROPERTY(DISPID_TEC_SELBULLET, SelBullet,
             "Sets/returns a value that determines if a paragraph containing the current selection has the "
             "bullet style",
             VT_BOOL),
    PROPERTY(DISPID_TEC_SELNUMBERING, SelNumbering,
             "Sets/returns a value that determines if a paragraph containing the current selection has the "
             "numbering style",
             VT_BOOL),
    PROPERTY(DISPID_TEC_SELLEFTINDENT, SelLeftIndent,
             "Sets/returns the distance between the left edge of the area and the left edge of the currently "
             "selected text",
             VT_VARIANT),
    PROPERTY(DISPID_TEC_SELRIGHTINDENT, SelRightIndent,
             "Sets/returns the distance between the right edge of the area and the right edge of the "
             "currently selected text",
             VT_VARIANT),
    PROPERTY(DISPID_TEC_SELHANGINGINDENT, SelHangingIndent,
             "Sets/returns the distance between the left edge of the first line of text in the selected "
             "paragraph(s) (as specified by the SelLeftIndent property) and the left edge of subsequent "
             "lines of text in the same paragraph(s)",
             VT_VARIANT),
    PROPERTY(DISPID_TEC_READONLY, ReadOnly, "Sets/returns if the editor is in read-only mode", VT_BOOL),
    METHOD(157, Cut, "Cuts the selection"),
    METHOD(158, Copy, "Copies the selection"),
    METHOD(159, Paste, "Pastes the text from the Clipboard"),
    METHOD(160, Undo, "Undoes last editing"),
    METHOD(161, Redo, "Redoes the last Undo"),
    METHOD(162, FindText, "Finds the specified text", in(VT_BSTR, u"FindWhat"), in(VT_I4, u"Options"),
           result(VT_BOOL, u"Result")),
    METHOD(163, ReplaceText, "Replaces the specified text", in(VT_BSTR, u"FindWhat"),
           in(VT_BSTR, u"ReplaceWith"), in(VT_I4, u"Options"), result(VT_BOOL, u"Result")),
    METHOD(164, ReplaceAllText, "Replaces all occurances of the specified text", in(VT_BSTR, u"FindWhat"),
           in(VT_BSTR, u"ReplaceWith"), in(VT_I4, u"Options"), out(VT_I4, u"Replaced"),
           result(VT_BOOL, u"Result")),
    METHOD(165, ShowFindDialog, "Displays the Find dialog box"),
    METHOD(166, ShowFindDialogEx, "Displays the Find dialog box", inout(VT_BSTR, u"FindWhat"),
           inout(VT_I4, u"Options"), result(VT_I4, u"Result")),
    METHOD(167, ShowReplaceDialog, "Displays the Replace dialog box"),
    METHOD(168, ShowReplaceDialogEx, "Displays the Replace dialog box", inout(VT_BSTR, u"FindWhat"),
           inout(VT_BSTR, u"ReplaceWith"), inout(VT_I4, u"Options"), result(VT_I4, u"Result")),
    METHOD(169, StartTraining, "Starts the training"),
    METHOD(170, ShowTrainEditDialog, "Shows the training data file", in(VT_I4, u"HwndParent")),
    METHOD(171, IsTrainingDataModified, "Checks whether the training data is modified or not",
           result(VT_BOOL, u"Modified")),
    METHOD(172, GetTrainingData, "Returns with the current training data file name used by the Editor",
           out(VT_BSTR, u"FileName"), out(VT_BOOL, u"Embedded")),
    METHOD(173, SaveTrainingData, "Saves the training data", in(VT_BSTR, u"FileName"),
           in(VT_BOOL, u"Embedded")),
    METHOD(174, ClearTrainingData, "Clears the training data"),
    PROPERTY(DISPID_TEC_PROOFSTOPON, ProofStopOn,
             "Sets/returns the proofing stop on conditions. It consists of one or more of the values listed "
             "in TECPROOFRESULTS",
             VT_I4),
    METHOD(176, ProofFindNext,
           "Finds next flagged word using the proofing conditions and returns values listed in "
           "TECPROOFRESULTS or 0 if none found",
           out(VT_BSTR, u"Word"), out(VT_VARIANT, u"CharIndices"), result(VT_I4, u"Result")),
    METHOD(177, ProofGetFoundWord, "Returns the last found flagged word", out(VT_BSTR, u"Word"),
           out(VT_VARIANT, u"CharIndices")),
    METHOD(178, ProofGetSuggestions, "Returns suggestions list for the last found flagged word",
           result(VT_VARIANT, u"Suggestions")),
    METHOD(179, ProofGetChangeTo, "Returns word from ChangeTo editbox on Proofing bar",
           result(VT_BSTR, u"Word")),
    METHOD(180, ProofSetChangeTo, "Sets word in ChangeTo editbox on Proofing bar", in(VT_BSTR, u"Word")),
    METHOD(181, ProofChange, "Changes the last found flagged wor.", in(VT_BSTR, u"ChangeTo"),
           in(VT_BOOL, u"ChangeAll"), result(VT_BOOL, u"Result")),
    METHOD(182, StartProofing, "Starts the proofing using the Proofing dialog or the Proofing bar",
           in(VT_BOOL, u"UseProofingDlg")),
    METHOD(183, MergeCells, "Merges cells"),
    METHOD(184, SplitCells, "Splits cells"),
    PROPERTY(DISPID_TEC_ZONEVALIDATIONMODE, ZoneValidationMode,
             "Sets/returns if the control is in zone validation mode", VT_BOOL),
    PROPERTY(DISPID_TEC_ACTIVEZONE, ActiveZone, "Sets/returns the index of the active zone", VT_I4),
    PROPERTY(DISPID_TEC_ZONETEXT, ZoneText, "Sets/returns the content of the active zone", VT_BSTR),
    PROPERTY(DISPID_TEC_CUSTOMTOOLBARBUTTONS, CustomToolbarButtons,
             "Sets/returns which button is on the customized toolbar in the given group", arrayOf<VISBUTTON>,
             in(VT_I4, u"Group")),
    PROPERTY(DISPID_TEC_CUSTOMTOOLBARVISIBLE, CustomToolbarVisible,
             "Sets/returns if the customized toolbar is visible", VT_BOOL),
    PROPERTY(DISPID_TEC_CUSTOMMENUITEMS, CustomMenuItems, "Sets/returns menu items in the given group",
             arrayOf<VISBUTTON>, in(VT_I4, u"Group")),
    PROPERTY(DISPID_TEC_CUSTOMMENUVISIBLE, CustomMenuVisible,
             "Sets/returns if the customized context menu is visible", VT_BOOL),
    PROPERTY(DISPID_TEC_DEFAULTMENUVISIBLE, DefaultMenuVisible,
             "Sets/returns if the default context menu is visible", VT_BOOL),
    PROPERTY(DISPID_TEC_CUSTOMTOOLTIPS, CustomTooltips,
             "Sets/returns the tooltips belonging to the items on the customized toolbar or menu",
             arrayOf<VISTOOLTIP>),
    PROPERTY(DISPID_TEC_LARGETOOLBARBUTTONS, LargeToolbarButtons, "Sets/returns if toolbar buttons are large",
             VT_BOOL),
    PROPERTY(DISPID_TEC_TOOLTIPSVISIBLE, ToolTipsVisible,
             "Sets/returns if the tooltips on the toolbar buttons are visible", VT_BOOL),
    PROPERTY(DISPID_TEC_SHORTCUTKEYSINTOOLTIPSVISIBLE, ShortcutKeysInToolTipsVisible,
             "Sets/returns if the commands shortcut keys in tooltips are visible", VT_BOOL),
    METHOD(197, GetCommandState, "Returns information about a particular command", in(VT_I4, u"Command"),
           out(VT_BOOL, u"Checked"), out(VT_BOOL, u"Enabled")),
    METHOD(198, ExecuteCommand, "Executes a command", in(VT_I4, u"Command")),
    READ_ONLY(DISPID_TEC_SPEECHAVAILABLE, SpeechAvailable,
              "Checks whether Text-to-Speech is available or not", VT_BOOL),
    METHOD(200, SpeakText, "Speaks the given text", in(VT_I4, u"PageIndex")),
    METHOD(201, StopSpeaking, "Stops speaking"),
    PROPERTY(DISPID_TEC_ENABLEREDACTDOCUMENTDIALOG, EnableRedactDocumentDialog,
             "Sets/returns if the dialog box for proceeding redacting is enabled", VT_BOOL),
    PROPERTY(DISPID_TEC_ENABLEPROOFREADDONEDIALOG, EnableProofReadDoneDialog,
             "Sets/returns if the dialog box at the end of proofreading is enabled", VT_BOOL),
};

// Both tables of events have the same rows.
#define TEC_EVENTS(ROW)                                                                                      \
    ROW(DISPID_TEC_SELCHANGE, SelChange, "Fired when the selection or the insertion point has changed"),     \
        ROW(DISPID_TEC_CHARACTERPROPERTIES, CharacterProperties,                                             \
            "Fired with the properties of the character at the insertion point", in(VT_VARIANT, u"Char")),   \
        ROW(DISPID_TEC_POPUPRECT, PopupRect, "Fired when the popup verifier is shown"),                      \
        ROW(DISPID_TEC_TRAININGDATACHANGE, TrainingDataChange,                                               \
            "Fired before modified training data are replaced"),                                             \
        ROW(DISPID_TEC_USERDICTREQUIRED, UserDictRequired,                                                   \
            "Fired when a word is to be added and there is no user dictionary")

// TEC_EVENTS gets the name of a row macro and applies it to each event, so this line turns the
// list into EVENT rows. The commas between the rows are inside the list and the last row has none.
// An event added at the end must therefore put a comma after the row before it, and each line but
// the last needs its backslash. A // comment inside the list would swallow the lines after it,
// because the lines are joined before comments are removed.
EVENTS_TABLE(_ITecEvents, "_ITecEvents Interface") = {TEC_EVENTS(EVENT)};
// The same list again, now as METHOD rows: the events have the same ids, names and arguments here
// as in _ITecEvents. Add or change an event in TEC_EVENTS and both tables follow; a row written
// directly into one of them would make them differ. A sink for this interface implements its
// methods, whereas one for _ITecEvents is called through IDispatch with the event's id.
INTERFACE_TABLE(ITecEvents, "ITecEvents Custom Interface") = {TEC_EVENTS(METHOD)};

// The control offers both event interfaces, but only one can be the default source. Visual Basic
// and script hosts connect to that one, so it has to be the dispatch form; clients that want
// ITecEvents must ask for it by its interface ID. ICmnVisual is named here without a table of its
// own in this list, as it comes from CmnVisual.h. The page classes name no interfaces, since a
// property frame reaches them through the standard IPropertyPage. A new page needs a CLASS_TABLE
// row and a place in TYPE_LIST, besides its class and registration in TecProps.h.
CLASS_TABLE(Tec, "Quorval Glimmerkit Text Editor Control 16.0", DEFAULT_INTERFACE(ITec),
            DEFAULT_SOURCE(_ITecEvents), OTHER_SOURCE(ITecEvents), OTHER_INTERFACE(ICmnVisual))
CLASS_TABLE(TecPropsGeneral, "TecPropsGeneral Class")
CLASS_TABLE(TecPropsProofing, "CTecPropsProofing Class")
CLASS_TABLE(TecPropsColor, "CTecPropsColor Class")
CLASS_TABLE(TecPropsToolbar, "TecPropsToolbar Class")
CLASS_TABLE(TecPropsMenu, "TecPropsMenu Class")
CLASS_TABLE(TecPropsTooltips, "TecPropsTooltips Class")

TYPE_LIST(GetTecTypes, TECCOMMAND, TECFORMATS, TECSPECZOOMFACTORS, TECMEASUREMENTS, TECALIGNMENTS,
          TECFINDOPTIONS, TECFINDREPLACEBUTTONS, TECPROOFRESULTS, ITec, _ITecEvents, ITecEvents, Tec,
          TecPropsGeneral, TecPropsProofing, TecPropsColor, TecPropsToolbar, TecPropsMenu, TecPropsTooltips)
