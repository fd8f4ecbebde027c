// Commands on the kind and the properties of zones, and on the work with tables.
#include "controls/imageviewer/ImageView.h"

#include "frame/control/TraceScope.h"
#include "frame/pages/SmrtPage.h"

namespace {

// Menu commands are translated here into zone values, and zone values back into the check marks
// and enabled states of those commands. Small tables pair command ids with values; a change looks
// its value up and passes it to the page's editor through EditZones. The update handlers gather
// the properties of the selected zones, or of the active one, with GetZoneProperties and compare
// them with the same tables. Content filters are combined bits, so they have their own rules for
// switching and for showing. GetSecurityLevel decides whether page and workflow allow a command at
// present.
constexpr LogChannel traceChannel = LogChannel::ImageViewer;

// ---- which command stands for which value -----------------------------------------------------------------

struct CValueCommand {
    UINT nID;
    LONG lValue;
};
// The first row with the id counts. Callers that change zones by type, filling or module take 0 as
// a reason to do nothing, and in the update handlers a 0 masks out every bit, so the command stays
// unchecked.
template <size_t count>
LONG ValueOf(const CValueCommand (&commands)[count], UINT nID) { // 0: none
    const auto* command = std::ranges::find(commands, nID, &CValueCommand::nID);
    return command == std::end(commands) ? 0 : command->lValue;
}

// Two commands stand for ZT_TEXT, so both are checked for a text zone. Lookup goes by command id,
// which has to be unique within a table; values may repeat.
constexpr CValueCommand zoneTypes[] = {
    {ID_IVC_ZONE_CHG_PROCESS, HM::ZT_AUTO},
    {ID_IVC_ZONE_CHG_IGNORE, HM::ZT_IGNORE},
    {ID_IVC_ZONE_CHG_TEXT, HM::ZT_TEXT},
    {ID_IVC_ZONE_CHG_HORIZONTALTEXT, HM::ZT_TEXT},
    {ID_IVC_ZONE_CHG_VERTICALTEXT, HM::ZT_VERTICAL},
    {ID_IVC_ZONE_CHG_TABLE, HM::ZT_TABLE},
    {ID_IVC_ZONE_CHG_GRAPHICS, HM::ZT_PICTURE},
    {ID_IVC_ZONE_CHG_FORM, HM::ZT_FORM},
    {ID_IVC_ZONE_CHG_LEFTVERTICALTEXT, HM::ZT_LEFTVERTICAL},
    {ID_IVC_ZONE_CHG_RIGHTVERTICALTEXT, HM::ZT_RIGHTVERTICAL},
};

// GetZoneProperties joins the values of several zones with OR and the update handler tests them
// with AND. A new row therefore needs a nonzero value whose bits don't overlap those of the
// others.
constexpr CValueCommand fillingMethods[] = {
    {ID_IVC_ZONE_FILLMETH_DEFAULT, HM::ZFILL_DEFAULT},
    {ID_IVC_ZONE_FILLMETH_TESSARAN, HM::ZFILL_TESSARAN},
    {ID_IVC_ZONE_FILLMETH_DRAFTDOT9, HM::ZFILL_DRAFTDOT9},
    {ID_IVC_ZONE_FILLMETH_BARCODE, HM::ZFILL_BARCODE},
    {ID_IVC_ZONE_FILLMETH_OMR, HM::ZFILL_OMR},
    {ID_IVC_ZONE_FILLMETH_HANDPRINT, HM::ZFILL_HANDPRINT},
    {ID_IVC_ZONE_FILLMETH_OTHER, HM::ZFILL_OTHER},
    {ID_IVC_ZONE_FILLMETH_DRAFTDOT24, HM::ZFILL_DRAFTDOT24},
    {ID_IVC_ZONE_FILLMETH_OCRA, HM::ZFILL_OCRA},
    {ID_IVC_ZONE_FILLMETH_OCRB, HM::ZFILL_OCRB},
    {ID_IVC_ZONE_FILLMETH_MICR, HM::ZFILL_MICR},
    {ID_IVC_ZONE_FILLMETH_BARCODE2D, HM::ZFILL_BARCODE2D},
    {ID_IVC_ZONE_FILLMETH_DOTDIGIT, HM::ZFILL_DOTDIGIT},
    {ID_IVC_ZONE_FILLMETH_DASHDIGIT, HM::ZFILL_DASHDIGIT},
    {ID_IVC_ZONE_FILLMETH_ASIAN, HM::ZFILL_ASIAN},
    {ID_IVC_ZONE_FILLMETH_NOOCR, HM::ZFILL_NOOCR},
};

// The same rule holds as for the filling methods: values are joined and tested as bits.
constexpr CValueCommand recognitionModules[] = {
    {ID_IVC_RECMODULE_AUTO, HM::ZMODULE_AUTO},
    {ID_IVC_RECMODULE_GENERAL, HM::ZMODULE_GENERAL},
    {ID_IVC_RECMODULE_ASIAN, HM::ZMODULE_ASIAN},
    {ID_IVC_RECMODULE_BAR, HM::ZMODULE_BAR},
    {ID_IVC_RECMODULE_DOT, HM::ZMODULE_DOT},
    {ID_IVC_RECMODULE_HANDNUM, HM::ZMODULE_HANDNUM},
    {ID_IVC_RECMODULE_MATRIX, HM::ZMODULE_MATRIX},
    {ID_IVC_RECMODULE_VARIGLYPH_A, HM::ZMODULE_VARIGLYPH_A},
    {ID_IVC_RECMODULE_OTHER_A, HM::ZMODULE_OTHER_A},
    {ID_IVC_RECMODULE_VARIGLYPH_B, HM::ZMODULE_VARIGLYPH_B},
    {ID_IVC_RECMODULE_VARIGLYPH_C, HM::ZMODULE_VARIGLYPH_C},
    {ID_IVC_RECMODULE_VARIGLYPH_D, HM::ZMODULE_VARIGLYPH_D},
    {ID_IVC_RECMODULE_VARIGLYPH_E, HM::ZMODULE_VARIGLYPH_E},
    {ID_IVC_RECMODULE_OMR, HM::ZMODULE_OMR},
    {ID_IVC_RECMODULE_HANDPRINT, HM::ZMODULE_HANDPRINT},
    {ID_IVC_RECMODULE_OTHER_B, HM::ZMODULE_OTHER_B},
};

// Grid and border commands share the values. Which of the two is meant is decided by the handler,
// OnTGrid or OnTBorder, not by the table.
constexpr CValueCommand lineStyles[] = {
    {ID_IVC_TABLE_GRID_NONE, HM::LINES_NONE},       {ID_IVC_TABLE_GRID_SINGLE, HM::LINES_SINGLE},
    {ID_IVC_TABLE_GRID_DOUBLE, HM::LINES_DOUBLE},   {ID_IVC_TABLE_BORDER_NONE, HM::LINES_NONE},
    {ID_IVC_TABLE_BORDER_SINGLE, HM::LINES_SINGLE}, {ID_IVC_TABLE_BORDER_DOUBLE, HM::LINES_DOUBLE},
};

// ---- which characters a zone may hold ---------------------------------------------------------------------

constexpr LONG ALL = HM::ZFILTER_DIGIT | HM::ZFILTER_UPPERCASE | HM::ZFILTER_LOWERCASE |
                     HM::ZFILTER_PUNCTUATION | HM::ZFILTER_MISCELLANEOUS; // without HM::ZFILTER_PLUS
// Compared with ALL, this lacks punctuation and miscellaneous characters but has ZFILTER_PLUS.
// Neither group contains the other.
constexpr LONG ALPHANUMERIC =
    HM::ZFILTER_DIGIT | HM::ZFILTER_UPPERCASE | HM::ZFILTER_LOWERCASE | HM::ZFILTER_PLUS;
// This is a part of ALPHANUMERIC, so a test for its bits alone can't tell the two groups apart.
constexpr LONG NUMERIC = HM::ZFILTER_DIGIT | HM::ZFILTER_PLUS;

// The first six rows are single filters, which ChangeContent toggles. The last three are groups,
// which it handles in cases of their own.
constexpr CValueCommand contents[] = {
    {ID_IVC_ZONE_FILTER_DIGIT, HM::ZFILTER_DIGIT},
    {ID_IVC_ZONE_FILTER_UPPERCASE, HM::ZFILTER_UPPERCASE},
    {ID_IVC_ZONE_FILTER_LOWERCASE, HM::ZFILTER_LOWERCASE},
    {ID_IVC_ZONE_FILTER_PUNCTUATION, HM::ZFILTER_PUNCTUATION},
    {ID_IVC_ZONE_FILTER_MISCELLANEOUS, HM::ZFILTER_MISCELLANEOUS},
    {ID_IVC_ZONE_FILTER_PLUS, HM::ZFILTER_PLUS},
    {ID_IVC_ZONE_FILTER_ALL, ALL},
    {ID_IVC_ZONE_FILTER_APHANUM, ALPHANUMERIC},
    {ID_IVC_ZONE_FILTER_NUM, NUMERIC},
};

bool HasAll(LONG bits, LONG wanted) { return (bits & wanted) == wanted; }

// Choosing a group again turns it off.
LONG ChangeContent(LONG bits, UINT nID) {
    // This is what remains when the alphanumeric or numeric group is turned off: the filters of
    // ALL, without ZFILTER_PLUS. Bits outside the known filters are kept.
    const LONG everything = (bits & ~HM::ZFILTER_PLUS) | ALL;
    switch (nID) {
    case ID_IVC_ZONE_FILTER_DEFAULT:
        return 0;
    case ID_IVC_ZONE_FILTER_ALL:
        // ZFILTER_PLUS isn't part of ALL, so it survives both switching on and switching off.
        return HasAll(bits, ALL) ? bits & ~ALL : bits | ALL;
    case ID_IVC_ZONE_FILTER_APHANUM:
        // Switching on replaces the filters in ALL instead of adding to them. Digits with
        // punctuation become digits, both cases of letters and ZFILTER_PLUS; the same command
        // again gives the five filters of ALL.
        return HasAll(bits, ALPHANUMERIC) ? everything : (bits & ~ALL) | ALPHANUMERIC;
    case ID_IVC_ZONE_FILTER_NUM:
        // Alphanumeric content also has the numeric bits. The second test makes the command narrow
        // it to digits and ZFILTER_PLUS instead of taking the numeric group for already chosen.
        return HasAll(bits, NUMERIC) && !HasAll(bits, ALPHANUMERIC) ? everything : (bits & ~ALL) | NUMERIC;
    default:
        // The XOR toggles one filter and leaves the rest alone. A command without a row in
        // contents yields 0 and changes nothing.
        return bits ^ ValueOf(contents, nID);
    }
}

bool HasContent(LONG bits, UINT nID) {
    switch (nID) {
    case ID_IVC_ZONE_FILTER_DEFAULT:
        // The default is the absence of filters, so it has no bit of its own to test.
        return bits == 0;
    case ID_IVC_ZONE_FILTER_APHANUM:
    case ID_IVC_ZONE_FILTER_NUM:
        // These two need an exact match. Otherwise alphanumeric content would put a check mark on
        // the numeric command as well.
        return bits == ValueOf(contents, nID);
    default:
        // Further bits don't matter here: the command for ALL stays checked when ZFILTER_PLUS is
        // added. Commands that come here need a row in contents, since HasAll is true for a wanted
        // value of 0.
        return HasAll(bits, ValueOf(contents, nID));
    }
}

// Pictures and ignored parts have no characters.
bool CanHoldText(LONG types) { return !(types & HM::ZT_PICTURE) && (types & ~HM::ZT_IGNORE); }

// Callers pass masked bits as check, and the conversion to bool reduces them to 0 or 1. That
// matters because SetCheck takes 2 for the undetermined state.
void SetState(CCmdUI* pCmdUI, bool check, bool enable) {
    pCmdUI->SetCheck(check);
    pCmdUI->Enable(enable);
}

} // namespace

// ---- questions --------------------------------------------------------------------------------------------

BOOL CImageView::GetSecurityLevel(int eLevel) {
    // The level is the index, so the names must follow the order of the enumeration, with DOCLEVEL
    // at 0.
    constexpr const char* names[] = {"DOCLEVEL", "WORKFLOWLEVEL", "ZONELEVEL"};
    // This must come before the trace, which uses eLevel as an index into names.
    if (eLevel < DOCLEVEL || eLevel > ZONELEVEL)
        return FALSE;
    TRACE_MESSAGE(Detail, "ImageView.GetSecurityLevel: ", names[eLevel], " <eLevel = ", eLevel, ">");
    if (!m_pPage || !m_pQvIDocument || !m_render.HasImage())
        return FALSE;
    // DOCLEVEL needs no more than a page, a document and an image. WORKFLOWLEVEL also needs an
    // inactive workflow, while ZONELEVEL is content with a page that is in zoning. The page is
    // tested again because the first message may have changed it.
    return eLevel == DOCLEVEL || SendMessage(WM_IVC_ISWORKFLOWINACTIVE) ||
           (eLevel == ZONELEVEL && m_pPage &&
            SendMessage(WM_IVC_ISPAGEINZONING, WPARAM(CSmrtPage(m_pPage).GetIndex())));
}

// The position counts from 0 in the order of ForEachZone. With the ids 7, 4 and 9, a search for 4
// gives 1 and stops there. An id that isn't found, or -1, gives -1.
LONG CImageView::GetZonePosition(LONG zoneId) const {
    LONG position = -1, found = -1;
    if (zoneId != -1)
        ForEachZone(GetUserZones(m_pPage), [&](const Zone& zone) {
            ++position;
            if (GetZoneId(zone) == zoneId)
                found = position;
            return found < 0;
        });
    return found;
}

LONG CImageView::GetCurrentZone() {
    const LONG position = GetZonePosition(GetZoneId(m_pActiveZone));
    TRACE_MESSAGE(Detail, "ImageView.GetCurrentZone: <lID = ", position, ">");
    return position;
}

// For a given zone the result describes that one, for an empty argument the selected zones
// together. Values are joined with OR: a text and a table zone give ZT_TEXT | ZT_TABLE, so a
// comparison with == tells whether a selection is of one kind.
CImageView::ZoneProperties CImageView::GetZoneProperties(const Zone& zone) const {
    ZoneProperties all;
    // A getter that fails leaves the bits gathered so far as they are.
    const auto add = [](LONG& bits, auto* object, auto getter) {
        LONG value = 0;
        if (SUCCEEDED((object->*getter)(&value)))
            bits |= value;
    };
    // A zone counts if its state has at least one of the bits in counts. The mask ~0 accepts any
    // state but 0, ZS_SELECTED accepts selected zones.
    const auto examine = [&](HM::IZone* one, LONG counts) {
        LONG state = 0;
        if (FAILED(one->GetState(&state)) || !(state & counts))
            return;
        all.lState |= state;
        add(all.lType, one, &HM::IZone::GetType);
        add(all.lContent, one, &HM::IZone::GetContent);
        add(all.lFilling, one, &HM::IZone::GetFilling);
        add(all.lRecmodule, one, &HM::IZone::GetRecModule);
        // Border and grid exist on the table interface alone; other zones add nothing to them.
        if (CComQIPtr<HM::ITableZone> table(one); table) {
            add(all.lBorder, table.p, &HM::ITableZone::GetBorderStyle);
            add(all.lGrid, table.p, &HM::ITableZone::GetGridStyle);
        }
    };
    if (zone)
        examine(zone.get(), ~0);
    else
        ForEachZone(GetUserZones(m_pPage), [&](const Zone& one) {
            if (one)
                examine(one.get(), HM::ZS_SELECTED);
            return bool(one);
        });
    TRACE_MESSAGE(Detail, "ImageView.GetCurrentZone: <lType = ", all.lType, "> <lState = ", all.lState,
                  "> <lBorder = ", all.lBorder, "> <lGrid = ", all.lGrid, "> <lFilling = ", all.lFilling,
                  "> <lRecmodule = ", all.lRecmodule, ">");
    return all;
}

// A table is a rectangle. An irregular zone can become one only if no other zone is in the way.
bool CImageView::CanBecomeTables() const {
    const HM::IP<HM::IUserZones> zones = GetUserZones(m_pPage);
    bool possible = true;
    // The walk stops at the first zone that fails the check or whose state or shape can't be read.
    // The inner walk below writes to the same variable, and its outcome is returned and stored
    // again by the outer one. A page without zones leaves it true.
    const auto visit = [&](auto check) {
        ForEachZone(zones, [&](const Zone& zone) {
            LONG state = 0;
            HM::IP<HM::IShape> shape;
            possible = zone && SUCCEEDED(zone->GetState(&state)) && SUCCEEDED(zone->GetShape(shape.Out())) &&
                       check(state, shape);
            return possible;
        });
    };
    visit([&](LONG state, const HM::IP<HM::IShape>& shape) {
        BOOL irregular = FALSE;
        RECT bounds{};
        if (FAILED(shape->IsIrregular(&irregular)))
            return false;
        // Zones that aren't selected don't change, and a rectangular one gains no new area as a
        // table.
        if (!(state & HM::ZS_SELECTED) || !irregular)
            return true;
        if (FAILED(shape->GetBoundRectangle(&bounds)))
            return false;
        // An irregular zone would grow to its bounding rectangle, so that rectangle is tested
        // against the other zones.
        visit([&](LONG, const HM::IP<HM::IShape>& other) {
            // Preset to TRUE so that a failing IntersectsRect counts as an obstacle.
            BOOL inTheWay = TRUE;
            // The zone's own shape is known by its pointer. It lies within the bounds and would
            // otherwise block itself.
            if (other.get() == shape.get())
                return true;
            other->IntersectsRect(bounds, &inTheWay);
            return !inTheWay;
        });
        return possible;
    });
    return possible;
}

// ---- changes ----------------------------------------------------------------------------------------------

void CImageView::OnZoneType(UINT iCmd) {
    TRACE_MESSAGE(Detail, "ImageView.OnZoneType: <iCmd = ", iCmd, ">");
    if (const LONG type = ValueOf(zoneTypes, iCmd))
        EditZones([&](auto& editor) { return editor->SetType({}, type, 1); });
}

// Filters are toggled relative to what a zone has now, so the active zone alone is changed, by
// name. The other commands on zone properties name no zone and pass 1 as the last argument.
void CImageView::OnZoneCnt(UINT iCmd) {
    TRACE_MESSAGE(Detail, "ImageView.OnZoneCnt: <iCmd = ", iCmd, ">");
    LONG content = 0;
    if (const Zone zone = m_pActiveZone; zone && SUCCEEDED(zone->GetContent(&content)))
        EditZones([&](auto& editor) { return editor->SetContent(zone, ChangeContent(content, iCmd), 0); });
}

void CImageView::OnFillingMethod(UINT iCmd) {
    TRACE_MESSAGE(Detail, "ImageView.OnFillingMethod: <iCmd = ", iCmd, ">");
    if (const LONG method = ValueOf(fillingMethods, iCmd))
        EditZones([&](auto& editor) { return editor->SetFilling({}, method, 1); });
}

void CImageView::OnRecModule(UINT iCmd) {
    TRACE_MESSAGE(Detail, "ImageView.OnRecModule: <iCmd = ", iCmd, ">");
    if (const LONG module = ValueOf(recognitionModules, iCmd))
        EditZones([&](auto& editor) { return editor->SetRecModule({}, module, 1); });
}

// The grid style goes first and 0 stands in the place of the border; OnTBorder does the reverse.
void CImageView::OnTGrid(UINT iCmd) {
    TRACE_MESSAGE(Detail, "ImageView.OnTGrid: <iCmd = ", iCmd, ">");
    EditZones([&](auto& editor) { return editor->SetTableLines({}, ValueOf(lineStyles, iCmd), 0, 1); });
}

void CImageView::OnTBorder(UINT iCmd) {
    TRACE_MESSAGE(Detail, "ImageView.OnTBorder: <iCmd = ", iCmd, ">");
    EditZones([&](auto& editor) { return editor->SetTableLines({}, 0, ValueOf(lineStyles, iCmd), 1); });
}

void CImageView::OnTbl(UINT iCmd) {
    TRACE_MESSAGE(Detail, "ImageView.OnTbl: <iCmd = ", iCmd, ">");
    // This has to precede the change of mode, because FinishZoneOrder sends REORDERFINISHED only
    // while the mode is still TOOL_REORDER.
    if (m_nMode == TOOL_REORDER)
        FinishZoneOrder();
    m_nMode = TOOL_GRID;
    for (const CGridTool& tool : GRID_TOOLS)
        if (tool.nID == iCmd)
            m_nTableTool = tool.nTableTool;
}

void CImageView::OnFAZ(UINT iCmd) {
    TRACE_MESSAGE(Detail, "ImageView.OnFAZ: <iCmd = ", iCmd, ">");
    const HRESULT result =
        EditZones([&](auto& editor) { return editor->SetBackground(iCmd == ID_IVC_SPB, 1); });
    // The selection is also dropped when the edit didn't succeed but the result says that
    // recognition is needed.
    if (SUCCEEDED(result) || NeedsRecognition(result))
        RemoveSelection();
}

// ---- states -----------------------------------------------------------------------------------------------

void CImageView::OnUpdateZoneType(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateZoneType.");
    const ZoneProperties selected = m_pActiveZone ? GetZoneProperties({}) : ZoneProperties();
    // The walk over pairs of zones in CanBecomeTables comes last and for the table command alone,
    // since update handlers run often.
    const bool enable = CanChangeZones() && m_pActiveZone && !(selected.lState & HM::ZS_LOCKED) &&
                        (pCmdUI->m_nID != ID_IVC_ZONE_CHG_TABLE || CanBecomeTables());
    SetState(pCmdUI, selected.lType & ValueOf(zoneTypes, pCmdUI->m_nID), enable);
}

void CImageView::OnUpdateZoneCnt(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateZoneCnt.");
    // The active zone is examined here, not the selection, to match what OnZoneCnt changes.
    // Without one the content is 0, so the default command is checked, but the type 0 can't hold
    // text and disables it.
    const ZoneProperties active = m_pActiveZone ? GetZoneProperties(m_pActiveZone) : ZoneProperties();
    SetState(pCmdUI, HasContent(active.lContent, pCmdUI->m_nID),
             CanChangeZones() && CanHoldText(active.lType) && !(active.lState & HM::ZS_LOCKED));
}

void CImageView::OnUpdateFillingMethod(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateFillingMethod.");
    const ZoneProperties selected = GetZoneProperties({});
    // One picture among the selected zones is enough to disable the command, as is an empty
    // selection, whose type is 0.
    SetState(pCmdUI, selected.lFilling & ValueOf(fillingMethods, pCmdUI->m_nID),
             CanChangeZones() && CanHoldText(selected.lType));
}

void CImageView::OnUpdateRecModule(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateRecModule.");
    const ZoneProperties selected = GetZoneProperties({});
    SetState(pCmdUI, selected.lRecmodule & ValueOf(recognitionModules, pCmdUI->m_nID),
             CanChangeZones() && CanHoldText(selected.lType));
}

// The member pointer chooses between lGrid and lBorder. Comparing the type with == demands that
// the selected zones are tables and nothing else; one text zone among them disables the command.
void CImageView::UpdateTableLines(CCmdUI* pCmdUI, LONG ZoneProperties::*style) {
    const ZoneProperties selected = GetZoneProperties({});
    SetState(pCmdUI, selected.*style & ValueOf(lineStyles, pCmdUI->m_nID),
             CanChangeZones() && selected.lType == HM::ZT_TABLE && !(selected.lState & HM::ZS_LOCKED));
}
void CImageView::OnUpdateTGrid(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateTGrid.");
    UpdateTableLines(pCmdUI, &ZoneProperties::lGrid);
}
void CImageView::OnUpdateTBorder(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateTBorder.");
    UpdateTableLines(pCmdUI, &ZoneProperties::lBorder);
}

void CImageView::OnUpdateTbl(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateTbl.");
    // The mode alone isn't enough: the table tool chosen last by OnTbl must be the one that
    // belongs to this command.
    const bool chosen = m_nMode == TOOL_GRID && std::ranges::any_of(GRID_TOOLS, [&](const CGridTool& tool) {
                            return tool.nID == pCmdUI->m_nID && tool.nTableTool == m_nTableTool;
                        });
    SetState(pCmdUI, chosen, m_bEnableChange && GetSecurityLevel(DOCLEVEL));
}

void CImageView::OnUpdateFAZ(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateFAZ.");
    LONG state = 0;
    const bool known = m_pPage && SUCCEEDED(m_pPage->GetState(&state));
    const bool processed = state & HM::PS_BACKGROUND;
    // ID_IVC_SPB is checked when the page has PS_BACKGROUND, its counterpart when it hasn't. If
    // the state can't be read, neither is.
    SetState(pCmdUI, known && processed == (pCmdUI->m_nID == ID_IVC_SPB), GetSecurityLevel(ZONELEVEL));
}

void CImageView::OnUpdateDrw(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateDrw.");
    const CImageTool* tool = FindImageTool(pCmdUI->m_nID);
    // Selecting changes nothing and needs no permission of its own, reordering changes existing
    // zones, and the remaining tools depend on the right to create zones. DOCLEVEL is required in
    // each case.
    const bool possible = tool->nMode == TOOL_SELECT    ? true
                          : tool->nMode == TOOL_REORDER ? CanChangeZones()
                                                        : m_bEnableCreate != FALSE;
    SetState(pCmdUI, m_nMode == tool->nMode, possible && GetSecurityLevel(DOCLEVEL));
}
