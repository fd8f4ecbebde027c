/*
 * Implements the part of a document that opens and closes it and its pages, keeps its settings and
 * hands out its helper objects. The work on documents and pages is passed to the engine::Session
 * in `state`, after the arguments have been checked here. A failed check calls state->fail, and
 * the lines after it rely on its not returning. Handlers are made at the first request and kept
 * until DeleteHandlers, while managers are counted and go with their last Release.
 */
#include "toolkit/engine/LLEDocument.h"

#include "toolkit/engine/LLENodes.h"
#include "toolkit/engine/LLEProofing.h"
#include "toolkit/engine/LLESelection.h"
#include "toolkit/engine/editing/Session.h"
#include "toolkit/engine/formats/DocumentFile.h"
#include "toolkit/engine/formats/Readers.h"
#include "toolkit/kernel/Kernel.h"

#include <utility>

namespace {

// Lives from the first Get to the last Release.
template <class Manager>
class Shared {
public:
    // Every get has to be matched by one release. The pointer is good until the count returns to
    // 0; a get after that makes a new manager, with nothing of the old one's state.
    Manager* get(LLEDocument* document) {
        if (!manager)
            manager = std::make_unique<Manager>(document);
        ++users;
        return manager.get();
    }
    void release() {
        // A release without a get is ignored, so the count can't fall below 0.
        if (users > 0 && --users == 0)
            manager.reset();
    }

private:
    std::unique_ptr<Manager> manager;
    int users = 0;
};

} // namespace

// Handlers are plain pointers because they have to be deleted through the virtual Delete
// functions, which DeleteHandlers calls; this struct doesn't free them. Managers belong to it. It
// is destroyed before the session, being declared after it in LLEDocument.
struct LLEDocument::Helpers {
    LLESelection* selection = nullptr;
    LLEMoveTo* moveTo = nullptr;
    LLEProofing* proofing = nullptr;
    LLETrainingDataHandler* training = nullptr;
    Shared<LLELayoutManager> layout;
    Shared<LLEFormManager> forms;
    Shared<LLEOutlineManager> outline;
    Shared<LLEZoneManager> zones;
};

// Reduces any positive result to 0 and lets errors through: 3 becomes 0, -5 stays -5.
int LLEInit() { return std::min(krnInitPart(0, 0), 0); }
void LLEExit() { KernelQuitPart(); }

LLEDocument::LLEDocument()
    : state(std::make_unique<engine::Session>(*this)), helpers(std::make_unique<Helpers>()) {}
// By now virtual calls reach only this class's own Delete functions. A derived class with its own
// has therefore called DeleteHandlers already, and this call finds only null pointers.
LLEDocument::~LLEDocument() { DeleteHandlers(); }

// ---- handlers ----

LLESelection* LLEDocument::CreateSelection() { return new LLESelection(this); }
LLEMoveTo* LLEDocument::CreateMoveToHandler() { return new LLEMoveTo(this); }
LLEProofing* LLEDocument::CreateProofingHandler() { return new LLEProofing(this); }
LLETrainingDataHandler* LLEDocument::CreateTrainingDataHandler() { return new LLETrainingDataHandler(this); }
void LLEDocument::DeleteSelection(LLESelection* selection) { delete selection; }
void LLEDocument::DeleteMoveToHandler(LLEMoveTo* handler) { delete handler; }
void LLEDocument::DeleteProofingHandler(LLEProofing* handler) { delete handler; }
void LLEDocument::DeleteTrainingDataHandler(LLETrainingDataHandler* handler) { delete handler; }

// Uses the virtual CreateSelectionHandler, so a derived class can supply its own kind. The result
// is kept and returned again at later calls; one from CreateSelection isn't recorded here and has
// to be deleted by whoever asked for it.
LLESelection* LLEDocument::GetSelectionHandler() {
    return helpers->selection ? helpers->selection : helpers->selection = CreateSelectionHandler();
}
LLEMoveTo* LLEDocument::GetMoveToHandler() {
    return helpers->moveTo ? helpers->moveTo : helpers->moveTo = CreateMoveToHandler();
}
LLEProofing* LLEDocument::GetProofingHandler() {
    return helpers->proofing ? helpers->proofing : helpers->proofing = CreateProofingHandler();
}
LLETrainingDataHandler* LLEDocument::GetTrainingDataHandler() {
    return helpers->training ? helpers->training : helpers->training = CreateTrainingDataHandler();
}

// Each pointer is cleared before its handler is deleted, so a second call does nothing. The
// selection goes last. A Get after this would make a new handler, which needs another call.
void LLEDocument::DeleteHandlers() {
    if (helpers->training)
        DeleteTrainingDataHandler(std::exchange(helpers->training, nullptr));
    if (helpers->proofing)
        DeleteProofingHandler(std::exchange(helpers->proofing, nullptr));
    if (helpers->moveTo)
        DeleteMoveToHandler(std::exchange(helpers->moveTo, nullptr));
    if (helpers->selection)
        DeleteSelectionHandler(std::exchange(helpers->selection, nullptr));
}

// ---- managers ----

LLELayoutManager* LLEDocument::GetLayoutManager() { return helpers->layout.get(this); }
LLEFormManager* LLEDocument::GetFormManager() { return helpers->forms.get(this); }
LLEOutlineManager* LLEDocument::GetOutlineManager() { return helpers->outline.get(this); }
LLEZoneManager* LLEDocument::GetZoneManager() { return helpers->zones.get(this); }
void LLEDocument::ReleaseLayoutManager() { helpers->layout.release(); }
void LLEDocument::ReleaseFormManager() { helpers->forms.release(); }
void LLEDocument::ReleaseOutlineManager() { helpers->outline.release(); }
void LLEDocument::ReleaseZoneManager() { helpers->zones.release(); }

// ---- documents and pages ----

BOOL LLEDocument::Open(LPCWSTR path) {
    // Set beforehand, so that a failure for which the reader gives no reason of its own still has
    // an error. A null path is treated as an empty one.
    LLE_ERROR error = LLE_ERROR_DOCUMENT;
    const auto document = engine::readDocumentFile(path ? path : u"", error);
    if (!document)
        state->fail(error);
    state->openDocument({document->id, 0}, document);
    return TRUE;
}

BOOL LLEDocument::Open(_LS_OBJID document) {
    const store::Document* wanted = store::findDocument(document);
    if (!wanted)
        state->fail(LLE_ERROR_DOCUMENT);
    // Opening the document that is already open only closes its page; the document itself isn't
    // loaded again.
    if (wanted == state->document())
        state->closePage();
    else
        state->openDocument(document);
    return TRUE;
}

BOOL LLEDocument::Save(LPCWSTR path, BOOL replace, CArray<LLEString>* lost) {
    store::Document* const document = state->document();
    // Refuses when nothing is open, and also a document that has a working file.
    if (!document || !document->workingFile.empty())
        return FALSE;
    // The result has three cases: no value means that saving failed, an empty list that everything
    // was written, and a list with names that the file was written without those embedded files.
    // The last also returns TRUE, so a caller who cares must pass `lost`; names are added to what
    // it already holds.
    const auto damaged = engine::rewriteDocumentFile(
        *document, path, replace ? engine::Replaces::Any : engine::Replaces::OwnFile);
    if (lost && damaged)
        for (const std::u16string& name : *damaged)
            lost->Add(CString(name));
    return damaged.has_value();
}

BOOL LLEDocument::Close() {
    state->closeDocument();
    return TRUE;
}

BOOL LLEDocument::Destroy() {
    // Drops the page too, which Close alone would leave available for drawing.
    state->destroyPage();
    return Close();
}

BOOL LLEDocument::OpenPage(int index) {
    // Checked here because the other overload raises a negative index to 0: -1 would open the
    // first page.
    if (index < 0)
        state->fail(LLE_ERROR_PAGE);
    return OpenPage({0, 0}, index);
}

BOOL LLEDocument::OpenPage(_LS_OBJID id, int index) {
    const store::Document* document = state->document();
    if (!document)
        state->fail(LLE_ERROR_DOCUMENT);
    // The id {0, 0} stands for none, and only then does the index count.
    const store::PageRef page =
        id == _LS_OBJID{0, 0} ? document->at(std::max(index, 0)) : store::findPage(id);
    // A page looked up by its id may belong to another document, which is refused just like one
    // that doesn't exist.
    if (!page || page->document != document)
        state->fail(LLE_ERROR_PAGE);
    state->openPage(page);
    return TRUE;
}

BOOL LLEDocument::ClosePage() {
    state->closePage();
    return TRUE;
}

BOOL LLEDocument::DestroyPage() {
    state->destroyPage();
    return TRUE;
}

BOOL LLEDocument::FollowStore() {
    // Refused inside a notification, whose handlers mustn't change the document.
    if (state->isNotifying())
        return FALSE;
    // Held for comparison: the text counts as new when followStore has left a different root in
    // the tree.
    const store::TextRef former = state->tree().root();
    state->followStore();
    return state->tree().root() != former;
}

BOOL LLEDocument::IsOpened() const { return state->document() != nullptr; }
BOOL LLEDocument::IsPageOpened() const { return state->isPageOpen(); }
// Can be TRUE when no page is open, since a closed page stays available for drawing until it is
// destroyed.
BOOL LLEDocument::IsLogicalPageAvailable() const { return state->page() != nullptr; }
int LLEDocument::GetPageCount() const { return IsOpened() ? state->document()->count() : 0; }
int LLEDocument::GetOpenedPageIndex() const { return state->pageIndex(); }

_LS_OBJID LLEDocument::GetPageID(int index) const {
    const store::PageRef page = IsOpened() ? state->document()->at(index) : nullptr;
    // Without such a page this is {0, 0}, which OpenPage takes as "no id" and answers by going by
    // its index, so test it before passing it on.
    return page ? page->id : _LS_OBJID{0, 0};
}

// ---- settings ----

void LLEDocument::SetSID(int sid) { state->sid = sid; }
const LLEProperties& LLEDocument::GetProperties() const { return state->properties; }
const LLEGlobals& LLEDocument::GetGlobals() const { return state->globals; }
LLEProgress& LLEDocument::GetProgress() { return state->progress; }

void LLEDocument::SetProperties(const LLEProperties& properties) {
    // The exchange returns the old properties, and the XOR leaves the flags that differ: 0101 and
    // 0110 give 0011. If only LLE_PROPERTY_READONLY differs, the mask below leaves 0 and no update
    // is requested.
    const DWORD changed = std::exchange(state->properties, properties).flags ^ properties.flags;
    if (IsPageOpened() && changed & ~LLE_PROPERTY_READONLY)
        state->requestUpdate();
}

void LLEDocument::SetGlobals(const LLEGlobals& globals) {
    state->globals = globals;
    // Goes up at every call, even with equal values or no open page, so anything that noted the
    // earlier number can tell that the globals were set again.
    ++state->globalsRevision;
    if (IsPageOpened())
        state->requestUpdate();
}
