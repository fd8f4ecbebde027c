#include "desktop/DragOut.h"

#include "desktop/SelectionReader.h"
#include "platform/com/OutsideTargets.h"
#include "platform/user/Input.h"

#include <SDL.h>
#include <SDL_syswm.h>

#include <algorithm>
#include <array>
#include <utility>

namespace desktop {

namespace {

constexpr DWORD patience = 1000;  // with a program that says nothing
constexpr DWORD attention = 400;  // of a program that asks for data as soon as the pointer enters
constexpr DWORD hesitation = 100; // some say no before each yes, or answer for the place before

xcb_window_t onServer(SDL_Window* window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    return SDL_GetWindowWMInfo(window, &info) ? xcb_window_t(info.info.x11.window) : 0;
}

} // namespace

// Meanwhile, the pointer shows what that program has last said.
class DragOut::Target : public platform::Object<IDropTarget> {
public:
    Target(DragOut& drag, const DropWindow& place) : place(place), drag(drag) {}

    HRESULT DragEnter(IDataObject* data, DWORD keys, POINTL point, DWORD* effect) override {
        drag.offer(data);
        enter();
        return DragOver(keys, point, effect);
    }

    HRESULT DragOver(DWORD keys, POINTL, DWORD* effect) override {
        const bool isDown = keys & (MK_LBUTTON | MK_RBUTTON | MK_MBUTTON);
        if (accepts || platform::seat().now() >= refusedAt + hesitation)
            willing = accepts;
        if (isDown)
            ask();
        *effect &= (isDown ? willing : isWillingNow()) ? DROPEFFECT_COPY : DROPEFFECT_NONE;
        return S_OK;
    }

    HRESULT DragLeave() override {
        send("XdndLeave", {});
        return S_OK;
    }

    HRESULT Drop(IDataObject*, DWORD, POINTL, DWORD* effect) override {
        // A page may have to be recognised first, which takes longer than some programs wait for their data.
        if (drag.render(drag.types.front()).empty()) {
            *effect = DROPEFFECT_NONE;
            return DragLeave();
        }
        send("XdndDrop", {0, drag.since});
        drag.waitFor([this] { return !drag.data; }); // a slow program still gets them afterwards
        *effect = DROPEFFECT_COPY;
        return S_OK;
    }

    void Hear(const xcb_client_message_event_t& message) {
        if (message.data.data32[0] != place.window)
            return;
        if (message.type == own().Atom("XdndFinished")) {
            drag.data.Release();
            drag.rendered.clear();
        }
        if (message.type != own().Atom("XdndStatus"))
            return;
        asked = false;
        if (std::exchange(accepts, message.data.data32[1] & 1) && !accepts)
            refusedAt = platform::seat().now();
    }

    DropWindow place;

private:
    SelectionWindow& own() const { return drag.owner.Window(); }

    void enter() {
        asked = accepts = willing = drag.wasSlow = false;
        std::array<uint32_t, 4> values{place.version << 24 | (drag.types.size() > 3)};
        for (size_t i = 0; i < drag.types.size() && i < 3; ++i)
            values[i + 1] = own().Atom(drag.types[i]);
        send("XdndEnter", values);
    }

    // The button is up, so the answer for this place counts.
    bool isWillingNow() {
        bool takes = false;
        for (int questions = 0; hears() && questions < 3 && isAnswered(); ++questions) {
            ask();
            takes = isAnswered() && platform::wait([this] { return accepts; }, platform::after(hesitation));
            if (takes && !drag.wasSlow)
                break;
        }
        return takes;
    }

    bool isAnswered() {
        return drag.waitFor([this] { return !asked; });
    }

    void ask() {
        const uint32_t point = uint32_t(place.point.x) << 16 | uint16_t(place.point.y);
        if (asked)
            return;
        if (drag.wasSlow) { // it has given up, and asks for data again only when the pointer comes anew
            DragLeave();
            enter();
        }
        asked = send("XdndPosition", {0, point, drag.since, own().Atom("XdndActionCopy")});
    }

    // Whether this place may take anything, and there is something for other programs.
    bool hears() const { return place.window && !drag.types.empty(); }

    bool send(const char* type, const std::array<uint32_t, 4>& values) const {
        if (!hears())
            return false;
        xcb_client_message_event_t message{.window = place.window, .type = own().Atom(type)};
        message.data.data32[0] = own().window;
        std::ranges::copy(values, message.data.data32 + 1);
        own().Send(place.receiver, message);
        drag.latest = platform::seat().now();
        return true;
    }

    DragOut& drag;
    bool asked = false;
    bool accepts = false; // by the latest answer
    platform::Moment refusedAt = 0;
    bool willing = false; // for longer than a moment
};

DragOut::DragOut(SDL_Window* window)
    : window(onServer(window)),
      owner(
          "XdndSelection", INFINITE, [this](const std::string& type) { return render(type); },
          [this](const xcb_client_message_event_t& message) { hear(message); }) {
    platform::setOutsideTargets([this](POINT point) { return targetAt(point); });
}

DragOut::~DragOut() { platform::setOutsideTargets(nullptr); }

CComPtr<IDropTarget> DragOut::targetAt(POINT point) {
    const auto place = FindDropWindow(owner.Window(), window, point);
    if (!place)
        return nullptr;
    if (!target || target->place.window != place->window)
        target = platform::make<Target>(*this, *place);
    target->place = *place;
    return target.p;
}

void DragOut::offer(IDataObject* dragged) {
    if (data.IsEqualObject(dragged))
        return;
    data = dragged;
    rendered.clear();
    types = TypesOf(*dragged);
    if (types.empty()) // such as pages, which only this program knows
        return;
    since = SelectionReader().Now();
    owner.Offer(types, since);
    SelectionWindow& own = owner.Window();
    std::vector<xcb_atom_t> atoms;
    for (const std::string& type : types)
        atoms.push_back(own.Atom(type));
    xcb_change_property(own.connection, XCB_PROP_MODE_REPLACE, own.window, own.Atom("XdndTypeList"),
                        XCB_ATOM_ATOM, 32, uint32_t(atoms.size()), atoms.data());
}

// Some programs ask again at every move. What can't be had once, such as the text of a page whose recognition
// was stopped, isn't tried in another form.
Bytes DragOut::render(const std::string& type) {
    if (const auto known = rendered.find(type); known != rendered.end())
        return known->second;
    const CComPtr<IDataObject> source = std::exchange(data, nullptr);
    const platform::Moment start = platform::seat().now();
    Bytes bytes = source ? DataAs(type, *source.p) : Bytes();
    latest = platform::seat().now();
    wasSlow |= latest >= start + attention;
    if (!bytes.empty()) {
        data = source;
        rendered[type] = bytes;
    }
    return bytes;
}

void DragOut::hear(const xcb_client_message_event_t& message) {
    if (target)
        target->Hear(message);
    latest = platform::seat().now();
}

// Whatever the other program says or asks prolongs its time.
bool DragOut::waitFor(const std::function<bool()>& ready) {
    platform::Moment end = 0;
    while (end != latest + patience) {
        end = latest + patience;
        if (platform::wait(ready, end))
            return true;
    }
    return false;
}

} // namespace desktop
