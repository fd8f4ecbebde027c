// The three marks that the ground stands by: a window at work, a dialog at work, a control at work.
#include "platform/atl/Host.h"
#include "platform/atl/Window.h"
#include "platform/com/Connect.h"
#include "platform/core/Modules.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/gdi/Draw.h"
#include "platform/robot/Robot.h"
#include "platform/widgets/ComboBox.h"
#include "tests/platform/robot/Order.h"
#include "tests/platform/robot/Painter.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

// Turns red when it is clicked.
class Lamp : public CWindowImpl<Lamp, CWindow, CWinTraits<WS_POPUP | WS_VISIBLE>> {
public:
    BEGIN_MSG_MAP(Lamp)
    MESSAGE_HANDLER(WM_LBUTTONDOWN, OnPress)
    MESSAGE_HANDLER(WM_PAINT, OnPaint)
    END_MSG_MAP()

    POINT pressed{-1, -1};

private:
    // The macros keep the sign of the coordinates. Nothing is drawn here: invalidating the window
    // brings a WM_PAINT, and OnPaint picks the colour from `pressed`.
    LRESULT OnPress(UINT, WPARAM, LPARAM point, BOOL&) {
        pressed = {GET_X_LPARAM(point), GET_Y_LPARAM(point)};
        Invalidate();
        return 0;
    }
    LRESULT OnPaint(UINT, WPARAM, LPARAM, BOOL&) {
        PAINTSTRUCT paint;
        // BeginPaint also marks the area as painted. Without it WM_PAINT would keep coming.
        const HDC context = BeginPaint(&paint);
        // Half of the 100 pixels of width, so that the right side still shows the background the
        // test looks for.
        RECT half{0, 0, 50, 60};
        // A negative x means that no click has come yet.
        const HBRUSH brush = CreateSolidBrush(pressed.x < 0 ? RGB(0, 128, 0) : RGB(255, 0, 0));
        FillRect(context, &half, brush);
        DeleteObject(brush);
        EndPaint(&paint);
        return 0;
    }
};

} // namespace

TEST(Marks, AWindowIsClickedPaintedAndPhotographed) {
    Robot robot;
    Lamp lamp;
    RECT place{200, 100, 300, 160};
    ASSERT_TRUE(lamp.Create(nullptr, place));
    const Seen seen = lamp.m_hWnd;
    // The first paint is still due after Create; idle() lets it happen before a pixel is read.
    robot.idle();
    EXPECT_EQ(seen.pixel(20, 30), RGB(0, 128, 0));

    robot.click(seen.at(20, 30));
    EXPECT_EQ(lamp.pressed.x, 20);
    EXPECT_EQ(lamp.pressed.y, 30);
    EXPECT_EQ(seen.invalid().right, 0); // all is painted

    const auto screen = robot.picture();
    // Screen coordinates now: the window stands at 200, 100, so its point 20, 30 is 220, 130. The
    // point at 280 lies 80 into the window, beyond the painted half.
    EXPECT_EQ(screen->pixel(220, 130), RGB(255, 0, 0));
    EXPECT_EQ(screen->pixel(280, 130), RGB(255, 255, 255)); // the class's background
    lamp.DestroyWindow();
    EXPECT_NE(robot.picture()->pixel(220, 130), RGB(255, 0, 0));
}

namespace {

// Draws its own entries: each as the colour it names.
class ColourBox : public CWindowImpl<ColourBox> {
public:
    // A combo box sends WM_DRAWITEM to its parent. The dialog sends it back with OCM__BASE added,
    // which is the number handled here; other reflected messages go to the default handler.
    BEGIN_MSG_MAP(ColourBox)
    MESSAGE_HANDLER(OCM__BASE + WM_DRAWITEM, OnDrawItem)
    DEFAULT_REFLECTION_HANDLER()
    END_MSG_MAP()
    int drawn = 0;

private:
    LRESULT OnDrawItem(UINT, WPARAM, LPARAM record, BOOL&) {
        const auto& item = *reinterpret_cast<DRAWITEMSTRUCT*>(record);
        // The colour travels as the item's data, put there by the dialog when it adds the entry.
        const HBRUSH brush = CreateSolidBrush(COLORREF(item.itemData));
        FillRect(item.hDC, &item.rcItem, brush);
        DeleteObject(brush);
        ++drawn;
        return TRUE;
    }
};

class OrderDialog : public CDialogImpl<OrderDialog> {
public:
    enum { IDD = IDD_ORDER };
    BEGIN_MSG_MAP(OrderDialog)
    MESSAGE_HANDLER(WM_INITDIALOG, OnInitDialog)
    COMMAND_ID_HANDLER(IDOK, OnOk)
    COMMAND_ID_HANDLER(IDCANCEL, OnCancel)
    REFLECT_NOTIFICATIONS()
    END_MSG_MAP()

    std::u16string name;
    COLORREF colour = 0;
    ColourBox box;

private:
    LRESULT OnInitDialog(UINT, WPARAM, LPARAM, BOOL&) {
        // This has to come first: `box` has no window before it, and the entries below are sent
        // through it.
        box.SubclassWindow(GetDlgItem(IDC_COLOUR));
        const std::pair<LPCWSTR, COLORREF> colours[] = {{u"red", RGB(255, 0, 0)}, {u"blue", RGB(0, 0, 255)}};
        // CB_ADDSTRING returns the place the entry got, which then receives the colour, so the two
        // belong together in whatever order the list keeps them.
        for (const auto& [text, value] : colours)
            box.SendMessage(CB_SETITEMDATA, WPARAM(box.SendMessage(CB_ADDSTRING, 0, LPARAM(text))), value);
        // TRUE leaves the focus to the dialog manager, which gives it to the first control; the
        // test expects it on the name.
        return TRUE;
    }
    LRESULT OnOk(WORD, WORD, HWND, BOOL&) {
        name = Seen(GetDlgItem(IDC_NAME)).text();
        colour = COLORREF(box.SendMessage(CB_GETITEMDATA, WPARAM(box.SendMessage(CB_GETCURSEL))));
        // After a No the dialog stays open. Name and colour are read again at the next OK, so
        // later changes would count.
        if (MessageBox(m_hWnd, u"Place this order?", u"Order", MB_YESNO) == IDYES)
            EndDialog(IDOK);
        return 0;
    }
    LRESULT OnCancel(WORD, WORD, HWND, BOOL&) {
        EndDialog(IDCANCEL);
        return 0;
    }
};

} // namespace

TEST(Marks, ADialogFromAResourceFileIsFilledIn) {
    Robot robot;
    OrderDialog order;
    int asked = 0;
    // Prepared before DoModal, which does not return until the dialog is closed; the answer runs
    // inside its loop.
    robot.next(Robot::Dialog, IDD_ORDER, [&](Seen dialog) {
        EXPECT_EQ(dialog.text(), u"Order");
        EXPECT_TRUE(dialog.item(IDC_NAME).focused());
        robot.type(u"Ada Lovelace");
        robot.choose(dialog.item(IDC_COLOUR), u"blue");
        EXPECT_EQ(dialog.item(IDC_COLOUR).pixel(20, 10), RGB(0, 0, 255));

        // The first round answers No and must find the dialog still usable, the second answers Yes
        // and ends it. Each round prepares the answer before the key that opens the box, since
        // key() comes back after the box has gone.
        for (const int button : {IDNO, IDYES}) {
            robot.next(Robot::MessageBox, [&, button](Seen box) {
                ++asked;
                EXPECT_EQ(box.text(), u"Order");
                // A message box disables its owner for as long as it is open.
                EXPECT_FALSE(dialog.enabled());
                robot.click(box.item(button));
            });
            robot.key(VK_RETURN); // the default button
            EXPECT_TRUE(dialog.enabled());
        }
    });
    EXPECT_EQ(order.DoModal(nullptr), IDOK);
    EXPECT_EQ(asked, 2);
    EXPECT_EQ(order.name, u"Ada Lovelace");
    EXPECT_EQ(order.colour, RGB(0, 0, 255));
    EXPECT_GT(order.box.drawn, 0);
    EXPECT_TRUE(robot.windows().empty());
}

namespace {

class StrokeListener final : public Object<IDispatch> {
public:
    // The event interface has no methods of its own: its events arrive through Invoke, so asking
    // for it yields the IDispatch part.
    void* find(REFIID id) override {
        return id == DIID__IPainterEvents ? static_cast<IDispatch*>(this) : nullptr;
    }
    HRESULT GetTypeInfoCount(UINT*) override { return E_NOTIMPL; }
    HRESULT GetTypeInfo(UINT, LCID, ITypeInfo**) override { return E_NOTIMPL; }
    HRESULT GetIDsOfNames(REFIID, LPOLESTR*, UINT, LCID, DISPID*) override { return E_NOTIMPL; }
    // The event's one argument carries the id of the thread that fired it. Together with the
    // thread that runs this method, it shows whether the call crossed over.
    HRESULT Invoke(DISPID id, REFIID, LCID, WORD, DISPPARAMS* arguments, VARIANT*, EXCEPINFO*,
                   UINT*) override {
        if (id == strokeEvent && arguments->cArgs == 1)
            firedBy = arguments->rgvarg[0].ulVal;
        heardBy = GetCurrentThreadId();
        return S_OK;
    }
    DWORD firedBy = 0, heardBy = 0;
};

// Loads the library for one call and gives it back, so that the count of its users is as before. A
// function that is not exported gives E_FAIL.
HRESULT callLibrary(const char* function) {
    const HMODULE library = LoadLibrary(u"test-platform-robot-library.dll");
    const auto call = reinterpret_cast<HRESULT (*)()>(GetProcAddress(library, function));
    const HRESULT done = call ? call() : E_FAIL;
    FreeLibrary(library);
    return done;
}

} // namespace

TEST(Marks, AControlFromALibraryLivesInAHost) {
    Robot robot;
    // CreateControl looks the control up by name, which requires its registration first.
    ASSERT_EQ(callLibrary("DllRegisterServer"), S_OK);

    CAxWindow host;
    RECT place{50, 50, 250, 150};
    ASSERT_TRUE(host.Create(nullptr, place, nullptr, WS_POPUP | WS_VISIBLE));
    ASSERT_EQ(host.CreateControl(u"Test.Painter"), S_OK);
    CComPtr<IPainter> painter;
    ASSERT_EQ(host.QueryControl(&painter), S_OK);

    // It draws, in the whole of its host, also after that has grown.
    robot.idle();
    // The last pixel of the host, 200 x 100 in size. The same corner is checked again at 299 once
    // it is 300 wide.
    EXPECT_EQ(Seen(host).pixel(199, 99), RGB(0, 0, 255));
    EXPECT_EQ(painter->put_Colour(LONG(RGB(255, 128, 0))), S_OK);
    host.MoveWindow(50, 50, 300, 100);
    robot.idle();
    EXPECT_EQ(Seen(host).pixel(299, 99), RGB(255, 128, 0));

    // It saves itself: version, extent in 1/100 mm, colour.
    const CComPtr<IStream> saved = makeStream();
    ASSERT_EQ(CComQIPtr<IPersistStreamInit>(painter)->Save(saved, TRUE), S_OK);
    // Numbers are stored low byte first. At 96 pixels per inch, 300 pixels are 300 * 2540 / 96 =
    // 7937.5, rounded to 7938 or 0x1F02, and 100 pixels are 2646 or 0x0A56.
    EXPECT_EQ(contents(saved),
              (std::vector<uint8_t>{0, 8, 0, 0, 0x02, 0x1F, 0, 0, 0x56, 0x0A, 0, 0, 255, 128, 0, 0}));

    // What it fires on a second thread is heard on this one.
    const CComPtr<StrokeListener> listener = make<StrokeListener>();
    DWORD cookie = 0;
    ASSERT_EQ(AtlAdvise(painter, listener, DIID__IPainterEvents, &cookie), S_OK);
    EXPECT_EQ(painter->StrokeElsewhere(), S_OK);
    // The listener belongs to this thread, so the call is brought over to it, while the thread id
    // in the argument is that of the other one.
    EXPECT_EQ(listener->heardBy, GetCurrentThreadId());
    EXPECT_NE(listener->firedBy, 0u);
    EXPECT_NE(listener->firedBy, GetCurrentThreadId());

    // It leaves with its window, and its library with it.
    painter.Release();
    host.DestroyWindow();
    CoFreeUnusedLibraries();
    EXPECT_EQ(GetModuleHandle(u"test-platform-robot-library.dll"), nullptr);
    EXPECT_EQ(callLibrary("DllUnregisterServer"), S_OK);
    // With the registration gone, creating the control by its class id must fail again.
    EXPECT_EQ(painter.CoCreateInstance(CLSID_Painter), REGDB_E_CLASSNOTREG);
}
