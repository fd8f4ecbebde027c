// The workflow bar as its hosts see it. It also answers ICmnVisual, ICmnVisualUIHelper and IResourceUser, and
// calls ICmnVisualUIHelperCallback and IResourceProvider.
#pragma once

#include "frame/control/CmnVisual.h"

enum WBCMODE : LONG {
    WBC_MODE_123 = 0,  // source, process and target, or a workflow file
    WBC_MODE_1_23 = 1, // source and conversion only; each source replaces the document's pages
};
TYPE_ID(WBCMODE, "0b6f3c52-91d7-4e0a-8c34-5a7e2d19f6b8")

// A plain source or target command chooses the entry; its _EXEC twin chooses and runs it.
enum WBCCOMMAND : LONG {
    WBC_GRP_WORKFLOW = 1,
    WBC_GRP_SOURCE,
    WBC_GRP_PROCESS,
    WBC_GRP_TARGET,
    WBC_GRP_WORKFLOWS,
    WBC_GRP_INPUTSOURCES,
    WBC_GRP_OUTPUTTARGETS,
    WBC_GRP_ZONETYPES,
    WBC_GRP_ZONETEMPLATES,
    WBC_GRP_INPUTSOURCES_EXEC,
    WBC_GRP_OUTPUTTARGETS_EXEC,

    WBC_CMD_START = 20,
    WBC_CMD_STOP,
    WBC_CMD_SOURCE_START,
    WBC_CMD_PROCESS_START,
    WBC_CMD_TARGET_START,
    WBC_CMD_123,
    WBC_CMD_1_23,
    WBC_CMD_CREATEWORKFLOW,
    WBC_CMD_IMPORTWORKFLOW,
    WBC_CMD_SOURCE_LOAD,
    WBC_CMD_SOURCE_CAMERA,
    WBC_CMD_SOURCE_SCAN,
    WBC_CMD_SOURCE_SCANCOLOR,
    WBC_CMD_SOURCE_SCANBW,
    WBC_CMD_SOURCE_SCANGRAYSCALE,
    WBC_CMD_PROCESS_AUTOMATIC,
    WBC_CMD_PROCESS_SINGLECOLUMN,
    WBC_CMD_PROCESS_MULTICOLUMN,
    WBC_CMD_PROCESS_TABLE,
    WBC_CMD_PROCESS_SPREADSHEET,
    WBC_CMD_PROCESS_FORM,
    WBC_CMD_PROCESS_LEGAL,
    WBC_CMD_PROCESS_CUSTOM,
    WBC_CMD_TARGET_SAVE,
    WBC_CMD_TARGET_CONVERT,
    WBC_CMD_PAGEREADY,
    WBC_CMD_DOCUMENTREADY,
    WBC_CMD_QUERYCLOSEDOC,
    WBC_CMD_QUERYCLOSEAPP,
    WBC_CMD_QUERYCLOSEMACHINE,
    WBC_CMD_SOURCE_LOAD_EXEC,
    WBC_CMD_SOURCE_CAMERA_EXEC,
    WBC_CMD_SOURCE_SCAN_EXEC,
    WBC_CMD_SOURCE_SCANCOLOR_EXEC,
    WBC_CMD_SOURCE_SCANBW_EXEC,
    WBC_CMD_SOURCE_SCANGRAYSCALE_EXEC,
    WBC_CMD_TARGET_SAVE_EXEC,
    WBC_CMD_TARGET_CONVERT_EXEC,
    WBC_CMD_ASSISTANT,
    WBC_CMD_WFRESULT,

    // The first of a range; adding n names the n-th such entry of its box.
    WBC_CMD_FIRSTINPUTLINK = 60,
    WBC_CMD_FIRSTINPUTLINK_EXEC = 92,
    WBC_CMD_FIRSTOUTPUTLINK = 124,
    WBC_CMD_FIRSTOUTPUTLINK_EXEC = 156,
    WBC_CMD_FIRSTWORKFLOW = 188,
    WBC_CMD_FIRSTTEMPLATE = 444,
    WBC_CMD_FIRSTEMBEDDEDTEMPLATE = 700,
};
TYPE_ID(WBCCOMMAND, "7c24e8a1-3f5b-4d96-b0e7-c81a46d3295f")

// The bar sends its container NM_CUSTOMDRAW for each part that it paints, in the bar's own coordinates, with
// one of these as the item. It draws no arrows itself. A split button has a main part (LEFTBUTTON when the
// arrow part is on its right, and so on) and arrow parts, which count as plain arrows while only they are
// hot.
enum WBCITEMSPEC : LONG {
    WBC_IS_BACKGROUND,
    WBC_IS_BUTTON,
    WBC_IS_LEFTBUTTON,
    WBC_IS_RIGHTBUTTON,
    WBC_IS_MIDDLEBUTTON,
    WBC_IS_ARROWLEFT,
    WBC_IS_ARROWRIGHT,
    WBC_IS_ARROWUP,
    WBC_IS_ARROWDOWN,
    WBC_IS_LEFTARROWLEFT,
    WBC_IS_LEFTARROWRIGHT,
    WBC_IS_LEFTARROWUP,
    WBC_IS_LEFTARROWDOWN,
    WBC_IS_RIGHTARROWLEFT,
    WBC_IS_RIGHTARROWRIGHT,
    WBC_IS_RIGHTARROWUP,
    WBC_IS_RIGHTARROWDOWN,
};
TYPE_ID(WBCITEMSPEC, "e59d1047-6ab3-42c8-97f1-0d3b8c5e7a26")

// The bar serves the thread that created it and answers others E_ACCESSDENIED, except in Detach and
// DetachEngine, which it carries over, and in the two size methods.
INTERFACE_ID(IWbc, "a3184f6d-c2e9-47b5-8d60-91f5e73b0c4a")
struct IWbc : IDispatch {
    virtual HRESULT Attach(IUnknown* Document) = 0; // without an engine, the document serves as one too
    virtual HRESULT Detach() = 0;
    virtual HRESULT AttachEngine(IUnknown* Engine) = 0; // detaches the document
    virtual HRESULT DetachEngine() = 0;
    virtual HRESULT GetIdealSize(LONG* Width, LONG* Height) = 0;
    virtual HRESULT AdviseSize(LONG Width, LONG Height) = 0; // the buttons share that width
    virtual HRESULT CreateWorkflow() = 0;
    virtual HRESULT EditWorkflow(BSTR FileName, LONG Flags, LONG StartPage) = 0; // Flags: AEMFlags
    // Both start a run, on a document file. Without a name the run asks for one.
    virtual HRESULT Load(BSTR FileName) = 0;
    virtual HRESULT Save(BSTR FileName) = 0;
    virtual HRESULT SelectWorkflow(BSTR FileName) = 0; // one that the workflow box lists
    virtual HRESULT put_Mode(WBCMODE eMode) = 0;
    // What the conversion writes: "All", "Selected", "Current", or page numbers such as "2-4,7".
    virtual HRESULT put_SelectedPagesOnOutput(BSTR Pages) = 0;
    // What the next source step of WBC_MODE_1_23 reads without asking: a path or an IDataObject.
    virtual HRESULT put_SelectedInput(VARIANT Input) = 0;
};

// Only sinks of IWbcEvents are called; those of _IWbcEvents are accepted and hear nothing.
EVENTS_ID(_IWbcEvents, "4d70b9e3-85a2-4f1c-a6d9-3e0c57f281b4")
INTERFACE_ID(IWbcEvents, "96e2c5f8-0d41-4b73-bf28-6a94d1e07c35")
struct IWbcEvents : IUnknown {
    virtual HRESULT AdviseSize(LONG Width, LONG Height) = 0; // the ideal size has changed
    virtual HRESULT QueryCloseDoc() = 0;
    virtual HRESULT QueryCloseApp() = 0;
    virtual HRESULT QueryCloseMachine() = 0;
    // A run needs a document, and the host may attach one now. In WBC_MODE_1_23 it also comes when a run is
    // about to replace the pages of the attached one, which E_ABORT prevents.
    virtual HRESULT QueryDocument() = 0;
};

CLASS_ID(Wbc, "28c9a07b-e46f-4135-92ad-f7b3605d8e19")

DECLARE_TYPE_LIST(GetWbcTypes)
