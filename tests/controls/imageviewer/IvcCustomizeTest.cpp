// A host arranges tool bars, menus and tool tips, and keeps all settings in a stream.
#include "tests/controls/imageviewer/HostedIvc.h"

#include "frame/customise/RecordArray.h"
#include "platform/mfc/Bars.h"
#include "platform/user/Menu.h"

namespace {

using Buttons = std::vector<std::pair<LONG, VARIANT_BOOL>>;
using Tips = std::vector<std::pair<LONG, std::u16string>>;
// VARIANT_TRUE is -1, not 1, which is why VARIANT_BOOL(1) can serve below as a value that is
// neither of the two.
constexpr VARIANT_BOOL on = VARIANT_TRUE, off = VARIANT_FALSE;

// Turns the control's arrays of records into vectors of pairs and back, so that a whole
// arrangement can be compared with a single ==. Get and Put point to members of IIvc, so the same
// two helpers serve tool bars and menus, which have the same signatures.
struct IvcCustomizeTest : IvcTest {
    using Get = HRESULT (IIvc::*)(IVCTOOLBARBUTTON, SAFEARRAY**);
    using Put = HRESULT (IIvc::*)(IVCTOOLBARBUTTON, SAFEARRAY*);

    // A failing call is reported here, but the test goes on with whatever the array then holds.
    static Buttons get(IIvc* control, Get how, LONG group) {
        CRecordArray<VISBUTTON> array;
        EXPECT_EQ((control->*how)(IVCTOOLBARBUTTON(group), &array), S_OK);
        Buttons buttons;
        for (const VISBUTTON& each : array)
            buttons.emplace_back(each.ButtonID, each.Enabled);
        return buttons;
    }
    // Returns the result instead of checking it, since some tests expect a refusal. An empty list
    // becomes an array of no elements, which takes all items from the group.
    static HRESULT put(IIvc* control, Put how, LONG group, const Buttons& buttons) {
        const CRecordArray<VISBUTTON> array{ULONG(buttons.size())};
        for (size_t i = 0; i < buttons.size(); ++i)
            array[i] = {buttons[i].first, buttons[i].second};
        return (control->*how)(IVCTOOLBARBUTTON(group), array);
    }
    static Tips getTips(IIvc* control) {
        CRecordArray<VISTOOLTIP> array;
        EXPECT_EQ(control->get_Tooltips(&array), S_OK);
        Tips tips;
        for (const VISTOOLTIP& each : array)
            tips.emplace_back(each.ButtonID, platform::view(each.ToolTip));
        return tips;
    }
    // Hands over the whole set of tips at once. Tips of the host that aren't in the list are gone
    // afterwards.
    static HRESULT putTips(IIvc* control, const Tips& tips) {
        const CRecordArray<VISTOOLTIP> array{ULONG(tips.size())};
        for (size_t i = 0; i < tips.size(); ++i)
            array[i] = {tips[i].first, SysAllocString(tips[i].second.c_str())};
        return control->put_Tooltips(array);
    }
    // Fetches the tips anew for each question. The text for a missing command differs from an
    // empty one, because a tip may exist with an empty text.
    static std::u16string tip(IIvc* control, LONG command) {
        for (const auto& [id, text] : getTips(control))
            if (id == command)
                return text;
        return u"(none)";
    }

    // Writing leaves the position at the end, so the stream has to be wound back before the
    // control reads from it.
    static HRESULT load(IIvc* control, std::span<const uint8_t> bytes) {
        const CComPtr<IStream> stream = platform::makeStream();
        stream->Write(bytes.data(), ULONG(bytes.size()), nullptr);
        stream->Seek({}, STREAM_SEEK_SET, nullptr);
        return CComQIPtr<IPersistStreamInit>(control)->Load(stream);
    }
    // A control without a host or a window, enough for the tests that just put, get and store
    // settings.
    static CComPtr<IIvc> create() {
        CComPtr<IIvc> control;
        EXPECT_EQ(control.CoCreateInstance(CLSID_Ivc), S_OK);
        return control;
    }
};

} // namespace

// Pins down the arrangement that a new control reports before a host has changed it. Group 0 is
// the main bar or the main menu, and other rows show what is behind an entry: 71 is named in both
// main lists and has the items 72, 73 and 74 in each.
TEST_F(IvcCustomizeTest, BeginsWithUsualToolBarsAndMenus) {
    const CComPtr<IIvc> control = create();
    const struct {
        Get how;
        LONG group;
        std::vector<LONG> buttons;
    } rows[] = {
        {&IIvc::get_ToolbarButtons, 0, {11, 12, -1, 91, 92,  -1, 23,  24,  18, 121,
                                        -1, 98, 71, 99, 100, -1, 151, 152, -1, 93}},
        {&IIvc::get_ToolbarButtons, 18, {19, 20, 21, 22, 26, 27, 28}},
        {&IIvc::get_ToolbarButtons, 71, {72, 73, 74}},
        {&IIvc::get_ToolbarButtons, 121, {124, 125, 126, 123, 122}},
        {&IIvc::get_ToolbarButtons, 1, {}},
        {&IIvc::get_MenuItems, 0, {1, 71, -1, 97, 96, -1, 51, 108, -1, 141, 131}},
        {&IIvc::get_MenuItems, 1, {5, 6, 7, 8, 2, 3, 4}},
        {&IIvc::get_MenuItems, 51, {60, 61}},
        {&IIvc::get_MenuItems, 71, {72, 73, 74}},
        {&IIvc::get_MenuItems, 81, {}},
        {&IIvc::get_MenuItems, 108, {113, 114, -1, 109, 110, 111, 112, 116, 117, 118}},
        {&IIvc::get_MenuItems, 131, {132, 133, 134}},
        {&IIvc::get_MenuItems, 141, {142, 143, 144}},
        {&IIvc::get_MenuItems, 171, {}},
    };
    // Separators have the id -1 and are reported as not enabled, while the usual commands and
    // groups are enabled.
    for (const auto& row : rows) {
        Buttons expected;
        for (const LONG id : row.buttons)
            expected.emplace_back(id, id == -1 ? off : on);
        EXPECT_EQ(get(control, row.how, row.group), expected) << row.group;
    }
}

TEST_F(IvcCustomizeTest, ShowsWhatTheHostArranges) {
    pages.add(400, 300);
    const HostedIvc host;
    host.control->Attach(pages.host);
    // Besides two real zoom commands there are the ids 10 and 999 and the odd truth value 1. The
    // control must give back the list unchanged, so it may neither drop an id nor turn 1 into
    // VARIANT_TRUE.
    const Buttons given{{IVC_CMD_ZOOM_50, on}, {10, on}, {IVC_CMD_ZOOM_100, VARIANT_BOOL(1)}, {999, off}};
    EXPECT_EQ(put(host.control, &IIvc::put_ToolbarButtons, 0, given), S_OK);
    EXPECT_EQ(get(host.control, &IIvc::get_ToolbarButtons, 0), given);
    // MFC brings bars up to date when it is idle, so the state of the buttons is looked at only
    // after this.
    robot.idle();
    const Seen bar = host.own().item(0xE880);
    EXPECT_TRUE(host.enabled(IVC_CMD_ZOOM_50));
    EXPECT_FALSE(host.enabled(IVC_CMD_ZOOM_100)) << "only true enables";
    robot.click(bar.button(ID_IVC_ZOOM_50));
    EXPECT_EQ(host.get(u"Zoom"), CComVariant(IVC_FIT_50));
    // A disabled button also blocks its command when it is run without a click: the zoom stays at
    // 50.
    host.run(IVC_CMD_ZOOM_100);
    EXPECT_EQ(host.get(u"Zoom"), CComVariant(IVC_FIT_50));

    // A group may name itself.
    put(host.control, &IIvc::put_MenuItems, 0, {{IVC_GRP_ZOOM, on}, {IVC_CMD_SELECT, on}});
    // Following the groups without a limit would never end here, as the zoom menu contains itself.
    put(host.control, &IIvc::put_MenuItems, 1, {{IVC_CMD_ZOOM_75, on}, {IVC_GRP_ZOOM, on}});
    // The reaction has to be set up before the click, because a context menu runs its own message
    // loop and the click returns only when the menu is closed.
    robot.next(Robot::Menu, [&](Seen menu) {
        // The separator and "Toolbars" at the end don't come from the host's list; the control
        // appends them.
        EXPECT_EQ(menu.rows(), (std::vector<std::u16string>{u"Zoom", u"Select", u"", u"Toolbars"}));
        robot.click(menu.row(u"Zoom"));
        // The submenu that has just opened is the front window.
        robot.click(robot.windows().front().row(u"75%"));
    });
    robot.rightClick(host.view());
    EXPECT_EQ(host.get(u"Zoom"), CComVariant(IVC_FIT_75));
}

// Zoom and DRW name each other, so building bars from the main one could go round for ever. The
// test expects it to end, both when groups are put one by one and when they are loaded together.
TEST_F(IvcCustomizeTest, ToolBarGroupsMayNameEachOther) {
    pages.add(400, 300);
    HostedIvc host;
    put(host.control, &IIvc::put_ToolbarButtons, IVC_GRP_MAIN, {{IVC_GRP_ZOOM, on}, {IVC_GRP_DRW, on}});
    put(host.control, &IIvc::put_ToolbarButtons, IVC_GRP_ZOOM, {{IVC_GRP_DRW, on}, {IVC_CMD_ZOOMIN, on}});
    put(host.control, &IIvc::put_ToolbarButtons, IVC_GRP_DRW,
        {{IVC_GRP_ZOOM, on}, {IVC_CMD_ZONE_DRW_TEXT, on}});
    // Here the circle arrives complete from the stream, not in three steps as above.
    HostedIvc loaded;
    ASSERT_EQ(load(loaded.control, saved(host.control)), S_OK);
    robot.idle();
    constexpr int firstBar = 0xE880;
    for (const HostedIvc* each : {&host, &loaded}) {
        // FromHandlePermanent finds just windows that already have an MFC object, and the cast
        // yields null for another class. So this relies on the view lying directly in the frame.
        auto* frame = DYNAMIC_DOWNCAST(CFrameWnd, CWnd::FromHandlePermanent(GetParent(each->view())));
        const auto buttons = [&](int group) {
            // The bars have consecutive ids in the order of the groups, so the distance of a group
            // from the first one leads to its bar.
            return frame->GetControlBar(firstBar + group - ID_IVC_GRP_FIRST)->SendMessage(TB_BUTTONCOUNT);
        };
        EXPECT_EQ(buttons(ID_IVC_GRP_MAIN), 2);
        EXPECT_EQ(buttons(ID_IVC_GRP_ZOOM), 2);
        // Two entries were given, but one is left: the bar is reached through Zoom, and the way
        // back to Zoom is cut.
        EXPECT_EQ(buttons(ID_IVC_GRP_DRW), 1);
    }
}

// A bar that floats has a title of its own, which must be translated when the language changes
// while it is open.
TEST_F(IvcCustomizeTest, TornOffBarsFollowTheLanguage) {
    HM::IP<HM::IPropertyStore> settings;
    pages.model().root->GetPropertyStore(settings.Out());
    // The setting is added before the host exists and is only changed later on.
    settings->AddLong("uilang", 0);
    const HostedIvc host;
    host.control->Attach(pages.host);
    robot.drag({host.own().item(0xE880).at(12, -4), POINT{600, 400}}); // by its gripper
    // Looked up by its title once. The later checks ask the same window, so its text has to change
    // in place.
    const Seen bar = robot.window(u"Image Tools");
    settings->SetLong("uilang", 1);
    pages.model().settingsChanged(7);
    robot.idle();
    EXPECT_EQ(bar.text(), u"Bildwerkzeuge");
    settings->SetLong("uilang", 0);
    pages.model().settingsChanged(7);
    robot.idle();
    EXPECT_EQ(bar.text(), u"Image Tools");
}

// Arguments that are no arrangement are refused with an error, and what was there before remains.
TEST_F(IvcCustomizeTest, RefusesWhatIsNoArrangement) {
    const CComPtr<IIvc> control = create();
    const Buttons before = get(control, &IIvc::get_ToolbarButtons, 0);
    const CRecordArray<VISTOOLTIP> tips{1};
    const CRecordArray<VISBUTTON> buttons{1};
    SAFEARRAY* const numbers = SafeArrayCreateVector(VT_I4, 0, 2);
    // Three ways to be wrong: no array, an array of plain numbers, and an array of records of the
    // other type.
    for (SAFEARRAY* wrong : {static_cast<SAFEARRAY*>(nullptr), numbers, static_cast<SAFEARRAY*>(tips)})
        EXPECT_EQ(control->put_ToolbarButtons(IVC_GRP_MAIN, wrong), E_INVALIDARG);
    EXPECT_EQ(control->put_Tooltips(buttons), E_INVALIDARG);
    // The array is right here, but a command is given where a group is needed.
    EXPECT_EQ(control->put_MenuItems(IVC_CMD_FIT_HORZ, buttons), E_INVALIDARG);
    // A missing place for the result gives E_POINTER, while a wrong group with a proper place
    // gives E_INVALIDARG below.
    EXPECT_EQ(control->get_MenuItems(IVC_GRP_MAIN, nullptr), E_POINTER);
    SAFEARRAY* none = nullptr;
    EXPECT_EQ(control->get_MenuItems(IVC_CMD_FIT_HORZ, &none), E_INVALIDARG);
    EXPECT_EQ(get(control, &IIvc::get_ToolbarButtons, 0), before);
    SafeArrayDestroy(numbers);
}

// The control reports usual tips and the host's together but stores only those that differ from
// the usual ones. The size of the stream shows which it took for the host's.
TEST_F(IvcCustomizeTest, KeepsOnlyTipsOfItsOwn) {
    const HostedIvc host;
    Tips all = getTips(host.control);
    ASSERT_EQ(all.size(), 119u);
    EXPECT_EQ(all.front().first, 0);
    EXPECT_EQ(all[1].first, 1);
    EXPECT_EQ(all.back(), (std::pair(-1, std::u16string())));
    EXPECT_EQ(tip(host.control, IVC_CMD_UNDO), u"Undo");

    // As the property page does it: all are given back, one is new.
    const auto stored = [&] { return saved(host.control).size(); };
    const size_t before = stored();
    EXPECT_EQ(putTips(host.control, all), S_OK);
    EXPECT_EQ(stored(), before) << "no usual one became the host's";
    for (auto& [id, text] : all)
        if (id == IVC_CMD_SELECT)
            text = u"Pick";
    // An id that the control doesn't know is stored nevertheless, as the size below proves.
    all.push_back({999, u"Of a newer version"});
    putTips(host.control, all);
    EXPECT_EQ(tip(host.control, IVC_CMD_SELECT), u"Pick");
    // Each tip takes 12 bytes besides its text: 2 + 4 for the typed command, 2 + 4 for the type
    // and length of the text. Characters have two bytes and the final zero counts, so "Pick" adds
    // 2 * 5 and the other text 2 * 19, together 72 bytes.
    EXPECT_EQ(stored(), before + 2 * 12 + 2 * (5 + 19));
    const Seen bar = host.own().item(0xE880);
    robot.move(bar.button(ID_IVC_SELECT));
    // Lets the time pass that the mouse must rest before a tip appears.
    robot.pass(1000);
    EXPECT_EQ(robot.tip(), u"Pick");
    // An empty text brings back the usual tip. As the list replaces the former one, the tip for
    // 999 goes too and the stream has its first size again.
    putTips(host.control, {{IVC_CMD_SELECT, u""}});
    EXPECT_EQ(tip(host.control, IVC_CMD_SELECT), u"Select Zones");
    EXPECT_EQ(stored(), before);
}

// ---- storing ----------------------------------------------------------------------------------------------

namespace {

// Of the stream: a version, the size, 19 switches, the zoom and 10 colours, each with its type.
constexpr size_t propertyPart = 4 + 8 + 13 * 4 + 6 + 10 * 6;

// Takes the left side by value, so a chain of + extends a copy and leaves the named operands
// alone.
std::vector<uint8_t> operator+(std::vector<uint8_t> bytes, const std::vector<uint8_t>& more) {
    bytes.insert(bytes.end(), more.begin(), more.end());
    return bytes;
}
// Copies the value as it lies in memory, so it suits types without padding or pointers, such as
// the GUIDs here.
template <class T>
std::vector<uint8_t> bytesOf(const T& value) {
    const auto* first = reinterpret_cast<const uint8_t*>(&value);
    return {first, first + sizeof value};
}

} // namespace

// Fixes the format, so that streams stored by hosts stay readable. An array is the id of its
// record type, the number of elements, the first index, and then the fields, each behind its
// two-byte variant type: 3 for a LONG, 8 for a string, 11 for a truth value. A string has its
// length in bytes, so "Hi" with its zero has 6. The tips come first, then the main menu, then the
// zoom menu.
TEST_F(IvcCustomizeTest, IsStoredByteForByte) {
    const CComPtr<IIvc> control = create();
    putTips(control, {{IVC_CMD_SELECT, u"Hi"}});
    put(control, &IIvc::put_MenuItems, 0, {{5, on}, {-1, off}, {999, VARIANT_BOOL(1)}});
    const std::vector<uint8_t> all = saved(control);
    const std::vector<uint8_t> expected =
        bytesOf(TYPEID_VISTOOLTIP) + std::vector<uint8_t>{1, 0, 0,  0, 0, 0, 0,   0, // one, from 0
                                                          3, 0, 91, 0, 0, 0,         // the command
                                                          8, 0, 6,  0, 0, 0, 'H', 0, 'i', 0, 0, 0} +
        bytesOf(TYPEID_VISBUTTON) + std::vector<uint8_t>{3, 0, 0,    0,    0,    0,    0,  0,             //
                                                         3, 0, 5,    0,    0,    0,    11, 0, 0xFF, 0xFF, //
                                                         3, 0, 0xFF, 0xFF, 0xFF, 0xFF, 11, 0, 0,    0,    //
                                                         3, 0, 0xE7, 3,    0,    0,    11, 0, 1,    0} +
        bytesOf(TYPEID_VISBUTTON) + std::vector<uint8_t>{7, 0, 0, 0}; // the menu of the zoom factors
    // Without this, the range taken below could reach beyond the end of a stream that is too
    // short.
    ASSERT_GT(all.size(), propertyPart + expected.size());
    EXPECT_EQ(std::vector(all.begin() + propertyPart, all.begin() + propertyPart + LONG(expected.size())),
              expected);
}

// Settings of several kinds go through a stream into a control without a window and into one that
// is already shown.
TEST_F(IvcCustomizeTest, ComesBackFromAStream) {
    const CComPtr<IIvc> control = create();
    control->put_Zoom(IVC_FIT_50);
    control->put_TextZoneColor(RGB(1, 2, 3));
    control->put_ToolbarVisible(VARIANT_FALSE);
    control->put_ProgressIndicationVisible(VARIANT_FALSE);
    const Buttons own{{IVC_CMD_ZOOM_50, off}, {999, on}};
    put(control, &IIvc::put_ToolbarButtons, IVC_GRP_TABLE_BORDER, own);
    put(control, &IIvc::put_ToolbarButtons, IVC_GRP_UNDOREDO, own); // isn't stored
    // An empty menu is an arrangement too. It must come back empty and not as the usual one.
    put(control, &IIvc::put_MenuItems, IVC_GRP_MAIN, {});
    putTips(control, {{IVC_CMD_SELECT, u"Hi"}});
    const auto stream = saved(control);
    // Saving leaves the control unchanged in its own eyes, despite all that was put before.
    EXPECT_EQ(CComQIPtr<IPersistStreamInit>(control)->IsDirty(), S_FALSE);

    const HostedIvc host; // shows it at once
    for (const CComPtr<IIvc>& other : {create(), host.control}) {
        ASSERT_EQ(load(other, stream), S_OK);
        // Storing the loaded settings again must give the same bytes, so nothing is lost or added
        // on the way.
        EXPECT_EQ(saved(other), stream);
        EXPECT_EQ(get(other, &IIvc::get_ToolbarButtons, IVC_GRP_TABLE_BORDER), own);
        EXPECT_EQ(get(other, &IIvc::get_ToolbarButtons, IVC_GRP_UNDOREDO), Buttons());
        EXPECT_EQ(get(other, &IIvc::get_MenuItems, IVC_GRP_MAIN), Buttons());
        EXPECT_EQ(tip(other, IVC_CMD_SELECT), u"Hi");
    }
    EXPECT_FALSE(host.own().item(0xE880).visible());
    pages.add(1000, 800);
    host.control->Attach(pages.host);
    // The zoom shows only once there is a page: 1000 wide at 50 percent makes 500.
    EXPECT_EQ(host.get(u"ViewWidth"), CComVariant(500));
    EXPECT_EQ(host.get(u"ProgressIndicationVisible"), CComVariant(off, VT_BOOL));
}

// The control reads one array after the other and stops at the first that is damaged. Arrays
// before it are kept, later groups keep their usual items, and loading still succeeds.
TEST_F(IvcCustomizeTest, TakesFromADamagedStreamWhatIsWhole) {
    const CComPtr<IIvc> control = create();
    put(control, &IIvc::put_MenuItems, IVC_GRP_MAIN, {{5, on}});
    put(control, &IIvc::put_MenuItems, IVC_GRP_ZOOM, {{6, on}});
    const auto whole = saved(control);
    // An array without elements has 16 + 4 + 4 = 24 bytes. One button adds 6 for the command and 4
    // for the truth value, hence 34.
    const size_t mainMenu = propertyPart + 24, zoomMenu = mainMenu + 34; // behind the empty array of tips
    // Overwrites bytes in a copy without making it longer, so the place and the new bytes must lie
    // within the stream.
    const auto changed = [&](size_t at, std::vector<uint8_t> bytes) {
        auto copy = whole;
        std::copy(bytes.begin(), bytes.end(), copy.begin() + LONG(at));
        return copy;
    };
    const struct {
        const char* what;
        std::vector<uint8_t> stream;
        bool main, zoom; // which menus come back
    } rows[] = {
        {"whole", whole, true, true},
        {"ends before the arrays", {whole.begin(), whole.begin() + propertyPart}, false, false},
        {"ends within the second menu", {whole.begin(), whole.begin() + LONG(zoomMenu) + 30}, true, false},
        {"the second of another type", changed(zoomMenu, bytesOf(TYPEID_VISTOOLTIP)), true, false},
        {"no first menu", changed(mainMenu, bytesOf(GUID_NULL)), false,
         false}, // what follows is taken for the next
        {"a field of another type", changed(zoomMenu + 24, {2}), true, false},
        {"four thousand million buttons", changed(zoomMenu + 16, {0xFF, 0xFF, 0xFF, 0xFF}), true, false},
        {"beyond the last index", changed(zoomMenu + 20, {0xFF, 0xFF, 0xFF, 0x7F}), true, false},
    };
    // One item means that the stored menu came back; 11 and 7 are the sizes of the usual ones.
    for (const auto& row : rows) {
        SCOPED_TRACE(row.what);
        const CComPtr<IIvc> other = create();
        EXPECT_EQ(load(other, row.stream), S_OK);
        EXPECT_EQ(get(other, &IIvc::get_MenuItems, IVC_GRP_MAIN).size(), row.main ? 1u : 11u);
        EXPECT_EQ(get(other, &IIvc::get_MenuItems, IVC_GRP_ZOOM).size(), row.zoom ? 1u : 7u);
    }
    // 30 bytes end within the properties, and unlike a damaged array that makes loading fail.
    EXPECT_NE(load(create(), {whole.data(), 30}), S_OK);
}
