// A control in a window of its own, driven as a program does that knows only its interfaces.
#pragma once

#include "frame/control/CmnVisual.h"
#include "platform/atl/Host.h"
#include "platform/com/Connect.h"
#include "platform/com/Streams.h"
#include "platform/robot/Robot.h"
#include "platform/user/System.h"
#include "tests/LoadedLibrary.h"

#include <functional>
#include <string>
#include <vector>

// A VT_BOOL holds -1 for true and 0 for false. The type has to be given, since a bare SHORT would
// make the variant a VT_I2.
inline const CComVariant yes(VARIANT_TRUE, VT_BOOL), no(VARIANT_FALSE, VT_BOOL);
inline const CComVariant one(SHORT(1), VT_BOOL); // neither true nor false

// The base has loaded the library before this body runs, so its entry points can be called.
// Controls are then found by name or class id through what this writes to the registry, so an
// object of this type must stand before the first control is created.
struct RegisteredLibrary : LoadedLibrary {
    RegisteredLibrary() { EXPECT_EQ(call("DllRegisterServer"), S_OK); }
};

template <class Interface>
class HostedControl {
public:
    // A failed step is reported but does not end the constructor, so `control` stays null if the
    // creation fails.
    HostedControl(LPCWSTR name, RECT place) {
        window.Create(nullptr, place, nullptr, WS_POPUP | WS_VISIBLE);
        EXPECT_EQ(window.CreateControl(name), S_OK);
        EXPECT_EQ(window.QueryControl(&control), S_OK);
    }
    // The reference goes before the window. A test may have destroyed the window itself, even
    // inside an event of the control, hence the question.
    ~HostedControl() {
        control.Release();
        if (window.IsWindow())
            window.DestroyWindow();
    }

    CAxWindow window;
    CComPtr<Interface> control;

    platform::Seen own() const { return GetWindow(window, GW_CHILD); } // the control's window

    // Goes from name to DISPID to value, as a script would. If the lookup fails, the test is
    // marked as failed and the variant comes back empty.
    CComVariant get(LPCWSTR property) const {
        CComVariant value;
        EXPECT_EQ(platform::getProperty(control, id(property), &value), S_OK);
        return value;
    }
    void put(LPCWSTR property, const CComVariant& value) const {
        // Failures are negative HRESULTs, so this accepts S_FALSE as well as S_OK.
        EXPECT_GE(platform::putProperty(control, id(property), value), S_OK);
    }
    void activate(bool active) const {
        if (active) {
            CComQIPtr<IOleObject>(control)->DoVerb(OLEIVERB_SHOW, nullptr, nullptr, 0, nullptr, nullptr);
        } else {
            SetFocus(nullptr); // the host would get it, and activate the control again
            CComQIPtr<IOleInPlaceObject>(control)->InPlaceDeactivate();
        }
    }

private:
    DISPID id(LPCWSTR name) const {
        // Stays DISPID_UNKNOWN if the control does not know the name.
        DISPID result = DISPID_UNKNOWN;
        EXPECT_EQ(control->GetIDsOfNames(IID_NULL, const_cast<LPOLESTR*>(&name), 1, 0, &result), S_OK);
        return result;
    }
};

inline std::vector<uint8_t> bytesOf(IStream* stream) {
    const auto contents = platform::contents(stream);
    return {contents.begin(), contents.end()};
}
// The second argument of Save asks the control to clear its dirty flag, so saving through here can
// change what IsDirty says afterwards.
inline std::vector<uint8_t> saved(IUnknown* control) {
    const CComPtr<IStream> stream = platform::makeStream();
    EXPECT_EQ(CComQIPtr<IPersistStreamInit>(control)->Save(stream, TRUE), S_OK);
    return bytesOf(stream);
}

// What a control that has no window draws for its host, on 200 x 40 pixels of a system colour.
inline std::shared_ptr<platform::Surface> drawnWithoutWindow(platform::Robot& robot, const CLSID& id,
                                                             int background) {
    CComPtr<IViewObjectEx> control;
    EXPECT_EQ(control.CoCreateInstance(id), S_OK);
    RECT bounds{0, 0, 200, 40};
    CWindow paper;
    paper.Create(u"Static", nullptr, bounds, nullptr, WS_POPUP | WS_VISIBLE);
    // The new window settles first: its own painting, if it came after the drawing below, would
    // cover it.
    robot.idle();
    const HDC context = paper.GetDC();
    // The colour stays visible wherever the control leaves its ground unpainted.
    FillRect(context, &bounds, GetSysColorBrush(background));
    EXPECT_EQ(
        control->Draw(DVASPECT_CONTENT, -1, nullptr, nullptr, nullptr, context, &bounds, nullptr, nullptr, 0),
        S_OK);
    paper.ReleaseDC(context);
    // The picture is taken while the window still exists; the shared pointer keeps it after that.
    const auto picture = platform::Seen(paper).picture();
    paper.DestroyWindow();
    return picture;
}

// Keeps the DISPIDs in the order of the notifications, repeated ones too. A request for permission
// counts as a test failure and is refused with S_FALSE.
class PropertyListener final : public platform::Object<IPropertyNotifySink> {
public:
    std::vector<DISPID> changed;
    HRESULT OnChanged(DISPID id) override {
        changed.push_back(id);
        return S_OK;
    }
    HRESULT OnRequestEdit(DISPID) override {
        ADD_FAILURE() << "nobody is asked";
        return S_FALSE;
    }
};

// What a control tells its host while it works.
class HelperCallback final : public platform::Object<ICmnVisualUIHelperCallback> {
public:
    // The calls in their order, each closed by a semicolon, as in "help 10;help 108;". Status
    // texts are not among them: `status` keeps the last one.
    std::string heard;
    std::u16string status;
    std::u16string tip; // in place of a control's own
    VARIANT_BOOL cancel = VARIANT_FALSE;
    // Runs inside SetMessageString, after `status` is set, so a test can act in the middle of the
    // control's work.
    std::function<void()> onStatus = [] {};

    HRESULT SetMessageString(BSTR text) override {
        status = platform::view(text);
        onStatus();
        return S_OK;
    }
    HRESULT SetHelp(VARIANT_BOOL, LONG id) override {
        heard += "help " + std::to_string(id) + ";";
        return S_OK;
    }
    HRESULT SetToolTip(LONG id, BSTR* text) override {
        heard += "tip " + std::to_string(id) + " " + platform::toUtf8(platform::view(*text)) + ";";
        // The log has the text that the control offered, before it is replaced. SysReAllocString
        // frees that string and puts the new one in its place, which the caller then owns.
        if (!tip.empty())
            SysReAllocString(text, tip.c_str());
        return S_OK;
    }
    HRESULT EnterModal(VARIANT_BOOL* result) override { return *result = cancel, heard += "enter;", S_OK; }
    HRESULT LeaveModal() override { return heard += "leave;", S_OK; }
};

// The control's property pages in their frame, where `lines` use them.
template <class Hosted>
struct PropertyPagesTest : testing::Test {
    // The order of these members matters. The library must be registered before the host creates
    // the control, and the control must be gone before the library with its code is freed.
    platform::Robot robot;
    RegisteredLibrary library;
    Hosted host;

    void inFrame(const std::function<void(platform::Seen frame)>& lines) {
        // Queued before the verb is called, because the frame opens inside DoVerb.
        robot.next(platform::Robot::Dialog, lines);
        EXPECT_EQ(CComQIPtr<IOleObject>(host.control)
                      ->DoVerb(OLEIVERB_PROPERTIES, nullptr, nullptr, 0, host.window, nullptr),
                  S_OK);
    }
};
