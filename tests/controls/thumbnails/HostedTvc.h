// The thumbnail control in a window of its own, driven as a program does that knows only its interfaces.
#pragma once

#include "controls/thumbnails/TvcTypes.h"
#include "platform/com/Streams.h"
#include "tests/controls/HostedControl.h"
#include "tests/controls/thumbnails/ThumbnailRig.h"

// Positions are computed for three columns of tiles, 100 wide and 120 high, in an unscrolled view.
// A test that scrolls or resizes it can't use `tile` as it is.
class HostedTvc : public HostedControl<ITvc> {
public:
    // Room for three columns and rows of pages.
    explicit HostedTvc(int left = 0) : HostedControl(u"Lumeric.Tvc", {left, 0, left + 330, 370}) {}

    bool enabled(TVCCOMMAND command) const {
        // Both start with the opposite of what a plain enabled command reports, so a result that
        // was never written doesn't pass for one.
        VARIANT_BOOL checked = VARIANT_TRUE, enabled = VARIANT_FALSE;
        EXPECT_EQ(control->GetCommandState(command, &checked, &enabled), S_OK);
        EXPECT_EQ(checked, VARIANT_FALSE);
        return enabled == VARIANT_TRUE;
    }

    Seen view() const { return GetWindow(own(), GW_CHILD); }
    // Index 4 is in column 1 and row 1, so its spot is 100 + 50 across and 120 + 60 down.
    Spot tile(int index, int across = 50) const {
        return view().at(index % 3 * 100 + across, index / 3 * 120 + 60);
    }
};

// Listeners write what they hear into a common list, each under its own name.
struct Heard {
    std::vector<std::string> lines;
    // Empties the list as it returns it, so the next check sees new lines only.
    std::vector<std::string> take() { return std::exchange(lines, {}); }
};

// Hears events through IDispatch, as a script does. `heard` is kept by reference and must outlive
// the listener.
class ScriptListener final : public platform::Object<IDispatch> {
public:
    explicit ScriptListener(Heard& heard, REFIID events = DIID__ITvcEvents) : heard(heard), events(events) {}
    CComVariant answer; // given to questions, unless empty
    // Runs after the line is recorded and the answer given, but before the caller gets control
    // back, so a test can interfere in the middle of an event.
    std::function<void()> onCalled = [] {};

    // A dispatch interface has the methods of IDispatch, so the event identifier is answered with
    // that pointer.
    void* find(REFIID id) override { return id == events ? static_cast<IDispatch*>(this) : nullptr; }
    HRESULT GetTypeInfoCount(UINT*) override { return E_NOTIMPL; }
    HRESULT GetTypeInfo(UINT, LCID, ITypeInfo**) override { return E_NOTIMPL; }
    HRESULT GetIDsOfNames(REFIID, LPOLESTR*, UINT, LCID, DISPID*) override { return E_NOTIMPL; }
    HRESULT Invoke(DISPID id, REFIID, LCID, WORD flags, DISPPARAMS* arguments, VARIANT* result, EXCEPINFO*,
                   UINT*) override {
        std::string line = "script " + std::to_string(id);
        // Arguments arrive last first, so counting down restores their declared order. Event 2
        // with VARIANT_TRUE and the long 5 becomes "script 2 11:-1 3:5", each type number before
        // its value.
        for (UINT i = arguments->cArgs; i-- > 0;) {
            const VARIANT& value = arguments->rgvarg[i];
            line += " " + std::to_string(value.vt);
            // A pointer differs from run to run, so the line gets just its type and the object is
            // kept in `document`.
            if (value.vt == VT_DISPATCH)
                document = value.pdispVal;
            else
                line += ":" + std::to_string(value.vt == VT_UI4 ? value.lVal : value.iVal);
        }
        heard.lines.push_back(line);
        // Without an answer the caller's result stays untouched, which is how a script without a
        // return value behaves.
        if (result && answer.vt != VT_EMPTY)
            VariantCopy(result, &answer);
        onCalled();
        return S_OK;
    }
    CComPtr<IDispatch> document;

private:
    Heard& heard;
    const IID events;
};

// Hears the same kind of events through the ITvcEvents methods. Unlike the script listener it
// answers questions from the start, with yes. VARIANT_TRUE is written as -1, so a move of two
// pages to index 1 reads "direct drop -1 2 1".
class DirectListener final : public platform::Object<ITvcEvents> {
public:
    explicit DirectListener(Heard& heard) : heard(heard) {}
    VARIANT_BOOL answer = VARIANT_TRUE;

    HRESULT OnDropDone() override { return hear("direct done"); }
    HRESULT OnQueryDragEnabled(VARIANT_BOOL move, VARIANT_BOOL* enable) override {
        *enable = answer;
        return hear("direct drag " + std::to_string(move));
    }
    HRESULT OnQueryDropEnabled(IUnknown*, VARIANT_BOOL move, LONG count, LONG index,
                               VARIANT_BOOL* enable) override {
        *enable = answer;
        return hear("direct drop " + std::to_string(move) + " " + std::to_string(count) + " " +
                    std::to_string(index));
    }

private:
    HRESULT hear(const std::string& line) {
        heard.lines.push_back(line);
        return S_OK;
    }
    Heard& heard;
};
