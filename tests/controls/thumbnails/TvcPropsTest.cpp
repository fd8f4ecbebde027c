// The control's property page in its frame, as a person uses it.
#include "tests/controls/thumbnails/HostedTvc.h"

#include "platform/core/Machine.h"
#include "platform/user/System.h"

namespace {

struct TvcPropsTest : PropertyPagesTest<HostedTvc> {
    // A combo box without a selection reports a negative index, which must not reach the rows; it
    // reads as empty text.
    std::u16string shown(Seen combo) {
        const int item = combo.selected();
        return item < 0 ? u"" : combo.rows()[size_t(item)];
    }
};

} // namespace

TEST_F(TvcPropsTest, ShowsAndChangesTheControl) {
    host.put(u"EnableToolTips", one);
    host.put(u"EnablePageDrag", no);
    host.put(u"MeasurementUnits", 2);
    host.put(u"BackgroundColor", ULONG(RGB(255, 0, 0)));
    // Joined after the four puts above, so that the list holds what the page does and nothing of
    // the preparation.
    const auto listener = platform::make<PropertyListener>();
    DWORD cookie;
    AtlAdvise(host.control, listener, IID_IPropertyNotifySink, &cookie);

    inFrame([&](Seen frame) {
        EXPECT_TRUE(frame.item(IDC_TVCPROPS_ALPHABLEND).checked());
        EXPECT_FALSE(frame.item(IDC_TVCPROPS_TOOLTIPS).checked()) << "only true is on";
        EXPECT_FALSE(frame.item(IDC_TVCPROPS_BORDER).checked());
        EXPECT_FALSE(frame.item(IDC_TVCPROPS_DRAG).checked());
        EXPECT_TRUE(frame.item(IDC_TVCPROPS_DROPOTHER).checked());
        EXPECT_EQ(shown(frame.item(IDC_TVCPROPS_UNIT)), u"Inches");
        EXPECT_EQ(shown(frame.item(IDC_TVCPROPS_COLOR)), u"Red");

        robot.click(frame.item(IDC_TVCPROPS_BORDER));
        robot.choose(frame.item(IDC_TVCPROPS_UNIT), u"Points");
        robot.choose(frame.item(IDC_TVCPROPS_COLOR), u"Automatic");
        // Three choices are made by now, yet the control hears of none before OK.
        EXPECT_TRUE(listener->changed.empty());
        robot.click(frame.item(IDOK));
    });
    // OK writes all nine properties, not just the three that were changed, and each write is
    // announced.
    EXPECT_EQ(listener->changed.size(), 9u);
    EXPECT_EQ(host.get(u"BorderVisible"), yes);
    // Nobody touched this box. The property held 1, the box showed it as off, and OK wrote back
    // what the box showed.
    EXPECT_EQ(host.get(u"EnableToolTips"), no);
    EXPECT_EQ(host.get(u"EnablePageDrag"), no);
    EXPECT_EQ(host.get(u"MeasurementUnits"), CComVariant(1));
    // Automatic stands for the workspace colour, not for the button shadow that a new control
    // starts with.
    EXPECT_EQ(host.get(u"BackgroundColor"), CComVariant(ULONG(GetSysColor(COLOR_APPWORKSPACE))));
}

TEST_F(TvcPropsTest, KeepsAUnitThatItDoesNotKnow) {
    host.put(u"MeasurementUnits", 3);
    inFrame([&](Seen frame) {
        EXPECT_EQ(shown(frame.item(IDC_TVCPROPS_UNIT)), u"Centimeters");
        // Another box is changed so that OK has something to apply. The unit must come through
        // that as 3, not as the value that belongs to the text shown.
        robot.click(frame.item(IDC_TVCPROPS_BORDER));
        robot.click(frame.item(IDOK));
    });
    EXPECT_EQ(host.get(u"MeasurementUnits"), CComVariant(3));
}

TEST_F(TvcPropsTest, AnyOtherColourCanBeMixed) {
    host.put(u"BackgroundColor", ULONG(RGB(255, 0, 0)));
    inFrame([&](Seen frame) {
        // The last row opens the colour dialog, which is modal, so its answer is prepared first.
        // Return takes the colour the dialog opens with, here that of window text and not the red
        // of the control.
        robot.next(Robot::Colour, [&] { robot.key(VK_RETURN); });
        const Seen combo = frame.item(IDC_TVCPROPS_COLOR);
        robot.choose(combo, combo.rows().back());
        robot.click(frame.item(IDOK));
    });
    EXPECT_EQ(host.get(u"BackgroundColor"), CComVariant(ULONG(GetSysColor(COLOR_WINDOWTEXT))));
}

TEST_F(TvcPropsTest, NeedsAThumbnailControl) {
    CComPtr<IPropertyPage> page;
    ASSERT_EQ(page.CoCreateInstance(CLSID_TvcProps), S_OK);
    EXPECT_EQ(page->Apply(), S_FALSE);
    // The page serves as an object that is surely no thumbnail control.
    IUnknown* other = page;
    page->SetObjects(1, &other);
    EXPECT_EQ(page->Apply(), S_FALSE);
    // The page was given itself; clearing the objects drops any reference it holds to itself,
    // which would otherwise keep it alive.
    page->SetObjects(0, nullptr);
}
