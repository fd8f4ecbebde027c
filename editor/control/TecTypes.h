// The text editor control as its hosts know it: how they drive it, and what they hear from it. Its commands
// and their numbers are in TecCommandList.h.
#pragma once

#include "platform/com/Ole.h"
#include "platform/com/TypeTable.h"

// Declares the COM contract between the text editor control and its hosts: the command numbers,
// the option enums, the dispatch ids, the control's own interface and the events it sends back. A
// host attaches a document, sets properties and calls methods on ITec, and listens through
// ITecEvents or its automation twin. Commands go through one pair of methods, so the numbers in
// this enum serve both to ask for a command's state and to run it. Enum values, dispatch ids, the
// order of the virtual functions and the GUIDs are all seen by separately built clients, so
// existing ones have to stay as they are.
enum TECCOMMAND : LONG {
// Turns each entry of the list into an enumerator and drops id and help, which are not needed
// here. An entry COMMAND(X, 5, id, help) becomes "X = 5,"; the comma at the end lets the
// indicators below follow directly.
#define COMMAND(name, number, id, help) name = number,
#include "editor/control/TecCommandList.h"
    // No commands: GetMessageString returns the texts of a status bar's indicators for these.
    TEC_CMD_INDICATOR_LINECOL = 800,
    TEC_CMD_INDICATOR_OVR = 801,
    TEC_CMD_INDICATOR_LANGUAGE = 802,
    // Negative, which the signed LONG beneath the enum allows.
    TEC_SEPARATOR = -1,
};
// Ties a GUID to the enum. ITec uses the enum as a parameter type, so clients can know it by this
// id; a new enum needs a GUID of its own.
TYPE_ID(TECCOMMAND, "a0110193-1195-4adb-9e6e-6fc2a6581e4a")

enum TECFORMATS : LONG { TEC_FMT_PLAINTEXT = 0, TEC_FMT_FORMATTEDTEXT = 1, TEC_FMT_FACSIVIEW = 2 };
TYPE_ID(TECFORMATS, "cc884f70-b09f-4a44-b093-7ad761223f8b")

enum TECSPECZOOMFACTORS : LONG { TEC_ZOOM_PAGEWIDTH = -1, TEC_ZOOM_WHOLEPAGE = 0 };
TYPE_ID(TECSPECZOOMFACTORS, "ff8a97be-bb03-4296-ac45-89130a2f376d")

enum TECMEASUREMENTS : LONG {
    TEC_MMT_INCHES = 0,
    TEC_MMT_CENTIMETERS = 1,
    TEC_MMT_POINTS = 2,
    TEC_MMT_PICAS = 3
};
TYPE_ID(TECMEASUREMENTS, "16cb67c8-7948-417b-91d0-13bbeab4c847")

enum TECALIGNMENTS : LONG {
    TEC_ALIGN_LEFT = 0,
    TEC_ALIGN_CENTERED = 1,
    TEC_ALIGN_RIGHT = 2,
    TEC_ALIGN_JUSTIFIED = 3
};
TYPE_ID(TECALIGNMENTS, "2abce9bb-209c-45b2-8d00-4bed8cb1d9a0")

enum TECFINDOPTIONS : LONG {
    // Bits to be combined with |, which is why the search methods take Options as a LONG and not
    // as this enum. Whole word, matching case, downwards is 1 | 2 | 8 = 11. Up and down are two
    // separate bits, so the type itself allows neither or both.
    TEC_FIND_WHOLEWORD = 1,
    TEC_FIND_MATCHCASE = 2,
    TEC_FIND_UP = 4,
    TEC_FIND_DOWN = 8
};
TYPE_ID(TECFINDOPTIONS, "2fb60196-1e65-444b-ab16-9353a515c2b0")

enum TECFINDREPLACEBUTTONS : LONG {
    // Consecutive numbers, not bits: a dialog reports one button. Compare for equality, because 3
    // is TEC_BTN_REPLACEALL and not FINDNEXT together with REPLACE.
    TEC_BTN_CLOSE = 0,
    TEC_BTN_FINDNEXT = 1,
    TEC_BTN_REPLACE = 2,
    TEC_BTN_REPLACEALL = 3
};
TYPE_ID(TECFINDREPLACEBUTTONS, "183ce3cd-2d79-4fd2-a1c0-8de0aa4014a9")

enum TECPROOFRESULTS : LONG {
    // Separate bits, so that one LONG can hold several: 1 | 4 = 5 is a suspect word with a
    // rejected character. Test with &, not with ==.
    TEC_PROOF_SUSPECTWORD = 1,
    TEC_PROOF_NONDICTWORD = 2,
    TEC_PROOF_REJECTCHAR = 4,
    TEC_PROOF_SUSPECTCHAR = 8
};
TYPE_ID(TECPROOFRESULTS, "2ec85639-3f77-4201-9c27-ddee587a3e37")

// SelColor and SelBkColor of text that has no colour of its own.
inline constexpr OLE_COLOR TEC_COLOR_AUTOTEXT = 0xFF000001, TEC_COLOR_AUTOBACKGROUND = 0xFF000002;

// Numbers for the properties of ITec; its methods have none here, and neither has BorderVisible. A
// property's get and put share one number, as automation tells them apart by the invoke flags.
// Clients that bind late or were compiled against a type library call by number, so a property
// must keep the one it has.
enum : DISPID {
    DISPID_TEC_FORMAT = 103,
    DISPID_TEC_ZOOM = 104,
    DISPID_TEC_NONPRINTINGCHARSVISIBLE = 105,
    DISPID_TEC_MARKERSVISIBLE = 106,
    DISPID_TEC_HEADERFOOTERVISIBLE = 107,
    DISPID_TEC_READINGORDERVISIBLE = 108,
    DISPID_TEC_MEASUREMENT = 109,
    DISPID_TEC_ENABLEWORDWRAP = 110,
    DISPID_TEC_HIGHLIGHTFILLABLEFIELDS = 111,
    DISPID_TEC_RULERVISIBLE = 112,
    DISPID_TEC_FORMATTINGTOOLBARVISIBLE = 113,
    DISPID_TEC_FORMDRAWINGTOOLBARVISIBLE = 114,
    DISPID_TEC_FORMARRANGEMENTTOOLBARVISIBLE = 115,
    DISPID_TEC_MARKTEXTTOOLBARVISIBLE = 116,
    DISPID_TEC_CHARACTERMAPVISIBLE = 117,
    DISPID_TEC_PROOFINGBARVISIBLE = 118,
    DISPID_TEC_VERIFIERVISIBLE = 119,
    DISPID_TEC_VERIFIERDYNAMIC = 120,
    DISPID_TEC_ENABLEVERIFIER = 121,
    DISPID_TEC_ENABLENONDICTWORDMARKING = 122,
    DISPID_TEC_ENABLESKILLGRAFT = 123,
    DISPID_TEC_SUSPECTCHARCONFIDENCETHRESHOLD = 124,
    DISPID_TEC_SUSPECTCHARCOLOR = 125,
    DISPID_TEC_REJECTCHARCOLOR = 126,
    DISPID_TEC_LEARNTCHARCOLOR = 127,
    DISPID_TEC_MISSINGCHARCOLOR = 128,
    DISPID_TEC_SUSPECTWORDCOLOR = 129,
    DISPID_TEC_NONDICTWORDCOLOR = 130,
    DISPID_TEC_ENABLEPRINTDIALOG = 131,
    DISPID_TEC_TEXT = 135,
    DISPID_TEC_TEXTLENGTH = 136,
    DISPID_TEC_SELSTART = 137,
    DISPID_TEC_SELLENGTH = 138,
    DISPID_TEC_SELTEXT = 139,
    DISPID_TEC_SELBOLD = 140,
    DISPID_TEC_SELITALIC = 141,
    DISPID_TEC_SELUNDERLINE = 142,
    DISPID_TEC_SELSTRIKETHRU = 143,
    DISPID_TEC_SELSUPERSCRIPT = 144,
    DISPID_TEC_SELSUBSCRIPT = 145,
    DISPID_TEC_SELFONTNAME = 146,
    DISPID_TEC_SELFONTSIZE = 147,
    DISPID_TEC_SELCOLOR = 148,
    DISPID_TEC_SELBKCOLOR = 149,
    DISPID_TEC_SELALIGNMENT = 150,
    DISPID_TEC_SELBULLET = 151,
    DISPID_TEC_SELNUMBERING = 152,
    DISPID_TEC_SELLEFTINDENT = 153,
    DISPID_TEC_SELRIGHTINDENT = 154,
    DISPID_TEC_SELHANGINGINDENT = 155,
    DISPID_TEC_READONLY = 156,
    DISPID_TEC_PROOFSTOPON = 175,
    DISPID_TEC_ZONEVALIDATIONMODE = 185,
    DISPID_TEC_ACTIVEZONE = 186,
    DISPID_TEC_ZONETEXT = 187,
    DISPID_TEC_CUSTOMTOOLBARBUTTONS = 188,
    DISPID_TEC_CUSTOMTOOLBARVISIBLE = 189,
    DISPID_TEC_CUSTOMMENUITEMS = 190,
    DISPID_TEC_CUSTOMMENUVISIBLE = 191,
    DISPID_TEC_DEFAULTMENUVISIBLE = 192,
    DISPID_TEC_CUSTOMTOOLTIPS = 193,
    DISPID_TEC_LARGETOOLBARBUTTONS = 194,
    DISPID_TEC_TOOLTIPSVISIBLE = 195,
    DISPID_TEC_SHORTCUTKEYSINTOOLTIPSVISIBLE = 196,
    DISPID_TEC_SPEECHAVAILABLE = 199,
    DISPID_TEC_ENABLEREDACTDOCUMENTDIALOG = 202,
    DISPID_TEC_ENABLEPROOFREADDONEDIALOG = 203,
};

// The events, on both of their interfaces.
enum : DISPID {
    // These may start at 1 without regard to the property numbers above, since a DISPID has a
    // meaning only within its own interface. They run in the order of the functions in ITecEvents.
    DISPID_TEC_SELCHANGE = 1,
    DISPID_TEC_CHARACTERPROPERTIES = 2,
    DISPID_TEC_POPUPRECT = 3,
    DISPID_TEC_TRAININGDATACHANGE = 4,
    DISPID_TEC_USERDICTREQUIRED = 5,
};

// Only VARIANT_TRUE switches something on. Pages count from 0, indents are twips, font sizes whole points.
// The VARIANT of a Sel… property is empty where the selection has no single value; put numbers as VT_I4.
// What the page or the selection doesn't allow is ignored with S_OK: ask GetCommandState before.
INTERFACE_ID(ITec, "2f421b77-606c-42af-bc67-00a9aa27270d")
struct ITec : IDispatch {
    // The first slot after the seven that IUnknown and IDispatch take up. Compiled clients call by
    // slot, so the declarations from here on must not be sorted, removed or added to in the
    // middle. The document comes as a bare IUnknown; an implementation has to query it for the
    // interfaces it works with.
    virtual HRESULT Attach(IUnknown* Document) = 0;
    virtual HRESULT Detach() = 0;
    virtual HRESULT UpdateCtrl() = 0;

    // Here get stands before put, while Format and the properties after it have put first. The
    // mixture is part of the vtable layout: evening it out would make an old client's get call
    // land in put.
    virtual HRESULT get_BorderVisible(VARIANT_BOOL* Visible) = 0;
    // VARIANT_TRUE is -1. A C++ true converts to 1, which by the rule above doesn't switch
    // anything on, so pass VARIANT_TRUE itself here and in the other switches.
    virtual HRESULT put_BorderVisible(VARIANT_BOOL Visible) = 0;
    virtual HRESULT put_Format(TECFORMATS Format) = 0;
    virtual HRESULT get_Format(TECFORMATS* Format) = 0;
    // A plain LONG, because it has to hold ordinary factors as well as the two values of
    // TECSPECZOOMFACTORS. With 0 and -1 taken by these, a factor worked out by the host must not
    // reach zero or less by rounding.
    virtual HRESULT put_Zoom(LONG Zoom) = 0;
    virtual HRESULT get_Zoom(LONG* Zoom) = 0;
    virtual HRESULT put_NonPrintingCharsVisible(VARIANT_BOOL Visible) = 0;
    virtual HRESULT get_NonPrintingCharsVisible(VARIANT_BOOL* Visible) = 0;
    virtual HRESULT put_MarkersVisible(VARIANT_BOOL Visible) = 0;
    virtual HRESULT get_MarkersVisible(VARIANT_BOOL* Visible) = 0;
    virtual HRESULT put_HeaderFooterVisible(VARIANT_BOOL Visible) = 0;
    virtual HRESULT get_HeaderFooterVisible(VARIANT_BOOL* Visible) = 0;
    virtual HRESULT put_ReadingOrderVisible(VARIANT_BOOL Visible) = 0;
    virtual HRESULT get_ReadingOrderVisible(VARIANT_BOOL* Visible) = 0;
    virtual HRESULT put_Measurement(TECMEASUREMENTS Measurement) = 0;
    virtual HRESULT get_Measurement(TECMEASUREMENTS* Measurement) = 0;
    virtual HRESULT put_EnableWordWrap(VARIANT_BOOL Enable) = 0;
    virtual HRESULT get_EnableWordWrap(VARIANT_BOOL* Enable) = 0;
    virtual HRESULT put_HighlightFillableFields(VARIANT_BOOL Highlight) = 0;
    virtual HRESULT get_HighlightFillableFields(VARIANT_BOOL* Highlight) = 0;
    virtual HRESULT put_RulerVisible(VARIANT_BOOL Visible) = 0;
    virtual HRESULT get_RulerVisible(VARIANT_BOOL* Visible) = 0;
    virtual HRESULT put_FormattingToolbarVisible(VARIANT_BOOL Visible) = 0;
    virtual HRESULT get_FormattingToolbarVisible(VARIANT_BOOL* Visible) = 0;
    virtual HRESULT put_FormDrawingToolbarVisible(VARIANT_BOOL Visible) = 0;
    virtual HRESULT get_FormDrawingToolbarVisible(VARIANT_BOOL* Visible) = 0;
    virtual HRESULT put_FormArrangementToolbarVisible(VARIANT_BOOL Visible) = 0;
    virtual HRESULT get_FormArrangementToolbarVisible(VARIANT_BOOL* Visible) = 0;
    virtual HRESULT put_MarkTextToolbarVisible(VARIANT_BOOL Visible) = 0;
    virtual HRESULT get_MarkTextToolbarVisible(VARIANT_BOOL* Visible) = 0;
    virtual HRESULT put_CharacterMapVisible(VARIANT_BOOL Visible) = 0;
    virtual HRESULT get_CharacterMapVisible(VARIANT_BOOL* Visible) = 0;
    virtual HRESULT put_ProofingBarVisible(VARIANT_BOOL Visible) = 0;
    virtual HRESULT get_ProofingBarVisible(VARIANT_BOOL* Visible) = 0;

    // When the popup verifier appears or moves, the host hears of it through the PopupRect event.
    virtual HRESULT put_VerifierVisible(VARIANT_BOOL Visible) = 0;
    virtual HRESULT get_VerifierVisible(VARIANT_BOOL* Visible) = 0;
    virtual HRESULT put_VerifierDynamic(VARIANT_BOOL Dynamic) = 0;
    virtual HRESULT get_VerifierDynamic(VARIANT_BOOL* Dynamic) = 0;
    virtual HRESULT put_EnableVerifier(VARIANT_BOOL Enable) = 0;
    virtual HRESULT get_EnableVerifier(VARIANT_BOOL* Enable) = 0;
    virtual HRESULT put_EnableNondictWordMarking(VARIANT_BOOL Enable) = 0;
    virtual HRESULT get_EnableNondictWordMarking(VARIANT_BOOL* Enable) = 0;
    virtual HRESULT put_EnableSkillgraft(VARIANT_BOOL Enable) = 0;
    virtual HRESULT get_EnableSkillgraft(VARIANT_BOOL* Enable) = 0;
    virtual HRESULT put_SuspectCharConfidenceThreshold(LONG Threshold) = 0;
    virtual HRESULT get_SuspectCharConfidenceThreshold(LONG* Threshold) = 0;
    // OLE_COLOR keeps red in the lowest byte: pure red is 0x000000FF and pure blue 0x00FF0000.
    // These marking colours are passed directly and not in a VARIANT like SelColor, as a setting
    // has one value where a selection may have several.
    virtual HRESULT put_SuspectCharColor(OLE_COLOR Color) = 0;
    virtual HRESULT get_SuspectCharColor(OLE_COLOR* Color) = 0;
    virtual HRESULT put_RejectCharColor(OLE_COLOR Color) = 0;
    virtual HRESULT get_RejectCharColor(OLE_COLOR* Color) = 0;
    virtual HRESULT put_LearntCharColor(OLE_COLOR Color) = 0;
    virtual HRESULT get_LearntCharColor(OLE_COLOR* Color) = 0;
    virtual HRESULT put_MissingCharColor(OLE_COLOR Color) = 0;
    virtual HRESULT get_MissingCharColor(OLE_COLOR* Color) = 0;
    virtual HRESULT put_SuspectWordColor(OLE_COLOR Color) = 0;
    virtual HRESULT get_SuspectWordColor(OLE_COLOR* Color) = 0;
    virtual HRESULT put_NondictWordColor(OLE_COLOR Color) = 0;
    virtual HRESULT get_NondictWordColor(OLE_COLOR* Color) = 0;

    virtual HRESULT put_EnablePrintDialog(VARIANT_BOOL Enable) = 0;
    virtual HRESULT get_EnablePrintDialog(VARIANT_BOOL* Enable) = 0;
    virtual HRESULT PrintText() = 0;
    // Page numbers start at 0, so what a user calls page 3 is passed as 2.
    virtual HRESULT PrintTextEx(LONG FromPage, LONG ToPage) = 0;
    virtual HRESULT GetTextExtent(LONG* Width, LONG* Height) = 0;
    // The caller owns the returned string and frees it with SysFreeString, as with the other BSTR
    // results. There is no put for the whole text; text is written through SelText or ZoneText.
    virtual HRESULT get_Text(BSTR* Text) = 0;
    virtual HRESULT get_TextLength(LONG* Length) = 0;

    virtual HRESULT get_SelStart(LONG* Start) = 0;
    // Positions and lengths are set in separate calls. A start of 10 with a length of 5 means
    // positions 10 to 14.
    virtual HRESULT put_SelStart(LONG Start) = 0;
    virtual HRESULT get_SelLength(LONG* Length) = 0;
    virtual HRESULT put_SelLength(LONG Length) = 0;
    virtual HRESULT get_SelText(BSTR* Text) = 0;
    virtual HRESULT put_SelText(BSTR Text) = 0;
    // The character switches are plain VARIANT_BOOL values. Unlike the VARIANT properties further
    // down they have no empty state, so a host can't learn from them that a selection is partly
    // bold.
    virtual HRESULT put_SelBold(VARIANT_BOOL Value) = 0;
    virtual HRESULT get_SelBold(VARIANT_BOOL* Value) = 0;
    virtual HRESULT put_SelItalic(VARIANT_BOOL Value) = 0;
    virtual HRESULT get_SelItalic(VARIANT_BOOL* Value) = 0;
    virtual HRESULT put_SelUnderline(VARIANT_BOOL Value) = 0;
    virtual HRESULT get_SelUnderline(VARIANT_BOOL* Value) = 0;
    virtual HRESULT put_SelStrikeThru(VARIANT_BOOL Value) = 0;
    virtual HRESULT get_SelStrikeThru(VARIANT_BOOL* Value) = 0;
    virtual HRESULT put_SelSuperscript(VARIANT_BOOL Value) = 0;
    virtual HRESULT get_SelSuperscript(VARIANT_BOOL* Value) = 0;
    virtual HRESULT put_SelSubscript(VARIANT_BOOL Value) = 0;
    virtual HRESULT get_SelSubscript(VARIANT_BOOL* Value) = 0;
    virtual HRESULT put_SelFontName(VARIANT Name) = 0;
    // Check the type before reading the value: with several fonts in the selection it is VT_EMPTY
    // and holds no string. Release the result with VariantClear, which also frees the BSTR.
    virtual HRESULT get_SelFontName(VARIANT* Name) = 0;
    virtual HRESULT get_SelFontSize(VARIANT* Size) = 0;
    // Whole points in a VT_I4: 12 is 12 points. Indents are in twips instead, where the same
    // length is 240.
    virtual HRESULT put_SelFontSize(VARIANT Size) = 0;
    virtual HRESULT get_SelColor(VARIANT* Color) = 0;
    // The automatic colours have their top bit set, so they turn negative in a VT_I4: 0xFF000001
    // is stored as -16777215. Convert back to OLE_COLOR before comparing with TEC_COLOR_AUTOTEXT.
    virtual HRESULT put_SelColor(VARIANT Color) = 0;
    virtual HRESULT get_SelBkColor(VARIANT* Color) = 0;
    virtual HRESULT put_SelBkColor(VARIANT Color) = 0;
    // Empty and 0 are different answers: 0 is TEC_ALIGN_LEFT, empty a selection of mixed
    // alignment. VariantChangeType makes 0 of an empty VARIANT, so look at the type before
    // converting.
    virtual HRESULT get_SelAlignment(VARIANT* Alignment) = 0;
    virtual HRESULT put_SelAlignment(VARIANT Alignment) = 0;
    virtual HRESULT get_SelBullet(VARIANT_BOOL* Value) = 0;
    virtual HRESULT put_SelBullet(VARIANT_BOOL Value) = 0;
    virtual HRESULT get_SelNumbering(VARIANT_BOOL* Value) = 0;
    virtual HRESULT put_SelNumbering(VARIANT_BOOL Value) = 0;
    virtual HRESULT get_SelLeftIndent(VARIANT* Indent) = 0;
    // Twips, whatever unit Measurement is set to: an inch is 1440, a centimetre about 567, a point
    // 20 and a pica 240.
    virtual HRESULT put_SelLeftIndent(VARIANT Indent) = 0;
    virtual HRESULT get_SelRightIndent(VARIANT* Indent) = 0;
    virtual HRESULT put_SelRightIndent(VARIANT Indent) = 0;
    virtual HRESULT get_SelHangingIndent(VARIANT* Indent) = 0;
    virtual HRESULT put_SelHangingIndent(VARIANT Indent) = 0;

    virtual HRESULT put_ReadOnly(VARIANT_BOOL Enable) = 0;
    virtual HRESULT get_ReadOnly(VARIANT_BOOL* Enable) = 0;
    // S_OK doesn't prove that something was cut, since a call that isn't allowed at the moment
    // also returns it. The same holds for the other editing calls here.
    virtual HRESULT Cut() = 0;
    virtual HRESULT Copy() = 0;
    virtual HRESULT Paste() = 0;
    virtual HRESULT Undo() = 0;
    virtual HRESULT Redo() = 0;

    // There are two answers: the HRESULT is for the call, Result for the search. Testing SUCCEEDED
    // alone doesn't tell whether the text was found.
    virtual HRESULT FindText(BSTR FindWhat, LONG Options, VARIANT_BOOL* Result) = 0;
    virtual HRESULT ReplaceText(BSTR FindWhat, BSTR ReplaceWith, LONG Options, VARIANT_BOOL* Result) = 0;
    virtual HRESULT ReplaceAllText(BSTR FindWhat, BSTR ReplaceWith, LONG Options, LONG* Replaced,
                                   VARIANT_BOOL* Result) = 0;
    virtual HRESULT ShowFindDialog() = 0;
    // In contrast to ShowFindDialog, this variant hands the search text, the options and the
    // button to the caller, who can then act on them, for instance with FindText.
    virtual HRESULT ShowFindDialogEx(BSTR* FindWhat, LONG* Options, TECFINDREPLACEBUTTONS* Result) = 0;
    virtual HRESULT ShowReplaceDialog() = 0;
    virtual HRESULT ShowReplaceDialogEx(BSTR* FindWhat, BSTR* ReplaceWith, LONG* Options,
                                        TECFINDREPLACEBUTTONS* Result) = 0;

    virtual HRESULT StartTraining() = 0;
    // The window handle travels as a LONG, an automation type. That is enough in 64-bit processes
    // too, because Windows handles have 32 significant bits; sign-extend the value when turning it
    // back into an HWND.
    virtual HRESULT ShowTrainEditDialog(LONG HwndParent) = 0;
    virtual HRESULT IsTrainingDataModified(VARIANT_BOOL* Modified) = 0;
    virtual HRESULT GetTrainingData(BSTR* FileName, VARIANT_BOOL* Embedded) = 0;
    // The counterpart of GetTrainingData, with the same pair of file name and Embedded flag. A
    // host that gets TrainingDataChange can save from within that event, before the changed data
    // are replaced.
    virtual HRESULT SaveTrainingData(BSTR FileName, VARIANT_BOOL Embedded) = 0;
    virtual HRESULT ClearTrainingData() = 0;

    // A LONG and not an enum, so that it can carry a combination of bits.
    virtual HRESULT put_ProofStopOn(LONG StopOn) = 0;
    virtual HRESULT get_ProofStopOn(LONG* StopOn) = 0;
    virtual HRESULT ProofFindNext(BSTR* Word, VARIANT* CharIndices, LONG* Result) = 0;
    // Gives the same Word and CharIndices as ProofFindNext has, but no Result. A caller that needs
    // the reason for the stop must keep it from that call.
    virtual HRESULT ProofGetFoundWord(BSTR* Word, VARIANT* CharIndices) = 0;
    // The caller releases the VARIANT with VariantClear, which frees an array in it together with
    // its elements.
    virtual HRESULT ProofGetSuggestions(VARIANT* Suggestions) = 0;
    virtual HRESULT ProofGetChangeTo(BSTR* Word) = 0;
    virtual HRESULT ProofSetChangeTo(BSTR Word) = 0;
    virtual HRESULT ProofChange(BSTR ChangeTo, VARIANT_BOOL ChangeAll, VARIANT_BOOL* Result) = 0;
    virtual HRESULT StartProofing(VARIANT_BOOL UseProofingDlg) = 0;

    virtual HRESULT MergeCells() = 0;
    virtual HRESULT SplitCells() = 0;
    virtual HRESULT put_ZoneValidationMode(VARIANT_BOOL Mode) = 0;
    virtual HRESULT get_ZoneValidationMode(VARIANT_BOOL* Mode) = 0;
    virtual HRESULT get_ActiveZone(LONG* ActiveZone) = 0;
    virtual HRESULT put_ActiveZone(LONG ActiveZone) = 0;
    virtual HRESULT get_ZoneText(BSTR* Text) = 0;
    virtual HRESULT put_ZoneText(BSTR Text) = 0;

    // A property with an index: Group chooses which buttons are meant, and is itself a number from
    // TECCOMMAND. The caller owns the returned array and frees it with SafeArrayDestroy.
    virtual HRESULT get_CustomToolbarButtons(TECCOMMAND Group, SAFEARRAY** Button) = 0;
    // The array still belongs to the caller after the call, so an implementation has to copy what
    // it wants to keep.
    virtual HRESULT put_CustomToolbarButtons(TECCOMMAND Group, SAFEARRAY* Button) = 0;
    virtual HRESULT get_CustomToolbarVisible(VARIANT_BOOL* Visible) = 0;
    virtual HRESULT put_CustomToolbarVisible(VARIANT_BOOL Visible) = 0;
    virtual HRESULT get_CustomMenuItems(TECCOMMAND Group, SAFEARRAY** Item) = 0;
    virtual HRESULT put_CustomMenuItems(TECCOMMAND Group, SAFEARRAY* Item) = 0;
    virtual HRESULT get_CustomMenuVisible(VARIANT_BOOL* Visible) = 0;
    virtual HRESULT put_CustomMenuVisible(VARIANT_BOOL Visible) = 0;
    // Separate from CustomMenuVisible: the default and the custom menu each have their own switch.
    virtual HRESULT get_DefaultMenuVisible(VARIANT_BOOL* Visible) = 0;
    virtual HRESULT put_DefaultMenuVisible(VARIANT_BOOL Visible) = 0;
    virtual HRESULT get_CustomTooltips(SAFEARRAY** ToolTip) = 0;
    virtual HRESULT put_CustomTooltips(SAFEARRAY* ToolTip) = 0;
    virtual HRESULT get_LargeToolbarButtons(VARIANT_BOOL* Large) = 0;
    virtual HRESULT put_LargeToolbarButtons(VARIANT_BOOL Large) = 0;
    virtual HRESULT get_ToolTipsVisible(VARIANT_BOOL* Visible) = 0;
    virtual HRESULT put_ToolTipsVisible(VARIANT_BOOL Visible) = 0;
    virtual HRESULT get_ShortcutKeysInToolTipsVisible(VARIANT_BOOL* Visible) = 0;
    virtual HRESULT put_ShortcutKeysInToolTipsVisible(VARIANT_BOOL Visible) = 0;
    // ICmnVisualUIHelper has these two in the opposite order.
    virtual HRESULT GetCommandState(TECCOMMAND Command, VARIANT_BOOL* Checked, VARIANT_BOOL* Enabled) = 0;
    // Has no output that tells whether the command ran, and one that isn't allowed returns S_OK as
    // well. That is why GetCommandState comes first. The indicator values in TECCOMMAND are not
    // for this method.
    virtual HRESULT ExecuteCommand(TECCOMMAND Command) = 0;

    virtual HRESULT get_SpeechAvailable(VARIANT_BOOL* Available) = 0;
    // The page index starts at 0, as in printing.
    virtual HRESULT SpeakText(LONG PageIndex) = 0;
    virtual HRESULT StopSpeaking() = 0;
    virtual HRESULT get_EnableRedactDocumentDialog(VARIANT_BOOL* Enable) = 0;
    virtual HRESULT put_EnableRedactDocumentDialog(VARIANT_BOOL Enable) = 0;
    virtual HRESULT get_EnableProofReadDoneDialog(VARIANT_BOOL* Enable) = 0;
    virtual HRESULT put_EnableProofReadDoneDialog(VARIANT_BOOL Enable) = 0;
};

// The same events twice: by number for automation clients, and as functions.
EVENTS_ID(_ITecEvents, "418ee50a-d928-4277-8b82-4745b7805e74")
INTERFACE_ID(ITecEvents, "5ed2f103-6101-4072-bf12-777962807927")
struct ITecEvents : IUnknown {
    // Carries no position; a listener reads SelStart and SelLength if it needs them. All five
    // functions are pure virtual, so a sink has to implement even those it doesn't care about.
    virtual HRESULT SelChange() = 0;                       // the caret has moved, or the selection changed
    // A sink that needs the character later must copy its data before it returns.
    virtual HRESULT CharacterProperties(VARIANT Char) = 0; // a DORVCHARACTER, valid during the call
    // Despite the name no rectangle is passed: the event is a bare notification.
    virtual HRESULT PopupRect() = 0;                       // the popup verifier has been shown or moved
    // Other training data are about to replace changed ones: the last chance to save these.
    virtual HRESULT TrainingDataChange() = 0;
    // "Add to Dictionary" has no user dictionary to write to. It uses the one that the host names in this
    // call, and is disabled for a host that doesn't listen.
    virtual HRESULT UserDictRequired() = 0;
};

// The control and six further classes, each with its own id. Class ids are written to the registry
// and into documents that embed a control, so a changed id would leave these pointing at nothing.
CLASS_ID(Tec, "0cd99cd7-c169-4906-b6aa-9f40e5062195")
CLASS_ID(TecPropsGeneral, "db225263-d478-4697-bed5-23fd16169161")
CLASS_ID(TecPropsProofing, "28b85f17-11ab-4098-af4a-8113bc357393")
CLASS_ID(TecPropsColor, "76807cba-382d-468a-ac95-27b9fd3c465d")
CLASS_ID(TecPropsToolbar, "0e456ef8-f449-4f59-9b8d-76ad91ab38fa")
CLASS_ID(TecPropsMenu, "00c97574-8f20-488b-b988-26fe51788710")
CLASS_ID(TecPropsTooltips, "313488f4-b516-4898-96e9-d132fc6a98ae")

DECLARE_TYPE_LIST(GetTecTypes)
