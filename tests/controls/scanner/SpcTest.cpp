// The scanner control as a host drives it.
#include "tests/controls/scanner/SpcRig.h"

using namespace platform;

using SpcTest = SpcRig;

TEST_F(SpcTest, AttachingInitialisesAndRefusesWhatIsNoScanner) {
    VARIANT_BOOL initialised = VARIANT_FALSE;
    scanner.IsInitialized(&initialised);
    EXPECT_EQ(initialised, VARIANT_TRUE);
    // Neither null nor an object that is no scanner may replace the one attached by the rig.
    EXPECT_EQ(host.control->Attach(nullptr), E_INVALIDARG);
    EXPECT_EQ(host.control->Attach(application), E_INVALIDARG);
    EXPECT_EQ(host.control->ShowCtrl(0), E_INVALIDARG); // so the scanner is still there

    // With both calls failing, Attach reports the error of Init, E_ACCESSDENIED, and not the
    // E_FAIL of the query before it.
    toolkit::failCall("IScanner::IsInitialized", E_FAIL);
    toolkit::failCall("IScanner::Init", E_ACCESSDENIED);
    EXPECT_EQ(host.control->Attach(scanner.identity()), E_ACCESSDENIED);
    // The same call gave E_INVALIDARG while a scanner was attached; after the failed Attach it
    // gives E_FAIL.
    EXPECT_EQ(host.control->ShowCtrl(0), E_FAIL);
}

TEST_F(SpcTest, ASheetWithoutItemsDoesNotOpen) {
    // With all switches off there is nothing to show, and ShowCtrl returns S_FALSE. No answer is
    // queued, since no dialog is expected.
    for (const CSpcSwitch& show : g_SpcSwitches)
        putProperty(host.control, show.id, no);
    EXPECT_EQ(host.control->ShowCtrl(LONG_PTR(host.window.m_hWnd)), S_FALSE);
}

TEST_F(SpcTest, TheHostsColourMayChangeWhileTheControlHasNoWindow) {
    host.activate(false);
    CComPtr<IAxWinAmbientDispatch> surroundings;
    host.window.QueryHost(&surroundings);
    EXPECT_EQ(surroundings->put_BackColor(RGB(10, 200, 30)), S_OK); // and returns
}

TEST_F(SpcTest, PropertiesNotifyAndComeBackFromAStream) {
    const auto listener = make<PropertyListener>();
    DWORD cookie = 0;
    AtlAdvise(host.control, listener, IID_IPropertyNotifySink, &cookie);
    // Five accepted puts lead to four notifications, because the second one repeats the value
    // already held. The refused unit below adds none either.
    host.put(u"ShowPaperSize", no);
    host.put(u"ShowPaperSize", no);
    host.put(u"ShowADF", one);
    host.put(u"MultiPageInterface", yes);
    host.put(u"MeasurementUnits", LONG(UT_INCHES));
    EXPECT_EQ(host.control->put_MeasurementUnits(UT_POINTS), E_INVALIDARG);
    EXPECT_EQ(host.control->get_ShowADF(nullptr), E_INVALIDARG);
    EXPECT_EQ(std::exchange(listener->changed, {}), (std::vector<DISPID>{0x2E, 0x31, 0x28, 0x3C}));

    const std::vector<uint8_t> bytes = saved(host.control);
    ASSERT_EQ(bytes.size(), 44u);
    // After the first 12 bytes come 14 two-byte switches and a four-byte unit, 32 bytes in all.
    // The switches stand in the order in which Load announces them: ShowPaperSize is the fifth, at
    // 8 and 9, and ShowADF the ninth, at 16 and 17.
    std::vector<uint8_t> expected(32, 0xFF);
    expected[8] = expected[9] = expected[17] = 0;
    // ShowADF was set to `one` and is stored as 1, not widened to the 0xFFFF of VARIANT_TRUE.
    expected[16] = 1;
    expected[28] = 2;
    expected[29] = expected[30] = expected[31] = 0;
    EXPECT_EQ(std::vector(bytes.begin() + 12, bytes.end()), expected);

    // Both values now differ from the saved ones, so the checks after Load can't pass on what was
    // there before.
    host.put(u"ShowPaperSize", yes);
    host.put(u"ShowContrast", no);
    listener->changed.clear();
    EXPECT_EQ(CComQIPtr<IPersistStreamInit>(host.control)->Load(makeStream(bytes)), S_OK);
    EXPECT_EQ(listener->changed, (std::vector<DISPID>{0x28, 0x2A, 0x2B, 0x2C, 0x2E, 0x2D, 0x2F, 0x30, 0x31,
                                                      0x32, 0x33, 0x34, 0x35, 0x36, 0x3C}));
    show(IDCANCEL, [&] {
        // A hidden item is still filled: the paper size is out of sight, yet its text is there, in
        // the inches that came back from the stream.
        EXPECT_FALSE(item(IDC_SPC_PAPERSIZE).visible());
        EXPECT_TRUE(item(IDC_SPC_CONTRAST).visible());
        EXPECT_EQ(item(IDC_SPC_PAPERSIZE).text(), u"A4 (8.27 x 11.69 in)");
    });
}

TEST_F(SpcTest, ThePropertyPageTicksGroupsWithTheirItems) {
    host.put(u"ShowADF", no);
    host.put(u"ShowContrast", one);
    inFrame([&](Seen frame) {
        const Seen tree = frame.item(IDC_SPCPROPS_ITEMS);
        Robot::save(*frame.picture(), "scanner-properties");
        // Contrast holds 1 instead of VARIANT_TRUE and must still count as ticked. General is
        // unticked because one of its items, the document feeder, is off.
        EXPECT_TRUE(tree.ticked(u"Contrast") && tree.ticked(u"Advanced"));
        EXPECT_FALSE(tree.ticked(u"General"));
        robot.click(tree.box(u"Document feeder"));
        EXPECT_TRUE(tree.ticked(u"General"));
        // Unticking a group unticks its items, while the space bar below toggles just the selected
        // row.
        robot.click(tree.box(u"Advanced"));
        robot.click(tree.row(u"Resolution"));
        robot.key(VK_SPACE);
        EXPECT_FALSE(tree.ticked(u"General"));
        robot.click(frame.item(IDC_SPCPROPS_TABBED));
        robot.choose(frame.item(IDC_SPCPROPS_UNIT), u"Inches");
        robot.click(frame.item(IDOK));
    });
    // Switches with a bit of the advanced group or of the resolution in their item are off after
    // OK. The others are on, among them the document feeder, which started as off.
    for (const CSpcSwitch& show : g_SpcSwitches)
        EXPECT_EQ(host.get(fromUtf8(show.name).c_str()),
                  show.item & (SPC_CTRL_ADV | SPC_CTRL_RESOLUTION) ? no : yes)
            << show.name;
    EXPECT_EQ(host.get(u"MultiPageInterface"), no);
    EXPECT_EQ(host.get(u"MeasurementUnits"), CComVariant(LONG(UT_INCHES)));
}
