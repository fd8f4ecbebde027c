// A picture's round trip through another program: its pixels go from the page image into a bitmap file, the
// program runs on that file, and what it has changed comes back. Messages are dispatched while it runs, so
// the caller holds a CLifeGuard of the view.
#pragma once

#include "platform/core/Text.h"
#include "toolkit/framework/Document.h"
#include "toolkit/store/LLEShape.h"

#include <functional>

class CEditorView;

class CImageEdit {
public:
    // Without a program, the system's own action for bitmap files runs.
    CImageEdit(CEditorView* pEditorView, HM::IP<HM::IPage> pIPage, const CString& strImageEditor);
    // What the person saves comes back while the program is open, too; `show` is called then. FALSE after a
    // failure, of which the person has been told. A changed file that can't be taken back stays.
    BOOL DoImageEditing(LLEShape& shape, const std::function<void()>& show);

private:
    enum class Run { NotStarted, Ended, MayGoOn };

    static bool SaveImage(LPCWSTR pszFile, LLEShape& shape, HPAGE hPage);
    Run ExecuteImageEditor(const CString& strFile, const CString& strFolder,
                           const std::function<void()>& eachSecond);
    UINT LoadImage(LPCWSTR pszFile, LLEShape& shape, HPAGE hPage); // 0, or the id of the failure's text

    CEditorView* const m_pEditorView;
    const HM::IP<HM::IPage> m_pIPage;
    const CString m_strImageEditor;
};
