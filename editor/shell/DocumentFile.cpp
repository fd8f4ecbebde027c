/*
 * Opens a document file in a view and supplies page images from the file's own streams while the
 * engine reads it. OpenIn sets s_pBeingRead and registers OnImageBlock just around the view's Open
 * call; the callback finds its file through that static pointer, so only one file can be read at a
 * time.
 */
#include "editor/shell/DocumentFile.h"

#include "editor/view/HLEView.h"
#include "frame/control/Platform.h"
#include "frame/control/ScopedValue.h"
#include "toolkit/kernel/ImageFiles.h"
#include "toolkit/kernel/Settings.h"

namespace {

// A stream whose size can't be had counts as empty, so the caller moves on to its next choice.
bool IsFileNonEmpty(LPCWSTR pszPath) {
    CFMStream stream(pszPath, FM_OPEN_STREAM, FM_SHARE_READ);
    ULONGLONG nSize = 0;
    const HRESULT result = stream.GetStreamSize(&nSize);
    stream.Close();
    return SUCCEEDED(result) && nSize > 0;
}

} // namespace

bool CDocumentFile::OpenIn(CHLEView& view) {
    if (!IsPathAllowed(m_strPath) || FAILED(m_storage.Open(m_strPath + u"|", FM_OPEN_STORAGE, FM_SHARE_READ)))
        return false;
    const CReplaceErrorHandler quiet(&view); // the caller reports it, with the file's name
    const CScopedValue reading(s_pBeingRead, this);
    L_AddImageBlockCallBack(&OnImageBlock, IMAGEBLOCK_ALL_REQUESTS);
    const bool bOpened = view.Open(m_strPath + u"|Document|Data");
    L_RemoveImageBlockCallBack(&OnImageBlock);
    return bOpened && view.OpenPageAt({0, 0}, 0);
}

int CDocumentFile::OnImageBlock(int nRequest, int, int nPageNumber, HPAGE* pImage, void*) {
    if (nRequest == IMAGEBLOCK_RELEASE) {
        krnFreePage(*pImage);
        return 1;
    }
    CString strPage;
    strPage.Format(u"%s|Document|Page%d|", LPCWSTR(s_pBeingRead->m_strPath), nPageNumber);
    CString strStream = strPage + u"Image";
    // Only a view request tries ViewImage. For page 2 without an Image stream it tries
    // Page2|ViewImage, then Page2|OcrImage; other requests go straight to OcrImage.
    if (!IsFileNonEmpty(strStream) && nRequest == IMAGEBLOCK_VIEW)
        strStream = strPage + u"ViewImage";
    if (!IsFileNonEmpty(strStream))
        strStream = strPage + u"OcrImage";
    krnOpenPageFile(kGetSID(), ground::nativePath(LPCWSTR(strStream)).c_str(), *pImage);
    return 1;
}
