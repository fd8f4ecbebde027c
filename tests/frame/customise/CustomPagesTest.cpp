// A person arranges the custom tool bar of a small control, and changes its tool tips.
#include "frame/control/LibraryId.h"
#include "frame/customise/PropsCommand.h"
#include "frame/customise/PropsTooltips.h"
#include "platform/atl/Dispatch.h"
#include "platform/com/TypeRows.h"
#include "tests/frame/Inside.h"

using namespace platform;

// Commands, groups and the separator share one range of numbers, so an entry of a group can be any
// of them. A group's value is also the number its buttons are read and written under, with 0 for
// the top level.
enum PAINTCOMMAND {
    PC_SEPARATOR = -1,
    PC_GRP_MAIN = 0,
    PC_OPEN = 10,
    PC_SAVE = 11,
    PC_PRINT = 12,
    PC_GRP_VIEW = 40,
    PC_ZOOM = 41,
    PC_RULER = 42,
    PC_GRP_MARK = 60,
    PC_BOLD = 61,
    PC_POSITION = 800,
};
// The pages take names and descriptions from this table. The hidden value must not be offered to
// the person, but has to survive when a group that contains it is written back.
TYPE_ID(PAINTCOMMAND, "3f0d6c11-6a57-4c0e-9d52-8e1f7b2a4c01")
ENUM_TABLE(PAINTCOMMAND, "What the control can do") = {
    VALUE(PC_SEPARATOR, "A gap between commands"),
    VALUE(PC_GRP_MAIN, "The top level"),
    VALUE(PC_OPEN, "Opens a picture"),
    VALUE(PC_SAVE, "Saves the picture"),
    VALUE(PC_PRINT, "Prints the picture"),
    VALUE(PC_GRP_VIEW, "How the picture is shown"),
    VALUE(PC_ZOOM, "Makes the picture larger"),
    VALUE(PC_RULER, "Shows or hides the ruler"),
    VALUE(PC_GRP_MARK, "Marks parts of the picture"),
    VALUE(PC_BOLD, "Marks with a thick pen"),
    HIDDEN_VALUE(PC_POSITION, "Where the pointer is"),
};

INTERFACE_ID(IPaint, "3f0d6c11-6a57-4c0e-9d52-8e1f7b2a4c02")
struct IPaint : IDispatch {
    virtual HRESULT put_Buttons(LONG group, SAFEARRAY* buttons) = 0;
    virtual HRESULT get_Buttons(LONG group, SAFEARRAY** buttons) = 0;
    virtual HRESULT put_ToolbarVisible(VARIANT_BOOL visible) = 0;
    virtual HRESULT get_ToolbarVisible(VARIANT_BOOL* visible) = 0;
    virtual HRESULT put_Tooltips(SAFEARRAY* tips) = 0;
    virtual HRESULT get_Tooltips(SAFEARRAY** tips) = 0;
};
INTERFACE_TABLE(IPaint, "IPaint Interface") = {
    PROPERTY(1, Buttons, "The buttons of a group", arrayOf<VISBUTTON>, in(VT_I4, u"Group")),
    PROPERTY(2, ToolbarVisible, "Shows the tool bar", VT_BOOL),
    PROPERTY(3, Tooltips, "The tool tips of all commands", arrayOf<VISTOOLTIP>),
};

namespace {

using Items = std::vector<std::pair<LONG, VARIANT_BOOL>>;
using Texts = std::vector<std::u16string>;
constexpr VARIANT_BOOL on = VARIANT_TRUE, off = VARIANT_FALSE;

// What the control holds unless a test changes it. PC_GRP_MARK has buttons but stands in no other
// group, so the page has to offer it among the commands that are left.
const std::map<LONG, Items> usual{
    {0, {{PC_OPEN, on}, {PC_SEPARATOR, off}, {PC_GRP_VIEW, on}, {PC_SAVE, off}}},
    {PC_GRP_VIEW, {{PC_ZOOM, on}}},
    {PC_GRP_MARK, {{PC_BOLD, on}}},
};

// A group that isn't in `groups` can't be read.
class CPaint : public CComObjectRootEx<CComSingleThreadModel>,
               public CComCoClass<CPaint>,
               public IDispatchImpl<IPaint> {
public:
    BEGIN_COM_MAP(CPaint)
    COM_INTERFACE_ENTRY(IPaint)
    COM_INTERFACE_ENTRY(IDispatch)
    END_COM_MAP()

    HRESULT put_Buttons(LONG group, SAFEARRAY* buttons) override {
        // Keeps the order of the calls, since tests check which groups were written and which came
        // first.
        written.push_back(group);
        // Also creates the entry, so writing an empty array leaves a group that can be read and is
        // empty.
        groups[group].clear();
        for (const VISBUTTON& each : elements<VISBUTTON>(buttons))
            groups[group].emplace_back(each.ButtonID, each.Enabled);
        return S_OK;
    }
    HRESULT get_Buttons(LONG group, SAFEARRAY** buttons) override {
        const auto found = groups.find(group);
        // Fails instead of giving an empty array, so that a page can tell an unreadable group from
        // an empty one.
        if (found == groups.end())
            return E_FAIL;
        CreateSafeVector(ULONG(found->second.size()), VT_RECORD, &TYPEID_VISBUTTON, buttons);
        // The array was made with exactly as many elements as the group has, so the pointer can
        // run along without a check.
        VISBUTTON* to = elements<VISBUTTON>(*buttons).data();
        for (const auto& [id, enabled] : found->second)
            *to++ = {id, enabled};
        return S_OK;
    }
    HRESULT put_ToolbarVisible(VARIANT_BOOL value) override { return visible = value, S_OK; }
    HRESULT get_ToolbarVisible(VARIANT_BOOL* value) override { return *value = visible, S_OK; }
    HRESULT put_Tooltips(SAFEARRAY* given) override {
        tips.clear();
        // A missing string becomes "(null)", which keeps it distinct from an empty tool tip in
        // comparisons.
        for (const VISTOOLTIP& each : elements<VISTOOLTIP>(given))
            tips.emplace_back(each.ButtonID, each.ToolTip ? each.ToolTip : u"(null)");
        return S_OK;
    }
    HRESULT get_Tooltips(SAFEARRAY** result) override {
        CreateSafeVector(ULONG(tips.size()), VT_RECORD, &TYPEID_VISTOOLTIP, result);
        VISTOOLTIP* to = elements<VISTOOLTIP>(*result).data();
        // Each record gets its own string, which goes to the receiver together with the array.
        for (const auto& [id, tip] : tips)
            *to++ = {id, SysAllocString(tip.c_str())};
        return S_OK;
    }

    std::map<LONG, Items> groups = usual;
    std::vector<LONG> written;
    VARIANT_BOOL visible = VARIANT_TRUE;
    // 4711 is no value of PAINTCOMMAND. The page can't name it, yet must give it back when it
    // writes the tips.
    std::vector<std::pair<LONG, std::u16string>> tips{
        {PC_OPEN, u"Open"}, {4711, u"Of a newer version"}, {PC_SAVE, u"Save"}};
};

// The base class does the arranging and reaches the control through these overrides. They just
// forward to the matching property, so whatever the control returns, failures included, reaches
// the base unchanged.
class CToolbarPage : public CPropsCommand<IPaint, &TYPEID_PAINTCOMMAND>, public CComCoClass<CToolbarPage> {
public:
    CToolbarPage()
        : CPropsCommand({IDD_TEC_TOOLBAR, IDS_PAGE_TOOLBAR, IDS_TEC_HELP_FILE, IDS_TEC_PAGE_ABOUT,
                         PROPPAGESTATUS_VALIDATE}) {}
    HRESULT GetArray(IPaint* control, LONG group, SAFEARRAY** items) override {
        return control->get_Buttons(group, items);
    }
    HRESULT PutArray(IPaint* control, LONG group, SAFEARRAY* items) override {
        return control->put_Buttons(group, items);
    }
    HRESULT GetEnable(IPaint* control, VARIANT_BOOL* visible) override {
        return control->get_ToolbarVisible(visible);
    }
    HRESULT PutEnable(IPaint* control, VARIANT_BOOL visible) override {
        return control->put_ToolbarVisible(visible);
    }
    // Zero isn't named here: PC_GRP_MAIN is the top level itself and not an entry that a person
    // can place.
    BOOL IsGroup(LONG value) override { return value == PC_GRP_VIEW || value == PC_GRP_MARK; }
};

class CTooltipPage : public CPropsTooltips<IPaint, &TYPEID_PAINTCOMMAND>, public CComCoClass<CTooltipPage> {
public:
    // The last value is the status the site hears after Apply: clean here, validate for the tool
    // bar page.
    CTooltipPage() : CPropsTooltips({IDD_TEC_TOOLTIPS, IDS_PAGE_TOOLTIPS, 0, 0, PROPPAGESTATUS_CLEAN}) {}
    HRESULT GetTooltips(IPaint* control, SAFEARRAY** tips) override { return control->get_Tooltips(tips); }
    HRESULT PutTooltips(IPaint* control, SAFEARRAY* tips) override { return control->put_Tooltips(tips); }
};

// Records the status changes a page reports, so tests can check that several edits report dirty
// just once.
class Site final : public Object<IPropertyPageSite> {
public:
    HRESULT OnStatusChange(DWORD flags) override { return heard.push_back(flags), S_OK; }
    std::vector<DWORD> heard;
};

// Holds the control, the frame window and one page at a time. open() takes a page through the
// steps a property sheet would: objects, site, information, activation, showing. Tests then use
// the robot on its dialog, and close() has to come before another open().
class CustomPages : public InsideLibrary {
protected:
    CustomPages() {
        // The pages look up the commands in the registered type library. Without its key they find
        // no names, and both lists stay empty.
        registerTypes(LIBID_LumericLib, LUMERIC_TYPELIB_MAJOR, LUMERIC_TYPELIB_MINOR,
                      {&typeTable<VISBUTTON>(), &typeTable<VISTOOLTIP>(), &typeTable<PAINTCOMMAND>(),
                       &typeTable<IPaint>()});
        writeTypeLibraryKey(LIBID_LumericLib, u"Lumeric.dll");
        CComObject<CPaint>::CreateInstance(&paint);
        // A new ATL object starts without references, and this is the first one. The plain pointer
        // `paint` is good just as long as `control` or a page holds the object.
        control = paint;
        RECT place{50, 50, 820, 500};
        frame.Create(u"Static", nullptr, place, u"Properties",
                     WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN | WS_VISIBLE);
    }
    ~CustomPages() override {
        // The page's dialog is a child of the frame, so the page is deactivated before its parent
        // window goes.
        close();
        frame.DestroyWindow();
    }
    template <class Page>
    void open(int show = SW_SHOW) {
        Page::CreateInstance(&page);
        // After a test has released `control` this holds a null pointer, which is how a page
        // without its object is tried.
        IUnknown* objects[] = {control};
        page->SetObjects(1, objects);
        page->SetPageSite(site);
        PROPPAGEINFO info{};
        ASSERT_EQ(page->GetPageInfo(&info), S_OK);
        title = info.pszTitle;
        // The strings belong to the caller. The title was copied above, and CoTaskMemFree accepts
        // null for those that aren't set.
        for (const LPOLESTR text : {info.pszTitle, info.pszDocString, info.pszHelpFile})
            CoTaskMemFree(text);
        ASSERT_EQ(page->Activate(frame, CRect(CPoint(10, 10), CSize(info.size)), FALSE), S_OK);
        page->Show(UINT(show));
        // The frame has no other children, so the first one is the page's dialog.
        dialog = GetWindow(frame, GW_CHILD);
        // Lets the dialog handle keys as it would in a property sheet. `dialog` is read at each
        // message, so a test that assigns a new one needn't set this again.
        robot.translate = [this](MSG& message) { return IsDialogMessage(dialog, &message) != 0; };
        robot.idle();
    }
    // May be called twice: after Release the pointer is null, and the destructor calls it once
    // more.
    void close() {
        if (page)
            page->Deactivate();
        page.Release();
    }
    Seen item(int id) { return Seen(dialog).item(id); }
    Seen tree() { return item(IDC_ARRANGEMENT); }
    Seen list() { return item(IDC_COMMANDS); }
    void press(int id) { robot.click(item(id)); }

    CComObject<CPaint>* paint = nullptr;
    CComPtr<IPaint> control;
    CComPtr<IPropertyPage> page;
    CComPtr<Site> site = make<Site>();
    std::u16string title;
    CWindow frame;
    HWND dialog = nullptr;
};

} // namespace

TEST_F(CustomPages, ShowsWhatTheControlHasBesideWhatIsLeft) {
    open<CToolbarPage>();
    EXPECT_EQ(title, u"Toolbar");
    // Rows come from top to bottom with the content of a group right below it, so PC_ZOOM follows
    // PC_GRP_VIEW.
    EXPECT_EQ(tree().rows(), (Texts{u"PC_OPEN", u"PC_SEPARATOR", u"PC_GRP_VIEW", u"PC_ZOOM", u"PC_SAVE"}));
    EXPECT_TRUE(tree().ticked(u"PC_OPEN"));
    EXPECT_TRUE(tree().ticked(u"PC_ZOOM"));
    EXPECT_FALSE(tree().ticked(u"PC_SAVE"));
    EXPECT_FALSE(tree().ticked(u"PC_SEPARATOR"));
    // What the tree already has is missing here, except the separator, which can be used again and
    // again. The hidden PC_POSITION and the top level aren't offered either.
    EXPECT_EQ(list().rows(), (Texts{u"PC_PRINT", u"PC_RULER", u"PC_GRP_MARK", u"PC_BOLD", u"PC_SEPARATOR"}));
    EXPECT_EQ(list().cell(0, 1), u"Prints the picture");
    EXPECT_TRUE(item(IDC_SHOW_CUSTOM).checked());
    // Nothing is selected yet. The buttons need a row in the tree, and those that add need one in
    // the list too.
    for (const int button : {IDC_ADD_AFTER, IDC_ADD_TO_GROUP, IDC_REMOVE, IDC_MOVE_UP, IDC_MOVE_DOWN})
        EXPECT_FALSE(item(button).enabled());

    robot.click(tree().row(u"PC_GRP_VIEW"));
    EXPECT_EQ(item(IDC_DESCRIPTION).text(), u"How the picture is shown");
    robot.click(list().row(u"PC_BOLD"));
    Robot::save(*Seen(frame).picture(), "toolbar-page");
    for (const int button : {IDC_ADD_AFTER, IDC_ADD_TO_GROUP, IDC_REMOVE, IDC_MOVE_UP, IDC_MOVE_DOWN})
        EXPECT_TRUE(item(button).enabled());
    // Selecting rows is no change, so the site must not have heard of one.
    EXPECT_TRUE(site->heard.empty());

    page->Apply(); // nothing was changed
    // The inner group is written before the top level that contains it. PC_GRP_MARK isn't in the
    // tree and so isn't written.
    EXPECT_EQ(paint->written, (std::vector<LONG>{PC_GRP_VIEW, 0}));
    EXPECT_EQ(paint->groups, usual);
}

TEST_F(CustomPages, LetsThePersonArrange) {
    open<CToolbarPage>();
    robot.click(tree().row(u"PC_OPEN"));
    robot.click(list().row(u"PC_PRINT"));
    // With Ctrl the row joins the selection, so the next press adds both.
    robot.click(list().row(u"PC_SEPARATOR"), {VK_CONTROL});
    press(IDC_ADD_AFTER);
    EXPECT_EQ(list().rows(), (Texts{u"PC_RULER", u"PC_GRP_MARK", u"PC_BOLD", u"PC_SEPARATOR"}));
    robot.click(tree().row(u"PC_GRP_VIEW"));
    robot.click(list().row(u"PC_RULER"));
    robot.click(list().row(u"PC_BOLD"), {VK_CONTROL});
    // New commands go to the front of the group: PC_RULER and PC_BOLD end up before PC_ZOOM.
    press(IDC_ADD_TO_GROUP);
    press(IDC_MOVE_DOWN); // the group with all that is in it
    // The group has passed PC_SAVE and is now the last at the top level, so it can't go further.
    EXPECT_FALSE(item(IDC_MOVE_DOWN).enabled());
    robot.click(tree().box(u"PC_ZOOM"));
    robot.click(item(IDC_SHOW_CUSTOM));
    // All these changes together report dirty a single time.
    EXPECT_EQ(site->heard, std::vector<DWORD>{PROPPAGESTATUS_DIRTY});
    page->Apply();
    EXPECT_EQ(site->heard, (std::vector<DWORD>{PROPPAGESTATUS_DIRTY, PROPPAGESTATUS_VALIDATE}));
    // PC_PRINT and a separator went in behind PC_OPEN, in front of the separator that was there.
    // Added commands start enabled, separators don't.
    EXPECT_EQ(paint->groups[0], (Items{{PC_OPEN, on},
                                       {PC_PRINT, on},
                                       {PC_SEPARATOR, off},
                                       {PC_SEPARATOR, off},
                                       {PC_SAVE, off},
                                       {PC_GRP_VIEW, on}}));
    EXPECT_EQ(paint->groups[PC_GRP_VIEW], (Items{{PC_RULER, on}, {PC_BOLD, on}, {PC_ZOOM, off}}));
    EXPECT_EQ(paint->visible, VARIANT_FALSE);

    robot.click(tree().row(u"PC_GRP_VIEW"));
    press(IDC_REMOVE); // its commands come back in order of their values, and the control keeps the group
    EXPECT_EQ(list().rows(),
              (Texts{u"PC_GRP_VIEW", u"PC_ZOOM", u"PC_RULER", u"PC_GRP_MARK", u"PC_SEPARATOR", u"PC_BOLD"}));
    paint->written.clear();
    page->Apply();
    // The removed group is no longer in the tree, so just the top level is written.
    EXPECT_EQ(paint->written, std::vector<LONG>{0});
}

TEST_F(CustomPages, CommandsAddedOneByOneStandInThatOrder) {
    // With an empty tree the first command has no row to stand behind.
    paint->groups[0].clear();
    open<CToolbarPage>();
    const Texts names{u"PC_SAVE", u"PC_OPEN", u"PC_PRINT"};
    for (const std::u16string& name : names) {
        robot.click(list().row(name));
        // Each command has to go behind the one added before. If all went to the same place, the
        // order would come out reversed.
        press(IDC_ADD_AFTER);
    }
    EXPECT_EQ(tree().rows(), names);
}

TEST_F(CustomPages, KeyboardTicksToo) {
    open<CToolbarPage>();
    robot.click(tree().row(u"PC_SAVE"));
    robot.key(VK_SPACE);
    EXPECT_TRUE(tree().ticked(u"PC_SAVE"));
    // S_OK means dirty here; a page without changes answers S_FALSE.
    EXPECT_EQ(page->IsPageDirty(), S_OK);
    page->Apply();
    EXPECT_EQ(paint->groups[0].back(), (Items::value_type{PC_SAVE, on}));
}

TEST_F(CustomPages, ASeparatorIsNeverEnabled) {
    open<CToolbarPage>();
    // The click may do what it likes to the box, but what is written must have the separator off
    // as before.
    robot.click(tree().box(u"PC_SEPARATOR"));
    page->Apply();
    EXPECT_EQ(paint->groups, usual);
}

TEST_F(CustomPages, NeverWriteWhatTheyCouldNotRead) {
    const auto change = [&](LONG group) { // an addition by hand, in the group or at the top
        if (group)
            robot.click(tree().row(u"PC_GRP_VIEW"));
        robot.click(list().row(u"PC_PRINT"));
        press(group ? IDC_ADD_TO_GROUP : IDC_ADD_AFTER);
        page->Apply();
        // The next part needs a page that reads the control afresh.
        close();
    };
    paint->groups.erase(PC_GRP_VIEW);
    open<CToolbarPage>();
    change(PC_GRP_VIEW);
    // PC_PRINT was added to a group that couldn't be read. Writing it would replace the unknown
    // buttons with this one, so just the top level is written.
    EXPECT_EQ(paint->written, std::vector<LONG>{0});

    paint->written.clear();
    // Now the top level can't be read either, and nothing may be written at all.
    paint->groups.erase(0);
    open<CToolbarPage>();
    change(0);
    EXPECT_TRUE(paint->written.empty());

    paint->groups = usual;
    // Without the type library the page knows no commands, but the switch for the tool bar still
    // has to work.
    deleteTypeLibraryKey(LIBID_LumericLib);
    open<CToolbarPage>();
    EXPECT_TRUE(tree().rows().empty());
    EXPECT_TRUE(list().rows().empty());
    press(IDC_SHOW_CUSTOM);
    page->Apply();
    EXPECT_TRUE(paint->written.empty());
    EXPECT_EQ(paint->visible, VARIANT_FALSE);
}

TEST_F(CustomPages, KeepWhatTheyDoNotShow) {
    // Commands of a newer version, hidden ones, and groups inside themselves.
    paint->groups[0] = {{4711, on}, {PC_OPEN, on}, {PC_POSITION, on}, {PC_GRP_VIEW, on}, {PC_SAVE, off}};
    paint->groups[PC_GRP_VIEW] = {{PC_ZOOM, on}, {PC_GRP_VIEW, off}, {PC_GRP_MARK, on}};
    paint->groups[PC_GRP_MARK] = {{PC_GRP_VIEW, on}};
    const auto before = paint->groups;
    open<CToolbarPage>();
    // PC_GRP_VIEW isn't repeated inside itself or inside PC_GRP_MARK, or the tree would have no
    // end.
    EXPECT_EQ(tree().rows(), (Texts{u"PC_OPEN", u"PC_GRP_VIEW", u"PC_ZOOM", u"PC_GRP_MARK", u"PC_SAVE"}));
    page->Apply();
    EXPECT_EQ(paint->written.size(), 3u);
    // Entries that weren't shown must come back with their flags and at their old places, such as
    // 4711 in front of PC_OPEN.
    EXPECT_EQ(paint->groups, before);
}

TEST_F(CustomPages, TickTheirBoxesWhenTheyAreSeen) {
    open<CToolbarPage>(SW_HIDE);
    EXPECT_TRUE(robot.waiting().empty());
    page->Show(SW_SHOW);
    robot.idle();
    EXPECT_TRUE(tree().ticked(u"PC_OPEN"));

    page->Deactivate(); // and once more in the same frame
    page->Activate(frame, CRect(10, 10, 500, 300), FALSE);
    page->Show(SW_SHOW);
    robot.idle();
    // Activating again made a new dialog, so the handle from open() no longer fits.
    dialog = GetWindow(frame, GW_CHILD);
    // Five rows, not ten: the second activation must not add to those of the first.
    EXPECT_EQ(tree().rows().size(), 5u);
    EXPECT_TRUE(tree().ticked(u"PC_OPEN"));
    close();

    open<CToolbarPage>(SW_HIDE);
    // The page was never shown, so its boxes may not be ticked yet. Apply must not take that for
    // commands the person switched off.
    page->Apply();
    EXPECT_EQ(paint->groups, usual);
}

TEST_F(CustomPages, EditTooltipsInPlace) {
    open<CTooltipPage>();
    EXPECT_EQ(title, u"Tooltips");
    EXPECT_EQ(list().rows(), (Texts{u"Open", u"Save"}));
    EXPECT_EQ(list().cell(1, 1), u"PC_SAVE");
    robot.click(list().row(u"Save"));
    EXPECT_EQ(item(IDC_DESCRIPTION).text(), u"Saves the picture");
    Robot::save(*Seen(frame).picture(), "tooltips-page");
    // The first click selected the row. A click on a selected row starts editing, but the list
    // view waits to see whether it becomes a double click, hence the time that passes next.
    robot.click(list().row(u"Save"));
    robot.pass(1000);
    // Longer than MAX_PATH, 260 characters, so a text cut at that length would show.
    const std::u16string text(300, u'x');
    robot.type(text);
    robot.key(VK_RETURN);
    page->Apply();
    EXPECT_EQ(site->heard, (std::vector<DWORD>{PROPPAGESTATUS_DIRTY, PROPPAGESTATUS_CLEAN}));
    EXPECT_EQ(paint->tips,
              (decltype(paint->tips){{PC_OPEN, u"Open"}, {4711, u"Of a newer version"}, {PC_SAVE, text}}));
}

TEST_F(CustomPages, NeedTheirControl) {
    // Nothing else holds the object at this point, so `paint` must not be used from here on.
    control.Release(); // the page gets no object
    open<CToolbarPage>();
    EXPECT_TRUE(tree().rows().empty());
    EXPECT_EQ(page->Apply(), S_OK);
    close();
    open<CTooltipPage>();
    EXPECT_EQ(page->Apply(), S_OK);
}

TEST_F(CustomPages, SpeakGerman) {
    GetLumericModule().LoadUIResourceModule(1);
    open<CToolbarPage>();
    EXPECT_EQ(title, u"Symbolleiste");
    Robot::save(*Seen(frame).picture(), "toolbar-page-german");
    close();
    open<CTooltipPage>();
    EXPECT_EQ(title, u"QuickInfos");
}

TEST_F(CustomPages, RecordArrays) {
    SAFEARRAY* array = nullptr;
    EXPECT_EQ(CreateSafeVector(0, VT_RECORD, &TYPEID_VISBUTTON, nullptr), E_POINTER);
    EXPECT_EQ(CreateSafeVector(0, VT_RECORD, &TYPEID_VISBUTTON, &array), S_OK);
    ASSERT_NE(array, nullptr);
    // Four bytes for the LONG, two for the VARIANT_BOOL and two of padding.
    EXPECT_EQ(SafeArrayGetElemsize(array), 8u);
    SafeArrayDestroy(array);
    // Plain element types need no record description, so the null GUID will do.
    EXPECT_EQ(CreateSafeVector(3, VT_I4, &GUID_NULL, &array), S_OK);
    SafeArrayDestroy(array);
    // The GUID names an enum, and there is no record to describe the elements with.
    EXPECT_EQ(CreateSafeVector(1, VT_RECORD, &TYPEID_PAINTCOMMAND, &array), TYPE_E_ELEMENTNOTFOUND);
}
