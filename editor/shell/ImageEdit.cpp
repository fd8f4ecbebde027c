/*
 * Writes a picture's part of the page image to a bitmap file, starts a program on it and merges
 * what is saved there into the page. DoImageEditing has to come first, since it fills in the
 * shape, the file and the copy of the page image that the later calls use. Each Look polls the
 * program and the file, and hands a new version to LoadImage, which compares the file, the present
 * page and that copy before it writes any pixel. End takes nothing in; it only reports a version
 * that Look has not taken.
 */
#include "editor/shell/ImageEdit.h"

#include "editor/shell/AreaOptions.h"
#include "editor/shell/EditWithDlg.h"
#include "editor/shell/EditorView.h"
#include "editor/shell/EditorViewIds.h"
#include "platform/dialogs/Shell.h"
#include "platform/mfc/App.h"
#include "toolkit/kernel/ImageFiles.h"

#include <algorithm>
#include <cstring>

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

constexpr int SID = 0;

// Kernel calls return 0 for success. The result is logged and turned into a bool here, so that
// calls can be chained in a condition that stops at the first failure.
bool Succeeded(int nResult, const char* step, const char* function) {
    if (nResult != 0)
        TRACE_MESSAGE(Error, "ImageEdit.", step, ": function ", function, " failed! KRNERR = ", nResult);
    return nResult == 0;
}

// A part of a page's image.
class CArea {
public:
    // After a failed read m_pPixels is null, which makes PutInto and the comparison false. An area
    // that can't be read thus never counts as equal.
    CArea(HPAGE hPage, const RECT& rect) {
        if (krnGetImgArea(SID, hPage, II_PAGE, rect, nullptr, &m_info, m_pPixels) != 0)
            m_pPixels = nullptr;
    }
    ~CArea() { krnFree(m_pPixels); }
    // Each object frees its own buffer; a copy would free the same one twice.
    CArea(const CArea&) = delete;
    CArea& operator=(const CArea&) = delete;

    bool PutInto(HPAGE hPage, const RECT& place) const {
        return m_pPixels && krnPutImgArea(SID, &m_info, m_pPixels, hPage, place.left, place.top, 0) == 0;
    }
    // Row length and height are compared before the bytes, so memcmp never reads past the smaller
    // buffer: 120 bytes by 30 rows compares 3600 bytes.
    bool operator==(const CArea& other) const {
        return m_pPixels && other.m_pPixels && m_info.format == other.m_info.format &&
               m_info.rowBytes == other.m_info.rowBytes && m_info.height == other.m_info.height &&
               std::memcmp(m_pPixels, other.m_pPixels, size_t(m_info.rowBytes) * size_t(m_info.height)) == 0;
    }

private:
    IMGINFO m_info{};
    BYTE* m_pPixels = nullptr;
};

std::span<const RECT> RectsOf(const LLEShape& shape) {
    return {shape.GetRectArray(), size_t(shape.GetRectCount())};
}

// Returns whether any rectangle was copied. What lies outside the shape stays as it is.
bool CopyShape(HPAGE hPicture, const LLEShape& shape, HPAGE hPage) {
    const CAreaOptions options(SID);
    bool bCopied = false;
    // The file's image begins at the shape's top left corner. With that corner at (200,100), a
    // rectangle (200,120)-(260,150) is read from (0,20)-(60,50) and put at (200,120).
    for (const RECT& rect : RectsOf(shape))
        bCopied |= CArea(hPicture, CRect(rect) - CPoint(shape.GetTopLeft())).PutInto(hPage, rect);
    return bCopied;
}

// Whether the page shows the same there as another one, whose image begins at `origin`.
bool ShowsSame(HPAGE hPage, const LLEShape& shape, HPAGE hOther, CPoint origin) {
    const CAreaOptions options(SID);
    return std::ranges::all_of(RectsOf(shape), [&](const RECT& rect) {
        return CArea(hPage, rect) == CArea(hOther, CRect(rect) - origin);
    });
}

// An empty result means failure, and hPage may not be used then. Callers hold the returned pointer
// for as long as they work with hPage.
HM::IP<HM::IEngPage> PixelsOf(HM::IPage& page, HPAGE& hPage) {
    HM::IP<HM::IImage> image;
    HM::IP<HM::IEngPage> pixels;
    if (FAILED(page.GetImage(HM::IMG_PAGE, image.Out())) || FAILED(image->GetHPAGE(pixels.Out())) ||
        FAILED(pixels->GetHPAGE(&hPage)))
        return {};
    return pixels;
}

} // namespace

CImageEdit::CImageEdit(CEditorView* pEditorView, HM::IP<HM::IPage> pIPage, const CString& strImageEditor)
    : m_pEditorView(pEditorView), m_pIPage(pIPage),
      m_strImageEditor(CEditWithDlg::CompleteAppPath(strImageEditor)) {
    TRACE_CHECK(pEditorView != NULL);
    TRACE_CHECK(!pIPage.empty());
}

void CImageEdit::Tell(UINT nTextID) {
    m_pEditorView->ShowEditorMessage(
        nTextID, nTextID == IDS_PICTURE_MISMATCH ? MB_ICONEXCLAMATION : MB_ICONERROR, m_file.GetPath());
}

BOOL CImageEdit::DoImageEditing(const LLEObject& picture, const LLEShape& shape) {
    TRACE_SCOPE("ImageEdit.DoImageEditing");
    m_picture = picture;
    m_shape = shape;
    HPAGE hPage = nullptr;
    const auto pixels = PixelsOf(*m_pIPage.get(), hPage);
    if (!pixels || m_file.GetFolder().IsEmpty() || !SaveImage(hPage)) {
        Tell(IDS_PICTURE_NOTSAVED);
        return trace.LogReturn(FALSE);
    }
    // Taken before the program starts: LoadImage needs the page as it was when the picture went
    // out, to notice changes made to it meanwhile.
    m_pageImage = CPage(hPage).GetImage(II_PAGE);
    m_file.SetKnown();
    if (!ExecuteImageEditor()) {
        Tell(IDS_PICTURE_NOEDITOR);
        return trace.LogReturn(FALSE);
    }
    return trace.LogReturn(TRUE);
}

// A rectangular shape is saved straight from the page. An irregular one is first cut out with
// white around it, in the page's own pixel format, because LoadImage refuses a file in another
// format.
bool CImageEdit::SaveImage(HPAGE hPage) {
    const LPCWSTR pszFile = m_file.GetPath();
    if (!m_shape.IsIrregular())
        return Succeeded(krnSaveImgAreaF(SID, pszFile, FF_BMP, hPage, II_PAGE, m_shape.bound, 0), "SaveImage",
                         "krnSaveImgAreaF");
    IMGINFO info{};
    CImage region;
    if (!Succeeded(krnGetImgInfo(SID, hPage, II_PAGE, &info), "SaveImage", "krnGetImgInfo") ||
        !Succeeded(ImgTransformRegion(CPage(hPage).GetImage(II_PAGE), m_shape.GetRectArray(),
                                      m_shape.GetRectCount(), nullptr, info.format, REGION_WHITE_OUTSIDE,
                                      region),
                   "SaveImage", "ImgTransformRegion"))
        return false;
    // krnSaveImgF takes a page, not an image, so a temporary page carries the region.
    CPage carrier;
    carrier.Attach(region, II_PAGE);
    return Succeeded(krnSaveImgF(SID, pszFile, FF_BMP, carrier, II_PAGE, 0), "SaveImage", "krnSaveImgF");
}

bool CImageEdit::ExecuteImageEditor() {
    // The quotes keep a path with spaces, such as C:\My Files\a.bmp, together as one argument. The
    // string has to outlive both attempts, as lpParameters points into it.
    const CString strArgument = u"\"" + m_file.GetPath() + u"\"";
    SHELLEXECUTEINFO request{};
    request.cbSize = sizeof request;
    // The first flag makes the shell return the process handle that Look waits on. The second
    // suppresses the shell's own error box, since DoImageEditing reports the failure itself.
    request.fMask = SEE_MASK_NOCLOSEPROCESS | SEE_MASK_FLAG_NO_UI;
    request.hwnd = AfxGetMainWnd() ? AfxGetMainWnd()->m_hWnd : nullptr;
    request.lpFile = m_strImageEditor.IsEmpty() ? m_file.GetPath() : m_strImageEditor;
    request.lpParameters = m_strImageEditor.IsEmpty() ? nullptr : LPCWSTR(strArgument);
    request.lpDirectory = m_file.GetFolder();
    request.nShow = SW_SHOWNORMAL;
    // A start counts only if it yields a process handle. "open" is tried only after "edit" has
    // failed.
    const auto start = [&](LPCWSTR pszVerb) {
        request.lpVerb = pszVerb;
        return ShellExecuteEx(&request) && request.hProcess;
    };
    if (!start(u"edit") && !start(u"open")) {
        TRACE_MESSAGE(Error, "ImageEdit.ExecuteImageEditor: function ::ShellExecuteEx failed!");
        return false;
    }
    m_hProgram = request.hProcess;
    if (request.hwnd)
        ::ShowWindow(request.hwnd, SW_MINIMIZE);
    return true;
}

// Both callers check m_hProgram first. It is cleared as it is closed, so that End doesn't close
// again what Look has closed.
void CImageEdit::RestoreMainWindow() {
    CloseHandle(std::exchange(m_hProgram, nullptr));
    if (CWnd* const pMainWnd = AfxGetMainWnd())
        pMainWnd->ShowWindow(SW_RESTORE);
}

void CImageEdit::Look() {
    // A timeout of 0 asks without waiting. The file is still checked after the program has ended,
    // as another instance may be saving to it.
    if (m_hProgram && WaitForSingleObject(m_hProgram, 0) != WAIT_TIMEOUT)
        RestoreMainWindow();
    if (!m_file.TakeNewVersion())
        return;
    // Set before loading, and withdrawn by LoadImage only when the page has the changes or there
    // were none. Every failure thus leaves the person's work in the file.
    m_file.Keep(true);
    if (const UINT nFailure = LoadImage())
        Tell(nFailure);
}

UINT CImageEdit::LoadImage() {
    HIMGFILE hFile = nullptr;
    HPAGE hEdited = nullptr, hPage = nullptr;
    krnOpenImgFile(m_file.GetPath(), hFile, IMGFILE_READ, FF_ANY);
    const int nResult = krnLoadImg(SID, hFile, hEdited, 0);
    krnCloseImgFile(hFile);
    if (!Succeeded(nResult, "LoadImage", "krnLoadImg"))
        return IDS_PICTURE_NOTLOADED;
    // Frees the loaded page on each of the returns below.
    const std::unique_ptr<HPAGE__, int (*)(HPAGE)> edited(hEdited, krnFreePage);

    const auto pixels = PixelsOf(*m_pIPage.get(), hPage);
    IMGINFO page{}, info{};
    if (!pixels || !Succeeded(krnGetImgInfo(SID, hPage, II_PAGE, &page), "LoadImage", "krnGetImgInfo") ||
        !Succeeded(krnGetImgInfo(SID, hEdited, II_PAGE, &info), "LoadImage", "krnGetImgInfo"))
        return IDS_PICTURE_NOTLOADED;
    // The pixels go back without scaling or conversion. A picture of 300 by 200 that was cropped
    // to 300 by 180 is therefore refused.
    if (info.format != page.format || CSize(info.width, info.height) != CRect(m_shape.bound).Size())
        return IDS_PICTURE_MISMATCH;
    // Only the shape's rectangles are compared, so paint in the white around an irregular shape
    // counts as no change.
    if (ShowsSame(hPage, m_shape, hEdited, m_shape.GetTopLeft())) { // saved without a change
        m_file.Keep(false);
        return 0;
    }

    // What the page has got there since, such as a redaction, must not be taken back.
    CPage former;
    // This copy is of the whole page, so its origin is (0,0) and the rectangles need no shift.
    former.Attach(m_pageImage, II_PAGE);
    if (!ShowsSame(hPage, m_shape, former, {}) || !CopyShape(hEdited, m_shape, hPage))
        return IDS_PICTURE_NOTLOADED;
    if (const HRESULT result = m_pIPage->SetHPAGE(pixels.get()); result != S_OK) {
        TRACE_MESSAGE(Error,
                      "ImageEdit.DoImageEditing: function HM::IPage::SetHPAGE failed! HRESULT = ", result);
        return IDS_PICTURE_NOTLOADED;
    }
    m_file.Keep(false);
    // The next save is compared with the page as it is now. With the old copy, the page's new
    // pixels would look like a foreign change and a second save would be refused.
    m_pageImage = CPage(hPage).GetImage(II_PAGE);
    m_pEditorView->TakeEditedPicture(m_pIPage, m_picture);
    return 0;
}

bool CImageEdit::IsPageGone() const { return CSmrtPage(m_pIPage).GetIndex() < 0; }

void CImageEdit::End() {
    if (m_hProgram)
        RestoreMainWindow();
    if (!m_file.HasNewVersion())
        return;
    m_file.Keep(true);
    Tell(IDS_PICTURE_NOTLOADED);
}
