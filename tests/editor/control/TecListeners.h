// What a host hears from the text editor.
#pragma once

#include "tests/editor/HostedTec.h"
#include "toolkit/host/CharacterProperties.h"

// Listens on both event interfaces and writes into one list: "script 1; selection".
class TecEvents {
public:
    // Connects both sinks and drops the cookies, since they are not disconnected by hand. The
    // control may therefore hold the sinks longer than this object lives, which is why the list is
    // shared with them.
    explicit TecEvents(ITec* control) {
        DWORD cookie = 0;
        EXPECT_EQ(AtlAdvise(control, CComPtr<IUnknown>(new Script(heard)), DIID__ITecEvents, &cookie), S_OK);
        EXPECT_EQ(AtlAdvise(control, CComPtr<IUnknown>(new Direct(heard)), IID_ITecEvents, &cookie), S_OK);
    }
    ~TecEvents() {
        // The sinks may still be called after this, and the callback usually refers to local
        // variables of the test. Emptying it keeps a late event from reaching them.
        heard->then = [] {};
    }

    // Hands over the list and empties it, so two calls in a row show just what happened between
    // them.
    std::string take() { return std::exchange(heard->text, {}); }
    const DORVCHARACTER& character() const { return heard->character; }
    void onEach(std::function<void()> then) { heard->then = std::move(then); }

private:
    struct Heard {
        std::string text;
        DORVCHARACTER character{};
        std::function<void()> then = [] {};

        // Writes the line before running the callback, so an event that the callback causes is
        // listed after the one that led to it.
        HRESULT add(const std::string& line) {
            text += (text.empty() ? "" : "; ") + line;
            const auto lines = then; // they may replace themselves
            lines();
            return E_FAIL; // nobody looks at it
        }
    };

    struct Script final : platform::Object<IDispatch> {
        explicit Script(std::shared_ptr<Heard> heard) : heard(std::move(heard)) {}
        // Answers to the event interface's own id, because a control asks a sink for that id and
        // not just for IDispatch.
        void* find(REFIID id) override {
            return id == DIID__ITecEvents ? static_cast<IDispatch*>(this) : nullptr;
        }
        HRESULT GetTypeInfoCount(UINT*) override { return E_NOTIMPL; }
        HRESULT GetTypeInfo(UINT, LCID, ITypeInfo**) override { return E_NOTIMPL; }
        HRESULT GetIDsOfNames(REFIID, LPOLESTR*, UINT, LCID, DISPID*) override { return E_NOTIMPL; }
        HRESULT Invoke(DISPID id, REFIID, LCID, WORD, DISPPARAMS* arguments, VARIANT*, EXCEPINFO*,
                       UINT*) override {
            // Character properties travel as a record in a single argument, and the list shows
            // whether one arrived.
            const bool record = arguments->cArgs == 1 && arguments->rgvarg[0].vt == VT_RECORD;
            return heard->add("script " + std::to_string(id) + (record ? " record" : ""));
        }
        const std::shared_ptr<Heard> heard;
    };

    struct Direct final : platform::Object<ITecEvents> {
        explicit Direct(std::shared_ptr<Heard> heard) : heard(std::move(heard)) {}
        HRESULT SelChange() override { return heard->add("selection"); }
        HRESULT CharacterProperties(VARIANT record) override {
            // The record belongs to the caller, so it is copied while the call lasts.
            heard->character = *static_cast<DORVCHARACTER*>(record.pvRecord);
            // The code is cut to one char, which suits the plain letters in the tests.
            return heard->add(std::string("character ") + char(heard->character.Code));
        }
        HRESULT PopupRect() override { return heard->add("popup"); }
        HRESULT TrainingDataChange() override { return heard->add("training"); }
        HRESULT UserDictRequired() override { return heard->add("dictionary"); }
        const std::shared_ptr<Heard> heard;
    };

    const std::shared_ptr<Heard> heard = std::make_shared<Heard>();
};

// Connects a new listener for one interface and returns it, so that the test can read what it
// heard. The interface has to be named because the cast and __uuidof both depend on it.
template <class Listener, class Interface>
CComPtr<Listener> listen(IUnknown* control) {
    const CComPtr<Listener> listener = new Listener;
    DWORD cookie = 0;
    EXPECT_EQ(AtlAdvise(control, static_cast<Interface*>(listener), __uuidof(Interface), &cookie), S_OK);
    return listener;
}
inline auto listenToProperties(IUnknown* control) {
    return listen<PropertyListener, IPropertyNotifySink>(control);
}
inline auto listenAsHelper(IUnknown* control) {
    return listen<HelperCallback, ICmnVisualUIHelperCallback>(control);
}

// Creates the bare object with no host and no window; the returned pointer is the sole reference
// taken here.
inline CComPtr<ITec> withoutWindow() {
    CComPtr<ITec> control;
    EXPECT_EQ(control.CoCreateInstance(CLSID_Tec), S_OK);
    return control;
}
