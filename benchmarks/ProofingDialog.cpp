// From Ignore to the next word shown in the proofreading dialog, with the same suggestions: on a page of
// 50,000 letters against one of 1,000.
#include "benchmarks/Ratio.h"

#include "editor/control/TecTypes.h"
#include "editor/proofing/ResourceIds.h"
#include "platform/atl/Host.h"
#include "platform/core/Modules.h"
#include "platform/user/Input.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"

#include <cstdlib>

namespace {

// A Proofreader shows the text control in a window, starts proofreading and presses the dialog's
// button by sending its command. A step ignores one word and undoes that, so it can be repeated
// without running out of words. Messages are handled after each press, so the measured time
// includes what the dialog does through the queue. The two pages have the same last paragraph and
// differ in how often the first is repeated before it.
constexpr size_t paragraphLength = 500;

void handleMessages() {
    for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);)
        DispatchMessageW(&message);
}

// The last paragraph has the same misread word twice.
store::TextRef textOf(size_t letters, std::shared_ptr<store::Picture>& picture) {
    std::u16string plain;
    // The sentence has 50 characters, so ten of them make exactly one paragraph length.
    while (plain.size() < paragraphLength)
        plain += u"The quick brown fox jumps over the lazy dog here. ";
    PageDraft draft;
    draft.text({1000, 1000, 10900, 15800}, plain + u"\nThe qnick one and the qnick other. " + plain);
    // The page, its body, its box and the last paragraph are copied one by one, each before it is
    // changed. The composed originals stay as they are.
    const auto text = std::make_shared<store::PageText>(*KernelComposePage(*draft.finish(), 100, picture));
    const auto body = std::make_shared<store::TextNode>(*text->body);
    const auto box = std::make_shared<store::TextNode>(*body->children[0]);
    const auto last = std::make_shared<store::Paragraph>(*box->paragraphs[1]);
    // The positions of the q in both cases of "qnick". They have to follow any change to the
    // sentence above.
    last->letters[4].flags = last->letters[22].flags = LETTER_SUSPECTWORD;
    // 50,000 letters give 99 references to the first paragraph and 1,000 give one. The reference
    // is copied first, because assign must not be handed an element of the vector it overwrites.
    // Fewer than 500 letters would make the unsigned count wrap round.
    box->paragraphs.assign(letters / paragraphLength - 1, store::ParagraphRef(box->paragraphs[0]));
    box->paragraphs.push_back(last);
    body->children = {box};
    text->body = body;
    return text;
}

class Proofreader {
public:
    explicit Proofreader(size_t letters) {
        const auto model = StoreOf(document);
        std::shared_ptr<store::Picture> picture;
        const store::TextRef text = textOf(letters, picture);
        const store::PageRef page = model->newPage(picture);
        page->text = text;
        page->state |= HM::PS_RECOGNISED | HM::PS_TEXT | HM::PS_PROOFING;
        model->open(u"", {page}, 0);

        RECT place{0, 0, 1000, 760};
        window.Create(nullptr, place, nullptr, WS_POPUP | WS_VISIBLE);
        window.CreateControl(u"Lumeric.Tec");
        window.QueryControl(&control);
        control->Attach(document);
        control->StartProofing(VARIANT_TRUE);
        handleMessages();
        // Proofreading has opened its dialog as the active window. The Ignore button proves that
        // it is this dialog and not another window.
        dialog = GetActiveWindow();
        if (!GetDlgItem(dialog, IDC_PROOF_IGNORE))
            std::abort();
    }
    ~Proofreader() {
        // The dialog is cancelled first, while the control it belongs to still exists.
        SendMessageW(dialog, WM_COMMAND, IDCANCEL, 0);
        handleMessages();
        control.Release();
        window.DestroyWindow();
    }

    // Undoing brings the word back, so the dialog goes to and fro between the two.
    void step() {
        // The large and the small page run by turns, so the other dialog may be the active one.
        // Then this one is activated, and the first press only takes up proofreading again; the
        // second one ignores the word.
        if (GetActiveWindow() != dialog) {
            window.BringWindowToTop();
            SetActiveWindow(dialog);
            pressIgnore(); // it reads Resume
        }
        pressIgnore();
        control->Undo();
    }

private:
    void pressIgnore() {
        SendMessageW(dialog, WM_COMMAND, IDC_PROOF_IGNORE, 0);
        handleMessages();
        // Without its window the dialog would have no next word to show, and the time would mean
        // nothing.
        if (!IsWindowVisible(dialog))
            std::abort();
    }

    const CComPtr<IHApplication> application = CreateHostApplication();
    const CComPtr<IHDocument> document = CreateHostDocument(application);
    CAxWindow window;
    CComPtr<ITec> control;
    HWND dialog = nullptr;
};

const Benchmark proofingDialog([] {
    if (!isWanted({"proofing-next"}))
        return;
    const HMODULE library = LoadLibrary(u"Lumeric.dll");
    // CreateControl looks the control up by name, so it has to be registered before the first
    // Proofreader.
    reinterpret_cast<HRESULT (*)()>(GetProcAddress(library, "DllRegisterServer"))();
    {
        Proofreader large(50000), small(1000);
        ratio(
            "proofing-next", 2, [&] { large.step(); }, [&] { small.step(); });
    }
    // Both proofreaders have been destroyed at the end of the block above.
    FreeLibrary(library);
});

} // namespace
