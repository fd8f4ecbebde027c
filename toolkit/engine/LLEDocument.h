// A stored document as a word processor sees it: one page is open, shown and edited at a time, and every edit
// is in the store at once. Everything runs on the window's thread. A refused call returns FALSE and changes
// nothing. Points and rectangles are document pixels. Each group of members names the file of its bodies.
#pragma once

#include "toolkit/engine/LLECommands.h"
#include "toolkit/engine/LLERecords.h"

#include <cstdarg>
#include <memory>
#include <type_traits>

class LLESelection;
class LLEMoveTo;
class LLEProofing;
class LLETrainingDataHandler;
class LLELayoutManager;
class LLEFormManager;
class LLEOutlineManager;
class LLEZoneManager;
struct CPrintInfo;

namespace engine {
class Session;
class ClipboardData;
} // namespace engine

// Counted. 0: ready.
int LLEInit();
void LLEExit();

// What may follow the code of a command.
template <class T>
concept LLEArgument = std::is_pointer_v<T> || std::is_null_pointer_v<T> || std::is_same_v<T, _LS_OBJID> ||
    ((std::is_integral_v<T> || std::is_enum_v<T>)&&sizeof(T) <= sizeof(int));

class LLEDocument {
public:
    LLEDocument();
    virtual ~LLEDocument();
    LLEDocument(const LLEDocument&) = delete;
    LLEDocument& operator=(const LLEDocument&) = delete;

    // ---- notifications ----
    // Sent when a call is complete and stored, in the order image, page, modified, selection, update. A
    // handler may read, select and register ranges; commands are refused.
    virtual void OnPageModifiedFlagChanged(int pageIndex, BOOL modified) {} // a page that is not open
    virtual void OnImageModifiedFlagChanged(int pageIndex, BOOL modified) {}
    virtual void OnModifiedFlagChanged(BOOL modified) {}
    virtual void OnSelectionChanged(int oldType, int newType) {}
    virtual void OnUpdateUI() {} // layout or proofing became out of date

    // ---- handlers (LLEDocument.cpp) ----
    // Made at the first Get…Handler. A class that overrides a Delete… calls DeleteHandlers in its destructor.
    virtual LLESelection* CreateSelectionHandler() { return CreateSelection(); }
    virtual void DeleteSelectionHandler(LLESelection* handler) { DeleteSelection(handler); }
    virtual LLEMoveTo* CreateMoveToHandler();
    virtual void DeleteMoveToHandler(LLEMoveTo* handler);
    virtual LLEProofing* CreateProofingHandler();
    virtual void DeleteProofingHandler(LLEProofing* handler);
    virtual LLETrainingDataHandler* CreateTrainingDataHandler();
    virtual void DeleteTrainingDataHandler(LLETrainingDataHandler* handler);
    virtual LLESelection* CreateSelection();
    virtual void DeleteSelection(LLESelection* selection);

    LLESelection* GetSelectionHandler();
    LLEMoveTo* GetMoveToHandler();
    LLEProofing* GetProofingHandler();
    LLETrainingDataHandler* GetTrainingDataHandler();

    // ---- documents and pages (LLEDocument.cpp) ----
    // Open and OpenPage throw LLEException*. After Close and ClosePage the last page can still be drawn.
    BOOL Open(LPCWSTR path); // "file" or "file|Document|Data"
    BOOL Open(_LS_OBJID document);
    // Only a document that was opened by its path, which `path` then becomes. A failure leaves the file
    // whole.
    // Without `replace`, fails when another program has changed the document's own file. `lost` receives the
    // names of embedded files that are damaged and were left out.
    BOOL Save(LPCWSTR path, BOOL replace = FALSE, CArray<LLEString>* lost = nullptr);
    BOOL Close();
    BOOL Destroy();
    BOOL OpenPage(int index);
    BOOL OpenPage(_LS_OBJID page, int index); // the index counts only without an id
    BOOL ClosePage();
    BOOL DestroyPage();
    BOOL FollowStore(); // TRUE: somebody else had written the open page, and its new text is taken
    BOOL IsOpened() const;
    BOOL IsPageOpened() const;
    BOOL IsLogicalPageAvailable() const;
    BOOL IsPageDestroyed() const { return !IsLogicalPageAvailable(); }
    int GetPageCount() const;
    _LS_OBJID GetPageID(int index) const;
    int GetOpenedPageIndex() const; // -1: none

    // ---- settings (LLEDocument.cpp) ----
    void SetSID(int sid);
    const LLEProperties& GetProperties() const;
    void SetProperties(const LLEProperties& properties);
    const LLEGlobals& GetGlobals() const;
    void SetGlobals(const LLEGlobals& globals);
    LLEProgress& GetProgress();

    // ---- commands and undo (commands/Commands.cpp) ----
    // TRUE: carried out, also when nothing had to change. May throw LLEException*.
    BOOL IsCommandEnabled(int code);
    template <LLEArgument... Arguments>
    BOOL DoCommand(int code, Arguments... arguments) {
        return DoCommandList(code, arguments...);
    }
    BOOL DoCommandV(int code, va_list arguments); // uses the list up
    int GetUndoLevels() const;
    int GetRedoLevels() const;
    int GetUndoCommand(int depth) const; // label of the next step at depth 0; LLC_NONE without one
    int GetRedoCommand(int depth) const;
    void EmptyUndoRedoBuffer();
    int GetPagesLeftOut() const; // by the last undo or redo of such a step: they have been changed since
    // Layout changes are ordinary steps: the second list stays empty.
    BOOL GetPFUndoRedoCount(int& undoCount, int& redoCount, int flag) const { return FALSE; }
    BOOL DoPFUndoRedo(BOOL undo) { return FALSE; }

    // ---- the text (LLEDocumentText.cpp) ----
    BOOL IsDocLayerAvailable() const { return IsOpened(); }
    int GetDocLayerModifyCount() const; // grows with every change of the styles, undone ones too
    std::vector<LLECharStyle> GetCharStyles() const;
    std::vector<LLEParaStyle> GetParaStyles() const;
    LLEPageAttr GetPageAttr() const;
    int GetLanguage() const;     // of most letters of the page; LLE_NO_LANGUAGE
    BOOL UpdatePageStatistics(); // TRUE when a number changed since the last call
    LLEString GetPageText() const;
    LLEString GetPageText(int position, int count) const; // clamped to the page
    BOOL GetPageLetters(int position, int count, LLELetterArray& letters) const;
    BOOL HasRedactionMarks() const; // also of text that has been deleted since, whose ink is still there
    LLERange GetRangeFromObjects(const LLEObject& one, const LLEObject& other) const;
    BOOL GetObjectsFromRange(LLERange range, LLEObject& begin, LLEObject& end) const;
    // A registered range follows the edits until it is removed or the page is closed.
    void AddRange(LLERange* range);
    void RemoveRange(LLERange* range);
    const LLETextAttr* GetTextAttr(const LLEObject& object) const; // null where there is no text
    BOOL GetCrossRefAttr(const LLEObject& object, LLECrossRefAttr& link) const;
    BOOL GetPictureInfo(const LLEObject& object, LLEShape& shape) const; // in pixels of the page's picture
    BOOL IsFormField(const LLEObject& object) const;
    // The text box, cell or field with the text at that place, and all that hold it.
    std::vector<_LS_OBJID> GetNodesAround(const LLEObject& object) const;

    // ---- searching (commands/FindReplace.cpp) ----
    BOOL InitFindReplace(const LLEFindReplace& search);
    BOOL FindReplaceText(LLEFindReplace& search); // on one page, open or not
    void ExitFindReplace();
    // Until the end, what is replaced on any page is one step: undoing or redoing it on one page does the
    // same on all that haven't been changed since. The open page gets the step even without a match.
    void BeginReplaceAll();
    void EndReplaceAll();
    // Whether the open page still shows that text in letters without `hidingFlag`.
    BOOL IsReadable(const LLEFindReplace& what, DWORD hidingFlag) const;

    // ---- managers (LLEDocument.cpp); counted ----
    LLELayoutManager* GetLayoutManager();
    void ReleaseLayoutManager();
    LLEFormManager* GetFormManager();
    void ReleaseFormManager();
    LLEOutlineManager* GetOutlineManager();
    void ReleaseOutlineManager();
    LLEZoneManager* GetZoneManager();
    void ReleaseZoneManager();

    // ---- showing the page (layout/LLEDocumentView.cpp) ----
    void SetAttribDC(HDC context, BOOL printing); // the resolution to draw for
    void SetMetricDC(HDC context);
    void SetZoomFactor(int percent);
    void SetViewRect(const RECT& rect);
    RECT GetViewRect() const;
    void Draw(HDC context, const RECT& clip);
    RECT GetDocumentRect();
    RECT GetContentRect(); // the document without the empty margins at its right and bottom
    RECT GetPageRect();
    BOOL GetObjectRect(const LLEObject& object, RECT& rect, const LLEObject* hint = nullptr);
    LLEObjectList ObjectFromPoint(POINT point, BOOL exact); // not exact: the nearest letter too
    RECT GetInvalidRect();                                  // what changed since the last call
    void Invalidate(BOOL all);                              // all: drops the layout too
    void ResetScrollPos(const LLEObject* object = nullptr);
    void SetFocus();
    void KillFocus();
    BOOL RefreshPicture(const LLEObject& object);
    BOOL IsUpdateDocumentRequired();
    BOOL UpdateDocument(); // finishes the layout; TRUE when heights changed
    BOOL CalculatePageLength(CPrintInfo* info, CDWordArray& sheetEnds);

    // ---- the clipboard (formats/LLEDocumentClipboard.cpp) ----
    // A data set keeps what was selected, whatever happens to the page. 0: nothing to copy.
    UINT CreateClipboardData(int purpose);
    DWORD GetAvailableClipboardDataFormats(UINT id) const; // LLE_CLIPBOARDFORMAT bits
    BOOL RenderClipboardData(UINT id, int format, DWORD& size, const void*& data);
    void FreeClipboardDataBuffer();
    void RemoveClipboardData(UINT id);

    engine::Session& session() const { return *state; } // for the engine's own classes

protected:
    void DeleteHandlers();

private:
    struct Helpers; // handlers and managers

    BOOL DoCommandList(int code, ...);

    const std::unique_ptr<engine::Session> state;
    const std::unique_ptr<Helpers> helpers;
    std::shared_ptr<engine::ClipboardData> clipboard; // made by the first CreateClipboardData
};
