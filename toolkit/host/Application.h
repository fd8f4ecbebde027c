// The application object: its root, its devices and the collection of its documents.
#pragma once

#include "toolkit/framework/Objects.h"
#include "toolkit/host/ChosenScanner.h"
#include "toolkit/host/ConverterObjects.h"
#include "toolkit/host/Documents.h"
#include "toolkit/host/Engine.h"
#include "toolkit/host/EventSource.h"
#include "toolkit/host/HostParts.h"

// A document made by Add is kept by the application until it is closed. One that the host made itself keeps
// the application instead, and leaves the collection when it ends. So there is never a reference cycle.
class Application
    : public EventSource<IDocumentsEvents, platform::Object<IHApplication, IEngine, IRootAccess, IDocuments,
                                                            IConnectionPointContainer, IConnectionPoint>> {
public:
    Application();
    ~Application() override;

    const CComPtr<ChosenScanner> ownScanner = new ChosenScanner;
    CComPtr<IScanSources> scanners = ownScanner.p;
    const CComPtr<ConverterFactory> converters = new ConverterFactory(identity());

    void enter(const std::shared_ptr<HostParts>& document, bool kept);
    void leave(HostParts& document); // without an event, since the document may be ending
    void closed(HostParts& document);
    void activate(HostParts& document);
    template <class... Arguments>
    void fire(HRESULT (IDocumentsEvents::*event)(IDispatch*, Arguments...), const HostParts& document,
              Arguments... arguments) {
        const CComPtr<IDispatch> object = document.document;
        for (const auto& sink : sinks.copy())
            if (const CComQIPtr<IDocumentsEvents> listener(sink); listener && object)
                (listener.p->*event)(object, arguments...);
    }

    HRESULT GetProcessId(DWORD* id) override;
    HRESULT GetDocuments(IDocuments** documents) override;
    HRESULT GetRoot(IUnknown** object) override;

    HRESULT GetScanners(IScanSources** sources) override;
    HRESULT OpenWorkflow(BSTR path) override;
    HRESULT GetConverterFactory(IUnknown** factory) override;

    HRESULT get_Item(LONG index, IDispatch** document) override;
    HRESULT get_Count(LONG* count) override;
    HRESULT Add(IDispatch** document) override;

private:
    struct Entry {
        std::shared_ptr<HostParts> parts;
        CComPtr<IHDocument> kept;
    };

    const CComPtr<HM::IHollowmere> root = HM::makeRoot();
    std::vector<Entry> entries;
};

// `keptByApplication`: see Application.
CComPtr<IHDocument> makeHostDocument(Application* application, bool keptByApplication);
