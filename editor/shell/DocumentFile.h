// A document file (kwy) that the editor has opened by itself. While the engine reads it, the file serves the
// images of pages that keep them in streams of their own.
#pragma once

#include "platform/core/Text.h"
#include "toolkit/diagnostics/FileManager.h"
#include "toolkit/support/StartUp.h"

class CHLEView;

class CDocumentFile {
public:
    explicit CDocumentFile(CString strPath) : m_strPath(std::move(strPath)) {}

    // Paths inside a file are joined with '|', so its own can't hold one.
    static bool IsPathAllowed(const CString& strPath) { return strPath.Find(u'|') < 0; }
    // Opens it as the view's engine document, at its first page.
    bool OpenIn(CHLEView& view);

    CString m_strPath;
    bool m_bModified = false; // since it was opened or saved

private:
    static int OnImageBlock(int nRequest, int, int nPageNumber, HPAGE* pImage, void*);

    static inline const CDocumentFile* s_pBeingRead = nullptr; // the callback has no context
    CFMStorage m_storage;
};
