/*
 * Calls a plain function whenever a given event of a document fires. Listen wraps the function in
 * a Listener, which tells the document's event manager what it wants to hear and then receives the
 * calls; StopListening needs just the name under which it was registered.
 */
#include "sample/DocumentEvents.h"

namespace {

class Listener : public platform::Object<HM::_IEventHandler> {
public:
    Listener(const char* source, const char* event, std::function<void()> act)
        : source(source), event(event), act(std::move(act)) {}

    // One entry only, so GetEntry needn't look at its index.
    HRESULT GetEntryCount(LONG* count) override { return *count = 1, S_OK; }
    HRESULT GetEntry(LONG index, const char** wantedSource, const char** wantedEvent,
                     const void** row) override {
        *wantedSource = source;
        *wantedEvent = event;
        *row = nullptr;
        return S_OK;
    }
    HRESULT Invoke(HM::IP<HM::_IEvent> fired, const char* text, const void* row) override {
        return act(), S_OK;
    }

private:
    // Kept as bare pointers: the strings given to Listen must live as long as the handler, as
    // literals do.
    const char *const source, *const event;
    const std::function<void()> act;
};

HM::IP<HM::IEventManager> eventsOf(const HM::DocumentModel& document) {
    HM::IP<HM::IEventManager> events;
    document.root->GetEventManager(events.Reset());
    events.query();
    return events;
}

} // namespace

void Listen(const HM::DocumentModel& document, const char* name, const char* source, const char* event,
            std::function<void()> act) {
    const CComPtr<HM::_IEventHandler> listener = new Listener(source, event, std::move(act));
    eventsOf(document)->RegisterEventHandler(HM::IP<HM::_IEventHandler>(listener.p), name);
}

void StopListening(const HM::DocumentModel& document, const char* name) {
    eventsOf(document)->ReleaseEventHandler(name);
}
