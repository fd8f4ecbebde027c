// A picture that is open in another program: its pixels go from the page image into a bitmap file, and come
// back each time the person saves them there. Most programs pass the file to an instance of themselves that
// was running already, so the end of the one that was started tells nothing: the view calls Look again and
// again, as long as the page is there.
#pragma once

#include "editor/shell/TemporaryPicture.h"
#include "toolkit/engine/LLERecords.h"
#include "toolkit/framework/Document.h"
#include "toolkit/kernel/PageImages.h"
#include "toolkit/store/LLEShape.h"

class CEditorView;

class CImageEdit {
public:
    // Without a program, the system's own action for bitmap files runs.
    CImageEdit(CEditorView* pEditorView, HM::IP<HM::IPage> pIPage, const CString& strImageEditor);

    // Returns as soon as the program has been started. FALSE after a failure, of which the person has been
    // told. `shape` is the picture's place in pixels of the page image.
    BOOL DoImageEditing(const LLEObject& picture, const LLEShape& shape);
    // Puts what was saved since the last call back on the page, or tells the person why that can't be done.
    void Look();
    bool IsPageGone() const;
    // The last call: tells where changes are that came too late.
    void End();

private:
    void Tell(UINT nTextID);
    bool SaveImage(HPAGE hPage);
    bool ExecuteImageEditor();
    void RestoreMainWindow();
    UINT LoadImage(); // 0, or the id of the failure's text

    CEditorView* const m_pEditorView;
    const HM::IP<HM::IPage> m_pIPage;
    const CString m_strImageEditor;
    LLEObject m_picture;
    LLEShape m_shape;
    CImage m_pageImage;          // as it was when the picture last went out or came back
    CTemporaryPicture m_file;    // kept when it has changes that the page lacks
    HANDLE m_hProgram = nullptr; // until it has ended; the main window is minimised meanwhile
};
