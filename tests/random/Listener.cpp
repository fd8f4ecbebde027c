/*
 * Hears everything a control tells its host and passes it on as a callback with the event's name.
 * listenTo() finds the control's own event interface in the type table, makes a Listener and
 * connects it to every callback interface it knows. Events of the control's own interface arrive
 * in Invoke(), which finds the name by number; the others have a method each, mostly ending in
 * heard(). The callback's Reply matters only where an event has something to give back. No cookie
 * is kept, so nothing here ever ends a connection.
 */
#include "tests/random/Listener.h"

#include "controls/docmanager/documentview/DvcTypes.h"
#include "controls/workflow/bar/WbcTypes.h"
#include "frame/control/CmnVisual.h"
#include "platform/com/Connect.h"
#include "platform/com/Ole.h"
#include "platform/core/Text.h"
#include "tests/random/RandomCall.h"
#include "toolkit/support/NoAutomation.h"

namespace {

using Callback = std::function<Reply(const std::string& event)>;

// Null for a control without events.
const platform::Type* eventsOf(IDispatch* control) {
    // The control has to offer IPersist, and its class has to be in the type table.
    CLSID clsid;
    CComQIPtr<IPersist>(control)->GetClassID(&clsid);
    // The flags are compared as a whole, so only an interface that is both default and source, and
    // nothing else besides, is taken.
    for (const platform::Implemented& each : platform::findType(clsid)->interfaces)
        if (each.flags == (IMPLTYPEFLAG_FDEFAULT | IMPLTYPEFLAG_FSOURCE))
            return platform::findType(*each.guid);
    return nullptr;
}

// The workflow bar and the document view have events that only their own interfaces deliver.
class Listener final : public toolkit::NoAutomation<
                           platform::Object<IDispatch, ICmnVisualUIHelperCallback, IPropertyNotifySink,
                                            IResourceProvider, IWbcEvents, IDvcEvents>> {
public:
    Listener(Callback callback, const platform::Type* events)
        : callback(std::move(callback)), events(events) {}

    void connect(IUnknown* control) {
        DWORD cookie = 0;
        // A control without events gets IID_NULL, for which no connection is made. The cookie is
        // overwritten each time, as nobody needs it.
        for (const IID& id : {IID_ICmnVisualUIHelperCallback, IID_IPropertyNotifySink, IID_IResourceProvider,
                              IID_IWbcEvents, IID_IDvcEvents, events ? events->guid : IID_NULL})
            AtlAdvise(control, identity(), id, &cookie); // no control has them all
    }

    // Only a control for which eventsOf() found an interface is connected to raise its events
    // here, so the table of names is there.
    HRESULT Invoke(DISPID id, REFIID, LCID, WORD, DISPPARAMS* arguments, VARIANT* result, EXCEPINFO*,
                   UINT*) override {
        const Reply reply = callback(platform::toUtf8(events->find(id)->name));
        // Silence leaves the arguments and the result as they came, so the control goes by its own
        // defaults.
        if (reply == Reply::Silence)
            return S_OK;
        const VARIANT_BOOL consents = reply == Reply::Consent ? VARIANT_TRUE : VARIANT_FALSE;
        // COM passes arguments last one first. That doesn't matter here, as every boolean passed
        // by reference gets the same answer.
        for (const VARIANT& argument : std::span(arguments->rgvarg, arguments->cArgs))
            if (argument.vt == (VT_BYREF | VT_BOOL))
                *argument.pboolVal = consents;
        // The caller may want no result and pass null.
        return result ? CComVariant(consents, VT_BOOL).Detach(result) : S_OK;
    }
    HRESULT SetMessageString(BSTR) override { return heard("SetMessageString"); }
    HRESULT SetHelp(VARIANT_BOOL, LONG) override { return heard("SetHelp"); }
    // Consent puts the host's text in place of the offered one, Refusal empties it, and Silence
    // leaves it alone. SysReAllocString() frees the old string.
    HRESULT SetToolTip(LONG, BSTR* tip) override {
        if (const Reply reply = callback("SetToolTip"); reply != Reply::Silence)
            SysReAllocString(tip, reply == Reply::Consent ? u"The host's own tip" : u"");
        return S_OK;
    }
    HRESULT EnterModal(VARIANT_BOOL* cancel) override {
        // Writes only on a refusal; otherwise the value that the control has set stands.
        if (callback("EnterModal") == Reply::Refusal)
            *cancel = VARIANT_TRUE;
        return S_OK;
    }
    HRESULT LeaveModal() override { return heard("LeaveModal"); }
    HRESULT OnChanged(DISPID) override { return heard("OnChanged"); }
    // S_OK permits the change, whatever the callback replies.
    HRESULT OnRequestEdit(DISPID) override { return heard("OnRequestEdit"); }
    HRESULT ResourceCreated(RESOURCE_TYPE, VARIANT) override { return heard("ResourceCreated"); }
    HRESULT ResourceChanged(RESOURCE_TYPE, VARIANT) override { return heard("ResourceChanged"); }
    HRESULT GetResources(RESOURCE_TYPE type, VARIANT* resources) override {
        // Other types are turned down without telling the callback.
        if (type != RES_TYPE_WORKFLOW && type != RES_TYPE_ZONETEMPLATE)
            return S_FALSE;
        const LONG first = 0;
        resources->vt = VT_ARRAY | VT_BSTR;
        resources->parray = SafeArrayCreateVector(VT_BSTR, first, 1);
        // Putting a string into the array copies it, so the temporary may go at the end of the
        // line.
        SafeArrayPutElement(resources->parray, &first, CComBSTR(files::ofType(type)).m_str);
        return heard("GetResources");
    }

    HRESULT AdviseSize(LONG, LONG) override { return heard("AdviseSize"); }
    HRESULT QueryCloseDoc() override { return heard("QueryCloseDoc"); }
    HRESULT QueryCloseApp() override { return heard("QueryCloseApp"); }
    HRESULT QueryCloseMachine() override { return heard("QueryCloseMachine"); }
    HRESULT QueryDocument() override { return heard("QueryDocument"); }

    HRESULT ActiveDocumentChanged(LONG, IDispatch*) override { return heard("ActiveDocumentChanged"); }
    HRESULT DocumentTitleChanged(LONG, IDispatch*, BSTR) override { return heard("DocumentTitleChanged"); }
    HRESULT CloseDocument(LONG, IDispatch*) override { return heard("CloseDocument"); }
    HRESULT RegisterDocument(BSTR) override { return heard("RegisterDocument"); }
    HRESULT UnregisterDocument(BSTR) override { return heard("UnregisterDocument"); }

private:
    // A control asks for its event interface by that interface's own id. It gets the plain
    // IDispatch, since such events are all called through Invoke().
    void* find(REFIID iid) override {
        return events && iid == events->guid ? static_cast<IDispatch*>(this) : nullptr;
    }
    // The reply is dropped, as these events have no way to answer.
    HRESULT heard(const std::string& event) {
        callback(event);
        return S_OK;
    }

    const Callback callback;
    const platform::Type* const events;
};

} // namespace

void listenTo(IDispatch* control, Callback heard) {
    platform::make<Listener>(std::move(heard), eventsOf(control))->connect(control);
}
