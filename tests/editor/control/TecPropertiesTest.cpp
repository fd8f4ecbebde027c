/*
 * Sets the control's properties by name and checks what is read back, what reaches the editor and
 * which listeners are told. One table describes the plain properties and is run through twice,
 * with and without a window. Properties of the selection follow, for which the value depends on
 * the selected text and can be mixed. The last part works the property pages with mouse and keys,
 * first in their frame and then one by one against a site that records their status.
 */
#include "editor/control/ResourceIds.h"
#include "frame/control/ResourceIds.h"
#include "frame/customise/RecordArray.h"
#include "tests/editor/control/TecListeners.h"

namespace {

using Ids = std::vector<DISPID>;

// One row tells how a property is changed and what must follow. For Zoom, 150 is put, id 104 is
// reported, and the value holds without a window as well.
struct Property {
    LPCWSTR name;
    DISPID id;
    LONG other = 0;   // of a number; a switch is turned over
    bool told = true; // to the listeners
    bool kept = true; // without a window
};
// The rows run in this order on one control, and a changed value is not put back.
// ZoneValidationMode is therefore last, after Format, because that mode holds the format to
// formatted text.
const Property properties[] = {
    {u"BorderVisible", -519, 0, false},
    {u"Zoom", 104, 150},
    {u"NonPrintingCharsVisible", 105},
    {u"MarkersVisible", 106},
    {u"HeaderFooterVisible", 107},
    {u"ReadingOrderVisible", 108},
    {u"Measurement", 109, TEC_MMT_PICAS},
    {u"EnableWordWrap", 110},
    {u"HighlightFillableFields", 111},
    {u"RulerVisible", 112},
    {u"FormattingToolbarVisible", 113},
    {u"FormDrawingToolbarVisible", 114},
    {u"FormArrangementToolbarVisible", 115},
    {u"MarkTextToolbarVisible", 116},
    {u"CharacterMapVisible", 117},
    {u"ProofingBarVisible", 118},
    {u"VerifierVisible", 119, 0, false, false},
    {u"VerifierDynamic", 120, 0, false, false},
    {u"EnableVerifier", 121},
    {u"EnableNondictWordMarking", 122},
    {u"EnableSkillgraft", 123},
    {u"SuspectCharConfidenceThreshold", 124, 33},
    {u"SuspectCharColor", 125, 0x010203},
    {u"RejectCharColor", 126, 0x020304},
    {u"LearntCharColor", 127, 0x030405},
    {u"MissingCharColor", 128, 0x040506},
    {u"SuspectWordColor", 129, 0x050607},
    {u"NondictWordColor", 130, 0x060708},
    {u"EnablePrintDialog", 131},
    {u"ReadOnly", 156},
    {u"ProofStopOn", 175, TEC_PROOF_NONDICTWORD | TEC_PROOF_SUSPECTCHAR},
    {u"CustomMenuVisible", 191},
    {u"DefaultMenuVisible", 192},
    {u"LargeToolbarButtons", 194},
    {u"ToolTipsVisible", 195},
    {u"ShortcutKeysInToolTipsVisible", 196},
    {u"EnableRedactDocumentDialog", 202},
    {u"EnableProofReadDoneDialog", 203},
    {u"Format", 103, TEC_FMT_FORMATTEDTEXT},
    {u"ZoneValidationMode", 185, 0, true, false},
};

// Makes switches and numbers comparable by reading the member of the variant that its type names;
// VARIANT_TRUE becomes -1.
LONG number(const CComVariant& value) { return value.vt == VT_BOOL ? value.boolVal : value.lVal; }

// Changes each property of the table once. Without a window, a row that is not kept has to read
// back its former value, although the listeners are told as the row says.
void changeEachProperty(HostedTec& tec, bool hasWindow) {
    const auto listener = listenToProperties(tec.control);
    for (const Property& property : properties) {
        SCOPED_TRACE(platform::toUtf8(property.name));
        const CComVariant former = tec.get(property.name);
        // A switch becomes the opposite of what it was, so the table needs no starting values for
        // it. A number takes the value from its row.
        const CComVariant other = former.vt != VT_BOOL ? CComVariant(property.other)
                                  : former.boolVal     ? no
                                                       : yes;
        // Putting the present value again is no change, so no listener may be told.
        tec.put(property.name, former);
        EXPECT_EQ(listener->changed, Ids{});
        tec.put(property.name, other);
        EXPECT_EQ(number(tec.get(property.name)), number(hasWindow || property.kept ? other : former));
        // The list is emptied with the comparison, so that the next property starts with none.
        EXPECT_EQ(std::exchange(listener->changed, {}), property.told ? Ids{property.id} : Ids{});
    }
}

TEST_F(TecTest, EveryPropertyReachesTheEditorAndTheListeners) {
    open({u"Some text"});
    changeEachProperty(tec, true);
    robot.idle();
    // Up to here the control could have answered from its own memory. These checks look into the
    // editor to see that the values have arrived.
    const LLEGlobals& globals = tec.editorView().GetLLEDocument().GetGlobals();
    EXPECT_EQ(globals.rejectedCharColour, 0x020304u);
    EXPECT_EQ(globals.nonDictionaryWordColour, 0x060708u);
    // The flags a host uses are not those of the editor: the two stop reasons in the table arrive
    // as the mask 0x14.
    EXPECT_EQ(tec.editorView().m_nProofStopMask, 0x14u);
    EXPECT_EQ(tec.editorView().GetZoomFactor(), 150);
    EXPECT_EQ(bool(tec.editorView().GetExStyle() & WS_EX_CLIENTEDGE), tec.get(u"BorderVisible") == yes);
    EXPECT_EQ(tec.frame().size().cx, tec.own().size().cx);
}

TEST_F(TecTest, WithoutAWindowTheControlKeepsTheValues) {
    tec.activate(false);
    changeEachProperty(tec, false);
    // Without an editor the value is stored as given, so 1 is read back as 1 and is not turned
    // into a switch position.
    tec.put(u"MarkersVisible", one);
    EXPECT_EQ(tec.get(u"MarkersVisible").boolVal, 1);
    EXPECT_EQ(tec.get(u"ActiveZone").lVal, -1);
}

TEST_F(TecTest, ActivationBringsTheEditorsOwnSettingsBack) {
    // These two values are given to the running editor, the next three to the control after its
    // window has gone. On activation Zoom returns to 75 and ReadOnly to no, so the values put in
    // between are lost.
    tec.put(u"Zoom", 75);
    tec.put(u"RulerVisible", no);
    tec.activate(false);
    tec.put(u"Zoom", 200);
    tec.put(u"ReadOnly", yes);
    tec.put(u"EnableProofReadDoneDialog", yes);
    tec.activate(true);
    EXPECT_EQ(tec.get(u"Zoom").lVal, 75);
    EXPECT_EQ(tec.get(u"RulerVisible"), no);
    EXPECT_EQ(tec.get(u"ReadOnly"), no);
    EXPECT_EQ(tec.get(u"EnableProofReadDoneDialog"), yes); // the one that goes the other way
}

TEST_F(TecTest, ValuesOutsideTheirRangesDoNoHarm) {
    open({u"Some text"});
    // The rows build on one another: 99 and -1 leave the measurement at the 1 put just before.
    // Zoom takes -1 and 0 as they are but raises 5 and -7 to 10. Of the stop reasons four bits
    // count, so 16 gives 0 and 31 gives 15. A colour with the top bit set names a system colour
    // and has to be read back unresolved.
    const struct {
        LPCWSTR name;
        LONG put, read;
    } cases[] = {
        {u"Zoom", -1, -1},
        {u"Zoom", 0, 0},
        {u"Zoom", 5, 10},
        {u"Zoom", -7, 10},
        {u"Format", 7, 2},
        {u"Measurement", 1, 1},
        {u"Measurement", 99, 1},
        {u"Measurement", -1, 1},
        {u"ProofStopOn", 16, 0},
        {u"ProofStopOn", 31, 15},
        {u"SelStart", -5, 0},
        {u"ActiveZone", 3, -1},
        {u"SuspectCharColor", LONG(0x80000005), LONG(0x80000005)},
    };
    for (const auto& each : cases) {
        tec.put(each.name, each.put);
        robot.idle();
        EXPECT_EQ(tec.get(each.name).lVal, each.read) << platform::toUtf8(each.name) << " " << each.put;
    }
    // Start, length and zoom are at the largest number, so a sum or product of them would
    // overflow. The text is compared at the end to show that it came through.
    tec.put(u"Zoom", INT32_MAX);
    tec.select(INT32_MAX, INT32_MAX);
    robot.idle();
    tec.put(u"MarkersVisible", one); // only VARIANT_TRUE switches on
    EXPECT_EQ(tec.get(u"MarkersVisible"), no);
    EXPECT_EQ(tec.control->get_Zoom(nullptr), E_POINTER);
    EXPECT_EQ(document.text(0), u"Some text");
}

// ---- the selection ----

TEST_F(TecTest, EveryFormatOfTheSelectionIsReadBackAndMixedOnesAreEmpty) {
    open({u"First paragraph\nSecond paragraph"});
    // A row holds the value put on the first word, the value read over both paragraphs, and the
    // value read back on the word, which is the put one unless stated. Mixed switches read as no,
    // mixed indents as 0 and the others as empty. The hanging indent of 360 is read back as -360.
    const struct {
        LPCWSTR name;
        CComVariant put, mixed, read = put;
    } cases[] = {
        {u"SelBold", yes, no},
        {u"SelItalic", yes, no},
        {u"SelUnderline", yes, no},
        {u"SelStrikeThru", yes, no},
        {u"SelSuperscript", yes, no},
        {u"SelSubscript", yes, no},
        {u"SelFontName", u"Arial", {}},
        {u"SelFontSize", 20, {}},
        {u"SelColor", 0x102030, {}},
        {u"SelBkColor", 0x405060, {}},
        {u"SelAlignment", LONG(TEC_ALIGN_RIGHT), {}},
        {u"SelRightIndent", 400, 0},
        {u"SelLeftIndent", 720, 0},
        {u"SelHangingIndent", 360, 0, -360},
        {u"SelBullet", yes, no},
        {u"SelNumbering", yes, no},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(platform::toUtf8(each.name));
        tec.select(0, 5);
        tec.put(each.name, each.put);
        EXPECT_EQ(tec.get(each.name), each.read);
        // The first paragraph has 15 characters, so 20 reach into the second. This is needed for
        // alignment, indents and lists, which apply to a whole paragraph.
        tec.select(0, 20);
        EXPECT_EQ(tec.get(each.name), each.mixed);
    }
    tec.select(0, 5);
    tec.put(u"SelColor", LONG(TEC_COLOR_AUTOTEXT));
    EXPECT_EQ(tec.get(u"SelColor"), CComVariant(LONG(TEC_COLOR_AUTOTEXT)));
    // A size out of range is refused and leaves the 20 from the table.
    tec.put(u"SelFontSize", 145);
    EXPECT_EQ(tec.get(u"SelFontSize"), CComVariant(20));
    // An unknown alignment behaves differently: it does not keep the former right alignment but
    // gives left.
    tec.put(u"SelAlignment", 7);
    EXPECT_EQ(tec.get(u"SelAlignment"), CComVariant(LONG(TEC_ALIGN_LEFT)));
}

TEST_F(TecTest, TakingAwayTheOtherKindOfListLeavesAList) {
    open({u"Point"});
    constexpr LPCWSTR lists[] = {u"SelBullet", u"SelNumbering"};
    for (const int i : {0, 1}) {
        // Both directions are tried. With bullets on, switching numbering off has to leave the
        // bullets; switching bullets off then removes the list.
        const LPCWSTR list = lists[i], other = lists[1 - i];
        tec.put(list, yes);
        tec.put(other, no);
        EXPECT_EQ(tec.get(list), yes);
        tec.put(list, no);
        EXPECT_EQ(tec.get(list), no);
    }
}

TEST_F(TecTest, WithoutAPageTheSelectionIsEmptyButArgumentsAreChecked) {
    // With no page open the getters succeed with null or empty values, and a switch reads as no.
    EXPECT_EQ(tec.get(u"SelText").bstrVal, nullptr);
    EXPECT_EQ(tec.get(u"Text").bstrVal, nullptr);
    EXPECT_EQ(tec.get(u"SelLeftIndent").vt, VT_EMPTY);
    EXPECT_EQ(tec.get(u"SelBold"), no);
    // The arguments are examined before the lack of a page is noticed, so a wrong one is still an
    // error.
    EXPECT_EQ(tec.control->put_SelText(nullptr), E_INVALIDARG);
    EXPECT_EQ(tec.control->put_ZoneText(nullptr), E_INVALIDARG);
    EXPECT_EQ(tec.control->put_SelFontName(CComVariant(u"")), E_INVALIDARG);
    EXPECT_EQ(tec.control->put_SelFontName(CComVariant(3)), E_INVALIDARG);
    EXPECT_EQ(tec.control->get_SelColor(nullptr), E_POINTER);
}

TEST_F(TecTest, ZoneValidationHoldsTextAndSelectionToTheActiveZone) {
    open({u"Name of sender|Street and number"});
    tec.put(u"ZoneValidationMode", yes);
    EXPECT_EQ(tec.get(u"Format").lVal, TEC_FMT_FORMATTEDTEXT);
    // The mode holds the format, but the wish is remembered. It shows up at the end, when the mode
    // is switched off and Format reads as the facsimile view.
    tec.put(u"Format", LONG(TEC_FMT_FACSIVIEW));
    EXPECT_EQ(tec.get(u"Format").lVal, TEC_FMT_FORMATTEDTEXT);
    const LONG first = tec.get(u"ActiveZone").lVal;
    // A zone that does not exist leaves the active one in place.
    tec.put(u"ActiveZone", 99);
    EXPECT_EQ(tec.get(u"ActiveZone").lVal, first);

    tec.put(u"ActiveZone", first + 1);
    EXPECT_EQ(tec.text(), u"Street and number");
    // Position 7 is the a of "and", counted from the start of the zone. The length of 500 is cut
    // off at the zone's end.
    tec.select(7, 500);
    EXPECT_EQ(tec.get(u"SelStart").lVal, 7);
    EXPECT_EQ(tec.selection(), u"and number");
    tec.put(u"ZoneText", u"Main Street 1");
    EXPECT_EQ(tec.textOf(u"ZoneText"), u"Main Street 1");

    tec.put(u"ZoneValidationMode", no);
    // Without the mode there is no active zone whose text could be read.
    EXPECT_EQ(tec.get(u"ZoneText").bstrVal, nullptr);
    EXPECT_EQ(tec.get(u"Format").lVal, TEC_FMT_FACSIVIEW);
    EXPECT_EQ(document.text(0), u"Name of sender\nMain Street 1");
}

TEST_F(TecTest, ATablesTextThatIsCorrectedAndPutBackStaysInItsCells) {
    PageDraft draft({8000, 6000});
    draft.table({500, 500, 7500, 2500}, {{u"Ink", u"4.2O"}, {u"Pens", u"l2.00"}}, {12});
    document.add(*draft.finish());
    open({});
    // Joins the letters of the cells without separators, so the result shows whether tabs or line
    // breaks have slipped into a cell. It reads the first paragraph of a cell and throws if there
    // is none.
    const auto cells = [&] {
        std::u16string texts;
        for (const store::NodeRef& cell : document[0].text->body->children[0]->children)
            for (const LLELetter& letter : cell->paragraphs.at(0)->letters)
                texts += letter.unit;
        return texts;
    };
    tec.put(u"ZoneValidationMode", yes);
    // In the text of a zone, a tab separates cells and a line break separates rows. The table
    // holds a letter O and a letter l where digits belong.
    EXPECT_EQ(tec.textOf(u"ZoneText"), u"Ink\t4.2O\nPens\tl2.00");
    // Rows may also be separated by a carriage return with the line break; reading gives the line
    // break alone.
    tec.put(u"ZoneText", u"Ink\t4.20\r\nPens\t12.00");
    EXPECT_EQ(tec.textOf(u"ZoneText"), u"Ink\t4.20\nPens\t12.00");
    EXPECT_EQ(cells(), u"Ink4.20Pens12.00");
    // All cells were changed by one call, so a single Undo has to bring all of them back.
    tec.control->Undo(); // one step
    EXPECT_EQ(cells(), u"Ink4.2OPensl2.00");
}

// ---- property pages ----

using TecPagesTest = PropertyPagesTest<HostedTec>;

Spot tab(Seen frame, std::u16string_view title) { return frame.child(u"SysTabControl32").row(title); }

TEST_F(TecPagesTest, ThePagesShowAndWriteTheProperties) {
    // These values are set before the pages open, so the pages have to show them. The colour is
    // one that the list of the page does not offer.
    host.put(u"Zoom", 250);
    host.put(u"SuspectWordColor", 0x123456);
    inFrame([&](Seen frame) {
        EXPECT_EQ(frame.child(u"SysTabControl32").rows(),
                  (std::vector<std::u16string>{u"General", u"Proofing", u"Color", u"Toolbar", u"Menu",
                                               u"Tooltips"}));
        EXPECT_EQ(frame.item(IDC_TEC_ZOOM_PERCENT).text(), u"250");
        Robot::save(*frame.picture(), "editor-page-general");
        for (const int id :
             {ID_TEC_VIEW_FORMATTEDTEXT, ID_TEC_ZOOM_PAGEWIDTH, ID_TEC_MMTUNIT_POINTS, IDC_TEC_READONLY})
            robot.click(frame.item(id));

        robot.click(tab(frame, u"Proofing"));
        robot.click(frame.item(IDC_TEC_STOP_NONDICTWORD));
        // The End key moves the threshold to its upper limit, 127, and the number beside it has to
        // follow at once.
        SetFocus(frame.item(IDC_TEC_THRESHOLD));
        robot.key(VK_END);
        EXPECT_EQ(frame.item(IDC_TEC_THRESHOLD_VALUE).text(), u"(127)");
        Robot::save(*frame.picture(), "editor-page-proofing");

        robot.click(tab(frame, u"Color"));
        robot.choose(frame.item(IDC_TEC_COLOR_LAST), u"Black");
        Robot::save(*frame.picture(), "editor-page-color");
        // The choices on all three pages are written by this one OK, including those on pages that
        // are no longer in front.
        robot.click(frame.item(IDOK));
    });
    EXPECT_EQ(host.get(u"Format").lVal, TEC_FMT_FORMATTEDTEXT);
    EXPECT_EQ(host.get(u"Zoom").lVal, TEC_ZOOM_PAGEWIDTH);
    EXPECT_EQ(host.get(u"Measurement").lVal, TEC_MMT_POINTS);
    EXPECT_EQ(host.get(u"ReadOnly"), yes);
    EXPECT_EQ(host.get(u"ProofStopOn").lVal, 13);
    EXPECT_EQ(host.get(u"SuspectCharConfidenceThreshold").lVal, 127);
    EXPECT_EQ(host.get(u"LearntCharColor").lVal, 0);
    EXPECT_EQ(host.get(u"SuspectWordColor").lVal, 0x123456); // in no list, and written back as it was
}

// Plain text never wraps, so the page shows no word wrap then.
TEST_F(TecPagesTest, LeavingPlainTextBringsWordWrapBack) {
    host.put(u"Format", LONG(TEC_FMT_PLAINTEXT));
    inFrame([&](Seen frame) {
        // Just the format is chosen here, so the word wrap that is on afterwards was switched on
        // by the page itself.
        robot.click(frame.item(ID_TEC_VIEW_FORMATTEDTEXT));
        robot.click(frame.item(IDOK));
    });
    EXPECT_EQ(host.get(u"Format").lVal, TEC_FMT_FORMATTEDTEXT);
    EXPECT_EQ(host.get(u"EnableWordWrap"), yes);
}

// Several pages have a control of that id.
Seen visibleItem(Seen frame, int id) {
    // The pages are child windows of the frame, and the one in front is visible. If none of them
    // has the item, the frame is asked instead.
    for (HWND page = GetWindow(frame, GW_CHILD); page; page = GetWindow(page, GW_HWNDNEXT))
        if (IsWindowVisible(page) && GetDlgItem(page, id))
            return GetDlgItem(page, id);
    return frame.item(id);
}

TEST_F(TecPagesTest, ThePagesArrangeTheCustomBarAndMenu) {
    inFrame([&](Seen frame) {
        for (const auto title : {u"Toolbar", u"Menu"}) {
            robot.click(tab(frame, title));
            // The parent of the visible list is the page itself. Looking up the buttons from there
            // keeps the test from pressing those of the hidden page.
            const Seen page = GetParent(visibleItem(frame, IDC_COMMANDS));
            // The first command is added to the empty custom list, and showing that list is
            // switched on.
            robot.click(page.item(IDC_COMMANDS).row(0));
            robot.click(page.item(IDC_ADD_AFTER));
            robot.click(page.item(IDC_SHOW_CUSTOM));
        }
        Robot::save(*frame.picture(), "editor-page-menu");
        robot.click(tab(frame, u"Tooltips"));
        EXPECT_GE(visibleItem(frame, IDC_COMMANDS).rows().size(), 150u);
        robot.click(frame.item(IDOK));
    });
    // Toolbar and menu have getters of the same signature, so both results go through the same
    // checks. One click on each page has to give exactly one button, the print command from row 0.
    for (const auto get : {&ITec::get_CustomToolbarButtons, &ITec::get_CustomMenuItems}) {
        CRecordArray<VISBUTTON> buttons;
        (host.control->*get)(TEC_GRP_MAIN, &buttons);
        ASSERT_EQ(buttons.GetCount(), 1u);
        EXPECT_EQ(buttons[0].ButtonID, TEC_CMD_PRINT);
    }
    EXPECT_EQ(host.get(u"CustomToolbarVisible"), yes);
    EXPECT_EQ(host.get(u"CustomMenuVisible"), yes);
}

TEST_F(TecPagesTest, ATooltipCanBeChangedByKeysAlone) {
    inFrame([&](Seen frame) {
        // Going back from the first page leads round to the last one, Tooltips, without the mouse.
        robot.key(VK_TAB, {VK_CONTROL, VK_SHIFT});
        robot.key('T', {VK_MENU});
        // Home and Down lead to the second row, which is index 1 in the result.
        robot.key(VK_HOME);
        robot.key(VK_DOWN);
        robot.key(VK_F2);
        robot.type(u"On paper");
        // The first Return has to end the editing of the row and leave the frame open. The second
        // one confirms the frame.
        robot.key(VK_RETURN);
        ASSERT_TRUE(frame.exists());
        Robot::save(*frame.picture(), "editor-page-tooltips");
        robot.key(VK_RETURN);
    });
    CRecordArray<VISTOOLTIP> tips;
    host.control->get_CustomTooltips(&tips);
    EXPECT_EQ(platform::view(tips[1].ToolTip), u"On paper");
}

struct PageSite final : platform::Object<IPropertyPageSite> {
    // Keeps the statuses in the order of their arrival, so repeated reports can be noticed.
    HRESULT OnStatusChange(DWORD status) override { return heard.push_back(status), S_OK; }
    std::vector<DWORD> heard;
};

TEST_F(TecPagesTest, EachPageReportsAChangeOnceAndItsStatusAfterApply) {
    // Rows give a page, a control on it, the keys that change it and the status expected after
    // Apply. Some rows change the value twice, to show that the second change is not reported
    // again. Pages with settings of their own end as clean, those with commands or tooltips as
    // still to be validated.
    const struct {
        LPCWSTR progId;
        int control;
        std::vector<UINT> keys;
        DWORD applied;
    } pages[] = {
        {u"Lumeric.TecPropsGeneral.16", IDC_TEC_READONLY, {VK_SPACE, VK_SPACE}, PROPPAGESTATUS_CLEAN},
        {u"Lumeric.CTecPropsProofing.16", IDC_TEC_THRESHOLD, {VK_RIGHT, VK_RIGHT}, PROPPAGESTATUS_CLEAN},
        {u"Lumeric.CTecPropsColor.16", IDC_TEC_COLOR_LAST, {VK_UP, VK_UP}, PROPPAGESTATUS_CLEAN},
        {u"Lumeric.TecPropsToolbar.16", IDC_SHOW_CUSTOM, {VK_SPACE}, PROPPAGESTATUS_VALIDATE},
        {u"Lumeric.TecPropsMenu.16", IDC_SHOW_CUSTOM, {VK_SPACE}, PROPPAGESTATUS_VALIDATE},
        {u"Lumeric.TecPropsTooltips.16",
         IDC_COMMANDS,
         {VK_HOME, VK_F2, VK_DELETE, VK_RETURN},
         PROPPAGESTATUS_VALIDATE},
    };
    for (const auto& each : pages) {
        SCOPED_TRACE(platform::toUtf8(each.progId));
        CLSID id{};
        CComPtr<IPropertyPage> page;
        ASSERT_EQ(CLSIDFromProgID(each.progId, &id), S_OK);
        ASSERT_EQ(page.CoCreateInstance(id), S_OK);
        const CComPtr<PageSite> site = new PageSite;
        IUnknown* objects[] = {host.control};
        // The page gets its object and its site before it is activated, so that it can fill its
        // controls and report from the start.
        page->SetObjects(1, objects);
        page->SetPageSite(site);
        ASSERT_EQ(page->Activate(host.window, CRect(0, 0, 700, 400), FALSE), S_OK);
        page->Show(SW_SHOW);
        robot.idle();
        // Filling the controls with the present values must not count as a change.
        EXPECT_EQ(page->IsPageDirty(), S_FALSE);

        SetFocus(Seen(host.window).item(each.control));
        for (const UINT key : each.keys)
            robot.key(key);
        EXPECT_EQ(page->IsPageDirty(), S_OK);
        page->Apply();
        // After the first Apply nothing is left to write, so the second one must not add a report.
        // The list then holds exactly two entries, dirty and the status from the row.
        page->Apply();
        EXPECT_EQ(site->heard, (std::vector<DWORD>{PROPPAGESTATUS_DIRTY, each.applied}));
        // The page's controls are children of the host window. If they stayed, the next page's
        // control could not be told from one of the same id, such as IDC_SHOW_CUSTOM.
        page->Deactivate();
    }
}

} // namespace
