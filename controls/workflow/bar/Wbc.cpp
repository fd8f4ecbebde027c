// The object, its properties and its windows.
#include "controls/workflow/bar/Wbc.h"

#include "frame/control/LumericModule.h"
#include "platform/dialogs/MessageBox.h"

#include <algorithm>
#include <tuple>

// Builds the bar, loads its stored properties, and creates and tears down its windows.
// FinalConstruct loads the pictures and notes the thread; OnCreate then makes the result dialog,
// the child windows and the tooltips, and runs a detach that fills the boxes. Children are
// subclassed into the numbered message maps of CWbc, so their messages come back to this object. A
// change of mode detaches the document and attaches it again, which rebuilds boxes and view.
constexpr LogChannel traceChannel = LogChannel::WorkflowBar;

namespace {

constexpr LONG narrowestStoredButton = 32;

constexpr struct {
    UINT box, bitmap;
    int count;
} boxStrips[] = {{IDC_WORKFLOWBOX, IDB_WBC_WORKFLOWS, 5},
                 {IDC_SOURCEBOX, IDB_WBC_SOURCES, 6},
                 {IDC_PROCESSBOX, IDB_WBC_LAYOUTS, 10},
                 {IDC_TARGETBOX, IDB_WBC_TARGETS, 2}};

// Success is judged by the total at the end, so the list has to be empty beforehand and each
// bitmap has to add one picture: if one of three fails, 2 != 3 gives false.
bool LoadAll(SKIN::CAlphaImageList& images, const std::vector<UINT>& bitmaps) {
    for (const UINT bitmap : bitmaps)
        images.LoadAlpha(_AtlBaseModule.GetResourceInstance(), bitmap);
    return size_t(images.GetImageCount()) == bitmaps.size();
}

// A null stream, or one whose Seek leaves the position unwritten, gives 0. Two such calls differ
// by 0, which the caller doesn't take for a short read.
ULONGLONG GetPosition(IStream* pStream) {
    ULARGE_INTEGER position{};
    if (pStream)
        pStream->Seek({}, STREAM_SEEK_CUR, &position);
    return position.QuadPart;
}

} // namespace

CWbc::CWbc() { m_bWindowOnly = true; }

HRESULT CWbc::FinalConstruct() {
    for (const auto& strip : boxStrips)
        if (!GetBox(strip.box).LoadStrip(strip.bitmap, strip.count))
            return E_FAIL;
    if (!LoadAll(m_alButton, {IDB_WBC_STEP1, IDB_WBC_STEP2, IDB_WBC_STEP3}) ||
        !LoadAll(m_alBar, GetBarBitmaps()))
        return E_FAIL;
    m_dwThreadId = GetCurrentThreadId();
    return S_OK;
}

// ---- properties ----

HRESULT CWbc::IPersistStreamInit_Load(IStream* pStream, const ATL_PROPMAP_ENTRY* pMap) {
    TRACE_MESSAGE(Detail, "Wbc.IPersistStreamInit_Load.");
    const auto former = std::tuple(m_bCompact, m_nButtonWidth, m_dlgResult.m_layout);
    ULARGE_INTEGER size{};
    GetSizeMax(&size);
    // When GetSizeMax gives 200 and the position moves by 120, the load counts as failed and the
    // former values come back.
    const ULONGLONG start = GetPosition(pStream);
    HRESULT result = AtlIPersistStreamInit_Load(pStream, pMap, this, GetUnknown());
    // The property map takes a stream that ends early for a whole one. One that can't seek reports no
    // advance.
    if (const ULONGLONG read = GetPosition(pStream) - start;
        SUCCEEDED(result) && read > 0 && read < size.QuadPart)
        result = STG_E_READFAULT;
    if (FAILED(result)) {
        std::tie(m_bCompact, m_nButtonWidth, m_dlgResult.m_layout) = former;
        return result;
    }
    m_nButtonWidth = std::clamp(m_nButtonWidth, narrowestStoredButton, widestBarButton);
    SetDirty(FALSE);
    m_dlgResult.SendMessage(WM_WBC_UPDATERESULTUI);
    if (m_hWnd) {
        SetButtonWidth();
        EnableControls();
        AnnounceSize();
    }
    return result;
}

HRESULT CWbc::put_Mode(WBCMODE eMode) {
    TRACE_SCOPE("Wbc.put_Mode", "eMode = %i", LONG(eMode));
    if (!IsOwnThread())
        return trace.LogReturn(E_ACCESSDENIED);
    if (eMode != WBC_MODE_123 && eMode != WBC_MODE_1_23) {
        TRACE_MESSAGE(Error, "Wbc.put_Mode: eMode parameter is invalid!");
        return trace.LogReturn(E_INVALIDARG);
    }
    if (std::exchange(m_eMode, eMode) == eMode)
        return trace.LogReturn(S_OK);
    SetButtonWidth();
    // Detach releases m_spDocument; this reference keeps the document for the Attach that follows.
    // An engine attached on its own survives both calls, while a borrowed one is released and
    // taken from the document again.
    const CComPtr<IHDocument> document = m_spDocument;
    Detach();
    if (document)
        Attach(document);
    return trace.LogReturn(S_OK);
}

// ---- windows ----

LRESULT CWbc::OnCreate(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    if (!IsOwnThread())
        return -1;
    m_nUILangID = LONG(GetLumericModule().GetUILangID());
    if (!m_dlgResult.Create(m_hWnd) || !CreateChildren())
        return -1;
    CreateToolTip();
    // With nothing attached yet this still runs ShowAttached, which gives the boxes their entries,
    // so it needs the windows from CreateChildren.
    Detach();
    SetButtonWidth();
    return 0;
}

bool CWbc::CreateChildren() {
    constexpr DWORD shown = WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS;
    RECT place{};
    const auto create = [&](auto& child, UINT id, DWORD style) {
        return child.Create(m_hWnd, place, nullptr, style, 0, id);
    };
    const auto hook = [&](HWND hChild, DWORD map) {
        return hChild && m_hooks.emplace_back(this, map).SubclassWindow(hChild);
    };
    m_hooks.clear();
    if (!hook(create(m_pager, IDC_PAGER, shown | WS_CLIPCHILDREN), pagerMap) ||
        !create(m_btnWorkflow, IDC_WORKFLOWBUTTON, shown) || !m_boxWorkflow.Create(m_hWnd, IDC_WORKFLOWBOX) ||
        !hook(create(m_host, IDC_BUTTONHOST, shown | WS_CLIPCHILDREN), hostMap) ||
        !hook(create(m_btnCompact, IDC_COMPACTBUTTON, shown), compactButtonMap))
        return false;
    // Runs over consecutive ids; the box of a button is found by adding boxIdOffset. The window
    // texts are letters in that order: the workflow button gets "a", the id after it "b".
    for (UINT id = IDC_WORKFLOWBUTTON; id <= IDC_TARGETBUTTON; ++id) {
        const CItemBox& box = GetBox(id + boxIdOffset);
        GetButton(id).SetWindowText(CString(WCHAR(u'a' + id - IDC_WORKFLOWBUTTON)));
        if (!hook(GetButton(id), itemButtonMap) || !hook(box, boxMap) || !hook(box.GetCombo(), comboMap))
            return false;
    }
    return true;
}

void CWbc::CreateToolTip() {
    if (!m_wndToolTip.Create(TOOLTIPS_CLASSW, nullptr, nullptr, nullptr, WS_POPUP | TTS_ALWAYSTIP))
        return;
    m_wndToolTip.SetWindowPos(HWND_TOPMOST, 0, 0, 0, 0,
                              SWP_NOMOVE | SWP_NOSIZE | SWP_NOREDRAW | SWP_NOACTIVATE);
    // Button ids and box ids form one run here, so an id put between them would be passed to
    // GetBox. The tool of a box is its combo box, whose window receives the mouse.
    for (UINT id = IDC_WORKFLOWBUTTON; id <= IDC_TARGETBOX; ++id) {
        const HWND hTool = id <= IDC_TARGETBUTTON ? GetButton(id).m_hWnd : GetBox(id).GetCombo().m_hWnd;
        TOOLINFO tool{.cbSize = sizeof tool,
                      .uFlags = TTF_IDISHWND | TTF_SUBCLASS,
                      .hwnd = m_hWnd,
                      .uId = reinterpret_cast<UINT_PTR>(hTool),
                      .lpszText = LPSTR_TEXTCALLBACK,
                      .lParam = reinterpret_cast<LPARAM>(hTool)};
        m_wndToolTip.SendMessage(TTM_ADDTOOLW, 0, reinterpret_cast<LPARAM>(&tool));
    }
}

LRESULT CWbc::OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wbc.OnDestroy.");
    TearDown();
    return 0;
}

HRESULT CWbc::IOleInPlaceObject_InPlaceDeactivate() {
    TearDown();
    return CComControlBase::InPlaceDeactivate();
}

// Runs twice when a deactivation also destroys the window, so the steps have to tolerate a second
// pass. The tooltip was created without an owner, so Windows doesn't destroy it along with the
// bar. DetachEngine works by a message to the bar's window and has to come before that window is
// gone.
void CWbc::TearDown() {
    if (m_dlgResult.IsWindow())
        m_dlgResult.DestroyWindow();
    if (m_wndToolTip)
        m_wndToolTip.DestroyWindow();
    DetachEngine();
}

// ---- modal states ----

bool CWbc::RunModal(Refusal refusal, const std::function<void()>& show) {
    VARIANT_BOOL cancel = VARIANT_FALSE;
    Fire_EnterModal(&cancel);
    if (refusal == Refusal::AnyValue ? cancel != VARIANT_FALSE : cancel == VARIANT_TRUE)
        return false;
    show();
    Fire_LeaveModal();
    return true;
}

int CWbc::ShowMessage(Refusal refusal, LPCWSTR text, LPCWSTR caption, UINT style) {
    int answer = IDCANCEL;
    RunModal(refusal, [&] {
        // Without a window of its own the bar takes the site's window as owner; without a site
        // either, the message box has no owner.
        HWND hOwner = m_hWnd;
        if (!hOwner && m_spInPlaceSite)
            m_spInPlaceSite->GetWindow(&hOwner);
        answer = MessageBoxW(hOwner, text, caption, style);
    });
    return answer;
}
