// The properties that are a number, a colour or a switch. While there is an editor it has the truth: a getter
// asks it, and a putter does nothing when the editor has that value already.
#include "editor/control/BitPairs.h"
#include "editor/control/Tec.h"
#include "editor/shell/EditorFrame.h"
#include "editor/shell/EditorView.h"
#include "editor/view/CommandIds.h"
#include "editor/view/HLEZoneManager.h"
#include "frame/text/HLEMeasure.h"
#include "toolkit/engine/LLEProofing.h"

#include <functional>
#include <limits>

// Makes the rows of the table, and holds the steps that are too long for one.
class CTec::CRows {
public:
    using Row = CProperty<CTec>;
    using Field = CPropertyField<CTec>;

    // How the log calls a property's argument and its value, and the argument when it is null.
    struct CWords {
        // Initialisers that leave out the last word get a null error, as in {"Zoom", "lZoom"}.
        const char *argument, *label, *error = nullptr;
    };
    // CUSTOM differs from VISIBLE in its error word alone, which is empty instead of null.
    static constexpr CWords VISIBLE{"Visible", "bVisible", nullptr}, ENABLE{"Enable", "bEnable", nullptr},
        CUSTOM{"Visible", "bVisible", ""};

    // `get` and `set` take the control.
    template <auto get, auto set>
    static Row Value(DISPID id, const char* name, Field field, CWords words, UINT options = 0) {
        // get and set are template arguments, so the lambda captures nothing and each property
        // gets a function of its own. The control comes in as an argument, which lets one static
        // table serve every instance.
        const auto apply = [](CTec& c, LONG value) {
            // Covers the whole change, so a setter used through Value needs no CEditorCall of its
            // own. SetFormat and SetActiveZone stand in the table directly and make theirs.
            const CEditorCall call(c);
            set(c, value);
            // Posted after the setter, even when the setter has turned the value down.
            c.PostUpdateCmdUI();
        };
        // Each row made here skips unchanged values, whatever its own options are. A getter
        // therefore has to answer in the same terms as the host's value, or the comparison goes
        // wrong.
        return {id,         name,           field,       apply,
                get,        words.argument, words.label, options | PROPERTY_SKIP_UNCHANGED,
                words.error};
    }

    // `get` and `set` are members, functions or variables, of the view or the frame.
    template <auto window, auto get, auto set>
    static Row Switch(DISPID id, const char* name, Field field, CWords words, UINT options = 0) {
        // Joins the two generic accessors for one window, so a plain switch needs no functions of
        // its own in this class.
        return Value<&IsOn<window, get>, &SwitchOn<window, set>>(id, name, field, words, options);
    }
    // With set left out, the same pointer serves for reading and writing. That suits a data member
    // such as m_bCustomMenu; a getter function needs its setter beside it.
    template <auto get, auto set = get>
    static Row ViewSwitch(DISPID id, const char* name, Field field, CWords words, UINT options = 0) {
        return Switch<&CTec::m_pView, get, set>(id, name, field, words, options);
    }
    template <auto get, auto set>
    static Row Bar(DISPID id, const char* name, Field field, CWords words = VISIBLE) {
        // These go through the frame, so its pointer has to be set when the row's functions run.
        return Switch<&CTec::m_pFrame, get, set>(id, name, field, words);
    }
    template <DWORD dwFlag, auto set>
    static Row EngineFlag(DISPID id, const char* name, Field field, CWords words) {
        // Reading tests one property bit, while writing goes through the view's own setter. The
        // flag and the setter must belong to the same feature, which nothing here checks.
        return Value<&HasFlag<dwFlag>, &SwitchOn<&CTec::m_pView, set>>(id, name, field, words);
    }
    template <auto flag>
    static Row BarStyle(DISPID id, const char* name, Field field, CWords words) {
        // The flag is a member of HLEToolBarStyle, and both accessors are made from it, so they
        // can't disagree.
        return Value<&HasBarStyle<flag>, &SetBarStyle<flag>>(id, name, field, words);
    }
    template <auto color>
    static Row Color(DISPID id, const char* name, Field field) {
        // The colour travels as a LONG like every other value and is cast back in SetColor.
        return Value<&GetColor<color>, &SetColor<color>>(id, name, field, {"clr", "clr"});
    }

    // Formats of the selection: they are there only on an open page, and nobody is told of them.
    template <auto get, auto set>
    static Row Selection(DISPID id, const char* name, CWords words, UINT options) {
        // Unlike the one in Value, this posts no update of the commands, and it silently drops the
        // value when no page is open.
        const auto apply = [](CTec& c, LONG value) {
            const CEditorCall call(c);
            if (c.HasOpenPage())
                set(c, value);
        };
        // The test also shields getters such as GetSelStart, which use the view without asking.
        // Without an open page every format reads as 0.
        const auto refresh = [](CTec& c) { return c.HasOpenPage() ? get(c) : 0; };
        return {id,      name,           NotStored<CTec>, apply,
                refresh, words.argument, words.label,     options | PROPERTY_SILENT};
    }
    template <auto get, auto set>
    static Row SelSwitch(DISPID id, const char* name) {
        // With options 0 there is no skipping: a format is set even when the getter reports that
        // value already. SelStart and SelLength ask for skipping themselves.
        return Selection<&IsOn<&CTec::m_pView, get>, &SwitchOn<&CTec::m_pView, set>>(id, name,
                                                                                     {"Value", "bValue"}, 0);
    }

    // ---- the view ----

    static LONG GetFormat(CTec& c) { return c.m_pView->GetViewFormat(); }
    // As a command, which zone validation may have disabled.
    static void SetFormat(CTec& c, LONG lFormat) {
        // Other numbers are ignored without an error. The check also keeps the sum below inside
        // the view commands.
        if (lFormat < TEC_FMT_PLAINTEXT || lFormat > TEC_FMT_FACSIVIEW)
            return;
        const CEditorCall call(c);
        // Relies on the command ids following one another in the order of the formats: for lFormat
        // 1 the command is ID_TEC_VIEW_PLAINTEXT + 1. It is sent, not posted, so the outcome is
        // known on the next line.
        c.m_pView->SendMessage(WM_COMMAND, WPARAM(ID_TEC_VIEW_PLAINTEXT + lFormat));
        // Reads back what the view made of the command. If it was disabled, m_eFormat ends up with
        // the format still in force and not with the one asked for.
        c.get_Format(&c.m_eFormat);
    }

    // The reverse of SetZoom: a factor comes back as its plain number and the two fitting modes as
    // their TEC_ constants.
    static LONG GetZoom(CTec& c) {
        HLEZoom zoom;
        c.m_pView->GetZoom(&zoom);
        switch (zoom.nType) {
        case HLE_ZOOM_FACTOR:
            return zoom.nFactor;
        case HLE_ZOOM_PAGEWIDTH:
            return TEC_ZOOM_PAGEWIDTH;
        case HLE_ZOOM_WHOLEPAGE:
            return TEC_ZOOM_WHOLEPAGE;
        default: // hosts have no number for it
            // So the host goes on seeing the zoom that the control last stored.
            return c.m_lZoom;
        }
    }
    static void SetZoom(CTec& c, LONG lZoom) {
        // Anything but the two constants is taken as a factor: 150 becomes {HLE_ZOOM_FACTOR, 150},
        // and GetZoom gives 150 again.
        const HLEZoom zoom = lZoom == TEC_ZOOM_PAGEWIDTH   ? HLEZoom{HLE_ZOOM_PAGEWIDTH}
                             : lZoom == TEC_ZOOM_WHOLEPAGE ? HLEZoom{HLE_ZOOM_WHOLEPAGE}
                                                           : HLEZoom{HLE_ZOOM_FACTOR, lZoom};
        c.m_pView->SetZoom(&zoom, FALSE);
    }

    static LONG GetUnit(CTec& c) { return c.m_pView->GetMeasurementUnit(); }
    static void SetUnit(CTec& c, LONG lUnit) {
        // HLE_UNIT_COUNT is itself out of range. A number that is no unit leaves the view as it
        // is, and GetUnit goes on reporting the old one.
        if (lUnit >= 0 && lUnit < HLE_UNIT_COUNT)
            c.m_pView->SetMeasurementUnit(lUnit);
    }

    // The window style is the only record of the border that is asked here, so the answer holds
    // whoever changed the style.
    static LONG HasBorder(CTec& c) { return ToVariantBool(c.m_pView->GetExStyle() & WS_EX_CLIENTEDGE); }
    // The edge takes effect when the view is laid out anew, which the two changes of size bring about.
    static void ShowBorder(CTec& c, LONG lShow) {
        // In screen coordinates, but only the width and height are used, so they need no
        // conversion for a child window.
        CRect place;
        CWnd& frame = *c.m_pFrame;
        frame.GetWindowRect(place);
        // The first argument is taken away before the second is added, so one call serves both
        // ways: showing removes the edge and sets it again, hiding removes it and adds 0.
        c.m_pView->ModifyStyleEx(WS_EX_CLIENTEDGE, lShow == VARIANT_TRUE ? WS_EX_CLIENTEDGE : 0);
        constexpr UINT sizeOnly = SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE;
        // Down to nothing without redrawing, then back to the old size with it. Setting the
        // present size alone would change nothing, so no WM_SIZE would come and the view would not
        // be laid out. For a frame of 800 by 600 the steps are 0 by 0, then 800 by 600.
        frame.SetWindowPos(nullptr, 0, 0, 0, 0, sizeOnly | SWP_NOREDRAW);
        frame.SetWindowPos(nullptr, 0, 0, place.Width(), place.Height(), sizeOnly);
    }

    // ---- proofing ----

    static LONG GetThreshold(CTec& c) { return c.m_pView->GetProofing()->GetSuspectCharThreshold(); }
    // Written through the view, though the getter reads it from the proofing object. KeepFoundWord
    // compares letters with the control's own copy of the threshold.
    static void SetThreshold(CTec& c, LONG lThreshold) { c.m_pView->SetSuspectCharThreshold(lThreshold); }

    // Hosts and the engine number the kinds differently. Both directions use proofKindBits, the
    // table that KeepFoundWord uses for the kind of a found word, so a new kind needs its entry
    // there.
    static LONG GetStopOn(CTec& c) { return ToHostBits(proofKindBits, c.m_pView->m_nProofStopMask); }
    static void SetStopOn(CTec& c, LONG lKinds) {
        c.m_pView->m_nProofStopMask = ToEngineBits(proofKindBits, lKinds);
    }

    // ---- zone validation ----

    static void SetZoneValidation(CTec& c, LONG lOn) {
        // Only switching on drops the found word, and it does so before the mode changes.
        // ProofChange then returns false until a new search has found something; switching off
        // leaves a kept word alone.
        if (lOn == VARIANT_TRUE)
            c.ForgetFoundWord();
        c.m_pView->SetZoneValidationMode(lOn == VARIANT_TRUE);
    }
    // Outside the mode the answer is -1, the same number that the property's row gives as its
    // value when nothing is stored.
    static LONG GetActiveZone(CTec& c) {
        return c.m_pView->IsZoneValidationMode() ? c.m_pView->GetZoneManager()->GetActiveZoneIndex() : -1;
    }
    static void SetActiveZone(CTec& c, LONG lZone) {
        // Ignored outside the mode, where GetActiveZone always says -1. The early return also
        // means that no update of the commands is posted.
        if (!c.m_pView->IsZoneValidationMode())
            return;
        // Needed here because the row holds this function directly, without the wrapper from
        // Value. The same goes for posting the update below.
        const CEditorCall call(c);
        c.m_pView->GetZoneManager()->SetActiveZone(lZone);
        c.PostUpdateCmdUI();
    }

    // ---- the selection; during zone validation it counts from the active zone and stays inside it ----

    static LONG GetSelStart(CTec& c) { return std::max(0, c.GetSelectionRange().start - GetZone(c).start); }
    // Leaves a caret and no selection: start and end get the same position. With a zone from 100
    // to 150, lStart 20 puts it at 120, and lStart 80 gives 180, which is brought back to 150. A
    // negative lStart ends at 100.
    static void SetSelStart(CTec& c, LONG lStart) {
        const LLERange zone = GetZone(c);
        // Added in 64 bits, as a large number from the host plus the zone's start could overflow
        // an int.
        const int nCaret = Within(zone, int64_t(zone.start) + lStart);
        c.m_pView->SetSelectionByTextPos(nCaret, nCaret, TRUE);
    }
    // A selection can run backwards, with its end before its start, so the sign is dropped.
    static LONG GetSelLength(CTec& c) { return std::abs(c.GetSelectionRange().length()); }
    // Keeps the start and moves the end. With a zone from 100 to 150 and a start of 120, a length
    // of 50 would reach 170 and stops at 150, so SelLength then reads 30. A negative length
    // selects backwards: -10 ends at 110 and reads as 10.
    static void SetSelLength(CTec& c, LONG lLength) {
        const int nBegin = c.GetSelectionRange().start;
        c.m_pView->SetSelectionByTextPos(nBegin, Within(GetZone(c), int64_t(nBegin) + lLength), TRUE);
    }

    // invoke takes a data member as readily as a member function, so one getter does for both. The
    // window pointer isn't tested, so the window has to exist. Public, unlike its setter, because
    // the table names it for the zone validation row.
    template <auto window, auto get>
    static LONG IsOn(CTec& c) {
        return ToVariantBool(std::invoke(get, c.*window));
    }

private:
    // Only VARIANT_TRUE, which is -1, means on here; any other number means off.
    template <auto window, auto set>
    static void SwitchOn(CTec& c, LONG lOn) {
        // A data member is assigned directly, since invoke on one only reads or refers to it. The
        // test is made at compile time, so the branch that doesn't fit the pointer is never built.
        if constexpr (std::is_member_object_pointer_v<decltype(set)>)
            (c.*window)->*set = lOn == VARIANT_TRUE;
        else
            std::invoke(set, c.*window, lOn == VARIANT_TRUE);
    }

    template <DWORD dwFlag>
    static LONG HasFlag(CTec& c) {
        // dwFlag is a single bit of the engine's properties, and the setter that EngineFlag pairs
        // with it has to change that same bit.
        return ToVariantBool(c.m_pView->HasProperty(dwFlag));
    }

    template <auto flag>
    static LONG HasBarStyle(CTec& c) {
        HLEToolBarStyle style;
        c.m_pFrame->GetToolBarStyle(&style);
        return ToVariantBool(style.*flag);
    }
    template <auto flag>
    static void SetBarStyle(CTec& c, LONG lOn) {
        // The present style is fetched first because SetToolbarState takes the whole structure.
        // Starting from a fresh one would lose the other flags, for example the tool tips when
        // only the large buttons are switched.
        HLEToolBarStyle style;
        c.m_pFrame->GetToolBarStyle(&style);
        style.*flag = lOn == VARIANT_TRUE;
        c.m_pFrame->SetToolbarState(&style);
    }

    template <auto color>
    static LONG GetColor(CTec& c) {
        // Read from the document's globals, so the answer is the colour in use there and not the
        // control's stored copy.
        return LONG(c.m_pView->GetLLEDocument().GetGlobals().*color);
    }
    template <auto color>
    static void SetColor(CTec& c, LONG lColor) {
        // A copy, as the globals go back as a whole. Only the one colour differs, so the other
        // colours and settings in them survive.
        LLEGlobals globals = c.m_pView->GetLLEDocument().GetGlobals();
        globals.*color = COLORREF(lColor);
        c.m_pView->GetLLEDocument().SetGlobals(globals);
        // Comes after the globals are set, so that the view is drawn with the new colour.
        c.m_pView->RefreshView();
    }

    // Without an active zone: all positions.
    static LLERange GetZone(CTec& c) {
        const LLERange zone = c.m_pView->IsZoneValidationMode()
                                  ? c.m_pView->GetZoneManager()->GetActiveZoneRange()
                                  : LLERange{};
        // A range with a negative start, or with its end before its start, stands for no zone.
        // Offsets then count from position 0, and the upper limit only holds back sums that no
        // longer fit an int. The result always has start <= end, which Within relies on.
        return zone.start >= 0 && zone.end >= zone.start ? zone
                                                         : LLERange{0, std::numeric_limits<int>::max()};
    }
    static int Within(LLERange zone, int64_t position) {
        // Clamped while still in 64 bits and narrowed afterwards, so the cast can't lose anything:
        // both limits are ints. The zone's end counts as inside, which allows a caret right after
        // its last character.
        return int(std::clamp<int64_t>(position, zone.start, zone.end));
    }
};

// clang-format off
const CPropertyTable<CTec> CTec::m_properties({.bErrorNamesArgument = true}, {
    // The view.
    {DISPID_TEC_FORMAT, "Format", Stored<&CTec::m_eFormat>, CRows::SetFormat, CRows::GetFormat,
        "Format", "TECFORMATS", PROPERTY_SKIP_UNCHANGED},
    CRows::Value<CRows::GetZoom, CRows::SetZoom>(
        DISPID_TEC_ZOOM, "Zoom", Stored<&CTec::m_lZoom>, {"Zoom", "lZoom"}),
    CRows::EngineFlag<LLE_PROPERTY_NONPRINTING, &CHLEView::SetShowNonprChars>(
        DISPID_TEC_NONPRINTINGCHARSVISIBLE, "NonPrintingCharsVisible",
        Stored<&CTec::m_bNonPrintingCharsVisible>, CRows::VISIBLE),
    CRows::EngineFlag<LLE_PROPERTY_MARKERS, &CHLEView::SetShowMarkers>(
        DISPID_TEC_MARKERSVISIBLE, "MarkersVisible", Stored<&CTec::m_bMarkersVisible>, CRows::VISIBLE),
    CRows::EngineFlag<LLE_PROPERTY_HEADERFOOTER, &CHLEView::SetHeaderFooterVisible>(
        DISPID_TEC_HEADERFOOTERVISIBLE, "HeaderFooterVisible", Stored<&CTec::m_bHeaderFooterVisible>,
        CRows::VISIBLE),
    CRows::ViewSwitch<&CEditorView::m_bShowReadingOrder, &CEditorView::SetShowReadingOrder>(
        DISPID_TEC_READINGORDERVISIBLE, "ReadingOrderVisible", Stored<&CTec::m_bReadingOrderVisible>,
        CRows::VISIBLE),
    CRows::Value<CRows::GetUnit, CRows::SetUnit>(
        DISPID_TEC_MEASUREMENT, "Measurement", Stored<&CTec::m_eMeasurement>,
        {"Measurement", "TECMEASUREMENTS"}),
    CRows::EngineFlag<LLE_PROPERTY_WORDWRAP, &CHLEView::SetWordWrap>(
        DISPID_TEC_ENABLEWORDWRAP, "EnableWordWrap", Stored<&CTec::m_bEnableWordWrap>, CRows::ENABLE),
    CRows::EngineFlag<LLE_PROPERTY_HIGHLIGHTFIELDS, &CHLEView::SetHiliteFormFields>(
        DISPID_TEC_HIGHLIGHTFILLABLEFIELDS, "HighlightFillableFields",
        Stored<&CTec::m_bHighlightFillableFields>, {"Hilite", "bHilite"}),
    CRows::Value<CRows::HasBorder, CRows::ShowBorder>(
        DISPID_BORDERVISIBLE, "BorderVisible", Stored<&CTec::m_bBorderVisible>, CRows::VISIBLE,
        PROPERTY_SILENT),
    CRows::EngineFlag<LLE_PROPERTY_READONLY, &CHLEView::SetReadOnly>(
        DISPID_TEC_READONLY, "ReadOnly", Stored<&CTec::m_bReadOnly>, CRows::ENABLE),
    CRows::ViewSwitch<&CEditorView::IsPrintDialogEnabled, &CEditorView::EnablePrintDialog>(
        DISPID_TEC_ENABLEPRINTDIALOG, "EnablePrintDialog", Stored<&CTec::m_bEnablePrintDialog>,
        CRows::ENABLE),

    // Bars.
    CRows::Bar<&CEditorFrame::AreRulersOn, &CEditorFrame::ShowRulers>(
        DISPID_TEC_RULERVISIBLE, "RulerVisible", Stored<&CTec::m_bRulerVisible>),
    CRows::Bar<&CEditorFrame::IsFormatBarVisible, &CEditorFrame::ShowFormatBar>(
        DISPID_TEC_FORMATTINGTOOLBARVISIBLE, "FormattingToolbarVisible",
        Stored<&CTec::m_bFormattingToolbarVisible>),
    CRows::Bar<&CEditorFrame::IsFormDrawingBarVisible, &CEditorFrame::ShowFormDrawingBar>(
        DISPID_TEC_FORMDRAWINGTOOLBARVISIBLE, "FormDrawingToolbarVisible",
        Stored<&CTec::m_bFormDrawingToolbarVisible>),
    CRows::Bar<&CEditorFrame::IsFormArrangeBarVisible, &CEditorFrame::ShowFormArrangeBar>(
        DISPID_TEC_FORMARRANGEMENTTOOLBARVISIBLE, "FormArrangementToolbarVisible",
        Stored<&CTec::m_bFormArrangementToolbarVisible>),
    CRows::Bar<&CEditorFrame::IsMarkTextBarVisible, &CEditorFrame::ShowMarkTextBar>(
        DISPID_TEC_MARKTEXTTOOLBARVISIBLE, "MarkTextToolbarVisible",
        Stored<&CTec::m_bMarkTextToolbarVisible>),
    CRows::Bar<&CEditorFrame::IsCharacterBarVisible, &CEditorFrame::ShowCharacterBar>(
        DISPID_TEC_CHARACTERMAPVISIBLE, "CharacterMapVisible", Stored<&CTec::m_bCharacterMapVisible>),
    CRows::Bar<&CEditorFrame::IsProofBarVisible, &CEditorFrame::ShowProofBar>(
        DISPID_TEC_PROOFINGBARVISIBLE, "ProofingBarVisible", Stored<&CTec::m_bProofingBarVisible>),

    // Proofing.
    CRows::ViewSwitch<&CEditorView::IsVerifierVisible, &CEditorView::ShowVerifier>(
        DISPID_TEC_VERIFIERVISIBLE, "VerifierVisible", NotStored<CTec>, CRows::VISIBLE, PROPERTY_SILENT),
    CRows::ViewSwitch<&CEditorView::IsVerifierDynamic, &CEditorView::SetVerifierDynamic>(
        DISPID_TEC_VERIFIERDYNAMIC, "VerifierDynamic", NotStored<CTec>, {"Dynamic", "bDynamic", "Enable"},
        PROPERTY_SILENT),
    CRows::ViewSwitch<&CEditorView::IsVerifierEnabled, &CEditorView::EnableVerifier>(
        DISPID_TEC_ENABLEVERIFIER, "EnableVerifier", Stored<&CTec::m_bEnableVerifier>, CRows::ENABLE),
    CRows::Value<CRows::GetStopOn, CRows::SetStopOn>(
        DISPID_TEC_PROOFSTOPON, "ProofStopOn", Stored<&CTec::m_lProofStopOn>, {"StopOn", "lStopOn", ""}),
    CRows::EngineFlag<LLE_PROPERTY_NONDICTIONARY, &CHLEView::SetMarkNonDictWords>(
        DISPID_TEC_ENABLENONDICTWORDMARKING, "EnableNondictWordMarking",
        Stored<&CTec::m_bEnableNondictWordMarking>, {"Enable", "bEnable", "Visible"}),
    CRows::ViewSwitch<&CEditorView::IsSkillgraftEnabled, &CEditorView::SetSkillgraftEnabled>(
        DISPID_TEC_ENABLESKILLGRAFT, "EnableSkillgraft", Stored<&CTec::m_bEnableSkillgraft>, CRows::ENABLE),
    CRows::Value<CRows::GetThreshold, CRows::SetThreshold>(
        DISPID_TEC_SUSPECTCHARCONFIDENCETHRESHOLD, "SuspectCharConfidenceThreshold",
        Stored<&CTec::m_lSuspectCharConfidenceThreshold>, {"Threshold", "lThreshold"}),
    CRows::Color<&LLEGlobals::suspectCharColour>(
        DISPID_TEC_SUSPECTCHARCOLOR, "SuspectCharColor", Stored<&CTec::m_clrSuspectChar>),
    CRows::Color<&LLEGlobals::rejectedCharColour>(
        DISPID_TEC_REJECTCHARCOLOR, "RejectCharColor", Stored<&CTec::m_clrRejectChar>),
    CRows::Color<&LLEGlobals::learntCharColour>(
        DISPID_TEC_LEARNTCHARCOLOR, "LearntCharColor", Stored<&CTec::m_clrLearntChar>),
    CRows::Color<&LLEGlobals::missingCharColour>(
        DISPID_TEC_MISSINGCHARCOLOR, "MissingCharColor", Stored<&CTec::m_clrMissingChar>),
    CRows::Color<&LLEGlobals::suspectWordColour>(
        DISPID_TEC_SUSPECTWORDCOLOR, "SuspectWordColor", Stored<&CTec::m_clrSuspectWord>),
    CRows::Color<&LLEGlobals::nonDictionaryWordColour>(
        DISPID_TEC_NONDICTWORDCOLOR, "NondictWordColor", Stored<&CTec::m_clrNondictWord>),
    CRows::ViewSwitch<&CEditorView::IsProofReadDoneDialogEnabled, &CEditorView::EnableProofReadDoneDialog>(
        DISPID_TEC_ENABLEPROOFREADDONEDIALOG, "EnableProofReadDoneDialog",
        Stored<&CTec::m_bEnableProofReadDoneDialog>, CRows::ENABLE),
    {DISPID_TEC_ENABLEREDACTDOCUMENTDIALOG, "EnableRedactDocumentDialog",
        Stored<&CTec::m_bEnableRedactDocumentDialog>, nullptr, nullptr, "Enable", "bEnable",
        PROPERTY_SKIP_UNCHANGED},

    // What the host arranges.
    CRows::Bar<&CEditorFrame::IsCustomToolbarVisible, &CEditorFrame::ShowCustomToolbar>(
        DISPID_TEC_CUSTOMTOOLBARVISIBLE, "CustomToolbarVisible", Stored<&CTec::m_bCustomToolbarVisible>,
        CRows::CUSTOM),
    CRows::ViewSwitch<&CEditorView::m_bCustomMenu>(
        DISPID_TEC_CUSTOMMENUVISIBLE, "CustomMenuVisible", Stored<&CTec::m_bCustomMenuVisible>,
        CRows::CUSTOM),
    CRows::ViewSwitch<&CEditorView::m_bDefaultMenu>(
        DISPID_TEC_DEFAULTMENUVISIBLE, "DefaultMenuVisible", Stored<&CTec::m_bDefaultMenuVisible>,
        CRows::CUSTOM),
    CRows::BarStyle<&HLEToolBarStyle::bLargeButtons>(
        DISPID_TEC_LARGETOOLBARBUTTONS, "LargeToolbarButtons", Stored<&CTec::m_bLargeToolbarButtons>,
        {"Large", "bLarge", ""}),
    CRows::BarStyle<&HLEToolBarStyle::bToolTips>(
        DISPID_TEC_TOOLTIPSVISIBLE, "ToolTipsVisible", Stored<&CTec::m_bToolTipsVisible>, CRows::CUSTOM),
    CRows::BarStyle<&HLEToolBarStyle::bShortcutKeys>(
        DISPID_TEC_SHORTCUTKEYSINTOOLTIPSVISIBLE, "ShortcutKeysInToolTipsVisible",
        Stored<&CTec::m_bShortcutKeysInToolTipsVisible>, CRows::CUSTOM),

    // Zone validation.
    CRows::Value<CRows::IsOn<&CTec::m_pView, &CHLEView::IsZoneValidationMode>, CRows::SetZoneValidation>(
        DISPID_TEC_ZONEVALIDATIONMODE, "ZoneValidationMode", NotStored<CTec>, {"Mode", "bMode", ""}),
    {DISPID_TEC_ACTIVEZONE, "ActiveZone", NotStored<CTec, -1>, CRows::SetActiveZone, CRows::GetActiveZone,
        "Zone", "lZone", PROPERTY_SKIP_UNCHANGED | PROPERTY_SILENT, ""},

    // The selection.
    CRows::Selection<CRows::GetSelStart, CRows::SetSelStart>(
        DISPID_TEC_SELSTART, "SelStart", {"Start", "lStart"}, PROPERTY_SKIP_UNCHANGED),
    CRows::Selection<CRows::GetSelLength, CRows::SetSelLength>(
        DISPID_TEC_SELLENGTH, "SelLength", {"Length", "lLength"}, PROPERTY_SKIP_UNCHANGED),
    CRows::SelSwitch<&CHLEView::GetSelBold, &CHLEView::SetSelBold>(DISPID_TEC_SELBOLD, "SelBold"),
    CRows::SelSwitch<&CHLEView::GetSelItalic, &CHLEView::SetSelItalic>(DISPID_TEC_SELITALIC, "SelItalic"),
    CRows::SelSwitch<&CHLEView::GetSelUnderline, &CHLEView::SetSelUnderline>(
        DISPID_TEC_SELUNDERLINE, "SelUnderline"),
    CRows::SelSwitch<&CHLEView::GetSelStrikeThru, &CHLEView::SetSelStrikeThru>(
        DISPID_TEC_SELSTRIKETHRU, "SelStrikeThru"),
    CRows::SelSwitch<&CHLEView::GetSelSuperscript, &CHLEView::SetSelSuperscript>(
        DISPID_TEC_SELSUPERSCRIPT, "SelSuperscript"),
    CRows::SelSwitch<&CHLEView::GetSelSubscript, &CHLEView::SetSelSubscript>(
        DISPID_TEC_SELSUBSCRIPT, "SelSubscript"),
    CRows::SelSwitch<&CHLEView::GetSelBullet, &CHLEView::SetSelBullet>(DISPID_TEC_SELBULLET, "SelBullet"),
    CRows::SelSwitch<&CHLEView::GetSelNumbering, &CHLEView::SetSelNumbering>(
        DISPID_TEC_SELNUMBERING, "SelNumbering"),
});
// clang-format on

LLERange CTec::GetSelectionRange() const {
    // Needs a view; the callers make sure of one, ProofChange by testing m_pView first and the
    // selection's rows by asking for an open page.
    LLERange range;
    // The ends are passed on in the order the view gives them, so end can be smaller than start.
    // ProofChange compares the range as it is, while GetSelLength drops the sign.
    m_pView->GetSelectionTextRange(range.start, range.end);
    return range;
}
