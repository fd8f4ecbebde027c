// Which page the view shows, how it is tied to its document, and which member takes which message.
#include "controls/imageviewer/ImageView.h"

#include "controls/imageviewer/MiniImageFrame.h"
#include "frame/control/TraceScope.h"
#include "frame/pages/SmrtPage.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Frame.h"
#include "toolkit/framework/Root.h"

namespace {
constexpr LogChannel traceChannel = LogChannel::ImageViewer;
}

IMPLEMENT_DYNCREATE(CImageView, CScrollView)

#define ON_IMAGE_COMMAND(id, name) ON_IMAGE_COMMANDS(id, id, name)
#define ON_IMAGE_COMMANDS(first, last, name)                                                                 \
    ON_COMMAND_RANGE(first, last, &CImageView::On##name)                                                     \
    ON_UPDATE_COMMAND_UI_RANGE(first, last, &CImageView::OnUpdate##name)

BEGIN_MESSAGE_MAP(CImageView, CScrollView)
ON_WM_CONTEXTMENU()
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_TIMER()
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_HELPINFO()
ON_MESSAGE(WM_PRINTCLIENT, &CImageView::OnPrintClient)
ON_MESSAGE(WM_HELPHITTEST, &CImageView::OnHelpHitTest)
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_MOUSEMOVE()
ON_WM_SETCURSOR()
ON_WM_KEYDOWN()
ON_WM_KEYUP()
ON_IMAGE_COMMANDS(ID_IVC_ZONE_DRW_IGNORE, ID_IVC_ZONE_DRW_RIGHTVERTICALTEXT, Drw)
ON_IMAGE_COMMAND(ID_IVC_ZONE_REMOVE, ZoneDelete)
ON_IMAGE_COMMAND(ID_IVC_PAGE_READY, PageReady)
ON_IMAGE_COMMAND(ID_IVC_DOCUMENT_READY, DocReady)
ON_IMAGE_COMMAND(ID_EDIT_UNDO, EditUndo)
ON_IMAGE_COMMAND(ID_IVC_UNDO, EditUndo)
ON_IMAGE_COMMAND(ID_EDIT_REDO, EditRedo)
ON_IMAGE_COMMAND(ID_IVC_REDO, EditRedo)
ON_IMAGE_COMMAND(ID_IVC_PROCESS_CMDS, ProcessCommands)
ON_IMAGE_COMMAND(ID_IVC_COLLECT_CMDS, CollectCommands)
ON_IMAGE_COMMAND(ID_IVC_PRINT, FilePrint)
ON_IMAGE_COMMAND(ID_FILE_PRINT, FilePrint)
ON_COMMAND(ID_IVC_PRINT_RANGE, &CImageView::OnFilePrintRange)
ON_UPDATE_COMMAND_UI(ID_IVC_PRINT_RANGE, &CImageView::OnUpdateFilePrint)
ON_IMAGE_COMMAND(ID_IVC_TOGGLE_OVERVIEW, Overview)
ON_IMAGE_COMMANDS(ID_IVC_GOTO_FIRST_PAGE, ID_IVC_GOTO_NEXT_PAGE, Goto)
ON_IMAGE_COMMANDS(ID_IVC_ZOOM_25, ID_IVC_FIT_WINDOW, Zoom)
ON_IMAGE_COMMANDS(ID_IVC_ZOOMIN, ID_IVC_ZOOMOUT, ZoomInOut)
ON_IMAGE_COMMANDS(ID_IVC_ROTATE_RIGHT, ID_IVC_ROTATE_LEFT_FLIP, Rotate)
ON_IMAGE_COMMAND(ID_IVC_ZONE_REMOVE_ALL, ZoneDeleteAll)
ON_IMAGE_COMMAND(ID_IVC_ZONE_SELECT_ALL, ZoneSelAll)
ON_IMAGE_COMMANDS(ID_IVC_ZONE_FILTER_DEFAULT, ID_IVC_ZONE_FILTER_NUM, ZoneCnt)
ON_IMAGE_COMMANDS(ID_IVC_RECMODULE_AUTO, ID_IVC_RECMODULE_OTHER_B, RecModule)
ON_IMAGE_COMMANDS(ID_IVC_ZONE_FILLMETH_DEFAULT, ID_IVC_ZONE_FILLMETH_NOOCR, FillingMethod)
ON_IMAGE_COMMANDS(ID_IVC_ZONE_CHG_PROCESS, ID_IVC_ZONE_CHG_RIGHTVERTICALTEXT, ZoneType)
ON_IMAGE_COMMANDS(ID_IVC_TABLE_GRID_NONE, ID_IVC_TABLE_GRID_DOUBLE, TGrid)
ON_IMAGE_COMMANDS(ID_IVC_TABLE_BORDER_NONE, ID_IVC_TABLE_BORDER_DOUBLE, TBorder)
ON_IMAGE_COMMANDS(ID_IVC_SPB, ID_IVC_SIB, FAZ)
ON_IMAGE_COMMANDS(ID_IVC_TABLE_SET, ID_IVC_TABLE_MOVELINE, Tbl)
ON_IMAGE_COMMAND(ID_IVC_PREPROCESS, ImagePreprocess)
END_MESSAGE_MAP()

// ---- life -------------------------------------------------------------------------------------------------

CImageView::CImageView()
    : CDocumentView({"ImageView", traceChannel}, m_eventTable, {WM_IVC_ENTERMODAL, WM_IVC_LEAVEMODAL}) {
    TRACE_SCOPE("CImageView.CImageView");
    // CScrollView needs a mapping mode before it can paint, so it gets one here with an empty
    // size. The qualified name picks the base's function, because this class hides it with a
    // SetScrollSizes of its own.
    CScrollView::SetScrollSizes(MM_TEXT, CSize());
}

CImageView::~CImageView() {
    // The page is let go before the document that it belongs to.
    m_render.ResetRenderParams();
    m_pPage.Release();
    m_pQvIDocument.Release();
    TRACE_MESSAGE(Info, "CImageView.~CImageView Return ", 0);
}

BOOL CImageView::Create(LPCWSTR, LPCWSTR windowName, DWORD style, const RECT& rect, CWnd* parent, UINT id,
                        CCreateContext* context) {
    TRACE_MESSAGE(Detail, "ImageView.Create.");
    // The class name passed by the caller is ignored. Without CS_DBLCLKS the window would get no
    // double clicks, and the two redraw styles repaint all of it when its size changes. The brush
    // is a stock object, so nobody has to delete it.
    const LPCWSTR ownClass =
        AfxRegisterWndClass(CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW, ::LoadCursorW(nullptr, IDC_ARROW),
                            HBRUSH(::GetStockObject(GRAY_BRUSH)));
    return CScrollView::Create(ownClass, windowName, style, rect, parent, id, context);
}

// ---- what is shown ----------------------------------------------------------------------------------------

void CImageView::RegisterEvents() { RegisterEventHandler("EHN_ImageView_%p", "ImageView.RegisterEvents"); }

void CImageView::ReleaseEvents() { ReleaseEventHandler("ImageView.RegisterEvents"); }

void CImageView::SetHollowmere(HM::IP<HM::IHollowmere> pHollowmere) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    pHollowmere.query();
    TRACE_SCOPE("ImageView.SetHollowmere", "pHollowmere = 0x%x", pHollowmere.get());
    const CLifeGuard guard(this);
    if (m_nMode == TOOL_REORDER)
        FinishZoneOrder(); // while the page is still there
    // The old handler is released while m_pHollowmere still holds the old root, and the new one is
    // registered only after the new root is in place. Keep this order when adding steps.
    ReleaseEvents();
    m_pQvIDocument.Release();
    m_pWFStep.Release();
    m_pHollowmere = std::move(pHollowmere);
    RegisterEvents();
    // Emptying the view first means that both early returns below leave it blank instead of
    // showing a page of the previous document.
    ShowPage({}, -1);
    // Detaching ends here, since an empty handle has no document to take.
    if (!m_pHollowmere) {
        m_render.ExitImgRendering();
        TRACE_MESSAGE(Error, "ImageView.SetHollowmere: HM::IHollowmere object is empty!");
        trace.LogReturn(E_FAIL);
        return;
    }

    // m_pQvIDocument was released above and is used without a check below, so going on after a
    // failure would call through an empty handle.
    if (FAILED(TakeDocumentOfRoot())) {
        TRACE_MESSAGE(Error, "ImageView.SetHollowmere: failed!");
        trace.LogReturn(E_FAIL);
        return;
    }
    LONG active = 0;
    m_pQvIDocument->GetActivePageNum(&active);
    // The page and its number must belong together: ShowPage keeps the handle for the zones but
    // gives the renderer the document and the number.
    ShowPage(CSmrtPage(m_pQvIDocument, active).GetPage(), active);
    trace.LogReturn(S_OK);
}

// Pages keep the selection of their zones. Of several selected ones nobody knows which was active.
static HM::IP<HM::IZone> FindSelectedZone(const HM::IP<HM::IPage>& page) {
    // All selected zones are collected, because a second one changes the answer: one selected zone
    // is returned, while none or two give an empty handle. A zone whose state can't be read counts
    // as not selected.
    std::vector<HM::IP<HM::IZone>> selected;
    ForEachZone(GetUserZones(page), [&](const HM::IP<HM::IZone>& zone) {
        LONG state = 0;
        if (zone && SUCCEEDED(zone->GetState(&state)) && (state & HM::ZS_SELECTED))
            selected.push_back(zone);
        return true;
    });
    return selected.size() == 1 ? selected[0] : HM::IP<HM::IZone>();
}

// Restores the page's last zoom and scroll position. A page that is shown for the first time has the current
// zoom, and begins at its top. An empty handle shows nothing.
void CImageView::ShowPage(HM::IP<HM::IPage> page, int nIndex) {
    m_render.ResetRenderParams();
    // This comes before RestoreRenderParams, which can then replace the zeros with the position
    // kept for the page.
    for (const int bar : {SB_HORZ, SB_VERT})
        SetScrollPos(bar, 0);
    m_rcHighlight.SetRectEmpty();
    m_ptEditorCaret = CPoint();
    m_rcEditor.SetRectEmpty();
    m_vecZoneOrder.clear(); // like all zones that are known here, they belong to the previous page
    m_render.SetRecommendedZone({});
    m_ptDblClick.reset();
    m_pPage = std::move(page);
    // It reads the zones of m_pPage, so it has to follow the assignment; earlier it would find a
    // zone of the page that is going away.
    m_pActiveZone = FindSelectedZone(m_pPage);
    // The overview gets an empty page too, so that it doesn't keep the old image.
    if (m_pOverview)
        m_pOverview->SetImage(m_pPage);
    if (m_pPage) {
        // The renderer needs the image first, then the page's own zoom; only with both known can
        // UpdateScaling work out the scaled size and the scroll bars.
        m_render.InitImgRendering(m_pQvIDocument, nIndex);
        m_render.RestoreRenderParams(this, m_pPage);
        UpdateScaling();
        m_bFreshPage = TRUE;
    } else {
        // An empty size leaves nothing to scroll.
        SetScrollSizes(MM_TEXT, CSize());
    }
    InvalidateView();
}

// The image has changed; the zoom stays.
void CImageView::ReloadImage(int nIndex) {
    // The factor is read before the renderer is initialised again and put back afterwards, so the
    // result doesn't depend on what initialising does to it. UpdateScaling follows because the
    // same factor can give another size, for example when a portrait image has become a landscape
    // one. Unlike ShowPage, this keeps the active zone, the highlight and the marks of the editor.
    const int factor = m_render.GetScaleFactor();
    m_render.InitImgRendering(m_pQvIDocument, nIndex);
    m_render.SetScaleFactor(factor);
    UpdateScaling();
}

// ---- switches ---------------------------------------------------------------------------------------------

void CImageView::EnableChange(BOOL bEnable) {
    TRACE_MESSAGE(Detail, "ImageView.EnableChange: <bEnable = ", bEnable, ">");
    m_bEnableChange = bEnable;
    // These two tools work on zones that exist already, so they end with the permission to change
    // zones; a drawing tool such as TOOL_TEXT stays chosen, as it depends on EnableCreate. An
    // order clicked so far is dropped and not given to the page. Allowing changes again doesn't
    // bring the tool back.
    if (!bEnable && (m_nMode == TOOL_GRID || m_nMode == TOOL_REORDER)) {
        m_vecZoneOrder.clear();
        // The renderer has its own flag for the reading order, which must be cleared together with
        // m_nMode.
        m_render.m_bReorderMode = FALSE;
        m_nMode = TOOL_SELECT;
        InvalidateView();
    }
}

void CImageView::EnableCreate(BOOL bEnable) {
    TRACE_MESSAGE(Detail, "ImageView.EnableCreate: <bEnable = ", bEnable, ">");
    m_bEnableCreate = bEnable;
    // Only the modes 0 (TOOL_PROCESS) to 9 (TOOL_FORM) fall back to selecting; TOOL_GRID, which is
    // 10, stays.
    if (!bEnable && IsDrawingTool(m_nMode))
        m_nMode = TOOL_SELECT;
}

void CImageView::EnableProgress(BOOL bEnable) {
    TRACE_MESSAGE(Detail, "ImageView.EnableProgress: <bEnable = ", bEnable, ">");
    m_bProgressVisible = bEnable;
}

void CImageView::ReloadTexts() {
    // The pointer is null until the overview exists, and CMiniImageFrame clears it at its end.
    if (m_pOverview)
        m_pOverview->LoadTexts();
}

void CImageView::EnableOverview(BOOL bEnable) {
    TRACE_MESSAGE(Detail, "ImageView.EnableOverview: <bEnable = ", bEnable, ">");
    if (m_pOverview)
        m_pOverview->SetVisible(bEnable);
    // The wish is stored even when there is no overview yet, so IsOverviewEnabled reports what was
    // last asked for and not whether a window is on the screen.
    m_bOverviewVisible = bEnable;
    UpdateCommandStates();
}
