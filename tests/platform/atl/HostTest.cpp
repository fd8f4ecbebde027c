// A control and its host, from the first call to the last.
#include "platform/atl/Host.h"
#include "platform/atl/Composite.h"
#include "platform/robot/Robot.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

using Steps = std::vector<std::string>;
// The log shared by CNoisy, which appends to it, and the tests, which compare it. It lies outside
// the control, so the step "object ends" can still be read when the control is gone.
Steps steps;

// Returns the log and leaves it empty, so that the next comparison sees only what has happened
// since.
Steps taken() { return std::exchange(steps, {}); }

// A control that writes down the calls it gets. It stores no properties and draws nothing; OnDraw
// only keeps the bounds it was given, for the tests to compare.
class CNoisy : public CComObjectRootEx<CComSingleThreadModel>,
               public CComCoClass<CNoisy>,
               public IPersistStreamInitImpl<CNoisy>,
               public IOleControlImpl<CNoisy>,
               public IOleObjectImpl<CNoisy>,
               public IOleInPlaceActiveObjectImpl<CNoisy>,
               public IOleInPlaceObjectWindowlessImpl<CNoisy>,
               public IViewObjectExImpl<CNoisy>,
               public CComControl<CNoisy> {
public:
    BEGIN_COM_MAP(CNoisy)
    COM_INTERFACE_ENTRY(IOleObject)
    COM_INTERFACE_ENTRY(IPersistStreamInit)
    COM_INTERFACE_ENTRY(IOleControl)
    COM_INTERFACE_ENTRY(IOleInPlaceActiveObject)
    COM_INTERFACE_ENTRY(IOleInPlaceObject)
    COM_INTERFACE_ENTRY(IViewObjectEx)
    END_COM_MAP()
    BEGIN_PROP_MAP(CNoisy)
    END_PROP_MAP()
    BEGIN_MSG_MAP(CNoisy)
    if (uMsg == WM_CREATE)
        steps.push_back("window");
    // These lines stand in the body of the message function and do not return, so each message
    // still goes on to the base class. A zero wParam would announce hiding, which is not logged.
    if (uMsg == WM_SHOWWINDOW && wParam)
        steps.push_back("shown");
    if (uMsg == WM_DESTROY)
        steps.push_back("window ends");
    CHAIN_MSG_MAP(CComControl<CNoisy>)
    END_MSG_MAP()

    ~CNoisy() override { steps.push_back("object ends"); }
    HRESULT InitNew() override {
        steps.push_back("new");
        return S_OK;
    }
    HRESULT SetClientSite(IOleClientSite* site) override {
        steps.push_back(site ? "site" : "no site");
        // The base class has to get the site as well, since this override stands in its place.
        return CComControlBase::SetClientSite(site);
    }
    HRESULT OnAmbientPropertyChange(DISPID id) override {
        steps.push_back("surroundings " + std::to_string(id));
        return S_OK;
    }
    BOOL PreTranslateAccelerator(MSG* message, HRESULT& result) override {
        result = S_OK;
        // TRUE claims the key for the control. Only Delete being pressed is claimed, so any other
        // key remains with the host.
        return message->message == WM_KEYDOWN && message->wParam == VK_DELETE;
    }
    HRESULT OnDraw(ATL_DRAWINFO& info) override {
        drawn = *info.prcBounds;
        return S_OK;
    }
    RECT drawn{};
};

struct Hosted : testing::Test {
    Robot robot;
    CAxWindow host;
    // This pointer holds no reference. The control lives by the reference in the object below and
    // by the host's, so it must not be used once both are gone.
    CComObject<CNoisy>* control = nullptr;
    CComPtr<IOleObject> object;

    void SetUp() override {
        // The teardown of an earlier test adds steps of its own, which would otherwise stand at
        // the front of this log.
        steps.clear();
        RECT place{100, 100, 300, 200};
        host.Create(nullptr, place, nullptr, WS_POPUP | WS_VISIBLE);
        CComObject<CNoisy>::CreateInstance(&control);
        object = control;
        ASSERT_EQ(host.AttachControl(object), S_OK);
    }
    void TearDown() override {
        object.Release();
        host.DestroyWindow();
    }
};

} // namespace

TEST_F(Hosted, LivesInOrder) {
    EXPECT_EQ(taken(), (Steps{"new", "site", "window", "shown"}));
    EXPECT_EQ(GetParent(control->m_hWnd), host.m_hWnd);
    // At 96 pixels to the inch this is 200 * 2540 / 96 = 5291.7, rounded up.
    EXPECT_EQ(control->m_sizeExtent.cx, 5292); // 200 pixels in 1/100 mm

    // Without its window it lives on, and gets a new one when it is activated again.
    CComQIPtr<IOleInPlaceObject> inPlace(object);
    EXPECT_EQ(inPlace->InPlaceDeactivate(), S_OK);
    EXPECT_EQ(control->m_hWnd, nullptr);
    // Deactivating a control that has no window succeeds and does nothing, so the log below has
    // only one "window ends".
    EXPECT_EQ(inPlace->InPlaceDeactivate(), S_OK);
    EXPECT_EQ(object->DoVerb(OLEIVERB_SHOW, nullptr, nullptr, 0, nullptr, nullptr), S_OK);
    EXPECT_TRUE(control->m_hWnd);
    EXPECT_EQ(taken(), (Steps{"window ends", "window", "shown"}));

    inPlace.Release();
    // The host still holds the control, so it does not end here. It ends when the host's window is
    // destroyed, after losing first its window and then its site.
    object.Release();
    host.DestroyWindow();
    EXPECT_EQ(taken(), (Steps{"window ends", "no site", "object ends"}));
}

TEST_F(Hosted, AnswersEveryVerb) {
    const struct {
        LONG verb;
        HRESULT result;
        bool visible, focused;
    } rows[] = {
        {OLEIVERB_OPEN, S_OK, true, false},
        {OLEIVERB_PRIMARY, S_OK, true, true},
        {7, OLEOBJ_S_INVALIDVERB, true, true}, // stands for the primary verb
        {-99, E_INVALIDARG, false, false},
    };
    for (const auto& row : rows) {
        // Each row starts with a hidden control, so what is visible or focused afterwards is the
        // work of its verb. The last row needs this: a refused verb must leave the control hidden
        // and without focus, though the row before it gave it both.
        EXPECT_EQ(object->DoVerb(OLEIVERB_HIDE, nullptr, nullptr, 0, nullptr, nullptr), S_OK);
        EXPECT_EQ(object->DoVerb(row.verb, nullptr, nullptr, 0, nullptr, nullptr), row.result) << row.verb;
        EXPECT_EQ(bool(control->IsWindowVisible()), row.visible) << row.verb;
        EXPECT_EQ(control->m_bUIActive, row.focused) << row.verb;
    }
}

TEST_F(Hosted, DrawsInItsWindowAndElsewhere) {
    // Moving the host must resize the control too, and the painting in idle then passes the new
    // 150 by 80 as bounds.
    host.MoveWindow(100, 100, 150, 80);
    robot.idle();
    EXPECT_EQ(control->drawn.right, 150);
    EXPECT_EQ(control->drawn.bottom, 80);

    // Into somebody's context with origins of its own: told in pixels.
    const HDC context = GetDC(nullptr);
    SetViewportOrgEx(context, 5, 6, nullptr);
    const RECT bounds{10, 10, 60, 40};
    EXPECT_EQ(CComQIPtr<IViewObjectEx>(object)->Draw(DVASPECT_CONTENT, -1, nullptr, nullptr, nullptr, context,
                                                     &bounds, nullptr, nullptr, 0),
              S_OK);
    // The bounds moved by the origin: 10 + 5 = 15 and 60 + 5 = 65 across, 10 + 6 = 16 and 40 + 6 =
    // 46 down.
    const RECT inPixels{15, 16, 65, 46};
    EXPECT_TRUE(EqualRect(&control->drawn, &inPixels));
    POINT origin;
    // The control may shift the origin for its drawing but must put back the one the caller had
    // set.
    GetViewportOrgEx(context, &origin);
    EXPECT_EQ(origin.x, 5);
    ReleaseDC(nullptr, context);
}

TEST_F(Hosted, TakesFocusAndKeys) {
    EXPECT_FALSE(control->m_bUIActive);
    robot.click(control->m_hWnd);
    EXPECT_TRUE(control->m_bUIActive);
    EXPECT_EQ(robot.focus(), control->m_hWnd);
    // What the program's loop asks before it translates a message itself.
    MSG key{control->m_hWnd, WM_KEYDOWN, VK_DELETE};
    // The host passes the message to the control's PreTranslateAccelerator and returns whether it
    // was taken: Delete is, Insert is not.
    EXPECT_TRUE(host.SendMessage(WM_FORWARDMSG, 0, LPARAM(&key)));
    key.wParam = VK_INSERT;
    EXPECT_FALSE(host.SendMessage(WM_FORWARDMSG, 0, LPARAM(&key)));
}

TEST_F(Hosted, HearsOfItsSurroundings) {
    BOOL userMode = FALSE;
    EXPECT_EQ(control->GetAmbientUserMode(userMode), S_OK);
    EXPECT_TRUE(userMode);
    // Drops the steps of attaching the control, so that only the two changes below are compared.
    taken();
    CComPtr<IAxWinAmbientDispatch> surroundings;
    ASSERT_EQ(host.QueryHost(&surroundings), S_OK);
    surroundings->put_UserMode(VARIANT_FALSE);
    surroundings->put_BackColor(0x80000005);
    // The ids of the user mode and the background colour, each told once and in the order in which
    // they were set.
    EXPECT_EQ(taken(), (Steps{"surroundings -709", "surroundings -701"}));
    EXPECT_EQ(control->GetAmbientUserMode(userMode), S_OK);
    EXPECT_FALSE(userMode);
    OLE_COLOR colour = 0;
    EXPECT_EQ(control->GetAmbientBackColor(colour), S_OK);
    // The colour arrives as it was set, not converted to red, green and blue.
    EXPECT_EQ(colour, 0x80000005);
}

TEST(Host, SaysWhyThereIsNoControl) {
    CAxWindow host;
    EXPECT_EQ(host.CreateControl(u"No.Such.Class"), E_INVALIDARG); // no window yet
    host.Create(nullptr, nullptr, nullptr, WS_POPUP);
    // Now there is a window, so the failure comes from the name. A class id in braces is accepted
    // in place of a name, and then the answer is that the class is not registered.
    EXPECT_LT(host.CreateControl(u"No.Such.Class"), 0);
    EXPECT_EQ(host.CreateControl(u"{5d2c1b7e-0000-4e1f-8a55-9c3b7f6e1a01}"), REGDB_E_CLASSNOTREG);
    CComPtr<IUnknown> none;
    EXPECT_EQ(host.QueryControl(&none), E_FAIL);
    host.DestroyWindow();
    // The window's text names the control to create, so when there is no such class the window is
    // not created either.
    EXPECT_EQ(host.Create(nullptr, nullptr, u"No.Such.Class", WS_POPUP), nullptr);
}

namespace {

// A control whose window is a dialog made from the template IDD. It takes its first extent from
// that template, before it has any window.
class CForm : public CComObjectRootEx<CComSingleThreadModel>,
              public CComCoClass<CForm>,
              public IOleObjectImpl<CForm>,
              public IOleInPlaceObjectWindowlessImpl<CForm>,
              public CComCompositeControl<CForm> {
public:
    enum { IDD = 330 };
    BEGIN_COM_MAP(CForm)
    COM_INTERFACE_ENTRY(IOleObject)
    COM_INTERFACE_ENTRY(IOleInPlaceObject)
    END_COM_MAP()
    BEGIN_MSG_MAP(CForm)
    CHAIN_MSG_MAP(CComCompositeControl<CForm>)
    END_MSG_MAP()
};

} // namespace

TEST(Composite, IsADialogOnTheContainersColour) {
    Robot robot;
    CComPtr<IOleObject> form;
    ASSERT_EQ(CForm::CreateInstance(&form), S_OK);
    SIZE extent;
    form->GetExtent(DVASPECT_CONTENT, &extent);
    EXPECT_EQ(extent.cx, 4763); // 120 units are 180 pixels
    // The 40 units of height are 65 pixels, and 65 * 2540 / 96 = 1719.8.
    EXPECT_EQ(extent.cy, 1720);

    CAxWindow host;
    RECT place{100, 100, 300, 200};
    host.Create(nullptr, place, nullptr, WS_POPUP | WS_VISIBLE);
    CComPtr<IAxWinAmbientDispatch> surroundings;
    host.QueryHost(&surroundings);
    // Set before the form is attached, so the colour is already there when the form first asks for
    // it.
    surroundings->put_BackColor(RGB(10, 200, 30));
    ASSERT_EQ(host.AttachControl(form), S_OK);
    robot.idle();
    // This point lies near the far corner of the 200 by 100 window, beyond the 180 by 65 pixels of
    // the template, so the colour must reach there as well.
    EXPECT_EQ(Seen(host).pixel(195, 95), RGB(10, 200, 30));
    host.DestroyWindow();
}
