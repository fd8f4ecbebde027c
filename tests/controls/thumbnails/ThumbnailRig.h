// Thumbnail views without the control around them, each in a frame that plays the control's part, and
// documents whose pages are named by letters.
#pragma once

#include "controls/thumbnails/ResourceIds.h"
#include "controls/thumbnails/ThumbnailView.h"
#include "frame/pages/DocumentPages.h"
#include "platform/robot/Robot.h"
#include "tests/LoadedLibrary.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/host/RunRecord.h"

#include <string>

using platform::Robot;
using platform::Seen;
using platform::Spot;

// Holds a host document whose pages carry their letter in `note`. The letter goes with a page when
// it is moved or copied, so the strings from list() show order and identity at once.
class Pages {
public:
    // Gives the document an application of its own. Tests that pass pages between two documents
    // hand the same one to both.
    explicit Pages(const std::string& names) : Pages(names, CreateHostApplication()) {}
    Pages(const std::string& names, IHApplication* application) : host(CreateHostDocument(application)) {
        for (const char name : names)
            add(name, -1);
    }

    const CComPtr<IHDocument> host;
    HM::DocumentModel& model() const { return *StoreOf(host); }
    // `index` has to be that of an existing page, as the result is dereferenced.
    store::Page& operator[](int index) const { return *model().data.at(index); }

    // An index of -1 appends, which is how the constructor keeps the order of `names`.
    void add(char name, int index) {
        const auto surface = platform::Surface::create(20, 30, platform::PixelFormat::Rgb32);
        const auto page = model().newPage(std::make_shared<store::Picture>(*surface, 300, 300));
        page->note = std::u16string(1, char16_t(name));
        model().insert(index, {page});
    }
    // Sets the selection to exactly these letters: other pages lose PS_SELECTED, and the remaining
    // state bits are passed on unchanged.
    void select(const std::string& names) {
        for (const auto& page : model().data.pages)
            model().setState(*page, names.find(char(page->note[0])) != std::string::npos
                                        ? page->state | HM::PS_SELECTED
                                        : page->state & ~HM::PS_SELECTED);
    }

    std::string names() const { return list(0xFFFFFFFF); }
    std::string selected() const { return list(HM::PS_SELECTED); }
    // Takes a page if its state has at least one bit of `mask`, in document order.
    std::string list(DWORD mask) const {
        std::string result;
        for (const auto& page : model().data.pages)
            if (DWORD(page->state) & mask)
                result += char(page->note[0]);
        return result;
    }
    std::string viewed() const {
        // Without an active page `at` gives null, and the result is an empty string.
        const auto page = model().data.at(model().data.active);
        return page ? std::string(1, char(page->note[0])) : "";
    }
};

// Answers the view's questions through ask() and logs them, so a test can read what was asked and
// in what order. `forbidden` decides the answers, and `onAsked` lets a test act in the middle of a
// question.
class Frame : public CWnd, public CPropertyNotifier, public IFireTvcEvents {
public:
    // Room for three columns and rows of tiles.
    explicit Frame(int left = 0, int width = 330) {
        // The default 330 by 370 holds 3 * 100 by 3 * 120 and leaves 30 and 10 over.
        CreateEx(0, AfxRegisterWndClass(0), u"", WS_POPUP | WS_VISIBLE, CRect(left, 0, left + width, 370),
                 nullptr, 0);
        makeView();
    }
    ~Frame() override { DestroyWindow(); }
    void makeView() {
        view = new CThumbnailView(this);
        // Set before Create, so the events are connected from the start of the window's life.
        view->m_pFireEvents = this;
        CRect client;
        GetClientRect(&client);
        view->Create(nullptr, u"Tvc.Window", 0, client, this, 0);
    }
    void endView() {
        // The view stops reporting before it is destroyed, and `view` is already null by then, so
        // nothing called during the destruction can reach it through the frame.
        view->m_pFireEvents = nullptr;
        std::exchange(view, nullptr)->DestroyWindow();
    }

    CThumbnailView* view = nullptr; // ends with its window
    std::string log;                // what the view asks and tells
    std::u16string status;
    bool forbidden = false;
    // Handed out by the get_ methods below. A tile drawer may also write `alphaBlend` back.
    VARIANT_BOOL alphaBlend = VARIANT_TRUE, multicolumn = VARIANT_TRUE;
    std::function<void()> onAsked = [] {};

    // Where a person points at a page, `across` its tile from 0 (left) to 100.
    Spot tile(int index, int across = 50) const {
        // Counts in what is visible now: index 4 gives 1 * 100 + 50 and 1 * 120 + 60, so (150,
        // 180). Once the view is scrolled, another page lies there.
        return Seen(*view).at(index % 3 * 100 + across, index / 3 * 120 + 60);
    }
    bool enabled(UINT command) const {
        struct : CCmdUI {
            // Stays false if no handler answers, so a command without one counts as disabled.
            bool on = false;
            void Enable(BOOL enable) override { on = enable; }
        } state;
        state.m_nID = command;
        view->OnCmdMsg(command, CN_UPDATE_COMMAND_UI, &state, nullptr);
        return state.on;
    }
    void run(UINT command) { view->SendMessage(WM_COMMAND, command); }

    HRESULT put_EnableAlphaBlend(VARIANT_BOOL value) override { return alphaBlend = value, S_OK; }
    HRESULT get_EnableAlphaBlend(VARIANT_BOOL* value) override { return *value = alphaBlend, S_OK; }
    HRESULT put_BackgroundColor(OLE_COLOR) override { return S_OK; }
    HRESULT get_BackgroundColor(OLE_COLOR* value) override {
        *value = RGB(128, 128, 128);
        return S_OK;
    }
    HRESULT get_EnableMulticolumn(VARIANT_BOOL* value) override { return *value = multicolumn, S_OK; }

    void DropDone() override { log += "done;"; }
    bool QueryDragEnabled(bool move) override { return ask(move ? "drag move;" : "drag copy;"); }
    bool QueryDropEnabled(IUnknown*, bool move, int count, int index) override {
        return ask((move ? "move " : "copy ") + std::to_string(count) + " to " + std::to_string(index) + ";");
    }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_TVC_ENTERMODAL:
            // The answer is turned round: permission gives 0, refusal gives 1.
            return !ask("enter;");
        case WM_TVC_LEAVEMODAL:
            log += "leave;";
            return 0;
        case WM_SETMESSAGESTRING:
            status = reinterpret_cast<LPCWSTR>(lParam);
            return 0;
        }
        return CWnd::WindowProc(message, wParam, lParam);
    }

private:
    bool ask(const std::string& question) {
        // Logged before onAsked() and answered after it, so the callback may still change
        // `forbidden`.
        log += question;
        onAsked();
        return !forbidden;
    }
};
