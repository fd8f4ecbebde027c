/*
 * Keeps the collection of open documents, reports their changes to the sinks, and opens workflows
 * into the root's properties. Documents come in through `enter` and go through `leave` or
 * `closed`, while `activate` sees that the others give up being active. The free functions at the
 * end are the host's way to create the objects and to reach the scanners.
 */
#include "toolkit/host/Application.h"

#include "platform/core/Thread.h"
#include "toolkit/framework/workflow/RootProperties.h"
#include "toolkit/framework/workflow/WorkflowFile.h"
#include "toolkit/host/CharacterProperties.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/support/Calls.h"
#include "toolkit/support/Outputs.h"

#include <algorithm>

using toolkit::give;

Application::Application() {
    ownScanner->engine = identity();
    toolkit::registerDocumentModelTypes();
}

Application::~Application() {
    // The scanner, the converters and the documents' parts are counted and may outlive the
    // application, so their ways back to it are cut first. Only then are the entries cleared,
    // which may end the kept documents.
    ownScanner->engine = nullptr;
    converters->forget();
    for (const Entry& entry : entries)
        entry.parts->application = nullptr;
    entries.clear();
    root->Terminate();
}

void Application::enter(const std::shared_ptr<HostParts>& document, bool kept) {
    document->application = this;
    if (!kept)
        document->keptApplication = this;
    // Either the entry holds the document or the document holds the application, never both.
    entries.push_back({document, kept ? document->document : nullptr});
    fire(&IDocumentsEvents::DocumentAdded, *document);
}

void Application::leave(HostParts& document) {
    std::erase_if(entries, [&](const Entry& entry) { return entry.parts.get() == &document; });
}

void Application::closed(HostParts& document) {
    const size_t before = entries.size();
    // The ownership turns round: the entry that may have held the document goes, and a document
    // still used elsewhere now keeps the application.
    document.keptApplication = this;
    document.active = false;
    leave(document);
    // A document that had already left the collection is not reported again.
    if (entries.size() != before)
        fire(&IDocumentsEvents::DocumentClosed, document);
}

void Application::activate(HostParts& document) {
    // A sink may release the last outside reference to the application during these events.
    const CComPtr<IHApplication> kept = this;
    document.active = true;
    HM::putLongProperty(root, HM::PROP_ACTIVEDOCUMENT, document.model->data.id);
    // Walks a copy, because sinks may add or close documents meanwhile, which would upset a loop
    // over `entries` itself. The copy also keeps the parts alive.
    for (const Entry& other : std::vector(entries))
        if (other.parts.get() != &document && std::exchange(other.parts->active, false))
            fire(&IDocumentsEvents::DocumentDeactivated, *other.parts);
    if (document.active) // unless a sink has activated another
        fire(&IDocumentsEvents::DocumentActivated, document);
}

HRESULT Application::GetProcessId(DWORD* id) { return give(id, GetCurrentProcessId()); }

HRESULT Application::GetDocuments(IDocuments** documents) { return QueryInterface(documents); }

HRESULT Application::GetRoot(IUnknown** object) {
    TOOLKIT_CALL("IRootAccess::GetRoot");
    return CComPtr<IUnknown>(root.p).CopyTo(object);
}

HRESULT Application::GetScanners(IScanSources** sources) {
    return scanners ? scanners.CopyTo(sources) : E_FAIL;
}

HRESULT Application::OpenWorkflow(BSTR path) {
    using namespace HM;
    WorkflowDefinition workflow;
    CComPtr<IPropertyStore> properties;
    // The old workflow stays in place if the file can't be read or the property store can't be
    // had.
    HRESULT result = path ? readWorkflow(path, workflow) : E_INVALIDARG;
    if (SUCCEEDED(result))
        result = root->GetPropertyStore(&properties);
    if (FAILED(result))
        return result;
    const CComPtr<IUnknown> description = new Description(WFKIND_FILE, std::move(workflow), path);
    // Stored before the event, so that listeners who ask the root already find the new workflow.
    properties->PutObject(PROP_WORKFLOW, description);
    HM::fire(root, ESN_WFMGR, EN_WFCHG,
             {{EPN_WFCHANGETYPE, WFCHANGE_OPENED}, {EPN_CHANGEDWFDESC, description}});
    return S_OK;
}

HRESULT Application::GetConverterFactory(IUnknown** factory) {
    TOOLKIT_CALL("IEngine::GetConverterFactory");
    return CComPtr<IUnknown>(converters->identity()).CopyTo(factory);
}

HRESULT Application::get_Item(LONG index, IDispatch** document) {
    TOOLKIT_CALL("IDocuments::get_Item");
    // The index starts at 0. Negative values are tested first, as the conversion to size_t would
    // make them huge.
    if (index < 0 || size_t(index) >= entries.size())
        return E_INVALIDARG;
    return CComPtr<IDispatch>(entries[size_t(index)].parts->document).CopyTo(document);
}

HRESULT Application::get_Count(LONG* count) { return give(count, LONG(entries.size())); }

HRESULT Application::Add(IDispatch** document) {
    // Without a place for the result no document is made, since the application would go on
    // keeping it.
    return document ? give(document, makeHostDocument(this, true).Detach()) : E_POINTER;
}

CComPtr<IHApplication> CreateHostApplication() { return new Application; }

CComPtr<IHDocument> CreateHostDocument(IHApplication* application) {
    // The cast gives null for a null pointer or another kind of application, and the document is
    // then made without one.
    return makeHostDocument(dynamic_cast<Application*>(application), false);
}

ChosenScanner& ScannerOf(IHApplication* application) {
    return *dynamic_cast<Application&>(*application).ownScanner;
}

void SetScanners(IHApplication* application, IScanSources* scanners) {
    dynamic_cast<Application&>(*application).scanners = scanners;
}
