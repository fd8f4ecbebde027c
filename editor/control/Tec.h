// The text editor control: what a host creates, places, attaches to a document and drives. Its window holds
// the editor frame with the bars, and that the editor view. The control keeps the properties while there is
// no window, passes commands in and news out, and starts the workflow steps that the view asks for.
#pragma once

#include "editor/control/TecEvents.h"
#include "frame/control/RegisteredNames.h"
#include "frame/control/VisualControl.h"
#include "frame/customise/CustomCommands.h"
#include "platform/mfc/App.h"
#include "platform/mfc/LifeGuard.h"
#include "platform/widgets/ToolTips.h"
#include "toolkit/engine/LLERecords.h"

#include <cstdarg>

// Puts COM interfaces in front of an MFC editor window. Host calls arrive through ITec and three
// smaller interfaces, and many of them share one path: a static property table, a pair of
// selection format methods, or a command sent to the view. Window messages arrive through two
// maps, one for the control's own window and one for the view, which the control subclasses.
// Saving and loading use the member variables directly, so these have to hold valid values even
// when no window exists. Code that enters the editor holds a CEditorCall and tests m_pView again
// after each step that may reach the host.
class CEditorFrame;
class CEditorView;

// The editor's own id of a TECCOMMAND; ID_COMMAND_SEPARATOR when it has none.
UINT TecCommandToId(LONG lCommand);

// Selection formats that travel as a VARIANT, which is empty where the selection has no single value.
#define SELECTION_ACCESSORS(Name, dispid)                                                                    \
    HRESULT get_##Name(VARIANT* pVal) override { return GetSelectionFormat(dispid, pVal); }                  \
    HRESULT put_##Name(VARIANT newVal) override { return PutSelectionFormat(dispid, newVal); }

// The template arguments tie the class to its class id and its event interface. ITec and
// ICmnVisualUIHelper both have a GetCommandState and an ExecuteCommand, so the class overrides two
// overloads of each, told apart by the type of the command: TECCOMMAND for ITec, LONG for the
// helper. A call from inside the class has to pass the right type to reach the right one.
class CTec : public CVisualControl<CTec, ITec, &CLSID_Tec, &DIID__ITecEvents>,
             public CProxyITecEvents<CTec>,
             public ICmnVisual,
             public IResourceUser,
             public ICmnVisualUIHelper {
public:
    static constexpr const char* logName = "Tec";
    // Also given to the trial document in Int_Attach, so that a failed attempt is logged where the
    // control's other messages go.
    static constexpr LogChannel logChannel = LogChannel::Editor;

    CTec();
    ~CTec() override;
    // ATL calls this after the constructor. It can refuse the creation through its HRESULT, which
    // the constructor has no means to do.
    HRESULT FinalConstruct();
    // ATL calls this when the last reference has gone, before the destructor runs and while the
    // object is still a complete CTec.
    void FinalRelease();

    // The answer holds only until the next call that may reach the host, because the host can
    // close the window from there.
    bool HasView() const { return m_pView != nullptr; }

    DECLARE_CLASS_REGISTRATION({.script = IDR_TEC,
                                .name = u"Tec",
                                .description = u"Quorval Glimmerkit Text Editor Control",
                                .bitmap = IDB_TEC})

    BEGIN_COM_MAP(CTec)
    BASIC_INTERFACE_ENTRIES(ITec)
    COM_INTERFACE_ENTRY(IResourceUser)
    COM_INTERFACE_ENTRY(ICmnVisualUIHelper)
    COM_INTERFACE_ENTRY(ICmnVisual)
    COM_INTERFACE_ENTRY(IPersistStorage)
    COM_INTERFACE_ENTRY(IProvideClassInfo)
    END_COM_MAP()

    BEGIN_CONNECTION_POINT_MAP(CTec)
    CONNECTION_POINT_ENTRY(DIID__ITecEvents)
    CONNECTION_POINT_ENTRY(IID_ITecEvents)
    CONNECTION_POINT_ENTRY(IID_ICmnVisualUIHelperCallback)
    CONNECTION_POINT_ENTRY(IID_IPropertyNotifySink)
    END_CONNECTION_POINT_MAP()

    // Stored in this order, as they stand: saving and loading call no accessor.
    BEGIN_PROP_MAP(CTec)
    PROP_DATA_ENTRY("_cx", m_sizeExtent.cx, VT_UI4)
    PROP_DATA_ENTRY("_cy", m_sizeExtent.cy, VT_UI4)
    PROP_PAGE(CLSID_TecPropsGeneral)
    PROP_DATA_ENTRY("Format", m_eFormat, VT_UI4)
    PROP_DATA_ENTRY("NonPrintingCharsVisible", m_bNonPrintingCharsVisible, VT_BOOL)
    PROP_DATA_ENTRY("HeaderFooterVisible", m_bHeaderFooterVisible, VT_BOOL)
    PROP_DATA_ENTRY("ReadingOrderVisible", m_bReadingOrderVisible, VT_BOOL)
    PROP_DATA_ENTRY("CharacterMapVisible", m_bCharacterMapVisible, VT_BOOL)
    PROP_DATA_ENTRY("RulerVisible", m_bRulerVisible, VT_BOOL)
    PROP_DATA_ENTRY("FormattingToolbarVisible", m_bFormattingToolbarVisible, VT_BOOL)
    PROP_DATA_ENTRY("FormDrawingToolbarVisible", m_bFormDrawingToolbarVisible, VT_BOOL)
    PROP_DATA_ENTRY("FormArrangementToolbarVisible", m_bFormArrangementToolbarVisible, VT_BOOL)
    PROP_DATA_ENTRY("MarkTextToolbarVisible", m_bMarkTextToolbarVisible, VT_BOOL)
    PROP_DATA_ENTRY("BorderVisible", m_bBorderVisible, VT_BOOL)
    PROP_DATA_ENTRY("EnablePrintDialog", m_bEnablePrintDialog, VT_BOOL)
    PROP_DATA_ENTRY("Zoom", m_lZoom, VT_I4)
    PROP_DATA_ENTRY("Measurement", m_eMeasurement, VT_UI4)
    PROP_DATA_ENTRY("EnableWordWrap", m_bEnableWordWrap, VT_BOOL)
    PROP_DATA_ENTRY("HighlightFillableFields", m_bHighlightFillableFields, VT_BOOL)
    PROP_DATA_ENTRY("ReadOnly", m_bReadOnly, VT_BOOL)
    PROP_PAGE(CLSID_TecPropsProofing)
    PROP_DATA_ENTRY("MarkersVisible", m_bMarkersVisible, VT_BOOL)
    PROP_DATA_ENTRY("ProofingBarVisible", m_bProofingBarVisible, VT_BOOL)
    PROP_DATA_ENTRY("EnableNondictWordMarking", m_bEnableNondictWordMarking, VT_BOOL)
    PROP_DATA_ENTRY("EnableSkillgraft", m_bEnableSkillgraft, VT_BOOL)
    PROP_DATA_ENTRY("EnableVerifier", m_bEnableVerifier, VT_BOOL)
    PROP_DATA_ENTRY("ProofStopOn", m_lProofStopOn, VT_I4)
    PROP_DATA_ENTRY("SuspectCharConfidenceThreshold", m_lSuspectCharConfidenceThreshold, VT_I4)
    PROP_PAGE(CLSID_TecPropsColor)
    PROP_DATA_ENTRY("SuspectWordColor", m_clrSuspectWord, VT_I4)
    PROP_DATA_ENTRY("NondictWordColor", m_clrNondictWord, VT_I4)
    PROP_DATA_ENTRY("RejectCharColor", m_clrRejectChar, VT_I4)
    PROP_DATA_ENTRY("SuspectCharColor", m_clrSuspectChar, VT_I4)
    PROP_DATA_ENTRY("MissingCharColor", m_clrMissingChar, VT_I4)
    PROP_DATA_ENTRY("LearntCharColor", m_clrLearntChar, VT_I4)
    PROP_PAGE(CLSID_TecPropsToolbar)
    PROP_DATA_ENTRY("CustomToolbarVisible", m_bCustomToolbarVisible, VT_BOOL)
    PROP_PAGE(CLSID_TecPropsMenu)
    PROP_DATA_ENTRY("CustomMenuVisible", m_bCustomMenuVisible, VT_BOOL)
    PROP_PAGE(CLSID_TecPropsTooltips)
    PROP_DATA_ENTRY("EnableProofReadDoneDialog", m_bEnableProofReadDoneDialog, VT_BOOL)
    END_PROP_MAP()

    BEGIN_MSG_MAP(CTec)
    MESSAGE_HANDLER(WM_CREATE, OnCreate)
    MESSAGE_HANDLER(WM_DESTROY, OnDestroy)
    MESSAGE_HANDLER(WM_SHOWWINDOW, OnShowWindow)
    MESSAGE_HANDLER(WM_SIZE, OnSize)
    MESSAGE_HANDLER(WM_SETFOCUS, OnSetFocus)
    MESSAGE_HANDLER(WM_GETDLGCODE, OnGetDlgCode)
    MESSAGE_HANDLER(WM_SETMESSAGESTRING, OnSetMessageString)
    NOTIFY_CODE_HANDLER(TTN_NEEDTEXTA, OnNeedText)
    NOTIFY_CODE_HANDLER(TTN_NEEDTEXTW, OnNeedText)
    MESSAGE_HANDLER(MSG_TEC_DOCUMENTCDCHANGE, OnDocumentCDChange)
    CHAIN_MSG_MAP(CComControl<CTec>)
    DEFAULT_REFLECTION_HANDLER()
    ALT_MSG_MAP(VIEW_MESSAGES) // of the editor view, before it gets them itself
    MESSAGE_HANDLER(MSG_UPDATECMDUI, OnUpdateCmdUI)
    MESSAGE_HANDLER(MSG_EXECPROOFING, OnExecProofing)
    MESSAGE_HANDLER(MSG_EXECREDACTING, OnExecRedacting)
    MESSAGE_HANDLER(MSG_TRNFILECHANGE, OnTrainingFileChange)
    MESSAGE_HANDLER(MSG_USERDICTREQUIRED, OnUserDictRequired)
    MESSAGE_HANDLER(MSG_ISADDTOUSERDICTENABLED, OnIsAddToUserDictEnabled)
    MESSAGE_HANDLER(MSG_ENTERMODAL, OnEnterModal)
    MESSAGE_HANDLER(MSG_LEAVEMODAL, OnLeaveModal)
    MESSAGE_HANDLER(WM_VIEWNOTIFY, OnViewNotify)
    END_MSG_MAP()

    HRESULT OnDraw(ATL_DRAWINFO& di) override;
    // ATL offers a key message here before it treats it as an accelerator. TRUE means that the
    // message is dealt with, and `result` is then what the container gets as the answer.
    BOOL PreTranslateAccelerator(MSG* pMsg, HRESULT& result) override;

    // ---- persistence (TecPersist.cpp) ----
    HRESULT IPersistStreamInit_Load(IStream* pStream, const ATL_PROPMAP_ENTRY* pMap);
    // Not virtual: ATL's stream implementation calls it by this name and signature on the derived
    // class, so a renamed or changed version would silently fall back to the one of ATL. It must
    // write what IPersistStreamInit_Load reads, in the same order.
    HRESULT IPersistStreamInit_Save(IStream* pStream, BOOL fClearDirty, const ATL_PROPMAP_ENTRY* pMap);

    // ---- ITec ----
    HRESULT Attach(IUnknown* Document) override { return Int_Attach(Document); }
    // Attach and Detach only forward to the Int_ pair of ICmnVisual, so both interfaces take the
    // same path and there is one place to change.
    HRESULT Detach() override { return Int_Detach(); }
    HRESULT UpdateCtrl() override;

    // TecProperties.cpp
    PROPERTY_ACCESSORS(BorderVisible, VARIANT_BOOL, DISPID_BORDERVISIBLE)
    PROPERTY_ACCESSORS(Format, TECFORMATS, DISPID_TEC_FORMAT)
    PROPERTY_ACCESSORS(Zoom, LONG, DISPID_TEC_ZOOM)
    PROPERTY_ACCESSORS(NonPrintingCharsVisible, VARIANT_BOOL, DISPID_TEC_NONPRINTINGCHARSVISIBLE)
    PROPERTY_ACCESSORS(MarkersVisible, VARIANT_BOOL, DISPID_TEC_MARKERSVISIBLE)
    PROPERTY_ACCESSORS(HeaderFooterVisible, VARIANT_BOOL, DISPID_TEC_HEADERFOOTERVISIBLE)
    PROPERTY_ACCESSORS(ReadingOrderVisible, VARIANT_BOOL, DISPID_TEC_READINGORDERVISIBLE)
    PROPERTY_ACCESSORS(Measurement, TECMEASUREMENTS, DISPID_TEC_MEASUREMENT)
    PROPERTY_ACCESSORS(EnableWordWrap, VARIANT_BOOL, DISPID_TEC_ENABLEWORDWRAP)
    PROPERTY_ACCESSORS(HighlightFillableFields, VARIANT_BOOL, DISPID_TEC_HIGHLIGHTFILLABLEFIELDS)
    PROPERTY_ACCESSORS(RulerVisible, VARIANT_BOOL, DISPID_TEC_RULERVISIBLE)
    PROPERTY_ACCESSORS(FormattingToolbarVisible, VARIANT_BOOL, DISPID_TEC_FORMATTINGTOOLBARVISIBLE)
    PROPERTY_ACCESSORS(FormDrawingToolbarVisible, VARIANT_BOOL, DISPID_TEC_FORMDRAWINGTOOLBARVISIBLE)
    PROPERTY_ACCESSORS(FormArrangementToolbarVisible, VARIANT_BOOL, DISPID_TEC_FORMARRANGEMENTTOOLBARVISIBLE)
    PROPERTY_ACCESSORS(MarkTextToolbarVisible, VARIANT_BOOL, DISPID_TEC_MARKTEXTTOOLBARVISIBLE)
    PROPERTY_ACCESSORS(CharacterMapVisible, VARIANT_BOOL, DISPID_TEC_CHARACTERMAPVISIBLE)
    PROPERTY_ACCESSORS(ProofingBarVisible, VARIANT_BOOL, DISPID_TEC_PROOFINGBARVISIBLE)
    PROPERTY_ACCESSORS(VerifierVisible, VARIANT_BOOL, DISPID_TEC_VERIFIERVISIBLE)
    PROPERTY_ACCESSORS(VerifierDynamic, VARIANT_BOOL, DISPID_TEC_VERIFIERDYNAMIC)
    PROPERTY_ACCESSORS(EnableVerifier, VARIANT_BOOL, DISPID_TEC_ENABLEVERIFIER)
    PROPERTY_ACCESSORS(EnableNondictWordMarking, VARIANT_BOOL, DISPID_TEC_ENABLENONDICTWORDMARKING)
    PROPERTY_ACCESSORS(EnableSkillgraft, VARIANT_BOOL, DISPID_TEC_ENABLESKILLGRAFT)
    PROPERTY_ACCESSORS(SuspectCharConfidenceThreshold, LONG, DISPID_TEC_SUSPECTCHARCONFIDENCETHRESHOLD)
    PROPERTY_ACCESSORS(SuspectCharColor, OLE_COLOR, DISPID_TEC_SUSPECTCHARCOLOR)
    PROPERTY_ACCESSORS(RejectCharColor, OLE_COLOR, DISPID_TEC_REJECTCHARCOLOR)
    PROPERTY_ACCESSORS(LearntCharColor, OLE_COLOR, DISPID_TEC_LEARNTCHARCOLOR)
    PROPERTY_ACCESSORS(MissingCharColor, OLE_COLOR, DISPID_TEC_MISSINGCHARCOLOR)
    PROPERTY_ACCESSORS(SuspectWordColor, OLE_COLOR, DISPID_TEC_SUSPECTWORDCOLOR)
    PROPERTY_ACCESSORS(NondictWordColor, OLE_COLOR, DISPID_TEC_NONDICTWORDCOLOR)
    PROPERTY_ACCESSORS(EnablePrintDialog, VARIANT_BOOL, DISPID_TEC_ENABLEPRINTDIALOG)
    PROPERTY_ACCESSORS(SelStart, LONG, DISPID_TEC_SELSTART)
    PROPERTY_ACCESSORS(SelLength, LONG, DISPID_TEC_SELLENGTH)
    PROPERTY_ACCESSORS(SelBold, VARIANT_BOOL, DISPID_TEC_SELBOLD)
    PROPERTY_ACCESSORS(SelItalic, VARIANT_BOOL, DISPID_TEC_SELITALIC)
    PROPERTY_ACCESSORS(SelUnderline, VARIANT_BOOL, DISPID_TEC_SELUNDERLINE)
    PROPERTY_ACCESSORS(SelStrikeThru, VARIANT_BOOL, DISPID_TEC_SELSTRIKETHRU)
    PROPERTY_ACCESSORS(SelSuperscript, VARIANT_BOOL, DISPID_TEC_SELSUPERSCRIPT)
    PROPERTY_ACCESSORS(SelSubscript, VARIANT_BOOL, DISPID_TEC_SELSUBSCRIPT)
    PROPERTY_ACCESSORS(SelBullet, VARIANT_BOOL, DISPID_TEC_SELBULLET)
    PROPERTY_ACCESSORS(SelNumbering, VARIANT_BOOL, DISPID_TEC_SELNUMBERING)
    PROPERTY_ACCESSORS(ReadOnly, VARIANT_BOOL, DISPID_TEC_READONLY)
    PROPERTY_ACCESSORS(ZoneValidationMode, VARIANT_BOOL, DISPID_TEC_ZONEVALIDATIONMODE)
    PROPERTY_ACCESSORS(ActiveZone, LONG, DISPID_TEC_ACTIVEZONE)
    PROPERTY_ACCESSORS(CustomToolbarVisible, VARIANT_BOOL, DISPID_TEC_CUSTOMTOOLBARVISIBLE)
    PROPERTY_ACCESSORS(CustomMenuVisible, VARIANT_BOOL, DISPID_TEC_CUSTOMMENUVISIBLE)
    PROPERTY_ACCESSORS(DefaultMenuVisible, VARIANT_BOOL, DISPID_TEC_DEFAULTMENUVISIBLE)
    PROPERTY_ACCESSORS(LargeToolbarButtons, VARIANT_BOOL, DISPID_TEC_LARGETOOLBARBUTTONS)
    PROPERTY_ACCESSORS(ToolTipsVisible, VARIANT_BOOL, DISPID_TEC_TOOLTIPSVISIBLE)
    PROPERTY_ACCESSORS(ShortcutKeysInToolTipsVisible, VARIANT_BOOL, DISPID_TEC_SHORTCUTKEYSINTOOLTIPSVISIBLE)
    PROPERTY_ACCESSORS(EnableRedactDocumentDialog, VARIANT_BOOL, DISPID_TEC_ENABLEREDACTDOCUMENTDIALOG)
    PROPERTY_ACCESSORS(EnableProofReadDoneDialog, VARIANT_BOOL, DISPID_TEC_ENABLEPROOFREADDONEDIALOG)
    HRESULT get_ProofStopOn(LONG* StopOn) override {
        return m_properties.Get(*this, DISPID_TEC_PROOFSTOPON, StopOn);
    }
    // Written out, unlike the properties above, because the value is masked first. Bits outside
    // the four proof kinds are dropped without an error: -1 becomes all four kinds, and 0 stays 0
    // and is passed on as no kind at all.
    HRESULT put_ProofStopOn(LONG StopOn) override {
        return m_properties.Put(*this, DISPID_TEC_PROOFSTOPON, StopOn & ALL_PROOF_KINDS);
    }

    // TecSelection.cpp
    SELECTION_ACCESSORS(SelFontName, DISPID_TEC_SELFONTNAME)
    SELECTION_ACCESSORS(SelFontSize, DISPID_TEC_SELFONTSIZE)
    SELECTION_ACCESSORS(SelColor, DISPID_TEC_SELCOLOR)
    SELECTION_ACCESSORS(SelBkColor, DISPID_TEC_SELBKCOLOR)
    SELECTION_ACCESSORS(SelAlignment, DISPID_TEC_SELALIGNMENT)
    SELECTION_ACCESSORS(SelLeftIndent, DISPID_TEC_SELLEFTINDENT)
    SELECTION_ACCESSORS(SelRightIndent, DISPID_TEC_SELRIGHTINDENT)
    SELECTION_ACCESSORS(SelHangingIndent, DISPID_TEC_SELHANGINGINDENT)
    HRESULT get_SelText(BSTR* Text) override;
    // Text travels as a plain BSTR, so it has no counterpart to the empty VARIANT with which the
    // formats above report a mixed selection.
    HRESULT put_SelText(BSTR Text) override;

    // TecText.cpp
    HRESULT PrintText() override;
    HRESULT PrintTextEx(LONG FromPage, LONG ToPage) override;
    HRESULT GetTextExtent(LONG* Width, LONG* Height) override;
    // By the rules of COM the caller frees the string with SysFreeString. It has to be a fresh
    // allocation for each call and not a pointer into data that the control keeps.
    HRESULT get_Text(BSTR* Text) override;
    HRESULT get_TextLength(LONG* Length) override;
    HRESULT get_ZoneText(BSTR* Text) override;
    HRESULT put_ZoneText(BSTR Text) override;
    HRESULT Cut() override;
    HRESULT Copy() override;
    HRESULT Paste() override;
    HRESULT Undo() override;
    HRESULT Redo() override;
    HRESULT MergeCells() override;
    HRESULT SplitCells() override;
    HRESULT get_SpeechAvailable(VARIANT_BOOL* Available) override;
    HRESULT SpeakText(LONG PageIndex) override;
    HRESULT StopSpeaking() override;

    // TecFind.cpp
    HRESULT FindText(BSTR FindWhat, LONG Options, VARIANT_BOOL* Result) override;
    HRESULT ReplaceText(BSTR FindWhat, BSTR ReplaceWith, LONG Options, VARIANT_BOOL* Result) override;
    HRESULT ReplaceAllText(BSTR FindWhat, BSTR ReplaceWith, LONG Options, LONG* Replaced,
                           VARIANT_BOOL* Result) override;
    HRESULT ShowFindDialog() override;
    HRESULT ShowFindDialogEx(BSTR* FindWhat, LONG* Options, TECFINDREPLACEBUTTONS* Result) override;
    HRESULT ShowReplaceDialog() override;
    HRESULT ShowReplaceDialogEx(BSTR* FindWhat, BSTR* ReplaceWith, LONG* Options,
                                TECFINDREPLACEBUTTONS* Result) override;

    // TecTraining.cpp
    HRESULT StartTraining() override;
    // The window handle comes as a LONG. Handles have only 32 significant bits, also in a 64-bit
    // process, so it has to be widened with its sign, as LongToHandle does, before it is used as
    // an HWND.
    HRESULT ShowTrainEditDialog(LONG HwndParent) override;
    HRESULT IsTrainingDataModified(VARIANT_BOOL* Modified) override;
    HRESULT GetTrainingData(BSTR* FileName, VARIANT_BOOL* Embedded) override;
    HRESULT SaveTrainingData(BSTR FileName, VARIANT_BOOL Embedded) override;
    HRESULT ClearTrainingData() override;

    // TecProofing.cpp
    HRESULT ProofFindNext(BSTR* Word, VARIANT* CharIndices, LONG* Result) override;
    HRESULT ProofGetFoundWord(BSTR* Word, VARIANT* CharIndices) override;
    HRESULT ProofGetSuggestions(VARIANT* Suggestions) override;
    HRESULT ProofGetChangeTo(BSTR* Word) override;
    HRESULT ProofSetChangeTo(BSTR Word) override;
    HRESULT ProofChange(BSTR ChangeTo, VARIANT_BOOL ChangeAll, VARIANT_BOOL* Result) override;
    HRESULT StartProofing(VARIANT_BOOL UseProofingDlg) override;

    // TecCustom.cpp
    HRESULT get_CustomToolbarButtons(TECCOMMAND Group, SAFEARRAY** Buttons) override;
    // An array that is passed in stays the host's: what the control wants to keep has to be
    // copied, and the array must not be destroyed here. An array that a get method hands out
    // belongs to the host, so it has to be a new one.
    HRESULT put_CustomToolbarButtons(TECCOMMAND Group, SAFEARRAY* Buttons) override;
    HRESULT get_CustomMenuItems(TECCOMMAND Group, SAFEARRAY** Items) override;
    HRESULT put_CustomMenuItems(TECCOMMAND Group, SAFEARRAY* Items) override;
    HRESULT get_CustomTooltips(SAFEARRAY** Tooltips) override;
    HRESULT put_CustomTooltips(SAFEARRAY* Tooltips) override;

    // TecCommands.cpp
    HRESULT GetCommandState(TECCOMMAND Command, VARIANT_BOOL* Checked, VARIANT_BOOL* Enabled) override;
    HRESULT ExecuteCommand(TECCOMMAND Command) override;

    // ---- ICmnVisualUIHelper (TecCommands.cpp) ----
    HRESULT GetMenu(LONG CommandID, LONG_PTR* Menu) override;
    HRESULT GetMenuString(LONG CommandID, BSTR* MenuString) override;
    HRESULT GetMessageString(LONG CommandID, BSTR* MessageString) override;
    HRESULT GetCommandState(LONG CommandID, VARIANT_BOOL* Enabled, VARIANT_BOOL* Checked) override {
        // The two interfaces list the results in opposite order, Enabled first here and Checked
        // first in ITec, so they are swapped on the way. Both have the same pointer type, so the
        // compiler would not notice a mix-up.
        return GetCommandState(TECCOMMAND(CommandID), Checked, Enabled);
    }
    // The cast selects the ITec overload. Without it the LONG would match this very method again,
    // and the call would never end.
    HRESULT ExecuteCommand(LONG CommandID) override { return ExecuteCommand(TECCOMMAND(CommandID)); }
    HRESULT GetHelp(LONG CommandID, VARIANT_BOOL Context, LONG* HelpID) override;
    HRESULT SetUILang(LONG) override { return E_NOTIMPL; } // the language is the document's

    // ---- ICmnVisual, IResourceUser (TecAttach.cpp) ----
    HRESULT Int_Attach(IUnknown* Document) override;
    HRESULT Int_Detach() override;
    // Of the four resource notices only ResourceChanged is acted on. The others answer E_NOTIMPL,
    // so a caller must not take that as a failure of the control.
    HRESULT ResourceAdded(RESOURCE_TYPE, VARIANT) override { return E_NOTIMPL; }
    HRESULT ResourceChanged(RESOURCE_TYPE Type, VARIANT Resource) override;
    HRESULT ResourceDeleted(RESOURCE_TYPE, VARIANT) override { return E_NOTIMPL; }
    HRESULT ResourceInvalidated(RESOURCE_TYPE) override { return E_NOTIMPL; }

    // One copy serves all controls of the process, so nothing that belongs to a single control can
    // be kept in it.
    static const CControlCommands m_commands; // without the separator

private:
    // Number of the alternate message map. m_wndView is constructed with it, so messages of the
    // view's window arrive under ALT_MSG_MAP(VIEW_MESSAGES), while those of the control's own
    // window use map 0. It therefore has to differ from 0, and a handler for a view message has to
    // stand below that line in the map.
    static constexpr DWORD VIEW_MESSAGES = 1;
    // WM_APP is 0x8000, so this is 0x8064, in the range that Windows leaves to applications. It is
    // handled in the map of the view, so it must not coincide with another message that the view's
    // window gets.
    static constexpr UINT WM_VIEWNOTIFY = WM_APP + 100; // wParam: HLE_NOTIFICATION
    // Serves both as the default of m_lProofStopOn and as the mask in put_ProofStopOn. A new kind
    // has to be added here as well, or a host could never switch it on, because the mask would
    // remove its bit.
    static constexpr LONG ALL_PROOF_KINDS =
        TEC_PROOF_SUSPECTWORD | TEC_PROOF_NONDICTWORD | TEC_PROOF_REJECTCHAR | TEC_PROOF_SUSPECTCHAR;

    // Stands in every method that calls into the editor, from where the host may be reached, and may close or
    // release the control. The objects stay valid until the scope ends; m_pView tells whether the window
    // does.
    class CEditorCall {
    public:
        // Has to be created as a named local variable at the head of the method. An unnamed
        // temporary would be destroyed at the end of its own statement and protect nothing that
        // follows.
        explicit CEditorCall(CTec& control);

    private:
        // The order of the three members matters, since they are destroyed from last to first: the
        // guard goes, then the reference, and the MFC module state is put back last. If the
        // reference was the final one, the control is thus destroyed while its own module state is
        // still in force.
        const AFX_MAINTAIN_STATE2 m_state;
        // A counted reference of the control to itself. If the host releases its last one during
        // the call, the object lives on until the running method has returned.
        const CComPtr<IUnknown> m_pControl;
        const CLifeGuard m_guard;
    };

    // The flagged word that was found last, by the host or by the proof bar.
    struct PROOFDATA {
        LLEString strWord;
        LLERange range{0, 0};      // registered with the engine, so it follows the edits
        // Counted from the start of the word, not of the text, so edits before the word move the
        // range but leave these numbers right.
        std::vector<LONG> letters; // positions of the flagged ones in the word
        CArray<LLEString> suggestions;

        void Clear(); // leaves the range registered
    };

    // ---- the window (Tec.cpp) ----
    LRESULT OnCreate(UINT, WPARAM, LPARAM, BOOL&);
    LRESULT OnDestroy(UINT, WPARAM, LPARAM, BOOL&);
    LRESULT OnShowWindow(UINT, WPARAM wParam, LPARAM, BOOL& bHandled);
    LRESULT OnSize(UINT, WPARAM, LPARAM lParam, BOOL&);
    LRESULT OnSetFocus(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled);
    // In a dialog, this makes the dialog manager hand over Tab, Enter, Esc and the arrow keys
    // instead of using them to move between controls or to press the default button.
    LRESULT OnGetDlgCode(UINT, WPARAM, LPARAM, BOOL&) { return DLGC_WANTALLKEYS; }
    LRESULT OnUpdateCmdUI(UINT, WPARAM, LPARAM, BOOL&);
    // Has to set m_pFrame and m_pView together or leave both null, because other methods test only
    // m_pView and then use the frame too.
    bool CreateEditor();
    void CloseEditor();
    // AttachView and Int_Detach call this without looking at m_pView first, so it has to cope with
    // there being no window.
    void PostUpdateCmdUI();
    bool HasOpenPage() const;
    HRESULT SendViewCommand(const char* scope, UINT nID); // the whole of a method that only does this
    HRESULT UndoSilently(const char* scope, UINT nID);

    // ---- the document (TecAttach.cpp) ----
    void AttachView();
    bool IsWorkflowRunning() const;
    LONG GetDocumentSID() const; // 0 without a document
    LRESULT OnDocumentCDChange(UINT, WPARAM wParam, LPARAM, BOOL&);
    void FollowSettings(LONG lChange, LONG lSID);
    void RepaintText();
    void OnUILangChange();
    void ChangeAppNameForMessageBoxes();
    // Static because the training data handler takes a plain function. The control travels along
    // as the LPARAM and is cast back inside.
    static CString GetTrainingDataFriendlyName(LPARAM control);

    // ---- events (TecEvents.cpp) ----
    static void OnEditorNotify(UINT nCode, LPARAM, va_list arguments);
    LRESULT OnViewNotify(UINT, WPARAM nCode, LPARAM, BOOL&);
    void FireCharacterProperties();
    LRESULT OnTrainingFileChange(UINT, WPARAM, LPARAM, BOOL&);
    // A posted message is otherwise handled only when the message loop runs next, which is after
    // the current method has returned and too late for a caller that needs its effect now.
    static void Deliver(HWND hWnd, UINT nMessage); // at once, if it waits in the queue
    LRESULT OnUserDictRequired(UINT, WPARAM, LPARAM, BOOL&);
    LRESULT OnIsAddToUserDictEnabled(UINT, WPARAM, LPARAM, BOOL&);
    // The message map sends both the ANSI and the wide request here. Their structures differ in
    // the type of the text, so the code in pRequest has to decide which of the two is filled in.
    LRESULT OnNeedText(int idCtrl, NMHDR* pRequest, BOOL&);

    // ---- workflow steps (TecWorkflow.cpp) ----
    LRESULT OnExecProofing(UINT, WPARAM, LPARAM, BOOL&);
    LRESULT OnExecRedacting(UINT, WPARAM, LPARAM, BOOL&);

    // ---- properties (TecProperties.cpp, TecSelection.cpp) ----
    class CRows;
    // One table for all controls: an entry is found by its DISPID, and the control concerned is
    // passed to Get and Put as the first argument. Some properties, such as SelStart, ActiveZone
    // and VerifierVisible, have no member variable in this class that could keep their value.
    static const CPropertyTable<CTec> m_properties;
    // The get methods made by SELECTION_ACCESSORS all end here and their put methods in
    // PutSelectionFormat. The DISPID alone tells which format is meant, so a new format needs its
    // own id and a case for it in both.
    HRESULT GetSelectionFormat(DISPID id, VARIANT* pVal);
    // The VARIANT still belongs to the host, so it must not be cleared or converted in place. A
    // conversion needs a VARIANT of its own.
    HRESULT PutSelectionFormat(DISPID id, const VARIANT& newVal);
    LLERange GetSelectionRange() const;

    // ---- the helpers of the other files ----
    LLEString GetText() const;
    BOOL InitFindReplace(LPCWSTR pszFindWhat, LPCWSTR pszReplaceWith, LONG lOptions, LLEFindReplace& search);
    // A template, so that a search can be passed as a lambda of whatever type. The body is not in
    // this header, so it can be used only in the source file that defines it.
    template <class Search>
    VARIANT_BOOL SearchSilently(Search search);
    TECFINDREPLACEBUTTONS AskWhatToFind(BSTR* pFindWhat, BSTR* pReplaceWith, LONG* pOptions);
    void ForgetFoundWord();
    void UpdateProofing();
    LONG FindFlaggedWord();
    LONG KeepFoundWord(LLERange range, const LLELetterArray& letters, DWORD dwKinds);
    HRESULT PutGroup(CCustomCommands::Place place, TECCOMMAND group, SAFEARRAY* pItems, const char* scope);
    void ApplyGroup(CCustomCommands::Place place, UINT nGroupID);
    void ApplyCustomCommands();
    void ApplyTooltips();
    // Saving and loading have to walk the arrays in the same order. Moving an entry would make
    // data that was stored earlier come back in the wrong array.
    std::vector<CRecordSlot> GetArrays(); // in the order in which they are stored
    CString GetLiveText(UINT nID) const;

    // Both are there as long as the control's window, or neither is. They delete themselves.
    CEditorFrame* m_pFrame = nullptr;
    // Testing this pointer is enough for both, and calls through m_pFrame rely on that. As the two
    // objects delete themselves, a delete from here would destroy them twice.
    CEditorView* m_pView = nullptr;
    // Subclasses the view's window: each message goes first through map VIEW_MESSAGES of this
    // object, and what is not handled there goes on to the view's former window procedure.
    // Handlers can so watch the view's messages without a change to the view class.
    CContainedWindow m_wndView{this, VIEW_MESSAGES};

    // As they were last put, loaded or read from the editor.
    TECFORMATS m_eFormat = TEC_FMT_FACSIVIEW;
    // VARIANT_BOOL and not bool, because the property map reads and writes these members in place
    // as VT_BOOL: two bytes, with -1 for true. A one-byte bool would have the wrong size. For the
    // same reason compare with VARIANT_FALSE, since VARIANT_TRUE does not equal TRUE, which is 1.
    VARIANT_BOOL m_bNonPrintingCharsVisible = VARIANT_FALSE;
    VARIANT_BOOL m_bHeaderFooterVisible = VARIANT_FALSE;
    VARIANT_BOOL m_bReadingOrderVisible = VARIANT_FALSE;
    VARIANT_BOOL m_bCharacterMapVisible = VARIANT_TRUE;
    VARIANT_BOOL m_bRulerVisible = VARIANT_TRUE;
    VARIANT_BOOL m_bFormattingToolbarVisible = VARIANT_TRUE;
    VARIANT_BOOL m_bFormDrawingToolbarVisible = VARIANT_FALSE;
    VARIANT_BOOL m_bFormArrangementToolbarVisible = VARIANT_FALSE;
    VARIANT_BOOL m_bMarkTextToolbarVisible = VARIANT_FALSE;
    VARIANT_BOOL m_bBorderVisible = VARIANT_TRUE;
    VARIANT_BOOL m_bEnablePrintDialog = VARIANT_TRUE;
    LONG m_lZoom = 100;
    // The property map stores this and m_eFormat as VT_UI4, which is right only as long as the
    // enum types take four bytes.
    TECMEASUREMENTS m_eMeasurement = TEC_MMT_INCHES;
    VARIANT_BOOL m_bEnableWordWrap = VARIANT_TRUE;
    VARIANT_BOOL m_bHighlightFillableFields = VARIANT_TRUE;
    VARIANT_BOOL m_bReadOnly = VARIANT_FALSE;
    VARIANT_BOOL m_bMarkersVisible = VARIANT_TRUE;
    VARIANT_BOOL m_bProofingBarVisible = VARIANT_FALSE;
    VARIANT_BOOL m_bEnableNondictWordMarking = VARIANT_FALSE;
    VARIANT_BOOL m_bEnableSkillgraft = VARIANT_TRUE;
    VARIANT_BOOL m_bEnableVerifier = VARIANT_TRUE;
    LONG m_lProofStopOn = ALL_PROOF_KINDS;
    LONG m_lSuspectCharConfidenceThreshold = 64;
    // An OLE_COLOR is either an RGB value or, with the high bit set, the index of a system colour.
    // A host may put either, so the value has to go through OleTranslateColor before GDI can use
    // it.
    OLE_COLOR m_clrSuspectWord = RGB(255, 0, 0);
    OLE_COLOR m_clrNondictWord = RGB(255, 0, 0);
    OLE_COLOR m_clrRejectChar = RGB(255, 0, 0);
    // RGB puts red in the lowest byte, so this is 0x0000CCFF: red 0xFF, green 0xCC, blue 0. That
    // number, and not 0xFFCC00, is what a host reads from the property.
    OLE_COLOR m_clrSuspectChar = RGB(255, 204, 0);
    OLE_COLOR m_clrMissingChar = RGB(255, 0, 255);
    OLE_COLOR m_clrLearntChar = RGB(0, 0, 255);
    VARIANT_BOOL m_bCustomToolbarVisible = VARIANT_FALSE;
    VARIANT_BOOL m_bCustomMenuVisible = VARIANT_FALSE;
    VARIANT_BOOL m_bEnableProofReadDoneDialog = VARIANT_FALSE;
    // This member and the four after it have no entry in the property map, unlike those above, so
    // the map neither stores nor loads them. To make one persistent, add an entry, and mind that
    // the map's order is the stored order.
    VARIANT_BOOL m_bEnableRedactDocumentDialog = VARIANT_FALSE;
    VARIANT_BOOL m_bDefaultMenuVisible = VARIANT_TRUE;
    VARIANT_BOOL m_bLargeToolbarButtons = VARIANT_FALSE;
    VARIANT_BOOL m_bToolTipsVisible = VARIANT_TRUE;
    VARIANT_BOOL m_bShortcutKeysInToolTipsVisible = VARIANT_FALSE;

    CCustomCommands m_custom;
    PROOFDATA m_proof;
    // Opens the one exception to the rule that a running workflow ignores changes of the
    // document's settings: while it is set, OnDocumentCDChange copies a changed user dictionary
    // into the settings of the run. If it stayed set after the question, later changes would get
    // through as well.
    bool m_bUserDictRequired = false; // while the host is being asked for one
};
