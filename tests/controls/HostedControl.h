// A control in a window of its own, driven as a program does that knows only its interfaces.
#pragma once

#include "module/CmnVisual.h"
#include "platform/atl/Host.h"
#include "platform/com/Connect.h"
#include "platform/robot/Robot.h"
#include "tests/LoadedLibrary.h"

#include <string>
#include <vector>

struct RegisteredLibrary : LoadedLibrary {
    RegisteredLibrary() { EXPECT_EQ(call("DllRegisterServer"), S_OK); }
};

template <class Interface>
class HostedControl {
public:
    HostedControl(LPCWSTR name, RECT place) {
        window.Create(nullptr, place, nullptr, WS_POPUP | WS_VISIBLE);
        EXPECT_EQ(window.CreateControl(name), S_OK);
        EXPECT_EQ(window.QueryControl(&control), S_OK);
    }
    ~HostedControl() {
        control.Release();
        if (window.IsWindow())
            window.DestroyWindow();
    }

    CAxWindow window;
    CComPtr<Interface> control;

    platform::Seen own() const { return GetWindow(window, GW_CHILD); } // the control's window

    CComVariant get(LPCWSTR property) const {
        CComVariant value;
        EXPECT_EQ(platform::getProperty(control, id(property), &value), S_OK);
        return value;
    }
    void put(LPCWSTR property, const CComVariant& value) const {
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
        DISPID result = DISPID_UNKNOWN;
        EXPECT_EQ(control->GetIDsOfNames(IID_NULL, const_cast<LPOLESTR*>(&name), 1, 0, &result), S_OK);
        return result;
    }
};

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
    std::string heard;
    std::u16string status;
    std::u16string tip; // in place of a control's own
    VARIANT_BOOL cancel = VARIANT_FALSE;

    HRESULT SetMessageString(BSTR text) override { return status = platform::view(text), S_OK; }
    HRESULT SetHelp(VARIANT_BOOL, LONG id) override {
        heard += "help " + std::to_string(id) + ";";
        return S_OK;
    }
    HRESULT SetToolTip(LONG id, BSTR* text) override {
        heard += "tip " + std::to_string(id) + " " + platform::toUtf8(platform::view(*text)) + ";";
        if (!tip.empty())
            SysReAllocString(text, tip.c_str());
        return S_OK;
    }
    HRESULT EnterModal(VARIANT_BOOL* result) override { return *result = cancel, heard += "enter;", S_OK; }
    HRESULT LeaveModal() override { return heard += "leave;", S_OK; }
};
