// What the host does with its documents.
#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "tests/random/RandomCall.h"
#include "tests/random/RandomHost.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/framework/StepNames.h"
#include "toolkit/framework/ZoneModel.h"
#include "toolkit/framework/workflow/Templates.h"
#include "toolkit/host/Documents.h"
#include "toolkit/kernel/RecognitionSettings.h"

namespace {

// newDocument adds nothing once this many are open. closeDocument relies on its being above one,
// since it opens a replacement while the old document still counts.
constexpr size_t mostDocuments = 3;
constexpr int mostPages = 10;

// The zones are copied one by one into objects of their own, so a change to a zone in one document
// does not reach the original or other copies. lastId goes with them, so that it still fits the
// copied zones.
store::PageRef copyFor(HM::DocumentModel& model, const store::Page& original) {
    const store::PageRef page = model.newPage(original.picture);
    page->text = original.text;
    page->state = original.state;
    page->zones->lastId = original.zones->lastId;
    for (const store::ZoneRef& zone : original.zones->order)
        page->zones->order.push_back(std::make_shared<store::Zone>(*zone));
    return page;
}

// The pointer stays null if the document hands out no workflow, which runWorkflow and stopWorkflow
// test for before they use it.
CComPtr<IWFHandler> workflowOf(IHDocument* document) {
    CComPtr<IWFHandler> workflow;
    document->GetWorkflowHost(&workflow);
    return workflow;
}

void setProperty(IHApplication* application, const char* name, LONG value) {
    CComPtr<IUnknown> root;
    CComPtr<HM::IPropertyStore> properties;
    CComQIPtr<IRootAccess>(application)->GetRoot(&root);
    CComQIPtr<HM::IHollowmere>(root)->GetPropertyStore(&properties);
    // Anything but S_OK counts as "not there yet", even other success codes such as S_FALSE, and
    // the property is then added with the same value.
    if (properties->SetLong(name, value) != S_OK)
        properties->AddLong(name, value);
}

} // namespace

// Needs at least one original and one open document, for it takes the front of both lists. The
// document file written here is the one that openDocument reads and saveDocument overwrites.
void RandomHost::writeFiles() {
    setProperty(application, HM::PROP_APPWINDOW, LONG(reinterpret_cast<intptr_t>(m_hWnd)));
    const store::Picture& picture = *originals.front()->picture;
    platform::replaceFile(files::picture, picture.pixels().toBmp({picture.xDpi, picture.yDpi}));
    HM::writeZoneTemplate(files::zones, *originals.front());
    HM::saveDocument(*StoreOf(documents.front()), files::document);
    const CComPtr<IWFHandler> workflow = workflowOf(documents.front());
    workflow->SelectStep(STEP_SCAN_RECOGNIZE_EXPORT, nullptr, nullptr);
    workflow->WriteWorkflow(CComBSTR(files::workflow));
}

// The front document is the active one, as switchDocument arranges. It can also come up among the
// remaining 15 percent, so its real share is higher than 85.
CComPtr<IHDocument> RandomHost::chooseDocument() {
    return dice.percent(85) ? documents.front() : dice.among(documents);
}

// The new document goes to the back of the list and is not activated here; it gets to the front
// only when switchDocument draws it.
void RandomHost::newDocument() {
    CComPtr<IDispatch> added;
    if (documents.size() >= mostDocuments || FAILED(CComQIPtr<IDocuments>(application)->Add(&added)))
        return;
    const CComQIPtr<IHDocument> document(added);
    documents.push_back(document);
    const auto model = StoreOf(document);
    if (dice.percent(70))
        KernelSetUserDictionary(model->data.settingsId, files::dictionary, "");
    store::PageList pages;
    for (const store::PageRef& original : originals)
        pages.push_back(copyFor(*model, *original));
    model->open(u"", pages, dice.below(pages.size()));
}

// Some controls follow at once, the others later.
void RandomHost::switchDocument() {
    // The draw may hit the front document itself; then the order stays and the same document is
    // activated again.
    std::swap(documents.front(), dice.among(documents));
    // The flags are set before the activation and mend() comes last. With |= a pane that already
    // waited for mending goes on waiting, whatever its subject.
    for (Pane& pane : panes)
        pane.needsMending |= pane.row.subject == Subject::Document;
    // The temporary pointer holds a reference of its own for the length of the call, even if the
    // list changes meanwhile.
    CComPtr<IHDocument>(documents.front())->put_Active(VARIANT_TRUE);
    mend();
}

// The controls are still attached to it.
void RandomHost::closeDocument() {
    // This reference keeps the document alive between its removal from the list and Close().
    const CComPtr<IHDocument> document = chooseDocument();
    // The last document gets a successor first, because switchDocument needs a front. If none can
    // be added, the size is still one and the document stays in the list.
    if (documents.size() == 1)
        newDocument();
    if (documents.size() > 1)
        std::erase(documents, document);
    document->Close();
    switchDocument();
}

void RandomHost::saveDocument() { HM::saveDocument(*chooseModel(), files::document); }
void RandomHost::openDocument() { HM::openDocument(*chooseModel(), files::document); }

void RandomHost::goToPage() {
    const auto model = chooseModel();
    model->goTo(pageIndex(*model), false);
}

// The exclusive or turns only the selection bit: a selected page is deselected, an unselected one
// selected, and its other state bits stay.
void RandomHost::selectPage() {
    const auto model = chooseModel();
    if (const store::PageRef page = model->data.at(pageIndex(*model)))
        model->setState(*page, page->state ^ HM::PS_SELECTED);
}

void RandomHost::addPage() {
    const auto model = chooseModel();
    const int index = pageIndex(*model);
    if (model->data.count() < mostPages)
        model->insert(index, {copyFor(*model, *dice.among(originals))});
}

// Two indices are drawn, first for the page and then for its new place; the second only if the
// first led to a page.
void RandomHost::movePage() {
    const auto model = chooseModel();
    if (const store::PageRef page = model->data.at(pageIndex(*model)))
        model->move({page}, pageIndex(*model));
}

void RandomHost::rotatePage() {
    const auto model = chooseModel();
    if (const store::PageRef page = model->data.at(model->data.active))
        model->rotate(*page, dice.between(1, 3));
}

void RandomHost::removePage() {
    const auto model = chooseModel();
    if (const store::PageRef page = model->data.at(dice.percent(70) ? model->data.active : pageIndex(*model)))
        model->remove({page});
}

void RandomHost::removeAllPages() {
    const auto model = chooseModel();
    // A copy of the list is passed, so that removing pages from the model does not change the list
    // that is being worked through.
    model->remove(store::PageList(model->data.pages));
}

void RandomHost::undoOrRedo() {
    const auto model = chooseModel();
    dice.percent(70) ? model->undo() : model->redo();
}

void RandomHost::runWorkflow() {
    const CComPtr<IWFHandler> workflow = workflowOf(chooseDocument());
    // Recognition and proofreading stand here twice and so have two chances in thirteen, the other
    // steps one.
    const LONG step = dice.oneOf({STEP_LOAD, STEP_SCAN, STEP_OPEN, STEP_SAVE, STEP_RECOGNIZE, STEP_RECOGNIZE,
                                  STEP_PROOFREAD, STEP_PROOFREAD, STEP_EXPORT, STEP_PREPROCESS, STEP_REDACT,
                                  STEP_RECOGNIZE_EXPORT, STEP_LOAD_RECOGNIZE_EXPORT});
    // Noted before the step is tried, so the journal has it even if selecting fails or the run
    // does not come back.
    journal.detail(step);
    if (!workflow || FAILED(workflow->SelectStep(step, nullptr, nullptr)))
        return;
    workflow->SelectPages(dice.oneOf({PAGES_ALL, PAGES_SELECTEDORACTIVE}), 0);
    workflow->Execute(dice.percent(80) ? EXECUTE : EXECUTE_AND_WAIT);
}

void RandomHost::stopWorkflow() {
    if (const CComPtr<IWFHandler> workflow = workflowOf(chooseDocument()); workflow)
        workflow->Stop();
}

void RandomHost::changeLanguage() {
    constexpr LONG nineLanguages[] = {0, 1, 2, 3, 5, 10, 13, 36, 45};
    // The property is stored before the model is told, so that whatever reacts to the message
    // already finds the new language.
    setProperty(application, HM::PROP_UILANGUAGE, dice.among(nineLanguages));
    chooseModel()->settingsChanged(HM::CD_UILANGUAGE);
}

// As a person does in the control panel.
void RandomHost::changeSystem() {
    // One call changes everything together. The decimal sign and the keyboard layout are drawn
    // apart, so they need not belong to the same country.
    platform::changeMachine([&](platform::Machine& machine) {
        machine.colours[COLOR_BTNFACE] = RGB(220, 220, dice.between(200, 240));
        machine.metric = dice.percent(50);
        machine.decimalSign = dice.oneOf({u".", u","});
        machine.keyboardLayout = dice.oneOf({0x04090409u, 0x04070407u});
    });
}
