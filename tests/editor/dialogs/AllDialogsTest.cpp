// What holds for every dialog that the view opens.
#include "tests/editor/dialogs/DialogRig.h"

#include <set>

namespace {

// One row of the table drives four tests. `change` works the open dialog, and `changed` reads the
// context afterwards to tell whether the edit arrived. It must be false for the untouched page,
// because the undo test expects false once the step is taken back.
struct Case {
    const char* name;
    UINT command;
    const char16_t* selected;
    void (*change)(DialogTest&, Seen dialog);
    bool (*changed)(const LLEContext&);
    bool needsInput = false; // OK is disabled as the dialog opens
};
// googletest finds this by argument-dependent lookup, and PrintToStringParamName makes the test's
// name from it, so each name must be unique and hold only letters, digits and underscores.
void PrintTo(const Case& one, std::ostream* out) { *out << one.name; }

const Case cases[] = {
    {"Font", ID_TEC_FONTDLG, u"quick",
     [](DialogTest& t, Seen d) {
         EXPECT_EQ(d.item(IDC_FONT_FACE).text(), u"Times New Roman");
         EXPECT_EQ(d.item(IDC_FONT_SIZE).text(), u"11");
         // Only the start of the name is typed, and the check below expects the completed "Courier
         // New".
         t.enter(d, IDC_FONT_FACE, u"Cour");
         t.enter(d, IDC_FONT_SIZE, u"22.5");
         t.robot.choose(d.item(IDC_FONT_STYLE), u"Bold");
         t.robot.choose(d.item(IDC_FONT_UNDERLINE), u"Double");
         t.robot.choose(d.item(IDC_FONT_COLOR), u"Red");
         t.spinUp(d, IDC_FONT_SPACING_SPIN);
     },
     [](const LLEContext& c) {
         // Sizes are in hundredths of a point, so 22.5 becomes 2250. The language is compared with
         // itself, which leaves it out of the comparison.
         return c.font->name == u"Courier New" &&
                *c.charFormat == LLECharFormat{.size = 2250,
                                               .style = LLE_STYLE_BOLD,
                                               .underline = LLE_UNDERLINE_DOUBLE,
                                               .textColour = RGB(255, 0, 0),
                                               .language = c.charFormat->language,
                                               .spacing = 2};
     }},
    {"Paragraph", ID_TEC_PARADLG, u"quick",
     [](DialogTest& t, Seen d) {
         EXPECT_EQ(d.item(IDC_PARA_LEFT).text(), u"0.46\"");
         EXPECT_EQ(d.item(IDC_PARA_FIRST_KIND).text(), u"Hanging");
         t.robot.choose(d.item(IDC_PARA_LINE_RULE), u"Multiple");
         t.enter(d, IDC_PARA_LINE, u"1.5");
         t.spinUp(d, IDC_PARA_RIGHT_SPIN);
     },
     [](const LLEContext& c) {
         // Nothing above touches the left indent, so it has to be exactly 1001 and not a value
         // read back from the rounded field. Measures run at 1440 to the inch, so 144 on the right
         // is 0.1", and a multiple of 1.5 is kept as 150.
         return c.paraFormat->left == 1001 && c.paraFormat->right == 144 &&
                c.paraFormat->lineSpacing == LLELineSpacing{LLE_SPACING_MULTIPLE, 150, 150};
     }},
    {"Tabs", ID_TEC_TABSDLG, u"quick",
     [](DialogTest& t, Seen d) {
         EXPECT_TRUE(d.item(IDC_TABS_RIGHT).checked());
         // Set is not pressed in this case: OK alone has to store the typed position, 1 inch or
         // 1440, beside the stop already at 1999.
         t.enter(d, IDC_TABS_POSITION, u"1");
         t.click(d, IDC_TABS_DECIMAL);
         t.click(d, IDC_TABS_DOTS);
     },
     [](const LLEContext& c) {
         return c.paraFormat->tabs == std::vector<LLETab>{{1440, LLE_TAB_DECIMAL, LLE_LEADER_DOTS},
                                                          {1999, LLE_TAB_RIGHT, LLE_LEADER_THICKLINE}};
     }},
    {"DropCap", ID_TEC_DROPCAPDLG, u"quick",
     [](DialogTest& t, Seen d) {
         // The line count stays disabled until a position is chosen, so Alt+D has to come before
         // the spin button and the distance.
         EXPECT_FALSE(d.item(IDC_DROPCAP_LINES).enabled());
         t.robot.key('D', {VK_MENU});
         t.spinUp(d, IDC_DROPCAP_LINES_SPIN);
         t.enter(d, IDC_DROPCAP_DISTANCE, u"1 cm"); // "m" is the mnemonic of another position
     },
     [](const LLEContext& c) {
         // One centimetre is 1440 / 2.54 = 566.9, kept as 567.
         return c.paraFormat->dropCap == LLEDropCap{LLE_DROPCAP_INTEXT, 4, 567, 1};
     }},
    {"Bullets", ID_TEC_BULNUMDLG, u"quick",
     [](DialogTest& t, Seen d) { t.click(d, IDC_BULNUM_SLOT_FIRST + 3); },
     [](const LLEContext& c) {
         // 668 is the 0.46" that the paragraph dialog shows as the left indent, and the list adds
         // 360, a quarter of an inch.
         return c.paraFormat->bullets.character == u'▪' && c.paraFormat->left == 668 + 360;
     }},
    {"Numbering", ID_TEC_BULNUMDLG, u"quick",
     [](DialogTest& t, Seen d) {
         t.turnTo(d, 1);
         t.click(d, IDC_BULNUM_SLOT_FIRST + 3);
     },
     [](const LLEContext& c) { return c.paraFormat->bullets.kind == LLE_LIST_CAPITALROMAN; }},
    {"Borders", ID_TEC_LAYOUT_FORMAT_TABLEDLG, u"north",
     [](DialogTest& t, Seen d) {
         // Style and colour come before the preset, since the preset draws its lines with them.
         // The click in the preview then takes the left line away again.
         t.robot.click(d.item(IDC_BORDER_STYLE).row(3));
         t.robot.choose(d.item(IDC_BORDER_COLOR), u"Blue");
         t.clickPicture(d, IDC_BORDER_PRESET_FIRST + 1);
         t.robot.click(d.item(IDC_BORDER_PREVIEW).at(20, 70));
     },
     [](const LLEContext& c) {
         return c.border->Line(LLE_SIDE_LEFT).style == LLE_LINE_NONE &&
                c.border->Line(LLE_SIDE_TOP) == LLELineDesc{LLE_LINE_DOUBLE, 20, RGB(0, 0, 255)};
     }},
    {"Shading", ID_TEC_LAYOUT_FORMAT_TABLEDLG, u"north",
     [](DialogTest& t, Seen d) {
         t.turnTo(d, 1);
         // Colours lie 18 apart, so this is the eighth column and seventh row, the point (134,
         // 116). The name below confirms that the right one was hit.
         t.robot.click(d.item(IDC_SHADING_GRID).at(8 + 7 * 18, 8 + 6 * 18));
         EXPECT_EQ(d.item(IDC_SHADING_NAME).text(), u"Sky Blue");
     },
     [](const LLEContext& c) { return c.border->fill == RGB(0, 204, 255); }},
    {"Language", ID_TEC_LANGUAGEDLG, u"quick",
     [](DialogTest& t, Seen d) { t.robot.click(d.item(IDC_LANGUAGE_LIST).row(u"Irish")); },
     [](const LLEContext& c) { return c.charFormat->language == 37; }},
    {"Hyperlink", ID_TEC_HLINK_EDITDLG, u"quick",
     [](DialogTest& t, Seen d) {
         EXPECT_EQ(d.item(IDC_LINK_TEXT).text(), u"quick");
         t.robot.type(u"www.example.org");
     },
     [](const LLEContext& c) { return c.link && c.link->address == u"http://www.example.org"; }, true},
};

class EachDialog : public DialogTest, public testing::WithParamInterface<Case> {
protected:
    EachDialog() {
        openPage();
        select(GetParam().selected);
    }
};

TEST_P(EachDialog, OkChangesThePageInOneUndoStep) {
    inDialog(GetParam().command, [&](Seen dialog) {
        GetParam().change(*this, dialog);
        picture(dialog, GetParam().name);
        click(dialog, IDOK);
    });
    // Selecting the words again makes context() read the same place, whatever the dialog or the
    // undo left selected.
    select(GetParam().selected);
    EXPECT_TRUE(GetParam().changed(context()));
    // Several attributes may have changed, yet one undo has to take them all back.
    EXPECT_EQ(engine().GetUndoLevels(), 1);
    run(ID_TEC_UNDO);
    select(GetParam().selected);
    EXPECT_FALSE(GetParam().changed(context()));
}

TEST_P(EachDialog, CancelAndAnUntouchedOkChangeNothing) {
    const store::TextRef former = stored.at(0)->text;
    inDialog(GetParam().command, [&](Seen dialog) {
        GetParam().change(*this, dialog);
        robot.key(VK_ESCAPE);
    });
    inDialog(GetParam().command, [&](Seen dialog) {
        // The two flags must differ: OK is enabled at once unless the case needs input first.
        EXPECT_NE(dialog.item(IDOK).enabled(), GetParam().needsInput);
        // Only a property sheet has this tab control. MFC creates a page when it is first shown,
        // so turning to the second one checks that merely creating it does not make OK write
        // something.
        if (GetDlgItem(dialog, AFX_IDC_TAB_CONTROL))
            turnTo(dialog, 1);
        // Where OK is still disabled, Enter could not close the dialog, so Escape does.
        robot.key(GetParam().needsInput ? VK_ESCAPE : VK_RETURN);
    });
    EXPECT_EQ(stored.at(0)->text, former);
    EXPECT_EQ(engine().GetUndoLevels(), 0);
}

TEST_P(EachDialog, TabReachesEveryControlThatTakesInput) {
    inDialog(GetParam().command, [&](Seen dialog) {
        // The edit comes first because it can enable more controls, as choosing a position does
        // for the drop cap's line count.
        GetParam().change(*this, dialog);
        std::set<HWND> reached;
        // The parent is recorded too, because inside a combo box the focus is on its edit child
        // while the loop below sees the box itself. Forty presses must be enough to go once round
        // the largest dialog.
        for (int press = 0; press < 40; ++press, robot.key(VK_TAB))
            reached.insert({robot.focus(), GetParent(robot.focus())});
        // In a property sheet the controls are children of the current page. A plain dialog does
        // not know this message and answers zero, so its own children are walked instead.
        const HWND page = HWND(SendMessage(dialog, PSM_GETCURRENTPAGEHWND, 0, 0));
        for (HWND control = GetWindow(page ? page : HWND(dialog), GW_CHILD); control;
             control = GetWindow(control, GW_HWNDNEXT)) {
            const LRESULT code = SendMessage(control, WM_GETDLGCODE, 0, 0);
            // Tab stops only at the checked radio button of a group, so the unchecked ones are not
            // expected. A control that answers zero or calls itself static takes no input.
            const bool takesInput =
                code & DLGC_RADIOBUTTON ? Seen(control).checked() : code && !(code & DLGC_STATIC);
            if (takesInput && Seen(control).visible() && Seen(control).enabled())
                EXPECT_TRUE(reached.contains(control)) << GetDlgCtrlID(control);
        }
        click(dialog, IDCANCEL);
    });
}

TEST_P(EachDialog, OutlivesItsView) {
    const store::TextRef former = stored.at(0)->text;
    inDialog(GetParam().command, [&](Seen dialog) {
        // From here on the view's window is gone. The edit, F1 and OK must all get through without
        // it, and the comparison reads the stored page because the view can no longer be asked.
        view->DestroyWindow();
        GetParam().change(*this, dialog);
        robot.key(VK_F1);
        click(dialog, IDOK);
    });
    EXPECT_EQ(stored.at(0)->text, former);
}

INSTANTIATE_TEST_SUITE_P(Dialogs, EachDialog, testing::ValuesIn(cases), testing::PrintToStringParamName());

TEST_F(DialogTest, AValueOutOfRangeIsRefusedWithItsLimits) {
    // 1584 pt is 22 inches at 72 points to the inch. The left indent of 6 lies within 22 inches,
    // so it is refused by the check on the indents and not by the range.
    const struct {
        UINT command;
        int field;
        const char16_t *typed, *message;
    } refusals[] = {
        {ID_TEC_FONTDLG, IDC_FONT_SIZE, u"150", u"between 1 and 144"},
        {ID_TEC_FONTDLG, IDC_FONT_SIZE, u"big", u"not a valid number"},
        {ID_TEC_FONTDLG, IDC_FONT_SCALE, u"601", u"between 1 and 600"},
        {ID_TEC_FONTDLG, IDC_FONT_STYLE, u"Wide", u"style is not available"},
        {ID_TEC_FONTDLG, IDC_FONT_SPACING, u"2000", u"between 0 pt and 1584 pt"},
        {ID_TEC_PARADLG, IDC_PARA_RIGHT, u"23", u"between -22\" and 22\""},
        {ID_TEC_PARADLG, IDC_PARA_BEFORE, u"3 ells", u"not a valid measurement"},
        {ID_TEC_PARADLG, IDC_PARA_LEFT, u"6", u"indents are too large"},
        {ID_TEC_PARADLG, IDC_PARA_LINE, u"0.5", u"between 1 pt and 1584 pt"},
        {ID_TEC_TABSDLG, IDC_TABS_POSITION, u"30", u"between -22\" and 22\""},
        {ID_TEC_TABSDLG, IDC_TABS_POSITION, u"far", u"not a valid tab stop"},
        {ID_TEC_DROPCAPDLG, IDC_DROPCAP_LINES, u"11", u"between 1 and 10"},
    };
    openPage();
    for (const auto& refusal : refusals)
        inDialog(refusal.command, [&](Seen dialog) {
            // Without a position the line count is disabled and could not be typed into.
            if (refusal.command == ID_TEC_DROPCAPDLG)
                clickPicture(dialog, IDC_DROPCAP_LAST);
            enter(dialog, refusal.field, refusal.typed);
            // The message comes up during the click, so the expectation has to be in place before
            // it.
            expectMessage(refusal.message);
            // OK in the tabs dialog closes it even after a bad position, so only Set leaves the
            // field there to be looked at.
            click(dialog, refusal.command == ID_TEC_TABSDLG ? IDC_TABS_SET : IDOK);
            const HWND field = dialog.item(refusal.field);
            // A combo box gives the focus to its edit child, hence the second condition.
            EXPECT_TRUE(GetFocus() == field || IsChild(field, GetFocus())) << refusal.field;
            click(dialog, IDCANCEL);
        });
    EXPECT_EQ(engine().GetUndoLevels(), 0);
}

TEST_F(DialogTest, AfterCancellingTheLanguageTypingGoesOnAtTheCaret) {
    open(u"a qui|ck fox");
    inDialog(ID_TEC_LANGUAGEDLG, [&](Seen) {
        // While the dialog is open, the whole word at the caret is selected. Escape must bring the
        // bare caret back, or the "n" typed next would replace "quick".
        EXPECT_EQ(shown(), "a [quick] fox");
        robot.key(VK_ESCAPE);
    });
    robot.type(u"n");
    EXPECT_EQ(shown(), "a quin|ck fox");
}

TEST_F(DialogTest, ANarrowBoxRefusesOnlyIndents) {
    PageDraft draft;
    // The box is only 300 wide, so a single step of the left indent is already refused.
    draft.text({1000, 1000, 1300, 1300}, u"12");
    open({draft.finish()}, HLE_VIEW_FACSIVIEW);
    inDialog(ID_TEC_PARADLG, [&](Seen dialog) {
        robot.choose(dialog.item(IDC_PARA_ALIGNMENT), u"Right");
        spinUp(dialog, IDC_PARA_LEFT_SPIN);
        expectMessage(u"indents are too large");
        // This OK shows the message and leaves the dialog open with the chosen alignment. With the
        // indent back at 0 the second OK goes through, however narrow the box is.
        click(dialog, IDOK);
        enter(dialog, IDC_PARA_LEFT, u"0");
        click(dialog, IDOK);
    });
    EXPECT_EQ(context().paraFormat->alignment, LLE_ALIGN_RIGHT);
}

TEST_F(DialogTest, OkInTheTabsDialogDropsABadPositionAndKeepsTheOtherStops) {
    openPage();
    inDialog(ID_TEC_TABSDLG, [&](Seen dialog) {
        enter(dialog, IDC_TABS_POSITION, u"1");
        click(dialog, IDC_TABS_SET);
        enter(dialog, IDC_TABS_POSITION, u"30");
        expectMessage(u"between -22\" and 22\"");
        // OK reports the 30 inches, drops them and closes all the same. The stop set before, at
        // 1440, stays beside the page's own at 1999.
        click(dialog, IDOK);
    });
    std::vector<int> positions;
    for (const LLETab& tab : context().paraFormat->tabs)
        positions.push_back(tab.position);
    EXPECT_EQ(positions, (std::vector{1440, 1999}));
}

TEST_F(DialogTest, LineSpacingIsShownRoundedAndStaysExactUntilItIsChanged) {
    openPage();
    const struct {
        LLELineSpacing spacing;
        // A multiple of 125 is 1.25 lines but shows as 1.2, and reading that back would store 120.
        // Exact spacing counts twentieths of a point, so 245 is 12.25 pt.
        const char16_t* shown;
    } cases[] = {{{LLE_SPACING_MULTIPLE, 125, 125}, u"1.2 "}, {{LLE_SPACING_EXACTLY, 245, 245}, u"12.25 pt"}};
    for (const auto& each : cases) {
        view->SetParaFormat({.mask = LLE_PARA_LINESPACING, .lineSpacing = each.spacing});
        inDialog(ID_TEC_PARADLG, [&](Seen dialog) {
            EXPECT_EQ(dialog.item(IDC_PARA_LINE).text(), each.shown);
            click(dialog, IDOK);
        });
        EXPECT_EQ(context().paraFormat->lineSpacing, each.spacing);
    }
}

TEST_F(DialogTest, AnEnabledCommandOpensItsDialogInEveryFormatAndInACell) {
    openPage();
    for (const int format : {HLE_VIEW_FACSIVIEW, HLE_VIEW_FORMATTEDTEXT, HLE_VIEW_PLAINTEXT})
        for (const auto words : {u"quick", u"north"}) {
            view->SetViewFormat(format, TRUE);
            for (const Case& each : cases) {
                select(words);
                // The callback does not run if no dialog appears, and this flag turns that into a
                // failure.
                bool opened = false;
                if (!stateOf(each.command).enabled)
                    continue;
                inDialog(each.command, [&](Seen) {
                    opened = true;
                    robot.key(VK_ESCAPE);
                });
                ASSERT_TRUE(opened) << each.name << " " << format << " " << platform::toUtf8(words);
            }
        }
}

TEST_F(DialogTest, MixedValuesAreShownAsMixedAndStayMixed) {
    openPage();
    view->SetFontAttr({u"Arial"});
    view->SetCharFormat(
        {.mask = LLE_CHAR_SIZE | LLE_CHAR_POSITION, .size = 2000, .position = LLE_POSITION_SUBSCRIPT});
    select(u"quick", u"lazy");
    // Formatting the text above left undo steps of its own. Emptying the buffer makes the final
    // count speak for the dialogs alone.
    engine().EmptyUndoRedoBuffer();

    inDialog(ID_TEC_FONTDLG, [&](Seen dialog) {
        // Mixed values leave a field empty, and joining the two texts checks both at once.
        EXPECT_EQ(dialog.item(IDC_FONT_FACE).text() + dialog.item(IDC_FONT_SIZE).text(), u"");
        // Three clicks lead through checked and unchecked back to indeterminate, so OK has nothing
        // to write.
        for (const UINT state : {BST_CHECKED, BST_UNCHECKED, BST_INDETERMINATE}) {
            click(dialog, IDC_FONT_SUPERSCRIPT);
            EXPECT_EQ(IsDlgButtonChecked(dialog, IDC_FONT_SUPERSCRIPT), state);
        }
        // Subscript and superscript are values of one position attribute, so this box must be back
        // at mixed as well.
        EXPECT_EQ(IsDlgButtonChecked(dialog, IDC_FONT_SUBSCRIPT), BST_INDETERMINATE);
        click(dialog, IDOK);
    });
    inDialog(ID_TEC_PARADLG, [&](Seen dialog) {
        EXPECT_EQ(dialog.item(IDC_PARA_LEFT).text() + dialog.item(IDC_PARA_FIRST_KIND).text(), u"");
        click(dialog, IDOK);
    });
    for (const UINT command : {ID_TEC_TABSDLG, ID_TEC_BULNUMDLG, ID_TEC_DROPCAPDLG})
        inDialog(command, [&](Seen dialog) { click(dialog, IDOK); });
    EXPECT_EQ(engine().GetUndoLevels(), 0);
}

} // namespace
