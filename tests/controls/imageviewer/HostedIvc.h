// The image viewer in a window of its own, driven as a program does that knows only its interfaces, and what
// such a program hears.
#pragma once

#include "controls/imageviewer/IvcTypes.h"
#include "platform/com/Streams.h"
#include "platform/mfc/Frame.h"
#include "tests/controls/HostedControl.h"
#include "tests/controls/imageviewer/ImageViewRig.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"

// Drives the viewer through its COM interface and turns what it reports into text that a test can
// compare. HostedIvc runs commands and finds pixels, and addTextPage fills the page model that the
// control may be given. ScriptListener takes events through IDispatch and DirectListener through
// the typed interface; both write lines into a Heard, which must outlive them. A test reads those
// lines with take(), which also empties the list for the next step.
class HostedIvc : public HostedControl<IIvc> {
public:
    explicit HostedIvc(SIZE size = {500, 400}) : HostedControl(u"Lumeric.Ivc", {0, 0, size.cx, size.cy}) {}

    Seen view() const { return own().item(AFX_IDW_PANE_FIRST); }
    // A failed conversion is reported but doesn't end the test; the point then stays at 0, 0
    // unless the call wrote to it.
    Spot image(LONG x, LONG y) const { // a pixel of it, on the screen
        LONG windowX = 0, windowY = 0;
        EXPECT_EQ(control->ConvImgToWindow(x, y, &windowX, &windowY), S_OK);
        return view().at(windowX, windowY);
    }
    // Both answers start as false, so a call that fails without writing them counts as a disabled
    // command.
    bool enabled(LONG command) const {
        VARIANT_BOOL checked = VARIANT_FALSE, enabled = VARIANT_FALSE;
        EXPECT_EQ(control->GetCommandState(IVCTOOLBARBUTTON(command), &checked, &enabled), S_OK);
        return enabled == VARIANT_TRUE;
    }
    void run(LONG command) const { EXPECT_EQ(control->ExecuteCommand(IVCTOOLBARBUTTON(command)), S_OK); }
};

// A page with words on it, of half the size of a letter. `known`: its text is there already.
inline void addTextPage(const Pages& pages, const std::u16string& text, bool known = false) {
    PageDraft draft({8000, 6000});
    draft.text({500, 500, 7500, 1500}, text);
    draft.table({500, 2500, 7500, 5000}, {{u"a", u"b;c"}, {u"1", u"2"}}, {12, true});
    std::shared_ptr<store::Picture> picture;
    const auto placed = KernelComposePage(*draft.finish(), 150, picture);
    const auto page = pages.model().newPage(picture);
    // Otherwise the page gets the picture alone, and the words on it are still to be recognised.
    // Text and flags are set together, so that the state agrees with what the page holds.
    if (known) {
        page->text = placed;
        page->state |= HM::PS_RECOGNISED | HM::PS_TEXT;
    }
    pages.model().insert(-1, {page});
}

// Both listeners write into one list: "script 9 0" is the ninth event with its arguments.
class Heard {
public:
    std::string text;
    // Does nothing by default, because add() calls it unasked and an empty std::function would
    // throw.
    std::function<void()> onEvent = [] {};

    std::string take() { return std::exchange(text, {}); }
    // The line is in the list before onEvent runs, so a callback may look at its own event or
    // take() it.
    void add(const std::string& line) {
        text += (text.empty() ? "" : "; ") + line;
        onEvent();
    }
    // The variant has to hold an array of DORVRECT, as its type isn't checked here. A rectangle at
    // 10, 20 that is 30 wide and 40 high adds " 10,20 30x40".
    void addZone(const std::string& line, const VARIANT& rects) {
        std::string shape;
        for (const DORVRECT& rect : platform::elements<DORVRECT>(rects.parray))
            shape += " " + std::to_string(rect.left) + "," + std::to_string(rect.top) + " " +
                     std::to_string(rect.Width) + "x" + std::to_string(rect.Height);
        add(line + shape);
    }
};

class ScriptListener final : public platform::Object<IDispatch> {
public:
    explicit ScriptListener(Heard& heard) : heard(heard) {}
    // An event without an entry leaves the caller's cancel value as it came.
    std::map<DISPID, VARIANT_BOOL> cancel; // the answers to questions
    std::set<DISPID> deaf{3};              // not written down

    // Only the event interface is answered here, with the IDispatch pointer through which Invoke
    // is called.
    void* find(REFIID id) override {
        return id == DIID__IIvcEvents ? static_cast<IDispatch*>(this) : nullptr;
    }
    HRESULT GetTypeInfoCount(UINT*) override { return E_NOTIMPL; }
    HRESULT GetTypeInfo(UINT, LCID, ITypeInfo**) override { return E_NOTIMPL; }
    HRESULT GetIDsOfNames(REFIID, LPOLESTR*, UINT, LCID, DISPID*) override { return E_NOTIMPL; }
    HRESULT Invoke(DISPID id, REFIID, LCID, WORD, DISPPARAMS* arguments, VARIANT*, EXCEPINFO*,
                   UINT*) override {
        std::string line = "script " + std::to_string(id);
        // Index of the device context, counted from the last argument: with 5 and 7 the cancel
        // flag comes after it, with 6 and 8 it is last itself. UINT(-1) matches no index, so other
        // events keep all their numbers.
        const UINT context = id == 5 || id == 7   ? 1
                             : id == 6 || id == 8 ? 0
                                                  : UINT(-1); // another one each time
        // DISPPARAMS holds the arguments last first, so counting down writes them in declared
        // order. Event 7 for zone 2, active but not selected, becomes "script 7 2 yes no"; the
        // rectangles, the context and the cancel flag add nothing.
        for (UINT i = arguments->cArgs; i-- > 0;) {
            const VARIANT& value = arguments->rgvarg[i];
            if (value.vt == (VT_BOOL | VT_BYREF) && cancel.contains(id))
                *value.pboolVal = cancel[id];
            else if (value.vt == VT_I4 && i != context)
                line += " " + std::to_string(value.lVal);
            else if (value.vt == VT_BOOL)
                line += value.boolVal == VARIANT_TRUE ? " yes" : " no";
        }
        // A deaf event has still had its cancel answer set above.
        if (!deaf.contains(id))
            heard.add(line);
        return S_OK;
    }

private:
    Heard& heard;
};

class DirectListener final : public platform::Object<IIvcEvents> {
public:
    explicit DirectListener(Heard& heard) : heard(heard) {}
    VARIANT_BOOL cancelPaint = VARIANT_FALSE, cancelZone = VARIANT_FALSE;
    std::function<void(HDC)> draw = [](HDC) {}; // before the page

    HRESULT MouseButtonDown(LONG button, LONG x, LONG y) override { return hear("down", {button, x, y}); }
    HRESULT MouseButtonUp(LONG button, LONG x, LONG y) override { return hear("up", {button, x, y}); }
    HRESULT MouseMovedTo(LONG, LONG) override { return S_OK; }
    HRESULT ReorderingFinished() override { return hear("ordered", {}); }
    // The answer is set and draw has run before the line is added, so onEvent finds the drawing
    // done.
    HRESULT BeforeCustomPaint(LONG left, LONG top, LONG width, LONG height, OLE_HANDLE dc,
                              VARIANT_BOOL* cancel) override {
        *cancel = cancelPaint;
        draw(HDC(uintptr_t(dc)));
        return hear("before paint", {left, top, width, height});
    }
    HRESULT AfterCustomPaint(LONG left, LONG top, LONG width, LONG height, OLE_HANDLE) override {
        return hear("after paint", {left, top, width, height});
    }
    HRESULT BeforeZoneCustomDrawing(LONG zone, VARIANT rects, VARIANT_BOOL active, VARIANT_BOOL selected,
                                    OLE_HANDLE, VARIANT_BOOL* cancel) override {
        *cancel = cancelZone;
        return hearZone("before zone", zone, rects, active, selected);
    }
    HRESULT AfterZoneCustomDrawing(LONG zone, VARIANT rects, VARIANT_BOOL active, VARIANT_BOOL selected,
                                   OLE_HANDLE) override {
        return hearZone("after zone", zone, rects, active, selected);
    }
    HRESULT ActiveZoneChanged(LONG zone) override { return hear("active", {zone}); }
    HRESULT BeforeZonesChanged() override { return hear("changing", {}); }
    HRESULT AfterZonesChanged(LONG zone, LONG change) override { return hear("changed", {zone, change}); }

private:
    HRESULT hear(std::string line, std::initializer_list<LONG> numbers) {
        for (const LONG number : numbers)
            line += " " + std::to_string(number);
        heard.add(line);
        return E_FAIL; // nobody looks at it
    }
    // Active wins over selected when both are set. Zone 2, active, gives "before zone 2 active",
    // followed by its rectangles.
    HRESULT hearZone(const std::string& line, LONG zone, const VARIANT& rects, VARIANT_BOOL active,
                     VARIANT_BOOL selected) {
        heard.addZone(line + " " + std::to_string(zone) +
                          (active     ? " active"
                           : selected ? " selected"
                                      : ""),
                      rects);
        return S_OK;
    }
    Heard& heard;
};

// Members go in reverse order: the pages first, then the library, and the robot last.
struct IvcTest : testing::Test {
    Robot robot;
    RegisteredLibrary library;
    Pages pages;
};
