#include "editor/shell/ImageEdit.h"

#include "editor/shell/AreaOptions.h"
#include "editor/shell/EditWithDlg.h"
#include "editor/shell/EditorView.h"
#include "editor/shell/EditorViewIds.h"
#include "editor/shell/MainWindowLock.h"
#include "platform/dialogs/Shell.h"
#include "platform/user/Hook.h"
#include "toolkit/kernel/ImageFiles.h"

#include <filesystem>
#include <random>

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

constexpr int SID = 0;
constexpr DWORD POLL_MILLISECONDS = 50;
constexpr int POLLS_PER_SECOND = 1000 / POLL_MILLISECONDS;

// A new folder for temporary files that only this user can enter. It goes with what it holds, unless kept.
class CPrivateFolder {
public:
    CPrivateFolder() {
        WCHAR szTemp[MAX_PATH] = {};
        GetTempPath(MAX_PATH, szTemp);
        m_strPath.Format(u"%spicture-%08x/", szTemp, std::random_device()());
        std::error_code error;
        m_bMade = std::filesystem::create_directory(GetNativePath(), error);
        if (m_bMade)
            std::filesystem::permissions(GetNativePath(), std::filesystem::perms::owner_all, error);
    }
    ~CPrivateFolder() {
        if (std::error_code error; m_bMade && !m_bKept)
            std::filesystem::remove_all(GetNativePath(), error);
    }
    CPrivateFolder(const CPrivateFolder&) = delete;
    CPrivateFolder& operator=(const CPrivateFolder&) = delete;

    CString m_strPath;
    bool m_bMade = false, m_bKept = false;

private:
    std::string GetNativePath() const { return ground::nativePath(LPCWSTR(m_strPath)); }
};

bool Succeeded(int nResult, const char* step, const char* function) {
    if (nResult != 0)
        TRACE_MESSAGE(Error, "ImageEdit.", step, ": function ", function, " failed! KRNERR = ", nResult);
    return nResult == 0;
}

// Returns whether any rectangle was copied. What lies outside the shape stays as it is.
bool CopyShape(HPAGE hFrom, LLEShape& shape, HPAGE hTo) {
    const CAreaOptions options(SID);
    bool bCopied = false;
    for (const RECT& rect : std::span(shape.GetRectArray(), size_t(shape.GetRectCount()))) {
        IMGINFO info{};
        BYTE* pPixels = nullptr;
        if (krnGetImgArea(SID, hFrom, II_PAGE, CRect(rect) - CPoint(shape.GetTopLeft()), nullptr, &info,
                          pPixels) != 0)
            continue;
        bCopied |= krnPutImgArea(SID, &info, pPixels, hTo, rect.left, rect.top, 0) == 0;
        krnFree(pPixels);
    }
    return bCopied;
}

bool IsQuitWaiting() {
    MSG message;
    return PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE) && message.message == WM_QUIT;
}

// The person may go on working, also with the host's shortcuts.
void ServeHost() {
    for (MSG message; !IsQuitWaiting() && PeekMessage(&message, nullptr, 0, 0, PM_REMOVE);)
        if (!CallMsgFilter(&message, MSGF_USER)) {
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
}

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

BOOL CImageEdit::DoImageEditing(LLEShape& shape, const std::function<void()>& show) {
    TRACE_SCOPE("ImageEdit.DoImageEditing");
    CPrivateFolder folder;
    const CString strFile = folder.m_strPath + u"image.bmp";
    const auto fail = [&](UINT nTextID) {
        m_pEditorView->ShowEditorMessage(
            nTextID, nTextID == IDS_PICTURE_MISMATCH ? MB_ICONEXCLAMATION : MB_ICONERROR, strFile);
        return trace.LogReturn(FALSE);
    };
    HPAGE hPage = nullptr;
    auto pixels = PixelsOf(*m_pIPage.get(), hPage);
    if (!pixels || !folder.m_bMade || !SaveImage(strFile, shape, hPage))
        return fail(IDS_PICTURE_NOTSAVED);

    const auto read = [&] { return ground::readFile(LPCWSTR(strFile)); };
    auto taken = read(), seen = taken;
    const auto takeBack = [&]() -> UINT { // 0, or the id of the failure's text
        auto saved = read();
        if (const UINT nFailure = LoadImage(strFile, shape, hPage))
            return nFailure;
        if (const HRESULT result = m_pIPage->SetHPAGE(pixels.get()); result != S_OK) {
            TRACE_MESSAGE(
                Error, "ImageEdit.DoImageEditing: function HM::IPage::SetHPAGE failed! HRESULT = ", result);
            return IDS_PICTURE_NOTLOADED;
        }
        taken = std::move(saved);
        m_pIPage->CommitImage();
        pixels = PixelsOf(*m_pIPage.get(), hPage);
        if (m_pEditorView->m_hWnd)
            m_pEditorView->OnChangePageModifiedFlag(CSmrtPage(m_pIPage).GetIndex(), TRUE);
        return 0;
    };
    bool bSaving = false;
    const auto look = [&] { // a program takes its time to write
        if (auto now = read(); now != seen) {
            seen = std::move(now);
            bSaving = true;
        } else if (std::exchange(bSaving, false) && takeBack() == 0) {
            show();
        }
    };
    const Run run = ExecuteImageEditor(strFile, folder.m_strPath, look);
    if (run == Run::NotStarted)
        return fail(IDS_PICTURE_NOEDITOR);
    if (read() == taken) {
        folder.m_bKept = run == Run::MayGoOn;
        return trace.LogReturn(TRUE);
    }

    folder.m_bKept = true;
    if (!m_pEditorView->m_hWnd || IsQuitWaiting()) // the document has been saved by now
        return trace.LogReturn(FALSE);
    if (const UINT nFailure = takeBack())
        return fail(nFailure);
    folder.m_bKept = false;
    return trace.LogReturn(TRUE);
}

bool CImageEdit::SaveImage(LPCWSTR pszFile, LLEShape& shape, HPAGE hPage) {
    if (!shape.IsIrregular())
        return Succeeded(krnSaveImgAreaF(SID, pszFile, FF_BMP, hPage, II_PAGE, shape.bound, 0), "SaveImage",
                         "krnSaveImgAreaF");
    IMGINFO info{};
    CImage region;
    if (!Succeeded(krnGetImgInfo(SID, hPage, II_PAGE, &info), "SaveImage", "krnGetImgInfo") ||
        !Succeeded(ImgTransformRegion(CPage(hPage).GetImage(II_PAGE), shape.GetRectArray(),
                                      shape.GetRectCount(), nullptr, info.format, REGION_WHITE_OUTSIDE,
                                      region),
                   "SaveImage", "ImgTransformRegion"))
        return false;
    CPage carrier;
    carrier.Attach(region, II_PAGE);
    return Succeeded(krnSaveImgF(SID, pszFile, FF_BMP, carrier, II_PAGE, 0), "SaveImage", "krnSaveImgF");
}

CImageEdit::Run CImageEdit::ExecuteImageEditor(const CString& strFile, const CString& strFolder,
                                               const std::function<void()>& eachSecond) {
    const CString strArgument = u"\"" + strFile + u"\"";
    SHELLEXECUTEINFO request{};
    request.cbSize = sizeof request;
    request.fMask = SEE_MASK_NOCLOSEPROCESS | SEE_MASK_FLAG_NO_UI;
    request.hwnd = AfxGetMainWnd() ? AfxGetMainWnd()->m_hWnd : nullptr;
    request.lpFile = m_strImageEditor.IsEmpty() ? strFile : m_strImageEditor;
    request.lpParameters = m_strImageEditor.IsEmpty() ? nullptr : LPCWSTR(strArgument);
    request.lpDirectory = strFolder;
    request.nShow = SW_SHOWNORMAL;
    const auto start = [&](LPCWSTR pszVerb) {
        request.lpVerb = pszVerb;
        return ShellExecuteEx(&request) && request.hProcess;
    };
    if (!start(u"edit") && !start(u"open")) {
        TRACE_MESSAGE(Error, "ImageEdit.ExecuteImageEditor: function ::ShellExecuteEx failed!");
        return Run::NotStarted;
    }

    int nPolls = 0;
    bool bEnded = false;
    if (request.hwnd)
        ::ShowWindow(request.hwnd, SW_MINIMIZE);
    {
        const CMainWindowLock lock;
        for (; !bEnded && m_pEditorView->m_hWnd && !IsQuitWaiting(); ++nPolls) {
            ServeHost();
            if (nPolls % POLLS_PER_SECOND == POLLS_PER_SECOND - 1 && m_pEditorView->m_hWnd)
                eachSecond();
            bEnded = WaitForSingleObject(request.hProcess, POLL_MILLISECONDS) != WAIT_TIMEOUT;
        }
    }
    CloseHandle(request.hProcess);
    if (request.hwnd)
        ::ShowWindow(request.hwnd, SW_RESTORE);
    // One that ends at once has probably passed the file to an instance of itself that was running already.
    return bEnded && nPolls > POLLS_PER_SECOND ? Run::Ended : Run::MayGoOn;
}

UINT CImageEdit::LoadImage(LPCWSTR pszFile, LLEShape& shape, HPAGE hPage) {
    HIMGFILE hFile = nullptr;
    HPAGE hEdited = nullptr;
    krnOpenImgFile(pszFile, hFile, IMGFILE_READ, FF_ANY);
    const int nResult = krnLoadImg(SID, hFile, hEdited, 0);
    krnCloseImgFile(hFile);
    if (!Succeeded(nResult, "LoadImage", "krnLoadImg"))
        return IDS_PICTURE_NOTLOADED;
    const std::unique_ptr<HPAGE__, int (*)(HPAGE)> edited(hEdited, krnFreePage);

    IMGINFO page{}, info{};
    if (!Succeeded(krnGetImgInfo(SID, hPage, II_PAGE, &page), "LoadImage", "krnGetImgInfo") ||
        !Succeeded(krnGetImgInfo(SID, hEdited, II_PAGE, &info), "LoadImage", "krnGetImgInfo"))
        return IDS_PICTURE_NOTLOADED;
    if (info.format != page.format || CSize(info.width, info.height) != CRect(shape.bound).Size())
        return IDS_PICTURE_MISMATCH;
    return CopyShape(hEdited, shape, hPage) ? 0 : IDS_PICTURE_NOTLOADED;
}
