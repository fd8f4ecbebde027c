// What a container of a host's own making asks of a control, beyond what our host window needs.
#include "platform/atl/Host.h"
#include "platform/com/Connect.h"
#include "platform/robot/Robot.h"
#include "tests/LoadedLibrary.h"

namespace {

// Speaks to a single control directly through its COM interfaces and checks the answers that a
// container depends on. Container is the sink: it counts changes of view, closings and property
// changes. OwnContainer registers the library and creates a new Lumeric.Ivc for each test, which
// reaches the control's other interfaces through as(). Most of the checks need no window; only the
// last test puts the control into a host window, to see it take a site and give it up.
struct Container final : platform::Object<IAdviseSink, IPropertyNotifySink> {
    void OnViewChange(DWORD, LONG) override { ++viewChanges; }
    void OnClose() override { ++closes; }
    HRESULT OnChanged(DISPID) override { return ++propertyChanges, S_OK; }
    HRESULT OnRequestEdit(DISPID) override { return S_OK; }

    int viewChanges = 0, closes = 0, propertyChanges = 0;
};

struct OwnContainer : testing::Test {
    void SetUp() override {
        ASSERT_EQ(library.call("DllRegisterServer"), S_OK);
        ASSERT_EQ(CLSIDFromProgID(u"Lumeric.Ivc", &clsid), S_OK);
        ASSERT_EQ(control.CoCreateInstance(clsid), S_OK);
    }
    void TearDown() override {
        // Must come before the next line, because a living object keeps its library in use. Left
        // to the member's destructor, the release would come too late for that.
        control.Release();
        CoFreeUnusedLibraries();
    }
    template <class Interface>
    CComQIPtr<Interface> as() const {
        return CComQIPtr<Interface>(control);
    }
    DISPID idOf(LPCWSTR name) const {
        // Remains DISPID_UNKNOWN if the control does not know the name, as the result of the call
        // is not looked at.
        DISPID id = DISPID_UNKNOWN;
        as<IDispatch>()->GetIDsOfNames(IID_NULL, const_cast<LPOLESTR*>(&name), 1, 0, &id);
        return id;
    }

    platform::Robot robot;
    const LoadedLibrary library;
    const CComPtr<Container> container = platform::make<Container>();
    CLSID clsid{};
    CComPtr<IOleObject> control;
};

TEST_F(OwnContainer, LearnsTheControlsClassEventsAndPages) {
    CLSID reported{};
    EXPECT_EQ(control->GetUserClassID(&reported), S_OK);
    EXPECT_EQ(reported, clsid);
    DWORD status = 0;
    EXPECT_EQ(control->GetMiscStatus(DVASPECT_CONTENT, &status), S_OK);
    // Tested as a single bit, since the status may carry other flags too.
    EXPECT_TRUE(status & OLEMISC_ACTIVATEWHENVISIBLE);
    CComPtr<ITypeInfo> description;
    EXPECT_EQ(as<IProvideClassInfo2>()->GetClassInfo(&description), S_OK);

    IID events{};
    EXPECT_EQ(as<IProvideClassInfo2>()->GetGUID(GUIDKIND_DEFAULT_SOURCE_DISP_IID, &events), S_OK);
    CComPtr<IEnumConnectionPoints> points;
    ASSERT_EQ(as<IConnectionPointContainer>()->EnumConnectionPoints(&points), S_OK);
    int pointsForEvents = 0;
    // The pointer is released in the loop's step so that it is empty when Next writes the
    // following point into it; otherwise the earlier reference would be lost. S_FALSE at the end
    // of the list stops the loop.
    for (CComPtr<IConnectionPoint> point; points->Next(1, &point, nullptr) == S_OK; point.Release()) {
        IID id{};
        point->GetConnectionInterface(&id);
        // Adds 1 for a match and 0 otherwise. The sum must be exactly 1: the default events have a
        // connection point, and not two of them.
        pointsForEvents += id == events;
        CComPtr<IConnectionPointContainer> owner;
        point->GetConnectionPointContainer(&owner);
        // Each point has to lead back to the control that listed it.
        EXPECT_EQ(owner, as<IConnectionPointContainer>());
    }
    EXPECT_EQ(pointsForEvents, 1);

    CLSID page{}, colourPage{};
    EXPECT_EQ(as<IPerPropertyBrowsing>()->MapPropertyToPage(DISPID_BACKCOLOR, &page), S_OK);
    CLSIDFromProgID(u"Lumeric.IvcPropsColor", &colourPage);
    EXPECT_EQ(page, colourPage);

    CComPtr<IEnumFORMATETC> formats;
    ASSERT_EQ(as<IDataObject>()->EnumFormatEtc(DATADIR_GET, &formats), S_OK);
    FORMATETC format;
    // The control hands out a list of formats, but an empty one: S_FALSE on the first request
    // means that fewer were delivered than asked for.
    EXPECT_EQ(formats->Next(1, &format, nullptr), S_FALSE);
}

TEST_F(OwnContainer, HearsOfChangesAndOfTheClosing) {
    EXPECT_EQ(as<IPersistStorage>()->InitNew(platform::makeStorage()), S_OK);
    // The sink travels in the offer, so QuickActivate connects it without a separate call to a
    // connection point. Fields not named here are null or zero.
    QACONTAINER offer{.cbSize = sizeof offer, .pPropertyNotifySink = container};
    QACONTROL answer{.cbSize = sizeof answer};
    ASSERT_EQ(as<IQuickActivate>()->QuickActivate(&offer, &answer), S_OK);
    const DISPID zones = idOf(u"ZonesVisible");
    platform::putProperty(as<IDispatch>(), zones, CComVariant(false));
    EXPECT_EQ(container->propertyChanges, 1);

    DWORD cookie = 0;
    ASSERT_EQ(control->Advise(container, &cookie), S_OK);
    control->Close(OLECLOSE_NOSAVE);
    // The connection must still be known after the first closing. Once it is ended, the second
    // closing reaches nobody, so the count stays at 1.
    EXPECT_EQ(control->Unadvise(cookie), S_OK);
    control->Close(OLECLOSE_NOSAVE);
    EXPECT_EQ(container->closes, 1);
}

TEST_F(OwnContainer, SizesAControlThatHasNoWindowYet) {
    const CComQIPtr<IViewObjectEx> view = as<IViewObjectEx>();
    view->SetAdvise(DVASPECT_CONTENT, 0, container);
    CComPtr<IAdviseSink> sink;
    view->GetAdvise(nullptr, nullptr, &sink);
    EXPECT_EQ(sink.p, container.p);

    // Extents are in hundredths of a millimetre, so this asks for 30 by 20 mm. Both ways of
    // reading the extent must give it back, while the natural width keeps to 5080, which is 50.8
    // mm or two inches.
    SIZE wanted{3000, 2000}, quick{}, shown{}, natural{};
    EXPECT_EQ(as<IQuickActivate>()->SetContentExtent(&wanted), S_OK);
    // The new extent alone must cause one notice to the sink set above, although nothing has been
    // drawn.
    EXPECT_EQ(container->viewChanges, 1);
    as<IQuickActivate>()->GetContentExtent(&quick);
    view->GetExtent(DVASPECT_CONTENT, -1, nullptr, &shown);
    view->GetNaturalExtent(DVASPECT_CONTENT, -1, nullptr, nullptr, nullptr, &natural);
    EXPECT_EQ(quick.cx, 3000);
    EXPECT_EQ(shown.cy, 2000);
    EXPECT_EQ(natural.cx, 5080);

    // The two rectangles share only the square from 90 to 100, and that is enough for a hit. The
    // point 110, 110 lies in the corner rectangle but beyond the bounds.
    const RECT bounds{0, 0, 100, 100}, corner{90, 90, 120, 120};
    DWORD status = 0, hit = 0;
    view->GetViewStatus(&status);
    EXPECT_EQ(status, VIEWSTATUS_OPAQUE);
    view->QueryHitRect(DVASPECT_CONTENT, &bounds, &corner, 0, &hit);
    EXPECT_EQ(hit, HITRESULT_HIT);
    view->QueryHitPoint(DVASPECT_CONTENT, &bounds, {110, 110}, 0, &hit);
    EXPECT_EQ(hit, HITRESULT_OUTSIDE);
}

TEST_F(OwnContainer, GetsItsSiteBackUntilItLetsGo) {
    CAxWindow host;
    host.Create(nullptr, nullptr, nullptr, WS_POPUP);
    ASSERT_EQ(host.AttachControl(control), S_OK);
    CComPtr<IOleClientSite> given, kept;
    host.QueryHost(&given);
    control->GetClientSite(&kept);
    EXPECT_EQ(kept, given);
    // Empties the pointer for its second use below. The other pointer still holds the site, so a
    // null answer then means that the control itself has let go of it.
    kept.Release();
    host.DestroyWindow();
    control->GetClientSite(&kept);
    EXPECT_FALSE(kept);
}

} // namespace
