// A person drags the text of the page out of the viewer into another program.
#include "tests/controls/imageviewer/HostedIvc.h"

#include "controls/imageviewer/ImgOleDataSource.h"
#include "frame/control/RegisteredNames.h"
#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "platform/mfc/Ole.h"
#include "toolkit/host/RunRecord.h"
#include "toolkit/support/Calls.h"

#include <filesystem>

namespace {

// Takes GlobalSize bytes instead of stopping at a zero, so the expected strings in the tests have
// to carry their terminator. A null handle becomes "(none)", which keeps a refused format apart
// from an empty text. The block stays allocated; freeing it is up to the caller.
std::string bytesOf(HGLOBAL memory) {
    if (!memory)
        return "(none)";
    const auto* first = static_cast<const char*>(GlobalLock(memory));
    const std::string bytes(first, GlobalSize(memory));
    GlobalUnlock(memory);
    return bytes;
}

// The other program: takes what is dropped in one format.
class Target : public COleDropTarget {
public:
    CLIPFORMAT format = CF_TEXT;
    std::string dropped;
    std::vector<CLIPFORMAT> offered;
    CComPtr<IDataObject> kept;

    // The window has to exist before Register, because OLE ties a drop target to a window handle.
    // For the same reason the destructor revokes first and destroys the window afterwards.
    explicit Target(RECT place) {
        window.CreateEx(0, AfxRegisterWndClass(0), u"Other", WS_POPUP | WS_VISIBLE, place, nullptr, 0);
        Register(&window);
    }
    ~Target() override {
        Revoke();
        window.DestroyWindow();
    }
    DROPEFFECT OnDragOver(CWnd*, COleDataObject*, DWORD, CPoint) override { return DROPEFFECT_COPY; }
    DROPEFFECT OnDragEnter(CWnd*, COleDataObject* data, DWORD, CPoint) override {
        FORMATETC each;
        // A target lives through several drags of one test, so the list starts anew whenever a
        // drag enters.
        offered.clear();
        for (data->BeginEnumFormats(); data->GetNextFormat(&each);)
            offered.push_back(each.cfFormat);
        return DROPEFFECT_COPY;
    }
    BOOL OnDrop(CWnd*, COleDataObject* data, DROPEFFECT, CPoint) override {
        // Asking for the data is what makes the source render it. Where that fails the handle is
        // null, and dropped becomes "(none)".
        const HGLOBAL memory = data->GetGlobalData(format);
        dropped = bytesOf(memory);
        GlobalFree(memory);
        // The CComPtr adds a reference of its own, so the data object can outlive the drop and
        // even the viewer.
        kept = data->m_lpDataObject;
        return TRUE;
    }
    CWnd window;
};

struct IvcTextDragTest : IvcTest {
    const std::string folder =
        std::filesystem::temp_directory_path() / ("text-drag" + std::to_string(getpid())) / "";
    // Held by pointer so that a test can end the viewer early, while the dragged data is still in
    // use.
    std::unique_ptr<HostedIvc> host = std::make_unique<HostedIvc>();
    Target other{{600, 0, 800, 200}};

    IvcTextDragTest() {
        std::filesystem::create_directories(folder);
        platform::changeMachine(
            [&](platform::Machine& machine) { machine.temporaryFolder = platform::fromUtf8(folder); });
    }
    ~IvcTextDragTest() override {
        // This runs before the members are destroyed, so the folder has to be empty while the
        // viewer may still be alive.
        EXPECT_TRUE(std::filesystem::is_empty(folder)) << "something stayed behind";
        std::filesystem::remove_all(folder);
        toolkit::forgetCalls();
    }
    // Performs one whole drag and returns what arrived. The second half, over the other window, is
    // queued first, because a drag runs its own loop until the button is released. "(nothing
    // dropped)" means that OnDrop was never reached, "(none)" that it was reached but got no data.
    std::string drag(CLIPFORMAT format) {
        other.format = format;
        other.dropped = "(nothing dropped)";
        robot.next(Robot::Drag, [&] {
            robot.move(other.window.m_hWnd);
            robot.release();
        });
        // Lets time pass, so that the press of a second drag at the same spot doesn't count as a
        // double click.
        robot.pass(1000);
        robot.press(host->view().at(60, 60));
        robot.move(host->view().at(80, 80));
        return other.dropped;
    }
};

} // namespace

TEST_F(IvcTextDragTest, AScanThatWasOnlyOpenedIsReadFirst) {
    addTextPage(pages, u"Grün & more");
    host->control->Attach(pages.host);
    // Plain text is in the ANSI code page, where ü is the single byte FC. Cells are parted by tabs
    // and rows by CR LF, and the terminating zero belongs to the data.
    EXPECT_EQ(drag(CF_TEXT), std::string("Gr\xFCn & more\r\na\tb;c\r\n1\t2") + '\0');
    EXPECT_TRUE(pages[0].state & HM::PS_RECOGNISED);
    EXPECT_EQ(other.offered,
              (std::vector<CLIPFORMAT>{CF_TEXT, CLIPFORMAT(CF_CSV), CF_UNICODETEXT, CLIPFORMAT(CF_RTF)}));

    // Discards the calls of the first drag, which included the reading. The three drags that
    // follow export once each, so a count of 3 leaves no room for another recognition.
    toolkit::takeJournal();
    // CSV is UTF-8 with a byte order mark. The cell b;c is put in quotes, the last row ends with
    // CR LF too, and no zero follows.
    EXPECT_EQ(drag(CLIPFORMAT(CF_CSV)), "\xEF\xBB\xBFGrün & more\r\na,\"b;c\"\r\n1,2\r\n");
    std::string wide;
    // Writes each UTF-16 unit as two bytes, the low one first, as they lie in memory on Windows.
    for (const char16_t unit : std::u16string(u"Grün & more\r\na\tb;c\r\n1\t2") + u'\0')
        wide += {char(unit), char(unit >> 8)};
    EXPECT_EQ(drag(CF_UNICODETEXT), wide);
    const std::string rich = drag(CLIPFORMAT(CF_RTF));
    EXPECT_TRUE(rich.starts_with("{\\rtf1")) << rich;
    EXPECT_NE(rich.find("\\trowd"), std::string::npos);
    const auto calls = toolkit::takeJournal();
    EXPECT_EQ(std::ranges::count(calls, "IWFHandler::Execute"), 3) << "it isn't read again";
}

TEST_F(IvcTextDragTest, TextThatAPersonHasCorrectedIsTaken) {
    addTextPage(pages, u"Corrected", true);
    const auto text = pages[0].text;
    host->control->Attach(pages.host);
    EXPECT_TRUE(drag(CF_TEXT).starts_with("Corrected\r\n"));
    EXPECT_EQ(pages[0].text, text);
}

TEST_F(IvcTextDragTest, GivesNothingWhereAStepFails) {
    addTextPage(pages, u"Hello");
    host->control->Attach(pages.host);
    // The page is still unread here, so a failing Execute stops the recognition. Each call is set
    // back to S_OK before the next one is tried, so that one failure at a time is tested.
    for (const char* call : {"HM::IZoneEditor::Check", "IWFHandler::SetPage", "IWFHandler::Execute"}) {
        toolkit::failCall(call, E_FAIL);
        EXPECT_EQ(drag(CF_TEXT), "(none)") << call;
        toolkit::failCall(call, S_OK);
    }
    // This drag succeeds and leaves the page read. From here on the same failure of Execute can
    // hit nothing but the export.
    EXPECT_TRUE(drag(CF_TEXT).starts_with("Hello"));
    for (const char* call : {"IWFHandler::SetOutput", "IWFHandler::Execute"}) { // now only the export
        toolkit::failCall(call, E_FAIL);
        EXPECT_EQ(drag(CF_TEXT), "(none)") << call;
        toolkit::failCall(call, S_OK);
    }
    RunOf(pages.host).state = RUN_RUNNING;
    EXPECT_EQ(drag(CF_TEXT), "(none)") << "a workflow runs";
    RunOf(pages.host).state = RUN_IDLE;

    // Without a workflow nothing can be written.
    host->control->Attach(pages.model().root.p);
    EXPECT_EQ(drag(CF_TEXT), "(none)");
}

TEST_F(IvcTextDragTest, GoesIntoSomebodysMemoryWhereThereIsRoom) {
    addTextPage(pages, u"Hello", true);
    host->control->Attach(pages.host);
    // Switches to the MFC module state of the library. FromHandlePermanent looks in the handle map
    // of the current state and wouldn't find the view from the test's own.
    const AFX_MAINTAIN_STATE2 inside(library.state());
    auto* source =
        new CImgOleDataSource(DYNAMIC_DOWNCAST(CImageView, CWnd::FromHandlePermanent(host->view())));
    FORMATETC format{CF_TEXT, nullptr, DVASPECT_CONTENT, -1, TYMED_HGLOBAL};
    // Five bytes can't hold "Hello" and its terminator, a hundred can. In both cases the caller's
    // handle must come back unchanged, since OLE doesn't allow a source to replace memory that it
    // was given.
    for (const size_t size : {5, 100}) {
        const HGLOBAL own = GlobalAlloc(GHND, size);
        HGLOBAL memory = own;
        EXPECT_EQ(source->OnRenderGlobalData(&format, &memory), size == 100);
        EXPECT_EQ(memory, own);
        EXPECT_EQ(bytesOf(own).starts_with("Hello"), size == 100);
        GlobalFree(own);
    }
    source->InternalRelease();
}

TEST_F(IvcTextDragTest, APageWithAnEmptyText) {
    pages.add(100, 100);
    // A page that was read but holds no text still offers data: a lone terminator, not "(none)".
    pages[0].text = PageDraft({1440, 1440}).finish();
    pages[0].state |= HM::PS_RECOGNISED | HM::PS_TEXT;
    host->control->Attach(pages.host);
    EXPECT_EQ(drag(CF_TEXT), std::string(1, '\0'));
}

TEST_F(IvcTextDragTest, DataMayBeKeptLongerThanTheViewer) {
    addTextPage(pages, u"Hello");
    host->control->Attach(pages.host);
    drag(CF_TEXT);
    const CComPtr<IDataObject> data = std::exchange(other.kept, {});
    FORMATETC format{CF_TEXT, nullptr, DVASPECT_CONTENT, -1, TYMED_HGLOBAL};
    STGMEDIUM medium{};
    // The drop is long over, so this renders the text once more from the live view.
    EXPECT_EQ(data->GetData(&format, &medium), S_OK);
    EXPECT_TRUE(bytesOf(medium.hGlobal).starts_with("Hello"));
    ReleaseStgMedium(&medium);

    const CComQIPtr<IVisualDataObject> visual(data);
    ASSERT_TRUE(visual);
    LONG process = 0;
    EXPECT_EQ(visual->GetCurrentProcessId(&process), S_OK);
    EXPECT_EQ(process, LONG(GetCurrentProcessId()));
    // COM identity: asking for another interface must lead to the same IUnknown.
    EXPECT_TRUE(CComPtr<IUnknown>(data).IsEqualObject(visual));

    // From here the data object has outlived its viewer. GetData must then return a failure
    // instead of reaching for a view that is gone.
    host.reset();
    medium = {};
    EXPECT_NE(data->GetData(&format, &medium), S_OK);
}
