// What it costs the text editor, with its usual bars, to show a typed letter and to turn a page.
#include "benchmarks/Ratio.h"

#include "editor/control/TecTypes.h"
#include "frame/control/RegisteredNames.h"
#include "platform/atl/Host.h"
#include "platform/core/Modules.h"
#include "platform/mfc/Frame.h"
#include "platform/user/Input.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"

#include <stdexcept>

namespace {

// Two Editors, of 20 and 2,000 pages, each show the text control in a popup window of their own. A
// key press is compared with a full repaint of the same window, a page turn in the long document
// with one in the short. The constructor fills the document before it attaches the control, then
// looks up the window that takes the keys, on which pressKey depends. Key presses and page turns
// end by emptying the message queue, so that the work they have posted is part of their cost.
void handleMessages() {
    for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);)
        DispatchMessageW(&message);
}

// Two full columns, of some 5,000 letters.
store::TextRef article(std::shared_ptr<store::Picture>& picture) {
    std::u16string column;
    // Every fourth sentence ends in a newline. A sentence has 68 characters with its separator, so
    // 36 of them give 2,448 a column.
    for (int sentence = 1; sentence <= 36; ++sentence)
        column += std::u16string(u"The quick brown fox jumps over the lazy dog and runs into the wood.") +
                  (sentence % 4 ? u' ' : u'\n');
    PageDraft draft;
    draft.text({1000, 1000, 5800, 15800}, column);
    draft.text({6100, 1000, 10900, 15800}, column);
    return KernelComposePage(*draft.finish(), 100, picture);
}

class Editor {
public:
    explicit Editor(int pages) : document(CreateHostDocument(application)), model(StoreOf(document)) {
        std::shared_ptr<store::Picture> picture;
        const store::TextRef text = article(picture);
        store::PageList records;
        for (int i = 0; i < pages; ++i) {
            records.push_back(model->newPage(picture));
            // All pages share one text and one picture, so even 2,000 pages take a single
            // composing.
            records.back()->text = text;
            records.back()->state |= HM::PS_RECOGNISED | HM::PS_TEXT | HM::PS_PROOFING;
        }
        model->open(u"", records, 0);

        RECT place{0, 0, 1000, 760};
        window.Create(nullptr, place, nullptr, WS_POPUP | WS_VISIBLE);
        window.CreateControl(u"Lumeric.Tec");
        window.QueryControl(&control);
        control->Attach(document);
        window.SetFocus();
        handleMessages();
        control->put_SelStart(300);
        // The view is found by its place in the window tree: two levels of first children, then
        // the pane's ID. If the nesting changes, view is wrong or null, which the text length
        // below brings to light.
        view = GetDlgItem(GetWindow(GetWindow(window, GW_CHILD), GW_CHILD), AFX_IDW_PANE_FIRST);
        SetFocus(view);
        const LONG length = textLength();
        // As typed starts out false, this first press types a letter, and the text must grow by
        // exactly one. The first measured press is then a backspace.
        pressKey();
        if (textLength() != length + 1)
            throw std::runtime_error("the editor takes no keys");
    }
    ~Editor() {
        // The control is let go while its window still exists.
        control.Release();
        window.DestroyWindow();
    }

    // Letters and backspaces by turns, so that the page stays as it is.
    void pressKey() {
        typed = !typed;
        // Both messages are sent by hand, because handleMessages doesn't translate key presses
        // into characters.
        SendMessageW(view, WM_KEYDOWN, typed ? 'X' : VK_BACK, 1);
        SendMessageW(view, WM_CHAR, typed ? 'x' : VK_BACK, 1);
        PostMessageW(view, MSG_UPDATECMDUI, 0, 0);
        handleMessages();
    }
    void repaint() {
        RedrawWindow(window, nullptr, nullptr,
                     RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN | RDW_UPDATENOW);
    }
    void turnPage() {
        // Both editors have the same place on the screen, so the one about to turn comes to the
        // front.
        window.BringWindowToTop();
        // As 7 and 16 have no common factor, the offsets run through all 16 values: 7, 14, 5, 12
        // and so on. They count back from the last page, so 20 pages give index 12 first and 4 at
        // the lowest; a document needs at least 16 pages.
        page = (page + 7) % 16;
        model->goTo(model->data.count() - 1 - page, false);
        handleMessages();
    }

private:
    LONG textLength() const {
        LONG length = 0;
        control->get_TextLength(&length);
        return length;
    }

    // The order of these three matters: the document is made from the application, the model from
    // the document.
    const CComPtr<IHApplication> application = CreateHostApplication();
    const CComPtr<IHDocument> document;
    const std::shared_ptr<HM::DocumentModel> model;
    CAxWindow window;
    CComPtr<ITec> control;
    HWND view = nullptr;
    bool typed = false;
    int page = 0;
};

const Benchmark editor([] {
    if (!isWanted({"editor-key", "editor-page"}))
        return;
    const HMODULE library = LoadLibrary(u"Lumeric.dll");
    // Registering has to come before the first Editor, which creates its control by name.
    reinterpret_cast<HRESULT (*)()>(GetProcAddress(library, "DllRegisterServer"))();
    {
        Editor brief(20);
        ratio(
            "editor-key", 0.5, [&] { brief.pressKey(); }, [&] { brief.repaint(); });
        Editor bulky(2000);
        ratio(
            "editor-page", 1.5, [&] { bulky.turnPage(); }, [&] { brief.turnPage(); });
    }
    // The block above has ended by now, so both editors are gone before the library is let go.
    FreeLibrary(library);
});

} // namespace
