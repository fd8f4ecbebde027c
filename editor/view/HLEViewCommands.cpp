// The view's commands, as one table: what each does, when it is enabled, and when it is checked.
#include "editor/dialogs/LanguageNames.h"
#include "editor/layout/HLEFormEditor.h"
#include "editor/layout/HLELayoutEditor.h"
#include "editor/view/CommandIds.h"
#include "editor/view/HLEFrame.h"
#include "editor/view/HLESpeech.h"
#include "editor/view/HLEView.h"
#include "editor/view/HLEViewDialogs.h"
#include "editor/view/HLEZoneManager.h"
#include "editor/view/ViewResourceIds.h"
#include "frame/control/ScopedValue.h"
#include "toolkit/engine/LLEProofing.h"

#include <functional>

// Maps command ids to rows of functions that say what a command does, when it is enabled or
// checked and which text it shows. OnCmdMsg is the way in: it gives the base class the first
// chance, then looks the id up with Find and calls OnEditorCommand to run the row or
// OnUpdateEditorCommand to show its state, and otherwise asks the frame. Both use the same
// isEnabled column, so a disabled command does not run either. The rows hold no view; it is passed
// to each call, so one table serves every view.
class CHLEViewCommands {
public:
    using View = CHLEView;

    // A column's function. It may take the view alone, or the command's id too.
    template <class Result>
    class Column : public std::function<Result(View&, UINT)> {
    public:
        // An empty column tests as false. It must be tested before the call, since calling an
        // empty std::function throws.
        Column() = default;
        // Takes a function of the view alone and drops the id. std::invoke lets the rows name
        // lambdas, methods such as &View::Cut and even a data member such as
        // &View::m_bShowReadingOrder. Result converts what comes back: BOOL becomes bool, and a
        // void column discards it.
        template <std::invocable<View&> Function>
        Column(Function function) : Column([=](View& view, UINT) { return std::invoke(function, view); }) {}
        template <std::invocable<View&, UINT> Function>
        Column(Function function) : std::function<Result(View&, UINT)>(function) {}
    };

    // Rows are written as brace lists in the order of these fields. isEnabled and isChecked have
    // the same type, so swapping them would still compile but change the meaning of the table.
    struct Row {
        struct Range {
            Range(UINT nID) : nFirst(nID), nLast(nID) {}
            Range(UINT nFrom, UINT nTo) : nFirst(nFrom), nLast(nTo) {}
            // Both ends belong to the range. Many handlers compute an offset from its first id, so
            // the ids within it must stay consecutive and in order.
            UINT nFirst, nLast;
        } ids;
        // Empty for commands that have only a state, such as ID_TEC_CHARSTYLE and the panes of the
        // status bar.
        Column<void> run;
        Column<bool> isEnabled = {}; // without it: always
        Column<bool> isChecked = {};
        Column<CString> getText = {}; // an empty text leaves the item's own
    };

    // The table is built at the first call and does not change afterwards, so the returned pointer
    // stays valid. The first row whose range holds the id wins, and an overlapping range would
    // hide later rows. Null means that the table does not know the id.
    static const Row* Find(UINT nID) {
        static const std::vector<Row> rows = MakeRows();
        for (const Row& row : rows)
            if (nID >= row.ids.nFirst && nID <= row.ids.nLast)
                return &row;
        return nullptr;
    }

private:
    static std::vector<Row> MakeRows();

    // Returns a test that asks the document at each call, so the answer is current whenever the
    // row is used.
    static auto Allows(int nCommand) {
        return [=](View& view) { return view.m_document.IsCommandEnabled(nCommand); };
    }

    static Row Property(UINT nID, void (View::*pfnSet)(BOOL), DWORD dwBit, Column<bool> isEnabled) {
        return {nID, [=](View& view) { (view.*pfnSet)(!view.HasProperty(dwBit)); }, isEnabled,
                [=](View& view) { return view.HasProperty(dwBit); }};
    }

    // The getter serves twice, as the check mark and as the state that the toggle inverts. With
    // bold on, GetSelBold gives TRUE and SetSelBold is called with FALSE.
    template <class Getter>
    static Row Format(UINT nID, Getter pfnGet, BOOL (View::*pfnSet)(BOOL), int nCommand) {
        const auto toggle = [=](View& view) {
            view.TakeFocus();
            (view.*pfnSet)(!(view.*pfnGet)());
        };
        return {nID, toggle, Allows(nCommand), pfnGet};
    }

    // ---- undo ----

    static int CountLayoutSteps(View& view, UINT nID, BOOL bToTake) {
        // A failed count gives 0, so callers fall back on the engine's ordinary list. UndoOrRedo
        // passes TRUE for bToTake because it is about to take a step; the tests for state and
        // label pass FALSE.
        int nUndo = 0, nRedo = 0;
        return !view.m_document.GetPFUndoRedoCount(nUndo, nRedo, bToTake) ? 0
               : nID == ID_TEC_UNDO                                       ? nUndo
                                                                          : nRedo;
    }

    // The steps of the engine's second list, for the page's layout, go first.
    static void UndoOrRedo(View& view, UINT nID) {
        if (CountLayoutSteps(view, nID, TRUE) > 0) {
            view.m_pSelection->SetRangeNone();
            view.ShowSelection(TRUE);
            view.m_document.DoPFUndoRedo(nID == ID_TEC_UNDO);
        } else {
            nID == ID_TEC_UNDO ? view.Undo() : view.Redo();
        }
    }

    static bool CanUndoOrRedo(View& view, UINT nID) {
        // Nothing is undone while an overlay is being tracked. Otherwise a step in either list is
        // enough, in keeping with UndoOrRedo, which tries the layout steps and then the other
        // list.
        return !view.IsOverlayTracking() &&
               (CountLayoutSteps(view, nID, FALSE) > 0 ||
                view.m_document.IsCommandEnabled(nID == ID_TEC_UNDO ? LLC_UNDO : LLC_REDO));
    }

    // The labels of undo run into those of redo, so later commands have the general one.
    static CString GetUndoLabel(View& view, UINT nID) {
        const bool bUndo = nID == ID_TEC_UNDO;
        const int nStep = bUndo ? view.m_document.GetUndoCommand(0) : view.m_document.GetRedoCommand(0);
        // If the two bases were 100 apart, step 99 would still find its own label, but step 100
        // would land on the first label of redo. A waiting layout step also takes the general
        // label, because it goes first and nStep describes the other list.
        const bool bNamed = nStep != LLC_NONE && nStep < IDS_HLE_REDO_BASE - IDS_HLE_UNDO_BASE &&
                            CountLayoutSteps(view, nID, FALSE) == 0;
        CString strLabel;
        if (!bNamed || !strLabel.LoadString(UINT((bUndo ? IDS_HLE_UNDO_BASE : IDS_HLE_REDO_BASE) + nStep)))
            strLabel.LoadString(bUndo ? IDS_HLE_UNDO : IDS_HLE_REDO);
        return strLabel;
    }

    // ---- format and zoom ----

    static void ChooseFormat(View& view, UINT nID) {
        view.TakeFocus();
        // Formats are numbered like their ids: ID_TEC_VIEW_PLAINTEXT gives 0 and the next id 1.
        // The default format is picked out by name instead.
        view.SetViewFormat(nID == ID_TEC_VIEW_DEFAULT ? HLE_VIEW_DEFAULT : int(nID - ID_TEC_VIEW_PLAINTEXT),
                           FALSE);
    }

    static HLEZoom ZoomOf(UINT nID) {
        // In the order of the ids from ID_TEC_ZOOM_10 on: the fourth id, at offset 3, gives 75.
        // There must be an entry for each id below ID_TEC_ZOOM_PAGEWIDTH, or the index runs past
        // the end.
        constexpr int FACTORS[] = {10, 25, 50, 75, 100, 150, 200, 500};
        return nID < ID_TEC_ZOOM_PAGEWIDTH ? HLEZoom{HLE_ZOOM_FACTOR, FACTORS[nID - ID_TEC_ZOOM_10]}
                                           : HLEZoom{HLE_ZOOM_PAGEWIDTH + int(nID - ID_TEC_ZOOM_PAGEWIDTH)};
    }

    static void Zoom(View& view, UINT nID) {
        const HLEZoom zoom = ZoomOf(nID);
        view.SetZoom(&zoom, FALSE);
        view.UpdateScrollSizes(); // they also depend on the type
    }

    static bool HasZoom(View& view, UINT nID) {
        HLEZoom zoom;
        view.GetZoom(&zoom);
        // A factor has to match exactly, so at 110 percent no factor item is checked. The other
        // zooms are compared by type alone, since ZoomOf gives them no factor.
        return zoom.nType == HLE_ZOOM_FACTOR ? zoom == ZoomOf(nID) : zoom.nType == ZoomOf(nID).nType;
    }

    // ---- marking ----

    static int MarkOf(UINT nID) { return LLE_MARK_HIGHLIGHT + int(nID - ID_TEC_MARKTEXT_HILITE); }

    // Without selected text the command takes up the marker, or puts it down.
    static void Mark(View& view, UINT nID) {
        // A selection is marked at once. At a bare caret the command only changes m_nMarkMode: the
        // same command again returns it to LLE_MARK_NONE, and another one switches straight to its
        // own mark. With any other selection type nothing happens.
        const int nType = view.m_pSelection->GetType();
        if (nType & (LLE_SELECTION_TEXT | LLE_SELECTION_CELLS | LLE_SELECTION_PICTURE))
            view.MarkText(MarkOf(nID));
        else if (nType == LLE_SELECTION_CARET)
            view.m_nMarkMode = view.m_nMarkMode == MarkOf(nID) ? LLE_MARK_NONE : MarkOf(nID);
    }

    // ---- the status bar ----

    static CString GetCaretText(View& view) {
        CString strFormat, strText;
        // Line and column are stored from 0 and shown from 1, so the caret at the very start reads
        // 1 and 1. Without a caret the text stays empty.
        if (view.m_context.caret && strFormat.LoadString(IDS_HLE_LINECOL_FORMAT))
            strText.Format(strFormat, view.m_context.caret->line + 1, view.m_context.caret->column + 1);
        return strText;
    }

    static int GetLanguage(View& view) {
        const auto& format = view.m_context.charFormat;
        // The language counts only if the mask includes it; otherwise the result is
        // LLE_NO_LANGUAGE, for which the row of the language pane is disabled.
        return format && format->mask & LLE_CHAR_LANGUAGE ? format->language : LLE_NO_LANGUAGE;
    }

    static CString GetOvertypeText(View&) {
        CString strText;
        if (g_bOvertype)
            strText.LoadString(ID_TEC_INDICATOR_OVR);
        return strText;
    }
};

// clang-format off
std::vector<CHLEViewCommands::Row> CHLEViewCommands::MakeRows() {
    // Member pointers, not calls: the table must ask the view each time and not store an answer
    // from the moment it is built.
    const auto isReady = &View::IsPageReady;
    const auto isEditable = &View::IsEditingAllowed;
    // The font boxes are also enabled in the plain text view of a ready page, even when the
    // character format command is not.
    const auto hasFontBox = [](View& v) {
        return Allows(LLC_CHARFORMAT)(v) || (v.m_nViewFormat == HLE_VIEW_PLAINTEXT && v.IsPageReady());
    };
    const auto alignmentOf = [](UINT nID) { return LLE_ALIGN_LEFT + int(nID - ID_TEC_PARAALIGN_LEFT); };

    // The layout and form rows call through a temporary copy of the shared_ptr, which keeps the
    // editor alive until its command returns, even if the command makes the view let go of it.
    // Their isEnabled tests the pointer first, and OnEditorCommand checks isEnabled before run, so
    // run may dereference it untested; the zone row relies on this too. In a text view the zoom
    // factors and page width stay available, but not the zoom ids after them.
    return {
        // Editing.
        {{ID_TEC_UNDO, ID_TEC_REDO}, UndoOrRedo, CanUndoOrRedo, {}, GetUndoLabel},
        {ID_TEC_CUT, &View::Cut, &View::CanCut},
        {ID_TEC_COPY, &View::Copy, [](View& v) { return v.CanCopy(); }},
        {ID_TEC_PASTE, &View::Paste, &View::CanPaste},
        {ID_TEC_CLEAR, &View::Clear, &View::CanClear},
        {ID_TEC_SELECTALL, &View::SelectAll, isEditable},
        {ID_TEC_SELECTPAGE, &View::SelectAll, isReady},
        {ID_TEC_TOGGLE_DRAGDROP, [](View& v) { v.SetDragDropEnabled(!v.IsDragDropEnabled()); }, {},
            &View::IsDragDropEnabled},
        {ID_TEC_PRINT, [](View& v) { v.OnFilePrint(); }, &View::IsPrintingEnabled},
        {ID_FILE_PRINT_DIRECT, [](View& v) { v.OnFilePrint(); }, &View::IsPrintingEnabled},
        {ID_FILE_PRINT_PREVIEW, [](View& v) { v.OnFilePrintPreview(); }, &View::IsPrintingEnabled},

        // What the view shows.
        {{ID_TEC_VIEW_PLAINTEXT, ID_TEC_VIEW_DEFAULT}, ChooseFormat,
            [](View& v, UINT nID) { return nID < ID_TEC_VIEW_FACSIVIEW || !v.IsZoneValidationMode(); },
            [](View& v, UINT nID) { return v.m_nViewFormat == int(nID - ID_TEC_VIEW_PLAINTEXT); }},
        {{ID_TEC_ZOOM_10, ID_TEC_ZOOM_WHOLEPAGE}, Zoom,
            [](View& v, UINT nID) { return v.m_document.IsOpened() && (nID <= ID_TEC_ZOOM_PAGEWIDTH || !v.IsTextView()); },
            HasZoom},
        {{ID_TEC_MMTUNIT_INCHES, ID_TEC_MMTUNIT_PICAS},
            [](View& v, UINT nID) { v.SetMeasurementUnit(int(nID - ID_TEC_MMTUNIT_INCHES)); v.PostFrameUpdate(); }, isReady,
            [](View& v, UINT nID) { return v.m_nUnit == int(nID - ID_TEC_MMTUNIT_INCHES); }},
        {ID_TEC_TOGGLE_NONPRCHARS,
            [](View& v) { v.TakeFocus(); v.SetShowNonprChars(!v.HasProperty(LLE_PROPERTY_NONPRINTING)); }, isReady,
            [](View& v) { return v.HasProperty(LLE_PROPERTY_NONPRINTING); }},
        Property(ID_TEC_TOGGLE_WORDWRAP, &View::SetWordWrap, LLE_PROPERTY_WORDWRAP,
            [](View& v) { return v.IsPageReady() && v.m_nViewFormat != HLE_VIEW_PLAINTEXT; }),
        Property(ID_TEC_TOGGLE_MARKERS, &View::SetShowMarkers, LLE_PROPERTY_MARKERS, isReady),
        Property(ID_TEC_TOGGLE_HEADERFOOTER, &View::SetHeaderFooterVisible, LLE_PROPERTY_HEADERFOOTER, isEditable),
        Property(ID_TEC_FORM_TOGGLE_HILITE, &View::SetHiliteFormFields, LLE_PROPERTY_HIGHLIGHTFIELDS, isReady),
        {ID_TEC_TOGGLE_READINGORDER, [](View& v) { v.SetShowReadingOrder(!v.m_bShowReadingOrder); },
            &View::GetLayoutEditor, &View::m_bShowReadingOrder},
        {ID_TEC_OUTLINEDLG, ShowOutlineDialog, isReady},

        // Characters and paragraphs.
        Format(ID_TEC_FONT_BOLD, &View::GetSelBold, &View::SetSelBold, LLC_CHARFORMAT),
        Format(ID_TEC_FONT_ITALIC, &View::GetSelItalic, &View::SetSelItalic, LLC_CHARFORMAT),
        Format(ID_TEC_FONT_UNDERLINE, &View::GetSelUnderline, &View::SetSelUnderline, LLC_CHARFORMAT),
        Format(ID_TEC_FONT_STRIKETHRU, &View::GetSelStrikeThru, &View::SetSelStrikeThru, LLC_CHARFORMAT),
        Format(ID_TEC_FONT_SUPERSCRIPT, &View::GetSelSuperscript, &View::SetSelSuperscript, LLC_CHARFORMAT),
        Format(ID_TEC_FONT_SUBSCRIPT, &View::GetSelSubscript, &View::SetSelSubscript, LLC_CHARFORMAT),
        Format(ID_TEC_PARA_BULLETS, &View::GetSelBullet, &View::SetSelBullet, LLC_PARAFORMAT),
        Format(ID_TEC_PARA_NUMBERING, &View::GetSelNumbering, &View::SetSelNumbering, LLC_PARAFORMAT),
        {{ID_TEC_PARAALIGN_LEFT, ID_TEC_PARAALIGN_JUSTIFY},
            [=](View& v, UINT nID) { v.TakeFocus(); v.SetSelAlignment(alignmentOf(nID)); }, Allows(LLC_PARAFORMAT),
            [=](View& v, UINT nID) { return v.IsSelAlignment(alignmentOf(nID)); }},
        {ID_TEC_STYLE_BOX, ShowStyleDialog, [](View& v) { return Allows(LLC_CHARFORMAT)(v) || Allows(LLC_PARAFORMAT)(v); }},
        {ID_TEC_FONT_BOX, ShowFontDialog, hasFontBox},
        {ID_TEC_FONTSIZE_BOX, ShowFontSizeDialog, hasFontBox},
        {ID_TEC_CHARSTYLE, {}, Allows(LLC_CHARSTYLE)},
        {ID_TEC_PARASTYLE, {}, Allows(LLC_PARASTYLE)},
        {ID_TEC_FONTDLG, ShowFontDialog, [](View& v) { return Allows(LLC_CHARFORMAT)(v) && Allows(LLC_FONT)(v); }},
        {ID_TEC_PARADLG, ShowParagraphDialog, [](View& v) { return Allows(LLC_PARAFORMAT)(v) && v.m_context.paraFormat; }},
        {ID_TEC_TABSDLG, ShowTabsDialog, Allows(LLC_PARAFORMAT)},
        {ID_TEC_DROPCAPDLG, ShowDropCapDialog, Allows(LLC_PARAFORMAT)},
        {ID_TEC_BULNUMDLG, ShowListDialog, Allows(LLC_PARAFORMAT)},
        {ID_TEC_STYLEDLG, ShowStyleDialog, [](View& v) { return Allows(LLC_PARASTYLE)(v) || Allows(LLC_CHARSTYLE)(v); }},
        {ID_TEC_LANGUAGEDLG, ShowLanguageDialog, [](View& v) { return v.m_context.charFormat.has_value(); }},

        // Cells, pictures and hyperlinks.
        {ID_TEC_LAYOUT_FORMAT_TABLEDLG, ShowCellBordersDialog, Allows(LLC_BORDERS)},
        {ID_TEC_MERGECELLS, &View::MergeCells, Allows(LLC_MERGECELLS)},
        {ID_TEC_SPLITCELLS, &View::SplitCells, Allows(LLC_SPLITCELLS)},
        {{ID_TEC_CELLALIGN_TOP, ID_TEC_CELLALIGN_BOTTOM},
            [](View& v, UINT nID) { v.SetCellAlignment(int(nID - ID_TEC_CELLALIGN_TOP)); }, Allows(LLC_CELLALIGN),
            [](View& v, UINT nID) { return v.m_context.cell && v.m_context.cell->alignment == int(nID - ID_TEC_CELLALIGN_TOP); }},
        {ID_TEC_EDITPICTURE, &View::EditPicture, &View::IsPictureSelected, {},
            [](View& v) { return v.GetImageEditorName().IsEmpty() ? CString() : _T("&") + v.GetImageEditorName(); }},
        {ID_TEC_HLINK_EDITDLG, ShowHyperlinkDialog, Allows(LLC_LINK)},
        {ID_TEC_HLINK_OPEN, &View::FollowHyperlink, [](View& v) { return v.m_context.link.has_value(); }},
        {ID_TEC_HLINK_REMOVE, &View::RemoveHyperlink, Allows(LLC_UNLINK)},

        // Searching and marking.
        {ID_TEC_FINDDLG, ShowFindPage, &View::IsFindReplaceEnabled},
        {ID_TEC_REPLACEDLG, ShowReplacePage, &View::IsFindReplaceEnabled},
        {ID_TEC_MARKTEXTDLG, ShowMarkTextPage, [](View& v) { return v.IsFindReplaceEnabled() && Allows(LLC_MARK)(v); }},
        {{ID_TEC_MARKTEXT_HILITE, ID_TEC_MARKTEXT_MARKREDACT}, Mark, Allows(LLC_MARK),
            [](View& v, UINT nID) { return v.m_nMarkMode == MarkOf(nID); }},
        {ID_TEC_MARKTEXT_REDACTDOCUMENT, [](View& v) { v.RedactMarkedText(LLE_REDACT_MARKED); }, Allows(LLC_MARK)},

        // Proofreading.
        {ID_TEC_RECHECKPAGE, &View::OnRecheckPage, isEditable},
        {ID_TEC_FIX_WORDS, ShowWordCorrectionDialog, Allows(LLC_CORRECT)},
        {ID_TEC_FIX_SUSPECTWORDS, ShowPageCorrectionDialog, [](View& v) { return v.GetProofing()->GetSuspectWordCount(); }},
        {{ID_TEC_SUGGESTION_FIRST, ID_TEC_SUGGESTION_LAST}, &View::OnSuggestionCommand,
            [](View& v) { return v.m_suggestions && !v.m_suggestions->texts.empty(); }},
        {ID_TEC_SUGGESTION_IGNORE, &View::OnSuggestionCommand, [](View& v) { return v.m_suggestions.has_value(); }},
        {ID_TEC_SUGGESTION_ADD, &View::OnSuggestionCommand,
            [](View& v) { return v.m_suggestions && v.IsAddToUserDictionaryEnabled(); }},

        // Speech.
        {ID_TEC_TTS_TOGGLE_SPEECHMODE, [](View& v) { v.InitTextToSpeech(!v.IsSpeechMode()); },
            [](View& v) { return v.IsTextToSpeechChangingEnabled() && v.m_pSpeech->HasVoice(); }, &View::IsSpeechMode},
        {ID_TEC_TTS_SPEECHSETTINGSDLG, &View::ShowSpeechSettings,
            [](View& v) { return v.IsSpeechMode() && v.IsTextToSpeechChangingEnabled(); }},
        {{ID_TEC_TTS_PAUSE, ID_TEC_TTS_SPEAKPAGE}, &View::OnSpeechCommand},

        // Zone validation, and the overlay editors.
        {ID_TEC_ZONE_TOGGLE_VALIDATION, [](View& v) { v.SetZoneValidationMode(!v.IsZoneValidationMode()); }, {},
            &View::IsZoneValidationMode},
        {{ID_TEC_ZONE_FIRST, ID_TEC_ZONE_LAST}, [](View& v, UINT nID) { v.m_pZoneManager->MoveToZone(nID); },
            [](View& v, UINT nID) { return v.m_pZoneManager && v.m_pZoneManager->IsCommandEnabled(nID); }},
        {{ID_TEC_LAYOUT_FIRST, ID_TEC_LAYOUT_LAST},
            [](View& v, UINT nID) { std::shared_ptr(v.m_pLayoutEditor)->OnLayoutCommand(nID); },
            [](View& v, UINT nID) { return v.m_pLayoutEditor && v.IsLayoutCommandEnabled(nID) && v.m_pLayoutEditor->IsCommandEnabled(nID); },
            [](View& v, UINT nID) { return v.m_pLayoutEditor && v.m_pLayoutEditor->IsCommandChecked(nID); }},
        {{ID_TEC_FORM_FIRST, ID_TEC_FORM_LAST},
            [](View& v, UINT nID) { std::shared_ptr(v.m_pFormEditor)->OnFormCommand(nID); },
            [](View& v, UINT nID) { return v.m_pFormEditor && v.IsFormCommandEnabled(nID); },
            [](View& v, UINT nID) { return v.m_pFormEditor && v.m_pFormEditor->IsCommandChecked(nID); }},

        // The panes of the status bar.
        {ID_TEC_INDICATOR_LINECOL, {}, [](View& v) { return v.m_context.caret.has_value(); }, {}, GetCaretText},
        {ID_TEC_INDICATOR_LANGUAGE, {}, [](View& v) { return GetLanguage(v) != LLE_NO_LANGUAGE; }, {},
            [](View& v) { return GetLanguageName(GetLanguage(v)); }},
        {ID_TEC_INDICATOR_OVR, {}, [](View&) { return g_bOvertype; }, {}, GetOvertypeText},
    };
}
// clang-format on

BOOL CHLEView::OnEditorCommand(UINT nID) {
    const CHLEViewCommands::Row* pRow = CHLEViewCommands::Find(nID);
    // The state is tested again here because a command can arrive without its item having been
    // updated, by a shortcut for example.
    if (pRow && pRow->run && (!pRow->isEnabled || pRow->isEnabled(*this, nID)))
        pRow->run(*this, nID);
    // TRUE means that the table knows the id, not that something ran: a disabled command is
    // consumed as well.
    return pRow != nullptr;
}

void CHLEView::OnUpdateEditorCommand(CCmdUI* pCmdUI) {
    const UINT nID = pCmdUI->m_nID;
    const CHLEViewCommands::Row* pRow = CHLEViewCommands::Find(nID);
    if (!pRow)
        return;
    pCmdUI->Enable(!pRow->isEnabled || pRow->isEnabled(*this, nID));
    if (pRow->isChecked)
        pCmdUI->SetCheck(pRow->isChecked(*this, nID));
    if (const CString strText = pRow->getText ? pRow->getText(*this, nID) : CString(); !strText.IsEmpty())
        pCmdUI->SetText(strText);
}

// First the message maps of derived views, then the table, then the frame. The frame asks its view first, so
// the view declines the one request that it has just passed on.
BOOL CHLEView::OnCmdMsg(UINT nID, int nCode, void* pExtra, AFX_CMDHANDLERINFO* pInfo) {
    using Request = std::tuple<const CHLEView*, UINT, int>;
    // Holds the request that this thread has passed to the frame, or a null view when there is
    // none. Being per thread, it cannot make a view decline the same request when it comes on
    // another thread.
    static thread_local Request s_passedOn;
    if (s_passedOn == Request(this, nID, nCode))
        return FALSE;
    const CLifeGuard guard(this);
    // Held until the function returns, so also while the frame is asked.
    const CSingleLock lock(&m_lock, TRUE);
    if (CScrollView::OnCmdMsg(nID, nCode, pExtra, pInfo))
        return TRUE;

    if ((nCode == CN_COMMAND || nCode == CN_UPDATE_COMMAND_UI) && CHLEViewCommands::Find(nID)) {
        // With pInfo the caller only asks who would handle the command, so the target is named and
        // nothing is run or updated.
        if (pInfo)
            pInfo->pTarget = this;
        else if (nCode == CN_COMMAND)
            OnEditorCommand(nID);
        else
            OnUpdateEditorCommand(static_cast<CCmdUI*>(pExtra));
        return TRUE;
    }
    // The old value comes back on return, so requests can nest: if the view is asked for a
    // different id meanwhile, that one is routed normally, and afterwards the outer one is still
    // recognised.
    const CScopedValue passing(s_passedOn, {this, nID, nCode});
    return m_pFrame && m_pFrame->OnCmdMsg(nID, nCode, pExtra, pInfo);
}
