// Message maps, and windows that end while they handle a message.
#include "platform/atl/Window.h"
#include "platform/atl/Control.h"

#include <gtest/gtest.h>

namespace {

constexpr UINT ASK = WM_USER + 1, LEAVE = WM_USER + 2;

// Answers ASK with a fixed number, so that whatever stands before it can be seen in the sum. LEAVE
// makes it destroy itself from inside its own handler.
class Plain : public CWindowImpl<Plain, CWindow, CWinTraits<WS_POPUP>> {
public:
    BEGIN_MSG_MAP(Plain)
    MESSAGE_HANDLER(ASK, OnAsk)
    MESSAGE_HANDLER(LEAVE, OnLeave)
    END_MSG_MAP()
    void OnFinalMessage(HWND window) override { last = window; }

    LRESULT answer = 1;
    HWND last = nullptr;

private:
    LRESULT OnAsk(UINT, WPARAM, LPARAM, BOOL&) { return answer; }
    // DestroyWindow sends its messages while LEAVE is still running. OnFinalMessage has to wait
    // until the outermost message is done, because an object may delete itself there.
    LRESULT OnLeave(UINT, WPARAM, LPARAM, BOOL&) {
        DestroyWindow();
        EXPECT_EQ(last, nullptr); // not while a message is being handled
        return 5;
    }
};

// Stands before a window with its map 1.
class Guard : public CMessageMap {
public:
    // The handler in map 0 answers -1, so a message that reached the wrong map would spoil the
    // sum. A map expands to plain statements inside a function, which is why an if can stand
    // between the macros.
    BEGIN_MSG_MAP(Guard)
    MESSAGE_HANDLER(ASK, OnWrongMap)
    ALT_MSG_MAP(1)
    if (uMsg == ASK)
        asked = hWnd;
    MESSAGE_HANDLER(ASK, OnAsk)
    END_MSG_MAP()

    CContainedWindow window{this, 1};
    HWND asked = nullptr;
    BOOL handles = TRUE;

private:
    LRESULT OnWrongMap(UINT, WPARAM, LPARAM, BOOL&) { return -1; }
    LRESULT OnAsk(UINT, WPARAM, LPARAM, BOOL& handled) {
        // With FALSE the answer of this handler is dropped and the message goes on to the
        // procedure below, so the sender gets 1 instead of 11.
        handled = handles;
        return 10 + window.DefWindowProc(); // the answer of the procedure below
    }
};

} // namespace

TEST(Windows, EndAfterTheirLastMessage) {
    Plain window;
    const HWND handle = window.Create(nullptr);
    ASSERT_TRUE(handle);
    EXPECT_EQ(window.m_hWnd, handle);
    // The answer of the handler arrives although the window ended on the way. Only after that are
    // last and m_hWnd as the next lines want them.
    EXPECT_EQ(SendMessage(handle, LEAVE, 0, 0), 5);
    EXPECT_EQ(window.last, handle);
    EXPECT_EQ(window.m_hWnd, nullptr);
    EXPECT_NE(window.Create(nullptr), handle); // one object, another window
    window.DestroyWindow();
}

// An exception must not travel through a window procedure into the code that sent the message. The
// sender gets 0 and the window lives on.
TEST(Windows, KeepExceptionsToThemselves) {
    struct Thrower : CWindowImpl<Thrower, CWindow, CWinTraits<WS_POPUP>> {
        BEGIN_MSG_MAP(Thrower)
        if (uMsg == ASK)
            throw 1;
        END_MSG_MAP()
    } window;
    window.Create(nullptr);
    EXPECT_EQ(window.SendMessage(ASK), 0);
    window.DestroyWindow();
}

TEST(Windows, ContainedInAnotherMap) {
    Plain window;
    window.Create(nullptr);
    Guard first, second;
    ASSERT_TRUE(first.window.SubclassWindow(window));
    // 10 from the guard plus 1 from the window below.
    EXPECT_EQ(window.SendMessage(ASK), 11);
    EXPECT_EQ(first.asked, window.m_hWnd);
    first.handles = FALSE;
    EXPECT_EQ(window.SendMessage(ASK), 1);
    first.handles = TRUE;

    // One that isn't on top can't leave.
    ASSERT_TRUE(second.window.SubclassWindow(window));
    // Two guards add up from the top: 10 + (10 + 1).
    EXPECT_EQ(window.SendMessage(ASK), 21);
    // Only the top one can put back the procedure it replaced; taking out the lower one would cut
    // off the one above. The refusal changes nothing, so the sum stays 21 until both leave in
    // reverse order.
    EXPECT_EQ(first.window.UnsubclassWindow(), nullptr);
    EXPECT_EQ(window.SendMessage(ASK), 21);
    EXPECT_EQ(second.window.UnsubclassWindow(), window.m_hWnd);
    EXPECT_EQ(first.window.UnsubclassWindow(), window.m_hWnd);
    EXPECT_EQ(first.window.m_hWnd, nullptr);
    EXPECT_EQ(window.SendMessage(ASK), 1);
    window.DestroyWindow();
}

TEST(Windows, AContainedWindowMayEndBeforeTheOneOnTop) {
    Plain window;
    window.Create(nullptr);
    auto lower = std::make_unique<Guard>();
    lower->window.SubclassWindow(window);
    Guard upper;
    upper.window.SubclassWindow(window);
    // The upper guard still passes messages to where the lower one was. They must skip the ended
    // object and reach the window: 10 + 1.
    lower.reset();
    EXPECT_EQ(window.SendMessage(ASK), 11);
    window.DestroyWindow();
    EXPECT_EQ(upper.window.m_hWnd, nullptr);
}

namespace {

// Counts the living CFleeting objects, so the tests can see when one ends.
int controls = 0;

class CFleeting : public CComObjectRootEx<CComSingleThreadModel>,
                  public CComControl<CFleeting>,
                  public IOleWindow {
public:
    BEGIN_COM_MAP(CFleeting)
    COM_INTERFACE_ENTRY(IOleWindow)
    END_COM_MAP()
    BEGIN_MSG_MAP(CFleeting)
    MESSAGE_HANDLER(LEAVE, OnLeave)
    CHAIN_MSG_MAP(CComControl<CFleeting>)
    END_MSG_MAP()
    static DWORD GetWndStyle(DWORD) { return WS_POPUP; }

    CFleeting() { ++controls; }
    ~CFleeting() { --controls; }
    HRESULT GetWindow(HWND*) override { return E_NOTIMPL; }

private:
    // The reference is the address of the test's own pointer. After its Release nothing but the
    // message being handled keeps the object, yet DestroyWindow still works on it. The answer 1
    // says that it was alive to the end of the handler.
    LRESULT OnLeave(UINT, WPARAM reference, LPARAM, BOOL&) {
        reinterpret_cast<CComPtr<IUnknown>*>(reference)->Release(); // the last one
        DestroyWindow();
        return controls;
    }
};

} // namespace

TEST(Windows, AMessageKeepsItsControlAlive) {
    CComObject<CFleeting>* control = nullptr;
    ASSERT_EQ(CComObject<CFleeting>::CreateInstance(&control), S_OK);
    // CreateInstance leaves the count at zero, so this is the one reference there is.
    CComPtr<IUnknown> only(control->GetUnknown());
    const HWND window = control->Create(nullptr);
    // CComPtr has its own operator&, which gives the address of the pointer inside; addressof
    // gives that of the CComPtr itself.
    EXPECT_EQ(SendMessage(window, LEAVE, WPARAM(std::addressof(only)), 0), 1);
    EXPECT_EQ(controls, 0);
    EXPECT_FALSE(IsWindow(window));
}
