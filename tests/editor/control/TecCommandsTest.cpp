/*
 * Drives the text editor through its COM interfaces in two settings. The tests on TecTest show it
 * in a window on a recognised document, run commands, and compare menus, texts, tips and the
 * stored text with what a host should get. The tests on TecPersistTest need no window: they
 * compare the bytes of a saved control with a layout built by hand, load them into a second
 * control, and break off saves by means of failing streams and storages. Small helpers turn the
 * menus and strings that the interfaces return into values that can be compared.
 */
#include "editor/control/Tec.h"
#include "frame/customise/RecordArray.h"
#include "platform/user/Menu.h"
#include "tests/FailingStream.h"
#include "tests/editor/control/TecListeners.h"

namespace {

// ---- commands ----

// "181 182 - 184"
std::string menuOf(ITec* control, LONG command) {
    // The menu belongs to the caller, hence DestroyMenu below. If the handle stays null,
    // GetMenuItemCount returns -1 and the result is empty. Separators have the ID 0 and appear as
    // "-".
    LONG_PTR handle = 0;
    EXPECT_EQ(CComQIPtr<ICmnVisualUIHelper>(control)->GetMenu(command, &handle), S_OK);
    const HMENU menu = reinterpret_cast<HMENU>(handle);
    std::string items;
    for (int i = 0; i < GetMenuItemCount(menu); ++i)
        items +=
            (i ? " " : "") + (GetMenuItemID(menu, i) ? std::to_string(int(GetMenuItemID(menu, i))) : "-");
    DestroyMenu(menu);
    return items;
}

// `question` selects the method, so menu texts and messages are fetched by the same code; the
// string is copied before CComBSTR frees it.
std::u16string ask(ITec* control, HRESULT (ICmnVisualUIHelper::*question)(LONG, BSTR*), LONG command) {
    CComBSTR text;
    EXPECT_EQ((CComQIPtr<ICmnVisualUIHelper>(control)->*question)(command, &text), S_OK);
    return std::u16string(platform::view(text.m_str));
}

// The host refuses all dialogs.
TEST_F(TecTest, EveryCommandHasItsTextsAndAHandlerAndRuns) {
    open({u"The *qnick fox\nSecond paragraph", u"More"});
    listenAsHelper(tec.control)->cancel = VARIANT_TRUE;
    tec.put(u"EnablePrintDialog", no);
    // The exact count keeps a shrunken table from passing with fewer commands tried.
    ASSERT_EQ(CTec::m_commands.GetRows().size(), 176u);
    for (const CControlCommand& command : CTec::m_commands.GetRows()) {
        SCOPED_TRACE(command.number);
        EXPECT_NE(ask(tec.control, &ICmnVisualUIHelper::GetMenuString, command.number), u"");
        EXPECT_NE(ask(tec.control, &ICmnVisualUIHelper::GetMessageString, command.number), u"");
        AFX_CMDHANDLERINFO handler{};
        const bool isGroup = command.id >= ID_TEC_GRP_FIRST && command.id <= ID_TEC_GRP_LAST;
        // With a handler structure passed, OnCmdMsg only looks for the handler and does not call
        // it. Groups are excused.
        EXPECT_TRUE(isGroup || tec.editorFrame().OnCmdMsg(command.id, CN_COMMAND, nullptr, &handler));
        // The selection is renewed for each command, but what earlier commands did to the document
        // remains.
        tec.select(0, 3);
        // The answer does not matter here, only that asking succeeds, which `state` checks.
        tec.enabled(TECCOMMAND(command.number));
        if (command.number != TEC_CMD_PROOFREADDLG) // would wait for the person
            tec.run(TECCOMMAND(command.number));
        robot.idle();
    }
}

TEST_F(TecTest, CommandsHaveStatesAndUnknownOnesAreRefused) {
    open({u"Some text"});
    EXPECT_FALSE(tec.enabled(TEC_CMD_CUT));
    tec.select(0, 4);
    tec.run(TEC_CMD_FONT_BOLD);
    EXPECT_TRUE(tec.enabled(TEC_CMD_CUT));
    EXPECT_TRUE(tec.checked(TEC_CMD_FONT_BOLD));
    // 1 is neither VARIANT_TRUE (-1) nor VARIANT_FALSE (0), so a value left unwritten would show.
    // This interface returns enabled before checked; ITec has them the other way round.
    VARIANT_BOOL enabled = 1, checked = 1;
    CComQIPtr<ICmnVisualUIHelper>(tec.control)->GetCommandState(TEC_CMD_CUT, &enabled, &checked);
    EXPECT_EQ(std::pair(enabled, checked), std::pair(VARIANT_TRUE, VARIANT_FALSE));
    for (const LONG unknown : {-1, 5, 800})
        EXPECT_EQ(tec.control->ExecuteCommand(TECCOMMAND(unknown)), E_INVALIDARG);

    // An inactive control answers a known command with S_FALSE, not with an error, but still
    // toggles its ruler.
    tec.activate(false);
    EXPECT_EQ(tec.control->ExecuteCommand(TEC_CMD_CUT), S_FALSE);
    EXPECT_EQ(tec.control->GetCommandState(TEC_CMD_CUT, &checked, &enabled), S_FALSE);
    const CComVariant rulers = tec.get(u"RulerVisible");
    tec.run(TEC_CMD_TOGGLE_RULERBAR);
    EXPECT_NE(tec.get(u"RulerVisible"), rulers);
}

TEST_F(TecTest, MenusAndTextsServeTheHostsOwn) {
    open({u"Some text"});
    EXPECT_EQ(menuOf(tec.control, TEC_GRP_MARKTEXT), "181 182 183 - 184");
    EXPECT_EQ(menuOf(tec.control, TEC_GRP_VIEW), "43 42 41");
    EXPECT_EQ(menuOf(tec.control, TEC_CMD_CUT), "22");
    // An unknown number is no error here; it yields no items.
    EXPECT_EQ(menuOf(tec.control, 9999), "");
    EXPECT_TRUE(menuOf(tec.control, TEC_GRP_CHARMAP_CHARSET).starts_with("53"));

    // Both texts depend on the state: typing one letter changes what Undo names and where the
    // caret stands.
    const auto idle = ask(tec.control, &ICmnVisualUIHelper::GetMenuString, TEC_CMD_UNDO);
    const auto place = ask(tec.control, &ICmnVisualUIHelper::GetMessageString, TEC_CMD_INDICATOR_LINECOL);
    robot.type(u"x");
    const auto typed = ask(tec.control, &ICmnVisualUIHelper::GetMenuString, TEC_CMD_UNDO);
    EXPECT_NE(typed, idle);
    EXPECT_EQ(typed.find(u'\t'), std::u16string::npos);
    EXPECT_NE(ask(tec.control, &ICmnVisualUIHelper::GetMessageString, TEC_CMD_INDICATOR_LINECOL), place);
}

// ---- what the host arranges ----

HRESULT putButtons(ITec* control, HRESULT (ITec::*put)(TECCOMMAND, SAFEARRAY*), LONG group,
                   std::vector<VISBUTTON> buttons) {
    const CRecordArray<VISBUTTON> array(ULONG(buttons.size()));
    std::ranges::copy(buttons, array.begin());
    return (control->*put)(TECCOMMAND(group), array);
}
void putTip(ITec* control, LONG command, LPCWSTR text) {
    const CRecordArray<VISTOOLTIP> tips(1);
    tips[0] = {command, SysAllocString(text)};
    EXPECT_EQ(control->put_CustomTooltips(tips), S_OK);
}

TEST_F(TecTest, TheCustomBarHasTheHostsButtonsAndTips) {
    open({u"Some text"});
    const auto helper = listenAsHelper(tec.control);
    // Besides a usual button there are an unknown number, a flag that is 1 instead of
    // VARIANT_TRUE, and a group. All four are still in the array that is read back below.
    putButtons(tec.control, &ITec::put_CustomToolbarButtons, TEC_GRP_MAIN,
               {{TEC_CMD_SELECTALL, VARIANT_TRUE},
                {9999, VARIANT_TRUE},
                {TEC_CMD_CLEAR, 1},
                {TEC_GRP_MAIN, VARIANT_TRUE}});
    putTip(tec.control, TEC_CMD_SELECTALL, u"Everything");
    // Without this the tip could carry the shortcut too and would not equal the custom text.
    tec.put(u"ShortcutKeysInToolTipsVisible", no);
    tec.put(u"CustomToolbarVisible", yes);
    robot.idle();
    const Seen bar = tec.frame().item(0xE880);
    robot.move(bar.button(ID_TEC_SELECTALL));
    robot.pass(1000);
    EXPECT_EQ(robot.tip(), u"Everything");
    helper->tip = u"The host's word";
    robot.move(bar.button(ID_TEC_CLEAR)); // has no custom tip, so the host is asked
    robot.pass(1000);
    EXPECT_EQ(robot.tip(), helper->tip);
    EXPECT_TRUE(helper->heard.starts_with("tip 25 ")) << helper->heard;
    robot.click(bar.button(ID_TEC_SELECTALL));
    EXPECT_TRUE(tec.selection().starts_with(u"Some text"));
    // Everything is selected at this point, so a Clear that worked would empty the page.
    robot.click(bar.button(ID_TEC_CLEAR)); // only VARIANT_TRUE enables
    EXPECT_EQ(document.text(0), u"Some text");

    CRecordArray<VISBUTTON> stored;
    tec.control->get_CustomToolbarButtons(TEC_GRP_MAIN, &stored);
    EXPECT_EQ(stored.GetCount(), 4u);
    // 5 is not a group, and the next call passes records of the wrong type; both are refused.
    EXPECT_EQ(putButtons(tec.control, &ITec::put_CustomToolbarButtons, 5, {}), E_INVALIDARG);
    EXPECT_EQ(tec.control->put_CustomMenuItems(TEC_GRP_ZOOM, CRecordArray<VISTOOLTIP>(1)), E_INVALIDARG);
}

TEST_F(TecTest, TheCustomMenuCanReplaceTheEditorsOwn) {
    tec.activate(false);
    // The items are set while the control is inactive and must survive its activation.
    putButtons(tec.control, &ITec::put_CustomMenuItems, TEC_GRP_MAIN, {{TEC_CMD_ZOOM_200, VARIANT_TRUE}});
    tec.activate(true);
    open({u"Some text"});
    tec.put(u"CustomMenuVisible", yes);
    tec.put(u"DefaultMenuVisible", no);
    // The steps are registered before the right click, since the menu holds up the caller while it
    // is open. With a single item, VK_UP lands on it.
    robot.next(Robot::Menu, [&] {
        robot.key(VK_UP);
        robot.key(VK_RETURN);
    });
    robot.rightClick(tec.letter(2));
    EXPECT_EQ(tec.get(u"Zoom").lVal, 200);
}

// ---- persistence ----

using Bytes = std::vector<uint8_t>;

struct TecPersistTest : testing::Test {
    Robot robot;
    RegisteredLibrary library;
    // Must precede `persist`, which is queried from it.
    const CComPtr<ITec> control = withoutWindow();
    const CComQIPtr<IPersistStreamInit> persist{control};
};

TEST_F(TecPersistTest, TheStreamHasItsFixedLayout) {
    Bytes expected;
    // Writes each value in `size` bytes, lowest first: 0x800 in four bytes is 00 08 00 00, and -1
    // in two is FF FF.
    const auto add = [&](size_t size, std::initializer_list<LONG> values) {
        for (const LONG value : values)
            for (size_t i = 0; i < size; ++i)
                expected.push_back(uint8_t(value >> 8 * i));
    };
    // An array begins with 24 bytes, namely 16 of type and two numbers of four, even when it is
    // empty.
    const auto addArray = [&](const GUID& type, LONG count) {
        const auto* bytes = reinterpret_cast<const uint8_t*>(&type);
        expected.insert(expected.end(), bytes, bytes + sizeof type);
        add(4, {count, 0});
    };
    add(4, {0x800, 5080, 5080, 2});
    add(2, {0, 0, 0, -1, -1, -1, 0, 0, 0, -1, -1});
    add(4, {100, 0});
    add(2, {-1, -1, 0, -1, 0, 0, -1, -1});
    add(4, {15, 64, 0xFF, 0xFF, 0xFF, 0xCCFF, 0xFF00FF, 0xFF0000});
    add(2, {1, 0, 0});
    addArray(TYPEID_VISTOOLTIP, 1);
    // 22 is TEC_CMD_CUT. The second 8, with the 0 after it, is the length in bytes of "abc" and
    // its closing zero. The whole record takes 20 bytes.
    add(2, {3, 22, 0, 8, 8, 0, 'a', 'b', 'c', 0});
    // These are 34 arrays of buttons, all empty but the one for the items of the View menu.
    for (int slot = 2; slot <= 35; ++slot) {
        addArray(TYPEID_VISBUTTON, slot == 3);
        if (slot == 3)
            add(2, {3, 22, 0, 11, -1});
    }

    // An untouched control takes 100 bytes of plain values and 35 empty arrays of 24: 100 + 840 =
    // 940.
    EXPECT_EQ(saved(control).size(), 940u);
    // The 1 is stored as given and not turned into -1; it is the 1 that opens the last group of
    // plain values above.
    control->put_CustomToolbarVisible(1);
    putTip(control, TEC_CMD_CUT, u"abc");
    putButtons(control, &ITec::put_CustomMenuItems, TEC_GRP_VIEW, {{TEC_CMD_CUT, VARIANT_TRUE}});
    EXPECT_EQ(saved(control), expected);
    ULARGE_INTEGER size{};
    persist->GetSizeMax(&size);
    EXPECT_EQ(size.QuadPart, expected.size());

    const CComPtr<IStorage> storage = platform::makeStorage();
    const CComPtr<ITec> other = withoutWindow();
    const auto listener = listenToProperties(other);
    EXPECT_EQ(CComQIPtr<IPersistStorage>(control)->Save(storage, TRUE), S_OK);
    EXPECT_EQ(CComQIPtr<IPersistStorage>(other)->Load(storage), S_OK);
    EXPECT_EQ(saved(other), expected);
    // Loading must not announce changed properties.
    EXPECT_TRUE(listener->changed.empty());
}

TEST_F(TecPersistTest, AStreamThatIsCutShortLoadsWhatIsWhole) {
    putTip(control, TEC_CMD_CUT, u"abc");
    const Bytes whole = saved(control);
    for (size_t size = 100; size < 170; ++size) {
        const CComPtr<ITec> other = withoutWindow();
        EXPECT_EQ(CComQIPtr<IPersistStreamInit>(other)->Load(platform::makeStream({whole.data(), size})),
                  S_OK);
        // The plain values end at 100, the header of the tips at 124 and their one record at 144.
        // From there on the tip is whole and is kept; the button arrays that are cut off count as
        // empty.
        EXPECT_EQ(saved(other).size(), size < 144 ? 940u : whole.size()) << size;
    }
    Bytes newer = whole;
    // Turns the leading 0x800 into 0x900, which must be refused.
    newer[1] = 9;
    EXPECT_EQ(persist->Load(platform::makeStream(newer)), E_FAIL);
}

TEST_F(TecPersistTest, ASaveThatFailsInTheArraysLeavesTheControlModified) {
    persist->InitNew();
    // 200 lies beyond the 100 bytes of plain values, so the failure falls among the arrays.
    EXPECT_EQ(persist->Save(platform::make<FailingStream>(200), TRUE), STG_E_MEDIUMFULL);
    EXPECT_EQ(persist->IsDirty(), S_OK);
    saved(control);
    EXPECT_EQ(persist->IsDirty(), S_FALSE);
}

// A storage in which one operation fails, after a number that succeed. A new stream is then full.
struct FailingStorage final : platform::Object<IStorage> {
    const CComPtr<IStorage> inner = platform::makeStorage();
    int untilFailure = -1;

    // Counts down on every call and is true once, when it meets 0. Starting from -1 it does not
    // fail, and after a failure the following operations succeed again.
    bool fails() { return untilFailure-- == 0; }
    // Counts twice: with 0 the creation is denied, with 1 the stream is created but a full one is
    // handed out in its place. 2, 3 and 4 therefore reach the first, second and third rename.
    HRESULT CreateStream(LPCWSTR name, DWORD mode, DWORD, DWORD, IStream** stream) override {
        if (fails())
            return STG_E_ACCESSDENIED;
        const HRESULT result = inner->CreateStream(name, mode, 0, 0, stream);
        if (fails())
            std::exchange(*stream, platform::make<FailingStream>(200).Detach())->Release();
        return result;
    }
    HRESULT RenameElement(LPCWSTR name, LPCWSTR newName) override {
        return fails() ? STG_E_WRITEFAULT : inner->RenameElement(name, newName);
    }
    HRESULT OpenStream(LPCWSTR name, void*, DWORD mode, DWORD, IStream** stream) override {
        return inner->OpenStream(name, nullptr, mode, 0, stream);
    }
    HRESULT DestroyElement(LPCWSTR name) override { return inner->DestroyElement(name); }
};

TEST_F(TecPersistTest, AFailingStorageKeepsItsOldContents) {
    const CComPtr<FailingStorage> storage = new FailingStorage;
    const CComQIPtr<IPersistStorage> saver(control);
    // Loads into a fresh control, so the value comes from the storage alone, and checks that no
    // spare element is left after that.
    const auto storedZoom = [&] {
        const CComPtr<ITec> other = withoutWindow();
        LONG zoom = 0;
        EXPECT_EQ(CComQIPtr<IPersistStorage>(other)->Load(storage), S_OK);
        other->get_Zoom(&zoom);
        for (const auto spare : {u"Contents.new", u"Contents.old"})
            EXPECT_EQ(storage->DestroyElement(spare), STG_E_FILENOTFOUND);
        return zoom;
    };
    control->put_Zoom(50);
    ASSERT_EQ(saver->Save(storage, TRUE), S_OK);
    control->put_Zoom(200);
    // InitNew leaves the zoom at 200, which the last expectation relies on.
    persist->InitNew();
    for (int step = 0; step < 5; ++step) { // creating, writing and three renames
        SCOPED_TRACE(step);
        storage->untilFailure = step;
        EXPECT_TRUE(FAILED(saver->Save(storage, TRUE)));
        EXPECT_EQ(saver->IsDirty(), S_OK);
        // Wherever the save breaks off, the earlier contents must still load.
        EXPECT_EQ(storedZoom(), 50);
    }
    EXPECT_EQ(saver->Save(storage, TRUE), S_OK);
    EXPECT_EQ(saver->IsDirty(), S_FALSE);
    EXPECT_EQ(storedZoom(), 200);
}

TEST_F(TecPersistTest, TheUsualTipsAreNotStored) {
    CRecordArray<VISTOOLTIP> tips;
    control->get_CustomTooltips(&tips);
    // One tip for each of the 176 commands, and a closing one whose ButtonID is -1.
    ASSERT_EQ(tips.GetCount(), 177u);
    EXPECT_EQ(tips[176].ButtonID, -1);
    control->put_CustomTooltips(tips);
    // Equal to the size of an untouched control, so not one of the tips put back was written.
    EXPECT_EQ(saved(control).size(), 940u);
}

} // namespace
