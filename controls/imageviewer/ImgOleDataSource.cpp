/*
 * Offers a view's page to OLE as delayed data: the constructor announces four formats, and no text
 * is exported until OLE calls OnRenderGlobalData for one of them. That call looks up the format,
 * finds the view from its window handle, has it recognise the page if needed and export it to a
 * temporary file, then copies the bytes into global memory. The view does both jobs in answer to
 * synchronous messages, during which its window may go, so m_hWnd is tested after each. A nested
 * COM object tells callers which process the data lives in.
 */
#include "controls/imageviewer/ImgOleDataSource.h"

#include "controls/imageviewer/ImageView.h"
#include "frame/control/Platform.h"
#include "frame/control/RegisteredNames.h"
#include "frame/control/TraceScope.h"
#include "frame/pages/SmrtPage.h"
#include "platform/mfc/App.h"
#include "toolkit/framework/StepNames.h"

#include <array>
#include <cstring>

namespace {

constexpr LogChannel traceChannel = LogChannel::ImageViewer;

struct CTextFormat {
    CLIPFORMAT format;
    LPCWSTR converter;
    LONG level;
    size_t closing; // bytes of the zero behind the text
};
// In the order in which they are offered.
std::array<CTextFormat, 4> GetTextFormats() {
    return {{{CF_TEXT, HM::CONVERTER_TEXT, 1, sizeof(char)},
             {CLIPFORMAT(CF_CSV), HM::CONVERTER_CSV, 1, 0},
             {CF_UNICODETEXT, HM::CONVERTER_UNICODE, 1, sizeof(WCHAR)},
             {CLIPFORMAT(CF_RTF), HM::CONVERTER_RTF, 2, 0}}};
}

// An empty file with a unique name, deleted by the destructor.
class CTemporaryFile {
public:
    CTemporaryFile() {
        WCHAR folder[MAX_PATH], path[MAX_PATH];
        const DWORD length = GetTempPath(MAX_PATH, folder);
        // When the folder does not fit, GetTempPath returns the length it needs, so MAX_PATH or
        // more means that the buffer holds no path. Given 0, GetTempFileName also creates the
        // file.
        if (length > 0 && length < MAX_PATH && GetTempFileName(folder, u"tmp", 0, path))
            m_strPath = path;
    }
    ~CTemporaryFile() {
        if (!m_strPath.IsEmpty())
            DeleteFile(m_strPath);
    }
    CTemporaryFile(const CTemporaryFile&) = delete;
    CTemporaryFile& operator=(const CTemporaryFile&) = delete;

    const CString& GetPath() const { return m_strPath; } // empty when there is none

private:
    CString m_strPath;
};

// Uses the caller's block if there is one and it is large enough.
BOOL CopyToMemory(const std::vector<std::byte>& text, size_t closing, HGLOBAL* phMemory) {
    const size_t size = text.size() + closing;
    // A block allocated here is freed here on failure, while the caller's is left alone. Three
    // characters as CF_TEXT need 3 + 1 = 4 bytes, so a caller's block of 3 is refused.
    const HGLOBAL own = *phMemory ? nullptr : GlobalAlloc(GHND, size);
    const HGLOBAL memory = own ? own : *phMemory;
    auto* bytes = GlobalSize(memory) >= size ? static_cast<std::byte*>(GlobalLock(memory)) : nullptr;
    if (!bytes) {
        GlobalFree(own);
        return FALSE;
    }
    std::ranges::copy(text, bytes);
    std::memset(bytes + text.size(), 0, closing);
    GlobalUnlock(memory);
    *phMemory = memory;
    return TRUE;
}

// Asks the control to recognise the page where there is no text yet.
bool HasText(CImageView& view, const HM::IP<HM::IPage>& page, LONG index) {
    HM::IP<HM::IZoneEditor> editor;
    if (!page || FAILED(page->GetZoneEditor(editor.Out())))
        return false;
    // Comparing low words leaves severity and facility aside. SendMessage returns once the view
    // has handled the request, and 0 counts as success.
    const HRESULT result = editor->Check(0);
    return LOWORD(result) == LOWORD(HM::HM_E_PAGENOTRECOGNISED)
               ? view.SendMessage(WM_IVC_EXECUTERECOGNIZE, WPARAM(index)) == 0
               : SUCCEEDED(result);
}

} // namespace

CImgOleDataSource::CImgOleDataSource(CImageView* pView) : m_hWndView(pView->GetSafeHwnd()) {
    TRACE_SCOPE("CImgOleDataSource.CImgOleDataSource", "pView = 0x%x", pView);
    for (const CTextFormat& format : GetTextFormats())
        DelayRenderData(format.format);
}

CImageView* CImgOleDataSource::GetView() const {
    // FromHandlePermanent makes no temporary wrapper for a handle that MFC doesn't know, so a
    // destroyed window gives null, and so does a window of another class.
    return DYNAMIC_DOWNCAST(CImageView, CWnd::FromHandlePermanent(m_hWndView));
}

BOOL CImgOleDataSource::OnRenderGlobalData(FORMATETC* pFormat, HGLOBAL* phMemory) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_SCOPE("ImgOleDataSource.OnRenderGlobalData", "cfFormat = %i", int(pFormat->cfFormat));
    const auto formats = GetTextFormats();
    const auto* format = std::ranges::find(formats, pFormat->cfFormat, &CTextFormat::format);
    CImageView* view = GetView();
    if (format == formats.end() || !view)
        return trace.LogReturn(FALSE);

    const CLifeGuard guard(view);
    const HM::IP<HM::IPage> page = view->GetActivePage();
    const LONG index = CSmrtPage(page).GetIndex();
    if (!HasText(*view, page, index) || !view->m_hWnd) {
        TRACE_MESSAGE(Error, "ImgOleDataSource.OnRenderGlobalData: the page has no text!");
        return trace.LogReturn(FALSE);
    }
    // Lives until the function returns, so the file is still there for readFile and goes on
    // failure too.
    const CTemporaryFile file;
    CExportRequest request{format->converter, file.GetPath(), format->level, index};
    if (file.GetPath().IsEmpty() ||
        view->SendMessage(WM_IVC_EXECUTEEXPORT, reinterpret_cast<WPARAM>(&request)) || !view->m_hWnd) {
        TRACE_MESSAGE(Error, "ImgOleDataSource.OnRenderGlobalData: export failed!");
        return trace.LogReturn(FALSE);
    }
    const auto text = ground::readFile(file.GetPath().GetString());
    return trace.LogReturn(text && CopyToMemory(*text, format->closing, phMemory));
}

// ---- which process the data comes from --------------------------------------------------------------------

IUnknown* CImgOleDataSource::GetInterfaceHook(const void* piid) {
    // MFC asks this hook before its interface map; null sends it on to the map.
    return *static_cast<const IID*>(piid) == IID_IVisualDataObject ? &m_visualDataObject : nullptr;
}

HRESULT CImgOleDataSource::XVisualDataObject::QueryInterface(REFIID iid, void** object) {
    return m_data.GetInterface()->QueryInterface(iid, object);
}

// A call from another process runs in the one that owns the data, so the receiver learns the
// source's ID and not its own.
HRESULT CImgOleDataSource::XVisualDataObject::GetCurrentProcessId(LONG* Id) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    if (!Id)
        return E_POINTER;
    *Id = LONG(::GetCurrentProcessId());
    return S_OK;
}
