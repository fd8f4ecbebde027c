// The control from its host's side: properties, document, commands, coordinates, events.
#include "tests/controls/imageviewer/HostedIvc.h"

#include "controls/imageviewer/ImageMessages.h"
#include "controls/workflow/control/WfcTypes.h"
#include "frame/control/RegistrationIds.h"
#include "platform/user/Menu.h"
#include "platform/user/System.h"
#include "tests/RegistryText.h"
#include "tests/toolkit/host/WorkflowRig.h"
#include "toolkit/framework/Events.h"
#include "toolkit/framework/ZoneModel.h"
#include "toolkit/framework/workflow/AssistantDialog.h"
#include "toolkit/support/Calls.h"

namespace {

// CComVariant compares the type as well as the value, so an expected colour has to be a ULONG like
// the one the control returns.
CComVariant colour(BYTE red, BYTE green, BYTE blue) { return ULONG(RGB(red, green, blue)); }

} // namespace

// ---- properties -------------------------------------------------------------------------------------------

TEST_F(IvcTest, PropertiesKeepWhatTheyAreGiven) {
    // The columns are the value before the change, the value put, and the value read back while a
    // view exists. The view normalises some input: Zoom 9 reads as 3, and ZonesVisible given `one`
    // reads as no, while MenuVisible hands `one` back unchanged. ImageZoneColor 0x8000000F isn't
    // looked up as a system colour; its low byte 0x0F becomes red 15.
    const struct {
        LPCWSTR name;
        DISPID id;
        CComVariant start, given, shown; // how it reads back while there is a view
    } rows[] = {
        {u"BackColor", -501, ULONG(GetSysColor(COLOR_BTNSHADOW)), colour(1, 2, 3), colour(1, 2, 3)},
        {u"TextZoneColor", 0x64, colour(255, 255, 229), colour(200, 100, 50), colour(200, 100, 50)},
        {u"ImageZoneColor", 0x65, colour(229, 255, 229), ULONG(0x8000000F), colour(15, 0, 0)},
        {u"TableZoneColor", 0x66, colour(216, 216, 255), colour(1, 2, 3), colour(1, 2, 3)},
        {u"FormZoneColor", 0x67, colour(234, 224, 255), colour(1, 2, 3), colour(1, 2, 3)},
        {u"AutoZoneColor", 0x68, colour(255, 255, 255), colour(1, 2, 3), colour(1, 2, 3)},
        {u"IgnoreZoneColor", 0x69, colour(255, 255, 255), colour(1, 2, 3), colour(1, 2, 3)},
        {u"VerticalTextZoneColor", 0x97, colour(255, 255, 229), colour(1, 2, 3), colour(1, 2, 3)},
        {u"LeftVerticalTextZoneColor", 0x98, colour(255, 255, 229), colour(1, 2, 3), colour(1, 2, 3)},
        {u"RightVerticalTextZoneColor", 0x99, colour(255, 255, 229), colour(1, 2, 3), colour(1, 2, 3)},
        {u"Zoom", 0x6A, 3, 9, 3},
        {u"ZonesVisible", 0x6B, yes, one, no},
        {u"RecommendedZoneVisible", 0x6C, yes, no, no},
        {u"EnableZoneCreating", 0x6D, yes, one, no},
        {u"EnableZoneChange", 0x6E, yes, no, no},
        {u"ArrowsVisible", 0x6F, no, yes, yes},
        {u"ToolbarVisible", 0x71, yes, one, no},
        {u"MenuVisible", 0x73, yes, one, one},
        {u"EnableCustomDrawing", 0x79, no, one, one},
        {u"EnablePrintDialog", 0x7C, yes, one, one},
        {u"OverviewVisible", 0x85, no, yes, yes},
        {u"ProgressIndicationVisible", 0x86, yes, no, no},
        {u"LargeToolbarButtons", 0x87, no, yes, yes},
        {u"BorderVisible", -519, no, yes, yes},
    };
    const HostedIvc host;
    // The first pass runs with a window, the second without. In the second the control hands
    // values back exactly as given, since no view is there to normalise them.
    for (const bool live : {true, false}) {
        if (!live)
            host.activate(false);
        const auto listener = platform::make<PropertyListener>();
        DWORD cookie;
        ASSERT_EQ(AtlAdvise(host.control, listener, IID_IPropertyNotifySink, &cookie), S_OK);
        for (const auto& row : rows) {
            SCOPED_TRACE(platform::toUtf8(row.name));
            // The first pass checks the defaults of a fresh control. By the second the properties
            // hold the values of the first, so the starting value is put back instead.
            if (live)
                EXPECT_EQ(host.get(row.name), row.start);
            else
                host.put(row.name, row.start);
            // Putting the starting value may have raised a notification of its own, which must not
            // count for the change under test.
            listener->changed.clear();
            host.put(row.name, row.given);
            EXPECT_EQ(host.get(row.name), live ? row.shown : row.given);
            // One put gives exactly one notification, with the property's own dispatch id. The
            // exchange also empties the list for the next row.
            EXPECT_EQ(std::exchange(listener->changed, {}), std::vector{row.id});
        }
        // The last row left the border on, so this put changes nothing and has to stay silent.
        host.put(u"BorderVisible", yes); // as it is
        EXPECT_TRUE(listener->changed.empty());
        AtlUnadvise(host.control, IID_IPropertyNotifySink, cookie);
    }
    // A new window shows what was given without one.
    host.activate(true);
    for (const auto& row : rows)
        EXPECT_EQ(host.get(row.name), row.shown) << platform::toUtf8(row.name);
    EXPECT_EQ(host.control->get_Zoom(nullptr), E_POINTER);
}

TEST_F(IvcTest, ZoomWaitsForTheFirstPage) {
    pages.add(1000, 800);
    const HostedIvc host;
    // There is no page to scale yet, so the value is just kept. Attach then applies it: a page
    // 1000 wide at 50% gives a ViewWidth of 500.
    host.put(u"Zoom", IVC_FIT_50);
    EXPECT_EQ(host.get(u"Zoom"), CComVariant(IVC_FIT_50));
    host.control->Attach(pages.host);
    EXPECT_EQ(host.get(u"ViewWidth"), CComVariant(500));
    host.put(u"Zoom", IVC_FIT_100);
    EXPECT_EQ(host.get(u"ViewHeight"), CComVariant(800));
    // 9 is no zoom the view knows, and it falls back to fitting the page in the window.
    host.put(u"Zoom", 9);
    EXPECT_EQ(host.get(u"Zoom"), CComVariant(IVC_FIT_IN_WINDOW));
}

TEST_F(IvcTest, TheBorderTakesRoom) {
    const HostedIvc host;
    const SIZE before = host.view().size();
    host.put(u"BorderVisible", yes);
    // The border takes two pixels on each side, so width and height both shrink by 4.
    EXPECT_EQ(host.view().size().cx, before.cx - 4);
    EXPECT_EQ(host.view().size().cy, before.cy - 4);
    // `one` is not VARIANT_TRUE, so it counts as false here and takes the border away again.
    host.put(u"BorderVisible", one);
    EXPECT_EQ(host.view().size().cx, before.cx);
}

// ---- document ---------------------------------------------------------------------------------------------

TEST_F(IvcTest, AttachesToHostDocumentsAndRoots) {
    pages.add(400, 300);
    HostedIvc host;
    const CComPtr<IUnknown> root = pages.model().root.p;
    // Detaches the control and counts the handlers released by that. The first takeJournal throws
    // away what earlier calls left. The control has no document afterwards, which the ViewWidth of
    // 0 below relies on.
    const auto registered = [&] { // how many handlers hear of settings
        toolkit::takeJournal();
        host.control->Detach();
        const auto calls = toolkit::takeJournal();
        return std::ranges::count(calls, "HM::IEventManager::ReleaseEventHandler");
    };
    EXPECT_EQ(host.control->Detach(), S_OK);
    EXPECT_EQ(host.control->Attach(nullptr), E_INVALIDARG);
    // A valid COM object that is neither a document nor a root is told apart from a null pointer
    // by its error.
    const auto other = platform::make<PropertyListener>();
    EXPECT_EQ(host.control->Attach(other), E_NOINTERFACE);

    // A workflow host and a bare framework root are both accepted. Preprocessing needs the
    // workflow, so it is enabled just for the first, whereas rotating works for both.
    const struct {
        IUnknown* object;
        bool workflow; // what only a workflow does
    } rows[] = {{pages.host, true}, {root, false}};
    for (const auto& row : rows) {
        EXPECT_EQ(host.control->Attach(row.object), S_OK);
        // Attaching the same object twice must not register the handlers twice; otherwise the
        // count below would exceed 2.
        EXPECT_EQ(host.control->Attach(row.object), S_OK);
        EXPECT_EQ(host.control->Attach(nullptr), E_INVALIDARG); // changes nothing
        EXPECT_EQ(host.get(u"Zoom"), CComVariant(IVC_FIT_IN_WINDOW));
        EXPECT_GT(host.get(u"ViewWidth").lVal, 100);
        EXPECT_EQ(host.enabled(IVC_CMD_PREPROCESS), row.workflow);
        EXPECT_TRUE(host.enabled(IVC_CMD_ROTATE_LEFT)); // needs only the right to change the page
        EXPECT_EQ(registered(), 2);                     // the control's and the view's
        EXPECT_EQ(host.get(u"ViewWidth").lVal, 0);
    }

    // A failure inside Attach becomes its result and leaves the control without a document, so
    // even rotating is disabled.
    toolkit::failCall("IHDocument::GetWorkflowHost", E_ACCESSDENIED, 1);
    EXPECT_EQ(host.control->Attach(pages.host), E_ACCESSDENIED);
    EXPECT_FALSE(host.enabled(IVC_CMD_ROTATE_LEFT));
    // The failure set up above has to be lifted before the next Attach is expected to work.
    toolkit::forgetCalls();

    // The document lives on when the window goes; the next one begins without it.
    host.control->Attach(pages.host);
    host.activate(false);
    EXPECT_EQ(host.control->Attach(pages.host), S_OK);
    host.activate(true);
    EXPECT_EQ(host.get(u"ViewWidth").lVal, 0);
    host.control->Attach(pages.host);
    EXPECT_GT(host.get(u"ViewWidth").lVal, 100);
}

TEST_F(IvcTest, TwoControlsShowOneDocument) {
    pages.add(400, 300);
    pages.add(200, 300);
    auto left = std::make_unique<HostedIvc>();
    const HostedIvc right;
    for (const auto& control : {left->control, right.control}) {
        control->Attach(pages.host);
        control->put_Zoom(IVC_FIT_100);
    }
    left->run(IVC_CMD_GOTO_NEXT_PAGE);
    robot.idle();
    // The zoom was set while the first page was shown, so the second has no known scale. The test
    // therefore checks proportions: at a height of 300 the width must be 200, where the first page
    // would give 400.
    EXPECT_EQ(right.get(u"ViewWidth").lVal, 200 * right.get(u"ViewHeight").lVal / 300);
    // One control goes away while the other still shows the same document and must go on following
    // it.
    left.reset();
    right.run(IVC_CMD_GOTO_PREV_PAGE);
    robot.idle();
    EXPECT_EQ(right.get(u"ViewWidth"), CComVariant(400)) << "each page keeps its zoom";
}

TEST_F(IvcTest, FillsItsPlaceAndPassesTheFocusOn) {
    HostedIvc host({300, 200});
    // Without the toolbar the view has the whole control, so its size must equal the window's
    // exactly.
    host.put(u"ToolbarVisible", no);
    host.window.MoveWindow(0, 0, 400, 350);
    EXPECT_EQ(host.view().size().cx, 400);
    EXPECT_EQ(host.view().size().cy, 350);
    EXPECT_TRUE(host.view().visible());
    // The control's own window gets the focus and has to hand it to the view, where keys are
    // handled.
    SetFocus(host.own());
    EXPECT_TRUE(host.view().focused());
    ShowWindow(host.own(), SW_HIDE);
    EXPECT_FALSE(host.view().visible());
}

TEST_F(IvcTest, WithoutAWindowItDrawsAPlate) {
    const auto picture = drawnWithoutWindow(robot, CLSID_Ivc, COLOR_HIGHLIGHT);
    // The corner pixel belongs to the black outline and the one at 5,5 to the white inside.
    EXPECT_EQ(picture->pixel(0, 0), RGB(0, 0, 0));
    EXPECT_EQ(picture->pixel(5, 5), RGB(255, 255, 255));
}

TEST_F(IvcTest, IsFoundByDesigners) {
    // CurVer leads from a program id without a version to the one with it. The class text in the
    // first row is also the title of the property frame.
    const struct {
        CString key;
        CString value;
    } rows[] = {
        {u"Lumeric.Ivc.16", u"Quorval Glimmerkit Image Viewer Control 16.0"},
        {u"Lumeric.Ivc\\CurVer", u"Lumeric.Ivc.16"},
        {u"Lumeric.IvcPropsGeneral.16", u"IvcPropsGeneral Class"},
        {u"Lumeric.IvcPropsTooltips\\CurVer", u"Lumeric.IvcPropsTooltips.16"},
        {u"CLSID\\" + GuidText(CLSID_Ivc) + u"\\MiscStatus\\1", u"131473"},
        {u"CLSID\\" + GuidText(CLSID_Ivc) + u"\\ToolboxBitmap32", GetModulePath(library.module) + u", 153"},
    };
    for (const auto& row : rows)
        EXPECT_EQ(registryText(HKEY_CLASSES_ROOT, row.key), row.value) << platform::toUtf8(row.key.view());
}

// ---- commands ---------------------------------------------------------------------------------------------

TEST_F(IvcTest, RunsCommandsByNumber) {
    pages.add(400, 300);
    const HostedIvc host;
    // Both start as true, so the false seen after the first unknown number must have been written
    // by the failing call.
    VARIANT_BOOL checked = VARIANT_TRUE, enabled = VARIANT_TRUE;
    for (const LONG unknown : {10, 180, 999}) {
        EXPECT_EQ(host.control->GetCommandState(IVCTOOLBARBUTTON(unknown), &checked, &enabled), E_INVALIDARG);
        EXPECT_EQ(host.control->ExecuteCommand(IVCTOOLBARBUTTON(unknown)), E_INVALIDARG);
        EXPECT_EQ(enabled, VARIANT_FALSE);
    }
    EXPECT_EQ(host.control->GetCommandState(IVC_SEPARATOR, nullptr, &enabled), E_POINTER);
    EXPECT_FALSE(host.enabled(IVC_SEPARATOR));
    host.run(IVC_SEPARATOR);

    EXPECT_FALSE(host.enabled(IVC_CMD_SELECT));
    host.control->Attach(pages.host);
    const CComQIPtr<ICmnVisualUIHelper> helper(host.control);
    // The helper takes enabled before checked, the reverse of the control's own GetCommandState.
    // Both are VARIANT_BOOL pointers, so the compiler won't notice a swap.
    EXPECT_EQ(helper->GetCommandState(IVC_CMD_SELECT, &enabled, &checked), S_OK);
    EXPECT_EQ(enabled, VARIANT_TRUE);
    EXPECT_EQ(checked, VARIANT_TRUE);
    // Choosing a drawing tool releases the selection tool. Select stays enabled but is no longer
    // checked.
    EXPECT_EQ(helper->ExecuteCommand(IVC_CMD_ZONE_DRW_TABLE), S_OK);
    EXPECT_EQ(helper->GetCommandState(IVC_CMD_SELECT, &enabled, &checked), S_OK);
    EXPECT_EQ(enabled, VARIANT_TRUE);
    EXPECT_EQ(checked, VARIANT_FALSE);

    host.activate(false);
    // Without a window there is no view to ask. The command number is valid, so the answer is
    // S_FALSE and not an error.
    EXPECT_EQ(host.control->GetCommandState(IVC_CMD_SELECT, &checked, &enabled), S_FALSE);
    EXPECT_EQ(host.control->ExecuteCommand(IVC_CMD_SELECT), S_FALSE);
    EXPECT_EQ(helper->SetUILang(1), E_NOTIMPL);
}

TEST_F(IvcTest, CommandsHaveMenusTextsAndHelp) {
    pages.add(400, 300);
    const HostedIvc host;
    host.control->Attach(pages.host);
    const CComQIPtr<ICmnVisualUIHelper> helper(host.control);

    // Commands 1 and 71 open menus of several items, 18 has a menu of just itself, and the unknown
    // 10 gets an empty menu with S_OK.
    const struct {
        LONG command;
        std::vector<UINT> items;
    } menus[] = {{1, {5, 6, 7, 8, 2, 3, 4}}, {71, {72, 73, 74, 75, 76, 77, 78}}, {18, {18}}, {10, {}}};
    for (const auto& row : menus) {
        LONG_PTR handle = 0;
        ASSERT_EQ(helper->GetMenu(row.command, &handle), S_OK);
        const HMENU menu = reinterpret_cast<HMENU>(handle);
        std::vector<UINT> items;
        for (int i = 0; i < GetMenuItemCount(menu); ++i)
            items.push_back(GetMenuItemID(menu, i));
        EXPECT_EQ(items, row.items);
        // The menu belongs to the caller, who has to destroy it.
        DestroyMenu(menu);
    }

    // Calls one of the helper's text getters. The result starts as a pointer that is no string, so
    // a getter that freed the old value or left it alone would be found out. Attach takes the
    // returned string over without a copy, and it is freed once.
    const auto text = [&](HRESULT (ICmnVisualUIHelper::*get)(LONG, BSTR*), LONG command) {
        BSTR result = reinterpret_cast<BSTR>(&pages); // nothing to free
        EXPECT_EQ((helper.p->*get)(command, &result), S_OK);
        CComBSTR owner;
        owner.Attach(result);
        return std::u16string(platform::view(owner));
    };
    EXPECT_EQ(text(&ICmnVisualUIHelper::GetMenuString, IVC_CMD_ZOOM_50), u"50%");
    EXPECT_EQ(text(&ICmnVisualUIHelper::GetMessageString, IVC_CMD_ZOOM_50),
              u"Shows the image at half its size");
    EXPECT_EQ(text(&ICmnVisualUIHelper::GetMenuString, 10), u"");
    EXPECT_EQ(text(&ICmnVisualUIHelper::GetMenuString, IVC_CMD_UNDO), u"&Undo\tCtrl+Z");
    // With something to undo, the menu text names the action. The shortcut stays behind the tab.
    pages.draw({1000, 1000, 2000, 2000});
    EXPECT_EQ(text(&ICmnVisualUIHelper::GetMenuString, IVC_CMD_UNDO), u"&Undo Draw Zone\tCtrl+Z");

    LONG help = 0;
    // -1 means there is no help topic. It comes with S_OK for a command without one, for an
    // unknown number, and for Select when the context flag is set.
    const struct {
        LONG command;
        VARIANT_BOOL context;
        LONG help;
    } topics[] = {{IVC_CMD_SELECT, 0, 447}, {IVC_CMD_SELECT, 1, -1}, {IVC_CMD_FLIP, 0, -1}, {10, 0, -1}};
    for (const auto& row : topics) {
        EXPECT_EQ(helper->GetHelp(row.command, row.context, &help), S_OK);
        EXPECT_EQ(help, row.help);
    }
}

TEST_F(IvcTest, HasItsContextMenuInAnyProgram) {
    pages.add(400, 300);
    const HostedIvc host;
    host.control->Attach(pages.host);
    robot.idle();
    // The handler must be in place before the click, because the menu runs its own message loop
    // and rightClick can't return until something closes it. Escape does that.
    robot.next(Robot::Menu, [&](Seen menu) {
        EXPECT_GT(menu.rows().size(), 5u);
        robot.key(VK_ESCAPE);
    });
    robot.rightClick(host.image(200, 150));
}

TEST_F(IvcTest, KeysUndoAndRedo) {
    pages.add(400, 300);
    const HostedIvc host;
    host.control->Attach(pages.host);
    pages.draw({1000, 1000, 2000, 2000});
    const CComQIPtr<IOleInPlaceActiveObject> active(host.control);
    // Offers a key to the control the way a host does, before dispatching it. S_OK means the
    // control has used the key; any other result leaves it to the host.
    const auto press = [&](WPARAM key) {
        MSG message{host.view(), WM_KEYDOWN, key, 0};
        return active->TranslateAccelerator(&message);
    };
    const auto zones = [&] { return pages[0].zones->order.size(); };
    EXPECT_NE(press('Z'), S_OK);
    // The message doesn't say whether Ctrl is down, so the robot has to hold it in the keyboard
    // state. A bare Z, tried just before, isn't taken.
    robot.keyDown(VK_CONTROL);
    EXPECT_EQ(press('Z'), S_OK);
    // Undo removes the zone drawn above, and Ctrl+Y then brings it back. Ctrl+X belongs to no
    // command and is left to the host.
    EXPECT_EQ(zones(), 0u);
    EXPECT_EQ(press('Y'), S_OK);
    EXPECT_EQ(zones(), 1u);
    EXPECT_NE(press('X'), S_OK);
    robot.keyUp(VK_CONTROL);
}

// ---- coordinates ------------------------------------------------------------------------------------------

TEST_F(IvcTest, ConvertsCoordinates) {
    using Convert = HRESULT (IIvc::*)(LONG, LONG, LONG*, LONG*);
    const Convert all[] = {&IIvc::ConvImgToView,   &IIvc::ConvViewToImg,   &IIvc::ConvImgToDevice,
                           &IIvc::ConvDeviceToImg, &IIvc::ConvImgToWindow, &IIvc::ConvWindowToImg};
    pages.add(2000, 1600);
    const HostedIvc host;
    host.put(u"Zoom", IVC_FIT_50);
    host.control->Attach(pages.host);
    const auto convert = [&](Convert how, LONG x, LONG y) {
        // The outputs start at 7 so that a converter that writes nothing is noticed.
        LONG toX = 7, toY = 7;
        EXPECT_EQ((host.control.p->*how)(x, y, &toX, &toY), S_OK);
        return std::pair(toX, toY);
    };
    // At 50% the exact results here are 0.5, -0.5, 1.5 and -1.5, which become 1, -1, 2 and -2. The
    // way back doubles and needs no rounding.
    EXPECT_EQ(convert(&IIvc::ConvImgToView, 0, 1), std::pair(0, 1)); // halves go away from zero
    EXPECT_EQ(convert(&IIvc::ConvImgToView, -1, 3), std::pair(-1, 2));
    EXPECT_EQ(convert(&IIvc::ConvImgToView, -3, 100), std::pair(-2, 50));
    EXPECT_EQ(convert(&IIvc::ConvViewToImg, -3, 100), std::pair(-6, 200));

    // The vertical position comes first in this record: the rectangle starts at x 1000, y 800, as
    // the corner check below shows.
    DORVRECT far{800, 1000, 20, 20};
    host.control->EnsureVisible(&far);
    const LONG scrollX = host.get(u"ScrollXPos").lVal, scrollY = host.get(u"ScrollYPos").lVal;
    EXPECT_GT(scrollX, 100);
    const auto device = convert(&IIvc::ConvImgToDevice, 0, 0);
    // Device coordinates include a margin of 5 pixels but not the scrolling. Window coordinates
    // are the same with the scroll position subtracted.
    EXPECT_EQ(device, std::pair(5, 5));
    EXPECT_EQ(convert(&IIvc::ConvImgToWindow, 0, 0), std::pair(5 - scrollX, 5 - scrollY));
    // Backwards the margin goes first and the scale second: (105 - 5) * 2 = 200 and (5 - 5) * 2 =
    // 0. The window version adds the scroll position before that.
    EXPECT_EQ(convert(&IIvc::ConvDeviceToImg, 105, 5), std::pair(200, 0));
    EXPECT_EQ(convert(&IIvc::ConvWindowToImg, 105 - scrollX, 55 - scrollY), std::pair(200, 100));
    const auto corner = convert(&IIvc::ConvImgToWindow, 1000, 800);
    // Image point 1000,800 lies at 505,405 with the margin, so a window position of 0,0 means the
    // view has scrolled by exactly that much.
    EXPECT_EQ(corner, std::pair(0, 0)) << "scrolled to the corner of the rectangle";
    host.control->EnsureVisible(&far);
    EXPECT_EQ(host.get(u"ScrollXPos").lVal, scrollX) << "it can be seen already";

    // One missing output pointer fails the whole call, and the other output must then keep its
    // value.
    for (const Convert how : all) {
        LONG kept = 7;
        EXPECT_EQ((host.control.p->*how)(1, 1, &kept, nullptr), E_POINTER);
        EXPECT_EQ(kept, 7);
        convert(how, INT32_MIN, INT32_MAX); // has no place, and does no harm
    }
    host.activate(false);
    for (const Convert how : all) {
        LONG x = 7, y = 7;
        EXPECT_EQ((host.control.p->*how)(1, 1, &x, &y), S_FALSE);
        // The bitwise or is zero only if both outputs were set to zero, so callers without a
        // window never read leftovers.
        EXPECT_EQ(x | y, 0);
    }
    LONG zone = 0;
    EXPECT_EQ(host.control->get_ActiveZone(&zone), S_OK);
    EXPECT_EQ(zone, -1);
}

TEST_F(IvcTest, ScriptsPassRectangles) {
    pages.add(2000, 1600);
    const HostedIvc host;
    host.put(u"Zoom", IVC_FIT_100);
    host.control->Attach(pages.host);
    DORVRECT far{800, 1000, 20, 20};
    CComVariant rect;
    // A script passes the record by reference. The variant holds bare pointers to `far` and its
    // record info, so both have to outlive the calls.
    VARIANT borrowed{};
    borrowed.vt = VT_RECORD | VT_BYREF;
    borrowed.pvRecord = &far;
    const auto info = platform::recordInfo(TYPEID_DORVRECT);
    borrowed.pRecInfo = info;
    // Method 0x81 is the one that scrolls a rectangle into view, which the scroll position
    // confirms.
    EXPECT_EQ(platform::callMethod(host.control, 0x81, {borrowed}), S_OK);
    EXPECT_GT(host.get(u"ScrollXPos").lVal, 100);
    // The data stays the same and just the record type differs, so the control has to check the
    // type before it reads the memory as a rectangle.
    const auto wrong = platform::recordInfo(TYPEID_VISBUTTON);
    borrowed.pRecInfo = wrong;
    EXPECT_EQ(platform::callMethod(host.control, 0x81, {borrowed}), DISP_E_TYPEMISMATCH);
    EXPECT_TRUE(FAILED(platform::callMethod(host.control, 0x81, {1})));
}

// ---- events -----------------------------------------------------------------------------------------------

namespace {

// Two listeners, one on the dispatch interface and one on the direct interface, write into one
// shared log, so the order between them can be checked. The log is declared first because both
// refer to it, and the host last, so that it is destroyed before everything it might still call.
struct IvcEventTest : IvcTest {
    Heard heard;
    const CComPtr<ScriptListener> script = platform::make<ScriptListener>(heard);
    const CComPtr<DirectListener> direct = platform::make<DirectListener>(heard);
    std::unique_ptr<HostedIvc> host = std::make_unique<HostedIvc>();

    IvcEventTest() {
        pages.add(1000, 800);
        host->put(u"Zoom", IVC_FIT_100);
        host->control->Attach(pages.host);
        // Events caused by attaching are over before the listeners connect, so every test starts
        // with an empty log.
        robot.idle();
        DWORD cookie;
        EXPECT_EQ(AtlAdvise(host->control, script->identity(), DIID__IIvcEvents, &cookie), S_OK);
        EXPECT_EQ(AtlAdvise(host->control, direct, IID_IIvcEvents, &cookie), S_OK);
    }
};

} // namespace

TEST_F(IvcEventTest, TellOfMouseAndZonesInOrder) {
    robot.click(host->view().at(40, 30));
    // For each event the script listener is told before the direct one. The numbers are the event
    // id, the button and the position; left is 1 and right, further down, is 2.
    EXPECT_EQ(heard.take(), "script 1 1 40 30; down 1 40 30; script 2 1 40 30; up 1 40 30");
    robot.next(Robot::Menu, [&] { robot.key(VK_ESCAPE); });
    robot.rightClick(host->view().at(41, 30));
    EXPECT_EQ(heard.take(), "script 1 2 41 30; down 2 41 30; script 2 2 41 30; up 2 41 30");
    // The low word 0xFFFF stands for x = -1, but the event reports it unsigned as 65535.
    SendMessage(host->view(), WM_LBUTTONUP, 0, MAKELPARAM(0xFFFF, 2)); // one pixel beside it
    EXPECT_EQ(heard.take(), "script 2 1 65535 2; up 1 65535 2");

    pages.draw({1440, 1440, 2880, 2880});
    const std::string drawn = heard.take();
    // Just the beginning and the end are fixed: the announcement comes first and the change to
    // zone 0 last, whatever is told in between.
    EXPECT_TRUE(drawn.starts_with("script 10; changing; ")) << drawn;
    EXPECT_TRUE(drawn.ends_with("script 11 0 1; changed 0 1")) << drawn;
    host->put(u"ActiveZone", 0);
    EXPECT_TRUE(heard.take().ends_with("script 9 0; active 0"));
    EXPECT_EQ(host->get(u"ActiveZone"), CComVariant(0));
    EXPECT_EQ(pages.selected(), "0");
    host->run(IVC_CMD_ZONE_CHG_TABLE);
    EXPECT_TRUE(heard.take().ends_with("script 11 0 132; changed 0 132")); // type and grid
    // There is no zone 5. The put leaves no zone active, so the property reads -1 and the
    // document's selection is emptied too.
    host->put(u"ActiveZone", 5);
    EXPECT_EQ(host->get(u"ActiveZone"), CComVariant(-1));
    EXPECT_EQ(pages.selected(), "");
}

TEST_F(IvcEventTest, LetTheHostDraw) {
    pages.draw({720, 720, 1440, 1440});
    host->put(u"ActiveZone", 0);
    robot.idle();
    heard.take();
    // Repaints once and returns the events of that paint alone. UpdateCtrl just asks for painting;
    // idle lets it happen.
    const auto paint = [&] {
        heard.take();
        host->control->UpdateCtrl();
        robot.idle();
        std::string text = heard.take(); // without the sizes of the painted part
        // Cuts the numbers out of paint entries, so that "before paint 0 0 300 200;" becomes
        // "before paint;". With its trailing space gone, the entry isn't found again and the loop
        // ends. The last entry has no semicolon, and there the cut runs to the end of the text.
        for (size_t at; (at = text.find(" paint ")) != std::string::npos;)
            text.erase(at + 6, text.find(';', at) - at - 6);
        return text;
    };
    EXPECT_EQ(paint(), "") << "only when it wants to";

    host->put(u"EnableCustomDrawing", yes);
    // The zone drawn from 720 to 1440 appears at 50,50 with a size of 50x50, as 720 document units
    // are 50 pixels at this zoom.
    const std::string zone = "yes yes; before zone 0 active 50,50 50x50";
    const std::string all = paint();
    EXPECT_NE(all.find("before paint; script 7 0 " + zone), std::string::npos) << all;
    EXPECT_NE(all.find("after zone 0 active 50,50 50x50"), std::string::npos) << all;
    EXPECT_TRUE(all.ends_with("after paint")) << all;

    // A listener who cancels a zone has drawn it himself, so no "after zone" follows.
    direct->cancelZone = VARIANT_TRUE;
    EXPECT_EQ(paint().find("after zone"), std::string::npos);
    // The script listener is asked first. Once it has cancelled event 7, the direct listener hears
    // no "before zone".
    script->cancel[7] = VARIANT_TRUE; // then the others aren't asked
    EXPECT_EQ(paint().find("before zone"), std::string::npos);

    // Whoever draws the page himself has it alone, and what he draws stays.
    direct->cancelPaint = VARIANT_TRUE;
    direct->draw = [](HDC dc) {
        const RECT spot{10, 10, 30, 30};
        const HBRUSH brush = CreateSolidBrush(RGB(200, 10, 60));
        FillRect(dc, &spot, brush);
        DeleteObject(brush);
    };
    EXPECT_EQ(paint().find("zone"), std::string::npos);
    // image() gives a screen position, while pixel() wants one in the view, hence the conversion.
    // The colour shows that the control didn't paint over the host's spot.
    const POINT point = host->image(20, 20);
    POINT client = point;
    ScreenToClient(host->view(), &client);
    EXPECT_EQ(host->view().pixel(client.x, client.y), RGB(200, 10, 60));
    // `one` isn't VARIANT_TRUE, so the page is no longer cancelled and the zones are asked about
    // again.
    direct->cancelPaint = one.boolVal; // only true counts
    EXPECT_NE(paint().find("script 7"), std::string::npos);
}

// A host may destroy the control from within an event. Each cause below raises events by another
// route: the mouse, the document, a property, painting and a command. The first event then tears
// the control down while the call that raised it is still running.
TEST_F(IvcEventTest, TheControlMayEndInsideEach) {
    pages.draw({720, 720, 1440, 1440});
    robot.idle();
    const std::function<void()> causes[] = {
        [&] { robot.click(host->view().at(40, 30)); },
        [&] {
            pages.draw({3000, 720, 4000, 1440});
        },
        [&] { host->put(u"ActiveZone", 0); },
        [&] {
            host->put(u"EnableCustomDrawing", yes);
            robot.idle();
        },
        [&] { host->run(IVC_CMD_ZONE_REMOVE_ALL); },
    };
    for (const auto& cause : causes) {
        SCOPED_TRACE(&cause - causes);
        // The previous cause destroyed the host, so each later round builds a new one on the same
        // document and connects the script listener again.
        if (!host) {
            host = std::make_unique<HostedIvc>();
            host->control->Attach(pages.host);
            robot.idle();
            DWORD cookie;
            AtlAdvise(host->control, script->identity(), DIID__IIvcEvents, &cookie);
        }
        // Without this reference, resetting the host could free the control while one of its
        // methods is still on the stack.
        const CComPtr<IIvc> hold = host->control; // as a caller does
        bool ending = false;
        heard.onEvent = [&] {
            // Detach can raise events itself. The flag is set before the teardown begins, so those
            // nested events return at once and the host is torn down once.
            if (std::exchange(ending, true))
                return;
            host->control->Detach();
            host.reset();
        };
        cause();
        robot.idle();
        // The old handler refers to `ending`, which ends with this round, so it has to be replaced
        // before then.
        heard.onEvent = [] {};
        // This also proves that the cause raised an event at all; otherwise the host would still
        // be there.
        EXPECT_EQ(host, nullptr);
    }
}

// ---- the host's part --------------------------------------------------------------------------------------

namespace {

// Records the created resources as "type path;" and refuses the other two calls, so one string
// comparison shows both what was announced and how often.
class Provider final : public platform::Object<IResourceProvider> {
public:
    std::string created;
    HRESULT GetResources(RESOURCE_TYPE, VARIANT*) override { return E_NOTIMPL; }
    HRESULT ResourceCreated(RESOURCE_TYPE type, VARIANT resource) override {
        created += std::to_string(type) + " " + platform::toUtf8(platform::view(resource.bstrVal)) + ";";
        return S_OK;
    }
    HRESULT ResourceChanged(RESOURCE_TYPE, VARIANT) override { return E_NOTIMPL; }
};

} // namespace

TEST_F(IvcTest, HearsOfNewTemplates) {
    pages.add(400, 300);
    const HostedIvc host;
    host.control->Attach(pages.host);
    const auto provider = platform::make<Provider>();
    DWORD cookie;
    // The provider is connected to the viewer, while the template is made in another control. The
    // two have just the document in common, so the news has to travel through it.
    ASSERT_EQ(AtlAdvise(host.control, provider, IID_IResourceProvider, &cookie), S_OK);

    const ScratchFolder folder;
    CComPtr<IWfc> assistant;
    ASSERT_EQ(assistant.CoCreateInstance(CLSID_Wfc), S_OK);
    ASSERT_EQ(assistant->Attach(pages.host), S_OK);
    // CreateWorkflow doesn't return while its dialog is open, so the answers are queued
    // beforehand. The options dialog opens from within the first one and needs its own handler
    // there.
    robot.next(Robot::Dialog, [&](Seen dialog) {
        robot.doubleClick(dialog.item(HM::AssistantDialog::typeList).row(u"Enhance Images"));
        robot.next(Robot::Dialog, [&](Seen options) {
            answerFileDialog(robot, folder.file(u"clean"));
            robot.click(options.item(IDOK));
        });
        robot.click(dialog.item(HM::AssistantDialog::createButton));
        answerFileDialog(robot, folder.file(u"clean.ipp")); // choosing one that exists is no news
        robot.click(dialog.item(HM::AssistantDialog::browseButton));
        robot.click(dialog.item(IDCANCEL));
    });
    // The dialog is cancelled, hence S_FALSE, but the template saved before that has been
    // announced all the same. The single entry shows that browsing to the existing file added
    // nothing.
    EXPECT_EQ(assistant->CreateWorkflow(CComBSTR(folder.file(u"clean.xwf").c_str())), S_FALSE);
    EXPECT_EQ(provider->created, "8 " + folder.path() + "/clean.ipp;");
}

TEST_F(IvcTest, TheHostChangesTipsAndSeesStatusTexts) {
    pages.add(400, 300);
    const HostedIvc host;
    host.control->Attach(pages.host);
    const auto callback = platform::make<HelperCallback>();
    DWORD cookie;
    ASSERT_EQ(AtlAdvise(host.control, callback, IID_ICmnVisualUIHelperCallback, &cookie), S_OK);
    const Seen bar = host.own().item(0xE880);
    robot.move(bar.button(ID_IVC_SELECT));
    // A tip appears after the pointer has rested for a while, so time has to pass after the move.
    robot.pass(1000);
    // The callback is given the command number and the control's own text. It can put another in
    // its place, as "Pick" shows for the next button.
    EXPECT_EQ(callback->heard, "tip 91 Select Zones;");
    EXPECT_EQ(robot.tip(), u"Select Zones");
    EXPECT_EQ(callback->status, u"Selects, moves and reshapes zones");
    callback->tip = u"Pick";
    robot.move(bar.button(ID_IVC_REORDER));
    robot.pass(1000);
    EXPECT_EQ(robot.tip(), u"Pick");
}

TEST_F(IvcTest, AsksForRecognitionThroughTheWorkflow) {
    addTextPage(pages, u"Hello");
    const HostedIvc host;
    host.control->Attach(pages.host);
    host.run(IVC_CMD_PROCESS_CMDS); // from now on changes are processed at once
    EXPECT_TRUE(pages[0].state & HM::PS_RECOGNISED);
    EXPECT_TRUE(pages[0].text);
    host.run(IVC_CMD_PREPROCESS);
    robot.idle();
    // Preprocessing isn't finished when the command returns, so the state is checked after idle.
    EXPECT_TRUE(pages[0].state & HM::PS_PREPROCESSED);

    pages.add(400, 300);
    host.run(IVC_CMD_GOTO_NEXT_PAGE);
    EXPECT_FALSE(pages[1].state & HM::PS_SELECTED);
    host.run(IVC_CMD_PREPROCESS);
    robot.idle();
    EXPECT_TRUE(pages[1].state & HM::PS_PREPROCESSED) << "the page that is shown, selected or not";
}

TEST_F(IvcTest, PreparesEachStepOfTheWorkflowInItsOrder) {
    pages.add(400, 300);
    const HostedIvc host;
    CExportRequest request{u"converters.text.txt", u"/nowhere/text.txt", 1, 0};
    // Sends a request straight to the view and returns its answer. Export alone needs its
    // parameters, which travel as a pointer in WPARAM.
    const auto ask = [&](UINT message) {
        const bool exports = message == WM_IVC_EXECUTEEXPORT;
        return HRESULT(
            SendMessage(host.view(), message, exports ? reinterpret_cast<WPARAM>(&request) : 0, 0));
    };
    // The calls have to come in exactly this order. If Execute fails, just preprocessing passes
    // the error on, and it clears its parameters again even then; recognition and export answer 1.
    // Without a workflow preprocessing answers E_FAIL.
    const struct {
        UINT message;
        std::string calls;
        HRESULT failed, withoutWorkflow;
    } rows[] = {
        {WM_IVC_EXECUTERECOGNIZE, "ClearParams SetParam SetParam SelectStep SetPage Execute ", 1, 1},
        {WM_IVC_EXECUTEPREPROCESS,
         "ClearParams SelectStep SetParam SetParam SelectPages Execute ClearParams ", E_ACCESSDENIED, E_FAIL},
        {WM_IVC_EXECUTEEXPORT,
         "SelectStep SetMode ClearParams SetParam SetParam SetParam SetPage SetOutput Execute ", 1, 1},
    };
    host.control->Attach(pages.host);
    EXPECT_EQ(ask(WM_IVC_ISWORKFLOWINACTIVE), 1);
    EXPECT_EQ(ask(WM_IVC_ISPAGEINZONING), 0);
    // With Execute failing, no step really runs or writes a file, but the journal still holds all
    // of its preparation.
    toolkit::failCall("IWFHandler::Execute", E_ACCESSDENIED);
    for (const auto& row : rows) {
        toolkit::takeJournal();
        EXPECT_EQ(ask(row.message), row.failed);
        std::string calls;
        for (const std::string& call : toolkit::takeJournal())
            if (call.starts_with("IWFHandler::"))
                calls += call.substr(12) + " ";
        EXPECT_EQ(calls, row.calls);
    }
    toolkit::forgetCalls();

    // The framework's root alone has no workflow, but its zones can be changed.
    host.control->Attach(pages.model().root.p);
    EXPECT_EQ(ask(WM_IVC_ISWORKFLOWINACTIVE), 0);
    EXPECT_EQ(ask(WM_IVC_ISPAGEINZONING), 1);
    for (const auto& row : rows)
        EXPECT_EQ(ask(row.message), row.withoutWorkflow);
    // With nothing attached both questions are answered with 0, so a 0 for one of them alone
    // doesn't tell whether there is a document.
    host.control->Detach();
    EXPECT_EQ(ask(WM_IVC_ISWORKFLOWINACTIVE), 0);
    EXPECT_EQ(ask(WM_IVC_ISPAGEINZONING), 0);
}

TEST_F(IvcTest, RectanglesAtTheEndOfAllNumbers) {
    pages.add(100, 100);
    HostedIvc host;
    host.control->Attach(pages.host);
    host.control->put_Zoom(IVC_FIT_100);
    host.control->put_BorderVisible(VARIANT_TRUE); // both give offsets to add
    constexpr LONG most = INT32_MAX, least = INT32_MIN;
    // Different sums leave the range of a LONG here. In the first, most - 5 + 100 is too large; in
    // the second, 0 + most just fits until an offset is added; in the third, the start is already
    // the least number; in the last, -9 + least is too small.
    for (DORVRECT rect : {DORVRECT{most - 5, most - 5, 100, 100},
                          {0, 0, most, most},
                          {least, least, most, most},
                          {-9, -9, least, least}}) {
        EXPECT_EQ(host.control->HighlightRect(&rect), S_OK);
        EXPECT_EQ(host.control->UpdateCtrlRect(&rect), S_OK);
        EXPECT_EQ(host.control->EnsureVisible(&rect), S_OK);
        // Painting happens here, so every rectangle also goes through the drawing code before the
        // next one comes.
        robot.idle();
    }
}

TEST_F(IvcTest, MovingATextZoneChangesOnlyItsShape) {
    pages.add(400, 300);
    pages.draw({720, 720, 2160, 2160});
    Heard heard;
    HostedIvc host;
    host.control->Attach(pages.host);
    DWORD cookie = 0;
    // No variable holds the listener, so the connection alone keeps it alive.
    ASSERT_EQ(AtlAdvise(host.control, platform::make<DirectListener>(heard), IID_IIvcEvents, &cookie), S_OK);
    // The zone is changed in the document, not through the control. It moves by 280 in both
    // directions and keeps its size: 2160 - 720 and 2440 - 1000 are both 1440.
    HM::ZoneModel(StoreOf(pages.host), pages.model().data.at(0))
        .setShape(pages[0].zones->order[0], LLEShape(RECT{1000, 1000, 2440, 2440}));
    // The log has to end with exactly this number, so a further change flag added to the shape's
    // would fail the test.
    EXPECT_TRUE(heard.text.ends_with("changed 0 " + std::to_string(IVC_ZC_SHAPE))) << heard.text;
}
