/*
 * Keeps a list of named handlers and calls those whose rows ask for a given pair of source and
 * event. Firing runs from fire() through createEvent(), which finds the manager and its Source, to
 * Source::CreateEvent, which checks the pair against the templates; once the parameters are
 * filled, Source::FireEvent passes the event to deliver() for each matching listener. The manager
 * and its sources share one Listeners object, so a source can outlive the manager. Releasing a
 * handler marks its listener first, then waits for the calls of other threads, then drops the
 * handler.
 */
#include "toolkit/framework/EventManager.h"

#include "platform/core/Thread.h"
#include "toolkit/framework/EventNames.h"
#include "toolkit/framework/Objects.h"
#include "toolkit/support/Calls.h"

#include <algorithm>
#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <vector>

namespace HM {
namespace {

using Pair = std::pair<std::string, std::string>; // source and event

class Event : public platform::Object<_IEvent> {
public:
    explicit Event(Pair name) : name(std::move(name)) {}
    const Pair name;

    HRESULT GetEventParam(const char* parameter, IDSVar** value) override {
        std::lock_guard guard(lock);
        const auto found = parameters.find(parameter);
        return found == parameters.end() ? E_FAIL : found->second.CopyTo(value);
    }
    HRESULT CreateEventParam(const char* parameter, IDSVar** value) override {
        std::lock_guard guard(lock);
        // A second call for the same name hands out the same value object with its present
        // content, where GetEventParam fails for a name that was never created.
        auto& entry = parameters[parameter];
        if (!entry)
            entry = makeValue();
        return entry.CopyTo(value);
    }
    // Each hold is a reference of its own, counted apart so that ReleaseHold can refuse one too
    // many.
    HRESULT Hold() override {
        AddRef();
        ++holds;
        return S_OK;
    }
    // One more release than holds would end an event that others still use.
    HRESULT ReleaseHold() override {
        // A failed exchange loads the current count into `standing` and the loop tries again. With
        // one hold and two threads here, one turns 1 into 0 and releases; the other then sees 0
        // and gets E_FAIL.
        int standing = holds;
        while (standing > 0 && !holds.compare_exchange_weak(standing, standing - 1)) {
        }
        if (standing <= 0)
            return E_FAIL;
        Release();
        return S_OK;
    }

private:
    std::mutex lock; // a window's thread may read while the event is still being delivered
    std::map<std::string, CComPtr<IDSVar>> parameters;
    std::atomic<int> holds = 0;
};

// `row` is the handler's own pointer from GetEntry; it is passed back to Invoke without being
// looked at.
struct Row {
    Pair name;
    const void* row;
};

// Changed under a platform::Change, since releasing a handler waits for its deliveries.
struct Listener {
    std::string name;
    IP<_IEventHandler> handler;
    std::vector<Row> rows;
    bool released = false;
    std::vector<DWORD> deliveries; // threads that are inside the handler
};

struct Listeners {
    std::vector<std::shared_ptr<Listener>> inOrder;
    std::set<Pair> templates;

    // Under a Change. Null for an unknown name.
    std::shared_ptr<Listener> takeOut(const std::string& name) {
        const auto found = std::find_if(inOrder.begin(), inOrder.end(),
                                        [&](const auto& candidate) { return candidate->name == name; });
        if (found == inOrder.end())
            return nullptr;
        const auto listener = *found;
        inOrder.erase(found);
        listener->released = true;
        return listener;
    }

    // For a listener that was removed: waits for the calls of other threads, then drops the reference to the
    // handler.
    static void end(Listener& listener) {
        const DWORD own = GetCurrentThreadId();
        // Entries of the calling thread don't count: a handler that releases itself inside Invoke
        // would otherwise wait for its own return for ever.
        platform::wait([&] {
            return std::all_of(listener.deliveries.begin(), listener.deliveries.end(),
                               [&](DWORD thread) { return thread == own; });
        });
        IP<_IEventHandler> former; // released after the Change: its destructor may re-enter here
        platform::Change change;
        std::swap(former, listener.handler);
    }

    bool release(const std::string& name) {
        std::shared_ptr<Listener> listener;
        {
            platform::Change change;
            listener = takeOut(name);
        }
        if (listener)
            end(*listener);
        return listener != nullptr;
    }

    void releaseAll() {
        std::vector<std::shared_ptr<Listener>> all;
        {
            platform::Change change;
            all.swap(inOrder);
            // All are marked before the first wait, so a FireEvent that has already copied the
            // list skips those it hasn't reached yet.
            for (const auto& listener : all)
                listener->released = true;
        }
        for (const auto& listener : all)
            end(*listener);
    }

    void deliver(Listener& listener, _IEvent* event, const void* row) {
        const DWORD own = GetCurrentThreadId();
        IP<_IEventHandler> handler; // it may be released inside its own call
        {
            platform::Change change;
            // The check and the entry in `deliveries` share one Change. Either the release comes
            // first and the handler isn't called, or end() finds this thread listed and waits for
            // it.
            if (listener.released)
                return;
            handler = listener.handler;
            listener.deliveries.push_back(own);
        }
        handler->Invoke(event, nullptr, row);
        // Dropped while the delivery is still listed, so that this copy no longer keeps the
        // handler alive once end() stops waiting.
        handler.Release();
        platform::Change change;
        // Takes out one entry only. A handler whose own call fires an event that comes back to it
        // has its thread listed twice, as {7, 7}; the inner return leaves {7}, and a release from
        // another thread goes on waiting.
        listener.deliveries.erase(std::find(listener.deliveries.begin(), listener.deliveries.end(), own));
    }
};

class Source : public platform::Object<IEventSource> {
public:
    Source(std::string name, std::shared_ptr<Listeners> listeners)
        : name(std::move(name)), listeners(std::move(listeners)) {}

    HRESULT CreateEvent(const char* event, _IEvent** object) override {
        const Pair pair{name, event};
        {
            platform::Change change;
            if (!listeners->templates.count(pair))
                return E_FAIL;
        }
        return CComPtr<_IEvent>(new Event(pair)).CopyTo(object);
    }

    HRESULT FireEvent(_IEvent* event, LONG) override {
        // Null and foreign implementations of _IEvent both end here, since the pair of names is
        // read from Event itself.
        const auto* own = dynamic_cast<Event*>(event);
        if (!own)
            return E_INVALIDARG;
        // Handlers may release the event, this source and its root.
        const CComPtr<_IEvent> keptEvent = event;
        const CComPtr<IEventSource> keptSource = this;
        const auto all = listeners;

        std::vector<std::shared_ptr<Listener>> present;
        {
            platform::Change change;
            // Handlers are called from a copy, so they may register and release meanwhile. One
            // that is added during the delivery doesn't get this event.
            present = all->inOrder;
        }
        for (const auto& listener : present) {
            // Only the first matching row counts, so a handler that lists a pair twice is called
            // once. The rows need no Change here: they are complete before the listener enters the
            // list and stay as they are.
            const auto row = std::find_if(listener->rows.begin(), listener->rows.end(),
                                          [&](const Row& candidate) { return candidate.name == own->name; });
            if (row != listener->rows.end())
                all->deliver(*listener, event, row->row);
        }
        return S_OK;
    }

private:
    const std::string name;
    const std::shared_ptr<Listeners> listeners;
};

class EventManager : public platform::Object<IEventManager> {
public:
    EventManager() {
        for (const auto& known : knownEvents())
            listeners->templates.insert({known.source, known.event});
    }

    HRESULT RegisterEventHandler(IP<_IEventHandler> handler, const char* name) override {
        TOOLKIT_CALL("HM::IEventManager::RegisterEventHandler");
        if (FAILED(handler.query()) || !name)
            return E_INVALIDARG;
        auto listener = std::make_shared<Listener>();
        listener->name = name;
        listener->handler = handler;
        LONG count = 0;
        handler->GetEntryCount(&count);
        // The entries are read once, outside any Change because this calls into the handler. Those
        // that fail are left out.
        for (LONG i = 0; i < count; ++i) {
            const char *source = "", *event = "";
            const void* row = nullptr;
            if (SUCCEEDED(handler->GetEntry(i, &source, &event, &row)))
                listener->rows.push_back({{source, event}, row});
        }
        const auto all = listeners;
        std::shared_ptr<Listener> former;
        {
            platform::Change change;
            // A name that is in use passes to the new handler within one Change, so no event finds
            // both or neither in the list. The new one goes to the end of the order, not to the
            // former's place.
            former = all->takeOut(name);
            all->inOrder.push_back(listener);
        }
        if (former)
            all->end(*former);
        return S_OK;
    }
    HRESULT ReleaseEventHandler(const char* name) override {
        TOOLKIT_CALL("HM::IEventManager::ReleaseEventHandler");
        // Dropping the handler may release the last other reference to this manager.
        const CComPtr<IEventManager> kept = this;
        return listeners->release(name) ? S_OK : E_FAIL;
    }
    HRESULT RegisterEventTemplate(const char* source, const char* event) override {
        platform::Change change;
        listeners->templates.insert({source, event});
        return S_OK;
    }
    HRESULT ActivateEventSource(const char* source, const char* instance, IEventSource** object) override {
        platform::Change change;
        // The first call for an instance name creates its source; later calls get the same one,
        // whatever `source` they pass.
        auto& entry = sources[instance];
        if (!entry)
            entry = new Source(source, listeners);
        return entry.CopyTo(object);
    }

    void releaseAll() {
        const auto all = listeners;
        all->releaseAll();
    }

private:
    const std::shared_ptr<Listeners> listeners = std::make_shared<Listeners>();
    std::map<std::string, CComPtr<IEventSource>> sources; // by instance name
};

} // namespace

CComPtr<IEventManager> makeEventManager() { return new EventManager; }
// Does nothing for a manager of another class.
void releaseHandlers(IEventManager& manager) {
    if (auto* own = dynamic_cast<EventManager*>(&manager))
        own->releaseAll();
}

// The source name serves as the instance name too, so callers that name the same source share one
// object. A null root gives E_FAIL.
HRESULT createEvent(IHollowmere* root, const char* source, const char* event, CComPtr<IEventSource>& origin,
                    CComPtr<_IEvent>& object) {
    IP<IEventManager> manager;
    HRESULT result = root ? root->GetEventManager(manager.Reset()) : E_FAIL;
    if (SUCCEEDED(result))
        result = manager.query();
    if (SUCCEEDED(result))
        result = manager->ActivateEventSource(source, source, &origin);
    return SUCCEEDED(result) ? origin->CreateEvent(event, &object) : result;
}

// Returns the event after its delivery, so that the caller can read the parameters as the handlers
// left them; null if it couldn't be created. A parameter that can't be created is left out, and
// the event is fired all the same.
CComPtr<_IEvent> fire(IHollowmere* root, const char* source, const char* event,
                      const std::vector<EventParameter>& parameters) {
    CComPtr<IEventSource> origin;
    CComPtr<_IEvent> object;
    if (FAILED(createEvent(root, source, event, origin, object)))
        return nullptr;
    for (const auto& parameter : parameters) {
        CComPtr<IDSVar> value;
        if (SUCCEEDED(object->CreateEventParam(parameter.name, &value)))
            copyValue(*makeValue(parameter.content), *value);
    }
    origin->FireEvent(object, 0);
    return object;
}

} // namespace HM
