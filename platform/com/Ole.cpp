#include "platform/com/Ole.h"

#include "platform/com/Listing.h"
#include "platform/core/Machine.h"


using namespace platform;

HRESULT OleTranslateColor(OLE_COLOR colour, HPALETTE, COLORREF* result) {
    COLORREF translated = colour;
    if ((colour & 0xFF000000) == 0x80000000) { // a system colour
        const auto& colours = machine().colours;
        if ((colour & 0xFFFFFF) >= colours.size())
            return E_INVALIDARG;
        translated = colours[colour & 0xFFFFFF];
    } else if (colour > 0x02FFFFFF) // 1 and 2 in the high byte ask for a palette, which no surface has
        return E_INVALIDARG;
    if (result)
        *result = translated & 0xFFFFFF;
    return S_OK;
}

namespace {

struct Listener {
    CComPtr<IAdviseSink> sink;
    DWORD connection;
};

void copyListener(const Listener& from, STATDATA& to) {
    to = {};
    to.dwConnection = from.connection;
    from.sink.CopyTo(&to.pAdvSink);
}

class AdviseHolder final : public Object<IOleAdviseHolder> {
  public:
    HRESULT Advise(IAdviseSink* sink, DWORD* connection) override {
        if (!sink || !connection)
            return E_INVALIDARG;
        return answer([&] {
            listeners.push_back({sink, ++last});
            *connection = last;
            return S_OK;
        });
    }
    HRESULT Unadvise(DWORD connection) override {
        for (auto listener = listeners.begin(); listener != listeners.end(); ++listener)
            if (listener->connection == connection) {
                const Listener removed = std::move(*listener);
                listeners.erase(listener);
                return S_OK;
            }
        return OLE_E_NOCONNECTION;
    }
    HRESULT EnumAdvise(IEnumSTATDATA** connections) override {
        if (!connections)
            return E_INVALIDARG;
        return answer([&] {
            *connections = make<Listing<IEnumSTATDATA, Listener, STATDATA, copyListener>>(listeners).Detach();
            return S_OK;
        });
    }
    HRESULT SendOnRename(IUnknown* moniker) override {
        return tell([&](IAdviseSink& sink) { sink.OnRename(moniker); });
    }
    HRESULT SendOnSave() override {
        return tell([](IAdviseSink& sink) { sink.OnSave(); });
    }
    HRESULT SendOnClose() override {
        return tell([](IAdviseSink& sink) { sink.OnClose(); });
    }

  private:
    // A copy: a listener may leave while it is told.
    template <class Function> HRESULT tell(Function function) {
        return answer([&] {
            const CComPtr<IOleAdviseHolder> hold(this);
            for (const Listener& listener : std::vector<Listener>(listeners))
                function(*listener.sink.p);
            return S_OK;
        });
    }

    std::vector<Listener> listeners;
    DWORD last = 0;
};

} // namespace

HRESULT CreateOleAdviseHolder(IOleAdviseHolder** holder) {
    if (!holder)
        return E_INVALIDARG;
    return answer([&] {
        *holder = make<AdviseHolder>().Detach();
        return S_OK;
    });
}
