// The image view in a small frame that plays the control's part, on documents whose pages have sizes and
// zones as a test states them. Lengths of zones are twips.
#pragma once

#include "controls/imageviewer/ImageView.h"
#include "platform/robot/Robot.h"
#include "tests/LoadedLibrary.h"
#include "toolkit/framework/PageObjects.h"
#include "toolkit/host/HostObjects.h"

#include <functional>
#include <string>

using platform::Robot;
using platform::Seen;
using platform::Spot;

// Page and zone positions count from 0 here and index the model's own lists, so a position points
// at another zone once an earlier one is removed.
class Pages {
public:
    const CComPtr<IHDocument> host = CreateHostDocument(nullptr);
    HM::DocumentModel& model() const { return *StoreOf(host); }

    // The default of 100 dpi keeps the arithmetic easy: 1440 twips are 100 pixels, so a zone edge
    // at 720 twips lies at pixel 50.
    void add(int width, int height, int dpi = 100) { // a white page
        const auto surface = platform::Surface::create(width, height, platform::PixelFormat::Rgb32);
        std::memset(surface->memory(), 0xFF, surface->size());
        model().insert(-1, {model().newPage(std::make_shared<store::Picture>(*surface, dpi, dpi))});
    }
    store::Page& operator[](int index) const { return *model().data.at(index); }
    CComPtr<HM::IPage> page(int index) const { return HM::pageObject(model(), model().data.at(index)); }
    CComPtr<HM::IZoneEditor> editor(int index = 0) const {
        CComPtr<HM::IZoneEditor> editor;
        page(index)->GetZoneEditor(&editor);
        return editor;
    }
    // Stays empty when there is no zone at the position; tests rely on that to see that zones are
    // gone.
    HM::IP<HM::IZone> zone(int position, int index = 0) const {
        HM::IP<HM::IZone> zone;
        GetUserZones(HM::IP<HM::IPage>(page(index)))->GetItem(position, zone.Out());
        return zone;
    }
    // Goes through the page's zone editor, as an edit from outside the view does, so a view that
    // is already attached hears of it.
    void draw(RECT place, LONG type = HM::ZT_TEXT, int index = 0) const {
        EXPECT_EQ(editor(index)->Create(place.left, place.top, place.right, place.bottom, type, {}, FALSE),
                  S_OK);
    }
    // Positions of the selected zones: "0 2".
    std::string selected(int index = 0) const {
        std::string text;
        int position = 0;
        for (const auto& zone : model().data.at(index)->zones->order) {
            if (zone->state & HM::ZS_SELECTED)
                text += (text.empty() ? "" : " ") + std::to_string(position);
            // Unselected zones are counted too, so the numbers can be handed to zone().
            ++position;
        }
        return text;
    }
};

// Each message for the view passes through answer() first. What gets a value there never reaches
// CImageView; the rest is handled as usual. Tests set the fields below to choose the answers, then
// compare the log.
class ViewFrame : public CWnd {
public:
    explicit ViewFrame(SIZE client = {300, 400}) {
        CreateEx(0, AfxRegisterWndClass(0), u"Host", WS_POPUP | WS_VISIBLE, CRect(CPoint(100, 50), client),
                 nullptr, 0);
        // Made in the body, after all members are initialised, because messages sent during Create
        // already reach answer() and may use the log and the callbacks.
        view = new View(*this);
        EXPECT_TRUE(view->Create(nullptr, nullptr, WS_CHILD | WS_VISIBLE, CRect(CPoint(), client), this, 1));
    }
    // The window has to go while the log and the callbacks still exist, since the view can send
    // messages as it closes. A test may have destroyed it before, hence the check.
    ~ViewFrame() override {
        if (m_hWnd)
            DestroyWindow();
    }
    void attach(const Pages& pages) { view->SetHollowmere(pages.model().root.p); }

    CImageView* view; // ends with its window

    // ---- the control's part ----
    std::string log; // what the view asks and tells: "recognise 2; zone 0 changed 0x40"
    bool workflowRuns = false;
    bool isInZoning = false;
    bool forbidden = false; // message boxes
    // Answer to the request for recognition: 0 is success, anything else a failure.
    LRESULT recognised = 0;
    // Runs inside the view's call, after the log has grown and before the view gets its answer.
    // The default does nothing, because calling an empty std::function would throw.
    std::function<void()> during = [] {}; // whatever it asks or tells
    // Drawing notices come here and are not logged; the result goes back to the view as it is.
    std::function<LRESULT(const NMIVCCUSTOMDRAW&)> customDraw = [](const auto&) { return 0; };

    // Empties the log as well, so the next comparison sees just what came after this one.
    std::string take() { return std::exchange(log, {}); }

    // ---- commands ----
    struct State : CCmdUI {
        // A command that no handler enables counts as disabled.
        BOOL enabled = FALSE;
        int check = -1; // as it was
        CString text;
        void Enable(BOOL on) override { enabled = on; }
        void SetCheck(int on) override { check = on; }
        void SetText(LPCWSTR newText) override { text = newText; }
    };
    // Asks the view directly, as a menu does before it opens, and returns what the update handler
    // wrote.
    State state(UINT command) const {
        State state;
        state.m_nID = command;
        view->OnCmdMsg(command, CN_UPDATE_COMMAND_UI, &state, nullptr);
        return state;
    }
    void run(UINT command) const { view->SendMessage(WM_COMMAND, command); }

private:
    class View : public CImageView {
    public:
        explicit View(ViewFrame& frame) : frame(frame) {}

    protected:
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
            const auto answer = frame.answer(message, wParam, lParam);
            return answer ? *answer : CImageView::WindowProc(message, wParam, lParam);
        }

    private:
        ViewFrame& frame;
    };

    // The result is fixed before during() runs, so a callback that changes recognised or forbidden
    // affects the next request, not this one.
    LRESULT tell(const std::string& text, LRESULT result = 0) {
        log += (log.empty() ? "" : "; ") + text;
        during();
        return result;
    }
    std::optional<LRESULT> answer(UINT message, WPARAM wParam, LPARAM lParam) {
        const std::string number = std::to_string(wParam);
        switch (message) {
        case WM_IVC_ISWORKFLOWINACTIVE:
            // A false answer still fills the optional, so 0 is returned to the view and CImageView
            // doesn't see the message.
            return !workflowRuns;
        case WM_IVC_ISPAGEINZONING:
            return isInZoning;
        case WM_IVC_EXECUTERECOGNIZE:
            return tell("recognise " + number, recognised);
        case WM_IVC_EXECUTEPREPROCESS:
            return tell("preprocess " + number);
        case WM_IVC_TEMPLATEADDED:
            return tell("template " + platform::toUtf8(reinterpret_cast<LPCWSTR>(wParam)));
        case WM_IVC_ENTERMODAL:
            return tell("enter", forbidden);
        case WM_IVC_LEAVEMODAL:
            return tell("leave");
        case WM_NOTIFY: {
            // Just the header may be read until the code is known: a custom draw notice has
            // another structure behind it.
            const auto& news = *reinterpret_cast<const NMIVCZONE*>(lParam);
            if (news.hdr.code == UINT(NM_CUSTOMDRAW))
                return customDraw(*reinterpret_cast<const NMIVCCUSTOMDRAW*>(lParam));
            const std::string zone = news.nPosition < 0 ? "none" : std::to_string(news.nPosition);
            switch (news.hdr.code) {
            case REORDERFINISHED:
                return tell("order finished");
            case ACTIVEZONECHANGED:
                return tell("active " + zone);
            case ZONECHANGING:
                return tell("changing");
            case ZONECHANGED:
                return tell("changed " + zone + " by " + std::to_string(news.nValue));
            }
        }
        }
        return {};
    }
};

// The order of the members matters. The library is loaded before its module state is entered and
// the pages are made inside that state; they go in the reverse order, the pages first.
class ImageViewTest : public testing::Test {
protected:
    Robot robot;
    const LoadedLibrary library;
    const AFX_MAINTAIN_STATE2 inside{library.state()};
    Pages pages;
};
