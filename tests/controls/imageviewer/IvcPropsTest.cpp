// The control's property pages in their frame, as a person uses them.
#include "tests/controls/imageviewer/HostedIvc.h"

#include "frame/control/ResourceIds.h"
#include "frame/customise/RecordArray.h"

namespace {

struct IvcPropsTest : PropertyPagesTest<HostedIvc> {
    static Seen tabs(Seen frame) { return frame.child(u"SysTabControl32"); }
    // Reads one group of toolbar or menu commands and packs each command's number and state into
    // one value, in the control's order. The sign carries the state: an enabled command 5 comes
    // back as 5, and one with any Enabled value other than VARIANT_TRUE as -5. Two lists are
    // therefore equal only if numbers, order and states agree.
    std::vector<LONG> buttons(HRESULT (IIvc::*get)(IVCTOOLBARBUTTON, SAFEARRAY**), IVCTOOLBARBUTTON group) {
        CRecordArray<VISBUTTON> array;
        (host.control.p->*get)(group, &array);
        std::vector<LONG> ids;
        for (const VISBUTTON& each : array)
            ids.push_back(each.Enabled == VARIANT_TRUE ? each.ButtonID : -each.ButtonID);
        return ids;
    }
};

} // namespace

TEST_F(IvcPropsTest, GeneralShowsAndChangesTheControl) {
    host.put(u"Zoom", IVC_FIT_25);
    host.put(u"ArrowsVisible", yes);
    const auto listener = platform::make<PropertyListener>();
    DWORD cookie;
    AtlAdvise(host.control, listener, IID_IPropertyNotifySink, &cookie);
    inFrame([&](Seen frame) {
        EXPECT_EQ(frame.text(), u"Quorval Glimmerkit Image Viewer Control 16.0");
        EXPECT_EQ(tabs(frame).rows(),
                  (std::vector<std::u16string>{u"General", u"Color", u"Toolbar", u"Menu", u"Tooltips"}));
        EXPECT_TRUE(frame.item(IDC_IVC_ZOOM).checked());
        EXPECT_EQ(frame.item(IDC_IVC_PERCENT).selected(), 0);
        EXPECT_TRUE(frame.item(IDC_IVC_ZONES).checked());
        EXPECT_TRUE(frame.item(IDC_IVC_ARROWS).checked());
        EXPECT_FALSE(frame.item(IDC_IVC_OVERVIEW).checked());
        robot.choose(frame.item(IDC_IVC_PERCENT), u"75");
        robot.click(frame.item(IDC_IVC_ZONES));
        robot.click(frame.item(IDC_IVC_BORDER));
        // Choices stay in the page until OK or Apply, so the control must not have announced
        // anything yet.
        EXPECT_TRUE(listener->changed.empty());
        robot.click(frame.item(IDOK));
    });
    EXPECT_EQ(host.get(u"Zoom"), CComVariant(IVC_FIT_75));
    EXPECT_EQ(host.get(u"ZonesVisible"), no);
    EXPECT_EQ(host.get(u"BorderVisible"), yes);
    EXPECT_EQ(host.get(u"ArrowsVisible"), yes);
    // Three settings were altered, yet eleven notifications arrive, so OK writes back more than
    // what was touched. ArrowsVisible, checked just above, has to survive that.
    EXPECT_EQ(listener->changed.size(), 11u);

    inFrame([&](Seen frame) {
        robot.click(frame.item(IDC_IVC_FIT_VERT));
        robot.click(frame.item(IDOK));
    });
    EXPECT_EQ(host.get(u"Zoom"), CComVariant(IVC_FIT_VERT));

    inFrame([&](Seen frame) {
        robot.choose(frame.item(IDC_IVC_PERCENT), u"50");
        // Choosing a percentage has to take the radio button along. If "Fit vertically" stayed
        // checked, OK would have two contradictory answers for Zoom.
        EXPECT_FALSE(frame.item(IDC_IVC_FIT_VERT).checked());
        EXPECT_TRUE(frame.item(IDC_IVC_ZOOM).checked());
        EXPECT_TRUE(frame.item(ID_APPLY_NOW).enabled());
        robot.click(frame.item(IDOK));
    });
    EXPECT_EQ(host.get(u"Zoom"), CComVariant(IVC_FIT_50));
}

TEST_F(IvcPropsTest, ColorsCanBePicked) {
    host.put(u"TextZoneColor", ULONG(RGB(1, 2, 3))); // none of the named ones
    inFrame([&](Seen frame) {
        robot.click(tabs(frame).row(u"Color"));
        robot.choose(frame.item(IDC_IVC_COLOR_FIRST), u"Red");
        robot.click(frame.item(IDOK));
    });
    // Just the picked colour may change. A colour without a name in the list has to come through
    // OK as it was, not as some list entry.
    EXPECT_EQ(host.get(u"BackColor"), CComVariant(ULONG(RGB(255, 0, 0))));
    EXPECT_EQ(host.get(u"TextZoneColor"), CComVariant(ULONG(RGB(1, 2, 3))));
    EXPECT_EQ(host.get(u"ImageZoneColor"), CComVariant(ULONG(RGB(229, 255, 229))));
}

TEST_F(IvcPropsTest, CommandsCanBeArranged) {
    // Both lists are taken before the dialog opens, as the state that the untouched parts are
    // compared with at the end.
    const auto rotate = buttons(&IIvc::get_ToolbarButtons, IVC_GRP_ROTATE);
    const auto menu = buttons(&IIvc::get_MenuItems, IVC_GRP_MAIN);
    inFrame([&](Seen frame) {
        robot.click(tabs(frame).row(u"Toolbar"));
        const Seen tree = frame.item(IDC_ARRANGEMENT);
        // The box click switches SPB off. SIB is then selected and moved up past it, which gives
        // the order SIB, SPB that main[0] and main[1] check. SPB keeps its place in the array and
        // shows up with a minus sign.
        robot.click(tree.box(u"IVC_CMD_SPB"));
        robot.click(tree.row(u"IVC_CMD_SIB"));
        robot.click(frame.item(IDC_MOVE_UP));
        // Removing a whole group takes it off the toolbar but leaves its button records alone, so
        // get_ToolbarButtons still returns the same list for it.
        robot.click(tree.row(u"IVC_GRP_ROTATE"));
        robot.click(frame.item(IDC_REMOVE));
        robot.click(frame.item(IDOK));
    });
    const auto main = buttons(&IIvc::get_ToolbarButtons, IVC_GRP_MAIN);
    EXPECT_EQ(main.size(), 19u);
    EXPECT_EQ(main[0], IVC_CMD_SIB);
    EXPECT_EQ(main[1], -IVC_CMD_SPB);
    EXPECT_EQ(buttons(&IIvc::get_ToolbarButtons, IVC_GRP_ROTATE), rotate) << "it may come back";
    EXPECT_EQ(buttons(&IIvc::get_MenuItems, IVC_GRP_MAIN), menu);
}

TEST_F(IvcPropsTest, MenuAndTipsHaveTheirPages) {
    inFrame([&](Seen frame) {
        robot.click(tabs(frame).row(u"Menu"));
        EXPECT_TRUE(frame.item(IDC_SHOW_CUSTOM).checked());
        robot.click(frame.item(IDC_SHOW_CUSTOM));
        robot.click(tabs(frame).row(u"Tooltips"));
        const Seen list = frame.item(IDC_COMMANDS);
        EXPECT_EQ(list.rows().size(), 119u);
        // The second click comes a second later so that the pair doesn't count as a double click.
        // A click on the row that is already selected opens its text for editing, and Return
        // commits what was typed.
        robot.click(list.row(u"Select Zones"));
        robot.pass(1000);
        robot.click(list.row(u"Select Zones"));
        robot.pass(1000);
        robot.type(u"Pick");
        robot.key(VK_RETURN);
        robot.click(frame.item(IDOK));
    });
    EXPECT_EQ(host.get(u"MenuVisible"), no);
    CRecordArray<VISTOOLTIP> tips;
    host.control->get_Tooltips(&tips);
    const auto* tip = std::find_if(tips.begin(), tips.end(),
                                   [](const VISTOOLTIP& each) { return each.ButtonID == IVC_CMD_SELECT; });
    EXPECT_EQ(platform::view(tip->ToolTip), u"Pick");
}

TEST_F(IvcPropsTest, PagesNeedAnImageViewer) {
    for (const CLSID& id : {CLSID_IvcPropsGeneral, CLSID_IvcPropsColor, CLSID_IvcPropsToolbar,
                            CLSID_IvcPropsMenu, CLSID_IvcPropsTooltips}) {
        CComPtr<IPropertyPage> page;
        ASSERT_EQ(page.CoCreateInstance(id), S_OK);
        EXPECT_EQ(page->Apply(), S_OK);
        // The page itself serves as the foreign object: it is a valid COM object but no image
        // viewer. Apply has to succeed with it just as it did with no object at all.
        IUnknown* other = page;
        page->SetObjects(1, &other);
        EXPECT_EQ(page->Apply(), S_OK);
        // A page that kept a reference to its objects would now be holding itself. Emptying the
        // list breaks that cycle, so the page can go away.
        page->SetObjects(0, nullptr);
    }
}
