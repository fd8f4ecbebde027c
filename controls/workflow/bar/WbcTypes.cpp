/*
 * Describes the bar to COM in tables: the enumerations that callers pass or receive, the interface
 * they call, the events they are sent, and the class that joins these. The rows hold data only;
 * what a member does is written in the methods of the bar itself. The two event interfaces are
 * built from one list of rows, so they offer the same events. GetWbcTypes at the end gathers the
 * tables, and a new table has to be named there to be part of the list. Names, numbers and
 * parameter types must agree with the declarations that the bar implements.
 */
#include "controls/workflow/bar/WbcTypes.h"

#include "platform/com/TypeRows.h"

// The mode decides more than the offer: the room for the compact button, whether resources are
// listed in the boxes, and when a source step asks for a document all depend on it.
ENUM_TABLE(WBCMODE, "What the workflow bar offers") = {
    VALUE(WBC_MODE_123, "Three steps"),
    VALUE(WBC_MODE_1_23, "One plus two steps"),
};

// A command ending in _EXEC has a partner without the ending: the partner only chooses, while the
// _EXEC form also runs the step. Page layouts have no such form. The WBC_GRP values stand for
// menus or groups of entries rather than single actions. Links, workflow files and templates vary
// in number, so the table names just the first command of each kind.
ENUM_TABLE(WBCCOMMAND, "Commands of the workflow bar") = {
    VALUE(WBC_GRP_WORKFLOW, "Menu of the workflow button"),
    VALUE(WBC_GRP_SOURCE, "Menu of the source button"),
    VALUE(WBC_GRP_PROCESS, "Menu of the process button"),
    VALUE(WBC_GRP_TARGET, "Menu of the target button"),
    VALUE(WBC_GRP_WORKFLOWS, "Workflows"),
    VALUE(WBC_GRP_INPUTSOURCES, "Sources"),
    VALUE(WBC_GRP_OUTPUTTARGETS, "Targets"),
    VALUE(WBC_GRP_ZONETYPES, "Page layouts"),
    VALUE(WBC_GRP_ZONETEMPLATES, "Zone templates"),
    VALUE(WBC_GRP_INPUTSOURCES_EXEC, "Sources, to be run"),
    VALUE(WBC_GRP_OUTPUTTARGETS_EXEC, "Targets, to be run"),
    VALUE(WBC_CMD_START, "Starts the workflow"),
    VALUE(WBC_CMD_STOP, "Stops the run"),
    VALUE(WBC_CMD_SOURCE_START, "Runs the source step"),
    VALUE(WBC_CMD_PROCESS_START, "Runs the process step"),
    VALUE(WBC_CMD_TARGET_START, "Runs the target step"),
    VALUE(WBC_CMD_123, "Workflow: three steps"),
    VALUE(WBC_CMD_1_23, "Workflow: one plus two steps"),
    VALUE(WBC_CMD_CREATEWORKFLOW, "Creates a workflow file"),
    VALUE(WBC_CMD_IMPORTWORKFLOW, "Imports a workflow file"),
    VALUE(WBC_CMD_SOURCE_LOAD, "Source: files"),
    VALUE(WBC_CMD_SOURCE_CAMERA, "Source: digital camera"),
    VALUE(WBC_CMD_SOURCE_SCAN, "Source: scanner"),
    VALUE(WBC_CMD_SOURCE_SCANCOLOR, "Source: color scan"),
    VALUE(WBC_CMD_SOURCE_SCANBW, "Source: black-and-white scan"),
    VALUE(WBC_CMD_SOURCE_SCANGRAYSCALE, "Source: grayscale scan"),
    VALUE(WBC_CMD_PROCESS_AUTOMATIC, "Layout: automatic"),
    VALUE(WBC_CMD_PROCESS_SINGLECOLUMN, "Layout: single column"),
    VALUE(WBC_CMD_PROCESS_MULTICOLUMN, "Layout: multiple columns"),
    VALUE(WBC_CMD_PROCESS_TABLE, "Layout: table"),
    VALUE(WBC_CMD_PROCESS_SPREADSHEET, "Layout: spreadsheet"),
    VALUE(WBC_CMD_PROCESS_FORM, "Layout: form"),
    VALUE(WBC_CMD_PROCESS_LEGAL, "Layout: legal"),
    VALUE(WBC_CMD_PROCESS_CUSTOM, "Layout: custom"),
    VALUE(WBC_CMD_TARGET_SAVE, "Target: save"),
    VALUE(WBC_CMD_TARGET_CONVERT, "Target: convert"),
    VALUE(WBC_CMD_PAGEREADY, "The user has finished the page"),
    VALUE(WBC_CMD_DOCUMENTREADY, "The user has finished the document"),
    VALUE(WBC_CMD_QUERYCLOSEDOC, "Close the document after the run"),
    VALUE(WBC_CMD_QUERYCLOSEAPP, "Close the application after the run"),
    VALUE(WBC_CMD_QUERYCLOSEMACHINE, "Shut down after the run"),
    VALUE(WBC_CMD_SOURCE_LOAD_EXEC, "Source: files, run at once"),
    VALUE(WBC_CMD_SOURCE_CAMERA_EXEC, "Source: digital camera, run at once"),
    VALUE(WBC_CMD_SOURCE_SCAN_EXEC, "Source: scanner, run at once"),
    VALUE(WBC_CMD_SOURCE_SCANCOLOR_EXEC, "Source: color scan, run at once"),
    VALUE(WBC_CMD_SOURCE_SCANBW_EXEC, "Source: black-and-white scan, run at once"),
    VALUE(WBC_CMD_SOURCE_SCANGRAYSCALE_EXEC, "Source: grayscale scan, run at once"),
    VALUE(WBC_CMD_TARGET_SAVE_EXEC, "Target: save, run at once"),
    VALUE(WBC_CMD_TARGET_CONVERT_EXEC, "Target: convert, run at once"),
    VALUE(WBC_CMD_ASSISTANT, "Opens the workflow assistant"),
    VALUE(WBC_CMD_WFRESULT, "Shows or hides the results"),
    VALUE(WBC_CMD_FIRSTINPUTLINK, "The first input link"),
    VALUE(WBC_CMD_FIRSTINPUTLINK_EXEC, "The first input link, run at once"),
    VALUE(WBC_CMD_FIRSTOUTPUTLINK, "The first output link"),
    VALUE(WBC_CMD_FIRSTOUTPUTLINK_EXEC, "The first output link, run at once"),
    VALUE(WBC_CMD_FIRSTWORKFLOW, "The first workflow file"),
    VALUE(WBC_CMD_FIRSTTEMPLATE, "The first zone template file"),
    VALUE(WBC_CMD_FIRSTEMBEDDEDTEMPLATE, "The first embedded zone template"),
};

// The twelve arrow values are four directions in three places: an arrow by itself, one in the left
// part of a button, and one in the right part. The main part has its own value for each place it
// can take, and a button without parts has one more.
ENUM_TABLE(WBCITEMSPEC, "Parts of the workflow bar in custom drawing") = {
    VALUE(WBC_IS_BACKGROUND, "Background"),
    VALUE(WBC_IS_BUTTON, "Button without parts"),
    VALUE(WBC_IS_LEFTBUTTON, "Main part, on the left"),
    VALUE(WBC_IS_RIGHTBUTTON, "Main part, on the right"),
    VALUE(WBC_IS_MIDDLEBUTTON, "Main part, in the middle"),
    VALUE(WBC_IS_ARROWLEFT, "Arrow left"),
    VALUE(WBC_IS_ARROWRIGHT, "Arrow right"),
    VALUE(WBC_IS_ARROWUP, "Arrow up"),
    VALUE(WBC_IS_ARROWDOWN, "Arrow down"),
    VALUE(WBC_IS_LEFTARROWLEFT, "Left part, arrow left"),
    VALUE(WBC_IS_LEFTARROWRIGHT, "Left part, arrow right"),
    VALUE(WBC_IS_LEFTARROWUP, "Left part, arrow up"),
    VALUE(WBC_IS_LEFTARROWDOWN, "Left part, arrow down"),
    VALUE(WBC_IS_RIGHTARROWLEFT, "Right part, arrow left"),
    VALUE(WBC_IS_RIGHTARROWRIGHT, "Right part, arrow right"),
    VALUE(WBC_IS_RIGHTARROWUP, "Right part, arrow up"),
    VALUE(WBC_IS_RIGHTARROWDOWN, "Right part, arrow down"),
};

// The number opening each row identifies the member to callers that use IDispatch. Clients may
// have stored it, so an existing number shouldn't be changed or given to another member. Documents
// and engines come in as plain IUnknown, which leaves it to the bar to find the interfaces it
// needs. The three properties can only be set, and each names its setter as the template argument.
// AdviseSize here tells the bar which width it has, whereas the event of that name tells the host
// which size the bar would like.
INTERFACE_TABLE(IWbc, "IWbc Interface") = {
    METHOD(20, Attach, "Attaches a document", in(VT_UNKNOWN, u"Document")),
    METHOD(21, Detach, "Detaches the document"),
    METHOD(22, AttachEngine, "Attaches an engine", in(VT_UNKNOWN, u"Engine")),
    METHOD(23, DetachEngine, "Detaches the engine and the document"),
    METHOD(24, GetIdealSize, "The size that the bar needs, in pixels", out(VT_I4, u"Width"),
           out(VT_I4, u"Height")),
    METHOD(25, AdviseSize, "Fits the buttons into a width", in(VT_I4, u"Width"), in(VT_I4, u"Height")),
    METHOD(26, CreateWorkflow, "Opens the assistant for a new workflow"),
    METHOD(27, EditWorkflow, "Opens the assistant on a workflow file", in(VT_BSTR, u"FileName"),
           in(VT_I4, u"Flags"), in(VT_I4, u"StartPage")),
    METHOD(28, Load, "Opens a document file", in(VT_BSTR, u"FileName")),
    METHOD(29, Save, "Saves the document", in(VT_BSTR, u"FileName")),
    METHOD(30, SelectWorkflow, "Chooses a listed workflow file", in(VT_BSTR, u"FileName")),
    putOnly<&IWbc::put_Mode>(member(50, u"Mode", u"Sets what the bar offers", in(VT_I4, u"eMode"))),
    putOnly<&IWbc::put_SelectedPagesOnOutput>(
        member(51, u"SelectedPagesOnOutput", u"Sets the pages that are converted", in(VT_BSTR, u"Pages"))),
    putOnly<&IWbc::put_SelectedInput>(member(52, u"SelectedInput", u"Sets what the next source step reads",
                                             in(VT_VARIANT, u"Input"))),
};

// `ROW` is EVENT or METHOD.
#define BAR_EVENTS(ROW)                                                                                      \
    ROW(0x17, AdviseSize, "Fired when the ideal size has changed", in(VT_I4, u"Width"),                      \
        in(VT_I4, u"Height")),                                                                               \
        ROW(0x64, QueryCloseDoc, "Asks to close the document after a run"),                                  \
        ROW(0x65, QueryCloseApp, "Asks to close the application after a run"),                               \
        ROW(0x66, QueryCloseMachine, "Asks to shut the machine down after a run"),                           \
        ROW(0x68, QueryDocument, "Asks for a document to run on")

// For clients that receive events through IDispatch, such as scripts. Numbers count within one
// interface, so 0x17, which is 23, doesn't clash with DetachEngine in IWbc.
EVENTS_TABLE(_IWbcEvents, "_IWbcEvents Interface") = {BAR_EVENTS(EVENT)};
// The same rows as methods, for clients that implement the interface directly. A row added to
// BAR_EVENTS changes both interfaces, and such clients then have one more method to implement.
INTERFACE_TABLE(IWbcEvents, "IWbcEvents Custom Interface") = {BAR_EVENTS(METHOD)};

// A client that names no interface gets IWbc, and one that names no event interface gets
// _IWbcEvents. The other interfaces have to be asked for by name. Both event interfaces are
// sources, which means that the bar calls them and the client implements them.
CLASS_TABLE(Wbc, "Quorval Glimmerkit Workflow Bar Control 16.0", DEFAULT_INTERFACE(IWbc),
            DEFAULT_SOURCE(_IWbcEvents), OTHER_SOURCE(IWbcEvents), OTHER_INTERFACE(ICmnVisual),
            OTHER_INTERFACE(ICmnVisualUIHelper), OTHER_INTERFACE(IResourceUser))

TYPE_LIST(GetWbcTypes, WBCMODE, WBCCOMMAND, WBCITEMSPEC, IWbc, _IWbcEvents, IWbcEvents, Wbc)
